// A clipboard manager, as desktops have one: it takes over what a program has copied, before the program ends.
#pragma once

#include <functional>
#include <string>

namespace platform {

// Waits on this X server until a program hands its clipboard over, and returns the text. Calls isReady when programs
// can do that.
std::string TakeClipboardOver(const std::string& server, const std::function<void()>& isReady);

} // namespace platform
