// Random pictures of all depths are changed, stored, converted, scaled and drawn.
#include "tests/graphics/painted_sheet.h"
#include "tests/graphics/random_pictures.h"

#include "base/records/buffer.h"
#include "graphics/values/drawn_bitmap_value.h"
#include "graphics/values/image_value.h"

#include "platform/exchange/global_memory.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

namespace client::random_rasters {
namespace {

// 0 and 255 stand twice, so they make up four of seven throws. That lets pixels often match the
// colours that ChangeRasters makes transparent or replaces.
uint8_t AnyShade(Dice& dice)
{
    return dice.Pick(std::initializer_list<uint8_t>{0, 0, 127, 128, 200, 255, 255});
}

// A record as the server sends it, with few colours, so that some of them meet.
C_Buffer AnyRecord(Dice& dice)
{
    // 24 stands twice and comes up in two of five records. The other depths get a palette that may
    // be smaller than their pixels can name.
    const int32_t bits = dice.Pick(std::initializer_list<int32_t>{1, 4, 8, 24, 24});
    const int32_t width = dice.Between(1, 20), height = dice.Between(1, 10);
    const int32_t colours = bits == 24 ? 0 : dice.Between(1, 1 << bits);
    const bool hasMask = dice.OneIn(2), hasAlpha = dice.OneIn(2), isPartly = dice.OneIn(2);
    C_Buffer record;
    const C_NestedLevel level(record);
    for (const int32_t value : {width, height, bits, colours})
        record.WriteInt32(value);
    record.WriteInt8(hasMask);
    record.WriteInt32(2835);
    record.WriteInt32(3780);
    record.WriteInt8(hasAlpha);
    // Alpha takes a byte for each pixel, without filling at the end of a row. If it is not partly
    // transparent, it is 0 or 255 only.
    for (int32_t i = width * height; hasAlpha && i > 0; --i)
        record.WriteInt8(isPartly ? AnyShade(dice) : 255 * dice.UpTo(2));
    // The head and alpha are closed here; palette, pixels and mask follow as raw bytes up to the
    // second EndRecord. Their order and sizes must match what the reader derives from the head.
    record.EndRecord();
    for (int32_t i = 0; i < 3 * colours; ++i)
        record.WriteInt8(AnyShade(dice));
    // Rows are filled up to whole bytes only, unlike in BMP files: 5 pixels of 24 bits take 15
    // bytes, and 9 pixels of 1 bit take 2.
    for (int32_t i = (width * bits + 7) / 8 * height; i > 0; --i)
        record.WriteInt8(bits == 24 ? AnyShade(dice) : dice.UpTo(256));
    // The mask has one bit for each pixel. More than half of its bytes are 255, which gives
    // stretches of eight equal pixels.
    for (int32_t i = (width + 7) / 8 * height; hasMask && i > 0; --i)
        record.WriteInt8(dice.OneIn(2) ? 255 : dice.UpTo(256));
    record.EndRecord();
    return record;
}

// Pictures are made by reading a record, so they take the same way into a value as received ones.
C_BitmapValue AnyPicture(Dice& dice)
{
    const C_Buffer written = AnyRecord(dice);
    C_Buffer record = written; // which reads from the start
    C_BitmapValue value;
    value.ReadNested(record);
    return value;
}

// An empty value has to be told apart first, because the image is dereferenced. The inner call
// finds the Describe for raw images through the namespace of its argument, as the functions of
// that name here hide it.
std::string Describe(const C_BitmapValue& value)
{
    return value.IsEmpty() ? "empty" : Describe(*value.GetImage());
}

std::string ChangeRasters(Dice& dice)
{
    using Change = void (*)(Dice&, C_BitmapValue&);
    static constexpr Change kChanges[] = {
        [](Dice&, C_BitmapValue& value) { value.GetImageForChange()->ToTrueColour(); },
        [](Dice&, C_BitmapValue& value) { value.GetImageForChange()->MaskToAlpha(); },
        [](Dice&, C_BitmapValue& value) { value.GetImageForChange()->AlphaToMask(); },
        [](Dice&, C_BitmapValue& value) { value.GetImageForChange()->DropAlpha(); },
        [](Dice& dice, C_BitmapValue& value) { value.SetTransparentColour(AnyShade(dice), 255, 0); },
        [](Dice& dice, C_BitmapValue& value) { value.ReplaceColour(255, 255, AnyShade(dice), 1, 2, 3); },
        [](Dice& dice, C_BitmapValue& value) { value.Overlay(AnyPicture(dice)); },
        [](Dice&, C_BitmapValue& value) { value.GetImageForChange()->Optimize(); },
        [](Dice&, C_BitmapValue& value) {
            // Writes the picture as PNG and loads it into the same value, so later changes start
            // from what survived the file.
            std::vector<uint8_t> file;
            value.GetImage()->WritePng(file);
            value.Load(file.data(), file.size());
        },
        [](Dice&, C_BitmapValue& value) {
            C_Buffer written;
            value.WriteNested(written);
            C_Buffer received(written);
            value.ReadNested(received);
        },
    };
    C_BitmapValue value = AnyPicture(dice);
    // A copy from before the changes. Its description at the end would show if a change of the
    // value had reached it too.
    const C_BitmapValue former = value;
    std::string story = Describe(value);
    // Stops as soon as a value is empty, since the changes use its image without asking. Each step
    // adds its number and result, so the story shows which change first came out differently.
    for (int i = 0; i < 4 && !value.IsEmpty(); ++i) {
        const int change = dice.UpTo(std::size(kChanges));
        kChanges[change](dice, value);
        story += ShownAll(" " + std::to_string(change), Describe(value));
    }
    return ShownAll(story, Describe(former), value.SharesImageWith(former));
}

std::string ReadDamagedRecords(Dice& dice)
{
    const C_Buffer record = AnyRecord(dice);
    std::string bytes(reinterpret_cast<const char*>(record.GetData()), record.GetBytes().size());
    // Half of the places lie in the first 50 bytes, where the sizes and flags stand. If the record
    // is shorter than that, a place can lie behind its end: resize then adds zeros, and the other
    // branch leaves the bytes as they are.
    const int place = dice.UpTo(dice.OneIn(2) ? 50 : bytes.size());
    if (dice.OneIn(2))
        bytes.resize(static_cast<size_t>(place));
    else if (static_cast<size_t>(place) < bytes.size())
        bytes[static_cast<size_t>(place)] = static_cast<char>(dice.UpTo(32));
    C_Buffer received = C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size()));
    C_BitmapValue value;
    const bool isRead = value.ReadNested(received);
    // The position tells how far the reading went, also when it failed.
    return ShownAll(isRead, Describe(value), received.GetPosition());
}

// --- Drawing ---

std::string Describe(C_GDIImage& image)
{
    // Draws first and asks afterwards, so the answers show the image as drawing left it. Handles
    // differ from run to run, so only their presence is told. Column 50 lies outside the pictures
    // of AnyPicture, which are at most 20 wide.
    C_PaintedSheet sheet;
    image.Draw(sheet, 3, 2);
    return ShownAll(image.GetWidth(), image.GetHeight(), image.GetResolutionX(), image.GetResolutionY(),
                    image.GetGdiBitmap() != 0, image.GetMask() != 0, image.GetGdiplusBitmap() != nullptr,
                    image.IsOpaqueAt(1, 1), image.IsOpaqueAt(50, 0), sheet.Digest());
}

std::string DrawImages(Dice& dice)
{
    using Drawing = void (*)(C_GDIImage&, HDC, int, int, int, int);
    static constexpr Drawing kDrawings[] = {
        [](C_GDIImage& image, HDC dc, int x, int y, int width, int height) {
            image.DrawStretched(dc, x, y, width, height);
        },
        [](C_GDIImage& image, HDC dc, int x, int y, int width, int height) {
            image.DrawTiled(dc, x, y, width, height);
        },
        [](C_GDIImage& image, HDC dc, int x, int y, int width, int height) {
            image.DrawTiledMirrored(dc, x, y, width, height);
        },
        [](C_GDIImage& image, HDC dc, int x, int y, int, int) {
            // The owner releases the graphics when this function returns, and so before DrawImages
            // takes the digest of the sheet.
            GpGraphics* graphics = nullptr;
            GdipCreateFromHDC(dc, &graphics);
            const GpGraphicsOwner owner(graphics);
            image.DrawToGraphics(graphics, x, y);
        },
        [](C_GDIImage& image, HDC dc, int x, int y, int width, int height) {
            GpGraphics* graphics = nullptr;
            GdipCreateFromHDC(dc, &graphics);
            const GpGraphicsOwner owner(graphics);
            image.DrawStretchedToGraphics(graphics, x, y, width, height);
        },
        [](C_GDIImage& image, HDC dc, int x, int, int width, int height) {
            GpGraphics* graphics = nullptr;
            GdipCreateFromHDC(dc, &graphics);
            const GpGraphicsOwner owner(graphics);
            image.DrawTiledToGraphics(graphics, x, width, height);
        },
    };
    C_ImageValueRepresentation image(7);
    image.FromBitmapValue(AnyPicture(dice));
    // Half of the images have their GDI bitmap prepared before they are drawn, the others come to
    // the drawing just as they were read.
    if (dice.OneIn(2))
        image.PrepareGdiBitmap(kNotAnalysed, dice.OneIn(2));
    const int drawing = dice.UpTo(std::size(kDrawings));
    const int x = dice.Between(-3, 20), y = dice.Between(-3, 20);
    // Only DrawStretched, the first drawing, gets sizes of 0 and below; the others get at least 1.
    const int width = dice.Between(drawing == 0 ? -20 : 1, 30), height = dice.Between(drawing == 0 ? -20 : 1, 30);
    C_PaintedSheet sheet;
    kDrawings[drawing](image, sheet, x, y, width, height);
    return ShownAll(drawing, x, y, width, height, sheet.Digest(), Describe(image));
}

// Applies three changes to one image, each to what the former left. A change returns a text only
// for what the image itself would not show, such as a copy, an icon or a returned number.
std::string ChangeImages(Dice& dice)
{
    using Change = std::string (*)(Dice&, C_GDIImage&);
    static constexpr Change kChanges[] = {
        [](Dice& dice, C_GDIImage& image) {
            // Thrown before the call, because C++ does not fix the order in which arguments are
            // evaluated. Two throws within one call could change places with another compiler.
            const int width = dice.Between(0, 30);
            image.Resample(width, dice.Between(0, 30), nullptr, 0, 0, Interpolation::Automatic);
            return std::string();
        },
        [](Dice& dice, C_GDIImage& image) {
            const int width = dice.Between(1, 30), height = dice.Between(1, 30);
            // The copy gets the new size and is described here; the image it came from is
            // described by the loop below.
            C_GDIImage copy(image, width, height, static_cast<Interpolation>(dice.UpTo(3)));
            return Describe(copy);
        },
        [](Dice&, C_GDIImage& image) {
            image.ShrinkToIcon();
            return std::string();
        },
        [](Dice& dice, C_GDIImage& image) {
            // The style is global, so it is set back after use. Otherwise later rows would depend
            // on whether this change had come up before them.
            if (dice.OneIn(2))
                g_DisabledStyle = {30, 100, {10, -20, 30}, 60};
            image.MakeDisabled();
            g_DisabledStyle = {};
            return std::string();
        },
        [](Dice& dice, C_GDIImage& image) {
            image.ShiftColours(dice.Between(-255, 255), 20, -20);
            return std::string();
        },
        [](Dice& dice, C_GDIImage& image) {
            image.FillRect(1, dice.UpTo(4), 5, 2, 0x2040FF);
            return std::string();
        },
        [](Dice& dice, C_GDIImage& image) {
            C_ImageValueRepresentation other(3);
            other.FromBitmapValue(AnyPicture(dice));
            const bool isTiled = dice.OneIn(2);
            image.DrawIntoImage(other, dice.Between(-2, 4), 1, isTiled);
            return std::string();
        },
        [](Dice& dice, C_GDIImage& image) {
            C_ImageValueRepresentation other(3);
            other.FromBitmapValue(AnyPicture(dice));
            // The owner must stay until BurnTiled is done, since that gets only the bare pointer.
            const GpBitmapOwner source = other.ToGdiplusBitmap();
            const bool isTiled = dice.OneIn(2);
            image.BurnTiled(source.get(), isTiled, dice.Between(-2, 4), 1);
            return std::string();
        },
        [](Dice& dice, C_GDIImage& image) {
            const HGLOBAL block = image.CreatePackedDib(dice.OneIn(2) ? 0xFFFFFF : 0x102030);
            // Without a block there is nothing to lock, and the outcome says so. The digest has to
            // be taken before the block is freed.
            const std::string digest = block ? DigestOf(GlobalLock(block), GlobalSize(block)) : "none";
            GlobalFree(block);
            return digest;
        },
        [](Dice&, C_GDIImage& image) {
            const HICON icon = image.CreateHIcon();
            C_PaintedSheet sheet;
            // Sizes of 0 without DI_DEFAULTSIZE draw the icon in its own size. Its handle would
            // say nothing, so its look on a sheet is compared.
            DrawIconEx(sheet, 1, 1, icon, 0, 0, 0, 0, DI_NORMAL);
            DestroyIcon(icon);
            return sheet.Digest();
        },
        [](Dice&, C_GDIImage& image) { return std::to_string(image.Park()); },
        [](Dice& dice, C_GDIImage& image) {
            return std::to_string(
                image.PrepareGdiBitmap(dice.OneIn(2) ? kNotAnalysed : kFullyTransparentPixels, false));
        },
    };
    C_ImageValueRepresentation image(7);
    image.FromBitmapValue(AnyPicture(dice));
    std::string story = Describe(image);
    for (int i = 0; i < 3; ++i) {
        const int change = dice.UpTo(std::size(kChanges));
        const std::string result = kChanges[change](dice, image);
        // Describing the image also draws it, so each further change meets an image that has been
        // drawn.
        story += ShownAll(" " + std::to_string(change), result, Describe(image));
    }
    return story;
}

std::string DrawBitmapValues(Dice& dice)
{
    C_BitmapValueMFC value(AnyPicture(dice));
    const int32_t width = dice.Between(1, 30), height = dice.Between(1, 20);
    C_PaintedSheet sheet, opaque, bitmap;
    value.DrawStretched(sheet, 5, 4, width, height);
    value.DrawStretchedOpaque(opaque, 5, 4, width, height);
    const GdiObjectOwner copy(CreateDDB(value, sheet));
    // The BitmapDC lasts only for this statement, so it is gone before the bitmap is packed in the
    // next one. 20 by 20 covers the largest picture from AnyPicture.
    BitBlt(bitmap, 2, 2, 20, 20, BitmapDC(copy.Get()).Get(), 0, 0, SRCCOPY);
    // The file is built from the packed bitmap, so packed must be declared first. Loading the file
    // again shows what the way through both forms kept.
    const std::vector<uint8_t> packed = BitmapToPackedDIB(copy.Get()), file = PackedDIBToBmpFileImage(packed);
    C_BitmapValue again;
    again.Load(file.data(), file.size());
    return ShownAll(Describe(value), width, height, sheet.Digest(), opaque.Digest(), bitmap.Digest(), packed.size(),
                    Describe(again));
}

std::string DecodeWhenNeeded(Dice& dice)
{
    std::vector<uint8_t> file;
    AnyPicture(dice).GetImage()->WritePng(file);
    // One file in eight loses its second half, so that decoding also meets files that break off.
    if (dice.OneIn(8))
        file.resize(file.size() / 2);
    C_ImageValue value(5);
    C_ImageValueRepresentation& image = value.GetRepresentation();
    image.WaitForDecoding(C_StringA::FromBytes(file.data(), static_cast<int32_t>(file.size())));
    // Noted before Realize, so that the outcome shows the kind on both sides of that call.
    const auto before = image.GetKind();
    const auto kind = image.Realize(dice.OneIn(2) ? kNotAnalysed : kTransparencyUnknown);
    C_ImageValue other = value, bar;
    // Must be asked before MakeUnique, which is there to end the sharing. The colours are shifted
    // in the other value only, and the description of the first one would show if the shift had
    // reached it.
    const bool isShared = other.IsSharedWith(value);
    other.MakeUnique();
    other.GetRepresentation().ShiftColours(50, 0, 0);
    bar.CreateColourBar(dice.Between(0, 30), 0x4080C0);
    // Thrown apart from the number given to CreateColourBar, so it can be smaller or larger than
    // that.
    bar.FillRect(dice.Between(0, 30), 0x102030);
    return ShownAll(static_cast<int>(before), static_cast<int>(kind), isShared, Describe(image),
                    Describe(other.GetRepresentation()), Describe(bar.GetRepresentation()));
}

constexpr S_RandomRow kRows[] = {
    {"rasters are changed", ChangeRasters},  {"damaged rasters", ReadDamagedRecords},
    {"images are drawn", DrawImages},        {"images are changed", ChangeImages},
    {"bitmaps are drawn", DrawBitmapValues}, {"images are decoded", DecodeWhenNeeded},
};

// The outcomes are in the same file as those of the random files. As there, a throw that is added
// or moved changes what follows it.
TEST(RandomRasters, ComeOutAsBefore)
{
    // Set up before the first row and kept until the last one is done, because the rows draw and
    // make bitmaps and icons.
    const TestStage stage(true);
    ExpectRows("graphics/outcomes.txt", kRows, 300);
}

} // namespace
} // namespace client::random_rasters
