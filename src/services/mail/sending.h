// Sends a mail for the server: through a mail server, or with the user's mail program.
#pragma once

#include "base/text/multi_string.h"
#include "base/text/string_list.h"

namespace client {

// The step that failed. Servers rely on these numbers.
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
    NoSession, // the mail program gave no session
    ProgramFailed,
};

struct S_MailErrorState
{
    bool IsSent() const { return kind == MailErrorKind::None; }

    MailErrorKind kind = MailErrorKind::None;
    int32_t code = 0; // a system error, or the reply code of the mail server
    C_StringA text;
};

struct S_MailAccess
{
    C_StringA server;
    int32_t port = 25;
    C_StringA userName; // this login is used for this mail only
    C_StringA password;
};

struct S_Mail
{
    C_StringA recipients; // separated by ";"; "SMTP:host:" in the first entry names another mail server
    C_StringA sender;
    C_MultiString subject;
    C_MultiString body;
    C_StringListA extraHeaderLines;
    C_StringList attachments; // paths of files
};

S_MailErrorState SendMailViaSmtp(const S_Mail& mail, S_MailAccess access);

// Opens the mail in the user's mail program, where the user sends it. The attached files must exist until then.
S_MailErrorState SendMailViaProgram(const S_Mail& mail);

} // namespace client
