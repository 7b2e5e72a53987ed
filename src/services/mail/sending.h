// Sends a mail for the server: through a mail server, or by the mail program that the person uses.
#pragma once

#include "base/text/multi_string.h"
#include "base/text/string_list.h"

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

struct S_Mail
{
    C_StringA recipients; // entries with ";" between them; "SMTP:host:" in the first one names another mail server
    C_StringA sender;
    C_MultiString subject;
    C_MultiString body;
    C_StringListA extraHeaderLines;
    C_StringList attachments; // paths
};

S_MailErrorState SendMailViaSmtp(const S_Mail& mail, S_MailAccess access);

// Opens the mail in that program, where the person sends it. The files must stay for a while.
S_MailErrorState SendMailViaProgram(const S_Mail& mail);

} // namespace client
