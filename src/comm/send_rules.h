// When the client may write, send and beat. The server speaks only when it is asked, and one exchange runs at a time;
// these flags keep whatever happens in between from breaking into it.
#pragma once

#include "base/client.h"

namespace client {

struct S_SendRules
{
    bool mbDoNotSendComBuffer = false;              // held back by a nested exchange
    int32_t mOpenQuestions = 0;                     // of the server, one in the other; their answers are due
    bool mbIsOnBreakpoint = false;                  // the server stands in its debugger
    bool mbComBufferIsLocked = false;               // an element is writing
    bool mbInWaitForAndHandleServerCommand = false; // the command loop runs
    bool mbCommStarted = false;                     // a package went out and its answer is awaited
    bool mbComBufferArmed = false;                  // an event waits in the buffer
    bool mbSendBufferMessageIsPosted = false;
    bool mbSendDelayed = false; // the user is in the middle of something that gives more events
    bool mbInPassing = false;   // what is written now: see PassingScope
    bool mbIsAwaited = false;   // the person did something on purpose that is told in the buffer
    bool mbClosed = false;      // the server ended the session
    bool mbBroken = false;      // the connection does not stand

    bool MustSendOOBAnswer() const { return mOpenQuestions > 0; }

    bool IsBlocked() const
    {
        return mbDoNotSendComBuffer || MustSendOOBAnswer() || mbIsOnBreakpoint || mbComBufferIsLocked;
    }

    // Into the command buffer; otherwise only the second one is open.
    bool MayWrite() const { return !IsBlocked() && !mbInWaitForAndHandleServerCommand; }

    // For an element that holds the buffer while it writes.
    bool MayLock() const { return !IsBlocked() && !mbSendDelayed; }

    bool MaySend() const { return !mbBroken && !IsBlocked() && !mbSendDelayed && !mbCommStarted && !mbClosed; }
    bool MaySendSecondBuffer() const
    {
        return !mbBroken && !mbClosed && !IsBlocked() && !mbInWaitForAndHandleServerCommand;
    }

    // Events go before heartbeats.
    bool MustSendEventsFirst() const { return mbComBufferArmed && !MustSendOOBAnswer(); }
    bool MayBeat() const { return !mbClosed && !mbDoNotSendComBuffer && !mbComBufferIsLocked; }
};

// The events written in its scope come of where the mouse is, of what somebody goes on typing, or of the time. Nobody
// waits for their answers, so all that he does meanwhile counts.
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
