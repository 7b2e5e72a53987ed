// What the threads of the client know of each other. Each connection lives on a thread of its own and is touched by no
// other one; work for it lies here until its thread takes it.
#pragma once

#include "base/records/buffer.h"
#include "comm/main_frame.h"

#include <array>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>

namespace client {

// To the frame window: something lies in the queue.
inline constexpr UINT kNotificationMessage = WM_USER + 84;

struct S_MPFNotification
{
    // In this order they are served; those of one kind as they came.
    enum Kind : uint8_t {
        kCall,          // data: what to execute
        kCallResult,    // data
        kCloseRequest,  // value: milliseconds until it counts as closed; flag: the server was told already
        kEnd,           // the thread is to end at once
        kCloseResult,   // value: 1 when it closed
        kProcessEnded,  // it will not answer any more; flag: it had begun to work
        kLockIsFree,    // whoever could not reach another process may try again
        kEndWaitJob,    // data: why
        kWaitJobResult, // data
        kRecorderWord,  // data: an action of a process's test recorder
        kReplayedStep,  // data: to be done again here
        kErrorLines,    // data: what went wrong in a replayed step
        kRecordedStep,  // data: closed in that process
        kCommitElement, // value: the element that the user left for another process's form
        kElementFound,  // value: its id, or -1; window; flag: it can still come
        kFindElement,   // value: its id
        kKinds,
    };

    Kind kind;
    int32_t process = 0; // that sends it, or that it is about
    int32_t value = 0;
    bool flag = false;
    uint32_t exchange = 0; // to which it belongs
    HWND window = 0;
    C_Buffer data = {};
};

class C_MPFEventController : public std::enable_shared_from_this<C_MPFEventController>
{
public:
    enum State : int32_t { kUnknown, kWaiting, kBusy, kExit, kInitializing, kIdle };
    static const char* GetStateName(State state);

    explicit C_MPFEventController(int32_t mpfId)
        : mMPFId(mpfId)
    {
    }
    C_MPFEventController(const C_MPFEventController&) = delete;
    C_MPFEventController& operator=(const C_MPFEventController&) = delete;

    int32_t GetMPFId() const { return mMPFId; }

    // --- For every thread ---

    void Post(S_MPFNotification notification);
    bool HasNotifications() const;
    bool IsConnected() const;
    // Processes that have not started yet and idle ones are told apart only when asked for details.
    State GetState(bool detailed) const;
    bool CanBeCalled() const; // it stands and is not about to close
    bool HasServerSideChanges() const;
    HWND GetWindow() const;
    std::optional<uint32_t> GetEnd() const; // in ticks; nothing while its thread runs
    bool HasEnded() const { return GetEnd().has_value(); }

    // --- For its own thread ---

    // How its connection stands. Others may ask at any time, so it says what changes.
    struct S_Standing
    {
        bool isConnected = false;
        bool hasStarted = false; // the server has said who it is
        bool isBusy = false;     // the server works, or waits for an answer
        bool hasWaitJob = false;
        bool isAskedToClose = false;
        bool isClosed = false;             // by the server
        bool hasServerSideChanges = false; // that a replayed step waits for
    };
    void Change(const std::function<void(S_Standing& standing)>& change);
    void SetWindow(HWND frame);
    void SetEnded();
    // While the thread waits for its server, it can only refuse calls, and be asked to end.
    enum Moment { kIsFree, kBeginsToWait, kWaitsLong, kIsLeaving };
    std::optional<S_MPFNotification> Take(Moment moment);
    void Wake() const; // its thread looks again

private:
    const int32_t mMPFId;
    mutable std::mutex mLock;
    std::array<std::deque<S_MPFNotification>, S_MPFNotification::kKinds> mQueues;
    S_Standing mStanding;
    HWND mWindow = 0;
    std::optional<uint32_t> mEnd;
};

} // namespace client
