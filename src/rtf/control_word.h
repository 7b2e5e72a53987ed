// The smallest piece of RTF: a backslash with a word, or with a sign. All readers of RTF in the client use it.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace client {

struct S_RtfWord
{
    std::string_view name;   // signs such as \~ have a name of one character
    std::string_view digits; // the number as it is written; for \bin followed by its bytes
    std::optional<int32_t> number;

    bool IsSign() const { return !IsRtfLetter(name.empty() ? '\0' : name.front()); }
    static bool IsRtfLetter(char character)
    {
        const char small = static_cast<char>(character | 0x20);
        return small >= 'a' && small <= 'z';
    }
};

// Reads a word from behind its backslash. The blank that ends a word belongs to it, so `place` is then behind that.
S_RtfWord ReadRtfWord(std::string_view text, size_t& place);

// Reads an optional minus and digits. Numbers that are too large become the largest.
int32_t ReadRtfNumber(std::string_view text, size_t& place);

constexpr int HexDigitOf(char character) // -1: the character is no such digit
{
    if (character >= '0' && character <= '9')
        return character - '0';
    const char letter = static_cast<char>(character | 0x20);
    return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : -1;
}

} // namespace client
