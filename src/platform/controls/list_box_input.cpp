// Handles the user's input in a list, and draws it.
#include "platform/controls/list_box_control.h"

#include "platform/draw/scaled.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"
#include "platform/window/queue.h"
#include "platform/window/scrolling.h"

#include <algorithm>
#include <utility>

namespace platform {

// The owner may change or close the list while it handles this, so callers do it last or, as in
// OnDoubleClick, only notify again.
void ListBoxControl::NotifyOwner(UINT code)
{
    if (!IsGone() && Style() & LBS_NOTIFY)
        Notify(code);
}

bool ListBoxControl::OnPress(POINT point, bool shift, bool control)
{
    const int index = ItemAt(point.y);
    // ItemAt gives the last item for a point below it, but a click there must not select anything.
    if (index < 0 || point.y >= ItemRect(index).bottom)
        return false;
    const DWORD style = Style();
    if (style & LBS_EXTENDEDSEL) {
        InvalidateItem(mCaret);
        // Without Ctrl, the former selection goes first, so the steps below start from nothing.
        // With it, a click toggles one item, or Shift adds a range to the rest.
        if (!control)
            SelectRange(0, Count() - 1, false);
        if (shift) {
            // Shift leaves the anchor in place, so the next such click starts from the same item:
            // with anchor 2, clicks on 5 and then 1 select 2 to 5, then 1 to 2.
            SelectRange(std::min(mAnchor, index), std::max(mAnchor, index), true);
        } else {
            SelectRange(index, index, !control || !mItems[static_cast<size_t>(index)].selected);
            mAnchor = index;
        }
        mCaret = index;
        // SelectRange redraws only items whose selection changes, so the caret's old and new items
        // are redrawn separately.
        InvalidateItem(index);
    } else if (style & LBS_MULTIPLESEL) {
        InvalidateItem(mCaret);
        mCaret = index;
        SelectRange(index, index, !mItems[static_cast<size_t>(index)].selected);
        InvalidateItem(index);
    } else {
        SetCurrent(index);
    }
    // With the capture, moves and the release arrive even from outside of the window. The owner
    // hears of the selection only on release, after any dragging.
    SetCapture(mWindow);
    mbHolding = true;
    return true;
}

void ListBoxControl::OnDoubleClick(POINT point, bool shift, bool control)
{
    const int former = mCurrent;
    if (!OnPress(point, shift, control))
        return;
    // Ends the holding that OnPress began. The release that follows then finds the flag cleared
    // and reports nothing more.
    mbHolding = false;
    ReleaseCapture();
    if (mCurrent != former || IsMultiple()) // the program may have changed the selection since the first click
        NotifyOwner(LBN_SELCHANGE);
    NotifyOwner(LBN_DBLCLK);
}

void ListBoxControl::OnDrag(POINT point)
{
    const int index = ItemAt(point.y);
    const DWORD style = Style();
    if (index < 0 || index == mCaret || style & LBS_MULTIPLESEL)
        return;
    if (style & LBS_EXTENDEDSEL) {
        // The range is built anew from the anchor at each step, so dragging back towards it
        // deselects the items that were left. Near the edges, Show scrolls the list along.
        SelectRange(0, Count() - 1, false);
        SelectRange(std::min(mAnchor, index), std::max(mAnchor, index), true);
        mCaret = index;
        Show(index);
    } else {
        SetCurrent(index);
    }
}

void ListBoxControl::OnKey(int key)
{
    // One item less than the last page shows, so that one stays visible as a guide: 10 items with
    // last top 7 give 2. It is at least 1, or the keys would not move in a low window.
    const int page = std::max(Count() - LastTop() - 1, 1);
    const int step = mCurrent >= 0 || IsMultiple(); // without a selection, the first arrow key selects the caret's item
    const bool shift = GetKeyState(VK_SHIFT) < 0;
    // These key codes are contiguous and contain the arrows, Home, End and both page keys.
    if (key >= VK_PRIOR && key <= VK_DOWN)
        UseKey();
    switch (key) {
    case VK_UP:
    case VK_LEFT: return MoveTo(mCaret - step, shift);
    case VK_DOWN:
    case VK_RIGHT: return MoveTo(mCaret + step, shift);
    case VK_PRIOR: return MoveTo(mCaret - page, shift);
    case VK_NEXT: return MoveTo(mCaret + page, shift);
    case VK_HOME: return MoveTo(0, shift);
    case VK_END: return MoveTo(Count() - 1, shift);
    case VK_SPACE:
        if (!IsMultiple() || !Has(mCaret))
            return;
        UseKey();
        SelectRange(mCaret, mCaret, !mItems[static_cast<size_t>(mCaret)].selected);
        return NotifyOwner(LBN_SELCHANGE);
    default: Default(WM_KEYDOWN, static_cast<WPARAM>(key), 0);
    }
}

void ListBoxControl::MoveTo(int index, bool shift)
{
    if (mItems.empty())
        return;
    // OnKey passes indexes beyond both ends and relies on this limit.
    index = std::clamp(index, 0, Count() - 1);
    const DWORD style = Style();
    if (!IsMultiple()) {
        // At the end of the list, or when the found item is already selected, the owner is not
        // notified.
        if (index == mCurrent)
            return;
        SetCurrent(index);
        return NotifyOwner(LBN_SELCHANGE);
    }
    InvalidateItem(mCaret);
    mCaret = index;
    InvalidateItem(index);
    Show(index);
    // With LBS_MULTIPLESEL alone, keys move only the caret, and the space bar toggles its item.
    if (!(style & LBS_EXTENDEDSEL))
        return;
    // Without Shift, the anchor follows, and the range shrinks to the one item.
    if (!shift)
        mAnchor = index;
    SelectRange(0, Count() - 1, false);
    SelectRange(std::min(mAnchor, index), std::max(mAnchor, index), true);
    NotifyOwner(LBN_SELCHANGE);
}

// Selects the next item that begins with the letters typed so far. If there is none, the last letter begins anew, so
// that the same letter leads from one item to the next.
void ListBoxControl::OnCharacter(char16_t character)
{
    if (GetKeyUse() == KeyUse::Wanted) // a shortcut is more than an entry that is found
        return;
    constexpr DWORD kPause = 2500; // milliseconds
    const DWORD now = GetMessageTime();
    // Unsigned subtraction stays correct when the time wraps around. The time is stored for each
    // letter, so the pause counts from the last one.
    if (now - std::exchange(mLastLetter, now) > kPause)
        mLetters.clear();
    if (character < u' ' || (character == u' ' && (mLetters.empty() || IsMultiple()))) // a blank also selects
        return mLetters.clear();
    mLetters += character;
    const auto find = [this](int after) { return Find(after, reinterpret_cast<LPARAM>(mLetters.c_str()), false); };
    // Starting one before the caret tests the caret's item first, so typing "ab" after "a" stays
    // on an item that still fits.
    int found = mLetters.size() > 1 ? find(mCaret - 1) : -1;
    if (found < 0) {
        mLetters = character;
        // One letter searches behind the caret and so moves on to the next match. Only if nothing
        // is selected in a single-selection list may the caret's item itself be found.
        found = find(mCaret - (mCurrent < 0 && !IsMultiple()));
    }
    if (found < 0)
        return;
    UseKey();
    MoveTo(found, false);
}

void ListBoxControl::OnScroll(int code, int position)
{
    const int page = std::max(Count() - LastTop() - 1, 1);
    switch (code) {
    case SB_LINEUP: return SetTop(mTop - 1);
    case SB_LINEDOWN: return SetTop(mTop + 1);
    case SB_PAGEUP: return SetTop(mTop - page);
    case SB_PAGEDOWN: return SetTop(mTop + page);
    case SB_TOP: return SetTop(0);
    // The count is beyond the last valid top, and SetTop reduces it to that, as it does for the
    // other steps.
    case SB_BOTTOM: return SetTop(Count());
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: return SetTop(position);
    default: return;
    }
}

void ListBoxControl::Draw(HDC dc, const RECT& client)
{
    const HBRUSH background = AskColours(dc, WM_CTLCOLORLISTBOX);
    UseStateColour(dc);
    const Selected font(dc, CurrentFont());
    RECT clip;
    GetClipBox(dc, &clip);
    int y = 0;
    for (int index = mTop; index < Count() && y < std::min(client.bottom, clip.bottom); ++index) {
        const RECT rect = {0, y, client.right, y + HeightOf(index)};
        // Items above the clip box are not drawn, but their heights still count for the places of
        // the next ones.
        if (rect.bottom > clip.top)
            DrawItem(dc, rect, index, background);
        y = rect.bottom;
    }
    // If the clip box ended the loop early, this area also covers items that were not drawn, but
    // it lies below the clip box and so does not touch them.
    const RECT rest = {0, y, client.right, client.bottom};
    if (rest.top < rest.bottom)
        FillRect(dc, &rest, background);
    if (mItems.empty() && HasFocus() && !IsPart()) {
        const RECT first = {0, 0, client.right, HeightOf(-1)}; // where an entry would stand
        DrawFocusRect(dc, &first);
    }
}

void ListBoxControl::DrawItem(HDC dc, const RECT& rect, int index, HBRUSH background) const
{
    const Item& item = mItems[static_cast<size_t>(index)];
    const DWORD style = Style();
    const bool selected = IsMultiple() ? item.selected : index == mCurrent;
    const bool focus = HasFocus() && index == mCaret;
    if (style & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE)) {
        // The owner draws on a filled background and gets only the item's data and state, not its
        // text.
        FillRect(dc, &rect, background);
        AskOwnerToDraw(dc, rect, ODT_LISTBOX, (selected ? ODS_SELECTED : 0) | (focus ? ODS_FOCUS : 0), index,
                       item.data);
        return;
    }
    // The selection is pale while the list does not have the focus, as in tables.
    const bool isLit = HasFocus() || IsPart();
    const int back = isLit ? COLOR_HIGHLIGHT : COLOR_INACTIVEBORDER;
    const int fore = isLit ? COLOR_HIGHLIGHTTEXT : COLOR_MENUTEXT;
    FillRect(dc, &rect, selected ? GetSysColorBrush(back) : background);
    // Both calls return the former value, which is restored below. For an item that is not
    // selected, the present values are kept, so the restoring changes nothing.
    const COLORREF colour = selected ? SetTextColor(dc, GetSysColor(fore)) : GetTextColor(dc);
    const int mode = SetBkMode(dc, selected ? TRANSPARENT : GetBkMode(dc));
    RECT text = {rect.left + Scaled(3), rect.top, rect.right, rect.bottom};
    DrawText(dc, item.text.c_str(), static_cast<int>(item.text.size()), &text,
             DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_EXPANDTABS);
    SetTextColor(dc, colour);
    SetBkMode(dc, mode);
    if (focus)
        DrawFocusRect(dc, &rect);
}

} // namespace platform
