// Where lines and pages break.
#include "rich_text/engine.h"
#include "rich_text/hyphenation.h"

#include "base/process/client_settings.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

namespace client {
namespace {

TEST(Breaks, LongWordsAreDividedAtTheEndOfLines)
{
    // The test needs an installed dictionary and is skipped without one, because the lines below
    // use the pointer.
    const C_Hyphenator* german = C_Hyphenator::Find("de_DE");
    if (!german)
        GTEST_SKIP() << "no dictionary";
    // Brief-trä-ger: a number says how many letters stand before the cut, here 5 and 8.
    EXPECT_EQ(german->Divide(u"Briefträger"), (std::vector<int32_t>{5, 8}));
    EXPECT_EQ(C_Hyphenator::FindForCountry(49), nullptr); // there is no hyphenation until the server switches it on
    g_ClientSettings.rtfHyphenationLevel = 1;
    // Pointers are compared, so two countries with one language must share one hyphenator, and
    // Find has to return the same object each time. Country 39 has none even while hyphenation is
    // on.
    const std::pair<int32_t, const C_Hyphenator*> countries[] = {
        {49, german}, {43, german}, {33, C_Hyphenator::Find("fr")}, {44, C_Hyphenator::Find("en_US")}, {39, nullptr}};
    for (const auto& [country, hyphenator] : countries)
        EXPECT_EQ(C_Hyphenator::FindForCountry(country), hyphenator) << country;
    // The setting is global and has to be put back for other tests. The layout below does not
    // depend on it, as it is handed its hyphenator directly.
    g_ClientSettings.rtfHyphenationLevel = -1;

    C_RichTextEngine engine;
    engine.LoadText(u"Die Donaudampfschifffahrtsgesellschaft");
    C_DocumentLayout& layout = engine.GetLayout();
    layout.SetView(C_DocumentLayout::View::Window, 2500);
    EXPECT_EQ(layout.GetLine(0).second, 3); // the word has a line of its own, and is cut where the line ends
    layout.SetHyphenator(german);
    // GetLine gives the last place of the line, and the next line begins one place later. Before
    // the word was divided this was 3 + 1 = 4, the first letter of the long word.
    const TextPlace divided = layout.GetLine(0).second + 1;
    const std::vector<int32_t> places = german->Divide(u"Donaudampfschifffahrtsgesellschaft");
    // The word begins at place 4, behind "Die ", while Divide counts from the start of the word. A
    // second line that begins at place 4 + n therefore needs a cut at n.
    EXPECT_TRUE(std::ranges::count(places, divided - 4)) << divided;
    const S_TextLine& line = layout.GetFlow().GetBlocks()[0].text->lines[0];
    EXPECT_GT(line.hyphenWidth, 0);
    EXPECT_LE(line.left + line.width, 2500);
}

// The dictionary has few patterns, so that each rule decides in one of the words.
TEST(Breaks, PatternsSayWhereWordsAreDivided)
{
    // A digit in a pattern rates the gap where it stands: odd allows a cut, even forbids it, and
    // the highest one wins. A dot marks the beginning of a word. At least 2 letters must stay
    // before a cut and 3 after it.
    std::istringstream file("UTF-8\nLEFTHYPHENMIN 2\nRIGHTHYPHENMIN 3\n% a comment\nCOMPOUNDLEFTHYPHENMIN 9\n"
                            "f1ahrt\ns1tor\nNEXTLEVEL\n1ta\n1te\n.be1r\n2tes\n\u00FC1b\n1\u00E4n\na1h\n \n");
    const C_Hyphenator hyphenator(file);
    const struct
    {
        const char16_t* word;
        std::vector<int32_t> anyPiece;
        // Level 0 wants long pieces on both sides. The twelve letters of TATATATATATA may be cut
        // at 6, which leaves 6 and 6, but not at 4 or 8, where one piece would have only four.
        std::vector<int32_t> longPieces; // as the server's lowest level wants them
    } cases[] = {
        {u"tatatata", {2, 4}, {}}, // three letters stay at the end
        {u"TATATATATATA", {2, 4, 6, 8}, {6}},
        {u"berta", {2}, {}}, // only where the word begins
        {u"taberta", {}, {}},
        {u"haustortete", {4, 7}, {}}, // two words, and a syllable in the second one
        {u"latest", {}, {}},          // an even number forbids what a lower one allows
        {u"laterne", {2}, {}},
        {u"\u00FCbung", {}, {}}, // one letter would stand alone
        {u"gr\u00FCbelei", {3}, {}},
        {u"", {}, {}},
    };
    // In "tatatata" the pattern 1ta allows 2, 4 and 6, but 6 would leave two letters and is
    // dropped. In "latest" 1te allows a cut at 2, and 2tes outweighs it.
    for (const auto& c : cases) {
        EXPECT_EQ(hyphenator.Divide(c.word), c.anyPiece);
        // The same hyphenator answers both times, so the level must be read at each call and not
        // when the dictionary is loaded.
        g_ClientSettings.rtfHyphenationLevel = 0;
        EXPECT_EQ(hyphenator.Divide(c.word), c.longPieces);
        g_ClientSettings.rtfHyphenationLevel = -1;
    }
    EXPECT_TRUE(hyphenator.Divide(std::u16string(101, u't')).empty());
    // Here the minimum of 3 on the left drops the cut at 2. No minimum is given for the right, and
    // the cut at 6, with two letters after it, stays.
    std::istringstream other("UTF-8\nLEFTHYPHENMIN 3\n1ta\n");
    EXPECT_EQ(C_Hyphenator(other).Divide(u"tatatata"), (std::vector<int32_t>{4, 6}));
}

TEST(Breaks, SignsStayWithTheCharacterBeforeThem)
{
    C_RichTextEngine engine;
    engine.LoadText(u"\u6F22\u5B57\u6F22\u3002\u5B57\u6F22\uFF01\u3002\u5B57 a\u6F22, \u5B57.\u6F22");
    C_DocumentLayout& layout = engine.GetLayout();
    // The caret behind the first character gives the width of one character, which is the measure
    // for the windows below.
    const int32_t letter = layout.GetCaret(1).x;
    // Windows four to eight characters wide move the line ends through the text, so that the signs
    // meet them in different ways. The extra 30 leaves a little room beside the last character.
    for (int32_t letters = 4; letters < 9; ++letters) {
        layout.SetView(C_DocumentLayout::View::Window, letters * letter + 30);
        const auto& lines = layout.GetFlow().GetBlocks()[0].text->lines;
        // If everything stood in one line, the check below would prove nothing.
        EXPECT_GT(lines.size(), 1u);
        for (const S_TextLine& line : lines)
            EXPECT_EQ(std::u16string_view(u"\u3002\uFF01,.").find(engine.GetText({line.begin, line.begin + 1})),
                      std::u16string_view::npos)
                << letters << " letters in a line, from " << line.begin;
    }
}

TEST(Breaks, PageBreaksAreRemovedWhereTheCaretStands)
{
    C_RichTextEngine engine;
    engine.LoadText(u"one");
    engine.SetCaret(3);
    engine.InsertPageBreak();
    engine.InsertText(u"two");
    // The caret stands at place 7, behind "two", and the break is not next to it. At place 4 the
    // caret is directly behind the break, which took place 3.
    EXPECT_FALSE(engine.RemovePageBreak());
    engine.SetCaret(4);
    EXPECT_TRUE(engine.RemovePageBreak());
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"onetwo");
    engine.Undo();
    EXPECT_TRUE(engine.FindPageBreak());
}

TEST(Breaks, PagesEndWhereParagraphsAllowIt)
{
    C_RichTextEngine engine;
    // Divides the height of the page's first part by that of the first line, so the count is right
    // only while all lines are equally high. Each call loads a new document into the same engine.
    const auto CountLinesOnFirstPage = [&engine](const std::string& text) {
        EXPECT_TRUE(engine.LoadBytes("{\\rtf1\\paperh6000\\margt500\\margb500 " + text + "}"));
        C_DocumentLayout& layout = engine.GetLayout();
        layout.SetView(C_DocumentLayout::View::Pages, 0);
        const S_PagePart& part = layout.GetPages()[0].parts[0];
        return (part.to - part.from) / layout.GetFlow().GetBlocks()[0].text->lines[0].height;
    };
    const auto Lines = [](int32_t count) {
        std::string text;
        while (count-- > 0)
            text += "line\\par ";
        return text;
    };
    // A hundred lines are more than the page holds, so this is its capacity. The cases are built
    // from it and do not depend on the height of the font.
    const int32_t most = CountLinesOnFirstPage(Lines(100));
    const struct
    {
        const char* paragraph;
        int32_t room, used; // in lines, at the foot of the page
    } cases[] = {
        {"\\pard a\\line b\\line c\\line d\\par", 3, 3},
        {"\\pard\\widctlpar a\\line b\\line c\\line d\\par", 3, 2},
        {"\\pard\\widctlpar a\\line b\\line c\\line d\\par", 1, 0},
        {"\\pard\\keep a\\line b\\line c\\line d\\par", 3, 0},
        {"\\pard\\keepn heading\\par\\pard text\\par", 1, 0},
    };
    // Filler lines leave just `room` lines free at the foot. With widow control and room for 3 of
    // 4 lines, only 2 stay, since the last would stand alone on the next page. With room for 1
    // none stays, since the first would stand alone.
    for (const auto& [paragraph, room, used] : cases)
        EXPECT_EQ(CountLinesOnFirstPage(Lines(most - room) + paragraph), most - room + used) << paragraph << room;
}

// So an address stands in the window of its envelope.
TEST(Breaks, SpaceAboveTextCountsWhereAPageIsBegunByHand)
{
    // These 18 lines fill the first page, so in the last case Anna gets to the next page without a
    // break by hand, and the space above is dropped.
    const std::string lines = [] {
        std::string text;
        for (int line = 0; line < 18; ++line)
            text += "line\\par ";
        return text;
    }();
    const struct
    {
        const char* about;
        std::string text;
        // In twips, from the top of the text area to the line with Anna. For the break in its own
        // paragraph, 500 above, a line of exactly 250 and Anna's 1500 make 2250.
        int32_t above;
    } cases[] = {
        {"the first page", "\\sb2000 Anna", 2000},
        {"a break that the user types above it", "one\\par\\sb2000\\page Anna", 2000},
        {"a paragraph with a break", "one\\par\\sb2000\\pagebb Anna", 2000},
        {"a section", "one\\par\\sect\\pard\\sb2000 Anna", 2000},
        {"a column", "\\cols2 one\\par\\sb2000\\column Anna", 2000},
        {"a break in a paragraph of its own", "one\\par\\sl-250\\sb500\\page\\par\\sb1500 Anna", 2250},
        {"the first page is full", lines + "\\sb2000 Anna", 0},
    };
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        ASSERT_TRUE(engine.LoadBytes("{\\rtf1\\paperh6000\\margt500\\margb500 " + c.text + "}"));
        C_DocumentLayout& layout = engine.GetLayout();
        layout.SetView(C_DocumentLayout::View::Pages, 0);
        const TextPlace anna = engine.Find(u"Anna", 0, 0)->begin;
        const S_Page& page = layout.GetPages()[layout.FindPage(anna)];
        const C_DocumentLayout::S_Caret caret = layout.GetCaret(anna);
        EXPECT_EQ(caret.y - page.top - page.section->top, c.above) << c.about;
        // A point halfway up the space must lead to Anna as well, so the space belongs to the
        // paragraph below it.
        EXPECT_EQ(layout.FindPlace(caret.x, caret.y - c.above / 2), anna) << c.about;
    }
}

} // namespace
} // namespace client
