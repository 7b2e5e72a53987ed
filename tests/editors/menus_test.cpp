// What the menus of texts and scripts do.
#include "tests/client_run.h"
#include "tests/editors/random_texts.h"

#include "editors/engine/html_commands.h"
#include "editors/engine/rte_menus.h"
#include "editors/plain_text_editor.h"
#include "editors/syntax_editor.h"
#include "gui/edit_menu.h"
#include "platform/exchange/clipboard.h"
#include "platform/framework/command.h"
#include "platform/testing/answers.h"
#include "sample/elements/long_text.h"
#include "syntax/dictionaries.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <set>

namespace client {
namespace {

// Checks menus in two ways: some are built directly and flattened to one string or walked for
// their command ids, others are opened by simulated clicks and keys in a client that runs against
// a sample server. For the second kind the answer to the menu is queued first, then the click or
// key opens it, and the test looks at the editor's text, selection, caret or marks afterwards. A
// TestStage stands before everything else in each test. The clipboard and the dictionary folders
// are shared by the whole process, so tests that use them set them explicitly.
std::u16string CaptionsOf(HMENU menu)
{
    std::u16string captions;
    for (int place = 0; place < GetMenuItemCount(menu); ++place) {
        MENUITEMINFO item;
        item.fMask = MIIM_STRING | MIIM_SUBMENU;
        WCHAR caption[60] = u"";
        item.dwTypeData = caption;
        // The call overwrites this length with that of the caption it read, so the buffer's size
        // has to be given anew for each item. A caption of 60 or more characters would be cut.
        item.cch = std::size(caption);
        GetMenuItemInfo(menu, static_cast<UINT>(place), TRUE, &item);
        captions += caption;
        // A separator leaves the caption empty and adds only the closing bar, so a line between
        // two groups shows as "||" and one at the start of a submenu as "(|" or "|" before its
        // first caption. A submenu is written in brackets after its own caption, to any depth.
        captions += item.hSubMenu ? u" (" + CaptionsOf(item.hSubMenu) + u")|" : u"|";
    }
    return captions;
}

TEST(LetterMenus, OfferWhatCanBeDoneWithTheTextUnderTheMouse)
{
    const TestStage stage;
    const std::u16string edit = u"&Undo\tCtrl+Z|&Redo\tCtrl+Y||Cu&t\tCtrl+X|&Copy\tCtrl+C|&Paste\tCtrl+V|"
                                u"Paste C&ontents...|Cle&ar (&Contents\tDel|Page &Break|)|Select A&ll\tCtrl+A|"
                                u"|&Font...|&Paragraph...|Bullets and &Numbering...|";
    const std::u16string table = u"|&Table (&Insert (&Table...||Rows &Above|Rows &Below|Columns to the &Left|"
                                 u"Columns to the &Right|)|&Delete (&Table|&Columns|&Rows|C&ells|)|"
                                 u"&Select (&Table|&Column|&Row|)||&Merge Cells|S&plit Cell|Table P&roperties...|)|";
    const std::u16string read = u"&Copy\tCtrl+C|Select A&ll\tCtrl+A|";
    const struct
    {
        // The first flag outweighs the second: the third case is in a table but finished, and gets
        // the short menu without table commands. Free pages add the two page break submenus to
        // that short menu.
        bool isFinished, isInTable, hasFreePages;
        std::u16string captions;
    } cases[] = {
        {false, false, false, edit},
        {false, true, false, edit + table},
        {true, true, false, read},
        {true, false, true, read + u"|&Insert (Page &Break\tCtrl+Enter|)|Cle&ar (Page &Break|)|"},
    };
    for (const auto& c : cases) {
        const HMENU menu = BuildEditorContextMenu(c.isFinished, c.isInTable, c.hasFreePages);
        EXPECT_EQ(CaptionsOf(menu), c.captions);
        // Destroying a menu also destroys its submenus, so the outermost handle is enough.
        DestroyMenu(menu);
    }
}

TEST(LetterMenus, OfferEachCommandOnce)
{
    const TestStage stage;
    for (const HMENU menu : {BuildEditorMenu(false), BuildHtmlMenu(false)}) {
        // The set is made anew for each menu: an id may occur in both menus, but not twice in one
        // of them, even in different submenus.
        std::set<UINT> commands;
        // A std::function, because the lambda has to call itself by name for the inner menus.
        const std::function<void(HMENU)> visit = [&](HMENU part) {
            for (int place = 0; place < GetMenuItemCount(part); ++place) {
                // Submenus are asked for first, since GetMenuItemID gives -1 for an item that
                // opens one. Separators have the id 0 and are passed over, or the second line in a
                // menu would count as a repeated command.
                if (const HMENU inner = GetSubMenu(part, place)) {
                    visit(inner);
                } else if (const UINT id = GetMenuItemID(part, place)) {
                    EXPECT_TRUE(commands.insert(id).second) << id;
                }
            }
        };
        visit(menu);
        DestroyMenu(menu);
    }
}

TEST(TextMenus, OfferBookmarksOnlyWhereTheServerWantsThem)
{
    using sample::LongText;
    constexpr sample::Look<LongText> kUsual, kNoBookmarks{0x2000};
    for (const bool isWithout : {false, true}) {
        // Each pass has its own stage and expects exactly one recorded menu, so nothing may be
        // left over from the pass before.
        const TestStage stage;
        LongText script(201, "a", kScriptWords);
        script.At(10, 10, 360, 100).With(isWithout ? kNoBookmarks : kUsual);
        sample::Server server(sample::Commands().Show(sample::Form(100, "Script").Size(380, 280).Add(script)));
        ClientRun run(server);
        // Has to be queued before the key is pressed, because the menu is opened and answered
        // while the key is handled.
        Answers().CloseMenu();
        Screen().Click(run.WindowOf(201)).Key(VK_F10, {VK_SHIFT});
        ASSERT_EQ(Answers().Menus().size(), 1u);
        std::u16string items;
        for (const std::u16string& item : Answers().Menus()[0].items)
            items += item + u"|";
        // The first letter is left out, so that neither its case nor an ampersand before it
        // matters.
        EXPECT_EQ(items.find(u"ookmark") == items.npos, isWithout);
        // Leaving out the bookmark commands must take one of their lines with them, otherwise two
        // lines would follow each other.
        EXPECT_EQ(items.find(u"-|-"), items.npos) << "one line between two groups";
    }
}

TEST(TextMenus, ChangeWhatIsSelected)
{
    enum : int32_t { kText = 201, kScript };
    const TestStage stage;
    sample::Server server(
        sample::Commands().Show(sample::Form(100, "Texts")
                                    .Size(380, 280)
                                    .Add(sample::LongText(kText, "").At(10, 10, 360, 100))
                                    .Add(sample::LongText(kScript, "", kScriptWords).At(10, 120, 360, 150))));
    ClientRun run(server);
    const struct
    {
        // Each case starts from "one two three" with "two" selected and "new" on the clipboard.
        // Cut and delete therefore leave two spaces, "one  three", and differ only in what is on
        // the clipboard afterwards.
        int command;
        const char16_t *text, *selected;
    } cases[] = {
        {ID_EDIT_COPY, u"one two three", u"two"},
        {ID_EDIT_CUT, u"one  three", u""},
        {kEditDelete, u"one  three", u""},
        {ID_EDIT_PASTE, u"one new three", u""},
        {ID_EDIT_SELECT_ALL, u"one two three", u"one two three"},
        {ID_EDIT_UNDO, u"one two", u""},
    };
    for (const int32_t id : {kText, kScript}) {
        // A cast to a reference throws if the element is of another type, so a wrong control fails
        // the test here and not at a later call.
        auto& editor = dynamic_cast<C_TextEditorElement&>(*run.Controller().FindElement(id));
        for (const auto& c : cases) {
            SCOPED_TRACE(c.command);
            SetClipboardText(u"new");
            editor.C_SyntaxEditor::SetText(C_MultiString(u"one two"));
            // The text is made in two steps so that there is something to undo: 7 is the end of
            // "one two", and adding " three" there is the step that undoing takes back.
            editor.Call(SCI_GOTOPOS, 7);
            editor.ReplaceSelectionU(u" three");
            editor.C_SyntaxEditor::SetSelection({4, 7});
            Screen().Run();
            // Place 5 is inside the selected range from 4 to 7, so the right click hits the
            // selection and must keep it for the command.
            POINT place = {static_cast<LONG>(editor.Call(SCI_POINTXFROMPOSITION, 0, 5)), 8};
            editor.ClientToScreen(&place);
            Answers().MenuCommand(c.command);
            Screen().Click(place, VK_RBUTTON);
            EXPECT_EQ(editor.GetTextU().GetView(), c.text);
            EXPECT_EQ(editor.GetSelectedTextU().GetView(), c.selected);
            std::u16string copied;
            GetClipboardText(copied);
            EXPECT_EQ(copied, c.command == ID_EDIT_COPY || c.command == ID_EDIT_CUT ? u"two" : u"new");
        }
    }

    auto& text = dynamic_cast<C_TextEditorElement&>(*run.Controller().FindElement(kText));
    text.C_SyntaxEditor::SetText(C_MultiString(u"one two"));
    text.C_SyntaxEditor::SetSelection({4, 7});
    Screen().Run();
    // Place 1 is outside the selection. The caret has to go there before the menu's command runs:
    // "new" is put after the "o" and "two" stays. The clipboard still holds "new" from the last
    // case of the loop.
    POINT before = {static_cast<LONG>(text.Call(SCI_POINTXFROMPOSITION, 0, 1)), 8};
    text.ClientToScreen(&before);
    Answers().MenuCommand(ID_EDIT_PASTE);
    Screen().Click(before, VK_RBUTTON);
    EXPECT_EQ(text.GetTextU().GetView(), u"onewne two") << "the menu is for the place under the mouse";

    text.C_SyntaxEditor::SetText(C_MultiString(u"one two"));
    text.C_SyntaxEditor::SetSelection({4, 7});
    const auto at = [&](uintptr_t place) {
        // One pixel to the right of the letter's left edge, so that the point is on the letter
        // itself and not on the border to the one before.
        POINT point = {static_cast<LONG>(text.Call(SCI_POINTXFROMPOSITION, 0, static_cast<intptr_t>(place))) + 1, 8};
        text.ClientToScreen(&point);
        return point;
    };
    Screen().Wait(1000).Drag(at(4), at(0));
    EXPECT_EQ(text.GetTextU().GetView(), u"twoone two") << "dragged by its first letter";

    constexpr int kNextBookmark = 32885, kPreviousBookmark = 32886, kHighlightBraces = 32887;
    auto& script = dynamic_cast<C_TextEditorElement&>(*run.Controller().FindElement(kScript));
    script.C_SyntaxEditor::SetText(C_MultiString(u"a\nb\nc\nd"));
    // Places 2 and 6 are the starts of the second and fourth lines, as each line has one letter
    // and a line feed. From place 0 the next bookmark is thus at 2, then 6, and the one before
    // that is at 2 again.
    for (const uintptr_t place : {2, 6}) {
        script.Call(SCI_GOTOPOS, place);
        script.ToggleBookmark();
    }
    script.Call(SCI_GOTOPOS, 0);
    const auto choose = [&script](int command) {
        Answers().MenuCommand(command);
        Screen().Key(VK_F10, {VK_SHIFT}); // opens it at the caret
        return script.Call(SCI_GETCURRENTPOS);
    };
    // The menu is opened by a key from here on, and keys go to the window with the focus.
    script.C_Client__Element::SetFocus(false);
    EXPECT_EQ(choose(kNextBookmark), 2);
    EXPECT_EQ(choose(kNextBookmark), 6);
    EXPECT_EQ(choose(kPreviousBookmark), 2);
    // Compared with the former state, so the test holds whether the highlight is on or off at
    // first.
    const bool former = script.HasBraceHighlight();
    choose(kHighlightBraces);
    EXPECT_NE(script.HasBraceHighlight(), former);
}

TEST(LongTexts, AreCheckedUntilTheUserSwitchesItOff)
{
    enum : int { kAddWord = 0x3FFF, kSpellingOff = 0x3FFE };
    constexpr uintptr_t kMisspelt = 8;
    const TestStage stage;
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "checked_texts";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "xx.aff") << "SET UTF-8\nTRY aeiou\n";
    // The first line of a word list is the number of its words, here one. The list must be in
    // place before the text is checked.
    std::ofstream(folder / "xx.dic") << "1\nhouse\n";
    SetDictionaryFolders({folder.string()});
    sample::Server server(sample::Commands().Show(
        sample::Form(100, "Texts").Size(380, 280).Add(sample::LongText(201, "").At(10, 10, 360, 100))));
    ClientRun run(server);
    auto& editor = dynamic_cast<C_Feme_AsciiEditor&>(*run.Controller().FindElement(201));
    editor.C_SyntaxEditor::SetText(C_MultiString(u"hause mause\n"));
    editor.C_Client__Element::SetFocus(false);
    editor.CheckSpelling(true);
    Screen().Run();
    const auto marks = [&editor] {
        // Places 1 and 7 are inside "hause" and "mause", so the pair tells for each word whether
        // it is marked.
        return std::pair(editor.Call(SCI_INDICATORVALUEAT, kMisspelt, 1) != 0,
                         editor.Call(SCI_INDICATORVALUEAT, kMisspelt, 7) != 0);
    };
    EXPECT_EQ(marks(), std::pair(true, true));
    const auto choose = [&editor](int command) {
        // The click has to hit the word that the command is about: place 2 is in "hause", which is
        // added. Switching off is chosen on "mause", which is still marked then.
        POINT word = {static_cast<LONG>(editor.Call(SCI_POINTXFROMPOSITION, 0, command == kAddWord ? 2 : 8)), 8};
        editor.ClientToScreen(&word);
        Answers().MenuCommand(command);
        Screen().Click(word, VK_RBUTTON);
    };
    choose(kAddWord);
    // Adding a word clears its own mark at once and leaves the other, so the next step still has a
    // mark to remove.
    EXPECT_EQ(marks(), std::pair(false, true));
    choose(kSpellingOff);
    EXPECT_EQ(marks(), std::pair(false, false));
    SetDictionaryFolders({"/nowhere"});
    editor.SetSpellChecking(false, true);
    EXPECT_TRUE(Answers().Boxes().empty()) << "no dictionary is missing for that";
    // The folders are global and would otherwise still point to nowhere in the tests that follow.
    SetDictionaryFolders({});
}

TEST(LongTexts, AreSearchedByTheUserAndTheServer)
{
    const TestStage stage;
    sample::Server server(sample::Commands().Show(
        sample::Form(100, "Texts").Size(380, 280).Add(sample::LongText(201, "").At(10, 10, 360, 100))));
    ClientRun run(server);
    auto& editor = dynamic_cast<C_TextEditorElement&>(*run.Controller().FindElement(201));
    editor.C_SyntaxEditor::SetText(C_MultiString(u"one two one one"));
    editor.C_Client__Element::SetFocus(false);
    Screen().Key('F', {VK_CONTROL}).Type(u"one").Key(VK_RETURN).Key(VK_ESCAPE);
    const auto found = [&editor] { return editor.GetSelection().begin; };
    EXPECT_EQ(found(), 0);
    // "one" stands at 0, 8 and 12. The search by keys has found the first, so two steps forwards
    // reach 8 and 12, and two backwards return to 8 and 0.
    for (const auto& [isBackwards, place] : {std::pair(false, 8), {false, 12}, {true, 8}, {true, 0}}) {
        isBackwards ? Screen().Key(VK_F3, {VK_SHIFT}) : Screen().Key(VK_F3);
        EXPECT_EQ(found(), place);
    }
    // Starting at 9 skips the match at 8, which begins before it.
    EXPECT_TRUE(editor.FindText({u"one"}, 9));
    EXPECT_EQ(found(), 12);
    // The match at 12 is the last one, so going on from there has to start over at 0. Capitals
    // find small letters unless the second member of the search is set, as below.
    EXPECT_TRUE(editor.FindText({u"ONE"}, -1));
    EXPECT_EQ(found(), 0) << "from the beginning again";
    EXPECT_FALSE(editor.FindText({u"ONE", true}, 0)) << "in other letters";
}

} // namespace
} // namespace client
