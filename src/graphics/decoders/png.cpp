// Reads and writes PNG files with libpng.
#include "graphics/decoders/raw_image.h"

#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <cstring>
#include <vector>

namespace client {

namespace {

// In bytes, for additional data in the file. libpng allocates the announced size of a chunk before it has read any of
// it.
constexpr png_alloc_size_t kLargestChunk = 8 << 20;

// libpng reports errors with longjmp, which runs no destructors. So everything that needs one is in these structures,
// which the callers of the functions with setjmp own.
struct PngReader
{
    C_RawImage& image;
    C_BitmapSource& source;
    png_structp png = nullptr;
    png_infop info = nullptr;
    // One row, or the whole picture when the file is interlaced.
    PixelBlock rows;
    std::vector<png_bytep> pointers;

    ~PngReader() { png_destroy_read_struct(&png, &info, nullptr); }
};

struct PngWriter
{
    const C_RawImage& image;
    std::vector<uint8_t>& target;
    png_structp png = nullptr;
    png_infop info = nullptr;
    std::vector<uint8_t> row;
    png_color palette[256] = {};

    ~PngWriter() { png_destroy_write_struct(&png, &info); }
};

// libpng requires that an error function does not return. The jump lands at the setjmp of the read
// or write function, which then returns false.
[[noreturn]] void LeaveQuietly(png_structp png, png_const_charp)
{
    png_longjmp(png, 1);
}

void IgnorePngMessage(png_structp, png_const_charp) {}

// The callback can't return a failure, so a short read becomes a libpng error, which leaves
// through LeaveQuietly.
void PngReadCallback(png_structp png, png_bytep data, size_t size)
{
    if (!static_cast<C_BitmapSource*>(png_get_io_ptr(png))->Read(data, size))
        png_error(png, "end of data");
}

// The bytes go to the target at once, so after a failed write it can contain the beginning of a
// file.
void PngWriteCallback(png_structp png, png_bytep data, size_t size)
{
    auto& target = *static_cast<std::vector<uint8_t>*>(png_get_io_ptr(png));
    target.insert(target.end(), data, data + size);
}

// With a null pointer libpng would use its own flush function, which expects a FILE.
void FlushNothing(png_structp) {}

// libpng returns blue, green, red, or grey, each with or without alpha after it.
void StoreRow(C_RawImage& image, int32_t y, const uint8_t* from, int channels)
{
    uint8_t* pixel = image.Row(y);
    if (channels == 3) {
        std::memcpy(pixel, from, 3 * static_cast<size_t>(image.GetWidth()));
        return;
    }
    const bool grey = channels < 3;
    uint8_t* alpha = image.HasAlpha() ? image.AlphaRow(y) : nullptr;
    for (int32_t x = 0; x < image.GetWidth(); ++x, pixel += 3, from += channels) {
        // Stores the alpha first. Fully transparent pixels keep the black that Begin gave them, so
        // their hidden colour is dropped.
        if (alpha && (alpha[x] = from[channels - 1]) == 0)
            continue;
        pixel[0] = from[0];
        pixel[1] = from[grey ? 0 : 1];
        pixel[2] = from[grey ? 0 : 2];
    }
}

bool ReadWithPngLibrary(PngReader& reader)
{
    // This function must still be active when the jump arrives, so setjmp can't move into a
    // helper. The reader belongs to ReadPng, and its destructor runs after either return.
    if (setjmp(png_jmpbuf(reader.png)))
        return false;
    png_structp png = reader.png;
    png_infop info = reader.info;
    png_set_read_fn(png, &reader.source, PngReadCallback);
    // LoadAnyFormat has consumed the first four of the eight signature bytes, so libpng checks
    // only the rest.
    png_set_sig_bytes(png, 4);
    png_set_chunk_malloc_max(png, kLargestChunk);
    png_read_info(png, info);
    // Refuses an excessive size before memory for it is allocated. Begin also resets the image, so
    // the resolution and the alpha plane must be set afterwards.
    if (!reader.image.Begin(png_get_image_width(png, info), png_get_image_height(png, info)))
        return false;
    reader.image.SetResolution(static_cast<int32_t>(png_get_x_pixels_per_meter(png, info)),
                               static_cast<int32_t>(png_get_y_pixels_per_meter(png, info)));
    // These make every sample one byte: 16 bits are cut to 8, palettes become colours, and tRNS
    // data becomes alpha. The update call must follow, so that the channels and row size below
    // describe the converted rows. A palette file 10 pixels wide gives 3 channels and 30 bytes, or
    // 4 and 40 with tRNS.
    png_set_strip_16(png);
    png_set_packing(png);
    png_set_expand(png);
    png_set_bgr(png);
    const int passes = png_set_interlace_handling(png);
    png_read_update_info(png, info);

    const int channels = png_get_channels(png, info);
    const int32_t height = reader.image.GetHeight();
    const size_t rowBytes = png_get_rowbytes(png, info);
    if (channels == 2 || channels == 4)
        reader.image.CreateAlpha(0);
    if (passes == 1) {
        reader.rows = PixelBlock(rowBytes);
        for (int32_t y = 0; y < height; ++y) {
            // Rows with three channels already have the raster's form.
            png_read_row(png, channels == 3 ? reader.image.Row(y) : reader.rows.data(), nullptr);
            if (channels != 3)
                StoreRow(reader.image, y, reader.rows.data(), channels);
        }
    } else {
        // Later passes return to rows of the earlier ones, so all rows must stay in memory until
        // the last pass is done.
        reader.rows = PixelBlock(rowBytes * height);
        reader.pointers.resize(height);
        for (int32_t y = 0; y < height; ++y)
            reader.pointers[y] = reader.rows.data() + y * rowBytes;
        png_read_image(png, reader.pointers.data());
        for (int32_t y = 0; y < height; ++y)
            StoreRow(reader.image, y, reader.pointers[y], channels);
    }
    // Reads up to the end chunk, so a file that is cut off after its last row still fails.
    png_read_end(png, nullptr);
    return true;
}

struct PngForm
{
    int type;
    int bits;
    int colours = 0; // number of palette entries, including the one for transparent pixels
};

// Chooses the smallest form that loses nothing.
PngForm ChooseForm(const C_RawImage& image)
{
    const bool mask = image.HasMask();
    if (image.HasAlpha())
        return {PNG_COLOR_TYPE_RGB_ALPHA, 8};
    if (image.GetBitsPerPixel() == 24)
        return {mask ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB, 8};
    const auto palette = image.GetPalette();
    const bool grey = std::all_of(palette.begin(), palette.end(),
                                  [](S_PaletteColour c) { return c.blue == c.green && c.green == c.red; });
    const int colours = image.GetColourCount() + (mask ? 1 : 0);
    // Up to 16 greys are smaller as palette indexes of 1, 2 or 4 bits.
    if (grey && !mask && colours > 16)
        return {PNG_COLOR_TYPE_GRAY, 8};
    // 256 colours and the transparent one make 257, too many for a palette.
    if (colours > 256)
        return {grey ? PNG_COLOR_TYPE_GRAY_ALPHA : PNG_COLOR_TYPE_RGB_ALPHA, 8};
    // PNG allows 1, 2, 4 or 8 bits per index. 5 colours exceed 2 and 4, so bits becomes 4.
    int bits = 1;
    while (colours > 1 << bits)
        bits *= 2;
    return {PNG_COLOR_TYPE_PALETTE, bits, colours};
}

// With a mask, index 0 is the transparent colour, and all other indexes are one higher.
int32_t IndexIn(const C_RawImage& image, int32_t x, int32_t y)
{
    if (!image.HasMask())
        return image.GetPixelIndex(x, y);
    return image.GetAlpha(x, y) == 0 ? 0 : image.GetPixelIndex(x, y) + 1;
}

void FillRow(const C_RawImage& image, int32_t y, int type, uint8_t* to)
{
    for (int32_t x = 0; x < image.GetWidth(); ++x) {
        const uint8_t alpha = image.GetAlpha(x, y);
        // Transparent pixels are written as zeros, whatever colour they hide.
        uint8_t red = 0, green = 0, blue = 0;
        if (alpha != 0)
            image.GetPixel(x, y, red, green, blue);
        switch (type) {
        case PNG_COLOR_TYPE_PALETTE: *to++ = static_cast<uint8_t>(IndexIn(image, x, y)); continue;
        case PNG_COLOR_TYPE_GRAY:
        // ChooseForm picks grey only when the three parts are equal, so red stands for all of
        // them.
        case PNG_COLOR_TYPE_GRAY_ALPHA: *to++ = red; break;
        default:
            *to++ = red;
            *to++ = green;
            *to++ = blue;
        }
        if (type & PNG_COLOR_MASK_ALPHA)
            *to++ = alpha;
    }
}

bool WriteWithLibrary(PngWriter& writer, PngForm form)
{
    if (setjmp(png_jmpbuf(writer.png)))
        return false;
    const C_RawImage& image = writer.image;
    png_structp png = writer.png;
    png_set_write_fn(png, &writer.target, PngWriteCallback, FlushNothing);
    png_set_IHDR(png, writer.info, image.GetWidth(), image.GetHeight(), form.bits, form.type, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    if (form.type == PNG_COLOR_TYPE_PALETTE) {
        // Leaves entry 0 black for the transparent pixels, in step with IndexIn.
        png_color* entry = writer.palette + (image.HasMask() ? 1 : 0);
        for (const S_PaletteColour& colour : image.GetPalette())
            *entry++ = {colour.red, colour.green, colour.blue};
        png_set_PLTE(png, writer.info, writer.palette, form.colours);
        // One tRNS value is enough: index 0 gets alpha 0, and entries without a value are opaque.
        png_byte transparent = 0;
        if (image.HasMask())
            png_set_tRNS(png, writer.info, &transparent, 1, nullptr);
    }
    png_write_info(png, writer.info);
    // FillRow gives one byte per index and libpng packs them, so 10 pixels at 4 bits become 5
    // bytes.
    if (form.bits < 8)
        png_set_packing(png);
    for (int32_t y = 0; y < image.GetHeight(); ++y) {
        FillRow(image, y, form.type, writer.row.data());
        png_write_row(png, writer.row.data());
    }
    png_write_end(png, writer.info);
    return true;
}

} // namespace

bool C_RawImage::ReadPng(C_BitmapSource& source)
{
    PngReader reader{*this, source};
    reader.png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, LeaveQuietly, IgnorePngMessage);
    reader.info = reader.png ? png_create_info_struct(reader.png) : nullptr;
    return reader.info && ReadWithPngLibrary(reader);
}

bool C_RawImage::WritePng(std::vector<uint8_t>& target) const
{
    PngWriter writer{*this, target};
    writer.png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, LeaveQuietly, IgnorePngMessage);
    writer.info = writer.png ? png_create_info_struct(writer.png) : nullptr;
    // Four bytes per pixel fit the widest form, colour with alpha.
    writer.row.resize(4 * static_cast<size_t>(std::max(mWidth, 0)));
    // An empty image gives false here, before anything is appended to the target.
    return writer.info && !IsEmpty() && WriteWithLibrary(writer, ChooseForm(*this));
}

} // namespace client
