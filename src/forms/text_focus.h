// Called when an element that takes text gets the focus. A higher folder then shows a keyboard on the screen, where the
// machine has no other.
#pragma once

namespace client {

inline void (*g_OnTextFocus)() = nullptr;

} // namespace client
