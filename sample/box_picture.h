// A plain box with a line around it, a little lighter at its top, as a PNG file.
#pragma once

#include <cstdint>
#include <vector>

namespace sample {

std::vector<uint8_t> DrawBox(uint32_t colour, int width, int height); // 0xRRGGBB

} // namespace sample
