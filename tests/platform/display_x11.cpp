// Windows on a real X server, together with other programs.
#include "clipboard_manager.h"
#include "display_server.h"
#include "dragging.h"
#include "notification_service.h"

#include "platform/controls/button.h"
#include "platform/controls/controls.h"
#include "platform/dialog/tray_icon.h"
#include "platform/display/x11.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/fills.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/code_pages.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/stage.h"
#include "platform/window/guests.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <climits>
#include <fstream>
#include <functional>
#include <future>
#include <random>
#include <span>
#include <sys/resource.h>
#include <thread>

namespace platform {
namespace {

using std::chrono::steady_clock;

int pressed = 0;       // clicks on buttons of a form
int menusAsked = 0;    // menus that were opened by key
std::string heardKeys; // keys that arrived: their numbers, and the characters that they type
RECT placeAtEnd;       // the place after the user's last move of a window

LRESULT FormProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    pressed += message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED;
    menusAsked += message == WM_SYSCOMMAND && wParam == SC_KEYMENU;
    const bool isModifier = wParam >= VK_SHIFT && wParam <= VK_MENU;
    if ((message == WM_KEYDOWN || message == WM_SYSKEYDOWN) && !isModifier)
        heardKeys += (GetKeyState(VK_CONTROL) < 0 ? "Ctrl " : "") + std::to_string(wParam) + " ";
    if (message == WM_SYSCHAR)
        heardKeys += "Alt ";
    if (message == WM_CHAR || message == WM_SYSCHAR)
        heardKeys += Utf8FromWide(std::u16string(1, static_cast<char16_t>(wParam))) + " ";
    if (message == WM_EXITSIZEMOVE)
        GetWindowRect(window, &placeAtEnd);
    return DefWindowProc(window, message, wParam, lParam);
}

class X11 : public ::testing::Test
{
protected:
    explicit X11(const std::vector<std::string>& options = {})
        : mServer("1024x768x24", options)
    {
    }
    void SetUp() override
    {
        if (!mServer.IsRunning())
            GTEST_SKIP() << "no X server can be started here: Xvfb is missing or fails";
        ASSERT_TRUE(UseX11Display(mServer.Name().c_str()));
        menusAsked = 0;
        RegisterControls();
        WNDCLASS form;
        form.lpfnWndProc = FormProcedure;
        form.hbrBackground = COLOR_BTNFACE + 1;
        form.hCursor = LoadCursor(0, IDC_ARROW);
        form.lpszClassName = u"x11 form";
        RegisterClass(&form);
    }
    void TearDown() override
    {
        while (const HWND window = GetWindow(GetDesktopWindow(), GW_CHILD))
            DestroyWindow(window);
        SetDisplay(nullptr);
        ResetSystemValues();
    }

    static HWND MakeForm(const WCHAR* title, const RECT& rect, HWND owner = 0)
    {
        return CreateWindow(u"x11 form", title, WS_OVERLAPPEDWINDOW | WS_VISIBLE, rect.left, rect.top,
                            rect.right - rect.left, rect.bottom - rect.top, owner, 0, 0, nullptr);
    }

    // Handles messages until the condition is true. False after five seconds.
    static bool Until(const std::function<bool()>& isTrue)
    {
        const auto end = steady_clock::now() + std::chrono::seconds(5);
        while (!isTrue()) {
            if (steady_clock::now() > end)
                return false;
            MSG message;
            while (PeekMessage(&message, 0, 0, 0, PM_REMOVE)) {
                TranslateMessage(&message);
                DispatchMessage(&message);
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
    static bool UntilPlaced(HWND window, const RECT& place)
    {
        return Until([&] {
            RECT now;
            return GetWindowRect(window, &now) && now == place;
        });
    }
    // Waits longer than the display waits for answers of a window manager.
    static void Settle()
    {
        const auto end = steady_clock::now() + std::chrono::milliseconds(400);
        Until([&] { return steady_clock::now() > end; });
    }
    static std::string Text(HWND window)
    {
        WCHAR text[200];
        return Utf8FromWide({text, static_cast<size_t>(GetWindowText(window, text, 200))});
    }

    // Runs another program, after the drawing of this one has reached the server.
    std::string Run(const std::string& command) const
    {
        FinishX11Drawing();
        return mServer.Run(command);
    }

    void ScrollWhatTheServerHas() const;

    VirtualServer mServer;
};

// Without shared memory, all pixels are sent over the connection, as to another machine.
class X11WithoutSharedMemory : public X11
{
protected:
    X11WithoutSharedMemory()
        : X11({"-extension", "MIT-SHM"})
    {
    }
};

Picture ReadPng(const std::string& file)
{
    std::ifstream input(file, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(input), {}};
    Picture picture;
    EXPECT_TRUE(DecodePng(std::as_bytes(std::span(bytes)), &picture));
    return picture;
}

TEST_F(X11, ShowsAFormAndTakesTheMouseAndKeys)
{
    const HWND form = MakeForm(u"\u00DCbersicht", {100, 80, 500, 380});
    const HWND field =
        CreateWindow(WC_EDIT, u"", WS_CHILD | WS_VISIBLE | WS_BORDER, 20, 20, 200, 24, form, 1, 0, nullptr);
    CreateWindow(WC_BUTTON, u"Speichern", WS_CHILD | WS_VISIBLE, 20, 60, 100, 28, form, 2, 0, nullptr);
    Settle();
    Run("xdotool mousemove 160 140 click 1");
    ASSERT_TRUE(Until([&] { return GetFocus() == field; }));
    // Characters can be typed with AltGr, or composed of two keys.
    Run("xdotool key adiaeresis shift+x dead_acute e at");
    Until([&] { return Text(field).size() >= 6; });
    EXPECT_EQ(Text(field), "\u00E4X\u00E9@");
    Run("xdotool mousemove 160 180 click 1");
    EXPECT_TRUE(Until([&] { return pressed == 1; }));

    // The X server must show what the program has drawn.
    Settle();
    const std::string folder = ::testing::TempDir() + mServer.Name().substr(1); // other users may run the same test
    EXPECT_TRUE(Until([&] { // on a busy machine the button may not have been redrawn yet
        Run("import -window root -crop 400x300+100+80 +repage png24:'" + folder + "x11_server.png'");
        return WriteWindowPicture(form, {0, 0, 400, 300}, folder + "x11_memory.png") &&
               ReadPng(folder + "x11_server.png").pixels == ReadPng(folder + "x11_memory.png").pixels;
    }));

    // Without anything to do, the program must not wake up.
    const auto effort = [] {
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_nvcsw + usage.ru_utime.tv_usec / 1000 + usage.ru_utime.tv_sec * 1000;
    };
    // Wake-ups and milliseconds of one second; the best of several, since a busy machine adds some. A loop that polls
    // has a hundred and more.
    constexpr long kQuiet = 50;
    long least = LONG_MAX;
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
        {"pl", "keydown 108 key 38 keyup 108", "231 \u0105 "},
        {"cz", "key 10 keydown 37 key 10 keyup 37", "49 + Ctrl 49 "},
        {"fr", "key 24 key 10 key 15", "65 a 49 & 54 - "},
        {"fr -variant oss", "key 77 key 87 key 91 key 77 key 91", "144 97 1 110 . 144 46 "}, // the number pad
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
        Run(std::string("setxkbmap -option '' ") + row.layout);
        Settle();
        heardKeys.clear();
        Run(std::string("xdotool ") + row.keys);
        Until([&] { return heardKeys.size() >= std::string_view(row.heard).size(); });
        EXPECT_EQ(heardKeys, row.heard) << row.layout << ' ' << row.keys;
    }
    EXPECT_EQ(menusAsked, 1) << "by the last letter";
    Run("xdotool key 64");
    EXPECT_TRUE(Until([] { return menusAsked == 2; }));
}

// The X server moves pixels that it already has, while the program draws, other windows cover parts, and a selection
// frame is drawn over them.
void X11::ScrollWhatTheServerHas() const
{
    const HWND form = MakeForm(u"Scrolled", {100, 80, 500, 380});
    const HWND panel = CreateWindow(u"x11 form", u"", WS_CHILD | WS_VISIBLE, 10, 10, 360, 230, form, 1, 0, nullptr);
    const HWND cover =
        CreateWindowEx(WS_EX_NOACTIVATE, u"x11 form", u"", WS_POPUP | WS_VISIBLE, 300, 200, 90, 70, 0, 0, 0, nullptr);
    Settle();
    std::mt19937 random(7);
    const auto upTo = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    const std::string folder = ::testing::TempDir() + mServer.Name().substr(1);
    for (int step = 1; step <= 240; ++step) {
        const POINT corner = {upTo(360), upTo(230)};
        const RECT area = {corner.x, corner.y, corner.x + 10 + upTo(60), corner.y + 10 + upTo(40)};
        const HDC dc = GetDC(panel);
        const HBRUSH brush = CreateSolidBrush(random() & 0xFFFFFF);
        FillRect(dc, &area, brush);
        DeleteObject(brush);
        ReleaseDC(panel, dc);
        if (step % 3)
            UpdateWindow(panel);
        const int way = upTo(41) - 20;
        ScrollWindow(panel, step % 2 ? way : 0, step % 2 ? 0 : way, nullptr, nullptr);
        if (step % 5)
            UpdateWindow(panel);
        if (step % 10 == 0)
            SetWindowPos(cover, 0, 150 + upTo(300), 100 + upTo(200), 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        if (step % 48)
            continue;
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

TEST_F(X11WithoutSharedMemory, ScrollingCopiesPixelsOnTheServer)
{
    ScrollWhatTheServerHas();
}

// The pictures come faster than the X server takes them, and need more than the shared memory.
TEST_F(X11, ShowsTheLastOfManyPictures)
{
    constexpr RECT kSize{0, 0, 1000, 700};
    const HWND form = MakeForm(u"Film", kSize);
    Settle();
    for (int step = 1; step <= 60; ++step) {
        const HDC dc = GetWindowDC(form);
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
    ASSERT_TRUE(Until([&] { return GetForegroundWindow() == other; }));
    Run("xdotool mousemove 150 200 click 1");
    EXPECT_TRUE(Until([&] { return GetForegroundWindow() == form; }));
    EXPECT_EQ(Run("xdotool getwindowfocus getwindowname"), "Form\n");

    // Other programs can resize the window, and the user can drag it.
    Run("xdotool search --name Form windowsize 500 350");
    EXPECT_TRUE(UntilPlaced(form, {100, 80, 600, 430}));
    Run("xdotool mousemove 300 100 mousedown 1 mousemove 310 110 mousemove 340 130 mouseup 1");
    EXPECT_TRUE(UntilPlaced(form, {140, 110, 640, 460}));

    // A minimised window becomes a bar at the edge of the screen.
    ShowWindow(form, SW_MINIMIZE);
    Settle();
    EXPECT_TRUE(IsIconic(form));
    Run("xdotool mousemove 20 760 click 1");
    EXPECT_TRUE(Until([&] { return !IsIconic(form) && GetForegroundWindow() == form; }));
    EXPECT_TRUE(UntilPlaced(form, {140, 110, 640, 460}));
}

TEST_F(X11, FindsItsPlaceAgainWhenItsFrameMovesWithoutAWord)
{
    const HWND frame = MakeForm(u"Frame", {300, 200, 700, 500});
    const HWND form = MakeForm(u"Form", {100, 80, 400, 280});
    Settle();
    Run("xdotool windowreparent $(xdotool search --name Form) $(xdotool search --name Frame) sleep 0.1 "
        "search --name Frame windowmove 320 230 sleep 0.1 mousemove 350 250 mousemove 351 250");
    EXPECT_TRUE(UntilPlaced(form, {320, 230, 620, 430}));
    EXPECT_TRUE(UntilPlaced(frame, {320, 230, 720, 530}));
}

TEST_F(X11, FollowsTheWindowManager)
{
    mServer.StartManager();
    if (!Until([&] { return Run("wmctrl -l && echo ready") == "ready\n"; }))
        GTEST_SKIP() << "openbox or wmctrl is missing";
    Settle(); // the window manager misses windows that appear while it starts
    const HWND form = MakeForm(u"Form", {100, 80, 500, 380});
    ASSERT_TRUE(Until([&] { return Run("wmctrl -l").find("Form") != std::string::npos; }));
    Settle();
    EXPECT_TRUE(UntilPlaced(form, {100, 80, 500, 380})) << "there is no frame around the window's own";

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
            return IsIconic(form) == step.minimised && (step.minimised || IsZoomed(form) == step.maximised);
        })) << step.command;
        EXPECT_TRUE(UntilPlaced(form, step.place)) << step.command;
    }

    // When the user drags a maximised window by its title, it gets its normal size and follows the mouse, which stays
    // over the same part of the title.
    ShowWindow(form, SW_SHOWMAXIMIZED);
    ASSERT_TRUE(UntilPlaced(form, {0, 0, 1024, 768}));
    Settle();
    Run("xdotool mousemove 512 15 mousedown 1 sleep 0.1 mousemove 512 40 sleep 0.3 mousemove 400 100 sleep 0.1 "
        "mousemove 412 115 sleep 0.1 mouseup 1");
    EXPECT_TRUE(Until([&] { return !IsZoomed(form); }));
    Settle();
    RECT pulled;
    GetWindowRect(form, &pulled);
    EXPECT_EQ(pulled.right - pulled.left, 500);
    EXPECT_NEAR(pulled.left, 162, 10);
    EXPECT_NEAR(pulled.top, 100, 30);
    EXPECT_EQ(placeAtEnd, pulled);

    // This also works when the user drags faster than the window manager reacts.
    for (const char* const pause : {"", "sleep 0.2"}) {
        placeAtEnd = {};
        Run(std::string("xdotool mousemove 300 ") + std::to_string(pulled.top + 12) +
            " mousedown 1 mousemove 320 300 " + pause + " mousemove 330 310 mouseup 1");
        ASSERT_TRUE(Until([] { return !IsRectEmpty(&placeAtEnd); }));
        const RECT expected = {pulled.left + 30, 298, pulled.right + 30, 298 + pulled.bottom - pulled.top};
        EXPECT_EQ(placeAtEnd, expected) << pause;
        Settle();
        GetWindowRect(form, &pulled);
        EXPECT_EQ(pulled, expected) << pause;
    }

    // Here the program changes the state of the window, and the window manager must follow.
    const std::string state = "xprop -name Form _NET_WM_STATE WM_STATE";
    ShowWindow(form, SW_SHOWMAXIMIZED);
    EXPECT_TRUE(Until([&] { return Run(state).find("MAXIMIZED_VERT") != std::string::npos; }));
    ShowWindow(form, SW_MINIMIZE);
    EXPECT_TRUE(Until([&] { return Run(state).find("Iconic") != std::string::npos; }));
    ShowWindow(form, SW_RESTORE);
    ShowWindow(form, SW_RESTORE);
    SetWindowPos(form, HWND_TOPMOST, 30, 40, 300, 200, 0);
    EXPECT_TRUE(Until([&] { return Run(state).find("ABOVE") != std::string::npos; }));
    Settle();
    EXPECT_TRUE(UntilPlaced(form, {30, 40, 330, 240}));

    MakeForm(u"Worker", {1034, 0, 1334, 200}); // outside of the screen, where it must not be seen
    Settle();
    EXPECT_EQ(Run("wmctrl -l").find("Worker"), std::string::npos);

    Run("wmctrl -c Form");
    EXPECT_TRUE(Until([&] { return !IsWindow(form); }));
}

TEST_F(X11, KeepsFocusAndOrderWhenAnotherProgramActivatesWindows)
{
    mServer.StartManager();
    if (!Until([&] { return Run("wmctrl -l && echo ready") == "ready\n"; }))
        GTEST_SKIP() << "openbox or wmctrl is missing";
    Settle();
    const HWND one = MakeForm(u"One", {50, 50, 450, 350});
    const HWND two = MakeForm(u"Two", {100, 100, 500, 400});
    const HWND topmost = MakeForm(u"Topmost", {300, 80, 600, 200});
    SetWindowPos(topmost, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    Settle();
    const std::string folder = ::testing::TempDir() + mServer.Name().substr(1); // other users may run the same test
    const struct
    {
        const char* what;
        std::function<void()> action;
        HWND active;
    } cases[] = {
        {"the manager activates", [&] { Run("wmctrl -a One"); }, one},
        {"the user changes windows with the keyboard",
         [&] { Run("xdotool keydown alt sleep 0.3 key Tab sleep 0.3 keyup alt"); }, topmost},
        {"the user moves a window with Alt",
         [&] { Run("xdotool mousemove 300 300 keydown alt mousedown 1 mousemove 310 310 mouseup 1 keyup alt"); }, one},
        {"the program activates twice", [&] { SetActiveWindow(two), SetActiveWindow(one); }, one},
        {"the program minimises", [&] { ShowWindow(one, SW_SHOWMINIMIZED); }, two},
        {"the manager restores", [&] { Run("wmctrl -a One"); }, one},
        {"to the front once",
         [&] {
             SetWindowPos(two, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
             SetWindowPos(two, HWND_NOTOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
         },
         one},
        {"the manager minimises", [&] { Run("xdotool search --name '^One$' windowminimize"); }, two},
        {"a new window loses to an old one",
         [&] {
             MakeForm(u"New", {20, 20, 320, 220}), SetActiveWindow(topmost), SetActiveWindow(two);
         },
         two},
    };
    for (const auto& [what, action, active] : cases) {
        action();
        Settle();
        // On a busy machine the window manager takes longer.
        Until([active = active] { return GetForegroundWindow() == active && GetFocus() == active; });
        EXPECT_EQ(GetForegroundWindow(), active) << what;
        EXPECT_EQ(GetFocus(), active) << what;
        EXPECT_TRUE(GetAsyncKeyState(VK_MENU) >= 0 && !menusAsked) << what;
        Run("import -window root png24:'" + folder + "x11_server.png'");
        WriteScreenPicture({0, 0, 1024, 768}, folder + "x11_memory.png");
        EXPECT_TRUE(ReadPng(folder + "x11_server.png").pixels == ReadPng(folder + "x11_memory.png").pixels) << what;
    }

    // With a focus that follows the mouse, windows stay where they are.
    const std::string order = Run("xprop -root _NET_CLIENT_LIST_STACKING");
    Run("xdotool search --name '^New$' windowfocus");
    EXPECT_TRUE(Until([&] { return Text(GetForegroundWindow()) == "New"; }));
    Settle();
    EXPECT_EQ(Run("xprop -root _NET_CLIENT_LIST_STACKING"), order);
}

// A form must not come to the front while the user works in another program. Otherwise it would get the keys that are
// meant for that program.
TEST_F(X11, TakesNoKeysFromOtherPrograms)
{
    mServer.StartManager();
    if (!Until([&] { return Run("wmctrl -l && echo ready") == "ready\n"; }))
        GTEST_SKIP() << "openbox or wmctrl is missing";
    const HWND form = MakeForm(u"Form", {300, 300, 500, 400});
    Settle();
    ASSERT_NE(GetForegroundWindow(), 0u);
    Run("xmessage Other >/dev/null 2>&1 & xdotool search --sync --onlyvisible --class xmessage windowactivate --sync");
    ASSERT_TRUE(Until([] { return GetForegroundWindow() == 0; }));
    const HWND closed = MakeForm(u"Closed", {310, 310, 450, 380});
    HWND question = 0;
    for (const auto& appear : {std::function([&] { SetForegroundWindow(form); }),
                               std::function([&] { DestroyWindow(closed); }), std::function([&] {
                                   question = MakeForm(u"Question", {310, 310, 450, 380});
                               }),
                               std::function([&] { SetForegroundWindow(question); })}) {
        appear();
        Settle();
        EXPECT_EQ(Run("xdotool getactivewindow getwindowname"), "xmessage\n");
        EXPECT_EQ(GetForegroundWindow(), 0u);
    }
    const auto wantsAttention = [&] {
        return Run("xprop -name Question WM_HINTS").find("urgency") != std::string::npos;
    };
    EXPECT_TRUE(wantsAttention());
    Run("wmctrl -a Question");
    EXPECT_TRUE(Until([=] { return GetForegroundWindow() == question; }));
    EXPECT_FALSE(wantsAttention());

    // Nobody types into the desktop itself.
    Run("xdotool search --class xmessage windowactivate --sync");
    ASSERT_TRUE(Until([] { return GetForegroundWindow() == 0; }));
    Run("xprop -id $(xdotool getactivewindow) -f _NET_WM_WINDOW_TYPE 32a "
        "-set _NET_WM_WINDOW_TYPE _NET_WM_WINDOW_TYPE_DESKTOP");
    SetForegroundWindow(question);
    EXPECT_TRUE(Until([=] { return GetForegroundWindow() == question; }));
    Run("xdotool search --class xmessage windowkill");

    // When all windows are minimised, nobody types anywhere.
    for (const HWND window : {question, form})
        ShowWindow(window, SW_SHOWMINIMIZED);
    ASSERT_TRUE(Until([] { return GetForegroundWindow() == 0; }));
    const HWND answer = MakeForm(u"Answer", {310, 310, 450, 380});
    SetForegroundWindow(answer);
    EXPECT_TRUE(Until([=] { return GetForegroundWindow() == answer; }));
}

TEST_F(X11, ShowsIconsAndMessagesOnTheDesktop)
{
    static std::vector<LPARAM> heard; // what the desktop told of the icon
    heard.clear();
    const HWND form = MakeForm(u"Form", {300, 300, 500, 400});
    constexpr UINT kTold = WM_USER + 1;
    SetWindowLongPtr(
        form, GWL_WNDPROC,
        reinterpret_cast<LONG_PTR>(+[](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
            if (message == kTold)
                heard.push_back(lParam);
            return DefWindowProc(window, message, wParam, lParam);
        }));
    NOTIFYICONDATA icon;
    icon.hWnd = form;
    icon.uFlags = NIF_MESSAGE | NIF_ICON | NIF_INFO;
    icon.uCallbackMessage = kTold;
    icon.hIcon = LoadIcon(0, IDI_INFORMATION);
    std::ranges::copy(u"Mail", icon.szInfoTitle);
    std::ranges::copy(u"3 < 4", icon.szInfo);
    setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);
    EXPECT_TRUE(Shell_NotifyIcon(NIM_ADD, &icon));
    EXPECT_TRUE(Until([] { return heard == std::vector<LPARAM>{NIN_BALLOONHIDE}; })) << "nobody shows it";
    heard.clear();
    NotificationService service(mServer);
    EXPECT_TRUE(Shell_NotifyIcon(NIM_MODIFY, &icon));
    EXPECT_TRUE(Until([&] { return service.Shown() == "Mail: 3 &lt; 4"; }));
    EXPECT_TRUE(Until([&] {
        // The program may not know the number yet.
        service.Tell("ActionInvoked", g_variant_new("(us)", service.kFirstNumber, "default"));
        return heard == std::vector<LPARAM>{NIN_BALLOONUSERCLICK};
    }));

    // The notification area appears later than the icon.
    heard.clear();
    Run("trayer --edge top --align left --widthtype request --height 24 >/dev/null 2>&1 &");
    if (!Until([&] { return Run("xdotool search --onlyvisible --class trayer") != ""; }))
        GTEST_SKIP() << "trayer is missing";
    Settle();
    Run("xdotool mousemove 12 12 click 3");
    EXPECT_TRUE(Until([] { return heard == std::vector<LPARAM>{WM_RBUTTONDOWN, WM_RBUTTONUP}; }));

    service.BeSilent();
    const auto start = steady_clock::now();
    EXPECT_TRUE(Shell_NotifyIcon(NIM_MODIFY, &icon));
    EXPECT_LT(steady_clock::now() - start, std::chrono::seconds(1)) << "the user need not wait for an answer";
}

TEST_F(X11, SharesTheClipboardWithOtherPrograms)
{
    SetClipboardText(u"Gr\u00FC\u00DFe \u20AC\r\n\r\n");
    EXPECT_EQ(Run("timeout 5 xclip -o -selection clipboard"), "Gr\u00FC\u00DFe \u20AC\n\n");
    EXPECT_EQ(Run("timeout 5 xclip -o -selection clipboard -t STRING"), "Gr\xFC\xDF"
                                                                        "e ?\n\n");

    // The text is too large for one X message, in both directions.
    std::u16string large(300'000, u'\u00E4');
    SetClipboardText(large);
    EXPECT_EQ(Run("timeout 5 xclip -o -selection clipboard"), Utf8FromWide(large));
    Run("(printf '\u00F6 und '; seq 100000) | xclip -i -selection clipboard >/dev/null 2>&1");
    std::u16string text;
    EXPECT_TRUE(Until([&] { return GetClipboardText(text) && text.size() == 6 + 588'895 + 100'000; }));
    EXPECT_EQ(text.substr(0, 9), u"\u00F6 und 1\r\n");

    Run("printf neu | xclip -i -selection clipboard >/dev/null 2>&1");
    EXPECT_TRUE(Until([&] { return GetClipboardText(text) && text == u"neu"; }));

    // A picture is copied and pasted unchanged: a header, then blue and red over white and black.
    std::vector<uint32_t> bitmap = {40, 2, 2, 1 | 32 << 16, 0, 16, 0, 0, 0, 0, 0x0000FF, 0xFF0000, 0xFFFFFF, 0};
    const auto content = [] {
        const HANDLE data = GetClipboardData(CF_DIB);
        const auto* words = static_cast<const uint32_t*>(GlobalLock(data));
        return std::vector<uint32_t>(words, words + GlobalSize(data) / 4);
    };
    SetClipboard({{CF_DIB, GlobalFromBytes(std::as_bytes(std::span(bitmap))), {}}});
    const std::string file = ::testing::TempDir() + "x11_copied.png";
    Run("timeout 5 xclip -o -selection clipboard -t image/png >'" + file + "'");
    EXPECT_EQ(ReadPng(file).pixels, (std::vector<uint32_t>{0xFFFFFFFF, 0xFF000000, 0xFF0000FF, 0xFFFF0000}));
    SetClipboardText(u"in between");
    Run("xclip -i -selection clipboard -t image/png '" + file + "' >/dev/null 2>&1");
    EXPECT_TRUE(Until([&] { return ClipboardFormats() == std::vector<UINT>{CF_DIB} && content() == bitmap; }));

    // Formatted texts as browsers offer them, and files as file managers offer them.
    Run("printf '<b>fett</b>' | xclip -i -selection clipboard -t text/html >/dev/null 2>&1");
    const UINT html = RegisterClipboardFormat(u"HTML Format");
    EXPECT_TRUE(Until([&] { return ClipboardFormats() == std::vector<UINT>{html}; }));
    const std::string page(static_cast<const char*>(GlobalLock(GetClipboardData(html))));
    EXPECT_EQ(page.substr(page.size() - 11), "<b>fett</b>");
    SetClipboard({{html, GlobalFromBytes(std::as_bytes(std::span(page))), {}}});
    EXPECT_EQ(Run("timeout 5 xclip -o -selection clipboard -t text/html"), "<b>fett</b>");
    Run("printf 'file:///tmp/a%%20b.txt\\r\\nfile://elsewhere/tmp/c\\r\\nfile://'$(uname -n)'/%%C3%%B6\\r\\n' | "
        "xclip -i -selection clipboard -t text/uri-list >/dev/null 2>&1");
    EXPECT_TRUE(Until([&] { return ClipboardFormats() == std::vector<UINT>{CF_HDROP}; }));
    EXPECT_EQ(FilesFromGlobal(GetClipboardData(CF_HDROP)),
              (std::vector<std::u16string>{u"C:\\tmp\\a b.txt", u"C:\\\u00F6"}));
}

TEST_F(X11, LeavesTheClipboardToTheDesktop)
{
    SetClipboardText(u"Gr\u00FC\u00DFe");
    LeaveX11Clipboard(); // nobody takes it
    std::promise<void> ready;
    std::future<std::string> taken =
        std::async(std::launch::async, [&] { return TakeClipboardOver(mServer.Name(), [&] { ready.set_value(); }); });
    ready.get_future().wait();
    LeaveX11Clipboard();
    EXPECT_EQ(taken.get(), "Gr\u00FC\u00DFe");
}

TEST_F(X11, SharesMarkedText)
{
    RegisterControls();
    const HWND field =
        CreateWindow(WC_EDIT, u"Gr\u00FC\u00DFe", WS_POPUP | WS_VISIBLE, 0, 0, 200, 30, 0, 0, 0, nullptr);
    SetClipboardText(u"copied");
    SendMessage(field, WM_CHAR, 'A' - 64, 0);
    EXPECT_EQ(Run("timeout 5 xclip -o -selection primary"), "Gr\u00FC\u00DFe");
    EXPECT_EQ(Run("timeout 5 xclip -o -selection clipboard"), "copied");
    Run("printf 'viele ' | xclip -i -selection primary >/dev/null 2>&1");
    EXPECT_TRUE(Until([&] {
        SetWindowText(field, u"Gr\u00FC\u00DFe");
        SendMessage(field, WM_MBUTTONDOWN, 0, 0);
        return WindowText(field) == u"viele Gr\u00FC\u00DFe";
    }));
    DestroyWindow(field);
}

TEST_F(X11, DragsToAndFromOtherPrograms)
{
    TextGiver giver;
    giver.CreateEx(0, nullptr, u"giver", WS_POPUP | WS_VISIBLE, {0, 0, 100, 100}, nullptr, 0);
    TextTaker taker;
    taker.CreateEx(0, nullptr, u"taker", WS_POPUP | WS_VISIBLE, {300, 0, 500, 100}, nullptr, 0);
    taker.Open();
    Settle();
    // Between the windows, the drag leaves the program. It comes back like a drag from another program.
    std::thread user([&] {
        Run("xdotool mousemove 50 50 mousedown 1 sleep 0.1 mousemove 80 50 sleep 0.1 mousemove 200 50 sleep 0.2 "
            "mousemove 400 50 sleep 0.2 mousemove 401 51 sleep 0.2 mouseup 1");
    });
    EXPECT_TRUE(Until([&] { return giver.result != 99; }));
    user.join();
    EXPECT_EQ(taker.log, "enter drop Gr\u00FC\u00DFe");
    EXPECT_EQ(giver.result, DROPEFFECT_COPY);
}

// A window of a helper program in a form moves and hides together with the form's part.
TEST_F(X11, GuestsMoveAndHideWithTheirWindows)
{
    const HWND form = MakeForm(u"First", {100, 100, 400, 300});
    const HWND other = MakeForm(u"Second", {500, 100, 800, 300});
    const HWND part = CreateWindow(u"x11 form", u"", WS_CHILD | WS_VISIBLE, 20, 30, 120, 80, form, 0, 0, nullptr);
    std::atomic<unsigned long> place{0};
    AddGuest(part, [&](unsigned long number) { place = number; });
    ASSERT_TRUE(Until([&] { return place != 0; }));
    const auto isAt = [&](const char* state) {
        RECT area;
        GetClientRect(part, &area);
        MapWindowPoints(part, 0, reinterpret_cast<POINT*>(&area), 2);
        const std::string report = Run("xwininfo -id " + std::to_string(place));
        const auto says = [&](const std::string& text) { return report.find(text + "\n") != report.npos; };
        return says("Absolute upper-left X:  " + std::to_string(area.left)) &&
               says("Absolute upper-left Y:  " + std::to_string(area.top)) &&
               says("Width: " + std::to_string(area.right - area.left)) && says(std::string("Map State: ") + state);
    };
    EXPECT_TRUE(Until([&] { return isAt("IsViewable"); }));
    MoveWindow(part, 50, 60, 200, 90, TRUE);
    EXPECT_TRUE(Until([&] { return isAt("IsViewable"); }));
    ShowWindow(part, SW_HIDE);
    EXPECT_TRUE(Until([&] { return isAt("IsUnMapped"); }));
    SetParent(part, other);
    ShowWindow(part, SW_SHOW);
    EXPECT_TRUE(Until([&] { return isAt("IsViewable"); }));
    SetParent(other, form); // the parent changes between two checks of the screen
    SetParent(other, 0);
    EXPECT_TRUE(Until([&] { return isAt("IsViewable"); }));
    RemoveGuest(part);
    EXPECT_TRUE(Until([&] { return !isAt("IsViewable"); }));
}

// The server gives keys to the window under the mouse if that lies in the one with the focus.
TEST_F(X11, AGuestUnderTheMouseGetsNoKeysOfTheForm)
{
    const HWND form = MakeForm(u"First", {100, 100, 400, 300});
    const HWND part = CreateWindow(u"x11 form", u"", WS_CHILD | WS_VISIBLE, 20, 30, 120, 80, form, 0, 0, nullptr);
    Run("xdotool mousemove 180 190");
    std::atomic<unsigned long> place{0};
    AddGuest(part, [&](unsigned long number) { place = number; });
    ASSERT_TRUE(Until([&] { return place != 0; }));
    Run("xev -id " + std::to_string(place) + " -event keyboard > /dev/null 2>&1 & sleep 0.3");
    Settle();
    heardKeys.clear();
    Run("xdotool key a");
    EXPECT_TRUE(Until([&] { return heardKeys == "65 a "; })) << heardKeys;
}

} // namespace
} // namespace platform
