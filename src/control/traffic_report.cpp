#include "control/traffic_report.h"

#include "base/text/strings.h"
#include "comm/main_frame.h"

namespace client {

void C_TrafficReport::ReportWhenDue(I_MainFrame& frame, const S_Totals& totals)
{
    constexpr uint32_t kPeriod = 60000;
    const uint32_t now = GetTickCount();
    if (now - mLastTime < kPeriod)
        return;
    const auto line = [&](const char* verb, int64_t total, int64_t former) {
        C_StringA text;
        text.Format("%lld Bytes %s in last %.3f seconds (total %lld Bytes in %.3f seconds)",
                    static_cast<long long>(total - former), verb, (now - mLastTime) / 1000.0,
                    static_cast<long long>(total), (now - mStart) / 1000.0);
        frame.SetStatusText(text.ToStringU());
    };
    frame.SetStatusText(u"Traffic-Report");
    line("received", totals.received, mLast.received);
    line("sent", totals.sent, mLast.sent);
    frame.SetStatusText(u"");
    mLast = totals;
    mLastTime = now;
}

} // namespace client
