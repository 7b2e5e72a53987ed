/*
 * Keeps a sorted list of distinct colours by binary search on Key, which orders by red, then blue,
 * then green. Add relies on Find for the place, which may be one past the last colour.
 */
#include "graphics/decoders/colour_set.h"

#include <algorithm>

namespace client {

int32_t S_ColourSet::Find(S_PaletteColour colour, bool insert) const
{
    const auto place = std::lower_bound(colours.begin(), colours.end(), colour,
                                        [](S_PaletteColour a, S_PaletteColour b) { return Key(a) < Key(b); });
    const bool found = place != colours.end() && Key(*place) == Key(colour);
    return found || insert ? static_cast<int32_t>(place - colours.begin()) : -1;
}

int32_t S_ColourSet::Add(S_PaletteColour colour)
{
    const int32_t place = Find(colour, true);
    // Inserting moves the later colours up by one, so indexes returned earlier may no longer fit.
    if (place == static_cast<int32_t>(colours.size()) || Key(colours[place]) != Key(colour))
        colours.insert(colours.begin() + place, colour);
    return place;
}

} // namespace client
