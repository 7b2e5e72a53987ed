#include "forms/window_owners.h"

#include "forms/element.h"

#include "base/records/hash_tables.h"

#include "platform/window/window.h"

namespace client {

namespace {

using Table = T_TypedHashtable<C_Client__Element, int32_t>;

// Elements live on the thread of their windows, so each thread has tables of its own.
Table& TableOf(WindowRole role)
{
    thread_local Table mainWindows(false, 401);
    thread_local Table innerWindows(false, 47);
    return role == WindowRole::Main ? mainWindows : innerWindows;
}

int32_t KeyOf(HWND window)
{
    return static_cast<int32_t>(window);
}

} // namespace

void RegisterElementWindow(HWND window, C_Client__Element* element, WindowRole role)
{
    TableOf(role).SetAt(KeyOf(window), element);
}

C_Client__Element* UnregisterElementWindow(HWND window, WindowRole role)
{
    return TableOf(role).RemoveKey(KeyOf(window));
}

C_Client__Element* FindElementOfWindow(HWND window, WindowRole role)
{
    return window ? TableOf(role).Lookup(KeyOf(window)) : nullptr;
}

C_Client__Element* FindOwnerOfWindow(HWND window)
{
    C_Client__Element* element = FindElementOfWindow(window);
    return element ? element : FindElementOfWindow(window, WindowRole::Inner);
}

C_Client__Element* FindElementAround(HWND window)
{
    while (window && !FindElementOfWindow(window))
        window = GetParent(window);
    return FindElementOfWindow(window);
}

bool IsInside(HWND window, const C_Client__Element& element)
{
    return window == element.GetHwnd() || IsChild(element.GetHwnd(), window);
}

// Frames are in no table and do not count here: otherwise two of them would change places for ever.
void PutBehindElements(HWND frame)
{
    for (HWND below = GetWindow(frame, GW_HWNDNEXT); below; below = GetWindow(below, GW_HWNDNEXT)) {
        if (FindElementOfWindow(below)) {
            SetWindowPos(frame, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
            return;
        }
    }
}

} // namespace client
