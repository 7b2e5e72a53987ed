// By what a value is known among many.
#pragma once

#include "platform/system/letters.h"

#include <array>
#include <string_view>

namespace client {

struct S_ValueKey
{
    size_t whole = 0;   // equal values have equal keys, and 0 stands for an empty one
    size_t letters = 0; // the same for its letters alone, in any case; so a number has none

    bool operator==(const S_ValueKey&) const = default;
    std::array<size_t, 2> GetBoth() const { return {whole, letters}; }
    void Add(char16_t character)
    {
        constexpr size_t kFactor = 1'000'003, kLetterFactor = 1'000'033; // so that a word differs from its letters
        whole = (whole + character) * kFactor;
        if (platform::IsLetter(character))
            letters = (letters + platform::ToLower(character)) * kLetterFactor;
    }
};

inline S_ValueKey GetTextKey(std::u16string_view text)
{
    S_ValueKey key;
    for (const char16_t character : text)
        key.Add(character);
    return key;
}

} // namespace client
