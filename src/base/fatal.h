// How the lowest levels end the process when going on would corrupt data. The diagnostics folder installs its crash
// report as the handler; without one the process just ends with the code.
#pragma once

#include "base/client.h"

namespace client {

inline constexpr int32_t kExitSizeOverflow = 1027; // a size beyond 0x7FFFFFFF

using FatalErrorHandler = void (*)(int32_t code);

// Returns the previous handler.
FatalErrorHandler SetFatalErrorHandler(FatalErrorHandler handler);
[[noreturn]] void EndWithFatalError(int32_t code);

// The size that was too large and the limit, for the crash report.
extern int64_t g_FatalSizeValue;
extern int64_t g_FatalSizeLimit;

// Ends the process when a byte count does not fit a signed 32-bit value.
inline constexpr int64_t kLargestSize = 0x7FFFFFFF;
[[noreturn]] void EndWithSizeOverflow(int64_t size);

inline int32_t CheckSizeFitsInt(int64_t size)
{
    if (size < 0 || size > kLargestSize) [[unlikely]]
        EndWithSizeOverflow(size);
    return static_cast<int32_t>(size);
}

} // namespace client
