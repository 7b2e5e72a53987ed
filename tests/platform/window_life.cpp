// The messages that windows get from creation to destruction, and the results of invalid calls.
#include "window_log.h"

#include "platform/draw/objects.h"
#include "platform/window/object_counts.h"
#include "platform/window/scrolling.h"

namespace platform {
namespace {

// Follows windows through creation, moves, changes of order and state, and destruction, and checks
// that calls with dead or unsuitable windows fail without harm. Most tests compare the log from
// Take() with the exact messages in their order, while others ask for the resulting tree, order,
// places or active window. Handlers in mReact step in at a certain message, for example to destroy
// a window in the middle of its creation. They stay in place until they are replaced, so a test
// resets mReact before steps that should run undisturbed. The last test does without the log and
// sets up its own stage.
class WindowLife : public LoggingWindows
{
};

TEST_F(WindowLife, SendsTheMessagesOfEachStepInOrder)
{
    const HWND parent = Make(u"P", 0, {100, 100, 300, 300});
    // The parent is the first top-level window, so creating it also activates it and gives it the
    // focus. The children below get neither.
    EXPECT_EQ(Take(), (Lines{"P calcsize", "P create", "P size 200 200", "P move 100 100", "P show", "P changing",
                             "P changed", "P activate 1", "P focus -"}));
    const HWND child = Make(u"C", parent, {10, 10, 50, 50}, WS_BORDER);
    const HWND grandchild = Make(u"G", child, {0, 0, 0, 0});
    // The border takes one pixel on each side: 40 - 2 = 38, and the inner area begins at 10 + 1 =
    // 11.
    EXPECT_EQ(Take(),
              (Lines{"C calcsize", "C create", "C size 38 38", "C move 11 11", "C show", "C changing", "C changed",
                     "G calcsize", "G create", "G size 0 0", "G move 0 0", "G show", "G changing", "G changed"}));

    MoveWindow(child, 20, 10, 40, 60, TRUE);
    EXPECT_EQ(Take(), (Lines{"C changing", "C calcsize", "C changed", "C move 21 11", "C size 38 58"}));
    MoveWindow(child, 20, 10, 40, 60, TRUE);
    EXPECT_EQ(Take(), (Lines{"C changing"})) << "only real changes are told";
    // As the only child, it is already the last one. Here not even the question before a change is
    // sent, unlike for the move to the same place above.
    SetWindowPos(child, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    EXPECT_EQ(Take(), Lines()) << "it stands there already";

    // A child moves to another top-level window, and keeps its object and its handle.
    const HWND other = Make(u"O", 0, {500, 100, 600, 200});
    Take();
    EXPECT_EQ(SetParent(child, other), parent);
    EXPECT_EQ(GetParent(child), other);
    // The child keeps its place of 20,10, now counted from 500,100, so it begins at 520,110 on the
    // screen.
    EXPECT_EQ(WindowFromPoint({525, 115}), child);
    Screen().Run();
    Take();

    // The child is destroyed in its own handler for the mouse button.
    mReact = [&](HWND window, UINT message, WPARAM, LPARAM) {
        // The window goes away while its own message is still being handled, so nothing may use it
        // after the handler returns.
        if (window == child && message == WM_LBUTTONUP)
            DestroyWindow(child);
    };
    Screen().Click(POINT{530, 150});
    // The point is 530 - 521 = 9 and 150 - 111 = 39 inside the border of the child, and 30,50 in
    // O. WM_DESTROY goes from the parent to the child, but the child is gone first. O then paints
    // the area that was covered, 20 10 to 60 70, and gets a mouse move because it now lies under
    // the mouse.
    EXPECT_EQ(Take(),
              (Lines{"C setcursor C",   "O setcursor C", "C over 9 39",   "O notify 30 50", "C mouseactivate",
                     "O mouseactivate", "C setcursor C", "O setcursor C", "C down 9 39",    "C setcursor C",
                     "O setcursor C",   "C up 9 39",     "C hide",        "C changing",     "C changed",
                     "C destroy",       "G destroy",     "G gone",        "C gone",         "O paint 20 10 60 70",
                     "O setcursor O",   "O over 30 50"}))
        << "the mouse has met its parent";

    // So many windows come and go that the numbers of old handles might be used again. Even then
    // the two handles from above must not stand for a new window.
    for (int i = 0; i < 100000; ++i)
        DestroyWindow(CreateWindow(nullptr, u"", WS_POPUP, 0, 0, 1, 1, 0, 0, 0, nullptr));
    EXPECT_FALSE(IsWindow(child));
    EXPECT_FALSE(IsWindow(grandchild));
    EXPECT_EQ(GetWindow(other, GW_CHILD), 0u);
}

TEST_F(WindowLife, AChildThatLeavesAWindowBeforeItsEndSurvives)
{
    const HWND shelter = Make(u"S", 0, {400, 100, 500, 200});
    const HWND parent = Make(u"P", 0, {100, 100, 300, 300});
    const HWND child = Make(u"C", parent, {0, 0, 50, 50});
    const HWND late = Make(u"L", parent, {100, 0, 150, 50});
    const HWND other = Make(u"O", parent, {50, 0, 100, 50});
    // During the destruction, the parent moves one window away, and one moves itself. For a window that already got
    // WM_DESTROY it is too late.
    mReact = [&](HWND window, UINT message, WPARAM, LPARAM) {
        // Only the parent and O get past this. The parent moves the child away before the child
        // hears of any destruction, and O moves itself.
        if (message != WM_DESTROY || window == child || window == late)
            return;
        SetParent(window == parent ? child : other, shelter);
        if (window == other) {
            // L comes before O in the order and has already got its WM_DESTROY, so the move is
            // refused and L goes down with the parent.
            EXPECT_EQ(SetParent(late, shelter), 0u);
        }
    };
    Take();
    DestroyWindow(parent);
    mReact = nullptr;
    // O has heard WM_DESTROY but is not gone, as it left in time. The child has heard nothing at
    // all.
    EXPECT_EQ(Take({"destroy", "gone"}), (Lines{"P destroy", "L destroy", "O destroy", "L gone", "P gone"}));
    for (const HWND window : {child, other}) {
        EXPECT_EQ(GetParent(window), shelter);
        // Both are still complete windows that can be destroyed in the usual way.
        EXPECT_TRUE(DestroyWindow(window));
    }
}

TEST_F(WindowLife, KeepsOwnedAndTopmostWindowsAbove)
{
    const HWND owner = Make(u"O", 0, {0, 0, 100, 100});
    const HWND owned = Make(u"D", owner, {0, 0, 50, 50}, WS_POPUP); // WS_POPUP counts, although WS_CHILD is set, too
    EXPECT_EQ(GetParent(owned), owner);
    const HWND dialog = CreateWindow(nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 50, 50, owner, 0, 0, nullptr);
    const HWND tip = CreateWindowEx(WS_EX_TOPMOST, nullptr, u"", WS_POPUP, 0, 0, 50, 50, 0, 0, 0, nullptr);
    const HWND other = Make(u"X", 0, {0, 0, 100, 100});
    // Lists the top-level windows from top to bottom.
    const auto order = [] {
        std::vector<HWND> windows;
        for (HWND window = GetTopWindow(0); window; window = GetWindow(window, GW_HWNDNEXT))
            windows.push_back(window);
        return windows;
    };
    EXPECT_EQ(order(), (std::vector{tip, other, dialog, owner}));
    BringWindowToTop(owner);
    SetWindowPos(dialog, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    // Raising the owner takes the dialog along. Sent to the bottom, the dialog stops above its
    // owner, and the topmost window stays above them all.
    EXPECT_EQ(order(), (std::vector{tip, dialog, owner, other}));
    // A window at the bottom is never topmost, also when it was at the bottom before.
    SetWindowPos(other, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    SetWindowPos(other, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    EXPECT_EQ(order(), (std::vector{tip, dialog, owner, other}));
    // Going to the bottom also takes the style away, not only the place.
    EXPECT_FALSE(GetWindowLong(other, GWL_EXSTYLE) & static_cast<LONG>(WS_EX_TOPMOST));
    EXPECT_EQ(GetActiveWindow(), owner);
    EXPECT_EQ(GetWindow(dialog, GW_OWNER), owner);

    // When the active window is destroyed, its owner becomes active, or else the next window in order.
    SetActiveWindow(dialog);
    DestroyWindow(dialog);
    EXPECT_EQ(GetActiveWindow(), owner);
    DestroyWindow(owner);
    // The tip stands higher in the order, but it was created without WS_VISIBLE, so it is passed
    // over.
    EXPECT_EQ(GetActiveWindow(), other);

    // A child of the desktop is a drop-down list: it is on top of all windows, and never active.
    const HWND list =
        CreateWindow(nullptr, u"", WS_CHILD | WS_VISIBLE, 5, 5, 50, 50, GetDesktopWindow(), 7, 0, nullptr);
    // The list does not count in the order of the top-level windows, although a hit test finds it
    // before the window X, which covers the same point.
    EXPECT_EQ(GetTopWindow(0), tip);
    EXPECT_EQ(WindowFromPoint({10, 10}), list);
    EXPECT_EQ(GetActiveWindow(), other);
}

TEST_F(WindowLife, OwnedWindowsOfAMinimisedOneAreNotActivated)
{
    const HWND other = Make(u"other", 0, {0, 0, 100, 100});
    const HWND window = Make(u"W", 0, {100, 100, 500, 400});
    Make(u"tool", window, {100, 100, 200, 200}, WS_POPUP);
    SetActiveWindow(window);
    ShowWindow(window, SW_MINIMIZE);
    // The tool window is still there and belongs to the minimised window, so activating it would
    // lead the user back to what was just put away.
    EXPECT_EQ(GetActiveWindow(), other);
}

TEST_F(WindowLife, ChangesStatesAndAsksForTheFrame)
{
    const HWND window = Make(u"W", 0, {100, 100, 500, 400}, WS_OVERLAPPEDWINDOW & ~WS_POPUP);
    RECT client;
    GetClientRect(window, &client);
    // The frame takes 8 on each side, and the title another 23 at the top.
    EXPECT_EQ(client, (RECT{0, 0, 400 - 16, 300 - 16 - 23}));
    Take();
    ShowWindow(window, SW_SHOWMAXIMIZED);
    EXPECT_TRUE(IsZoomed(window));
    // The inner area begins at x 0 and directly below the title, so the borders lie beyond the
    // edges of the screen.
    EXPECT_EQ(Take({"size", "move"}), (Lines{"W move 0 23", "W size 1920 1017"}));
    ShowWindow(window, SW_HIDE);
    ShowWindow(window, SW_SHOW);
    EXPECT_TRUE(IsZoomed(window)) << "it was only hidden";
    ShowWindow(window, SW_MINIMIZE);
    // There is no other window that could become active.
    EXPECT_EQ(GetActiveWindow(), 0u);
    ShowWindow(window, SW_RESTORE);
    EXPECT_TRUE(IsZoomed(window)) << "as it was before";
    // The first restoring leads from minimised to maximised, and only this second one to the place
    // from the beginning.
    ShowWindow(window, SW_RESTORE);
    RECT place;
    GetWindowRect(window, &place);
    EXPECT_EQ(place, (RECT{100, 100, 500, 400}));

    // The user drags the lower right corner, and the handler changes each step.
    mReact = [&](HWND, UINT message, WPARAM, LPARAM lParam) {
        // The rectangle in lParam is shared with the sender: what the handler writes there becomes
        // the new size.
        if (message == WM_SIZING)
            reinterpret_cast<RECT*>(lParam)->bottom = 450;
    };
    Screen().Move(POINT{498, 398});
    EXPECT_EQ(GetCursor(), LoadCursor(0, IDC_SIZENWSE));
    Screen().Drag(POINT{498, 398}, POINT{600, 600});
    GetWindowRect(window, &place);
    // The corner follows the mouse by 600 - 498 = 102, so the right edge goes from 500 to 602. The
    // lower edge would follow by 202, but the handler holds it at 450.
    EXPECT_EQ(place, (RECT{100, 100, 602, 450}));

    mReact = nullptr;
    // The point is in the title, so the window moves by 10 in both directions and keeps its size.
    Screen().Drag(POINT{300, 120}, POINT{310, 130});
    GetWindowRect(window, &place);
    EXPECT_EQ(place, (RECT{110, 110, 612, 460}));
    Take();
    Screen().Click(POINT{590, 125});
    EXPECT_EQ(Take({"close", "gone"}), (Lines{"W close", "W gone"}));
}

TEST_F(WindowLife, RefusesInvalidCalls)
{
    const HWND dead = Make(u"D", 0, {0, 0, 10, 10});
    DestroyWindow(dead);
    MSG message;
    RECT rect;
    EXPECT_EQ(Make(u"C", dead, {0, 0, 10, 10}), 0u);
    EXPECT_EQ(CreateWindow(nullptr, u"", WS_CHILD, 0, 0, 1, 1, 0, 0, 0, nullptr), 0u);
    EXPECT_EQ(CreateWindow(u"unknown", u"", WS_POPUP, 0, 0, 1, 1, 0, 0, 0, nullptr), 0u);
    EXPECT_FALSE(DestroyWindow(dead));
    EXPECT_FALSE(SetWindowPos(dead, 0, 0, 0, 0, 0, 0));
    EXPECT_FALSE(ShowWindow(dead, SW_SHOW));
    EXPECT_FALSE(GetWindowRect(dead, &rect));
    // The pointer is null, so the call has to give up because of the dead window before it writes
    // a result.
    EXPECT_FALSE(GetClientRect(dead, nullptr));
    EXPECT_FALSE(PostMessage(dead, WM_USER, 0, 0));
    EXPECT_EQ(SendMessage(dead, WM_USER, 0, 0), 0);
    EXPECT_FALSE(InvalidateRect(dead, nullptr, TRUE));
    EXPECT_FALSE(RedrawWindow(dead, nullptr, 0, RDW_INVALIDATE | RDW_UPDATENOW));
    EXPECT_FALSE(UpdateWindow(dead));
    EXPECT_EQ(GetDC(dead), 0u);
    EXPECT_EQ(BeginPaint(dead, nullptr), 0u);
    EXPECT_EQ(SetParent(dead, 0), 0u);
    EXPECT_EQ(SetFocus(dead), 0u);
    EXPECT_EQ(SetCapture(dead), 0u);
    EXPECT_EQ(SetTimer(dead, 1, 10, nullptr), 0u);
    EXPECT_FALSE(PeekMessage(&message, dead, 0, 0, PM_REMOVE));
    EXPECT_FALSE(PeekMessage(nullptr, 0, 0, 0, PM_REMOVE));
    EXPECT_FALSE(CreateCaret(dead, 0, 1, 10));
    EXPECT_EQ(WindowText(dead), u"");
    EXPECT_EQ(ScrollWindowEx(dead, 1, 1, nullptr, nullptr, 0, nullptr, 0), 0);

    // If WM_CREATE returns -1, or the window is destroyed during its creation, there is no window.
    mAnswers[WM_CREATE] = -1;
    // The handler refuses the creation, so the caller gets no handle.
    EXPECT_EQ(Make(u"N", 0, {0, 0, 10, 10}), 0u);
    mAnswers.clear();
    // Each message except WM_DESTROY is sent during the creation, so destroying the window there
    // makes Make() return zero. WM_DESTROY comes only with the DestroyWindow() below: the window
    // exists until then, and the nested call from its handler must not disturb the outer one.
    for (const UINT when :
         {WM_CREATE, WM_SIZE, WM_SHOWWINDOW, WM_WINDOWPOSCHANGING, WM_WINDOWPOSCHANGED, WM_NCCALCSIZE, WM_DESTROY}) {
        mReact = [&](HWND window, UINT message, WPARAM, LPARAM) {
            if (message == when)
                DestroyWindow(window);
        };
        const HWND gone = Make(u"N", 0, {0, 0, 10, 10});
        EXPECT_EQ(gone != 0, when == WM_DESTROY) << when;
        EXPECT_EQ(DestroyWindow(gone), when == WM_DESTROY);
    }
    mReact = nullptr;
    // Extremely large sizes and coordinates must not overflow.
    constexpr int kMost = 0x7FFFFFFF;
    // This one ends at 0, since -kMost + kMost is 0. The next one begins at kMost and is as wide
    // again, so its right edge would be twice the largest int.
    const HWND huge =
        CreateWindow(u"logging", u"H", WS_POPUP | WS_VISIBLE, -kMost, -kMost, kMost, kMost, 0, 0, 0, nullptr);
    const HWND wide = CreateWindow(u"logging", u"I", WS_CHILD | WS_VISIBLE, kMost, 0, kMost, 5, huge, 0, 0, nullptr);
    MoveWindow(wide, -kMost, kMost, kMost, -kMost, TRUE);
    MoveWindow(huge, kMost, 0, kMost, kMost, TRUE);
    // Nothing is compared here. Handling and painting these windows must simply come to an end
    // without an overflow.
    Screen().Run();
}

TEST_F(WindowLife, WindowsAndDrawingObjectsAreCountedApart)
{
    const auto count = [] { return std::pair(GetGuiResources(0, GR_USEROBJECTS), GetGuiResources(0, GR_GDIOBJECTS)); };
    // Other windows and objects may exist already, so the test compares with these first counts
    // and not with zero.
    const auto [windows, objects] = count();
    const HWND window = Make(u"W", 0, {0, 0, 10, 10});
    EXPECT_EQ(count(), std::pair(windows + 1, objects));
    const HBRUSH brush = CreateSolidBrush(RGB(1, 2, 3));
    EXPECT_EQ(count(), std::pair(windows + 1, objects + 1));
    DeleteObject(brush);
    DestroyWindow(window);
    EXPECT_EQ(count(), std::pair(windows, objects));
}

TEST(WindowOwners, CannotBePutIntoTheirWindows)
{
    // The stage has to live as long as the windows are used, hence a variable for the whole test.
    const TestStage stage;
    const auto create = [](HWND owner) {
        return CreateWindow(nullptr, u"", WS_POPUP, 0, 0, 10, 10, owner, 0, 0, nullptr);
    };
    const HWND owner = create(0), owned = create(owner), last = create(owned);
    // The last window belongs to the owner by way of the one between them. The call would close a
    // ring, in which the search for the root owner below would never end.
    EXPECT_EQ(SetParent(owner, last), 0u);
    EXPECT_EQ(GetAncestor(last, GA_ROOTOWNER), owner);
    // The result is the former parent. For a popup that is the desktop and not its owner.
    EXPECT_EQ(SetParent(last, owner), GetDesktopWindow());
}

} // namespace
} // namespace platform
