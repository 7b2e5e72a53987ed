/*
 * Runs the source side of an XDND drag. Start grabs the pointer and offers the data as a
 * selection; Handle then feeds motion, the button release, keys and the target's messages into one
 * shared state. A target must answer one position before it gets the next, so a release may have
 * to wait for that answer. Finish ends the drag and tells the taker the effect. GiveUp has to be
 * called again at the time it returns, or a silent target would keep a released drag going.
 */
#include "platform/display/x11/drag.h"

#include "platform/display/x11/drag_effects.h"

#include <X11/Xatom.h>
#include <X11/Xcursor/Xcursor.h>
#include <X11/cursorfont.h>
#include <X11/keysym.h>

#include <algorithm>
#include <utility>

namespace platform::x11 {

namespace {

// Counted from the first release, so it covers both the answer to the last position and the
// target's work after the drop.
constexpr std::chrono::seconds kTargetTimeout{10};
// ShowEffect must pass the same mask as the grab in Start, because changing the cursor of a grab
// also sets its event mask anew.
constexpr unsigned kMouse = ButtonPressMask | ButtonReleaseMask | PointerMotionMask;

// Of several effect bits, move wins over link and link over copy: 3 gives the move cursor. If the
// theme lacks the cursor, the standard cursor font supplies one. The caller must free the result.
Cursor CursorFor(Display* display, DWORD effect)
{
    const char* const name = effect & kMoveEffect   ? "dnd-move"
                             : effect & kLinkEffect ? "dnd-link"
                             : effect               ? "dnd-copy"
                                                    : "dnd-no-drop";
    const Cursor themed = XcursorLibraryLoadCursor(display, name);
    return themed ? themed : XCreateFontCursor(display, effect ? XC_hand2 : XC_circle);
}

// Returns the effect that the user chooses with Shift and Ctrl.
DWORD ChosenEffect(unsigned modifiers)
{
    switch (modifiers & (ShiftMask | ControlMask)) {
    case ShiftMask | ControlMask: return kLinkEffect;
    case ShiftMask: return kMoveEffect;
    case ControlMask: return kCopyEffect;
    default: return 0;
    }
}

} // namespace

Drag::Drag(Server& server, Provider& provider)
    : mServer(server)
    , mProvider(provider)
{
}

void Drag::Start(Window from, std::shared_ptr<const DataOffer> data, DWORD allowed, Taker taker)
{
    // The grab brings pointer events here even over windows of other programs. If it fails or a
    // drag is already on, the new taker hears 0 before Start returns.
    if (IsOn() || XGrabPointer(mServer.display, from, False, kMouse, GrabModeAsync, GrabModeAsync, None, None,
                               CurrentTime) != GrabSuccess) {
        taker(0);
        return;
    }
    mTaker = std::move(taker);
    mData = std::move(data);
    mAllowed = allowed;
    mTarget = 0;
    mEffect = 0;
    mWaits = mMoved = mReleased = mDropped = false;
    mProvider.Own(mServer.Name("XdndSelection"), mData);
    mTypes = mProvider.TargetsOf(mServer.Name("XdndSelection"));
    // The messages name the helper window as the source, so targets look there for the full list;
    // XdndEnter itself has room for three types.
    mServer.WriteNumbers(mServer.helper, "XdndTypeList", XA_ATOM, mTypes);
    ShowEffect();
    // The target under the pointer hears of the drag at once, without waiting for a movement.
    const auto [point, modifiers] = mServer.ReadPointer();
    MoveTo(point, modifiers, CurrentTime);
    if (!(modifiers & (Button1Mask | Button2Mask | Button3Mask)))
        Release(CurrentTime); // the button was released before the drag started
}

// Returns the outermost window at that place which accepts drops. The search goes inwards, because managers put windows
// into frames that do not accept any.
Window Drag::FindTarget(POINT point)
{
    Window at = mServer.root;
    for (;;) {
        int x = 0;
        int y = 0;
        Window child = 0;
        if (!XTranslateCoordinates(mServer.display, mServer.root, at, point.x, point.y, &x, &y, &child) || !child)
            return 0;
        at = child;
        if (!mServer.ReadNumbers(at, "XdndAware").empty())
            return at;
    }
}

void Drag::MoveTo(POINT point, unsigned modifiers, Time time)
{
    mPoint = point;
    // A choice that is not allowed falls back to copying: Shift with mAllowed 1 gives 2 & 1 = 0,
    // so mChosen becomes 1. If copying is not allowed either, mChosen takes all allowed bits, and
    // ActionOf picks one.
    mChosen = ChosenEffect(modifiers) & mAllowed;
    if (!mChosen)
        mChosen = mAllowed & kCopyEffect ? kCopyEffect : mAllowed;
    const long self = static_cast<long>(mServer.helper);
    if (const Window target = FindTarget(point); target != mTarget) {
        if (mTarget)
            mServer.SendClientMessage(mTarget, "XdndLeave", {self, 0});
        mTarget = target;
        // An answer still due from the old target must not hold up the first position for the new
        // one.
        mWaits = mMoved = false;
        mEffect = 0;
        ShowEffect();
        const auto type = [&](size_t index) { return index < mTypes.size() ? static_cast<long>(mTypes[index]) : 0; };
        // The top byte holds the version, and bit 0 says that the full list must be read from the
        // property: four types give 0x05000001.
        if (mTarget)
            mServer.SendClientMessage(
                mTarget, "XdndEnter",
                {self, static_cast<long>(kDragVersion << 24 | (mTypes.size() > 3)), type(0), type(1), type(2)});
    }
    SendPosition(time);
}

// Only one position is sent at a time. A busy target gets the latest one after it has answered.
void Drag::SendPosition(Time time)
{
    // If an answer is still due, this notes the movement, and HandleAnswer sends the newest place
    // later.
    mMoved = mWaits;
    if (!mTarget || mWaits)
        return;
    mWaits = true;
    // The place is packed into one number: (300, 200) becomes 300 * 65536 + 200 = 19661000.
    mServer.SendClientMessage(mTarget, "XdndPosition",
                              {static_cast<long>(mServer.helper), 0, mPoint.x << 16 | mPoint.y, static_cast<long>(time),
                               static_cast<long>(ActionOf(mServer, mChosen))});
}

// May run twice in one drag: at the release, and again from HandleAnswer when the awaited answer
// has come. The second run keeps the first deadline.
void Drag::Release(Time time)
{
    XUngrabPointer(mServer.display, time);
    mReleased = true;
    if (!mTimeout)
        mTimeout = std::chrono::steady_clock::now() + kTargetTimeout;
    if (mWaits)
        return; // the target's answer decides whether the data is dropped
    const long self = static_cast<long>(mServer.helper);
    // After the drop, the data must stay available until XdndFinished or the timeout, so Finish is
    // not called here.
    if (mTarget && mEffect) {
        mDropped = true;
        mServer.SendClientMessage(mTarget, "XdndDrop", {self, 0, static_cast<long>(time)});
        return;
    }
    if (mTarget)
        mServer.SendClientMessage(mTarget, "XdndLeave", {self, 0});
    Finish(0);
}

void Drag::HandleAnswer(const XClientMessageEvent& event)
{
    if (static_cast<Window>(event.data.l[0]) != mTarget)
        return; // an answer of a target that the pointer has left
    if (event.message_type == mServer.Name("XdndFinished")) {
        Finish(event.data.l[1] & 1 ? EffectOf(mServer, static_cast<Atom>(event.data.l[2])) : 0);
        return;
    }
    mWaits = false;
    // An action outside mAllowed counts as a refusal, so a release would then send XdndLeave
    // instead of a drop.
    const DWORD effect = event.data.l[1] & 1 ? EffectOf(mServer, static_cast<Atom>(event.data.l[4])) & mAllowed : 0;
    if (std::exchange(mEffect, effect) != effect)
        ShowEffect();
    // This sets mWaits again, so a release that is pending waits until the target has judged the
    // final place.
    if (mMoved)
        SendPosition(CurrentTime);
    if (mReleased && !mWaits && !mDropped)
        Release(CurrentTime);
}

bool Drag::Handle(const XEvent& event)
{
    if (!IsOn())
        return false;
    switch (event.type) {
    case MotionNotify:
        if (!mReleased)
            MoveTo({event.xmotion.x_root, event.xmotion.y_root}, event.xmotion.state, event.xmotion.time);
        return true;
    case ButtonRelease:
        if (!mReleased)
            Release(event.xbutton.time);
        return false; // the program must also know of the release
    case KeyPress: {
        XKeyEvent key = event.xkey;
        const KeySym symbol = XLookupKeysym(&key, 0);
        if (IsModifierKey(symbol))
            return false; // with these keys, the user chooses between copying and moving
        // Clearing the effect and the wait makes Release send XdndLeave and finish with 0. After
        // the drop it is too late to cancel, and the key is just swallowed.
        if (symbol == XK_Escape && !mDropped) {
            mEffect = 0;
            mWaits = false;
            Release(key.time);
        }
        return true;
    }
    case ClientMessage:
        if (event.xclient.message_type != mServer.Name("XdndStatus") &&
            event.xclient.message_type != mServer.Name("XdndFinished"))
            return false;
        HandleAnswer(event.xclient);
        return true;
    default: return false;
    }
}

// There is no deadline before the release, so a slow target does not end a drag while the button
// is held.
std::optional<RealTime> Drag::GiveUp(RealTime now)
{
    if (mTimeout && now >= *mTimeout)
        Finish(0);
    return mTimeout;
}

void Drag::ShowEffect()
{
    // The release has ended the grab, so there is no cursor left to change.
    if (mReleased)
        return;
    const Cursor cursor = CursorFor(mServer.display, mEffect);
    XChangeActivePointerGrab(mServer.display, kMouse, cursor, CurrentTime);
    // The server keeps the cursor for as long as the grab uses it.
    XFreeCursor(mServer.display, cursor);
}

void Drag::Finish(DWORD effect)
{
    mProvider.Own(mServer.Name("XdndSelection"), nullptr);
    mData.reset();
    mTimeout.reset();
    // The taker is cleared before it is called, so IsOn is already false inside it and it can
    // start another drag.
    std::exchange(mTaker, nullptr)(effect);
}

} // namespace platform::x11
