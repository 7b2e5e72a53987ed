// Dice for tests that choose among lists and words.
#pragma once

#include "tests/dice.h"

#include <algorithm>
#include <initializer_list>
#include <string>
#include <string_view>

class Chance : public Dice
{
public:
    using Dice::Dice;

    const auto& One(const auto& choices) { return Pick(choices); }
    template <class Value> Value One(std::initializer_list<Value> choices) { return Pick(choices); }
    // One of the words between "|", of which any may be empty.
    std::string Word(std::string_view words)
    {
        for (auto left = UpTo(std::ranges::count(words, '|') + 1); left > 0; --left)
            words.remove_prefix(words.find('|') + 1);
        return std::string(words.substr(0, words.find('|')));
    }
};
