// Random places and colours for tests whose outcomes are recorded.
#pragma once

#include "tests/dice.h"

#include "platform/system/types.h"

#include <array>

namespace platform {

class DrawingDice : public Dice
{
public:
    using Dice::Dice;

    // Several numbers at once. Compilers call functions among the arguments of another function in any order, so
    // at most one argument may throw the dice itself.
    template <size_t Count> std::array<int, Count> Numbers(int first, int last)
    {
        std::array<int, Count> numbers;
        for (int& number : numbers)
            number = Between(first, last);
        return numbers;
    }
    POINT Point(int first, int last)
    {
        const auto [x, y] = Numbers<2>(first, last);
        return {x, y};
    }
    COLORREF Colour()
    {
        constexpr COLORREF kPlain[] = {0, 0xFFFFFF, 0xFF, 0xFF00, 0xFF0000, 0x808080};
        return OneIn(2) ? Pick(kPlain) : NextSeed() & 0xFFFFFF;
    }
};

} // namespace platform
