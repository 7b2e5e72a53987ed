#include "platform/system/letters.h"

#include "platform/system/code_pages.h"
#include "platform/system/errors.h"

#include <algorithm>
#include <array>
#include <glib.h>

namespace platform {

namespace {

enum Kind : uint8_t { Letter = 1, Digit = 2, Upper = 4, Lower = 8, Space = 16, Punctuation = 32 };

// Filled once, so that each question is a single look-up.
struct Tables
{
    std::array<WCHAR, 0x10000> upper;
    std::array<WCHAR, 0x10000> lower;
    std::array<uint8_t, 0x10000> kind;

    Tables()
    {
        for (unsigned i = 0; i < 0x10000; ++i) {
            const auto mapped = [i](gunichar other) { return static_cast<WCHAR>(other < 0x10000 ? other : i); };
            upper[i] = mapped(g_unichar_toupper(i));
            lower[i] = mapped(g_unichar_tolower(i));
            kind[i] =
                static_cast<uint8_t>((g_unichar_isalpha(i) ? Letter : 0) | (g_unichar_isdigit(i) ? Digit : 0) |
                                     (g_unichar_isupper(i) ? Upper : 0) | (g_unichar_islower(i) ? Lower : 0) |
                                     (g_unichar_isspace(i) ? Space : 0) | (g_unichar_ispunct(i) ? Punctuation : 0));
        }
        // A vertical tab is white space to the C runtime.
        kind[0x0B] |= Space;
    }
};

const Tables& Get()
{
    static const Tables* tables = new Tables; // threads may outlive static objects
    return *tables;
}

bool Has(WCHAR character, int kinds)
{
    return (Get().kind[character] & kinds) != 0;
}

template <class Text> int Compare(Text first, Text second)
{
    const size_t common = std::min(first.size(), second.size());
    for (size_t i = 0; i < common; ++i) {
        if (first[i] == second[i])
            continue;
        const auto a = ToLower(first[i]), b = ToLower(second[i]);
        if (a != b)
            return static_cast<std::make_unsigned_t<decltype(ToLower(first[i]))>>(a) <
                           static_cast<std::make_unsigned_t<decltype(ToLower(first[i]))>>(b)
                       ? -1
                       : 1;
    }
    return first.size() < second.size() ? -1 : first.size() > second.size();
}

template <class Text> Text MapAll(Text text, typename Text::value_type (*map)(typename Text::value_type))
{
    std::ranges::transform(text, text.begin(), map);
    return text;
}

char NarrowCase(char byte, WCHAR (*map)(WCHAR))
{
    const WCHAR mapped = map(WideFromAnsi(byte));
    return HasAnsi(mapped) ? AnsiFromWide(mapped) : byte;
}

} // namespace

WCHAR ToUpper(WCHAR character)
{
    return Get().upper[character];
}

WCHAR ToLower(WCHAR character)
{
    return Get().lower[character];
}

bool IsLetter(WCHAR character)
{
    return Has(character, Letter);
}

bool IsDigit(WCHAR character)
{
    return Has(character, Digit);
}

bool IsLetterOrDigit(WCHAR character)
{
    return Has(character, Letter | Digit);
}

bool IsSpace(WCHAR character)
{
    return Has(character, Space);
}

bool IsPunctuation(WCHAR character)
{
    return Has(character, Punctuation);
}

char ToUpper(char byte)
{
    return NarrowCase(byte, ToUpper);
}

char ToLower(char byte)
{
    return NarrowCase(byte, ToLower);
}

std::u16string ToUpper(std::u16string text)
{
    return MapAll(std::move(text), ToUpper);
}

std::u16string ToLower(std::u16string text)
{
    return MapAll(std::move(text), ToLower);
}

std::string ToUpper(std::string text)
{
    return MapAll(std::move(text), ToUpper);
}

std::string ToLower(std::string text)
{
    return MapAll(std::move(text), ToLower);
}

int CompareNoCase(std::u16string_view first, std::u16string_view second)
{
    return Compare(first, second);
}

int CompareNoCase(std::string_view first, std::string_view second)
{
    return Compare(first, second);
}

int LCMapString(LCID, DWORD flags, const WCHAR* source, int sourceSize, WCHAR* target, int targetSize)
{
    if (!source || sourceSize == 0 || targetSize < 0)
        return Fail(ERROR_INVALID_PARAMETER);
    const int size = sourceSize > 0 ? sourceSize : static_cast<int>(std::u16string_view(source).size()) + 1;
    if (!target || targetSize == 0)
        return size;
    if (targetSize < size)
        return Fail(ERROR_INSUFFICIENT_BUFFER);
    const auto map = [flags](WCHAR character) {
        return flags & LCMAP_UPPERCASE ? ToUpper(character) : flags & LCMAP_LOWERCASE ? ToLower(character) : character;
    };
    std::transform(source, source + size, target, map);
    return size;
}

} // namespace platform
