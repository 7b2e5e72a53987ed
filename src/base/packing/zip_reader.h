// Unpacks an archive in memory that holds a single member: a compressed package of the server, an upload.
#pragma once

#include "base/text/string_a.h"

#include <span>

namespace client {

struct C_ZipReader
{
    // Returns false, with name and data empty, when the archive has more than one member or the member cannot be
    // unpacked completely.
    bool Open(std::span<const uint8_t> archive);

    C_StringA name;
    C_StringA data;          // null only after a failure
    int32_t prefixBytes = 0; // number of bytes in front of the archive; also set when unpacking failed
};

} // namespace client
