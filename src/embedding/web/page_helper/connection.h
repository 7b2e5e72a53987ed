// The helper's end of the socket to the client.
#pragma once

#include "embedding/web/page_message.h"

#include <functional>

namespace pages {

class Connection
{
public:
    // Calls `onMessage` from the main loop. When the connection to the client ends, so does the helper.
    explicit Connection(std::function<void(const Message&)> onMessage);

    void Send(const Message& message);

private:
    void Take();

    const std::function<void(const Message&)> mOnMessage;
    std::string mReceived;
};

} // namespace pages
