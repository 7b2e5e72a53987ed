// A rectangle as records store it: four numbers.
#pragma once

#include <cstdint>

namespace client {

struct S_Rect4
{
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
    friend bool operator==(const S_Rect4&, const S_Rect4&) = default;
};

} // namespace client
