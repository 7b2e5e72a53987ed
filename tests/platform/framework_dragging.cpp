// Drag and drop between windows.
#include "dragging.h"

#include "platform/framework/drag_outline.h"
#include "platform/system/system_values.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

// Checks a text drag between two windows and the outline that shows where something would be
// dropped. The giver's result and the taker's log must agree on each outcome: a drop that copies,
// a click that starts nothing, and a drag that enters the taker but ends outside. The outline is
// judged by its pixels alone.
TEST(Dragging, BringsATextToTheWindowUnderTheMouse)
{
    TestStage stage;
    TextGiver giver;
    giver.CreateEx(0, nullptr, u"giver", WS_POPUP | WS_VISIBLE, {0, 0, 100, 100}, nullptr, 0);
    TextTaker taker;
    taker.CreateEx(0, nullptr, u"taker", WS_POPUP | WS_VISIBLE, {100, 0, 300, 100}, nullptr, 0);
    taker.Open();

    Screen().Drag(POINT{50, 50}, POINT{200, 50});
    EXPECT_EQ(taker.log, "enter drop Gr\u00FC\u00DFe");
    EXPECT_EQ(giver.result, DROPEFFECT_COPY);

    // A click is not a drag, and a drop outside of the windows has no target.
    taker.log.clear();
    Screen().Click(POINT{20, 20});
    EXPECT_EQ(giver.result, DROPEFFECT_NONE);
    Screen().Drag(POINT{70, 50}, POINT{400, 50});
    EXPECT_EQ(taker.log, "enter leave ");
    EXPECT_EQ(giver.result, DROPEFFECT_NONE);
    EXPECT_EQ(GetCursor(), LoadCursor(0, IDC_NO)) << "nobody takes it there";
}

TEST(Dragging, DrawsAnOutlineOfTheNewPlace)
{
    TestStage stage;
    DragOutline outline;
    for (const int left : {10, 50}) {
        outline.ShowAt({left, 10, left + 100, 60});
        Screen().Run();
        // The frame is 3 pixels thick and the outline 100 wide, so columns 0 to 2 and 97 to 99 are
        // lit, while 3 and 96 already show what is behind.
        for (const int inside : {0, 2, 97, 99})
            EXPECT_EQ(Screen().Pixel({left + inside, 30}), GetSysColor(COLOR_HIGHLIGHT)) << inside;
        for (const int inside : {3, 96})
            EXPECT_NE(Screen().Pixel({left + inside, 30}), GetSysColor(COLOR_HIGHLIGHT)) << inside;
    }
    outline.ShowAt({}); // nothing can be dropped here
    Screen().Run();
    // This was the left edge of the last outline, at 50.
    EXPECT_NE(Screen().Pixel({50, 30}), GetSysColor(COLOR_HIGHLIGHT));
    outline.DestroyWindow();
}

} // namespace
} // namespace platform
