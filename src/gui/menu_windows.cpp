/*
 * Puts its own window procedure in front of the built-in one for menu windows, to draw a frame in
 * the palette's background colour and to report the left and right arrow keys. PrepareMenuWindows
 * registers the class and resets the state of the calling thread. MenuWindowProc then reads that
 * state for each message, and counts the framed windows to know when the last one has closed.
 */
#include "gui/menu_windows.h"

#include "graphics/drawing/frames.h"

#include "platform/controls/controls.h"
#include "platform/menu/menu.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <atomic>

namespace client {

namespace {

constexpr const char16_t* kMenuClass = u"#32768";

// The procedure of the platform's menu windows, which is the same for all threads.
std::atomic<WNDPROC> builtInProcedure{nullptr};

void DrawMenuFrame(HDC dc, HWND window)
{
    RECT rect;
    GetWindowRect(window, &rect);
    const COLORREF colour = GetMenuWindows().palette.background;
    // Two nested lines, each one pixel further in: a window 100 wide gets frames 98 and 96 wide.
    // The outermost pixels stay as the platform painted them.
    for (int32_t inset : {1, 2})
        DrawRectFrame(dc, inset, inset, rect.right - rect.left - 2 * inset, rect.bottom - rect.top - 2 * inset, colour);
}

LRESULT MenuWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    S_MenuWindows& state = GetMenuWindows();
    if (message == WM_KEYDOWN && (wParam == VK_LEFT || wParam == VK_RIGHT)) {
        state.arrowKey = wParam;
        const LRESULT result = CallWindowProc(builtInProcedure, window, message, wParam, lParam);
        // Works on a copy, because the callback may prepare another menu, which clears onArrowKey
        // while it is still running.
        if (const std::function<void()> follow = state.onArrowKey)
            follow(); // at once: the next key may be waiting already
        return result;
    }
    if (!state.isFramed)
        return CallWindowProc(builtInProcedure, window, message, wParam, lParam);

    switch (message) {
    case WM_CREATE: ++state.count; break;
    case WM_DESTROY:
        if (--state.count <= 0)
            state.isFramed = false;
        break;
    case WM_ERASEBKGND: return 1;
    case WM_NCPAINT: {
        const LRESULT result = CallWindowProc(builtInProcedure, window, message, wParam, lParam);
        const HDC dc = GetWindowDC(window);
        DrawMenuFrame(dc, window);
        ReleaseDC(window, dc);
        return result;
    }
    case WM_PRINT: {
        const LRESULT result = CallWindowProc(builtInProcedure, window, message, wParam, lParam);
        if (lParam & PRF_NONCLIENT)
            DrawMenuFrame(static_cast<HDC>(wParam), window);
        return result;
    }
    default: break;
    }
    return CallWindowProc(builtInProcedure, window, message, wParam, lParam);
}

void RegisterMenuWindowClass()
{
    RegisterControls();
    WNDCLASS menuClass;
    // If the class already has this procedure, storing it as the built-in one would make
    // MenuWindowProc call itself without end.
    if (!GetClassInfo(0, kMenuClass, &menuClass) || menuClass.lpfnWndProc == MenuWindowProc)
        return;
    builtInProcedure = menuClass.lpfnWndProc;
    menuClass.lpfnWndProc = MenuWindowProc;
    menuClass.lpszClassName = kMenuClass;
    RegisterClass(&menuClass);
}

} // namespace

S_MenuWindows& GetMenuWindows()
{
    thread_local S_MenuWindows windows;
    return windows;
}

// Clears the callback as well, so onArrowKey has to be set after this call and before the menu
// opens.
void PrepareMenuWindows(const S_MenuPalette& palette, bool framed)
{
    RegisterMenuWindowClass();
    S_MenuWindows& state = GetMenuWindows();
    state.palette = palette;
    state.isFramed = framed;
    state.count = 0;
    state.arrowKey = 0;
    state.onArrowKey = nullptr;
}

} // namespace client
