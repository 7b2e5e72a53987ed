#include "platform/system/objects.h"

#include "platform/system/errors.h"
#include "platform/system/threads.h"

namespace platform {

namespace {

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

ObjectRef FindObject(HANDLE handle)
{
    std::lock_guard lock(ObjectLock());
    const ObjectRef* found = ObjectTable().Find(handle);
    return found ? *found : nullptr;
}

void SetInvalidHandle()
{
    SetLastError(ERROR_INVALID_HANDLE);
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
