// What dropping does, in numbers as programs know them and in names as they go over the server.
#pragma once

#include "platform/display/x11/server.h"

namespace platform::x11 {

inline constexpr unsigned long kDragVersion = 5; // of the way in which programs speak about it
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
