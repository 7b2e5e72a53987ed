// Fills, frames, rectangles, ellipses and polygons.
#include "platform/draw/fills.h"
#include "platform/draw/lines.h"
#include "platform/draw/painting.h"
#include "platform/draw/shapes.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <memory>

namespace platform {

namespace {

// The handle may also be the number of a system colour plus 1, as window classes give it.
std::shared_ptr<Brush> BrushOf(HBRUSH handle)
{
    return FindGdiObject<Brush>(handle >= 1 && handle <= 32 ? GetSysColorBrush(static_cast<int>(handle) - 1) : handle);
}

// Calls fill(strip) for the four sides of a frame, which do not overlap.
template <class Fill> void ForEachSide(const RECT& rect, int thickness, Fill fill)
{
    if (IsRectEmpty(rect))
        return;
    if (rect.right - rect.left <= 2 * thickness || rect.bottom - rect.top <= 2 * thickness) {
        fill(rect);
        return;
    }
    fill(RECT{rect.left, rect.top, rect.right, rect.top + thickness});
    fill(RECT{rect.left, rect.bottom - thickness, rect.right, rect.bottom});
    fill(RECT{rect.left, rect.top + thickness, rect.left + thickness, rect.bottom - thickness});
    fill(RECT{rect.right - thickness, rect.top + thickness, rect.right, rect.bottom - thickness});
}

RECT Ordered(const RECT& rect)
{
    return {std::min(rect.left, rect.right), std::min(rect.top, rect.bottom), std::max(rect.left, rect.right),
            std::max(rect.top, rect.bottom)};
}

// A shape with outline and inside. Without a pen it is one pixel smaller at the right and at the bottom.
template <class MakeShape> void DrawFigure(Context& context, RECT rect, MakeShape makeShape)
{
    const Pen& pen = *context.now.pen;
    rect = context.ToSurface(Ordered(rect));
    if (pen.style == PS_NULL) {
        --rect.right;
        --rect.bottom;
        Fill(context, makeShape(rect), Ink(context, *context.now.brush), context.now.rop2);
        return;
    }
    if (pen.style != PS_INSIDEFRAME) {
        const int before = pen.width / 2;
        const int after = (pen.width - 1) / 2;
        rect = {rect.left - before, rect.top - before, rect.right + after, rect.bottom + after};
    }
    Region inside = makeShape(rect);
    const Region edge = Outline(inside, pen.width, pen.width);
    inside.Subtract(edge);
    Fill(context, inside, Ink(context, *context.now.brush), context.now.rop2);
    Fill(context, edge, Ink(PenColour(context)), context.now.rop2);
}

} // namespace

int FillRect(HDC dc, const RECT* rect, HBRUSH handle)
{
    Context* context = FindContext(dc);
    const std::shared_ptr<Brush> brush = BrushOf(handle);
    if (!context || !rect || !brush)
        return 0;
    Fill(*context, context->ToSurface(*rect), Ink(*context, *brush));
    return 1;
}

void FillSolidRect(HDC dc, const RECT& rect, COLORREF colour)
{
    if (Context* const context = FindContext(dc))
        Fill(*context, context->ToSurface(rect), Ink(SwapRedBlue(colour & kRgb)));
}

void FillSolidRects(HDC dc, std::span<const SolidRect> rects)
{
    Context* const context = FindContext(dc);
    if (!context)
        return;
    RECT around;
    for (const SolidRect& solid : rects)
        around = Bounds(around, solid.rect);
    const Drawing drawing(*context, context->ToSurface(around));
    for (const SolidRect& solid : rects)
        Fill(drawing, context->ToSurface(solid.rect), Ink(SwapRedBlue(solid.colour & kRgb)));
}

int FrameRect(HDC dc, const RECT* rect, HBRUSH handle)
{
    Context* context = FindContext(dc);
    const std::shared_ptr<Brush> brush = BrushOf(handle);
    if (!context || !rect || !brush)
        return 0;
    const RECT frame = context->ToSurface(*rect);
    const Drawing drawing(*context, frame);
    const Ink ink(*context, *brush);
    ForEachSide(frame, 1, [&](const RECT& side) { Fill(drawing, side, ink); });
    return 1;
}

BOOL DrawFocusRect(HDC dc, const RECT* rect)
{
    Context* context = FindContext(dc);
    if (!context || !rect)
        return FALSE;
    // The exclusive or gives the highlight colour on white, and white on the highlight colour.
    const Ink line(kRgb ^ SwapRedBlue(GetSysColor(COLOR_HIGHLIGHT)));
    const RECT frame = context->ToSurface(*rect);
    const Drawing drawing(*context, frame);
    ForEachSide(frame, 1, [&](const RECT& side) { Fill(drawing, side, line, R2_XORPEN); });
    return TRUE;
}

BOOL Rectangle(HDC dc, int left, int top, int right, int bottom)
{
    Context* context = FindContext(dc);
    if (!context)
        return FALSE;
    if (context->now.pen->dashes.empty()) {
        DrawFigure(*context, {left, top, right, bottom}, [](const RECT& rect) { return Region(rect); });
        return TRUE;
    }
    const RECT rect = Moved(Ordered({left, top, right, bottom}), 0, 0); // limits the coordinates
    if (IsRectEmpty(rect))
        return TRUE;
    Fill(*context, context->ToSurface({rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1}),
         Ink(*context, *context->now.brush), context->now.rop2);
    const POINT corners[] = {{rect.left, rect.top},
                             {rect.right - 1, rect.top},
                             {rect.right - 1, rect.bottom - 1},
                             {rect.left, rect.bottom - 1}};
    context->dashPosition = 0;
    DrawLines(*context, corners, true);
    return TRUE;
}

BOOL RoundRect(HDC dc, int left, int top, int right, int bottom, int cornerWidth, int cornerHeight)
{
    Context* context = FindContext(dc);
    if (!context)
        return FALSE;
    const RECT limit = context->Drawable().Bounds();
    DrawFigure(*context, {left, top, right, bottom}, [&](const RECT& rect) {
        // The shape reaches beyond the limit by the width of the pen. Otherwise the outline would run along the limit.
        return RoundShape(
            rect, cornerWidth, cornerHeight,
            {limit.left, limit.top - context->now.pen->width, limit.right, limit.bottom + context->now.pen->width});
    });
    return TRUE;
}

BOOL Ellipse(HDC dc, int left, int top, int right, int bottom)
{
    return RoundRect(dc, left, top, right, bottom, INT32_MAX, INT32_MAX);
}

BOOL Polygon(HDC dc, const POINT* points, int count)
{
    Context* context = FindContext(dc);
    if (!context || !points || count < 2)
        return FALSE;
    // With an outline the corners are the middles of pixels, so that the inside reaches the lines.
    const double middle = context->now.pen->style == PS_NULL ? 0 : 0.5;
    std::vector<PointF> corners;
    for (int i = 0; i < count; ++i)
        corners.push_back({Sum(points[i].x, context->Dx()) + middle, Sum(points[i].y, context->Dy()) + middle});
    const Region inside = PolygonShape(corners, context->now.polyFillMode, context->Drawable().Bounds());
    Fill(*context, inside, Ink(*context, *context->now.brush), context->now.rop2);
    context->dashPosition = 0;
    DrawLines(*context, std::span(points, static_cast<size_t>(count)), true);
    return TRUE;
}

// --- Pixels ---------------------------------------------------------------------------------------------------------

COLORREF SetPixel(HDC dc, int x, int y, COLORREF colour)
{
    Context* context = FindContext(dc);
    if (!context)
        return CLR_INVALID;
    const POINT point = {Sum(x, context->Dx()), Sum(y, context->Dy())};
    const Drawing drawing(*context, {point.x, point.y, Sum(point.x, 1), Sum(point.y, 1)});
    if (!drawing || !context->Drawable().Contains(point))
        return CLR_INVALID;
    *drawing.At(point.x, point.y) = SwapRedBlue(colour & kRgb);
    return colour & kRgb;
}

BOOL SetPixelV(HDC dc, int x, int y, COLORREF colour)
{
    return SetPixel(dc, x, y, colour) != CLR_INVALID;
}

COLORREF GetPixel(HDC dc, int x, int y)
{
    const Context* context = FindContext(dc);
    if (!context)
        return CLR_INVALID;
    POINT point = {Sum(x, context->Dx()), Sum(y, context->Dy())};
    std::shared_ptr<Surface> surface = context->surface;
    if (context->kind == Context::Kind::Screen) {
        surface = ReadScreen({point.x, point.y, Sum(point.x, 1), Sum(point.y, 1)});
        point = {};
    } else if (!context->Drawable().Contains(point)) {
        return CLR_INVALID;
    }
    const std::scoped_lock lock(surface->Lock());
    const RECT rect = surface->Rect();
    if (!PtInRect(&rect, point))
        return CLR_INVALID;
    uint32_t pixel;
    LoadRow(*surface, point.x, point.y, 1, &pixel);
    return SwapRedBlue(pixel & kRgb);
}

// --- Regions --------------------------------------------------------------------------------------------------------

BOOL PatBlt(HDC dc, int x, int y, int width, int height, DWORD operation)
{
    Context* context = FindContext(dc);
    if (!context)
        return FALSE;
    // The third byte is a truth table for brush, source and pixel. There is no source, so only half of it counts.
    const int table = static_cast<int>(operation >> 16);
    const int rop2 = ((table & 3) | ((table >> 2) & 0xC)) + 1;
    const RECT rect = context->ToSurface(Ordered({x, y, Sum(x, width), Sum(y, height)}));
    const bool withoutBrush = (table & 3) == ((table >> 4) & 3); // black, white and inverted
    if (withoutBrush)
        Fill(*context, rect, Ink(0u), rop2);
    else
        Fill(*context, rect, Ink(*context, *context->now.brush), rop2);
    return TRUE;
}

} // namespace platform
