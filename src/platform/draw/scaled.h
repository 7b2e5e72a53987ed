// Converts lengths that are meant for 96 dots per inch to the resolution of the screen.
#pragma once

#include "platform/draw/surface.h"

namespace platform {

inline int Scaled(int length)
{
    return length * ScreenDpi() / 96;
}

// A constant that is written for 96 dots per inch and read in dots of the screen, so that no code that uses it can
// forget to convert it: constexpr ScreenLength kMargin{8};
template <int (*kScale)(int)> class T_Length
{
public:
    explicit constexpr T_Length(int length)
        : mLength(length)
    {
    }
    operator int() const { return kScale(mLength); }

private:
    int mLength;
};
using ScreenLength = T_Length<Scaled>;

} // namespace platform
