// Paints the table, always only the part that the window asks for.
#include "table/grid.h"

#include "graphics/drawing/frames.h"
#include "gui/thread_resources.h"

#include <algorithm>

namespace client {

namespace {

// Columns that scroll never paint over those that stay.
class ClippedColumn
{
public:
    // Holds for one scope: the destructor brings back the clip region that was there before. The
    // rectangle is intersected with that region, so it can only narrow it, and nested objects
    // narrow it further.
    ClippedColumn(HDC dc, const CRect& rect)
        : mDC(dc)
    {
        // Saved before the clip is narrowed, since RestoreDC with -1 goes back to the latest saved
        // state. Whatever else is set in the device context during the scope is undone with it.
        SaveDC(dc);
        IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
    }
    ~ClippedColumn() { RestoreDC(mDC, -1); }
    // A copy would restore a second time and so take away a state that an outer scope has saved.
    ClippedColumn(const ClippedColumn&) = delete;
    ClippedColumn& operator=(const ClippedColumn&) = delete;

private:
    const HDC mDC;
};

} // namespace

void C_Gui_Table::OnPaint()
{
    // Beginning to paint validates the update region, so an Invalidate during DrawTable leads to
    // another paint message instead of being lost.
    CPaintDC dc(this);
    DrawTable(dc);
}

void C_Gui_Table::DrawTable(HDC dc)
{
    // Read before RecalcLayout, so that OnPainted learns whether the layout was invalid when this
    // painting began.
    const bool layoutChanged = !mbLayoutValid;
    RecalcLayout();
    PaintParts(dc);
    // Must follow PaintParts, which empties mEmbeddedWindows and collects it anew when the whole
    // data area is painted.
    mFixedAreas.Update(!mEmbeddedWindows.empty());
    GetHostedElements().OnPainted(layoutChanged);
}

void C_Gui_Table::PaintParts(HDC dc)
{
    CRect clip;
    GetClipBox(dc, &clip);
    if (clip.top < mDataRect.top) {
        if (mTopBand > 0)
            FillSolid(dc, 0, 0, ClientRect().right, mTopBand, GetFrameColor());
        mHeader.Paint(dc, mDataRect.right);
    }

    CRect data;
    if (data.IntersectRect(clip, mDataRect)) {
        std::unordered_set<HWND> former;
        // The exchange stands first so that the flag is cleared even when the clip covers the
        // whole data area anyway. A clip that only touches the header leaves the flag set for the
        // next painting.
        const bool isWhole = std::exchange(mbAllIsDue, false) || data == mDataRect;
        if (isWhole) {
            data = mDataRect;
            // The set starts empty and the windows shown before move to former. Those not in the
            // new set after both passes belong to no visible cell and are hidden below. This works
            // only for a whole painting, since a partial one does not visit all visible cells.
            std::swap(former, mEmbeddedWindows);
            // PaintColumnLines sets this again at the first visible cell that has borders.
            mbShowsBorders = false;
        }
        for (int32_t column = 0; column < GetColumnCount(); ++column)
            PaintColumn(dc, column, data);
        // A pass of its own after all the cells, or a column painted later would cover the borders
        // that reach into it from its neighbour.
        for (int32_t column = 0; column < GetColumnCount(); ++column)
            PaintColumnLines(dc, column, data);
        for (const HWND window : former) {
            if (mEmbeddedWindows.contains(window))
                continue;
            const HWND focus = platform::GetFocus();
            if (focus && (focus == window || platform::IsChild(window, focus)))
                SetFocus(); // the user must not type into a hidden element
            platform::ShowWindow(window, SW_HIDE);
        }
    }
    PaintBeside(dc);
}

// Fixed rows come last, because they cover a row that is half scrolled away.
template <class Visit> void C_Gui_Table::ForEachVisibleRow(int32_t top, int32_t bottom, Visit visit) const
{
    const int32_t fixedEnd = mDataRect.top + GetFixedHeight();
    // Turns a position in the rows into a y in the window. With the data area at 40 and a scroll
    // position of 100 the shift is -60, so a row at position 120 stands at y = 60.
    const int32_t shift = mDataRect.top - GetScrollY();
    // Starts no higher than the end of the fixed rows, as nothing that scrolls can be seen above
    // it.
    int32_t row = mPositions.RowAt(std::max(top, fixedEnd) - shift);
    for (; row >= 0; row = mPositions.NextShown(row)) {
        const int32_t y = mPositions.GetPosition(row) + shift;
        if (y >= bottom)
            break;
        visit(row, y);
    }
    // Fixed rows are placed without the scroll position. They are not tested against top, so visit
    // may get one above the wanted part, and the clip region must keep it from showing.
    for (row = mPositions.NextShown(-1); row >= 0 && row <= mLastFixedRow; row = mPositions.NextShown(row)) {
        if (const int32_t y = mDataRect.top + mPositions.GetPosition(row); y < bottom)
            visit(row, y);
    }
}

void C_Gui_Table::PaintColumn(HDC dc, int32_t column, const CRect& clip)
{
    const CRect rect = GetColumnRect(column);
    const int32_t line = options.hasColumnLines ? 1 : 0;
    const int32_t left = mHeader.IsScrollingColumn(column) ? mHeader.GetFixedWidth() : 0;
    // For a scrolling column the part under the fixed columns is cut off. With a fixed width of
    // 80, a column from 50 to 150 and a line, only 80 to 151 is painted.
    const CRect visible(std::max<int>({rect.left, left, clip.left}), clip.top,
                        std::min<int>(rect.right + line, clip.right), clip.bottom);
    // A column that the user has dragged to width 0 still has its line.
    if ((rect.IsRectEmpty() && !mHeader.HasLineAlone(column)) || visible.IsRectEmpty())
        return;
    const ClippedColumn clipped(dc, visible);
    C_Gui_TabColumn& painted = *GetColumn(column);
    C_Gui_TabStamp& stamp = painted.GetStamp();
    const COLORREF usualLine = column == 0 && HasBorderLine() ? colours.border : colours.line;
    const COLORREF rowLine = stamp.rowLineColour == kDefaultColour ? usualLine : stamp.rowLineColour;
    const COLORREF columnLine = stamp.columnLineColour == kDefaultColour ? usualLine : stamp.columnLineColour;

    S_CellPaint paint;
    paint.dc = dc;
    paint.focused = HasFocus();
    const bool grouped = IsInGroup(column);
    int32_t end = mDataRect.top;
    ForEachVisibleRow(clip.top, clip.bottom, [&](int32_t row, int32_t y) {
        const int32_t pitch = mPositions.GetPitch(row);
        // The cell leaves room for the row line. With y = 100, a pitch of 21 and a line height of
        // 1 it reaches from 100 to 120, and the line is drawn at 120.
        paint.rect = CRect(rect.left, y, rect.right, y + pitch - GetLineHeight());
        paint.alternate = mPositions.GetDisplayNumber(row) & 1;
        if (grouped)
            paint.rect = PlaceInGroup(column, row, paint.rect);
        // Leaves only this row, without line or fill. In a column of width 0 every rectangle is
        // empty, so there the row goes on and the column line is still drawn.
        if (paint.rect.IsRectEmpty() && rect.Width() > 0)
            return;
        C_Gui_TabField* cell = painted.GetField(row);
        // Comes before the column line, which may read paint.background.
        stamp.GetStampForField(cell).PaintCell(paint, cell);
        if (options.hasRowLines)
            FillSolid(dc, rect.left, y + pitch - 1, rect.Width() + line, 1, rowLine);
        // A line in the column's background colour must not be seen, so it takes the colour that the cell really has.
        if (line)
            FillSolid(dc, rect.right, y, 1, pitch - GetLineHeight(),
                      columnLine == stamp.backColour ? paint.background : columnLine);
        // The maximum is needed because the fixed rows are visited last although they stand
        // highest. A plain assignment would set the end back to them, and the fill below would
        // cover the rows already painted.
        end = std::max(end, y + pitch);
    });
    // No row was visited, for example because the clip lies below the last one, so the end is
    // computed. With the data area at 40, a total of 300 and a scroll position of 100 it is 240.
    if (end == mDataRect.top && GetRowCount() > 0)
        end = std::min<int>(mDataRect.top + mPositions.GetTotal() - GetScrollY(), mDataRect.bottom);
    if (end < clip.bottom && !painted.GetEntry().isGroupMember) {
        PaintBelowRows(dc, stamp, CRect(rect.left, end, rect.right, mDataRect.bottom));
        if (line)
            FillSolid(dc, rect.right, end, 1, mDataRect.bottom - end, columnLine);
    }
}

void C_Gui_Table::PaintBelowRows(HDC dc, C_Gui_TabStamp& stamp, const CRect& rect)
{
    COLORREF colour = stamp.backColour;
    // Without fillsColumns the area looks the same under all columns: the default style's colour
    // if it is a plain one, otherwise the table's background.
    if (!options.fillsColumns)
        colour = IsPlainRgb(mDefaultStyle.backColour) ? mDefaultStyle.backColour : colours.background;
    FillSolid(dc, rect, colour);
}

// Borders of single cells, which lie over the lines and may reach into the neighbours.
void C_Gui_Table::PaintColumnLines(HDC dc, int32_t column, const CRect& clip)
{
    const CRect rect = GetColumnRect(column);
    if (rect.IsRectEmpty() || rect.left > clip.right || rect.right < clip.left)
        return;
    const C_Gui_TabColumn& painted = *GetColumn(column);
    constexpr int32_t kReach = 128; // half of the widest border
    // The range is widened on both sides because a row outside the clip may have a border that
    // reaches into it.
    const int32_t end = std::min<int>(clip.bottom + kReach, mDataRect.bottom);
    ForEachVisibleRow(clip.top - kReach, end, [&](int32_t row, int32_t y) {
        const C_Gui_TabField* cell = painted.FindField(row);
        if (!cell || !cell->GetStyle() || !cell->GetStyle()->borders)
            return;
        // The exchange makes this happen once: the flag stays set until the next whole painting,
        // which has clip equal to mDataRect and so does not invalidate again. While it is set,
        // MoveRowPixels refuses to move pixels.
        if (!std::exchange(mbShowsBorders, true) && clip != mDataRect)
            Invalidate(); // a border reaches into rows that stay as they are
        // Only after sideways scrolling can the column lie under the fixed ones. Otherwise its
        // left border may reach over their edge.
        const bool mayLieUnderOthers = mHeader.IsScrollingColumn(column) && mHeader.GetScrollX() > 0;
        const int32_t left = mayLieUnderOthers ? mHeader.GetFixedWidth() : 0;
        const ClippedColumn clipped(dc, CRect(left, mDataRect.top - 1, mDataRect.right, mDataRect.bottom));
        painted.GetStamp().PaintCellBorders(
            dc, CRect(rect.left, y, rect.right, y + mPositions.GetPitch(row) - GetLineHeight()), *cell);
    });
}

// Fills the area without columns and the corners beside the bars.
void C_Gui_Table::PaintBeside(HDC dc)
{
    const CRect client = ClientRect();
    const C_Gui_TabHeaderInfo* last = nullptr;
    for (int32_t i = 0; i < mHeader.GetEntryCount(); ++i) {
        const C_Gui_TabHeaderInfo* entry = mHeader.GetEntry(i);
        if (entry->paintedX && entry->GetWidth() > 0)
            last = entry;
    }
    const int32_t line = options.hasColumnLines ? 1 : 0;
    // Begins behind the last painted column and its line, or at the left edge if no column is
    // painted.
    const int32_t end = last ? *last->paintedX + last->GetWidth() + line : mDataRect.left;
    if (end < mDataRect.right)
        FillSolid(dc, CRect(end, mDataRect.top, mDataRect.right, mDataRect.bottom), colours.background);

    const COLORREF frame = GetFrameColor();
    if (mbHorizontalBar)
        FillSolid(dc, mDataRect.left, mDataRect.bottom, mHeader.GetFixedWidth(), client.bottom - mDataRect.bottom,
                  frame);
    if (mbVerticalBar)
        FillSolid(dc, mDataRect.right, mTopBand, client.right - mDataRect.right,
                  mDataRect.top + GetFixedHeight() - mTopBand, frame);
    if (mbVerticalBar && mbHorizontalBar)
        FillSolid(dc, CRect(mDataRect.right, mDataRect.bottom, client.right, client.bottom), frame);

    // Drawn last, so that the marker at the right edge of the drop entry lies over cells and
    // header. It runs from the top band down to the end of the data area.
    if (const C_Gui_TabHeaderInfo* drop = mHeader.GetEntry(mHeader.GetDropEntry()); drop && drop->paintedX)
        FillSolid(dc, *drop->paintedX + drop->GetWidth() - 1, mTopBand, ScaleWidgetSize(3), mDataRect.bottom - mTopBand,
                  colours.dropMarker);
}

void C_Gui_Table::OnNcPaint()
{
    // The base class draws the frame unless the window has a border and a colour of its own is set
    // for it.
    if (!(GetStyle() & WS_BORDER) || colours.border == kDefaultColour) {
        CWnd::OnNcPaint();
        return;
    }
    CWindowDC dc(this);
    CRect rect = WindowRect();
    // A window DC has its origin at the window's corner, so the rectangle must start at 0, 0 and
    // not at its place on the screen.
    rect.MoveToXY(0, 0);
    DrawRectFrameFromRect(dc, rect, colours.border);
}

} // namespace client
