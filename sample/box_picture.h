// A plain box, a little lighter at its top, as a PNG file.
#pragma once

#include <cstdint>
#include <vector>

namespace sample {

std::vector<uint8_t> DrawBox(uint32_t colour); // 0xRRGGBB; the picture can be stretched to any size
std::vector<uint8_t> DrawOutlinedBox(uint32_t colour, int width, int height);

} // namespace sample
