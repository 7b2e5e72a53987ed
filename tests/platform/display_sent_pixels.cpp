// When pixels are sent over the connection, the server must still show exactly what the program has drawn.
#include "platform/display/x11/sent_pixels.h"

#include "platform/draw/gdi.h"

#include <gtest/gtest.h>

#include <random>

namespace platform::x11 {
namespace {

// Checks SentPixels against a plain model: one copy of a small picture stands for what the program
// has drawn, another for what the server shows. Random drawing, moves and losses change them,
// while the area to be sent collects in a region until an update applies the returned parts to the
// server's copy. Then both must be equal. Shorter tests cover a new size and a picture that hardly
// changes.
constexpr int kWidth = 40;
constexpr int kHeight = 30;
constexpr RECT kAll = {0, 0, kWidth, kHeight};

// A plain picture that is changed pixel by pixel, for comparison.
struct Copy
{
    uint32_t& At(int x, int y) { return pixels[static_cast<size_t>(y * kWidth + x)]; }
    std::vector<uint32_t> Take(const RECT& area)
    {
        std::vector<uint32_t> taken;
        for (int y = area.top; y < area.bottom; ++y)
            for (int x = area.left; x < area.right; ++x)
                taken.push_back(At(x, y));
        return taken;
    }
    void Fill(const Region& area, uint32_t colour)
    {
        for (const RECT rect : area)
            for (int y = rect.top; y < rect.bottom; ++y)
                for (int x = rect.left; x < rect.right; ++x)
                    At(x, y) = colour;
    }
    // Moves a part of the picture. Returns the area whose source lies outside of it, which must be drawn again.
    Region Move(const PictureMove& move)
    {
        // Source and target may overlap, so pixels are read from a copy. Moving to the right by 1
        // in place would repeat the first column along the whole row.
        Copy former = *this;
        Region to(Intersection(move.To(), kAll));
        Region from(Intersection(move.from, kAll));
        from.Offset(move.by.x, move.by.y);
        for (const RECT rect : to)
            for (int y = rect.top; y < rect.bottom; ++y)
                for (int x = rect.left; x < rect.right; ++x)
                    if (const POINT source = {x - move.by.x, y - move.by.y}; PtInRect(&kAll, source))
                        At(x, y) = former.At(source.x, source.y);
        // The source is cut to the picture before it is shifted, so what remains has no source.
        // {35, 0, 45, 10} moved by -10 aims at {25, 0, 35, 10}, finds pixels for {25, 0, 30, 10}
        // and returns {30, 0, 35, 10}.
        to.Subtract(from);
        return to;
    }

    std::vector<uint32_t> pixels = std::vector<uint32_t>(kWidth * kHeight);
};

TEST(SentPixels, ANewSizeIsSentAsAWhole)
{
    SentPixels sent;
    for (const int width : {4, 6, 5}) {
        sent.Resize(width, 2);
        // All pixels are 0, so a new size must be sent even if the picture holds nothing but
        // zeros.
        const std::vector<uint32_t> black(static_cast<size_t>(width) * 2);
        EXPECT_FALSE(sent.Update({0, 0, width, 2}, black.data()).empty()) << width;
    }
}

TEST(SentPixels, TheServerHasTheWholePictureAfterMovesAndLosses)
{
    std::mt19937 random(5);
    const auto upTo = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    const auto anyArea = [&] {
        const POINT corner = {upTo(kWidth), upTo(kHeight)};
        // The area is neither empty nor beyond the picture: with corner.x = 39 the right side is
        // 39 + 1 + 0 = 40.
        return RECT{corner.x, corner.y, corner.x + 1 + upTo(kWidth - corner.x),
                    corner.y + 1 + upTo(kHeight - corner.y)};
    };
    SentPixels sent;
    sent.Resize(kWidth, kHeight);
    Copy program;
    Copy server;
    // The program draws with 0 to 2, so 99, 98 and 97 mark pixels of the server that are wrong
    // until they are sent.
    server.Fill(kAll, 99);
    Region damage(kAll);
    size_t travelled = 0;
    size_t painted = 0;
    for (int step = 0; step < 3000; ++step) {
        const RECT area = anyArea();
        switch (random() % 4) { // a loss may come before a move, too
        case 0:
            program.Fill(area, random() % 3);
            damage.Unite(area);
            break;
        case 1: { // like scrolling
            const PictureMove move = {area, {upTo(21) - 10, upTo(21) - 10}, 1};
            // Pixels that still wait are outdated on the server, and its move copies them as they
            // are. So the place where they arrive is damaged too.
            damage.Unite(move.Carried(damage));
            program.Move(move);
            const Region lost = server.Move(move);
            sent.Move(move);
            server.Fill(lost, 98);
            // This follows the move, because the lost area is given where the pixels arrive, not
            // where they came from.
            sent.Lose(lost);
            damage.Unite(lost);
            break;
        }
        case 2:
            if (step % 5)
                break;
            server.Fill(area, 97);
            sent.Lose(area);
            damage.Unite(area);
            break;
        default:
            // Carried damage can reach over the edge, where Copy::At would read outside of its
            // pixels.
            damage.Intersect(kAll);
            for (const RECT rect : std::exchange(damage, {})) {
                painted += program.Take(rect).size();
                for (const auto& [part, colour] : sent.Update(rect, program.Take(rect).data())) {
                    EXPECT_EQ(Intersection(part, rect), part);
                    if (colour) {
                        server.Fill(part, *colour);
                        continue;
                    }
                    for (int y = part.top; y < part.bottom; ++y)
                        for (int x = part.left; x < part.right; ++x, ++travelled)
                            server.At(x, y) = program.At(x, y);
                }
            }
            ASSERT_EQ(server.pixels, program.pixels) << step;
        }
    }
    EXPECT_LT(travelled, painted);
}

TEST(SentPixels, OnlyChangedPixelsAreSent)
{
    SentPixels sent;
    Copy picture;
    const auto update = [&] {
        // Setting the same size again must not forget what was sent, or the second update below
        // would not be empty.
        sent.Resize(kWidth, kHeight); // usually it is the same size
        return sent.Update(kAll, picture.pixels.data());
    };
    using Parts = std::vector<SentPixels::Part>;
    for (const SentPixels::Part& part : update())
        EXPECT_EQ(part.colour, 0u) << "one colour goes without its pixels";
    EXPECT_TRUE(update().empty());
    picture.At(3, 2) = picture.At(7, 4) = picture.At(20, 25) = 1;
    // (3, 2) and (7, 4) are close and share a part, whose right and bottom sides are exclusive,
    // hence 8 and 5. The distant pixel gets its own.
    EXPECT_EQ(update(), (Parts{{{3, 2, 8, 5}, {}}, {{20, 25, 21, 26}, {}}}));
}

} // namespace
} // namespace platform::x11
