/*
 * Turns the number of a shape, or the text of a freely drawn one, into lists of points to be
 * joined by straight lines. ReadFreeOutline stores its points as fractions of the box, so that
 * FindOutline can stretch them later to whatever size is asked for; shapes without such parts are
 * computed or looked up in a table of texts. FindOutline then mirrors, turns and moves all points
 * into the box that is seen. Heads of arrows come last, since their size depends on the width of
 * the line and not on that of the box.
 */
#include "rich_text/shape_outline.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

namespace client {

namespace {

constexpr double kUnits = 21600; // the size of each shape in the table, across and down

// The outlines by the numbers that shapes have in files. Lines and connectors are open.
constexpr struct
{
    int32_t type;
    // Pairs of x and y in kUnits, which FindUsualOutline reads with ReadNumbers and stretches to
    // the box.
    std::string_view points;
    bool isOpen = false;
} kOutlines[] = {
    {4, "10800 0 21600 10800 10800 21600 0 10800"},
    {5, "10800 0 21600 21600 0 21600"},
    {6, "0 0 21600 21600 0 21600"},
    {7, "5400 0 21600 0 16200 21600 0 21600"},
    {8, "0 0 5400 21600 16200 21600 21600 0"},
    {9, "5400 0 16200 0 21600 10800 16200 21600 5400 21600 0 10800"},
    {10, "6326 0 15274 0 21600 6326 21600 15274 15274 21600 6326 21600 0 15274 0 6326"},
    {11,
     "5400 0 16200 0 16200 5400 21600 5400 21600 16200 16200 16200 16200 21600 5400 21600 5400 16200 0 16200 0 5400 "
     "5400 5400"},
    {12, "10797 0 8278 8256 0 8256 6722 13405 4198 21600 10797 16580 17401 21600 14878 13405 21600 8256 13321 8256"},
    {13, "16200 0 16200 5400 0 5400 0 16200 16200 16200 16200 21600 21600 10800"},
    {15, "0 0 16200 0 21600 10800 16200 21600 0 21600"},
    {20, "0 0 21600 21600", true},
    {32, "0 0 21600 21600", true},
    {33, "0 0 21600 0 21600 21600", true},
    {34, "0 0 10800 0 10800 21600 21600 21600", true},
    {38, "0 0 10800 0 10800 21600 21600 21600", true},
    {55, "0 0 16200 0 21600 10800 16200 21600 0 21600 5400 10800"},
    {56, "10800 0 0 8259 4200 21600 17400 21600 21600 8259"},
    {66, "5400 0 5400 5400 21600 5400 21600 16200 5400 16200 5400 21600 0 10800"},
    {67, "0 16200 5400 16200 5400 0 16200 0 16200 16200 21600 16200 10800 21600"},
    {68, "0 5400 5400 5400 5400 21600 16200 21600 16200 5400 21600 5400 10800 0"},
    {69, "4320 0 4320 5400 17280 5400 17280 0 21600 10800 17280 21600 17280 16200 4320 16200 4320 21600 0 10800"},
    {70, "0 4320 10800 0 21600 4320 16200 4320 16200 17280 21600 17280 10800 21600 0 17280 5400 17280 5400 4320"},
    {110, "10800 0 21600 10800 10800 21600 0 10800"},
    {111, "4321 0 21600 0 17204 21600 0 21600"},
    {117, "4353 0 17214 0 21600 10800 17214 21600 4353 21600 0 10800"},
    {118, "0 4292 21600 0 21600 21600 0 21600"},
    {119, "0 0 21600 0 17240 21600 4321 21600"},
};

// Skips whatever does not begin a number, one character at a time, so that blanks, commas and
// semicolons all separate: "5400;0,-20" gives 5400, 0 and -20. A text without numbers gives an
// empty list.
std::vector<double> ReadNumbers(std::string_view text)
{
    std::vector<double> numbers;
    const char* place = text.data();
    const char* const end = text.data() + text.size();
    while (place < end) {
        int32_t number = 0;
        if (const auto [behind, error] = std::from_chars(place, end, number); error == std::errc()) {
            numbers.push_back(number);
            place = behind;
        } else {
            ++place;
        }
    }
    return numbers;
}

// Adds a part of an ellipse, from one angle to the other.
void AddArc(std::vector<S_OutlinePoint>& points, S_OutlinePoint centre, double radiusX, double radiusY, double from,
            double to)
{
    // Ten steps for each radian: a quarter of a circle gets 15 and a whole one 62. At least two
    // steps keep the division below from being one by zero.
    const int steps = std::max(static_cast<int>(std::abs(to - from) * 10), 2);
    // Both ends are included, so there is one point more than there are steps.
    for (int step = 0; step <= steps; ++step) {
        const double angle = from + (to - from) * step / steps;
        points.push_back({centre.x + radiusX * std::cos(angle), centre.y + radiusY * std::sin(angle)});
    }
}

// The four arcs follow each other clockwise from the top of the right upper corner. The straight
// sides are not stored: they arise where the end of one arc is joined to the beginning of the
// next. The radius may be at most half of the smaller side, or the arcs would overlap.
S_OutlinePart RoundedBox(double width, double height, double radius)
{
    constexpr double kQuarter = std::numbers::pi / 2;
    S_OutlinePart part;
    AddArc(part.points, {width - radius, radius}, radius, radius, -kQuarter, 0);
    AddArc(part.points, {width - radius, height - radius}, radius, radius, 0, kQuarter);
    AddArc(part.points, {radius, height - radius}, radius, radius, kQuarter, 2 * kQuarter);
    AddArc(part.points, {radius, radius}, radius, radius, 2 * kQuarter, 3 * kQuarter);
    return part;
}

// Round shapes are computed from the real size, so that their corners stay circular in a long box;
// the others are stretched from the table, across and down independently.
S_OutlinePart FindUsualOutline(int32_t type, double width, double height)
{
    const double smaller = std::min(width, height);
    switch (type) {
    case 2:  // box with round corners
    case 62: // a callout of that kind
    // In a box of 3000 by 1200 the radius is 200.
    case 176: return RoundedBox(width, height, smaller / 6);
    // With half of the smaller side as radius, the two shorter sides become half circles.
    case 116: return RoundedBox(width, height, smaller / 2);
    case 3: // ellipses
    case 23:
    case 63:
    case 106:
    case 120: {
        S_OutlinePart part;
        AddArc(part.points, {width / 2, height / 2}, width / 2, height / 2, 0, 2 * std::numbers::pi);
        return part;
    }
    default: break;
    }
    // The struct of the table has no name, so its type is taken from the array to name the member
    // that is compared.
    const auto outline = std::ranges::find(kOutlines, type, &std::remove_extent_t<decltype(kOutlines)>::type);
    if (outline == std::end(kOutlines))
        return {{{0, 0}, {width, 0}, {width, height}, {0, height}}}; // an unknown shape at least takes its room
    S_OutlinePart part;
    // FindOutline puts heads of arrows on open outlines alone, so this flag decides more than
    // whether the last point is joined to the first.
    part.isClosed = !outline->isOpen;
    const std::vector<double> numbers = ReadNumbers(outline->points);
    // In a box 3000 wide, an x of 10800 becomes 10800 * 3000 / 21600 = 1500. A last number without
    // a partner is left out.
    for (size_t index = 0; index + 1 < numbers.size(); index += 2)
        part.points.push_back({numbers[index] * width / kUnits, numbers[index + 1] * height / kUnits});
    return part;
}

// Adds a curve from the last point to `to`. The line leaves towards `first` and arrives from `second`.
void AddCurve(std::vector<S_OutlinePoint>& points, S_OutlinePoint first, S_OutlinePoint second, S_OutlinePoint to)
{
    constexpr int kSteps = 12;
    // This must be a copy: the list grows below, which may move its points to another place in
    // memory.
    const S_OutlinePoint from = points.empty() ? S_OutlinePoint() : points.back();
    // Step 0 would repeat the last point, which is in the list already.
    for (int step = 1; step <= kSteps; ++step) {
        const double t = double(step) / kSteps;
        // The cubic Bézier formula for one coordinate. Halfway, at t = 0.5, the four points weigh
        // 1/8, 3/8, 3/8 and 1/8.
        const auto At = [t](double a, double b, double c, double d) {
            const double u = 1 - t;
            return u * u * u * a + 3 * u * u * t * b + 3 * u * t * t * c + t * t * t * d;
        };
        points.push_back({At(from.x, first.x, second.x, to.x), At(from.y, first.y, second.y, to.y)});
    }
}

// Makes the head of an arrow, which ends at `to`.
S_OutlinePart MakeArrowHead(S_OutlinePoint from, S_OutlinePoint to, double lineWidth)
{
    const double length = std::hypot(to.x - from.x, to.y - from.y);
    constexpr double kSmallest = 90;
    // The head is three times as long as the line is wide, but keeps a smallest size so that it
    // can be seen on thin lines.
    const double size = std::max(3 * lineWidth, kSmallest);
    // A line without length has no direction; its head points to the right, and nothing is divided
    // by zero.
    const double x = length > 0 ? (to.x - from.x) / length * size : size;
    const double y = length > 0 ? (to.y - from.y) / length * size : 0;
    // From the tip, the back corners lie one size back along the line and half a size to either
    // side. For a line from (0, 0) to (1000, 0) with a size of 90 they are (910, 45) and (910,
    // -45).
    S_OutlinePart head{{to, {to.x - x - y / 2, to.y - y + x / 2}, {to.x - x + y / 2, to.y - y - x / 2}}};
    head.isArrowHead = true;
    return head;
}

} // namespace

bool IsDrawableShape(int32_t type)
{
    constexpr int32_t kPictureFrame = 75, kControl = 201;
    // Numbers that are in no list pass as well, since FindUsualOutline draws a box for them.
    return type >= 0 && type != kPictureFrame && type != kControl && !IsStretchedText(type);
}

bool IsStretchedText(int32_t type)
{
    constexpr int32_t kFirst = 136, kLast = 175;
    return type >= kFirst && type <= kLast;
}

// The joints are worked through in order, and each takes as many points as it needs from the
// common list by moving `next` on. The sizes serve to turn places into fractions of the box.
std::vector<S_OutlinePart> ReadFreeOutline(std::string_view points, std::string_view joints, double width,
                                           double height)
{
    // Both lists begin with the size of an entry and the number of entries.
    std::vector<double> places = ReadNumbers(points);
    std::vector<double> segments = ReadNumbers(joints);
    // Two numbers at the head and two points are the least that makes a line. The sizes must be
    // positive because places are divided by them.
    if (places.size() < 6 || width <= 0 || height <= 0)
        return {};
    places.erase(places.begin(), places.begin() + 2);
    // The list of joints may be missing or shorter than its head.
    segments.erase(segments.begin(), segments.begin() + std::min<ptrdiff_t>(2, std::ssize(segments)));
    std::vector<S_OutlinePart> parts;
    size_t next = 0;
    const auto Take = [&] {
        constexpr double kFurthest = 10; // so many lengths of the box, points may be away from it
        S_OutlinePoint point;
        // A curve may run out of points halfway. It then gets default points, while `next` still
        // grows, so that the loops below end.
        if (next + 1 < places.size())
            point = {std::clamp(places[next] / width, -kFurthest, kFurthest),
                     std::clamp(places[next + 1] / height, -kFurthest, kFurthest)};
        next += 2;
        return point;
    };
    // Opens a part if lines or curves come before any move. The reference is good only until
    // another part is added.
    const auto Part = [&]() -> std::vector<S_OutlinePoint>& {
        if (parts.empty())
            parts.push_back({{}, false});
        return parts.back().points;
    };
    // Without joints, all points form one open line.
    if (segments.empty()) {
        while (next + 1 < places.size())
            Part().push_back(Take());
        return parts;
    }
    enum { kLine, kCurve, kMove, kClose, kEnd };
    for (const double segment : segments) {
        // The upper three of 16 bits hold the kind and the lower 13 the count: 0x2003 is kind 1
        // with count 3, thus three curves, which take nine points.
        const int32_t kind = static_cast<int32_t>(segment) >> 13 & 7;
        // A count of zero stands for one.
        const int32_t count = std::max(static_cast<int32_t>(segment) & 0x1FFF, 1);
        // A move takes one point, whatever its count says, and begins a new part. Kinds above kEnd
        // take no points.
        if (kind == kMove)
            parts.push_back({{Take()}, false});
        else if (kind == kClose && !parts.empty())
            parts.back().isClosed = true;
        else if (kind == kEnd)
            break;
        for (int32_t index = 0; index < count && next + 1 < places.size(); ++index) {
            if (kind == kLine) {
                Part().push_back(Take());
            } else if (kind == kCurve) {
                // The points are taken one by one into variables, as the order in which arguments
                // are evaluated is not fixed and the two could change places.
                const S_OutlinePoint first = Take();
                const S_OutlinePoint second = Take();
                AddCurve(Part(), first, second, Take());
            }
        }
    }
    // A move that is followed by no line leaves a single point, which cannot be drawn.
    std::erase_if(parts, [](const S_OutlinePart& part) { return part.points.size() < 2; });
    return parts;
}

std::vector<S_OutlinePart> FindOutline(const S_ShapeOutline& shape, double width, double height, double lineWidth)
{
    // A shape that lies on its side is described by the box that it fills in that position.
    const bool isOnSide = std::abs(std::remainder(shape.degrees, 180)) > 45;
    // At 80 or 100 degrees the sides are exchanged, at 30 or 170 they are not. The outline is
    // first made in this unturned box.
    const double across = isOnSide ? height : width;
    const double down = isOnSide ? width : height;
    std::vector<S_OutlinePart> parts = shape.parts;
    for (S_OutlinePart& part : parts) {
        for (S_OutlinePoint& point : part.points)
            point = {point.x * across, point.y * down};
    }
    // Parts that were drawn freely come before the number of the shape.
    if (parts.empty())
        parts.push_back(FindUsualOutline(shape.type, across, down));
    const double angle = shape.degrees * std::numbers::pi / 180;
    for (S_OutlinePart& part : parts) {
        for (S_OutlinePoint& point : part.points) {
            // Places are measured from the middle and mirrored before they are turned; the other
            // way round, a mirrored shape would turn in the wrong direction.
            const double x = (point.x - across / 2) * (shape.flipsX ? -1 : 1);
            const double y = (point.y - down / 2) * (shape.flipsY ? -1 : 1);
            // Turned by 90 degrees in a box of 200 by 100, the left upper corner of the unturned
            // box of 100 by 200 lands at (200, 0), the right upper corner of what is seen.
            point = {width / 2 + x * std::cos(angle) - y * std::sin(angle),
                     height / 2 + x * std::sin(angle) + y * std::cos(angle)};
        }
    }
    // A copy, because adding a head to the parts may move them in memory.
    const std::vector<S_OutlinePoint> line = parts.front().points;
    if (!parts.front().isClosed && line.size() > 1) {
        // Each head takes its direction from the piece of line next to it, here from the second
        // point towards the first.
        if (shape.startsWithArrow)
            parts.push_back(MakeArrowHead(line[1], line[0], lineWidth));
        if (shape.endsWithArrow)
            parts.push_back(MakeArrowHead(line[line.size() - 2], line.back(), lineWidth));
    }
    return parts;
}

} // namespace client
