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
    const RECT all = {0, 0, mWidth, mHeight};
    Region carried = move.Carried(mKnown);
    carried.Intersect(all);
    mKnown.Subtract(move.To());
    mKnown.Unite(carried);
    const RECT to = carried.Bounds();
    const auto size = static_cast<size_t>(to.right - to.left) * sizeof(uint32_t);
    for (int i = 0; i < to.bottom - to.top; ++i) {
        const int y = move.by.y > 0 ? to.bottom - 1 - i : to.top + i; // no row is written over before it has moved
        std::memmove(Row(to.left, y), Row(to.left - move.by.x, y - move.by.y), size);
    }
}

std::vector<RECT> SentPixels::Update(const RECT& area, const uint32_t* pixels)
{
    constexpr int kGap = 8; // a part costs as much as some equal rows that go along with it
    Region unknown(area);
    unknown.Subtract(mKnown);
    const bool isKnown = unknown.IsEmpty();
    mKnown.Unite(area);
    const int width = area.right - area.left;
    std::vector<RECT> parts;
    for (int y = area.top; y < area.bottom; ++y, pixels += width) {
        uint32_t* const sent = Row(area.left, y);
        int first = 0;
        int end = width;
        if (isKnown) {
            first = static_cast<int>(std::mismatch(pixels, pixels + width, sent).first - pixels);
            while (end > first && pixels[end - 1] == sent[end - 1])
                --end;
        }
        if (first == end)
            continue;
        std::copy(pixels + first, pixels + end, sent + first);
        const RECT changed = {area.left + first, y, area.left + end, y + 1};
        if (!parts.empty() && y - parts.back().bottom < kGap)
            parts.back() = Bounds(parts.back(), changed);
        else
            parts.push_back(changed);
    }
    return parts;
}

} // namespace platform::x11
