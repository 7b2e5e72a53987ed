#include "inputs/number_edit.h"

#include "forms/format_cache.h"

#include "base/number_texts.h"
#include "base/rounding.h"

namespace client {

namespace {

constexpr uint32_t kValueGroup = 0x10000;
constexpr uint32_t kFormatGroup = 0x20000;
constexpr uint32_t kPlaceholderGroup = 0x40000;
constexpr uint32_t kOverrideGroup = 0x80000;
constexpr uint32_t kFocusColourGroup = 0x100000;

} // namespace

C_Feme_NumFormatEdit::C_Feme_NumFormatEdit(C_Buffer& reader, C_Client__Form* form)
    : T_EditElement(reader, form)
{
    GetController()->RegisterFormatElement(this);
}

void C_Feme_NumFormatEdit::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    if (groups == kAllGroups && ReadInsets(reader, 768))
        UpdateFont();
    if (groups & kValueGroup)
        reader.ReadDouble(mServerValue);
    if (groups & kFormatGroup) {
        reader.ReadInt32(mFormatRef);
        ApplyFormat2();
    }
    if (groups & kPlaceholderGroup && protocol >= 258)
        ReadPlaceholder(reader);
    const bool wasOverridden = mbOverridden;
    if (groups & kOverrideGroup && protocol >= 507) {
        C_StringU text;
        reader.ReadMultiStringU(text);
        reader.ReadBool(mbOverridden);
        SetOverrideText(mbOverridden, text);
    }
    if (!mbOverridden && (wasOverridden || groups & (kValueGroup | kFormatGroup))) {
        mServerValue = RoundForDecimals(IsNumberFormat() ? GetFormat().GetDecimals() : -1, mServerValue);
        SetValue(mServerValue);
    }
    if (groups & (kValueGroup | kFormatGroup | kOverrideGroup))
        OnContentChanged();
    if (groups & kFocusColourGroup && protocol >= 510)
        ReadFocusColours(reader);
}

void C_Feme_NumFormatEdit::ApplyFormat2()
{
    SetFormat(GetController()->GetFormat(mFormatRef, GetFormatId()));
}

bool C_Feme_NumFormatEdit::WriteChangedValue(C_Buffer& buffer, bool)
{
    const double value = GetValue();
    if (mbOverridden || EqualDoubleOrBothNaN(value, mServerValue))
        return false;
    WriteUpdateElementRecord(buffer);
    buffer.WriteDouble(value);
    mServerValue = value;
    GetController()->RecordNumber(*this, value);
    OnContentChanged();
    return true;
}

void C_Feme_NumFormatEdit::ShowActionValue(const C_StringU& text)
{
    SetValue(text == u"NOVALUE" ? kNoNumber : ParseDoubleW(text.GetText()));
}

bool C_Feme_NumFormatEdit::SaveRestoreValue(bool restore, S_UnsentValue& value)
{
    if (restore) {
        SetValue(value.number);
        return true;
    }
    value.number = GetValue();
    SetValue(mServerValue);
    return !EqualDoubleOrBothNaN(value.number, mServerValue);
}

} // namespace client
