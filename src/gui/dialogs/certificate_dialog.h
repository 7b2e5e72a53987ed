// Lets the user choose the certificate to show to a web server.
#pragma once

#include "base/client.h"

#include "platform/framework/dialog.h"
#include "platform/net/certificate_store.h"

namespace client {

class C_CertificateDlg : public CDialog
{
public:
    explicit C_CertificateDlg(const std::vector<StoredCertificate>& certificates);
    // After OK; null while nothing was chosen.
    const StoredCertificate* GetChosen() const { return mChosen; }

protected:
    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    const std::vector<StoredCertificate>& mCertificates;
    const StoredCertificate* mChosen = nullptr;
};

} // namespace client
