/*
 * Keeps the process-wide table from handles to shared objects, and the one mutex that guards both
 * the table and the state of the objects. Callers look up a handle, get a reference of their own
 * and work with it after the lock has been released. Threads and processes report their end
 * through the same class, so one function reads both exit codes.
 */
#include "platform/system/objects.h"

#include "platform/system/process.h"
#include "platform/system/threads.h"

namespace platform {

namespace {

// Call it only with ObjectLock() held.
HandleTable<ObjectRef>& ObjectTable()
{
    static auto* table = new HandleTable<ObjectRef>; // threads may outlive static objects
    return *table;
}

} // namespace

std::mutex& ObjectLock()
{
    static auto* lock = new std::mutex;
    return *lock;
}

HANDLE AddObject(ObjectRef object)
{
    if (!object)
        return 0;
    std::lock_guard lock(ObjectLock());
    return ObjectTable().Add(std::move(object));
}

// The copy shares ownership, so the object stays alive for the caller even if another thread
// closes the handle.
ObjectRef FindObject(HANDLE handle)
{
    std::lock_guard lock(ObjectLock());
    const ObjectRef* found = ObjectTable().Find(handle);
    return found ? *found : nullptr;
}

DWORD RunningObject::ExitCode()
{
    std::lock_guard lock(ObjectLock());
    return mExitCode;
}

// The flag and the code change under one lock before the wake-up, so a woken waiter finds both.
void RunningObject::End(DWORD exitCode)
{
    std::lock_guard lock(ObjectLock());
    mHasEnded = true;
    mExitCode = exitCode;
    WakeWaiters();
}

BOOL GetExitCodeThread(HANDLE handle, DWORD* exitCode)
{
    // The lookup has released the lock by now, which ExitCode() needs: the mutex is not recursive.
    const auto object = FindObjectAs<RunningObject>(handle);
    if (!object)
        return FALSE;
    if (!exitCode)
        return Fail(ERROR_INVALID_PARAMETER);
    *exitCode = object->ExitCode();
    return TRUE;
}

BOOL GetExitCodeProcess(HANDLE handle, DWORD* exitCode)
{
    return GetExitCodeThread(handle, exitCode);
}

BOOL CloseHandle(HANDLE handle)
{
    ObjectRef last; // is destroyed after the lock is released
    {
        std::lock_guard lock(ObjectLock());
        last = ObjectTable().Remove(handle);
    }
    return last ? TRUE : Fail(ERROR_INVALID_HANDLE);
}

} // namespace platform
