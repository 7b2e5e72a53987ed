// Pictures in every format, as other programs write them, and files with false sizes.
#include "graphics/decoders/animation.h"
#include "graphics/decoders/system_images.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/surface.h"
#include "platform/print/photo.h"
#include "tests/data.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <iterator>
#include <string>

namespace client {

namespace {

using Bytes = std::vector<uint8_t>;

Bytes ReadPictureBytes(const std::string& name)
{
    const std::string bytes = ReadTestData("graphics/data/" + name);
    return Bytes(bytes.begin(), bytes.end());
}

// Tells whether the bytes were accepted as a picture. The source lives only for this call, so the
// image has to be complete when it returns.
bool Load(C_RawImage& image, const Bytes& bytes)
{
    C_MemoryBitmapSource source(bytes);
    return image.LoadAnyFormat(source);
}

// Three numbers describe an opaque pixel, since alpha is 255 if it is left out.
struct Rgba
{
    int red, green, blue, alpha = 255;
};

// Compares one pixel. Lossy formats may differ by `room`.
void ExpectPixel(const C_RawImage& image, int x, int y, Rgba expected, int room = 0)
{
    uint8_t red = 0, green = 0, blue = 0;
    // A failed ASSERT leaves only this function; the calling test goes on with its next pixel.
    ASSERT_TRUE(image.GetPixel(x, y, red, green, blue));
    EXPECT_EQ(image.GetAlpha(x, y), expected.alpha) << x << "," << y;
    // The colour of an invisible pixel does not matter and is not compared. Alpha itself must
    // always match exactly, whatever room is.
    if (expected.alpha == 0)
        return;
    EXPECT_NEAR(red, expected.red, room) << x << "," << y;
    EXPECT_NEAR(green, expected.green, room) << x << "," << y;
    EXPECT_NEAR(blue, expected.blue, room) << x << "," << y;
}

constexpr Rgba kRedPixel = {255, 0, 0}, kGreenPixel = {0, 255, 0}, kBluePixel = {0, 0, 255},
               kYellowPixel = {255, 255, 0};
constexpr Rgba kBlack = {0, 0, 0}, kWhite = {255, 255, 255};

// The pictures in data/ have four quarters in different colours; each is checked at its corners.
void ExpectQuarters(const C_RawImage& image, std::array<Rgba, 4> colours, int room = 0)
{
    ASSERT_EQ(image.GetWidth(), 20);
    ASSERT_EQ(image.GetHeight(), 10);
    // Quarters and corners are both counted from left to right, then downwards. Quarter 3, for
    // example, is checked at x = 10 and 19 and y = 5 and 9, right beside its borders, so a shift
    // by one pixel is noticed.
    for (int quarter = 0; quarter < 4; ++quarter)
        for (int corner = 0; corner < 4; ++corner)
            ExpectPixel(image, quarter % 2 * 10 + corner % 2 * 9, quarter / 2 * 5 + corner / 2 * 4, colours[quarter],
                        room);
}

// In the order top left, top right, bottom left, bottom right.
constexpr std::array kColours = {kRedPixel, kGreenPixel, kBluePixel, kYellowPixel};
constexpr std::array kInk = {kBlack, kWhite, kBlack, kBlack};

} // namespace

TEST(Decoders, ReadWhatOtherProgramsWrite)
{
    constexpr Rgba half = {255, 255, 0, 128}, clear = {255, 255, 0, 0};
    // The 16-bit file has its own colours, because its channels are only shifted into place and
    // not stretched: the highest value of 5 bits gives 31 * 8 = 248, that of 6 bits 63 * 4 = 252.
    struct
    {
        const char* file;
        std::array<Rgba, 4> colours;
        int room = 0;
        int dpi = 300; // 0: the file has no resolution
    } cases[] = {
        {"plain24.bmp", kColours},
        {"plain4.bmp", kColours},
        {"runs.bmp", kColours},
        {"plain16.bmp", {{{248, 0, 0}, {0, 252, 0}, {0, 0, 248}, {248, 252, 0}}}},
        {"half.bmp", {kRedPixel, kGreenPixel, kBluePixel, half}},
        {"ink.bmp", kInk},
        {"plain.pcx", kColours},
        {"plain.tif", kColours},
        {"packed.tif", kColours},
        {"planes.tif", kColours},
        {"ink.tif", kInk},
        {"half.tif", kColours}, // the fourth sample is ignored
        {"plain.gif", kColours, 0, 0},
        {"interlaced.gif", kColours, 0, 0},
        {"clear.gif", {kRedPixel, kGreenPixel, kBluePixel, kBlack}, 0, 0}, // the other two readers handle transparency
        {"plain.png", kColours},
        {"interlaced.png", kColours},
        {"clear.png", {kRedPixel, kGreenPixel, kBluePixel, clear}},
        {"half.png", {kRedPixel, kGreenPixel, kBluePixel, half}},
        {"deep.png", kColours},
        {"ink.png", kInk},
        {"plain.jpg", kColours, 10},
        {"progressive.jpg", kColours, 10},
        {"cmyk.jpg", kColours, 10},
        {"ink.jpg", kInk, 3},
    };
    C_RawImage image; // each file takes the place of the one before
    for (auto& c : cases) {
        SCOPED_TRACE(c.file);
        ASSERT_TRUE(Load(image, ReadPictureBytes(c.file)));
        ExpectQuarters(image, c.colours, c.room);
        // The image counts in pixels per metre: 300 dpi are 300 * 10000 / 254 = 11811. The files
        // have half of that vertically, which is 5905. One unit of difference is left for
        // rounding.
        EXPECT_NEAR(image.GetResolutionX(), c.dpi * 10000 / 254, 1);
        EXPECT_NEAR(image.GetResolutionY(), c.dpi * 5000 / 254, 1);
    }
}

// A camera that was held upright says so; its sensor still lies.
TEST(Decoders, UprightPhotosStandUpright)
{
    // One row for each orientation from 1 to 8, with the colours as they must appear after
    // turning. Number 6 is a quarter turn clockwise, so the blue corner from the bottom left comes
    // to the top left.
    const std::array<Rgba, 4> corners[] = {
        {kRedPixel, kGreenPixel, kBluePixel, kYellowPixel}, {kGreenPixel, kRedPixel, kYellowPixel, kBluePixel},
        {kYellowPixel, kBluePixel, kGreenPixel, kRedPixel}, {kBluePixel, kYellowPixel, kRedPixel, kGreenPixel},
        {kRedPixel, kBluePixel, kGreenPixel, kYellowPixel}, {kBluePixel, kRedPixel, kYellowPixel, kGreenPixel},
        {kYellowPixel, kGreenPixel, kBluePixel, kRedPixel}, {kGreenPixel, kYellowPixel, kRedPixel, kBluePixel}};
    for (uint8_t orientation = 1; orientation <= 8; ++orientation) {
        Bytes photo = ReadPictureBytes("plain.jpg");
        // An Exif segment with a single entry, tag 274 (bytes 1, 18), the orientation. MM means
        // that the high byte comes first. The length 34 counts itself (2), the Exif mark (6), the
        // TIFF header (8) and a directory with one entry (18), but not the marker FF E1.
        const uint8_t note[] = {0xFF, 0xE1, 0, 34, 'E', 'x', 'i', 'f', 0, 0, 'M', 'M',         0, 42, 0, 0, 0, 8,
                                0,    1,    1, 18, 0,   3,   0,   0,   0, 1, 0,   orientation, 0, 0,  0, 0, 0, 0};
        // The segment has to follow the two bytes that start every JPEG file.
        photo.insert(photo.begin() + 2, std::begin(note), std::end(note));
        C_RawImage image;
        ASSERT_TRUE(Load(image, photo));
        // From 5 on the sides are exchanged, so the 20 x 10 picture becomes 10 x 20. The last
        // column and the last row are 19 and 9 in one order or the other, hence 28 - right.
        const int32_t right = orientation < 5 ? 19 : 9, bottom = 28 - right;
        ASSERT_EQ(image.GetWidth(), right + 1);
        for (int32_t corner = 0; corner < 4; ++corner)
            ExpectPixel(image, corner % 2 * right, corner / 2 * bottom, corners[orientation - 1][corner], 10);
    }
}

TEST(Decoders, TheSystemSeesTransparencyAndEveryTiff)
{
    struct
    {
        const char* file;
        Rgba last;
    } cases[] = {
        {"clear.gif", {255, 255, 0, 0}}, {"plain.gif", kYellowPixel}, {"half.tif", {255, 255, 0, 128}},
        {"palette.tif", kYellowPixel},   {"plain.jpg", kYellowPixel},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.file);
        const Bytes bytes = ReadPictureBytes(c.file);
        C_MemoryBitmapSource source(bytes);
        C_RawImage image;
        ASSERT_TRUE(LoadForDisplay(source, image));
        ExpectQuarters(image, {kRedPixel, kGreenPixel, kBluePixel, c.last}, 10);
        // A picture without a transparent pixel must not get an alpha channel at all.
        EXPECT_EQ(image.HasAlpha(), c.last.alpha != 255);
    }
}

TEST(Decoders, SmallFilesByHand)
{
    // Builds a BMP file with the 40-byte header. The pixels begin at 54 + 4 * colours, which is
    // stored in one byte and so allows for at most 50 colours.
    const auto bmp = [](int bits, int compression, int width, int height, int colours, Bytes rest) {
        const int offset = 54 + 4 * colours;
        Bytes file = {'B', 'M', 0, 0, 0, 0, 0, 0, 0, 0, uint8_t(offset), 0, 0, 0, 40, 0, 0, 0};
        // The third number packs two 16-bit fields: 4 bits per pixel give 0x00040001, which is one
        // plane and a depth of 4.
        const int fields[] = {width, height, 1 | bits << 16, compression, 0, 0, 0, colours, 0};
        for (int field : fields)
            for (int shift = 0; shift < 32; shift += 8)
                file.push_back(static_cast<uint8_t>(field >> shift));
        file.insert(file.end(), rest.begin(), rest.end());
        return file;
    };
    // Each entry is stored as blue, green, red and an unused byte.
    const Bytes palette = {0, 0, 0, 0, 0, 0, 255, 0, 0, 255, 0, 0, 255, 0, 0, 0}; // black, red, green, blue
    const auto with = [&](Bytes data) {
        data.insert(data.begin(), palette.begin(), palette.end());
        return data;
    };
    Bytes pcx(128);
    // One bit per pixel and plane, with corners at (0, 0) and (3, 1), so the picture has 4 x 2
    // pixels.
    const uint8_t head[] = {10, 0, 1, 1, 0, 0, 0, 0, 3, 0, 1, 0};
    std::copy(std::begin(head), std::end(head), pcx.begin());
    pcx[16 + 3 * 9] = 255; // colour 9 is red, in planes 0 and 3
    // Four planes with two bytes for each row, so one row of pixels unpacks to eight bytes.
    pcx[65] = 4;
    pcx[66] = 2;
    // 0x40 sets the second pixel in planes 0 and 3, which makes colour 1 + 8 = 9. 0xC4, 0 is a run
    // of four zero bytes that fills planes 1 and 2 together, so the run crosses from one plane
    // into the next.
    for (uint8_t byte : {0x40, 0, 0xC4, 0, 0x40, 0}) // the file ends before the lower row
        pcx.push_back(byte);

    // BMP rows begin at the bottom. In the first case 3, 0x12 puts the colours 1, 2, 1 into the
    // lower row, 0, 2, 0, 1 jumps one row up and 0, 1 ends the picture; the upper row was never
    // written and stays black. In the case with literals of 8 bits, the third one lies outside the
    // width of 2 and is dropped. The 24-bit case is refused because a row is padded to 4 bytes and
    // only 3 are there.
    struct
    {
        const char* name;
        Bytes file;
        std::vector<Rgba> pixels; // from the top left; empty: the file is refused
    } cases[] = {
        {"runs of 4 bits with a jump",
         bmp(4, 2, 3, 2, 4, with({3, 0x12, 0, 2, 0, 1, 0, 1})),
         {kBlack, kBlack, kBlack, kRedPixel, kGreenPixel, kRedPixel}},
        {"literals of 4 bits",
         bmp(4, 2, 3, 1, 4, with({0, 3, 0x12, 0x30, 0, 0})),
         {kRedPixel, kGreenPixel, kBluePixel}},
        {"literals of 8 bits, outside too",
         bmp(8, 1, 2, 1, 4, with({0, 3, 1, 2, 3, 0, 0, 0})),
         {kRedPixel, kGreenPixel}},
        {"index past the palette", bmp(8, 0, 2, 1, 4, with({1, 200, 0, 0})), {kRedPixel, kBlack}},
        {"runs without end", bmp(8, 1, 2, 2, 4, with({2, 1})), {}},
        {"runs of the wrong depth", bmp(4, 1, 2, 1, 4, with({2, 1, 0, 1})), {}},
        {"more colours than bits", bmp(1, 0, 1, 1, 4, with({0, 0, 0, 0})), {}},
        {"a pixel is missing", bmp(24, 0, 1, 1, 0, {1, 2, 3}), {}},
        {"overlapping colour masks", bmp(16, 3, 1, 1, 0, {3, 0, 0, 0, 6, 0, 0, 0, 8, 0, 0, 0, 1, 1, 0, 0}), {}},
        {"rows from the top", bmp(24, 0, 1, -1, 0, {1, 2, 3, 0}), {}},
        {"too many pixels", bmp(1, 0, 0x7FFFFFFF, 0x7FFFFFFF, 2, {}), {}},
        {"four planes, cut short", pcx, {kBlack, kRedPixel, kBlack, kBlack, kBlack, kBlack, kBlack, kBlack}},
        {"only a signature", {'B', 'M'}, {}},
        {"half a signature", {'G', 'I'}, {}},
        {"nothing", {}, {}},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        C_RawImage image;
        // Loading must succeed exactly if pixels are expected. A refused file has none, so the
        // loop below does not divide by the width of an image that was not loaded.
        ASSERT_EQ(Load(image, c.file), !c.pixels.empty());
        for (size_t i = 0; i < c.pixels.size(); ++i)
            ExpectPixel(image, static_cast<int>(i) % image.GetWidth(), static_cast<int>(i) / image.GetWidth(),
                        c.pixels[i]);
    }
}

// Writes each number as four bytes, lowest first. Two 16-bit fields can share one number: 1 | 32
// << 16 becomes 1, 0, 32, 0.
void AppendNumbers(Bytes& file, std::initializer_list<uint32_t> numbers)
{
    for (const uint32_t number : numbers)
        for (int shift = 0; shift < 32; shift += 8)
            file.push_back(static_cast<uint8_t>(number >> shift));
}

// The header announces an alpha mask of zero, and the top byte of the pixel is zero too. The pixel
// must still come out opaque, not invisible.
TEST(Decoders, AMaskWithoutBitsHidesNothing)
{
    Bytes file = {'B', 'M'};
    AppendNumbers(file, {0, 0, 122, 108, 1, 1, 1 | 32 << 16, 3, 0, 0, 0, 0, 0, 0xFF0000, 0xFF00, 0xFF, 0});
    // Fills the rest of the 108-byte header with zeros; the pixels begin at 14 + 108 = 122.
    file.resize(122);
    AppendNumbers(file, {0x00FF0000});
    C_RawImage image;
    ASSERT_TRUE(Load(image, file));
    ExpectPixel(image, 0, 0, kRedPixel);
}

// A TIFF file with one strip.
Bytes MakeTiff(std::vector<std::pair<uint32_t, uint32_t>> tags, const Bytes& pixels)
{
    constexpr uint32_t kShort = 3, kLong = 4, kPixels = 8;
    // The place and the length of the strip are known only here, so callers must leave out tags
    // 273 and 279.
    tags.insert(tags.end(), {{273, kPixels}, {279, static_cast<uint32_t>(pixels.size())}});
    // TIFF wants the entries of a directory in ascending order of their tags.
    std::ranges::sort(tags);
    // The directory follows the pixels. Its place is stored in one byte, so there may be at most
    // 247 bytes of pixels.
    Bytes file = {'I', 'I', 42, 0, static_cast<uint8_t>(kPixels + pixels.size()), 0, 0, 0};
    file.insert(file.end(), pixels.begin(), pixels.end());
    file.insert(file.end(), {static_cast<uint8_t>(tags.size()), 0});
    // An entry has tag and type in its first number, then the count 1 and the value. A short value
    // may be written as 32 bits, because the lowest byte comes first and the rest is padding.
    for (const auto& [tag, value] : tags)
        AppendNumbers(file, {tag | (tag == 273 || tag == 279 ? kLong : kShort) << 16, 1, value});
    AppendNumbers(file, {0});
    return file;
}

// The header begins with its own announced size, and the offset of the pixels comes from the
// numbers really given. Masks that follow a 40-byte header are therefore counted: 13 numbers give
// 14 + 52 = 66.
Bytes MakeBmp(std::initializer_list<uint32_t> header, std::initializer_list<uint32_t> pixels)
{
    Bytes file = {'B', 'M'};
    const auto size = static_cast<uint32_t>(14 + 4 * header.size());
    AppendNumbers(file, {0, 0, size});
    AppendNumbers(file, header);
    AppendNumbers(file, pixels);
    return file;
}

TEST(Decoders, TheSystemShowsWhatOthersSeldomWrite)
{
    // The bits of -2: a negative height means two rows, stored from the top down.
    constexpr uint32_t kTwoRowsDown = ~uint32_t{1};
    constexpr Rgba kHalfRed = {200, 0, 0, 128};
    // The BMP masks put red into the lowest byte, the reverse of the usual order, so a reader that
    // ignores them would exchange red and blue. With them, 0x800000C8 is red 200 with alpha 128.
    // In the last case a colour takes four bits: F0 00 F0 splits into F, 0, 0 and 0, F, 0, which
    // is a red and a green pixel.
    const struct
    {
        const char* name;
        Bytes file;
        std::vector<Rgba> pixels;
    } cases[] = {
        {"BMP with masks, from the top down",
         MakeBmp({40, 1, kTwoRowsDown, 1 | 32 << 16, 3, 0, 0, 0, 0, 0, 0xFF, 0xFF00, 0xFF0000}, {0xFF, 0xFF00}),
         {kRedPixel, kGreenPixel}},
        {"BMP with three masks in its header",
         MakeBmp({52, 1, 1, 1 | 32 << 16, 3, 0, 0, 0, 0, 0, 0xFF, 0xFF00, 0xFF0000}, {0xFF0000}),
         {kBluePixel}},
        {"BMP with four masks in its header",
         MakeBmp({56, 1, 1, 1 | 32 << 16, 3, 0, 0, 0, 0, 0, 0xFF, 0xFF00, 0xFF0000, 0xFF000000}, {0x800000C8}),
         {kHalfRed}},
        {"TIFF with grey and alpha",
         MakeTiff({{256, 2}, {257, 1}, {258, 8}, {259, 1}, {262, 1}, {277, 2}, {278, 1}, {284, 1}, {338, 2}},
                  {200, 128, 100, 255}),
         {{200, 200, 200, 128}, {100, 100, 100}}},
        {"TIFF with a fourth sample of which it says nothing",
         MakeTiff({{256, 1}, {257, 1}, {258, 8}, {259, 1}, {262, 2}, {277, 4}, {278, 1}, {284, 1}, {338, 0}},
                  {200, 0, 0, 128}),
         {kHalfRed}},
        {"TIFF with four bits a colour",
         MakeTiff({{256, 2}, {257, 1}, {258, 4}, {259, 1}, {262, 2}, {277, 3}, {278, 1}, {284, 1}}, {0xF0, 0x00, 0xF0}),
         {kRedPixel, kGreenPixel}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        C_MemoryBitmapSource source(c.file);
        C_RawImage image;
        ASSERT_TRUE(LoadForDisplay(source, image));
        for (size_t i = 0; i < c.pixels.size(); ++i)
            ExpectPixel(image, static_cast<int>(i) % image.GetWidth(), static_cast<int>(i) / image.GetWidth(),
                        c.pixels[i]);
    }
}

TEST(Decoders, SidewaysPicturesStandUpright)
{
    const struct
    {
        uint32_t orientation;
        std::array<int, 4> greys; // the results for the stored values 0, 80, 160 and 240
    } cases[] = {{1, {0, 80, 160, 240}}, {3, {240, 160, 80, 0}}, {5, {0, 160, 80, 240}},
                 {6, {160, 0, 240, 80}}, {7, {240, 80, 160, 0}}, {8, {80, 240, 0, 160}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.orientation);
        // Tag 274 holds the orientation. With 6, the stored rows 0, 80 and 160, 240 turn clockwise
        // into 160, 0 and 240, 80.
        const Bytes file =
            MakeTiff({{256, 2}, {257, 2}, {258, 8}, {259, 1}, {262, 1}, {274, c.orientation}, {277, 1}, {278, 2}},
                     {0, 80, 160, 240});
        C_MemoryBitmapSource source(file);
        C_RawImage image;
        ASSERT_TRUE(LoadForDisplay(source, image));
        for (int i = 0; i < 4; ++i)
            ExpectPixel(image, i % 2, i / 2, {c.greys[i], c.greys[i], c.greys[i]});
    }
}

// The text beside the pixels claims to have a gigabyte. Neither reader of PNG files may allocate that.
TEST(Decoders, AnnouncedSizesAreNotBelieved)
{
    // The header chunk describes one grey pixel and is complete with its checksum. The iCCP chunk
    // after it announces 0x40000000 bytes, one gigabyte.
    Bytes file = {0x89, 'P',  'N',  'G',  13,   10,   26, 10, 0, 0,   0,   13,  'I', 'H',
                  'D',  'R',  0,    0,    0,    1,    0,  0,  0, 1,   8,   0,   0,   0,
                  0,    0x3A, 0x7E, 0x9B, 0x55, 0x40, 0,  0,  0, 'i', 'C', 'C', 'P'};
    // Of the announced data, 16 bytes are really there.
    file.resize(57);
    const auto start = std::chrono::steady_clock::now();
    C_RawImage image;
    EXPECT_FALSE(Load(image, file));
    Picture picture;
    EXPECT_FALSE(DecodePng(std::as_bytes(std::span(file)), &picture));
    // The memory is not measured. The time limit notices a reader that fills the announced size
    // before it finds the end of the file.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(500));
}

TEST(Decoders, FilesCutShortAreRefusedOrFilled)
{
    // missing is the number of bytes taken from the end. Only the JPEG file still loads without
    // them; for the others the whole picture is refused.
    struct
    {
        const char* file;
        size_t missing;
        bool loads;
    } cases[] = {{"plain24.bmp", 1, false}, {"plain.pcx", 1, false}, {"packed.tif", 200, false},
                 {"plain.gif", 1, false},   {"plain.png", 1, false}, {"plain.jpg", 9, true}};
    for (auto& c : cases) {
        Bytes bytes = ReadPictureBytes(c.file);
        bytes.resize(bytes.size() - c.missing);
        C_RawImage image;
        EXPECT_EQ(Load(image, bytes), c.loads) << c.file;
    }
}

TEST(Decoders, PhotosOnPaperHaveTheColoursOfTheScreen)
{
    const platform::Surface surface(100, 100);
    for (int y = 0; y < 100; ++y)
        for (int x = 0; x < 100; ++x)
            surface.Pixels(y)[x] = static_cast<uint32_t>((150 + x) << 16 | y << 8 | 20);
    const std::string photo = platform::PackPhoto(surface, 10, 90);
    C_RawImage image;
    ASSERT_TRUE(Load(image, Bytes(photo.begin(), photo.end())));
    EXPECT_EQ(image.GetHeight(), 80);
    // The photo holds the rows from 10 up to, but not including, 90. Its row 60 is therefore row
    // 70 of the surface, which gives green 70; column 5 gives red 155.
    ExpectPixel(image, 5, 60, {155, 70, 20}, 6);
}

// Cameras put previews and colour profiles before the picture.
TEST(Decoders, PhotosMayHoldMoreThanTheirPicture)
{
    Bytes bytes = ReadPictureBytes("plain.jpg");
    constexpr uint8_t kLengthHigh = 0xEA;
    // The length covers itself but not the marker, so the segment ends after 2 + 256 * 0xEA =
    // 59906 bytes. The reader has to skip it by this length; searching for the next marker would
    // find FF D9, the end of a picture.
    Bytes profile = {0xFF, 0xE2, kLengthHigh, 0};
    while (profile.size() < 2 + 256 * kLengthHigh)
        profile.insert(profile.end(), {0xFF, 0xD9}); // would end the picture
    bytes.insert(bytes.begin() + 2, profile.begin(), profile.end());
    C_RawImage image;
    ASSERT_TRUE(Load(image, bytes));
    ExpectQuarters(image, kColours, 10);
}

// Some programs do it often, others long after no code is free any more.
TEST(Decoders, GifsMayBeginTheirCodesAnewAtAnyTime)
{
    constexpr int kSide = 100, kClear = 4;
    // With 3, every clear code comes after three pixels. With 6000, the table of 4096 codes is
    // full long before the next one, and the codes have to stay at 12 bits until then.
    for (const int betweenClears : {3, 6000}) {
        Bytes file = {'G', 'I', 'F', '8', '9', 'a', kSide, 0,    kSide, 0, 0x81, 0, 0,     255, 0,     0, 0, 255,
                      0,   0,   0,   255, 0,   0,   0,     0x2C, 0,     0, 0,    0, kSide, 0,   kSide, 0, 0, 2};
        uint32_t bits = 0;
        int count = 0, width = 3, next = 0;
        Bytes codes;
        // Packs codes of changing width into bytes, lowest bits first, as GIF wants them. Bits
        // that do not fill a byte wait in bits for the next code.
        const auto add = [&](int code) {
            bits |= static_cast<uint32_t>(code) << count;
            for (count += width; count >= 8; count -= 8, bits >>= 8)
                codes.push_back(static_cast<uint8_t>(bits));
        };
        for (int i = 0; i < kSide * kSide; ++i) {
            if (i % betweenClears == 0) {
                add(kClear);
                // The clear code itself is still written in the old width; only the codes after it
                // have 3 bits again.
                width = 3;
                next = kClear + 1;
            }
            add(i % 3);
            // next follows the table that the reader builds. After a clear it starts at 5, and
            // three pixels bring it to 8 = 1 << 3, so the next code has 4 bits. If this went out
            // of step, everything after it would be read wrongly.
            if (++next == 1 << width && width < 12)
                ++width;
        }
        codes.resize(codes.size() + 2, static_cast<uint8_t>(bits));
        for (const uint8_t code : codes) // in blocks of one byte
            file.insert(file.end(), {1, code});
        // An empty block ends the pixels, and the semicolon ends the file.
        file.insert(file.end(), {0, ';'});
        C_RawImage image;
        ASSERT_TRUE(Load(image, file));
        constexpr Rgba kThree[] = {kRedPixel, kGreenPixel, kBluePixel};
        // Steps of 7 save time and still meet all three colours, as 7 is no multiple of 3.
        for (int i = 0; i < kSide * kSide; i += 7)
            ExpectPixel(image, i % kSide, i / kSide, kThree[i % 3]);
    }
}

TEST(Decoders, AnimationComposesItsFrames)
{
    const Bytes bytes = ReadPictureBytes("moving.gif");
    C_MemoryBitmapSource source(bytes);
    S_AnimationFrames animation;
    ASSERT_EQ(animation.ParseGif(source, RGB(1, 2, 3)), 3);
    EXPECT_EQ(animation.width, 8u);
    EXPECT_EQ(animation.height, 6u);
    const auto colour = [&](int frame, int x, int y) {
        // Pixels lie in memory as blue, green, red.
        const uint8_t* pixel = animation.Decode(frame).Pixel(x, y);
        return RGB(pixel[2], pixel[1], pixel[0]);
    };
    const COLORREF red = RGB(255, 0, 0), green = RGB(0, 255, 0), blue = RGB(0, 0, 255);
    EXPECT_EQ(colour(0, 3, 2), red);
    EXPECT_EQ(colour(1, 2, 1), green);
    EXPECT_EQ(colour(1, 3, 2), red); // the pixel below is visible through the hole
    EXPECT_EQ(colour(1, 6, 1), red);
    EXPECT_EQ(colour(2, 5, 3), blue);
    EXPECT_EQ(colour(2, 0, 0), red) << "only its own place is cleared, and only afterwards";
    EXPECT_EQ(animation.frames[0]->delay, 200);
    EXPECT_EQ(animation.frames[2]->delay, 0);
}

TEST(Decoders, AnimationRestoresWhatWasThereBefore)
{
    // What happens to a frame after it was shown is stored from bit 2 of its flags on.
    constexpr uint8_t kRestoresBackground = 2 << 2, kRestoresPrevious = 3 << 2;
    // A canvas of 2 x 1 pixels with the palette red, green, blue and black.
    Bytes bytes = {'G', 'I', 'F', '8', '9', 'a', 2, 0, 1, 0, 0x81, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0};
    // Appends one frame of height 1. The last two parameters are its packed 3-bit codes, lowest
    // bits first: 0x4C, 0x01 holds 4 (clear), 1 (green) and 5 (end).
    const auto add = [&](uint8_t left, uint8_t width, uint8_t disposal, uint8_t first, uint8_t second) {
        const Bytes picture = {0x21, 0xF9,  4, disposal, 0, 0, 0, 0, 0x2C,  left,   0, 0,
                               0,    width, 0, 1,        0, 0, 2, 2, first, second, 0};
        bytes.insert(bytes.end(), picture.begin(), picture.end());
    };
    add(0, 2, 0, 0x04, 0x0A);                 // red and red
    add(0, 1, kRestoresPrevious, 0x4C, 0x01); // green
    add(1, 1, 0, 0x54, 0x01);                 // blue
    add(1, 1, kRestoresBackground, 0x4C, 0x01);
    add(0, 1, 0, 0x54, 0x01);
    bytes.push_back(0x3B);
    C_MemoryBitmapSource source(bytes);
    S_AnimationFrames animation;
    ASSERT_EQ(animation.ParseGif(source, 0), 5);
    // Both pixels of the canvas are read from the address of the first: the second begins three
    // bytes later. Frame 2 shows red on the left again because frame 1 asked for what was there
    // before, and frame 4 has nothing on the right because frame 3 had its place cleared.
    const auto colours = [&](int32_t frame) {
        const uint8_t* pixel = animation.Decode(frame).Pixel(0, 0);
        return std::pair(RGB(pixel[2], pixel[1], pixel[0]), RGB(pixel[5], pixel[4], pixel[3]));
    };
    const COLORREF red = RGB(255, 0, 0), green = RGB(0, 255, 0), blue = RGB(0, 0, 255);
    EXPECT_EQ(colours(1), std::pair(green, red));
    EXPECT_EQ(colours(2), std::pair(red, blue));
    EXPECT_EQ(colours(3), std::pair(red, green)) << "what is around it stays";
    EXPECT_EQ(colours(4), std::pair(blue, COLORREF{0})) << "its place is empty afterwards";
}

TEST(Decoders, AnimationsPassOverDamagedFrames)
{
    Bytes bytes = {'G', 'I', 'F', '8', '9', 'a', 1, 0, 1, 0, 0x81, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0};
    for (const uint8_t codes : {0x44, 0x3C, 0x54}) { // red, a code that means nothing yet, blue
        const Bytes picture = {0x2C, 0, 0, 0, 0, 1, 0, 1, 0, 0, 2, 2, codes, 1, 0};
        bytes.insert(bytes.end(), picture.begin(), picture.end());
    }
    bytes.push_back(0x3B);
    C_MemoryBitmapSource source(bytes);
    S_AnimationFrames animation;
    // Parsing counts all three pictures, the damaged one too, since its codes are only found to be
    // bad when they are decoded.
    ASSERT_EQ(animation.ParseGif(source, 0), 3);
    const auto colour = [&](int32_t frame) {
        const uint8_t* pixel = animation.Decode(frame).Pixel(0, 0);
        return RGB(pixel[2], pixel[1], pixel[0]);
    };
    EXPECT_EQ(colour(0), RGB(255, 0, 0));
    // The damaged frame takes no number, so the blue one moves up to 1.
    EXPECT_EQ(colour(1), RGB(0, 0, 255));
    EXPECT_EQ(animation.frames.size(), 2u);
}

TEST(Png, EveryFormComesBack)
{
    C_RawImage colours, clear, grey(200, 1, 0);
    ASSERT_TRUE(Load(colours, ReadPictureBytes("plain.png")));
    ASSERT_TRUE(Load(clear, ReadPictureBytes("clear.png")));
    // 200 different greys, one for each column.
    for (int x = 0; x < 200; ++x)
        grey.Row(0)[3 * x] = grey.Row(0)[3 * x + 1] = grey.Row(0)[3 * x + 2] = static_cast<uint8_t>(x);
    // The copies are made before anything is optimized. colours stays as it was loaded, and hole
    // starts from the plain greys.
    C_RawImage palette = colours, masked = clear, hole = grey, half;
    hole.CreateAlpha(255);
    // One invisible pixel is enough to rule out plain grey. The 200 greys and the hole still fit
    // into a palette of 256 entries.
    hole.AlphaRow(0)[100] = 0;
    hole.Optimize();
    palette.Optimize();
    masked.Optimize();
    grey.Optimize();
    ASSERT_TRUE(Load(half, ReadPictureBytes("half.png")));

    // The values are the colour types of the PNG format.
    enum { kGrey = 0, kRgb = 2, kPalette = 3, kRgba = 6 };
    // The cases only refer to the images above. Three colours and the mask make four entries, so 2
    // bits are enough for them, while half transparent pixels need full RGBA.
    struct
    {
        const char* name;
        const C_RawImage& image;
        int bits, type;
    } cases[] = {{"24 bits", colours, 8, kRgb},
                 {"four colours", palette, 2, kPalette},
                 {"three and a mask", masked, 2, kPalette},
                 {"many greys", grey, 8, kGrey},
                 {"many greys and a mask", hole, 8, kPalette},
                 {"alpha", half, 8, kRgba}};
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        Bytes bytes;
        ASSERT_TRUE(c.image.WritePng(bytes));
        // The signature, the head of the first chunk and the two sizes take 8 bytes each, so the
        // depth is at 24 and the colour type at 25.
        EXPECT_EQ(bytes[24], c.bits);
        EXPECT_EQ(bytes[25], c.type);
        C_RawImage back;
        ASSERT_TRUE(Load(back, bytes));
        for (int y = 0; y < back.GetHeight(); ++y)
            for (int x = 0; x < back.GetWidth(); ++x) {
                Rgba expected = {0, 0, 0, c.image.GetAlpha(x, y)};
                uint8_t red, green, blue;
                c.image.GetPixel(x, y, red, green, blue);
                // PNG loses nothing, so every pixel has to come back exactly, also from a palette.
                ExpectPixel(back, x, y, {red, green, blue, expected.alpha});
            }
    }
}

} // namespace client
