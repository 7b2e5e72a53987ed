/*
 * Carries messages over a socket as frames: a length of four bytes in the machine's own order,
 * then the packed message. The main loop calls Take when bytes arrive; it collects them in
 * mReceived and hands on each complete message that can be unpacked, while Send writes a whole
 * frame before it returns. When the other end closes or a call fails for good, the program ends at
 * once.
 */
#include "embedding/web/page_helper/connection.h"

#include "platform/system/helper_program.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <glib-unix.h>
#include <sys/socket.h>
#include <unistd.h>

namespace pages {

using platform::kHelperSocket;

Connection::Connection(std::function<void(const Message&)> onMessage)
    : mOnMessage(std::move(onMessage))
{
    fcntl(kHelperSocket, F_SETFD, FD_CLOEXEC); // the processes that run pages must not inherit the socket
    g_unix_fd_add(
        kHelperSocket, static_cast<GIOCondition>(G_IO_IN | G_IO_HUP),
        [](int, GIOCondition, void* self) -> gboolean {
            static_cast<Connection*>(self)->Take();
            return G_SOURCE_CONTINUE;
        },
        this);
}

void Connection::Take()
{
    char part[1 << 16];
    const ssize_t count = recv(kHelperSocket, part, sizeof part, 0);
    if (count == 0 || (count < 0 && errno != EINTR))
        quick_exit(0);
    mReceived.append(part, static_cast<size_t>(std::max<ssize_t>(count, 0)));
    uint32_t length = 0;
    // One read can bring half a frame or several. With a length of 5, nothing is taken until 9
    // bytes are there. The frame is erased before its handler runs.
    while (mReceived.size() >= sizeof length) {
        std::memcpy(&length, mReceived.data(), sizeof length);
        if (mReceived.size() - sizeof length < length)
            break;
        const std::optional<Message> message = Unpack(std::string_view(mReceived).substr(sizeof length, length));
        mReceived.erase(0, sizeof length + length);
        if (message)
            mOnMessage(*message);
    }
}

void Connection::Send(const Message& message)
{
    const std::string bytes = Pack(message);
    const auto length = static_cast<uint32_t>(bytes.size());
    const std::string frame = std::string(reinterpret_cast<const char*>(&length), sizeof length) + bytes;
    for (size_t sent = 0; sent < frame.size();) {
        const ssize_t count = send(kHelperSocket, frame.data() + sent, frame.size() - sent, MSG_NOSIGNAL);
        if (count < 0 && errno != EINTR)
            quick_exit(0);
        sent += static_cast<size_t>(std::max<ssize_t>(count, 0));
    }
}

} // namespace pages
