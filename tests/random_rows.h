// Gives many random inputs to each function of a table, and compares all that comes out with an earlier run
// (tests/outcomes.h):
//
//     const S_RandomRow kRows[] = {
//         {"ParseInt", [](Dice& dice) { return Shown(ParseInt(Mix(dice, {" ", "-", "+", "0", "7", "2147483647"}))); }},
//     };
//     ExpectRows("base/outcomes.txt", kRows);
#pragma once

#include "tests/dice.h"
#include "tests/outcomes.h"

#include <concepts>
#include <cstdint>
#include <cstdio>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

struct S_RandomRow
{
    const char* name;
    std::string (*run)(Dice& dice); // makes the inputs, and returns what comes of them
};

inline void ExpectRows(const std::string& file, std::span<const S_RandomRow> rows, int count = 200)
{
    for (const S_RandomRow& row : rows) {
        Dice dice(1);
        std::string outcome;
        for (int i = 0; i < count; ++i)
            outcome += row.run(dice) + '\n';
        ExpectOutcome(file, row.name, outcome);
    }
}

// A text of up to `most` pieces, any of which may come several times.
template <class Char>
std::basic_string<Char> MixAny(Dice& dice, std::span<const std::basic_string_view<Char>> pieces, int most)
{
    std::basic_string<Char> text;
    for (int count = dice.UpTo(most + 1); count > 0; --count)
        text += dice.Pick(pieces);
    return text;
}
inline std::string Mix(Dice& dice, std::initializer_list<std::string_view> pieces, int most = 8)
{
    return MixAny<char>(dice, pieces, most);
}
inline std::u16string Mix(Dice& dice, std::initializer_list<std::u16string_view> pieces, int most = 8)
{
    return MixAny<char16_t>(dice, pieces, most);
}

// These write values so that outcomes can be read and compared by eye. Characters that are no ASCII become numbers.
template <class Char> std::string ShownText(std::basic_string_view<Char> text)
{
    std::string shown = "\"";
    for (const Char character : text) {
        const auto code = static_cast<unsigned>(static_cast<std::make_unsigned_t<Char>>(character));
        char number[12];
        std::snprintf(number, sizeof number, "{%X}", code);
        shown += code >= 0x20 && code < 0x7F ? std::string(1, static_cast<char>(code)) : number;
    }
    return shown + '"';
}
inline std::string Shown(std::string_view text)
{
    return ShownText(text);
}
inline std::string Shown(const char* text)
{
    return Shown(std::string_view(text));
}
inline std::string Shown(std::u16string_view text)
{
    return ShownText(text);
}
inline std::string Shown(double value)
{
    char text[40];
    std::snprintf(text, sizeof text, "%.12g", value);
    return value == value ? text : "none";
}
inline std::string Shown(std::integral auto value)
{
    return std::to_string(value);
}
template <class... Values> std::string ShownAll(const Values&... values)
{
    std::string line;
    ((line += (line.empty() ? "" : " | ") + Shown(values)), ...);
    return line;
}
