// Data that the user drags from this program to any window on the screen, with a mouse button pressed.
#pragma once

#include "platform/display/x11/managed_value.h"
#include "platform/display/x11/provider.h"

#include <functional>
#include <optional>

namespace platform::x11 {

class Drag
{
public:
    Drag(Server& server, Provider& provider);

    using Taker = std::function<void(DWORD effect)>; // effect 0: nothing was dropped
    void Start(Window from, std::shared_ptr<const DataOffer> data, DWORD allowed, Taker taker);
    bool IsOn() const { return mTaker != nullptr; }
    // While a drag is in progress, it handles all mouse events, keys and answers of targets.
    bool Handle(const XEvent& event);
    // Ends the drag when the target does not answer. Returns when to call this again.
    std::optional<RealTime> GiveUp(RealTime now);

private:
    Window FindTarget(POINT point);
    void MoveTo(POINT point, unsigned modifiers, Time time);
    void SendPosition(Time time);
    void Release(Time time);
    void HandleAnswer(const XClientMessageEvent& event);
    void ShowEffect();
    void Finish(DWORD effect);

    Server& mServer;
    Provider& mProvider;
    Taker mTaker;
    std::shared_ptr<const DataOffer> mData;
    std::vector<unsigned long> mTypes;
    DWORD mAllowed = 0;
    DWORD mChosen = 0; // the effect that the user has chosen with the keyboard; 0: none
    Window mTarget = 0;
    POINT mPoint;
    DWORD mEffect = 0;      // the target's last answer
    bool mWaits = false;    // for the answer to the last position
    bool mMoved = false;    // the pointer has moved since the last position was sent
    bool mReleased = false; // the button is released; the drop waits for the target's answer
    bool mDropped = false;
    std::optional<RealTime> mTimeout; // for the answer of the target after the release
};

} // namespace platform::x11
