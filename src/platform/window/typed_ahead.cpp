#include "platform/window/typed_ahead.h"

#include "platform/system/clock.h"
#include "platform/window/thread_queue.h"
#include "platform/window/unasked.h"

#include <algorithm>

namespace platform {

// --- The rule; needs the lock ---------------------------------------------------------------------------------------

void DropUpTo(uint64_t serial)
{
    Input().isDropping = true;
    Input().dropsUntil = serial;
}

bool Drops(const RawInput& input)
{
    InputState& state = Input();
    bool& isDropped = state.dropped[static_cast<size_t>(input.key & 0xFF)];
    if (input.IsRelease())
        return std::exchange(isDropped, false);
    if (!input.down)
        return false;
    // A mouse press names its target, but must not send away a form that lacks the text typed just before.
    const bool isKey = input.kind == RawInput::Key;
    const DWORD pause = isKey ? input.pause : input.time - state.lastDroppedKey;
    state.isDropping &= pause < kTypingPause || input.serial <= state.dropsUntil;
    if (state.isDropping && isKey)
        state.lastDroppedKey = input.time;
    return isDropped = state.isDropping;
}

static bool CanUse(const Window* window)
{
    const Window* part = window;
    while (part && part->IsVisible() && !(part->style & WS_DISABLED))
        part = part->parent;
    return window && !part;
}

bool IsForAnother(const RawInput& press, const InputTarget& target)
{
    if (target.captured || !press.under)
        return false;
    const Window* const under = FindWindowObject(press.under);
    const Window* const now = FindUnder(press.point, press.over);
    return !CanUse(under) || !(IsInside(now, under) || IsInside(under, now));
}

bool IsBlind(const RawInput& input, const Window* window)
{
    constexpr DWORD kReaction = 300; // in ms; nobody sees a window and presses something in a shorter time
    const InputState& state = Input();
    return input.down && (input.kind == RawInput::Key || state.unaskedIsNew) && state.unasked &&
           input.time - state.unaskedSince < kReaction && IsInside(window, FindWindowObject(state.unasked));
}

// --- For the program ------------------------------------------------------------------------------------------------

void DropInput()
{
    const TreeLock lock;
    DropUpTo(Input().arrivals);
}

void DropTyping()
{
    const TreeLock lock;
    const auto isTyped = [](const RawInput& input) { return input.kind == RawInput::Key && input.down; };
    if (static_cast<int32_t>(Input().typingUntil - GetTickCount()) > 0 || std::ranges::any_of(Input().waiting, isTyped))
        DropInput();
}

bool IsInputWaiting()
{
    const TreeLock lock;
    return std::ranges::any_of(Input().waiting, &RawInput::IsAction);
}

bool IsUserActive()
{
    constexpr DWORD kPauseToSee = 3000;
    const TreeLock lock;
    return GetTickCount() - Input().lastAction < kPauseToSee;
}

bool DropInputUntil(const std::function<bool(const MSG&)>& counts)
{
    return ThreadQueue::Current().DropUntil(counts);
}

HWND TakeCloseRequest()
{
    return ThreadQueue::Current().TakeCloseRequest();
}

bool IsDroppingInput()
{
    const TreeLock lock;
    return Input().isDropping && GetTickCount() - Input().lastAction < kTypingPause;
}

static thread_local bool isUnasked = false;

UnaskedWorkScope::UnaskedWorkScope()
    : mFormer(std::exchange(isUnasked, true))
{
}

UnaskedWorkScope::~UnaskedWorkScope()
{
    isUnasked = mFormer;
}

ServerWorkScope::ServerWorkScope()
{
    const TreeLock lock;
    mActive = Input().active;
    mField = CanUse(FindWindowObject(Input().focus)) ? Input().focus : 0;
}

ServerWorkScope::~ServerWorkScope()
{
    const TreeLock lock;
    const Window* const active = FindWindowObject(Input().active);
    const bool isCovered = active && active->handle != mActive && active->queue == &ThreadQueue::Current();
    if (isCovered && isUnasked) {
        Input().unasked = active->handle;
        Input().unaskedSince = GetTickCount();
        const Window* const former = FindWindowObject(mActive);
        Input().unaskedIsNew = former && former->IsVisible();
    }
    if (isCovered || (mField && !CanUse(FindWindowObject(mField))))
        DropTyping();
}

} // namespace platform
