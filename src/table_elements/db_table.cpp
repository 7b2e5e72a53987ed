/*
 * Shows a long run of database records of which only a window is loaded: a row of the grid is a
 * record number less the first loaded record. Scrolling and keys end in ScrollToRecord or
 * GoToRecord, which show what is loaded and call FetchData for the rest. The answer is read in
 * ReadGroups, which only sets flags, and OnCreated then applies order, total and window in turn.
 * The selection is kept as record numbers in mSelectedRecords, shared with C_RecordChoice, and
 * MarkSelection copies the loaded part of it onto the rows after each new window.
 */
#include "table_elements/db_table.h"

#include "forms/element_commands.h"
#include "forms/windows/form_tooltip.h"

#include "base/process/input_state.h"
#include "comm/commands.h"
#include "gui/lengths.h"

#include "platform/dialog/message_box.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

namespace client {

static constexpr S_WidgetCommand kDatabaseCommands[] = {
    Order<&C_Feme_DBTabelle::SetScrollPosition>(113),
    Query<&C_Feme_DBTabelle::QueryScrollPosition>(113),
};

constinit const S_WidgetCommands C_Feme_DBTabelle::kCommands{kDatabaseCommands, &C_Feme_Tabelle::kCommands};

C_Feme_DBTabelle::C_Feme_DBTabelle(C_Buffer& reader, C_Client__Form* form)
    : C_Feme_Tabelle(reader, form)
{
    // Works on the same selection and record set as the table, so both see a change at once.
    mChoice = std::make_unique<C_RecordChoice>(*this, mSelection, mSelectedRecords);
    // Scrolling by the grid is passed to this object as listener, because the target may not be
    // loaded. ShowTopRow switches this off for its own call.
    options.delegatesScrolling = true;
    GetScroll().SetListener(this);
}

void C_Feme_DBTabelle::ApplyStyles(uint32_t oldAttributes)
{
    C_Feme_Tabelle::ApplyStyles(oldAttributes);
    const int32_t lines = mAttributeWord & kFilterLine ? 2 : 1;
    // The captions are set again only if the number of header lines changes.
    if (GetHeader().GetLineCount() == lines)
        return;
    GetHeader().SetLineCount(lines);
    for (C_TableColumnElement* column : mColumnElements)
        column->ShowCaptions(C_TableColumnElement::kTwoCaptionsGroup);
}

// --- Records --------------------------------------------------------------------------------------------------------

void C_Feme_DBTabelle::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kAnnouncesStyles = 0x8000000;
    const int32_t protocol = GetProtocol();
    // Has to come before the records are read, as the row is turned into a record number with the
    // former first record.
    if (groups != kAllGroups)
        NoteCurrentRecord(); // the row of the current record may go now
    C_Feme_Tabelle::ReadGroups(reader, groups);
    // Here and below, the order of the reads is the order of the fields in the stream; each group
    // must be read completely or the next would start at the wrong place.
    if (groups == kAllGroups)
        mRecords.SetPageSize(reader.ReadInt32Or(-1));
    if (groups & kTotalGroup) {
        mRecords.SetTotal(reader.ReadInt32Or(0));
        mbNewTotal = true;
    }
    if (groups & kSortGroup) {
        // Kept only until OnCreated has marked the header and reset it.
        reader.ReadInt32(mSortRequest.column);
        reader.ReadInt32(mSortRequest.direction);
        if (protocol >= since::kSecondSortColumn)
            reader.ReadInt32(mSortRequest.secondColumn);
        if (protocol >= since::kSecondSortDirection)
            reader.ReadInt32(mSortRequest.secondDirection);
        mbNewOrder = true;
    }
    if (groups & kServerSelectionGroup) {
        std::set<int32_t> selected;
        // The set keeps the records sorted, which MarkSelection and HasUnloadedSelection rely on.
        reader.ReadList(4, [&] { selected.insert(reader.ReadInt32Or(-1)); });
        mSelectedRecords.TakeFromServer(std::move(selected));
        if (mChoice->IsUnsent()) // the server's selection is older than the user's
            mSelectedRecords.ForgetReported();
        reader.ReadInt32(mRecordToShow);
        mbNewWindow = true;
    }
    if (groups & kStatementGroup)
        reader.ReadMultiStringU(mStatement);
    // Older protocols send the window with each record, whereas newer ones announce it by a group.
    if (protocol < since::kRecordWindows || groups & kWindowGroup) {
        mRecords.Read(reader);
        GetSelection().SetAnchors(C_Gui_TabSelection::kClickedRow);
        mbNewWindow = true;
    }
    if (groups & kRowToShowGroup && protocol >= since::kRecordsToShow)
        reader.ReadInt32(mRecordToShow);
    if (groups & kStyleWordGroup && groups != kAllGroups && HasStyle(kAnnouncesStyles))
        BeginEvent(COM_RequestUserError);
}

void C_Feme_DBTabelle::OnCreated(bool uiChanged)
{
    mPending &= ~static_cast<uint32_t>(kSelectionArrived); // database tables select by records: see MarkSelection
    // Each flag is cleared as it is read, so that a later update without that group does not
    // repeat the work.
    if (std::exchange(mbNewOrder, false))
        MarkOrder();
    mSortRequest = {};
    const bool hasNewTotal = std::exchange(mbNewTotal, false);
    if (hasNewTotal)
        UpdateLayout(true);
    // TakeWindow lays out the table and chooses the top row itself; only a new total without a new
    // window has to check whether the page has room for more records.
    if (std::exchange(mbNewWindow, false))
        TakeWindow();
    else if (hasNewTotal)
        FillPage();
    // A record number, turned into a row only now that the new window is in force.
    // EnsureCellVisible leaves a row outside the window alone.
    if (const int32_t record = std::exchange(mRecordToShow, -1); record >= 0)
        EnsureCellVisible(-1, record - mRecords.GetFirstRecord());
    C_Feme_Tabelle::OnCreated(uiChanged);
}

void C_Feme_DBTabelle::TakeWindow()
{
    // Row numbers count from 1 over the whole table: with 200 as the first loaded record, row 0 is
    // labelled 201.
    options.rowNumberOffset = mRecords.GetFirstRecord() + 1;
    const int32_t top = mRecords.FinishRequest(GetRowCount());
    UpdateLayout();
    MarkSelection();
    OnSelectionChanged(!mSelectedRecords.IsReported());
    // A position asked for while the answer was on its way goes before the one the answer would
    // give. It is dropped in any case, so that it cannot act on a later window.
    if (const std::optional<int32_t> wanted = std::exchange(mWantedTop, std::nullopt); top >= 0 && wanted)
        ScrollToRecord(*wanted);
    else if (top >= 0)
        ShowTopRow(top);
    ShowAwaitedRecord();
}

void C_Feme_DBTabelle::NoteCurrentRecord()
{
    const auto [column, row] = GetSelection().GetPlace();
    // Without a current cell, a record noted earlier is kept.
    if (column < 0)
        return;
    // Row 5 in a window that begins at 100 is record 105, and stays so when the window moves.
    mCurrentRecord = row + mRecords.GetFirstRecord();
    mCurrentColumn = column;
}

// The rows of the selected records, and the current cell, as far as they are loaded.
void C_Feme_DBTabelle::MarkSelection()
{
    const std::set<int32_t>& records = mSelectedRecords.GetRecords();
    if (!records.contains(mCurrentRecord))
        mCurrentRecord = -1;
    const int32_t first = mRecords.GetFirstRecord();
    // Clearing and selecting call back into OnSelectionCleared and OnRowSelectionChanged. Without
    // the flag they would change the very set this method walks through and lose the selected
    // records that are not loaded.
    mbMarking = true;
    GetSelection().Clear();
    // With records 100 to 149 loaded and 20, 120 and 160 selected, the loop begins at 120, selects
    // row 20 and stops at 160. The other two stay in the set.
    for (auto record = records.lower_bound(first); record != records.end() && IsRow(*record - first); ++record)
        GetSelection().Select(*record - first);
    if (mCurrentRecord >= 0 && IsRow(mCurrentRecord - first)) {
        GetSelection().SetCurrent(std::max(mCurrentColumn, 1), mCurrentRecord - first,
                                  {.makeVisible = false, .select = false});
        // An awaited record is kept for ShowAwaitedRecord; otherwise the grid's current cell takes
        // over from here.
        mCurrentRecord = mbAwaitsCurrent ? mCurrentRecord : -1;
    }
    mbMarking = false;
}

void C_Feme_DBTabelle::MarkOrder()
{
    for (int32_t i = 1; i < GetColumnCount(); ++i)
        GetHeader().GetEntry(i)->sortMarker = kNotSorted;
    const auto mark = [&](int32_t column, int32_t direction) {
        const C_TableColumnElement* element = mColumnElements.GetAt(column);
        if (element)
            GetHeader().SetSortMarker(element->GetGridIndex(), direction == 1 ? kAscending : kDescending);
    };
    // The main column is marked last, so that its direction wins if both name the same column.
    mark(mSortRequest.secondColumn, mSortRequest.secondDirection);
    mark(mSortRequest.column, mSortRequest.direction);
    Invalidate();
}

// --- Scrolling ------------------------------------------------------------------------------------------------------

int32_t C_Feme_DBTabelle::CountVisibleRows() const
{
    constexpr int32_t kUsual = 10; // how many rows are assumed to fit before there is one
    const int32_t top = std::max(GetScroll().GetTopRow(), 0);
    const int32_t height = top < GetPositions().GetCount() ? GetPositions().GetPitch(top) : 0;
    // A page of 205 with rows of 20 gives 10; a row higher than the page still counts as one, so
    // that scrolling by pages moves on.
    return height > 0 ? std::max<int32_t>(GetDataRect().Height() / height, 1) : kUsual;
}

bool C_Feme_DBTabelle::FetchData(int32_t record)
{
    // One more than the visible rows, for a row that is only partly in sight.
    mRecords.MakeRoomFor(CountVisibleRows() + 1);
    const auto request = mRecords.Request(record);
    if (!request)
        return true; // an answer is on its way already
    C_Buffer* event = BeginEvent(COM_DBTab_FetchData);
    if (!event) {
        // Without this the window would go on waiting for an answer to a question that was never
        // sent.
        mRecords.TakeBackRequest();
        return false;
    }
    event->WriteInt32(request->start);
    event->WriteInt32(request->end);
    event->WriteInt16(C_RecordWindow::kRequested);
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordAction(*event, *this, ShortcutAction::FetchRecords, "%d", mRecords.GetRequestedRecord());
    return true;
}

void C_Feme_DBTabelle::ShowTopRow(int32_t row, int32_t offset)
{
    // Once the last record is loaded, the table does not scroll past the last full page: with 100
    // rows of which 10 fit, row 95 becomes 90. Before that, more rows may follow and the row is
    // used as it is.
    if (const int32_t last = GetScroll().TopRowForLastRow(GetRowCount() - 1); HasLastRecord() && row >= last) {
        row = last;
        offset = 0;
    }
    // Switched off during the call, or the scrolling would be handed back to this object instead
    // of being carried out.
    options.delegatesScrolling = false;
    GetScroll().SetTopRow(row, false, offset);
    options.delegatesScrolling = true;
    RecalcLayout();
    GetScroll().PlaceBars(); // needed if the layout was valid already
}

// Used if rows scroll by pixels: each click on an arrow of the bar moves them by a few.
void C_Feme_DBTabelle::ScrollByPixels(int32_t pixels)
{
    const auto height = [this](int32_t row) { return GetRow(row)->GetHeight() + GetLineHeight(); };
    int32_t row = std::max(GetScroll().GetTopRow(), 0);
    int32_t offset = GetScroll().GetTopRowOffset() + pixels;
    // Brings the offset back into the top row. With rows of 20, an offset of 18 and 5 more pixels
    // give the next row at 3; 2 and 5 pixels back give the row before at 17.
    while (offset < 0 && row > 0)
        offset += height(--row);
    while (IsRow(row + 1) && offset >= height(row))
        offset -= height(row++);
    const bool endsHere = row + CountVisibleRows() >= GetRowCount() - 1;
    // The loaded rows do not reach far enough in this direction, so the step goes to a whole
    // record and may load more. A negative offset is left only at row 0, and then the comparison
    // subtracts 1 to reach the record before the window.
    if ((offset < 0 && mRecords.GetFirstRecord() > 0) || (pixels > 0 && endsHere && !HasLastRecord()))
        ScrollToRecord(mRecords.GetFirstRecord() + row - (offset < 0));
    else if (pixels < 0 || !endsHere || GetScroll().GetTopRow() < GetScroll().TopRowForLastRow(GetRowCount() - 1))
        ShowTopRow(row, std::max(offset, 0));
}

void C_Feme_DBTabelle::ScrollToRecord(int32_t record)
{
    // An empty table gives record 0.
    record = std::clamp(record, 0, std::max(mRecords.GetTotal() - 1, 0));
    // The answer on its way may replace the rows, so TakeWindow goes to this record afterwards.
    if (mRecords.IsWaiting())
        mWantedTop = record;
    const int32_t row = record - mRecords.GetFirstRecord();
    if (IsRow(row))
        ShowTopRow(row);
    // Loads ahead as well: with 50 rows from record 100 and 10 visible, record 140 is shown at
    // once as row 40, but as 40 + 10 reaches the last loaded row, 49, more are requested.
    if (!IsRow(row) || (!HasLastRecord() && row + CountVisibleRows() >= GetRowCount() - 1))
        FetchData(record);
}

// Asks for more records if the page has room for them.
void C_Feme_DBTabelle::FillPage()
{
    const int32_t top = std::max(GetScroll().GetTopRow(), 0);
    // Going to the record that is at the top already does not move the table, but makes
    // ScrollToRecord load more if the end of the window is near.
    if (IsRow(top) && top + CountVisibleRows() >= GetRowCount() - 1)
        ScrollToRecord(mRecords.GetFirstRecord() + top);
}

void C_Feme_DBTabelle::OnSize(UINT type, int width, int height)
{
    C_Feme_Tabelle::OnSize(type, width, height);
    FillPage();
}

C_StringA C_Feme_DBTabelle::GetScrollStateString() const
{
    const int32_t state[] = {GetHeader().GetScrollX(), mRecords.GetFirstRecord() + std::max(GetScroll().GetTopRow(), 0),
                             GetHeader().IsScrolledPastFixed() ? GetHeader().GetFirstVisibleEntry() : 0,
                             GetHeader().GetScrollOffset()};
    C_StringA text;
    // A table that has not been scrolled gives an empty text. Otherwise the values are the
    // horizontal position, the top record, the first visible entry and its offset, in the order
    // RestoreScrollState expects.
    if (std::ranges::any_of(state, [](int32_t value) { return value != 0; }))
        text.Format("%d;%d;%d;%d", state[0], state[1], state[2], state[3]);
    return text;
}

void C_Feme_DBTabelle::RestoreScrollState(std::span<const int32_t> state)
{
    GetHeader().ScrollToX(state[0]);
    // The last two values are used only if the state has them; the first two must be there.
    if (state.size() > 3)
        GetHeader().SetScrollState(state[2], state[3]);
    ScrollToRecord(state[1]);
}

void C_Feme_DBTabelle::AdjustVerticalScroll(SCROLLINFO& info) const
{
    const C_RecordWindow::S_ScrollBar bar = mRecords.GetScrollBar(std::max(GetScroll().GetTopRow(), 0));
    info.nMin = 0;
    // If one step of the bar stands for several records, its positions are no longer records, and
    // the page is set to the smallest size. OnVerticalScroll turns such a position back with
    // RecordAt.
    info.nPage = bar.recordsPerStep > 1 ? 1 : static_cast<UINT>(CountVisibleRows());
    info.nMax = bar.maximum;
    info.nPos = bar.position;
}

bool C_Feme_DBTabelle::EnsureCellVisible(int32_t column, int32_t row)
{
    const int32_t former = GetScroll().GetTopRow();
    // A row above the page becomes the top one, and a row below it the last visible one, so that
    // the table moves no further than needed.
    if (IsRow(row) && row < GetScroll().GetTopRow())
        ScrollToRecord(mRecords.GetFirstRecord() + row);
    else if (IsRow(row) && row >= GetScroll().GetLastVisibleRow())
        ScrollToRecord(mRecords.GetFirstRecord() + std::max(GetScroll().TopRowForLastRow(row), 0));
    // The row has been dealt with above, so the base class gets -1 and only brings the column into
    // sight. True means that something has moved.
    return C_Feme_Tabelle::EnsureCellVisible(column, -1) || GetScroll().GetTopRow() != former;
}

// While the thumb is dragged, only the number of the record is shown, as the records there would have to be loaded.
void C_Feme_DBTabelle::OnVerticalScroll(int32_t code, int32_t position, CWnd*)
{
    constexpr WidgetLength kLinePixels{5};
    const int32_t top = mRecords.GetFirstRecord() + std::max(GetScroll().GetTopRow(), 0);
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
        // Only noted here; the records are loaded once, when the thumb is released.
        mThumb = position;
        POINT point;
        GetCursorPos(&point);
        if (I_FormToolTip* tip = GetForm()->GetToolTip())
            tip->ShowTipAt(mRecords.GetCounterText(position),
                           {point.x + ScaleWidgetSize(30), point.y + ScaleWidgetSize(2)}, true);
        break;
    }
    case SB_ENDSCROLL:
        // Windows also ends clicks on the arrows and the page areas with SB_ENDSCROLL. A negative
        // mThumb tells that no thumb was dragged.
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
    // A negative value leaves that direction as it is.
    if (x >= 0)
        GetScroll().ScrollToX(x);
    if (y >= 0)
        ScrollToRecord(y);
}

void C_Feme_DBTabelle::QueryScrollPosition(C_Buffer& answer)
{
    answer.WriteInt32(GetHeader().GetScrollX());
    answer.WriteInt32(std::max(GetScroll().GetTopRow(), 0) + mRecords.GetFirstRecord());
}

// Makes this record the only selected one, even if it is not loaded.
void C_Feme_DBTabelle::GoToRecord(int32_t record)
{
    // Keeps the current column, with which the new record is shown; the record noted here is
    // replaced below.
    NoteCurrentRecord();
    const int32_t first = mRecords.GetFirstRecord();
    GetSelection().SetAnchors(record - first);
    mSelectedRecords.Clear();
    mSelectedRecords.Select(record, true);
    mChoice->SendSelectionChanged(-1, -1, {});
    if (C_Buffer* buffer = GetController()->BeginRecord())
        GetController()->GetRecorder()->RecordAction(*buffer, *this, ShortcutAction::GoToRecord, "%d", record);
    // Set after the selection, since MarkSelection drops a current record that is not selected.
    mCurrentRecord = record;
    mbAwaitsCurrent = true;
    MarkSelection();
    const int32_t top = first + std::max(GetScroll().GetTopRow(), 0);
    const int32_t below = CountVisibleRows() - 1;
    // A record above the page becomes the top one. The last record does so too, and ShowTopRow
    // then moves it down to the last full page if it is loaded. With 100 at the top and 10 rows
    // visible, record 115 leads to 106, which puts it in the last row; 105 needs no scrolling.
    if (record < top || record == mRecords.GetTotal() - 1)
        ScrollToRecord(record);
    else if (record > top + below)
        ScrollToRecord(record - below);
    ShowAwaitedRecord();
}

// Brings the awaited record into sight. The user may have gone on with keys while an answer was on its way.
void C_Feme_DBTabelle::ShowAwaitedRecord()
{
    mbAwaitsCurrent &= mCurrentRecord >= 0; // the server may have chosen nothing instead
    if (!mbAwaitsCurrent || mRecords.IsWaiting())
        return;
    const int32_t row = mCurrentRecord - mRecords.GetFirstRecord();
    // Requested at most once: if the answer did not bring the record, waiting ends below instead
    // of asking again without end.
    if (!IsRow(row) && !mRecords.WasRequested(mCurrentRecord) && FetchData(mCurrentRecord))
        return;
    mbAwaitsCurrent = false;
    if (!IsRow(row))
        return;
    mCurrentRecord = -1;
    EnsureCellVisible(mCurrentColumn, row);
}

// Shows and copies the query behind the table, for those who maintain the server.
void C_Feme_DBTabelle::CopyStatement() const
{
    platform::SetClipboardText(mStatement.GetView());
    platform::MessageBox(0, mStatement.GetText(), u"-- SQL Statement,   successfully copied into clipboard", MB_OK);
}

std::optional<int32_t> C_Feme_DBTabelle::FindRecordByKey(UINT key) const
{
    const int32_t row = GetSelection().GetPlace().row;
    const int32_t first = mRecords.GetFirstRecord();
    const int32_t last = mRecords.GetTotal() - 1;
    // If the current record is not loaded, the grid has no current cell, and the record noted last
    // is used.
    const int32_t current = row >= 0 ? row + first : mCurrentRecord;
    const int32_t page = GetScroll().GetLastVisibleRow() - std::max(GetScroll().GetTopRow(), 0) + 1;
    const bool isArrow = key == VK_UP || key == VK_DOWN;
    if (last < 0)
        return {};
    if (key == VK_HOME || (key == VK_UP && IsCtrlDown()))
        return 0;
    if (key == VK_END || (key == VK_DOWN && IsCtrlDown()))
        return last;
    if ((!isArrow && key != VK_PRIOR && key != VK_NEXT) || current < 0)
        return {};
    const bool isBack = key == VK_UP || key == VK_PRIOR;
    const int32_t wanted = std::clamp(current + (isBack ? -1 : 1) * (isArrow ? 1 : page), 0, last);
    // A step within the loaded rows returns nothing, and the grid handles the key itself. From
    // record 105 with a page of 10, page up leads to 95, which is returned if the window begins at
    // 100. Home and End always name a record, loaded or not.
    return IsRow(wanted - first) && IsRow(current - first) ? std::nullopt : std::optional(wanted);
}

void C_Feme_DBTabelle::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    constexpr UINT kF2 = 113;
    if (key == kF2 && IsShiftDown() && IsCtrlDown() && IsAltDown())
        CopyStatement();
    else if (const std::optional<int32_t> record = FindRecordByKey(key)) {
        platform::UseKey();
        GoToRecord(*record);
    } else if (GetSelection().GetCurrent() || mCurrentRecord < 0) // otherwise the grid would begin at another record
        C_Feme_Tabelle::OnKeyDown(key, repeat, flags);
}

// Recorded steps may ask for records that are not loaded.
bool C_Feme_DBTabelle::RunShortcutAction(const S_ShortcutEntry& entry)
{
    const int32_t record = entry.GetNumber(0);
    switch (entry.action) {
    case ShortcutAction::FetchRecords: FetchData(record); return true;
    case ShortcutAction::GoToRecord:
        // The number was recorded with other data, so it may lie beyond the present total.
        if (record >= mRecords.GetTotal())
            entry.ReportMissingRow();
        else
            GoToRecord(record);
        return true;
    case ShortcutAction::ChooseCell:
        // A negative row stands for a click on a caption, which has no record to look for.
        if (record >= 0)
            return C_Feme_Tabelle::RunShortcutAction(entry);
        TakeFocusForAction(*this); // captions have no focus of their own here
        mReplay.RepeatCaptionClick(entry);
        return true;
    default: return C_Feme_Tabelle::RunShortcutAction(entry);
    }
}

// --- Selection and header -------------------------------------------------------------------------------------------

void C_Feme_DBTabelle::OnRowSelectionChanged(int32_t row, bool selected, bool, int32_t)
{
    if (mbMarking)
        return;
    // Selected rows are stored as record numbers, so the selection survives when the window moves.
    mSelectedRecords.Select(row + mRecords.GetFirstRecord(), selected);
    mCurrentRecord = -1; // the user has gone on from there
}

bool C_Feme_DBTabelle::HasUnloadedSelection() const
{
    const auto isLoaded = [this](int32_t record) { return IsRow(record - mRecords.GetFirstRecord()); };
    const std::set<int32_t>& records = mSelectedRecords.GetRecords();
    // The set is sorted and the loaded rows are one unbroken run, so if the first and last records
    // are loaded, those between them are too.
    return !records.empty() && (!isLoaded(*records.begin()) || !isLoaded(*records.rbegin()));
}

void C_Feme_DBTabelle::OnSelectionCleared()
{
    if (mbMarking)
        return;
    mSelectedRecords.Clear();
    mCurrentRecord = -1;
    // A cleared selection also ends the wait for a record that GoToRecord asked for.
    mbAwaitsCurrent = false;
}

bool C_RecordChoice::SendSelectionChanged(int32_t, int32_t, const S_SelectionCause& cause)
{
    isDirty = false;
    if (mRecords.IsReported())
        return false;
    // After a click that may become a double click, the event is held back for that time.
    const int32_t delay = cause.maybeDoubleClick ? static_cast<int32_t>(GetDoubleClickTime()) : 0;
    C_Buffer* event = mTable.GetEvents().Begin(COM_DBTab_SelectionChanged, delay);
    if (!event)
        return false;
    mRecords.Write(*event);
    // As long as this holds, ReadGroups treats a selection from the server as older than the
    // user's.
    mUnsent.Note();
    return true;
}

// The server gets only the selection: records cannot be edited, so no other event follows.
void C_RecordChoice::FireSelectionEvents(int32_t column, int32_t row, const S_SelectionCause& cause)
{
    // A click on a row is recorded even if the selection was known to the server already and
    // nothing was sent.
    if (!SendSelectionChanged(column, row, cause) && row < 0) // there was no click to record
        return;
    if (C_Buffer* buffer = mTable.GetController()->BeginRecord())
        RecordSelection(*buffer, column, row, cause.reason);
}

void C_Feme_DBTabelle::OnCurrentCellChanged(int32_t oldColumn, int32_t oldRow, int32_t column, int32_t row, bool byUser)
{
    constexpr int32_t kWithTheNextEvent = -2;
    C_Feme_Tabelle::OnCurrentCellChanged(oldColumn, oldRow, column, row, byUser);
    GetController()->RegisterGeometryReport(this);
    // Without the focus, only the report registered above is made.
    if (!HasFocus())
        return;
    if (C_Buffer* buffer = GetController()->GetConnection().GetComBuffer(kWithTheNextEvent))
        GetForm()->SendFocusChange(*buffer, COM_SetFocus);
}

void C_Feme_DBTabelle::OnHeaderClick(int32_t column, int32_t, const CPoint&, int32_t part)
{
    if (!GetColumnElement(column) || !mEvents.SendHeaderClick(GetColumnNumber(column), part))
        return;
    if (C_Buffer* buffer = GetController()->BeginRecord())
        mChoice->RecordSelection(*buffer, column, -1,
                                 part == 1 ? kCaptionImageClicked : kOtherSelection + kForEachPart * part);
}

// Servers store the widths, so only new ones are reported.
void C_Feme_DBTabelle::OnHeaderChanged(const S_HeaderChange& change)
{
    // Compared with the layout reported last: a drag that ends at the old widths does not count as
    // a change by the user. The base class still gets the change, only with byUser set to false.
    const bool isNew = change.byUser && GetHeader().GetLayoutString() != mReportedLayout;
    S_HeaderChange news = change;
    news.byUser = isNew;
    C_Feme_Tabelle::OnHeaderChanged(news);
    if (isNew)
        mReportedLayout = GetHeader().GetLayoutString();
}

void C_Feme_DBTabelle::ShowFilter(C_TableColumnElement& column, const C_StringU& text, const C_StringU& hint)
{
    if (!(mAttributeWord & kFilterLine) || !column.GetGridColumn())
        return;
    column.GetGridColumn()->SetCaption(1, text, hint, true, true, column.GetCaptionAlignment());
}

// The typed filter stays in the header while the server searches.
void C_Feme_DBTabelle::OnEditorCommand2(int32_t column, int32_t line, const C_StringU& text)
{
    // The hint is copied first, as SetCaption replaces the line it is read from.
    if (const C_Gui_TabHeaderInfo* entry = GetHeader().GetEntry(column))
        GetHeader().SetCaption(column, line, text, C_StringU(entry->lines[static_cast<size_t>(line)].hint), true, true);
    // A column without an element keeps the text in its header, but the server is not told.
    C_Buffer* event = GetColumnElement(column) ? BeginEvent(COM_DBTab_WHEREClauseChanged) : nullptr;
    if (!event)
        return;
    event->WriteInt32(GetColumnNumber(column));
    event->WriteInt32(line);
    event->WriteStringAutoU(text, true);
}

} // namespace client
