// Starts a program on this machine for the server, which may wait for its end.
#pragma once

#include "base/text/string_u.h"

namespace client {

enum ProgramResult : int32_t {
    kNotStarted = 0, // the error text says why
    kStarted = 1,    // and has ended, if it was waited for
    kClientEnds = 2, // the client was closed during the wait
};

// Marks at the end of the command: "$" hides the program's window; "&" minimises it and does not wait. The client's
// windows stay alive during the wait. `processId` is set only when the call does not wait.
ProgramResult StartProcessAndWait(const C_StringU& command, C_StringU& error, DWORD* processId = nullptr);

} // namespace client
