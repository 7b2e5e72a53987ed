// Which edges of a panel the user can drag, and how far.
#include "forms/windows/slider_window.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Each case grabs at one point and drops at another; only the difference counts. Grabbing x 198
// and dropping at 230 moves the right edge by 32, from 200 to 232, while the vertical movement is
// ignored.
TEST(Sliding, EdgesFollowTheMouseAndNeverCross)
{
    constexpr RECT kRect{100, 100, 200, 180};
    struct
    {
        // Points a little outside the panel count too: 93 lies 7 pixels before the edge at 100 and
        // moves the whole panel.
        POINT grab;
        POINT drop;
        uint32_t edges;
        UINT cursor;
        RECT result;
    } cases[] = {
        {{150, 140}, {170, 140}, 0, 0, kRect},
        {{198, 140}, {230, 10}, kDragRight, IDC_SIZEWE, {100, 100, 232, 180}},
        {{102, 140}, {302, 140}, kDragLeft, IDC_SIZEWE, {200, 100, 200, 180}},
        {{150, 101}, {150, 300}, kDragTop, IDC_SIZENS, {100, 180, 200, 180}},
        {{102, 178}, {92, 188}, kDragLeft | kDragBottom, IDC_SIZENESW, {90, 100, 200, 190}},
        {{102, 102}, {92, 92}, kDragLeft | kDragTop, IDC_SIZENWSE, {90, 90, 200, 180}},
        {{93, 93}, {193, 193}, kMoves | kDragEdges, IDC_SIZEALL, {200, 200, 300, 280}},
    };
    for (const auto& c : cases) {
        const uint32_t edges = HitTestSizingEdge(true, kRect, c.grab);
        EXPECT_EQ(edges, c.edges) << c.grab.x << ' ' << c.grab.y;
        EXPECT_EQ(GetSizingCursor(edges), c.cursor);
        const RECT result = DragEdges(kRect, edges, c.drop.x - c.grab.x, c.drop.y - c.grab.y);
        EXPECT_TRUE(EqualRect(&result, &c.result)) << c.grab.x << ' ' << c.grab.y;
    }
    // The same point that moves the panel above hits nothing when the first argument is false.
    EXPECT_EQ(HitTestSizingEdge(false, kRect, {93, 93}), 0U);
}

} // namespace
} // namespace client
