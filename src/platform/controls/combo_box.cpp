/*
 * Joins a list and, in some kinds, a text field into one control that looks like a single window
 * to its parent. Items and selection live in the list, so most CB_ messages are translated and
 * passed on to it; what the parts report comes back through OnPartMessage and leaves as CBN_
 * notifications. Without a text field, this window has the focus itself and its text is that of
 * the selected item. The flags mbKeying and mbFilling are set only around calls to the parts, to
 * tell their handlers what caused a change.
 */
#include "platform/controls/combo_box.h"

#include "platform/controls/combo_box_control.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/draw/scaled.h"
#include "platform/window/key_use.h"

namespace platform {

ComboBoxControl::ComboBoxControl(HWND window)
    : Control(window)
{
    // Scroll bars in the style are those of the list.
    SetWindowLong(window, GWL_STYLE, static_cast<LONG_PTR>(Style() & ~(WS_VSCROLL | WS_HSCROLL)));
}

LRESULT ComboBoxControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_CREATE: MakeParts(); return 0;
    case WM_DESTROY: Close(false); return 0;
    case WM_WINDOWPOSCHANGING: {
        if (!lParam)
            return 0;
        // The height that programs set includes the open list.
        auto& position = *reinterpret_cast<WINDOWPOS*>(lParam);
        // The requested height is kept for the open list and the window gets its closed height
        // instead: a request for 200 sets mDropHeight to 200. While mbSizing is set, mDropHeight
        // keeps its earlier value. Before the list exists, and for CBS_SIMPLE, the size passes
        // unchanged.
        if (!(position.flags & SWP_NOSIZE) && Kind() != CBS_SIMPLE && mList) {
            if (!mbSizing)
                mDropHeight = position.cy;
            position.cy = ClosedHeight();
        }
        return 0;
    }
    case WM_SIZE: LayOut(); return 0;
    case WM_SETFONT:
        Control::OnMessage(message, wParam, lParam);
        List(WM_SETFONT, wParam);
        if (mEdit)
            SendMessage(mEdit, WM_SETFONT, wParam, 0);
        // Comes last, when this window and both parts have the new font.
        LayOut();
        return 0;
    case WM_ENABLE:
        if (mEdit)
            EnableWindow(mEdit, wParam != 0);
        Invalidate();
        return 0;

    case WM_SETTEXT: return mEdit ? SendMessage(mEdit, message, wParam, lParam) : CB_ERR;
    case WM_GETTEXTLENGTH:
        // With nothing selected, Current is negative and ItemText empty, so the length is 0.
        return mEdit ? SendMessage(mEdit, message, 0, 0) : static_cast<LRESULT>(ItemText(Current()).size());
    case WM_GETTEXT:
        return mEdit ? SendMessage(mEdit, message, wParam, lParam) : CopyText(ItemText(Current()), lParam, wParam);
    case WM_CUT:
    case WM_COPY:
    case WM_PASTE:
    case WM_CLEAR: return mEdit ? SendMessage(mEdit, message, 0, 0) : 0;

    case WM_SETFOCUS:
        // The text field reports the focus with EN_SETFOCUS, and CBN_SETFOCUS is sent from there,
        // so it must not be sent here as well.
        if (mEdit) {
            SetFocus(mEdit);
            return 0;
        }
        Invalidate();
        Notify(CBN_SETFOCUS);
        return 0;
    case WM_KILLFOCUS:
        // Handing the focus to the text field takes it from this window; that must neither close
        // the list nor count as leaving the control.
        if (mEdit)
            return 0;
        Close(false);
        Invalidate();
        Notify(CBN_KILLFOCUS);
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (!OwnsFocus())
            SetFocus(mWindow);
        if (IsGone())
            return 0;
        mbOpen ? Close(false) : Open();
        return 0;
    case WM_MOUSEMOVE:
        if (!std::exchange(mbHot, true)) {
            AwaitMouseLeave(mWindow);
            Invalidate();
        }
        return 0;
    case WM_MOUSELEAVE:
        mbHot = false;
        Invalidate();
        return 0;
    case WM_MOUSEWHEEL:
        if (mbOpen)
            return List(message, wParam, lParam);
        if (const HWND focus = GetFocus(); focus != mWindow && !IsChild(mWindow, focus))
            break; // scrolling the page with the wheel must not change the value
        // The upper word is signed: 120 moves up, while 0xFF88 is -120 and moves down. Each
        // message is one step, however large the turn.
        OnKey(static_cast<int16_t>(HIWORD(wParam)) > 0 ? VK_UP : VK_DOWN, false);
        return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN: {
        const bool alt = message == WM_SYSKEYDOWN;
        // Other Alt combinations go on to the base class, so system keys keep working.
        if (alt && wParam != VK_UP && wParam != VK_DOWN)
            break;
        OnKey(static_cast<int>(wParam), alt);
        return 0;
    }
    case WM_CHAR:
        // The list may change its selection for a typed character; the flag keeps OnListChoice
        // from taking that for a mouse choice and closing the list.
        mbKeying = true;
        List(message, wParam, lParam);
        mbKeying = false;
        return 0;
    case WM_GETDLGCODE: {
        // An open list uses Enter and Escape itself, so a dialog must not get them.
        const auto* key = reinterpret_cast<const MSG*>(lParam);
        // The dialog may ask without a key message, so lParam can be null.
        const bool closing = key && mbOpen && (key->wParam == VK_RETURN || key->wParam == VK_ESCAPE);
        return DLGC_WANTARROWS | DLGC_WANTCHARS | (closing ? DLGC_WANTALLKEYS : 0);
    }

    case WM_COMMAND:
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
    case WM_CTLCOLORSTATIC:
    case WM_DRAWITEM:
    case WM_MEASUREITEM: return OnPartMessage(message, wParam, lParam);
    default:
        if (message >= CB_ADDSTRING && message <= CB_GETITEMHEIGHT)
            return OnComboMessage(message, wParam, lParam);
    }
    return Control::OnMessage(message, wParam, lParam);
}

LRESULT ComboBoxControl::OnComboMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    // The list handles these messages, because it holds the items.
    static constexpr struct
    {
        UINT combo;
        UINT list;
    } kSame[] = {{CB_ADDSTRING, LB_ADDSTRING},
                 {CB_GETCOUNT, LB_GETCOUNT},
                 {CB_GETLBTEXT, LB_GETTEXT},
                 {CB_GETLBTEXTLEN, LB_GETTEXTLEN},
                 {CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT},
                 {CB_GETCURSEL, LB_GETCURSEL}};
    // Parameters and results pass unchanged, which works because the paired messages have the same
    // layout and LB_ERR equals CB_ERR.
    for (const auto& same : kSame)
        if (same.combo == message)
            return List(same.list, wParam, lParam);
    switch (message) {
    case CB_RESETCONTENT:
    case CB_SETCURSEL: {
        const LRESULT result = List(message == CB_SETCURSEL ? LB_SETCURSEL : LB_RESETCONTENT, wParam);
        // A list sends no LBN_SELCHANGE for a selection set by message, so the shown text is
        // brought up to date here. No CBN_SELCHANGE goes out on this path.
        ShowCurrent();
        return result;
    }
    case CB_SETEDITSEL:
        // Both ends are packed in lParam and read as signed words, so 0 and 0xFFFF become 0 and
        // -1, which selects the whole text.
        return mEdit ? SendMessage(mEdit, EM_SETSEL, static_cast<WPARAM>(GET_X_LPARAM(lParam)), GET_Y_LPARAM(lParam))
                     : CB_ERR;
    case CB_GETDROPPEDSTATE: return mbOpen;
    default: return 0;
    }
}

LRESULT ComboBoxControl::OnPartMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    const HWND parent = GetParent(mWindow);
    if (lParam && (message == WM_DRAWITEM || message == WM_MEASUREITEM)) {
        // The parent knows only the combo box, so the list's request is relabelled with this
        // control's type and id, and for drawing with its window too.
        const auto id = static_cast<UINT>(GetDlgCtrlID(mWindow));
        if (message == WM_MEASUREITEM) {
            auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
            item.CtlType = ODT_COMBOBOX;
            item.CtlID = id;
        } else {
            auto& item = *reinterpret_cast<DRAWITEMSTRUCT*>(lParam);
            item.CtlType = ODT_COMBOBOX;
            item.CtlID = id;
            item.hwndItem = mWindow;
        }
        return SendMessage(parent, message, id, lParam);
    }
    if (message != WM_COMMAND)
        return SendMessage(parent, message, wParam, lParam); // questions for colours
    const UINT code = HIWORD(wParam);
    // Both parts report by WM_COMMAND; lParam tells the list from the text field.
    if (static_cast<HWND>(lParam) == mList) {
        if (code == LBN_SELCHANGE)
            OnListChoice();
        return 0;
    }
    if (mbFilling)
        return 0;
    switch (code) {
    case EN_SETFOCUS:
        Invalidate(); // the frame shows the focus
        Notify(CBN_SETFOCUS);
        break;
    case EN_KILLFOCUS:
        // With a text field, this is where the control loses the focus, with the same steps as
        // WM_KILLFOCUS takes without one.
        Close(false);
        Invalidate();
        Notify(CBN_KILLFOCUS);
        break;
    case EN_UPDATE: Notify(CBN_EDITUPDATE); break;
    case EN_CHANGE: Notify(CBN_EDITCHANGE); break;
    default: break;
    }
    return 0;
}

int ComboBoxControl::Current() const
{
    return static_cast<int>(List(LB_GETCURSEL));
}

std::u16string ComboBoxControl::ItemText(int index) const
{
    // A negative index skips the list; its error value and an empty item both end in an empty
    // string below.
    const LRESULT length = index < 0 ? -1 : List(LB_GETTEXTLEN, static_cast<WPARAM>(index));
    if (length <= 0)
        return {};
    std::u16string text(static_cast<size_t>(length), u'\0');
    // The list also writes a closing null: "Red" has length 3 and fills four units, the last being
    // the string's own terminator.
    List(LB_GETTEXT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(text.data()));
    return text;
}

void ComboBoxControl::ShowText(const std::u16string& text)
{
    // Without a text field the text need not be stored, since WM_GETTEXT reads it from the
    // selected item; a redraw is enough.
    if (!mEdit) {
        Invalidate();
        return;
    }
    // A choice from the list is no typing, so changes of the text field are not reported meanwhile.
    mbFilling = true;
    SetWindowText(mEdit, text.c_str());
    mbFilling = false;
    // Selects everything, so that typing replaces the chosen text.
    SendMessage(mEdit, EM_SETSEL, 0, -1);
}

bool ComboBoxControl::OwnsFocus() const
{
    const HWND focus = GetFocus();
    return focus == mWindow || (mEdit && focus == mEdit);
}

void ComboBoxControl::OnKey(int key, bool alt)
{
    if (mbOpen)
        KeepKey();
    // Toggles the list. Closing this way passes true, as Enter does, while Escape and a lost focus
    // pass false.
    if ((alt && (key == VK_UP || key == VK_DOWN)) || key == VK_F4) {
        UseKey();
        mbOpen ? Close(true) : Open();
        return;
    }
    // Enter and Escape never reach the list; with the list closed they do nothing here.
    if (key == VK_RETURN || key == VK_ESCAPE) {
        if (mbOpen)
            Close(key == VK_RETURN);
        return;
    }
    // The list moves its selection during this call and reports back to OnListChoice before it
    // returns, so the flag covers exactly that report.
    mbKeying = true;
    List(WM_KEYDOWN, static_cast<WPARAM>(key));
    mbKeying = false;
}

void ComboBoxControl::OnListChoice()
{
    // An open list and no key means a choice by mouse, which closes the list. Down in an open list
    // leaves it open, and the text and CBN_SELCHANGE follow at each step.
    if (mbOpen && !mbKeying) {
        Close(true);
        return;
    }
    ShowCurrent();
    Notify(CBN_SELCHANGE);
}

} // namespace platform
