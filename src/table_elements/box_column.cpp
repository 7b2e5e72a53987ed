/*
 * Keeps the values of one column of a box and turns them into cells, sort orders and change
 * events. The full record names the kind, on which GetStore and thereby the reading, showing and
 * sending of values depend. Values lie in integers, numbers or texts, and a text may also stand in
 * place of a number. SendValueChanged writes an entered value to an event, keeps it here and notes
 * it in mEntered, from which ReadValues puts it back over older data. GetGrids links the column to
 * the windows that show it.
 */
#include "table_elements/box_column.h"

#include "forms/element_commands.h"
#include "forms/form.h"
#include "table/inspection.h"
#include "table_elements/grid_services.h"

#include "base/values/date.h"
#include "base/values/display_format.h"
#include "comm/commands.h"
#include "gui/number_text.h"

#include "platform/draw/text.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <numeric>

namespace client {

static constexpr uint32_t kValuesCentred = 0x40, kValuesAtTheRight = 0x80; // how values are aligned in their cells

static constexpr S_WidgetCommand kBoxColumnCommands[] = {
    Order<&C_Fe__KBColumnData::SetTextFormat>(16),
};

constinit const S_WidgetCommands C_Fe__KBColumnData::kCommands{kBoxColumnCommands};

C_Fe__KBColumnData::C_Fe__KBColumnData(C_Buffer& reader, C_Client__Form* form)
    : C_Client__Element(reader, form, true)
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
    GetController()->RegisterFormatElement(this);
}

void C_Feme_DBSKonfigBoxColumn::Complete(C_Buffer& reader)
{
    // The record is read before AddColumn, so that the box gets a column whose kind and values are
    // known. Queued commands run last, when SetTextFormat can already reach the grids.
    ReadRecord(reader, kAllGroups);
    mBox = dynamic_cast<C_Fe__KBTableData*>(GetParentElement());
    if (mBox)
        mBox->AddColumn(*this);
    ExecuteQueued();
}

C_Fe__KBColumnData::~C_Fe__KBColumnData()
{
    if (mBox && GetParentElement())
        mBox->RemoveColumn(*this);
}

bool C_Fe__KBColumnData::IsOwnWindow(HWND window) const
{
    return GetParentElement() && GetParentElement()->IsOwnWindow(window);
}

std::pair<int32_t, int32_t> C_Fe__KBColumnData::GetColumnRange() const
{
    const auto grids = GetGrids();
    if (grids.empty())
        return {};
    // The last grid is the one in which the user enters values. A column painted at 40 with a
    // width of 60 gives {40, 100}; one without a painted place starts at 0.
    const int32_t column = grids.back()->FindGridColumn(*this);
    const int32_t left = grids.back()->GetHeader().GetEntry(column)->paintedX.value_or(0);
    return {left, left + grids.back()->GetColumnWidth(column)};
}

int32_t C_Fe__KBColumnData::GetRowHeight() const
{
    const auto grids = GetGrids();
    return grids.empty() ? 0 : grids.back()->GetRowHeights().GetStandardHeight();
}

void C_Fe__KBColumnData::WriteElementInfo(C_Buffer& buffer)
{
    S_ServerRect rect = GetServerRect();
    // The right entry holds a width, not an edge. Only this copy gets the width that the grid uses
    // now; the stored rectangle keeps what the server asked for.
    if (const auto grids = GetGrids(); !grids.empty())
        rect.value[kRight] = grids.back()->GetColumnWidth(grids.back()->FindGridColumn(*this));
    WriteEventHead(buffer, COM_UpdateDelayedData);
    buffer.WriteInt32Array(rect.value, 4);
}

void C_Fe__KBColumnData::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__Element::ApplyStyles(oldAttributes);
    // An alignment set by SetTextFormat lasts until one of these two bits changes. Going from 0x40
    // to 0x80 gives 0xC0 and drops it; going from 0x40 to 0x41 gives 1, which is masked out, and
    // keeps it.
    if ((oldAttributes ^ mAttributeWord) & (kValuesCentred | kValuesAtTheRight))
        mTextFormat.reset();
    if (mBox)
        mBox->UpdateColumn(*this, 0);
}

uint32_t C_Fe__KBColumnData::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    // The base class has read its groups from the buffer by now, and the column's own groups
    // follow. Reading them in another order would take the wrong bytes.
    if (groups & kOwnGroups)
        ReadRecord(reader, groups);
    for (C_Gui_DBSKonfigBoxTable* grid : GetGrids()) {
        if (groups & kServerRectGroup)
            grid->GetColumn(grid->FindGridColumn(*this))->SetRequestedWidth(GetServerRect()[kRight]);
    }
    if (mBox)
        mBox->UpdateColumn(*this, groups);
    return groups;
}

void C_Fe__KBColumnData::ReadRecord(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    // These fields come only with the full record. One that the server's protocol does not have
    // yet must not be read, or all later reads would begin at the wrong byte.
    if (groups == kAllGroups) {
        reader.ReadInt32(mKindNumber);
        mKind = &FindBoxColumnKind(mKindNumber);
        mbSharesWidth = reader.ReadBoolOr(false);
        mbResizable = reader.ReadBoolOr(false);
        if (protocol >= since::kBoxColumnColours) {
            reader.ReadInt32(mColours[0]);
            reader.ReadInt32(mColours[1]);
        }
        if (protocol >= since::kColumnLooks)
            reader.ReadInt32(mColours[2]);
    }
    if (groups & kTitleGroup)
        reader.ReadMultiStringU(mTitle);
    if (groups & kEmptyTextGroup)
        reader.ReadMultiStringU(mEmptyText);
    if (groups & kPinnedRowGroup)
        reader.ReadInt32(mPinnedRow);
    if (groups & kSpinGroup) {
        reader.ReadInt32(mSpinMinimum);
        reader.ReadInt32(mSpinMaximum);
    }
    // GetStore, which decides how the values are read, needs mKind. A full record must therefore
    // have set it above before the values are reached.
    if (groups & kValueGroup)
        ReadValues(reader);
}

// Older servers send some of the numbers as integers.
C_Fe__KBColumnData::Store C_Fe__KBColumnData::GetStore() const
{
    // A kind of store Numbers whose numbersSince is 700 is read as Integers at protocol 699 and as
    // Numbers at 700. Other stores do not depend on the protocol.
    return mKind->store == Store::Numbers && GetProtocol() < mKind->numbersSince ? Store::Integers : mKind->store;
}

int32_t C_Fe__KBColumnData::CountRows() const
{
    switch (GetStore()) {
    case Store::Integers: return mIntegers.GetCount();
    case Store::Numbers: return mNumbers.GetCount();
    case Store::Texts: return mTexts.GetCount();
    default: return 0;
    }
}

void C_Fe__KBColumnData::ReadValues(C_Buffer& reader)
{
    const Store store = GetStore();
    if (store == Store::None)
        return;
    if (store == Store::Integers)
        mIntegers.ReadNested(reader);
    if (store == Store::Texts)
        mTexts.Read(reader);
    if (store == Store::Numbers) {
        mNumbers.ReadNested(reader);
        // It must be read all the same, because the formats begin right behind it.
        reader.ReadInt16Or(0); // this field is not used
    }
    mFormats.ReadNested(reader);
    if (store == Store::Numbers && GetProtocol() >= since::kTextsOfNumbers)
        mTexts.Read(reader); // texts shown in place of the numbers
    // Entries whose choice is no longer there go first, so that they cannot cover what the server
    // has just sent. Of the rest, a row beyond the new end is passed over but stays noted: with 3
    // rows, an entry for row 5 is not applied.
    std::erase_if(mEntered, [](const auto& entry) { return !entry.second.choice.IsThere(); });
    for (const auto& [row, entered] : mEntered) // the user's values are newer than those the server has sent
        if (row < CountRows())
            KeepValue(row, entered.text, entered.value);
}

// --- The grid -------------------------------------------------------------------------------------------------------

int32_t C_Fe__KBColumnData::GetCaptionAlignment() const
{
    constexpr uint32_t kCaptionLeft = 0x10000, kCaptionRight = 0x20000;
    return ChooseFirst<int32_t>({{HasStyle(kCaptionLeft), DT_LEFT}, {HasStyle(kCaptionRight), DT_RIGHT}}, DT_CENTER);
}

int32_t C_Fe__KBColumnData::GetCellAlignment(int32_t vertical) const
{
    // A format set by command replaces the whole result, also the vertical part that the caller
    // asks for.
    if (mTextFormat)
        return *mTextFormat;
    // If both bits are set, centring wins over the right side.
    const int32_t atOneSide = mAttributeWord & kValuesAtTheRight ? DT_RIGHT : DT_LEFT;
    return vertical | (mAttributeWord & kValuesCentred ? DT_CENTER : atOneSide);
}

bool C_Fe__KBColumnData::HasValue(int32_t row) const
{
    if (GetStore() == Store::Texts)
        return !mTexts.GetAt(row).IsEmpty();
    const double value = GetNumber(row);
    // A date may be a proper number and still name no valid day, so it is checked by conversion
    // and not just for NaN.
    return mKind->isDate ? C_DateTime::FromDouble(value).IsValid() : !std::isnan(value);
}

void C_Fe__KBColumnData::FillCell(C_Gui_TabField& cell, int32_t row, bool isValue) const
{
    using Kind = C_Gui_TabField::Kind;
    const double value = GetNumber(row);
    // Columns of texts never count as empty here; their text is taken as it is, even if it has no
    // characters.
    const bool isEmpty = GetStore() != Store::Texts && !HasValue(row);
    // This text stands in place of the value. A cell in which the user may enter one stays empty.
    const C_StringU inPlace = isValue ? C_StringU() : mEmptyText;
    const C_StringU text = isEmpty ? inPlace : mTexts.GetAt(row);
    using Frame = S_BoxColumnKind::Frame;
    const bool hasFrame = (mKind->frame == Frame::ByColour && GetFrameColor() != kDefaultColour) ||
                          (mKind->frame == Frame::ByAttribute && mAttributeWord & kColouredFrame);
    cell.SetFlag(C_Gui_TabField::kFramed, hasFrame);
    // The kind of the cell decides what it gets: a number or value cell needs the value itself,
    // and others only a text. The pinned row is marked in the default case alone.
    switch (cell.GetKind()) {
    case Kind::Plain: cell.SetText(text.IsEmpty() ? C_StringU(u"0") : text); return;
    case Kind::Number:
        AsNumberCell(&cell)->SetValue(value);
        cell.SetText(text);
        return;
    case Kind::Currency:
    case Kind::Date: AsValueCell(&cell)->SetValue(isEmpty ? kNoNumber : value); break;
    default: cell.SetText(GetDisplayText(row), row == mPinnedRow); return;
    }
    // Without a text of its own, the cell must drop the one it had, or the former value would
    // still be shown beside the new one.
    if (text.IsEmpty())
        cell.InvalidateText();
    else
        cell.SetText(text);
}

// --- The element ----------------------------------------------------------------------------------------------------

HWND C_Fe__KBColumnData::SetFocus(bool)
{
    return mBox ? mBox->FocusColumn(*this) : 0;
}

void C_Fe__KBColumnData::QueueRedraw()
{
    C_Client__Element::QueueRedraw();
    if (mBox)
        mBox->UpdateColumn(*this, 0);
}

bool C_Fe__KBColumnData::UpdateFont()
{
    for (C_Gui_DBSKonfigBoxTable* grid : GetGrids()) {
        grid->GetColumn(grid->FindGridColumn(*this))->GetStamp().fontId = GetStyleId();
        grid->UpdateLayout();
    }
    return true;
}

void C_Fe__KBColumnData::SetTextFormat(int32_t format)
{
    // Kept until the server changes the alignment bits; see ApplyStyles.
    mTextFormat = format;
    for (C_Gui_DBSKonfigBoxTable* grid : GetGrids())
        grid->UpdateBoxColumn(*this);
}

void C_Fe__KBColumnData::RefreshTexts()
{
    for (C_Gui_DBSKonfigBoxTable* grid : GetGrids()) {
        // The cells keep their formatted texts, so these must be dropped before the grid is drawn
        // again.
        if (C_Gui_TabColumn* column = grid->GetColumn(grid->FindGridColumn(*this)))
            column->ForgetFormattedTexts();
        grid->Invalidate();
    }
}

// Repeats a recorded step: enters the value of a cell, in the row that the step names, or else in the current one.
bool C_Fe__KBColumnData::RunShortcutAction(const S_ShortcutEntry& entry)
{
    const std::vector<C_Gui_DBSKonfigBoxTable*> grids = GetGrids();
    if (entry.action != ShortcutAction::SetValue || grids.empty())
        return false;
    TakeFocusForAction(*this);
    const bool folds = grids.size() > 1;
    C_Gui_DBSKonfigBoxTable& grid = *grids.back(); // in this one the user enters values
    int32_t place = grid.GetSelection().GetPlace().row;
    const int32_t column = grid.FindGridColumn(*this);
    // With several grids the place is always the first row of the last grid, whatever row was
    // recorded. With one grid, a step without parameters uses the current row.
    if (folds)
        place = 0;
    else if (entry.parameters.GetCount() > 0)
        place = FindRecordedRow(grid, entry, column);
    if (C_Gui_TabField* cell = grid.GetField(column, place)) {
        EnterRecordedValue(*cell, entry.text);
        grid.GetEdit().RefreshEditor();
        // SendValueChanged reads this flag when it records the step again, because a replayed
        // value may have no open editor. It must not outlast the call, or later choices would be
        // recorded as typed.
        mbRepeatsTyping = entry.flags & kTypedValue;
        mBox->OnCellEditDone(grid, column, grid.DisplayToRow(place));
        mbRepeatsTyping = false;
    }
    return true;
}

// The grids that have this column. There are none while the column is being created or deleted.
std::vector<C_Gui_DBSKonfigBoxTable*> C_Fe__KBColumnData::GetGrids() const
{
    std::vector<C_Gui_DBSKonfigBoxTable*> grids;
    // The order is that of the box: callers take the last grid for entering values and the first
    // for the rows that are written or recorded. Grid column 0 is not accepted as a match.
    if (mBox)
        std::ranges::copy_if(mBox->GetGrids(), std::back_inserter(grids),
                             [&](const auto* grid) { return grid->FindGridColumn(*this) > 0; });
    return grids;
}

void C_Fe__KBColumnData::WriteXmlContent(C_XmlString& xml) const
{
    constexpr uint32_t kSecondImages = 0x100000;
    const std::vector<C_Gui_DBSKonfigBoxTable*> grids = GetGrids();
    if (grids.empty())
        return;
    WriteColumnContent(*grids.front(), grids.front()->FindGridColumn(*this), mKindNumber, mBox->GetToldRows(),
                       mBox->GetBoxElement().GetStyle(false) & kSecondImages, xml);
}

// --- Order and events -----------------------------------------------------------------------------------------------

C_StringU C_Fe__KBColumnData::GetDisplayText(int32_t row) const
{
    // A text always goes before the number. In a column of texts an empty one is returned as it
    // is, and mEmptyText is used only for a number that is NaN.
    if (GetStore() == Store::Texts || !mTexts.GetAt(row).IsEmpty())
        return mTexts.GetAt(row);
    const double value = GetNumber(row);
    if (std::isnan(value))
        return mEmptyText;
    C_MultiString text;
    // A negative format in the row counts as 0, so that GetFormat is not asked with it.
    GetController()->GetFormat(std::max(mFormats.GetAt(row), 0), GetFormatId()).FormatValue(value, text);
    return text.GetU();
}

double C_Fe__KBColumnData::GetNumber(int32_t row) const
{
    return GetStore() == Store::Integers ? mIntegers.GetAt(row) : mNumbers.GetAt(row);
}

std::vector<int32_t> C_Fe__KBColumnData::BuildSortOrder(bool descending) const
{
    const int32_t count = CountRows();
    std::vector<int32_t> order(static_cast<size_t>(count));
    std::iota(order.begin(), order.end(), 0);
    // Kinds without sorting keep the order of the server, also when descending order is asked for.
    if (!mKind->isSorted)
        return order;
    // If a text stands for one of the numbers, all rows are sorted by their texts.
    bool byText = GetStore() == Store::Texts;
    // Dates are left out, so a column of dates is sorted by its values even if some rows have
    // texts.
    for (int32_t row = 0; row < count && !byText && !mKind->isDate; ++row)
        byText = !mTexts.GetAt(row).IsEmpty();
    const auto sortBy = [&](const auto& keys) {
        std::ranges::stable_sort(order, [&](int32_t a, int32_t b) {
            // The pinned row comes before all others whatever its key. Comparing it with itself
            // must give false, as the sort requires of its comparison.
            if (a == mPinnedRow || b == mPinnedRow)
                return a == mPinnedRow && b != mPinnedRow;
            return keys[static_cast<size_t>(a)] < keys[static_cast<size_t>(b)];
        });
    };
    if (byText) {
        std::vector<std::u16string> keys;
        // The keys are compared by character codes, so "10" stands before "9" and "B" before "a".
        for (int32_t row = 0; row < count; ++row)
            keys.emplace_back(GetDisplayText(row).GetView());
        sortBy(keys);
    } else {
        std::vector<double> keys;
        for (int32_t row = 0; row < count; ++row) {
            const double value = mKind->isDate ? C_DateTime::FromDouble(GetNumber(row)).ToDouble(true) : GetNumber(row);
            // NaN compares false with everything and would break the sort, so rows without a value
            // get the lowest key. The values 30, NaN, 10 give the order 1, 2, 0 without a pinned
            // row.
            keys.push_back(std::isnan(value) ? -HUGE_VAL : value);
        }
        sortBy(keys);
    }
    // Reversing moves the pinned row to the end and also turns round rows with equal keys. The
    // order 1, 2, 0 becomes 0, 2, 1.
    if (descending)
        std::ranges::reverse(order);
    return order;
}

// Keeps an entered value, because the server may never send it back. Marks are not kept: the server decides which row
// has one.
void C_Fe__KBColumnData::KeepValue(int32_t row, const C_StringU& text, double value)
{
    const Store store = GetStore();
    if (mKind->isChoice)
        return;
    // NaN has no integer form and converting it is undefined, so -1 is stored. A fraction is cut
    // off: 12.7 becomes 12.
    if (store == Store::Integers)
        mIntegers.SetAt(row, std::isnan(value) ? -1 : static_cast<int32_t>(value));
    else if (store == Store::Numbers)
        mNumbers.SetAt(row, value);
    // The text that stood for the old number has to go, since GetDisplayText would go on showing
    // it in place of the new one.
    if (store == Store::Texts || !mTexts.GetAt(row).IsEmpty())
        mTexts.SetAt(row, store == Store::Texts ? text : C_StringU());
}

bool C_Fe__KBColumnData::SendValueChanged(int32_t row, const C_StringU& text, double value)
{
    const Store store = GetStore();
    // Without an event nothing is kept or noted, and the caller learns it from the result.
    C_Buffer* event = store == Store::None ? nullptr : BeginEvent(COM_UpdateElement);
    if (!event)
        return false;
    event->WriteInt32(row);
    const auto whole = std::isnan(value) ? -1 : static_cast<int64_t>(value);
    // The width of the value depends on the store and the kind: integers go out with 64 bits, but
    // dates among them with 32.
    if (store == Store::Texts)
        event->WriteStringAutoU(text, true);
    else if (store == Store::Numbers)
        event->WriteDouble(value);
    else if (mKind->isDate)
        event->WriteInt32(static_cast<int32_t>(whole));
    else
        event->WriteInt64(whole);
    KeepValue(row, text, value);
    // A second entry in the same row uses the existing note again and overwrites its text and
    // value, so that ReadValues restores only the latest.
    S_Entered& entered = mEntered.try_emplace(row, S_Entered{C_UnsentChoice(*this)}).first->second;
    entered.text = text;
    entered.value = value;
    entered.choice.Note();
    const std::vector<C_Gui_DBSKonfigBoxTable*> grids = GetGrids();
    if (C_EventRecorder* recorder = GetController()->GetRecorder(); recorder && !grids.empty()) {
        const C_StringU recorded = store == Store::Texts ? text : FormatDoubleForRecording(value).ToStringU();
        const C_Gui_DBSKonfigBoxTable& list = *grids.front();
        // The step counts as typed if an editor is open in the last grid or a typed step is being
        // repeated. The text of the row comes from the first grid, which needs the displayed row.
        recorder->RecordYEvent(*event, *this, GetId(), row, grids.back()->GetEdit().GetWindow() || mbRepeatsTyping,
                               &recorded, GetRowText(list, list.RowToDisplay(row)));
    }
    return true;
}

} // namespace client
