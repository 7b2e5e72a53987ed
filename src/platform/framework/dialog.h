// Dialogs as objects, and the exchange of their fields with variables.
//
// DoDataExchange names each field with its variable once; it serves for showing (when the dialog begins) and for taking
// over (when OK ends it).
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
    // A template by its number, or as it stands; both must outlive the dialog.
    explicit CDialog(UINT id, CWnd* owner = nullptr);
    explicit CDialog(const DialogTemplate& dialog, CWnd* owner = nullptr);

    // Modal: answers what EndDialog was given, IDOK and IDCANCEL as a rule, -1 when there was no window.
    virtual LONG_PTR DoModal();
    // Modeless: EndDialog only hides it.
    BOOL Create(UINT id, CWnd* owner = nullptr);
    BOOL Create(const DialogTemplate& dialog, CWnd* owner = nullptr);
    void EndDialog(int result) { platform::EndDialog(m_hWnd, result); }

    // TRUE takes the fields over into the variables, and is false when a field holds nonsense; FALSE shows the
    // variables.
    BOOL UpdateData(BOOL save = TRUE);

    void SetDefID(UINT id) { SendMessage(DM_SETDEFID, id); }
    void GotoDlgCtrl(CWnd* control) { SendMessage(WM_NEXTDLGCTL, control->m_hWnd, 1); }
    void SetDlgItemText(int id, const WCHAR* text) { platform::SetDlgItemText(m_hWnd, id, text); }
    std::u16string GetDlgItemText(int id) const { return DlgItemText(m_hWnd, id); }
    void CheckDlgButton(int id, UINT check) { platform::CheckDlgButton(m_hWnd, id, check); }
    UINT IsDlgButtonChecked(int id) const { return platform::IsDlgButtonChecked(m_hWnd, id); }

protected:
    virtual BOOL OnInitDialog(); // true: the first control gets the focus
    virtual void OnOK();         // keeps the dialog open by not ending it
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
    // The field is wrong: it gets the focus, and no further field is taken over.
    void Fail(int id);
    bool HasFailed() const { return mFailed; }

    CDialog* const m_pDlgWnd;
    const BOOL m_bSaveAndValidate;

private:
    bool mFailed = false;
};

void DDX_Text(CDataExchange* exchange, int id, std::u16string& text);
void DDX_Text(CDataExchange* exchange, int id, int& number);
void DDX_Text(CDataExchange* exchange, int id, double& number); // with a full stop
void DDX_Check(CDataExchange* exchange, int id, int& check);

} // namespace platform
