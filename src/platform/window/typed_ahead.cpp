#include "platform/window/typed_ahead.h"

#include "platform/system/clock.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"

namespace platform {

// --- The judgement; needs the lock ----------------------------------------------------------------------------------

static bool CanUse(const Window* window)
{
    return window && IsVisibleInTree(window) && CanHaveFocus(window);
}

static bool IsAround(const Window* one, const Window* other)
{
    return IsInside(one, other) || IsInside(other, one);
}

static uint8_t KindsOf(const RawInput& press, const InputTarget& target)
{
    const Window* const window = FindWindowObject(target.window);
    const bool isOnButton = window && window->windowClass->name == u"Button";
    if (press.kind == RawInput::Button)
        return isOnButton || !target.usesKeys ? Press::Click : Press::Choice;
    if (press.key >= VK_SHIFT && press.key <= VK_CAPITAL) // also Ctrl and Alt
        return 0;
    const bool isWithAlt = press.keys[VK_MENU] & 0x80 && !(press.keys[VK_CONTROL] & 0x80); // both together are AltGr
    const bool isText = press.key == VK_BACK || (!press.text.empty() && press.text[0] >= u' ' && !isWithAlt);
    return (isOnButton ? Press::Command : 0) | (press.key == VK_RETURN   ? Press::Enter
                                                : press.key == VK_ESCAPE ? Press::Escape
                                                : isText                 ? Press::Text
                                                                         : Press::Command);
}

// True when the window that the user pressed can still be used, and was there long enough for him to see it.
static bool IsStillThere(const RawInput& press, const InputTarget& target)
{
    if (press.kind != RawInput::Button || target.captured || !press.under)
        return true;
    const Window* const under = FindWindowObject(press.under);
    // An editor that has moved with its row lets the press through to the table.
    const bool isLetThrough = target.window != press.under && !HasJustComeThere(target.window, press.point);
    return (!press.isSudden || isLetThrough) && CanUse(under) && IsAround(FindUnder(press.point, press.over), under);
}

Press Describe(const RawInput& press, const InputTarget& target)
{
    return {KindsOf(press, target), press.time, IsStillThere(press, target)};
}

// --- What the program reports ---------------------------------------------------------------------------------------

void Report(News::Kind what)
{
    const TreeLock lock;
    const InputState& state = Input();
    const uint64_t now = GetTickCount64();
    const bool isShown = !state.givenFocus || state.givenFocus == state.active;
    Input().view.OnNews(what, now, isShown ? now : now + kLookingUp);
}

ServerWorkScope::ServerWorkScope(bool isAwaited, uint64_t command)
    : mbIsAwaited(isAwaited)
    , mCommand(command)
{
    const TreeLock lock;
    const InputState& state = Input();
    ++ThreadQueue::Current().serverWork;
    mActive = state.active;
    mField = CanUse(FindWindowObject(state.focus)) ? state.focus : 0;
    mFormer = mField ? GetFormerFocus(mField) : 0;
    if (const Window* const active = FindWindowObject(mActive); active && active->top)
        active->top->isKnown = true;
}

// Compares with the window and the field that had the keys before. It is no news when the server leads the user on to
// another field than the next, because he may know this.
ServerWorkScope::~ServerWorkScope()
{
    const TreeLock lock;
    const InputState& state = Input();
    --ThreadQueue::Current().serverWork;
    if (mbIsAwaited)
        Input().view.OnAnswer(GetTickCount64());
    Window* const active = FindWindowObject(state.active);
    const Window* const former = FindWindowObject(mActive);
    const Window* const field = FindWindowObject(mField);
    const bool isCovered = active && active != former && active->queue == &ThreadQueue::Current();
    const bool isGone = mField && !CanUse(field);
    const bool isTakenBack = mFormer && state.focus == mFormer && !IsAround(field, FindWindowObject(state.focus));
    if (!isCovered && !isGone && !isTakenBack)
        return;
    const bool isKnown = isCovered ? active->top->isKnown : !isGone;
    const bool isAwaited = mbIsAwaited && state.view.Awaits(mCommand);
    Report(!isAwaited ? News::Surprise : isKnown ? News::Return : News::Opening);
    if (!isAwaited && isCovered && former && former->IsVisible())
        active->placedAt = GetTickCount64();
}

// --- In a long wait -------------------------------------------------------------------------------------------------

Fate JudgeInWait(const RawInput& input, const InputTarget& target, const std::function<Fate(const MSG&)>& judge)
{
    const bool isOnCloseButton = input.down && input.key == VK_LBUTTON && target.hit == HTCLOSE;
    const bool isAltF4 = target.message == WM_SYSKEYDOWN && input.key == VK_F4;
    const bool closes = input.kind == RawInput::Close || isOnCloseButton || isAltF4;
    const HWND window = closes ? GetAncestor(target.window, GA_ROOT) : target.window;
    const Fate fate =
        judge({window, closes ? WM_CLOSE : target.message, 0, 0, static_cast<DWORD>(input.time), input.point});
    if (closes && !input.act && fate == Fate::Waits) {
        DisplayInput().OnCloseRequest(window); // which waits
        return Fate::Dropped;
    }
    if (fate == Fate::Waits || input.kind == RawInput::Move)
        return Fate::Waits;
    // What was pressed before the wait is released in it: buttons at once, and keys after it, together with the last
    // move.
    const bool isRelease = input.IsRelease() && !(TreeLock(), Input().dropped[static_cast<uint8_t>(input.key)]);
    return !isRelease ? fate : input.kind == RawInput::Key ? Fate::Waits : Fate::Counts;
}

bool TakeInWait(MSG& message, const std::function<Fate(const MSG&)>& judge)
{
    return ThreadQueue::Current().Take(message, {.judge = &judge}, true);
}

bool IsDroppingInput()
{
    const TreeLock lock;
    return !Counts({Press::Text, GetTickCount64()}, Input().view);
}

} // namespace platform
