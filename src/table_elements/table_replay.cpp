#include "table_elements/table_replay.h"

#include "forms/element_queries.h"
#include "table/button_stamps.h"
#include "table/inspection.h"
#include "table/tree_stamp.h"
#include "table_elements/column_element.h"
#include "table_elements/grid_services.h"
#include "table_elements/table.h"
#include "widgets/item_lists.h"

#include "base/process/input_state.h"
#include "base/text/number_texts.h"

namespace client {

// --- Steps ----------------------------------------------------------------------------------------------------------

void C_TableReplay::TakeFocusFor(const C_Client__Element& column)
{
    const auto* pressed = dynamic_cast<const C_TableColumnElement*>(&column);
    const int32_t pressedColumn = pressed && pressed->GetTable() == &mTable ? pressed->GetGridIndex() : -1;
    mTable.TakeFocusAt(pressedColumn);
    // If the server has selected a row, the recorded click may have gone into that row: then only the change of the
    // focus was recorded. So the cell there becomes current.
    if (const auto rows = mTable.GetSelection().GetRows();
        pressedColumn > 0 && rows.size() == 1 && !mTable.GetSelection().GetCurrent()) {
        mTable.GetSelection().SetCurrent(pressedColumn, rows.front(), {.makeVisible = false, .select = false});
        mAssumedCellStep = GetRecorderShare().stepCount;
    }
}

void C_TableReplay::RepeatCaptionClick(const S_ShortcutEntry& entry)
{
    // The click that was assumed for the focus was really this one on the caption, so no cell is current.
    const bool isAssumed = std::exchange(mAssumedCellStep, -1) == GetRecorderShare().stepCount;
    if (const C_Gui_TabField* cell = mTable.GetSelection().GetCurrent(); cell && isAssumed)
        mTable.GetSelection().ForgetCell(*cell);
    const auto* target = dynamic_cast<C_TableColumnElement*>(mTable.GetController()->FindElement(entry.targetId));
    const bool isRightClick = entry.inputState & kRightButtonDown;
    const int32_t reason = entry.GetNumber(1);
    const int32_t part = ChooseFirst({{reason == kCaptionImageClicked, 1}, {isRightClick, -1}},
                                     (reason - kOtherSelection) / kForEachPart);
    if (entry.targetId == -1 && reason == kWithoutCell) { // the click was beside everything, where no cell is current
        mTable.GetChoice().isDirty = true;
        return RepeatSelection(kWithoutCell);
    }
    if (entry.targetId == -1) // the click was on the row numbers
        mTable.OnHeaderClick(0, 0, {}, part);
    else if (target && target->GetTable() == &mTable)
        mTable.OnHeaderClick(target->GetGridIndex(), 0, {}, part);
    else
        return entry.ReportMissingRow();
    if (!isRightClick) // as after each release of the left button over the captions
        mTable.OnHeaderChanged({.areWidthsNew = true, .byUser = true});
}

int32_t C_TableReplay::FindRowOf(const S_ShortcutEntry& entry, int32_t column)
{
    const int32_t place = FindRecordedRow(mTable, entry, column);
    if (place >= 0)
        mFoundRows[entry.GetNumber(0)] = mTable.DisplayToRow(place);
    return place;
}

// The element of the step is a column; its first parameter is a row.
bool C_TableReplay::SelectCell(const S_ShortcutEntry& entry)
{
    const auto* target = dynamic_cast<C_TableColumnElement*>(mTable.GetController()->FindElement(entry.targetId));
    const int32_t column = target && target->GetTable() == &mTable ? target->GetGridIndex() : 1;
    if (entry.GetNumber(1) != kWithoutCell) // otherwise the table or one of its cells has the focus already
        TakeFocusFor(target ? *target : static_cast<const C_Client__Element&>(mTable));
    if (entry.GetNumber(0) < 0) {
        RepeatCaptionClick(entry);
        return false;
    }
    const int32_t place = FindRowOf(entry, column);
    if (place < 0) {
        if (entry.narrowText.IsEmpty())
            mTable.GetSelection().Clear();
        return false;
    }
    const C_Gui_TabField* cell = mTable.GetField(column, place);
    mTable.GetSelection().Press(column, place, {.makeVisible = !cell || !cell->HasEmbeddedElements()});
    mTable.GetSelection().Release(column, place);
    mTable.GetChoice().isDirty = true;
    return true;
}

void C_TableReplay::RepeatSelection(int32_t reason)
{
    const auto [column, row] = mTable.GetSelection().GetPlace();
    if (reason == kWithoutCell)
        mTable.GetChoice().FireSelectionEvents(-1, -1);
    else if (reason == kSpaceOnNode && column >= 0)
        mTable.OnTreeSpaceKey(column, row);
    else if (column >= 0)
        mTable.GetChoice().FireSelectionEvents(column, row, {.reason = reason});
}

// The editor has closed when the focus moved on, so only the event is repeated, which says where the focus went and
// why. The texts of the step are those of the row to which it went.
void C_TableReplay::RepeatEndOfEdit(const S_ShortcutEntry& entry)
{
    constexpr int32_t kCancelled = 0x1, kChanged = 0x2;
    C_TableEvents::S_EndOfEdit edit{.nextElementId = entry.GetNumber(0)};
    const int32_t flags = entry.GetNumber(1);
    edit.isCancelled = flags & kCancelled;
    edit.isChanged = flags & kChanged;
    const C_StringA cells = entry.parameters.GetCount() > 3 ? entry.parameters[3].ToStringA() : C_StringA();
    std::sscanf(cells.GetText(), "%d*%d*%d*%d", &edit.cell.column, &edit.cell.row, &edit.next.column, &edit.next.row);
    const auto currentRow = [this](int32_t recorded) {
        const auto found = mFoundRows.find(recorded);
        return found == mFoundRows.end() ? recorded : found->second;
    };
    const int32_t likely = mTable.RowToDisplay(currentRow(edit.next.row));
    edit.cell.row = currentRow(edit.cell.row);
    edit.next.row = entry.narrowText.IsEmpty()
                        ? currentRow(edit.next.row)
                        : mTable.DisplayToRow(FindRowByValues(mTable, entry.narrowText, -1, {}, nullptr, likely));
    mTable.GetEvents().SendCellEditEnded(edit);
}

void C_TableReplay::RepeatColumnMove(const S_ShortcutEntry& entry)
{
    const auto* element = dynamic_cast<C_TableColumnElement*>(mTable.GetController()->FindElement(entry.targetId));
    const int32_t from = element && element->GetTable() == &mTable ? element->GetGridIndex() : -1;
    const int32_t to = entry.GetNumber(0) + 1;
    if (from > 0 && to > 0 && to < mTable.GetColumnCount() && to != from)
        mTable.GetHeader().MoveEntry(from, to);
    mTable.UpdateLayout(true);
    // As after a release of the mouse button over the captions.
    mTable.OnHeaderChanged({.areWidthsNew = true, .byUser = true});
}

// If the cell is the current one, a step before has chosen it, and the server has heard of that.
void C_TableReplay::RepeatToggle(int32_t column, int32_t row)
{
    if (mTable.GetSelection().IsCurrent(column, row)) {
        mTable.GetColumnElement(column)->SendCellValue(row);
    } else {
        mTable.GetSelection().Clear();
        mTable.GetSelection().SetCurrent(column, row, {.makeVisible = false});
        mTable.OnCellValueChanged(column, row);
    }
    mTable.OnCellToggled(column, row);
}

// The click has also selected the row, but that is a step of its own.
void C_TableReplay::RepeatGroupToggle(const S_ShortcutEntry& entry)
{
    const auto* column = dynamic_cast<C_TableColumnElement*>(mTable.GetController()->FindElement(entry.targetId));
    const int32_t gridColumn = column && column->GetTable() == &mTable ? column->GetGridIndex() : -1;
    if (C_Gui_TabField* cell = mTable.GetField(gridColumn, FindRowOf(entry, gridColumn)))
        cell->GetStamp()->ToggleGroup(*cell);
    else
        entry.ReportMissingRow();
}

bool C_TableReplay::Run(const S_ShortcutEntry& entry)
{
    const auto getCell = [this] { return mTable.GetSelection().GetCurrent(); };
    switch (entry.action) {
    case ShortcutAction::ChooseCell:
        if (SelectCell(entry))
            RepeatSelection(entry.GetNumber(1));
        return true;
    case ShortcutAction::DoubleClick:
        if (entry.GetNumber(1) < 0)
            mTable.GetEvents().SendDoubleClick(mTable.ToServerCell(-1, -1), {});
        else if (const C_Gui_TabField* cell = getCell())
            mTable.GetEvents().SendDoubleClick(mTable.ToServerCell(cell->GetColumn(), cell->GetRow()),
                                               {entry.GetNumber(0), entry.GetNumber(1)});
        else
            entry.ReportMissingRow();
        return true;
    case ShortcutAction::LayOutHeader:
    case ShortcutAction::LayOutHeaderQuietly:
        TakeFocusForAction(mTable);
        mTable.GetHeader().SetLayoutString(entry.text);
        mTable.UpdateLayout(true);
        mTable.OnHeaderChanged(
            {.areWidthsNew = true, .byUser = true, .wasResizing = entry.action == ShortcutAction::LayOutHeader});
        if (entry.action == ShortcutAction::LayOutHeaderQuietly)
            mTable.GetEvents().RecordHeader(mTable.GetHeader().GetLayoutString(), false);
        return true;
    case ShortcutAction::MoveColumn: RepeatColumnMove(entry); return true;
    case ShortcutAction::LeaveCell: RepeatEndOfEdit(entry); return true;
    case ShortcutAction::ToggleGroup: RepeatGroupToggle(entry); return true;
    default: return false;
    }
}

// Repeats a recorded step: a value for a cell, or a choice from the list of the current one.
bool C_TableColumnElement::RunShortcutAction(const S_ShortcutEntry& entry)
{
    const bool enters = entry.action == ShortcutAction::SetValue;
    if (!mColumn || (!enters && entry.action != ShortcutAction::ChooseInCell))
        return false;
    TakeFocusForAction(*this);
    auto [column, place] = mTable->GetSelection().GetPlace();
    if (!enters) {
        const C_Gui_TabStampWithButton* stamp = mColumn->GetStamp().AsButtonStamp();
        int32_t item = stamp ? FindRecordedItem(entry.text, stamp->entries.GetCount(),
                                                [&](int32_t i) { return stamp->entries[i]; })
                             : -1;
        // The entry is given by its row and its place in the list.
        if (entry.text.IsEmpty() && entry.parameters.GetCount() > 1) {
            item = entry.GetNumber(1);
            if (column != mColumn->GetIndex()) // otherwise a step before has chosen the cell, wherever its row is now
                place = mTable->RowToDisplay(entry.GetNumber(0));
        }
        if (stamp && item >= 0 && item < stamp->entries.GetCount() && mTable->IsRow(place))
            mTable->OnEditorValueChosen(mColumn->GetIndex(), place, item, stamp->entries[item]);
        else
            entry.ReportMissingRow();
        return true;
    }
    if (entry.parameters.GetCount() > 0)
        place = mTable->GetReplay().FindRowOf(entry, mColumn->GetIndex());
    if (C_Gui_TabField* cell = mColumn->GetField(place)) {
        EnterRecordedValue(*cell, entry.text, mKind->values == CellValues::TextsWithMarks);
        mTable->GetEdit().RefreshEditor();
        mbRepeatsTyping = entry.flags & kTypedValue;
        if (mKind->values == CellValues::Checks)
            mTable->GetReplay().RepeatToggle(mColumn->GetIndex(), place);
        else
            mTable->OnCellValueChanged(mColumn->GetIndex(), place);
        mbRepeatsTyping = false;
    }
    return true;
}

// --- Queries of the server and of tests -----------------------------------------------------------------------------

// Whoever asks takes the answer apart, so the separators must stay as they are.
C_StringU C_TableReplay::QueryTableProperty(TableProperty property) const
{
    C_StringU text;
    const auto add = [&](int32_t number) {
        text.AppendText(text.IsEmpty() ? u"" : u";");
        text.AppendFormat(u"%i", number);
    };
    const auto describePlace = [&](CRect rect) {
        mTable.ClientToScreen(&rect);
        return FormatSizeText(rect);
    };
    const C_Gui_TabStampTree* tree = mTable.GetTreeStamp();
    switch (property) {
    case TableProperty::ColumnIds:
        for (int32_t i = 0; i < mTable.GetColumnCount(); ++i)
            add(mTable.GetColumn(i)->GetTag());
        break;
    case TableProperty::ColumnWidths:
        for (int32_t i = 0; i < mTable.GetColumnCount(); ++i) {
            const int32_t width = mTable.GetHeader().GetEntry(i)->isHidden ? 0 : mTable.GetColumnWidth(i);
            add(width > 0 && i > 0 && mTable.options.hasColumnLines ? width + 1 : width);
        }
        break;
    case TableProperty::Heights:
        add(mTable.GetHeader().GetHeight());
        for (int32_t row = 0; row < mTable.GetRowCount(); ++row)
            add(mTable.GetRow(row)->GetHeight() + mTable.GetLineHeight());
        break;
    case TableProperty::RowPlaces:
        for (int32_t row = 0; row < mTable.GetRowCount(); ++row) {
            text.AppendText(row > 0 ? u"^" : u"");
            const int32_t top = mTable.GetRowScreenPosition(row);
            if (tree)
                text.Append(describePlace(tree->FindParts(row).button));
            else if (top >= 0)
                text.Append(describePlace({mTable.GetDataRect().left, top, mTable.GetDataRect().right,
                                           top + mTable.GetRow(row)->GetHeight()}));
        }
        break;
    case TableProperty::NodeImagePlaces:
    case TableProperty::NodeImageNames: {
        const bool wantsNames = property == TableProperty::NodeImageNames;
        text = wantsNames ? u"~~" : u"";
        for (int32_t row = 0; tree && row < mTable.GetRowCount(); ++row) {
            const C_Gui_TabStampTree::S_NodeParts parts = tree->FindParts(row);
            text.AppendText(row > 0 || wantsNames ? u"^" : u"");
            for (size_t i = 0; i < std::size(parts.images); ++i) {
                text.AppendText(i > 0 ? u"~" : u"");
                text.Append(wantsNames ? C_MultiString(mTable.GetGraphicName(parts.imageIds[i])).GetU()
                                       : describePlace(parts.images[i]));
            }
        }
        break;
    }
    case TableProperty::NodeStates:
        for (int32_t row = 0; tree && row < mTable.GetRowCount(); ++row) {
            const C_Gui_TabFieldTableTreeNode* node = tree->GetNode(row);
            text.AppendText(row > 0 ? u"^" : u"");
            if (node && node->HasButton())
                text.AppendText(node->isExpanded ? u"O" : u"C");
        }
        break;
    case TableProperty::ScrollPosition:
        text.Format(u"%d;%d", mTable.GetHeader().GetScrollX(),
                    mTable.GetPositions().GetPosition(std::max(mTable.GetScroll().GetTopRow(), 0)) +
                        mTable.GetScroll().GetTopRowOffset());
        break;
    case TableProperty::RowPositions:
        add(-1);
        for (int32_t row = 0; row < mTable.GetRowCount(); ++row)
            add(tree && tree->GetNode(row) ? tree->GetNode(row)->GetDepth() : mTable.GetRowScreenPosition(row));
        break;
    }
    return text;
}

C_StringU C_TableReplay::QueryByAttributes(const C_StringPairList& attributes) const
{
    const auto number = [&](const char16_t* name) { return ParseInt(attributes.GetValue(name).GetView(), -1); };
    const C_StringU texts = GetCellTexts(mTable, number(u"data-qtdcol"), number(u"data-qtdrow"));
    return texts.IsEmpty() ? mTable.C_Client__Element::GetText() : texts;
}

void C_TableColumnElement::WriteXmlContent(C_XmlString& xml) const
{
    constexpr uint32_t kSecondImages = 0x40000000;
    if (mColumn)
        WriteColumnContent(*mTable, mColumn->GetIndex(), mColumnType, mTable->GetSelection().GetRows(),
                           mAttributeWord & kSecondImages, xml);
}

C_Client__Element* C_TableReplay::GetCellElement(int32_t columnId, int32_t row, const C_StringA& rowTexts) const
{
    auto [gridColumn, place] = mTable.GetSelection().GetPlace();
    if (row >= 0) {
        gridColumn = -1;
        for (const C_TableColumnElement* column : mTable.GetColumnElements()) {
            if (column->GetId() == columnId)
                gridColumn = column->GetGridIndex();
        }
        place = mTable.RowToDisplay(row);
        if (!rowTexts.IsEmpty())
            place = FindRowByValues(mTable, rowTexts, -1, {}, nullptr, place);
    }
    const C_Gui_TabField* cell = mTable.GetField(gridColumn, place);
    return cell ? mTable.GetController()->FindElement(cell->GetStateElementId()) : nullptr;
}

} // namespace client
