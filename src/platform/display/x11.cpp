#include "platform/display/x11.h"

#include "platform/display/x11/x11_display.h"

#include "platform/draw/surface.h"
#include "platform/system/code_pages.h"

#include <X11/Xatom.h>
#include <X11/extensions/Xrandr.h>

#include <algorithm>
#include <cstdlib>
#include <future>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>
#include <utility>

namespace platform {

namespace x11 {

X11Display::X11Display(std::unique_ptr<Server> server)
    : mServer(std::move(server))
    , mWakeUp(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))
    , mKeyboard(*mServer)
    , mCursors(*mServer)
    , mPictures(*mServer)
    , mReceiver(*mServer, [this](Task task) { Post(std::move(task)); })
    , mProvider(
          *mServer, [this](Task task) { Post(std::move(task)); }, mWorker)
    , mClipboard(std::make_shared<Clipboard>(
          *mServer, [this](Task task) { Post(std::move(task)); }, mReceiver, mProvider, mServer->Name("CLIPBOARD")))
    , mMarkedText(std::make_shared<Clipboard>(
          *mServer, [this](Task task) { Post(std::move(task)); }, mReceiver, mProvider, XA_PRIMARY))
    , mDrag(*mServer, mProvider)
    , mDropSite(
          *mServer, [this](Task task) { Post(std::move(task)); }, mReceiver)
    , mGuests(*mServer)
    , mTray(*mServer)
    , mManagedMove(*mServer)
    , mMonitorEvent(WatchMonitors(*mServer))
{
    SetMonitors(ReadMonitors(*mServer));
    SetScreenDpi(ReadResolution(*mServer));
    mThread = std::thread([this] { Run(); });
}

void X11Display::Stop()
{
    if (!mThread.joinable() || mThread.get_id() == std::this_thread::get_id())
        return;
    mClipboard->Close();
    mMarkedText->Close();
    {
        const std::lock_guard guard(mLock);
        mbEnds = true;
    }
    Post([] {});
    mThread.join();
}

X11Display::~X11Display()
{
    Stop();
    for (const auto& [handle, window] : mWindows)
        mKeyboard.Forget(window->Id());
    mWindows.clear();
    close(mWakeUp);
}

// --- The thread -----------------------------------------------------------------------------------------------------

void X11Display::Post(Task task)
{
    bool isFirst = false;
    {
        const std::lock_guard guard(mLock);
        isFirst = mTasks.empty();
        mTasks.push_back(std::move(task));
    }
    if (isFirst)
        eventfd_write(mWakeUp, 1);
}

// Does it on this thread, unless the display's thread is awake or has something to do, which comes first. Returns
// whether it did. `send` may not call the listener.
bool X11Display::SendAtOnce(const std::function<void()>& send)
{
    const std::unique_lock connection(mConnection, std::try_to_lock);
    if (!connection || XEventsQueued(mServer->display, QueuedAlready))
        return false;
    {
        const std::lock_guard guard(mLock);
        if (mbEnds || !mTasks.empty())
            return false;
    }
    send();
    // This sends what was written. It may also read events, which the display's thread would not notice in its sleep.
    if (XPending(mServer->display))
        eventfd_write(mWakeUp, 1);
    return true;
}

void X11Display::RunTasks()
{
    std::vector<Task> tasks;
    {
        const std::lock_guard guard(mLock);
        tasks.swap(mTasks);
    }
    for (const Task& task : tasks)
        task();
}

void X11Display::Run()
{
    std::unique_lock connection(mConnection);
    for (;;) {
        RunTasks();
        while (XPending(mServer->display)) {
            XEvent event;
            XNextEvent(mServer->display, &event);
            if (MustWait(event))
                mWaiting.push_back(event);
            else
                Handle(event);
        }
        while (!mWaiting.empty() && !AwaitsKeys(mWaiting.front())) {
            XEvent event = mWaiting.front();
            mWaiting.pop_front();
            Handle(event);
        }
        const std::optional<RealTime> next = Report(std::chrono::steady_clock::now());
        for (const auto& [handle, window] : mWindows)
            if (!window->damage.IsEmpty() && window->IsOnScreen())
                mPictures.Show(*window, Listener());
        // Cursors come after the windows, because finding a cursor's picture in a theme takes time.
        if (const auto cursor = std::exchange(mWantedCursor, {}))
            ShowCursor(*cursor);
        {
            const std::lock_guard guard(mLock);
            if (mbEnds)
                return;
            if (!mTasks.empty())
                continue;
        }
        XFlush(mServer->display);
        if (!XEventsQueued(mServer->display, QueuedAlready) && !WriteIcons())
            Sleep(next, connection);
    }
}

// A press of the mouse must not overtake a key that is still with the input method.
bool X11Display::AwaitsKeys(const XEvent& event)
{
    return event.type == ButtonPress && !mKeyboard.FinishText(std::chrono::steady_clock::now(), Listener());
}

// Behind a press that waits, the user's later input waits, too. Keys that he typed before it come back from the input
// method.
bool X11Display::MustWait(const XEvent& event)
{
    if (mWaiting.empty())
        return AwaitsKeys(event);
    if (event.type == KeyPress || event.type == KeyRelease)
        return event.xkey.keycode && static_cast<int32_t>(event.xkey.time - mWaiting.front().xbutton.time) > 0;
    return event.type == ButtonPress || event.type == ButtonRelease || event.type == MotionNotify;
}

bool X11Display::WriteIcons()
{
    return std::any_of(mWindows.begin(), mWindows.end(), [](const auto& one) { return one.second->WriteIcons(); });
}

void X11Display::Sleep(std::optional<RealTime> until, std::unique_lock<std::mutex>& connection)
{
    pollfd descriptors[] = {{ConnectionNumber(mServer->display), POLLIN, 0}, {mWakeUp, POLLIN, 0}};
    int patience = -1;
    if (until) {
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(*until - std::chrono::steady_clock::now());
        patience = static_cast<int>(std::max<int64_t>(left.count(), 0));
    }
    connection.unlock();
    poll(descriptors, 2, patience);
    connection.lock();
    eventfd_t count = 0;
    if (descriptors[1].revents)
        eventfd_read(mWakeUp, &count);
}

void X11Display::Finish()
{
    if (SendAtOnce([this] { mPictures.Wait(); }))
        return;
    std::promise<void> done;
    // Presented pictures are drawn before the second task runs.
    Post([&] {
        Post([&] {
            XSync(mServer->display, False);
            done.set_value();
        });
    });
    done.get_future().wait();
}

// --- What the program says ------------------------------------------------------------------------------------------

TopWindow* X11Display::Find(HWND window)
{
    const auto found = mWindows.find(window);
    return found == mWindows.end() ? nullptr : found->second.get();
}

TopWindow* X11Display::FindById(Window id)
{
    const auto found =
        std::find_if(mWindows.begin(), mWindows.end(), [&](const auto& one) { return one.second->Id() == id; });
    return found == mWindows.end() ? nullptr : found->second.get();
}

template <class Do> void X11Display::For(HWND handle, Do&& action)
{
    Post([this, handle, action = std::forward<Do>(action)] {
        if (TopWindow* const window = Find(handle))
            action(*window);
    });
}

void X11Display::SetListener(DisplayListener* listener)
{
    mListener = listener;
    if (!listener)
        return;
    Post([this] { // the mouse may rest for a long time, so its first place is asked for
        Window unused = None;
        int x = 0, y = 0, inWindow = 0;
        unsigned buttons = 0;
        NotePointerOver(0);
        if (XQueryPointer(mServer->display, mServer->root, &unused, &unused, &x, &y, &inWindow, &inWindow, &buttons))
            Listener().OnMouseMove({x, y});
    });
}

void X11Display::Create(HWND handle, DisplayWindowKind kind, HWND owner, const RECT& rect)
{
    Post([=, this] {
        const TopWindow* const ownerWindow = Find(owner);
        auto window = std::make_unique<TopWindow>(*mServer, handle, kind, ownerWindow ? ownerWindow->Id() : None, rect);
        XDefineCursor(mServer->display, window->Id(), mCursor);
        mDropSite.Announce(window->Id());
        mWindows[handle] = std::move(window);
    });
}

void X11Display::Destroy(HWND handle)
{
    For(handle, [=, this](TopWindow& window) {
        mKeyboard.Forget(window.Id());
        mGuests.Leave(handle);
        mTray.RemoveAll(handle);
        mPictures.Forget(handle);
        window.LetGo(true);
        UpdateWaiting();
        mFocus.Lose(handle, false);
        mWindows.erase(handle);
    });
}

void X11Display::Place(HWND handle, const RECT& rect)
{
    For(handle, [=](TopWindow& window) { window.Place(rect); });
}

// The order is read when the task runs, because it may have changed since. It only counts windows that still exist.
void X11Display::Restack(HWND handle, HWND)
{
    For(handle, [this](TopWindow& window) { RestackNow(window); });
}

void X11Display::RestackNow(TopWindow& window)
{
    const std::vector<ShownWindow> shown = Listener().ShownWindows();
    const auto self =
        std::find_if(shown.begin(), shown.end(), [&](const ShownWindow& one) { return one.window == window.handle; });
    if (self == shown.end())
        return;
    // A manager keeps topmost windows in a layer of their own, and owned windows above their owner. It does not know
    // passive windows. So a window can only be placed below those that the manager treats alike.
    const bool isManaged = !window.IsPassive() && mServer->HasManager();
    const auto isInReach = [&](const TopWindow& other) {
        return !isManaged ||
               (!other.IsPassive() && other.IsTopmost() == window.IsTopmost() && !other.BelongsTo(window));
    };
    const TopWindow* above = nullptr;
    for (auto next = self + 1; next != shown.end() && !above; ++next)
        if (const TopWindow* const other = Find(next->window); other && isInReach(*other))
            above = other;
    if (above && !above->IsOnScreen())
        above = nullptr;
    // The manager raises windows with their owner. It decides itself whether a window to which it gives the focus is
    // raised. Some managers give the focus to each window that is raised, or restore the minimised ones that it owns.
    const TopWindow* const owner = FindById(window.Owner());
    const bool isRaised = (owner && owner->IsOnScreen()) || mFocus.Owner() == window.handle;
    if (above || !isManaged || !(isRaised || IsUserElsewhere()))
        window.Restack(above);
}

void X11Display::Show(HWND handle, bool visible)
{
    For(handle, [=, this](TopWindow& window) {
        if (visible)
            RestackNow(window);
        const bool hadFocus = !visible && mFocus.Lose(handle, false);
        if (hadFocus)
            mKeyboard.LoseFocus(window.Id());
        if (visible && IsUserElsewhere())
            window.StayBack();
        TopWindow* const owner = FindById(window.Owner());
        const bool returnsFocus = hadFocus && owner && owner->IsOnScreen() && window.Holds(*owner);
        window.LetGo(!visible);
        // When a modal window goes, managers look for another one that takes the keyboard. Without a hint, that can be
        // one of another program, where the user was before.
        if (!visible)
            UpdateWaiting();
        if (returnsFocus)
            owner->Activate();
        window.Show(visible);
    });
}

void X11Display::UpdateWaiting()
{
    const auto isHeld = [this](const TopWindow& window) {
        return std::ranges::any_of(mWindows, [&](const auto& other) { return other.second->Holds(window); });
    };
    for (const auto& [handle, window] : mWindows)
        window->SetWaiting(!window->IsPassive() && isHeld(*window));
}

void X11Display::Activate(HWND handle)
{
    For(handle, [=, this](TopWindow& window) {
        if (window.IsPassive())
            return;
        if (IsUserElsewhere()) {
            window.DemandAttention(true);
            return;
        }
        // The program leaves a modal window just before it closes it.
        for (const auto& [other, one] : mWindows)
            one->LetGo(one->IsModalFor(window));
        UpdateWaiting();
        for (const auto& [other, one] : mWindows)
            one->LeaveFocus();
        window.Activate();
        mFocus.Ask(handle);
    });
}

// Letters that the user types in another program must not go to a window that appears here.
bool X11Display::IsUserElsewhere()
{
    if (mFocus.IsInvited() || (!mFocus.IsElsewhere() && !mFocus.IsLeaving()))
        return false;
    // The focus may just be moving on to another window of this program. When all windows are minimised, nobody has it,
    // or the desktop itself.
    const std::vector<unsigned long> active = mServer->ReadNumbers(mServer->root, "_NET_ACTIVE_WINDOW");
    if (active.empty())
        return mFocus.IsElsewhere();
    if (!active[0] || FindById(active[0]))
        return false;
    const std::vector<unsigned long> kinds = mServer->ReadNumbers(active[0], "_NET_WM_WINDOW_TYPE");
    return std::ranges::find(kinds, mServer->Name("_NET_WM_WINDOW_TYPE_DESKTOP")) == kinds.end();
}

void X11Display::SetOwner(HWND handle, HWND owner)
{
    For(handle, [=, this](TopWindow& window) {
        const TopWindow* const above = Find(owner);
        window.SetOwner(above ? above->Id() : None);
    });
}

void X11Display::SetTraits(HWND handle, const WindowTraits& traits)
{
    For(handle, [=, this](TopWindow& window) {
        const bool wasTopmost = window.IsTopmost();
        window.SetTraits(traits);
        if (wasTopmost != window.IsTopmost())
            RestackNow(window);
    });
}

void X11Display::SetState(HWND handle, ShownState state)
{
    For(handle, [=, this](TopWindow& window) {
        const bool comesBack = window.SetState(state);
        TopWindow* const front = comesBack ? Find(mFocus.Keep()) : nullptr;
        if (!front || front == &window)
            return;
        // Managers raise each window that comes back, and some also give it the focus. The program asks for that where
        // it wants it.
        front->Activate();
        front->Restack(nullptr);
    });
}

void X11Display::SetTitle(HWND handle, std::u16string_view title)
{
    For(handle, [text = std::u16string(title)](TopWindow& window) { window.SetTitle(text); });
}

void X11Display::SetIcon(HWND handle, HICON icon)
{
    For(handle, [=](TopWindow& window) { window.SetIcon(icon); });
}

void X11Display::SetShape(HWND handle, const Region* shape)
{
    std::optional<Region> copy;
    if (shape)
        copy = *shape;
    For(handle, [copy](TopWindow& window) { window.SetShape(copy ? &*copy : nullptr); });
}

void X11Display::Present(HWND handle, const Region& area)
{
    std::vector<Pictures::Copy> copies = mPictures.Take(handle, area, Listener());
    if (copies.empty())
        For(handle, [area](TopWindow& window) { window.damage.Unite(area); });
    else if (!SendAtOnce([&] { mPictures.Show(Find(handle), copies); }))
        Post([=, this, copies = std::move(copies)] { mPictures.Show(Find(handle), copies); });
}

bool X11Display::Move(HWND handle, const PictureMove& move)
{
    For(handle, [move](TopWindow& window) { window.Move(move); });
    return true;
}

void X11Display::SetCursor(HCURSOR cursor)
{
    Post([=, this] { mWantedCursor = cursor; });
}

void X11Display::ShowCursor(HCURSOR cursor)
{
    XFlush(mServer->display);
    mCursor = mCursors.Find(cursor);
    for (const auto& [handle, window] : mWindows)
        XDefineCursor(mServer->display, window->Id(), mCursor);
}

void X11Display::Capture(HWND handle)
{
    Post([=, this] {
        constexpr unsigned kEvents =
            ButtonPressMask | ButtonReleaseMask | PointerMotionMask | EnterWindowMask | LeaveWindowMask;
        mIsCaptured = handle != 0;
        const TopWindow* const window = Find(handle);
        const auto hold = [&](Time since) {
            return XGrabPointer(mServer->display, window->Id(), True, kEvents, GrabModeAsync, GrabModeAsync, None, None,
                                since);
        };
        if (!window)
            XUngrabPointer(mServer->display, CurrentTime);
        else if (hold(mPressedSince) == GrabInvalidTime) // another program had the mouse since then
            hold(CurrentTime);
        MoveGuestFocus([this] { mGuests.SetHeld(mIsCaptured); });
    });
}

DWORD X11Display::Drag(const DataOffer& data, DWORD allowed)
{
    const auto promise = std::make_shared<std::promise<DWORD>>();
    Post([=, this, copy = std::make_shared<const DataOffer>(data)] {
        const TopWindow* from = Find(mPointerOver.value_or(0));
        for (const auto& [handle, window] : mWindows)
            if (!from && window->IsOnScreen())
                from = window.get();
        if (from)
            mDrag.Start(from->Id(), copy, allowed, [promise](DWORD effect) { promise->set_value(effect); });
        else
            promise->set_value(0);
    });
    return promise->get_future().get();
}

void X11Display::AddGuest(HWND guest, std::function<void(unsigned long place)> onReady)
{
    Post([=, this] {
        const Window place = mGuests.Add(guest);
        XSync(mServer->display, False); // another program will look for this window next
        onReady(place);
    });
}

void X11Display::PlaceGuest(HWND guest, HWND top, const RECT& rect, const Region& seen, bool takesMouse)
{
    For(top, [=, this](TopWindow& window) {
        const bool appears = mGuests.Place(guest, top, window.Id(), rect, seen, takesMouse);
        if (appears || mGuests.HasFocusIn(mFocus.Owner()))
            mGuests.PassFocusOn(mFocus.Owner());
    });
}

void X11Display::FocusGuest(HWND guest)
{
    Post([=, this] { MoveGuestFocus([=, this] { mGuests.SetFocused(guest); }); });
}

void X11Display::MoveGuestFocus(const std::function<void()>& change)
{
    const bool hadFocus = mGuests.HasFocusIn(mFocus.Owner());
    change();
    const bool hasFocus = mGuests.HasFocusIn(mFocus.Owner());
    const TopWindow* const front = Find(mFocus.Owner());
    if (hadFocus && !hasFocus && front)
        XSetInputFocus(mServer->display, front->Id(), RevertToParent, CurrentTime);
    if (hadFocus || hasFocus)
        mGuests.PassFocusOn(mFocus.Owner());
}

void X11Display::RemoveGuest(HWND guest)
{
    Post([=, this] { mGuests.Remove(guest); });
}

bool X11Display::LetUserMove(HWND handle, POINT pointer)
{
    if (!mManagedMove.IsPossible())
        return false;
    mManagedMove.Announce();
    For(handle, [=, this](TopWindow& window) { mManagedMove.Start(window.Id(), window.Rect(), pointer); });
    return true;
}

void X11Display::Beep(int pitch, int milliseconds)
{
    Post([=, this] {
        XKeyboardControl bell{};
        const auto set = [&](int hertz, int length) {
            bell.bell_pitch = std::clamp(hertz, -1, 20000);
            bell.bell_duration = std::clamp(length, -1, 10000);
            XChangeKeyboardControl(mServer->display, KBBellPitch | KBBellDuration, &bell);
        };
        set(pitch, milliseconds);
        XBell(mServer->display, 0);
        set(-1, -1);
    });
}

void X11Display::ShowTrayIcon(HWND window, UINT number, const TrayIcon* icon)
{
    Post([=, this, copy = icon ? std::optional(*icon) : std::nullopt] {
        if (copy)
            mTray.Show({window, number}, *copy);
        else
            mTray.Remove({window, number});
    });
}

static std::weak_ptr<X11Display> gInUse;

} // namespace x11

bool UseX11Display(const char* name)
{
    std::unique_ptr<x11::Server> server = x11::Server::Connect(name);
    if (!server)
        return false;
    const auto display = std::make_shared<x11::X11Display>(std::move(server));
    x11::gInUse = display;
    // The X library is freed when the process ends, and no thread may be using it then.
    static const int registered = std::atexit([] {
        if (const std::shared_ptr<x11::X11Display> last = x11::gInUse.lock())
            last->Stop();
    });
    static_cast<void>(registered);
    SetDisplay(display);
    return true;
}

void LeaveX11Clipboard()
{
    if (const std::shared_ptr<x11::X11Display> display = x11::gInUse.lock())
        display->LeaveClipboard();
}

void FinishX11Drawing()
{
    if (const std::shared_ptr<x11::X11Display> display = x11::gInUse.lock())
        display->Finish();
}

} // namespace platform
