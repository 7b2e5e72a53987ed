// What the user is told and asked after a crash. It runs in a fresh process, since the failed one can neither show
// windows nor send mail: see SetCrashReportViewer.
#pragma once

#include "base/text/string_list.h"

#include <span>

namespace client {

// An interface, because this folder must not use the mail services.
class I_ReportMail
{
public:
    virtual ~I_ReportMail() = default;
    virtual void SendMailViaMapi(const C_StringU& recipients, const C_StringU& subject, const C_StringU& body) = 0;
    virtual void SendMailViaSmtp(const C_StringU& server, const C_StringList& recipients, const C_StringU& subject,
                                 const C_StringU& body) = 0;
};

// Takes the arguments that the failed process gave: path of the report, subject, recipients, "interactive" or
// "unattended", and the descriptor of the connection to its frozen copy (-1: none). Without mail services, the dialogs
// do not offer to send the report.
void ShowCrashReport(std::span<const char* const> arguments, I_ReportMail* mail = nullptr);

} // namespace client
