/*
 * Talks with the user about a crash report that is already in a file, or mails it without asking.
 * ShowCrashReport turns the argument texts into a Report, hands the descriptor to a C_FrozenCopy
 * and picks one of two paths. The interactive path opens the report, offers to mail it if that is
 * possible, and then offers a memory dump of the frozen copy. The unattended path takes the mail
 * server and the recipients from the registry instead of the Report.
 */
#include "diagnostics/crash_dialogs.h"

#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "base/text/number_texts.h"
#include "diagnostics/memory_dump.h"
#include "resources/texts/crashes.h"

#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/whole_file.h"

namespace client {

namespace {

constexpr DWORD kEditorStart = 500; // in milliseconds; a question that comes earlier would open behind the text editor

int Ask(const C_StringU& text, UINT buttons)
{
    return ShowMessage(0, text, u"", MB_TASKMODAL | buttons);
}

C_StringU FromUtf8(std::string_view text)
{
    C_StringU wide;
    C_StringU::FromUtf8(text.data(), static_cast<int32_t>(text.size()), wide);
    return wide;
}

// realPath points into the arguments of ShowCrashReport, so a Report must not outlive them. The
// other fields hold converted texts.
struct Report
{
    const char* realPath;
    C_StringU subject;
    C_StringU recipients;
    C_StringU body;
};

void OfferDump(C_FrozenCopy& copy, const Report& report)
{
    if (Ask(C_StringU(texts::kThanks.ForThread()).Concat(texts::kOffersDump.ForThread()), MB_YESNO | MB_CLOSEMEANSNO) !=
        IDYES)
        return;
    C_StringA text;
    C_StringU::ToUtf8(report.body, text);
    const C_StringU path = copy.WriteMiniDump(text.GetView());
    C_StringU result = texts::kThanksAgain.ForThread();
    if (path.IsEmpty()) {
        result += texts::kNoDump.ForThread();
    } else {
        // A path like C:\Temp\a.dmp gives the folder C:\Temp. Without a backslash, rfind returns
        // npos and the whole path is kept.
        const std::u16string_view folder = path.GetView().substr(0, path.GetView().rfind(u'\\'));
        ShellExecute(0, u"open", C_StringU(folder).GetText());
        result.AppendFormat(texts::kWhereDumpIs.ForThread(), FromUtf8(MapPath(path.GetView())).GetText());
    }
    Ask(result, MB_OK);
}

void TalkAboutReport(const Report& report, I_ReportMail* mail, C_FrozenCopy& copy)
{
    Ask(texts::kReportComes.ForThread(), MB_OK);
    ShellExecute(0, u"open", UnmapPath(report.realPath).c_str());
    Sleep(kEditorStart);

    const bool canMail = mail && !report.recipients.IsEmpty();
    C_StringU text = texts::kApology.ForThread();
    if (canMail)
        text += texts::kOffersReportMail.ForThread();
    text.AppendFormat(texts::kWhereReportIs.ForThread(), FromUtf8(report.realPath).GetText());
    // Cancel ends the talk at once, so the dump is not offered either.
    if (Ask(text, canMail ? MB_OKCANCEL : MB_OK) != IDOK)
        return;
    if (canMail)
        mail->SendMailViaMapi(report.recipients, report.subject, report.body);
    if (copy.IsThere())
        OfferDump(copy, report);
    else if (canMail)
        Ask(texts::kThanks.ForThread(), MB_OK);
}

void SendUnattended(const Report& report, I_ReportMail* mail)
{
    const C_StringU server = RegReadStringValue(kMachineSettings, u"2\\SMTP-Server");
    C_StringList recipients;
    recipients.SplitU(RegReadStringValue(kMachineSettings, u"2\\SMTP-ExceptionRecipients"), u",;");
    if (mail && !server.IsEmpty() && !recipients.IsEmpty())
        mail->SendMailViaSmtp(server, recipients, report.subject, report.body);
    // The failed process begins the subject with GetApplicationKind, so for "SE" the report's text
    // is shown even in unattended mode.
    if (report.subject.HasPrefix(u"SE "))
        Ask(report.body, MB_OK);
}

} // namespace

void ShowCrashReport(std::span<const char* const> arguments, I_ReportMail* mail)
{
    if (arguments.size() < 4)
        return;
    const std::string body = RealFileContent(arguments[0]);
    const Report report{arguments[0], FromUtf8(arguments[1]), FromUtf8(arguments[2]), FromUtf8(body)};
    // The fifth argument is optional: with four, -1 says that there is no frozen copy.
    C_FrozenCopy copy(arguments.size() > 4 ? ParseInt(arguments[4]) : -1);
    // Every word other than "interactive" counts as unattended.
    if (std::string_view(arguments[3]) == "interactive")
        TalkAboutReport(report, mail, copy);
    else
        SendUnattended(report, mail);
}

} // namespace client
