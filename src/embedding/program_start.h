// The server starts a program on this machine and may wait for its end.
#pragma once

#include "base/text/string_u.h"

namespace client {

enum ProgramResult : int32_t {
    kNotStarted = 0, // the error says why
    kStarted = 1,    // and has ended, when it was waited for
    kClientEnds = 2, // somebody closed the client meanwhile
};

// Marks at the end of the command: "$" hides its window; "&" does not wait and keeps the window small. Windows of the
// client stay alive during the wait. The process id is answered when nobody waits.
ProgramResult StartProcessAndWait(const C_StringU& command, C_StringU& error, DWORD* processId = nullptr);

} // namespace client
