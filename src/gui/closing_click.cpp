#include "gui/closing_click.h"

#include "platform/system/clock.h"

namespace client {

uint64_t C_ClosingClick::GetMessageTicks()
{
    return GetTickCount64() - static_cast<DWORD>(GetTickCount() - GetMessageTime());
}

// Clicks from before the list closed count, too: a wait for the server may have delayed both.
bool C_ClosingClick::IsGoingOn() const
{
    constexpr uint64_t kLongest = 200; // milliseconds
    return GetMessageTicks() < mTime + kLongest;
}

} // namespace client
