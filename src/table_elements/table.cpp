#include "table_elements/table.h"

#include "base/process/client_settings.h"
#include "forms/element_commands.h"
#include "forms/format_cache.h"
#include "forms/windows/form_tooltip.h"
#include "table/tree_stamp.h"
#include "table_elements/column_element.h"
#include "table_elements/grid_services.h"
#include "widgets/radio_button.h"

#include "platform/controls/edit.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

static constexpr S_WidgetCommand kTableCommands[] = {
    Order<&C_Feme_Tabelle::SelectInCell>(4),
    Order<&C_Feme_Tabelle::SetRowLineColour, -1>(13),
    Order<&C_Feme_Tabelle::SetColumnLineColour, -1>(14),
    Order<&C_Feme_Tabelle::ShowCell>(25),
    OrderForEach<&C_Feme_Tabelle::ScrollAcrossWith>(41),
    OrderForEach<&C_Feme_Tabelle::ScrollDownWith>(42),
    Order<&C_Feme_Tabelle::SetStripeColor, kNoColourWord>(64),
    Order<&C_Feme_Tabelle::SetHotBackground, kColourNotSet>(74),
    Order<&C_Feme_Tabelle::SetScrollPosition>(113),
    Order<&C_Feme_Tabelle::ReadFeedbackAreas>(165),
    Order<&C_Feme_Tabelle::SetHotText, kColourNotSet>(209),
    Switch<&C_Feme_Tabelle::ShowRowLines>(13),
    Switch<&C_Feme_Tabelle::ShowColumnLines>(14),
    Switch<&C_Feme_Tabelle::AllowVerticalBar>(118),
    Switch<&C_Feme_Tabelle::AllowHorizontalBar>(119),
    Switch<&C_Feme_Tabelle::FocusCell>(161),
    Query<&C_Feme_Tabelle::QueryCurrentColumn>(24),
    Query<&C_Feme_Tabelle::QueryScrollPosition>(113),
    Query<&C_Feme_Tabelle::QueryNeighbour>(135),
    Query<&C_Feme_Tabelle::QueryNeighbour>(136),
    Query<&C_Feme_Tabelle::QuerySortOrder>(171),
};

constinit const S_WidgetCommands C_Feme_Tabelle::kCommands{kTableCommands};

// --- Creation and destruction ---------------------------------------------------------------------------------------

C_Feme_Tabelle::C_Feme_Tabelle(C_Buffer& reader, C_Client__Form* form)
    : T_WindowContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
    , C_TableDragDrop(static_cast<C_Feme_Tabelle&>(*this))
{
    SetHeaderListener(this);
}

C_Feme_Tabelle::~C_Feme_Tabelle()
{
    DeleteColumns();
}

void C_Feme_Tabelle::CreateElementWindow()
{
    ShowLines();
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    SetDropWindow(this);
    GetController()->RegisterNewElement(this);
}

void C_Feme_Tabelle::DeleteColumns()
{
    while (C_TableColumnElement* last = mColumnElements.GetLast())
        delete last;
}

void C_Feme_Tabelle::OnDestroy()
{
    if (C_EventRecorder* recorder = GetController()->GetRecorder()) {
        recorder->ForgetHold(StepHold::Press);
        recorder->ForgetHold(StepHold::Selection);
    }
    DeleteColumns();
    C_Gui_Table::OnDestroy();
}

// --- Records --------------------------------------------------------------------------------------------------------

// A table has none of the fields with which panels lay out what they hold.
uint32_t C_Feme_Tabelle::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        ReadGroups(reader, groups);
    return groups;
}

void C_Feme_Tabelle::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // Newer servers send the style word among the fields that all elements have.
    if (GetProtocol() >= since::kTableStyles && GetProtocol() < since::kStyleWords && groups & kStyleWordGroup)
        reader.ReadUInt32(mStyleWord);
    if (GetProtocol() < since::kStyleWords && groups != kAllGroups && groups & kStyleWordGroup)
        ApplyStyles(mAttributeWord);
    if (ReadTableGroups(reader, groups, GetProtocol()))
        ApplyColours(groups != kAllGroups);
    ApplySettings(groups);
}

void C_Feme_Tabelle::ApplyColours(bool force)
{
    const S_TableColours& words = mSettings.colours;
    const auto colour = [](int32_t word) { return static_cast<COLORREF>(word); };
    SetColors(force, colour(words.selectionText), colour(words.selectionBack), colour(words.inactiveText),
              colour(words.inactiveBack), colour(words.hotText), colour(words.hotBack), colour(words.alternateBack),
              colour(words.dropMarker), colour(words.auxMarker), colour(words.background));
    GetHeader().frameLineColour = colour(mSettings.headerLineColour);
}

void C_Feme_Tabelle::ApplySettings(uint32_t groups)
{
    if (groups == kAllGroups) {
        const int8_t* margins = mSettings.cellMargins;
        options.margins = {margins[0], margins[1], margins[2], margins[3]};
        options.subtreeGap = mSettings.subtreeGap;
        std::copy_n(mSettings.treeImages, 2, options.treeImages);
    }
    if (groups & kSeveralRowsGroup)
        options.allowsMultiSelection = mSettings.allowsSeveralRows;
    if (groups & kFontGroup && !std::ranges::equal(mSettings.selectionFonts, options.selectionFonts)) {
        std::copy_n(mSettings.selectionFonts, 2, options.selectionFonts);
        UpdateLayout(); // selected rows may be higher now
    }
    if (groups & kRowCountGroup) {
        // The values of the new rows are still to come.
        mPlace.Note();
        mbArranging = true;
        SetRowCount(mSettings.rowCount);
        mbArranging = false;
        mPending |= kStylesArrived; // styles may have come before the rows to which they belong
    }
}

// --- At the end of an exchange --------------------------------------------------------------------------------------

void C_Feme_Tabelle::OnCreated(bool)
{
    const bool wasDirty = mbSelectionDirty;
    const int32_t sorted = GetHeader().sortEntry;
    if (const C_Gui_TabHeaderInfo* entry = GetHeader().GetEntry(sorted); mbHasUnsortedRows && entry)
        ApplySort(sorted, entry->sortMarker);
    if (const S_SortRequest request = std::exchange(mSortRequest, {}); request.column != -1) {
        if (request.secondColumn != -1)
            SetSortMarker(request.secondColumn, request.secondDirection);
        ApplySort(request.column, request.direction);
    }
    mPlace.Follow();
    if (mPending & kStylesArrived)
        ApplyRowStyles();
    if (mPending & kSelectionArrived)
        ApplyServerSelection();
    if (!mColumnOrder.empty())
        FollowColumnOrder();
    if (mPending & kCaptionsChanged)
        ShowHeaderWhenNeeded();
    ShowPendingCell();
    HideElementsWithoutCell();
    LayoutColumnPanels();
    if (std::exchange(mPending, 0) && HasContentEdge())
        InvalidateLayout();
    mbFollowsServer |= mbSelectionDirty && !wasDirty;
    mPlace.MoveClicks();
}

void C_Feme_Tabelle::ApplyServerSelection()
{
    const bool isOlder = mUnsentSelection.IsThere();
    const bool isUsersNewer = (mPlace.click ? mbSelectionDirty : isOlder) && GetSelection().GetCount() > 0;
    if (!isUsersNewer) // otherwise it is reported as a change to the server's selection
        ShowServerSelection();
    if (!isOlder)
        return;
    // The waiting event describes changes to a selection that the server no longer has, so all of it is sent again.
    mbReportsWholeSelection = true;
    OnSelectionChanged(true);
}

void C_Feme_Tabelle::ShowServerSelection()
{
    int32_t column, row;
    const bool hadCell = GetCurrentCell(column, row);
    const bool wasDirty = mbSelectionDirty;
    const std::vector<int32_t> former = GetSelectedRows();
    ClearSelection();
    for (int32_t i = 0; i < mSelection.GetCount(); ++i)
        SelectRow(RowToDisplay(mSelection[i]));
    const std::vector<int32_t> selected = GetSelectedRows();
    // In a tree, the user may have opened a node far from the one that is still selected.
    if (selected.size() == 1 && (!GetTreeStamp() || selected != former))
        EnsureCellVisible(hadCell ? column : -1, selected.front());
    if (hadCell && (GetEditedCell() || !selected.empty())) {
        const int32_t place = GetEditedCell() || IsRowSelected(row) ? row : RowToDisplay(mSelection[0]);
        SetCurrentCell(column, place, {.makeVisible = false, .select = false});
    }
    if (!selected.empty() && !IsRowSelected(GetSelection().GetClicked().shiftAnchor.value_or(-1)))
        GetSelection().SetAnchors(selected.front());
    mbSelectionDirty = wasDirty; // the server knows its own selection
}

void C_Feme_Tabelle::FollowColumnOrder()
{
    std::vector<C_Gui_TabColumn*> order;
    for (const int32_t id : std::exchange(mColumnOrder, {})) {
        for (const C_TableColumnElement* column : mColumnElements) {
            if (column->GetId() == id && column->GetGridColumn())
                order.push_back(column->GetGridColumn());
        }
    }
    ReorderColumns(order);
}

void C_Feme_Tabelle::ShowHeaderWhenNeeded()
{
    bool isNeeded = false;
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

void C_Feme_Tabelle::ShowPendingCell()
{
    const S_ServerCell cell = std::exchange(mPendingCell, {});
    const int32_t row = RowToDisplay(cell.row);
    if (cell.row < 0 || cell.column < 0 || !IsRow(row))
        return;
    // A neighbour on each side is shown, too.
    for (const int32_t step : {-1, 1, 0})
        EnsureCellVisible(std::clamp(cell.column + step, 0, GetColumnCount() - 1),
                          std::clamp(row + step, 0, GetRowCount() - 1));
}

// --- Columns --------------------------------------------------------------------------------------------------------

void C_Feme_Tabelle::AddColumn(C_TableColumnElement& column, int32_t position)
{
    mColumnElements.InsertAt(position, &column);
    if (column.HasNodes()) {
        mTreeElement = &column;
        ShowNodeLines();
    }
    mPending |= kCaptionsChanged;
}

void C_Feme_Tabelle::ForgetColumn(C_TableColumnElement& column)
{
    mColumnElements.Remove(&column);
    if (mTreeElement == &column)
        mTreeElement = nullptr;
    mPending |= kCaptionsChanged;
}

C_TableColumnElement* C_Feme_Tabelle::GetColumnElement(int32_t gridColumn) const
{
    const C_Gui_TabColumn* column = gridColumn > 0 ? GetColumn(gridColumn) : nullptr;
    if (!column)
        return nullptr;
    for (C_TableColumnElement* element : mColumnElements) {
        if (element->GetGridColumn() == column)
            return element;
    }
    return nullptr;
}

int32_t C_Feme_Tabelle::GetColumnNumber(int32_t gridColumn) const
{
    return mColumnElements.IndexOf(GetColumnElement(gridColumn));
}

S_RowKeys C_Feme_Tabelle::GetRowKeys() const
{
    const auto keyOf = [this](size_t column, int32_t row) {
        return mColumnElements[static_cast<int32_t>(column)]->GetValueKey(row);
    };
    return {GetRowCount(), static_cast<size_t>(mColumnElements.GetCount()), keyOf, SelectsRecords()};
}

C_Gui_TabStampTree* C_Feme_Tabelle::GetTreeStamp() const
{
    return mTreeElement && mTreeElement->GetGridColumn() ? mTreeElement->GetGridColumn()->GetStamp().AsTreeStamp()
                                                         : nullptr;
}

// Rows of a tree stand in the order of its nodes.
int32_t C_Feme_Tabelle::DisplayToRow(int32_t place) const
{
    const C_Gui_TabStampTree* tree = GetTreeStamp();
    if (!tree)
        return C_Gui_Table::DisplayToRow(place);
    const std::vector<int32_t>& rows = tree->GetOrder().rowOfDisplay;
    return place >= 0 && place < static_cast<int32_t>(rows.size()) ? rows[static_cast<size_t>(place)] : place;
}

int32_t C_Feme_Tabelle::RowToDisplay(int32_t row) const
{
    const C_Gui_TabStampTree* tree = GetTreeStamp();
    if (!tree)
        return C_Gui_Table::RowToDisplay(row);
    const std::vector<int32_t>& places = tree->GetOrder().displayOfRow;
    return row >= 0 && row < static_cast<int32_t>(places.size()) ? places[static_cast<size_t>(row)] : row;
}

int32_t C_Feme_Tabelle::GetVerticalAlignment() const
{
    return HasStyle(kCellsAtTop) ? DT_TOP : HasStyle(kCellsAtBottom) ? DT_BOTTOM : DT_VCENTER;
}

uint32_t C_Feme_Tabelle::GetMarkFlags() const
{
    if (HasStyle(kWithoutMarks))
        return 0;
    return C_Gui_TabStamp::kMarkCurrentLines |
           (mAttributeWord & kRemembersColumn ? C_Gui_TabStamp::kMarkColumn : C_Gui_TabStamp::kMarkRow);
}

HWND C_Feme_Tabelle::FocusColumn(int32_t gridColumn, bool edit)
{
    int32_t column, row;
    if (!GetCurrentCell(column, row)) {
        const std::vector<int32_t> selected = GetSelectedRows();
        row = selected.empty() ? 0 : selected.front();
    }
    // A server that refuses a value sets the focus back, and the user must come back to the edited row.
    if (edit && IsRow(RowToDisplay(mPlace.editedRow)))
        row = RowToDisplay(mPlace.editedRow);
    const HWND former = C_Client__Element::SetFocus(edit);
    SetCurrentCell(gridColumn, row, {.makeVisible = edit});
    if (edit)
        EditCell(gridColumn, row);
    return former;
}

// --- Cells ----------------------------------------------------------------------------------------------------------

void C_Feme_Tabelle::FillCell(C_Gui_TabField& cell)
{
    const C_TableColumnElement* column = GetColumnElement(cell.GetColumn());
    if (!column)
        return;
    const int32_t row = DisplayToRow(cell.GetRow());
    column->FillCell(cell, row);
    ApplyCellStyle(cell, *column, row);
}

void C_Feme_Tabelle::MakeTypelessCell(const C_TableColumnElement& column, int32_t place)
{
    const int32_t type = column.GetCellType(DisplayToRow(place));
    C_Gui_TabField* cell = type == 0 ? nullptr : column.GetGridColumn()->EnsureFieldType(place, type);
    if (cell && cell->GetCellType() != type) {
        cell->SetCellType(type);
        MeasureRowAgain(place); // kinds differ in height
    }
}

S_CellLook C_Feme_Tabelle::GetCellLook(const C_TableColumnElement& column, int32_t row) const
{
    return column.GetLook(row);
}

void C_Feme_Tabelle::ApplyCellStyle(C_Gui_TabField& cell, const C_TableColumnElement& column, int32_t row)
{
    using Styles = C_FLib__WSTI;
    using Entry = Styles::C_FLib__WSTIData;
    const int32_t key = GetProtocol() >= since::kStylesByColumnId ? column.GetId() : mColumnElements.IndexOf(&column);
    const Styles::C_FLib__WSTIRow* styles = mStyles.GetRow(GetStyleRow(row));
    const Entry* ofRow = styles ? styles->FindEntry(Styles::kWholeRow) : nullptr;
    const Entry* own = styles ? styles->FindEntry(key) : nullptr;
    constexpr int32_t kOnlyByStyle = C_Gui_TabField::kDisabled | C_Gui_TabField::kContentHidden;
    if (!ofRow && !own && !cell.GetStyle() && !cell.HasEmbeddedElements() && !cell.Has(kOnlyByStyle))
        return;
    static const Entry nothing;
    const Entry& entry = own ? *own : ofRow ? *ofRow : nothing;

    // What no style sets is taken from the column.
    const auto choose = [](int32_t styled, int32_t ofColumn) { return styled != -1 ? styled : ofColumn; };
    const S_CellLook look = GetCellLook(column, row);
    cell.SetColours(static_cast<COLORREF>(choose(entry.GetTextColor(ofRow), look.textColour)),
                    static_cast<COLORREF>(choose(entry.GetBackColor(ofRow), look.backColour)));
    cell.SetFontId(static_cast<uint16_t>(choose(entry.GetFontId(ofRow), look.fontId)));
    cell.SetFormatId(static_cast<uint16_t>(choose(entry.GetFormatId(ofRow), look.formatId)));
    const Styles::Borders* borders = entry.GetBorders(ofRow);
    const C_StringU tip = entry.GetText(ofRow);
    if (borders || !tip.IsEmpty() || cell.GetStyle()) {
        cell.EnsureStyle().SetBorders(borders ? borders->data() : nullptr);
        cell.EnsureStyle().text = tip;
    }
    const int32_t shown = cell.GetStateElementId();
    // Only old servers name elements for a whole row.
    const bool hasElements = own || GetProtocol() < since::kStylesByColumnId;
    cell.SetExpandedElementId(hasElements ? entry.GetElementId(0, ofRow) : -1);
    cell.SetCollapsedElementId(hasElements ? entry.GetElementId(1, ofRow) : -1);
    if (shown > 0 && cell.GetStateElementId() != shown)
        OnHeaderCommand(cell, -1, shown);
    static constexpr struct
    {
        uint32_t defined;
        uint32_t value;
        C_Gui_TabField::Flag flag;
    } kSwitches[] = {
        {Styles::kReadOnlyDefined, Styles::kReadOnly, C_Gui_TabField::kReadOnly},
        {Styles::kSwitch3Defined, Styles::kSwitch3, C_Gui_TabField::kDisabled},
        {Styles::kSwitch4Defined, Styles::kSwitch4 | Styles::kSwitch5, C_Gui_TabField::kContentHidden},
        {Styles::kSwitch2Defined, Styles::kSwitch2, C_Gui_TabField::kFixedRow},
    };
    for (const auto& one : kSwitches) {
        bool on = cell.Has(one.flag) && !(one.flag & kOnlyByStyle);
        for (const Entry* from : {ofRow, own}) {
            if (from && from->Has(one.defined))
                on = from->Has(one.value);
        }
        if (cell.Has(one.flag) != on)
            cell.SetFlag(one.flag, on);
    }
    UpdateShownElement(cell);
}

void C_Feme_Tabelle::ApplyRowStyles()
{
    const C_LongDifferenceArray& flags = mStyles.GetRowFlags();
    const bool hasStyles = flags.GetCount() > 0 || !mStyles.GetStyleRows().empty();
    // Most tables never have styles.
    const int32_t count = std::exchange(mbHadStyles, hasStyles) || hasStyles ? GetRowCount() : 0;
    for (int32_t place = 0; place < count; ++place) {
        const bool isHidden = flags.GetAt(DisplayToRow(place)) & 1;
        if (GetRow(place)->Has(C_Gui_TabRow::kExcluded) != isHidden)
            GetRow(place)->SetExcluded(isHidden);
    }
    C_Gui_TabStampTree* tree = GetTreeStamp();
    for (int32_t place = 0; place < count; ++place) { // rows that have lost their styles get their usual look back
        C_Gui_TabFieldTableTreeNode* node = tree ? tree->GetNode(place) : nullptr;
        const bool isSpecial = GetRow(place)->GetFixedHeight() >= 0 || (node && node->GetObjectBox());
        if (!isSpecial || mStyles.GetRow(GetStyleRow(DisplayToRow(place))))
            continue;
        GetRow(place)->SetFixedHeight(-1);
        if (node)
            node->SetObjectBox(0, 0, 0, 0);
    }
    for (const auto& [styleRow, styles] : mStyles.GetStyleRows()) {
        const int32_t place = FindStyledPlace(styleRow);
        C_Gui_TabRow* shown = GetRow(place);
        if (!shown)
            continue;
        if (shown->GetFixedHeight() != styles.value)
            shown->SetFixedHeight(styles.value);
        // Rows are measured even if none of their cells exists yet, because the places of all rows behind them depend
        // on it.
        const auto changesHeight = [this](const auto& entry) {
            const C_FLib__WSTI::C_FLib__WSTIData& style = entry.second;
            return style.elementIds[0] > 0 || style.elementIds[1] > 0 || style.Has(C_FLib__WSTI::kSwitch2) ||
                   (style.fontId >= 0 && ChangesHeight(static_cast<uint16_t>(style.fontId)));
        };
        if (!shown->Has(C_Gui_TabRow::kMeasuredAlone) && std::ranges::any_of(styles.entries, changesHeight))
            MeasureRowAlone(place);
        const C_FLib__WSTI::C_FLib__WSTIData* ofRow = styles.FindEntry(C_FLib__WSTI::kWholeRow);
        C_Gui_TabFieldTableTreeNode* node = tree ? tree->GetNode(place) : nullptr;
        if (const C_FLib__WSTI::S_TreeNodeImages* box = node && ofRow ? ofRow->nodeImages.get() : nullptr)
            node->SetObjectBox(static_cast<COLORREF>(box->frameColour), box->frameWidth,
                               static_cast<COLORREF>(box->background), box->spacing);
    }
    for (C_TableColumnElement* column : mColumnElements)
        column->FillCells();
}

// --- The element ----------------------------------------------------------------------------------------------------

// Attributes are applied only when they change, because server commands show and hide the lines, too.
void C_Feme_Tabelle::ShowLines()
{
    const uint32_t lines = mAttributeWord & (kRowLines | kColumnLines);
    if (std::exchange(mShownLines, lines) == lines)
        return;
    options.hasRowLines = lines & kRowLines;
    options.hasColumnLines = lines & kColumnLines;
}

void C_Feme_Tabelle::ShowNodeLines()
{
    C_Gui_TabStampTree* tree = GetTreeStamp();
    if (!tree)
        return;
    tree->hasLines = !HasStyle(kWithoutNodeLines) && !g_ClientSettings.hidesTreeLines;
    tree->hasButtons = !HasStyle(kWithoutNodeButtons);
}

void C_Feme_Tabelle::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__PanelBase::ApplyStyles(oldAttributes);
    const auto has = [&](uint32_t bit) { return (mAttributeWord & bit) != 0; };
    options.textMode = has(kWordsWrap)               ? S_GridOptions::kWordWrap
                       : HasExStyle(kLineFeedsBreak) ? S_GridOptions::kLineFeeds
                                                     : S_GridOptions::kOwnMode;
    if (std::exchange(options.hasMultiLineCaptions, has(kCaptionsWrap)) != has(kCaptionsWrap)) {
        for (C_TableColumnElement* column : mColumnElements)
            column->ShowCaptions(C_TableColumnElement::kCaptionGroup);
    }
    ShowLines();
    options.remembersColumn = has(kRemembersColumn);
    options.scrollsByPixels[0] = HasStyle(kScrollsColumnsByPixels);
    options.scrollsByPixels[1] = HasStyle(kScrollsRowsByPixels);
    SetRowNumbersShown(has(kRowNumbers));
    GetHeader().GetEntry(0)->cellAlignment = GetVerticalAlignment();
    GetHeader().hasSecondFrameStyle = HasExStyle(kSecondHeaderFrame);
    GetHeader().hasFrameLines = HasExStyle(kHeaderFrameLines);
    for (int32_t i = 1; i < GetColumnCount(); ++i)
        GetHeader().GetEntry(i)->movable = AreColumnsMovable();
    ShowNodeLines();
    if (m_hWnd)
        platform::EnableWindow(m_hWnd, TRUE); // a disabled table scrolls, and shows that it is disabled
    options.isInteractive = IsInsideEnabled();
    UpdateLayout();
}

void C_Feme_Tabelle::QueueRedraw()
{
    C_Client__PanelBase::QueueRedraw();
    GetHeader().textColour = GetForeColor();
    GetHeader().faceColour = GetBackColor();
    colours.background = GetBackColor();
    C_Gui_TabStamp& numbers = GetColumn(0)->GetStamp();
    numbers.textColour = GetForeColor();
    numbers.backColour = GetBackColor();
    const COLORREF frame = C_Client__Element::GetFrameColor();
    colours.border = frame == kUnsetColour ? kDefaultColour : frame;
    if (frame != kUnsetColour) // else the lines keep the colours that commands have set
        numbers.rowLineColour = numbers.columnLineColour = frame;
    C_Gui_Table::Invalidate();
}

bool C_Feme_Tabelle::UpdateFont()
{
    SetHeaderFont(GetStyleId());
    return true;
}

// The focus is reported for the column that the user clicks, or else for that of the current cell.
void C_Feme_Tabelle::OnFocusChange(C_Client__Element* previous)
{
    int32_t column, row;
    GetCurrentCell(column, row);
    C_TableColumnElement* pressed = GetColumnElement(mPressedColumn);
    if (C_TableColumnElement* element = pressed ? pressed : GetColumnElement(column))
        element->C_Client__Element::OnFocusChange(previous);
    else
        C_Client__Element::OnFocusChange(previous);
}

bool C_Feme_Tabelle::SendChangedValue(C_Client__Element*, bool commit, bool)
{
    if (commit)
        GetEdit().ApplyValue();
    else
        EndCellEdit(EditEnd::EditorLeft);
    return false;
}

bool C_Feme_Tabelle::IsOwnWindow(HWND window) const
{
    return window && (window == m_hWnd || C_Gui_Table::IsOwnWindow(window));
}

C_StringU C_Feme_Tabelle::GetTooltipText() const
{
    if (GetEdit().IsDropDownOpen())
        return {};
    int32_t column, row;
    GetHotCell(column, row);
    const C_Gui_TabField* cell = row >= 0 ? GetField(column, row) : nullptr;
    if (cell && cell->GetStyle() && !cell->GetStyle()->text.IsEmpty())
        return cell->GetStyle()->text;
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    const C_TableColumnElement* element = GetColumnElement(GetHeader().ColumnFromX(point.x));
    const C_StringU text = element ? element->GetTooltipText() : C_StringU();
    return text.IsEmpty() ? C_Client__Element::GetTooltipText() : text;
}

bool C_Feme_Tabelle::MeasureContentSize(bool horizontal, bool vertical, int32_t givenWidth, int32_t givenHeight,
                                        int32_t& width, int32_t& height)
{
    int32_t wholeWidth, wholeHeight;
    MeasureGridContent(*this, *this, givenWidth, wholeWidth, wholeHeight);
    const bool hasBarBeside = !vertical && givenHeight >= 0 && wholeHeight > givenHeight;
    width = horizontal ? wholeWidth + (hasBarBeside ? GetSystemMetrics(SM_CXVSCROLL) : 0) : width;
    height = vertical ? wholeHeight : height;
    return true;
}

// --- Commands of the server -----------------------------------------------------------------------------------------

void C_Feme_Tabelle::SetRowLineColour(int32_t colour)
{
    options.hasRowLines = true;
    for (int32_t column = 0; column < GetColumnCount(); ++column)
        ColourLines(GetColumn(column)->GetStamp(), &C_Gui_TabStamp::rowLineColour, colour);
    UpdateLayout();
}

void C_Feme_Tabelle::SetColumnLineColour(int32_t colour)
{
    options.hasColumnLines = true;
    for (int32_t column = 0; column < GetColumnCount(); ++column)
        ColourLines(GetColumn(column)->GetStamp(), &C_Gui_TabStamp::columnLineColour, colour);
    UpdateLayout();
}

void C_Feme_Tabelle::ShowCell(int32_t column, int32_t row)
{
    int32_t currentColumn, currentRow;
    GetCurrentCell(currentColumn, currentRow);
    mPendingCell = {column < 0 ? std::max(currentColumn, 0) : column, row};
}

// Returns the column in which the selection is, if the table remembers one.
void C_Feme_Tabelle::QueryCurrentColumn(C_Buffer& answer)
{
    int32_t column, row;
    const bool isKnown = GetCurrentCell(column, row) && options.remembersColumn && GetSelection().GetCount() > 0;
    answer.WriteInt32(isKnown ? column : 0);
}

void C_Feme_Tabelle::ShowRowLines(bool shown)
{
    options.hasRowLines = shown;
    UpdateLayout();
}

void C_Feme_Tabelle::ShowColumnLines(bool shown)
{
    options.hasColumnLines = shown;
    UpdateLayout();
}

void C_Feme_Tabelle::AllowVerticalBar(bool allowed)
{
    options.allowsVerticalBar = allowed;
    UpdateLayout();
}

void C_Feme_Tabelle::AllowHorizontalBar(bool allowed)
{
    options.allowsHorizontalBar = allowed;
    UpdateLayout();
}

// From a row that does not exist, a positive offset leads to the first row, any other to the last one.
int32_t C_Feme_Tabelle::FindNeighbour(int32_t row, int32_t offset) const
{
    const int64_t place = IsRow(row) ? int64_t{RowToDisplay(row)} + offset : offset < 1 ? GetRowCount() - 1 : 0;
    return place >= 0 && place < GetRowCount() ? DisplayToRow(static_cast<int32_t>(place)) : -1;
}

void C_Feme_Tabelle::QueryNeighbour(C_Buffer& request, C_Buffer& answer)
{
    const int32_t row = request.ReadInt32Or(-1);
    answer.WriteInt32(FindNeighbour(row, request.ReadInt32Or(0)));
}

void C_Feme_Tabelle::QuerySortOrder(C_Buffer& answer)
{
    C_StringU order;
    for (const int32_t column : {GetHeader().sortEntry, GetHeader().previousSortEntry}) {
        const C_TableColumnElement* element = GetColumnElement(column);
        const int32_t marker = element ? GetHeader().GetEntry(column)->sortMarker : int32_t{kNotSorted};
        if (marker == kNotSorted)
            break;
        if (!order.IsEmpty())
            order.AppendText(u", ");
        order.Append(element->GetNameA().ToStringU());
        order.AppendText(marker == kAscending ? u"  ASC " : u"  DESC ");
    }
    answer.WriteStringU(order);
}

void C_Feme_Tabelle::SelectInCell(int32_t start, int32_t end)
{
    GetController()->WantSelection(GetId(), start, end);
}

void C_Feme_Tabelle::FocusCell()
{
    GetController()->WantEditing(GetId());
}

void C_Feme_Tabelle::ApplyPendingFocus(int32_t start, int32_t end)
{
    EnsureCurrentCell();
    int32_t column, row;
    if (!GetCurrentCell(column, row) || GetColumn(column)->GetStamp().IsCheckBox())
        return;
    if (!GetEditorWindow()) {
        CWnd::SetFocus();
        GetSelection().SetAnchors(row);
        UpdateLayout(true);
        EditCell(column, row);
    }
    if (CWnd* editor = GetEditorWindow(); editor && (start != -1 || end != -1)) {
        editor->SendMessage(EM_SETSEL, static_cast<WPARAM>(start), end);
        editor->SendMessage(EM_SCROLLCARET);
    }
}

void C_Feme_Tabelle::SetScrollPosition(int32_t x, int32_t y)
{
    if (x >= 0)
        C_Gui_Table::ScrollTo(false, x, true);
    if (y >= 0)
        C_Gui_Table::ScrollTo(true, y, true);
}

void C_Feme_Tabelle::QueryScrollPosition(C_Buffer& answer)
{
    answer.WriteInt32(GetHeader().GetScrollX());
    answer.WriteInt32(std::max(GetPositions().GetPosition(std::max(GetTopRow(), 0)) + GetTopRowOffset(), 0));
}

// --- What the grid asks ---------------------------------------------------------------------------------------------

C_Gui_ToolTip* C_Feme_Tabelle::GetToolTip() const
{
    I_FormToolTip* tip = GetForm() ? GetForm()->GetToolTip() : nullptr;
    return tip ? &tip->GetWindow() : nullptr;
}

C_StringU C_Feme_Tabelle::GetFontDescription(uint16_t fontId) const
{
    return GetController()->GetFontCache().GetFontText(fontId).GetU();
}

C_ImageValueRepresentation* C_Feme_Tabelle::GetStateImage0(int32_t column, int32_t value) const
{
    const C_TableColumnElement* element = GetColumnElement(column);
    return element ? FindStateImage(element->GetStyleSheet(), value, true, GetController()->GetGraphicTable())
                   : nullptr;
}

C_ImageValueRepresentation* C_Feme_Tabelle::GetStateImage1(int32_t column, int32_t value) const
{
    const C_TableColumnElement* element = GetColumnElement(column);
    return element ? FindStateImage(element->GetStyleSheet(), value, false, GetController()->GetGraphicTable())
                   : nullptr;
}

uint16_t C_Feme_Tabelle::GetColumnFormatId(int32_t column) const
{
    constexpr uint16_t kOfTheUser = 0xFFFF;
    const C_TableColumnElement* element = GetColumnElement(column);
    const uint16_t format = element ? element->GetFormatId() : kOfTheUser;
    return format == kOfTheUser ? GetController()->GetLanguage() : format;
}

const C_LaenderCache_Eintrag& C_Feme_Tabelle::GetCountryEntry(uint16_t formatId) const
{
    return GetController()->GetCountryEntry(formatId);
}

C_Format C_Feme_Tabelle::MakeNumberFormat(int32_t formatRef, uint16_t formatId) const
{
    return GetController()->GetFormat(formatRef, formatId);
}

C_CurrencyFormat C_Feme_Tabelle::MakeCurrencyFormat(int32_t formatRef) const
{
    return GetController()->GetFormatCache().GetCurrencyFormat(formatRef, *GetController());
}

C_StringU C_Feme_Tabelle::MakeDateFormat(int32_t formatRef, uint16_t) const
{
    return GetController()->GetFormatCache().GetFormatText(formatRef);
}

bool C_Feme_Tabelle::IsColumnReadOnly(int32_t column) const
{
    const C_TableColumnElement* element = GetColumnElement(column);
    return element && !(element->C_Client__Element::GetStyle(true) & kEnabled);
}

// The server's selection is applied only at the end of the exchange, but it counts here already.
bool C_Feme_Tabelle::IsRowMarked(int32_t row) const
{
    for (int32_t i = 0; mPending & kSelectionArrived && i < mSelection.GetCount(); ++i) {
        if (RowToDisplay(mSelection[i]) == row)
            return true;
    }
    return false;
}

} // namespace client
