// The window messages that a server may send: mouse and keyboard input, and messages whose parameters are plain
// numbers. All others are refused, since their receivers expect addresses in this process, or delete objects.
#pragma once

#include "platform/window/messages.h"

namespace client {

constexpr bool MayComeFromServer(UINT message)
{
    constexpr UINT kButtonClick = 0xF5;
    constexpr struct
    {
        UINT first;
        UINT last;
    } kAllowed[] = {
        {WM_NULL, WM_NULL},
        {WM_GETTEXTLENGTH, WM_GETTEXTLENGTH},
        {WM_CLOSE, WM_CLOSE},
        {WM_CANCELMODE, WM_CANCELMODE},
        {WM_NCHITTEST, WM_NCHITTEST},
        {kButtonClick, kButtonClick},
        {WM_KEYFIRST, WM_KEYLAST},
        {WM_COMMAND, WM_SYSCOMMAND},
        {WM_HSCROLL, WM_VSCROLL},
        {WM_MOUSEFIRST, WM_MOUSELAST},
        {WM_CUT, WM_UNDO},
    };
    for (const auto& range : kAllowed) {
        if (message >= range.first && message <= range.last)
            return true;
    }
    return false;
}

} // namespace client
