// The script editor in a window of its own, without a server.
#include "tests/syntax/keywords.h"

#include "syntax/syntax_editor.h"

#include "base/process/client_settings.h"
#include "base/process/registry_access.h"
#include "platform/draw/surface.h"
#include "platform/exchange/clipboard.h"
#include "platform/testing/screen.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

namespace client {
namespace {

// Opens the script editor in a popup window on a test stage and drives it as a user and a server
// would. A test puts a script in with Show, then acts with the keys and mouse of Screen() or with
// Scintilla messages through Call. The result is read back as text, as style letters, as marker
// lines or as pixels. The language is set up once before the test body runs, so a test that
// changes a setting of the language has to call SetupLanguage again for it to count.
class ScriptEditor : public testing::Test
{
protected:
    ScriptEditor()
    {
        // Tests further down depend on this size: the profiler test cuts the pixels into rows of
        // 400, and 200 pixels are too low for 100 lines, so that a word behind them is out of
        // sight.
        mEditor.CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, 0, 0, 400, 200, 0, 0);
        mEditor.SetupLanguage(kKeywords, 2, true, true);
        mEditor.SetFocus();
    }
    // The body runs before the members are destroyed, so the window goes while mStage still
    // exists.
    ~ScriptEditor() override { mEditor.DestroyWindow(); }

    // An element is an identifier with its name directly behind it, in one string. The text also
    // gets in while the editor is read-only.
    void Show(const char16_t* text, const std::vector<C_MultiString>& elements = {})
    {
        mEditor.SetText(C_MultiString(text), elements);
        Screen().Run();
    }
    // Returns the text with a letter for the style of each byte: "a" is style 0.
    std::string GetStyles()
    {
        // SCI_GETSTYLEAT reads the stored style and starts no styling itself, so the screen has to
        // run first. Without it the letters could be those from before the last change.
        Screen().Run();
        std::string styles;
        for (intptr_t place = 0; place < mEditor.Call(SCI_GETLENGTH); ++place)
            styles += static_cast<char>('a' + mEditor.Call(SCI_GETSTYLEAT, static_cast<uintptr_t>(place)));
        return styles;
    }

    // Declared before mEditor, so that the stage is there before the editor is constructed and
    // outlives it.
    TestStage mStage;
    C_SyntaxEditor mEditor;
};

TEST_F(ScriptEditor, WordsThatBelongTogetherStandOut)
{
    // The word "sum" stands at 3 in code, at 14 in a comment and at 19 in a quoted text. With the
    // caret at 4 these places change from a, b and e to o, q and s. With the caret in IF, its
    // partners THEN and ENDIF change from c to m as well. The x at 24 has no second occurrence, so
    // nothing changes there.
    Show(u"IF sum THEN # sum\n'sum' x\nENDIF");
    const struct
    {
        const char* about;
        intptr_t caret;
        const char* styles;
    } cases[] = {
        {"nothing", 24, "ccaaaaaccccabbbbbaeeeeeaaaccccc"},
        {"a word, in code, comment and text", 4, "ccaoooaccccabbqqqaessseaaaccccc"},
        {"a keyword of a whole block", 1, "mmaaaaammmmabbbbbaeeeeeaaammmmm"},
    };
    for (const auto& c : cases) {
        // The text is not set again between the cases, so the editor also has to take back the
        // marks of the case before.
        mEditor.Call(SCI_GOTOPOS, static_cast<uintptr_t>(c.caret));
        EXPECT_EQ(GetStyles(), c.styles) << c.about;
    }
}

TEST_F(ScriptEditor, StaysReadOnlyWhenTheServerSendsAnotherText)
{
    Show(u"one");
    mEditor.SetReadOnly(true);
    // One comparison at the end checks two things: the new text gets in although the editor is
    // read-only, and the x that is typed afterwards does not.
    Show(u"two");
    Screen().Type(u"x");
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"two");
}

TEST_F(ScriptEditor, AWordStandsOutWhenItsOthersAreOutOfSight)
{
    // The empty lines push the second word far below the window. The editor must therefore look
    // for partners beyond the lines it shows, both downwards from "tea" and upwards from "cup".
    std::u16string lines;
    for (int line = 0; line < 100; ++line)
        lines += u"\n";
    const struct
    {
        std::u16string text;
        const char* styles;
    } cases[] = {
        {u"tea" + lines, "aaa"},
        {u"tea" + lines + u"tea", "ooo"},
        {u"cup" + lines + u"cup", "ooo"},
    };
    for (const auto& c : cases) {
        Show(c.text.c_str());
        const intptr_t end = mEditor.Call(SCI_GETLENGTH);
        // True for the last case alone. There the caret goes into the final word, one byte before
        // the end, and the last three styles are compared instead of the first three.
        const bool isAtEnd = c.text.ends_with(u"cup");
        mEditor.Call(SCI_GOTOPOS, static_cast<uintptr_t>(isAtEnd ? end - 1 : 1));
        const std::string styles = GetStyles();
        EXPECT_EQ(isAtEnd ? styles.substr(styles.size() - 3) : styles.substr(0, 3), c.styles);
    }
}

TEST_F(ScriptEditor, ColoursOperatorsAndNothingElse)
{
    RegWriteStringValue(u"3\\SyntaxHighlighting", kUserSettings, u"OPERATOR:FG=#FF0000");
    // The fixture has set the language up before the setting was written, so this second call is
    // what makes the colour of operators count.
    mEditor.SetupLanguage(kKeywords, 2, true, true);
    // Operators get f and numbers g. In "sum ^ 2 := 3" these are the ^, both characters of := and
    // the two digits. OF between blanks is an operator, but the first letters of "offers" are not,
    // nor is a name before a dot as in "of.a". Behind a colon, ":of" and ":'b c'" get u as a
    // whole.
    const struct
    {
        const char16_t* text;
        const char* styles;
    } cases[] = {
        {u"sum ^ 2 := 3", "aaaafagaffag"},
        {u"a:=-b+3", "afffafg"},
        {u"(a<<3)", "aaffga"},
        {u"list OF offers", "aaaaaffaaaaaaa"},
        {u"a:of.b = c", "auuuaaaaaa"},
        {u"a:'b c'.d", "auuuuuuaa"},
        {u"of.a b", "aaaaaa"},
    };
    for (const auto& c : cases) {
        Show(c.text);
        EXPECT_EQ(GetStyles(), c.styles);
    }
}

TEST_F(ScriptEditor, ItsStateComesBackWithWhatCanBeUndone)
{
    Show(u"one ");
    // Typing at the end and then at the start makes two separate steps. Ctrl+Z takes back the
    // second one, so the state is written with one step left to undo and one to redo.
    Screen().Key(VK_END).Type(u"two").Key(VK_HOME).Type(u"Gr\u00F6\u00DFe ").Key('Z', {VK_CONTROL});
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"one two");
    C_Buffer state;
    mEditor.WriteState(state);

    // Puts another text in first, so that what is found afterwards can come from the state alone.
    // The state travels as a blob with a 16-bit zero behind it, and it is read from a buffer
    // constructed from that record.
    const auto Restore = [&](C_Buffer& whole) {
        Show(u"something else");
        C_Buffer record;
        record.WriteBlob(whole);
        record.WriteInt16(0);
        C_Buffer received(record);
        mEditor.ReadState(received);
    };
    Restore(state);
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"one two");
    // The redo brings back the word typed at the start. Of the two undos, the first removes it
    // again and the second removes "two", which leaves the text of Show. That text itself is no
    // step, so nothing is left to undo.
    mEditor.Call(SCI_REDO);
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"Gr\u00F6\u00DFe one two");
    mEditor.Call(SCI_UNDO);
    mEditor.Call(SCI_UNDO);
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"one ");
    EXPECT_FALSE(mEditor.Call(SCI_CANUNDO));

    // The text in this state is "one", with three letters, while the step wants to act at 1000.
    // The text must still be restored, but without any steps.
    C_Buffer foreign; // undo steps that belong to another text
    for (const int32_t word : {0x37320137, 1})
        foreign.WriteInt32(word);
    foreign.WriteStringKindA("one");
    for (const int32_t word : {3, 2, 0, 0, 2, 0})
        foreign.WriteInt32(word);
    foreign.WriteInt16(0);
    for (const int32_t word : {0, 0, 1000}) // nothing, then a step at an invalid position
        foreign.WriteInt32(word);
    foreign.WriteInt16(0);
    foreign.WriteInt32(2);
    foreign.WriteBytes("xy", 2);
    Restore(foreign);
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"one");
    EXPECT_FALSE(mEditor.Call(SCI_CANUNDO));
}

// The script has the numbers of server objects, and the editor shows their names.
TEST_F(ScriptEditor, UndoingTakesBackAWordOrTheEndOfALine)
{
    Show(u"");
    Screen().Type(u"a word").Key(VK_RETURN).Type(u"b");
    // A blank belongs to the word before it and the line end is a step of its own. "a word\nb"
    // thus loses the b, the line end, "word" and then "a ".
    for (const char16_t* left : {u"a word\n", u"a word", u"a ", u""}) {
        Screen().Key('Z', {VK_CONTROL});
        EXPECT_EQ(mEditor.GetTextU().GetView(), left);
    }
    // Both Ctrl+Y and Ctrl+Shift+Z redo one step here: the first brings back "a ", the second
    // "word".
    Screen().Key('Y', {VK_CONTROL}).Key('Z', {VK_CONTROL, VK_SHIFT});
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"a word");
}

TEST_F(ScriptEditor, NamesStandForIdentifiers)
{
    const std::u16string id = u"\u00A70123456789ABCDEF0123456789ABCDEF";
    const std::u16string script = u"a := " + id + u";\r\n# " + id + u" 01";
    Show(script.c_str(), {C_MultiString((id + u"Cust^nomer 01").c_str())});
    // GetTextU gives the script without the names, and with \n where \r\n came in.
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"a := " + id + u";\n# " + id + u" 01");
    const std::string styles = GetStyles();
    EXPECT_EQ(styles.substr(5, 34), std::string(34, 'k')) << "the number is hidden";
    EXPECT_EQ(styles[5 + 34], 'l');
    // The same name stands once in code with style l and once in the comment with style t, so both
    // letters must occur equally often.
    EXPECT_EQ(std::ranges::count(styles, 't'), std::ranges::count(styles, 'l')) << "and in comments";

    // "01" also occurs inside the identifiers and at the end of the name. The one replacement is
    // the plain text at the end of the script.
    EXPECT_EQ(mEditor.ReplaceAll({u"01"}, u"9"), 1);
    EXPECT_TRUE(mEditor.GetTextU().GetView().ends_with(id + u" 9"));
    // The search does find text within a name, and a blank matches the ^n in it. Writing or
    // pasting over that hit must leave the script as it was, because the name is no part of it.
    ASSERT_TRUE(mEditor.FindNext({u"cust omer"}));
    mEditor.ReplaceSelectionU(u"x");
    SetClipboardText(u"pasted");
    Screen().Key('V', {VK_CONTROL});
    // This is the first byte in plain style behind the first name. The styles were taken before
    // the replacement, but that changed only the end of the text, so the position still holds.
    mEditor.Call(SCI_GOTOPOS, static_cast<uintptr_t>(styles.find('a', 5 + 34)));
    mEditor.CompleteWord();
    EXPECT_TRUE(mEditor.GetTextU().GetView().starts_with(u"a := " + id + u";"));
    mEditor.Call(SCI_GOTOPOS, 0);
    // The word "sum" stands directly before an identifier here. Completing "su" must offer "sum"
    // without the identifier or its name.
    mEditor.ReplaceSelectionU(C_StringU(u"su sum" + id + u" "));
    mEditor.Call(SCI_GOTOPOS, 2);
    mEditor.CompleteWord();
    EXPECT_TRUE(mEditor.GetTextU().GetView().starts_with(u"sum sum" + id + u" a := ")) << "only the word before it";
    // One step takes back the completion, the other the inserted text, so that the checks below
    // start from the former script.
    Screen().Key('Z', {VK_CONTROL}).Key('Z', {VK_CONTROL});

    // Positions are bytes and include the names; character indexes belong to the script without
    // them. Going there and back must give the same index for a place behind a name.
    EXPECT_EQ(mEditor.CharIndexFromPosition(mEditor.PositionFromCharIndex(39)), 39);
    Screen().Key('A', {VK_CONTROL}).Key('C', {VK_CONTROL});
    std::u16string copied;
    ASSERT_TRUE(GetClipboardText(copied));
    // The copied text may hold \r\n at line ends, while GetTextU has \n alone, so the \r is
    // dropped before comparing.
    std::erase(copied, u'\r');
    EXPECT_EQ(copied, mEditor.GetTextU().GetView());

    // Shift+Tab goes back to the last tab column, but not into a name.
    const std::u16string before(mEditor.GetTextU().GetView());
    // Index 38 is directly behind the identifier, since 5 + 33 = 38. From there Shift+Tab has to
    // skip the identifier with its name and stop at 5, which the typed x shows.
    mEditor.Call(SCI_GOTOPOS, static_cast<uintptr_t>(mEditor.PositionFromCharIndex(38)));
    Screen().Key(VK_TAB, {VK_SHIFT}).Type(u"x");
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"a := x" + before.substr(5));
    Screen().Key('Z', {VK_CONTROL});

    // The caret stays at the same letter when the names before it change.
    mEditor.Call(SCI_GOTOPOS, static_cast<uintptr_t>(mEditor.PositionFromCharIndex(39)));
    // The new name has another length, so the byte position of the caret must change for its
    // character index to remain 39.
    mEditor.SetText(C_MultiString(mEditor.GetTextU()), {C_MultiString((id + u"A much longer name").c_str())});
    EXPECT_EQ(mEditor.CharIndexFromPosition(mEditor.Call(SCI_GETCURRENTPOS)), 39);
}

TEST_F(ScriptEditor, ABreakpointOfAnyKindIsTakenAway)
{
    Show(u"a\nb");
    for (int kind = C_SyntaxEditor::kBreakpoint; kind <= C_SyntaxEditor::kLastScriptMark; ++kind) {
        C_IntList lines;
        lines.AppendInt32(1);
        mEditor.SetMarkerLines(kind, lines);
        EXPECT_EQ(mEditor.GetMarkerLines(kind).GetCount(), 1) << kind;
        // Toggling on a line that has some other kind of script mark must remove that mark and not
        // add a breakpoint to it. SCI_MARKERGET returns a bit for every marker of the line, so 0
        // means that nothing is left.
        mEditor.ToggleBreakpoint();
        EXPECT_EQ(mEditor.Call(SCI_MARKERGET, 0), 0) << kind;
    }
}

TEST_F(ScriptEditor, TheStatementThatRunsKeepsItsMarkInAnotherText)
{
    constexpr uintptr_t kStatementLine = 9;
    Show(u"one;\ntwo := 2;\n");
    C_IntList places;
    // Place 6 lies in the second statement, "two := 2;".
    places.AppendInt32(6);
    mEditor.SetCurrentStatement(places);
    mEditor.SetText(C_MultiString(u"zero;\none;\n  two := 2;\n"));
    // The statement has moved to the third line, counted from 1. Its two leading blanks are at 11
    // and 12, so the indicator has to begin at 13.
    EXPECT_EQ(mEditor.GetMarkerLines(C_SyntaxEditor::kStatement)[0], 3);
    EXPECT_FALSE(mEditor.Call(SCI_INDICATORVALUEAT, kStatementLine, 12));
    EXPECT_TRUE(mEditor.Call(SCI_INDICATORVALUEAT, kStatementLine, 13));
    mEditor.SetCurrentStatement({});
    EXPECT_EQ(mEditor.GetMarkerLines(C_SyntaxEditor::kStatement).GetCount(), 0);
}

TEST_F(ScriptEditor, BreakpointsAreNumberedOnFromWhatTheServerSays)
{
    Show(u"one;\ntwo;");
    // Numbering goes on behind this value: the first breakpoint gets 0xFFFF. The next number would
    // be 0x10000, which is 0 in 16 bits, so the second one gets 1.
    g_ClientSettings.nextBreakpointId = 0xFFFE;
    Screen().Key(VK_F9).Key(VK_DOWN).Key(VK_F9);
    const C_IntList marks = mEditor.GetMarkerLines(C_SyntaxEditor::kBreakpoint);
    ASSERT_EQ(marks.GetCount(), 2);
    // A breakpoint is reported as one number, with the line counted from 1 in the upper 16 bits
    // and its own number in the lower ones.
    EXPECT_EQ(marks[0], 1 << 16 | 0xFFFF);
    EXPECT_EQ(marks[1], 2 << 16 | 1) << "0 is no number";
}

TEST_F(ScriptEditor, KeysLeadFromBookmarkToBookmark)
{
    Show(u"a\nb\nc\nd");
    // These are the starts of the second and the fourth line. The caret stays at 6 afterwards, so
    // the first F2 below already has to go round to 2.
    for (const uintptr_t place : {2, 6}) {
        mEditor.Call(SCI_GOTOPOS, place);
        Screen().Key(VK_F2, {VK_CONTROL});
    }
    for (const intptr_t place : {2, 6, 2}) { // behind the last one comes the first
        Screen().Key(VK_F2);
        EXPECT_EQ(mEditor.Call(SCI_GETCURRENTPOS), place);
    }
    // Position 7 is the end of the last line, which has a bookmark itself. Going back must leave
    // that line and reach 2, not merely its start.
    mEditor.Call(SCI_GOTOPOS, 7);
    for (int i = 0; i < 2; ++i) { // the way back ends at the first one
        Screen().Key(VK_F2, {VK_SHIFT});
        EXPECT_EQ(mEditor.Call(SCI_GETCURRENTPOS), 2);
    }
}

TEST_F(ScriptEditor, ThereIsNothingToScrollWhenALongLineHasGone)
{
    Show((u"short\n" + std::u16string(300, u'x')).c_str());
    EXPECT_GT(mEditor.Call(SCI_GETSCROLLWIDTH), 1000);
    // This selects the long line from its end back to its start and deletes it. The scroll width
    // then has to shrink below the 400 pixels of the window, not only grow with long lines.
    Screen().Key(VK_END, {VK_CONTROL}).Key(VK_HOME, {VK_SHIFT}).Key(VK_DELETE);
    EXPECT_LT(mEditor.Call(SCI_GETSCROLLWIDTH), 400);
}

TEST_F(ScriptEditor, TheHorizontalBarIsUpdatedWhenTheVerticalOneAppears)
{
    const std::u16string large = std::u16string(300, u'x') + std::u16string(100, u'\n');
    std::vector<UINT> seen;
    // The vertical bar takes width from the text, so the page of the horizontal bar is smaller for
    // the large text. Showing it a second time proves that the page follows in both directions.
    for (const std::u16string& text : {large, std::u16string(300, u'x'), large}) {
        Show(text.c_str());
        Screen().Wait(100); // the scroll bar appears after the first painting
        SCROLLINFO info;
        info.fMask = SIF_PAGE;
        mEditor.GetScrollInfo(SB_HORZ, &info);
        seen.push_back(info.nPage);
    }
    EXPECT_LT(seen[0], seen[1]);
    EXPECT_EQ(seen[0], seen[2]);

    // For a horizontal bar SB_BOTTOM means the far right, so the start of the text moves to a
    // negative x. Once the window is 4000 wide the line fits, and the editor has to scroll back by
    // itself.
    mEditor.SendMessage(WM_HSCROLL, SB_BOTTOM);
    const auto getLeft = [this] { return mEditor.Call(SCI_POINTXFROMPOSITION); };
    EXPECT_LT(getLeft(), 0);
    mEditor.MoveWindow(0, 0, 4000, 200);
    Screen().Run();
    EXPECT_GE(getLeft(), 0) << "without a bar the user could not scroll back";
}

TEST_F(ScriptEditor, LineNumbersHideNoEndsOfLines)
{
    mEditor.SetScrolling(false, true);
    const std::u16string text(300, u'x');
    Show(text.c_str());
    // Asks for the position at the left edge, one and a half line heights down, which is the
    // middle of the second row on the screen. The script has one line of 300 letters, so this is
    // where the wrapped line goes on.
    const auto findSecondLine = [this] {
        return mEditor.Call(SCI_POSITIONFROMPOINT, 0, mEditor.Call(SCI_TEXTHEIGHT) * 3 / 2);
    };
    const intptr_t former = findSecondLine();
    mEditor.ShowLineNumbers(true);
    mEditor.ShowWindow(SW_HIDE); // while the window is hidden, the component has time to measure the lines
    Screen().Wait(100);
    mEditor.ShowWindow(SW_SHOW);
    const intptr_t second = findSecondLine();
    // Line numbers take room from the text, so the first row holds fewer letters and the second
    // one begins earlier. If the line were not wrapped anew, the ends of the rows would be cut
    // off.
    EXPECT_LT(second, former);
    Show(text.c_str());
    EXPECT_EQ(second, findSecondLine());
}

TEST_F(ScriptEditor, SelectedTextIsDraggedToAnotherPlace)
{
    const auto placeOf = [this](intptr_t position) {
        return POINT{static_cast<LONG>(mEditor.Call(SCI_POINTXFROMPOSITION, 0, position)), 5};
    };
    // The selected "two" at 4 to 7 is grabbed at 5 and taken to 0. The cases differ in how the
    // drag ends. "moved" has to stay last, because the undo behind the loop takes back its change.
    const struct
    {
        const char* about;
        std::function<void()> end; // of the drag, with the mouse over the new place
        const char16_t* text;
        S_EditorRange selection;
        bool isReadOnly = false;
    } cases[] = {
        {"copied", [] { Screen().HoldKey(VK_CONTROL).Release().LetKeyGo(VK_CONTROL); }, u"twoone two", {0, 3}},
        {"given up", [] { Screen().Key(VK_ESCAPE).Release(); }, u"one two", {4, 7}},
        {"another text comes", [this] { Show(u"three"), Screen().Release(); }, u"three", {5, 5}},
        {"read-only, so it is selected anew", [] { Screen().Release(); }, u"one two", {0, 5}, true},
        {"dropped on itself", [&] { Screen().Move(placeOf(6)).Release(); }, u"one two", {6, 6}},
        {"moved", [] { Screen().Release(); }, u"twoone ", {0, 3}},
    };
    for (const auto& c : cases) {
        mEditor.SetReadOnly(false);
        Show(u"one two");
        mEditor.SetReadOnly(c.isReadOnly);
        mEditor.SetSelection({4, 7});
        // The second of waiting keeps this press from forming a double click with the one of the
        // case before.
        Screen().Wait(1000).Move(placeOf(5)).Press().Move(placeOf(0));
        c.end();
        EXPECT_EQ(mEditor.GetTextU().GetView(), c.text) << c.about;
        EXPECT_EQ(mEditor.GetSelection(), c.selection) << c.about;
    }
    // A move removes text at one place and inserts it at another, yet one undo must take back
    // both.
    Screen().Key('Z', {VK_CONTROL});
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"one two");
    // Dragging from 1 to 5 selects "ne t". The middle button then inserts it at 7, without a copy
    // command in between.
    Screen().Drag(placeOf(1), placeOf(5)).Wait(1000).Click(placeOf(7), VK_MBUTTON);
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"one twone t") << "what the mouse has selected";
}

TEST_F(ScriptEditor, ColumnsAreSelectedWithAltWrittenAndPasted)
{
    Show(u"ab\nab\nab");
    // Selects a block one column wide, starting at the top left, over the given number of lines.
    const auto selectColumn = [](int lines) {
        Screen().Key(VK_HOME, {VK_CONTROL}).Key(VK_RIGHT, {VK_MENU, VK_SHIFT});
        for (int line = 1; line < lines; ++line)
            Screen().Key(VK_DOWN, {VK_MENU, VK_SHIFT});
    };
    selectColumn(3);
    Screen().Type(u"xy");
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"xyb\nxyb\nxyb");
    // This takes the x of the first two lines. After the cut they read "yb", and pasting at the
    // end of the first line adds one x to each of the two lines instead of inserting a line break.
    selectColumn(2);
    Screen().Key('X', {VK_CONTROL}).Key(VK_HOME, {VK_CONTROL}).Key(VK_END).Key('V', {VK_CONTROL});
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"ybx\nybx\nxyb");
}

TEST_F(ScriptEditor, SearchesGoOnBehindTextThatIsWrittenWithOtherLetters)
{
    Show(u"Stra\u00DFe, STRASSE");
    const C_SyntaxEditor::S_Search search{u"strasse", false, false};
    for (const S_EditorRange hit : {S_EditorRange{0, 7}, S_EditorRange{9, 16}, S_EditorRange{0, 7}}) {
        EXPECT_TRUE(mEditor.FindNext(search));
        EXPECT_EQ(mEditor.GetSelection(), hit);
        EXPECT_TRUE(mEditor.IsSelected(search)); // so it can be replaced
    }
}

TEST_F(ScriptEditor, OfferedWordsReplaceNothingThatTheyDoNotComplete)
{
    // A blank chooses BETA just as Return does, so the Return behind it writes a line end. A
    // semicolon closes the list without choosing. In "zoo" and "IF be" the first letters match no
    // offered word, so the list is gone and even the later "be" remains as typed.
    const std::pair<const char16_t*, const char16_t*> cases[] = {{u"be", u"a BETA"},
                                                                 {u"be ", u"a BETA\n"},
                                                                 {u"be;", u"a be;\n"},
                                                                 {u"zoo", u"a zoo\n"},
                                                                 {u"IF be", u"a IF be\n"}};
    for (const auto& [typed, text] : cases) {
        Show(u"a ");
        Screen().Key(VK_END);
        mEditor.OpenCompletionList({{u"ALPHA"}, {u"BETA"}, {u"GAMMA"}});
        Screen().Type(typed).Key(VK_RETURN);
        EXPECT_EQ(mEditor.GetTextU().GetView(), text);
    }
}

TEST_F(ScriptEditor, OfferedWordsGoWhenTheUserGoesElsewhere)
{
    Show(u"a ");
    Screen().Key(VK_END);
    mEditor.OpenCompletionList({{u"ALPHA"}, {u"BETA"}});
    CWnd other;
    other.CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, 0, 300, 100, 100, 0, 0);
    // The list must close with the loss of focus. If it were still open, the Return below would
    // choose a word instead of writing a line end.
    other.SetFocus();
    mEditor.SetFocus();
    Screen().Key(VK_RETURN);
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"a \n");
    other.DestroyWindow();
}

TEST_F(ScriptEditor, HalfTurnsOfTheWheelAddUp)
{
    Show(std::u16string(200, u'\n').c_str());
    for (const intptr_t line : {0, 3, 3, 6}) {
        mEditor.SendMessage(WM_MOUSEWHEEL, MAKEWPARAM(0, static_cast<WORD>(-WHEEL_DELTA / 2)));
        EXPECT_EQ(mEditor.Call(SCI_GETFIRSTVISIBLELINE), line);
    }
}

TEST_F(ScriptEditor, OfferedWordsAreChosenWithKeys)
{
    const struct
    {
        const char16_t* text;
        uintptr_t caret;
        std::vector<int> keys;
        const char16_t* result;
    } cases[] = {
        {u"a ", 2, {VK_RETURN}, u"a ALPHA"},
        {u"a ", 2, {VK_DOWN, VK_DOWN, VK_UP, VK_TAB}, u"a BETA"},
        {u"a ", 2, {VK_NEXT, VK_RETURN}, u"a GAMMA"},
        {u"a ", 2, {VK_NEXT, VK_PRIOR, VK_RETURN}, u"a ALPHA"},
        {u"a ", 2, {VK_DOWN, VK_SPACE}, u"a BETA"},
        {u"a ", 2, {VK_ESCAPE, VK_RETURN}, u"a \n"},
        {u"a be;", 4, {VK_RETURN, VK_BACK}, u"a BETA"}, // the caret then stands behind the semicolon
        {u"", 0, {VK_RETURN, VK_BACK}, u"ALPH "},       // a blank follows the first word of a line
    };
    for (const auto& c : cases) {
        Show(c.text);
        mEditor.Call(SCI_GOTOPOS, c.caret);
        mEditor.OpenCompletionList({{u"ALPHA"}, {u"BETA"}, {u"GAMMA"}});
        for (const int key : c.keys)
            Screen().Key(key);
        EXPECT_EQ(mEditor.GetTextU().GetView(), c.result);
    }
}

TEST_F(ScriptEditor, LinesBecomeCommentsAndScriptAgain)
{
    const struct
    {
        const char16_t* text;
        S_EditorRange selected;
        const char16_t* result;
        intptr_t caret;
    } cases[] = {
        {u"#a\n\t\n# b", {0, 8}, u"a\n\t\nb", 5}, {u"# a\n  # b", {0, 4}, u"a\nb", 2},
        {u"a\n\nb", {0, 4}, u"# a\n\n# b", 8},    {u"# a\n\n# b", {0, 8}, u"a\n\nb", 4},
        {u"#\n  # c\nd", {0, 9}, u" \nc\nd", 5},  {u"a\n#b", {0, 4}, u"# a\n# #b", 8}, // the first line decides for all
        {u"a\nb", {3, 3}, u"a\n# b", 5},
    };
    for (const auto& c : cases) {
        Show(c.text);
        mEditor.SetSelection(c.selected);
        mEditor.ToggleLineComment();
        EXPECT_EQ(mEditor.GetTextU().GetView(), c.result);
        EXPECT_EQ(mEditor.Call(SCI_GETCURRENTPOS), c.caret);
        mEditor.Call(SCI_UNDO);
        EXPECT_EQ(mEditor.GetTextU().GetView(), c.text) << "in one step";
    }
    mEditor.SetReadOnly(true);
    mEditor.ToggleLineComment();
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"a\nb");
}

TEST_F(ScriptEditor, ClicksBesideALineMarkItOrFoldIt)
{
    g_ClientSettings.editorFolding = 1;
    mEditor.SetupLanguage(kKeywords, 2, true, true);
    // SetupLanguage has read the setting by now. It is reset at once because g_ClientSettings is
    // shared with the other tests.
    g_ClientSettings.editorFolding = 0;
    Show(u"IF a THEN\nb\nENDIF\nc");
    // Called for the run of the screen, not for the letters: the fold marks can be clicked only
    // when the text has been styled.
    GetStyles();
    // The middle of a margin lies behind the widths of the margins to its left plus half its own
    // width. Lines count from 0 here, whereas the marker lists count from 1.
    const auto placeOf = [this](uintptr_t wanted, int line) {
        LONG left = 0;
        for (uintptr_t margin = 0; margin < wanted; ++margin)
            left += static_cast<LONG>(mEditor.Call(SCI_GETMARGINWIDTHN, margin));
        const auto height = static_cast<LONG>(mEditor.Call(SCI_TEXTHEIGHT));
        return POINT{left + static_cast<LONG>(mEditor.Call(SCI_GETMARGINWIDTHN, wanted)) / 2,
                     height * line + height / 2};
    };
    enum : uintptr_t { kMarks = 1, kFolds = 4 };
    Screen().Click(placeOf(kMarks, 1));
    ASSERT_EQ(mEditor.GetMarkerLines(C_SyntaxEditor::kBreakpoint).GetCount(), 1);
    EXPECT_EQ(mEditor.GetMarkerLines(C_SyntaxEditor::kBreakpoint)[0] >> 16, 2);
    Screen().HoldKey(VK_CONTROL).Click(placeOf(kMarks, 2)).LetKeyGo(VK_CONTROL);
    ASSERT_EQ(mEditor.GetMarkerLines(C_SyntaxEditor::kBookmark).GetCount(), 1);
    EXPECT_EQ(mEditor.GetMarkerLines(C_SyntaxEditor::kBookmark)[0], 3);
    Screen().Wait(1000).Click(placeOf(kMarks, 1));
    EXPECT_EQ(mEditor.GetMarkerLines(C_SyntaxEditor::kBreakpoint).GetCount(), 0);
    for (const intptr_t secondLine : {2, 1}) {
        Screen().Wait(1000).Click(placeOf(kFolds, 0));
        EXPECT_EQ(mEditor.Call(SCI_DOCLINEFROMVISIBLE, 1), secondLine);
    }
}

TEST_F(ScriptEditor, MarksStayWithTheirLinesInAnotherText)
{
    // A breakpoint and a bookmark follow the text of their line, even when lines change places,
    // and are gone if that text is gone. The mark of the statement is less strict: in the second
    // case "two := 2;" has become "two := 23;" and the mark still stands there.
    const struct
    {
        const char16_t* text;
        std::vector<int32_t> breakpoint; // its line and number
        int32_t bookmark, statement;     // 0: gone
    } cases[] = {
        {u"zero;\none;\ntwo := 2;\nthree;", {2, 77}, 4, 3},
        {u"one;\ntwo := 23;\nthree;", {1, 77}, 3, 2}, // the statement has changed
        {u"one;\n\n\ncall(two);", {1, 77}, 0, 4},
        {u"else;\nother;", {}, 0, 2},
        {u"two := 2;\none;\ntwo := 2;", {2, 77}, 0, 1}, // two lines are as near
        {u"three;\n\n\n\n\none;", {6, 77}, 1, 2},
        {u"other;", {}, 0, 0},
    };
    for (const auto& c : cases) {
        Show(u"one;\ntwo := 2;\nthree;");
        C_IntList breakpoints, bookmarks, statement;
        breakpoints.AppendInt32(1 << 16 | 77);
        bookmarks.AppendInt32(3);
        statement.AppendInt32(7);
        mEditor.SetMarkerLines(C_SyntaxEditor::kBreakpoint, breakpoints);
        mEditor.SetMarkerLines(C_SyntaxEditor::kBookmark, bookmarks);
        mEditor.SetCurrentStatement(statement);
        mEditor.SetText(C_MultiString(c.text));
        std::vector<int32_t> found;
        for (const int32_t mark : mEditor.GetMarkerLines(C_SyntaxEditor::kBreakpoint)) {
            found.push_back(mark >> 16);
            found.push_back(mark & 0xFFFF);
        }
        EXPECT_EQ(found, c.breakpoint);
        const auto lineOf = [this](int marker) {
            const C_IntList lines = mEditor.GetMarkerLines(marker);
            return lines.GetCount() ? lines[0] : 0;
        };
        EXPECT_EQ(lineOf(C_SyntaxEditor::kBookmark), c.bookmark);
        EXPECT_EQ(lineOf(C_SyntaxEditor::kStatement), c.statement);
        mEditor.SetCurrentStatement({});
    }
}

TEST_F(ScriptEditor, StylesOfTheUserComeBeforeThoseOfTheLanguage)
{
    // The three names without a value count up to 2484, so the one for underlining needs its own
    // number.
    enum : unsigned { kGetFore = 2481, kGetBack, kIsBold, kIsItalic, kIsUnderlined = 2488 }; // as the component counts
    RegWriteStringValue(u"3\\SyntaxHighlighting", kUserSettings,
                        u" WORD:fg=#FF8000,BG=#FF010203,FS=bu ;4:FG=red;CSS_TAG:FG=#0;COMMENT:FG=#111111");
    mEditor.SetupLanguage(kKeywords, 2, true, true);
    const struct
    {
        uintptr_t style;
        intptr_t fore, back;
        bool isBold, isItalic, isUnderlined;
    } cases[] = {
        {2, RGB(255, 128, 0), RGB(1, 2, 3), true, false, true},
        {4, 0, RGB(255, 255, 255), false, false, false},
        {1, RGB(0x22, 0xAA, 0x55), RGB(255, 255, 255), false, true, false}, // behind the name of another language
    };
    for (const auto& c : cases) {
        EXPECT_EQ(mEditor.Call(kGetFore, c.style), c.fore) << c.style;
        EXPECT_EQ(mEditor.Call(kGetBack, c.style), c.back) << c.style;
        EXPECT_EQ(mEditor.Call(kIsBold, c.style), c.isBold) << c.style;
        EXPECT_EQ(mEditor.Call(kIsItalic, c.style), c.isItalic) << c.style;
        EXPECT_EQ(mEditor.Call(kIsUnderlined, c.style), c.isUnderlined) << c.style;
    }
}

TEST_F(ScriptEditor, PicturesShowNeitherCaretNorSelection)
{
    Show(u"IF sum");
    const auto take = [this] {
        C_Gui__Snapshot picture(mEditor.m_hWnd, C_Gui__Snapshot::Area::Client);
        C_Gui__SnapshotEle::RenderTree(mEditor.m_hWnd, picture);
        std::vector<COLORREF> pixels;
        for (int y = 0; y < 40; ++y)
            for (int x = 0; x < 100; ++x)
                pixels.push_back(GetPixel(picture, x, y));
        return pixels;
    };
    const std::vector<COLORREF> plain = take();
    // On the screen the selection would change the pixels of "sum". The picture has to leave it
    // out, but the editor must still have it afterwards.
    mEditor.SetSelection({3, 6});
    EXPECT_EQ(take(), plain);
    EXPECT_EQ(mEditor.GetSelection(), (S_EditorRange{3, 6}));
}

TEST_F(ScriptEditor, FoldsWhatStandsInABlock)
{
    g_ClientSettings.editorFolding = 1;
    mEditor.SetupLanguage(kKeywords, 2, true, true);
    g_ClientSettings.editorFolding = 0;
    const std::pair<const char16_t*, std::vector<int>> cases[] = {
        {u"IF a THEN\nIF b THEN c ELSE d ENDIF\ne\nENDIF\nf", {0, 1, 1, 0, 0}},
        {u"CASE a\nIS 1\nCASE b\nIS 2\nENDCASE\nIS 3\nENDCASE\nc", {0, 1, 2, 3, 2, 1, 0, 0}},
        {u"FOREACH a IN b DO\nc\nENDFOR\nd", {0, 1, 0, 0}},
        {u"IF(a) THEN\nb\nENDIF\nc", {0, 1, 0, 0}},
    };
    for (const auto& [script, levels] : cases) {
        Show(script);
        GetStyles();
        // The lower 12 bits hold the level, which Scintilla counts from 0x400; the bits above are
        // flags.
        for (size_t line = 0; line < levels.size(); ++line)
            EXPECT_EQ((mEditor.Call(SCI_GETFOLDLEVEL, line) & 0xFFF) - 0x400, levels[line]) << "line " << line;
    }

    mEditor.Call(SCI_TOGGLEFOLD, 0);
    const auto isSeen = [this](uintptr_t line) {
        // A hidden line takes no row, so the line behind it has the same row on the screen. The
        // comparison is true only for a line that takes up room.
        return mEditor.Call(SCI_VISIBLEFROMDOCLINE, line) < mEditor.Call(SCI_VISIBLEFROMDOCLINE, line + 1);
    };
    EXPECT_FALSE(isSeen(1));
    mEditor.SetExecutionLine(2);
    EXPECT_TRUE(isSeen(1)) << "the script stands there";
}

TEST_F(ScriptEditor, WhatAProfilerMeasuredHasRoomAtAnyResolution)
{
    constexpr uintptr_t kProfilerMargin = 3;
    C_IntList measured;
    measured.AppendInt32(7);
    for (const int dots : {96, 144, 192}) {
        // The margin is 200 wide at 96 dots, 300 at 144 and 400 at 192. An empty list takes the
        // margin away again.
        SetScreenDpi({dots, dots});
        mEditor.SetProfile(C_SyntaxEditor::kHits, measured);
        EXPECT_EQ(mEditor.Call(SCI_GETMARGINWIDTHN, kProfilerMargin), 200 * dots / 96);
        mEditor.SetProfile(C_SyntaxEditor::kHits, {});
        EXPECT_EQ(mEditor.Call(SCI_GETMARGINWIDTHN, kProfilerMargin), 0);
    }
    SetScreenDpi({96, 96});
}

TEST_F(ScriptEditor, AProfilerShowsTheTotalsAboveTheLines)
{
    Show(u"a\nb\nc\nd");
    const auto height = mEditor.Call(SCI_TEXTHEIGHT);
    const auto showRows = [this, height](int32_t total, int32_t third) {
        C_IntList measured;
        // The total comes first, then one number for each line, so the fourth number belongs to
        // the line "c".
        for (const int32_t number : {total, -1, -1, third, -1})
            measured.AppendInt32(number);
        for (const auto kind : {C_SyntaxEditor::kHits, C_SyntaxEditor::kLocalTime, C_SyntaxEditor::kTotalTime})
            mEditor.SetProfile(kind, measured);
        const std::vector<uint32_t> pixels = Screen().Run().Pixels(mEditor.m_hWnd);
        std::vector<std::vector<uint32_t>> rows;
        for (auto row = pixels.begin(); rows.size() < 4; row += height * 400)
            rows.emplace_back(row, row + height * 400);
        return rows;
    };
    const auto before = showRows(700, 300);
    // Changing the total may alter the second row alone, and changing the number of "c" the third
    // row alone. A difference elsewhere means that numbers are drawn in a wrong row.
    for (const auto& [row, now] : {std::pair{1u, showRows(800, 300)}, std::pair{2u, showRows(700, 400)}}) {
        for (size_t each = 0; each < now.size(); ++each)
            EXPECT_EQ(now[each] != before[each], each == row) << each;
    }
}

TEST_F(ScriptEditor, CompletesWordsAndFindsPartners)
{
    Show(u"ab abc Abd abc");
    mEditor.Call(SCI_GOTOPOS, 2);
    // Repeated completion goes through the words that begin with "ab", in either case and each
    // just once, then returns to what was typed and starts over.
    for (const char16_t* word : {u"abc ", u"Abd ", u"ab ", u"abc "}) {
        mEditor.CompleteWord();
        EXPECT_TRUE(mEditor.GetTextU().GetView().starts_with(word));
    }
    Show(u"ab ab abc abd");
    for (const uintptr_t place : {2, 6}) { // each word begins with the first one
        mEditor.Call(SCI_GOTOPOS, place);
        mEditor.CompleteWord();
    }
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"abc abc abc abd");
    Show(u"f(a(b))");
    // From an opening brace the caret goes behind its partner, from a closing one in front of it.
    // The brace before the caret counts first: at 6 that is the one at 5, whose partner is at 3.
    // At 1 there is none, so the one behind the caret counts.
    const std::pair<uintptr_t, intptr_t> carets[] = {{2, 7}, {6, 3}, {1, 7}};
    for (const auto& [from, to] : carets) {
        mEditor.Call(SCI_GOTOPOS, from);
        mEditor.GoToMatchingBrace();
        EXPECT_EQ(mEditor.Call(SCI_GETCURRENTPOS), to) << from;
    }
    for (const bool isMarked : {true, false}) {
        mEditor.SetBraceHighlight(isMarked);
        // A second editor that is created later has to take over the choice. Both values are
        // tried, so a fixed default cannot pass.
        C_SyntaxEditor later;
        later.CreateEx(0, nullptr, nullptr, WS_POPUP, 0, 0, 100, 100, 0, 0);
        EXPECT_EQ(later.HasBraceHighlight(), isMarked);
        later.DestroyWindow();
    }
}

TEST_F(ScriptEditor, OfferedWordsKeepTheSizeThatTheUserGaveTheirList)
{
    Show(u"");
    const auto open = [this] {
        mEditor.OpenCompletionList({{u"ALPHA"}, {u"BETA"}, {u"GAMMA"}});
        Screen().Run();
        RECT list;
        // The list has no handle here, so it is found as the window just below the first line of
        // text.
        GetWindowRect(WindowFromPoint({50, static_cast<LONG>(mEditor.Call(SCI_TEXTHEIGHT)) + 10}), &list);
        return list;
    };
    const RECT former = open();
    const POINT corner = {former.right - 4, former.bottom - 4};
    Screen().Drag(corner, POINT{corner.x - 150, corner.y}).Key(VK_ESCAPE);
    const RECT now = open();
    EXPECT_NEAR(now.right, former.right - 150, 10);
    EXPECT_EQ(now.bottom, former.bottom);
}

TEST_F(ScriptEditor, LettersOutsideTheBasicPlaneAreWrittenAndErasedAsAWhole)
{
    Show(u"a");
    Screen().Key(VK_END);
    // The letter is two UTF-16 units, given with one key press. Backspace has to remove both, or
    // half a pair would remain.
    platform::DisplayInput().OnKey('X', true, u"\U0001F600", false);
    platform::DisplayInput().OnKey('X', false, {}, false);
    Screen().Run();
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"a\U0001F600");
    Screen().Key(VK_BACK);
    EXPECT_EQ(mEditor.GetTextU().GetView(), u"a");
}

TEST_F(ScriptEditor, ScrollsWhereTheBarIsDragged)
{
    Show(std::u16string(200, u'\n').c_str());
    Screen().Wait(100);
    const CRect window = mEditor.WindowRect();
    const auto shows = [this](intptr_t line) {
        const intptr_t first = mEditor.Call(SCI_GETFIRSTVISIBLELINE);
        return first <= line && line < first + mEditor.Call(SCI_LINESONSCREEN);
    };
    const LONG x = window.right - 8, top = window.top + 20, bottom = window.bottom - 2;
    // The text has 201 lines, so the last index is 200. The drag goes to the very end of the bar,
    // where that line must come into sight.
    Screen().Drag(POINT{x, top}, POINT{x, bottom});
    EXPECT_TRUE(shows(200));
    Screen().Drag(POINT{x, window.bottom - 22}, POINT{x, window.top});
    EXPECT_TRUE(shows(0));
}

} // namespace
} // namespace client
