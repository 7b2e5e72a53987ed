// Lines whose letters run in both directions, such as English with a Hebrew name.
#pragma once

#include <string_view>
#include <vector>

namespace platform {

struct TextStretch
{
    size_t begin = 0;
    size_t end = 0;
    bool runsLeft = false;
};

// The parts of a line within which all letters run in one direction, as they stand from left to right.
std::vector<TextStretch> StretchesFromLeft(std::u16string_view line);

} // namespace platform
