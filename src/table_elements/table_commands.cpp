// What the server can tell or ask a table.
#include "table_elements/table.h"

#include "forms/element_commands.h"
#include "table_elements/column_element.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

// --- Lines and bars -------------------------------------------------------------------------------------------------

template <bool S_GridOptions::*option> void SetOption(C_Feme_Tabelle& table, bool isOn)
{
    table.options.*option = isOn;
    table.UpdateLayout();
}

template <bool S_GridOptions::*shown, COLORREF S_StampSettings::*lines>
void SetLineColour(C_Feme_Tabelle& table, int32_t colour)
{
    table.options.*shown = true;
    for (int32_t column = 0; column < table.GetColumnCount(); ++column)
        ColourLines(table.GetColumn(column)->GetStamp(), lines, colour);
    table.UpdateLayout();
}

// The background of every other row.
void SetStripeColour(C_Feme_Tabelle& table, COLORREF colour)
{
    const bool isSystemColour = colour >> 24 == 0xFD;
    const COLORREF plain = isSystemColour ? GetSysColor(colour & 0xFFFFFF) : colour & 0xFFFFFF;
    table.colours.alternateBack = colour == kDefaultColour ? kUnsetColour : plain;
    table.Invalidate();
}

// --- The current cell -----------------------------------------------------------------------------------------------

// Selects this part of the text when the editor in the cell opens.
void SelectInCell(C_Feme_Tabelle& table, int32_t start, int32_t end)
{
    table.GetController()->WantSelection(table.GetId(), start, end);
}

// Opens the editor at the end of the exchange.
void FocusCell(C_Feme_Tabelle& table)
{
    table.GetController()->WantEditing(table.GetId());
}

// Answers with the column in which the selection is, if the table remembers one.
void QueryCurrentColumn(C_Feme_Tabelle& table, C_Buffer& answer)
{
    const int32_t column = table.GetSelection().GetPlace().column;
    const bool isKnown = column >= 0 && table.options.remembersColumn && table.GetSelection().GetCount() > 0;
    answer.WriteInt32(isKnown ? column : 0);
}

// --- Rows -----------------------------------------------------------------------------------------------------------

// Answers with the row that lies the requested number of places further on. From a row that does not exist, a positive
// offset leads to the first row, any other to the last one.
void QueryNeighbour(C_Feme_Tabelle& table, C_Buffer& request, C_Buffer& answer)
{
    const int32_t row = request.ReadInt32Or(-1), offset = request.ReadInt32Or(0);
    const int32_t end = offset < 1 ? table.GetRowCount() - 1 : 0;
    const int64_t place = table.IsRow(row) ? int64_t{table.RowToDisplay(row)} + offset : end;
    const bool isThere = place >= 0 && place < table.GetRowCount();
    answer.WriteInt32(isThere ? table.DisplayToRow(static_cast<int32_t>(place)) : -1);
}

// Answers by which columns the rows are sorted.
void QuerySortOrder(C_Feme_Tabelle& table, C_Buffer& answer)
{
    const C_Gui_TabHeader& header = table.GetHeader();
    C_StringU order;
    for (const int32_t column : {header.sortEntry, header.previousSortEntry}) {
        const C_TableColumnElement* element = table.GetColumnElement(column);
        const int32_t marker = element ? header.GetEntry(column)->sortMarker : int32_t{C_Gui_Table::kNotSorted};
        if (marker == C_Gui_Table::kNotSorted)
            break;
        if (!order.IsEmpty())
            order.AppendText(u", ");
        order.Append(element->GetNameA().ToStringU());
        order.AppendText(marker == C_Gui_Table::kAscending ? u"  ASC " : u"  DESC ");
    }
    answer.WriteStringU(order);
}

// --- Scrolling ------------------------------------------------------------------------------------------------------

void SetScrollPosition(C_Feme_Tabelle& table, int32_t x, int32_t y)
{
    if (x >= 0)
        table.GetScroll().ScrollToX(x);
    if (y >= 0)
        table.GetScroll().ScrollToY(y);
}

void QueryScrollPosition(C_Feme_Tabelle& table, C_Buffer& answer)
{
    answer.WriteInt32(table.GetHeader().GetScrollX());
    const int32_t top = std::max(table.GetScroll().GetTopRow(), 0);
    answer.WriteInt32(std::max(table.GetPositions().GetPosition(top) + table.GetScroll().GetTopRowOffset(), 0));
}

// They take the rest of the record.
void ReadFeedbackAreas(C_Feme_Tabelle& table, C_Buffer& areas)
{
    table.GetDropPart()->ReadFeedbackAreas(areas);
}

constexpr S_WidgetCommand kTableCommands[] = {
    Order<&SelectInCell>(4),
    Order<&SetLineColour<&S_GridOptions::hasRowLines, &C_Gui_TabStamp::rowLineColour>, -1>(13),
    Order<&SetLineColour<&S_GridOptions::hasColumnLines, &C_Gui_TabStamp::columnLineColour>, -1>(14),
    Order<&C_Feme_Tabelle::ShowCell>(25),
    OrderForEach<&C_Fe__ScrollSlave::ScrollAcrossWith>(41),
    OrderForEach<&C_Fe__ScrollSlave::ScrollDownWith>(42),
    Order<&SetStripeColour, kNoColourWord>(64),
    Order<&SetGridColour<C_Feme_Tabelle, &S_GridColours::hotBack>, kColourNotSet>(74),
    Order<&SetScrollPosition>(113),
    Order<&ReadFeedbackAreas>(165),
    Order<&SetGridColour<C_Feme_Tabelle, &S_GridColours::hotText>, kColourNotSet>(209),
    Switch<&SetOption<&S_GridOptions::hasRowLines>>(13),
    Switch<&SetOption<&S_GridOptions::hasColumnLines>>(14),
    Switch<&SetOption<&S_GridOptions::allowsVerticalBar>>(118),
    Switch<&SetOption<&S_GridOptions::allowsHorizontalBar>>(119),
    Switch<&FocusCell>(161),
    Query<&QueryCurrentColumn>(24),
    Query<&QueryScrollPosition>(113),
    Query<&QueryNeighbour>(135),
    Query<&QueryNeighbour>(136),
    Query<&QuerySortOrder>(171),
};

} // namespace

constinit const S_WidgetCommands C_Feme_Tabelle::kCommands{kTableCommands};

} // namespace client
