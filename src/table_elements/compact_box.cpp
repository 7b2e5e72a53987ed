/*
 * Runs a configuration box made of two grids over the same columns: one visible row with the
 * chosen option, and a list that drops down. Server records come in through ApplyServerUpdate and
 * ReadGroups; changes to the columns are collected in mbColumnsChanged, and OnCreated fits the
 * widths afterwards. A click in the list goes through Choose, which sends the choice, shows it in
 * the row and closes the list. Closing has two steps: OnDropDownClosed brings the list window back
 * under the box and posts a message, and OnWndMsg then settles Tab and the focus. SetFocus passes
 * the keyboard to the row or the button, as the box's own window does not keep it.
 */
#include "table_elements/compact_box.h"

#include "table_elements/box_column.h"
#include "table_elements/grid_services.h"

#include "inputs/field_element.h"

#include "comm/commands.h"
#include "graphics/drawing/fonts.h"
#include "gui/lengths.h"

#include "platform/controls/button.h"
#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr int32_t kFirstValues = C_Gui_DBSKonfigBoxTable::kFirstValues;
// Posted by OnDropDownClosed and handled in OnWndMsg, so that the focus is dealt with only after
// the closing itself is over.
constexpr UINT kListClosed = WM_USER + 59;
constexpr uint32_t kShowsSymbols = 0x100000; // shows symbols in the list, also where their column has no width

} // namespace

// --- The button -----------------------------------------------------------------------------------------------------

C_Fe_DBSKonfigBoxComboButton::C_Fe_DBSKonfigBoxComboButton(C_Feme_DBSKonfigBoxTableCompact& box)
    : C_Fe__ComboboxButton(static_cast<C_Client__Element&>(box))
    , mBox(box)
{
}

void C_Fe_DBSKonfigBoxComboButton::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    // The arrow opens the list directly and does not reach the base class; other keys keep the
    // behaviour of a plain combo button.
    if (key == VK_DOWN)
        mBox.OpenDropDown();
    else
        C_Fe__ComboboxButton::OnKeyDown(key, repeat, flags);
}

void C_Fe_DBSKonfigBoxComboButton::OnChar(UINT character, UINT repeat, UINT flags)
{
    // Tab and space keep their usual meaning for a button. The character that opens the list is
    // used up by that and is not handed on to the list.
    if (character == VK_TAB || character == VK_SPACE)
        C_Fe__ComboboxButton::OnChar(character, repeat, flags);
    else
        mBox.OpenDropDown();
}

void C_Fe_DBSKonfigBoxComboButton::OnSetFocus(CWnd* former)
{
    C_Fe__ComboboxButton::OnSetFocus(former);
    // Goes through the same method as the focus of a grid, so the frame is redrawn and the focus
    // reported alike for both.
    mBox.OnGridFocused();
}

// Nothing else in the box can show where the keyboard is.
S_ButtonLook C_Fe_DBSKonfigBoxComboButton::GetLook() const
{
    S_ButtonLook look = C_Fe__ComboboxButton::GetLook();
    look.hidesFocusRect = false;
    return look;
}

// --- Creation and destruction ---------------------------------------------------------------------------------------

C_Feme_DBSKonfigBoxTableCompact::C_Feme_DBSKonfigBoxTableCompact(C_Buffer& reader, C_Client__Form* form)
    : T_WindowContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
    , C_Fe__KBTableData(static_cast<C_Client__PanelBase&>(*this))
{
    // FitColumns, UpdateFont and ApplyFormat2 loop over this set, which keeps the list and the row
    // alike in columns, font and contents.
    mGrids = {&mList, &mRow};
    mList.SetBox(*this, C_Gui_DBSKonfigBoxTable::Role::List);
    mRow.SetBox(*this, C_Gui_DBSKonfigBoxTable::Role::ChosenRow);
    // Only the row's header is listened to. The list gets other widths whenever it is measured for
    // dropping down, and those must not be reported as the widths of the columns.
    mRow.GetHeader().SetListener(this);
}

C_Feme_DBSKonfigBoxTableCompact::~C_Feme_DBSKonfigBoxTableCompact()
{
    // Needed for a box whose window was never created, as OnDestroy does not run for it. After
    // OnDestroy this is a second call.
    DeleteColumns();
}

void C_Feme_DBSKonfigBoxTableCompact::CreateElementWindow()
{
    ShowLines();
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    CheckCreated(mButton.CreateFor(*this));
    constexpr DWORD kStyle = WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN;
    CheckCreated(mRow.CreateEx(0, nullptr, nullptr, kStyle | WS_VISIBLE, 0, 0, 0, 0, m_hWnd, 0));
    // Created without WS_VISIBLE: the list waits as a hidden child until OpenDropDown hands it to
    // mDropDown.
    CheckCreated(mList.CreateEx(0, nullptr, nullptr, kStyle, 0, 0, 0, 0, m_hWnd, 1));
    RegisterElementWindow(mRow.m_hWnd, this, WindowRole::Inner);
    const CRect client = ClientRect(); // no size message follows if this size stays
    // Size messages that came while the window was being created had no effect, since OnSize
    // returns as long as the button or the row is missing.
    OnSize(0, client.Width(), client.Height());
    GetController()->RegisterNewElement(this);
}

void C_Feme_DBSKonfigBoxTableCompact::OnDestroy()
{
    // Has to come while m_hWnd still exists, because OnDropDownClosed uses it as the list's new
    // parent and as the target of its message.
    CloseDropDown();
    DeleteColumns();
    UnregisterElementWindow(mRow.m_hWnd, WindowRole::Inner);
    T_WindowContainer::OnDestroy();
}

// --- Records --------------------------------------------------------------------------------------------------------

uint32_t C_Feme_DBSKonfigBoxTableCompact::ApplyServerUpdate(C_Buffer& reader)
{
    // The base class reads its part of the record first and returns which groups are present; the
    // box's own groups follow in the same stream, so the two calls cannot change places.
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        ReadGroups(reader, groups);
    if (groups & kServerRectGroup) {
        // Before kVisibleRows the bottom value of the rectangle carries the number of rows of the
        // open list. It must be taken before FitHeight, which writes the height of the box there:
        // a bottom of 8 gives a list of up to 8 rows, and then becomes the row height.
        if (GetProtocol() < since::kVisibleRows)
            mDropDownRows = GetServerRect()[kBottom];
        FitHeight();
    }
    return groups;
}

void C_Feme_DBSKonfigBoxTableCompact::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    ReadBoxRecord(reader, groups);
    if (groups & kValueRowGroup)
        ShowRows();
    // The list's header is shown or hidden only from a full record; partial updates leave it as it
    // is.
    if (groups == kAllGroups) {
        mList.GetHeader().SetShown(mbShowsHeader);
        FitHeight();
    }
}

void C_Feme_DBSKonfigBoxTableCompact::OnCreated(bool)
{
    // However many columns were added, shown or hidden since the last call, they are fitted once.
    if (std::exchange(mbColumnsChanged, false))
        FitColumns();
    ApplyPending();
}

// --- Columns --------------------------------------------------------------------------------------------------------

void C_Feme_DBSKonfigBoxTableCompact::AddColumn(C_Fe__KBColumnData& column)
{
    C_Fe__KBTableData::AddColumn(column);
    mbColumnsChanged = true;
}

void C_Feme_DBSKonfigBoxTableCompact::UpdateColumn(const C_Fe__KBColumnData& column, uint32_t groups)
{
    // A column without an entry in the header counts as shown.
    const auto isHidden = [&] {
        const C_Gui_TabHeaderInfo* entry = mList.GetHeader().GetEntry(mList.FindGridColumn(column));
        return entry && entry->isHidden;
    };
    const bool wasHidden = isHidden();
    C_Fe__KBTableData::UpdateColumn(column, groups);
    // The widths need fitting again only if the update hid or showed the column. The flag is
    // joined with |= so that a change noted earlier is not lost.
    mbColumnsChanged |= isHidden() != wasHidden;
    // The row grid has one row as soon as there is an option at all, and none for an empty list.
    mRow.SetRowCount(mList.GetRowCount() > 0 ? 1 : 0);
    if (groups != 0)
        ShowRows();
}

// The row for an entered value appears in the list only after the user has entered one.
void C_Feme_DBSKonfigBoxTableCompact::ShowRows()
{
    // Looks for a value row that has no value yet and notes its place in the display, since the
    // loop below counts places and not rows. If row 4 stands at place 2, place 2 is hidden and the
    // others are shown. With -1 no place matches, so a row hidden earlier appears again.
    int32_t empty = -1;
    for (int32_t i = 1; i < mList.GetColumnCount(); ++i) {
        const C_Fe__KBColumnData* column = mList.FindColumn(i);
        const int32_t row = column ? GetValueRow(*column) : -1;
        if (row >= 0 && !column->HasValue(row))
            empty = mList.RowToDisplay(row);
    }
    for (int32_t place = 0; place < mList.GetRowCount(); ++place)
        mList.GetRow(place)->SetShown(place != empty);
}

// Unless the server names others, the first column with values takes the room that the others leave.
void C_Feme_DBSKonfigBoxTableCompact::FitColumns()
{
    constexpr WidgetLength kSymbolWidth{18};
    for (C_Gui_DBSKonfigBoxTable* grid : mGrids) {
        C_Gui_TabHeader& header = grid->GetHeader();
        if (const C_Fe__KBColumnData* first = grid->FindColumn(kFirstValues))
            grid->UpdateBoxColumn(*first); // whether this column is shown depends on the others
        bool isNamed = false;
        // The index is looked up in the list for either grid, so both must hold their columns in
        // the same order.
        for (int32_t i = 1; i < grid->GetColumnCount(); ++i) {
            const C_Fe__KBColumnData* column = mList.FindColumn(i);
            header.GetEntry(i)->proportional = i > kFirstValues && column && column->SharesWidth();
            isNamed |= header.GetEntry(i)->proportional;
        }
        // Hidden columns are passed over: if the first column with values is hidden, the next
        // shown one takes the room. If none is shown, filling reaches the column count and no
        // column becomes proportional.
        int32_t filling = kFirstValues;
        while (filling < grid->GetColumnCount() && header.GetEntry(filling)->isHidden)
            ++filling;
        if (!isNamed && filling < grid->GetColumnCount())
            header.GetEntry(filling)->proportional = true;
        header.ForceLayout();
        grid->UpdateLayout();
    }
    // Only the list gets this width, and only if the server gave the column none. MeasureListWidth
    // lays out the list's header again when it measures it.
    if (const C_Fe__KBColumnData* symbols = mList.FindColumn(C_Gui_DBSKonfigBoxTable::kSymbols);
        symbols && symbols->GetServerRect()[kRight] == 0 && mAttributeWord & kShowsSymbols)
        mList.GetColumn(C_Gui_DBSKonfigBoxTable::kSymbols)->SetRequestedWidth(kSymbolWidth);
}

// The server hears how wide its columns became.
void C_Feme_DBSKonfigBoxTableCompact::OnHeaderChanged(const S_HeaderChange& change)
{
    // If the widths are not new, the condition ends the loop before its first step and nothing is
    // registered.
    for (int32_t i = 1; change.areWidthsNew && i < mRow.GetColumnCount(); ++i) {
        if (C_Fe__KBColumnData* column = mRow.FindColumn(i))
            GetController()->RegisterGeometryReport(column);
    }
}

HWND C_Feme_DBSKonfigBoxTableCompact::FocusColumn(const C_Fe__KBColumnData& column)
{
    // The list may be just closing.
    C_Gui_DBSKonfigBoxTable& grid = platform::IsWindowVisible(mList.m_hWnd) ? mList : mRow;
    const HWND former = platform::SetFocus(grid.m_hWnd);
    // A grid without a current cell gives a negative row, for which the first row is taken.
    const int32_t row = std::max(grid.GetSelection().GetPlace().row, 0);
    // Moves the current cell only; selecting here would look like the choice of an option.
    grid.GetSelection().SetCurrent(grid.FindGridColumn(column), row, {.select = false});
    return former;
}

void C_Feme_DBSKonfigBoxTableCompact::RestoreSelection()
{
    // A marked row goes before the one selected last: with 3 marked and mSelectedRow 1 both grids
    // show 3, with nothing marked they show 1.
    const int32_t marked = FindMarkedRow();
    mToldRow = marked >= 0 ? marked : mSelectedRow;
    mList.SelectRowQuiet(mToldRow);
    mRow.ShowChosenRow(mToldRow);
}

// --- The list -------------------------------------------------------------------------------------------------------

bool C_Feme_DBSKonfigBoxTableCompact::OpenDropDown()
{
    CWnd* formWindow = GetForm()->GetFormWindow();
    // The click that has just closed the list must not open it again. OnDropDownClosed notes it in
    // mClosingClick, and as long as it is going on the list stays closed.
    if (IsDropDownOpen() || !formWindow || !IsInsideEnabled() || IsInsideReadOnly() || mClosingClick.IsGoingOn())
        return false;
    // An edit still open in the row ends before the selection is restored and the list takes the
    // focus.
    mRow.GetEdit().End(EditEnd::EditorLeft);
    const COLORREF frame = mAttributeWord & kColouredFrame ? GetStateFrameColor(kEditorColours) : 0;
    RestoreSelection();
    mList.ForgetKeys();
    // GetStateFrameColor may return a value that is no colour; from kColourNotSet on, 0 is used,
    // as for a box without kColouredFrame.
    if (!mDropDown.ShowDropDown(*formWindow, mList.m_hWnd, frame >= kColourNotSet ? 0 : frame, GetBackColor()))
        return false;
    platform::SetFocus(mList.m_hWnd);
    return true;
}

void C_Feme_DBSKonfigBoxTableCompact::CloseDropDown()
{
    // The check makes this callable at any time, which Choose, OnHelpKey, ApplyStyles and
    // OnDestroy rely on.
    if (IsDropDownOpen())
        mDropDown.DestroyWindow();
}

// The help key goes on to the form.
void C_Feme_DBSKonfigBoxTableCompact::OnHelpKey()
{
    CloseDropDown();
    // Posted to the box's own window, so the key is handled after the list has gone.
    PostMessage(WM_KEYDOWN, VK_F1);
}

void C_Feme_DBSKonfigBoxTableCompact::ToggleDropDown()
{
    // On a closed list the first call does nothing and the second opens it. On an open list the
    // first call closes it, which notes the click, and OpenDropDown then declines.
    CloseDropDown();
    OpenDropDown();
}

void C_Feme_DBSKonfigBoxTableCompact::OnDropDownClosed()
{
    mClosingClick.Note();
    // Hidden before it changes its parent, as it would otherwise show up inside the box for a
    // moment.
    platform::ShowWindow(mList.m_hWnd, SW_HIDE);
    // The list window outlives the drop-down: it returns as a child of the box and is used again
    // at the next opening.
    platform::SetParent(mList.m_hWnd, m_hWnd);
    PostMessage(kListClosed);
}

// The box takes the focus back, unless another window has it by now or the server has hidden the box.
BOOL C_Feme_DBSKonfigBoxTableCompact::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message != kListClosed)
        return T_WindowContainer::OnWndMsg(message, wParam, lParam, result);
    // Cleared at once, so that a later closing without Tab does not choose a row.
    const bool isTabbed = std::exchange(mbTabbed, false);
    // Leaving with Tab chooses the row reached with the keys. The list is closed already, so the
    // call to CloseDropDown in Choose does nothing here.
    if (const int32_t row = isTabbed ? mList.FindReachedRow() : -1; row >= 0)
        Choose(kFirstValues, row);
    const HWND focus = platform::GetFocus();
    // IsChild asks here whether the focused window contains the box, not the reverse. The focus is
    // taken only if no window has it or a window around the box has it. The list may also have
    // been opened again before this message arrived.
    if (!IsDetached() && IsWindowVisible() && !IsDropDownOpen() && (!focus || platform::IsChild(focus, m_hWnd)))
        SetFocus(false);
    if (isTabbed && !IsDetached())
        PassTabOn(*this);
    return TRUE;
}

void C_Feme_DBSKonfigBoxTableCompact::GetDropDownPlacement(RECT& field, SIZE& size)
{
    constexpr int32_t kFrame = 2;
    constexpr uint32_t kPicturesBeside = 0x20000000; // the pictures of the rows stand under the one beside the box
    constexpr WidgetLength kPictureRoom{20};
    CRect box = WindowRect();
    // With pictures beside the box, the field begins further left, so that the list reaches under
    // the picture as well.
    if (mAttributeWord & kShowsSymbols && mAttributeWord & kPicturesBeside)
        box.left -= kPictureRoom;
    field = box;
    size.cx = MeasureListWidth(box.Width() - kFrame);
    // The height is measured at the final width, so the width has to be known first.
    size.cy = MeasureListHeight(size.cx);
}

// Proportional columns get the width of their content, which is also their weight.
int32_t C_Feme_DBSKonfigBoxTableCompact::MeasureListWidth(int32_t available)
{
    C_Gui_TabHeader& header = mList.GetHeader();
    // Room for a vertical scroll bar is kept from the start, whether or not the list will need
    // one.
    int32_t needed = GetSystemMetrics(SM_CXVSCROLL);
    for (int32_t i = 1; i < header.GetEntryCount(); ++i) {
        C_Gui_TabHeaderInfo& entry = *header.GetEntry(i);
        if (!entry.TakesRoom())
            continue;
        if (entry.proportional)
            entry.requestedWidth = header.MeasureColumnContentWidth(i, false);
        needed += entry.requestedWidth + header.GetSeparator();
    }
    header.ForceLayout();
    // The list is at least as wide as the box. With 200 available, a scroll bar of 17 and two
    // columns needing 121 and 91 give 229; if the columns needed less than 183 together, it would
    // stay at 200.
    return std::max(available, needed);
}

int32_t C_Feme_DBSKonfigBoxTableCompact::MeasureListHeight(int32_t width)
{
    constexpr WidgetLength kLowest{16}, kAtTheEnd{3};
    constexpr int32_t kAnyHeight = 1000;
    // A provisional size without repainting: it lets the rows be laid out at their real width
    // before their positions are read.
    mList.MoveWindow(0, 0, width, kAnyHeight, FALSE);
    mList.RecalcLayout();
    const C_Gui_TabRowPositions& positions = mList.GetPositions();
    int32_t last = -1;
    // Steps over hidden rows and stops at the last row that is to be seen. With mDropDownRows 3
    // and place 1 hidden, last goes 0, 2, 3, and the position of place 4 is the height needed. At
    // least one row is asked for, but never more than are shown.
    for (int32_t i = std::min(std::max(mDropDownRows, 1), positions.GetShownCount()); i > 0; --i)
        last = positions.NextShown(last);
    const int32_t all = positions.GetPosition(last + 1);
    return std::max<int32_t>(all, kLowest) + mList.GetHeader().GetHeight() + kAtTheEnd;
}

// --- What the user does ---------------------------------------------------------------------------------------------

void C_Feme_DBSKonfigBoxTableCompact::Choose(int32_t gridColumn, int32_t row)
{
    // Set only while the selection is being sent, so that the flag cannot affect a later change of
    // the selection.
    mbChosen = true;
    SendSelectionChanged(gridColumn, row, true);
    mbChosen = false;
    // The row shows the choice at once and does not wait for the server's answer.
    mRow.ShowChosenRow(row);
    CloseDropDown();
    mbSelectionDue = true; // the selection is shown again once the server has answered
}

void C_Feme_DBSKonfigBoxTableCompact::OnCellClick(C_Gui_DBSKonfigBoxTable& grid, int32_t gridColumn, int32_t row, bool)
{
    if (&grid == &mList) {
        Choose(gridColumn, row);
        return;
    }
    if (gridColumn <= C_Gui_DBSKonfigBoxTable::kSymbols) {
        // The row grid has a single row, whose index says nothing about the option, so the marked
        // row of the data is used.
        RequestExplanation(gridColumn, FindMarkedRow());
        return;
    }
    // A cell that can be changed is edited in its place.
    const C_Gui_TabField* cell = mRow.GetField(gridColumn, 0);
    // Without a cell nothing happens; a read-only one acts as a part of the button.
    if (cell && mRow.GetColumn(gridColumn)->GetStamp().IsCellReadOnly(cell))
        OpenDropDown();
}

void C_Feme_DBSKonfigBoxTableCompact::OnCellEditDone(C_Gui_DBSKonfigBoxTable& grid, int32_t gridColumn, int32_t row)
{
    const C_Fe__KBColumnData* column = grid.FindColumn(gridColumn);
    if (!column)
        return;
    const int32_t valueRow = GetValueRow(*column);
    // An edit in the row grid is reported with row 0, which has to become the row that holds
    // entered values: with a value row of 4, row 0 is passed on as 4. In the list, or without such
    // a row, the index is passed as it is.
    C_Fe__KBTableData::OnCellEditDone(grid, gridColumn, &grid == &mRow && valueRow >= 0 ? valueRow : row);
    mList.RefillBoxColumn(*column);
    ShowRows(); // the entered value can be chosen from now on
}

bool C_Feme_DBSKonfigBoxTableCompact::SendChangedValue(C_Client__Element*, ValueTime)
{
    // Ending the edit in the row is the whole work here; true is returned whether or not one was
    // open.
    mRow.GetEdit().End(EditEnd::EditorLeft);
    return true;
}

void C_Feme_DBSKonfigBoxTableCompact::OnGridFocused()
{
    UpdateFocusMark();
    // Off while SetFocus(true) moves the focus: the mark is redrawn then, but nothing is reported.
    if (GetController()->AreFocusReportsOn())
        OnFocusChange(nullptr);
}

HWND C_Feme_DBSKonfigBoxTableCompact::SetFocus(bool quiet)
{
    const C_Gui_TabField* cell = mRow.GetField(kFirstValues, 0);
    const bool canEdit = cell && !mRow.GetColumn(kFirstValues)->GetStamp().IsCellReadOnly(cell);
    const bool former = GetController()->AreFocusReportsOn();
    // A quiet call switches reports off, but a loud one does not switch them on if they were off
    // before.
    GetController()->SetFocusReports(former && !quiet);
    const bool isLocked = !mButton.IsWindowEnabled(); // a locked box still shows the focus, in its row
    const HWND before = platform::SetFocus(canEdit || isLocked ? mRow.m_hWnd : mButton.m_hWnd);
    // Editing starts while the reports are still held back for a quiet call; only then is the
    // former state restored.
    if (canEdit)
        mRow.GetEdit().EditCell(kFirstValues, 0);
    GetController()->SetFocusReports(former);
    return before;
}

void C_Feme_DBSKonfigBoxTableCompact::OnSetFocus(CWnd* former)
{
    T_WindowContainer::OnSetFocus(former);
    // The box's own window shows no focus, so it is passed on to the row or the button.
    SetFocus(false);
}

BOOL C_Feme_DBSKonfigBoxTableCompact::OnCommand(WPARAM wParam, LPARAM lParam)
{
    if (LOWORD(wParam) != C_Fe__ComboboxButton::kId || HIWORD(wParam) != BN_CLICKED)
        return T_WindowContainer::OnCommand(wParam, lParam);
    ToggleDropDown();
    return TRUE;
}

bool C_Feme_DBSKonfigBoxTableCompact::IsOwnWindow(HWND window) const
{
    // The list is asked for separately, because it is no child of the box while it is dropped
    // down.
    return window && (window == m_hWnd || platform::IsChild(m_hWnd, window) || window == mList.m_hWnd);
}

// Repeats a recorded step: the choice of an option.
bool C_Feme_DBSKonfigBoxTableCompact::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action != ShortcutAction::ChooseCell)
        return false;
    TakeFocusForAction(*this);
    const auto* column = dynamic_cast<C_Fe__KBColumnData*>(GetController()->FindElement(entry.targetId));
    const int32_t gridColumn = column ? mList.FindGridColumn(*column) : -1;
    if (gridColumn > 0 && entry.GetNumber(1) == static_cast<int32_t>(RecordedClick::Caption)) {
        OnHeaderClick(gridColumn);
        return true;
    }
    // The recorded row is found by its place in the display and turned into a row of the data,
    // which Choose and RequestExplanation expect.
    const int32_t row = gridColumn > 0 ? mList.DisplayToRow(FindRecordedRow(mList, entry, gridColumn)) : -1;
    if (row >= 0 && entry.GetNumber(1) == static_cast<int32_t>(RecordedClick::Question))
        RequestExplanation(gridColumn, row);
    else if (row >= 0)
        Choose(gridColumn, row);
    // Also true if the row was not found, as the step was meant for this box in any case.
    return true;
}

// --- Size and look --------------------------------------------------------------------------------------------------

int32_t C_Feme_DBSKonfigBoxTableCompact::GetRowHeight() const
{
    constexpr WidgetLength kLowest{16}, kAroundText{1};
    constexpr int32_t kFrame = 4;
    // With unscaled lengths, a font height of 13 and a frame give 13 + 1 + 4 = 18; without the
    // frame it would be 14, and the lowest height of 16 is used.
    return std::max<int32_t>(kLowest, client::GetFontHeight(C_Client__Element::GetFont()) + kAroundText +
                                          (HasFrameStyle() ? kFrame : 0));
}

bool C_Feme_DBSKonfigBoxTableCompact::MeasureContentSize(const S_AskedSize& asked, int32_t&, int32_t& height)
{
    // Only the height follows the content; the width is left as the caller passed it.
    if (asked.vertical)
        height = GetRowHeight();
    return true;
}

// The box is as high as its font asks, unless its height follows something else. A panel that is too low for the box
// grows with it.
void C_Feme_DBSKonfigBoxTableCompact::FitHeight()
{
    constexpr int32_t kFrameOfPanel = 4;
    // From kAnchoring on, the height is fitted only if the bottom edge is fixed. Older protocols
    // have no such mode and are always fitted.
    if (GetProtocol() >= since::kAnchoring && GetEdgeMode(kBottom) != kModeFix)
        return;
    const int32_t height = GetRowHeight();
    const auto grow = [](C_Client__Element& element, int32_t wanted) {
        S_ServerRect rect = element.GetServerRect();
        rect[kBottom] = wanted;
        element.SetServerRect(rect, ReportPlace::Always);
        element.InvalidateLayout();
    };
    // Compared first, since each change is reported to the server and invalidates the layout.
    if (GetServerRect()[kBottom] != height)
        grow(*this, height);
    C_Client__PanelBase* panel = GetParentElement();
    const int32_t around = panel ? panel->GetServerRect()[kBottom] : 0;
    // A panel whose height is 0 is left alone. With a box of 18, a framed panel of 10 grows to 22,
    // while one of 20 stays.
    if (around > 0 && around < height)
        grow(*panel, height + (panel->HasFrameStyle() ? kFrameOfPanel : 0));
}

bool C_Feme_DBSKonfigBoxTableCompact::UpdateFont()
{
    for (C_Gui_DBSKonfigBoxTable* grid : mGrids)
        grid->SetHeaderFont(GetStyleId());
    // The row height is derived from the font, so it has to be worked out again.
    FitHeight();
    return true;
}

void C_Feme_DBSKonfigBoxTableCompact::ApplyFormat2()
{
    for (C_Gui_DBSKonfigBoxTable* grid : mGrids)
        grid->RefillCells();
}

void C_Feme_DBSKonfigBoxTableCompact::QueueRedraw()
{
    C_Client__PanelBase::QueueRedraw();
    ApplyLooks();
    mButton.Invalidate(FALSE);
}

void C_Feme_DBSKonfigBoxTableCompact::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__PanelBase::ApplyStyles(oldAttributes);
    // The button's enabled state is also what SetFocus reads to find out whether the box is
    // locked. Styles may be applied before there is a window.
    if (m_hWnd)
        mButton.EnableWindow(IsInsideEnabled() && !IsInsideReadOnly());
    if (!IsOpenToInput(*this))
        CloseDropDown();
}

void C_Feme_DBSKonfigBoxTableCompact::OnSize(UINT type, int cx, int cy)
{
    T_WindowContainer::OnSize(type, cx, cy);
    // Size messages also arrive while CreateElementWindow is still at work; it calls this method
    // itself once the children exist.
    if (!mButton.m_hWnd || !mRow.m_hWnd)
        return;
    // LayOut returns where the button begins, and the row gets the width up to there.
    const int32_t right = mButton.LayOut(ClientRect());
    mRow.MoveWindow(0, 0, right, cy);
    mRow.SetRowHeight(cy);
    PlacePictureBeside(cy);
}

// If the box shares its panel with one picture only, the picture is centred beside it.
void C_Feme_DBSKonfigBoxTableCompact::PlacePictureBeside(int32_t height)
{
    constexpr WidgetLength kSize{16};
    const C_Client__PanelBase* panel = GetParentElement();
    if (!panel || panel->GetChildren().GetCount() != 2)
        return;
    for (C_Client__Element* child : panel->GetChildren()) {
        // A box of height 22 puts a picture of 16 at (22 - 16) / 2 = 3 from the top; a box lower
        // than the picture puts it at 0.
        const S_ServerRect place{{0, std::max((height - kSize) / 2, 0), kSize, kSize}};
        // A picture that is in place already is skipped, so that repeated size messages cause no
        // new layout.
        if (child->GetTypeCode() != COM_CreateGrafik || child->GetServerRect() == place)
            continue;
        child->SetServerRect(place, ReportPlace::IfChanged);
        child->InvalidateLayout();
    }
}

void C_Feme_DBSKonfigBoxTableCompact::OnPaint()
{
    const CPaintDC dc(this); // only validates the window, as its children cover it
}

void C_Feme_DBSKonfigBoxTableCompact::OnNcPaint()
{
    CWindowDC dc(this);
    if (!HasFrameStyle())
        return;
    DrawBorder(kGenericColours, dc.m_hDC, platform::GetFocus());
    mButton.PaintSurround(dc.m_hDC);
}

} // namespace client
