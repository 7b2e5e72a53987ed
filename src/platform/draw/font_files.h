// The font files that the layer knows: Debian's Liberation fonts, and whatever else is installed.
#pragma once

#include <mutex>
#include <string_view>

typedef struct FT_FaceRec_* FT_Face;

namespace platform {

enum FontFamily {
    SansFamily,
    SerifFamily,
    MonoFamily,
    InstalledFamilies
}; // InstalledFamilies is the number of the first installed family

// Each family has four styles: regular, bold, italic, bold italic.
constexpr int FontFileNumber(int family, bool bold, bool italic)
{
    return family * 4 + (bold ? 1 : 0) + (italic ? 2 : 0);
}

// The usual faces are Liberation fonts on every machine, because the widths of their letters decide layouts. Any other
// face is itself where it is installed, otherwise the font most like it.
int FamilyOf(std::u16string_view face);
const char* FamilyName(int family); // as pango and cairo know it
bool IsKnownFace(std::u16string_view face);

// Returns null when the fonts are not installed, and says so once on the standard error output. Only one thread at a
// time may use a face, so its user holds the lock.
FT_Face OpenFontFile(int number);
// True if the family has no file with bold letters, so that they are made from the usual ones.
bool NeedsEmboldening(int number);
std::unique_lock<std::mutex> LockFontFiles();

} // namespace platform
