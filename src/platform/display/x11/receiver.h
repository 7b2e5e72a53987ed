// Gets data from other programs, in one piece or in several.
#pragma once

#include "platform/display/x11/managed_value.h"
#include "platform/display/x11/server.h"
#include "platform/display/x11/worker.h"

#include <atomic>
#include <memory>

namespace platform::x11 {

class Receiver
{
public:
    Receiver(Server& server, Poster post);

    // These are called on the display's thread. When there is no data, the taker gets an empty property of type 0.
    using Taker = std::function<void(const Server::Property&)>;
    using GivenUp = std::shared_ptr<std::atomic<bool>>; // set when the caller no longer waits for the data
    // The owner of the selection finds the parameters, if there are any, where it puts its answer.
    void Ask(Atom selection, Atom target, Time time, Taker taker, GivenUp isGivenUp = {},
             std::span<const Atom> parameters = {});
    bool Handle(const XEvent& event);

    // May be called on any other thread, and waits for the data. The time is that of the event that allows the request.
    Server::Property Fetch(Atom selection, Atom target, std::chrono::milliseconds timeout, Time time = CurrentTime);

private:
    struct Transfer
    {
        Atom selection;
        Atom target;
        Atom property;
        Taker taker;
        GivenUp isGivenUp;
        Server::Property data;
        bool inPieces = false;
    };
    void Finish(size_t index);

    Server& mServer;
    Poster mPost;
    std::vector<Transfer> mTransfers;
    unsigned mCount = 0;
};

} // namespace platform::x11
