// How texts of cells and captions reach the screen.
#pragma once

#include "base/text/string_u.h"

namespace client {

// "^n" becomes a new line. Two carets stay two, and so does one at the end.
C_StringU MakeDisplayText(const C_StringU& text);

// Servers before 257 count on "&" as a mark for keys, which has to be doubled to be seen. For all tables.
void SetAmpersandEscaping(bool on);
C_StringU EscapeAmpersands(const C_StringU& text);
UINT GetTextDrawingFlags(); // for DrawText

} // namespace client
