// Opens and closes the list of a combo box, and draws the closed field.
#include "platform/controls/combo_box_control.h"

#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/draw/scaled.h"
#include "platform/system/system_values.h"
#include "platform/window/glyphs.h"
#include "platform/window/look.h"
#include "platform/window/presses.h"

#include <algorithm>

namespace platform {

namespace {

constexpr int kMostRows = 30; // for programs that did not set a height for the list
constexpr HMENU kListId = 1000;
constexpr HMENU kEditId = 1001;
// This bit is added to the state that the owner receives in WM_DRAWITEM, so a program can tell the
// closed field from a row of the open list.
constexpr UINT kInField = 0x1000; // the state with which an owner-drawn item is drawn in the closed field

// The width of the part with the arrow.
constexpr ScreenLength kComboArrow{17};
constexpr int kComboFrame = 1;
constexpr ScreenLength kBesideComboText{2}; // the text, inside the frame

// The combo box of this thread whose list is open, or null. The hook procedure gets no object, so
// it finds the combo box here. Open closes the former one first, so there is at most one per
// thread.
thread_local ComboBoxControl* openCombo = nullptr;

} // namespace

void ComboBoxControl::MakeParts()
{
    const DWORD style = Style();
    DWORD listStyle = WS_CHILD | WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_HASSTRINGS | LBS_NOINTEGRALHEIGHT;
    listStyle |= (style & CBS_SORT ? LBS_SORT : 0) | (Kind() == CBS_SIMPLE ? WS_VISIBLE : 0);
    if (style & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE)) {
        listStyle |= style & CBS_OWNERDRAWFIXED ? LBS_OWNERDRAWFIXED : LBS_OWNERDRAWVARIABLE;
        // An owner-drawn list holds strings only if the program asked for them with
        // CBS_HASSTRINGS. The mask of all ones leaves the style as it is.
        listStyle &= style & CBS_HASSTRINGS ? ~DWORD{0} : ~LBS_HASSTRINGS;
    }
    const RECT client = ClientRect();
    // Has to be read before LayOut shrinks the window to the closed height, because Open derives
    // the height of the list from it.
    mDropHeight = client.bottom;
    mList = CreateWindowEx(WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, WC_LISTBOX, u"", listStyle, 0, 0, 0, 0, mWindow,
                           kListId, 0, nullptr);
    // The list gets a different parent while it is open, so its notifications would no longer
    // reach the combo box through GetParent.
    Of(mList)->ReportTo(mWindow);
    if (Kind() != CBS_DROPDOWNLIST) {
        const DWORD editStyle =
            WS_CHILD | WS_VISIBLE | (style & CBS_AUTOHSCROLL ? ES_AUTOHSCROLL : 0) | (style & WS_DISABLED);
        mEdit = CreateWindow(WC_EDIT, StoredText().c_str(), editStyle, 0, 0, 0, 0, mWindow, kEditId, 0, nullptr);
        Of(mEdit)->ReportTo(mWindow);
    }
}

int ComboBoxControl::ClosedHeight() const
{
    // Text height plus room above and below: a font 13 high gives 13 + 2 + 6 = 21 at a scale of 1.
    return FontMeasure(CurrentFont()).Height() + Scaled(2) + Scaled(6);
}

RECT ComboBoxControl::FieldRect() const
{
    const RECT client = ClientRect();
    // With an always open list the field is just the top strip of the window, and the list takes
    // the rest.
    const int height = Kind() == CBS_SIMPLE ? ClosedHeight() : static_cast<int>(client.bottom);
    return {0, 0, client.right, height};
}

void ComboBoxControl::LayOut()
{
    // SetWindowPos below can lead back here through the size message. The flag makes that inner
    // call return at once, and the outer call finishes the layout.
    if (!mList || std::exchange(mbSizing, true))
        return;
    const RECT client = ClientRect();
    if (Kind() != CBS_SIMPLE && client.bottom != ClosedHeight())
        SetWindowPos(mWindow, 0, 0, 0, client.right, ClosedHeight(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    mbSizing = false;
    // Read again after the resize, since the client area from above may still have the old height.
    const RECT field = FieldRect();
    if (mEdit) {
        const int left = kComboFrame + kBesideComboText;
        // Centres the text, but never closer to the top than to the left edge. A field of 21 with
        // a font of 13 gives max(3, 4) = 4 at a scale of 1.
        const int top = std::max<int>(left, (field.bottom - FontMeasure(CurrentFont()).Height()) / 2);
        const int right = Kind() == CBS_SIMPLE ? left : kComboArrow + kBesideComboText;
        MoveWindow(mEdit, left, top, std::max<int>(0, field.right - left - right),
                   field.bottom - top - kBesideComboText, TRUE);
    }
    if (Kind() == CBS_SIMPLE)
        MoveWindow(mList, 0, field.bottom, client.right, std::max<int>(0, client.bottom - field.bottom), TRUE);
    Invalidate();
}

// --- Opening and closing --------------------------------------------------------------------------------------------

// Closes the list when the user clicks anywhere else.
LRESULT ComboBoxControl::WatchPresses(int code, WPARAM removed, LPARAM word)
{
    // Runs for messages that this thread takes from its queue. The press is not swallowed: it
    // still reaches the window that was clicked.
    const MSG& message = *reinterpret_cast<const MSG*>(word);
    ComboBoxControl* combo = openCombo;
    // Close sets mHook to 0, so the handle is copied first for passing the call on.
    const HHOOK hook = combo ? combo->mHook : 0;
    // Messages that are only peeked at are skipped, as they will come again. Presses on the list,
    // the field or the text field are left to their own handlers.
    if (combo && removed && IsPress(message.message) && message.hwnd != combo->mList &&
        message.hwnd != combo->mWindow && message.hwnd != combo->mEdit)
        combo->Close(false);
    return hook ? CallNextHookEx(hook, code, removed, word) : 0;
}

void ComboBoxControl::Open()
{
    if (mbOpen || Kind() == CBS_SIMPLE || !mList)
        return;
    Notify(CBN_DROPDOWN); // many programs fill the list in this notification
    // The parent may have destroyed the combo box while it handled the notification.
    if (IsGone())
        return;
    if (openCombo)
        openCombo->Close(false);
    mbOpen = true;
    // Read after CBN_DROPDOWN, so the index fits the list as the program has just filled it. Close
    // goes back to this item and text when the user cancels.
    mBefore = Current();
    mTextBefore = WindowText(mWindow);

    RECT place;
    GetWindowRect(mWindow, &place);
    const int item = static_cast<int>(List(LB_GETITEMHEIGHT));
    // An empty list still opens with the height of one row.
    const int count = std::max(static_cast<int>(List(LB_GETCOUNT)), 1);
    int height = std::min(count, kMostRows) * item + 2;
    // What remains of the requested height below the field. If that is no more than one row, the
    // default with up to 30 rows stays. Otherwise it is cut to whole rows, and to fewer if there
    // are fewer items. With 121 asked, a field of 21 and rows of 13, asked is 100 and the limit is
    // 98 / 13 * 13 + 2 = 93; three items need just 41.
    const int asked = mDropHeight - (place.bottom - place.top);
    if (asked > item)
        height = Style() & CBS_NOINTEGRALHEIGHT ? asked : std::min(count * item + 2, (asked - 2) / item * item + 2);
    const int width = place.right - place.left;
    MONITORINFO monitor;
    GetMonitorInfo(MonitorFromRect(&place, MONITOR_DEFAULTTONEAREST), &monitor);
    // The list goes above the field only if it does not fit below and does fit above. If neither
    // side has room, it stays below.
    const bool above = place.bottom + height > monitor.rcWork.bottom && place.top - height >= monitor.rcWork.top;

    // A child would be clipped to the small closed field, so the list leaves its parent before it
    // is placed in screen coordinates.
    SetParent(mList, 0);
    SetWindowPos(mList, HWND_TOPMOST, place.left, above ? place.top - height : place.bottom, width, height,
                 SWP_NOACTIVATE | SWP_SHOWWINDOW);
    if (mBefore >= 0)
        List(LB_SETCURSEL, static_cast<WPARAM>(mBefore)); // scrolls it into view
    openCombo = this;
    mHook = SetWindowsHookEx(WH_GETMESSAGE, WatchPresses, 0, GetCurrentThreadId());
    Invalidate();
}

// With `chosen` the item now selected in the list is kept; without it the former item and text
// come back. The open state is cleared before any notification, so a handler that closes the list
// again finds nothing to do.
void ComboBoxControl::Close(bool chosen)
{
    if (!mbOpen)
        return;
    mbOpen = false;
    openCombo = nullptr;
    UnhookWindowsHookEx(std::exchange(mHook, 0));
    ShowWindow(mList, SW_HIDE);
    SetParent(mList, mWindow);
    // Text that was typed without moving the selection survives a cancel. An index of -1 clears
    // the selection.
    if (!chosen && Current() != mBefore) {
        List(LB_SETCURSEL, static_cast<WPARAM>(mBefore));
        ShowText(mTextBefore);
    }
    // Compared before the notifications, because their handlers may select something else.
    // Choosing the same item again sends CBN_SELENDOK and CBN_CLOSEUP, but no CBN_SELCHANGE.
    const bool changed = chosen && Current() != mBefore;
    if (chosen)
        ShowCurrent();
    Invalidate();
    Notify(chosen ? CBN_SELENDOK : CBN_SELENDCANCEL);
    if (changed && !IsGone())
        Notify(CBN_SELCHANGE);
    if (!IsGone())
        Notify(CBN_CLOSEUP);
}

// --- Looks ----------------------------------------------------------------------------------------------------------

void ComboBoxControl::Draw(HDC dc, const RECT& client)
{
    const bool enabled = IsEnabled();
    RECT field = FieldRect();
    const HBRUSH background = AskColours(dc, !enabled ? WM_CTLCOLORSTATIC
                                             : mEdit  ? WM_CTLCOLOREDIT
                                                      : WM_CTLCOLORLISTBOX);
    UseStateColour(dc);
    if (mEdit) {
        FillRect(dc, &field, background);
        SetDCBrushColor(dc, !enabled               ? look::kDisabledField
                            : OwnsFocus() || mbHot ? look::kHotButton.line
                                                   : look::kField);
        FrameRect(dc, &field, GetStockObject(DC_BRUSH));
    } else {
        look::DrawSurface(dc, field,
                          !enabled ? look::kDisabledButton
                          : mbOpen ? look::kPressedButton
                          : mbHot  ? look::kHotButton
                                   : look::kButton);
    }
    // There is no arrow in this kind; the area below the field just gets the background.
    if (Kind() == CBS_SIMPLE) {
        const RECT rest = {0, field.bottom, client.right, client.bottom};
        FillRect(dc, &rest, background);
        return;
    }
    DrawChevron(dc, {field.right - kComboArrow, field.top, field.right, field.bottom}, Toward::Down,
                enabled ? look::kMark : look::kDisabledMark);
    if (!mEdit)
        DrawItemInField(dc,
                        {kComboFrame + kBesideComboText, kComboFrame + kBesideComboText, field.right - kComboArrow - 1,
                         field.bottom - kComboFrame - kBesideComboText},
                        HasFocus() && !mbOpen);
}

void ComboBoxControl::DrawItemInField(HDC dc, const RECT& rect, bool focus) const
{
    // The selection in the open list can move before the user decides, so the field keeps showing
    // the item from before.
    const int index = mbOpen ? mBefore : Current();
    const Selected font(dc, CurrentFont());
    SetBkMode(dc, TRANSPARENT);
    if (Style() & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE)) {
        // Without a selection the owner gets item -1 and data 0. It also draws the focus itself,
        // from the state bits.
        const LPARAM data = index < 0 ? 0 : List(LB_GETITEMDATA, static_cast<WPARAM>(index));
        AskOwnerToDraw(dc, rect, ODT_COMBOBOX, kInField | (focus ? ODS_FOCUS : 0), index, data);
        return;
    }
    const std::u16string text = ItemText(index);
    RECT place = {rect.left + Scaled(2), rect.top, rect.right, rect.bottom};
    DrawText(dc, text.c_str(), static_cast<int>(text.size()), &place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    if (focus)
        DrawFocusRect(dc, &rect);
}

} // namespace platform
