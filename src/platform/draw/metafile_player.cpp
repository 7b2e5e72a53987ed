/*
 * Plays the records of an enhanced metafile on a device context, one after another. Play looks up
 * each type in a table and calls its handler, which reads fields at fixed byte offsets. Handlers
 * share the units of length, a stack of saved units, the numbered objects and the current point,
 * so records depend on those before them. Place takes coordinates through the transform, the
 * window and the viewport to the target rectangle, and the context receives finished places. The
 * player must be destroyed before its caller restores the context.
 */
#include "platform/draw/metafile_player.h"

#include "platform/draw/text.h"
#include "platform/system/code_pages.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string>
#include <utility>

namespace platform {

// Each entry holds a record type, the shortest size in bytes including the 8 bytes of type and
// size, and the handler. Handlers rely on that size for their fixed fields: MakePen reads four
// bytes at 24 and so needs 28. Whoever reads a further field must raise the number.
const MetafilePlayer::Entry MetafilePlayer::kRecords[] = {
    {2, 28, &MetafilePlayer::DrawCurve<false, false>},
    {3, 28, &MetafilePlayer::DrawFigure<true, false>},
    {4, 28, &MetafilePlayer::DrawFigure<false, false>},
    {5, 28, &MetafilePlayer::DrawCurve<true, false>},
    {6, 28, &MetafilePlayer::DrawLinesOn<false>},
    {7, 32, &MetafilePlayer::DrawFigures<false, false>},
    {8, 32, &MetafilePlayer::DrawFigures<true, false>},
    {9, 16, &MetafilePlayer::SetWindowExtent},
    {10, 16, &MetafilePlayer::SetWindowOrigin},
    {11, 16, &MetafilePlayer::SetViewportExtent},
    {12, 16, &MetafilePlayer::SetViewportOrigin},
    {15, 20, &MetafilePlayer::DrawPixel},
    {18, 12, &MetafilePlayer::BackMode},
    {19, 12, &MetafilePlayer::FillMode},
    {20, 12, &MetafilePlayer::Rop2},
    {22, 12, &MetafilePlayer::TextAlign},
    {24, 12, &MetafilePlayer::TextColour},
    {25, 12, &MetafilePlayer::BackColour},
    {27, 16, &MetafilePlayer::MoveTo},
    {30, 24, &MetafilePlayer::ClipTo},
    {33, 8, &MetafilePlayer::SaveState},
    {34, 12, &MetafilePlayer::RestoreState},
    {35, 32, &MetafilePlayer::SetTransform},
    {36, 36, &MetafilePlayer::ModifyTransform},
    {37, 12, &MetafilePlayer::Select},
    {38, 28, &MetafilePlayer::MakePen},
    {39, 24, &MetafilePlayer::MakeBrush},
    {40, 12, &MetafilePlayer::Delete},
    {42, 24, &MetafilePlayer::DrawEllipse},
    {43, 24, &MetafilePlayer::DrawRectangle},
    {44, 32, &MetafilePlayer::DrawRoundRectangle},
    {45, 40, &MetafilePlayer::DrawArc<0>},
    {46, 40, &MetafilePlayer::DrawArc<1>},
    {47, 40, &MetafilePlayer::DrawArc<2>},
    {54, 16, &MetafilePlayer::DrawLine},
    {59, 8, &MetafilePlayer::BeginPath},
    {60, 8, &MetafilePlayer::EndPath},
    {61, 8, &MetafilePlayer::CloseFigure},
    {62, 8, &MetafilePlayer::PaintPath<true, false>},
    {63, 8, &MetafilePlayer::PaintPath<true, true>},
    {64, 8, &MetafilePlayer::PaintPath<false, true>},
    {76, 100, &MetafilePlayer::DrawPicture<84, 24, 32>},
    {77, 108, &MetafilePlayer::DrawPicture<84, 24, 32>},
    {81, 80, &MetafilePlayer::DrawPicture<48, 24, 72>},
    {82, 104, &MetafilePlayer::MakeFont},
    {83, 76, &MetafilePlayer::DrawNarrowText},
    {84, 76, &MetafilePlayer::DrawText},
    {85, 28, &MetafilePlayer::DrawCurve<false, true>},
    {86, 28, &MetafilePlayer::DrawFigure<true, true>},
    {87, 28, &MetafilePlayer::DrawFigure<false, true>},
    {88, 28, &MetafilePlayer::DrawCurve<true, true>},
    {89, 28, &MetafilePlayer::DrawLinesOn<true>},
    {90, 32, &MetafilePlayer::DrawFigures<false, true>},
    {91, 32, &MetafilePlayer::DrawFigures<true, true>},
    {95, 52, &MetafilePlayer::MakeExtendedPen},
};

MetafilePlayer::~MetafilePlayer()
{
    // Undoes the states that the file saved but did not restore.
    for (; !mSavedUnits.empty(); mSavedUnits.pop_back())
        RestoreDC(mDC, -1);
    // Objects that are still selected are deleted once the caller restores the context.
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
        // A size below 8 would not lead on to the next record, and one beyond the rest means a
        // file that was cut off. Both end the playing, and what has been drawn remains.
        if (size < 8 || size > file.size() || type == kEnd)
            return;
        const auto entry = std::find_if(std::begin(kRecords), std::end(kRecords),
                                        [&](const Entry& known) { return known.type == type; });
        // Unknown types and records that are too short are passed over by their size. A handler
        // sees just its own record, so offsets taken from the file can be checked against its
        // size.
        if (entry != std::end(kRecords) && size >= entry->shortest)
            (this->*entry->handler)(MetafileRecord(file.first(size)));
        file = file.subspan(size);
    }
}

void MetafilePlayer::SaveState(const MetafileRecord&)
{
    constexpr size_t kDeepest = 256;
    // Units are pushed only after a successful SaveDC, so the stack is as deep as the states this
    // player has saved. RestoreState and the destructor count on that.
    if (mSavedUnits.size() < kDeepest && SaveDC(mDC))
        mSavedUnits.push_back(mUnits);
}

void MetafilePlayer::RestoreState(const MetafileRecord& record)
{
    // A number of -2 goes back two states. The loop stops when the stack is empty, so a file with
    // too many restores can't take away states that the caller saved.
    for (INT count = std::max(-record.Read<INT>(8), 1); count > 0 && !mSavedUnits.empty(); --count) {
        mUnits = mSavedUnits.back();
        mSavedUnits.pop_back();
        RestoreDC(mDC, -1);
    }
}

void MetafilePlayer::SetTransform(const MetafileRecord& record)
{
    // The transform stays in the player and is not handed to the context; Place applies it.
    mUnits.transform = record.Read<Transform>(8);
}

void MetafilePlayer::ModifyTransform(const MetafileRecord& record)
{
    enum { kReset = 1, kBefore, kBehind, kReplace };
    // The result applies `a` first and then `b`. If `a` doubles and `b` moves by 10, then 3
    // becomes 16; the other way round it becomes 26. That is the whole difference between kBefore
    // and kBehind.
    const auto Join = [](const Transform& a, const Transform& b) {
        return Transform{a.m11 * b.m11 + a.m12 * b.m21,      a.m11 * b.m12 + a.m12 * b.m22,
                         a.m21 * b.m11 + a.m22 * b.m21,      a.m21 * b.m12 + a.m22 * b.m22,
                         a.dx * b.m11 + a.dy * b.m21 + b.dx, a.dx * b.m12 + a.dy * b.m22 + b.dy};
    };
    const Transform change = record.Read<Transform>(8);
    Transform& now = mUnits.transform;
    switch (record.Read<DWORD>(32)) {
    case kReset: now = {}; break;
    case kBefore: now = Join(change, now); break;
    case kBehind: now = Join(now, change); break;
    case kReplace: now = change; break;
    default: break;
    }
}

// --- Units of length ------------------------------------------------------------------------------------------------

namespace {

double Ratio(double numerator, double denominator)
{
    // An extent of 0 leaves lengths unscaled instead of dividing by zero.
    return denominator == 0 ? 1 : numerator / denominator;
}

int Rounded(double value)
{
    // The difference of two such values is at most 2^30 and fits an int.
    constexpr double limit = 1 << 29;
    return static_cast<int>(std::lround(std::clamp(value, -limit, limit)));
}

} // namespace

// Goes from logical units to pixels of the recording device, and from there to the target. With a
// window of 1000 on a viewport of 500, both from 0, x = 200 becomes 100; if bounds from 0 to 200
// fill a target from 10 to 410, it ends at 210. A target whose right lies left of its left gives a
// negative ratio, which mirrors the drawing.
POINT MetafilePlayer::Place(POINT point) const
{
    const Transform& transform = mUnits.transform;
    const double across = transform.m11 * double{1} * point.x + transform.m21 * double{1} * point.y + transform.dx;
    const double down = transform.m12 * double{1} * point.x + transform.m22 * double{1} * point.y + transform.dy;
    // A viewport extent of 0 counts as a scale of 1, since it would otherwise press everything
    // onto one point.
    const auto Scale = [](LONG viewport, LONG window) { return viewport == 0 ? 1 : Ratio(viewport, window); };
    const double x = (across - mUnits.windowOrigin.x) * Scale(mUnits.viewportExtent.cx, mUnits.windowExtent.cx) +
                     mUnits.viewportOrigin.x;
    const double y = (down - mUnits.windowOrigin.y) * Scale(mUnits.viewportExtent.cy, mUnits.windowExtent.cy) +
                     mUnits.viewportOrigin.y;
    return {Rounded(mTarget.left + (x - mBounds.left) * Ratio(double{1} * mTarget.right - mTarget.left,
                                                              double{1} * mBounds.right - mBounds.left)),
            Rounded(mTarget.top + (y - mBounds.top) * Ratio(double{1} * mTarget.bottom - mTarget.top,
                                                            double{1} * mBounds.bottom - mBounds.top))};
}

// Measures the distance between two converted places, so origins cancel out. The result is never
// negative, even for negative units or a mirrored target; where the sign matters, as in MakeFont,
// the caller puts it back.
int MetafilePlayer::Length(int units, bool across) const
{
    const POINT origin = mUnits.windowOrigin;
    const POINT start = Place(origin);
    const POINT end = Place({Sum(origin.x, units), Sum(origin.y, units)});
    return std::abs(across ? Difference(end.x, start.x) : Difference(end.y, start.y));
}

RECT MetafilePlayer::Box(const MetafileRecord& record) const
{
    const RECT box = record.Read<RECT>(8);
    const POINT first = Place({box.left, box.top});
    const POINT last = Place({box.right, box.bottom});
    // In a mirrored drawing the left may lie right of the right, and the top below the bottom.
    return {first.x, first.y, last.x, last.y};
}

std::vector<POINT> MetafilePlayer::Points(const MetafileRecord& record, bool shortPoints) const
{
    constexpr size_t kFirst = 28;
    const size_t size = shortPoints ? 4 : 8;
    // The count in the record is cut to the points that really follow: a record of 44 bytes holds
    // at most four short points or two long ones. It must have at least 28 bytes, or the
    // subtraction would wrap around.
    const size_t count = std::min<size_t>(record.Read<DWORD>(24), (record.Size() - kFirst) / size);
    std::vector<POINT> points;
    for (size_t i = 0; i < count; ++i) {
        const size_t at = kFirst + i * size;
        points.push_back(Place(record.ReadPoint(at, shortPoints)));
    }
    return points;
}

// --- Objects --------------------------------------------------------------------------------------------------------

void MetafilePlayer::Keep(DWORD number, HGDIOBJ object)
{
    // The table grows to the highest number used, so this limits the memory that one record can
    // demand.
    constexpr DWORD kMostObjects = 0x10000;
    if (number >= kMostObjects) {
        // Keep owns the object from the moment it is called, so one that finds no place is deleted
        // at once.
        DeleteObject(object);
        return;
    }
    if (number >= mObjects.size())
        mObjects.resize(number + 1);
    // A number that is used again replaces its former object, which would otherwise be lost.
    DeleteObject(mObjects[number]);
    mObjects[number] = object;
}

void MetafilePlayer::MakePen(const MetafileRecord& record)
{
    // The width is a point in the record, of which the x part at 16 is used, so it is scaled like
    // a level distance.
    Keep(record.Read<DWORD>(8),
         CreatePen(record.Read<INT>(12), Length(record.Read<INT>(16), true), record.Read<COLORREF>(24)));
}

void MetafilePlayer::MakeExtendedPen(const MetafileRecord& record)
{
    const DWORD style = record.Read<DWORD>(28);
    // Geometric widths are in logical units and scale with the drawing; other pens stay one pixel
    // wide at every size.
    const int width = style & PS_GEOMETRIC ? Length(record.Read<INT>(32), true) : 1;
    // The mask removes the bits for ends and joints and keeps the line style, which is what
    // CreatePen takes.
    Keep(record.Read<DWORD>(8), CreatePen(static_cast<int>(style & PS_STYLE_MASK), width, record.Read<COLORREF>(40)));
}

void MetafilePlayer::MakeBrush(const MetafileRecord& record)
{
    const LOGBRUSH brush = {record.Read<UINT>(12), record.Read<COLORREF>(16), record.Read<DWORD>(20)};
    // Kinds above BS_HATCHED need a bitmap, and a plain brush of the record's colour takes their
    // place.
    const bool withoutBitmap = brush.lbStyle <= BS_HATCHED;
    Keep(record.Read<DWORD>(8), withoutBitmap ? CreateBrushIndirect(&brush) : CreateSolidBrush(brush.lbColor));
}

void MetafilePlayer::MakeFont(const MetafileRecord& record)
{
    LOGFONT font = record.Read<LOGFONT>(12);
    const int height = std::max(Length(font.lfHeight, false), 1);
    // The sign tells whether the height means the characters or the whole cell, and Length drops
    // it. At least 1 is kept, because a height of 0 would ask for the default size; a width of 0
    // stays, as it leaves the choice to the font.
    font.lfHeight = font.lfHeight < 0 ? -height : height;
    font.lfWidth = font.lfWidth ? std::max(Length(font.lfWidth, true), 1) : 0;
    // The name may fill its whole field in the record without a closing zero.
    font.lfFaceName[31] = 0;
    Keep(record.Read<DWORD>(8), CreateFontIndirect(&font));
}

void MetafilePlayer::Select(const MetafileRecord& record)
{
    constexpr DWORD kStock = 0x80000000;
    const DWORD number = record.Read<DWORD>(8);
    // The highest bit marks a stock object and the rest is its number: 0x80000007 selects stock
    // object 7. Other numbers refer to objects made by earlier records, and those beyond the table
    // are ignored.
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
    // With TA_UPDATECP texts begin where the last one ended, which formulas rely on.
    SetTextAlign(mDC, record.Read<UINT>(8));
}

void MetafilePlayer::DrawNarrowText(const MetafileRecord& record)
{
    // Length and start come from the file, so the text is cut to the bytes the record has. A start
    // beyond its end leaves an empty text.
    const size_t start = record.Read<DWORD>(48);
    const size_t room = start < record.Size() ? record.Size() - start : 0;
    std::string text(std::min<size_t>(record.Read<DWORD>(44), room), '\0');
    for (size_t i = 0; i < text.size(); ++i)
        text[i] = record.Read<char>(start + i);
    PutText(record, WideFromAnsi(text));
}

void MetafilePlayer::DrawText(const MetafileRecord& record)
{
    const size_t start = record.Read<DWORD>(48);
    // Room is counted in characters of two bytes: a record of 100 bytes with its text at 76 holds
    // at most 12.
    const size_t room = start < record.Size() ? (record.Size() - start) / sizeof(WCHAR) : 0;
    std::u16string text(std::min<size_t>(record.Read<DWORD>(44), room), u'\0');
    for (size_t i = 0; i < text.size(); ++i)
        text[i] = record.Read<WCHAR>(start + i * sizeof(WCHAR));
    PutText(record, text);
}

// Letters stand as far apart as the record says.
void MetafilePlayer::PutText(const MetafileRecord& record, const std::u16string& text)
{
    // SetTextAlign returns the former value, so this pair of calls reads the alignment and leaves
    // it as it was.
    const UINT align = SetTextAlign(mDC, TA_UPDATECP);
    SetTextAlign(mDC, align);
    const bool continues = align & TA_UPDATECP;
    // In logical units, as are the advances in the record. A continued text begins where the last
    // one ended and ignores its own reference point.
    POINT reached = continues ? mPoint : record.Read<POINT>(36);
    const POINT point = Place(reached);
    const size_t start = record.Read<DWORD>(72);
    std::vector<int> advances;
    // Advances are used only if the record has one for every character; otherwise the font's own
    // widths apply.
    if (start > 0 && start < record.Size() && text.size() <= (record.Size() - start) / sizeof(INT)) {
        for (size_t i = 0; i < text.size(); ++i) {
            const LONG before = Place(reached).x;
            reached.x = Sum(reached.x, record.Read<INT>(start + i * sizeof(INT)));
            // Takes the difference of two rounded places, so rounding errors don't add up.
            // Advances of 3 units at half a pixel each give 2, 1, 2, 1 and end at 6 pixels, where
            // rounding each by itself would end at 8.
            advances.push_back(std::abs(Difference(Place(reached).x, before)));
        }
    }
    const bool isSpaced = std::any_of(advances.begin(), advances.end(), [](int advance) { return advance > 0; });
    // With TA_UPDATECP, ExtTextOut begins at the position of the context and not at the place
    // passed to it.
    MoveToEx(mDC, point.x, point.y, nullptr);
    ExtTextOut(mDC, point.x, point.y, 0, nullptr, text.data(), static_cast<UINT>(text.size()),
               isSpaced ? advances.data() : nullptr);
    if (!continues)
        return;
    if (!isSpaced) {
        constexpr int kMany = 1000; // units of the records; the length of a single one would be lost in rounding
        POINT end = {};
        // ExtTextOut has moved the position to the end of the text, and MoveToEx reports it as the
        // former one. The pixels are then turned back into units: if 1000 units measure 500
        // pixels, a text 30 pixels long moves the point by 60.
        MoveToEx(mDC, point.x, point.y, &end);
        reached.x = Sum(reached.x, Rounded(Difference(end.x, point.x) * Ratio(kMany, Length(kMany, true))));
    }
    // After a spaced text this is the sum of the recorded advances, free of any rounding to
    // pixels.
    mPoint = reached;
}

} // namespace platform
