#include "inputs/number_edit.h"

#include "forms/format_cache.h"

namespace client {

namespace {

constexpr uint32_t kNumberEditValue = 0x10000;
constexpr uint32_t kNumberEditFormat = 0x20000;
constexpr uint32_t kNumberEditPlaceholder = 0x40000;
constexpr uint32_t kOverrideGroup = 0x80000;
constexpr uint32_t kNumberEditFocusColour = 0x100000;

} // namespace

void C_Feme_NumFormatEdit::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    ReadValue(reader, groups, kNumberEditValue);
    if (groups & kNumberEditFormat) {
        reader.ReadInt32(mFormatRef);
        ApplyFormat2();
    }
    if (groups & kNumberEditPlaceholder && protocol >= since::kPlaceholders)
        ReadPlaceholder(reader);
    if (groups & kOverrideGroup && protocol >= since::kShownNumberTexts) {
        C_StringU text;
        bool isShown = false;
        reader.ReadMultiStringU(text);
        reader.ReadBool(isShown);
        SetOverrideText(isShown, text);
    }
    if (groups & (kNumberEditValue | kNumberEditFormat))
        ShowServerValue();
    if (groups & kNumberEditFocusColour && protocol >= since::kFocusColours)
        ReadFocusColours(reader);
}

void C_Feme_NumFormatEdit::ApplyFormat2()
{
    SetFormat(GetController()->GetFormat(mFormatRef, GetFormatId()));
}

} // namespace client
