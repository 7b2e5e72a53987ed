// Input that the user makes while the program is busy. It waits in its order, and only a long wait drops it.
#pragma once

#include "platform/window/messages.h"
#include "platform/window/presses.h"

#include <functional>
#include <optional>

namespace platform {

constexpr uint32_t kInputPatience = 750; // in ms; input that waits longer for a server or another thread is dropped

// What becomes of input when its turn comes.
enum class Fate {
    Blocks, // it waits, and so does all later input
    Waits,
    Dropped,
    Counts
};
// Takes the next message in a long wait, where `judge` decides about the input. A wish to close a window is WM_CLOSE.
// Hooks and windows do not see what is dropped, so it starts nothing.
bool TakeInWait(MSG& message, const std::function<Fate(const MSG&)>& judge);
// When a long wait has dropped a press, so is what the user presses after it, until he pauses to look, or clicks a
// field or a row. It might be for one that he has not reached. If the dropped press was a click on a row, only another
// one in that list counts in this form.
bool IsDroppingInput();
// Called when a question is shown, or a form that the user has not asked for. It takes no press before he can have seen
// it, nor typing that goes on from before.
void NoteQuestion(HWND question);

// Called when a window shows things elsewhere than where the user has clicked them while the program was busy. `find`
// returns how far down that is now; nothing: it is gone, and so are the clicks on it.
void MoveWaitingClicks(HWND window, const std::function<std::optional<LONG>(POINT inWindow)>& find);
void MoveWaitingClicks(HWND window, POINT way); // called when the window itself has moved
bool HasWaitingClicks(HWND window);

} // namespace platform
