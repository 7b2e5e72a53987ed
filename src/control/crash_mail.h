// Sends crash reports by mail.
#pragma once

#include "diagnostics/crash_dialogs.h"

namespace client {

class C_CrashMail : public I_ReportMail
{
public:
    // The file of the report is attached.
    explicit C_CrashMail(C_StringU reportPath)
        : mReportPath(std::move(reportPath))
    {
    }

    void SendMailViaMapi(const C_StringU& recipients, const C_StringU& subject, const C_StringU& body) override;
    void SendMailViaSmtp(const C_StringU& server, const C_StringList& recipients, const C_StringU& subject,
                         const C_StringU& body) override;

private:
    const C_StringU mReportPath;
};

} // namespace client
