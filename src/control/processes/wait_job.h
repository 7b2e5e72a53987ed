// A server that waits for other processes stops its own work and can execute their calls meanwhile. The wait is an open
// request of the server; whatever ends it is sent as the answer.
#pragma once

#include "control/processes/registry.h"

#include <vector>

namespace client {

class C_MPFWaitJob
{
public:
    // The first word of the answer. An answer with a call to execute has no such word, and an empty answer means that
    // the time is over.
    enum Cause : int32_t { kCloses = 0x20000, kStateChanged = 0x10000, kHasReturnValue = 0x40000 };

    C_MPFWaitJob(int32_t answerId, int32_t mpfId, int32_t milliseconds);

    // Reads the processes or the late result for which the server waits.
    void ReadCondition(C_Buffer& reader);
    // Returns the answer when one of these conditions is true.
    std::optional<C_Buffer> Look();
    // Writes the reason for the end of the wait to the trace.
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
