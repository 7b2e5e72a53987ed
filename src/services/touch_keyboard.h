// On a tablet without a keyboard, an on-screen keyboard is opened when the user enters a field.
#pragma once

#include "base/text/string_list.h"

namespace client {

// Decided once, at the first call. The machine's setting "2\NoTouchKeyboard" is "*" for "never", or a list, separated
// by ";", of name parts by which real keyboards are recognised.
bool NeedsTouchKeyboard();
// The same for given names of keyboards, for tests. Those of USB keyboards begin with "USB\".
bool NeedsTouchKeyboardWith(const C_StringList& keyboards, const C_StringU& setting);

void ShowTouchKeyboard(); // only when one is needed and not yet open

} // namespace client
