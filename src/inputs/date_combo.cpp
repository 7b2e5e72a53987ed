#include "inputs/date_combo.h"

namespace client {

namespace {

constexpr uint32_t kValueGroup = 0x10000;
constexpr uint32_t kFormatGroup = 0x20000;
constexpr uint32_t kFocusColourGroup = 0x80000;
constexpr uint32_t kButtonImageGroup = 0x100000;

} // namespace

void C_Feme_DateCombobox::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    if (groups == kAllGroups)
        ReadSizes(reader);
    if (groups & kFormatGroup)
        reader.ReadInt32(mFormatRef);
    if (groups & kValueGroup && !reader.ReadDouble(mLastValue))
        mLastValue = kNoNumber;
    if (groups & kFocusColourGroup && protocol > 761)
        ReadFocusColours(reader);
    if (groups & kButtonImageGroup && protocol >= 860)
        ReadButtonImage(reader);
    mItems.ReadList(reader, groups);
}

} // namespace client
