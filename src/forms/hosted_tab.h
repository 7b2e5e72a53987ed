// The keyboard between the forms of different processes, each of which has a thread of its own. Tab goes into the form
// that a panel shows, and from its last element on behind that panel; wParam: backwards.
#pragma once

#include "platform/window/window.h"

namespace client {

inline constexpr UINT kTabEntersMessage = WM_USER + 110; // to what the panel shows
inline constexpr UINT kTabLeavesMessage = WM_USER + 111; // to the window around it
// To the same: if nothing but what lies around the panel has the keyboard, the form may have it.
inline constexpr UINT kWantsKeyboardMessage = WM_USER + 112;

} // namespace client
