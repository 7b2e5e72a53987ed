// The whole memory of a process that failed, as a file that debuggers open beside the program.
//
// It is large, and whatever the user had before him is in it: nobody writes one without being asked to. Until then a
// frozen copy of the process waits, without any of its files and connections.
#pragma once

#include "diagnostics/frames.h"

#include "base/text/string_u.h"

#include <string_view>

namespace client {

// In the failed process, without heap or locks: answers the copy's line, or -1. `context` is that of the fatal signal.
int LeaveFrozenCopy(const void* context);

// --- Without being asked ---

// Which failures leave a dump at once: "*" for all, or "function:line" for each whose stacks hold that place, separated
// by ";". From the registry value "10\\MSJEH-MiniDumpException", read while everything still works.
void PrepareAwaitedDump();
// In the failed process, as above.
void WriteAwaitedDump(const void* context, const S_StackStart& start);
const char* GetAwaitedDumpPath(); // empty when none was written

// In the process that talks with the user.
class C_FrozenCopy
{
public:
    explicit C_FrozenCopy(int line); // -1: there is none
    ~C_FrozenCopy();                 // the copy ends, too
    C_FrozenCopy(const C_FrozenCopy&) = delete;
    C_FrozenCopy& operator=(const C_FrozenCopy&) = delete;

    bool IsThere() const { return mLine >= 0; }
    // Once, with the report beside it. Answers where the report lies, or nothing.
    C_StringU WriteMiniDump(std::string_view report);

private:
    int mLine;
    int mProcess = 0; // the one that failed
};

} // namespace client
