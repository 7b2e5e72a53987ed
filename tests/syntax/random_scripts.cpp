// Random authors write scripts, pages and styles in an editor without a server. All that the editor can do is used
// equally often. What is seen, the text, its colours and marks are compared with an earlier run.
#include "tests/random_hand.h"
#include "tests/syntax/keywords.h"

#include "syntax/dictionaries.h"
#include "syntax/spell_editor.h"

#include "base/process/client_settings.h"
#include "base/process/registry_access.h"
#include "gui/edit_menu.h"

#include "platform/exchange/clipboard.h"
#include "platform/framework/thread.h"
#include "platform/testing/answers.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace client {
namespace {

// For each seed, Write lets an Author do thirty acts, drawn from a table of user input or a table
// of program calls, and collects a story of what happened. TellState adds the screen, selection,
// marks, text and styles after each act, and the overridden handlers add events in between. The
// story is compared with the outcome kept for that seed. All choices come from two generators with
// the same seed, one for the acts and one inside the author, so an added draw or a moved table
// entry changes everything that follows it.
constexpr char kIdentifier[] = "\u00A70123456789ABCDEF0123456789ABCDEF"; // shown with a name of the server

// The languages by their numbers, with pieces of texts between "|". Each text consists of some of them.
struct S_Language
{
    int number;
    const char* pieces;
};
// The order matters: ChooseLanguage takes the third entry, the one with IF and ENDIF, by its
// index.
constexpr S_Language kLanguages[] = {
    {1, "one two |\n|\tthree\n|Gr\u00FC\u00DFe \U0001F600 |(1 + [2 * 3])\n|wrds go here\n"},
    {3, "<a b='c'>text</a>\n|<!-- a comment -->\n|<p>one &amp; two</p>\n|<?xml version=\"1.0\"?>\n|<open\n|\n"},
    {5, "IF sum > 3 THEN\n|ELSE x := 'text';\n|ENDIF\n|# a comment\n|CASE a IS 1\nIS 2\nENDCASE\n|FOREACH a IN b DO\n|"
        "ENDFOR\n|WHILE a DO BREAK; ENDWHILE\n|sum := \"wrds\" + 0x1F - 2.5e3;\n|a:of.b(c, [d]) ^ \u00FC <> 'x\n|"
        "  TRY a CATCH b ENDTRY\n|REPEAT a UNTIL b\n|\n|FOR i = 1 TO 9 DO CONTINUE; ENDFOR\n|"
        "call(\u00A70123456789ABCDEF0123456789ABCDEF);\n"},
    {7,
     "function f(a) { return a; }\n|// a comment\n|/* long\n comment */\n|var s = 'text' + \"more\";\n|if (a >>= 1)\n|"
     "x = /b+/g; `${y}`\n|\n"},
    {9, "p.note { color: red !important; }\n|/* a comment */\n|#id:hover::before\n|@media print {\n|}\n|a[href='x']\n"},
};

class Author : public C_SpellEditor
{
public:
    explicit Author(uint32_t seed)
        : hand(seed)
    {
        CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, 0, 0, 400, 200, 0, 0);
        SetupLanguage(kKeywords, 2, hand.OneIn(2), hand.OneIn(2));
        // Has to come before ShowText, since MakeText takes its pieces from the chosen language,
        // and until then the pointer to them is null.
        ChooseLanguage();
        ShowText();
        SetFocus();
    }
    // The window goes while the object is still an Author, so messages sent during its destruction
    // still find the overridden handlers and a living hand.
    ~Author() override { DestroyWindow(); }

    void ChooseLanguage()
    {
        // Half of the draws take the script language at once, and the others choose among all
        // five. With even draws, scripts come up in 1/2 + 1/10, or 60 percent, of the cases.
        language = hand.OneIn(2) ? kLanguages[2] : hand.Pick(kLanguages);
        SetLexerLanguage(language.number, hand.OneIn(2));
    }
    std::string MakeText()
    {
        std::string text;
        // The count may be zero, so empty texts occur as well.
        for (int count = hand.UpTo(8); count > 0; --count)
            text += hand.Word(language.pieces);
        return text;
    }
    void ShowText()
    {
        // The second argument gives the identifier a name. The last script piece contains the same
        // identifier in call(...), so the name matters for texts that include it.
        SetText(C_MultiString(C_StringU(WideFromUtf8(MakeText()))),
                {C_MultiString(C_StringU(WideFromUtf8(kIdentifier) + u"Customer"))});
    }
    // The 1 is added so that the place behind the last byte can be drawn too, and so that there is
    // a choice even in an empty text. Places count bytes and may lie inside a character.
    intptr_t ChoosePlace() { return hand.UpTo(Call(SCI_GETLENGTH) + 1); }
    C_IntList ChooseLines()
    {
        C_IntList lines;
        // Half of the values carry a second number in the upper 16 bits. For example, 3 and 5 give
        // 3 | 5 << 16 = 327683, for which GetLineOfMark returns 5; a plain 7 stays 7.
        for (int count = hand.UpTo(4); count > 0; --count)
            lines.AppendInt32(hand.UpTo(8) | (hand.OneIn(2) ? hand.UpTo(8) << 16 : 0));
        return lines;
    }
    S_Search ChooseSearch()
    {
        return {hand.One({u"a", u"IF", u"if", u"sum", u"ext", u"\u00FC", u""}), hand.OneIn(2), hand.OneIn(2)};
    }
    // Marks of the user have numbers that no other mark of the process had.
    static int32_t GetLineOfMark(int32_t value) { return value >> 16 ? value >> 16 : value; }
    void TellState()
    {
        Screen().Run();
        std::string line = hand.Screen() + ' ' + std::to_string(GetSelection().begin) + '-' +
                           std::to_string(GetSelection().end) + (IsModified() ? " modified" : "");
        // Runs through the marker numbers, so the markers to be told must lie between kBookmark
        // and kExecution. GetLineOfMark drops the part of a user's mark that depends on earlier
        // marks of the process, which would make the story differ from run to run.
        for (int marker = kBookmark; marker <= kExecution; ++marker)
            for (const int32_t value : GetMarkerLines(marker))
                line += ' ' + std::to_string(marker) + ':' + std::to_string(GetLineOfMark(value));
        hand.Tell(line);
        // The text is told only when it has changed since it was last told, which keeps stories
        // short. As shown starts empty, an empty first text isn't told.
        if (std::string text = Utf8FromWide(GetTextU().GetView()); text != shown)
            hand.Tell(shown = std::move(text));
        std::string styles;
        // One letter for each byte, not for each character: style 0 is "a", style 5 is "f", and ü
        // gives two letters.
        for (intptr_t place = 0; place < Call(SCI_GETLENGTH); ++place)
            styles += static_cast<char>('a' + Call(SCI_GETSTYLEAT, static_cast<uintptr_t>(place)));
        hand.Tell(styles);
    }

    RandomHand hand;
    S_Language language{};
    // Passes from the act "write state" to a later "read state". Until the first of them, reading
    // gets a buffer as it was constructed.
    C_Buffer state;
    std::string shown;

protected:
    bool OffersSpelling() const override { return true; }
    // Events start with two blanks, which sets them apart from the names of the acts, told without
    // any.
    void OnSpellCheckingChanged(bool on, bool) override { hand.Tell(on ? "  spelling on" : "  spelling off"); }
    void OnMarkerChanged() override { hand.Tell("  marks changed"); }
    void OnFindRequest() override { hand.Tell("  find"); }
    void OnReplaceRequest() override { hand.Tell("  replace"); }
    void OnFindAgain(bool backwards) override { hand.Tell(backwards ? "  find before" : "  find again"); }
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override
    {
        // A context menu message goes to the spelling menu first. If that declines, or for another
        // message, the base class handles it, and only then is the result filled in. The macros
        // keep the sign, so places left of or above the main monitor stay negative.
        return (message == WM_CONTEXTMENU && ShowSpellMenu({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)})) ||
               C_SpellEditor::OnWndMsg(message, wParam, lParam, result);
    }
};

using Act = void (*)(Author&, RandomHand&);

// What a user does, mostly through the screen and the keyboard. Write chooses between the two
// tables first and then within one, so a further entry here makes only the others of this table
// rarer.
constexpr std::pair<const char*, Act> kUserActs[] = {
    {"type",
     [](Author&, RandomHand& hand) {
         Screen().Type(hand.One({u"a", u"IF ", u"(", u"]", u"\u00FC", u"'"}));
     }},
    {"press",
     [](Author&, RandomHand& hand) {
         const int key = hand.One({VK_LEFT, VK_RIGHT, VK_UP, VK_DOWN, VK_HOME, VK_END, VK_PRIOR, VK_NEXT, VK_RETURN,
                                   VK_TAB, VK_BACK, VK_DELETE, VK_ESCAPE});
         const int held = hand.One({0, VK_SHIFT, VK_CONTROL});
         // 0 stands for no held key and must not be passed on as a key, hence the two calls.
         held ? Screen().Key(key, {held}) : Screen().Key(key);
     }},
    {"press with Ctrl",
     [](Author&, RandomHand& hand) {
         const int key =
             hand.One<int>({'A', 'C', 'X', 'V', 'Z', 'Y',       'F',       'H',       'K',       'T',      'B',
                            'L', 'D', 'U', 'M', ' ', VK_F1 + 1, VK_F1 + 2, VK_F1 + 8, VK_INSERT, VK_DELETE});
         hand.OneIn(4) ? Screen().Key(key, {VK_CONTROL, VK_SHIFT}) : Screen().Key(key, {VK_CONTROL});
     }},
    {"press a function key", [](Author&, RandomHand& hand) { Screen().Key(VK_F1 + hand.UpTo(12)); }},
    {"click",
     [](Author&, RandomHand& hand) {
         // Half of the clicks stay within the first 60 pixels, so that the margins at the left
         // edge are hit often enough.
         const POINT place{hand.UpTo(hand.OneIn(2) ? 60 : 300), hand.UpTo(150)};
         // The pause keeps this click from forming a double-click with one of the step before.
         Screen().Wait(1000).Click(place, hand.OneIn(3) ? VK_RBUTTON : VK_LBUTTON);
     }},
    {"double-click",
     [](Author&, RandomHand& hand) {
         Screen().Wait(1000).DoubleClick(POINT{hand.UpTo(200), hand.UpTo(100)});
     }},
    {"drag",
     [](Author&, RandomHand& hand) {
         Screen().Wait(1000).Drag(POINT{hand.UpTo(200), hand.UpTo(100)}, POINT{hand.UpTo(200), hand.UpTo(100)});
     }},
    {"command",
     [](Author& author, RandomHand& hand) {
         author.OnEditorCommand(hand.One<UINT>(
             {ID_EDIT_COPY, ID_EDIT_CUT, ID_EDIT_PASTE, ID_EDIT_UNDO, ID_EDIT_REDO, ID_EDIT_SELECT_ALL, kEditDelete}));
     }},
    {"turn the wheel",
     [](Author&, RandomHand& hand) {
         Screen().Wheel(hand.One({-2, -1, 1}));
     }},
    {"scroll",
     [](Author& author, RandomHand& hand) {
         const WPARAM how = hand.One<WPARAM>({SB_LINEUP, SB_LINEDOWN, SB_PAGEUP, SB_PAGEDOWN, SB_TOP, SB_BOTTOM});
         // One set of codes serves both bars, because the horizontal ones have the same values:
         // SB_LINELEFT equals SB_LINEUP, and SB_LEFT equals SB_TOP.
         platform::SendMessage(author.m_hWnd, hand.OneIn(2) ? WM_VSCROLL : WM_HSCROLL, how, 0);
     }},
    {"paste from elsewhere",
     [](Author& author, RandomHand& hand) {
         SetClipboardText(hand.One({u"pasted", u"two\r\nlines", u"\u00FC\U0001F600"}));
         author.OnEditorCommand(ID_EDIT_PASTE);
     }},
    {"comment", [](Author& author, RandomHand&) { author.ToggleLineComment(); }},
    {"complete", [](Author& author, RandomHand&) { author.CompleteWord(); }},
    {"partner", [](Author& author, RandomHand&) { author.GoToMatchingBrace(); }},
    {"offer", [](Author& author, RandomHand&) { author.OpenCompletionList(); }},
    {"offer some",
     [](Author& author, RandomHand&) {
         author.OpenCompletionList({{C_StringU(u"sum")}, {C_StringU(u"summary"), 3}, {C_StringU(u"text")}});
     }},
    {"bookmark", [](Author& author, RandomHand&) { author.ToggleBookmark(); }},
    {"breakpoint", [](Author& author, RandomHand&) { author.ToggleBreakpoint(); }},
    {"go to bookmark", [](Author& author, RandomHand& hand) { author.GoToBookmark(hand.OneIn(2)); }},
};

// What the program around the editor does, by direct calls. Acts that get an answer tell it, so a
// changed return value shows up in the story even if the screen stays the same.
constexpr std::pair<const char*, Act> kProgramActs[] = {
    {"text", [](Author& author, RandomHand&) { author.ShowText(); }},
    {"language", [](Author& author, RandomHand&) { author.ChooseLanguage(); }},
    {"scrolling", [](Author& author, RandomHand& hand) { author.SetScrolling(hand.OneIn(2), hand.OneIn(2)); }},
    {"font",
     [](Author& author, RandomHand& hand) {
         author.SetFontDescription(hand.One({"Arial 11", "Courier New 9 B", "Arial 8 I U", ""}));
     }},
    {"colours",
     [](Author& author, RandomHand& hand) {
         author.SetTextColour(hand.One({0u, 0x800000u}));
         author.SetBackground(hand.One({0xFFFFFFu, 0xD0FFFFu}));
     }},
    {"line numbers", [](Author& author, RandomHand& hand) { author.ShowLineNumbers(hand.OneIn(2)); }},
    {"longest text",
     [](Author& author, RandomHand& hand) {
         author.SetMaximumLength(hand.One({0, 20, 100}));
     }},
    {"size",
     [](Author& author, RandomHand& hand) {
         const SIZE size = author.MeasureLines(hand.One({0, 100, 300}));
         hand.Tell("  " + std::to_string(size.cx) + ' ' + std::to_string(size.cy));
     }},
    {"read-only", [](Author& author, RandomHand& hand) { author.SetReadOnly(hand.OneIn(4)); }},
    {"select",
     [](Author& author, RandomHand& hand) {
         // Values in braces are evaluated from left to right, so begin is always drawn first. The
         // two are independent, and begin may lie behind end.
         author.SetSelection({author.ChoosePlace(), author.ChoosePlace()});
         hand.Tell("  " + Utf8FromWide(author.GetSelectedTextU().GetView()) + '|' +
                   Utf8FromWide(author.GetSearchWord().GetView()));
     }},
    {"replace selection",
     [](Author& author, RandomHand& hand) {
         author.ReplaceSelectionU(hand.One({u"new", u"a\nb", u""}));
     }},
    {"write state",
     [](Author& author, RandomHand& hand) {
         // A new buffer each time, so that the told length is that of one state and not of several
         // in a row.
         author.state = C_Buffer();
         author.WriteState(author.state);
         hand.Tell("  " + std::to_string(author.state.GetDataLength()) + " bytes");
     }},
    {"read state",
     [](Author& author, RandomHand&) {
         C_Buffer state = author.state;
         author.ReadState(state);
     }},
    {"find",
     [](Author& author, RandomHand& hand) {
         const auto search = author.ChooseSearch();
         const bool isFound = hand.OneIn(2) ? author.FindNext(search) : author.FindPrevious(search);
         hand.Tell(std::string(isFound ? "  found" : "  not found") + (author.IsSelected(search) ? ", selected" : ""));
     }},
    {"replace all",
     [](Author& author, RandomHand& hand) {
         const S_EditorRange range{author.ChoosePlace(), author.ChoosePlace()};
         // The draw stands before the comparison, so it is made whatever the range is, and the
         // later draws don't depend on it. A reversed or empty range, such as 7 to 3, leads to a
         // replacement in the whole text.
         const bool isInRange = hand.OneIn(2) && range.begin < range.end;
         hand.Tell("  " + std::to_string(author.ReplaceAll(author.ChooseSearch(), hand.One({u"b", u"aa", u""}),
                                                           isInRange ? std::optional(range) : std::nullopt)));
     }},
    {"profile",
     [](Author& author, RandomHand& hand) {
         C_IntList values;
         // The number of values has nothing to do with the number of lines, so there may be too
         // few or too many. They reach from -1 to four million.
         for (int count = hand.UpTo(6); count > 0; --count)
             values.AppendInt32(hand.One({-1, 0, 7, 1500, 70000, 4000000}));
         author.SetProfile(hand.One({Author::kHits, Author::kLocalTime, Author::kTotalTime}), values);
     }},
    {"braces", [](Author& author, RandomHand& hand) { author.SetBraceHighlight(hand.OneIn(2)); }},
    {"marks",
     [](Author& author, RandomHand& hand) {
         // The lines are drawn without a look at the text, so some of them may lie behind its end.
         author.SetMarkerLines(hand.Between(Author::kBookmark, Author::kLastScriptMark), author.ChooseLines());
     }},
    {"execution", [](Author& author, RandomHand& hand) { author.SetExecutionLine(hand.UpTo(6)); }},
    {"statement",
     [](Author& author, RandomHand& hand) {
         C_IntList places;
         // In the remaining cases the list stays empty, so the editor is also told that there is
         // no current statement.
         if (!hand.OneIn(3))
             places.AppendInt32(static_cast<int32_t>(author.ChoosePlace()));
         author.SetCurrentStatement(places);
     }},
    {"spelling", [](Author& author, RandomHand& hand) { author.SetSpellChecking(!hand.OneIn(3), hand.OneIn(2)); }},
};

// Has to run before the Author is created, so that the editor starts with these settings. The
// styles vary in spelling on purpose of coverage: FG and fg, colours with six and eight digits,
// one entry or two with a semicolon between them.
void SetUserStyles(Chance& dice)
{
    const char16_t* const styles[] = {u"", u"OPERATOR:FG=#FF0000", u"WORD:fg=#FF8000,BG=#FF010203,FS=bu;NUMBER:FS=I",
                                      u"CSS_TAG:FG=#00FF00;SGML_TAG:BG=#FFFF00"};
    RegWriteStringValue(u"3\\SyntaxHighlighting", kUserSettings, dice.Pick(styles));
    g_ClientSettings.editorFolding = dice.UpTo(2);
}

// The stage is declared before the author, so it is destroyed after it and the window still has a
// screen when it closes. The same seed has to give the same story, so whatever influences the
// editor is set anew here.
std::string Write(uint32_t seed, const std::string& folder)
{
    const TestStage stage(true);
    SetMonitors({{{0, 0, 400, 260}, {0, 0, 400, 260}}});
    SetDictionaryFolders({folder});
    Answers().LetBoxesAppear();
    Chance dice(seed);
    SetUserStyles(dice);
    Author author(seed);
    author.hand.StayInLoops();
    for (int step = 0; step < 30; ++step) {
        author.hand.BeginStep();
        // Both tables hold pairs of the same type, so the choice gives a reference into one of
        // them and nothing is copied.
        const auto& [name, act] = dice.OneIn(2) ? dice.Pick(kUserActs) : dice.Pick(kProgramActs);
        // The name is told before the act, so the events that the act causes appear below it.
        author.hand.Tell(name);
        act(author, author.hand);
        author.TellState();
    }
    Screen().DropSteps();
    // The setting belongs to the whole process and would otherwise reach tests that run later.
    g_ClientSettings.editorFolding = 0;
    return author.hand.GetStory();
}

TEST(RandomScripts, AreWrittenAsBefore)
{
    // The process number keeps test runs at the same time from sharing a folder, which one of them
    // would delete under the other.
    const std::string folder = testing::TempDir() + "random_scripts_" + std::to_string(getpid());
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "/xx.aff") << "SET UTF-8\nTRY abcdefghijklmnopqrstuvwxyz\n";
    for (uint32_t seed = 1; seed <= 120; ++seed) {
        // Six words, as the first line says. The "wrds" in the pieces of kLanguages isn't among
        // them, so the random texts contain a word to be marked and corrected.
        std::ofstream(folder + "/xx.dic") << "6\none\ntwo\nthree\nhere\ngo\nwords\n";
        ExpectOutcome("syntax/outcomes.txt", "script " + std::to_string(seed), Write(seed, folder));
    }
    // The folders are given up before they are deleted, so that no later test looks for
    // dictionaries there.
    SetDictionaryFolders({});
    std::filesystem::remove_all(folder);
}

} // namespace
} // namespace client
