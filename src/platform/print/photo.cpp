/*
 * Decides whether some rows of a surface look like a photo and, if so, packs them as a JPEG file
 * in memory. PackPhoto first lets HasManyColours count distinct colours and returns an empty
 * string for anything with too few. Otherwise it feeds libjpeg one row at a time and copies the
 * result into a string.
 */
#include "platform/print/photo.h"

#include <cstdio>
#include <cstdlib>
#include <unordered_set>
#include <vector>

#include <jpeglib.h>

namespace platform {

// Drawings, charts and letters with smooth edges have fewer colours.
static bool HasManyColours(const Surface& surface, int top, int bottom)
{
    constexpr size_t kMany = 4096;
    std::unordered_set<uint32_t> colours;
    for (int y = top; y < bottom; ++y) {
        const uint32_t* const row = surface.Pixels(y);
        for (int x = 0; x < surface.Width(); ++x) {
            // A pixel like its left neighbour is skipped, which spares the set most of the work on
            // plain areas.
            if (x == 0 || row[x] != row[x - 1])
                colours.insert(row[x] & 0xFFFFFF);
        }
        // Tested once per row, so a photo usually ends the count early. Exactly 4096 colours are
        // still too few.
        if (colours.size() > kMany)
            return true;
    }
    return false;
}

std::string PackPhoto(const Surface& surface, int top, int bottom)
{
    if (surface.Width() > JPEG_MAX_DIMENSION || bottom - top > JPEG_MAX_DIMENSION ||
        !HasManyColours(surface, top, bottom))
        return {};
    constexpr int kQuality = 90;
    jpeg_compress_struct encoder = {};
    jpeg_error_mgr errors = {};
    encoder.err = jpeg_std_error(&errors);
    jpeg_create_compress(&encoder);
    unsigned char* file = nullptr;
    unsigned long size = 0;
    // With a null pointer and size 0, libjpeg allocates the buffer itself by malloc and grows it
    // as needed.
    jpeg_mem_dest(&encoder, &file, &size);
    encoder.image_width = static_cast<JDIMENSION>(surface.Width());
    encoder.image_height = static_cast<JDIMENSION>(bottom - top);
    encoder.input_components = 3;
    encoder.in_color_space = JCS_RGB;
    // Needs the colour space set above and overwrites the other settings, so quality and sampling
    // have to follow it.
    jpeg_set_defaults(&encoder);
    jpeg_set_quality(&encoder, kQuality, TRUE);
    encoder.comp_info[0].h_samp_factor = encoder.comp_info[0].v_samp_factor = 1; // coloured lines stay sharp
    jpeg_start_compress(&encoder, TRUE);
    std::vector<unsigned char> line(encoder.image_width * 3);
    for (int y = top; y < bottom; ++y) {
        unsigned char* byte = line.data();
        for (const uint32_t* pixel = surface.Pixels(y); pixel != surface.Pixels(y) + surface.Width(); ++pixel) {
            // Takes red, green and blue from the high bits down: 0xFF8000 gives FF 80 00.
            for (const int shift : {16, 8, 0})
                *byte++ = static_cast<unsigned char>(*pixel >> shift);
        }
        JSAMPROW lines[] = {line.data()};
        jpeg_write_scanlines(&encoder, lines, 1);
    }
    jpeg_finish_compress(&encoder);
    jpeg_destroy_compress(&encoder);
    // The pointer and size are final only after jpeg_finish_compress; destroying the encoder does
    // not free this buffer.
    std::string bytes(reinterpret_cast<const char*>(file), size);
    std::free(file);
    return bytes;
}

} // namespace platform
