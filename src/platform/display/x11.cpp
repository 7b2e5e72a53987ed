// The display's thread uses the connection to the X server. It sleeps until there are events from the server or calls
// from the program, which are queued as tasks. While it sleeps, threads that draw send their pictures themselves:
// waking it up takes longer than most drawing.
#include "platform/display/x11.h"

#include "platform/display/display.h"
#include "platform/display/marked_text.h"
#include "platform/display/x11/balloons.h"
#include "platform/display/x11/clipboard.h"
#include "platform/display/x11/cursors.h"
#include "platform/display/x11/drag.h"
#include "platform/display/x11/drop_site.h"
#include "platform/display/x11/focus.h"
#include "platform/display/x11/guests.h"
#include "platform/display/x11/keyboard.h"
#include "platform/display/x11/managed_move.h"
#include "platform/display/x11/monitors.h"
#include "platform/display/x11/pictures.h"
#include "platform/display/x11/top_window.h"
#include "platform/display/x11/tray.h"
#include "platform/draw/surface.h"
#include "platform/system/code_pages.h"

#include <X11/Xatom.h>
#include <X11/extensions/Xrandr.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <deque>
#include <future>
#include <map>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>
#include <utility>

namespace platform {

namespace x11 {

namespace {

constexpr unsigned kMouseButtons = Button1Mask | Button2Mask | Button3Mask;

class X11Display : public DisplayBackEnd, public MarkedTextExchange
{
public:
    explicit X11Display(std::unique_ptr<Server> server);
    ~X11Display() override;

    void SetListener(DisplayListener* listener) override;

    void Create(HWND window, DisplayWindowKind kind, HWND owner, const RECT& rect) override;
    void Destroy(HWND window) override;
    void Place(HWND window, const RECT& rect) override;
    void Restack(HWND window, HWND above) override;
    void Show(HWND window, bool visible) override;
    void Activate(HWND window) override;
    void SetOwner(HWND window, HWND owner) override;
    void SetTraits(HWND window, const WindowTraits& traits) override;
    void SetState(HWND window, ShownState state) override;
    void SetTitle(HWND window, std::u16string_view title) override;
    void SetIcon(HWND window, HICON icon) override;
    void SetShape(HWND window, const Region* shape) override;
    void Present(HWND window, const Region& area) override;
    bool Move(HWND window, const PictureMove& move) override;

    void SetCursor(HCURSOR cursor) override;
    void Capture(HWND window) override;
    bool LetUserMove(HWND window, POINT pointer) override;
    void Beep(int pitch, int milliseconds) override;

    void ShowTrayIcon(HWND window, UINT number, const TrayIcon* icon) override;
    void ShowBalloon(HWND window, UINT number, const Balloon& balloon) override
    {
        mBalloons.Show(window, number, balloon);
    }

    void OwnClipboard(std::shared_ptr<const DataOffer> data) override { mClipboard->Own(std::move(data)); }
    std::shared_ptr<const DataOffer> ForeignClipboard() override { return mClipboard->Foreign(); }
    void LeaveClipboard() { mClipboard->HandOver(); }
    void OwnMarkedText(std::shared_ptr<const DataOffer> data) override { mMarkedText->Own(std::move(data)); }
    std::shared_ptr<const DataOffer> ForeignMarkedText() override { return mMarkedText->Foreign(); }

    DWORD Drag(const DataOffer& data, DWORD allowed) override;

    std::string GuestDisplay() override { return DisplayString(mServer->display); }
    void AddGuest(HWND guest, std::function<void(unsigned long place)> onReady) override;
    void PlaceGuest(HWND guest, HWND top, const RECT& rect, const Region& seen, bool takesMouse) override;
    void FocusGuest(HWND guest) override;
    void RemoveGuest(HWND guest) override;

    void Finish();
    // Ends the display's thread. Later calls have no effect.
    void Stop();

private:
    void Post(Task task);
    bool SendAtOnce(const std::function<void()>& send);
    void MoveGuestFocus(const std::function<void()>& change);
    template <class Do> void For(HWND window, Do&& action);
    void Run();
    void RunTasks();
    bool WriteIcons();
    void Sleep(std::optional<RealTime> until, std::unique_lock<std::mutex>& connection);

    DisplayListener& Listener() const { return *mListener.load(); }
    TopWindow* Find(HWND window);
    TopWindow* FindById(Window id);
    bool IsUserElsewhere();
    void RestackNow(TopWindow& window);
    void UpdateWaiting();
    void ShowCursor(HCURSOR cursor);
    bool AwaitsKeys(const XEvent& event);
    bool MustWait(const XEvent& event);
    void Handle(XEvent& event);
    void NotePointerOver(HWND window);
    void NotePointerOver(const TopWindow& reported, unsigned buttons, POINT point);
    void HandleButton(const XButtonEvent& event, TopWindow& window);
    void HandleMessage(const XClientMessageEvent& event, TopWindow& window);
    void HandleFocus(const XFocusChangeEvent& event, TopWindow& window);
    std::optional<RealTime> Report(RealTime now);
    void LookAtMonitors();

    const std::unique_ptr<Server> mServer;
    std::atomic<DisplayListener*> mListener{nullptr}; // is set before the first window is created

    // The queue for the display's thread.
    std::mutex mLock;
    std::vector<Task> mTasks;
    bool mbEnds = false;
    const int mWakeUp;

    // The display's thread holds this unless it sleeps. Only the thread that holds it uses what follows.
    std::mutex mConnection;
    Keyboard mKeyboard;
    Cursors mCursors;
    Pictures mPictures;
    Worker mWorker;
    Receiver mReceiver;
    Provider mProvider;
    const std::shared_ptr<Clipboard> mClipboard;
    const std::shared_ptr<Clipboard> mMarkedText;
    x11::Drag mDrag;
    DropSite mDropSite;
    Guests mGuests;
    Tray mTray;
    std::map<HWND, std::unique_ptr<TopWindow>> mWindows;
    std::optional<HCURSOR> mWantedCursor;
    std::deque<XEvent> mWaiting; // the user's input behind a key that is still with the input method
    Cursor mCursor = None;
    std::optional<HWND> mPointerOver;
    bool mIsCaptured = false;
    // Captures use this time; a newer one would keep some managers from moving the window.
    Time mPressedSince = CurrentTime;
    Focus mFocus;
    ManagedMove mManagedMove;
    int mMonitorEvent = -1;

    Balloons mBalloons; // has a thread of its own
    std::thread mThread;
};

bool IsSame(const std::vector<Monitor>& a, const std::vector<Monitor>& b)
{
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](const Monitor& one, const Monitor& other) {
        return one.area == other.area && one.work == other.work;
    });
}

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

// --- What the server says -------------------------------------------------------------------------------------------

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

std::weak_ptr<X11Display> gInUse;

} // namespace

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
