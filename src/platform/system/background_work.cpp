/*
 * Runs the work on a detached thread while the caller waits in its own sleeper, which the worker
 * wakes at the end through state that both share.
 */
#include "platform/system/background_work.h"

#include "platform/system/clock.h"
#include "platform/system/sleeper.h"

#include <atomic>
#include <memory>
#include <thread>

namespace platform {

bool RunInBackground(std::function<void()> work, const std::function<bool(DWORD milliseconds)>& keepWaiting)
{
    constexpr DWORD kStep = 50; // ms between two calls of keepWaiting
    struct State
    {
        std::atomic<bool> isDone{false};
        // Taken on the calling thread, and shared so that the worker can still wake it after the
        // caller has given up.
        std::shared_ptr<Sleeper> asker = Sleeper::Current().shared_from_this();
    };
    const auto state = std::make_shared<State>();
    std::thread([state, work = std::move(work)]() mutable {
        {
            const ClockHold hold;
            work();
            work = nullptr; // destroys what the work owns, on this thread
        }
        state->isDone = true;
        state->asker->Wake();
    }).detach();
    const DWORD start = GetTickCount();
    while (!state->isDone) {
        Sleeper::Current().PollUntil({}, DeadlineAfter(kStep));
        // Asks isDone again, so that work finished during the poll is not reported as cancelled.
        if (!state->isDone && !keepWaiting(GetTickCount() - start))
            return false;
    }
    return true;
}

} // namespace platform
