// Buffers are kept for the next exchange, but not the megabytes of a large package.
#pragma once

#include <cstdint>
#include <vector>

namespace client {

inline void GiveBackLargeMemory(std::vector<uint8_t>& buffer)
{
    constexpr size_t kMostKept = 1 << 20;
    if (buffer.capacity() > kMostKept)
        std::vector<uint8_t>().swap(buffer);
}

} // namespace client
