/*
 * Checks that the traffic report stays silent until a minute has passed and then writes its lines
 * to the status text of the frame, with the amounts since the last report and in total.
 */
#include "control/traffic_report.h"

#include "comm/main_frame.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

using namespace client;

TEST(TrafficReport, ComesOnceAMinute)
{
    struct Frame : I_MainFrame
    {
        void SetStatusText(const C_StringU& text) override { texts.push_back(text.ToStringA().GetText()); }
        std::vector<std::string> texts;
    };
    const TestStage stage;
    Frame frame;
    C_TrafficReport report;
    report.ReportWhenDue(frame, {100, 10});
    EXPECT_TRUE(frame.texts.empty());
    Screen().Wait(60000);
    report.ReportWhenDue(frame, {5000, 70});
    Screen().Wait(60000);
    // The second report tells 80 - 70 = 10 bytes sent since the first, and 80 over both minutes.
    report.ReportWhenDue(frame, {6000, 80});
    ASSERT_EQ(frame.texts.size(), 8U);
    EXPECT_EQ(frame.texts[0], "Traffic-Report");
    EXPECT_EQ(frame.texts[1], "5000 Bytes received in last 60.000 seconds (total 5000 Bytes in 60.000 seconds)");
    EXPECT_EQ(frame.texts[6], "10 Bytes sent in last 60.000 seconds (total 80 Bytes in 120.000 seconds)");
}
