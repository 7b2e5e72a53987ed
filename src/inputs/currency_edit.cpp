#include "inputs/currency_edit.h"

namespace client {

namespace {

constexpr uint32_t kValueGroup = 0x10000;
constexpr uint32_t kFormatGroup = 0x20000;
constexpr uint32_t kFocusColourGroup = 0x40000;
constexpr uint32_t kPlaceholderGroup = 0x80000;

} // namespace

void C_Feme_CurrencyEdit::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    if (groups == kAllGroups)
        ReadInsets(reader, 768);
    if (groups & kValueGroup)
        reader.ReadDouble(mServerValue);
    if (groups & kPlaceholderGroup && protocol >= 534)
        reader.ReadMultiStringU(mPlaceholder);
    if (groups & kFormatGroup)
        reader.ReadInt32(mFormatRef);
    if (groups & kFocusColourGroup && protocol >= 510) {
        reader.ReadUInt32(mFocusFore);
        reader.ReadUInt32(mFocusBack);
    }
}

} // namespace client
