// What the user did and no window has heard yet: one queue for all threads. What he does in the window of one thread
// waits until what he did before in that of another has been handled, for that may move the keyboard or take the mouse.
#include "platform/system/clock.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"
#include "platform/window/typed_ahead.h"

#include <algorithm>
#include <ranges>

namespace platform {

namespace {

constexpr DWORD kPause = 500;    // ms; whoever goes on typing makes shorter ones
constexpr DWORD kPatience = 750; // ms that a press waits for the windows of other threads

// Only the last of several moves counts. A key that is held down does no more than the program can follow, so that it
// ends when it is let go.
bool Replaces(const RawInput& next, const RawInput& last)
{
    const auto isHeldKey = [](const RawInput& input) {
        return input.kind == RawInput::Key && input.down && input.repeated;
    };
    return (next.kind == RawInput::Move && last.kind == RawInput::Move) ||
           (isHeldKey(next) && isHeldKey(last) && next.key == last.key);
}

bool IsPress(const RawInput& input)
{
    return input.kind == RawInput::Button && input.down;
}

// Null when nobody wants it.
ThreadQueue* FindTaker(const RawInput& input)
{
    const Window* const window = FindReceiver(input);
    return window ? window->queue : nullptr;
}

void WakeTaker(const RawInput& input)
{
    if (ThreadQueue* const taker = FindTaker(input))
        taker->WakeForInput();
}

bool IsWaitingFor(const ThreadQueue& queue)
{
    return Input().handler && Input().handler != &queue;
}

} // namespace

// --- Arrival; all need the lock -------------------------------------------------------------------------------------

void AddInput(RawInput input)
{
    std::deque<RawInput>& waiting = Input().waiting;
    input.serial = ++Input().arrivals;
    const bool isEntered = input.key == VK_TAB || input.key == VK_SPACE || (!input.text.empty() && input.text[0] > u' ');
    if (input.kind == RawInput::Key && input.down && isEntered) // whoever presses Enter waits for what comes
        Input().typingUntil = input.time + kPause;
    WakeTaker(input);
    if (!waiting.empty() && Replaces(input, waiting.back()))
        waiting.back() = std::move(input);
    else
        waiting.push_back(std::move(input));
}

bool HasGoneOnFrom(HWND window)
{
    const auto isStep = [](const RawInput& input) { return input.kind == RawInput::Switch && input.front; };
    const auto last = std::ranges::find_if(std::views::reverse(Input().waiting), isStep);
    const Window* const next = last == Input().waiting.rend() ? nullptr : FindWindowObject(last->front);
    return next && next->handle != window && !(next->style & WS_DISABLED);
}

// --- Taking ---------------------------------------------------------------------------------------------------------

// Whoever looks for more has handled what he took last. Painting in the middle of a handler is no such look.
void ThreadQueue::FinishInput(const MessageFilter& filter)
{
    if (Input().handler != this || filter.last == WM_PAINT)
        return;
    Input().handler = nullptr;
    if (!Input().waiting.empty())
        WakeTaker(Input().waiting.front());
}

std::deque<RawInput>::iterator ThreadQueue::FindOwnPress()
{
    return std::ranges::find_if(Input().waiting,
                                [this](const RawInput& input) { return IsPress(input) && FindTaker(input) == this; });
}

// The next one for this thread behind that number; null when there is none, or others have to do theirs first.
const RawInput* ThreadQueue::FindInput(uint64_t number)
{
    std::deque<RawInput>& waiting = Input().waiting;
    const auto next = std::ranges::upper_bound(waiting, number, {}, &RawInput::serial);
    if (next == waiting.end())
        return nullptr;
    const ThreadQueue* const taker = FindTaker(*next);
    if (!IsWaitingFor(*this) && (!taker || taker == this))
        return &*next;
    const auto press = FindOwnPress();
    if (press == waiting.end() || GetTickCount() - press->time < kPatience)
        return nullptr;
    // The other thread does not come to it. What was for its windows is lost, but for where the user has gone.
    for (auto input = waiting.begin(); input != press; ++input)
        if (ThreadQueue* const other = FindTaker(*input); other && input->kind == RawInput::Switch)
            other->Call(input->act);
    waiting.erase(waiting.begin(), press);
    Input().handler = nullptr;
    return &waiting.front();
}

Deadline ThreadQueue::NextInput()
{
    const TreeLock lock;
    const std::deque<RawInput>& waiting = Input().waiting;
    if (waiting.empty() || (!IsWaitingFor(*this) && FindTaker(waiting.front()) == this))
        return kNever;
    const auto press = FindOwnPress();
    if (press == waiting.end())
        return kNever;
    const DWORD age = GetTickCount() - press->time;
    return Clock::Now() + Deadline{kPatience - std::min(age, kPatience)} * 1000;
}

// What the user pressed is there no more, or something came up or moved there that he has not seen.
static bool IsForAnother(const RawInput& press, const InputTarget& target)
{
    if (target.captured)
        return false;
    const Window* const under = FindWindowObject(press.under);
    bool isThere = under || !press.under;
    for (const Window* part = under; part; part = part->parent)
        isThere &= part->IsVisible() && !(part->style & WS_DISABLED);
    for (const Window* now = FindUnder(press.point, press.over); now && !(under && IsInside(under, now));
         now = now->parent)
        isThere &= now->surprisedAt < press.serial;
    return !isThere;
}

void ThreadQueue::DropInput()
{
    isDropping = true;
    mDropsUntil = Input().arrivals;
}

void ThreadQueue::DropTyping()
{
    const auto isTyped = [](const RawInput& input) { return input.kind == RawInput::Key && input.down; };
    if (static_cast<int32_t>(Input().typingUntil - GetTickCount()) > 0 || std::ranges::any_of(Input().waiting, isTyped))
        DropInput();
}

// With a press its release is dropped, too.
bool ThreadQueue::Drops(const RawInput& input)
{
    bool& isDropped = mDropped[static_cast<size_t>(input.key & 0xFF)];
    if (input.kind == RawInput::Key || input.kind == RawInput::Button) {
        if (!input.down)
            return std::exchange(isDropped, false);
    } else if (!input.IsDeed()) {
        return isDropping && input.kind == RawInput::Wheel;
    }
    isDropping &= input.serial <= mDropsUntil || input.pause < kPause;
    isDropped = isDropping;
    return isDropping;
}

bool ThreadQueue::TakeInput(MSG& message, const MessageFilter& filter, bool remove)
{
    uint64_t seen = 0;
    while (true) {
        RawInput input;
        {
            const TreeLock lock;
            const RawInput* const next = FindInput(seen);
            if (!next)
                return false;
            input = *next;
        }
        const auto drop = [&] { std::erase_if(Input().waiting, [&](const RawInput& raw) { return raw.serial <= input.serial; }); };
        if (input.act) {
            {
                const TreeLock lock;
                drop();
                if (Drops(input))
                    continue;
            }
            input.act();
            if (input.kind == RawInput::Close)
                return TakePosted(message, filter, remove); // before what the user did next
            continue;
        }
        const InputTarget target = FindInputTarget(input);
        {
            const TreeLock lock;
            const Window* const window = FindWindowObject(target.window);
            if (window && window->queue != this) {
                // What lies there lets the mouse through to the window of another thread.
                const auto same = std::ranges::find(Input().waiting, input.serial, &RawInput::serial);
                if (same != Input().waiting.end())
                    same->meant = target.window;
                window->queue->WakeForInput();
                return false;
            }
            if (window && (!filter.AllowsNumber(target.message) || !filter.AllowsWindow(target.window))) {
                if (input.kind != RawInput::Move)
                    return false;
                seen = input.serial; // a move keeps nobody waiting
                continue;
            }
            if (window && IsPress(input) && IsForAnother(input, target))
                DropInput();
            const bool isDropped = !window || Drops(input);
            if (remove || isDropped)
                drop();
            if (isDropped)
                continue;
            if (remove)
                Input().handler = this;
            if (remove && input.IsDeed())
                isUnasked = false; // what comes up now follows from this one
        }
        message = {target.window, target.message, 0, 0, input.time, input.point};
        if (!remove || DeliverInput(*this, input, target, message))
            return true;
    }
}

// --- For the program ------------------------------------------------------------------------------------------------

void DropInput()
{
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    queue.DropInput();
}

void DropTyping()
{
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    queue.DropTyping();
}

static bool SetUnasked(bool isUnasked)
{
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    return std::exchange(queue.isUnasked, isUnasked);
}

SurpriseScope::SurpriseScope()
    : mbFormer(SetUnasked(true))
{
}

SurpriseScope::~SurpriseScope()
{
    SetUnasked(mbFormer);
}

} // namespace platform
