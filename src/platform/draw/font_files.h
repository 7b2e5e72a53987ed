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
}; // the last: the first of those from there on

// Four styles a family: regular, bold, italic, bold italic.
constexpr int FontFileNumber(int family, bool bold, bool italic)
{
    return family * 4 + (bold ? 1 : 0) + (italic ? 2 : 0);
}

// The usual faces are Liberation fonts on every machine, since the widths of their letters decide layouts. Others are
// themselves where they are installed, else whatever is most like them.
int FamilyOf(std::u16string_view face);
const char* FamilyName(int family); // as pango and cairo know it
bool IsKnownFace(std::u16string_view face);

// Null, and a word on the standard error output once, when the fonts are not installed. A face serves one thread at a
// time, so whoever uses it holds the lock.
FT_Face OpenFontFile(int number);
// The family has no file with bold letters: they are made from the usual ones.
bool NeedsEmboldening(int number);
std::unique_lock<std::mutex> LockFontFiles();

} // namespace platform
