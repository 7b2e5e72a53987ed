// Random visits are recorded and replayed, by the same server and by others. The texts that the test tool gets must be
// the same as in an earlier run. So must be what random steps, paths and windows of the element spy come to.

#include "tests/chance.h"
#include "tests/outcomes.h"
#include "tests/testlink/random_visit.h"
#include "tests/visits/mixture.h"

#include "testlink/element_spy.h"
#include "testlink/targets.h"

#include "platform/exchange/clipboard.h"
#include "platform/system/system_values.h"
#include "platform/testing/random_user.h"

#include <gtest/gtest.h>

using namespace client;
using namespace sample;
using namespace random_visit;

namespace recorded_texts_test {

// All tests below share this file, so the first word of each entry's name, such as "recording" or
// "spy", keeps equal seeds apart.
constexpr char kOutcomes[] = "testlink/outcomes.txt";
// The size of the client. In the visits the monitor is exactly as large; the test of the element
// spy uses a larger one.
constexpr int kWidth = 900, kHeight = 560;

// What the test tool gets when the client visits the mixture with this number.
S_RecorderAction Visit(S_RecorderAction word, uint32_t mixture, std::string (*act)(uint32_t seed), uint32_t seed)
{
    const TestStage stage(true);
    // A fixed monitor keeps positions and sizes the same on every machine, which texts compared
    // with an earlier run depend on.
    platform::SetMonitors({{{0, 0, kWidth, kHeight}, {0, 0, kWidth, kHeight}}});
    SetPasswordKey();
    platform::Answers().LetBoxesAppear();
    // All four hooks cancel, so a random visit can't get stuck in a dialog that waits for a
    // choice. The parameter is generic because one lambda has to fit each hook.
    const auto nothing = [](auto&) { return platform::Choice::Cancel; };
    platform::SetChoiceHooks({nothing, nothing, nothing, nothing});
    Tool tool;
    tool.Begin(std::move(word));
    {
        // Declared before the server, and so destroyed after it, because the server's handler
        // keeps a reference to it.
        Mixture application(mixture);
        const Server server(application.Start(), [&application](const S_Event& event, Commands& commands) {
            application.Answer(event, commands);
        });
        const ClientRun run(C_StringA(server.GetStartText() + tool.GetStartText()).ToStringU(), kWidth, kHeight);
        // A replay passes no function, since its steps come from the tool.
        if (act)
            act(seed);
    }
    // If the client ended without a result, an empty one is returned. The outcome then differs,
    // but the test goes on.
    return tool.GetResult().value_or(S_RecorderAction());
}

std::string TextOf(const C_StringU& package)
{
    int32_t version;
    const std::string text(DecodeStepPackageText(package.ToStringA(), version).ToStringA().GetView());
    // Cuts off the time, which changes from run to run. The inner search finds the last line that
    // starts with two dashes, the outer one the last semicolon before it: "a;b;123", a line break
    // and "--x" become "a;b". Without such a line the last semicolon of the text counts, and
    // without a semicolon the text stays whole.
    const size_t time = text.rfind(';', text.rfind("\r\n--"));
    return text.substr(0, time);
}

std::string Describe(const S_RecorderAction& told)
{
    // The outcome's name comes first, then the messages, each on a line of its own.
    std::string text(told.value.ToStringA().GetView());
    for (const C_StringU& line : told.lists[1])
        if (line.GetLength() < 1000) // the others are packed states of the server
            text += '\n' + std::string(line.ToStringA().GetView());
    return text;
}

class Recordings : public testing::TestWithParam<uint32_t>
{
};
// The end of the range is exclusive, so the seeds are 1 to 30.
INSTANTIATE_TEST_SUITE_P(All, Recordings, testing::Range(1u, 31u));

TEST_P(Recordings, AreRepeated)
{
    const uint32_t seed = GetParam();
    // One seed chooses both the application and the user's behaviour, so a failing number is
    // enough to repeat the visit.
    const S_RecorderAction recorded = Visit(
        {u"QTD2IEP_ACTION", u"RECORD", {}}, seed, [](uint32_t user) { return Visitor(user).Visit(); }, seed);
    std::string story(recorded.value.ToStringA().GetView());
    for (int32_t step = 0; step < recorded.lists[2].GetCount(); ++step)
        story += '\n' + TextOf(recorded.lists[2][step]) + '\n' + Unpack(recorded.lists[0][step]);
    ExpectOutcome(kOutcomes, "recording " + std::to_string(seed), story);
    // Checked after the outcome is compared, so that a visit without steps still has its recording
    // verified.
    if (recorded.lists[2].IsEmpty())
        return;
    story.clear();
    // The first replay meets the application that was recorded, the second one a different
    // mixture, where steps may not fit. Both reports go into one story.
    for (const uint32_t mixture : {seed, seed + 1}) {
        const S_RecorderAction replayed =
            Visit({u"QTD2IEP_REPLAY", u"", WithStart(recorded.lists, u"-start=visit")}, mixture, nullptr, 0);
        story += Describe(replayed);
        // The entries come in threes: a package at 0, 3, 6 and the packed forms at 1, 4, 7. The
        // third kind adds just an empty line, so its content isn't compared.
        for (int32_t i = 0; i < replayed.lists[0].GetCount(); ++i)
            story += '\n' + (i % 3 == 0   ? TextOf(replayed.lists[0][i])
                             : i % 3 == 1 ? Unpack(replayed.lists[0][i])
                                          : std::string());
    }
    ExpectOutcome(kOutcomes, "replay " + std::to_string(seed), story);
}

// --- Steps as texts -------------------------------------------------------------------------------------------------

std::string AnyPath(Chance& chance)
{
    // A path starts with an element and gets some levels behind it, for example
    // 201/5,7/-10,100,-1. Several pieces are broken on purpose, such as an open quotation mark or
    // an empty level, and one name contains the slash that separates levels.
    std::string path = chance.Word("201|-1|9");
    for (int i = chance.UpTo(4); i > 0; --i)
        path += chance.Word("/-1,9,0|/-1,201,3,\"Save\"|/-672,5,0|/5,7|/-1,202,1,\"a/b\"|/-1,203,2,\"open|/x|//");
    return path + chance.Word("/-11,101,-1/-10,100,-1|/-10,100,-1|");
}

TEST(RecordedSteps, AreRead)
{
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        Chance chance(seed);
        std::ostringstream story;
        C_RecordedStep step;
        for (int i = 1 + chance.UpTo(6); i > 0; --i) {
            // One of the texts contains a semicolon, a tilde and a caret, which also separate
            // parts of parameters and changes. They must survive the way into the package and
            // back.
            const C_StringU value = sample::Text(chance.Word("|text|\u00D8l;~^|12.5|2024"));
            const C_StringA narrow = chance.Word("|row|a|b").c_str();
            std::string parameters = chance.Word("|Y18#4~|Y18#4#1~|Y-1~|Yx#y#1");
            parameters += chance.Word("0~1~512~3;|1~2;|;|-5~x;|2~256~1~4~5;");
            const bool hasValue = chance.OneIn(2), hasNarrow = chance.OneIn(2);
            const std::string path = AnyPath(chance);
            const int32_t element = chance.One({5, 17, 18, 201});
            // A null pointer means that the event has no value, which differs from an empty one.
            // The texts pointed to live until the end of this round.
            step.Add({.elementId = element,
                      .elementKey = 3,
                      .action = static_cast<ShortcutAction>(chance.UpTo(50)),
                      .parameters = parameters.c_str(),
                      .value = hasValue ? &value : nullptr,
                      .narrowValue = hasNarrow ? &narrow : nullptr},
                     {.path = path.c_str(), .isInternal = chance.OneIn(4)});
        }
        S_QTDPointerData pointer;
        // Otherwise the position keeps its default, so packages without a chosen position are read
        // as well.
        if (chance.OneIn(2))
            pointer.position = {chance.UpTo(900), chance.UpTo(500)};
        pointer.inputState = chance.UpTo(1024);
        C_QTDPackage package(
            BuildStepPackage(step, {.stepCount = 9, .process = chance.UpTo(3), .extraValue = 77}, pointer));
        std::string changes;
        // Each change ends with a semicolon. Some, such as "x^y" or a lone caret, are incomplete,
        // and reading them must give the same result every time.
        for (int i = chance.UpTo(4); i > 0; --i)
            changes += chance.Word("CRTSTMP^0^1500|UMSBCONTENT^0^1^1^1|UMCONTENT^0^VGVh^0|UMTARGET^0^" +
                                   AnyPath(chance) + "|CMDCONTENT^LXN0YXJ0PXg=|x^y|^") +
                       ';';
        const S_Modification modification(changes.c_str());
        package.BuildEvents(modification);
        const S_ReplayedPointer read = package.GetPointerData();
        story << package.GetVersion() << ' ' << package.GetProcess() << ' ' << changes << ' '
              << package.GetCommandLine(modification).ToStringA().GetText() << ' ' << read.data.position.x << ' '
              << read.data.position.y << ' ' << read.data.inputState << ' ' << read.data.otherPosition.x << ' '
              << read.extraValue << '\n';
        for (const C_Client__qTDEvent& event : package.GetEvents()) {
            // The choice points into the package's own events, so its index is written, or -1 if
            // there is none. An address would change from run to run.
            const C_Client__qTDEvent* const choice = package.FindRowChoice(event, 17);
            story << event.isInternal << event.isReplaced << event.hasCell << event.rowFlag << ' ' << event.elementId
                  << ' ' << event.cellId << ' ' << event.row << ' ' << static_cast<int>(event.action) << ' '
                  << event.delay << ' ' << event.parameters.JoinA("~").GetText() << " '" << event.narrowValue.GetText()
                  << "' '" << platform::Utf8FromWide(event.value.GetView()) << "' " << event.path.GetText() << ' '
                  << event.GetRecordedInputState() << ' ' << event.GetNumber(1) << ' ' << event.GetDoubleValue() << ' '
                  << (choice ? choice - package.GetEvents().data() : -1);
            for (const C_Client__qTDGUID& level : event.steps)
                story << " /" << level.uid << ',' << level.id << ',' << level.guid << ',' << level.name.GetText();
            story << '\n';
        }
        // These texts don't depend on the seed: a complete one, one with fewer parts, one without
        // a version, one that is cut off, and an empty one.
        for (const char* text : {"V4:1x2x3;4x5;6", "V3:1x2x3;6", "1x2x3;", "V4:1x2", ""}) {
            const S_ReplayedPointer parsed = ParsePointerData(text);
            story << parsed.data.position.x << ' ' << parsed.data.position.y << ' ' << parsed.data.inputState << ' '
                  << parsed.data.otherPosition.x << ' ' << parsed.data.otherPosition.y << ' ' << parsed.extraValue
                  << '\n';
        }
        ExpectOutcome(kOutcomes, "step " + std::to_string(seed), story.str());
    }
}

// --- The element spy ------------------------------------------------------------------------------------------------

TEST(RecordedSteps, ElementSpyDescribesAllKinds)
{
    // The dot doesn't match a line end, so the rest of that one line is removed and the lines
    // after it stay.
    const std::regex handles("HWND *:.*"); // differ from run to run
    for (uint32_t seed = 1; seed <= 8; ++seed) {
        const TestStage stage(true);
        platform::SetMonitors({{{0, 0, 1200, 800}, {0, 0, 1200, 800}}});
        Chance chance(seed);
        Mixture application(seed);
        const Server server(application.Start());
        ClientRun run(server, kWidth, kHeight);
        // Toggled on here and off again at the end of the round. Without the second call, the next
        // seed would close the spy instead of opening it.
        C_UISpyWnd::Toggle();
        std::string story;
        for (int i = 0; i < 8; ++i) {
            // Not every number belongs to an element with a window. If this one doesn't, the spy
            // stays with what it showed before.
            if (const C_Client__Element* element = run.Controller().FindElement(110 + chance.UpTo(42));
                element && element->GetHwnd())
                C_UISpyWnd::ShowForWindow(element->GetHwnd());
            // The button that copies stands three times among the twelve, so it is drawn more
            // often than the others.
            const std::string button = chance.Word("HiLight|Parent|1. Child|Next|Prev|Clpbrd|RefLines|PG Next|PG Cur|"
                                                   "PG Prev|Clpbrd|Clpbrd");
            Screen().Run().Click(button.c_str());
            std::u16string copied;
            // Read after every click, so the text of an earlier copy appears again until the next
            // one replaces it.
            platform::GetClipboardText(copied);
            const std::vector<uint32_t> pixels = Screen().Pixels(run.Host()); // with the frame around the element
            story += button + ' ' + DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]) + ' ' +
                     std::regex_replace(platform::Utf8FromWide(copied), handles, "") + '\n';
        }
        C_UISpyWnd::Toggle();
        ExpectOutcome(kOutcomes, "spy " + std::to_string(seed), story);
    }
}

} // namespace recorded_texts_test
