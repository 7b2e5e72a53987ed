// The whole memory of a failed process, as a core file for debuggers. The file is large and contains whatever the user
// was working on, so it is only written with consent. Until the user decides, a frozen copy of the process waits, which
// has closed all its files and connections.
#pragma once

#include "diagnostics/frames.h"

#include "base/text/string_u.h"

#include <string_view>

namespace client {

// Called in the failed process, without heap or locks. `context` is that of the fatal signal. Returns a descriptor for
// talking to the copy, or -1.
int LeaveFrozenCopy(const void* context);

// --- Dumps without a question to the user ---

// Reads which failures write a dump at once: "*" for all, or a list of "function:line", separated by ";", for those
// with one of these places in their stacks. It is the registry value "10\\MSJEH-MiniDumpException", which cannot be
// read any more once the process has failed.
void PrepareAwaitedDump();
// Called in the failed process, without heap or locks.
void WriteAwaitedDump(const void* context, const S_StackStart& start);
const char* GetAwaitedDumpPath(); // empty when none was written

// The connection to the frozen copy, used by the process that shows the dialogs.
class C_FrozenCopy
{
public:
    explicit C_FrozenCopy(int line); // -1: there is none
    ~C_FrozenCopy();                 // also ends the copy
    C_FrozenCopy(const C_FrozenCopy&) = delete;
    C_FrozenCopy& operator=(const C_FrozenCopy&) = delete;

    bool IsThere() const { return mLine >= 0; }
    // May be called once. Writes the dump, and the report as a text file beside it. Returns the path of the text file,
    // that of the dump if the text could not be written, or nothing.
    C_StringU WriteMiniDump(std::string_view report);

private:
    int mLine;
    int mProcess = 0; // the one that failed
};

} // namespace client
