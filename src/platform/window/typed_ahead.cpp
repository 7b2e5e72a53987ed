#include "platform/window/typed_ahead.h"

#include "platform/system/clock.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"
#include "platform/window/trace.h"

#include <algorithm>

namespace platform {

// Whether a click there chooses what the user works with next.
static bool IsPlace(const InputTarget& target)
{
    const Window* const window = FindWindowObject(target.window);
    return window && target.usesKeys && window->windowClass->name != u"Button";
}

static void NoteLoss(const InputTarget& target, uint64_t time, bool isOnOtherRow = true)
{
    Input().lostAt = time;
    if (target.hasRows && isOnOtherRow)
        Input().lostIn = target.window;
}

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
    if (input.kind == RawInput::Switch)
        return Fate::Counts; // the user sees that window in front, and will type there
    if (fate == Fate::Dropped && input.down && target.window) {
        const TreeLock lock;
        // The first press of a double click has already chosen the row.
        NoteLoss(target, GetTickCount64(), !IsSecondPress(input, target.window));
        TraceDropped(target.window, "the wait is too long");
    }
    // What was pressed before the wait is released in it: buttons at once, and keys after it, together with the last
    // move.
    const bool isRelease = input.IsRelease() && !(TreeLock(), Input().dropped[static_cast<uint8_t>(input.key)]);
    if (!isRelease)
        return fate;
    return input.kind == RawInput::Key ? Fate::Waits : Fate::Counts;
}

bool TakeInWait(MSG& message, const std::function<Fate(const MSG&)>& judge)
{
    if (IsDroppingInput()) {
        const TreeLock lock;
        Input().lostAt = GetTickCount64(); // he can only look when there is an answer
    }
    return ThreadQueue::Current().Take(message, {.judge = &judge}, true);
}

// --- Which presses count --------------------------------------------------------------------------------------------

static bool GoesOnAfterLoss(uint64_t time)
{
    constexpr uint64_t kPauseToLook = 1000;
    return Input().lostAt && time < Input().lostAt + kPauseToLook;
}

bool IsDroppingInput()
{
    const TreeLock lock;
    return GoesOnAfterLoss(GetTickCount64());
}

void NoteQuestion(HWND question)
{
    const TreeLock lock;
    Input().question = question;
    Input().askedAt = GetTickCount64();
}

// Whether what the user has clicked is still there. The program may have made it anew.
static bool IsStillThere(const RawInput& press)
{
    const Window* const then = FindWindowObject(press.under);
    Window* const now = FindUnder(press.point, press.over);
    return now && (then ? IsInside(now, then) || IsInside(then, now) : RootOf(now)->handle == press.root);
}

const char* FindRuleAgainst(const RawInput& press, const InputTarget& target)
{
    constexpr uint64_t kReaction = 300; // nobody reads a question, and answers it, in a shorter time
    const Window* const window = FindWindowObject(target.window);
    if (GoesOnAfterLoss(press.time)) {
        // After a lost click on a row, the former one is still chosen. The fields of the same form belong to it, and a
        // click with Ctrl or Shift would keep it.
        const bool addsRow = (GetKeyState(VK_CONTROL) | GetKeyState(VK_SHIFT)) & 0x8000;
        const HWND list = Input().lostIn;
        const bool isBeside = IsWindow(list) && GetAncestor(list, GA_ROOT) == GetAncestor(target.window, GA_ROOT);
        const bool choosesAnew = IsPlace(target) && (!isBeside || (list == target.window && !addsRow));
        Input().lostAt = choosesAnew ? 0 : press.time;
        if (!choosesAnew)
            return "it follows one that was lost in a long wait";
    }
    Input().lostIn = 0;
    if (!window)
        return "no window there takes it";
    const Window* const question = FindWindowObject(Input().question);
    if (question && IsInside(window, question) && press.time < Input().askedAt + kReaction) {
        Input().askedAt = std::max(Input().askedAt, press.time); // he still types for another window
        return "the user cannot have meant this question";
    }
    if (press.isGone)
        NoteLoss(target, press.time); // what is typed next would be for another row
    const bool isClick = press.kind == RawInput::Button && !target.captured;
    return press.isGone || (isClick && !IsStillThere(press)) ? "what the user clicked is gone" : nullptr;
}

bool HasWaitingClicks(HWND window)
{
    const TreeLock lock;
    return std::ranges::any_of(Input().waiting, [clicked = FindWindowObject(window)](const RawInput& input) {
        return input.kind == RawInput::Button && input.down && IsInside(FindWindowObject(input.under), clicked);
    });
}

// Whether the way from one point to the other is a drag.
static bool IsPulled(POINT from, POINT to)
{
    return std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)) >= GetSystemMetrics(SM_CXDRAG);
}

void MoveWaitingClicks(HWND window, const std::function<std::optional<LONG>(POINT inWindow)>& find)
{
    const TreeLock lock;
    RECT client;
    GetClientRect(window, &client);
    const HWND root = GetAncestor(window, GA_ROOT);
    const auto follow = [&](RawInput& input) {
        POINT point = input.point;
        ScreenToClient(window, &point);
        if ((input.root != root && input.kind != RawInput::Move) || !PtInRect(&client, point))
            return std::optional<LONG>(0);
        const std::optional<LONG> way = find(point);
        point.y += way.value_or(0);
        input.point.y += way.value_or(0);
        return PtInRect(&client, point) ? way : std::nullopt;
    };
    RawInput* press = nullptr; // whose release is still to come
    std::optional<POINT> pressedAt;
    std::optional<LONG> way;
    for (RawInput& input : Input().waiting) {
        if (input.kind != RawInput::Button && (input.kind != RawInput::Move || !press))
            continue;
        const POINT former = input.point;
        if (pressedAt && !IsPulled(*pressedAt, former)) {
            input.point.y += way.value_or(0); // a hand that trembles clicks only one thing, and drags nothing
        } else if (const std::optional<LONG> own = follow(input); input.down) {
            pressedAt = former;
            way = own;
        }
        if (input.kind == RawInput::Button)
            press = input.down ? &input : nullptr;
        input.isGone |= input.down && !way;
    }
    if (press && way != 0) // the user still holds the button, but not where the thing is now
        press->isGone = true;
    if (!follow(Input().lastClick)) // only a second click on the same thing makes a double click
        Input().lastClick = RawInput();
}

void MoveWaitingClicks(HWND window, POINT way)
{
    const TreeLock lock;
    for (RawInput& input : Input().waiting) {
        if (input.under == window)
            input.point = {input.point.x + way.x, input.point.y + way.y};
    }
}

} // namespace platform
