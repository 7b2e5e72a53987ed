// The Tab key between the forms of different processes, each of which has a thread of its own: into the form that a
// panel shows, and from its last element on behind that panel. wParam: backwards.
#pragma once

#include "platform/window/window.h"

namespace client {

inline constexpr UINT kTabEntersMessage = WM_USER + 110; // to what the panel shows
inline constexpr UINT kTabLeavesMessage = WM_USER + 111; // to the window around it

} // namespace client
