// A panel that lies in a node of the graph viewer. It has no window of its own.
#pragma once

#include "forms/stand_in.h"

namespace client {

class C_Feme_PGVNodeWLPanel : public C_StandInContainer
{
public:
    C_Feme_PGVNodeWLPanel(C_Buffer& reader, C_Client__Form* form);
};

} // namespace client
