// The content of a file of the system. (Streams of the standard library throw when the system fails to read.)
#pragma once

#include <string>

namespace platform {

// False with errno set when the file, or a part of it, cannot be read; then the content stays empty.
bool ReadRealFile(const std::string& realPath, std::string& content);

// What can be had of it.
std::string RealFileContent(const std::string& realPath);

} // namespace platform
