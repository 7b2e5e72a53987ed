/*
 * Turns the selected rows of a table into text, a picture or a list of row numbers for a drag, and
 * describes the cell under a drop. GetDraggedColumns settles which columns count, and the formats,
 * the text and the picture all build on it, so they agree with one another. The row list does not
 * depend on the columns. While something is dragged over the table, ScrollUnderDrag moves the rows
 * near the upper and lower edge.
 */
#include "table_elements/table_drag.h"

#include "table_elements/column_element.h"
#include "table_elements/table.h"

#include "graphics/cache/graphic_cache.h"
#include "gui/lengths.h"

#include "platform/window/input.h"

#include <algorithm>

namespace client {

C_TableDragDrop::C_TableDragDrop(C_Feme_Tabelle& table)
    : C_Fe_DelayedRenderDrag(static_cast<C_Client__Element&>(table))
    , C_Fe_DelayedRenderDrop(static_cast<C_Client__Element&>(table))
    , mTable(table)
{
}

// --- What is dragged ------------------------------------------------------------------------------------------------

std::vector<int32_t> C_TableDragDrop::GetDraggedColumns() const
{
    const int32_t column = mTable.GetSelection().GetPlace().column;
    // With this style only the current column counts. If that is column 0 or there is none, the
    // result is empty.
    const bool isOne = mTable.C_Client__Element::GetStyle(false) & C_Feme_Tabelle::kRemembersColumn;
    std::vector<int32_t> columns;
    // Column 0 holds the row numbers and has no element, so the search starts at 1.
    for (int32_t i = 1; i < mTable.GetColumnCount(); ++i)
        if (mTable.GetColumnElement(i) && (!isOne || i == column))
            columns.push_back(i);
    return columns;
}

// The column must have an element, as those from GetDraggedColumns do, because the pointer is used
// unchecked.
static bool HoldsImages(const C_Feme_Tabelle& table, int32_t column)
{
    return table.GetColumnElement(column)->GetColumnKind().values == CellValues::ImagesWithHover;
}

DROPEFFECT C_TableDragDrop::GetLocalDragFormats(std::vector<UINT>& formats) const
{
    const std::vector<int32_t> columns = GetDraggedColumns();
    const auto holdsImages = [this](int32_t column) { return HoldsImages(mTable, column); };
    // A mixture of image and other columns offers both kinds. Without columns any_of is false and
    // all_of is true, so nothing is offered.
    if (mTable.GetSelection().GetCount() > 0 && std::ranges::any_of(columns, holdsImages))
        formats.push_back(CF_DIB);
    if (mTable.GetSelection().GetCount() > 0 && !std::ranges::all_of(columns, holdsImages))
        formats.insert(formats.end(), {CF_TEXT, CF_UNICODETEXT});
    return DROPEFFECT_COPY | DROPEFFECT_MOVE;
}

bool C_TableDragDrop::GetDragText(C_StringU& text) const
{
    const std::vector<int32_t> rows = mTable.GetSelection().GetRows();
    C_StringList lines;
    for (const int32_t row : rows) {
        C_StringList cells;
        // A missing cell still adds an empty text, so that the cells after it keep their place in
        // the line. Image columns add nothing at all.
        for (const int32_t column : GetDraggedColumns())
            if (C_Gui_TabField* cell = mTable.GetField(column, row); !HoldsImages(mTable, column))
                cells.Add(cell ? cell->GetSeenText() : C_StringU());
        lines.Add(cells.JoinU(u"  "));
    }
    text = lines.JoinLinesU();
    return !rows.empty();
}

bool C_TableDragDrop::GetDragImage(HGLOBAL& packedBitmap) const
{
    for (const int32_t column : GetDraggedColumns()) {
        // Other columns get an empty list of rows and are passed over. The search goes down one
        // image column before it turns to the next.
        for (const int32_t row :
             HoldsImages(mTable, column) ? mTable.GetSelection().GetRows() : std::vector<int32_t>()) {
            const auto* const cell = dynamic_cast<const C_Gui_TabFieldNum*>(mTable.GetField(column, row));
            if (!cell || !(cell->GetValue() > 1))
                continue;
            C_ImageValueRepresentation* const image = mTable.GetController()->GetGraphicTable().GetImageRepresentation(
                static_cast<int32_t>(cell->GetValue()));
            // The first cell with a value above 1 decides: if its image cannot be had, the answer
            // is false and no later cell is tried.
            packedBitmap = image && image->GetWidth() > 0 ? image->CreatePackedDib(RGB(255, 255, 255)) : 0;
            return packedBitmap != 0;
        }
    }
    return false;
}

bool C_TableDragDrop::WriteLocalDragSource(C_Buffer& buffer) const
{
    const std::vector<int32_t> rows = mTable.GetSelection().GetRows();
    buffer.WriteInt32(mTable.GetId());
    buffer.WriteInt32(static_cast<int32_t>(rows.size()));
    // The selection counts rows as displayed, so each is converted to the number that holds
    // whatever the sorting.
    for (const int32_t row : rows)
        buffer.WriteInt32(mTable.DisplayToRow(row));
    return true;
}

// --- Where something is dropped -------------------------------------------------------------------------------------

void C_TableDragDrop::ScrollUnderDrag(const POINT& point, bool hasJustCome)
{
    constexpr WidgetLength kLowest{15}, kHigh{70};
    constexpr WidgetLength kZone{20}, kSmallZone{5};
    constexpr int32_t kFastSteps = 11;
    constexpr uint32_t kPause = 40; // milliseconds between steps, so that the user can still hit a row
    const CRect& rows = mTable.GetDataRect();
    // The zones shrink with the table so that they leave room between them: 5 for a height of 16
    // to 69, 20 from 70 on, and no scrolling up to 15.
    const int32_t zone = rows.Height() >= kHigh ? kZone : kSmallZone;
    const int32_t direction = ChooseFirst({{point.y < rows.top + zone, -1}, {point.y >= rows.bottom - zone, 1}}, 0);
    if (rows.Height() <= kLowest || !rows.PtInRect(point) || direction == 0 || hasJustCome)
        return mEdgeScroll.Begin();
    if (!mEdgeScroll.IsDue(kPause))
        return;
    // GetKeyState is negative while the key is down, so Shift makes 11 steps of one line out of
    // one.
    for (int32_t step = GetKeyState(VK_SHIFT) < 0 ? kFastSteps : 1; step > 0; --step)
        mTable.SendMessage(WM_VSCROLL, direction < 0 ? SB_LINEUP : SB_LINEDOWN);
    // Paints at once, as paint messages would otherwise wait behind the other messages of the
    // drag.
    mTable.UpdateWindow();
}

void C_TableDragDrop::WriteDropTarget(C_Buffer& buffer, const POINT& point, S_Place& place)
{
    constexpr double kPercent = 100;
    // The buffer gets the percentages, while `place` gets fractions: 25 across and 50 down become
    // 0.25 and 0.5.
    const CSize inCell = mTable.WriteCellAt(buffer, point);
    place = {inCell.cx / kPercent, inCell.cy / kPercent};
}

} // namespace client
