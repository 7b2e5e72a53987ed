// A copy of what the server has of a window's picture, so that only different pixels are sent over the connection.
#pragma once

#include "platform/display/display.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace platform::x11 {

// All calls must come in the order in which the server gets the requests.
class SentPixels
{
public:
    void Resize(int width, int height); // after a change of size, everything is sent again
    void Lose(const Region& area) { mKnown.Subtract(area); }
    void Move(const PictureMove& move);

    struct Part
    {
        RECT area;
        std::optional<uint32_t> colour; // set when the whole part has this colour
        bool operator==(const Part&) const = default;
    };
    // Returns the parts of the area that must be sent; later parts cover earlier ones. `pixels` only holds those of the
    // area.
    std::vector<Part> Update(const RECT& area, const uint32_t* pixels);

private:
    uint32_t* Row(int x, int y) { return mPixels.data() + static_cast<size_t>(y) * static_cast<size_t>(mWidth) + x; }

    int mWidth = 0;
    int mHeight = 0;
    std::vector<uint32_t> mPixels;
    Region mKnown; // the area that the server has
};

} // namespace platform::x11
