// Inside of the window module: what waits for one thread.
#pragma once

#include "platform/system/sleeper.h"
#include "platform/window/queue.h"
#include "platform/window/tree.h"

#include <array>
#include <deque>

namespace platform {

// What a display reported, before it is known which window it goes to: that is found out when the thread takes it.
struct RawInput
{
    enum Kind : uint8_t { Move, Button, Wheel, Key } kind = Move;
    bool down = false;
    bool repeated = false;
    int key = 0; // virtual key; for buttons VK_LBUTTON and so on
    int delta = 0;
    POINT point;
    DWORD time = 0;
    uint64_t serial = 0;
    std::u16string text;
};

// A message from another thread, whose sender waits for the answer.
struct SentMessage
{
    HWND window;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    std::shared_ptr<Sleeper> sender;
    LRESULT result = 0;
    bool done = false;
};

struct MessageFilter
{
    HWND window = 0; // with its descendants; 0: all
    UINT first = 0;
    UINT last = 0; // both 0: all numbers

    bool AllowsNumber(UINT message) const { return (first == 0 && last == 0) || (message >= first && message <= last); }
    bool AllowsWindow(HWND target) const; // needs the lock
};

class ThreadQueue
{
public:
    static ThreadQueue& Current();
    static ThreadQueue* Find(DWORD thread); // needs the lock; null for a thread without a queue

    explicit ThreadQueue(DWORD threadId);
    ~ThreadQueue();

    // The next message that the filter lets through. Present what was drawn when nothing is left to do.
    bool Take(MSG& message, const MessageFilter& filter, bool remove);
    void WaitForMessages();
    // Something came since the thread last looked.
    bool HasNews();
    Deadline NextTimer() const;

    // These need the lock.
    void Post(const MSG& message, bool first = false);
    void AddInput(RawInput input);
    void WakeForPaint();
    void DropWindow(HWND window);

    void ServeSentMessages();
    LRESULT SendFromHere(ThreadQueue& receiver, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    struct Timer
    {
        HWND window;
        ULONG_PTR id;
        UINT period;
        TIMERPROC procedure;
        Deadline due;
        bool killed = false; // its last tick was due already and still comes
    };

    const DWORD threadId;
    const std::shared_ptr<Sleeper> sleeper;
    std::vector<Timer> timers;
    ULONG_PTR nextTimerId = 0x7000;
    std::vector<std::pair<HHOOK, HOOKPROC>> hooks;
    std::array<BYTE, 256> keys{}; // as of the last message taken
    DWORD messageTime = 0;
    POINT messagePoint;
    std::u16string pendingText; // of the key whose message was taken last
    int pendingKey = 0;
    int quitCode = 0;
    bool quitDue = false;
    int sending = 0; // depth of messages served for other threads

    struct Caret
    {
        HWND window = 0;
        SIZE size;
        POINT position;
        int hidden = 1;
    } caret;

private:
    bool TakePosted(MSG& message, const MessageFilter& filter, bool remove);
    bool TakeInput(MSG& message, const MessageFilter& filter, bool remove);
    bool TakePaint(MSG& message, const MessageFilter& filter);
    bool TakeTimer(MSG& message, const MessageFilter& filter, bool remove);
    void CallHooks(MSG& message, bool remove);

    std::deque<MSG> mPosted;
    std::deque<RawInput> mInput;
    std::deque<SentMessage*> mSent;
    bool mbNews = false;
    bool mbPaintDue = false;
    Deadline mLastPresent = 0;
};

// How a raw event becomes a message. Asks windows on the way, so it runs without the lock.
struct InputTarget
{
    HWND window = 0;
    int hit = HTCLIENT;
    bool captured = false;
    UINT message = 0;
};
InputTarget FindInputTarget(const RawInput& input);
// What belongs to taking an event: notices, activation, cursor. False when the event was eaten. Completes the message.
bool DeliverInput(ThreadQueue& queue, const RawInput& input, const InputTarget& target, MSG& message);

DisplayListener& DisplayInput();
void SetKeyNow(int key, bool down); // the state that GetAsyncKeyState answers

} // namespace platform
