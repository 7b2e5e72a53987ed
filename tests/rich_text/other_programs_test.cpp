// Letters as different word processors write them: nothing is lost when they are opened, changed and saved.
#include "rich_text/engine.h"
#include "rich_text/html_reader.h"
#include "rich_text/rtf_writer.h"
#include "texts.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Reads letters with the words that different programs write, and checks what the document, its
// layout and the saved file make of them. ReadLetter turns RTF into a C_TextDocument and WriteRtf
// turns it back; Count tells how often a piece stands in the result, so that 1 means neither lost
// nor doubled. Many tests read and write the result once more and expect the same bytes, because a
// letter must not change with each saving. Lengths are in twentieths of a point, so \fs20 becomes
// a size of 200.
int32_t Count(std::string_view text, std::string_view part)
{
    int32_t count = 0;
    // The search goes on one character behind the last hit, so a word is also found at the start
    // of longer ones: "\\sect" counts in "\\sectd" too. Expected counts have to allow for this.
    for (size_t place = text.find(part); place != std::string_view::npos; place = text.find(part, place + 1))
        ++count;
    return count;
}

TEST(OtherPrograms, TheirFieldsAreShownAndSaved)
{
    const struct
    {
        const char* field;
        // What the user sees, which can differ from the saved result: an empty MERGEFIELD shows
        // its name in angle quotes, and a check box without a result gets a sign. With \ffres25
        // the default in \ffdefres decides, with \ffres0 the box is clear whatever the default is.
        const char16_t* shown;
        const char* saved;
    } cases[] = {
        {"{\\field{\\*\\fldinst MERGEFIELD Name}{\\fldrslt }}", u"\u00ABName\u00BB", "MERGEFIELD \"Name\""},
        {"{\\field{\\*\\fldinst MACROBUTTON NoMacro Click here}{\\fldrslt}}", u"Click here", "MACROBUTTON"},
        {"{\\field{\\*\\fldinst EQ \\\\* jc2 \\\\o\\\\ad(\\\\s\\\\up 9(ka),word)}{\\fldrslt}}", u"word", "jc2"},
        {"{\\field{\\*\\fldinst FORMCHECKBOX {\\*\\formfield{\\fftype1\\ffres25\\ffdefres1}}}{\\fldrslt}}", u"\u2612",
         "\\ffdefres1"},
        {"{\\field{\\*\\fldinst FORMCHECKBOX {\\*\\formfield{\\fftype1\\ffres0\\ffdefres1}}}{\\fldrslt}}", u"\u2610",
         "\\ffres0"}, // the user has cleared it
        {"{\\field{\\*\\fldinst FORMCHECKBOX}{\\fldrslt}}", u"\u2610", "FORMCHECKBOX"},
        {"{\\field{\\*\\fldinst FORMCHECKBOX}{\\fldrslt yes}}", u"yes", "yes"},
        {"{\\field{\\*\\fldinst FORMTEXT{\\*\\formfield{\\fftype0}}}{\\fldrslt Anna}}", u"Anna", "\\fftype0"},
        {"{\\field{\\*\\fldinst REF here}{\\fldrslt}}", u"", "REF here"},
        {"{\\*\\docvar{Company}{Acme}}", u"", "{Company}{Acme}"},
        {"{\\field{\\*\\fldinst XE \"word\"}}", u"", "XE \"word\""},
        {"{\\field{\\*\\fldinst IF {\\field{\\*\\fldinst MERGEFIELD sex}{\\fldrslt m}} = m Mr Mrs}{\\fldrslt Mr}}",
         u"Mr", "MERGEFIELD sex"},
    };
    for (const auto& c : cases) {
        const C_TextDocument letter = ReadLetter(std::string("{\\rtf1 ") + c.field + "\\par}");
        EXPECT_EQ(TextOf(letter), std::u16string(c.shown) + u"\n") << c.field;
        const std::string written = WriteRtf(letter);
        EXPECT_EQ(Count(written, c.saved), 1) << written;
        EXPECT_EQ(Count(written, "\\u97") + Count(written, " word"), 0) << "others draw these themselves";
        // A second round must give the same file. This finds what the checks above miss, such as
        // quotes or groups that grow with each saving.
        EXPECT_TRUE(WriteRtf(ReadLetter(written)) == written) << written << WriteRtf(ReadLetter(written));
    }

    // The result of this field reaches over several paragraphs, and the last of them ends outside
    // its group. The field must still be written once and not once for each paragraph.
    const std::string contents =
        WriteRtf(ReadLetter("{\\rtf1 a\\par{\\field{\\*\\fldinst TOC}{\\fldrslt\\pard\\li100 one\\par"
                            "\\pard\\li200 two\\par three}}\\par\\pard b\\par}"));
    EXPECT_EQ(Count(contents, "TOC"), 1) << contents;
    const C_TextDocument again = ReadLetter(contents);
    EXPECT_EQ(TextOf(again), u"a\none\ntwo\nthree\nb\n");
    EXPECT_EQ(again.GetParagraph(2).format->left, 200);
    EXPECT_EQ(again.GetParagraph(3).format->left, 200) << "the paragraph ends behind the field, which described it";
    EXPECT_EQ(again.GetParagraph(4).format->left, 0);
}

TEST(OtherPrograms, TheirTextsKeepTheirLooks)
{
    // Colour 0 is black here, but as a background it means "none".
    const C_TextDocument black =
        ReadLetter("{\\rtf1{\\colortbl\\red0\\green0\\blue0;\\red255\\green255\\blue255;}\\cb0\\cbpat0 a\\par}");
    EXPECT_EQ(black.GetFormat(0)->background, kAutomaticColour);
    EXPECT_EQ(black.GetParagraph(0).format->shading.GetColour(), kAutomaticColour);

    const C_TextDocument letters =
        ReadLetter("{\\rtf1\\ansi\\ansicpg1251{\\fonttbl{\\f0 Arial;}{\\f1 David;}{\\f2 Mincho;}}"
                   "\\rtlch\\af1\\afs48\\ab\\ltrch\\dbch\\af2\\loch\\f0\\fs20 "
                   "\\'c8\\'ec\\'ff \\u1488?\\u1489? \\u26085?\\par}");
    EXPECT_EQ(TextOf(letters), u"Имя \u05D0\u05D1 \u65E5\n");
    // The places follow from the text: 0 to 2 are Cyrillic, 4 and 5 Hebrew, and 7 is the Japanese
    // letter. All looks have to hold in the saved letter as well.
    for (const C_TextDocument& document : {letters, ReadLetter(WriteRtf(letters))}) {
        EXPECT_EQ(document.GetFormat(0)->size, 200);
        EXPECT_EQ(document.GetFormat(4)->face, u"David");
        EXPECT_EQ(document.GetFormat(4)->size, 480);
        EXPECT_EQ(document.GetFormat(4)->style, uint32_t{kBold});
        EXPECT_EQ(document.GetFormat(7)->face, u"Mincho");
    }
    EXPECT_EQ(Count(WriteRtf(letters), "\\afs48\\ab"), 1) << WriteRtf(letters);

    // Boxes and notes look like the text around them, until they say more. Headers stand in no text.
    const struct
    {
        const char* story;
        int32_t size; // of its first letter
    } stories[] = {
        {"{\\shp{\\*\\shpinst\\shpright900\\shpbottom900{\\sp{\\sn shapeType}{\\sv 202}}{\\shptxt a\\par}}}", 200},
        {"{\\super\\chftn{\\footnote\\chftn a}}", 200},
        {"{\\super\\chftn{\\footnote\\chftn\\pard\\plain\\fs18 a}}", 180},
        {"{\\footnote\\pard\\plain\\fs18 a}", 180},
        {"{\\header a}", 240},
    };
    for (const auto& c : stories) {
        const C_TextDocument letter = ReadLetter("{\\rtf1\\qr\\fs20 Dear" + std::string(c.story) + "\\par}");
        const std::shared_ptr<const TextStory> header = letter.lastSection->headers[kHeader];
        // "Dear" takes the places 0 to 3, so the box or note is the object at 4. A header is no
        // object in the text and is found in the section.
        const ParagraphPtr first = header ? header->front() : letter.GetFormat(4)->object->story.front();
        // A box or note starts with the \fs20 around it, and \plain\fs18 replaces this by 180. The
        // header begins with the usual 240 instead.
        EXPECT_EQ(first->GetFormat(0)->size, c.size) << c.story;
        // The size is taken over from the text around, but not the raised look of \super, nor the
        // \qr of the paragraph, which is checked next.
        EXPECT_EQ(first->GetFormat(0)->style, 0u) << c.story;
        EXPECT_EQ(first->format->alignment, TextAlignment::Left) << c.story;
    }

    C_TextDocument page;
    ReadHtml("<p style='line-height:107%'>a</p>", page);
    EXPECT_EQ(page.GetParagraph(0).format->lineHeight, 0);
    // The percentage has to become a multiple of a line, where 240 means single, and not a fixed
    // height. A fixed one would cut off larger letters.
    EXPECT_NEAR(page.GetParagraph(0).format->lineMultiple, 240, 30);
}

TEST(OtherPrograms, TheirLinesAndParagraphsAreAsFarApart)
{
    // Both paragraphs have the same borders, so they share one box with no line between them. It
    // adds 20 + 80 above and 20 + 80 below, which is 200.
    constexpr char kBox[] = "\\pard\\brdrt\\brdrs\\brdrw20\\brsp80\\brdrb\\brdrs\\brdrw20\\brsp80 a\\par b\\par";
    const struct
    {
        std::string letter;
        // Normally the spaces of both paragraphs add up: 2 * (240 + 200) = 880. With \htmautsp the
        // larger one counts between them, so it is 240 + 240 + 200 = 680, and with \sa300 it is
        // 240 + 300 + 300 = 840.
        int32_t more; // than two lines
    } cases[] = {
        {"\\pard\\sb240\\sa200 a\\par b\\par", 880},
        {"\\htmautsp\\pard\\sb240\\sa200 a\\par b\\par", 680},
        {"\\htmautsp\\pard\\sb240\\sa300 a\\par b\\par", 840},
        {kBox, 200},
    };
    // Measures a letter in the flow without pages. Two plain lines are subtracted below, so that
    // the expected numbers do not depend on the font that is used.
    const auto GetHeight = [](const std::string& letter) {
        const C_TextDocument document = ReadLetter("{\\rtf1 " + letter + "}");
        return C_DocumentLayout(document).GetFlow().GetHeight();
    };
    const C_TextDocument framed = ReadLetter(std::string("{\\rtf1 ") + kBox + "}");
    C_DocumentLayout pages(framed);
    pages.SetView(C_DocumentLayout::View::Pages, 0);
    EXPECT_EQ(pages.GetPages()[0].parts[0].to, pages.GetFlow().GetHeight()) << "the last border is on the page";
    const int32_t lines = GetHeight("a\\par b\\par");
    for (const auto& c : cases)
        EXPECT_EQ(GetHeight(c.letter) - lines, c.more) << c.letter;
    // \fs200 means 100 points or 2000 units, so a line of this font is about 1.22 times as high as
    // its size. A few units are left for rounding.
    EXPECT_NEAR(GetHeight("{\\fonttbl{\\f0 Calibri;}}\\f0\\fs200 a\\par"), 2441, 3) << "a line of this usual font";
    const std::string picture = "{\\pict\\pngblip\\picwgoal800\\pichgoal8000 89504e47}\\par";
    // \sl480\slmult1 doubles the line, but the picture of 8000 must not become 16000. What is
    // added is one line of text, half of the two lines measured above.
    EXPECT_EQ(GetHeight("\\sl480\\slmult1 " + picture) - GetHeight(picture), lines / 2) << "only letters stand apart";
}

// Some programs write only how a style differs from the one that it is based on, and only how a text differs from both.
TEST(OtherPrograms, TheirStylesCanBeBasedOnOthers)
{
    // Style 1 stands before style 2, on which it is based, so a base may be defined later than the
    // styles that need it. "one" gets its bold look from style 1, italic and centred from 2, and
    // Georgia with 11 points from 0.
    const C_TextDocument letter = ReadLetter(
        "{\\rtf1\\deff0{\\fonttbl{\\f0 Arial;}{\\f1 Georgia;}}{\\stylesheet{\\s0\\f1\\fs22 Normal;}"
        "{\\s1\\sbasedon2\\snext0\\b Title;}{\\s2\\sbasedon0\\snext0\\qc\\i Heading;}{\\s3\\fs22\\b\\sbasedon0 Whole;}}"
        "\\pard\\plain\\s1\\b one\\par\\pard\\plain\\s3 two {\\plain three}\\par}");
    const S_CharacterFormat& title = *letter.GetFormat(0);
    EXPECT_EQ(title.face, u"Georgia");
    EXPECT_EQ(title.size, 220);
    EXPECT_EQ(title.style, uint32_t{kBold | kItalic});
    EXPECT_EQ(letter.GetParagraph(0).format->alignment, TextAlignment::Centre);
    EXPECT_EQ(letter.styles.at(1).character.size, 220);
    // Style 3 repeats the \fs22 of its base instead of leaving it out. Here a text that states no
    // size has the 240 of \plain, not the 220 of its style, unlike "one" above.
    EXPECT_EQ(letter.GetFormat(5)->size, 240);

    // Other programs take missing properties of a text from its style, so "b" must switch them off.
    const std::string plain = WriteRtf(
        ReadLetter("{\\rtf1{\\colortbl;\\red255\\green0\\blue0;}{\\stylesheet{\\s0 Normal;}{\\s1\\i\\cf1 Quote;}}"
                   "\\pard\\plain\\s1\\i a\\i0 b\\par\\pard\\s0 c\\par}"));
    // "b" is neither italic nor red, while its style is both. Without \i0\cf0 a program that adds
    // the style to the text would show it in italic and red.
    EXPECT_EQ(Count(plain, "\\i0\\cf0 b"), 1) << plain;
    EXPECT_EQ(Count(plain, "\\pard\\s0"), 1) << plain;
    EXPECT_TRUE(WriteRtf(ReadLetter(plain)) == plain) << WriteRtf(ReadLetter(plain));

    // They also take missing properties of a style from its base style, whose number must therefore be written.
    const std::string written = WriteRtf(letter);
    EXPECT_EQ(Count(written, "\\sbasedon2"), 1) << written;
    EXPECT_EQ(Count(written, "\\sbasedon0"), 2) << written;
    EXPECT_TRUE(WriteRtf(ReadLetter(written)) == written);

    // What a style has in common with style 0 counts as not stated, so a style on the left can't be based on this one.
    const std::string left =
        WriteRtf(ReadLetter("{\\rtf1{\\stylesheet{\\s0 Normal;}{\\s1\\qc\\li700\\sbasedon0 Middle;}"
                            "{\\s2\\ql\\li0\\sbasedon1 Left;}}\\pard\\s2 one\\par}"));
    // \ql and \li0 are also what style 0 has, so they would be left out. Based on style 1, "Left"
    // would then come back centred and with an indent of 700.
    EXPECT_EQ(Count(left, "\\sbasedon1"), 0) << left;
}

TEST(OtherPrograms, UnknownContentIsKept)
{
    // The value of fillBlip is a whole group with a picture in it. It has to come back as it was,
    // and so does the text of the same box, so two cases use this letter.
    constexpr char kBox[] = "{\\shp{\\*\\shpinst\\shpright900\\shpbottom900{\\sp{\\sn shapeType}{\\sv 202}}"
                            "{\\sp{\\sn fillBlip}{\\sv {\\pict\\pngblip 89504e47}}}{\\shptxt in it\\par}}}";
    const struct
    {
        std::string letter;
        // Mostly the words come back as they were, but some change their form: \paperh5000 is
        // saved with the section as \pghsxn5000, and \sbauto1 becomes the space \sb280. The order
        // can change too, as with \viewbksp1, which is written before the background.
        const char* kept;
    } cases[] = {
        {"\\margmirror\\gutter500 a", "\\margmirror\\gutter500"},
        {"\\formprot a", "\\formprot"},
        {"\\paperw8000\\paperh5000 a label", "\\pghsxn5000"},
        {"\\landscape\\sectd\\pgwsxn15840\\pghsxn12240\\lndscpsxn a\\sect\\sectd\\pgwsxn12240\\pghsxn15840 b",
         "\\lndscpsxn"},
        {"\\sectd\\lndscpsxn\\pgwsxn11906\\pghsxn8391 a small page", "\\lndscpsxn"},
        {"\\b a {\\plain\\fs96{\\field{\\*\\fldinst FORMCHECKBOX}{\\fldrslt}}}b", "\\fs96{\\field"},
        {"\\hyphauto1\\useltbaln\\htmautsp a", "\\htmautsp"},
        {"\\ftnstart5 a", "\\ftnstart5"},
        {"{\\*\\background{\\shp{\\*\\shpinst}}}\\viewbksp1 a", "\\viewbksp1{\\*\\background{\\shp{\\*\\shpinst}}}"},
        {"{\\*\\ftnsep\\chftnsep}a", "{\\*\\ftnsep\\chftnsep}"},
        {"{\\stylesheet{\\s6\\ilvl5 Heading 6;}}a", "\\ilvl5"},
        {"{\\fonttbl{\\f0 Carlito{\\*\\falt Calibri};}}a", "Carlito{\\*\\falt Calibri}"},
        {"a\\par" + std::string(kBox) + "\\par\\sect b", "\\par\\sect"},
        {"{\\object{\\*\\objdata 0}{\\result{\\pict\\pngblip\\picwgoal800\\pichgoal800\\piccropl-10 89504e47}}}",
         "\\picwgoal800"},
        {"a\\par\\sect\\sectd\\sbkodd b", "\\sbkodd"},
        {"\\sectd\\linemod1\\linecont a", "\\linemod1\\linecont"},
        {"\\sectd\\pgbrdropt32\\pgbrdrt\\brdrs\\brdrw45\\brsp480 a", "\\pgbrdropt32\\pgbrdrt\\brdrs\\brdrw45\\brsp480"},
        {"{\\shad a}{\\outl b}{\\embo c}{\\impr d}", "\\impr"},
        {"{\\*\\atrfstart 1}a{\\*\\atrfend 1}", "{\\*\\atrfend 1}"},
        {"\\pard\\brdrb\\brdrthtnsg\\brdrw45 a\\par", "\\brdrb\\brdrthtnsg\\brdrw45"},
        {"\\trowd\\clbrdrt\\brdroutset\\brdrw15\\cellx500\\intbl a\\cell\\row\\pard", "\\clbrdrt\\brdroutset"},
        {"\\pard\\qc\\li720 the last line, which nothing ends", "\\qc\\li720"},
        {"\\pard\\sb0\\sbauto1 a", "\\sb280"},
        {kBox, "{\\sp{\\sn fillBlip}{\\sv {\\pict\\pngblip 89504e47}}}"},
        {kBox, "in it"},
    };
    for (const auto& c : cases) {
        const std::string written = WriteRtf(ReadLetter("{\\rtf1 " + c.letter + "}"));
        // Exactly one: words that are kept as they were and also written from the document would
        // stand in the file twice.
        EXPECT_EQ(Count(written, c.kept), 1) << c.letter << ": " << written;
        EXPECT_TRUE(WriteRtf(ReadLetter(written)) == written) << c.letter;
    }
    const C_TextDocument yellow =
        ReadLetter("{\\rtf1{\\*\\background{\\shp{\\*\\shpinst{\\sp{\\sn fillColor}{\\sv 65535}}}}}\\viewbksp1 a}");
    // The number has red in its lowest byte: 65535 is 0x00FFFF, so red and green are full and blue
    // is 0, which gives yellow.
    EXPECT_EQ(yellow.pageColour, 0xFFFFu);
    const C_TextDocument letters = ReadLetter("{\\rtf1\\fs24{\\rtlch\\afs96\\ltrch\\loch\\dbch\\afs96\\ab\\u27491?}a}");
    EXPECT_EQ(letters.GetFormat(0)->size, 960);
    EXPECT_EQ(letters.GetFormat(0)->style, uint32_t{kBold});
    EXPECT_EQ(letters.GetFormat(1)->size, 240);
}

TEST(OtherPrograms, TheirTablesWithinCellsSayWhereTheyAre)
{
    const std::string written = WriteRtf(ReadLetter(
        "{\\rtf1\\trowd\\cellx5000\\pard\\intbl\\itap2 a\\nestcell{\\*\\nesttableprops\\trowd\\cellx900\\nestrow}"
        "b\\nestcell{\\*\\nesttableprops\\trowd\\cellx900\\nestrow}\\pard\\intbl c\\cell\\row\\pard end\\par}"));
    // The letter states \itap2 once for both inner rows, but each row is written with its own. The
    // outer cell with "c" lies less deep and gets none.
    EXPECT_EQ(Count(written, "\\pard\\intbl\\itap2"), 2) << written;
}

TEST(OtherPrograms, TheirOpenChangesKeepTheirAuthors)
{
    C_RichTextEngine engine;
    // The numbers behind \revauth and \revauthdel count the names in \revtbl from 0, so 1 is Anna
    // and 2 is Otto. The times are kept as the plain numbers that they are.
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1{\\*\\revtbl{Unknown;}{Anna;}{Otto;}}a{\\revised\\revauth1\\revdttm77 new}"
                                 "{\\deleted\\revauthdel2\\revdttmdel88 old}z\\par}"));
    // Place 6 lies within the deleted "old", between "l" and "d". What is typed there splits the
    // deleted text, and both parts have to stay deleted while the "x" is not.
    engine.SetCaret(6);
    engine.Type(u"x"); // this is not part of the text that was deleted
    const C_TextDocument again = ReadLetter(engine.GetRtfText());
    EXPECT_EQ(Count(engine.GetRtfText(), " new}"), 1) << "the group ends it for other programs";
    EXPECT_EQ(TextOf(again), u"anewolxdz\n");
    const S_CharacterFormat& added = *again.GetFormat(1);
    ASSERT_TRUE(added.inserted);
    EXPECT_EQ(added.inserted->author, u"Anna");
    EXPECT_EQ(added.inserted->time, 77);
    ASSERT_TRUE(again.GetFormat(4)->deleted);
    EXPECT_EQ(again.GetFormat(4)->deleted->author, u"Otto");
    // The deletion is kept apart from the look of the text, so no line through the letters may
    // turn up in the style.
    EXPECT_EQ(again.GetFormat(4)->style, 0u);
    EXPECT_FALSE(again.GetFormat(6)->deleted);
    EXPECT_FALSE(again.GetFormat(8)->inserted || again.GetFormat(8)->deleted);
}

TEST(OtherPrograms, TheirNotesMayHaveSignsOfTheirOwn)
{
    // The sign stands twice in the letter, in the text and at the start of the note. Both belong
    // to the note, so neither may be left as a letter in the text.
    constexpr std::string_view kNote = "{\\super\\chftn{\\footnote\\pard{\\super\\chftn} note}}";
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1 a" + std::string(kNote) + "b{\\super *{\\footnote\\pard{\\super *} note}}c" +
                                 std::string(kNote) + "\\par}"));
    // The second round uses the letter that the engine has written itself, with the same
    // expectations.
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(TextOf(engine.GetDocument()), u"a\uFFFCb\uFFFCc\uFFFC\n");
        // The flow is asked for first, so that the letter is laid out before the signs are taken
        // from the context of the layout.
        engine.GetLayout().GetFlow();
        std::u16string signs;
        for (const TextPlace note : {1, 3, 5})
            signs += engine.GetLayout().GetContext().GetObjectText(*engine.GetObject(note));
        // A note with a sign of its own takes no number, so the one behind it is 2 and not 3.
        EXPECT_EQ(signs, u"1*2");
        EXPECT_EQ(Count(engine.GetRtfText(), " note}"), 3) << "no empty paragraph behind it";
        ASSERT_TRUE(engine.LoadBytes(engine.GetRtfText()));
    }
}

TEST(OtherPrograms, TheirBoxesChangeNoPages)
{
    // The box, the note and the unknown group each have section words of their own. None may reach
    // the section of the letter, which would otherwise get a width of 500, three columns or the
    // header "none".
    const C_TextDocument letter =
        ReadLetter("{\\rtf1\\sectd\\titlepg\\pgwsxn9000{\\headerf "
                   "Acme\\par}{\\shp{\\*\\shpinst\\shpright900\\shpbottom900{\\sp{\\sn "
                   "shapeType}{\\sv 202}}{\\shptxt\\pard one\\sect\\sectd\\pgwsxn500{\\headerf none\\par}two\\par}}}"
                   "{\\footnote\\sectd a note}{\\*\\unknown\\sectd\\cols3}text\\par}");
    EXPECT_EQ(letter.GetParagraphs().size(), 1u);
    const TextStory& box = letter.GetFormat(0)->object->story;
    // In the box, \sect ends a paragraph like \par, so "one" and "two" are two paragraphs.
    ASSERT_EQ(box.size(), 2u);
    EXPECT_EQ(box[1]->text, u"two");
    const S_SectionFormat& section = *letter.lastSection;
    EXPECT_TRUE(section.hasTitlePage);
    EXPECT_EQ(section.pageWidth, 9000);
    EXPECT_EQ(section.columns, 1);
    ASSERT_TRUE(section.headers[kFirstHeader]);
    EXPECT_EQ((*section.headers[kFirstHeader])[0]->text, u"Acme");
    // The end of the section in the box moves the text in the program that wrote it, so it stays there.
    const std::string written = WriteRtf(letter);
    // "\\sect" is also counted in each "\\sectd", so the difference gives the real ends of
    // sections. The one that is left is in the box.
    EXPECT_EQ(Count(written, "\\sect") - Count(written, "\\sectd"), 1) << written;
    EXPECT_EQ(WriteRtf(ReadLetter(written)), written);
}

// Some programs show no empty paragraph before the end of a section unless it has an end of its own.
TEST(OtherPrograms, TheirBlankLinesBeforeSectionsStay)
{
    const struct
    {
        const char* text;
        // An empty paragraph with its own \par keeps it. One that is merely described by \pard
        // before \sect is written with its properties but without \par. If \sect follows right
        // behind \par, there is no empty paragraph, and the \par is not written either.
        const char* saved;
    } cases[] = {
        {"one\\par\\pard\\par\\sect\\sectd two", "\\par\\sect\n"},
        {"one\\par\\pard\\plain\\sect\\sectd two", "ql\\nowidctlpar\\sect\n"},
        {"\\trowd\\cellx900\\intbl one\\cell\\row\\pard\\sect\\sectd two", "ql\\nowidctlpar\\sect\n"},
        {"one\\par\\sect\\sectd two", " one\\sect\n"},
    };
    for (const auto& c : cases) {
        const std::string written = WriteRtf(ReadLetter(std::string("{\\rtf1 ") + c.text + "\\par}"));
        EXPECT_EQ(Count(written, c.saved), 1) << c.text << "\n" << written;
        EXPECT_TRUE(WriteRtf(ReadLetter(written)) == written) << WriteRtf(ReadLetter(written));
    }
}

// Other programs need these words to show what stands in and beside a text where it was.
TEST(OtherPrograms, TheyFindBoxesAndBordersInTheirPlaces)
{
    // Three groups stay open at the end: the text, the instructions and the shape. The cases put
    // the text in and close them with "}}}", so that one box can also be put into another.
    const std::string box =
        "{\\shp{\\*\\shpinst\\shpright900\\shpbottom900\\shpwr2\\shpwrk3{\\sp{\\sn shapeType}{\\sv 202}}"
        "{\\sp{\\sn posrelh}{\\sv 1}}{\\shptxt ";
    const struct
    {
        std::string text;
        const char* saved;
        // 0 is for words that must not be written. The other words are needed even where the
        // letter left them out: one border brings \brdrnone for a side without one, and a
        // paragraph without \widctlpar says \nowidctlpar. \widowctrl for the whole letter becomes
        // \widctlpar at the paragraph.
        int32_t count;
    } cases[] = {
        {box + "one\\par}}}", "\\shpwrk3", 1},
        {box + "one\\par}}}", "\\shpbxpage", 0}, // it would also move pictures in the box
        {box + box + "one\\par}}}\\par}}}", "\\shpz0", 1},
        {"\\brdrt\\brdrs\\brdrw10 one", "\\brdrb\\brdrnone", 1},
        {"{\\field{\\*\\fldinst MACROBUTTON None here}}", "\\fs24}}", 1},
        {"{\\super{\\field{\\*\\fldinst PAGE}}}", "{\\fldrslt 1}}}", 1}, // the group of \\super ends behind it
        {"\\widctlpar one", "\\widctlpar", 1},
        {"\\widowctrl one", "\\widctlpar", 1},
        {"one", "\\nowidctlpar", 1},
    };
    for (const auto& c : cases) {
        const std::string written = WriteRtf(ReadLetter("{\\rtf1 " + c.text + "\\par}"));
        EXPECT_EQ(Count(written, c.saved), c.count) << c.saved << "\n" << written;
        EXPECT_TRUE(WriteRtf(ReadLetter(written)) == written) << WriteRtf(ReadLetter(written));
    }
}

TEST(OtherPrograms, TheirMarginsMayStandInTheStyleSheet)
{
    const C_TextDocument letter =
        ReadLetter("{\\rtf1{\\stylesheet{\\s0 Normal;}\\margl2000}{\\*\\unknown\\margl500}\\sectd text\\par}");
    // \margl2000 counts for the letter although it stands in the group of the styles, and \sectd
    // takes it over. \margl500 is in a group that the reader does not know, so it must have no
    // effect.
    EXPECT_EQ(letter.lastSection->left, 2000);
}

TEST(OtherPrograms, TheirTextsKeepTheirDirection)
{
    const std::string written = WriteRtf(ReadLetter("{\\rtf1{\\stylesheet{\\s0 Normal;}{\\s1\\rtlpar\\shad Hebrew;}}"
                                                    "\\pard\\s1\\ltrpar one\\par\\pard\\s0 two\\par}"));
    // The first paragraph differs from its style in direction and shadow. Both must be switched
    // off in the file, or programs that add the style would turn the text round and shade it.
    EXPECT_EQ(Count(written, "\\ltrpar"), 1) << written;
    EXPECT_EQ(Count(written, "\\shad0"), 1) << written;
    EXPECT_FALSE(ReadLetter(written).GetParagraph(0).format->rightToLeft);
}

TEST(OtherPrograms, TheirRaisedTextsKeepTheirHeight)
{
    // The first number says how large the letters are. If it ends with 1, the height was chosen by the program.
    const struct
    {
        const char* raised;
        int32_t height, size;
        uint32_t style;
    } cases[] = {
        {"{\\*\\updnprop10000}\\up8", 80, 240, 0},
        {"{\\*\\updnprop7000}\\up5\\fs24", 50, 170, 0},
        {"{\\*\\updnprop6000}\\dn5", -50, 140, 0},
        {"{\\*\\updnprop5801}\\up8", 0, 240, kSuperscript},
        {"{\\*\\updnprop10000}\\up8\\up0\\super", 0, 240, kSuperscript},
    };
    for (const auto& c : cases) {
        const C_TextDocument letter = ReadLetter("{\\rtf1\\fs24 " + std::string(c.raised) + " a\\par}");
        for (const C_TextDocument& document : {letter, ReadLetter(WriteRtf(letter))}) {
            EXPECT_EQ(document.GetFormat(0)->raised, c.height) << c.raised;
            EXPECT_EQ(document.GetFormat(0)->size, c.size) << c.raised;
            EXPECT_EQ(document.GetFormat(0)->style, c.style) << c.raised;
        }
    }
}

TEST(OtherPrograms, TheirLinesUnderAndAroundWordsComeBack)
{
    for (const char* word : {"\\ulwave", "\\uldashdd", "\\ulthdash", "\\chbrdr\\brdrs\\brdrw15", "\\ulw", "\\scaps"}) {
        const std::string written = WriteRtf(ReadLetter("{\\rtf1 a{" + std::string(word) + " b}c\\par}"));
        EXPECT_EQ(Count(written, word), 1) << written;
    }
}

TEST(OtherPrograms, TheirNotesInCellsAreNoTables)
{
    const C_TextDocument letter =
        ReadLetter("{\\rtf1\\trowd\\cellx5000\\pard\\intbl a{\\footnote\\pard\\intbl\\chftn one\\par two}"
                   "\\cell\\row\\pard end\\par}");
    const TextStory& note = letter.GetFormat(1)->object->story;
    ASSERT_EQ(note.size(), 2u);
    // \intbl in a note speaks of the cell around the note. Inside the note both paragraphs have
    // the depth 0, so no second table is written.
    EXPECT_EQ(note[0]->depth + note[1]->depth, 0);
    EXPECT_EQ(Count(WriteRtf(letter), "\\trowd"), 1);
}

TEST(OtherPrograms, TheirStretchedTextsAreNotDoubled)
{
    const C_TextDocument letter = ReadLetter(
        "{\\rtf1{\\fonttbl{\\f0\\fcharset2 Wingdings;}}{\\shp{\\*\\shpinst\\shpright9000\\shpbottom900{\\sp{\\sn "
        "shapeType}"
        "{\\sv 136}}{\\sp{\\sn fillColor}{\\sv 255}}{\\sp{\\sn gtextUNICODE}{\\sv \\u1052?A}}{\\sp{\\sn wzName}"
        "{\\sv \\u1053?}}}}\\par}");
    const std::string written = WriteRtf(letter);
    // The letters of such a shape are the value of a property. They may come back there once, and
    // not a second time as a \shptxt, which is checked below.
    EXPECT_EQ(Count(written, "{\\sv \\u1052?A}"), 1) << written;
    EXPECT_EQ(Count(written, "{\\sv \\u1053?}"), 1) << written;
    EXPECT_EQ(Count(written, "fillColor}{\\sv 255}"), 1) << written;
    EXPECT_EQ(Count(written, "shptxt"), 0) << written;
    EXPECT_EQ(Count(written, "fcharset2"), 0) << "names in a font of signs are unreadable for others";
    EXPECT_TRUE(WriteRtf(ReadLetter(written)) == written) << WriteRtf(ReadLetter(written));
}

TEST(OtherPrograms, TheirFootersMayStandBeforeTheirSections)
{
    const C_TextDocument letter =
        ReadLetter("{\\rtf1{\\footer\\pard one\\par}\\sectd a\\par{\\footer\\pard two\\par}\\sect\\sectd b\\par}");
    // \sectd must not drop a footer that was read before it. The second footer comes behind the
    // last paragraph of the first section but before \sect, so it belongs to the section that
    // follows and "one" stays where it is.
    EXPECT_EQ((*letter.GetSection(0)->headers[kFooter])[0]->text, u"one");
    EXPECT_EQ((*letter.lastSection->headers[kFooter])[0]->text, u"two");
}

// A letterhead is on the same page as the paragraph that it belongs to, and the text leaves room for it.
TEST(OtherPrograms, TheirLetterheadsStandAboveTheText)
{
    constexpr char kHead[] = "{\\shp{\\*\\shpinst\\shpleft0\\shptop-900\\shpright3000\\shpbottom-300\\shpbypara\\shpwr3"
                             "{\\sp{\\sn shapeType}{\\sv 1}}}}";
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes(std::string("{\\rtf1 one\\par\\page ") + kHead + "two\\par}"));
    C_DocumentLayout& layout = engine.GetLayout();
    layout.SetView(C_DocumentLayout::View::Pages, 0);
    // "one" and its end take the places 0 to 3 and the \page is at 4, so the shape is at 5.
    const TextPlace shape = 5;
    ASSERT_TRUE(engine.GetObject(shape));
    EXPECT_EQ(layout.GetObjectBox(shape).y, layout.GetCaret(shape).y - 900);
    // The shape begins 900 above its paragraph. If the text began at its usual place, the shape
    // could reach over the top of the second page, so the text has to move down.
    EXPECT_GT(layout.GetObjectBox(shape).y, layout.GetPages()[1].top);

    // The layout from above is used again without a new SetView, so both the reference and the
    // view with pages have to outlast the loading of another letter.
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1\\margt1000{\\header{\\shp{\\*\\shpinst\\shpright3000\\shpbottom2500\\shpwr2"
                                 "{\\sp{\\sn shapeType}{\\sv 1}}}}head\\par}one\\par}"));
    // The upper margin alone would let the text begin at 1000. The shape in the header is 2500
    // high, and the text has to start below it, at 3208 or later.
    EXPECT_GE(layout.GetCaret(0).y - layout.GetPages()[0].top, 708 + 2500);
}

} // namespace
} // namespace client
