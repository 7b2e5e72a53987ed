// Data that all programs on the server share: the clipboard, or the marked text (the primary selection).
#pragma once

#include "platform/display/x11/data_types.h"
#include "platform/display/x11/provider.h"
#include "platform/display/x11/receiver.h"

#include <mutex>
#include <optional>

namespace platform::x11 {

class Clipboard : public std::enable_shared_from_this<Clipboard>
{
public:
    Clipboard(Server& server, Poster post, Receiver& receiver, Provider& provider, Atom selection);

    // These may be called on any thread.
    void Own(std::shared_ptr<const DataOffer> data);
    std::shared_ptr<const DataOffer> Foreign();
    // Gives this program's data to the desktop's clipboard manager, if there is one, and waits until it has them.
    void HandOver();
    void Close(); // offers that are still in use become empty

    bool Handle(const XEvent& event);

private:
    std::shared_ptr<const DataOffer> AskOwner();
    std::vector<OfferedType> AskTypes();
    void NoteChange();

    Server& mServer;
    Poster mPost;
    Receiver& mReceiver;
    Provider& mProvider;
    const Atom mSelection;
    int mChangeEvent = -1;

    std::mutex mLock;
    bool mbClosed = false;
    bool mIsOwn = false;
    int mPending = 0; // number of calls of Own that the server has not processed yet
    // The data of other programs, valid until the owner changes. Nothing: it must be asked for.
    std::optional<std::shared_ptr<const DataOffer>> mForeign;
    unsigned mChanges = 0;
};

} // namespace platform::x11
