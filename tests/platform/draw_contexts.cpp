/*
 * Checks what a device context lets through to its surface, what state it keeps, and which pixels
 * the shapes drawn through it cover. Contexts are made on a Canvas surface or in memory, changed
 * by selecting objects, clipping or moving the origin, and then drawn with; the surface is read
 * back as rows of letters. Objects and surface memory are counted for the whole program, so the
 * test of leftovers compares counts instead of expecting fixed ones.
 */
#include "tests/platform/draw_canvas.h"

#include "platform/draw/flat_objects.h"
#include "platform/draw/objects.h"
#include "platform/draw/surface_memory.h"
#include "platform/system/system_values.h"

#include <gtest/gtest.h>

namespace platform {

namespace {

struct Damage : DamageListener
{
    // Reported areas are joined into one rectangle, so a gap between two of them is not visible
    // here.
    void OnDrawn(const RECT& rect) override { area = Bounds(area, rect); }
    RECT area;
};

} // namespace

TEST(Context, ChangesOnlyPixelsThatAreVisibleAndNotClipped)
{
    Canvas canvas(12, 6);
    auto damage = std::make_shared<Damage>();
    Region visible = RECT{1, 1, 11, 5};
    visible.Subtract(RECT{5, 2, 7, 4}); // covered by a sibling window
    // The visible region is given in pixels of the surface, while drawing starts from the origin
    // {1, 1}. With the viewport moved by 1 as well, the logical point (0, 0) is pixel (2, 1).
    const HDC dc = CreateSurfaceDC(canvas.surface, {1, 1}, visible, damage);
    SetViewportOrgEx(dc, 1, 0, nullptr);
    // In pixels this is {1, 0, 3, 2}, which removes the first two visible pixels of row 1. It
    // comes before SaveDC and so outlasts RestoreDC.
    ExcludeClipRect(dc, -1, -1, 1, 1);
    EXPECT_EQ(SaveDC(dc), 1);
    // In pixels this ends at column 9 and row 4, so row 4 stays white until the saved clip is
    // back.
    IntersectClipRect(dc, -5, 0, 7, 3);
    const RECT all = {-100, -100, 100, 100};
    FillRect(dc, &all, GetStockObject(BLACK_BRUSH));
    EXPECT_EQ(canvas.Rows(), (Rows{
                                 "............",
                                 "...######...",
                                 ".####..##...",
                                 ".####..##...",
                                 "............",
                                 "............",
                             }));
    // Damage is reported in pixels of the surface and cut to what could change, not as the huge
    // rectangle that was asked for.
    EXPECT_EQ(damage->area, (RECT{1, 1, 9, 4}));
    RECT box;
    EXPECT_EQ(GetClipBox(dc, &box), COMPLEXREGION);
    // The box comes back in logical units: {1, 1, 9, 4} less the origin (2, 1).
    EXPECT_EQ(box, (RECT{-1, 0, 7, 3}));
    EXPECT_TRUE(RestoreDC(dc, -1));
    // The one saved state was used up by the call before.
    EXPECT_FALSE(RestoreDC(dc, 1));
    FillRect(dc, &all, GetStockObject(BLACK_BRUSH));
    EXPECT_EQ(canvas.Rows()[4], ".##########.");
    DeleteDC(dc);
}

TEST(Context, KeepsSelectedObjectsAlive)
{
    Canvas canvas(4, 1);
    const HBRUSH red = CreateSolidBrush(kRed);
    const HGDIOBJ former = SelectObject(canvas.dc, red);
    SaveDC(canvas.dc);
    EXPECT_EQ(SelectObject(canvas.dc, former), red);
    // Just the saved state still refers to the brush. Deleting it succeeds, yet RestoreDC must
    // bring it back fit for use, as the red pixels show.
    EXPECT_TRUE(DeleteObject(red));
    RestoreDC(canvas.dc, -1);
    PatBlt(canvas.dc, 0, 0, 2, 1, PATCOPY);
    EXPECT_EQ(canvas.Rows(), Rows{"RR.."});
    // With this the last use of the deleted brush ends, so its handle must stop working.
    EXPECT_EQ(SelectObject(canvas.dc, former), red);
    EXPECT_NE(GetObjectType(red), OBJ_BRUSH) << "contexts have numbers of their own, so one may have this number";
    EXPECT_EQ(SelectObject(canvas.dc, red), 0u);

    const HDC first = CreateCompatibleDC(0);
    const HDC second = CreateCompatibleDC(0);
    const HBITMAP bitmap = CreateCompatibleBitmap(canvas.dc, 2, 2);
    const HGDIOBJ small = SelectObject(first, bitmap);
    BITMAP record;
    GetObject(small, sizeof record, &record);
    // A product of 1 means that a new memory context starts with a bitmap of one pixel and one
    // bit.
    EXPECT_EQ(record.bmWidth * record.bmHeight * record.bmBitsPixel, 1);
    EXPECT_EQ(SelectObject(first, bitmap), bitmap);
    // A bitmap can be selected in one context at a time, though selecting it again in the same one
    // is allowed. Once the first context is deleted, the second may have it.
    EXPECT_EQ(SelectObject(second, bitmap), 0u);
    DeleteDC(first);
    EXPECT_EQ(SelectObject(second, bitmap), small);
    DeleteDC(second);
    DeleteObject(bitmap);
    EXPECT_FALSE(DeleteDC(first));
}

TEST(Context, ColoursOfTheSystemCannotBeDeleted)
{
    Canvas canvas(1, 1);
    const HBRUSH brush = GetSysColorBrush(COLOR_WINDOWTEXT);
    // The result is not checked. What counts is that the shared brush still paints afterwards.
    DeleteObject(brush);
    const RECT all = {0, 0, 1, 1};
    FillRect(canvas.dc, &all, brush);
    EXPECT_EQ(canvas.Rows(), Rows{"#"});
}

// Whoever draws may have lost his window meanwhile, and with it the context.
TEST(Context, NothingIsDrawnWithoutOne)
{
    // The first half passes no context, the second a valid one with null pointers. Both must be
    // reported by the result, without a crash.
    RECT box = {0, 0, 4, 4};
    SIZE size;
    POINT point;
    TEXTMETRIC metrics;
    EXPECT_EQ(GetClipBox(0, &box), ERROR_REGION);
    EXPECT_EQ(SelectClipRgn(0, 0), ERROR_REGION);
    EXPECT_FALSE(RectVisible(0, &box));
    EXPECT_FALSE(GetViewportOrgEx(0, &point));
    EXPECT_FALSE(RoundRect(0, 0, 0, 4, 4, 1, 1));
    EXPECT_FALSE(DrawFocusRect(0, &box));
    EXPECT_FALSE(GetTextExtentExPoint(0, u"a", 1, 9, nullptr, nullptr, &size));
    EXPECT_FALSE(GetTextMetrics(0, &metrics));

    Canvas canvas(1, 1);
    EXPECT_FALSE(GetViewportOrgEx(canvas.dc, nullptr));
    EXPECT_FALSE(RectVisible(canvas.dc, nullptr));
    EXPECT_FALSE(FrameRect(canvas.dc, nullptr, GetStockObject(BLACK_BRUSH)));
    EXPECT_FALSE(GetTextExtentExPoint(canvas.dc, u"a", 1, 9, nullptr, nullptr, nullptr));
    EXPECT_FALSE(GetTextMetrics(canvas.dc, nullptr));
    EXPECT_FALSE(IntersectRect(&box, &box, nullptr));
    EXPECT_FALSE(SetRect(nullptr, 0, 0, 1, 1));
    EXPECT_TRUE(IsRectEmpty(nullptr));
}

TEST(Context, DrawingLeavesNoObjectsBehind)
{
    Canvas canvas(40, 20);
    const auto draw = [&] {
        DrawState(canvas.dc, 0, nullptr, reinterpret_cast<LPARAM>(u"grey"), 0, 0, 0, 0, 0, DST_TEXT | DSS_DISABLED);
        GpFontFamily* family = nullptr;
        GpFont* font = nullptr;
        GdipCreateFontFamilyFromName(u"Arial", nullptr, &family);
        GdipCreateFont(family, 12, FontStyleRegular, UnitPixel, &font);
        GdipDeleteFont(font);
        GdipDeleteFontFamily(family);
    };
    // The first round may create things that are kept for later use, so counting starts after it.
    // A second round must then add nothing.
    draw();
    const size_t objects = CountGdiObjects();
    const int64_t bytes = GetSurfaceBytes();
    draw();
    EXPECT_EQ(CountGdiObjects(), objects);
    EXPECT_EQ(GetSurfaceBytes(), bytes);
    const Canvas other(100, 10);
    // 100 by 10 pixels of 4 bytes each.
    EXPECT_EQ(GetSurfaceBytes(), bytes + 4000);
}

TEST(Context, StartsWithDefaultsAgainWhenItsMemoryIsReused)
{
    Canvas canvas(2, 2);
    const HDC first = CreateSurfaceDC(canvas.surface, {}, canvas.surface->Rect());
    // Every setting is moved away from its default, so that anything left over from the first
    // context would show in the second.
    SetTextColor(first, kRed);
    SetBkMode(first, TRANSPARENT);
    IntersectClipRect(first, 0, 0, 1, 1);
    SelectObject(first, GetStockObject(NULL_PEN));
    ReleaseSurfaceDC(first);
    const HDC second = CreateSurfaceDC(canvas.surface, {}, canvas.surface->Rect());
    EXPECT_NE(first, second);
    // The old handle must be refused, even if the second context now occupies the same memory.
    EXPECT_EQ(SetTextColor(first, 0), CLR_INVALID);
    EXPECT_EQ(GetTextColor(second), 0u);
    EXPECT_EQ(GetBkMode(second), OPAQUE);
    EXPECT_EQ(GetCurrentObject(second, OBJ_PEN), GetStockObject(BLACK_PEN));
    const RECT corner = {1, 1, 2, 2};
    // This pixel lies outside the clip of the first context, so it is visible only if that clip is
    // gone.
    EXPECT_TRUE(RectVisible(second, &corner));
    ReleaseSurfaceDC(second);
}

TEST(Shapes, CoverTheExpectedPixels)
{
    const auto pen = [](HDC dc, HPEN made) { SelectObject(dc, made); };
    struct
    {
        const char* name;
        std::function<void(HDC)> draw;
        Rows rows;
    } cases[] = {
        {"rectangle", [](HDC dc) { Rectangle(dc, 1, 0, 7, 4); }, {".######.", ".#....#.", ".#....#.", ".######."}},
        {"rectangle without a pen",
         [](HDC dc) {
             // Without a pen the right column and the lowest row of the outline are missing:
             // columns 1 to 5 and rows 0 to 2 are filled, not 1 to 6 and 0 to 3.
             SelectObject(dc, GetStockObject(NULL_PEN));
             SelectObject(dc, GetStockObject(BLACK_BRUSH));
             Rectangle(dc, 1, 0, 7, 4);
         },
         {".#####..", ".#####..", ".#####..", "........"}},
        {"lines leave out their last point",
         [](HDC dc) {
             MoveToEx(dc, 0, 0, nullptr);
             LineTo(dc, 3, 0);
             // Backwards and diagonally the same rule holds: (7, 3), (6, 2) and (5, 1) are set,
             // the end (4, 0) is not.
             MoveToEx(dc, 7, 3, nullptr);
             LineTo(dc, 4, 0);
             MoveToEx(dc, 0, 3, nullptr);
             LineTo(dc, 0, 1);
         },
         {"###.....", ".....#..", "#.....#.", "#......#"}},
        {"every other pixel",
         [&](HDC dc) {
             pen(dc, CreatePen(PS_ALTERNATE, 1, 0));
             MoveToEx(dc, 0, 0, nullptr);
             LineTo(dc, 8, 0);
             // The pattern starts anew with each line. This one sets rows 0 and 2 of column 1,
             // which is why the top row begins with three black pixels.
             MoveToEx(dc, 1, 0, nullptr);
             LineTo(dc, 1, 4);
         },
         {"###.#.#.", "........", ".#......", "........"}},
        {"dots fill their gaps",
         [&](HDC dc) {
             pen(dc, CreatePen(PS_DOT, 1, 0));
             // Gaps are painted in the background colour because the background mode is OPAQUE by
             // default.
             SetBkColor(dc, kRed);
             MoveToEx(dc, 0, 1, nullptr);
             LineTo(dc, 8, 1);
         },
         {"........", "###RRR##", "........", "........"}},
        {"wide line",
         [&](HDC dc) {
             // A width of 2 spreads one pixel to each side of the line and also beyond its ends,
             // so 2 to 6 covers columns 1 to 6 in rows 1 and 2.
             pen(dc, CreatePen(PS_SOLID, 2, 0));
             MoveToEx(dc, 2, 2, nullptr);
             LineTo(dc, 6, 2);
         },
         {"........", ".######.", ".######.", "........"}},
        {"ellipse",
         [](HDC dc) {
             SelectObject(dc, GetStockObject(NULL_BRUSH));
             Ellipse(dc, 0, 0, 8, 4);
         },
         {".######.", "#......#", "#......#", ".######."}},
        {"polygon",
         [&](HDC dc) {
             pen(dc, CreatePen(PS_SOLID, 1, kRed));
             SelectObject(dc, GetStockObject(BLACK_BRUSH));
             const POINT corners[] = {{0, 0}, {6, 0}, {3, 3}};
             Polygon(dc, corners, 3);
         },
         {"RRRRRRR.", ".R###R..", "..R#R...", "...R...."}},
        {"frame of a brush",
         [](HDC dc) {
             const RECT rect = {0, 0, 3, 3};
             FrameRect(dc, &rect, GetStockObject(BLACK_BRUSH));
         },
         {"###.....", "#.#.....", "###.....", "........"}},
        {"darker of both",
         [](HDC dc) {
             const RECT rect = {0, 0, 4, 4};
             const HBRUSH red = CreateSolidBrush(kRed);
             FillRect(dc, &rect, GetStockObject(BLACK_BRUSH));
             SelectObject(dc, red);
             SelectObject(dc, GetStockObject(NULL_PEN));
             // The brush is combined with the surface by AND: red on black stays black in columns
             // 2 and 3, red on white gives red in columns 4 and 5.
             SetROP2(dc, R2_MASKPEN);
             Rectangle(dc, 2, 0, 7, 2);
         },
         {"####RR..", "####....", "####....", "####...."}},
        {"the inverted hatch",
         [](HDC dc) {
             // A 0 bit takes the text colour and a 1 bit the background colour. 0x55 is 01010101,
             // so row 0 starts with the text colour and, inverted, with red.
             const WORD rows[8] = {0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA};
             const HBITMAP bitmap = CreateBitmap(8, 8, 1, 1, rows);
             SelectObject(dc, CreatePatternBrush(bitmap));
             SetTextColor(dc, 0xFFFF00); // inverted, this is red
             SetBkColor(dc, 0xFFFFFF);   // inverted, this is black
             PatBlt(dc, 0, 0, 8, 2, 0x000F0001);
         },
         {"R#R#R#R#", "#R#R#R#R", "........", "........"}},
    };
    for (const auto& c : cases) {
        // Each case gets a fresh canvas, so pens, brushes and modes selected by one do not reach
        // the next.
        Canvas canvas(8, 4);
        c.draw(canvas.dc);
        EXPECT_EQ(canvas.Rows(), c.rows) << c.name;
    }
}

TEST(Shapes, ASecondFocusRectangleErasesTheFirst)
{
    Canvas canvas(6, 4, kBlue);
    const RECT rect = {1, 0, 6, 4};
    DrawFocusRect(canvas.dc, &rect);
    EXPECT_NE(canvas.Rows()[0], "BBBBBB");
    // A pixel inside the rectangle, which just the border may change.
    EXPECT_EQ(canvas.Rows()[1][3], 'B');
    DrawFocusRect(canvas.dc, &rect);
    EXPECT_EQ(canvas.Rows(), Rows(4, "BBBBBB"));
}

TEST(Shapes, SurviveTheLargestNumbers)
{
    Canvas canvas(4, 4);
    const int far = INT32_MAX;
    // The first rectangle is wider than an int can hold, the second is a single pixel at the far
    // end, and the third has its sides swapped. No pixels are compared: the test passes if all
    // calls return.
    const RECT rects[] = {{-far - 1, -far - 1, far, far}, {far - 1, far - 1, far, far}, {far, far, -far, -far}};
    for (const int width : {1, 5}) {
        SelectObject(canvas.dc, CreatePen(PS_SOLID, width, 0));
        for (const RECT& rect : rects) {
            FillRect(canvas.dc, &rect, GetStockObject(WHITE_BRUSH));
            FrameRect(canvas.dc, &rect, GetStockObject(BLACK_BRUSH));
            DrawFocusRect(canvas.dc, &rect);
            Rectangle(canvas.dc, rect.left, rect.top, rect.right, rect.bottom);
            Ellipse(canvas.dc, rect.left, rect.top, rect.right, rect.bottom);
            MoveToEx(canvas.dc, rect.left, rect.top, nullptr);
            LineTo(canvas.dc, rect.right, rect.bottom);
            // DrawText may write to its rectangle, and these are constant.
            RECT copy = rect;
            DrawText(canvas.dc, u"a b", -1, &copy, DT_WORDBREAK | DT_RIGHT);
            ExtTextOut(canvas.dc, rect.left, rect.top, ETO_OPAQUE, &rect, u"a", 1, nullptr);
            SetPixel(canvas.dc, rect.left, rect.top, 0);
            // Right and bottom serve as width and height here, so adding them to left and top
            // exceeds the range of int for the second rectangle.
            StretchBlt(canvas.dc, rect.left, rect.top, rect.right, rect.bottom, canvas.dc, rect.left, rect.top,
                       rect.right, rect.bottom, SRCCOPY);
            BitBlt(canvas.dc, rect.left, rect.top, rect.right, rect.bottom, canvas.dc, rect.right, rect.top, SRCCOPY);
        }
    }
}

} // namespace platform
