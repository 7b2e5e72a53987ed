#include "base/text/string_data.h"

#include "base/fatal.h"

#include <bit>
#include <cstdlib>
#include <new>

namespace client {

uint32_t S_StringData::RoundCapacity(int64_t bytes)
{
    constexpr int64_t kLargestStep = 0x8000000;
    CheckSizeFitsInt(bytes);
    if (bytes <= 12)
        return 12;
    if (bytes <= kLargestStep - 4)
        return static_cast<uint32_t>(std::bit_ceil(static_cast<uint64_t>(bytes) + 4) - 4);
    return static_cast<uint32_t>((bytes + 4 + kLargestStep - 1) / kLargestStep * kLargestStep - 4);
}

S_StringData* S_StringData::Alloc(int64_t bytes)
{
    // The body and its characters share one memory block.
    const uint32_t capacity = RoundCapacity(bytes);
    void* block = std::malloc(sizeof(S_StringData) + size_t{capacity});
    if (!block)
        throw std::bad_alloc();
    auto* body = static_cast<S_StringData*>(block);
    char16_t* characters = reinterpret_cast<char16_t*>(body + 1);
    characters[0] = 0;
    new (body) S_StringData{characters, 1, capacity, 0};
    return body;
}

S_StringData* S_StringData::WrapForeign(const void* characters, uint32_t length)
{
    void* block = std::malloc(sizeof(S_StringData));
    if (!block)
        throw std::bad_alloc();
    return new (block) S_StringData{const_cast<void*>(characters), 1, kForeign, length};
}

void FreeStringBody(S_StringData* body)
{
    std::free(body);
}

} // namespace client
