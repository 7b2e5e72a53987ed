// Call stacks and modules as text, for logs and crash reports. Heirs change the form of the lines. The walker itself
// uses no heap.
#pragma once

#include "diagnostics/frames.h"
#include "diagnostics/modules.h"
#include "diagnostics/report_text.h"

#include "platform/system/threads.h"

namespace client {

struct S_StackEntry
{
    uintptr_t address = 0;
    S_SymbolInfo symbol;
    S_ModuleInfo module;     // without a path when the address is in none
    uintptr_t frameSize = 0; // bytes on the stack
};

class StackWalker
{
public:
    virtual ~StackWalker() = default;

    void SetErrorOutput(bool on) { mbErrors = on; }
    void SetFileAndModuleColumn(bool on) { mbFileAndModule = on; }

    // The calling thread, or another one by the kernel's number.
    void ShowCallstack(C_ReportText& output, const S_StackStart& start = {});
    bool ShowCallstackOf(pid_t thread, C_ReportText& output);
    void ShowFrames(const S_Frames& frames, C_ReportText& output);

    bool LoadModules(C_ReportText& output);

protected:
    virtual void ReportModule(const S_ModuleInfo& module, C_ReportText& output);
    virtual void ReportStackHeader(C_ReportText& output);
    virtual void ReportStackEntry(const S_StackEntry& entry, C_ReportText& output);
    virtual void ReportError(const char* function, int error, uintptr_t address, C_ReportText& output);

private:
    bool mbErrors = true;
    bool mbFileAndModule = true;
};

// One short line a module.
class C_ShortLogStackWalker : public StackWalker
{
protected:
    void ReportModule(const S_ModuleInfo& module, C_ReportText& output) override;
};

// Whoever walks stacks outside of a crash holds this lock: frames of other threads and names have one place each.
inline CRITICAL_SECTION g_StackWalkLock;

// The calling thread first, with the error it had, then all others.
void DumpThreadList(StackWalker& walker, C_ReportText& output, const S_StackStart& start);

} // namespace client
