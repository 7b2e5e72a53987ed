// What the file calls share among themselves: the open file behind a handle, and what a path is refused for.
#pragma once

#include "platform/system/files.h"
#include "platform/system/objects.h"

#include <string>
#include <sys/stat.h>

namespace platform {

class FileObject : public SystemObject
{
public:
    FileObject(int descriptor, std::string path, bool deleteOnClose)
        : descriptor(descriptor)
        , path(std::move(path))
        , mDeleteOnClose(deleteOnClose)
    {
    }
    ~FileObject() override;

    const int descriptor;
    const std::string path;

private:
    bool mDeleteOnClose;
};

// As open() does, but only files on a disk: a pipe would wait for somebody at its other end, and some devices never
// end.
int OpenDiskFile(const std::string& realPath, int flags, mode_t mode = 0);

// Sets the last error from errno; a missing file in a missing folder is "path not found". Answers false.
BOOL FailForPath(const std::string& realPath);

// May the file be opened so, as far as its other users in this process (or the test's hook) allow?
bool IsShared(const std::string& realPath, const struct stat& file, DWORD access);
bool MayDelete(const std::string& realPath);

DWORD AttributesOf(const struct stat& file);
// Access and write times, size and attributes; created as far as the file system knows.
void FillFileData(const std::string& realPath, const struct stat& file, FILE_ATTRIBUTE_DATA& data);

} // namespace platform
