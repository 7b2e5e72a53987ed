// Buffers are kept for the next package, but the hundreds of megabytes of a single large one are released.
#pragma once

#include <cstdint>
#include <vector>

namespace client {

inline void GiveBackLargeMemory(std::vector<uint8_t>& buffer)
{
    constexpr size_t kMostKept = 8 << 20;
    if (buffer.capacity() > kMostKept)
        std::vector<uint8_t>().swap(buffer);
}

} // namespace client
