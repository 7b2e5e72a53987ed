#include "rich_text/pictures.h"

#include "graphics/gdi/owned.h"
#include "graphics/values/bitmap_value.h"
#include "platform/draw/metafile.h"
#include "platform/system/text.h"

#include <algorithm>
#include <cstring>
#include <span>

namespace client {

namespace {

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

bool TakeDrawing(std::string_view file, S_TextObject& picture)
{
    constexpr size_t kMetafileSign = 40;
    constexpr size_t kPlaceHeader = 22; // of older metafiles
    ENHMETAHEADER header;
    if (file.size() > sizeof header && file.substr(kMetafileSign, 4) == " EMF") {
        std::memcpy(&header, file.data(), sizeof header);
        picture.pictureKind = S_TextObject::EnhancedMetafile;
        picture.originalWidth = header.rclFrame.right - header.rclFrame.left;
        picture.originalHeight = header.rclFrame.bottom - header.rclFrame.top;
        picture.width = MulDiv(picture.originalWidth, 1440, 2540);
        picture.height = MulDiv(picture.originalHeight, 1440, 2540);
        return true;
    }
    if (file.size() > kPlaceHeader && file.starts_with("\xD7\xCD\xC6\x9A")) {
        // Its place, which documents state themselves, and how many units are an inch.
        int16_t numbers[5];
        std::memcpy(numbers, file.data() + 6, sizeof numbers);
        const int32_t unitsOfInch = std::max<int32_t>(numbers[4], 1);
        picture.pictureKind = S_TextObject::Metafile;
        picture.data = file.substr(kPlaceHeader);
        picture.width = std::abs(numbers[2] - numbers[0]) * 1440 / unitsOfInch;
        picture.height = std::abs(numbers[3] - numbers[1]) * 1440 / unitsOfInch;
        picture.originalWidth = MulDiv(picture.width, 2540, 1440);
        picture.originalHeight = MulDiv(picture.height, 2540, 1440);
        return true;
    }
    return false;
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
        picture.pictureKind = file.starts_with("\xFF\xD8") ? S_TextObject::Jpeg : S_TextObject::Png;
        if (picture.pictureKind == S_TextObject::Png && !file.starts_with("\x89PNG"))
            picture.data = PngOf(bitmap); // word processors read only these two
        constexpr int32_t kTwipsOfPixel = 15;
        picture.originalWidth = static_cast<int32_t>(across);
        picture.originalHeight = static_cast<int32_t>(down);
        picture.width = picture.originalWidth * kTwipsOfPixel;
        picture.height = picture.originalHeight * kTwipsOfPixel;
    }
    return picture.width > 0 && picture.height > 0 ? picture : S_TextObject();
}

std::string MakePngOfBitmap(std::string_view bitmap)
{
    std::vector<uint8_t> file(bitmap.begin(), bitmap.end());
    if (!bitmap.starts_with("BM"))
        file = PackedDIBToBmpFileImage(std::move(file));
    GpBitmap* image = nullptr;
    if (GdipCreateBitmapFromBytes(std::as_bytes(std::span(file)), &image) != GpStatus::Ok || !image)
        return {};
    const GpBitmapOwner owner(image);
    return PngOf(image);
}

} // namespace client
