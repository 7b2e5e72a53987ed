/*
 * Turns mouse, keyboard, focus and BM_ messages into the state of a button and into BN_
 * notifications. A press sets mbHolding and, through Press, the pressed look; its release ends in
 * Click, which first changes the check mark as the kind demands and then notifies. Losing the
 * capture or the focus ends a hold without a click. Radio buttons keep no list of each other: they
 * find their group through the dialog functions and change it by messages and style bits.
 */
#include "platform/controls/button.h"

#include "platform/controls/button_control.h"
#include "platform/window/key_use.h"

namespace platform {

LRESULT ButtonControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    const POINT point = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    const auto isInside = [&] {
        const RECT client = ClientRect();
        return PtInRect(&client, point) != 0;
    };
    switch (message) {
    // A group box passes the mouse on to the controls inside it.
    case WM_NCHITTEST:
        if (Kind() == BS_GROUPBOX)
            return HTTRANSPARENT;
        break;

    case WM_LBUTTONDBLCLK:
        if (Style() & BS_NOTIFY)
            Notify(BN_DOUBLECLICKED);
        // The second press of a quick pair arrives as a double click, so it must count as a press
        // too, or its click would be lost.
        [[fallthrough]];
    case WM_LBUTTONDOWN:
        SetFocus(mWindow);
        if (IsGone())
            return 0;
        // Capture comes before the flag, because a WM_CAPTURECHANGED that reaches this window
        // during the call clears mbHolding.
        SetCapture(mWindow);
        mbHolding = true;
        Press(true);
        return 0;
    case WM_MOUSEMOVE:
        if (mbHolding)
            Press(isInside());
        else
            WatchMouse();
        return 0;
    case WM_MOUSELEAVE:
        mbHot = false;
        Invalidate();
        return 0;
    case WM_LBUTTONUP: {
        // Worked out before ReleaseCapture, whose WM_CAPTURECHANGED clears both flags while that
        // call runs.
        const bool clicked = mbHolding && mbPressed && isInside();
        if (mbHolding)
            ReleaseCapture();
        if (clicked && !IsGone())
            Click();
        return 0;
    }
    case WM_CAPTURECHANGED:
        mbHolding = false;
        Press(false);
        return 0;

    case WM_KEYDOWN:
        if (wParam != VK_SPACE)
            break;
        UseKey();
        mbHolding = true;
        Press(true);
        return 0;
    case WM_KEYUP:
        // A Space that went down in another control finds no hold here and gives no click.
        if (wParam != VK_SPACE || !std::exchange(mbHolding, false))
            return 0;
        Press(false);
        Click();
        return 0;
    case WM_CHAR: return 0;
    case BM_CLICK: Click(); return 0;

    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        if (message == WM_KILLFOCUS) {
            mbHolding = false;
            Press(false);
            if (GetCapture() == mWindow)
                ReleaseCapture();
        }
        Invalidate();
        if (Style() & BS_NOTIFY)
            Notify(message == WM_SETFOCUS ? BN_SETFOCUS : BN_KILLFOCUS);
        return 0;
    case WM_GETDLGCODE: return DialogCode();

    case BM_GETCHECK: return mCheck;
    case BM_SETCHECK: SetCheck(static_cast<UINT>(wParam)); return 0;
    case BM_SETSTYLE:
        // The upper half with the WS_ bits stays and the lower half is replaced: 0x50010000 with a
        // wParam of 0x9 becomes 0x50010009.
        SetWindowLong(mWindow, GWL_STYLE, static_cast<LONG_PTR>((Style() & 0xFFFF0000) | LOWORD(wParam)));
        if (lParam)
            Invalidate();
        return 0;
    default: break;
    }
    return Control::OnMessage(message, wParam, lParam);
}

LRESULT ButtonControl::DialogCode() const
{
    switch (Kind()) {
    case BS_PUSHBUTTON: return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON;
    case BS_DEFPUSHBUTTON: return DLGC_BUTTON | DLGC_DEFPUSHBUTTON;
    case BS_RADIOBUTTON:
    case BS_AUTORADIOBUTTON: return DLGC_BUTTON | DLGC_RADIOBUTTON;
    case BS_GROUPBOX: return DLGC_STATIC;
    default: return DLGC_BUTTON;
    }
}

void ButtonControl::Press(bool pressed)
{
    if (std::exchange(mbPressed, pressed) != pressed)
        Invalidate();
}

void ButtonControl::WatchMouse()
{
    // Asks for one WM_MOUSELEAVE per stay; that message clears mbHot, so the next move asks again.
    if (std::exchange(mbHot, true))
        return;
    AwaitMouseLeave(mWindow);
    Invalidate();
}

void ButtonControl::Click()
{
    switch (Kind()) {
    case BS_AUTOCHECKBOX: SetCheck(mCheck == BST_UNCHECKED ? BST_CHECKED : BST_UNCHECKED); break;
    case BS_AUTO3STATE: SetCheck((mCheck + 1) % 3); break;
    case BS_AUTORADIOBUTTON:
        SetCheck(BST_CHECKED);
        SwitchOffOthers();
        break;
    default: break;
    }
    // Comes after the change, so a handler that sends BM_GETCHECK reads the new state. Kinds
    // without a case above only notify and leave the mark to the program.
    Notify(BN_CLICKED);
}

void ButtonControl::SetCheck(UINT check)
{
    if (std::exchange(mCheck, check) != check)
        Invalidate();
    if (check == BST_CHECKED && Kind() == BS_AUTORADIOBUTTON)
        TakeTabStop();
}

std::vector<HWND> ButtonControl::FindOtherChoices() const
{
    std::vector<HWND> others;
    const HWND parent = GetParent(mWindow);
    HWND other = GetNextDlgGroupItem(parent, mWindow, FALSE);
    // The group is a ring that normally leads back to this button; the limit ends the walk if it
    // does not.
    for (int walked = 0; other && other != mWindow && walked < 1000; ++walked) {
        // The low style bits mean something else in other window classes, so the window must also
        // answer as a radio button.
        if ((GetWindowLong(other, GWL_STYLE) & BS_TYPEMASK) == BS_AUTORADIOBUTTON &&
            SendMessage(other, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON)
            others.push_back(other);
        other = GetNextDlgGroupItem(parent, other, FALSE);
    }
    return others;
}

void ButtonControl::SwitchOffOthers() const
{
    // Unchecking through SetCheck moves no tab stop and reaches no further buttons, so the
    // messages do not go round in circles.
    for (const HWND other : FindOtherChoices())
        SendMessage(other, BM_SETCHECK, BST_UNCHECKED, 0);
}

// Tab leads to the chosen button of a group, and from there out of the group.
void ButtonControl::TakeTabStop() const
{
    for (const HWND other : FindOtherChoices())
        SetWindowLong(other, GWL_STYLE, GetWindowLong(other, GWL_STYLE) & ~LONG_PTR{WS_TABSTOP});
    SetWindowLong(mWindow, GWL_STYLE, GetWindowLong(mWindow, GWL_STYLE) | LONG_PTR{WS_TABSTOP});
}

} // namespace platform
