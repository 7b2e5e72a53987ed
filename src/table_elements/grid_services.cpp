#include "table_elements/grid_services.h"

#include "base/xml/xml_string.h"
#include "forms/recorded_step.h"
#include "forms/shortcuts.h"
#include "forms/windows/form_tooltip.h"
#include "table/inspection.h"

namespace client {

C_Gui_ToolTip* C_ElementGrid::GetToolTip() const
{
    const C_Client__Element* element = GetGridElement();
    I_FormToolTip* tip = element && element->GetForm() ? element->GetForm()->GetToolTip() : nullptr;
    return tip ? &tip->GetWindow() : nullptr;
}

void WriteColumnContent(const C_Gui_Table& grid, int32_t gridColumn, int32_t columnType,
                        std::span<const int32_t> selectedRows, bool withSecondImages, C_XmlString& xml)
{
    C_StringU type;
    type.Format(u"%u", columnType);
    xml.WriteElementU(u"CTP", type);
    WriteColumnValues(grid, gridColumn, selectedRows, xml);
    WriteColumnStyles(grid, gridColumn, xml);
    WriteColumnTextColors(grid, gridColumn, xml);
    WriteTreeColumn(grid, gridColumn, selectedRows, withSecondImages, xml);
}

// Columns that share the room count with the width that the server gave them: they would take any room.
static int32_t GetWantedWidth(const C_Gui_TabHeader& header)
{
    constexpr WidgetLength kWithoutWidth{100}; // for columns to which the server gave none, as when they share the room
    int32_t width = header.GetTotalWidth();
    for (int32_t i = 0; i < header.GetEntryCount(); ++i) {
        const C_Gui_TabHeaderInfo& entry = *header.GetEntry(i);
        if (entry.proportional && entry.TakesRoom())
            width += (entry.requestedWidth > 0 ? entry.requestedWidth : kWithoutWidth) - entry.GetWidth();
    }
    return std::max(width, 0);
}

void MeasureGridContent(C_Gui_Table& grid, const C_Client__Element& element, int32_t givenWidth, int32_t& width,
                        int32_t& height)
{
    constexpr int32_t kLargest = 2560;
    const int32_t frame = element.HasFrameStyle() ? 2 : 0;
    grid.RecalcLayout(); // some columns are as wide as their content
    width = std::min(GetWantedWidth(grid.GetHeader()) + frame, kLargest);
    height = std::min(grid.MeasureHeightAt((givenWidth >= 0 ? givenWidth : width) - frame) + frame, kLargest);
}

bool LeavesGridWithTab(const C_Gui_Table& grid, const C_Client__Element& element)
{
    constexpr uint32_t kTabLeaves = 0x40000000;
    if (element.GetStyle(false) & kTabLeaves || element.IsInsideReadOnly())
        return true;
    for (int32_t i = 1; i < grid.GetColumnCount(); ++i) {
        const C_Gui_TabStamp& stamp = grid.GetColumn(i)->GetStamp();
        if (stamp.IsEditable() && !stamp.isReadOnly)
            return false;
    }
    return true;
}

void EnterRecordedValue(C_Gui_TabField& cell, const C_StringU& value, bool convertCarets)
{
    if (C_Gui_TabFieldValue* number = AsValueCell(&cell))
        number->SetValue(ParseRecordedDouble(value));
    else
        cell.SetText(value, false, convertCarets);
}

int32_t FindRecordedRow(const C_Gui_Table& grid, const S_ShortcutEntry& entry, int32_t gridColumn)
{
    const int32_t likely = grid.RowToDisplay(entry.GetNumber(0));
    // A click may have changed a mark before its row was recorded, so the mark is not compared.
    const C_Gui_TabColumn* column = grid.GetColumn(gridColumn);
    const bool isMark = column && column->GetStamp().IsCheckBox();
    std::vector<int32_t> compared;
    for (int32_t i = 1; i < grid.GetColumnCount(); ++i) {
        if (!isMark || i != gridColumn)
            compared.push_back(i - 1);
    }
    if (entry.narrowText.IsEmpty() || compared.empty())
        return grid.IsRow(likely) ? likely : -1;
    const int32_t changed = entry.action == ShortcutAction::SetValue ? gridColumn - 1 : -1;
    const int32_t row = FindRowByValues(grid, entry.narrowText, changed, entry.text, &compared, likely);
    if (row < 0)
        entry.ReportMissingRow();
    return row;
}

} // namespace client
