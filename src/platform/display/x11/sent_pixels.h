// What the server has of a window's picture, where pixels travel over the connection: only those go that are different.
#pragma once

#include "platform/display/display.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace platform::x11 {

// Hears of everything in the order in which the server does.
class SentPixels
{
public:
    void Resize(int width, int height); // another size: all will be sent again
    void Lose(const Region& area) { mKnown.Subtract(area); }
    void Move(const PictureMove& move);

    struct Part
    {
        RECT area;
        std::optional<uint32_t> colour; // of all of it
        bool operator==(const Part&) const = default;
    };
    // Answers which parts of the area have to be sent, later ones over earlier ones. `pixels` are those of the area
    // alone.
    std::vector<Part> Update(const RECT& area, const uint32_t* pixels);

private:
    uint32_t* Row(int x, int y) { return mPixels.data() + static_cast<size_t>(y) * static_cast<size_t>(mWidth) + x; }

    int mWidth = 0;
    int mHeight = 0;
    std::vector<uint32_t> mPixels;
    Region mKnown; // where the server has them
};

} // namespace platform::x11
