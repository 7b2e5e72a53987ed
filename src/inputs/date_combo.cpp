#include "inputs/date_combo.h"

#include "forms/recorded_step.h"

#include "graphics/drawing/fonts.h"

#include <algorithm>

namespace client {

namespace {

constexpr uint32_t kDateComboValue = 0x10000;
constexpr uint32_t kDateComboFormat = 0x20000;
constexpr uint32_t kDateComboFocusColour = 0x80000;
constexpr uint32_t kDateComboButtonImage = 0x100000;

} // namespace

void C_Feme_DateCombobox::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    if (groups == kAllGroups)
        ReadSizes(reader);
    if (groups & kDateComboFormat) {
        reader.ReadInt32(mFormatRef);
        mEdit.TakeFormat(mFormatRef);
    }
    double value = mLastValue;
    mUnsentChoice.Read(value, groups, kDateComboValue, [&reader](double& sent) { reader.ReadDouble(sent); });
    if (groups & kDateComboValue)
        mCurrentIndex = -1;
    if (groups & kDateComboFocusColour && protocol >= since::kDateFocusColours)
        ReadFocusColours(reader);
    if (groups & kDateComboButtonImage && protocol >= since::kButtonPictures)
        ReadButtonImage(reader);
    if (!ReadNumberList(mItems, reader, groups) && groups & kDateComboValue) {
        ShowValue(value);
        const double known = std::exchange(mLastValue, GetValue()); // as it would be sent: it does not count as changed
        if (!EqualDoubleOrBothNaN(mLastValue, known))
            mEnteredValue = mLastValue;
    }
}

void C_Feme_DateCombobox::ApplyStyles(uint32_t oldAttributes)
{
    C_Feme_BaseCombobox::ApplyStyles(oldAttributes);
    mEdit.ShowUpDown(IsEditable());
}

CRect C_Feme_DateCombobox::PlaceEdit(const CRect& room) const
{
    CRect place = room;
    ApplyInsets(place);
    const int32_t free = std::max(place.Height() - GetFontHeight(C_Client__Element::GetFont()) - 1, 0);
    if (GetVerticalPlacement() != C_Gui_EditLineBase::kTop)
        place.top += GetVerticalPlacement() == C_Gui_EditLineBase::kCentre ? free / 2 : free;
    return place;
}

double C_Feme_DateCombobox::GetValue() const
{
    const C_DateTime value = mEdit.GetValue();
    return value.IsValid() ? value.ToDouble(false) : kNoNumber;
}

void C_Feme_DateCombobox::ShowValue(double value)
{
    mEdit.SetValue(C_DateTime::FromDouble(value));
}

C_StringU C_Feme_DateCombobox::GetItemText(int32_t index) const
{
    const C_DateTime date = C_DateTime::FromDouble(mItems.GetItem(index));
    if (date.IsEmpty())
        return mItems.GetEmptyText();
    return date.Format(&GetController()->GetCountryEntry(GetFormatId()), mEdit.GetPattern()).GetU();
}

void C_Feme_DateCombobox::ApplySelection(int32_t index)
{
    ShowValue(mItems.GetItem(index));
    mLastValue = mEnteredValue = GetValue();
}

int32_t C_Feme_DateCombobox::FindCurrentItem() const
{
    for (int32_t i = 0; mCurrentIndex < 0 && i < GetItemCount(); ++i) {
        if (C_DateTime::FromDouble(mItems.GetItem(i)) == mEdit.GetValue())
            return i;
    }
    return mCurrentIndex;
}

C_StringU C_Feme_DateCombobox::GetValueText() const
{
    const C_DateTime value = C_DateTime::FromDouble(mLastValue);
    return value.IsValid() ? FormatDateTimeForRecording(value).ToStringU() : C_StringU();
}

bool C_Feme_DateCombobox::WriteChangedValue(C_Buffer& buffer, bool)
{
    const double value = GetValue();
    mEdit.ForgetTyping();
    if (!GetController()->GetConnection().GetRules().mbInPassing)
        mEnteredValue = value;
    if (!IsValueChanged())
        return false;
    WriteUpdateElementRecord(buffer);
    buffer.WriteDouble(value);
    mLastValue = value;
    GetController()->RecordNumber(buffer, *this, value);
    return true;
}

void C_Feme_DateCombobox::ShowActionValue(const C_StringU& text)
{
    ShowValue(ParseRecordedDouble(text));
    mLastValue = kNoNumber; // so that any date counts as changed and is sent
}

bool C_Feme_DateCombobox::SaveRestoreValue(bool restore, S_UnsentValue& value)
{
    return (restore || IsValueChanged() || mEdit.IsTyped()) &&
           mEdit.SaveRestoreValue(C_DateTime::FromDouble(mLastValue), restore, value);
}

bool C_Feme_DateCombobox::HandleCharacter(UINT character)
{
    constexpr UINT kCtrlZ = 26;
    if (C_Feme_BaseCombobox::HandleCharacter(character))
        return true;
    if (character == kCtrlZ && IsEditable()) {
        mEdit.DropTyping();
        ShowValue(mEnteredValue);
    }
    return character < u' ';
}

bool C_Feme_DateCombobox::HandleClick()
{
    if (IsListOnly())
        OpenDropDown(true);
    return IsListOnly();
}

} // namespace client
