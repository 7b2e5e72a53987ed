// The arrows with which the user opens and closes the nodes of trees, and what a box of a graph shows without a
// picture: the client writes a text only on a picture. Commands sends them with each tree and graph.
#pragma once

#include <cstdint>
#include <vector>

namespace sample {

inline constexpr int32_t kClosedNode = 1'000'001, kOpenNode = 1'000'002, kEmptyBox = 1'000'003;

std::vector<uint8_t> DrawNodeArrow(bool isOpen); // a PNG file
std::vector<uint8_t> DrawEmptyBox();

} // namespace sample
