// Documents that a program searches, changes and compares.
#include "rtf/document.h"
#include "rtf/paragraphs.h"
#include "rtf/tables.h"
#include "rtf/text_codec.h"

#include "base/process/client_settings.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Keeps the document alive while the test uses its elements.
struct S_Sample
{
    // The body stands behind a fixed head, and the tests rely on its numbers: fonts 2, 0 and 1 in
    // this order, one colour with the number 1, and the styles 0 and 1. The first font that a test
    // adds therefore gets the number 3.
    explicit S_Sample(const char* body)
    {
        const std::string text = "{\\rtf1{\\fonttbl{\\f2 Times;}{\\f0\\fcharset0 Arial;}{\\f1\\fcharset238 arial;}}"
                                 "{\\colortbl;\\red9\\green9\\blue9;}{\\stylesheet{\\s0 Normal;}{\\s1\\qc\\sb240\\sl480"
                                 "\\slmult1\\b\\fs32 heading 1;}}" +
                                 std::string(body) + "}";
        C_MultiString message;
        // EXPECT and not ASSERT, because ASSERT returns from the function, which gtest does not
        // allow in a constructor.
        EXPECT_TRUE(document.Parse(C_StringA(std::string_view(text)), message));
        EXPECT_TRUE(message.IsEmpty());
    }

    C_RtfDocHeader& Header() { return *document.GetHeader(); }
    // A body with \sect has more sections; these tests look at the first one.
    C_RtfSect& Section() { return *Header().sections.front(); }
    // The index counts the paragraphs and rows of the section. The cast to a reference throws
    // std::bad_cast if the child is of another type, so a wrong index fails the test.
    template <class T> T& Get(int32_t index) { return dynamic_cast<T&>(*Section().GetChild(index)); }

    C_RtfDocument document;
};

// The sink gets a bare pointer and no size, so the element has to fit into the 100,000 characters.
// What was not filled is cut off by the length that the sink counted.
std::string Written(const C_RtfElemBase& element)
{
    std::string text(100'000, '\0');
    C_RtfSink sink(false, text.data());
    element.WriteRtf(sink);
    return text.substr(0, static_cast<size_t>(sink.GetLength()));
}

TEST(RtfText, IsEncodedAndDecoded)
{
    // These pairs hold in both directions. Note that U+00E9 becomes one byte while U+00FF is
    // written as a number, and that the quote in the path is no escape, since no hexadecimal
    // digits follow it.
    const struct
    {
        const char16_t* text;
        const char* raw;
    } cases[] = {
        {u"a{b}c\\d", "a\\{b\\}c\\\\d"},
        {u"\u00E9\u00A0\u00FF\u20AC", "\xE9\\~\\u255?\\u8364?"},
        {u"C:\\'x", "C:\\\\'x"},
    };
    for (const auto& [text, raw] : cases) {
        EXPECT_EQ(RtfEncodeText(text), raw);
        EXPECT_EQ(RtfDecodeText(raw), text) << raw;
    }
    EXPECT_EQ(RtfEncodeText(u"caf\\'e9"), "caf\\'e9"); // the text is encoded already
    const struct
    {
        const char* raw;
        const char16_t* text;
    } others[] = {
        {"caf\\'e9", u"caf\u00E9"},     {"\x80\\'80\n", u"\u20AC\u0080"}, {"\\u8364?x", u"\u20ACx"},
        {"\\u8364 \\'3fx", u"\u20ACx"}, {"\\u-4064\\~x", u"\uF020x"},     {"x\\", u"x\\"},
    };
    for (const auto& [raw, text] : others)
        EXPECT_EQ(RtfDecodeText(raw), text) << raw;
    // With 2 as the count of replacements, both \'93 and \'fa are skipped and the text goes on at
    // the exclamation mark.
    EXPECT_EQ(RtfDecodeText("\\u26085\\'93\\'fa!", 2), u"\u65E5!");
}

TEST(RtfParagraph, LinksAreMadeOfTexts)
{
    S_Sample sample("\\pard\\plain\\fs20 axbXc\\par");
    auto& paragraph = sample.Get<C_RtfParagraph>(0);
    // Upper and lower case are taken as equal here, so both x and X become links, and "site"
    // replaces them.
    sample.Section().InsertHyperlink({u"x", u"site", u"HYPERLINK \"y\""}, sample.Header().colours.get());
    C_StringU text;
    paragraph.AppendPlainText(text);
    // The plain text has what a field shows but not its instruction, and the end of the paragraph
    // counts as a line feed.
    EXPECT_EQ(text, u"asitebsitec\n");
    // The head has the colours 0 and 1, so the blue of links is added as number 2. Both links
    // below share it as \cf2.
    EXPECT_EQ(sample.Header().colours->colours.back(), (S_ColorDef{0, 0, 255}));
    EXPECT_EQ(
        Written(paragraph),
        "\\pard\\nowidctlpar\\plain\\fs20 a{\\field{\\*\\fldinst HYPERLINK \"y\"}{\\fldrslt\\plain\\cf2\\fs20\\ul "
        "site}}"
        "\\plain\\fs20 b{\\field{\\*\\fldinst HYPERLINK \"y\"}{\\fldrslt\\plain\\cf2\\fs20\\ul site}}\\plain\\fs20 c"
        "\\plain\\fs20\\par\n");
    // An empty text could be found at every place, so the search must not go on for ever. Without
    // a colour table there is nowhere to add the blue.
    sample.Section().InsertHyperlink({u"", u"endless", u"X"}, nullptr);
    sample.Section().InsertHyperlink({u"B", u"", u"X", true}, nullptr);
    EXPECT_EQ(paragraph.GetChildren().size(), 6u);
}

TEST(RtfParagraph, TextComesAndGoesWithItsLook)
{
    S_Sample sample("\\pard\\plain one\\~{\\b two}\\par");
    auto& paragraph = sample.Get<C_RtfParagraph>(0);
    // New text goes in front of \par and takes the look of the last text, here bold. A line feed
    // becomes \line within the same paragraph.
    paragraph.AppendText(u" three\nfour");
    EXPECT_EQ(Written(paragraph), "\\pard\\nowidctlpar\\plain one\\~\\plain\\b two three\\line\\plain\\b four\\par\n");
    // The bold look outlives the text it belonged to, so "five" is bold although the paragraph was
    // empty.
    paragraph.ClearText();
    paragraph.AppendText(u"five");
    EXPECT_EQ(Written(paragraph), "\\pard\\nowidctlpar\\plain\\b five\\par\n");

    paragraph.ApplyStyle(*sample.Header().styles->FindByNumber(1));
    EXPECT_EQ(Written(paragraph), "\\pard\\s1\\qc\\nowidctlpar\\sb240\\sl480\\slmult1\\plain\\fs32\\b five\\par\n");
    // Indents are kept in twips, 1440 to an inch: 10 mm / 25.4 * 1440 is 566.9, rounded to 567.
    paragraph.SetIndentMm(true, 10);
    EXPECT_EQ(paragraph.format.leftIndent, 567);

    C_RtfParagraph added(true);
    // The style comes before there is any text, so the paragraph has to remember its look for the
    // text that follows. The result is the same as for "five" above.
    added.ApplyStyle(*sample.Header().styles->FindByNumber(1));
    added.AppendText(u"six");
    EXPECT_EQ(Written(added), "\\pard\\s1\\qc\\nowidctlpar\\sb240\\sl480\\slmult1\\plain\\fs32\\b six\\par\n");
}

TEST(RtfParagraph, ReplacementsForOldReadersHaveALimit)
{
    S_Sample sample("\\pard\\plain\\uc999999999 a\\par");
    auto& paragraph = sample.Get<C_RtfParagraph>(0);
    paragraph.AppendText(u"\u03B1");
    const std::string text = Written(paragraph);
    EXPECT_NE(text.find("\\u945"), text.npos) << text;
    EXPECT_LT(text.size(), 500u);
}

TEST(RtfFonts, AreReplacedWhereTheyAreUsed)
{
    S_Sample sample("{\\header\\f1 h}\\pard\\plain\\f1\\fs20 a\\f2 b\\f0 c\\par");
    C_RtfFontTable& fonts = *sample.Header().fonts;
    // Names are compared without regard to case, so Arial (0) and arial (1) both match. Their
    // character sets differ, 0 and 238, so Verdana is added twice, as 3 for the text of font 1 and
    // as 4 for that of font 0. The old fonts stay in the table.
    sample.Section().ChangeFont(fonts, {.oldName = u"ARIAL", .newName = u"Verdana", .newSize = 30});
    ASSERT_EQ(fonts.GetFonts().size(), 5u); // one for each character set
    EXPECT_EQ(Written(sample.Get<C_RtfParagraph>(0)),
              "\\pard\\nowidctlpar\\plain\\fs30\\f3 a\\plain\\fs20\\f2 b\\plain\\fs30\\f4 c\\plain\\fs30\\f4\\par\n");

    C_IntList used;
    T_PtrArray<C_RtfControl> words;
    T_PtrArray<C_RtfGroup> elements;
    sample.Section().GatherControls(RtfReference::Fonts, words, elements);
    // The cast throws for an element of another type, so whatever is gathered for fonts has to be
    // a C_RtfComplexStruct.
    for (C_RtfGroup* element : elements)
        dynamic_cast<C_RtfComplexStruct&>(*element).GatherFonts(used);
    EXPECT_TRUE(used.Contains(2) && used.Contains(3) && used.Contains(4) && !used.Contains(0));

    S_Sample other("");
    // The fonts 0 and 1 differ in their character sets, although their names are equal but for
    // case. FindByName returns the number 1, not the place in the table, where that font stands
    // third. AddCopy takes the next free number even though Times is there already.
    EXPECT_TRUE(fonts.IsSameFont(0, *other.Header().fonts, 0));
    EXPECT_FALSE(fonts.IsSameFont(0, *other.Header().fonts, 1));
    EXPECT_EQ(fonts.FindByName(*other.Header().fonts->FindByNumber(1)), 1);
    EXPECT_EQ(fonts.AddCopy(*other.Header().fonts->FindByNumber(2)), 5);
}

TEST(RtfFonts, AreReplacedOnlyInTextsThatLookAsAsked)
{
    enum { kLine = 1, kBoldLetters = 2, kSlopingLetters = 4 };
    const struct
    {
        // Fields that a case leaves out set no condition and change nothing. This differs from
        // oldFlags = 0, which asks for text without any of the flags and so finds b but not the
        // bold a. All given conditions have to hold: Times with size 20 finds nothing, because the
        // Times text has size 30.
        S_RtfFontChange change;
        const char* text;
    } cases[] = {
        {{.oldSize = 20, .newSize = 24}, "\\plain\\fs24\\f1\\b a\\plain\\fs30\\f2 b"},
        {{.oldFlags = kBoldLetters, .newFlags = kSlopingLetters | kLine},
         "\\plain\\fs20\\f1\\ul\\i a\\plain\\fs30\\f2 b"},
        {{.oldFlags = 0, .newName = u"Verdana"}, "\\plain\\fs20\\f1\\b a\\plain\\fs30\\f3 b"},
        {{.oldName = u"times", .oldSize = 20, .newSize = 24}, "\\plain\\fs20\\f1\\b a\\plain\\fs30\\f2 b"},
        {{.oldName = u"times", .newSize = 24}, "\\plain\\fs20\\f1\\b a\\plain\\fs24\\f2 b"},
    };
    for (const auto& [change, text] : cases) {
        S_Sample sample("\\pard\\plain\\f1\\fs20\\b a\\b0\\f2\\fs30 b\\par");
        sample.Section().ChangeFont(*sample.Header().fonts, change);
        const std::string written = Written(sample.Get<C_RtfParagraph>(0));
        EXPECT_NE(written.find(text), written.npos) << written;
    }
}

TEST(RtfNumbers, AreFoundAndReplacedWhereverTheyStand)
{
    constexpr char kBody[] = "\\trowd\\clcbpat1\\clbrdrt\\brdrs\\brdrw10\\brdrcf1\\cellx900\\pard\\intbl\\s1\\cbpat1"
                             "\\brdrb\\brdrs\\brdrw10\\brdrcf1\\plain\\cf1\\cb1\\chcbpat1 a\\cell\\row\\pard";
    S_Sample sample(kBody);
    // The two lists belong together by position: a number found in the first is replaced by the
    // one at the same place in the second.
    C_IntList old, next;
    old.AppendInt32(1);
    next.AppendInt32(2);
    for (const RtfReference kind : {RtfReference::Colours, RtfReference::Styles}) {
        T_PtrArray<C_RtfControl> words;
        T_PtrArray<C_RtfGroup> elements;
        sample.Section().GatherControls(kind, words, elements);
        int32_t count = 0;
        for (C_RtfGroup* group : elements) {
            auto& element = dynamic_cast<C_RtfComplexStruct&>(*group);
            C_IntList found;
            // The numbers are gathered before they are replaced, as afterwards no 1 would be left
            // to count.
            kind == RtfReference::Colours ? element.GatherColors(found) : element.GatherStyles(found);
            count += found.Contains(1);
            kind == RtfReference::Colours ? element.RemapColors(old, next) : element.RemapStyles(old, next);
        }
        EXPECT_GT(count, 0);
    }
    const std::string written = Written(sample.Get<C_RtfRow>(0));
    for (const char* word : {"\\clcbpat2", "\\brdrcf2", "\\s2", "\\cbpat2", "\\cf2", "\\cb2", "\\chcbpat2"})
        EXPECT_NE(written.find(word), written.npos) << word << written;
    // Parts of words are enough here: "pat1" stands for \clcbpat1, \cbpat1 and \chcbpat1, and
    // "cf1" for \cf1 and \brdrcf1.
    for (const char* word : {"pat1", "cf1", "\\s1", "cb1"})
        EXPECT_EQ(written.find(word), written.npos) << word << written;
}

TEST(RtfLists, HaveLevelsWithFontsOfTheirOwn)
{
    S_Sample sample("{\\*\\listtable{\\list{\\listlevel\\f2\\cf1}{\\listlevel\\f1}\\listid5}}"
                    "{\\*\\listoverridetable{\\listoverride\\listid5\\listoverridecount1"
                    "{\\lfolevel\\listoverrideformat{\\listlevel\\f0}}\\ls1}}\\pard\\ls1 a");
    C_IntList fonts;
    const auto Gather = [&](C_RtfListLevel& level) { level.GatherFonts(fonts); };
    sample.Header().lists->ForEachLevel(Gather);
    sample.Header().listOverrides->ForEachLevel(Gather);
    // Both calls add to the same list in the order of the levels: 2 and 1 from the list, then 0
    // from the level that the override brings along.
    EXPECT_EQ(std::vector<int32_t>(fonts.begin(), fonts.end()), (std::vector<int32_t>{2, 1, 0}));
    C_IntList ids;
    sample.Section().CollectListIds(ids);
    // Paragraphs name the override by its \ls number, 1, while the table of lists is searched by
    // \listid, 5.
    EXPECT_TRUE(ids.Contains(1));
    EXPECT_TRUE(sample.Header().lists->FindList(5));
    auto copy = std::make_unique<C_RtfList>();
    copy->id = 5;
    // The table takes over the list. As 5 is in use, the new list gets 6, and callers have to go
    // on with the returned number.
    EXPECT_EQ(sample.Header().lists->AddList(std::move(copy)), 6);
}

TEST(RtfRow, IndentsMoveTheRowOrWhatIsInIt)
{
    S_Sample sample("\\trowd\\trleft0\\cellx2000\\cellx4000\\pard\\intbl a\\cell b\\cell\\row\\pard");
    auto& row = sample.Get<C_RtfRow>(0);
    // The setting belongs to the whole program and decides what SetIndentMm moves. With 1 the row
    // itself moves: its left edge and the right edges of its cells all grow by 567.
    g_ClientSettings.rtfIndentTables = 1;
    row.SetIndentMm(true, 10);
    EXPECT_NE(Written(row).find("\\trowd\\trleft567\n\\cellx2567\n\\cellx4567\n"), std::string::npos) << Written(row);
    g_ClientSettings.rtfIndentTables = 0;
    row.SetIndentMm(true, 20);
    // The row keeps its 567 from the first call, and the paragraphs in the cells get the 1134
    // twips of 20 mm instead.
    EXPECT_NE(Written(row).find("\\trleft567"), std::string::npos);
    EXPECT_EQ(row.GetFirstParagraph()->format.leftIndent, 1134);

    row.SetShading(1);
    const C_IntList old = [] {
        C_IntList list;
        list.AppendInt32(1);
        return list;
    }();
    const C_IntList next = [] {
        C_IntList list;
        list.AppendInt32(2);
        return list;
    }();
    // SetShading gave both cells the colour 1; the change to 2 is asked of the second cell alone
    // and must not reach the first.
    dynamic_cast<C_RtfCell&>(*row.GetChild(1)).RemapColors(old, next);
    EXPECT_NE(Written(row).find("\\clcbpat1\\cellx2567\n\\clcbpat2\\cellx4567"), std::string::npos) << Written(row);
    C_StringU text;
    row.AppendPlainText(text);
    // Each paragraph ends with a line feed and each cell with a tab, so a cell with one paragraph
    // ends with both.
    EXPECT_EQ(text, u"a\n\tb\n\t");
}

} // namespace
} // namespace client
