// Where the windows of forms open, and where the server's orders move them.
#include "forms/windows/placement.h"

#include "base/records/since.h"
#include "forms/windows/form_record.h"

#include "platform/framework/wnd.h"
#include "platform/system/system_values.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// The border between the monitors is at x = 1000, so the first point lies on the left one and the
// second on the right one.
constexpr CPoint kOnFirst(100, 100), kOnSecond(1500, 300);

// Two monitors side by side. The first one has a bar at its lower edge.
class Placement : public ::testing::Test
{
protected:
    // The second rectangle of a monitor is the part that windows may use: the bar takes 40 of the
    // first one's 800. The stage is a member, so it exists before this body runs.
    Placement() { SetMonitors({{{0, 0, 1000, 800}, {0, 0, 1000, 760}}, {{1000, 0, 1800, 600}, {1000, 0, 1800, 600}}}); }
    const TestStage mStage;
};

// The rectangle holds x, y, width and height. Only the one that the server sent is filled;
// ComputePlacement has to work out the other from the frame.
C_FLib__FormSize Sent(const S_Rect4& rect, bool isContent = false)
{
    C_FLib__FormSize size;
    size.positionIsContent = size.sizeIsContent = isContent;
    (isContent ? size.contentRect : size.windowRect).value = rect;
    return size;
}

TEST_F(Placement, FollowsTheServerOnTheUsersMonitor)
{
    // The content starts 4 and 24 inside the window, and the window is 8 wider and 28 higher.
    // Content at 100, 200 with 300 x 150 gives a window at 96, 176 with 308 x 178.
    constexpr S_WindowFrame kFrame{{4, 24}, {8, 28}};
    // The last version before the change, so the rows test the very border between old and new
    // servers.
    constexpr int32_t kNew = since::kPlacementFlags, kOld = kNew - 1;
    // The form before lies on the second monitor, and the mouse is ignored. Its rectangle holds
    // edges, unlike the places that are sent.
    const S_PlacementWish exact{.protocol = kNew, .usesCursorMonitor = false, .currentForm = {1100, 0, 1300, 200}};
    // Copies the wish and changes only what the row is about, so the rows do not affect each
    // other.
    const auto with = [&exact](auto change) {
        S_PlacementWish wish = exact;
        change(wish);
        return wish;
    };
    const auto atMouse = with([](S_PlacementWish& wish) { wish.usesCursorMonitor = true; });
    const struct
    {
        const char* what;
        C_FLib__FormSize sent;
        S_PlacementWish wish;
        S_Rect4 window; // x, y, width, height
        // A window without a size may still get one: the maximised row ends with 608 x 328, which
        // is a content of 600 x 300 and the frame, but hasSize stays false.
        bool hasSize = true, isMaximised = false;
    } cases[] = {
        {"the window's place", Sent({100, 200, 300, 150}), exact, {100, 200, 300, 150}},
        {"the content's place", Sent({100, 200, 300, 150}, true), exact, {96, 176, 308, 178}},
        {"on the monitor with the mouse", Sent({100, 200, 300, 150}), atMouse, {1100, 200, 300, 150}},
        {"on the second monitor already", Sent({1100, 200, 300, 150}), atMouse, {1100, 200, 300, 150}},
        {"at the corner", Sent({0, 0, 300, 150}), exact, {0, 0, 300, 150}},
        {"at the corner, from an old server: centred on the monitor of the form before",
         Sent({0, 0, 300, 150}),
         with([](S_PlacementWish& wish) { wish.protocol = kOld; }),
         {1250, 225, 300, 150}},
        {"the same for a form that nobody sees",
         Sent({0, 0, 300, 150}),
         with([](S_PlacementWish& wish) { wish.protocol = kOld, wish.formFlags = kWorkForm; }),
         {0, 0, 300, 150}},
        {"centred",
         Sent({100, 200, 300, 150}),
         with([](S_PlacementWish& wish) {
             // The form before is now on the first monitor: (1000 - 300) / 2 = 350 and (760 - 150)
             // / 2 = 305, without the bar.
             wish.formFlags = kCentred, wish.currentForm = {0, 0, 200, 200};
         }),
         {350, 305, 300, 150}},
        {"centred on the monitor with the mouse",
         Sent({100, 200, 300, 150}),
         with([](S_PlacementWish& wish) {
             // The mouse outweighs the form before: 1000 + (800 - 300) / 2 = 1250 and (600 - 150)
             // / 2 = 225.
             wish.formFlags = kCentred, wish.usesCursorMonitor = true, wish.currentForm = {0, 0, 200, 200};
         }),
         {1250, 225, 300, 150}},
        {"inside of another window",
         Sent({100, 200, 300, 150}),
         with([](S_PlacementWish& wish) { wish.formFlags = kCentred, wish.isInside = true; }),
         {100, 200, 300, 150}},
        {"beside the main window",
         Sent({-1, -1, 300, 150}),
         with([](S_PlacementWish& wish) {
             // For -1, -1 the window starts at the right edge of the main window, 700, and at its
             // top, 40.
             wish.mainWindow = {50, 40, 700, 500};
         }),
         {700, 40, 300, 150}},
        {"higher than the monitor, and centred",
         Sent({100, 200, 300, 900}),
         with([](S_PlacementWish& wish) {
             wish.formFlags = kCentred, wish.currentForm = {0, 0, 200, 200};
         }),
         {350, 0, 300, 760}},
        {"higher than the monitor, and beside the main window",
         Sent({-1, -1, 300, 900}),
         with([](S_PlacementWish& wish) {
             // Cut to 760, the window fills the whole height, so it cannot start at 40 like the
             // main window and goes up to 0.
             wish.mainWindow = {50, 40, 700, 500};
         }),
         {700, 0, 300, 760}},
        {"higher than the monitor, and seen by nobody",
         Sent({-1, -1, 300, 900}),
         with([](S_PlacementWish& wish) {
             // A form that nobody sees is neither cut nor moved: even -1, -1 and the height of 900
             // stay.
             wish.formFlags = kWorkForm, wish.mainWindow = {50, 40, 700, 500};
         }),
         {-1, -1, 300, 900}},
        {"without a size", Sent({100, 200, 0, 150}), exact, {100, 200, 0, 150}, false},
        {"without a size, from an old server",
         Sent({100, 200, 300, 0}, true),
         with([](S_PlacementWish& wish) { wish.protocol = kOld; }),
         {96, 176, 308, 28},
         false,
         true},
        {"maximised, with the size that it gets when it is restored",
         Sent({100, 200, 0, 0}),
         with([](S_PlacementWish& wish) { wish.formFlags = kStartsMaximised; }),
         {100, 200, 608, 328},
         false,
         true},
    };
    // The mouse is on the second monitor for all rows, so those that do not use it also prove that
    // it is ignored.
    Screen().Move(kOnSecond);
    for (const auto& row : cases) {
        // A copy, because ComputePlacement writes both rectangles into the record.
        C_FLib__FormSize record = row.sent;
        const S_Placement placement = ComputePlacement(record, kFrame, row.wish);
        EXPECT_EQ(record.windowRect.value, row.window) << row.what;
        // Holds for each row, whichever rectangle was sent. A window of width 0 has a content of
        // width -8.
        const S_Rect4 content{row.window.left + 4, row.window.top + 24, row.window.right - 8, row.window.bottom - 28};
        EXPECT_EQ(record.contentRect.value, content) << row.what;
        EXPECT_EQ(placement.hasSize, row.hasSize) << row.what;
        EXPECT_EQ(placement.maximise, row.isMaximised) << row.what;
    }
}

TEST_F(Placement, AtTheMouseStaysOnItsMonitor)
{
    const struct
    {
        CPoint mouse;
        S_Rect4 size, window;
        // With a caption the window starts 20 left of the mouse and 30 above it, without one right
        // at the mouse. At 990, 750 it is pushed back to 1000 - 300 = 700 and 760 - 150 = 610, and
        // a window larger than the monitor is cut to its size.
        bool hasCaption = true;
    } cases[] = {{kOnFirst, {0, 0, 300, 150}, {80, 70, 300, 150}},
                 {kOnFirst, {0, 0, 300, 150}, {100, 100, 300, 150}, false},
                 {{990, 750}, {0, 0, 300, 150}, {700, 610, 300, 150}},
                 {{1005, 5}, {0, 0, 300, 150}, {1000, 0, 300, 150}},
                 {kOnSecond, {0, 0, 900, 700}, {1000, 0, 800, 600}}};
    for (const auto& row : cases) {
        Screen().Move(row.mouse);
        EXPECT_EQ(PlaceAtCursor(row.size, row.hasCaption), row.window) << row.mouse.x << ' ' << row.size.right;
    }
}

TEST_F(Placement, OrdersOfTheServerMoveAWindow)
{
    const struct
    {
        const char* what;
        WindowOperation operation;
        // Edges, not sizes. A window brought back into sight ends up 25 inside the border: at 25
        // on the left, or with its lower edge at 760 - 25 = 735.
        CRect before, after;
    } cases[] = {
        {"centred on the monitor with the mouse", kCentreWindow, {10, 20, 310, 170}, {1250, 225, 1550, 375}},
        {"to the mouse", kMoveToCursor, {10, 20, 310, 170}, {1500, 300, 1800, 450}},
        {"to the mouse, and back onto the monitor", kMoveToCursor, {10, 20, 410, 420}, {1400, 200, 1800, 600}},
        {"in sight already", kIntoVisibleArea, {10, 20, 310, 170}, {10, 20, 310, 170}},
        {"left of the screen, and then a little inwards", kIntoVisibleArea, {-100, 20, 200, 170}, {25, 20, 325, 170}},
        {"below the screen", kIntoVisibleArea, {10, 700, 310, 850}, {10, 585, 310, 735}},
        {"larger than the monitor", kIntoVisibleArea, {-20, -20, 1100, 900}, {0, 0, 1000, 760}},
        {"no order for a place", kToBottom, {-100, 20, 200, 170}, {-100, 20, 200, 170}},
    };
    // Only centring and moving to the mouse go to the second monitor. The rows for the visible
    // area stay on the window's own one.
    Screen().Move(kOnSecond);
    CWnd window;
    window.CreateEx(0, nullptr, u"", WS_POPUP, 0, 0, 10, 10, 0, 0);
    for (const auto& row : cases) {
        // The same window serves all rows, so each one first puts it back to its own starting
        // place.
        window.MoveWindow(row.before);
        MoveByOperation(window, row.operation);
        EXPECT_EQ(window.WindowRect(), row.after) << row.what;
    }
    window.DestroyWindow();
}

} // namespace
} // namespace client
