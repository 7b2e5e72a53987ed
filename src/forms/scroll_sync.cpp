#include "forms/scroll_sync.h"

#include "forms/form.h"

#include "comm/message_slice.h"

namespace client {

static C_Fe__ScrollSlave* FindSlave(const C_Client__Element& leader, int32_t elementId)
{
    return dynamic_cast<C_Fe__ScrollSlave*>(leader.GetController()->FindElement(elementId));
}

void C_Fe__ScrollSync::AddSlave(std::vector<int32_t>& slaves, int32_t elementId) const
{
    if (FindSlave(mLeader, elementId) && std::ranges::find(slaves, elementId) == slaves.end())
        slaves.push_back(elementId);
}

void C_Fe__ScrollSync::Post(UINT message, int32_t position, int32_t extra) const
{
    if (mbEnabled && mLeader.GetHwnd())
        PostMessage(mLeader.GetHwnd(), message, static_cast<WPARAM>(position), extra);
}

bool C_Fe__ScrollSync::HandleSyncMessage(UINT message, WPARAM wParam, LPARAM lParam) const
{
    if (message != kHorzScrolled && message != kVertScrolled)
        return false;
    const auto& slaves = message == kHorzScrolled ? mHorzSlaves : mVertSlaves;
    if (!mbEnabled || slaves.empty() || !mLeader.GetController())
        return true;
    const auto follow =
        message == kHorzScrolled ? &C_Fe__ScrollSlave::FollowHorzScroll : &C_Fe__ScrollSlave::FollowVertScroll;
    for (const int32_t id : slaves) {
        C_Fe__ScrollSlave* slave = FindSlave(mLeader, id);
        if (!slave)
            continue;
        // Two tables may follow each other, so a follower does not tell its own ones.
        const bool former = std::exchange(slave->GetScrollSync().mbEnabled, false);
        (slave->*follow)(static_cast<int32_t>(wParam), static_cast<int32_t>(lParam));
        slave->GetScrollSync().mbEnabled = former;
    }
    PumpPaint();
    return true;
}

} // namespace client
