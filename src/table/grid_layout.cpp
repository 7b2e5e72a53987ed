// Where everything in a table stands, and which parts of it have to be painted again.
#include "table/column_groups.h"
#include "table/grid.h"

#include "forms/form.h"

#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

void C_Gui_Table::Invalidate(bool erase)
{
    if (!m_hWnd)
        return;
    CWnd::Invalidate(erase);
    // The painter is told whether everything or, as in InvalidatePart, only a piece has to be
    // painted.
    mPainter.OnInvalidated(true);
}

void C_Gui_Table::InvalidatePart(const CRect& rect)
{
    CRect visible;
    // What lies outside the data area is cut off, and a rectangle entirely outside it causes no
    // painting.
    if (!visible.IntersectRect(rect, mDataRect))
        return;
    InvalidateRect(&visible, FALSE);
    mPainter.OnInvalidated(false);
}

void C_Gui_Table::InvalidateCell(int32_t column, int32_t row)
{
    // The cell's rectangle is only meaningful with a current layout, so nothing is done without
    // one or while cells are being filled.
    if (IsUpToDate() && mFilling == 0)
        InvalidatePart(GetCellRect(column, row));
}

void C_Gui_Table::InvalidateRow(int32_t row)
{
    if (!IsRow(row))
        return;
    if (!IsUpToDate())
        return Invalidate();
    // Fixed rows do not scroll. For another row at position 300, with the data area starting at 20
    // and scrolled by 250, the top is 20 + 300 - 250 = 70; with a pitch of 18, the strip from 69
    // to 88 is painted.
    const int32_t shift = row <= mRowHeights.GetLastFixedRow() ? 0 : mScroll.GetY();
    const int32_t top = mDataRect.top + GetPositions().GetPosition(row) - shift;
    InvalidatePart({0, top - 1, mDataRect.right, top + GetPositions().GetPitch(row)}); // with the line above the row
}

void C_Gui_Table::NeedLayout()
{
    // Unlike UpdateLayout, this keeps the measured row heights and font heights and leaves the
    // work to the next RecalcLayout.
    mbLayoutValid = false;
    Invalidate();
}

void C_Gui_Table::UpdateLayout(bool now)
{
    mRowHeights.MeasureAll();
    mFontHeights.clear();
    mHeader.ForceLayout();
    // RecalcLayout returns at once while this flag is set, so it has to be cleared before the
    // call.
    mbLayoutValid = false;
    if (now)
        RecalcLayout();
    Invalidate();
}

void C_Gui_Table::SetTopBand(int32_t height)
{
    if (std::exchange(mTopBand, height) != height)
        UpdateLayout();
}

void C_Gui_Table::RecalcLayout()
{
    const CRect client = m_hWnd ? ClientRect() : CRect();
    // Without a window or with an empty one, the layout stays invalid, so it is made up for once
    // there is a size.
    if (mbLayoutValid || client.IsRectEmpty())
        return;
    // Set before the work starts, so that a nested call returns at once, while a NeedLayout on the
    // way still makes the layout invalid again.
    mbLayoutValid = true;
    for (const auto& column : mColumns)
        column->GetStamp().SyncInnerStamps();
    if (mRowHeights.IsAllDue())
        UpdateRowNumberWidth();

    // A provisional value, the whole window; ChooseBars sets the final one when the heights are
    // known.
    mDataRect = client;
    const std::vector<int32_t> formerWidths = mHeader.GetActualWidths();
    // Where few texts wrap, the bar may be the only reason why they need it, so they are measured without it first.
    const bool mayFit =
        DoWidthsCount() && GetPositions().GetShownCount() * mRowHeights.GetStandardHeight() <= client.Height();
    // If the rows might fit, no bar is assumed, even if one is showing; otherwise the present
    // state is. Example: 10 rows of 20 need 200, so in a window 300 high they are measured without
    // a bar.
    const bool hasBarBeside = mScroll.HasVerticalBar() && !mayFit;
    mHeader.Relayout(client.Width() - (hasBarBeside ? mScroll.GetVerticalBarWidth() : 0));
    if (mHeader.GetActualWidths() != formerWidths && DoWidthsCount())
        mRowHeights.MeasureAll();
    mRowHeights.Update();
    // A negative top row means that none has been chosen yet. The row heights must be up to date
    // before the first one is shown.
    if (mScroll.GetTopRow() < 0)
        mScroll.ShowFirstRow();
    const auto measureAgain = [&] {
        mRowHeights.MeasureAll();
        mRowHeights.Update();
    };
    if (mHeader.HasAutoSizeColumn() && mHeader.AutoSizeColumns() && DoWidthsCount())
        measureAgain();
    mDataRect = mScroll.ChooseBars(client);
    // The texts were measured for the assumed width. If the bar was decided otherwise, their line
    // breaks may differ.
    if (mScroll.HasVerticalBar() != hasBarBeside && DoWidthsCount())
        measureAgain();
    mScroll.PlaceBars();
    RepositionEditors();
    // The report waits for a timer, so the element does not react in the middle of a layout.
    // Setting the same timer again replaces it, so layouts in quick succession lead to one report.
    if (GetPositions().GetTotal() != mReportedHeight)
        SetTimer(kContentHeightTimer, 1);
}

// What the table shows now, such as a bar, must not count: the size that comes of this decides about it.
int32_t C_Gui_Table::MeasureHeightAt(int32_t width)
{
    // From here on the header has the trial width. The real layout has to be restored before
    // returning, since the table goes on working with it.
    mHeader.Relayout(width);
    if (DoWidthsCount())
        mRowHeights.MeasureAll();
    mRowHeights.Update();
    const int32_t bar = mScroll.IsTooWide(width) ? GetSystemMetrics(SM_CXVSCROLL) : 0;
    const int32_t height = mTopBand + mHeader.GetHeight() + bar + GetPositions().GetTotal();
    // The user may be dragging a column, so all columns get their real widths again at once.
    mHeader.ForceLayout();
    // This clears the flag that would make RecalcLayout return at once. RecalcLayout then compares
    // the trial widths with the real ones and measures wrapped rows again if they differ.
    NeedLayout();
    RecalcLayout();
    return height;
}

// Texts that wrap need more height when their column gets narrower.
bool C_Gui_Table::DoWidthsCount() const
{
    return options.textMode == S_GridOptions::kWordWrap || mRowHeights.HasVariableHeights();
}

void C_Gui_Table::RepositionEditors()
{
    mHeader.PlaceCaptionEditor();
    mEdit.Reposition();
}

void C_Gui_Table::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    // A minimized window has no size; the layout and the scroll position stay as they were.
    if (width <= 0 || height <= 0)
        return;
    const auto [column, row] = mGridSelection.GetPlace();
    // This must be asked before the flag is cleared, as it is about the old layout. A current row
    // that the user had scrolled out of view is not brought back by a change of size.
    const bool wasVisible = mbLayoutValid && GetRowScreenPosition(row) >= 0;
    mbLayoutValid = false;
    mHeader.ForceLayout();
    RecalcLayout();
    // While a field grows with the text that the user types, the tables around it do not scroll.
    if (wasVisible && !C_Client__Form::IsTablePositionKept())
        EnsureCellVisible(column, row);
    Invalidate();
}

bool C_Gui_Table::EnsureCellVisible(int32_t column, int32_t row)
{
    if (mGridSelection.IsWaiting()) // the release must find the same row under the mouse
        return false;
    // Scrolling to a cell needs current positions; this costs nothing if the layout is still
    // valid.
    RecalcLayout();
    return mScroll.ShowCell(column, row);
}

// --- Places ---------------------------------------------------------------------------------------------------------

int32_t C_Gui_Table::GetRowScreenPosition(int32_t row) const
{
    return FindRowY(row).value_or(-1);
}

std::optional<int32_t> C_Gui_Table::FindRowY(int32_t row) const
{
    const C_Gui_TabRowPositions& positions = GetPositions();
    // A pitch of 0 marks a hidden row, which has no place on the screen.
    if (!IsRow(row) || positions.GetPitch(row) == 0)
        return std::nullopt;
    const int32_t y = positions.GetPosition(row);
    if (row <= mRowHeights.GetLastFixedRow())
        return mDataRect.top + y;
    const int32_t onScreen = y - mScroll.GetY();
    // A row counts as visible if some of it shows below the fixed rows. With 20 of fixed height
    // and a pitch of 18, a row at 10 reaches 28 and is visible; at 0 it ends at 18 and is covered.
    const bool isVisible =
        onScreen + positions.GetPitch(row) > mRowHeights.GetFixedHeight() && onScreen < mDataRect.Height();
    return isVisible ? std::optional(mDataRect.top + onScreen) : std::nullopt;
}

CRect C_Gui_Table::GetColumnRect(int32_t column) const
{
    // The columns of a group share the place of its first one. A column without a painted position
    // gives an empty rectangle.
    const C_Gui_TabHeaderInfo* entry = mHeader.GetEntry(FindGroupStart(*this, column));
    if (!entry || !entry->paintedX)
        return {};
    return CRect(*entry->paintedX, mDataRect.top, *entry->paintedX + entry->GetWidth(), mDataRect.bottom);
}

CRect C_Gui_Table::GetCellRect(int32_t column, int32_t row) const
{
    CRect rect = GetColumnRect(column);
    const std::optional<int32_t> y = FindRowY(row);
    if (rect.IsRectEmpty() || !y)
        return {};
    rect.top = *y;
    // The pitch includes the line below the row, which is not part of the cell: from 70, a pitch
    // of 18 and a line of 1 give a bottom of 87.
    rect.bottom = *y + GetPositions().GetPitch(row) - GetLineHeight();
    return mHeader.GetEntry(column)->IsInGroup() ? PlaceInGroup(*this, column, row, rect) : rect;
}

int32_t C_Gui_Table::ColumnFromPoint(const CPoint& point) const
{
    const int32_t column = mHeader.ColumnFromX(point.x);
    const int32_t row = RowFromY(point.y);
    // The columns of a group can lie at the same x, so each member is tried until one contains the
    // point. A point on a line between cells belongs to none and gets the column found by x.
    int32_t each = column;
    do
        if (GetCellRect(each, row).PtInRect(point))
            return each;
    while (GetColumn(++each) && GetColumn(each)->GetEntry().isGroupMember);
    return column;
}

int32_t C_Gui_Table::RowFromY(int32_t y, int32_t* percent) const
{
    const C_Gui_TabRowPositions& positions = GetPositions();
    y -= mDataRect.top;
    // The reverse of FindRowY: only below the fixed rows is the scroll position added. With the
    // data area at 20 and scrolled by 250, y = 70 becomes 50 and then 300.
    if (y >= mRowHeights.GetFixedHeight())
        y += mScroll.GetY();
    const int32_t row = positions.RowAt(y);
    if (percent) {
        // The percentage tells how far down in the row the point is: 309 in a row at 300 with a
        // pitch of 18 gives 900 / 18 = 50. It is -100 if there is no row.
        const int32_t height = row < 0 ? 0 : positions.GetPitch(row);
        *percent = row < 0 ? -100 : (y - positions.GetPosition(row)) * 100 / std::max(height, 1);
    }
    return row;
}

} // namespace client
