// The user works with lists and styles.
#include "rich_text/engine.h"
#include "texts.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Checks how lists, paragraph formats and styles pass from one text to another and survive edits,
// pasting and reloading. Paragraphs and letters refer to their list or style by a number that is
// valid only in their own document, so inserted text has to be matched with what is already there.
// Letters also hold their final look, which is why changing or replacing a style must tell apart
// what came from it and what was set by hand. Sizes are ten times the number after \fs, so \fs24
// reads as 240.
TEST(RichTextEngine, AListThatTheFileDoesNotHaveIsReplaced)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1\\pard\\ls7 item\\par}"));
    EXPECT_EQ(engine.GetList(), nullptr);
    engine.SetList(S_ListLevel{.text = u"-"});
    ASSERT_NE(engine.GetList(), nullptr);
    EXPECT_EQ(engine.GetList()->text, u"-");
}

TEST(RichTextEngine, NewLinesGoOnAsTheLastOneLooked)
{
    C_RichTextEngine engine;
    engine.LoadText(u"old");
    engine.SetCaret(3);
    // Nothing is selected, so this sets the look of the letters typed next and leaves "old" as it
    // is.
    engine.ChangeCharacterFormat([](S_CharacterFormat& format) { format.size = 480; });
    engine.Type(u" new");
    engine.TypeParagraph();
    // Moving away and back drops a format that is only kept for the caret. The empty last line has
    // to remember the size itself.
    engine.SetCaret(0);
    engine.SetCaret(engine.GetLastPlace());
    engine.Type(u"line");
    EXPECT_EQ(engine.GetCharacterFormat().size, 480);
    engine.ChangeCharacterFormat([](S_CharacterFormat& format) { format.style = kBold; });
    engine.InsertPageBreak();
    engine.Type(u"page");
    EXPECT_EQ(engine.GetCharacterFormat().style, uint32_t{kBold});
    // "Select all" includes the empty last line.
    engine.TypeParagraph();
    engine.SelectAll();
    engine.ChangeCharacterFormat([](S_CharacterFormat& format) { format.size = 300; });
    engine.ChangeParagraphFormat([](S_ParagraphFormat& format) { format.alignment = TextAlignment::Right; });
    engine.SetCaret(engine.GetLastPlace());
    engine.Type(u"x");
    EXPECT_EQ(engine.GetCharacterFormat().size, 300);
    EXPECT_EQ(engine.GetParagraphFormat().alignment, TextAlignment::Right);
}

TEST(RichTextEngine, ItemsMoveBetweenTheLevelsOfTheirList)
{
    C_RichTextEngine engine;
    engine.LoadText(u"plain\none\ntwo");
    engine.Select(6, 13);
    engine.ChangeParagraphFormat([](S_ParagraphFormat& format) { format.left = 500; });
    engine.SetList(S_ListLevel{0, 1, std::u16string(u"\0.", 2), {}, 0, 0, S_ListLevel::Tab});
    const S_ParagraphFormat item = engine.GetParagraphFormat();
    // The list adds 720 to the 500 set before, and a deeper level adds 360 more, which gives 1580
    // below.
    EXPECT_EQ(item.left, 1220) << "within the indent that it had";
    engine.SetCaret(12);
    engine.ChangeListLevel(1);
    EXPECT_EQ(engine.GetParagraphFormat().left, 1580);
    EXPECT_EQ(engine.GetParagraphFormat().first, item.first);
    // "two" counts from 1 again, since it is now the first item of its deeper level.
    EXPECT_EQ(engine.GetPlainText({0, 14}), u"plain\n1.\tone\n1.\ttwo\n");
    EXPECT_EQ(engine.GetPlainText({8, 14}), u"e\n1.\ttwo\n") << "a part of an item has no number";
    engine.SelectAll();
    engine.ChangeListLevel(-1);
    // The first call brings "two" back to the top level; this one finds nothing higher and must
    // leave the items as they are, which the comparison with the saved format proves.
    engine.ChangeListLevel(-1);
    EXPECT_EQ(engine.GetParagraphFormat().left, 0) << "the first line is no item";
    engine.SetCaret(12);
    EXPECT_EQ(engine.GetParagraphFormat(), item);
    EXPECT_EQ(engine.GetPlainText({0, 14}), u"plain\n1.\tone\n2.\ttwo\n");
    // Place 10 is the start of "two". The key removes the number and the list's indent, back to
    // 500, but does not yet join the paragraph with the one above.
    engine.SetCaret(10);
    EXPECT_TRUE(engine.DeleteBackwards()) << "takes away the number first";
    EXPECT_EQ(engine.GetParagraphFormat().left, 500);
    EXPECT_EQ(All(engine), u"plain\none\ntwo");

    // A text of another document brings its list along, unless the same one is here.
    C_RichTextEngine other;
    other.LoadText(u"x\ny");
    other.SelectAll();
    other.SetList(S_ListLevel{23, 1, u"-"});
    const std::string items = other.GetRtfText();
    for (int round = 0; round < 2; ++round) {
        engine.SetCaret(0);
        ASSERT_TRUE(engine.PasteRtf(items));
    }
    engine.SetCaret(0);
    EXPECT_EQ(engine.GetList()->text, u"-");
    // One is the numbered list of this document and one the pasted "-". The second paste found the
    // same list and added none.
    EXPECT_EQ(engine.GetDocument().lists.size(), 2u);
}

TEST(RichTextEngine, TextsOfOthersKeepTheirStyles)
{
    C_RichTextEngine engine;
    // Number 1 means "Quote" here but "Title" in the inserted text. Styles are matched by name, so
    // "Address" must get a free number and its base must be led to the "Title" that is here. The
    // "c" has no \pard before it and so keeps the style of "b".
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1{\\stylesheet{\\s1 Quote;}{\\s2 Title;}}\\pard\\s1 words\\par\\pard end}"));
    engine.Move(CaretMove::End, false);
    engine.InsertRtf(
        "{\\rtf1{\\stylesheet{\\s1 Title;}{\\s2\\sbasedon1 Address;}}\\pard\\s1 a\\par\\pard\\s2 b\\par c}");
    const auto& styles = engine.GetDocument().styles;
    const auto StyleAt = [&](size_t paragraph) {
        return styles.at(engine.GetDocument().GetParagraph(paragraph).format->styleNumber);
    };
    EXPECT_EQ(StyleAt(0).name, u"Quote");
    EXPECT_EQ(StyleAt(2).name, u"Address");
    EXPECT_EQ(styles.at(StyleAt(2).basedOn).name, u"Title");
}

TEST(RichTextEngine, TextsFollowTheirStyleUnlessTheyDiffer)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(
        engine.LoadBytes("{\\rtf1{\\fonttbl{\\f0 Arial;}}{\\stylesheet{\\f0\\fs20 Normal;}{\\s1\\f0\\fs24 Quote;}}"
                         "\\pard\\s1\\f0\\fs24 said {\\fs40 loudly}\\par\\pard\\f0\\fs24 x}"));
    // This is a copy; the document keeps the old values until ChangeStyle, which can thus see
    // which letters still agree with them.
    S_TextStyle style = engine.GetDocument().styles.at(1);
    style.character.size = 300;
    style.paragraph.left = 500;
    engine.ChangeStyle(1, style);
    // "said" had the 240 of its style and follows to 300, "loudly" differs with 400 and stays. The
    // "x" also has 240 but not the style, so it keeps its size and its indent of 0.
    const std::pair<TextPlace, int32_t> sizes[] = {{1, 300}, {7, 400}, {13, 240}};
    for (const auto& [place, size] : sizes) {
        engine.SetCaret(place);
        EXPECT_EQ(engine.GetCharacterFormat().size, size) << place;
        EXPECT_EQ(engine.GetParagraphFormat().left, place < 12 ? 500 : 0) << place;
    }
}

TEST(RichTextEngine, StylesLeaveParagraphsInTheirLists)
{
    C_RichTextEngine engine;
    engine.LoadText(u"one");
    S_ListLevel bullet;
    bullet.text = u"\u2022";
    engine.SetList(bullet);
    const int16_t list = engine.GetParagraphFormat().list;
    engine.ApplyStyle(engine.FindOrMakeStyle(u"Heading 1"));
    // Were the number 0, the next comparison would also hold for a paragraph that is in no list.
    EXPECT_NE(list, 0);
    EXPECT_EQ(engine.GetParagraphFormat().list, list);
    EXPECT_EQ(engine.GetParagraphFormat().outlineLevel, 0);
}

TEST(RichTextEngine, StylesOfWordsChangeWhatTheySay)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1{\\fonttbl{\\f0 Arial;}{\\f1 Georgia;}{\\f2 Courier New;}}"
                                 "{\\stylesheet{\\f1\\fs20 Normal;}{\\*\\cs1\\b Strong;}{\\*\\cs2\\f2 Code;}}"
                                 "\\pard\\f1\\fs20 some words\\par}"));
    engine.Select(5, 10);
    engine.ApplyStyle(engine.FindStyle(u"Strong"));
    const auto Look = [&] {
        const S_CharacterFormat& format = engine.GetCharacterFormat();
        return std::tuple(format.face, format.size, format.style);
    };
    EXPECT_EQ(Look(), std::tuple(std::u16string(u"Georgia"), 200, uint32_t{kBold}));
    // "Strong" says only bold, and "Code" only the face. Replacing one with the other takes the
    // bold away again, while the size of 200 comes from the text throughout.
    engine.ApplyStyle(engine.FindStyle(u"Code"));
    EXPECT_EQ(Look(), std::tuple(std::u16string(u"Courier New"), 200, 0u));
    // What a style leaves open must survive the file, or "Strong" would bring a face of its own
    // after reading.
    ASSERT_TRUE(engine.LoadBytes(engine.GetRtfText()));
    EXPECT_FALSE(engine.GetDocument().styles.at(1).saysFace);
    EXPECT_TRUE(engine.GetDocument().styles.at(2).saysFace);
    engine.Select(5, 10);
    engine.DeleteStyle(engine.FindStyle(u"Code"));
    EXPECT_EQ(engine.GetCharacterFormat().styleNumber, 0);

    ASSERT_TRUE(engine.LoadBytes("{\\rtf1{\\stylesheet{\\s1\\b Title;}{\\*\\cs2\\b Strong;}{\\*\\cs3\\i Soft;}}"
                                 "\\pard\\s1\\b some words\\par}"));
    engine.Select(5, 10);
    engine.ApplyStyle(engine.FindStyle(u"Strong"));
    engine.ApplyStyle(engine.FindStyle(u"Soft"));
    // Bold comes both from the title and from "Strong". Removing "Strong" must fall back to the
    // look of the paragraph's style, not to plain text.
    EXPECT_EQ(engine.GetCharacterFormat().style, kBold | kItalic) << "the words of a title stay bold";
}

// A document that was created here must be written in the same way after it was read again.
TEST(RichTextEngine, HeadersAndStylesBeginAsTheLetterLooks)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1{\\fonttbl{\\f0 Times;}{\\f1 Arial;}}\\pard\\f1\\fs40\\b Title\\par"
                                 "\\plain\\f0\\fs18 the text of the letter\\par}"));
    C_RichTextEngine header;
    header.LoadStory(engine.GetDocument(), {});
    // The size stands for \fs18. The title comes first in the letter, but its larger, bold Arial
    // must not become the usual look.
    const S_CharacterFormat usual{.face = u"Times", .size = 180};
    EXPECT_EQ(header.GetCharacterFormat(), usual);
    EXPECT_EQ(engine.GetDocument().styles.at(engine.FindOrMakeStyle(u"Normal")).character, usual);
}

} // namespace
} // namespace client
