// A cup seen from above, as a PNG file: the demonstration brings no files along.
#pragma once

#include <cstdint>
#include <vector>

namespace sample {

std::vector<uint8_t> DrawCup(uint32_t drinkColour); // 0xRRGGBB

} // namespace sample
