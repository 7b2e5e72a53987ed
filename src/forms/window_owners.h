// Which element a window belongs to. Shared by all user-interface threads; nothing here owns an element.
#pragma once

#include "base/client.h"

namespace client {

class C_Client__Element;

// Main windows of elements, and the edit lines inside combo boxes and fields.
enum class WindowRole { Main, Inner };

void RegisterElementWindow(HWND window, C_Client__Element* element, WindowRole role = WindowRole::Main);
// The element that the window had, or null.
C_Client__Element* UnregisterElementWindow(HWND window, WindowRole role = WindowRole::Main);
C_Client__Element* FindElementOfWindow(HWND window, WindowRole role = WindowRole::Main);
// The innermost element that the window belongs to or lies in, since some have the keyboard in a window of their own inside;
// null outside of all forms, as in lists and menus.
C_Client__Element* FindElementAround(HWND window);

// Below everything that lies on a frame.
void PutBehindElements(HWND frame);

} // namespace client
