// What the file calls share: the open file behind a handle, and checks of a path.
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

// Opens a file as open() does, but only a regular one: a pipe would wait for its other end, and some devices can be
// read for ever.
int OpenDiskFile(const std::string& realPath, int flags, mode_t mode = 0);

// Sets the last error from errno; a missing file in a missing folder is "path not found". Returns false.
BOOL FailForPath(const std::string& realPath);

// Asks whether the other users of the file in this process allow it.
bool MayDelete(const std::string& realPath);

DWORD AttributesOf(const struct stat& file);
// Fills in times, size and attributes. The creation time is the write time if the file system does not know it.
void FillFileData(const std::string& realPath, const struct stat& file, FILE_ATTRIBUTE_DATA& data);

} // namespace platform
