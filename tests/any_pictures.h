// The pictures that random servers have: small and wide ones.
#pragma once

#include "sample/box_picture.h"
#include "sample/commands.h"
#include "sample/cup_picture.h"

namespace any {

// Their numbers. -1 is none, and the client never gets 0, 9, 11 and 99.
inline constexpr int32_t kPictures[] = {-1, 0, 3, 5, 7, 9, 11, 14, 99};

inline void SendPictures(sample::Commands& commands)
{
    commands.Image(3, "Box", sample::DrawBox(0x80C0F0))
        .Image(5, "Wide", sample::DrawOutlinedBox(0xE0A040, 120, 24))
        .Image(7, "Cup", sample::DrawCup(0x8B4513))
        .Image(14, "Green", sample::DrawOutlinedBox(0x40A060, 16, 16));
}

} // namespace any
