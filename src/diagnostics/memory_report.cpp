/*
 * Turns figures about memory, GUI objects and processor time into aligned lines of text for a
 * report. The four append functions fetch their numbers from the platform at the moment of the
 * call, and write into the caller's C_ReportText. Byte counts pass through AppendSize, which
 * leaves the choice of unit to FormatByteSize. When a memory query fails, its function adds
 * nothing, and the report goes on.
 */
#include "diagnostics/memory_report.h"

#include "diagnostics/report_facts.h"

#include "platform/system/machine.h"
#include "platform/window/object_counts.h"

#include <cstdio>
#include <sys/resource.h>

namespace client {

namespace {

// The size text is a temporary object that lives until the end of the whole statement, so Format
// can still read it.
void AppendSize(C_ReportText& text, const char* prefix, const char* label, ULONGLONG bytes)
{
    text.Format("%s%s:  %s\n", prefix, label, FormatByteSize(static_cast<int64_t>(bytes)).text);
}

} // namespace

S_ByteSizeText FormatByteSize(int64_t bytes)
{
    static constexpr const char* kUnits[] = {" bytes", " KB", " MB", " GB", " TB"};
    int divisions = 0;
    int64_t rest = 0;
    // Only the remainder of the last division is kept. 123456789 becomes 120563 and then 117 with
    // rest 755, and 755 * 100 / 1024 is 73: "117,73 MB". The fraction is cut, not rounded.
    // Division starts above 1000, not at 1024, so 1001 gives "0,97 KB". The limit of 4 keeps the
    // index inside kUnits; larger values stay in TB.
    for (; bytes > 1000 && divisions < 4; ++divisions) {
        rest = bytes % 1024;
        bytes /= 1024;
    }
    S_ByteSizeText result;
    if (divisions == 0)
        snprintf(result.text, sizeof result.text, "%lld%s", static_cast<long long>(bytes), kUnits[0]);
    else
        snprintf(result.text, sizeof result.text, "%lld,%02d%s", static_cast<long long>(bytes),
                 static_cast<int>(rest * 100 / 1024), kUnits[divisions]);
    return result;
}

void AppendMemoryStatusText(C_ReportText& text, const char* prefix)
{
    MEMORYSTATUSEX status;
    if (!GlobalMemoryStatusEx(&status))
        return;
    AppendSize(text, prefix, "Total        ", status.ullTotalPhys);
    AppendSize(text, prefix, "Available    ", status.ullAvailPhys);
    AppendSize(text, prefix, "Total Page   ", status.ullTotalPageFile);
    AppendSize(text, prefix, "Avail Page   ", status.ullAvailPageFile);
    AppendSize(text, prefix, "Total Virtual", status.ullTotalVirtual);
    AppendSize(text, prefix, "Avail Virtual", status.ullAvailVirtual);
}

void AppendProcessMemoryText(C_ReportText& text, const char* prefix)
{
    PROCESS_MEMORY_COUNTERS counters;
    if (!GetProcessMemoryInfo(0, &counters, sizeof counters))
        return;
    AppendSize(text, prefix, "WorkingSetSize       ", counters.WorkingSetSize);
    AppendSize(text, prefix, "PeakWorkingSetSize   ", counters.PeakWorkingSetSize);
    // This is a number of events, not of bytes, so it does not go through AppendSize.
    text.Format("%sPageFaultCount       :  %u\n", prefix, counters.PageFaultCount);
    AppendSize(text, prefix, "PagedPoolUsage       ", counters.QuotaPagedPoolUsage);
    AppendSize(text, prefix, "PeakPagedPoolUsage   ", counters.QuotaPeakPagedPoolUsage);
    AppendSize(text, prefix, "NonPagedPoolUsage    ", counters.QuotaNonPagedPoolUsage);
    AppendSize(text, prefix, "PeakNonPagedPoolUsage", counters.QuotaPeakNonPagedPoolUsage);
    AppendSize(text, prefix, "PagefileUsage        ", counters.PagefileUsage);
    AppendSize(text, prefix, "PeakPagefileUsage    ", counters.PeakPagefileUsage);
}

void AppendObjectCountsText(C_ReportText& text, const char* prefix)
{
    // The objects of other processes are unknown, so the number of this process also serves as the system's total.
    const auto Append = [&](const char* label, DWORD kind) {
        const auto count = static_cast<int>(GetGuiResources(0, kind));
        text.Format("%sAllocated %s: %i (System Total %i)\n", prefix, label, count, count);
    };
    Append("GDI-Objects ", GR_GDIOBJECTS);
    Append("User-Objects", GR_USEROBJECTS);
}

void AppendProcessTimesText(C_ReportText& text, const char* prefix)
{
    // The start time was stored by GatherReportFacts, while the processor times below are read
    // now.
    const SYSTEMTIME& start = GetReportFacts().processStart;
    text.Format("%sProcess creation time: %02d.%02d.%d  %02d:%02d:%02d (UTC)\n", prefix, start.wDay, start.wMonth,
                start.wYear, start.wHour, start.wMinute, start.wSecond);
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    const auto Append = [&](const char* label, const timeval& time) {
        // Fractions of a second are dropped and hours do not wrap into days: 3725 seconds give
        // 01:02:05.
        const long seconds = time.tv_sec;
        text.Format("%s%s:  %02ld:%02ld:%02ld\n", prefix, label, seconds / 3600, seconds / 60 % 60, seconds % 60);
    };
    Append("Kernel time          ", usage.ru_stime);
    Append("User time            ", usage.ru_utime);
}

} // namespace client
