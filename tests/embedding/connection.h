// A connection without a server; the test can read its answers and notifications.
#pragma once

#include "base/records/buffer.h"
#include "embedding/activex_controller.h"

#include <deque>

namespace client {

// The connection is also its own controller. C_Connection is the first base, so it is complete
// before the controller gets its reference, and what the controller sends ends up in the members
// below.
class Connection : public C_Connection, public C_ActivexController
{
public:
    explicit Connection(int32_t version = 1000)
        : C_Connection(nullptr)
        , C_ActivexController(static_cast<C_Connection&>(*this))
    {
        SetProtocolVersion(version);
    }

    bool AreBuffersEmpty() const override { return events.GetDataLength() == 0; }
    void DelaySending() override {}
    void CancelSendDelay() override {}
    void OnDelayedSendTick() override {}
    S_StartParameters& GetStartParameters() override { std::abort(); }
    // With isFree off, both getters return null and a sender finds no buffer to write to.
    C_Buffer* GetComBuffer(int32_t) override { return isFree ? &events : nullptr; }
    C_Buffer* GetComBufferWhenFree(int32_t) override { return isFree ? &events : nullptr; }
    bool SendOOBReturnBuffer(const C_Buffer& value, int32_t) override
    {
        answers.push_back(value);
        return true;
    }
    bool SendOOBReturnLong(int32_t value, int32_t) override
    {
        answers.emplace_back().WriteInt32(value);
        return true;
    }
    // An int is answered in the same four bytes as a long, so a test reads both with the same
    // call.
    bool SendOOBReturnInt(int32_t value, int32_t id) override { return SendOOBReturnLong(value, id); }

    // Answers leave in the order in which they came. With none left the result is an empty buffer.
    C_Buffer TakeAnswer()
    {
        if (answers.empty())
            return {};
        const C_Buffer answer = answers.front();
        answers.pop_front();
        return answer;
    }
    // The copy is made before the reset, so each call returns just what was written since the one
    // before.
    C_Buffer TakeEvents()
    {
        const C_Buffer taken = events;
        events.Reset();
        return taken;
    }

    bool isFree = true;
    C_Buffer events;
    std::deque<C_Buffer> answers;
};

} // namespace client
