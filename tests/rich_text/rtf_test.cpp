// Documents in RTF, read from files of other programs and written again.
#include "rich_text/editing.h"
#include "rich_text/embedded_object.h"
#include "rich_text/lists.h"
#include "rich_text/rtf_reader.h"
#include "rich_text/rtf_writer.h"
#include "rich_text/shape_outline.h"
#include "texts.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(Rtf, KeepsAllTextOfOtherPrograms)
{
    // Each text is read by ReadLetter and compared as a whole. The last paragraph ends with a line
    // break even if the RTF has no \par for it, and an object such as a footnote counts as one
    // U+FFFC.
    struct
    {
        const char* rtf;
        // An unknown group is dropped if it starts with \*, while the text of other unknown groups
        // stays. Bytes are decoded by the charset of the current font: 93 FA in charset 128 is
        // U+65E5, and CF in charset 204 is U+041F.
        const char16_t* text;
    } cases[] = {
        {"{\\rtf1 a\\par}", u"a\n"},
        {"{\\rtf1 a\\par\\par b}", u"a\n\nb\n"},
        {"{\\rtf1\\ansi caf\\'e9 \\u8364?\\u-10179?\\u-8704? \\{x\\}}", u"caf\u00E9 \u20AC\U0001F600 {x}\n"},
        {"{\\rtf1\\uc2\\u26085\\'93\\'fa!}", u"\u65E5!\n"},
        {"{\\rtf1{\\fonttbl{\\f0 Arial;}{\\f1\\fcharset128 Mincho;}{\\f2\\fcharset204 Times;}}\\f1\\'93\\'fa\\f2\\'cf}",
         u"\u65E5\u041F\n"},
        {"{\\rtf1 one\\emdash two\\line three\\tab\\ldblquote four\\rdblquote}",
         u"one\u2014two\u000Bthree\t\u201Cfour\u201D\n"},
        {"{\\rtf1{\\*\\unknown gone}{\\*}{\\known stays}\\unheardof5 too}", u"staystoo\n"},
        {"{\\rtf1{\\upr{old}{\\*\\ud new}}}", u"new\n"},
        {"{\\rtf1 a{\\field{\\*\\fldinst HYPERLINK \"https://x\"}{\\fldrslt link}}b}", u"alinkb\n"},
        {"{\\rtf1\\trowd\\cellx1000\\cellx2000\\intbl a\\cell b\\cell\\row\\pard c}", u"a\tb\nc\n"},
        {"{\\rtf1{\\info{\\title T}}{\\object{\\*\\objdata 0102}{\\result shown}}}", u"shown\n"},
        {"{\\rtf1 cut {\\b in the mid", u"cut in the mid\n"},
        {"{\\rtf1 a\\bin4 }{\\b}", u"a\n"},
        {"{\\rtf1 a{\\footnote b\\field c\\footnote d}e}", u"a\uFFFCe\n"},
        {"{\\rtf1 a{\\footnote b\\listlevel}c}", u"a\uFFFCc\n"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(TextOf(ReadLetter(c.rtf)), c.text) << c.rtf;
}

// From a word processor: a logo at the right edge of the paper, a table beside a chart, and rotated column headings.
TEST(Rtf, KeepsWhatStandsBesideTheTextAndWhatOthersMade)
{
    // The picture data 89504e47 is the start of a PNG signature in hexadecimal. The first object
    // has a class, data and a picture as its result; the second has data only. The first cell
    // leaves its width to the text, while the second asks for 600.
    constexpr std::string_view kPage =
        "{\\rtf1{\\shp{\\*\\shpinst\\shpleft7000\\shptop400\\shpright9000\\shpbottom1400\\shpbxpage\\shpbypage"
        "\\shpwr2\\shpz3{\\sp{\\sn shapeType}{\\sv 75}}{\\sp{\\sn pib}{\\sv {\\pict\\pngblip\\picw9\\pich9 89504e47}}}"
        "{\\sp{\\sn dxWrapDistLeft}{\\sv 5000}}{\\sp{\\sn posrelh}{\\sv 1}}}}Dear Anna\\par "
        "{\\object\\objemb{\\*\\objclass Chart}{\\*\\objdata 0102}{\\result{\\pict\\pngblip\\picw9\\pich9 89504e47}}}"
        "{\\object{\\*\\objdata "
        "03}}\\par\\trowd\\trautofit1\\clftsWidth1\\cltxbtlr\\cellx900\\clftsWidth3\\clwWidth600\\cellx1500"
        "\\intbl up\\cell b\\cell\\row}";
    // Everything below is checked on the second reading, so a value must get through the reader,
    // the writer and the reader again.
    const std::string written = WriteRtf(ReadLetter(kPage));
    const C_TextDocument again = ReadLetter(written);
    // What the program wrote itself must not change any more when it is read and written once
    // more.
    EXPECT_TRUE(WriteRtf(again) == written) << written << WriteRtf(again);
    const S_TextObject& logo = *again.GetFormat(0)->object;
    ASSERT_TRUE(logo.place);
    EXPECT_EQ(logo.place->fromX, S_ObjectPlace::Paper);
    EXPECT_EQ(logo.place->x, 7000);
    // The width follows from the edges of the shape: 9000 - 7000 = 2000.
    EXPECT_EQ(logo.width, 2000);
    EXPECT_EQ(logo.order, 3);
    // The hexadecimal digits have become four bytes. The escape in this literal ends before the P,
    // as that is no hexadecimal digit.
    EXPECT_EQ(logo.data, "\x89PNG");
    // The distance has no field that is checked here; what counts is that its name is still in the
    // written text.
    EXPECT_NE(written.find("dxWrapDistLeft"), std::string::npos);
    EXPECT_NE(written.find("{\\*\\objclass Chart}{\\*\\objdata 0102}{\\result"), std::string::npos) << written;
    // An object without a result shows nothing, but its data must still be written.
    EXPECT_NE(written.find("{\\object{\\*\\objdata 03}}"), std::string::npos) << written;
    // The row's format hangs on the paragraph that ends the row. The line with the address is
    // paragraph 0, the one with the objects 1, the two cells 2 and 3, and the end of the row 4.
    const S_RowFormat& row = *again.GetParagraph(4).row;
    EXPECT_TRUE(row.cells[0].fitsText);
    EXPECT_TRUE(row.cells[0].textUpwards);
    EXPECT_FALSE(row.cells[1].fitsText);
}

TEST(Rtf, KeepsShapesAndTheNumbersOfNotes)
{
    // A distorted text of another program is kept unchanged.
    constexpr std::string_view kForeign = "{\\rtf1 a{\\shp{\\*\\shpinst\\shpright300{\\sp{\\sn shapeType}{\\sv "
                                          "136}}}}b{\\super\\chftn}{\\footnote\\chftn note}}";
    const C_TextDocument foreign = ReadLetter(kForeign);
    // The only object character belongs to the footnote. The raised \chftn before it adds no
    // second one, and the distorted text has no character in the text at all, though it is written
    // back below.
    EXPECT_EQ(TextOf(foreign), u"ab\uFFFC\n");
    const std::string written = WriteRtf(foreign);
    EXPECT_NE(written.find("{\\shp{\\*\\shpinst\\shpright300{\\sp{\\sn shapeType}{\\sv 136}}}}"), std::string::npos);
    EXPECT_NE(written.find("\\footnote"), std::string::npos);
    EXPECT_TRUE(WriteRtf(ReadLetter(written)) == written) << written << WriteRtf(ReadLetter(written));

    // The number of the paragraph must not become the number of its footnote.
    const C_TextDocument listed = ReadLetter("{\\rtf1{\\listtext 1.\\tab}a{\\footnote note}\\par}");
    // The tab that separates the number from the text is not part of the number.
    EXPECT_EQ(listed.GetParagraph(0).format->listText, u"1.");
    // Place 0 is the letter a, so the note hangs on the character at place 1.
    EXPECT_TRUE(listed.GetFormat(1)->object->story[0]->format->listText.empty());

    // This shape is made by hand instead of being read, so the comparison at the end shows what
    // the writer and the reader do to its fields, down to colours and order.
    S_TextObject box;
    box.kind = S_TextObject::Shape;
    box.shape = S_TextObject::Rectangle;
    box.width = 900;
    box.height = 500;
    box.fill = 0x00FFEE;
    box.lineColour = 0x123456;
    box.lineWidth = 40;
    box.lineStyle = S_TextObject::Dotted;
    box.order = 3;
    C_TextDocument document;
    // An object lives in the format of a single kObjectCharacter. The default format is copied
    // because the shared one must not get the object.
    S_CharacterFormat format = *document.defaultFormat;
    format.object = std::make_shared<const S_TextObject>(box);
    C_DocumentEditor(document).InsertText(0, std::u16string(1, kObjectCharacter),
                                          std::make_shared<const S_CharacterFormat>(format));
    const C_TextDocument again = ReadLetter(WriteRtf(document));
    ASSERT_TRUE(again.GetFormat(0)->object);
    // The objects are compared by value; the second reading has made its own, so comparing the
    // pointers would fail.
    EXPECT_TRUE(*again.GetFormat(0)->object == box);
}

TEST(Rtf, DrawingsOfOthersAreShownAndWrittenBack)
{
    // The second reading is returned, so callers check what the writer has kept. As the lambda
    // returns a document, ASSERT macros can't be used in it: they leave with an empty return.
    const auto Draw = [](const char* drawing) {
        const std::string written = WriteRtf(ReadLetter(std::string("{\\rtf1 ") + drawing + "}"));
        const C_TextDocument again = ReadLetter(written);
        EXPECT_TRUE(WriteRtf(again) == written) << written << WriteRtf(again);
        // The text may hold nothing but object characters before its closing line break. For two
        // shapes the line break is at index 2 of 3 characters.
        EXPECT_EQ(TextOf(again).find_first_not_of(kObjectCharacter), TextOf(again).size() - 1) << written;
        return again;
    };
    const C_TextDocument arrow =
        Draw("{\\shp{\\*\\shpinst\\shpleft100\\shptop200\\shpright700\\shpbottom900{\\sp{\\sn shapeType}{\\sv 20}}"
             "{\\sp{\\sn fFlipV}{\\sv 1}}{\\sp{\\sn lineEndArrowhead}{\\sv 1}}}}");
    const S_TextObject& line = *arrow.GetFormat(0)->object;
    ASSERT_TRUE(line.outline);
    // The box is 700 - 100 = 600 wide and 900 - 200 = 700 high. Flipped vertically, the line
    // starts at the bottom left, y = 700, and ends at the right, x = 600. The arrow head is a part
    // of its own.
    const std::vector<S_OutlinePart> parts = FindOutline(*line.outline, line.width, line.height, line.lineWidth);
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_TRUE(parts[1].isArrowHead);
    EXPECT_NEAR(parts[0].points[0].y, 700, 1) << "it rises";
    EXPECT_NEAR(parts[0].points[1].x, 600, 1);

    // The group is shown at half of its internal size, and contains a text in a free shape.
    const C_TextDocument group = Draw(
        "{\\shpgrp{\\*\\shpinst\\shpleft1000\\shptop0\\shpright2000\\shpbottom1000"
        "{\\sp{\\sn groupRight}{\\sv 2000}}{\\sp{\\sn groupBottom}{\\sv 2000}}"
        "{\\shp{\\*\\shpinst{\\sp{\\sn relLeft}{\\sv 400}}{\\sp{\\sn relRight}{\\sv 800}}{\\sp{\\sn relBottom}{\\sv "
        "600}}"
        "{\\sp{\\sn shapeType}{\\sv 0}}{\\sp{\\sn pVerticies}{\\sv 8;3;(0,0);(21600,0);(0,21600)}}{\\shptxt in\\par}}}"
        "{\\shp{\\*\\shpinst{\\sp{\\sn relRight}{\\sv 200}}{\\sp{\\sn relBottom}{\\sv 200}}{\\sp{\\sn shapeType}{\\sv "
        "4}}}}}}");
    const S_TextObject& text = *group.GetFormat(0)->object;
    // The group is 1000 wide for 2000 internal units, so each unit counts half: the left edge is
    // 1000 + 400 / 2 = 1200, the width (800 - 400) / 2 = 200 and the height 600 / 2 = 300.
    EXPECT_EQ(text.place->x, 1200);
    EXPECT_EQ(text.width, 200);
    EXPECT_EQ(text.height, 300);
    EXPECT_EQ(text.story.size(), 1u);
    // The list of points starts with two numbers, the second of which is the count of the three
    // points behind it.
    EXPECT_EQ(text.outline->parts.at(0).points.size(), 3u);
    // The second shape of the group becomes an object of its own, right behind the first, and
    // keeps its type.
    EXPECT_EQ(group.GetFormat(1)->object->outline->type, 4);

    for (const int32_t type : {2, 136}) { // a box with a caption, and a text that fills its shape
        // The string that c_str points into is a temporary, which lives until the end of this
        // whole expression and so until Draw has returned.
        const C_TextDocument titled =
            Draw(("{\\shp{\\*\\shpinst\\shpright4000\\shpbottom4000{\\sp{\\sn shapeType}{\\sv " + std::to_string(type) +
                  "}}{\\sp{\\sn gtextUNICODE}{\\sv Sale\\'0d}}}}") // some programs end the last line, too
                     .c_str());
        const S_TextObject& box = *titled.GetFormat(0)->object;
        ASSERT_EQ(box.story.size(), 1u);
        // The final carriage return is kept as a line break within the paragraph and must not
        // start a second one.
        EXPECT_EQ(box.story[0]->text, u"Sale\v");
        // Two truth values are compared, so both directions are checked: only the text that fills
        // its shape of 4000 by 4000 gets letters larger than 1000.
        EXPECT_EQ(box.story[0]->GetFormat(0)->size > 1000, type == 136);
    }

    const C_TextDocument old =
        Draw("{\\*\\do\\dobypara\\dpline\\dpptx0\\dppty500\\dpptx900\\dppty0\\dpx300\\dpy50\\dpxsize900"
             "\\dpysize500\\dplinecor255\\dplinew20}");
    EXPECT_EQ(old.GetFormat(0)->object->lineColour, 255u);
    EXPECT_EQ(old.GetFormat(0)->object->place->x, 300);
    // Points of an outline are fractions of the size of the shape: the line ends at 900 of 900,
    // which is 1.
    EXPECT_NEAR(old.GetFormat(0)->object->outline->parts.at(0).points.at(1).x, 1, 0.01);
}

TEST(Rtf, FilesInADocumentStayWhole)
{
    // The length is given because the data contains a zero byte, at which the string would end
    // otherwise. The brace and the backslash would upset the RTF if they were written as they are.
    const S_EmbeddedObject file{"Package", "Prices.txt", std::string("a\0}\\b", 5)};
    const std::string group = WriteEmbeddedObject(file, 300, 200);
    // WriteEmbeddedObject leaves its group open for the result. Of the three closing braces, the
    // first ends the result, the second the object and the third the document.
    const C_TextDocument document = ReadLetter("{\\rtf1 " + group + "{\\result Prices}}}");
    EXPECT_EQ(TextOf(document), u"Prices\n");
    const std::string& kept = document.GetFormat(0)->field->object;
    const auto again = ReadEmbeddedObject(kept);
    ASSERT_TRUE(again);
    EXPECT_EQ(again->name, file.name);
    EXPECT_EQ(again->data, file.data);
    std::string link = kept;
    // The digits 02000000 are a 32-bit 2 with its lowest byte first, which marks an embedded
    // object. Changing the second digit makes it 1, a linked one, which has no file inside.
    link[link.find("02000000", link.find("\\objdata")) + 1] = '1';
    EXPECT_FALSE(ReadEmbeddedObject(link)) << "its file is elsewhere";
    // A cut object may be refused or come back with less data, but never with more than the five
    // bytes that were put in.
    for (size_t cut = 0; cut < kept.size(); ++cut) // some files end at any place
        EXPECT_LE(ReadEmbeddedObject(kept.substr(0, cut)).value_or(S_EmbeddedObject()).data.size(), 5u);
}

TEST(Rtf, AddressesInFramesStandBesideTheText)
{
    const C_TextDocument letter =
        ReadLetter("{\\rtf1\\pard\\phpg\\posx1400\\pvpg\\posy2500\\absw4000 Ann Smith\\par 12 Transport\\par"
                   "\\pard\\dropcapli3\\dropcapt1\\fs90 D\\par\\pard ear Ann,\\par\\pard\\absw900 lost\\par}");
    // Both lines of the address share one frame and become one object, and the large D is a second
    // one before the rest of its word. The last frame has no text after it, so its object gets a
    // paragraph of its own.
    EXPECT_EQ(TextOf(letter), u"\uFFFC\uFFFCear Ann,\n\uFFFC\n");
    const S_TextObject& address = *letter.GetFormat(0)->object;
    ASSERT_EQ(address.story.size(), 2u);
    EXPECT_EQ(address.story[1]->text, u"12 Transport");
    EXPECT_EQ(address.place->fromX, S_ObjectPlace::Paper);
    // The RTF gives no height for this frame, so it must come from the two lines of text.
    EXPECT_GT(address.height, 500);
    // No width is given for the large letter either. It must not take the width of the text
    // column, or the words beside it would have no room.
    EXPECT_LT(letter.GetFormat(1)->object->width, 1500) << "as wide as the letter";
    const C_TextDocument again = ReadLetter(WriteRtf(letter));
    EXPECT_EQ(again.GetFormat(0)->object->place, address.place);
    EXPECT_EQ(again.GetFormat(0)->object->story[1]->text, u"12 Transport");

    const C_TextDocument folded = ReadLetter(
        "{\\rtf1\\pard\\absw4000{\\shp{\\*\\shpinst\\shpbxpage\\shpbypage\\shptop5600\\shpright400\\shpbottom5600"
        "{\\sp{\\sn shapeType}{\\sv 20}}}}Ann Smith\\par\\pard Dear Ann,\\par}");
    // The line for folding stands inside the frame in the RTF, yet it becomes an object beside the
    // frame and comes first.
    EXPECT_EQ(TextOf(folded), u"\uFFFC\uFFFCDear Ann,\n");
    EXPECT_EQ(folded.GetFormat(0)->object->place->y, 5600) << "a mark for folding belongs to the page";
    EXPECT_EQ(folded.GetFormat(1)->object->story[0]->text, u"Ann Smith");
}

// Several tests below share this letter and rely on its details: it begins with "Invoice", its
// list starts at 3, and it has a nested table, a header, a bookmark and a note. After a change
// here, their places and numbers must be checked again.
constexpr std::string_view kLetter =
    "{\\rtf1\\ansi\\deff0{\\fonttbl{\\f0\\fswiss Arial;}{\\f1\\froman Times New "
    "Roman;}}{\\colortbl;\\red255\\green0\\blue0;}"
    "{\\stylesheet{Normal;}{\\s1\\sb240\\b\\fs32 heading 1;}}"
    "{\\*\\listtable{\\list{\\listlevel\\levelnfc0\\levelstartat3{\\leveltext\\'02\\'00.;}{\\levelnumbers\\'01;}\\fi-"
    "360\\li720}\\listid7}}"
    "{\\*\\listoverridetable{\\listoverride\\listid7\\listoverridecount0\\ls1}}"
    "\\paperw12240\\paperh15840\\margl1000\\pgnlcrm{\\header Page \\chpgn}"
    "\\pard\\s1\\hyphpar0\\qc\\sb240\\b\\fs32\\cf1 Invoice\\par"
    "\\pard\\plain\\f1\\fs22 Dear {\\protect \\{Name\\}},{\\*\\bkmkstart here}{\\*\\bkmkend here}\\par"
    "\\pard\\ls1\\fi-360\\li720 first\\par second\\par"
    "\\trowd\\trgaph70\\trleft-70\\clvmgf\\clbrdrt\\brdrs\\brdrw10\\cellx3000\\clcbpat1\\cellx6000"
    "\\pard\\intbl A\\cell{\\trowd\\cellx900\\pard\\intbl\\itap2 "
    "in\\nestcell{\\*\\nesttableprops\\trowd\\cellx900\\nestrow}}"
    "\\pard\\intbl B\\cell\\row\\pard\\tqr\\tldot\\tx5000 end\\footnote note}";

TEST(Rtf, WritesWhatItReadAndTheSameBytesAgain)
{
    const C_TextDocument letter = ReadLetter(kLetter);
    const std::string written = WriteRtf(letter);
    const C_TextDocument again = ReadLetter(written);
    EXPECT_EQ(TextOf(again), TextOf(letter));
    EXPECT_TRUE(WriteRtf(again) == written) << WriteRtf(again) << written;

    // The loop uses one index for both documents, so the test must stop here if their numbers of
    // paragraphs differ. The same holds for the runs below.
    ASSERT_EQ(again.GetParagraphs().size(), letter.GetParagraphs().size());
    for (size_t index = 0; index < again.GetParagraphs().size(); ++index) {
        const S_Paragraph& before = letter.GetParagraph(index);
        const S_Paragraph& after = again.GetParagraph(index);
        EXPECT_TRUE(*after.format == *before.format) << index;
        EXPECT_EQ(after.depth, before.depth) << index;
        EXPECT_EQ(after.end, before.end) << index;
        EXPECT_EQ(after.marks.size(), before.marks.size()) << index;
        ASSERT_EQ(after.runs.size(), before.runs.size()) << index;
        for (size_t run = 0; run < after.runs.size(); ++run) {
            // Formats with an object are left out of this comparison; for them the equal bytes
            // above have to do.
            if (!after.runs[run].format->object) {
                EXPECT_TRUE(*after.runs[run].format == *before.runs[run].format) << index << " " << run;
            }
        }
    }
    EXPECT_EQ(again.styles.at(1).name, u"heading 1");
    EXPECT_EQ(again.lastSection->pageWidth, 12240);
    EXPECT_EQ(again.lastSection->pageNumberKind, 2);
    EXPECT_FALSE(again.GetParagraph(0).format->dividesWords);
    ASSERT_TRUE(again.lastSection->headers[kHeader]);
    // The page number is an object in the text of the header, not a digit.
    EXPECT_EQ(again.lastSection->headers[kHeader]->front()->text, u"Page \uFFFC");
    // The counter keeps its state between calls, so paragraphs must be passed in the order of the
    // text. The level starts at 3, and its pattern is the number and a full stop, which gives "3."
    // and then "4.".
    C_ListCounter counter(again);
    EXPECT_EQ(counter.Next(*again.GetParagraph(2).format), u"3.");
    EXPECT_EQ(counter.Next(*again.GetParagraph(3).format), u"4.");
}

// Each text has a word of other programs, and each expectation is what is written for it.
TEST(Rtf, LooksOfOtherProgramsAreWrittenBack)
{
    // The group of the document stays open here; the loop below adds the case and closes it.
    // Colour 1 in the cases is the red of this table, as the empty first entry is number 0.
    constexpr std::string_view kHead = "{\\rtf1{\\fonttbl{\\f0 Arial;}}{\\colortbl;\\red255\\green0\\blue0;}";
    // Different words for one look end up as one: \cb, \highlight and \chcbpat are all written as
    // \chcbpat. Units are converted, so \expnd4, in quarter points, becomes \expndtw20, in
    // twentieths. Bytes are decoded by the code page in force: 8a on a Mac, 84 in \pc and e4 in
    // the default one are the same letter. A frame becomes a shape that is wider by 100 on the
    // left and right and by 50 above and below: 200 to 1100 becomes 100 to 1200.
    const std::pair<std::string, std::string> cases[] = {
        // Letters
        {"\\uld\\ulc1 x", "\\uld\\ulc1 x"},
        {"\\ul\\ulnone x", "\\fs24 x"},
        {"\\uldb\\ul0 x", "\\fs24 x"},
        {"\\super\\nosupersub x", "\\fs24 x"},
        {"\\updnprop5801\\up9 x", "\\super x"},
        {"\\up9 x", "\\up9 x"},
        {"\\dn9 x", "\\dn9 x"},
        {"\\cb1 x", "\\chcbpat1 x"},
        {"\\highlight1 x", "\\chcbpat1 x"},
        {"\\chcbpat1 x", "\\chcbpat1 x"},
        {"\\lang1036 x", "\\lang1036 x"},
        {"\\deflang1031\\plain x", "\\lang1031 x"},
        {"\\expnd4 x", "\\expndtw20 x"},
        {"\\expndtw-10 x", "\\expndtw-10 x"},
        {"a\\column b\\page c\\-d\\_e\\~f", "a\\column b\\page c\\-d\\_e\\~f"},
        {"\\mac\\'8a", "\\'e4"},
        {"\\pc\\'84", "\\'e4"},
        {"\\pca\\'c6", "\\'e3"},
        {"{\\fonttbl{\\f1\\cpg1250 Times;}}\\f1\\'b9", "\\u261?"},
        // Paragraphs
        {"\\nohyphpar x", "\\hyphpar0"},
        {"\\sl-300 x", "\\sl-300\\slmult0"},
        {"\\sl360\\slmult1 x", "\\sl360\\slmult1"},
        {"\\sb50\\sbauto1 x", "\\sb280\\nowidctlpar"},
        {"\\sbauto1\\saauto1 x", "\\sb280\\nowidctlpar"},
        {"\\saauto1 x", "\\sa280"},
        {"\\sa50\\saauto0 x", "\\sa50"},
        {"\\tqc\\tlmdot\\tx900\\tlhyph\\tx1000 x", "\\tqc\\tlmdot\\tx900\\tlhyph\\tx1000"},
        {"\\tlul\\tx900\\tleq\\tx1000\\tb1100 x", "\\tlul\\tx900\\tleq\\tx1000\\tb1100"},
        {"\\cbpat1\\shading2000 x", "\\cbpat1\\shading2000"},
        {"\\brdrbtw\\brdrdb\\brdrw15 x", "\\brdrbtw\\brdrdb\\brdrw15"},
        {"{\\*\\pn\\pnlvlbody\\pnucrm\\pnstart4{\\pntxtb (}{\\pntxta )}}x", "(IV)\\tab"},
        // Tables
        {"\\trowd\\trqc\\cellx900\\intbl a\\cell\\row", "\\trqc"},
        {"\\trowd\\trqr\\cellx900\\intbl a\\cell\\row", "\\trqr"},
        {"\\trowd\\trqr\\trql\\cellx900\\intbl a\\cell\\row", "\\trleft0\\trpaddl108"},
        {"\\trowd\\cltxtbrl\\cellx900\\intbl a\\cell\\row", "\\cltxtbrl"},
        {"\\trowd\\clpadt50\\clpadft3\\clpadl60\\clpadfl3\\cellx900\\intbl a\\cell\\row",
         "\\clpadl60\\clpadfl3\\clpadt50\\clpadft3"},
        {"\\trowd\\clcbpat1\\clshdng500\\cellx900\\intbl a\\cell\\row", "\\clcbpat1\\clshdng500"},
        // Pages
        {"\\facingp x", "\\facingp"},
        {"\\sectd\\pgnstarts5\\pgnrestart x", "\\pgnstarts5\\pgnrestart"},
        {"\\sectd\\cols2\\linebetcol x", "\\cols2\\colsx708\\linebetcol"},
        {"\\sectd\\sbkeven\\linemod5 x", "\\sbkeven\\linemod5"},
        {"\\sectd\\pgbrdropt32\\pgbrdrt\\brdrs\\brdrw15 x", "\\pgbrdropt32\\pgbrdrt\\brdrs\\brdrw15"},
        {"\\ftnstart5 x{\\footnote\\ftnalt note}", "\\ftnstart5"},
        {"x{\\footnote\\ftnalt note}", "\\footnote\\ftnalt"},
        // What programs compute or keep
        {"\\chdate\\chtime", "\\chdate \\plain"},
        {"{\\field{\\*\\fldinst NUMPAGES}{\\fldrslt 3}}", "{\\*\\fldinst NUMPAGES}"},
        {"{\\field{\\*\\fldinst SECTIONPAGES}{\\fldrslt 3}}", "{\\*\\fldinst SECTIONPAGES}"},
        {"{\\field\\fldlock{\\*\\fldinst DATE}{\\fldrslt 1.2.}}", "{\\field\\fldlock{\\*\\fldinst DATE}"},
        {"{\\field{\\*\\fldinst FORMTEXT{\\*\\formfield{\\fftype0}}}{\\fldrslt a}}", "{\\*\\formfield{\\fftype0}}"},
        {"a{\\xe word}{\\tc title}b", "{\\xe word}{\\tc title}"},
        {"a{\\*\\atrfstart 1}b{\\*\\atrfend 1}{\\*\\atnid AB}{\\*\\atnauthor Ann}{\\*\\annotation no}",
         "{\\*\\atrfend 1}{\\*\\atnid AB}{\\*\\atnauthor Ann}{\\*\\annotation no}"},
        {"{\\*\\docvar{a}{b}}{\\*\\ftnsep\\chftnsep}x", "{\\*\\docvar{a}{b}}{\\*\\ftnsep\\chftnsep}"},
        {"{\\info{\\title A \\{T\\}}{\\author Ann}}x", "{\\info{\\author Ann}{\\title A \\{T\\}}}"},
        {"{\\stylesheet{\\*\\ds3 Part;}{\\*\\ts4 Grid;}}x", "{\\*\\ts4"},
        {"{\\*\\listtable{\\list{\\listlevel\\levelnfc0{\\leveltext\\'02\\'00.;}{\\levelnumbers\\'01;}}"
         "{\\listname Steps;}\\listid7}}{\\*\\listoverridetable{\\listoverride\\listid7\\listoverridecount1"
         "{\\lfolevel\\listoverridestartat\\levelstartat5}\\ls1}}\\ls1 x",
         "{\\lfolevel\\listoverridestartat\\levelstartat5}"},
        {"{\\*\\listtable{\\list{\\listlevel\\levelnfc0{\\leveltext\\'02\\'00.;}{\\levelnumbers\\'01;}}"
         "{\\listname "
         "Steps;}\\listid7}}{\\*\\listoverridetable{\\listoverride\\listid7\\listoverridecount0\\ls1}}\\ls1 x",
         "{\\listname Steps;}"},
        // Pictures and shapes
        {"{\\pict\\wmetafile7\\picw9\\pich9\\picwgoal900\\pichgoal900 0102}", "\\wmetafile7"},
        {"{\\shp{\\*\\shpinst\\shpright900\\shpbottom900\\shpbxmargin\\shpbymargin\\shpfblwtxt1{\\sp{\\sn "
         "shapeType}{\\sv 202}}{\\sp{\\sn posh}{\\sv 2}}{\\sp{\\sn posv}{\\sv 3}}{\\sp{\\sn txflTextFlow}{\\sv 2}}}}",
         "{\\sp{\\sn posh}{\\sv 2}}{\\sp{\\sn posv}{\\sv 3}}{\\sp{\\sn posrelh}{\\sv 0}}{\\sp{\\sn posrelv}{\\sv 0}}"
         "{\\sp{\\sn fBehindDocument}{\\sv 1}}"},
        {"{\\shp{\\*\\shpinst\\shpright900\\shpbottom900{\\sp{\\sn shapeType}{\\sv 202}}{\\sp{\\sn txflTextFlow}{\\sv "
         "2}}}}",
         "{\\sp{\\sn txflTextFlow}{\\sv 2}}"},
        {"{\\*\\do\\dobxmargin\\dobymargin\\dodhgt4\\dprect\\dpx10\\dpy20\\dpxsize900\\dpysize800\\dplinehollow}",
         "\\shpleft10\\shptop20\\shpright910\\shpbottom820"},
        {"{\\*\\do\\dobxpage\\dobypage\\dodhgt4\\dpellipse\\dpx10\\dpy20\\dpxsize900\\dpysize800}", "\\shpz4"},
        {"{\\*\\do\\dobxpage\\dobypage\\dprect\\dpx10\\dpy20\\dpxsize900\\dpysize800}",
         "{\\sp{\\sn posrelh}{\\sv 1}}{\\sp{\\sn posrelv}{\\sv 1}}"},
        {"{\\*\\do\\dprect\\dpx10\\dpy20\\dpxsize900\\dpysize800\\dplinedot}", "{\\sp{\\sn lineDashing}{\\sv 2}}"},
        {"{\\*\\do\\dprect\\dpx10\\dpy20\\dpxsize900\\dpysize800\\dplinehollow}", "{\\sp{\\sn fLine}{\\sv 0}}"},
        {"\\posxr\\posy300\\phmrg\\pvmrg\\absw900\\absh800 x\\par\\pard y", "{\\sp{\\sn posh}{\\sv 3}}"},
        {"\\posx200\\posy300\\absw900\\absh800 x\\par\\pard y", "\\shpleft100\\shptop250\\shpright1200\\shpbottom1150"},
    };
    for (const auto& [read, written] : cases) {
        const std::string once = WriteRtf(ReadLetter(std::string(kHead) + read + "\\par}"));
        // Only the expected piece has to occur somewhere in the output, so a case says nothing
        // about the rest of it.
        EXPECT_NE(once.find(written), std::string::npos) << read << "\n" << once;
        // Reading the output again must give the same bytes, or a document would change a little
        // each time it is saved.
        EXPECT_EQ(WriteRtf(ReadLetter(once)), once) << read;
    }
}

// The letter ends anywhere, as the column of the server's database was too short.
TEST(Rtf, WhatIsTypedBelowALetterThatWasCutOffIsKept)
{
    // This letter hides the one of the same name above. It has many kinds of groups that are kept
    // or nested, so that the cuts fall into fields, shapes, objects, binary data and escapes.
    constexpr std::string_view kLetter =
        "{\\rtf1{\\*\\docvar {a}{b}}a\\'e4{\\field{\\*\\fldinst TC \"x\"}{\\fldrslt }}"
        "{\\field{\\*\\fldinst IF {\\field{\\*\\fldinst A}{\\fldrslt 1}} = 1}{\\fldrslt yes}}"
        "{\\field{\\*\\fldinst FORMCHECKBOX {\\*\\formfield{\\fftype1\\ffres25}}}{\\fldrslt box}}"
        "{\\shp{\\*\\shpinst{\\sp{\\sn shapeType}{\\sv 999}}{\\sp{\\sn x}{\\sv y}}}}{\\*\\do\\dobxmargin}"
        "{\\object\\objemb{\\*\\objdata 01}{\\result{\\pict\\pngblip\\picw9\\pich9 89504e47}}}"
        "{\\xe {\\b Index}}{\\*\\bkmkstart b}{\\*\\unknown\\bin5 }{\\}}}{\\footnote\\chftn note}\\par}";
    // The first six characters are the opening brace and \rtf1, so the shortest letter is just
    // that. The closing brace is never included, so each letter is cut off.
    for (size_t end = 6; end < kLetter.size(); ++end) {
        C_RichTextEngine engine;
        engine.LoadBytes(kLetter.substr(0, end));
        // The caret goes behind all that was read, so the new line is typed where the letter broke
        // off.
        engine.SetCaret(engine.GetLastPlace());
        engine.Type(u"\nlast line");
        const std::u16string typed = All(engine);
        EXPECT_TRUE(typed.ends_with(u"last line"));
        C_RichTextEngine again;
        again.LoadBytes(engine.GetRtfText());
        // This fails if a group that was cut off is written back without its end, because the
        // typed text would then be read as a part of that group and vanish from the letter.
        EXPECT_EQ(All(again), typed) << kLetter.substr(0, end);
    }
}

TEST(Rtf, DamagedTablesBecomeWholeOnes)
{
    for (const char* rtf : {"{\\rtf1\\intbl a\\par b\\cell c", "{\\rtf1\\row\\row",
                            "{\\rtf1\\trowd\\cellx100\\cellx200\\cellx300\\intbl a\\cell\\row}",
                            "{\\rtf1\\intbl\\itap5 deep\\par\\pard flat\\nestcell\\nestrow\\cell}"}) {
        const C_TextDocument document = ReadLetter(rtf);
        const TextStory& story = document.GetParagraphs();
        // Whatever the RTF left open, the text must end with a paragraph outside all tables.
        EXPECT_EQ(story.back()->depth, 0) << rtf;
        // Counts the cells since the last end of a row, at the outermost level only; paragraphs of
        // nested tables are skipped below.
        size_t cells = 0;
        for (const ParagraphPtr& paragraph : story) {
            if (paragraph->depth != 1)
                continue;
            cells += paragraph->end == ParagraphEnd::Cell;
            if (paragraph->end == ParagraphEnd::Row) {
                ASSERT_TRUE(paragraph->row) << rtf;
                // Reads the count and sets it back to zero for the next row in one step. In the
                // third text three cells are defined but only one is filled, and still both
                // numbers must agree.
                EXPECT_EQ(paragraph->row->cells.size(), std::exchange(cells, 0)) << rtf;
            }
        }
        // Anything left here would be cells that no end of a row closes.
        EXPECT_EQ(cells, 0u) << rtf;
    }
    C_TextDocument document;
    std::string message;
    // A hundred thousand open groups must be refused with a message for the user, not read.
    EXPECT_FALSE(ReadRtf("{\\rtf1" + std::string(100'000, '{'), document, &message));
    EXPECT_FALSE(message.empty());
}

TEST(DocumentEditor, UndoesWhatWasDone)
{
    C_TextDocument document = ReadLetter(kLetter);
    C_DocumentEditor editor(document);
    const std::string before = WriteRtf(document);
    const CharacterFormatPtr look = document.defaultFormat;

    // The result is the place behind the inserted text: 3 + 8 = 11, where the line break counts as
    // one place.
    EXPECT_EQ(editor.InsertText(3, u"new\nline", look), 11);
    EXPECT_EQ(document.GetText(0, 17), u"Invnew\nlineoice\nD");
    // The end is not included: place 2 becomes italic, while place 9 stays as it was.
    editor.ChangeCharacters(2, 9, [](S_CharacterFormat& format) { format.style |= kItalic; });
    EXPECT_TRUE(document.GetFormat(2)->style & kItalic);
    EXPECT_FALSE(document.GetFormat(9)->style & kItalic);
    const std::string changed = WriteRtf(document);
    editor.Erase(0, document.GetLength());
    // A document has at least one paragraph, even when all of its text is erased.
    EXPECT_EQ(document.GetParagraphs().size(), 1u);

    // The whole deletion is one step, although it went through tables, lists and objects.
    editor.Undo();
    EXPECT_TRUE(WriteRtf(document) == changed);
    while (editor.CanUndo())
        editor.Undo();
    EXPECT_TRUE(WriteRtf(document) == before);
    // Two steps lead back to the insertion and the italics. The deletion could be redone as a
    // third and is left out, so the text must equal the one written before it.
    editor.Redo();
    editor.Redo();
    EXPECT_TRUE(WriteRtf(document) == changed);
}

// After a deletion between any two places, the table must be valid, and undo must restore everything.
TEST(DocumentEditor, ErasesAcrossCells)
{
    const std::string before = WriteRtf(ReadLetter(kLetter));
    const TextPlace length = ReadLetter(kLetter).GetLength();
    // The steps of 3 and 2 test a sample of all pairs. As the end starts one behind the beginning,
    // no deletion is empty, and ends within cells, between rows and in the nested table all occur.
    for (TextPlace from = 0; from < length; from += 3) {
        for (TextPlace to = from + 1; to <= length; to += 2) {
            C_TextDocument document = ReadLetter(kLetter);
            C_DocumentEditor editor(document);
            // The part must be copied before it is erased, as it is put back further below.
            const std::string copied = WriteRtf(document, from, to);
            editor.Erase(from, to);
            const std::string left = WriteRtf(document);
            // If the deletion left half a row, the reader would have to repair it and the second
            // writing would differ from the first.
            ASSERT_TRUE(WriteRtf(ReadLetter(left)) == left) << from << " " << to << "\n"
                                                            << left << "\n"
                                                            << WriteRtf(ReadLetter(left));
            // Pasting can put parts of rows at a place where they don't fit. The result itself is
            // not checked, only that it can be undone.
            editor.InsertStory(from, ReadLetter(copied).GetParagraphs());
            while (editor.CanUndo())
                editor.Undo();
            // Both the paste and the deletion are undone by now, so the letter must be back byte
            // for byte. ASSERT ends the test at the first pair that fails.
            ASSERT_TRUE(WriteRtf(document) == before) << from << " " << to;
        }
    }
}

} // namespace
} // namespace client
