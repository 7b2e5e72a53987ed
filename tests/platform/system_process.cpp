// Starting and ending processes, the environment, and information about the machine.
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/system/files.h"
#include "platform/system/machine.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"

#include <gtest/gtest.h>

#include <climits>
#include <csignal>
#include <fstream>
#include <iterator>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace platform;

namespace {

// Checks process handling against the real system. Code that ends a process runs in a forked child
// through StatusOf, and the parent compares the exit status and reads the files that the child has
// written. Programs are started for real in one test and merely recorded by a replaced starter in
// another. Environment variables, hooks and the program starter belong to the whole process, so a
// test that leaves one of them changed affects the tests after it.
std::string ReadFileText(const std::string& path)
{
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Runs the function in a child process and returns its exit status.
int StatusOf(const std::function<void()>& body)
{
    const pid_t child = fork();
    if (child == 0) {
        body();
        // Reached when the body returns instead of ending the process. No test expects 99, so this
        // shows as a failure. _exit also keeps the child from running the exit handlers it
        // inherited.
        _exit(99);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // A death by signal is negative: a child killed by SIGSEGV gives -11, while one that handles
    // the signal and exits with 11 gives 11.
    return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
}

DWORD UseWholeStack(int calls)
{
    // Being volatile, the array has to exist in each frame, and the addition after the call keeps
    // the recursion from becoming a loop. With about 1000 bytes per call, INT_MAX calls need some
    // 2 TB, more than a thread's stack.
    volatile char room[1000] = {};
    return calls > 0 ? UseWholeStack(calls - 1) + static_cast<DWORD>(room[calls % 1000]) : 0;
}

} // namespace

TEST(ProcessEnd, TheFullCodeReachesHookAndFile)
{
    // The system passes on the low eight bits of an exit code: 333 - 256 = 77, 1005 - 768 = 237,
    // and -3 becomes 253. For 1024 these bits are 0, which would read as success, so 255 is
    // expected.
    const struct
    {
        int code;
        int status;
    } cases[] = {{0, 0}, {333, 77}, {1005, 237}, {1024, 255}, {-3, 253}};
    // The name is made before the fork, so the child writes to the same path that the parent
    // reads.
    const std::string file = "/tmp/exit-" + std::to_string(getpid());
    const std::string heard = file + "-hook";
    for (const auto& c : cases) {
        EXPECT_EQ(StatusOf([&] {
                      setenv("PLATFORM_EXIT_FILE", file.c_str(), 1);
                      // The temporary stream is closed at the end of the statement, so the code is
                      // in the file before the process ends.
                      SetProcessEndHook([&](DWORD code) { std::ofstream(heard) << static_cast<int>(code); });
                      EndProcess(static_cast<DWORD>(c.code));
                  }),
                  c.status);
        EXPECT_EQ(ReadFileText(file), std::to_string(c.code) + "\n");
        EXPECT_EQ(ReadFileText(heard), std::to_string(c.code));
    }
    unlink(file.c_str());
    unlink(heard.c_str());
}

// A test can prevent the end of the process by throwing an exception.
TEST(ProcessEnd, AHookCanKeepTheProcessAlive)
{
    // The exception passes through ExitProcess to the catch below, which must name the same type,
    // DWORD. The former hook is kept so that later tests do not meet this one.
    const auto before = SetProcessEndHook([](DWORD code) { throw code; });
    try {
        ExitProcess(1017);
    } catch (DWORD code) {
        EXPECT_EQ(code, 1017u);
    }
    SetProcessEndHook(before);
}

TEST(ProcessEnd, FatalErrorsReachTheFilter)
{
    // Gives each kind of error its own exit code. The signal is compared first, and 44 stands for
    // an error that none of the tests expects.
    const auto filter = [](const FatalError& error) {
        EndProcess(error.signal == SIGSEGV             ? 11
                   : error.what == "lost"              ? 22
                   : error.what == "unknown exception" ? 33
                                                       : 44);
    };
    EXPECT_EQ(StatusOf([&] {
                  SetUnhandledExceptionFilter(filter);
                  raise(SIGSEGV);
              }),
              11);
    EXPECT_EQ(StatusOf([&] {
                  SetUnhandledExceptionFilter(filter);
                  // An exception that leaves the function of a std::thread ends in std::terminate,
                  // not in the thread that joins. The filter must still get its text.
                  std::thread([] { throw std::runtime_error("lost"); }).join();
              }),
              22);
    EXPECT_EQ(StatusOf([&] {
                  SetUnhandledExceptionFilter(filter);
                  // An int has no what(), so the filter is expected to get the general text that
                  // leads to 33.
                  std::thread([] { throw 5; }).join();
              }),
              33);
    EXPECT_EQ(StatusOf([&] {
                  SetUnhandledExceptionFilter(filter);
                  // The signal arrives when this thread has no stack left, so its handler can run
                  // only on a separate one. The endless wait keeps the main thread from returning
                  // from the body, which would give 99.
                  const auto work = [](void*) -> DWORD { return UseWholeStack(INT_MAX); };
                  WaitForSingleObject(CreateThread(nullptr, 0, work, nullptr, 0, nullptr), INFINITE);
              }),
              11);
}

TEST(CommandLine, QuotingRulesBothWays)
{
    const struct
    {
        const char16_t* line;
        std::vector<std::u16string> words;
    } cases[] = {
        {u"prog  a\tb ", {u"prog", u"a", u"b"}},
        {u"\"C:\\My Files\\p.exe\" -x=\"a b\"c", {u"C:\\My Files\\p.exe", u"-x=a bc"}},
        {u"p C:\\a\\ \\\\h\\s \"d\\\\\" e", {u"p", u"C:\\a\\", u"\\\\h\\s", u"d\\", u"e"}},
        {u"p \\\"q\\\" \"\" \"a\"\"b\" \\\\\\\"x", {u"p", u"\"q\"", u"", u"a\"b", u"\\\"x"}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(CommandLineArguments(c.line), c.words) << Utf8FromWide(c.line);

    for (const char16_t* word : {u"plain", u"", u"two words", u"a\"b", u"end\\", u"sp ace\\", u"\\\\\"", u"ü€"}) {
        const auto words = CommandLineArguments(u"p " + QuoteArgument(word) + u" z");
        ASSERT_EQ(words.size(), 3u) << Utf8FromWide(word);
        EXPECT_EQ(words[1], word);
    }
    // This is the command line of the test program itself, so the test depends on that program's
    // name or path.
    EXPECT_TRUE(std::u16string_view(GetCommandLine()).find(u"test_platform") != std::u16string_view::npos);
}

TEST(Environment, NamesIgnoreCase)
{
    setenv("PlatformPlace", "C:\\Über", 1);
    // Unknown names keep their percent signs, and so does a single sign without a partner.
    EXPECT_EQ(ExpandEnvironmentStrings(u"%platformplace%\\x %NoSuchName% 5%"), u"C:\\Über\\x %NoSuchName% 5%");
    EXPECT_EQ(EnvironmentVariable(u"PLATFORMPLACE"), u"C:\\Über");
    unsetenv("PlatformPlace");
    EXPECT_EQ(EnvironmentVariable(u"PLATFORMPLACE"), u"");
}

TEST(Environment, HasTheUsualVariablesForTheUsersFolders)
{
    // A copy, because the text that getenv points to may change with the setenv calls below.
    const std::string home = getenv("HOME") ? getenv("HOME") : "";
    setenv("HOME", "/home/anna", 1);
    EXPECT_EQ(ExpandEnvironmentStrings(u"%UserProfile%\\a.txt"), u"C:\\home\\anna\\a.txt");
    EXPECT_EQ(ExpandEnvironmentStrings(u"%HOMEDRIVE%%HOMEPATH%"), u"C:\\home\\anna");
    // An empty HOME counts as none, and the folder comes from the account.
    setenv("HOME", "", 1);
    EXPECT_EQ(HomeFolder(), ReadAccount().home);
    setenv("HOME", home.c_str(), 1);
    // Without TEMP in the environment, the value has to come from the same source as GetTempPath,
    // whose result ends with a backslash.
    unsetenv("TEMP");
    char16_t folder[MAX_PATH];
    GetTempPath(MAX_PATH, folder);
    EXPECT_EQ(ExpandEnvironmentStrings(u"%temp%\\"), folder);
}

TEST(Programs, RunWithoutAShell)
{
    char16_t folder[MAX_PATH];
    GetTempPath(MAX_PATH, folder);
    PROCESS_INFORMATION process;
    // The argument must arrive as one word, with all characters unchanged. The shell is only used as the program here.
    ASSERT_TRUE(CreateProcess(
        nullptr, u"sh -c \"sleep 0.1; test \\\"$1\\\" = 'a  $HOME;b' && test -w . && exit 7\" x \"a  $HOME;b\"",
        nullptr, nullptr, FALSE, 0, nullptr, folder, nullptr, &process));
    // The child sleeps for 0.1 seconds first, so that it is still running at this query. It exits
    // with 7 only if its argument and its writable folder are right.
    DWORD exitCode = 0;
    EXPECT_TRUE(GetExitCodeProcess(process.hProcess, &exitCode));
    EXPECT_EQ(exitCode, STILL_ACTIVE);
    {
        TestClock clock; // the child runs in real time
        // The result 0 means that the process has ended, not that the time ran out.
        EXPECT_EQ(WaitForSingleObject(process.hProcess, 60'000), 0u);
    }
    GetExitCodeProcess(process.hProcess, &exitCode);
    EXPECT_EQ(exitCode, 7u);
    CloseHandle(process.hProcess);

    // Paths on the client's drives, as servers name them, are converted for the program.
    const std::u16string command =
        u"sh -c \"IFS=; cp $1 $2 && test -s $2 && rm $2 && test ${2#/} != $2 && test $3 = 'C:\\none\\a'\" x "
        u"C:\\bin\\true \"" +
        UnmapPath(testing::TempDir()) + Format(u"copy %d\" C:\\none\\a", static_cast<int>(getpid()));
    // The copy's name contains a space, and the empty IFS keeps the shell from splitting it.
    // Removing a leading slash must change $2, which proves that it arrived as a path of this
    // system, while C:\none\a must arrive unchanged.
    ASSERT_TRUE(
        CreateProcess(nullptr, command.c_str(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, nullptr, &process));
    EXPECT_EQ(WaitForSingleObject(process.hProcess, 60'000), 0u);
    GetExitCodeProcess(process.hProcess, &exitCode);
    EXPECT_EQ(exitCode, 0u);
    CloseHandle(process.hProcess);

    EXPECT_FALSE(CreateProcess(nullptr, u"no-such-program-here", nullptr, nullptr, FALSE, 0, nullptr, nullptr, nullptr,
                               &process));
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
}

TEST(Programs, ATestSeesWhatWouldStart)
{
    std::vector<ProgramStart> starts;
    // Takes the place of real starts until the former starter is put back. The request is recorded
    // before the answer, so the refused missing.doc is in the list too.
    const auto before = SetProgramStarter([&](const ProgramStart& start) {
        starts.push_back(start);
        return start.program != u"missing.doc";
    });
    STARTUPINFO startup;
    // Without this flag, wShowWindow does not count.
    startup.dwFlags = STARTF_USESHOWWINDOW;
    startup.wShowWindow = 2;
    EXPECT_TRUE(
        CreateProcess(nullptr, u"tool \"a b\"", nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup, nullptr));
    // As on Windows, results above 32 mean success and lower ones are error codes, such as 2 for a
    // file not found.
    EXPECT_GT(ShellExecute(0, u"open", u"C:\\report.pdf", {u"/p"}), 32);
    EXPECT_EQ(ShellExecute(0, u"open", u"missing.doc"), 2);
    // The colon in the name must not turn this document into an address.
    EXPECT_GT(ShellExecute(0, u"open", u"orders\\at 10:30.pdf"), 32);
    EXPECT_GT(ShellExecute(0, nullptr, u"https://example.org/?a=b"), 32);
    EXPECT_TRUE(OpenUrl(u"mailto:a@example.org"));
    // These are never passed to another program.
    EXPECT_LE(ShellExecute(0, u"open", u"--help"), 32);
    EXPECT_LE(ShellExecute(0, u"open", u"a\nb"), 32);
    EXPECT_FALSE(OpenUrl(u"-http://x"));
    EXPECT_FALSE(OpenUrl(u"www.example.org"));
    SetProgramStarter(before);

    // The tool, three documents and two addresses. The four calls that are refused above must
    // leave no entry, or the indexes below would shift.
    ASSERT_EQ(starts.size(), 6u);
    EXPECT_EQ(starts[0].program, u"tool");
    EXPECT_EQ(starts[0].arguments, std::vector<std::u16string>{u"a b"});
    EXPECT_EQ(starts[0].show, 2);
    EXPECT_EQ(starts[1].kind, ProgramStart::Document);
    EXPECT_EQ(starts[3].kind, ProgramStart::Document);
    EXPECT_EQ(starts[4].kind, ProgramStart::Url);
}

TEST(Machine, IdentifiersAndFigures)
{
    GUID first, second;
    CoCreateGuid(&first);
    CoCreateGuid(&second);
    EXPECT_FALSE(first == second);
    // Reads into a variable with another value, so the comparison that follows shows that it was
    // really overwritten.
    EXPECT_TRUE(GuidFromText(GuidText(first), second));
    EXPECT_TRUE(first == second);
    // Braces may be missing when read, but they are written.
    EXPECT_TRUE(GuidFromText(u"0002DF01-0000-0000-C000-000000000046", second));
    EXPECT_EQ(GuidText(second), u"{0002DF01-0000-0000-C000-000000000046}");
    EXPECT_FALSE(GuidFromText(u"{0002DF01-0000-0000-C000-00000000004x}", second));

    OSVERSIONINFOEX version;
    EXPECT_TRUE(GetVersionEx(&version));
    EXPECT_EQ(version.wProductType, 1) << "a workstation";
    MEMORYSTATUSEX memory;
    EXPECT_TRUE(GlobalMemoryStatusEx(&memory));
    EXPECT_GT(memory.ullTotalPhys, memory.ullAvailPhys);
    char16_t name[256];
    // Goes in as the room in the buffer and comes back as the length with the final zero.
    DWORD size = 256;
    EXPECT_TRUE(GetUserName(name, &size));
    EXPECT_EQ(size, std::u16string(name).size() + 1);
}

TEST(Clock, TimeZonesAndConversions)
{
    const char* before = getenv("TZ");
    const std::string kept = before ? before : "";
    // The bias is in minutes and is added to local time to get UTC. In the second zone summer time
    // began on 10 March, so 300 - 60 = 240 minutes apply and 10:00 UTC is 6:00. The third is 330
    // minutes ahead, 15:30, and has no summer time.
    const struct
    {
        const char* zone;
        DWORD kind;
        LONG bias, daylightBias;
        WORD localHour;
    } cases[] = {
        {"CET-1CEST,M3.5.0,M10.5.0/3", TIME_ZONE_ID_STANDARD, -60, -60, 11},
        {"EST5EDT,M3.2.0,M11.1.0", TIME_ZONE_ID_DAYLIGHT, 300, -60, 6},
        {"IST-5:30", TIME_ZONE_ID_UNKNOWN, -330, 0, 15},
    };
    for (const auto& c : cases) {
        setenv("TZ", c.zone, 1);
        // Makes the C library take over the changed TZ.
        tzset();
        TestClock clock; // 15 March 2024, 10:00 UTC
        TIME_ZONE_INFORMATION zone;
        EXPECT_EQ(GetTimeZoneInformation(&zone), c.kind) << c.zone;
        EXPECT_EQ(zone.Bias, c.bias);
        EXPECT_EQ(zone.DaylightBias, c.daylightBias);
        SYSTEMTIME local;
        GetLocalTime(&local);
        EXPECT_EQ(local.wHour, c.localHour);
        FILETIME utc, there;
        // The way through file times must lead to the same local hour as GetLocalTime.
        utc = MakeFileTime(Clock::UtcTime());
        FileTimeToLocalFileTime(&utc, &there);
        EXPECT_TRUE(FileTimeToSystemTime(&there, &local));
        EXPECT_EQ(local.wHour, c.localHour);
        EXPECT_EQ(UnixTime(), 1'710'496'800);
    }
    before ? setenv("TZ", kept.c_str(), 1) : unsetenv("TZ");
    tzset();

    // The third value is the day of the week. It must be the right one, Thursday, because the way
    // back computes it from the date. The milliseconds survive because file times count steps of
    // 100 nanoseconds.
    const SYSTEMTIME leapDay{2024, 2, 4, 29, 23, 59, 58, 999};
    FILETIME steps;
    SYSTEMTIME again;
    EXPECT_TRUE(SystemTimeToFileTime(&leapDay, &steps) && FileTimeToSystemTime(&steps, &again));
    EXPECT_EQ(again, leapDay);
    const SYSTEMTIME noDay{2023, 2, 0, 29, 0, 0, 0, 0};
    EXPECT_FALSE(SystemTimeToFileTime(&noDay, &steps));
}
