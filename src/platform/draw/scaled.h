// Lengths that are written for 96 dots an inch, as they are on this screen.
#pragma once

#include "platform/draw/surface.h"

namespace platform {

inline int Scaled(int length)
{
    return length * ScreenDpi() / 96;
}

} // namespace platform
