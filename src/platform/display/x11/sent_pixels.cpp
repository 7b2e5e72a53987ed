/*
 * Compares new pixels with a copy of those sent before, and describes the differences as fills and
 * blocks of pixels. mKnown tells where the copy is valid: Resize empties it, Move carries it along
 * with the picture, and Update adds the area that it is given. The caller must therefore send all
 * parts that Update returns, or the copy no longer matches the server.
 */
#include "platform/display/x11/sent_pixels.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace platform::x11 {

void SentPixels::Resize(int width, int height)
{
    if (width == mWidth && height == mHeight)
        return;
    mWidth = width;
    mHeight = height;
    // These zeros are not compared with anything: while mKnown is empty, Update treats every tile
    // as changed.
    mPixels.assign(static_cast<size_t>(width) * static_cast<size_t>(height), 0);
    mKnown = {};
}

void SentPixels::Move(const PictureMove& move)
{
    const RECT all = {0, 0, mWidth, mHeight};
    Region carried = move.Carried(mKnown);
    // Row does not check its arguments, so the target must lie inside the picture.
    carried.Intersect(all);
    mKnown.Subtract(move.To());
    mKnown.Unite(carried);
    const RECT to = carried.Bounds();
    const auto size = static_cast<size_t>(to.right - to.left) * sizeof(uint32_t);
    for (int i = 0; i < to.bottom - to.top; ++i) {
        // This order moves each row before another one overwrites it.
        const int y = move.by.y > 0 ? to.bottom - 1 - i : to.top + i;
        // In a move down by 1 with a bottom of 10, row 9 takes row 8 first. In a sideways move,
        // source and target share a row and may overlap, hence memmove.
        std::memmove(Row(to.left, y), Row(to.left - move.by.x, y - move.by.y), size);
    }
}

namespace {

// Returns the smallest rectangle that contains all wanted pixels of the area.
template <class IsWanted> RECT FindBounds(const RECT& area, IsWanted isWanted)
{
    // Starts inside out, so that the first wanted pixel sets all sides. Without one, left is not
    // below right at the end.
    RECT found = {area.right, area.bottom, area.left, area.top};
    for (int y = area.top; y < area.bottom; ++y) {
        int first = area.left;
        while (first < area.right && !isWanted(first, y))
            ++first;
        if (first == area.right)
            continue;
        int last = area.right - 1;
        while (!isWanted(last, y))
            --last;
        found = {std::min<LONG>(found.left, first), std::min<LONG>(found.top, y), std::max<LONG>(found.right, last + 1),
                 y + 1};
    }
    return found.left < found.right ? found : RECT{};
}

int PixelCount(const RECT& area)
{
    return (area.right - area.left) * (area.bottom - area.top);
}

// Adjacent parts of one colour are joined.
void AddPart(std::vector<SentPixels::Part>& parts, const SentPixels::Part& part)
{
    // Only the last part is tried, which keeps the order of drawing. For example, {0, 0, 16, 8}
    // and {16, 0, 32, 8} become {0, 0, 32, 8}.
    if (!parts.empty() && part.colour && parts.back().colour == part.colour) {
        RECT& last = parts.back().area;
        if (last.right == part.area.left && last.top == part.area.top && last.bottom == part.area.bottom) {
            last.right = part.area.right;
            return;
        }
    }
    parts.push_back(part);
}

} // namespace

// Works by tiles, because forms are mostly plain areas with a few words.
std::vector<SentPixels::Part> SentPixels::Update(const RECT& area, const uint32_t* pixels)
{
    constexpr int kTileWidth = 16;
    constexpr int kTileHeight = 8;
    constexpr int kRequest = 12; // a request costs as much as this many pixels
    Region unknown(area);
    unknown.Subtract(mKnown);
    // One unknown pixel is enough to treat all tiles of the area as changed.
    const bool isKnown = unknown.IsEmpty();
    mKnown.Unite(area);
    const auto at = [&](int x, int y) {
        return pixels[static_cast<ptrdiff_t>(y - area.top) * (area.right - area.left) + x - area.left];
    };
    std::vector<Part> parts;
    for (int y = area.top; y < area.bottom; y += kTileHeight) {
        for (int x = area.left; x < area.right; x += kTileWidth) {
            const RECT tile = {x, y, std::min<LONG>(x + kTileWidth, area.right),
                               std::min<LONG>(y + kTileHeight, area.bottom)};
            RECT changed =
                isKnown ? FindBounds(tile, [&](int px, int py) { return at(px, py) != *Row(px, py); }) : tile;
            if (PixelCount(changed) == 0)
                continue;
            // In most tiles the colour of a corner covers almost everything. It is then filled first, and only the rest
            // is sent as pixels.
            RECT others = changed;
            uint32_t colour = 0;
            for (const uint32_t corner : {at(changed.left, changed.top), at(changed.right - 1, changed.bottom - 1)}) {
                const RECT rest = FindBounds(changed, [&](int px, int py) { return at(px, py) != corner; });
                if (PixelCount(rest) < PixelCount(others)) {
                    others = rest;
                    colour = corner;
                }
            }
            // With 128 changed pixels and 20 others, 32 < 128, so a fill and 20 pixels are sent.
            // With 120 others, 132 is too much and all 128 go as pixels. After a fill, `changed`
            // holds the others, perhaps none.
            if (PixelCount(others) + kRequest < PixelCount(changed))
                AddPart(parts, {std::exchange(changed, others), colour});
            if (PixelCount(changed) > 0)
                AddPart(parts, {changed, {}});
        }
    }
    // The copy is updated last, because the tiles are compared with its old pixels. `at` must not
    // be used from here on, since this loop advances the `pixels` that it reads.
    for (int y = area.top; y < area.bottom; ++y, pixels += area.right - area.left)
        std::copy_n(pixels, area.right - area.left, Row(area.left, y));
    return parts;
}

} // namespace platform::x11
