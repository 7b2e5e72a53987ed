// Messages that move the focus between forms of different processes, each of which has a thread of its own. Tab goes
// into the form that a panel shows, and from that form's last element on behind the panel. wParam: backwards.
#pragma once

#include "platform/window/window.h"

namespace client {

inline constexpr UINT kTabEntersMessage = WM_USER + 110; // to the window that the panel shows
inline constexpr UINT kTabLeavesMessage = WM_USER + 111; // to the panel around the form
// To the panel, too: the hosted form wants the focus. It gets it if a window around the panel has it now.
inline constexpr UINT kWantsKeyboardMessage = WM_USER + 112;

inline constexpr UINT kFocusHosted = WM_USER + 85; // to the panel, which then has the focus

} // namespace client
