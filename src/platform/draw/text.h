// Fonts, text and its measures.
//
// Texts in the usual faces measure the same on every machine: these faces are always the Liberation fonts, each
// character is a whole number of pixels wide, and a text is as wide as its characters together.
#pragma once

#include "platform/draw/gdi.h"
#include "platform/system/types.h"

#include <string>
#include <string_view>
#include <vector>

namespace platform {

// --- Fonts ----------------------------------------------------------------------------------------------------------

inline constexpr int FW_NORMAL = 400;
inline constexpr int FW_BOLD = 700;
inline constexpr BYTE DEFAULT_CHARSET = 1;
inline constexpr BYTE NONANTIALIASED_QUALITY = 3;
inline constexpr BYTE ANTIALIASED_QUALITY = 4;
inline constexpr BYTE CLEARTYPE_QUALITY = 5;

// A negative height is the character height, a positive one the cell height, 0 the default. Weights up to 550 are
// regular.
HFONT CreateFont(int height, int width, int escapement, int orientation, int weight, DWORD italic, DWORD underline,
                 DWORD strikeOut, DWORD charSet, DWORD outPrecision, DWORD clipPrecision, DWORD quality,
                 DWORD pitchAndFamily, const WCHAR* face);
HFONT CreateFontIndirect(const LOGFONT* font);

struct TEXTMETRIC
{
    LONG tmHeight = 0; // ascent and descent
    LONG tmAscent = 0;
    LONG tmDescent = 0;
    LONG tmInternalLeading = 0;
    LONG tmExternalLeading = 0;
    LONG tmAveCharWidth = 0;
    LONG tmMaxCharWidth = 0;
    LONG tmWeight = 0;
    LONG tmOverhang = 0;
    LONG tmDigitizedAspectX = 96;
    LONG tmDigitizedAspectY = 96;
    WCHAR tmFirstChar = 0;
    WCHAR tmLastChar = 0;
    WCHAR tmDefaultChar = 0;
    WCHAR tmBreakChar = 0;
    BYTE tmItalic = 0;
    BYTE tmUnderlined = 0;
    BYTE tmStruckOut = 0;
    BYTE tmPitchAndFamily = 0;
    BYTE tmCharSet = 0;
};
BOOL GetTextMetrics(HDC dc, TEXTMETRIC* metrics);

// Names that a font dialog can offer.
std::vector<std::u16string> FontFaces();

// For tests: every font that can be seen, also those that exist already, measures 8 x 16 for each character.
void UseTestFont(bool on);

// --- Measures -------------------------------------------------------------------------------------------------------

// A length of -1 means up to the terminator.
BOOL GetTextExtentPoint32(HDC dc, const WCHAR* text, int length, SIZE* size);
// `widths[i]` is the width of the text up to and with character i; `fit` counts the characters within `limit`.
BOOL GetTextExtentExPoint(HDC dc, const WCHAR* text, int length, int limit, int* fit, int* widths, SIZE* size);
// Measures a text without a context.
int TextWidth(HFONT font, std::u16string_view text);

// --- Output ---------------------------------------------------------------------------------------------------------

inline constexpr UINT TA_UPDATECP = 1; // begin at the current position and move it
inline constexpr UINT TA_LEFT = 0;
inline constexpr UINT TA_RIGHT = 2;
inline constexpr UINT TA_CENTER = 6;
inline constexpr UINT TA_TOP = 0;
inline constexpr UINT TA_BOTTOM = 8;
inline constexpr UINT TA_BASELINE = 24;
UINT SetTextAlign(HDC dc, UINT align);

BOOL TextOut(HDC dc, int x, int y, const WCHAR* text, int length);

inline constexpr UINT ETO_OPAQUE = 2; // fills the rectangle with the background colour
inline constexpr UINT ETO_CLIPPED = 4;
// `advances` replaces the widths of the characters.
BOOL ExtTextOut(HDC dc, int x, int y, UINT options, const RECT* rect, const WCHAR* text, UINT length,
                const int* advances);

inline constexpr UINT DT_LEFT = 0;
inline constexpr UINT DT_TOP = 0;
inline constexpr UINT DT_CENTER = 1;
inline constexpr UINT DT_RIGHT = 2;
inline constexpr UINT DT_VCENTER = 4; // this and the next only with DT_SINGLELINE
inline constexpr UINT DT_BOTTOM = 8;
inline constexpr UINT DT_WORDBREAK = 0x10;
inline constexpr UINT DT_SINGLELINE = 0x20;
inline constexpr UINT DT_EXPANDTABS = 0x40;
inline constexpr UINT DT_NOCLIP = 0x100;
inline constexpr UINT DT_CALCRECT = 0x400;
inline constexpr UINT DT_NOPREFIX = 0x800;
inline constexpr UINT DT_END_ELLIPSIS = 0x8000;
inline constexpr UINT DT_MODIFYSTRING = 0x10000;
// Returns the height of the text. DT_CALCRECT draws nothing and fits the rectangle; DT_MODIFYSTRING together with
// DT_END_ELLIPSIS writes the cut text back, so the buffer needs room for 4 more characters.
int DrawText(HDC dc, const WCHAR* text, int length, RECT* rect, UINT format);

} // namespace platform
