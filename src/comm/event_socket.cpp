/*
 * Carries a byte stream over one non-blocking socket, which comes either from Connect or from
 * ListenLocal together with Accept. Waits run in short steps, and a step without an event asks the
 * listener whether to go on; a refusal ends the call with false. Receive hands out bytes left over
 * from earlier reads before it turns to the network through ReadArrived. mbConnected governs both
 * directions: Send and further reading stop once it is false. When the peer ends the connection,
 * the data still waiting is read first, and only then does ReportClose tell the listener.
 */
#include "comm/event_socket.h"

#include "platform/system/clock.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <future>
#include <thread>

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace client {

namespace {

constexpr DWORD kWaitStep = 100;
constexpr DWORD kLongestClose = 10000;
// With two addresses the first gets 10 s, while the last one may take as long as the listener
// allows.
constexpr DWORD kPatienceForOne = 10000; // for one of several addresses; the others may answer at once
constexpr size_t kReadSize = 64 * 1024;

// Whether the process at the other end of a loopback connection runs under the same user. The system lists each socket
// with the id of its user.
bool IsPeerOwnUser(SOCKET socket)
{
    sockaddr_in own{};
    sockaddr_in peer{};
    socklen_t size = sizeof own;
    if (getsockname(socket, reinterpret_cast<sockaddr*>(&own), &size) != 0)
        return false;
    size = sizeof peer;
    if (getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) != 0)
        return false;
    std::FILE* table = std::fopen("/proc/net/tcp", "r");
    if (!table)
        return false;
    char line[512];
    bool isOwn = false;
    while (!isOwn && std::fgets(line, sizeof line, table)) {
        // The row looked for is the peer's own, so its local end is our peer and its remote end is
        // our socket. The table prints ports in host order, hence ntohs, but the address as the
        // raw word in network order, which is compared unchanged. The heading line yields no six
        // values and is passed over.
        unsigned localAddress, localPort, remoteAddress, remotePort, state, user;
        if (std::sscanf(line, " %*d: %x:%x %x:%x %x %*x:%*x %*x:%*x %*x %u", &localAddress, &localPort, &remoteAddress,
                        &remotePort, &state, &user) == 6)
            isOwn = localPort == ntohs(peer.sin_port) && remotePort == ntohs(own.sin_port) &&
                    localAddress == peer.sin_addr.s_addr && user == geteuid();
    }
    std::fclose(table);
    return isOwn;
}

} // namespace

C_EventSocket::~C_EventSocket()
{
    Close();
    // Close returns early without a connection, so a listening socket or one from a failed attempt
    // is still open here.
    if (mSocket != INVALID_SOCKET)
        CloseSocket(mSocket);
}

bool C_EventSocket::Connect(const C_StringU& host, int32_t port)
{
    if (host.IsEmpty() || port <= 0 || port > 0xFFFF)
        return false;
    C_StringA name;
    C_StringU::ToUtf8(host, name);
    const std::vector<std::string> addresses = FindHost(name.GetText());
    // Taken once for all addresses, so the listener sees the time of the whole attempt and not
    // that of the current address.
    const DWORD start = GetTickCount();
    Attempt attempt = Attempt::Failed;
    // Only a failed attempt moves on to the next address. When the listener gives up, the
    // remaining ones are not tried.
    for (size_t i = 0; i < addresses.size() && attempt == Attempt::Failed; ++i) {
        if (mSocket != INVALID_SOCKET)
            CloseSocket(mSocket);
        mSocket = ConnectSocket(addresses[i], static_cast<uint16_t>(port));
        if (mSocket != INVALID_SOCKET)
            attempt = WaitForConnection(start, i + 1 < addresses.size() ? kPatienceForOne : INFINITE);
    }
    mbConnected = attempt == Attempt::Connected;
    return mbConnected;
}

// Looks the name up on another thread, so that the windows stay alive. When the caller gives up, that thread ends by
// itself.
std::vector<std::string> C_EventSocket::FindHost(const std::string& name)
{
    std::promise<std::vector<std::string>> found;
    std::future<std::vector<std::string>> result = found.get_future();
    // The thread owns the promise and its own copy of the name, so it touches nothing of this
    // object, which may be gone when the lookup ends.
    std::thread([name, found = std::move(found)]() mutable { found.set_value(FindHostAddresses(name)); }).detach();
    const DWORD start = GetTickCount();
    while (result.wait_for(std::chrono::milliseconds(kWaitStep)) != std::future_status::ready)
        if (!mListener.ContinueWaiting(FD_CONNECT, GetTickCount() - start))
            return {};
    std::vector<std::string> addresses = result.get();
    if (addresses.empty())
        SetLastError(WSAHOST_NOT_FOUND);
    return addresses;
}

// Both FD_CONNECT and FD_WRITE must have been seen, in one step or in several, which is why they
// are collected in `seen`. `start` feeds the time told to the listener; `patience` counts from the
// beginning of this call. INFINITE is the largest DWORD, so no elapsed time exceeds it.
C_EventSocket::Attempt C_EventSocket::WaitForConnection(uint32_t start, uint32_t patience)
{
    const DWORD begin = GetTickCount();
    long seen = 0;
    while ((seen & (FD_CONNECT | FD_WRITE)) != (FD_CONNECT | FD_WRITE)) {
        const SocketEvents arrived = WaitSocket(mSocket, FD_CONNECT | FD_WRITE | FD_CLOSE, kWaitStep);
        for (const DWORD error : {arrived.connectError, arrived.closeError})
            if (error) {
                SetLastError(error);
                return Attempt::Failed;
            }
        seen |= arrived.events;
        if (!arrived.events && !mListener.ContinueWaiting(FD_CONNECT, GetTickCount() - start))
            return Attempt::GivenUp;
        if (GetTickCount() - begin > patience) {
            SetLastError(WSAETIMEDOUT);
            return Attempt::Failed;
        }
    }
    return Attempt::Connected;
}

bool C_EventSocket::ListenLocal()
{
    mSocket = ListenSocket(0);
    if (mSocket == INVALID_SOCKET)
        return false;
    // The port is told before the wait begins, so that the listener can pass it on to the process
    // that is to connect.
    mListener.OnListenPort(SocketPort(mSocket));
    const DWORD start = GetTickCount();
    while (!mbConnected) {
        const SocketEvents arrived = WaitSocket(mSocket, FD_ACCEPT | FD_CLOSE, kWaitStep);
        if (arrived.events & FD_CLOSE) {
            SetLastError(arrived.closeError);
            return false;
        }
        if (arrived.events & FD_ACCEPT) {
            // The listener is expected to call Accept from here. If Accept refuses the peer,
            // mbConnected stays false and the loop waits for the next one.
            mListener.OnAccept(*this);
            if (mSocket == INVALID_SOCKET)
                return true; // the listener passed the connection on to another socket
        } else if (!mListener.ContinueWaiting(FD_ACCEPT, GetTickCount() - start)) {
            return false;
        }
    }
    return true;
}

bool C_EventSocket::Accept()
{
    const SOCKET accepted = AcceptSocket(mSocket);
    if (accepted == INVALID_SOCKET)
        return false;
    // Another user of this machine may have found the port.
    if (!IsPeerOwnUser(accepted)) {
        CloseSocket(accepted);
        return false;
    }
    // The listening socket is closed as soon as one peer is accepted, so no second one can
    // connect.
    CloseSocket(std::exchange(mSocket, accepted));
    return mbConnected = true;
}

void C_EventSocket::TakeConnection(C_EventSocket& other)
{
    Close();
    mSocket = std::exchange(other.mSocket, INVALID_SOCKET);
    mbConnected = std::exchange(other.mbConnected, false);
}

bool C_EventSocket::HasPeerClosed()
{
    if (mbConnected && !mbPeerClosed) {
        // A timeout of 0 makes this a mere look. The error is kept for ReadArrived, which reports
        // it after the remaining data.
        const SocketEvents arrived = WaitSocket(mSocket, FD_CLOSE, 0);
        mbPeerClosed = (arrived.events & FD_CLOSE) != 0;
        mCloseError = arrived.closeError;
    }
    return mbPeerClosed;
}

bool C_EventSocket::Send(std::span<const uint8_t> bytes)
{
    DWORD start = 0;
    while (!bytes.empty()) {
        if (!mbConnected)
            return false;
        const int sent = SendSocket(mSocket, bytes);
        if (sent > 0) {
            bytes = bytes.subspan(static_cast<size_t>(sent));
            // Progress ends the current wait, so the listener is told the time since the last
            // bytes went out, not the length of the whole call. Here 0 means that no wait is
            // running.
            start = 0;
            continue;
        }
        if (sent == SOCKET_ERROR && WSAGetLastError() != WSAEWOULDBLOCK)
            return false;
        // The peer does not read at the moment, so its buffer is full.
        start = start ? start : GetTickCount();
        const SocketEvents arrived = WaitSocket(mSocket, FD_WRITE, kWaitStep);
        if (!arrived.events && !mListener.ContinueWaiting(FD_WRITE, GetTickCount() - start))
            return false;
    }
    return true;
}

// Loops until the request is filled. For 70000 bytes with nothing unread, the first read goes
// straight to the target; if it brings 10000, the other 60000 are fewer than 65536 and come by way
// of mArrived. What such a read brings beyond the request stays in mUnread for the next call.
bool C_EventSocket::Receive(std::span<uint8_t> bytes)
{
    while (true) {
        const size_t count = std::min(bytes.size(), mUnread.size());
        std::copy_n(mUnread.begin(), count, bytes.begin());
        mUnread = mUnread.subspan(count);
        bytes = bytes.subspan(count);
        if (bytes.empty())
            return true;
        if (!mbConnected)
            return false;
        // Large packages go straight to their place.
        const bool isLarge = bytes.size() >= kReadSize;
        // mUnread points into mArrived, but it is used up whenever this line is reached, so the
        // buffer may be overwritten.
        mArrived.resize(kReadSize);
        const size_t read = ReadArrived(isLarge ? bytes : mArrived);
        if (read == 0)
            return false;
        if (isLarge)
            bytes = bytes.subspan(read);
        else
            mUnread = std::span(mArrived).first(read);
    }
}

// Takes what the network has, waiting for it when there is nothing. Returns the number of bytes; 0 ends the wait.
size_t C_EventSocket::ReadArrived(std::span<uint8_t> bytes)
{
    const DWORD start = GetTickCount();
    while (true) {
        const int count = ReceiveSocket(mSocket, bytes);
        if (count > 0)
            return static_cast<size_t>(count);
        // Once the end has been seen, a read that brings nothing means that the last data is used
        // up.
        if (count == 0 || mbPeerClosed) {
            ReportClose(mCloseError);
            return 0;
        }
        if (WSAGetLastError() != WSAEWOULDBLOCK) {
            ReportClose(WSAGetLastError());
            return 0;
        }
        const SocketEvents arrived = WaitSocket(mSocket, FD_READ | FD_CLOSE, kWaitStep);
        if (arrived.events & FD_CLOSE) {
            // The last data may have arrived together with the end of the connection. It is read and handled first,
            // since it may say that the session ends in order.
            mbPeerClosed = true;
            mCloseError = arrived.closeError;
        }
        if (!arrived.events && !mListener.ContinueWaiting(FD_READ, GetTickCount() - start))
            return 0;
    }
}

void C_EventSocket::ReportClose(uint32_t error)
{
    // Clearing the flag first lets the listener hear of the end once per connection. Close clears
    // it too, so a close from this side is not reported.
    if (std::exchange(mbConnected, false))
        mListener.OnClose(error);
}

void C_EventSocket::Close()
{
    if (!std::exchange(mbConnected, false))
        return;
    ShutdownSocket(mSocket);
    // The peer may finish sending; what it still sends is dropped.
    const DWORD start = GetTickCount();
    uint8_t rest[256];
    // A single step of 100 ms without an event ends the loop; the limit of 10 s matters for a peer
    // that keeps sending.
    while (GetTickCount() - start < kLongestClose) {
        const int count = ReceiveSocket(mSocket, rest);
        if (count == 0 || (count == SOCKET_ERROR && WSAGetLastError() != WSAEWOULDBLOCK))
            break;
        if (count == SOCKET_ERROR && !WaitSocket(mSocket, FD_READ | FD_CLOSE, kWaitStep).events)
            break;
    }
    CloseSocket(std::exchange(mSocket, INVALID_SOCKET));
}

} // namespace client
