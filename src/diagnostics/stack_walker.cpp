#include "diagnostics/stack_walker.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <dirent.h>
#include <fcntl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace client {

namespace {

constexpr size_t kFunctionColumn = 110;
constexpr size_t kSizeColumn = 210;

S_Frames capturedFrames; // static, because it is too large for a stack that may be almost full

// Calls `visit` for each thread of this process. It reads the kernel's list directly, because the C library would
// allocate memory for it.
template <class Visit> void VisitThreads(Visit visit)
{
    struct Entry
    {
        uint64_t inode;
        int64_t offset;
        uint16_t size;
        uint8_t type;
        char name[1];
    };
    const int folder = open("/proc/self/task", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    alignas(Entry) char buffer[2048];
    for (long size; folder >= 0 && (size = syscall(SYS_getdents64, folder, buffer, sizeof buffer)) > 0;) {
        for (long at = 0; at < size; at += reinterpret_cast<const Entry*>(buffer + at)->size) {
            const char* name = buffer + at + offsetof(Entry, name);
            if (*name != '.')
                visit(static_cast<pid_t>(strtol(name, nullptr, 10)));
        }
    }
    if (folder >= 0)
        close(folder);
}

} // namespace

pid_t ThreadNumber()
{
    return static_cast<pid_t>(syscall(SYS_gettid));
}

void StackWalker::ShowCallstack(C_ReportText& output, const S_StackStart& start)
{
    capturedFrames.count = 0;
    CaptureFrames(capturedFrames, start);
    ShowFrames(capturedFrames, output);
}

bool StackWalker::ShowCallstackOf(pid_t thread, C_ReportText& output)
{
    if (!CaptureFramesOf(thread, capturedFrames)) {
        ReportError("CaptureFramesOf", ETIMEDOUT, 0, output);
        return false;
    }
    ShowFrames(capturedFrames, output);
    return true;
}

void StackWalker::ShowFrames(const S_Frames& frames, C_ReportText& output)
{
    struct Line
    {
        StackWalker& walker;
        C_ReportText& output;
        S_StackEntry entry;
    };
    ReportStackHeader(output);
    uintptr_t stackPointer = 0;
    for (size_t i = 0; i < frames.GetStored(); ++i) {
        if (i == S_Frames::kFirst && frames.GetLeftOut() > 0)
            output.Format("... %zu frames\n", frames.GetLeftOut());
        const S_Frame& frame = frames.Get(i);
        Line line{*this, output, {}};
        line.entry.address = frame.address;
        line.entry.frameSize =
            stackPointer && frame.stackPointer > stackPointer ? frame.stackPointer - stackPointer : 0;
        stackPointer = frame.stackPointer;
        FindModuleAt(frame.address, line.entry.module);
        // A return address may already belong to the next line or function, so the byte before it is looked up.
        FindSymbols(
            frame.isExact ? frame.address : frame.address - 1,
            [](const S_SymbolInfo& symbol, void* data) {
                auto& target = *static_cast<Line*>(data);
                target.entry.symbol = symbol;
                target.walker.ReportStackEntry(target.entry, target.output);
            },
            &line);
    }
}

bool StackWalker::LoadModules(C_ReportText& output)
{
    S_ModuleInfo module;
    bool isAny = false;
    for (; FindNextModule(module.base, module); isAny = true)
        ReportModule(module, output);
    return isAny;
}

void StackWalker::ReportModule(const S_ModuleInfo& module, C_ReportText& output)
{
    const std::string_view name = module.GetName();
    output.Format("%s:%.*s (%p)\n      size: %zu (result: %d)\n      SymType: '%s'\n      PDB: '%s'\n\n", module.path,
                  static_cast<int>(name.size()), name.data(), reinterpret_cast<void*>(module.base), module.size, 0,
                  GetSymbolType(module), module.path);
}

void StackWalker::ReportStackHeader(C_ReportText& output)
{
    output.PadLine(kSizeColumn);
    output.Append("      loc vars\n");
}

void StackWalker::ReportStackEntry(const S_StackEntry& entry, C_ReportText& output)
{
    const auto orElse = [](std::string_view text, const char* missing) { return text.empty() ? missing : text.data(); };
    const char* function = orElse(entry.symbol.function, "(function-name not available)");
    output.Format("0x%016zx  ", entry.address);
    if (!*entry.symbol.file) {
        output.Format("(%s)", orElse(entry.module.GetName(), "(module-name not available)"));
        output.PadLine(kFunctionColumn);
        output.Format(": %s\n", function);
        return;
    }
    output.Append(entry.symbol.file);
    output.PadLine(kFunctionColumn);
    output.Format(": %s [:%i]", function, entry.symbol.line);
    output.PadLine(kSizeColumn);
    output.Format(": %6zu bytes\n", entry.symbol.isInlined ? 0 : entry.frameSize);
}

void StackWalker::ReportError(const char* function, int error, uintptr_t address, C_ReportText& output)
{
    if (mbErrors)
        output.Format("   ERROR: %s, GetLastError: %d (Address: %p)\n", function, error,
                      reinterpret_cast<void*>(address));
}

void C_ShortLogStackWalker::ReportModule(const S_ModuleInfo& module, C_ReportText& output)
{
    const std::string_view name = module.GetName();
    output.Format("[0x%08zx...0x%08zx]     %.*s", module.base, module.base + module.size, static_cast<int>(name.size()),
                  name.data());
    output.PadLine(60);
    output.Format("(%s)\n", module.path);
}

void DumpThreadList(StackWalker& walker, C_ReportText& output, const S_StackStart& start)
{
    const pid_t own = ThreadNumber();
    output.Format("\nThread that caused this exception: %8i\n_____________________________________________________\n",
                  own);
    walker.ShowCallstack(output, start);
    output.Append("\n");
    VisitThreads([&](pid_t thread) {
        if (thread == own)
            return;
        output.Format("\nThreadID: %8i (priority: %2i)\n_________________________________\n", thread,
                      getpriority(PRIO_PROCESS, static_cast<id_t>(thread)));
        walker.ShowCallstackOf(thread, output);
    });
}

} // namespace client
