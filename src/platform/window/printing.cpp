// Draws windows into contexts of other surfaces, for snapshots and for painting without flicker.
#include "platform/draw/gdi.h"
#include "platform/window/painting.h"
#include "platform/window/tree.h"

namespace platform {

namespace {

// Windows create their own contexts for drawing their frames. While printTarget is set, these contexts draw into the
// picture.
void PrintFrame(HWND handle, HDC dc)
{
    const auto redirect = [handle](HDC target) {
        const TreeLock lock;
        if (Window* window = FindWindowObject(handle))
            window->printTarget = target;
    };
    redirect(dc);
    CallWindow(handle, WM_NCPAINT, 1, 0);
    redirect(0);
}

} // namespace

// Draws a window into a context, in which its corner is at `corner`. Marks, focus and selection do not change, because
// every window paints into the context that comes in the wParam of WM_PAINT.
void PrintTree(HWND handle, HDC dc, POINT corner, LPARAM flags)
{
    RECT frame;
    RECT client;
    std::vector<std::pair<HWND, POINT>> children;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window || (flags & PRF_CHECKVISIBLE && !window->IsVisible()))
            return;
        frame = {0, 0, window->Width(), window->Height()};
        client = window->client;
        for (const Window* child = flags & PRF_CHILDREN ? window->children.bottom : nullptr; child;
             child = child->higher)
            if (child->IsVisible())
                children.emplace_back(child->handle, POINT{child->rect.left, child->rect.top});
    }
    const int saved = SaveDC(dc);
    SetViewportOrgEx(dc, corner.x, corner.y, nullptr);
    IntersectClipRect(dc, frame.left, frame.top, frame.right, frame.bottom);
    if (flags & PRF_NONCLIENT)
        PrintFrame(handle, dc);
    const POINT origin = {corner.x + client.left, corner.y + client.top};
    SetViewportOrgEx(dc, origin.x, origin.y, nullptr);
    IntersectClipRect(dc, 0, 0, client.right - client.left, client.bottom - client.top);
    if (flags & PRF_ERASEBKGND)
        CallWindow(handle, WM_ERASEBKGND, dc, 0);
    if (flags & PRF_CLIENT)
        CallWindow(handle, WM_PAINT, dc, 0);
    for (const auto& [child, place] : children)
        PrintTree(child, dc, {origin.x + place.x, origin.y + place.y},
                  flags | PRF_NONCLIENT | PRF_CLIENT | PRF_ERASEBKGND);
    RestoreDC(dc, saved);
}

} // namespace platform
