/*
 * Lists certificates as "subject (issuer)" and hands back a pointer to the one the user picks. The
 * list is filled in the order of the caller's vector, and OK uses the selected row as an index
 * into it. The vector is not copied, so it must outlive the dialog and stay unchanged while the
 * chosen pointer is in use.
 */
#include "gui/dialogs/certificate_dialog.h"

#include "resources/texts/connection.h"

#include "platform/controls/controls.h"
#include "platform/controls/list_box.h"
#include "platform/dialog/message_box.h"
#include "platform/system/code_pages.h"

namespace client {

namespace {

constexpr int kList = 100;

// Without LBS_SORT the rows keep the order in which they are added, so row 2 is mCertificates[2].
constexpr DialogItem kCertificateItems[] = {
    {-1, WC_STATIC, 0, 7, 7, 246, 10, texts::kCertificateForServer},
    {kList, WC_LISTBOX, WS_TABSTOP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_HASSTRINGS, 7, 20, 246, 80, {}},
    {IDOK, WC_BUTTON, WS_TABSTOP | BS_DEFPUSHBUTTON, 149, 107, 50, 14, texts::kOk},
    {IDCANCEL, WC_BUTTON, WS_TABSTOP, 203, 107, 50, 14, texts::kCancel},
};
const DialogTemplate kCertificateDialog{
    .title = texts::kCertificates, .width = 260, .height = 128, .items = kCertificateItems};

} // namespace

C_CertificateDlg::C_CertificateDlg(const std::vector<StoredCertificate>& certificates)
    : CDialog(kCertificateDialog)
    , mCertificates(certificates)
{
}

BOOL C_CertificateDlg::OnInitDialog()
{
    const HWND list = platform::GetDlgItem(m_hWnd, kList);
    for (const StoredCertificate& certificate : mCertificates) {
        const std::u16string text = WideFromUtf8(certificate.subject + " (" + certificate.issuer + ")");
        platform::SendMessage(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
    }
    platform::SendMessage(list, LB_SETCURSEL, 0, 0);
    return CDialog::OnInitDialog();
}

void C_CertificateDlg::OnOK()
{
    const LRESULT chosen = platform::SendMessage(platform::GetDlgItem(m_hWnd, kList), LB_GETCURSEL, 0, 0);
    // LB_GETCURSEL gives LB_ERR, which is -1, when no row is selected, as in an empty list;
    // mChosen then stays null even after OK.
    if (chosen >= 0)
        mChosen = &mCertificates[static_cast<size_t>(chosen)];
    CDialog::OnOK();
}

} // namespace client
