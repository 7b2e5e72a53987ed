#include "platform/display/x11/moves.h"

#include <gtest/gtest.h>

namespace platform::x11 {

// The program scrolls up by 10 rows, and draws a line before the server has moved its pixels.
TEST(Moves, WhatWasDrawnBeforeTheServerMovedItIsDrawnAgain)
{
    const PictureMove scroll = {{0, 10, 100, 100}, {0, -10}, 1};
    constexpr RECT kLine = {0, 40, 100, 50}, kCopyOfLine = {0, 30, 100, 40};
    Region wrong(kLine);
    wrong.Unite(kCopyOfLine);
    constexpr unsigned long kRequest = 7, kNone = 0;
    Moves moves;
    moves.NoteDrawn(kLine, scroll.number);
    EXPECT_EQ(moves.Follow(scroll, {}, kRequest), wrong);
    moves.NoteDrawn(kLine, scroll.number);
    EXPECT_TRUE(moves.Follow({scroll.from, scroll.by, 2}, {}, kRequest).IsEmpty()) << "it was drawn between the moves";
    EXPECT_EQ(moves.Follow({scroll.from, scroll.by, 3}, {}, kNone), Region(scroll.To())) << "the server moves nothing";
}

// A window goes away from above pixels that the server has just been told to move.
TEST(Moves, WhatTheServerHadNotIsDrawnWhereItWent)
{
    const PictureMove scroll = {{0, 10, 100, 100}, {0, -10}, 1};
    constexpr RECT kCovered = {0, 40, 100, 50};
    constexpr unsigned long kBefore = 6, kRequest = 7;
    Region both(kCovered);
    both.Unite(RECT{0, 30, 100, 40});
    Moves moves;
    moves.Follow(scroll, {}, kRequest);
    EXPECT_EQ(moves.Lost(kCovered, kBefore), both);
    EXPECT_EQ(moves.Lost(kCovered, kRequest), Region(kCovered)) << "it was covered again after the move";
    moves.Forget(kRequest);
    EXPECT_EQ(moves.Lost(kCovered, kBefore), Region(kCovered)) << "the server has told what was missing";
}

} // namespace platform::x11
