// The texts of random editors: some of the parts below, one after the other, in the format of that kind of editor.
#pragma once

#include "tests/dice.h"

#include <string>

namespace client {

// Picks the parts and the format in MakeText. Letter and LetterResult give the same sort of text,
// and so do Page and PageResult, which both reach the default branch there.
enum class TextKind { Plain, Script, Letter, LetterResult, Page, PageResult };

// All editors of a process colour the words that the first of them was given, so that all tests name the same.
inline constexpr const char* kScriptWords = "IF THEN ELSE ENDIF CASE IS ENDCASE FOREACH ENDFOR";

// Parts may follow each other in any order, so each closes the groups it opens and ends with a
// control word and a blank. Without that blank "\\par" and a following "one" would be read as the
// control word "\\parone".
inline constexpr const char* kRtfParts[] = {
    "one two three\\par ",
    "{\\b bold} {\\i slanted} {\\ul lined} {\\strike struck} H{\\sub 2}O{\\super 3}\\par ",
    "\\pard\\qc\\li300\\fi-200\\sb100{\\fs40\\cf1 Large} and red\\par\\pard ",
    "\\trowd\\cellx2000\\cellx4500\\pard\\intbl a\\cell b c\\cell\\row\\trowd\\cellx2000\\cellx4500\\pard\\intbl "
    "1,5\\cell "
    "two\\cell\\row\\pard ",
    "see {\\field{\\*\\fldinst HYPERLINK \"http://a.example\"}{\\fldrslt this page}}\\par ",
    "{\\*\\bkmkstart Here}marked{\\*\\bkmkend Here}\\par ",
    "Dear {\\protect \\{Name\\}}, thanks\\par ",
    "{\\protect \\{Grafik#1\\}}{\\protect \\{Grafik#7\\}}\\par ",
    "{\\shp{\\*\\shpinst\\shpleft5000\\shptop100\\shpright7000\\shpbottom1500{\\sp{\\sn shapeType}{\\sv 202}}{\\shptxt "
    "in a box {\\protect \\{Grafik#1\\}}\\par}}}beside\\par ",
    "{\\pntext 1.\\tab}{\\*\\pn\\pnlvlbody\\pndec{\\pntxta .}}first\\par ",
    "\\pard\\tx2000\\tqr\\tx5000 a\\tab b\\tab c\\par\\pard ",
    "{\\header Head {\\protect \\{Grafik#1\\}}\\par}{\\footer Foot\\par}\\sect next\\par ",
    "before\\page after\\par ",
    "{\\v hidden}\\pard\\rtlpar\\rtlch \\u1513?\\u1500?\\par\\pard\\ltrpar ",
    "misspelt wrds go here\\par ",
    "we {\\fs56 thank} you {\\fs14 for the order of} last {\\fs36 week} and {\\fs72 will} call\\par ",
    "{\\shp{\\*\\shpinst\\shpleft0\\shptop150\\shpright1500\\shpbottom900\\shpwr2{\\sp{\\sn shapeType}{\\sv 75}}"
    "{\\sp{\\sn pib}{\\sv {\\pict\\pngblip 89504e470d0a1a0a0000000d49484452000000020000000108020000007b40e8dd0000000f"
    "4944415478da63f8cfc0c070820100079101c817c20e110000000049454e44ae426082}}}}}words {\\fs48 beside} a picture\\par ",
    "\\trowd\\cellx30\\cellx400\\cellx2000\\pard\\intbl narrow\\cell two words\\cell c\\cell\\row\\pard ",
};
// Some end tags are left out on purpose of the format: HTML lets li, td and tr end by themselves.
// The link to #here and its target are separate parts, so a page may have one without the other,
// or the target twice.
inline constexpr const char* kHtmlParts[] = {
    "<p>one <b>two</b> <i>three</i></p>",
    "<h2>Heading</h2>",
    "<ul><li>first<li>second</ul>",
    "<ol><li>first<ol><li>inner</ol></ol>",
    "<table border=1><tr><td>a<td>b</tr><tr><td>1<td>2</tr></table>",
    "<p><a href='#here'>down</a> <a href='http://a.example'>out</a> <a href='other.htm'>file</a></p>",
    "<p><a name='here'></a>here</p>",
    "<hr width=50%>",
    "<p><img src='T:%5Ccup.png'> <img src='file://T:/cup.png' width=20> <img src='none.png'></p>",
    "<p align=center><font color=red size=5>large</font></p>",
    "<pre>a  b\n c</pre>",
    "<p>misspelt wrds go here</p>",
};
// Every part ends its own line, so that the next one starts at the beginning of a line.
inline constexpr const char* kPlainParts[] = {"one two three\n",
                                              "\tand a tab\n",
                                              "\n",
                                              "wrds go here\n",
                                              "a long line that is wider than the window, or wraps\n",
                                              "(1 + [2 * 3])\n",
                                              "Gr\u00FC\u00DFe\n"};
// Blocks are closed within their part, so that any order gives whole blocks. IN is not among
// kScriptWords, though FOREACH beside it is.
inline constexpr const char* kScriptParts[] = {
    "IF sum > 3 THEN\n  x := 'text'; # why\nELSE\n  y := (1 + 2) * 3;\nENDIF\n",
    "FOREACH a IN list\n  IF a THEN b ENDIF\nENDFOR\n",
    "# a comment\n",
    "sum := \"other\" + 0x1F;\n",
    "\n",
    "CASE x IS 1 THEN y ENDCASE\n"};

// Parts is deduced as an array with its length, which Pick needs to choose from tables of
// different sizes. Each draw is from the whole table, so a part can occur more than once.
template <class Parts> std::string Compose(Dice& dice, const Parts& parts)
{
    std::string text;
    // The number of parts is drawn once, before the first part. If it is 0, the text stays empty.
    for (int count = dice.UpTo(7); count > 0; --count)
        text += dice.Pick(parts);
    return text;
}
inline std::string MakeText(TextKind kind, Dice& dice)
{
    switch (kind) {
    case TextKind::Plain: return Compose(dice, kPlainParts);
    case TextKind::Script: return Compose(dice, kScriptParts);
    case TextKind::Letter:
    case TextKind::LetterResult:
        // One letter in ten or so has no RTF header. Otherwise the header makes colour 1 red,
        // which \\cf1 in kRtfParts refers to, and the last brace closes the document even when
        // Compose adds nothing.
        return dice.OneIn(10) ? "plain^ntext"
                              : "{\\rtf1\\ansi{\\colortbl;\\red255\\green0\\blue0;}" + Compose(dice, kRtfParts) + "}";
    default: return Compose(dice, kHtmlParts);
    }
}

} // namespace client
