// Inside of the window module: what waits for one thread.
#pragma once

#include "platform/system/sleeper.h"
#include "platform/window/errands.h"
#include "platform/window/input_state.h"
#include "platform/window/queue.h"
#include "platform/window/tree.h"

#include <array>
#include <deque>
#include <functional>

namespace platform {

struct MessageFilter
{
    HWND window = 0; // with its descendants; 0: all
    UINT first = 0;
    UINT last = 0; // both 0: all numbers

    bool AllowsNumber(UINT message) const { return (first == 0 && last == 0) || (message >= first && message <= last); }
    bool AllowsWindow(HWND target) const; // needs the lock
};

// How a raw event becomes a message.
struct InputTarget
{
    HWND window = 0; // 0: nobody wants it; one of another thread: the rest is that one's business
    int hit = HTCLIENT;
    bool captured = false;
    UINT message = 0;
};

class ThreadQueue
{
public:
    static ThreadQueue& Current();
    // These need the lock. Null for a thread without a queue.
    static ThreadQueue* Find(DWORD thread);
    static int Count();
    static void ForEach(const std::function<void(ThreadQueue&)>& visit);

    explicit ThreadQueue(DWORD threadId);
    ~ThreadQueue();

    // The next message that the filter lets through. Shows what was drawn when nothing is left to do.
    bool Take(MSG& message, const MessageFilter& filter, bool remove);
    void WaitForMessages();
    // Something came since the thread last looked, and is still there.
    bool HasNews();
    bool RunIdleHook(bool mayWait);
    Deadline NextTimer() const; // of those that were not due when the thread last looked
    Deadline NextInput();       // that waits for other threads no longer then

    // --- Arrival; all need the lock ---
    void Post(const MSG& message);
    void PostCharacters(const MSG& key, std::u16string_view text); // directly behind the key that was taken last
    void PostQuit(int exitCode);
    void WakeForInput();
    void DropInput(); // as in typed_ahead.h
    void DropTyping();
    // Runs on the thread when it next looks at its queue, waits or sends. Nobody waits for it.
    void Call(std::function<void()> errand);
    void WakeForPaint();
    void DropWindow(HWND window);

    // Sends to a window of another thread and waits, serving what is sent to this thread meanwhile. With patience the
    // answer may be 0 before the other one has heard.
    LRESULT SendAcross(HWND window, UINT message, WPARAM wParam, LPARAM lParam, DWORD patience = INFINITE);
    void ServeErrands();

    struct Timer
    {
        HWND window;
        ULONG_PTR id;
        UINT period;
        TIMERPROC procedure;
        Deadline due;
        bool killed = false; // its last tick was due already and still comes
    };

    struct Caret
    {
        HWND window = 0;
        SIZE size;
        POINT position;
        int hidden = 1;
    };

    const DWORD threadId;
    const std::shared_ptr<Sleeper> sleeper;

    // Guarded by the lock.
    bool isUnasked = false;  // windows that come up now do not follow from what the user did
    bool isDropping = false; // what the user does for its windows, until he pauses
    std::vector<Timer> timers;
    ULONG_PTR nextTimerId = 0x7000;
    std::vector<std::pair<HHOOK, HOOKPROC>> hooks;

    // Only the thread itself uses these.
    KeyTable keys{}; // as of the last message taken
    DWORD messageTime = 0;
    POINT messagePoint;
    std::u16string pendingText; // of the key whose message was taken last
    int pendingKey = -1;
    int serving = 0;       // depth of errands
    uint64_t taken = 0;    // messages removed, timers left out
    Caret caret;
    HWND caretShownOn = 0; // a top-level window

private:
    // Somebody waits for the answer.
    struct Sent
    {
        std::shared_ptr<Sleeper> sender;
        LRESULT result = 0;
        bool done = false;
    };
    struct Errand
    {
        std::function<LRESULT()> run;
        std::shared_ptr<Sent> sent = nullptr;
    };

    bool TakePosted(MSG& message, const MessageFilter& filter, bool remove);
    void FinishInput(const MessageFilter& filter);
    std::deque<RawInput>::iterator FindOwnPress();
    const RawInput* FindInput(uint64_t number);
    bool Drops(const RawInput& input);
    bool TakeInput(MSG& message, const MessageFilter& filter, bool remove);
    bool TakePaint(MSG& message, const MessageFilter& filter);
    bool TakeTimer(MSG& message, const MessageFilter& filter, bool remove);
    void CallHooks(MSG& message);
    void AddErrand(Errand errand);

    std::deque<MSG> mPosted;
    std::deque<Errand> mErrands;
    uint64_t mDropsUntil = 0; // whatever pauses the user made before
    std::array<bool, 256> mDropped{}; // keys and buttons, until they are let go
    bool mbKeepsOthersWaiting = false; // somebody lost his patience since this thread last looked
    int mQuitCode = 0;
    bool mbQuitDue = false;
    bool mbNews = false;
    bool mbPaintDue = false;
    Deadline mLastLook = 0;
    Deadline mLastPresent = 0;
};

// Asked on a thread before it sleeps for messages; true: look again. Tests act there in the person's place. Only where
// the thread waits for nothing but messages may the hook wait itself.
using IdleHook = bool (*)(bool mayWait);
void SetIdleHook(IdleHook hook);

// --- Input, for the whole program; all need the lock ---

void AddInput(RawInput input);
// The user has gone on to another window by now, which waits behind what he did before.
bool HasGoneOnFrom(HWND window);
// Whose thread has to look at it, as things stand; null when nobody wants it.
const Window* FindReceiver(const RawInput& input);
// Disabled ones count, too.
Window* FindUnder(POINT point, std::optional<HWND> over);

// Asks windows on the way, so it runs without the lock.
InputTarget FindInputTarget(const RawInput& input);
// Of the press that was taken last. Needs the lock.
bool MakesDoubleClick(const RawInput& press);
// What belongs to taking an event: notices, activation, cursor. False when the event was eaten. Completes the message.
bool DeliverInput(ThreadQueue& queue, const RawInput& input, const InputTarget& target, MSG& message);

// The mouse has moved; needs the lock.
void MeetPointer();
// Windows also come to the mouse: they open, scroll, or go away under it. Whoever lies there now hears of it as if the
// mouse had moved.
void LookUnderPointer();

DisplayListener& DisplayInput();

// Who takes what other programs drag over the windows: called on a thread of the display, as DisplayListener::OnDrag.
using DragHandler = DWORD (*)(DragStep step, POINT point, const DataOffer& data, DWORD allowed);
void SetDragHandler(DragHandler handler);

} // namespace platform
