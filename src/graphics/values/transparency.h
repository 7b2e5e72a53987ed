// How transparent a picture is. Images store it, and the extensions of cache files tell it.
#pragma once

#include <cstdint>

namespace client {

enum Transparency : uint32_t {
    kOpaque = 0,
    kFullyTransparentPixels = 1,
    kPartlyTransparentPixels = 2,
    kNotAnalysed = 0x1000000,          // the pixels were not analysed yet
    kTransparencyUnknown = 0x10000000, // there is no cache file whose extension would tell it
};

} // namespace client
