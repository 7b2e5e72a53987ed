// What other programs drag over this program's windows.
#pragma once

#include "platform/display/display.h"
#include "platform/display/x11/receiver.h"

namespace platform::x11 {

class DropSite
{
public:
    DropSite(Server& server, Poster post, Receiver& receiver);

    void Welcome(Window window); // tells others that this window takes drops
    bool Handle(const XClientMessageEvent& event, DisplayListener& listener);

private:
    void Enter(const XClientMessageEvent& event);
    // Asks the program, which may take its time, and then answers the source.
    void Ask(DragStep step, DisplayListener& listener, std::function<void(DWORD effect)> answer);
    void Tell(const char* message, std::initializer_list<long> numbers);

    Server& mServer;
    Poster mPost;
    Receiver& mReceiver;
    Window mSource = 0;
    Window mTarget = 0;
    std::shared_ptr<const DataOffer> mData;
    DragStep mNext = DragStep::Enter;
    POINT mPoint;
    DWORD mAllowed = 0;
    Worker mWorker; // an own one: the data may come from this program, which makes them with the other
};

} // namespace platform::x11
