// Reads whole files by their real path. (Streams of the standard library throw when the system fails to read.)
#pragma once

#include <string>

namespace platform {

// Returns false, with errno set, when the file, or a part of it, cannot be read; then the content stays empty.
bool ReadRealFile(const std::string& realPath, std::string& content);

// Returns an empty text when the file cannot be read.
std::string RealFileContent(const std::string& realPath);

} // namespace platform
