#include "platform/window/typed_ahead.h"

#include "platform/system/clock.h"
#include "platform/window/thread_queue.h"
#include "platform/window/unasked.h"

#include <algorithm>

namespace platform {

// --- The rule; needs the lock ---------------------------------------------------------------------------------------

// In ms. After a click, the user needs this time to reach the keyboard, and later to see that his text is missing.
constexpr DWORD kHandPause = 1000;

static bool CanUse(const Window* window)
{
    return window && IsVisibleInTree(window) && CanHaveFocus(window);
}

static bool IsAround(const Window* one, const Window* other)
{
    return IsInside(one, other) || IsInside(other, one);
}

static bool IsText(const RawInput& input)
{
    return input.kind == RawInput::Key && !input.text.empty() && input.text[0] >= u' ' &&
           !(input.keys[VK_MENU] & 0x80 && !(input.keys[VK_CONTROL] & 0x80));
}

// With other keys, and with the mouse, the user shows that he knows where he is.
static bool BelongsToText(const RawInput& input)
{
    return IsText(input) || (input.kind == RawInput::Key && (input.key == VK_RETURN || input.key == VK_BACK ||
                                                             input.key == VK_SHIFT || input.key == VK_CAPITAL));
}

void Drop(const RawInput& press, bool onlyText)
{
    InputState& state = Input();
    state.dropsOnlyText = onlyText;
    if (press.kind == RawInput::Button) {
        const bool isRepeated = press.under == state.lastClick.window && IsNearLastClick(press.point);
        state.aim = !isRepeated && CanUse(FindWindowObject(press.under)) ? press.under : 0;
    }
    state.isDropping = state.dropped[static_cast<size_t>(press.key & 0xFF)] = true;
    state.lastDropped = press.time;
    if (press.kind == RawInput::Key)
        state.lastDroppedKey = press.time;
}

bool Drops(const RawInput& input)
{
    InputState& state = Input();
    bool& isDropped = state.dropped[static_cast<size_t>(input.key & 0xFF)];
    if (!input.down)
        return input.IsRelease() && std::exchange(isDropped, false);
    // A mouse press names its target, but must not send away a form that lacks the text typed just before.
    const bool isKey = input.kind == RawInput::Key;
    const DWORD last = isKey ? state.lastDropped : state.lastDroppedKey;
    // In the window of the last click he wanted another place, such as another cell of a table.
    const bool isAimedElsewhere =
        isKey && state.aim &&
        (state.aim == state.lastClick.window || !IsAround(FindWindowObject(state.aim), FindWindowObject(state.focus)));
    state.isDropping &= input.time - last < (isAimedElsewhere ? kHandPause : kTypingPause);
    state.isDropping &= !state.dropsOnlyText || BelongsToText(input);
    isDropped = state.isDropping;
    if (isDropped)
        Drop(input, state.dropsOnlyText);
    else
        state.aim = 0;
    return isDropped;
}

bool IsForAnother(const RawInput& press, const InputTarget& target)
{
    if (target.captured || !press.under)
        return false;
    const Window* const under = FindWindowObject(press.under);
    const Window* const now = FindUnder(press.point, press.over);
    return !CanUse(under) || !IsAround(now, under);
}

bool IsBlind(const RawInput& input, const Window* window)
{
    constexpr int32_t kReaction = 300; // in ms; nobody sees a window and presses something in a shorter time
    const InputState& state = Input();
    if (input.down && IsText(input) && state.question &&
        static_cast<int32_t>(input.time - state.questionSince) < kReaction &&
        IsInside(window, FindWindowObject(state.question)))
        return true;
    // The display may also leave the focus to another window, if the user has just clicked it.
    const bool isAwaited = input.kind == RawInput::Key && state.givenFocus && state.givenFocus != state.unasked;
    return input.down && (input.kind == RawInput::Key || state.unaskedIsNew) && state.unasked &&
           static_cast<int32_t>(input.time - state.unaskedSince) < (isAwaited ? kSlowestFocus : kReaction) &&
           IsInside(window, FindWindowObject(state.unasked));
}

static bool AsksToClose(const RawInput& input, const InputTarget& target)
{
    const bool isOnButton = input.down && input.key == VK_LBUTTON && target.hit == HTCLOSE;
    const bool isAltF4 = target.message == WM_SYSKEYDOWN && input.key == VK_F4;
    return input.kind == RawInput::Close || isOnButton || isAltF4;
}

static void Forget(const RawInput& input)
{
    std::erase_if(Input().waiting, [&](const RawInput& other) { return other.serial == input.serial; });
    Input().handler = &ThreadQueue::Current(); // so another thread learns that its turn has come
}

// --- For the program ------------------------------------------------------------------------------------------------

void DropInput()
{
    const TreeLock lock;
    InputState& state = Input();
    state.isDropping = true;
    state.dropsOnlyText = false;
    state.lastDropped = state.lastAction;
    state.aim = 0;
    std::erase_if(state.waiting, [](const RawInput& input) {
        if (input.down)
            Drop(input);
        return input.down || Drops(input);
    });
}

void DropText()
{
    const TreeLock lock;
    InputState& state = Input();
    state.isDropping = state.dropsOnlyText = true;
    state.lastDropped = state.lastAction;
    state.aim = 0;
}

static thread_local bool isUnasked = false;

static bool HasAsked()
{
    return Input().hasAsked && !isUnasked;
}

void DropTyping()
{
    const TreeLock lock;
    const auto isTyped = [](const RawInput& input) { return input.kind == RawInput::Key && input.down; };
    const bool isTyping = !HasAsked() && static_cast<int32_t>(Input().typingUntil - GetTickCount()) > 0;
    if (isTyping || std::ranges::any_of(Input().waiting, isTyped))
        DropInput();
}

void DropTypingFor(HWND question)
{
    DropTyping();
    const TreeLock lock;
    Input().question = question;
    Input().questionSince = GetTickCount();
}

// Whether the user types ahead into the window that his command brings to the front. When he has not seen it yet, only
// text is for it: with Tab or Delete he means the window that he sees. When he returns to it, only Enter and Escape are
// not, as he presses them again when nothing happens at once.
static bool IsTypingAhead(bool isReturn)
{
    const auto isEntered = [](const RawInput& input) {
        const bool isCommand =
            (input.key >= VK_PRIOR && input.key <= VK_DELETE) || (input.key >= VK_F1 && input.key < VK_F1 + 24);
        return input.kind == RawInput::Key && input.down && (isCommand || !input.text.empty());
    };
    const auto next = std::ranges::find_if(Input().waiting, isEntered);
    if (!HasAsked() || next == Input().waiting.end())
        return false;
    return isReturn ? next->key != VK_RETURN && next->key != VK_ESCAPE : IsText(*next);
}

void TakeAsCommand()
{
    constexpr DWORD kReading = 1000; // in ms; whoever answers a surprise earlier was typing something else
    const TreeLock lock;
    InputState& state = Input();
    state.hasAsked = !state.unasked || GetTickCount() - state.unaskedSince > kReading;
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
    ThreadQueue& queue = ThreadQueue::Current();
    uint64_t seen = 0;
    while (const std::optional<RawInput> next = queue.FindInput(seen)) {
        const RawInput& input = *next;
        seen = input.serial;
        // What was pressed before the wait is released in it: buttons at once, and keys after it, together with the
        // last move.
        const bool isRelease = input.IsRelease() && !(TreeLock(), Drops(input));
        if (input.kind == RawInput::Move || input.kind == RawInput::Close || (isRelease && input.kind == RawInput::Key))
            continue;
        const InputTarget target = input.act ? InputTarget() : FindInputTarget(input);
        const MSG message = {target.window, target.message, 0, 0, input.time, input.point};
        if (target.window && (isRelease || (input.down && counts(message))))
            return true;
        {
            const TreeLock lock;
            Forget(input);
            if (input.down)
                Drop(input);
        }
        if (input.act)
            input.act();
        if (AsksToClose(input, target))
            DisplayInput().OnCloseRequest(GetAncestor(target.window, GA_ROOT)); // which waits
    }
    return false;
}

HWND TakeCloseRequest()
{
    ThreadQueue& queue = ThreadQueue::Current();
    HWND asked = 0;
    uint64_t seen = 0;
    while (const std::optional<RawInput> input = queue.FindInput(seen)) {
        seen = input->serial;
        const InputTarget target = input->act ? InputTarget{input->front} : FindInputTarget(*input);
        if (!AsksToClose(*input, target))
            continue;
        asked = GetAncestor(target.window, GA_ROOT);
        const TreeLock lock;
        Forget(*input);
        Input().dropped[static_cast<size_t>(input->key)] = input->down;
    }
    return asked;
}

bool IsDroppingInput()
{
    const TreeLock lock;
    return Input().isDropping && GetTickCount() - Input().lastDropped < kTypingPause;
}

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
    if (const Window* const active = FindWindowObject(mActive); active && active->top)
        active->top->isKnown = true;
}

ServerWorkScope::~ServerWorkScope()
{
    const TreeLock lock;
    const Window* const active = FindWindowObject(Input().active);
    const bool isCovered = active && active->handle != mActive && active->queue == &ThreadQueue::Current();
    const bool isReturn = isCovered && active->top && active->top->isKnown;
    if ((isCovered || (mField && !CanUse(FindWindowObject(mField)))) && !IsTypingAhead(isReturn))
        DropTyping();
    // Whoever went on with something else during the wait does not look out for the window that he has asked for.
    const bool hasGoneOn = Input().isDropping;
    if (isCovered && (isUnasked || hasGoneOn)) {
        Input().unasked = active->handle;
        Input().unaskedSince = GetTickCount();
        const Window* const former = FindWindowObject(mActive);
        Input().unaskedIsNew = former && former->IsVisible();
    }
}

} // namespace platform
