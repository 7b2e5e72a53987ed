// The shared body under every string: characters with a reference count. Copies of a string share one body, and a
// change first makes it private.
#pragma once

#include "base/client.h"

#include <atomic>

namespace client {

struct S_StringData
{
    // Marks characters that the body does not own, such as a constant text: never written, never freed.
    static constexpr uint32_t kForeign = 0xFFFFFFFF;

    void* buffer;
    std::atomic<int32_t> references;
    uint32_t capacity; // bytes
    // Characters before the terminator. 0 beside a text that is not empty means "not counted". Narrow strings keep the
    // upper-case mark in bit 31.
    std::atomic<uint32_t> length;

    // Room for n bytes, terminator included, rounded up to 12, 28, 60, 124 ... so that a text that grows character by
    // character moves rarely. The length is 0 and the text is terminated.
    static S_StringData* Alloc(int64_t bytes);
    static S_StringData* WrapForeign(const void* characters, uint32_t length);
    static uint32_t RoundCapacity(int64_t bytes);

    bool IsShared() const { return references.load(std::memory_order_acquire) > 1; }
    bool IsForeign() const { return capacity == kForeign; }
};

inline S_StringData* AddStringReference(S_StringData* body)
{
    if (body)
        body->references.fetch_add(1, std::memory_order_relaxed);
    return body;
}

void FreeStringBody(S_StringData* body);

inline void ReleaseStringBody(S_StringData* body)
{
    if (body && body->references.fetch_sub(1, std::memory_order_acq_rel) == 1)
        FreeStringBody(body);
}

} // namespace client
