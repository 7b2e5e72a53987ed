/*
 * Writes one crash report from inside the failing process and then starts the viewer program.
 * InstallCrashReport prepares all that is needed while the process is still healthy. A fatal
 * signal, std::terminate or ReportFatalEnd first claims the role of reporter, then fills the
 * static records and failure, and WriteReport runs the parts in kParts one by one. Each part goes
 * through WritePart, which appends it to the file at once and jumps out of it if it crashes or
 * hangs. The process ends after the report.
 */
#include "diagnostics/crash_report.h"

#include "base/fatal.h"
#include "base/process/deployment.h"
#include "diagnostics/log_tail.h"
#include "diagnostics/memory_dump.h"
#include "diagnostics/process_end.h"
#include "diagnostics/report_facts.h"
#include "diagnostics/report_file.h"
#include "diagnostics/stack_walker.h"

#include "platform/system/clock.h"
#include "platform/window/object_counts.h"

#include <algorithm>
#include <array>
#include <csetjmp>
#include <csignal>
#include <exception>
#include <sys/syscall.h>
#include <ucontext.h>
#include <unistd.h>

namespace client {

namespace {

// --- Static memory, because the heap may be broken ------------------------------------------------------------------

char reportMemory[1 << 20];
C_ReportText g_ReportText(reportMemory);
std::mutex headLock; // guards the text when logs add the head to it
C_ReportFile reportFile;
char viewerPath[512];
char viewerArgument[64];
char mailRecipients[512];
char subject[256];
bool isInstalled = false;

// records[0] describes the failure itself. Each nested exception takes the next element, linked
// through the field nested, so no heap is needed.
constexpr size_t kMostNested = 8;
std::array<S_ExceptionRecord, kMostNested> records;

// context stays null after std::terminate and ReportFatalEnd, because only a signal delivers
// registers. Then start holds just a return address.
struct Failure
{
    const S_ExceptionRecord* record = nullptr;
    const void* context = nullptr;
    S_StackStart start;
};
Failure failure;

// --- A report survives its own errors -------------------------------------------------------------------------------

// The kernel's number of the thread that writes the report. It is 0 until something fails.
std::atomic<pid_t> reporter{0};
// This is valid only while WritePart is on the reporter's stack, which isWayOpen tells. A jump at
// another time would land in a frame that has ended.
sigjmp_buf wayOut;
volatile sig_atomic_t isWayOpen = 0;

// The kernel may deliver the alarm to any thread that does not block it. It is passed on to the
// reporter, since siglongjmp must run on the thread that called sigsetjmp.
void OnAlarm(int)
{
    if (reporter != ThreadNumber())
        syscall(SYS_tgkill, getpid(), reporter.load(), SIGALRM);
    else if (isWayOpen)
        siglongjmp(wayOut, 1);
}

// The description of a broken stack or list may itself crash or hang. Such a part is left out, and the others follow.
void WritePart(void (*write)(C_ReportText&))
{
    constexpr unsigned kPatience = 20; // seconds
    static size_t begin;
    begin = g_ReportText.GetLength();
    // The first pass returns 0 and writes the part. OnAlarm and BecomeReporter come back here with
    // 1. The saved signal mask is restored by the jump; otherwise a signal blocked by its own
    // handler would stay blocked, and a second crash could not be caught.
    if (sigsetjmp(wayOut, 1) == 0) {
        isWayOpen = 1;
        alarm(kPatience);
        write(g_ReportText);
    } else {
        g_ReportText.Append("\n(The rest of this part is not available.)\n");
    }
    alarm(0);
    isWayOpen = 0;
    // Only the new characters are appended, for instance those from 500 on if the text had 500
    // before. The parts written so far are thus in the file even if a later one ends the process.
    reportFile.Append(g_ReportText.GetView().substr(begin));
}

// --- The report -----------------------------------------------------------------------------------------------------

void WriteOpening(C_ReportText& text)
{
    SYSTEMTIME now;
    GetSystemTime(&now);
    const SYSTEMTIME& start = GetReportFacts().processStart;
    text.Append("This Quarn.Application encountered a critical problem and must be closed immediately.\n\n");
    text.Format("Date of exception: %02i.%02i.%04i %02i:%02i:%02i (UTC)\n", now.wDay, now.wMonth, now.wYear, now.wHour,
                now.wMinute, now.wSecond);
    text.Format("    Process start: %02i.%02i.%04i %02i:%02i:%02i (UTC)\n", start.wDay, start.wMonth, start.wYear,
                start.wHour, start.wMinute, start.wSecond);
}

// Adds no text, but runs as a part so that a crash in here is caught too. If there is no context
// or StepBackToCode fails, the start that was recorded first remains.
void FindStart(C_ReportText&)
{
    if (failure.context && StepBackToCode(failure.context))
        failure.start = S_StackStart::FromContext(failure.context);
}

// The dump must be written before the head, which names its path.
void LeaveAwaitedDump(C_ReportText&)
{
    WriteAwaitedDump(failure.context, failure.start);
}

void WriteHead(C_ReportText& text)
{
    FormatExceptionReportHead(text, failure.record, failure.context);
    text.Append("\n\n");
}

void WriteHistory(C_ReportText& text)
{
    AppendLastCommands(text);
    text.Append("\n");
    AppendLogTail(text);
    text.Append("\n");
}

void WriteStacks(C_ReportText& text)
{
    StackWalker walker;
    DumpThreadList(walker, text, failure.start);
    text.Append("\n\n");
}

// The order matters: FindStart may correct failure.start, which the dump and the stacks use after
// it.
constexpr void (*kParts[])(C_ReportText&) = {WriteOpening,       FindStart,   LeaveAwaitedDump,   WriteHead,
                                             WriteHistory,       WriteStacks, AppendSystemReport, AppendDebugDirectory,
                                             AppendLoadedModules};

void StartViewer()
{
    if (!*viewerPath || !*reportFile.GetPath())
        return;
    const char* mode = g_ReportInteractive ? "interactive" : "unattended";
    char copy[16];
    C_ReportText(copy).Format("%d", g_ReportInteractive ? LeaveFrozenCopy(failure.context) : -1);
    // After viewerArgument, these follow the order that ShowCrashReport expects: report, subject,
    // recipients, mode, descriptor. A frozen copy is only left if a user can be asked about it.
    const char* const arguments[] = {viewerPath, viewerArgument, reportFile.GetPath(), subject, mailRecipients, mode,
                                     copy,       nullptr};
    // The plain fork takes locks, which a failed thread may hold.
    if (_Fork() == 0) {
        // execv keeps the signal mask. Without this, the viewer would start with the signals
        // blocked that were blocked in the failed thread.
        sigset_t none;
        sigemptyset(&none);
        sigprocmask(SIG_SETMASK, &none, nullptr);
        execv(viewerPath, const_cast<char* const*>(arguments));
        // Reached only if execv fails. _exit runs none of the exit handlers inherited from the
        // broken process.
        _exit(127);
    }
}

void WriteReport()
{
    struct sigaction action
    {
    };
    action.sa_handler = OnAlarm;
    // On the alternate stack, if the thread has one, the handler can run even after the normal
    // stack has overflowed.
    action.sa_flags = SA_ONSTACK | SA_NODEFER;
    sigaction(SIGALRM, &action, nullptr);

    // Drops the log heads that AppendHeadToReport has collected here.
    g_ReportText.Clear();
    for (const auto part : kParts)
        WritePart(part);

    // Writes into the static subject, which StartViewer passes on. The address gets at least eight
    // digits: 0x401000 becomes 0x00401000.
    C_ReportText title(subject);
    title.Format("%s 0x%08zX Quarn.Application error message. %s", GetApplicationKind(), failure.record->address,
                 GetProductVersion());
    C_ReportText note(reportMemory); // the report is already in its file
    note.Format("Crash report: %s\n", *reportFile.GetPath() ? reportFile.GetPath() : "(no file could be written)");
    [[maybe_unused]] auto written = write(STDERR_FILENO, note.GetText(), note.GetLength());
    StartViewer();
}

// Only one thread writes a report, and only once. Other threads that fail meanwhile wait until it is finished.
void BecomeReporter()
{
    constexpr unsigned kLongestReport = 120; // seconds
    if (g_ProcessTerminating)
        EndBrokenProcess(static_cast<DWORD>(kExitWhileReporting));
    pid_t nobody = 0;
    // On failure, the exchange stores the current reporter's number in nobody, and the checks
    // below rely on that.
    if (reporter.compare_exchange_strong(nobody, ThreadNumber()))
        return;
    // The reporter itself has failed within a part: WritePart gives that part up and goes on with
    // the next.
    if (nobody == ThreadNumber() && isWayOpen)
        siglongjmp(wayOut, 1);
    // A reporter that fails between parts does not wait for itself. Other threads wait up to 120
    // seconds; if a signal interrupts sleep after 20, it returns 100 and the loop goes on with
    // these.
    for (unsigned left = nobody == ThreadNumber() ? 0 : kLongestReport; left > 0;)
        left = sleep(left);
    EndBrokenProcess(static_cast<DWORD>(kExitWhileReporting));
}

// --- What failed ----------------------------------------------------------------------------------------------------

struct SignalCode
{
    int signal;
    int detail; // 0: any
    uint32_t code;
};

// The first match counts, so an entry with detail 0 must follow the specific ones of its signal.
// SIGFPE with FPE_INTDIV finds 0xC0000094, and with an unlisted detail 0xC0000090.
constexpr SignalCode kSignalCodes[] = {
    {SIGSEGV, 0, 0xC0000005},         {SIGBUS, BUS_ADRALN, 0x80000002}, {SIGBUS, 0, 0xC0000006},
    {SIGILL, ILL_PRVOPC, 0xC0000096}, {SIGILL, 0, 0xC000001D},          {SIGFPE, FPE_INTDIV, 0xC0000094},
    {SIGFPE, FPE_INTOVF, 0xC0000095}, {SIGFPE, FPE_FLTDIV, 0xC000008E}, {SIGFPE, FPE_FLTOVF, 0xC0000091},
    {SIGFPE, FPE_FLTUND, 0xC0000093}, {SIGFPE, FPE_FLTRES, 0xC000008F}, {SIGFPE, FPE_FLTSUB, 0xC000008C},
    {SIGFPE, 0, 0xC0000090},
};
constexpr uint32_t kAccessViolation = 0xC0000005;
constexpr uint32_t kStackOverflow = 0xC00000FD;

void DescribeSignal(const FatalError& error)
{
    S_ExceptionRecord& record = records[0];
    const auto* known = std::ranges::find_if(kSignalCodes, [&](const SignalCode& entry) {
        return entry.signal == error.signal && (entry.detail == 0 || entry.detail == error.code);
    });
    // A signal outside the table keeps its own number as the code.
    record.code = known != std::end(kSignalCodes) ? known->code : static_cast<uint32_t>(error.signal);
    KeepText(record.text, error.what);
    failure.start = S_StackStart::FromContext(error.context);
    record.address = failure.start.address;
    if (record.code != kAccessViolation)
        return;
    const auto touched = reinterpret_cast<uintptr_t>(error.address);
    constexpr uintptr_t kNearStack = 0x10000;
    // An access less than 64 KiB from the stack pointer counts as an overflow. With the pointer at
    // 0x70000000, touching 0x6FFFF000 qualifies, as 0x7000F000 is above the pointer. A null
    // pointer gives just 0x10000 and remains an access violation.
    if (touched + kNearStack > failure.start.stackPointer && touched < failure.start.stackPointer + kNearStack)
        record.code = kStackOverflow;
    record.parameterCount = 2;
#if defined(__x86_64__)
    // Bit 1 of the processor's page fault code tells writing from reading: 6 gives 1, 4 gives 0.
    record.parameters[0] =
        static_cast<const ucontext_t*>(error.context)->uc_mcontext.gregs[REG_ERR] >> 1 & 1; // 1: writing
#endif
    record.parameters[1] = static_cast<int64_t>(touched);
}

// Describes the exceptions that are nested in this one.
void DescribeNested(const std::exception& exception, size_t index)
{
    KeepText(records[index].text, exception.what());
    // The last record still gets its text, but no successor. This also bounds the recursion.
    if (index + 1 == kMostNested)
        return;
    try {
        std::rethrow_if_nested(exception);
    } catch (const std::exception& inner) {
        records[index].nested = &records[index + 1];
        DescribeNested(inner, index + 1);
    } catch (...) {
    }
}

// The handler's own text stays unless the current exception derives from std::exception; then its
// message replaces it.
void DescribeTerminate(const FatalError& error)
{
    KeepText(records[0].text, error.what);
    try {
        if (const std::exception_ptr current = std::current_exception())
            std::rethrow_exception(current);
    } catch (const std::exception& exception) {
        DescribeNested(exception, 0);
    } catch (...) {
    }
}

void UnhandledExceptionReport(const FatalError& error)
{
    // Must come first, because records and failure are shared by all threads and only the reporter
    // may fill them.
    BecomeReporter();
    failure.record = &records[0];
    if (error.signal == 0) {
        failure.start.address = reinterpret_cast<uintptr_t>(__builtin_return_address(0));
        records[0].address = failure.start.address;
        DescribeTerminate(error);
    } else {
        failure.context = error.context;
        DescribeSignal(error);
    }
    WriteReport();
    g_ProcessTerminating = true;
    EndBrokenProcess(kExitAfterReport);
}

} // namespace

void InstallCrashReport(const std::string& productVersion)
{
    GatherReportFacts(productVersion);
    reportFile.Prepare();
    PrepareFrameCapture();
    PrepareSymbols();
    PrepareAwaitedDump();
    GetGuiResources(0, GR_GDIOBJECTS); // these calls create the tables that they read
    GetGuiResources(0, GR_USEROBJECTS);
    SetErrorMailRecipients(GetDeploymentSetting(kErrorMailRecipient).GetView());
    // Until this is set, ReportFatalEnd returns without a report. The handlers follow last, when
    // everything they use is ready.
    isInstalled = true;
    SetFatalErrorHandler([](int32_t code) { FatalErrorExit(code); });
    SetUnhandledExceptionFilter(UnhandledExceptionReport);
}

void SetErrorMailRecipients(std::string_view recipients)
{
    KeepText(mailRecipients, recipients);
}

void SetCrashReportViewer(const std::string& realPath, const std::string& firstArgument)
{
    KeepText(viewerPath, realPath);
    KeepText(viewerArgument, firstArgument);
}

std::string AppendHeadToReport()
{
    std::lock_guard lock(headLock);
    GatherReportFacts("");
    // Once a reporter exists, the buffer belongs to it. WriteReport does not take headLock, so
    // nothing may be added here any more.
    if (reporter == 0)
        FormatExceptionReportHead(g_ReportText, nullptr, nullptr);
    return std::string(g_ReportText.GetView());
}

void ReportFatalEnd()
{
    if (!isInstalled)
        return;
    BecomeReporter();
    records[0].flags = 1; // the program cannot continue
    failure.record = &records[0];
    // There are no registers here, so the place of the call stands for the place of the failure.
    failure.start.address = reinterpret_cast<uintptr_t>(__builtin_return_address(0));
    records[0].address = failure.start.address;
    WriteReport();
    g_ProcessTerminating = true;
    EndProcess(kExitAfterReport);
}

} // namespace client
