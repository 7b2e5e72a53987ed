// The search by typing: the next row whose text begins with what the user has typed. Other than a list, a table begins
// with the current row also for the first letter, and drops a letter with which no row would fit any more.
#pragma once

#include "table/selection.h"

#include "gui/type_ahead.h"

#include "platform/framework/geometry.h"

namespace client {

class C_Gui_Table;

class C_Gui_TabTypeAhead
{
public:
    explicit C_Gui_TabTypeAhead(C_Gui_Table& table)
        : mTable(table)
    {
    }

    void OnChar(int32_t column, char16_t character); // searches from the current row on
    void Stop();                                     // the next letter begins a new search
    bool HasLedTo(const S_GridPlace& cell) const { return !mTyped.GetText().IsEmpty() && cell == mFound; }
    // Shows the text beside the cell, in the table's tip; an empty text hides it.
    void ShowText(const C_StringU& text, CPoint place);

private:
    int32_t FindRow(int32_t column, int32_t from) const; // -1 if no row fits

    C_Gui_Table& mTable;
    C_Gui_TypeAhead mTyped;
    S_GridPlace mFound; // the cell to which the letters so far have led
};

} // namespace client
