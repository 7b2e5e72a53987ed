#include "table_elements/box_data.h"

#include "table_elements/box_column.h"

#include "base/input_state.h"

#include "platform/system/system_values.h"

namespace client {

C_Fe__KBTableData::C_Fe__KBTableData(C_Buffer& reader, C_Client__Form* form)
    : C_StandInContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
{
}

uint32_t C_Fe__KBTableData::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        ReadGroups(reader, groups);
    return groups;
}

void C_Fe__KBTableData::ReadValueRow(C_Buffer& reader)
{
    mValueRow = reader.ReadInt32Or(-1);
    if (mValueRow >= 0)
        mValueColumn = reader.ReadInt32Or(-1);
}

void C_Fe__KBTableData::ReadCreationFields(C_Buffer& reader)
{
    constexpr int32_t kSince[] = {0, 0, 0, 0, 533, 533, 769, 909};
    constexpr int32_t kPlace[] = {0, 1, 2, 3, 5, 6, 7, 4};
    for (int i = 0; i < 8; ++i) {
        if (GetProtocol() >= kSince[i])
            reader.ReadInt32(mColours[kPlace[i]]);
    }
    reader.ReadInt32(mColumnCount);
    reader.ReadInt32(mRowCount);
    mSelectedRow = reader.ReadInt32Or(-1);
    mbShowsHeader = reader.ReadBoolOr(false);
    ReadValueRow(reader);
    reader.ReadInt32(mSortColumn);
    reader.ReadInt32(mSortDirection);
    reader.ReadMultiStringU(mText);
    reader.ReadInt32(mDropDownRows);
    mbOption = reader.ReadBoolOr(false);
}

void C_Fe__KBTableData::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    if (groups == kAllGroups)
        return ReadCreationFields(reader);
    if (groups & kColumnCountGroup)
        reader.ReadInt32(mColumnCount);
    if (groups & kRowCountGroup)
        reader.ReadInt32(mRowCount);
    if (groups & kSelectedRowGroup)
        reader.ReadInt32(mSelectedRow);
    if (groups & kSortGroup) {
        reader.ReadInt32(mSortColumn);
        reader.ReadInt32(mSortDirection);
    }
    if (groups & kHeaderGroup)
        mbShowsHeader = reader.ReadBoolOr(false);
    if (groups & kValueRowGroup)
        ReadValueRow(reader);
}

// --- Events ---------------------------------------------------------------------------------------------------------

int32_t C_Fe__KBTableData::FindMarkedRow() const
{
    for (const C_Client__Element* child : GetChildren()) {
        const auto* column = dynamic_cast<const C_Fe__KBColumnData*>(child);
        if (!column || column->GetKind() != C_Fe__KBColumnData::kRadioButtons || !column->IsVisible())
            continue;
        for (int32_t row = 0; row < column->CountRows(); ++row) {
            if (column->IsMarked(row))
                return row;
        }
        return -1;
    }
    return -1;
}

bool C_Fe__KBTableData::SendSelectionChanged(int32_t gridColumn, int32_t row, bool selected)
{
    constexpr int32_t kFocusCause = 10;
    if (gridColumn <= 0)
        return false;
    mSelectedRow = selected ? row : -1;
    mSelectedColumn = selected ? gridColumn - 1 : -1;
    C_Buffer* event = GetController()->GetConnection().GetComBuffer(true, -1);
    if (!event)
        return false;
    GetForm()->SendFocusChange(*event, kFocusCause);
    WriteEventHead(*event, COM_KonfigBox_SelectionChanged);
    if (GetProtocol() >= 515)
        event->WriteInt32(GetInputState());
    event->WriteInt32(mSelectedRow);
    event->WriteInt32(mSelectedColumn);
    return event->WriteBoolByte(mbSelectedByClick);
}

bool C_Fe__KBTableData::RequestExplanation(int32_t gridColumn, int32_t row)
{
    constexpr int32_t kSymbols = 1;
    C_Buffer* event = gridColumn == kSymbols && row >= 0 ? BeginEvent(COM_EXP_RequestErklaerung) : nullptr;
    return event && event->WriteInt32(row);
}

} // namespace client
