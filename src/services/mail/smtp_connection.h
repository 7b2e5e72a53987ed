// One connection to a mail server, for one mail. It blocks until the server has answered or was silent too long.
#pragma once

#include "services/mail/message.h"

#include "platform/net/secure_socket.h"

namespace client {

// Which step failed. Servers know the numbers.
enum class MailErrorKind : int32_t {
    None,
    NoMailProgram,
    NotConnected,
    WrongReply,
    NotSent,
    RecipientNotSent,
    WrongFarewell,
    NoRecipient,
    NotLoggedIn,
    WrongPassword,
    NoSession, // of the mail program
    ProgramFailed,
};

struct S_MailErrorState
{
    bool IsSent() const { return kind == MailErrorKind::None; }

    MailErrorKind kind = MailErrorKind::None;
    int32_t code = 0; // of the system, or the server's reply
    C_StringA text;
};

struct S_MailAccess
{
    C_StringA server;
    uint16_t port = 25;
    C_StringA userName; // with the password it belongs to this mail only
    C_StringA password;
};

class CSMTPConnection
{
public:
    CSMTPConnection(const S_MailAccess& access, S_MailErrorState& error)
        : mAccess(access)
        , mError(error)
    {
    }
    CSMTPConnection(const CSMTPConnection&) = delete;
    CSMTPConnection& operator=(const CSMTPConnection&) = delete;

    // Each answers whether it worked; the error state says why not.
    bool Connect();
    bool SendMessage(const CSMTPMessage& message);
    bool Disconnect();

private:
    struct S_Step;

    bool Greet();
    bool Encrypt();
    bool LogIn();

    bool Run(const C_StringA& command, const S_Step& step);
    bool Send(const C_StringA& bytes, const S_Step& step, bool isSecret = false);
    bool ReadReply(const S_Step& step);
    bool ExpectReply(const S_Step& step);
    bool ReadLine(C_StringA& line);
    bool FailToSend(const S_Step& step);
    bool Fail(MailErrorKind kind, DWORD code, const char* format, const char* what);

    bool HasAccount() const { return !mAccess.userName.IsEmpty() || !mAccess.password.IsEmpty(); }

    const S_MailAccess& mAccess;
    S_MailErrorState& mError;
    SecureSocket mSocket;
    C_StringA mLastCommand;
    std::string mReceived; // behind the last line
    C_StringA mReply;      // all its lines
    int32_t mReplyCode = 0;
    bool mbConnected = false;
};

} // namespace client
