/*
 * Turns messages into the common behaviour of dialogs: background, focus, default button and
 * closing. DefDlgProc leads to OnMessage, which asks `procedure` first and handles a message
 * itself when the answer is 0. SetUnits derives the size of a dialog unit from the font and
 * ToPixels uses it, so the font must be set before anything is laid out in units.
 */
#include "platform/dialog/dialog_window.h"

#include "platform/controls/edit.h"
#include "platform/dialog/message_box.h"
#include "platform/system/text.h"

namespace platform {

DialogWindow::~DialogWindow()
{
    DeleteObject(mDialogFont);
}

void DialogWindow::SetUnits(HFONT font)
{
    mDialogFont = mFont = font;
    const FontMeasure measure(font);
    // The width is rounded up, so that texts that fit at one font size fit at all sizes.
    constexpr std::u16string_view kLetters = u"abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
    const int letters = static_cast<int>(kLetters.size());
    // Adding letters - 1 before dividing rounds up: for 52 letters, a width of 313 gives (313 +
    // 51) / 52 = 7, not 6.
    mUnit = {(measure.Width(kLetters) + letters - 1) / letters, measure.Height()};
}

RECT DialogWindow::ToPixels(const RECT& units) const
{
    return {MulDiv(units.left, mUnit.cx, 4), MulDiv(units.top, mUnit.cy, 8), MulDiv(units.right, mUnit.cx, 4),
            MulDiv(units.bottom, mUnit.cy, 8)};
}

void DialogWindow::GiveFocus(HWND control)
{
    if (!control)
        return;
    SetFocus(control);
    if (SendMessage(control, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL)
        SendMessage(control, EM_SETSEL, 0, -1);
}

LRESULT DialogWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    // The result of WM_INITDIALOG counts even when it is 0, because FALSE says that the procedure
    // has set the focus itself.
    if (procedure && message != WM_NCDESTROY)
        if (const LRESULT answer = procedure(mWindow, message, wParam, lParam); answer || message == WM_INITDIALOG)
            return answer;
    switch (message) {
    case WM_INITDIALOG: return TRUE;
    case WM_ERASEBKGND: {
        const RECT client = ClientRect();
        FillRect(static_cast<HDC>(wParam), &client,
                 static_cast<HBRUSH>(SendMessage(mWindow, WM_CTLCOLORDLG, wParam, mWindow)));
        return 1;
    }
    case WM_ACTIVATE:
        // WM_SETFOCUS then passes the focus on to the former control or the first one.
        if (LOWORD(wParam) != WA_INACTIVE && !IsChild(mWindow, GetFocus()))
            SetFocus(mWindow);
        return 0;
    case WM_SETFOCUS: {
        const HWND former = GetFormerFocus(mWindow);
        GiveFocus(former ? former : FirstControl());
        return 0;
    }
    case WM_CLOSE: {
        const HWND cancel = GetDlgItem(mWindow, IDCANCEL);
        // Closing acts like the Cancel button, so a disabled one blocks it.
        if (!cancel || IsWindowEnabled(cancel))
            SendMessage(mWindow, WM_COMMAND, IDCANCEL, cancel);
        return 0;
    }
    case WM_COMMAND:
        // A simple dialog without a procedure or a window object only shows something, so its buttons just end it.
        if (!procedure && !GetWindowObject(mWindow) && HIWORD(wParam) == BN_CLICKED &&
            (LOWORD(wParam) == IDOK || LOWORD(wParam) == IDCANCEL))
            EndDialog(mWindow, LOWORD(wParam));
        return 0;
    case DM_GETDEFID: return defaultId ? MAKELONG(defaultId, 1) : 0;
    case WM_NEXTDLGCTL:
        GiveFocus(lParam ? static_cast<HWND>(wParam) : GetNextDlgTabItem(mWindow, GetFocus(), wParam != 0));
        return 0;
    // mDialogFont stays as it is, so the destructor still deletes the dialog's own font and not
    // this one.
    case WM_SETFONT: mFont = static_cast<HFONT>(wParam); return 0;
    case WM_GETFONT: return mFont;
    default: return Default(message, wParam, lParam);
    }
}

LRESULT DefDlgProc(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam)
{
    return Control::Procedure<DialogWindow>(dialog, message, wParam, lParam);
}

} // namespace platform
