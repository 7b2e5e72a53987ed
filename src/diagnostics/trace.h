// Notes in the message-flow log when functions are entered and left:
//
//     S_TraceScope trace("C_Communicator::Send");
//     ...
//     trace.exitCode = 200; // tells which return was taken
//
// While that log is off, a scope only tests a flag and increases a counter.
#pragma once

#include "diagnostics/log_file.h"

namespace client {

class C_MultiString;
struct S_TraceScope;

struct C_DebugTrace
{
    static void EnterScope(S_TraceScope& scope, const char* name);
    static void LeaveScope(S_TraceScope& scope);

    // Scopes are numbered even while the log is off. Threads that count at the same moment may get the same number.
    static inline std::atomic<int32_t> s_ScopeCounter{0};
    static int32_t NextNumber()
    {
        const int32_t number = s_ScopeCounter.load(std::memory_order_relaxed);
        s_ScopeCounter.store(number + 1, std::memory_order_relaxed);
        return number;
    }
};

struct S_TraceScope
{
    explicit S_TraceScope(const char* name)
        : scopeNumber(C_DebugTrace::NextNumber())
    {
        if (g_MessageFlowLog.IsOn()) [[unlikely]]
            C_DebugTrace::EnterScope(*this, name);
    }
    ~S_TraceScope()
    {
        if (log) [[unlikely]]
            C_DebugTrace::LeaveScope(*this);
    }
    S_TraceScope(const S_TraceScope&) = delete;
    S_TraceScope& operator=(const S_TraceScope&) = delete;

    std::shared_ptr<C_QuarnDebugfile> log; // null while the log is off
    int32_t level = kLogInformation;
    C_StringA extraText; // is added to the line "[Leave...]"
    int32_t exitCode = 0;
    int32_t scopeNumber;
    bool lineBreak = false; // adds an empty line
};

// Write a named value to the message-flow log.
void DebugDumpBool(const char* name, bool value);
void DebugDumpInt(const char* name, uint32_t value);
// Writes to the mail log.
void DebugDumpMultiString(const char* name, const C_MultiString& value);

void AppendDecimal(C_StringA& text, uint32_t value);

} // namespace client
