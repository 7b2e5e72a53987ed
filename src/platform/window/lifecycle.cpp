// Creates and destroys windows.
#include "platform/system/errors.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

#include <algorithm>

namespace platform {

namespace {

// CreateWindowEx replaces this handle with 0 before it looks up the parent, so it is never
// searched for in the window table there.
constexpr HWND kDesktop = 0x00010001;

// A function that CreateWindowEx calls once with the new handle, before WM_CREATE is sent.
struct CreationCall
{
    CREATIONPROC procedure = nullptr;
    void* object = nullptr;
};
// Each thread has its own slot, so a call set on one thread cannot be used up by a window that
// another thread creates.
thread_local CreationCall gNextCreation;

RECT FirstPlace(const CREATESTRUCT& create)
{
    return PlaceFromSize(create.x, create.y, create.cx, create.cy);
}

// Must run under the tree lock, because it adds to the window table and links into the tree. For a
// top-level window, `hwndParent` names the owner and not a parent.
Window* MakeWindow(const CREATESTRUCT& create, std::shared_ptr<const WindowClass> windowClass, bool topLevel)
{
    Window* parent = topLevel ? nullptr : FindWindowObject(create.hwndParent);
    auto made = std::make_unique<Window>();
    Window* window = made.get();
    window->windowClass = std::move(windowClass);
    window->procedure = window->windowClass->procedure;
    // CreateWindowEx reads these bits from its own `style` argument for the closing ShowWindow.
    window->style =
        static_cast<DWORD>(create.style) & ~(WS_VISIBLE | WS_MAXIMIZE | WS_MINIMIZE); // these states are set later
    window->exStyle = create.dwExStyle;
    window->id = static_cast<int32_t>(create.hMenu);
    if (create.lpszName)
        window->text = create.lpszName;
    // This ties the window to the creating thread: DestroyWindow refuses calls from any other.
    window->queue = &ThreadQueue::Current();
    window->rect = FirstPlace(create);
    // A provisional client area without a frame, until CreateWindowEx calls CalculateClient.
    window->client = {0, 0, window->Width(), window->Height()};
    window->handle = WindowTable().Add(std::move(made));
    if (!window->handle)
        return nullptr;
    if (!topLevel) {
        // A new child is put below its siblings.
        LinkAtBottom(window, parent);
        return window;
    }
    // Built only after the table has assigned the handle, which it needs.
    window->top = std::make_shared<TopLevel>(window->handle, window->Width(), window->Height());
    // DestroyOwned finds owned windows by comparing this handle, so the owner's root is stored
    // even if the caller named a child.
    if (Window* owner = FindWindowObject(create.hwndParent)) {
        owner = RootOf(owner);
        window->owner = owner->handle;
        window->exStyle |= owner->exStyle & WS_EX_TOPMOST;
    }
    LinkOnTop(window);
    return window;
}

// Position and size are replaced independently, and only `x` and `cx` are tested: a default `x`
// also discards `y`. With the fallback area of 1024 x 768, all defaults give position 26, 26 and
// size 768 x 576.
void DefaultPlace(CREATESTRUCT& create)
{
    if (create.x != CW_USEDEFAULT && create.cx != CW_USEDEFAULT)
        return;
    const RECT work = Monitors().empty() ? RECT{0, 0, 1024, 768} : Monitors().front().work;
    if (create.x == CW_USEDEFAULT) {
        create.x = work.left + 26;
        create.y = work.top + 26;
    }
    if (create.cx == CW_USEDEFAULT) {
        // Multiplying first loses less to rounding: a width of 1366 gives 1024, while dividing
        // first would give 1023.
        create.cx = (work.right - work.left) * 3 / 4;
        create.cy = (work.bottom - work.top) * 3 / 4;
    }
}

// Lists a window and all windows inside of it, with the window itself first.
void Collect(const Window* window, std::vector<HWND>& handles)
{
    // Parents come before their children. DestroyWindow relies on this order, forwards for
    // WM_DESTROY and backwards for Finish.
    handles.push_back(window->handle);
    for (const Window* child = window->children.top; child; child = child->lower)
        Collect(child, handles);
}

void DestroyOwned(HWND owner)
{
    // Handles are gathered first, because destroying a window changes the list that is being
    // walked and sends messages, which must not happen under the lock.
    std::vector<HWND> owned;
    {
        const TreeLock lock;
        for (const Window* window = TopLevels().top; window; window = window->lower) {
            if (window->owner != owner)
                continue;
            // DestroyWindow only works on the window's own thread, so windows of other threads are
            // handed to their queues.
            if (window->queue == &ThreadQueue::Current())
                owned.push_back(window->handle);
            else
                window->queue->Call([handle = window->handle] { DestroyWindow(handle); });
        }
    }
    for (const HWND window : owned)
        DestroyWindow(window);
}

// The handle must still be valid while the last message is handled.
void Finish(HWND handle)
{
    CallWindow(handle, WM_NCDESTROY, 0, 0);
    bool topLevel = false;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        // The procedure may have removed the window while it handled the message.
        if (!window)
            return;
        // Read before EraseTree, as the object must not be used afterwards.
        topLevel = window->IsTopLevel();
        EraseTree(window);
    }
    if (topLevel)
        GetDisplay().Destroy(handle);
}

} // namespace

HWND GetDesktopWindow()
{
    return kDesktop;
}

// The order matters: the window is linked under the lock, then shown to the display, the creation
// call and finally its own procedure. The lock is released before these calls, so only the handle
// is carried on, and the window is looked up again where its data is needed.
HWND CreateWindowEx(DWORD exStyle, const WCHAR* className, const WCHAR* text, DWORD style, int x, int y, int width,
                    int height, HWND parent, HMENU menuOrId, HINSTANCE instance, void* parameter)
{
    // A child of the desktop is a top-level window that is never activated, such as a drop-down list.
    const bool onDesktop = parent == kDesktop;
    const bool topLevel = !(style & WS_CHILD) || onDesktop;
    // The values follow the member order of CREATESTRUCT, where height precedes width and `y`
    // precedes `x`.
    CREATESTRUCT create{parameter, instance, menuOrId, onDesktop ? 0 : parent,   height,
                        width,     y,        x,        static_cast<LONG>(style), text,
                        className, exStyle};
    DefaultPlace(create);
    HWND handle = 0;
    {
        const TreeLock lock;
        std::shared_ptr<const WindowClass> windowClass = FindWindowClass(className);
        const Window* parentWindow = FindWindowObject(create.hwndParent);
        // A top-level window may have no owner, but an owner that is given must exist and not be
        // in destruction.
        const bool needsParent = !topLevel || create.hwndParent;
        if (!windowClass || (needsParent && (!parentWindow || parentWindow->isBeingDestroyed))) {
            SetLastError(windowClass ? ERROR_INVALID_HANDLE : ERROR_INVALID_PARAMETER);
            return 0;
        }
        const Window* window = MakeWindow(create, std::move(windowClass), topLevel);
        if (!window) {
            SetLastError(ERROR_NOT_ENOUGH_MEMORY);
            return 0;
        }
        handle = window->handle;
    }
    if (topLevel)
        CreateOnDisplay(handle);
    // The slot is emptied before the call, so windows created inside the procedure do not trigger
    // it again.
    if (const CreationCall call = std::exchange(gNextCreation, {}); call.procedure)
        call.procedure(handle, call.object);
    // Done before WM_CREATE, so that its handler already finds the real client area.
    CalculateClient(handle);
    if (CallWindow(handle, WM_CREATE, 0, reinterpret_cast<LPARAM>(&create)) == -1) {
        DestroyWindow(handle);
        return 0;
    }
    RECT client;
    RECT place;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        // The WM_CREATE handler may have destroyed the window.
        if (!window)
            return 0;
        client = window->client;
        place = window->rect;
    }
    CallWindow(handle, WM_SIZE, SIZE_RESTORED, MAKELPARAM(client.right - client.left, client.bottom - client.top));
    // Reports the corner of the client area: a window at 100 whose client area starts at 4 gives
    // 104.
    CallWindow(handle, WM_MOVE, 0, MAKELPARAM(place.left + client.left, place.top + client.top));
    if (style & WS_VISIBLE)
        ShowWindow(handle, !topLevel             ? SW_SHOWNA
                           : style & WS_MAXIMIZE ? SW_SHOWMAXIMIZED
                           : style & WS_MINIMIZE ? SW_SHOWMINIMIZED
                                                 : SW_SHOWNORMAL);
    return IsWindow(handle) ? handle : 0;
}

// Works in phases: owned windows go first, the window is hidden, WM_DESTROY runs from parents to
// children, and the windows are erased from children to parents.
BOOL DestroyWindow(HWND handle)
{
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window || window->isBeingDestroyed || window->queue != &ThreadQueue::Current()) {
            SetLastError(window ? ERROR_ACCESS_DENIED : ERROR_INVALID_HANDLE);
            return FALSE;
        }
        // Set before any message is sent, so a nested DestroyWindow fails and CreateWindowEx
        // accepts no new children here.
        window->isBeingDestroyed = true;
    }
    DestroyOwned(handle);
    ShowWindow(handle, SW_HIDE);

    std::vector<HWND> family;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window)
            return TRUE;
        Collect(window, family);
    }
    // Windows that were moved out during these calls are not destroyed.
    const auto findInside = [handle](HWND window) -> Window* {
        Window* const found = FindWindowObject(window);
        return IsInside(found, FindWindowObject(handle)) ? found : nullptr;
    };
    for (const HWND window : family) {
        {
            const TreeLock lock;
            if (!findInside(window))
                continue;
        }
        CallWindow(window, WM_DESTROY, 0, 0);
        const TreeLock lock;
        // Looked up again, because the handler may have moved or destroyed the window. Until this
        // point, children could still be created in it.
        if (Window* const notified = findInside(window))
            notified->isBeingDestroyed = true;
    }
    // Now the children are destroyed first, including those that were created or moved in during these calls.
    family.clear();
    {
        const TreeLock lock;
        if (const Window* window = FindWindowObject(handle))
            Collect(window, family);
    }
    // Input lets go of the whole family before the first window is erased.
    for (const HWND window : family)
        DropWindowFromInput(window);
    for (auto window = family.rbegin(); window != family.rend(); ++window)
        Finish(*window);
    return TRUE;
}

// Only one call is kept per thread; a second one before the creation replaces the first. `object`
// must stay valid until then.
void CallAtNextCreation(CREATIONPROC procedure, void* object)
{
    gNextCreation = {procedure, object};
}

// A window in destruction still counts until it is erased. For windows of other threads, the
// answer may be outdated on return.
BOOL IsWindow(HWND handle)
{
    const TreeLock lock;
    return FindWindowObject(handle) != nullptr;
}

} // namespace platform
