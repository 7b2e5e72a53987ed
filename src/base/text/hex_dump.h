// Bytes as rows of hexadecimal numbers with their characters beside them, for logs and traces.
#pragma once

#include "base/text/string_a.h"

namespace client {

// Appends lines of 16 bytes, each indented by `indent` blanks, with an empty line before every eighth.
void HexDump(C_StringA& target, const void* bytes, int32_t length, int32_t indent);

} // namespace client
