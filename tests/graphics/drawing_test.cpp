/*
 * Checks the drawing helpers: shared brushes and pens, fonts and text measurement, borders and
 * gradients, and colour arithmetic. Shared objects are compared by their GDI handles, so equality
 * means one common object and not merely equal looks. The frame tests draw into a small
 * DrawingSheet and read single pixels back, while two of the text tests need the sheet only as a
 * device context to measure with. The tests keep no common state, so they can run in any order.
 */
#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/drawing/offscreen.h"
#include "graphics/drawing/shared_objects.h"

#include "platform/system/system_values.h"

#include <gtest/gtest.h>

using namespace client;

namespace {

// A picture to draw into, which begins white.
class DrawingSheet : public C_OffscreenDC
{
public:
    DrawingSheet(int32_t width, int32_t height)
    {
        CreateDrawingSurface(width, height);
        Fill(0xFFFFFF);
    }
};

TEST(SharedObjects, EachColourHasOneBrushWhileItIsHeld)
{
    SharedBrush first;
    SharedBrush second;
    // Two holders are needed here: when second moves on to another colour below, first still holds
    // green, so its handle must stay the same.
    const HBRUSH green = first.Get(0x00FF00);
    EXPECT_EQ(second.Get(0x00FF00), green);
    EXPECT_NE(second.Get(0x0000FF), green);
    EXPECT_EQ(first.Get(0x00FF00), green);
    // The temporary holder dies at the end of this statement, so red is already a stale handle on
    // the next line, where GetObject answers 0.
    const HBRUSH red = SharedBrush().Get(0x0000FE);
    EXPECT_EQ(GetObject(red, 0, nullptr), 0) << "it goes with its last holder";
    EXPECT_EQ(C_Pen_::GetPen(0x123456), C_Pen_::GetPen(0x123456));
}

TEST(Fonts, EqualDescriptionsShareOneFont)
{
    C_Font font = C_Font::FromText("Arial 8");
    EXPECT_EQ(font.GetFont(),
              C_Font("Arial", 8, font.GetDescription().style, font.GetDescription().rendering).GetFont());
    LOGFONT record;
    GetObject(C_Font("Arial", 10).GetFont(), sizeof record, &record);
    // 10 points at 96 dpi are 10 * 96 / 72 = 13.3, hence 13; the minus sign asks for the height of
    // the characters instead of the cell.
    EXPECT_EQ(record.lfHeight, -13);
    GetObject(C_Font("Arial", 10).GetBoldToggledFont(), sizeof record, &record);
    EXPECT_EQ(record.lfWeight, FW_BOLD);
}

TEST(Fonts, ItemsStandWhereTheirAlignmentSays)
{
    // The area starts at 10 and is 100 long. Centred, an item of 20 starts at 10 + (100 - 20) / 2
    // = 50, and right-aligned at 110 - 20 = 90. With a slot of 16, an item of 13 ends one short of
    // the right edge, at 96 instead of 97, but on the left it still starts at 10.
    struct
    {
        UINT alignment;
        int32_t slot, item, offset;
    } cases[] = {{DT_CENTER, 0, 20, 50},
                 {DT_RIGHT, 0, 20, 90},
                 {DT_LEFT, 0, 20, 10},
                 {DT_RIGHT, 16, 13, 96},
                 {DT_LEFT, 16, 13, 10}};
    for (const auto& c : cases)
        EXPECT_EQ(ComputeAlignedOffset(10, 100, c.alignment, c.slot, c.item), c.offset) << c.alignment << ' ' << c.slot;
}

TEST(Fonts, TextBlocksGrowByLinesAndWrap)
{
    const HFONT font = C_Font("Arial", 8).GetFont();
    const SIZE one = MeasureTextBlock(u"one", font, 1000, TextLines::Wrapped);
    EXPECT_GT(one.cx, 0);
    EXPECT_EQ(MeasureTextBlock(u"one\ntwo", font, 1000, TextLines::Wrapped).cy, 2 * one.cy);
    EXPECT_GE(MeasureTextBlock(u"one two three four five six", font, 60, TextLines::Wrapped).cy, 3 * one.cy);
    EXPECT_EQ(MeasureTextBlock(u"", font, 100, TextLines::Wrapped).cy, 0);

    DrawingSheet sheet(10, 10);
    // The empty second line counts too, which makes four lines.
    const SIZE lines = DrawTextInRect(sheet, font, u"first\n\n  second\n     third", DT_CALCRECT, true);
    EXPECT_EQ(lines.cy, 4 * one.cy);
}

TEST(Fonts, PartsOfSmoothTextsAreMeasured)
{
    DrawingSheet sheet(10, 10);
    GpGraphics* graphics = nullptr;
    GpStringFormat* format = nullptr;
    GdipCreateFromHDC(sheet, &graphics);
    GdipCreateStringFormat(0, 0, &format);
    const GpGraphicsOwner owner(graphics);
    const GpFontOwner font = CreateGdiplusFont(u"Arial", 10, 0);
    const GpRectF word = MeasureFirstWord(graphics, u"Save as", font.get(), format);
    // Position 5 and length 2 select "as".
    const GpRectF rest = MeasureStringRegion(graphics, u"Save as", font.get(), {0, 0, 200, 40}, format, 5, 2);
    EXPECT_GT(word.Width, rest.Width);
    EXPECT_GT(rest.Width, 0);
    EXPECT_GE(rest.X + 5, word.Width);
    // EXPECT checks carry on after a failure, so this line is reached even then; an ASSERT above
    // it would leak the format.
    GdipDeleteStringFormat(format);
}

TEST(Frames, SidesBlendIntoTheContent)
{
    // A COLORREF holds red in its lowest byte, so the frame is red and the inner colour green.
    constexpr COLORREF kFrame = 0x0000FF, kInner = 0x00FF00;
    DrawingSheet sheet(10, 10);
    // The border is two rings deep. The blending right side shows the inner colour in its outer
    // ring as well, and (2, 2) is already untouched white.
    Draw3DBorder(sheet, 0, 0, 10, 10, kFrame, kInner, false, kRightBlends);
    EXPECT_EQ(sheet.GetPixel(0, 5), kFrame);
    EXPECT_EQ(sheet.GetPixel(5, 9), kFrame);
    EXPECT_EQ(sheet.GetPixel(9, 5), kInner);
    EXPECT_EQ(sheet.GetPixel(9, 0), kFrame); // the corner belongs to the top side
    EXPECT_EQ(sheet.GetPixel(1, 1), kInner);
    EXPECT_EQ(sheet.GetPixel(2, 2), 0xFFFFFFu);
}

TEST(Frames, GradientsDivideEachChannelByRows)
{
    DrawingSheet sheet(1, 4);
    FillVerticalGradient(sheet, 0, 0, 1, 4, 0x000000, 0x0000FF);
    // Row y gets 255 * y / 4 rounded down, for example 127 in row 2, so the end colour itself is
    // not reached.
    const int reds[] = {0, 63, 127, 191};
    for (int y = 0; y < 4; ++y)
        EXPECT_EQ(sheet.GetPixel(0, y), static_cast<COLORREF>(reds[y]));
}

TEST(Colours, ShadesAndWords)
{
    // A flag of true makes the top byte matter: 0xFD marks a system colour index, 0x80 is
    // stripped, and 0xFFFFFFFF falls back to the second argument. With false, a plain 5 is already
    // an index.
    EXPECT_EQ(ThemeShadeDark(0x808080), 0x333333u);
    EXPECT_EQ(ResolveColorWord(0x000005, 15, false), GetSysColor(5));
    EXPECT_EQ(ResolveColorWord(0x123456, 0xFC000000, true), 0x123456u);
    EXPECT_EQ(ResolveColorWord(0xFC000000, 15, true), 0xFC000000u);
    EXPECT_EQ(ResolveColorWord(0xFD000005, 15, true), GetSysColor(5));
    EXPECT_EQ(ResolveColorWord(0xFFFFFFFF, 5, true), GetSysColor(5));
    EXPECT_EQ(ResolveColorWord(0x80123456, 5, true), 0x123456u);
}

TEST(Colours, HaveTheirPlaceInTheCircle)
{
    // Hue counts sixths of the circle from red, with -1 for greys. The contrast keeps hue and
    // saturation and moves the value by half: 102 is 0.4, becomes 0.9 and gives 230, while 255
    // drops to 128.
    const struct
    {
        COLORREF colour;
        float hue, saturation, value;
        COLORREF contrast;
    } cases[] = {
        {RGB(255, 0, 0), 0, 1, 1, RGB(128, 0, 0)},          {RGB(255, 255, 0), 1, 1, 1, RGB(128, 128, 0)},
        {RGB(0, 255, 0), 2, 1, 1, RGB(0, 128, 0)},          {RGB(0, 102, 0), 2, 1, 0.4f, RGB(0, 230, 0)},
        {RGB(0, 255, 255), 3, 1, 1, RGB(0, 128, 128)},      {RGB(0, 0, 255), 4, 1, 1, RGB(0, 0, 128)},
        {RGB(255, 0, 255), 5, 1, 1, RGB(128, 0, 128)},      {RGB(255, 204, 255), 5, 0.2f, 1, RGB(128, 102, 128)},
        {RGB(51, 51, 51), -1, 0, 0.2f, RGB(179, 179, 179)},
    };
    for (const auto& c : cases) {
        // 9 is no expected result, so an output that is left unset fails the comparison.
        float hue = 9, saturation = 9, value = 9;
        ColorRgbToHsv(GetRValue(c.colour), GetGValue(c.colour), GetBValue(c.colour), hue, saturation, value);
        EXPECT_EQ(std::tuple(hue, saturation, value), std::tuple(c.hue, c.saturation, c.value)) << c.colour;
        EXPECT_EQ(ContrastColor(c.colour), c.contrast) << c.colour;
    }
}

} // namespace
