// Where an element is, as the server's cache keeps it.
#pragma once

#include "base/records/client_event_records.h"

namespace client {

class C_Buffer;
class C_Client__Controller;
class C_Client__Element;

S_PCE_PosSize GetElementPosSize(const C_Client__Element& element);
// Writes the place of an element. The server keeps it, and is told when it changes.
void WriteCachedPlace(C_Client__Controller& controller, int32_t elementId, C_Buffer& buffer);

} // namespace client
