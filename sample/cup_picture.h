// Draws a cup seen from above, as a PNG file, so that the demonstration needs no picture files.
#pragma once

#include <cstdint>
#include <vector>

namespace sample {

std::vector<uint8_t> DrawCup(uint32_t drinkColour); // 0xRRGGBB

} // namespace sample
