// The editing component, and what is known about scripts and words without it.
#include "syntax/block_keywords.h"
#include "syntax/component/component.h"
#include "syntax/component/messages.h"
#include "syntax/dictionaries.h"
#include "syntax/spell_menu.h"

#include "gui/bitmap_menu.h"
#include "platform/controls/button.h"
#include "platform/dialog/dialog.h"
#include "platform/system/paths.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <initializer_list>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace client {
namespace {

// These tests drive the editing component through its messages, the search for keywords that
// belong together, and the dictionaries with their import, their menu and their word limits.
// Answers to menus, boxes and dialogs are queued before the call that opens them, so their order
// has to match the order of the questions. Dictionary folders and the default dictionary outlast a
// single call, which is why tests with folders of their own reset them at the end. The tests of
// the installed languages choose a dictionary by name and set no folders.
TEST(EditingComponent, HandlesItsMessages)
{
    TestStage stage;
    CWnd window;
    window.CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, 0, 0, 300, 200, 0, 0);
    const std::unique_ptr<I_EditingComponent> component = MakeEditingComponent(window, [](const S_EditorNotice&) {});
    const auto Text = [&] {
        return std::string(reinterpret_cast<const char*>(component->Call(SCI_GETCHARACTERPOINTER)));
    };
    const auto Put = [&](unsigned message, const char* text, uintptr_t first = 0) {
        return component->Call(message, first, reinterpret_cast<intptr_t>(text));
    };

    // Places count bytes of UTF-8: ö and ß take two each, so the first line with its line end
    // fills 0 to 7 and the second starts at 8. The emoji takes 8 to 11, "two" 13 to 15, and the
    // last line ends at 22.
    Put(SCI_SETTEXT, "Größe\n\xF0\x9F\x98\x80 two\nthree");
    // Without this, setting the text could itself be undone. Now there is only the replacement
    // below for SCI_UNDO to take back.
    component->Call(SCI_EMPTYUNDOBUFFER);
    const struct
    {
        const char* about;
        unsigned message;
        uintptr_t first;
        intptr_t answer;
    } questions[] = {
        {"bytes", SCI_GETLENGTH, 0, 22},
        {"lines", SCI_GETLINECOUNT, 0, 3},
        {"line of a place", SCI_LINEFROMPOSITION, 9, 1},
        {"start of a line", SCI_POSITIONFROMLINE, 1, 8},
        {"end of a line", SCI_GETLINEENDPOSITION, 1, 16},
        {"end of the last line", SCI_GETLINEENDPOSITION, 2, 22},
    };
    for (const auto& question : questions)
        EXPECT_EQ(component->Call(question.message, question.first), question.answer) << question.about;

    // 8 to 12 are the four bytes of the emoji, so the whole character is replaced and none of its
    // bytes stays behind.
    component->Call(SCI_SETSEL, 8, 12);
    EXPECT_EQ(component->Call(SCI_GETSELECTIONSTART), 8);
    EXPECT_EQ(component->Call(SCI_GETSELECTIONEND), 12);
    Put(SCI_REPLACESEL, "one");
    EXPECT_EQ(Text(), "Größe\none two\nthree");
    component->Call(SCI_UNDO);
    EXPECT_EQ(Text(), "Größe\n\xF0\x9F\x98\x80 two\nthree");

    // The target is the whole text. The search has no flags, so "TWO" finds "two" at 13; it also
    // narrows the target to 13 to 16, and that is what SCI_REPLACETARGET then replaces. The number
    // passed with the text is its length, 3 and then 1.
    component->Call(SCI_SETTARGETRANGE, 0, 22);
    EXPECT_EQ(Put(SCI_SEARCHINTARGET, "TWO", 3), 13);
    EXPECT_EQ(component->Call(SCI_GETTARGETEND), 16);
    Put(SCI_REPLACETARGET, "2", 1);
    EXPECT_EQ(Text(), "Größe\n\xF0\x9F\x98\x80 2\nthree");
    component->Call(SCI_SETREADONLY, 1);
    EXPECT_EQ(component->Call(SCI_GETREADONLY), 1);
    component->Close();
}

TEST(Scripts, KeywordsBelongTogether)
{
    // "^" marks the caret; the words that are found stand in brackets.
    const struct
    {
        const char* script;
        // False if the opening or the closing word is missing, and also if the caret is at no
        // keyword, as with b in the last case.
        bool isComplete;
        const char* marked;
    } cases[] = {
        {"IF a THEN\nb\n^ENDIF", true, "[IF] a [THEN]\nb\n[ENDIF]"},
        {"IF a ^THEN b", false, "[IF] a [THEN] b"},
        {"a ^THEN b", false, "a [THEN] b"},
        {"# IF\n^IF a THEN IF b THEN c; ENDIF; ENDIF", true, "# IF\n[IF] a [THEN] IF b THEN c; ENDIF; [ENDIF]"},
        {"FOREACH a IN b ^DO WHILE c DO ENDWHILE ENDFOR", true, "[FOREACH] a [IN] b [DO] WHILE c DO ENDWHILE [ENDFOR]"},
        {"WHILE a DO FOR b TO c DO ^BREAK; ENDFOR ENDWHILE", true,
         "WHILE a DO [FOR] b [TO] c [DO] [BREAK]; [ENDFOR] ENDWHILE"},
        {"CASE a IS 1 DO WHILE b DO c ENDWHILE IS 2 ^DO d ENDCASE", true,
         "[CASE] a [IS] 1 [DO] WHILE b DO c ENDWHILE [IS] 2 [DO] d [ENDCASE]"},
        {"WHILE a ^DO CASE b IS 1 DO c ENDCASE ENDWHILE", true, "[WHILE] a [DO] CASE b IS 1 DO c ENDCASE [ENDWHILE]"},
        {"^WHILE a DO FOR b TO c DO BREAK; ENDFOR ENDWHILE", true,
         "[WHILE] a [DO] FOR b TO c DO BREAK; ENDFOR [ENDWHILE]"},
        {"^FOR a TO b DO IF c THEN BREAK; ENDFOR", true, "[FOR] a [TO] b [DO] IF c THEN [BREAK]; [ENDFOR]"},
        {"FOR a TO b DO IF c THEN WHILE d DO ENDIF BREAK; ^ENDFOR", true,
         "[FOR] a [TO] b [DO] IF c THEN WHILE d DO ENDIF [BREAK]; [ENDFOR]"},
        {"IF(a > 3) THEN b:to ^ENDIF", true, "[IF](a > 3) [THEN] b:to [ENDIF]"},
        {"^IF a THEN b := 'ENDIF'; ENDIF", true, "[IF] a [THEN] b := 'ENDIF'; [ENDIF]"},
        {"a ^b c", false, "a b c"},
    };
    for (const auto& c : cases) {
        std::string script = c.script;
        // Once the mark is erased, its index is that of the character behind it. In the first case
        // this is 12, the start of ENDIF.
        const size_t caret = script.find('^');
        script.erase(caret, 1);
        // A place is a comment if no line end lies between the last "#" before it and the place
        // itself. In "# IF\nIF a", the IF at 2 is a comment and the one at 5 is code. Quoted text
        // counts as code here, so FindKeywordBlock has to pass over 'ENDIF' by itself.
        const auto IsCode = [&script](size_t place) {
            const size_t comment = script.substr(0, place).rfind('#');
            return comment == std::string::npos || script.find('\n', comment) < place;
        };
        const S_KeywordBlock block = FindKeywordBlock(script, caret, IsCode);
        EXPECT_EQ(block.isComplete, c.isComplete) << c.script;
        // Goes from the last word to the first and sets "]" before "[", since each insertion moves
        // everything behind it. This relies on words that are in ascending order and don't
        // overlap. Without any words the loop doesn't run.
        for (size_t index = block.words.size(); index-- > 0;)
            script.insert(block.words[index].end, "]").insert(block.words[index].begin, "[");
        EXPECT_EQ(script, c.marked);
    }
}

TEST(Dictionaries, IncludeTheWordsOfTheUser)
{
    TestStage stage;
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "dictionaries";
    std::filesystem::remove_all(folder); // of an earlier run
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "xx.aff") << "SET UTF-8\nTRY aeiou\n";
    // The first line of a .dic file is the number of words. The letter o is among the TRY letters
    // of the .aff file, so "house" is one replacement away from "hause".
    std::ofstream(folder / "xx.dic") << "2\nhouse\nGröße\n";
    SetDictionaryFolders({folder.string()});
    ASSERT_TRUE(HasSpellChecker());
    EXPECT_TRUE(IsWordCorrect(u"Größe"));
    EXPECT_FALSE(IsWordCorrect(u"hause"));
    EXPECT_EQ(SuggestWords(u"hause"), std::vector<std::u16string>{u"house"});

    for (const char16_t* foreign : {u"дом", u"\U0001F600\U0001F600", u"בית"})
        EXPECT_TRUE(IsWordCorrect(foreign)) << "the dictionary has no such letters";

    AddUserWord(u"hause");
    AddUserWord(u"Łódź");
    EXPECT_TRUE(IsWordCorrect(u"hause"));
    UnloadSpellChecker(); // this happens at the end of the program
    // Written while no dictionary is loaded, so the word can only come from the next loading.
    // Append mode keeps what the file already holds. The blank and the carriage return behind the
    // word must be cut off for it to match.
    std::ofstream(folder / "mydict_xx.dic", std::ios::app) << "bauhaus \r\n";
    EXPECT_TRUE(IsWordCorrect(u"bauhaus"));
    EXPECT_TRUE(IsWordCorrect(u"hause"));
    EXPECT_TRUE(IsWordCorrect(u"Łódź"));
    // The user's word counts with its accents: ó and ź can't be replaced by o and z.
    EXPECT_FALSE(IsWordCorrect(u"Łodz"));
    EXPECT_FALSE(SetDefaultDictionary(u"yy"));

    // Users can add dictionaries of their own, under other names.
    const std::filesystem::path source = folder / "source";
    std::filesystem::create_directories(source);
    // Only cs and fr are pairs of .aff and .dic. The other two files have no .aff beside them, and
    // no names are prepared for them below.
    for (const char* name : {"cs.aff", "cs.dic", "fr.aff", "fr.dic", "mydict_fr.dic", "alone.dic"})
        std::ofstream(source / name) << "1\nmaison\n";
    const auto import = [&source](std::initializer_list<const char16_t*> names) {
        Answers().Folder(UnmapPath(source.string()));
        // The answers are queued first, one for the folder and then one for each name that is
        // asked for. The lambda copies the pointer, as the loop variable is gone when the dialog
        // appears.
        for (const char16_t* name : names)
            Answers().Dialog([name](HWND dialog) {
                SetDlgItemText(dialog, 645, name);
                SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
            });
        ImportDictionaries();
    };
    std::filesystem::create_directories(folder / "cs.dic"); // so this file can't be copied
    Answers().Box(IDYES);                                   // the new one is that for all texts
    import({u"\u010Ce\u0161tina", u"Fran\u00E7ais"});
    // The failed copy leaves no entry for cs behind, and the import still goes on to fr.
    EXPECT_EQ(ListDictionaryNames(), (std::vector<C_StringU>{u"Fran\u00E7ais", u"xx"}));
    std::filesystem::remove(folder / "cs.dic");
    import({u"\u010Ce\u0161tina"}); // the name is still free
    EXPECT_EQ(ListDictionaryNames().size(), 3u);
    // The import of another language afterwards leaves the default as it was.
    EXPECT_EQ(GetDefaultDictionary(), u"Fran\u00E7ais");
    // With the same files in both folders, the import must offer the language although its files
    // are already there.
    for (const auto& place : {source, folder}) {
        for (const char* name : {"it.aff", "it.dic"})
            std::ofstream(place / name) << "1\ncasa\n";
    }
    import({u"Italiano"}); // somebody has put it into the folder of the user, but has not named it
    EXPECT_EQ(ListDictionaryNames().size(), 4u);
    Answers().Folder(UnmapPath(source.string())).Box(IDOK);
    ImportDictionaries(); // there are no new ones
    // The folders would otherwise stay in force for later tests, and those of the installed
    // dictionaries set none themselves.
    SetDictionaryFolders({});
}

TEST(Dictionaries, OfferWhatCanBeDoneWithAMisspeltWord)
{
    // These must agree with the numbers of the menu, as MenuCommand chooses an entry by its
    // number, while Menu does so by its text.
    enum { kAddWord = 0x3FFF, kSpellingOff = 0x3FFE, kSecondLanguage = 0x3F41 };
    TestStage stage;
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "spell_menu";
    std::filesystem::create_directories(folder);
    for (const char* name : {"xx", "yy"}) {
        std::ofstream(folder / (std::string(name) + ".aff")) << "SET UTF-8\nTRY aeiou\n";
        std::ofstream(folder / (std::string(name) + ".dic")) << "1\n" << (*name == 'x' ? "house\n" : "maison\n");
    }
    SetDictionaryFolders({folder.string()});
    ASSERT_TRUE(SetDefaultDictionary(u"xx"));
    struct : CWnd
    {
        // The menu code sees each message first. Its result counts only if it has handled the
        // message; otherwise CWnd answers.
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            LRESULT result = 0;
            return HandleBmpMenuMessage(message, wParam, lParam, result) ? result
                                                                         : CWnd::WindowProc(message, wParam, lParam);
        }
    } owner;
    owner.CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, 0, 0, 300, 200, 0, 0);
    const auto ask = [&owner](bool mayReplace = true) { return AskForSpelling(owner, {10, 10}, u"hause", mayReplace); };

    Answers().Menu("house");
    const S_SpellAnswer replaced = ask();
    EXPECT_EQ(replaced.choice, S_SpellAnswer::Replace);
    EXPECT_EQ(replaced.word, u"house");
    // Four answers for three calls: in the first, "house" can't be chosen, so the menu has to be
    // closed by the second answer. The other two calls take one each.
    Answers().Menu("house").CloseMenu().MenuCommand(kSpellingOff).MenuCommand(kAddWord);
    EXPECT_EQ(ask(false).choice, S_SpellAnswer::Nothing) << "the text cannot be changed";
    EXPECT_EQ(ask().choice, S_SpellAnswer::SwitchOff);
    EXPECT_FALSE(IsWordCorrect(u"hause"));
    // The menu adds the word to the dictionary itself. The caller only learns that it has to check
    // the text again.
    EXPECT_EQ(ask().choice, S_SpellAnswer::CheckAgain);
    EXPECT_TRUE(IsWordCorrect(u"hause"));
    EXPECT_FALSE(IsWordCorrect(u"maison"));
    Answers().MenuCommand(kSecondLanguage);
    EXPECT_EQ(ask().choice, S_SpellAnswer::CheckAgain);
    EXPECT_EQ(GetDefaultDictionary(), u"yy");
    EXPECT_TRUE(IsWordCorrect(u"maison"));
    EXPECT_FALSE(IsWordCorrect(u"hause")) << "the user has added it to the other language";
    // Without its .aff file yy is no dictionary any more. The folders are set again so that the
    // change is noticed.
    std::filesystem::remove(folder / "yy.aff");
    SetDictionaryFolders({folder.string()});
    Answers().CloseMenu();
    ask();
    // Leaves out the first letter, so that a capital L makes no difference. The first menu of this
    // test was opened with two languages, the last one with xx alone.
    const auto offersLanguages = [](const auto& menu) {
        return std::ranges::any_of(menu.items, [](const auto& item) { return item.find(u"anguage") != item.npos; });
    };
    EXPECT_TRUE(offersLanguages(Answers().Menus().front()));
    EXPECT_FALSE(offersLanguages(Answers().Menus().back())) << "there is only one";
    owner.DestroyWindow();
    SetDictionaryFolders({});
}

// These dictionaries are installed with the program's packages.
TEST(Dictionaries, AreThereForFiveLanguages)
{
    TestStage stage;
    const struct
    {
        const char16_t* dictionary;
        const char16_t* right;
        const char16_t* wrong;
    } cases[] = {
        {u"de_DE", u"H\u00E4user", u"H\u00E4usser"},  {u"en_US", u"harbor", u"harborr"},
        {u"fr", u"\u00E9t\u00E9", u"\u00E9tt\u00E9"}, {u"es_ES", u"ma\u00F1ana", u"manhana"},
        {u"it_IT", u"perch\u00E9", u"perch\u00E8"},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(SetDefaultDictionary(c.dictionary)) << C_StringU(c.dictionary).ToStringA().GetText();
        EXPECT_TRUE(IsWordCorrect(c.right));
        // The Italian pair differs only in the direction of the accent, so a check that ignored
        // accents would fail here.
        EXPECT_FALSE(IsWordCorrect(c.wrong));
    }
}

TEST(Dictionaries, KnowAbbreviationsAndLeaveAddressesAlone)
{
    TestStage stage;
    ASSERT_TRUE(SetDefaultDictionary(u"de_DE"));
    // "usw." is right only with its dot, so the last "usw" is marked. The misspelt "firrma" is
    // passed over in the page, mail and http addresses. "Hauss." is marked without its dot.
    const std::u16string text = u"Tel. Nr. 5 usw. (www.firrma.de), dr.x@firrma.de http://firrma.de\nHauss. usw";
    std::vector<std::u16string> marked;
    // The end is the place behind the word, so end - begin is its length.
    for (const auto& [begin, end] : FindMisspeltWords(text))
        marked.push_back(text.substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin)));
    EXPECT_EQ(marked, (std::vector<std::u16string>{u"Hauss", u"usw"}));
}

TEST(Dictionaries, KnowWordsWithApostrophes)
{
    TestStage stage;
    using Words = std::vector<std::pair<int32_t, int32_t>>;
    const struct
    {
        const char16_t *dictionary, *right, *wrong;
    } cases[] = {
        {u"en_US", u"It doesn't, at 5 o'clock \u2018we\u2019ll\u2019 rock'n'roll.", u"doesnot't"},
        {u"fr", u"Aujourd\u2019hui, l'arbre qu'il a.", u"l'arbbre"},
        {u"it_IT", u"Dov'\u00E8 l'amico, un po' dell\u2019anno?", u"dell'ano\u00F9"},
        {u"de_DE", u"\u201EWie geht's?\u201C \u2013 \u201AGibt\u2019s das\u2018", u"gehht's"},
        {u"es_ES", u"\u00BFQu\u00E9 d'a?", u"manhana's"},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(SetDefaultDictionary(c.dictionary));
        EXPECT_EQ(FindMisspeltWords(c.right), Words()) << C_StringU(c.dictionary).ToStringA().GetText();
        const std::u16string wrong = c.wrong;
        // The word must be marked as a whole and not in pieces around the apostrophe: "l'arbbre"
        // gives the single range 0 to 8.
        EXPECT_EQ(FindMisspeltWords(wrong), (Words{{0, static_cast<int32_t>(wrong.size())}}));
    }
}

} // namespace
} // namespace client
