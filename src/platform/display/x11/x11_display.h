// The part of the client that speaks to an X server. The display's thread uses the connection. It sleeps until there
// are events from the server or calls from the program, which are queued as tasks. While it sleeps, threads that draw
// send their pictures themselves: waking it up takes longer than most drawing.
#pragma once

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

#include <atomic>
#include <deque>
#include <map>
#include <thread>

namespace platform {

namespace x11 {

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

} // namespace x11

} // namespace platform
