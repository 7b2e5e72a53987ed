// Which windows are painted, in which order and where, and the resulting pixels.
#include "window_log.h"

#include "platform/window/scrolling.h"

#include <random>

namespace platform {
namespace {

constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kGreen = RGB(0, 255, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);
// Flags for WM_PRINT: the frame, the client area with its background, and the children.
constexpr LPARAM kEverything = PRF_NONCLIENT | PRF_CLIENT | PRF_ERASEBKGND | PRF_CHILDREN;

class WindowPainting : public LoggingWindows
{
protected:
    // Handles what is waiting and returns the paint lines alone. Other lines are dropped, so a
    // test that wants them has to take them first.
    Lines Paints()
    {
        Screen().Run();
        return Take({"paint"});
    }

    static COLORREF At(int x, int y) { return Screen().Pixel({x, y}); }
};

TEST_F(WindowPainting, GoesFromParentsDownAndSiblingsUp)
{
    const HWND parent = Make(u"P", 0, {0, 0, 100, 100}, WS_CLIPCHILDREN, kRed);
    const HWND panel = Make(u"A", parent, {10, 10, 50, 50}, WS_CLIPSIBLINGS, kGreen);
    const HWND label = Make(u"L", panel, {0, 0, 10, 10}, 0, kBlue);
    const HWND upper = Make(u"U", parent, {30, 30, 70, 70}, WS_CLIPSIBLINGS, kBlue);
    SetWindowPos(upper, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    // Areas are in each window's own client coordinates. U lies above A, so it comes after A and
    // also after A's child L.
    EXPECT_EQ(Paints(), (Lines{"P paint 0 0 100 100", "A paint 0 0 40 40", "L paint 0 0 10 10", "U paint 0 0 40 40"}));
    EXPECT_EQ(At(5, 5), kRed);
    EXPECT_EQ(At(25, 25), kGreen);
    EXPECT_EQ(At(40, 40), kBlue);

    // Invalidating an area also invalidates the children in it, unless the parent clips its children.
    const RECT area = {5, 5, 20, 20};
    InvalidateRect(panel, &area, FALSE);
    // A does not clip its children, so L is marked too. Its 10 by 10 pixels meet the area only
    // from 5 to 10.
    EXPECT_EQ(Paints(), (Lines{"A paint 5 5 20 20", "L paint 5 5 10 10"}));
    InvalidateRect(parent, nullptr, TRUE);
    EXPECT_EQ(Paints(), (Lines{"P paint 0 0 100 100"}));
    EXPECT_EQ(At(25, 25), kGreen) << "a parent that clips leaves its children alone";
    // RDW_ALLCHILDREN reaches the children although P clips them. The area from 5 to 20 in P is 0
    // to 10 in A, which starts at 10, and it doesn't reach U at 30.
    RedrawWindow(parent, &area, 0, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_UPDATENOW);
    EXPECT_EQ(Take({"paint"}), (Lines{"P paint 5 5 20 20", "A paint 0 0 10 10", "L paint 0 0 10 10"}))
        << "before it returns";

    // Only the changed window is painted, and only its pixels are shown.
    mStage.TakeDisplayRecord();
    InvalidateRect(label, nullptr, TRUE);
    EXPECT_EQ(Paints(), (Lines{"L paint 0 0 10 10"}));
    EXPECT_EQ(mStage.TakeDisplayRecord().pixels, 100);

    // When a window is hidden, the windows below it are painted there.
    ShowWindow(upper, SW_HIDE);
    // U covered 30 to 70. A ends at 50 in the parent, so its share is 30 - 10 = 20 to 50 - 10 =
    // 40. P gets the bounding rectangle, though its drawing is clipped around A.
    EXPECT_EQ(Paints(), (Lines{"P paint 30 30 70 70", "A paint 20 20 40 40"}));
    EXPECT_EQ(At(60, 60), kRed);
    MoveWindow(panel, 12, 10, 40, 40, TRUE);
    // Moving A by 2 uncovers a strip from 10 to 12 in P, while A and its child are painted whole.
    // The move back passes FALSE for the repaint, so nothing is marked.
    EXPECT_EQ(Paints(), (Lines{"P paint 10 10 12 50", "A paint 0 0 40 40", "L paint 0 0 10 10"}));
    MoveWindow(panel, 10, 10, 40, 40, FALSE);
    EXPECT_EQ(Paints(), Lines());
}

TEST_F(WindowPainting, WaitsWhileRedrawIsOff)
{
    const HWND parent = Make(u"P", 0, {0, 0, 100, 100}, 0, kRed);
    const HWND child = Make(u"C", parent, {0, 0, 50, 50}, 0, kGreen);
    Paints();
    SendMessage(parent, WM_SETREDRAW, FALSE, 0);
    SendMessage(child, WM_SETREDRAW, FALSE, 0);
    InvalidateRect(child, nullptr, TRUE);
    const HDC dc = GetDC(child);
    // Drawing through GetDC while redraw is off leaves no trace: the pixel is still green below.
    SetPixel(dc, 1, 1, kBlue);
    ReleaseDC(child, dc);
    SendMessage(parent, WM_SETREDRAW, TRUE, 0);
    EXPECT_EQ(Paints(), Lines()) << "the inner one is still off";
    EXPECT_EQ(At(1, 1), kGreen);
    EXPECT_TRUE(IsWindowVisible(child));
    EXPECT_EQ(WindowFromPoint({20, 20}), parent) << "hit tests pass over it";
    SendMessage(child, WM_SETREDRAW, TRUE, 0);
    EXPECT_EQ(Paints(), (Lines{"C paint 0 0 50 50"})) << "marks made meanwhile are kept";
}

TEST_F(WindowPainting, ShowsSiblingsThroughTransparentWindows)
{
    const HWND parent = Make(u"P", 0, {0, 0, 100, 100}, WS_CLIPCHILDREN, kRed);
    // Made first, and new children go below their siblings, so the glass lies above A without
    // being raised.
    const HWND glass = Make(u"G", parent, {20, 20, 60, 60}, WS_CLIPSIBLINGS, kBlue, WS_EX_TRANSPARENT);
    const HWND panel = Make(u"A", parent, {0, 0, 50, 50}, WS_CLIPSIBLINGS, kRed);
    const HWND label = Make(u"L", panel, {30, 30, 40, 40}, 0, kGreen);
    EXPECT_EQ(Paints(), (Lines{"P paint 0 0 100 100", "A paint 0 0 50 50", "L paint 0 0 10 10", "G paint 0 0 40 40"}));
    InvalidateRect(label, nullptr, TRUE);
    // L is at 30 to 40 in the parent, which is 10 to 20 in the glass. What changes below a
    // transparent window has to be painted in it again afterwards.
    EXPECT_EQ(Paints(), (Lines{"L paint 0 0 10 10", "G paint 10 10 20 20"}));
    EXPECT_EQ(WindowFromPoint({35, 35}), glass) << "for the mouse it is a window like any other";
    ScrollWindow(panel, 0, -5, nullptr, nullptr);
    // Without the glass, a scroll would move the pixels and paint only the new strip. Here all of
    // A is painted, and the glass where it lies over A, 20 to 50 in the parent.
    EXPECT_EQ(Paints(), (Lines{"A paint 0 0 50 50", "L paint 0 0 10 10", "G paint 0 0 30 30"}))
        << "its pixels can't be moved below the glass";
}

TEST_F(WindowPainting, AreasMarkedLateAreInTheSamePaint)
{
    const HWND window = Make(u"W", 0, {0, 0, 100, 100});
    Paints();
    mReact = [&](HWND, UINT message, WPARAM, LPARAM) {
        const RECT late = {50, 50, 60, 60};
        if (message == WM_PAINT)
            InvalidateRect(window, &late, FALSE); // before BeginPaint
    };
    const RECT early = {0, 0, 10, 10};
    InvalidateRect(window, &early, FALSE);
    // One paint, not two: the line shows the bounding rectangle of both areas, because BeginPaint
    // takes all that is marked at that moment.
    EXPECT_EQ(Paints(), (Lines{"W paint 0 0 60 60"}));
    mReact = nullptr;
    InvalidateRect(window, nullptr, FALSE);
    ValidateRect(window, nullptr);
    EXPECT_EQ(Paints(), Lines());
    UpdateWindow(window);
    EXPECT_EQ(Take({"paint"}), Lines());

    // Children are left out where the area around them is.
    Make(u"C", window, {40, 40, 80, 80});
    Paints();
    RedrawWindow(window, nullptr, 0, RDW_INVALIDATE | RDW_ALLCHILDREN);
    const RECT upper = {0, 0, 100, 50};
    RedrawWindow(window, &upper, 0, RDW_VALIDATE);
    // W stays due from 50 down. C starts at 40, so its first 10 rows are validated with the upper
    // half.
    EXPECT_EQ(Paints(), (Lines{"W paint 0 50 100 100", "C paint 0 10 40 40"}));
}

TEST_F(WindowPainting, ScrollsPixelsAndChildren)
{
    const HWND window = Make(u"W", 0, {0, 0, 100, 100}, 0, kRed);
    // 70 high from 50, so C reaches 20 below the window's lower edge. The scroll brings these rows
    // into sight.
    const HWND child = Make(u"C", window, {10, 50, 30, 120}, 0, kGreen);
    Make(u"T", 0, {80, 0, 100, 20}, 0, kBlue); // another top-level window does not cover this surface
    Paints();
    mColours[window] = kBlue; // so that repainted pixels can be seen
    EXPECT_TRUE(ScrollWindow(window, 0, -30, nullptr, nullptr));
    // Taken before Paints, which would drop the move line.
    EXPECT_EQ(Take({"move"}), (Lines{"C move 10 20"}));
    // The strip from 70 to 100 is new in W. C now starts at 20, so only its rows from 50 to 70,
    // which were cut off before, have to be painted.
    EXPECT_EQ(Paints(), (Lines{"W paint 0 70 100 100", "C paint 0 50 20 70"}));
    EXPECT_EQ(At(20, 30), kGreen);
    // Still the old red, which shows that these pixels were moved and not painted again.
    EXPECT_EQ(At(50, 50), kRed);
    EXPECT_EQ(At(50, 80), kBlue);
    EXPECT_EQ(WindowFromPoint({20, 30}), child);
}

TEST_F(WindowPainting, FindsAScrolledChildAmongMany)
{
    const HWND window = Make(u"W", 0, {0, 0, 100, 100}, 0, kRed);
    const HWND first = Make(u"F", window, {0, 0, 100, 10}, 0, kGreen);
    // 40 children of height 10 are stacked in a window of height 100, so most are out of sight and
    // a search for those in an area has something to skip.
    for (int i = 1; i < 40; ++i)
        Make(u"C", window, {0, i * 10, 100, i * 10 + 10}, 0, kGreen);
    Paints();
    Take({"move"});
    ScrollWindow(window, 0, -10, nullptr, nullptr);
    // These are the ten that were in sight and the one that comes into sight from below.
    EXPECT_EQ(Take({"move"}).size(), 11U) << "the others are out of sight";
    ScrollWindow(window, 0, -290, nullptr, nullptr);
    // The three scrolls add up to -10 - 290 + 320 = 20, so F now lies exactly in the area from 20
    // to 30, although it was out of sight in between.
    ScrollWindow(window, 0, 320, nullptr, nullptr);
    Paints();
    const RECT area = {0, 20, 100, 30};
    InvalidateRect(window, &area, FALSE);
    EXPECT_EQ(Paints(), (Lines{"W paint 0 20 100 30", "F paint 0 0 100 10"}));
    MoveWindow(first, 0, 70, 100, 10, TRUE);
    Paints();
    InvalidateRect(window, &area, FALSE);
    // F has gone to 70 and the next child starts at 30, so no child may be found in the area any
    // more.
    EXPECT_EQ(Paints(), (Lines{"W paint 0 20 100 30"}));
    MoveWindow(first, 0, 20, 100, 10, TRUE);
    // F is put back into the area first, so that only the change of parent can keep it from being
    // painted with W.
    SetParent(first, Make(u"O", 0, {200, 0, 300, 100}));
    Paints();
    InvalidateRect(window, &area, FALSE);
    EXPECT_EQ(Paints(), (Lines{"W paint 0 20 100 30"}));
}

TEST_F(WindowPainting, PaintsAllOfManyWindowsDuringChanges)
{
    // The fixed seed gives the same steps in every run, so the step number in a failure can be
    // reached again.
    std::mt19937 random(3);
    const auto upTo = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    const HWND parent = Make(u"P", 0, {0, 0, 400, 400}, WS_CLIPCHILDREN);
    const auto makeChild = [&] {
        // Corners stay below 350 and children are 50 wide and high, so they stay inside the
        // parent. As the parent is at 0, 0, its client coordinates are also screen coordinates.
        const POINT corner = {upTo(350), upTo(350)};
        return Make(u"C", parent, {corner.x, corner.y, corner.x + 50, corner.y + 50});
    };
    std::vector<HWND> children(100);
    std::ranges::generate(children, makeChild);
    for (int step = 0; step < 3000; ++step) {
        // A reference, so that a destroyed child's handle is replaced in the list by that of the
        // new one.
        HWND& child = children[static_cast<size_t>(upTo(100))];
        MSG message;
        switch (upTo(6)) {
        case 0: SetWindowPos(child, upTo(2) ? HWND_TOP : HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE); break;
        case 1: ShowWindow(child, upTo(3) ? SW_SHOW : SW_HIDE); break;
        case 2:
            DestroyWindow(child);
            child = makeChild();
            break;
        case 3:
            // One message at most, so that the next change comes while other windows are still
            // waiting to be painted.
            if (PeekMessage(&message, 0, 0, 0, PM_REMOVE))
                DispatchMessage(&message);
            break;
        default: InvalidateRect(child, nullptr, TRUE);
        }
        // Between the checks ten changes pile up, with nothing but the single messages above being
        // handled.
        if (step % 10)
            continue;
        Screen().Run();
        const POINT point = {upTo(400), upTo(400)};
        HWND highest = parent;
        for (HWND window = GetWindow(parent, GW_CHILD); window; window = GetWindow(window, GW_HWNDNEXT)) {
            RECT rect;
            GetWindowRect(window, &rect);
            // The walk goes from the highest child down, so the first visible one that contains
            // the point wins. Once highest is no longer the parent, it stays.
            if (highest == parent && IsWindowVisible(window) && PtInRect(&rect, point))
                highest = window;
            ASSERT_FALSE(IsWindowVisible(window) && GetUpdateRect(window, nullptr, FALSE)) << "not painted: " << step;
        }
        ASSERT_EQ(WindowFromPoint(point), highest) << step;
    }
}

TEST_F(WindowPainting, DrawsTheCaretOnlyWhenShown)
{
    const HWND window = Make(u"W", 0, {0, 0, 100, 100}, 0, RGB(255, 255, 255));
    Paints();
    CreateCaret(window, 0, 2, 10);
    SetCaretPos(60, 60);
    mStage.TakeDisplayRecord();
    ShowCaret(window);
    Screen().Run();
    EXPECT_EQ(mStage.TakeDisplayRecord().pixels, 2 * 10);
    InvalidateRect(window, nullptr, TRUE);
    Paints();
    // Reads the picture as shown, with the caret in it, while At reads the screen without it. The
    // mask removes the top byte and leaves the colour.
    const auto shown = [&](int x, int y) {
        uint32_t pixel = 0;
        DisplayInput().ReadPicture(window, {x, y, x + 1, y + 1}, &pixel, 4, true);
        return pixel & 0xFFFFFF;
    };
    EXPECT_EQ(shown(61, 65), 0u);
    EXPECT_EQ(shown(30, 30), 0xFFFFFFu);
    EXPECT_EQ(At(61, 65), RGB(255, 255, 255)) << "who reads the screen does not meet them";
    DisplayInput().OnFocusChanged(0); // another program has the keyboard
    Screen().Run();
    // Moved while the keyboard is elsewhere, the caret must not appear at the new place.
    SetCaretPos(50, 60);
    EXPECT_EQ(shown(51, 65), 0xFFFFFFu);
    DisplayInput().OnFocusChanged(window);
    Screen().Run();
    SetCaretPos(60, 60);
    EXPECT_EQ(shown(61, 65), 0u);
    DestroyCaret();
    EXPECT_EQ(shown(61, 65), 0xFFFFFFu);

    // A layered window is blended with the windows below it.
    const HWND shadow = CreateWindowEx(WS_EX_LAYERED | WS_EX_TRANSPARENT, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 0,
                                       0, window, 0, 0, nullptr);
    const HDC memory = CreateCompatibleDC(0);
    const HBITMAP bitmap = CreateCompatibleBitmap(GetDC(window), 20, 20);
    SelectObject(memory, bitmap);
    // The colours are already multiplied by the alpha, so half black is alpha 0x80 with 0 in all
    // three channels. Over white, 255 - 128 = 127 is left.
    for (int y = 0; y < 20; ++y)
        std::fill_n(GetDCSurface(memory)->Pixels(y), 20, 0x80000000u); // half black
    const POINT place = {70, 70};
    const SIZE size = {20, 20};
    // The window was made with no size. This call gives it place, size and pixels, and At sees the
    // blend without a Run.
    EXPECT_TRUE(UpdateLayeredWindow(shadow, 0, &place, &size, memory, nullptr, 0, nullptr, ULW_ALPHA));
    EXPECT_EQ(At(75, 75), RGB(127, 127, 127));
    mStage.TakeDisplayRecord();
    // Without a place and size the window keeps both, and all of its 400 pixels are presented
    // again.
    UpdateLayeredWindow(shadow, 0, nullptr, nullptr, memory, nullptr, 0, nullptr, ULW_ALPHA);
    Screen().Run();
    EXPECT_EQ(mStage.TakeDisplayRecord().pixels, 20 * 20);
    ShowWindow(shadow, SW_HIDE);
    ShowWindow(shadow, SW_SHOWNOACTIVATE);
    EXPECT_EQ(At(75, 75), RGB(127, 127, 127)) << "nothing is painted over its pixels";
    // The mouse goes through the layered window because it is also transparent.
    EXPECT_EQ(WindowFromPoint({75, 75}), window);
    DeleteDC(memory);
    DeleteObject(bitmap);
}

TEST_F(WindowPainting, ADropDownLeavesTheTitleBarActive)
{
    // Reads a pixel inside the form's title bar, 5 below the frame, so its colour tells whether
    // the form is drawn as active.
    const auto title = [] { return At(200, GetSystemMetrics(SM_CYFRAME) + 5); };
    const HWND form =
        CreateWindow(nullptr, u"Form", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 300, 200, 0, 0, 0, nullptr);
    const HWND other = CreateWindow(nullptr, u"Other", WS_POPUP | WS_VISIBLE, 400, 0, 50, 50, 0, 0, 0, nullptr);
    Screen().Run();
    const COLORREF inactive = title();
    SetActiveWindow(form);
    Screen().Run();
    const COLORREF active = title();
    EXPECT_NE(active, inactive);
    // For a popup the parent argument names the owner. Since the form owns the list, its title
    // stays active while the list is the active window; the other popup has no such tie.
    const HWND list = CreateWindow(nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 100, 50, 50, form, 0, 0, nullptr);
    SetActiveWindow(list);
    Screen().Run();
    EXPECT_EQ(title(), active);
    SetActiveWindow(other);
    Screen().Run();
    EXPECT_EQ(title(), inactive);
    DestroyWindow(other);
    DestroyWindow(form);
}

TEST_F(WindowPainting, PaintsIntoForeignContexts)
{
    const HWND window = Make(u"W", 0, {200, 200, 300, 300}, WS_BORDER | WS_CLIPCHILDREN, kRed);
    Make(u"C", window, {10, 10, 20, 20}, 0, kGreen);
    mReact = [&](HWND painted, UINT message, WPARAM wParam, LPARAM) {
        if (message == WM_PAINT && wParam) {
            // Far larger than the window, so that only clipping can keep the fill inside its
            // bounds.
            const RECT everything = {0, 0, 1000, 1000};
            const HBRUSH brush = CreateSolidBrush(mColours[painted]);
            FillRect(static_cast<HDC>(wParam), &everything, brush);
            DeleteObject(brush);
        }
    };
    const HDC memory = CreateCompatibleDC(0);
    const HBITMAP bitmap = CreateCompatibleBitmap(GetDC(window), 200, 200);
    SelectObject(memory, bitmap);
    // The window is drawn from 50, 50 in the bitmap. The origin is set back afterwards so that
    // GetPixel counts from the bitmap's corner.
    SetViewportOrgEx(memory, 50, 50, nullptr);
    SendMessage(window, WM_PRINT, memory, kEverything);
    SetViewportOrgEx(memory, 0, 0, nullptr);
    EXPECT_EQ(GetPixel(memory, 55, 55), kRed);
    // With the border of 1, the client area starts at 51 and C covers 61 to 71. So 65 is in C, 72
    // is just past it and 50 is on the border.
    EXPECT_EQ(GetPixel(memory, 65, 65), kGreen);
    EXPECT_EQ(GetPixel(memory, 72, 72), kRed);
    EXPECT_EQ(GetPixel(memory, 50, 80), GetSysColor(COLOR_WINDOWFRAME));
    EXPECT_EQ(GetPixel(memory, 151, 151), 0u) << "nothing goes beyond the window";
    mReact = nullptr;
    // The client area is 100 less a border of 1 on each side. Printing into the bitmap has not
    // validated it.
    EXPECT_EQ(Paints(), (Lines{"W paint 0 0 98 98", "C paint 0 0 10 10"})) << "what is due on the screen stays due";
    DeleteDC(memory);
    DeleteObject(bitmap);
}

TEST_F(WindowPainting, MouseAndFocusAreSeenOnTheScreenNotInPictures)
{
    const HWND window = Make(u"W", 0, {0, 0, 100, 100}, WS_VSCROLL);
    SCROLLINFO info;
    info.fMask = SIF_ALL;
    info.nMax = 99;
    info.nPage = 50;
    SetScrollInfo(window, SB_VERT, &info, TRUE);
    const HWND field = Make(u"F", window, {10, 10, 40, 40}, WS_BORDER);
    // One point is in the middle of the scroll bar's width, the other on the left border of F.
    const POINT thumb{100 - GetSystemMetrics(SM_CXVSCROLL) / 2, 30}, border{10, 20};
    const HDC memory = CreateCompatibleDC(0);
    const HBITMAP bitmap = CreateCompatibleBitmap(GetDC(window), 100, 100);
    SelectObject(memory, bitmap);
    // Prints the window again at each call, so that the picture would show a change if the mouse
    // or the focus had an effect on it.
    const auto inPicture = [&](POINT point) {
        SendMessage(window, WM_PRINT, memory, kEverything);
        return GetPixel(memory, point.x, point.y);
    };
    // Both colours are taken before the mouse and the focus arrive, as a measure for the screen
    // and for the pictures.
    const COLORREF plainThumb = Screen().Run().Pixel(thumb), plainBorder = Screen().Pixel(border);
    EXPECT_EQ(inPicture(thumb), plainThumb);
    Screen().Move(thumb);
    SetFocus(field);
    Screen().Run();
    EXPECT_NE(Screen().Pixel(thumb), plainThumb);
    EXPECT_NE(Screen().Pixel(border), plainBorder);
    EXPECT_EQ(inPicture(thumb), plainThumb);
    EXPECT_EQ(inPicture(border), plainBorder);
    DeleteDC(memory);
    DeleteObject(bitmap);
}

} // namespace
} // namespace platform
