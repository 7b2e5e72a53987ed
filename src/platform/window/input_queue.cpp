// The user's input that no window has handled yet: one queue for all threads. Input for a window of one thread waits
// until earlier input for other threads' windows is handled, because that may move the focus or capture the mouse.
#include "platform/system/clock.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"
#include "platform/window/trace.h"

#include <algorithm>

namespace platform {

namespace {

// Of several moves, only the last one counts. The repeated presses of a held key are merged, so that their effect ends
// when the user releases the key.
bool Replaces(const RawInput& next, const RawInput& last)
{
    const bool isHeldKey = next.down && next.repeated && last.down && last.repeated;
    return next.kind == last.kind && next.key == last.key && (next.kind == RawInput::Move || isHeldKey);
}

// Returns the queue of the thread that must take this input, or null when no window gets it.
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

} // namespace

// --- Arrival; all need the lock -------------------------------------------------------------------------------------

void AddInput(RawInput input)
{
    std::deque<RawInput>& waiting = Input().waiting;
    input.serial = ++Input().arrivals;
    WakeTaker(input);
    if (!waiting.empty() && Replaces(input, waiting.back()))
        waiting.pop_back();
    waiting.push_back(std::move(input));
}

void RepeatPress()
{
    const TreeLock lock;
    RawInput press = std::exchange(Input().lastClick, {});
    press.receiver = 0;
    if (press.down)
        Input().waiting.push_front(std::move(press));
}

// --- Taking messages ------------------------------------------------------------------------------------------------

// A thread that looks for messages has handled its last input. When it only looks for WM_PAINT, it may still be inside
// of the handler.
void ThreadQueue::FinishInput(const MessageFilter& filter)
{
    if (Input().handler != this || filter.last == WM_PAINT)
        return;
    Input().handler = nullptr;
    if (!Input().waiting.empty())
        WakeTaker(Input().waiting.front());
}

std::optional<RawInput> ThreadQueue::FindInput(uint64_t number)
{
    const TreeLock lock;
    std::deque<RawInput>& waiting = Input().waiting;
    const auto next = std::ranges::upper_bound(waiting, number, {}, &RawInput::serial);
    if (next == waiting.end())
        return {};
    const ThreadQueue* const taker = FindTaker(*next);
    const bool isOthersTurn = (Input().handler && Input().handler != this) || (taker && taker != this);
    if (!isOthersTurn)
        return *next;
    const auto press = std::ranges::find_if(waiting, [this](const RawInput& input) {
        return input.kind == RawInput::Button && input.down && FindTaker(input) == this;
    });
    if (press == waiting.end() || press->serial <= number || GetTickCount64() < press->time + kInputPatience)
        return {};
    // The other thread does not respond. Its earlier input is dropped, except the user's switches to its windows.
    for (auto input = waiting.begin(); input != press; ++input) {
        const Window* const receiver = FindReceiver(*input);
        if (receiver && input->kind == RawInput::Switch)
            receiver->queue->Call(input->act);
        else if (receiver && input->down)
            TraceDropped(receiver->handle, "its thread does not respond");
    }
    waiting.erase(waiting.begin(), press);
    Input().handler = nullptr;
    return waiting.front();
}

Deadline ThreadQueue::NextInput()
{
    constexpr Deadline kLook = 50'000; // in microseconds
    const TreeLock lock;
    return Input().waiting.empty() ? kNever : Clock::Now() + kLook;
}

Fate ThreadQueue::Judge(const RawInput& input, const InputTarget& target, const MessageFilter& filter) const
{
    if (filter.judge)
        return JudgeInWait(input, target, *filter.judge);
    if (input.act) // whoever leaves keys in the queue leaves a wish to close there, too
        return input.kind == RawInput::Close && !filter.AllowsNumber(WM_KEYDOWN) ? Fate::Blocks : Fate::Counts;
    const TreeLock lock;
    const Window* const window = FindWindowObject(target.window);
    if (window && window->queue != this)
        return Fate::Blocks;
    if (window && (!filter.AllowsNumber(target.message) || !filter.AllowsWindow(target.window)))
        return input.kind == RawInput::Move ? Fate::Waits : Fate::Blocks; // later input need not wait for a move
    if (!input.down) {
        const bool isLate = input.IsRelease() && Input().dropped[static_cast<uint8_t>(input.key)];
        return window && !isLate ? Fate::Counts : Fate::Dropped;
    }
    const char* const rule = FindRuleAgainst(input, target);
    if (rule)
        TraceDropped(target.window, rule);
    return rule ? Fate::Dropped : Fate::Counts;
}

void ThreadQueue::Finish(const RawInput& input, Fate fate)
{
    const TreeLock lock;
    InputState& state = Input();
    std::erase_if(state.waiting, [&](const RawInput& other) {
        return other.serial == input.serial || (other.serial < input.serial && other.kind == RawInput::Move);
    });
    if (fate == Fate::Counts && !input.act)
        state.handler = this;
    else if (!state.waiting.empty())
        WakeTaker(state.waiting.front());
    state.dropped.set(static_cast<uint8_t>(input.key), input.down && fate == Fate::Dropped);
}

bool ThreadQueue::TakeInput(MSG& message, const MessageFilter& filter, bool remove)
{
    for (std::optional<RawInput> next = FindInput(0); next; next = FindInput(next->serial)) {
        const RawInput& input = *next;
        const InputTarget target = input.act ? InputTarget{input.receiver} : FindInputTarget(input);
        const Fate fate = Judge(input, target, filter);
        if (fate == Fate::Blocks)
            return false;
        if (fate == Fate::Waits)
            continue;
        if (remove || input.act || fate == Fate::Dropped)
            Finish(input, fate);
        if (fate == Fate::Dropped)
            continue;
        if (input.act) {
            input.act();
            if (input.kind == RawInput::Close)
                return TakePosted(message, filter, remove); // the message to close comes before the user's next input
            continue;
        }
        message = {target.window, target.message, 0, 0, static_cast<DWORD>(input.time), input.point};
        if (!remove || DeliverInput(*this, input, target, message))
            return true;
    }
    return false;
}

} // namespace platform
