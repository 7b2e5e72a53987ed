#include "comm/http_transport.h"

#include <memory>

namespace client {

std::unique_ptr<I_Transport> ConnectHttp(C_Client__Communicator&)
{
    return nullptr;
}

} // namespace client
