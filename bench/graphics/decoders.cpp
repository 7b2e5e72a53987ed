// The time that the decoders need in addition to the libraries that they use, for a picture of 12 megapixels.
#include "graphics/decoders/raw_image.h"

#include <benchmark/benchmark.h>

#include <png.h>

#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <memory>

#include <jpeglib.h>

namespace client {

namespace {

// Compares the program's own image decoding with direct calls of libpng and libjpeg on the same
// bytes. A synthetic picture is encoded once for each format; Compare then decodes it in both ways
// in every iteration and reports the ratio of the summed times. The direct decoders take the size
// from these constants and not from the data, so they fit only pictures made here.
constexpr int kWidth = 4000;
constexpr int kHeight = 3000;

using Bytes = std::vector<uint8_t>;

// Soft shapes with some noise, like in a photograph.
C_RawImage MakePhotograph()
{
    C_RawImage image(kWidth, kHeight, 0);
    // The fixed start value gives the same noise, and so the same picture, in every run.
    uint32_t grain = 1;
    for (int y = 0; y < kHeight; ++y) {
        uint8_t* pixel = image.Row(y);
        for (int x = 0; x < kWidth; ++x)
            for (int channel = 0; channel < 3; ++channel) {
                grain = grain * 1664525 + 1013904223;
                // The shape lies between -110 and 110 and the noise, the top three bits of grain,
                // between 0 and 7. The sum therefore stays between 15 and 242 and fits into a byte
                // without clamping.
                const double shape = 110 * std::sin(x * 0.003 + channel) * std::cos(y * 0.004);
                *pixel++ = static_cast<uint8_t>(125 + shape + (grain >> 29));
            }
    }
    return image;
}

Bytes EncodeJpeg(const C_RawImage& image)
{
    jpeg_compress_struct encoder;
    jpeg_error_mgr errors;
    encoder.err = jpeg_std_error(&errors);
    jpeg_create_compress(&encoder);
    unsigned char* memory = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&encoder, &memory, &size);
    encoder.image_width = kWidth;
    encoder.image_height = kHeight;
    encoder.input_components = 3;
    // Takes the rows in the order blue, green, red without a conversion. It has to be set before
    // jpeg_set_defaults, which derives the colour space of the file from it.
    encoder.in_color_space = JCS_EXT_BGR;
    jpeg_set_defaults(&encoder);
    jpeg_start_compress(&encoder, TRUE);
    for (int y = 0; y < kHeight; ++y) {
        JSAMPROW row = const_cast<uint8_t*>(image.Row(y));
        jpeg_write_scanlines(&encoder, &row, 1);
    }
    jpeg_finish_compress(&encoder);
    jpeg_destroy_compress(&encoder);
    // The library allocated this memory, as the pointer was null at the start. Pointer and size
    // are final only after jpeg_finish_compress, and the caller has to free the block.
    Bytes bytes(memory, memory + size);
    std::free(memory);
    return bytes;
}

// The fastest use of each library: one buffer for all rows, in the order red, green, blue.
void DecodePngDirectly(const Bytes& bytes)
{
    struct Input
    {
        const uint8_t* next;
    } input = {bytes.data()};
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    // libpng calls this whenever it needs input and expects exactly size bytes, so the position
    // must move on by as many.
    png_set_read_fn(png, &input, [](png_structp from, png_bytep to, size_t size) {
        auto& source = *static_cast<Input*>(png_get_io_ptr(from));
        std::copy_n(source.next, size, to);
        source.next += size;
    });
    png_read_info(png, info);
    // Plain new leaves the 36,000,000 bytes uninitialized. std::make_unique would fill them with
    // zeros first, and that time would be charged to the library.
    const std::unique_ptr<uint8_t[]> pixels(new uint8_t[3 * size_t(kWidth) * kHeight]);
    for (int y = 0; y < kHeight; ++y)
        png_read_row(png, pixels.get() + 3 * size_t(kWidth) * y, nullptr);
    png_read_end(png, nullptr);
    png_destroy_read_struct(&png, &info, nullptr);
    benchmark::DoNotOptimize(pixels.get());
}

void DecodeJpegDirectly(const Bytes& bytes)
{
    jpeg_decompress_struct decoder;
    jpeg_error_mgr errors;
    decoder.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&decoder);
    jpeg_mem_src(&decoder, bytes.data(), bytes.size());
    jpeg_read_header(&decoder, TRUE);
    jpeg_start_decompress(&decoder);
    const std::unique_ptr<uint8_t[]> pixels(new uint8_t[3 * size_t(kWidth) * kHeight]);
    // jpeg_read_scanlines itself advances output_scanline, so it serves as the loop counter and
    // selects the target row.
    while (decoder.output_scanline < decoder.output_height) {
        JSAMPROW row = pixels.get() + 3 * size_t(kWidth) * decoder.output_scanline;
        jpeg_read_scanlines(&decoder, &row, 1);
    }
    jpeg_finish_decompress(&decoder);
    jpeg_destroy_decompress(&decoder);
    benchmark::DoNotOptimize(pixels.get());
}

void Compare(benchmark::State& state, const Bytes& bytes, void (*decodeDirectly)(const Bytes&))
{
    using Clock = std::chrono::steady_clock;
    Clock::duration own{}, direct{};
    for (auto _ : state) {
        const auto start = Clock::now();
        {
            // The inner block destroys the source and the image before the clock is read, just as
            // the direct decoders release their buffers within their time.
            C_MemoryBitmapSource source(bytes);
            C_RawImage image;
            if (!image.LoadAnyFormat(source))
                state.SkipWithError("does not decode");
        }
        const auto middle = Clock::now();
        decodeDirectly(bytes);
        own += middle - start;
        direct += Clock::now() - middle;
    }
    // For example, 60 ms of own time against 50 ms of direct time gives 1.2.
    state.counters["value"] = std::chrono::duration<double>(own) / std::chrono::duration<double>(direct);
    state.SetLabel("ratio");
}

void png_vs_library(benchmark::State& state)
{
    // Static, because the benchmark function is called several times while the library looks for
    // the number of iterations.
    static const Bytes bytes = [] {
        Bytes target;
        MakePhotograph().WritePng(target);
        return target;
    }();
    Compare(state, bytes, DecodePngDirectly);
}

void jpeg_vs_library(benchmark::State& state)
{
    static const Bytes bytes = EncodeJpeg(MakePhotograph());
    Compare(state, bytes, DecodeJpegDirectly);
}

} // namespace

BENCHMARK(png_vs_library)->Unit(benchmark::kMillisecond)->MinTime(2);
BENCHMARK(jpeg_vs_library)->Unit(benchmark::kMillisecond)->MinTime(2);

} // namespace client
