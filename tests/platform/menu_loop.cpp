// Menus: their data, and the loop in which the user chooses an item.
#include "platform/controls/controls.h"
#include "platform/menu/menu.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <functional>

namespace platform {
namespace {

// Holds what the window procedures below have heard, in order of arrival. It is global because a
// window procedure is a plain function that has no access to the fixture.
std::vector<std::string> heardMessages;
// The running test's own reaction to messages. Its lambdas often capture the test's locals by
// reference, so it must not stay set when the test is over.
std::function<void(UINT, WPARAM)> react;

// Logs the messages that matter to a menu's owner. Cases that break go on to the reaction and then
// to DefWindowProc. Measuring, drawing and WM_MENUCHAR return their answer at once, so a reaction
// is not called for these three.
LRESULT OwnerProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_ENTERMENULOOP: heardMessages.push_back("enter"); break;
    case WM_INITMENUPOPUP: heardMessages.push_back("open"); break;
    case WM_MEASUREITEM: {
        heardMessages.push_back("measure");
        auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
        // The rectangle expected in the owner-drawn test follows from this size, so change both
        // together.
        item.itemWidth = 100;
        item.itemHeight = 20;
        return TRUE;
    }
    case WM_DRAWITEM: {
        const auto& item = *reinterpret_cast<DRAWITEMSTRUCT*>(lParam);
        heardMessages.push_back(
            "draw " + std::to_string(item.itemData) + (item.itemState & ODS_CHECKED ? " ticked" : "") +
            (item.itemState & ODS_GRAYED ? " grey" : "") + (item.itemState & ODS_SELECTED ? " chosen" : ""));
        return TRUE;
    }
    case WM_MENUSELECT:
        // A high word of 0xFFFF tells that the menu is closing and nothing is selected. Otherwise
        // the low word is the command of an item, or the position if the item opens a submenu:
        // "select 3" is More, "select 21" is Deep.
        heardMessages.push_back(HIWORD(wParam) == 0xFFFF ? "select none" : "select " + std::to_string(LOWORD(wParam)));
        break;
    // The low word is a position and the high word what to do with it, so an unknown letter
    // chooses the second item.
    case WM_MENUCHAR: heardMessages.push_back("char"); return MAKELPARAM(1, MNC_EXECUTE);
    case WM_UNINITMENUPOPUP: heardMessages.push_back("close"); break;
    case WM_EXITMENULOOP: heardMessages.push_back("exit"); break;
    case WM_COMMAND: heardMessages.push_back("command " + std::to_string(wParam)); break;
    case WM_TIMER: heardMessages.push_back("timer"); break;
    default: break;
    }
    // The message is logged first, so that a reaction which sends messages or opens another menu
    // adds its lines after this one.
    if (react)
        react(message, wParam);
    return DefWindowProc(window, message, wParam, lParam);
}

using Lines = std::vector<std::string>;

class Menus : public ::testing::Test
{
protected:
    // Builds the menu that the tests count on: position 0 is One (11), 1 a separator, 2 the grey
    // Two (12), and 3 More, whose submenu holds Deep (21). The queue is run before the log is
    // cleared, so that messages from creating the window don't show up in a test.
    Menus()
    {
        react = nullptr;
        WNDCLASS windowClass;
        windowClass.lpfnWndProc = OwnerProcedure;
        windowClass.lpszClassName = u"menu owner";
        RegisterClass(&windowClass);
        mOwner = CreateWindow(u"menu owner", u"", WS_POPUP | WS_VISIBLE, 0, 0, 400, 300, 0, 0, 0, nullptr);
        mMore = CreatePopupMenu();
        AppendMenu(mMore, MF_STRING, 21, u"&Deep");
        AppendMenu(mMenu, MF_STRING, 11, u"&One\tCtrl+O");
        AppendMenu(mMenu, MF_SEPARATOR, 0, nullptr);
        AppendMenu(mMenu, MF_STRING | MF_GRAYED, 12, u"&Two");
        AppendMenu(mMenu, MF_POPUP, mMore, u"&More");
        Screen().Run();
        heardMessages.clear();
    }
    ~Menus() override
    {
        react = nullptr;
        // This destroys mMore too as long as it hangs below mMenu. A test that detaches it has to
        // destroy it itself.
        DestroyMenu(mMenu);
    }

    // With TPM_RETURNCMD the result is the chosen command, or 0 for none. Without it the result
    // only tells success, and the command goes to the owner as a message. The corner at 100, 100
    // is why the tests click on the first item at 110, 110.
    BOOL Track(UINT flags = 0) { return TrackPopupMenu(mMenu, flags, 100, 100, 0, mOwner, nullptr); }
    // Takes the log and leaves it empty, so each comparison covers what came since the last call.
    static Lines Heard() { return std::exchange(heardMessages, {}); }

    // Must stay the first member: members are built in the order of declaration, so the stage is
    // there before mMenu's initializer calls CreatePopupMenu, and it goes after the others.
    TestStage mStage{true};
    HWND mOwner = 0;
    HMENU mMenu = CreatePopupMenu();
    HMENU mMore = 0;
};

TEST_F(Menus, SendTheirMessagesInOrderAndTheCommandLast)
{
    // The menu is destroyed before its command arrives.
    react = [&](UINT message, WPARAM) {
        if (message == WM_EXITMENULOOP)
            DestroyMenu(mMenu);
    };
    Answers().Menu("More/Deep");
    EXPECT_TRUE(Track());
    EXPECT_EQ(Heard(),
              (Lines{"enter", "open", "select 3", "open", "select 21", "select none", "close", "close", "exit"}));
    // The command is posted, not sent from within the loop, so it arrives when the queue is run.
    // By then the reaction has destroyed both menus, and the number alone must be enough.
    Screen().Run();
    EXPECT_EQ(Heard(), (Lines{"command 21"}));
    EXPECT_FALSE(IsMenu(mMore));
}

TEST_F(Menus, CloseWithoutAChoice)
{
    // Down goes to One, then past the separator to Two, which can be selected although it is grey,
    // then to More. Right opens the submenu with Deep selected. Each Escape closes one level.
    Answers().MenuKeys({VK_DOWN, VK_DOWN, VK_DOWN, VK_RIGHT, VK_ESCAPE, VK_ESCAPE});
    EXPECT_EQ(Track(TPM_RETURNCMD), 0);
    EXPECT_EQ(Heard(), (Lines{"enter", "open", "select 11", "select 12", "select 3", "open", "select 21", "close",
                              "select none", "close", "exit"}));
    EXPECT_EQ(Answers().Menus().size(), 2u);
    // With nothing selected yet, Up starts at the last item, More. The second Enter then chooses
    // Deep.
    Answers().MenuKeys({VK_UP, VK_RETURN, VK_RETURN});
    EXPECT_EQ(Track(TPM_RETURNCMD), 21) << "the first Enter opens the submenu";

    // A click elsewhere closes the menu, and also reaches the window there.
    bool pressed = false;
    react = [&](UINT message, WPARAM) { pressed |= message == WM_LBUTTONDOWN; };
    // This point lies in the owner, which covers 0, 0 to 400, 300, but outside the menu, which
    // begins at 100, 100.
    Answers().MenuPart([] { Screen().Click(POINT{50, 50}); });
    Track();
    Screen().Run();
    EXPECT_TRUE(pressed);

    // It goes with its window, so that nobody chooses what he can't see.
    Answers().MenuPart([&] { ShowWindow(mOwner, SW_HIDE); });
    EXPECT_EQ(Track(TPM_RETURNCMD), 0);
}

TEST_F(Menus, TheClickThatOpensOneChoosesNothing)
{
    // Near the lower edge of the screen a menu opens above its entry.
    const int bottom = GetSystemMetrics(SM_CYSCREEN);
    // The entry ends 20 above the lower edge, which is too little for four items below it. The
    // menu has to go above and leave the entry uncovered, so its last item may reach down to
    // entry.top at most.
    const RECT entry{100, bottom - 40, 160, bottom - 20};
    RECT last;
    Answers().MenuPart([&] {
        EXPECT_TRUE(GetMenuItemRect(mOwner, mMenu, 3, &last));
        Screen().Key(VK_ESCAPE);
    });
    TrackPopupMenu(mMenu, TPM_VERTICAL, entry.left, entry.bottom, 0, mOwner, &entry);
    EXPECT_LE(last.bottom, entry.top);

    // A menu that opens under the pointer stays open when the button is released.
    Screen().Move(POINT{110, 110}).Press();
    Answers().MenuPart([&] {
        Screen().Release();
        EXPECT_NE(OpenMenu(), 0u);
        Screen().Click(POINT{110, 110});
    });
    EXPECT_EQ(Track(TPM_RETURNCMD), 11);
}

TEST_F(Menus, InnerOnesOpenOnTheSideThatHasRoom)
{
    RECT outer{}, inner{};
    Answers().MenuPart([&] {
        // Up selects More, the last item, and Right opens its submenu. Both rectangles are read
        // while both menus are open, and the two Escapes then close them.
        Screen().Key(VK_UP).Key(VK_RIGHT);
        EXPECT_TRUE(GetMenuItemRect(mOwner, mMenu, 3, &outer) && GetMenuItemRect(mOwner, mMore, 0, &inner));
        Screen().Key(VK_ESCAPE).Key(VK_ESCAPE);
    });
    // Only 10 are left to the right of this point, so the submenu has no room on its usual side
    // and must end where the outer menu begins, or before.
    TrackPopupMenu(mMenu, 0, GetSystemMetrics(SM_CXSCREEN) - 10, 100, 0, mOwner, nullptr);
    EXPECT_LE(inner.right, outer.left);
}

TEST_F(Menus, InnerOnesOpenWhenTheMouseRestsOnTheirItem)
{
    RECT inner{};
    Answers().MenuPart([&] {
        RECT item;
        GetMenuItemRect(mOwner, mMenu, 3, &item);
        Screen().Move(POINT{item.left + 5, item.top + 5});
        // GetMenuItemRect fails for a menu that isn't shown, which makes it the test for whether
        // the submenu is open.
        EXPECT_FALSE(GetMenuItemRect(mOwner, mMore, 0, &inner)) << "the mouse may only pass";
        Screen().Wait(1000);
        EXPECT_TRUE(GetMenuItemRect(mOwner, mMore, 0, &inner));
        Screen().Click(POINT{inner.left + 5, inner.top + 5});
    });
    EXPECT_EQ(Track(TPM_RETURNCMD), 21);
}

TEST_F(Menus, TallerThanTheScreenAreScrolled)
{
    const int bottom = GetSystemMetrics(SM_CYSCREEN);
    // The count is taken before the item is added, so the command is 200 plus the position: the
    // first new item has 204 and the last, at position 99, has 299. Being distinct, they tell
    // which item was really clicked.
    while (GetMenuItemCount(mMenu) < 100)
        AppendMenu(mMenu, MF_STRING, 200 + static_cast<UINT>(GetMenuItemCount(mMenu)), u"Item");
    const auto place = [this](UINT position) {
        RECT rect;
        GetMenuItemRect(mOwner, mMenu, position, &rect);
        return rect;
    };
    // Four ways to scroll, each in a newly opened menu. Up goes straight to the last item, 99. In
    // the last case Down then wraps around to item 0, so the list has to scroll back.
    const struct
    {
        const char* what;
        std::function<void()> scroll;
        UINT seen; // an item that has come into sight
    } ways[] = {
        {"by key", [] { Screen().Key(VK_UP); }, 99},
        {"by the mouse on the arrow",
         [bottom] {
             // The pointer rests on the lower arrow long enough to reach the end, then leaves it,
             // so that the list stands still while the item is measured and clicked.
             Screen().Move(POINT{110, bottom - 10}).Wait(10000).Move(POINT{110, bottom / 2});
         },
         99},
        {"by the wheel",
         [] {
             Screen().Move(POINT{110, 500}).Wheel(-3);
         },
         60},
        {"and back", [] { Screen().Key(VK_UP).Key(VK_DOWN); }, 0},
    };
    for (const auto& [what, scroll, seen] : ways) {
        Answers().MenuPart([&] {
            scroll();
            // Rectangles move with the scrolling, so the place is asked for after it. An item out
            // of sight would lie beyond the screen's edges.
            const RECT item = place(seen);
            EXPECT_TRUE(item.top >= 0 && item.bottom <= bottom) << what;
            Screen().Click(POINT{110, (item.top + item.bottom) / 2});
        });
        EXPECT_EQ(Track(TPM_RETURNCMD), static_cast<int>(GetMenuItemID(mMenu, static_cast<int>(seen)))) << what;
    }
}

TEST_F(Menus, TheirArrowsShowWhetherThereIsMore)
{
    while (GetMenuItemCount(mMenu) < 100)
        AppendMenu(mMenu, MF_STRING, 200, u"Item");
    const auto ends = [] { // the rows of the upper and the lower arrow
        const std::vector<uint32_t> menu = Screen().Pixels(WindowFromPoint({110, 500}));
        // The menu's window is as tall as the screen, so its pixels divided by the screen's height
        // give the length of one row, and 18 such rows are compared at each end.
        const ptrdiff_t some = static_cast<ptrdiff_t>(menu.size()) / GetSystemMetrics(SM_CYSCREEN) * 18;
        return std::pair(std::vector(menu.begin(), menu.begin() + some), std::vector(menu.end() - some, menu.end()));
    };
    Answers().MenuPart([&] {
        const auto first = ends();
        // Down selects item 0, Up wraps around to 99 and the second Up goes to 98, which leaves
        // the list at its end. Now there is more above and nothing below, the reverse of the
        // start.
        Screen().Key(VK_DOWN).Key(VK_UP).Key(VK_UP);
        const auto last = ends();
        EXPECT_NE(first.first, last.first);
        EXPECT_NE(first.second, last.second);
        Screen().Key(VK_ESCAPE);
    });
    Track();
}

TEST_F(Menus, ATimerCanSwitchToAnotherOne)
{
    // This is how menu bars work: a timer cancels the open menu, and the next one opens after the loop has ended.
    SetTimer(mOwner, 1, 100, nullptr);
    react = [&](UINT message, WPARAM) {
        if (message != WM_TIMER)
            return;
        KillTimer(mOwner, 1);
        // Sent, so the loop is cancelled while the timer message is being handled. WM_USER is
        // posted instead and has to wait until Track has returned and the next reaction is in
        // place.
        SendMessage(mOwner, WM_CANCELMODE, 0, 0);
        PostMessage(mOwner, WM_USER, 0, 0);
    };
    // The part does nothing, which leaves it to the timer to end the loop.
    Answers().MenuPart([] {});
    Track();
    EXPECT_EQ(Heard(), (Lines{"enter", "open", "timer", "select none", "close", "exit"}));
    react = [&](UINT message, WPARAM) {
        if (message == WM_USER) {
            EXPECT_EQ(Track(TPM_RETURNCMD), 11);
        }
    };
    Answers().MenuCommand(11);
    Screen().Run();
    EXPECT_EQ(OpenMenu(), 0u);
}

LRESULT FramingProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    // Has to be read before the test registers its own class under this name. Otherwise it would
    // find FramingProcedure itself, and the call below would never end.
    static WNDPROC const builtin = [] {
        WNDCLASS windowClass;
        GetClassInfo(0, u"#32768", &windowClass);
        return windowClass.lpfnWndProc;
    }();
    if (message == WM_KEYDOWN)
        heardMessages.push_back("key " + std::to_string(wParam));
    return CallWindowProc(builtin, window, message, wParam, lParam);
}

TEST_F(Menus, DrawnByTheirOwnerInWindowsOfTheProgram)
{
    RegisterControls();
    WNDCLASS windowClass;
    GetClassInfo(0, u"#32768", &windowClass);
    FramingProcedure(0, WM_NULL, 0, 0); // the first call reads the procedure that was set before
    windowClass.lpfnWndProc = FramingProcedure;
    RegisterClass(&windowClass);

    const HMENU menu = CreatePopupMenu();
    // For an owner-drawn item the last argument is no text but a number, which comes back as
    // itemData. The same number is the command here, so "draw 32" and the result 32 mean the same
    // item.
    for (const auto& [data, flags] : {std::pair(31, 0u), {32, MF_CHECKED}, {33, MF_GRAYED}})
        AppendMenu(menu, MF_OWNERDRAW | flags, static_cast<ULONG_PTR>(data),
                   reinterpret_cast<const WCHAR*>(static_cast<intptr_t>(data)));
    Answers().MenuPart([&] {
        RECT second;
        EXPECT_TRUE(GetMenuItemRect(mOwner, menu, 1, &second));
        // Items begin 3 inside the corner at 100, 100. The first one is 20 high, so the second
        // starts at 103 + 20 = 123, and it is 100 wide.
        EXPECT_EQ(second, (RECT{103, 123, 203, 143}));
        // The items have no text and so no letters of their own. The owner is asked about x and
        // answers with position 1, which is 32, although Down had selected 31.
        Screen().Key(VK_DOWN).Type(u"x");
    });
    EXPECT_EQ(TrackPopupMenu(menu, TPM_RETURNCMD, 100, 100, 0, mOwner, nullptr), 32);
    const Lines lines = Heard();
    const Lines start = {"enter",          "open",         "measure", "measure",   "measure",       "draw 31",
                         "draw 32 ticked", "draw 33 grey", "key 40",  "select 31", "draw 31 chosen"};
    // Just the beginning is compared, as later repainting may vary. The minimum keeps a log that
    // is too short from being read past its end.
    EXPECT_EQ(Lines(lines.begin(), lines.begin() + std::min(lines.size(), start.size())), start);
    EXPECT_NE(std::find(lines.begin(), lines.end(), "char"), lines.end());
    DestroyMenu(menu);
    UnregisterClass(u"#32768", 0); // the built-in class is used again
}

TEST_F(Menus, AWindowHasAMenuBarAndASystemMenu)
{
    const HWND window =
        CreateWindow(u"menu owner", u"Form", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 400, 300, 0, 0, 0, nullptr);
    RECT before;
    RECT after;
    GetClientRect(window, &before);
    const HMENU bar = CreateMenu();
    const HMENU last = CreatePopupMenu();
    AppendMenu(last, MF_STRING, 51, u"&Info");
    AppendMenu(bar, MF_POPUP, mMenu, u"&File");
    AppendMenu(bar, MF_STRING, 50, u"&Now");
    AppendMenu(bar, MF_POPUP, last, u"&Help");
    EXPECT_TRUE(SetMenu(window, bar));
    GetClientRect(window, &after);
    EXPECT_EQ(before.bottom - after.bottom, GetSystemMetrics(SM_CYMENU));

    POINT corner;
    // The client area's upper left corner on the screen. The bar lies directly above it, so 5 up
    // and 5 to the right is on File, and 100 to the right is on Help.
    ClientToScreen(window, &corner);
    Heard();
    // The arrow key goes to the next menu with items. The command is sent after all menus have closed.
    Answers().MenuPart([&] { Screen().Key(VK_RIGHT).Key(VK_RETURN); });
    Screen().Click(POINT{corner.x + 5, corner.y - 5});
    Lines lines = Heard();
    EXPECT_EQ(lines.front(), "enter");
    EXPECT_EQ(Lines(lines.end() - 2, lines.end()), (Lines{"exit", "command 51"}));
    Answers().MenuKeys({VK_RETURN});
    Screen().Key('H', {VK_MENU});
    lines = Heard();
    EXPECT_EQ(lines.back(), "command 51");

    // The user has clicked on the other title before the mouse has opened its menu.
    react = [this](UINT message, WPARAM) {
        if (message == WM_UNINITMENUPOPUP)
            mStage.Clock().Advance(50);
    };
    Answers()
        .MenuPart([&] {
            const POINT help{corner.x + 100, corner.y - 5};
            // The three events are handed over directly, with nothing run or waited for in
            // between, so the click is already there when the loop gets to the movement.
            DisplayInput().OnMouseMove(help);
            DisplayInput().OnMouseButton(MouseButton::Left, true, help);
            DisplayInput().OnMouseButton(MouseButton::Left, false, help);
        })
        .MenuKeys({VK_DOWN, VK_RETURN});
    Screen().Wait(1000).Click(POINT{corner.x + 5, corner.y - 5});
    lines = Heard();
    EXPECT_EQ(lines.back(), "command 51");

    const HMENU system = GetSystemMenu(window, FALSE);
    // Without MF_BYPOSITION the second argument is a command: the new item goes directly before
    // Close and is therefore the last but one.
    InsertMenu(system, static_cast<UINT>(SC_CLOSE), MF_STRING, 110, u"Toolbar");
    EXPECT_EQ(GetMenuItemID(system, GetMenuItemCount(system) - 2), 110u);
    Answers().MenuCommand(static_cast<int>(SC_CLOSE));
    // SC_KEYMENU with a space opens the system menu, as Alt+Space does. It is posted, so the menu
    // opens while the queue is run.
    PostMessage(window, WM_SYSCOMMAND, SC_KEYMENU, ' ');
    Screen().Run();
    EXPECT_FALSE(IsWindow(window));
    // Destroying the bar would take mMenu with it, which still belongs to the fixture. The Help
    // menu is left in the bar and goes with it.
    RemoveMenu(bar, 0, MF_BYPOSITION);
    DestroyMenu(bar);
}

TEST_F(Menus, ARightClickOnTheTitleBarOpensTheSystemMenu)
{
    const HWND window =
        CreateWindow(u"menu owner", u"Form", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 400, 300, 0, 0, 0, nullptr);
    Answers().MenuCommand(static_cast<int>(SC_MAXIMIZE));
    Screen().Click(POINT{200, GetSystemMetrics(SM_CXFRAME) + 10}, VK_RBUTTON);
    EXPECT_TRUE(IsZoomed(window));
    DestroyWindow(window);
}

TEST_F(Menus, AContextMenuStaysOpenWhenItsKeyComesUp)
{
    react = [&](UINT message, WPARAM) {
        if (message == WM_CONTEXTMENU)
            Track();
    };
    SetFocus(mOwner);
    // The keys that opened the menu are let go while it is open, which must not close it.
    Answers().MenuPart([] { Screen().LetKeyGo(VK_F10).LetKeyGo(VK_SHIFT); }).MenuPart([] {
        Screen().Key(VK_F10);
    }); // pressed again, it closes the menu
    Screen().HoldKey(VK_SHIFT).HoldKey(VK_F10);
    EXPECT_EQ(Heard().back(), "exit");
}

TEST_F(Menus, AWindowHasTheIconOfItsClass)
{
    WNDCLASS form;
    form.hIcon = LoadIcon(0, IDI_INFORMATION);
    form.lpszClassName = u"form with an icon";
    RegisterClass(&form);
    const HWND window =
        CreateWindow(form.lpszClassName, u"Form", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 400, 300, 0, 0, 0, nullptr);
    // The window shows the icon of its class at first. Setting the same icon explicitly must then
    // leave each pixel as it was.
    const std::vector<uint32_t> before = Screen().Run().Pixels(window);
    SendMessage(window, WM_SETICON, 0, form.hIcon);
    EXPECT_TRUE(Screen().Run().Pixels(window) == before);
    DestroyWindow(window);
    UnregisterClass(form.lpszClassName, 0);
}

TEST_F(Menus, ADoubleClickOnTheIconClosesTheWindow)
{
    const HWND window =
        CreateWindow(u"menu owner", u"Form", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 400, 300, 0, 0, 0, nullptr);
    SendMessage(window, WM_SETICON, 0, LoadIcon(0, IDI_INFORMATION));
    const POINT icon{GetSystemMetrics(SM_CXFRAME) + 12, GetSystemMetrics(SM_CXFRAME) + 12};
    // The second click is arranged before the first is made, so that it can arrive while the first
    // is still being handled.
    Screen().Later([icon] { Screen().Click(icon); }).Click(icon);
    EXPECT_FALSE(IsWindow(window));
}

TEST_F(Menus, TablesAnswerByPositionAndCommand)
{
    EXPECT_EQ(GetMenuItemCount(mMenu), 4);
    EXPECT_EQ(GetMenuItemID(mMenu, 3), static_cast<UINT>(-1));
    EXPECT_EQ(GetMenuState(mMenu, 1, MF_BYPOSITION) & MF_SEPARATOR, MF_SEPARATOR);
    // A command is looked up in submenus too, and the result is the state before the change.
    EXPECT_EQ(CheckMenuItem(mMenu, 21, MF_CHECKED), MF_UNCHECKED); // this item is in the submenu
    EXPECT_EQ(GetMenuState(mMore, 0, MF_BYPOSITION), MF_CHECKED);
    EXPECT_EQ(EnableMenuItem(mMenu, 99, MF_GRAYED), static_cast<UINT>(-1));
    // Inserted before command 12, so Three takes position 2, Two moves to 3 and More to 4, which
    // is the position removed below.
    InsertMenu(mMenu, 12, MF_STRING, 13, u"Three");
    EXPECT_EQ(GetMenuItemID(mMenu, 2), 13u);
    MENUITEMINFO info;
    info.fMask = MIIM_STRING;
    info.dwTypeData = const_cast<WCHAR*>(u"New");
    SetMenuItemInfo(mMenu, 13, FALSE, &info);
    EXPECT_EQ(MenuText(mMenu, 2, MF_BYPOSITION), u"New");
    RemoveMenu(mMenu, 4, MF_BYPOSITION);
    EXPECT_TRUE(IsMenu(mMore)); // the submenu was removed, not destroyed
    DestroyMenu(mMore);
}

} // namespace
} // namespace platform
