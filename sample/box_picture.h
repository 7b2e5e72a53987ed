// A plain box, a little lighter at its top, as a PNG file. It can be stretched to any size.
#pragma once

#include <cstdint>
#include <vector>

namespace sample {

std::vector<uint8_t> DrawBox(uint32_t colour); // 0xRRGGBB

} // namespace sample
