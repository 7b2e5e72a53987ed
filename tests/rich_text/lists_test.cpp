// Numbers of lists and headings in letters of other programs.
#include "rich_text/engine.h"
#include "rich_text/lists.h"
#include "rich_text/rtf_writer.h"
#include "texts.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Reads small RTF letters and checks which numbers their list items get, how these look and where
// they stand. A C_ListCounter is asked for the paragraphs in their order, because an answer
// depends on the items before it; other tests look at the layout or the plain text of an engine.
// Some letters are also written and read again, and their numbers must survive this. Lengths are
// in twentieths of a point.
TEST(Lists, OfOtherProgramsGoOn)
{
    // The numbered items repeat \pnstart3, yet the second one is 4): an equal start goes on
    // counting. Neither the bullet nor the paragraph without a number breaks the count.
    constexpr char kOld[] =
        "{\\rtf1{\\pntext 3)\\tab}{\\*\\pn\\pnlvlbody\\pndec\\pnstart3{\\pntxta )}}one\\par"
        "{\\pntext 4)\\tab}{\\*\\pn\\pnlvlbody\\pndec\\pnstart3{\\pntxta )}}two\\par"
        "\\pard{\\pntext \\'b7\\tab}{\\*\\pn\\pnlvlblt{\\pntxtb\\'b7}}three\\par\\pard{\\*\\pnseclvl1\\pndec"
        "{\\pntxta .}}four\\par{\\pntext 6)\\tab}{\\*\\pn\\pnlvlbody\\pndec\\pnstart3{\\pntxta )}}five}";
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes(kOld));
    // Place 7 is the end of "two", as "one" and its end take 0 to 3. The new paragraph is empty
    // but still an item, the 5).
    engine.SetCaret(7);
    engine.TypeParagraph();
    const C_TextDocument again = ReadLetter(engine.GetRtfText());
    C_ListCounter counter(again);
    std::u16string numbers;
    for (const ParagraphPtr& paragraph : again.GetParagraphs())
        numbers += counter.Next(*paragraph->format) + u'|';
    EXPECT_EQ(numbers, u"3)|4)|5)|\u00B7||6)|");
    EXPECT_EQ(engine.GetPlainText({1, 9}), u"ne\n4)\ttwo\n5)\t\n") << "the text for other programs";

    const C_TextDocument bullets = ReadLetter("{\\rtf1{\\fonttbl{\\f0\\fcharset2 Symbol;}{\\f1 Arial;}}\\f1"
                                              "{\\*\\pn\\pnlvlblt\\pnf0{\\pntxtb\\'b7}}a\\par}");
    ASSERT_EQ(bullets.lists.size(), 1u);
    EXPECT_EQ(bullets.lists.begin()->second.levels[0].face, u"Symbol");
}

TEST(Lists, CountInManyWays)
{
    const struct
    {
        int32_t number, kind;
        const char16_t* text;
    } cases[] = {
        {1994, 1, u"MCMXCIV"}, {9, 2, u"ix"}, {26, 3, u"Z"},  {27, 3, u"AA"},  {27, 4, u"aa"},
        {52, 4, u"zz"},        {3, 5, u"3."}, {7, 22, u"07"}, {10, 22, u"10"}, {0, 1, u"0"},
    };
    // Letters are repeated, not counted on as in a spreadsheet: 27 = 26 + 1 gives "AA" and 52 = 26
    // + 26 gives "zz". Roman numbers have no zero, so 0 stays a digit.
    for (const auto& [number, kind, text] : cases)
        EXPECT_EQ(NumberText(number, kind), text) << number << " as " << kind;
}

TEST(Lists, HeadingsAreNumberedAcrossSections)
{
    // The first level has no number, so that the second one counts "1", and the third one "1.1".
    constexpr char kLetter[] =
        "{\\rtf1{\\*\\listtable{\\list{\\listlevel\\levelnfc255{\\leveltext\\'00;}{\\levelnumbers;}}"
        "{\\listlevel\\levelnfc0{\\leveltext\\'03\\'00.\\'01;}{\\levelnumbers\\'01\\'03;}}"
        "{\\listlevel\\levelnfc0{\\leveltext\\'05\\'00.\\'01.\\'02;}{\\levelnumbers\\'01\\'03\\'05;}}\\listid1}}"
        "{\\*\\listoverridetable{\\listoverride\\listid1\\ls1}}"
        "\\pard\\ls1\\ilvl1 one\\par\\ilvl2 two\\par \\sect\\sectd\\sbknone three\\par\\pard\\sect\\sectd four\\par}";
    for (const C_TextDocument& letter : {ReadLetter(kLetter), ReadLetter(WriteRtf(ReadLetter(kLetter)))}) {
        C_ListCounter counter(letter);
        std::u16string text;
        for (const ParagraphPtr& paragraph : letter.GetParagraphs())
            text += counter.Next(*paragraph->format) + u' ' + paragraph->text + (paragraph->section ? u'/' : u'|');
        // "/" marks a paragraph that ends a section. Right behind \par, \sect ends "two" itself;
        // behind \pard it ends an empty paragraph, which has no number. The third level goes on
        // from 1.1 to 1.2 across the break.
        EXPECT_EQ(text, u"1 one|1.1 two/1.2 three| / four|");
    }
}

TEST(Lists, NumbersHaveTheirOwnLookAndEnd)
{
    constexpr char kLetter[] = "{\\rtf1{\\*\\listtable{\\list{\\listlevel\\levelnfc0\\leveljc2{\\leveltext\\'02\\'00.;}"
                               "{\\levelnumbers\\'01;}\\b\\fs48}\\listid1}}"
                               "{\\*\\listoverridetable{\\listoverride\\listid1\\ls1}}\\ls1\\li900\\fi-300 one\\par}";
    for (const std::string& file : {std::string(kLetter), WriteRtf(ReadLetter(kLetter))}) {
        C_RichTextEngine engine;
        ASSERT_TRUE(engine.LoadBytes(file));
        const S_ParagraphLayout& item = *FindText(engine.GetLayout().GetFlow(), 0).text;
        EXPECT_EQ(item.numberFormat->style, kBold);
        EXPECT_EQ(item.numberFormat->size, 480);
        // \leveljc2 lets the number end at 900 - 300 = 600. With letters of 24 points it is wider
        // than 300, so it starts left of 300.
        EXPECT_LT(item.numberLeft, 300) << "it ends where the line begins, at 600";
    }
}

TEST(Lists, NumbersHaveRoomBesideABox)
{
    // By its indents the number stands at 900 - 400 = 500. A box up to 300 leaves this place free,
    // but wider ones push the number to 140 behind their edge: 600 + 140 = 740 and 3000 + 140 =
    // 3140. The text keeps its distance of 400.
    for (const auto& [boxEnd, number] : {std::pair(300, 500), std::pair(600, 740), std::pair(3000, 3140)}) {
        C_RichTextEngine engine;
        ASSERT_TRUE(engine.LoadBytes(
            "{\\rtf1{\\*\\listtable{\\list{\\listlevel\\levelnfc0{\\leveltext\\'02\\'00.;}{\\levelnumbers\\'01;}}"
            "\\listid1}}{\\*\\listoverridetable{\\listoverride\\listid1\\ls1}}{\\shp{\\*\\shpinst\\shpright" +
            std::to_string(boxEnd) + "\\shpbottom3000\\shpwr2{\\sp{\\sn shapeType}{\\sv 1}}}}\\ls1\\li900\\fi-400 " +
            std::string(300, 'x') + "\\par}"));
        const S_ParagraphLayout& item = *FindText(engine.GetLayout().GetFlow(), 0).text;
        EXPECT_EQ(item.numberLeft, number);
        EXPECT_EQ(item.lines[0].left, number + 400);
        EXPECT_EQ(item.lines[1].left, number + 400) << "below the first line";
    }
}

TEST(Lists, NumbersWithoutASizeAreAsLargeAsTheirText)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes(
        "{\\rtf1{\\*\\listtable{\\list{\\listlevel\\levelnfc0{\\leveltext\\'02\\'00.;}{\\levelnumbers\\'01;}"
        "\\plain\\b}\\listid1}}{\\*\\listoverridetable{\\listoverride\\listid1\\ls1}}\\ls1\\fs48 one\\par}"));
    // The level says \plain\b but no \fs, so the number takes the 24 points of "one" and not the
    // 12 points that \plain means for a text.
    EXPECT_EQ(FindText(engine.GetLayout().GetFlow(), 0).text->numberFormat->size, 480);
}

TEST(Lists, GoOnWhateverLookTheirNumbersHave)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes(
        "{\\rtf1{\\*\\listtable{\\list{\\listlevel\\levelnfc0{\\leveltext\\'02\\'00.;}{\\levelnumbers\\'01;}"
        "\\b\\fi-360\\li720}\\listid1}}{\\*\\listoverridetable{\\listoverride\\listid1\\ls1}}"
        "\\ls1\\fi-360\\li720 one\\par\\pard two}"));
    engine.SetCaret(engine.GetLastPlace());
    // This level has the kind and text of the one in the letter, but not its bold look or its
    // indents. That is enough to join the list, so "two" becomes 2. instead of a new 1.
    engine.SetList(S_ListLevel{.numberKind = 0, .text = std::u16string{u'\0', u'.'}});
    EXPECT_EQ(engine.GetPlainText({0, engine.GetLastPlace()}), u"1.\tone\n2.\ttwo");
}

} // namespace
} // namespace client
