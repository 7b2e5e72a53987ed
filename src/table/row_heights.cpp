/*
 * Keeps the pitch of the rows, their height plus the line under them, in mPositions. Changes are
 * only noted, either as single rows or by a flag that makes all rows due, and a later Update()
 * works them off. Rows with nothing special share one pitch taken from the columns; the others are
 * measured. A full pass groups equal values first, as this hides rows, and each pass ends by
 * finding the rows that stay at the top.
 */
#include "table/row_heights.h"

#include "table/column_groups.h"
#include "table/grid.h"
#include "table/tree_stamp.h"

#include <algorithm>

namespace client {

// New rows get the usual pitch at once, which is enough if no column varies. Otherwise, or while
// no height has been computed yet (0), all rows become due.
void C_Gui_TabRowHeights::SetRowCount(int32_t count)
{
    mPositions.SetCount(count, mStandardHeight + mTable.GetLineHeight());
    // Update() looks up each queued row without a check, so none behind the new end may stay in
    // the list.
    std::erase_if(mRowsToMeasure, [&](int32_t row) { return row >= count; });
    if (HasVariableHeights() || mStandardHeight == 0)
        mbMeasureAll = true;
}

void C_Gui_TabRowHeights::MeasureRowAgain(int32_t row)
{
    if (mbMeasureAll || !mTable.IsRow(row))
        return;
    // With more rows than this it is quicker to measure all of them.
    constexpr size_t kMost = 1000;
    if (mRowsToMeasure.size() >= kMost)
        mbMeasureAll = true;
    else if (mRowsToMeasure.empty() || mRowsToMeasure.back() != row)
        mRowsToMeasure.push_back(row);
    mTable.NeedLayout();
}

void C_Gui_TabRowHeights::MeasureRowAlone(int32_t row)
{
    if (!mTable.IsRow(row))
        return;
    // Set before the request, since MeasureRowAgain() returns early when all rows are due, and the
    // full pass has to see the flag too. Update() leaves it set.
    mTable.GetRow(row)->SetFlag(C_Gui_TabRow::kMeasuredAlone, true);
    MeasureRowAgain(row);
}

// A hidden row has pitch 0 at once; a shown one gets the usual pitch until Update() has measured
// it. The row must exist.
void C_Gui_TabRowHeights::RowShownChanged(int32_t row)
{
    const bool shown = mTable.GetRow(row)->IsShown();
    mPositions.SetPitch(row, shown ? mStandardHeight + mTable.GetLineHeight() : 0);
    if (shown)
        MeasureRowAgain(row);
    mTable.NeedLayout();
}

bool C_Gui_TabRowHeights::ChangesHeight(uint16_t fontId) const
{
    const int32_t height = mTable.GetStandardFontHeight(fontId);
    return std::ranges::any_of(mTable.GetColumns(), [&](const auto& column) {
        const uint16_t usual = column->GetStamp().fontId;
        return mTable.GetStandardFontHeight(usual == kNoTableFont ? mTable.GetDefaultStyle().fontId : usual) != height;
    });
}

bool C_Gui_TabRowHeights::HasVariableHeights() const
{
    return std::ranges::any_of(mTable.GetColumns(), [this](const auto& column) {
        return column->GetEntry().TakesRoom() && DiffersInHeight(mTable, *column);
    });
}

// With a column of 17 and a varying one of 21, the result is 21 with withVariable and 17 without.
// It is at least 1, so 0 can stand for not computed yet.
int32_t C_Gui_TabRowHeights::ComputeStandardHeight(bool withVariable) const
{
    int32_t height = 1;
    for (const auto& column : mTable.GetColumns()) {
        if (column->GetEntry().TakesRoom() && (withVariable || !DiffersInHeight(mTable, *column)))
            height = std::max(height, GetUsualHeight(mTable, *column, -1));
    }
    return height;
}

// Only cells that may differ from the others of their column are measured, so the others need not exist.
int32_t C_Gui_TabRowHeights::MeasureRow(int32_t row)
{
    C_Gui_TabRow& measured = *mTable.GetRow(row);
    if (!measured.IsShown())
        return 0;
    // Done before the fixed height returns, so that rows of a fixed height get the flag as well.
    if (const C_Gui_TabStampTree* tree = mTable.GetTreeStamp()) {
        const C_Gui_TabField* node = mTable.GetField(tree->GetColumnIndex(), row);
        bool expanded = true;
        if (node)
            node->GetExpanded(expanded);
        measured.SetFlag(C_Gui_TabRow::kExpanded, expanded);
    }
    if (measured.GetFixedHeight() >= 0)
        return measured.GetFixedHeight() + mTable.GetLineHeight();
    const bool selected = measured.Has(C_Gui_TabRow::kSelected);
    const bool hasOwnFont = selected && mTable.HasSelectionFonts();
    const bool isAlone = measured.Has(C_Gui_TabRow::kMeasuredAlone) || hasOwnFont;
    const bool focused = hasOwnFont && mTable.HasFocus();
    // A row measured alone starts from 1 and looks at all columns that take room, so it may come
    // out lower than the others. Any other row measures only the varying columns and takes the
    // rest from mAlikeHeight.
    int32_t height = isAlone ? 1 : mAlikeHeight;
    for (const auto& column : mTable.GetColumns()) {
        const C_Gui_TabHeaderInfo& entry = column->GetEntry();
        if (!entry.TakesRoom() || (!isAlone && !DiffersInHeight(mTable, *column)))
            continue;
        if (entry.isGroupStart || column->GetIndex() == 0) {
            height = std::max(height, GetUsualHeight(mTable, *column, row));
            continue;
        }
        C_Gui_TabField* cell = column->GetField(row);
        C_Gui_TabStamp& stamp = column->GetStamp().GetStampForField(cell);
        height = std::max(height, stamp.MeasureCell(cell, entry.GetWidth(), focused, selected));
    }
    return height + mTable.GetLineHeight();
}

void C_Gui_TabRowHeights::Update()
{
    // Taken before a full pass changes mStandardHeight, so it holds only for the branch that
    // measures single rows.
    const int32_t usualPitch = mStandardHeight + mTable.GetLineHeight();
    const bool isVariable = HasVariableHeights();
    const auto isUsual = [&](int32_t index) {
        const C_Gui_TabRow& row = *mTable.GetRow(index);
        return row.IsShown() && !isVariable && !row.Has(C_Gui_TabRow::kMeasuredAlone) &&
               !(mTable.HasSelectionFonts() && row.Has(C_Gui_TabRow::kSelected));
    };
    // Measuring may make cells, which then ask for another measurement of their rows.
    const std::vector<int32_t> rows = std::exchange(mRowsToMeasure, {});
    if (mbMeasureAll) {
        // Has to come first, as it changes which rows are shown, and both isUsual() and
        // MeasureRow() ask for that.
        GroupEqualValues();
        mStandardHeight = ComputeStandardHeight(true);
        mAlikeHeight = ComputeStandardHeight(false);
        mPositions.Reset(mTable.GetRowCount(), mStandardHeight + mTable.GetLineHeight());
        for (int32_t row = 0; row < mTable.GetRowCount(); ++row) {
            if (!isUsual(row))
                mPositions.SetPitch(row, MeasureRow(row));
        }
    } else {
        for (const int32_t row : rows)
            mPositions.SetPitch(row, isUsual(row) ? usualPitch : MeasureRow(row));
    }
    // Cleared only now: while it is set, MeasureRowAgain() ignores the requests that measuring
    // itself causes. After a pass over single rows such requests stay queued for the next
    // Update().
    mbMeasureAll = false;
    FindFixedRows();
}

void C_Gui_TabRowHeights::FindFixedRows()
{
    for (int32_t row = 0; row <= mLastFixedRow && mTable.IsRow(row); ++row)
        mTable.GetRow(row)->SetFlag(C_Gui_TabRow::kFixed, false);
    mLastFixedRow = -1;
    // Hidden rows are stepped over: if rows 0 and 2 are fixed and row 1 is hidden, the last fixed
    // row is 2. The first shown row that is not fixed ends the search.
    for (int32_t row = mPositions.NextShown(-1); row >= 0; row = mPositions.NextShown(row)) {
        const bool isFixed = mTable.GetRow(row)->Has(C_Gui_TabRow::kMeasuredAlone) &&
                             std::ranges::any_of(mTable.GetColumns(), [&](const auto& column) {
                                 const C_Gui_TabField* cell = column->FindField(row);
                                 return cell && cell->Has(C_Gui_TabField::kFixedRow);
                             });
        if (!isFixed)
            break;
        mTable.GetRow(row)->SetFlag(C_Gui_TabRow::kFixed, true);
        mLastFixedRow = row;
    }
}

// In columns that group equal values, a run of equal texts becomes one cell. It also ends where a run further left
// ends.
void C_Gui_TabRowHeights::GroupEqualValues()
{
    using Field = C_Gui_TabField;
    std::vector<C_Gui_TabColumn*> grouping;
    for (const auto& column : mTable.GetColumns()) {
        if (column->GetEntry().groupsEqualValues)
            grouping.push_back(column.get());
    }
    if (grouping.empty())
        return;
    const auto endRun = [](Field* start) { // a single cell is no group, so it cannot be closed
        if (start && !start->Has(Field::kGroupStart))
            start->SetFlag(Field::kGroupCollapsed, false);
    };
    std::vector<Field*> starts(grouping.size(), nullptr);
    for (int32_t row = 0; row < mTable.GetRowCount(); ++row) {
        C_Gui_TabRow& grouped = *mTable.GetRow(row);
        if (grouped.Has(C_Gui_TabRow::kInClosedGroup))
            grouped.SetFlag(C_Gui_TabRow::kShown, true);
        // Stays false for the columns further right once one column breaks. For the rows A x, A x,
        // B x the third row starts a new run of x, because A has ended.
        bool continues = true;
        bool isHidden = false;
        for (size_t i = 0; i < grouping.size(); ++i) {
            Field* cell = grouping[i]->GetField(row);
            if (!cell)
                continue;
            const bool wasCollapsed = cell->Has(Field::kGroupCollapsed);
            cell->SetFlag(Field::kGrouped, false);
            cell->SetFlag(Field::kGroupStart, false);
            Field* start = starts[i];
            continues = continues && start && !isHidden && start->GetText() == cell->GetText();
            if (!continues) {
                if (!isHidden) // else a closed group further left hides the rest of this one
                    endRun(start);
                starts[i] = cell;
                cell->SetFlag(Field::kGroupCollapsed, wasCollapsed);
                continue;
            }
            // The start is marked only when a second equal cell follows, which is how endRun()
            // recognises a run of one.
            start->SetFlag(Field::kGrouped, true);
            start->SetFlag(Field::kGroupStart, true);
            cell->SetFlag(Field::kGrouped, true);
            cell->SetFlag(Field::kGroupCollapsed, false);
            isHidden = start->Has(Field::kGroupCollapsed);
        }
        // Only rows that were shown are marked, so a row hidden for another reason stays hidden
        // when the group is opened. The flags are set directly, without RowShownChanged(), since
        // Update() sets all pitches afterwards.
        grouped.SetFlag(C_Gui_TabRow::kInClosedGroup, isHidden && grouped.Has(C_Gui_TabRow::kShown));
        if (isHidden)
            grouped.SetFlag(C_Gui_TabRow::kShown, false);
    }
    std::ranges::for_each(starts, endRun);
}

} // namespace client
