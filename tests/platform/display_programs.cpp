// Windows on a real X server beside those of other programs: focus, keys, icons, the clipboard, drags and guests.

#include "attachment_giver.h"
#include "clipboard_manager.h"
#include "display_form.h"
#include "dragging.h"
#include "notification_service.h"

#include "platform/dialog/tray_icon.h"
#include "platform/display/other_windows.h"
#include "platform/exchange/clipboard.h"
#include "platform/window/guests.h"

#include <atomic>
#include <filesystem>
#include <future>

namespace platform::x11_test {

// Other programs, the user and the program itself take turns in activating windows. After each
// step, both sides must agree on the active window, the keys and the picture.
TEST_F(X11, KeepsFocusAndOrderWhenAnotherProgramActivatesWindows)
{
    if (!StartWithManager())
        GTEST_SKIP() << "openbox or wmctrl is missing";
    const HWND one = MakeForm(u"One", {50, 50, 450, 350});
    const HWND two = MakeForm(u"Two", {100, 100, 500, 400});
    const HWND topmost = MakeForm(u"Topmost", {300, 80, 600, 200});
    // With SWP_NOMOVE and SWP_NOSIZE the zeros do not count, and the call changes just the order.
    SetWindowPos(topmost, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    Settle();
    // The server's name begins with a colon, which is left out: ":5" gives files that start with
    // "5".
    const std::string folder = ::testing::TempDir() + mServer.Name().substr(1); // other users may run the same test
    // Each case begins with the windows as the former one left them, so the order matters.
    // Minimising "One", for example, leads to "Two" because that was active just before.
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
             // Topmost for a moment and then normal again lifts the window above the other normal
             // ones. SWP_NOACTIVATE keeps the focus where it was.
             SetWindowPos(two, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
             SetWindowPos(two, HWND_NOTOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
         },
         one},
        {"the manager minimises", [&] { Run("xdotool search --name '^One$' windowminimize"); }, two},
        {"a new window loses to an old one",
         [&] {
             // The requests follow each other without a pause, so answers to the earlier ones
             // arrive late. The last request must win.
             MakeForm(u"New", {20, 20, 320, 220}), SetActiveWindow(topmost), SetActiveWindow(two);
         },
         two},
    };
    for (const auto& [what, action, active] : cases) {
        action();
        // The right window may be active at once and lose that again by a late answer. So the test
        // waits first, and then looks for the expected state.
        Settle();
        // On a busy machine the window manager takes longer.
        Until([active = active] { return GetForegroundWindow() == active && GetFocus() == active; });
        EXPECT_EQ(GetForegroundWindow(), active) << what;
        EXPECT_EQ(GetFocus(), active) << what;
        // Alt must not seem to be held after the window manager has used it, nor may its release
        // have opened a menu.
        EXPECT_TRUE(GetAsyncKeyState(VK_MENU) >= 0 && !menusAsked) << what;
        // The picture on the server is compared with the one in memory, pixel by pixel. It is
        // tried repeatedly, as windows may still be drawing.
        EXPECT_TRUE(Until([&] {
            Run("import -window root png24:'" + folder + "x11_server.png'");
            WriteScreenPicture({0, 0, 1024, 768}, folder + "x11_memory.png");
            return ReadPng(folder + "x11_server.png").pixels == ReadPng(folder + "x11_memory.png").pixels;
        })) << what;
    }

    // With a focus that follows the mouse, windows stay where they are.
    const std::string order = Run("xprop -root _NET_CLIENT_LIST_STACKING");
    // This gives the focus without raising the window, as a window manager does when the focus
    // follows the mouse.
    Run("xdotool search --name '^New$' windowfocus");
    EXPECT_TRUE(Until([&] { return Text(GetForegroundWindow()) == "New"; }));
    Settle();
    EXPECT_EQ(Run("xprop -root _NET_CLIENT_LIST_STACKING"), order);
}

// A form must not come to the front while the user works in another program. Otherwise it would get the keys that are
// meant for that program.
TEST_F(X11, TakesNoKeysFromOtherPrograms)
{
    if (!StartWithManager())
        GTEST_SKIP() << "openbox or wmctrl is missing";
    const HWND form = MakeForm(u"Form", {300, 300, 500, 400});
    Settle();
    ASSERT_NE(GetForegroundWindow(), 0u);
    // The background program needs time to open its window. With --sync, xdotool waits until that
    // is visible, and then until it is active.
    Run("xmessage Other >/dev/null 2>&1 & xdotool search --sync --onlyvisible --class xmessage windowactivate --sync");
    ASSERT_TRUE(Until([] { return GetForegroundWindow() == 0; }));
    const HWND closed = MakeForm(u"Closed", {310, 310, 450, 380});
    HWND question = 0;
    // The third action makes the window that the fourth one activates, so they must stay in this
    // order. Destroying a window counts too, because that normally activates another one of the
    // program.
    for (const auto& appear : {std::function([&] { SetForegroundWindow(form); }),
                               std::function([&] { DestroyWindow(closed); }), std::function([&] {
                                   question = MakeForm(u"Question", {310, 310, 450, 380});
                               }),
                               std::function([&] { SetForegroundWindow(question); })}) {
        appear();
        Settle();
        // The window manager is asked as well as the program, as either could be wrong about the
        // focus alone.
        EXPECT_EQ(Run("xdotool getactivewindow getwindowname"), "xmessage\n");
        EXPECT_EQ(GetForegroundWindow(), 0u);
    }
    const auto wantsAttention = [&] {
        // A window that may not come to the front asks for attention with the urgency hint, which
        // must go once the user has come.
        return Run("xprop -name Question WM_HINTS").find("urgency") != std::string::npos;
    };
    EXPECT_TRUE(wantsAttention());
    Run("wmctrl -a Question");
    EXPECT_TRUE(Until([=] { return GetForegroundWindow() == question; }));
    EXPECT_FALSE(wantsAttention());

    // Keys that the user holds when he leaves come up elsewhere.
    Run("xdotool keydown shift sleep 0.1 search --class xmessage windowactivate --sync keyup shift");
    ASSERT_TRUE(Until([] { return GetForegroundWindow() == 0; }));
    EXPECT_GE(GetAsyncKeyState(VK_SHIFT), 0);

    // Nobody types into the desktop itself.
    Run("xprop -id $(xdotool getactivewindow) -f _NET_WM_WINDOW_TYPE 32a "
        "-set _NET_WM_WINDOW_TYPE _NET_WM_WINDOW_TYPE_DESKTOP");
    SetForegroundWindow(question);
    EXPECT_TRUE(Until([=] { return GetForegroundWindow() == question; }));
    Run("xdotool search --class xmessage windowkill");

    // When all windows are minimised, nobody types anywhere.
    for (const HWND window : {question, form})
        ShowWindow(window, SW_SHOWMINIMIZED);
    // The other program is gone and these windows are minimised, so no one can lose keys to the
    // new window.
    ASSERT_TRUE(Until([] { return GetForegroundWindow() == 0; }));
    const HWND answer = MakeForm(u"Answer", {310, 310, 450, 380});
    SetForegroundWindow(answer);
    EXPECT_TRUE(Until([=] { return GetForegroundWindow() == answer; }));
}

// The program's own windows play the part of another program's, since the search goes through the
// window manager.
TEST_F(X11, FindsAndClosesWindowsByWordsInTheirTitles)
{
    if (!StartWithManager())
        GTEST_SKIP() << "openbox or wmctrl is missing";
    const HWND letter = MakeForm(u"letter.odt - Writer", {100, 100, 300, 200});
    const HWND other = MakeForm(u"order.odt - Writer", {100, 100, 300, 200});
    // The search needs both windows in the manager's list, and they get there some time after they
    // are made.
    ASSERT_TRUE(Until([&] { return Run("wmctrl -l").find("order") != std::string::npos; }));
    // The functions below are given no server, so the environment names it.
    setenv("DISPLAY", mServer.Name().c_str(), 1);
    EXPECT_EQ(FindOtherWindows("letter.odt"), std::vector<int>{getpid()});
    // The result has an entry for each window and not for each process: both belong to this one.
    EXPECT_EQ(FindOtherWindows(".odt").size(), 2u);
    EXPECT_EQ(CloseOtherWindows("letter.odt"), 1);
    // The request to close arrives as a message, which Until handles.
    EXPECT_TRUE(Until([=] { return !IsWindow(letter); }));
    EXPECT_TRUE(IsWindow(other));
    EXPECT_TRUE(Until([] { return CloseOtherWindows("letter.odt") == 0; })) << "once the manager knows that it is gone";
    unsetenv("DISPLAY");
}

// One icon goes through its whole life: messages without and with a service, clicks, tips, a new
// picture, and a panel that comes late and starts again.
TEST_F(X11, ShowsIconsAndMessagesOnTheDesktop)
{
    // Static, because the window procedure below becomes a plain function pointer and so cannot
    // capture anything.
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
    // The literal is copied with its final zero, which ends the text in the fixed array.
    std::ranges::copy(u"Mail", icon.szInfoTitle);
    std::ranges::copy(u"3 < 4", icon.szInfo);
    // No bus can be reached at this address. The program must then hear at once that the message
    // is gone, or it would wait for it.
    setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);
    EXPECT_TRUE(Shell_NotifyIcon(NIM_ADD, &icon));
    EXPECT_TRUE(Until([] { return heard == std::vector<LPARAM>{NIN_BALLOONHIDE}; })) << "nobody shows it";
    heard.clear();
    NotificationService service(mServer);
    EXPECT_TRUE(Shell_NotifyIcon(NIM_MODIFY, &icon));
    // This service reads tags, so the "<" must be escaped for it.
    EXPECT_TRUE(Until([&] { return service.Shown() == "Mail: 3 &lt; 4 with 32 x 32 pixels"; }));
    EXPECT_TRUE(Until([&] {
        // The program may not know the number yet.
        service.Tell("ActionInvoked", g_variant_new("(us)", service.kFirstNumber, "default"));
        return heard == std::vector<LPARAM>{NIN_BALLOONUSERCLICK};
    }));
    guint32 number = service.kFirstNumber;
    // The service counts its messages, so each new one has the next number. Reason 1 means that
    // the time was over, and reason 2 that the user closed it.
    for (const auto& [reason, told] : {std::pair(1, NIN_BALLOONTIMEOUT), {2, NIN_BALLOONHIDE}}) {
        heard.clear();
        EXPECT_TRUE(Shell_NotifyIcon(NIM_MODIFY, &icon));
        ++number;
        EXPECT_TRUE(Until([&] {
            service.Tell("NotificationClosed", g_variant_new("(uu)", number, reason));
            return heard == std::vector<LPARAM>{told};
        })) << reason;
    }

    // A new tip does not show the old message again.
    const std::string shown = service.Shown();
    // The flags say which fields count. The old message is still in szInfo, but without NIF_INFO
    // it must not be shown.
    icon.uFlags = NIF_TIP;
    EXPECT_TRUE(Shell_NotifyIcon(NIM_MODIFY, &icon));
    // That nothing appears cannot be awaited, so some time has to pass before the comparison.
    Settle();
    EXPECT_EQ(service.Shown(), shown);
    icon.uFlags = NIF_INFO;

    // The notification area appears later than the icon.
    heard.clear();
    // The shell prints the process number of the panel, with which it is stopped later.
    const auto startPanel = [&](const char* height) {
        return Run(std::string("trayer --edge top --align left --widthtype request --height ") + height +
                   " >/dev/null 2>&1 & echo $!");
    };
    const std::string panel = startPanel("24");
    if (!Until([&] { return Run("xdotool search --onlyvisible --class trayer") != ""; }))
        GTEST_SKIP() << "trayer is missing";
    Settle();
    // The panel starts in the upper left corner with a height of 24, so this is the middle of the
    // icon.
    Run("xdotool mousemove 12 12 click 3");
    EXPECT_TRUE(Until([] { return heard == std::vector<LPARAM>{WM_RBUTTONDOWN, WM_RBUTTONUP}; }));

    // The service no longer answers. A call that waited for it would block the program's windows.
    service.BeSilent();
    const auto start = steady_clock::now();
    EXPECT_TRUE(Shell_NotifyIcon(NIM_MODIFY, &icon));
    EXPECT_LT(steady_clock::now() - start, std::chrono::seconds(1)) << "the user need not wait for an answer";

    // A tip appears below the mouse, until he clicks. The icon may change, and go.
    const auto look = [&](const char* area) {
        // A sum over the raw pixels is enough to tell whether an area has changed or is as before.
        return Run(std::string("import -window root -crop ") + area + " rgb:- | md5sum");
    };
    constexpr int kFew = 4; // the smooth edges of letters and icons have more colours
    const auto countColours = [&](const char* area) {
        return std::stoi(Run(std::string("import -window root -crop ") + area + " png:- | identify -format %k -"));
    };
    // Width, height and then the place. The tip is looked for to the right of and below the mouse
    // at 12, 12.
    constexpr char kBelow[] = "60x10+14+40", kIcon[] = "24x24+0+0";
    const std::string nothing = look(kBelow);
    icon.uFlags = NIF_TIP;
    std::ranges::copy(u"Two new mails", icon.szTip);
    EXPECT_TRUE(Shell_NotifyIcon(NIM_MODIFY, &icon));
    // The mouse leaves the icon and enters it again, as a tip belongs to a mouse that arrives.
    Run("xdotool mousemove 300 200 sleep 0.1 mousemove 12 12");
    EXPECT_TRUE(Until([&] { return countColours(kBelow) > kFew; }));
    Run("xdotool click 1");
    EXPECT_TRUE(Until([&] { return look(kBelow) == nothing; }));
    const std::string former = look(kIcon);
    icon.uFlags = NIF_ICON;
    icon.hIcon = LoadIcon(0, IDI_ERROR);
    EXPECT_TRUE(Shell_NotifyIcon(NIM_MODIFY, &icon));
    EXPECT_TRUE(Until([&] { return look(kIcon) != former; }));
    const std::string latest = look(kIcon);
    // After it is removed and added again, the icon must look exactly as before, with the new
    // picture.
    EXPECT_TRUE(Shell_NotifyIcon(NIM_DELETE, &icon));
    EXPECT_TRUE(Until([&] { return look(kIcon) != latest; }));
    EXPECT_TRUE(Shell_NotifyIcon(NIM_ADD, &icon));
    EXPECT_TRUE(Until([&] { return look(kIcon) == latest; }));

    // The icon comes back when the desktop starts its panel again, in another size, and the program hears of the mouse
    // in its own windows.
    Run("kill " + panel);
    EXPECT_TRUE(Until([&] { return look(kIcon) != latest; }));
    Run("xmessage Other >/dev/null 2>&1 & xdotool search --sync --onlyvisible --class xmessage windowmove 600 500");
    startPanel("40"); // its window has another number than before
    // Columns 28 to 35 lie outside an icon of 24 pixels. Many colours there show that the icon has
    // grown with the panel.
    EXPECT_TRUE(Until([&] { return countColours("8x30+28+5") > kFew; }));
    // A point in the form, far from the panel and from xmessage, which was moved away.
    Run("xdotool mousemove 400 350 mousedown 1");
    EXPECT_TRUE(Until([] { return GetAsyncKeyState(VK_LBUTTON) < 0; }));
    Run("xdotool mouseup 1");
}

// Texts, pictures, formatted texts and files go through xclip in both directions, with the
// conversions between the formats of Windows and of X.
TEST_F(X11, SharesTheClipboardWithOtherPrograms)
{
    // Line ends become single line feeds on the way out and pairs again on the way in.
    SetClipboardText(u"Gr\u00FC\u00DFe \u20AC\r\n\r\n");
    EXPECT_EQ(Run("timeout 5 xclip -o -selection clipboard"), "Gr\u00FC\u00DFe \u20AC\n\n");
    // STRING is Latin-1, which has no euro sign, so a question mark takes its place. The literal
    // is split because the "e" would otherwise belong to the hexadecimal number before it.
    EXPECT_EQ(Run("timeout 5 xclip -o -selection clipboard -t STRING"), "Gr\xFC\xDF"
                                                                        "e ?\n\n");

    // A text must not be offered as a picture.
    EXPECT_NE(Run("timeout 5 xclip -o -selection clipboard -t image/png").find("not available"), std::string::npos);
    EXPECT_TRUE(Run("timeout 5 xclip -o -selection clipboard -t TARGETS").starts_with("UTF8_STRING\n"));

    // The text is too large for one X message, in both directions.
    std::u16string large(300'000, u'\u00E4');
    SetClipboardText(large);
    EXPECT_EQ(Run("timeout 5 xclip -o -selection clipboard"), Utf8FromWide(large));
    Run("(printf '\u00F6 und '; seq 400000) | xclip -i -selection clipboard >/dev/null 2>&1");
    std::u16string text;
    // The first words have 6 characters, and the numbers 2,288,895 digits and 400,000 line feeds.
    // Each line feed gets a carriage return, hence another 400,000.
    EXPECT_TRUE(Until([&] { return GetClipboardText(text) && text.size() == 6 + 2'688'895 + 400'000; }));
    EXPECT_EQ(text.substr(0, 9), u"\u00F6 und 1\r\n");

    Run("printf neu | xclip -i -selection clipboard >/dev/null 2>&1");
    EXPECT_TRUE(Until([&] { return GetClipboardText(text) && text == u"neu"; }));
    // The two octal numbers are single bytes, which would not be valid UTF-8.
    Run("printf 'Gr\\374\\337e' | xclip -i -selection clipboard -t STRING >/dev/null 2>&1"); // always Latin-1
    EXPECT_TRUE(Until([&] { return GetClipboardText(text) && text == u"Gr\u00FC\u00DFe"; }));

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
    // A bitmap with a positive height begins with its lowest row, a PNG with the highest. So white
    // and black come first here, and every pixel is opaque.
    EXPECT_EQ(ReadPng(file).pixels, (std::vector<uint32_t>{0xFFFFFFFF, 0xFF000000, 0xFF0000FF, 0xFFFF0000}));
    // Replaces the picture, so that what is found afterwards must have come from xclip.
    SetClipboardText(u"in between");
    Run("xclip -i -selection clipboard -t image/png '" + file + "' >/dev/null 2>&1");
    EXPECT_TRUE(Until([&] { return ClipboardFormats() == std::vector<UINT>{CF_DIB} && content() == bitmap; }));

    // Formatted texts as browsers offer them, and files as file managers offer them.
    Run("printf '<b>fett</b>' | xclip -i -selection clipboard -t text/html >/dev/null 2>&1");
    const UINT html = RegisterClipboardFormat(u"HTML Format");
    EXPECT_TRUE(Until([&] { return ClipboardFormats() == std::vector<UINT>{html}; }));
    const std::string page(static_cast<const char*>(GlobalLock(GetClipboardData(html))));
    // In the Windows format, a header with positions precedes the page, so just the last 11
    // characters are compared. On the way out the header must be gone again.
    EXPECT_EQ(page.substr(page.size() - 11), "<b>fett</b>");
    SetClipboard({{html, GlobalFromBytes(std::as_bytes(std::span(page))), {}}});
    EXPECT_EQ(Run("timeout 5 xclip -o -selection clipboard -t text/html"), "<b>fett</b>");
    // After the shell's printf, "%20" is a space and the "%" before ".txt" begins no valid code,
    // so it stays. The file on another host is dropped, while one with this machine's own name
    // counts as local.
    Run("printf 'file:///tmp/a%%20b%%.txt\\r\\nfile://elsewhere/tmp/c\\r\\nfile://'$(uname -n)'/%%C3%%B6\\r\\n' | "
        "xclip -i -selection clipboard -t text/uri-list >/dev/null 2>&1");
    EXPECT_TRUE(Until([&] { return ClipboardFormats() == std::vector<UINT>{CF_HDROP}; }));
    EXPECT_EQ(FilesFromGlobal(GetClipboardData(CF_HDROP)),
              (std::vector<std::u16string>{u"C:\\tmp\\a b%.txt", u"C:\\\u00F6"}));
}

TEST_F(X11, LeavesTheClipboardToTheDesktop)
{
    SetClipboardText(u"Gr\u00FC\u00DFe");
    // Without a clipboard manager this must return and not wait forever.
    LeaveX11Clipboard(); // nobody takes it
    std::promise<void> ready;
    std::future<std::string> taken =
        std::async(std::launch::async, [&] { return TakeClipboardOver(mServer.Name(), [&] { ready.set_value(); }); });
    // The manager must own its role before the program leaves, otherwise the text would again find
    // no taker.
    ready.get_future().wait();
    LeaveX11Clipboard();
    EXPECT_EQ(taken.get(), "Gr\u00FC\u00DFe");
}

// Marked text goes to the primary selection, which the middle mouse button pastes, and the
// clipboard stays as it is.
TEST_F(X11, SharesMarkedText)
{
    RegisterControls();
    const HWND field =
        CreateWindow(WC_EDIT, u"Gr\u00FC\u00DFe", WS_POPUP | WS_VISIBLE, 0, 0, 200, 30, 0, 0, 0, nullptr);
    SetClipboardText(u"copied");
    // This is the character 1 that Ctrl+A types, and it marks the whole text.
    SendMessage(field, WM_CHAR, 'A' - 64, 0);
    EXPECT_EQ(Run("timeout 5 xclip -o -selection primary"), "Gr\u00FC\u00DFe");
    EXPECT_EQ(Run("timeout 5 xclip -o -selection clipboard"), "copied");
    Run("printf 'viele ' | xclip -i -selection primary >/dev/null 2>&1");
    // The field may not know of the new owner at first and paste the old text. Each attempt
    // therefore starts with the original text again. The click at 0, 0 puts the words in front.
    EXPECT_TRUE(Until([&] {
        SetWindowText(field, u"Gr\u00FC\u00DFe");
        SendMessage(field, WM_MBUTTONDOWN, 0, 0);
        return WindowText(field) == u"viele Gr\u00FC\u00DFe";
    }));
    DestroyWindow(field);
}

TEST_F(X11, DragsToAndFromOtherPrograms)
{
    // The windows leave a gap from 100 to 300, where the mouse is over neither of them.
    TextGiver giver;
    giver.CreateEx(0, nullptr, u"giver", WS_POPUP | WS_VISIBLE, {0, 0, 100, 100}, nullptr, 0);
    TextTaker taker;
    taker.CreateEx(0, nullptr, u"taker", WS_POPUP | WS_VISIBLE, {300, 0, 500, 100}, nullptr, 0);
    taker.Open();
    Settle();
    // Between the windows, the drag leaves the program. It comes back like a drag from another program.
    const struct
    {
        const char* end;
        const char* heard;
        DROPEFFECT result;
    } cases[] = {
        {"", "enter drop Gr\u00FC\u00DFe", DROPEFFECT_COPY},
        {"key a sleep 0.2", "enter drop Gr\u00FC\u00DFe", DROPEFFECT_COPY},
        {"mousemove 200 50 sleep 0.2 mousemove 400 50", "enter leave enter drop Gr\u00FC\u00DFe", DROPEFFECT_COPY},
        {"key Escape sleep 0.2", "enter leave ", DROPEFFECT_NONE},
        {"mousemove 200 50 sleep 0.2", "enter leave ", DROPEFFECT_NONE},
    };
    for (const auto& c : cases) {
        // No drop effect has this value, so any other one shows that the drag has ended.
        giver.result = 99;
        taker.log.clear();
        // The mouse is moved in a thread of its own, because the drag keeps this one busy until it
        // ends.
        std::thread user([&] {
            // The short move to 80 starts the drag within the giver, 200 lies in the gap and 400
            // in the taker. The pauses let each step be noticed on its own.
            Run("xdotool mousemove 50 50 mousedown 1 sleep 0.1 mousemove 80 50 sleep 0.1 mousemove 200 50 sleep 0.2 "
                "mousemove 400 50 sleep 0.2 mousemove 401 51 sleep 0.2 " +
                std::string(c.end) + " mouseup 1");
        });
        EXPECT_TRUE(Until([&] { return giver.result != 99; }));
        user.join();
        Settle();
        EXPECT_EQ(taker.log, c.heard) << c.end;
        EXPECT_EQ(giver.result, c.result) << c.end;
    }
}

// Takes a new file as its name and its content.
class FileTaker : public TextTaker
{
protected:
    // Both blocks belong to the receiver, who frees them after copying what he needs.
    BOOL OnDrop(CWnd*, COleDataObject* data, DROPEFFECT, CPoint) override
    {
        const HGLOBAL description = data->GetGlobalData(RegisterClipboardFormat(u"FileGroupDescriptor"));
        const HGLOBAL content = data->GetGlobalData(RegisterClipboardFormat(u"FileContents"));
        // The name follows the number of files with 4 bytes and the fixed fields of the first
        // description with 72.
        log = static_cast<const char*>(GlobalLock(description)) + 76;
        // The content has no zero at its end, so the size of the block limits it.
        log += ": " + std::string(static_cast<const char*>(GlobalLock(content)), GlobalSize(content));
        GlobalFree(description);
        GlobalFree(content);
        return TRUE;
    }
};

// The other program offers a name and writes the file when it is dropped. The name must not lead
// out of the folder made for it, nor may that folder remain.
TEST_F(X11, TakesFilesThatOtherProgramsHaveNotSavedYet)
{
    FileTaker taker;
    taker.CreateEx(0, nullptr, u"taker", WS_POPUP | WS_VISIBLE, {300, 0, 500, 100}, nullptr, 0);
    taker.Open();
    Settle();
    // Just the part after the last slash or backslash is used, and a name that is no file name
    // becomes "file". A percent sign is taken literally.
    const struct
    {
        const char *name, *taken;
    } cases[] = {
        {"order 100%.txt", "order 100%.txt: 12 bolts"},
        {"/home/anna/order.txt", "order.txt: 12 bolts"}, // stays in its own folder
        {"..\\..\\order.txt", "order.txt: 12 bolts"},
        {"..", "file: 12 bolts"},
    };
    for (const auto& [name, taken] : cases) {
        auto place = std::async([&] { return DropAttachment(mServer.Name(), 400, 50, name, "12 bolts"); });
        EXPECT_TRUE(Until([&] { return place.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }));
        EXPECT_EQ(taker.log, taken);
        // The other program returns where it wrote the file. The folder around it must be gone
        // once the drop is over.
        EXPECT_FALSE(std::filesystem::exists(std::filesystem::path(place.get()).parent_path())) << "something is left";
    }
}

// A window of a helper program in a form moves and hides together with the form's part.
TEST_F(X11, GuestsMoveAndHideWithTheirWindows)
{
    const HWND form = MakeForm(u"First", {100, 100, 400, 300});
    const HWND other = MakeForm(u"Second", {500, 100, 800, 300});
    const HWND part =
        CreateWindow(u"x11 form", u"", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, 20, 30, 120, 80, form, 0, 0, nullptr);
    // Atomic, so that the callback may set it from another thread. 0 means that the guest has no
    // window yet.
    std::atomic<unsigned long> place{0};
    AddGuest(part, [&](unsigned long number) { place = number; });
    ASSERT_TRUE(Until([&] { return place != 0; }));
    const auto isAt = [&](const char* state) {
        RECT area;
        GetClientRect(part, &area);
        // The area's two corners are changed from the part's coordinates to those of the screen,
        // in which xwininfo reports.
        MapWindowPoints(part, 0, reinterpret_cast<POINT*>(&area), 2);
        const std::string report = Run("xwininfo -id " + std::to_string(place));
        // With the line end in the search, a width of 12 is not found in 120.
        const auto says = [&](const std::string& text) { return report.find(text + "\n") != report.npos; };
        return says("Absolute upper-left X:  " + std::to_string(area.left)) &&
               says("Absolute upper-left Y:  " + std::to_string(area.top)) &&
               says("Width: " + std::to_string(area.right - area.left)) && says(std::string("Map State: ") + state);
    };
    EXPECT_TRUE(Until([&] { return isAt("IsViewable"); }));
    MoveWindow(part, 50, 60, 200, 90, TRUE);
    EXPECT_TRUE(Until([&] { return isAt("IsViewable"); }));
    // Where another part of the form covers it, the helper's window has a hole.
    const HWND cover = CreateWindow(u"x11 form", u"", WS_CHILD | WS_VISIBLE, 0, 0, 110, 200, form, 0, 0, nullptr);
    SetWindowPos(cover, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    // The part begins at column 50 and the cover ends at 110, so 60 of the 200 columns are hidden
    // and 140 remain visible.
    EXPECT_TRUE(Until([&] {
        return Run("xwininfo -shape -id " + std::to_string(place)).find("shape extents:  140x90+60+0") !=
               std::string::npos;
    })) << Run("xwininfo -shape -id " + std::to_string(place));
    DestroyWindow(cover);
    ShowWindow(part, SW_HIDE);
    EXPECT_TRUE(Until([&] { return isAt("IsUnMapped"); }));
    // The guest must follow its part into another top-level window and appear at the new place.
    SetParent(part, other);
    ShowWindow(part, SW_SHOW);
    EXPECT_TRUE(Until([&] { return isAt("IsViewable"); }));
    SetParent(other, form); // the parent changes between two checks of the screen
    SetParent(other, 0);
    EXPECT_TRUE(Until([&] { return isAt("IsViewable"); }));
    // The part itself is still visible, but its former guest must no longer be.
    RemoveGuest(part);
    EXPECT_TRUE(Until([&] { return !isAt("IsViewable"); }));
}

TEST_F(X11, ADisabledGuestLeavesTheMouseToItsForm)
{
    const HWND form = MakeForm(u"First", {100, 100, 400, 300});
    const HWND part = CreateWindow(u"x11 form", u"", WS_CHILD | WS_VISIBLE, 20, 30, 120, 80, form, 0, 0, nullptr);
    std::atomic<unsigned long> place{0};
    AddGuest(part, [&](unsigned long number) { place = number; });
    ASSERT_TRUE(Until([&] { return place != 0; }));
    // xev asks for the mouse events of the guest's window, as a helper program would. The server
    // then gives them to it and not to the form below.
    Run("xev -id " + std::to_string(place) + " -event mouse > /dev/null 2>&1 & sleep 0.3");
    for (const bool isEnabled : {true, false}) {
        EnableWindow(part, isEnabled);
        Settle();
        Run("xdotool mousemove 180 190 mousedown 1");
        Settle();
        // An enabled guest keeps the click to itself, so the form sees no button. A disabled one
        // must let it through.
        EXPECT_EQ(GetAsyncKeyState(VK_LBUTTON) < 0, !isEnabled);
        Run("xdotool mouseup 1");
        Settle();
    }
}

// The server gives keys to the window under the mouse if that lies in the one with the focus.
TEST_F(X11, AGuestUnderTheMouseGetsNoKeysOfTheForm)
{
    const HWND form = MakeForm(u"First", {100, 100, 400, 300});
    const HWND part = CreateWindow(u"x11 form", u"", WS_CHILD | WS_VISIBLE, 20, 30, 120, 80, form, 0, 0, nullptr);
    // The mouse already lies where the guest will appear, so it is over the guest without another
    // movement.
    Run("xdotool mousemove 180 190");
    std::atomic<unsigned long> place{0};
    AddGuest(part, [&](unsigned long number) { place = number; });
    ASSERT_TRUE(Until([&] { return place != 0; }));
    // xev asks for the keys in the guest's window and would take them if the server gave them to
    // it.
    Run("xev -id " + std::to_string(place) + " -event keyboard > /dev/null 2>&1 & sleep 0.3");
    Settle();
    heardKeys.clear();
    Run("xdotool key a");
    // The key A has the number 65 and types "a". Both must reach the form, once each.
    EXPECT_TRUE(Until([&] { return heardKeys == "65 a "; })) << heardKeys;
}

} // namespace platform::x11_test
