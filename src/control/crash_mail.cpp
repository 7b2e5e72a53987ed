#include "control/crash_mail.h"

#include "services/mail/sending.h"
#include "services/system_information.h"

namespace client {

// Mail programs accept only a short text; the details are in the attached file.
void C_CrashMail::SendMailViaMapi(const C_StringU& recipients, const C_StringU& subject, const C_StringU& body)
{
    constexpr size_t kLongestBody = 2000;
    S_Mail mail;
    mail.recipients = recipients.ToStringA();
    mail.subject = C_MultiString(subject);
    mail.body = C_MultiString(C_StringU(body.GetView().substr(0, kLongestBody)));
    mail.attachments.Add(mReportPath);
    SendMailViaProgram(mail);
}

void C_CrashMail::SendMailViaSmtp(const C_StringU& server, const C_StringList& recipients, const C_StringU& subject,
                                  const C_StringU& body)
{
    S_Mail mail;
    mail.recipients = recipients.JoinU(u";").ToStringA();
    mail.sender = GetLocalHostName();
    mail.subject = C_MultiString(subject);
    mail.body = C_MultiString(body);
    client::SendMailViaSmtp(mail, {.server = server.ToStringA()});
}

} // namespace client
