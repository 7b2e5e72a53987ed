// The clipboard that all programs on the server share. What was copied here can also be pasted elsewhere with the
// middle mouse button; and what was only selected elsewhere can be pasted here, as long as nothing has been copied.
#pragma once

#include "platform/display/x11/provider.h"
#include "platform/display/x11/receiver.h"

#include <mutex>
#include <optional>

namespace platform::x11 {

class Clipboard : public std::enable_shared_from_this<Clipboard>
{
public:
    Clipboard(Server& server, Poster post, Receiver& receiver, Provider& provider);

    // On any thread.
    void Own(std::shared_ptr<const DataOffer> data);
    std::shared_ptr<const DataOffer> Foreign();
    void Close(); // offers that somebody still holds are empty from now on

    bool Handle(const XEvent& event);

private:
    using Types = std::vector<std::pair<std::string, Atom>>; // with the name under which the owner gives each

    std::shared_ptr<const DataOffer> AskOwner(Atom selection);
    Types AskTypes(Atom selection);
    void NoteChange();

    Server& mServer;
    Poster mPost;
    Receiver& mReceiver;
    Provider& mProvider;
    const Atom mClipboard;
    const Atom mPrimary;
    int mChangeEvent = -1;

    std::mutex mLock;
    bool mbClosed = false;
    bool mIsOwn = false;
    int mPending = 0; // calls of Own that the server has not heard of
    // What others have, until the owner changes; nothing: must be asked.
    std::optional<std::shared_ptr<const DataOffer>> mForeign;
    unsigned mChanges = 0;
};

} // namespace platform::x11
