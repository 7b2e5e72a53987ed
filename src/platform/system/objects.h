// What stands behind a HANDLE: events, threads, processes, files and mappings share one table and one way to
// wait.
#pragma once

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
    virtual void Taken() {}
    void WakeWaiters()
    {
        for (Sleeper* sleeper : mWaiters)
            sleeper->Wake();
    }

private:
    friend class HandleWait;
    std::vector<Sleeper*> mWaiters;
};

using ObjectRef = std::shared_ptr<SystemObject>;

std::mutex& ObjectLock();

// These take the lock themselves. AddObject returns 0 for a null object, FindObject null for a dead handle.
HANDLE AddObject(ObjectRef object);
ObjectRef FindObject(HANDLE handle);

void SetInvalidHandle(); // sets the last error

// The object if it is of this kind, else null with the last error set.
template <class T> std::shared_ptr<T> FindObjectAs(HANDLE handle)
{
    auto object = std::dynamic_pointer_cast<T>(FindObject(handle));
    if (!object)
        SetInvalidHandle();
    return object;
}

} // namespace platform
