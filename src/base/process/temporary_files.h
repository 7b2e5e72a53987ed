// The user's own folder for temporary files, and new names in it.
#pragma once

#include "base/text/strings.h"

namespace client {

C_StringU GetTempDirectory(); // ends with a backslash; nobody else can look into it
C_StringU MakeUniqueTempFileName(const C_StringU& prefix, const C_StringU& extension);
// The text in a new file, which the program that the user has for such files opens.
void OpenAsTemporaryFile(const C_StringU& prefix, const C_StringU& extension, const C_StringA& utf8);

} // namespace client
