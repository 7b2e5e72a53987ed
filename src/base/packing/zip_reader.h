// Unpacks an archive in memory that holds a single member: a compressed package of the server, an upload.
#pragma once

#include "base/text/string_a.h"

#include <span>

namespace client {

struct C_ZipReader
{
    // False, with name and data empty, for an archive with more than one member or with one that cannot be unpacked
    // whole.
    bool Open(std::span<const uint8_t> archive);

    C_StringA name;
    C_StringA data;          // null only after a failure
    int32_t prefixBytes = 0; // found in front of the archive, also when it could not be unpacked
};

} // namespace client
