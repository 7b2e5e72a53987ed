/*
 * Writes a report to a new file whose name comes from the tick count. Prepare must run beforehand,
 * while the process still works, because it stores the folder in a fixed array. Append opens the
 * file when it is first needed and drops the text if that fails.
 */
#include "diagnostics/report_file.h"

#include "base/process/temporary_files.h"
#include "diagnostics/private_files.h"
#include "diagnostics/report_facts.h"

#include "platform/system/clock.h"
#include "platform/system/paths.h"

#include <algorithm>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace client {

void C_ReportFile::Prepare()
{
    KeepText(mFolder, MapPath(GetTempDirectory().GetView()));
    // Holds one descriptor that Open gives back, so that a report file can be opened even when the
    // process has used up its descriptors.
    if (mReserved < 0)
        mReserved = open("/dev/null", O_RDONLY | O_CLOEXEC);
}

bool C_ReportFile::Open()
{
    if (mReserved >= 0)
        close(mReserved);
    mkdir(mFolder, 0700); // the folder may have been deleted meanwhile
    C_ReportText path(mPath);
    // O_EXCL refuses a name that exists, so up to 16 successive numbers are tried. The comparison
    // with != also works when the number wraps past its maximum.
    for (DWORD name = GetTickCount(), last = name + 16; mFile < 0 && name != last; ++name) {
        path.Clear();
        path.Format("%s/exp%08x.txt", mFolder, name);
        mFile = OpenPrivateFile(mPath, O_WRONLY | O_CREAT | O_EXCL);
    }
    if (mFile < 0)
        path.Clear();
    return mFile >= 0;
}

void C_ReportFile::Append(std::string_view text)
{
    if (mFile < 0 && !Open())
        return;
    while (!text.empty()) {
        char piece[4096];
        size_t size = 0;
        // One line feed can need two bytes, so space for two is required before each character.
        for (; !text.empty() && size + 2 <= sizeof piece; text.remove_prefix(1)) {
            if (text.front() == '\r') // log lines already contain CR LF
                continue;
            if (text.front() == '\n')
                piece[size++] = '\r';
            piece[size++] = text.front();
        }
        WriteWhole(mFile, piece, size);
    }
}

} // namespace client
