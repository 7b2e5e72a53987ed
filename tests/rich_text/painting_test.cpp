// What documents look like, where the layout alone does not tell.
#include "rich_text/engine.h"
#include "rich_text/painter.h"

#include "graphics/drawing/offscreen.h"

#include <gtest/gtest.h>

#include <map>
#include <ranges>

namespace client {
namespace {

// At 96 dots per inch a dot is 1440 / 96 = 15 twips, so the surface shows 4500 by 600 twips. Ink
// beyond that is lost, which is why the texts and cells of these tests are kept small.
constexpr int32_t kWidth = 300, kHeight = 40;

// The columns and rows of all inked dots.
std::vector<std::pair<int32_t, int32_t>> FindInk(const std::string& text, bool showsMarks = false)
{
    constexpr COLORREF kWhite = 0xFFFFFF;
    C_RichTextEngine engine;
    // The text follows \fs48 directly, so callers begin it with a blank or a backslash; a digit or
    // letter there would become part of that control word. The letters are 24 points or 32 dots
    // high, which the 40 rows can hold.
    EXPECT_TRUE(engine.LoadBytes("{\\rtf1\\pard\\fs48" + text + "\\par}"));
    engine.GetLayout().SetView(C_DocumentLayout::View::Window, 4000);
    C_OffscreenDC surface;
    surface.CreateDrawingSurface(kWidth, kHeight);
    surface.Fill(kWhite);
    const S_PaintOptions options{.showsMarks = showsMarks};
    C_DocumentPainter(surface.m_hDC, 96, options).Paint(engine.GetLayout(), 0, 0, {0, 0, kWidth, kHeight});
    std::vector<std::pair<int32_t, int32_t>> inked;
    // Columns are the outer loop, so the dots come out in one fixed order and two paintings are
    // equal exactly when their lists are. Colours are not kept: a grey dot at the edge of a letter
    // counts as much as a black one.
    for (int32_t x = 0; x < kWidth; ++x)
        for (int32_t y = 0; y < kHeight; ++y)
            if (platform::GetPixel(surface.m_hDC, x, y) != kWhite)
                inked.emplace_back(x, y);
    return inked;
}

// How many dots of each column are inked.
std::vector<int32_t> Paint(const std::string& text, bool showsMarks = false)
{
    // FindInk gives columns from 0 to kWidth - 1, so each fits as an index. Columns without ink
    // stay 0, which lets tests look for edges and gaps.
    std::vector<int32_t> inked(kWidth);
    for (const auto& [x, y] : FindInk(text, showsMarks))
        ++inked[static_cast<size_t>(x)];
    return inked;
}

// Each look is painted alone and its dots serve as the key of a map, so every look is compared
// with all before it without a loop over pairs. A new look must differ in where its ink is, as a
// change of colour alone would not count.
TEST(DocumentPainting, EachLookDiffersFromAllOthers)
{
    // The cell reaches from 150 to 1500 twips, that is from dot 10 to dot 100. The last \pard
    // leaves the table, so that the \par which FindInk adds belongs to a usual paragraph.
    const auto row = [](const std::string& cell) {
        return "\\fs12\\trowd\\trgaph0\\trleft150" + cell + "\\cellx1500\\pard\\intbl ab\\cell\\row\\pard";
    };
    // Continues the control words for a side and a kind of line, which must come first: the width
    // of 20 twips applies to the border named last.
    const std::string border = "\\brdrw20 ab cd";
    const std::string looks[] = {
        " ab cd",
        "\\ul ab cd",
        "\\ulw ab cd",
        "\\uld ab cd",
        "\\uldash ab cd",
        "\\uldashd ab cd",
        "\\uldashdd ab cd",
        "\\ulldash ab cd",
        "\\ulwave ab cd",
        "\\ululdbwave ab cd",
        "\\ulth ab cd",
        "\\ulthd ab cd",
        "\\ulthdash ab cd",
        "\\ulhwave ab cd",
        "\\uldb ab cd",
        "\\strike ab cd",
        " ab{\\super cd}",
        " ab{\\sub cd}",
        " ab{\\up8 cd}",
        "\\caps ab cd",
        "\\scaps ab cd",
        "\\b ab cd",
        "\\i ab cd",
        "\\expndtw60 ab cd",
        " ab {\\v hidden} cd",
        "\\chbrdr\\brdrs" + border,
        "\\chbrdr\\brdrdb" + border,
        "\\brdrb\\brdrs" + border,
        "\\brdrb\\brdrdb" + border,
        "\\brdrb\\brdrdot" + border,
        "\\brdrb\\brdrdash" + border,
        "\\li300\\brdrl\\brdrs" + border,
        "\\brdrr\\brdrs" + border,
        "\\tx2000 ab\\tab cd",
        "\\tldot\\tx2000 ab\\tab cd",
        "\\tlmdot\\tx2000 ab\\tab cd",
        "\\tlhyph\\tx2000 ab\\tab cd",
        "\\tlul\\tx2000 ab\\tab cd",
        "\\tleq\\tx2000 ab\\tab cd",
        "\\tqr\\tx2000 \\tab ab cd",
        "\\tqc\\tx1500 \\tab ab cd",
        "\\qr ab cd",
        "\\qc ab cd",
        row(""),
        row("\\cltxbtlr"),
        row("\\cltxtbrl"),
        row("\\clbrdrt\\brdrs\\brdrw20"),
        row("\\clbrdrl\\brdrs\\brdrw20"),
        row("\\clbrdrl\\brdrdot\\brdrw20"),
        row("\\clshdng10000"),
    };
    std::map<std::vector<std::pair<int32_t, int32_t>>, std::string> seen;
    for (const std::string& look : looks) {
        // When the dots are known already, emplace changes nothing and gives the entry that is
        // there, so the message can name both looks.
        const auto [former, isNew] = seen.emplace(FindInk(look), look);
        EXPECT_TRUE(isNew) << look << " looks like " << former->second;
    }
    // Hidden text must take no room either: the letters after it stand in the same columns as if
    // it had never been written.
    EXPECT_EQ(Paint(" ab{\\v hidden}cd"), Paint(" abcd"));
}

// Each page differs from an empty one in one place, which is given in twips.
TEST(DocumentPainting, PagesShowWhatStandsAroundTheirText)
{
    // One dot is 15 twips, so a page of A4 size, 11906 by 16838 twips, becomes 793 by 1122 dots;
    // the divisions drop the rest.
    constexpr int32_t kDpi = 96, kDot = 1440 / kDpi, kPageWidth = 11906 / kDot, kPageHeight = 16838 / kDot;
    // The letters are only 1 point high but the lines at least 10000 twips, so the columns are
    // tall while their text leaves hardly any ink.
    const std::string columns = "\\sectd\\cols2\\linebetcol\\pard\\fs2\\sl10000\\slmult0\\par\\column\\par";
    const struct
    {
        const char* about;
        std::string text;
        // Left, top, right and bottom. The border at the left, for example, ends 100 twips before
        // the text at 1417 and is 40 wide: 1417 - 100 = 1317 and 1317 - 40 = 1277. At the right
        // the text ends at 11906 - 1417 = 10489, so the border goes from 10589 to 10629.
        RECT place;
    } cases[] = {
        {"a header", "{\\header\\fs24 MMMMMM\\par}", {1417, 708, 3500, 1100}},
        {"a footer", "{\\footer\\fs24 MMMMMM\\par}", {1417, 15700, 3500, 16200}},
        {"the line above a note", "{\\v a}{\\footnote\\fs2\\par}", {1417, 15000, 4297, 15704}},
        {"a border at the upper edge", "\\pgbrdropt32\\pgbrdrt\\brdrs\\brdrw40\\brsp400", {0, 400, 11906, 440}},
        {"a border at the left of the text", "\\pgbrdrl\\brdrs\\brdrw40\\brsp100", {1277, 1417, 1317, 15704}},
        {"a border at the right of the text", "\\pgbrdrr\\brdrs\\brdrw40\\brsp100", {10589, 1417, 10629, 15704}},
        {"a line between columns", columns, {5900, 1417, 6010, 15704}},
    };
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        ASSERT_TRUE(engine.LoadBytes("{\\rtf1\\pard\\plain\\fs2" + c.text + "}"));
        engine.GetLayout().SetView(C_DocumentLayout::View::Pages, 0);
        C_OffscreenDC surface;
        surface.CreateDrawingSurface(kPageWidth, kPageHeight);
        surface.Fill(0xFFFFFF);
        C_DocumentPainter(surface.m_hDC, kDpi, {}).PaintPage(engine.GetLayout(), 0, 0, 0);
        int32_t inside = 0, outside = 0;
        for (int32_t y = 0; y < kPageHeight; ++y) {
            for (int32_t x = 0; x < kPageWidth; ++x) {
                if (platform::GetPixel(surface.m_hDC, x, y) == 0xFFFFFF)
                    continue;
                const POINT place = {x * kDot, y * kDot};
                // A dot covers 15 twips from its own place on, so one that begins up to a dot
                // before the edge may still touch it. A border at 400 can begin in dot 26, whose
                // place is 390.
                const bool isInside = place.x >= c.place.left - kDot && place.x <= c.place.right &&
                                      place.y >= c.place.top - kDot && place.y <= c.place.bottom;
                ++(isInside ? inside : outside);
            }
        }
        EXPECT_GT(inside, 20) << c.about;
        EXPECT_LT(outside, 10) << c.about; // a note has a tiny number
    }
}

TEST(DocumentPainting, APageLeftBlankBeforeAChapterHasNoHeader)
{
    // These sizes hide the ones of the file. At 24 dots per inch a dot is 60 twips, which makes
    // the page 11906 / 60 = 198 by 16838 / 60 = 280 dots.
    constexpr int32_t kDpi = 24, kWidth = 198, kHeight = 280;
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1{\\header\\fs48 MMMMMM\\par}one\\par\\sect\\sectd\\sbkodd three\\par}"));
    engine.GetLayout().SetView(C_DocumentLayout::View::Pages, 0);
    // \sbkodd lets the chapter begin on an odd page, so after "one" on the first page the second
    // stays blank. The first is painted too, as it proves that the header is seen at all.
    for (const size_t page : {0, 1}) {
        C_OffscreenDC surface;
        surface.CreateDrawingSurface(kWidth, kHeight);
        surface.Fill(0xFFFFFF);
        C_DocumentPainter(surface.m_hDC, kDpi, {}).PaintPage(engine.GetLayout(), page, 0, 0);
        bool isWhite = true;
        for (int32_t y = 0; y < kHeight; ++y) {
            for (int32_t x = 0; x < kWidth; ++x)
                isWhite &= platform::GetPixel(surface.m_hDC, x, y) == 0xFFFFFF;
        }
        EXPECT_EQ(isWhite, page == 1);
    }
}

TEST(DocumentPainting, TheDotOfANumberIsOnTheSideOfItsText)
{
    const std::string number = "{\\pntext 1.\\tab}{\\*\\pn\\pnlvlbody\\pndec{\\pntxta .}}";
    // Measures from the column with the most ink, the stem of the 1, to the end of the ink. With
    // the dot at the right of the 1 this room is larger than with the dot at its left.
    const auto roomRightOfTheOne = [](const std::vector<int32_t>& inked) {
        // The base of a reverse iterator is one place further on: if the last ink is in column 20,
        // this points to column 21.
        const auto end = std::ranges::find_if(std::views::reverse(inked), [](int32_t dots) { return dots > 0; }).base();
        return end - std::ranges::max_element(inked);
    };
    EXPECT_LT(roomRightOfTheOne(Paint("\\rtlpar" + number)), roomRightOfTheOne(Paint(number)));
}

// The rows have lines around the whole box but none between neighbouring cells. Something must be
// painted at those inner edges all the same, as tall as the outer line.
TEST(DocumentPainting, CellsWithinABoxAreSeen)
{
    const auto Row = [](const std::string& side) {
        const auto Line = [](const std::string& at) { return "\\clbrdr" + at + "\\brdrs\\brdrw15"; };
        return "\\trowd\\trgaph0\\trleft150" + Line(side) + Line("l") + "\\cellx900" + Line(side) + "\\cellx1800" +
               Line(side) + Line("r") + "\\cellx2700\\pard\\intbl\\cell\\cell\\cell\\row";
    };
    const std::vector<int32_t> inked = Paint("\\fs8" + Row("t") + Row("b") + "\\pard");
    // Column 10 is the left edge of the box, 150 / 15. The other edges, at 900, 1800 and 2700
    // twips, are columns 60, 120 and 180.
    const int32_t height = inked[10];
    // Without this, a box that is not painted would pass, as 0 is near 0.
    EXPECT_GT(height, 5);
    for (const size_t x : {60, 120, 180})
        EXPECT_NEAR(inked[x], height, 1) << x;
}

TEST(DocumentPainting, ShowsNoHyphensThatAreOnlyForTheEndsOfLines)
{
    EXPECT_EQ(Paint(" weekend"), Paint(" week\\-end"));
}

TEST(DocumentPainting, TextsStandInTheirBoxesWhereTheFileSays)
{
    // The shape has no line of its own, so the first column with ink belongs to the H and moves
    // with the distance at its left.
    const auto findFirst = [](const std::string& distance) {
        const std::vector<int32_t> inked = Paint("{\\shp{\\*\\shpinst\\shpright3000\\shpbottom500{\\sp{\\sn "
                                                 "shapeType}{\\sv 202}}{\\sp{\\sn fLine}{\\sv 0}}" +
                                                 distance + "{\\shptxt\\pard\\plain\\fs20 H\\par}}}");
        return std::ranges::find_if(inked, [](int32_t dots) { return dots > 0; }) - inked.begin();
    };
    const auto usual = findFirst("");
    EXPECT_EQ(findFirst("{\\sp{\\sn dxTextLeft}{\\sv 0}}"), usual - 7);
    // The distance is in units of which 635 make a twip, so 635000 is 1000 twips or 66.7 dots.
    // That agrees with the 7 + 60 = 67 dots between this case and a distance of 0.
    EXPECT_EQ(findFirst("{\\sp{\\sn dxTextLeft}{\\sv 635000}}"), usual + 60);
}

// The font that stands in for Calibri has no such blank.
TEST(DocumentPainting, BlanksThatKeepWordsTogetherLeaveLettersInTheirPlaces)
{
    const std::string price = "{\\fonttbl{\\f0 Calibri;}}\\f0\\b\\fs22 1.234,50";
    // The x after the bold text shows that the blank has the right width, too. Of the two blanks
    // before it, the first only ends \b0.
    EXPECT_EQ(Paint(price + "\\~EUR\\b0  x"), Paint(price + " EUR\\b0  x"));
}

TEST(DocumentPainting, ReadsAPictureOnceForEachOfItsSizes)
{
    // Static, so that the decoder can count without capturing anything.
    static int read = 0;
    platform::RegisterPictureDecoder([](std::span<const std::byte> file, platform::Picture* picture) {
        // The eight digits of the test's picture are four bytes. Files of another length are
        // neither counted nor accepted.
        read += file.size() == 4;
        picture->width = picture->height = 1;
        picture->pixels = {0xFF000000};
        return file.size() == 4;
    });
    const std::string photo = "{\\pict\\jpegblip\\pichgoal400\\picwgoal";
    // Each call of Paint has its own engine and painter, so what was read must outlive them. The
    // widths are 400, 400, 800 and 400: the first and third are read, and the last must still be
    // known after the other size came between.
    for (const char* end : {"400 50484f54}", "400 50484f54}", "800 50484f54}", "400 50484f54}"})
        EXPECT_GT(std::ranges::max(Paint(photo + end)), 20);
    EXPECT_EQ(read, 2);
}

TEST(DocumentPainting, StretchesLettersNotTheRoomBetweenThem)
{
    const auto widthOfLetter = [](const std::string& scale) {
        // Counts columns with ink, so the blank room at both sides of the H has no influence on
        // the result.
        return std::ranges::count_if(Paint(scale + " H"), [](int32_t dots) { return dots > 0; });
    };
    const auto usual = static_cast<double>(widthOfLetter("\\charscalex100"));
    EXPECT_NEAR(widthOfLetter("\\charscalex200") / usual, 2, 0.2);
    EXPECT_NEAR(widthOfLetter("\\charscalex50") / usual, 0.5, 0.1);
}

TEST(DocumentPainting, UnderlinesTextsWithAndWithoutMarks)
{
    const std::string text = "\\fs18\\ul\\par more than the mark";
    // Column 80 is 1200 twips from the left, past the mark of the empty first paragraph, so its
    // count comes from the letters and the underline of the second.
    const auto end = [&](bool showsMarks) { return Paint(text, showsMarks)[80]; };
    EXPECT_EQ(end(true), end(false));
}

} // namespace
} // namespace client
