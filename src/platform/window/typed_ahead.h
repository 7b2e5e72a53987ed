// Input that the user makes while the program is busy. It waits in its order, and is for the window in which it was
// made.
#pragma once

#include "platform/window/messages.h"

#include <functional>

namespace platform {

// Drops the waiting input for the windows of this thread, and also the following input until the user pauses. Otherwise
// the rest of a sentence would end up in another field, or press a button.
void DropInput();
// Does this only if the user is typing, because the field for that text no longer exists or is covered.
void DropTyping();

// Drops waiting input up to the first that counts, and returns true there. The release of a mouse button that was
// pressed before always counts; that of a key waits. Hooks and windows do not see what is dropped, so it starts
// nothing. `hasDropped` becomes true with the first key or press.
bool DropInputUntil(const std::function<bool(const MSG&)>& counts, bool& hasDropped);

// Windows that appear or move while this object exists are no result of the user's input. So they do not get input that
// was made before.
class UnrequestedWindowsScope
{
public:
    UnrequestedWindowsScope();
    ~UnrequestedWindowsScope();
    UnrequestedWindowsScope(const UnrequestedWindowsScope&) = delete;
    UnrequestedWindowsScope& operator=(const UnrequestedWindowsScope&) = delete;

private:
    const bool mbFormer;
};

} // namespace platform
