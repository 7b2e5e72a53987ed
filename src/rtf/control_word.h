// The smallest piece of RTF: a backslash with a word, or with a sign. Whoever reads RTF begins here.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace client {

struct S_RtfWord
{
    std::string_view name;   // one character for signs such as \~
    std::string_view digits; // of its number, as they stand there; for \bin with its bytes
    std::optional<int32_t> number;

    bool IsSign() const { return !IsRtfLetter(name.empty() ? '\0' : name.front()); }
    static bool IsRtfLetter(char character)
    {
        const char small = static_cast<char>(character | 0x20);
        return small >= 'a' && small <= 'z';
    }
};

// Begins behind the backslash. The blank that ends a word belongs to it, so `place` is then at what comes after.
S_RtfWord ReadRtfWord(std::string_view text, size_t& place);

// An optional minus and digits. Numbers that are too large become the largest.
int32_t ReadRtfNumber(std::string_view text, size_t& place);

constexpr int HexDigitOf(char character) // -1 for others
{
    if (character >= '0' && character <= '9')
        return character - '0';
    const char letter = static_cast<char>(character | 0x20);
    return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : -1;
}

} // namespace client
