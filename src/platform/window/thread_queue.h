// Internal: the queue of one thread.
#pragma once

#include "platform/system/sleeper.h"
#include "platform/window/input_state.h"
#include "platform/window/key_use.h"
#include "platform/window/queue.h"
#include "platform/window/thread_calls.h"
#include "platform/window/tree.h"
#include "platform/window/typed_ahead.h"

#include <array>
#include <deque>
#include <functional>
#include <optional>

namespace platform {

struct MessageFilter
{
    HWND window = 0; // includes its descendants; 0: all windows
    UINT first = 0;
    UINT last = 0;                                          // both 0: all numbers
    const std::function<Fate(const MSG&)>* judge = nullptr; // decides about the input in a long wait

    bool AllowsNumber(UINT message) const { return (first == 0 && last == 0) || (message >= first && message <= last); }
    bool AllowsWindow(HWND target) const; // needs the lock
};

// The window and the message for a raw event.
struct InputTarget
{
    HWND window = 0; // 0: no window takes it; if it belongs to another thread, that thread determines the rest
    int hit = HTCLIENT;
    bool captured = false;
    UINT message = 0;
    bool usesKeys = false; // the mouse has pressed a window that does something with keys
    bool hasRows = false;  // it has pressed a list
};

class ThreadQueue
{
public:
    static ThreadQueue& Current();
    // These need the lock. Find returns null for a thread without a queue.
    static ThreadQueue* Find(DWORD thread);
    static int Count();
    static void ForEach(const std::function<void(ThreadQueue&)>& visit);

    explicit ThreadQueue(DWORD threadId);
    ~ThreadQueue();

    // Returns the next message that passes the filter. Shows what was drawn when nothing else is left to do.
    bool Take(MSG& message, const MessageFilter& filter, bool remove);
    void WaitForMessages();
    // True when something has arrived since the thread last looked at its queue, and has not been taken.
    bool HasNewMessages();
    bool RunIdleHook(bool mayWait);
    Deadline NextTimer() const; // the earliest one that was not due when the thread last looked at its queue
    Deadline NextInput();       // when to look again whether other threads still keep its input waiting

    // --- Adding to the queue and changing it; all of these need the lock ---
    void Post(const MSG& message);
    // Puts them directly behind the key that was taken last.
    void PostCharacters(const MSG& key, std::u16string_view text);
    void PostQuit(int exitCode);
    void WakeForInput();
    // Runs a function on the thread when it next looks at its queue, waits or sends. The caller does not wait for it.
    void Call(std::function<void()> call);
    void WakeForPaint();
    void DropWindow(HWND window);

    // Sends to a window of another thread and waits for the result. Meanwhile, it handles messages that are sent to
    // this thread. With `timeout`, it may return 0 before the other thread has handled the message.
    LRESULT SendAcross(HWND window, UINT message, WPARAM wParam, LPARAM lParam, DWORD timeout = INFINITE);
    void HandleCalls();
    // Returns the next input behind that serial number, if this thread may take it now. Returns nothing when there is
    // none, or when other threads must handle earlier input first.
    std::optional<RawInput> FindInput(uint64_t number);

    struct Timer
    {
        HWND window;
        ULONG_PTR id;
        UINT period;
        TIMERPROC procedure;
        Deadline due;
        bool killed = false; // its last tick was already due and is still delivered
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
    std::vector<Timer> timers;
    ULONG_PTR nextTimerId = 0x7000;
    std::vector<std::pair<HHOOK, HOOKPROC>> hooks;

    // Only the thread itself uses these.
    KeyTable keys{}; // the state at the last message that was taken
    DWORD messageTime = 0;
    POINT messagePoint;
    std::u16string pendingText; // of the key that was taken last
    int pendingKey = -1;
    KeyUse keyUse{};
    int serving = 0;    // nesting depth of calls
    uint64_t taken = 0; // number of messages taken, without timers
    Caret caret;
    HWND caretShownOn = 0; // a top-level window

private:
    // Another thread waits for this result.
    struct Sent
    {
        std::shared_ptr<Sleeper> sender;
        LRESULT result = 0;
        bool done = false;
    };
    struct QueuedCall
    {
        std::function<LRESULT()> run;
        std::shared_ptr<Sent> sent = nullptr;
    };

    bool TakePosted(MSG& message, const MessageFilter& filter, bool remove);
    void FinishInput(const MessageFilter& filter);
    Fate Judge(const RawInput& input, const InputTarget& target, const MessageFilter& filter) const;
    void Finish(const RawInput& input, Fate fate); // takes it out of the queue
    bool TakeInput(MSG& message, const MessageFilter& filter, bool remove);
    bool TakePaint(MSG& message, const MessageFilter& filter);
    bool TakeTimer(MSG& message, const MessageFilter& filter, bool remove);
    void CallHooks(MSG& message);
    void AddCall(QueuedCall call);

    std::deque<MSG> mPosted;
    std::deque<QueuedCall> mCalls;
    bool mbKeepsOthersWaiting = false; // a sender has stopped waiting since this thread last looked at its queue
    int mQuitCode = 0;
    bool mbQuitDue = false;
    bool mbHasNewMessages = false;
    bool mbPaintDue = false;
    Deadline mLastLook = 0;
    Deadline mLastPresent = 0;
};

// Called on a thread before it sleeps. When it returns true, the thread looks at its queue again. Tests use it to act
// as the user. The hook may only wait when mayWait is set; the thread then waits for nothing but messages.
using IdleHook = bool (*)(bool mayWait);
void SetIdleHook(IdleHook hook);

// --- Input, for the whole program; all need the lock ---

void AddInput(RawInput input);
// Returns the window whose thread must take this input as things are now, or null.
const Window* FindReceiver(const RawInput& input);
// Returns the window at this point, even if it is disabled.
Window* FindUnder(POINT point, std::optional<HWND> over);

// Sends messages to windows, so it must be called without the lock.
InputTarget FindInputTarget(const RawInput& input);
bool IsSecondPress(const RawInput& input, HWND window); // whether the last press there and this one are a double click
// Returns the rule that drops a press, for the trace. Returns null when the window gets it. Needs the lock.
const char* FindRuleAgainst(const RawInput& press, const InputTarget& target);
Fate JudgeInWait(const RawInput& input, const InputTarget& target, const std::function<Fate(const MSG&)>& judge);
// Does everything that belongs to taking an event: notifications, activation and cursor. Completes the message. Returns
// false when no message must be delivered.
bool DeliverInput(ThreadQueue& queue, const RawInput& input, const InputTarget& target, MSG& message);

// Notes the window under the mouse after a movement. Needs the lock.
void NoteWindowUnderPointer();
// Another window may come under the mouse without a movement, because windows open, scroll or disappear. That window
// then gets a mouse move.
void CheckWindowUnderPointer();

DisplayListener& DisplayInput();

// Handles data that other programs drag over the windows. Called on a thread of the display, like
// DisplayListener::OnDrag.
using DragHandler = DWORD (*)(DragStep step, POINT point, const DataOffer& data, DWORD allowed);
void SetDragHandler(DragHandler handler);

} // namespace platform
