// The user's own folder for temporary files, and unique names for files in it.
#pragma once

#include "base/text/strings.h"

namespace client {

C_StringU GetTempDirectory(); // ends with a backslash; other users cannot read the folder
C_StringU MakeUniqueTempFileName(const C_StringU& prefix, const C_StringU& extension);
// Writes the text to a new file and opens it with the user's program for such files.
void OpenAsTemporaryFile(const C_StringU& prefix, const C_StringU& extension, const C_StringA& utf8);

} // namespace client
