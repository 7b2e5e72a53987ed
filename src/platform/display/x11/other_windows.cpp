#include "platform/display/other_windows.h"

#include "platform/display/x11/server.h"

namespace platform {

int CloseOtherWindows(std::string_view wordsInTitle)
{
    // This needs a connection of its own, because the other one belongs to the display's thread.
    const std::unique_ptr<x11::Server> server = x11::Server::Connect(nullptr);
    if (!server)
        return 0;
    int found = 0;
    for (const Window window : server->ReadNumbers(server->root, "_NET_CLIENT_LIST")) {
        const std::string title = server->Read(window, server->Name("_NET_WM_NAME")).bytes;
        if (title.find(wordsInTitle) == title.npos)
            continue;
        server->Ask(window, "_NET_CLOSE_WINDOW", {0, 1}); // the 1 means that an application asks
        ++found;
    }
    return found;
}

} // namespace platform
