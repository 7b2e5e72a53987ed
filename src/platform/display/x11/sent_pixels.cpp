#include "platform/display/x11/sent_pixels.h"

#include <algorithm>
#include <cstring>

namespace platform::x11 {

void SentPixels::Resize(int width, int height)
{
    if (width == mWidth && height == mHeight)
        return;
    mWidth = width;
    mHeight = height;
    mPixels.assign(static_cast<size_t>(width) * static_cast<size_t>(height), 0);
    mKnown = {};
}

void SentPixels::Move(const PictureMove& move)
{
    const Region carried = move.Carried(mKnown);
    mKnown.Subtract(move.To());
    const RECT to = Intersection(Intersection(move.To(), {0, 0, mWidth, mHeight}),
                                 Moved({0, 0, mWidth, mHeight}, move.by.x, move.by.y));
    if (IsRectEmpty(to))
        return;
    mKnown.Unite(carried);
    mKnown.Intersect(RECT{0, 0, mWidth, mHeight});
    const int rows = to.bottom - to.top;
    for (int i = 0; i < rows; ++i) {
        const int y = move.by.y > 0 ? to.bottom - 1 - i : to.top + i; // what is still needed is not written over
        std::memmove(Row(to.left, y), Row(to.left - move.by.x, y - move.by.y),
                     static_cast<size_t>(to.right - to.left) * 4);
    }
}

std::vector<RECT> SentPixels::Update(const RECT& area, const uint32_t* pixels)
{
    constexpr int kGap = 8; // equal rows between two parts; fewer go along
    Region unknown(area);
    unknown.Subtract(mKnown);
    const bool isKnown = unknown.IsEmpty();
    mKnown.Unite(area);
    const auto width = static_cast<size_t>(area.right - area.left);
    std::vector<RECT> parts;
    for (int y = area.top; y < area.bottom; ++y, pixels += width) {
        uint32_t* const sent = Row(area.left, y);
        if (isKnown && std::memcmp(sent, pixels, width * 4) == 0)
            continue;
        size_t first = 0;
        size_t end = width;
        if (isKnown) {
            first = static_cast<size_t>(std::mismatch(pixels, pixels + width, sent).first - pixels);
            while (end > first + 1 && pixels[end - 1] == sent[end - 1])
                --end;
        }
        std::copy(pixels + first, pixels + end, sent + first);
        const RECT row{area.left + static_cast<LONG>(first), y, area.left + static_cast<LONG>(end), y + 1};
        if (!parts.empty() && y - parts.back().bottom < kGap)
            parts.back() = Bounds(parts.back(), row);
        else
            parts.push_back(row);
    }
    return parts;
}

} // namespace platform::x11
