// Games of one kind, each from a number.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace game {

// The games that the variable of the environment names, "17" or "1-10000", else the usual ones. `play` answers what is
// wrong, and tells its story when it is alone.
void PlaySeeds(const char* variable, uint32_t usual,
               const std::function<std::string(uint32_t seed, bool isTold)>& play);

} // namespace game
