// A column of a table: its cells, the stamp that paints and edits them, and its entry in the header.
//
// Cells are made when they are first needed, and the element then fills them (C_Gui_Table::FillCell). If only one page
// of a table was ever shown, only the cells of that page exist.
#pragma once

#include "table/cells.h"

#include <algorithm>
#include <optional>
#include <span>
#include <vector>

namespace client {

class C_Gui_TabHeaderInfo;
class C_Gui_TabStamp;

// A sorted order, both ways: displayOfRow[row] is a row's place on the screen, rowOfDisplay[place] the row that is
// there.
struct S_TabOrder
{
    std::vector<int32_t> displayOfRow;
    std::vector<int32_t> rowOfDisplay;
};

class C_Gui_TabColumn
{
public:
    C_Gui_TabColumn(C_Gui_Table& table, C_Gui_TabHeaderInfo& entry, std::unique_ptr<C_Gui_TabStamp> stamp,
                    bool ownsCells, int32_t tag);
    ~C_Gui_TabColumn();
    C_Gui_TabColumn(const C_Gui_TabColumn&) = delete;
    C_Gui_TabColumn& operator=(const C_Gui_TabColumn&) = delete;

    C_Gui_TabHeaderInfo& GetEntry() const { return mEntry; }
    C_Gui_TabStamp& GetStamp() const { return *mStamp; }
    int32_t GetIndex() const { return mIndex; }
    void SetIndex(int32_t index); // also sets the index of the cells
    int32_t GetTag() const { return mTag; }

    // --- Cells ---

    bool OwnsCells() const { return mbOwnsCells; } // false: the element is asked for each cell (GetVirtualCell)
    C_Gui_TabField* GetField(int32_t row);         // null outside the rows, and for cells without a type
    C_Gui_TabField* FindField(int32_t row) const;  // null also for a cell that is not made yet
    // Visits the cells that exist, without a look at each row of a large table.
    template <class Visit> void ForEachField(Visit visit) const
    {
        for (size_t block = 0; block < mMade.size(); ++block) {
            const size_t end = std::min((block + 1) * kBlock, mCells.size());
            for (size_t row = block * kBlock; mMade[block] > 0 && row < end; ++row) {
                if (mCells[row])
                    visit(*mCells[row]);
            }
        }
    }
    void ResizeFieldList(int32_t count);
    // Takes the cells over, one for each row; the table gets as many rows. Nodes of trees belong to their tree.
    void SetFields(std::vector<C_Gui_TabField*> cells);
    // Returns the cell if it can hold values of that type, or else a new one in its place. Type 0: there is no cell.
    C_Gui_TabField* EnsureFieldType(int32_t row, int32_t cellType);
    void DropField(const C_Gui_TabField& cell); // must be called before another owner deletes the cell
    void ForgetFormattedTexts();                // called after a change of the format

    // --- Order ---

    // Null for columns that cannot be sorted. Direction 1 is ascending, everything else the exact reverse. Ties go by
    // the places in a former order.
    std::optional<S_TabOrder> SortPermutation(int32_t direction, const std::vector<int32_t>* tieBreak = nullptr);
    // Place i gets the cell that stood at rowOfDisplay[i].
    void ApplyPermutation(std::span<const int32_t> rowOfDisplay);

    // --- Header and layout ---

    void SetRequestedWidth(int32_t width); // the width that the server asks for; -1: all that the others leave
    void SetScrolling(bool scrolls);       // false: the column stays at the left
    void SetCaption(int32_t line, const C_StringU& caption, const C_StringU& hint = {}, bool editable = false,
                    bool sunken = false, int32_t drawFlags = -1);
    void SetCaptionImages(int32_t left, int32_t centre, int32_t right);
    // The cells stand below those of the column before, in the same row; or, sized, beside them.
    void SetJoinedToPrevious(bool join);
    void SetJoinedSized();
    void SetGroupEqualValues(bool on); // neighbours with the same text look like one cell

private:
    C_Gui_TabField* MakeField(int32_t row);
    void Replace(int32_t row, C_Gui_TabField* cell);
    void CountMade();
    void FetchAhead(int32_t row) const;

    C_Gui_Table& mTable;
    C_Gui_TabHeaderInfo& mEntry;
    std::unique_ptr<C_Gui_TabStamp> mStamp;
    static constexpr size_t kBlock = 1024;
    std::vector<C_Gui_TabField*> mCells; // null for cells that are not made yet
    std::vector<int32_t> mMade;          // how many cells of each block exist
    int32_t mIndex = -1;
    const int32_t mTag;
    const bool mbOwnsCells;
};

} // namespace client
