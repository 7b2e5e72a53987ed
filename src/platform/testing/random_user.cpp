#include "platform/testing/random_user.h"

#include "platform/dialog/dialog.h"
#include "platform/system/system_values.h"
#include "platform/testing/acts.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

#include <algorithm>
#include <cstdlib>
#include <set>

namespace platform {

namespace {

// Virtual keys, some with another one that is held.
constexpr const char* kKeys[] = {"9",     "9",     "9",     "9 16",  "13",    "27",    "32",    "8",
                                 "46",    "37",    "38",    "39",    "40",    "40",    "36",    "35",
                                 "33",    "34",    "115",   "40 18", "37 16", "36 16", "65 17", "67 17",
                                 "86 17", "88 17", "90 17", "83 17", "93",    "18",    "68 18"};
constexpr const char* kTexts[] = {"a", "b", "ab", "1", "12", "7,5", "t", "2403", "x y", "-3"};

RECT ScreenArea()
{
    return {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
}

// Tries several ways to end the innermost loop, one after the other.
void Leave(int attempt)
{
    if (attempt % 4) {
        Screen().Key(VK_ESCAPE);
        return;
    }
    if (attempt % 8) {
        Screen().Key(VK_RETURN);
        return;
    }
    // He may have gone to a window beside the dialog. The loop of a drag must take the button itself, so nothing is
    // handled here.
    if (const HWND dialog = ModalDialog())
        SetActiveWindow(dialog);
    POINT at;
    GetCursorPos(&at);
    DisplayInput().OnMouseButton(MouseButton::Left, false, at);
}

} // namespace

RandomUser::RandomUser(uint32_t seed, std::function<std::string()> see, int steps)
    : mName(std::to_string(seed))
    , mRandom(seed)
    , mSee(std::move(see))
    , mLeft(steps)
{
    GoOnInLoops();
}

std::string RandomUser::Work()
{
    while (mLeft >= 0)
        GoOn();
    Screen().DropSteps();
    return mStory;
}

// Menus, dialogs and drags have loops of their own, in which the user goes on. At the end he leaves them.
void RandomUser::GoOnInLoops()
{
    Screen().Later([this] {
        GoOnInLoops();
        if (mLeft >= 0)
            GoOn();
        else
            Leave(--mLeft);
    });
}

void RandomUser::GoOn()
{
    mStory += ": " + mSee() + '\n';
    if (const char* const folder = std::getenv("PICTURES"))
        Screen().Picture(folder + ('/' + mName + "-left-" + std::to_string(mLeft)) + ".png");
    if (mLeft-- == 0)
        return;
    const std::string step = ChooseStep();
    mStory += step;
    Act(step);
}

// Any window can be meant, however small. In it, mostly a place with details is chosen.
std::string RandomUser::ChoosePlace()
{
    const std::vector<uint32_t> pixels = Screen().Pixels();
    const RECT screen = ScreenArea();
    std::vector<RECT> windows;
    std::vector<HWND> open = TopLevelHandles();
    while (!open.empty()) {
        const HWND window = open.back();
        open.pop_back();
        RECT rect;
        if (!IsWindowVisible(window) || !GetWindowRect(window, &rect) || !IntersectRect(&rect, &rect, &screen))
            continue;
        windows.push_back(rect);
        for (HWND part = GetWindow(window, GW_CHILD); part; part = GetWindow(part, GW_HWNDNEXT))
            open.push_back(part);
    }
    const RECT rect = windows.empty() ? screen : windows[static_cast<size_t>(UpTo(windows.size()))];
    size_t most = 0;
    POINT best{};
    for (int count = 1 << 2 * UpTo(3); count > 0; --count) {
        const POINT point{rect.left + UpTo(static_cast<size_t>(rect.right - rect.left)),
                          rect.top + UpTo(static_cast<size_t>(rect.bottom - rect.top))};
        const auto line = pixels.begin() + point.y * screen.right;
        const std::set colours(line + std::max(point.x - 8, 0), line + std::min(point.x + 8, screen.right));
        if (colours.size() > most) {
            most = colours.size();
            best = point;
        }
    }
    return ' ' + std::to_string(best.x) + ' ' + std::to_string(best.y);
}

std::string RandomUser::ChooseStep()
{
    const int what = UpTo(100);
    if (what < 40)
        return "click" + ChoosePlace();
    if (what < 55)
        return std::string("type ") + kTexts[UpTo(std::size(kTexts))];
    if (what < 78)
        return std::string("key ") + kKeys[UpTo(std::size(kKeys))];
    if (what < 82)
        return "double-click" + ChoosePlace();
    if (what < 86)
        return "right-click" + ChoosePlace();
    if (what < 92) {
        const std::string from = ChoosePlace();
        return "drag" + from + ChoosePlace();
    }
    if (what < 94)
        return UpTo(2) ? "wheel 1" : "wheel -1";
    if (what < 97)
        return "move" + ChoosePlace();
    return UpTo(2) ? "wait 300" : "wait 1000";
}

} // namespace platform
