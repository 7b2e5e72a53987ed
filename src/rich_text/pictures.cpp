/*
 * Turns the bytes of picture files into picture objects, draws them on a device context and
 * exports them as PNG or as a packed bitmap. MakePicture settles the kind, the data and the sizes,
 * and the kind later decides how the bytes are drawn: GDI plays metafiles, GDI+ scales raster
 * images. DrawPicture handles cropping around that step, and both exports of a whole picture draw
 * through it, so they show what the screen shows. Failures come back as an empty string, an empty
 * object or false. The state that outlasts a call is a cache of scaled bitmaps for each thread.
 */
#include "rich_text/pictures.h"

#include "base/process/client_settings.h"
#include "graphics/gdi/gdi_image.h"
#include "graphics/values/bitmap_value.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/metafile.h"
#include "platform/draw/old_metafile.h"
#include "platform/system/text.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <span>

namespace client {

namespace {

// An empty string stands for every failure, whether there is no encoder or the image can't be
// saved. The bitmap stays the caller's.
std::string PngOf(GpBitmap* bitmap)
{
    UINT count = 0;
    UINT size = 0;
    GdipGetImageEncodersSize(&count, &size);
    std::vector<ImageCodecInfo> encoders(std::max<size_t>(size / sizeof(ImageCodecInfo), count));
    std::vector<std::byte> bytes;
    if (count == 0 || GdipGetImageEncoders(count, size, encoders.data()) != GpStatus::Ok ||
        GdipSaveImageToBytes(bitmap, &bytes, &encoders[0].Clsid) != GpStatus::Ok)
        return {};
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Recognises the two metafile formats by their signatures. Expects picture.data to hold the whole
// file already and leaves the picture untouched when it returns false, so the caller can go on to
// try a raster image.
bool TakeDrawing(std::string_view file, S_TextObject& picture)
{
    constexpr size_t kMetafileSign = 40;
    constexpr size_t kPlaceHeader = 22; // of a header that older metafiles may have
    ENHMETAHEADER header;
    // The length is tested first, since substr throws for a start beyond the end and the copy
    // below needs a full header.
    if (file.size() > sizeof header && file.substr(kMetafileSign, 4) == " EMF") {
        std::memcpy(&header, file.data(), sizeof header);
        picture.pictureKind = S_TextObject::EnhancedMetafile;
        // The frame is in hundredths of a millimetre, 2540 to an inch, while width and height are
        // in twips, 1440 to an inch. A frame 5080 wide thus gives 2880 twips.
        picture.originalWidth = header.rclFrame.right - header.rclFrame.left;
        picture.originalHeight = header.rclFrame.bottom - header.rclFrame.top;
        picture.width = MulDiv(picture.originalWidth, 1440, 2540);
        picture.height = MulDiv(picture.originalHeight, 1440, 2540);
        return true;
    }
    if (file.size() > kPlaceHeader && file.starts_with("\xD7\xCD\xC6\x9A")) {
        // The header says where the picture stands, which documents state themselves, and how many units are an inch.
        int16_t numbers[5];
        // Bytes 6 to 15 hold left, top, right, bottom and the units of an inch, in this order.
        // They are copied because the text need not be aligned for 16-bit numbers.
        std::memcpy(numbers, file.data() + 6, sizeof numbers);
        // Zero or negative units would divide by zero or turn the size negative.
        const int32_t unitsOfInch = std::max<int32_t>(numbers[4], 1);
        picture.pictureKind = S_TextObject::Metafile;
        // Only the part behind the header is kept. Its measures live on in the sizes below, and
        // DrawWholePicture hands the original ones to the conversion.
        picture.data = file.substr(kPlaceHeader);
        // With 1000 units to an inch, a box from 0 to 2000 becomes 2880 twips. The difference is
        // made positive because a box may be stated from right to left or from bottom to top.
        picture.width = std::abs(numbers[2] - numbers[0]) * 1440 / unitsOfInch;
        picture.height = std::abs(numbers[3] - numbers[1]) * 1440 / unitsOfInch;
        picture.originalWidth = MulDiv(picture.width, 2540, 1440);
        picture.originalHeight = MulDiv(picture.height, 2540, 1440);
        return true;
    }
    return false;
}

// Returns a length in twips. Scans and photographs state how many dots an inch has.
int32_t LengthOnPaper(int32_t dots, float dpi)
{
    constexpr float kScreen = 96, kLeast = 20, kMost = 10000;
    // The test is written as a negation so that NaN, which fails every comparison, also falls back
    // to the screen's resolution. 300 dots at 300 dpi give 1440 twips; at a stated 0 dpi they
    // count as 96 dpi and give 4500.
    if (g_ClientSettings.rtfPicturesInPixelSize != 0 || !(dpi >= kLeast && dpi <= kMost))
        dpi = kScreen;
    return static_cast<int32_t>(std::lround(static_cast<float>(dots) * 1440 / dpi));
}

} // namespace

S_TextObject MakePicture(std::string_view file)
{
    S_TextObject picture;
    picture.data = file;
    if (!TakeDrawing(file, picture)) {
        GpBitmap* bitmap = nullptr;
        if (GdipCreateBitmapFromBytes(std::as_bytes(std::span(file)), &bitmap) != GpStatus::Ok || !bitmap)
            return {};
        const GpBitmapOwner owner(bitmap);
        UINT across = 0;
        UINT down = 0;
        GdipGetImageWidth(bitmap, &across);
        GdipGetImageHeight(bitmap, &down);
        // JPEG files keep their bytes. Everything else that GDI+ can read counts as PNG, so data
        // in another format must be converted to match that kind.
        picture.pictureKind = file.starts_with("\xFF\xD8") ? S_TextObject::Jpeg : S_TextObject::Png;
        if (picture.pictureKind == S_TextObject::Png && !file.starts_with("\x89PNG"))
            picture.data = PngOf(bitmap); // word processors only read PNG and JPEG
        // For raster images the original size is in dots, not in hundredths of a millimetre as for
        // metafiles.
        picture.originalWidth = static_cast<int32_t>(across);
        picture.originalHeight = static_cast<int32_t>(down);
        float dpiX = 0;
        float dpiY = 0;
        GdipGetImageHorizontalResolution(bitmap, &dpiX);
        GdipGetImageVerticalResolution(bitmap, &dpiY);
        picture.width = LengthOnPaper(picture.originalWidth, dpiX);
        picture.height = LengthOnPaper(picture.originalHeight, dpiY);
    }
    // A drawing with an empty or reversed frame ends here too, so callers never get a picture with
    // data but without an area.
    return picture.width > 0 && picture.height > 0 ? picture : S_TextObject();
}

std::string MakePngOfBitmap(std::string_view bitmap)
{
    std::vector<uint8_t> file(bitmap.begin(), bitmap.end());
    // A bitmap without the header of a file begins with the size of its info header, such as 40,
    // so it can't be mistaken for one that begins with "BM".
    if (!bitmap.starts_with("BM"))
        file = PackedDIBToBmpFileImage(std::move(file));
    GpBitmap* image = nullptr;
    if (GdipCreateBitmapFromBytes(std::as_bytes(std::span(file)), &image) != GpStatus::Ok || !image)
        return {};
    const GpBitmapOwner owner(image);
    return PngOf(image);
}

namespace {

void DrawScaled(GpGraphics* graphics, GpBitmap* bitmap, const RECT& place)
{
    GdipSetInterpolationMode(graphics, InterpolationModeHighQualityBicubic);
    GdipDrawImageRectI(graphics, bitmap, place.left, place.top, place.right - place.left, place.bottom - place.top);
}

// Keeps the last pictures in the sizes in which they were drawn on the screen, where each typed letter may draw them
// again.
class C_ScaledPictures
{
public:
    // Returns null for a file that is no picture.
    GpBitmap* Find(std::span<const std::byte> file, SIZE size)
    {
        constexpr size_t kMost = 16;
        const std::string_view bytes(reinterpret_cast<const char*>(file.data()), file.size());
        // The file is represented by its hash and length, so its bytes need not be kept. The same
        // picture in another size is another entry.
        const S_Key key{std::hash<std::string_view>()(bytes), file.size(), size.cx, size.cy};
        const auto known = std::ranges::find(mPictures, key, &S_Picture::key);
        if (known != mPictures.end()) {
            // Moves the found entry to the front and the ones before it back by one: A B C becomes
            // C A B when C is found. The last entry is therefore the one unused for longest.
            std::rotate(mPictures.begin(), known, known + 1);
            return mPictures.front().bitmap.get();
        }
        GpBitmap* whole = nullptr;
        if (GdipCreateBitmapFromBytes(file, &whole) != GpStatus::Ok || !whole)
            return nullptr;
        const GpBitmapOwner owner(whole);
        // The alpha channel keeps transparent parts transparent when the copy is drawn later.
        GpBitmapOwner scaled = CreateGdiplusBitmap(size.cx, size.cy, PixelFormat32bppARGB);
        GpGraphics* graphics = nullptr;
        if (!scaled || GdipGetImageGraphicsContext(scaled.get(), &graphics) != GpStatus::Ok)
            return nullptr;
        DrawScaled(GpGraphicsOwner(graphics).get(), whole, {0, 0, size.cx, size.cy});
        if (mPictures.size() >= kMost)
            mPictures.pop_back();
        return mPictures.insert(mPictures.begin(), {key, std::move(scaled)})->bitmap.get();
    }

private:
    struct S_Key
    {
        size_t hash = 0;
        size_t length = 0;
        LONG width = 0;
        LONG height = 0;

        bool operator==(const S_Key&) const = default;
    };
    struct S_Picture
    {
        S_Key key;
        GpBitmapOwner bitmap;
    };
    std::vector<S_Picture> mPictures; // the last one first
};

bool DrawWholePicture(HDC dc, const RECT& place, const S_TextObject& picture)
{
    const auto bytes = std::as_bytes(std::span(picture.data));
    if (picture.pictureKind == S_TextObject::EnhancedMetafile || picture.pictureKind == S_TextObject::Metafile) {
        std::span drawing(reinterpret_cast<const BYTE*>(bytes.data()), bytes.size());
        std::vector<BYTE> converted;
        // The span only points at bytes, so the converted ones need a vector that lives until the
        // metafile has been made from them.
        if (picture.pictureKind == S_TextObject::Metafile)
            drawing = converted = FromOldMetafile(drawing, {picture.originalWidth, picture.originalHeight});
        if (const HENHMETAFILE file = SetEnhMetaFileBits(static_cast<UINT>(drawing.size()), drawing.data())) {
            PlayEnhMetaFile(dc, file, &place);
            DeleteEnhMetaFile(file);
            return true;
        }
    }
    // Must outlive source, which points into it when a header had to be added.
    std::vector<uint8_t> file;
    if (picture.pictureKind == S_TextObject::Bitmap && !picture.data.starts_with("BM"))
        file = PackedDIBToBmpFileImage({picture.data.begin(), picture.data.end()});
    const auto source = file.empty() ? bytes : std::as_bytes(std::span(file));
    constexpr int64_t kLargest = 4'000'000; // in dots; on paper, pictures have more
    const SIZE size = {place.right - place.left, place.bottom - place.top};
    // Multiplied in 64 bits, since large sides would overflow 32. At four bytes a dot, an entry
    // takes up to 16 MB, and 2000 by 2000 dots are just still kept.
    const bool isKept = size.cx > 0 && size.cy > 0 && int64_t{size.cx} * size.cy <= kLargest;
    static thread_local C_ScaledPictures kept;
    GpBitmapOwner own;
    GpBitmap* bitmap = isKept ? kept.Find(source, size) : nullptr;
    // Only a bitmap made here goes to the local owner. One from the cache would otherwise be
    // deleted twice.
    if (!isKept && GdipCreateBitmapFromBytes(source, &bitmap) == GpStatus::Ok)
        own.reset(bitmap);
    if (!bitmap)
        return false;
    GpGraphics* graphics = nullptr;
    GdipCreateFromHDC(dc, &graphics);
    DrawScaled(GpGraphicsOwner(graphics).get(), bitmap, place);
    return true;
}

} // namespace

bool DrawPicture(HDC dc, const RECT& place, const S_TextObject& picture)
{
    const S_Cropping& cropping = picture.cropping;
    if (cropping == S_Cropping())
        return DrawWholePicture(dc, place, picture);
    const auto Dots = [](double length) { return static_cast<LONG>(std::lround(length)); };
    // The crop values are fractions of the whole picture. If the whole is 400 dots wide and 0.25
    // is cropped at the left, it is drawn from 100 dots left of the place, and the clipping hides
    // that part.
    const double width = S_Cropping::GetWhole(place.right - place.left, cropping.left, cropping.right);
    const double height = S_Cropping::GetWhole(place.bottom - place.top, cropping.top, cropping.bottom);
    const LONG left = place.left - Dots(width * cropping.left);
    const LONG top = place.top - Dots(height * cropping.top);
    // The clipping must not outlast this call, or later drawing on the same device context would
    // be cut off as well.
    const int saved = SaveDC(dc);
    IntersectClipRect(dc, place.left, place.top, place.right, place.bottom);
    const bool isDrawn = DrawWholePicture(dc, {left, top, left + Dots(width), top + Dots(height)}, picture);
    RestoreDC(dc, saved);
    return isDrawn;
}

namespace {

std::string DrawIntoBitmap(const S_TextObject& picture)
{
    constexpr int32_t kTwipsOfDot = 7; // two dots for each dot of the screen
    constexpr int32_t kMostDots = 4000;
    BITMAPINFO info;
    // An inch, 1440 twips, becomes 205 dots. Each side is limited on its own, from 28,000 twips
    // up, so the two may end up with different resolutions.
    info.bmiHeader.biWidth = std::clamp(picture.width / kTwipsOfDot, 1, kMostDots);
    info.bmiHeader.biHeight = std::clamp(picture.height / kTwipsOfDot, 1, kMostDots);
    info.bmiHeader.biBitCount = 24;
    void* bits = nullptr;
    const GdiObjectOwner bitmap(CreateDIBSection(0, &info, DIB_RGB_COLORS, &bits, 0, 0));
    if (!bits)
        return {};
    const RECT all = {0, 0, info.bmiHeader.biWidth, info.bmiHeader.biHeight};
    {
        const BitmapDC canvas(static_cast<HBITMAP>(bitmap.Get()));
        // 24-bit dots have no transparency, so clear parts of the picture show this white.
        FillRect(canvas.Get(), &all, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
        if (!DrawPicture(canvas.Get(), all, picture))
            return {};
    }
    // Rows of a bitmap are padded to a multiple of four bytes: 205 dots take 615 bytes, stored as
    // 616.
    const auto row = static_cast<size_t>((all.right * 3 + 3) / 4 * 4);
    std::string packed(reinterpret_cast<const char*>(&info.bmiHeader), sizeof info.bmiHeader);
    // The memory belongs to the bitmap and is gone when its owner leaves, hence the copy.
    packed.append(static_cast<const char*>(bits), row * static_cast<size_t>(all.bottom));
    return packed;
}

} // namespace

std::string MakePngOfPicture(const S_TextObject& picture)
{
    // An uncropped bitmap is converted directly and keeps its own dots. All other kinds, PNG and
    // JPEG included, are redrawn at the size they have on paper.
    if (picture.pictureKind == S_TextObject::Bitmap && picture.cropping == S_Cropping())
        return MakePngOfBitmap(picture.data);
    const std::string bitmap = DrawIntoBitmap(picture);
    return bitmap.empty() ? std::string() : MakePngOfBitmap(bitmap);
}

std::string MakeBitmapOfPicture(const S_TextObject& picture)
{
    std::string packed = DrawIntoBitmap(picture);
    if (packed.empty())
        return packed;
    // The bitmap says its resolution, since programs that paste it would else show it more than twice as large.
    constexpr int32_t kTwipsOfMetre = 56693;
    BITMAPINFOHEADER header;
    std::memcpy(&header, packed.data(), sizeof header);
    // Worked out for each side, which also covers one that was limited to 4000 dots. 205 dots over
    // 1440 twips give 8071 dots per metre. The lower bound of 1 avoids a division by zero.
    header.biXPelsPerMeter = MulDiv(header.biWidth, kTwipsOfMetre, std::max(picture.width, 1));
    header.biYPelsPerMeter = MulDiv(header.biHeight, kTwipsOfMetre, std::max(picture.height, 1));
    // The header is replaced by one of equal length, so the rows behind it stay where they are.
    return packed.replace(0, sizeof header, reinterpret_cast<const char*>(&header), sizeof header);
}

} // namespace client
