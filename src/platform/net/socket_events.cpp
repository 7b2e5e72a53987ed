/*
 * Gives POSIX sockets the event reports of Winsock, such as FD_READ and FD_CLOSE, on top of poll.
 * poll tells what holds now, while events such as FD_CLOSE are to be told once, so gSockets
 * remembers what has been reported. ConnectSocket, ListenSocket and AcceptSocket enter a socket
 * there, WaitSocket works on a copy of its state and stores it again, and CloseSocket removes it.
 * SendSocket may change the state while another thread waits, which is why gSocketsLock guards the
 * map.
 */
#include "platform/net/socket_events.h"

#include "platform/system/clock.h"

#include <arpa/inet.h>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <map>
#include <memory>
#include <mutex>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

namespace platform {

namespace {

// What has been reported about a socket, so that each event is reported as often as it should be.
struct SocketState
{
    bool listening = false;
    bool connecting = false;
    DWORD connectError = 0; // of a connection that failed at once
    bool writeDue = true;   // FD_WRITE is due after connecting, and after a send that would have blocked
    bool closeReported = false;
    bool ended = false; // nothing will come any more, and poll would return at once each time
    DWORD closeError = 0;
    std::weak_ptr<Sleeper> waiter; // the thread that waited last
};

std::mutex gSocketsLock;
std::map<SOCKET, SocketState> gSockets;

// Returns a copy, so changes count only once they are stored again. An unknown socket is entered,
// and the kernel says whether it listens.
SocketState SocketStateOf(SOCKET socket)
{
    std::lock_guard lock(gSocketsLock);
    const auto found = gSockets.find(socket);
    if (found != gSockets.end())
        return found->second;
    SocketState state; // for a socket that was made elsewhere
    int listening = 0;
    socklen_t size = sizeof listening;
    state.listening = getsockopt(socket, SOL_SOCKET, SO_ACCEPTCONN, &listening, &size) == 0 && listening;
    return gSockets[socket] = state;
}

void Remember(SOCKET socket, const SocketState& state)
{
    std::lock_guard lock(gSocketsLock);
    gSockets[socket] = state;
}

// Stores the state after a wait. Another thread may have closed the socket meanwhile, or have sent until it was full.
void StoreAfterWait(SOCKET socket, SocketState& state, long reported)
{
    std::lock_guard lock(gSocketsLock);
    const auto found = gSockets.find(socket);
    // A new entry would outlive the closed socket and pass its state on to the next one with the
    // same number.
    if (found == gSockets.end())
        return;
    state.closeReported |= (reported & FD_CLOSE) != 0;
    // writeDue comes from the map, not from the copy, because SendSocket may have set it during
    // the wait. Reporting FD_WRITE uses it up.
    state.writeDue = found->second.writeDue && !(reported & FD_WRITE);
    found->second = state;
}

bool IsWriteDue(SOCKET socket)
{
    std::lock_guard lock(gSocketsLock);
    const auto found = gSockets.find(socket);
    return found != gSockets.end() && found->second.writeDue;
}

// Reading SO_ERROR also clears it, so the caller has to keep the answer.
int PendingError(SOCKET socket)
{
    int error = 0;
    socklen_t size = sizeof error;
    getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size);
    return error;
}

void SetOption(SOCKET socket, int level, int option, int value)
{
    setsockopt(socket, level, option, &value, sizeof value);
}

// Makes a socket ready for WaitSocket. ConnectSocket needs this before connect, which would
// otherwise block.
SOCKET Prepare(SOCKET socket, const SocketState& state)
{
    fcntl(socket, F_SETFL, fcntl(socket, F_GETFL) | O_NONBLOCK);
    SetOption(socket, IPPROTO_TCP, TCP_NODELAY, 1);
    NoticeSilence(socket);
    Remember(socket, state);
    return socket;
}

SOCKET MakeSocket(int family)
{
    // Sending over a closed connection has to give an error, not end the process by a signal.
    static const auto previous = std::signal(SIGPIPE, SIG_IGN);
    (void)previous;
    const SOCKET made = socket(family, SOCK_STREAM | SOCK_CLOEXEC, IPPROTO_TCP);
    if (made < 0)
        SetLastError(SocketErrorFromErrno(errno));
    return made;
}

SOCKET FailAndClose(SOCKET socket)
{
    // errno is read first, since close may change it.
    SetLastError(SocketErrorFromErrno(errno));
    close(socket);
    return INVALID_SOCKET;
}

// Asks poll only for what has still to be reported. A connected socket mostly has room and a
// closed one stays closed, so asking for these again would end each wait at once. With FD_READ and
// FD_WRITE wanted and no write due, only POLLIN remains.
short PollEvents(const SocketState& state, long wanted)
{
    if (state.listening)
        return wanted & FD_ACCEPT ? POLLIN : 0;
    // An attempt to connect shows its end, good or bad, by becoming writable.
    if (state.connecting)
        return POLLOUT;
    int events = 0;
    if (wanted & FD_READ)
        events |= POLLIN;
    if ((wanted & FD_CLOSE) && !state.closeReported)
        events |= POLLRDHUP;
    if ((wanted & FD_WRITE) && state.writeDue)
        events |= POLLOUT;
    return static_cast<short>(events);
}

void EndConnecting(SOCKET socket, SocketState& state, SocketEvents& found)
{
    const int error = PendingError(socket);
    state.connecting = false;
    state.ended = error != 0;
    found.events |= FD_CONNECT;
    found.connectError = SocketErrorFromErrno(error);
    // A new connection has room to send, so both events come together; WaitSocket drops what is
    // not wanted.
    if (error == 0)
        found.events |= FD_WRITE;
}

void FindConnectionEvents(SOCKET socket, int happened, bool askedForEnd, SocketState& state, SocketEvents& found)
{
    if (happened & POLLOUT)
        found.events |= FD_WRITE;
    constexpr int kEnds = POLLRDHUP | POLLHUP | POLLERR;
    if (!(happened & (POLLIN | kEnds)))
        return;
    // poll would have reported a new end together with the data, so there are only data.
    if (!(happened & kEnds) && !state.closeReported && askedForEnd) {
        found.events |= FD_READ;
        return;
    }
    char byte;
    // Peeking leaves the byte for the real reader. A result of 1 means data, 0 the end, and a
    // negative one an error, unless there is just nothing to read yet or a signal came.
    const ssize_t left = recv(socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT);
    const int error = left < 0 && errno != EAGAIN && errno != EINTR ? errno : 0;
    if (left > 0)
        found.events |= FD_READ;
    if (left == 0 || error) {
        state.ended = true;
        state.closeError = SocketErrorFromErrno(error);
    }
    // FD_CLOSE can come together with FD_READ: when the other side sends five bytes and closes,
    // both are reported. Only after the bytes are read does a peek give 0 and set ended.
    if ((state.ended || (happened & kEnds)) && !state.closeReported) {
        found.events |= FD_CLOSE;
        found.closeError = state.closeError;
    }
}

// Reports what is known without asking the kernel.
void FindKnownEvents(SocketState& state, long wanted, SocketEvents& found)
{
    if (state.connectError && (wanted & FD_CONNECT)) {
        found.events = FD_CONNECT;
        // The exchange hands the error out once; a later wait finds the socket ended instead.
        found.connectError = std::exchange(state.connectError, 0);
        state.connecting = false;
        state.ended = true;
    } else if (state.ended && !state.closeReported && (wanted & FD_CLOSE)) {
        found.events = FD_CLOSE;
        found.closeError = state.closeError;
    }
}

} // namespace

void NoticeSilence(SOCKET socket)
{
    // A silent connection is questioned after 30 s and then every 10 s, and (60 - 30) / 10 = 3
    // questions without an answer end it after about 60 s. The last option sets the same limit,
    // 60000 ms, for sent data that are not confirmed.
    constexpr int kLongestSilence = 60, kFirstQuestion = 30, kInterval = 10; // in s
    SetOption(socket, SOL_SOCKET, SO_KEEPALIVE, 1);
    SetOption(socket, IPPROTO_TCP, TCP_KEEPIDLE, kFirstQuestion);
    SetOption(socket, IPPROTO_TCP, TCP_KEEPINTVL, kInterval);
    SetOption(socket, IPPROTO_TCP, TCP_KEEPCNT, (kLongestSilence - kFirstQuestion) / kInterval);
    SetOption(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, kLongestSilence * 1000);
}

// Returns the wanted events, or an empty result when PollUntil ends without one. Each round first
// looks at what the state already tells, then polls, drops what is not wanted and stores what it
// has learnt.
SocketEvents WaitSocket(SOCKET socket, long wanted, DWORD milliseconds)
{
    using namespace std::chrono;
    const auto begin = steady_clock::now();
    SocketState state = SocketStateOf(socket);
    state.waiter = Sleeper::Current().weak_from_this();
    Remember(socket, state);
    bool isUseless = false; // the socket has only events that are not wanted, so each wait for it would end at once
    for (;;) {
        SocketEvents found;
        FindKnownEvents(state, wanted, found);
        if (!found.events) {
            // Waits for sockets last in real time, also under a test clock.
            Deadline deadline = kNever;
            if (milliseconds != INFINITE) {
                const auto passed = duration_cast<microseconds>(steady_clock::now() - begin).count();
                // Each round gets only what is left: of 5000 ms, 3 s remain after 2 s. The int64_t
                // is needed because milliseconds times 1000 no longer fits 32 bits beyond 4294967
                // ms.
                deadline = Clock::Now() + std::max<int64_t>(0, int64_t{milliseconds} * 1000 - passed);
            }
            const bool unasked = state.connecting && !(wanted & FD_CONNECT);
            // poll skips an entry with descriptor -1, so for such a socket only the deadline or a
            // wake-up ends the wait.
            pollfd waiting{isUseless || state.ended || unasked ? -1 : socket, PollEvents(state, wanted), 0};
            if (Sleeper::Current().PollUntil({&waiting, 1}, deadline) == 0) {
                // SendSocket has met a full buffer in another thread meanwhile. The next round
                // polls for room, too.
                if (!state.writeDue && (wanted & FD_WRITE) && IsWriteDue(socket)) {
                    state.writeDue = true;
                    continue;
                }
                return {};
            }
            if (waiting.revents & POLLNVAL) {
                SetLastError(SocketErrorFromErrno(ENOTSOCK));
                return {};
            }
            if (state.listening)
                found.events = FD_ACCEPT;
            else if (state.connecting)
                EndConnecting(socket, state, found);
            else
                FindConnectionEvents(socket, waiting.revents, waiting.events & POLLRDHUP, state, found);
        }
        found.events &= wanted;
        // What happened was not asked for and may last, as POLLHUP does. Polling the socket again
        // would make this loop spin.
        isUseless = found.events == 0;
        StoreAfterWait(socket, state, found.events);
        if (found.events)
            return found;
    }
}

std::vector<std::string> FindHostAddresses(const std::string& host)
{
    const bool hasBrackets = host.size() > 2 && host.front() == '[' && host.back() == ']'; // "[::1]"
    const std::string name = hasBrackets ? host.substr(1, host.size() - 2) : host;
    std::vector<std::string> found;
    for (const int family : {AF_INET, AF_INET6}) {
        addrinfo hints{};
        hints.ai_family = family;
        hints.ai_socktype = SOCK_STREAM;
        addrinfo* addresses = nullptr;
        // IPv6 is asked only when IPv4 gave nothing, so a host with both is known by its IPv4
        // addresses alone.
        if (!found.empty() || getaddrinfo(name.c_str(), nullptr, &hints, &addresses) != 0)
            continue;
        for (const addrinfo* entry = addresses; entry; entry = entry->ai_next) {
            char digits[NI_MAXHOST] = {};
            if (getnameinfo(entry->ai_addr, entry->ai_addrlen, digits, sizeof digits, nullptr, 0, NI_NUMERICHOST) == 0)
                found.emplace_back(digits);
        }
        freeaddrinfo(addresses);
    }
    if (found.empty())
        SetLastError(WSAHOST_NOT_FOUND);
    return found;
}

SOCKET ConnectSocket(const std::string& digits, uint16_t port)
{
    addrinfo hints{};
    // Only digits are accepted here, so no name server is asked and the call does not wait for
    // one.
    hints.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* address = nullptr;
    if (getaddrinfo(digits.c_str(), std::to_string(port).c_str(), &hints, &address) != 0) {
        SetLastError(WSAHOST_NOT_FOUND);
        return INVALID_SOCKET;
    }
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owned(address, freeaddrinfo);
    const SOCKET made = MakeSocket(address->ai_family);
    if (made < 0)
        return INVALID_SOCKET;
    Prepare(made, {});
    SocketState state;
    state.connecting = true;
    // The socket does not block, so EINPROGRESS is the normal course. Another error is kept in the
    // state, and WaitSocket reports it with FD_CONNECT like a later failure.
    if (connect(made, address->ai_addr, address->ai_addrlen) != 0 && errno != EINPROGRESS)
        state.connectError = SocketErrorFromErrno(errno);
    Remember(made, state);
    return made;
}

SOCKET ListenSocket(uint16_t port)
{
    const SOCKET made = MakeSocket(AF_INET);
    if (made < 0)
        return INVALID_SOCKET;
    // Has to come before bind. It lets the port be taken again while old connections to it are
    // still running out.
    SetOption(made, SOL_SOCKET, SO_REUSEADDR, 1);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    // Only programs on this machine can connect. With port 0 the kernel picks a free one, which
    // SocketPort then tells.
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (bind(made, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 || listen(made, 16) != 0)
        return FailAndClose(made);
    SocketState state;
    state.listening = true;
    return Prepare(made, state);
}

SOCKET AcceptSocket(SOCKET listener)
{
    // On Linux the new socket does not inherit these flags from the listener.
    const SOCKET accepted = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
    if (accepted < 0) {
        SetLastError(SocketErrorFromErrno(errno));
        return INVALID_SOCKET;
    }
    return Prepare(accepted, {});
}

uint16_t SocketPort(SOCKET socket)
{
    // Stays zero if getsockname fails, so the answer is then 0.
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
    return ntohs(address.sin_port);
}

int SendSocket(SOCKET socket, std::span<const uint8_t> bytes)
{
    const ssize_t sent = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (sent >= 0)
        return static_cast<int>(sent);
    // Kept because the lock and Wake may change errno.
    const int error = errno;
    if (error == EAGAIN) {
        std::lock_guard lock(gSocketsLock);
        SocketState& state = gSockets[socket];
        state.writeDue = true;
        if (const auto waiter = state.waiter.lock())
            waiter->Wake(); // it does not wait for room yet
    }
    SetLastError(SocketErrorFromErrno(error));
    return SOCKET_ERROR;
}

int ReceiveSocket(SOCKET socket, std::span<uint8_t> bytes)
{
    const ssize_t received = recv(socket, bytes.data(), bytes.size(), 0);
    if (received >= 0)
        return static_cast<int>(received);
    SetLastError(SocketErrorFromErrno(errno));
    return SOCKET_ERROR;
}

// Ends only the sending side: the other side reads the end, while its data can still be received
// here.
void ShutdownSocket(SOCKET socket)
{
    shutdown(socket, SHUT_WR);
}

BOOL CloseSocket(SOCKET socket)
{
    {
        std::lock_guard lock(gSocketsLock);
        // Comes before close: from then on the kernel may give the number to a new socket of
        // another thread, whose entry would be erased.
        gSockets.erase(socket);
    }
    if (close(socket) == 0)
        return TRUE;
    return Fail(SocketErrorFromErrno(errno));
}

} // namespace platform
