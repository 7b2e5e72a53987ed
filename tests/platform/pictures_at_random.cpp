// Reads random picture files of all kinds, whole and spoiled ones, and loads them as bitmaps, icons and cursors. The
// pixels are compared with earlier runs.
#include "tests/outcomes.h"
#include "tests/platform/drawing_dice.h"
#include "tests/platform/story.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/flat.h"
#include "platform/draw/pictures.h"
#include "platform/system/paths.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace platform::picture_files {

namespace {

using Bytes = std::vector<std::byte>;

// Writes the value as it lies in memory. Its type decides how many bytes are added, so the callers
// cast to WORD, DWORD or BYTE to get the width that the format has.
template <class Value> void Append(Bytes& bytes, const Value& value)
{
    bytes.resize(bytes.size() + sizeof value);
    std::memcpy(bytes.data() + bytes.size() - sizeof value, &value, sizeof value);
}

Picture SomePicture(DrawingDice& dice)
{
    Picture picture;
    picture.width = dice.Between(1, 20);
    picture.height = dice.Between(1, 20);
    picture.hasAlpha = dice.OneIn(2);
    picture.dpiX = dice.OneIn(2) ? 0 : dice.Between(0, 300);
    picture.dpiY = dice.Between(0, 300);
    // Without alpha, each pixel is made opaque. With it, the random number also fills the highest
    // byte.
    for (int i = 0; i < picture.width * picture.height; ++i)
        picture.pixels.push_back((picture.hasAlpha ? 0 : 0xFF000000) | dice.NextSeed());
    return picture;
}

// The description, colours and rows of a bitmap. In icons the mask follows, and the height counts both.
Bytes SomeBitmap(DrawingDice& dice, int width, int height, bool withMask)
{
    constexpr int kDepths[] = {1, 4, 8, 24, 32, 16};
    BITMAPINFOHEADER header;
    header.biWidth = width;
    header.biBitCount = static_cast<WORD>(dice.Pick(kDepths));
    // A negative height means that the first row is the top one. It is used only without a mask,
    // where the height is not doubled: an icon of 16 rows says 32.
    header.biHeight = withMask ? 2 * height : dice.OneIn(4) ? -height : height;
    // Sometimes the table has only two colours, even for 4 or 8 bits. Pixels are random, so many
    // then refer to colours that are not in the table.
    header.biClrUsed = header.biBitCount <= 8 && dice.OneIn(3) ? 2 : 0;
    header.biXPelsPerMeter = dice.UpTo(5000);
    header.biYPelsPerMeter = dice.UpTo(5000);
    // One in fifteen claims to be compressed, although the rows below are written plainly.
    header.biCompression = dice.OneIn(15);
    Bytes bytes;
    Append(bytes, header);
    // Without a stated number the table is full: 16 colours for 4 bits, 256 for 8. Beyond 8 bits
    // there is none. BitmapFile repeats this rule to find the pixels, so both must change
    // together.
    const int colours = header.biClrUsed ? 2 : header.biBitCount <= 8 ? 1 << header.biBitCount : 0;
    for (int i = 0; i < colours; ++i)
        Append(bytes, dice.Colour());
    const bool hasAlpha = dice.OneIn(2);
    const auto addRows = [&](int bits) {
        // Rows are filled up to whole groups of four bytes: 9 pixels of 24 bits are 27 bytes, and
        // (216 + 31) / 32 * 4 gives 28.
        const int size = (width * bits + 31) / 32 * 4 * height;
        // In 32 bits, every fourth byte is the alpha. It stays 0 throughout in half of the cases,
        // as in files whose writer did not care about it.
        for (int i = 0; i < size; ++i)
            Append(bytes, static_cast<BYTE>(bits == 32 && i % 4 == 3 && !hasAlpha ? 0 : dice.UpTo(256)));
    };
    addRows(header.biBitCount);
    if (withMask)
        addRows(1);
    return bytes;
}

Bytes BitmapFile(DrawingDice& dice)
{
    const auto [width, height] = dice.Numbers<2>(1, 20);
    const Bytes bitmap = SomeBitmap(dice, width, height, false);
    // SomeBitmap returns plain bytes, so the header is copied back out of them to learn its depth
    // and colours.
    BITMAPINFOHEADER header;
    std::memcpy(&header, bitmap.data(), sizeof header);
    const int colours = header.biClrUsed ? 2 : header.biBitCount <= 8 ? 1 << header.biBitCount : 0;
    Bytes file;
    // The letters "BM" when the low byte is written first.
    Append(file, WORD{0x4D42});
    Append(file, static_cast<DWORD>(14 + bitmap.size()));
    Append(file, DWORD{0});
    // Where the pixels begin: behind 14 bytes of file header, the 40 of the description and the
    // colours. With 16 colours that is 14 + 40 + 64 = 118.
    Append(file, static_cast<DWORD>(14 + sizeof header + 4 * static_cast<size_t>(colours)));
    file.insert(file.end(), bitmap.begin(), bitmap.end());
    return file;
}

Bytes IconFile(DrawingDice& dice)
{
    // Small sizes are listed twice. A file may have several pictures of the same size, among which
    // the reader must choose.
    constexpr int kSizes[] = {8, 8, 16, 16, 24, 32, 48};
    const int count = dice.Between(1, 4);
    Bytes file, pictures;
    // The type is 1 for icons and 2 for cursors, and the number of pictures follows.
    for (const int word : {0, dice.Between(1, 2), count})
        Append(file, static_cast<WORD>(word));
    for (int i = 0; i < count; ++i) {
        const int size = dice.Pick(kSizes);
        Bytes picture;
        if (dice.OneIn(3)) {
            Picture png = SomePicture(dice);
            // The PNG is cut or filled to 2 x 2 pixels, with half transparent red for missing
            // ones. The entry below still states the size drawn before, so the two disagree.
            png.width = png.height = 2;
            png.pixels.resize(4, 0x80FF0000);
            picture = EncodePng(png);
        } else {
            picture = SomeBitmap(dice, size, size, true);
        }
        for (const int byte : {size, size, 0, 0})
            Append(file, static_cast<BYTE>(byte));
        const auto [x, y] = dice.Numbers<2>(0, 9); // of the hot spot, if this is a cursor
        Append(file, static_cast<WORD>(x));
        Append(file, static_cast<WORD>(y));
        Append(file, static_cast<DWORD>(picture.size()));
        // The place of this picture, behind 6 bytes of header, 16 for each entry and the pictures
        // before it. It must be computed before the picture is added: with two entries and a first
        // picture of 100 bytes, the places are 38 and 138.
        Append(file, static_cast<DWORD>(6 + 16 * static_cast<size_t>(count) + pictures.size()));
        pictures.insert(pictures.end(), picture.begin(), picture.end());
    }
    file.insert(file.end(), pictures.begin(), pictures.end());
    return file;
}

// What only the program itself can read: the width and the height, and a colour for all.
constexpr std::byte kOwnFormat{'#'};

// Accepts exactly four bytes that begin with the mark. The last byte is the number of pixels,
// taken as it is, so the result may not fit the width and height.
bool DecodeOwnFormat(std::span<const std::byte> bytes, Picture* picture)
{
    if (bytes.size() != 4 || bytes[0] != kOwnFormat)
        return false;
    picture->width = std::to_integer<int>(bytes[1]);
    picture->height = std::to_integer<int>(bytes[2]);
    picture->pixels.assign(static_cast<size_t>(std::to_integer<int>(bytes[3])), 0xFF102030);
    return true;
}

Bytes OwnFile(DrawingDice& dice)
{
    // Sides of 0 are possible. One file in four has a pixel too many: 3 x 2 then says 7 instead of
    // 6.
    const auto [width, height] = dice.Numbers<2>(0, 5);
    return {kOwnFormat, static_cast<std::byte>(width), static_cast<std::byte>(height),
            static_cast<std::byte>(width * height + dice.OneIn(4))};
}

Bytes SomeFile(DrawingDice& dice)
{
    Bytes file;
    // Numbers 3 and 4 both lead to icons, which have the most variants.
    switch (dice.UpTo(5)) {
    case 0: file = EncodePng(SomePicture(dice)); break;
    case 1: file = OwnFile(dice); break;
    case 2: file = BitmapFile(dice); break;
    default: file = IconFile(dice);
    }
    // The new length is anything from 0 to the full one, so a file may end within a header, become
    // empty or even stay whole.
    if (dice.OneIn(6))
        file.resize(static_cast<size_t>(dice.UpTo(file.size() + 1))); // cut off
    return file;
}

// --- What comes of it -----------------------------------------------------------------------------------------------

void Tell(Story& story, const Picture& picture)
{
    // Resolutions are stored as tenths in whole numbers, so tiny differences in rounding do not
    // count. The pixels enter only as a digest.
    story << picture.width << picture.height << picture.hasAlpha << static_cast<int>(picture.dpiX * 10)
          << static_cast<int>(picture.dpiY * 10) << DigestOf(picture.pixels.data(), picture.pixels.size() * 4);
}

// Also deletes the image, so the caller must not use the handle afterwards.
void TellImage(Story& story, UINT type, HANDLE image)
{
    story << (image != 0);
    std::vector<BYTE> bits(50000);
    if (type == IMAGE_BITMAP) {
        BITMAP bitmap;
        const LONG size = GetBitmapBits(image, 50000, bits.data());
        // The operands of << are evaluated from left to right, so GetObject has filled the
        // description before its fields are told, and the deletion comes last.
        story << GetObject(image, sizeof bitmap, &bitmap) << bitmap.bmWidth << bitmap.bmHeight << bitmap.bmBitsPixel
              << size << DigestOf(bits.data(), static_cast<size_t>(size)) << DeleteObject(image);
        return;
    }
    CursorImage cursor;
    ICONINFO info;
    // A failed load ends here, having told only that there is no image.
    if (!GetCursorImage(image, &cursor) || !GetIconInfo(image, &info))
        return;
    story << cursor.width << cursor.height << cursor.hotSpot << info.fIcon
          << DigestOf(cursor.pixels.data(), cursor.pixels.size_bytes());
    // GetIconInfo makes new copies of both bitmaps, which belong to the caller. Without this,
    // every icon would leave two behind.
    DeleteObject(info.hbmColor);
    DeleteObject(info.hbmMask);
    story << DestroyIcon(image);
}

void Read(Story& story, DrawingDice& dice, const Bytes& file)
{
    Picture picture;
    POINT hotSpot;
    story << DecodePicture(file, &picture);
    // Told even if the decoding failed, so what a failure leaves in the picture is compared as
    // well.
    Tell(story, picture);
    story << DecodePictureForSize(file, dice.UpTo(60), &picture, &hotSpot) << hotSpot;
    Tell(story, picture);
    GpImage* image = nullptr;
    story << static_cast<int>(GdipCreateBitmapFromBytes(file, &image));
    // Set to 0 first, so that the outcome is the same in each run if there is no image to ask.
    REAL across = 0, down = 0;
    GdipGetImageHorizontalResolution(image, &across);
    GdipGetImageVerticalResolution(image, &down);
    story << static_cast<int>(across) << static_cast<int>(down);
    GdipDisposeImage(image);
    // This uses the picture from the second decoding, the one for a size.
    if (const HBITMAP bitmap = CreateBitmapFromPicture(picture))
        TellImage(story, IMAGE_BITMAP, bitmap);
}

void Load(Story& story, DrawingDice& dice, const Bytes& file, const std::string& path)
{
    // The stream is a temporary, so the file is written and closed at the end of this statement,
    // before LoadImage opens it.
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(file.data()), std::ssize(file));
    // Loading from a file is listed twice to be more frequent. With 0 the name stands for a
    // resource and not for a file.
    constexpr UINT kFlags[] = {LR_LOADFROMFILE, LR_LOADFROMFILE, LR_LOADFROMFILE | LR_DEFAULTSIZE,
                               LR_LOADFROMFILE | LR_CREATEDIBSECTION, 0};
    // 0 to 2 are bitmaps, icons and cursors. 3 is none of them and tests how another type is
    // treated.
    const auto type = static_cast<UINT>(dice.UpTo(4));
    const auto [width, height] = dice.Numbers<2>(1, 40);
    const bool isOwnSize = dice.OneIn(2);
    const std::u16string name = UnmapPath(path);
    TellImage(story, type,
              LoadImage(0, name.c_str(), type, isOwnSize ? 0 : width, isOwnSize ? 0 : height, dice.Pick(kFlags)));
}

} // namespace

class PictureFiles : public testing::TestWithParam<int>
{
public:
    // Runs once before the first of the seeds, so the decoder is not registered again for each of
    // them.
    static void SetUpTestSuite() { RegisterPictureDecoder(DecodeOwnFormat); }
};

TEST_P(PictureFiles, AreReadAsBefore)
{
    const TestStage stage(true);
    // The process number keeps test programs that run at the same time from writing to the same
    // file.
    const std::string path = testing::TempDir() + "picture" + std::to_string(getpid());
    DrawingDice dice(static_cast<uint32_t>(GetParam()));
    Story story;
    for (int i = 0; i < 50; ++i) {
        const Bytes file = SomeFile(dice);
        Read(story, dice, file);
        Load(story, dice, file, path);
        story << '\n';
    }
    std::filesystem::remove(path);
    ExpectOutcome("platform/outcomes.txt", "picture files " + std::to_string(GetParam()), story.Text());
}

// Seeds 1 to 8, as the end is not included.
INSTANTIATE_TEST_SUITE_P(All, PictureFiles, testing::Range(1, 9));

} // namespace platform::picture_files
