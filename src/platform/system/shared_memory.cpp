#include "platform/system/shared_memory.h"

#include "platform/system/errors.h"
#include "platform/system/file_object.h"
#include "platform/system/text.h"

#include <cerrno>
#include <fcntl.h>
#include <map>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace platform {

namespace {

// A named block of the kernel outlives its users, so they are counted: each holds a shared lock on it, which the kernel
// takes away even from a process that crashes. A process that gets the exclusive lock is the only user and may remove
// the name.
class Mapping : public SystemObject
{
public:
    Mapping(int descriptor, std::string name, uint64_t size)
        : descriptor(descriptor)
        , size(size)
        , mName(std::move(name))
    {
    }

    ~Mapping() override
    {
        if (!mName.empty() && flock(descriptor, LOCK_EX | LOCK_NB) == 0)
            shm_unlink(mName.c_str());
        close(descriptor);
    }

    const int descriptor;
    const uint64_t size;

private:
    std::string mName; // empty for files and blocks without a name
};

// The user's number keeps the blocks of different users apart. Special characters are written as numbers.
std::string KernelName(const WCHAR* name)
{
    std::string result = Format("/platform-%u-", static_cast<unsigned>(getuid()));
    for (const char byte : Utf8FromWide(name)) {
        const bool plain =
            (byte >= '0' && byte <= '9') || (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z') || byte == '_';
        result += plain ? std::string(1, byte) : Format("%%%02X", static_cast<unsigned char>(byte));
    }
    return result.substr(0, 250);
}

bool IsLinked(int descriptor)
{
    struct stat data = {};
    return fstat(descriptor, &data) == 0 && data.st_nlink > 0;
}

uint64_t BlockSize(int descriptor)
{
    struct stat data = {};
    return fstat(descriptor, &data) == 0 ? static_cast<uint64_t>(data.st_size) : 0;
}

// Returns null, with errno ENOENT, when no block of this name is in use.
std::shared_ptr<Mapping> OpenNamed(const std::string& name)
{
    for (;;) {
        const int descriptor = shm_open(name.c_str(), O_RDWR | O_CLOEXEC, 0);
        if (descriptor < 0)
            return nullptr;
        struct stat data = {};
        if (fstat(descriptor, &data) != 0 || data.st_uid != geteuid()) {
            close(descriptor);
            errno = EACCES;
            return nullptr;
        }
        if (flock(descriptor, LOCK_EX | LOCK_NB) == 0) { // the block is not in use any more
            if (IsLinked(descriptor))
                shm_unlink(name.c_str());
            close(descriptor);
            continue;
        }
        flock(descriptor, LOCK_SH); // waits until its creator has given it its size
        if (IsLinked(descriptor))
            return std::make_shared<Mapping>(descriptor, name, BlockSize(descriptor));
        close(descriptor); // its last user removed the name meanwhile
    }
}

// Returns null, with errno EEXIST, when another process or thread was faster.
std::shared_ptr<Mapping> CreateNamed(const std::string& name, uint64_t size)
{
    for (;;) {
        const int descriptor = shm_open(name.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
        if (descriptor < 0)
            return nullptr;
        flock(descriptor, LOCK_EX);
        const bool sized = ftruncate(descriptor, static_cast<off_t>(size)) == 0;
        const bool named = IsLinked(descriptor); // false if another process removed the new block as an unused one
        if (!sized || !named) {
            if (named)
                shm_unlink(name.c_str());
            close(descriptor);
            if (!sized)
                return nullptr;
            continue;
        }
        flock(descriptor, LOCK_SH);
        if (IsLinked(descriptor))
            return std::make_shared<Mapping>(descriptor, name, size);
        close(descriptor);
    }
}

HANDLE CreateNamedMapping(const std::string& name, uint64_t size)
{
    for (;;) {
        if (const auto existing = OpenNamed(name)) {
            SetLastError(ERROR_ALREADY_EXISTS);
            return AddObject(existing);
        }
        if (errno != ENOENT)
            break;
        if (const auto created = CreateNamed(name, size)) {
            SetLastError(ERROR_SUCCESS); // tells callers that the block is new
            return AddObject(created);
        }
        if (errno != EEXIST)
            break;
    }
    return static_cast<HANDLE>(FailFromErrno());
}

// A view keeps its mapping, and with it the name, alive.
struct MappedView
{
    std::shared_ptr<Mapping> mapping;
    size_t size;
};
std::mutex gViewsLock;
std::map<const void*, MappedView> gViews;

} // namespace

HANDLE CreateFileMapping(HANDLE file, void*, DWORD protection, DWORD sizeHigh, DWORD sizeLow, const WCHAR* name)
{
    uint64_t size = (uint64_t{sizeHigh} << 32) | sizeLow;
    if (file != INVALID_HANDLE_VALUE) {
        const auto object = FindObjectAs<FileObject>(file);
        if (!object)
            return 0;
        const uint64_t fileSize = BlockSize(object->descriptor);
        size = size ? size : fileSize;
        if (size == 0)
            return static_cast<HANDLE>(Fail(ERROR_INVALID_PARAMETER));
        if (size > fileSize &&
            (protection != PAGE_READWRITE || ftruncate(object->descriptor, static_cast<off_t>(size)) != 0))
            return static_cast<HANDLE>(Fail(ERROR_ACCESS_DENIED));
        return AddObject(std::make_shared<Mapping>(fcntl(object->descriptor, F_DUPFD_CLOEXEC, 0), "", size));
    }
    if (size == 0)
        return static_cast<HANDLE>(Fail(ERROR_INVALID_PARAMETER));
    if (name && *name)
        return CreateNamedMapping(KernelName(name), size);
    const int descriptor = memfd_create("mapping", MFD_CLOEXEC);
    if (descriptor < 0 || ftruncate(descriptor, static_cast<off_t>(size)) != 0)
        return static_cast<HANDLE>(FailFromErrno());
    return AddObject(std::make_shared<Mapping>(descriptor, "", size));
}

HANDLE OpenFileMapping(DWORD, BOOL, const WCHAR* name)
{
    const auto existing = name && *name ? OpenNamed(KernelName(name)) : nullptr;
    if (!existing)
        FailFromErrno();
    return AddObject(existing);
}

void* MapViewOfFile(HANDLE handle, DWORD access, DWORD offsetHigh, DWORD offsetLow, size_t size)
{
    const auto mapping = FindObjectAs<Mapping>(handle);
    if (!mapping)
        return nullptr;
    const uint64_t offset = (uint64_t{offsetHigh} << 32) | offsetLow;
    if (offset >= mapping->size || size > mapping->size - offset) {
        Fail(ERROR_ACCESS_DENIED);
        return nullptr;
    }
    const size_t length = size ? size : mapping->size - offset;
    const int protection = (access & FILE_MAP_WRITE) ? PROT_READ | PROT_WRITE : PROT_READ;
    void* view = mmap(nullptr, length, protection, MAP_SHARED, mapping->descriptor, static_cast<off_t>(offset));
    if (view == MAP_FAILED) {
        FailFromErrno();
        return nullptr;
    }
    std::lock_guard lock(gViewsLock);
    gViews[view] = {mapping, length};
    return view;
}

BOOL UnmapViewOfFile(const void* address)
{
    MappedView view;
    {
        std::lock_guard lock(gViewsLock);
        const auto found = gViews.find(address);
        if (found == gViews.end())
            return Fail(ERROR_INVALID_PARAMETER);
        view = std::move(found->second);
        gViews.erase(found);
    }
    munmap(const_cast<void*>(address), view.size);
    return TRUE;
}

} // namespace platform
