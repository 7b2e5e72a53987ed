// Images of the flat calls: making, asking, changing and saving them.
#include "platform/draw/dib.h"
#include "platform/draw/flat_objects.h"
#include "platform/draw/icons.h"
#include "platform/draw/pictures.h"
#include "platform/draw/surface_memory.h"
#include "platform/system/resources.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <utility>

namespace platform {

namespace {

// Images come from raw rows, GDI bitmaps, file bytes, resources or parts of other images, and
// NewImage makes the surface for each of them, so its limits hold for all. Pixels are stored as
// 32-bit straight colours whatever the format; without alpha the top byte is meant to be 255, and
// drawing relies on that. Locking sets a flag that makes Check refuse calls on the pixels until
// unlocking, which also writes back a copy where one was made for writing. This first limit counts
// pixels: 8192 by 8192 just passes.
constexpr int64_t kLargestImage = int64_t{1} << 26;
constexpr int64_t kSmallImage = int64_t{4} << 20;      // bytes of an image that is always allowed
constexpr int64_t kMostForImages = int64_t{768} << 20; // bytes of all surfaces together

bool IsSupported(PixelFormat format)
{
    return format == PixelFormat24bppRGB || format == PixelFormat32bppRGB || format == PixelFormat32bppARGB;
}

// Gives null for a bad size, an unsupported format or too much memory in use; otherwise the caller
// owns the image. The size is multiplied in 64 bits, where two ints cannot overflow.
GpImage* NewImage(int width, int height, PixelFormat format)
{
    if (width <= 0 || height <= 0 || int64_t{width} * height > kLargestImage || !IsSupported(format))
        return nullptr;
    // A small file may hold a huge picture, so large images are refused when all surfaces together take too much
    // memory.
    const int64_t bytes = int64_t{width} * height * 4;
    // 4096 by 4096 pixels take 64 MiB, so they are refused once the surfaces hold more than 704
    // MiB. Up to 1024 by 1024 the total is not looked at.
    if (bytes > kSmallImage && GetSurfaceBytes() + bytes > kMostForImages)
        return nullptr;
    auto* image = new GpImage;
    image->surface = std::make_shared<Surface>(width, height);
    image->format = format;
    // Makes a blank image opaque black. With a pixel value of 0 it would not show at all, because
    // drawing skips such pixels as having nothing to lay over.
    if (!image->HasAlpha())
        for (int y = 0; y < height; ++y)
            std::fill_n(image->surface->Pixels(y), width, kOpaque);
    return image;
}

GpStatus GiveImage(GpImage* made, GpImage** place, GpStatus failure)
{
    *place = made;
    return made ? GpStatus::Ok : failure;
}

GpImage* FromPicture(const Picture& picture)
{
    GpImage* image =
        NewImage(picture.width, picture.height, picture.hasAlpha ? PixelFormat32bppARGB : PixelFormat24bppRGB);
    if (!image)
        return nullptr;
    // One run covers all rows, which needs surface rows that follow each other without gaps. It
    // replaces the opaque fill, so the top bytes now come from the picture.
    std::copy(picture.pixels.begin(), picture.pixels.end(), image->surface->Pixels(0));
    // Both values must be positive or neither is taken; the resolution a new GpImage starts with
    // then stays.
    if (picture.dpiX > 0 && picture.dpiY > 0) {
        image->dpiX = static_cast<REAL>(picture.dpiX);
        image->dpiY = static_cast<REAL>(picture.dpiY);
    }
    return image;
}

Picture PictureOfImage(const GpImage& image)
{
    const Surface& surface = *image.surface;
    Picture picture;
    picture.width = surface.Width();
    picture.height = surface.Height();
    picture.hasAlpha = image.HasAlpha();
    picture.dpiX = image.dpiX;
    picture.dpiY = image.dpiY;
    const std::scoped_lock lock(surface.Lock());
    picture.pixels.assign(surface.Pixels(0), surface.Pixels(0) + static_cast<size_t>(picture.width) * picture.height);
    return picture;
}

// Size, resolution and flags are read without this check, as they stay the same while the bits are
// locked.
GpStatus Check(const GpImage* image)
{
    if (!image)
        return GpStatus::InvalidParameter;
    return image->locked ? GpStatus::ObjectBusy : GpStatus::Ok;
}

} // namespace

// --- Making ---------------------------------------------------------------------------------------------------------

GpStatus GdipCreateBitmapFromScan0(INT width, INT height, INT stride, PixelFormat format, const BYTE* rows,
                                   GpBitmap** bitmap)
{
    if (!bitmap)
        return GpStatus::InvalidParameter;
    GpImage* image = NewImage(width, height, format);
    if (image && rows) {
        const int bits = format == PixelFormat24bppRGB ? 24 : 32;
        for (int y = 0; y < height; ++y) {
            uint32_t* target = image->surface->Pixels(y);
            // The signed offset lets a negative stride walk upwards through memory: with -400, row
            // 1 starts 400 bytes before `rows`.
            const BYTE* row = rows + static_cast<ptrdiff_t>(y) * stride;
            // The bytes lie as blue, green, red, so 10 20 30 in hex gives 0xFF302010. A fourth
            // byte counts only for an image with alpha, but is stepped over in both 32-bit
            // formats.
            for (int x = 0; x < width; ++x, row += bits / 8)
                target[x] = row[0] | (row[1] << 8) | (uint32_t{row[2]} << 16) |
                            (image->HasAlpha() ? uint32_t{row[3]} << 24 : kOpaque);
        }
    }
    return GiveImage(image, bitmap, GpStatus::InvalidParameter);
}

GpStatus GdipCreateBitmapFromHBITMAP(HBITMAP handle, HANDLE, GpBitmap** bitmap)
{
    const auto source = FindGdiObject<Bitmap>(handle);
    if (!source || !bitmap)
        return GpStatus::InvalidParameter;
    // GDI gives the fourth byte of a pixel no meaning in most calls, so it is not taken as alpha
    // but set to 255 below.
    GpImage* image = NewImage(source->surface->Width(), source->surface->Height(), PixelFormat24bppRGB);
    if (image) {
        const std::scoped_lock lock(source->surface->Lock());
        CopyPixels(*source->surface, *image->surface);
        for (int y = 0; y < image->surface->Height(); ++y)
            for (int x = 0; x < image->surface->Width(); ++x)
                image->surface->Pixels(y)[x] |= kOpaque;
    }
    return GiveImage(image, bitmap, GpStatus::InvalidParameter);
}

GpStatus GdipCreateBitmapFromBytes(std::span<const std::byte> bytes, GpBitmap** bitmap)
{
    if (!bitmap)
        return GpStatus::InvalidParameter;
    Picture picture;
    return GiveImage(DecodePicture(bytes, &picture) ? FromPicture(picture) : nullptr, bitmap,
                     GpStatus::UnknownImageFormat);
}

GpStatus GdipCreateBitmapFromResource(HINSTANCE, UINT id, GpBitmap** bitmap)
{
    std::span<const std::byte> file = FindResource(ResourceKind::Png, id);
    // A PNG hides a bitmap with the same id.
    if (file.empty())
        file = FindResource(ResourceKind::Bitmap, id);
    return file.empty() ? GpStatus::InvalidParameter : GdipCreateBitmapFromBytes(file, bitmap);
}

GpStatus GdipCloneBitmapAreaI(INT x, INT y, INT width, INT height, PixelFormat format, GpBitmap* source,
                              GpBitmap** clone)
{
    if (const GpStatus status = Check(source); status != GpStatus::Ok)
        return status;
    const RECT area = {x, y, Sum(x, width), Sum(y, height)};
    // The area has to come out of the intersection unchanged. In an image 100 wide, x 90 with
    // width 20 is refused, not trimmed to 10.
    if (!clone || IsRectEmpty(area) || Intersection(area, source->surface->Rect()) != area)
        return GpStatus::InvalidParameter;
    GpImage* image = NewImage(width, height, format);
    if (image) {
        image->dpiX = source->dpiX;
        image->dpiY = source->dpiY;
        const std::scoped_lock lock(source->surface->Lock());
        for (int row = 0; row < height; ++row) {
            // Dropping alpha keeps the stored colour and blends with nothing: 0x00FF0000 becomes
            // 0xFFFF0000.
            const uint32_t* from = source->surface->Pixels(y + row) + x;
            std::transform(from, from + width, image->surface->Pixels(row),
                           [&](uint32_t pixel) { return image->HasAlpha() ? pixel : pixel | kOpaque; });
        }
    }
    return GiveImage(image, clone, GpStatus::InvalidParameter);
}

GpStatus GdipDisposeImage(GpImage* image)
{
    return DeleteFlatObject(image);
}

// --- Properties of images -------------------------------------------------------------------------------------------

namespace {

// The lambda runs after both null checks, so it can follow the image without testing it again.
template <class T, class Value> GpStatus ReadProperty(const GpImage* image, T* place, Value value)
{
    if (!image || !place)
        return GpStatus::InvalidParameter;
    *place = static_cast<T>(value(*image));
    return GpStatus::Ok;
}

} // namespace

GpStatus GdipGetImageWidth(GpImage* image, UINT* width)
{
    return ReadProperty(image, width, [](const GpImage& it) { return it.surface->Width(); });
}

GpStatus GdipGetImageHeight(GpImage* image, UINT* height)
{
    return ReadProperty(image, height, [](const GpImage& it) { return it.surface->Height(); });
}

GpStatus GdipGetImageHorizontalResolution(GpImage* image, REAL* dpi)
{
    return ReadProperty(image, dpi, [](const GpImage& it) { return it.dpiX; });
}

GpStatus GdipGetImageVerticalResolution(GpImage* image, REAL* dpi)
{
    return ReadProperty(image, dpi, [](const GpImage& it) { return it.dpiY; });
}

GpStatus GdipGetImageFlags(GpImage* image, UINT* flags)
{
    return ReadProperty(image, flags, [](const GpImage& it) { return it.HasAlpha() ? ImageFlagsHasAlpha : 0; });
}

GpStatus GdipBitmapGetPixel(GpBitmap* bitmap, INT x, INT y, ARGB* colour)
{
    if (const GpStatus status = Check(bitmap); status != GpStatus::Ok)
        return status;
    const RECT rect = bitmap->surface->Rect();
    // PtInRect leaves out the right and bottom edges, so with a width of 100 the last valid column
    // is 99.
    if (!colour || !PtInRect(&rect, {x, y}))
        return GpStatus::InvalidParameter;
    const std::scoped_lock lock(bitmap->surface->Lock());
    *colour = bitmap->surface->Pixels(y)[x];
    return GpStatus::Ok;
}

GpStatus GdipBitmapSetPixel(GpBitmap* bitmap, INT x, INT y, ARGB colour)
{
    if (const GpStatus status = Check(bitmap); status != GpStatus::Ok)
        return status;
    const RECT rect = bitmap->surface->Rect();
    if (!PtInRect(&rect, {x, y}))
        return GpStatus::InvalidParameter;
    const std::scoped_lock lock(bitmap->surface->Lock());
    bitmap->surface->Pixels(y)[x] = bitmap->HasAlpha() ? colour : colour | kOpaque;
    return GpStatus::Ok;
}

// --- Bits -----------------------------------------------------------------------------------------------------------

namespace {

// Pixels locked in another format than the image's own are a copy, which unlocking writes back.
struct LockedCopy
{
    GpRect area;
    UINT mode;
    // The caller holds a pointer into this buffer, so it must not be resized between locking and
    // unlocking.
    std::vector<BYTE> bytes;
};

void CopyOut(const GpImage& image, LockedCopy& copy, int stride, int bytesPerPixel)
{
    for (int y = 0; y < copy.area.Height; ++y) {
        const uint32_t* from = image.surface->Pixels(copy.area.Y + y) + copy.area.X;
        BYTE* to = copy.bytes.data() + static_cast<size_t>(y) * stride;
        // Takes the low bytes of the pixel, which come first in little-endian memory: 0xFF302010
        // with 3 bytes gives 10 20 30, and the alpha is dropped.
        for (int x = 0; x < copy.area.Width; ++x, to += bytesPerPixel)
            std::memcpy(to, from + x, bytesPerPixel);
    }
}

// Writes the whole area, whether the caller changed it or not. Pixels of an image with alpha lose
// it this way: 0x80302010 locked as 24 bits comes back as 0xFF302010.
void CopyBack(GpImage& image, const LockedCopy& copy, int stride, int bytesPerPixel, bool withAlpha)
{
    for (int y = 0; y < copy.area.Height; ++y) {
        const BYTE* from = copy.bytes.data() + static_cast<size_t>(y) * stride;
        uint32_t* to = image.surface->Pixels(copy.area.Y + y) + copy.area.X;
        for (int x = 0; x < copy.area.Width; ++x, from += bytesPerPixel) {
            // Starts at 0, because a copy of three bytes leaves the top one unwritten.
            uint32_t pixel = 0;
            std::memcpy(&pixel, from, bytesPerPixel);
            to[x] = withAlpha && image.HasAlpha() ? pixel : pixel | kOpaque;
        }
    }
}

int BytesPerPixel(PixelFormat format)
{
    return format == PixelFormat24bppRGB ? 3 : 4;
}

} // namespace

GpStatus GdipBitmapLockBits(GpBitmap* bitmap, const GpRect* rect, UINT mode, PixelFormat format, BitmapData* data)
{
    if (const GpStatus status = Check(bitmap); status != GpStatus::Ok)
        return status;
    const Surface& surface = *bitmap->surface;
    const GpRect area = rect ? *rect : GpRect{0, 0, surface.Width(), surface.Height()};
    const RECT wanted = {area.X, area.Y, Sum(area.X, area.Width), Sum(area.Y, area.Height)};
    if (!data || !IsSupported(format) || IsRectEmpty(wanted) || Intersection(wanted, surface.Rect()) != wanted)
        return GpStatus::InvalidParameter;
    *data = {static_cast<UINT>(area.Width), static_cast<UINT>(area.Height), surface.Stride(), format};
    // The wanted format is the stored one, so the caller gets the surface itself. Changes show in
    // the image at once, even in read mode, and unlocking has nothing to write back.
    if (format == PixelFormat32bppARGB && bitmap->HasAlpha()) {
        data->Scan0 = surface.Pixels(area.Y) + area.X;
    } else {
        auto* copy = new LockedCopy{area, mode, {}};
        data->Stride = static_cast<INT>(RowBytes(area.Width, 8 * BytesPerPixel(format)));
        copy->bytes.resize(static_cast<size_t>(data->Stride) * area.Height);
        // The copy is filled in write mode too. CopyBack returns the full area, so pixels the
        // caller leaves alone would otherwise turn black.
        CopyOut(*bitmap, *copy, data->Stride, BytesPerPixel(format));
        data->Scan0 = copy->bytes.data();
        data->Reserved = reinterpret_cast<ULONG_PTR>(copy);
    }
    // Set after the checks that may refuse the call. The surface's own lock is not held until
    // unlocking; this flag is what makes Check turn other calls away.
    bitmap->locked = true;
    return GpStatus::Ok;
}

GpStatus GdipBitmapUnlockBits(GpBitmap* bitmap, BitmapData* data)
{
    if (!bitmap || !data || !bitmap->locked)
        return GpStatus::InvalidParameter;
    // Takes the copy over from `data`, so it is freed on return whatever the mode, and leaves 0
    // behind so that the pointer is not used twice.
    const std::unique_ptr<LockedCopy> copy(reinterpret_cast<LockedCopy*>(std::exchange(data->Reserved, 0)));
    if (copy && (copy->mode & ImageLockModeWrite))
        CopyBack(*bitmap, *copy, data->Stride, BytesPerPixel(data->Format), data->Format & PixelFormatAlpha);
    bitmap->locked = false;
    return GpStatus::Ok;
}

// --- Other forms ----------------------------------------------------------------------------------------------------

GpStatus GdipCreateHBITMAPFromBitmap(GpBitmap* bitmap, HBITMAP* handle, ARGB background)
{
    if (const GpStatus status = Check(bitmap); status != GpStatus::Ok || !handle)
        return status == GpStatus::Ok ? GpStatus::InvalidParameter : status;
    // Pixels go straight from one surface to the other, because pictures may take hundreds of megabytes.
    const Surface& surface = *bitmap->surface;
    *handle = CreateBitmap(surface.Width(), surface.Height(), 1, 32, nullptr);
    const auto made = FindGdiObject<Bitmap>(*handle);
    if (!made)
        return GpStatus::OutOfMemory;
    const std::scoped_lock lock(surface.Lock());
    // Lays the pixel over the background, then clears the top byte. With background 0x0000FF00, a
    // fully transparent pixel gives 0x0000FF00, and in either kind of image an opaque 0xFF302010
    // gives 0x00302010.
    const auto lay = [background, hasAlpha = bitmap->HasAlpha()](uint32_t pixel) {
        return (hasAlpha ? Over(background | kOpaque, Premultiplied(pixel)) : pixel) & ~kOpaque;
    };
    for (int y = 0; y < surface.Height(); ++y)
        std::transform(surface.Pixels(y), surface.Pixels(y) + surface.Width(), made->surface->Pixels(y), lay);
    return GpStatus::Ok;
}

// The icon is made from a copy of the pixels, with the middle of the image as its point: 16, 16
// for 32 by 32.
GpStatus GdipCreateHICONFromBitmap(GpBitmap* bitmap, HICON* icon)
{
    if (const GpStatus status = Check(bitmap); status != GpStatus::Ok || !icon)
        return status == GpStatus::Ok ? GpStatus::InvalidParameter : status;
    *icon = AddIcon({PictureOfImage(*bitmap), {bitmap->surface->Width() / 2, bitmap->surface->Height() / 2}});
    return *icon ? GpStatus::Ok : GpStatus::OutOfMemory;
}

namespace {

// GdipGetImageEncoders hands this id out and GdipSaveImageToBytes compares with it, so both have
// to use the same constant.
constexpr GUID kPngEncoder = {0x474E5089, 1, 0, {'i', 'm', 'a', 'g', 'e', 'p', 'n', 'g'}};

} // namespace

GpStatus GdipGetImageEncodersSize(UINT* count, UINT* size)
{
    if (!count || !size)
        return GpStatus::InvalidParameter;
    *count = 1;
    *size = sizeof(ImageCodecInfo);
    return GpStatus::Ok;
}

GpStatus GdipGetImageEncoders(UINT count, UINT size, ImageCodecInfo* encoders)
{
    // The size must match exactly; a larger buffer is refused too.
    if (!encoders || count != 1 || size != sizeof(ImageCodecInfo))
        return GpStatus::InvalidParameter;
    *encoders = {};
    encoders->Clsid = kPngEncoder;
    // String literals live as long as the program, so these pointers stay valid after the call and
    // `size` needs no room for the text.
    encoders->CodecName = u"PNG";
    encoders->FormatDescription = u"PNG";
    encoders->FilenameExtension = u"*.PNG";
    encoders->MimeType = u"image/png";
    return GpStatus::Ok;
}

GpStatus GdipSaveImageToBytes(GpImage* image, std::vector<std::byte>* bytes, const GUID* encoder)
{
    if (const GpStatus status = Check(image); status != GpStatus::Ok)
        return status;
    // A null encoder stands for PNG.
    if (!bytes || (encoder && *encoder != kPngEncoder))
        return GpStatus::InvalidParameter;
    *bytes = EncodePng(PictureOfImage(*image));
    // An empty result is how a failed encoding shows. The caller's old bytes are gone by then.
    return bytes->empty() ? GpStatus::GenericError : GpStatus::Ok;
}

} // namespace platform
