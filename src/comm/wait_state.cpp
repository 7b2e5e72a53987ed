/*
 * Keeps the state of a wait for the server and decides what the mouse shows meanwhile. BeginWait
 * starts the clock, OnWaitTick sets the cursor once the wait has lasted 334 ms and redraws
 * suspended windows about once a second, and EndWait gives the cursor back. Beside this, the times
 * of a round trip are collected in mCurrent; when ArmCommTimes has released them, EndWait moves
 * them to mCompleted, and WriteCommTimes writes them out. Tick counts are subtracted unsigned, so
 * the differences stay right when the count wraps to 0.
 */
#include "comm/wait_state.h"

#include "comm/commands.h"
#include "comm/main_frame.h"
#include "comm/message_slice.h"
#include "comm/package_marks.h"

#include "base/process/post_message.h"

#include "platform/draw/bitmap.h"
#include "platform/system/clock.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <algorithm>

namespace client {

namespace {

constexpr uint32_t kIndicatorDelay = 334;
constexpr uint32_t kRedrawInterval = 1000;
constexpr uint32_t kCursorInterval = 50;

int32_t Now()
{
    return static_cast<int32_t>(GetTickCount());
}

// The cursor for a window during a wait.
HCURSOR CursorOver(HWND window, POINT point, bool isLetThrough)
{
    if (isLetThrough)
        return LoadCursor(0, IDC_ARROW);
    // Frames can still be moved during a wait, so their cursor is the arrow with the busy sign.
    const HWND root = GetAncestor(window, GA_ROOT);
    RECT frame;
    POINT client;
    const bool isFrame =
        GetAncestor(window, GA_PARENT) == root ||
        (window == root && GetWindowRect(root, &frame) && ClientToScreen(root, &client) && point.y < client.y);
    return LoadCursor(0, isFrame ? IDC_APPSTARTING : IDC_WAIT);
}

} // namespace

C_Client__ComController::C_Client__ComController(I_MainFrame* frame)
    : mMainFrame(frame)
    , mLastRoundTrip(GetTickCount())
{
}

void C_Client__ComController::BeginWait(bool noIndicator, bool wanted)
{
    ShowBusyBars();
    // A wait within a wait changes nothing, unless the user now causes one that a heartbeat began;
    // then the clock starts anew, so that the 334 ms count from his action.
    if (mbWaiting && (mbIndicatorWanted || !wanted))
        return;
    mbWaiting = true; // also when a heartbeat's wait turns into one that the user caused
    mbIndicatorWanted |= wanted;
    if (wanted && mMainFrame)
        mMainFrame->KeepTicking();
    mWaitStart = mLastRedraw = GetTickCount();
    if (!noIndicator && mbIndicatorWanted) {
        mCurrent.Clear();
        mCurrent.start = static_cast<int32_t>(mWaitStart);
    }
}

namespace {

// Has the window under the mouse set its own cursor again, even when the mouse does not move.
void RestoreCursor()
{
    POINT point;
    GetCursorPos(&point);
    const HWND window = WindowFromPoint(point);
    if (window && GetWindowThreadProcessId(window, nullptr) == GetCurrentThreadId())
        PostMessage(window, WM_SETCURSOR, window, MAKELPARAM(HTCLIENT, WM_MOUSEMOVE));
}

} // namespace

void C_Client__ComController::EndWait(bool noIndicator)
{
    if (std::exchange(mbTimingArmed, false) && !noIndicator) {
        mCurrent.end = Now();
        // mCompleted keeps the first round trip until WriteCommTimes has cleared it; those in
        // between are dropped.
        if (mCompleted.IsEmpty())
            mCompleted = mCurrent;
    }
    // Must come before the two flags are cleared: without them the wait counts as unseen and the
    // cursor would not be restored.
    OnAnswerShown();
    mbWaiting = false;
    if (miFeState == kConnected)
        mLastRoundTrip = GetTickCount();
    mbIndicatorWanted = false;
    mWorkingText.Clear();
}

void C_Client__ComController::OnAnswerShown()
{
    if (mbIndicatorWanted && GetWaitElapsed() >= kIndicatorDelay)
        RestoreCursor();
    mWaitStart = GetTickCount();
}

uint32_t C_Client__ComController::GetWaitElapsed() const
{
    return mbWaiting ? GetTickCount() - mWaitStart : 0;
}

void C_Client__ComController::RefreshSuspendedWindows()
{
    // A copy, because the messages sent and pumped below can run handlers that change mSuspended.
    const std::vector<std::pair<HWND, HWND>> suspended = mSuspended;
    for (const auto& [window, frame] : suspended) {
        SendMessage(window, WM_SETREDRAW, TRUE, 0);
        RedrawWindow(GetParent(window), nullptr, 0, RDW_INVALIDATE | RDW_FRAME | RDW_ALLCHILDREN | RDW_NOERASE);
        PumpPaint();
        SendMessage(window, WM_SETREDRAW, FALSE, 0);
    }
    mLastRedraw = GetTickCount();
}

bool C_Client__ComController::OnWaitTick(bool keepCursor)
{
    const DWORD now = GetTickCount();
    if (mbWaiting && now - mLastRedraw >= kRedrawInterval)
        RefreshSuspendedWindows();
    // A broken connection shows without the delay, and even if no wait is wanted.
    const bool tooEarly = miFeState != kBroken && (GetWaitElapsed() < kIndicatorDelay || !mbIndicatorWanted);
    const bool isHeld = IsSpecialDialogShown() || IsDragDropPending();
    if (tooEarly || isHeld || (!keepCursor && now - mLastCursorChange <= kCursorInterval))
        return false;
    mLastCursorChange = now;
    POINT point;
    GetCursorPos(&point);
    const HWND window = WindowFromPoint(point);
    // A window of another thread keeps its own cursor as long as the connection is not broken.
    if (miFeState != kBroken && GetWindowThreadProcessId(window, nullptr) != GetCurrentThreadId())
        return true;
    SetCursor(CursorOver(window, point, IsLetThroughWindow(window)));
    return true;
}

bool C_Client__ComController::IsCursorFree()
{
    if (miFeState != kBroken && (!mbWaiting || GetWaitElapsed() < kIndicatorDelay || !mbIndicatorWanted))
        return true;
    // Lets the next tick set the cursor without regard to the 50 ms interval.
    mLastCursorChange = 0;
    return false;
}

C_StringU C_Client__ComController::GetWorkingText()
{
    constexpr int32_t kLongest = 18;
    if (!mbWaiting)
        return {};
    // The text grows from "working ." to 18 characters, that is ten dots, and the eleventh call
    // begins again with one.
    if (mWorkingText.IsEmpty() || mWorkingText.GetLength() >= kLongest)
        mWorkingText = u"working ";
    mWorkingText.AppendChar(u'.');
    return mWorkingText;
}

void C_Client__ComController::LetWindowThrough(HWND window)
{
    if (!IsLetThroughWindow(window))
        mLetThrough.push_back(window);
}

void C_Client__ComController::StopWindow(HWND window)
{
    std::erase(mLetThrough, window);
}

bool C_Client__ComController::IsLetThroughWindow(HWND window) const
{
    return std::find(mLetThrough.begin(), mLetThrough.end(), window) != mLetThrough.end();
}

void C_Client__ComController::DeliverLetThroughClicks()
{
    // A copy, as the handler of a click may let further windows through or stop some.
    const std::vector<HWND> windows = mLetThrough;
    for (const HWND window : windows)
        for (const UINT kind : {WM_LBUTTONDOWN, WM_LBUTTONUP})
            PumpSlice(window, kind, kind, [](const MSG& message) { DispatchMessage(&message); });
}

void C_Client__ComController::SuspendWindow(HWND window, HWND frame)
{
    // One entry per frame: a new window replaces the frame's former one. Only the list changes
    // here; the window's redraw switch is not touched.
    ResumeWindow(frame);
    mSuspended.emplace_back(window, frame);
}

void C_Client__ComController::ResumeWindow(HWND frame)
{
    std::erase_if(mSuspended, [&](const auto& entry) { return entry.second == frame; });
}

void C_Client__ComController::SetFeState(FeState state)
{
    // Once the server has closed the session the state is frozen, so a connection that ends
    // afterwards is not reported as a breakdown.
    if (mbCOMCloseReceived)
        return;
    const FeState former = std::exchange(miFeState, state);
    if (!mMainFrame || state == former)
        return;
    if (state == kBroken) {
        // Posted, not sent, so the frame's handler does not run inside this call. A second kBroken
        // in a row posts nothing.
        PostMessageIfWindow(mMainFrame->GetWindow(), kBreakdownMessage);
        mMainFrame->KeepTicking();
    }
}

// --- Times of a round trip ------------------------------------------------------------------------------------------

void C_Client__ComController::MarkCommTime()
{
    mCurrent.marks.push_back({Now(), 0});
}

void C_Client__ComController::NoteAnswered()
{
    if (!mCurrent.marks.empty())
        mCurrent.marks.back().answered = Now();
}

void C_Client__ComController::NoteReceive()
{
    mCurrent.lastReceive = Now();
}

void C_Client__ComController::ArmCommTimes()
{
    // Takes the latest receive time, so NoteReceive has to come first; otherwise the first answer
    // stays at -1.
    mCurrent.firstAnswer = mCurrent.lastReceive;
    mbTimingArmed = true;
}

void C_Client__ComController::WriteCommTimes(C_Buffer& buffer)
{
    WriteHead(buffer, COM_UpdateCommTimes);
    buffer.WriteInt32(mCompleted.start);
    buffer.WriteInt32(mCompleted.firstAnswer);
    buffer.WriteInt32(mCompleted.end);
    // The count goes before the pairs, so the reader knows where they end. A mark that was never
    // answered has 0 as its second time.
    buffer.WriteInt32(static_cast<int32_t>(mCompleted.marks.size()));
    for (const S_CommTimes::S_Mark& mark : mCompleted.marks) {
        buffer.WriteInt32(mark.requested);
        buffer.WriteInt32(mark.answered);
    }
    mCompleted.Clear();
}

} // namespace client
