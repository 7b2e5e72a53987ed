// Events.
#include "platform/system/objects.h"
#include "platform/system/threads.h"

namespace platform {

namespace {

class Event : public SystemObject
{
public:
    Event(bool manual, bool signalled)
        : mManual(manual)
        , mSignalled(signalled)
    {
    }

    bool IsSignalled() override { return mSignalled; }
    // A manual event keeps its signal after a wait; any other loses it, so the next wait needs
    // another Set.
    void OnWaitEnded() override { mSignalled = mManual; }

    void Set()
    {
        // Covers both the flag and the wake-up: a waiter that checks under this lock cannot miss a
        // change between its check and its sleep.
        std::lock_guard lock(ObjectLock());
        mSignalled = true;
        WakeWaiters();
    }

private:
    bool mManual;
    bool mSignalled;
};

} // namespace

HANDLE CreateEvent(void*, BOOL manualReset, BOOL signalled)
{
    return AddObject(std::make_shared<Event>(manualReset != 0, signalled != 0));
}

BOOL SetEvent(HANDLE event)
{
    const auto found = FindObjectAs<Event>(event);
    if (found)
        found->Set();
    return found != nullptr;
}

} // namespace platform
