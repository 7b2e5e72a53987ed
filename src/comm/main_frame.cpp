/*
 * Drives the client by window timers: heartbeats, delayed sends, repainting while something is
 * going on, polling of a process, and timers that the server asks for. IMF_OnTimer receives them
 * all and hands each to its handler, which works through mCommunicator. The busy timer is started
 * by KeepTicking and stops itself after a quiet while, whereas a server timer fires once and has
 * to be set again. Timers need a window, so AttachWindow comes before they are started.
 */
#include "comm/main_frame.h"

#include "comm/communicator.h"

#include "diagnostics/trace.h"

#include "platform/system/clock.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <algorithm>
#include <atomic>

namespace client {

namespace {

constexpr int32_t kBusyPeriod = 100;
// With kBusyPeriod this makes about one redraw a second. The same number of quiet ticks stops the
// busy timer.
constexpr int32_t kTicksPerRedraw = 10;
// Ten minutes in ms, compared with a difference of tick counts. That difference is unsigned and
// stays right when GetTickCount starts again at 0 after about 49.7 days.
constexpr uint32_t kHttpPatience = 600000;

// The frames of parallel processes get different periods, so that they don't all poll at the same time.
int32_t NextPollPeriod()
{
    static std::atomic<uint32_t> frames{0};
    // The first call gives 1 * 7 + 79 = 86, the sixth 121 and the seventh 79, which is the
    // shortest period.
    return static_cast<int32_t>(++frames % 7) * 7 + 79;
}

} // namespace

I_MainFrame::~I_MainFrame()
{
    AttachWindow(0, -1);
}

bool I_MainFrame::HasWindow() const
{
    return IsWindow(mWindow);
}

// A null window detaches the current one. The timers are stopped before mWindow is cleared,
// because KillTimer needs the handle they were set with.
void I_MainFrame::AttachWindow(HWND window, int32_t mpfProcess)
{
    if (window) {
        mWindow = window;
        mMpfProcess = mpfProcess;
    } else if (mWindow) {
        StopTimer(mBusy, kBusyTimer);
        StopTimer(mPoll, kPollTimer);
        mWindow = 0;
        mMpfProcess = -1;
    }
}

// --- Timers ---------------------------------------------------------------------------------------------------------

void I_MainFrame::StartTimer(bool& running, TimerId id, int32_t milliseconds)
{
    // Setting an id that is already running replaces that timer, so the heartbeat can be restarted
    // with a new interval. A negative time is raised to 0, as the cast would turn it into weeks.
    running = SetTimer(mWindow, id, static_cast<UINT>(std::max(milliseconds, 0)), nullptr) != 0;
}

void I_MainFrame::StopTimer(bool& running, TimerId id)
{
    if (std::exchange(running, false))
        KillTimer(mWindow, id);
}

void I_MainFrame::StartHeartbeatTimer()
{
    if (mCommunicator && !mCommunicator->mbCOMCloseReceived)
        StartTimer(mHeartbeat, kHeartbeatTimer, mCommunicator->GetHeartbeatInterval());
}

bool I_MainFrame::IMF_OnTimer(ULONG_PTR id)
{
    if (!mCommunicator)
        return true;
    // Server timers are numbered from kFirstServerTimer upwards, so that number plus 5 is server
    // timer 5. They are handled before the mbInTimer check and therefore also run while another
    // handler is busy.
    if (id >= kFirstServerTimer) {
        OnServerTimer(static_cast<int32_t>(id - kFirstServerTimer));
        return true;
    }
    // A handler that processes messages while it waits can be interrupted by further timers. Those
    // are dropped, not queued; a repeating timer simply comes again.
    if (mbInTimer)
        return true;
    mbInTimer = true;
    switch (id) {
    case kHeartbeatTimer: OnHeartbeatTimer(); break;
    case kDelayedSendTimer: OnDelayedSendTimer(); break;
    case kBusyTimer: OnBusyTimer(); break;
    case kPopupMenuTimer:
        // Killed first, because a window timer would otherwise go on firing.
        KillTimer(mWindow, kPopupMenuTimer);
        OnPopupMenuTimer();
        break;
    case kPollTimer: OnPollTimer(); break;
    default: break;
    }
    mbInTimer = false;
    return false;
}

// The number of the reason in the trace; 0: none.
int32_t I_MainFrame::WhyNoHeartbeat() const
{
    if (mBreakdownDialog)
        return 100;
    if (mCommunicator->IsDragDropPending())
        return 200;
    if (mDelayedSend)
        return 400;
    return mHeartbeat ? 0 : 300;
}

void I_MainFrame::OnHeartbeatTimer()
{
    S_TraceScope trace("I_MainFrame::IMF_OnTimer::IDT_HEARTBEAT_TIMER_ID");
    C_Client__Communicator& communicator = *mCommunicator;
    trace.exitCode = WhyNoHeartbeat();
    if (trace.exitCode)
        return;
    // Read once, so that BeginWait and EndWait get the same value even if the rules change during
    // the exchange.
    const bool noIndicator = communicator.GetRules().MustSendOOBAnswer();
    communicator.BeginWait(noIndicator, false);
    while (communicator.SendHeartbeat(false) && !communicator.mbCOMCloseReceived) {
    }
    communicator.EndWait(noIndicator);
    // A single request may have got lost at the redirector while the session lives on. When it carried events, only a
    // reconnect can repeat them.
    const bool mayRecover = communicator.HoldsSession() && !communicator.HasUnansweredPackage() &&
                            communicator.GetFeState() != C_Client__ComController::kConnected &&
                            GetTickCount() - communicator.GetLastRoundTrip() < kHttpPatience;
    if (mayRecover && !communicator.mbCOMCloseReceived)
        communicator.SetFeState(C_Client__ComController::kConnected);
}

void I_MainFrame::OnDelayedSendTimer()
{
    S_TraceScope trace("I_MainFrame::IMF_OnTimer::IDT_DELAYED_SCB_TIMER_ID");
    if (!mDelayedSend) {
        trace.exitCode = 100;
        return;
    }
    // The delay is over after one firing. DoSendComBuffer skips sending while mDelayedSend is set.
    StopDelayedSendTimer();
    mCommunicator->PostBufferMessage();
}

void I_MainFrame::RepaintRegisteredWindows()
{
    // The index is tested before it is lowered, so the loop also ends properly with an unsigned
    // type and an empty list.
    for (size_t i = mRegisteredWindows.size(); i-- > 0;) {
        const HWND window = mRegisteredWindows[i];
        if (IsWindowVisible(window))
            RedrawWindow(window, nullptr, 0, RDW_INVALIDATE | RDW_ERASE | RDW_NOCHILDREN);
    }
}

// Starts the count of quiet ticks again, so a running timer lasts at least ten more ticks.
void I_MainFrame::KeepTicking()
{
    mQuietTicks = 0;
    if (!mBusy && mWindow)
        StartTimer(mBusy, kBusyTimer, kBusyPeriod);
}

bool I_MainFrame::NeedsTicks() const
{
    return mCommunicator->IsWaiting() || mCommunicator->GetFeState() != C_Client__ComController::kConnected ||
           !mRegisteredWindows.empty() || mCommunicator->NeedsFrameTick();
}

void I_MainFrame::OnBusyTimer()
{
    if (mbInBusyTick)
        return;
    mbInBusyTick = true;
    ++mBusyTicks;
    RepaintRegisteredWindows();
    mCommunicator->OnFrameTick();
    if (mBusyTicks >= kTicksPerRedraw) {
        mBusyTicks = 0;
        if (mCommunicator->GetFeState() != C_Client__ComController::kConnected && !mbOffline)
            mCommunicator->RedrawAllForms();
        SetStatusText(mCommunicator->GetWorkingText());
    }
    // Only an unbroken row of ten quiet ticks stops the timer; one tick with work to do sets the
    // count back to 0.
    mQuietTicks = NeedsTicks() ? 0 : mQuietTicks + 1;
    if (mQuietTicks >= kTicksPerRedraw)
        StopTimer(mBusy, kBusyTimer);
    mbInBusyTick = false;
}

void I_MainFrame::StartPolling()
{
    if (!mPoll && mWindow)
        StartTimer(mPoll, kPollTimer, NextPollPeriod());
}

void I_MainFrame::OnPollTimer()
{
    if (!mCommunicator->PollMPFProcessState())
        StopTimer(mPoll, kPollTimer);
}

// --- Server timers --------------------------------------------------------------------------------------------------

ULONG_PTR I_MainFrame::SetServerTimer(int32_t period, int32_t id, const C_StringU& name, const S_TimerMemory& memory)
{
    // A negative id would give the number of one of the frame's own timers.
    if (id < 0)
        return 0;
    // `name` and `memory` may belong to the old description, so the new one is filled before that is deleted.
    auto description = std::make_unique<C_TimerDescription>(id);
    description->name = name;
    description->memory = memory;
    // A memory that already has a start time keeps it, so a timer that is set again still knows
    // when it first began.
    if (!memory.firstStart)
        description->memory.firstStart = static_cast<int32_t>(UnixTime());
    delete mTimers.TakeById(id);
    const ULONG_PTR timer = SetTimer(mWindow, kFirstServerTimer + static_cast<ULONG_PTR>(id),
                                     static_cast<UINT>(std::max(period, 0)), nullptr);
    // The table takes over the description only if the timer was really set. Otherwise it is
    // deleted here, and the caller gets 0.
    if (timer)
        mTimers.InsertSorted(description.release());
    return timer;
}

void I_MainFrame::OnServerTimer(int32_t id)
{
    // Makes the timer fire only once. If it can't be killed, it was stopped already and this is a
    // late message from the queue, which is ignored. Killing it and taking its description out
    // before the communicator is called lets that call set the same id anew.
    if (!KillTimer(mWindow, kFirstServerTimer + static_cast<ULONG_PTR>(id)))
        return;
    // A timer that fires after ResetTables has no description any more, but still reports its number.
    const std::unique_ptr<C_TimerDescription> known(mTimers.TakeById(id));
    C_TimerDescription unknown(id);
    unknown.memory.repeats = true;
    const C_TimerDescription& timer = known ? *known : unknown;
    if (!mCommunicator->mbCOMCloseReceived)
        mCommunicator->OnServerTimer(id, timer.name, timer.memory);
}

void I_MainFrame::ResetTables()
{
    mTimers.DeleteAll();
    mRegisteredWindows.clear();
}

// --- Sending --------------------------------------------------------------------------------------------------------

void I_MainFrame::DoSendComBuffer()
{
    if (!mCommunicator)
        return;
    S_TraceScope trace("I_MainFrame::DoSendComBuffer");
    trace.exitCode = mDelayedSend                                    ? 1
                     : mCommunicator->GetRules().MustSendOOBAnswer() ? 2
                     : mCommunicator->IsWaiting()                    ? 3
                                                                     : 0;
    // The trace code tells why nothing is sent: 1 for a delayed send, 2 for an answer the rules
    // demand, 3 for an exchange still running.
    if (trace.exitCode)
        return mCommunicator->SkipSend();
    mCommunicator->SendComBuffer();
    // Checked again because the member may have been cleared while the sending ran.
    if (!mCommunicator)
        return;
    SetStatusText(mCommunicator->GetWorkingText());
    mCommunicator->StartDelayedDrag();
}

// --- Windows and listeners ------------------------------------------------------------------------------------------

void I_MainFrame::RegisterWindow(HWND window)
{
    // A window is listed once, or it would be repainted twice in each tick. While the list has
    // entries, NeedsTicks keeps the busy timer alive, so windows have to be unregistered.
    if (!HasWindow() || std::ranges::find(mRegisteredWindows, window) != mRegisteredWindows.end())
        return;
    mRegisteredWindows.push_back(window);
    KeepTicking();
}

void I_MainFrame::UnregisterWindow(HWND window)
{
    if (HasWindow())
        std::erase(mRegisteredWindows, window);
}

void I_MainFrame::SetClientName(const C_StringU& name)
{
    mClientName = name.IsEmpty() ? C_StringU(u"Quarn.DeskFront") : name;
}

void I_MainFrame::EnterOfflineMode()
{
    // Keeps OnBusyTimer from redrawing the forms while there is no connection.
    mbOffline = true;
    SetStatusText(u"**** Offline Modus ****"); // this wording is fixed, in all languages
}

} // namespace client
