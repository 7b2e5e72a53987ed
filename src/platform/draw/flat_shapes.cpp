// Brushes, pens and anti-aliased shapes of the flat calls, by way of cairo.
#include "platform/draw/flat_objects.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace platform {

namespace {

// Turns solid colours, pens and lists of points into cairo drawings that are laid over the pixels
// of a graphics object. The drawing calls describe their geometry as a Box and a small function
// that builds the cairo path, then go through Stroke or FillShape to DrawShape. That one checks
// the graphics object, cuts the area down to what can be seen, draws into a picture of its own and
// hands it to LayPicture. What the create calls make belongs to the caller until the matching
// delete call; drawing only reads it.
struct Channels
{
    explicit Channels(ARGB colour)
        : red(((colour >> 16) & 0xFF) / 255.0)
        , green(((colour >> 8) & 0xFF) / 255.0)
        , blue((colour & 0xFF) / 255.0)
        , alpha((colour >> 24) / 255.0)
    {
    }
    double red, green, blue, alpha;
};

// cairo takes channels from 0 to 1 that are not premultiplied, so the colour is passed on as it
// is: 0x80FF0000 becomes red 1 with alpha 128 / 255, about 0.5.
void UseColour(cairo_t* cairo, ARGB colour)
{
    const Channels channels(colour);
    cairo_set_source_rgba(cairo, channels.red, channels.green, channels.blue, channels.alpha);
}

struct Box
{
    double x;
    double y;
    double width;
    double height;

    // Rounds outwards, so that pixels which are only partly covered stay inside. With x = 2.5,
    // width = 4 and a margin of 1 the result reaches from 1 to 8.
    RECT Grown(double margin) const
    {
        // Converting a double that does not fit into an int is undefined, so values are clamped
        // first. With this limit even right - left is at most 1 << 30, which still fits.
        constexpr double far = 1 << 29;
        const auto whole = [=](double value) { return static_cast<int>(std::clamp(value, -far, far)); };
        return {whole(std::floor(x - margin)), whole(std::floor(y - margin)), whole(std::ceil(x + width + margin)),
                whole(std::ceil(y + height + margin))};
    }
};

// Draws on a transparent picture as large as what can be seen of the shape, and lays that over the pixels.
template <class Draw> GpStatus DrawShape(GpGraphics* graphics, const Box& box, double margin, double offset, Draw draw)
{
    if (const GpStatus status = CheckReady(graphics); status != GpStatus::Ok)
        return status;
    // The extra pixel makes room for the offset of half a pixel and for soft edges.
    const RECT area = SeenPart(*graphics, box.Grown(margin + 1));
    if (IsRectEmpty(area))
        return GpStatus::Ok;
    const int width = area.right - area.left;
    const int height = area.bottom - area.top;
    // The vector starts as zeros, which is transparent. cairo draws straight into this memory, so
    // it must outlive the surface.
    std::vector<uint32_t> picture(static_cast<size_t>(width) * height);
    cairo_surface_t* surface = cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(picture.data()),
                                                                   CAIRO_FORMAT_ARGB32, width, height, width * 4);
    cairo_t* cairo = cairo_create(surface);
    cairo_set_antialias(cairo, graphics->antiAlias ? CAIRO_ANTIALIAS_BEST : CAIRO_ANTIALIAS_NONE);
    // Moves logical coordinates into the picture, whose first pixel is area.left, area.top. With
    // area.left = 8 and an offset of 0.5, x = 10 lands on 10.5 - 8 = 2.5.
    cairo_translate(cairo, offset - area.left, offset - area.top);
    draw(cairo);
    cairo_destroy(cairo);
    // cairo may hold back drawing until the flush, so the pixels are read only after it.
    cairo_surface_flush(surface);
    cairo_surface_destroy(surface);
    return LayPicture(*graphics, area, picture);
}

// Whole coordinates name the centres of pixels, so that a line of width 1 fills them.
double OffsetOf(const GpGraphics* graphics)
{
    // Callers compute the offset before DrawShape has checked the graphics object, so null must be
    // bearable here.
    return graphics && !graphics->halfOffset ? 0.5 : 0.0;
}

template <class MakePath> GpStatus Stroke(GpGraphics* graphics, const GpPen* pen, const Box& box, MakePath makePath)
{
    if (!pen)
        return GpStatus::InvalidParameter;
    // Thinner pens draw as width 1. The full width also serves as the margin, although a straight
    // edge spreads only half of it to each side; the rest leaves room for the corners of
    // rectangles.
    const double width = std::max(pen->width, 1.0f);
    return DrawShape(graphics, box, width, OffsetOf(graphics), [&](cairo_t* cairo) {
        makePath(cairo);
        UseColour(cairo, pen->colour);
        cairo_set_line_width(cairo, width);
        cairo_stroke(cairo);
    });
}

// Works like Stroke, but a fill stays inside its box and needs no margin. The offset is left to
// the caller, because rectangles use another one than ellipses and paths.
template <class MakePath>
GpStatus FillShape(GpGraphics* graphics, const GpBrush* brush, const Box& box, double offset, MakePath makePath)
{
    if (!brush)
        return GpStatus::InvalidParameter;
    return DrawShape(graphics, box, 0, offset, [&](cairo_t* cairo) {
        makePath(cairo);
        UseColour(cairo, brush->colour);
        cairo_fill(cairo);
    });
}

// `start` and `sweep` are degrees, clockwise from the right. They are stretched with the ellipse.
void AddArc(cairo_t* cairo, const Box& box, double start, double sweep)
{
    // Scaling by 0 would put the cairo context into an error state. An empty box adds nothing to
    // the path.
    if (box.width <= 0 || box.height <= 0)
        return;
    const double radians = std::numbers::pi / 180;
    // The unit circle is stretched to the box only while the arc is added. The path keeps its
    // shape after cairo_restore, and the pen is then applied without the stretching, so its width
    // is even all around.
    cairo_save(cairo);
    cairo_translate(cairo, box.x + box.width / 2, box.y + box.height / 2);
    cairo_scale(cairo, box.width / 2, box.height / 2);
    // cairo_arc raises an end angle that lies before the start by full turns, so a negative sweep
    // needs the other function. Start 0 and sweep -90 runs from the right up to the top. Sweeps
    // beyond a full turn are cut to one.
    if (sweep >= 0)
        cairo_arc(cairo, 0, 0, 1, start * radians, (start + std::min(sweep, 360.0)) * radians);
    else
        cairo_arc_negative(cairo, 0, 0, 1, start * radians, (start + std::max(sweep, -360.0)) * radians);
    cairo_restore(cairo);
}

void AddEllipse(cairo_t* cairo, const Box& box)
{
    AddArc(cairo, box, 0, 360);
    // Joins the two ends, so that an outline has no open place at the right. Without a current
    // point, as after an empty box, this does nothing.
    cairo_close_path(cairo);
}

void AddPath(cairo_t* cairo, const GpPath& path)
{
    cairo_set_fill_rule(cairo, path.fillMode == FillModeWinding ? CAIRO_FILL_RULE_WINDING : CAIRO_FILL_RULE_EVEN_ODD);
    for (const auto& figure : path.figures) {
        // With no current point the first cairo_line_to acts as a move. Dropping the point after
        // each figure keeps the next one from being connected to it.
        for (const GpPoint& point : figure)
            cairo_line_to(cairo, point.X, point.Y);
        cairo_new_sub_path(cairo);
    }
}

Box BoundsOf(const GpPath& path)
{
    double left = 0, top = 0, right = 0, bottom = 0;
    // The first point replaces the zeros; otherwise the box would always reach to the origin.
    // Points (5, 5) and (9, 7) give {5, 5, 4, 2}, and a path without points gives an empty box at
    // 0, 0.
    bool first = true;
    for (const auto& figure : path.figures)
        for (const GpPoint& point : figure) {
            left = first ? point.X : std::min<double>(left, point.X);
            top = first ? point.Y : std::min<double>(top, point.Y);
            right = first ? point.X : std::max<double>(right, point.X);
            bottom = first ? point.Y : std::max<double>(bottom, point.Y);
            first = false;
        }
    return {left, top, right - left, bottom - top};
}

} // namespace

// --- Brushes, pens, paths -------------------------------------------------------------------------------------------

GpStatus GdipCreateSolidFill(ARGB colour, GpSolidFill** brush)
{
    return CreateFlatObject(brush, GpBrush{colour});
}

GpStatus GdipDeleteBrush(GpBrush* brush)
{
    return DeleteFlatObject(brush);
}

GpStatus GdipCreatePen1(ARGB colour, REAL width, int, GpPen** pen)
{
    return CreateFlatObject(pen, GpPen{colour, width});
}

GpStatus GdipDeletePen(GpPen* pen)
{
    return DeleteFlatObject(pen);
}

GpStatus GdipCreatePath2I(const GpPoint* points, const BYTE* types, INT count, int fillMode, GpPath** path)
{
    if (!points || !types || !path || count <= 0)
        return GpStatus::InvalidParameter;
    constexpr BYTE kKind = 7;
    auto made = std::make_unique<GpPath>();
    made->fillMode = fillMode;
    for (INT i = 0; i < count; ++i) {
        // Only the low three bits tell the kind of point. The flags above them are dropped;
        // filling closes every figure anyway.
        const BYTE kind = types[i] & kKind;
        // Curves are refused as a whole. The unfinished path is freed by its unique_ptr and
        // `*path` stays untouched.
        if (kind > PathPointTypeLine)
            return GpStatus::NotImplemented;
        // The very first point opens a figure whatever its type, so back() has something to
        // return. The kinds start, line, line, start, line give figures of three and two points.
        if (kind == PathPointTypeStart || made->figures.empty())
            made->figures.emplace_back();
        made->figures.back().push_back(points[i]);
    }
    *path = made.release();
    return GpStatus::Ok;
}

GpStatus GdipDeletePath(GpPath* path)
{
    return DeleteFlatObject(path);
}

// --- Fills ----------------------------------------------------------------------------------------------------------

// Rectangles are filled without the offset of half a pixel, so that whole coordinates give hard edges.
GpStatus GdipFillRectangle(GpGraphics* graphics, GpBrush* brush, REAL x, REAL y, REAL width, REAL height)
{
    return FillShape(graphics, brush, {x, y, width, height}, 0,
                     [&](cairo_t* cairo) { cairo_rectangle(cairo, x, y, width, height); });
}

GpStatus GdipFillRectangleI(GpGraphics* graphics, GpBrush* brush, INT x, INT y, INT width, INT height)
{
    return FillShape(graphics, brush, {double(x), double(y), double(width), double(height)}, 0,
                     [&](cairo_t* cairo) { cairo_rectangle(cairo, x, y, width, height); });
}

GpStatus GdipFillEllipse(GpGraphics* graphics, GpBrush* brush, REAL x, REAL y, REAL width, REAL height)
{
    const Box box = {x, y, width, height};
    return FillShape(graphics, brush, box, OffsetOf(graphics), [&](cairo_t* cairo) { AddEllipse(cairo, box); });
}

GpStatus GdipFillPath(GpGraphics* graphics, GpBrush* brush, GpPath* path)
{
    // The path is checked first, because BoundsOf needs it before FillShape can check anything.
    return path ? FillShape(graphics, brush, BoundsOf(*path), OffsetOf(graphics),
                            [&](cairo_t* cairo) { AddPath(cairo, *path); })
                : GpStatus::InvalidParameter;
}

// --- Lines ----------------------------------------------------------------------------------------------------------

GpStatus GdipDrawLine(GpGraphics* graphics, GpPen* pen, REAL x1, REAL y1, REAL x2, REAL y2)
{
    // The ends may come in any order: from (10, 2) to (4, 8) gives {4, 2, 6, 6}. A level line has
    // a box of height 0, which the margin in Stroke makes large enough.
    const Box box = {std::min(x1, x2), std::min(y1, y2), std::abs(x2 - x1), std::abs(y2 - y1)};
    return Stroke(graphics, pen, box, [&](cairo_t* cairo) {
        cairo_move_to(cairo, x1, y1);
        cairo_line_to(cairo, x2, y2);
    });
}

GpStatus GdipDrawRectangle(GpGraphics* graphics, GpPen* pen, REAL x, REAL y, REAL width, REAL height)
{
    // The outline includes the far edge: with the half-pixel offset and a pen of width 1, x = 10
    // and width = 5 touch the columns 10 to 15, six in all.
    return Stroke(graphics, pen, {x, y, width, height},
                  [&](cairo_t* cairo) { cairo_rectangle(cairo, x, y, width, height); });
}

GpStatus GdipDrawEllipse(GpGraphics* graphics, GpPen* pen, REAL x, REAL y, REAL width, REAL height)
{
    const Box box = {x, y, width, height};
    return Stroke(graphics, pen, box, [&](cairo_t* cairo) { AddEllipse(cairo, box); });
}

GpStatus GdipDrawArc(GpGraphics* graphics, GpPen* pen, REAL x, REAL y, REAL width, REAL height, REAL start, REAL sweep)
{
    const Box box = {x, y, width, height};
    // The box is that of the whole ellipse, so it covers any part of it. The arc is not closed,
    // unlike in AddEllipse.
    return Stroke(graphics, pen, box, [&](cairo_t* cairo) { AddArc(cairo, box, start, sweep); });
}

} // namespace platform
