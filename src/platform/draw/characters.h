// What the user sees as one character may be several UTF-16 units, such as a letter with its accents or an emoji.
#pragma once

#include <cstddef>
#include <string_view>

namespace platform {

// Returns where the character after the one at `position` begins.
size_t NextCharacter(std::u16string_view text, size_t position);
size_t PreviousCharacter(std::u16string_view text, size_t position);

} // namespace platform
