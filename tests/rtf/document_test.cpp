// Whole documents are read and written without losing text or formats.
#include "rtf/document.h"

#include "rich_text/rtf_reader.h"
#include "rtf/paragraphs.h"
#include "rtf/styles.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// The outermost group is left open, so whoever uses this adds the text and the last brace. The
// number of a list goes by two steps: \ls1 names the override, which names the list with \listid7.
constexpr std::string_view kTables =
    "{\\rtf1\\ansi\\deff0{\\fonttbl{\\f0 Arial;}{\\f1\\froman{\\*\\panose 0202}Times;}}"
    "{\\colortbl;\\red255\\green0\\blue0;\\ctint9\\red0\\green0\\blue255;}"
    "{\\stylesheet{\\s0 Normal;}{\\s1\\qc\\sb240\\b\\fs32 heading 1;}{\\*\\cs2\\b Strong;}}"
    "{\\*\\listtable{\\list\\listtemplateid3{\\listlevel\\levelnfc0{\\leveltext\\'02\\'00.;}{\\levelnumbers\\'01;}\\fi-"
    "360}{\\listname ;}\\listid7}}{\\*\\listoverridetable{\\listoverride\\listid7\\listoverridecount0\\ls1}}";

// Documents as word processors and converters write them.
const struct S_Document
{
    // Shown with each failure, as the checks for all documents stand in one loop.
    const char* name;
    // Some texts need care when they are changed. \bin5 takes the next five bytes, }{\\x, as data,
    // so their braces do not count and the one behind them ends the picture. In the same way \bin3
    // swallows {\b, without which the braces would not match. Negative numbers count from 65536:
    // -10179 and -8704 are D83D and DE00, two halves of one character.
    std::string text;
} kDocuments[] = {
    {"without any tables", "{\\rtf1\\ansi Hello {\\b bold} world\\par second\\par}"},
    {"look before the text", std::string(kTables) + "\\f1\\fs40\\b Big\\par\\pard thin \\emdash dash\\-s}"},
    {"styles and lists", std::string(kTables) +
                             "\\pard\\s1\\qc\\sb240\\b\\fs32 Title\\par\\pard\\plain\\ls1\\fi-360 one"
                             "\\par two\\par\\pard{\\*\\pn\\pnlvlblt\\pnf1{\\pntxtb\\'b7}}old\\par}"},
    {"paragraphs in groups",
     "{\\rtf1\\widowctrl\n{\\pard\\sa180 one {\\i two}\\par}\n{\\pard\\li360 {\\field{\\*\\fldinst "
     "HYPERLINK \"x\"}{\\fldrslt{\\ul\nlink\n}}}\\par}}"},
    {"a row in a group", "{\\rtf1\\pard a\\par{\\trowd\\cellx4320\\cellx8640{{\\pard\\intbl A\\par}\\cell}"
                         "{{\\pard\\intbl B\\par}\\cell}\\intbl\\row}\\pard b\\par}"},
    {"a row described twice", "{\\rtf1\\trowd\\trgaph108\\trbrdrh\\brdrs\\brdrw10\\clbrdrt\\brdrs\\brdrw20\\cellx900\\c"
                              "ellx1800\\pard\\intbl A\\cell "
                              "B\\cell{\\trowd\\trgaph108\\clvmgf\\clpadt50\\clpadfl3\\cellx900\\cellx1900\\row}"
                              "C\\cell D\\cell\\row\\pard end}"},
    {"a row described behind its cells",
     "{\\rtf1\\pard\\intbl A\\cell B\\cell\\trowd\\cellx900\\cellx1800\\row\\pard b\\par}"},
    {"a table within a cell", "{\\rtf1\\trowd\\cellx5000\\cellx9000\\pard\\intbl before\\par\\pard\\intbl\\itap2 "
                              "n1\\nestcell{\\nonesttables\\tab}n2"
                              "\\nestcell{\\*\\nesttableprops\\trowd\\cellx900\\cellx1800\\nestrow}{"
                              "\\nonesttables\\par}\\pard\\intbl after\\cell B"
                              "\\cell\\row\\pard end\\par}"},
    {"two rows in a table within a cell",
     "{\\rtf1\\trowd\\cellx5000\\pard\\intbl\\itap2 a\\nestcell{\\*\\nesttableprops\\trowd\\cellx900\\nestrow}"
     "b\\nestcell{\\*\\nesttableprops\\trowd\\cellx900\\nestrow}\\pard\\intbl c\\cell\\row\\pard end\\par}"},
    {"groups in the text of a list level",
     "{\\rtf1{\\*\\listtable{\\list{\\listlevel\\levelnfc23{\\leveltext{\\uc1 \\'01\\u8226?};}{\\levelnumbers;}"
     "{\\f1 }}\\listid7}}{\\*\\listoverridetable{\\listoverride\\listid7\\ls1}}\\pard\\ls1 a\\par}"},
    {"levels that differ from those of their list",
     "{\\rtf1{\\*\\listtable{\\list{\\listlevel\\levelnfc0{\\leveltext\\'02\\'00.;}{\\levelnumbers\\'01;}}\\listid7}}"
     "{\\*\\listoverridetable{\\listoverride\\listid7\\listoverridecount2{\\lfolevel\\listoverrideformat1{\\listlevel"
     "\\levelnfc4{\\leveltext\\'02\\'00);}{\\levelnumbers\\'01;}}}{\\lfolevel\\listoverridestartat\\levelstartat5}"
     "\\ls1}}\\pard\\ls1 a\\par}"},
    {"a box that describes pages", "{\\rtf1\\sectd\\titlepg\\pgwsxn9000{\\headerf\\pard Acme\\par}\\pard"
                                   "{\\shp{\\*\\shpinst\\shpright900\\shpbottom900{\\sp{\\sn shapeType}{\\sv 202}}"
                                   "{\\shptxt\\pard one\\par\\sect\\sectd\\pgwsxn500\\pard two\\par}}}text\\par}"},
    {"words that end only what they name",
     "{\\rtf1\\pard\\super a\\sub0 b\\super0 c\\sub d\\super0 e\\nosupersub f\\par}"},
    {"an accent in front", "{\\rtf1\\ansi\\'c8 la fin\\par}"},
    {"an accent behind a group", "{\\rtf1{\\fonttbl{\\f0 Arial;}}\\'c8 la fin\\par}"},
    {"an accent in a paragraph of its own", "{\\rtf1\\pard\\plain \\'c8\\par}"},
    {"sections",
     "{\\rtf1\\paperw12240\\paperh15840{\\header top}\\pard\\qc one\\sect\\sectd\\pghsxn9000\\pgbrdrt\\brdrs"
     "{\\footerf\\pard foot\\par}\\pard two\\par\\sect three}"},
    {"directions and scripts",
     "{\\rtf1\\pard\\plain\\rtlch\\fcs1\\af1\\ltrch\\fcs0\\hich\\af2\\loch\\f3 left {\\ltrch\\fcs0 \\rtlch\\fcs1\\af4 "
     "right}{\\uc0\\u55357\\uc1 \\u56832?}{\\uc2\\u26085\\'93\\'fa!}\\par}"},
    {"characters with negative numbers", "{\\rtf1\\pard\\plain a\\u-10179?\\u-8704?b\\u-4064?c\\par}"},
    {"a font that another one may replace", "{\\rtf1{\\fonttbl{\\f0 Carlito{\\*\\falt Calibri};}}\\pard\\f0 a\\par}"},
    {"placeholders", "{\\rtf1 Dear {\\protect a \\{Name\\} b \\'7bCity\\'7d} \\ul u\\ulnone n\\ulwave w\\ul u\\par}"},
    {"links over paragraphs",
     "{\\rtf1\\pard a {\\field{\\*\\fldinst TOC}{\\fldrslt\\pard\\li1 b\\par\\pard\\li2 c\\par}}d\\par}"},
    {"pictures, notes and marks",
     "{\\rtf1 a{\\pict\\pngblip\\bin5 }{\\\\x}{\\footnote\\pard note}{\\*\\bkmkstart m}b{\\*\\bkmkend m}\\par"
     "\\pard\\box\\brdrs\\brdrw10\\tqr\\tldot\\tx900 c\\page d{\\shp{\\*\\shpinst\\shpleft5{\\sp{\\sn k}{\\sv "
     "1}}{\\shptxt "
     "\\pard box\\par}}}\\par}"},
    {"bytes of nothing", "{\\rtf1\\pard a\\bin3 {\\b b{\\field\\fldinst c}\\par}"},
    {"what rows, cells and borders say", "{\\rtf1{\\colortbl;\\red9\\green9\\blue9;}"
                                         "\\trowd\\trkeep\\trhdr\\trrh300\\clcbpat1\\clvertalb\\clpadt50\\clpadfl3"
                                         "\\clbrdrt\\brdrs\\brdrw20\\brdrcf1\\cellx900\\clvertalc\\"
                                         "cellx1800\\pard\\intbl A\\cell B\\cell"
                                         "\\row\\pard\\cbpat1\\brdrb\\brdrdb\\brdrw15\\brdrcf1\\tb300\\tx900 c\\par}"},
    {"pages on their side in two columns",
     "{\\rtf1\\paperw16838\\paperh11906\\landscape\\sectd\\lndscpsxn\\pgwsxn16838\\pghsxn11906\\cols2\\colsx500"
     "\\pgnstarts4\\pgnrestart\\titlepg one\\par}"},
    {"a style with a colour behind it",
     "{\\rtf1{\\colortbl;\\red9\\green9\\blue9;}{\\stylesheet{\\s0 Normal;}{\\s1\\cbpat1"
     "\\li300 Box;}}\\pard\\s1\\cbpat1\\li300 x\\par}"},
    {"other alphabets",
     "{\\rtf1{\\fonttbl{\\f0\\fcharset204 Arial;}}\\pard\\f0 \\'cf\\'f0{\\protect \\'cf\\{\\'cf\\}}\\par}"},
};

// Reads a text and writes it at once, without any change between. The text must be read without a
// message. The result is copied, because the string that Write returns does not outlive the
// statement.
std::string Normalise(std::string_view text)
{
    C_RtfDocument document;
    C_MultiString message;
    EXPECT_TRUE(document.Parse(C_StringA(text), message));
    EXPECT_TRUE(message.IsEmpty()) << message.GetU().ToStringA().GetText();
    return std::string(document.Write().GetView());
}

TEST(RtfDocument, ANewParagraphHasStyleZero)
{
    C_RtfDocument document;
    C_MultiString message;
    // ASSERT, because the next line uses the header and makes no sense without it.
    ASSERT_TRUE(document.Parse(C_StringA("{\\rtf1{\\stylesheet{\\s0\\b Normal;}}\\pard x\\par}"), message));
    // The bold comes from style 0 in the table that is passed; the new paragraph does not belong
    // to the document and has no text of its own.
    EXPECT_TRUE(C_RtfParagraph(true, document.GetHeader()->styles.get()).look.main.bold);
}

TEST(RtfDocument, LooksTheSameAfterItWasWritten)
{
    for (const auto& [name, text] : kDocuments) {
        SCOPED_TRACE(name);
        const std::string written = Normalise(text);
        // The first pass may order and complete the words as it likes, but its result has to be a
        // fixed point: a second pass must change nothing. This alone would not show text lost in
        // the first pass, so the source and the result are compared below.
        EXPECT_EQ(Normalise(written), written);

        C_TextDocument before, after;
        // Both texts go through ReadRtf, which fills a C_TextDocument, and the two documents are
        // compared rather than the words. So the written text may differ from the source as long
        // as it means the same.
        EXPECT_TRUE(ReadRtf(text, before) && ReadRtf(written, after));
        EXPECT_EQ(after.styles.size(), before.styles.size());
        EXPECT_EQ(after.lists.size(), before.lists.size());
        EXPECT_EQ(after.otherFaces, before.otherFaces);
        for (const auto& [number, style] : before.styles)
            EXPECT_TRUE(after.styles[number].paragraph.shading == style.paragraph.shading) << number;
        // The properties of pages are compared for the last section alone.
        EXPECT_EQ(after.lastSection->landscape, before.lastSection->landscape);
        EXPECT_EQ(after.lastSection->columns, before.lastSection->columns);
        EXPECT_EQ(after.lastSection->firstPageNumber, before.lastSection->firstPageNumber);
        EXPECT_EQ(after.lastSection->hasTitlePage, before.lastSection->hasTitlePage);
        for (size_t kind = 0; kind < std::size(before.lastSection->headers); ++kind)
            EXPECT_EQ(!after.lastSection->headers[kind], !before.lastSection->headers[kind]) << kind;
        // ASSERT, as the loop uses the same index for both documents and would run past the end of
        // the shorter one.
        ASSERT_EQ(after.GetParagraphs().size(), before.GetParagraphs().size()) << written;
        for (size_t index = 0; index < before.GetParagraphs().size(); ++index) {
            const S_Paragraph& was = before.GetParagraph(index);
            const S_Paragraph& is = after.GetParagraph(index);
            EXPECT_EQ(is.text, was.text) << written;
            EXPECT_EQ(is.end, was.end);
            EXPECT_EQ(is.depth, was.depth);
            EXPECT_EQ(is.marks.size(), was.marks.size());
            // A copy, because one property has to be made equal before the rest is compared. The
            // writer puts \nowidctlpar into paragraphs that say nothing about it, as the expected
            // texts of the next test show.
            S_ParagraphFormat format = *is.format;
            format.widowControl = was.format->widowControl; // readers have different defaults for this property
            EXPECT_TRUE(format == *was.format) << index << written;
            // Paragraphs outside of tables have no row, so there is nothing to compare for them;
            // the depth was checked above.
            EXPECT_TRUE(!was.row || *is.row == *was.row) << index << written;
            // This has to hold before the runs are compared by index, for the same reason as with
            // the paragraphs.
            ASSERT_EQ(is.runs.size(), was.runs.size()) << index << written;
            for (size_t run = 0; run < was.runs.size(); ++run) {
                const S_CharacterFormat& look = *was.runs[run].format;
                // The look of runs with an object or a field is left out. That they are there at
                // all is still checked by the number of runs and the text.
                if (!look.object && !look.field) {
                    EXPECT_TRUE(*is.runs[run].format == look) << index << " " << run << written;
                }
            }
        }
    }
}

TEST(RtfDocument, WritesItsPartsInAFixedOrder)
{
    // These words are written even for a source that says nothing about margins, as the first case
    // shows.
    constexpr std::string_view kMargins =
        "\n\\margl1417\\margr1417\\margt1417\\margb1134\\headery720\\footery720\\deftab720";
    // Comes as soon as there is a paragraph or a row. The empty document of the first case has
    // none and gets no \sectd.
    constexpr std::string_view kSection =
        "\n\\sectd\\pgwsxn11905\\pghsxn16837\\marglsxn1417\\margrsxn1417\\margtsxn1417\\margbsxn1134"
        "\\headery720\\footery720\\sbkpage\n";
    const struct
    {
        const char* source;
        // In the second case the source has its colours in front of the fonts, and they change
        // places. In the third the text x stands before \trowd without an end of its paragraph, so
        // it moves into the cell, \b0 is dropped because nothing was bold, and an empty paragraph
        // is added behind the row.
        std::string written;
    } cases[] = {
        {"{\\rtf1}", "{\\rtf1" + std::string(kMargins) + "}"},
        {"{\\rtf1{\\colortbl;\\red1\\green2\\blue3;}{\\fonttbl{\\f3\\froman Times;}}\\viewkind4\\pard x}",
         "{\\rtf1\n{\\fonttbl\n{\\f3\\froman Times;}}\n{\\colortbl;\\red1\\green2\\blue3;}" + std::string(kMargins) +
             "\\viewkind4" + std::string(kSection) + "\\pard\\nowidctlpar\\plain x\\plain}"},
        {"{\\rtf1\\pard\\b0\\i x\\trowd\\cellx9\\intbl\\cell\\row}",
         "{\\rtf1" + std::string(kMargins) + std::string(kSection) +
             "\\trowd\n\\cellx9\n\\pard\\intbl\\nowidctlpar\\plain\\i x\\plain\\i\\intbl\\cell\n\\row\n\\pard\\par\n}"},
    };
    for (const auto& [source, written] : cases)
        EXPECT_EQ(Normalise(source), written) << source;
}

TEST(RtfDocument, MarginsWithoutAUnitDoNotCount)
{
    // The top margin of 50 comes with the unit 0 in \clpadfl and is dropped when the row is
    // written. The right margin of 60 has the unit 3 in \clpadfr, so both of its words stay.
    const std::string row =
        Normalise("{\\rtf1\\trowd\\clpadt50\\clpadfl0\\clpadr60\\clpadfr3\\cellx900\\pard\\intbl a\\cell\\row}");
    EXPECT_EQ(row.find("clpadt"), row.npos) << row;
    EXPECT_NE(row.find("\\clpadr60\\clpadfr3"), row.npos) << row;
}

TEST(RtfDocument, KeepsDamagedFilesAsTheyAre)
{
    const struct
    {
        // The damage ranges from a space in front of the first brace to texts that stop within a
        // group, a name or an escape. \bin99999999 asks for far more bytes than there are and has
        // to end in a message, not in reading on. The 100,000 open braces have to meet the limit
        // on depth.
        std::string text;
        const char16_t* message;
    } cases[] = {
        {" {\\rtf1}", u"Invalid RTF string: The first character has to be '{'"},
        {"{\\rtf1 text", u"Invalid RTF string: Expected '}'"},
        {"{\\rtf1\\pard a\\par", u"Invalid RTF string"},
        {"{\\rtf1\\pard a{\\b b\\", u"Unexpected end of RTF string"},
        {"{\\rtf1{\\fonttbl x}}", u"Invalid character inside font table"},
        {"{\\rtf1{\\fonttbl{\\f0 Arial", u"Invalid RTF string: Expected '}'"},
        {"{\\rtf1{\\colortbl;x}}", u"Invalid character inside color table"},
        {"{\\rtf1{\\stylesheet{\\s1 name", u"Invalid RTF string inside style: Expected '}'"},
        {"{\\rtf1{\\*\\listtable{\\list{\\listlevel x}}}}", u"list level definition must not contain text"},
        {"{\\rtf1{\\*\\listtable{\\list{\\listlevel{\\leveltext a\\", u"Invalid RTF string inside style: Expected '}'"},
        {"{\\rtf1{\\pict\\bin99999999 }}", u"Invalid RTF string: Expected '}'"},
        {"{\\rtf1" + std::string(100'000, '{'), u"Invalid RTF string: too many groups within each other"},
    };
    for (const auto& [text, expected] : cases) {
        C_RtfDocument document;
        C_MultiString message;
        // The result is not checked, since what counts here is the message: it has to be exactly
        // the expected one.
        document.Parse(C_StringA(std::string_view(text)), message);
        // The text is cut to 50 characters, or a failure in the last case would print 100,000
        // braces.
        EXPECT_EQ(message.GetU().ToStringA(), C_StringU(expected).ToStringA()) << text.substr(0, 50);
        // A text that cannot be read comes back unchanged, so a damaged file loses nothing when it
        // passes through here.
        EXPECT_EQ(NormaliseRtf(C_StringA(std::string_view(text))).GetView(), text);
        // There is no expected text for a document that was read halfway; writing it merely has to
        // come to an end.
        document.Write(); // without any change
    }
}

// These files are built to take too much time or memory.
TEST(RtfDocument, StaysQuickWithHostileFiles)
{
    const struct
    {
        // The head comes once and the other part is repeated until the text has 50,000 characters,
        // so anything that grows with the square of the repetitions becomes visible.
        std::string head, repeated;
    } cases[] = {
        {"\\pard", "\\b x\\b0 "},
        {"\\pard", "\\tx9\\par "},
        {"\\trowd\\cellx9\\cellx9", "\\cell\\row "},
        {"\\trowd", "\\cellx9"},
        {"\\pard\\intbl\\itap2", "\\nestcell\\nestrow "},
        {"\\pard\\intbl", "a\\par\\itap2\\nestcell"},
        {"\\pard", "\\cell "},
        {"\\trowd\\cellx9", "\\trowd\\cellx9 a"},
        {"\\pard", "{\\*\\pn\\pnf1}{}"},
    };
    for (const auto& [head, repeated] : cases) {
        std::string text = "{\\rtf1" + head;
        while (text.size() < 50'000)
            text += repeated;
        // The limit grows with the size of the source, here to about 10 million characters. If
        // every paragraph of the case with \tx9 kept all the stops before it, some 5,500
        // paragraphs would write about 15 million stops of four characters, 60 million in all.
        // Time is not measured; it shows in how long the test runs.
        EXPECT_LT(Normalise(text + "}").size(), 200 * text.size()) << repeated;
    }
    std::string words = "{\\rtf1\\pard"; // each word has another name
    // Three letters give 26 * 26 * 26 = 17,576 names, so 17,000 are all different. The last
    // number, 16,999, divided by 676 is 25, which is still the letter z.
    for (int number = 0; number < 17'000; ++number)
        words += "\\z" + std::string{char('a' + number % 26), char('a' + number / 26 % 26), char('a' + number / 676)};
    // The words above take 85,000 characters. If each of these 3,000 texts carried them along, 255
    // million characters would be written, while the limit is about 20 million.
    for (int number = 0; number < 3'000; ++number)
        words += " x\\b ";
    EXPECT_LT(Normalise(words + "}").size(), 200 * words.size());
}

} // namespace
} // namespace client
