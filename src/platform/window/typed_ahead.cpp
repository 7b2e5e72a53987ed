#include "platform/window/typed_ahead.h"

#include "platform/system/clock.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"

#include <algorithm>
#include <set>

namespace platform {

// --- What is lost ---------------------------------------------------------------------------------------------------

namespace {

constexpr DWORD kPause = 500, kToNotice = 200;

// Not Ctrl and Alt together: that is the key for third characters.
bool IsCommand(const RawInput& input)
{
    constexpr std::u16string_view kEditing = u"ACVXYZ";
    const bool isCtrl = input.keys[VK_CONTROL] & 0x80, isAlt = input.keys[VK_MENU] & 0x80;
    const bool isLetter = input.key >= 'A' && input.key <= 'Z';
    const bool isEdit = isLetter && kEditing.find(static_cast<char16_t>(input.key)) != kEditing.npos;
    return (isAlt && !isCtrl) || (isCtrl && !isAlt && isLetter && !isEdit) ||
           (input.key >= VK_F1 && input.key <= VK_F24) || input.key == VK_ESCAPE;
}

} // namespace

void LostInput::SetBusy(bool isBusy)
{
    constexpr DWORD kLongPause = 1000; // a wait is told some time after it has begun
    const DWORD now = GetTickCount();
    if (isBusy == std::exchange(mbIsBusy, isBusy))
        return;
    if (!isBusy)
        mFreeSince = now;
    else if (now - Input().lastDeed >= kLongPause && now - mFreeSince >= kLongPause)
        End(); // he has looked at it before this wait, which he may not even have caused
}

void LostInput::Notice(const RawInput& next, bool isIdle)
{
    if (isIdle && !mbIsBusy && next.pause >= kPause && next.time - mFreeSince >= kToNotice)
        End();
}

bool LostInput::GoesOnBy(const RawInput& next) const
{
    return next.kind == RawInput::Button ? mbEndsByPress
                                         : mbEndsByTab && next.key == VK_TAB && !(next.keys[VK_SHIFT] & 0x80);
}

bool LostInput::Takes(const RawInput& next)
{
    if (next.kind != RawInput::Key && next.kind != RawInput::Button)
        return false;
    if (next.down && GoesOnBy(next))
        End();
    else if (next.down && next.kind == RawInput::Key && IsCommand(next))
        mbEndsByPress = mbEndsByTab = false; // it would go without what was lost, and so would all behind it
    const auto key = static_cast<size_t>(next.key & 0xFF);
    const bool isLost = next.down ? mbIsLosing : mDown.test(key);
    mDown.set(key, next.down && isLost);
    mbHasPress |= isLost && next.down && next.kind == RawInput::Button;
    return isLost;
}

void ThreadQueue::LoseFrom(uint64_t serial)
{
    std::erase_if(mInput, [&](const RawInput& input) {
        if (input.serial < serial)
            return false;
        if (input.serial == serial)
            lost.Begin(input.key);
        return lost.Takes(input) || input.serial == serial;
    });
}

std::vector<TypedKey> ThreadQueue::GetTypedKeys() const
{
    std::vector<TypedKey> typed;
    for (const RawInput& input : mInput) {
        if (input.kind == RawInput::Switch || (input.kind == RawInput::Button && input.down))
            break;
        const auto isHeld = [&](int key) { return (input.keys[static_cast<size_t>(key)] & 0x80) != 0; };
        if (input.kind == RawInput::Key && input.down)
            typed.push_back({input.serial, input.key, isHeld(VK_SHIFT), isHeld(VK_CONTROL), isHeld(VK_MENU)});
    }
    return typed;
}

void ThreadQueue::LoseDeed(uint64_t serial)
{
    const auto deed = std::ranges::find(mInput, serial, &RawInput::serial);
    if (deed == mInput.end())
        return;
    const auto next = std::find_if(deed + 1, mInput.end(), [&](const RawInput& input) {
        return input.kind == deed->kind && input.key == deed->key;
    });
    if (next == mInput.end())
        lost.LoseRelease(deed->key);
    else if (!next->down)
        mInput.erase(next);
    std::erase_if(mInput, [=](const RawInput& input) { return input.serial == serial; });
}

void ThreadQueue::LoseFromFirst(const std::function<bool(const RawInput&)>& isLost)
{
    if (const auto first = std::ranges::find_if(mInput, isLost); first != mInput.end())
        LoseFrom(first->serial);
}

bool ThreadQueue::IsForAnother(const RawInput& deed, const InputTarget& target)
{
    if (deed.kind == RawInput::Key)
        return deed.front && GetKeyboard().active && deed.front != GetKeyboard().active;
    if (target.captured)
        return false;
    const Window* const under = FindWindowObject(deed.under);
    bool isThere = under || !deed.under;
    for (const Window* part = under; part; part = part->parent)
        isThere &= part->IsVisible() && !(part->style & WS_DISABLED);
    for (const Window* now = FindUnder(deed.point, deed.over); now && !(under && IsInside(under, now));
         now = now->parent)
        isThere &= now->surprisedAt < deed.serial;
    return !isThere;
}

// He has let go where he pressed. Who drags has a place in mind that need not move.
bool ThreadQueue::IsClickOf(const RawInput& press) const
{
    constexpr LONG kShaking = 7;
    const auto release = std::ranges::find_if(mInput, [&](const RawInput& input) {
        return input.kind == RawInput::Button && !input.down && input.key == press.key;
    });
    return release != mInput.end() && std::abs(release->point.x - press.point.x) <= kShaking &&
           std::abs(release->point.y - press.point.y) <= kShaking;
}

void ThreadQueue::MovePresses(const std::function<bool(const RawInput& press)>& isOnIt, int dx, int dy)
{
    int pressed = isUnasked && held.down && IsClickOf(held) && isOnIt(held) ? held.key : 0;
    if (pressed) {
        held.point.x += dx;
        held.point.y += dy;
    }
    for (RawInput& input : mInput) {
        if (input.kind == RawInput::Button && input.down)
            pressed = isOnIt(input) ? input.key : 0;
        if (!pressed || (input.kind != RawInput::Button && input.kind != RawInput::Move))
            continue;
        input.point.x += dx;
        input.point.y += dy;
        if (input.key == pressed && !input.down)
            pressed = 0;
    }
}

void MovePressesWith(const Window* window, int dx, int dy)
{
    ThreadQueue::ForEach([=](ThreadQueue& queue) {
        queue.MovePresses(
            [window](const RawInput& press) {
                const Window* const under = FindWindowObject(press.under);
                return under && IsInside(under, window);
            },
            dx, dy);
    });
}

// --- For whom somebody types ----------------------------------------------------------------------------------------

HWND ThreadQueue::FindFront() const
{
    for (auto input = mInput.rbegin(); input != mInput.rend(); ++input)
        if (input->front && (input->kind == RawInput::Switch || input->kind == RawInput::Button))
            return input->front;
    return Input().active;
}

// A dialog that came up meanwhile keeps him from the windows that it disables.
bool ThreadQueue::HasGoneOnFrom(HWND window) const
{
    const auto isStep = [](const RawInput& input) { return input.kind == RawInput::Switch && input.front; };
    const auto last = std::find_if(mInput.rbegin(), mInput.rend(), isStep);
    const Window* const next = last == mInput.rend() ? nullptr : FindWindowObject(last->front);
    return next && next->handle != window && !(next->style & WS_DISABLED);
}

void ThreadQueue::LetTypedFollow()
{
    for (RawInput& input : mInput) {
        if (input.kind == RawInput::Switch || (input.kind == RawInput::Button && input.down))
            return;
        if (input.kind == RawInput::Key)
            input.front = GetKeyboard().active;
    }
}

Keyboard& ThreadQueue::GetKeyboard()
{
    return behind ? *behind : Input();
}

namespace {

// The thread has come to where the person left its windows.
void CatchUp()
{
    ThreadQueue& queue = ThreadQueue::Current();
    ++queue.switches;
    const auto getActive = [] {
        const TreeLock lock;
        return Input().active;
    };
    ActivateWindow(getActive(), WA_ACTIVE);
    HWND left = 0;
    HWND now = 0;
    {
        const TreeLock lock;
        left = std::exchange(queue.behind, {})->focus;
        if (!FindWindowObject(Input().focus))
            Input().focus = left; // he is there again
        now = Input().focus;
    }
    if (left != now && GetWindowThreadProcessId(left, nullptr) == GetCurrentThreadId())
        TellWindow(left, WM_KILLFOCUS, now, 0);
}

} // namespace

bool ThreadQueue::StayBehind()
{
    const ThreadQueue& leading = Current();
    const uint64_t now = Input().arrivals + 1;
    const uint64_t leaving = leading.isUnasked || leading.doing == 0 ? now : leading.doing;
    const auto isBefore = [leaving](const RawInput& input) { return input.IsDeed() && input.serial < leaving; };
    if (std::ranges::none_of(mInput, isBefore) || (behind && leaving < behindUntil))
        return behind.has_value();
    if (behind) // he was here once more
        std::erase_if(mInput, [this](const RawInput& input) { return input.serial == behindUntil; });
    else
        behind = Input();
    behindUntil = leaving;
    Input().arrivals = std::max(Input().arrivals, leaving);
    RawInput step{RawInput::Switch};
    step.act = CatchUp;
    step.serial = leaving;
    AddInput(std::move(step));
    return true;
}

void ThreadQueue::FollowPress(const RawInput& press, HWND root)
{
    {
        const TreeLock lock;
        if (press.serial < Input().lastPressTaken)
            return;
        Input().lastPressTaken = press.serial;
        ForEach([this](ThreadQueue& other) {
            if (&other != this)
                other.StayBehind();
        });
        if (!behind || Input().active != root)
            return;
        std::erase_if(mInput, [this](const RawInput& input) { return input.serial == behindUntil; });
    }
    CatchUp();
}

// --- For the program ------------------------------------------------------------------------------------------------

void LoseTypedAhead()
{
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    queue.LoseFromFirst(&RawInput::IsDeed);
}

void LoseUntilNoticed()
{
    LoseTypedAhead();
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    queue.lost.Begin();
}

void LoseDeeds(std::span<const uint64_t> numbers)
{
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    for (const uint64_t number : numbers)
        queue.LoseDeed(number);
}

void LoseHere(bool endsByTab)
{
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    queue.lost.BeginHere(endsByTab);
}

void GiveTypedAhead()
{
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    queue.LetTypedFollow();
    queue.lost.End();
}

namespace {

// The second press of a double click belongs to the first.
bool IsSameAgain(const RawInput& deed, const RawInput& former)
{
    if (deed.kind != former.kind || deed.key != former.key || deed.under != former.under)
        return false;
    return deed.kind == RawInput::Button ? deed.time - former.time > GetDoubleClickTime()
                                         : !deed.repeated && IsCommand(deed) == IsCommand(former);
}

} // namespace

std::vector<RawInput> ThreadQueue::TakeStock(DWORD since)
{
    std::erase_if(mInput, [=](const RawInput& input) { return input.kind == RawInput::Wheel && input.IsAfter(since); });
    return {mInput.begin(), mInput.end()};
}

void LoseAhead(DWORD since, const std::function<bool(const DeedAhead&)>& isInVain)
{
    ThreadQueue& queue = ThreadQueue::Current();
    std::vector<RawInput> waiting;
    RawInput former;
    {
        const TreeLock lock;
        waiting = queue.TakeStock(since);
        former = queue.lastTaken;
    }
    const auto tell = [&](const RawInput& deed) {
        const bool isKey = deed.kind == RawInput::Key;
        const bool isWithAlt = isKey && deed.keys[VK_MENU] & 0x80 && !(deed.keys[VK_CONTROL] & 0x80);
        return isInVain({deed.under, deed.key, deed.serial == former.serial, deed.IsAfter(since), isWithAlt,
                         isKey && IsCommand(deed), IsSameAgain(deed, former), (deed.keys[VK_SHIFT] & 0x80) != 0,
                         deed.serial});
    };
    tell(former);
    uint64_t chord = 0; // the first key of it: Alt alone would open the menu
    const RawInput* alt = nullptr;
    for (const RawInput& input : waiting) {
        const bool isAltAlone = alt && !input.down && input.key == VK_MENU;
        if (input.kind != RawInput::Switch && !input.IsDeed() && !isAltAlone)
            continue;
        if (chord == 0)
            chord = input.serial;
        if (input.IsModifier() && !isAltAlone) {
            alt = input.key == VK_MENU ? &input : nullptr;
            continue;
        }
        const RawInput& deed = isAltAlone ? *std::exchange(alt, nullptr) : input;
        alt = nullptr;
        if (tell(deed)) {
            const TreeLock lock;
            return queue.LoseFrom(chord);
        }
        former = deed;
        chord = 0;
    }
}

std::vector<PressAhead> GetPressesAhead()
{
    std::vector<PressAhead> presses;
    const TreeLock lock;
    for (const RawInput& input : ThreadQueue::Current().TakeStock(GetTickCount()))
        if (input.kind == RawInput::Button && input.down && input.under)
            presses.push_back({input.under, input.point});
    for (PressAhead& press : presses)
        ScreenToClient(press.window, &press.point);
    return presses;
}

std::vector<TypedKey> GetTypedAhead()
{
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    return queue.GetTypedKeys();
}

void LoseFrom(const TypedKey& key)
{
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    queue.LoseFrom(key.serial);
}

void FreePointer()
{
    ThreadQueue& queue = ThreadQueue::Current();
    {
        const TreeLock lock;
        constexpr int kButtons[] = {VK_LBUTTON, VK_RBUTTON, VK_MBUTTON, VK_XBUTTON1, VK_XBUTTON2};
        const bool isHeld = std::ranges::any_of(
            kButtons, [](int button) { return (Input().keys[static_cast<size_t>(button)] & 0x80) != 0; });
        if (isHeld || !Input().capture || std::exchange(queue.isPointerFree, true))
            return;
    }
    GetDisplay().Capture(0);
}

void SetBusy(bool isBusy)
{
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    queue.lost.SetBusy(isBusy);
}

void MovePressesOn(HWND window, const RECT& area, int dx, int dy)
{
    RECT moved = area;
    MapWindowPoints(window, 0, &moved);
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    queue.MovePresses([&](const RawInput& press) { return press.under == window && PtInRect(&moved, press.point); }, dx,
                      dy);
}

uint32_t CountMovesOfPerson()
{
    return ThreadQueue::Current().switches;
}

bool IsBehindTyping()
{
    const TreeLock lock;
    return ThreadQueue::Current().behind.has_value();
}

void MovePressesOn(HWND window, std::span<const MovedPart> parts)
{
    constexpr int kNowhere = -30000;
    RECT onScreen{};
    MapWindowPoints(window, 0, &onScreen);
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    std::set<const RawInput*> moved; // once is enough, though another part was where this one is now
    InputState::Click* first = Input().lastClick.window == window ? &Input().lastClick : nullptr; // of a double click
    for (const MovedPart& part : parts) {
        const POINT now = part.now.value_or(POINT{kNowhere, kNowhere});
        RECT former = part.former;
        OffsetRect(&former, onScreen.left, onScreen.top);
        const auto isOnIt = [&](const RawInput& press) {
            return press.under == window && PtInRect(&former, press.point) && moved.insert(&press).second;
        };
        const POINT distance{now.x - part.former.left, now.y - part.former.top};
        queue.MovePresses(isOnIt, distance.x, distance.y);
        if (first && PtInRect(&former, first->point)) {
            first->point = {first->point.x + distance.x, first->point.y + distance.y};
            first = nullptr;
        }
    }
}

bool DoBehindTyping(std::function<void()> act)
{
    ThreadQueue& queue = ThreadQueue::Current();
    const TreeLock lock;
    if (!queue.behind)
        return false;
    RawInput later{RawInput::Switch};
    later.act = std::move(act);
    queue.AddInput(std::move(later));
    return true;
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
