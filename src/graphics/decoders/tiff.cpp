// Reads TIFF files: libtiff reads tags and scan lines, and the samples are converted here.
#include "graphics/decoders/raw_image.h"
#include "graphics/decoders/system_images.h"

#include "platform/system/loaded_library.h"

#include <tiffio.h>

#include <algorithm>
#include <memory>
#include <vector>

namespace client {

namespace {

// Loaded only with the first TIFF file.
class TiffLibrary : public platform::LoadedLibrary
{
public:
    TiffLibrary()
        : LoadedLibrary("libtiff.so.6")
    {
    }

    // These initialisers run after the base class constructor, so the library is already loaded
    // when Find looks up the names. The types come from tiffio.h, which lets the compiler check
    // each call although nothing is linked. OpenTiff asks IsThere before it uses any pointer, and
    // the other functions need a file that OpenTiff returned.
    decltype(&::TIFFClientOpenExt) const ClientOpenExt = Find("TIFFClientOpenExt");
    decltype(&::TIFFClose) const Close = Find("TIFFClose");
    decltype(&::TIFFGetField) const GetField = Find("TIFFGetField");
    decltype(&::TIFFGetFieldDefaulted) const GetFieldDefaulted = Find("TIFFGetFieldDefaulted");
    decltype(&::TIFFOpenOptionsAlloc) const OpenOptionsAlloc = Find("TIFFOpenOptionsAlloc");
    decltype(&::TIFFOpenOptionsFree) const OpenOptionsFree = Find("TIFFOpenOptionsFree");
    decltype(&::TIFFOpenOptionsSetErrorHandlerExtR) const OpenOptionsSetErrorHandlerExtR =
        Find("TIFFOpenOptionsSetErrorHandlerExtR");
    decltype(&::TIFFOpenOptionsSetMaxSingleMemAlloc) const OpenOptionsSetMaxSingleMemAlloc =
        Find("TIFFOpenOptionsSetMaxSingleMemAlloc");
    decltype(&::TIFFOpenOptionsSetWarningHandlerExtR) const OpenOptionsSetWarningHandlerExtR =
        Find("TIFFOpenOptionsSetWarningHandlerExtR");
    decltype(&::TIFFReadRGBAImageOriented) const ReadRGBAImageOriented = Find("TIFFReadRGBAImageOriented");
    decltype(&::TIFFReadScanline) const ReadScanline = Find("TIFFReadScanline");
    decltype(&::TIFFScanlineSize64) const ScanlineSize64 = Find("TIFFScanlineSize64");
};

const TiffLibrary& Tiff()
{
    // The library is loaded by the first call and then shared; the language makes this
    // initialisation happen once even with several threads.
    static const TiffLibrary library;
    return library;
}

struct CloseTiff
{
    // unique_ptr does not call this for a null pointer, so a file that failed to open is never
    // closed.
    void operator()(TIFF* tiff) const { Tiff().Close(tiff); }
};
using TiffFile = std::unique_ptr<TIFF, CloseTiff>;

C_BitmapSource& SourceOf(thandle_t handle)
{
    // The handle is the address of the source that OpenTiff gave to libtiff.
    return *static_cast<C_BitmapSource*>(handle);
}

tmsize_t ReadBytes(thandle_t handle, void* buffer, tmsize_t size)
{
    // At the end of the source the count is smaller than asked, which libtiff sees as a short
    // read. A negative size must not reach the cast, where it would become huge.
    return size > 0 ? static_cast<tmsize_t>(SourceOf(handle).ReadUpTo(buffer, static_cast<size_t>(size))) : 0;
}

// libtiff demands a write callback even for files that are only read.
tmsize_t WriteNothing(thandle_t, void*, tmsize_t)
{
    return 0;
}

toff_t SeekTo(thandle_t handle, toff_t offset, int whence)
{
    C_BitmapSource& source = SourceOf(handle);
    // Offsets are unsigned, but a negative distance still works because the addition wraps around:
    // 8 bytes back from the end of 100 bytes gives 92.
    if (whence == SEEK_CUR)
        offset += source.Tell();
    else if (whence == SEEK_END)
        offset += source.Size();
    return source.Seek(offset) ? source.Tell() : static_cast<toff_t>(-1);
}

int CloseNothing(thandle_t)
{
    // The source belongs to the caller and stays open when libtiff closes its file.
    return 0;
}

toff_t SizeOf(thandle_t handle)
{
    return SourceOf(handle).Size();
}

int IgnoreTiffMessage(TIFF*, void*, const char*, const char*, va_list)
{
    // A result other than zero tells libtiff that the message is handled, so its global handlers
    // do not print it.
    return 1;
}

// Opens the first picture of a file that begins at the start of the source.
TiffFile OpenTiff(C_BitmapSource& source)
{
    if (!Tiff().IsThere() || !source.Seek(0))
        return nullptr;
    // The options are needed only during the opening call, so they can be freed when this function
    // returns, while the file lives on.
    std::unique_ptr<TIFFOpenOptions, void (*)(TIFFOpenOptions*)> options(Tiff().OpenOptionsAlloc(),
                                                                         Tiff().OpenOptionsFree);
    // Bounds each single allocation inside libtiff, so that sizes claimed by a damaged file cannot
    // demand unlimited memory.
    Tiff().OpenOptionsSetMaxSingleMemAlloc(options.get(), 4 * gMaxPixels);
    Tiff().OpenOptionsSetErrorHandlerExtR(options.get(), IgnoreTiffMessage, nullptr);
    Tiff().OpenOptionsSetWarningHandlerExtR(options.get(), IgnoreTiffMessage, nullptr);
    // The "m" prevents mapping the file into memory.
    return TiffFile(Tiff().ClientOpenExt("image", "rm", &source, ReadBytes, WriteNothing, SeekTo, CloseNothing, SizeOf,
                                         nullptr, nullptr, options.get()));
}

// The arrangement of samples in a file. The initial values stay in place where a tag is optional
// and absent.
struct TiffLayout
{
    uint16_t bits = 1;
    uint16_t samples = 1;
    uint16_t photometric = 0;
    uint16_t planar = PLANARCONFIG_CONTIG;
    uint32_t width = 0;
    uint32_t height = 0;
    bool IsPlanar() const { return planar == PLANARCONFIG_SEPARATE; }
};

// Accepts just the layouts that SampleTable and the loop in ReadTiff can convert; for all others
// it returns false.
bool ReadLayout(TIFF* tiff, TiffLayout& layout)
{
    Tiff().GetFieldDefaulted(tiff, TIFFTAG_BITSPERSAMPLE, &layout.bits);
    Tiff().GetFieldDefaulted(tiff, TIFFTAG_SAMPLESPERPIXEL, &layout.samples);
    if (!Tiff().GetField(tiff, TIFFTAG_PHOTOMETRIC, &layout.photometric) ||
        !Tiff().GetField(tiff, TIFFTAG_IMAGEWIDTH, &layout.width) ||
        !Tiff().GetField(tiff, TIFFTAG_IMAGELENGTH, &layout.height))
        return false;
    // With a single sample per pixel, both arrangements are the same, so the tag is not asked for.
    if (layout.samples >= 2 && !Tiff().GetField(tiff, TIFFTAG_PLANARCONFIG, &layout.planar))
        return false;
    // A fourth sample is accepted but not used: ReadTiff steps over it and creates no alpha.
    if (layout.samples != 1 && layout.samples != 3 && layout.samples != 4)
        return false;
    // The loop over planes in ReadTiff writes one colour per plane, which makes sense for red,
    // green and blue only.
    if (layout.IsPlanar() && layout.photometric != PHOTOMETRIC_RGB)
        return false;
    switch (layout.photometric) {
    case PHOTOMETRIC_MINISWHITE:
    // Sample sizes that divide a byte never cross a byte boundary, on which SampleAt relies, and 8
    // bits are the most that the 256 table entries can serve.
    case PHOTOMETRIC_MINISBLACK: return layout.bits == 1 || layout.bits == 2 || layout.bits == 4 || layout.bits == 8;
    case PHOTOMETRIC_RGB:
        return layout.samples >= 3 && (layout.bits == 1 || layout.bits == 2 || layout.bits == 4 || layout.bits == 8);
    case PHOTOMETRIC_PALETTE: return layout.bits == 8;
    default: return false;
    }
}

int32_t TiffPixelsPerMetre(float value, uint16_t unit)
{
    // The fraction is cut off. The upper limit keeps the result within 32 bits: 1,000,000 per inch
    // become 39,370,078 per metre, though the product before the division needs 64 bits. For
    // example, 300 per inch give 3,000,000 / 254 = 11811.
    const int64_t whole = static_cast<int64_t>(std::clamp(value, 0.0f, 1e6f));
    return static_cast<int32_t>(unit == RESUNIT_INCH         ? whole * 10000 / 254
                                : unit == RESUNIT_CENTIMETER ? whole * 100
                                                             : whole);
}

void ReadResolution(TIFF* tiff, C_RawImage& image)
{
    uint16_t unit = RESUNIT_NONE;
    float x = 0, y = 0;
    // Without a unit the numbers only describe the shape of a pixel, so the image keeps the
    // resolution it has.
    if (!Tiff().GetField(tiff, TIFFTAG_RESOLUTIONUNIT, &unit) || unit == RESUNIT_NONE)
        return;
    Tiff().GetField(tiff, TIFFTAG_XRESOLUTION, &x);
    Tiff().GetField(tiff, TIFFTAG_YRESOLUTION, &y);
    image.SetResolution(TiffPixelsPerMetre(x, unit), TiffPixelsPerMetre(y, unit));
}

// Maps each value of a sample to its grey, its part of a colour, or its palette entry.
struct SampleTable
{
    // Only the first 2^bits entries are filled. SampleAt masks its result to the same number of
    // bits, so the rest are never read.
    S_PaletteColour entries[256];

    bool Fill(TIFF* tiff, const TiffLayout& layout)
    {
        const int highest = (1 << layout.bits) - 1;
        uint16_t *red, *green, *blue;
        // The three maps belong to libtiff and are valid while the file is open; the entries copy
        // what they need.
        if (layout.photometric == PHOTOMETRIC_PALETTE && !Tiff().GetField(tiff, TIFFTAG_COLORMAP, &red, &green, &blue))
            return false;
        for (int value = 0; value <= highest; ++value) {
            if (layout.photometric == PHOTOMETRIC_PALETTE) {
                // Scales 16 bits to 8, so that 65535 becomes 255 and 32768 becomes 127.
                const auto channel = [&](uint16_t* map) { return static_cast<uint8_t>(map[value] * 255 / 65535); };
                entries[value] = {channel(blue), channel(green), channel(red)};
                continue;
            }
            // In files where zero is white the order is reversed: with 4 bits, value 0 becomes
            // shade 15 and then 255.
            const int shade = layout.photometric == PHOTOMETRIC_MINISWHITE ? highest - value : value;
            // Spreads the values over the full range; with 2 bits, 0 to 3 become 0, 85, 170 and
            // 255. All three parts are equal, so for colour files the same table serves red, green
            // and blue.
            const uint8_t wide = static_cast<uint8_t>(shade * 255 / highest);
            entries[value] = {wide, wide, wide};
        }
        return true;
    }
};

// Samples are packed from the highest bit down. With 2 bits, index 5 starts at bit 10, which is
// byte 1 shifted right by 8 - 2 - 2 = 4. The line must be long enough, which ReadTiff checks
// beforehand.
int SampleAt(const std::vector<uint8_t>& line, size_t index, int bits)
{
    const size_t bit = index * bits;
    return line[bit >> 3] >> (8 - bits - (bit & 7)) & ((1 << bits) - 1);
}

// Some files store columns as rows. libtiff only mirrors pictures and does not rotate them.
std::vector<uint32_t> TurnUpright(const std::vector<uint32_t>& pixels, uint32_t width, uint32_t height,
                                  uint16_t orientation)
{
    // Width and height are those of the stored picture; the result is `height` wide and `width`
    // high. Each stored row becomes a column, counted from the right or the left, and its pixels
    // run down or up. With 3 by 2 pixels and ORIENTATION_RIGHTTOP, row 0, column 2 lands at x = 1,
    // y = 2, which is index 5.
    const bool fromRight = orientation == ORIENTATION_RIGHTTOP || orientation == ORIENTATION_RIGHTBOT;
    const bool fromBottom = orientation == ORIENTATION_RIGHTBOT || orientation == ORIENTATION_LEFTBOT;
    std::vector<uint32_t> upright(pixels.size());
    for (uint32_t row = 0; row < height; ++row) {
        const size_t x = fromRight ? height - 1 - row : row;
        for (uint32_t column = 0; column < width; ++column) {
            const size_t y = fromBottom ? width - 1 - column : column;
            upright[y * height + x] = pixels[size_t{row} * width + column];
        }
    }
    return upright;
}

} // namespace

bool C_RawImage::ReadTiff(C_BitmapSource& source, bool bigEndian)
{
    // Only the classic format is read. BigTIFF, with its 64-bit offsets, has another version number.
    uint8_t version[2];
    // The two letters for the byte order are already consumed here. The number 42 is stored as 0,
    // 42 in big-endian files and as 42, 0 in the others. OpenTiff goes back to the start
    // afterwards.
    if (!source.Read(version, 2) || version[bigEndian ? 1 : 0] != 42 || version[bigEndian ? 0 : 1] != 0)
        return false;
    const TiffFile tiff = OpenTiff(source);
    TiffLayout layout;
    SampleTable table;
    // The order matters: the table needs the layout, and Begin comes last, so an unsupported
    // layout is refused before the image is touched.
    if (!tiff || !ReadLayout(tiff.get(), layout) || !table.Fill(tiff.get(), layout) ||
        !Begin(layout.width, layout.height))
        return false;
    ReadResolution(tiff.get(), *this);

    // In planar files, a scan line holds the samples of one colour only.
    const int samplesPerLine = layout.IsPlanar() ? 1 : layout.samples;
    // Rounds up to whole bytes: 10 pixels with 3 samples of 1 bit are 30 bits, or 4 bytes. The
    // calculation has 64 bits because the width comes from the file.
    const uint64_t needed = (static_cast<uint64_t>(layout.width) * samplesPerLine * layout.bits + 7) / 8;
    const uint64_t lineSize = Tiff().ScanlineSize64(tiff.get());
    // A line shorter than needed would let SampleAt read past the buffer; the upper limit bounds
    // the allocation below.
    if (lineSize < needed || lineSize > 16 * static_cast<uint64_t>(gMaxPixels))
        return false;
    std::vector<uint8_t> line(lineSize);
    const bool colour = layout.photometric == PHOTOMETRIC_RGB;

    // Planar files contain one colour after the other: red, green, blue.
    for (int plane = 0; plane < (layout.IsPlanar() ? 3 : 1); ++plane) {
        // Rows are read in ascending order within each plane, because libtiff cannot jump freely
        // between the rows of compressed data. If a row fails, the rows before it are already in
        // the image, but the result is false.
        for (int32_t y = 0; y < mHeight; ++y) {
            if (Tiff().ReadScanline(tiff.get(), line.data(), y, static_cast<uint16_t>(plane)) < 0)
                return false;
            uint8_t* pixel = Row(y);
            for (int32_t x = 0; x < mWidth; ++x, pixel += 3) {
                const size_t first = static_cast<size_t>(x) * samplesPerLine;
                const auto sample = [&](int i) { return table.entries[SampleAt(line, first + i, layout.bits)]; };
                if (layout.IsPlanar()) {
                    // Planes come as red, green, blue, while a row holds blue first, so plane 0
                    // goes to byte 2.
                    pixel[2 - plane] = sample(0).red;
                    continue;
                }
                // For colours, the samples 0, 1 and 2 are red, green and blue. For greys and
                // palettes, sample 0 alone selects an entry that contains all three parts.
                pixel[0] = sample(colour ? 2 : 0).blue;
                pixel[1] = sample(colour ? 1 : 0).green;
                pixel[2] = sample(0).red;
            }
        }
    }
    return true;
}

namespace {

// Whether libtiff returns colours that are multiplied by their alpha. Some files store them so; for others libtiff
// multiplies colours itself, but not greys.
bool IsMultiplied(TIFF* tiff)
{
    uint16_t count = 0, photometric = 0;
    uint16_t* kinds = nullptr;
    Tiff().GetField(tiff, TIFFTAG_PHOTOMETRIC, &photometric);
    // The array of kinds belongs to libtiff. Without extra samples there is no alpha, so nothing
    // can be multiplied.
    if (!Tiff().GetField(tiff, TIFFTAG_EXTRASAMPLES, &count, &kinds) || count == 0)
        return false;
    return kinds[0] == EXTRASAMPLE_ASSOCALPHA || (kinds[0] == EXTRASAMPLE_UNASSALPHA && photometric == PHOTOMETRIC_RGB);
}

} // namespace

// In many files, the colours of half transparent pixels are darkened already, which `isMultiplied` says.
static void StorePixels(const std::vector<uint32_t>& pixels, bool isMultiplied, C_RawImage& image)
{
    // The image must already have the size of `pixels`, since the loop takes one value after the
    // other. When all are opaque, no alpha plane is created.
    const bool opaque = std::all_of(pixels.begin(), pixels.end(), [](uint32_t p) { return TIFFGetA(p) == 255; });
    if (!opaque)
        image.CreateAlpha(0);
    const uint32_t* from = pixels.data();
    for (int32_t y = 0; y < image.GetHeight(); ++y) {
        uint8_t* pixel = image.Row(y);
        for (int32_t x = 0; x < image.GetWidth(); ++x, pixel += 3, ++from) {
            const uint32_t alpha = TIFFGetA(*from);
            const auto plain = [&](uint32_t c) {
                // Undoes the multiplication: 64 at alpha 128 becomes 127. Damaged files may have
                // colours above their alpha, hence the limit of 255, and alpha 0 must not be a
                // divisor.
                if (isMultiplied)
                    c = alpha ? std::min(255u, c * 255 / alpha) : 0;
                return static_cast<uint8_t>(c);
            };
            pixel[0] = plain(TIFFGetB(*from));
            pixel[1] = plain(TIFFGetG(*from));
            pixel[2] = plain(TIFFGetR(*from));
            if (!opaque)
                image.AlphaRow(y)[x] = static_cast<uint8_t>(alpha);
        }
    }
}

// Lets libtiff convert the whole picture to 32-bit pixels, unlike ReadTiff, which converts samples
// itself and refuses many layouts.
bool ReadAnyTiff(C_BitmapSource& source, C_RawImage& image)
{
    const TiffFile tiff = OpenTiff(source);
    uint32_t width = 0, height = 0;
    uint16_t orientation = ORIENTATION_TOPLEFT;
    if (tiff)
        Tiff().GetFieldDefaulted(tiff.get(), TIFFTAG_ORIENTATION, &orientation);
    // The four orientations that swap rows and columns have consecutive numbers, 5 to 8.
    const bool isSideways = orientation >= ORIENTATION_LEFTTOP && orientation <= ORIENTATION_LEFTBOT;
    // Begin gets the upright size, with the sides swapped for sideways pictures. A size that it
    // refuses ends the function before the pixels are allocated.
    if (!tiff || !Tiff().GetField(tiff.get(), TIFFTAG_IMAGEWIDTH, &width) ||
        !Tiff().GetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height) ||
        !image.Begin(isSideways ? height : width, isSideways ? width : height))
        return false;
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * height);
    // For a sideways picture, its own orientation is requested, so that libtiff mirrors nothing
    // and TurnUpright gets the pixels as stored. The final 1 makes libtiff stop at the first
    // error.
    if (!Tiff().ReadRGBAImageOriented(tiff.get(), width, height, pixels.data(),
                                      isSideways ? orientation : ORIENTATION_TOPLEFT, 1))
        return false;
    if (isSideways)
        pixels = TurnUpright(pixels, width, height, orientation);
    ReadResolution(tiff.get(), image);
    StorePixels(pixels, IsMultiplied(tiff.get()), image);
    return true;
}

} // namespace client
