// Pictures that the user can move with the mouse.

#include "tests/client_run.h"

#include "widgets/graphic_mover.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Graphic;
using sample::S_Event;
using sample::Server;

namespace moving_pictures_test {

// Checks what Fit makes of a wanted place for a picture 50 long that stood at 7. The far end
// counts against the maximum: 180 in 0 to 200 becomes 150. With the maximum 195, 147 may be 145 at
// most and lands on 140, the last grid place inside.
TEST(MovingPictures, StayWithinTheirLimitsAndOnTheGrid)
{
    constexpr int32_t kLength = 50, kBefore = 7;
    struct
    {
        int32_t minimum, maximum, grid, wanted, place;
    } cases[] = {
        {0, 200, 1, -20, 0},     {0, 200, 1, 180, 150},  {0, 200, 10, 14, 10},      {0, 200, 10, 15, 20},
        {3, 200, 10, 4, 10},     {0, 195, 10, 147, 140}, {-100, 200, 10, -14, -10}, {0, 20, 1, 30, 0},
        {2, 55, 10, 4, kBefore}, {0, 200, 0, 33, 33},
    };
    // A range shorter than the picture (0 to 20) yields the minimum. The range 2 to 55 leaves 2 to
    // 5, where no multiple of 10 lies, so the picture stays at 7. A grid of 0 leaves 33 as it is.
    for (const auto& c : cases) {
        S_GrafikMover mover;
        mover.minimum[kVertical] = c.minimum;
        mover.maximum[kVertical] = c.maximum;
        mover.grid[kVertical] = c.grid;
        EXPECT_EQ(mover.Fit(kVertical, c.wanted, kLength, kBefore), c.place) << c.minimum << " " << c.wanted;
    }
    EXPECT_EQ(S_GrafikMover().Fit(kHorizontal, -5000, kLength, 0), -5000) << "no limits";
}

TEST(MovingPictures, ReportTheirPlace)
{
    constexpr int32_t kForm = 100, kPicture = 200, kOther = 201, kSecond = 202;
    const TestStage stage;
    Server server(Commands().Show(Form(kForm, "Map")
                                      .Add(Graphic(kPicture, 4).At(20, 20, 16, 16).Movable({0, 200, 0, 100}, 10, 10))
                                      .Add(Graphic(kSecond, 4).At(20, 150, 16, 16).Movable({0, 200, 0, 300}, 0, 0))
                                      .Add(sample::Label(kOther, "").At(60, 20, 100, 40).Colours(0, 0x0000FF))));
    ClientRun run(server);
    // Drops events of other kinds and of the other picture until one fits. A code of -1 ends the
    // wait, and the numbers are then expected to be empty.
    const auto next = [&server](int32_t picture) {
        S_Event event;
        do
            event = server.NextEvent(300);
        while (event.code != -1 && (event.code != COM_Msk_UpdatePosSize || event.element != picture));
        return event.numbers;
    };
    CRect place = run.Find(kPicture).GetWindow()->WindowRect();
    const POINT start = place.CenterPoint();
    Screen().Move(start).Press().Move(POINT{start.x + 52, start.y + 3});
    // Left 20 + 52 = 72 and top 20 + 3 = 23 snap to 70 and 20 on the grid of 10.
    EXPECT_EQ(next(kPicture), (std::vector<int64_t>{70, 20, 0, 0}));
    Screen().Move(POINT{start.x + 500, start.y}).Release();
    // The picture is 16 wide, so its left edge may reach 184, which is 180 on the grid.
    EXPECT_EQ(next(kPicture), (std::vector<int64_t>{180, 20, 0, 0}));
    EXPECT_EQ(next(kPicture), (std::vector<int64_t>{180, 20, 0, 0})) << "the end";
    Screen().Drag(POINT{start.x + 160, start.y}, POINT{start.x + 60, start.y});
    place = run.Find(kPicture).GetWindow()->WindowRect();
    // The centre less half the width, 8, is the left edge at the start; the drag ends 60 to the
    // right of it.
    EXPECT_EQ(place.left, start.x - 8 + 60);
    EXPECT_EQ(Screen().Pixel({place.left, place.top}), 0x0000FFu) << "what lies under it shows through";

    Screen().Drag(POINT{start.x, start.y + 130}, POINT{start.x + 9, start.y + 120});
    EXPECT_EQ(next(kSecond), (std::vector<int64_t>{29, 140, 0, 0})) << "only the end without a grid";
    EXPECT_TRUE(next(kSecond).empty());

    const CRect before = run.Find(kPicture).GetWindow()->WindowRect();
    Screen().Move(before.CenterPoint()).Press().Move(POINT{start.x, start.y + 40}).Key(VK_ESCAPE).Release();
    EXPECT_EQ(CRect(run.Find(kPicture).GetWindow()->WindowRect()), before) << "the user gives the move up";
    // Skips the report of the move itself; the one after it tells the server that the picture is
    // back at 80, 20.
    next(kPicture);
    EXPECT_EQ(next(kPicture), (std::vector<int64_t>{80, 20, 0, 0}));
}

} // namespace moving_pictures_test
