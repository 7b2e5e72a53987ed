// Queued messages in slices: a wait goes on handling them without ever being kept for long.
#pragma once

#include "base/client.h"

#include "platform/system/clock.h"
#include "platform/window/queue.h"

namespace client {

inline constexpr int32_t kMessageSlice = 16; // ms

// Takes messages of that range and shows them to `visit`, up to the first that is newer than a slice.
template <class Visit> void PumpSlice(HWND window, UINT first, UINT last, Visit visit)
{
    const DWORD start = GetTickCount();
    MSG message;
    while (PeekMessage(&message, window, first, last, PM_REMOVE)) {
        if (message.message == WM_QUIT) {
            // The thread ends as soon as the wait does.
            PostQuitMessage(static_cast<int>(message.wParam));
            return;
        }
        visit(message);
        if (static_cast<int32_t>(message.time - start) > kMessageSlice)
            return;
    }
}

inline void PumpPaint()
{
    PumpSlice(0, WM_PAINT, WM_PAINT, [](const MSG& message) { DispatchMessage(&message); });
}

} // namespace client
