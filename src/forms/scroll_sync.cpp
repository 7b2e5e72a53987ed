#include "forms/scroll_sync.h"

#include "forms/form.h"

#include "comm/message_slice.h"

namespace client {

namespace {

C_Fe__ScrollSlave* FindSlave(const C_Client__Controller& controller, int32_t elementId)
{
    return dynamic_cast<C_Fe__ScrollSlave*>(controller.FindElement(elementId));
}

} // namespace

void C_Fe__ScrollSync::AddSlave(std::vector<int32_t>& slaves, const C_Client__Controller& controller, int32_t elementId)
{
    if (FindSlave(controller, elementId) && std::ranges::find(slaves, elementId) == slaves.end())
        slaves.push_back(elementId);
}

void C_Fe__ScrollSync::Post(UINT message, int32_t position, int32_t extra) const
{
    if (mbEnabled)
        PostMessage(GetSyncWindow(), message, static_cast<WPARAM>(position), extra);
}

bool C_Fe__ScrollSync::HandleSyncMessage(const C_Client__Controller& controller, UINT message, WPARAM wParam,
                                         LPARAM lParam) const
{
    if (message != kHorzScrolled && message != kVertScrolled)
        return false;
    const auto& slaves = message == kHorzScrolled ? mHorzSlaves : mVertSlaves;
    if (!mbEnabled || slaves.empty())
        return true;
    const auto follow =
        message == kHorzScrolled ? &C_Fe__ScrollSlave::FollowHorzScroll : &C_Fe__ScrollSlave::FollowVertScroll;
    for (const int32_t id : slaves) {
        if (C_Fe__ScrollSlave* slave = FindSlave(controller, id))
            (slave->*follow)(static_cast<int32_t>(wParam), static_cast<int32_t>(lParam));
    }
    PumpPaint();
    return true;
}

} // namespace client
