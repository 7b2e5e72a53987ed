#include "services/local_log.h"

#include "base/process/registry_access.h"
#include "base/text/text_sniffing.h"
#include "diagnostics/private_files.h"

#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"
#include "platform/system/machine.h"
#include "platform/system/process.h"

#include <fcntl.h>
#include <mutex>
#include <unistd.h>

namespace client {

namespace {

std::recursive_mutex lock;
bool isDecided = false;
bool isShown = false;
bool hasBegun = false;
C_StringU logPath;

// The desktops of services have names of six characters. Names with "CSD_" belong to a user's session all the same.
bool IsUserDesktop()
{
    constexpr size_t kServiceName = 6;
    const std::u16string name = DesktopName();
    return !name.empty() && (name.size() != kServiceName || name.starts_with(u"CSD_"));
}

C_StringU FindLogPath()
{
    C_StringU folder = GetInstallationDirectory();
    if (folder.IsEmpty())
        return {};
    folder.EnsureTrailingBackslash();
    folder = folder.Concat(u"_Logs\\");
    return MakePrivateFolders(folder) ? folder.Concat(u"QuarnMendro.local.log") : C_StringU();
}

// Each line is written in one piece, since several processes write to the file.
void AppendLocalLogLine(const C_StringA& text)
{
    const std::tm now = LocalCalendar(UnixTime());
    C_StringA line;
    line.Format("%02i.%02i.%04i %02i:%02i:%02i  [%d]  ", now.tm_mday, now.tm_mon + 1, now.tm_year + 1900, now.tm_hour,
                now.tm_min, now.tm_sec, static_cast<int32_t>(GetCurrentProcessId()));
    line = line.Concat(C_StringA(AsUtf8(text.GetView()))).ConcatText("\n");
    const int file = OpenPrivateFile(logPath, O_WRONLY | O_APPEND | O_CREAT);
    if (file < 0)
        return;
    WriteWhole(file, line.GetText(), static_cast<size_t>(line.GetLength()));
    close(file);
}

// The answer of the button that cancels or declines.
int32_t GetSilentAnswer(UINT kind)
{
    if (kind & 1 || (kind & 6) == 6)
        return IDCANCEL;
    if (kind & 2)
        return IDABORT;
    return kind & 4 ? IDNO : IDOK;
}

} // namespace

bool CanShowMessageBoxes()
{
    const std::scoped_lock guard(lock);
    if (!isDecided) {
        isDecided = true; // set first: a call from within gets "no"
        logPath = FindLogPath();
        isShown = IsUserDesktop();
    }
    return isShown;
}

int32_t MessageBoxOrLog(HWND owner, const C_StringU& text, const C_StringU& caption, UINT kind)
{
    if (CanShowMessageBoxes())
        return ShowMessageBox(owner, text, caption, kind);
    C_StringU entry;
    entry.Format(u"[MsgBox]  '%s': '%s'", caption.GetText(), text.GetText());
    WriteLocalLogEntry(entry);
    return GetSilentAnswer(kind);
}

void WriteLocalLogEntry(const C_StringU& text)
{
    const std::scoped_lock guard(lock);
    if (logPath.IsEmpty())
        return;
    if (!std::exchange(hasBegun, true)) {
        AppendLocalLogLine({});
        AppendLocalLogLine("[P-Info]  ''");
    }
    AppendLocalLogLine(text.ToStringA());
}

void ForgetLocalLog()
{
    const std::scoped_lock guard(lock);
    isDecided = isShown = hasBegun = false;
    logPath.Clear();
}

} // namespace client
