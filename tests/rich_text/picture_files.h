// Small pictures as files, one of each kind that users insert and pages show.
#pragma once

#include "tests/random_rtf_words.h"

#include <cstdlib>

inline std::string BytesOfDigits(std::string_view digits)
{
    std::string bytes;
    for (size_t place = 0; place + 1 < digits.size(); place += 2)
        bytes += static_cast<char>(std::strtol(std::string(digits.substr(place, 2)).c_str(), nullptr, 16));
    return bytes;
}

// The kinds are PNG, a bitmap, a drawing of the old kind and one of the newer kind. Any other number is a damaged file.
inline std::string MakePictureFile(size_t kind)
{
    static constexpr const char* kHeads[] = {
        "",
        "424d3e0000000000000036000000",                 // the head of a bitmap's file
        "d7cdc69a00000000000064005000600000000000ad51", // says how large the drawing is
        "",
    };
    if (kind >= std::size(kHeads))
        return "no picture";
    const std::string_view picture = RtfWords::kPictures[kind];
    return BytesOfDigits(kHeads[kind]) + BytesOfDigits(picture.substr(picture.find(' ') + 1));
}
