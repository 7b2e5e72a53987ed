// Reads mails and pages as browsers write them, and writes them again.
#include "rich_text/engine.h"
#include "rich_text/html_reader.h"
#include "rich_text/html_writer.h"
#include "rich_text/rtf_reader.h"
#include "texts.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Reads pages, fragments and pasted parts and compares the text, the formats and the bytes that
// come out again. Two ways of writing are put to use: WriteAnew gives a page in a normal form,
// which must not change when it is read and written once more, while WriteHtml keeps the source of
// what was not edited and states anew the elements that an edit touched. Tests with edits load a
// page by SetHtmlText, set a caret or a selection, change the text through C_RichTextEngine and
// hand the engine's document to WriteHtml.
TEST(Html, ReadsWhatOthersSend)
{
    struct
    {
        // Bytes rather than characters, as the set is found from the page itself: a lone \xF6 is
        // read as one letter of a single-byte set, while \xC3\xB6 is read as UTF-8, and both give
        // U+00F6.
        const char* html;
        const char16_t* text;
    } cases[] = {
        {"", u"\n"},
        {"just text", u"just text\n"},
        {"<p>one<p>two", u"one\ntwo\n"},
        {"<P>  a <b> bold </b>\n word </P>", u"a bold word\n"},
        {"a&nbsp;&euro;&#8364;&lt;b&gt;", u"a\u00A0\u20AC\u20AC<b>\n"},
        {"Gr\xF6\xDF"
         "e",
         u"Gr\u00F6\u00DFe\n"},
        {"Gr\xC3\xB6\xC3\x9F"
         "e",
         u"Gr\u00F6\u00DFe\n"},
        {"a<br>b<br></p>", u"a\u000Bb\n"},
        {"<script>alert('x')</script><style>p{}</style>x", u"x\n"},
        {"<pre>a\r\n  b</pre>", u"a\u000B  b\n"},
        {"<ul><li><p>a</p><p>b</p></li></ul>", u"a\nb\n"},
        {"<ul><li>a<li>b<ul><li>c</ul></ul>d", u"a\nb\nc\nd\n"},
        {"<table><td>a<td>b<tr><td>c<td>d</table>", u"a\tb\nc\td\n\n"},
        {"<table><tr><td>a<td>b<tr><td colspan=2>c</table>d", u"a\tb\nc\nd\n"},
        {"<table><tr><td rowspan=2>a</td><td>b</td></tr><tr><td>c</td></tr></table>", u"a\tb\n\tc\n\n"},
        {"<style>p {}</style><button-row>a</button-row>", u"a\n"},
        {"<meta charset=utf-8><title>T</title><section><h1>a</h1><footer>b</footer></section>", u"a\nb\n"},
        {"<table><form><tr><td>a<td>b</form></table>", u"a\tb\n\n"},
        {"a<!b>c", u"ac\n"},
        {"<pre>see <1-4: below></pre>", u"see <1-4: below>\n"},
        {"<div><div><b>unclosed <i>tags</div>x", u"unclosed tags\nx\n"},
        {"&check;&sup1;&NotEqualTilde;&Aopf;&unknown;&amp;check;",
         u"\u2713\u00B9\u2242\u0338\U0001D538&unknown;&check;\n"},
        {"&copy 1999 &uuml, &euro 5 &copyleft &", u"\u00A9 1999 \u00FC, &euro 5 &copyleft &\n"},
        {"<table><tr><td>a</td></tr> only <b>today</b> <tr><td>b</td></tr></table>", u"only today\na\nb\n\n"},
        // Written by a word processor.
        {"<p><![if !vml]>a<o:p></o:p><![endif]></p><p>b<o:p>&nbsp;</o:p></p>", u"a\nb\u00A0\n"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(TextOf(ReadPage(c.html)), c.text) << c.html;
    // None of these signs begins a tag. An empty page gives "\n" too, so what counts here is that
    // the read ends in good time: a search to the end of the page for each sign would take about 5
    // billion steps.
    EXPECT_EQ(TextOf(ReadPage(std::string(100'000, '<'))).empty(), false);
    std::string deep;
    // Five thousand open elements within each other. A reader that called itself for each level
    // would need stack for all of them.
    for (int i = 0; i < 5000; ++i)
        deep += "<div>";
    // The result is dropped, since the test is passed when the read returns.
    ReadPage(deep + "x");
    std::string styles;
    // The same for style sheets: 50,000 blocks are opened within each other and none is closed
    // before </style>.
    for (int i = 0; i < 50'000; ++i)
        styles += "@media print{";
    ReadPage("<style>" + styles + "</style>x");
}

// Has something of each kind that the test below compares or searches for: alignment, sizes and
// colours, a list within a list, two links side by side with the same address, a cell over two
// rows, and pictures both embedded and linked. Attributes stand with double quotes, with single
// ones and with none, so the writer has to bring them into one form.
constexpr std::string_view kMail =
    "<html><head><title>Offer</title></head><body><h1>Offer</h1>"
    "<p style='text-align:right;margin-top:6pt;margin-bottom:0'>Dear <b>Anna</b>, see <a "
    "href='https://example.org/?a=1&amp;b=2' target=_blank>this</a>"
    " and <span style='color:#ff0000;font-family:Times New Roman;font-size:14pt;background-color:yellow'>red</span></p>"
    "<ol type=a start=3><li>first</li><li>second<ul><li>inner</li></ul></li></ol>"
    "<a href=\"$MIRAV~EFG$\" data-x=\"1\">{Name}</a><a href=\"$MIRAV~EFG$\" data-x=\"2\">{City}</a>"
    "<table width=400><tr><td style='border:1px solid #808080' bgcolor=#eeeeff>a</td><td rowspan=2 "
    "valign=top>b<p>c</td></tr><tr><td>d</td></tr></table>"
    "<img src='data:image/png;base64,iVBORw0KGgo=' width=20 height=10><img src='https://example.org/x.png' width=5 "
    "height=5></body></html>";

TEST(Html, IsWrittenAsItWasRead)
{
    C_TextDocument mail = ReadPage(kMail);
    const std::string written = WriteAnew(mail);
    C_TextDocument again = ReadPage(written);
    EXPECT_EQ(TextOf(again), TextOf(mail));
    // The written form must be stable: reading it and writing it anew gives the same string. With
    // == inside EXPECT_TRUE a failure prints both pages whole through the message.
    EXPECT_TRUE(WriteAnew(again) == written) << written << "\n" << WriteAnew(again);
    // The loop uses one index for both documents, so a different count has to end the test here,
    // before GetParagraph is asked for a paragraph that is not there. The check of the runs below
    // has the same reason.
    ASSERT_EQ(again.GetParagraphs().size(), mail.GetParagraphs().size());
    for (size_t index = 0; index < mail.GetParagraphs().size(); ++index) {
        const S_Paragraph& before = mail.GetParagraph(index);
        const S_Paragraph& after = again.GetParagraph(index);
        EXPECT_EQ(after.format->alignment, before.format->alignment) << index;
        EXPECT_EQ(after.format->listLevel, before.format->listLevel) << index;
        ASSERT_EQ(after.runs.size(), before.runs.size()) << index;
        for (size_t run = 0; run < after.runs.size(); ++run) {
            EXPECT_EQ(after.runs[run].format->colour, before.runs[run].format->colour) << index << " " << run;
            EXPECT_EQ(after.runs[run].format->size, before.runs[run].format->size) << index << " " << run;
            EXPECT_EQ(after.runs[run].format->style, before.runs[run].format->style) << index << " " << run;
        }
    }
    // The page has target=_blank without quotes and gets them here. The & of the address must be
    // written as &amp; again, neither bare nor doubled to &amp;amp;.
    EXPECT_NE(written.find("href=\"https://example.org/?a=1&amp;b=2\" target=\"_blank\""), std::string::npos)
        << written;
    // Both links have the same address and differ in data-x alone. If neighbours were joined by
    // their address, the second data-x would be lost and {Name} and {City} would become one field.
    EXPECT_NE(written.find("href=\"$MIRAV~EFG$\" data-x=\"2\">"), std::string::npos) << "two fields stay two";
    EXPECT_NE(written.find("https://example.org/x.png"), std::string::npos);

    // Anchors without text have no letter that could carry them: one stands at the very beginning,
    // the other in the middle of a link.
    C_TextDocument index = ReadPage("<a name='top'></a><a href='#end'>the <a name='mid'></a>end</a>");
    const std::string links = WriteAnew(index);
    // The string ends before the second anchor, so this checks that the first one comes before the
    // link and leaves open how the link goes on.
    EXPECT_NE(links.find("<a name=\"top\"></a><a href=\"#end\">the "), std::string::npos) << links;

    // A merged cell whose first row was deleted must still be written.
    C_TextDocument rest;
    // \clvmrg says that the cell continues the one above it, but this row is the first. A writer
    // that skipped such cells because a rowspan covers them would drop the text "seen".
    ASSERT_TRUE(ReadRtf("{\\rtf1\\trowd\\clvmrg\\cellx2000\\pard\\intbl seen\\cell\\row}", rest));
    EXPECT_NE(WriteHtml(rest).find("seen"), std::string::npos);
}

// Each text has a look as pages state it, and each expectation is what is written for it.
TEST(Html, LooksAreWrittenInOneWay)
{
    // The first string is read, and the second must occur somewhere in what WriteAnew gives.
    // Relative sizes start from 12 points: 2em is 24, 1.5rem is 18 and 50% is 6. The left margins
    // are one inch in six units, and 2.54cm, 25.4mm, 6pc and 96px all have to come out as 72pt. A
    // weight of 500 is not bold, so plain <p>a</p> is expected there.
    const std::pair<const char*, const char*> cases[] = {
        // Letters; the usual size is 12 points.
        {"<p><small>a</small>", "font-size:10pt"},
        {"<p><big>a</big>", "font-size:14.4pt"},
        {"<p><font size=5 color=#ff0000>a</font>", "font-size:18pt"},
        {"<p><font size=+1>a</font>", "font-size:14pt"},
        {"<p><font size=-1>a</font>", "font-size:10pt"},
        {"<p><samp>a</samp>", "font-family:'Courier New'"},
        {"<p><span style='font-size:x-large'>a</span>", "font-size:18pt"},
        {"<p><span style='font-size:2em'>a</span>", "font-size:24pt"},
        {"<p><span style='font-size:1.5rem'>a</span>", "font-size:18pt"},
        {"<p><span style='font-size:50%'>a</span>", "font-size:6pt"},
        {"<p><span style='font-style:oblique'>a</span>", "<i>a</i>"},
        {"<p><span style='font-weight:bolder'>a</span>", "<b>a</b>"},
        {"<p><span style='font-weight:500'>a</span>", "<p>a</p>"},
        {"<p><span style='text-decoration:underline'>a</span>", "<u>a</u>"},
        {"<p><span style='text-decoration:line-through'>a</span>", "<s>a</s>"},
        {"<p><span style='vertical-align:super'>a</span>", "<sup>a</sup>"},
        {"<p><span style='text-transform:uppercase'>a</span>", "text-transform:uppercase"},
        {"<p><span style='font-variant:small-caps'>a</span>", "font-variant:small-caps"},
        {"<p>a&lt;b&gt;&#128512;", "a&lt;b&gt;"},
        // Paragraphs
        {"<center>a</center>", "text-align:center"},
        {"<p align=justify>a", "text-align:justify"},
        {"<p dir=rtl>a", "direction:rtl"},
        {"<p style='margin-left:1in'>a", "margin-left:72pt"},
        {"<p style='margin-left:2.54cm'>a", "margin-left:72pt"},
        {"<p style='margin-left:25.4mm'>a", "margin-left:72pt"},
        {"<p style='margin-left:6pc'>a", "margin-left:72pt"},
        {"<p style='margin-left:96px'>a", "margin-left:72pt"},
        {"<p style='margin-right:9pt'>a", "margin-right:9pt"},
        {"<p style='text-indent:9pt'>a", "text-indent:9pt"},
        {"<p style='line-height:20pt'>a", "line-height:20pt"},
        {"<p style='line-height:150%'>a", "line-height:1.49979"},
        {"<p style='line-height:2'>a", "line-height:1.99812"},
        {"<p style='border-bottom:2pt dashed #ff0000'>a", "border-bottom:2pt dashed #ff0000"},
        {"<p style='border-top:3pt double blue'>a", "border-top:3pt double #0000ff"},
        {"<p style='background:#ffff00'>a", "background-color:#ffff00"},
        {"<hr>", "<hr>"},
        {"<hr size=4 color=#ff0000>", "<hr size=\"4\" color=\"#ff0000\">"},
        {"<ol type=I start=4><li>a</ol>", "<ol type=\"I\" start=\"4\">"},
        // Tables
        {"<table align=center><tr><td>a</table>", "margin-left:auto;margin-right:auto"},
        {"<table align=right><tr><td>a</table>", "margin-left:auto"},
        {"<table><tr><td valign=bottom>a</table>", "vertical-align:bottom"},
        {"<table><tr><td bgcolor=#ffff00>a</table>", "background-color:#ffff00"},
        {"<table><tr><td colspan=2>a<tr><td>b<td>c</table>", "colspan=\"2\""},
        {"<table><tr><td rowspan=2>a<td>b<tr><td>c</table>", "rowspan=\"2\""},
    };
    for (const auto& [read, written] : cases) {
        C_TextDocument page = ReadPage(read);
        const std::string once = WriteAnew(page);
        EXPECT_NE(once.find(written), std::string::npos) << read << "\n" << once;
        C_TextDocument again = ReadPage(once);
        // Rounding must settle at the first writing. A line height of 150% comes out as 1.49979,
        // and reading that must give 1.49979 again, or a mail would drift a little each time it is
        // opened and saved.
        EXPECT_EQ(WriteAnew(again), once) << read;
    }
}

TEST(Html, AdjacentTablesStaySeparate)
{
    // A change to the document and the values of beginsTable that are expected afterwards, one for
    // each paragraph in a cell. The flag parts a table from the one directly before it, so a has
    // false, b true and c false. Whichever side of b a row is added, the flag belongs to the first
    // row of the second table alone, and when the row of b is deleted, c has to take it over. The
    // lambdas capture nothing, which lets them turn into plain function pointers.
    const std::pair<void (*)(C_RichTextEngine&), std::vector<bool>> cases[] = {
        {[](C_RichTextEngine&) {}, {false, true, false}},
        {[](C_RichTextEngine& engine) { engine.InsertRow(false); }, {false, true, false, false}},
        {[](C_RichTextEngine& engine) { engine.InsertRow(true); }, {false, true, false, false}},
        {[](C_RichTextEngine& engine) { engine.DeleteCells(CellScope::Row); }, {false, true}},
    };
    for (const auto& [change, begins] : cases) {
        C_RichTextEngine engine;
        engine.SetHtmlText("<table><tr><td>a</table> <table><tr><td>b<tr><td>c</table>");
        // Puts the caret into the first row of the second table, where the flag has to move when
        // rows come or go.
        engine.SetCaret(engine.Find(u"b", 0, 0)->begin);
        change(engine);
        C_TextDocument page = engine.GetDocument();
        // The flags are taken from a document that was read back, so they must have survived in
        // the HTML and not just in memory.
        const C_TextDocument again = ReadPage(WriteAnew(page));
        std::vector<bool> found;
        for (const ParagraphPtr& paragraph : again.GetParagraphs()) {
            // Paragraphs outside of tables have no row and are left out of the list, among them
            // the one that follows the last table.
            if (paragraph->row)
                found.push_back(paragraph->row->beginsTable);
        }
        EXPECT_EQ(found, begins) << WriteAnew(page);
    }
}

TEST(Html, FieldsOfTheServerSayTheirFont)
{
    C_TextDocument page = ReadPage("<a href=\"$MIRAV~EFG$\" data-font=\"Arial 20 B\">{Name}</a>");
    const S_CharacterFormat& look = *page.GetFormat(0);
    // Sizes are counted in twentieths of a point, so the 20 of data-font becomes 20 * 20 = 400.
    EXPECT_EQ(look.size, 400);
    // The B of data-font gives kBold. The protection is not stated in the page and comes with
    // being a field.
    EXPECT_EQ(look.style, kBold | kProtectedText);
    // The format holds its field by pointer, and {Name} goes on using that object. The attributes
    // are therefore cleared in a copy, which the new format gets instead.
    auto field = std::make_shared<S_TextField>(*look.field);
    field->attributes.clear(); // as for a field that was inserted in the editor
    S_CharacterFormat fresh = look;
    fresh.field = field;
    C_DocumentEditor(page).InsertText(0, u"{City}", std::make_shared<const S_CharacterFormat>(fresh));
    EXPECT_NE(WriteAnew(page).find("<a href=\"$MIRAV~EFG$\" data-font=\"Arial 20"), std::string::npos);
}

// A mail as agencies send it: all of it is in tables, and it has elements that the editor does not know.
constexpr std::string_view kHtmlLetter =
    "<!DOCTYPE html>\n<html><head><meta charset=\"utf-8\"><style>.lead { color: #333 }</style></head>"
    "<body class=\"mail\" style=\"font: 13px/1.5 Verdana, sans-serif; margin: 0\"><!-- preheader -->"
    "<div class=\"gmail_quote\" id=\"top\"><table width=\"600\" cellpadding=\"0\" role=\"presentation\"><tbody>"
    "<tr><td width=\"200\" class=\"side\"><img src=\"https://example.org/logo.png\" alt=\"Logo\" width=\"80\" "
    "height=\"40\" border=\"0\"></td><td><h1 data-x=\"1\">Spring offers</h1><p class=\"lead\">Dear "
    "<b>customer</b>,</p><table><tbody><tr><td>nested</td></tr></tbody></table></td></tr>"
    "<tr><td colspan=\"2\" style=\"padding: 10px 20px\">Kind regards<br>Anna</td></tr></tbody></table>"
    "<p class=\"MsoNormal\"><o:p>&nbsp;</o:p></p><ul class=\"links\"><li><a href=\"https://example.org/\" "
    "rel=\"nofollow\">Shop</a></li></ul></div>"
    "<script>track();</script></body></html>";

TEST(Html, AnUnchangedPageIsWrittenUnchanged)
{
    // One engine serves all cases below, and each of them loads the letter anew.
    C_RichTextEngine engine;
    engine.SetHtmlText(kHtmlLetter);
    // Compared to the byte: doctype, comment, script, class names and the <o:p> element must come
    // back although the editor has no use for them.
    EXPECT_EQ(WriteHtml(engine.GetDocument()), kHtmlLetter);

    const struct
    {
        const char* about;
        const char16_t* place; // the text after which the user types
        const char16_t* typed;
        const char* former; // the part of the page that is replaced
        // Has to be found in the page after the edit. The expected "</a>s</li>" means that a
        // letter typed right behind a link stands outside of it, while one typed behind bold text
        // goes on in bold, in "customers".
        const char* changed;
    } cases[] = {
        {"a word in a cell", u"customer", u"s", "<p class=\"lead\">Dear <b>customer</b>,</p>", "customers"},
        {"a paragraph more", u"Spring offers", u"\nNew", "</h1>", "New"},
        {"text of a list", u"Shop", u"s", "Shop</a>", "</a>s</li>"},
    };
    for (const auto& c : cases) {
        engine.SetHtmlText(kHtmlLetter);
        const auto found = engine.Find(c.place, 0, 0);
        // Ends the whole test when the place is missing, since found is dereferenced next.
        ASSERT_TRUE(found) << c.about;
        engine.SetCaret(found->end);
        engine.InsertText(c.typed);
        const std::string page = WriteHtml(engine.GetDocument());
        EXPECT_NE(page.find(c.changed), std::string::npos) << c.about << "\n" << page;
        // Parts from the whole length of the letter that have to survive each of the edits. Some
        // are close to them: the cell of class "side" shares its row, and the nested table even
        // its cell, with the first two places that are edited.
        for (const char* kept :
             {"<!DOCTYPE html>", "<meta charset", ".lead {", "<!-- preheader -->", "role=\"presentation\"",
              "class=\"side\"><img src=\"https://example.org/logo.png\" alt=\"Logo\"",
              "<table><tbody><tr><td>nested</td></tr></tbody></table>", "padding: 10px 20px",
              "<script>track();</script></body></html>"})
            EXPECT_NE(page.find(kept), std::string::npos) << c.about << ": " << kept << "\n" << page;
        // One step back must restore the source of the page as well as its text, so the result is
        // again the letter to the byte.
        engine.Undo();
        EXPECT_EQ(WriteHtml(engine.GetDocument()), kHtmlLetter) << c.about;
    }
}

// Everything outside of the change must stay the same to the byte.
TEST(Html, AnEditChangesOnlyItsOwnPart)
{
    using Engine = C_RichTextEngine;
    constexpr auto Type = [](Engine& engine) { engine.Type(u"x"); };
    constexpr auto Enter = [](Engine& engine) { engine.TypeParagraph(); };
    // Stands for Enter and a letter after it, which shows what a new paragraph takes over from the
    // one it was begun in.
    constexpr auto TypeBelow = [](Engine& engine) {
        engine.TypeParagraph();
        engine.Type(u"x");
    };
    constexpr auto MoveToTop = [](Engine& engine) { // moves the second paragraph
        // Places count characters and paragraph ends alike. In "a\nb\nc" the second paragraph with
        // its end is 2 to 4, and its HTML has to be taken before Erase removes it.
        const std::string moved = WriteHtml(engine.GetDocument(), 2, 4);
        engine.Erase({2, 4});
        engine.SetCaret(0);
        engine.PasteHtml(moved);
    };
    constexpr auto Number = [](Engine& engine) {
        engine.Select(0, engine.GetLastPlace());
        // In the text of a level, u'\0' is where the number goes, so this gives "1.", "2." and so
        // on. The string is built from single characters because a literal passed as a pointer
        // would end at that zero.
        engine.SetList(S_ListLevel{.numberKind = 0, .text = std::u16string{u'\0', u'.'}});
    };
    const struct
    {
        const char* page;
        const char16_t* place; // the text after which the change is made
        // A function pointer, so the lambdas in the table must not capture anything and get the
        // engine as their argument.
        void (*change)(Engine& engine);
        // The whole page, not a part of it. In the first case the edited div is stated anew, with
        // Class=k as class="k", while BLOCKQUOTE and the first div keep their spelling. A
        // paragraph begun in a list item takes over its class, but not its id, which must be
        // unique in a page, nor its value, which would number two items alike.
        const char* changed;
    } cases[] = {
        {"<BLOCKQUOTE type=cite><div>one</div>\n<div Class=k id=a>two</div></BLOCKQUOTE>", u"two", Type,
         "<BLOCKQUOTE type=cite><div>one</div>\n<div class=\"k\" id=\"a\">twox</div></BLOCKQUOTE>"},
        {"<dl><dt>a<dd style='padding:9px'>b</dl>", u"b", Type, "<dl><dt>a<dd style=\"padding:9px\">bx</dd></dl>"},
        {"<table><tr><td class=c><h3>a</h3><td>b</table>", u"a", Type,
         "<table><tr><td class=c><h3>ax</h3><td>b</table>"},
        {"<ul class=k><li id=a><h3>a</h3><p>b<li>c</ul>", u"a", Type, "<ul class=k><li id=a><h3>ax</h3><p>b<li>c</ul>"},
        {"<ul class=k><li id=a class=b>a<li>c</ul>", u"a", TypeBelow,
         "<ul class=k><li id=\"a\" class=\"b\">a</li><li class=\"b\">x</li><li>c</ul>"},
        {"<ol><li value=5>a<li>c</ol>", u"a", TypeBelow, "<ol><li value=\"5\">a</li><li>x</li><li>c</ol>"},
        {"<ol class=k><li id=a>a</li><li>b</li></ol><p>c</p>", u"c", MoveToTop,
         "<ol class=\"k\">\n<li>b</li>\n<li id=\"a\">a</li>\n</ol>\n<p>c</p>"},
        {"<ol><li>a<ol><li>b</li></ol></li><li>c</li></ol>", u"a",
         [](Engine& engine) {
             // Takes "a" and its paragraph end, so the inner list loses the item that it stood in
             // and is written directly within the outer one.
             engine.Erase({0, 2});
         },
         "<ol>\n<ol>\n<li style=\"margin-left:0pt\">b</li>\n</ol>\n<li>c</li>\n</ol>\n"},
        {"<div>a</div>\n<div>b</div>", u"b", Number, "<ol>\n<li>a</li>\n<li>b</li>\n</ol>\n"},
        {"<p>a</p><p class=k>b</p>", u"b", Number, "<ol>\n<li><p>a</p></li>\n<li><p class=\"k\">b</p></li>\n</ol>\n"},
        {"<p style='text-indent:9pt'>a</p>", u"a", Number,
         "<ol>\n<li><p style=\"text-indent:0pt\">a</p></li>\n</ol>\n"},
        {"<ol type=a><li>a</li></ol>", u"a", Number, "<ol>\n<li>a</li>\n</ol>\n"},
        {"<table><tr><td>a</table>\n<div>b</div>", u"b", Number,
         "<table><tr><td><ol>\n<li>a</li>\n</ol>\n</td></tr>\n</table>\n\n<ol start=\"2\">\n<li>b</li>\n</ol>\n"},
        {"<P>a</P><!-- c --><P>b</P>", u"b", Type, "<P>a</P><!-- c --><p>bx</p>"},
        {"<ul><li class=b><p>a</p></li></ul>", u"a", TypeBelow,
         "<ul><li class=b><p>a</p></li><li class=\"b\"><p>x</p></li></ul>"},
        {"<p>a <input name=n></p><p>b <!-- c --><i class=icon></i></p>", u"a", Type,
         "<p>ax <input name=\"n\"></p><p>b <!-- c --><i class=icon></i></p>"},
        {"<p>a <b class=k>b</b> <img src=c.png width='50%'></p>", u"b", Type,
         "<p>a <b class=\"k\">bx</b> <img src=\"c.png\" width=\"50%\"></p>"},
        {"<p>a <b>b</b><b>c</b> <b>d</b> <i id=e>f</i> <i id=e>g</i></p>", u"a", Type,
         "<p>ax <b>b</b><b>c</b> <b>d</b> <i id=\"e\">f</i> <i id=\"e\">g</i></p>"},
        {"<form><input></form><p>a</p>", u"a", Type, "<form><input></form><p>ax</p>"},
        {"<p>a<br>b</p>", u"b", [](Engine& engine) { engine.Type(u"\v\v"); }, "<p>a<br>b<br><br><br></p>"},
        {"<p>a</p><div class=quote><div>b</div><div>c</div></div><p>d</p>", u"a",
         [](Engine& engine) { engine.GetEditor().Erase(1, 5); }, "<p>a</p><p>d</p>"},
        {"<table><tr><th>a</table>", u"a",
         [](Engine& engine) {
             // Cells of <th> are bold by themselves. When the style is taken away, leaving out <b>
             // is not enough, and the writer has to state the normal weight.
             engine.ChangeCharacterFormat({0, 1}, [](S_CharacterFormat& format) { format.style = 0; });
         },
         "<table><tr><th><span style=\"font-weight:normal\">a</span></table>"},
        {"<table width=300 align=center class=k><tbody><tr id=r><td width=100 style='padding:9px'>a<td>b</table>", u"b",
         [](Engine& engine) { engine.InsertRow(true); },
         "<table width=\"300\" align=\"center\" class=\"k\"><tbody><tr id=\"r\"><td width=\"100\" "
         "style=\"padding:9px\">a</td><td>b</td></tr>\n<tr><td width=\"100\" style=\"padding:9px\"></td><td></td>"
         "</tr>\n</tbody></table>\n"},
        {"<pre>a\n  b</pre>", u"a", Type, "<pre>ax\n  b</pre>"},
        {"<span style='display:none'>a</span><p>b</p>", u"a", Type, "<span style=\"display:none\">a</span>x<p>b</p>"},
        {"<h1 class=k>a</h1><p>b</p>", u"a", TypeBelow, "<h1 class=\"k\">a</h1><p>x</p>\n<p>b</p>"},
        {"<p style='color:#444'><i>a <a href=x>b</a></i></p>", u"b", Type,
         "<p style=\"color:#444\"><i>a <a href=\"x\">b</a>x</i></p>"},
        {"<div style='display:none;font-size:1px'>a</div><p>b</p>", u"a", Type,
         "<div><span style=\"font-size:0.75pt;display:none\">a</span>x</div>\n<p>b</p>"},
        {"<body style='color:red'><table><tr><td>a</table>\n</body>", u"a",
         [](Engine& engine) {
             // The last place is in the paragraph below the table, for which the page has no
             // element. Text typed there must still land before </body>.
             engine.SetCaret(engine.GetLastPlace());
             engine.Type(u"x");
         },
         "<body style='color:red'><table><tr><td>a</table>\nx</body>"},
        {"<p>see <a class=k href='old.htm'>here</a></p>", u"her",
         [](Engine& engine) { engine.RenameField(*engine.FindNextField(0), u"HYPERLINK \"new.htm\""); },
         "<p>see <a class=\"k\" href=\"new.htm\">here</a></p>"},
        {"<p>a</p>", u"a",
         [](Engine& engine) {
             // Width and height are in twentieths of a point: 150 is 7.5 points, which are the 10
             // pixels that the page states. The instruction becomes the address of the picture.
             S_TextObject picture{.width = 150, .height = 150, .instruction = u"b.png"};
             // The caret moves behind what was inserted, so the picture in the middle comes first
             // and the one at the top follows it.
             for (const auto place : {S_TextObject::Middle, S_TextObject::Top}) {
                 picture.inLine = place;
                 engine.InsertObject(picture);
             }
         },
         "<p>a<img src=\"b.png\" width=\"10\" height=\"10\" align=\"middle\">"
         "<img src=\"b.png\" width=\"10\" height=\"10\" align=\"top\"></p>"},
        {"<p>a</p>", u"a", Enter, "<p>a</p><p><br></p>"},
        {"<pre class=k>a\nb</pre>", u"a", TypeBelow, "<pre class=\"k\">a\nx\nb</pre>"},
        {"<pre>a</pre><p>b</p>", u"a",
         [](Engine& engine) {
             // A single Enter in <pre> just begins a further line, as the case before shows. After
             // the second, on the empty line, x stands in a paragraph of its own behind the <pre>,
             // and the empty line is gone.
             for (int times = 0; times < 2; ++times)
                 engine.TypeParagraph();
             engine.Type(u"x");
         },
         "<pre>a</pre><p>x</p>\n<p>b</p>"},
        {"<html><body><p>a</p></body></html><p>b</p>", u"a", Type, "<html><body><p>ax</p></body></html><p>b</p>"},
        {"a<ul></ul>b<table></table>", u"b", Type, "a<ul></ul>bx<table></table>"},
        {"<table><table><tr><td>a</table></table>", u"a", Type, "<table><table><tr><td>ax</table></table>"},
        {"<blockquote style='padding-left:9px'><p>a</p><p>b</p></blockquote>", u"a",
         [](Engine& engine) {
             // A list that is made and taken off again must leave no trace: the page is expected
             // exactly as it was loaded, with its unquoted spelling and without margins from the
             // list.
             engine.SetList(S_ListLevel{.text = u"\u2022"});
             engine.SetList({});
         },
         "<blockquote style='padding-left:9px'><p>a</p><p>b</p></blockquote>"},
        {"<table title='&check;'><tr><td>a</table>\n{{#each}}<p title='&check;'>b</p>", u"b", Type,
         "<table title='&check;'><tr><td>a</table>\n{{#each}}<p title=\"&#10003;\">bx</p>"},
        {"<table>\n{{#each}}\n<tr><td>1</td></tr>{{/each}}</table>", u"1",
         [](Engine& engine) { engine.InsertRow(true); },
         "<table>\n{{#each}}\n<tr><td>1</td></tr>\n<tr><td></td></tr>\n{{/each}}</table>\n"},
        {"<table>\n{{#each}}\n<tr><td>a</td></tr>{{/each}}</table>", u"{{#each", Type,
         "<table>\n{{#eachx}}\n<tr><td>a</td></tr>{{/each}}</table>"},
    };
    for (const auto& c : cases) {
        Engine engine;
        engine.SetHtmlText(c.page);
        // Checked before the change, so that a difference found after it can come from the change
        // alone.
        EXPECT_EQ(WriteHtml(engine.GetDocument()), c.page);
        const auto found = engine.Find(c.place, 0, 0);
        ASSERT_TRUE(found) << c.page;
        // The lambdas that choose their own range, such as Number, do not depend on this caret,
        // while Type and TypeBelow do.
        engine.SetCaret(found->end);
        c.change(engine);
        EXPECT_EQ(WriteHtml(engine.GetDocument()), c.changed);
    }
}

TEST(Html, PagesSayTheirCharacterSet)
{
    const struct
    {
        // A std::string with a given length, because the page in UTF-16 contains zero bytes, at
        // which a plain pointer would end.
        std::string page;
        // Without the end of the last paragraph, which the loop adds.
        const char16_t* text;
        // Among these cases, pages are kept when they name a single-byte set or UTF-8 and their
        // text agrees with it. They are written differently when they are in Shift_JIS, gb2312 or
        // UTF-16, when the named set is wrong, or when just the mark at the beginning tells that
        // they are in UTF-8.
        bool isKept; // true: the page is written unchanged to the byte
    } cases[] = {
        {"<meta charset=windows-1251><p>\xCF\xF0\xE8</p>", u"\u041F\u0440\u0438", true},
        {"<meta http-equiv=content-type content='text/html; charset=KOI8-R'><p>\xF0", u"\u041F", true},
        {"<?xml version='1.0' encoding='iso-8859-2'?><p>\xB1</p>", u"\u0105", true},
        {"<meta charset='Shift_JIS'><p>\x93\xFA\x96{</p>", u"\u65E5\u672C", false},
        {"<meta charset=gb2312><p>\xC4\xE3</p>", u"\u4F60", false},
        {"<meta charset=utf-8><p>\xC3\xBC</p>", u"\u00FC", true},
        {"<meta charset=windows-1251><p>\xC3\xBC</p>", u"\u00FC", false}, // the header is wrong: the text is in UTF-8
        {"\xEF\xBB\xBF<p>\xC3\xBC</p>", u"\u00FC", false},
        {"\xEF\xBB\xBF<meta charset=utf-8><p>\xC3\xBC</p>", u"\u00FC", true},
        {std::string("\xFF\xFE<\0p\0>\0\x1F\4", 10), u"\u041F", false},
    };
    for (const auto& c : cases) {
        C_TextDocument document = ReadPage(c.page);
        EXPECT_EQ(TextOf(document), std::u16string(c.text) + u"\n") << c.page;
        const std::string written = WriteHtml(document);
        // Compares two truths, so a page that is kept against expectation fails as well as one
        // that is changed.
        EXPECT_EQ(written == c.page, c.isKept) << written;
        // Whatever set the written page is in, it must be readable without knowing the former one.
        EXPECT_EQ(TextOf(ReadPage(written)), TextOf(document)) << written;
        // U+0416 is 1046 in decimal. It must be written by number in all of these pages, even in
        // those whose own set has the letter.
        C_DocumentEditor(document).InsertText(0, u"\u0416", document.GetFormat(0));
        EXPECT_NE(WriteHtml(document).find("&#1046;"), std::string::npos);
    }
    // Scripts and style sheets know no names of characters.
    const std::string raw = "<style><!-- p{font-family:'\xC3\xBC'} --></style><script>a='<b>\xC3\xBC</b>'</script>";
    EXPECT_EQ(WriteHtml(ReadPage(raw + "<p>\xC3\xBC</p>")), raw + "<p>&#252;</p>");
}

TEST(Html, CutTextsKeepTheBlanksAtTheirEnds)
{
    const struct
    {
        const char* part;
        // The part goes between "one" and "!". A blank at the edge of running text is kept, but
        // not the line end behind a closed paragraph. The last paragraph's end is not pasted, so
        // "!" follows b directly, while a table begins a line of its own and leaves "!" below it.
        const char16_t* text;
    } cases[] = {
        {" two", u"one two!"},
        {"<p>&nbsp;two</p>", u"one two!"},
        {"\r\n<span> two </span>\r\n", u"one two !"},
        {"<p>two</p>\n", u"onetwo!"},
        {"<p>a</p><p>b</p>", u"onea\nb!"},
        {"<html><body>a</body></html>", u"onea!"},
        {" <col width=9>\n <tr><td>a</td><td>b</td></tr>", u"one\na\tb\n!"},
    };
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        engine.LoadText(u"one!");
        engine.SetCaret(3);
        engine.PasteHtml(c.part);
        EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), c.text) << c.part;
    }
}

TEST(Html, PastedListsOnlyGoOnWithThoseBesideThem)
{
    // The letter is "a\nb", with a as an item. At 0 nothing is before c, so it is 1, and f runs
    // into the item a as number 2. At 2 the item c follows a and becomes 2, while f runs into the
    // plain paragraph b and loses its number. At 3 the c joins b. In each case e begins at 1,
    // because d parts it from c.
    const std::pair<TextPlace, const char16_t*> cases[] = {
        {0, u"1.\tc\nd\n1.\te\n2.\tfa\nb"},
        {2, u"1.\ta\n2.\tc\nd\n1.\te\nfb"},
        {3, u"1.\ta\nbc\nd\n1.\te\n2.\tf"},
    };
    for (const auto& [place, text] : cases) {
        C_RichTextEngine engine;
        engine.SetHtmlText("<ol><li>a</li></ol><p>b</p>");
        engine.SetCaret(place);
        engine.PasteHtml("<ol><li>c</li></ol><p>d</p><ol><li>e</li><li>f</li></ol>");
        // GetPlainText puts the number and a tab before each item, which makes the numbering
        // comparable as text.
        EXPECT_EQ(engine.GetPlainText({0, engine.GetLastPlace()}), text) << place;
    }
}

TEST(Html, ListsInPastedTablesCountForThemselves)
{
    C_RichTextEngine engine;
    engine.SetHtmlText("<ol><li>a</li><li>b</li></ol>");
    engine.SetCaret(2);
    engine.PasteHtml("<table><tr><td><ol><li>c</li></ol></td></tr></table>");
    // The pasted table stands between two items. Its own list begins at 1, and b must remain 2, as
    // if the table were not there.
    EXPECT_EQ(engine.GetPlainText({0, engine.GetLastPlace()}), u"1.\ta\n1.\tc\n2.\tb");
}

TEST(Html, ItemsThatAreCutAndPutBackStayInTheirList)
{
    // The ranges are single items with their paragraph ends: the first covers an item of two
    // paragraphs, the third skips "a\nb\n" with its inner list, and the last is the first item of
    // the second cell.
    const std::pair<const char*, S_TextRange> cases[] = {
        {"<ol><li><p>a</p><p>b</p></li><li>c</li><li>d</li></ol>", {0, 4}},
        {"<ol><li><p>a</p><p>b</p></li><li>c</li><li>d</li></ol>", {4, 6}},
        {"<ol><li>a<ul><li>b</li></ul></li><li>c</li><li>d</li></ol>", {4, 6}},
        {"<table><tr><td><ol><li>a</li><li>b</li></ol><td><ol><li>c</li><li>d</li></ol></table>", {4, 6}},
    };
    for (const auto& [page, item] : cases) {
        C_RichTextEngine engine;
        engine.SetHtmlText(page);
        const std::u16string text = engine.GetPlainText({0, engine.GetLastPlace()});
        const std::string cut = WriteHtml(engine.GetDocument(), item.begin, item.end);
        // Erase must leave the caret where the item was, since nothing sets it before the paste.
        engine.Erase(item);
        engine.PasteHtml(cut);
        // Includes the numbers, so the item has to get its old number back and those behind it
        // theirs. An item pasted as a list of its own would begin at 1.
        EXPECT_EQ(engine.GetPlainText({0, engine.GetLastPlace()}), text) << page;
    }
}

TEST(Html, BlanksAtTheEndOfALineStay)
{
    // The blank is tried plain, bold and underlined, as it is written within different elements
    // each time.
    for (const uint32_t style : {0u, uint32_t{kBold}, uint32_t{kUnderlined}}) {
        C_RichTextEngine engine;
        engine.SetHtmlText("<p>one</p>");
        engine.SetCaret(3);
        // Nothing is selected, so the style applies to what is typed next. The blank thus differs
        // from "one" in two of the rounds.
        engine.ChangeCharacterFormat([&](S_CharacterFormat& format) { format.style = style; });
        engine.Type(u" ");
        // The bookmark is set behind the blank and must not hinder it from being kept.
        engine.SetBookmark(u"end");
        C_TextDocument again;
        ReadHtml(WriteHtml(engine.GetDocument()), again);
        // Three letters, the blank and the paragraph end make 5. HTML drops a plain blank at the
        // end of a paragraph, which would give 4, and the format of place 3 would then be that of
        // the paragraph end.
        ASSERT_EQ(again.GetLength(), 5) << WriteHtml(engine.GetDocument());
        EXPECT_EQ(again.GetFormat(3)->style, style);
    }
}

} // namespace
} // namespace client
