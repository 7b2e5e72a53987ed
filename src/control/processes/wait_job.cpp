#include "control/processes/wait_job.h"

#include "diagnostics/html_trace.h"

#include "platform/system/clock.h"

#include <atomic>

namespace client {

namespace {

int32_t NextJobId()
{
    static std::atomic<int32_t> last{0};
    return ++last;
}

} // namespace

C_MPFWaitJob::C_MPFWaitJob(int32_t answerId, int32_t mpfId, int32_t milliseconds)
    : mAnswerId(answerId)
    , mMPFId(mpfId)
    , mJobId(NextJobId())
    , mStart(GetTickCount())
    , mPatience(static_cast<uint32_t>(std::max(milliseconds, 0)))
{
    WriteHtmlTraceRow(mMPFId, 2, kColorLogRow, "C_MPFWaitJob with ID %d successfully created\n", mJobId);
}

void C_MPFWaitJob::ReadCondition(C_Buffer& reader)
{
    constexpr int32_t kSmallestEntry = 4;
    C_StringA ids;
    reader.ReadList(kSmallestEntry, [&] {
        mWatched.push_back(reader.ReadInt32Or(-1));
        ids.AppendFormat("%d ", mWatched.back());
    });
    mHandle = reader.ReadInt32Or(0);
    if (!mWatched.empty())
        WriteHtmlTraceRow(mMPFId, 2, kColorLogRow,
                          "This wait will end after the timeout or with the change of the state of any server in MPFID "
                          "{ %s}\n",
                          ids.GetText());
    else if (mHandle)
        WriteHtmlTraceRow(mMPFId, 2, kColorLogRow,
                          "This wait will end after the timeout or with the reception of a return value of handle %d\n",
                          mHandle);
}

std::optional<C_Buffer> C_MPFWaitJob::Look()
{
    C_Buffer answer;
    for (const int32_t id : mWatched) {
        const auto connection = FindConnection(id);
        const auto state = connection ? connection->GetState(false) : C_MPFEventController::kExit;
        if (state != C_MPFEventController::kWaiting && state != C_MPFEventController::kExit)
            continue;
        WriteHtmlTraceRow(mMPFId, 2, kColorLogRow, "Server with MPFID %d changed state to '%s' (%d)\n", id,
                          C_MPFEventController::GetStateName(state), state);
        mState = state;
        answer.WriteInt32(kStateChanged);
        answer.WriteInt32(id);
        return answer;
    }
    if (mHandle && !IsCallResultPending(mHandle)) {
        answer.WriteInt32(kHasReturnValue);
        answer.WriteBlob(TakeCallResult(mHandle));
        return answer;
    }
    if (GetTickCount() - mStart >= mPatience)
        return answer;
    return {};
}

void C_MPFWaitJob::Complete(const C_Buffer& result) const
{
    C_Buffer reader = result;
    const int32_t cause = reader.ReadInt32Or(0);
    const int32_t length = result.GetDataLength();
    const auto trace = [&](int32_t indent, const char* format, auto... values) {
        WriteHtmlTraceRow(mMPFId, indent, kColorLogRow, format, values...);
    };
    if (length == 0) {
        trace(0, "C_MPFWaitJob ID %d: Sending expiration back to MPF-Process %d. There was nothing to do.\n\n", mJobId,
              mMPFId);
    } else if (length == 12 && cause == kCloses) {
        trace(0, "C_MPFWaitJob ID %d: Terminating Waitjob because MPF-Process %d is in it's closing state.\n", mJobId,
              mMPFId);
        trace(1,
              "PROBLEM: After the master called ProcessClose to one of it's MPF-Processes, for this process it's not "
              "possible to talk to the Master.\n");
        trace(2,
              "SOLUTION: If you need this behavior, you have to define a methode in the MPF-Process. The master must "
              "call this methode before he calls ProcessClose.\n\n");
    } else if (length == 16 && cause == kStateChanged) {
        trace(0,
              "C_MPFWaitJob ID %d: Completing Waitjob because server for MPF-Process %d turned to state '%s' (%d)\n\n",
              mJobId, reader.ReadInt32Or(-1), C_MPFEventController::GetStateName(mState), int{mState});
    } else {
        trace(0, "C_MPFWaitJob ID %d: Sending %d bytes of data back to MPF-Process %d\n", mJobId, length, mMPFId);
        if (C_Buffer data = result; g_IsHtmlTraceOn)
            DumpCallData(mMPFId, data, nullptr);
    }
}

} // namespace client
