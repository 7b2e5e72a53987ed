// Draws at random with all calls for contexts, and compares the pixels, the damage that windows hear of, and all that
// the calls return with earlier runs.
#include "tests/platform/random_groups.h"
#include "tests/platform/sketch.h"

#include "platform/draw/text.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

namespace platform::sketches {

namespace {

// --- What is selected -----------------------------------------------------------------------------------------------

void SetColours(Sketch& s)
{
    // The setters return the former values and the getters tell the new ones, so the story holds
    // both sides of the change. Operands of << are evaluated from left to right, which keeps the
    // throws of the dice in a fixed order.
    s.story << SetTextColor(s.target, s.dice.Colour()) << SetBkColor(s.target, s.dice.Colour());
    s.story << SetDCBrushColor(s.target, s.dice.Colour()) << SetBkMode(s.target, s.dice.Between(1, 2));
    s.story << GetTextColor(s.target) << GetBkColor(s.target) << GetBkMode(s.target);
}

void SetModes(Sketch& s)
{
    // Valid raster operations run from 1 to 16, so 0 and 17 try what happens with a mode that does
    // not exist.
    s.story << SetROP2(s.target, s.dice.Between(0, 17)) << SetPolyFillMode(s.target, s.dice.Between(1, 2));
    s.story << (SetStretchBltMode(s.target, s.dice.OneIn(2) ? HALFTONE : BLACKONWHITE));
    constexpr UINT kAligns[] = {TA_LEFT, TA_RIGHT, TA_CENTER, TA_BOTTOM, TA_BASELINE, TA_UPDATECP, TA_UPDATECP | 24};
    // With TA_UPDATECP, texts start at the current position and move it, instead of using the
    // point they are given. PutText reads that position afterwards.
    s.story << SetTextAlign(s.target, s.dice.Pick(kAligns));
}

void MoveOrigins(Sketch& s)
{
    const POINT to = s.dice.Point(-9, 9), brush = s.dice.Point(-9, 9);
    POINT former, formerBrush, now, points[] = {{1, 2}, {3, 4}};
    // Setting replaces the origin, while offsetting adds to it, so shifts can add up over several
    // steps until a set or a restore.
    s.story << (s.dice.OneIn(2) ? SetViewportOrgEx(s.target, to.x, to.y, &former)
                                : OffsetViewportOrgEx(s.target, to.x, to.y, &former));
    s.story << SetBrushOrgEx(s.target, brush.x, brush.y, &formerBrush) << GetViewportOrgEx(s.target, &now);
    // Converts the first 0, 1 or 2 points and leaves the others as they were. With the origin at
    // (3, -2) and a count of 1, {1, 2} becomes {4, 0} and {3, 4} stays.
    s.story << LPtoDP(s.target, points, s.dice.Between(0, 2));
    for (const POINT point : {former, formerBrush, now, points[0], points[1]})
        s.story << point;
}

void Save(Sketch& s)
{
    s.story << SaveDC(s.target);
}

void Restore(Sketch& s)
{
    // Negative numbers count back from the latest save, so -1 undoes the last one, and positive
    // numbers name a level that SaveDC returned. Zero, and levels that have not been saved, make
    // the call fail, which the story records too.
    s.story << RestoreDC(s.target, s.dice.Between(-2, 3));
}

void ChoosePen(Sketch& s)
{
    constexpr int kStyles[] = {PS_SOLID,      PS_DASH, PS_DOT,         PS_DASHDOT,
                               PS_DASHDOTDOT, PS_NULL, PS_INSIDEFRAME, PS_ALTERNATE};
    // Half of the pens are one pixel wide because CreatePen keeps dashes and dots just for widths
    // up to 1; wider pens of these styles come out solid.
    const int style = s.dice.Pick(kStyles), width = s.dice.OneIn(2) ? 1 : s.dice.Between(0, 7);
    const HPEN pen = s.Keep(CreatePen(style, width, s.dice.Colour()));
    // Tells whether the selection worked but not the handle itself, since handles may differ
    // between runs and would spoil the comparison.
    s.story << (SelectObject(s.target, s.dice.OneIn(5) ? GetStockObject(s.dice.Between(WHITE_PEN, NULL_PEN)) : pen) !=
                0);
    LOGPEN now;
    s.story << GetObject(GetCurrentObject(s.target, OBJ_PEN), sizeof now, &now) << now.lopnStyle << now.lopnWidth.x
            << now.lopnColor;
}

void ChooseBrush(Sketch& s)
{
    const COLORREF colour = s.dice.Colour();
    HBRUSH brush = 0;
    // Several cases reach past the valid values on purpose of the range: hatches go from 0 to 5,
    // but -1 and 6 are thrown as well. If no brush comes of it, selecting 0 fails, the former
    // brush stays, and the record read below describes that one.
    switch (s.dice.UpTo(7)) {
    case 0: brush = s.Keep(CreateSolidBrush(colour)); break;
    case 1: brush = s.Keep(CreateHatchBrush(s.dice.Between(-1, 6), colour)); break;
    case 2: brush = s.Keep(CreatePatternBrush(GetCurrentObject(s.source, OBJ_BITMAP))); break;
    case 3: brush = GetSysColorBrush(s.dice.Between(-1, 26)); break;
    case 4: brush = GetStockObject(s.dice.Between(WHITE_BRUSH, NULL_BRUSH)); break;
    // This brush has no colour of its own. It paints with the one last given to SetDCBrushColor,
    // so its effect depends on an earlier SetColours step.
    case 5: brush = GetStockObject(DC_BRUSH); break;
    default: {
        const UINT style = static_cast<UINT>(s.dice.Between(BS_SOLID, BS_HATCHED + 2));
        const LOGBRUSH record = {style, colour, static_cast<ULONG_PTR>(s.dice.UpTo(6))};
        brush = s.Keep(CreateBrushIndirect(&record));
    }
    }
    s.story << (SelectObject(s.target, brush) != 0);
    LOGBRUSH now;
    s.story << GetObject(GetCurrentObject(s.target, OBJ_BRUSH), sizeof now, &now) << now.lbStyle << now.lbColor
            << now.lbHatch;
}

void ChooseFont(Sketch& s)
{
    LOGFONT font;
    // A negative height asks for the height of the characters, a positive one for the height of
    // the whole cell with its internal leading, and 0 for a default.
    font.lfHeight = s.dice.Between(-20, 20);
    // Tenths of a degree, so the range is a full turn either way; 900 makes the text run straight
    // up.
    font.lfEscapement = s.dice.OneIn(3) ? s.dice.Between(-3600, 3600) : 0;
    font.lfUnderline = s.dice.OneIn(3);
    font.lfStrikeOut = s.dice.OneIn(3);
    SelectObject(s.target, s.Keep(CreateFontIndirect(&font)));
    TEXTMETRIC metrics;
    // The small fields are widened to int so that they enter the story as numbers and not as
    // characters.
    s.story << GetTextMetrics(s.target, &metrics) << metrics.tmHeight << metrics.tmAscent << metrics.tmDescent
            << metrics.tmInternalLeading << metrics.tmExternalLeading << metrics.tmAveCharWidth
            << metrics.tmMaxCharWidth << metrics.tmWeight << int{metrics.tmUnderlined} << int{metrics.tmStruckOut}
            << int{metrics.tmPitchAndFamily} << int{metrics.tmCharSet} << int{metrics.tmFirstChar}
            << int{metrics.tmLastChar};
}

void AskForObjects(Sketch& s)
{
    for (const DWORD type : {OBJ_PEN, OBJ_BRUSH, OBJ_FONT, OBJ_BITMAP}) {
        const HGDIOBJ object = GetCurrentObject(s.target, type);
        // A size of 0 with no buffer asks how many bytes the object's record needs, without
        // copying it.
        s.story << GetObjectType(object) << GetObject(object, 0, nullptr);
    }
    DIBSECTION bitmap;
    s.story << (GetObject(GetCurrentObject(s.source, OBJ_BITMAP), s.dice.OneIn(2) ? sizeof bitmap : sizeof(BITMAP),
                          &bitmap))
            << bitmap.dsBm.bmWidth << bitmap.dsBm.bmWidthBytes << bitmap.dsBm.bmBitsPixel << bitmap.dsBmih.biHeight
            << bitmap.dsBmih.biSizeImage << (bitmap.dsBm.bmBits != nullptr);
    s.story << WindowFromDC(s.target);
    // Zeros are left out to keep the story short. The index stands before the value, so a
    // capability that turns to or from zero still changes the text.
    for (int index = 0; index < 120; ++index)
        if (const int value = GetDeviceCaps(s.target, index))
            s.story << index << value;
}

// --- The clip -------------------------------------------------------------------------------------------------------

void Clip(Sketch& s)
{
    const RECT a = s.Box(), b = s.Box();
    const HRGN first = s.Keep(CreateRectRgn(a.left, a.top, a.right, a.bottom));
    const HRGN second = s.Keep(CreateEllipticRgn(b.left, b.top, b.right, b.bottom));
    // CombineRgn writes into a region that must already exist, hence this empty one. Its former
    // content does not matter.
    const HRGN both = s.Keep(CreateRectRgn(0, 0, 0, 0));
    // The modes from RGN_AND to RGN_COPY are 1 to 5, so 0 and 6 try the refusal of an unknown
    // mode.
    const int mode = s.dice.Between(0, 6);
    s.story << CombineRgn(both, first, second, mode);
    Region region;
    s.story << GetRegion(both, &region) << region.Count() << region.Bounds();
    // Selecting a region as an object sets the clip just as SelectClipRgn does, and returns the
    // kind of region in place of a former handle, hence the cast. A null region removes the clip.
    s.story << (s.dice.OneIn(2) ? SelectClipRgn(s.target, s.dice.OneIn(3) ? 0 : both)
                                : static_cast<int>(SelectObject(s.target, both)));
}

void CutClip(Sketch& s)
{
    const RECT box = s.Box(), asked = s.Box();
    // Both calls can only take away from the clip, so repeated steps leave less and less to draw
    // on. Unclip, Clip and Restore can widen it again.
    s.story << (s.dice.OneIn(2) ? IntersectClipRect(s.target, box.left, box.top, box.right, box.bottom)
                                : ExcludeClipRect(s.target, box.left, box.top, box.right, box.bottom));
    RECT all;
    s.story << GetClipBox(s.target, &all) << RectVisible(s.target, &asked);
    s.story << all;
}

void Unclip(Sketch& s)
{
    s.story << SelectClipRgn(s.target, 0);
}

// --- Lines and shapes -----------------------------------------------------------------------------------------------

std::vector<POINT> SomePoints(Sketch& s)
{
    std::vector<POINT> points;
    // Gives 0 to 7 points, so callers also meet empty and single-point lists. About a third of the
    // points repeat the x of the one before, which makes exactly vertical edges: after (10, 20)
    // may come (10, 45). The dice are thrown before the list is tested for being empty, so the
    // first point costs that throw too.
    for (int count = s.dice.UpTo(8); count > 0; --count)
        points.push_back(s.dice.OneIn(3) && !points.empty() ? POINT{points.back().x, s.Place()} : s.dice.Point(-6, 66));
    return points;
}

void DrawLines(Sketch& s)
{
    POINT former;
    const POINT start = s.dice.Point(-6, 66);
    s.story << MoveToEx(s.target, start.x, start.y, &former);
    s.story << former;
    // LineTo starts at the current position and moves it to its end, so the lines form a chain
    // from the start set above. The end point itself is not painted by that line.
    for (const POINT point : SomePoints(s))
        s.story << LineTo(s.target, point.x, point.y);
}

void DrawPolyline(Sketch& s)
{
    const std::vector<POINT> points = SomePoints(s);
    s.story << Polyline(s.target, points.data(), static_cast<int>(points.size()));
}

void DrawPolygon(Sketch& s)
{
    const std::vector<POINT> points = SomePoints(s);
    // The last point is joined to the first, and where edges cross, the fill mode from SetModes
    // decides which parts count as inside.
    s.story << Polygon(s.target, points.data(), static_cast<int>(points.size()));
}

void DrawBox(Sketch& s)
{
    const RECT box = s.Box();
    // Thrown for all three shapes though just RoundRect uses it, so the choice of shape does not
    // shift the later throws.
    const POINT corner = s.dice.Point(-3, 30);
    switch (s.dice.UpTo(3)) {
    case 0: s.story << Rectangle(s.target, box.left, box.top, box.right, box.bottom); break;
    case 1: s.story << Ellipse(s.target, box.left, box.top, box.right, box.bottom); break;
    default: s.story << RoundRect(s.target, box.left, box.top, box.right, box.bottom, corner.x, corner.y);
    }
}

void DrawPixels(Sketch& s)
{
    for (int i = 0; i < 5; ++i) {
        const POINT point = s.dice.Point(-6, 66);
        const COLORREF colour = s.dice.Colour();
        // The pixel is read before it is overwritten, so the story tells what earlier steps left
        // there.
        s.story << GetPixel(s.target, point.x, point.y) << SetPixel(s.target, point.x, point.y, colour);
        // Swaps the coordinates to reach a second place without another throw: (10, 40) above is
        // followed by (40, 10) here.
        s.story << SetPixelV(s.target, point.y, point.x, colour);
    }
}

void FillBox(Sketch& s)
{
    const RECT box = s.Box();
    // FillRect also takes a system colour's index plus one in place of a brush, and the small
    // numbers try this: 6 stands for COLOR_WINDOW, which is 5. Zero stands for no brush at all.
    const HBRUSH brush = s.dice.OneIn(3) ? static_cast<HBRUSH>(s.dice.Between(0, 30))
                                         : static_cast<HBRUSH>(GetCurrentObject(s.target, OBJ_BRUSH));
    switch (s.dice.UpTo(3)) {
    case 0: s.story << FillRect(s.target, &box, brush); break;
    case 1: s.story << FrameRect(s.target, &box, brush); break;
    // Inverts the pixels of the frame, so drawing the same frame twice would remove it.
    default: s.story << DrawFocusRect(s.target, &box);
    }
}

// --- Copies ---------------------------------------------------------------------------------------------------------

// Mostly the operations in use, but any truth table is possible.
DWORD Operation(Sketch& s)
{
    constexpr DWORD kUsual[] = {SRCCOPY, SRCPAINT, SRCAND, SRCINVERT, PATCOPY, 0x00550009, 0x005A0049, 0x42, 0xFF0062};
    // The truth table sits in bits 16 to 23 and has 256 possible values. A throw of 204 gives
    // 0x00CC0000, which has the same table as SRCCOPY but a low word of zero.
    return s.dice.OneIn(4) ? static_cast<DWORD>(s.dice.UpTo(256)) << 16 : s.dice.Pick(kUsual);
}

HDC Source(Sketch& s)
{
    // Now and then the target is copied onto itself, so that the areas can overlap and the order
    // in which pixels are read and written matters.
    return s.dice.OneIn(4) ? s.target : s.source;
}

void FillWithOperation(Sketch& s)
{
    const RECT box = s.Box();
    // PatBlt has no source, yet the operation may be one that asks for it, such as SRCCOPY. The
    // answer to that is part of the story.
    s.story << PatBlt(s.target, box.left, box.top, box.right - box.left, box.bottom - box.top, Operation(s));
}

void Copy(Sketch& s)
{
    const RECT box = s.Box();
    const POINT from = s.dice.Point(-6, 40);
    // Chosen before the call because Operation throws dice as well. The order in which arguments
    // are evaluated is not fixed, so two throws in one list could make the same seed draw
    // differently with another compiler.
    const HDC source = Source(s);
    s.story << BitBlt(s.target, box.left, box.top, box.right - box.left, box.bottom - box.top, source, from.x, from.y,
                      Operation(s));
}

void Stretch(Sketch& s)
{
    const auto [x, y, fromX, fromY] = s.dice.Numbers<4>(-6, 40);
    // Extents of opposite sign mirror the picture: a width of 20 from a source width of -10
    // doubles it and flips it sideways. Zero is possible too.
    const auto [width, height, fromWidth, fromHeight] = s.dice.Numbers<4>(-30, 50);
    const HDC source = Source(s);
    s.story << StretchBlt(s.target, x, y, width, height, source, fromX, fromY, fromWidth, fromHeight, Operation(s));
}

void Blend(Sketch& s)
{
    const auto [x, y, fromX, fromY] = s.dice.Numbers<4>(-6, 40);
    const auto [width, height, fromWidth, fromHeight] = s.dice.Numbers<4>(-1, 50);
    const bool isScaled = s.dice.OneIn(2);
    // The third field weighs the whole source from 0 to 255, and the fourth says whether its
    // pixels carry their own alpha. With 128 and 0, a source value of 200 over 100 gives about
    // 150.
    const BLENDFUNCTION blend = {AC_SRC_OVER, 0, static_cast<BYTE>(s.dice.UpTo(256)),
                                 static_cast<BYTE>(s.dice.UpTo(2))};
    s.story << (AlphaBlend(s.target, x, y, width, height, s.source, fromX, fromY, isScaled ? fromWidth : width,
                           isScaled ? fromHeight : height, blend));
}

// Moves rows between the source's bitmap and bytes in any format.
void ExchangeRows(Sketch& s)
{
    constexpr int kDepths[] = {0, 1, 4, 8, 16, 24, 32};
    struct
    {
        BITMAPINFOHEADER header;
        // BITMAPINFO declares a single colour, but a format of 8 bits has up to 256. Without this
        // room, GetDIBits would write past the record.
        DWORD palette[256];
    } info = {};
    info.header.biWidth = s.dice.Between(1, kWidth + 3);
    // A negative height means that the rows run from top to bottom, a positive one that the bottom
    // row comes first.
    info.header.biHeight = s.dice.OneIn(2) ? kHeight : -kHeight;
    info.header.biBitCount = static_cast<WORD>(s.dice.Pick(kDepths));
    auto* const record = reinterpret_cast<BITMAPINFO*>(&info);
    const HBITMAP bitmap = GetCurrentObject(s.source, OBJ_BITMAP);
    // Without a buffer for the pixels, GetDIBits just describes the bitmap in the header. The
    // fields are read after the call because << evaluates from left to right.
    if (s.dice.OneIn(3)) {
        s.story << GetDIBits(s.source, bitmap, 0, 0, nullptr, record, 0) << info.header.biWidth << info.header.biHeight
                << info.header.biBitCount << info.header.biSizeImage << info.header.biSize << info.header.biClrUsed;
        return;
    }
    const auto [first, count, to] = s.dice.Numbers<3>(0, kHeight + 1);
    // A row of 65 pixels at 32 bits, the deepest format, takes 260 bytes, so this number must
    // follow if the widths thrown above grow. The buffer starts as zeros, which keeps the digests
    // the same for bytes that no call has filled.
    std::vector<BYTE> bytes(260 * kHeight);
    s.story << GetDIBits(s.source, bitmap, static_cast<UINT>(first), static_cast<UINT>(count), bytes.data(), record, 0);
    s.story << DigestOf(bytes.data(), bytes.size()) << DigestOf(info.palette, sizeof info.palette);
    // Puts the rows back at another place: with first 2 and to 5, what was read from row 2 lands
    // in row 5. Both numbers and the count can reach beyond the bitmap.
    s.story << SetDIBits(s.source, bitmap, static_cast<UINT>(to), static_cast<UINT>(count), bytes.data(), record, 0);
    s.story << GetBitmapBits(bitmap, s.dice.UpTo(20000), bytes.data()) << DigestOf(bytes.data(), bytes.size());
    // The buffer now begins with what GetBitmapBits copied over the earlier rows, and the new
    // bitmap reads it in the format of the header. Without CBM_INIT the bytes are not used as its
    // content.
    const HBITMAP copy = s.Keep(
        CreateDIBitmap(s.target, &info.header, s.dice.OneIn(2) ? CBM_INIT : 0, bytes.data(), record, DIB_RGB_COLORS));
    s.story << GetBitmapBits(copy, 0, nullptr) << GetBitmapBits(copy, 10000, bytes.data())
            << DigestOf(bytes.data(), 10000);
}

// --- Texts ----------------------------------------------------------------------------------------------------------

constexpr const char16_t* kTexts[] = {u"",          u"a",          u"Save &as",     u"one two three", u"a\tb\tc",
                                      u"x\r\ny\nz", u"&&both &&",  u"wwwwwwwwwwww", u"a  b   ",       u"\nfirst",
                                      u"e\u0301t",  u"long-word,", u"12,50 \u20AC", u"t\u200Bz &"};

void PutText(Sketch& s)
{
    const std::u16string text = s.dice.Pick(kTexts);
    const POINT at = s.dice.Point(-20, 50);
    const RECT box = s.Box();
    const auto length = static_cast<int>(text.size());
    std::vector<int> advances;
    // One advance for each character, thrown even if the font's own widths are used in the end, so
    // that choice does not change the number of throws here.
    for (int i = 0; i < length; ++i)
        advances.push_back(s.dice.Between(0, 12));
    constexpr UINT kOptions[] = {0, ETO_OPAQUE, ETO_CLIPPED, ETO_OPAQUE | ETO_CLIPPED};
    const UINT options = s.dice.Pick(kOptions);
    const RECT* const room = s.dice.OneIn(4) ? nullptr : &box;
    const int* const widths = s.dice.OneIn(2) ? advances.data() : nullptr;
    s.story << (s.dice.OneIn(3)
                    ? TextOut(s.target, at.x, at.y, text.data(), length)
                    : ExtTextOut(s.target, at.x, at.y, options, room, text.data(), static_cast<UINT>(length), widths));
    POINT reached;
    // Called for the former position that it returns, which shows how far a text moved it under
    // TA_UPDATECP. It also leaves the position at this point for later lines.
    MoveToEx(s.target, at.x, at.y, &reached);
    s.story << reached;
}

void MeasureText(Sketch& s)
{
    const std::u16string text = s.dice.Pick(kTexts);
    const int length = s.dice.OneIn(2) ? -1 : static_cast<int>(text.size());
    SIZE size, other;
    int fit = 0;
    // One entry is written for each character measured, so the array must stay longer than the
    // longest text, which has 13. Entries that are not filled are told as zeros.
    std::array<int, 20> widths{};
    s.story << GetTextExtentPoint32(s.target, text.c_str(), length, &size);
    s.story << GetTextExtentExPoint(s.target, text.c_str(), length, s.dice.UpTo(80), &fit, widths.data(), &other)
            << fit;
    s.story << size;
    s.story << other;
    for (const int width : widths)
        s.story << width;
}

void DrawTextBox(Sketch& s)
{
    // DT_WORDBREAK and DT_SINGLELINE stand here twice to come up more often. The vertical
    // alignments have an effect just together with DT_SINGLELINE.
    constexpr UINT kFormats[] = {DT_CENTER,     DT_RIGHT,     DT_VCENTER,      DT_BOTTOM,    DT_WORDBREAK,
                                 DT_SINGLELINE, DT_NOCLIP,    DT_CALCRECT,     DT_NOPREFIX,  DT_END_ELLIPSIS,
                                 DT_EXPANDTABS, DT_WORDBREAK, DT_MODIFYSTRING, DT_SINGLELINE};
    UINT format = 0;
    for (int count = s.dice.UpTo(6); count > 0; --count)
        format |= s.dice.Pick(kFormats);
    std::u16string text = s.dice.Pick(kTexts);
    const auto length = static_cast<int>(text.size());
    // With DT_MODIFYSTRING, DrawText may write an ellipsis into the text and needs up to four more
    // characters than it had. The added zeros also keep the text terminated; the length was taken
    // before them and does not count them.
    text.resize(text.size() + 5);
    RECT box = s.Box();
    s.story << (DrawText(s.target, text.data(), s.dice.OneIn(2) ? -1 : length, &box, format));
    // DT_CALCRECT changes the box instead of drawing, so the box is part of the result.
    s.story << box;
    s.story << text.c_str();
}

// --- Icons, and looks of things that cannot be used -----------------------------------------------------------------

HICON SomeIcon(Sketch& s)
{
    constexpr UINT kIcons[] = {IDI_APPLICATION, IDI_ERROR, IDI_QUESTION, IDI_WARNING, IDI_INFORMATION, 1};
    constexpr UINT kCursors[] = {IDC_ARROW,    IDC_IBEAM,    IDC_WAIT,        IDC_CROSS,  IDC_UPARROW,
                                 IDC_SIZENWSE, IDC_SIZENESW, IDC_SIZEWE,      IDC_SIZENS, IDC_SIZEALL,
                                 IDC_NO,       IDC_HAND,     IDC_APPSTARTING, IDC_HELP};
    switch (s.dice.UpTo(4)) {
    case 0: return LoadIcon(0, s.dice.Pick(kIcons));
    case 1: return LoadCursor(0, s.dice.Pick(kCursors));
    case 2: {
        // Goes one beyond the last of the three image types. Since the number names a cursor
        // whatever the type, the call may find nothing, and PutIcon goes on with the 0 it gets.
        const UINT type = static_cast<UINT>(s.dice.Between(IMAGE_BITMAP, IMAGE_CURSOR + 1));
        const POINT size = s.dice.Point(0, 40);
        const UINT number = s.dice.Pick(kCursors);
        return LoadImage(0, number, type, size.x, size.y, s.dice.OneIn(2) ? LR_DEFAULTSIZE : 0);
    }
    default: {
        ICONINFO info;
        info.fIcon = s.dice.OneIn(2);
        info.xHotspot = static_cast<DWORD>(s.dice.UpTo(9));
        info.yHotspot = static_cast<DWORD>(s.dice.UpTo(9));
        info.hbmMask = s.NewBitmap();
        // Without a colour bitmap the icon is monochrome, and its mask holds two halves, one above
        // the other, so the icon is half as high as the bitmap.
        info.hbmColor = s.dice.OneIn(2) ? 0 : s.NewBitmap();
        for (const HBITMAP bitmap : {info.hbmMask, info.hbmColor}) {
            const HDC dc = CreateCompatibleDC(0);
            SelectObject(dc, bitmap);
            s.Scribble(dc);
            // A bitmap can be selected into one context at a time, so it is released here before
            // the icon is made from it.
            DeleteDC(dc);
        }
        return CreateIconIndirect(&info);
    }
    }
}

void PutIcon(Sketch& s)
{
    const HICON icon = SomeIcon(s);
    const auto [x, y, width, height] = s.dice.Numbers<4>(-9, 40);
    const HBRUSH ground = s.dice.OneIn(3) ? GetStockObject(GRAY_BRUSH) : 0;
    s.story << (s.dice.OneIn(3) ? DrawIcon(s.target, x, y, icon)
                                : DrawIconEx(s.target, x, y, icon, width, height, 0, ground,
                                             s.dice.OneIn(2) ? DI_NORMAL : DI_NORMAL | DI_DEFAULTSIZE));
    ICONINFO info;
    CursorImage image;
    if (GetIconInfo(icon, &info)) {
        std::vector<BYTE> mask(10000);
        // GetIconInfo hands out new bitmaps that belong to the caller, so both go through Keep.
        // Asking with no buffer gives the size alone.
        s.story << info.fIcon << info.xHotspot << info.yHotspot << GetBitmapBits(s.Keep(info.hbmColor), 0, nullptr);
        s.story << GetBitmapBits(s.Keep(info.hbmMask), 10000, mask.data()) << DigestOf(mask.data(), mask.size());
    }
    if (GetCursorImage(icon, &image)) {
        s.story << image.width << image.height << image.systemId
                << DigestOf(image.pixels.data(), image.pixels.size_bytes());
        s.story << image.hotSpot;
    }
    // Destroyed last, since all questions above need the icon. The call is picked without regard
    // to whether it is an icon or a cursor.
    s.story << (s.dice.OneIn(2) ? DestroyIcon(icon) : DestroyCursor(icon));
}

void PutState(Sketch& s)
{
    constexpr UINT kStates[] = {0, DSS_DISABLED, DSS_UNION, DSS_MONO, DSS_DISABLED | DSS_MONO};
    constexpr UINT kKinds[] = {DST_COMPLEX, DST_TEXT, DST_ICON, DST_BITMAP};
    // Draws for DST_COMPLEX, where data stays 5 and more stays 3. In an area of 30 by 20 the lines
    // go from (0, 0) to (30, 5) and on to (3, 20).
    const DRAWSTATEPROC cross = [](HDC dc, LPARAM data, WPARAM more, int width, int height) -> BOOL {
        MoveToEx(dc, 0, 0, nullptr);
        LineTo(dc, width, static_cast<int>(data));
        return LineTo(dc, static_cast<int>(more), height);
    };
    const UINT kind = s.dice.Pick(kKinds), state = s.dice.Pick(kStates);
    const std::u16string text = s.dice.Pick(kTexts);
    LPARAM data = 5;
    WPARAM more = 3;
    if (kind == DST_TEXT) {
        data = reinterpret_cast<LPARAM>(text.c_str());
        // A length of 0 makes DrawState count the characters up to the terminating zero itself.
        more = s.dice.OneIn(2) ? text.size() : 0;
    } else if (kind == DST_ICON) {
        data = static_cast<LPARAM>(LoadIcon(0, IDI_WARNING));
    } else if (kind == DST_BITMAP) {
        data = static_cast<LPARAM>(s.NewBitmap());
    }
    const auto [x, y, width, height] = s.dice.Numbers<4>(-6, 40);
    s.story << DrawState(s.target, GetCurrentObject(s.target, OBJ_BRUSH), cross, data, more, x, y, width, height,
                         kind | state);
}

// The dice pick from this table, so adding, removing or moving a row changes what a seed draws,
// and the results of earlier runs no longer match.
constexpr struct
{
    const char* name;
    void (*act)(Sketch&);
} kSteps[] = {
    {"colours", SetColours},
    {"modes", SetModes},
    {"origins", MoveOrigins},
    {"save", Save},
    {"restore", Restore},
    {"pen", ChoosePen},
    {"brush", ChooseBrush},
    {"font", ChooseFont},
    {"objects", AskForObjects},
    {"clip", Clip},
    {"cut the clip", CutClip},
    {"no clip", Unclip},
    {"lines", DrawLines},
    {"polyline", DrawPolyline},
    {"polygon", DrawPolygon},
    {"box", DrawBox},
    {"pixels", DrawPixels},
    {"fill", FillBox},
    {"fill with operation", FillWithOperation},
    {"copy", Copy},
    {"stretch", Stretch},
    {"blend", Blend},
    {"rows", ExchangeRows},
    {"text", PutText},
    {"measure", MeasureText},
    {"text box", DrawTextBox},
    {"icon", PutIcon},
    {"state", PutState},
};

std::string Draw(uint32_t seed)
{
    Sketch sketch(seed);
    // The steps share one sketch, so colours, clips, origins and saved states carry over and later
    // steps draw under whatever earlier ones left.
    for (int i = 0; i < 45; ++i) {
        const auto& [name, act] = sketch.dice.Pick(kSteps);
        // The name goes in before the step runs, so a difference in the story can be traced to the
        // step that made it.
        sketch.story << name;
        act(sketch);
        // Taking the damage also empties it, so the line tells what this step alone caused. The
        // pixels are noted after each step too, which shows a difference where it first arises and
        // not just at the end.
        sketch.story << "damage" << std::exchange(sketch.damage->all, {}) << sketch.Seen() << '\n';
    }
    return sketch.story.Text();
}

} // namespace

// Several tests share the drawings, so that they can run beside each other.
class Drawings : public testing::TestWithParam<int>
{
};

TEST_P(Drawings, AreAsBefore)
{
    // Made before the drawings and destroyed after them, so it is there for the whole comparison.
    const TestStage stage(true);
    ExpectGroup("drawing", GetParam(), 25, Draw);
}

// The end of the range is not included, so the groups are 0 to 7.
INSTANTIATE_TEST_SUITE_P(All, Drawings, testing::Range(0, 8));

} // namespace platform::sketches
