#include "platform/window/typed_ahead.h"

#include "platform/system/clock.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"

#include <algorithm>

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

static Press::Kind KindOf(const RawInput& input)
{
    if (input.kind == RawInput::Button)
        return Press::Button;
    switch (input.key) {
    case VK_RETURN: return Press::Enter;
    case VK_ESCAPE: return Press::Escape;
    case VK_BACK: return Press::Text;
    case VK_SHIFT:
    case VK_CAPITAL:
    case VK_CONTROL:
    case VK_MENU: return Press::Shift;
    }
    const bool isCommand = input.keys[VK_MENU] & 0x80 && !(input.keys[VK_CONTROL] & 0x80); // both together are AltGr
    return !input.text.empty() && input.text[0] >= u' ' && !isCommand ? Press::Text : Press::Other;
}

// True when the window that the user pressed can still be used, and was there long enough for him to see it.
static bool IsStillThere(const RawInput& press, const InputTarget& target)
{
    if (target.captured || !press.under)
        return true;
    const Window* const under = FindWindowObject(press.under);
    // An editor that has moved with its row lets the press through to the table.
    const bool isLetThrough = target.window != press.under && !HasJustComeThere(target.window, press.point);
    return (!press.isSudden || isLetThrough) && CanUse(under) && IsAround(FindUnder(press.point, press.over), under);
}

bool IsMeant(const RawInput& press, const InputTarget& target)
{
    const bool isThere = press.kind != RawInput::Button || IsStillThere(press, target);
    return Counts({KindOf(press), press.time, isThere}, Input().view);
}

void NoteTaken(const RawInput& press)
{
    Input().view.OnTaken({KindOf(press), press.time});
    Input().dropped.reset(static_cast<uint8_t>(press.key));
}

void Drop(const RawInput& press)
{
    InputState& state = Input();
    state.dropped.set(static_cast<uint8_t>(press.key));
    // After a click into another field, or another place such as a cell, the text must not go to the former one.
    const Window* const aim = press.kind == RawInput::Button ? FindWindowObject(press.under) : nullptr;
    const bool isInSame = press.under == state.lastClick.window;
    const bool isElsewhere =
        CanUse(aim) && (isInSame ? !IsNearLastClick(press.point) : !IsAround(aim, FindWindowObject(state.focus)));
    state.view.OnDropped({KindOf(press), press.time}, GetTickCount64(), isElsewhere ? kLookingUp : kTypingPause);
}

bool DropsRelease(const RawInput& input)
{
    const auto key = static_cast<uint8_t>(input.key);
    const bool isDropped = input.IsRelease() && Input().dropped[key];
    if (isDropped)
        Input().dropped.reset(key);
    return isDropped;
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

// --- What lies under the mouse; needs the lock ----------------------------------------------------------------------

static thread_local int serverWork = 0; // the number of scopes

void NotePlaceBefore(const Window* window)
{
    const bool isByUser = Input().handler == &ThreadQueue::Current(); // in a loop of a dialog
    if (serverWork == 0 || isByUser || !window->parent || !IsVisibleInTree(window->parent))
        return;
    const RECT place = window->IsVisible() ? window->rect : RECT(); // the first of several places is the one he knows
    Input().changes.try_emplace(window->handle, place).first->second.time = GetTickCount64();
}

bool HasJustComeThere(HWND handle, POINT point)
{
    for (const Window* window = FindWindowObject(handle); window; window = window->parent) {
        const POINT origin = ClientOrigin(window->parent);
        const auto change = Input().changes.find(window->handle);
        if (change != Input().changes.end() && GetTickCount64() < change->second.time + kReaction &&
            !PtInRect(&change->second.place, {point.x - origin.x, point.y - origin.y}))
            return true;
    }
    return false;
}

// --- What the program reports ---------------------------------------------------------------------------------------

void ReportCommand()
{
    const TreeLock lock;
    Input().view.OnCommand(GetTickCount64());
}

void ReportMiss()
{
    const TreeLock lock;
    Input().view.OnDropped({Press::Button, Input().lastAction}, GetTickCount64());
}

void ReportMissedRow()
{
    const TreeLock lock;
    Input().view.OnDropped({Press::Other, Input().lastAction}, GetTickCount64(), kLookingUp);
}

void ReportVainText()
{
    const TreeLock lock;
    Input().view.OnTextInVain(Input().lastAction);
}

static void ReportNews(News::Kind news)
{
    InputState& state = Input();
    const uint64_t now = GetTickCount64();
    const bool isShown = !state.givenFocus || state.givenFocus == state.active;
    state.view.OnNews(news, now, now + (isShown ? kReaction : kLookingUp));
}

void ReportUnseenTarget()
{
    const TreeLock lock;
    ReportNews(News::Question);
}

ServerWorkScope::ServerWorkScope(bool isAwaited)
    : mbIsAwaited(isAwaited)
{
    const TreeLock lock;
    InputState& state = Input();
    ++serverWork;
    std::erase_if(state.changes,
                  [now = GetTickCount64()](const auto& change) { return now >= change.second.time + kReaction; });
    mActive = state.active;
    mField = CanUse(FindWindowObject(state.focus)) ? state.focus : 0;
    mFormer = mField ? GetFormerFocus(mField) : 0;
    if (const Window* const active = FindWindowObject(mActive); active && active->top)
        active->top->isKnown = true;
}

// Compares with the window and the field that had the keys before. It is no news when the server leads the user on to
// another field than the next, because he may know this.
News::Kind ServerWorkScope::FindNews() const
{
    const InputState& state = Input();
    const Window* const field = FindWindowObject(mField);
    const bool isCovered = IsCovered();
    const bool isGone = mField && !CanUse(field);
    const bool isTakenBack = mFormer && state.focus == mFormer && !IsAround(field, FindWindowObject(state.focus));
    if (!isCovered && !isGone && !isTakenBack)
        return News::None;
    if (!mbIsAwaited || !state.view.hasAsked)
        return News::Surprise;
    const bool isKnown = isCovered ? FindWindowObject(state.active)->top->isKnown : !isGone;
    return isKnown ? News::Return : News::Opening;
}

bool ServerWorkScope::IsCovered() const
{
    const Window* const active = FindWindowObject(Input().active);
    return active && active->handle != mActive && active->queue == &ThreadQueue::Current();
}

ServerWorkScope::~ServerWorkScope()
{
    const TreeLock lock;
    --serverWork;
    const News::Kind news = FindNews();
    if (news == News::None)
        return;
    ReportNews(news);
    if (const Window* const former = FindWindowObject(mActive);
        news == News::Surprise && IsCovered() && former && former->IsVisible())
        Input().changes[Input().active] = {{}, GetTickCount64()};
}

// --- In a long wait -------------------------------------------------------------------------------------------------

bool DropInputUntil(const std::function<bool(const MSG&)>& counts)
{
    ThreadQueue& queue = ThreadQueue::Current();
    uint64_t seen = 0;
    while (const std::optional<RawInput> next = queue.FindInput(seen)) {
        const RawInput& input = *next;
        seen = input.serial;
        // What was pressed before the wait is released in it: buttons at once, and keys after it, together with the
        // last move.
        const bool isRelease = input.IsRelease() && !(TreeLock(), DropsRelease(input));
        if (input.kind == RawInput::Move || input.kind == RawInput::Close || (isRelease && input.kind == RawInput::Key))
            continue;
        const InputTarget target = input.act ? InputTarget() : FindInputTarget(input);
        const MSG message = {target.window, target.message, 0, 0, static_cast<DWORD>(input.time), input.point};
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

bool IsDroppingInput()
{
    const TreeLock lock;
    return GetTickCount64() < Input().view.keysLostUntil;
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
        Input().dropped.set(static_cast<uint8_t>(input->key), input->down);
    }
    return asked;
}

bool IsUserActive()
{
    constexpr uint64_t kPauseToSee = 3000;
    const TreeLock lock;
    return GetTickCount64() < Input().lastAction + kPauseToSee;
}

} // namespace platform
