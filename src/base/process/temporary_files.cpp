/*
 * Builds file names from a prefix and the tick count, and hands a written text to the user's
 * program.
 */
#include "base/process/temporary_files.h"

#include "platform/system/clock.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"

#include <fstream>

namespace client {

C_StringU GetTempDirectory()
{
    WCHAR folder[MAX_PATH];
    const DWORD length = GetTempPath(MAX_PATH, folder);
    return C_StringU(length < MAX_PATH ? folder : u"");
}

C_StringU MakeUniqueTempFileName(const C_StringU& prefix, const C_StringU& extension)
{
    const C_StringU folder = GetTempDirectory();
    while (true) {
        C_StringU path;
        path.Format(u"%s%s_%08x.%s", folder.GetText(), prefix.GetText(), GetTickCount(), extension.GetText());
        if (GetFileAttributes(path.GetText()) == INVALID_FILE_ATTRIBUTES)
            return path;
        // The name changes only with the tick count, so a taken name is tried again after a short
        // wait.
        Sleep(2);
    }
}

void OpenAsTemporaryFile(const C_StringU& prefix, const C_StringU& extension, const C_StringA& utf8)
{
    const C_StringU path = MakeUniqueTempFileName(prefix, extension);
    std::ofstream file(platform::MapPath(path.GetText()), std::ios::binary);
    file << utf8.GetView();
    // Closing writes out what is still buffered and must come before the program opens the file.
    // The test below then covers opening, writing and closing together.
    file.close();
    if (file)
        ShellExecute(0, u"open", path.GetText());
}

} // namespace client
