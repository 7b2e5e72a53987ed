/*
 * Checks a mail and hands it over in one of two ways: as an SMTP message for DeliverMail, or as a
 * mailto address on the command line of xdg-email. Both ways parse the recipients first and pass
 * them through CheckAddresses, so the later steps can count on at least one valid recipient. A
 * step that fails ends the function with an S_MailErrorState, whose kind None means success. The
 * program way is done when the mail is open in a window, not when it has been sent.
 */
#include "services/mail/sending.h"

#include "base/process/client_settings.h"
#include "base/process/temporary_files.h"
#include "base/text/hex_dump.h"
#include "diagnostics/log_file.h"
#include "services/file_helpers.h"
#include "services/mail/encoding.h"
#include "services/mail/message.h"
#include "services/system_information.h"

#include "platform/net/smtp.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"

#include <algorithm>
#include <fstream>

namespace client {

namespace {

constexpr char kSmtpPrefix[] = "SMTP:";

bool IsKindOfRecipient(const C_StringA& word)
{
    return word.CompareNoCase("to") == 0 || word.CompareNoCase("cc") == 0 || word.CompareNoCase("bcc") == 0;
}

// Turns "SMTP:host:address" into the address. The host of the first entry replaces the mail server.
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
    // Comes after the loop, since an entry such as "SMTP:mail.example.org:" turns blank only when
    // its host has been taken.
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
        return {MailErrorKind::NoRecipient, 0, "There is no recipient"};
    for (const S_Recipient& recipient : recipients) {
        if (!recipient.IsValid())
            return Refuse(MailErrorKind::RecipientNotSent, ERROR_INVALID_PARAMETER,
                          "This is no mail address: ", recipient.address);
    }
    return {};
}

// Logs sent and received data, as text and as bytes.
void LogTraffic(bool isSent, std::string_view text)
{
    const auto log = g_SendMailLog.Get();
    if (!log)
        return;
    const C_StringA bytes(text);
    C_StringA hex;
    HexDump(hex, bytes.GetDataBytes(), bytes.GetByteLength(), 4);
    log->WriteVisibleControls("  | ", " %s: %s", isSent ? "SND" : "RCV", bytes.GetText());
    log->WriteSeparator(false);
    log->Log(hex.GetView());
    log->WriteSeparator(true);
}

S_MailErrorState Deliver(const CSMTPMessage& message, const S_MailAccess& access)
{
    constexpr int kWrongPassword = 535;
    constexpr int32_t kLongestReason = 2048;
    // Must come before the cast to 16 bits below, which would turn 65561 into 25 and so reach a
    // different port.
    if (access.port < 1 || access.port > 0xFFFF)
        return Refuse(MailErrorKind::NotConnected, ERROR_INVALID_PARAMETER,
                      "This is no port of a mail server: ", C_StringA(std::to_string(access.port)));
    // GetView below hands out a view of this text, so it needs a variable that lives until
    // DeliverMail has returned.
    const C_StringA text = message.GetText();
    SmtpDelivery delivery{.server = access.server.GetText(),
                          .port = static_cast<uint16_t>(access.port),
                          .clientName = GetLocalHostName().GetText(),
                          .user = access.userName.GetText(),
                          .password = access.password.GetText(),
                          .timeout = static_cast<DWORD>(g_ClientSettings.smtpTimeout.load()),
                          .sender = message.sender.address.GetText(),
                          .mail = text.GetView(),
                          .log = LogTraffic};
    // Goes through the list once for each kind, so the recipients are handed over as To, then Cc,
    // then Bcc, and within a kind in the order of the list.
    for (const E_RecipientKind kind : {E_RecipientKind::To, E_RecipientKind::Cc, E_RecipientKind::Bcc})
        for (const S_Recipient& recipient : message.recipients)
            if (recipient.kind == kind)
                delivery.recipients.emplace_back(recipient.address.GetText());
    const SmtpResult result = DeliverMail(delivery);
    const C_StringA reason = C_StringA(result.dialogue).Left(kLongestReason);
    // What the code means depends on the outcome: a system error when the connection failed or
    // broke, the server's reply code when the login failed, and 0 when the server refused the
    // mail, where only the text tells more.
    switch (result.outcome) {
    case SmtpResult::Sent: return {};
    case SmtpResult::NotConnected: return {MailErrorKind::NotConnected, static_cast<int32_t>(result.error), reason};
    case SmtpResult::NotLoggedIn:
        return {result.reply == kWrongPassword ? MailErrorKind::WrongPassword : MailErrorKind::NotLoggedIn,
                result.reply, reason};
    case SmtpResult::Refused: return {MailErrorKind::WrongReply, 0, reason};
    case SmtpResult::Broken: break;
    }
    return {MailErrorKind::NotSent, static_cast<int32_t>(result.error), reason};
}

// --- Mails for the user's program ------------------------------------------------------------------------------------

// Leaves room for what the helper programs add: the system limits the length of a program's argument.
constexpr int32_t kLongestMailAddress = 120000;

C_StringA Escape(const C_StringU& text)
{
    C_StringA utf8;
    C_StringU::ToUtf8(text, utf8);
    return EscapeForAddress(NormaliseLineEnds(utf8).GetView(), "@.-_");
}

// Example: "mailto:a@example.org?cc=b@example.org&subject=Order". xdg-email could build the address from single texts,
// but its shell reads the "\t" in "C:\temp" as a tab.
C_StringA MakeMailAddress(const std::vector<S_Recipient>& recipients, const C_MultiString& subject,
                          const C_MultiString& body)
{
    // The list must not be empty, because of front(). SendMailViaProgram has checked that before.
    C_StringA address = C_StringA("mailto:").Concat(Escape(recipients.front().address.ToStringU()));
    char separator = '?';
    const auto add = [&](const char* name, const C_StringU& value) {
        if (value.IsEmpty())
            return;
        address.AppendFormat("%c%s=", std::exchange(separator, '&'), name);
        address += Escape(value);
    };
    for (size_t i = 1; i < recipients.size(); ++i)
        add(recipients[i].kind == E_RecipientKind::To   ? "to"
            : recipients[i].kind == E_RecipientKind::Cc ? "cc"
                                                        : "bcc",
            recipients[i].address.ToStringU());
    add("subject", subject.GetU());
    add("body", body.GetU());
    return address;
}

// A text that is too long for an argument is attached as a file. The file is kept, since the mail program may read it
// much later.
C_StringU WriteLongText(const C_MultiString& text)
{
    const C_StringU path = MakeUniqueTempFileName(u"text", u"txt");
    C_StringA utf8;
    C_StringU::ToUtf8(text.GetU(), utf8);
    std::ofstream file(MapPath(path.GetText()), std::ios::binary);
    file << "\xEF\xBB\xBF" << NormaliseLineEnds(utf8).GetView();
    // Closing writes out what is still buffered, so a full disk may show only now. That is why the
    // stream is tested after this call. The empty path reports such a failure, and also a file
    // that could not be opened.
    file.close();
    return file ? path : C_StringU();
}

// Whether the process, or one that it has started, can show windows.
bool HasWindows(DWORD process)
{
    // The maps file names the libraries loaded into the process, and one that talks to X11 or
    // Wayland counts as a sign of windows. With the slash and the dot around it, a name matches
    // "/usr/lib/libX11.so.6" but not "/usr/lib/libX11-xcb.so.1".
    const std::string id = std::to_string(process);
    std::ifstream libraries("/proc/" + id + "/maps");
    for (std::string line; std::getline(libraries, line);)
        for (const char* name : {"/libxcb.", "/libX11.", "/libwayland-client."})
            if (line.find(name) != line.npos)
                return true;
    // xdg-email is a script that starts other programs, so the search goes down through the
    // children. If a process has ended meanwhile, its files cannot be opened, nothing is read and
    // the answer is false.
    std::ifstream children("/proc/" + id + "/task/" + id + "/children");
    for (DWORD child; children >> child;)
        if (HasWindows(child))
            return true;
    return false;
}

} // namespace

S_MailErrorState SendMailViaSmtp(const S_Mail& mail, S_MailAccess access)
{
    CSMTPMessage message;
    // The access data came by value, so TakeServer can replace the server in this copy. It has to
    // happen before Deliver reads it.
    message.recipients = ParseRecipients(TakeServer(mail.recipients, access.server));
    if (S_MailErrorState error = CheckAddresses(message.recipients); !error.IsSent())
        return error;
    message.sender = ParseMailAddress(mail.sender);
    if (!message.sender.IsValid())
        return Refuse(MailErrorKind::NotSent, ERROR_INVALID_PARAMETER, "This is no mail address: ", mail.sender);
    message.extraHeaderLines = mail.extraHeaderLines;
    message.SetSubject(mail.subject);
    message.SetBody(mail.body);
    // A single file that cannot be read refuses the whole mail. No connection has been made by
    // then, since Deliver comes last.
    for (const C_StringU& path : mail.attachments) {
        CSMTPAttachment attachment;
        if (!attachment.Attach(path))
            return Refuse(MailErrorKind::NotSent, GetLastError(), "This file cannot be read: ", path.ToStringA());
        message.AddAttachment(std::move(attachment));
    }
    return Deliver(message, access);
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

    for (const S_Recipient& recipient : recipients) {
        // These characters would end the address and begin an option of the mail program.
        if (recipient.address.GetView().find_first_of("?&%") != std::string_view::npos ||
            recipient.address.GetView().starts_with('-'))
            return Refuse(MailErrorKind::ProgramFailed, ERROR_INVALID_PARAMETER,
                          "This is no mail address: ", recipient.address);
    }

    std::u16string commandLine = u"xdg-email";
    const auto add = [&commandLine](const C_StringU& argument) {
        commandLine += u' ' + QuoteArgument(argument.GetView());
    };
    C_StringA address = MakeMailAddress(recipients, mail.subject, mail.body);
    // Measured after escaping, which can triple the length: the two bytes of "ä" become the six
    // characters "%C3%A4". If it is too long, the body goes along as an attached file, and the
    // address is built again with an empty body, which MakeMailAddress leaves out.
    if (address.GetLength() > kLongestMailAddress) {
        const C_StringU file = WriteLongText(mail.body);
        if (file.IsEmpty())
            return Refuse(MailErrorKind::ProgramFailed, GetLastError(), "The mail's text is too long", {});
        address = MakeMailAddress(recipients, mail.subject, {});
        add(u"--attach");
        add(C_StringU(std::u16string_view(WideFromUtf8(MapPath(file.GetText())))));
    }
    for (const C_StringU& path : mail.attachments) {
        add(u"--attach");
        add(C_StringU(std::u16string_view(WideFromUtf8(MapPath(path.GetText())))));
    }
    add(address.ToStringU());

    // The process may run as long as the mail program does. On a busy machine it takes long to find out that there is
    // none, and meanwhile asks small programs that also use the screen.
    constexpr DWORD kStep = 250, kSure = 1000, kLongest = 30000;
    PROCESS_INFORMATION process;
    if (!CreateProcess(nullptr, commandLine.c_str(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, nullptr, &process))
        return Refuse(MailErrorKind::NoMailProgram, GetLastError(), "There is no mail program", {});
    DWORD exitCode = STILL_ACTIVE;
    // Waits in steps of 250 ms, at most 120 of them. The loop ends when the process ends, when
    // windows were seen in four steps running (4 * 250 = 1000), or after 30 seconds. A step
    // without windows sets the count back to 0, so a helper that is gone quickly does not pass for
    // the mail program.
    for (DWORD waited = 0, seen = 0; process.hProcess && waited < kLongest && seen < kSure; waited += kStep) {
        if (WaitForSingleObject(process.hProcess, kStep) == 0) {
            GetExitCodeProcess(process.hProcess, &exitCode);
            break;
        }
        seen = HasWindows(process.dwProcessId) ? seen + kStep : 0;
    }
    CloseHandle(process.hProcess);
    // The code is still STILL_ACTIVE if the loop stopped before the process did. That counts as
    // success, even when no window showed up in time. Only a process that ended with a code other
    // than 0 is a failure.
    if (exitCode != 0 && exitCode != STILL_ACTIVE)
        return Refuse(MailErrorKind::ProgramFailed, exitCode, "The mail program did not take the mail", {});
    // The kind keeps its default None, so IsSent() is true although the user still has to send the
    // mail.
    return {.text = "The mail is open in the mail program."};
}

} // namespace client
