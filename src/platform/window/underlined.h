// Letters that are underlined in menus and on buttons, and are pressed with Alt.
#pragma once

#include "platform/window/messages.h"

#include <string>

namespace platform {

// Of a WM_SYSCHAR: the letter that was typed. Where that belongs to another alphabet, the Latin one of the key is as
// good.
std::u16string LettersOf(const MSG& character);

} // namespace platform
