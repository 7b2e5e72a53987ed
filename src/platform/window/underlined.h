// The underlined letters in menus and on buttons, which the user presses with Alt.
#pragma once

#include "platform/window/messages.h"

#include <string>

namespace platform {

// Returns the letters that a WM_SYSCHAR stands for: the typed one, and in layouts of another alphabet also the Latin
// letter of the same key.
std::u16string LettersOf(const MSG& character);

// Returns the letter behind the first single "&", in upper case; 0: there is none.
char16_t UnderlinedLetter(std::u16string_view text);

} // namespace platform
