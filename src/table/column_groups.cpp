/*
 * Arranges columns that are joined to a group and share the area of one cell. A group is a first
 * column and the members that follow it directly; a sized member sits beside the column before it,
 * any other member starts a new line below. GetGroupLines works out these lines for one row, and
 * the height, the place of each cell and the content width are all derived from it, anew at each
 * call. The joining methods at the end set the flags on which this rests and have the table laid
 * out again.
 */
#include "table/column_groups.h"

#include "table/grid.h"

#include <algorithm>

namespace client {

namespace {

struct S_GroupLine
{
    int32_t first; // the first column of the line
    int32_t last;
    // Counted from the top of the group.
    int32_t y;
    int32_t height;
};

int32_t GetHeightInGroup(const C_Gui_Table& table, const C_Gui_TabColumn& column, int32_t row)
{
    C_Gui_TabStamp& stamp = column.GetStamp();
    const C_Gui_TabRow* shown = table.GetRow(row);
    if (!shown || (!shown->Has(C_Gui_TabRow::kMeasuredAlone) && !stamp.HasVariableHeight()))
        return stamp.GetStandardHeight();
    C_Gui_TabField* cell = table.GetField(column.GetIndex(), row);
    const bool selected = shown->Has(C_Gui_TabRow::kSelected);
    // Measured at the width of the group's first column, even if the cell shares its line with
    // others.
    const int32_t width = table.GetColumn(FindGroupStart(table, column.GetIndex()))->GetEntry().GetWidth();
    return stamp.GetStampForField(cell).MeasureCell(cell, width, selected && table.HasFocus(), selected);
}

// Returns the lines of the group that begins at `start`. The line of a hidden column has no height.
std::vector<S_GroupLine> GetGroupLines(const C_Gui_Table& table, int32_t start, int32_t row)
{
    std::vector<S_GroupLine> lines;
    for (int32_t column = start; column < table.GetColumnCount(); ++column) {
        const C_Gui_TabHeaderInfo& entry = table.GetColumn(column)->GetEntry();
        if (column > start && !entry.isGroupMember)
            break;
        // Columns 3, 4 and 5 with heights 16, 18 and 20, where only 5 is sized, give two lines: 3
        // alone at y 0 with height 16, and 4 to 5 at y 16 with height 20.
        if (lines.empty() || !entry.isSizedMember)
            lines.push_back({column, column, lines.empty() ? 0 : lines.back().y + lines.back().height, 0});
        // Hidden columns are counted in too, so that the lines cover the group without gaps and a
        // column can be found by its index.
        lines.back().last = column;
        if (!entry.isHidden)
            lines.back().height = std::max(lines.back().height, GetHeightInGroup(table, *table.GetColumn(column), row));
    }
    return lines;
}

int32_t GetNeededWidth(const C_Gui_Table& table, int32_t column, int32_t row)
{
    C_Gui_TabField* cell = table.GetField(column, row);
    if (!cell || table.GetColumn(column)->GetEntry().isHidden)
        return 0;
    C_Gui_TabStamp& stamp = table.GetColumn(column)->GetStamp().GetStampForField(cell);
    const S_CellMargins margins = stamp.GetMargins();
    return margins.left + stamp.GetContentWidth(*cell) + margins.right + 2 * kTextInset +
           (stamp.AsButtonStamp() ? GetCellButtonWidth() : 0);
}

} // namespace

int32_t FindGroupStart(const C_Gui_Table& table, int32_t column)
{
    // Stops at the first column to the left that is no member; a column outside any group is its
    // own start.
    while (column > 0 && table.GetColumn(column) && table.GetColumn(column)->GetEntry().isGroupMember)
        --column;
    return column;
}

int32_t GetUsualHeight(const C_Gui_Table& table, const C_Gui_TabColumn& column, int32_t row)
{
    if (!column.GetEntry().isGroupStart)
        return column.GetStamp().GetStandardHeight();
    // The start column always opens a line, so there is a last one. In the example above the group
    // is 16 + 20 = 36 high.
    const S_GroupLine last = GetGroupLines(table, column.GetIndex(), row).back();
    return last.y + last.height;
}

bool DiffersInHeight(const C_Gui_Table& table, const C_Gui_TabColumn& column)
{
    int32_t next = column.GetIndex();
    // The column itself is tested before the first look at membership, so this also works for one
    // without a group.
    do
        if (table.GetColumn(next)->GetStamp().HasVariableHeight())
            return true;
    while (table.GetColumn(++next) && table.GetColumn(next)->GetEntry().isGroupMember);
    return false;
}

// The last line and the last cell of a line take the room that is left.
CRect PlaceInGroup(const C_Gui_Table& table, int32_t column, int32_t row, const CRect& whole)
{
    const std::vector<S_GroupLine> lines = GetGroupLines(table, FindGroupStart(table, column), row);
    const auto line =
        std::find_if(lines.begin(), lines.end(), [&](const S_GroupLine& each) { return column <= each.last; });
    if (line == lines.end() || table.GetColumn(column)->GetEntry().isHidden)
        return {};
    // Lines of hidden columns have no height and do not count, so the last visible line still
    // reaches down to the bottom.
    const bool isLastLine =
        std::none_of(line + 1, lines.end(), [](const S_GroupLine& each) { return each.height > 0; });
    CRect rect = whole;
    rect.top = whole.top + line->y;
    if (!isLastLine)
        rect.bottom = rect.top + line->height;
    for (int32_t before = line->first; before < column; ++before)
        rect.left += GetNeededWidth(table, before, row);
    bool isLastCell = true;
    // Hidden columns behind the cell leave it the last one, and it keeps the right edge of the
    // whole.
    for (int32_t behind = column + 1; behind <= line->last; ++behind)
        isLastCell &= table.GetColumn(behind)->GetEntry().isHidden;
    if (!isLastCell)
        rect.right = std::min<int>(rect.left + GetNeededWidth(table, column, row), whole.right);
    // Cells that need 60, 50 and 30 in a width of 100 get 0 to 60 and 60 to 100; the third would
    // start at 110 and gets an empty rectangle.
    return rect.left < rect.right ? rect : CRect();
}

int32_t GetGroupContentWidth(const C_Gui_Table& table, int32_t start, int32_t row)
{
    int32_t widest = 0;
    for (const S_GroupLine& line : GetGroupLines(table, start, row)) {
        int32_t width = 0;
        for (int32_t column = line.first; column <= line.last; ++column)
            width += GetNeededWidth(table, column, row);
        widest = std::max(widest, width);
    }
    return widest;
}

// --- Joining columns to groups --------------------------------------------------------------------------------------

void C_Gui_TabColumn::SetJoinedToPrevious(bool join)
{
    if (mIndex <= 1 || mEntry.isGroupMember == join)
        return;
    mEntry.isGroupMember = join;
    if (join) {
        mEntry.isGroupStart = false;
        // The flag above must be set by now, or the search would stop at this column. Members that
        // followed it as a start now belong to the group on the left.
        mTable.GetColumn(FindGroupStart(mTable, mIndex))->GetEntry().isGroupStart = true;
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
    // Goes back over the sized members to the column that opens their line.
    while (start > 1 && mTable.GetColumn(start)->GetEntry().isSizedMember)
        --start;
    mTable.GetColumn(start)->GetEntry().isSizedStart = true;
    SetJoinedToPrevious(true);
    // Needed as well, because SetJoinedToPrevious returns without a new layout when the column was
    // a member already.
    mTable.UpdateLayout();
}

} // namespace client
