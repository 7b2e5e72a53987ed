/*
 * Ends the process with an exit code, after calling the handler if one is set.
 */
#include "base/fatal.h"

#include "platform/system/process.h"

#include <atomic>

namespace client {

int64_t g_FatalSizeValue = 0;
int64_t g_FatalSizeLimit = 0;

namespace {
std::atomic<FatalErrorHandler> handlerInPlace{nullptr};
}

FatalErrorHandler SetFatalErrorHandler(FatalErrorHandler handler)
{
    return handlerInPlace.exchange(handler);
}

void EndWithFatalError(int32_t code)
{
    if (FatalErrorHandler handler = handlerInPlace.load())
        handler(code);
    // Reached even when the handler returns, which keeps the promise of [[noreturn]].
    EndProcess(static_cast<DWORD>(code));
}

void EndWithSizeOverflow(int64_t size)
{
    // Stored first, since the next call never returns.
    g_FatalSizeValue = size;
    g_FatalSizeLimit = kLargestSize;
    EndWithFatalError(kExitSizeOverflow);
}

} // namespace client
