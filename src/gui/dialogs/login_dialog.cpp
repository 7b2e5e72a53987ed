/*
 * Asks for a name and a password and copies both edit lines into public members on OK. After
 * Cancel the members hold what they held before, and values set in advance do not appear in the
 * fields.
 */
#include "gui/dialogs/login_dialog.h"

#include "resources/texts/connection.h"

#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/dialog/message_box.h"

namespace client {

namespace {

constexpr int kUser = 100;
constexpr int kPassword = 101;

constexpr DialogItem kLoginItems[] = {
    {-1, WC_STATIC, 0, 7, 9, 60, 10, texts::kUserName},
    {kUser, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 70, 7, 123, 14, {}},
    {-1, WC_STATIC, 0, 7, 29, 60, 10, texts::kPassword},
    {kPassword, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL | ES_PASSWORD, 70, 27, 123, 14, {}},
    {IDOK, WC_BUTTON, WS_TABSTOP | BS_DEFPUSHBUTTON, 89, 50, 50, 14, texts::kOk},
    {IDCANCEL, WC_BUTTON, WS_TABSTOP, 143, 50, 50, 14, texts::kCancel},
};
const DialogTemplate kLoginDialog{.width = 200, .height = 71, .items = kLoginItems};

} // namespace

// Only the pointer is kept, so the caption must stay valid until OnInitDialog has set it as the
// title.
C_LoginDlg::C_LoginDlg(const WCHAR* caption)
    : CDialog(kLoginDialog)
    , mCaption(caption)
{
}

BOOL C_LoginDlg::OnInitDialog()
{
    SetWindowText(mCaption);
    return CDialog::OnInitDialog();
}

void C_LoginDlg::OnOK()
{
    user = GetDlgItemText(kUser);
    password = GetDlgItemText(kPassword);
    CDialog::OnOK();
}

} // namespace client
