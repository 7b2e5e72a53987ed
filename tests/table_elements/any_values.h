// Random values for tables and their columns, mostly those that a server sends, and some at their limits.
#pragma once

#include "sample/server.h"
#include "tests/dice.h"

#include <cmath>

namespace sample {

inline int32_t One(Dice& dice, std::initializer_list<int32_t> values)
{
    return dice.Pick(values);
}

// Each of the bits is set once in so many times.
inline uint32_t Some(Dice& dice, std::initializer_list<uint32_t> bits, int oneIn)
{
    // Throws once for each entry, set or not. An entry with several bits, such as 0x801, is set or
    // left out as a whole.
    uint32_t all = 0;
    for (const uint32_t bit : bits)
        all |= dice.OneIn(oneIn) ? bit : 0;
    return all;
}

inline constexpr int32_t kPieces = 1, kDay = 2, kEuro = 3, kTwoDigits = 4, kSecret = 5, kMoment = 6; // formats

inline int32_t AnyColour(Dice& dice)
{
    constexpr int32_t kOfSystem = static_cast<int32_t>(0xFD00000D);
    return One(dice, {kNone, kNone, kColourNotGiven, kOfSystem, 0xC0E0FF, 0xFFE0C0, 0x2040C0, 0x008000, 0x808080});
}

inline std::string AnyText(Dice& dice)
{
    // The bytes C3 A4 are one letter in UTF-8. The escape ends before the r, which is no hex
    // digit; a letter from a to f there would be taken into it.
    static const char* const kTexts[] = {"",
                                         "Tea",
                                         "tea",
                                         "Coffee",
                                         "Milk",
                                         "17",
                                         "-3",
                                         "5",
                                         "W\xC3\xA4rme & Licht",
                                         "two\nlines",
                                         "A text that is longer than its cell"};
    return dice.Pick(kTexts);
}

inline double AnyNumber(Dice& dice)
{
    // NaN is equal to nothing, not even to itself, while 1 stands twice, so that equal values can
    // meet.
    static const double kNumbers[] = {0, 1, 1, 2, -1, 2.5, 1234.567, std::nan(""), 1e9};
    return dice.Pick(kNumbers);
}

inline double AnyDate(Dice& dice)
{
    // Ends at 28, so that the day exists in each month. 13 gives 13 February 2025, and 0 the zero
    // date.
    const int32_t day = dice.UpTo(29);
    return PackDate(day == 0 ? client::C_DateTime::Zero()
                             : client::C_DateTime(client::C_Date::FromYmd(2024 + day % 2, 1 + day % 12, day)));
}

template <class Make> auto ListOf(int32_t count, Make make)
{
    std::vector<decltype(make())> list;
    for (int32_t i = 0; i < count; ++i)
        list.push_back(make());
    return list;
}

inline void WriteShorts(C_Buffer& buffer, const std::vector<int16_t>& numbers)
{
    WriteAll(buffer, numbers.size(), [&](size_t i) { buffer.WriteInt16(numbers[i]); });
}

inline void WriteBytes(C_Buffer& buffer, const std::vector<int8_t>& numbers)
{
    WriteAll(buffer, numbers.size(), [&](size_t i) { buffer.WriteInt8(numbers[i]); });
}

// Commands for an element itself: orders with numbers, and switches.
inline S_Change Command(Dice& dice, std::initializer_list<std::pair<int32_t, std::vector<int32_t>>> orders,
                        std::initializer_list<int32_t> switches)
{
    constexpr uint32_t kGroup = 0x8000;
    constexpr int32_t kIsOrder = 0x20000000, kIsOn = 0x40000000, kHeader = 8;
    // Counts the orders first and then the switches: with 7 orders, 9 is the third switch. At
    // least one of the lists must have an entry.
    const int32_t which = dice.UpTo(orders.size() + switches.size());
    std::vector<int32_t> words;
    if (static_cast<size_t>(which) < orders.size()) {
        const auto& [code, arguments] = orders.begin()[which];
        // Counts the bytes after the first length: the second length, the 0 and the arguments. Two
        // arguments give 8 + 2 * 4 = 16.
        const int32_t length = kHeader + static_cast<int32_t>(arguments.size()) * 4;
        words = {code | kIsOrder, length, length, 0};
        words.insert(words.end(), arguments.begin(), arguments.end());
    } else {
        words = {switches.begin()[static_cast<size_t>(which) - orders.size()] | (dice.OneIn(2) ? kIsOn : 0)};
    }
    words.push_back(-1);
    // The words are finished and copied here, so writing them throws no dice and can be repeated.
    return {kGroup, [words](C_Buffer& buffer) {
                for (const int32_t word : words)
                    buffer.WriteInt32(word);
            }};
}

} // namespace sample
