// A letter in a window of its own. Beside it lies a tool with sentences, which can be torn off and docked elsewhere.
#pragma once

#include "sample/commands.h"

namespace sample {

class LetterWindow
{
public:
    void Open(std::string_view receiver, Commands& commands);
    // False for events of other windows.
    bool Answer(const S_Event& event, Commands& commands);

private:
    std::string mText;
};

} // namespace sample
