// Fonts and what texts measure in them.
#include "platform/draw/context.h"
#include "platform/draw/shaped_text.h"
#include "platform/draw/text.h"
#include "platform/draw/typeface.h"

#include <algorithm>
#include <cstring>
#include <iterator>

namespace platform {

// Copies the description and chooses the typeface at once, so later changes to the caller's record
// don't reach the font.
HFONT CreateFontIndirect(const LOGFONT* description)
{
    if (!description)
        return 0;
    auto font = std::make_shared<Font>();
    font->description = *description;
    font->typeface = Typeface::For(*description);
    return AddGdiObject(std::move(font));
}

HFONT CreateFont(int height, int width, int escapement, int orientation, int weight, DWORD italic, DWORD underline,
                 DWORD strikeOut, DWORD charSet, DWORD outPrecision, DWORD clipPrecision, DWORD quality,
                 DWORD pitchAndFamily, const WCHAR* face)
{
    LOGFONT font;
    font.lfHeight = height;
    font.lfWidth = width;
    font.lfEscapement = escapement;
    font.lfOrientation = orientation;
    font.lfWeight = weight;
    font.lfItalic = italic != 0;
    font.lfUnderline = underline != 0;
    font.lfStrikeOut = strikeOut != 0;
    font.lfCharSet = static_cast<BYTE>(charSet);
    font.lfOutPrecision = static_cast<BYTE>(outPrecision);
    font.lfClipPrecision = static_cast<BYTE>(clipPrecision);
    font.lfQuality = static_cast<BYTE>(quality);
    font.lfPitchAndFamily = static_cast<BYTE>(pitchAndFamily);
    // A longer name is cut. The copy writes no terminator, so the last place is left for it.
    if (face)
        std::u16string_view(face).copy(font.lfFaceName, std::size(font.lfFaceName) - 1);
    return CreateFontIndirect(&font);
}

// Sizes come from the typeface in use, while weight, italic, underline, strike-out and character
// set repeat what the font was asked for.
BOOL GetTextMetrics(HDC dc, TEXTMETRIC* metrics)
{
    const Context* context = FindContext(dc);
    if (!context || !metrics)
        return FALSE;
    const LOGFONT& font = context->now.font->description;
    const Typeface& face = InUse(context->now.font->typeface);
    *metrics = {};
    metrics->tmHeight = face.Height();
    metrics->tmAscent = face.Ascent();
    metrics->tmDescent = face.Descent();
    // What the line height has beyond the em: a height of 15 with an em of 13 gives 2.
    metrics->tmInternalLeading = face.Height() - face.EmHeight();
    metrics->tmAveCharWidth = face.AverageWidth();
    metrics->tmMaxCharWidth = face.MaximumWidth();
    // A weight of 0 means that the creator didn't care, so the normal weight is reported.
    metrics->tmWeight = font.lfWeight ? font.lfWeight : FW_NORMAL;
    metrics->tmFirstChar = 0x20;
    metrics->tmLastChar = 0xFFFC;
    metrics->tmDefaultChar = 0x1F;
    metrics->tmBreakChar = 0x20;
    metrics->tmItalic = font.lfItalic;
    metrics->tmUnderlined = font.lfUnderline;
    metrics->tmStruckOut = font.lfStrikeOut;
    metrics->tmPitchAndFamily = face.IsFixedPitch() ? 0x36 : 0x27; // the lowest bit is set for a variable pitch
    metrics->tmCharSet = font.lfCharSet;
    return TRUE;
}

namespace {

// A negative length means that the text ends at its terminating zero. Null gives an empty text
// whatever the length says.
std::u16string_view TextOrNothing(const WCHAR* text, int length)
{
    if (!text)
        return {};
    return length < 0 ? std::u16string_view(text) : std::u16string_view(text, static_cast<size_t>(length));
}

} // namespace

BOOL GetTextExtentPoint32(HDC dc, const WCHAR* text, int length, SIZE* size)
{
    const Context* context = FindContext(dc);
    if (!context || !size)
        return FALSE;
    const Typeface& face = InUse(context->now.font->typeface);
    *size = {face.Width(TextOrNothing(text, length)), face.Height()};
    return TRUE;
}

// Adds up the widths from the left and counts the characters that stay within the limit. With
// three characters of width 5 and a limit of 12, fit becomes 2 and widths receives 5 and 10.
BOOL GetTextExtentExPoint(HDC dc, const WCHAR* text, int length, int limit, int* fit, int* widths, SIZE* size)
{
    const Context* context = FindContext(dc);
    if (!context || !size)
        return FALSE;
    const Typeface& face = InUse(context->now.font->typeface);
    int width = 0;
    int fitting = 0;
    const std::u16string_view all = TextOrNothing(text, length);
    // May be null; then each character is measured alone. Otherwise there is a place for each
    // UTF-16 unit, found by its position in the text.
    const std::shared_ptr<const ShapedText> shaped = face.Shape(all);
    for (const char16_t character : all) {
        width += shaped ? shaped->Places()[static_cast<size_t>(fitting)].width : face.Width(character);
        // The limit matters only to a caller who asks for the count; without fit, widths receives
        // an entry for every character. The sum that exceeds the limit is not stored.
        if (fit && width > limit)
            break;
        if (widths)
            widths[fitting] = width;
        // Both the count and the index of the next character, so it may grow only after the
        // character was accepted.
        ++fitting;
    }
    // The size that follows covers the whole text, not just the part that fits.
    if (fit)
        *fit = fitting;
    *size = {face.Width(all), face.Height()};
    return TRUE;
}

// Needs no context, only the font; the width is 0 when the handle leads to none.
int TextWidth(HFONT handle, std::u16string_view text)
{
    const std::shared_ptr<Font> font = FindGdiObject<Font>(handle);
    return font ? InUse(font->typeface).Width(text) : 0;
}

} // namespace platform
