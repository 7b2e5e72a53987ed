// The rules for writing events, sending packages and heartbeats. The server speaks only when it is asked, and one
// exchange runs at a time; these flags keep other events from breaking into it.
#pragma once

#include "base/client.h"

namespace client {

struct S_SendRules
{
    bool mbDoNotSendComBuffer = false;              // held back by a nested exchange
    int32_t mOpenQuestions = 0;                     // requests of the server without an answer yet; they may nest
    bool mbIsOnBreakpoint = false;                  // the server stands in its debugger
    bool mbComBufferIsLocked = false;               // an element is writing
    bool mbInWaitForAndHandleServerCommand = false; // the command loop runs
    bool mbCommStarted = false;                     // a package went out and its answer is awaited
    bool mbComBufferArmed = false;                  // an event waits in the buffer
    bool mbSendBufferMessageIsPosted = false;
    bool mbSendDelayed = false; // the user's mouse action is not complete and may give more events
    bool mbInPassing = false;   // events are being written in a PassingScope
    bool mbIsAwaited = false;   // the buffer holds an event that the user caused on purpose
    bool mbClosed = false;      // the server ended the session
    bool mbBroken = false;      // the connection is broken

    bool MustSendOOBAnswer() const { return mOpenQuestions > 0; }

    bool IsBlocked() const
    {
        return mbDoNotSendComBuffer || MustSendOOBAnswer() || mbIsOnBreakpoint || mbComBufferIsLocked;
    }

    // Into the command buffer. When it is closed, only the second buffer takes records.
    bool MayWrite() const { return !IsBlocked() && !mbInWaitForAndHandleServerCommand; }

    // For an element that locks the buffer while it writes.
    bool MayLock() const { return !IsBlocked() && !mbSendDelayed; }

    bool MaySend() const { return !mbBroken && !IsBlocked() && !mbSendDelayed && !mbCommStarted && !mbClosed; }
    bool MaySendSecondBuffer() const
    {
        return !mbBroken && !mbClosed && !IsBlocked() && !mbInWaitForAndHandleServerCommand;
    }

    // Waiting events are sent before a heartbeat.
    bool MustSendEventsFirst() const { return mbComBufferArmed && !MustSendOOBAnswer(); }
    bool MayBeat() const { return !mbClosed && !mbDoNotSendComBuffer && !mbComBufferIsLocked; }
};

// Events written in its scope come from the mouse position, from continued typing or from a timer. The user does not
// wait for their answers, so input during such a wait is never dropped as impatient.
class PassingScope
{
public:
    explicit PassingScope(S_SendRules& rules)
        : mRules(rules)
        , mbFormer(rules.mbInPassing)
    {
        rules.mbInPassing = true;
    }
    ~PassingScope() { mRules.mbInPassing = mbFormer; }
    PassingScope(const PassingScope&) = delete;
    PassingScope& operator=(const PassingScope&) = delete;

private:
    S_SendRules& mRules;
    const bool mbFormer;
};

} // namespace client
