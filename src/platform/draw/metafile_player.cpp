#include "platform/draw/metafile_player.h"

#include "platform/draw/text.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string>
#include <utility>

namespace platform {

const MetafilePlayer::Entry MetafilePlayer::kRecords[] = {
    {3, 28, &MetafilePlayer::DrawPolygon},
    {4, 28, &MetafilePlayer::DrawPolyline},
    {9, 16, &MetafilePlayer::SetWindowExtent},
    {10, 16, &MetafilePlayer::SetWindowOrigin},
    {11, 16, &MetafilePlayer::SetViewportExtent},
    {12, 16, &MetafilePlayer::SetViewportOrigin},
    {18, 12, &MetafilePlayer::BackMode},
    {19, 12, &MetafilePlayer::FillMode},
    {20, 12, &MetafilePlayer::Rop2},
    {22, 12, &MetafilePlayer::TextAlign},
    {24, 12, &MetafilePlayer::TextColour},
    {25, 12, &MetafilePlayer::BackColour},
    {27, 16, &MetafilePlayer::MoveTo},
    {37, 12, &MetafilePlayer::Select},
    {38, 28, &MetafilePlayer::MakePen},
    {39, 24, &MetafilePlayer::MakeBrush},
    {40, 12, &MetafilePlayer::Delete},
    {42, 24, &MetafilePlayer::DrawEllipse},
    {43, 24, &MetafilePlayer::DrawRectangle},
    {54, 16, &MetafilePlayer::DrawLine},
    {82, 104, &MetafilePlayer::MakeFont},
    {84, 76, &MetafilePlayer::DrawText},
    {86, 28, &MetafilePlayer::DrawShortPolygon},
    {87, 28, &MetafilePlayer::DrawShortPolyline},
    {95, 52, &MetafilePlayer::MakeExtendedPen},
};

MetafilePlayer::~MetafilePlayer()
{
    // What is still selected goes when the caller restores the context.
    for (const HGDIOBJ object : mObjects)
        DeleteObject(object);
}

void MetafilePlayer::Play(std::span<const BYTE> file)
{
    constexpr DWORD kEnd = 14;
    while (file.size() >= 8) {
        const MetafileRecord head(file);
        const DWORD type = head.Read<DWORD>(0);
        const DWORD size = head.Read<DWORD>(4);
        if (size < 8 || size > file.size() || type == kEnd)
            return;
        const auto entry = std::find_if(std::begin(kRecords), std::end(kRecords),
                                        [&](const Entry& known) { return known.type == type; });
        if (entry != std::end(kRecords) && size >= entry->shortest)
            (this->*entry->handler)(MetafileRecord(file.first(size)));
        file = file.subspan(size);
    }
}

// --- Units ----------------------------------------------------------------------------------------------------------

namespace {

double Ratio(double numerator, double denominator)
{
    return denominator == 0 ? 1 : numerator / denominator;
}

int Rounded(double value)
{
    constexpr double limit = 1 << 29;
    return static_cast<int>(std::lround(std::clamp(value, -limit, limit)));
}

} // namespace

POINT MetafilePlayer::Place(POINT point) const
{
    const double x =
        (double{1} * point.x - mWindowOrigin.x) * Ratio(mViewportExtent.cx, mWindowExtent.cx) + mViewportOrigin.x;
    const double y =
        (double{1} * point.y - mWindowOrigin.y) * Ratio(mViewportExtent.cy, mWindowExtent.cy) + mViewportOrigin.y;
    return {Rounded(mTarget.left + (x - mBounds.left) * Ratio(double{1} * mTarget.right - mTarget.left,
                                                              double{1} * mBounds.right - mBounds.left)),
            Rounded(mTarget.top + (y - mBounds.top) * Ratio(double{1} * mTarget.bottom - mTarget.top,
                                                            double{1} * mBounds.bottom - mBounds.top))};
}

int MetafilePlayer::Length(int units, bool across) const
{
    const POINT start = Place(mWindowOrigin);
    const POINT end = Place({Sum(mWindowOrigin.x, units), Sum(mWindowOrigin.y, units)});
    return std::abs(across ? Difference(end.x, start.x) : Difference(end.y, start.y));
}

RECT MetafilePlayer::Box(const MetafileRecord& record) const
{
    const RECT box = record.Read<RECT>(8);
    const POINT first = Place({box.left, box.top});
    const POINT last = Place({box.right, box.bottom});
    return {first.x, first.y, last.x, last.y};
}

std::vector<POINT> MetafilePlayer::Points(const MetafileRecord& record, bool shortPoints) const
{
    constexpr size_t kFirst = 28;
    const size_t size = shortPoints ? 4 : 8;
    const size_t count = std::min<size_t>(record.Read<DWORD>(24), (record.Size() - kFirst) / size);
    std::vector<POINT> points;
    for (size_t i = 0; i < count; ++i) {
        const size_t at = kFirst + i * size;
        points.push_back(Place(shortPoints ? POINT{record.Read<int16_t>(at), record.Read<int16_t>(at + 2)}
                                           : record.Read<POINT>(at)));
    }
    return points;
}

// --- Objects --------------------------------------------------------------------------------------------------------

void MetafilePlayer::Keep(DWORD number, HGDIOBJ object)
{
    constexpr DWORD kMostObjects = 0x10000;
    if (number >= kMostObjects) {
        DeleteObject(object);
        return;
    }
    if (number >= mObjects.size())
        mObjects.resize(number + 1);
    DeleteObject(mObjects[number]);
    mObjects[number] = object;
}

void MetafilePlayer::MakePen(const MetafileRecord& record)
{
    Keep(record.Read<DWORD>(8),
         CreatePen(record.Read<INT>(12), Length(record.Read<INT>(16), true), record.Read<COLORREF>(24)));
}

void MetafilePlayer::MakeExtendedPen(const MetafileRecord& record)
{
    const DWORD style = record.Read<DWORD>(28);
    const int width = style & PS_GEOMETRIC ? Length(record.Read<INT>(32), true) : 1;
    Keep(record.Read<DWORD>(8), CreatePen(static_cast<int>(style & PS_STYLE_MASK), width, record.Read<COLORREF>(40)));
}

void MetafilePlayer::MakeBrush(const MetafileRecord& record)
{
    const LOGBRUSH brush = {record.Read<UINT>(12), record.Read<COLORREF>(16), record.Read<DWORD>(20)};
    const bool withoutBitmap = brush.lbStyle <= BS_HATCHED;
    Keep(record.Read<DWORD>(8), withoutBitmap ? CreateBrushIndirect(&brush) : CreateSolidBrush(brush.lbColor));
}

void MetafilePlayer::MakeFont(const MetafileRecord& record)
{
    LOGFONT font = record.Read<LOGFONT>(12);
    const int height = std::max(Length(font.lfHeight, false), 1);
    font.lfHeight = font.lfHeight < 0 ? -height : height;
    font.lfWidth = font.lfWidth ? std::max(Length(font.lfWidth, true), 1) : 0;
    font.lfFaceName[31] = 0;
    Keep(record.Read<DWORD>(8), CreateFontIndirect(&font));
}

void MetafilePlayer::Select(const MetafileRecord& record)
{
    constexpr DWORD kStock = 0x80000000;
    const DWORD number = record.Read<DWORD>(8);
    if (number & kStock)
        SelectObject(mDC, GetStockObject(static_cast<int>(number & ~kStock)));
    else if (number < mObjects.size())
        SelectObject(mDC, mObjects[number]);
}

void MetafilePlayer::Delete(const MetafileRecord& record)
{
    const DWORD number = record.Read<DWORD>(8);
    if (number < mObjects.size())
        DeleteObject(std::exchange(mObjects[number], 0));
}

// --- Drawing --------------------------------------------------------------------------------------------------------

void MetafilePlayer::TextAlign(const MetafileRecord& record)
{
    SetTextAlign(mDC, record.Read<UINT>(8) & ~TA_UPDATECP);
}

void MetafilePlayer::MoveTo(const MetafileRecord& record)
{
    const POINT point = Place(record.Read<POINT>(8));
    MoveToEx(mDC, point.x, point.y, nullptr);
}

void MetafilePlayer::DrawLine(const MetafileRecord& record)
{
    const POINT point = Place(record.Read<POINT>(8));
    LineTo(mDC, point.x, point.y);
}

void MetafilePlayer::DrawRectangle(const MetafileRecord& record)
{
    const RECT box = Box(record);
    Rectangle(mDC, box.left, box.top, box.right, box.bottom);
}

void MetafilePlayer::DrawEllipse(const MetafileRecord& record)
{
    const RECT box = Box(record);
    Ellipse(mDC, box.left, box.top, box.right, box.bottom);
}

void MetafilePlayer::DrawPolygon(const MetafileRecord& record)
{
    const std::vector<POINT> points = Points(record, false);
    Polygon(mDC, points.data(), static_cast<int>(points.size()));
}

void MetafilePlayer::DrawPolyline(const MetafileRecord& record)
{
    const std::vector<POINT> points = Points(record, false);
    Polyline(mDC, points.data(), static_cast<int>(points.size()));
}

void MetafilePlayer::DrawShortPolygon(const MetafileRecord& record)
{
    const std::vector<POINT> points = Points(record, true);
    Polygon(mDC, points.data(), static_cast<int>(points.size()));
}

void MetafilePlayer::DrawShortPolyline(const MetafileRecord& record)
{
    const std::vector<POINT> points = Points(record, true);
    Polyline(mDC, points.data(), static_cast<int>(points.size()));
}

void MetafilePlayer::DrawText(const MetafileRecord& record)
{
    const size_t start = record.Read<DWORD>(48);
    const size_t room = start < record.Size() ? (record.Size() - start) / sizeof(WCHAR) : 0;
    std::u16string text(std::min<size_t>(record.Read<DWORD>(44), room), u'\0');
    for (size_t i = 0; i < text.size(); ++i)
        text[i] = record.Read<WCHAR>(start + i * sizeof(WCHAR));
    const POINT point = Place(record.Read<POINT>(36));
    TextOut(mDC, point.x, point.y, text.data(), static_cast<int>(text.size()));
}

} // namespace platform
