// Random games. GAMES in the environment chooses other games than the usual few:
//     GAMES=100-5000         runs all of these
//     GAMES=17               runs one, and prints its story
//     GAMES=17:3,8,21        runs only these steps of it, in this process, for debuggers
// Each game ends by comparing the form with a new one in the same state; PICTURES names a folder for both pictures. The
// same seed gives another game for each cast, so choose a test, too. After a fault, the game is repeated with fewer
// steps, until each remaining step is needed.

#include "tests/control/game/game.h"
#include "tests/control/game/match.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>
#include <sstream>

namespace game {

namespace game_test {

constexpr uint32_t kUsualGames = 3;

void PlayWith(const S_Cast& cast)
{
    const char* const wanted = std::getenv("GAMES");
    std::istringstream text(wanted ? wanted : "");
    uint32_t first = 1, last = kUsualGames;
    char separator = 0;
    if (text >> first)
        last = first;
    text >> separator;
    if (separator == '-')
        text >> last;
    if (wanted && separator != '-') {
        std::vector<size_t> chosen;
        for (size_t step; separator && text >> step; text >> separator)
            chosen.push_back(step);
        EXPECT_EQ(PlayHere(cast, first, chosen), "");
        return;
    }
    // Reported at the end, since a failure here would be inherited by the processes of the next games.
    std::vector<uint32_t> faulty;
    for (uint32_t seed = first; seed <= last; ++seed) {
        if (const S_Match match = PlayApart(cast, seed); !match.fault.empty()) {
            std::cout << Shorten(match) << std::endl;
            faulty.push_back(seed);
        }
    }
    EXPECT_TRUE(faulty.empty()) << faulty.size() << " games of " << last - first + 1;
}

TEST(Game, WhatIsShownKnownAndTypedAgrees)
{
    PlayWith(kUsualCast);
}

TEST(GameWith, Windows)
{
    PlayWith(kWindows);
}

TEST(GameWith, Trees)
{
    PlayWith(kTrees);
}

TEST(GameWith, TableTrees)
{
    PlayWith(kTableTrees);
}

TEST(GameWith, Boxes)
{
    PlayWith(kBoxes);
}

TEST(GameWith, Bars)
{
    PlayWith(kBars);
}

TEST(GameWith, Cells)
{
    PlayWith(kCells);
}

TEST(GameWith, Databases)
{
    PlayWith(kDatabases);
}

TEST(GameWith, Editors)
{
    PlayWith(kEditors);
}

TEST(GameWith, Tools)
{
    PlayWith(kTools);
}

TEST(GameWith, Documents)
{
    PlayWith(kDocuments);
}

TEST(GameWith, Embedded)
{
    PlayWith(kEmbedded);
}

TEST(GameWith, Pages)
{
    PlayWith(kPages);
}

TEST(GameWith, Processes)
{
    PlayWith(kProcessPanels);
}

TEST(GameWith, Containers)
{
    PlayWith(kContainers);
}

TEST(GameWith, Views)
{
    PlayWith(kViews);
}

TEST(GameWith, Graphs)
{
    PlayWith(kGraphs);
}

TEST(GameWith, Labels)
{
    PlayWith(kLabels);
}

} // namespace game_test

} // namespace game
