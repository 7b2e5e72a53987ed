#include "table/type_ahead.h"

#include "table/grid.h"

#include "gui/tip_reader.h"
#include "gui/tooltip.h"

namespace client {

void C_Gui_TabTypeAhead::Stop(bool discardText)
{
    if (std::exchange(mbRunning, false))
        mTable.KillTimer(C_Gui_Table::kTypeAheadTimer);
    if (discardText && !mText.IsEmpty()) {
        mText.Clear();
        ShowText({}, {});
    }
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
    constexpr UINT kTypingTime = 2500;
    Stop(character == VK_ESCAPE);
    const C_Gui_TabField* current = mTable.GetCurrentField();
    if (!mTable.GetColumn(column) || !current || character == VK_ESCAPE)
        return;
    if (character == VK_BACK)
        mText.SetLength(mText.GetLength() - 1, 0);
    else if (character >= VK_SPACE)
        mText.AppendChar(character);
    if (mText.IsEmpty()) {
        Stop(true);
        return;
    }
    mbRunning = true;
    mTable.SetTimer(C_Gui_Table::kTypeAheadTimer, kTypingTime);

    const int32_t found = FindRow(column, current->GetRow());
    if (found >= 0)
        mTable.SetCurrentCell(column, found, {});
    else
        mText.SetLength(mText.GetLength() - 1, 0);
    const CRect cell = mTable.GetCellRect(column, found >= 0 ? found : current->GetRow());
    ShowText(mText, {cell.left + 12, cell.bottom - 18});
}

// Searches from the row `from` to the end, and then from the beginning. That row itself may be hidden by now.
int32_t C_Gui_TabTypeAhead::FindRow(int32_t column, int32_t from) const
{
    const C_Gui_TabRowPositions& positions = mTable.GetPositions();
    int32_t row = positions.NextShown(from - 1);
    for (int32_t left = positions.GetShownCount(); left > 0; --left) {
        row = row < 0 ? positions.NextShown(-1) : row;
        if (mTable.GetCellText(column, row).StartsWith(mText))
            return row;
        row = positions.NextShown(row);
    }
    return -1;
}

} // namespace client
