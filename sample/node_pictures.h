// The arrows with which people open and close the nodes of trees. Commands send them along with each tree.
#pragma once

#include <cstdint>
#include <vector>

namespace sample {

inline constexpr int32_t kClosedNode = 1'000'001, kOpenNode = 1'000'002;

std::vector<uint8_t> DrawNodeArrow(bool isOpen); // a PNG file

} // namespace sample
