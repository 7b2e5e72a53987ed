/*
 * Checks Region against a plain set of pixels: both go through the same random operations and must
 * agree after every step. A second test combines regions by handle and uses one as a clip, then
 * makes sure that deleted handles are refused.
 */
#include "tests/platform/draw_canvas.h"

#include <gtest/gtest.h>

#include <bitset>
#include <random>

namespace platform {

namespace {

constexpr int kSide = 24;
using Bits = std::bitset<kSide * kSide>;

// A pixel at x, y is bit y * 24 + x. The areas of the rectangles add up to the number of bits only
// if no pixel is covered twice, so this also checks that the rectangles of a region are disjoint.
Bits BitsOf(const Region& region)
{
    Bits bits;
    int area = 0;
    for (const RECT& rect : region) {
        area += (rect.right - rect.left) * (rect.bottom - rect.top);
        for (int y = rect.top; y < rect.bottom; ++y)
            for (int x = rect.left; x < rect.right; ++x)
                bits.set(static_cast<size_t>(y * kSide + x));
    }
    EXPECT_EQ(area, static_cast<int>(bits.count())) << "rectangles overlap";
    return bits;
}

} // namespace

TEST(Region, AgreesWithSetsOfPixels)
{
    // The seed is fixed, so a failing step fails again in the next run.
    std::mt19937 random(7);
    const auto rect = [&] {
        // Returns a number from the given one to 24, both included. Right and bottom are
        // exclusive, so 24 is a valid edge, and equal edges give empty rectangles, which must work
        // too.
        const auto pick = [&](int from) { return from + static_cast<int>(random() % (kSide - from + 1)); };
        const int left = pick(0), top = pick(0);
        return RECT{left, top, pick(left), pick(top)};
    };
    Region region;
    Bits bits;
    for (int step = 0; step < 3000; ++step) {
        Region other = rect();
        if (step % 3 == 0)
            other.Unite(rect());
        const Bits otherBits = BitsOf(other);
        // Intersecting shrinks the region quickly, so it happens in just a quarter of its turns.
        // In the others nothing changes, and the comparison still runs.
        switch (random() % 5) {
        case 0:
        case 1:
            region.Unite(other);
            bits |= otherBits;
            break;
        case 2:
            region.Subtract(other);
            bits &= ~otherBits;
            break;
        case 3:
            region.ExclusiveOr(other);
            bits ^= otherBits;
            break;
        default:
            if (step % 4 == 0) {
                region.Intersect(other);
                bits &= otherBits;
            }
        }
        ASSERT_EQ(BitsOf(region), bits) << step;
        ASSERT_EQ(region.IsEmpty(), bits.none());
        const POINT point = {static_cast<LONG>(random() % kSide), static_cast<LONG>(random() % kSide)};
        ASSERT_EQ(region.Contains(point), bits.test(static_cast<size_t>(point.y * kSide + point.x)));
        const RECT asked = rect();
        const Bits askedBits = BitsOf(asked);
        ASSERT_EQ(region.Intersects(asked), (askedBits & bits).any());
    }
}

TEST(Region, HandlesCombineIntoShapes)
{
    const HRGN round = CreateEllipticRgn(0, 0, 10, 6);
    const HRGN hole = CreateRectRgn(3, 2, 7, 4);
    // The target is also a source, so the result must not overwrite what is still being read.
    EXPECT_EQ(CombineRgn(round, round, hole, RGN_DIFF), COMPLEXREGION);
    Canvas canvas(10, 6);
    SelectClipRgn(canvas.dc, round);
    const RECT all{0, 0, 10, 6};
    FillRect(canvas.dc, &all, GetStockObject(BLACK_BRUSH));
    EXPECT_EQ(canvas.Rows(), (Rows{
                                 "..######..",
                                 ".########.",
                                 "###....###",
                                 "###....###",
                                 ".########.",
                                 "..######..",
                             }));
    DeleteObject(round);
    // A deleted handle is an error as a source, as a target and as a clip.
    EXPECT_EQ(CombineRgn(hole, round, hole, RGN_OR), ERROR_REGION);
    EXPECT_EQ(CombineRgn(round, hole, 0, RGN_COPY), ERROR_REGION);
    DeleteObject(hole);
    EXPECT_EQ(SelectClipRgn(canvas.dc, round), ERROR_REGION);
}

} // namespace platform
