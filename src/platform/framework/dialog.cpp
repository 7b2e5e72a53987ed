// Dialogs as objects.
#include "platform/framework/dialog.h"

#include "platform/dialog/message_box.h"

namespace platform {

CDialog::CDialog(const DialogTemplate& dialog, CWnd* owner)
    : mTemplate(&dialog)
    , mOwner(owner ? owner->m_hWnd : 0)
{
}

LONG_PTR CDialog::DoModal()
{
    if (!mTemplate || m_hWnd)
        return -1;
    Creation creation{this};
    return RunDialog(*mTemplate, {.owner = mOwner, .creation = Creation::Attach, .object = &creation});
}

BOOL CDialog::Create(const DialogTemplate& dialog, CWnd* owner)
{
    if (m_hWnd)
        return FALSE;
    Creation creation{this};
    return CreateDialogWindow(
               dialog, {.owner = owner ? owner->m_hWnd : 0, .creation = Creation::Attach, .object = &creation}) != 0;
}

BOOL CDialog::PreTranslateMessage(MSG* message)
{
    return CWnd::PreTranslateMessage(message) || IsDialogMessage(m_hWnd, message);
}

BOOL CDialog::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message != WM_INITDIALOG)
        return CWnd::OnWndMsg(message, wParam, lParam, result);
    *result = OnInitDialog();
    return TRUE;
}

BOOL CDialog::OnExecuteCommand(UINT id)
{
    if (id == IDOK)
        OnOK();
    else if (id == IDCANCEL)
        OnCancel();
    else
        return CWnd::OnExecuteCommand(id);
    return TRUE;
}

} // namespace platform
