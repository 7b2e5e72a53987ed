// What the X server says: the user's input, and what has become of the windows.
#include "platform/display/x11/x11_display.h"

#include "platform/system/system_values.h"

#include <X11/extensions/Xrandr.h>

#include <algorithm>
#include <utility>

namespace platform {

namespace x11 {

namespace {

constexpr unsigned kMouseButtons = Button1Mask | Button2Mask | Button3Mask;

bool IsSame(const std::vector<Monitor>& a, const std::vector<Monitor>& b)
{
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](const Monitor& one, const Monitor& other) {
        return one.area == other.area && one.work == other.work;
    });
}

} // namespace

void X11Display::Handle(XEvent& event)
{
    if (mPictures.Handle(event))
        return;
    if (event.type == KeyPress || event.type == KeyRelease)
        if (const TopWindow* const top = Find(mGuests.TopOfKeys(event.xkey.window)))
            event.xkey.window = top->Id();
    if (event.type == KeyPress)
        if (const TopWindow* const typed = FindById(event.xkey.window))
            mKeyboard.Prepare(event.xkey, Listener().CaretIn(typed->handle), Listener());
    if (XFilterEvent(&event, None)) { // an input method uses this event
        if (event.type == KeyPress)
            mKeyboard.NoteGiven();
        return;
    }
    if (event.type == MappingNotify) {
        XRefreshKeyboardMapping(&event.xmapping);
        return;
    }
    if (event.type == mMonitorEvent)
        XRRUpdateConfiguration(&event);
    const bool isWorkArea = event.type == PropertyNotify && event.xproperty.window == mServer->root &&
                            event.xproperty.atom == mServer->Name("_NET_WORKAREA");
    if (event.type == mMonitorEvent || isWorkArea ||
        (event.type == ConfigureNotify && event.xconfigure.window == mServer->root)) {
        LookAtMonitors();
        return;
    }
    if (mDrag.Handle(event) || mClipboard->Handle(event) || mMarkedText->Handle(event) || mProvider.Handle(event) ||
        mReceiver.Handle(event))
        return;
    if (mTray.Handle(event)) {
        if (event.type == ButtonPress)
            mFocus.Invite();
        return;
    }

    TopWindow* const window = FindById(event.xany.window);
    if (!window && mGuests.Handle(event, mFocus.Owner()))
        return;
    if (!window) {
        if (event.type == ButtonPress)
            for (const auto& [handle, minimised] : mWindows)
                if (minimised->PressMinimised(event.xbutton.window))
                    return;
        return;
    }
    if (window->Handle(event))
        return;
    if (window->SeePlaceFromMouse(event)) // the program must know the place before it hears of the mouse
        window->ReportNews(Listener(), std::chrono::steady_clock::now());
    switch (event.type) {
    case MotionNotify: {
        // Of several waiting movements only the last one is reported.
        XEvent next;
        while (mWaiting.empty() && XEventsQueued(mServer->display, QueuedAlready) &&
               XPeekEvent(mServer->display, &next) && next.type == MotionNotify)
            XNextEvent(mServer->display, &event);
        NotePointerOver(*window, event.xmotion.state, {event.xmotion.x_root, event.xmotion.y_root});
        Listener().OnMouseMove({event.xmotion.x_root, event.xmotion.y_root});
        break;
    }
    case EnterNotify:
    case LeaveNotify:
        if (event.xcrossing.mode != NotifyNormal)
            mKeyboard.NoteGrab();
        if (event.xcrossing.mode == NotifyGrab)
            break; // the pointer has not moved
        if (event.type == LeaveNotify && !(event.xcrossing.state & kMouseButtons) && !mIsCaptured)
            NotePointerOver(0);
        else
            NotePointerOver(*window, event.xcrossing.state, {event.xcrossing.x_root, event.xcrossing.y_root});
        Listener().OnMouseMove({event.xcrossing.x_root, event.xcrossing.y_root});
        break;
    case ButtonPress:
    case ButtonRelease: HandleButton(event.xbutton, *window); break;
    case KeyPress:
    case KeyRelease: mKeyboard.Handle(event.xkey, Listener()); break;
    case FocusIn:
    case FocusOut: HandleFocus(event.xfocus, *window); break;
    case ClientMessage: HandleMessage(event.xclient, *window); break;
    default: break;
    }
}

void X11Display::NotePointerOver(HWND window)
{
    if (mPointerOver != window)
        Listener().OnPointerOver(window);
    mPointerOver = window;
}

// While a button is held or the mouse is captured, events name the window that has the mouse, so the one under the
// pointer must be found.
void X11Display::NotePointerOver(const TopWindow& reported, unsigned buttons, POINT point)
{
    if (!mIsCaptured && !(buttons & kMouseButtons)) {
        NotePointerOver(reported.handle);
        return;
    }
    int x = 0;
    int y = 0;
    Window under = None;
    XTranslateCoordinates(mServer->display, mServer->root, mServer->root, point.x, point.y, &x, &y, &under);
    const auto found =
        std::find_if(mWindows.begin(), mWindows.end(), [&](const auto& one) { return one.second->Frame() == under; });
    NotePointerOver(under && found != mWindows.end() ? found->first : 0);
}

void X11Display::HandleButton(const XButtonEvent& event, TopWindow& window)
{
    const POINT point = {event.x_root, event.y_root};
    const bool down = event.type == ButtonPress;
    mPressedSince = down ? event.time : CurrentTime;
    if (down)
        mFocus.Invite();
    NotePointerOver(window, event.state, point);
    if (event.button == Button1 && mManagedMove.IsUnderWay()) {
        if (!down)
            return; // it is reported when the window has its final place
        mManagedMove.End();
        Listener().OnMouseButton(MouseButton::Left, false, point);
    }
    // Without a window manager, a click must give the window the focus.
    if (down && mFocus.Owner() != window.handle && !window.IsPassive() && !mServer->HasManager())
        window.Activate();
    switch (event.button) {
    case 1: Listener().OnMouseButton(MouseButton::Left, down, point); break;
    case 2: Listener().OnMouseButton(MouseButton::Middle, down, point); break;
    case 3: Listener().OnMouseButton(MouseButton::Right, down, point); break;
    case 8: Listener().OnMouseButton(MouseButton::Back, down, point); break;
    case 9: Listener().OnMouseButton(MouseButton::Forward, down, point); break;
    // The wheel: one press for each notch.
    case 4:
    case 5:
        if (down)
            Listener().OnMouseWheel(event.button == 4 ? 120 : -120, point);
        break;
    default: break;
    }
}

void X11Display::HandleMessage(const XClientMessageEvent& event, TopWindow& window)
{
    if (mDropSite.Handle(event, Listener()) || event.message_type != mServer->Name("WM_PROTOCOLS"))
        return;
    const auto what = static_cast<Atom>(event.data.l[0]);
    if (what == mServer->Name("WM_DELETE_WINDOW"))
        Listener().OnCloseRequest(window.handle);
    if (what == mServer->Name("_NET_WM_PING")) { // the manager checks whether the program still responds
        XEvent answer{};
        answer.xclient = event;
        answer.xclient.window = mServer->root;
        XSendEvent(mServer->display, mServer->root, False, SubstructureRedirectMask | SubstructureNotifyMask, &answer);
    }
}

void X11Display::HandleFocus(const XFocusChangeEvent& event, TopWindow& window)
{
    if (event.type == FocusIn)
        mKeyboard.CatchUp(Listener());
    if (event.mode != NotifyNormal)
        mKeyboard.NoteGrab();
    // The focus is not lost when a manager grabs the keyboard for a moment, and the pointer alone does not give it.
    if (event.mode == NotifyGrab || event.mode == NotifyUngrab || event.detail == NotifyPointer)
        return;
    // When a guest in the window gets the keys, the window keeps the focus for the program.
    if (event.type == FocusOut && event.detail == NotifyInferior)
        return;
    if (event.type == FocusIn) {
        mFocus.Gain(window.handle);
        window.DemandAttention(false);
        window.LetGo(false);
        mKeyboard.GainFocus(window.Id(), Listener());
        // Managers give the focus to the top-level window, even at every click, so it must be passed on to the guest.
        if (event.detail != NotifyVirtual && event.detail != NotifyNonlinearVirtual)
            mGuests.PassFocusOn(mFocus.Owner());
    } else if (mFocus.Lose(window.handle, true)) {
        mKeyboard.LoseFocus(window.Id());
    }
}

// Returns when this must be called again, if something is still waiting.
std::optional<RealTime> X11Display::Report(RealTime now)
{
    std::optional<RealTime> next;
    const auto note = [&](std::optional<RealTime> due) {
        if (due && (!next || *due < *next))
            next = due;
    };
    note(mDrag.GiveUp(now));
    note(mKeyboard.GetReady(now));
    if (!mWaiting.empty())
        note(now + std::chrono::milliseconds(50)); // to look whether the input method has used the keys
    note(mTray.ShowTip(now));
    // States are reported before the focus, because a minimised window could not take it.
    for (const auto& [handle, window] : mWindows)
        note(window->ReportNews(Listener(), now));
    UpdateWaiting();
    if (const std::optional<POINT> release = mManagedMove.TakeRelease(now))
        Listener().OnMouseButton(MouseButton::Left, false, *release);
    if (mManagedMove.IsUnderWay())
        note(mManagedMove.NextLook());
    if (const std::optional<HWND> owner = mFocus.TakeNews(now)) {
        if (*owner == 0)
            mKeyboard.ReleaseAll(Listener());
        Listener().OnFocusChanged(*owner);
    }
    note(mFocus.NextNews());
    return next;
}

void X11Display::LookAtMonitors()
{
    std::vector<Monitor> monitors = ReadMonitors(*mServer);
    if (IsSame(monitors, Monitors()))
        return;
    SetMonitors(std::move(monitors));
    if (mListener)
        Listener().OnMonitorsChanged();
}

} // namespace x11

} // namespace platform
