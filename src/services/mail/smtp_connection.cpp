/*
 * Speaks SMTP with one server over one socket: Connect greets and, with an account, encrypts and
 * logs in; SendMessage transfers a mail; Disconnect says goodbye. They must be called in that
 * order. Most commands go through Run, which sends a line and compares the code of the reply with
 * the one its S_Step expects. The last command and reply are kept as members, because later steps
 * read them and Fail builds the error text from them. A failure is written to the caller's error
 * state and comes back as false, so steps can be chained with &&.
 */
#include "services/mail/smtp_connection.h"

#include "services/system_information.h"

#include "base/process/client_settings.h"
#include "base/text/base64.h"
#include "base/text/hex_dump.h"
#include "base/text/number_texts.h"
#include "diagnostics/log_file.h"

namespace client {

// What the client says, what the server should answer, and what it means when either fails.
struct CSMTPConnection::S_Step
{
    // Command and reply are only names for the error texts. The bytes that are sent are passed to
    // Run or Send separately.
    const char* command;
    const char* reply;
    int32_t expected;
    MailErrorKind notSent;
    MailErrorKind wrongReply;
};

namespace {

using K = MailErrorKind;

DWORD GetTimeout()
{
    return static_cast<DWORD>(g_ClientSettings.smtpTimeout.load());
}

// What went over the line, readable and as bytes.
void LogTraffic(const char* direction, const C_StringA& bytes)
{
    const auto log = g_SendMailLog.Get();
    if (!log)
        return;
    C_StringA hex;
    HexDump(hex, bytes.GetDataBytes(), bytes.GetByteLength(), 4);
    log->WriteVisibleControls("  | ", " %s: %s", direction, bytes.GetText());
    log->WriteSeparator(false);
    log->Log(hex.GetView());
    log->WriteSeparator(true);
}

} // namespace

bool CSMTPConnection::Fail(MailErrorKind kind, DWORD code, const char* format, const char* what)
{
    constexpr int32_t kLongest = 2048;
    C_StringA line;
    line.Format(format, what, code);
    if (const auto log = g_SendMailLog.Get()) {
        log->Log(line.GetView());
        log->Log(C_StringU(std::u16string_view(SystemErrorText(code))).ToStringA().GetView(), 3);
    }
    // The dialogue with the server tells more than the formatted line, so the line is used only
    // when there is none. During the login the last command stays "AUTH LOGIN", since LogIn sends
    // its answers through Send and not through Run.
    const C_StringA dialogue = mLastCommand.Concat(mReply);
    mError = {kind, static_cast<int32_t>(code), (dialogue.IsEmpty() ? line : dialogue).Left(kLongest)};
    return false;
}

// --- Commands and replies -------------------------------------------------------------------------------------------

bool CSMTPConnection::FailToSend(const S_Step& step)
{
    mbConnected = false; // nobody is there to whom one could say goodbye
    return Fail(step.notSent, GetLastError(), "Failed in call to send %s, GetLastError returns: %d", step.command);
}

bool CSMTPConnection::Send(const C_StringA& bytes, const S_Step& step, bool isSecret)
{
    if (!isSecret)
        LogTraffic("SND", bytes);
    return mSocket.Send(bytes.GetBytes(), GetTimeout()) || FailToSend(step);
}

bool CSMTPConnection::ReadLine(C_StringA& line)
{
    constexpr size_t kLongest = 1 << 16;
    // One receive may bring part of a line or several lines. What lies behind the first line end
    // stays in mReceived for the next call. Without a line end, receiving stops once 65536 bytes
    // have gathered, and that fails like a connection that yields nothing more.
    size_t end = 0;
    while ((end = mReceived.find('\n')) == mReceived.npos) {
        uint8_t bytes[4096];
        const int count = mReceived.size() < kLongest ? mSocket.Receive(bytes, GetTimeout()) : 0;
        if (count <= 0)
            return false;
        const C_StringA received = C_StringA::FromBytes(bytes, count);
        LogTraffic("RCV", received);
        mReceived += received.GetView();
    }
    line = C_StringA(std::string_view(mReceived).substr(0, end + 1));
    mReceived.erase(0, end + 1);
    return true;
}

// It ends with the line in which no hyphen follows the code.
bool CSMTPConnection::ReadReply(const S_Step& step)
{
    constexpr int32_t kLongest = 1 << 20;
    mReply.Clear();
    C_StringA line;
    // For "250-mail.example.org", "250-STARTTLS" and "250 HELP" the loop runs three times, until a
    // space follows the code. mReply then has all three lines, and the code is taken from the
    // last. The length is tested first, as a line may be too short to have a fourth character.
    do {
        if (mReply.GetLength() > kLongest || !ReadLine(line)) {
            mbConnected = false;
            return Fail(step.wrongReply, 0, "No %s response was received", step.reply);
        }
        mReply += line;
    } while (line.GetLength() > 3 && line[3] == '-');
    mReplyCode = ParseInt(line.GetView().substr(0, 3));
    return true;
}

bool CSMTPConnection::ExpectReply(const S_Step& step)
{
    return ReadReply(step) && (mReplyCode == step.expected ||
                               Fail(step.wrongReply, 0, "An unexpected %s response was received", step.reply));
}

bool CSMTPConnection::Run(const C_StringA& command, const S_Step& step)
{
    mLastCommand = command;
    // If sending fails, Fail joins command and reply, and the reply to the former command would
    // look like the answer to this one.
    mReply.Clear();
    return Send(command, step) && ExpectReply(step);
}

// --- Connecting -----------------------------------------------------------------------------------------------------

bool CSMTPConnection::Connect()
{
    constexpr S_Step kWelcome{"", "SMTP login", 220, K::WrongReply, K::WrongReply};
    if (!mSocket.Connect(mAccess.server.GetText(), mAccess.port, GetTimeout()))
        return Fail(K::NotConnected, GetLastError(), "Failed to connect to server '%s', GetLastError returns: %d",
                    mAccess.server.GetText());
    // Set before the welcome is read: a server that answers wrongly still gets a QUIT from
    // Disconnect, while ReadReply takes the flag back if no answer comes.
    mbConnected = true;
    if (!ExpectReply(kWelcome) || !Greet())
        return false;
    // Without an account there is neither encryption nor login. With one, Greet has sent EHLO, and
    // mReply still holds the list of what the server offers, where STARTTLS is looked up next.
    if (!HasAccount())
        return true;
    // A server that can encrypt gets the password only so, and only when it proves who it is.
    return (mReply.FindNoCase("STARTTLS") < 0 || Encrypt()) && LogIn();
}

bool CSMTPConnection::Greet()
{
    constexpr S_Step kHello{"HELO command", "HELO", 250, K::NotSent, K::WrongReply};
    C_StringA command;
    command.Format("%s %s\r\n", HasAccount() ? "EHLO" : "HELO", GetLocalHostName().GetText());
    return Run(command, kHello);
}

bool CSMTPConnection::Encrypt()
{
    constexpr S_Step kEncryption{"STARTTLS command", "STARTTLS", 220, K::NotSent, K::WrongReply};
    if (!Run("STARTTLS\r\n", kEncryption))
        return false;
    mReceived.clear(); // what came before the encryption may be from anybody
    std::string reason;
    // The greeting is repeated because what the server offered before the encryption no longer
    // counts.
    if (mSocket.Encrypt(mAccess.server.GetText(), GetTimeout(), reason))
        return Greet();
    mbConnected = false;
    mReply = C_StringA(reason);
    return Fail(K::NotConnected, GetLastError(), "Encryption failed: '%s', GetLastError returns: %d", reason.c_str());
}

// The server asks for name and password, in its own words. Only a question for the password by name may come first.
bool CSMTPConnection::LogIn()
{
    constexpr S_Step kLogin{"LOGIN command", "AUTH LOGIN", 334, K::NotLoggedIn, K::NotLoggedIn};
    constexpr int32_t kLoggedIn = 235, kRefused = 535;
    constexpr int kMostQuestions = 4;
    if (!Run("AUTH LOGIN\r\n", kLogin))
        return false;
    bool isNameKnown = false;
    // The first question without the word "password" gets the user name, and every other one gets
    // the password. So "Username:" and "Password:" are answered with name and password, and in the
    // reverse order the answers are swapped too. A server that still asks after four answers
    // leaves the code at 334, which ends as NotLoggedIn.
    for (int questions = 0; mReplyCode == kLogin.expected && questions < kMostQuestions; ++questions) {
        C_StringA line = mReply.Mid(4), question, answer;
        line.TrimRight();
        Base64DecodeLine(line.GetView(), question);
        const bool isName = !isNameKnown && question.FindNoCase("password") < 0;
        isNameKnown |= isName;
        const C_StringA& secret = isName ? mAccess.userName : mAccess.password;
        Base64Encode(secret.GetLength(), secret.GetText(), answer);
        if (!Send(answer.ConcatText("\r\n"), kLogin, true) || !ReadReply(kLogin))
            return false;
    }
    return mReplyCode == kLoggedIn ||
           Fail(mReplyCode == kRefused ? K::WrongPassword : K::NotLoggedIn, static_cast<DWORD>(mReplyCode),
                "An unexpected %s response was received", kLogin.reply);
}

// --- A mail ---------------------------------------------------------------------------------------------------------

bool CSMTPConnection::SendMessage(const CSMTPMessage& message)
{
    constexpr S_Step kSender{"MAIL command", "MAIL", 250, K::NotSent, K::WrongReply};
    constexpr S_Step kRecipient{"RCPT command", "RCPT", 250, K::RecipientNotSent, K::WrongReply};
    constexpr S_Step kData{"DATA command", "DATA", 354, K::NotSent, K::WrongReply};
    // The server does not answer the content, so this step is used with Send alone and its
    // expected code is not compared.
    constexpr S_Step kContent{"the message", "", 0, K::NotSent, K::NotSent};
    constexpr S_Step kEnd{"end of message indicator", "end of message", 250, K::NotSent, K::WrongReply};

    if (!Run(C_StringA("MAIL FROM:<").Concat(message.sender.address).ConcatText(">\r\n"), kSender))
        return false;
    for (const E_RecipientKind kind : {E_RecipientKind::To, E_RecipientKind::Cc, E_RecipientKind::Bcc}) {
        for (const S_Recipient& recipient : message.recipients) {
            if (recipient.kind == kind &&
                !Run(C_StringA("RCPT TO:<").Concat(recipient.address).ConcatText(">\r\n"), kRecipient))
                return false;
        }
    }
    const auto send = [&](const C_StringA& piece) { return Send(piece, kContent); };
    // The line with the single dot tells the server that the mail is complete. The chain sends it
    // only after header and content have gone out, so a mail that broke off halfway is not
    // finished by it.
    return Run("DATA\r\n", kData) && send(message.GetHeader()) && message.WriteContent(send) && Run("\r\n.\r\n", kEnd);
}

bool CSMTPConnection::Disconnect()
{
    constexpr S_Step kFarewell{"QUIT command", "QUIT", 221, K::WrongFarewell, K::WrongFarewell};
    // The exchange allows one farewell per connection. A second call, or one after the connection
    // broke, returns false and sends nothing. A farewell that fails also writes the error state,
    // so the result of SendMessage has to be read before.
    return std::exchange(mbConnected, false) && Run("QUIT\r\n", kFarewell);
}

} // namespace client
