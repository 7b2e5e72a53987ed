// An author who works on a document at random, and uses all that the editor can do.
#pragma once

#include "tests/dice.h"

#include "rich_text/engine.h"

#include <string>

namespace client {

class RandomAuthor
{
public:
    RandomAuthor(C_RichTextEngine& engine, uint32_t seed)
        : mEngine(engine)
        , mDice(seed)
    {
    }
    // Returns what he did, with what came of it.
    std::string Act();

private:
    C_RichTextEngine& mEngine;
    Dice mDice;
};

} // namespace client
