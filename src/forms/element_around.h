// Some elements have the keyboard in a window of their own inside.
#pragma once

#include "forms/window_owners.h"

#include "platform/window/window.h"

namespace client {

// The innermost element that the window belongs to or lies in; null outside of all forms, as in lists and menus.
inline C_Client__Element* FindElementAround(HWND window)
{
    while (window && !FindElementOfWindow(window))
        window = platform::GetParent(window);
    return FindElementOfWindow(window);
}

} // namespace client
