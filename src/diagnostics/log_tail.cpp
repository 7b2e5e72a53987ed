#include "diagnostics/log_tail.h"

#include "platform/system/clock.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <mutex>

namespace client {

namespace {

struct NotedCommand
{
    std::atomic<int32_t> command;
    std::atomic<DWORD> tick;
};

constexpr uint32_t kCommands = 16;
NotedCommand commands[kCommands];
std::atomic<uint32_t> commandCount{0};
std::atomic<CommandNames> commandNames{nullptr};

// A ring buffer: the newest line ends before `tailEnd`. The report reads it without the lock, and may find one broken
// line.
constexpr size_t kTailSize = 32 * 1024;
char tail[kTailSize];
std::atomic<uint64_t> tailEnd{0};
std::mutex tailLock;

} // namespace

void NoteCommand(int32_t command)
{
    NotedCommand& entry = commands[commandCount.fetch_add(1, std::memory_order_relaxed) % kCommands];
    entry.command.store(command, std::memory_order_relaxed);
    entry.tick.store(GetTickCount(), std::memory_order_relaxed);
}

void SetCommandNames(CommandNames names)
{
    commandNames = names;
}

void AppendLastCommands(C_ReportText& text)
{
    const uint32_t count = commandCount;
    const DWORD now = GetTickCount();
    text.Append("Last commands :\n\n");
    for (uint32_t back = 1; back <= std::min(count, kCommands); ++back) {
        const NotedCommand& entry = commands[(count - back) % kCommands];
        const int32_t command = entry.command;
        const CommandNames names = commandNames;
        const char* name = names ? names(command) : nullptr;
        text.Format("%8d  %s  (%u mSec ago)\n", command, name ? name : "", now - entry.tick.load());
    }
}

void NoteLogLine(std::string_view line)
{
    line = line.substr(0, kTailSize / 4);
    std::lock_guard lock(tailLock);
    const uint64_t end = tailEnd.load(std::memory_order_relaxed);
    const size_t at = end % kTailSize;
    const size_t first = std::min(line.size(), kTailSize - at);
    std::memcpy(tail + at, line.data(), first);
    std::memcpy(tail, line.data() + first, line.size() - first);
    tailEnd.store(end + line.size(), std::memory_order_release);
}

void AppendLogTail(C_ReportText& text)
{
    const uint64_t end = tailEnd.load(std::memory_order_acquire);
    const size_t at = end % kTailSize;
    text.Append("Last log lines :\n\n");
    if (end > kTailSize) {
        // The beginning of the oldest line is overwritten.
        const std::string_view old(tail + at, kTailSize - at);
        text.Append(old.substr(std::min(old.find('\n') + 1, old.size())));
    }
    text.Append({tail, at});
}

} // namespace client
