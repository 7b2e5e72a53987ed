// Tips that show what does not fit into a cell.
#include "table/grid.h"

#include "gui/tooltip.h"

namespace client {

bool C_Gui_Table::BuildCellToolTip(S_ToolTipInfo& tip)
{
    constexpr std::u16string_view kAlone = u"<AUTOMATIC_TOOLTIP_OFF>";
    if (mEditor)
        return false;
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    const int32_t row = mDataRect.PtInRect(point) ? RowFromY(point.y) : -1;
    const int32_t column = mHeader.ColumnFromX(point.x);
    C_Gui_TabField* cell = column > 0 && row >= 0 ? GetField(column, row) : nullptr;
    const C_StringU own = GetHeaderToolTipText();

    C_StringU text;
    if (cell && !own.StartsWith(C_StringU(kAlone))) {
        C_Gui_TabStamp& stamp = GetColumn(column)->GetStamp().GetStampForField(cell);
        const S_CellMargins margins = stamp.GetMargins();
        const int32_t room =
            GetColumnWidth(column) - margins.left - margins.right - 4 - (stamp.AsButtonStamp() ? 16 : 0);
        text = stamp.IsImage() || stamp.IsCheckBox() ? C_StringU() : cell->GetText();
        text.TrimRight();
        const bool wraps = stamp.GetDrawTextMode() != DT_SINGLELINE;
        const bool isCut =
            wraps ? stamp.MeasureCell(cell, GetColumnWidth(column), false, false) > GetRow(row)->GetHeight()
                  : stamp.GetContentWidth(*cell) > room || text.FindChar(u'\n') >= 0;
        if (!isCut)
            text.Clear();
        text.ReplaceText(u"<", u"&lt;");
    }
    if (!own.IsEmpty()) {
        if (!text.IsEmpty())
            text.AppendText(u"\n<hr=90%>\n\n");
        text.Append(own.StartsWith(C_StringU(kAlone)) ? own.Mid(static_cast<int32_t>(kAlone.size())) : own);
    }
    if (text.IsEmpty())
        return false;
    tip.text = text;
    return true;
}

} // namespace client
