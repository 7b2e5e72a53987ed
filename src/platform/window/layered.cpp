// Windows whose pixels have an alpha channel, for shadows and overlays.
#include "platform/draw/blending.h"
#include "platform/draw/surface.h"
#include "platform/system/errors.h"
#include "platform/window/painting.h"
#include "platform/window/tree.h"

#include <algorithm>

namespace platform {

// Moves and sizes a top-level window, then copies the picture straight into its surface, with no
// WM_PAINT involved. The target context, the colour key and the flags are ignored; of `blend`,
// only the constant alpha counts.
BOOL UpdateLayeredWindow(HWND handle, HDC, const POINT* place, const SIZE* size, HDC sourceContext,
                         const POINT* sourcePoint, COLORREF, const BLENDFUNCTION* blend, DWORD)
{
    RECT rect;
    if (!GetWindowRect(handle, &rect) || GetAncestor(handle, GA_ROOT) != handle) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    const POINT corner = place ? *place : POINT{rect.left, rect.top};
    const SIZE extent = size ? *size : SIZE{rect.right - rect.left, rect.bottom - rect.top};
    SetWindowPos(handle, 0, corner.x, corner.y, extent.cx, extent.cy, SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOREDRAW);
    // Without a source, the call just moves or resizes the window.
    if (!sourceContext)
        return TRUE;

    POINT origin;
    const std::shared_ptr<Surface> source = GetDCSurface(sourceContext, &origin);
    std::shared_ptr<TopLevel> top;
    {
        const TreeLock lock;
        // Looked up after SetWindowPos, whose messages may have led to the window's end. The
        // shared pointer then keeps the top level alive beyond the lock.
        Window* window = FindWindowObject(handle);
        if (!window || !source || source->BitsPerPixel() != 32) {
            SetLastError(ERROR_INVALID_PARAMETER);
            return FALSE;
        }
        top = window->top;
        top->hasAlpha = true;
        // The picture is complete, so a pending paint must not draw over it.
        window->update.Clear();
        window->internalPaint = false;
    }
    const int dx = origin.x + (sourcePoint ? sourcePoint->x : 0);
    const int dy = origin.y + (sourcePoint ? sourcePoint->y : 0);
    const RECT all = top->surface->Rect();
    // In target coordinates. With a source 100 wide and an offset of 10, columns 0 to 89 can be
    // filled; pixels beyond that keep their old content.
    const RECT known = Intersection(all, Moved(source->Rect(), -dx, -dy));
    const uint32_t alpha = blend ? blend->SourceConstantAlpha : 255;
    {
        // Takes both locks together, so that two threads copying in opposite directions cannot
        // block each other.
        const std::scoped_lock guard(source->Lock(), top->surface->Lock());
        for (int y = known.top; y < known.bottom; ++y)
            std::transform(source->Pixels(y + dy) + known.left + dx, source->Pixels(y + dy) + known.right + dx,
                           top->surface->Pixels(y) + known.left,
                           [&](uint32_t pixel) { return alpha == 255 ? pixel : Faded(pixel, alpha); });
    }
    top->AddDamage(all);
    return TRUE;
}

} // namespace platform
