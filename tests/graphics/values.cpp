// Bitmap values in records, shared and changed, and the detection of a picture's format.
#include "base/records/buffer.h"
#include "graphics/values/bitmap_value.h"
#include "graphics/values/image_kind.h"

#include <gtest/gtest.h>

#include <string>

namespace client {

namespace {

// Two by two pixels; the lower left one is half transparent.
C_BitmapValue SmallPicture(bool alpha)
{
    C_BitmapValue value;
    value.Create(2, 2, 0);
    C_RawImage& image = *value.GetImageForChange();
    // Six bytes a row, numbered from 1 and beginning with blue: the upper left pixel has blue 1,
    // green 2 and red 3, the lower left one blue 7, green 8 and red 9.
    for (int i = 0; i < 12; ++i)
        image.Row(i / 6)[i % 6] = static_cast<uint8_t>(i + 1);
    if (alpha) {
        image.CreateAlpha(255);
        image.AlphaRow(1)[0] = 100;
    }
    return value;
}

std::string Hex(std::span<const uint8_t> bytes)
{
    std::string text;
    for (uint8_t byte : bytes)
        text += std::string(text.empty() ? "" : " ") + "0123456789abcdef"[byte >> 4] + "0123456789abcdef"[byte & 15];
    return text;
}

} // namespace

TEST(BitmapValue, WritesTwoRecords)
{
    C_Buffer buffer;
    SmallPicture(true).WriteNested(buffer);
    // The pixels stand with the lower row first: 07 to 0c come before 01 to 06. The alpha values
    // do the same, so the 100 of the lower left pixel, 64 in hex, leads them.
    EXPECT_EQ(Hex(buffer.GetBytes()), "26 00 00 00 01 00 00 00 02 00 00 00 02 00 00 00 18 00 00 00 00 00 00 00 01 "
                                      "00 00 00 00 00 00 00 00 01 64 ff ff ff "
                                      "16 00 00 00 01 00 00 00 07 08 09 0a 0b 0c 01 02 03 04 05 06 40 c0");
}

TEST(BitmapValue, IsReadBackToItsEnd)
{
    C_BitmapValue palette = SmallPicture(false);
    // This is the upper left pixel, given as red, green, blue. Optimize then turns the picture
    // into one with a palette, so both a palette and transparency have to survive the way through
    // the buffer.
    palette.SetTransparentColour(3, 2, 1);
    palette.GetImageForChange()->Optimize();
    C_BitmapValue values[] = {SmallPicture(true), C_BitmapValue(), palette};
    C_Buffer buffer;
    for (C_BitmapValue& value : values)
        value.Write(buffer);
    // A mark behind the values. It is found only if each Read takes exactly the bytes that Write
    // made, also for the empty value in the middle.
    buffer.WriteInt32(4711);

    C_Buffer reader = buffer;
    for (C_BitmapValue& value : values) {
        C_BitmapValue back;
        // Read answers false for an empty value, although nothing is wrong with the data.
        EXPECT_EQ(back.Read(reader), !value.IsEmpty());
        ASSERT_EQ(back.GetWidth(), value.GetWidth());
        for (int i = 0; i < 4 && !back.IsEmpty(); ++i) {
            // The first three bytes are the pixel written, the last three the one read back; i
            // runs over the four pixels row by row.
            uint8_t rgb[6];
            value.GetImage()->GetPixel(i & 1, i / 2, rgb[0], rgb[1], rgb[2]);
            back.GetImage()->GetPixel(i & 1, i / 2, rgb[3], rgb[4], rgb[5]);
            EXPECT_TRUE(std::equal(rgb, rgb + 3, rgb + 3));
            EXPECT_EQ(back.GetImage()->GetAlpha(i & 1, i / 2), value.GetImage()->GetAlpha(i & 1, i / 2));
            EXPECT_EQ(back.GetImage()->GetBitsPerPixel(), value.GetImage()->GetBitsPerPixel());
        }
    }
    EXPECT_EQ(reader.ReadInt32Or(0), 4711);
}

TEST(BitmapValue, LyingRecordsAreEmpty)
{
    struct
    {
        const char* name;
        int32_t width, height, bits, colours;
        // The first case has a palette of two colours with 3 bytes each, although the count is 0,
        // and two rows of 2 bytes, as 9 pixels of one bit need 2. In the second, one row of 6
        // bytes is there where 12 are needed.
        size_t bytes; // of palette and pixels
        bool loads;
    } cases[] = {
        {"black and white without count", 9, 2, 1, 0, 6 + 4, true},
        {"a row too few", 2, 2, 24, 0, 6, false},
        {"unknown depth", 2, 2, 16, 0, 100, false},
        {"more colours than bits", 1, 1, 4, 17, 100, false},
        {"no size", 0, 5, 24, 0, 0, false},
        {"more than memory", 0x7FFFFFFF, 0x7FFFFFFF, 24, 0, 100, false},
    };
    for (auto& c : cases) {
        C_Buffer buffer;
        for (int32_t field : {c.width, c.height, c.bits, c.colours})
            buffer.WriteInt32(field);
        buffer.WriteInt8(0);
        // A picture without a size consists of one record; otherwise palette and pixels follow in
        // a second one.
        if (c.width > 0)
            buffer.EndRecord();
        // With 200 in every byte, the first pixel has red 200 whichever palette entry it uses.
        buffer.WriteBytes(std::vector<uint8_t>(c.bytes, 200).data(), static_cast<int32_t>(c.bytes));
        buffer.EndRecord();
        buffer.WriteInt32(4711);
        C_Buffer reader = buffer;
        C_BitmapValue value;
        EXPECT_EQ(value.Read(reader), c.loads) << c.name;
        uint8_t red = 0, green, blue;
        EXPECT_TRUE(!c.loads || (value.GetImage()->GetPixel(0, 0, red, green, blue) && red == 200)) << c.name;
        // A refused picture must be stepped over as well, or whatever follows it in the buffer
        // would be misread.
        EXPECT_EQ(reader.ReadInt32Or(0), 4711) << c.name;
    }
}

TEST(BitmapValue, SharesUntilACopyChanges)
{
    C_BitmapValue first = SmallPicture(false), second = first;
    // Replacing a colour by itself changes nothing, so the image must stay shared. The next call
    // does change a pixel and has to give this value its own copy first.
    first.ReplaceColour(3, 2, 1, 3, 2, 1);
    EXPECT_TRUE(first.SharesImageWith(second));
    first.ReplaceColour(3, 2, 1, 200, 2, 1);
    EXPECT_EQ(first.GetImage()->Row(0)[2], 200);
    EXPECT_EQ(second.GetImage()->Row(0)[2], 3);
    // A failed Load doesn't keep the former picture.
    EXPECT_FALSE(first.Load("no picture", 10));
    EXPECT_TRUE(first.IsEmpty());
}

TEST(ImageKind, FollowsTheFirstBytes)
{
    using namespace std::string_literals;
    struct
    {
        // Strings with zeros need the suffix s, as a plain literal would end at the first one.
        // Literals are split after \x20 because the f or d behind it would count as another hex
        // digit. " EMF" must begin at byte 40, that is 4 + 36; with 35 blanks it is one too early.
        std::string bytes;
        ImageDataKind kind;
    } cases[] = {
        {"BM12", kImageBmp},
        {"BM1", kImageUnknown},
        {"GIF8", kImageGif},
        {"II*\0"s, kImageTiff},
        {"MM\0*"s, kImageTiff},
        {"\xFF\xD8\xFF\xE0", kImageJpeg},
        {"\x0A\x05\x01\x08", kImagePcx},
        {"\x01\0\0\0"s.append(36, ' ').append(" EMF"), kImageEmf},
        {"\x01\0\0\0"s.append(35, ' ').append(" EMF"), kImageUnknown},
        {"\x89PNG", kImagePng},
        {"\xFF\xD7Quarn\x01", kImageCacheReference},
        {"\xFF\xD7Quar\x01", kImageUnknown},
        {"<svg>", kImageSvg},
        {"<?xml version=\"1.0\"?>\n<svg/>", kImageSvg},
        {"<?xml version=\"1.0\"?>\n<form/>", kImageUnknown},
        {"\0\0\0\x20"
         "ftypisom"s,
         kImageVideo},
        {"\0\0\0\x20"
         "dataisom"s,
         kImageUnknown},
        {"\0\0\0\x20"
         "ftypavif"s,
         kImageUnknown},
    };
    // The size is passed along since the data may hold zeros, and since too few bytes decide as
    // well: "BM1" is no bitmap.
    for (auto& c : cases)
        EXPECT_EQ(DetectImageDataKind(c.bytes.data(), c.bytes.size()), c.kind) << c.bytes;
}

} // namespace client
