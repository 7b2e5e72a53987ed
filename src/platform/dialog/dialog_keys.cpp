// Handles the keys that belong to the dialog and not to the focused control.
#include "platform/controls/edit.h"
#include "platform/dialog/dialog_window.h"
#include "platform/dialog/message_box.h"
#include "platform/system/letters.h"
#include "platform/window/underlined.h"

#include <algorithm>
#include <vector>

namespace platform {

namespace {

void Command(HWND dialog, int id)
{
    const HWND button = GetDlgItem(dialog, id);
    if (!button || IsWindowEnabled(button))
        SendMessage(dialog, WM_COMMAND, MAKEWPARAM(id, BN_CLICKED), button);
}

bool IsPushButton(HWND window)
{
    return SendMessage(window, WM_GETDLGCODE, 0, 0) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
}

void PressDefault(HWND dialog, HWND focus)
{
    const LRESULT known = SendMessage(dialog, DM_GETDEFID, 0, 0);
    if (IsPushButton(focus))
        Command(dialog, GetDlgCtrlID(focus));
    else
        Command(dialog, HIWORD(known) ? LOWORD(known) : IDOK);
}

void WalkGroup(HWND dialog, HWND focus, bool back)
{
    const HWND next = GetNextDlgGroupItem(dialog, focus, back);
    if (!next || next == focus)
        return;
    SetFocus(next);
    const bool radio = SendMessage(next, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON;
    if (radio && (GetWindowLong(next, GWL_STYLE) & BS_TYPEMASK) == BS_AUTORADIOBUTTON)
        SendMessage(next, BM_CLICK, 0, 0);
}

bool ChooseByLetter(HWND dialog, HWND focus, char16_t letter)
{
    // The search starts behind the focused control and continues from the beginning.
    std::vector<HWND> controls;
    EnumChildWindows(
        dialog,
        [](HWND window, LPARAM list) -> BOOL {
            reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
            return TRUE;
        },
        reinterpret_cast<LPARAM>(&controls));
    size_t start = 0;
    for (size_t i = 0; i < controls.size(); ++i)
        if (controls[i] == focus)
            start = i + 1;
    for (size_t step = 0; step < controls.size(); ++step) {
        const HWND control = controls[(start + step) % controls.size()];
        const LRESULT code = SendMessage(control, WM_GETDLGCODE, 0, 0);
        if (!IsWindowVisible(control) || !IsWindowEnabled(control) || code & DLGC_HASSETSEL ||
            UnderlinedLetter(WindowText(control)) != ToUpper(letter))
            continue;
        if (code & DLGC_STATIC) { // a label selects the control that follows it
            DialogWindow::GiveFocus(GetNextDlgTabItem(dialog, control, FALSE));
            return true;
        }
        SetFocus(control);
        if (code & DLGC_BUTTON)
            SendMessage(control, BM_CLICK, 0, 0);
        return true;
    }
    return false;
}

} // namespace

BOOL IsDialogMessage(HWND dialog, MSG* message)
{
    if (!message || (message->hwnd != dialog && !IsChild(dialog, message->hwnd)))
        return FALSE;
    const UINT kind = message->message;
    if (kind != WM_KEYDOWN && kind != WM_CHAR && kind != WM_SYSCHAR)
        return FALSE;
    const HWND focus = message->hwnd;
    if (GetWindowLong(dialog, GWL_STYLE) & DS_UNASKED && kind != WM_SYSCHAR) {
        const HWND preset = GetDlgItem(dialog, LOWORD(SendMessage(dialog, DM_GETDEFID, 0, 0)));
        if (kind == WM_KEYDOWN && (message->wParam == VK_RETURN || message->wParam == VK_ESCAPE))
            PressDefault(dialog, IsWindowEnabled(preset) ? preset : focus);
        return kind != WM_KEYDOWN || message->wParam != VK_SPACE; // the button itself handles Space
    }
    const LRESULT keeps = SendMessage(focus, WM_GETDLGCODE, message->wParam, reinterpret_cast<LPARAM>(message));
    if (kind == WM_SYSCHAR)
        return std::ranges::any_of(LettersOf(*message),
                                   [=](char16_t letter) { return ChooseByLetter(dialog, focus, letter); });
    if (kind == WM_CHAR)
        return !(keeps & (DLGC_WANTCHARS | DLGC_WANTALLKEYS)) && message->wParam > VK_SPACE &&
               ChooseByLetter(dialog, focus, static_cast<char16_t>(message->wParam));
    if (keeps & DLGC_WANTALLKEYS)
        return FALSE;
    switch (message->wParam) {
    case VK_TAB:
        if (keeps & DLGC_WANTTAB || GetKeyState(VK_CONTROL) & 0x8000)
            return FALSE;
        DialogWindow::GiveFocus(GetNextDlgTabItem(dialog, focus, GetKeyState(VK_SHIFT) & 0x8000));
        return TRUE;
    case VK_LEFT:
    case VK_UP:
    case VK_RIGHT:
    case VK_DOWN:
        if (keeps & DLGC_WANTARROWS)
            return FALSE;
        WalkGroup(dialog, focus, message->wParam == VK_LEFT || message->wParam == VK_UP);
        return TRUE;
    case VK_RETURN: PressDefault(dialog, focus); return TRUE;
    case VK_ESCAPE: Command(dialog, IDCANCEL); return TRUE;
    default: return FALSE;
    }
}

} // namespace platform
