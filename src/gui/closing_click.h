// Who presses the button of a list that has dropped down closes it by that: the same click must not open it again.
#pragma once

#include "base/client.h"

#include "platform/window/queue.h"

namespace client {

class C_ClosingClick
{
public:
    void Note() { mTime = GetTimeOfDeed(); }
    bool IsGoingOn() const;

private:
    static uint64_t GetTimeOfDeed(); // that is being handled, however long it took to get here

    uint64_t mTime = 0;
};

} // namespace client
