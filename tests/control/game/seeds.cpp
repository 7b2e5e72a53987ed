#include "tests/control/game/seeds.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>
#include <sstream>

namespace game {

void PlaySeeds(const char* variable, uint32_t usual, const std::function<std::string(uint32_t seed, bool isTold)>& play)
{
    const char* const wanted = std::getenv(variable);
    std::istringstream text(wanted ? wanted : "1-" + std::to_string(usual));
    uint32_t first = 1, last = 0;
    char separator = 0;
    text >> first >> separator >> last;
    const bool isOne = separator != '-';
    int faulty = 0;
    for (uint32_t seed = first; seed <= (isOne ? first : last); ++seed) {
        if (const std::string fault = play(seed, isOne); !fault.empty()) {
            std::cout << variable << '=' << seed << ": " << fault << std::endl;
            ++faulty;
        }
    }
    EXPECT_EQ(faulty, 0) << "games";
}

} // namespace game
