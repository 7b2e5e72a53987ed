// Metafiles with 16-bit numbers, as old programs wrote them.
#pragma once

#include "platform/system/types.h"

#include <span>
#include <vector>

namespace platform {

// The same drawing as an enhanced metafile. `extent`: its size in the units of its records, where it does not say it
// itself. Empty for bytes that are none.
std::vector<BYTE> FromOldMetafile(std::span<const BYTE> file, SIZE extent);

} // namespace platform
