// A user works at random on forms that the server changes at random, with many kinds of elements. Each game ends by
// comparing the form with a new one in the same state; PICTURES names a folder for both pictures.
//
//     GAMES=100-5000         plays all of these, and other such choices (seeds.h)
//
// The same number is another game for each cast, so choose a test, too.

#include "tests/control/game/game.h"
#include "tests/control/game/seeds.h"

#include <gtest/gtest.h>

namespace game {

namespace game_test {

void PlayWith(const S_Cast& cast)
{
    PlaySeeds("GAMES", "1-3", 60, [&cast](uint32_t seed, const Steps& steps, const Teller& tell) {
        return Game(cast, seed, tell).Play(steps);
    });
}

TEST(Game, TheShownSentAndTypedValuesAgree)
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
