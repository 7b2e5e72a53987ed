#include "diagnostics/crash_dialogs.h"

#include "base/registry_access.h"
#include "base/voice.h"

#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"

#include <fstream>
#include <iterator>

namespace client {

namespace {

constexpr DWORD kEditorStart = 500; // milliseconds; the next question would come up behind it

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

struct Report
{
    const char* realPath;
    C_StringU subject;
    C_StringU recipients;
    C_StringU body;
};

void TalkAboutReport(const Report& report, I_ReportMail* mail)
{
    Ask(u"This Quarn.Application encountered a critical problem and must be closed immediately. "
        u"An exception report will be generated now.\n\nPress \"OK\" to continue...\n",
        MB_OK);
    ShellExecute(0, u"open", UnmapPath(report.realPath).c_str());
    Sleep(kEditorStart);

    const bool canMail = mail && !report.recipients.IsEmpty();
    C_StringU text = u"We apologize for the inconvenience and thank you for your support!\n\n";
    if (canMail)
        text += u"By pressing \"OK\" you'll send Quarn. an email containing this information.\n";
    text.AppendFormat(u"\n\n(See %s for information to send to Quarn.)\n", FromUtf8(report.realPath).GetText());
    if (Ask(text, canMail ? MB_OKCANCEL : MB_OK) != IDOK || !canMail)
        return;
    mail->SendMailViaMapi(report.recipients, report.subject, report.body);
    Ask(u"Thank you for your support.\n\n", MB_OK);
}

void SendUnattended(const Report& report, I_ReportMail* mail)
{
    const C_StringU server = RegReadStringValue(kMailSettings, u"SMTP-Server");
    C_StringList recipients;
    recipients.SplitU(RegReadStringValue(kMailSettings, u"SMTP-ExceptionRecipients"), u",;");
    if (mail && !server.IsEmpty() && !recipients.IsEmpty())
        mail->SendMailViaSmtp(server, recipients, report.subject, report.body);
    if (report.subject.HasPrefix(u"SE "))
        Ask(report.body, MB_OK);
}

} // namespace

void ShowCrashReport(std::span<const char* const> arguments, I_ReportMail* mail)
{
    if (arguments.size() < 4)
        return;
    std::ifstream file(arguments[0], std::ios::binary);
    const std::string body(std::istreambuf_iterator<char>(file), {});
    const Report report{arguments[0], FromUtf8(arguments[1]), FromUtf8(arguments[2]), FromUtf8(body)};
    if (std::string_view(arguments[3]) == "interactive")
        TalkAboutReport(report, mail);
    else
        SendUnattended(report, mail);
}

} // namespace client
