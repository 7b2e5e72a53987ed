/*
 * Joins a grid window with the data of its columns, so that the server can fill a choice that is
 * shown as rows. Server records come in through ReadGroups and ApplyServerUpdate; both may lead to
 * FindOwnHeight, which changes the rectangles of the box and its panel. Double clicks go out as
 * events, and recorded steps are replayed through the same handlers. The selection counts rows as
 * displayed, whereas events and the data class take data rows, so DisplayToRow stands between
 * them.
 */
#include "table_elements/box.h"

#include "forms/element_commands.h"
#include "table_elements/box_column.h"
#include "table_elements/grid_services.h"

#include "base/process/input_state.h"
#include "comm/commands.h"
#include "graphics/drawing/fonts.h"
#include "gui/lengths.h"
#include "resources/texts/elements.h"

#include "platform/system/system_values.h"

namespace client {

static constexpr S_WidgetCommand kBoxCommands[] = {
    Order<&SetGridColour<C_Feme_DBSKonfigBoxTable, &S_GridColours::hotBack>, kColourNotSet>(74),
    Order<&SetGridColour<C_Feme_DBSKonfigBoxTable, &S_GridColours::hotText>, kColourNotSet>(209),
};

constinit const S_WidgetCommands C_Feme_DBSKonfigBoxTable::kCommands{kBoxCommands, &C_Fe__KBTableData::kCommands};

// T_GridElement is built first, so the data class gets a reference to a panel that already exists.
C_Feme_DBSKonfigBoxTable::C_Feme_DBSKonfigBoxTable(C_Buffer& reader, C_Client__Form* form)
    : T_GridElement(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
    , C_Fe__KBTableData(static_cast<C_Client__PanelBase&>(*this))
{
    mGrids = {this};
    SetBox(*this, Role::Whole);
}

C_Feme_DBSKonfigBoxTable::~C_Feme_DBSKonfigBoxTable()
{
    // The columns go while both base classes are still whole, because a column that has a parent
    // calls RemoveColumn of its box when it is deleted.
    DeleteColumns();
}

void C_Feme_DBSKonfigBoxTable::OnDestroy()
{
    DeleteColumns();
    C_Gui_DBSKonfigBoxTable::OnDestroy();
}

void C_Feme_DBSKonfigBoxTable::CreateElementWindow()
{
    ShowLines();
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    GetController()->RegisterNewElement(this);
}

// --- Records --------------------------------------------------------------------------------------------------------

uint32_t C_Feme_DBSKonfigBoxTable::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = T_GridElement::ApplyServerUpdate(reader);
    if (groups & kServerRectGroup)
        FindOwnHeight();
    return groups;
}

void C_Feme_DBSKonfigBoxTable::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    ReadBoxRecord(reader, groups);
    if (groups == kAllGroups)
        FindOwnHeight();
}

// Servers up to 699 leave the height to the client: a box without one is as high as a row, stands at the bottom of its
// panel, and makes that higher.
void C_Feme_DBSKonfigBoxTable::FindOwnHeight()
{
    constexpr uint32_t kRowLines = 0x1000;
    constexpr WidgetLength kOverlap{4}, kLowest{16}, kAroundText{1}, kAroundCaption{4};
    // A height that is already set, by the server or by an earlier run, ends the work here. Only a
    // height of 0 is ever replaced.
    if (GetProtocol() >= since::kServerBoxHeights || GetServerRect()[kBottom] != 0)
        return;
    const int32_t text = client::GetFontHeight(C_Client__Element::GetFont());
    S_ServerRect rect = GetServerRect();
    // With a font height of 13 and the lengths taken as written, the row gives max(16, 14) = 16, a
    // shown header adds 17 and row lines add 1, which makes 34.
    rect[kBottom] = std::max<int32_t>(kLowest, text + kAroundText) +
                    (GetHeader().IsShown() ? text + kAroundCaption : 0) + (mAttributeWord & kRowLines ? 1 : 0);
    // The flag is set only once there is a panel, and it lets the panel grow a single time, even
    // if the server sends a height of 0 again. If the panel ended at 100, a box of 34 starts at 96
    // and the panel then ends at 134.
    if (C_Client__PanelBase* panel = GetParentElement(); panel && !std::exchange(mbStandsBelow, true)) {
        S_ServerRect around = panel->GetServerRect();
        rect[kTop] = around[kBottom] > 0 ? around[kBottom] - kOverlap : 0;
        around[kBottom] += rect[kBottom];
        panel->SetServerRect(around, ReportPlace::Always);
    }
    SetServerRect(rect, ReportPlace::Always);
    InvalidateLayout();
}

// The header is shown if one of the columns has a title.
void C_Feme_DBSKonfigBoxTable::UpdateColumn(const C_Fe__KBColumnData& column, uint32_t groups)
{
    C_Fe__KBTableData::UpdateColumn(column, groups);
    // A column passes 0 when only its styles or its look have changed; the titles are the same
    // then.
    if (groups != 0)
        GetHeader().SetShown(HasTitles());
}

// --- The element ----------------------------------------------------------------------------------------------------

// If nothing is chosen, the first option becomes the current one. That is no choice yet.
void C_Feme_DBSKonfigBoxTable::OnSetFocus(CWnd* former)
{
    C_Gui_DBSKonfigBoxTable::OnSetFocus(former);
    // This must be found out before SetCurrent, which gives the grid a current cell. OnFocusChange
    // reads the flag and then reports the focus for the box itself, as no option has been chosen
    // yet.
    mbBeginsAnew = GetSelection().GetCount() == 0 && !GetSelection().GetCurrent() && GetRowCount() > 0;
    if (mbBeginsAnew)
        GetSelection().SetCurrent(std::min(int32_t{kFirstValues}, GetColumnCount() - 1), 0, {.select = false});
}

// The focus is reported for the column of the current cell, not for the box.
void C_Feme_DBSKonfigBoxTable::OnFocusChange(C_Client__Element* previous)
{
    const int32_t column = GetSelection().GetPlace().column;
    if (C_Fe__KBColumnData* element = mbBeginsAnew ? nullptr : FindColumn(column))
        element->C_Client__Element::OnFocusChange(previous);
    else
        C_Client__Element::OnFocusChange(previous);
}

void C_Feme_DBSKonfigBoxTable::OnCellDoubleClick(int32_t gridColumn, int32_t row, const POINT& point)
{
    C_Buffer* event = BeginEvent(COM_TAB_DblClick);
    if (!event)
        return;
    event->WriteInt32(gridColumn);
    event->WriteInt32(row);
    // RunShortcutAction tells a click beside the rows by the negative second number, so a click on
    // a row records its point instead.
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        row < 0 ? recorder->RecordTestEvent3(*event, *this, -1, -1) // the click was beside the rows
                : recorder->RecordTestEvent3(*event, *this, int32_t{point.x}, int32_t{point.y});
}

bool C_Feme_DBSKonfigBoxTable::SendChangedValue(C_Client__Element*, ValueTime)
{
    GetEdit().End(EditEnd::EditorLeft);
    return true;
}

C_StringU C_Feme_DBSKonfigBoxTable::GetSymbolTip() const
{
    return texts::kClickSymbol.ForThread();
}

bool C_Feme_DBSKonfigBoxTable::MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    int32_t wholeWidth, wholeHeight;
    MeasureGridContent(*this, *this, asked.givenWidth, wholeWidth, wholeHeight);
    // Only the direction that was asked for is overwritten; the caller's other size stays as it
    // was.
    width = asked.horizontal ? wholeWidth : width;
    height = asked.vertical ? wholeHeight : height;
    return true;
}

// Repeats a recorded step: the choice of an option, or a double click on the current one.
bool C_Feme_DBSKonfigBoxTable::RunShortcutAction(const S_ShortcutEntry& entry)
{
    auto [column, row] = GetSelection().GetPlace();
    if (entry.action == ShortcutAction::DoubleClick) {
        // mSelectedRow is passed on as it is, but mSelectedColumn counts one less than the grid: 2
        // becomes grid column 3. The current place holds a displayed row, which has to be
        // converted first.
        if (entry.GetNumber(1) < 0)
            OnCellDoubleClick(-1, -1, {});
        else if (mSelectedRow >= 0) // the first of the two clicks has selected it
            OnCellDoubleClick(mSelectedColumn + 1, mSelectedRow, {entry.GetNumber(0), entry.GetNumber(1)});
        else if (column >= 0)
            OnCellDoubleClick(column, DisplayToRow(row), {entry.GetNumber(0), entry.GetNumber(1)});
        else
            entry.ReportMissingRow();
        return true;
    }
    if (entry.action != ShortcutAction::ChooseCell)
        return false;
    const auto* target = dynamic_cast<C_Fe__KBColumnData*>(GetController()->FindElement(entry.targetId));
    column = target ? FindGridColumn(*target) : -1;
    // A target that is no column of this box still counts as handled: the box takes the focus and
    // nothing is chosen.
    if (column < 0) {
        TakeFocusForAction(*this);
        return true;
    }
    if (entry.GetNumber(1) == static_cast<int32_t>(RecordedClick::Caption)) {
        C_Fe__KBTableData::OnHeaderClick(column);
        return true;
    }
    row = FindRecordedRow(*this, entry, column);
    if (row < 0)
        return true;
    // The selection takes the displayed row, the click handler the data row. In a sorted box the
    // two differ, so they must not be swapped.
    GetSelection().SetCurrent(column, row, {.byUser = true});
    C_Fe__KBTableData::OnCellClick(*this, column, DisplayToRow(row),
                                   entry.GetNumber(1) == static_cast<int32_t>(RecordedClick::Choice));
    return true;
}

// --- Looks ----------------------------------------------------------------------------------------------------------

void C_Feme_DBSKonfigBoxTable::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__PanelBase::ApplyStyles(oldAttributes);
    if (m_hWnd)
        platform::EnableWindow(m_hWnd, TRUE); // a disabled box still scrolls; its look shows that it is disabled
    ApplyLooks();
}

void C_Feme_DBSKonfigBoxTable::QueueRedraw()
{
    C_Client__PanelBase::QueueRedraw();
    ApplyLooks();
}

} // namespace client
