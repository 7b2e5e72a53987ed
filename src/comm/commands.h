// What client and server ask of each other, by number. Reports from elements carry a code of the same list, and so does
// every kind of element: the one of the command that creates it.
#pragma once

#include "base/text/string_a.h"

#include <algorithm>

namespace client {

enum Command : uint16_t {
#define COMMAND(code, name) name = code,
#include "comm/command_list.inc"
#undef COMMAND
};

// What tables by code need: one place behind the last.
inline constexpr size_t kCommandCodes = std::max({
#define COMMAND(code, name) size_t{code} + 1,
#include "comm/command_list.inc"
#undef COMMAND
});

// For traces. An unknown code is named by its number, which is taken as a signed 16-bit one.
C_StringA GetComCommandName(int32_t code);
// Null for a code without a name. Uses no heap: crash reports ask.
const char* FindComCommandName(int32_t code);
// The call of the server's script language that causes the command; where none is known, the command's name.
C_StringA GetCommandScriptName(int32_t code);

} // namespace client
