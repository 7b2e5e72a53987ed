// Recordings of the server's profiler, which it leaves with the person at the client.
#pragma once

#include "base/text/string_u.h"

namespace client {

// Asks for a folder once in the life of the process. The data are an XML text, or bytes as Base64. False when they are
// not stored whole.
bool SaveProfilerData(const C_StringU& name, const C_StringU& data);

} // namespace client
