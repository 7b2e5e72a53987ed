/*
 * Asks the owner of a selection for its data and hands the result to a callback. Ask records a
 * transfer and sends the request. Handle matches the server's events to a transfer, reads the
 * property on the helper window and calls Finish when the data is complete; data announced as INCR
 * grows in its transfer piece by piece. Fetch lets another thread wait for the result: it posts
 * the Ask to the display's thread, so that the list of transfers needs no lock.
 */
#include "platform/display/x11/receiver.h"

#include <X11/Xatom.h>

#include <algorithm>
#include <future>

namespace platform::x11 {

constexpr size_t kLargest = 1 << 30; // in bytes; some programs never stop sending

Receiver::Receiver(Server& server, Poster post)
    : mServer(server)
    , mPost(std::move(post))
{
}

void Receiver::Ask(Atom selection, Atom target, Time time, Taker taker, GivenUp isGivenUp,
                   std::span<const Atom> parameters)
{
    // Each request has its own property for the answer, so that a late answer is not taken for that of the next
    // request. When all are in use, the oldest request is given up.
    constexpr unsigned kPlaces = 16;
    // Transfers are appended and erasing keeps their order, so index 0 is the oldest.
    if (mTransfers.size() >= kPlaces)
        Finish(0);
    const std::string name = "_PLATFORM_DATA_" + std::to_string(mCount++ % kPlaces);
    const Atom property = mServer.Name(name.c_str());
    mTransfers.push_back({selection, target, property, std::move(taker), std::move(isGivenUp), {}});
    // What an earlier answer left must go before the parameters are written to the same property.
    XDeleteProperty(mServer.display, mServer.helper, property);
    if (!parameters.empty())
        mServer.WriteNumbers(mServer.helper, name.c_str(), XA_ATOM, parameters);
    XConvertSelection(mServer.display, selection, target, property, mServer.helper, time);
}

void Receiver::Finish(size_t index)
{
    // The transfer leaves the list before the taker runs, because the taker may call Ask, which
    // changes the list.
    const Transfer transfer = std::move(mTransfers[index]);
    mTransfers.erase(mTransfers.begin() + static_cast<ptrdiff_t>(index));
    transfer.taker(transfer.data);
}

bool Receiver::Handle(const XEvent& event)
{
    const auto find = [&](auto isMeant) {
        return static_cast<size_t>(std::find_if(mTransfers.begin(), mTransfers.end(), isMeant) - mTransfers.begin());
    };
    if (event.type == SelectionNotify) {
        const XSelectionEvent& answer = event.xselection;
        // A refusal names no property, so the oldest request for the same selection and target
        // counts as refused.
        const size_t index = find([&](const Transfer& transfer) {
            return answer.property ? transfer.property == answer.property
                                   : transfer.selection == answer.selection && transfer.target == answer.target;
        });
        if (index == mTransfers.size())
            return true;
        Transfer& transfer = mTransfers[index];
        if (answer.property)
            transfer.data = mServer.Read(mServer.helper, answer.property, true);
        // Removing the announcement has already asked for the first piece.
        transfer.inPieces = transfer.data.type == mServer.Name("INCR");
        // The announcement itself holds no data, at most a hint of the size.
        if (transfer.inPieces)
            transfer.data = {};
        else
            Finish(index);
        return true;
    }
    if (event.type == PropertyNotify && event.xproperty.window == mServer.helper) {
        // The sender waits until its last piece is taken, so transfers that were given up end here.
        std::erase_if(mTransfers, [](const Transfer& transfer) {
            return transfer.inPieces && transfer.isGivenUp && *transfer.isGivenUp;
        });
        const size_t index = find([&](const Transfer& transfer) {
            // Removing a piece creates an event as well, so only new values count.
            return transfer.inPieces && transfer.property == event.xproperty.atom &&
                   event.xproperty.state == PropertyNewValue;
        });
        if (index == mTransfers.size())
            return true;
        const Server::Property piece = mServer.Read(mServer.helper, event.xproperty.atom, true);
        Server::Property& data = mTransfers[index].data;
        data.type = piece.type;
        data.format = piece.format;
        data.bytes += piece.bytes;
        // Data that is too large becomes empty with type 0, which ends the transfer below as if
        // there were no data.
        if (data.bytes.size() > kLargest)
            data = {};
        if (piece.bytes.empty() || data.type == 0)
            Finish(index);
        return true;
    }
    return false;
}

Server::Property Receiver::Fetch(Atom selection, Atom target, std::chrono::milliseconds timeout, Time time)
{
    // Shared, because the posted function may still use it after a timeout has ended this call.
    const auto promise = std::make_shared<std::promise<Server::Property>>();
    std::future<Server::Property> future = promise->get_future();
    const auto isGivenUp = std::make_shared<std::atomic<bool>>(false);
    mPost([=, this] {
        const auto take = [promise](const Server::Property& data) { promise->set_value(data); };
        Ask(selection, target, time == CurrentTime ? mServer.Now() : time, take, isGivenUp);
    });
    if (future.wait_for(timeout) == std::future_status::ready)
        return future.get();
    *isGivenUp = true;
    return {};
}

} // namespace platform::x11
