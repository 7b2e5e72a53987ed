#include "services/mail/sending.h"

#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"

#include <algorithm>

namespace client {

namespace {

constexpr char kSmtpPrefix[] = "SMTP:";

bool IsKindOfRecipient(const C_StringA& word)
{
    return word.CompareNoCase("to") == 0 || word.CompareNoCase("cc") == 0 || word.CompareNoCase("bcc") == 0;
}

// "SMTP:host:address" becomes the address; the host of the first entry replaces the server.
C_StringListA TakeServer(const C_StringA& recipients, C_StringA& server)
{
    C_StringListA entries;
    entries.SplitA(recipients, ";");
    for (int32_t i = 0; i < entries.GetCount(); ++i) {
        C_StringA entry = entries[i];
        entry.Trim();
        if (entry.StartsWith(kSmtpPrefix)) {
            entry = entry.Mid(sizeof kSmtpPrefix - 1);
            const int32_t colon = entry.FindChar(':');
            C_StringA host = entry.Left(colon);
            host.Trim();
            if (colon >= 0 && !IsKindOfRecipient(host)) {
                if (i == 0 && !host.IsEmpty())
                    server = host;
                entry = entry.Mid(colon + 1);
            }
        }
        entries[i] = entry;
    }
    entries.RemoveBlankEntries();
    return entries;
}

S_MailErrorState Refuse(MailErrorKind kind, DWORD code, const char* why, const C_StringA& what)
{
    return {kind, static_cast<int32_t>(code), C_StringA(why).Concat(what)};
}

S_MailErrorState CheckAddresses(const std::vector<S_Recipient>& recipients)
{
    if (recipients.empty())
        return {MailErrorKind::NoRecipient};
    for (const S_Recipient& recipient : recipients) {
        if (!recipient.IsValid())
            return Refuse(MailErrorKind::RecipientNotSent, ERROR_INVALID_PARAMETER,
                          "This is no mail address: ", recipient.address);
    }
    return {};
}

} // namespace

S_MailErrorState SendMailViaSmtp(const S_Mail& mail, S_MailAccess access)
{
    CSMTPMessage message;
    message.recipients = ParseRecipients(TakeServer(mail.recipients, access.server));
    S_MailErrorState error = CheckAddresses(message.recipients);
    if (!error.IsSent())
        return error;
    message.sender = ParseMailAddress(mail.sender);
    if (!message.sender.IsValid())
        return Refuse(MailErrorKind::NotSent, ERROR_INVALID_PARAMETER, "This is no mail address: ", mail.sender);
    message.extraHeaderLines = mail.extraHeaderLines;
    message.SetSubject(mail.subject);
    message.SetBody(mail.body);
    for (const C_StringU& path : mail.attachments) {
        CSMTPAttachment attachment;
        if (!attachment.Attach(path))
            return Refuse(MailErrorKind::NotSent, GetLastError(), "This file cannot be read: ", path.ToStringA());
        message.AddAttachment(std::move(attachment));
    }
    CSMTPConnection connection(access, error);
    const bool isSent = connection.Connect() && connection.SendMessage(message);
    const S_MailErrorState result = error;
    connection.Disconnect(); // a bad farewell changes nothing for the mail
    return isSent ? S_MailErrorState() : result;
}

S_MailErrorState SendMailViaProgram(const S_Mail& mail)
{
    C_StringListA entries;
    entries.SplitA(mail.recipients, ";");
    entries.RemoveBlankEntries();
    std::vector<S_Recipient> recipients = ParseRecipients(entries);
    for (S_Recipient& recipient : recipients) {
        if (recipient.address.GetView().starts_with(':'))
            recipient.address = recipient.address.Mid(1);
        else if (recipient.address.StartsWith(kSmtpPrefix))
            recipient.address = recipient.address.Mid(sizeof kSmtpPrefix - 1);
    }
    if (S_MailErrorState error = CheckAddresses(recipients); !error.IsSent())
        return error;

    std::u16string commandLine = u"xdg-email --utf8";
    const auto add = [&commandLine](const C_StringU& argument) {
        commandLine += u' ' + QuoteArgument(argument.GetView());
    };
    const auto addOption = [&add](const char16_t* option, const C_StringU& value) {
        if (value.IsEmpty())
            return;
        add(option);
        add(value);
    };
    addOption(u"--subject", mail.subject.GetU());
    addOption(u"--body", mail.body.GetU());
    for (const C_StringU& path : mail.attachments)
        addOption(u"--attach", C_StringU(std::u16string_view(WideFromUtf8(MapPath(path.GetText())))));
    for (const S_Recipient& recipient : recipients) {
        // These would end the address for the program and begin an option of the mail.
        if (recipient.address.GetView().find_first_of("?&%") != std::string_view::npos ||
            recipient.address.GetView().starts_with('-'))
            return Refuse(MailErrorKind::ProgramFailed, ERROR_INVALID_PARAMETER,
                          "This is no mail address: ", recipient.address);
        const C_StringU address = recipient.address.ToStringU();
        if (recipient.kind == E_RecipientKind::To)
            add(address);
        else
            addOption(recipient.kind == E_RecipientKind::Cc ? u"--cc" : u"--bcc", address);
    }

    // It may run as long as the mail program does. One that fails says so at once.
    constexpr DWORD kPatience = 3000;
    PROCESS_INFORMATION process;
    if (!CreateProcess(nullptr, commandLine.c_str(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, nullptr, &process))
        return Refuse(MailErrorKind::NoMailProgram, GetLastError(), "There is no mail program", {});
    DWORD exitCode = STILL_ACTIVE;
    if (process.hProcess && WaitForSingleObject(process.hProcess, kPatience) == 0)
        GetExitCodeProcess(process.hProcess, &exitCode);
    CloseHandle(process.hProcess);
    if (exitCode != 0 && exitCode != STILL_ACTIVE)
        return Refuse(MailErrorKind::ProgramFailed, exitCode, "The mail program did not take the mail", {});
    return {.text = "The mail is open in the mail program."};
}

} // namespace client
