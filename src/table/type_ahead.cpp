/*
 * Finds a row by the letters that the user types: OnChar adds a letter to the text so far, FindRow
 * looks for a shown row that begins with it, and the table's tip shows the text. The timer is set
 * anew with each letter, and Stop clears both the text and the tip.
 */
#include "table/type_ahead.h"

#include "table/grid.h"

#include "gui/tip_reader.h"
#include "gui/tooltip.h"

namespace client {

void C_Gui_TabTypeAhead::Stop()
{
    mTable.KillTimer(C_Gui_Table::kTypeAheadTimer);
    // The tip belongs to the table, so it is left alone when no typed text can be showing in it.
    if (mTyped.GetText().IsEmpty())
        return;
    mTyped.Forget();
    ShowText({}, {});
}

void C_Gui_TabTypeAhead::ShowText(const C_StringU& text, CPoint place)
{
    C_Gui_ToolTip* tip = mTable.GetToolTip();
    if (!tip)
        return;
    tip->SetHidesOnKey(text.IsEmpty());
    if (text.IsEmpty()) {
        tip->HideTip();
        return;
    }
    mTable.ClientToScreen(&place);
    tip->SetBalloonLayout(true);
    tip->ShowTipAt(MakeTipText(text), place, true);
}

void C_Gui_TabTypeAhead::OnChar(int32_t column, char16_t character)
{
    int32_t row = mTable.GetSelection().GetUserPlace().row;
    if (!mTable.IsRow(row))
        return;
    mTyped.Type(character);
    if (const int32_t found = FindRow(column, row); found >= 0) {
        row = found;
        mTable.GetSelection().SetCurrent(column, row, {});
    } else {
        mTyped.Type(VK_BACK); // the letter does not count
    }
    mFound = {column, row};
    // Until then, the tip stays beside the cell.
    mTable.SetTimer(C_Gui_Table::kTypeAheadTimer, C_Gui_TypeAhead::kPause);
    const CRect cell = mTable.GetCellRect(column, row);
    ShowText(mTyped.GetText(), {cell.left + 12, cell.bottom - 18});
}

// Searches from the row `from` to the end, and then from the beginning. That row itself may be hidden by now.
int32_t C_Gui_TabTypeAhead::FindRow(int32_t column, int32_t from) const
{
    const C_StringU& text = mTyped.GetText();
    const C_Gui_TabRowPositions& positions = mTable.GetPositions();
    // Starting one row earlier lets the current row match too. With rows 2, 5 and 8 shown and
    // `from` 5, the search tries 5, 8 and 2, then the count ends it.
    int32_t row = positions.NextShown(from - 1);
    for (int32_t left = text.IsEmpty() ? 0 : positions.GetShownCount(); left > 0; --left) {
        row = row < 0 ? positions.NextShown(-1) : row;
        if (mTable.GetCellText(column, row).StartsWith(text))
            return row;
        row = positions.NextShown(row);
    }
    return -1;
}

} // namespace client
