// What documents look like, where the layout alone does not tell.
#include "rich_text/engine.h"
#include "rich_text/painter.h"

#include "graphics/drawing/offscreen.h"

#include <gtest/gtest.h>

#include <ranges>

namespace client {
namespace {

// How many dots of each column are inked.
std::vector<int32_t> Paint(const std::string& text, bool showsMarks = false)
{
    constexpr int32_t kWidth = 300, kHeight = 40;
    constexpr COLORREF kWhite = 0xFFFFFF;
    C_RichTextEngine engine;
    EXPECT_TRUE(engine.LoadBytes("{\\rtf1\\pard\\fs48" + text + "\\par}"));
    engine.GetLayout().SetView(C_DocumentLayout::View::Window, 4000);
    C_OffscreenDC surface;
    surface.CreateDrawingSurface(kWidth, kHeight);
    surface.Fill(kWhite);
    const S_PaintOptions options{.showsMarks = showsMarks};
    C_DocumentPainter(surface.m_hDC, 96, options).Paint(engine.GetLayout(), 0, 0, {0, 0, kWidth, kHeight});
    std::vector<int32_t> inked(kWidth);
    for (int32_t x = 0; x < kWidth; ++x)
        for (int32_t y = 0; y < kHeight; ++y)
            inked[static_cast<size_t>(x)] += platform::GetPixel(surface.m_hDC, x, y) != kWhite;
    return inked;
}

TEST(DocumentPainting, TheDotOfANumberIsOnTheSideOfItsText)
{
    const std::string number = "{\\pntext 1.\\tab}{\\*\\pn\\pnlvlbody\\pndec{\\pntxta .}}";
    const auto roomRightOfTheOne = [](const std::vector<int32_t>& inked) {
        const auto end = std::ranges::find_if(std::views::reverse(inked), [](int32_t dots) { return dots > 0; }).base();
        return end - std::ranges::max_element(inked);
    };
    EXPECT_LT(roomRightOfTheOne(Paint("\\rtlpar" + number)), roomRightOfTheOne(Paint(number)));
}

TEST(DocumentPainting, CellsWithinABoxAreSeen)
{
    const auto Row = [](const std::string& side) {
        const auto Line = [](const std::string& at) { return "\\clbrdr" + at + "\\brdrs\\brdrw15"; };
        return "\\trowd\\trgaph0\\trleft150" + Line(side) + Line("l") + "\\cellx900" + Line(side) + "\\cellx1800" +
               Line(side) + Line("r") + "\\cellx2700\\pard\\intbl\\cell\\cell\\cell\\row";
    };
    const std::vector<int32_t> inked = Paint("\\fs8" + Row("t") + Row("b") + "\\pard");
    const int32_t height = inked[10];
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
    const auto findFirst = [](const std::string& distance) {
        const std::vector<int32_t> inked = Paint("{\\shp{\\*\\shpinst\\shpright3000\\shpbottom500{\\sp{\\sn "
                                                 "shapeType}{\\sv 202}}{\\sp{\\sn fLine}{\\sv 0}}" +
                                                 distance + "{\\shptxt\\pard\\plain\\fs20 H\\par}}}");
        return std::ranges::find_if(inked, [](int32_t dots) { return dots > 0; }) - inked.begin();
    };
    const auto usual = findFirst("");
    EXPECT_EQ(findFirst("{\\sp{\\sn dxTextLeft}{\\sv 0}}"), usual - 7);
    EXPECT_EQ(findFirst("{\\sp{\\sn dxTextLeft}{\\sv 635000}}"), usual + 60);
}

// The font that stands in for Calibri has no such blank.
TEST(DocumentPainting, BlanksThatKeepWordsTogetherLeaveLettersInTheirPlaces)
{
    const std::string price = "{\\fonttbl{\\f0 Calibri;}}\\f0\\b\\fs22 1.234,50";
    EXPECT_EQ(Paint(price + "\\~EUR\\b0  x"), Paint(price + " EUR\\b0  x"));
}

TEST(DocumentPainting, ReadsAPictureOnceForEachOfItsSizes)
{
    static int read = 0;
    platform::RegisterPictureDecoder([](std::span<const std::byte> file, platform::Picture* picture) {
        read += file.size() == 4;
        picture->width = picture->height = 1;
        picture->pixels = {0xFF000000};
        return file.size() == 4;
    });
    const std::string photo = "{\\pict\\jpegblip\\pichgoal400\\picwgoal";
    for (const char* end : {"400 50484f54}", "400 50484f54}", "800 50484f54}", "400 50484f54}"})
        EXPECT_GT(std::ranges::max(Paint(photo + end)), 20);
    EXPECT_EQ(read, 2);
}

TEST(DocumentPainting, StretchesLettersNotTheRoomBetweenThem)
{
    const auto widthOfLetter = [](const std::string& scale) {
        return std::ranges::count_if(Paint(scale + " H"), [](int32_t dots) { return dots > 0; });
    };
    const auto usual = static_cast<double>(widthOfLetter("\\charscalex100"));
    EXPECT_NEAR(widthOfLetter("\\charscalex200") / usual, 2, 0.2);
    EXPECT_NEAR(widthOfLetter("\\charscalex50") / usual, 0.5, 0.1);
}

TEST(DocumentPainting, UnderlinesTextsWithAndWithoutMarks)
{
    const std::string text = "\\fs18\\ul\\par more than the mark";
    const auto end = [&](bool showsMarks) { return Paint(text, showsMarks)[80]; };
    EXPECT_EQ(end(true), end(false));
}

} // namespace
} // namespace client
