#include "platform/system/whole_file.h"

#include "platform/system/file_object.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace platform {

bool ReadRealFile(const std::string& realPath, std::string& content)
{
    constexpr size_t kPiece = 1 << 16; // files of the kernel report no size
    content.clear();
    const int file = open(realPath.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return false;
    struct stat data = {};
    fstat(file, &data);
    content.resize(static_cast<size_t>(std::max<off_t>(data.st_size, 0)) + 1);
    size_t length = 0;
    ssize_t count = 0;
    while ((count = read(file, content.data() + length, content.size() - length)) != 0) {
        if (count < 0 && errno != EINTR)
            break;
        length += static_cast<size_t>(std::max<ssize_t>(count, 0));
        if (length == content.size())
            content.resize(length + std::max(length, kPiece));
    }
    const int error = errno;
    close(file);
    errno = error;
    content.resize(count < 0 ? 0 : length);
    return count == 0;
}

std::string RealFileContent(const std::string& realPath)
{
    std::string content;
    ReadRealFile(realPath, content);
    return content;
}

// --- Writing --------------------------------------------------------------------------------------------------------

FileReplacement::FileReplacement(const std::string& realPath, mode_t modeOfNewFile, off_t size)
    : mPath(realPath)
{
    if (char* const target = realpath(realPath.c_str(), nullptr)) { // behind all links
        mPath = target;
        std::free(target);
    }
    // A file without write bits is read-only for every user, even for the superuser.
    if (struct stat former = {}; stat(mPath.c_str(), &former) == 0 && !(former.st_mode & 0222)) {
        errno = EACCES;
        return;
    }
    if (!OpenBeside(modeOfNewFile))
        OpenFormer(modeOfNewFile, size);
}

// Writes a file beside the former one, which it will replace. This is impossible when the folder takes no new files,
// when the new file cannot get the same owner, and when the former one has several names.
bool FileReplacement::OpenBeside(mode_t modeOfNewFile)
{
    static std::atomic<int> number;
    struct stat former = {};
    const bool isNew = lstat(mPath.c_str(), &former) != 0;
    if (!isNew && (!S_ISREG(former.st_mode) || former.st_nlink > 1))
        return false;
    mWritten = mPath + ".new-" + std::to_string(getpid()) + "-" + std::to_string(++number);
    mFile = open(mWritten.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, isNew ? modeOfNewFile : 0600);
    if (mFile < 0 || isNew ||
        (fchown(mFile, former.st_uid, former.st_gid) == 0 && fchmod(mFile, former.st_mode & 07777) == 0))
        return mFile >= 0;
    GiveUp();
    return false;
}

// Writes over the former file, which keeps its content when the disk has no room for the new one.
void FileReplacement::OpenFormer(mode_t modeOfNewFile, off_t size)
{
    mWritten = mPath;
    mFile = OpenDiskFile(mPath, O_WRONLY | O_CREAT, modeOfNewFile);
    struct stat former = {};
    if (mFile < 0 || fstat(mFile, &former) != 0)
        return;
    // Disks of other machines may not be able to tell.
    const bool hasRoom = size == 0 || fallocate(mFile, 0, 0, size) == 0 || errno == EOPNOTSUPP;
    const int error = errno;
    if (ftruncate(mFile, hasRoom ? 0 : former.st_size) == 0 && hasRoom)
        return;
    close(std::exchange(mFile, -1));
    errno = error;
}

// Half a file must not be taken for a whole one.
void FileReplacement::GiveUp()
{
    const int error = errno;
    if (mFile >= 0)
        close(mFile);
    mFile = -1;
    unlink(mWritten.c_str());
    errno = error;
}

FileReplacement::~FileReplacement()
{
    if (mFile >= 0)
        GiveUp();
}

bool FileReplacement::Finish()
{
    // A disk on another machine may report only now that it is full.
    if (close(std::exchange(mFile, -1)) == 0 && (mWritten == mPath || rename(mWritten.c_str(), mPath.c_str()) == 0))
        return true;
    GiveUp();
    return false;
}

bool WriteRealFile(const std::string& realPath, std::string_view content, mode_t modeOfNewFile)
{
    FileReplacement file(realPath, modeOfNewFile, static_cast<off_t>(content.size()));
    if (file.GetDescriptor() < 0)
        return false;
    while (!content.empty()) {
        const ssize_t count = write(file.GetDescriptor(), content.data(), content.size());
        if (count < 0 && errno != EINTR)
            return false;
        content.remove_prefix(static_cast<size_t>(std::max<ssize_t>(count, 0)));
    }
    return file.Finish();
}

} // namespace platform
