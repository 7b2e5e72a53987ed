// What the two configuration boxes have in common, the list and the one that folds: their record, and what they hold.
#pragma once

#include "forms/stand_in.h"

#include "base/archived_values.h"

namespace client {

class C_Fe__KBTableData : public C_StandInContainer
{
public:
    C_Fe__KBTableData(C_Buffer& reader, C_Client__Form* form);

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

    // The first row with a mark in a column of radio buttons; -1 without one.
    int32_t FindMarkedRow() const;
    // Columns of the grid, which has one more in front.
    bool SendSelectionChanged(int32_t gridColumn, int32_t row, bool selected);
    bool RequestExplanation(int32_t gridColumn, int32_t row); // only the symbols have any

protected:
    enum BoxGroup : uint32_t {
        kSelectedRowGroup = 0x10000,
        kSortGroup = 0x40000,
        kRowCountGroup = 0x100000,
        kColumnCountGroup = 0x200000,
        kHeaderGroup = 0x400000,
        kValueRowGroup = 0x800000,
    };

    // Words as the server sends them, for the rows that are chosen.
    int32_t mColours[8] = {-1, -1, -1, -1, -1, -1, -1, -1};
    int32_t mRowCount = 0;
    int32_t mColumnCount = 0;
    int32_t mValueRow = -1; // whose value the value column shows
    int32_t mValueColumn = -1;
    int32_t mSelectedRow = -1;
    int32_t mSelectedColumn = -1;
    bool mbSelectedByClick = false;
    int32_t mSortColumn = -1;
    int32_t mSortDirection = 0;
    bool mbShowsHeader = false;
    C_StringU mText;
    int32_t mDropDownRows = -1;
    bool mbOption = false;

private:
    void ReadCreationFields(C_Buffer& reader);
    void ReadValueRow(C_Buffer& reader);
};

// The whole list as a table.
class C_Feme_DBSKonfigBoxTable : public C_Fe__KBTableData
{
public:
    using C_Fe__KBTableData::C_Fe__KBTableData;
};

// One row with a list that folds out.
class C_Feme_DBSKonfigBoxTableCompact : public C_Fe__KBTableData
{
public:
    using C_Fe__KBTableData::C_Fe__KBTableData;
};

} // namespace client
