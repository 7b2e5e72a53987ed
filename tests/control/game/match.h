// Runs games in processes of their own, so that a crash of the client can be reported, and the game repeated with fewer
// steps.
#pragma once

#include "tests/control/game/kinds.h"

#include <cstdint>
#include <string>
#include <vector>

namespace game {

struct S_Match
{
    const S_Cast* cast = nullptr;
    uint32_t seed = 0;
    std::vector<size_t> steps; // the steps that were played
    std::string fault;         // empty when there was none
    std::string story;
};

// Without steps, all are played.
S_Match PlayApart(const S_Cast& cast, uint32_t seed, const std::vector<size_t>& steps = {}, bool quiet = false);
std::string PlayHere(const S_Cast& cast, uint32_t seed, const std::vector<size_t>& steps); // returns the fault
// Finds the shortest story with the same fault. Returns it, and how to run it.
std::string Shorten(S_Match match);

} // namespace game
