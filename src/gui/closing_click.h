// A click on the button of an open drop-down list closes the list. The same click must not open it again.
#pragma once

#include "base/client.h"

#include "platform/window/queue.h"

namespace client {

class C_ClosingClick
{
public:
    void Note() { mTime = GetMessageTicks(); }
    bool IsGoingOn() const;

private:
    static uint64_t
    GetMessageTicks(); // when the message that is being handled was sent, in the ticks of GetTickCount64

    uint64_t mTime = 0;
};

} // namespace client
