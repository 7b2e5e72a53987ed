/*
 * Shows the columns of a configuration box as a table, in one of three roles: the whole list, the
 * list that folds out, or the single chosen row of a folded box. Columns are tied to their
 * elements by id and looked up when needed, so the grid keeps no pointers to them. Places on the
 * screen and rows of the server differ once the list is sorted; DisplayToRow and RowToDisplay
 * convert between them wherever the box is involved. Mouse and key handlers pass through
 * ReportOnce, which lets one action through once, and may hold a click on an amount back until its
 * editor is done.
 */
#include "table_elements/box_grid.h"

#include "forms/form.h"
#include "table/spin_stamp.h"
#include "table/stamps.h"
#include "table_elements/box_column.h"

#include "graphics/drawing/colour_words.h"

#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

#include <algorithm>
#include <numeric>

namespace client {

namespace {

constexpr COLORREF kGrey = 0x808080; // the text colour of options that cannot be chosen
constexpr COLORREF kWritable = 0xFFFFFF, kLockedValue = 0xC8D0D4;

} // namespace

void C_Gui_DBSKonfigBoxTable::SetBox(I_GuiTableDBSKonfigBox& box, Role role)
{
    // Must run before the other methods, as nearly all of them use mBox without a check. The whole
    // list may scroll both ways, the list that folds out just vertically, and the single row not
    // at all.
    mBox = &box;
    mRole = role;
    SetRowNumbersShown(false);
    options.fillsColumns = false;
    options.allowsHorizontalBar = role == Role::Whole;
    options.allowsVerticalBar = role != Role::ChosenRow;
    if (role == Role::ChosenRow) {
        GetHeader().SetShown(false);
        markFlags = 0;
    }
}

// --- Columns --------------------------------------------------------------------------------------------------------

C_Fe__KBColumnData* C_Gui_DBSKonfigBoxTable::FindColumn(int32_t gridColumn) const
{
    // Column 0 has the row numbers and no element. The result is also null if the id no longer
    // leads to a column element, so callers must check it.
    const C_Gui_TabColumn* column = gridColumn > 0 ? GetColumn(gridColumn) : nullptr;
    return column
               ? dynamic_cast<C_Fe__KBColumnData*>(mBox->GetBoxElement().GetController()->FindElement(column->GetTag()))
               : nullptr;
}

int32_t C_Gui_DBSKonfigBoxTable::FindGridColumn(const C_Fe__KBColumnData& column) const
{
    // Compares ids, the same link that FindColumn follows the other way. A column that has not
    // been added, or is already removed, gives -1.
    for (int32_t i = 1; i < GetColumnCount(); ++i) {
        if (GetColumn(i)->GetTag() == column.GetId())
            return i;
    }
    return -1;
}

bool C_Gui_DBSKonfigBoxTable::HasTitles() const
{
    for (int32_t i = 1; i < GetColumnCount(); ++i) {
        if (const C_Fe__KBColumnData* column = FindColumn(i); column && !column->GetTitle().IsEmpty())
            return true;
    }
    return false;
}

std::unique_ptr<C_Gui_TabStamp> C_Gui_DBSKonfigBoxTable::MakeStamp(const C_Fe__KBColumnData& column)
{
    constexpr uint32_t kWithoutArrows = 0x400000;
    constexpr int32_t kSymbolInFrame = 14;
    S_BoxColumnStyle style;
    style.folds = mRole != Role::Whole;
    // The attribute says that arrows are missing, so it is turned round.
    style.hasArrows = !(mBox->GetBoxElement().GetStyle(false) & kWithoutArrows);
    // Applies to the single row of a framed box; in other cases the style keeps its own symbol
    // size.
    if (mRole == Role::ChosenRow && mBox->GetBoxElement().HasFrameStyle())
        style.symbolSize = kSymbolInFrame;
    return column.GetKind().makeStamp(*this, style);
}

int32_t C_Gui_DBSKonfigBoxTable::GetVerticalAlignment() const
{
    constexpr uint32_t kAtTop = 0x2000, kAtBottom = 0x4000;
    const C_Client__PanelBase& box = mBox->GetBoxElement();
    // The attributes count for the whole list only; the folding roles centre their cells.
    if (mRole != Role::Whole)
        return DT_VCENTER;
    return ChooseFirst<int32_t>({{box.HasStyle(kAtTop), DT_TOP}, {box.HasStyle(kAtBottom), DT_BOTTOM}}, DT_VCENTER);
}

void C_Gui_DBSKonfigBoxTable::AddBoxColumn(C_Fe__KBColumnData& column)
{
    // The id becomes the tag of the grid column, which is what FindColumn and FindGridColumn rely
    // on. The right edge in the server's rectangle serves as the width.
    C_Gui_TabColumn& added = *InsertColumn(column.GetTitle(), MakeStamp(column), column.GetServerRect()[kRight], false,
                                           -1, true, column.GetId());
    added.GetEntry().proportional = column.SharesWidth();
    added.GetEntry().resizable = column.IsResizable();
    added.GetStamp().fontId = mBox->GetBoxElement().GetStyleId();
    SetUpStamp(added.GetStamp(), column);
}

void C_Gui_DBSKonfigBoxTable::SetUpStamp(C_Gui_TabStamp& stamp, const C_Fe__KBColumnData& column) const
{
    using Look = C_Gui_TabStamp::CheckLook;
    constexpr uint32_t kButtonsInCells = 0x2000000;
    constexpr uint32_t kPicturesOfColumn = 0x100000, kPicturesOfBox = 0x20000000, kSunken = 0x8;
    constexpr COLORREF kUsualLine = 0x11 | 0xFD000000, kUsualChecks = 0xA0A0A0;
    const C_Client__PanelBase& box = mBox->GetBoxElement();
    // A read-only box keeps the colours of its columns. Only a box that is neither enabled nor
    // read-only turns grey on its own background.
    const bool isEnabled = box.IsInsideEnabled() || box.IsInsideReadOnly();
    stamp.textColour = isEnabled ? column.GetForeColor() : kGrey;
    stamp.backColour = isEnabled ? column.GetBackColor() : box.GetBackColor();
    stamp.markFlags = markFlags;
    // Images have colours of their own, which the selection must not cover.
    if (dynamic_cast<const C_Gui_TabStampImage*>(&stamp))
        stamp.markFlags &= ~C_Gui_TabStamp::kMarkRow;
    // For pictures as well as for the sunken look, it is enough that either the column or the box
    // asks for it.
    const bool hasPictures = column.HasStyle(kPicturesOfColumn) || box.HasStyle(kPicturesOfBox);
    const bool isSunken = column.HasStyle(kSunken) || box.HasStyle(kSunken);
    stamp.checkLook = ChooseFirst({{hasPictures, Look::Pictures}, {isSunken, Look::Sunken}}, Look::Flat);
    // A colour that was not set by a command falls back to the usual one of its index: 0 for row
    // lines, 1 for column lines, 2 for the frames of check boxes.
    const auto word = [&](int32_t index, COLORREF usual) {
        const auto colour = static_cast<COLORREF>(column.GetColourWord(index));
        return ResolveColorWord(colour == kDefaultColour ? usual : colour, usual, true);
    };
    stamp.gridColour = word(2, kUsualChecks);
    // An unset result leaves the colour that the stamp already has.
    if (const COLORREF line = word(0, kUsualLine); line != kUnsetColour)
        stamp.rowLineColour = line;
    if (const COLORREF line = word(1, kUsualLine); line != kUnsetColour)
        stamp.columnLineColour = line;
    if (mRole == Role::Whole && column.GetStyle(false) & kColouredFrame)
        stamp.frameColour = column.GetFrameColor();
    if (auto* spin = dynamic_cast<C_Gui_TabStampNumEditSpin*>(&stamp)) {
        spin->minimum = column.GetSpinMinimum();
        spin->maximum = column.GetSpinMaximum();
        spin->hasButtonsInCells = mRole == Role::Whole && column.GetStyle(false) & kButtonsInCells;
    }
}

void C_Gui_DBSKonfigBoxTable::UpdateBoxColumn(const C_Fe__KBColumnData& column)
{
    const int32_t place = FindGridColumn(column);
    if (place < 0)
        return;
    // Where the list folds out, the marks only say which row the box shows.
    const bool isMark = mRole != Role::Whole && column.GetKind().isChoice;
    // Updates looks and flags but not values, so it can run while the user is typing. New values
    // come through RefillBoxColumn.
    GetColumn(place)->SetCaption(0, column.GetTitle(), {}, false, false, column.GetCaptionAlignment());
    // Any one of three reasons hides the column. The layout is computed again only if
    // SetColumnHidden asks for it.
    if (GetHeader().SetColumnHidden(place, isMark || !column.IsVisible() || IsTooNarrow(column)))
        UpdateLayout();
    GetColumn(place)->GetEntry().cellAlignment = column.GetCellAlignment(GetVerticalAlignment());
    SetUpStamp(GetColumn(place)->GetStamp(), column);
    for (int32_t row = 0; row < GetRowCount(); ++row) {
        if (C_Gui_TabField* cell = GetColumn(place)->FindField(row))
            SetUpCell(*cell, column);
    }
    Invalidate();
}

// Some servers make the first column with values so narrow that it can show none.
bool C_Gui_DBSKonfigBoxTable::IsTooNarrow(const C_Fe__KBColumnData& column) const
{
    constexpr int32_t kTooNarrow = 4;
    // Applies if another column follows that can show the values instead. A width of 3 hides the
    // column, 5 does not, and 0 or less is not taken as narrow.
    const int32_t width = column.GetServerRect()[kRight];
    return mRole != Role::Whole && FindGridColumn(column) == kFirstValues && GetColumnCount() > kFirstValues + 1 &&
           width > 0 && width <= kTooNarrow;
}

void C_Gui_DBSKonfigBoxTable::RefillBoxColumn(const C_Fe__KBColumnData& column)
{
    const int32_t place = FindGridColumn(column);
    if (place < 0)
        return;
    RefillColumn(place);
}

void C_Gui_DBSKonfigBoxTable::RemoveBoxColumn(const C_Fe__KBColumnData& column)
{
    const int32_t place = FindGridColumn(column);
    if (place < 0)
        return;
    // The order goes first, because the header names the sorted column by number and the numbers
    // shift when a column is removed. The markers are reset as well, since columns otherwise keep
    // their last direction.
    ClearSort();
    for (int32_t i = 1; i < GetColumnCount(); ++i)
        GetHeader().GetEntry(i)->sortMarker = kNotSorted;
    C_Gui_Table::RemoveColumn(place);
}

// --- Cells ----------------------------------------------------------------------------------------------------------

int32_t C_Gui_DBSKonfigBoxTable::DisplayToRow(int32_t place) const
{
    // The single row stands for whichever row is chosen: with row 6 chosen, place 0 means row 6.
    // The way back in RowToDisplay gives 0 for any row.
    return mRole == Role::ChosenRow ? mChosenRow : C_Gui_Table::DisplayToRow(place);
}

int32_t C_Gui_DBSKonfigBoxTable::RowToDisplay(int32_t row) const
{
    return mRole == Role::ChosenRow ? 0 : C_Gui_Table::RowToDisplay(row);
}

void C_Gui_DBSKonfigBoxTable::SetRowHeight(int32_t height)
{
    // Remembered, because the row may not exist yet; ShowChosenRow applies the height again.
    mRowHeight = height;
    if (GetRowCount() > 0)
        GetRow(0)->SetFixedHeight(height);
}

void C_Gui_DBSKonfigBoxTable::ShowChosenRow(int32_t row)
{
    // Must be set before the cells are refilled, as FillCell asks DisplayToRow which values to
    // fetch.
    mChosenRow = row;
    SetRowHeight(mRowHeight);
    RefillCells();
}

// A value that the user is typing stays, unless the server has changed this very value.
void C_Gui_DBSKonfigBoxTable::RefillColumn(int32_t column)
{
    C_Gui_TabField* edited = GetEdit().GetCell();
    // The text before filling is kept for comparison, because filling writes into the edited cell
    // too. The editor is refreshed only if that text has changed.
    const C_StringU former = edited ? edited->GetText() : C_StringU();
    for (int32_t place = 0; place < GetRowCount(); ++place) {
        if (C_Gui_TabField* cell = GetColumn(column)->FindField(place))
            FillCell(*cell);
    }
    if (edited && edited->GetText() != former)
        GetEdit().RefreshEditor();
    Invalidate();
}

void C_Gui_DBSKonfigBoxTable::RefillCells()
{
    for (int32_t column = 1; column < GetColumnCount(); ++column)
        RefillColumn(column);
}

// In a folded box the user can enter another value, whatever is shown there.
bool C_Gui_DBSKonfigBoxTable::IsForValue(const C_Gui_TabField& cell, const C_Fe__KBColumnData& column) const
{
    const int32_t row = DisplayToRow(cell.GetRow());
    const int32_t valueRow = mBox->GetValueRow(column);
    // With value row 3, a list accepts just row 3. The single row accepts the value whichever
    // option it shows, unless the column is read-only. Without a value row or a chosen row there
    // is nothing to enter.
    return valueRow >= 0 && row >= 0 && (mRole == Role::ChosenRow ? !column.IsInsideReadOnly() : row == valueRow);
}

void C_Gui_DBSKonfigBoxTable::FillCell(C_Gui_TabField& cell)
{
    const C_Fe__KBColumnData* column = FindColumn(cell.GetColumn());
    if (!column)
        return;
    const int32_t row = DisplayToRow(cell.GetRow());
    cell.SetFormatRef(column->GetFormat(row));
    column->FillCell(cell, row, IsForValue(cell, *column));
    // Filling sets what the cell shows; this adds the read-only flag and the colours, which depend
    // on the row and must follow whenever the row behind the cell changes.
    SetUpCell(cell, *column);
}

void C_Gui_DBSKonfigBoxTable::SetUpCell(C_Gui_TabField& cell, const C_Fe__KBColumnData& column) const
{
    const bool isValue = IsForValue(cell, column);
    // The pinned row cannot be changed, but its mark can be set, so that the user can choose the row.
    const bool isPinned = DisplayToRow(cell.GetRow()) == column.GetPinnedRow() && !column.GetKind().isChoice;
    // Cells in the folding roles and cells with dates are locked, too.
    const bool isLocked = mRole != Role::Whole || column.IsInsideReadOnly() || column.GetKind().isDate;
    // Pinning is stronger than the value: a pinned row stays read-only even where the value could
    // be entered, whereas the value cell overrides the other locks.
    cell.SetFlag(C_Gui_TabField::kReadOnly, isPinned || (!isValue && isLocked));
    const bool canChange = options.isInteractive && !IsElementReadOnly();
    // Only the whole list sets the value apart by a background of its own, white while it can be
    // changed.
    const bool hasOwnColour = isValue && mRole == Role::Whole;
    const COLORREF ofValue = canChange ? kWritable : kLockedValue;
    cell.SetColours(kDefaultColour, hasOwnColour ? ofValue : kDefaultColour);
}

// --- Order and selection --------------------------------------------------------------------------------------------

void C_Gui_DBSKonfigBoxTable::SortByColumn(int32_t gridColumn, int32_t direction)
{
    const C_Fe__KBColumnData* column = FindColumn(gridColumn);
    if (!column)
        return;
    // Symbols have no order, so choosing their column returns the list to the order of the server.
    if (gridColumn == kSymbols)
        return EndOrder();
    // Forgets that the user has moved, so that SelectMarkedRow may take the current cell to the
    // marked row in the new order.
    mbMoved = false;
    // Goes back to the server's order first, because BuildSortOrder names rows by their numbers
    // there, not by where the last sort has put them.
    RestoreOrder();
    GetHeader().SetSortMarker(gridColumn, direction);
    GetHeader().previousSortEntry = -1; // equal rows stand as the server sent them
    S_TabOrder order;
    order.rowOfDisplay = column->BuildSortOrder(direction == kDescending);
    // A column can have more values than the grid has rows, or fewer. Surplus rows are dropped
    // here and missing ones added below, so that each row of the grid gets a place.
    std::erase_if(order.rowOfDisplay, [this](int32_t row) { return row >= GetRowCount(); });
    for (auto row = static_cast<int32_t>(order.rowOfDisplay.size()); row < GetRowCount(); ++row)
        order.rowOfDisplay.push_back(row); // rows without a value come last
    // Builds the inverse: for four rows and the order {2, 0, 1, 3} it becomes {1, 2, 0, 3}, as row
    // 0 stands at place 1 and row 2 at place 0.
    order.displayOfRow.resize(order.rowOfDisplay.size());
    for (size_t place = 0; place < order.rowOfDisplay.size(); ++place)
        order.displayOfRow[static_cast<size_t>(order.rowOfDisplay[place])] = static_cast<int32_t>(place);
    // Must come before the next line, which moves the order away.
    ReorderRows(order.rowOfDisplay);
    SetSortOrder(std::move(order));
    Invalidate();
}

void C_Gui_DBSKonfigBoxTable::SortAgain()
{
    const int32_t sorted = GetHeader().sortEntry;
    // The marker of the sorted column is the direction it was sorted by, so the same order is
    // built again from the new values.
    if (const C_Gui_TabHeaderInfo* entry = GetHeader().GetEntry(sorted))
        SortByColumn(sorted, entry->sortMarker);
}

void C_Gui_DBSKonfigBoxTable::EndOrder()
{
    // Without an order nothing is touched, and mbMoved keeps its value.
    if (GetHeader().sortEntry < 0)
        return;
    mbMoved = false;
    ClearSort();
}

// A column keeps its direction while another column is sorted, or none.
void C_Gui_DBSKonfigBoxTable::TurnOrder(int32_t gridColumn)
{
    // Only an ascending column turns to descending; a first click on one that was not sorted yet
    // sorts it ascending.
    if (const C_Gui_TabHeaderInfo* entry = GetHeader().GetEntry(gridColumn))
        SortByColumn(gridColumn, entry->sortMarker == kAscending ? kDescending : kAscending);
}

void C_Gui_DBSKonfigBoxTable::SelectRowQuiet(int32_t row)
{
    const int32_t place = RowToDisplay(row);
    const auto [column, former] = GetSelection().GetPlace();
    // Leaves early if the row is both selected and current, so repeated calls at the end of
    // exchanges change nothing.
    if (IsRowSelected(place) && former == place)
        return;
    // While an editor is open, or if the row does not exist, the current cell stays where it is
    // and just the selection changes.
    const bool stays = GetEdit().GetWindow() || !IsRow(place);
    GetSelection().Clear();
    GetSelection().Select(place);
    // The whole list starts at the column of choices; the folding roles hide that one and start at
    // the values.
    const int32_t first = mRole == Role::Whole ? kChoices : kFirstValues;
    if (stays)
        GetSelection().SetCurrent(column, former, {.makeVisible = false, .select = false});
    else
        GetSelection().SetCurrent(std::min(std::max(column, first), GetColumnCount() - 1), place, {.select = false});
}

void C_Gui_DBSKonfigBoxTable::SelectMarkedRow(int32_t row)
{
    const auto [column, place] = GetSelection().GetPlace();
    const int32_t marked = RowToDisplay(row);
    // The current cell follows the mark unless the user has moved it away. If row 2 is marked but
    // the arrow keys have led to row 5, row 2 becomes selected and the current cell stays in row
    // 5.
    if (!mbMoved || column < 0 || place == marked) {
        mbMoved = false;
        return SelectRowQuiet(row);
    }
    GetSelection().Clear();
    GetSelection().Select(marked);
    GetSelection().SetCurrent(column, place, {.makeVisible = false, .select = false});
}

// --- What the user does ---------------------------------------------------------------------------------------------

void C_Gui_DBSKonfigBoxTable::ReportOnce(int32_t column, int32_t row, bool chosen)
{
    // The exchange stands last, so a click outside the cells does not use up the one report of
    // this action. The flag is cleared by the next key, mouse press or context menu.
    if (column <= 0 || row < 0 || std::exchange(mbReported, true))
        return;
    // Stores the row in the server's numbering, so a held-back step still means the same option if
    // the list is sorted meanwhile.
    const S_Step step{column, DisplayToRow(row), chosen};
    // A click into an amount that can be edited waits, and is reported when its value is applied.
    // reportsAmountsAtOnce turns the waiting off.
    if (!reportsAmountsAtOnce && IsOpenAmount(column, row))
        mWaitingClick = step;
    else
        Report(step);
}

void C_Gui_DBSKonfigBoxTable::Report(const S_Step& step)
{
    // Stored before the box is told, so that the handlers compare later clicks and keys with this
    // one.
    mReportedClick = step;
    mWaitingClick.reset();
    mBox->OnCellClick(*this, mReportedClick.column, mReportedClick.row, mReportedClick.chosen);
}

void C_Gui_DBSKonfigBoxTable::ReportWaitingClick(int32_t column, int32_t row)
{
    // Reports only if the finished cell is the one that was clicked. A copy is passed, because
    // Report resets mWaitingClick while it still holds a reference to its argument.
    if (mWaitingClick && mWaitingClick->column == column && mWaitingClick->row == DisplayToRow(row))
        Report(S_Step(*mWaitingClick));
}

bool C_Gui_DBSKonfigBoxTable::IsOpenAmount(int32_t column, int32_t row) const
{
    // Amounts can be edited only in the whole list, so other roles have no click that waits.
    C_Gui_TabField* const cell = mRole == Role::Whole ? GetField(column, row) : nullptr;
    return AsCurrencyCell(cell) && !cell->GetStamp()->IsCellReadOnly(cell);
}

bool C_Gui_DBSKonfigBoxTable::IsMark(int32_t column) const
{
    return GetColumn(column) && GetColumn(column)->GetStamp().IsCheckBox();
}

bool C_Gui_DBSKonfigBoxTable::ChangesWithSpace(int32_t column, int32_t row) const
{
    C_Gui_TabField* const cell = IsMark(column) ? GetField(column, row) : nullptr;
    const C_Fe__KBColumnData* element = FindColumn(column);
    // A radio button that is already set is not changed by the space key, unlike a check box.
    // OnCellKeyDown then reports the key as a choice.
    const bool isChosen = cell && element && element->GetKind().isChoice && C_Gui_TabStampCheckBox::GetState(*cell);
    return cell && !isChosen && !cell->GetStamp()->IsCellReadOnly(cell);
}

bool C_Gui_DBSKonfigBoxTable::IsValueRow(int32_t row) const
{
    // `row` must not be negative: columns without a value answer -1 and would match it.
    for (int32_t i = kFirstValues; i < GetColumnCount(); ++i) {
        if (const C_Fe__KBColumnData* column = FindColumn(i); column && mBox->GetValueRow(*column) == row)
            return true;
    }
    return false;
}

// A second click on a chosen value is for typing, not for choosing.
bool C_Gui_DBSKonfigBoxTable::IsChosenValue(const CPoint& point) const
{
    const int32_t place = RowFromY(point.y);
    // True if the last report chose a row by one of its value columns and the press falls on a
    // value in that same, still selected row. OnLButtonDown then counts the press as reported
    // already.
    return mReportedClick.chosen && mReportedClick.column >= kFirstValues && ColumnFromPoint(point) >= kFirstValues &&
           IsRowSelected(place) && DisplayToRow(place) == mReportedClick.row && IsValueRow(mReportedClick.row);
}

void C_Gui_DBSKonfigBoxTable::OnSetFocus(CWnd* former)
{
    // Notes where the mouse rests, so that OnMouseMove does not take the first message after the
    // focus change for a movement.
    GetCursorPos(&mLastMouse);
    C_Gui_Table::OnSetFocus(former);
    mBox->OnGridFocused();
}

void C_Gui_DBSKonfigBoxTable::OnKillFocus(CWnd* next)
{
    C_Gui_Table::OnKillFocus(next);
    mBox->OnGridLeft();
}

void C_Gui_DBSKonfigBoxTable::OnCellEditEnded(int32_t column, int32_t row, bool applied, HWND)
{
    // A cancelled edit does not report the click that opened it.
    if (applied)
        ReportWaitingClick(column, row);
    mBox->OnGridLeft(); // the editor may have had the focus, not the grid
}

void C_Gui_DBSKonfigBoxTable::OnLButtonDown(UINT flags, CPoint point)
{
    // Both flags must be settled before the base class handles the press, as the handlers called
    // from there read them.
    mbReported = mRole == Role::Whole && GetDataRect().PtInRect(point) && IsChosenValue(point);
    mbMoved |= GetDataRect().PtInRect(point) != FALSE;
    // The symbols explain the options even if the user may not choose one.
    if (mRole != Role::List && !IsActive(point) && !IsBusy() && GetDataRect().PtInRect(point) &&
        ColumnFromPoint(point) == kSymbols)
        ReportOnce(kSymbols, RowFromY(point.y), true);
    C_Gui_Table::OnLButtonDown(flags, point);
}

// A list takes a row when the button comes up over it.
void C_Gui_DBSKonfigBoxTable::OnLButtonUp(UINT flags, CPoint point)
{
    C_Gui_Table::OnLButtonUp(flags, point);
    if (mRole == Role::List && GetDataRect().PtInRect(point))
        ReportOnce(ColumnFromPoint(point), RowFromY(point.y), true);
}

void C_Gui_DBSKonfigBoxTable::OnMouseMove(UINT flags, CPoint point)
{
    C_Gui_Table::OnMouseMove(flags, point);
    CPoint mouse;
    GetCursorPos(&mouse);
    const int32_t row = RowFromY(point.y);
    // Windows also sends this message when the mouse has not moved, for instance when a window
    // opens below it. Without the comparison such a message would undo a selection made by keys.
    // The exchange stands first, so the position is kept up to date in each role.
    if (std::exchange(mLastMouse, mouse) == mouse || mRole != Role::List || !GetDataRect().PtInRect(point) ||
        !IsRow(row) || IsRowSelected(row))
        return;
    // Hovering only moves the selection; the server hears of the row when the button comes up.
    GetSelection().Clear();
    GetSelection().Select(row);
    GetSelection().SetCurrent(kFirstValues, row, {.makeVisible = false, .select = false});
}

void C_Gui_DBSKonfigBoxTable::OnCellClick(int32_t column, int32_t row, const CPoint&)
{
    // The list that folds out reports in OnLButtonUp instead.
    if (mRole != Role::List)
        ReportOnce(column, row, true);
}

// The server must hear of the choice before it hears of the mark.
void C_Gui_DBSKonfigBoxTable::OnCellValueChanged(int32_t column, int32_t row)
{
    if (IsMark(column))
        ReportOnce(column, row, true);
    // The waiting click on an amount goes out before its new value, so the server knows the row
    // first.
    ReportWaitingClick(column, row);
    mBox->OnCellEditDone(*this, column, DisplayToRow(row));
}

void C_Gui_DBSKonfigBoxTable::OnDoubleClick(int32_t column, int32_t row, const CPoint& point)
{
    mBox->OnCellDoubleClick(column, DisplayToRow(row), point);
}

void C_Gui_DBSKonfigBoxTable::OnContextMenu(int32_t column, int32_t row, const CPoint& point)
{
    // Reports the row as a move, not as a choice, before the menu is requested, so the server can
    // relate the menu to that row.
    mbReported = false;
    mbMoved = true;
    if (mRole == Role::Whole)
        ReportOnce(column, row, false);
    CPoint onScreen = point;
    ClientToScreen(&onScreen);
    mBox->RequestContextMenu(onScreen);
}

void C_Gui_DBSKonfigBoxTable::OnHeaderClick(int32_t column, int32_t, const CPoint&, int32_t)
{
    mBox->OnHeaderClick(column);
}

int32_t C_Gui_DBSKonfigBoxTable::FindReachedRow() const
{
    // mReached is the last place reached by a key or by typing. Once the mouse has selected
    // another row it no longer counts, and the answer is -1.
    return IsRowSelected(mReached) ? DisplayToRow(mReached) : -1;
}

void C_Gui_DBSKonfigBoxTable::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    // A new key may report again. This comes before the base class, whose handling can already
    // lead to a report.
    mbReported = false;
    // The key codes from VK_PRIOR to VK_DOWN are contiguous: page up and down, end, home and the
    // four arrows.
    mbMoved |= key >= VK_PRIOR && key <= VK_DOWN;
    C_Gui_Table::OnKeyDown(key, repeat, flags);
    // Read after the base class has moved the current cell, otherwise it would be the row that was
    // left.
    if (mRole == Role::List && key >= VK_PRIOR && key <= VK_DOWN)
        mReached = GetSelection().GetPlace().row;
    if (mRole == Role::List && key == VK_F1)
        mBox->OnHelpKey();
}

// The list opens below the single row of a folded box, also while that row is edited.
void C_Gui_DBSKonfigBoxTable::MoveByKey(UINT key)
{
    // The list is asked to open only for the down key in the single row; if it does not open, the
    // key moves as usual.
    if (mRole != Role::ChosenRow || key != VK_DOWN || !mBox->OpenDropDown())
        C_Gui_Table::MoveByKey(key);
}

// Typing finds an option, whatever kind of column has the names.
void C_Gui_DBSKonfigBoxTable::OnChar(UINT character, UINT repeat, UINT flags)
{
    const S_GridPlace former = GetSelection().GetPlace();
    // A space is not used for the search and takes the usual path, as does any character while
    // there is no current column.
    if (mRole == Role::List && character > VK_SPACE && former.column >= 0) {
        GetTypeAhead().OnChar(former.column, static_cast<char16_t>(character));
        mReached = GetSelection().GetPlace().row;
    } else
        C_Gui_Table::OnChar(character, repeat, flags);
    const auto [column, row] = GetSelection().GetPlace();
    // Typing in the whole list can lead to another row, which is then reported as a move.
    if (mRole == Role::Whole && column >= 0 && row != former.row)
        ReportOnce(column, row, false);
}

void C_Gui_DBSKonfigBoxTable::OnCellKeyDown(int32_t column, int32_t row, UINT key)
{
    const bool chooses = key == VK_RETURN || key == VK_SPACE;
    // Tab on a check box does not count as a step, so it causes no report.
    const bool isStep = (key >= VK_PRIOR && key <= VK_DOWN) || (key == VK_TAB && !IsMark(column));
    // A step back to the cell that was reported last is not reported again.
    const bool moves =
        isStep && mRole == Role::Whole && (column != mReportedClick.column || DisplayToRow(row) != mReportedClick.row);
    const C_Gui_TabField* cell = GetField(column, row);
    // Enter and space do nothing on a first value that cannot be changed, except in the list that
    // folds out, where they choose the row.
    if (chooses && mRole != Role::List && column == kFirstValues && cell && cell->Has(C_Gui_TabField::kReadOnly))
        return;
    // The report is left to OnCellValueChanged, which sends the choice ahead of the mark.
    if (key == VK_SPACE && ChangesWithSpace(column, row)) // the character that follows changes the mark
        return;
    if (chooses)
        platform::UseKey();
    // Enter or space chooses the row up to the first value column; further to the right it is
    // reported as a move. Steps onto the symbols are not reported.
    if (chooses || (moves && column > kSymbols))
        ReportOnce(column, row, chooses && column <= kFirstValues);
}

// The options of a read-only box can still be sorted, so its header stays active.
bool C_Gui_DBSKonfigBoxTable::IsActive(const CPoint& point) const
{
    return options.isInteractive && (mRole == Role::List || !IsElementReadOnly() || point.y < GetDataRect().top);
}

// --- What the grid asks ---------------------------------------------------------------------------------------------

const C_Client__Element* C_Gui_DBSKonfigBoxTable::GetGridElement() const
{
    // Can be asked before SetBox has run, and then answers null.
    return mBox ? &mBox->GetBoxElement() : nullptr;
}

HFONT C_Gui_DBSKonfigBoxTable::GetFont(uint16_t fontId) const
{
    return C_Gui_Table::GetFont(fontId == kNoTableFont ? mBox->GetBoxElement().GetStyleId() : fontId);
}

uint16_t C_Gui_DBSKonfigBoxTable::GetColumnFormatId(int32_t column) const
{
    constexpr uint16_t kUsual = 0xFFFF;
    const C_Fe__KBColumnData* element = FindColumn(column);
    const uint16_t format = element ? element->GetFormatId() : kUsual;
    // A column with the client's own country follows its box.
    return &GetCountryEntry(format) == &GetCountryEntry(kUsual) ? mBox->GetBoxElement().GetFormatId() : format;
}

// A number without a format has the usual one.
C_Format C_Gui_DBSKonfigBoxTable::MakeNumberFormat(int32_t formatRef, uint16_t formatId) const
{
    // A negative reference becomes 0, so a cell with -1 is shown in the same format as one with 0.
    return C_ElementGrid::MakeNumberFormat(std::max(formatRef, 0), formatId);
}

} // namespace client
