// The user's own folder for temporary files, and new names in it.
#pragma once

#include "base/string_u.h"

namespace client {

C_StringU GetTempDirectory(); // ends with a backslash; nobody else can look into it
C_StringU MakeUniqueTempFileName(const C_StringU& prefix, const C_StringU& extension);

} // namespace client
