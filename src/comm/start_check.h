// What people get wrong when they start the program by hand.
#pragma once

#include "base/text/strings.h"

namespace client {

struct S_StartMistake
{
    C_StringU text;      // in the person's language; empty: nothing was found
    bool bStops = false; // no server can be reached so
};

// Applications take arguments of their own, so an unknown one only counts when it looks like one of the client's.
S_StartMistake FindStartMistake(const C_StringU& startText);

} // namespace client
