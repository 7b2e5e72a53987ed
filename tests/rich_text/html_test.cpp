// Mails and pages as browsers write them, and back again.
#include "rich_text/html_reader.h"
#include "rich_text/html_writer.h"
#include "rich_text/lists.h"
#include "rich_text/rtf_reader.h"
#include "texts.h"

#include <gtest/gtest.h>

namespace client {
namespace {

C_TextDocument Read(std::string_view html)
{
    C_TextDocument document;
    ReadHtml(html, document);
    return document;
}

TEST(Html, ReadsWhatPeopleSend)
{
    struct
    {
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
        {"<pre>a\n  b</pre>", u"a\u000B  b\n"},
        {"<ul><li>a<li>b<ul><li>c</ul></ul>d", u"a\nb\nc\nd\n"},
        {"<table><tr><td>a<td>b<tr><td colspan=2>c</table>d", u"a\tb\nc\nd\n"},
        {"<table><tr><td rowspan=2>a</td><td>b</td></tr><tr><td>c</td></tr></table>", u"a\tb\n\tc\n\n"},
        {"<div><div><b>unclosed <i>tags</div>x", u"unclosed tags\nx\n"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(TextOf(Read(c.html)), c.text) << c.html;
    EXPECT_EQ(TextOf(Read(std::string(100'000, '<'))).empty(), false);
    std::string deep;
    for (int i = 0; i < 5000; ++i)
        deep += "<div>";
    Read(deep + "x");
}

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

TEST(Html, ComesBackTheSame)
{
    const C_TextDocument mail = Read(kMail);
    const std::string written = WriteHtml(mail);
    const C_TextDocument again = Read(written);
    EXPECT_EQ(TextOf(again), TextOf(mail));
    EXPECT_TRUE(WriteHtml(again) == written) << written << "\n" << WriteHtml(again);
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
    EXPECT_NE(written.find("href=\"https://example.org/?a=1&amp;b=2\" target=\"_blank\""), std::string::npos)
        << written;
    EXPECT_NE(written.find("href=\"$MIRAV~EFG$\" data-x=\"2\">"), std::string::npos) << "two fields stay two";
    EXPECT_NE(written.find("https://example.org/x.png"), std::string::npos);
}

} // namespace
} // namespace client
