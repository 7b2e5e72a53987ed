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

} // namespace client
