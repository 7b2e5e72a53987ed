/*
 * Writes the two HTML reports, one table row at a time, into files that SetHtmlTraceBase creates
 * with their heads. The writing functions first check g_IsHtmlTraceOn without a lock, then take
 * the lock of the one shared Trace and append through AppendRow, which opens and closes the file
 * for each row. S_TracedRequest notes its start in Begin, and End writes its duration to the
 * request report; both also add a row to the event report. A row that cannot be written is dropped
 * without a message to the caller.
 */
#include "diagnostics/html_trace.h"

#include "base/process/clock.h"
#include "diagnostics/html_heads.h"
#include "diagnostics/private_files.h"

#include "platform/system/clock.h"
#include "platform/system/text.h"

#include <algorithm>
#include <fcntl.h>
#include <mutex>
#include <unistd.h>

namespace client {

namespace {

// The paths, the last colour and the flags are shared by all threads and are used only while the
// lock is held.
struct Trace
{
    std::mutex lock;
    C_StringU events; // paths; empty: this report is off
    C_StringU requests;
    // 0 means that there was no request yet; SinceFirstRequest sets it once.
    int64_t firstRequest = 0; // in milliseconds
    std::string lastColor;    // colour of the last row that has text
    bool isProblemDescribed = false;
};

Trace& State()
{
    // A static object would be destroyed at exit while other threads might still use its mutex.
    static Trace& trace = *new Trace; // never deleted: threads may outlive main
    return trace;
}

enum class Background { None, OfProcess, UserTrace, Grey, Idle, Request };

struct RowKind
{
    int32_t type;
    Background background;
};

// Each type has one entry here. A type that is missing gets no background, but its row is still
// written.
constexpr RowKind kRows[] = {
    {kProcessCreateRow, Background::OfProcess},
    {kProcessStateRow, Background::OfProcess},
    {kProcessCallRow, Background::OfProcess},
    {kCallResultRow, Background::OfProcess},
    {kGetWaitJobRow, Background::OfProcess},
    {kWaitJobResultRow, Background::OfProcess},
    {kGrayLogRow, Background::Grey},
    {kColorLogRow, Background::OfProcess},
    {kUserTraceRow, Background::UserTrace},
    {kInputIdleRow, Background::Idle},
    {kRequestRow, Background::Request},
    {kReturnValueRow, Background::OfProcess},
};

std::string ColorAttribute(const char* color)
{
    return std::string("bgcolor=\"") + color + "\" ";
}

std::string BackgroundOf(int32_t type, int32_t mpfId)
{
    const auto* row = std::ranges::find(kRows, type, &RowKind::type);
    switch (row != std::end(kRows) ? row->background : Background::None) {
    case Background::OfProcess: return ColorAttribute(GetMpfColor(mpfId));
    case Background::UserTrace: return ColorAttribute(GetMpfColor(mpfId)) + "style=\"usr\"";
    case Background::Grey: return ColorAttribute("#f0f0e0");
    case Background::Idle: return ColorAttribute("#A1FF84");
    case Background::Request: return ColorAttribute("#FFCCDF");
    case Background::None: break;
    }
    return {};
}

void Replace(std::string& text, std::string_view old, std::string_view next)
{
    // The search goes on behind the inserted text. Otherwise replacing an ampersand by an entity
    // that begins with one would never end. The old text must not be empty, because an empty one
    // is found at each position.
    for (size_t at = text.find(old); at != text.npos; at = text.find(old, at + next.size()))
        text.replace(at, old.size(), next);
}

std::string Escape(std::string text)
{
    // The ampersand must come first, or the ampersands of the other three entities would be
    // escaped a second time.
    Replace(text, "&", "&amp;");
    Replace(text, "\"", "&quot;");
    Replace(text, "<", "&lt;");
    Replace(text, ">", "&gt;");
    return text;
}

std::string Escape(const C_StringU& text)
{
    return Escape(std::string(text.ToStringA().GetView()));
}

// Creates a new file, and never overwrites an existing one.
C_StringU CreateReport(const C_StringU& base, const char16_t* ending, const std::string& head)
{
    constexpr int kMostNames = 100;
    // The names are tried in the order base, base_2, base_3 up to base_99, each with the ending.
    // Whatever the reason for a failed open, the next number is tried; after the last one the
    // result is an empty path, which means that the report is off.
    for (int number = 1; number < kMostNames; ++number) {
        C_StringU path = base;
        if (number > 1)
            path.AppendFormat(u"_%d", number);
        path += ending;
        const int file = OpenPrivateFile(path, O_WRONLY | O_CREAT | O_EXCL);
        if (file < 0)
            continue;
        WriteWhole(file, head.data(), head.size());
        close(file);
        return path;
    }
    return C_StringU();
}

// Opens the file for each row, so that the user can read, move or delete the report meanwhile.
void AppendRow(const C_StringU& path, const std::string& row, int attempts)
{
    // An empty path ends the loop at once, so callers need not check whether their report is on.
    for (; attempts > 0 && !path.IsEmpty(); --attempts) {
        // Without O_CREAT, a report that the user has deleted is not created again. O_APPEND puts
        // the row at the end of the file, whatever its length is by then.
        const int file = OpenPrivateFile(path, O_WRONLY | O_APPEND);
        if (file < 0) {
            Sleep(1);
            continue;
        }
        std::string lines = row;
        Replace(lines, "\n", "\r\n");
        WriteWhole(file, lines.data(), lines.size());
        close(file);
        return;
    }
}

// A row of the event report may wait about 5 ms for its file, a millisecond after each failed
// open. Rows of the request report get one attempt. The caller holds the lock during this time.
constexpr int kEventAttempts = 5;

std::string TimeOfDay()
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    return Format("%02i:%02i:%02i,%03d", now.wHour, now.wMinute, now.wSecond, now.wMilliseconds);
}

std::string FormatText(const char* format, va_list arguments)
{
    std::string text;
    AppendFormatV(text, format, arguments);
    return text;
}

int64_t SinceFirstRequest(Trace& trace)
{
    // The first call sets the zero point and returns about 0. If that was at 1000 and a later call
    // comes at 1250, the result is 250. The caller must hold the lock.
    if (trace.firstRequest == 0)
        trace.firstRequest = GetClockMillis();
    return GetClockMillis() - trace.firstRequest;
}

} // namespace

const char* GetMpfColor(int32_t mpfId)
{
    static constexpr const char* kColors[20] = {
        "#E5FFE8", "#E5E5FF", "#F7E2FF", "#E5FFEE", "#FFE0F4", "#FFEACE", "#D6E8FF", "#FFD4D1", "#E6FFDB", "#FFBCF3",
        "#B5B8FF", "#FFB6A0", "#C4FFF3", "#FFA3F1", "#FFE6BF", "#AFFFD3", "#FFD1F6", "#A387FF", "#FFFDA3", "#FFA5D0"};
    // The remainder has the sign of the id: 23 gives colour 3, -1 gives the separate colour for
    // negative remainders, and -20 gives colour 0. The check keeps the index within the 20
    // entries.
    return mpfId % 20 < 0 ? "#FFFCF4" : kColors[mpfId % 20];
}

void SetHtmlTraceBase(const C_StringU& basePath)
{
    if (basePath.IsEmpty())
        return;
    Trace& trace = State();
    std::lock_guard lock(trace.lock);
    trace.events = CreateReport(basePath, u".trace.html", GetEventReportHead());
    trace.requests = CreateReport(basePath, u".requests.html", GetRequestReportHead());
    // The new event file does not contain the description yet, so the next problem row has to
    // write it again instead of a link.
    trace.isProblemDescribed = false;
    // Only the event report decides. If just the request report could not be created, its path is
    // empty and AppendRow skips its rows.
    g_IsHtmlTraceOn = !trace.events.IsEmpty();
}

void SetDefaultHtmlTraceBase()
{
    SetHtmlTraceBase(MakeLogFolder(u"MPF\\") + u"QDF-MPF_" + FormatCurrentTime());
}

void WriteHtmlTraceRow(int32_t mpfId, int32_t indent, int32_t type, const char* format, ...)
{
    if (!g_IsHtmlTraceOn)
        return;
    va_list arguments;
    va_start(arguments, format);
    // The text is formatted and trimmed before the lock is taken, so other threads do not wait for
    // that.
    std::string text = FormatText(format, arguments);
    va_end(arguments);
    C_StringA trimmed{std::string_view(text)};
    trimmed.Trim();
    text = trimmed.GetView();

    Trace& trace = State();
    std::lock_guard lock(trace.lock);
    // A separator ignores the text and the type and leaves lastColor as it is.
    if (indent == kSeparatorRow) {
        AppendRow(trace.events, "<tr><td>&nbsp;</td><td/><td/></tr>", kEventAttempts);
        return;
    }
    std::string row = "<tr ";
    // A text that is empty after trimming gives a thin spacer row. It repeats the colour of the
    // row above it instead of using the colour of mpfId.
    if (text.empty()) {
        row += "height=\"10px\"><td " + trace.lastColor +
               "></td><td class=\"cell1\"></td><td class=\"cell2\"></td><td class=\"cell1\"></td><td "
               "class=\"cell3\"></td></tr>\n";
    } else {
        text = Escape(text);
        // The tags are searched in their escaped form, because this has to happen after Escape;
        // otherwise the inserted font element would be escaped as well.
        Replace(text, "&lt;Description&gt;", "&lt;Description&gt;<font style=\"text-decoration:underline;\">");
        Replace(text, "&lt;/Description&gt;", "</font>&lt;/Description&gt;");
        trace.lastColor = ColorAttribute(GetMpfColor(mpfId));
        // One space, and two more for each level: an indent of 2 gives five. An indent of 0 gives
        // one.
        std::string margin = "&nbsp;";
        for (int32_t i = 0; i < indent; ++i)
            margin += "&nbsp;&nbsp;";
        row += BackgroundOf(type, mpfId) + "><td " + trace.lastColor + "></td><td class=\"cell1\">" +
               std::to_string(GetClockMillis()) + "</td><td class=\"cell2\">" + std::to_string(mpfId) +
               "</td><td class=\"cell1\"></td><td class=\"cell3\">" + margin + text + "</td></tr>\n";
    }
    AppendRow(trace.events, row, kEventAttempts);
}

void WriteHtmlProblemLinks(int32_t mpfId)
{
    if (!g_IsHtmlTraceOn)
        return;
    Trace& trace = State();
    std::lock_guard lock(trace.lock);
    // The first row carries the whole description with its anchor, and the later ones only link to
    // it. Both the check and the change of the flag are under the lock, so two threads cannot both
    // write the description.
    const char* text =
        trace.isProblemDescribed ? " See <a href=\"#Problem1\">'Description of problem 1'</a>." : kProblemDescription;
    trace.isProblemDescribed = true;
    AppendRow(trace.events,
              "<tr bgcolor=\"#f0f0e0\"><td " + ColorAttribute(GetMpfColor(mpfId)) + "></td><td class=\"cell1a\">" +
                  std::to_string(GetClockMillis()) + "</td><td class=\"cell2a\">" + std::to_string(mpfId) +
                  "</td><td class=\"cell1a\"></td><td class=\"cell3a\">&nbsp;&nbsp;&nbsp;&nbsp;&nbsp;&nbsp;" + text +
                  "</td></tr>\n",
              kEventAttempts);
}

void WriteHtmlRequestRow(int32_t mpfId, const char* format, ...)
{
    if (!g_IsHtmlTraceOn)
        return;
    va_list arguments;
    va_start(arguments, format);
    const std::string text = Escape(FormatText(format, arguments));
    va_end(arguments);
    Trace& trace = State();
    std::lock_guard lock(trace.lock);
    // A note without a request of its own: the duration is fixed at 0, and the cells for the id
    // and the command stay empty.
    AppendRow(trace.requests,
              "<TR><TD class=\"c0\">" + TimeOfDay() + "</TD><TD class=\"c1\">" +
                  std::to_string(SinceFirstRequest(trace)) +
                  " mSec</TD><TD class=\"c2\">0 mSec</TD><TD class=\"c3\">MID " + std::to_string(mpfId) +
                  "</TD><TD class=\"c4\"></TD><TD class=\"c4\"></TD><TD class=\"c5\">" + text +
                  "</TD><TD class=\"c6\"></TD></TR>",
              1);
}

void S_TracedRequest::Begin()
{
    if (!g_IsHtmlTraceOn)
        return;
    start = GetClockMillis();
    {
        // The result is not needed. The call makes the start of the first request the zero point,
        // instead of its end. The block releases the lock before WriteHtmlTraceRow takes it again,
        // since a std::mutex must not be locked twice by one thread.
        std::lock_guard lock(State().lock);
        SinceFirstRequest(State());
    }
    WriteHtmlTraceRow(mpfId, 0, kRequestRow, "Starting new ProcessCall ['%s'] and assigning ID %u", command.GetText(),
                      requestId);
}

// The command and both texts are read here, so they must be filled in before this call.
void S_TracedRequest::End()
{
    if (!g_IsHtmlTraceOn)
        return;
    const int64_t duration = GetClockMillis() - start;
    {
        Trace& trace = State();
        std::lock_guard lock(trace.lock);
        AppendRow(trace.requests,
                  "<TR><TD class=\"c0\">" + TimeOfDay() + "</TD><TD class=\"c1\">" +
                      std::to_string(SinceFirstRequest(trace)) + " mSec</TD><TD class=\"c2\">" +
                      std::to_string(duration) + " mSec</TD><TD class=\"c3\">MID " + std::to_string(mpfId) +
                      "</TD><TD class=\"c4\">RID " + std::to_string(requestId) + "</TD><TD class=\"c4\">'" +
                      Escape(std::string(command.GetView())) + "'</TD><TD class=\"c5\">" + Escape(requestText) +
                      "</TD><TD class=\"c6\">" + Escape(resultText) + "</TD></TR>",
                  1);
    }
    // Outside the block above, because WriteHtmlTraceRow takes the same lock. The cast makes the
    // argument fit the %u in the format.
    WriteHtmlTraceRow(mpfId, 0, kRequestRow, "Total execution time of request with id %u: %u mSec.\n", requestId,
                      static_cast<uint32_t>(duration));
}

} // namespace client
