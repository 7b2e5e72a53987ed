// Random texts for logs and reports. What is written must be the same as in an earlier run.

#include "tests/chance.h"
#include "tests/outcomes.h"

#include "base/process/clock.h"
#include "base/process/registry_access.h"
#include "base/records/buffer.h"
#include "diagnostics/command_trace.h"
#include "diagnostics/crash_report.h"
#include "diagnostics/error_file.h"
#include "diagnostics/html_trace.h"
#include "diagnostics/memory_report.h"
#include "diagnostics/secrets.h"
#include "diagnostics/stack_walker.h"
#include "diagnostics/trace.h"

#include "platform/system/clock.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>

namespace client {
namespace random_reports {

// Stories are compared under labels such as "memory 7", so a label must belong to one story. The
// seed fixes the sequence of draws: adding, removing or reordering a Chance call shifts the later
// ones and with them the outcomes.
constexpr char kOutcomes[] = "diagnostics/outcomes.txt";
// Bars separate the choices, and the leading one puts an empty text among them. The others bring
// line breaks, a percent sign, markup and a length beyond the smaller memories used below.
constexpr char kWords[] = "|a|Several words|100 %|two\nlines|with\r\nCR|\t tab|<Type>T</Type>|a&b \"c\"|"
                          "a quite long text that does not fit into every memory and must be cut somewhere";

// A file that cannot be opened yields an empty string and no failure of its own, so a missing log
// shows up only in the comparison.
std::string ContentOf(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
}

// Texts that do not fit are cut, and nothing is written behind the memory.
TEST(RandomReports, StayInTheirMemory)
{
    for (uint32_t seed = 1; seed <= 40; ++seed) {
        Chance chance(seed);
        std::ostringstream story;
        const size_t size = chance.One({size_t{1}, size_t{2}, size_t{10}, size_t{40}, size_t{200}});
        constexpr char kGuard = '#';
        // The text may use the first size characters; the 100 behind them are guards. With size 1
        // there is room for the terminator alone, so the text has to stay empty whatever is added.
        std::string memory(size + 100, kGuard);
        memory[0] = '\0';
        C_ReportText text(memory.data(), size);
        // The 25 steps work on the same text, so an append can follow a cut or meet a text that is
        // already full. The story records the state after each step, which shows where a
        // difference begins.
        for (int i = 0; i < 25; ++i) {
            switch (chance.UpTo(5)) {
            case 0: text.Append(chance.Word(kWords)); break;
            case 1: text.Format("%s-%d", chance.Word(kWords).c_str(), 17); break;
            case 2: text.PadLine(static_cast<size_t>(chance.UpTo(60))); break;
            case 3: text.Cut(static_cast<size_t>(chance.UpTo(50))); break;
            default: text.Append("\n"); break;
            }
            story << text.GetLength() << ": " << text.GetView() << '\n';
            // GetText is read up to its first zero, so this holds only if the terminator stands
            // exactly where the view ends.
            EXPECT_EQ(std::string_view(text.GetText()), text.GetView());
            EXPECT_EQ(memory.substr(size), std::string(100, kGuard)) << "behind the memory";
        }
        ExpectOutcome(kOutcomes, "memory " + std::to_string(seed), story.str());
    }
}

// Makes the separate report steps callable from outside, so that a test can pass in invented
// entries without walking a real stack.
class AnyWalker : public StackWalker
{
public:
    using StackWalker::ReportError;
    using StackWalker::ReportModule;
    using StackWalker::ReportStackEntry;
    using StackWalker::ReportStackHeader;
};
class AnyShortWalker : public C_ShortLogStackWalker
{
public:
    using C_ShortLogStackWalker::ReportModule;
};

// One of these is drawn for each record, so inserting or moving a code alters the outcomes of the
// seeds below.
constexpr uint32_t kCodes[] = {0,          6,          0x80000001, 0x80000002, 0x80000003, 0x80000004,
                               0xC0000005, 0xC0000006, 0xC0000008, 0xC000001D, 0xC0000025, 0xC0000026,
                               0xC000008C, 0xC000008D, 0xC000008E, 0xC000008F, 0xC0000090, 0xC0000091,
                               0xC0000092, 0xC0000093, 0xC0000094, 0xC0000095, 0xC0000096, 0xC00000FD};

TEST(RandomReports, DescribeErrorsAndStacks)
{
    for (uint32_t seed = 1; seed <= 30; ++seed) {
        Chance chance(seed);
        std::vector<char> memory(100'000);
        C_ReportText text(memory.data(), memory.size());
        S_ExceptionRecord records[20];
        // 20 fills the whole array, and 1 gives an error with nothing nested in it.
        const auto deep = static_cast<size_t>(chance.One({1, 2, 20}));
        for (size_t i = 0; i < deep; ++i) {
            records[i].code = chance.One(kCodes);
            const std::string what = chance.Word("|An error|Another one");
            what.copy(records[i].text, what.size());
            records[i].flags = static_cast<uint32_t>(chance.UpTo(2));
            records[i].address = static_cast<uintptr_t>(chance.UpTo(100)); // no module is there
            records[i].parameterCount = chance.UpTo(3);
            // Both parameters are filled whatever parameterCount says, so the outcome also shows
            // what happens to values beyond the count.
            records[i].parameters[0] = chance.UpTo(2);
            records[i].parameters[1] = -chance.UpTo(1000);
            // Chains each record to the next and ends with null: with two records, 0 points to 1
            // and 1 to nothing. The links lead into the local array, which has to live until the
            // formatting is done.
            records[i].nested = i + 1 < deep ? &records[i + 1] : nullptr;
        }
        FormatExceptionCode(text, records[0], 0);

        AnyWalker walker;
        AnyShortWalker shortWalker;
        walker.SetErrorOutput(chance.OneIn(2));
        walker.ReportStackHeader(text);
        for (int i = 0; i < 8; ++i) {
            // The three texts are named variables because the entry is filled from their c_str()
            // pointers and is used until the end of the pass. Temporaries would be gone by then.
            const std::string function = chance.Word("|Save(int)|client::C_A::Do(std::string const&)");
            const std::string file = chance.Word("|/src/a.cpp|/a/very/long/path/to/a/file/that/takes/most/of/the/line/"
                                                 "and/then/some/more/of/it/up/to/the/next/column/b.cpp");
            const std::string path = chance.Word("|/lib/libc.so.6|program|/usr/lib/a/very/long/name/of/a/library/"
                                                 "with/a/number.so.17.4.2");
            S_StackEntry entry;
            entry.address = static_cast<uintptr_t>(chance.UpTo(1 << 30));
            entry.symbol = {function.c_str(), file.c_str(), chance.UpTo(500), chance.OneIn(3)};
            entry.module.path = path.c_str();
            entry.module.base = 4096;
            entry.module.size = static_cast<size_t>(chance.UpTo(1 << 20));
            entry.frameSize = static_cast<uintptr_t>(chance.UpTo(5000));
            walker.ReportStackEntry(entry, text);
            shortWalker.ReportModule(entry.module, text);
            walker.ReportError("Capture", chance.UpTo(100), entry.address, text);
        }
        for (int i = 0; i < 10; ++i) {
            // The shift cannot overflow: the left side stays below 2 to the power of 11, so even a
            // shift by 45 stays below 2 to the power of 56, well within int64_t.
            const int64_t bytes = int64_t{1 + chance.UpTo(2000)} << chance.UpTo(45);
            text.Format("%s\n", FormatByteSize(bytes).text);
            // Picks values next to the limits 1000 and 1024, where the unit could change, and also
            // zero and a negative size.
            text.Format("%s\n", FormatByteSize(chance.One({0, 999, 1000, 1001, 1024, -5})).text);
        }
        ExpectOutcome(kOutcomes, "errors " + std::to_string(seed), std::string(text.GetView()));
    }
}

// The numbers differ from run to run, so only the words are compared.
TEST(RandomReports, DescribeTheProcess)
{
    std::vector<char> memory(1'000'000);
    C_ReportText text(memory.data(), memory.size());
    AppendMemoryStatusText(text, "a ");
    AppendProcessMemoryText(text, "b ");
    AppendObjectCountsText(text, "c ");
    AppendProcessTimesText(text, "d ");
    // The alternative with a unit comes first so that the unit is swallowed along with the number.
    // "900 KB" in one run and "1,2 MB" in the next both become N; with bare digits replaced first,
    // the unit and the comma would remain and differ.
    const std::regex numbers("[0-9]+(,[0-9]+)? (bytes|KB|MB|GB|TB)|[0-9]+");
    ExpectOutcome(kOutcomes, "process", std::regex_replace(std::string(text.GetView()), numbers, "N"));
}

TEST(RandomReports, KeepTheFirstAndTheLastFrames)
{
    std::ostringstream story;
    // The counts lie just below, at and just above 160 and 224, to catch errors by one at these
    // sizes. 0 covers an empty list, and 1000 one where many frames are left out.
    for (const size_t count : {0u, 1u, 159u, 160u, 161u, 223u, 224u, 225u, 300u, 1000u}) {
        S_Frames frames;
        // The address is the frame's position counted from 1, so the printed addresses show
        // directly which frames were kept and in which order.
        for (size_t i = 0; i < count; ++i)
            frames.Add({i + 1, 0, false});
        story << count << ' ' << frames.GetStored() << ' ' << frames.GetLeftOut() << ':';
        for (size_t i = 0; i < frames.GetStored(); ++i)
            story << ' ' << frames.Get(i).address;
        story << '\n';
    }
    ExpectOutcome(kOutcomes, "frames", story.str());
}

TEST(RandomReports, ContainNoLogins)
{
    for (uint32_t seed = 1; seed <= 10; ++seed) {
        Chance chance(seed);
        std::string story;
        for (int i = 0; i < 40; ++i) {
            std::string text;
            for (int words = 1 + chance.UpTo(4); words > 0; --words)
                text += chance.Word("-host=|http://|https://|anna:pw@|@| |\"|h:81/app|user@example.org|=a@b|-proxy=");
            story += text + " -> " + WithoutLogins(text) + '\n';
        }
        ExpectOutcome(kOutcomes, "logins " + std::to_string(seed), story);
    }
}

TEST(RandomReports, HoldTheErrorOfAServer)
{
    for (uint32_t seed = 1; seed <= 20; ++seed) {
        Chance chance(seed);
        S_ErrorReport report;
        report.protocolVersion = chance.One({0, 603, 604, 1021});
        report.data = chance.Word(kWords).c_str();
        report.comment = chance.Word(kWords).c_str();
        if (chance.OneIn(2)) {
            // Without this the optional stays empty, which differs from lists that exist but hold
            // nothing. Both cases occur, as each list may also get no entry.
            report.recorderLists.emplace();
            for (C_StringList& list : *report.recorderLists)
                for (int i = chance.UpTo(3); i > 0; --i)
                    list.Add(C_StringA(chance.Word(kWords).c_str()).ToStringU());
        }
        ExpectOutcome(kOutcomes, "error file " + std::to_string(seed), BuildErrorText(report).GetText());
    }
}

// Holds what the tests below need to write the same bytes in each run: a fixed time zone, a clock
// that moves only when told to, and a fresh folder for the files.
class RandomLogs : public testing::Test
{
protected:
    RandomLogs()
    {
        SetRegistryFile("");
        // Log stamps are in local time, so without a fixed zone the outcomes would depend on the
        // machine.
        setenv("TZ", "UTC", 1);
        tzset();
        char folder[] = "/tmp/random-logs-XXXXXX";
        mFolder = mkdtemp(folder);
        SetInstallationDirectory(C_StringU(UnmapPath(mFolder)));
        StartClock(); // with the test clock
    }
    // The global logs are dropped first, so that none still refers to a file in the folder when it
    // is removed. The members live until this body has ended, so mFolder can still be used here.
    ~RandomLogs() override
    {
        g_MessageFlowLog.Set(nullptr);
        g_SendMailLog.Set(nullptr);
        g_IsHtmlTraceOn = false;
        SetInstallationDirectory(C_StringU());
        std::filesystem::remove_all(mFolder);
    }
    TestClock mClock{1'000'000, {2020, 8, 4, 20, 8, 11, 12, 345}};
    std::string mFolder;
};

TEST_F(RandomLogs, AreWrittenLineByLine)
{
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        Chance chance(seed);
        // All seeds share one folder, so each needs a file name of its own; otherwise a story
        // would also contain the lines of earlier seeds.
        const std::string name = "log" + std::to_string(seed);
        {
            const auto log = std::make_shared<C_QuarnDebugfile>();
            log->Open(name.c_str());
            log->SetLevel(chance.UpTo(4));
            g_MessageFlowLog.Set(log);
            g_SendMailLog.Set(log);
            for (int i = 0; i < 25; ++i) {
                mClock.Advance(static_cast<DWORD>(chance.UpTo(200'000'000))); // up to two days
                const std::string text = chance.Word(kWords);
                switch (chance.UpTo(14)) {
                case 0: {
                    // Drawn in a declaration because its parts run from left to right. Two draws
                    // among the arguments of one call could run in either order, and the outcome
                    // would depend on the compiler.
                    const int indent = chance.UpTo(4) - 1, level = chance.UpTo(4);
                    log->Log(text, indent, level, chance.OneIn(2));
                    break;
                }
                case 1: log->Printf("%s %d", text.c_str(), i); break;
                case 2: log->WriteVisibleControls("> ", "%s", text.c_str()); break;
                case 3: log->WriteSeparator(chance.OneIn(2)); break;
                case 4: log->DumpStringA("narrow", text.c_str()); break;
                case 5: log->DumpStringU("wide", C_StringA(text.c_str()).ToStringU()); break;
                case 6: log->ChangeDumpIndent(chance.OneIn(2) ? 1 : -1); break;
                case 7: log->PushScope("Scope"); break;
                // Pushes and pops are drawn independently, so a pop can find no open scope. The
                // line then records a 0 in front of the name.
                case 8: {
                    C_StringA scope;
                    const bool isOpen = log->PopScope(scope);
                    log->Printf("%d %s", isOpen, scope.GetText());
                    break;
                }
                case 9: DebugDumpBool("flag", chance.OneIn(2)); break;
                case 10: DebugDumpInt("count", static_cast<uint32_t>(i)); break;
                case 11: {
                    const bool isWide = chance.OneIn(2);
                    DebugDumpMultiString("text", isWide ? C_MultiString(C_StringA(text.c_str()).ToStringU().GetText())
                                                        : C_MultiString(C_StringA(text.c_str())));
                    break;
                }
                case 12: {
                    // Set anew each time, or the numbers in the scope lines would depend on how
                    // many scopes were opened before.
                    C_DebugTrace::s_ScopeCounter = 5;
                    // The scope closes at the end of this case, so its last line, with exit code
                    // and extra text, is written before the next step is drawn.
                    S_TraceScope scope("Function");
                    scope.exitCode = chance.UpTo(2) * 100;
                    scope.extraText = text.c_str();
                    scope.lineBreak = chance.OneIn(2);
                    DebugLogLine("inside");
                    break;
                }
                default: TraceCommand("   '%s' %d", C_StringA(text.c_str()), 7); break;
                }
            }
        }
        // The local reference went with the block above. Dropping these two as well lets the log
        // close its file before the content is read.
        g_MessageFlowLog.Set(nullptr);
        g_SendMailLog.Set(nullptr);
        ExpectOutcome(kOutcomes, "log " + std::to_string(seed), ContentOf(mFolder + "/_Logs/" + name + ".log"));
    }
}

// Besides well-formed values there are an empty one, one whose tag is never closed, one with the
// type inside another element and one with characters that HTML must escape. Each has to fit into
// 80 units with its terminator.
constexpr char16_t kValues[][80] = {u"",
                                    u"name,1,5",
                                    u"name,0,0",
                                    u"<Type>T</Type><Description>0</Description>",
                                    u"<Type>N</Type><Description>1</Description>,0,12",
                                    u"<?xml version=\"1.0\"?><ValueBin><Type>N</Type></ValueBin>",
                                    u"<Description>no end",
                                    u"a & b < c"};

TEST_F(RandomLogs, OfProcessesAreTables)
{
    // The time since the first request of the whole program differs.
    const std::regex sinceFirst("<TD class=\"c1\">-?[0-9]+ mSec");
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        Chance chance(seed);
        const std::string name = mFolder + "/report" + std::to_string(seed);
        SetHtmlTraceBase(C_StringU(UnmapPath(name)));
        WriteHtmlProblemLinks(1); // only the first one in a file has the whole text
        WriteHtmlProblemLinks(2);
        S_TracedRequest request{.mpfId = chance.UpTo(30), .requestId = 3, .command = "COM_<Call>"};
        request.Begin();
        for (int i = 0; i < 6; ++i) {
            constexpr int32_t kKinds[] = {407, 410, 412, 414, 415, 416, 461, 462, 465, 466, 468, 553, 7};
            mClock.Advance(static_cast<DWORD>(chance.UpTo(100'000)));
            // Both numbers can be -1, so rows without a valid process or indent are covered too.
            // As two separate declarators they are drawn in a fixed order.
            const int process = chance.UpTo(40) - 1, indent = chance.UpTo(5) - 1;
            const int32_t kind = chance.One(kKinds);
            WriteHtmlTraceRow(process, indent, kind, "%s", chance.Word(kWords).c_str());
        }
        if (chance.OneIn(2))
            WriteHtmlRequestRow(4, "%s", chance.Word(kWords).c_str());
        C_Buffer call, result;
        call.WriteInt32(chance.UpTo(3));
        for (int i = chance.UpTo(4); i > 0; --i) {
            call.WriteInt32(0);
            call.WriteStringU(chance.One(kValues));
        }
        call.WriteInt32(-1);
        // The 1 is listed three times out of six, so about half of the results count as successful
        // and get as far as their values. 5 is an unknown outcome.
        result.WriteInt32(chance.One({1, 1, 1, 0, -1, 5}));
        result.WriteInt32(chance.UpTo(5) - 1);
        // Results come in two layouts: a count in front of the texts, or a 2 behind each text. The
        // count is drawn apart from the texts, so it can announce two values where none follows,
        // and reading has to cope with that.
        const bool hasCount = chance.OneIn(2);
        if (hasCount)
            result.WriteInt32(chance.UpTo(3));
        for (int i = chance.UpTo(4); i > 0; --i) {
            result.WriteStringU(chance.One(kValues));
            if (!hasCount)
                result.WriteInt32(2);
        }
        // About one pass in four hands over no request. Both functions must accept null and can
        // then leave no summary for the requests table.
        const bool hasRequest = !chance.OneIn(4);
        C_Buffer callReader = call, resultReader = result;
        DumpCallData(5, callReader, hasRequest ? &request : nullptr);
        AnalyseCallResult(5, resultReader, hasRequest ? &request : nullptr);
        request.End();
        const std::string calls = std::regex_replace(ContentOf(name + ".requests.html"), sinceFirst, "");
        const std::string events = ContentOf(name + ".trace.html");
        // The second problem link is the last "See" in the file, so cutting there drops the head
        // and the long problem text and keeps the rows written afterwards. If no link were found,
        // substr would throw and the test would fail.
        ExpectOutcome(kOutcomes, "process log " + std::to_string(seed),
                      events.substr(events.rfind("See <a")) + '\n' + calls);
        // Stops tracing until the next pass sets its own base.
        g_IsHtmlTraceOn = false;
    }
}

} // namespace random_reports
} // namespace client
