#include "table_elements/db_table.h"

#include "forms/windows/form_tooltip.h"

#include "base/process/input_state.h"
#include "comm/commands.h"

#include "platform/dialog/message_box.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/system_values.h"

namespace client {

C_Feme_DBTabelle::C_Feme_DBTabelle(C_Buffer& reader, C_Client__Form* form)
    : C_Feme_Tabelle(reader, form)
{
    options.delegatesScrolling = true;
    SetScrollListener(this);
}

void C_Feme_DBTabelle::CreateElementWindow()
{
    C_Feme_Tabelle::CreateElementWindow();
    if (mAttributeWord & kFilterLine)
        GetHeader().SetLineCount(2);
}

// --- Records --------------------------------------------------------------------------------------------------------

void C_Feme_DBTabelle::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kAnnouncesStyles = 0x8000000;
    const int32_t protocol = GetProtocol();
    C_Feme_Tabelle::ReadGroups(reader, groups);
    if (groups == kAllGroups)
        mRecords.SetPageSize(reader.ReadInt32Or(-1));
    if (groups & kTotalGroup)
        mRecords.SetTotal(reader.ReadInt32Or(0));
    if (groups & kSortGroup) {
        reader.ReadInt32(mSortRequest.column);
        reader.ReadInt32(mSortRequest.direction);
        if (protocol >= 217)
            reader.ReadInt32(mSortRequest.secondColumn);
        if (protocol >= 231)
            reader.ReadInt32(mSortRequest.secondDirection);
        mbNewOrder = true;
    }
    if (groups & kServerSelectionGroup) {
        mSelectedRecords.clear();
        reader.ReadList(4, [&] { mSelectedRecords.insert(reader.ReadInt32Or(-1)); });
        reader.ReadInt32(mRecordToShow);
        mbNewWindow = true;
    }
    if (groups & kStatementGroup)
        reader.ReadMultiStringU(mStatement);
    if (protocol < 215 || groups & kWindowGroup) {
        int32_t row;
        mCurrentRecord = GetCurrentCell(mCurrentColumn, row) ? row + mRecords.GetFirstRecord() : -1;
        if (mAwaitedRecord >= 0) {
            mCurrentRecord = std::exchange(mAwaitedRecord, -1);
            mCurrentColumn = std::max(mCurrentColumn, 1);
        }
        mRecords.Read(reader);
        mbNewWindow = true;
    }
    if (groups & kRowToShowGroup && protocol >= 516)
        reader.ReadInt32(mRecordToShow);
    if (groups & kStyleWordGroup && groups != kAllGroups && HasStyle(kAnnouncesStyles))
        BeginEvent(COM_RequestUserError);
}

void C_Feme_DBTabelle::OnCreated(bool uiChanged)
{
    mPending &= ~static_cast<uint32_t>(kSelectionArrived); // counted otherwise here
    if (std::exchange(mbNewOrder, false))
        MarkOrder();
    mSortRequest = {};
    if (std::exchange(mbNewWindow, false)) {
        options.rowNumberOffset = mRecords.GetFirstRecord() + 1;
        const int32_t top = mRecords.Settle(GetRowCount());
        UpdateLayout();
        MarkSelection();
        if (top >= 0)
            ShowTopRow(top);
        mbFillsLastPage = false;
    }
    if (const int32_t record = std::exchange(mRecordToShow, -1); record >= 0)
        EnsureCellVisible(-1, record - mRecords.GetFirstRecord());
    C_Feme_Tabelle::OnCreated(uiChanged);
}

void C_Feme_DBTabelle::MarkSelection()
{
    int32_t column, row;
    const bool hadCell = GetCurrentCell(column, row) || mCurrentRecord >= 0;
    if (const int32_t record = std::exchange(mCurrentRecord, -1); record >= 0) {
        column = mCurrentColumn;
        row = record - mRecords.GetFirstRecord();
    }
    const std::set<int32_t> selected = mSelectedRecords;
    const bool wasDirty = mbSelectionDirty;
    mbMarking = true;
    ClearSelection();
    for (const int32_t record : selected)
        SelectRow(record - mRecords.GetFirstRecord());
    if (hadCell && IsRowSelected(row))
        SetCurrentCell(column, row, {.makeVisible = false, .select = false});
    mbMarking = false;
    mSelectedRecords = selected;
    mbSelectionDirty = wasDirty; // somebody may press the mouse just now
    if (!wasDirty && !mUnsentSelection.IsThere())
        return;
    mSelectionChanges.Reset(); // what was noted or told is older
    for (const int32_t record : mSelectedRecords)
        mSelectionChanges.Note(record, true, false);
    OnSelectionChanged(true);
}

void C_Feme_DBTabelle::MarkOrder()
{
    for (int32_t i = 1; i < GetColumnCount(); ++i)
        GetHeader().GetEntry(i)->sortMarker = kNotSorted;
    const auto mark = [&](int32_t column, int32_t direction) {
        const C_TableColumnElement* element = mColumnElements.GetAt(column);
        if (element)
            SetSortMarker(element->GetGridIndex(), direction == 1 ? kAscending : kDescending);
    };
    mark(mSortRequest.secondColumn, mSortRequest.secondDirection);
    mark(mSortRequest.column, mSortRequest.direction);
}

// --- Scrolling ------------------------------------------------------------------------------------------------------

bool C_Feme_DBTabelle::FetchData(int32_t record)
{
    const auto request = mRecords.Request(record);
    if (!request)
        return true; // an answer is on its way
    C_Buffer* event = BeginEvent(COM_DBTab_FetchData);
    if (!event) {
        mRecords.TakeBackRequest();
        return false;
    }
    event->WriteInt32(request->start);
    event->WriteInt32(request->end);
    event->WriteInt16(C_RecordWindow::kRequested);
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordAction(*event, *this, kRecordsFetched, "%d", mRecords.GetRequestedRecord());
    return true;
}

void C_Feme_DBTabelle::ShowTopRow(int32_t row, int32_t offset)
{
    if (mbFillsLastPage)
        row = std::clamp(TopRowForLastRow(GetRowCount() - 1), 0, row);
    options.delegatesScrolling = false;
    SetTopRow(row, false, offset);
    options.delegatesScrolling = true;
    RecalcLayout();
    PlaceBars(); // the layout may have been right
}

// Where rows move by pixels: a few of them for each click on an arrow of the bar.
void C_Feme_DBTabelle::ScrollByPixels(int32_t pixels)
{
    const auto height = [this](int32_t row) { return GetRow(row)->GetHeight() + GetLineHeight(); };
    int32_t row = std::max(GetTopRow(), 0);
    int32_t offset = GetTopRowOffset() + pixels;
    while (offset < 0 && row > 0)
        offset += height(--row);
    while (IsRow(row + 1) && offset >= height(row))
        offset -= height(row++);
    const bool endsHere = row + CountVisibleRows() >= GetRowCount() - 1;
    if ((offset < 0 && mRecords.GetFirstRecord() > 0) || (pixels > 0 && endsHere && !HasLastRecord()))
        ScrollToRecord(mRecords.GetFirstRecord() + row - (offset < 0));
    else if (pixels < 0 || !endsHere || GetTopRow() < TopRowForLastRow(GetRowCount() - 1))
        ShowTopRow(row, std::max(offset, 0));
}

void C_Feme_DBTabelle::ScrollToRecord(int32_t record)
{
    record = std::clamp(record, 0, std::max(mRecords.GetTotal() - 1, 0));
    const int32_t row = record - mRecords.GetFirstRecord();
    if (IsRow(row))
        ShowTopRow(row);
    if (!IsRow(row) || (!HasLastRecord() && row + CountVisibleRows() >= GetRowCount() - 1))
        FetchData(record);
}

C_StringA C_Feme_DBTabelle::GetScrollStateString() const
{
    const int32_t state[] = {GetHeader().GetScrollX(), mRecords.GetFirstRecord() + std::max(GetTopRow(), 0),
                             GetHeader().IsScrolledPastFixed() ? GetHeader().GetFirstVisibleEntry() : 0,
                             GetHeader().GetScrollOffset()};
    C_StringA text;
    if (std::ranges::any_of(state, [](int32_t value) { return value != 0; }))
        text.Format("%d;%d;%d;%d", state[0], state[1], state[2], state[3]);
    return text;
}

void C_Feme_DBTabelle::RestoreScrollState(std::span<const int32_t> state)
{
    GetHeader().ScrollToX(state[0]);
    if (state.size() > 3)
        GetHeader().SetScrollState(state[2], state[3]);
    ScrollToRecord(state[1]);
}

void C_Feme_DBTabelle::AdjustVerticalScroll(SCROLLINFO& info) const
{
    const C_RecordWindow::S_ScrollBar bar = mRecords.GetScrollBar(std::max(GetTopRow(), 0));
    info.nMin = 0;
    info.nPage = bar.recordsPerStep > 1 ? 1 : static_cast<UINT>(CountVisibleRows());
    info.nMax = bar.maximum;
    info.nPos = bar.position;
}

bool C_Feme_DBTabelle::EnsureCellVisible(int32_t column, int32_t row)
{
    const int32_t former = GetTopRow();
    if (IsRow(row) && row < GetTopRow())
        ScrollToRecord(mRecords.GetFirstRecord() + row);
    else if (IsRow(row) && row >= GetLastVisibleRow())
        ScrollToRecord(mRecords.GetFirstRecord() + std::max(TopRowForLastRow(row), 0));
    return C_Feme_Tabelle::EnsureCellVisible(column, -1) || GetTopRow() != former;
}

void C_Feme_DBTabelle::OnVerticalScroll(int32_t code, int32_t position, CWnd*)
{
    constexpr int32_t kLinePixels = 5;
    const int32_t top = mRecords.GetFirstRecord() + std::max(GetTopRow(), 0);
    switch (code) {
    case SB_LINEUP:
    case SB_LINEDOWN: {
        const int32_t direction = code == SB_LINEUP ? -1 : 1;
        if (options.scrollsByPixels[1])
            ScrollByPixels(direction * kLinePixels);
        else
            ScrollToRecord(top + direction);
        break;
    }
    case SB_PAGEUP: ScrollToRecord(top - CountVisibleRows()); break;
    case SB_PAGEDOWN: ScrollToRecord(top + CountVisibleRows()); break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: {
        mThumb = position;
        POINT point;
        GetCursorPos(&point);
        if (I_FormToolTip* tip = GetForm()->GetToolTip())
            tip->ShowTipAt(mRecords.GetCounterText(position), {point.x + 30, point.y + 2}, true);
        break;
    }
    case SB_ENDSCROLL:
        if (mThumb < 0)
            break;
        ScrollToRecord(mRecords.RecordAt(std::exchange(mThumb, -1)));
        if (I_FormToolTip* tip = GetForm()->GetToolTip())
            tip->Hide();
        break;
    default: break;
    }
}

void C_Feme_DBTabelle::SetScrollPosition(int32_t x, int32_t y)
{
    if (x >= 0)
        C_Gui_Table::ScrollTo(false, x, true);
    if (y >= 0)
        ScrollToRecord(y);
}

void C_Feme_DBTabelle::QueryScrollPosition(C_Buffer& answer)
{
    answer.WriteInt32(GetHeader().GetScrollX());
    answer.WriteInt32(std::max(GetTopRow(), 0) + mRecords.GetFirstRecord());
}

// Wherever the record is; its row is the selected one.
void C_Feme_DBTabelle::GoToRecord(int32_t record)
{
    mSelectionChanges.ResetTo(record);
    mSelectedRecords = {record};
    mbSelectionDirty = true;
    SendSelectionChanged(-1, -1, {});
    mbFillsLastPage = record == mRecords.GetTotal() - 1;
    ScrollToRecord(record);
    if (!mRecords.IsWaiting())
        mbFillsLastPage = false;
    MarkSelection();
    if (const int32_t row = record - mRecords.GetFirstRecord(); IsRow(row))
        SetCurrentCell(1, row, {.makeVisible = false, .select = false});
    else
        mAwaitedRecord = record;
}

// For those who look after the server: the query behind what is shown.
void C_Feme_DBTabelle::CopyStatement() const
{
    platform::SetClipboardText(mStatement.GetView());
    platform::MessageBox(0, mStatement.GetText(), u"-- SQL Statement,   successfully copied into clipboard", MB_OK);
}

// A page further, where that is not here yet.
bool C_Feme_DBTabelle::LeavesLoadedRows(int32_t direction)
{
    int32_t column, row;
    if (!GetCurrentCell(column, row) || mRecords.GetTotal() == 0)
        return false;
    const int32_t page = GetLastVisibleRow() - std::max(GetTopRow(), 0) + 1;
    const int32_t wanted = row + direction * page;
    const int32_t record = std::clamp(wanted + mRecords.GetFirstRecord(), 0, mRecords.GetTotal() - 1);
    if (IsRow(wanted) || IsRow(record - mRecords.GetFirstRecord()))
        return false;
    GoToRecord(record);
    return true;
}

void C_Feme_DBTabelle::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    constexpr UINT kF2 = 113;
    if (key == kF2 && IsShiftDown() && IsCtrlDown() && IsAltDown())
        CopyStatement();
    else if (key == VK_HOME && mRecords.GetTotal() > 0)
        GoToRecord(0);
    else if (key == VK_END && mRecords.GetTotal() > 0)
        GoToRecord(mRecords.GetTotal() - 1);
    else if ((key == VK_NEXT || key == VK_PRIOR) && LeavesLoadedRows(key == VK_NEXT ? 1 : -1))
        return; // the page comes from the server
    else
        C_Feme_Tabelle::OnKeyDown(key, repeat, flags);
}

// A recorded step may ask for a page.
bool C_Feme_DBTabelle::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (static_cast<int32_t>(entry.action) != kRecordsFetched)
        return C_Feme_Tabelle::RunShortcutAction(entry);
    FetchData(entry.GetNumber(0));
    return true;
}

// --- Selection and header -------------------------------------------------------------------------------------------

void C_Feme_DBTabelle::OnRowSelectionChanged(int32_t row, bool selected, bool wasSelected, int32_t)
{
    if (mbMarking)
        return;
    const int32_t record = row + mRecords.GetFirstRecord();
    mSelectionChanges.Note(record, selected, wasSelected);
    if (selected)
        mSelectedRecords.insert(record);
    else
        mSelectedRecords.erase(record);
}

void C_Feme_DBTabelle::OnSelectionCleared()
{
    if (mbMarking)
        return;
    mSelectionChanges.Reset();
    mSelectedRecords.clear();
}

bool C_Feme_DBTabelle::SendSelectionChanged(int32_t, int32_t, const S_SelectionCause& cause)
{
    if (!std::exchange(mbSelectionDirty, false))
        return false;
    const int32_t delay = cause.maybeDoubleClick ? static_cast<int32_t>(GetDoubleClickTime()) : 0;
    C_Buffer* event = mEvents.Begin(COM_DBTab_SelectionChanged, delay);
    if (!event)
        return false;
    mSelectionChanges.Write(*event);
    mUnsentSelection.Note();
    return true;
}

// All that a server hears of it; nobody edits here.
void C_Feme_DBTabelle::FireSelectionEvents(int32_t column, int32_t row, const S_SelectionCause& cause)
{
    SendSelectionChanged(column, row, cause);
    if (C_Buffer* buffer =
            GetController()->GetRecorder() ? GetController()->GetConnection().GetComBuffer(true, -1) : nullptr)
        RecordSelection(*buffer, column, row, cause.reason);
}

// Beside the records there are no columns to tell of.
void C_Feme_DBTabelle::OnContextMenu(int32_t column, int32_t row, const CPoint& point)
{
    RequestMenu(row < 0 ? -1 : column, row, point);
}

void C_Feme_DBTabelle::OnCurrentCellChanged(int32_t oldColumn, int32_t oldRow, int32_t column, int32_t row, bool byUser)
{
    constexpr int32_t kFocusCause = 10, kWithTheNextEvent = -2;
    C_Feme_Tabelle::OnCurrentCellChanged(oldColumn, oldRow, column, row, byUser);
    if (!HasFocus())
        return;
    if (C_Buffer* buffer = GetController()->GetConnection().GetComBuffer(true, kWithTheNextEvent))
        GetForm()->SendFocusChange(*buffer, kFocusCause);
}

void C_Feme_DBTabelle::WriteElementInfo(C_Buffer& buffer)
{
    bool isPressed;
    const C_TableEvents::S_CurrentCell cell = FindCurrentCell(isPressed);
    mEvents.WriteCurrentRecordRect(buffer, cell, isPressed);
    GetController()->RegisterGeometryReport(this);
}

void C_Feme_DBTabelle::OnHeaderClick(int32_t column, int32_t, const CPoint&, int32_t part)
{
    if (GetColumnElement(column))
        mEvents.SendHeaderClick(GetColumnNumber(column), part);
}

// Servers keep the widths, and want to hear of new ones only.
void C_Feme_DBTabelle::OnHeaderChanged(bool changed, bool byUser, bool wasResizing)
{
    const bool isNew = byUser && GetHeader().GetLayoutString() != mReportedLayout;
    C_Feme_Tabelle::OnHeaderChanged(changed, isNew, wasResizing);
    if (isNew)
        mReportedLayout = GetHeader().GetLayoutString();
}

void C_Feme_DBTabelle::ShowFilter(C_TableColumnElement& column, const C_StringU& text, const C_StringU& hint)
{
    if (!(mAttributeWord & kFilterLine) || !column.GetGridColumn())
        return;
    GetHeader().SetLineCount(2);
    column.GetGridColumn()->SetCaption(1, text, hint, true, true, column.GetCaptionAlignment());
}

// What was typed stays to be seen while the server looks for it.
void C_Feme_DBTabelle::OnEditorCommand2(int32_t column, int32_t line, const C_StringU& text)
{
    if (const C_Gui_TabHeaderInfo* entry = GetHeader().GetEntry(column))
        GetHeader().SetCaption(column, line, text, C_StringU(entry->lines[static_cast<size_t>(line)].hint), true, true);
    C_Buffer* event = GetColumnElement(column) ? BeginEvent(COM_DBTab_WHEREClauseChanged) : nullptr;
    if (!event)
        return;
    event->WriteInt32(GetColumnNumber(column));
    event->WriteInt32(line);
    event->WriteStringAutoU(text, true);
}

} // namespace client
