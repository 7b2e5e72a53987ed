// Input that the user makes while the program is busy. It waits in its order, and is for the window in which it was
// made.
#pragma once

#include "platform/window/messages.h"

#include <functional>

namespace platform {

// Drops the waiting input, and what the user types until he pauses. Otherwise the rest of a sentence would end up in
// another field, or press a button.
void DropInput();
// Drops the rest of a text, but no other keys or clicks. A button does so when the user types there, as a Space or
// Enter in the text must not press anything.
void DropText();
// Drops input only if the user is typing, because something opens that he has not seen yet. What he typed before a
// command does not count, because he then waits for the result.
void DropTyping();
// Does this for a question that opens. Until the user can have seen it, it takes no text.
void DropTypingFor(HWND question);
// The user's last press gave a command: it pressed a button, chose from a menu or answered a question.
void TakeAsCommand();

// True while a press of a key or button waits.
bool IsInputWaiting();

// True while the user presses keys or buttons, or pauses only to see what they did.
bool IsUserActive();

// Drops waiting input up to the first that counts, and returns true there. The release of a mouse button that was
// pressed before always counts; that of a key waits, and so does a request to close. Hooks and windows do not see what
// is dropped, so it starts nothing.
bool DropInputUntil(const std::function<bool(const MSG&)>& counts);
// Whether what the user types is dropped until he pauses.
bool IsDroppingInput();
// Finds wishes to close a window behind other input that waits, and forgets them. Returns that window, or 0.
HWND TakeCloseRequest();

// While this object exists, the program does what the server has sent. When that takes away the field in which the user
// is typing, or brings another window to the front, the text that is on its way was not meant for them,
// unless he typed it after a command, for the form that this opens.
class ServerWorkScope
{
public:
    ServerWorkScope();
    ~ServerWorkScope();
    ServerWorkScope(const ServerWorkScope&) = delete;
    ServerWorkScope& operator=(const ServerWorkScope&) = delete;

private:
    HWND mActive = 0;
    HWND mField = 0; // has the focus, and can take text
};

} // namespace platform
