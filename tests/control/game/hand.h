// The input of the simulated user. Keys, clicks and moves are only queued, so that they also arrive while the client
// waits or a menu is open.
#pragma once

#include "tests/control/game/kinds.h"

#include "platform/display/display.h"

#include <string>

namespace game {

inline constexpr RECT kScreen{0, 0, 500, 400};

// Other programs that show their content in the client's windows. Input for them does not reach the client.
class I_Guests
{
public:
    virtual ~I_Guests() = default;
    virtual bool TakeClick(POINT point) = 0;
    virtual bool TakeKey(int key, std::u16string_view text, std::initializer_list<int> held) = 0;
};

namespace hand {

extern I_Guests* guests; // null: none

void Press(int key, std::initializer_list<int> held = {});
void Type(std::u16string_view text);
void Click(POINT point, MouseButton button = MouseButton::Left);
void Drag(POINT from, POINT to);
bool IsHolding();
void LetGo();

} // namespace hand

struct S_Key
{
    const char* name;
    int key;
    int held = 0;
};

// Does something random, mostly in one of the windows. Returns a description for the story.
std::string ActSomehow(Dice& dice, std::span<const HWND> windows);
std::string PressOneOf(Dice& dice, std::span<const S_Key> keys);
std::string DragAway(Dice& dice, POINT handle);
std::string BeginDrag(Dice& dice, std::optional<POINT> handle, std::span<const HWND> windows);
std::string GoOnDragging(Dice& dice); // moves the mouse on, and releases the button in most cases

} // namespace game
