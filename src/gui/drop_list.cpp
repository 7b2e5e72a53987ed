/*
 * Shows the owner's items as rows in a drop-down window, scrolls them and tells the owner which
 * row the mouse button was released on. Open() copies the look, resets the state and calls Drop();
 * the calls for keys and the mouse handlers then act through Highlight() and ScrollTo(). The item
 * texts stay with the owner and are fetched again for each painting or search. After the owner's
 * items change, ShowNewItems() must therefore bring the highlight, the top row and the waiting
 * clicks back in line with them.
 */
#include "gui/drop_list.h"

#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "gui/lengths.h"

#include "platform/system/system_values.h"
#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace client {

namespace {

constexpr WidgetLength kBarWidth{12};
constexpr WidgetLength kMargin{2};

} // namespace

// --- Opening and closing --------------------------------------------------------------------------------------------

bool C_Gui_DropList::Open(const RECT& anchor, const S_DropListLook& look, bool pressed)
{
    constexpr WidgetLength kLowestRow{16};
    if (IsOpen())
        return false;
    mLook = look;
    // GetDropSize() clamps the item count between 1 and this number, and std::clamp needs an upper
    // bound that is not below the lower one.
    mLook.rows = std::max(look.rows, 1);
    mRowHeight = std::max<int32_t>(kLowestRow, GetFontHeight(look.font));
    mTop = 0;
    mHighlighted = mThumbOffset = -1;
    mWheelRest = 0;
    // The release that belongs to the opening press must choose nothing. That release clears the
    // flag, and so does a new press.
    mbIgnoresRelease = pressed;
    mbResizing = false;
    mTypeAhead.Forget();
    mItems = C_MovedRows(GetRows());
    // Windows can send a mouse move when a window appears under a resting pointer. OnMouseMove()
    // compares with this position, so such a message highlights nothing.
    GetCursorPos(&mLastMouse);
    return Drop(anchor, look.frame, look.back, look.opensByClick);
}

// The order matters: Find() needs the rows that Follow() has just compared, and SetTop() needs the
// new window height, because GetPage() is computed from it.
bool C_Gui_DropList::ShowNewItems()
{
    if (!IsOpen())
        return false;
    mItems.Follow(GetRows());
    const int32_t highlighted = mItems.Find(std::exchange(mHighlighted, -1)), top = mTop;
    CRect former, now;
    platform::GetWindowRect(m_hWnd, &former);
    PlaceAgain();
    platform::GetWindowRect(m_hWnd, &now);
    // Moves the top row only as far as the highlighted one needs. With a page of 5, row 12 and top
    // 3 the range is 8 to 12, so the top becomes 8.
    SetTop(highlighted < 0 ? mTop : std::clamp(mTop, highlighted - GetPage() + 1, highlighted));
    Invalidate(FALSE);
    if (highlighted >= 0)
        Highlight(highlighted);
    // A list above its field has grown or shrunk at its upper edge.
    mItems.MoveClicks(m_hWnd, mRowHeight, top - (former.top - now.top) / mRowHeight, mTop);
    mItems = C_MovedRows(GetRows());
    return highlighted >= 0;
}

// Each entry is its text: another one must not be chosen in its place.
S_ListRows C_Gui_DropList::GetRows() const
{
    const auto keyOf = [this](int32_t row) {
        return GetNodeKey(std::hash<std::u16string_view>()(mOwner.GetItemText(row).GetView()));
    };
    return {mOwner.GetItemCount(), keyOf, true};
}

SIZE C_Gui_DropList::GetDropSize() const
{
    if (mLook.size.cx)
        return mLook.size;
    // An empty list still gets the height of one row. With 7 rows at most, 3 items give 3 rows and
    // 40 items give 7.
    const int32_t rows = std::clamp(mOwner.GetItemCount(), 1, mLook.rows);
    return {MeasureWidth(), rows * mRowHeight};
}

// The lower right corner of a list that the user can resize.
bool C_Gui_DropList::IsOnGrip(const POINT& point) const
{
    constexpr WidgetLength kGrip{12};
    const CRect client = ClientRect();
    return mLook.size.cx && point.x >= client.right - kGrip && point.y >= client.bottom - kGrip;
}

void C_Gui_DropList::ResizeTo(const POINT& corner)
{
    constexpr WidgetLength kLeast{100}, kMost{2000};
    constexpr LONG kFrame = 2;
    const SIZE size{std::clamp<LONG>(corner.x, kLeast, kMost), std::clamp<LONG>(corner.y, kLeast, kMost)};
    platform::SetWindowPos(GetParent()->m_hWnd, 0, 0, 0, size.cx + kFrame, size.cy + kFrame,
                           SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    SetWindowPos(0, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    // A taller list could show blank space below the last item; this pulls the top row back as far
    // as there are items to fill it.
    ScrollTo(mTop);
    Invalidate(FALSE);
    mOwner.OnListResized(size);
}

int32_t C_Gui_DropList::MeasureWidth() const
{
    constexpr int32_t kMostMeasured = 1000; // of a longer list only some items are measured
    const int32_t count = mOwner.GetItemCount();
    int32_t width = 0;
    // Up to 999 items the step is 1. With 2500 items it is 3, so 834 of them are measured.
    for (int32_t i = 0; i < count; i += count / kMostMeasured + 1)
        width = std::max(width, MeasureTextWidth(mOwner.GetItemText(i), mLook.font));
    width += 2 * kMargin + (HasBar() ? kBarWidth : 0);
    return std::max<int32_t>(width, GetAnchor().right - GetAnchor().left - 2);
}

// --- Rows -----------------------------------------------------------------------------------------------------------

void C_Gui_DropList::SetTop(int32_t top)
{
    top = std::clamp(top, 0, std::max(mOwner.GetItemCount() - GetPage(), 0));
    if (std::exchange(mTop, top) != top)
        Invalidate(FALSE);
}

// The user may have clicked an entry before he sees that this scrolls the list.
void C_Gui_DropList::ScrollTo(int32_t top)
{
    const int32_t former = mTop;
    SetTop(top);
    // Waiting clicks move with the rows, so that each still hits the entry the user saw. Going
    // from top 5 to 8 with rows of 20 pixels gives -60, and row 8 has indeed moved from 60 to 0.
    // Clicks on the scroll bar stay where they are; without a bar `bar` is 0 and the rows take
    // them all.
    const LONG way = (former - mTop) * mRowHeight, bar = GetThumb().left;
    platform::MoveWaitingClicks(m_hWnd, [=](POINT point) { return bar && point.x >= bar ? 0 : way; });
}

void C_Gui_DropList::Highlight(int32_t index)
{
    if (std::exchange(mHighlighted, index) != index)
        Invalidate(FALSE);
    GetCursorPos(&mLastMouse);
    if (index >= 0 && index < mTop)
        ScrollTo(index);
    else if (index >= mTop + GetPage())
        ScrollTo(index - GetPage() + 1);
}

void C_Gui_DropList::MoveHighlight(int32_t rows)
{
    const int32_t last = mOwner.GetItemCount() - 1;
    // Without a highlight, a move down starts at the first visible row and a move up at the first
    // item.
    const int32_t first = rows > 0 ? mTop : 0;
    if (IsOpen() && last >= 0)
        Highlight(mHighlighted < 0 ? first : std::clamp(mHighlighted + rows, 0, last));
}

void C_Gui_DropList::Wheel(int32_t delta)
{
    constexpr int32_t kRows = 3;
    // Fine wheels send less than a whole notch at a time, so the remainder is kept. Three deltas
    // of 50 add up to 150: the third scrolls by 3 rows and leaves 30. A positive delta scrolls
    // towards the beginning.
    mWheelRest += delta;
    ScrollTo(mTop - mWheelRest / WHEEL_DELTA * kRows);
    mWheelRest %= WHEEL_DELTA;
}

int32_t C_Gui_DropList::ShowText(std::u16string_view text)
{
    const int32_t count = mOwner.GetItemCount();
    if (!IsOpen())
        return -1;
    Highlight(-1); // also without a text: Enter must not bring back what the user has deleted
    if (text.empty())
        return -1;
    int32_t best = -1;
    size_t longest = 0;
    bool isWhole = false;
    for (int32_t i = 0; i < count; ++i) {
        const C_StringU item = mOwner.GetItemText(i);
        const std::u16string_view view = item.GetView();
        size_t same = 0;
        while (same < std::min(text.size(), view.size()) && ToUpperW(text[same]) == ToUpperW(view[same]))
            ++same;
        if (same == text.size() && same == view.size()) {
            Highlight(i);
            return i;
        }
        // Only a longer match replaces the best one, so the first of several equals wins. For
        // "ber" and the items "Bern" and "Berlin" that is "Bern", and it counts as whole. For
        // "berx" the list scrolls there as well, but the result is -1.
        if (same > longest) {
            longest = same;
            best = i;
            isWhole = same == text.size() || same == view.size();
        }
    }
    if (best >= 0)
        ScrollTo(best);
    return isWhole ? best : -1;
}

int32_t C_Gui_DropList::TypeAhead(char16_t character)
{
    if (!IsOpen() || !mTypeAhead.Type(character) || mOwner.GetItemCount() == 0)
        return -1;
    const int32_t found = mTypeAhead.Find(mOwner.GetItemCount(), mHighlighted,
                                          [this](int32_t index) { return mOwner.GetItemText(index); });
    if (found >= 0)
        Highlight(found);
    return found;
}

int32_t C_Gui_DropList::RowAt(const POINT& point) const
{
    CRect rows = ClientRect();
    rows.right -= HasBar() ? kBarWidth : 0;
    const int32_t row = mTop + point.y / mRowHeight;
    // While the mouse is captured, points outside arrive too. Just above the list the division
    // rounds to 0 and would give the top row, hence the test of the rectangle.
    return PtInRect(&rows, point) && row < mOwner.GetItemCount() ? row : -1;
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

RECT C_Gui_DropList::GetThumb() const
{
    constexpr WidgetLength kShortest{16};
    const CRect client = ClientRect();
    const int32_t count = mOwner.GetItemCount();
    if (!HasBar() || client.Height() <= 0)
        return {};
    // The thumb takes the share of the height that the page has of the items. A height of 200, a
    // page of 10 and 40 items give 50, which leaves a way of 150; top row 15 of at most 30 then
    // puts the thumb at 75.
    const int32_t height =
        std::max<int32_t>(static_cast<int32_t>(int64_t{client.Height()} * GetPage() / count), kShortest);
    const int64_t way = client.Height() - height;
    const auto top = static_cast<int32_t>(way * mTop / std::max(count - GetPage(), 1));
    return {client.right - kBarWidth, top, client.right, top + height};
}

void C_Gui_DropList::ScrollToThumb(int32_t y)
{
    const RECT thumb = GetThumb();
    const int64_t way = std::max<int64_t>(ClientRect().Height() - (thumb.bottom - thumb.top), 1);
    const int64_t place = std::clamp<int64_t>(y - mThumbOffset, 0, way);
    // Reverses the calculation in GetThumb(); half of `way` is added to round to the nearest row.
    // With a way of 150 and 30 possible steps, place 77 gives row 15 and place 78 gives row 16.
    ScrollTo(static_cast<int32_t>((place * (mOwner.GetItemCount() - GetPage()) + way / 2) / way));
}

void C_Gui_DropList::OnMouseMove(UINT, CPoint point)
{
    // Windows sends no WM_SETCURSOR while the mouse is captured, so each move sets the cursor
    // itself.
    SetCursor(LoadCursor(0, mbResizing || IsOnGrip(point) ? IDC_SIZENWSE : IDC_ARROW));
    if (mbResizing)
        return ResizeTo(point);
    if (mThumbOffset >= 0)
        return ScrollToThumb(point.y);
    POINT mouse;
    GetCursorPos(&mouse);
    const int32_t row = RowAt(point);
    if (row >= 0 && (mouse.x != mLastMouse.x || mouse.y != mLastMouse.y))
        Highlight(row);
}

void C_Gui_DropList::OnLButtonDown(UINT, CPoint point)
{
    mbIgnoresRelease = false;
    if (CloseWhenOutside(point))
        return;
    // Must come before the test of the thumb, as the grip lies over the lower end of the scroll
    // bar.
    mbResizing = IsOnGrip(point);
    if (mbResizing)
        return;
    const RECT thumb = GetThumb();
    if (PtInRect(&thumb, point))
        mThumbOffset = point.y - thumb.top;
    else if (HasBar() && point.x >= thumb.left)
        ScrollTo(mTop + (point.y < thumb.top ? -GetPage() : GetPage()));
}

void C_Gui_DropList::OnLButtonUp(UINT, CPoint point)
{
    // One press starts either a drag of the thumb or a resize, so it does no harm that the second
    // exchange is skipped after a drag.
    const bool wasDragging = std::exchange(mThumbOffset, -1) >= 0 || std::exchange(mbResizing, false);
    if (std::exchange(mbIgnoresRelease, false) || wasDragging)
        return;
    const int32_t row = RowAt(point);
    if (row < 0)
        return;
    Close();
    mOwner.OnItemChosen(row);
}

BOOL C_Gui_DropList::OnMouseWheel(UINT, SHORT delta, CPoint)
{
    Wheel(delta);
    return TRUE;
}

// --- Look -----------------------------------------------------------------------------------------------------------

// The corner at which the user makes the list larger has a triangle of dots.
static void DrawSizeCorner(HDC dc, const RECT& client)
{
    constexpr WidgetLength kDot{2}, kStep{3};
    constexpr int32_t kDots = 3;
    for (int32_t up = 0; up < kDots; ++up) {
        for (int32_t across = 0; across + up < kDots; ++across) {
            const int32_t x = client.right - kStep * (across + 1), top = client.bottom - kStep * (up + 1);
            FillSolid(dc, {x, top, x + kDot, top + kDot}, GetSysColor(COLOR_BTNSHADOW));
        }
    }
}

void C_Gui_DropList::OnPaint()
{
    CPaintDC dc(this);
    const CRect client = ClientRect();
    const int32_t right = client.right - (HasBar() ? kBarWidth : 0);
    const HGDIOBJ former = SelectObject(dc.m_hDC, mLook.font);
    SetBkMode(dc.m_hDC, TRANSPARENT);
    int32_t y = 0;
    // Goes on below the last item down to the lower edge: OnEraseBkgnd() erases nothing, so blank
    // rows must be filled here.
    for (int32_t row = mTop; y < client.bottom; ++row, y += mRowHeight) {
        const bool isHighlighted = row == mHighlighted;
        FillSolid(dc.m_hDC, {0, y, right, y + mRowHeight}, isHighlighted ? mLook.chosen : mLook.back);
        if (row >= mOwner.GetItemCount())
            continue;
        const C_StringU text = mOwner.GetItemText(row);
        mOwner.DrawItemPicture(dc.m_hDC, row, {kMargin, y});
        RECT place{kMargin + mLook.pictureWidth, y, right - 1, y + mRowHeight};
        SetTextColor(dc.m_hDC, isHighlighted ? mLook.chosenText : mLook.fore);
        DrawText(dc.m_hDC, text.GetText(), text.GetLength(), &place,
                 DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
    SelectObject(dc.m_hDC, former);
    if (HasBar()) {
        constexpr WidgetLength kGap{3};
        FillSolid(dc.m_hDC, {right, 0, client.right, client.bottom}, mLook.back);
        RECT thumb = GetThumb();
        // Only the drawing shrinks; the mouse can take hold of the whole rectangle from
        // GetThumb().
        InflateRect(&thumb, -kGap, -kGap);
        FillSolid(dc.m_hDC, thumb, GetSysColor(COLOR_BTNSHADOW));
    }
    if (mLook.size.cx)
        DrawSizeCorner(dc.m_hDC, client);
}

} // namespace client
