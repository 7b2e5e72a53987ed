// Asks the user for name and password, for a server or a proxy.
#pragma once

#include "base/client.h"

#include "platform/framework/dialog.h"

namespace client {

class C_LoginDlg : public CDialog
{
public:
    explicit C_LoginDlg(const WCHAR* caption);

    std::u16string user;
    std::u16string password;

protected:
    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    const WCHAR* const mCaption;
};

} // namespace client
