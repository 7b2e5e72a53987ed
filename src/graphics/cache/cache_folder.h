// Graphics that are kept between sessions, as files below a folder on this machine. The file names are the server's
// names of the graphics.
#pragma once

#include "graphics/values/bitmap_value.h"
#include "graphics/values/transparency.h"

#include "base/text/string_u.h"

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace client {

// A text of 53 bytes that stands for a picture in the cache. The server gets it in place of a snapshot's pixels, and
// may send it back.
struct S_CacheMarker
{
    static C_StringA Make(int32_t width, int32_t height, const C_StringA& name);
    // The name must have 40 lower-case hexadecimal digits; otherwise the bytes are no marker.
    static std::optional<C_StringA> ReadName(std::span<const uint8_t> bytes);
};

class C_GrafikCacheFolder
{
public:
    // Shows one line among the main frame's messages.
    using Report = std::function<void(const C_StringU& line)>;

    // Chooses the folder of this process from the settings and tests whether it is writable. False: there is no disk
    // cache.
    static bool InitCacheDirectory(const Report& report);
    static const C_GrafikCacheFolder& GetProcessFolder();

    C_GrafikCacheFolder() = default; // stands for "no disk cache"
    C_GrafikCacheFolder(const C_StringU& directory, bool writable);

    bool IsSet() const { return !mDirectory.IsEmpty(); }
    bool IsWritable() const { return mWritable; }
    const C_StringU& GetDirectory() const { return mDirectory; } // ends in a backslash

    // The path of a graphic's file; empty for a name that gets none. The extension tells how transparent the picture
    // is. BuildCacheFilePath finds a file with any extension; when there is none, the transparency is unknown and the
    // path has no extension.
    C_StringU BuildCacheFilePath(const C_StringA& name, uint32_t& transparency) const;
    C_StringU BuildPathForWriting(const C_StringA& name, uint32_t transparency) const;

    // Readers never see a half-written file. An existing file is kept.
    bool WriteFile(const C_StringA& name, uint32_t transparency, std::span<const uint8_t> bytes) const;
    std::optional<C_StringA> ReadFile(const C_StringA& name) const;
    bool ReadBitmapValue(const C_StringA& name, C_BitmapValue& value) const;
    void DeleteFile(const C_StringA& name) const;

    // --- Keeping the folder small ---

    // Files of older versions are directly in the folder. DeleteOutdatedFiles deletes a few of them and returns their
    // number.
    static bool HasOutdatedFiles();
    static void ForgetOutdatedFiles();
    int32_t DeleteOutdatedFiles(const Report& report) const;
    // Deletes files by the time since their last use, until the size limits hold: first those not used for a year, then
    // for half a year, a month and a day, and at last all that were not used in this session.
    void LimitCacheSize(int64_t sessionStart) const;
    int64_t GetDirectorySize(int64_t& count) const;
    void DeleteFilesOlderThan(int64_t unixTime) const;

private:
    bool TestCacheWritable(const Report& report);
    std::optional<std::string> FindFile(const C_StringA& name, uint32_t& transparency) const;

    C_StringU mDirectory;
    std::string mRealPath; // mDirectory as a path of the file system; ends with a slash
    bool mWritable = false;
};

} // namespace client
