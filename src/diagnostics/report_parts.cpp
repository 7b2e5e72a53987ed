// The parts of a crash report that describe the error and the process. Nothing here uses heap or locks.
#include "diagnostics/crash_report.h"

#include "base/fatal.h"
#include "diagnostics/elf_file.h"
#include "diagnostics/memory_dump.h"
#include "diagnostics/memory_report.h"
#include "diagnostics/process_end.h"
#include "diagnostics/report_facts.h"
#include "diagnostics/stack_walker.h"

#include "platform/system/clock.h"

#include <algorithm>
#include <ucontext.h>
#include <unistd.h>

namespace client {

namespace {

constexpr char kRule[] = "=====================================================\n";

struct CodeName
{
    uint32_t code;
    const char* name;
};

// The search goes through the table in sequence, so the order of the entries does not matter. A
// code that is not listed is shown with the record's own text.
constexpr CodeName kCodeNames[] = {
    {0x80000001, "GUARD_PAGE"},
    {0x80000002, "DATATYPE_MISALIGNMENT"},
    {0x80000003, "BREAKPOINT"},
    {0x80000004, "SINGLE_STEP"},
    {0xC0000005, "ACCESS_VIOLATION"},
    {0xC0000006, "IN_PAGE_ERROR"},
    {0xC0000008, "INVALID_HANDLE"},
    {0xC000001D, "ILLEGAL_INSTRUCTION"},
    {0xC0000025, "NONCONTINUABLE_EXCEPTION"},
    {0xC0000026, "INVALID_DISPOSITION"},
    {0xC000008C, "ARRAY_BOUNDS_EXCEEDED"},
    {0xC000008D, "FLT_DENORMAL_OPERAND"},
    {0xC000008E, "FLT_DIVIDE_BY_ZERO"},
    {0xC000008F, "FLT_INEXACT_RESULT"},
    {0xC0000090, "FLT_INVALID_OPERATION"},
    {0xC0000091, "FLT_OVERFLOW"},
    {0xC0000092, "FLT_STACK_CHECK"},
    {0xC0000093, "FLT_UNDERFLOW"},
    {0xC0000094, "INT_DIVIDE_BY_ZERO"},
    {0xC0000095, "INT_OVERFLOW"},
    {0xC0000096, "PRIV_INSTRUCTION"},
    {0xC00000FD, "STACK_OVERFLOW"},
};

// Explains the fatal code that FatalErrorExit or CheckWindowCreated stored. Other codes add
// nothing, including the initial 0 of a process that did not end through them.
void AppendReason(C_ReportText& text)
{
    switch (g_LastFatalCode) {
    case kExitWindowCreation:
        text.Append(
            "--->   LastError: Window creation failed for unknown reason. (Check resource information below.)\n\n");
        break;
    case kExitSizeOverflow:
        text.Append("--->   LastError: Unable to handle memory sizes.\n");
        // The width of 8 is only a minimum; a size of 0x100000000 is printed with all its 9
        // digits.
        text.Format("--->              Unable to store 0x%08llX bytes. Limit is 0x%08llX bytes.\n\n",
                    static_cast<unsigned long long>(g_FatalSizeValue),
                    static_cast<unsigned long long>(g_FatalSizeLimit));
        break;
    case kExitDeltaDecoder:
        text.Append(
            "--->   LastError: Deltacompressor failure.\n"
            "--->              To prevent data corruption this application was terminated.\n"
            "--->              The deltacompressor was unable to reconstruct original data from delta block.\n\n");
        break;
    }
}

// `context` must point to a ucontext_t, as a signal handler receives it. The layout of the
// registers depends on the processor; on one without a branch here, only the heading and the rule
// appear.
void AppendRegisters(C_ReportText& text, const void* context)
{
    const mcontext_t& machine = static_cast<const ucontext_t*>(context)->uc_mcontext;
    text.Append("Registers     :\n");
#if defined(__x86_64__)
    struct Register
    {
        const char* name;
        int index;
    };
    static constexpr Register kRegisters[] = {{"RAX", REG_RAX}, {"RBX", REG_RBX}, {"RCX", REG_RCX}, {"RDX", REG_RDX},
                                              {"RSI", REG_RSI}, {"RDI", REG_RDI}, {"R8 ", REG_R8},  {"R9 ", REG_R9},
                                              {"R10", REG_R10}, {"R11", REG_R11}, {"R12", REG_R12}, {"R13", REG_R13},
                                              {"R14", REG_R14}, {"R15", REG_R15}};
    for (const Register& entry : kRegisters)
        text.Format("%s:0x%016llX\n", entry.name, machine.gregs[entry.index]);
    const auto segments = static_cast<uint64_t>(machine.gregs[REG_CSGSFS]);
    // One 64-bit register value packs four selectors of 16 bits: CS at place 0, GS at 1, FS at 2
    // and SS at 3. From 0x002B000000000033, place 0 gives 0x0033 and place 3 gives 0x002B.
    const auto segment = [&](int place) { return static_cast<unsigned>(segments >> (16 * place) & 0xFFFF); };
    text.Format("CS:RIP:0x%04X:0x%016llX\n", segment(0), machine.gregs[REG_RIP]);
    text.Format("SS:RSP:0x%04X:0x%016llX  RBP:0x%016llX\n", segment(3), machine.gregs[REG_RSP], machine.gregs[REG_RBP]);
    text.Format("FS:0x%04X  GS:0x%04X\n", segment(2), segment(1));
    text.Format("Flags:0x%08llX\n", machine.gregs[REG_EFL]);
#elif defined(__aarch64__)
    // X0 to X30; the stack pointer and the program counter are separate fields.
    for (int i = 0; i < 31; ++i)
        text.Format("X%-2d:0x%016llX\n", i, machine.regs[i]);
    text.Format("PC :0x%016llX\nSP :0x%016llX\nFlags:0x%08llX\n", machine.pc, machine.sp, machine.pstate);
#endif
    text.Append(kRule);
}

} // namespace

// Writes the start of the report: program, process, error, reason and registers. `record` and
// `context` may be null, and their parts are then left out. The lines for the program and the dump
// are also omitted when their paths are empty.
void FormatExceptionReportHead(C_ReportText& text, const S_ExceptionRecord* record, const void* context)
{
    text.Append(kRule);
    text.Append("\n");
    if (*GetProgramPath())
        text.Format("   Application: %s (%s)\n", GetProgramPath(), GetProductVersion());
    if (*GetAwaitedDumpPath())
        text.Format("      MiniDump: %s\n", GetAwaitedDumpPath());
    text.Format("           PID: %d\n Computer name: %s\n", getpid(), GetReportFacts().computerName);
    if (record)
        FormatExceptionCode(text, *record, 0);
    AppendReason(text);
    text.Append(kRule);
    text.Append("\n");
    if (context)
        AppendRegisters(text, context);
}

// Describes one exception and then calls itself for the nested one. The head starts it with depth
// 0, and deeper levels get a separating line.
void FormatExceptionCode(C_ReportText& text, const S_ExceptionRecord& record, int depth)
{
    constexpr int kDeepest = 16;
    // Depths 0 to 16 are written, so at most 17 records appear. This also ends a chain that leads
    // back to itself, which would otherwise use up the stack.
    if (depth > kDeepest)
        return;
    if (depth > 0)
        text.Append("Nested exception ------------------------------------\n\n");
    const auto* named = std::ranges::find(kCodeNames, record.code, &CodeName::code);
    text.Format("Exception code: 0x%08X %s\n", record.code, named != std::end(kCodeNames) ? named->name : record.text);
    text.Format("         Flags: 0x%08X\n       Address: 0x%08zX\n", record.flags, record.address);
    S_ModuleInfo module;
    if (FindModuleAt(record.address, module)) {
        const C_ElfFile file(module.path);
        // Sections are listed with the addresses of the file, so the bias must be removed first.
        // With address 0x555555556234 and bias 0x555555554000 the result is 0x2234; in a section
        // that starts at 0x1060, the offset is 0x11D4. An address outside all modules, such as
        // that of a call through a null pointer, gets no such line.
        const uint64_t address = record.address - module.bias;
        if (const auto* section = file.FindSection(address))
            text.Format("                0x%02X:0x%08zX %s\n", static_cast<unsigned>(file.GetNumber(section)),
                        static_cast<size_t>(address - section->sh_addr), module.path);
    }
    text.Format("    Parameters: %d\n", record.parameterCount);
    // Parameters are printed as signed decimal numbers, so one with all bits set appears as -1.
    // The count must not exceed the entries that the record holds.
    for (int i = 0; i < record.parameterCount; ++i)
        text.Format("                [%02d] = %lld\n", i, static_cast<long long>(record.parameters[i]));
    if (record.nested)
        FormatExceptionCode(text, *record.nested, depth + 1);
}

// The system name was stored at the start, but the amounts of memory, objects and time are
// measured here, while the report is written. If a memory query fails, its block is empty and two
// rules follow each other.
void AppendSystemReport(C_ReportText& text)
{
    const S_ReportFacts& facts = GetReportFacts();
    text.Format("%s\n%s", facts.systemName, kRule);
    AppendMemoryStatusText(text);
    text.Append(kRule);
    AppendProcessMemoryText(text);
    text.Append(kRule);
    AppendObjectCountsText(text);
    text.Append(kRule);
    AppendProcessTimesText(text);
    text.Append(kRule);
}

// Reports what connects the program with its separate debug information: the build ID and the name
// of the debug file. Either may be missing.
void AppendDebugDirectory(C_ReportText& text)
{
    const C_ElfFile program(GetProgramPath());
    const auto link =
        program.IsOpen() ? program.GetContent(program.FindSection(".gnu_debuglink")) : std::span<const uint8_t>();
    const auto buildId = program.IsOpen() ? program.GetBuildId() : std::span<const uint8_t>();
    if (link.empty() && buildId.empty()) {
        text.Append("Debug directory not found.\n");
    } else {
        int entries = 0;
        // Each negated test counts as 0 or 1, so the sum is the number of entries that follow.
        text.Format("Number of entries in debug directory: %d \n", !buildId.empty() + !link.empty());
        if (!buildId.empty()) {
            text.Format("Debug directory entry %d: \nType: BuildId\nSignature: ", ++entries);
            // Two digits for each byte keep the leading zeros: 0x0A 0xF3 becomes "0af3".
            for (const uint8_t byte : buildId)
                text.Format("%02x", byte);
            text.Append("\n");
        }
        if (!link.empty())
            text.Format("Debug directory entry %d: \nType: DebugLink\nFile: %.*s\n", ++entries,
                        static_cast<int>(link.size()), reinterpret_cast<const char*>(link.data()));
    }
    text.Append(kRule);
}

// The modules are listed twice, once by each of the two stack walkers.
void AppendLoadedModules(C_ReportText& text)
{
    text.Append("\n\nLoaded modules :\n\n");
    C_ShortLogStackWalker().LoadModules(text);
    text.Append("\n\n");
    StackWalker().LoadModules(text);
    text.Append(kRule);
}

} // namespace client
