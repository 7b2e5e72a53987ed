/*
 * Runs the table through an exchange with the server and handles its focus. While groups are read,
 * changes are mostly just noted, as pending bits, a sort request or a cell to be shown; OnCreated
 * then carries them out in a fixed order, once the values of the rows are there. Rows are
 * recognized across an exchange by keys made from their texts, which lets the user's place follow
 * them. The focus part maps between grid columns and the elements behind them, and opens, applies
 * or ends the cell editor.
 */
#include "table_elements/table.h"

#include "table/tree_stamp.h"
#include "table_elements/column_element.h"
#include "table_elements/tree_nodes.h"

#include "platform/controls/edit.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

// --- Creation and destruction ---------------------------------------------------------------------------------------

C_Feme_Tabelle::C_Feme_Tabelle(C_Buffer& reader, C_Client__Form* form)
    : C_Feme_TabelleBase(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
{
    GetHeader().SetListener(this);
}

C_Feme_Tabelle::~C_Feme_Tabelle()
{
    // OnDestroy does this as well; here it also covers a table whose window was never created.
    DeleteColumns();
}

void C_Feme_Tabelle::CreateElementWindow()
{
    ShowLines();
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    mDragDrop.SetDropWindow(this);
    GetController()->RegisterNewElement(this);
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

void C_Feme_Tabelle::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // Must come before the base reads anything, since the keys of the rows are built from the
    // texts that are still in the columns.
    mPlace.seen.NoteOrder(GetListRows());
    C_Feme_TabelleBase::ReadGroups(reader, groups);
    if (!(groups & kRowCountGroup))
        return;
    // The values of the new rows are still to come.
    mPlace.Note();
    // Marks the change of the row count as the table's own doing, so that it is not taken for a
    // new choice by the user.
    mbArranging = true;
    SetRowCount(mServerRowCount);
    mbArranging = false;
    mPending |= kStylesArrived; // styles may have come before the rows to which they belong
}

// --- At the end of an exchange --------------------------------------------------------------------------------------

void C_Feme_Tabelle::OnCreated(bool)
{
    // Remembered so that the end of this method can tell a choice that became dirty during these
    // steps from one that was dirty before.
    const bool wasDirty = mChoice->isDirty;
    const int32_t sorted = GetHeader().sortEntry;
    if (const C_Gui_TabHeaderInfo* entry = GetHeader().GetEntry(sorted); mbHasUnsortedRows && entry)
        ApplySort(sorted, entry->sortMarker);
    // The exchange empties the request, so it is carried out once. The second column gets its
    // marker before the sort starts.
    if (const S_SortRequest request = std::exchange(mSortRequest, {}); request.column != -1) {
        if (request.secondColumn != -1)
            GetHeader().SetSortMarker(request.secondColumn, request.secondDirection);
        ApplySort(request.column, request.direction);
    }
    if (mPending & kStylesArrived) // an editor only stays in a row that is shown now
        ApplyRowStyles();
    // GetServerChoice hands out the sent selection only while kSelectionArrived is set, so
    // mPending must not be cleared before this point.
    mPlace.Follow();
    if (mPending & kSelectionArrived)
        mChoice->ApplyServerSelection();
    if (!mColumnOrder.empty())
        FollowColumnOrder();
    if (mPending & kCaptionsChanged)
        ShowHeaderWhenNeeded();
    // Comes after sorting and column order, which can both change where the cell is.
    ShowPendingCell();
    mHosted.HideElementsWithoutCell();
    mHosted.LayoutColumnPanels();
    // Clears all pending bits at once, after the last step that asks for a single one.
    if (std::exchange(mPending, 0) && HasContentEdge())
        InvalidateLayout();
    mChoice->followsServer |= mChoice->isDirty && !wasDirty;
    mPlace.seen.MoveClicks();
    // Only now do these columns count as known, so GetListRows uses their texts for the keys in
    // the next exchange.
    for (C_TableColumnElement* const column : mColumnElements)
        column->isNew = false;
}

void C_Feme_Tabelle::ShowCell(int32_t column, int32_t row)
{
    // A negative column stands for the current one, or for column 0 if there is no current cell.
    mPendingCell = {column < 0 ? std::max(GetSelection().GetPlace().column, 0) : column, row};
}

void C_Feme_Tabelle::ShowPendingCell()
{
    const S_ServerCell cell = std::exchange(mPendingCell, {});
    // The row is kept as the server's number and translated only here, because a sort in between
    // may have moved it.
    const int32_t row = RowToDisplay(cell.row);
    if (cell.row < 0 || cell.column < 0 || !IsRow(row))
        return;
    // A neighbour on each side is shown, too.
    for (const int32_t step : {-1, 1, 0})
        EnsureCellVisible(std::clamp(cell.column + step, 0, GetColumnCount() - 1),
                          std::clamp(row + step, 0, GetRowCount() - 1));
}

S_ListRows C_Feme_Tabelle::GetListRows() const
{
    // A row is known by its texts in the columns that were there before.
    const bool areAllNew = std::ranges::all_of(mColumnElements, &C_TableColumnElement::isNew);
    // The flag is captured by value because the function is returned and outlives this call. If
    // all columns are new, their texts are used after all, as the keys would otherwise be empty.
    const auto keyOf = [this, areAllNew](int32_t row) {
        std::vector<C_StringU> texts;
        for (const C_TableColumnElement* const column : mColumnElements) {
            if (!column->isNew || areAllNew)
                texts.push_back(column->GetServerText(row));
        }
        return GetRowKey(texts);
    };
    return {GetRowCount(), keyOf};
}

HWND C_Feme_Tabelle::FocusColumn(int32_t gridColumn, bool edit)
{
    int32_t row = GetSelection().GetPlace().row;
    // Without a current row, the first selected one is taken, or else row 0.
    if (row < 0) {
        const std::vector<int32_t> selected = GetSelection().GetRows();
        row = selected.empty() ? 0 : selected.front();
    }
    // A server that refuses a value sets the focus back, and the user must come back to the edited row.
    if (edit && IsRow(RowToDisplay(mPlace.editedRow)))
        row = RowToDisplay(mPlace.editedRow);
    const HWND former = C_Client__Element::SetFocus(edit);
    GetSelection().SetCurrent(gridColumn, row, {.makeVisible = edit});
    if (edit)
        GetEdit().EditCell(gridColumn, row);
    return former;
}

// --- The focus ------------------------------------------------------------------------------------------------------

// The focus is reported for the column that the user clicks, or else for that of the current cell.
void C_Feme_Tabelle::OnFocusChange(C_Client__Element* previous)
{
    const int32_t column = GetSelection().GetPlace().column;
    C_TableColumnElement* pressed = GetColumnElement(mPressedColumn);
    if (C_TableColumnElement* element = pressed ? pressed : GetColumnElement(column))
        element->C_Client__Element::OnFocusChange(previous);
    else
        C_Client__Element::OnFocusChange(previous);
}

void C_Feme_Tabelle::TakeFocusAt(int32_t gridColumn)
{
    // Set only for the duration of the call, so that OnFocusChange reports this column; afterwards
    // the current cell decides again.
    mPressedColumn = gridColumn;
    platform::SetFocus(m_hWnd);
    mPressedColumn = -1;
}

bool C_Feme_Tabelle::SendChangedValue(C_Client__Element*, ValueTime time)
{
    if (time == ValueTime::WhenLeft)
        GetEdit().End(EditEnd::EditorLeft);
    else
        GetEdit().ApplyValue();
    return false;
}

void C_Feme_Tabelle::ApplyPendingFocus(int32_t start, int32_t end)
{
    GetSelection().EnsureCurrent();
    const auto [column, row] = GetSelection().GetPlace();
    if (column < 0 || GetColumn(column)->GetStamp().IsCheckBox())
        return;
    // An editor that is already open is kept, and only its text selection is changed below.
    if (!GetEdit().GetWindow()) {
        CWnd::SetFocus();
        GetSelection().SetAnchors(row);
        UpdateLayout(true);
        GetEdit().EditCell(column, row);
    }
    // The window is asked for again, as EditCell may not have opened one. Only -1 for both ends
    // leaves the selection alone; 0 and -1 select the whole text.
    if (CWnd* editor = GetEdit().GetWindow(); editor && (start != -1 || end != -1)) {
        editor->SendMessage(EM_SETSEL, static_cast<WPARAM>(start), end);
        editor->SendMessage(EM_SCROLLCARET);
    }
}

} // namespace client
