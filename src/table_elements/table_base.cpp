/*
 * Unpacks what the server sends for a table and answers what the grid and the surrounding elements
 * ask about it. ReadGroups is the way in: it takes fields from the buffer in a fixed order, chosen
 * by group bits and protocol, and stores them in members. Work that must wait for the end of the
 * exchange is only noted in mPending, or kept as a list of ids until FollowColumnOrder consumes
 * it. The queries about columns go through GetColumnElement, which leads from a column on the
 * screen to its element in the server's order.
 */
#include "table_elements/table_base.h"

#include "table/inspection.h"
#include "table/tree_stamp.h"
#include "table_elements/column_element.h"
#include "widgets/radio_button.h"

#include "base/records/buffer.h"
#include "base/records/since.h"

#include "platform/system/system_values.h"

namespace client {

// --- Records --------------------------------------------------------------------------------------------------------

void C_Feme_TabelleBase::ReadCreationFields(C_Buffer& reader, int32_t protocol)
{
    // The calls below follow the layout of the record, not the protocol numbers: 864 and 866 come
    // after 909. A field newer than the protocol takes nothing from the buffer and keeps its
    // value. With protocol 600, the call for 548 reads two words and the one for 609 none.
    const auto read = [&]<class Value>(int32_t since, std::initializer_list<Value*> values) {
        for (Value* value : values) {
            if (protocol >= since)
                *value = static_cast<Value>(reader.ReadInt32Or(static_cast<int32_t>(*value)));
        }
    };
    S_GridColours& colours = mColourWords;
    // Takes the words that nothing here needs, because the fields behind them would shift if they
    // stayed in the buffer.
    int32_t unused = 0;
    // Servers before 864 do not send the gap, so without this line the value of an earlier record
    // would survive.
    options.subtreeGap = -1;
    read(0, {&colours.selectionText, &colours.selectionBack, &colours.inactiveText, &colours.inactiveBack});
    read(505, {&colours.hotBack, &colours.alternateBack});
    read(543, {&mTableOptions});
    read(548, {&colours.dropMarker, &colours.auxMarker});
    read(609, {&colours.background});
    read(769, {&mHeaderLineColour});
    read(816, {&mTreeIndent});
    read(822, {&unused});
    read(854, {&options.treeImages[0], &options.treeImages[1]});
    read(909, {&colours.hotText});
    // The margins are single bytes, and unlike the fields above they become 0 when the protocol
    // lacks them.
    S_CellMargins& margins = options.margins;
    for (int32_t* margin : {&margins.left, &margins.top, &margins.right, &margins.bottom})
        *margin = protocol >= since::kCellMargins ? reader.ReadInt8Or(0) : 0;
    read(864, {&options.subtreeGap});
    read(866, {&unused});
}

bool C_Feme_TabelleBase::ReadColorUpdate(C_Buffer& reader, int32_t protocol)
{
    // Collects the colours in a fresh copy, which replaces mColourWords only at the end. A colour
    // that this protocol does not carry therefore gets the initial value of S_GridColours, not the
    // one the table had.
    S_GridColours colours;
    // The first word also tells whether a scheme follows. If it is unset, nothing more is taken
    // from the buffer and the colours stay.
    if (!reader.ReadUInt32(colours.selectionText) || colours.selectionText == kUnsetColour)
        return false;
    for (COLORREF* colour : {&colours.selectionBack, &colours.inactiveText, &colours.inactiveBack, &colours.hotBack,
                             &colours.alternateBack, &colours.dropMarker, &colours.auxMarker})
        reader.ReadUInt32(*colour);
    if (protocol >= since::kHeaderBackgrounds)
        reader.ReadUInt32(colours.background);
    if (protocol >= since::kHeaderLines)
        reader.ReadUInt32(mHeaderLineColour);
    if (protocol >= since::kHotHeaderTexts)
        reader.ReadUInt32(colours.hotText);
    // ReadGroups goes on to the column order in the same buffer, so this word has to be consumed.
    reader.ReadInt32Or(0); // this field is not used
    mColourWords = colours;
    return true;
}

void C_Feme_TabelleBase::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // The order of these blocks is the order of the fields in the buffer. A block that is moved,
    // or that reads more or less than was sent, spoils each one after it.
    const int32_t protocol = GetProtocol();
    // Newer servers send the style word among the fields that all elements have.
    if (protocol >= since::kTableStyles && protocol < since::kStyleWords && groups & kStyleWordGroup)
        reader.ReadUInt32(mStyleWord);
    // Only the style word can have changed here, so the present attributes are also the old ones.
    // For a complete record this step is left out.
    if (protocol < since::kStyleWords && groups != kAllGroups && groups & kStyleWordGroup)
        ApplyStyles(mAttributeWord);
    if (groups == kAllGroups)
        ReadCreationFields(reader, protocol);
    if (groups & kRowCountGroup) {
        constexpr int32_t kMostRows = 10'000'000;
        // Limits what the server can ask for: -5 becomes 0, and 20,000,000 becomes 10,000,000.
        mServerRowCount = std::clamp(reader.ReadInt32Or(0), 0, kMostRows);
        mPending |= kRowCountChanged;
    }
    if (groups & kSeveralRowsGroup)
        options.allowsMultiSelection = reader.ReadBoolOr(false);
    // Until the selection is applied, the flag makes IsRowMarked look into mSelection.
    if (groups & kSelectionGroup) {
        mSelection.ReadNested(reader);
        mPending |= kSelectionArrived;
    }
    // A server that knows only one sort column leaves the second pair as it was.
    if (groups & kSortGroup && protocol >= since::kServerSorts) {
        reader.ReadInt32(mSortRequest.column);
        mSortRequest.direction = reader.ReadInt32Or(0);
        if (protocol >= since::kSecondSortColumn)
            reader.ReadInt32(mSortRequest.secondColumn);
        if (protocol >= since::kSecondSortDirection)
            reader.ReadInt32(mSortRequest.secondDirection);
    }
    // The read has to stand last in the condition, since it consumes bytes that are there only if
    // the group was sent.
    if (groups & kStyleDataGroup && protocol >= since::kRowStyles && mStyles.Read(reader, protocol))
        mPending |= kStylesArrived;
    if (groups & kFontGroup && protocol >= since::kSelectionFonts) {
        for (uint16_t& font : options.selectionFonts) {
            const uint16_t sent = reader.ReadUInt16Or(0xFFFF);
            // The exchange stores the new font and returns the former one, so the layout is
            // renewed only for a real change.
            if (std::exchange(font, sent) != sent)
                UpdateLayout(); // selected rows may be higher now
        }
    }
    // The result is kept because the colours are applied after the column order has been read.
    const bool hasColours =
        groups & kColourSchemeGroup && protocol >= since::kHeaderColours && ReadColorUpdate(reader, protocol);
    if (groups & kColumnOrderGroup && protocol >= since::kColumnOrder) {
        // A new order replaces one that has not been followed yet; the two are not merged.
        mColumnOrder.clear();
        reader.ReadList(4, [&] { mColumnOrder.push_back(reader.ReadInt32Or(-1)); });
    }
    // A complete record leaves colours that commands have set, while a separate colour update
    // overrides them.
    if (hasColours || groups == kAllGroups)
        ApplyColours(groups != kAllGroups);
}

// --- Columns --------------------------------------------------------------------------------------------------------

void C_Feme_TabelleBase::DeleteColumns()
{
    // This ends only because a column leaves the list while it is being deleted, as ForgetColumn
    // does it. One that stayed would be deleted again.
    while (C_TableColumnElement* last = mColumnElements.GetLast())
        delete last;
}

void C_Feme_TabelleBase::AddColumn(C_TableColumnElement& column, int32_t position)
{
    mColumnElements.InsertAt(position, &column);
    // The column with the nodes is remembered here; if another one with nodes is added, it takes
    // over.
    if (column.HasNodes()) {
        mTreeElement = &column;
        ShowNodeLines();
    }
    mPending |= kCaptionsChanged;
}

void C_Feme_TabelleBase::ForgetColumn(C_TableColumnElement& column)
{
    mColumnElements.Remove(&column);
    // The column is removed but not deleted here. A pointer left in mTreeElement would outlive it.
    if (mTreeElement == &column)
        mTreeElement = nullptr;
    mPending |= kCaptionsChanged;
}

C_TableColumnElement* C_Feme_TabelleBase::GetColumnElement(int32_t gridColumn) const
{
    const C_Gui_TabColumn* column = gridColumn > 0 ? GetColumn(gridColumn) : nullptr;
    if (!column)
        return nullptr;
    // Compares the grid's column objects, not positions, because mColumnElements keeps the
    // server's order when columns are moved on the screen. If the server's A, B, C are shown as C,
    // A, B, grid column 1 leads to C.
    for (C_TableColumnElement* element : mColumnElements) {
        if (element->GetGridColumn() == column)
            return element;
    }
    return nullptr;
}

int32_t C_Feme_TabelleBase::GetColumnNumber(int32_t gridColumn) const
{
    return mColumnElements.IndexOf(GetColumnElement(gridColumn));
}

void C_Feme_TabelleBase::FollowColumnOrder()
{
    // The exchange empties mColumnOrder, so an order is followed once. Ids without an element, or
    // whose element has no grid column, are skipped: from 7, 3, 9, with 3 not in the grid, the
    // columns of 7 and 9 remain in this order.
    std::vector<C_Gui_TabColumn*> order;
    for (const int32_t id : std::exchange(mColumnOrder, {})) {
        for (const C_TableColumnElement* column : mColumnElements) {
            if (column->GetId() == id && column->GetGridColumn())
                order.push_back(column->GetGridColumn());
        }
    }
    ReorderColumns(order);
}

void C_Feme_TabelleBase::ShowHeaderWhenNeeded()
{
    bool isNeeded = false;
    // Starts at 1 because entry 0 belongs to the row numbers, which do not call for a header.
    for (int32_t i = 1; i < GetColumnCount(); ++i) {
        const C_Gui_TabHeaderInfo& entry = *GetHeader().GetEntry(i);
        if (entry.isHidden)
            continue;
        for (const auto& line : entry.lines)
            isNeeded |= !line.caption.IsEmpty() || !line.hint.IsEmpty() || line.leftImage > 0 || line.centreImage > 0;
    }
    constexpr int32_t kFixed = 2; // the value that elements over the captions have set
    if (options.headerTracking != kFixed)
        options.headerTracking = isNeeded ? 0 : 1;
    GetHeader().SetShown(isNeeded);
}

// --- The element ----------------------------------------------------------------------------------------------------

C_Client__Element* C_Feme_TabelleBase::ElementFromPoint(const POINT& point)
{
    // A point outside the table ends the search before the children are asked. A point inside that
    // hits no child belongs to the table itself.
    if (!C_Client__Element::ElementFromPoint(point))
        return nullptr;
    for (C_Client__Element* child : GetChildren()) {
        // A column has no window, but the panel over its caption has one.
        if (child->GetContainerKind() == ContainerKind::Column)
            child = child->AsPanel()->GetChildren().GetAt(0);
        if (C_Client__Element* hit = child ? child->ElementFromPoint(point) : nullptr)
            return hit;
    }
    return this;
}

C_StringU C_Feme_TabelleBase::GetTooltipText() const
{
    // The first text found wins: that of the cell's style, then that of the column, then that of
    // the table. An open list suppresses them all.
    if (GetEdit().IsDropDownOpen())
        return {};
    const C_Gui_TabField* cell = GetField(GetMouse().GetHotCell().column, GetMouse().GetHotCell().row);
    if (cell && cell->GetStyle() && !cell->GetStyle()->text.IsEmpty())
        return cell->GetStyle()->text;
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    // Only x is looked at, so the column's text also appears over its cells, not just over its
    // caption.
    const C_TableColumnElement* element = GetColumnElement(GetHeader().ColumnFromX(point.x));
    const C_StringU text = element ? element->GetTooltipText() : C_StringU();
    return text.IsEmpty() ? C_Client__Element::GetTooltipText() : text;
}

C_StringU C_Feme_TabelleBase::FindContextMenuItem(std::span<const C_StringU> path) const
{
    const C_StringU rows = FindRowsByTexts(*this, {path.begin(), path.end()});
    return rows.IsEmpty() ? C_Client__PanelBase::FindContextMenuItem(path) : rows;
}

bool C_Feme_TabelleBase::MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    int32_t wholeWidth, wholeHeight;
    MeasureGridContent(*this, *this, asked.givenWidth, wholeWidth, wholeHeight);
    // A bar takes width only if the height is fixed and too small. With a given height of 200 and
    // content 260 high and 300 wide, the width becomes 300 plus that of the bar. If the height is
    // asked for too, the table can grow and needs no bar.
    const bool hasBarBeside = !asked.vertical && asked.givenHeight >= 0 && wholeHeight > asked.givenHeight;
    width = asked.horizontal ? wholeWidth + (hasBarBeside ? GetSystemMetrics(SM_CXVSCROLL) : 0) : width;
    height = asked.vertical ? wholeHeight : height;
    return true;
}

C_StringA C_Feme_TabelleBase::GetScrollStateString() const
{
    const int32_t topRow = std::max(GetScroll().GetTopRow(), 0);
    // The order of these six numbers is that of the arguments in RestoreScrollState, so both must
    // change together. If the table is scrolled only down, to row 6 beginning at 120, the text is
    // "0;120;0;0;6;0". An unscrolled table gives an empty text.
    const int32_t state[] = {GetHeader().GetScrollX(),
                             std::max(GetPositions().GetPosition(topRow) + GetScroll().GetTopRowOffset(), 0),
                             GetHeader().IsScrolledPastFixed() ? GetHeader().GetFirstVisibleEntry() : 0,
                             GetHeader().GetScrollOffset(),
                             topRow,
                             GetScroll().GetTopRowOffset()};
    C_StringA text;
    if (std::ranges::any_of(state, [](int32_t value) { return value != 0; }))
        text.Format("%d;%d;%d;%d;%d;%d", state[0], state[1], state[2], state[3], state[4], state[5]);
    return text;
}

void C_Feme_TabelleBase::RestoreScrollState(std::span<const int32_t> state)
{
    // A shorter state is accepted: from two numbers, the other four become -1.
    const auto value = [state](size_t index) { return index < state.size() ? state[index] : -1; };
    GetScroll().SetScrollState(value(0), value(1), value(2), value(3), value(4), value(5));
}

// --- What the grid asks ---------------------------------------------------------------------------------------------

C_StringU C_Feme_TabelleBase::GetFontDescription(uint16_t fontId) const
{
    return GetController()->GetFontCache().GetFontText(fontId).GetU();
}

C_ImageValueRepresentation* C_Feme_TabelleBase::GetStateImage0(int32_t column, int32_t value) const
{
    const C_TableColumnElement* element = GetColumnElement(column);
    return element ? FindStateImage(element->GetStyleSheet(), value, true, GetController()->GetGraphicTable())
                   : nullptr;
}

C_ImageValueRepresentation* C_Feme_TabelleBase::GetStateImage1(int32_t column, int32_t value) const
{
    const C_TableColumnElement* element = GetColumnElement(column);
    return element ? FindStateImage(element->GetStyleSheet(), value, false, GetController()->GetGraphicTable())
                   : nullptr;
}

uint16_t C_Feme_TabelleBase::GetColumnFormatId(int32_t column) const
{
    // Serves both a column that does not exist and one without a format of its own; either gets
    // the language of the controller.
    constexpr uint16_t kOfTheUser = 0xFFFF;
    const C_TableColumnElement* element = GetColumnElement(column);
    const uint16_t format = element ? element->GetFormatId() : kOfTheUser;
    return format == kOfTheUser ? GetController()->GetLanguage() : format;
}

bool C_Feme_TabelleBase::IsColumnReadOnly(int32_t column) const
{
    const C_TableColumnElement* element = GetColumnElement(column);
    // The qualified call asks the base class even if the column overrides GetStyle. A column
    // without an element counts as writable.
    return element && !(element->C_Client__Element::GetStyle(true) & kEnabled);
}

// The server's selection is applied only at the end of the exchange, but it counts here already.
bool C_Feme_TabelleBase::IsRowMarked(int32_t row) const
{
    // Without a waiting selection the loop does not run, so false does not mean that the row is
    // unselected in the grid. The server's numbers are turned into places on the screen before
    // they are compared.
    for (int32_t i = 0; mPending & kSelectionArrived && i < mSelection.GetCount(); ++i) {
        if (RowToDisplay(mSelection[i]) == row)
            return true;
    }
    return false;
}

} // namespace client
