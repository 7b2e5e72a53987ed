// The caret is shown over a window's picture without being part of it. It is added when the picture is shown, so that
// painting does not affect it.
#include "platform/draw/bitmap.h"
#include "platform/window/input.h"
#include "platform/window/input_state.h"
#include "platform/window/painting.h"
#include "platform/window/thread_queue.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace platform {

namespace {

// Flips the 24 colour bits and leaves the top byte alone, so 0xFF000000 becomes 0xFFFFFFFF.
void Invert(uint32_t& pixel)
{
    pixel ^= 0x00FFFFFF;
}

} // namespace

// Copies the part of the area that lies on the surface and then inverts the caret in the copy, so
// the surface itself stays unchanged. Pixels outside the surface are not written, and the result
// is still true.
bool ReadWindowPicture(HWND handle, const RECT& area, uint32_t* pixels, ptrdiff_t stride, bool withCaret)
{
    // Shared ownership keeps the top level alive after the tree lock is released, so copying
    // pixels does not hold up the tree.
    std::shared_ptr<TopLevel> top;
    RECT caret;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window || !window->top)
            return false;
        top = window->top;
        if (withCaret)
            caret = top->caret;
    }
    // The buffer begins at the corner of the area, and stride counts bytes, hence the step through
    // std::byte.
    const auto at = [&](int x, int y) -> uint32_t& {
        auto* row = reinterpret_cast<std::byte*>(pixels) + (y - area.top) * stride;
        return reinterpret_cast<uint32_t*>(row)[x - area.left];
    };
    RECT inside;
    {
        const std::lock_guard guard(top->surface->Lock());
        inside = Intersection(area, top->surface->Rect()); // the window may just be changing its size
        for (int y = inside.top; y < inside.bottom; ++y)
            std::memcpy(&at(inside.left, y), top->surface->Pixels(y) + inside.left,
                        static_cast<size_t>(inside.right - inside.left) * 4);
    }
    // Clipping to what was copied keeps the inversion inside the buffer.
    const RECT shownCaret = Intersection(caret, inside);
    for (int y = shownCaret.top; y < shownCaret.bottom; ++y)
        for (int x = shownCaret.left; x < shownCaret.right; ++x)
            Invert(at(x, y));
    return true;
}

// --- Caret ----------------------------------------------------------------------------------------------------------

void PlaceCaret(ThreadQueue& queue)
{
    const ThreadQueue::Caret& caret = queue.caret;
    if (!caret.window && !queue.caretShownOn)
        return;
    const TreeLock lock;
    const Window* window = FindWindowObject(caret.window);
    TopLevel* top = nullptr;
    RECT rect;
    if (window && caret.hidden <= 0 && Input().inFront) {
        const POINT origin = OriginInSurface(window);
        const int left = origin.x + caret.position.x;
        const int upper = origin.y + caret.position.y;
        // Clips to the bounding box of the visible region. With origin (20, 30), position (10, 5)
        // and size 2 x 16, this starts from {30, 35, 32, 51}.
        rect = Intersection({left, upper, left + caret.size.cx, upper + caret.size.cy},
                            VisibleRegion(window, false).Bounds());
        top = RootOf(const_cast<Window*>(window))->top.get();
    }
    const Window* formerWindow = FindWindowObject(queue.caretShownOn);
    TopLevel* const former = formerWindow ? formerWindow->top.get() : nullptr;
    if (former == top && (!top || top->caret == rect))
        return;
    // The old place is cleared before the new one is set, because both may belong to the same top
    // level; each is damaged so that it is shown anew.
    if (former)
        former->AddDamage(std::exchange(former->caret, {}));
    if (top) {
        top->caret = rect;
        top->AddDamage(rect);
    }
    queue.caretShownOn = top ? top->window : 0;
}

BOOL CreateCaret(HWND window, HBITMAP bitmap, int width, int height)
{
    DestroyCaret();
    if (!IsWindow(window))
        return FALSE;
    BITMAP picture;
    // Handles 0 and 1 stand for no real bitmap, so the given size holds; otherwise the bitmap
    // supplies only the size.
    if (bitmap > 1 && GetObject(bitmap, sizeof picture, &picture)) {
        width = picture.bmWidth;
        height = picture.bmHeight;
    }
    // The hidden count starts at 1, so the caret appears only after ShowCaret.
    ThreadQueue::Current().caret = {window, {std::max(width, 1), std::max(height, 1)}, {}, 1};
    return TRUE;
}

BOOL DestroyCaret()
{
    ThreadQueue& queue = ThreadQueue::Current();
    // Must be read before the reset below, which forgets the window.
    const bool known = IsWindow(queue.caret.window);
    queue.caret = ThreadQueue::Caret();
    PlaceCaret(queue);
    return known;
}

BOOL SetCaretPos(int x, int y)
{
    ThreadQueue& queue = ThreadQueue::Current();
    queue.caret.position = {x, y};
    PlaceCaret(queue);
    return queue.caret.window != 0;
}

BOOL GetCaretPos(POINT* point)
{
    if (!point)
        return FALSE;
    *point = ThreadQueue::Current().caret.position;
    return TRUE;
}

BOOL ShowCaret(HWND window)
{
    ThreadQueue& queue = ThreadQueue::Current();
    if (!queue.caret.window || (window && window != queue.caret.window))
        return FALSE;
    // The count stops at 0, so surplus calls do not add up.
    if (queue.caret.hidden > 0)
        --queue.caret.hidden;
    PlaceCaret(queue);
    return TRUE;
}

} // namespace platform
