/*
 * Opens the TCP port of a server over IPv4, sets up connections, sends bytes over them and makes
 * random names. The caller owns the descriptor that OpenListener returns and has to close it.
 * Nothing here keeps state between calls.
 */
#include "sample/listener.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <random>
#include <sys/socket.h>
#include <system_error>
#include <unistd.h>

namespace sample {

int OpenListener(S_Listener& listener)
{
    const int opened = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(listener.isPublic ? INADDR_ANY : INADDR_LOOPBACK);
    address.sin_port = htons(listener.port);
    socklen_t size = sizeof address;
    const int on = 1;
    // The port of a server that has just ended can be used again.
    setsockopt(opened, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    // With port 0 the system chooses a free port, and getsockname reads its number back for
    // listener.port.
    if (bind(opened, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(opened, 5) != 0 ||
        getsockname(opened, reinterpret_cast<sockaddr*>(&address), &size) != 0) {
        // close can change errno, so the error is saved first.
        const int error = errno;
        close(opened);
        throw std::system_error(error, std::generic_category(),
                                "The server gets no port " + std::to_string(listener.port));
    }
    listener.port = ntohs(address.sin_port);
    return opened;
}

void WatchConnection(int socket)
{
    const int on = 1;
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    // A silent line is given up after 10 + 5 * 3 = 25 seconds. The keepalive options count in
    // seconds, but TCP_USER_TIMEOUT, which covers data sent and not yet acknowledged, counts in
    // milliseconds: 25000.
    constexpr int kSilence = 10, kBetween = 5, kQuestions = 3, kLimit = 1000 * (kSilence + kBetween * kQuestions);
    setsockopt(socket, SOL_SOCKET, SO_KEEPALIVE, &on, sizeof on);
    setsockopt(socket, IPPROTO_TCP, TCP_KEEPIDLE, &kSilence, sizeof kSilence);
    setsockopt(socket, IPPROTO_TCP, TCP_KEEPINTVL, &kBetween, sizeof kBetween);
    setsockopt(socket, IPPROTO_TCP, TCP_KEEPCNT, &kQuestions, sizeof kQuestions);
    setsockopt(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, &kLimit, sizeof kLimit);
}

bool SendAll(int socket, std::string_view bytes)
{
    while (!bytes.empty()) {
        // send can take fewer bytes than offered, so the loop goes on with the rest. MSG_NOSIGNAL
        // makes a closed connection an error instead of a SIGPIPE, which would end the process by
        // default.
        const ssize_t sent = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent <= 0)
            return false;
        bytes.remove_prefix(static_cast<size_t>(sent));
    }
    return true;
}

std::string MakeName()
{
    std::random_device random;
    std::string name;
    for (int i = 0; i < 4; ++i)
        name += std::to_string(random());
    return name;
}

} // namespace sample
