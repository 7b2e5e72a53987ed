#include "inputs/spin_control.h"

namespace client {

void C_Feme_Spincontrol::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kMinimumGroup = 0x10000, kMaximumGroup = 0x20000, kPositionGroup = 0x40000;
    if (groups & kMinimumGroup)
        reader.ReadInt32(mMinimum);
    if (groups & kMaximumGroup)
        reader.ReadInt32(mMaximum);
    if (groups & kPositionGroup)
        mLastPosition = reader.ReadInt32Or(-1);
}

} // namespace client
