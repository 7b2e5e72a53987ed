// Objects of the program around the client that are called when the server triggers them. Each call runs on a thread of
// its own, so a slow object does not block the client.
#pragma once

#include "base/text/string_u.h"

#include "platform/com/dispatch.h"

#include <mutex>
#include <vector>

namespace client {

class C_RegisteredObjects
{
public:
    void Add(IDispatch* object);
    void Remove(IDispatch* object);

    // Calls member 1 of every object with both values, one after the other, and does not wait for the end.
    bool Trigger(int32_t number, const C_StringU& text);

private:
    std::mutex mLock;
    std::vector<ComPtr<IDispatch>> mObjects;
};

inline C_RegisteredObjects g_RegisteredObjects;

} // namespace client
