// Accepts data that other programs drag over the windows of this program.
#pragma once

#include "platform/display/display.h"
#include "platform/display/x11/receiver.h"

namespace platform::x11 {

class DropSite
{
public:
    DropSite(Server& server, Poster post, Receiver& receiver);

    void Announce(Window window); // announces that this window accepts drops
    bool Handle(const XClientMessageEvent& event, DisplayListener& listener);

private:
    void Enter(const XClientMessageEvent& event);
    // Asks the program, which may take some time, and then answers the source of the drag.
    void Ask(DragStep step, DisplayListener& listener, std::function<void(DWORD effect)> answer);

    Server& mServer;
    Poster mPost;
    Receiver& mReceiver;
    Window mSource = 0;
    Window mTarget = 0;
    std::shared_ptr<const DataOffer> mData;
    // The source's time of the last step. Some sources only give data to requests with this time, because another drag
    // may have begun since.
    std::shared_ptr<std::atomic<Time>> mTime;
    DragStep mNext = DragStep::Enter;
    POINT mPoint;
    DWORD mAllowed = 0;
    // Needs a thread of its own: when this program is also the source, the other worker makes the data.
    Worker mWorker;
};

} // namespace platform::x11
