// What an event of a hosted component brings, until the element has dealt with it.
#pragma once

#include "embedding/value_bin.h"

namespace client {

struct S_EventData
{
    virtual ~S_EventData() = default;
};

struct S_DispEventData : S_EventData
{
    int16_t kind = 0;
    int32_t dispatchId = 0;
    C_StringA name;
    T_D_PtrArray<C_AXValueBin> arguments;
};

} // namespace client
