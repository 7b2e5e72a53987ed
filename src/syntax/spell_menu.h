// The menu of the right mouse button for a misspelt word: better words, the user's own dictionary, other languages.
#pragma once

#include "platform/framework/wnd.h"

#include "base/client.h"

#include <string>
#include <utility>
#include <vector>

namespace client {

struct S_SpellAnswer
{
    enum Choice { Nothing, Replace, CheckAgain, SwitchOff } choice = Nothing;
    std::u16string word; // the word that replaces the misspelt one
};

// Asks the user what to do with a misspelt word. New words and other languages are handled here, the rest by the
// caller. The owner must pass on the messages of menus.
S_SpellAnswer AskForSpelling(CWnd& owner, POINT point, const std::u16string& word, bool mayReplace);

// Returns begin and end of each misspelt word. Apostrophes within words belong to them.
std::vector<std::pair<int32_t, int32_t>> FindMisspeltWords(std::u16string_view text);

} // namespace client
