// An office writes letters: the text is RTF, names in braces are filled in by the server, and the finished letter
// stands beside it.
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
    std::string mText; // as the client has it
};

} // namespace sample
