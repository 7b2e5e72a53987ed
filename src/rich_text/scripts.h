// Word processors keep a font and a size for each of three kinds of letters.
#pragma once

#include "base/client.h"

#include <string_view>

namespace client {

enum LetterKinds : uint8_t {
    kPlainLetters = 0,
    kAsianLetters = 1,  // Chinese, Japanese, Korean
    kJoinedLetters = 2, // Hebrew, Arabic, Thai, and the scripts of India
};

// Blanks, digits and signs are of no kind of their own: they look like the letters before them.
constexpr LetterKinds KindOfLetter(char16_t character)
{
    if (character < 0x590)
        return kPlainLetters;
    if (character < 0x1100 || (character >= 0x1780 && character < 0x1800) ||
        (character >= 0xFB1D && character < 0xFE00) || (character >= 0xFE70 && character < 0xFEFF))
        return kJoinedLetters;
    const bool isAsian = character < 0x1200 || (character >= 0x2E80 && character < 0xD800) ||
                         (character >= 0xF900 && character < 0xFB00) || (character >= 0xFF00 && character < 0xFFF0);
    return isAsian ? kAsianLetters : kPlainLetters;
}

constexpr bool HasKindOfItsOwn(char16_t character)
{
    return character >= 0x590 ? KindOfLetter(character) != kPlainLetters
                              : (character | 0x20) >= u'a' && ((character | 0x20) <= u'z' || character >= 0xC0);
}

// Returns all kinds in a text, as bits.
constexpr uint8_t KindsOfLetters(std::u16string_view text)
{
    uint8_t kinds = kPlainLetters;
    for (const char16_t character : text) {
        if (character >= 0x590)
            kinds |= KindOfLetter(character);
    }
    return kinds;
}

} // namespace client
