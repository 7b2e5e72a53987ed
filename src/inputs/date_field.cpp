#include "inputs/date_field.h"

namespace client {

namespace {

constexpr uint32_t kValueGroup = 0x10000;
constexpr uint32_t kFormatGroup = 0x20000;

} // namespace

void C_Feme_Datum::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    if (groups == kAllGroups)
        ReadInsets(reader, 810);
    if (groups & kValueGroup) {
        mLastDate = reader.ReadInt32Or(-1);
        if (GetProtocol() > 221)
            reader.ReadInt32(mLastTime);
    }
    if (groups & kFormatGroup)
        reader.ReadInt32(mFormatRef);
}

} // namespace client
