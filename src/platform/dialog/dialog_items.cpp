// Reads and changes the controls of a dialog by their ids.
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

} // namespace platform
