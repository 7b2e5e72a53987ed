/*
 * Keeps the cells of one column in step with the rows of its table, and hands changes of its
 * header on to the table. Cells that the column owns are raw pointers in mCells, null until
 * GetField makes and fills them. mMade counts the existing ones in each block of 1024 rows, so
 * that ForEachField can pass over empty blocks; whatever puts a cell in or takes one out must
 * therefore adjust or recount it. Each cell also stores its own column and row, which have to be
 * set again whenever it moves.
 */
#include "table/columns.h"

#include "table/column_kinds.h"
#include "table/grid.h"

namespace client {

C_Gui_TabColumn::C_Gui_TabColumn(C_Gui_Table& table, C_Gui_TabHeaderInfo& entry, std::unique_ptr<C_Gui_TabStamp> stamp,
                                 bool ownsCells, int32_t tag)
    : mTable(table)
    , mEntry(entry)
    , mStamp(std::move(stamp))
    , mTag(tag)
    , mbOwnsCells(ownsCells)
{
    // The parameter `stamp` is empty after the move above, so the stamp can only be reached
    // through mStamp.
    mStamp->SetEntry(&entry);
}

C_Gui_TabColumn::~C_Gui_TabColumn()
{
    if (!mStamp->AsTreeStamp()) {
        while (!mCells.empty()) {
            delete mCells.back();
            mCells.pop_back();
        }
    }
}

void C_Gui_TabColumn::SetIndex(int32_t index)
{
    if (mIndex == index)
        return;
    mIndex = index;
    mStamp->SetColumnIndex(index);
    // Only the column part of the place changes; each cell keeps its row.
    ForEachField([index](C_Gui_TabField& cell) { cell.SetPlace(index, cell.GetRow()); });
}

// --- Cells ----------------------------------------------------------------------------------------------------------

C_Gui_TabField* C_Gui_TabColumn::FindField(int32_t row) const
{
    return row >= 0 && row < static_cast<int32_t>(mCells.size()) ? mCells[static_cast<size_t>(row)] : nullptr;
}

void C_Gui_TabColumn::CountMade()
{
    // Rounds up, so that a last block that is not full has a counter too: 1025 cells give (1025 +
    // 1023) / 1024 = 2 blocks.
    mMade.assign((mCells.size() + kBlock - 1) / kBlock, 0);
    for (size_t row = 0; row < mCells.size(); ++row)
        mMade[row / kBlock] += mCells[row] != nullptr;
}

C_Gui_TabField* C_Gui_TabColumn::GetField(int32_t row)
{
    if (C_Gui_TabField* cell = FindField(row))
        return cell;
    if (!mTable.IsRow(row))
        return nullptr;
    if (mbOwnsCells)
        return MakeField(row);
    // Such a cell is not kept in mCells. The element is asked on each call, and the place is set
    // each time.
    C_Gui_TabField* cell = mTable.GetVirtualCell(mIndex, row);
    if (cell)
        cell->SetPlace(mIndex, row);
    return cell;
}

std::unique_ptr<C_Gui_TabField> MakeCell(C_Gui_Table& table, C_Gui_TabField::Kind kind)
{
    using Kind = C_Gui_TabField::Kind;
    switch (kind) {
    case Kind::Plain: return std::make_unique<C_Gui_TabField>(table);
    case Kind::Number: return std::make_unique<C_Gui_TabFieldNum>(table);
    case Kind::Currency: return std::make_unique<C_Gui_TabFieldCurrency>(table);
    case Kind::Date: return std::make_unique<C_Gui_TabFieldDatum>(table);
    case Kind::Text: return std::make_unique<C_Gui_TabFieldMask>(table);
    case Kind::TreeNode: break; // the element makes its nodes
    }
    // Reached for tree nodes. MakeField then returns null, so a row of a tree without a node stays
    // empty.
    return nullptr;
}

C_Gui_TabField* C_Gui_TabColumn::MakeField(int32_t row)
{
    // The element gives each cell of a typeless column its kind, with EnsureFieldType.
    if (mStamp->IsTypeless() || row >= static_cast<int32_t>(mCells.size()))
        return nullptr;
    C_Gui_TabField* cell = MakeCell(mTable, mStamp->GetCellKind()).release();
    if (!cell)
        return nullptr;
    // The cell is stored, counted and placed before it is filled. If the filling asks for this
    // cell again, GetField finds it instead of making a second one.
    mCells[static_cast<size_t>(row)] = cell;
    ++mMade[static_cast<size_t>(row) / kBlock];
    cell->SetPlace(mIndex, row);
    mTable.FillNewCell(*cell);
    return cell;
}

void C_Gui_TabColumn::ResizeFieldList(int32_t count)
{
    if (!mbOwnsCells)
        return;
    const bool isTree = mStamp->AsTreeStamp(); // trees own their nodes
    // Runs back from the end and visits only rows that go: with 5 cells and a count of 3 these are
    // 4 and 3, and none if the list grows. The count must not be negative, as the cast would make
    // it huge.
    for (size_t row = mCells.size(); row-- > static_cast<size_t>(count);) {
        C_Gui_TabField* cell = std::exchange(mCells[row], nullptr);
        mMade[row / kBlock] -= cell != nullptr;
        if (!isTree)
            delete cell;
    }
    mCells.resize(static_cast<size_t>(count), nullptr);
    // Gives memory back only when less than half of it is in use, so that small changes of the row
    // count do not move the list each time.
    if (mCells.capacity() / 2 > mCells.size())
        mCells.shrink_to_fit();
    // Blocks that are cut off have been counted down to 0 by the loop; new ones start with 0.
    mMade.resize((mCells.size() + kBlock - 1) / kBlock, 0);
}

void C_Gui_TabColumn::SetFields(std::vector<C_Gui_TabField*> cells)
{
    const auto count = static_cast<int32_t>(cells.size());
    if (count != mTable.GetRowCount())
        mTable.SetRowCount(count);
    // From here on `cells` holds the former list and mCells the new one.
    std::swap(mCells, cells);
    const bool isTree = mStamp->AsTreeStamp();
    for (C_Gui_TabField* cell : cells) {
        if (!cell)
            continue;
        // Nodes are not deleted, only marked as being in no row. The loop below gives a row again
        // to those that the new list holds, so it has to come second.
        if (isTree)
            cell->SetPlace(mIndex, -1);
        else if (cell->GetRow() >= count || mCells[static_cast<size_t>(cell->GetRow())] != cell)
            delete cell;
    }
    for (int32_t row = 0; row < count; ++row) {
        if (C_Gui_TabField* cell = mCells[static_cast<size_t>(row)])
            cell->SetPlace(mIndex, row);
    }
    CountMade();
}

// Expects a row inside the list, which EnsureFieldType has checked, and deletes the former cell.
// Unlike MakeField it does not have the new cell filled.
void C_Gui_TabColumn::Replace(int32_t row, C_Gui_TabField* cell)
{
    C_Gui_TabField* former = std::exchange(mCells[static_cast<size_t>(row)], cell);
    // Adds 1 if a cell comes into an empty place, takes 1 away if one leaves without a successor,
    // and adds 0 if one cell follows another.
    mMade[static_cast<size_t>(row) / kBlock] += int32_t{cell != nullptr} - int32_t{former != nullptr};
    delete former;
    if (cell)
        cell->SetPlace(mIndex, row);
}

C_Gui_TabField* C_Gui_TabColumn::EnsureFieldType(int32_t row, int32_t cellType)
{
    if (row < 0 || row >= static_cast<int32_t>(mCells.size()))
        return nullptr;
    if (cellType == 0) {
        Replace(row, nullptr);
        return nullptr;
    }
    // Kinds without a cell of their own keep a text, which suits the label that MakeStampForCell
    // makes for them.
    const C_Gui_TabField::Kind kind = FindColumnKind(cellType).cell.value_or(C_Gui_TabField::Kind::Text);
    C_Gui_TabField* cell = FindField(row);
    // Compares what the cell keeps, not the number. A change from 257 to 0x1001 leaves the cell as
    // it is, since both keep a Number; from 257 to 258 the old cell is deleted, and pointers to it
    // become invalid.
    if (!cell || cell->GetKind() != kind) {
        Replace(row, MakeCell(mTable, kind).release());
        cell = FindField(row);
    }
    return cell;
}

void C_Gui_TabColumn::DropField(const C_Gui_TabField& cell)
{
    // The cell may have been replaced, or may have no row. Then the entry at its place is not this
    // cell and must stay.
    if (FindField(cell.GetRow()) != &cell)
        return;
    mCells[static_cast<size_t>(cell.GetRow())] = nullptr;
    --mMade[static_cast<size_t>(cell.GetRow()) / kBlock];
}

void C_Gui_TabColumn::ForgetFormattedTexts()
{
    ForEachField([](C_Gui_TabField& cell) {
        if (cell.GetFormatRef() != -1)
            cell.InvalidateText();
    });
}

void C_Gui_TabColumn::ApplyPermutation(std::span<const int32_t> rowOfDisplay)
{
    // An order for another number of rows is ignored. A fitting one must name each row exactly
    // once, or a cell would stand in two places and another would be lost.
    if (!mbOwnsCells || rowOfDisplay.size() != mCells.size())
        return;
    // A copy is needed, because the loop overwrites places whose former cells it still has to
    // read.
    const std::vector<C_Gui_TabField*> former = mCells;
    constexpr size_t kAhead = 24; // cells lie anywhere in memory, so they are fetched this many rows ahead
    for (size_t place = 0; place < former.size(); ++place) {
        // The 1 announces a write, since SetPlace changes the cell. Prefetching a null pointer
        // does not fault, so cells that are not made yet need no test.
        if (place + kAhead < former.size())
            __builtin_prefetch(former[static_cast<size_t>(rowOfDisplay[place + kAhead])], 1);
        C_Gui_TabField* cell = former[static_cast<size_t>(rowOfDisplay[place])];
        mCells[place] = cell;
        if (cell)
            cell->SetPlace(mIndex, static_cast<int32_t>(place));
    }
    // Cells may have moved from one block to another, so the counters are made anew.
    CountMade();
}

// --- Header and layout ----------------------------------------------------------------------------------------------

void C_Gui_TabColumn::SetRequestedWidth(int32_t width)
{
    mTable.GetHeader().SetRequestedWidth(mIndex, width);
}

void C_Gui_TabColumn::SetScrolling(bool scrolls)
{
    if (mEntry.isFixed == !scrolls)
        return;
    mEntry.isFixed = !scrolls;
    mTable.UpdateLayout();
    // The new layout can move the selected cell out of sight. A negative column means that no cell
    // is selected.
    if (const auto [column, row] = mTable.GetSelection().GetPlace(); column >= 0)
        mTable.EnsureCellVisible(column, row);
}

void C_Gui_TabColumn::SetCaption(int32_t line, const C_StringU& caption, const C_StringU& hint, bool editable,
                                 bool sunken, int32_t drawFlags)
{
    mTable.GetHeader().SetCaption(mIndex, line, caption, hint, editable, sunken, drawFlags);
}

void C_Gui_TabColumn::SetCaptionImages(int32_t left, int32_t centre, int32_t right)
{
    if (mEntry.lines.empty())
        return;
    C_Gui_TabHeaderInfo::C_Gui_TabHeaderLine& line = mEntry.lines.front();
    line.leftImage = left;
    line.centreImage = centre;
    line.rightImage = right;
    line.wasSet = true;
    // A picture in the centre ends the editing of this line. Taking it away again with -1 does not
    // bring the editing back; that needs SetCaption.
    if (centre != -1)
        line.isEditable = false;
    mTable.UpdateLayout(); // pictures may be higher than texts
}

void C_Gui_TabColumn::SetGroupEqualValues(bool on)
{
    if (std::exchange(mEntry.groupsEqualValues, on) != on)
        mTable.UpdateLayout();
}

} // namespace client
