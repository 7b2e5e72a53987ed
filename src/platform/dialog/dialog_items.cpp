// Reading and writing the controls of a dialog by their ids.
#include "platform/controls/edit.h"
#include "platform/dialog/dialog_window.h"
#include "platform/system/text.h"

namespace platform {

BOOL MapDialogRect(HWND dialog, RECT* rect)
{
    const DialogWindow* window = DialogWindow::Of(dialog);
    if (window && rect)
        *rect = window->ToPixels(*rect);
    return window && rect;
}

BOOL SetDlgItemText(HWND dialog, int id, const WCHAR* text)
{
    return SetWindowText(GetDlgItem(dialog, id), text);
}

std::u16string DlgItemText(HWND dialog, int id)
{
    return WindowText(GetDlgItem(dialog, id));
}

int GetDlgItemText(HWND dialog, int id, WCHAR* text, int size)
{
    return GetWindowText(GetDlgItem(dialog, id), text, size);
}

BOOL SetDlgItemInt(HWND dialog, int id, UINT value, BOOL isSigned)
{
    const std::u16string text = isSigned ? Format(u"%d", static_cast<int>(value)) : Format(u"%u", value);
    return SetDlgItemText(dialog, id, text.c_str());
}

UINT GetDlgItemInt(HWND dialog, int id, BOOL* valid, BOOL isSigned)
{
    const std::u16string text = DlgItemText(dialog, id);
    size_t i = text.find_first_not_of(u' ');
    const bool negative = isSigned && i < text.size() && text[i] == u'-';
    i += negative;
    int64_t value = 0;
    bool good = i < text.size();
    for (; i < text.size() && good; ++i) {
        value = value * 10 + (text[i] - u'0');
        good = text[i] >= u'0' && text[i] <= u'9' && value <= (isSigned ? 0x7FFFFFFFLL + negative : 0xFFFFFFFFLL);
    }
    if (valid)
        *valid = good;
    return good ? static_cast<UINT>(negative ? -value : value) : 0;
}

LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam)
{
    const HWND control = GetDlgItem(dialog, id);
    return control ? SendMessage(control, message, wParam, lParam) : 0;
}

BOOL CheckDlgButton(HWND dialog, int id, UINT check)
{
    SendDlgItemMessage(dialog, id, BM_SETCHECK, check, 0);
    return GetDlgItem(dialog, id) != 0;
}

UINT IsDlgButtonChecked(HWND dialog, int id)
{
    return static_cast<UINT>(SendDlgItemMessage(dialog, id, BM_GETCHECK, 0, 0));
}

BOOL CheckRadioButton(HWND dialog, int first, int last, int checked)
{
    for (int64_t id = first; id <= last && IsWindow(dialog); ++id)
        CheckDlgButton(dialog, static_cast<int>(id), id == checked);
    return IsWindow(dialog);
}

} // namespace platform
