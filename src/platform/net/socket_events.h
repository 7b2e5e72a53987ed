// Sockets that never block, and one call that waits for what happens to them.
#pragma once

#include "platform/system/errors.h"
#include "platform/system/types.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace platform {

using SOCKET = int;
inline constexpr SOCKET INVALID_SOCKET = -1;
inline constexpr int SOCKET_ERROR = -1;

inline constexpr long FD_READ = 1;
inline constexpr long FD_WRITE = 2;
inline constexpr long FD_ACCEPT = 8;
inline constexpr long FD_CONNECT = 16;
inline constexpr long FD_CLOSE = 32;

// What happened, and the error number of each event (0 for none).
struct SocketEvents
{
    long events = 0;
    DWORD connectError = 0;
    DWORD closeError = 0;
};

// Waits until one of the wanted events has come, the thread's Sleeper is woken, or the time is over; the last two give
// no events. Milliseconds are real ones, also under a test clock.
//
// A fresh connection reports connect and write. Write is reported again after a send that would have blocked, once
// there is room. Read is reported as long as data is left, so a caller that gets read and close together has to read
// first. Close is reported once.
SocketEvents WaitSocket(SOCKET socket, long wanted, DWORD milliseconds);

// Breaks the connection when the other machine has not responded for a minute, whether something was sent to it or not.
// All sockets that are made here have this from the start.
void NoticeSilence(SOCKET socket);

// All sockets made here never block, send at once, and are closed when the process starts another program.

// The addresses of the host, as digits; those of IPv6 only when it has no others. None, with the last error set, for an
// unknown name. May take half a minute where the network is away. Callers should try one address after the other,
// because a machine may be off.
std::vector<std::string> FindHostAddresses(const std::string& host);

// Begins a connection to an address; FD_CONNECT tells how it ends. INVALID_SOCKET with the last error set when nothing
// can be tried.
SOCKET ConnectSocket(const std::string& digits, uint16_t port);
// Listens on 127.0.0.1 only. Port 0 takes a free one; SocketPort tells which.
SOCKET ListenSocket(uint16_t port);
SOCKET AcceptSocket(SOCKET listener);
uint16_t SocketPort(SOCKET socket);

// These return the number of bytes, or SOCKET_ERROR with the last error set: 10035 when the call would block. Receiving
// 0 bytes means that the other side has closed.
int SendSocket(SOCKET socket, std::span<const uint8_t> bytes);
int ReceiveSocket(SOCKET socket, std::span<uint8_t> bytes);

// Tells the other side that nothing more will come.
void ShutdownSocket(SOCKET socket);
BOOL CloseSocket(SOCKET socket);

inline DWORD WSAGetLastError()
{
    return GetLastError();
}

} // namespace platform
