/*
 * Keeps the rows chosen on the screen and those known to the server in step, in both directions.
 * What arrives from the server goes through ApplyServerSelection, which shows it unless the user's
 * choice is newer. What the user changes goes through ReportSoon, which posts kDue, and then
 * through ReportNow and FireSelectionEvents to SendSelectionChanged. isDirty joins these steps: it
 * is set when there is something to tell and cleared by the report.
 */
#include "table_elements/table_choice.h"

#include "table/inspection.h"
#include "table_elements/column_element.h"
#include "table_elements/table.h"

#include "platform/system/system_values.h"
#include "platform/window/typed_ahead.h"

namespace client {

// Both references are kept, so the table and the list must outlive this object. The list is also
// written to, in SendSelectionChanged.
C_TableChoice::C_TableChoice(C_Feme_Tabelle& table, C_IntDifferenceArray& known)
    : mTable(table)
    , mUnsent(table)
    , mKnown(known)
{
}

void C_TableChoice::ApplyServerSelection()
{
    // While a click is in progress, only isDirty decides whose choice is newer. Otherwise an
    // unsent event does, or a key that led to another row in a table that chooses the edited row.
    // An empty selection on the screen never wins over the server's.
    const bool isOlder = IsUnsent();
    const bool hasGoneOn = mbHasGoneOn && mTable.GetPlace().choosesEditedRow;
    const bool isUsersNewer =
        (mTable.GetPlace().click ? isDirty : isOlder || hasGoneOn) && mTable.GetSelection().GetCount() > 0;
    if (!isUsersNewer) // otherwise it is reported as a change to the server's selection
        ShowServerSelection();
    if (!isOlder)
        return;
    // The waiting event describes changes to a selection that the server no longer has, so all of it is sent again.
    mbReportsAll = true;
    mTable.OnSelectionChanged(true);
}

std::vector<int32_t> C_TableChoice::GetKnown() const
{
    std::vector<int32_t> rows;
    for (int32_t i = 0; i < mKnown.GetCount(); ++i)
        rows.push_back(mKnown[i]);
    return rows;
}

std::vector<int32_t> C_TableChoice::GetChosen() const
{
    std::vector<int32_t> rows;
    for (const int32_t place : mTable.GetSelection().GetRows()) {
        // Places for which the table has no server row are left out.
        if (const int32_t selected = mTable.DisplayToRow(place); selected >= 0)
            rows.push_back(selected);
    }
    return rows;
}

std::vector<int32_t> C_TableChoice::TakeBack()
{
    // The rows on the screen stay selected; showing the returned ones is left to the caller.
    isDirty = false;
    return GetKnown();
}

void C_TableChoice::ShowServerSelection()
{
    // The current cell and the selected rows are taken before Clear, as they are compared with the
    // new state below.
    const auto [column, row] = mTable.GetSelection().GetPlace();
    const bool wasDirty = isDirty;
    const std::vector<int32_t> former = mTable.GetSelection().GetRows();
    mTable.GetSelection().Clear();
    for (int32_t i = 0; i < mKnown.GetCount(); ++i)
        mTable.GetSelection().Select(mTable.RowToDisplay(mKnown[i]));
    const std::vector<int32_t> selected = mTable.GetSelection().GetRows();
    // In a tree, the user may have opened a node far from the one that is still selected. If he has clicked another row
    // meanwhile, he stays there.
    if (selected.size() == 1 && (!mTable.GetTreeStamp() || selected != former) &&
        !platform::HasWaitingClicks(mTable.m_hWnd))
        mTable.EnsureCellVisible(column, selected.front());
    if (column >= 0 && (mTable.GetEdit().GetCell() || !selected.empty())) {
        // An open editor keeps its row even if that row is not selected. Otherwise, if the current
        // row 5 is no longer selected and the server has chosen 2 and 7, the cell moves to 2.
        // Without an editor some row is selected here, so mKnown has a first entry.
        const int32_t place =
            mTable.GetEdit().GetCell() || mTable.IsRowSelected(row) ? row : mTable.RowToDisplay(mKnown[0]);
        mTable.GetSelection().SetCurrent(column, place, {.makeVisible = false, .select = false});
    }
    // An anchor outside the new selection would make the next Shift+click extend from a row that
    // is not chosen.
    if (!selected.empty() && !mTable.IsRowSelected(mTable.GetSelection().GetClicked().shiftAnchor.value_or(-1)))
        mTable.GetSelection().SetAnchors(selected.front());
    isDirty = wasDirty; // the server knows its own selection
}

void C_TableChoice::FireSelectionEvents(int32_t column, int32_t row, const S_SelectionCause& cause)
{
    const auto [currentColumn, currentRow] = mTable.GetSelection().GetPlace();
    // -2 means that no press was noted, which differs from -1, no column. It is reset at once, so
    // a press counts for one report.
    const int32_t former = std::exchange(columnAtPress, -2);
    const bool sent = SendSelectionChanged(column, row, cause);
    // Filled in only after sending, because SendSelectionChanged must still see that no cell was
    // clicked.
    if (column < 0) {
        column = currentColumn;
        row = currentRow;
    }
    // A click in another column of a row already selected changes no rows but still needs the
    // trigger: from column 2 to 4, for instance.
    const bool changedColumn = former != -2 && former != currentColumn;
    if (sent || changedColumn)
        SendTriggerOfSelection(column, row);
    isDirty = false;
}

void C_TableChoice::SendTriggerOfSelection(int32_t column, int32_t row)
{
    const C_TableColumnElement* element = mTable.GetColumnElement(column);
    if (element && element->Reports(kReportsSelect) && !element->GetColumnKind().ReportsChoices())
        mTable.GetEvents().SendSelectTrigger(mTable.ToServerCell(column, row));
}

bool C_TableChoice::SendSelectionChanged(int32_t column, int32_t row, const S_SelectionCause& cause)
{
    if (!std::exchange(isDirty, false))
        return false;
    const std::vector<int32_t> rows = GetChosen();
    const int32_t currentRow = mTable.GetSelection().GetPlace().row;
    // If a second click may follow, the event waits as long as a double click can take.
    const int32_t delay = cause.maybeDoubleClick ? static_cast<int32_t>(GetDoubleClickTime()) : 0;
    if (std::exchange(mbReportsAll, false))
        for (int32_t i = 0; i == 0 || i < static_cast<int32_t>(rows.size()); ++i)
            mKnown.SetAt(i, ~mKnown.GetAt(i)); // every entry then counts as changed, so that it is sent
    if (!mTable.GetEvents().SendSelection(mKnown, rows, mTable.ToServerCell(-1, currentRow).row,
                                          mTable.ToServerCell(column, row), cause.reason, delay))
        return false;
    // Noted only after a successful send; ApplyServerSelection relies on it to recognise a choice
    // that the server has not heard of.
    mUnsent.Note();
    if (C_Buffer* buffer = mTable.GetController()->GetConnection().GetComBuffer(delay)) {
        mTable.WriteElementInfo(*buffer);
        RecordSelection(*buffer, column, row, cause.reason);
    }
    return true;
}

void C_TableChoice::RecordSelection(C_Buffer& buffer, int32_t column, int32_t row, int32_t reason) const
{
    C_EventRecorder* recorder = mTable.GetController()->GetRecorder();
    if (!recorder)
        return;
    // Without a clicked cell, the current one is recorded, with a reason that tells so.
    if (column < 0 && row < 0) {
        column = mTable.GetSelection().GetPlace().column;
        row = mTable.GetSelection().GetPlace().row;
        reason = kWithoutCell;
    }
    if (row < 0 && isCaptionImage)
        reason = kCaptionImageClicked;
    const C_TableColumnElement* element = mTable.GetColumnElement(column);
    const int32_t columnId = element ? element->GetId() : -1;
    const int32_t serverRow = mTable.ToServerCell(column, row).row;
    if (mTable.GetTreeStamp())
        recorder->RecordTestTreeEvent(buffer, mTable, ShortcutAction::ChooseNode, columnId, serverRow, reason,
                                      GetRowText(mTable, row));
    else
        recorder->RecordTestEventY(buffer, mTable, columnId, serverRow, reason, GetRowText(mTable, row));
}

void C_TableChoice::ReportSoon()
{
    isDirty = true;
    followsServer = false;
    // While an answer is awaited, the flag keeps its former value.
    if (!mTable.GetController()->GetConnection().IsWaiting()) // else the server changes it
        mbHasGoneOn = GetChosen() != GetKnown();
    // Held until ReportNow releases it. After three quick changes three messages arrive, but the
    // first clears isDirty and the others report nothing.
    HoldStep(mTable.GetController(), StepHold::Selection);
    mTable.PostMessage(kDue);
}

LRESULT C_TableChoice::ReportNow()
{
    mbHasGoneOn = false;
    // Declared outside the condition so that the scope, if there is one, lasts until the event has
    // been sent.
    std::optional<PassingScope> passing;
    if (followsServer)
        passing.emplace(mTable.GetController()->GetConnection().GetRules());
    // While the mouse button is down, its release reports the selection.
    if (isDirty && !mTable.GetPlace().click)
        FireSelectionEvents(-1, -1);
    // Released even if nothing was reported, since ReportSoon has taken the hold in any case.
    ReleaseStep(mTable.GetController(), StepHold::Selection);
    return 0;
}

} // namespace client
