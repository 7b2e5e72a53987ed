// Data that the person drags from here to any window on the screen, while a mouse button is held.
#pragma once

#include "platform/display/x11/provider.h"
#include "platform/display/x11/wish.h"

#include <functional>
#include <optional>

namespace platform::x11 {

class Drag
{
public:
    Drag(Server& server, Provider& provider);

    using Taker = std::function<void(DWORD effect)>; // 0: nothing was dropped
    void Start(Window from, std::shared_ptr<const DataOffer> data, DWORD allowed, Taker taker);
    bool IsOn() const { return mTaker != nullptr; }
    // Mouse, keys and answers belong to the drag as long as it is on.
    bool Handle(const XEvent& event);
    // A target that does not answer ends the drag. Answers when to ask again.
    std::optional<RealTime> GiveUp(RealTime now);

private:
    Window FindTarget(POINT point);
    void MoveTo(POINT point, unsigned modifiers, Time time);
    void SendPosition(Time time);
    void Release(Time time);
    void HandleAnswer(const XClientMessageEvent& event);
    void Tell(const char* message, std::initializer_list<long> numbers);
    void ShowEffect();
    void Finish(DWORD effect);

    Server& mServer;
    Provider& mProvider;
    Taker mTaker;
    std::shared_ptr<const DataOffer> mData;
    std::vector<unsigned long> mTypes;
    DWORD mAllowed = 0;
    DWORD mWish = 0; // one of them
    Window mTarget = 0;
    POINT mPoint;
    DWORD mEffect = 0;      // as the target last said
    bool mWaits = false;    // for an answer to the last position
    bool mMoved = false;    // meanwhile
    bool mReleased = false; // the button; the drop waits for the answer
    bool mDropped = false;
    std::optional<RealTime> mPatience;
};

} // namespace platform::x11
