// The reference-counted body that strings share. Copies of a string share one body, and a string that changes first
// gets a body of its own.
#pragma once

#include "base/client.h"

#include <atomic>

namespace client {

struct S_StringData
{
    // This capacity marks a body that does not own its characters, for example a constant text. They are never written
    // or freed.
    static constexpr uint32_t kForeign = 0xFFFFFFFF;

    void* buffer;
    std::atomic<int32_t> references;
    uint32_t capacity; // in bytes
    // Number of characters before the terminator. 0 for a text that is not empty means that it must be counted again.
    // Narrow strings keep their upper-case mark in bit 31.
    std::atomic<uint32_t> length;

    // Allocates room for n bytes, terminator included, rounded up to 12, 28, 60, 124 ... so that a text that grows by
    // single characters is rarely copied. The new text is empty and terminated.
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
