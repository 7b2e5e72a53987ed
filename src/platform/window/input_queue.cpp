// The user's input that no window has handled yet: one queue for all threads. Input for a window of one thread waits
// until earlier input for other threads' windows is handled, because that may move the focus or capture the mouse.
#include "platform/system/clock.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"
#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace platform {

namespace {

// Of several moves, only the last one counts. The repeated presses of a held key are merged, so that their effect ends
// when the user releases the key.
bool Replaces(const RawInput& next, const RawInput& last)
{
    const auto isHeldKey = [](const RawInput& input) {
        return input.kind == RawInput::Key && input.down && input.repeated;
    };
    return (next.kind == RawInput::Move && last.kind == RawInput::Move) ||
           (isHeldKey(next) && isHeldKey(last) && next.key == last.key);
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
    const bool isEntered =
        input.key == VK_TAB || input.key == VK_SPACE || (!input.text.empty() && input.text[0] > u' ');
    // Enter and keys with Alt do not count as typing, because the user then waits for the result.
    if (input.kind == RawInput::Key && input.down && isEntered && !(Input().keys[VK_MENU] & 0x80))
        Input().view.lastTyped = input.time;
    WakeTaker(input);
    if (!waiting.empty() && Replaces(input, waiting.back()))
        waiting.back() = std::move(input);
    else
        waiting.push_back(std::move(input));
}

bool HasSwitchedFrom(HWND window)
{
    const auto isStep = [](const RawInput& input) { return input.kind == RawInput::Switch && input.front; };
    const auto last = std::find_if(Input().waiting.rbegin(), Input().waiting.rend(), isStep);
    const Window* const next = last == Input().waiting.rend() ? nullptr : FindWindowObject(last->front);
    return next && next->handle != window && !(next->style & WS_DISABLED);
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

std::deque<RawInput>::iterator ThreadQueue::FindOwnPress()
{
    return std::ranges::find_if(Input().waiting, [this](const RawInput& input) {
        return input.kind == RawInput::Button && input.down && FindTaker(input) == this;
    });
}

std::optional<RawInput> ThreadQueue::FindInput(uint64_t number)
{
    const TreeLock lock;
    std::deque<RawInput>& waiting = Input().waiting;
    const auto next = std::ranges::upper_bound(waiting, number, {}, &RawInput::serial);
    if (next == waiting.end())
        return {};
    const ThreadQueue* const taker = FindTaker(*next);
    if (!IsWaitingFor(*this) && (!taker || taker == this))
        return *next;
    const auto press = FindOwnPress();
    if (press == waiting.end() || press->serial <= number || GetTickCount64() < press->time + kInputPatience)
        return {};
    // The other thread does not respond. Its earlier input is dropped, except the user's switches to its windows.
    for (auto input = waiting.begin(); input != press; ++input)
        if (ThreadQueue* const other = FindTaker(*input); other && input->kind == RawInput::Switch)
            other->Call(input->act);
    waiting.erase(waiting.begin(), press);
    Input().handler = nullptr;
    return waiting.front();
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
    const uint64_t age = GetTickCount64() - press->time;
    return Clock::Now() + static_cast<Deadline>(kInputPatience - std::min<uint64_t>(age, kInputPatience)) * 1000;
}

bool ThreadQueue::TakeInput(MSG& message, const MessageFilter& filter, bool remove)
{
    uint64_t seen = 0;
    while (true) {
        const std::optional<RawInput> next = FindInput(seen);
        if (!next)
            return false;
        const RawInput& input = *next;
        const auto drop = [&] {
            std::erase_if(Input().waiting, [&](const RawInput& raw) { return raw.serial <= input.serial; });
        };
        if (input.act) {
            if (input.kind == RawInput::Close && !filter.AllowsNumber(WM_KEYDOWN))
                return false; // whoever leaves keys in the queue leaves this there, too
            {
                const TreeLock lock;
                drop();
            }
            input.act();
            if (input.kind == RawInput::Close)
                return TakePosted(message, filter, remove); // the message to close comes before the user's next input
            continue;
        }
        const InputTarget target = FindInputTarget(input);
        {
            const TreeLock lock;
            const Window* const window = FindWindowObject(target.window);
            if (window && window->queue != this) {
                // The window under the mouse has let it through to a window of another thread, which must take the
                // input.
                const auto same = std::ranges::find(Input().waiting, input.serial, &RawInput::serial);
                if (same != Input().waiting.end())
                    same->passedTo = target.window;
                window->queue->WakeForInput();
                return false;
            }
            if (window && (!filter.AllowsNumber(target.message) || !filter.AllowsWindow(target.window))) {
                if (input.kind != RawInput::Move)
                    return false;
                seen = input.serial; // later input need not wait for a move
                continue;
            }
            // A window behind a dialog takes no press, and what is typed next was meant for that window.
            const bool isTaken = window && (input.down ? IsMeant(input, target) : !DropsRelease(input));
            if (remove || !isTaken)
                drop();
            if (!isTaken && input.down)
                Drop(input);
            if (!isTaken)
                continue;
            if (remove)
                Input().handler = this;
            if (remove && input.down)
                NoteTaken(input);
        }
        message = {target.window, target.message, 0, 0, static_cast<DWORD>(input.time), input.point};
        if (!remove || DeliverInput(*this, input, target, message))
            return true;
    }
}

} // namespace platform
