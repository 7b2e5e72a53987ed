// PNG files, by way of libpng.
#include "platform/draw/bitmap.h"
#include "platform/draw/objects.h"
#include "platform/draw/pictures.h"

#include <png.h>
#include <zlib.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <mutex>

namespace platform {

namespace {

// 67108864 pixels, for example 8192 x 8192, which take 256 MiB at four bytes each.
constexpr uint64_t kLargestPicture = uint64_t{1} << 26;
constexpr double kMetresPerInch = 0.0254;
constexpr size_t kSignatureSize = 8;
// The 25 bytes are 4 of length, 4 of name, 13 of data and 4 of checksum.
constexpr size_t kHeaderEnd = kSignatureSize + 25; // behind the first chunk, IHDR

uint32_t BigEndian(const std::byte* bytes)
{
    return (std::to_integer<uint32_t>(bytes[0]) << 24) | (std::to_integer<uint32_t>(bytes[1]) << 16) |
           (std::to_integer<uint32_t>(bytes[2]) << 8) | std::to_integer<uint32_t>(bytes[3]);
}

void AppendBigEndian(std::vector<std::byte>& bytes, uint32_t value)
{
    for (int shift = 24; shift >= 0; shift -= 8)
        bytes.push_back(static_cast<std::byte>(value >> shift));
}

// libpng's simple reader doesn't tell the resolution. It stands in the chunk pHYs, somewhere before the pixels.
void ReadPngResolution(std::span<const std::byte> bytes, Picture& picture)
{
    // The 12 bytes are the length, name and checksum around the data of a chunk. The input must
    // hold at least the signature, or the subtraction would wrap around; DecodePng calls this only
    // after libpng has read the picture.
    for (size_t at = kSignatureSize; bytes.size() - at >= 12;) {
        const uint32_t length = BigEndian(bytes.data() + at);
        const std::byte* name = bytes.data() + at + 4;
        // The loop condition keeps the right side from wrapping, and this check keeps `at` from
        // passing the end. The search stops at the first pixels, because pHYs must come before
        // them.
        if (length > bytes.size() - at - 12 || std::memcmp(name, "IDAT", 4) == 0)
            return;
        // The data are two densities of four bytes and a unit, where 1 means pixels per metre.
        // Other units leave the resolution as it was. A density of 3780 gives 3780 * 0.0254 =
        // 96.012 dpi.
        if (length == 9 && std::memcmp(name, "pHYs", 4) == 0 && name[12] == std::byte{1}) {
            picture.dpiX = BigEndian(name + 4) * kMetresPerInch;
            picture.dpiY = BigEndian(name + 8) * kMetresPerInch;
            return;
        }
        at += size_t{length} + 12;
    }
}

// Builds a complete pHYs chunk and puts it directly behind IHDR, which is before the pixels as the
// format demands. 96 dpi become 96 / 0.0254 = 3779.5, rounded to 3780. `bytes` must already hold a
// PNG file with its header.
void InsertResolution(std::vector<std::byte>& bytes, const Picture& picture)
{
    std::vector<std::byte> chunk;
    AppendBigEndian(chunk, 9);
    for (const char letter : {'p', 'H', 'Y', 's'})
        chunk.push_back(static_cast<std::byte>(letter));
    AppendBigEndian(chunk, static_cast<uint32_t>(std::lround(picture.dpiX / kMetresPerInch)));
    AppendBigEndian(chunk, static_cast<uint32_t>(std::lround(picture.dpiY / kMetresPerInch)));
    chunk.push_back(std::byte{1});
    // The checksum covers the name and the data but not the length, hence the 4 bytes skipped.
    AppendBigEndian(chunk, static_cast<uint32_t>(crc32(0, reinterpret_cast<const Bytef*>(chunk.data() + 4),
                                                       static_cast<uInt>(chunk.size() - 4))));
    bytes.insert(bytes.begin() + kHeaderEnd, chunk.begin(), chunk.end());
}

// libpng's simple reader asks for as much memory as a chunk claims to need, so the lengths are checked first.
bool AreChunksSound(std::span<const std::byte> bytes)
{
    // Input shorter than the signature passes here and is left to libpng to refuse. The first
    // comparison keeps the subtraction from wrapping for it.
    for (size_t at = kSignatureSize; at < bytes.size() && bytes.size() - at >= 12;) {
        const size_t length = BigEndian(bytes.data() + at);
        if (length > bytes.size() - at - 12)
            return std::memcmp(bytes.data() + at + 4, "IDAT", 4) == 0; // pixels that are cut off can still be read
        at += length + 12;
    }
    return true;
}

} // namespace

bool DecodePng(std::span<const std::byte> bytes, Picture* picture)
{
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    if (!picture || !AreChunksSound(bytes) || !png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()))
        return false;
    // Checked before the pixels are allocated, in 64 bits because the product of two 32-bit sizes
    // may not fit in 32. Giving up here needs png_image_free; png_image_finish_read releases the
    // image by itself, even when it fails.
    if (uint64_t{image.width} * image.height > kLargestPicture) {
        png_image_free(&image);
        return false;
    }
    Picture decoded;
    decoded.width = static_cast<int>(image.width);
    decoded.height = static_cast<int>(image.height);
    // Must be read before the next line replaces the format of the file with the wanted one.
    decoded.hasAlpha = image.format & PNG_FORMAT_FLAG_ALPHA;
    image.format = PNG_FORMAT_BGRA;
    decoded.pixels.resize(size_t{image.width} * image.height);
    if (!png_image_finish_read(&image, nullptr, decoded.pixels.data(), 0, nullptr))
        return false;
    // Everything is gathered in `decoded`, so a failure leaves the caller's picture untouched.
    ReadPngResolution(bytes, decoded);
    *picture = std::move(decoded);
    return true;
}

std::vector<std::byte> EncodePng(const Picture& picture)
{
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(picture.width);
    image.height = static_cast<png_uint_32>(picture.height);
    image.format = picture.hasAlpha ? PNG_FORMAT_BGRA : PNG_FORMAT_BGR;
    // Without alpha libpng wants three bytes a pixel.
    std::vector<uint8_t> rows;
    const void* pixels = picture.pixels.data();
    if (!picture.hasAlpha) {
        rows.reserve(picture.pixels.size() * 3);
        for (const uint32_t pixel : picture.pixels)
            rows.insert(rows.end(), {static_cast<uint8_t>(pixel), static_cast<uint8_t>(pixel >> 8),
                                     static_cast<uint8_t>(pixel >> 16)});
        pixels = rows.data();
    }
    // An upper limit for the size of the file. Writing replaces `size` by the number of bytes
    // used, to which the buffer is then cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::vector<std::byte> bytes(size);
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, pixels, 0, nullptr))
        return {};
    bytes.resize(size);
    // A picture without a positive resolution in both directions gets no pHYs chunk.
    if (picture.dpiX > 0 && picture.dpiY > 0)
        InsertResolution(bytes, picture);
    return bytes;
}

bool SavePng(const Surface& surface, const RECT& rect, const std::string& file)
{
    // PictureOfSurface needs an area inside of the surface, so the rectangle is clipped first.
    const Picture picture = PictureOfSurface(surface, Intersection(rect, surface.Rect()));
    const std::vector<std::byte> bytes = EncodePng(picture);
    // The file is opened only after encoding has succeeded, so a picture that cannot be encoded
    // does not truncate an existing file.
    std::FILE* stream = bytes.empty() ? nullptr : std::fopen(file.c_str(), "wb");
    if (!stream)
        return false;
    const bool written = std::fwrite(bytes.data(), 1, bytes.size(), stream) == bytes.size();
    // fclose comes first so that the stream is closed even after a short write. Its result counts,
    // because buffered bytes may be written only now.
    return std::fclose(stream) == 0 && written;
}

bool SavePng(HBITMAP handle, const std::string& file)
{
    const std::shared_ptr<Bitmap> bitmap = FindGdiObject<Bitmap>(handle);
    return bitmap && SavePng(*bitmap->surface, bitmap->surface->Rect(), file);
}

} // namespace platform
