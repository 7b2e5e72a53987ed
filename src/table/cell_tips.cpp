// Tips that show what does not fit into a cell.
#include "table/grid.h"

#include "gui/lengths.h"
#include "gui/tip_reader.h"

namespace client {

namespace {

// The table's own tip text, when it begins with this mark, is shown alone beside the mouse, with
// the mark cut off.
constexpr std::u16string_view kAlone = u"<AUTOMATIC_TOOLTIP_OFF>";

// False: the text fits. `wraps`: it has several lines, which the cell shows only in part.
bool IsTextCut(const C_Gui_Table& table, C_Gui_TabField& cell, bool& wraps)
{
    const CRect rect = table.GetCellRect(cell.GetColumn(), cell.GetRow());
    C_Gui_TabStamp& stamp = table.GetColumn(cell.GetColumn())->GetStamp().GetStampForField(&cell);
    C_StringU text = cell.GetSeenText();
    text.TrimRight();
    const int32_t mode = stamp.GetDrawTextMode();
    const bool hasLineFeeds = text.FindChar(u'\n') >= 0;
    wraps = mode == DT_WORDBREAK || (mode != DT_SINGLELINE && hasLineFeeds);
    if (stamp.IsImage() || stamp.IsCheckBox() || text.IsEmpty())
        return false;
    if (wraps && stamp.MeasureCell(&cell, rect.Width(), false, false) > rect.Height())
        return true;
    // Text that wraps at words is limited by the height alone, which was tested above, so its
    // width does not count.
    if (mode == DT_WORDBREAK)
        return false;
    const S_CellMargins margins = stamp.GetMargins();
    // A cell 100 wide with margins of 3 and 3 leaves 94, less two insets and, if it has a button,
    // the width of that.
    const int32_t room = rect.Width() - margins.left - margins.right - 2 * kTextInset -
                         (stamp.AsButtonStamp() ? GetCellButtonWidth() : 0);
    return stamp.GetContentWidth(cell) > room || (mode == DT_SINGLELINE && hasLineFeeds);
}

} // namespace

bool C_Gui_Table::CompleteTip(S_ToolTipInfo& tip)
{
    constexpr WidgetLength kBesideMouse{12}, kBelowMouse{22};
    if (mEdit.GetWindow())
        return false;
    CPoint point;
    GetCursorPos(&point);
    const CPoint mouse = point;
    ScreenToClient(&point);
    const C_StringU own = GetHeaderToolTipText();
    if (own.StartsWith(C_StringU(kAlone))) {
        tip.text = own.Mid(static_cast<int32_t>(kAlone.size()));
        tip.corner = mouse + CSize(-kBesideMouse, kBelowMouse);
        return true;
    }
    // Outside the data area row and column stay -1, and column 0 gets no tip of its cells either.
    const int32_t row = mDataRect.PtInRect(point) ? RowFromY(point.y) : -1;
    const int32_t column = row < 0 ? -1 : ColumnFromPoint(point);
    C_Gui_TabField* cell = column > 0 ? GetField(column, row) : nullptr;
    bool wraps = false;
    if (!cell || !IsTextCut(*this, *cell, wraps))
        return false;

    C_StringU text = cell->GetSeenText();
    text.TrimRight();
    // Only the text of the cell goes through MakeTipText; the table's own tip is added below it as
    // it stands.
    text = MakeTipText(text);
    if (!own.IsEmpty()) {
        text.AppendText(u"\n<hr=90%>\n\n");
        text.Append(own);
    }
    tip.text = text;
    // The tip has the font of the cell, and its text lies exactly over the text that is cut.
    const uint16_t fontId = GetCellFontId(*cell, HasFocus(), IsRowSelected(row));
    LOGFONT described;
    // If the font cannot be described, the tip keeps the one it came with.
    if (GetObject(GetFont(fontId), sizeof described, &described))
        tip.font = described;
    const CRect rect = GetCellRect(column, row);
    const int32_t free = rect.Height() - GetTextHeight(fontId);
    const int32_t margin = GetColumn(column)->GetStamp().GetMargins().left;
    // Wrapped text starts at the top, other text is centred: with a cell height of 20 and a text
    // height of 14, `free` is 6 and the tip begins 2 below the top edge.
    CPoint corner(rect.left + margin - 1, wraps ? rect.top - 1 : rect.top + free / 2 - 1);
    ClientToScreen(&corner);
    tip.corner = corner;
    return true;
}

} // namespace client
