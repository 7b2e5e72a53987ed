#include "table_elements/box.h"

#include "forms/format_cache.h"
#include "forms/windows/form_tooltip.h"
#include "table/currency_stamps.h"
#include "table/date_stamps.h"
#include "table_elements/box_column.h"

#include "platform/system/system_values.h"

#include <numeric>

namespace client {

namespace {

constexpr int32_t kSymbols = 1; // the columns of the grid with a meaning of their own
constexpr int32_t kChoices = 2;
constexpr COLORREF kGrey = 0x808080; // of what cannot be chosen

} // namespace

// --- Birth and death ------------------------------------------------------------------------------------------------

C_Feme_DBSKonfigBoxTable::C_Feme_DBSKonfigBoxTable(C_Buffer& reader, C_Client__Form* form)
    : T_WindowContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
    , C_Fe__KBTableData(static_cast<C_Client__PanelBase&>(*this))
{
    SetRowNumbersShown(false);
    options.fillsColumns = false;
}

C_Feme_DBSKonfigBoxTable::~C_Feme_DBSKonfigBoxTable()
{
    DeleteColumns();
}

void C_Feme_DBSKonfigBoxTable::DeleteColumns()
{
    for (int32_t i = GetChildren().GetCount(); i-- > 0;) {
        if (auto* column = dynamic_cast<C_Fe__KBColumnData*>(GetChildren()[i]))
            delete column;
    }
}

void C_Feme_DBSKonfigBoxTable::OnDestroy()
{
    DeleteColumns();
    C_Gui_Table::OnDestroy();
}

void C_Feme_DBSKonfigBoxTable::CreateElementWindow()
{
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    GetController()->RegisterNewElement(this);
}

// --- Records --------------------------------------------------------------------------------------------------------

uint32_t C_Feme_DBSKonfigBoxTable::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        ReadGroups(reader, groups);
    return groups;
}

void C_Feme_DBSKonfigBoxTable::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    ReadBoxRecord(reader, groups);
    if (groups & kHeaderGroup)
        GetHeader().SetShown(mbShowsHeader);
    mbSortDue |= (groups & kSortGroup) != 0 && mSortColumn >= 0;
    mbSelectionDue = true;
    ApplySelectionColours();
}

void C_Feme_DBSKonfigBoxTable::OnCreated(bool)
{
    if (std::exchange(mbSortDue, false)) {
        if (GetHeader().sortEntry < 0 && mSortColumn >= 0 && mSortDirection > 0)
            SortByColumn(mSortColumn + 1, mSortDirection);
        else if (const C_Gui_TabHeaderInfo* entry = GetHeader().GetEntry(GetHeader().sortEntry))
            SortByColumn(GetHeader().sortEntry, entry->sortMarker);
    }
    if (std::exchange(mbSelectionDue, false))
        RestoreSelection();
}

// The row with the mark, or else the one that the server named.
void C_Feme_DBSKonfigBoxTable::RestoreSelection()
{
    const int32_t marked = FindMarkedRow();
    const int32_t row = RowToDisplay(marked >= 0 ? marked : mSelectedRow);
    int32_t column, former;
    GetCurrentCell(column, former);
    if (IsRowSelected(row) && former == row)
        return;
    ClearSelection();
    if (!SelectRow(row))
        return;
    SetCurrentCell(std::min(std::max(column, kChoices), GetColumnCount() - 1), row, {.select = false});
}

void C_Feme_DBSKonfigBoxTable::ShowHeaderWhenNeeded()
{
    bool isNeeded = false;
    for (int32_t i = 1; i < GetColumnCount(); ++i)
        isNeeded |= FindColumn(i) && !FindColumn(i)->GetTitle().IsEmpty();
    GetHeader().SetShown(isNeeded);
}

// --- Columns --------------------------------------------------------------------------------------------------------

C_Fe__KBColumnData* C_Feme_DBSKonfigBoxTable::FindColumn(int32_t gridColumn) const
{
    const C_Gui_TabColumn* column = gridColumn > 0 ? GetColumn(gridColumn) : nullptr;
    return column ? dynamic_cast<C_Fe__KBColumnData*>(GetController()->FindElement(column->GetTag())) : nullptr;
}

std::unique_ptr<C_Gui_TabStamp> C_Feme_DBSKonfigBoxTable::MakeStamp(const C_Fe__KBColumnData& column)
{
    using Data = C_Fe__KBColumnData;
    switch (column.GetKind()) {
    case Data::kCheckBoxes: return std::make_unique<C_Gui_TabStampCheckBox>(*this);
    case Data::kRadioButtons: return std::make_unique<C_Gui_TabStampRadioButton>(*this);
    case Data::kSymbols: {
        auto stamp = std::make_unique<C_Gui_TabStampImage>(*this, true);
        stamp->isReadOnly = true;
        return stamp;
    }
    case Data::kFramedTexts: {
        auto stamp = std::make_unique<C_Gui_TabStampMaskEdit>(*this);
        stamp->isFramed = true;
        return stamp;
    }
    case Data::kTexts:
    case Data::kTexts2: return std::make_unique<C_Gui_TabStampMaskEdit>(*this);
    case Data::kNumbers: return std::make_unique<C_Gui_TabStampNumEdit>(*this);
    case Data::kSpinNumbers: return std::make_unique<C_Gui_TabStampNumEditSpin>(*this);
    case Data::kAmounts: return std::make_unique<C_Gui_TabStampCurrencyEdit>(*this);
    case Data::kDates: return std::make_unique<C_Gui_TabStampDatum>(*this);
    default: return std::make_unique<C_Gui_TabStampLabel>(*this);
    }
}

void C_Feme_DBSKonfigBoxTable::AddColumn(C_Fe__KBColumnData& column)
{
    C_Gui_TabColumn& added = *InsertColumn(column.GetTitle(), MakeStamp(column), column.GetServerRect()[kRight], false,
                                           -1, true, column.GetId());
    column.SetUpHeader(added.GetEntry());
    added.GetStamp().fontId = GetStyleId();
    UpdateColumn(column, kAllGroups);
}

void C_Feme_DBSKonfigBoxTable::UpdateColumn(C_Fe__KBColumnData& column, uint32_t groups)
{
    for (int32_t i = 1; i < GetColumnCount(); ++i) {
        if (FindColumn(i) != &column)
            continue;
        SetRowCount(std::max(mBoxRows, column.CountRows()));
        GetColumn(i)->SetCaption(0, column.GetTitle());
        GetHeader().SetColumnHidden(i, !column.IsVisible());
        C_Gui_TabStamp& stamp = GetColumn(i)->GetStamp();
        stamp.textColour = IsInsideEnabled() ? column.GetForeColor() : kGrey;
        stamp.backColour = column.GetBackColor();
        if (auto* spin = dynamic_cast<C_Gui_TabStampNumEditSpin*>(&stamp))
            spin->maximum = column.GetSpinMaximum();
        for (int32_t place = 0; place < GetRowCount(); ++place) {
            if (C_Gui_TabField* cell = GetColumn(i)->FindField(place))
                FillCell(*cell);
        }
    }
    mbSortDue |= (groups & C_Fe__KBColumnData::kValueGroup) != 0 && GetHeader().sortEntry >= 0;
    mbSelectionDue = true;
    ShowHeaderWhenNeeded();
    RefreshEditor();
    C_Gui_Table::Invalidate();
}

void C_Feme_DBSKonfigBoxTable::RemoveColumn(C_Fe__KBColumnData& column)
{
    for (int32_t i = 1; i < GetColumnCount(); ++i) {
        if (GetColumn(i)->GetTag() == column.GetId()) {
            RestoreOrder();
            ClearSort();
            C_Gui_Table::RemoveColumn(i);
            return;
        }
    }
}

void C_Feme_DBSKonfigBoxTable::FillCell(C_Gui_TabField& cell)
{
    constexpr COLORREF kWritable = 0xFFFFFF;
    const C_Fe__KBColumnData* column = FindColumn(cell.GetColumn());
    if (!column)
        return;
    const int32_t row = DisplayToRow(cell.GetRow());
    const bool isValue = row == mValueRow && mValueColumn == cell.GetColumn() - 1;
    cell.SetFormatRef(column->GetFormat(row));
    column->FillCell(cell, row);
    cell.SetFlag(C_Gui_TabField::kReadOnly,
                 !isValue && (row == column->GetPinnedRow() || column->IsInsideReadOnly() || column->IsDate()));
    cell.SetColours(kDefaultColour, isValue && !IsInsideReadOnly() ? kWritable : kDefaultColour);
}

// Clicks on the symbols end the order, all others turn it around.
void C_Feme_DBSKonfigBoxTable::SortByColumn(int32_t gridColumn, int32_t direction)
{
    const C_Fe__KBColumnData* column = FindColumn(gridColumn);
    const bool isSorted = GetHeader().sortEntry >= 0;
    if (!column || (gridColumn == kSymbols && !isSorted))
        return;
    int32_t currentColumn, currentPlace;
    GetCurrentCell(currentColumn, currentPlace);
    RestoreOrder();
    if (gridColumn == kSymbols) {
        GetHeader().GetEntry(GetHeader().sortEntry)->sortMarker = kNotSorted;
        ClearSort();
    } else {
        SetSortMarker(gridColumn, direction == 0 ? int32_t{kToggle} : direction);
        S_TabOrder order;
        order.rowOfDisplay = column->BuildSortOrder(GetHeader().GetEntry(gridColumn)->sortMarker == kDescending);
        const size_t sorted = order.rowOfDisplay.size();
        order.rowOfDisplay.resize(static_cast<size_t>(GetRowCount())); // rows without a value stay behind
        std::iota(order.rowOfDisplay.begin() + static_cast<std::ptrdiff_t>(std::min(sorted, order.rowOfDisplay.size())),
                  order.rowOfDisplay.end(), static_cast<int32_t>(sorted));
        order.displayOfRow.resize(order.rowOfDisplay.size());
        for (size_t place = 0; place < order.rowOfDisplay.size(); ++place)
            order.displayOfRow[static_cast<size_t>(order.rowOfDisplay[place])] = static_cast<int32_t>(place);
        ReorderRows(order.rowOfDisplay);
        SetSortOrder(std::move(order));
    }
    C_Gui_Table::Invalidate();
}

// --- What people do -------------------------------------------------------------------------------------------------

void C_Feme_DBSKonfigBoxTable::OnCellClick(int32_t column, int32_t row, const CPoint&)
{
    if (C_Fe__KBColumnData* element = FindColumn(column))
        GetForm()->SetFocusElement(element, GetForm()->GetFocusElement(), false);
    mbSelectedByClick = true;
    if (!RequestExplanation(column, DisplayToRow(row)))
        SendSelectionChanged(column, DisplayToRow(row), true);
    mbSelectedByClick = false;
}

void C_Feme_DBSKonfigBoxTable::OnCellKeyDown(int32_t column, int32_t row, UINT key)
{
    const bool moves = key >= VK_PRIOR && key <= VK_DOWN;
    if (column > kSymbols && row >= 0 && moves && DisplayToRow(row) != mSelectedRow)
        SendSelectionChanged(column, DisplayToRow(row), true);
}

void C_Feme_DBSKonfigBoxTable::OnCellValueChanged(int32_t column, int32_t row)
{
    C_Fe__KBColumnData* element = FindColumn(column);
    C_Gui_TabField* cell = GetField(column, row);
    if (!element || !cell)
        return;
    double value = 0;
    if (const C_Gui_TabFieldNum* number = AsNumberCell(cell))
        value = number->GetValue();
    else if (const C_Gui_TabFieldCurrency* amount = AsCurrencyCell(cell))
        value = amount->GetValue();
    else if (const C_Gui_TabFieldDatum* date = AsDateCell(cell))
        value = date->GetDate();
    element->SendValueChanged(DisplayToRow(row), cell->GetText(), value);
}

void C_Feme_DBSKonfigBoxTable::OnDoubleClick(int32_t column, int32_t row, const CPoint&)
{
    if (C_Buffer* event = BeginEvent(COM_TAB_DblClick)) {
        event->WriteInt32(column);
        event->WriteInt32(DisplayToRow(row));
    }
}

void C_Feme_DBSKonfigBoxTable::OnHeaderClick(int32_t column, int32_t, const CPoint&, int32_t)
{
    SortByColumn(column, 0);
    mbSelectionDue = false;
    RestoreSelection();
}

bool C_Feme_DBSKonfigBoxTable::SendChangedValue(C_Client__Element*, bool, bool)
{
    EndCellEdit(true);
    return true;
}

C_StringU C_Feme_DBSKonfigBoxTable::GetTooltipText() const
{
    constexpr uint16_t kGermany = 49;
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    const int32_t column = GetHeader().ColumnFromX(point.x);
    if (column == kSymbols)
        return GetFormatId() == kGermany ? u"Für Erklärung Symbol anklicken!" : u"Click symbol for explanation!";
    const C_Fe__KBColumnData* element = FindColumn(column);
    const C_StringU text = element ? element->GetTooltipText() : C_StringU();
    return text.IsEmpty() ? C_Client__Element::GetTooltipText() : text;
}

// --- Looks ----------------------------------------------------------------------------------------------------------

void C_Feme_DBSKonfigBoxTable::ApplySelectionColours()
{
    const auto word = [&](int32_t index) { return static_cast<COLORREF>(mBoxColours[index]); };
    const bool isPlain = mBoxColours[0] == -1 && mBoxColours[1] == -1 && mBoxColours[2] == -1 && mBoxColours[3] == -1;
    const COLORREF back = GetBackColor();
    if (!IsInsideEnabled())
        SetColors(true, kGrey, back, kGrey, back, word(4), word(5), word(6), kDefaultColour, 0, back);
    else if (isPlain)
        SetColors(true, GetForeColor(), back, GetForeColor(), back, word(4), word(5), word(6), kDefaultColour,
                  kDefaultColour, back);
    else
        SetColors(true, word(0), word(1), word(2), word(3), word(4), word(5), word(6), kDefaultColour, kDefaultColour,
                  back);
}

void C_Feme_DBSKonfigBoxTable::ApplyStyles(uint32_t oldAttributes)
{
    constexpr uint32_t kRowLines = 0x1000, kColumnLines = 0x2000, kWordsWrap = 0x20000, kLineFeedsBreak = 0x40000;
    C_Client__PanelBase::ApplyStyles(oldAttributes);
    options.hasRowLines = mAttributeWord & kRowLines;
    options.hasColumnLines = mAttributeWord & kColumnLines;
    options.textMode = mAttributeWord & kWordsWrap   ? S_GridOptions::kWordWrap
                       : HasExStyle(kLineFeedsBreak) ? S_GridOptions::kLineFeeds
                                                     : S_GridOptions::kOwnMode;
    ApplyWindowStyles(FrameStyle::ClientEdge);
    if (m_hWnd)
        platform::EnableWindow(m_hWnd, TRUE); // it scrolls, and shows that it is disabled
    options.isInteractive = IsInsideEnabled();
    ApplySelectionColours();
    UpdateLayout();
}

void C_Feme_DBSKonfigBoxTable::QueueRedraw()
{
    C_Client__PanelBase::QueueRedraw();
    GetHeader().textColour = GetForeColor();
    GetHeader().faceColour = GetBackColor();
    for (int32_t i = 1; i < GetColumnCount(); ++i) {
        if (const C_Fe__KBColumnData* column = FindColumn(i))
            GetColumn(i)->GetStamp().backColour = column->GetBackColor();
    }
    C_Gui_Table::Invalidate();
}

bool C_Feme_DBSKonfigBoxTable::UpdateFont()
{
    SetHeaderFont(GetStyleId());
    return true;
}

bool C_Feme_DBSKonfigBoxTable::IsOwnWindow(HWND window) const
{
    return window && (window == m_hWnd || C_Gui_Table::IsOwnWindow(window));
}

void C_Feme_DBSKonfigBoxTable::SetCellColorA(int32_t colour)
{
    options.hasRowLines = true;
    colours.line = static_cast<COLORREF>(colour);
    UpdateLayout();
}

void C_Feme_DBSKonfigBoxTable::SetCellColorB(int32_t colour)
{
    options.hasColumnLines = true;
    colours.line = static_cast<COLORREF>(colour);
    UpdateLayout();
}

void C_Feme_DBSKonfigBoxTable::SetTableColorB(int32_t colour)
{
    colours.hotBack = static_cast<COLORREF>(colour);
    C_Gui_Table::Invalidate();
}

C_Gui_ToolTip* C_Feme_DBSKonfigBoxTable::GetToolTip() const
{
    I_FormToolTip* tip = GetForm() ? GetForm()->GetToolTip() : nullptr;
    return tip ? &tip->GetWindow() : nullptr;
}

uint16_t C_Feme_DBSKonfigBoxTable::GetColumnFormatId(int32_t column) const
{
    constexpr uint16_t kUsual = 0xFFFF;
    const C_Fe__KBColumnData* element = FindColumn(column);
    const uint16_t format = element ? element->GetFormatId() : kUsual;
    return format == kUsual ? GetFormatId() : format;
}

const C_LaenderCache_Eintrag& C_Feme_DBSKonfigBoxTable::GetCountryEntry(uint16_t formatId) const
{
    return GetController()->GetCountryEntry(formatId);
}

C_Format C_Feme_DBSKonfigBoxTable::MakeNumberFormat(int32_t formatRef, uint16_t formatId) const
{
    return GetController()->GetFormat(std::max(formatRef, 0), formatId);
}

C_CurrencyFormat C_Feme_DBSKonfigBoxTable::MakeCurrencyFormat(int32_t formatRef) const
{
    return GetController()->GetFormatCache().GetCurrencyFormat(formatRef, *GetController());
}

C_StringU C_Feme_DBSKonfigBoxTable::MakeDateFormat(int32_t formatRef, uint16_t) const
{
    return GetController()->GetFormatCache().GetFormatText(formatRef);
}

// --- The one that folds ---------------------------------------------------------------------------------------------

C_Feme_DBSKonfigBoxTableCompact::C_Feme_DBSKonfigBoxTableCompact(C_Buffer& reader, C_Client__Form* form)
    : C_StandInContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
    , C_Fe__KBTableData(static_cast<C_Client__PanelBase&>(*this))
{
}

uint32_t C_Feme_DBSKonfigBoxTableCompact::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        ReadGroups(reader, groups);
    return groups;
}

} // namespace client
