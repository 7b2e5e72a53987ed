// Somebody writes scripts, with notes beside them. The server counts their lines when the editor is left.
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
