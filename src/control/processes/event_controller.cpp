/*
 * Holds the queues and the published state of one connection, both guarded by one lock. Other
 * threads call Post, which stores a message and wakes the frame window; the connection's thread
 * then calls Take, saying how free it is, and gets the first message that it may handle now. After
 * SetEnded nothing is accepted any more.
 */
#include "control/processes/event_controller.h"

#include "base/process/post_message.h"

#include "platform/system/clock.h"

namespace client {

namespace {

// Whether a message of this kind can be handled now.
bool MayServe(S_MPFNotification::Kind kind, C_MPFEventController::Moment moment)
{
    switch (kind) {
    case S_MPFNotification::kRecorderWord:
    case S_MPFNotification::kErrorLines:
    case S_MPFNotification::kRecordedStep: return true; // these are only stored
    case S_MPFNotification::kEnd:
    case S_MPFNotification::kFindElement: return moment != C_MPFEventController::kIsLeaving;
    case S_MPFNotification::kCall:
    case S_MPFNotification::kCloseRequest:
        return moment == C_MPFEventController::kIsFree || moment == C_MPFEventController::kWaitsLong;
    default: return moment == C_MPFEventController::kIsFree;
    }
}

} // namespace

const char* C_MPFEventController::GetStateName(State state)
{
    // The names stand in the order of State, which is used as the index: kIdle is 5 and gives
    // "Idle". A new state needs its name in the same place.
    constexpr const char* kNames[] = {"Unknown", "Waiting", "Busy", "Exit", "Initializing", "Idle"};
    return kNames[state];
}

void C_MPFEventController::Post(S_MPFNotification notification)
{
    {
        const std::scoped_lock guard(mLock);
        // A message for an ended thread is dropped without notice, so a sender that needs an
        // answer must check HasEnded after posting.
        if (mEnd)
            return;
        mQueues[notification.kind].push_back(std::move(notification));
    }
    // Outside the block, because Wake takes the same lock through GetWindow, and the mutex is not
    // recursive.
    Wake();
}

void C_MPFEventController::Wake() const
{
    PostMessageIfWindow(GetWindow(), kNotificationMessage);
}

HWND C_MPFEventController::GetWindow() const
{
    const std::scoped_lock guard(mLock);
    return mWindow;
}

bool C_MPFEventController::HasNotifications() const
{
    const std::scoped_lock guard(mLock);
    return std::ranges::any_of(mQueues, [](const auto& queue) { return !queue.empty(); });
}

std::optional<S_MPFNotification> C_MPFEventController::Take(Moment moment)
{
    const std::scoped_lock guard(mLock);
    // A kind that can't be served now is passed over and stays queued. With a call and an end
    // waiting at kBeginsToWait, the end is returned and the call remains.
    for (size_t kind = 0; kind < mQueues.size(); ++kind) {
        auto& queue = mQueues[kind];
        if (queue.empty() || !MayServe(static_cast<S_MPFNotification::Kind>(kind), moment))
            continue;
        S_MPFNotification next = std::move(queue.front());
        queue.pop_front();
        return next;
    }
    return {};
}

C_MPFEventController::State C_MPFEventController::GetState(bool detailed) const
{
    const std::scoped_lock guard(mLock);
    if (mEnd)
        return kExit;
    if (!mStanding.isConnected)
        return detailed && mWindow ? kInitializing : kUnknown;
    // This applies to the main connection alone; another process that was asked to close keeps its
    // ordinary state until it ends.
    if (mMPFId == 0 && mStanding.isAskedToClose)
        return kExit;
    if (detailed && !mStanding.hasStarted)
        return kInitializing;
    if (!mStanding.isBusy)
        return detailed ? kIdle : kWaiting;
    // A busy connection with a wait job counts as waiting, because it can still serve calls.
    return mStanding.hasWaitJob ? kWaiting : kBusy;
}

bool C_MPFEventController::IsConnected() const
{
    const std::scoped_lock guard(mLock);
    return mStanding.isConnected;
}

bool C_MPFEventController::CanBeCalled() const
{
    const std::scoped_lock guard(mLock);
    return !mEnd && mStanding.isConnected && !mStanding.isClosed;
}

bool C_MPFEventController::HasServerSideChanges() const
{
    const std::scoped_lock guard(mLock);
    return mStanding.hasServerSideChanges;
}

std::optional<uint32_t> C_MPFEventController::GetEnd() const
{
    const std::scoped_lock guard(mLock);
    return mEnd;
}

void C_MPFEventController::Change(const std::function<void(S_Standing& standing)>& change)
{
    const std::scoped_lock guard(mLock);
    // Runs under the lock, so the callback must be short and must not call this object.
    change(mStanding);
}

void C_MPFEventController::SetWindow(HWND frame)
{
    {
        const std::scoped_lock guard(mLock);
        mWindow = frame;
    }
    // Messages posted before there was a window could wake nobody, so this is made up for here.
    if (HasNotifications())
        Wake();
}

void C_MPFEventController::SetEnded()
{
    const std::scoped_lock guard(mLock);
    // All of this happens under one lock: a message posted at the same time is either cleared here
    // or refused by Post.
    mStanding = {};
    mEnd = GetTickCount();
    for (auto& queue : mQueues)
        queue.clear();
}

} // namespace client
