// Letters in RTF: the server fills in the names that stand in braces, and shows the finished letter beside the text.
#pragma once

#include "sample/commands.h"
#include "sample/events.h"

#include <string>

namespace sample {

class Letter
{
public:
    Letter();

    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);

private:
    std::string mText; // the text as the client has it
};

} // namespace sample
