// Reads JPEG files with libjpeg, which returns the pixels in the raster's own order.
#include "graphics/decoders/raw_image.h"

#include <algorithm>
#include <csetjmp>
#include <cstdio>
#include <string_view>
#include <vector>

#include <jpeglib.h>

#include <jerror.h>

namespace client {

namespace {

// Without this limit, a progressive file of a few kilobytes could keep the decoder busy for minutes.
constexpr int kMaxScans = 500;

// libjpeg reports errors with longjmp, which runs no destructors. So everything that needs one is in this structure,
// which the caller of the function with setjmp owns.
struct JpegReader
{
    jpeg_decompress_struct decoder = {};
    jpeg_error_mgr errors = {};
    jpeg_source_mgr input = {};
    jpeg_progress_mgr progress = {};
    // JpegErrorExit jumps back to here, so it is valid only while ReadWithJpegLibrary is running.
    std::jmp_buf recovery;

    C_RawImage& image;
    C_BitmapSource& source;
    uint8_t buffer[4096];
    // Tells an empty source, which is an error, from one that was cut short.
    bool anythingRead = false;
    int orientation = 1;
    // One row of four inks; used only for pictures with four components.
    std::vector<uint8_t> line;

    JpegReader(C_RawImage& to, C_BitmapSource& from)
        : image(to)
        , source(from)
    {
        // The callbacks receive just the decoder and find this structure through it.
        decoder.client_data = this;
    }
    // Also runs after an error, since the jump ends in a normal return. The zeroed decoder makes
    // it harmless even if the library never set it up.
    ~JpegReader() { jpeg_destroy_decompress(&decoder); }
};

JpegReader& ReaderOf(j_common_ptr decoder)
{
    return *static_cast<JpegReader*>(decoder->client_data);
}

// The library requires that this function does not return.
[[noreturn]] void JpegErrorExit(j_common_ptr decoder)
{
    std::longjmp(ReaderOf(decoder).recovery, 1);
}

// Replaces the default, which would print to the standard error stream.
void JpegOutputMessage(j_common_ptr) {}

void CountScans(j_common_ptr decoder)
{
    if (ReaderOf(decoder).decoder.input_scan_number > kMaxScans)
        JpegErrorExit(decoder);
}

// Serves for both start and end. Nothing needs preparing, because the input begins with zero bytes
// in the buffer and the library then calls FillInput.
void StartSource(j_decompress_ptr) {}

// A truncated file gets an end mark, and the library fills the missing part.
boolean FillInput(j_decompress_ptr decoder)
{
    JpegReader& reader = ReaderOf(reinterpret_cast<j_common_ptr>(decoder));
    size_t size = reader.source.ReadUpTo(reader.buffer, sizeof reader.buffer);
    if (size == 0) {
        if (!reader.anythingRead)
            ERREXIT(decoder, JERR_INPUT_EMPTY);
        WARNMS(decoder, JWRN_JPEG_EOF);
        reader.buffer[0] = 0xFF;
        reader.buffer[1] = JPEG_EOI;
        size = 2;
    }
    reader.anythingRead = true;
    reader.input.next_input_byte = reader.buffer;
    reader.input.bytes_in_buffer = size;
    return TRUE;
}

// Refills the buffer until the rest of the distance lies inside it. Past the end of the source,
// each refill supplies another two-byte end mark, so the loop still finishes. Zero or negative
// counts do nothing.
void SkipInput(j_decompress_ptr decoder, long count)
{
    jpeg_source_mgr& input = *decoder->src;
    while (count > static_cast<long>(input.bytes_in_buffer)) {
        count -= static_cast<long>(input.bytes_in_buffer);
        FillInput(decoder);
    }
    if (count > 0) {
        input.next_input_byte += count;
        input.bytes_in_buffer -= count;
    }
}

int32_t JpegPixelsPerMetre(int density, int unit)
{
    switch (unit) {
    case 0: return 0; // the numbers only say how wide a pixel is beside its height
    // An inch is 0.0254 m, so 72 per inch gives 720000 / 254 = 2834, rounded down.
    case 1: return density * 10000 / 254;
    case 2: return density * 100;
    default: return density;
    }
}

// Converts the four inks to blue, green and red. Files with Adobe's marker store the inks inverted.
void StoreCmyk(const uint8_t* from, uint8_t* to, int32_t width, bool inverted)
{
    // The formula needs the light that each ink lets through. Inverted files already hold that; in
    // others, XOR with 255 turns ink into light. A light of 200 under a black of 128 gives 200 *
    // 128 / 255 = 100.
    const int flip = inverted ? 0 : 255;
    for (int32_t x = 0; x < width; ++x, from += 4, to += 3)
        for (int ink = 0; ink < 3; ++ink)
            to[2 - ink] = static_cast<uint8_t>((from[ink] ^ flip) * (from[3] ^ flip) / 255);
}

// Cameras store pictures as the sensor lies, and tell how to turn them: 1 for not at all, up to 8.
int FindOrientation(const jpeg_marker_struct* marker)
{
    constexpr size_t kIntroduction = 6; // "Exif" and two zeros
    constexpr uint32_t kOrientation = 0x112, kEntry = 12;
    for (; marker; marker = marker->next) {
        std::string_view data(reinterpret_cast<const char*>(marker->data), marker->data_length);
        if (!data.starts_with("Exif"))
            continue;
        // Offsets inside the data count from the byte order mark that follows the introduction.
        data.remove_prefix(std::min(kIntroduction, data.size()));
        const bool isBigEndian = data.starts_with("MM");
        // Gives zero when the number would reach beyond the data, so a broken offset finds no
        // entries. Any byte order mark other than "MM" is taken as little-endian.
        const auto read = [&](size_t at, size_t size) {
            uint32_t value = 0;
            for (size_t i = 0; i < size && at + size <= data.size(); ++i)
                value = value << 8 | static_cast<uint8_t>(data[at + (isBigEndian ? i : size - 1 - i)]);
            return value;
        };
        const uint32_t list = read(4, 4);
        // The list starts with a 2-byte count, followed by entries of 12 bytes. Each begins with
        // its tag and has its value at byte 8.
        for (uint32_t i = 0; i < read(list, 2); ++i)
            if (const size_t entry = size_t{list} + 2 + i * kEntry; read(entry, 2) == kOrientation)
                return static_cast<int>(read(entry + 8, 2));
    }
    return 1;
}

// Builds a new picture by asking, for each target pixel, where it lies in the stored one. From 5
// upwards width and height change places, and so do the two resolutions.
C_RawImage Turn(const C_RawImage& image, int orientation)
{
    const bool isOnItsSide = orientation >= 5;
    const bool isMirrored = orientation == 2 || orientation == 3 || orientation == 7 || orientation == 8;
    const bool isUpsideDown = orientation == 3 || orientation == 4 || orientation == 6 || orientation == 7;
    const int32_t width = image.GetWidth(), height = image.GetHeight();
    C_RawImage turned(isOnItsSide ? height : width, isOnItsSide ? width : height, 0);
    turned.SetResolution(isOnItsSide ? image.GetResolutionY() : image.GetResolutionX(),
                         isOnItsSide ? image.GetResolutionX() : image.GetResolutionY());
    for (int32_t y = 0; y < turned.GetHeight(); ++y) {
        uint8_t* target = turned.Row(y);
        for (int32_t x = 0; x < turned.GetWidth(); ++x, target += 3) {
            // With orientation 6, a stored picture of 4 by 3 becomes 3 by 4. Its top left pixel
            // comes from column 0 of stored row 2, the last one.
            const int32_t fromX = isOnItsSide ? y : x, fromY = isOnItsSide ? x : y;
            const uint8_t* const row = image.Row(isUpsideDown ? height - 1 - fromY : fromY);
            std::copy_n(row + size_t{3} * static_cast<size_t>(isMirrored ? width - 1 - fromX : fromX), 3, target);
        }
    }
    return turned;
}

bool ReadWithJpegLibrary(JpegReader& reader)
{
    // Library errors arrive here a second time with a value other than zero. Objects with
    // destructors must not be created below in this function, because the jump would pass over
    // them.
    if (setjmp(reader.recovery))
        return false;
    jpeg_decompress_struct& decoder = reader.decoder;
    jpeg_create_decompress(&decoder);
    // Creating the decoder clears its fields except for the error manager and the client data, so
    // the source and the progress monitor can be set only now.
    decoder.src = &reader.input;
    decoder.progress = &reader.progress;
    constexpr int kCameraMarker = JPEG_APP0 + 1, kWhole = 0xFFFF;
    // Must come before the header is read, or the library drops the marker that holds the
    // orientation.
    jpeg_save_markers(&decoder, kCameraMarker, kWhole);
    jpeg_read_header(&decoder, TRUE);
    reader.orientation = FindOrientation(decoder.marker_list);

    const bool cmyk = decoder.num_components == 4;
    // The library does not convert four inks to blue, green and red, so these are fetched as they
    // are and converted row by row.
    decoder.out_color_space = cmyk ? JCS_CMYK : JCS_EXT_BGR;
    // Makes the output size known before decompression starts, so that the raster can be set up
    // first.
    jpeg_calc_output_dimensions(&decoder);
    if (!reader.image.Begin(decoder.output_width, decoder.output_height))
        return false;
    reader.image.SetResolution(JpegPixelsPerMetre(decoder.X_density, decoder.density_unit),
                               JpegPixelsPerMetre(decoder.Y_density, decoder.density_unit));
    jpeg_start_decompress(&decoder);
    if (cmyk)
        reader.line.resize(static_cast<size_t>(decoder.output_width) * decoder.output_components);
    while (decoder.output_scanline < decoder.output_height) {
        uint8_t* row = reader.image.Row(static_cast<int32_t>(decoder.output_scanline));
        // Three-channel rows go straight into the raster; ink rows pass through the line buffer.
        JSAMPROW target = cmyk ? reader.line.data() : row;
        if (jpeg_read_scanlines(&decoder, &target, 1) == 1 && cmyk)
            StoreCmyk(target, row, reader.image.GetWidth(), decoder.saw_Adobe_marker);
    }
    jpeg_finish_decompress(&decoder);
    return true;
}

} // namespace

bool C_RawImage::ReadJpeg(C_BitmapSource& source)
{
    // The library wants the file from its first byte, wherever the source stands now.
    if (!source.Seek(0))
        return false;
    JpegReader reader(*this, source);
    // The error manager must be in place before the decoder is created, since creation can already
    // report an error.
    reader.decoder.err = jpeg_std_error(&reader.errors);
    reader.errors.error_exit = JpegErrorExit;
    reader.errors.output_message = JpegOutputMessage;
    reader.progress.progress_monitor = CountScans;
    reader.input.init_source = StartSource;
    reader.input.fill_input_buffer = FillInput;
    reader.input.skip_input_data = SkipInput;
    reader.input.resync_to_restart = jpeg_resync_to_restart;
    reader.input.term_source = StartSource;
    if (!ReadWithJpegLibrary(reader))
        return false;
    // Turning waits until decoding is over, because it replaces the raster being filled. Values
    // outside 2 to 8 leave the picture as stored.
    if (reader.orientation > 1 && reader.orientation <= 8)
        *this = Turn(*this, reader.orientation);
    return true;
}

} // namespace client
