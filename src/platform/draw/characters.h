// What a person takes for one character may be several UTF-16 units: a letter with its accents, an emoji.
#pragma once

#include <cstddef>
#include <string_view>

namespace platform {

size_t NextCharacter(std::u16string_view text, size_t position); // where the one behind this begins
size_t PreviousCharacter(std::u16string_view text, size_t position);

} // namespace platform
