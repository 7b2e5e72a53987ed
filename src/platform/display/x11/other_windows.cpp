#include "platform/display/other_windows.h"

#include "platform/display/x11/server.h"

namespace platform {

namespace {

template <class Do> void ForWindowsWith(std::string_view wordsInTitle, Do&& action)
{
    // This needs a connection of its own, because the other one belongs to the display's thread.
    const std::unique_ptr<x11::Server> server = x11::Server::Connect(nullptr);
    if (!server)
        return;
    for (const Window window : server->ReadNumbers(server->root, "_NET_CLIENT_LIST")) {
        const std::string title = server->Read(window, server->Name("_NET_WM_NAME")).bytes;
        if (title.find(wordsInTitle) != title.npos)
            action(*server, window);
    }
}

} // namespace

int CloseOtherWindows(std::string_view wordsInTitle)
{
    int found = 0;
    ForWindowsWith(wordsInTitle, [&](x11::Server& server, Window window) {
        server.Ask(window, "_NET_CLOSE_WINDOW", {0, 1}); // the 1 means that an application asks
        ++found;
    });
    return found;
}

std::vector<int> FindOtherWindows(std::string_view wordsInTitle)
{
    std::vector<int> processes;
    ForWindowsWith(wordsInTitle, [&](x11::Server& server, Window window) {
        const std::vector<unsigned long> process = server.ReadNumbers(window, "_NET_WM_PID");
        processes.push_back(process.empty() ? 0 : static_cast<int>(process[0]));
    });
    return processes;
}

} // namespace platform
