// People work ahead of a busy program. What they type and press waits, keeps its order, and is for the window that was
// in front when it came. What does not get there is lost, and so is all that follows until the person has noticed:
// until he pauses while the program listens.
#pragma once

#include "platform/system/types.h"

#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace platform {

// As for the thread that asks:

// All that has come until now and was not taken yet.
void LoseTypedAhead();
void LoseUntilNoticed(); // and what comes in the next moment, as if that had begun to be lost
// The program takes nothing since that tick. `isInVain` sees what the person did last before, and what he has pressed
// meanwhile, in its order, and says from where on it is lost. Turns of the wheel get lost alone: they change nothing.
struct DeedAhead
{
    HWND pressed = 0;        // what lay under the mouse; 0: it is a key, or the person has gone to another window
    int key = 0;             // also of the mouse; 0: he has gone to another window
    bool isTaken = false;    // it is too late for that one
    bool isLate = false;     // after that tick
    bool isWithAlt = false;  // or Alt alone
    bool isCommand = false;  // a key that is none of a text
    bool isRepeated = false; // the same as before, and nothing between
    bool isWithShift = false;
    uint64_t number = 0; // by which it is known until it is taken
};
void LoseAhead(DWORD since, const std::function<bool(const DeedAhead&)>& isInVain);
struct PressAhead
{
    HWND window = 0;
    POINT point; // in that window
};
std::vector<PressAhead> GetPressesAhead();
// What was typed ahead, up to the next press of the mouse; and all from one of these on.
struct TypedKey
{
    uint64_t serial = 0;
    int key = 0;
    bool isShift = false, isCtrl = false, isAlt = false;
};
std::vector<TypedKey> GetTypedAhead();
void LoseFrom(const TypedKey& key);
void LoseDeeds(std::span<const uint64_t> numbers); // and nothing of what follows
// What comes now, until he presses something, or Tab where that leads on as he expects. Or until he has noticed.
void LoseHere(bool endsByTab);
// The program shows what is in that part of its window elsewhere now: so what was pressed there goes on to that place.
void MovePressesOn(HWND window, const RECT& area, int dx, int dy);
// The same for several things that have changed places.
struct MovedPart
{
    RECT former;
    std::optional<POINT>
        now; // its corner; none: it is not to be seen any more, and the press is lost with all behind it
};
void MovePressesOn(HWND window, std::span<const MovedPart> parts);
// Who has let go of the mouse may click into other programs, though a window still waits to hear of that.
void FreePointer();
// Until this is said again with `false`, nobody can have noticed that something was lost.
void SetBusy(bool isBusy);

// Windows that come up in its scope are a surprise: what was typed before is not for them.
class SurpriseScope
{
public:
    SurpriseScope();
    ~SurpriseScope();
    SurpriseScope(const SurpriseScope&) = delete;
    SurpriseScope& operator=(const SurpriseScope&) = delete;

private:
    const bool mbFormer;
};
// But this one was awaited: it has the keyboard now, and gets what was typed ahead.
void GiveTypedAhead();

// How often he has gone from window to window by himself, as far as this thread has come.
uint32_t CountMovesOfPerson();
// The person has gone to a window of another thread, and this one still takes what was typed for it before.
bool IsBehindTyping();
// Does it when that is done. False when it is.
bool DoBehindTyping(std::function<void()> act);

} // namespace platform
