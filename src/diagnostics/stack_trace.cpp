// Writes the stack of the calling thread to a log.
#include "diagnostics/log_file.h"
#include "diagnostics/stack_walker.h"
#include "diagnostics/watchdog.h"

#include <algorithm>
#include <vector>

namespace client {

namespace {

// The frames below these functions are the same in every stack and are left out.
constexpr const char* kEntryPoints[] = {"::InitInstance", " C_SharedMemoryApp::Run", ": main ["};

C_StringA WalkOwnStack()
{
    StackWalker walker;
    walker.SetErrorOutput(false);
    std::vector<char> memory(1 << 18);
    C_ReportText text(memory.data(), memory.size());
    std::lock_guard lock(g_StackWalkLock);
    StartSWWatchdog();
    walker.ShowCallstack(text);
    g_SWWatchdog.End();
    return C_StringA(text.GetView());
}

int32_t FindLine(const C_StringListA& lines, const char* text)
{
    const auto found = std::ranges::find_if(lines, [&](const C_StringA& line) { return line.FindNoCase(text) >= 0; });
    return found == lines.end() ? -1 : static_cast<int32_t>(found - lines.begin());
}

} // namespace

void C_QuarnDebugfile::StackTrace()
{
    if (!IsEnabled())
        return;
    C_StringListA lines;
    lines.SplitA(WalkOwnStack(), "\n");
    for (int32_t own = FindLine(lines, "C_QuarnDebugfile::StackTrace"); own >= 0; --own)
        lines.RemoveAt(0);
    for (const char* entryPoint : kEntryPoints) {
        const int32_t last = FindLine(lines, entryPoint);
        if (last < 0)
            continue;
        while (lines.GetCount() > last + 1)
            lines.RemoveAt(last + 1);
        break;
    }
    Log("", 2);
    for (const C_StringA& line : lines)
        Log(line.GetView(), 2, kLogPlain, false);
    WriteSeparator(true);
    Log("");
}

} // namespace client
