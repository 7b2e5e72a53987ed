// Finds the element of a window. Each thread knows only its own windows; nothing here owns an element.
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
C_Client__Element* FindOwnerOfWindow(HWND window); // in either role
// The innermost element to which the window belongs or in which it lies: some elements have the focus in an inner
// window. Null outside of all forms, as in lists and menus.
C_Client__Element* FindElementAround(HWND window);
bool IsInside(HWND window, const C_Client__Element& element); // also true for the element's own window

// Puts a frame behind the windows of all elements.
void PutBehindElements(HWND frame);

} // namespace client
