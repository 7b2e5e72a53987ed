// What all programs on the server share: the clipboard, or the text that somebody has marked.
#pragma once

#include "platform/display/x11/provider.h"
#include "platform/display/x11/receiver.h"

#include <mutex>
#include <optional>

namespace platform::x11 {

class Clipboard : public std::enable_shared_from_this<Clipboard>
{
public:
    Clipboard(Server& server, Poster post, Receiver& receiver, Provider& provider, Atom selection);

    // On any thread.
    void Own(std::shared_ptr<const DataOffer> data);
    std::shared_ptr<const DataOffer> Foreign();
    void Close(); // offers that somebody still holds are empty from now on

    bool Handle(const XEvent& event);

private:
    using Types = std::vector<std::pair<std::string, Atom>>; // with the name under which the owner gives each

    std::shared_ptr<const DataOffer> AskOwner();
    Types AskTypes();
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
    int mPending = 0; // calls of Own that the server has not heard of
    // What others have, until the owner changes; nothing: must be asked.
    std::optional<std::shared_ptr<const DataOffer>> mForeign;
    unsigned mChanges = 0;
};

} // namespace platform::x11
