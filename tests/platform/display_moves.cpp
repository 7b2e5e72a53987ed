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

} // namespace platform::x11
