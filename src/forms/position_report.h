// Where an element is, as the server's cache keeps it.
#pragma once

#include "base/records/client_event_records.h"

namespace client {

class C_Client__Element;

S_PCE_PosSize GetElementPosSize(const C_Client__Element& element);

} // namespace client
