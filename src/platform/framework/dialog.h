// Dialogs as objects, and the exchange of their fields with variables.
//
// DoDataExchange names each field with its variable once. It runs when the dialog begins, to show the variables, and
// when OK ends it, to read the fields.
#pragma once

#include "platform/dialog/dialog.h"
#include "platform/framework/wnd.h"

#include <string>

namespace platform {

class CDataExchange;

class CDialog : public CWnd
{
public:
    CDialog() = default;
    // The template is named by its number or given itself; it must outlive the dialog.
    explicit CDialog(UINT id, CWnd* owner = nullptr);
    explicit CDialog(const DialogTemplate& dialog, CWnd* owner = nullptr);

    // Runs a modal dialog. Answers what EndDialog was given, as a rule IDOK or IDCANCEL; -1 when there was no window.
    virtual LONG_PTR DoModal();
    // Creates a modeless dialog, which EndDialog only hides.
    BOOL Create(UINT id, CWnd* owner = nullptr);
    BOOL Create(const DialogTemplate& dialog, CWnd* owner = nullptr);
    void EndDialog(int result) { platform::EndDialog(m_hWnd, result); }

    // TRUE reads the fields into the variables, and answers false when a field is not valid; FALSE shows the variables.
    BOOL UpdateData(BOOL save = TRUE);

    void GotoDlgCtrl(CWnd* control) { SendMessage(WM_NEXTDLGCTL, control->m_hWnd, 1); }
    void SetDlgItemText(int id, const WCHAR* text) { platform::SetDlgItemText(m_hWnd, id, text); }
    std::u16string GetDlgItemText(int id) const { return DlgItemText(m_hWnd, id); }
    void CheckDlgButton(int id, UINT check) { platform::CheckDlgButton(m_hWnd, id, check); }
    UINT IsDlgButtonChecked(int id) const { return platform::IsDlgButtonChecked(m_hWnd, id); }

protected:
    virtual BOOL OnInitDialog(); // true: the first control gets the focus
    virtual void OnOK();         // an override keeps the dialog open by not ending it
    virtual void OnCancel();
    virtual void DoDataExchange(CDataExchange* exchange);

    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    BOOL OnExecuteCommand(UINT id) override; // also a click on a button

private:
    const DialogTemplate* mTemplate = nullptr;
    HWND mOwner = 0;
};

class CDataExchange
{
public:
    CDataExchange(CDialog* dialog, BOOL save)
        : m_pDlgWnd(dialog)
        , m_bSaveAndValidate(save)
    {
    }
    // Reports a field that is not valid: it gets the focus, and no further field is read.
    void Fail(int id);
    bool HasFailed() const { return mFailed; }

    CDialog* const m_pDlgWnd;
    const BOOL m_bSaveAndValidate;

private:
    bool mFailed = false;
};

void DDX_Text(CDataExchange* exchange, int id, std::u16string& text);
void DDX_Text(CDataExchange* exchange, int id, int& number);
void DDX_Text(CDataExchange* exchange, int id, double& number); // with a decimal point

} // namespace platform
