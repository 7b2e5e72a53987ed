// Saves recordings of the server's profiler at the client, for the user.
#pragma once

#include "base/text/string_u.h"

namespace client {

// Asks for a folder once per process. The data are an XML text, or bytes as Base64. False when they were not saved
// completely.
bool SaveProfilerData(const C_StringU& name, const C_StringU& data);

} // namespace client
