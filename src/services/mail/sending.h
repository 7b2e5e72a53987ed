// Sends a mail for the server: through a mail server, or by the mail program that the person uses.
#pragma once

#include "services/mail/smtp_connection.h"

namespace client {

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
