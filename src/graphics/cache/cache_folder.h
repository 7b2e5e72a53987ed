// Graphics that outlive the session: files below a folder on this machine, named by the server's graphic names.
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

// 53 bytes that stand for a picture: the server gets them instead of a snapshot's pixels, and may send them back.
struct S_CacheMarker
{
    static C_StringA Make(int32_t width, int32_t height, const C_StringA& name);
    // The name has 40 lower-case hexadecimal digits; anything else is no marker.
    static std::optional<C_StringA> ReadName(std::span<const uint8_t> bytes);
};

class C_GrafikCacheFolder
{
public:
    // One line for the main frame's messages.
    using Report = std::function<void(const C_StringU& line)>;

    // Chooses the process's folder from the settings and tries whether it can be written. False: no disk cache.
    static bool InitCacheDirectory(const Report& report);
    static const C_GrafikCacheFolder& GetProcessFolder();

    C_GrafikCacheFolder() = default; // no disk cache
    C_GrafikCacheFolder(const C_StringU& directory, bool writable);

    bool IsSet() const { return !mDirectory.IsEmpty(); }
    bool IsWritable() const { return mWritable; }
    const C_StringU& GetDirectory() const { return mDirectory; } // ends in a backslash

    // The path of a graphic's file, empty for a name that gets none. The extension says how transparent the picture is.
    // Looking up finds the file whatever its extension; without one the transparency is unknown and the path has none.
    C_StringU BuildCacheFilePath(const C_StringA& name, uint32_t& transparency) const;
    C_StringU BuildPathForWriting(const C_StringA& name, uint32_t transparency) const;

    // A file is seen whole or not at all. One that is there already stays.
    bool WriteFile(const C_StringA& name, uint32_t transparency, std::span<const uint8_t> bytes) const;
    std::optional<C_StringA> ReadFile(const C_StringA& name) const;
    bool ReadBitmapValue(const C_StringA& name, C_BitmapValue& value) const;
    void DeleteFile(const C_StringA& name) const;

    // --- Upkeep ---

    // Files of older versions lie directly in the folder. A few at a time; the answer is how many were deleted.
    static bool HasOutdatedFiles();
    static void ForgetOutdatedFiles();
    int32_t DeleteOutdatedFiles(const Report& report) const;
    // Deletes what was not used for a year, then half a year, a month, a day, and at last everything that was not used
    // since the session began, until the settings' limits hold.
    void LimitCacheSize(int64_t sessionStart) const;
    int64_t GetDirectorySize(int64_t& count) const;
    void DeleteFilesOlderThan(int64_t unixTime) const;

private:
    bool TestCacheWritable(const Report& report);
    std::optional<std::string> FindFile(const C_StringA& name, uint32_t& transparency) const;

    C_StringU mDirectory;
    std::string mRealPath; // the same for the file system, ends in a slash
    bool mWritable = false;
};

} // namespace client
