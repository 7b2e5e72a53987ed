#include "platform/system/whole_file.h"

#include <algorithm>
#include <cerrno>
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

} // namespace platform
