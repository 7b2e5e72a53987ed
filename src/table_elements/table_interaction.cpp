// What the user does with a table, and what the server hears of it.
#include "table_elements/table.h"

#include "table/editors.h"
#include "table/inspection.h"
#include "table/tree_stamp.h"
#include "table_elements/column_element.h"

#include "base/process/client_settings.h"
#include "base/process/input_state.h"
#include "gui/edit_menu.h"

#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

#include <algorithm>

namespace client {

// --- The selection --------------------------------------------------------------------------------------------------

void C_Feme_Tabelle::OnSelectionChanged(bool send)
{
    if (send && !mbArranging)
        mChoice->ReportSoon();
}

void C_Feme_Tabelle::OnCurrentCellChanged(int32_t oldColumn, int32_t, int32_t column, int32_t row, bool)
{
    if (oldColumn > 0 && column != 0 && (column >= 0 || row >= 0))
        mChoice->isDirty = true;
    C_Client__Element* element = GetColumnElement(column);
    if (!HasFocus() || (!element && (column >= 0 || GetSelection().GetCurrent()))) // row numbers belong to no element
        return;
    if (mHosted.HasFocus()) // the field in the cell has the focus
        return;
    C_Client__Form* form = GetForm();
    form->SetFocusElement(element ? element : this, form->GetFocusElement(), false);
}

// --- The mouse ------------------------------------------------------------------------------------------------------

int32_t C_Feme_Tabelle::GetClickReason(int32_t column, int32_t row, const CPoint& point) const
{
    using Part = C_Gui_TabStampTree::Part;
    const C_Gui_TabStampTree* tree = GetColumn(column) ? GetColumn(column)->GetStamp().AsTreeStamp() : nullptr;
    int32_t image = 0;
    switch (tree ? tree->HitTestNode(row, point.x, &image) : Part::None) {
    case Part::Image: return kNodeImageClicked + 16 * image;
    case Part::Button: return kNodeToggled;
    case Part::Text:
    case Part::Beside: return kNodeClicked;
    default: return kCellClicked;
    }
}

// Makes the clicked column the focus element, unless the server has moved the focus since the click began.
void C_Feme_Tabelle::SetFocusColumn(C_TableColumnElement* column)
{
    if (column && HasFocus())
        GetForm()->SetFocusElement(column, GetForm()->GetFocusElement(), false);
}

// The press only remembers what to report: the release may still change the selection.
void C_Feme_Tabelle::OnCellClick(int32_t column, int32_t row, const CPoint& point)
{
    constexpr uint32_t kWaitsForSecondClick = 0x8;
    mEvents.ForgetCurrentCellRect();
    C_TableColumnElement* element = GetColumnElement(column);
    S_SelectionCause cause{.reason = GetClickReason(column, row, point)};
    cause.maybeDoubleClick = Reports(kWaitsForSecondClick) || (element && element->Reports(kWaitsForSecondClick));
    if (column == 0 || row < 0 || cause.reason % 16 == kNodeImageClicked || mAttributeWord & kReportsEveryClick ||
        (element && element->ReportsEveryClick()))
        mChoice->isDirty = true;
    SetFocusColumn(element);
    mPlace.click = S_Click{column, DisplayToRow(row), cause};
}

void C_Feme_Tabelle::OnLButtonDown(UINT flags, CPoint point)
{
    HoldStep(GetController(), StepHold::Press);
    mChoice->columnAtPress = GetSelection().GetPlace().column;
    mPlace.click.reset();
    mPressedColumn = GetDataRect().PtInRect(point) ? ColumnFromPoint(point) : -1;
    mPressedRow = mPressedColumn < 0 ? -1 : RowFromY(point.y);
    C_Gui_Table::OnLButtonDown(flags, point);
    mPressedColumn = mPressedRow = -1;
    // The table captures the mouse, so that the release comes here wherever the mouse is then. That is not needed if
    // the button is up already, nor possible if a list that the press has opened has the capture.
    if (mPlace.click && !platform::GetCapture() && GetKeyState(VK_LBUTTON) < 0)
        SetCapture();
    if (platform::GetCapture() != m_hWnd)
        ReportClick(std::exchange(mPlace.click, std::nullopt));
    if (point.y >= GetDataRect().top)
        mDragDrop.PrepareDrag(point);
    else
        mDragDrop.ForgetDrag(); // the button may have come up elsewhere after the last press
}

void C_Feme_Tabelle::OnCaptureChanged(CWnd* next)
{
    C_Gui_Table::OnCaptureChanged(next);
    if (mPlace.click) // a drag has taken the release for which the press was waiting
        GetSelection().StopWaiting();
    ReportClick(std::exchange(mPlace.click, std::nullopt));
}

void C_Feme_Tabelle::ReportClick(const std::optional<S_Click>& click)
{
    if (click)
        mChoice->FireSelectionEvents(click->column, RowToDisplay(click->row), click->cause);
}

// A step is recorded only when the thumb is released, so that its picture shows the thumb where the rows are.
void C_Feme_Tabelle::OnVScroll(UINT code, UINT position, CWnd* bar)
{
    if (code == SB_THUMBTRACK)
        HoldStep(GetController(), StepHold::Press);
    C_Gui_Table::OnVScroll(code, position, bar);
    if (code == SB_ENDSCROLL)
        ReleaseStep(GetController(), StepHold::Press);
}

void C_Feme_Tabelle::OnMouseMove(UINT flags, CPoint point)
{
    C_Gui_Table::OnMouseMove(flags, point);
    mDragDrop.TrackDrag(flags, point);
}

void C_Feme_Tabelle::OnLButtonUp(UINT flags, CPoint point)
{
    mDragDrop.ForgetDrag();
    const std::optional<S_Click> click = std::exchange(mPlace.click, std::nullopt);
    if (!GetHeader().IsActive() && platform::GetCapture() == m_hWnd) // even if the click is void, as its row is gone
        ReleaseCapture();
    RememberClick(GetController()->GetConnection().GetSkippedSends());
    C_Gui_Table::OnLButtonUp(flags, point);
    ReportClick(click);
    GetController()->GetConnection().OnDelayedSendTick();
    ReleaseStep(GetController(), StepHold::Press);
}

// A double click on a cell that can be edited belongs to the editor.
void C_Feme_Tabelle::OnDoubleClick(int32_t column, int32_t row, const CPoint& point)
{
    C_Gui_TabField* cell = row >= 0 ? GetField(column, row) : nullptr;
    if (GetClickReason(column, row, point) == kNodeToggled)
        return;
    if (cell && column > 0) {
        C_Gui_TabStamp& stamp = GetColumn(column)->GetStamp().GetStampForField(cell);
        if (stamp.IsEditable() && !stamp.IsCellReadOnly(cell))
            return;
    }
    mEvents.SendDoubleClick(ToServerCell(column, row), point);
}

void C_Feme_Tabelle::OnContextMenu(int32_t column, int32_t row, const CPoint& point)
{
    mChoice->isDirty |= column == 0 || row == 0;
    if (SelectsRecords() && row < 0)
        column = -1;
    mChoice->FireSelectionEvents(column, row);
    const auto [serverColumn, serverRow] = ToServerCell(column, row);
    if (!mEvents.SendMenuRequest({serverColumn, serverRow}))
        return;
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        // The recorded choice in the menu that follows needs these values.
        recorder->SetElementEventValues(serverColumn, serverRow);
    CPoint onScreen = point;
    ClientToScreen(&onScreen);
    ExpectMenuAt(onScreen);
}

// An editor in a cell has the menu of the table, with its own commands below.
bool C_Feme_Tabelle::OnEditorContextMenu(int32_t, CWnd& editor, const CPoint& point)
{
    const auto [column, row] = GetSelection().GetPlace();
    if (IsRequested() || !mEvents.SendMenuRequest(ToServerCell(column, row)))
        return true;
    mMenuEditor = editor.m_hWnd;
    CPoint onScreen = point;
    ClientToScreen(&onScreen);
    ExpectMenuAt(onScreen);
    return true;
}

// Null if the edit has ended while the server prepared the menu.
C_Gui_EditLineBase* C_Feme_Tabelle::TakeMenuEditor()
{
    const HWND asked = std::exchange(mMenuEditor, 0);
    CWnd* editor = GetEdit().GetWindow();
    return editor && editor->m_hWnd == asked ? dynamic_cast<C_Gui_EditLineBase*>(editor) : nullptr;
}

void C_Feme_Tabelle::ShowTracked()
{
    C_Gui_EditLineBase* editor = TakeMenuEditor();
    if (!editor)
        return C_Client__ContextMenu::ShowTracked();
    if (g_ClientSettings.standardPopup)
        AppendEditCommands(*GetPopup(), *editor, GetEditMenuItems());
    TrackPopup(editor->m_hWnd, GetRequestedPoint());
}

// The server has no menu, so the editor shows its own.
void C_Feme_Tabelle::SkipTracked()
{
    if (C_Gui_EditLineBase* editor = TakeMenuEditor())
        ShowEditMenu(*editor, GetRequestedPoint());
}

void C_Feme_Tabelle::OnEditorShortcut(int32_t, UINT command)
{
    LRESULT result;
    HandleMenuMessage(WM_COMMAND, command, 0, result);
}

// --- Shortcuts ------------------------------------------------------------------------------------------------------

bool C_Feme_Tabelle::KeepsKey(const S_ShortcutKey& key, HWND editor) const
{
    // Whoever hears of all keys hears nothing of those that give a character.
    const bool givesCharacter = key.typedCharacter || key.key == VK_RETURN || key.key == VK_ESCAPE ||
                                key.key == VK_BACK || (key.isCtrl && key.key >= 'A' && key.key <= 'Z');
    if (key.isKeyUp && givesCharacter)
        return true;
    if (!GetEdit().GetWindow() || GetEdit().GetWindow()->m_hWnd != editor)
        return false;
    // Letters are of no use in number editors, so these always leave them to the form.
    if (!HasExStyle(kSharesKeys) && !dynamic_cast<const C_Gui_TabWgtNumEditline*>(GetEdit().GetWindow()))
        return true;
    if (key.isCtrl && !key.isAlt)
        return key.key == 'A' || key.key == 'C' || key.key == 'V' || key.key == 'X';
    return !key.isCtrl && !key.isAlt && (key.key == VK_BACK || key.key == VK_DELETE);
}

// A shortcut, such as Return for a button or Delete for a record, is more than a cell that opens.
void C_Feme_Tabelle::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if ((key != VK_RETURN && key != VK_DELETE) || platform::GetKeyUse() != KeyUse::Wanted)
        C_Gui_Table::OnKeyDown(key, repeat, flags);
}

const C_Client__Element* C_Feme_Tabelle::GetCurrentColumn() const
{
    const C_Gui_TabField* cell = GetSelection().GetCurrent();
    return cell ? GetColumnElement(cell->GetColumn()) : nullptr;
}

POINT C_Feme_Tabelle::GetCurrentCorner() const
{
    const C_Gui_TabField* cell = GetSelection().GetCurrent();
    CPoint corner = cell ? GetCellRect(cell->GetColumn(), cell->GetRow()).TopLeft() : CPoint();
    ClientToScreen(&corner);
    return corner;
}

// --- The header -----------------------------------------------------------------------------------------------------

void C_Feme_Tabelle::OnHeaderClick(int32_t column, int32_t, const CPoint&, int32_t part)
{
    constexpr int32_t kLeftImage = 1;
    C_TableColumnElement* element = GetColumnElement(column);
    SetFocusColumn(element);
    if (part == kLeftImage && element) {
        GetSelection().Clear();
        mEvents.SendHeaderClick(GetColumnNumber(column), part);
    } else if (SortsByClick()) {
        ApplySort(column, kToggle);
    }
    if (const int32_t row = GetSelection().GetPlace().row; row >= 0)
        GetSelection().SetCurrent(column, row, {.makeVisible = false, .select = false});
    mChoice->isDirty = true;
    mChoice->isCaptionImage = part == kLeftImage;
    mChoice->FireSelectionEvents(column, -1);
    mChoice->isCaptionImage = false;
}

void C_Feme_Tabelle::OnColumnMoved(int32_t column)
{
    std::vector<int32_t> ids;
    for (int32_t i = 1; i < GetColumnCount(); ++i)
        ids.push_back(GetColumn(i)->GetTag());
    SetFocusColumn(GetColumnElement(column));
    mEvents.SendColumnMoved(GetColumnNumber(column), ids, column - 1);
}

void C_Feme_Tabelle::OnHeaderChanged(const S_HeaderChange& change)
{
    constexpr uint32_t kReportsWidths = 0x100;
    if (change.areWidthsNew && HasContentEdge())
        InvalidateLayout();
    bool isReported = false;
    if (change.byUser && Reports(kReportsWidths)) {
        std::vector<int32_t> widths;
        for (int32_t i = 1; i < GetColumnCount(); ++i)
            widths.push_back(GetColumnElement(i) ? GetColumnWidth(i) : -1);
        isReported = mEvents.SendColumnWidths(widths);
    }
    for (C_TableColumnElement* column : mColumnElements)
        column->ReportWidth(change.byUser);
    if (change.wasResizing && GetController()->GetRecorder()) {
        UpdateLayout(true);
        mEvents.RecordHeader(GetHeader().GetLayoutString(), isReported);
    }
}

// --- Sorting --------------------------------------------------------------------------------------------------------

static bool CanSort(const C_TableColumnElement& column, int32_t direction)
{
    return !column.IsTypeless() &&
           (direction == C_Gui_Table::kNotSorted || column.GetStyle(false) & C_TableColumnElement::kSortable);
}

void C_Feme_Tabelle::ApplySort(int32_t column, int32_t direction)
{
    if (mbArranging) {
        mbHasUnsortedRows = true;
        return;
    }
    const C_TableColumnElement* element = GetColumnElement(column);
    if (!element || !CanSort(*element, direction))
        return;
    mbHasUnsortedRows = false;
    mbArranging = true;
    RestoreOrder();
    C_Gui_TabStampTree* tree = GetColumn(column)->GetStamp().AsTreeStamp();
    if (tree && direction == kNotSorted)
        tree->RestoreNodeOrder();
    if (direction == kNotSorted) {
        GetHeader().GetEntry(column)->sortMarker = kNotSorted;
        ClearSort();
    } else {
        GetHeader().SetSortMarker(column, direction);
        if (tree)
            tree->RebuildTree(); // nodes are sorted below their parents
        // Rows with equal values stay in the order of the column that was sorted before.
        std::optional<S_TabOrder> former;
        const C_Gui_TabHeaderInfo* previous = GetHeader().GetEntry(GetHeader().previousSortEntry);
        if (!tree && previous && previous->sortMarker != kNotSorted)
            former = GetColumn(GetHeader().previousSortEntry)->SortPermutation(previous->sortMarker);
        if (!tree)
            SortByColumn(column, GetHeader().GetEntry(column)->sortMarker, former ? &former->displayOfRow : nullptr);
    }
    mbArranging = false;
    if (const C_Gui_TabField* const edited = GetEdit().GetCell())
        EnsureCellVisible(-1, edited->GetRow());
}

// --- Editing --------------------------------------------------------------------------------------------------------

void C_Feme_Tabelle::OnTreeSpaceKey(int32_t column, int32_t row)
{
    mChoice->isDirty = true;
    mChoice->FireSelectionEvents(column, row, {.reason = kSpaceOnNode});
    mEvents.SendSelectTrigger(ToServerCell(column, row));
}

void C_Feme_Tabelle::OnEditStarted(int32_t column, int32_t)
{
    mbEdited = false;
    if (C_TableColumnElement* element = GetColumnElement(column))
        GetController()->RegisterGeometryReport(element);
}

void C_Feme_Tabelle::OnCellToggled(int32_t column, int32_t row)
{
    mChoice->FireSelectionEvents(column, row);
    const C_TableColumnElement* element = GetColumnElement(column);
    if (element && !element->Reports(kReportsSelect))
        mEvents.SendSelectTrigger(ToServerCell(column, row));
}

void C_Feme_Tabelle::OnCellValueChanged(int32_t column, int32_t row)
{
    C_TableColumnElement* element = GetColumnElement(column);
    if (!element)
        return;
    mbEdited = true;
    if (element->GetColumnKind().values != CellValues::Checks) {
        mChoice->FireSelectionEvents(column, row);
        element->SendCellValue(row);
        return;
    }
    // Servers look at the mark as soon as they hear of the trigger, so the mark goes out before it.
    mChoice->isDirty = true;
    mChoice->SendSelectionChanged(column, row, {});
    element->SendCellValue(row);
    mChoice->SendTriggerOfSelection(column, row);
}

void C_Feme_Tabelle::OnCellEditEnded(int32_t column, int32_t row, bool applied, HWND focus)
{
    C_TableColumnElement* element = GetColumnElement(column);
    const C_Gui_TabField* cell = GetField(column, row);
    const bool changed = std::exchange(mbEdited, false);
    if (GetController()->AreFocusReportsOn())
        mPlace.editedRow = DisplayToRow(row);
    if (!GetController()->AreFocusReportsOn() || !element || !element->Reports(kReportsLeave) ||
        !element->IsVisible() || !cell || cell->Has(C_Gui_TabField::kReadOnly))
        return;
    C_Client__Element* next = focus ? FindElementOfWindow(focus) : nullptr;
    S_ServerCell nextCell;
    // The click that changes a check box leads to no other cell.
    const bool isToggled = cell->GetStamp()->GetStampForField(cell).IsCheckBox();
    if (auto* table = dynamic_cast<C_Feme_Tabelle*>(next); table && !isToggled) {
        int32_t nextColumn = mPressedColumn;
        if (table != this)
            nextColumn = table->GetSelection().GetPlace().column;
        else
            nextCell = ToServerCell(mPressedColumn, mPressedRow);
        if (C_TableColumnElement* nextElement = table->GetColumnElement(nextColumn))
            next = nextElement;
    }
    mEvents.SendCellEditEnded({ToServerCell(column, row), nextCell, next ? next->GetId() : -1, !applied, changed});
    GetForm()->SetFocusElement(element, GetForm()->GetFocusElement(), false);
}

void C_Feme_Tabelle::OnEditorValueChosen(int32_t column, int32_t row, int32_t index, const C_StringU&)
{
    C_TableColumnElement* element = GetColumnElement(column);
    if (!element)
        return;
    mChoice->FireSelectionEvents(column, row);
    mEvents.SendComboSelection(*element, DisplayToRow(row), index);
    if (C_Gui_TabField* cell = GetField(column, row))
        element->KeepValue(*cell);
    mEvents.SendSelectTrigger(ToServerCell(column, row));
}

// The server does not hear of this, but recorded tests open and close groups, too.
void C_Feme_Tabelle::OnMergedGroupToggled(int32_t column, int32_t row, bool wasCollapsed)
{
    C_EventRecorder* recorder = GetController()->GetRecorder();
    C_Buffer* message = recorder ? GetController()->GetConnection().GetComBuffer() : nullptr;
    const C_TableColumnElement* element = GetColumnElement(column);
    if (message)
        recorder->RecordAction(*message, *this, ShortcutAction::ToggleGroup, "Y%d#%d~%d",
                               element ? element->GetId() : -1, DisplayToRow(row), int32_t{wasCollapsed});
}

// --- Reports, following, windows ------------------------------------------------------------------------------------

// Every package tells where the current cell is, if that has changed.
void C_Feme_Tabelle::WriteElementInfo(C_Buffer& buffer)
{
    const auto [column, row] = GetSelection().GetPlace();
    const CRect rect = GetCellRect(column, row);
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    const bool isRepeated = g_ReplayInputState != -1; // in a replay the mouse is elsewhere
    const bool isPressed = column >= 0 && GetInputState() & kLeftButtonDown && (isRepeated || rect.PtInRect(point));
    mEvents.WriteCurrentCellRect(buffer, {{rect.left, rect.top, rect.right, rect.bottom}, column, DisplayToRow(row)},
                                 isPressed, SelectsRecords());
    GetController()->RegisterGeometryReport(this);
}

void C_Feme_Tabelle::WriteTooltipTriggerData(C_Buffer& buffer, const POINT& position)
{
    CPoint point = position;
    ScreenToClient(&point);
    WriteCellAt(buffer, point);
}

CSize C_Feme_Tabelle::WriteCellAt(C_Buffer& buffer, const POINT& point) const
{
    int32_t across = 0, down = 0;
    const int32_t column = GetHeader().ColumnFromX(point.x, &across);
    const int32_t row = RowFromY(point.y, &down);
    const int32_t serverColumn = column < 0 ? -1 : GetColumnNumber(column) + 1;
    for (const int32_t value : {serverColumn, across, DisplayToRow(row), down})
        buffer.WriteInt32(value);
    return {across, down};
}

LRESULT C_Feme_Tabelle::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == C_TableChoice::kDue)
        return mChoice->ReportNow();
    // Some windows send these in place of the keys.
    if (message == WM_COPY || message == WM_CUT || message == WM_PASTE) {
        OnChar(ChooseFirst({{message == WM_COPY, 'C'}, {message == WM_CUT, 'X'}}, 'V') - '@', 1, 0);
        return 0;
    }
    if (mScrollSync.HandleSyncMessage(message, wParam, lParam))
        return 1;
    return HandleMessage(message, [&] { return C_Feme_TabelleBase::WindowProc(message, wParam, lParam); });
}

LRESULT C_Feme_Tabelle::HandleMessage(UINT message, const std::function<LRESULT()>& handle)
{
    const bool isInput = message >= WM_KEYFIRST && message <= WM_MOUSELAST;
    return isInput ? mPlace.seen.Work([this] { return GetListRows(); }, handle) : handle();
}

} // namespace client
