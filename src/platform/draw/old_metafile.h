// Metafiles with 16-bit numbers, as old programs wrote them.
#pragma once

#include "platform/system/types.h"

#include <span>
#include <vector>

namespace platform {

// Returns the same drawing as an enhanced metafile, or nothing for bytes that are no such file. `extent` is its size in
// the units of its records, for files that don't state it.
std::vector<BYTE> FromOldMetafile(std::span<const BYTE> file, SIZE extent);

} // namespace platform
