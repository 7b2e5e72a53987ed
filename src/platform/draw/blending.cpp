/*
 * Blends a block of premultiplied pixels over a drawing, part by part and row by row. The variant
 * with a context first turns logical coordinates into surface ones.
 */
#include "platform/draw/blending.h"

#include <algorithm>

namespace platform {

void LayOver(const Drawing& drawing, const RECT& rect, const std::vector<uint32_t>& premultiplied)
{
    const ptrdiff_t stride = rect.right - rect.left;
    drawing.ForEachPart(rect, [&](const RECT& part) {
        for (int y = part.top; y < part.bottom; ++y) {
            // The block covers all of `rect`, so a part that begins 3 rows down and 2 pixels in
            // starts at index 3 * stride + 2.
            const uint32_t* source = premultiplied.data() + (y - rect.top) * stride + (part.left - rect.left);
            uint32_t* pixel = drawing.At(part.left, y);
            std::transform(pixel, pixel + (part.right - part.left), source, pixel, Over);
        }
    });
}

void LayOver(Context& context, const RECT& rect, const std::vector<uint32_t>& premultiplied)
{
    const RECT target = context.ToSurface(rect);
    LayOver(Drawing(context, target), target, premultiplied);
}

} // namespace platform
