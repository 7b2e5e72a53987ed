// Fonts by their descriptions, shared by the whole process, and functions that measure and draw text.
#pragma once

#include "base/values/font_description.h"

#include "graphics/gdi/owned.h"

#include "platform/draw/text.h"

#include <memory>
#include <mutex>

namespace client {

// The font object for one description, shared by all windows that use it.
class C_FontRepresentation : public C_FontDescription
{
public:
    explicit C_FontRepresentation(const C_FontDescription& description)
        : C_FontDescription(description)
    {
    }

    HFONT GetFont(); // created at the first call
    static C_FontRepresentation& FindOrAddShared(const C_FontDescription& description);

private:
    std::once_flag mMade;
    HFONT mFont = 0;
};

class C_Font
{
public:
    C_Font(const C_MultiString& face, int32_t points, int16_t style = 0, int16_t rendering = 0)
        : C_Font(C_FontDescription(face, points, style, rendering))
    {
    }
    explicit C_Font(const C_FontDescription& description)
        : mFont(&C_FontRepresentation::FindOrAddShared(description))
    {
    }
    static C_Font FromText(const C_MultiString& text); // "Arial 8"

    HFONT GetFont() const { return mFont->GetFont(); }
    HFONT GetBoldToggledFont(); // the same font, bold if this one is normal, and vice versa
    const C_FontDescription& GetDescription() const { return *mFont; }

private:
    C_FontRepresentation* mFont;
    C_FontRepresentation* mBoldToggled = nullptr;
};

// For the anti-aliased functions. An unknown family gives the default sans-serif font.
GpFontOwner CreateGdiplusFont(const C_StringU& family, float points, int32_t style);
// Returns the area of some characters of a text within the layout rectangle.
GpRectF MeasureStringRegion(GpGraphics* graphics, const C_StringU& text, const GpFont* font, const GpRectF& layout,
                            GpStringFormat* format, int32_t first, int32_t count);
GpRectF MeasureFirstWord(GpGraphics* graphics, const C_StringU& text, const GpFont* font, const GpStringFormat* format);

int32_t GetScreenDpi();
int32_t GetFontHeight(HFONT font);
int32_t MeasureTextWidth(const C_StringU& text, HFONT font);
int32_t MeasureTextExtent(const C_StringU& text, HDC dc);

// Draws several lines, each measured separately. DT_CALCRECT also fits the rectangle to the text, which is drawn
// nevertheless. With `trim`, lines after the first lose up to two leading blanks; more are kept as an indentation.
// Returns the height.
int32_t DrawTextEx(const C_StringU& text, HDC dc, RECT& rect, UINT format, bool trim);
// The same, but vertical alignment applies to the lines as a whole.
int32_t DrawTextAligned(const C_StringU& text, HDC dc, RECT& rect, UINT format);
SIZE DrawTextInRect(HDC dc, HFONT font, const C_StringU& text, UINT format, bool trim);
enum class TextLines { AsWritten, Wrapped, Single };
SIZE MeasureTextBlock(const C_StringU& text, HFONT font, int32_t width, TextLines lines);

// Returns the start of an item within a span, aligned by DT_ bits. With a slot above 0, the item is centred in a slot
// of that size at the same end of the span.
int32_t ComputeAlignedOffset(int32_t start, int32_t span, UINT alignment, int32_t slot, int32_t item);

} // namespace client
