/*
 * Connects two processes over a Unix stream socket and keeps out other users by asking the kernel
 * who is at the other end. Both ways in, Connect and Accept, make that check before they hand out
 * a connection, so Send and Receive make none. A descriptor of -1 stands for closed in both
 * classes.
 */
#include "platform/net/local_socket.h"

#include <cstring>
#include <poll.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <sys/un.h>
#include <unistd.h>

namespace platform {

namespace {

bool FillAddress(const std::string& path, sockaddr_un& address)
{
    address = {};
    address.sun_family = AF_UNIX;
    // One byte stays free for the closing zero: with a sun_path of 108 bytes, a path of 107 fits
    // and one of 108 is turned down.
    if (path.size() >= sizeof address.sun_path)
        return false;
    std::memcpy(address.sun_path, path.data(), path.size());
    return true;
}

bool IsOfThisUser(int file)
{
    ucred peer{};
    socklen_t size = sizeof peer;
    return getsockopt(file, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == geteuid();
}

} // namespace

LocalSocket::~LocalSocket()
{
    if (mFile != -1)
        close(mFile);
}

bool LocalSocket::Connect(const std::string& path)
{
    sockaddr_un address;
    if (!FillAddress(path, address))
        return false;
    // Works on a local socket, so a failed attempt leaves the present connection alone. After
    // success the move swaps the two, and the old connection is closed with the local one.
    LocalSocket socket(::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0));
    if (!socket.IsOpen() || connect(socket.mFile, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 ||
        !IsOfThisUser(socket.mFile))
        return false;
    *this = std::move(socket);
    return true;
}

bool LocalSocket::Send(std::span<const uint8_t> bytes)
{
    while (!bytes.empty()) {
        const ssize_t sent = send(mFile, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent <= 0)
            return false;
        bytes = bytes.subspan(static_cast<size_t>(sent));
    }
    return true;
}

bool LocalSocket::Receive(std::span<uint8_t> bytes)
{
    while (!bytes.empty()) {
        const ssize_t received = recv(mFile, bytes.data(), bytes.size(), 0);
        // A timeout and the end of the connection both lead here, perhaps with part of the buffer
        // filled.
        if (received <= 0)
            return false;
        bytes = bytes.subspan(static_cast<size_t>(received));
    }
    return true;
}

void LocalSocket::SetReceiveTimeout(int milliseconds)
{
    // 1500 ms become 1 s and 500000 µs.
    const timeval time{milliseconds / 1000, milliseconds % 1000 * 1000};
    setsockopt(mFile, SOL_SOCKET, SO_RCVTIMEO, &time, sizeof time);
}

void LocalSocket::Shutdown()
{
    // The descriptor stays open, so its number cannot go to a new file while another thread is
    // still in Receive.
    if (mFile != -1)
        shutdown(mFile, SHUT_RDWR);
}

LocalListener::LocalListener(const std::string& path)
    : mPath(path)
{
    sockaddr_un address;
    if (!FillAddress(path, address))
        return;
    const int file = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (bind(file, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 && listen(file, 1) == 0)
        mFile = file;
    else
        close(file);
}

LocalListener::~LocalListener()
{
    // Without a successful bind the path may belong to another listener and must stay.
    if (mFile == -1)
        return;
    close(mFile);
    unlink(mPath.c_str());
}

LocalSocket LocalListener::Accept(int milliseconds)
{
    pollfd wait{mFile, POLLIN, 0};
    if (mFile == -1 || poll(&wait, 1, milliseconds) <= 0)
        return {};
    const int file = accept4(mFile, nullptr, nullptr, SOCK_CLOEXEC);
    LocalSocket socket(file);
    return socket.IsOpen() && IsOfThisUser(file) ? std::move(socket) : LocalSocket();
}

} // namespace platform
