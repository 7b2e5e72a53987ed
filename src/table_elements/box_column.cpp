#include "table_elements/box_column.h"

#include "forms/form.h"

#include "platform/system/system_values.h"

namespace client {

C_Fe__KBColumnData::C_Fe__KBColumnData(C_Buffer& reader, C_Client__Form* form)
    : C_Client__Element(reader, form, true)
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
}

C_Client__Element* C_Feme_DBSKonfigBoxColumn::Create(C_Buffer& reader, C_Client__Form* form)
{
    auto* column = new C_Feme_DBSKonfigBoxColumn(reader, form);
    column->ReadRecord(reader, kAllGroups);
    return column;
}

uint32_t C_Fe__KBColumnData::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        ReadRecord(reader, groups);
    return groups;
}

void C_Fe__KBColumnData::ReadRecord(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    if (groups == kAllGroups) {
        reader.ReadInt32(mKind);
        mbFitsContent = reader.ReadBoolOr(false);
        mbSharesWidth = reader.ReadBoolOr(false);
        if (protocol >= 205) {
            reader.ReadInt32(mColours[0]);
            reader.ReadInt32(mColours[1]);
        }
        if (protocol >= 223)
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
    if (groups & kValueGroup)
        ReadValues(reader);
}

// Dates and numbers with arrows were whole numbers once.
C_Fe__KBColumnData::Store C_Fe__KBColumnData::GetStore() const
{
    switch (mKind) {
    case kCheckBoxes:
    case kTexts:
    case kTexts2:
    case kLabels:
    case kFramedTexts:
    case kRadioButtons: return Store::Texts;
    case kNumberChoices:
    case kNumberCombos:
    case kNumbers:
    case kAmounts: return Store::Numbers;
    case kDates: return GetProtocol() >= 222 ? Store::Numbers : Store::Integers;
    case kSpinNumbers: return GetProtocol() >= 212 ? Store::Numbers : Store::Integers;
    case kSymbols: return Store::Integers;
    default: return Store::None;
    }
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
        mTexts.ReadNested(reader);
    if (store == Store::Numbers) {
        mNumbers.ReadNested(reader);
        reader.ReadInt16Or(0); // used by nobody
    }
    mFormats.ReadNested(reader);
    if (store == Store::Numbers && GetProtocol() >= 213)
        mTexts.ReadNested(reader); // that show the numbers
}

} // namespace client
