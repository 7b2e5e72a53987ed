// The time between a package and its answer: how long it lasts, what the user sees of it, and how it is made up.
#pragma once

#include "base/records/hash_tables.h"
#include "base/text/string_u.h"

#include <vector>

namespace client {

class C_Buffer;
class I_MainFrame;

// Times within one round trip, in ms of the tick count; -1 where unset. The server may ask for them.
struct S_CommTimes
{
    struct S_Mark
    {
        int32_t requested = 0;
        int32_t answered = 0;
    };

    std::vector<S_Mark> marks;
    int32_t start = -1;
    int32_t firstAnswer = -1;
    int32_t lastReceive = -1;
    int32_t end = -1;

    void Clear() { *this = S_CommTimes(); }
    bool IsEmpty() const { return end == -1; }
};

class C_Client__ComController
{
public:
    enum FeState : int32_t { kConnected = 0, kBroken = 1, kHttpError = 2 };

    explicit C_Client__ComController(I_MainFrame* frame);
    virtual ~C_Client__ComController() = default;

    // Reasons not to show that the client waits.
    virtual bool IsSpecialDialogShown() const { return false; }
    virtual bool IsDragDropPending() const { return false; }
    // Called when a wait begins.
    virtual void ShowBusyBars() {}

    // `wanted` is false for a heartbeat, which the user has not caused.
    void BeginWait(bool noIndicator = false, bool wanted = true);
    void EndWait(bool noIndicator = false);
    void OnAnswerShown(); // the user sees what the server has sent; from now on he waits for the next answer
    bool IsWaiting() const { return mbWaiting; }
    // Shows the wait even if it began with a heartbeat, which normally stays unseen.
    void ShowWait() { mbIndicatorWanted = true; }
    uint32_t GetWaitElapsed() const;

    // Called repeatedly during a wait; true when it has set the cursor.
    bool OnWaitTick(bool keepCursor);
    bool IsCursorFree();
    // "working ." with one dot more at each call.
    C_StringU GetWorkingText();

    void LetWindowThrough(HWND window);
    void StopWindow(HWND window);
    bool IsLetThroughWindow(HWND window) const;
    // Delivers the clicks that these windows got during the wait.
    void DeliverLetThroughClicks();
    void SuspendWindow(HWND window, HWND frame); // the window's redraw is off during the wait
    void ResumeWindow(HWND frame);

    void SetFeState(FeState state);
    FeState GetFeState() const { return miFeState; }

    void MarkCommTime();
    void ArmCommTimes();
    void WriteCommTimes(C_Buffer& buffer);

    I_MainFrame* GetMainFrame() const { return mMainFrame; }
    uint32_t GetLastRoundTrip() const { return mLastRoundTrip; }

    bool mbCOMCloseReceived = false; // the server closed the session
    int32_t miLastError = 0;
    int32_t miLastHttpError = 0;
    int32_t miReconnectFailures = 0;

protected:
    void NoteReceive();
    void NoteAnswered(); // an out-of-band request was answered

private:
    void RefreshSuspendedWindows();

    I_MainFrame* mMainFrame;
    FeState miFeState = kConnected;
    bool mbWaiting = false;
    bool mbIndicatorWanted = false;
    uint32_t mWaitStart = 0;
    uint32_t mLastRedraw = 0;
    uint32_t mLastRoundTrip;
    uint32_t mLastCursorChange = 0;
    C_StringU mWorkingText;
    std::vector<HWND> mLetThrough;
    std::vector<std::pair<HWND, HWND>> mSuspended; // pairs of a window and its frame
    S_CommTimes mCompleted;
    S_CommTimes mCurrent;
    bool mbTimingArmed = false;
};

} // namespace client
