// Writes call stacks and modules as text, for logs and crash reports. Subclasses change the form of the lines. The
// walker itself uses no heap.
#pragma once

#include "diagnostics/frames.h"
#include "diagnostics/modules.h"
#include "diagnostics/report_text.h"

#include "platform/system/threads.h"

namespace client {

pid_t ThreadNumber(); // of the calling thread, as the kernel counts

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

    // These write the calling thread, and another thread that is given by the kernel's number.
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
};

// Writes one short line for each module.
class C_ShortLogStackWalker : public StackWalker
{
protected:
    void ReportModule(const S_ModuleInfo& module, C_ReportText& output) override;
};

// Must be held while walking stacks outside of a crash: captured frames and names are in static memory.
inline CRITICAL_SECTION g_StackWalkLock;

// Writes the calling thread first, beginning where its error happened, then all others.
void DumpThreadList(StackWalker& walker, C_ReportText& output, const S_StackStart& start);

} // namespace client
