// Dialogs as objects.
#pragma once

#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"
#include "platform/framework/wnd.h"

#include <string>

namespace platform {

class CDialog : public CWnd
{
public:
    CDialog() = default;
    explicit CDialog(const DialogTemplate& dialog, CWnd* owner = nullptr); // the template must outlive the dialog

    // Runs a modal dialog. Returns the result that EndDialog got, usually IDOK or IDCANCEL; -1 when the window could
    // not be created.
    virtual LONG_PTR DoModal();
    // Creates a modeless dialog, which EndDialog only hides.
    BOOL Create(const DialogTemplate& dialog, CWnd* owner = nullptr);
    void EndDialog(int result) { platform::EndDialog(m_hWnd, result); }

    void GotoDlgCtrl(CWnd* control) { SendMessage(WM_NEXTDLGCTL, control->m_hWnd, 1); }
    void SetDlgItemText(int id, const WCHAR* text) { platform::SetDlgItemText(m_hWnd, id, text); }
    std::u16string GetDlgItemText(int id) const { return DlgItemText(m_hWnd, id); }
    void CheckDlgButton(int id, UINT check) { platform::CheckDlgButton(m_hWnd, id, check); }
    UINT IsDlgButtonChecked(int id) const { return platform::IsDlgButtonChecked(m_hWnd, id); }

protected:
    virtual BOOL OnInitDialog() { return TRUE; } // true: the first control gets the focus
    virtual void OnOK() { EndDialog(IDOK); }     // an override can keep the dialog open by not calling this
    virtual void OnCancel() { EndDialog(IDCANCEL); }

    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    BOOL OnExecuteCommand(UINT id) override; // also a click on a button

private:
    const DialogTemplate* mTemplate = nullptr;
    HWND mOwner = 0;
};

} // namespace platform
