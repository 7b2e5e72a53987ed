/*
 * Creates folders and opens files with rights for the owner alone, and writes to them completely.
 * Paths in the client's own form pass through MapPath before they reach the system calls.
 * MakeLogFolder builds on MakePrivateFolders and tries its places in order.
 */
#include "diagnostics/private_files.h"

#include "base/process/registry_access.h"
#include "base/process/temporary_files.h"

#include "platform/system/paths.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace client {

bool MakePrivateFolders(const C_StringU& folder)
{
    const std::string path = MapPath(folder.GetView());
    // The search starts at 1 to skip the leading slash. For "/a/b/c" the loop creates "/a" and
    // "/a/b", and the call after it the whole path. Errors are ignored here, since existing
    // folders also cause them; the final stat decides.
    for (size_t end = path.find('/', 1); end != path.npos; end = path.find('/', end + 1))
        mkdir(path.substr(0, end).c_str(), 0700);
    mkdir(path.c_str(), 0700);
    struct stat data
    {
    };
    return stat(path.c_str(), &data) == 0 && S_ISDIR(data.st_mode);
}

C_StringU MakeLogFolder(const C_StringU& below)
{
    C_StringU installation = GetInstallationDirectory();
    if (!installation.IsEmpty())
        installation.EnsureTrailingBackslash();
    for (const C_StringU& place : {installation, GetTempDirectory()}) {
        const C_StringU folder = place.Concat(u"_Logs\\").Concat(below);
        // The folder may have existed before with other rights, so its presence does not prove
        // that it can be written to.
        if (MakePrivateFolders(folder) && access(MapPath(folder.GetView()).c_str(), W_OK) == 0)
            return folder;
    }
    return {};
}

int OpenPrivateFile(const char* realPath, int flags)
{
    const int file = open(realPath, flags | O_CLOEXEC | O_NOFOLLOW, 0600);
    struct stat data
    {
    };
    // The test uses the open descriptor, not the path, so it describes the very file that was
    // opened. A failed open returns its negative value directly.
    if (file < 0 || (fstat(file, &data) == 0 && S_ISREG(data.st_mode) && data.st_uid == geteuid()))
        return file;
    close(file);
    return -1;
}

int OpenPrivateFile(const C_StringU& path, int flags)
{
    return OpenPrivateFile(MapPath(path.GetView()).c_str(), flags);
}

bool WriteWhole(int file, const void* bytes, size_t size)
{
    // write may take only a part: if it takes 4 of 10 bytes, the next round offers the other 6. An
    // interruption by a signal counts as 0 bytes and is repeated.
    for (auto next = static_cast<const char*>(bytes); size > 0;) {
        const ssize_t written = write(file, next, size);
        if (written < 0 && errno != EINTR)
            return false;
        next += written < 0 ? 0 : written;
        size -= static_cast<size_t>(written < 0 ? 0 : written);
    }
    return true;
}

} // namespace client
