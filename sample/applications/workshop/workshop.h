// An editor for scripts, with notes beside it. The server counts the lines of the script when the user leaves the
// editor.
#pragma once

#include "sample/commands.h"
#include "sample/events.h"

namespace sample {

class Workshop
{
public:
    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);
};

} // namespace sample
