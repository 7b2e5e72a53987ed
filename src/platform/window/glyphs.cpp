/*
 * Computes, for a pixel's centre, how far it lies inside a shape and blends the colour in by that
 * amount, which gives smooth edges without a larger intermediate picture. The check mark and the
 * arrow turn their rectangle into points for the line function; lines and ellipses pass a coverage
 * formula to one shared pixel loop. The formulas work in the caller's coordinates, while the loop
 * runs in those of the surface.
 */
#include "platform/window/glyphs.h"

#include "platform/draw/painting.h"
#include "platform/draw/surface.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace platform {

namespace {

// Blends two channels in one multiplication. The weights add up to 256, so a channel reaches at
// most 255 * 256 and stays within the gap of eight bits above it. With ink 128, colour 255 over 0
// gives 255 * 128 >> 8 = 127; with 256 the colour comes out exactly. The top byte of the result is
// 0.
uint32_t Inked(uint32_t pixel, uint32_t colour, uint32_t ink) // ink: 0 to 256
{
    const uint32_t even = (((colour & 0xFF00FF) * ink + (pixel & 0xFF00FF) * (256 - ink)) >> 8) & 0xFF00FF;
    const uint32_t odd = (((colour & 0x00FF00) * ink + (pixel & 0x00FF00) * (256 - ink)) >> 8) & 0x00FF00;
    return even | odd;
}

// `ink` returns how much of a pixel is covered. It gets the coordinates of the pixel's centre.
template <class Ink> void Shade(HDC dc, const RECT& rect, COLORREF colour, Ink ink)
{
    Context* context = FindContext(dc);
    if (!context)
        return;
    const int dx = context->Dx();
    const int dy = context->Dy();
    // A COLORREF has red in its lowest byte, the pixels have blue there.
    const uint32_t rgb = SwapRedBlue(colour);
    const RECT target = Moved(rect, dx, dy);
    const Drawing drawing(*context, target);
    drawing.ForEachPart(target, [&](const RECT& part) {
        for (int y = part.top; y < part.bottom; ++y)
            for (int x = part.left; x < part.right; ++x) {
                // Back to the caller's coordinates; the half leads from the pixel's corner to its
                // centre.
                const float covered = ink(static_cast<float>(x - dx) + 0.5f, static_cast<float>(y - dy) + 0.5f);
                if (covered > 0) {
                    uint32_t& pixel = *drawing.At(x, y);
                    // Coverage above 1 must be cut off, or the weight of the old pixel, 256 - ink,
                    // would wrap around.
                    pixel = Inked(pixel, rgb, static_cast<uint32_t>(std::min(covered, 1.0f) * 256));
                }
            }
    });
}

// The two points must differ, because the squared length is the divisor. The clamp makes points
// beyond an end measure to that end: from (0,0) to (4,0), the point (6,0) gets 24 / 16 = 1.5, cut
// to 1, and the distance 2.
float DistanceToLine(float x, float y, GlyphPoint from, GlyphPoint to)
{
    const float dx = to.x - from.x;
    const float dy = to.y - from.y;
    const float along = std::clamp(((x - from.x) * dx + (y - from.y) * dy) / (dx * dx + dy * dy), 0.0f, 1.0f);
    return std::hypot(x - from.x - along * dx, y - from.y - along * dy);
}

} // namespace

void DrawSmoothLine(HDC dc, const RECT& rect, std::initializer_list<GlyphPoint> points, float thickness,
                    COLORREF colour)
{
    const GlyphPoint* const first = points.begin();
    Shade(dc, rect, colour, [&](float x, float y) {
        // Taking the nearest stroke blends a joint once instead of twice. With fewer than two
        // points the distance stays huge, and nothing is drawn.
        float distance = std::numeric_limits<float>::max();
        for (size_t i = 1; i < points.size(); ++i)
            distance = std::min(distance, DistanceToLine(x, y, first[i - 1], first[i]));
        // The edge fades over one pixel: at thickness 2, coverage is full up to distance 0.5, half
        // at 1 and zero from 1.5.
        return thickness / 2 + 0.5f - distance;
    });
}

void DrawSmoothEllipse(HDC dc, const RECT& rect, COLORREF colour)
{
    const float x0 = static_cast<float>(rect.left + rect.right) / 2;
    const float y0 = static_cast<float>(rect.top + rect.bottom) / 2;
    const float across = static_cast<float>(rect.right - rect.left) / 2;
    const float down = static_cast<float>(rect.bottom - rect.top) / 2;
    Shade(dc, rect, colour, [&](float x, float y) {
        if (across == down)
            return across + 0.5f - std::hypot(x - x0, y - y0);
        // The distance to the line of an ellipse, near enough.
        const float dx = (x - x0) / across, dy = (y - y0) / down;
        // Dividing 1 - part by the steepness of `part`, which is slope / part, turns it into
        // pixels. With half axes 10 and 5, a point 9 to the right has part 0.9 and slope 0.09, so
        // it lies 1 pixel inside.
        const float part = std::hypot(dx, dy); // 1 on the line
        const float slope = std::hypot(dx / across, dy / down);
        // In the exact centre the slope is 0 and cannot divide; that pixel is fully covered.
        return slope > 0 ? (1 - part) * part / slope + 0.5f : 1.0f;
    });
}

void DrawCheckMark(HDC dc, const RECT& box, COLORREF colour)
{
    const float x = static_cast<float>(box.left);
    const float y = static_cast<float>(box.top);
    const float w = static_cast<float>(box.right - box.left);
    const float h = static_cast<float>(box.bottom - box.top);
    // A box of 16 by 16 at the origin gives (3.68, 8.32), (6.72, 11.36), (12.48, 4.8) and
    // thickness 2.
    DrawSmoothLine(dc, box,
                   {{x + 0.23f * w, y + 0.52f * h}, {x + 0.42f * w, y + 0.71f * h}, {x + 0.78f * w, y + 0.3f * h}},
                   w / 8, colour);
}

void DrawChevron(HDC dc, const RECT& rect, Toward direction, COLORREF colour)
{
    const float x = static_cast<float>(rect.left + rect.right) / 2;
    const float y = static_cast<float>(rect.top + rect.bottom) / 2;
    const float room = static_cast<float>(std::min(rect.right - rect.left, rect.bottom - rect.top));
    const float scale = static_cast<float>(ScreenDpi()) / 96;
    // Half of the length across the arrow's direction.
    const float half = std::clamp(room / 2 - 1.5f * scale, 1.5f * scale, 4 * scale);
    const float step = half / 2;
    const float thickness = 1.3f * scale;
    // The middle point is the tip. y grows downwards, so the tip of Up has the smaller y.
    switch (direction) {
    case Toward::Up:
        return DrawSmoothLine(dc, rect, {{x - half, y + step}, {x, y - step}, {x + half, y + step}}, thickness, colour);
    case Toward::Down:
        return DrawSmoothLine(dc, rect, {{x - half, y - step}, {x, y + step}, {x + half, y - step}}, thickness, colour);
    case Toward::Left:
        return DrawSmoothLine(dc, rect, {{x + step, y - half}, {x - step, y}, {x + step, y + half}}, thickness, colour);
    case Toward::Right:
        return DrawSmoothLine(dc, rect, {{x - step, y - half}, {x + step, y}, {x - step, y + half}}, thickness, colour);
    }
}

} // namespace platform
