// Decides when a list scrolls while something is dragged near its edge. It waits at first, because a user who drops
// there at once means the row that is visible.
#pragma once

#include "platform/system/clock.h"

namespace client {

class C_EdgeScroll
{
public:
    void Begin() { mNext = platform::GetTickCount64() + kPatience; } // call it when the drag arrives or leaves the edge
    bool IsDue(uint32_t pause)
    {
        const uint64_t now = platform::GetTickCount64();
        if (now < mNext)
            return false;
        mNext = now + pause;
        return true;
    }

private:
    static constexpr uint32_t kPatience = 300;

    uint64_t mNext = 0;
};

} // namespace client
