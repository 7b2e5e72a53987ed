// The way in which the threads of the client communicate. Each connection has its own thread, and no other thread may
// use it directly; messages wait here until that thread takes them.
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

// Tells the frame window that there is a message in the queue.
inline constexpr UINT kNotificationMessage = WM_USER + 84;

struct S_MPFNotification
{
    // Messages are handled in this order; those of one kind in the order of their arrival.
    enum Kind : uint8_t {
        kCall,          // data: what to execute
        kCallResult,    // data
        kCloseRequest,  // value: milliseconds until it counts as closed; flag: the server was told already
        kEnd,           // the thread must end at once
        kCloseResult,   // value: 1 when it closed
        kProcessEnded,  // that process will not answer any more; flag: its server had started
        kLockIsFree,    // an exchange that was refused before may be tried again
        kEndWaitJob,    // data: the reason
        kWaitJobResult, // data
        kRecorderWord,  // data: a message of a process's test recorder
        kReplayedStep,  // data: a step to be replayed here
        kErrorLines,    // data: errors in a replayed step
        kRecordedStep,  // data: a step that was recorded in that process
        kCommitElement, // value: the element that lost the focus to another process's form
        kElementFound,  // value: the element's id, or -1; window; flag: the element may still be created
        kFindElement,   // value: the id of the wanted element
        kKinds,
    };

    Kind kind;
    int32_t process = 0; // the sender, or the process that the message is about
    int32_t value = 0;
    bool flag = false;
    uint32_t exchange = 0; // the exchange to which it belongs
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

    // --- For all threads ---

    void Post(S_MPFNotification notification);
    bool HasNotifications() const;
    bool IsConnected() const;
    // Only with `detailed`, processes that are starting or idle are told apart from others.
    State GetState(bool detailed) const;
    bool CanBeCalled() const; // it is connected and not about to close
    bool HasServerSideChanges() const;
    HWND GetWindow() const;
    std::optional<uint32_t> GetEnd() const; // in ticks; nothing while its thread runs
    bool HasEnded() const { return GetEnd().has_value(); }

    // --- For the connection's own thread ---

    // The state of the connection, which other threads may read at any time. Its own thread reports every change.
    struct S_Standing
    {
        bool isConnected = false;
        bool hasStarted = false; // the handshake is done
        bool isBusy = false;     // the server is working, or waits for an answer
        bool hasWaitJob = false;
        bool isAskedToClose = false;
        bool isClosed = false;             // the server has closed the connection
        bool hasServerSideChanges = false; // data for which a replayed step waits have arrived
    };
    void Change(const std::function<void(S_Standing& standing)>& change);
    void SetWindow(HWND frame);
    void SetEnded();
    // The state of the thread that takes messages. While it waits for its server, it can only refuse calls and end.
    enum Moment { kIsFree, kBeginsToWait, kWaitsLong, kIsLeaving };
    std::optional<S_MPFNotification> Take(Moment moment);
    void Wake() const; // has the connection's thread look into the queue

private:
    const int32_t mMPFId;
    mutable std::mutex mLock;
    std::array<std::deque<S_MPFNotification>, S_MPFNotification::kKinds> mQueues;
    S_Standing mStanding;
    HWND mWindow = 0;
    std::optional<uint32_t> mEnd;
};

} // namespace client
