/*
 * Turns random choices into keys, clicks and drags, and returns a sentence about each step for the
 * report. The functions in hand first offer the input to the guests, if there are some, and pass
 * it to DisplayInput() only if no guest takes it. A drag can also last for several steps:
 * BeginDrag presses the button, GoOnDragging moves on from the last place, and LetGo releases it.
 * These share the place in held, which is set only while the button is down.
 */
#include "tests/control/game/hand.h"

#include "platform/system/code_pages.h"
#include "platform/window/thread_queue.h"
#include "platform/window/window.h"

#include <algorithm>

namespace game {

namespace hand {

// May be null. A guest that returns true has taken the input, and then DisplayInput() gets nothing
// of it.
I_Guests* guests = nullptr;

void Press(int key, std::initializer_list<int> held)
{
    if (guests && guests->TakeKey(key, {}, held))
        return;
    // The held keys go down before the key and come up after it, so that they are in effect for
    // both of its events.
    for (const int one : held)
        DisplayInput().OnKey(one, true, {}, false);
    DisplayInput().OnKey(key, true, {}, false);
    DisplayInput().OnKey(key, false, {}, false);
    for (const int one : held)
        DisplayInput().OnKey(one, false, {}, false);
}

void Type(std::u16string_view text)
{
    for (const char16_t& character : text) {
        // The low byte is the key. The high byte, with the state of Shift and the like, is
        // dropped: no such key is pressed, and the character itself goes along as text.
        const int key = VkKeyScan(character) & 0xFF;
        // Guests are asked anew for each character, so one text can be divided between a guest and
        // the client.
        if (guests && guests->TakeKey(key, {&character, 1}, {}))
            continue;
        DisplayInput().OnKey(key, true, {&character, 1}, false);
        DisplayInput().OnKey(key, false, {}, false);
    }
}

void Click(POINT point, MouseButton button)
{
    if (guests && guests->TakeClick(point))
        return;
    DisplayInput().OnMouseMove(point);
    DisplayInput().OnMouseButton(button, true, point);
    DisplayInput().OnMouseButton(button, false, point);
}

void Drag(POINT from, POINT to)
{
    // For a guest, a drag is just a click where it starts.
    if (guests && guests->TakeClick(from))
        return;
    DisplayInput().OnMouseMove(from);
    DisplayInput().OnMouseButton(MouseButton::Left, true, from);
    // The stop halfway gives the drag two movements with the button down, not a single jump.
    DisplayInput().OnMouseMove({(from.x + to.x) / 2, (from.y + to.y) / 2});
    DisplayInput().OnMouseMove(to);
    DisplayInput().OnMouseButton(MouseButton::Left, false, to);
}

static std::optional<POINT> held; // the place of the mouse while its button is down

bool IsHolding()
{
    return held.has_value();
}

void LetGo()
{
    // The place is cleared before the button event is handled, so IsHolding() is already false for
    // whatever that event sets off. A second call does nothing.
    if (held)
        DisplayInput().OnMouseButton(MouseButton::Left, false, *std::exchange(held, {}));
}

} // namespace hand

namespace {

// The third value is a key to be held meanwhile; zero, when it is left out, means none.
constexpr S_Key kKeys[] = {
    {"Tab", VK_TAB},
    {"Shift+Tab", VK_TAB, VK_SHIFT},
    {"Enter", VK_RETURN},
    {"Escape", VK_ESCAPE},
    {"Space", VK_SPACE},
    {"Backspace", VK_BACK},
    {"Delete", VK_DELETE},
    {"Left", VK_LEFT},
    {"Right", VK_RIGHT},
    {"Up", VK_UP},
    {"Down", VK_DOWN},
    {"Home", VK_HOME},
    {"End", VK_END},
    {"Page up", VK_PRIOR},
    {"Page down", VK_NEXT},
    {"F4", VK_F4},
    {"Alt+Down", VK_DOWN, VK_MENU},
    {"Shift+Left", VK_LEFT, VK_SHIFT},
    {"Shift+Home", VK_HOME, VK_SHIFT},
    {"Ctrl+A", 'A', VK_CONTROL},
    {"Ctrl+C", 'C', VK_CONTROL},
    {"Ctrl+V", 'V', VK_CONTROL},
    {"Ctrl+X", 'X', VK_CONTROL},
    {"Ctrl+Z", 'Z', VK_CONTROL},
    {"Menu key", VK_APPS},
};

POINT PointIn(Dice& dice, HWND window)
{
    // If the call fails, the rectangle stays empty, and the lower limit of 1 still gives the dice
    // a valid range.
    RECT rect{};
    GetWindowRect(window, &rect);
    // Points at the right edge are chosen more often, since they open lists.
    const int width = std::max<int>(rect.right - rect.left, 1), height = std::max<int>(rect.bottom - rect.top, 1);
    return {dice.OneIn(3) ? rect.right - 8 : rect.left + dice.UpTo(width), rect.top + dice.UpTo(height)};
}

std::string PointName(POINT point)
{
    return std::to_string(point.x) + ", " + std::to_string(point.y);
}

} // namespace

std::string PressOneOf(Dice& dice, std::span<const S_Key> keys)
{
    const S_Key& key = dice.Pick(keys);
    if (key.held)
        hand::Press(key.key, {key.held});
    else
        hand::Press(key.key);
    return "presses " + std::string(key.name);
}

static POINT PointNear(Dice& dice, POINT place)
{
    constexpr int kFarthest = 120;
    const auto move = [&dice](LONG from, LONG end) {
        // Stays on the screen, whose last pixel is end - 1. From 30, a roll of 50 gives 30 - 120 +
        // 50 = -40, which becomes 0.
        return std::clamp<LONG>(from - kFarthest + dice.UpTo(2 * kFarthest), 0, end - 1);
    };
    const LONG x = move(place.x, kScreen.right);
    return {x, move(place.y, kScreen.bottom)};
}

std::string DragAway(Dice& dice, POINT handle)
{
    const POINT to = PointNear(dice, handle);
    hand::Drag(handle, to);
    return "drags what is at " + PointName(handle) + " to " + PointName(to);
}

std::string BeginDrag(Dice& dice, std::optional<POINT> handle, std::span<const HWND> windows)
{
    // Without a handle, there must be at least one window to pick from. Guests are not asked here.
    const POINT from = handle ? *handle : PointIn(dice, dice.Pick(windows));
    DisplayInput().OnMouseMove(from);
    DisplayInput().OnMouseButton(MouseButton::Left, true, from);
    hand::held = from;
    return "presses what is at " + PointName(from) + ", and holds the button";
}

std::string GoOnDragging(Dice& dice)
{
    // Needs a drag that has begun, since held is read without a check.
    const POINT to = PointNear(dice, *hand::held);
    DisplayInput().OnMouseMove(to);
    // Must come before LetGo, which releases the button at this place.
    hand::held = to;
    if (dice.OneIn(3))
        return "goes on dragging to " + PointName(to);
    hand::LetGo();
    return "drags to " + PointName(to) + " and lets go";
}

std::string ActSomehow(Dice& dice, std::span<const HWND> windows)
{
    constexpr std::u16string_view kTexts[] = {u"a", u"b", u"ab", u"1", u"12", u"7,5", u"t", u"2403", u" ", u"x y"};
    // Is chosen even for steps that only use the keyboard, so the list of windows must never be
    // empty.
    const POINT point = PointIn(dice, dice.Pick(windows));
    switch (dice.UpTo(10)) {
    case 0:
    case 1:
    case 2: hand::Click(point); return "clicks at " + PointName(point);
    case 3: {
        // One in three, then half of the rest: right-clicks, double-clicks and drags are equally
        // likely.
        if (dice.OneIn(3)) {
            hand::Click(point, MouseButton::Right);
            return "right-clicks at " + PointName(point);
        }
        if (dice.OneIn(2)) {
            hand::Click(point);
            hand::Click(point);
            return "double-clicks at " + PointName(point);
        }
        const POINT to = PointIn(dice, dice.Pick(windows));
        hand::Drag(point, to);
        return "drags from " + PointName(point) + " to " + PointName(to);
    }
    case 4:
    case 5:
    case 6: {
        const std::u16string_view text = dice.Pick(kTexts);
        hand::Type(text);
        return "types \"" + Utf8FromWide(text) + '"';
    }
    case 7:
        if (dice.OneIn(3)) {
            const int notches = dice.OneIn(2) ? 1 : -1;
            // One notch at a time, sent straight to DisplayInput() without asking the guests.
            DisplayInput().OnMouseWheel(notches * WHEEL_DELTA, point);
            return notches > 0 ? "turns the wheel up" : "turns the wheel down";
        }
        [[fallthrough]];
    default: return PressOneOf(dice, kKeys);
    }
}

} // namespace game
