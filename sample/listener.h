// Ports, and what servers of both transports need for their sockets.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

namespace sample {

struct S_Listener
{
    uint16_t port = 0;
    bool isPublic = false; // true: also accepts clients on other machines
};

inline constexpr std::string_view kSessionEnded{"\0\0\0\0\0", 5}; // an empty package

// Opens a port and fills in its number. Throws when another program uses it.
int OpenListener(S_Listener& listener);

// Prepares a new connection: answers leave at once, and a broken line is found within seconds. Otherwise the server
// would wait for the old connection while its client tries to connect again.
void WatchConnection(int socket);

bool SendAll(int socket, std::string_view bytes); // returns false when the connection has ended

std::string MakeName(); // one that nobody can guess

// The servers of one program can share a port. Each of them asks for the port's door, which the first one opens.
template <class Door, class... Others> std::shared_ptr<Door> OpenDoor(S_Listener listener, const Others&... others)
{
    static std::mutex lock;
    static std::map<uint16_t, std::weak_ptr<Door>> doors;
    const std::scoped_lock guard(lock);
    if (listener.port != 0)
        if (auto open = doors[listener.port].lock())
            return open;
    auto door = std::make_shared<Door>(listener, others...);
    doors[door->GetPort()] = door;
    return door;
}

} // namespace sample
