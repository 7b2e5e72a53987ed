/*
 * Writes text logs, one file for each C_QuarnDebugfile, in a _Logs folder below the installation
 * folder or the folder for temporary files. The constructor derives the name and the level from
 * the kind of log, but the file is only created by the first line that is written. Log filters by
 * level and passes the line to WriteRaw, which adds the time stamp and the indentation for the
 * open scopes of the thread. The file, the path, the line buffer and the scopes are guarded by
 * mLock. C_SharedLog hands out a log that other threads may replace meanwhile.
 */
#include "diagnostics/log_file.h"

#include "base/process/clock.h"
#include "base/process/registry_access.h"
#include "base/process/temporary_files.h"
#include "base/text/text_sniffing.h"
#include "diagnostics/crash_report.h"
#include "diagnostics/log_tail.h"
#include "diagnostics/private_files.h"

#include "platform/system/clock.h"
#include "platform/system/files.h"
#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"

#include <algorithm>
#include <fcntl.h>
#include <unistd.h>

namespace client {

namespace {

// The limit is for each thread, not for the whole log.
constexpr size_t kMostScopes = 32;
constexpr char kSeparator[] = "--------------------------------------------------------------------------------";

struct KindNames
{
    const char* kindSwitch;
    const char* stem;
};
// The value of E_LogKind is the index, so the order here must stay the same as in the enumeration.
constexpr KindNames kKinds[] = {{"-SendMail", "SendMail"},
                                {"-APIHook", "APIHook"},
                                {"-MessageFlow", "MessageFlow"},
                                {"-DebugBroker", "DebugBroker"},
                                {"-Debug", "Debug"}};

// The base directory must end with a backslash, because none is added here.
C_StringU LogPath(const C_StringU& baseDirectory, const C_StringA& name)
{
    return baseDirectory + C_StringU(u"_Logs\\") + name.ToStringU() + C_StringU(u".log");
}

C_StringU FolderOf(const C_StringU& path)
{
    // Without the last backslash. LogPath always puts one into the path, so the search finds it.
    return path.Left(static_cast<int32_t>(path.GetView().rfind(u'\\')));
}

// "20.08.2020 10:11:12,345  "
void AppendStamp(std::string& line)
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    // Fills the digits from the right, so 7 with two digits gives "07". Higher digits are cut off,
    // and the buffer has room for four at most.
    const auto number = [&](uint32_t value, int digits, char after) {
        char text[4];
        for (int i = digits; i-- > 0; value /= 10)
            text[i] = static_cast<char>('0' + value % 10);
        line.append(text, static_cast<size_t>(digits)) += after;
    };
    number(now.wDay, 2, '.'), number(now.wMonth, 2, '.'), number(now.wYear, 4, ' ');
    number(now.wHour, 2, ':'), number(now.wMinute, 2, ':'), number(now.wSecond, 2, ',');
    number(now.wMilliseconds, 3, ' ');
    line += ' ';
}

void AppendWithLineEnds(std::string& line, std::string_view text)
{
    // Each line feed becomes a carriage return and a line feed, and one more pair ends the text:
    // "a\nb" becomes "a\r\nb\r\n". An empty text thus gives an empty line.
    for (size_t end = text.find('\n'); end != text.npos; end = text.find('\n')) {
        line.append(text.substr(0, end)).append("\r\n");
        text.remove_prefix(end + 1);
    }
    line.append(text).append("\r\n");
}

} // namespace

void GetLogKindNames(int32_t kind, C_StringA& stem, C_StringA& kindSwitch)
{
    // An unknown kind gets an empty switch, by which the constructor recognises it, and the stem
    // ".FE".
    const bool isKnown = kind >= 0 && kind < static_cast<int32_t>(std::size(kKinds));
    kindSwitch = isKnown ? kKinds[kind].kindSwitch : "";
    stem = isKnown ? kKinds[kind].stem : "";
    stem += ".FE";
}

// Returns the stored number itself, which callers use as the level; 0 means off.
int32_t IsLoggingEnabledSetting(const C_StringA& kindSwitch)
{
    return static_cast<int32_t>(
        RegReadDwordValue(kMakerSettings, C_StringU(u"Quarn.Mendro\\EnableLogging").ConcatA(kindSwitch)));
}

C_QuarnDebugfile::C_QuarnDebugfile(E_LogKind kind, int32_t level)
{
    C_StringA stem, kindSwitch;
    GetLogKindNames(kind, stem, kindSwitch);
    if (kindSwitch.IsEmpty())
        return;
    C_StringA name;
    // A name looks like Debug\SendMail.FE_2020.08.20_10.11.12_4711. The process id keeps two
    // processes apart that start in the same second.
    name.Format("Debug\\%s%S_%d", stem.GetText(), FormatCurrentTime(u"_%Y.%m.%d_%H.%M.%S").GetText(),
                GetCurrentProcessId());
    // Must come before SetLevel, which builds the path from the name and directory set here, and
    // whose threshold Open would reset to 0.
    Open(name);
    // A level of -1 stands for the one in the registry. The debug log ignores both and uses
    // kLogDebug.
    const int32_t wanted = level == -1 ? IsLoggingEnabledSetting(kindSwitch) : level;
    SetLevel(kind == kDebugLog ? int32_t{kLogDebug} : wanted);
    if (!IsEnabled())
        return;
    Log(std::string("\n") + AppendHeadToReport());
    WriteSeparator(true);
}

C_QuarnDebugfile::~C_QuarnDebugfile()
{
    if (mFile >= 0)
        close(mFile);
}

void C_QuarnDebugfile::Open(const C_StringA& name)
{
    std::lock_guard lock(mLock);
    mName = name;
    mThreshold = 0;
    mPath.Clear();
    mBaseDirectory = GetInstallationDirectory();
    if (!mBaseDirectory.IsEmpty())
        mBaseDirectory.EnsureTrailingBackslash();
    // Removes an older log of the same name, since the file is later opened for appending.
    DeleteFile(LogPath(mBaseDirectory, mName).GetText());
}

void C_QuarnDebugfile::SetLevel(int32_t threshold)
{
    std::lock_guard lock(mLock);
    // A threshold of 0 clears the path, so GetPath returns an empty one while the log is off.
    mPath = threshold ? LogPath(mBaseDirectory, mName) : C_StringU();
    mThreshold = threshold;
}

C_StringU C_QuarnDebugfile::GetPath() const
{
    // The lock is needed because OpenFile can change the path while another thread writes its
    // first line.
    std::lock_guard lock(mLock);
    return mPath;
}

void C_QuarnDebugfile::Log(std::string_view text, int32_t indent, int32_t level, bool stamp)
{
    if (IsEnabled() && level <= GetLevel())
        WriteRaw(text, indent, stamp);
}

// Does not look at the level; Log has done that. If the file cannot be opened, the line is
// dropped.
void C_QuarnDebugfile::WriteRaw(std::string_view text, int32_t indent, bool stamp)
{
    std::lock_guard lock(mLock);
    if (mFile < 0 && !OpenFile())
        return;
    // The buffer is a member, so that its memory can be used again for the next line. Only the
    // lock keeps threads from mixing their text in it.
    mLine.clear();
    if (stamp)
        AppendStamp(mLine);
    // Two spaces for each level: an indent of 1 inside two open scopes gives six. A negative
    // indent counts as 0. Only the first line of a longer text is indented.
    mLine.append(2 * static_cast<size_t>(std::max(indent, 0) + CountScopes(GetCurrentThreadId())), ' ');
    AppendWithLineEnds(mLine, AsUtf8(text));
    // The whole line is written at once, so that it is in the file even if the process crashes next.
    WriteWhole(mFile, mLine.data(), mLine.size());
    NoteLogLine(mLine);
}

// Tries the installation folder, then the folder for temporary files. If neither works, the log is switched off.
bool C_QuarnDebugfile::OpenFile()
{
    // The list holds copies, so mPath can be changed within the loop.
    for (const C_StringU& path : {mPath, LogPath(GetTempDirectory(), mName)}) {
        if (MakePrivateFolders(FolderOf(path)))
            mFile = OpenPrivateFile(path, O_WRONLY | O_APPEND | O_CREAT);
        // GetPath then names the file that is really used, which may be the one in the temporary
        // folder.
        mPath = path;
        if (mFile >= 0)
            return true;
    }
    // With a threshold of 0, later lines do not try both folders again.
    mThreshold = 0;
    mPath.Clear();
    return false;
}

void C_QuarnDebugfile::LogFormatted(const char* format, va_list arguments)
{
    C_StringA text;
    text.FormatV(format, arguments);
    Log(text.GetView());
}

void C_QuarnDebugfile::Printf(const char* format, ...)
{
    // Checked here as well as in Log, to save the formatting when the log is off.
    if (!IsEnabled())
        return;
    va_list arguments;
    va_start(arguments, format);
    LogFormatted(format, arguments);
    va_end(arguments);
}

void C_QuarnDebugfile::WriteVisibleControls(const char* prefix, const char* format, ...)
{
    if (!IsEnabled())
        return;
    C_StringA text;
    va_list arguments;
    va_start(arguments, format);
    text.FormatV(format, arguments);
    va_end(arguments);

    struct
    {
        // The pair must come first; otherwise its carriage return would match alone and one line
        // break would be shown as two.
        std::string_view lineBreak, shown;
    } const marks[] = {{"\r\n", "[<CR><LF>]\r\n"}, {"\r", "[<CR>]\r"}, {"\n", "[<LF>]\n"}};
    std::string shown;
    for (std::string_view rest = text.GetView(); !rest.empty();) {
        const auto* mark = std::ranges::find_if(marks, [&](const auto& m) { return rest.starts_with(m.lineBreak); });
        if (mark == std::end(marks)) {
            shown += rest.front();
            rest.remove_prefix(1);
            continue;
        }
        shown += mark->shown;
        rest.remove_prefix(mark->lineBreak.size());
        // The prefix goes in front of each line after the first, but not behind a break at the
        // very end, where no line follows.
        if (!rest.empty())
            shown += prefix;
    }
    // Log ends the text with a line break itself, so the last one is removed here. The visible
    // mark for it remains.
    if (shown.ends_with('\n')) {
        shown.pop_back();
        if (shown.ends_with('\r'))
            shown.pop_back();
    }
    Log(shown);
}

void C_QuarnDebugfile::WriteSeparator(bool withEmptyLine)
{
    Log(kSeparator);
    if (withEmptyLine)
        Log("");
}

// The caller must hold mLock, because the list contains the scopes of all threads.
int32_t C_QuarnDebugfile::CountScopes(DWORD thread) const
{
    return static_cast<int32_t>(std::ranges::count(mOpenScopes, thread, &S_OpenScope::thread));
}

void C_QuarnDebugfile::PushScope(const char* name)
{
    const DWORD thread = GetCurrentThreadId();
    std::lock_guard lock(mLock);
    if (CountScopes(thread) < static_cast<int32_t>(kMostScopes))
        mOpenScopes.push_back({thread, name});
}

bool C_QuarnDebugfile::PopScope(C_StringA& name)
{
    const DWORD thread = GetCurrentThreadId();
    std::lock_guard lock(mLock);
    // Searches from the end for the innermost scope of this thread; the last entry of the list may
    // belong to another one.
    const auto last = std::find_if(mOpenScopes.rbegin(), mOpenScopes.rend(),
                                   [&](const S_OpenScope& scope) { return scope.thread == thread; });
    if (last == mOpenScopes.rend())
        return false;
    name = last->name;
    // The base of a reverse iterator is one element further on, so next is needed to erase the
    // element that was found.
    mOpenScopes.erase(std::next(last).base());
    return true;
}

std::shared_ptr<C_QuarnDebugfile> C_SharedLog::Get() const
{
    std::lock_guard lock(mLock);
    // The copy keeps the log alive for the caller, even if Set replaces it at the same time.
    return mLog ? *mLog : nullptr;
}

void C_SharedLog::Set(std::shared_ptr<C_QuarnDebugfile> log)
{
    std::lock_guard lock(mLock);
    mbOn = log && log->IsEnabled();
    if (!mLog)
        mLog = new std::shared_ptr<C_QuarnDebugfile>;
    // The old log moves into the parameter and is released only after the lock, so its file is not
    // closed while other threads wait here.
    mLog->swap(log);
}

void OpenLogsOfRegistry()
{
    const std::pair<E_LogKind, C_SharedLog&> logs[] = {
        {kSendMailLog, g_SendMailLog}, {kApiHookLog, g_APIHookLog}, {kMessageFlowLog, g_MessageFlowLog}};
    for (const auto& [kind, shared] : logs) {
        C_StringA stem, kindSwitch;
        GetLogKindNames(kind, stem, kindSwitch);
        // A level of 0 creates no log object, and the shared log stays as it was.
        if (const int32_t level = IsLoggingEnabledSetting(kindSwitch))
            shared.Set(std::make_shared<C_QuarnDebugfile>(kind, level));
    }
}

void DebugLogLine(std::string_view text)
{
    if (g_MessageFlowLog.IsOn())
        if (const auto log = g_MessageFlowLog.Get())
            log->Log(text);
}

} // namespace client
