// Overlays are shown over a window's picture without being part of it: the caret and rubber bands. They are added when
// the picture is shown, so that painting does not affect them.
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

// Flips the three colour bytes and leaves the top byte as it is: 0xFF102030 becomes 0xFFEFDFCF. A
// second call on the same pixel restores it, so overlays that cross cancel each other there.
void Invert(uint32_t& pixel)
{
    pixel ^= 0x00FFFFFF;
}

// Calls draw(x, y) for each pixel of a frame that is in the area.
template <class Draw> void ForFrame(const RECT& frame, int thickness, const RECT& area, Draw draw)
{
    const RECT inner = {frame.left + thickness, frame.top + thickness, frame.right - thickness,
                        frame.bottom - thickness};
    // The ring is the frame minus its inside, so a corner belongs to one shape and not to two
    // overlapping edges. That matters for inverting, where a second visit would undo the first.
    Region ring(frame);
    ring.Subtract(inner);
    ring.Intersect(area);
    for (const RECT side : ring)
        for (int y = side.top; y < side.bottom; ++y)
            for (int x = side.left; x < side.right; ++x)
                draw(x, y);
}

} // namespace

// Copies the pixels first and then inverts the overlays in the copy, so the surface itself stays
// untouched. `pixels` points to the pixel at the area's left top corner, and `stride` is in bytes.
// Parts of the area outside the surface are not written. Fails for an unknown window and for one
// that is not top-level.
bool ReadWindowPicture(HWND handle, const RECT& area, uint32_t* pixels, ptrdiff_t stride, bool withOverlays)
{
    // The shared pointer keeps the surface alive after the tree lock is released, so the copying
    // below does not hold up the tree. Caret and bands are copied for the same reason.
    std::shared_ptr<TopLevel> top;
    RECT caret;
    std::vector<Band> bands;
    {
        const TreeLock lock;
        const Window* window = FindWindowObject(handle);
        if (!window || !window->top)
            return false;
        top = window->top;
        if (withOverlays) {
            caret = top->caret;
            bands = top->bands;
        }
    }
    // Takes surface coordinates. With an area at (100, 50) and a stride of 400, the pixel (103,
    // 52) lies 2 * 400 + 3 * 4 = 812 bytes into the buffer.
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
    // Clipped to `inside` and not to `area`, because the rest of the buffer has received no pixels
    // to invert.
    const RECT shownCaret = Intersection(caret, inside);
    for (int y = shownCaret.top; y < shownCaret.bottom; ++y)
        for (int x = shownCaret.left; x < shownCaret.right; ++x)
            Invert(at(x, y));
    for (const Band& band : bands) {
        const bool thick = band.style == BandStyle::Thick;
        // A thin band inverts every second pixel, a thick one is solid. The pattern depends on
        // surface coordinates, so it fits together when neighbouring areas are read separately.
        ForFrame(band.rect, thick ? 3 : 1, inside, [&](int x, int y) {
            if (thick || (x + y) % 2 == 0)
                Invert(at(x, y));
        });
    }
    return true;
}

// Keeps at most one band per window handle, stored with the top-level window. The former band is
// removed first, so a null `rect` just takes it away.
void SetBand(HWND handle, const RECT* rect, BandStyle style)
{
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    if (!window)
        return;
    TopLevel& top = *RootOf(window)->top;
    const auto band =
        std::find_if(top.bands.begin(), top.bands.end(), [&](const Band& known) { return known.window == handle; });
    if (band != top.bands.end()) {
        top.AddDamage(band->rect);
        top.bands.erase(band);
    }
    if (!rect)
        return;
    // Bands are kept in surface coordinates: {0, 0, 10, 10} in a window whose origin is (20, 30)
    // becomes {20, 30, 30, 40}.
    const POINT origin = OriginInSurface(window);
    top.bands.push_back({handle, Moved(*rect, origin.x, origin.y), style});
    top.AddDamage(top.bands.back().rect);
}

// --- Caret ----------------------------------------------------------------------------------------------------------

void PlaceCaret(ThreadQueue& queue)
{
    // The queue holds the caret that is wanted, the top-level window the rectangle that is shown.
    // This function brings the second in line with the first, so it must follow each change of the
    // caret that can be seen.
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
        // Position (5, 8) and size 2 x 16 in a window at (10, 20) give {15, 28, 17, 44}, which is
        // then cut to the bounds of the visible region.
        rect = Intersection({left, upper, left + caret.size.cx, upper + caret.size.cy},
                            VisibleRegion(window, false).Bounds());
        top = RootOf(const_cast<Window*>(window))->top.get();
    }
    // Looked up by handle, since the window that showed the caret may be gone. Then there is
    // nothing to remove.
    const Window* formerWindow = FindWindowObject(queue.caretShownOn);
    TopLevel* const former = formerWindow ? formerWindow->top.get() : nullptr;
    if (former == top && (!top || top->caret == rect))
        return;
    // The old rectangle must be cleared before the new one is stored: when the caret moves within
    // one top-level window, both are the same field.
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
    // The values 0 and 1 do not count as bitmaps, so the given size applies. From a real bitmap,
    // just the size is used.
    if (bitmap > 1 && GetObject(bitmap, sizeof picture, &picture)) {
        width = picture.bmWidth;
        height = picture.bmHeight;
    }
    // Starts with a hide count of 1, so the caret appears with the first ShowCaret.
    ThreadQueue::Current().caret = {window, {std::max(width, 1), std::max(height, 1)}, {}, 1};
    return TRUE;
}

BOOL DestroyCaret()
{
    ThreadQueue& queue = ThreadQueue::Current();
    // Must be read before the caret is reset, which clears the window.
    const bool known = IsWindow(queue.caret.window);
    queue.caret = ThreadQueue::Caret();
    PlaceCaret(queue);
    return known;
}

BOOL SetCaretPos(int x, int y)
{
    ThreadQueue& queue = ThreadQueue::Current();
    // Stored even without a caret, but then the result is FALSE, and CreateCaret resets the
    // position.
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
    // The count stops at 0, so surplus calls are not saved up against a later HideCaret. After two
    // calls of HideCaret, two of ShowCaret are needed.
    if (queue.caret.hidden > 0)
        --queue.caret.hidden;
    PlaceCaret(queue);
    return TRUE;
}

BOOL HideCaret(HWND window)
{
    ThreadQueue& queue = ThreadQueue::Current();
    if (!queue.caret.window || (window && window != queue.caret.window))
        return FALSE;
    ++queue.caret.hidden;
    PlaceCaret(queue);
    return TRUE;
}

} // namespace platform
