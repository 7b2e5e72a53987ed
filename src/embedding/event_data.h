// Events of hosted objects that wait to be sent to the server.
#pragma once

#include "embedding/value_bin.h"

namespace client {

struct S_EventData
{
    virtual ~S_EventData() = default;
};

// An event that the object raised itself.
struct S_DispEventData : S_EventData
{
    int16_t kind = 0;
    int32_t dispatchId = 0;
    C_StringA name;
    T_D_PtrArray<C_AXValueBin> arguments; // in the order in which one writes them
};

// A change of a document, such as "saved".
struct S_StdEventData : S_EventData
{
    int64_t a = 0;
    int64_t b = 0;
};

struct S_EventEntry
{
    int32_t code = 0; // of the record that reports the event
    std::unique_ptr<S_EventData> data;
    int64_t time = 0; // in seconds since 1970
    int32_t elementId = -1;
};

} // namespace client
