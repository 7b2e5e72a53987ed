// Scrolling by bars, wheel and program, and bringing a cell into view.
#include "table/grid.h"

#include "base/process/input_state.h"
#include "gui/lengths.h"
#include "gui/monitors.h"
#include "gui/tooltip.h"

#include <algorithm>

namespace client {

namespace {

// One line step when scrolling by pixels. A page step leaves twice this much of the old page in
// view.
constexpr WidgetLength kPixelStep{5};

} // namespace

// Returns the first row of the page that ends with this row.
int32_t C_Gui_Table::TopRowForLastRow(int32_t row) const
{
    // Both tests are needed, as the positions may cover fewer rows than the table has, and the
    // position of row + 1 is read below.
    if (!IsRow(row) || mPositions.GetCount() <= row)
        return 0;
    // The page ends at the row's lower edge without its line. With a pitch of 21, a line of 1 and
    // a visible height of 100, row 9 ends at 209, so the page is looked for from 109 on.
    const int32_t end = mPositions.GetPosition(row + 1) - GetLineHeight();
    const int32_t first = mPositions.FirstRowFrom(std::max(end - GetVisibleHeight(), 0));
    // The page starts below the fixed rows and no later than the row itself, even if that row is
    // higher than the page. The inner min keeps the lower limit from exceeding the upper one,
    // which std::clamp does not allow.
    return std::clamp(first, std::min(mLastFixedRow + 1, row), row);
}

int32_t C_Gui_Table::GetLastVisibleRow() const
{
    const int32_t first = GetFirstScrolledRow();
    if (first < 0)
        return -1;
    const int32_t end = GetScrollY() + mDataRect.Height() - 1;
    // If the rows end above the lower edge, the last row that is not hidden counts. Otherwise it
    // is the row under the lowest visible pixel, which may be cut off.
    return end >= mPositions.GetTotal() ? mPositions.PrevShown(GetRowCount()) : mPositions.RowAt(std::max(end, 0));
}

// Moves the pixels already painted instead of painting them again. Returns false if that is not
// possible, and the caller must then invalidate the table.
bool C_Gui_Table::MoveRowPixels(int32_t dy)
{
    CRect rows = mDataRect;
    rows.top += GetFixedHeight();
    // Borders reach over row edges, and editors and embedded windows have places of their own, so
    // moved pixels would not match them. A move by the whole height or more leaves nothing to
    // reuse.
    if (!mbRedraw || !m_hWnd || !mbLayoutValid || GetEditorWindow() || mbShowsBorders || !mEmbeddedWindows.empty() ||
        std::abs(dy) >= rows.Height())
        return false;
    // Passed as both the moved area and the clip, so the fixed rows stay as they are. Windows
    // invalidates the strip that is uncovered.
    ScrollWindow(0, dy, &rows, &rows);
    return true;
}

void C_Gui_Table::ShowFromRow(int32_t topRow, int32_t offset, bool updateBar)
{
    // Taken before the members change, because the distance to move is the former position minus
    // the new one: from 0 to 21 the rows move by -21, that is upwards.
    const int32_t formerY = GetScrollY();
    mTopRow = topRow;
    mTopRowOffset = offset;
    if (updateBar)
        SetVertScrollPos(GetScrollY());
    // Must come before MoveRowPixels, which refuses while the layout is invalid, so the whole
    // table is painted with the new width.
    if (mHeader.HasAutoSizeColumn()) // the width of such a column depends on the visible rows
        mbLayoutValid = false;
    if (!MoveRowPixels(formerY - GetScrollY()))
        Invalidate();
}

void C_Gui_Table::ScrollRowsTo(int32_t firstRow, int32_t offset, bool updateBar)
{
    // mTopRow counts from the first row below the fixed ones. With two fixed rows mLastFixedRow is
    // 1, and row 5 gives 3.
    const int32_t topRow = std::max(firstRow - (mLastFixedRow + 1), 0);
    if (topRow == mTopRow && offset == mTopRowOffset)
        return;
    ShowFromRow(topRow, offset, updateBar);
    // The editors are placed only after the new top row is set, and listeners hear of it last.
    RepositionEditors();
    OnTopRowChanged(mTopRow);
}

void C_Gui_Table::SetTopRow(int32_t row, bool updateBar, int32_t offset)
{
    if (!IsRow(row))
        return;
    // With delegated scrolling the table itself stays where it is, and only OnTopRowChanged tells
    // of the wish. The row is taken as mTopRow as it stands, without subtracting the fixed rows as
    // ScrollRowsTo does.
    if (!options.delegatesScrolling)
        ShowFromRow(row, offset, updateBar);
    OnTopRowChanged(row);
}

void C_Gui_Table::ClampTopRow()
{
    // Scrolls back if the table stands further down than its last full page, for example after a
    // tree node was closed.
    const int32_t last = TopRowForLastRow(GetRowCount() - 1);
    if (!options.scrollsByPixels[1] && GetFirstScrolledRow() > last)
        ScrollRowsTo(last, 0, true);
    else if (options.scrollsByPixels[1] && GetScrollY() > GetLastScrollY())
        ScrollTo(true, GetLastScrollY(), true);
}

void C_Gui_Table::ScrollTo(bool vertical, int32_t position, bool updateBar)
{
    if (!vertical) {
        if (options.scrollsByPixels[0])
            mHeader.ScrollToX(position);
        else
            mHeader.ScrollToColumnAtX(position);
        AfterSidewaysScroll();
        return;
    }
    if (options.delegatesScrolling)
        return;
    // Scroll positions begin below the fixed rows, row positions at the first row. With two fixed
    // rows and a pitch of 21, position 50 becomes 92, which is row 4 with an offset of 8. With a
    // line of 1 the middle is at 10, so row 4 stays on top; position 55 has an offset of 13 and
    // gives row 5.
    position = std::clamp(position, 0, GetLastScrollY()) + GetFixedHeight();
    int32_t row = std::max(mPositions.RowAt(position), 0);
    const int32_t offset = position - mPositions.GetPosition(row);
    if (options.scrollsByPixels[1]) {
        ScrollRowsTo(row, offset, updateBar);
        return;
    }
    // The table scrolls by whole rows, to the first one whose middle has not been passed yet.
    if (offset > (mPositions.GetPitch(row) - GetLineHeight()) / 2 && mPositions.NextShown(row) >= 0)
        row = mPositions.NextShown(row);
    // The limit keeps the last page full instead of leaving empty space below the last row.
    ScrollRowsTo(std::min(row, TopRowForLastRow(GetRowCount() - 1)), 0, updateBar);
}

void C_Gui_Table::ScrollToColumn(int32_t column, int32_t extra)
{
    // The column's left edge, moved by extra, comes to stand right beside the fixed columns.
    const int32_t x = mHeader.GetColumnX(column) + extra - mHeader.GetFixedWidth();
    ScrollTo(false, x, true);
    OnLeftColumnChanged(column);
}

bool C_Gui_Table::ScrollRowUp()
{
    const int32_t row = mPositions.PrevShown(GetFirstScrolledRow());
    // Also covers -1, when there is no shown row above.
    if (row <= mLastFixedRow)
        return false;
    ScrollRowsTo(row, 0, true);
    return true;
}

bool C_Gui_Table::ScrollRowDown()
{
    const int32_t row = mPositions.NextShown(GetFirstScrolledRow());
    if (row < 0 || row > TopRowForLastRow(GetRowCount() - 1))
        return false;
    ScrollRowsTo(row, 0, true);
    return true;
}

void C_Gui_Table::SetHorzScrollPos(int32_t x)
{
    if (!mHorizontalBar)
        return;
    SCROLLINFO info;
    // Only the position is set, so the bar keeps its range and page size.
    info.fMask = SIF_POS;
    // The inner max keeps the upper limit from going below 0 when the columns are narrower than
    // the data area.
    info.nPos = std::clamp(x, 0, std::max(mHeader.GetTotalWidth() - mDataRect.Width(), 0));
    mHorizontalBar->SetScrollInfo(SB_CTL, &info);
    OnLeftColumnChanged(mHeader.GetFirstVisibleEntry());
}

bool C_Gui_Table::SetVertScrollPos(int32_t y)
{
    if (!mVerticalBar)
        return false;
    SCROLLINFO info;
    info.fMask = SIF_POS;
    info.nPos = std::max(y, 0);
    mVerticalBar->SetScrollInfo(SB_CTL, &info);
    return true;
}

void C_Gui_Table::AfterSidewaysScroll()
{
    // The new paint positions must be there before the editors are placed and the table is
    // painted.
    mHeader.ComputePaintPositions(mDataRect.Width());
    SetHorzScrollPos(mHeader.GetScrollX());
    RepositionEditors();
    Invalidate();
}

void C_Gui_Table::SetScrollState(int32_t horzPos, int32_t vertPos, int32_t firstColumn, int32_t headerOffset,
                                 int32_t topRow, int32_t topRowOffset)
{
    // The scroll calls limit their positions by the layout, so it must be up to date first.
    RecalcLayout();
    ScrollTo(false, horzPos, true);
    ScrollTo(true, vertPos, true);
    // Sets column and offset exactly, after the pixel position above has only come near them. The
    // same holds for the top row below, unless one of its values is -1.
    mHeader.SetScrollState(firstColumn, headerOffset);
    AfterSidewaysScroll();
    if (topRow != -1 && topRowOffset != -1)
        SetTopRow(topRow, true, topRowOffset);
    if (mHeaderListener)
        mHeaderListener->OnHeaderChanged(false, false, false);
}

bool C_Gui_Table::EnsureCellVisible(int32_t column, int32_t row)
{
    if (mGridSelection.IsWaiting()) // the release must find the same row under the mouse
        return false;
    RecalcLayout();
    const int32_t formerTop = mTopRow;
    const int32_t formerOffset = mTopRowOffset;
    // Fixed rows are in view anyway, and a hidden row has a pitch of 0 and no place to scroll to.
    if (row > mLastFixedRow && IsRow(row) && mPositions.GetPitch(row) > 0 && !options.delegatesScrolling) {
        // Both edges are measured like GetScrollY, from the end of the fixed rows. A row above the
        // view becomes the first, one below it the last, and one that is wholly visible does not
        // move.
        const int32_t top = mPositions.GetPosition(row) - GetFixedHeight();
        const int32_t bottom = mPositions.GetPosition(row + 1) - GetLineHeight() - GetFixedHeight();
        if (top < GetScrollY())
            ScrollRowsTo(row, 0, true);
        else if (bottom > GetScrollY() + GetVisibleHeight())
            ScrollRowsTo(TopRowForLastRow(row), 0, true);
    }
    bool scrolled = mTopRow != formerTop || mTopRowOffset != formerOffset;
    // An unknown column, such as -1, skips the sideways part. For a column in a group the start of
    // the group is brought into view.
    if (GetColumn(column) && mHeader.EnsureColumnVisible(FindGroupStart(column))) {
        AfterSidewaysScroll();
        scrolled = true;
    }
    return scrolled;
}

// --- Messages -------------------------------------------------------------------------------------------------------

void C_Gui_Table::ScrollByLine(bool down)
{
    // The wheel comes through here too, so Alt with the wheel scrolls by columns.
    if (IsAltDown()) {
        if (down)
            mHeader.ScrollRightOneColumn();
        else
            mHeader.ScrollLeftOneColumn();
        AfterSidewaysScroll();
    } else if (options.scrollsByPixels[1]) {
        ScrollTo(true, GetScrollY() + (down ? kPixelStep : -kPixelStep), true);
    } else if (down) {
        ScrollRowDown();
    } else {
        ScrollRowUp();
    }
}

// The row that was last becomes the first, and the other way round.
void C_Gui_Table::ScrollByPage(bool down)
{
    if (options.scrollsByPixels[1]) {
        // Goes a little less than a page, so that some of the old one stays in view, but at least
        // one step in a very low table. With a step of 5 and a visible height of 300 it is 290.
        const int32_t step = std::max<int32_t>(kPixelStep, GetVisibleHeight() - 2 * kPixelStep);
        ScrollTo(true, GetScrollY() + (down ? step : -step), true);
        return;
    }
    const int32_t first = GetFirstScrolledRow();
    if (first < 0)
        return;
    if (down) {
        // The row before the last visible one comes to the top: with rows 10 to 20 in view it is
        // 19. If hardly more than one row fits, the next shown row is taken, so that the table
        // still moves on.
        const int32_t next = std::max(GetLastVisibleRow() - 1, mPositions.NextShown(first));
        ScrollRowsTo(std::min(next, TopRowForLastRow(GetRowCount() - 1)), 0, true);
    } else {
        // The first row becomes the last of the new page. If it fills a page alone, page equals
        // first and the table goes up by one shown row, but not into the fixed ones.
        const int32_t page = TopRowForLastRow(first);
        ScrollRowsTo(page < first ? page : std::max(mPositions.PrevShown(first), mLastFixedRow + 1), 0, true);
    }
}

// Scrolling ends the edit of a cell, as its editor would stand over another row.
void C_Gui_Table::OnVScroll(UINT code, UINT position, CWnd* bar)
{
    // The stamp of the open editor is asked first. If it takes the message, the edit goes on and
    // the table does not scroll.
    if (bar && mEdit.GetStamp() && mEdit.GetStamp()->OnEditorScrolled(code, *bar))
        return;
    EndCellEdit(EditEnd::Scrolled);
    // The wheel passes no bar, so it scrolls without taking the focus.
    if (options.isInteractive && bar)
        SetFocus();
    // The listener hears of it before the return below, so it can do the scrolling when that is
    // delegated.
    if (mScrollListener)
        mScrollListener->OnVerticalScroll(static_cast<int32_t>(code), static_cast<int32_t>(position), bar);
    if (options.delegatesScrolling || !mbVerticalBar)
        return;
    switch (code) {
    case SB_LINEUP:
    case SB_LINEDOWN: ScrollByLine(code == SB_LINEDOWN); break;
    case SB_PAGEUP:
    case SB_PAGEDOWN: ScrollByPage(code == SB_PAGEDOWN); break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: {
        SCROLLINFO info;
        // The position in the message has only 16 bits, while the bar gives the thumb's place in
        // 32. A table with many rows goes beyond 65535 pixels.
        info.fMask = SIF_TRACKPOS;
        mVerticalBar->GetScrollInfo(SB_CTL, &info);
        // The bar is not updated, as that would pull the thumb away from the mouse.
        ScrollTo(true, info.nTrackPos, false);
        UpdateWindow();
        ShowRecordCounter();
        break;
    }
    case SB_ENDSCROLL:
        if (C_Gui_ToolTip* tip = options.isQuiet ? nullptr : GetToolTip())
            tip->HideTip();
        // Scrolling by whole rows may have stopped beside the place where the thumb was released,
        // so the bar is now set to the real position.
        SetVertScrollPos(GetScrollY());
        break;
    default: break;
    }
}

// "12 / 500" beside the mouse while the thumb is dragged.
void C_Gui_Table::ShowRecordCounter()
{
    C_Gui_ToolTip* tip = options.isQuiet || mTreeStamp ? nullptr : GetToolTip();
    if (!tip)
        return;
    C_StringU text;
    // Display numbers start at 0, the counter at 1. Hidden rows are not counted in the total.
    text.Format(u"<ct=0x0000b0>%i<ct=0x000000> / %i", mPositions.GetDisplayNumber(GetFirstScrolledRow()) + 1,
                mPositions.GetShownCount());
    CPoint place;
    GetCursorPos(&place);
    tip->ShowTipAt(text, place + CSize(ScaleWidgetSize(30), ScaleWidgetSize(2)));
}

void C_Gui_Table::OnHScroll(UINT code, UINT position, CWnd* bar)
{
    EndCellEdit(EditEnd::Scrolled);
    if (!mbHorizontalBar)
        return;
    const int32_t x = mHeader.GetScrollX();
    const bool right = code == SB_LINERIGHT || code == SB_PAGERIGHT;
    switch (code) {
    case SB_LINELEFT:
    case SB_LINERIGHT:
        if (options.scrollsByPixels[0])
            mHeader.ScrollToX(x + (right ? kPixelStep : -kPixelStep));
        else if (right)
            mHeader.ScrollRightOneColumn();
        else
            mHeader.ScrollLeftOneColumn();
        break;
    case SB_PAGELEFT:
    case SB_PAGERIGHT: {
        // Scrolls until the column at one end has come to the other.
        const int32_t first = mHeader.GetFirstVisibleEntry();
        const int32_t last = mHeader.GetLastPaintedEntry();
        // Moves by at least one column, even if a single one fills the view. Paging right with
        // columns 3 to 9 in view ends when column 8 is the first, or when nothing more lies to the
        // right.
        do {
            if (right)
                mHeader.ScrollRightOneColumn();
            else
                mHeader.ScrollLeftOneColumn();
            // The loop condition reads the first and last entry, so the paint positions must
            // follow each step.
            mHeader.ComputePaintPositions(mDataRect.Width());
        } while (right ? mHeader.HasMoreToTheRight() && mHeader.GetFirstVisibleEntry() < last - 1
                       : mHeader.IsScrolledPastFixed() && mHeader.GetLastPaintedEntry() > first);
        break;
    }
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: {
        SCROLLINFO info;
        info.fMask = SIF_TRACKPOS;
        mHorizontalBar->GetScrollInfo(SB_CTL, &info);
        if (options.scrollsByPixels[0])
            mHeader.ScrollToX(info.nTrackPos);
        else
            mHeader.ScrollToColumnAtX(info.nTrackPos);
        // Does the part of AfterSidewaysScroll that leaves the bar alone, since the thumb is still
        // held. The end of the drag arrives with another code and then sets the bar.
        mHeader.ComputePaintPositions(mDataRect.Width());
        Invalidate();
        UpdateWindow();
        break;
    }
    default: break;
    }
    if (code != SB_THUMBTRACK && code != SB_THUMBPOSITION)
        AfterSidewaysScroll();
    if (mScrollListener)
        mScrollListener->OnScrollChanged(static_cast<int32_t>(code), static_cast<int32_t>(position), bar);
}

BOOL C_Gui_Table::OnMouseWheel(UINT, SHORT delta, CPoint)
{
    constexpr int32_t kNotch = 120;
    constexpr int32_t kLinesForNotch = 3;
    if (!mbVerticalBar)
        return static_cast<BOOL>(Default()); // what lies around the table may scroll
    // Fine wheels send parts of a notch, which add up here: three times 40 makes one notch. A
    // delta of -300 scrolls two notches down and leaves -60 for the next message.
    mWheelRest += delta;
    for (; std::abs(mWheelRest) >= kNotch; mWheelRest -= mWheelRest > 0 ? kNotch : -kNotch) {
        for (int32_t i = 0; i < kLinesForNotch; ++i)
            OnVScroll(mWheelRest > 0 ? SB_LINEUP : SB_LINEDOWN, 0, nullptr);
    }
    // Painted once after all the lines, not after each of them.
    UpdateWindow();
    return TRUE;
}

} // namespace client
