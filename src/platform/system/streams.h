// Streams of the C runtime, also for text files whose lines end with CR LF.
#pragma once

#include "platform/system/types.h"

#include <cstdio>

namespace platform {

// Opens a file by its path (see MapPath). Without "b" a line feed is written as CR LF, and CR LF is read as one line
// feed; with "b" nothing changes. Streams opened for appending always write at the end and lock out no other user.
// Returns null, with the last error set, on failure. The stream is an ordinary one: fprintf, fgets, fwrite, fflush and
// fclose work on it.
std::FILE* OpenStream(const WCHAR* path, const char* mode);

} // namespace platform
