// Converts lengths that are meant for 96 dots per inch to the resolution of the screen.
#pragma once

#include "platform/draw/surface.h"

namespace platform {

inline int Scaled(int length)
{
    return length * ScreenDpi() / 96;
}

} // namespace platform
