/*
 * Maps Windows-1252 bytes and UTF-16 units to upper or lower case, and compares, searches and
 * copies texts. The byte maps are worked out at compile time into tables of 256 entries. The
 * public functions hand a character map for each side to a few shared templates, which bring both
 * sides to UTF-16 values before they subtract them. UTF-16 units below U+0100 follow fixed ranges
 * here, and the rest go to the platform's functions.
 */
#include "base/text/character_maps.h"

#include "platform/system/text.h"

#include <array>
#include <cstring>

namespace client {

namespace {

// In the two main ranges a capital lies 0x20 below its small letter: 0xE4 becomes 0xC4. 0xF7 is
// the division sign and has no case. The switch holds the letters whose capital lies elsewhere in
// Windows-1252.
constexpr uint8_t UpperByte(uint8_t byte)
{
    if ((byte >= 'a' && byte <= 'z') || (byte >= 0xE0 && byte <= 0xFE && byte != 0xF7))
        return static_cast<uint8_t>(byte - 0x20);
    switch (byte) {
    case 0x9A: return 0x8A;
    case 0x9C: return 0x8C;
    case 0x9E: return 0x8E;
    case 0xFF: return 0x9F;
    default: return byte;
    }
}

// The inverse of UpperByte, pair by pair. 0xD7, the multiplication sign, is left out for the same
// reason as 0xF7 there.
constexpr uint8_t LowerByte(uint8_t byte)
{
    if ((byte >= 'A' && byte <= 'Z') || (byte >= 0xC0 && byte <= 0xDE && byte != 0xD7))
        return static_cast<uint8_t>(byte + 0x20);
    switch (byte) {
    case 0x8A: return 0x9A;
    case 0x8C: return 0x9C;
    case 0x8E: return 0x9E;
    case 0x9F: return 0xFF;
    default: return byte;
    }
}

template <class Value, class Map> constexpr std::array<Value, 256> Table(Map map)
{
    std::array<Value, 256> table{};
    // The counter is an int because a uint8_t would wrap from 255 to 0 and the loop would never
    // end.
    for (int byte = 0; byte < 256; ++byte)
        table[static_cast<size_t>(byte)] = map(static_cast<uint8_t>(byte));
    return table;
}

constexpr auto kToUpper = Table<uint8_t>(UpperByte);
constexpr auto kToLower = Table<uint8_t>(LowerByte);
// Takes the capital within Windows-1252 first and converts it then: 0x9A becomes 0x8A, which is
// U+0160.
constexpr auto kToUpperUnicode =
    Table<char16_t>([](uint8_t byte) { return WideFromAnsi(static_cast<char>(UpperByte(byte))); });

constexpr char16_t Plain(char16_t character)
{
    return character;
}

template <class First, class Second, class MapFirst, class MapSecond>
int32_t Compare(const First* first, const Second* second, MapFirst mapFirst, MapSecond mapSecond)
{
    // Null texts are pointed at these terminators, so the loop needs no null checks.
    static constexpr First kEmptyFirst[1] = {0};
    static constexpr Second kEmptySecond[1] = {0};
    first = first ? first : kEmptyFirst;
    second = second ? second : kEmptySecond;
    for (; *first && *second; ++first, ++second) {
        // Widened to int32_t, the difference keeps its sign: 'a' against 'c' gives -2.
        const int32_t difference = int32_t{mapFirst(*first)} - int32_t{mapSecond(*second)};
        if (difference)
            return difference;
    }
    // The loop ended without a difference, so at least one text is at its end here.
    if (*first)
        return 1;
    return *second ? -1 : 0;
}

// Stops at the end of the first text. The next character of the second one then decides.
template <class Char, class Map> int32_t CompareStart(const Char* first, const Char* second, int32_t n, Map map)
{
    // Both pointers must be valid when n is above 0. If the first text ends early, its 0 is
    // subtracted like a character: "ab" against "abc" with n = 5 gives -99, the negated 'c', and
    // not -1 as in Compare. If both end together the result is 0.
    for (; n > 0; --n, ++first, ++second) {
        const int32_t difference = int32_t{map(*first)} - int32_t{map(*second)};
        if (difference || !*first)
            return difference;
    }
    return 0;
}

constexpr auto kNarrowToUnicode = [](char byte) { return WideFromAnsi(byte); };

char16_t NarrowToUpper(char byte)
{
    // Where char is signed, bytes from 0x80 on are negative, and without the cast they would index
    // before the table.
    return kToUpperUnicode[static_cast<uint8_t>(byte)];
}

template <class Char, class Map>
const Char* FindNoCase(std::basic_string_view<Char> text, std::basic_string_view<Char> pattern, Map map)
{
    if (pattern.size() > text.size())
        return nullptr;
    for (size_t start = 0; start + pattern.size() <= text.size(); ++start) {
        // Compares from the last character of the pattern backwards. Reaching 0 means that all of
        // them matched, which an empty pattern does at once.
        size_t at = pattern.size();
        while (at > 0 && map(pattern[at - 1]) == map(text[start + at - 1]))
            --at;
        if (at == 0)
            return text.data() + start;
    }
    return nullptr;
}

template <class Char> Char* Duplicate(const Char* text)
{
    if (!text)
        return nullptr;
    // The size includes the terminator, which is copied along with the text.
    const size_t size = std::char_traits<Char>::length(text) + 1;
    auto* copy = new Char[size];
    std::memcpy(copy, text, size * sizeof(Char));
    return copy;
}

} // namespace

uint8_t ToUpperA(uint8_t byte)
{
    return kToUpper[byte];
}

uint8_t ToLowerA(uint8_t byte)
{
    return kToLower[byte];
}

char16_t ToUpperW(char16_t character)
{
    if (character < 0x100) {
        // Below U+0100 only these letters and U+00FF have capitals here. The others stay, such as the micro sign, for
        // which Unicode has one.
        if ((character >= 'a' && character <= 'z') || (character >= 0xE0 && character <= 0xFE && character != 0xF7))
            return static_cast<char16_t>(character - 0x20);
        return character == 0xFF ? u'\x178' : character;
    }
    return ToUpper(character);
}

char16_t ToUpperChar(char16_t character)
{
    // An unchanged result means that ToUpperW found no capital, so the platform gets a second try.
    const char16_t upper = ToUpperW(character);
    return upper == character ? ToUpper(character) : upper;
}

char16_t ToLowerW(char16_t character)
{
    if (character < 0x100) {
        if ((character >= 'A' && character <= 'Z') || (character >= 0xC0 && character <= 0xDE && character != 0xD7))
            return static_cast<char16_t>(character + 0x20);
        return character;
    }
    return ToLower(character);
}

int32_t CompareA(const char* first, const char* second)
{
    return Compare(first, second, kNarrowToUnicode, kNarrowToUnicode);
}

int32_t CompareAW(const char* first, const char16_t* second)
{
    // The byte 0x80 is the euro sign and maps to U+20AC, so it equals that unit in the second
    // text. Raw bytes would neither match nor sort this way.
    return Compare(first, second, kNarrowToUnicode, Plain);
}

int32_t CompareW(const char16_t* first, const char16_t* second)
{
    // This orders by UTF-16 units, so surrogates sort before U+E000 to U+FFFF.
    return Compare(first, second, Plain, Plain);
}

int32_t CompareNoCaseA(const char* first, const char* second)
{
    return Compare(first, second, NarrowToUpper, NarrowToUpper);
}

int32_t CompareNoCaseAW(const char* first, const char16_t* second)
{
    return Compare(first, second, NarrowToUpper, ToUpperW);
}

int32_t CompareNoCaseWA(const char16_t* first, const char* second)
{
    return Compare(first, second, ToUpperW, NarrowToUpper);
}

int32_t CompareNoCaseW(const char16_t* first, const char16_t* second)
{
    return Compare(first, second, ToUpperW, ToUpperW);
}

int32_t CompareNA(const char* first, const char* second, int32_t n)
{
    return CompareStart(first, second, n, kNarrowToUnicode);
}

int32_t CompareNoCaseNA(const char* first, const char* second, int32_t n)
{
    return CompareStart(first, second, n, NarrowToUpper);
}

int32_t CompareNoCaseNW(const char16_t* first, const char16_t* second, int32_t n)
{
    return CompareStart(first, second, n, ToUpperW);
}

const char* FindNoCaseA(std::string_view text, std::string_view pattern)
{
    // Only equality counts in a search, so bytes are compared as Windows-1252 capitals without a
    // detour through UTF-16. The result points into the caller's text and lives no longer than it.
    return FindNoCase(text, pattern, [](char byte) { return kToUpper[static_cast<uint8_t>(byte)]; });
}

const char16_t* FindNoCaseW(std::u16string_view text, std::u16string_view pattern)
{
    return FindNoCase(text, pattern, ToUpperW);
}

char* StrDupA(const char* text)
{
    return Duplicate(text);
}

char16_t* StrDupW(const char16_t* text)
{
    return Duplicate(text);
}

} // namespace client
