// The parts of windows and scroll bars, pixel by pixel: where they lie and how they look. Which characters keys type,
// and which clicks are double ones. All are the same as in an earlier run.
#include "random_windows.h"

#include "platform/menu/menu.h"
#include "platform/window/look.h"
#include "platform/window/thread_queue.h"
#include "platform/window/underlined.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

// A picture in memory on which the parts are drawn.
class Sheet
{
public:
    // The members are set up before this body runs, in the order of their declaration, so both
    // handles exist here.
    Sheet() { SelectObject(mDc, mBitmap); }
    ~Sheet()
    {
        // The DC goes first, because GDI does not delete a bitmap that is still selected into a
        // DC.
        DeleteDC(mDc);
        DeleteObject(mBitmap);
    }
    // A copy would hold the same two handles, and the second destructor would delete them again.
    Sheet(const Sheet&) = delete;
    Sheet& operator=(const Sheet&) = delete;
    operator HDC() const { return mDc; }

    // Reads the whole bitmap, 60 * 60 pixels of 4 bytes, 14400 bytes in all. A digest therefore
    // covers everything drawn on the sheet so far, not just the latest part.
    std::string Digest()
    {
        std::vector<uint32_t> pixels(kSize * kSize);
        GetBitmapBits(mBitmap, static_cast<LONG>(pixels.size() * 4), pixels.data());
        return DigestOf(pixels.data(), pixels.size() * 4);
    }

private:
    // Must hold the longest scroll bar below, 60, and the control rectangles, which reach 55 at
    // most. What lies beyond the bitmap would be missing from the digest.
    static constexpr int kSize = 60;
    const HDC mDc = CreateCompatibleDC(0);
    const HBITMAP mBitmap = CreateBitmap(kSize, kSize, 1, 32, nullptr);
};

// Each test gets a fixture of its own, so the dice start from the same seed whichever tests ran
// before. Within a test, one roll more, one less or a changed order shifts all later values and
// with them the expected outcome.
class WindowParts : public testing::Test
{
protected:
    // The random windows keep their outcomes in the same file, under names such as "windows 0", so
    // a name used here must differ from those.
    void ExpectSameStory(const std::string& name) { ExpectOutcome("platform/window_outcomes.txt", name, mStory.str()); }

    TestStage mStage{true};
    Chance mDice{9};
    std::ostringstream mStory;
};

// --- Frames ---------------------------------------------------------------------------------------------------------

// Tells the parts along a line through the window, with their first pixels.
void TellParts(HWND window, POINT from, POINT step, std::ostream& story)
{
    // No hit-test code has this value, so the first point is told in any case.
    LRESULT former = -9;
    // With a start at 5 and steps of 1 this reaches 194. A window from 10 to 180 is thus crossed
    // from outside to outside.
    for (int i = 0; i < 190; ++i) {
        const POINT at{from.x + i * step.x, from.y + i * step.y};
        const LRESULT part = SendMessage(window, WM_NCHITTEST, 0, MAKELPARAM(at.x, at.y));
        // Stores the new part and compares the one before, so that only changes are told. The
        // results 0 0 0 18 18 1 give " 0:0 3:18 5:1".
        if (std::exchange(former, part) != part)
            story << ' ' << i << ':' << part;
    }
    story << '\n';
}

TEST_F(WindowParts, OfFramesLieWhereTheUserFindsThem)
{
    const HMENU menu = CreateMenu();
    AppendMenu(menu, MF_STRING, 1, u"&File");
    constexpr DWORD kFrames[] = {WS_OVERLAPPEDWINDOW,
                                 WS_OVERLAPPEDWINDOW | WS_VSCROLL | WS_HSCROLL,
                                 WS_POPUP | WS_CAPTION | WS_SYSMENU,
                                 WS_POPUP | WS_THICKFRAME,
                                 WS_POPUP | WS_BORDER | WS_HSCROLL,
                                 WS_POPUP | WS_DLGFRAME | WS_VSCROLL,
                                 WS_OVERLAPPEDWINDOW | WS_MAXIMIZE};
    // These are 7 styles, 3 extended styles and 2 menus, so 42 windows, each with 23 lines across
    // it.
    for (const DWORD style : kFrames)
        for (const DWORD exStyle : {0u, WS_EX_TOOLWINDOW, WS_EX_CLIENTEDGE | WS_EX_DLGMODALFRAME})
            for (const HMENU bar : {HMENU{0}, menu}) {
                const HWND window = CreateWindowEx(exStyle, nullptr, u"Frame", style | WS_VISIBLE, 10, 10, 170, 150, 0,
                                                   bar, 0, nullptr);
                // Counted from the window's edge at 10: 0 is its first row or column, and 149 its
                // last row, 159, as it is 150 high.
                for (const int distance : {0, 2, 4, 7, 12, 22, 35, 149, 147, 140, 130}) {
                    TellParts(window, {5, 10 + distance}, {1, 0}, mStory);
                    TellParts(window, {10 + distance, 5}, {0, 1}, mStory);
                }
                // The window is 170 wide, so its last column is 10 + 169 = 179, which the
                // distances above do not reach.
                TellParts(window, {179, 5}, {0, 1}, mStory);
                // DestroyWindow also destroys the menu that a window has. Without this line the
                // next window would get a menu that no longer exists.
                SetMenu(window, 0);
                DestroyWindow(window);
            }
    DestroyMenu(menu);
    ExpectSameStory("frames");
}

TEST_F(WindowParts, LookTheSame)
{
    // The picked flags are combined, so values that are not listed come up as well:
    // DFCS_SCROLLDOWN with DFCS_SCROLLLEFT, 1 | 2, is DFCS_SCROLLRIGHT.
    constexpr UINT kStates[] = {DFCS_SCROLLDOWN, DFCS_SCROLLLEFT, DFCS_BUTTONRADIO, DFCS_BUTTON3STATE, DFCS_BUTTONPUSH,
                                DFCS_INACTIVE,   DFCS_PUSHED,     DFCS_CHECKED,     DFCS_HOT,          DFCS_FLAT};
    for (int i = 0; i < 400; ++i) {
        // A new sheet for each round keeps a change in one control out of the digests of the
        // following ones.
        Sheet sheet;
        // Braces evaluate their values from left to right, which fixes the order of the rolls. The
        // ranges keep right above left and bottom above top.
        RECT rect{mDice.UpTo(5), 3, mDice.Between(6, 55), mDice.Between(4, 50)};
        const UINT kind = mDice.Pick({DFC_BUTTON, DFC_BUTTON, DFC_SCROLL, DFC_SCROLL, 1u});
        // The operands of << are evaluated from left to right since C++17, so the control is on
        // the sheet before the digest is taken.
        mStory << DrawFrameControl(sheet, &rect, kind, mDice.PickFlags(kStates)) << ' ' << sheet.Digest();
        look::DrawFocusRing(sheet, rect, 0xFFFFFF);
        look::DrawSurface(sheet, {30, 30, mDice.Between(30, 35), 50}, look::kHotButton, mDice.Between(1, 3));
        // This digest covers the control with the ring and the surface on top of it. If only this
        // one differs, the control itself has not changed.
        mStory << ' ' << sheet.Digest() << '\n';
    }
    ExpectSameStory("looks");
}

// --- Scroll bars ----------------------------------------------------------------------------------------------------

TEST_F(WindowParts, OfScrollBarsFollowTheirNumbers)
{
    for (int i = 0; i < 300; ++i) {
        SCROLLINFO info;
        info.nMin = mDice.Between(-3, 3);
        // Chosen without regard to nMin and nPage, so ranges that are empty or reversed and pages
        // larger than the range occur too.
        info.nMax = mDice.Pick({0, 3, 40, 1000});
        info.nPage = static_cast<UINT>(mDice.Pick({0, 1, 10, 39, 999}));
        // For a reversed range such as 3 to 0 the upper bound becomes max(3, 0) = 3, so that
        // Between never gets its bounds the wrong way round.
        info.nPos = mDice.Between(info.nMin, std::max(info.nMin, info.nMax));
        // The arrows need not fit: two of 17 take 34, more than many of these lengths.
        const int length = mDice.Between(0, 60), arrow = mDice.Pick({0, 5, 17}), shortest = mDice.Pick({5, 17});
        const ScrollBarParts parts = MeasureScrollBar(length, arrow, info, shortest);
        // The last three values stand without spaces between them: 43, 1 and 1 are told as 4311.
        mStory << length << ' ' << parts.firstArrowEnd << ' ' << parts.thumbStart << ' ' << parts.thumbEnd << ' '
               << parts.lastArrowStart << parts.hasThumb << CanScroll(info) << " at";
        // Starts one pixel before the bar and ends one behind it, since its own pixels are 0 to
        // length - 1.
        for (int place = -1; place <= length; ++place)
            mStory << ' ' << ScrollBarPartAt(length, arrow, info, place, shortest) << '/'
                   << ScrollPositionAt(length, arrow, info, place);
        Sheet sheet;
        const bool isVertical = mDice.OneIn(2), isEnabled = !mDice.OneIn(4);
        DrawScrollBar(sheet, isVertical ? RECT{2, 0, 19, length} : RECT{0, 2, length, 19}, isVertical, info, isEnabled,
                      mDice.Between(-2, 6));
        mStory << ' ' << sheet.Digest() << '\n';
    }
    ExpectSameStory("scroll bars");
}

// --- Keys -----------------------------------------------------------------------------------------------------------

TEST_F(WindowParts, KeysTypeTheirCharacters)
{
    // The 0 stands for no key. Going through the list twice gives single keys, pairs and none at
    // all.
    constexpr int kHeldKeys[] = {0, VK_SHIFT, VK_CONTROL, VK_MENU};
    const HWND window = CreateWindow(nullptr, u"", WS_POPUP, 0, 0, 10, 10, 0, 0, 0, nullptr);
    for (const int held : kHeldKeys)
        for (const int other : kHeldKeys)
            for (int key = 0; key < 260; ++key) {
                BYTE keys[256] = {};
                // The high bit says that a key is down. For Caps Lock, below, the low bit says
                // that it is switched on, which is so for odd keys: 'A', 65, is typed with it and
                // 'B', 66, without.
                keys[held] = keys[other] = 0x80;
                keys[VK_CAPITAL] = key % 2;
                SetKeyboardState(keys);
                const MSG pressed{window, static_cast<UINT>(held == VK_MENU ? WM_SYSKEYDOWN : WM_KEYDOWN),
                                  static_cast<WPARAM>(key)};
                mStory << key << ' ' << TranslateMessage(&pressed) << ' ' << GetKeyState(key);
                // TranslateMessage posts the characters. Taking them all out here keeps them from
                // being told with the next key.
                for (MSG typed; PeekMessage(&typed, window, WM_KEYFIRST, WM_KEYLAST, PM_REMOVE);)
                    mStory << ' ' << typed.message << ' ' << typed.wParam;
                mStory << '\n';
            }
    constexpr BYTE kNone[256] = {};
    SetKeyboardState(kNone); // the keys would still be held in the next test
    for (int character = 0; character < 0x180; ++character) {
        const auto typed = static_cast<WCHAR>(character);
        // The high word has the first and last capital letters and their neighbours outside the
        // alphabet: '@' is 'A' - 1 and '[' is 'Z' + 1.
        const MSG message{window, WM_SYSCHAR, typed, MAKELPARAM(1, mDice.Pick({'A', 'Z', '@', '['}))};
        mStory << VkKeyScan(typed) << ' ' << Utf8FromWide(LettersOf(message)) << '\n';
    }
    for (const WCHAR* const text : {u"", u"&", u"a&", u"&a", u"&&b", u"&&&c", u"d&&&&&e", u"&f&g", u"x&ä"})
        mStory << int{UnderlinedLetter(text)} << '\n';
    ExpectSameStory("keys");
}

// --- Clicks ---------------------------------------------------------------------------------------------------------

TEST_F(WindowParts, ASecondClickIsDoubleWhenItIsNearAndSoon)
{
    TellingWindows windows;
    const HWND window = CreateWindow(u"telling double", u"", WS_POPUP | WS_VISIBLE, 0, 0, 100, 100, 0, 0, 0, nullptr);
    const auto time = static_cast<int>(GetDoubleClickTime());
    const auto isDouble = [&](POINT distance, int pause, int button = VK_LBUTTON) {
        // Keeps the clicks of the trial before from pairing with the first click of this one.
        Screen().Wait(2000);
        Screen().Click(POINT{50, 50});
        Screen().Wait(static_cast<DWORD>(pause));
        // Only what the second click causes is searched below.
        windows.story.str({});
        Screen().Click(POINT{50 + distance.x, 50 + distance.y}, button);
        return windows.story.str().find(" 203 ") != std::string::npos; // WM_LBUTTONDBLCLK
    };
    // The metrics give the whole width and height of the area around the first click, so half of
    // each lies on either side. If the width is 4, a click 2 pixels away still counts and one 3
    // away does not.
    const int x = GetSystemMetrics(SM_CXDOUBLECLK) / 2, y = GetSystemMetrics(SM_CYDOUBLECLK) / 2;
    EXPECT_TRUE(isDouble({x, -y}, 0));
    EXPECT_TRUE(isDouble({-x, y}, time - 50));
    EXPECT_FALSE(isDouble({x + 1, 0}, 0));
    EXPECT_FALSE(isDouble({0, -y - 1}, 0));
    EXPECT_FALSE(isDouble({0, 0}, time + 1));
    EXPECT_FALSE(isDouble({0, 0}, 0, VK_RBUTTON));
    DestroyWindow(window);
}

TEST_F(WindowParts, AHeldArrowScrollsOnWhileTheMouseIsOverIt)
{
    TellingWindows windows;
    const HWND window =
        CreateWindow(u"telling", u"Page", WS_POPUP | WS_VISIBLE | WS_VSCROLL, 0, 0, 100, 100, 0, 0, 0, nullptr);
    SCROLLINFO info;
    info.fMask = SIF_ALL;
    info.nMax = 500;
    info.nPage = 10;
    SetScrollInfo(window, SB_VERT, &info, TRUE);
    // Drops what creating the window and setting its bar have told.
    windows.story.str({});
    // The bar has a loop of its own while its arrow is held. It takes the mouse and the time from there.
    for (const POINT to : {POINT{95, 95}, {95, 96}, {50, 50}, {95, 95}})
        for (const DWORD time : {100, 200, 40, 60})
            Screen().Later([=, &windows, this] {
                // Told before the mouse and the clock move, so whatever scrolling this step causes
                // stands below its line.
                windows.story << "after " << time << '\n';
                DisplayInput().OnMouseMove(to);
                mStage.Clock().Advance(time);
            });
    // Has to be the last step: the release ends the loop of the bar, and Press returns only then.
    Screen().Later([] { DisplayInput().OnMouseButton(MouseButton::Left, false, {95, 95}); });
    Screen().Move(POINT{95, 95});
    Screen().Press();
    mStory << windows.story.str();
    DestroyWindow(window);
    ExpectSameStory("held arrow");
}

// --- Shadows and overlays -------------------------------------------------------------------------------------------

TEST_F(WindowParts, CanBeSeenThrough)
{
    SetMonitors({{{0, 0, 100, 80}, {0, 0, 100, 80}}});
    CreateWindow(nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 80, 80, 0, 0, 0, nullptr);
    const HWND window =
        CreateWindowEx(WS_EX_LAYERED, nullptr, u"", WS_POPUP | WS_VISIBLE, 5, 5, 30, 30, 0, 0, 0, nullptr);
    for (int i = 0; i < 60; ++i) {
        Sheet sheet;
        // Only the left 20 columns are filled, so that a shifted or cut source shows in the
        // picture.
        const RECT half{0, 0, 20, 60};
        FillRect(sheet, &half, GetStockObject(GRAY_BRUSH));
        const POINT place{mDice.UpTo(30), 7}, from{mDice.Between(-5, 20), 3};
        const SIZE size{mDice.Between(1, 70), 25};
        BLENDFUNCTION blend{};
        blend.SourceConstantAlpha = static_cast<BYTE>(mDice.Pick({0, 128, 255}));
        // A null pointer leaves out that argument, so each of the three is missing in about a
        // third of the rounds.
        const POINT* const to = mDice.OneIn(3) ? nullptr : &place;
        const POINT* const start = mDice.OneIn(3) ? nullptr : &from;
        const SIZE* const extent = mDice.OneIn(3) ? nullptr : &size;
        mStory << UpdateLayeredWindow(window, 0, to, extent, mDice.OneIn(8) ? HDC{0} : HDC{sheet}, start, 0,
                                      mDice.OneIn(3) ? nullptr : &blend, 2);
        // Brings the screen up to date before its pixels are read.
        Screen().Run();
        const std::vector<uint32_t> pixels = Screen().Pixels();
        RECT rect;
        GetWindowRect(window, &rect);
        mStory << rect << DigestOf(pixels.data(), pixels.size() * 4) << '\n';
    }
    ExpectSameStory("overlays");
}

} // namespace
} // namespace platform
