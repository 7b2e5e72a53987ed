// Handles queued messages in slices of a few milliseconds, so that a wait goes on while windows stay alive.
#pragma once

#include "base/client.h"

#include "platform/system/clock.h"
#include "platform/window/queue.h"

namespace client {

inline constexpr int32_t kMessageSlice = 16; // ms

// Passes the messages that `take` finds to `visit`, until there are no more or one is newer than one slice.
template <class Take, class Visit> void PumpSlice(Take take, Visit visit)
{
    const DWORD start = GetTickCount();
    MSG message;
    while (take(message)) {
        if (message.message == WM_QUIT) {
            // The quit message is posted again, so that the thread ends when the wait is over.
            PostQuitMessage(static_cast<int>(message.wParam));
            return;
        }
        visit(message);
        if (static_cast<int32_t>(message.time - start) > kMessageSlice)
            return;
    }
}

template <class Visit> void PumpSlice(HWND window, UINT first, UINT last, Visit visit)
{
    PumpSlice([=](MSG& message) { return PeekMessage(&message, window, first, last, PM_REMOVE); }, visit);
}

inline void PumpPaint()
{
    PumpSlice(0, WM_PAINT, WM_PAINT, [](const MSG& message) { DispatchMessage(&message); });
}

} // namespace client
