// Dialogs as objects.
#include "platform/framework/dialog.h"

#include "platform/controls/edit.h"
#include "platform/dialog/message_box.h"
#include "platform/system/text.h"

#include <charconv>
#include <cmath>

namespace platform {

CDialog::CDialog(UINT id, CWnd* owner)
    : mTemplate(FindDialogTemplate(id))
    , mOwner(owner ? owner->m_hWnd : 0)
{
}

CDialog::CDialog(const DialogTemplate& dialog, CWnd* owner)
    : mTemplate(&dialog)
    , mOwner(owner ? owner->m_hWnd : 0)
{
}

LONG_PTR CDialog::DoModal()
{
    if (!mTemplate || m_hWnd)
        return -1;
    Birth birth{this};
    return RunDialog(*mTemplate, {.owner = mOwner, .birth = Birth::Happen, .object = &birth});
}

BOOL CDialog::Create(UINT id, CWnd* owner)
{
    const DialogTemplate* dialog = FindDialogTemplate(id);
    return dialog && Create(*dialog, owner);
}

BOOL CDialog::Create(const DialogTemplate& dialog, CWnd* owner)
{
    if (m_hWnd)
        return FALSE;
    Birth birth{this};
    return CreateDialogWindow(dialog, {.owner = owner ? owner->m_hWnd : 0, .birth = Birth::Happen, .object = &birth}) !=
           0;
}

BOOL CDialog::OnInitDialog()
{
    UpdateData(FALSE);
    return TRUE;
}

void CDialog::OnOK()
{
    if (UpdateData(TRUE))
        EndDialog(IDOK);
}

void CDialog::OnCancel()
{
    EndDialog(IDCANCEL);
}

void CDialog::DoDataExchange(CDataExchange*) {}

BOOL CDialog::UpdateData(BOOL save)
{
    CDataExchange exchange(this, save);
    DoDataExchange(&exchange);
    return !exchange.HasFailed();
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

// --- Fields ---------------------------------------------------------------------------------------------------------

void CDataExchange::Fail(int id)
{
    if (std::exchange(mFailed, true))
        return;
    if (CWnd* field = m_pDlgWnd->GetDlgItem(id)) {
        field->SetFocus();
        field->SendMessage(EM_SETSEL, 0, -1);
    }
}

namespace {

// Answers null when the field does not exist, or when a field before it has failed.
CWnd* FieldWindow(CDataExchange* exchange, int id)
{
    return exchange->HasFailed() ? nullptr : exchange->m_pDlgWnd->GetDlgItem(id);
}

template <class T> void ExchangeNumber(CDataExchange* exchange, int id, T& number)
{
    CWnd* field = FieldWindow(exchange, id);
    if (!field)
        return;
    if (!exchange->m_bSaveAndValidate) {
        char text[64];
        const auto end = std::to_chars(text, text + sizeof text, number).ptr;
        field->SetWindowText(std::u16string(text, end));
        return;
    }
    std::string text;
    for (const WCHAR c : field->GetWindowText())
        if (c != ' ')
            text += c < 0x80 ? static_cast<char>(c) : '?';
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(static_cast<double>(value)))
        exchange->Fail(id);
    else
        number = value;
}

} // namespace

void DDX_Text(CDataExchange* exchange, int id, std::u16string& text)
{
    CWnd* field = FieldWindow(exchange, id);
    if (field && exchange->m_bSaveAndValidate)
        text = field->GetWindowText();
    else if (field)
        field->SetWindowText(text);
}

void DDX_Text(CDataExchange* exchange, int id, int& number)
{
    ExchangeNumber(exchange, id, number);
}

void DDX_Text(CDataExchange* exchange, int id, double& number)
{
    ExchangeNumber(exchange, id, number);
}

} // namespace platform
