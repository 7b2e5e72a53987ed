// The font files that the layer knows: Debian's Liberation fonts, whatever else is installed.
#pragma once

#include <mutex>
#include <string_view>

typedef struct FT_FaceRec_* FT_Face;

namespace platform {

enum FontFamily { SansFamily, SerifFamily, MonoFamily };

// Four styles a family: regular, bold, italic, bold italic.
constexpr int FontFileNumber(FontFamily family, bool bold, bool italic)
{
    return family * 4 + (bold ? 1 : 0) + (italic ? 2 : 0);
}

// Which family stands in for a face; every unknown face is Sans.
FontFamily FamilyOf(std::u16string_view face);
bool IsKnownFace(std::u16string_view face);

// Null, and a word on the standard error output once, when the fonts are not installed. A face serves one thread at a
// time, so whoever uses it holds the lock.
FT_Face OpenFontFile(int number);
std::unique_lock<std::mutex> LockFontFiles();

} // namespace platform
