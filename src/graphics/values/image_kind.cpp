/*
 * Compares the start of the data with a table of signatures, then tries the formats that need a
 * look at later bytes. Nothing is decoded, so a known kind doesn't prove that the picture is
 * complete.
 */
#include "graphics/values/image_kind.h"

#include <algorithm>
#include <string_view>

namespace client {

namespace {

using namespace std::string_view_literals;

constexpr struct
{
    std::string_view start;
    ImageDataKind kind;
} kStarts[] = {
    {"BM"sv, kImageBmp},      {"GIF"sv, kImageGif},       {"II"sv, kImageTiff},
    {"MM"sv, kImageTiff},     {"\xFF\xD8"sv, kImageJpeg}, {"\x0A"sv, kImagePcx},
    {"\x89PNG"sv, kImagePng}, {"<svg"sv, kImageSvg},      {"\xFF\xD7Quarn"sv, kImageCacheReference},
};

constexpr std::string_view kVideoBrands[] = {"M4V "sv, "mp42"sv, "MSNV"sv, "isom"sv, "qt  "sv};

} // namespace

ImageDataKind DetectImageDataKind(const void* data, size_t length)
{
    const std::string_view bytes(static_cast<const char*>(data), length);
    if (length <= 3)
        return kImageUnknown;
    for (const auto& known : kStarts)
        if (bytes.starts_with(known.start))
            return known.kind;
    // The sv suffix keeps the zero bytes in the prefix, which a plain C string would lose.
    if (bytes.starts_with("\x01\0\0\0"sv) && length >= 44 && bytes.substr(40, 4) == " EMF"sv)
        return kImageEmf;
    if (bytes.starts_with("<?xml "sv) && bytes.find("<svg"sv) != bytes.npos)
        return kImageSvg;
    // Twelve bytes are needed for the brand at offset 8. A container with a brand outside the list
    // stays unknown.
    if (length >= 12 && bytes.substr(4, 4) == "ftyp"sv && std::ranges::count(kVideoBrands, bytes.substr(8, 4)) > 0)
        return kImageVideo;
    return kImageUnknown;
}

} // namespace client
