// Plays random games. A number defines a game, and each of its steps has a number of its own, so that a step can be
// left out without changing the others. Games are played in other processes, so that a crash of the client can be
// reported: many in one, and one that went wrong again in a process of its own. If it goes wrong there, too, it is
// repeated with fewer steps, until each remaining step is needed.
//
//     GAMES=100-5000         plays all of these
//     GAMES=17               plays one in this process, for debuggers, and prints its story
//     GAMES=17:3,8,21        plays only these steps of it
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace game {

using Teller = std::function<void(const std::string& line)>; // takes the next line of the story
using Steps = std::vector<uint32_t>;                         // the number of each step

// `variable` names the games, and `usual` those that are played without it. `play` returns the fault, or an empty text.
void PlaySeeds(const char* variable, const char* usual, size_t steps,
               const std::function<std::string(uint32_t seed, const Steps& steps, const Teller& tell)>& play);

template <class Game> void PlaySeeds(const char* variable, const char* usual, size_t steps)
{
    PlaySeeds(variable, usual, steps,
              [](uint32_t seed, const Steps& chosen, const Teller& tell) { return Game(seed, tell).Play(chosen); });
}

} // namespace game
