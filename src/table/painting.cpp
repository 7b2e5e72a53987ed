/*
 * Paints the captions, then the cells column by column, then the borders of single cells over
 * them, and last the areas beside the columns and bars. Elements of the form are placed while rows
 * are painted, and a full paint hides those that it did not place again. Two flags outlive a
 * paint: mbAllIsDue widens the next one to all rows, and mbShowsBorders keeps scrolling from
 * moving painted rows. The order matters, as later steps draw over earlier ones.
 */
#include "table/painting.h"

#include "table/column_groups.h"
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
    ClippedColumn(HDC dc, const CRect& rect)
        : mDC(dc)
    {
        // The clip is intersected, not replaced, so the part that the window asked for still
        // limits the painting.
        SaveDC(dc);
        IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
    }
    // -1 takes back the latest SaveDC, so these objects must end in the reverse order of their
    // creation, as scopes do. Other changes to the DC since then are undone as well.
    ~ClippedColumn() { RestoreDC(mDC, -1); }
    // A copy would restore the DC a second time and take back a state that someone else saved.
    ClippedColumn(const ClippedColumn&) = delete;
    ClippedColumn& operator=(const ClippedColumn&) = delete;

private:
    const HDC mDC;
};

} // namespace

void C_Gui_TabPainter::OnInvalidated(bool all)
{
    // A request for everything stays until PaintRows has served it; a later, partial one must not
    // clear it.
    mbAllIsDue |= all;
    mFixedAreas.RedrawAll();
}

bool C_Gui_TabPainter::MoveRows(int32_t dy)
{
    // Fixed rows stay in place, so only the area below them moves.
    CRect rows = mTable.GetDataRect();
    rows.top += mTable.GetRowHeights().GetFixedHeight();
    // Moving pixels works only if they are current and nothing lies over them that has to move
    // differently. With 300 pixels of rows, a shift of 300 or more would leave nothing to keep.
    if (!mTable.IsUpToDate() || mTable.GetEdit().GetWindow() || mbShowsBorders || !mEmbeddedWindows.empty() ||
        std::abs(dy) >= rows.Height())
        return false;
    // Windows shifts the pixels and marks the uncovered strip as invalid, so only that strip is
    // painted next.
    mTable.ScrollWindow(0, dy, &rows, &rows);
    return true;
}

void C_Gui_TabPainter::Paint(HDC dc)
{
    PaintParts(dc);
    // Comes after the painting, because only then is it known whether elements are shown in cells.
    mFixedAreas.Update(!mEmbeddedWindows.empty());
}

void C_Gui_TabPainter::PaintParts(HDC dc)
{
    CRect clip;
    GetClipBox(dc, &clip);
    const CRect& rows = mTable.GetDataRect();
    if (clip.top < rows.top) {
        if (mTable.GetTopBand() > 0)
            FillSolid(dc, 0, 0, mTable.ClientRect().right, mTable.GetTopBand(), mTable.GetFrameColor());
        mTable.GetHeader().Paint(dc, rows.right);
    }
    // IntersectRect returns false for an empty result, so a paint of the captions alone skips the
    // rows.
    if (clip.IntersectRect(clip, rows))
        PaintRows(dc, clip);
    PaintBeside(dc);
}

void C_Gui_TabPainter::PaintRows(HDC dc, CRect clip)
{
    mPlacedWindows.clear();
    std::unordered_set<HWND> former;
    // The exchange stands first, so the flag is cleared in either case. Only a full paint may hide
    // elements: a partial one does not reach every cell, so its `former` stays empty. The swap
    // empties mEmbeddedWindows, and ShowEmbeddedWindow fills it again while the cells are painted.
    if (std::exchange(mbAllIsDue, false) || clip == mTable.GetDataRect()) {
        clip = mTable.GetDataRect();
        std::swap(former, mEmbeddedWindows);
        mbShowsBorders = false;
    }
    for (int32_t column = 0; column < mTable.GetColumnCount(); ++column)
        PaintColumn(dc, column, clip);
    // A second pass over the columns, because a border may reach into the next column, whose cells
    // would otherwise paint over it.
    for (int32_t column = 0; column < mTable.GetColumnCount(); ++column)
        PaintColumnLines(dc, column, clip);
    for (const HWND window : former) {
        if (mEmbeddedWindows.contains(window))
            continue;
        // The focus is moved before the window is hidden, and also when a child of the element has
        // it.
        const HWND focus = platform::GetFocus();
        if (focus && (focus == window || platform::IsChild(window, focus)))
            mTable.SetFocus(); // the user must not type into a hidden element
        platform::ShowWindow(window, SW_HIDE);
    }
}

// Fixed rows come last, because they cover a row that is half scrolled away.
template <class Visit> void C_Gui_TabPainter::ForEachVisibleRow(int32_t top, int32_t bottom, Visit visit) const
{
    const C_Gui_TabRowHeights& heights = mTable.GetRowHeights();
    const C_Gui_TabRowPositions& positions = heights.GetPositions();
    const int32_t begin = mTable.GetDataRect().top;
    // Turns a position among the rows into a y of the window. With begin 20 and a scroll position
    // of 50 the shift is -30, so a row at position 60 stands at y 30. If fixed rows take 18
    // pixels, the search starts at y 38, which is position 68; a row from 60 to 78 is found, and
    // its upper part is painted over by the fixed rows.
    const int32_t shift = begin - mTable.GetScroll().GetY();
    int32_t row = positions.RowAt(std::max(top, begin + heights.GetFixedHeight()) - shift);
    for (; row >= 0; row = positions.NextShown(row)) {
        const int32_t y = positions.GetPosition(row) + shift;
        if (y >= bottom)
            break;
        visit(row, y);
    }
    // Fixed rows ignore the scroll position. They are visited even if they lie above `top`; the
    // clip of the DC drops what is not needed.
    for (row = positions.NextShown(-1); row >= 0 && row <= heights.GetLastFixedRow(); row = positions.NextShown(row)) {
        if (const int32_t y = begin + positions.GetPosition(row); y < bottom)
            visit(row, y);
    }
}

void C_Gui_TabPainter::PaintColumn(HDC dc, int32_t column, const CRect& clip)
{
    const C_Gui_TabHeader& header = mTable.GetHeader();
    const S_GridColours& colours = mTable.colours;
    const CRect& rows = mTable.GetDataRect();
    const CRect rect = mTable.GetColumnRect(column);
    const int32_t line = mTable.options.hasColumnLines ? 1 : 0;
    // A scrolling column is cut at the right edge of the fixed ones: with a fixed width of 100, a
    // column whose left is 80 shows only from 100 on.
    const int32_t left = header.IsScrollingColumn(column) ? header.GetFixedWidth() : 0;
    const CRect visible(std::max<int>({rect.left, left, clip.left}), clip.top,
                        std::min<int>(rect.right + line, clip.right), clip.bottom);
    // A column that the user has dragged to width 0 still has its line.
    if ((rect.IsRectEmpty() && !header.HasLineAlone(column)) || visible.IsRectEmpty())
        return;
    const ClippedColumn clipped(dc, visible);
    C_Gui_TabColumn& painted = *mTable.GetColumn(column);
    C_Gui_TabStamp& stamp = painted.GetStamp();
    const COLORREF usualLine = column == 0 && mTable.HasBorderLine() ? colours.border : colours.line;
    const COLORREF rowLine = stamp.rowLineColour == kDefaultColour ? usualLine : stamp.rowLineColour;
    const COLORREF columnLine = stamp.columnLineColour == kDefaultColour ? usualLine : stamp.columnLineColour;

    S_CellPaint paint;
    paint.dc = dc;
    paint.focused = mTable.HasFocus();
    const C_Gui_TabRowPositions& positions = mTable.GetPositions();
    // The lower edge of the rows painted so far; rows.top means none yet.
    int32_t end = rows.top;
    ForEachVisibleRow(clip.top, clip.bottom, [&](int32_t row, int32_t y) {
        const int32_t pitch = positions.GetPitch(row);
        // The pitch includes the line: with a pitch of 19 and a line height of 1, the cell covers
        // 18 pixels and the row line lies at y + 18.
        paint.rect = CRect(rect.left, y, rect.right, y + pitch - mTable.GetLineHeight());
        paint.alternate = positions.GetDisplayNumber(row) & 1;
        if (painted.GetEntry().IsInGroup())
            paint.rect = PlaceInGroup(mTable, column, row, paint.rect);
        // A cell may have no place left in its group. A column of width 0 goes on, because its
        // line still has to be drawn.
        if (paint.rect.IsRectEmpty() && rect.Width() > 0)
            return;
        C_Gui_TabField* cell = painted.GetField(row);
        stamp.GetStampForField(cell).PaintCell(paint, cell);
        if (mTable.options.hasRowLines)
            FillSolid(dc, rect.left, y + pitch - 1, rect.Width() + line, 1, rowLine);
        // A line in the column's background colour must not be seen, so it takes the colour that the cell really has.
        if (line)
            FillSolid(dc, rect.right, y, 1, pitch - mTable.GetLineHeight(),
                      columnLine == stamp.backColour ? paint.background : columnLine);
        end = std::max(end, y + pitch);
    });
    // No row was painted, for instance because the clip lies below the last one, so the end is
    // calculated: rows.top 20, a total of 200 and a scroll position of 50 give 170. Without this,
    // the fill below would wipe out the rows above the clip.
    if (end == rows.top && mTable.GetRowCount() > 0)
        end = std::min<int>(rows.top + positions.GetTotal() - mTable.GetScroll().GetY(), rows.bottom);
    // Members of a group leave the space below the rows alone, as they share it.
    if (end >= clip.bottom || painted.GetEntry().isGroupMember)
        return;
    COLORREF below = stamp.backColour;
    if (!mTable.options.fillsColumns)
        below =
            IsPlainRgb(mTable.GetDefaultStyle().backColour) ? mTable.GetDefaultStyle().backColour : colours.background;
    FillSolid(dc, CRect(rect.left, end, rect.right, rows.bottom), below);
    if (line)
        FillSolid(dc, rect.right, end, 1, rows.bottom - end, columnLine);
}

// Borders of single cells, which lie over the lines and may reach into the neighbours.
void C_Gui_TabPainter::PaintColumnLines(HDC dc, int32_t column, const CRect& clip)
{
    const CRect rect = mTable.GetColumnRect(column);
    if (rect.IsRectEmpty() || rect.left > clip.right || rect.right < clip.left)
        return;
    const C_Gui_TabHeader& header = mTable.GetHeader();
    const CRect& rows = mTable.GetDataRect();
    const C_Gui_TabColumn& painted = *mTable.GetColumn(column);
    constexpr int32_t kReach = 128; // half of the widest border
    // A border can come from a cell outside the clip, so the search is wider: a clip from 200 to
    // 220 looks at rows from 72 to 348, if the data area reaches that far.
    const int32_t end = std::min<int>(clip.bottom + kReach, rows.bottom);
    ForEachVisibleRow(clip.top - kReach, end, [&](int32_t row, int32_t y) {
        const C_Gui_TabField* cell = painted.FindField(row);
        if (!cell || !cell->GetStyle() || !cell->GetStyle()->borders)
            return;
        // Happens once, as the flag stays set until a full paint clears it. From then on MoveRows
        // refuses, because borders would be torn apart.
        if (!std::exchange(mbShowsBorders, true) && clip != rows)
            mTable.Invalidate(); // a border reaches into rows that stay as they are
        // Borders may cross into other columns, but those of a column that is scrolled must not
        // cover the fixed ones. Unscrolled, the limit is 0, so the first scrolling column can draw
        // over its fixed neighbour.
        const bool mayLieUnderOthers = header.IsScrollingColumn(column) && header.GetScrollX() > 0;
        const int32_t left = mayLieUnderOthers ? header.GetFixedWidth() : 0;
        const ClippedColumn clipped(dc, CRect(left, rows.top - 1, rows.right, rows.bottom));
        const int32_t height = mTable.GetPositions().GetPitch(row) - mTable.GetLineHeight();
        painted.GetStamp().PaintCellBorders(dc, CRect(rect.left, y, rect.right, y + height), *cell);
    });
}

// Fills the area without columns and the corners beside the bars.
void C_Gui_TabPainter::PaintBeside(HDC dc)
{
    const C_Gui_TabHeader& header = mTable.GetHeader();
    const CRect client = mTable.ClientRect();
    const CRect& rows = mTable.GetDataRect();
    const C_Gui_TabHeaderInfo* last = nullptr;
    for (int32_t i = 0; i < header.GetEntryCount(); ++i) {
        const C_Gui_TabHeaderInfo* entry = header.GetEntry(i);
        if (entry->paintedX && entry->GetWidth() > 0)
            last = entry;
    }
    const int32_t line = mTable.options.hasColumnLines ? 1 : 0;
    // The first pixel right of the columns: x 300, width 80 and a line give 381. Without a painted
    // column the whole width is filled.
    const int32_t end = last ? *last->paintedX + last->GetWidth() + line : rows.left;
    if (end < rows.right)
        FillSolid(dc, CRect(end, rows.top, rows.right, rows.bottom), mTable.colours.background);

    const COLORREF frame = mTable.GetFrameColor();
    const int32_t band = mTable.GetTopBand();
    // The areas left over by the bars are filled: the vertical bar begins only below the fixed
    // rows, the horizontal one only after the fixed columns.
    const int32_t barTop = rows.top + mTable.GetRowHeights().GetFixedHeight();
    const bool hasVerticalBar = mTable.GetScroll().HasVerticalBar();
    const bool hasHorizontalBar = mTable.GetScroll().HasHorizontalBar();
    if (hasHorizontalBar)
        FillSolid(dc, rows.left, rows.bottom, header.GetFixedWidth(), client.bottom - rows.bottom, frame);
    if (hasVerticalBar)
        FillSolid(dc, rows.right, band, client.right - rows.right, barTop - band, frame);
    if (hasVerticalBar && hasHorizontalBar)
        FillSolid(dc, CRect(rows.right, rows.bottom, client.right, client.bottom), frame);

    // Drawn last, so that the mark for a dragged column lies over captions and cells. It starts on
    // the last pixel of the entry.
    if (const C_Gui_TabHeaderInfo* drop = header.GetEntry(header.GetDropEntry()); drop && drop->paintedX)
        FillSolid(dc, *drop->paintedX + drop->GetWidth() - 1, band, ScaleWidgetSize(3), rows.bottom - band,
                  mTable.colours.dropMarker);
}

// --- Elements in cells ----------------------------------------------------------------------------------------------

void C_Gui_TabPainter::ShowEmbeddedWindow(HWND window, int32_t elementId, int32_t column, const CRect& rect)
{
    // When the server names an element for several cells, the first one has it. Otherwise they would take it from each
    // other, and each move would be followed by the next paint.
    if (!mPlacedWindows.insert(window).second)
        return;
    // The parent is changed before the place is read, since a child keeps its coordinates relative
    // to its parent and may thus jump on the screen.
    if (const HWND parent = mFixedAreas.GetParentFor(column); platform::GetParent(window) != parent)
        platform::SetParent(window, parent);
    CRect place;
    platform::GetWindowRect(window, &place);
    mTable.ScreenToClient(&place);
    // A window that already stands right is not touched, so a repaint does not cause another move.
    if (place != rect)
        platform::SetWindowPos(window, 0, rect.left, rect.top, rect.Width(), rect.Height(),
                               SWP_NOZORDER | SWP_NOACTIVATE);
    // The element is told only of a new size; scrolling merely moves it.
    if (place.Size() != rect.Size())
        mTable.GetHostedElements().PlaceCellWindow(elementId, rect.Width(), rect.Height());
    if (!platform::IsWindowVisible(window))
        platform::ShowWindow(window, SW_SHOWNOACTIVATE);
    // This set decides which windows the next full paint may hide, and while it has entries,
    // MoveRows refuses.
    mEmbeddedWindows.insert(window);
}

} // namespace client
