// The helper's end of the socket to the client.
#pragma once

#include "embedding/web/page_message.h"

#include <functional>

namespace pages {

class Connection
{
public:
    // Calls back from the main loop. Without the client there is nothing left to do here, and the helper ends.
    explicit Connection(std::function<void(const Message&)> onMessage);

    void Send(const Message& message);

private:
    void Take();

    const std::function<void(const Message&)> mOnMessage;
    std::string mReceived;
};

} // namespace pages
