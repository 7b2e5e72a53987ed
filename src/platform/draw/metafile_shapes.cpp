// Shapes, paths and pictures of metafiles.
#include "platform/draw/metafile_player.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/flat.h"

#include <cmath>
#include <cstdlib>
#include <numbers>
#include <utility>

namespace platform {

namespace {

constexpr double kFullCircle = 2 * std::numbers::pi;

// Adds a Bézier curve with four control points as a line of short pieces.
void AddCurve(std::vector<POINT>& line, const POINT* points)
{
    // Piece 0 is left out, because the line already ends at points[0], and piece 12 has t = 1,
    // which gives points[3] itself. With x at 0, 0, 100 and 100, piece 6 has the weights 1/8, 3/8,
    // 3/8 and 1/8 and gives 37.5 + 12.5 = 50.
    constexpr int kPieces = 12;
    for (int piece = 1; piece <= kPieces; ++piece) {
        const double t = double{1} * piece / kPieces, u = 1 - t;
        const double weights[] = {u * u * u, 3 * u * u * t, 3 * u * t * t, t * t * t};
        double x = 0, y = 0;
        for (int i = 0; i < 4; ++i) {
            x += weights[i] * points[i].x;
            y += weights[i] * points[i].y;
        }
        line.push_back({static_cast<LONG>(std::lround(x)), static_cast<LONG>(std::lround(y))});
    }
}

} // namespace

// The counts of all figures stand first, from byte 32, and the points follow without gaps, so the
// position runs on from figure to figure. With two figures of 3 and 4 short points, the counts are
// at 32 and 36, the first figure's points at 40 and the second's at 40 + 3 * 4 = 52.
std::vector<std::vector<POINT>> MetafilePlayer::FiguresOf(const MetafileRecord& record, bool shortPoints) const
{
    constexpr size_t kCounts = 32;
    const size_t size = shortPoints ? 4 : 8;
    const size_t figures = std::min<size_t>(record.Read<DWORD>(24), (record.Size() - kCounts) / 4);
    size_t at = kCounts + figures * 4;
    std::vector<std::vector<POINT>> found;
    for (size_t figure = 0; figure < figures; ++figure) {
        const size_t count = record.Read<DWORD>(kCounts + figure * 4);
        // A figure whose points run beyond the record ends the loop, and the figures before it are
        // kept. Dividing the bytes that are left avoids a product of count and size that might
        // overflow.
        if (at > record.Size() || count > (record.Size() - at) / size)
            break;
        std::vector<POINT>& points = found.emplace_back();
        for (size_t i = 0; i < count; ++i, at += size)
            points.push_back(Place(record.ReadPoint(at, shortPoints)));
    }
    return found;
}

// --- Painting -------------------------------------------------------------------------------------------------------

void MetafilePlayer::Put(const std::vector<std::vector<POINT>>& figures, bool isClosed)
{
    // Outside a path the figures are painted at once, and only closed ones are filled. Inside a
    // path they are collected for PaintPath.
    if (!mIsInPath) {
        Paint(figures, isClosed, true, isClosed);
        return;
    }
    constexpr size_t kMostFigures = 100'000;
    for (const std::vector<POINT>& figure : figures) {
        // Skipping empty figures keeps front() below valid. Once the path has more than
        // kMostFigures figures, further ones are dropped.
        if (figure.empty() || mPath.size() > kMostFigures)
            continue;
        mPath.push_back(figure);
        if (isClosed)
            mPath.back().push_back(figure.front());
    }
    mIsOpen = !isClosed;
}

void MetafilePlayer::Paint(const std::vector<std::vector<POINT>>& figures, bool fills, bool strokes, bool isClosed)
{
    if (fills) {
        // All figures are filled as one polygon, which returns to its first point after each figure, so that holes stay
        // holes.
        std::vector<POINT> all;
        // Figures A B C and D E F become A B C A A D E F D A. The ways from A to D and back cover
        // each other, so they enclose nothing.
        for (const std::vector<POINT>& figure : figures) {
            all.insert(all.end(), figure.begin(), figure.end());
            if (!figure.empty())
                all.push_back(figure.front());
            if (!all.empty())
                all.push_back(all.front());
        }
        // Polygon would also draw the ways between the figures with the context's pen, so the null
        // pen replaces it while filling. The outlines are drawn below, figure by figure.
        const HGDIOBJ pen = SelectObject(mDC, GetStockObject(NULL_PEN));
        Polygon(mDC, all.data(), static_cast<int>(all.size()));
        SelectObject(mDC, pen);
    }
    for (const std::vector<POINT>& figure : figures) {
        if (!strokes || figure.empty())
            continue;
        std::vector<POINT> line = figure;
        if (isClosed)
            line.push_back(figure.front());
        Polyline(mDC, line.data(), static_cast<int>(line.size()));
    }
}

// --- Shapes ---------------------------------------------------------------------------------------------------------

void MetafilePlayer::ClipTo(const MetafileRecord& record)
{
    const RECT box = Box(record);
    IntersectClipRect(mDC, std::min(box.left, box.right), std::min(box.top, box.bottom), std::max(box.left, box.right),
                      std::max(box.top, box.bottom));
}

// The point stays in the units of the records and is converted when it is used, so a change of
// units in between applies to it. In a path, the next line starts a new figure.
void MetafilePlayer::MoveTo(const MetafileRecord& record)
{
    mPoint = record.Read<POINT>(8);
    mIsOpen = false;
}

// In a path, consecutive lines extend one figure. If units are pixels, a line from (0, 0) to (10,
// 0) puts a figure of two points and leaves it open, and a line on to (10, 10) only appends its
// end, which makes three.
void MetafilePlayer::DrawLine(const MetafileRecord& record)
{
    const POINT from = Place(mPoint);
    mPoint = record.Read<POINT>(8);
    const POINT to = Place(mPoint);
    if (mIsInPath && mIsOpen && !mPath.empty()) {
        mPath.back().push_back(to);
        return;
    }
    if (mIsInPath) {
        Put({{from, to}}, false);
        return;
    }
    MoveToEx(mDC, from.x, from.y, nullptr);
    LineTo(mDC, to.x, to.y);
}

void MetafilePlayer::DrawRectangle(const MetafileRecord& record)
{
    const RECT box = Box(record);
    if (mIsInPath)
        Put({{{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}}}, true);
    else
        Rectangle(mDC, box.left, box.top, box.right, box.bottom);
}

void MetafilePlayer::DrawRoundRectangle(const MetafileRecord& record)
{
    const RECT box = Box(record);
    RoundRect(mDC, box.left, box.top, box.right, box.bottom, Length(record.Read<INT>(24), true),
              Length(record.Read<INT>(28), false));
}

void MetafilePlayer::DrawEllipse(const MetafileRecord& record)
{
    const RECT box = Box(record);
    if (!mIsInPath) {
        Ellipse(mDC, box.left, box.top, box.right, box.bottom);
        return;
    }
    // If the record ends after the box, at byte 24, DrawArc finds no radii in it, takes both
    // angles as 0 and so makes the whole ellipse.
    DrawArc<1>(record);
}

void MetafilePlayer::DrawPixel(const MetafileRecord& record)
{
    const POINT point = Place(record.Read<POINT>(8));
    SetPixelV(mDC, point.x, point.y, record.Read<COLORREF>(16));
}

// The arc runs counterclockwise from one radius to the other.
template <int Kind> void MetafilePlayer::DrawArc(const MetafileRecord& record)
{
    const RECT box = Box(record);
    const double x = (double{1} * box.left + box.right) / 2, y = (double{1} * box.top + box.bottom) / 2;
    const double width = std::abs(double{1} * box.right - box.left) / 2;
    const double height = std::abs(double{1} * box.bottom - box.top) / 2;
    // Dividing by half the width and height turns the ellipse into a circle, so the angle fits the
    // cos and sin used below. The minus sign is there because y grows downwards while angles grow
    // counterclockwise. The lower limit of 1 prevents a division by zero for a flat box.
    const auto Angle = [&](POINT end) {
        return std::atan2(-(end.y - y) / std::max(height, 1.0), (end.x - x) / std::max(width, 1.0));
    };
    constexpr size_t kStart = 24, kEnd = 32;
    const double from = record.Size() >= kEnd + 8 ? Angle(Place(record.Read<POINT>(kStart))) : 0;
    double to = record.Size() >= kEnd + 8 ? Angle(Place(record.Read<POINT>(kEnd))) : 0;
    // An end at or before the start is moved on by a full turn. From the top (π/2) to the right
    // (0), the end becomes 2π, and the arc covers three quarters by way of the left and the
    // bottom. Equal angles give the whole ellipse.
    if (to <= from)
        to += kFullCircle;
    std::vector<POINT> points;
    constexpr int kPieces = 64;
    for (int piece = 0; piece <= kPieces; ++piece) {
        const double angle = from + (to - from) * piece / kPieces;
        points.push_back({static_cast<LONG>(std::lround(x + width * std::cos(angle))),
                          static_cast<LONG>(std::lround(y - height * std::sin(angle)))});
    }
    if (Kind == 2)
        points.push_back({static_cast<LONG>(x), static_cast<LONG>(y)});
    Put({points}, Kind != 0);
}

template <bool IsClosed, bool IsShort> void MetafilePlayer::DrawFigure(const MetafileRecord& record)
{
    const std::vector<POINT> points = Points(record, IsShort);
    if (mIsInPath)
        Put({points}, IsClosed);
    else if (IsClosed)
        Polygon(mDC, points.data(), static_cast<int>(points.size()));
    else
        Polyline(mDC, points.data(), static_cast<int>(points.size()));
}

template <bool IsClosed, bool IsShort> void MetafilePlayer::DrawFigures(const MetafileRecord& record)
{
    Put(FiguresOf(record, IsShort), IsClosed);
}

template <bool IsShort> void MetafilePlayer::DrawLinesOn(const MetafileRecord& record)
{
    std::vector<POINT> line = Points(record, IsShort);
    if (mIsInPath && mIsOpen && !mPath.empty()) {
        mPath.back().insert(mPath.back().end(), line.begin(), line.end());
    } else {
        line.insert(line.begin(), Place(mPoint));
        Put({line}, false);
    }
    // The end is read from the record again, because the points in the line are already converted.
    // Without points mPoint stays as it is. The last of three short points is at 28 + 2 * 4 = 36.
    if (const size_t count = std::min<size_t>(record.Read<DWORD>(24), (record.Size() - 28) / (IsShort ? 4 : 8))) {
        const size_t last = 28 + (count - 1) * (IsShort ? 4 : 8);
        mPoint = record.ReadPoint(last, IsShort);
    }
}

template <bool Continues, bool IsShort> void MetafilePlayer::DrawCurve(const MetafileRecord& record)
{
    std::vector<POINT> points = Points(record, IsShort);
    if (Continues)
        points.insert(points.begin(), Place(mPoint));
    if (points.size() < 4)
        return;
    std::vector<POINT> line = {points.front()};
    // Adjacent curves share a point, hence the step of 3: 7 points make two curves, from 0 to 3
    // and from 3 to 6. Points left over that do not complete a curve are not drawn.
    for (size_t i = 0; i + 3 < points.size(); i += 3)
        AddCurve(line, &points[i]);
    // An open figure already ends at the first point of the curve, so that point is not added
    // again.
    if (Continues && mIsInPath && mIsOpen && !mPath.empty())
        mPath.back().insert(mPath.back().end(), line.begin() + 1, line.end());
    else
        Put({line}, false);
    // With Continues, the first point came from mPoint and not from the record, so it is not
    // counted. Four points then mean three in the record, and the last short one is at 28 + 2 * 4
    // = 36.
    const size_t last = 28 + (points.size() - 1 - Continues) * (IsShort ? 4 : 8);
    mPoint = record.ReadPoint(last, IsShort);
}

// --- Paths ----------------------------------------------------------------------------------------------------------

void MetafilePlayer::BeginPath(const MetafileRecord&)
{
    // EndPath keeps the figures for PaintPath, so those of a path that was not painted may still
    // be here.
    mPath.clear();
    mIsInPath = true;
    mIsOpen = false;
}

void MetafilePlayer::CloseFigure(const MetafileRecord&)
{
    if (!mPath.empty() && !mPath.back().empty())
        mPath.back().push_back(mPath.back().front());
    mIsOpen = false;
}

template <bool Fills, bool Strokes> void MetafilePlayer::PaintPath(const MetafileRecord&)
{
    mIsInPath = false;
    // The exchange empties mPath, so a path is painted only once. The last argument is false
    // because Put and CloseFigure have already repeated the first point of closed figures. Open
    // ones get no closing line, but are filled all the same.
    Paint(std::exchange(mPath, {}), Fills, Strokes, false);
}

// --- Pictures -------------------------------------------------------------------------------------------------------

// The record of a picture says where the description and the pixels of its bitmap stand in it. Without a bitmap it
// fills a rectangle.
namespace {

// Icons are drawn as a mask, whose white pixels keep what lies below, and as a picture, whose black pixels keep it.
// Such pixels become transparent.
void MakeNeutralPixelsTransparent(GpBitmap*& bitmap, DWORD operation)
{
    if (operation != SRCAND && operation != SRCPAINT && operation != SRCINVERT)
        return;
    UINT width = 0, height = 0;
    GdipGetImageWidth(bitmap, &width);
    GdipGetImageHeight(bitmap, &height);
    const INT right = static_cast<INT>(width), bottom = static_cast<INT>(height);
    GpBitmap* clear = nullptr;
    // The copy has an alpha channel, which the format of the original may lack. If copying fails,
    // the bitmap is drawn as it is.
    if (GdipCloneBitmapAreaI(0, 0, right, bottom, PixelFormat32bppARGB, bitmap, &clear) != GpStatus::Ok)
        return;
    // The caller's pointer now refers to the copy, so the caller still has exactly one bitmap to
    // dispose of.
    GdipDisposeImage(std::exchange(bitmap, clear));
    constexpr ARGB kRgb = 0xFFFFFF;
    // Alpha is left out of the comparison: for SRCAND, 0xFFFFFFFF counts as 0xFFFFFF and is set to
    // 0, which is fully transparent.
    const ARGB neutral = operation == SRCAND ? kRgb : 0;
    for (INT y = 0; y < bottom; ++y)
        for (INT x = 0; x < right; ++x)
            if (ARGB colour = 0;
                GdipBitmapGetPixel(bitmap, x, y, &colour) == GpStatus::Ok && (colour & kRgb) == neutral)
                GdipBitmapSetPixel(bitmap, x, y, 0);
}

} // namespace

// The record contains the positions of its bitmap's header and pixels. Without a bitmap, it fills a rectangle.
template <size_t InfoAt, size_t PlaceAt, size_t SizeAt> void MetafilePlayer::DrawPicture(const MetafileRecord& record)
{
    const POINT place = record.Read<POINT>(PlaceAt);
    const SIZE size = record.Read<SIZE>(SizeAt);
    const POINT first = Place(place);
    const POINT last = Place({Sum(place.x, size.cx), Sum(place.y, size.cy)});
    const size_t info = record.Read<DWORD>(InfoAt), infoSize = record.Read<DWORD>(InfoAt + 4);
    const size_t bits = record.Read<DWORD>(InfoAt + 8), bitsSize = record.Read<DWORD>(InfoAt + 12);
    // Comparing with the remaining length avoids the sum of both numbers, which could wrap around
    // where size_t has 32 bits.
    const auto isInside = [&](size_t at, size_t length) { return at <= record.Size() && length <= record.Size() - at; };
    if (infoSize == 0) {
        constexpr DWORD kFillsWithBrush = 0x00F00021;
        if (InfoAt == 84 && record.Read<DWORD>(40) == kFillsWithBrush) {
            const RECT box = {std::min(first.x, last.x), std::min(first.y, last.y), std::max(first.x, last.x),
                              std::max(first.y, last.y)};
            FillRect(mDC, &box, static_cast<HBRUSH>(GetCurrentObject(mDC, OBJ_BRUSH)));
        }
        return;
    }
    if (!isInside(info, infoSize) || !isInside(bits, bitsSize) || infoSize < sizeof(BITMAPINFOHEADER))
        return;
    // The decoders of pictures read files, so the bitmap gets the header of a file.
    std::vector<std::byte> file(14);
    for (size_t i = 0; i < infoSize; ++i)
        file.push_back(record.Read<std::byte>(info + i));
    // The pixels follow the 14 bytes of the file header and the description. With a description of
    // 40 bytes and 400 bytes of pixels, the offset is 54 and the whole size 454. They go to bytes
    // 10 and 2 of the header.
    const auto offset = static_cast<DWORD>(file.size());
    for (size_t i = 0; i < bitsSize; ++i)
        file.push_back(record.Read<std::byte>(bits + i));
    const auto whole = static_cast<DWORD>(file.size());
    file[0] = std::byte{'B'};
    file[1] = std::byte{'M'};
    std::copy_n(reinterpret_cast<const std::byte*>(&whole), 4, file.data() + 2);
    std::copy_n(reinterpret_cast<const std::byte*>(&offset), 4, file.data() + 10);
    GpBitmap* bitmap = nullptr;
    if (GdipCreateBitmapFromBytes(file, &bitmap) != GpStatus::Ok || !bitmap)
        return;
    MakeNeutralPixelsTransparent(bitmap, record.Read<DWORD>(InfoAt == 84 ? 40 : 68));
    GpGraphics* graphics = nullptr;
    GdipCreateFromHDC(mDC, &graphics);
    // The lower limit of 1 keeps a picture visible when the conversion shrinks it to nothing.
    GdipDrawImageRectI(graphics, bitmap, std::min(first.x, last.x), std::min(first.y, last.y),
                       std::max(std::abs(last.x - first.x), 1), std::max(std::abs(last.y - first.y), 1));
    GdipDeleteGraphics(graphics);
    GdipDisposeImage(bitmap);
}

// The table of records in metafile_player.cpp uses these instances.
#define SHAPES(closed, isShort)                                                                                        \
    template void MetafilePlayer::DrawFigure<closed, isShort>(const MetafileRecord&);                                  \
    template void MetafilePlayer::DrawFigures<closed, isShort>(const MetafileRecord&);                                 \
    template void MetafilePlayer::DrawCurve<closed, isShort>(const MetafileRecord&);
// The templates are defined only in this file, so other files can link just to the instances made
// here, and a table entry with other arguments needs a new line. For DrawCurve the first argument
// means that it continues, not that it is closed.
SHAPES(true, true)
SHAPES(true, false)
SHAPES(false, true)
SHAPES(false, false)
#undef SHAPES
template void MetafilePlayer::DrawLinesOn<true>(const MetafileRecord&);
template void MetafilePlayer::DrawLinesOn<false>(const MetafileRecord&);
template void MetafilePlayer::DrawArc<0>(const MetafileRecord&);
template void MetafilePlayer::DrawArc<1>(const MetafileRecord&);
template void MetafilePlayer::DrawArc<2>(const MetafileRecord&);
template void MetafilePlayer::PaintPath<true, false>(const MetafileRecord&);
template void MetafilePlayer::PaintPath<true, true>(const MetafileRecord&);
template void MetafilePlayer::PaintPath<false, true>(const MetafileRecord&);
// The operation is at byte 40 in the first layout and at 68 in the second. DrawPicture tells them
// apart by InfoAt, so a third layout would need its own case there.
template void MetafilePlayer::DrawPicture<84, 24, 32>(const MetafileRecord&);
template void MetafilePlayer::DrawPicture<48, 24, 72>(const MetafileRecord&);

} // namespace platform
