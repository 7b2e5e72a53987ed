// People work ahead of a busy program. What they type and press waits, keeps its order, and is for the window that was
// in front when it came. What does not get there is lost, and so is all that follows until the person has noticed:
// until he pauses while the program listens.
#pragma once

#include "platform/system/types.h"

#include <functional>
#include <optional>
#include <span>

namespace platform {

// As for the thread that asks:

// All that has come until now and was not taken yet.
void LoseTypedAhead();
void LoseUntilNoticed();              // and what comes in the next moment, as if that had begun to be lost
void LoseFromKey(int key, int count); // from the first, the second ... of that key on
// From the press on that PeekMessage showed last and left where it is. False when it was no input.
bool LosePress();
// When that press makes a double click of one that was taken already, both are one deed: it stays, and only presses
// behind it are lost.
bool KeepDoubleClick();
// The program takes nothing since that tick. What is typed stays, but for commands: who repeats one in his impatience
// does not want it twice. Without a text under the keyboard, all keys are commands.
void LoseCommandsAhead(DWORD since, bool isInText);
// The program shows what is in that part of its window elsewhere now: so what was pressed there goes on to that place.
void MovePressesOn(HWND window, const RECT& area, int dx, int dy);
// The same for several things that have changed places.
struct MovedPart
{
    RECT former;
    std::optional<POINT> now; // its corner; none: it is not to be seen any more, and the press is lost
};
void MovePressesOn(HWND window, std::span<const MovedPart> parts);
// Until this is said again with `false`, nobody can have noticed that something was lost.
void SetBusy(bool isBusy);

// PeekMessage passes over presses from before that tick in its scope, and over their releases. They wait.
class LaterPressesScope
{
public:
    explicit LaterPressesScope(DWORD since);
    ~LaterPressesScope();
    LaterPressesScope(const LaterPressesScope&) = delete;
    LaterPressesScope& operator=(const LaterPressesScope&) = delete;
};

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
