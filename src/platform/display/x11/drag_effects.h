// The effects of a drop: the numbers that the program uses, and their names in the drag-and-drop protocol.
#pragma once

#include "platform/display/x11/server.h"

namespace platform::x11 {

inline constexpr unsigned long kDragVersion = 5; // version of the protocol (XDND)
inline constexpr DWORD kCopyEffect = 1;
inline constexpr DWORD kMoveEffect = 2;
inline constexpr DWORD kLinkEffect = 4;

inline Atom ActionOf(Server& server, DWORD effect)
{
    return effect & kMoveEffect   ? server.Name("XdndActionMove")
           : effect & kCopyEffect ? server.Name("XdndActionCopy")
           : effect & kLinkEffect ? server.Name("XdndActionLink")
                                  : None;
}

inline DWORD EffectOf(Server& server, Atom action)
{
    return action == server.Name("XdndActionMove")   ? kMoveEffect
           : action == server.Name("XdndActionLink") ? kLinkEffect
           : action                                  ? kCopyEffect
                                                     : 0;
}

} // namespace platform::x11
