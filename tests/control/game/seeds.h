// Runs games of one kind, each of which is defined by a number.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace game {

// Plays the games that the environment variable names, "17" or "1-10000", and otherwise the usual ones. `play` returns
// the fault, and prints the story when there is only one game.
void PlaySeeds(const char* variable, uint32_t usual,
               const std::function<std::string(uint32_t seed, bool isTold)>& play);

} // namespace game
