// Reads and writes whole files by their real path. (Streams of the standard library throw when the system fails to
// read.)
#pragma once

#include <string>
#include <string_view>
#include <sys/types.h>

namespace platform {

// Returns false, with errno set, when the file, or a part of it, cannot be read; then the content stays empty.
bool ReadRealFile(const std::string& realPath, std::string& content);

// Returns an empty text when the file cannot be read.
std::string RealFileContent(const std::string& realPath);

// New content for a file. The former content stays until the new one is complete; owner, permissions and links stay for
// good.
class FileReplacement
{
public:
    FileReplacement(const std::string& realPath, mode_t modeOfNewFile, off_t size); // in bytes
    ~FileReplacement(); // without Finish, the content is given up
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    int GetDescriptor() const { return mFile; } // -1, with errno set, when the file cannot be written
    bool Finish();                              // false, with errno set, when the content is not on the disk

private:
    bool OpenBeside(mode_t modeOfNewFile);
    void OpenFormer(mode_t modeOfNewFile, off_t size);
    void GiveUp();

    std::string mPath;
    std::string mWritten; // the path of what is written
    int mFile = -1;
};

// Returns false, with errno set, when the file keeps its former content.
bool WriteRealFile(const std::string& realPath, std::string_view content, mode_t modeOfNewFile = 0666);

} // namespace platform
