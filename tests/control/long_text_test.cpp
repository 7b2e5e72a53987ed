// Long texts and scripts: the user writes, searches and sets marks, and the server gets the events.

#include "tests/client_run.h"

#include "sample/elements/long_text.h"
#include "sample/elements/rich_text.h"
#include "sample/elements/table.h"

#include "base/process/client_settings.h"
#include "editors/plain_text_editor.h"
#include "editors/syntax_editor.h"
#include "forms/shortcuts.h"
#include "platform/window/thread_queue.h"
#include "syntax/dictionaries.h"
#include "table_elements/table.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::LongText;
using sample::MaskEdit;
using sample::S_Event;
using sample::Server;

namespace long_text_test {

// Drives the plain text and script editors of a running client with simulated keys and mouse, and
// checks both the text in the editor and the events that reach a test server. A test builds the
// stage, then a server with the form to show, then a client that takes the server by reference, so
// that order matters. Typing goes through Screen(), and a click on another element takes the focus
// away, after which the changed text is expected at the server. Changes from the server come
// either through Send and a wait, or directly through Take. Positions given to SCI_ messages count
// UTF-8 bytes, while lengths from GetTextU count UTF-16 units.
constexpr char kScript[] = "# Adds up\nIF total > 10 THEN\n  total := total + 1;\nENDIF;";

// The keyword list makes 202 a script editor, while 201 without one is a plain text editor; the
// tests look them up by these types. The mask edit 203 is there to be clicked, so that a text
// loses the focus.
Commands Start()
{
    return Commands().Show(
        Form(100, "Texts")
            .Size(380, 280)
            .Add(
                LongText(201, "one two\nONE \xF0\x9F\x98\x80").At(10, 36, 360, 80).Framed().Reports(LongText::kLeaving))
            .Add(LongText(202, kScript, "IF THEN ELSE ENDIF").At(10, 122, 360, 150).Framed())
            .Add(MaskEdit(203, "").At(10, 10, 100, 20)));
}

// Gives screen coordinates a few pixels inside the character at a position, so that a click does
// not fall on the border between two characters or lines. The result holds only as long as text,
// scrolling and layout stay as they are.
POINT PlaceOf(const C_SyntaxEditor& editor, intptr_t position)
{
    POINT place{static_cast<LONG>(editor.Call(SCI_POINTXFROMPOSITION, 0, position)) + 3,
                static_cast<LONG>(editor.Call(SCI_POINTYFROMPOSITION, 0, position)) + 6};
    editor.ClientToScreen(&place);
    return place;
}

// Throws away other events until a changed value arrives. The 1000 applies to one call of
// NextEvent, not to the whole search. If nothing more comes, the returned event has code -1, which
// some tests expect as proof that nothing was sent.
S_Event NextValue(Server& server)
{
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != COM_UpdateElement && event.code != -1);
    return event;
}

// A form with a long text, in which the tests write.
class WrittenText : public testing::Test
{
protected:
    // The cast below gives null if 201 is missing or is another kind of element. The assertion
    // then ends the test before its body uses the pointer.
    void SetUp() override { ASSERT_TRUE(mEditor); }

    // The order of these members is the order of construction: the server needs its form before
    // the client runs, and the editor can be looked up only in a running client. The editor
    // pointer does not own the element.
    TestStage mStage;
    Server mServer{Start()};
    ClientRun mRun{mServer};
    C_Feme_AsciiEditor* const mEditor = dynamic_cast<C_Feme_AsciiEditor*>(mRun.Controller().FindElement(201));
};

TEST_F(WrittenText, IsSentCompletely)
{
    const HWND other = mRun.WindowOf(203);

    Screen().Click(mEditor->GetHwnd()).Key(VK_END, {VK_CONTROL}).Key(VK_RETURN).Type(u"Größe");
    Screen().Key('A', {VK_CONTROL}).Key('C', {VK_CONTROL}).Key(VK_END, {VK_CONTROL}).Key('V', {VK_CONTROL});
    // With "Größe" in a third line the text has 8 + 6 + 1 + 5 = 20 UTF-16 units, the emoji
    // counting as two. Pasting the copy at the end doubles that, and the undo below takes back the
    // paste alone.
    EXPECT_EQ(mEditor->GetTextU().GetLength(), 2 * 20);
    Screen().Key('Z', {VK_CONTROL}).Click(other);
    const S_Event event = NextValue(mServer);
    EXPECT_EQ(event.GetText(), "one two\nONE \xF0\x9F\x98\x80\nGr\xC3\xB6\xC3\x9F"
                               "e");

    // The search continues at the beginning of the text, and finds matches that follow each other directly.
    mEditor->C_SyntaxEditor::SetText(C_MultiString(u"ababONE"));
    const C_SyntaxEditor::S_Search search{u"ab", false, false};
    // The third search starts behind the second match, finds no further "ab" and goes on from the
    // beginning, so it returns to 0 to 2.
    const std::pair<intptr_t, intptr_t> hits[] = {{0, 2}, {2, 4}, {0, 2}};
    for (const auto& [begin, end] : hits) {
        ASSERT_TRUE(mEditor->FindNext(search));
        EXPECT_EQ(mEditor->C_SyntaxEditor::GetSelection(), (S_EditorRange{begin, end}));
    }
    // The first flag makes case count, so "one" does not match "ONE" even after the search has
    // gone round.
    EXPECT_FALSE(mEditor->FindNext({u"one", true, false}));
    // Replaced text is not searched again. Otherwise the new "aa" would match without end; here
    // the two old letters give "aabaabONE".
    EXPECT_EQ(mEditor->ReplaceAll({u"a", false, false}, u"aa"), 2);
    EXPECT_EQ(mEditor->GetTextU().GetView(), u"aabaabONE");
}

TEST(LongText, PlainTextsWrapAndEndWhereTheServerSays)
{
    // This is the key under which the format is sent, and the text refers to it for its limit. The
    // length itself stands in the format, "1X(20)".
    constexpr int32_t kTwentyCharacters = 1;
    TestStage stage;
    Server server(
        Commands()
            .Formats({{kTwentyCharacters, "1X(20)"}})
            .Show(Form(100, "Texts")
                      .Size(380, 280)
                      .Add(LongText(201, "one two three four").LimitedBy(kTwentyCharacters).At(10, 10, 76, 80))
                      .Add(LongText(202, "read").ReadOnly().At(10, 100, 70, 80))));
    ClientRun run(server);
    auto& editor = run.Find<C_Feme_AsciiEditor>(201);
    // The text has 18 characters, so only two of the three typed letters fit. The text is wrapped,
    // and Home goes to the "t" of "three", where the displayed line begins, so Delete takes that
    // letter.
    Screen().Click(editor.GetHwnd()).Key(VK_END, {VK_CONTROL}).Type(u"\u00E4bc").Key(VK_HOME).Key(VK_DELETE);
    EXPECT_EQ(editor.GetTextU().GetView(), u"one two hree four\u00E4b") << "Home stays in the line that is seen";
    // After Delete there are 19 characters. End drops the selection, so the paste would add 19
    // more, but only one fits. A paste is cut at the limit and not refused as a whole.
    Screen().Key('A', {VK_CONTROL}).Key('C', {VK_CONTROL}).Key(VK_END).Key('V', {VK_CONTROL});
    EXPECT_EQ(editor.GetTextU().GetLength(), 20);

    // Dragging copies the selected word.
    editor.C_SyntaxEditor::SetText(C_MultiString(u"one two\n\nx"));
    Screen().Run();
    // Position 1 lies in "one" and position 9 is the "x" in the last line. The double click
    // selects the word, and the drop puts a copy behind the "x" while the original stays.
    Screen().DoubleClick(PlaceOf(editor, 1)).Drag(PlaceOf(editor, 1), PlaceOf(editor, 9));
    EXPECT_EQ(editor.GetTextU().GetView(), u"one two\n\nxone");
    Screen().Key(VK_END, {VK_CONTROL}).Type(u"y").Key('Z', {VK_CONTROL});
    EXPECT_EQ(editor.GetTextU().GetView(), u"one two\n\nxone") << "what came later is undone alone";
    EXPECT_EQ(editor.OnSimpleDragOver({CF_HDROP}, DROPEFFECT_COPY, {}), DROPEFFECT_NONE) << "files are no text";

    // A third click selects the line. Any key that deletes also deletes the selection.
    Screen()
        .Wait(1000)
        .DoubleClick(PlaceOf(editor, 2))
        .Click(PlaceOf(editor, 2))
        .Key(VK_BACK, {VK_CONTROL})
        .Type(u"one two three");
    // The third click also took the line break: without "one two\n" the rest was "\nxone", and
    // typing made it "one two three\nxone". Positions 4 to 7 are now "two", and both spaces around
    // it stay after the deletion.
    editor.C_SyntaxEditor::SetSelection({4, 7});
    Screen().Key(VK_DELETE, {VK_CONTROL});
    EXPECT_EQ(editor.GetTextU().GetView(), u"one  three\nxone");

    // The size that the editor asks for is that of its lines.
    editor.C_SyntaxEditor::SetText(C_MultiString(u"one two three\nx"));
    // Asks for both dimensions at a given width. The call with 0 below gives the size without
    // wrapping, which serves as the measure for the narrower ones.
    const auto Measure = [&editor](int32_t given) {
        SIZE size;
        editor.MeasureContentSize({.horizontal = true, .vertical = true, .givenWidth = given}, size.cx, size.cy);
        return std::pair(size.cx, size.cy);
    };
    const auto [width, height] = Measure(0);
    // The width that the editor asks for must be enough when it is given back. If it were a little
    // too small, the last word would wrap and the height would grow.
    EXPECT_EQ(Measure(width), std::pair(width, height));
    // Three pixels less push "three" into a line of its own. The editor must then ask for the
    // width of "one two", which is much smaller, and not for the width it was given.
    EXPECT_LT(Measure(width - 3).first, width - 10) << "as wide as the words that stay in the line";
    EXPECT_GT(Measure(width - 3).second, height);

    auto& reading = run.Find<C_Feme_AsciiEditor>(202);
    Screen().Click(reading.GetHwnd()).Type(u"x");
    EXPECT_EQ(reading.GetTextU().GetView(), u"read");
}

TEST(LongText, ALimitEndsWhenTheServerTakesItAway)
{
    constexpr int32_t kThreeCharacters = 1, kAnyLength = -1;
    const TestStage stage;
    const Server server(
        Commands()
            .Formats({{kThreeCharacters, "1X(3)"}})
            .Show(Form(100, "Texts").Add(LongText(201, "").LimitedBy(kThreeCharacters).At(10, 10, 200, 80))));
    ClientRun run(server);
    // Only "ont" fits. Shift and Left select the "t", and the "e" replaces it, so the length stays
    // at three. A check that looked only at the full text would refuse this letter.
    Screen().Click(run.WindowOf(201)).Type(u"ont two").Key(VK_LEFT, {VK_SHIFT}).Type(u"e");
    EXPECT_EQ(run.Find(201).GetText().GetView(), u"one") << "a letter may come in place of another one";
    run.Take(sample::Update(100).Set(201, LongText::Limit(kAnyLength)));
    Screen().Type(u" two");
    EXPECT_EQ(run.Find(201).GetText().GetView(), u"one two");
}

TEST(LongText, TheServerHearsOnceWhatIsSelectedInAScript)
{
    const TestStage stage;
    const Server server(Start());
    ClientRun run(server);
    auto& editor = run.Find<C_Feme_SyntaxEditor>(202);
    // Writing the report also marks the selection as reported, so a second call without a new
    // selection writes nothing. The lambda therefore changes the state that it asks about.
    const auto isReported = [&editor] {
        C_Buffer report; // it goes with the next events
        editor.WriteElementInfo(report);
        return report.GetDataLength() > 0;
    };
    // Clears what may be waiting from the start, so that the first answer in the loop comes from
    // the double click.
    isReported();
    for (const intptr_t word : {4, 12}) {
        // The pause keeps this double click from being counted together with the clicks of the
        // round before.
        Screen().Wait(1000).DoubleClick(PlaceOf(editor, word));
        EXPECT_TRUE(isReported()) << word;
        EXPECT_FALSE(isReported()) << word;
    }
}

TEST(LongText, ScriptsKeepTheirMarksAndHaveColours)
{
    TestStage stage;
    // Folding is switched on before the client creates the editor. The setting is global and
    // outlives this test, so it is put back to 0 below.
    g_ClientSettings.editorFolding = 1;
    Server server(Start());
    ClientRun run(server);
    auto& editor = run.Find<C_Feme_SyntaxEditor>(202);

    constexpr uintptr_t kCondition = 1; // the two lines below this one can be folded
    const intptr_t last = editor.Call(SCI_VISIBLEFROMDOCLINE, 3);
    editor.Call(SCI_TOGGLEFOLD, kCondition);
    EXPECT_LT(editor.Call(SCI_VISIBLEFROMDOCLINE, 3), last);
    editor.Call(SCI_TOGGLEFOLD, kCondition);
    g_ClientSettings.editorFolding = 0;

    C_IntList lines;
    lines.AppendInt32(3 << 16 | 7);
    editor.SetMarkerLines(C_SyntaxEditor::kBreakpoint, lines);
    editor.C_SyntaxEditor::SetText(
        C_MultiString(u"# New\n# Adds up\nIF total > 10 THEN\n  total := total + 1;\nENDIF;"));
    const C_IntList moved = editor.GetMarkerLines(C_SyntaxEditor::kBreakpoint);
    ASSERT_EQ(moved.GetCount(), 1);
    EXPECT_EQ(moved[0], 4 << 16 | 7);

    // The caret is put into the line "# New", and toggling removes the comment sign together with
    // the space behind it.
    editor.C_SyntaxEditor::SetSelection({0, 0});
    editor.ToggleLineComment();
    EXPECT_TRUE(editor.GetTextU().GetView().starts_with(u"New\n"));

    // When the server sends new names for the identifiers in the text, the editor must still know that it has unsent
    // changes.
    C_Buffer names;
    C_DifferenceMultiStringArray().WriteNested(names);
    // Reading works on a copy, which leaves the written buffer as it was.
    C_Buffer received = names;
    editor.ReadGroups(received, 0x20000);
    EXPECT_TRUE(editor.IsModified());

    C_IntList places; // the current statement of the running script, as a character index
    // The text now begins with "New\n" and "# Adds up\n", 4 + 10 characters, so the IF line begins
    // at 14 and index 18 lies in its word "total".
    places.AppendInt32(18);
    editor.SetCurrentStatement(places);

    // Typing filters the completion list, and Enter inserts the selected word.
    Screen().Click(editor.GetHwnd()).Key(VK_HOME, {VK_CONTROL}).Key(VK_RETURN).Key(VK_UP);
    editor.OpenCompletionList({{u"OMEGA"}});
    editor.OpenCompletionList({{u"ALPHA"}, {u"BETA"}, {u"GAMMA"}}); // the server replaces the list
    // Only BETA begins with the typed letter. Enter must then replace the "b" by "BETA" and must
    // not break the line, or the text would not begin with "BETA\nNew\n".
    Screen().Type(u"b");
    // Pictures are written only if the environment variable names a folder, so an ordinary run
    // leaves no files here.
    if (const char* pictures = std::getenv("PICTURES"))
        Screen().Picture(std::string(pictures) + "/list.png");
    Screen().Key(VK_RETURN);
    EXPECT_TRUE(editor.GetTextU().GetView().starts_with(u"BETA\nNew\n"));

    C_IntList profile;
    for (const int32_t value : {300, -1, -1, 100, 200})
        profile.AppendInt32(value);
    for (const auto kind : {C_SyntaxEditor::kHits, C_SyntaxEditor::kLocalTime, C_SyntaxEditor::kTotalTime})
        editor.SetProfile(kind, profile);
    // From here on the results are shown by the picture alone; the calls have to run through on a
    // text that was edited before.
    editor.ShowLineNumbers(true);
    editor.GoToMatchingBrace();
    Screen().Key(VK_END, {VK_CONTROL}).Key(VK_LEFT).Key(VK_LEFT);
    if (const char* pictures = std::getenv("PICTURES"))
        Screen().Picture(std::string(pictures) + "/script.png");
}

// When the mouse is over the text, the client asks the server about a character, and beside the text about a line.
TEST(LongText, TheServerExplainsWords)
{
    TestStage stage;
    Server server(Commands().Show(
        Form(100, "Script")
            .Size(380, 280)
            .Add(LongText(202, kScript, "IF THEN ELSE ENDIF").At(10, 10, 360, 150).Reports(LongText::kTooltips))));
    ClientRun run(server);
    auto& editor = run.Find<C_Feme_SyntaxEditor>(202);
    // Moves the mouse to a client x coordinate at the height of the line that holds the position,
    // and waits for the tooltip request. If none comes, the loop ends with code -1 and the numbers
    // are empty.
    const auto AskAt = [&](LONG x, intptr_t position) {
        POINT point{x, static_cast<LONG>(editor.Call(SCI_POINTYFROMPOSITION, 0, position)) + 2};
        editor.ClientToScreen(&point);
        Screen().Move(point).Wait(1000);
        S_Event event;
        do
            event = server.NextEvent(300);
        while (event.code != COM_TooltipTrigger && event.code != -1);
        return event.numbers;
    };
    // "# Adds up\n" takes 10 characters and "IF " three, so 13 is the first letter of "total".
    constexpr intptr_t kTotal = 13; // a position in the second line
    const auto XOf = [&](intptr_t place) { return static_cast<LONG>(editor.Call(SCI_POINTXFROMPOSITION, 0, place)); };
    EXPECT_EQ(AskAt(XOf(kTotal) + 1, kTotal), (std::vector<int64_t>{kTotal}));
    EXPECT_EQ(AskAt(2, kTotal), (std::vector<int64_t>{~1}));
    // Position 10 is the "I" of "IF", the first character of its line, and here no request is sent
    // at all.
    EXPECT_EQ(AskAt(XOf(kTotal - 3) + 1, kTotal), (std::vector<int64_t>{})) << "where a line begins";
}

TEST_F(WrittenText, MisspeltWordsAreMarkedAndBetterOnesOffered)
{
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "long_text";
    std::filesystem::create_directories(folder);
    // The two files form a small Hunspell dictionary. The first line of the word list is the
    // number of words, and "doesn't" is in it to show that an apostrophe does not split a word.
    std::ofstream(folder / "xx.aff") << "SET UTF-8\nTRY aeiou\n";
    std::ofstream(folder / "xx.dic") << "3\nhouse\nmy\ndoesn't\n";
    SetDictionaryFolders({folder.string()});

    constexpr uintptr_t kMisspelt = 8;
    // In UTF-8 each "ü" takes two bytes. The first word fills 0 to 3, the space is at 4, "doesn't"
    // fills 5 to 11 and "hause" 13 to 17. The places below test the edges of the marks, which
    // would be wrong if characters were counted.
    mEditor->C_SyntaxEditor::SetText(C_MultiString(u"\u00FC\u00FC doesn't hause\n"));
    mEditor->CheckSpelling(true);
    // Lets the pending work of the client run before the marks are read.
    Screen().Run();
    for (const auto& [place, isMarked] : {std::pair(0, true), std::pair(3, true), std::pair(4, false),
                                          std::pair(6, false), std::pair(13, true), std::pair(17, true)})
        EXPECT_EQ(mEditor->Call(SCI_INDICATORVALUEAT, kMisspelt, place) != 0, isMarked) << place;
    mEditor->C_SyntaxEditor::SetText(C_MultiString(u"my hause\nhouse\n"));
    mEditor->CheckSpelling(true);
    Screen().Run();
    EXPECT_FALSE(mEditor->Call(SCI_INDICATORVALUEAT, kMisspelt, 1));
    EXPECT_TRUE(mEditor->Call(SCI_INDICATORVALUEAT, kMisspelt, 4));

    // The red line below a misspelt word moves with the word.
    Screen().Click(mEditor->GetHwnd()).Key(VK_HOME, {VK_CONTROL}).Type(u"my ");
    // The three typed characters move "hause" from 3 to 7 to 6 to 10. Position 5 is the space in
    // front of it and 10 its last letter.
    EXPECT_FALSE(mEditor->Call(SCI_INDICATORVALUEAT, kMisspelt, 5));
    EXPECT_TRUE(mEditor->Call(SCI_INDICATORVALUEAT, kMisspelt, 10));
    if (const char* pictures = std::getenv("PICTURES"))
        Screen().Picture(std::string(pictures) + "/spelling.png");

    POINT word{static_cast<LONG>(mEditor->Call(SCI_POINTXFROMPOSITION, 0, 8)), 6};
    mEditor->ClientToScreen(&word);
    Screen().Click(mRun.WindowOf(203));
    // This takes the event for the typed "my " out of the queue. Without it, the check after the
    // correction could be met by the older event.
    EXPECT_EQ(NextValue(mServer).element, 201);
    // The keys are arranged before the right click, because they must reach the menu while it is
    // open. Down goes to the first suggestion and Enter takes it.
    Screen().Later([] { Screen().Key(VK_DOWN).Key(VK_RETURN); });
    Screen().Click(word, VK_RBUTTON);
    EXPECT_EQ(mEditor->GetTextU().GetView(), u"my my house\nhouse\n");
    Screen().Click(mRun.WindowOf(203));
    EXPECT_EQ(NextValue(mServer).element, 201) << "the server must hear of the correction";

    // If the text has been replaced meanwhile, the chosen correction must not be inserted.
    Screen().Click(mEditor->GetHwnd()).Key('Z', {VK_CONTROL});
    // The undo has brought back "hause", so the menu offers a correction again. The text changes
    // while the menu is open, and the range of the word then belongs to a text that is gone.
    Screen().Later([this] {
        mEditor->C_SyntaxEditor::SetText(C_MultiString(u"quite another text"));
        Screen().Key(VK_DOWN).Key(VK_RETURN);
    });
    Screen().Click(word, VK_RBUTTON);
    EXPECT_EQ(mEditor->GetTextU().GetView(), u"quite another text");

    Screen().Click(mEditor->GetHwnd()).Key('H', {VK_CONTROL});
    if (const char* pictures = std::getenv("PICTURES"))
        Screen().Picture(std::string(pictures) + "/replace.png");
    // The dictionary folders are set for the whole process, so they are emptied for the tests that
    // follow.
    SetDictionaryFolders({});
}

// The server changes a form while the user is writing in it.
TEST_F(WrittenText, ChangesOfTheServerDoNotDisturbTyping)
{
    // Takes the whole way through the server and waits until the client has had time to apply the
    // change. Take, used further below, gives the update to the client directly.
    const auto Change = [&](const sample::Update& update) {
        mServer.Send(Commands().Change(update));
        Screen().Wait(1000);
    };

    // What the user types is newer than the text that the server repeats. When the server has it and then shows another
    // record, undo must not bring back the text of the last one.
    for (const int32_t id : {202, 201}) {
        const C_Client__Element* text = mRun.Controller().FindElement(id);
        // Kept before typing, since it is sent back as the server's old value and also compared
        // with the result.
        const C_StringU former = text->GetText();
        Screen().Click(text->GetHwnd()).Key(VK_HOME, {VK_CONTROL}).Type(u"x");
        Change(sample::Update(100).Set(id, LongText::Value(Utf8FromWide(former.GetView()))));
        EXPECT_EQ(text->GetText().GetView(), u"x" + std::u16string(former.GetView())) << id;
        Screen().Click(mRun.WindowOf(203));
        EXPECT_EQ(NextValue(mServer).element, id);

        // Another record must not get what the user was typing for the last one.
        Screen().Click(text->GetHwnd()).Type(u"y");
        mRun.Take(sample::Update(100).Set(id, LongText::Value("the next record")));
        // This is the letter z without Ctrl, not an undo. It arrives right after the record has
        // changed, before the client has run on, and must not get into the new text.
        platform::DisplayInput().OnKey('Z', true, u"z", false);
        platform::DisplayInput().OnKey('Z', false, {}, false);
        Screen().Run().Click(mRun.WindowOf(203));
        EXPECT_EQ(text->GetText().GetView(), u"the next record") << id;
        // Neither the "y" nor the "z" may be reported as a change of the new record, so no value
        // is sent when the focus leaves.
        EXPECT_EQ(NextValue(mServer).code, -1) << id;
        Change(sample::Update(100).Set(id, LongText::Value("another record")));
        Screen().Click(text->GetHwnd()).Key('Z', {VK_CONTROL});
        EXPECT_EQ(text->GetText().GetView(), u"another record") << id;
    }

    // Whoever comes back to another record's text with a key gets into no word of it.
    Screen().Key(VK_HOME).Key(VK_RIGHT).Click(mRun.WindowOf(203));
    Change(sample::Update(100).Set(201, LongText::Value("one more record")));
    // The focus is set without a click, because a click would place the caret itself. The caret
    // stood behind the first letter, and keeping that place would give "oNne more record".
    platform::SetFocus(mEditor->m_hWnd);
    Screen().Type(u"N");
    EXPECT_EQ(mEditor->GetTextU().GetView(), u"None more record");

    // He goes on between the same letters when the text has only changed behind them, or in front of them.
    Screen().Click(mRun.WindowOf(203));
    // The caret stands between "N" and "o", and the new text begins with the same two letters, so
    // typing goes on there: "N", "ow n", "o more records".
    Change(sample::Update(100).Set(201, LongText::Value("No more records")));
    platform::SetFocus(mEditor->m_hWnd);
    Screen().Type(u"ow n");
    EXPECT_EQ(mEditor->GetTextU().GetView(), u"Now no more records");
    Screen().Click(mRun.WindowOf(203));
    // Now the change lies in front. The text from the caret on, "o more records", is the same, so
    // the caret moves from 5 to 6 with it.
    Change(sample::Update(100).Set(201, LongText::Value("Then no more records")));
    platform::SetFocus(mEditor->m_hWnd);
    Screen().Type(u"ow n");
    EXPECT_EQ(mEditor->GetTextU().GetView(), u"Then now no more records");

    // What an order does to a text is not newer than the next text.
    auto& script = mRun.Find<C_Feme_SyntaxEditor>(202);
    Change(sample::Update(100).Set(202, LongText::Value("total to")));
    // Position 8 is the end of "total to", and the word is completed from the "total" in front.
    // This was no typing, so the next value from the server must replace it.
    script.C_SyntaxEditor::SetSelection({8, 8});
    script.CompleteWordAtCaret();
    EXPECT_EQ(script.GetTextU().GetView(), u"total total");
    Change(sample::Update(100).Set(202, LongText::Value("another script")));
    EXPECT_EQ(script.GetTextU().GetView(), u"another script");

    // Some servers repeat texts with other line ends. The selection and what can be undone stay.
    Change(sample::Update(100).Set(201, LongText::Value("a\r\nb")));
    Screen().Key('A', {VK_CONTROL});
    Change(sample::Update(100).Set(201, LongText::Value("a\r\nb")));
    EXPECT_FALSE(mEditor->C_SyntaxEditor::GetSelection().IsEmpty());
    Change(sample::Update(100).Set(201, LongText::Value("another record")));

    // A text that comes under the pressed mouse is not selected, or the next letter would delete it.
    const POINT inside = PlaceOf(*mEditor, 5);
    Change(sample::Update(100).Set(201, LongText::Value("")));
    Screen().Move(inside).Press();
    Change(sample::Update(100).Set(201, LongText::Value("another record")));
    Screen().Release();
    EXPECT_TRUE(mEditor->C_SyntaxEditor::GetSelection().IsEmpty());

    // A context menu that was opened by key keeps the selection, wherever the mouse is.
    Screen().Key(VK_HOME, {VK_CONTROL}).Key(VK_RIGHT, {VK_CONTROL, VK_SHIFT});
    // The mouse still rests inside the text. If the menu key treated its place like a right click,
    // the caret would go there and this selection would be lost.
    const S_EditorRange selected = mEditor->C_SyntaxEditor::GetSelection();
    ASSERT_FALSE(selected.IsEmpty());
    Screen().Later([] { Screen().Key(VK_ESCAPE); });
    Screen().Key(VK_APPS);
    EXPECT_EQ(mEditor->C_SyntaxEditor::GetSelection(), selected);

    // Only the visible attribute is sent, so the element is no longer enabled. A word is still
    // selected, and a "y" that got through would replace it.
    Change(sample::Update(100).Attributes(201, sample::Element::kVisible));
    Screen().Type(u"y");
    EXPECT_EQ(mEditor->GetTextU().GetView(), u"another record") << "it is disabled";
}

TEST(LongText, GrowsWhileItIsWritten)
{
    TestStage stage;
    Server server(Commands().Show(
        Form(100, "Texts")
            .Size(380, 280)
            .Add(LongText(201, "one").At(10, 10, 200, 20).Anchored({.bottom = sample::Anchor::FitsContent}))
            .Add(LongText(202, "one").At(10, 90, 200, 20).Framed().Anchored({.bottom = sample::Anchor::FitsContent}))
            .Add(LongText(203, "one")
                     .At(220, 10, 50, 20)
                     .Anchored({.left = {sample::Anchor::FixNearEdgeOf, 101},
                                .right = sample::Anchor::FitsContent,
                                .bottom = sample::Anchor::FitsContent,
                                .maximumWidth = 150}))));
    ClientRun run(server);
    auto& editor = run.Find<C_Feme_AsciiEditor>(201);
    const int32_t former = editor.ClientRect().Height();
    // The second text has a frame, but the client area leaves it out, so both are equally high for
    // one line.
    EXPECT_EQ(run.Find<C_Feme_AsciiEditor>(202).ClientRect().Height(), former);
    Screen().Click(editor.GetHwnd()).Key(VK_RETURN).Key(VK_RETURN).Type(u"two");
    const int32_t line = static_cast<int32_t>(editor.Call(SCI_TEXTHEIGHT));
    EXPECT_EQ(editor.ClientRect().Height(), former + 2 * line);
    for (const int32_t id : {201, 203}) {
        const auto& written = run.Find<C_Feme_AsciiEditor>(id);
        Screen().Click(written.GetHwnd()).Key(VK_END, {VK_CONTROL});
        for (int word = 0; word < 60; ++word) { // the height must follow each line break, wherever it is
            // Hyphens, commas and spaces offer different places to break, so the wrapping changes
            // in ways that a text of equal words would not show.
            Screen().Type(word % 3 ? u" fill" : u"-Willow,");
            // Asking for the line behind the last one gives the number of displayed lines, with
            // wrapped ones counted separately: three lines, one of them wrapped once, give 4.
            const intptr_t lines =
                written.Call(SCI_VISIBLEFROMDOCLINE, static_cast<uintptr_t>(written.Call(SCI_GETLINECOUNT)));
            ASSERT_EQ(written.ClientRect().Height(), lines * line) << id << ", " << word;
        }
    }
}

// A text grows above a table. While the user types, the rows of the table must not move on the screen. When the server
// makes the text longer, the current row must stay visible.
TEST(LongText, LetsNoTableJumpWhileItGrows)
{
    constexpr int32_t kText = 201, kEnd = 202, kList = 210;
    constexpr char kLong[] = "1\n2\n3\n4\n5\n6";
    for (const bool isTyped : {true, false}) {
        TestStage stage;
        const sample::Anchor fits = sample::Anchor::FitsContent;
        Form form(100, "Texts");
        form.Size(380, 280)
            .Add(LongText(kText, "1").At(10, 10, 200, 20).Anchored({.bottom = fits}))
            .Add(sample::Label(kEnd, "20 articles").At(10, 220, 200, 20))
            .Add(sample::Table(kList, 20)
                     .At(10, 10, 200, -10)
                     .Anchored(
                         {.top = {sample::Anchor::FarEdgeOf, kText}, .bottom = {sample::Anchor::NearEdgeOf, kEnd}}))
            .Add(sample::TextColumn(211, "Article", 100, std::vector<std::string>(20, "Tea")).In(kList));
        Server server(Commands().Show(form));
        ClientRun run(server);
        auto& editor = run.Find<C_Feme_AsciiEditor>(kText);
        auto& table = run.Find<C_Feme_Tabelle>(kList);
        int32_t last = 0;
        // Counts up to the last row that has a place on the screen. The current row is then set
        // just above it, so it falls out of view when the table shrinks, unless the table scrolls.
        while (table.GetRowScreenPosition(last + 1) >= 0)
            ++last;
        table.GetSelection().SetCurrent(1, last - 1, {});
        ASSERT_EQ(table.GetScroll().GetTopRow(), 0);
        const int32_t former = table.ClientRect().Height();
        if (isTyped) {
            Screen().Click(editor.GetHwnd());
            // Five line breaks give six lines, as many as kLong has, so both rounds take the same
            // height from the table.
            for (int line = 0; line < 5; ++line)
                Screen().Key(VK_RETURN);
        } else {
            server.Send(Commands().Change(sample::Update(100).Set(kText, LongText::Value(kLong))));
            Screen().Wait(1000);
        }
        EXPECT_LT(table.ClientRect().Height(), former - 40);
        // After typing, the table must still begin with row 0. After the server's change it must
        // have scrolled, because the current row near the lower edge would otherwise be hidden.
        EXPECT_EQ(table.GetScroll().GetTopRow() == 0, isTyped);
    }
}

TEST(LongText, ScriptsTakeRecordedTextsButNoElements)
{
    TestStage stage;
    constexpr uint32_t kTellsServer = 0x80000;
    enum : int32_t { kList = 210, kArticle = 211 };
    Server server(Commands().Show(Form(100, "Script")
                                      .Size(380, 280)
                                      .Add(LongText(202, "x := 1;", "IF THEN ELSE ENDIF")
                                               .At(10, 122, 360, 150)
                                               .Reports(LongText::kLeaving)
                                               .Reports({kTellsServer}))
                                      .Add(sample::Table(kList, 1).At(10, 10, 200, 100))
                                      .Add(sample::TextColumn(kArticle, "Article", 100, {"Tea"}).In(kList))));
    ClientRun run(server);
    auto& editor = run.Find<C_Feme_SyntaxEditor>(202);

    S_ShortcutEntry recorded;
    recorded.action = ShortcutAction::SetValue;
    recorded.text = u"y := 2;";
    // A recorded text must count as a change by the user, so that it is sent when the click on the
    // table takes the focus away.
    ExecuteShortcutAction(editor, recorded);
    const auto& table = run.Find<C_Feme_Tabelle>(kList);
    Screen().Click(table.m_hWnd);
    EXPECT_EQ(NextValue(server).GetText(), "y := 2;");

    Screen().Drag(OnScreen(table.m_hWnd, table.GetCellRect(0, 0).CenterPoint()), editor.GetHwnd());
    S_Event event;
    // Reads until no event is left, since a drop could be reported behind other events.
    do {
        event = server.NextEvent(300);
        EXPECT_NE(event.code, COM_DAD_F2S_SimpleDrop);
    } while (event.code != -1);

    // The completion list closes when the editor loses the focus.
    Screen().Click(editor.GetHwnd());
    editor.OpenCompletionList({{u"ALPHA"}, {u"BETA"}});
    // With the list closed, Enter is an ordinary key again. If the list had stayed open, Enter
    // would insert its first word, ALPHA.
    Screen().Click(table.m_hWnd).Click(editor.GetHwnd()).Key(VK_RETURN);
    EXPECT_EQ(editor.GetTextU().GetView().find(u"ALPHA"), std::u16string_view::npos);
}

// Tab writes only where the user may write.
TEST(LongText, LetsTheTabKeyLeaveWhenItIsReadOnly)
{
    using sample::Element;
    const LongText withTabs = LongText(201, "one").Without(LongText::kTabLeaves);
    for (const Element& text : {Element(withTabs), Element(LongText(201, kScript, "IF THEN")),
                                Element(sample::RichText(201, "{\\rtf1 one}"))}) {
        for (const bool isReadOnly : {false, true}) {
            const TestStage stage;
            // A copy, so that ReadOnly in the second round does not change the element from the
            // list.
            Element shown = Element(text).At(10, 40, 300, 100);
            if (isReadOnly)
                shown.ReadOnly();
            Server server(Commands().Show(Form(100, "Texts").Add(shown).Add(MaskEdit(203, "").At(10, 10, 100, 20))));
            ClientRun run(server);
            Screen().Click(run.WindowOf(201)).Key(VK_TAB);
            // In a writable text Tab is written and the focus stays. In a read-only one it must go
            // on to the mask edit, or the keyboard could not leave the text with this key.
            EXPECT_EQ(platform::GetFocus() == run.WindowOf(203), isReadOnly) << text.GetType();
        }
    }
}

} // namespace long_text_test
