// What the two configuration boxes have in common, the list and the one that folds: their record, and what they tell
// the server.
#pragma once

#include "forms/panel_base.h"

namespace client {

class C_Fe__KBColumnData;

class C_Fe__KBTableData
{
public:
    virtual ~C_Fe__KBTableData() = default;

    // The first row with a mark in a column of radio buttons; -1 without one.
    int32_t FindMarkedRow() const;
    // Columns of the grid, which has one more in front.
    bool SendSelectionChanged(int32_t gridColumn, int32_t row, bool selected);
    bool RequestExplanation(int32_t gridColumn, int32_t row); // only the symbols have any

    // --- Columns, which come and go as elements ---

    virtual void AddColumn(C_Fe__KBColumnData& /*column*/) {}
    virtual void UpdateColumn(C_Fe__KBColumnData& /*column*/, uint32_t /*groups*/) {}
    virtual void RemoveColumn(C_Fe__KBColumnData& /*column*/) {}

protected:
    enum BoxGroup : uint32_t {
        kSelectedRowGroup = 0x10000,
        kSortGroup = 0x40000,
        kRowCountGroup = 0x100000,
        kColumnCountGroup = 0x200000,
        kHeaderGroup = 0x400000,
        kValueRowGroup = 0x800000,
    };

    explicit C_Fe__KBTableData(C_Client__PanelBase& element)
        : mElement(element)
    {
    }
    void ReadBoxRecord(C_Buffer& reader, uint32_t groups);

    // Words as the server sends them, for the rows that are chosen.
    int32_t mBoxColours[8] = {-1, -1, -1, -1, -1, -1, -1, -1};
    int32_t mBoxRows = 0;
    int32_t mBoxColumns = 0;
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

    C_Client__PanelBase& mElement;
};

} // namespace client
