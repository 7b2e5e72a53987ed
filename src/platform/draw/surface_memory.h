// How much memory all surfaces of the process take.
#pragma once

#include <cstdint>

namespace platform {

int64_t GetSurfaceBytes();

} // namespace platform
