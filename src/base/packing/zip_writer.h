// Packs one block of bytes as an archive with a single entry, in memory.
#pragma once

#include "base/text/string_a.h"

#include "platform/system/threads.h"

namespace client {

// Holds the archive for its maker.
struct C_ZipTS
{
    C_StringA archive;
};

// Packing keeps no state between calls, so nobody has to hold it; whoever packs several blocks as one step may.
inline CRITICAL_SECTION g_ZipLock;

// The name's bytes stand in the archive as they are; beyond ASCII they should be UTF-8.
void CreateZipFromBuffer(C_StringA& result, const char* name, const void* data, int32_t size);

} // namespace client
