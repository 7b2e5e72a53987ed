// When elements may write events, and when these are sent. The server speaks only when it is asked, and one exchange
// runs at a time.
#pragma once

#include "base/client.h"

namespace client {

// What the connection is doing. A package leads from `Free` to `Awaiting`, its answer to `Handling`, and the end of the
// command loop back to `Free`.
enum class SendPhase : uint8_t {
    Free,
    Awaiting, // a package went out and has no answer yet; events can be written, but wait
    Held,     // the forms adapt to an answer, or a heartbeat is on its way
    Handling, // the command loop waits for the server and carries out its commands
};

struct S_SendRules
{
    SendPhase mPhase = SendPhase::Free;
    int32_t mOpenQuestions = 0;    // requests of the server without an answer yet; they may nest
    bool mbIsOnBreakpoint = false; // the server stands in its debugger

    // Whether the user waits for the next answer. If not, his input is never dropped as impatient.
    bool mbInPassing = false; // events are being written in a PassingScope
    bool mbIsAwaited = false; // the buffer holds an event that the user caused on purpose

    bool MustSendOOBAnswer() const { return mOpenQuestions > 0; }
    bool IsInExchange() const { return mPhase != SendPhase::Free; }

    // Into the command buffer. When it is closed, only the second buffer takes records.
    bool MayWrite() const { return mPhase < SendPhase::Held && !MustSendOOBAnswer() && !mbIsOnBreakpoint; }
    bool MaySend() const { return MayWrite() && !IsInExchange(); }

    // A package that is sent or answered within the command loop does not change the phase.
    void SetAwaiting(bool isAwaiting)
    {
        if (mPhase < SendPhase::Held)
            mPhase = isAwaiting ? SendPhase::Awaiting : SendPhase::Free;
    }
};

// Events written in its scope come from the mouse position, from continued typing, from a timer or from the server.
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
