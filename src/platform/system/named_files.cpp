// Files and folders by path.
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/system/file_object.h"
#include "platform/system/text.h"
#include "platform/system/whole_file.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/sendfile.h>
#include <sys/statvfs.h>
#include <sys/sysmacros.h>
#include <unistd.h>

namespace platform {

namespace {

FILETIME TimeOf(const timespec& time)
{
    return FileTimeFromUnix(time.tv_sec, time.tv_nsec);
}

// Gives "/a" for "/a/b", "/" for "/b", where the slash itself must stay, and "." for a name
// without a slash.
std::string FolderOf(const std::string& path)
{
    const size_t slash = path.find_last_of('/');
    return slash == path.npos ? "." : path.substr(0, std::max<size_t>(slash, 1));
}

// Device and inode together identify a file, so this also recognizes one that is reached through a
// link or another spelling.
bool IsSameFile(const struct stat& first, const struct stat& second)
{
    return first.st_dev == second.st_dev && first.st_ino == second.st_ino;
}

// The target stays open. It takes over the write time, as copies do.
BOOL CopyContent(const std::string& source, const struct stat& data, int to)
{
    const int from = OpenDiskFile(source, O_RDONLY);
    if (from < 0)
        return FailForPath(source);
    ssize_t sent;
    // One call may send less than asked for. Without an offset the source's own position moves on,
    // so each call continues where the last one stopped, until 0 marks the end.
    while ((sent = sendfile(to, from, nullptr, 1 << 30)) > 0) {
    }
    // Must come before futimens and close, which may overwrite errno.
    if (sent < 0)
        FailFromErrno();
    // The times are set after the content, because writing would change them again.
    const timespec times[] = {data.st_atim, data.st_mtim};
    futimens(to, times); // fails if another user owns the target, which does not matter
    close(from);
    return sent == 0;
}

// The new file also takes over the mode.
BOOL CopyToNewFile(const std::string& source, const struct stat& data, const std::string& target)
{
    // O_EXCL lets the system check and create in one step, so a file that appears in the meantime
    // is not overwritten.
    const int to = OpenDiskFile(target, O_WRONLY | O_CREAT | O_EXCL, data.st_mode & 0777);
    if (to < 0)
        return errno == EEXIST ? Fail(ERROR_FILE_EXISTS) : FailForPath(target);
    BOOL copied = CopyContent(source, data, to);
    // A disk on another machine may report only now that it is full.
    if (close(to) != 0 && copied)
        copied = FailFromErrno();
    // Half a file must not be taken for a whole one.
    if (!copied)
        unlink(target.c_str());
    return copied;
}

} // namespace

// Opens regular files only. On failure it returns -1 with errno set, so callers can go on to
// FailForPath. O_NONBLOCK keeps the open from hanging on a pipe that has nobody at its other end.
int OpenDiskFile(const std::string& realPath, int flags, mode_t mode)
{
    const int file = open(realPath.c_str(), flags | O_NONBLOCK | O_NOCTTY | O_CLOEXEC, mode);
    struct stat data = {};
    if (file < 0 || (fstat(file, &data) == 0 && S_ISREG(data.st_mode)))
        return file;
    close(file);
    // Set after close, which might change errno. If fstat failed, the mode is still 0 and the
    // result is EACCES.
    errno = S_ISDIR(data.st_mode) ? EISDIR : EACCES;
    return -1;
}

// Call it right after the failure, while errno still belongs to that. ENOENT can mean a missing
// file or a missing folder; only if the folder is missing, too, does the caller get "path not
// found".
BOOL FailForPath(const std::string& realPath)
{
    if (errno == ENOENT && access(FolderOf(realPath).c_str(), F_OK) != 0)
        return Fail(ERROR_PATH_NOT_FOUND);
    return FailFromErrno();
}

DWORD AttributesOf(const struct stat& file)
{
    const DWORD kind = S_ISDIR(file.st_mode) ? FILE_ATTRIBUTE_DIRECTORY : FILE_ATTRIBUTE_ARCHIVE;
    // Read-only means that nobody has the right to write: 0444 is, 0644 is not.
    return kind | (file.st_mode & 0222 ? 0 : FILE_ATTRIBUTE_READONLY);
}

void FillFileData(const std::string& realPath, const struct stat& file, FILE_ATTRIBUTE_DATA& data)
{
    data.dwFileAttributes = AttributesOf(file);
    data.ftLastAccessTime = TimeOf(file.st_atim);
    data.ftLastWriteTime = TimeOf(file.st_mtim);
    // The write time stands in where the file system does not record when a file was created. The
    // mask tells whether statx really delivered that time.
    data.ftCreationTime = data.ftLastWriteTime;
    struct statx more = {};
    if (statx(AT_FDCWD, realPath.c_str(), 0, STATX_BTIME, &more) == 0 && (more.stx_mask & STATX_BTIME))
        data.ftCreationTime = FileTimeFromUnix(more.stx_btime.tv_sec, more.stx_btime.tv_nsec);
    const uint64_t size = S_ISDIR(file.st_mode) ? 0 : static_cast<uint64_t>(file.st_size);
    // A file of 5 GiB, 0x140000000 bytes, gives 1 as the high part and 0x40000000 as the low part.
    data.nFileSizeHigh = static_cast<DWORD>(size >> 32);
    data.nFileSizeLow = static_cast<DWORD>(size);
}

// With failIfExists the target is created directly, and the creation itself detects an existing
// one. Otherwise the content goes through a FileReplacement, after the checks that could still
// refuse the copy.
BOOL CopyFile(const WCHAR* source, const WCHAR* target, BOOL failIfExists)
{
    const std::string from = MapPath(source), to = MapPath(target);
    struct stat fromData = {}, toData = {};
    if (stat(from.c_str(), &fromData) != 0)
        return FailForPath(from);
    if (S_ISDIR(fromData.st_mode))
        return Fail(ERROR_ACCESS_DENIED);
    if (failIfExists)
        return CopyToNewFile(from, fromData, to);
    // Source and target may be one file under two names, which must be found out before the target
    // is replaced.
    if (stat(to.c_str(), &toData) == 0 && IsSameFile(fromData, toData))
        return Fail(ERROR_SHARING_VIOLATION);
    if (!MayDelete(to))
        return FALSE;
    // What can't be read must not cost the file that it would replace.
    if (const int file = OpenDiskFile(from, O_RDONLY); file < 0 || close(file) != 0)
        return FailForPath(from);
    FileReplacement copy(to, fromData.st_mode & 0777, fromData.st_size);
    if (copy.GetDescriptor() < 0)
        return FailForPath(to);
    // Finish() is reached only when the whole content has been copied.
    return CopyContent(from, fromData, copy.GetDescriptor()) && (copy.Finish() || FailFromErrno());
}

BOOL MoveFile(const WCHAR* source, const WCHAR* target)
{
    const std::string from = MapPath(source);
    std::string to = MapPath(target);
    struct stat fromData = {}, toData = {};
    // lstat looks at a symbolic link itself, so the link is moved and not what it points to.
    if (lstat(from.c_str(), &fromData) != 0)
        return FailForPath(from);
    if (!MayDelete(from))
        return FALSE;
    // When only the letter case of the name changes, the target is the file itself and gets the new spelling.
    if (lstat(to.c_str(), &toData) == 0 && IsSameFile(fromData, toData))
        to = MapNewPath(target);
    // For "a.txt" to "A.TXT", MapPath finds the existing "a.txt" and MapNewPath then keeps
    // "A.TXT", so the move goes on. Only a target with exactly the same spelling ends here.
    if (to == from)
        return TRUE;
    // With this flag an existing target makes the call fail with EEXIST instead of being replaced.
    int result = renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE);
    if (result != 0 && errno == EINVAL) { // disks of other machines may not know how to keep what exists
        // Set in advance, because here a successful lstat is the failure and leaves no error of
        // its own. If rename is tried and fails, it sets errno itself.
        errno = EEXIST;
        result = lstat(to.c_str(), &toData) == 0 ? -1 : rename(from.c_str(), to.c_str());
    }
    if (result == 0)
        return TRUE;
    // Files are copied to another file system; folders cannot be moved there.
    if (errno == EXDEV && S_ISREG(fromData.st_mode))
        return CopyToNewFile(from, fromData, to) && (unlink(from.c_str()) == 0 || FailFromErrno());
    return FailForPath(to);
}

BOOL DeleteFile(const WCHAR* path)
{
    const std::string realPath = MapPath(path);
    struct stat file = {};
    if (lstat(realPath.c_str(), &file) != 0)
        return FailForPath(realPath);
    // unlink would remove a write-protected file, because it needs rights to the folder only. So
    // such files are refused here; symbolic links are exempt.
    if (S_ISDIR(file.st_mode) || (S_ISREG(file.st_mode) && !(file.st_mode & 0222)))
        return Fail(ERROR_ACCESS_DENIED);
    if (!MayDelete(realPath))
        return FALSE;
    return unlink(realPath.c_str()) == 0 ? TRUE : FailForPath(realPath);
}

BOOL CreateDirectory(const WCHAR* path, void*)
{
    const std::string realPath = MapPath(path);
    if (mkdir(realPath.c_str(), 0777) == 0)
        return TRUE;
    // For mkdir, ENOENT means that a folder above the new one is missing.
    return errno == ENOENT ? Fail(ERROR_PATH_NOT_FOUND) : FailFromErrno();
}

BOOL RemoveDirectory(const WCHAR* path)
{
    const std::string realPath = MapPath(path);
    return rmdir(realPath.c_str()) == 0 ? TRUE : FailForPath(realPath);
}

// The number for the level of detail is ignored. On failure data keeps its old content.
BOOL GetFileAttributesEx(const WCHAR* path, int, FILE_ATTRIBUTE_DATA* data)
{
    if (!data)
        return Fail(ERROR_INVALID_PARAMETER);
    const std::string realPath = MapPath(path);
    struct stat file = {};
    if (stat(realPath.c_str(), &file) != 0)
        return FailForPath(realPath);
    FillFileData(realPath, file, *data);
    return TRUE;
}

DWORD GetFileAttributes(const WCHAR* path)
{
    FILE_ATTRIBUTE_DATA data;
    return GetFileAttributesEx(path, 0, &data) ? data.dwFileAttributes : INVALID_FILE_ATTRIBUTES;
}

} // namespace platform
