// Chooses the decoder by the first bytes of the file.
#include "graphics/decoders/raw_image.h"

#include <string_view>

namespace client {

namespace {

struct Format
{
    std::string_view signature;
    bool (*read)(C_RawImage& image, C_BitmapSource& source);
};

using namespace std::string_view_literals;

// The length of a signature is part of the agreement with its reader, because the source is left
// just behind it: ReadPcx takes the place one byte back as the start of the file, and ReadPng
// reports four bytes as read.
constexpr Format kFormats[] = {
    {"\x0A"sv, [](C_RawImage& image, C_BitmapSource& source) { return image.ReadPcx(source); }},
    {"BM"sv, [](C_RawImage& image, C_BitmapSource& source) { return image.ReadBmp(source); }},
    {"GIF"sv, [](C_RawImage& image, C_BitmapSource& source) { return image.ReadGif(source); }},
    {"II"sv, [](C_RawImage& image, C_BitmapSource& source) { return image.ReadTiff(source, false); }},
    {"MM"sv, [](C_RawImage& image, C_BitmapSource& source) { return image.ReadTiff(source, true); }},
    {"\x89PNG"sv, [](C_RawImage& image, C_BitmapSource& source) { return image.ReadPng(source); }},
    {"\xFF\xD8"sv, [](C_RawImage& image, C_BitmapSource& source) { return image.ReadJpeg(source); }},
};

} // namespace

bool C_RawImage::LoadAnyFormat(C_BitmapSource& source)
{
    *this = C_RawImage();
    // Four bytes are enough for the longest signature. A shorter file gives a shorter view, which
    // can't match a signature longer than itself.
    char start[4];
    const size_t begin = source.Tell();
    const std::string_view first(start, source.ReadUpTo(start, sizeof start));
    // The first match decides: if its reader fails, no other format is tried.
    for (const Format& format : kFormats)
        if (first.starts_with(format.signature))
            return source.Seek(begin + format.signature.size()) && format.read(*this, source);
    return false;
}

} // namespace client
