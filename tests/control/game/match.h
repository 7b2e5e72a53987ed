// Games in processes of their own, so that one that ends the client can be told, too, and tried again with fewer steps.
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
    std::vector<size_t> steps; // that were played
    std::string fault;         // nothing when all went well
    std::string story;
};

// Without steps: all.
S_Match PlayApart(const S_Cast& cast, uint32_t seed, const std::vector<size_t>& steps = {}, bool quiet = false);
std::string PlayHere(const S_Cast& cast, uint32_t seed, const std::vector<size_t>& steps); // the fault
// The shortest story that ends with the same fault, and how to play it.
std::string Shorten(S_Match match);

} // namespace game
