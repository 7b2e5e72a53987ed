// Lines with the selected pen. A line leaves out its last point, so that the next one can begin there.
#include "platform/draw/lines.h"

#include "platform/draw/shapes.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace platform {

namespace {

// Far outside every surface, and small enough for products in 64 bits.
constexpr int kFarthestPoint = 1 << 27;

// Both ends of a line stay within 2^27 of zero, so their difference is at most 2^28 and fits an
// int, and the doubled product of two differences, 2^57, fits the 64 bits of RoundedQuotient.
POINT Nearer(POINT point)
{
    return {std::clamp(point.x, -kFarthestPoint, kFarthestPoint), std::clamp(point.y, -kFarthestPoint, kFarthestPoint)};
}

// Numerator over a positive denominator, rounded to the nearest, half upwards.
int64_t RoundedQuotient(int64_t numerator, int64_t denominator)
{
    // Adding half the denominator and dividing downwards rounds to the nearest. Division in C++
    // cuts towards zero, so a negative value with a remainder needs one less: -5/3 gives -7/6, cut
    // to -1 and corrected to -2, while -3/2 gives -4/4, which stays -1.
    const int64_t doubled = 2 * numerator + denominator;
    const int64_t quotient = doubled / (2 * denominator);
    return doubled < 0 && doubled % (2 * denominator) ? quotient - 1 : quotient;
}

// Even entries of the dashes are drawn and odd ones are gaps. With dashes {3, 1} and position 7
// the rest is 3, which passes the first entry and falls into the gap. The period must not be 0, so
// callers ask for it first.
bool IsDrawn(const std::vector<int>& dashes, int period, int64_t position)
{
    int rest = static_cast<int>(position % period);
    for (size_t i = 0; i < dashes.size(); ++i) {
        if (rest < dashes[i])
            return i % 2 == 0;
        rest -= dashes[i];
    }
    return false;
}

// Refers to the dashes of the selected pen instead of copying them, so it must not outlive that
// pen. A period of 0 stands for a solid line.
struct ThinPen
{
    Ink ink;
    Ink gaps;
    const std::vector<int>& dashes;
    int period = 0;
    int rop2;

    ThinPen(const Context& context)
        : ink(PenColour(context))
        , gaps(SwapRedBlue(context.now.backColour))
        , dashes(context.now.pen->dashes)
        , rop2(context.now.rop2)
    {
        for (const int length : dashes)
            period += length;
        // Gaps get the background colour only in OPAQUE mode.
        gaps.nothing = context.now.backMode != OPAQUE;
    }
};

// Draws from `a` up to `b`, but not `b` itself.
void ThinLine(const Drawing& drawing, const ThinPen& pen, POINT a, POINT b, int dashPosition)
{
    const int64_t dx = b.x - a.x;
    const int64_t dy = b.y - a.y;
    const bool flat = std::abs(dx) >= std::abs(dy);
    const int64_t length = flat ? std::abs(dx) : std::abs(dy);
    if (length == 0)
        return;
    // A solid level or upright line is one rectangle. As right and bottom are exclusive, a line
    // that runs backwards shifts by one to keep its first point and lose its last: from x = 5 to x
    // = 2 it covers 3 to 5.
    if (!pen.period && (dx == 0 || dy == 0)) {
        const RECT line = {dx < 0 ? b.x + 1 : a.x, dy < 0 ? b.y + 1 : a.y, dx > 0 ? b.x : a.x + 1,
                           dy > 0 ? b.y : a.y + 1};
        Fill(drawing, line, pen.ink, pen.rop2);
        return;
    }
    // Only the steps that fall into the drawn area are taken.
    const RECT& area = drawing.Area();
    const int start = flat ? a.x : a.y;
    const bool forward = (flat ? dx : dy) > 0;
    const int64_t low = flat ? area.left : area.top;
    const int64_t high = (flat ? area.right : area.bottom) - 1;
    // Steps count from `a`, whichever way the line runs. From 10 forward into an area from 12 to
    // 20, the steps go from 2 to 9 at most; the limit of length - 1 leaves out `b`.
    const int64_t first = std::max<int64_t>(0, forward ? low - start : start - high);
    const int64_t last = std::min<int64_t>(length - 1, forward ? high - start : start - low);
    for (int64_t step = first; step <= last; ++step) {
        const int along = static_cast<int>(start + (forward ? step : -step));
        // Each place is computed from the whole line and not from the step before, so clipping
        // does not change which pixels are met. From (0,0) to (4,2) these are (0,0), (1,1), (2,1)
        // and (3,2).
        const int across = static_cast<int>((flat ? a.y : a.x) + RoundedQuotient(step * (flat ? dy : dx), length));
        const POINT point = flat ? POINT{along, across} : POINT{across, along};
        const bool drawn = !pen.period || IsDrawn(pen.dashes, pen.period, dashPosition + step);
        Fill(drawing, {point.x, point.y, point.x + 1, point.y + 1}, drawn ? pen.ink : pen.gaps, pen.rop2);
    }
}

// Wide lines have round ends and joints.
Region WideLine(POINT a, POINT b, int width, const RECT& limit)
{
    // An odd width lies evenly around the pixel: 3 covers one pixel before it and one after it. An
    // even width has its extra pixel before it: 4 covers two before and one after.
    const int before = width / 2;
    const auto end = [&](POINT point) {
        const RECT box = {point.x - before, point.y - before, point.x - before + width, point.y - before + width};
        return RoundShape(box, width, width, limit);
    };
    Region line = end(a);
    line.Unite(end(b));
    const double length = std::hypot(b.x - a.x, b.y - a.y);
    // Equal points leave just the round dot, and the divisions by the length below are avoided.
    if (length > 0) {
        // The corners lie half the width to either side of a line through the centres of the pixels.
        const double middle = width / 2.0 - before;
        // A vector across the line, half the width long. For a level line of width 3 at y = 0,
        // middle is 0.5 and the side 1.5, so the body reaches from -1 to 2, just like the boxes of
        // the round ends.
        const double sideX = (b.y - a.y) / length * width / 2;
        const double sideY = -(b.x - a.x) / length * width / 2;
        const PointF corners[] = {{a.x + middle + sideX, a.y + middle + sideY},
                                  {b.x + middle + sideX, b.y + middle + sideY},
                                  {b.x + middle - sideX, b.y + middle - sideY},
                                  {a.x + middle - sideX, a.y + middle - sideY}};
        line.Unite(PolygonShape(corners, ALTERNATE, limit));
    }
    return line;
}

} // namespace

uint32_t PenColour(const Context& context)
{
    return SwapRedBlue(context.now.pen->ofContext ? context.now.penColour : context.now.pen->colour);
}

// Moves the points to device places, then either fills one region for a wide pen or goes along
// each piece with a thin one. Dashes apply to thin pens alone.
void DrawLines(Context& context, std::span<const POINT> logicalPoints, bool closed)
{
    const Pen& pen = *context.now.pen;
    if (pen.style == PS_NULL || logicalPoints.size() < 2)
        return;
    std::vector<POINT> points;
    RECT bounds;
    const int margin = pen.width;
    for (const POINT& logical : logicalPoints) {
        const POINT point = Nearer({Sum(logical.x, context.Dx()), Sum(logical.y, context.Dy())});
        points.push_back(point);
        // The margin of a whole pen width holds the round ends on every side, and the added 1 is
        // there because right and bottom are exclusive.
        bounds = Bounds(bounds, {point.x - margin, point.y - margin, point.x + margin + 1, point.y + margin + 1});
    }
    if (closed)
        points.push_back(points.front());

    if (pen.width > 1) {
        // Shapes are built no further than the visible part, which keeps the regions small for
        // lines that run far outside.
        const RECT limit = Intersection(bounds, context.Drawable().Bounds());
        // All pieces are united before filling, so a joint is painted once. Filled one by one,
        // overlapping pieces would cancel each other out under a mode such as R2_XORPEN.
        Region lines;
        for (size_t i = 0; i + 1 < points.size(); ++i)
            lines.Unite(WideLine(points[i], points[i + 1], pen.width, limit));
        Fill(context, lines, Ink(PenColour(context)), context.now.rop2);
        return;
    }
    const Drawing drawing(context, bounds);
    const ThinPen thin(context);
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        const POINT a = points[i];
        const POINT b = points[i + 1];
        if (drawing)
            ThinLine(drawing, thin, a, b, context.dashPosition);
        // The pattern runs on through corners, and also past pieces that are not drawn. The longer
        // side is the number of steps ThinLine takes: with period 4, position 3 and a piece of 6
        // steps, the next one begins at 1.
        if (thin.period)
            context.dashPosition =
                (context.dashPosition + std::max(std::abs(b.x - a.x), std::abs(b.y - a.y))) % thin.period;
    }
}

BOOL MoveToEx(HDC dc, int x, int y, POINT* former)
{
    Context* context = FindContext(dc);
    if (!context)
        return FALSE;
    if (former)
        *former = context->now.position;
    // The position is kept in logical units and not clamped; DrawLines converts it when it draws.
    context->now.position = {x, y};
    context->dashPosition = 0;
    return TRUE;
}

BOOL LineTo(HDC dc, int x, int y)
{
    Context* context = FindContext(dc);
    if (!context)
        return FALSE;
    // The dash position is not reset here, so that dashes run on over several calls until MoveToEx
    // or Polyline starts them anew.
    const POINT points[] = {context->now.position, {x, y}};
    DrawLines(*context, points, false);
    context->now.position = {x, y};
    return TRUE;
}

BOOL Polyline(HDC dc, const POINT* points, int count)
{
    Context* context = FindContext(dc);
    if (!context || !points || count < 2)
        return FALSE;
    // The pattern starts afresh, but the current position is neither used nor moved.
    context->dashPosition = 0;
    DrawLines(*context, std::span(points, static_cast<size_t>(count)), false);
    return TRUE;
}

} // namespace platform
