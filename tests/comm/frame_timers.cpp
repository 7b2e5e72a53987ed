// The timers of the main frame, and what the user sees while the client waits.
#include "comm/testing/frame.h"

#include "platform/system/clock.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

using namespace client;

namespace {

// Runs the timers of the main frame and the client's waiting display on a test stage, where
// Screen().Wait lets time pass. The client records the calls that the frame makes to it: expired
// server timers become lines of text, ticks and polls become numbers. Its switches for being busy
// and for asking the user are set by the tests and steer what the frame and the wait do next. The
// stage is set up before the client in each test.
class TimerClient : public TestClient
{
public:
    void OnServerTimer(int32_t id, const C_StringU& name, const S_TimerMemory& memory) override
    {
        C_StringA line;
        line.Format("%d %s %d %d %d", id, name.ToStringA().GetText(), memory.firstStart, memory.retries,
                    memory.repeats ? 1 : 0);
        mReports.emplace_back(line.GetText());
    }
    void OnFrameTick() override
    {
        ++mTicks;
        mFrame.IMF_OnTimer(I_MainFrame::kBusyTimer); // as if a handler had pumped messages
    }
    bool NeedsFrameTick() const override { return mbBusy; }
    bool IsSpecialDialogShown() const override { return mbAsks; }
    // Polling goes on for four calls and ends with the fifth. The count is kept, so a second
    // StartPolling ends after one call, the sixth.
    bool PollMPFProcessState() override { return ++mPolls < 5; }

    std::vector<std::string> mReports;
    int32_t mTicks = 0;
    int32_t mPolls = 0;
    bool mbBusy = false;
    bool mbAsks = false;
};

} // namespace

TEST(FrameTimers, ServerTimersExpireOnce)
{
    TestStage stage;
    TimerClient client;
    TestFrame& frame = client.mFrame;
    frame.SetServerTimer(500, 7, u"first", {.firstStart = 1, .retries = 2});
    frame.SetServerTimer(200, 7, u"second", {.firstStart = 3, .retries = 4, .repeats = true});
    frame.SetServerTimer(300, 8, u"forgotten", {.firstStart = 5, .retries = 6});
    EXPECT_EQ(frame.SetServerTimer(100, -4095, u"a heartbeat?"), 0u);
    // After 250 the timer of 200 has expired, while the one of 300 is still running when
    // ResetTables forgets its name and memory. It expires all the same and reports an empty name
    // and default values: 8, nothing, 0, 0 and 1. The first timer does not report, because the
    // second took over its id 7.
    Screen().Wait(250);
    frame.ResetTables();
    Screen().Wait(1000);
    EXPECT_EQ(client.mReports, (std::vector<std::string>{"7 second 3 4 1", "8  0 0 1"}));
}

TEST(FrameTimers, TheBusyTimerStopsWhenItIsNotNeeded)
{
    TestStage stage;
    TimerClient client;
    Screen().Wait(10000);
    EXPECT_EQ(client.mTicks, 0);
    client.mFrame.KeepTicking();
    // A tick comes every 100 milliseconds. While the client is not busy they end after ten, so ten
    // seconds bring 10 and not 100; while it is busy, three seconds bring 30 more, 40 in all.
    Screen().Wait(10000);
    EXPECT_EQ(client.mTicks, 10);
    client.mbBusy = true;
    client.mFrame.KeepTicking();
    Screen().Wait(3000);
    EXPECT_EQ(client.mTicks, 40);
}

TEST(FrameTimers, PollWhileThereAreProcesses)
{
    TestStage stage;
    TimerClient client;
    for (const int32_t polls : {5, 6}) {
        client.mFrame.StartPolling();
        Screen().Wait(5000);
        EXPECT_EQ(client.mPolls, polls);
    }
}

class PaintedWindow : public CWnd
{
public:
    explicit PaintedWindow(HWND parent = 0)
    {
        CreateEx(0, nullptr, u"", (parent ? WS_CHILD : WS_POPUP) | WS_VISIBLE, 0, 0, 50, 50, parent, 0);
    }
    ~PaintedWindow() override { DestroyWindow(); }
    int32_t mPaints = 0;

protected:
    void OnPaint() override
    {
        ++mPaints;
        // Without this the window would stay marked as unpainted and get further paint messages,
        // which would spoil the count.
        ValidateRect(nullptr);
    }
};

TEST(FrameTimers, RegisteredWindowsArePaintedWithEachTick)
{
    TestStage stage;
    TimerClient client;
    PaintedWindow window;
    const auto countPaints = [&](DWORD milliseconds) {
        window.mPaints = 0;
        Screen().Wait(milliseconds);
        return window.mPaints;
    };
    Screen().Run();
    EXPECT_EQ(countPaints(5000), 0);
    client.mFrame.RegisterWindow(window.m_hWnd);
    // Registering twice must not paint twice: 5000 milliseconds have 50 ticks, and 50 paints are
    // expected.
    client.mFrame.RegisterWindow(window.m_hWnd);
    EXPECT_EQ(countPaints(5000), 50);
    {
        PaintedWindow inner(window.m_hWnd);
        client.mFrame.RepaintRegisteredWindows();
        Screen().Wait(500);
        EXPECT_EQ(inner.mPaints, 1) << "it was due, and is not painted again with the others";
    }
    ShowWindow(window.m_hWnd, SW_HIDE);
    EXPECT_EQ(countPaints(500), 0);
    ShowWindow(window.m_hWnd, SW_SHOW);
    client.mFrame.UnregisterWindow(window.m_hWnd);
    Screen().Run();
    EXPECT_EQ(countPaints(5000), 0);
}

TEST(Waiting, ShowsDotsAndReportsABreakdownOnce)
{
    TestStage stage;
    TimerClient client;
    EXPECT_EQ(client.GetWaitElapsed(), 0u);
    EXPECT_EQ(client.GetWorkingText(), u"");
    client.BeginWait();
    // The text is "working" and a blank, eight characters, with one to ten dots; the eleventh call
    // begins with one dot again.
    for (int32_t dots = 1; dots <= 10; ++dots)
        EXPECT_EQ(client.GetWorkingText().GetLength(), 8 + dots);
    EXPECT_EQ(client.GetWorkingText(), u"working .");

    stage.Clock().Advance(333);
    EXPECT_TRUE(client.IsCursorFree());
    stage.Clock().Advance(1);
    EXPECT_FALSE(client.IsCursorFree());
    EXPECT_TRUE(client.OnWaitTick(true));
    client.mbAsks = true;
    EXPECT_FALSE(client.OnWaitTick(true)) << "the user must see that he can answer";
    client.EndWait();

    client.SetFeState(TimerClient::kBroken);
    client.SetFeState(TimerClient::kBroken);
    Screen().Run();
    EXPECT_EQ(client.mFrame.mBreakdowns, 1);
}

TEST(Waiting, KeepsTheTimesOfTheFirstRoundTripUntilTheyAreSent)
{
    TestStage stage;
    TimerClient client;
    const auto exchange = [&] {
        client.BeginWait();
        stage.Clock().Advance(10);
        client.MarkCommTime();
        client.ArmCommTimes();
        client.EndWait();
    };
    const DWORD start = GetTickCount();
    // An exchange takes 10 milliseconds. The first starts at 0 and its times are kept, so those of
    // the second, at 10, are dropped. Once they are written, the third can be kept, which starts
    // at 20. With nothing left to send, -1 is written as the start.
    const auto sentStart = [&] {
        C_Buffer written;
        client.WriteCommTimes(written);
        C_Buffer reader = written;
        int64_t head;
        EXPECT_TRUE(reader.ReadInt64(head));
        EXPECT_EQ(reader.ReadInt16Or(0), 375);
        return static_cast<DWORD>(reader.ReadInt32Or(0)) - start;
    };
    exchange();
    exchange();
    EXPECT_EQ(sentStart(), 0u);
    exchange();
    EXPECT_EQ(sentStart(), 20u);
    EXPECT_EQ(sentStart(), DWORD(-1) - start);
}
