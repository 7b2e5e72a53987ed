// Events and waitable timers.
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/system/objects.h"
#include "platform/system/threads.h"

#include <map>
#include <string>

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

    bool IsSignalled(int64_t) override { return mSignalled; }
    void Taken(int64_t) override { mSignalled = mSignalled && mManual; }

    void Set(bool signalled)
    {
        std::lock_guard lock(ObjectLock());
        mSignalled = signalled;
        if (signalled)
            WakeWaiters();
    }

private:
    bool mManual;
    bool mSignalled;
};

// A timer has no thread of its own: a thread that waits for it sleeps until the timer is due.
class Timer : public SystemObject
{
public:
    explicit Timer(bool manual)
        : mManual(manual)
    {
    }

    bool IsSignalled(int64_t now) override { return mSignalled || now >= mDue; }

    void Taken(int64_t now) override
    {
        if (now >= mDue) {
            mSignalled = true;
            mDue = mPeriod > 0 ? mDue + ((now - mDue) / mPeriod + 1) * mPeriod : kNever;
        }
        mSignalled = mSignalled && mManual;
    }

    Deadline NextSignal() override { return mDue; }

    void Set(Deadline due, int64_t period)
    {
        std::lock_guard lock(ObjectLock());
        mSignalled = false;
        mDue = due;
        mPeriod = period;
        WakeWaiters(); // they still sleep until the old time
    }

private:
    bool mManual;
    bool mSignalled = false;
    Deadline mDue = kNever;
    int64_t mPeriod = 0; // microseconds
};

// A named object lives as long as a handle to it is open.
std::mutex gNamesLock;
std::map<std::u16string, std::weak_ptr<SystemObject>> gNames;

template <class Kind, class... Values> HANDLE Create(const WCHAR* name, Values... values)
{
    if (!name || !*name)
        return AddObject(std::make_shared<Kind>(values...));
    std::lock_guard lock(gNamesLock);
    std::weak_ptr<SystemObject>& named = gNames[name];
    if (auto existing = named.lock()) {
        if (!std::dynamic_pointer_cast<Kind>(existing)) {
            SetInvalidHandle();
            return 0;
        }
        SetLastError(ERROR_ALREADY_EXISTS);
        return AddObject(existing);
    }
    auto created = std::make_shared<Kind>(values...);
    named = created;
    SetLastError(ERROR_SUCCESS);
    return AddObject(created);
}

} // namespace

HANDLE CreateEvent(void*, BOOL manualReset, BOOL signalled, const WCHAR* name)
{
    return Create<Event>(name, manualReset != 0, signalled != 0);
}

HANDLE OpenEvent(DWORD, BOOL, const WCHAR* name)
{
    std::lock_guard lock(gNamesLock);
    const auto found = name ? gNames.find(name) : gNames.end();
    auto existing = found == gNames.end() ? nullptr : std::dynamic_pointer_cast<Event>(found->second.lock());
    if (!existing)
        SetLastError(ERROR_FILE_NOT_FOUND);
    return AddObject(existing);
}

BOOL SetEvent(HANDLE event)
{
    const auto found = FindObjectAs<Event>(event);
    if (found)
        found->Set(true);
    return found != nullptr;
}

BOOL ResetEvent(HANDLE event)
{
    const auto found = FindObjectAs<Event>(event);
    if (found)
        found->Set(false);
    return found != nullptr;
}

HANDLE CreateWaitableTimer(void*, BOOL manualReset, const WCHAR* name)
{
    return Create<Timer>(name, manualReset != 0);
}

BOOL SetWaitableTimer(HANDLE timer, const LONGLONG* due, LONG period, void*, void*, BOOL)
{
    const auto found = FindObjectAs<Timer>(timer);
    if (!found)
        return FALSE;
    if (!due)
        return Fail(ERROR_INVALID_PARAMETER);
    const int64_t wait = *due < 0 ? -*due : *due - Clock::UtcTime(); // 100 ns steps
    found->Set(Clock::Now() + std::max<int64_t>(wait, 0) / 10, int64_t{period} * 1000);
    return TRUE;
}

BOOL CancelWaitableTimer(HANDLE timer)
{
    const auto found = FindObjectAs<Timer>(timer);
    if (found)
        found->Set(kNever, 0);
    return found != nullptr;
}

} // namespace platform
