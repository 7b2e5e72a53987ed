// Asks the user who he is, for a server or a proxy that wants to know.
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
    void DoDataExchange(CDataExchange* exchange) override;

private:
    const WCHAR* const mCaption;
};

} // namespace client
