// The objects behind a HANDLE. Events, threads, processes, files and mappings share one table and one way to wait.
#pragma once

#include "platform/system/errors.h"
#include "platform/system/handles.h"
#include "platform/system/sleeper.h"

#include <memory>
#include <mutex>
#include <vector>

namespace platform {

class SystemObject
{
public:
    virtual ~SystemObject() = default;

    // The next three are called under ObjectLock().
    virtual bool IsSignalled() { return true; }
    // Called when this object has ended a wait. An auto-reset event is no longer signalled then.
    virtual void OnWaitEnded() {}
    void WakeWaiters()
    {
        for (Sleeper* sleeper : mWaiters)
            sleeper->Wake();
    }

private:
    friend class HandleWait;
    std::vector<Sleeper*> mWaiters;
};

// A thread or a process. It is signalled when it has ended.
class RunningObject : public SystemObject
{
public:
    bool IsSignalled() override { return mHasEnded; }
    DWORD ExitCode();
    void End(DWORD exitCode);

private:
    bool mHasEnded = false;
    DWORD mExitCode = STILL_ACTIVE;
};

using ObjectRef = std::shared_ptr<SystemObject>;

std::mutex& ObjectLock();

// These take the lock themselves. AddObject returns 0 for a null object, FindObject null for a number that is no
// handle.
HANDLE AddObject(ObjectRef object);
ObjectRef FindObject(HANDLE handle);

// The object if it is of this kind, else null with the last error set.
template <class T> std::shared_ptr<T> FindObjectAs(HANDLE handle)
{
    auto object = std::dynamic_pointer_cast<T>(FindObject(handle));
    if (!object)
        SetLastError(ERROR_INVALID_HANDLE);
    return object;
}

} // namespace platform
