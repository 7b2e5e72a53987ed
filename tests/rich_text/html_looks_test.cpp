// Tables, lists, pages and texts look as a page of the web says.
#include "rich_text/engine.h"
#include "rich_text/html_writer.h"
#include "rich_text/lists.h"
#include "texts.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace client {
namespace {

// The caption is a paragraph in front of the cells: "Our prices" fills 0 to 10, and the cell's "1"
// is at 11. After a change in the cell, and then in the caption, the page must still have the
// caption inside its table.
TEST(Html, TablesHaveCaptions)
{
    constexpr char kPage[] = "<html><head></head><body><table border=\"1\"><caption>Our <b>prices</b></caption>"
                             "<tbody><tr><td>1</td></tr></tbody></table></body></html>";
    C_RichTextEngine engine;
    engine.SetHtmlText(kPage);
    EXPECT_EQ(engine.GetText({0, 12}), u"Our prices\n1");
    // The whole caption stands in one line, although the single cell below it needs far less
    // width.
    EXPECT_EQ(engine.GetLayout().GetLine(0).second, 10) << "wider than its table";
    engine.SetCaret(12);
    engine.InsertText(u"2");
    EXPECT_NE(WriteHtml(engine.GetDocument()).find("<table border=\"1\"><caption>Our <b>prices</b></caption>"),
              std::string::npos);
    // Place 10 is the end of the bold word, so the "!" takes over its look and must be written
    // inside the b element.
    engine.SetCaret(10);
    engine.InsertText(u"!");
    const std::string page = WriteHtml(engine.GetDocument());
    EXPECT_NE(page.find("<table border=\"1\"><caption>Our <b>prices!</b></caption>"), std::string::npos) << page;
}

// The hundred rows are there to fill more than one page. The second page must name one row to
// repeat, the one from thead. The missing end tags are left to the reader.
TEST(Html, HeadsOfTablesAreRepeatedOnEveryPage)
{
    std::string html = "<table><thead><tr><th>head</thead>";
    for (int row = 0; row < 100; ++row)
        html += "<tr><td>row";
    C_RichTextEngine engine;
    engine.SetHtmlText(html + "</table>");
    const std::vector<S_Page>& pages = engine.GetLayout().GetPages();
    // Without a second page, the access to pages[1] below would be out of range, so the test stops
    // here.
    ASSERT_GT(pages.size(), 1u);
    EXPECT_EQ(pages[1].repeatedRows.size(), 1u);
}

// A break may come from an attribute, a style sheet or a rule for print, and it ends up as
// pageBreakBefore of the paragraph that follows. With "a", "b" and "c" at 0, 2 and 4, the second
// case has three pages: the empty div adds none. A break with nothing behind it makes no page
// either.
TEST(Html, NewPagesBeginWhereThePageSays)
{
    const struct
    {
        const char* html;
        std::vector<TextPlace> pages; // where they begin
    } cases[] = {
        {"<p>a<p style='page-break-before:always'>b<p>c", {0, 2}},
        {"<style>div {break-after:page}</style><div><p>a</p></div><div>b</div><div></div>c", {0, 2, 4}},
        {"<p>a<table style='page-break-before:always'><tr><td>b</table><p>c", {0, 2}},
        {"<style>@media print {.n {page-break-before:always;color:red}}</style><p>a<p class=n>b", {0, 2}},
        {"<div style='page-break-after:always'><table><tr><td>a</table></div>", {0}},
        {"<p>a<p>b<br style='page-break-before:always'></p>", {0}}, // "b" stays
        {"<p>a</p><br style='page-break-after:always'><p>b</p>", {0, 2}},
    };
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        engine.SetHtmlText(c.html);
        // A page that nobody has changed is written exactly as it was read, with its style sheets
        // and missing end tags.
        EXPECT_EQ(WriteHtml(engine.GetDocument()), c.html);
        EXPECT_EQ(engine.GetLayout().GetPages().size(), c.pages.size()) << c.html;
        // The first page needs no break, so its paragraph must not have the flag, while the
        // beginnings of the later pages must have it.
        for (const TextPlace place : c.pages)
            EXPECT_EQ(
                engine.GetDocument().GetParagraph(engine.GetDocument().FindParagraph(place)).format->pageBreakBefore,
                place > 0)
                << c.html << place;
    }
    // The next paragraph that the user writes stays on the page.
    C_RichTextEngine engine;
    engine.SetHtmlText("<p>a</p><p style='page-break-before:always'>b</p>");
    // Place 3 is behind "b", whose paragraph begins a page. If the new paragraph inherited the
    // break, "c" would stand on a third page. The second count shows that the written page does
    // not bring the break back.
    engine.SetCaret(3);
    engine.TypeParagraph();
    engine.Type(u"c");
    EXPECT_EQ(engine.GetLayout().GetPages().size(), 2u);
    engine.SetHtmlText(WriteHtml(engine.GetDocument()));
    EXPECT_EQ(engine.GetLayout().GetPages().size(), 2u);
}

// The expected text has the number or bullet of each paragraph, followed by a bar; a bare bar is a
// paragraph without one. In the first case the inner lists count for themselves, so "d" and "e"
// both get 1., while "f" goes on with 2. and "g" has none. A list item without a text of its own
// still takes a number: the second case begins with 1. and a bullet.
TEST(Html, ListsStandInListsAndGoOnBehindTexts)
{
    const struct
    {
        const char* html;
        const char16_t* numbers;
    } cases[] = {
        {"<ol><li>a</li>\n<ul><li>b</li><li>c</li></ul><ol><li>d</li></ol><ol><li>e</li></ol><li>f</li></ol>g",
         u"1.|\u2022|\u2022|1.|1.|2.||"},
        {"<ol><li><ul><li>a</li></ul></li><li>b</li></ol>", u"1.|\u2022|2.|"},
        {"<ul><li><ol><li>a</li><li>b</li></ol></li><li>c</li></ul>", u"\u2022|1.|2.|\u2022|"},
        {"<ul><ol><li>a</li></ol><ul><li>b</li></ul><li>c</li></ul>", u"1.|\u2022|\u2022|"},
        {"<ol><ul><li>a</li></ul><ol><li>b</li></ol><li>c</li><li>d</li></ol>", u"\u2022|1.|1.|2.|"},
        {"<ol><li><p>a</p><p>b</p></li><li>c</li></ol>", u"1.||2.|"},
        {"<ol><li>a<table><tr><td>b</td></tr></table></li><li>c</li></ol>", u"1.|||2.|"},
        {"<ol><li>a<ul><li><ol><li>b</li></ol></li></ul></li><li>c</li></ol>", u"1.|\u2022|1.|2.|"},
    };
    for (const auto& c : cases) {
        C_TextDocument document = ReadPage(c.html);
        for (const char* state : {"read", "written and read again"}) {
            // The counter carries its numbers from one paragraph to the next, so each pass needs a
            // new one that sees the paragraphs in their order.
            C_ListCounter counter(document);
            std::u16string numbers;
            for (const ParagraphPtr& paragraph : document.GetParagraphs())
                numbers += counter.Next(*paragraph->format) + u'|';
            EXPECT_EQ(numbers, c.numbers) << state << " " << c.html << "\n" << WriteAnew(document);
            // The second pass checks what WriteAnew made of the document, so numbering must
            // survive both the writing and the reading.
            document = ReadPage(WriteAnew(document));
        }
    }
}

// A numbered paragraph becomes a list item, and a heading in it stands inside the li. Without
// indents the item gets a margin of -18pt. With \fi-360 the number already hangs 360 twips, or 18
// points, in front of the text, so the li has no margin. The first case has an empty number text
// and is written as a heading without a list item.
TEST(Html, NumbersOfLettersHaveRoomBesideTheirTexts)
{
    const struct
    {
        std::string numbers, item;
        const char* html;
    } cases[] = {
        {"255{\\leveltext\\'00;}", "\\outlinelevel0", "\n<h1 style=\"margin-top:0pt;margin-bottom:0pt\">"},
        {"0{\\leveltext\\'02\\'00.;}", "", "<li style=\"margin-left:-18pt\">a"},
        {"0{\\leveltext\\'02\\'00.;}", "\\outlinelevel0",
         "<li style=\"margin-left:-18pt\"><h1 style=\"margin-top:0pt;margin-bottom:0pt\">"},
        {"0{\\leveltext\\'02\\'00.;}", "\\outlinelevel0\\li720\\fi-360",
         "<li><h1 style=\"margin-top:0pt;margin-bottom:0pt\">"},
    };
    for (const auto& c : cases) {
        // The paragraph reaches its number in two steps: \ls1 names the entry in the override
        // table, and that names the list by \listid1.
        const std::string page = WriteHtml(ReadLetter("{\\rtf1{\\*\\listtable{\\list{\\listlevel\\levelnfc" +
                                                      c.numbers + "}\\listid1}}{\\*\\listoverridetable" +
                                                      "{\\listoverride\\listid1\\ls1}}\\ls1" + c.item + " a\\par}"));
        EXPECT_NE(page.find(c.html), std::string::npos) << page;
    }
}

// Alignment follows the direction unless the page sets it: "a" inherits rtl from its div and
// stands on the right, "b" runs the same way but keeps its align=left, and "c" turns back to ltr
// and the left. The direction may also come from a style or from the table.
TEST(Html, TextRunsToTheLeftWhereThePageSaysSo)
{
    const C_TextDocument page = ReadPage("<div dir=rtl><p>a</p><p align=left>b</p><p dir=ltr>c</p></div><p "
                                         "style='direction:rtl'>d</p><table dir=rtl><tr><td>e</table>");
    const std::pair<bool, TextAlignment> looks[] = {{true, TextAlignment::Right},
                                                    {true, TextAlignment::Left},
                                                    {false, TextAlignment::Left},
                                                    {true, TextAlignment::Right},
                                                    {true, TextAlignment::Right}};
    for (size_t index = 0; index < std::size(looks); ++index) {
        const S_ParagraphFormat& format = *page.GetParagraph(index).format;
        EXPECT_EQ(std::pair(format.rightToLeft, format.alignment), looks[index]) << index;
    }
}

// With true as its second argument, WriteHtml gives the page a white background and drops the
// page's own colour and picture, whether they came from attributes or from a style. Pages without
// a body tag must get the white, too.
TEST(Html, TheServerCanMakeThePageWhite)
{
    for (const char* page : {"", "<p>a", "<body bgcolor=red background=a.png><p>a", "<body style='background:red'>a"}) {
        C_RichTextEngine engine;
        engine.SetHtmlText(page);
        engine.Type(u"x");
        const std::string white = WriteHtml(engine.GetDocument(), true);
        EXPECT_NE(white.find(" bgcolor=\"#ffffff\""), std::string::npos) << white;
        EXPECT_EQ(white.find("red"), std::string::npos) << white;
        EXPECT_EQ(white.find("a.png"), std::string::npos) << white;
    }
}

// The usual order of CSS decides. For "a", p.MsoNormal outranks .Big, which gives 11pt and red,
// and #one adds bold. For "f", .k p outranks div p, and it is not bold because its parent is a
// section, not a div. The rule for print must not colour "c".
TEST(Html, TextsLookAsThePageSaysOfTheirKind)
{
    const C_TextDocument document =
        ReadPage("<head><style><!-- /* Fonts */ p.MsoNormal, li { font-size:11.0pt; color: #ff0000 } .Big { font-size: "
                 "20pt; color: blue }"
                 "@media print { p { color: blue } } #one { font-weight:bold } .White { color:#fff!important } div p { "
                 "color: green } div > p { font-weight:bold } .k p { color:#010203 } --></style></head>"
                 "<body><p class='MsoNormal Big' id=one>a</p><p class=MsoNormal style='color:black'>b</p><p>c</p><p "
                 "class=White>d</p><div><p>e</p></div><div class=k><section><p>f</p></section></div></body>");
    // Sizes are in twentieths of a point, so 11pt is 220. A COLORREF holds red in its lowest byte,
    // so #010203 reads 0x030201.
    const struct
    {
        int32_t size;
        COLORREF colour;
        uint32_t style;
    } looks[] = {{220, 0x0000FF, kBold}, {220, 0, 0},       {240, kAutomaticColour, 0}, {240, 0xFFFFFF, 0},
                 {240, 0x008000, kBold}, {240, 0x030201, 0}};
    for (size_t index = 0; index < std::size(looks); ++index) {
        const S_CharacterFormat& format = *document.GetParagraph(index).GetFormat(0);
        EXPECT_EQ(format.size, looks[index].size) << index;
        EXPECT_EQ(format.colour, looks[index].colour) << index;
        EXPECT_EQ(format.style, looks[index].style) << index;
    }
}

// Text outside a p element gets no space above it. The comment and the meta tag contain a ">" that
// must not end them early, and a title must not count as the first paragraph.
TEST(Html, OnlyParagraphsHaveSpaceAroundThem)
{
    const struct
    {
        const char* html;
        bool hasSpace;
    } cases[] = {
        {"<p>a</p>", true},
        {"a", false},
        {"<!-- > -->a <b>b</b>", false},
        {"<title>T</title><meta name=x content='>'>a", false},
        {"<html>a</html>", false},
        {"<title>T</title><p>a</p>", true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ReadPage(c.html).GetParagraph(0).format->before > 0, c.hasSpace) << c.html;
}

// These are the ways in which mail programs write borders.
TEST(Html, LinesAroundTextAndTables)
{
    const C_TextDocument filled = ReadPage("<body style='background:red'><table style='background:white'><tr "
                                           "style='background:red'><td>a<td style='background:blue'>b</table>");
    const C_TextDocument centred =
        ReadPage("<table align=center><tr><td align=center><table><tr><td>a</table></table>");
    EXPECT_EQ(centred.GetParagraph(1).row->alignment, TextAlignment::Centre);
    // The red of the body is not handed to the characters, whose background stays automatic.
    EXPECT_EQ(filled.GetFormat(0)->background, kAutomaticColour);
    // A row has a paragraph of its own behind its cells: "a" is 0, "b" is 1 and the row is 2. The
    // first cell shows the red of its row, not the white of the table, and the second its own
    // blue.
    EXPECT_EQ(filled.GetParagraph(2).row->cells[0].shading.fill, 0x0000FFu);
    EXPECT_EQ(filled.GetParagraph(2).row->cells[1].shading.fill, 0xFF0000u);
    const C_TextDocument page = ReadPage(
        "<p style='border-left:1px solid rgb(204, 204, 204)'>a</p>"
        "<p style='border-width:medium medium 2px;border-style:none none solid;border-color:#010203'>b</p>"
        "<p style='border-style:solid;border-width:0 0 0 1px'>c</p>"
        "<table style='border:1px dotted red'><tr><td>d</td><td>e</td></tr><tr><td>f</td><td>g</td></tr></table>");
    const S_Borders quote = page.GetParagraph(0).format->borders;
    // One pixel is 15 twips. The distance is taken from the result itself, so it is not checked
    // here.
    EXPECT_EQ(quote.left, (S_Border{BorderStyle::Single, 15, quote.left.distance, 0xCCCCCC}));
    const S_Borders under = page.GetParagraph(1).format->borders;
    // Three values stand for top, both sides and bottom. Only the bottom is solid, so its 2px give
    // 30, and the medium widths of the other sides draw nothing.
    EXPECT_EQ(under.bottom, (S_Border{BorderStyle::Single, 30, under.bottom.distance, 0x030201}));
    EXPECT_FALSE(under.top || under.left || under.right);
    const S_Borders beside = page.GetParagraph(2).format->borders;
    EXPECT_TRUE(beside.left && !beside.top && !beside.right && !beside.bottom);
    for (const char* none : {"border:0 solid red", "border:solid 0 red", "border-width:0;border-style:solid"})
        EXPECT_FALSE(ReadPage("<p style='" + std::string(none) + "'>a").GetParagraph(0).format->borders) << none;
    // The border of a table goes to the outer edges of its outer cells. Counting the rows' own
    // paragraphs, the first row is 5 and the last is 8, so cell "d" has left and top, and "g"
    // right and bottom.
    const S_Borders first = page.GetParagraph(5).row->cells[0].borders;
    EXPECT_TRUE(first.left && first.top && !first.right && !first.bottom);
    const S_Borders last = page.GetParagraph(8).row->cells[1].borders;
    EXPECT_TRUE(!last.left && !last.top && last.right && last.bottom);
}

// The edges add up from the left: widths of 200 and the remaining 400 give 200 and 600. A
// percentage refers to the table, so 25% of 400 is 100, and columns without a width share what is
// left.
TEST(Html, ColumnsAreAsWideAsThePageSays)
{
    const struct
    {
        const char* html;
        std::vector<int32_t> edges; // the positions of the column edges, in pixels
    } cases[] = {
        {"<table width=600><tr><td width=200>a<td>b</table>", {200, 600}},
        {"<table width=400><tr><td width='25%'>a<td>b</table>", {100, 400}},
        {"<table width=400><tr><td>a<td>b</table>", {200, 400}},
        {"<style>.all {width:600px} td.first {width:200px}</style><table class=all><tr><td class=first>a<td>b</table>",
         {200, 600}},
        {"<table width=300><col width=50><tr><td>a<td>b<tr><td colspan=2>c</table>", {50, 300}},
    };
    for (const auto& c : cases) {
        const C_TextDocument document = ReadPage(c.html);
        // The first paragraph with a row describes the first row. In the last case this matters,
        // as the second row has a single cell across both columns.
        const auto row =
            std::ranges::find_if(document.GetParagraphs(), [](const auto& paragraph) { return !!paragraph->row; });
        ASSERT_NE(row, document.GetParagraphs().end()) << c.html;
        std::vector<int32_t> edges;
        for (const S_CellFormat& cell : (*row)->row->cells)
            edges.push_back(cell.right / 15);
        EXPECT_EQ(edges, c.edges) << c.html;
    }
}

// A column without a width must be wide enough for its text in the font and size that apply there,
// also when these come from a div around the table or from a style sheet. In a table of fixed
// width, the nowrap cell must keep its text in one line at the cost of its neighbour.
TEST(Html, ColumnsWithoutAWidthHaveRoomForTheirTexts)
{
    for (const char* html :
         {"<table><tr><td><a href=x style='font:16px Arial'>Zum Shop</a></table>", "<table><tr><th>MwSt. Summe</table>",
          "<div style='font-size:20pt'><table><tr><td>eine Million Euro</table></div>",
          "<table width=180><tr><td nowrap>1.234,50 EUR<td>ein langer Text</table>",
          "<table width=180><tr><td style='white-space:nowrap'>1.234,50 EUR<td>ein langer Text</table>",
          "<style>td {font-size:20pt}</style><table><tr><td>eine Million Euro</table>"}) {
        C_RichTextEngine engine;
        engine.SetHtmlText(html);
        engine.SetCaret(0);
        // LineEnd stops at the end of the seen line. The caret reaches the full length of the text
        // only if the cell has not broken it.
        engine.Move(CaretMove::LineEnd, false);
        EXPECT_EQ(engine.GetCaret(), std::ssize(engine.GetDocument().GetParagraph(0).text)) << html;
    }
}

} // namespace
} // namespace client
