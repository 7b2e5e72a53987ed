/*
 * Holds the items of a list box and answers its messages. Input and window messages go through
 * OnMessage to Handle, which passes the LB_ messages on to OnListMessage. The scroll position is
 * `mTop`, the index of the first visible item, and the places of the items are computed from it
 * and their heights. Whatever changes the number or the heights of items must therefore also
 * update the scroll bar. Messages to the owner can run code that closes the list, hence the checks
 * of IsGone after them.
 */
#include "platform/controls/list_box.h"

#include "platform/controls/list_box_control.h"
#include "platform/system/letters.h"
#include "platform/window/scrolling.h"
#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace platform {

ListBoxControl::ListBoxControl(HWND window)
    : Control(window)
    , mbBar(Style() & WS_VSCROLL)
{
}

LRESULT ListBoxControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    // The program scrolls with messages such as LB_SETTOPINDEX, whose numbers lie between these two ranges.
    const bool isInput =
        (message >= WM_KEYFIRST && message <= WM_VSCROLL) || (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST);
    const int top = mTop;
    const LRESULT result = Handle(message, wParam, lParam);
    // Handle may have closed the list, so IsGone is asked before the members that need a window.
    if (isInput && !IsGone() && mTop != top && HasWaitingClicks(mWindow)) { // the user has not seen that this scrolled
        // The former top item was at 0 and is now at this place, which is how far the items moved.
        // Scrolling from item 0 to 3 with a height of 20 gives -60. A click at 10, meant for item
        // 0, belongs at -50, where ItemAt still finds item 0.
        const LONG way = ItemRect(top).top;
        MoveWaitingClicks(mWindow, [way](POINT) { return way; });
    }
    return result;
}

LRESULT ListBoxControl::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    const POINT point = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    const auto isInside = [&] {
        const RECT client = ClientRect();
        return PtInRect(&client, point) != 0;
    };
    switch (message) {
    case WM_SIZE:
        UpdateBar();
        // A higher window shows more items and so lowers LastTop. Setting the same top again
        // brings it back into range.
        SetTop(mTop);
        Invalidate();
        return 0;
    case WM_SETFONT:
        // The base class goes first, because UpdateBar measures the current font.
        Control::OnMessage(message, wParam, lParam);
        UpdateBar();
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (!IsPart())
            SetFocus(mWindow);
        // Taking the focus notifies the owner, which may close the list in response.
        if (IsGone())
            return 0;
        if (message == WM_LBUTTONDBLCLK)
            OnDoubleClick(point, wParam & MK_SHIFT, wParam & MK_CONTROL);
        else
            OnPress(point, wParam & MK_SHIFT, wParam & MK_CONTROL);
        return 0;
    case WM_MOUSEMOVE:
        if (mbHolding)
            OnDrag(point);
        else if (IsPart() && ItemAt(point.y) != mCurrent && isInside())
            SetCurrent(ItemAt(point.y)); // in a drop-down list, the selection follows the mouse
        return 0;
    case WM_LBUTTONUP:
        // The flag is cleared before the capture is released, so that a WM_CAPTURECHANGED caused
        // by this does not report the selection a second time.
        if (std::exchange(mbHolding, false)) {
            ReleaseCapture();
            // In a drop-down list, letting go outside of the list chooses nothing.
            if (!IsPart() || isInside())
                NotifyOwner(LBN_SELCHANGE);
        }
        return 0;
    case WM_CAPTURECHANGED:
        if (std::exchange(mbHolding, false) && !IsPart())
            NotifyOwner(LBN_SELCHANGE); // the selection stays, although the release of the button will not be reported
        return 0;
    case WM_MOUSEWHEEL:
        // With nothing to scroll, the base class gets the message instead.
        if (LastTop() == 0)
            break;
        // The cast keeps the sign of the high word. One notch of 120 scrolls by 3 items, upwards
        // if it is positive.
        SetTop(mTop - static_cast<int16_t>(HIWORD(wParam)) * 3 / WHEEL_DELTA);
        return 0;
    case WM_VSCROLL: OnScroll(LOWORD(wParam), HIWORD(wParam)); return 0;
    case WM_KEYDOWN: OnKey(static_cast<int>(wParam)); return 0;
    case WM_CHAR: OnCharacter(static_cast<char16_t>(wParam)); return 0;
    case WM_GETDLGCODE: return DLGC_WANTARROWS | DLGC_WANTCHARS | DLGC_HASROWS;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        Invalidate();
        NotifyOwner(message == WM_SETFOCUS ? LBN_SETFOCUS : LBN_KILLFOCUS);
        return 0;
    default:
        if (message >= LB_ADDSTRING && message <= LB_ITEMFROMPOINT)
            return OnListMessage(message, wParam, lParam);
    }
    return Control::OnMessage(message, wParam, lParam);
}

LRESULT ListBoxControl::OnListMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    const int index = static_cast<int>(wParam);
    const auto number = static_cast<int>(lParam);
    switch (message) {
    case LB_ADDSTRING: return Insert(-1, lParam);
    // Index -1 becomes the end here, so an inserted item is not sorted in, unlike one from
    // LB_ADDSTRING.
    case LB_INSERTSTRING: return Insert(index < 0 ? Count() : index, lParam);
    case LB_DELETESTRING:
        if (!Has(index))
            return LB_ERR;
        mItems.erase(mItems.begin() + index);
        // If the selected item goes, nothing is selected. If it stood behind the deleted one, its
        // index falls by one: deleting 2 turns 5 into 4. The caret moves likewise, but stays on an
        // item: deleting the last of 5 items moves it from 4 to 3.
        if (mCurrent == index)
            mCurrent = -1;
        mCurrent -= mCurrent > index;
        mCaret = std::clamp(mCaret - (mCaret > index), 0, std::max(Count() - 1, 0));
        UpdateBar();
        SetTop(mTop);
        Invalidate();
        return Count();
    case LB_RESETCONTENT:
        mItems.clear();
        mCurrent = -1;
        mCaret = mAnchor = mTop = 0;
        UpdateBar();
        Invalidate();
        return 0;
    case LB_GETCOUNT: return Count();
    case LB_GETTEXT:
        if (!Has(index))
            return LB_ERR;
        if (!HoldsTexts()) { // without texts, the item's data is returned
            *reinterpret_cast<LPARAM*>(lParam) = mItems[wParam].data;
            return sizeof(LPARAM);
        }
        // The message carries no buffer size, so the caller must provide room for the text and its
        // final zero.
        return CopyText(mItems[wParam].text, lParam, mItems[wParam].text.size() + 1);
    case LB_GETTEXTLEN: return Has(index) ? static_cast<LRESULT>(mItems[wParam].text.size()) : LB_ERR;
    case LB_GETITEMDATA: return Has(index) ? mItems[wParam].data : LB_ERR;
    case LB_SETITEMDATA:
        if (!Has(index))
            return LB_ERR;
        mItems[wParam].data = lParam;
        return 0;
    case LB_FINDSTRING:
    case LB_FINDSTRINGEXACT: return Find(index, lParam, message == LB_FINDSTRINGEXACT);
    case LB_SELECTSTRING: {
        const int found = Find(index, lParam, false);
        if (found >= 0)
            SetCurrent(found);
        return found;
    }

    case LB_GETCURSEL:
        if (IsMultiple())
            return Count() ? mCaret : LB_ERR;
        return mCurrent;
    case LB_SETCURSEL:
        if (IsMultiple())
            return LB_ERR;
        SetCurrent(Has(index) ? index : -1);
        return mCurrent;
    case LB_GETSEL:
        if (!Has(index))
            return LB_ERR;
        return IsMultiple() ? mItems[wParam].selected : mCurrent == index;
    case LB_SETSEL:
        if (!IsMultiple() || (number != -1 && !Has(number)))
            return LB_ERR;
        // For -1, the range is the whole list. In an empty list it runs from 0 to -1, and nothing
        // happens.
        SelectRange(number == -1 ? 0 : number, number == -1 ? Count() - 1 : number, wParam != 0);
        if (number != -1 && wParam)
            Show(mCaret = number);
        return 0;
    case LB_GETSELCOUNT:
        return IsMultiple()
                   ? std::count_if(mItems.begin(), mItems.end(), [](const Item& item) { return item.selected; })
                   : LB_ERR;
    case LB_GETSELITEMS: {
        int count = 0;
        // `index` is the number of places in the caller's array here, and no more than that are
        // written.
        for (int i = 0; i < Count() && count < index; ++i)
            if (mItems[static_cast<size_t>(i)].selected)
                reinterpret_cast<int*>(lParam)[count++] = i;
        return IsMultiple() ? count : LB_ERR;
    }
    case LB_GETCARETINDEX: return Count() ? mCaret : LB_ERR;
    case LB_SETCARETINDEX:
        if (!Has(index))
            return LB_ERR;
        // The caret's item is redrawn before and after the change, to remove the old focus frame
        // and show the new one.
        InvalidateItem(mCaret);
        mCaret = mAnchor = index;
        InvalidateItem(mCaret);
        if (!lParam)
            Show(index);
        return 0;

    case LB_GETTOPINDEX: return mTop;
    case LB_SETTOPINDEX: SetTop(index); return 0;
    case LB_GETITEMHEIGHT: return HeightOf(index);
    case LB_SETITEMHEIGHT:
        // Only lists with variable heights store the height in the item. Otherwise, or if there is
        // no such item, it becomes the common height, where 0 means the font's height again.
        if (Style() & LBS_OWNERDRAWVARIABLE && Has(index))
            mItems[wParam].height = number;
        else
            mItemHeight = number;
        UpdateBar();
        Invalidate();
        return 0;
    case LB_GETITEMRECT:
        // Index 0 is allowed even in an empty list and gives the place where a first item would
        // stand.
        if (!lParam || (!Has(index) && index != 0))
            return LB_ERR;
        *reinterpret_cast<RECT*>(lParam) = ItemRect(index);
        return 1;
    case LB_ITEMFROMPOINT: {
        const POINT point = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        const RECT client = ClientRect();
        const int found = ItemAt(point.y);
        // ItemAt returns the nearest item even for a point below the last one, so its lower edge
        // is checked too.
        const bool outside = !PtInRect(&client, point) || found < 0 || point.y >= ItemRect(found).bottom;
        return MAKELONG(found, outside);
    }
    default: return 0;
    }
}

bool ListBoxControl::HoldsTexts() const
{
    const DWORD style = Style();
    return style & LBS_HASSTRINGS || !(style & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE));
}

int ListBoxControl::Insert(int index, LPARAM text)
{
    Item item;
    if (HoldsTexts())
        item.text = TextAt(text);
    else
        item.data = text;
    if (index > Count())
        return static_cast<int>(LB_ERR);
    // The place must be found before the item is moved into the list, as its text is compared.
    // Only after that can the owner be asked for its height.
    if (index < 0)
        index = Style() & LBS_SORT ? PlaceInOrder(item) : Count();
    mItems.insert(mItems.begin() + index, std::move(item));
    // Keeps the same item selected: inserting at 2 turns a selected 2 into 3, while -1 stays -1.
    mCurrent += mCurrent >= index;
    if (Style() & LBS_OWNERDRAWVARIABLE)
        AskForHeight(index);
    UpdateBar();
    Invalidate();
    return index;
}

// Relies on the list being sorted already. An item equal to others goes behind them, so adding "b"
// to "a", "B" gives index 2. Items without texts all compare as equal, which puts the new one
// last.
int ListBoxControl::PlaceInOrder(const Item& item) const
{
    const auto isBefore = [](const Item& a, const Item& b) { return CompareNoCase(a.text, b.text) < 0; };
    return static_cast<int>(std::ranges::upper_bound(mItems, item, isBefore) - mItems.begin());
}

void ListBoxControl::AskForHeight(int index)
{
    // The common height is filled in beforehand and remains if the owner does not answer.
    MEASUREITEMSTRUCT measure{ODT_LISTBOX,
                              static_cast<UINT>(GetDlgCtrlID(mWindow)),
                              static_cast<UINT>(index),
                              0,
                              static_cast<UINT>(HeightOf(-1)),
                              static_cast<ULONG_PTR>(mItems[static_cast<size_t>(index)].data)};
    SendMessage(Listener(), WM_MEASUREITEM, measure.CtlID, reinterpret_cast<LPARAM>(&measure));
    if (!IsGone() && Has(index)) // whoever answers may change the list or close it
        mItems[static_cast<size_t>(index)].height = static_cast<int>(measure.itemHeight);
}

int ListBoxControl::Find(int after, LPARAM wanted, bool whole) const
{
    const std::u16string_view text = TextAt(wanted);
    const int start = Has(after) ? after : -1;
    // Begins behind `after`, wraps around and ends with `after` itself: with 5 items and 3, the
    // order is 4, 0, 1, 2, 3. An invalid index starts at 0. In an empty list the loop does not
    // run, which also avoids a remainder by zero.
    for (int step = 1; step <= Count(); ++step) {
        const int index = (start + step) % Count();
        const std::u16string_view item = mItems[static_cast<size_t>(index)].text;
        if (EqualNoCase(whole ? item : item.substr(0, text.size()), text))
            return index;
    }
    return static_cast<int>(LB_ERR);
}

// Does not notify the owner, since programs get here through messages too. Handlers of the user's
// input do that themselves. Index -1 removes the selection but leaves the caret where it was.
void ListBoxControl::SetCurrent(int index)
{
    InvalidateItem(mCurrent);
    InvalidateItem(mCaret);
    mCurrent = index;
    if (index < 0)
        return;
    mCaret = mAnchor = index;
    InvalidateItem(index);
    Show(index);
}

void ListBoxControl::SelectRange(int first, int last, bool select)
{
    for (int i = std::max(first, 0); i <= last && i < Count(); ++i)
        if (std::exchange(mItems[static_cast<size_t>(i)].selected, select) != select)
            InvalidateItem(i);
}

// --- Places ---------------------------------------------------------------------------------------------------------

int ListBoxControl::HeightOf(int index) const
{
    // An item's own height comes first, then the common one, then the font's. Index -1 skips the
    // first step and gives the common height, by which ItemAt and LastTop divide.
    if (Has(index) && mItems[static_cast<size_t>(index)].height)
        return mItems[static_cast<size_t>(index)].height;
    return mItemHeight ? mItemHeight : FontMeasure(CurrentFont()).Height();
}

RECT ListBoxControl::ItemRect(int index) const
{
    const RECT client = ClientRect();
    int y = 0;
    if (Style() & LBS_OWNERDRAWVARIABLE) {
        // Sums the heights between the top item and this one. With top 2, item 5 lies below items
        // 2, 3 and 4, while item 0 lies above the client area by the heights of 0 and 1.
        for (int i = std::min(index, mTop); i < std::max(index, mTop); ++i)
            y += index > mTop ? HeightOf(i) : -HeightOf(i);
    } else {
        y = (index - mTop) * HeightOf(-1);
    }
    return {0, y, client.right, y + HeightOf(index)};
}

int ListBoxControl::ItemAt(int y) const
{
    if (mItems.empty())
        return -1;
    int index = mTop;
    if (!(Style() & LBS_OWNERDRAWVARIABLE)) {
        const int height = HeightOf(-1);
        // Rounds down for negative places too: at height 20, -1 gives (-1 - 19) / 20 = -1, the
        // item above the top, where plain division would give 0.
        index += y < 0 ? (y - height + 1) / height : y / height;
    } else {
        for (int bottom = HeightOf(index); index + 1 < Count() && bottom <= y; bottom += HeightOf(index))
            ++index;
        // Above the client area, lists with variable heights go back by just one item, however far
        // away the point is.
        index -= y < 0;
    }
    return std::clamp(index, 0, Count() - 1);
}

int ListBoxControl::LastTop() const
{
    const int room = ClientRect().bottom;
    // With 10 items of height 20 and room for 70, 3 fit and the last top is 7. At least one item
    // counts as visible, even in a lower window.
    if (!(Style() & LBS_OWNERDRAWVARIABLE))
        return std::max(Count() - std::max(room / HeightOf(-1), 1), 0);
    int top = Count();
    for (int height = 0; top > 0; --top) {
        height += HeightOf(top - 1);
        if (height > room)
            break;
    }
    // If not even the last item fits, the loop stops at once with `top` equal to the count, which
    // is not a valid index.
    return std::min(top, std::max(Count() - 1, 0));
}

void ListBoxControl::SetTop(int index)
{
    index = std::clamp(index, 0, LastTop());
    if (std::exchange(mTop, index) != index)
        Invalidate();
    // The bar is updated even if the top stays, as the number of items may have changed.
    UpdateBar();
}

void ListBoxControl::Show(int index)
{
    const RECT rect = ItemRect(index);
    const int room = ClientRect().bottom;
    if (rect.top < 0) {
        SetTop(index);
    } else if (rect.bottom > room) {
        int top = index;
        // Goes up from the item while the ones above still fit, so that it ends up at the bottom.
        // For item 5, height 20 and room for 70, the top becomes 3. An item higher than the room
        // becomes the top itself.
        for (int height = HeightOf(index); top > 0 && height + HeightOf(top - 1) <= room; height += HeightOf(--top)) {
        }
        SetTop(top);
    }
}

void ListBoxControl::UpdateBar()
{
    const DWORD style = Style();
    if (!mbBar && !(style & WS_VSCROLL))
        return;
    SCROLLINFO info;
    info.fMask = SIF_RANGE | SIF_PAGE | SIF_POS | (style & LBS_DISABLENOSCROLL ? SIF_DISABLENOSCROLL : 0);
    info.nMax = Count() - 1;
    // Makes LastTop the bar's largest position: with 10 items and last top 7, the page is 3, and 9
    // - 3 + 1 = 7.
    info.nPage = static_cast<UINT>(Count() - LastTop());
    info.nPos = mTop;
    if (Count() == 0)
        info.nMax = info.nMin;
    SetScrollInfo(mWindow, SB_VERT, &info, TRUE);
}

void ListBoxControl::InvalidateItem(int index) const
{
    // Lets callers pass -1 for a missing selection, or a caret in an empty list.
    if (!Has(index))
        return;
    const RECT rect = ItemRect(index);
    Invalidate(&rect);
}

} // namespace platform
