// The colours of an image, sorted for its palette.
#pragma once

#include "graphics/decoders/raw_image.h"

#include <vector>

namespace client {

struct S_ColourSet
{
    std::vector<S_PaletteColour> colours; // ascending by Key

    static constexpr uint32_t Key(S_PaletteColour colour)
    {
        return static_cast<uint32_t>(colour.red) << 16 | colour.blue << 8 | colour.green;
    }

    // Returns the index of an equal colour. Otherwise -1, or with `insert` the index where the colour belongs.
    int32_t Find(S_PaletteColour colour, bool insert) const;
    int32_t Add(S_PaletteColour colour);
};

} // namespace client
