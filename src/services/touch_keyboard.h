// On a tablet without a keyboard one comes onto the screen when somebody enters a field.
#pragma once

#include "base/text/string_list.h"

namespace client {

// Decided once, with the first field. The setting "2\NoTouchKeyboard" of the machine is "*" for never, or names parts
// of what real keyboards are called there, with ";" between them.
bool NeedsTouchKeyboard();
bool NeedsTouchKeyboardWith(const C_StringList& keyboards, const C_StringU& setting); // names, USB ones begin "USB\"

void ShowTouchKeyboard(); // when one is needed and not there yet

} // namespace client
