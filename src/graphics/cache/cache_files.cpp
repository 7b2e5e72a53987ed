// Builds the names and paths of the cached files, and reads and writes them.
#include "graphics/cache/cache_folder.h"

#include "base/records/buffer.h"

#include "platform/system/clock.h"
#include "platform/system/paths.h"
#include "platform/system/text.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace client {

namespace {

using namespace std::string_view_literals;

// --- Names ---

// The first two characters of the name become folders, which keeps every folder small. The name comes from the server,
// so a name that could lead out of the cache gets no file.
std::optional<std::u16string> RelativePath(const C_StringA& name, char16_t separator)
{
    const C_StringU wide = name.ToStringU();
    const std::u16string_view text = wide.GetView();
    // Two characters are used up by the folders, so a name needs at least a third one for the file
    // itself.
    if (text.size() <= 2 || text.find(u"..") != text.npos)
        return std::nullopt;
    if (std::ranges::any_of(text,
                            [](char16_t c) { return c < 0x20 || c == 0x7F || c == '/' || c == '\\' || c == ':'; }))
        return std::nullopt;
    // With '/' as separator, "abcdef" becomes "a/b/cdef".
    return std::u16string{text[0], separator, text[1], separator} + std::u16string(text.substr(2));
}

// The order matters twice: FileKindOf picks entries by their index, and FindFile tries the
// extensions from first to last and takes the first file it meets.
constexpr struct
{
    std::string_view extension;
    std::u16string_view wideExtension;
    uint32_t transparency;
} kKinds[] = {
    {"", u"", kOpaque},
    {".t", u".t", kFullyTransparentPixels},
    {".a", u".a", kPartlyTransparentPixels},
};

const auto& FileKindOf(uint32_t transparency)
{
    // Fully transparent pixels decide first, so a picture with both flags gets ".t" and not ".a".
    if (transparency & kFullyTransparentPixels)
        return kKinds[1];
    return kKinds[transparency & kPartlyTransparentPixels ? 2 : 0];
}

// --- The marker ---

constexpr std::string_view kMarkerStart = "\xFF\xD7Quarn\x01"sv;
// Eight bytes of start, two sizes of two bytes each, then the name at 8 + 4 = 12. Its 40 digits
// end at 52, and the last byte stays zero.
constexpr size_t kMarkerSize = 53;
constexpr size_t kMarkerName = 12;
constexpr size_t kDigits = 40;

bool IsDigestText(std::string_view text)
{
    return text.size() == kDigits &&
           std::ranges::all_of(text, [](char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f'); });
}

// --- Files ---

class FileCloser
{
public:
    // Takes ownership of the descriptor. A negative one from a failed open is accepted and never
    // closed, so callers can wrap the result before they test it.
    explicit FileCloser(int file)
        : mFile(file)
    {
    }
    // A copy would close the same descriptor a second time, and by then the number may belong to
    // another file.
    FileCloser(const FileCloser&) = delete;
    FileCloser& operator=(const FileCloser&) = delete;
    ~FileCloser()
    {
        if (mFile >= 0)
            close(mFile);
    }

private:
    int mFile;
};

// O_EXCL makes this fail when the path already exists. After a failed write the partial file
// stays, and the caller has to remove it. Empty input gives an empty file and true.
bool WriteAll(const std::string& path, std::span<const uint8_t> bytes)
{
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    const FileCloser closer(file);
    while (file >= 0 && !bytes.empty()) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written <= 0)
            return false;
        // write may take fewer bytes than it was offered, so the loop goes on with the rest.
        bytes = bytes.subspan(written);
    }
    return file >= 0;
}

// Old files are deleted by the time of their last use, which many systems don't update themselves.
void MarkUsed(int file, const struct stat& status)
{
    const int64_t now = UnixTime();
    // The first entry is the access time, the second the modification time, which is left alone. A
    // time that is at most 600 seconds old is not renewed, which spares a write to the disk at
    // each read.
    const timespec times[] = {{now, 0}, {0, UTIME_OMIT}};
    if (now - status.st_atime > 600)
        futimens(file, times);
}

std::optional<C_StringA> ReadAll(const std::string& path)
{
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    const FileCloser closer(file);
    struct stat status;
    // The size must fit the 32-bit length used below, and a folder or device is refused.
    if (file < 0 || fstat(file, &status) != 0 || !S_ISREG(status.st_mode) || status.st_size > 0x7FFFFFFF)
        return std::nullopt;
    MarkUsed(file, status);
    const int32_t size = static_cast<int32_t>(status.st_size);
    C_StringA bytes = C_StringA::Sized(size);
    for (int32_t done = 0; done < size;) {
        const ssize_t count = read(file, bytes.GetBytesForWrite() + done, static_cast<size_t>(size - done));
        // A count of 0 before the end means that the file has become shorter since fstat. The text
        // would then have an unfilled rest, so nothing is returned.
        if (count <= 0)
            return std::nullopt;
        done += static_cast<int32_t>(count);
    }
    return bytes;
}

} // namespace

C_StringA S_CacheMarker::Make(int32_t width, int32_t height, const C_StringA& name)
{
    char marker[kMarkerSize] = {};
    const uint16_t size[] = {static_cast<uint16_t>(width), static_cast<uint16_t>(height)};
    std::copy(kMarkerStart.begin(), kMarkerStart.end(), marker);
    std::memcpy(marker + kMarkerStart.size(), size, sizeof size);
    // A longer name is cut after 40 characters. A shorter one leaves zero bytes behind it, and
    // ReadName then refuses the marker because they are no digits.
    std::copy_n(name.GetText(), std::min<size_t>(kDigits, name.GetLength()), marker + kMarkerName);
    return C_StringA::FromBytes(marker, sizeof marker);
}

std::optional<C_StringA> S_CacheMarker::ReadName(std::span<const uint8_t> bytes)
{
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    if (text.size() != kMarkerSize || !text.starts_with(kMarkerStart) ||
        !IsDigestText(text.substr(kMarkerName, kDigits)))
        return std::nullopt;
    return C_StringA(text.substr(kMarkerName, kDigits));
}

// An empty directory leaves both paths empty, so IsSet is false. Otherwise both end in their
// separator, because the other methods append relative paths directly.
C_GrafikCacheFolder::C_GrafikCacheFolder(const C_StringU& directory, bool writable)
    : mDirectory(directory)
    , mWritable(writable)
{
    if (mDirectory.IsEmpty())
        return;
    mDirectory.EnsureTrailingBackslash();
    mRealPath = MapPath(mDirectory.GetView());
    if (!mRealPath.ends_with('/'))
        mRealPath += '/';
}

std::optional<std::string> C_GrafikCacheFolder::FindFile(const C_StringA& name, uint32_t& transparency) const
{
    // Set before any return, so callers may read it even when no file is found.
    transparency = kTransparencyUnknown;
    const auto relative = RelativePath(name, '/');
    if (!IsSet() || !relative)
        return std::nullopt;
    const std::string plain = mRealPath + Utf8FromWide(*relative);
    for (const auto& kind : kKinds) {
        const std::string path = plain + std::string(kind.extension);
        struct stat status;
        if (stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode)) {
            transparency = kind.transparency;
            return path;
        }
    }
    return std::nullopt;
}

C_StringU C_GrafikCacheFolder::BuildCacheFilePath(const C_StringA& name, uint32_t& transparency) const
{
    // Only the transparency is of interest here; the path is built again in the notation with
    // backslashes.
    FindFile(name, transparency);
    return BuildPathForWriting(name, transparency);
}

C_StringU C_GrafikCacheFolder::BuildPathForWriting(const C_StringA& name, uint32_t transparency) const
{
    const auto relative = RelativePath(name, '\\');
    if (!IsSet() || !relative)
        return C_StringU();
    return mDirectory.ConcatView(*relative).ConcatView(FileKindOf(transparency).wideExtension);
}

bool C_GrafikCacheFolder::WriteFile(const C_StringA& name, uint32_t transparency, std::span<const uint8_t> bytes) const
{
    const auto relative = RelativePath(name, '/');
    if (!mWritable || !relative)
        return false;
    const std::string target = mRealPath + Utf8FromWide(*relative) + std::string(FileKindOf(transparency).extension);
    // A file under the same name and extension counts as success and its content is not compared.
    if (access(target.c_str(), F_OK) == 0)
        return true;
    // The last two slashes bound the two folder levels: for "/c/a/b/cdef" they give "/c/a" and
    // "/c/a/b". mkdir creates one level only, so the outer folder comes first. Its result is
    // ignored since the folders often exist; if one is really missing, rename fails.
    const size_t second = target.rfind('/'), first = target.rfind('/', second - 1);
    mkdir(target.substr(0, first).c_str(), 0700);
    mkdir(target.substr(0, second).c_str(), 0700);

    // When the process is killed here, this file stays behind; DeleteOutdatedFiles removes it.
    static std::atomic<int> number;
    // Process id and counter keep writers in other processes and threads apart. The file lies
    // below the same root as its target because rename can't cross file systems.
    const std::string beside = mRealPath + "new-" + std::to_string(getpid()) + "-" + std::to_string(++number);
    const bool done = WriteAll(beside, bytes) && rename(beside.c_str(), target.c_str()) == 0;
    if (!done)
        unlink(beside.c_str());
    // The size limits also hold during the session. Measuring the folder is slow, so it is done only once per 16 MB
    // written.
    constexpr int64_t kBytesPerLook = 16 << 20;
    // Added for each file, so that many tiny files also lead to a look: even empty ones do after
    // 4096.
    constexpr int64_t kRoomOfFile = 4096;
    static std::atomic<int64_t> written;
    if ((written += static_cast<int64_t>(bytes.size()) + kRoomOfFile) >= kBytesPerLook) {
        written = 0;
        // With the present time as start of the session, the step for files unused in this session
        // spares those used within the last hour.
        LimitCacheSize(UnixTime());
    }
    return done;
}

std::optional<C_StringA> C_GrafikCacheFolder::ReadFile(const C_StringA& name) const
{
    uint32_t transparency;
    const auto path = FindFile(name, transparency);
    return path ? ReadAll(*path) : std::nullopt;
}

bool C_GrafikCacheFolder::ReadBitmapValue(const C_StringA& name, C_BitmapValue& value) const
{
    const auto bytes = ReadFile(name);
    if (!bytes)
        return false;
    C_Buffer buffer;
    // The file holds a nested bitmap value, so the bytes go through a buffer and the value reads
    // itself from there. False means either no file or bytes that could not be read as a value.
    buffer.SetBytesFrom(*bytes);
    return value.ReadNested(buffer);
}

void C_GrafikCacheFolder::DeleteFile(const C_StringA& name) const
{
    uint32_t transparency;
    if (const auto path = FindFile(name, transparency))
        unlink(path->c_str());
}

} // namespace client
