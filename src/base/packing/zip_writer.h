// Packs one block of bytes as an archive with a single entry, in memory.
#pragma once

#include "base/text/string_a.h"

#include "platform/system/threads.h"

namespace client {

// Owns the finished archive.
struct C_ZipTS
{
    C_StringA archive;
};

// Packing keeps no state between calls and needs no lock. A caller that packs several blocks as one step may hold this
// one.
inline CRITICAL_SECTION g_ZipLock;

// The name is stored byte by byte; names beyond ASCII should be UTF-8.
void CreateZipFromBuffer(C_StringA& result, const char* name, const void* data, int32_t size);

} // namespace client
