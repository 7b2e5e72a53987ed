#include "table_elements/box_data.h"

#include "forms/form.h"
#include "table_elements/box_column.h"

#include "base/input_state.h"

namespace client {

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
        if (mElement.GetProtocol() >= kSince[i])
            reader.ReadInt32(mBoxColours[kPlace[i]]);
    }
    reader.ReadInt32(mBoxColumns);
    reader.ReadInt32(mBoxRows);
    mSelectedRow = reader.ReadInt32Or(-1);
    mbShowsHeader = reader.ReadBoolOr(false);
    ReadValueRow(reader);
    reader.ReadInt32(mSortColumn);
    reader.ReadInt32(mSortDirection);
    reader.ReadMultiStringU(mText);
    reader.ReadInt32(mDropDownRows);
    mbOption = reader.ReadBoolOr(false);
}

void C_Fe__KBTableData::ReadBoxRecord(C_Buffer& reader, uint32_t groups)
{
    if (groups == client::kAllGroups)
        return ReadCreationFields(reader);
    if (groups & kColumnCountGroup)
        reader.ReadInt32(mBoxColumns);
    if (groups & kRowCountGroup)
        reader.ReadInt32(mBoxRows);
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
    for (const C_Client__Element* child : mElement.GetChildren()) {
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
    C_Buffer* event = mElement.GetController()->GetConnection().GetComBuffer(true, -1);
    if (!event)
        return false;
    mElement.GetForm()->SendFocusChange(*event, kFocusCause);
    mElement.WriteEventHead(*event, COM_KonfigBox_SelectionChanged);
    if (mElement.GetProtocol() >= 515)
        event->WriteInt32(GetInputState());
    event->WriteInt32(mSelectedRow);
    event->WriteInt32(mSelectedColumn);
    return event->WriteBoolByte(mbSelectedByClick);
}

bool C_Fe__KBTableData::RequestExplanation(int32_t gridColumn, int32_t row)
{
    constexpr int32_t kSymbols = 1;
    C_Buffer* event = gridColumn == kSymbols && row >= 0 ? mElement.BeginEvent(COM_EXP_RequestErklaerung) : nullptr;
    return event && event->WriteInt32(row);
}

} // namespace client
