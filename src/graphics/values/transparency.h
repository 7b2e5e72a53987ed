// How transparent a picture is, as images remember it and cache files say it by their extension.
#pragma once

#include <cstdint>

namespace client {

enum Transparency : uint32_t {
    kOpaque = 0,
    kFullyTransparentPixels = 1,
    kPartlyTransparentPixels = 2,
    kNotAnalysed = 0x1000000,          // nobody has looked yet
    kTransparencyUnknown = 0x10000000, // there is no cache file that would say it
};

} // namespace client
