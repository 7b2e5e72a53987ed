/*
 * Goes through the start arguments in a fixed order: first the trace base, then the two shared
 * logs, then the timed logs listed in a small table. A value is either the switch marker, which
 * selects a default place, or, for the trace and the timed logs, a path that counts only with the
 * caller's permission. The logs are globals whose state is checked before opening, so a second
 * call leaves an open log alone. Opening a shared or timed log ends with a message box that shows
 * its path.
 */
#include "comm/debug_logs.h"

#include "comm/timed_log.h"

#include "base/process/message_box.h"
#include "diagnostics/html_trace.h"
#include "diagnostics/log_file.h"
#include "diagnostics/private_files.h"

#include "platform/system/clock.h"
#include "platform/system/paths.h"
#include "platform/system/text.h"

#include <cstdio>
#include <filesystem>

#include <fcntl.h>

namespace client {

namespace {

constexpr UINT kInformation = 0x40;

// Shows the path in the form in which other programs find the file.
void ReportPath(const char16_t* caption, const C_StringU& path, const char16_t* more = u"")
{
    const C_StringU realPath(WideFromUtf8(std::filesystem::absolute(MapPath(path.GetText())).string()));
    ShowMessage(0, realPath.Concat(more), caption, kInformation);
}

// Example: "02.01.2024_15.10"
C_StringU LocalTimeForName()
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    C_StringU text;
    text.Format(u"%02d.%02d.%04d_%02d.%02d", now.wDay, now.wMonth, now.wYear, now.wHour, now.wMinute);
    return text;
}

// The value under either spelling of the key.
C_StringU ValueOf(const C_StringPairList& arguments, const char16_t* key, const char16_t* other)
{
    return arguments.FirstValueOf({key, other});
}

// The value is a base path, to which the reports add their own endings.
void SetTraceBase(const C_StringPairList& arguments, bool mayNamePaths)
{
    if (g_IsHtmlTraceOn)
        return;
    const C_StringU path = arguments.GetValue(u"mpf_debug");
    // The switch marker is accepted under both spellings, but a path is read from "mpf_debug"
    // alone. The marker needs no permission, since it names no path.
    if (arguments.GetValue(u"mpfdebug") == C_StringPairList::kSwitchMarker || path == C_StringPairList::kSwitchMarker)
        SetDefaultHtmlTraceBase();
    else if (mayNamePaths)
        SetHtmlTraceBase(path);
}

void OpenSharedLog(C_SharedLog& log, E_LogKind kind, const char16_t* caption, const char16_t* more = u"")
{
    if (log.Get())
        return;
    auto opened = std::make_shared<C_QuarnDebugfile>(kind, kLogDebug);
    // The path is read before the move, which leaves `opened` null.
    const C_StringU path = opened->GetPath();
    log.Set(std::move(opened));
    ReportPath(caption, path, more);
}

// One row of the table in OpenDebugLogs. The log is held by reference, so that opening through a
// row opens the global log itself.
struct S_TimedLogKind
{
    C_TimedLog& log;
    const char16_t* key;
    const char16_t* otherKey;
    const char16_t* folder;
    const char16_t* stem;
    const char16_t* caption;
};

void OpenTimedLog(const S_TimedLogKind& kind, const C_StringPairList& arguments, bool mayNamePaths)
{
    const C_StringU value = ValueOf(arguments, kind.key, kind.otherKey);
    const bool isSwitch = value == C_StringPairList::kSwitchMarker;
    // An argument that is absent, a log that is already open and a path without permission all end
    // here, before any folder or file is made.
    if (value.IsEmpty() || kind.log.IsOpen() || (!isSwitch && !mayNamePaths))
        return;
    C_StringU path = value;
    if (isSwitch) {
        const C_StringU folder = MakeLogFolder(kind.folder);
        if (folder.IsEmpty())
            return;
        // With the stem "QDF-HTTP_" the name ends like "QDF-HTTP_02.01.2024_15.10.log". The name
        // has no seconds, so two starts within the same minute write to one file.
        path = folder.Concat(kind.stem).Concat(LocalTimeForName()).Concat(u".log");
    }
    // An existing file is appended to.
    const int file = OpenPrivateFile(path, O_WRONLY | O_CREAT | O_APPEND);
    // Without a file there is no message either, so the user is not told of a log that does not
    // exist.
    if (file < 0)
        return;
    kind.log.Open(fdopen(file, "ab"));
    ReportPath(kind.caption, path);
}

} // namespace

void OpenDebugLogs(const C_StringPairList& arguments, bool mayNamePaths)
{
    SetTraceBase(arguments, mayNamePaths);
    // Any value that is not empty switches this log on, and the value is not used as a path.
    // "trafficdebug" below demands the switch marker itself.
    if (!ValueOf(arguments, u"smtpdebug", u"smtp_debug").IsEmpty())
        OpenSharedLog(g_SendMailLog, kSendMailLog, u"Logging SMTP information to:",
                      u"\n\n    [Keep in mind that the email CONTENT will be logged!]"
                      u"\n    [MAPI-Traffic will NOT be logged!]");
    if (arguments.GetValue(u"trafficdebug") == C_StringPairList::kSwitchMarker)
        OpenSharedLog(g_MessageFlowLog, kMessageFlowLog, u"Logging traffic information to:");
    const S_TimedLogKind kinds[] = {
        {g_HttpLog, u"httpdebug", u"http_debug", u"HTTP\\", u"QDF-HTTP_", u"Logging HTTP information to:"},
        {g_ActiveXLog, u"axdebug", u"ax_debug", u"AX\\", u"QDF-AX_", u"Logging AX information to:"},
    };
    for (const S_TimedLogKind& kind : kinds)
        OpenTimedLog(kind, arguments, mayNamePaths);
}

} // namespace client
