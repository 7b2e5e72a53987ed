// A line around widgets that show the keyboard focus in no other way.
#pragma once

#include "graphics/drawing/frames.h"
#include "graphics/gdi/snapshot_flag.h"
#include "platform/window/input.h"
#include "platform/window/look.h"
#include "platform/window/window.h"

namespace client {

// `dc` must be the context of the whole window, including its frame.
inline void DrawFocusLine(HDC dc, HWND window)
{
    const HWND focus = platform::GetFocus();
    if (t_SnapshotRendering || (focus != window && !platform::IsChild(window, focus)))
        return;
    RECT rect;
    platform::GetWindowRect(window, &rect);
    OffsetRect(&rect, -rect.left, -rect.top);
    DrawRectFrameFromRect(dc, rect, platform::look::kAccent);
}

} // namespace client
