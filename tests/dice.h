// The random choices of a test. The same seed gives the same ones on all systems.
#pragma once

#include <cstdint>
#include <iterator>
#include <random>

class Dice
{
public:
    explicit Dice(uint32_t seed)
        : mRandom(seed)
    {
    }
    int UpTo(auto limit) { return static_cast<int>(mRandom() % static_cast<uint32_t>(limit)); }
    int Between(int first, int last) { return first + UpTo(last - first + 1); }
    bool Chance(int percent) { return UpTo(100) < percent; }
    bool OneIn(int count) { return UpTo(count) == 0; }
    const auto& Pick(const auto& choices) { return *(std::begin(choices) + UpTo(std::size(choices))); }
    uint32_t NextSeed() { return static_cast<uint32_t>(mRandom()); }

private:
    std::mt19937 mRandom;
};

inline constexpr int kTiny = 34;

// While one of these lives, random sizes are of 0 to 33 pixels in each eighth test: nothing has the room that it needs.
class TinySizes
{
public:
    explicit TinySizes(uint32_t seed) { sAreOn = seed % 8 == 0; }
    ~TinySizes() { sAreOn = false; }
    TinySizes(const TinySizes&) = delete;
    TinySizes& operator=(const TinySizes&) = delete;
    static bool AreOn() { return sAreOn; }

private:
    static inline bool sAreOn = false;
};

inline int Pixels(int usual)
{
    return TinySizes::AreOn() ? usual % kTiny : usual;
}

// The same for sizes of which some stay as they are, such as a table with columns of a few pixels.
inline int Pixels(int usual, Dice& dice)
{
    return TinySizes::AreOn() && dice.OneIn(2) ? Pixels(dice.UpTo(100)) : usual;
}
