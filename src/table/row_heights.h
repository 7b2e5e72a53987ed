// How high the rows of a table are, and which of them stay at its top. Rows are measured when something about them has
// changed. As long as no cell is special, one measure holds for all.
#pragma once

#include "table/row_positions.h"

namespace client {

class C_Gui_Table;

class C_Gui_TabRowHeights
{
public:
    explicit C_Gui_TabRowHeights(C_Gui_Table& table)
        : mTable(table)
    {
    }

    const C_Gui_TabRowPositions& GetPositions() const { return mPositions; }
    int32_t GetStandardHeight() const { return mStandardHeight; } // the height of rows with nothing special
    int32_t GetLastFixedRow() const { return mLastFixedRow; }     // -1: all rows scroll
    int32_t GetFixedHeight() const { return mPositions.GetPosition(mLastFixedRow + 1); }
    bool HasVariableHeights() const;
    // True: in at least one column, a cell in this font has another height than the others.
    bool ChangesHeight(uint16_t fontId) const;

    void SetRowCount(int32_t count);
    void RowShownChanged(int32_t row);
    void MeasureRowAgain(int32_t row);
    void MeasureRowAlone(int32_t row); // called if one of the row's cells is unlike the others of its column
    void MeasureAll() { mbMeasureAll = true; }
    bool IsAllDue() const { return mbMeasureAll; }
    void Update(); // measures what has changed

private:
    void GroupEqualValues();
    int32_t ComputeStandardHeight(bool withVariable) const;
    int32_t MeasureRow(int32_t row);
    void FindFixedRows();

    C_Gui_Table& mTable;
    C_Gui_TabRowPositions mPositions;
    std::vector<int32_t> mRowsToMeasure;
    int32_t mStandardHeight = 0;
    int32_t mAlikeHeight = 0; // without the columns whose cells differ in height
    int32_t mLastFixedRow = -1;
    bool mbMeasureAll = true;
};

} // namespace client
