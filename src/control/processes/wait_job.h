// A server that waits for other processes halts its own work meanwhile, and lets them execute something in it. The wait
// is a question that stays open; whatever ends it first is the answer.
#pragma once

#include "control/processes/registry.h"

#include <vector>

namespace client {

class C_MPFWaitJob
{
public:
    // What the server reads from the answer; a call to execute has no such word, and an empty answer is the end of the
    // time.
    enum Cause : int32_t { kCloses = 0x20000, kStateChanged = 0x10000, kHasReturnValue = 0x40000 };

    C_MPFWaitJob(int32_t answerId, int32_t mpfId, int32_t milliseconds);

    // For which processes or which late result it waits.
    void ReadCondition(C_Buffer& reader);
    // The answer, when one of these conditions has come true.
    std::optional<C_Buffer> Look();
    // Writes what ends it to the trace.
    void Complete(const C_Buffer& result) const;
    int32_t GetAnswerId() const { return mAnswerId; }

private:
    const int32_t mAnswerId;
    const int32_t mMPFId;
    const int32_t mJobId;
    const uint32_t mStart;
    const uint32_t mPatience;
    std::vector<int32_t> mWatched;
    int32_t mHandle = 0;
    C_MPFEventController::State mState = C_MPFEventController::kUnknown; // of the process that ended the wait
};

} // namespace client
