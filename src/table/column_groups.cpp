// Columns whose cells stand below each other in one row. Each column of a group begins a new line, except those that
// stand beside the one before them, as wide as they need to be.
#include "table/grid.h"

#include <algorithm>

namespace client {

int32_t C_Gui_Table::FindGroupStart(int32_t column) const
{
    while (column > 0 && mHeader.GetEntry(column) && mHeader.GetEntry(column)->isGroupMember)
        --column;
    return column;
}

bool C_Gui_Table::IsInGroup(int32_t column) const
{
    const C_Gui_TabHeaderInfo* entry = mHeader.GetEntry(column);
    return entry && (entry->isGroupStart || entry->isGroupMember);
}

bool C_Gui_Table::DiffersInHeight(const C_Gui_TabColumn& column) const
{
    int32_t next = column.GetIndex();
    do
        if (GetColumn(next)->GetStamp().HasVariableHeight())
            return true;
    while (GetColumn(++next) && GetColumn(next)->GetEntry().isGroupMember);
    return false;
}

int32_t C_Gui_Table::GetHeightInGroup(const C_Gui_TabColumn& column, int32_t row) const
{
    C_Gui_TabStamp& stamp = column.GetStamp();
    const C_Gui_TabRow* shown = GetRow(row);
    if (!shown || (!shown->Has(C_Gui_TabRow::kMeasuredAlone) && !stamp.HasVariableHeight()))
        return stamp.GetStandardHeight();
    C_Gui_TabField* cell = GetField(column.GetIndex(), row);
    const bool selected = shown->Has(C_Gui_TabRow::kSelected);
    const int32_t width = GetColumn(FindGroupStart(column.GetIndex()))->GetEntry().GetWidth();
    return stamp.GetStampForField(cell).MeasureCell(cell, width, selected && HasFocus(), selected);
}

// Returns the lines of the group that begins at `start`. The line of a hidden column has no height.
std::vector<C_Gui_Table::S_GroupLine> C_Gui_Table::GetGroupLines(int32_t start, int32_t row) const
{
    std::vector<S_GroupLine> lines;
    for (int32_t column = start; column < GetColumnCount(); ++column) {
        const C_Gui_TabHeaderInfo& entry = GetColumn(column)->GetEntry();
        if (column > start && !entry.isGroupMember)
            break;
        if (lines.empty() || !entry.isSizedMember)
            lines.push_back({column, column, lines.empty() ? 0 : lines.back().y + lines.back().height, 0});
        lines.back().last = column;
        if (!entry.isHidden)
            lines.back().height = std::max(lines.back().height, GetHeightInGroup(*GetColumn(column), row));
    }
    return lines;
}

int32_t C_Gui_Table::GetGroupHeight(int32_t start, int32_t row) const
{
    const std::vector<S_GroupLine> lines = GetGroupLines(start, row);
    return lines.empty() ? 0 : lines.back().y + lines.back().height;
}

int32_t C_Gui_Table::GetNeededWidth(int32_t column, int32_t row) const
{
    C_Gui_TabField* cell = GetField(column, row);
    if (!cell || GetColumn(column)->GetEntry().isHidden)
        return 0;
    C_Gui_TabStamp& stamp = GetColumn(column)->GetStamp().GetStampForField(cell);
    const S_CellMargins margins = stamp.GetMargins();
    return margins.left + stamp.GetContentWidth(*cell) + margins.right + 2 * kTextInset +
           (stamp.AsButtonStamp() ? GetCellButtonWidth() : 0);
}

// The last line and the last cell of a line take the room that is left.
CRect C_Gui_Table::PlaceInGroup(int32_t column, int32_t row, const CRect& whole) const
{
    const std::vector<S_GroupLine> lines = GetGroupLines(FindGroupStart(column), row);
    const auto line =
        std::find_if(lines.begin(), lines.end(), [&](const S_GroupLine& each) { return column <= each.last; });
    if (line == lines.end() || GetColumn(column)->GetEntry().isHidden)
        return {};
    const bool isLastLine =
        std::none_of(line + 1, lines.end(), [](const S_GroupLine& each) { return each.height > 0; });
    CRect rect = whole;
    rect.top = whole.top + line->y;
    if (!isLastLine)
        rect.bottom = rect.top + line->height;
    for (int32_t before = line->first; before < column; ++before)
        rect.left += GetNeededWidth(before, row);
    bool isLastCell = true;
    for (int32_t behind = column + 1; behind <= line->last; ++behind)
        isLastCell &= GetColumn(behind)->GetEntry().isHidden;
    if (!isLastCell)
        rect.right = std::min<int>(rect.left + GetNeededWidth(column, row), whole.right);
    return rect.left < rect.right ? rect : CRect();
}

int32_t C_Gui_Table::GetGroupContentWidth(int32_t start, int32_t row) const
{
    int32_t widest = 0;
    for (const S_GroupLine& line : GetGroupLines(start, row)) {
        int32_t width = 0;
        for (int32_t column = line.first; column <= line.last; ++column)
            width += GetNeededWidth(column, row);
        widest = std::max(widest, width);
    }
    return widest;
}

int32_t C_Gui_Table::ColumnFromPoint(const CPoint& point) const
{
    const int32_t column = mHeader.ColumnFromX(point.x);
    const int32_t row = RowFromY(point.y);
    if (row < 0 || !IsInGroup(column))
        return column;
    for (const S_GroupLine& line : GetGroupLines(column, row)) {
        for (int32_t each = line.first; each <= line.last; ++each) {
            if (GetCellRect(each, row).PtInRect(point))
                return each;
        }
    }
    return column;
}

// --- Joining columns to groups --------------------------------------------------------------------------------------

void C_Gui_TabColumn::SetJoinedToPrevious(bool join)
{
    if (mIndex <= 1 || mEntry.isGroupMember == join)
        return;
    mEntry.isGroupMember = join;
    if (join) {
        mEntry.isGroupStart = false;
        mTable.GetColumn(mTable.FindGroupStart(mIndex))->GetEntry().isGroupStart = true;
    }
    mTable.UpdateLayout();
}

void C_Gui_TabColumn::SetJoinedSized()
{
    if (mIndex <= 1 || mEntry.isSizedMember)
        return;
    mEntry.isSizedMember = true;
    mEntry.isSizedStart = false;
    int32_t start = mIndex - 1;
    while (start > 1 && mTable.GetColumn(start)->GetEntry().isSizedMember)
        --start;
    mTable.GetColumn(start)->GetEntry().isSizedStart = true;
    SetJoinedToPrevious(true);
    mTable.UpdateLayout();
}

} // namespace client
