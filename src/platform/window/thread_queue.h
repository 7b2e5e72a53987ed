// Inside of the window module: what waits for one thread.
#pragma once

#include "platform/system/sleeper.h"
#include "platform/window/errands.h"
#include "platform/window/input_state.h"
#include "platform/window/queue.h"
#include "platform/window/tree.h"
#include "platform/window/typed_ahead.h"

#include <array>
#include <bitset>
#include <deque>
#include <functional>

namespace platform {

using KeyTable = std::array<BYTE, 256>;

// What a display reported, before it is known which window it goes to: that is found out when the thread takes it.
struct RawInput
{
    enum Kind : uint8_t { Move, Button, Wheel, Key, Switch } kind = Move; // Switch: the person went to another window
    bool down = false;
    bool repeated = false;
    int key = 0; // virtual key; for buttons VK_LBUTTON and so on
    int delta = 0;
    POINT point;
    std::u16string text;
    // Filled in on arrival.
    std::optional<HWND> over;
    DWORD time = 0;
    DWORD pause = 0; // since the person last pressed something
    HWND front = 0;  // for keys: the window that they were typed for; for presses and switches: where they lead
    HWND under = 0;  // for presses: what was pressed
    uint64_t serial = 0;
    KeyTable keys{};
    std::function<void()> act = nullptr; // what a switch does

    bool IsAfter(DWORD tick) const { return static_cast<int32_t>(time - tick) > 0; }
    bool IsDeed() const { return down && (kind == Button || kind == Key); }
    bool IsModifier() const { return kind == Key && (key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU); }
};

// What the person does in vain: from one place on, until he notices.
class LostInput
{
public:
    void Begin(int key = 0)
    {
        mbIsLosing = true;
        mbEndsByPress = mbEndsByTab = false;
        mDown.set(static_cast<size_t>(key & 0xFF));
    }
    void LoseRelease(int key) { mDown.set(static_cast<size_t>(key & 0xFF)); }
    // For as long as he stays at a place that is not there any more.
    void BeginHere(bool endsByTab)
    {
        if (mbIsLosing && !mbEndsByPress)
            return; // more than that is lost already
        mbIsLosing = mbEndsByPress = true;
        mbEndsByTab = endsByTab;
    }
    void End() { mbIsLosing = mbHasPress = mbEndsByPress = mbEndsByTab = false; }
    bool HasPress() const { return mbHasPress; }    // that would have led the keyboard to this thread
    bool Takes(const RawInput& next);               // also the end of what began in vain
    void Notice(const RawInput& next, bool isIdle); // wherever he does it
    void SetBusy(bool isBusy);

private:
    bool GoesOnBy(const RawInput& next) const;

    bool mbIsLosing = false;
    bool mbEndsByPress = false;
    bool mbEndsByTab = false;
    bool mbHasPress = false;
    bool mbIsBusy = false; // he cannot have noticed yet
    DWORD mFreeSince = 0;
    std::bitset<256> mDown;
};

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

    // --- Arrival; all need the lock ---
    void Post(const MSG& message);
    void PostCharacters(const MSG& key, std::u16string_view text); // directly behind the key that was taken last
    void PostQuit(int exitCode);
    void AddInput(RawInput input);
    bool HasPressOrKeys() const;
    bool HasDeeds() const;
    // The person had let go by then of what this thread still takes for pressed.
    bool HasLetGoBefore(const RawInput& next) const;
    // Runs on the thread when it next looks at its queue, waits or sends. Nobody waits for it.
    void Call(std::function<void()> errand);
    void WakeForPaint();
    void DropWindow(HWND window);
    // Loses that one and what the person did after it.
    void LoseFrom(uint64_t serial);
    void LoseDeed(uint64_t serial); // that one alone
    void LoseFromFirst(const std::function<bool(const RawInput&)>& isLost);
    std::vector<RawInput> TakeStock(DWORD since); // but for turns of the wheel after that, which get lost
    std::vector<TypedKey> GetTypedKeys() const;
    // What was in front when it came is there no more, or has been covered since.
    bool IsForAnother(const RawInput& deed, const InputTarget& target);
    // What lay there when the person pressed it stands elsewhere now, and gets the press there.
    void MovePresses(const std::function<bool(const RawInput& press)>& isOnIt, int dx, int dy);
    bool IsClickOf(const RawInput& press) const;
    // The window for which somebody types now, once all that has arrived is carried out.
    HWND FindFront() const;
    // The person has gone on to another window by now, which waits behind what he did before.
    bool HasGoneOnFrom(HWND window) const;
    // Until he goes on to another one, that is now the window that has come in front.
    void LetTypedFollow();
    // The keyboard goes to another thread, which does not wait for this one: it hears of that behind what was typed for
    // it. False when there is nothing, and it is to hear now.
    bool StayBehind();
    // This press has led the person to where he is now, so nothing is left to be behind with. Without the lock.
    void FollowPress(const RawInput& press, HWND root);
    Keyboard& GetKeyboard(); // as far as this thread has come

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
    bool isUnasked = false;     // windows that come up now are a surprise
    RawInput held;              // the last press, until its release is taken, too
    bool isLettingGo = false;   // it handles a release, and the capture that this ends is still there
    RawInput lastTaken;         // what the person did last, as far as this thread has come
    bool isPointerFree = false; // the display does not hold it for the window that captured it
    LostInput lost;
    uint64_t doing = 0;             // the last deed or step of the person that this thread has begun to carry out
    std::optional<Keyboard> behind; // the person has gone to another thread's windows; this one has not come so far yet
    uint64_t behindUntil = 0;       // the place at which it will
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
    uint32_t switches = 0; // of the person, to and from its windows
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
    bool TakeInput(MSG& message, const MessageFilter& filter, bool remove);
    bool TakePaint(MSG& message, const MessageFilter& filter);
    bool TakeTimer(MSG& message, const MessageFilter& filter, bool remove);
    void CallHooks(MSG& message);
    void AddErrand(Errand errand);

    std::deque<MSG> mPosted;
    std::deque<RawInput> mInput;
    std::deque<Errand> mErrands;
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

// The window lies elsewhere in its parent now. Needs the lock.
void MovePressesWith(const Window* window, int dx, int dy);
// Disabled ones count, too. Needs the lock.
Window* FindUnder(POINT point, std::optional<HWND> over);

// Asks windows on the way, so it runs without the lock.
InputTarget FindInputTarget(const RawInput& input);
// Who holds the mouse for that, as the person did it: he may have let go before, or pressed there only later, while one
// of the threads was busy. Needs the lock.
Window* FindCapturing(const RawInput& input);
// Of the press that was taken last. Needs the lock.
bool MakesDoubleClick(const RawInput& press);
// The focus, but for a menu or a drag of another thread: that has the keys as long as it holds the mouse. Needs the
// lock.
Window* FindKeyReceiver(const Keyboard& keyboard, const RawInput& input);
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
