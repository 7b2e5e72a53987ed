/*
 * Keeps the first scrolled row and a pixel offset into it, and turns bars, wheel and calls from
 * the table into changes of the two. GetY() derives the scroll position from them, with the fixed
 * rows left out; ScrollToY() goes the other way. ChooseBars() decides which bars are needed and
 * has to run before PlaceBars(), which moves the view back into range and positions them. Sideways
 * scrolling is left to the header, after which AfterSidewaysScroll() updates thumb, editors and
 * window.
 */
#include "table/scrolling.h"

#include "table/column_groups.h"
#include "table/grid.h"

#include "base/process/input_state.h"
#include "gui/lengths.h"
#include "gui/tooltip.h"

#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

constexpr WidgetLength kPixelStep{5};

int32_t GetBarWidth()
{
    return GetSystemMetrics(SM_CXVSCROLL);
}

// Returns the place to which the user is dragging the thumb.
int32_t GetTrackPosition(C_Gui__SnapshotScrollbar& bar)
{
    SCROLLINFO info;
    // The position that comes with a scroll message has only 16 bits, so the bar itself is asked.
    info.fMask = SIF_TRACKPOS;
    bar.GetScrollInfo(SB_CTL, &info);
    return info.nTrackPos;
}

void MoveThumb(C_Gui__SnapshotScrollbar& bar, int32_t position)
{
    SCROLLINFO info;
    info.fMask = SIF_POS;
    info.nPos = position;
    bar.SetScrollInfo(SB_CTL, &info);
}

} // namespace

// --- What is in view ------------------------------------------------------------------------------------------------

int32_t C_Gui_TabScroll::GetFirstScrolledRow() const
{
    // mTopRow counts from the first row behind the fixed ones: with rows 0 and 1 fixed and mTopRow
    // 3, the first scrolled row is 5. Without fixed rows it is the row itself, or -1 if no row is
    // shown.
    const int32_t lastFixed = mTable.GetRowHeights().GetLastFixedRow();
    if (lastFixed < 0)
        return mTopRow;
    const int32_t row = std::max(mTopRow, 0) + lastFixed + 1;
    return mTable.IsRow(row) ? row : -1;
}

int32_t C_Gui_TabScroll::GetLastVisibleRow() const
{
    const int32_t first = GetFirstScrolledRow();
    if (first < 0)
        return -1;
    const C_Gui_TabRowPositions& positions = mTable.GetPositions();
    // The lowest pixel of the view as a place among all rows. With 20 pixels of fixed rows, the
    // first scrolled row at 100, no offset and a height of 200, GetY() is 80 and this is 279.
    const int32_t end = GetY() + mTable.GetDataRect().Height() - 1;
    return end >= positions.GetTotal() ? positions.PrevShown(mTable.GetRowCount()) : positions.RowAt(std::max(end, 0));
}

int32_t C_Gui_TabScroll::TopRowForLastRow(int32_t row) const
{
    const C_Gui_TabRowPositions& positions = mTable.GetPositions();
    if (!mTable.IsRow(row) || positions.GetCount() <= row)
        return 0;
    const int32_t end = positions.GetPosition(row + 1) - mTable.GetLineHeight();
    const int32_t first = positions.FirstRowFrom(std::max(end - GetVisibleHeight(), 0));
    return std::clamp(first, std::min(mTable.GetRowHeights().GetLastFixedRow() + 1, row), row);
}

int32_t C_Gui_TabScroll::GetVisibleHeight() const
{
    return mTable.GetDataRect().Height() - mTable.GetRowHeights().GetFixedHeight();
}

// Counted in the rows that scroll, so the height of the fixed ones is taken off: a first row at
// 105 behind 42 fixed pixels, with an offset of 4, gives 67.
int32_t C_Gui_TabScroll::GetY() const
{
    const int32_t first = GetFirstScrolledRow();
    const C_Gui_TabRowHeights& heights = mTable.GetRowHeights();
    return first < 0 ? 0 : heights.GetPositions().GetPosition(first) - heights.GetFixedHeight() + mTopRowOffset;
}

// Rows that scroll by whole ones end at the border of a row, which may leave less than a row empty below the last one.
int32_t C_Gui_TabScroll::GetLastY() const
{
    const C_Gui_TabRowPositions& positions = mTable.GetPositions();
    if (mTable.options.scrollsByPixels[1])
        return std::max(positions.GetTotal() - mTable.GetDataRect().Height(), 0);
    const int32_t top = TopRowForLastRow(mTable.GetRowCount() - 1);
    return std::max(positions.GetPosition(top) - mTable.GetRowHeights().GetFixedHeight(), 0);
}

// --- Scrolling ------------------------------------------------------------------------------------------------------

void C_Gui_TabScroll::ShowFromRow(int32_t topRow, int32_t offset, bool updateBar)
{
    // Read before the members change, as the painter moves the rows by the difference: from 40 to
    // 61 that is -21.
    const int32_t formerY = GetY();
    mTopRow = topRow;
    mTopRowOffset = offset;
    if (updateBar && mVerticalBar)
        MoveThumb(*mVerticalBar, std::max(GetY(), 0));
    if (mTable.GetHeader().HasAutoSizeColumn()) // the width of such a column depends on the visible rows
        mTable.NeedLayout();
    else if (!mTable.GetPainter().MoveRows(formerY - GetY()))
        mTable.Invalidate();
}

void C_Gui_TabScroll::ScrollRowsTo(int32_t firstRow, int32_t offset, bool updateBar)
{
    // Turns a row number of the table into the count that mTopRow holds; GetFirstScrolledRow()
    // does the reverse. Rows among the fixed ones become 0.
    const int32_t topRow = std::max(firstRow - (mTable.GetRowHeights().GetLastFixedRow() + 1), 0);
    if (topRow == mTopRow && offset == mTopRowOffset)
        return;
    ShowFromRow(topRow, offset, updateBar);
    mTable.RepositionEditors();
    mTable.OnTopRowChanged(mTopRow);
}

// The row is stored as mTopRow without a conversion, unlike in ScrollRowsTo(). With
// delegatesScrolling only the notification is sent.
void C_Gui_TabScroll::SetTopRow(int32_t row, bool updateBar, int32_t offset)
{
    if (!mTable.IsRow(row))
        return;
    if (!mTable.options.delegatesScrolling)
        ShowFromRow(row, offset, updateBar);
    mTable.OnTopRowChanged(row);
}

void C_Gui_TabScroll::ShowFirstRow()
{
    mTopRow = mTable.GetPositions().NextShown(-1);
    mTopRowOffset = 0;
}

// Brings the view back if it begins too far down. Scrolling by whole rows compares rows; scrolling
// by pixels compares places, since there the last view may begin in the middle of a row.
void C_Gui_TabScroll::ClampTopRow()
{
    const int32_t last = TopRowForLastRow(mTable.GetRowCount() - 1);
    if (!mTable.options.scrollsByPixels[1] && GetFirstScrolledRow() > last)
        ScrollRowsTo(last, 0, true);
    else if (mTable.options.scrollsByPixels[1] && GetY() > GetLastY())
        ScrollToY(GetLastY());
}

void C_Gui_TabScroll::ScrollToX(int32_t x)
{
    ScrollHeaderTo(x);
    AfterSidewaysScroll();
}

void C_Gui_TabScroll::ScrollHeaderTo(int32_t x)
{
    if (mTable.options.scrollsByPixels[0])
        mTable.GetHeader().ScrollToX(x);
    else
        mTable.GetHeader().ScrollToColumnAtX(x);
}

void C_Gui_TabScroll::ScrollToY(int32_t y, bool updateBar)
{
    if (mTable.options.delegatesScrolling)
        return;
    const C_Gui_TabRowPositions& positions = mTable.GetPositions();
    // GetY() leaves out the fixed rows but the positions do not. With 42 fixed pixels, y 50
    // becomes 92, which at pitch 21 is row 4 with an offset of 8.
    y = std::clamp(y, 0, GetLastY()) + mTable.GetRowHeights().GetFixedHeight();
    int32_t row = std::max(positions.RowAt(y), 0);
    const int32_t offset = y - positions.GetPosition(row);
    if (mTable.options.scrollsByPixels[1]) {
        ScrollRowsTo(row, offset, updateBar);
        return;
    }
    // The table scrolls by whole rows, to the first one whose middle has not been passed yet.
    if (offset > (positions.GetPitch(row) - mTable.GetLineHeight()) / 2 && positions.NextShown(row) >= 0)
        row = positions.NextShown(row);
    // With pitch 21 and a line of 1, an offset of 10 keeps the row and 11 takes the next one. The
    // limit keeps the view from going on once the last row is completely visible.
    ScrollRowsTo(std::min(row, TopRowForLastRow(mTable.GetRowCount() - 1)), 0, updateBar);
}

void C_Gui_TabScroll::ScrollToColumn(int32_t column, int32_t extra)
{
    const C_Gui_TabHeader& header = mTable.GetHeader();
    ScrollToX(header.GetColumnX(column) + extra - header.GetFixedWidth());
    mTable.OnLeftColumnChanged(column);
}

void C_Gui_TabScroll::ScrollByRow(bool down)
{
    const C_Gui_TabRowPositions& positions = mTable.GetPositions();
    const int32_t first = GetFirstScrolledRow();
    const int32_t row = down ? positions.NextShown(first) : positions.PrevShown(first);
    const bool isBelowPage = down && row > TopRowForLastRow(mTable.GetRowCount() - 1);
    // Without a neighbour row is -1, which is never greater than the last fixed row, so nothing
    // happens.
    if (row > mTable.GetRowHeights().GetLastFixedRow() && !isBelowPage)
        ScrollRowsTo(row, 0, true);
}

void C_Gui_TabScroll::AfterSidewaysScroll()
{
    C_Gui_TabHeader& header = mTable.GetHeader();
    const int32_t width = mTable.GetDataRect().Width();
    header.ComputePaintPositions(width);
    if (mHorizontalBar) {
        MoveThumb(*mHorizontalBar, std::clamp(header.GetScrollX(), 0, std::max(header.GetTotalWidth() - width, 0)));
        mTable.OnLeftColumnChanged(header.GetFirstVisibleEntry());
    }
    mTable.RepositionEditors();
    mTable.Invalidate();
}

void C_Gui_TabScroll::SetScrollState(int32_t horzPos, int32_t vertPos, int32_t firstColumn, int32_t headerOffset,
                                     int32_t topRow, int32_t topRowOffset)
{
    // The layout has to be current, because the limits for scrolling come from it. The pixel
    // places are restored first, then column and row, which overrule them; -1 as row or offset
    // keeps the result of ScrollToY().
    mTable.RecalcLayout();
    ScrollToX(horzPos);
    ScrollToY(vertPos);
    mTable.GetHeader().SetScrollState(firstColumn, headerOffset);
    AfterSidewaysScroll();
    if (topRow != -1 && topRowOffset != -1)
        SetTopRow(topRow, true, topRowOffset);
    mTable.GetHeader().Notify({});
}

bool C_Gui_TabScroll::ShowCell(int32_t column, int32_t row)
{
    const int32_t formerTop = mTopRow;
    const int32_t formerOffset = mTopRowOffset;
    const C_Gui_TabRowHeights& heights = mTable.GetRowHeights();
    const C_Gui_TabRowPositions& positions = heights.GetPositions();
    if (row > heights.GetLastFixedRow() && mTable.IsRow(row) && positions.GetPitch(row) > 0 &&
        !mTable.options.delegatesScrolling) {
        const int32_t top = positions.GetPosition(row) - heights.GetFixedHeight();
        const int32_t bottom = positions.GetPosition(row + 1) - mTable.GetLineHeight() - heights.GetFixedHeight();
        if (top < GetY())
            ScrollRowsTo(row, 0, true);
        else if (bottom > GetY() + GetVisibleHeight())
            ScrollRowsTo(TopRowForLastRow(row), 0, true);
    }
    const bool scrolled = mTopRow != formerTop || mTopRowOffset != formerOffset;
    if (!mTable.GetColumn(column) || !mTable.GetHeader().EnsureColumnVisible(FindGroupStart(mTable, column)))
        return scrolled;
    AfterSidewaysScroll();
    return true;
}

// --- Bars -----------------------------------------------------------------------------------------------------------

int32_t C_Gui_TabScroll::GetVerticalBarWidth() const
{
    return mbVerticalBar ? GetBarWidth() : 0;
}

bool C_Gui_TabScroll::OwnsWindow(HWND window) const
{
    return (mVerticalBar && window == mVerticalBar->m_hWnd) || (mHorizontalBar && window == mHorizontalBar->m_hWnd);
}

bool C_Gui_TabScroll::IsTooWide(int32_t width) const
{
    const C_Gui_TabHeader& header = mTable.GetHeader();
    return mTable.options.allowsHorizontalBar && header.GetFirstScrollingEntry() >= 0 && header.GetTotalWidth() > width;
}

// A bar takes room, which may make the other one necessary.
CRect C_Gui_TabScroll::ChooseBars(const CRect& client)
{
    C_Gui_TabHeader& header = mTable.GetHeader();
    const S_GridOptions& options = mTable.options;
    CRect rows;
    mbVerticalBar = false;
    // The second pass runs only if the first has found a vertical bar necessary. With 300 pixels,
    // a bar of 17 and columns of 290, the first pass needs no horizontal bar; the second has 283
    // left and needs one.
    for (int pass = 0; pass < 2; ++pass) {
        rows = client;
        rows.right -= GetVerticalBarWidth();
        header.Relayout(rows.Width());
        mbHorizontalBar = IsTooWide(rows.Width());
        rows.bottom -= mbHorizontalBar ? GetBarWidth() : 0;
        rows.top = std::min(mTable.GetTopBand() + header.GetHeight(), static_cast<int32_t>(rows.bottom));
        const int32_t total = mTable.GetPositions().GetTotal();
        const bool isTooHigh = total > 0 && total - mTable.GetLineHeight() > rows.Height();
        const bool wants =
            options.allowsVerticalBar && !options.suppressesVerticalBar && (mTable.HasMoreRows() || isTooHigh);
        if (!wants || mbVerticalBar)
            break;
        mbVerticalBar = true;
    }
    // Without a bar the columns go back to the first one that scrolls.
    if (!mbHorizontalBar)
        header.SetScrollState(std::max(header.GetFirstScrollingEntry(), 0), 0);
    header.FillRoom(rows.Width());
    return rows;
}

void C_Gui_TabScroll::ShowBar(Bar& bar, bool vertical, bool show, const CRect& rect, const SCROLLINFO& info)
{
    if (!show) {
        if (bar && bar->GetStyle() & WS_VISIBLE) {
            bar->ShowWindow(SW_HIDE);
            mTable.SetTimer(C_Gui_Table::kHiddenBarTimer, kHiddenBarLife);
        }
        return;
    }
    const bool isNew = !bar;
    if (isNew) {
        bar = std::make_unique<C_Gui__SnapshotScrollbar>(vertical);
        bar->CreateBar(mTable.m_hWnd, &mTable);
    }
    bar->SetScrollInfo(SB_CTL, &info);
    if (isNew || bar->WindowRect().Size() != rect.Size() || !bar->IsWindowVisible())
        bar->SetWindowPos(HWND_TOP, rect.left, rect.top, rect.Width(), rect.Height(), SWP_SHOWWINDOW | SWP_NOACTIVATE);
    else
        bar->SetWindowPos(HWND_TOP, rect.left, rect.top, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE);
    if (isNew && mListener)
        mListener->OnScrollChanged(-1, -1, nullptr);
}

// A form may have hundreds of tables, few of which need bars for long, so hidden bars are deleted after a while.
void C_Gui_TabScroll::FreeHiddenBars()
{
    mTable.KillTimer(C_Gui_Table::kHiddenBarTimer);
    for (Bar* bar : {&mHorizontalBar, &mVerticalBar}) {
        if (!*bar || (*bar)->GetStyle() & WS_VISIBLE)
            continue;
        if (platform::GetCapture() == (*bar)->m_hWnd) // the bar is in use
            mTable.SetTimer(C_Gui_Table::kHiddenBarTimer, kHiddenBarLife);
        else
            bar->reset();
    }
}

// The bars begin behind the columns and rows that do not scroll.
void C_Gui_TabScroll::PlaceBars()
{
    const C_Gui_TabHeader& header = mTable.GetHeader();
    const C_Gui_TabRowHeights& heights = mTable.GetRowHeights();
    const CRect rows = mTable.GetDataRect();
    const bool isDelegated = mTable.options.delegatesScrolling;
    const int32_t bar = GetBarWidth();
    const int32_t fixedWidth = std::min(header.GetFixedWidth(), rows.Width());

    SCROLLINFO across;
    across.fMask = SIF_ALL;
    across.nMax = std::max(header.GetTotalWidth() - fixedWidth, 0);
    // Windows lets the thumb go up to nMax - nPage + 1, hence the extra 1. With a total of 500,
    // 100 fixed and a view of 300, nMax is 400 and nPage 201, so the end is 200, which is 500 -
    // 300.
    across.nPage = static_cast<UINT>(std::max(rows.Width() - fixedWidth, 0)) + 1;
    across.nPos = header.GetScrollX();
    ShowBar(mHorizontalBar, false, mbHorizontalBar,
            CRect(rows.left + fixedWidth, rows.bottom, rows.right, rows.bottom + bar), across);

    // Without a bar and fixed rows a scrolled view returns to the first row; otherwise it is only
    // moved back into range. Both have to happen before GetY() is read for the thumb below.
    if (!mbVerticalBar && !isDelegated && mTopRow > 0 && heights.GetLastFixedRow() < 0) {
        ShowFirstRow();
        mTable.OnTopRowChanged(mTopRow);
    } else if (!isDelegated) {
        ClampTopRow();
    }
    SCROLLINFO down;
    down.fMask = SIF_ALL;
    down.nPage = static_cast<UINT>(std::max(GetVisibleHeight(), 1));
    // Makes GetLastY() the furthest place of the thumb: 400 with a page of 200 gives 599, and 599
    // - 200 + 1 is 400.
    down.nMax = GetLastY() + static_cast<int32_t>(down.nPage) - 1;
    down.nPos = GetY();
    if (isDelegated)
        mTable.AdjustVerticalScroll(down);
    ShowBar(mVerticalBar, true, mbVerticalBar,
            CRect(rows.right, rows.top + heights.GetFixedHeight(), rows.right + bar, rows.bottom), down);
}

// --- What the user does with bars and wheel -------------------------------------------------------------------------

void C_Gui_TabScroll::ScrollByLine(bool down)
{
    if (IsAltDown()) {
        ScrollByColumn(down);
        AfterSidewaysScroll();
    } else if (mTable.options.scrollsByPixels[1]) {
        ScrollToY(GetY() + (down ? kPixelStep : -kPixelStep));
    } else {
        ScrollByRow(down);
    }
}

// The row that was last becomes the first, and the other way round.
void C_Gui_TabScroll::ScrollByPage(bool down)
{
    if (mTable.options.scrollsByPixels[1]) {
        // Leaves two steps of the old page in view, but moves by at least one step if the view is
        // very low.
        const int32_t step = std::max<int32_t>(kPixelStep, GetVisibleHeight() - 2 * kPixelStep);
        ScrollToY(GetY() + (down ? step : -step));
        return;
    }
    const int32_t first = GetFirstScrolledRow();
    if (first < 0)
        return;
    const C_Gui_TabRowPositions& positions = mTable.GetPositions();
    if (down) {
        // With rows 5 to 9 in view, row 8 comes to the top. If only one or two rows fit,
        // NextShown() still makes it move on by one.
        const int32_t next = std::max(GetLastVisibleRow() - 1, positions.NextShown(first));
        ScrollRowsTo(std::min(next, TopRowForLastRow(mTable.GetRowCount() - 1)), 0, true);
    } else if (const int32_t page = TopRowForLastRow(first); page < first) {
        ScrollRowsTo(page, 0, true);
    } else {
        // No earlier row fits above the first one, so it goes to the shown row before, but not in
        // front of the first row that scrolls.
        ScrollRowsTo(std::max(positions.PrevShown(first), mTable.GetRowHeights().GetLastFixedRow() + 1), 0, true);
    }
}

// Scrolling ends the edit of a cell, as its editor would stand over another row.
void C_Gui_TabScroll::OnVScroll(UINT code, UINT position, CWnd* bar)
{
    // The stamp being edited gets messages from a bar first and may keep them; then the edit is
    // not ended and the table does not scroll.
    C_Gui_TabStamp* edited = mTable.GetEdit().GetStamp();
    if (bar && edited && edited->OnEditorScrolled(code, *bar))
        return;
    mTable.GetEdit().End(EditEnd::Scrolled);
    if (mTable.options.isInteractive && bar)
        mTable.SetFocus();
    if (mListener)
        mListener->OnVerticalScroll(static_cast<int32_t>(code), static_cast<int32_t>(position), bar);
    if (mTable.options.delegatesScrolling || !mbVerticalBar)
        return;
    switch (code) {
    case SB_LINEUP:
    case SB_LINEDOWN: ScrollByLine(code == SB_LINEDOWN); break;
    case SB_PAGEUP:
    case SB_PAGEDOWN: ScrollByPage(code == SB_PAGEDOWN); break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        // The bar is not updated, since the user holds the thumb. SB_ENDSCROLL puts it at the
        // place the rows have really taken, which can differ when they scroll by whole ones.
        ScrollToY(GetTrackPosition(*mVerticalBar), false);
        mTable.UpdateWindow();
        ShowRecordCounter();
        break;
    case SB_ENDSCROLL:
        if (C_Gui_ToolTip* tip = mTable.options.isQuiet ? nullptr : mTable.GetToolTip())
            tip->HideTip();
        MoveThumb(*mVerticalBar, std::max(GetY(), 0));
        break;
    default: break;
    }
}

// "12 / 500" beside the mouse while the thumb is dragged.
void C_Gui_TabScroll::ShowRecordCounter()
{
    C_Gui_ToolTip* tip = mTable.options.isQuiet || mTable.GetTreeStamp() ? nullptr : mTable.GetToolTip();
    if (!tip)
        return;
    const C_Gui_TabRowPositions& positions = mTable.GetPositions();
    C_StringU text;
    // Hidden rows do not count: with 11 shown rows in front of the first scrolled one, this gives
    // 12.
    text.Format(u"<ct=0x0000b0>%i<ct=0x000000> / %i", positions.GetDisplayNumber(GetFirstScrolledRow()) + 1,
                positions.GetShownCount());
    CPoint place;
    GetCursorPos(&place);
    tip->ShowTipAt(text, place + CSize(ScaleWidgetSize(30), ScaleWidgetSize(2)));
}

void C_Gui_TabScroll::ScrollByColumn(bool right)
{
    if (right)
        mTable.GetHeader().ScrollRightOneColumn();
    else
        mTable.GetHeader().ScrollLeftOneColumn();
}

void C_Gui_TabScroll::OnHScroll(UINT code, UINT position, CWnd* bar)
{
    mTable.GetEdit().End(EditEnd::Scrolled);
    if (!mbHorizontalBar)
        return;
    C_Gui_TabHeader& header = mTable.GetHeader();
    const int32_t width = mTable.GetDataRect().Width();
    const bool right = code == SB_LINERIGHT || code == SB_PAGERIGHT;
    switch (code) {
    case SB_LINELEFT:
    case SB_LINERIGHT:
        if (mTable.options.scrollsByPixels[0])
            header.ScrollToX(header.GetScrollX() + (right ? kPixelStep : -kPixelStep));
        else
            ScrollByColumn(right);
        break;
    case SB_PAGELEFT:
    case SB_PAGERIGHT: {
        // Scrolls until the column at one end has come to the other.
        const int32_t first = header.GetFirstVisibleEntry();
        // Both are read before the loop changes them. With entries 3 to 8 in view, going right
        // stops at the latest once entry 7 is first, and going left once entry 3 is last. Each
        // step computes the positions again, as the conditions depend on them.
        const int32_t last = header.GetLastPaintedEntry();
        do {
            ScrollByColumn(right);
            header.ComputePaintPositions(width);
        } while (right ? header.HasMoreToTheRight() && header.GetFirstVisibleEntry() < last - 1
                       : header.IsScrolledPastFixed() && header.GetLastPaintedEntry() > first);
        break;
    }
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        // ScrollToX() would also move the thumb the user is holding, so only header and window are
        // updated here.
        ScrollHeaderTo(GetTrackPosition(*mHorizontalBar));
        header.ComputePaintPositions(width);
        mTable.Invalidate();
        mTable.UpdateWindow();
        break;
    default: break;
    }
    if (code != SB_THUMBTRACK && code != SB_THUMBPOSITION)
        AfterSidewaysScroll();
    if (mListener)
        mListener->OnScrollChanged(static_cast<int32_t>(code), static_cast<int32_t>(position), bar);
}

void C_Gui_TabScroll::OnWheel(int32_t delta)
{
    constexpr int32_t kNotch = 120;
    constexpr int32_t kLinesForNotch = 3;
    // A wheel may send less than a notch at a time, so the rest is kept: two turns of 60 make one
    // notch, and -300 gives two notches down with -60 left.
    mWheelRest += delta;
    for (; std::abs(mWheelRest) >= kNotch; mWheelRest -= mWheelRest > 0 ? kNotch : -kNotch) {
        // C_Gui_TabScroll::OnVScroll() takes the focus and asks the edited stamp only if it is
        // given a bar, so null leaves both out.
        for (int32_t i = 0; i < kLinesForNotch; ++i)
            mTable.OnVScroll(mWheelRest > 0 ? SB_LINEUP : SB_LINEDOWN, 0, nullptr);
    }
    mTable.UpdateWindow();
}

} // namespace client
