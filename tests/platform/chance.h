// Random arguments for the functions of the platform. Compilers evaluate arguments in any order, so a call may only
// contain one random choice.
#pragma once

#include "tests/dice.h"

#include <initializer_list>

namespace platform {

class Chance : public ::Dice
{
public:
    using ::Dice::Dice;
    using ::Dice::Pick;
    template <class Value> Value Pick(std::initializer_list<Value> choices)
    {
        return choices.begin()[UpTo(choices.size())];
    }
    // Some of these flags, mostly few of them.
    uint32_t PickFlags(const auto& flags)
    {
        uint32_t sum = 0;
        for (int count = UpTo(5); count > 0; --count)
            sum |= static_cast<uint32_t>(Pick(flags));
        return sum;
    }
    uint64_t Word()
    {
        const uint64_t high = NextSeed();
        return high << 32 | NextSeed();
    }
    // Numbers of all sizes, with those at the limits of 8, 16, 32 and 64 bits.
    int64_t Number()
    {
        const int bits = Pick({8, 16, 32, 64});
        const uint64_t limit = uint64_t{1} << (bits - 1);
        const int kind = UpTo(4);
        if (kind == 0)
            return Between(-5, 15);
        if (kind == 1)
            return static_cast<int64_t>(limit + static_cast<uint64_t>(Between(-1, 1)));
        if (kind == 2)
            return static_cast<int64_t>(0 - limit + static_cast<uint64_t>(Between(-1, 1)));
        return static_cast<int64_t>(Word()) >> (64 - bits);
    }
};

} // namespace platform
