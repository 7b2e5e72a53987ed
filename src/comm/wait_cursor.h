// What the mouse shows in all windows of the client that can be used while it waits for the server.
#pragma once

#include <cstdint>

namespace client {

void SetWaitArrow(uint32_t cursor);

} // namespace client
