/*
 * Provokes errors and checks the report they leave. Where a crash is needed, a test hands a
 * function to Fail, which forks, sets up the crash handling in the child, runs the function there
 * and gathers the exit code, the report and the name of the dump from a temporary folder. What the
 * child changes, such as settings and hooks, does not reach later tests. The tests of log lines
 * and commands call the writers directly in this process, with memory of their own, and the frozen
 * copy is tested without a crash as well.
 */
#include "base/fatal.h"
#include "base/process/registry_access.h"
#include "base/process/temporary_files.h"
#include "diagnostics/crash_report.h"
#include "diagnostics/log_file.h"
#include "diagnostics/log_tail.h"
#include "diagnostics/memory_dump.h"
#include "diagnostics/process_end.h"

#include "platform/system/clock.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <functional>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// These hooks of the sanitizer show each allocation.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                         void (*)(const volatile void*)) __attribute__((weak));

namespace client {

// Both the pointer and its target are volatile, so the compiler can neither assume the null nor
// drop the write through it.
volatile int* volatile nowhere = nullptr;

// The reports must contain the names of these functions.
[[gnu::noinline, gnu::no_sanitize_undefined, gnu::no_sanitize_address]] void StepIntoNothing()
{
    *nowhere = 1;
}
constexpr int kLineOfError = __LINE__ - 2;

[[gnu::noinline, gnu::no_sanitize_undefined]] int DivideBy(int divisor)
{
    const volatile int known = divisor; // so that the compiler leaves the division to the program
    // Volatile as well, because DivideBy is called for its error alone and an unused quotient
    // could be dropped.
    const volatile int result = 100 / known;
    return result;
}

// Each call takes at least 512 bytes, and the addition after the inner call keeps it from becoming
// a loop. The stack ends long before the depth could overflow: that would need 2^31 calls, or a
// terabyte.
[[gnu::noinline, gnu::no_sanitize_address]] int RecurseForEver(int depth)
{
    volatile char room[512];
    room[0] = static_cast<char>(depth);
    return depth < 0 ? 0 : RecurseForEver(depth + 1) + room[0];
}

// Each waits for ever, and tells first that it does.
[[gnu::noinline]] void WaitInFirst(std::atomic<int>& waiting)
{
    // The counter is never lowered, so the loop has no end. The caller can see from it that this
    // thread is inside of the function.
    ++waiting;
    while (waiting > 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}
[[gnu::noinline]] void WaitInSecond(std::atomic<int>& waiting)
{
    ++waiting;
    // This condition differs from the one in WaitInFirst, so the two functions have different code
    // and cannot be folded into one, which would leave a single name for both in the report.
    while (waiting >= 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

namespace {

using testing::HasSubstr;

struct Remains
{
    int status;
    // Read from the file named in PLATFORM_EXIT_FILE. The status of a process keeps only eight
    // bits of the code, so 1005 would arrive there as 237. Empty when the child wrote no such
    // file.
    std::string exitCode;
    std::string report; // the content of the only file that remained
    std::string dump;   // the name of the dump file
    mode_t mode = 0;
    pid_t process = 0;
};

// Crashes in a child process.
Remains Fail(const std::function<void()>& error, const std::u16string& dumpTriggers = {})
{
    // Each call has a folder of its own, so whatever is found there later comes from this child.
    char folder[] = "/tmp/crash-XXXXXX";
    EXPECT_TRUE(mkdtemp(folder));
    const std::string codeFile = std::string(folder) + "/code";
    const pid_t child = fork();
    if (child == 0) {
        setenv("TMPDIR", folder, 1);
        setenv("PLATFORM_EXIT_FILE", codeFile.c_str(), 1);
        // The child's own codes tell how a test went wrong: 98 when the output could not be
        // redirected, 99 when the error function came back without ending the process.
        if (!freopen("/dev/null", "w", stderr))
            _exit(98);
        SetRegistryFile("");
        CreateProductRootKey(kMachineSettings);
        // Programs only read the settings below "10" there.
        RegWriteStringValue(u"Quarn.Mendro\\10\\MSJEH-MiniDumpException", kMakerSettings, dumpTriggers.c_str());
        InstallCrashReport("16.3.0");
        SetCommandNames([](int32_t) { return "OOB_Call ()"; });
        NoteCommand(180);
        NoteLogLine("the last line of a log\r\n");
        // An exception that leaves the error function ends in std::terminate here. Without
        // noexcept it would travel on into the test framework, which catches it, and the child
        // would go on as a second test run.
        [&]() noexcept { error(); }();
        _exit(99);
    }
    Remains remains;
    remains.process = child;
    // The files are read after the child has ended, so they are complete. A child that hangs would
    // hang the test too.
    waitpid(child, &remains.status, 0);
    std::ifstream(codeFile) >> remains.exitCode;
    // The report may lie in a subfolder. The file "code" has no extension and is passed over; a
    // name like "x.dmp.txt" counts as a report, as the last extension decides.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() == ".dmp")
            remains.dump = entry.path().filename();
        if (entry.path().extension() != ".txt")
            continue;
        struct stat data
        {
        };
        stat(entry.path().c_str(), &data);
        remains.mode = data.st_mode & 0777;
        std::ifstream file(entry.path(), std::ios::binary);
        remains.report.assign(std::istreambuf_iterator<char>(file), {});
    }
    std::filesystem::remove_all(folder);
    return remains;
}

DWORD FailInThread(void*)
{
    RecurseForEver(0);
    return 0;
}

TEST(CrashReport, TellsWhatHappenedInAnyThread)
{
    // Each case has an error and the texts that its report must contain. The jump goes to null
    // plus 16, hence the address 0x00000010. The case "in a thread" fails outside of the main
    // thread, and "stack used up" needs a handler that still works when the stack of the failing
    // thread is full.
    const struct
    {
        const char* name;
        std::function<void()> error;
        std::vector<const char*> texts;
    } cases[] = {
        {"bad access",
         [] { StepIntoNothing(); },
         {"0xC0000005 ACCESS_VIOLATION", "client::StepIntoNothing()", "crash_reports.cpp", "Registers     :\r\n"}},
#if defined(__x86_64__) // others don't say who writes, and divide by zero
        {"writing", [] { StepIntoNothing(); }, {"                [00] = 1\r\n", "\nCS:RIP:0x"}},
        {"division", [] { DivideBy(0); }, {"0xC0000094 INT_DIVIDE_BY_ZERO", "client::DivideBy("}},
#endif
        {"in a thread", [] { std::thread(StepIntoNothing).join(); }, {"client::StepIntoNothing()", "\nThreadID: "}},
        {"stack used up",
         [] { WaitForSingleObject(CreateThread(nullptr, 0, FailInThread, nullptr, 0, nullptr), INFINITE); },
         {"0xC00000FD STACK_OVERFLOW", "client::RecurseForEver(int)", " frames\r\n"}},
        {"jump into nothing",
         [] { reinterpret_cast<void (*)()>(reinterpret_cast<uintptr_t>(nowhere) + 16)(); },
         {"       Address: 0x00000010", "crash_reports.cpp"}},
        {"exception",
         [] {
             // Three exceptions, each holding the one before it. The report must follow the chain
             // from the outer one, which is the one in flight, down to the inner one.
             try {
                 try {
                     throw std::runtime_error("inner");
                 } catch (...) {
                     std::throw_with_nested(std::runtime_error("middle"));
                 }
             } catch (...) {
                 std::throw_with_nested(std::logic_error("outer"));
             }
         },
         {" outer\r\n", "Nested exception", " middle\r\n", " inner\r\n"}},
        {"abort", [] { abort(); }, {"0x00000006 Aborted"}},
        {"folder gone",
         [] {
             // The temporary folder vanishes after the handler was installed. The case still
             // passes only when Fail finds a report below its own folder.
             std::filesystem::remove_all(MapPath(GetTempDirectory().GetView()));
             StepIntoNothing();
         },
         {"client::StepIntoNothing()"}},
        {"size",
         [] { CheckSizeFitsInt(0x80000000); },
         {"Unable to store 0x80000000 bytes. Limit is 0x7FFFFFFF bytes", "CheckSizeFitsInt"}},
    };
    for (const auto& c : cases) {
        const Remains remains = Fail(c.error);
        EXPECT_EQ(remains.exitCode, "1") << c.name;
        // The child must end by a normal exit with code 1 and not by a signal, even after abort.
        EXPECT_TRUE(WIFEXITED(remains.status) && WEXITSTATUS(remains.status) == 1) << c.name;
        // Only the owner may read the report, as it shows log lines and memory of the program.
        EXPECT_EQ(remains.mode, 0600u) << c.name;
        for (const char* text : c.texts)
            EXPECT_THAT(remains.report, HasSubstr(text)) << c.name;
        for (const char* text :
             {"Date of exception: ", "Linux", "(16.3.0)\r\n", "     180  OOB_Call ()  (", "the last line of a log\r\n",
              "Loaded modules :", "libc.so.6", "WorkingSetSize       :  ", "User time            :  "})
            EXPECT_THAT(remains.report, HasSubstr(text)) << c.name;
    }
}

TEST(CrashReport, GivesEachThreadItsOwnStack)
{
    const std::string report = Fail([] {
                                   std::atomic<int> waiting = 0;
                                   std::thread first([&] { WaitInFirst(waiting); });
                                   std::thread second([&] { WaitInSecond(waiting); });
                                   // The crash must wait until both threads have counted
                                   // themselves, otherwise their functions might be absent from
                                   // the report. The lambda is not left, so the references of the
                                   // threads to its counter stay valid.
                                   while (waiting < 2)
                                       std::this_thread::yield();
                                   StepIntoNothing();
                               }).report;
    // Cuts the report at each thread heading. For the last one next is npos, and substr then takes
    // all that is left. As both names are found below, but no section has both, the stacks were
    // kept apart.
    for (size_t at = report.find("\nThreadID: "), next; at != report.npos; at = next) {
        next = report.find("\nThreadID: ", at + 1);
        const std::string stack = report.substr(at, next - at);
        EXPECT_FALSE(stack.find("client::WaitInFirst(") != stack.npos &&
                     stack.find("client::WaitInSecond(") != stack.npos)
            << stack;
    }
    EXPECT_THAT(report, HasSubstr("client::WaitInFirst("));
    EXPECT_THAT(report, HasSubstr("client::WaitInSecond("));
}

// While the report is written, memory must not be allocated. Afterwards the sanitizer allocates some itself.
std::atomic<bool> isBroken{false};

void RefuseMemory()
{
    // Ends the process by the system call itself, since an ordinary exit runs handlers that may
    // use the heap again and come back here. Once g_ProcessTerminating is set, memory is allowed.
    if (isBroken && !g_ProcessTerminating)
        syscall(SYS_exit_group, 77);
}

TEST(CrashReport, NeedsNoHeap)
{
    // The hook function is declared weak, so its address is null when the program is built without
    // the sanitizer.
    if (!__sanitizer_install_malloc_and_free_hooks)
        GTEST_SKIP() << "only the sanitizer tells";
    const Remains remains = Fail([] {
        __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { RefuseMemory(); },
                                                  [](const volatile void*) { RefuseMemory(); });
        // Set after the hooks are in place and right before the crash, so that earlier allocations
        // are not refused.
        isBroken = true;
        StepIntoNothing();
    });
    // If the heap was used, the message shows 77 here, the code from RefuseMemory.
    EXPECT_EQ(remains.exitCode, "1") << WEXITSTATUS(remains.status);
    EXPECT_THAT(remains.report, HasSubstr("client::StepIntoNothing()"));
}

TEST(CrashReport, GoesOnAfterAPartThatFailsItself)
{
    const Remains remains = Fail([] {
        // Replaces the names set by Fail. The error below starts the report, and asking for the
        // name of command 180 then fails a second time, inside of the report. That part must end
        // with a notice and the later ones must follow.
        SetCommandNames([](int32_t) -> const char* {
            StepIntoNothing();
            return "";
        });
        StepIntoNothing();
    });
    EXPECT_THAT(remains.report, HasSubstr("(The rest of this part is not available.)"));
    EXPECT_THAT(remains.report, HasSubstr("Loaded modules :"));
}

TEST(CrashReport, IsHandedToAnotherProcessWhichShowsIt)
{
    char folder[] = "/tmp/viewer-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder));
    const std::string script = std::string(folder) + "/show", told = std::string(folder) + "/told";
    // The script writes its arguments, one per line, to a ".part" file and renames it when done,
    // so the test never sees a half-written "told".
    std::ofstream(script) << "printf '%s\\n' \"$@\" > " << script << ".part; mv " << script << ".part " << told << "\n";
    Fail([&] {
        SetErrorMailRecipients("team@example.org");
        SetCrashReportViewer("/bin/sh", script);
        StepIntoNothing();
    });
    // The viewer runs on its own and may outlast the child, so the test polls for up to 1000 times
    // 10 ms, or ten seconds.
    for (int patience = 1000; patience > 0 && !std::filesystem::exists(told); --patience)
        usleep(10'000);
    std::vector<std::string> lines;
    std::ifstream file(told);
    for (std::string line; std::getline(file, line);)
        lines.push_back(line);
    ASSERT_EQ(lines.size(), 5u);
    EXPECT_THAT(lines[0], testing::MatchesRegex("/tmp/crash-.*/exp.*\\.txt"));
    EXPECT_THAT(lines[1], testing::EndsWith("Quarn.Application error message. 16.3.0"));
    EXPECT_EQ(lines[2], "team@example.org");
    std::filesystem::remove_all(folder);
}

TEST(CrashReport, HasTheLastLogLinesAsTheyWereWritten)
{
    std::string last;
    for (int i = 0; i < 2000; ++i) {
        const std::string line = std::string(static_cast<size_t>(i % 50), '-') + std::to_string(i) + "\r\n";
        NoteLogLine(line);
        last += i < 1000 ? "" : line;
    }
    std::vector<char> memory(100'000);
    C_ReportText report(memory.data(), memory.size());
    AppendLogTail(report);
    EXPECT_TRUE(report.GetView().ends_with(last));
}

TEST(CrashReport, HasTheLastCommandsTheNewestFirst)
{
    TestClock clock;
    // Only 119 has a name. The others get null, which must leave the column for the name empty.
    SetCommandNames([](int32_t command) { return command == 119 ? "Call ()" : nullptr; });
    for (int32_t command = 100; command < 120; ++command) {
        clock.Advance(10);
        NoteCommand(command);
    }
    clock.Advance(5);
    std::string wanted = "Last commands :\n\n     119  Call ()  (5 mSec ago)\n";
    // Of the 20 commands the newest 16 are kept, 119 down to 104. They came 10 ms apart and the
    // clock went on by 5, so 118 is 15 ms old and 104 is 155.
    for (int back = 1; back < 16; ++back)
        wanted += Format("%8d    (%d mSec ago)\n", 119 - back, 5 + 10 * back);
    std::vector<char> memory(10'000);
    C_ReportText report(memory.data(), memory.size());
    AppendLastCommands(report);
    EXPECT_EQ(report.GetView(), wanted);
    // The names belong to the whole process, so later tests must not inherit these.
    SetCommandNames(nullptr);
}

TEST(CrashReport, CanBeProvokedOnlyByTheSettingOfTheDeployment)
{
    unsetenv("DESKFRONT_FATAL_END_KEY");
    // With no key in the environment an empty setting must not count as a match.
    EXPECT_FALSE(IsFatalEndSetting(C_StringU()));
    setenv("DESKFRONT_FATAL_END_KEY", "{1-2-3}", 1);
    EXPECT_FALSE(IsFatalEndSetting(u"{1-2-4}"));
    EXPECT_TRUE(IsFatalEndSetting(u"{1-2-3}"));
    unsetenv("DESKFRONT_FATAL_END_KEY");
    EXPECT_THAT(Fail([] { FatalErrorExit(kExitProvoked); }).report, HasSubstr("FatalErrorExit"));
}

TEST(CrashReport, AFrozenCopyKeepsTheMemoryOfThatMoment)
{
    std::string state = "as it was in process " + std::to_string(getpid());
    C_FrozenCopy copy(LeaveFrozenCopy(nullptr));
    // From here on just the frozen copy has the text in its first order. Finding it in the dump
    // proves that the dump shows the copy and not this process.
    std::ranges::reverse(state);
    const std::string report = MapPath(copy.WriteMiniDump("the report").GetView());
    // The name carries the number of this process, not that of its copy. Without the ".txt" it is
    // the name of the dump.
    ASSERT_TRUE(report.ends_with("_" + std::to_string(getpid()) + ".dmp.txt"));
    const std::string dump = report.substr(0, report.size() - 4);
    std::ifstream file(dump, std::ios::binary);
    std::string start(4, ' ');
    file.read(start.data(), 4);
    EXPECT_EQ(start.substr(1), "ELF");
    const std::string wanted(state.rbegin(), state.rend());
    const std::boyer_moore_searcher search(wanted.begin(), wanted.end());
    bool isFound = false;
    // Reads 16 MB at a time. The last part is shorter and sets the fail state, so the count of
    // bytes decides whether there was something to search.
    for (std::string part(1 << 24, ' '); !isFound && file.read(part.data(), 1 << 24).gcount() > 0;)
        isFound = std::search(part.begin(), part.end(), search) != part.end();
    EXPECT_TRUE(isFound);
    EXPECT_TRUE(copy.WriteMiniDump("once only").IsEmpty());
    unlink(dump.c_str());
    unlink(report.c_str());
}

// When the client runs unattended, nobody can confirm a dump, so a setting asks for it in advance.
TEST(CrashReport, ADumpIsWrittenWhenTheSettingAsksForIt)
{
    const std::u16string line = WideFromUtf8(std::to_string(kLineOfError));
    const struct
    {
        std::u16string triggers;
        bool leavesDump;
    } cases[] = {
        {u"*", true}, {u"Other:7;client::StepIntoNothing:" + line, true}, {u"client::StepIntoNothing:1", false}};
    for (const auto& c : cases) {
        const Remains remains = Fail(StepIntoNothing, c.triggers);
        EXPECT_EQ(remains.dump.ends_with("_" + std::to_string(remains.process) + ".dmp"), c.leavesDump);
        EXPECT_EQ(remains.report.find("      MiniDump: /tmp/crash-") != std::string::npos, c.leavesDump);
        EXPECT_THAT(remains.report, HasSubstr("client::StepIntoNothing()"));
    }
}

TEST(CrashReport, AnErrorWhileTheProcessEndsGivesNoReport)
{
    const Remains remains = Fail([] {
        // An error after this flag is set must give the code -3 at once, without a report.
        g_ProcessTerminating = true;
        StepIntoNothing();
    });
    EXPECT_EQ(remains.exitCode, "-3");
    EXPECT_EQ(remains.report, "");
    EXPECT_EQ(Fail([] { TerminateProcessNow(kExitSocket); }).exitCode, "1005");
}

} // namespace
} // namespace client
