// Files by handle.
#include "platform/system/files.h"

#include "platform/system/errors.h"
#include "platform/system/file_object.h"
#include "platform/system/text.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <unistd.h>
#include <vector>

namespace platform {

namespace {

constexpr DWORD kDelete = 0x10000; // the access that deleting and moving ask for

// A file that is open in this process, and what its other users may do with it meanwhile.
struct OpenFile
{
    const FileObject* user;
    // Device and inode number together name the file, so two paths to it, such as hard links,
    // count as one.
    dev_t device;
    ino_t number;
    DWORD access;
    DWORD share;
};

// Guards gOpenFiles. The destructor of FileObject takes it, so a thread that holds it must not
// drop the last reference to a file.
std::mutex gOpenLock;
std::vector<OpenFile> gOpenFiles;

// Turns an access into the share flags that others must have granted for it: reading and writing
// together give 1 | 2 = 3.
DWORD ShareNeeded(DWORD access)
{
    return (access & GENERIC_READ ? FILE_SHARE_READ : 0) | (access & GENERIC_WRITE ? FILE_SHARE_WRITE : 0) |
           (access & kDelete ? FILE_SHARE_DELETE : 0);
}

// True means that nothing conflicts; the caller must hold gOpenLock. The test runs both ways: what
// is asked now against what earlier users share, and their access against what the newcomer
// shares. If an earlier user shares only reading (1), a request to write needs 2, and 2 & ~1 is
// not 0, so the answer is false.
bool IsSharedLocked(const struct stat& file, DWORD access, DWORD share)
{
    return std::ranges::none_of(gOpenFiles, [&](const OpenFile& other) {
        return other.device == file.st_dev && other.number == file.st_ino &&
               ((ShareNeeded(access) & ~other.share) != 0 || (ShareNeeded(other.access) & ~share) != 0);
    });
}

HANDLE FailToOpen(DWORD error)
{
    SetLastError(error);
    return INVALID_HANDLE_VALUE;
}

struct OpenMode
{
    DWORD disposition;
    int flags;
    bool empties; // empties the file, but only once the share modes allow it
};

// O_TRUNC is absent, as open() would then empty a file before the share modes are checked.
constexpr OpenMode kOpenModes[] = {
    {CREATE_NEW, O_CREAT | O_EXCL, false}, {CREATE_ALWAYS, O_CREAT, true}, {OPEN_EXISTING, 0, false},
    {OPEN_ALWAYS, O_CREAT, false},         {TRUNCATE_EXISTING, 0, true},
};

} // namespace

FileObject::~FileObject()
{
    {
        std::lock_guard lock(gOpenLock);
        std::erase_if(gOpenFiles, [this](const OpenFile& file) { return file.user == this; });
    }
    if (mDeleteOnClose)
        unlink(path.c_str());
    close(descriptor);
}

// A path that stat cannot read gives true as well, so true does not promise that the file exists.
bool MayDelete(const std::string& realPath)
{
    struct stat file = {};
    std::lock_guard lock(gOpenLock);
    if (stat(realPath.c_str(), &file) == 0 &&
        !IsSharedLocked(file, kDelete, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE))
        return Fail(ERROR_SHARING_VIOLATION);
    return true;
}

HANDLE CreateFile(const WCHAR* path, DWORD access, DWORD share, void*, DWORD disposition, DWORD attributes, HANDLE)
{
    const auto* mode = std::ranges::find(kOpenModes, disposition, &OpenMode::disposition);
    if (!path || !*path || mode == std::end(kOpenModes))
        return FailToOpen(ERROR_INVALID_PARAMETER);
    const std::string realPath = MapPath(path);
    const bool writes = (access & GENERIC_WRITE) != 0;

    // Held from the first stat to push_back, so that two threads cannot both pass the share check
    // before either is listed.
    std::lock_guard lock(gOpenLock);
    struct stat file = {};
    const bool existed = stat(realPath.c_str(), &file) == 0;
    // A file without write bits is read-only for every user, even for the superuser.
    if (existed && disposition != CREATE_NEW && (S_ISDIR(file.st_mode) || (writes && !(file.st_mode & 0222))))
        return FailToOpen(ERROR_ACCESS_DENIED);
    const int forWriting = access & GENERIC_READ ? O_RDWR : O_WRONLY;
    const int direction = writes ? forWriting : O_RDONLY;
    const int descriptor = OpenDiskFile(realPath, direction | mode->flags, 0666);
    if (descriptor < 0) {
        if (errno == EEXIST)
            SetLastError(ERROR_FILE_EXISTS);
        else
            FailForPath(realPath);
        return INVALID_HANDLE_VALUE;
    }
    // Asks again through the descriptor: the file may be new, and its entry needs the device and
    // inode of what was really opened.
    fstat(descriptor, &file);
    const bool shared = IsSharedLocked(file, access, share);
    // A file that did not exist is empty already. If shared is true inside, it was ftruncate that
    // failed, and errno must be read before close can change it.
    if (!shared || (mode->empties && existed && ftruncate(descriptor, 0) != 0)) {
        if (shared)
            FailFromErrno();
        else
            SetLastError(ERROR_SHARING_VIOLATION);
        close(descriptor);
        return INVALID_HANDLE_VALUE;
    }
    // Comes after opening, so that the creator can still write through its descriptor. Mode 0644 &
    // 0555 gives 0444.
    if (!existed && (attributes & FILE_ATTRIBUTE_READONLY))
        fchmod(descriptor, file.st_mode & 0555);
    const auto object =
        std::make_shared<FileObject>(descriptor, realPath, (attributes & FILE_FLAG_DELETE_ON_CLOSE) != 0);
    gOpenFiles.push_back({object.get(), file.st_dev, file.st_ino, access, share});
    return AddObject(object);
}

BOOL ReadFile(HANDLE handle, void* buffer, DWORD size, DWORD* done, OVERLAPPED* place)
{
    if (done)
        *done = 0;
    const auto file = FindObjectAs<FileObject>(handle);
    if (!file)
        return FALSE;
    // The high half is widened before the shift, as a 32-bit value cannot be shifted by 32.
    // OffsetHigh 1 and Offset 16 give 4294967312.
    const off_t offset = place ? static_cast<off_t>((uint64_t{place->OffsetHigh} << 32) | place->Offset) : 0;
    const ssize_t count = place ? pread(file->descriptor, buffer, size, offset) : read(file->descriptor, buffer, size);
    if (count < 0)
        return FailFromErrno();
    if (done)
        *done = static_cast<DWORD>(count);
    return place && count == 0 && size > 0 ? Fail(ERROR_HANDLE_EOF) : TRUE;
}

BOOL WriteFile(HANDLE handle, const void* buffer, DWORD size, DWORD* done, OVERLAPPED* place)
{
    if (done)
        *done = 0;
    const auto file = FindObjectAs<FileObject>(handle);
    if (!file)
        return FALSE;
    const auto* bytes = static_cast<const char*>(buffer);
    off_t offset = place ? static_cast<off_t>((uint64_t{place->OffsetHigh} << 32) | place->Offset) : 0;
    // write may take only part of the data: of 10 bytes it may take 6, and the next round sends
    // the other 4. The count in done follows each round, so after a failure it tells how much was
    // written.
    for (DWORD written = 0; written < size;) {
        const size_t left = size - written;
        const ssize_t count = place ? pwrite(file->descriptor, bytes + written, left, offset + written)
                                    : write(file->descriptor, bytes + written, left);
        if (count < 0 && errno == EINTR)
            continue;
        if (count < 0)
            return FailFromErrno();
        written += static_cast<DWORD>(count);
        if (done)
            *done = written;
    }
    return TRUE;
}

BOOL SetFilePointerEx(HANDLE handle, LONGLONG distance, LONGLONG* position, DWORD method)
{
    const auto file = FindObjectAs<FileObject>(handle);
    if (!file)
        return FALSE;
    static constexpr int kMethods[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    // The method is tested before it serves as an index into kMethods.
    const off_t place = method > FILE_END ? -1 : lseek(file->descriptor, distance, kMethods[method]);
    if (place < 0)
        return Fail(ERROR_INVALID_PARAMETER);
    if (position)
        *position = place;
    return TRUE;
}

BOOL SetEndOfFile(HANDLE handle)
{
    const auto file = FindObjectAs<FileObject>(handle);
    if (!file)
        return FALSE;
    // Moving by 0 from the current place only reads the file pointer. The file is then cut there,
    // or grows with zero bytes if the pointer is past its end.
    const off_t position = lseek(file->descriptor, 0, SEEK_CUR);
    return ftruncate(file->descriptor, position) == 0 ? TRUE : FailFromErrno();
}

BOOL GetFileSizeEx(HANDLE handle, LONGLONG* size)
{
    const auto file = FindObjectAs<FileObject>(handle);
    struct stat data = {};
    if (!file)
        return FALSE;
    if (!size)
        return Fail(ERROR_INVALID_PARAMETER);
    if (fstat(file->descriptor, &data) != 0)
        return FailFromErrno();
    *size = data.st_size;
    return TRUE;
}

BOOL FlushFileBuffers(HANDLE handle)
{
    const auto file = FindObjectAs<FileObject>(handle);
    if (!file)
        return FALSE;
    // fdatasync waits for the data and what is needed to read it back, such as the size, but not
    // for the file times.
    return fdatasync(file->descriptor) == 0 ? TRUE : FailFromErrno();
}

} // namespace platform
