// Windows that are drawn into pictures, and the surfaces for that.
#include "graphics/drawing/frames.h"
#include "graphics/drawing/screen_view.h"
#include "graphics/drawing/snapshot.h"

#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/framework/wnd.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace client {

namespace {

// The colours differ from one another, so one pixel tells which window, or which frame, was drawn
// there.
constexpr COLORREF kSnapshotPaper = RGB(200, 210, 220), kSnapshotRed = RGB(255, 0, 0), kSnapshotBlue = RGB(0, 0, 255),
                   kFrame = RGB(1, 2, 3);

// A window in one colour, with a frame that it draws itself.
class ColourWindow : public CWnd
{
public:
    // Without a parent it becomes a popup, placed in screen coordinates; with one, a child placed
    // in the client area of the parent. The colour is set before the window exists, so messages
    // during its creation find it.
    ColourWindow(CWnd* parent, COLORREF colour, const RECT& rect, DWORD style = WS_VISIBLE, DWORD exStyle = 0)
        : mColour(colour)
    {
        CreateEx(exStyle, nullptr, u"", style | (parent ? WS_CHILD | WS_CLIPSIBLINGS : WS_POPUP), rect, parent, 1);
    }

protected:
    void OnPaint() override
    {
        CPaintDC dc(this);
        // The surface of the thread may be larger than this window, as a test below shows; the
        // paint DC cuts off the rest.
        C_OffscreenDC& surface = GetThreadOffscreenDC(m_hWnd, mColour);
        BlitThreadSurface(dc, surface.GetWidth(), surface.GetHeight());
    }
    void OnNcPaint() override
    {
        CWindowDC dc(this);
        RECT rect;
        platform::GetWindowRect(m_hWnd, &rect);
        // A window DC counts from the corner of the window, so the rectangle is moved from its
        // place on the screen to (0, 0).
        OffsetRect(&rect, -rect.left, -rect.top);
        DrawRectFrameFromRect(dc, rect, kFrame);
    }

    COLORREF mColour;
};

} // namespace

TEST(Snapshot, ShowsHiddenAndCoveredWindowsAsTheyWouldLook)
{
    TestStage stage;
    ColourWindow form(nullptr, kSnapshotPaper, {300, 300, 400, 360}, 0); // the window is never shown
    // The border takes one pixel, so the client area begins at (11, 11) of the form. The frame
    // survives only in such a border; elsewhere the client area is painted over it, as the
    // expected paper at (0, 0) shows.
    ColourWindow panel(&form, kSnapshotRed, {10, 10, 50, 40}, WS_VISIBLE | WS_BORDER);
    // In the form this is (41, 21) to (71, 31). The panel cuts it at its border, x = 49, so (51,
    // 21) must be paper.
    ColourWindow inner(&panel, kSnapshotBlue, {30, 10, 60, 20}); // half of it lies outside of the panel
    // The root is drawn although it isn't visible, but a child without WS_VISIBLE is left out:
    // this one would cover (0, 0).
    ColourWindow hidden(&form, kSnapshotBlue, {0, 0, 100, 5}, 0);
    ColourWindow cover(&form, kSnapshotBlue, {60, 10, 90, 40});

    C_Gui__Snapshot picture(form, C_Gui__Snapshot::Area::Window);
    C_Gui__SnapshotEle::RenderTree(form, picture);
    struct
    {
        int x, y;
        COLORREF colour;
    } cases[] = {{0, 0, kSnapshotPaper},   {10, 10, kFrame},        {49, 39, kFrame},        {11, 11, kSnapshotRed},
                 {40, 20, kSnapshotRed},   {41, 21, kSnapshotBlue}, {48, 21, kSnapshotBlue}, {49, 21, kFrame},
                 {51, 21, kSnapshotPaper}, {60, 10, kSnapshotBlue}};
    for (const auto& c : cases)
        EXPECT_EQ(picture.GetPixel(c.x, c.y), c.colour) << c.x << ' ' << c.y;
    EXPECT_EQ(picture.ToBitmapValue().GetWidth(), 100);
}

TEST(Snapshot, ControlsNeedNoCodeAndLookAsOnTheScreen)
{
    TestStage stage;
    RegisterControls();
    ColourWindow form(nullptr, kSnapshotPaper, {0, 0, 200, 100});
    CreateWindowEx(WS_EX_CLIENTEDGE, u"EDIT", u"several\r\nlines\r\nof text",
                   WS_VISIBLE | WS_CHILD | WS_VSCROLL | WS_HSCROLL | ES_MULTILINE, 10, 10, 100, 80, form, 1, 0,
                   nullptr);
    CreateWindowEx(0, u"BUTTON", u"Press", WS_VISIBLE | WS_CHILD, 120, 10, 70, 30, form, 2, 0, nullptr);
    // Pending painting has to be finished before the screen is compared. The form lies at the
    // corner of the screen, so both use the same coordinates.
    Screen().Run();

    C_Gui__Snapshot picture(form, C_Gui__Snapshot::Area::Client);
    C_Gui__SnapshotEle::RenderTree(form, picture);
    // A fixed colour, so that two equally empty pictures don't pass the comparison below.
    EXPECT_EQ(picture.GetPixel(20, 60), 0xFFFFFFu); // the field
    // Counted, so that a failure gives one number instead of up to 20000 messages.
    int different = 0;
    for (int y = 0; y < 100; ++y)
        for (int x = 0; x < 200; ++x)
            different += picture.GetPixel(x, y) != Screen().Pixel({x, y});
    EXPECT_EQ(different, 0);
}

TEST(Snapshot, WindowsMayLookDifferent)
{
    struct Special : ColourWindow, C_Gui__SnapshotEle
    {
        using ColourWindow::ColourWindow;
        void BeginSnapshotState() override
        {
            // The flag is up before the state changes, and BeginSnapshotState comes before the
            // painting: the square below is red, not blue.
            EXPECT_TRUE(t_SnapshotRendering);
            mColour = kSnapshotRed;
        }
        void EndSnapshotState() override { mColour = kSnapshotBlue; }
        bool PaintIntoSnapshot(HDC dc) override
        {
            // The square is smaller than the window. Beyond it, at (10, 10), the colour of
            // GetSnapshotBackColor must appear, where OnPaint would have filled everything with
            // mColour.
            FillSolid(dc, 0, 0, 5, 5, mColour);
            GpBitmapOwner dot;
            GpBitmap* bitmap = nullptr;
            GdipCreateBitmapFromScan0(1, 1, 0, PixelFormat24bppRGB, nullptr, &bitmap); // black
            // The bitmap is handed over to the snapshot. The child covers (0, 0) to (3, 3), yet
            // the black dot is expected at (3, 3), so added images lie above the children.
            GetCurrentSnapshot()->AddImage(GpBitmapOwner(bitmap), 3, 3);
            return true;
        }
        COLORREF GetSnapshotBackColor() const override { return kFrame; }
    };
    TestStage stage;
    Special window(nullptr, kSnapshotBlue, {0, 0, 20, 20});
    ColourWindow child(&window, kSnapshotBlue, {0, 0, 4, 4});
    C_Gui__Snapshot picture(20, 20);
    C_Gui__SnapshotEle::RenderTree(window, picture);
    EXPECT_EQ(picture.GetPixel(0, 0), kSnapshotBlue);
    EXPECT_EQ(picture.GetPixel(3, 3), 0u);
    EXPECT_EQ(picture.GetPixel(4, 4), kSnapshotRed);
    EXPECT_EQ(picture.GetPixel(10, 10), kFrame);
    // Once the tree is drawn, neither the window nor the thread may remember the snapshot.
    EXPECT_EQ(window.GetCurrentSnapshot(), nullptr);
    EXPECT_FALSE(t_SnapshotRendering);
}

TEST(Snapshot, CanBeLookedAt)
{
    TestStage stage;
    const COLORREF before = Screen().Pixel({39, 29});
    for (const COLORREF colour : {kSnapshotBlue, kSnapshotRed}) { // the second one takes the place of the first
        C_Gui__Snapshot picture(30, 20);
        picture.Fill(colour);
        // The snapshot object ends with this turn of the loop, but its bitmap stays on the screen
        // until the next one or the click, so it is detached first.
        ShowBitmapOnScreen(picture.DetachBitmap());
        EXPECT_EQ(Screen().Run().Pixel({39, 29}), colour);
    }
    Screen().Click(POINT{39, 29});
    EXPECT_EQ(Screen().Pixel({39, 29}), before);
}

TEST(Offscreen, TheThreadsSurfaceGrowsAtOnceAndShrinksLate)
{
    TestStage stage;
    ColourWindow window(nullptr, kSnapshotPaper, {0, 0, 300, 200}, 0);
    struct
    {
        // Milliseconds since the case before. The smaller size is asked for at 9000, 10000 and
        // 10001, and only the last one shrinks the surface: more than ten seconds must have
        // passed.
        DWORD later;
        int width, height, surfaceWidth, surfaceHeight;
    } cases[] = {
        {0, 300, 200, 300, 200},    {0, 400, 250, 400, 250}, {9000, 300, 200, 400, 250},
        {1000, 300, 200, 400, 250}, {1, 300, 200, 300, 200},
    };
    for (const auto& c : cases) {
        stage.Clock().Advance(c.later);
        // Each case relies on the surface the former one left behind. The size comes from the
        // window, so it is moved before the surface is asked for.
        platform::MoveWindow(window, 0, 0, c.width, c.height, FALSE);
        const C_OffscreenDC& surface = GetThreadOffscreenDC(window, kNoFill);
        EXPECT_EQ(surface.GetWidth(), c.surfaceWidth) << c.later;
        EXPECT_EQ(surface.GetHeight(), c.surfaceHeight) << c.later;
    }
}

TEST(Offscreen, SurfacesStandForContextsAndHaveLimits)
{
    C_OffscreenDC target;
    // One column more than 8000 x 8000 is refused, and the same object can be used afterwards.
    EXPECT_FALSE(target.CreateDrawingSurface(8001, 8000));
    ASSERT_TRUE(target.CreateDrawingSurface(20, 20));
    target.Fill(kSnapshotPaper);
    {
        const RECT part{5, 5, 15, 15};
        C_OffscreenDC surface;
        // The part surface keeps the coordinates of the target: (5, 5) here is (5, 5) there. The
        // drawing arrives when the surface goes out of scope, so inside the block the target still
        // shows paper.
        ASSERT_TRUE(surface.BeginPaint(target, &part));
        surface.Fill(kSnapshotRed);
        FillSolid(surface, 5, 5, 1, 1, kSnapshotBlue);
        // This changes the red pixels and spares the blue dot drawn before. Right and bottom of
        // the part are exclusive, so (14, 14) is changed and (15, 15) isn't.
        surface.ReplaceColour(kSnapshotRed, kFrame);
        EXPECT_EQ(target.GetPixel(5, 5), kSnapshotPaper);
    }
    EXPECT_EQ(target.GetPixel(4, 4), kSnapshotPaper);
    EXPECT_EQ(target.GetPixel(5, 5), kSnapshotBlue);
    EXPECT_EQ(target.GetPixel(14, 14), kFrame);
    EXPECT_EQ(target.GetPixel(15, 15), kSnapshotPaper);
}

} // namespace client
