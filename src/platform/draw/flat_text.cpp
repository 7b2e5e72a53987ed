// Texts of the flat calls, which stand inside layout boxes. They measure the same as all other texts.
#include "platform/draw/flat_objects.h"
#include "platform/draw/font_files.h"
#include "platform/draw/text.h"
#include "platform/draw/text_layout.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

namespace platform {

namespace {

// Lays out texts in boxes, then draws or measures them. Drawing and measuring both begin with
// Arrange, which finds the font, breaks the text into lines and cuts those that are too wide; its
// result answers where each line stands. GdipDrawString lets Coverage draw these lines as a mask,
// colours the mask with the brush and lays it over the pixels. Character ranges are first stored
// in the format, then measured into regions, whose bounds can be read afterwards. A negative
// length means that the text ends at its terminating zero.
std::u16string_view TextOf(const WCHAR* text, INT length)
{
    return length < 0 ? std::u16string_view(text) : std::u16string_view(text, static_cast<size_t>(length));
}

// A text in its box: the lines and where each begins.
struct Arranged
{
    // Shared ownership keeps the font, and with it the typeface behind Face(), while the
    // arrangement is in use.
    std::shared_ptr<Font> font;
    // Only a view: the caller's characters must outlive the arrangement.
    std::u16string_view text;
    // Empty only until Arrange has found a font and can build it. Whoever gets an arrangement from
    // there may use it unchecked.
    std::optional<TextLayout> layout;
    GpStringFormat format;
    GpRectF box;
    bool clips = false;

    const Typeface& Face() const { return InUse(font->typeface); }
    int LineHeight() const { return Face().Height(); }
    // With start 10, room 100 and size 40 the text begins at 10, 40 or 70 for near, centre and
    // far. With room 0 the centred one begins at -10, half its size before the point. Unknown
    // values of `align` count as near.
    static REAL Aligned(REAL start, REAL room, REAL size, int align)
    {
        // Without a limit the room is 0, which aligns the text to the point itself.
        return align == StringAlignmentCenter ? start + (room - size) / 2
               : align == StringAlignmentFar  ? start + room - size
                                              : start;
    }
    int Left(const TextLine& line) const
    {
        return static_cast<int>(std::floor(Aligned(box.X, box.Width, static_cast<REAL>(line.width), format.align)));
    }
    // The lines are aligned as one block; callers step down from here by LineHeight(). Rounding
    // down also holds for negative places, where a cast alone would round towards 0.
    int Top() const
    {
        const REAL height = static_cast<REAL>(layout->Height());
        return static_cast<int>(std::floor(Aligned(box.Y, box.Height, height, format.lineAlign)));
    }
};

// Returns nothing if the text, font or box is null or the font's handle is not found; the callers
// turn that into InvalidParameter. Without a format the defaults apply: near alignment, wrapping
// and clipping.
std::optional<Arranged> Arrange(const WCHAR* text, INT length, const GpFont* font, const GpRectF* box,
                                const GpStringFormat* format)
{
    Arranged result;
    result.font = text && font && box ? FindGdiObject<Font>(font->handle) : nullptr;
    if (!result.font)
        return std::nullopt;
    result.text = TextOf(text, length);
    if (format)
        result.format = *format;
    result.box = *box;
    TextLayout& layout = result.layout.emplace(result.Face(), result.text, false);
    const bool limited = box->Width > 0;
    // A width of 0 or less means no limit. Huge widths are cut to 1e9, because the conversion to
    // int must not overflow.
    const int limit = limited ? static_cast<int>(std::min(box->Width, 1e9f)) : 0;
    const bool wraps = limited && !(result.format.flags & StringFormatFlagsNoWrap);
    if (wraps)
        layout.BetweenWords(limit);
    else
        layout.AtLineBreaks();
    // A line can still be too wide, as when it is not wrapped. It then ends at the last character
    // that fits, and its width is measured again because the alignment depends on it.
    for (TextLine& line : layout.Lines()) {
        if (limited && line.width > limit) {
            line.end = line.begin + layout.Fitting(line.begin, line.end, limit);
            line.width = layout.Width(line.begin, line.end);
        }
    }
    result.clips = !(result.format.flags & StringFormatFlagsNoClip);
    return result;
}

// How much of each pixel the text covers. The ordinary text operations draw it in white on black.
std::shared_ptr<Surface> Coverage(const Arranged& arranged, HFONT font, const RECT& area)
{
    auto surface = std::make_shared<Surface>(area.right - area.left, area.bottom - area.top);
    // The origin is moved so that area.left, area.top falls on the first pixel. The lines can then
    // be drawn at the same logical places that Arranged gives.
    const HDC dc = CreateSurfaceDC(surface, {-area.left, -area.top}, surface->Rect());
    SelectObject(dc, font);
    SetTextColor(dc, 0xFFFFFF);
    // Without this, each line would also paint a background box, which could cover parts of its
    // neighbours.
    SetBkMode(dc, TRANSPARENT);
    int y = arranged.Top();
    for (const TextLine& line : arranged.layout->Lines()) {
        const std::u16string_view text = arranged.text.substr(line.begin, line.end - line.begin);
        TextOut(dc, arranged.Left(line), y, text.data(), static_cast<int>(text.size()));
        y += arranged.LineHeight();
    }
    // The surface is shared, so its pixels stay after the context is gone.
    DeleteDC(dc);
    return surface;
}

} // namespace

// --- Fonts and formats ----------------------------------------------------------------------------------------------

GpStatus GdipCreateFontFamilyFromName(const WCHAR* name, void*, GpFontFamily** family)
{
    if (!name || !family)
        return GpStatus::InvalidParameter;
    // An unknown name is reported instead of being replaced by another face, so the caller can
    // choose a fallback.
    if (!IsKnownFace(name))
        return GpStatus::FontFamilyNotFound;
    *family = new GpFontFamily{name};
    return GpStatus::Ok;
}

GpStatus GdipGetGenericFontFamilySansSerif(GpFontFamily** family)
{
    return GdipCreateFontFamilyFromName(u"Arial", nullptr, family);
}

GpStatus GdipDeleteFontFamily(GpFontFamily* family)
{
    return DeleteFlatObject(family);
}

GpStatus GdipCreateFont(const GpFontFamily* family, REAL size, INT style, int unit, GpFont** font)
{
    // Written as a negation so that a size that is not a number is refused too.
    if (!family || !font || !(size > 0))
        return GpStatus::InvalidParameter;
    // Points are 1/72 inch: at 96 dpi, 12 points are 12 * 96 / 72 = 16 pixels. Sizes in other
    // units are taken as pixels.
    const REAL pixels = unit == UnitPoint ? size * static_cast<REAL>(ScreenDpi()) / 72 : size;
    // A negative height asks for the size of the characters, not of the whole line cell. The clamp
    // applies to the handle only; the object keeps the unclamped size.
    const HFONT handle =
        CreateFont(-static_cast<int>(std::lround(std::clamp(pixels, 1.0f, 2048.0f))), 0, 0, 0,
                   style & FontStyleBold ? FW_BOLD : FW_NORMAL, style & FontStyleItalic, style & FontStyleUnderline,
                   style & FontStyleStrikeout, DEFAULT_CHARSET, 0, 0, CLEARTYPE_QUALITY, 0, family->name.c_str());
    if (!handle)
        return GpStatus::OutOfMemory;
    *font = new GpFont{handle, pixels};
    return GpStatus::Ok;
}

GpStatus GdipDeleteFont(GpFont* font)
{
    if (!font)
        return GpStatus::InvalidParameter;
    // The object owns its handle, which must be released while the object can still be read.
    DeleteObject(font->handle);
    delete font;
    return GpStatus::Ok;
}

GpStatus GdipCreateStringFormat(INT flags, LANGID, GpStringFormat** format)
{
    return CreateFlatObject(format, GpStringFormat{flags});
}

GpStatus GdipDeleteStringFormat(GpStringFormat* format)
{
    return DeleteFlatObject(format);
}

namespace {

// Shared by the two setters, which differ only in the member they name. The value is not checked
// here; Aligned copes with unknown ones.
GpStatus SetValue(GpStringFormat* format, int GpStringFormat::*member, int value)
{
    if (!format)
        return GpStatus::InvalidParameter;
    format->*member = value;
    return GpStatus::Ok;
}

} // namespace

GpStatus GdipSetStringFormatAlign(GpStringFormat* format, int align)
{
    return SetValue(format, &GpStringFormat::align, align);
}

GpStatus GdipSetStringFormatLineAlign(GpStringFormat* format, int align)
{
    return SetValue(format, &GpStringFormat::lineAlign, align);
}

// --- Drawing and measuring ------------------------------------------------------------------------------------------

GpStatus GdipDrawString(GpGraphics* graphics, const WCHAR* text, INT length, const GpFont* font, const GpRectF* layout,
                        const GpStringFormat* format, const GpBrush* brush)
{
    if (const GpStatus status = CheckReady(graphics); status != GpStatus::Ok)
        return status;
    const auto arranged = Arrange(text, length, font, layout, format);
    if (!arranged || !brush)
        return GpStatus::InvalidParameter;
    // Glyphs, such as slanted ones, can reach beyond the measured width of their line. Half a line
    // height on both sides keeps them from being cut off.
    const int overhang = arranged->LineHeight() / 2;
    RECT area;
    int top = arranged->Top();
    for (const TextLine& line : arranged->layout->Lines()) {
        const int left = arranged->Left(line);
        area = Bounds(area, {left - overhang, top, Sum(left, line.width) + overhang, top + arranged->LineHeight()});
        top += arranged->LineHeight();
    }
    // Clips only above and below, so the overhang at the sides survives. Rows that the box touches
    // partly are kept: Y = 2.5 with a height of 10 gives the rows from 2 up to 13.
    if (arranged->clips && layout->Height > 0)
        area = Intersection(area, {area.left, static_cast<int>(std::floor(layout->Y)), area.right,
                                   static_cast<int>(std::ceil(std::min(layout->Y + layout->Height, 1e9f)))});
    // Done before any drawing, so a long text costs only what is visible of it.
    area = SeenPart(*graphics, area);
    if (IsRectEmpty(area))
        return GpStatus::Ok;
    const std::shared_ptr<Surface> coverage = Coverage(*arranged, font->handle, area);
    const uint32_t colour = Premultiplied(brush->colour);
    std::vector<uint32_t> picture;
    picture.reserve(static_cast<size_t>(coverage->Width()) * coverage->Height());
    // White on black has the coverage in every colour channel, so the lowest byte is enough. It
    // fades the premultiplied brush colour from nothing at 0 to full at 255.
    std::transform(coverage->Pixels(0),
                   coverage->Pixels(0) + static_cast<ptrdiff_t>(coverage->Width()) * coverage->Height(),
                   std::back_inserter(picture), [&](uint32_t pixel) { return Faded(colour, pixel & 0xFF); });
    return LayPicture(*graphics, area, picture);
}

GpStatus GdipMeasureString(GpGraphics* graphics, const WCHAR* text, INT length, const GpFont* font,
                           const GpRectF* layout, const GpStringFormat* format, GpRectF* bounds, INT* characters,
                           INT* lines)
{
    const auto arranged = Arrange(text, length, font, layout, format);
    // The graphics object must be given but is not used otherwise, so it need not be ready for
    // drawing.
    if (!graphics || !arranged || !bounds)
        return GpStatus::InvalidParameter;
    const auto& all = arranged->layout->Lines();
    const REAL width = static_cast<REAL>(arranged->layout->WidestLine());
    const REAL height = static_cast<REAL>(arranged->layout->Height());
    *bounds = {Arranged::Aligned(layout->X, layout->Width, width, arranged->format.align),
               Arranged::Aligned(layout->Y, layout->Height, height, arranged->format.lineAlign), width, height};
    // Counts up to the end of the last line, after any cutting in Arrange.
    if (characters)
        *characters = all.empty() ? 0 : static_cast<INT>(all.back().end);
    if (lines)
        *lines = static_cast<INT>(all.size());
    return GpStatus::Ok;
}

GpStatus GdipSetStringFormatMeasurableCharacterRanges(GpStringFormat* format, INT count, const CharacterRange* ranges)
{
    if (!format || count < 0 || (count && !ranges))
        return GpStatus::InvalidParameter;
    // Replaces all earlier ranges; a count of 0 clears them.
    format->ranges.assign(ranges, ranges + count);
    return GpStatus::Ok;
}

GpStatus GdipMeasureCharacterRanges(GpGraphics* graphics, const WCHAR* text, INT length, const GpFont* font,
                                    const GpRectF& layout, const GpStringFormat* format, INT count, GpRegion** regions)
{
    const auto arranged = Arrange(text, length, font, &layout, format);
    // The ranges come from the format, so no more regions can be filled than ranges were set
    // before.
    if (!graphics || !arranged || !regions || count > static_cast<INT>(arranged->format.ranges.size()))
        return GpStatus::InvalidParameter;
    for (INT i = 0; i < count; ++i) {
        const CharacterRange& range = arranged->format.ranges[i];
        // Negative starts and lengths count as 0. First = 3 and Length = 4 give the characters
        // from 3 up to, but not including, 7.
        const size_t first = static_cast<size_t>(std::max(range.First, 0));
        const size_t last = first + static_cast<size_t>(std::max(range.Length, 0));
        RECT bounds;
        int top = arranged->Top();
        for (const TextLine& line : arranged->layout->Lines()) {
            const size_t begin = std::clamp(first, line.begin, line.end);
            const size_t end = std::clamp(last, line.begin, line.end);
            const int left = arranged->Left(line) + arranged->layout->Width(line.begin, begin);
            const RECT part = {left, top, left + arranged->layout->Width(begin, end), top + arranged->LineHeight()};
            bounds = Bounds(bounds, part);
            top += arranged->LineHeight();
        }
        // Null entries are skipped. A range over several lines is stored as one rectangle around
        // all its parts.
        if (regions[i])
            regions[i]->bounds = {static_cast<REAL>(bounds.left), static_cast<REAL>(bounds.top),
                                  static_cast<REAL>(bounds.right - bounds.left),
                                  static_cast<REAL>(bounds.bottom - bounds.top)};
    }
    return GpStatus::Ok;
}

GpStatus GdipCreateRegion(GpRegion** region)
{
    return CreateFlatObject(region, GpRegion());
}

GpStatus GdipDeleteRegion(GpRegion* region)
{
    return DeleteFlatObject(region);
}

GpStatus GdipGetRegionBounds(GpRegion* region, GpGraphics*, GpRectF* bounds)
{
    if (!region || !bounds)
        return GpStatus::InvalidParameter;
    *bounds = region->bounds;
    return GpStatus::Ok;
}

} // namespace platform
