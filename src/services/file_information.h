// Facts about files that the server asks for by keyword.
#pragma once

#include "base/text/string_list.h"

namespace client {

// For each file its name and one line per keyword. A single path may hold wildcards; with the flag "RECURSIVE" the
// folders below are searched too, and names are whole paths.
C_StringList GetFileInfoList(const C_StringList& paths, const C_StringList& keywords, const C_StringA& flags);

} // namespace client
