// When rows move under something that is dragged near an edge. Whoever lets go there at once means the row that he
// sees.
#pragma once

#include "platform/system/clock.h"

namespace client {

class C_EdgeScroll
{
public:
    void Begin() { mNext = platform::GetTickCount64() + kPatience; } // or the mouse is away from the edges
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
