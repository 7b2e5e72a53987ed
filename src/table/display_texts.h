// How texts of cells and captions reach the screen.
#pragma once

#include "base/text/string_u.h"

namespace client {

// "^n" becomes a new line. Two carets stay as they are, and so does one at the end.
C_StringU MakeDisplayText(const C_StringU& text);

// Servers before 257 double each "&" in cells, but not in captions. The setting holds for all tables.
void SetAmpersandEscaping(bool on);
UINT GetTextDrawingFlags(); // the flags with which DrawText draws cells

} // namespace client
