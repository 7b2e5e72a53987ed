// The commands and reports that client and server exchange, by number. The code of the command that creates a kind of
// element also stands for that kind.
#pragma once

#include "base/text/string_a.h"

#include <algorithm>

namespace client {

enum Command : uint16_t {
#define COMMAND(code, name) name = code,
#include "comm/command_list.inc"
#undef COMMAND
};

// The size of a table that is indexed by command code.
inline constexpr size_t kCommandCodes = std::max({
#define COMMAND(code, name) size_t{code} + 1,
#include "comm/command_list.inc"
#undef COMMAND
});

// For traces. An unknown code is named by its number, which is taken as a signed 16-bit one.
C_StringA GetComCommandName(int32_t code);
// Null for a code without a name. Uses no heap, so that crash reports can call it.
const char* FindComCommandName(int32_t code);
// The call of the server's script language that causes the command; the command's name where no call is known.
C_StringA GetCommandScriptName(int32_t code);

} // namespace client
