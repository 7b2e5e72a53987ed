// Reports once a minute how many bytes were transferred, as status texts.
#pragma once

#include "base/client.h"

#include "platform/system/clock.h"

namespace client {

class I_MainFrame;

class C_TrafficReport
{
public:
    struct S_Totals
    {
        int64_t received = 0; // in bytes
        int64_t sent = 0;
    };
    void ReportWhenDue(I_MainFrame& frame, const S_Totals& totals);

private:
    uint32_t mStart = GetTickCount();
    uint32_t mLastTime = mStart;
    S_Totals mLast;
};

} // namespace client
