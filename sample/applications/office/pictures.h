// The large pictures of the office's ribbon, as PNG files.
#pragma once

#include <cstdint>
#include <vector>

namespace sample {

enum class OfficePicture { Letter, Glass };

std::vector<uint8_t> DrawOfficePicture(OfficePicture which);

} // namespace sample
