// Windows on a real X server: what it shows of them, its keyboards and its window manager.

#include "display_form.h"

#include "platform/draw/fills.h"
#include "platform/draw/surface.h"
#include "platform/window/painting.h"
#include "platform/window/scrolling.h"

#include <climits>
#include <random>
#include <sys/resource.h>

namespace platform::x11_test {

// A server without extensions. Without shared memory, all pixels are sent over the connection, as to another machine.
class X11OfOldServer : public X11
{
protected:
    // Xvfb leaves out the extension named after each "-extension". Without RANDR it can't be asked
    // for monitors either, which TheScreenIsOneMonitor relies on.
    X11OfOldServer()
        : X11({"-extension", "MIT-SHM", "-extension", "RANDR"})
    {
    }
};

TEST_F(X11, ShowsAFormAndTakesTheMouseAndKeys)
{
    const HWND form = MakeForm(u"\u00DCbersicht", {100, 80, 500, 380});
    const HWND field =
        CreateWindow(WC_EDIT, u"", WS_CHILD | WS_VISIBLE | WS_BORDER, 20, 20, 200, 24, form, 1, 0, nullptr);
    CreateWindow(WC_BUTTON, u"Speichern", WS_CHILD | WS_VISIBLE, 20, 60, 100, 28, form, 2, 0, nullptr);
    Settle();
    // The clicks are 60 and 100 below the top of the form, while the field and the button start 20
    // and 60 below the top of its client area. Both are hit if the title and frame take 17 to 40
    // pixels.
    Run("xdotool mousemove 160 140 click 1");
    ASSERT_TRUE(Until([&] { return GetFocus() == field; }));
    // Characters can be typed with AltGr, or composed of two keys.
    Run("xdotool key adiaeresis shift+x dead_acute e at");
    // The six are bytes of UTF-8: two for each accented letter, one each for X and @. The result
    // of the wait is not checked, since the comparison below shows what arrived instead.
    Until([&] { return Text(field).size() >= 6; });
    EXPECT_EQ(Text(field), "\u00E4X\u00E9@");
    Run("xdotool mousemove 160 180 click 1");
    EXPECT_TRUE(Until([&] { return pressed == 1; }));

    // The X server must show what the program has drawn.
    Settle();
    // The name without its colon goes before the file names, so display :7 writes 7x11_server.png.
    const std::string folder = ::testing::TempDir() + mServer.Name().substr(1); // other users may run the same test
    EXPECT_TRUE(Until([&] { // on a busy machine the button may not have been redrawn yet
        // The cut is the form's rectangle on the screen, 400 by 300 at (100, 80), so both pictures
        // have the same size and origin and can be compared pixel by pixel.
        Run("import -window root -crop 400x300+100+80 +repage png24:'" + folder + "x11_server.png'");
        return WriteWindowPicture(form, {0, 0, 400, 300}, folder + "x11_memory.png") &&
               ReadPng(folder + "x11_server.png").pixels == ReadPng(folder + "x11_memory.png").pixels;
    }));

    // Without anything to do, the program must not wake up.
    const auto effort = [] {
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        // Adds the times the process went to sleep of its own accord to the milliseconds it spent
        // computing, so that both frequent wake-ups and a busy loop raise the number.
        return usage.ru_nvcsw + usage.ru_utime.tv_usec / 1000 + usage.ru_utime.tv_sec * 1000;
    };
    // Wake-ups and milliseconds of one second; the best of several, since a busy machine adds some. A loop that polls
    // has a hundred and more.
    constexpr long kQuiet = 50;
    long least = LONG_MAX;
    // The first quiet second ends the loop, so five seconds pass only if the program is never
    // quiet.
    for (int second = 0; second < 5 && least > kQuiet; ++second) {
        const long before = effort();
        std::this_thread::sleep_for(std::chrono::seconds(1));
        least = std::min(least, effort() - before);
    }
    EXPECT_LE(least, kQuiet);
}

// The keys are given by their codes, which name their places on the keyboard: 37 is Ctrl, 64 is Alt, 108 is AltGr.
TEST_F(X11, ReadsTheKeysOfEveryKeyboard)
{
    const HWND form = MakeForm(u"Keys", {100, 80, 500, 380});
    Settle();
    SetFocus(form);
    const struct
    {
        const char* layout;
        const char* keys;
        const char* heard;
    } cases[] = {
        {"de", "key 24 key 34", "81 q 186 \u00FC "},
        {"de", "keydown 108 key 24 keyup 108", "231 @ "},
        {"de", "keydown 108 key 114 keyup 108", "39 "}, // an arrow
        {"de", "keydown 37 key 38 key 14 key 34 keyup 37", "Ctrl 65 \u0001 Ctrl 53 Ctrl 186 "},
        {"de", "keydown 37 keydown 105 keyup 105 key 38 keyup 37", "Ctrl 65 \u0001 "}, // the other Ctrl stays down
        {"pl", "keydown 108 key 38 keyup 108", "231 \u0105 "},
        {"cz", "key 10 keydown 37 key 10 keyup 37", "49 + Ctrl 49 "},
        {"fr", "key 24 key 10 key 15", "65 a 49 & 54 - "},
        {"fr -variant oss", "key 77 key 87 key 91 key 77 key 91", "144 97 1 110 . 144 46 "}, // the number pad
        {"de", "key 106 key 63 key 82 key 86 key 104", "111 / 106 * 109 - 107 + 13 \r "},
        {"ru", "key 24 keydown 37 key 54 keyup 37", "81 \u0439 Ctrl 67 \u0003 "},
        {"gr,de", "key 24 keydown 64 key 38 keyup 64", "81 ; 65 Alt \u03B1 "},
        {"us,ru -option grp:alt_shift_toggle", "keydown 64 key 50 keyup 64 key 24", "81 q "},
        {"us,ru -option grp:toggle", "key 108 key 24", "81 q "},
        {"us,ru -option grp:win_space_toggle", "keydown 133 key 65 keyup 133 key 24", "91 81 q "},
        // After a dead accent: a letter that fits, a capital one, a blank, and what does not fit.
        {"us -variant intl", "key 48 key 26 key 48 keydown 50 key 26 keyup 50", "231 \u00E9 231 \u00C9 "},
        {"us -variant intl", "key 48 key 65 key 48 key 28", "231 ' 231 ' 84 t "},
        {"us -variant intl", "key 48 key 49 key 26 key 48 key 36", "231 ' 231 \u00E8 231 ' 13 \r "},
        {"us -variant intl", "key 48 key 22 key 28 key 48 key Escape key 28", "84 t 84 t "},
    };
    for (const auto& row : cases) {
        // The empty option removes those of the row before. Otherwise setxkbmap would add to them,
        // and an old shortcut for switching layouts would still work in later rows.
        Run(std::string("setxkbmap -option '' ") + row.layout);
        Settle();
        // Cleared when the new layout has settled and before the keys are sent, so that the log
        // holds this row alone.
        heardKeys.clear();
        Run(std::string("xdotool ") + row.keys);
        // Waits for the expected number of bytes. If fewer come, the wait runs out and the
        // comparison shows the difference.
        Until([&] { return heardKeys.size() >= std::string_view(row.heard).size(); });
        EXPECT_EQ(heardKeys, row.heard) << row.layout << ' ' << row.keys;
    }
    // The count covers the whole table. Alt is held down in two of its rows, one of which switches
    // the layout, yet the menu may be asked for just once. Alt pressed and released alone then
    // adds the second time.
    EXPECT_EQ(menusAsked, 1) << "by the last letter";
    Run("xdotool key 64");
    EXPECT_TRUE(Until([] { return menusAsked == 2; }));
}

TEST_F(X11, KnowsTheButtonsOfTheMouse)
{
    // Static, because the window procedure below is a lambda turned into a plain function pointer,
    // which can't capture a local variable.
    static std::string heard;
    const HWND form = MakeForm(u"Mouse", {100, 80, 500, 380});
    SetWindowLongPtr(
        form, GWL_WNDPROC,
        reinterpret_cast<LONG_PTR>(+[](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
            switch (message) {
            case WM_LBUTTONDOWN: heard = "left"; break;
            case WM_MBUTTONDOWN: heard = "middle"; break;
            case WM_RBUTTONDOWN: heard = "right"; break;
            case WM_XBUTTONDOWN: heard = HIWORD(wParam) == 1 ? "back" : "forward"; break;
            // The turn is the signed upper half of wParam. Without the cast to int16_t, a turn
            // down such as -120 would be read as 65416 and count as up.
            case WM_MOUSEWHEEL: heard = static_cast<int16_t>(HIWORD(wParam)) > 0 ? "up" : "down"; break;
            default: break;
            }
            return DefWindowProc(window, message, wParam, lParam);
        }));
    Settle();
    Run("xdotool mousemove 300 200");
    // These are the button numbers of X, where a turn of the wheel is a click of button 4 or 5,
    // and the side buttons are 8 and 9. The program must get wheel messages and X buttons for
    // them.
    for (const auto& [button, name] :
         {std::pair(1, "left"), {2, "middle"}, {3, "right"}, {4, "up"}, {5, "down"}, {8, "back"}, {9, "forward"}}) {
        // Without this, the answer to the previous button would end the wait at once.
        heard.clear();
        Run("xdotool click " + std::to_string(button));
        Until([] { return !heard.empty(); });
        EXPECT_EQ(heard, name);
    }
}

// The X server moves pixels that it already has, while the program draws, other windows cover parts, and a selection
// frame is drawn over them.
void X11::ScrollWhatTheServerHas() const
{
    const HWND form = MakeForm(u"Scrolled", {100, 80, 500, 380});
    const HWND panel = CreateWindow(u"x11 form", u"", WS_CHILD | WS_VISIBLE, 10, 10, 360, 230, form, 1, 0, nullptr);
    // This window lies over the lower right part of the panel. There the server has the pixels of
    // the cover and not those of the panel, so a scroll can't get them by copying.
    const HWND cover =
        CreateWindowEx(WS_EX_NOACTIVATE, u"x11 form", u"", WS_POPUP | WS_VISIBLE, 300, 200, 90, 70, 0, 0, 0, nullptr);
    Settle();
    // The fixed seed repeats the same steps in every run, so a failing step number can be found
    // again.
    std::mt19937 random(7);
    const auto upTo = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    const std::string folder = ::testing::TempDir() + mServer.Name().substr(1);
    for (int step = 1; step <= 240; ++step) {
        const POINT corner = {upTo(360), upTo(230)};
        // From 10 by 10 to 69 by 49 pixels. An area may reach over the edge of the panel, where
        // drawing is clipped.
        const RECT area = {corner.x, corner.y, corner.x + 10 + upTo(60), corner.y + 10 + upTo(40)};
        const HDC dc = GetDC(panel);
        const HBRUSH brush = CreateSolidBrush(random() & 0xFFFFFF);
        FillRect(dc, &area, brush);
        DeleteObject(brush);
        ReleaseDC(panel, dc);
        // Two of three steps update before the scroll and four of five after it. So scrolls also
        // meet areas that still wait to be painted, and at step 15 neither update takes place.
        if (step % 3)
            UpdateWindow(panel);
        const int way = upTo(41) - 20;
        // Odd steps scroll sideways and even ones up or down, by -20 to 20 pixels. 0 is possible
        // too and must change nothing.
        ScrollWindow(panel, step % 2 ? way : 0, step % 2 ? 0 : way, nullptr, nullptr);
        if (step % 5)
            UpdateWindow(panel);
        if (step % 10 == 0)
            SetWindowPos(cover, 0, 150 + upTo(300), 100 + upTo(200), 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        // Taking pictures is slow, so the 240 steps are compared five times, at 48, 96, 144, 192
        // and 240. An error in between stays visible unless later drawing covers it.
        if (step % 48)
            continue;
        // The form's own picture doesn't contain the cover, so it has to leave the compared area,
        // which ends at (500, 380). What it uncovers must be shown again as well.
        SetWindowPos(cover, 0, 600, 500, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        UpdateWindow(panel);
        Run("true");
        Run("import -window root -crop 400x300+100+80 +repage png24:'" + folder + "x11_server.png'");
        ASSERT_TRUE(WriteWindowPicture(form, {0, 0, 400, 300}, folder + "x11_memory.png"));
        ASSERT_TRUE(ReadPng(folder + "x11_server.png").pixels == ReadPng(folder + "x11_memory.png").pixels) << step;
    }
}

TEST_F(X11, ScrollingCopiesPixelsOnTheServer)
{
    ScrollWhatTheServerHas();
}

// Runs the same steps as the test above where shared memory is missing, so that copying on the
// server is checked with both ways of sending pixels.
TEST_F(X11OfOldServer, ScrollingCopiesPixelsOnTheServer)
{
    ScrollWhatTheServerHas();
}

TEST_F(X11OfOldServer, TheScreenIsOneMonitor)
{
    ASSERT_EQ(Monitors().size(), 1u);
    // The single monitor has the size of the whole screen, which is the default of VirtualServer.
    EXPECT_EQ(Monitors().front().area, (RECT{0, 0, 1024, 768}));
}

// Without a compositor, a window can't shine through, so it ends where its picture is more than half transparent.
TEST_F(X11, CutsTransparentPartsOutOfAWindow)
{
    // Lies under the place at (200, 200), so that a cut-out pixel has something to show.
    MakeForm(u"Below", {0, 0, 400, 300});
    // Created without a size; UpdateLayeredWindow sets place, size and picture in one call.
    const HWND shade = CreateWindowEx(WS_EX_LAYERED, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 0, 0, 0, 0, 0, nullptr);
    const HDC memory = CreateCompatibleDC(0);
    const HBITMAP bitmap = CreateCompatibleBitmap(GetDC(shade), 2, 1);
    SelectObject(memory, bitmap);
    // The colours are already multiplied by their alpha. The first has alpha 128 of 255, just over
    // half, so it stays and is shown as full red: 0x80 of 0x80 is 0xFF. The second has alpha 64
    // and is cut out.
    const uint32_t halfRed = 0x80800000, hardlySeen = 0x40400000;
    std::ranges::copy(std::array{halfRed, hardlySeen}, GetDCSurface(memory)->Pixels(0));
    const POINT place = {200, 200};
    const SIZE size = {2, 1};
    UpdateLayeredWindow(shade, 0, &place, &size, memory, nullptr, 0, nullptr, ULW_ALPHA);
    const std::string file = ::testing::TempDir() + mServer.Name().substr(1) + "x11_shade.png";
    std::vector<uint32_t> seen;
    EXPECT_TRUE(Until([&] {
        Run("import -window root -crop 3x1+200+200 +repage png24:'" + file + "'");
        seen = ReadPng(file).pixels;
        // The third pixel is to the right of the window and shows the form below. If the second
        // equals it, the window really ends there.
        return seen[0] == 0xFFFF0000 && seen[1] == seen[2];
    })) << std::hex
        << seen[0] << ' ' << seen[1] << ' ' << seen[2];
    // The DC goes first, because a bitmap can't be deleted while it is selected into one.
    DeleteDC(memory);
    DeleteObject(bitmap);
}

// The pictures come faster than the X server takes them, and need more than the shared memory.
TEST_F(X11, ShowsTheLastOfManyPictures)
{
    constexpr RECT kSize{0, 0, 1000, 700};
    const HWND form = MakeForm(u"Film", kSize);
    Settle();
    for (int step = 1; step <= 60; ++step) {
        const HDC dc = GetWindowDC(form);
        // A hundred stripes of 7 pixels. The colour of a stripe grows by 4099 with every step, so
        // one left over from an earlier picture differs from the last. The highest value, 60 *
        // 4099 + 693 * 77 = 299301, fits into the 24 bits of a colour.
        for (int line = 0; line < 700; line += 7)
            FillSolidRect(dc, {0, line, 1000, line + 7}, static_cast<COLORREF>(step * 4099 + line * 77));
        ReleaseDC(form, dc);
        UpdateWindow(form);
    }
    const std::string folder = ::testing::TempDir() + mServer.Name().substr(1);
    Run("import -window root -crop 1000x700+0+0 +repage png24:'" + folder + "x11_server.png'");
    ASSERT_TRUE(WriteWindowPicture(form, kSize, folder + "x11_memory.png"));
    EXPECT_TRUE(ReadPng(folder + "x11_server.png").pixels == ReadPng(folder + "x11_memory.png").pixels);
}

TEST_F(X11, WorksWithoutAWindowManager)
{
    const HWND form = MakeForm(u"Form", {100, 80, 500, 380});
    const HWND other = MakeForm(u"Other", {450, 300, 750, 500});
    // The newer form must have become active first. Otherwise its late activation could undo the
    // effect of the click below.
    ASSERT_TRUE(Until([&] { return GetForegroundWindow() == other; }));
    // (150, 200) is inside the first form and outside the other, which starts at x = 450.
    Run("xdotool mousemove 150 200 click 1");
    EXPECT_TRUE(Until([&] { return GetForegroundWindow() == form; }));
    // Asks the X server, since the program's own idea of the active window could differ from where
    // keys really go.
    EXPECT_EQ(Run("xdotool getwindowfocus getwindowname"), "Form\n");

    // Other programs can resize the window, and the user can drag it.
    Run("xdotool search --name Form windowsize 500 350");
    EXPECT_TRUE(UntilPlaced(form, {100, 80, 600, 430}));
    // Pressed 20 pixels below the top, in the title. From (300, 100) to (340, 130) is 40 to the
    // right and 30 down, which takes {100, 80, 600, 430} to {140, 110, 640, 460}.
    Run("xdotool mousemove 300 100 mousedown 1 mousemove 310 110 mousemove 340 130 mouseup 1");
    EXPECT_TRUE(UntilPlaced(form, {140, 110, 640, 460}));

    // A minimised window becomes a bar at the edge of the screen.
    for (const char* time : {"once", "and again in the same place"}) {
        ShowWindow(form, SW_MINIMIZE);
        Settle();
        EXPECT_TRUE(IsIconic(form)) << time;
        // The bar is in the lower left corner of the 768 pixels high screen. The second round
        // clicks the same point, so the place must be free again after the window was restored.
        Run("xdotool mousemove 20 760 click 1");
        EXPECT_TRUE(Until([&] { return !IsIconic(form) && GetForegroundWindow() == form; })) << time;
        EXPECT_TRUE(UntilPlaced(form, {140, 110, 640, 460})) << time;
    }
    for (const HWND window : {form, other})
        ShowWindow(window, SW_MINIMIZE);
    Settle();
    // The form was minimised first and has the corner, so x = 180 must hit the bar of the other.
    Run("xdotool mousemove 180 760 click 1");
    EXPECT_TRUE(Until([&] { return !IsIconic(other); })) << "its bar is beside the first one";
    EXPECT_TRUE(IsIconic(form));
}

TEST_F(X11, LeavesRoomForANewPanelOfTheDesktop)
{
    // The property holds x, y, width and height, while a RECT holds its edges: 30 + 738 gives the
    // bottom 768.
    Run("xprop -root -f _NET_WORKAREA 32c -set _NET_WORKAREA '0, 30, 1024, 738'");
    EXPECT_TRUE(Until([] { return Monitors().front().work == RECT{0, 30, 1024, 768}; }));
}

TEST_F(X11, KnowsTheMonitorsAndTheRoomOnThisDesktop)
{
    // Two halves, each 512 pixels wide and 135 mm on the screen. The asterisk marks the right one
    // as the main monitor, so it must be listed first although its x is greater.
    Run("xrandr --setmonitor left 512/135x768/203+0+0 screen; xrandr --setmonitor '*right' 512/135x768/203+512+0 none");
    // Desktops count from 0 and each has four numbers in the work area. Desktop 1 therefore uses
    // the second four, which begin 30 pixels down. Cut to the right monitor, they give {512, 30,
    // 1024, 768}.
    Run("xprop -root -f _NET_CURRENT_DESKTOP 32c -set _NET_CURRENT_DESKTOP 1; "
        "xprop -root -f _NET_WORKAREA 32c -set _NET_WORKAREA '0, 0, 1024, 768, 0, 30, 1024, 738'");
    EXPECT_TRUE(Until([] { return Monitors().size() == 2 && Monitors().front().work == RECT{512, 30, 1024, 768}; }));
    EXPECT_EQ(Monitors().front().area, (RECT{512, 0, 1024, 768})) << "the user's main monitor comes first";
}

TEST_F(X11, DrawsInTheSizeThatTheUserHasChosen)
{
    Run("xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER 'Xft.dpi: 192'");
    // Connects again after the property was set, so that the new value is there when the
    // connection is made. 192 is twice the usual 96.
    ASSERT_TRUE(UseX11Display(mServer.Name().c_str()));
    EXPECT_EQ(ScreenDpi(), 192);
    // The resolution belongs to the whole process, so it is put back for the tests that follow.
    SetScreenDpi({96, 96});
}

TEST_F(X11, TellsTheWindowManagerWhatAWindowIs)
{
    const struct
    {
        DWORD style, exStyle;
        const char *property, *value;
    } cases[] = {
        {WS_THICKFRAME, 0, "_NET_WM_NAME", "\"\u00DCbersicht\""},
        {WS_THICKFRAME, 0, "_NET_WM_WINDOW_TYPE", "_NORMAL"},
        {0, 0, "WM_NORMAL_HINTS", "maximum size: 300 by 200"}, // it cannot be sized
        {0, WS_EX_TOOLWINDOW, "_NET_WM_STATE", "_SKIP_TASKBAR"},
        {0, WS_EX_TOPMOST, "_NET_WM_STATE", "_ABOVE"},
        {0, 0, "_NET_WM_ICON", "Icon (32 x 32)"},
    };
    for (const auto& c : cases) {
        const HWND window = CreateWindowEx(c.exStyle, u"x11 form", u"\u00DCbersicht",
                                           WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE | c.style, 10, 10, 300, 200,
                                           0, 0, 0, nullptr);
        // Gives the window the icon that the last row expects in the size 32 x 32.
        SendMessage(window, WM_SETICON, ICON_BIG, LoadIcon(0, IDI_INFORMATION));
        // The search leaves out the first letter, so it doesn't depend on how the shell and
        // xdotool treat the umlaut. xprop needs a UTF-8 locale to print it as a letter, as the
        // first row expects.
        const std::string ask = std::string("xdotool search --onlyvisible --name bersicht | tail -1 | xargs -I@ env "
                                            "LC_ALL=C.UTF-8 xprop -id @ ") +
                                c.property;
        EXPECT_TRUE(Until([&] { return Run(ask).find(c.value) != std::string::npos; })) << c.value << Run(ask);
        // All rows use the same title, so a window left over could be found in place of the next
        // one.
        DestroyWindow(window);
    }

    // The order form is passed as the owner of the question, which X calls being transient for it.
    const HWND question = MakeForm(u"Question", {50, 50, 250, 150}, MakeForm(u"Order", {10, 10, 310, 210}));
    const std::string hints = "xdotool search --name Question | tail -1 | xargs -I@ xprop -id @ ";
    EXPECT_TRUE(Until([&] { return Run(hints + "WM_TRANSIENT_FOR").find("window id") != std::string::npos; }))
        << "it stays above its form";
    EXPECT_NE(Run(hints + "WM_HINTS").find("group leader"), std::string::npos);
    EXPECT_NE(Run(hints + "_NET_WM_ICON").find("Icon ("), std::string::npos) << "that of its class";
    ShowWindow(question, SW_HIDE);
    EXPECT_TRUE(Until([&] { return Run("xdotool search --onlyvisible --name Question").empty(); }));
}

TEST_F(X11, FindsItsPlaceAgainWhenItsFrameMovesWithoutAWord)
{
    const HWND frame = MakeForm(u"Frame", {300, 200, 700, 500});
    const HWND form = MakeForm(u"Form", {100, 80, 400, 280});
    Settle();
    // Form becomes a child of Frame at its origin, then Frame moves by (20, 30). X doesn't report
    // this to the child, whose place within its parent is unchanged. Mouse events carry the
    // position both on the screen and in the window: 350 and 30 give the left side 320.
    Run("xdotool windowreparent $(xdotool search --name Form) $(xdotool search --name Frame) sleep 0.1 "
        "search --name Frame windowmove 320 230 sleep 0.1 mousemove 350 250 mousemove 351 250");
    EXPECT_TRUE(UntilPlaced(form, {320, 230, 620, 430}));
    EXPECT_TRUE(UntilPlaced(frame, {320, 230, 720, 530}));
}

TEST_F(X11, FollowsTheWindowManager)
{
    if (!StartWithManager())
        GTEST_SKIP() << "openbox or wmctrl is missing";
    const HWND form = MakeForm(u"Form", {100, 80, 500, 380});
    // A window listed by wmctrl has been taken over by the window manager; before that, the
    // commands below would not reach it.
    ASSERT_TRUE(Until([&] { return Run("wmctrl -l").find("Form") != std::string::npos; }));
    Settle();
    EXPECT_TRUE(UntilPlaced(form, {100, 80, 500, 380})) << "there is no frame around the window's own";

    // The rows build on each other, each starting in the state that the last one left. The last
    // click leads back to {50, 60, 550, 410} from the first row, so the normal place must outlast
    // maximising, minimising and full screen.
    struct
    {
        const char* command;
        bool minimised;
        bool maximised;
        RECT place;
    } const cases[] = {
        {"wmctrl -r Form -e 0,50,60,500,350", false, false, {50, 60, 550, 410}},
        {"wmctrl -r Form -b add,maximized_vert,maximized_horz", false, true, {0, 0, 1024, 768}},
        {"xdotool search --name Form windowminimize", true, true, {0, 0, 1024, 768}},
        {"wmctrl -a Form", false, true, {0, 0, 1024, 768}},
        {"wmctrl -r Form -b add,fullscreen", false, true, {0, 0, 1024, 768}},
        {"xdotool mousemove 955 12 click 1", false, false, {50, 60, 550, 410}},
    };
    for (const auto& step : cases) {
        Run(step.command);
        EXPECT_TRUE(Until([&] {
            // While the window is minimised, IsZoomed is not compared, so the value in that row
            // has no effect.
            return IsIconic(form) == step.minimised && (step.minimised || IsZoomed(form) == step.maximised);
        })) << step.command;
        EXPECT_TRUE(UntilPlaced(form, step.place)) << step.command;
    }

    // When the user drags a maximised window by its title, it gets its normal size and follows the mouse, which stays
    // over the same part of the title.
    ShowWindow(form, SW_SHOWMAXIMIZED);
    ASSERT_TRUE(UntilPlaced(form, {0, 0, 1024, 768}));
    Settle();
    // The drag runs beside the program, which has to handle its messages meanwhile. The pauses
    // give it and the window manager time to react to each movement.
    RunBeside("xdotool mousemove 512 15 mousedown 1 sleep 0.1 mousemove 512 40 sleep 0.3 mousemove 400 100 sleep 0.1 "
              "mousemove 412 115 sleep 0.1 mouseup 1");
    EXPECT_TRUE(Until([&] { return !IsZoomed(form); }));
    Settle();
    RECT pulled;
    GetWindowRect(form, &pulled);
    EXPECT_EQ(pulled.right - pulled.left, 500);
    // The mouse was pressed in the middle, at 512 of 1024, so it must stay over the middle of the
    // 500 pixels: 412 - 250 = 162. Likewise it was 15 below the top, and 115 - 15 = 100.
    EXPECT_NEAR(pulled.left, 162, 10);
    EXPECT_NEAR(pulled.top, 100, 30);
    EXPECT_EQ(placeAtEnd, pulled);

    // This also works when the user drags faster than the window manager or the program reacts.
    for (const auto& [isBusy, pause] : {std::pair(false, "sleep 0.2"), {false, ""}, {true, ""}}) {
        // Emptied so that the wait below ends with the place of this drag and not with that of the
        // one before.
        placeAtEnd = {};
        const std::string drag = "xdotool mousemove " + std::to_string(pulled.left + 100) + " " +
                                 std::to_string(pulled.top + 12) + " mousedown 1 mousemove_relative 20 30 " + pause +
                                 " mousemove_relative 10 20 mouseup 1";
        isBusy ? static_cast<void>(Run(drag)) : RunBeside(drag);
        ASSERT_TRUE(Until([] { return !IsRectEmpty(&placeAtEnd); }));
        // The two relative movements add up: 20 + 10 to the right and 30 + 20 down.
        const RECT expected = {pulled.left + 30, pulled.top + 50, pulled.right + 30, pulled.bottom + 50};
        // On a busy machine, the window manager may need longer than the program waits for the place at the end.
        EXPECT_TRUE(UntilPlaced(form, expected)) << isBusy << pause;
        Settle();
        // Looks again once everything has settled, because a late message could move the window
        // back. The result is also where the next drag starts.
        GetWindowRect(form, &pulled);
        EXPECT_EQ(pulled, expected) << isBusy << pause;
    }

    // Here the program changes the state of the window, and the window manager must follow.
    const std::string state = "xprop -name Form _NET_WM_STATE WM_STATE";
    ShowWindow(form, SW_SHOWMAXIMIZED);
    EXPECT_TRUE(Until([&] { return Run(state).find("MAXIMIZED_VERT") != std::string::npos; }));
    ShowWindow(form, SW_MINIMIZE);
    EXPECT_TRUE(Until([&] { return Run(state).find("Iconic") != std::string::npos; }));
    // The window was minimised while maximised, so the first call makes it maximised again and the
    // second gives it its normal size.
    ShowWindow(form, SW_RESTORE);
    ShowWindow(form, SW_RESTORE);
    // No flags are set, so place, size and order change together: 30 + 300 and 40 + 200 give the
    // right and bottom sides checked below.
    SetWindowPos(form, HWND_TOPMOST, 30, 40, 300, 200, 0);
    EXPECT_TRUE(Until([&] { return Run(state).find("ABOVE") != std::string::npos; }));
    Settle();
    EXPECT_TRUE(UntilPlaced(form, {30, 40, 330, 240}));

    // It starts 10 pixels to the right of the 1024 pixels wide screen. The window manager must not
    // list it, as it might move it into view or show it to the user.
    MakeForm(u"Worker", {1034, 0, 1334, 200}); // outside of the screen, where it must not be seen
    Settle();
    EXPECT_EQ(Run("wmctrl -l").find("Worker"), std::string::npos);

    // Asks the window to close, as its close button would, and the program must then destroy it
    // itself.
    Run("wmctrl -c Form");
    EXPECT_TRUE(Until([&] { return !IsWindow(form); }));
}

} // namespace platform::x11_test
