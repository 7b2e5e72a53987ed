/*
 * Writes the events of a table into the connection's buffers, field by field in a fixed order,
 * with some fields only for servers whose protocol knows them. A method first asks for a buffer,
 * through Begin or an element's BeginEvent, and gives up if there is none. If a recorder is
 * running, many of the events are also handed to it once their fields are written. Two things are
 * remembered between calls: the package of the last select trigger and the current cell last
 * reported.
 */
#include "table_elements/table_events.h"

#include "forms/form.h"

#include "base/process/input_state.h"
#include "base/records/buffer.h"
#include "comm/commands.h"

namespace client {

namespace {

constexpr int32_t kNodesDropped = 323;

void WriteCell(C_Buffer& event, const S_ServerCell& cell)
{
    event.WriteInt32(cell.column);
    event.WriteInt32(cell.row);
}

} // namespace

C_Buffer* C_TableEvents::Begin(int32_t code, int32_t delay)
{
    C_Buffer* event = mTable.GetController()->GetConnection().GetComBuffer(delay);
    if (!event)
        return nullptr;
    // The change of the focus must stand before the head of the event, or its bytes would land
    // among the fields that follow.
    mTable.GetForm()->SendFocusChange(*event, COM_SetFocus);
    mTable.WriteEventHead(*event, code);
    return event;
}

bool C_TableEvents::SendSelection(C_IntDifferenceArray& known, std::span<const int32_t> rows, int32_t currentRow,
                                  const S_ServerCell& cell, int32_t reason, int32_t delay)
{
    C_Buffer* event = Begin(COM_TAB_SelectionChanged, delay);
    if (!event)
        return false;
    // `known` changes only once there is a buffer. Had it changed before a failure, the next
    // difference would build on rows the server never got.
    known.SetCount(static_cast<int32_t>(rows.size()));
    for (int32_t i = 0; i < known.GetCount(); ++i)
        known.SetAt(i, rows[static_cast<size_t>(i)]);
    const int32_t protocol = mTable.GetProtocol();
    if (protocol >= since::kInputStates)
        event->WriteInt32(GetInputState());
    known.WriteNested(*event);
    event->WriteInt32(currentRow);
    event->WriteInt8(reason);
    // The row goes before the column here, the reverse of WriteCell, as each was added by a
    // protocol of its own.
    if (protocol >= since::kClickedRows)
        event->WriteInt32(cell.row);
    if (protocol >= since::kClickedColumns)
        event->WriteInt32(cell.column);
    return true;
}

bool C_TableEvents::SendSelectTrigger(const S_ServerCell& cell)
{
    const int32_t package = mTable.GetController()->GetCommandCount();
    // The column is tested first, so that a call without one does not use up the trigger of the
    // package. In package 7 the first call finds another number and stores 7; the second finds 7
    // and stops.
    if (cell.column < 0 || std::exchange(mTriggerPackage, package) == package)
        return false;
    C_Buffer* event = Begin(COM_SelectTrigger);
    if (!event)
        return false;
    if (mTable.GetProtocol() >= since::kInputStates)
        event->WriteInt32(GetInputState());
    WriteCell(*event, cell);
    return true;
}

bool C_TableEvents::SendComboSelection(const C_Client__Element& column, int32_t row, int32_t item)
{
    // The event belongs to the column, not to the table, so the row must be given in the server's
    // count already.
    C_Buffer* event = column.BeginEvent(COM_CB_SelectionChanged);
    if (!event || !event->WriteInt32(row) || !event->WriteInt32(item))
        return false;
    if (C_EventRecorder* recorder = column.GetController()->GetRecorder())
        recorder->RecordAction(*event, column, ShortcutAction::ChooseInCell, "%d~%d", row, item);
    return true;
}

bool C_TableEvents::SendDoubleClick(const S_ServerCell& cell, const POINT& point)
{
    C_Buffer* event = mTable.BeginEvent(COM_TAB_DblClick);
    if (!event)
        return false;
    WriteCell(*event, cell);
    // The event names the cell in either case; only the recorded position differs.
    if (C_EventRecorder* recorder = mTable.GetController()->GetRecorder())
        cell.row < 0 ? recorder->RecordTestEvent3(*event, mTable, -1, -1) // the click was beside the cells
                     : recorder->RecordTestEvent3(*event, mTable, int32_t{point.x}, int32_t{point.y});
    return true;
}

bool C_TableEvents::SendMenuRequest(const S_ServerCell& cell)
{
    C_Buffer* event = Begin(COM_TAB_RequestContextMenu);
    if (!event)
        return false;
    const bool knowsRows = mTable.GetProtocol() >= since::kClickedRows;
    // Older servers get no row, so they hear of a column only if the click hit a row as well. For
    // column 2 without a row, newer servers get 3 and -1, older ones just -1.
    const bool hasColumn = cell.column >= 0 && (knowsRows || cell.row >= 0);
    event->WriteInt32(hasColumn ? cell.column + 1 : -1);
    if (knowsRows)
        event->WriteInt32(cell.row);
    return true;
}

bool C_TableEvents::SendHeaderClick(int32_t column, int32_t part)
{
    C_Buffer* event = Begin(COM_TAB_HeaderClicked, 0);
    return event && event->WriteInt32(column) && event->WriteInt32(0) && event->WriteInt32(part);
}

bool C_TableEvents::SendCellEditEnded(const S_EndOfEdit& edit)
{
    C_Buffer* event = Begin(COM_OutTrigger);
    if (!event)
        return false;
    WriteCell(*event, edit.cell);
    event->WriteInt32(edit.nextElementId);
    event->WriteBoolByte(edit.isCancelled);
    event->WriteBoolByte(edit.isChanged);
    // Only the recording holds the next cell; the server gets just the id of the next element. The
    // second number joins both flags: 1 is cancelled, 2 is changed, 3 is both.
    if (C_EventRecorder* recorder = mTable.GetController()->GetRecorder())
        recorder->RecordAction(*event, mTable, ShortcutAction::LeaveCell, "%d~%d~%d~%d*%d*%d*%d", edit.nextElementId,
                               edit.isChanged * 2 + edit.isCancelled, GetInputState(), edit.cell.column, edit.cell.row,
                               edit.next.column, edit.next.row);
    return true;
}

bool C_TableEvents::SendColumnWidths(std::span<const int32_t> widths)
{
    // The protocol is asked first, so that no event is begun that an older server could not read.
    C_Buffer* event =
        mTable.GetProtocol() >= since::kColumnWidthReports ? mTable.BeginEvent(COM_Msk_UpdatePosSize) : nullptr;
    if (!event)
        return false;
    const auto count = static_cast<int32_t>(widths.size());
    return event->WriteInt32(count) && event->WriteInt32Array(widths.data(), count);
}

void C_TableEvents::RecordHeader(const C_StringU& layout, bool isReported)
{
    C_EventRecorder* recorder = mTable.GetController()->GetRecorder();
    if (!recorder)
        return;
    C_Buffer noEvent; // the step ends without an event
    // After a report the recorder gets the connection's buffer, so SendColumnWidths must have run
    // before. Otherwise it gets an empty buffer that lives only until this method returns.
    C_Buffer* event = isReported ? mTable.GetController()->GetConnection().GetComBuffer() : &noEvent;
    if (event)
        recorder->RecordCodedEvent(*event, mTable, layout, isReported);
}

bool C_TableEvents::SendColumnMoved(int32_t column, std::span<const int32_t> elementIds, int32_t place)
{
    C_Buffer* event = Begin(COM_TableColumnMoved, 0);
    if (!event)
        return false;
    // The ids are gathered in a buffer of their own because they travel as one blob behind the
    // column.
    C_Buffer order;
    order.WriteInt32Array(elementIds.data(), static_cast<int32_t>(elementIds.size()));
    if (!event->WriteInt32(column) || !event->WriteBlob(order))
        return false;
    // `place` must be an index into `elementIds`. Element 57 moved to place 2 is recorded as
    // "Y57#2".
    if (C_EventRecorder* recorder = mTable.GetController()->GetRecorder())
        recorder->RecordAction(*event, mTable, ShortcutAction::MoveColumn, "Y%d#%d",
                               elementIds[static_cast<size_t>(place)], place);
    return true;
}

bool C_TableEvents::SendNodeToggled(int32_t node, bool expanded, bool forced, const C_StringA& rowTexts)
{
    C_Buffer* event = mTable.BeginEvent(expanded ? COM_TREE_NodeExpand : COM_TREE_NodeCollapse);
    // Only the expand event has this byte, and it stands before the node. For a collapse `forced`
    // has no effect, on the recording either.
    if (event && expanded)
        event->WriteBoolByte(forced);
    if (!event || !event->WriteInt32(node))
        return false;
    const ShortcutAction unfold = forced ? ShortcutAction::UnfoldBranch : ShortcutAction::UnfoldNode;
    if (C_EventRecorder* recorder = mTable.GetController()->GetRecorder())
        recorder->RecordTestTreeEvent(*event, mTable, expanded ? unfold : ShortcutAction::FoldNode, -1, node,
                                      kNodeToggled, rowTexts);
    return true;
}

bool C_TableEvents::SendNodesDropped(std::span<const int32_t> keys, int32_t position)
{
    // Without keys no event is begun. The single key for older servers relies on this, too.
    C_Buffer* event = keys.empty() ? nullptr : mTable.BeginEvent(kNodesDropped);
    if (!event)
        return false;
    // Servers up to 115 know one node at a time.
    const bool isList = mTable.GetProtocol() >= since::kDraggedNodes;
    // Keys 4 and 9 dropped at position 2 are written as 2, 4, 9, 2 with a list, and as 4, 2
    // without: the first key only, and no count.
    const auto count = isList ? static_cast<int32_t>(keys.size()) : 1;
    if (isList)
        event->WriteInt32(count);
    return event->WriteInt32Array(keys.data(), count) && event->WriteInt32(position);
}

void C_TableEvents::WriteCurrentCellRect(C_Buffer& buffer, const S_CurrentCell& cell, bool isPressed, bool isRecord)
{
    // Database tables compare the whole cell, others only the rectangle, so there a new row in the
    // same place is not reported. A change of `isPressed` alone is never reported. After
    // ForgetCurrentCellRect nothing counts as known, and the next call writes again.
    const bool isKnown = isRecord ? mReportedCell == cell : mReportedCell && mReportedCell->rect == cell.rect;
    if (mTable.GetProtocol() < since::kCurrentCellPlaces || isKnown)
        return;
    mReportedCell = cell;
    mTable.WriteEventHead(buffer, COM_TAB_UpdateCurrentCellRect);
    // Outside database tables the left and top edges move in by one: 10, 20, 50, 40 is written as
    // 11, 21, 50, 40.
    const int32_t border = isRecord ? 0 : 1;
    buffer.WriteRect({cell.rect.left + border, cell.rect.top + border, cell.rect.right, cell.rect.bottom});
    isRecord ? buffer.WriteInt8(isPressed) : buffer.WriteBoolByte(isPressed);
    // Grid column 3 in row 0 is written as 2 and 1; without a row the last number is 0.
    buffer.WriteInt32(cell.gridColumn - 1);
    buffer.WriteInt32(cell.row + 1);
}

} // namespace client
