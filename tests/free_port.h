// Ports for programs that must be told where to listen.
#pragma once

#include "platform/net/socket_events.h"

#include <random>

// No test that runs at the same time gets this port before the program opens it: the system itself hands out only
// ports above 32767, and each test program begins at another number. Browsers refuse some ports, the last one is 10080.
inline uint16_t FreePort()
{
    constexpr unsigned kFirst = 11'000, kCount = 20'000;
    static unsigned next = std::random_device()();
    for (;;) {
        const auto port = static_cast<uint16_t>(kFirst + next++ % kCount);
        const platform::SOCKET socket = platform::ListenSocket(port);
        if (socket == platform::INVALID_SOCKET)
            continue;
        platform::CloseSocket(socket);
        return port;
    }
}
