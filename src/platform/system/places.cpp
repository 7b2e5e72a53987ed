// The folders of the user, of temporary files and of the program, and the current folder.
#include "platform/system/errors.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/text.h"

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <pwd.h>
#include <random>
#include <sys/stat.h>
#include <unistd.h>

namespace platform {

namespace {

// The length, or the size needed when the buffer is too small.
DWORD CopyPath(const std::u16string& text, WCHAR* buffer, DWORD size)
{
    const auto length = static_cast<DWORD>(text.size());
    // The terminator counts as well: a text of 5 characters needs a size of 6. With size 5 nothing
    // is written and the result is 6; with size 6 the result is 5. A result below the size
    // therefore means that the text was copied.
    if (!buffer || length + 1 > size)
        return length + 1;
    std::copy_n(text.c_str(), length + 1, buffer);
    return length;
}

bool IsOwnFolder(const std::string& path)
{
    struct stat data = {};
    // lstat does not follow a symbolic link, so a link of this name fails the folder test even
    // when it leads to a folder of the user.
    return lstat(path.c_str(), &data) == 0 && S_ISDIR(data.st_mode) && data.st_uid == getuid() &&
           (data.st_mode & 0777) == 0700;
}

// Only the user can read this folder, and no one else can have prepared it.
std::string OwnTempFolder()
{
    const char* base = getenv("TMPDIR");
    const std::string parent = base && *base ? base : "/tmp";
    const std::string usual = parent + "/platform-" + std::to_string(getuid());
    // The result is not looked at, because the folder may be there from an earlier run.
    // IsOwnFolder decides in both cases.
    mkdir(usual.c_str(), 0700);
    if (IsOwnFolder(usual))
        return usual;
    // A static, so the process makes at most one folder with a random name and later calls get the
    // same one. mkdtemp replaces the X characters in place and needs a writable text.
    static const std::string own = [&] {
        std::string pattern = usual + "-XXXXXX";
        const char* made = mkdtemp(pattern.data());
        return std::string(made ? made : "/tmp");
    }();
    return own;
}

std::u16string TempPath()
{
    // The backslash at the end lets a caller append a file name directly.
    return UnmapPath(OwnTempFolder()) + u"\\";
}

// Drive and folders from the root on, with backslashes and without "." and "..".
std::u16string FullPath(std::u16string_view path)
{
    std::u16string root, rest(path);
    if (path.size() >= 2 && path[1] == ':') {
        root = path.substr(0, 2);
        rest = path.substr(2);
    } else if (path.starts_with(u"\\\\")) {
        // The loop below puts a backslash before each part, so the root holds only the first of
        // the two: "\" with the parts host and share becomes "\\host\share".
        root = u"\\";
        rest = path.substr(1);
    } else if (path.starts_with(u"/")) {
        return FullPath(UnmapPath(Utf8FromWide(path)));
    } else {
        const std::u16string current = CurrentFolder();
        // With the current folder C:\work, "a\..\b" gives the root "C:" and the rest
        // "\work\a\..\b", which ends as "C:\work\b".
        root = current.substr(0, 2);
        rest = path.starts_with(u"\\") ? rest : current.substr(2) + u"\\" + rest;
    }
    const std::vector<std::string> parts = SplitPath(rest, false);
    std::u16string result = root;
    for (const std::string& part : parts)
        result += u"\\" + WideFromUtf8(part);
    // A separator at the end of the input is kept, and a bare drive gets one: "C:" becomes "C:\".
    if (parts.empty() || (!rest.empty() && IsSeparator(rest.back())))
        result += u"\\";
    return result;
}

} // namespace

std::u16string CurrentFolder()
{
    // With an error code current_path does not throw when the current folder is gone; it returns
    // an empty path.
    std::error_code ignored;
    return UnmapPath(std::filesystem::current_path(ignored).string());
}

std::string HomeFolder()
{
    const char* const home = getenv("HOME");
    if (home && *home)
        return home;
    return ReadAccount().home;
}

S_Account ReadAccount()
{
    char texts[16384];
    passwd entry;
    passwd* found = nullptr;
    // The pointers in the entry lead into the local buffer, so the return copies both texts before
    // the buffer ends.
    if (getpwuid_r(getuid(), &entry, texts, sizeof texts, &found) == 0 && found)
        return {found->pw_name, found->pw_dir};
    return {std::to_string(getuid())};
}

std::string UserFolder(const char* variable, const std::string& usualName)
{
    const char* const folder = getenv(variable);
    return folder && *folder ? folder : HomeFolder() + "/" + usualName;
}

DWORD GetTempPath(DWORD size, WCHAR* buffer)
{
    return CopyPath(TempPath(), buffer, size);
}

DWORD GetCurrentDirectory(DWORD size, WCHAR* buffer)
{
    return CopyPath(CurrentFolder(), buffer, size);
}

DWORD GetFullPathName(const WCHAR* path, DWORD size, WCHAR* buffer, WCHAR** filePart)
{
    if (!path || !*path)
        return static_cast<DWORD>(Fail(ERROR_INVALID_PARAMETER));
    const std::u16string full = FullPath(path);
    const DWORD length = CopyPath(full, buffer, size);
    if (filePart) {
        // For "C:\a\b.txt" this is 5, the index of "b.txt". When the path ends with a backslash
        // there is no file part and the pointer becomes null.
        const size_t last = full.find_last_of(u'\\') + 1;
        *filePart = length < size && last < full.size() ? buffer + last : nullptr;
    }
    return length;
}

DWORD GetModuleFileName(HMODULE, WCHAR* buffer, DWORD size)
{
    if (!buffer || size == 0)
        return static_cast<DWORD>(Fail(ERROR_INVALID_PARAMETER));
    std::error_code ignored;
    const std::u16string name = UnmapPath(std::filesystem::read_symlink("/proc/self/exe", ignored).string());
    // One place is kept for the terminator. With size 4, "C:\app" is cut to "C:\" and the result
    // is 4, the full size, with the error set.
    const size_t copied = name.copy(buffer, size - 1);
    buffer[copied] = 0;
    if (copied < name.size()) {
        SetLastError(ERROR_INSUFFICIENT_BUFFER);
        return size;
    }
    return static_cast<DWORD>(copied);
}

UINT GetTempFileName(const WCHAR* folder, const WCHAR* prefix, UINT number, WCHAR* buffer)
{
    if (!folder || !buffer)
        return static_cast<UINT>(Fail(ERROR_INVALID_PARAMETER));
    std::u16string start = folder;
    if (!start.empty() && !IsSeparator(start.back()))
        start += u'\\';
    start += std::u16string_view(prefix ? prefix : u"").substr(0, 3);
    static thread_local std::minstd_rand random{std::random_device{}()};
    for (int attempt = 0; attempt < 10'000; ++attempt) {
        // A chosen value lies between 1 and 0xFFFF. Of a number given by the caller only the low
        // 16 bits count: 0x12345 gives "2345.tmp".
        const UINT value = number ? number & 0xFFFF : 1 + random() % 0xFFFF;
        const std::u16string name = start + Format(u"%X.tmp", value);
        // The buffer comes without a size, so callers must provide MAX_PATH characters; this limit
        // leaves room for the terminator.
        if (name.size() >= MAX_PATH)
            return static_cast<UINT>(Fail(ERROR_INVALID_PARAMETER));
        int file = -1;
        if (number == 0) {
            // O_EXCL tests and creates in one step, so two programs cannot get the same name. The
            // empty file stays to reserve it. With a number from the caller no file is made.
            file = open(MapPath(name).c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
            if (file < 0 && errno == EEXIST)
                continue;
            if (file < 0)
                return static_cast<UINT>(errno == ENOENT ? Fail(ERROR_PATH_NOT_FOUND) : FailFromErrno());
            close(file);
        }
        std::copy_n(name.c_str(), name.size() + 1, buffer);
        return value;
    }
    return static_cast<UINT>(Fail(ERROR_FILE_EXISTS));
}

} // namespace platform
