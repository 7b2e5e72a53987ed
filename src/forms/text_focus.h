// The moment when the keyboard enters an element that takes text. A folder above brings a keyboard onto the screen
// then, where the machine has no other.
#pragma once

namespace client {

inline void (*g_OnTextFocus)() = nullptr;

} // namespace client
