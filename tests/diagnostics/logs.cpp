/*
 * Checks the text logs by reading back the files they write. The fixture points the installation
 * directory at a fresh temporary folder, and the tests write through C_QuarnDebugfile objects or
 * through helpers that go to the global logs. A log has to be opened and given a level before it
 * writes anything. The globals hold shared references, so TearDown drops two of them before it
 * removes the folder; a test that fills another one must drop it itself.
 */
#include "base/process/registry_access.h"
#include "base/text/multi_string.h"
#include "diagnostics/trace.h"

#include "platform/system/clock.h"
#include "platform/system/paths.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <thread>

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

class Logs : public testing::Test
{
protected:
    void SetUp() override
    {
        SetRegistryFile("");
        char folder[] = "/tmp/logs-XXXXXX";
        ASSERT_TRUE(mkdtemp(folder));
        mFolder = folder;
        SetInstallationDirectory(C_StringU(UnmapPath(mFolder)));
    }

    void TearDown() override
    {
        g_MessageFlowLog.Set(nullptr);
        g_SendMailLog.Set(nullptr);
        SetInstallationDirectory(C_StringU());
        std::filesystem::remove_all(mFolder);
    }

    static std::string Content(const C_QuarnDebugfile& log)
    {
        std::ifstream file(MapPath(log.GetPath().GetView()), std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(file), {});
    }

    // The lines without time stamps, and without the head that all logs have.
    static std::vector<std::string> Lines(const C_QuarnDebugfile& log)
    {
        // A stamp such as "20.08.2020 10:11:12,345  " takes 25 characters, with a dot at index 2
        // and a colon at index 13. Lines without this pattern are kept whole.
        std::vector<std::string> lines;
        std::istringstream text(Content(log));
        for (std::string line; std::getline(text, line);) {
            EXPECT_THAT(line, testing::EndsWith("\r"));
            line.pop_back();
            lines.push_back(line.size() >= 25 && line[2] == '.' && line[13] == ':' ? line.substr(25) : line);
            // A dashed line closes the head, so everything collected up to it is thrown away. If
            // there are several, only what follows the last one remains.
            if (lines.back().starts_with("-----"))
                lines.clear();
        }
        if (!lines.empty() && lines[0].empty())
            lines.erase(lines.begin());
        return lines;
    }

    static std::shared_ptr<C_QuarnDebugfile> TraceMessages()
    {
        auto log = std::make_shared<C_QuarnDebugfile>(kMessageFlowLog, kLogDebug);
        g_MessageFlowLog.Set(log);
        return log;
    }

    std::string mFolder;
};

TEST_F(Logs, WriteStampedLinesUpToTheirLevel)
{
    // The clock stands at 08:11:12.345 UTC on 20 August; the 4 is the day of the week. Berlin is
    // two hours ahead in summer, hence 10:11:12 in the expected lines.
    TestClock clock(1'000'000, {2020, 8, 4, 20, 8, 11, 12, 345});
    setenv("TZ", "Europe/Berlin", 1);
    tzset();
    C_QuarnDebugfile log;
    log.Open("Test");
    log.Log("too early");
    log.SetLevel(kLogInformation);
    // Neither opening the log, nor a line before the level is set, nor setting the level may
    // create the folder. It comes with the first accepted line.
    EXPECT_FALSE(std::filesystem::exists(mFolder + "/_Logs"));
    log.Log("plain");
    log.Log("inner", 1, kLogInformation);
    log.Log("unstamped", 2, kLogError, false);
    log.Log("too detailed", 0, kLogDebug);
    log.Printf("%d of %s", 3, "many");
    // The single bytes FC and DF must come out as UTF-8. The e is written as \x65 because a plain
    // e behind \xDF would be read as another hex digit.
    log.Log("Gr\xFC\xDF\x65"); // in the code page of narrow texts
    // The \r of the text stays in the line behind its visible name and the log adds its own \r\n,
    // hence the \r\r\n. The given prefix opens the continuation line.
    log.WriteVisibleControls("  ", "%s", "a\r\nb\n");
    unsetenv("TZ");
    tzset();
    EXPECT_EQ(Content(log), "20.08.2020 10:11:12,345  plain\r\n"
                            "20.08.2020 10:11:12,345    inner\r\n"
                            "    unstamped\r\n"
                            "20.08.2020 10:11:12,345  3 of many\r\n"
                            "20.08.2020 10:11:12,345  Grüße\r\n"
                            "20.08.2020 10:11:12,345  a[<CR><LF>]\r\r\n  b[<LF>]\r\n");
    struct stat data
    {
    };
    ASSERT_EQ(stat((mFolder + "/_Logs/Test.log").c_str(), &data), 0);
    EXPECT_EQ(data.st_mode & 0777, 0600u);
    ASSERT_EQ(stat((mFolder + "/_Logs").c_str(), &data), 0);
    EXPECT_EQ(data.st_mode & 0777, 0700u);
}

TEST_F(Logs, OfAKindAreNewFilesThatBeginWithTheProcess)
{
    SetInstallationDirectory(C_StringU()); // the registry decides again
    ASSERT_TRUE(RegWriteStringValue(u"Dir", kMachineSettings, UnmapPath(mFolder).c_str()));
    // Level -1 leaves the decision to the registry, which has no switch for this kind yet, so the
    // log is off. With the value 2 written, the same arguments give level 2.
    EXPECT_FALSE(C_QuarnDebugfile(kApiHookLog, -1).IsEnabled());
    ASSERT_TRUE(RegWriteDwordValue(u"Quarn.Mendro\\EnableLogging-APIHook", kMakerSettings, 2));
    OpenLogsOfRegistry();
    EXPECT_TRUE(g_APIHookLog.IsOn());
    EXPECT_FALSE(g_MessageFlowLog.IsOn());
    g_APIHookLog.Set(nullptr);
    const C_QuarnDebugfile log(kApiHookLog, -1);
    EXPECT_EQ(log.GetLevel(), 2);
    EXPECT_THAT(std::string(log.GetPath().ToStringA().GetText()), HasSubstr("\\_Logs\\Debug\\APIHook.FE_20"));
    EXPECT_THAT(Content(log), HasSubstr("PID: " + std::to_string(getpid())));
}

TEST_F(Logs, HaveNamesOfTheirKinds)
{
    std::string names;
    // The named kinds are 0 to 4. Their neighbours -1 and 5 must give the bare .FE without a name.
    for (int32_t kind = -1; kind <= 5; ++kind) {
        C_StringA stem, kindSwitch;
        GetLogKindNames(kind, stem, kindSwitch);
        names += stem.GetText() + std::string(kindSwitch.GetText()) + ' ';
    }
    EXPECT_EQ(names, ".FE SendMail.FE-SendMail APIHook.FE-APIHook MessageFlow.FE-MessageFlow "
                     "DebugBroker.FE-DebugBroker Debug.FE-Debug .FE ");
    EXPECT_EQ(C_QuarnDebugfile(kDebugLog, 0).GetLevel(), kLogDebug) << "is always complete";
    EXPECT_FALSE(C_QuarnDebugfile(static_cast<E_LogKind>(5), 1).IsEnabled());
}

TEST_F(Logs, CloseTheirFiles)
{
    using Files = std::filesystem::directory_iterator;
    // The iterator opens a descriptor of its own, which is in both counts and so cancels out.
    const auto countOpen = [] { return std::distance(Files("/proc/self/fd"), Files()); };
    const auto before = countOpen();
    C_QuarnDebugfile(kDebugLog, 0).Log("here");
    EXPECT_EQ(countOpen(), before);
}

TEST_F(Logs, CountAtMost32Scopes)
{
    C_QuarnDebugfile log;
    // Pushes beyond the limit are ignored without an error: 40 pushes leave 32 names to pop.
    for (int i = 0; i < 40; ++i)
        log.PushScope("scope");
    int count = 0;
    for (C_StringA name; log.PopScope(name); ++count)
        EXPECT_STREQ(name.GetText(), "scope");
    EXPECT_EQ(count, 32);
}

TEST_F(Logs, GoToTheTemporaryFolderWhenTheirOwnIsRefused)
{
    // A plain file with this name keeps the log folder from being created, which forces the
    // fallback.
    std::ofstream(mFolder + "/_Logs") << "in the way";
    C_QuarnDebugfile log;
    log.Open("Test");
    log.SetLevel(kLogPlain + 1);
    log.Log("here");
    EXPECT_THAT(Content(log), HasSubstr("here"));
    // The fallback file lies outside mFolder, so TearDown would leave it behind.
    std::filesystem::remove(MapPath(log.GetPath().GetView()));
}

TEST_F(Logs, ScopesIndentWhatHappensInside)
{
    {
        const S_TraceScope unseen("Unseen");
    }
    const auto log = TraceMessages();
    // The counter runs on from earlier scopes, so the expected numbers start from its present
    // value.
    const int32_t first = C_DebugTrace::s_ScopeCounter;
    {
        S_TraceScope outer("Outer");
        DebugLogLine("inside");
        S_TraceScope inner("Inner");
        inner.exitCode = 200;
        inner.extraText = "done";
        g_MessageFlowLog.Set(nullptr); // the log is switched off meanwhile; the scopes still close in it
    }
    const std::string a = std::to_string(first), b = std::to_string(first + 1);
    EXPECT_THAT(Lines(*log), ElementsAre("Outer  [Enter." + a + "]", "  inside", "  Inner  [Enter." + b + "]",
                                         "  Inner  [Leave." + b + ".200]  done", "Outer  [Leave." + a + "]  "));
}

TEST_F(Logs, KeepLinesAndScopesOfThreadsApart)
{
    const auto log = TraceMessages();
    std::vector<std::thread> threads;
    for (char name : {'a', 'b', 'c', 'd'})
        threads.emplace_back([name] {
            for (int i = 0; i < 300; ++i) {
                const S_TraceScope scope(std::string(1, name).c_str());
                DebugLogLine(std::string(60, name));
            }
        });
    for (auto& thread : threads)
        thread.join();
    const auto lines = Lines(*log);
    // Each pass gives three lines, for entering, the text and leaving: 4 threads times 300 passes
    // times 3 makes 3600.
    EXPECT_EQ(lines.size(), 4 * 300 * 3u);
    // A text line has an indent of exactly two spaces and 60 equal letters; a scope line has one
    // letter, two spaces and a bracket. An indent shared by the threads would add spaces, and
    // interleaved writes would mix letters.
    for (const std::string& line : lines)
        EXPECT_TRUE(line.starts_with("  ") ? line == "  " + std::string(60, line[2]) : line.substr(1, 3) == "  [")
            << line;
}

TEST_F(Logs, ShowVariablesAndTheStack)
{
    const auto log = TraceMessages();
    g_SendMailLog.Set(log);
    DebugDumpBool("flag", true);
    // This is beyond the range of int32_t, so it has to be printed as unsigned.
    DebugDumpInt("count", 4'000'000'000u);
    log->DumpStringA("text", C_StringA());
    // The wide member is dumped one level deeper, and its bytes appear low byte first: 61 00 62 00
    // for "ab".
    DebugDumpMultiString("name", C_MultiString(u"ab"));
    EXPECT_THAT(Lines(*log),
                ElementsAre("Variable       : flag = true    [bool]", "Variable       : count = 4000000000    [int]",
                            "Variable-Name  : text", "Variable-Type  : C_StringA",
                            "        Values : Length = 0 characters", "                 CONTENT [EMPTY]",
                            "Variable-Name  : name", "Variable-Type  : C_MultiString",
                            "        Values : Length = 2 characters", "                 meOriginalType = E_UNICODE",
                            "                 mASCIIString [EMPTY]", "                 mUNICODEString [Dumped]",
                            "    Variable-Name  : name.mUNICDOEString", "    Variable-Type  : C_StringU",
                            "            Values : Length = 2 characters", "                     CONTENT [Dumped]",
                            "        ", "", StartsWith("    00000000     61 00 62 00 "), ""));
    // The trace must reach the calling test but leave out the frame of the logger itself.
    log->StackTrace();
    const std::string text = Content(*log);
    EXPECT_THAT(text, HasSubstr("TestBody"));
    EXPECT_THAT(text, Not(HasSubstr("C_QuarnDebugfile::StackTrace")));
}

} // namespace
} // namespace client
