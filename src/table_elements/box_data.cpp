/*
 * Keeps the state that the list and the folding box share, and stands between the server's records
 * and the grids. Reading a record mostly stores fields and raises flags; ApplyPending later
 * applies the order and then the selection, because a selected row has to be found at its place in
 * the new order. The first grid holds the complete list, so sorting, row counts and lookups go
 * there, while columns are added to and removed from each grid. User actions arrive with grid
 * columns, which count from 1, and with rows in the server's numbering, and leave as events that
 * count columns from 0.
 */
#include "table_elements/box_data.h"

#include "forms/element_commands.h"
#include "forms/form.h"
#include "table/inspection.h"
#include "table_elements/box_column.h"

#include "base/process/input_state.h"
#include "comm/commands.h"

#include <algorithm>

namespace client {

// --- Commands of the server, about the lines of the list ------------------------------------------------------------

namespace {

// The option is a template argument, so one function serves both kinds of lines. It does not touch
// mShownLines, so what a command sets here stays until the line attributes of the element change.
template <bool S_GridOptions::*lines> void ShowLines(C_Fe__KBTableData& box, bool shown)
{
    box.GetGrids().front()->options.*lines = shown;
    box.GetGrids().front()->UpdateLayout();
}

// Setting a colour also turns the lines on. `word` is the index into the colours of a column, 0
// for row lines and 1 for column lines; the stamps take the colour over in UpdateBoxColumn, so the
// columns must be updated one by one.
template <bool S_GridOptions::*lines, int32_t word> void SetLineColour(C_Fe__KBTableData& box, int32_t colour)
{
    C_Gui_DBSKonfigBoxTable& list = *box.GetGrids().front();
    list.options.*lines = true;
    for (int32_t i = 1; i < list.GetColumnCount(); ++i) {
        if (C_Fe__KBColumnData* column = list.FindColumn(i)) {
            column->SetColourWord(word, colour);
            list.UpdateBoxColumn(*column);
        }
    }
    list.UpdateLayout();
}

// In both forms 13 concerns the row lines and 14 the column lines: an order brings a colour, a
// switch says whether to show them.
constexpr S_WidgetCommand kBoxDataCommands[] = {
    Order<&SetLineColour<&S_GridOptions::hasRowLines, 0>, -1>(13),
    Order<&SetLineColour<&S_GridOptions::hasColumnLines, 1>, -1>(14),
    Switch<&ShowLines<&S_GridOptions::hasRowLines>>(13),
    Switch<&ShowLines<&S_GridOptions::hasColumnLines>>(14),
};

} // namespace

constinit const S_WidgetCommands C_Fe__KBTableData::kCommands{kBoxDataCommands};

// --- Records --------------------------------------------------------------------------------------------------------

void C_Fe__KBTableData::ReadValueRow(C_Buffer& reader)
{
    // The column follows in the record only if the row is not negative. Reading it regardless
    // would take the next field for it. An old mValueColumn may stay behind, which does no harm,
    // as GetValueRow then answers -1 for any column.
    mValueRow = reader.ReadInt32Or(-1);
    if (mValueRow >= 0)
        mValueColumn = reader.ReadInt32Or(-1);
}

void C_Fe__KBTableData::ReadCreationFields(C_Buffer& reader)
{
    S_GridColours& words = mColourWords;
    // Colours in the order of the record, with the protocol from which on they are sent. With
    // protocol 600 the first six are read, and the header line and hot text colours keep their
    // defaults. A new entry must stand where the server writes it, as the fields have no marks of
    // their own.
    const std::pair<int32_t, COLORREF*> colours[] = {
        {0, &words.selectionText}, {0, &words.selectionBack},   {0, &words.inactiveText},  {0, &words.inactiveBack},
        {533, &words.hotBack},     {533, &words.alternateBack}, {769, &mHeaderLineColour}, {909, &words.hotText},
    };
    for (const auto& [since, word] : colours) {
        if (mElement.GetProtocol() >= since)
            reader.ReadUInt32(*word);
    }
    reader.ReadInt32Or(0); // the number of columns, which come as elements of their own
    reader.ReadInt32(mBoxRows);
    mSelectedRow = reader.ReadInt32Or(-1);
    mbShowsHeader = reader.ReadBoolOr(false);
    ReadValueRow(reader);
    reader.ReadInt32(mSortColumn);
    reader.ReadInt32(mSortDirection);
    reader.ReadMultiStringU(mText);
    reader.ReadInt32(mDropDownRows);
    // Goes straight to the first grid, so the grids must exist before the record is read.
    mGrids.front()->reportsAmountsAtOnce = reader.ReadBoolOr(false);
}

void C_Fe__KBTableData::ReadBoxRecord(C_Buffer& reader, uint32_t groups)
{
    // The two forms differ in more than completeness: on creation the order of the rows comes
    // after the value row, in an update it comes before the header. The branches therefore cannot
    // be merged into one sequence.
    if (groups == kAllGroups) {
        ReadCreationFields(reader);
    } else {
        if (groups & kColumnCountGroup)
            reader.ReadInt32Or(0);
        if (groups & kRowCountGroup)
            reader.ReadInt32(mBoxRows);
        if (groups & kSelectedRowGroup)
            reader.ReadInt32(mSelectedRow);
        if (groups & kSortGroup) {
            reader.ReadInt32(mSortColumn);
            reader.ReadInt32(mSortDirection);
        }
        if (groups & kHeaderGroup)
            mbShowsHeader = reader.ReadBoolOr(false);
        if (groups & kValueRowGroup)
            ReadValueRow(reader);
    }
    if (groups & kHeaderGroup)
        mGrids.front()->GetHeader().SetShown(mbShowsHeader);
    // Added to the flag, not assigned, so that a later record in the same exchange without an
    // order does not cancel one that is still waiting.
    mbOrderDue |= (groups & kSortGroup) != 0;
    mbSelectionDue = true;
    // Which cell belongs to the value decides whether it is read-only and how it is coloured, so
    // the cells of both the old and the new row must be set up again.
    if (groups & kValueRowGroup) {
        for (C_Gui_DBSKonfigBoxTable* grid : mGrids)
            grid->RefillCells();
    }
}

void C_Fe__KBTableData::ApplyPending()
{
    C_Gui_DBSKonfigBoxTable& list = *mGrids.front();
    // Taken before the branch, so that the flag is also cleared when a new order makes sorting
    // again needless.
    const bool isSortDue = std::exchange(mbSortDue, false);
    if (!std::exchange(mbOrderDue, false)) {
        if (isSortDue)
            list.SortAgain();
    } else if (mSortColumn >= 0 && mSortDirection > 0) {
        // The server counts columns from 0, the grid has the row numbers there: column 2 of the
        // record is grid column 3. A negative column or a direction of 0 ends the order instead.
        list.SortByColumn(mSortColumn + 1, mSortDirection);
    } else {
        list.EndOrder();
    }
    if (std::exchange(mbSelectionDue, false))
        RestoreSelection();
}

// Selects the row with the mark, or else the one that the server has named.
void C_Fe__KBTableData::RestoreSelection()
{
    const int32_t marked = FindMarkedRow();
    // The server has this row already, from its own mark or its own record, so it counts as told
    // without an event.
    mToldRow = marked >= 0 ? marked : mSelectedRow;
    if (marked >= 0)
        mGrids.front()->SelectMarkedRow(marked);
    else
        mGrids.front()->SelectRowQuiet(mSelectedRow);
}

// --- Columns --------------------------------------------------------------------------------------------------------

void C_Fe__KBTableData::AddColumn(C_Fe__KBColumnData& column)
{
    // The grids need the column first, because UpdateColumn finds it there by its id and would
    // skip it otherwise.
    for (C_Gui_DBSKonfigBoxTable* grid : mGrids)
        grid->AddBoxColumn(column);
    UpdateColumn(column, kAllGroups);
}

void C_Fe__KBTableData::UpdateColumn(const C_Fe__KBColumnData& column, uint32_t groups)
{
    C_Gui_DBSKonfigBoxTable& list = *mGrids.front();
    constexpr uint32_t kCells =
        C_Fe__KBColumnData::kValueGroup | C_Fe__KBColumnData::kEmptyTextGroup | C_Fe__KBColumnData::kPinnedRowGroup;
    const bool hasValues = groups & C_Fe__KBColumnData::kValueGroup;
    constexpr int32_t kMostOptions = 100'000; // the most options of one choice, as a broken record may name any number
    // The larger count wins: a box of 5 rows whose column brings 8 values gets 8 rows. Negative
    // counts end as 0.
    const int32_t rows = std::clamp(std::max(mBoxRows, column.CountRows()), 0, kMostOptions);
    // The rows must exist before the loop below, which fills just the cells that it finds.
    if (hasValues && rows != list.GetRowCount())
        list.SetRowCount(rows);
    for (C_Gui_DBSKonfigBoxTable* grid : mGrids) {
        grid->UpdateBoxColumn(column);
        if (groups & kCells) // values that the user has entered stay unless the cells have changed
            grid->RefillBoxColumn(column);
    }
    // New values can put the rows out of order, but sorting waits for ApplyPending, so that
    // several columns in one exchange cause one sort.
    mbSortDue |= hasValues && list.GetHeader().sortEntry >= 0;
    mbSelectionDue |= groups != 0; // no groups: only the looks have changed
}

void C_Fe__KBTableData::RemoveColumn(const C_Fe__KBColumnData& column)
{
    for (C_Gui_DBSKonfigBoxTable* grid : mGrids)
        grid->RemoveBoxColumn(column);
}

void C_Fe__KBTableData::DeleteColumns()
{
    // Counts down, so that a child leaving the list while it is deleted does not shift those still
    // to be visited.
    for (int32_t i = mElement.GetChildren().GetCount(); i-- > 0;) {
        if (auto* column = dynamic_cast<C_Fe__KBColumnData*>(mElement.GetChildren()[i]))
            delete column;
    }
}

HWND C_Fe__KBTableData::FocusColumn(const C_Fe__KBColumnData& column)
{
    C_Gui_DBSKonfigBoxTable& grid = *mGrids.front();
    const HWND former = platform::SetFocus(grid.m_hWnd);
    const auto [current, row] = grid.GetSelection().GetPlace();
    // The current cell moves to the wanted column but stays in its row, or goes to row 0 if there
    // was none. The selected row is left alone, since focusing a column is not a choice.
    if (const int32_t wanted = grid.FindGridColumn(column); wanted != current)
        grid.GetSelection().SetCurrent(wanted, std::max(row, 0), {.select = false});
    return former;
}

int32_t C_Fe__KBTableData::GetValueRow(const C_Fe__KBColumnData& column) const
{
    // mValueColumn counts among the children of the box from 0, unlike grid columns. For other
    // columns the answer is -1, which IsForValue in the grid takes as \"no value here\".
    return mElement.IndexOfChild(&column) == mValueColumn ? mValueRow : -1;
}

// --- What the user does ---------------------------------------------------------------------------------------------

void C_Fe__KBTableData::OnCellClick(C_Gui_DBSKonfigBoxTable& grid, int32_t gridColumn, int32_t row, bool chosen)
{
    // A locked box does not take the focus.
    if (C_Fe__KBColumnData* column = grid.HasFocus() ? grid.FindColumn(gridColumn) : nullptr)
        mElement.GetForm()->SetFocusElement(column, mElement.GetForm()->GetFocusElement(), false);
    // Holds for this one call, so that SendSelectionChanged can write it into the event. It is
    // reset below, because later selections may be mere moves.
    mbChosen = chosen;
    // One click sends one event: the selection goes out only if no explanation could be requested.
    if (!RequestExplanation(gridColumn, row))
        SendSelectionChanged(gridColumn, row, true);
    mbChosen = false;
}

void C_Fe__KBTableData::OnCellEditDone(C_Gui_DBSKonfigBoxTable& grid, int32_t gridColumn, int32_t row)
{
    C_Fe__KBColumnData* column = grid.FindColumn(gridColumn);
    // `row` is in the server's numbering, but fields are found by their place on the screen, which
    // differs once the list is sorted.
    C_Gui_TabField* cell = grid.GetField(gridColumn, grid.RowToDisplay(row));
    if (!column || !cell)
        return;
    // A cell that holds no number reports 0; SendValueChanged gets both forms and picks the one
    // that suits the kind of the column.
    const C_Gui_TabFieldValue* value = AsValueCell(cell);
    column->SendValueChanged(row, cell->GetText(), value ? value->GetValue() : 0);
}

void C_Fe__KBTableData::OnHeaderClick(int32_t gridColumn)
{
    mGrids.front()->TurnOrder(gridColumn);
    // The selection is restored right here, so a pending request for it is settled as well.
    mbSelectionDue = false;
    RestoreSelection();
    // The server does not hear of the order, but recorded tests compare it.
    if (C_Buffer* message = mElement.GetController()->BeginRecord())
        RecordClick(*message, gridColumn, -1, RecordedClick::Caption);
}

C_StringU C_Fe__KBTableData::FindTooltip(const C_Gui_DBSKonfigBoxTable& grid) const
{
    // Tries the tip for symbols, then the tip of the column, then that of the box. The position
    // comes from the mouse itself, so it must be converted to the grid's own coordinates.
    POINT point;
    GetCursorPos(&point);
    grid.ScreenToClient(&point);
    const int32_t gridColumn = grid.GetHeader().ColumnFromX(point.x);
    if (gridColumn == C_Gui_DBSKonfigBoxTable::kSymbols && !GetSymbolTip().IsEmpty())
        return GetSymbolTip();
    const C_Fe__KBColumnData* column = grid.FindColumn(gridColumn);
    const C_StringU text = column ? column->GetTooltipText() : C_StringU();
    // The qualified call goes to the base class directly and bypasses any override in the box.
    return text.IsEmpty() ? mElement.C_Client__Element::GetTooltipText() : text;
}

// --- Events ---------------------------------------------------------------------------------------------------------

int32_t C_Fe__KBTableData::FindMarkedRow() const
{
    for (const C_Client__Element* child : mElement.GetChildren()) {
        const auto* column = dynamic_cast<const C_Fe__KBColumnData*>(child);
        if (!column || !column->GetKind().isChoice)
            continue;
        const bool folds = mGrids.size() > 1; // a box that folds never shows the marks
        // The first choice column decides alone. If it is hidden in a list that does not fold, its
        // marks do not count and the caller falls back to mSelectedRow.
        if (!folds && !column->IsVisible())
            return -1;
        for (int32_t row = 0; row < column->CountRows(); ++row) {
            if (column->IsMarked(row))
                return row;
        }
        return -1;
    }
    return -1;
}

std::vector<int32_t> C_Fe__KBTableData::GetToldRows() const
{
    // Converts to the place on the screen: if row 4 is sorted to the top, the result is {0}. A row
    // that the list does not have gives an empty result.
    const int32_t place = mToldRow >= 0 ? mGrids.front()->RowToDisplay(mToldRow) : -1;
    return mGrids.front()->IsRow(place) ? std::vector{place} : std::vector<int32_t>();
}

bool C_Fe__KBTableData::SendSelectionChanged(int32_t gridColumn, int32_t row, bool selected)
{
    if (gridColumn <= 0)
        return false;
    // Stored before the buffer is fetched, so the box remembers the selection even if no event can
    // be sent.
    mToldRow = mSelectedRow = selected ? row : -1;
    mSelectedColumn = selected ? gridColumn - 1 : -1;
    C_Buffer* event = mElement.GetController()->GetConnection().GetComBuffer();
    if (!event)
        return false;
    // The focus change goes into the same buffer ahead of the event, so the server reads it first.
    mElement.GetForm()->SendFocusChange(*event, COM_SetFocus);
    mElement.WriteEventHead(*event, COM_KonfigBox_SelectionChanged);
    // Older protocols do not expect this field, and would read it as the selected row.
    if (mElement.GetProtocol() >= since::kInputStates)
        event->WriteInt32(GetInputState());
    event->WriteInt32(mSelectedRow);
    event->WriteInt32(mSelectedColumn);
    event->WriteBoolByte(mbChosen);
    RecordClick(*event, gridColumn, row, mbChosen ? RecordedClick::Choice : RecordedClick::Move);
    return true;
}

bool C_Fe__KBTableData::RequestExplanation(int32_t gridColumn, int32_t row)
{
    constexpr int32_t kSymbols = 1;
    // The event is begun only for a symbol in a real row, so other clicks leave no started event
    // behind.
    C_Buffer* event = gridColumn == kSymbols && row >= 0 ? mElement.BeginEvent(COM_EXP_RequestErklaerung) : nullptr;
    if (!event)
        return false;
    event->WriteInt32(row);
    mToldRow = row;
    RecordClick(*event, kSymbols, row, RecordedClick::Question);
    return true;
}

void C_Fe__KBTableData::RecordClick(C_Buffer& event, int32_t gridColumn, int32_t row, RecordedClick kind) const
{
    C_EventRecorder* recorder = mElement.GetController()->GetRecorder();
    const C_Gui_DBSKonfigBoxTable& list = *mGrids.front();
    const C_Fe__KBColumnData* column = list.FindColumn(gridColumn);
    // Without a column the id is recorded as -1. The text of the row is looked up at its place on
    // the screen, so a recording shows what the user saw there.
    if (recorder)
        recorder->RecordTestEventY(event, mElement, column ? column->GetId() : -1, row, static_cast<int32_t>(kind),
                                   GetRowText(list, list.RowToDisplay(row)));
}

// --- Looks ----------------------------------------------------------------------------------------------------------

// A box without colours of its own only frames the current cell. A list that folds out marks the whole row.
void C_Fe__KBTableData::ApplySelectionColours(C_Gui_DBSKonfigBoxTable& grid, bool folds) const
{
    constexpr COLORREF kGrey = 0x808080;
    // Works on a copy, so that the server's words survive and the choice can be made anew when the
    // box is enabled or disabled.
    S_GridColours words = mColourWords;
    words.background = mElement.GetBackColor();
    // Uses the same pair for the active and the inactive state, so the selection looks alike with
    // and without the focus.
    const auto showAlways = [&](COLORREF text, COLORREF back) {
        words.selectionText = words.inactiveText = text;
        words.selectionBack = words.inactiveBack = back;
    };
    const bool isPlain =
        (words.selectionText & words.selectionBack & words.inactiveText & words.inactiveBack) == kDefaultColour;
    if (!mElement.IsInsideEnabled()) {
        showAlways(kGrey, words.background);
    } else if (folds) {
        grid.markFlags = C_Gui_TabStamp::kMarkRow;
        showAlways(words.selectionText, words.selectionBack);
    } else {
        grid.markFlags = C_Gui_TabStamp::kMarkCurrentFrame | (isPlain ? 0u : C_Gui_TabStamp::kMarkRow);
        if (isPlain)
            showAlways(mElement.GetForeColor(), words.background);
    }
    grid.SetColors(true, words);
}

// Attributes are applied only when they change, because server commands show and hide the lines, too.
void C_Fe__KBTableData::ShowLines()
{
    constexpr uint32_t kRowLines = 0x1000, kColumnLines = 0x2000;
    const uint32_t lines = mElement.GetStyle(false) & (kRowLines | kColumnLines);
    // Nothing has been stored before the first call, so that call applies the attributes even if
    // they ask for no lines.
    if (std::exchange(mShownLines, lines) == lines)
        return;
    for (C_Gui_DBSKonfigBoxTable* grid : mGrids) {
        const bool isList = grid == mGrids.front();
        // The single row of a folded box gets no lines; they belong to the list.
        grid->options.hasRowLines = isList && lines & kRowLines;
        grid->options.hasColumnLines = isList && lines & kColumnLines;
    }
}

void C_Fe__KBTableData::ApplyLooks()
{
    constexpr uint32_t kWordsWrap = 0x20000, kLineFeedsBreak = 0x40000;
    constexpr uint32_t kSecondHeaderFrame = 0x4000, kHeaderFrameLines = 0x8000;
    const uint32_t attributes = mElement.GetStyle(false);
    ShowLines();
    for (C_Gui_DBSKonfigBoxTable* grid : mGrids) {
        grid->options.textMode = GetTextMode(attributes & kWordsWrap, mElement.HasExStyle(kLineFeedsBreak));
        grid->options.isInteractive = mElement.IsInsideEnabled();
        C_Gui_TabHeader& header = grid->GetHeader();
        header.hasSecondFrameStyle = mElement.HasExStyle(kSecondHeaderFrame);
        header.hasFrameLines = mElement.HasExStyle(kHeaderFrameLines);
        header.frameLineColour = mHeaderLineColour;
        header.textColour = mElement.GetForeColor();
        header.faceColour = mElement.GetBackColor();
        if (mElement.GetFrameColor() != kUnsetColour)
            grid->colours.border = mElement.GetFrameColor();
        // Must precede the update of the columns below, because their stamps copy the mark flags
        // that are set here.
        if (grid == mGrids.front())
            ApplySelectionColours(*grid, mGrids.size() > 1);
        for (int32_t i = 1; i < grid->GetColumnCount(); ++i) {
            if (const C_Fe__KBColumnData* column = grid->FindColumn(i))
                grid->UpdateBoxColumn(*column);
        }
        grid->UpdateLayout();
    }
}

} // namespace client
