// What happens while the user holds the mouse button over a calendar or a graph, and what the cursor says about it.

#include "tests/client_run.h"

#include "sample/elements/calendar.h"
#include "sample/elements/graph.h"
#include "views/appointments/calendar.h"
#include "views/pgv/viewer.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;

namespace held_mouse {

// The list must not scroll as soon as the drag arrives.
TEST(Calendars, ScrollWhereADragIsHeldNearAnEdge)
{
    // The heights are near the top, in the middle and near the bottom of a calendar that is 500
    // high. Near an edge the list goes one step that way, in the middle it stays.
    const struct
    {
        int32_t days;
        LONG y;
        int32_t scrolled;
    } cases[] = {{1, 45, -1}, {1, 250, 0}, {1, 490, 1}, {35, 30, -1}, {35, 250, 0}, {35, 490, 1}};
    for (const auto& [days, y, scrolled] : cases) {
        const TestStage stage;
        // From a Monday, 35 days make five whole weeks. The end is the last day itself, hence days
        // - 1: a single day begins and ends on the Monday.
        const C_Date monday = C_Date().GetMondayOfWeek();
        const sample::Server server(
            Commands().Show(Form(100, "Planner")
                                .Size(700, 500)
                                .Add(sample::Calendar(200, monday, monday.PlusDays(days - 1), {}).At(0, 0, 700, 500))));
        ClientRun run(server, 700, 500);
        auto& calendar = run.Find<C_Feme_Termine>(200);
        // The scroll state reads "across;down", and only the second number counts here.
        const auto position = [&] {
            int32_t unused, down = 0;
            std::sscanf(calendar.GetScrollStateString().GetText(), "%d;%d", &unused, &down);
            return down;
        };
        const int32_t former = position();
        // The first call, with true, is the arrival of the drag and must not scroll. Only the
        // later one, after the mouse has been held for a while, may move the list.
        calendar.ScrollUnderDrag({300, y}, true);
        EXPECT_EQ(position(), former) << days << " days at " << y;
        Screen().Wait(2000);
        calendar.ScrollUnderDrag({300, y}, false);
        EXPECT_EQ(position(), former + scrolled) << days << " days at " << y;
    }
}

// Members are made in the order of their declaration and destroyed in reverse. The run is built on
// the server, so it must stay below it.
class GraphCursors : public testing::Test
{
protected:
    // Updates one group of the graph's fields, in the order given, each as four bytes or as one.
    // The width must be the one that the graph reads for this group.
    void Change(uint32_t group, std::initializer_list<int32_t> fields, bool areBytes = false)
    {
        mRun.Take(sample::Update(100).Set(200, {group, [&](C_Buffer& buffer) {
                                                    for (const int32_t field : fields)
                                                        areBytes ? buffer.WriteInt8(field) : buffer.WriteInt32(field);
                                                }}));
    }
    static bool IsCursor(UINT id) { return GetCursor() == LoadCursor(0, id); }

    const TestStage mStage;
    sample::Server mServer{
        Commands()
            .Fonts({"Arial 14"})
            .Show(Form(100, "Plan")
                      .Size(700, 500)
                      .Add(sample::Graph(200, {{.id = 1, .text = "Order", .x = 40, .y = 400}}).At(0, 0, 700, 500)))};
    ClientRun mRun{mServer, 700, 500};
};

TEST_F(GraphCursors, SayWhatCanBeDoneWithANode)
{
    constexpr uint32_t kCursorGroup = 0x20000, kFlagGroup = 0x100000;
    Screen().Click(POINT{80, 80}).Move(POINT{84, 82});
    EXPECT_TRUE(IsCursor(IDC_SIZEALL)) << "it is selected, and can be moved";
    Screen().Click(POINT{500, 400}).Move(POINT{80, 80});
    // 0x8 and 0x4 have a cursor each, and 0xC, which is both, has a third one. The test does not
    // move the mouse in between: the change alone must bring the new cursor.
    for (const auto& [flags, cursor] : {std::pair{0x8, 151}, {0x4, 152}, {0xC, 150}}) {
        Change(kFlagGroup, {flags}, true);
        Change(kCursorGroup, {1});
        EXPECT_TRUE(IsCursor(static_cast<UINT>(cursor))) << flags;
    }
}

TEST_F(GraphCursors, ShowNoNewSizeWhenTheServerHasCancelledIt)
{
    constexpr uint32_t kDropGroup = 0x1000000;
    constexpr int32_t kCancelled = 2;
    // The cancelled round comes first, as it leaves the node at its old size, so the second one
    // finds the corner handle at (143, 103) again. That round shows that the same moves do resize
    // the node when nothing cancels them.
    for (const bool isCancelled : {true, false}) {
        Screen().Wait(1000).Click(POINT{80, 80}).Wait(1000).Move(POINT{143, 103}).Press().Move(POINT{163, 113});
        if (isCancelled)
            Change(kDropGroup, {kCancelled, sample::kNone});
        Screen().Move(POINT{170, 120}).Release().Wait(1000);
        bool isResized = false;
        for (sample::S_Event event; (event = mServer.NextEvent(100)).code != -1;)
            isResized |= sample::Graph::GetMoved(event).has_value();
        EXPECT_EQ(isResized, !isCancelled);
    }
}

TEST_F(GraphCursors, SayWhatComesOfADragWhichTheServerCanEnd)
{
    constexpr uint32_t kDropGroup = 0x1000000;
    constexpr int32_t kAllowed = 0, kForbidden = 1, kCancelled = 2;
    constexpr UINT kCopy = 155, kNotHere = 159;
    Screen().Move(POINT{80, 80}).Press().Move(POINT{110, 120});
    EXPECT_TRUE(IsCursor(IDC_SIZEALL));
    // The mouse rests here: the key alone must change the cursor.
    Screen().HoldKey(VK_CONTROL);
    EXPECT_TRUE(IsCursor(kCopy));
    Screen().LetKeyGo(VK_CONTROL);
    Change(kDropGroup, {kForbidden, sample::kNone});
    EXPECT_TRUE(IsCursor(kNotHere));
    Change(kDropGroup, {kAllowed, sample::kNone});
    EXPECT_TRUE(IsCursor(IDC_SIZEALL));
    // The drag is cancelled while the button is still down, so the release must not report a move.
    Change(kDropGroup, {kCancelled, sample::kNone});
    Screen().Release().Wait(1000);
    for (sample::S_Event event; (event = mServer.NextEvent(100)).code != -1;)
        EXPECT_FALSE(sample::Graph::GetMoved(event));
}

} // namespace held_mouse
