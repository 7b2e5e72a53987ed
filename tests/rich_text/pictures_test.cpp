// Pictures in letters: how large they are, and which part of them is shown.
#include "rich_text/pictures.h"
#include "rich_text/rtf_writer.h"
#include "texts.h"

#include "platform/draw/flat.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(Pictures, AreAsLargeAsTheLetterSays)
{
    // A pixel is 15 twips, so 20 become 300. Ten millimetres are 566.9 twips, and the expected 570
    // is the nearest multiple of 15. Cropping takes from both sides, 800 - 100 - 100 = 600, and a
    // negative crop adds room: 600 - 50 + 150 = 700.
    const struct
    {
        const char* picture;
        int32_t width, height; // in twentieths of a point
    } cases[] = {
        {"\\pngblip\\picwgoal800\\pichgoal600", 800, 600},
        {"\\pngblip\\picw20\\pich10", 300, 150},       // pixels
        {"\\wmetafile8\\picw1000\\pich500", 570, 285}, // hundredths of a millimetre
        {"\\pngblip\\picwgoal800\\pichgoal600\\picscalex50\\picscaley200", 400, 1200},
        {"\\pngblip\\picwgoal800\\pichgoal600\\piccropl100\\piccropr100\\piccropt50\\piccropb-150", 600, 700},
    };
    for (const auto& c : cases) {
        // Four bytes are no whole picture, so the size can only come from the control words.
        const C_TextDocument letter = ReadLetter(std::string("{\\rtf1 {\\pict") + c.picture + " 89504e47}\\par}");
        const auto picture = letter.GetFormat(0)->object;
        ASSERT_TRUE(picture) << c.picture;
        EXPECT_EQ(picture->width, c.width) << c.picture;
        EXPECT_EQ(picture->height, c.height) << c.picture;
    }
}

TEST(Pictures, MayBeShownInPart)
{
    // The picture has blue and red above green and black; only its lower left quarter is shown.
    const std::string bitmap = "28000000020000000200000001001800" + std::string(48, '0') +
                               "00ff00"
                               "000000"
                               "0000"
                               "ff0000"
                               "0000ff"
                               "0000";
    // Cropping comes before scaling: (3000 - 1500) * 50% = 750 and (2000 - 1000) * 50% = 500.
    const std::string crop = "\\picwgoal3000\\pichgoal2000\\piccropr1500\\piccropt1000\\picscalex50\\picscaley50 ";
    const C_TextDocument letter = ReadLetter("{\\rtf1 {\\pict\\dibitmap0\\picw2\\pich2" + crop + bitmap + "}\\par}");
    const auto picture = letter.GetFormat(0)->object;
    ASSERT_TRUE(picture);
    EXPECT_EQ(std::pair(picture->width, picture->height), std::pair(750, 500));
    const std::string shown = MakePngOfPicture(*picture); // the format for web pages
    GpBitmap* image = nullptr;
    ASSERT_EQ(GdipCreateBitmapFromBytes(std::as_bytes(std::span(shown)), &image), GpStatus::Ok);
    // Begins as a colour that is not expected, so a call that sets nothing fails the comparison
    // below.
    ARGB colour = 0;
    GdipBitmapGetPixel(image, 5, 65, &colour);
    GdipDisposeImage(image);
    EXPECT_EQ(colour, 0xFF00FF00);
    // The part shown must survive being written and read again.
    const C_TextDocument again = ReadLetter(WriteRtf(letter));
    EXPECT_TRUE(*again.GetFormat(0)->object == *picture);
}

TEST(Pictures, AreAsLargeAsTheirDotsSay)
{
    std::string file("BM", 2);
    const auto Add = [&file](std::initializer_list<uint32_t> numbers) {
        for (const uint32_t number : numbers)
            file.append(reinterpret_cast<const char*>(&number), sizeof number);
    };
    constexpr uint32_t kDotsOfMetre = 1000;
    // After the two letters come 16 numbers, 2 + 64 = 66 bytes, as the first one says. The dots
    // begin at byte 54: a row of 4 with 3 bytes each, 12 in all. 0x00180001 holds two short
    // fields, one plane and 24 bits.
    Add({66, 0, 54, 40, 4, 1, 0x00180001, 0, 12, kDotsOfMetre, 2 * kDotsOfMetre, 0, 0, 0, 0, 0});
    const S_TextObject picture = MakePicture(file);
    // 1000 dots in a metre are 25.4 in an inch, so 4 dots are 226.8 twips wide. The height has
    // twice as many dots to the inch, and one dot is 28.3 twips.
    EXPECT_NEAR(picture.width, 4 * 1440 / 25.4, 3);
    EXPECT_NEAR(picture.height, 1 * 1440 / 50.8, 3);
}

} // namespace
} // namespace client
