// A connection as elements see it: where they write their events, whether the client waits for an answer, and which
// fields the server knows. The communicator implements it.
#pragma once

#include "comm/main_frame.h"
#include "comm/protocol_version.h"
#include "comm/send_rules.h"
#include "comm/wait_state.h"

namespace client {

struct S_StartParameters;

class C_Connection : public C_LibID, public C_ProtokollVersion, public C_Client__ComController
{
public:
    explicit C_Connection(I_MainFrame* frame)
        : C_LibID(0)
        , C_Client__ComController(frame)
    {
    }

    // The number of the parallel process that this connection serves; 0 for the control's own connection.
    int32_t GetMPFId() const { return GetId(); }

    // Returns the buffer for the next record. `delay`: -1 sends at once, 0 soon, more after so many milliseconds.
    // Elements begin their events with C_Client__Element::BeginEvent.
    virtual C_Buffer* GetComBuffer(int32_t delay = -1) = 0;
    // The same for records that may be left out: null while another exchange runs.
    virtual C_Buffer* GetComBufferWhenFree(int32_t delay = -1) = 0;
    virtual bool AreBuffersEmpty() const = 0;
    // Holds events back until the user's mouse action is complete, for 5 s at most.
    virtual void DelaySending() = 0;
    virtual void CancelSendDelay() = 0;
    virtual void OnDelayedSendTick() = 0; // the mouse action is complete
    int32_t GetSkippedSends() const { return mSkippedSends; }
    S_SendRules& GetRules() { return mRules; }
    virtual S_StartParameters& GetStartParameters() = 0;

    // Answers to the server's out-of-band requests.
    virtual bool SendOOBReturnInt(int32_t value, int32_t answerId) = 0;
    virtual bool SendOOBReturnLong(int32_t value, int32_t answerId) = 0;
    virtual bool SendOOBReturnBuffer(const C_Buffer& value, int32_t answerId) = 0;

protected:
    S_SendRules mRules;
    int32_t mSkippedSends = 0;
};

} // namespace client
