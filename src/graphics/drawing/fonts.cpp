/*
 * Creates fonts for GDI and GDI+, and measures and draws text with them. Equal font descriptions
 * share one entry in a table for the whole process, and the GDI font of an entry is made when it
 * is first needed. Measuring borrows the screen context of the thread and selects the font for a
 * short time, so it works without a window. Text with several lines is split here and drawn line
 * by line, and vertical alignment of such text is calculated before drawing.
 */
#include "graphics/drawing/fonts.h"

#include "base/records/buffer.h"
#include "graphics/drawing/offscreen.h"

#include "platform/system/text.h"

#include <algorithm>
#include <map>
#include <mutex>

namespace client {

namespace {

// Longer texts are cut to this number of characters in each call of DrawText made through Draw.
constexpr int32_t kLongestLine = 4000;
constexpr int32_t kUnlimited = 0x7FFF;

// The key is what Write stores, so two descriptions share a font when their written bytes are
// equal. The length is passed along because the bytes may contain zeros.
std::string KeyOf(const C_FontDescription& description)
{
    C_Buffer bytes;
    C_FontDescription copy = description;
    copy.Write(bytes);
    const std::span<const uint8_t> key = bytes.GetBytes();
    return {reinterpret_cast<const char*>(key.data()), key.size()};
}

// Never destroyed, because windows may draw until the process ends.
struct S_AllFonts
{
    std::mutex lock;
    // Entries are never removed and each is allocated separately, so references to them stay valid
    // after the lock is released.
    std::map<std::string, std::unique_ptr<C_FontRepresentation>> fonts;
};

S_AllFonts& AllFonts()
{
    static S_AllFonts& fonts = *new S_AllFonts;
    return fonts;
}

// The thread's context for measuring, with the font selected.
class MeasuringDC
{
public:
    explicit MeasuringDC(HFONT font)
        : mFormer(SelectObject(mDC, font))
    {
    }
    // Other measurements on the thread use the same context, so the former font has to return.
    // Nested objects must end in reverse order, as scopes ensure.
    ~MeasuringDC() { SelectObject(mDC, mFormer); }
    MeasuringDC(const MeasuringDC&) = delete;
    MeasuringDC& operator=(const MeasuringDC&) = delete;

    HDC Get() const { return mDC; }

private:
    // Has to be declared before mFormer, whose initialiser already uses it.
    HDC mDC = GetThreadScreenDC();
    HGDIOBJ mFormer;
};

int32_t Draw(std::u16string_view text, HDC dc, RECT& rect, UINT format)
{
    return DrawText(dc, text.data(), static_cast<int>(std::min<size_t>(text.size(), kLongestLine)), &rect, format);
}

SIZE MeasureLine(std::u16string_view text, HDC dc, UINT format)
{
    RECT rect{0, 0, 32768, 32768};
    // Of the caller's format only DT_NOPREFIX counts, since it decides whether an ampersand takes
    // up space. DT_CALCRECT shrinks the rectangle, and as its left side is 0, the right side is
    // the width.
    const int32_t height = Draw(text, dc, rect, DT_CALCRECT | DT_EXPANDTABS | (format & DT_NOPREFIX));
    return {rect.right, height};
}

// Calls `visit` for each line; an empty last line is left out.
template <class Visit> void ForEachLine(std::u16string_view text, bool trim, Visit visit)
{
    bool isFirst = true;
    while (true) {
        const size_t end = text.find(u'\n');
        std::u16string_view line = text.substr(0, end);
        if (end != text.npos && line.ends_with(u'\r'))
            line.remove_suffix(1);
        // Removes one or two blanks at the start of every line but the first; three or more are
        // kept as an indentation. In a line of blanks only, the search finds nothing, and the
        // minimum turns that into the length of the line.
        if (trim && !isFirst) {
            const size_t blanks = std::min(line.find_first_not_of(u' '), line.size());
            if (blanks <= 2)
                line.remove_prefix(blanks);
        }
        // The text "a\n" gives one visit, while "a\n\nb" gives three, the second with an empty
        // line.
        if (end == text.npos) {
            if (!line.empty())
                visit(line);
            return;
        }
        visit(line);
        text.remove_prefix(end + 1);
        isFirst = false;
    }
}

} // namespace

HFONT C_FontRepresentation::GetFont()
{
    // Several threads may share this object, and call_once lets just one of them create the font.
    std::call_once(mMade, [this] {
        // Converts points to pixels; 12 points at 96 dpi give -16. A negative height tells GDI to
        // match the height of the characters without the internal leading.
        const int32_t height = -MulDiv(size, GetScreenDpi(), 72);
        const DWORD quality = rendering & kFontSmooth ? CLEARTYPE_QUALITY : NONANTIALIASED_QUALITY;
        mFont = CreateFont(height, 0, 0, 0, style & kFontBold ? FW_BOLD : FW_NORMAL, (style & kFontItalic) != 0,
                           (style & kFontUnderline) != 0, (style & kFontStrikeOut) != 0, DEFAULT_CHARSET, 0, 0, quality,
                           0, face.GetU().GetText());
    });
    return mFont;
}

C_FontRepresentation& C_FontRepresentation::FindOrAddShared(const C_FontDescription& description)
{
    S_AllFonts& all = AllFonts();
    const std::scoped_lock guard(all.lock);
    // For a new key, the brackets insert a null pointer, which is filled while the lock is still
    // held.
    std::unique_ptr<C_FontRepresentation>& font = all.fonts[KeyOf(description)];
    if (!font)
        font = std::make_unique<C_FontRepresentation>(description);
    return *font;
}

C_Font C_Font::FromText(const C_MultiString& text)
{
    C_FontDescription description;
    ParseFontDescription(description.face, text, description.size, description.style, description.rendering);
    // Missing parts are -1, which for the style would switch on all bits.
    description.size = std::max(description.size, 0);
    description.style = std::max<int16_t>(description.style, 0);
    description.rendering = std::max<int16_t>(description.rendering, 0);
    return C_Font(description);
}

HFONT C_Font::GetBoldToggledFont()
{
    // Looks up the twin only once per C_Font. Keeping a plain pointer works because shared entries
    // live until the process ends. The toggle goes both ways: a bold font gets a normal twin.
    if (!mBoldToggled) {
        C_FontDescription twin = *mFont;
        twin.style ^= kFontBold;
        mBoldToggled = &C_FontRepresentation::FindOrAddShared(twin);
    }
    return mBoldToggled->GetFont();
}

GpFontOwner CreateGdiplusFont(const C_StringU& family, float points, int32_t style)
{
    // Tries one way to find a family. The family can be deleted at once, as the font does not
    // depend on it. An unknown family or a style that it lacks leaves the font null, and then the
    // generic sans serif family is tried; if that fails too, the result is empty.
    const auto make = [&](GpStatus (*find)(const C_StringU&, GpFontFamily**)) {
        GpFontFamily* found = nullptr;
        GpFont* font = nullptr;
        if (find(family, &found) == GpStatus::Ok)
            GdipCreateFont(found, points, style, UnitPoint, &font);
        GdipDeleteFontFamily(found);
        return GpFontOwner(font);
    };
    GpFontOwner font = make([](const C_StringU& name, GpFontFamily** found) {
        return GdipCreateFontFamilyFromName(name.GetText(), nullptr, found);
    });
    return font ? std::move(font)
                : make([](const C_StringU&, GpFontFamily** found) { return GdipGetGenericFontFamilySansSerif(found); });
}

GpRectF MeasureStringRegion(GpGraphics* graphics, const C_StringU& text, const GpFont* font, const GpRectF& layout,
                            GpStringFormat* format, int32_t first, int32_t count)
{
    const CharacterRange range{first, count};
    GpRectF bounds;
    GpRegion* region = nullptr;
    GdipCreateRegion(&region);
    // The ranges are stored in the caller's format, so any that it had are lost, and no other
    // thread may use it meanwhile. They are cleared again below. If measuring fails, the bounds
    // keep their initial value.
    GdipSetStringFormatMeasurableCharacterRanges(format, 1, &range);
    if (GdipMeasureCharacterRanges(graphics, text.GetText(), text.GetLength(), font, layout, format, 1, &region) ==
        GpStatus::Ok)
        GdipGetRegionBounds(region, graphics, &bounds);
    GdipSetStringFormatMeasurableCharacterRanges(format, 0, nullptr);
    GdipDeleteRegion(region);
    return bounds;
}

GpRectF MeasureFirstWord(GpGraphics* graphics, const C_StringU& text, const GpFont* font, const GpStringFormat* format)
{
    // Without a blank, the whole text is the word. The view has no terminating zero, so its length
    // must be passed.
    const std::u16string_view word = text.GetView().substr(0, text.GetView().find(u' '));
    // A height of 0 means that the height is not limited.
    const GpRectF layout{0, 0, 10000, 0};
    GpRectF bounds;
    GdipMeasureString(graphics, word.data(), static_cast<INT>(word.size()), font, &layout, format, &bounds, nullptr,
                      nullptr);
    return bounds;
}

// --- Measuring ------------------------------------------------------------------------------------------------------

int32_t GetScreenDpi()
{
    return GetDeviceCaps(GetThreadScreenDC(), LOGPIXELSY);
}

int32_t GetFontHeight(HFONT font)
{
    const MeasuringDC measuring(font);
    TEXTMETRIC metrics;
    GetTextMetrics(measuring.Get(), &metrics);
    return metrics.tmHeight;
}

int32_t MeasureTextWidth(const C_StringU& text, HFONT font)
{
    return TextWidth(font, text.GetView());
}

int32_t MeasureTextExtent(const C_StringU& text, HDC dc)
{
    SIZE size{};
    GetTextExtentPoint32(dc, text.GetText(), text.GetLength(), &size);
    return size.cx;
}

SIZE MeasureTextBlock(const C_StringU& text, HFONT font, int32_t width, TextLines lines)
{
    if (text.IsEmpty() || width <= 0)
        return {0, 0};
    // The order must match the values of TextLines, which serve as the index.
    constexpr UINT kFormats[] = {0, DT_WORDBREAK, DT_SINGLELINE};
    const UINT flags = DT_NOPREFIX | kFormats[static_cast<size_t>(lines)];
    // GetFontHeight below selects the font in the same context again and restores it before the
    // text is drawn.
    const MeasuringDC measuring(font);
    RECT rect{0, 0, width, kUnlimited};
    int32_t height = DrawText(measuring.Get(), text.GetText(), text.GetLength(), &rect, flags | DT_CALCRECT);
    // For a narrow width, measuring makes the rectangle wider for long words and counts too few lines. Drawing gives
    // the right height.
    if (width < 4 * GetFontHeight(font)) {
        RECT narrow{0, 0, width, kUnlimited};
        height = DrawText(measuring.Get(), text.GetText(), text.GetLength(), &narrow, flags);
    }
    // The width comes from the first measurement, so a long word can make it larger than `width`.
    return {rect.right - rect.left, height};
}

// --- Drawing --------------------------------------------------------------------------------------------------------

int32_t DrawTextEx(const C_StringU& text, HDC dc, RECT& rect, UINT format, bool trim)
{
    if (rect.right < rect.left)
        return 0;
    const bool wantsSize = format & DT_CALCRECT;
    // DT_CALCRECT is removed here, so the text is drawn even when the caller asks for its size. A
    // caller that wants to measure only must pass a suitable context, as DrawTextAligned does.
    const UINT drawing = (format & ~DT_CALCRECT) | DT_EXPANDTABS;
    const std::u16string_view view = text.GetView();
    int32_t widest = 0;
    int32_t height = 0;
    if (format & DT_SINGLELINE || view.find(u'\n') == view.npos) {
        // Draws with a copy, because `rect` may change only when the size is wanted.
        RECT place = rect;
        height = Draw(view, dc, place, drawing);
        if (wantsSize)
            widest = MeasureLine(view, dc, format).cx;
    } else {
        ForEachLine(view, trim, [&](std::u16string_view line) {
            if (line.empty()) {
                // An empty line has no height of its own, so it gets that of a line with a letter.
                height += MeasureLine(u"X", dc, format).cy;
                return;
            }
            // The bottom is open, so lines below the caller's rectangle are not cut off by
            // DrawText.
            RECT place{rect.left, rect.top + height, rect.right, kUnlimited};
            if (wantsSize)
                widest = std::max(widest, MeasureLine(line, dc, format).cx);
            height += Draw(line, dc, place, drawing);
        });
    }
    if (wantsSize) {
        rect.right = rect.left + widest;
        rect.bottom = rect.top + height;
    }
    return height;
}

int32_t DrawTextAligned(const C_StringU& text, HDC dc, RECT& rect, UINT format)
{
    // DrawText aligns vertically only with DT_SINGLELINE; for several lines, the position is
    // calculated below.
    if (format & DT_SINGLELINE)
        return DrawTextEx(text, dc, rect, format, true);
    const auto font = static_cast<HFONT>(GetCurrentObject(dc, OBJ_FONT));
    RECT measured = rect;
    int32_t height;
    {
        // The braces end the measuring before the drawing starts, so the former font is back in
        // the thread's context.
        const MeasuringDC measuring(font);
        height = DrawTextEx(text, measuring.Get(), measured, format | DT_CALCRECT, false) + 1;
    }
    // Text of height 41 in a space of 100 starts 29 lower when centred. Text that is too high
    // starts at the top.
    rect.top = ComputeAlignedOffset(rect.top, rect.bottom - rect.top, format & (DT_VCENTER | DT_BOTTOM), 0, height);
    rect.bottom = rect.top + height;
    // The alignment is already contained in `rect`, so its flags are removed.
    return DrawTextEx(text, dc, rect, format & ~(DT_VCENTER | DT_BOTTOM), true);
}

SIZE DrawTextInRect(HDC dc, HFONT font, const C_StringU& text, UINT format, bool trim)
{
    RECT rect{0, 0, kUnlimited, kUnlimited};
    const HGDIOBJ former = SelectObject(dc, font);
    DrawTextEx(text, dc, rect, format, trim);
    SelectObject(dc, former);
    // This is the size of the text only if `format` contains DT_CALCRECT; otherwise the rectangle
    // keeps its initial size.
    return {rect.right - rect.left, rect.bottom - rect.top};
}

int32_t ComputeAlignedOffset(int32_t start, int32_t span, UINT alignment, int32_t slot, int32_t item)
{
    // Compares whole values, so `alignment` must be a single flag; 0 stands for the left or the
    // top.
    const bool isCentred = alignment == DT_CENTER || alignment == DT_VCENTER;
    const bool isAtEnd = alignment == DT_RIGHT || alignment == DT_BOTTOM;
    if (isCentred)
        return start + std::max(0, (span - item) / 2);
    if (slot < 1)
        return start + (isAtEnd ? std::max(0, span - item) : 0);
    // Centres the item within a slot at the near or far end. With start 0, span 100, slot 20 and
    // item 10, the far end gives 100 - 10 - 5 = 85 and the near end 5 - 1 = 4. An item larger than
    // its slot is placed at the edge.
    const int32_t inSlot = (slot - item) / 2;
    return isAtEnd ? start + span - item - std::max(0, inSlot) : start + std::max(0, inSlot - 1);
}

} // namespace client
