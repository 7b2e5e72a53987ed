// Objects of the program around the client that want to hear when the server calls. Each call runs on a thread of its
// own: a slow listener holds up nobody.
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

    // Calls member 1 of all objects with both values, one object after the other. Does not wait for them.
    bool Trigger(int32_t number, const C_StringU& text);

private:
    std::mutex mLock;
    std::vector<ComPtr<IDispatch>> mObjects;
};

inline C_RegisteredObjects g_RegisteredObjects;

} // namespace client
