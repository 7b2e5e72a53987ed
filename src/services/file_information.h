// File properties that the server asks for by keyword.
#pragma once

#include "base/text/string_list.h"

namespace client {

// Returns for each file its name and one line per keyword. A single path may contain wildcards; with the flag
// "RECURSIVE" subfolders are searched too, and names are full paths.
C_StringList GetFileInfoList(const C_StringList& paths, const C_StringList& keywords, const C_StringA& flags);

} // namespace client
