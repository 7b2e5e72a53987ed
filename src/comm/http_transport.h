// Packages as the bodies of HTTP requests and replies, where a socket does not get through.
#pragma once

#include "comm/transport.h"

namespace client {

class C_Client__Communicator;

// Asks the redirector where the session lives. Null when it cannot be reached; that has been told by then.
std::unique_ptr<I_Transport> ConnectHttp(C_Client__Communicator& communicator);

} // namespace client
