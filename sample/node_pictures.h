// The arrows with which the user opens and closes the nodes of trees. Commands sends them with each tree.
#pragma once

#include <cstdint>
#include <vector>

namespace sample {

inline constexpr int32_t kClosedNode = 1'000'001, kOpenNode = 1'000'002;

std::vector<uint8_t> DrawNodeArrow(bool isOpen); // a PNG file

} // namespace sample
