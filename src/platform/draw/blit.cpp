// Copies between contexts, with and without another size.
#include "platform/draw/bitmap.h"
#include "platform/draw/blending.h"
#include "platform/draw/painting.h"
#include "platform/draw/scaling.h"

#include <algorithm>
#include <cstring>
#include <optional>

namespace platform {

namespace {

// Source pixels, placed on the target surface.
struct Overlay
{
    PixelView pixels;
    POINT corner; // top left pixel of the view, in coordinates of the target surface

    const uint32_t* At(int x, int y) const { return pixels.Row(y - corner.y) + (x - corner.x); }
};

// Combines a source with a target. The third byte of an operation is its truth table; the index into it is the sum of 4
// for the brush, 2 for the source and 1 for the target's pixel.
class Combination
{
public:
    Combination(const Context& target, DWORD operation, bool smooth)
        : mTable((operation >> 16) & 0xFF)
        , mSmooth(smooth)
    {
        // The upper four bits of the table are the results with the brush's bit set, the lower
        // four those without it. If both halves agree, as in 0xCC, the brush has no influence and
        // none is prepared; 0xF0 differs and needs one.
        const bool usesBrush = (mTable >> 4) != (mTable & 0xF);
        if (usesBrush)
            mBrush.emplace(target, *target.now.brush);
    }

    // `x` and `y` are the surface coordinates of the first pixel and serve only to find the place
    // in the brush's pattern.
    void Row(uint32_t* pixel, const uint32_t* source, int count, int x, int y) const
    {
        switch (mTable) {
        // Both rows may lie in the same surface and overlap when a copy moves pixels sideways, so
        // memcpy would not do here.
        case 0xCC: std::memmove(pixel, source, static_cast<size_t>(count) * 4); return;
        case 0x88:
            // A white pixel of the mask keeps the top byte of the target, too.
            std::transform(pixel, pixel + count, source, pixel, [&](uint32_t old, uint32_t mask) {
                mask |= (mask & kRgb) == kRgb ? ~kRgb : 0;
                return mSmooth ? Multiplied(old, mask) : old & mask;
            });
            return;
        case 0xEE:
            std::transform(pixel, pixel + count, source, pixel,
                           [&](uint32_t old, uint32_t added) { return mSmooth ? Added(old, added) : old | added; });
            return;
        default:
            for (int i = 0; i < count; ++i)
                pixel[i] = Combined(BrushAt(x + i, y), source[i], pixel[i]);
        }
    }

private:
    // A smoothly scaled mask and picture have soft edges. Multiplying by the mask and adding the picture blends them
    // with the target; bitwise operations would give wrong colours there.
    static uint32_t Multiplied(uint32_t pixel, uint32_t mask)
    {
        uint32_t product = 0;
        // Each byte is scaled on its own: a mask byte of 255 keeps the target's byte, 0 clears it,
        // and values between fade it.
        for (int shift = 0; shift < 32; shift += 8)
            product |= Scale255((pixel >> shift) & 0xFF, (mask >> shift) & 0xFF) << shift;
        return product;
    }
    static uint32_t Added(uint32_t pixel, uint32_t added)
    {
        uint32_t sum = 0;
        for (int shift = 0; shift < 32; shift += 8)
            sum |= std::min(((pixel >> shift) & 0xFF) + ((added >> shift) & 0xFF), 255u) << shift;
        return sum;
    }

    uint32_t BrushAt(int x, int y) const
    {
        if (!mBrush)
            return 0;
        if (!mBrush->pattern)
            return mBrush->colour;
        // The pattern has 8 by 8 pixels. Masking with 7 also wraps to the left of the origin: a
        // distance of -1 gives column 7, where % would give a negative index.
        return mBrush->pattern[((y - mBrush->patternOrigin.y) & 7) * 8 + ((x - mBrush->patternOrigin.x) & 7)] & kRgb;
    }

    // Works on all bits of a pixel at once. Each set bit of the table adds those positions where
    // brush, source and target have exactly the values of its index. For 0x66, indexes 1 and 5 add
    // ~source & pixel, 2 and 6 add source & ~pixel, which together make an exclusive or.
    uint32_t Combined(uint32_t brush, uint32_t source, uint32_t pixel) const
    {
        uint32_t result = 0;
        for (unsigned index = 0; index < 8; ++index)
            if (mTable & (1u << index))
                result |= (index & 4 ? brush : ~brush) & (index & 2 ? source : ~source) & (index & 1 ? pixel : ~pixel);
        return result & kRgb;
    }

    unsigned mTable;
    bool mSmooth;
    std::optional<Ink> mBrush;
};

// Compares the table's entries for a set source bit (indexes 2, 3, 6, 7) with those for a clear
// one (0, 1, 4, 5), which are two places lower. For 0xF0 both sides give 0x30, so the source
// doesn't matter; for 0xCC they are 0x33 and 0, so it does.
bool NeedsSource(DWORD operation)
{
    const unsigned table = (operation >> 16) & 0xFF;
    return ((table >> 2) & 0x33) != (table & 0x33);
}

// `upwards` copies the last row first, which an overlapping copy needs that moves pixels down.
void Lay(const Drawing& drawing, const RECT& rect, const Overlay& overlay, const Combination& combination,
         bool upwards = false)
{
    drawing.ForEachPart(rect, [&](const RECT& part) {
        for (int i = part.top; i < part.bottom; ++i) {
            // With rows 10 to 12 this gives 12, 11, 10. The order is reversed only within a part,
            // not between parts.
            const int y = upwards ? part.bottom - 1 - (i - part.top) : i;
            combination.Row(drawing.At(part.left, y), overlay.At(part.left, y), part.right - part.left, part.left, y);
        }
    });
}

// Copies a rectangle of the source, in the colours that the target wants. Pixels outside the surface are black.
std::vector<uint32_t> ReadBlock(const Context& source, const RECT& rect, const Context& target)
{
    const int width = rect.right - rect.left;
    // The vector starts with zeros and only the rows and columns in `inside` are filled, which
    // leaves the rest black.
    std::vector<uint32_t> block(static_cast<size_t>(width) * (rect.bottom - rect.top));
    std::shared_ptr<Surface> surface = source.surface;
    RECT area = rect;
    // A screen context has no surface. The copy made for it begins at the corner of `rect`, so the
    // area to read moves to 0, 0.
    if (!surface) {
        surface = ReadScreen(rect);
        area = Moved(rect, -rect.left, -rect.top);
    }
    const std::scoped_lock lock(surface->Lock());
    const RECT inside = Intersection(area, surface->Rect());
    const bool fromBits = IsMonochrome(*surface);
    const bool toBits = IsMonochrome(*target.surface);
    // A COLORREF has red in its lowest byte, while the pixels have blue there.
    const uint32_t text = SwapRedBlue(target.now.textColour);
    const uint32_t back = SwapRedBlue(target.now.backColour);
    const uint32_t whiteColour = SwapRedBlue(source.now.backColour);
    for (int y = inside.top; y < inside.bottom; ++y) {
        uint32_t* row = block.data() + static_cast<size_t>(y - area.top) * width + (inside.left - area.left);
        const int count = inside.right - inside.left;
        LoadRow(*surface, inside.left, y, count, row);
        // From one bit to colours, set bits take the target's background colour and clear bits its
        // text colour. The other way, only pixels in the source's background colour become white
        // and all others black. If both sides are of the same sort, the pixels stay as they were
        // loaded.
        if (fromBits && !toBits)
            std::transform(row, row + count, row, [&](uint32_t bit) { return bit ? back : text; });
        else if (toBits && !fromBits)
            std::transform(row, row + count, row,
                           [&](uint32_t pixel) { return (pixel & kRgb) == whiteColour ? kRgb : 0; });
    }
    return block;
}

// No copy in between is needed if both sides have 32 bits and no pixel is read after it was written.
bool CanCopyDirectly(const Context& source, const Context& target, DWORD operation)
{
    if (!source.surface || source.surface->BitsPerPixel() != 32 || target.surface->BitsPerPixel() != 32)
        return false;
    // Within one surface a plain copy can be put in a safe order by choosing the direction of the
    // rows. With a clip of several parts, one part could overwrite pixels that a later one still
    // has to read.
    return source.surface != target.surface || (operation == SRCCOPY && target.Drawable().IsRectangle());
}

// The overlay gets the block's address and no copy, so the block must outlive it and keep its
// size.
Overlay OverlayOf(const std::vector<uint32_t>& block, const RECT& rect)
{
    const int width = rect.right - rect.left;
    return {{block.data(), width, width, rect.bottom - rect.top}, {rect.left, rect.top}};
}

// Counted in source pixels: 67,108,864 of them, which take 256 MB at four bytes each.
constexpr int64_t kLargestBlock = 1 << 26;

} // namespace

BOOL BitBlt(HDC targetDC, int x, int y, int width, int height, HDC sourceDC, int sourceX, int sourceY, DWORD operation)
{
    Context* target = FindContext(targetDC);
    if (!target)
        return FALSE;
    // This comes before the source is looked up, so such an operation works without a valid
    // `sourceDC`.
    if (!NeedsSource(operation))
        return PatBlt(targetDC, x, y, width, height, operation);
    const Context* source = FindContext(sourceDC);
    if (!source)
        return FALSE;
    // A target without a surface or an empty size leaves nothing to draw, which counts as success.
    if (!target->surface || width <= 0 || height <= 0)
        return TRUE;
    // This offset leads from coordinates of the target's surface to those of the source's.
    const int dx = Difference(Sum(sourceX, source->Dx()), Sum(x, target->Dx()));
    const int dy = Difference(Sum(sourceY, source->Dy()), Sum(y, target->Dy()));
    RECT rect = target->ToSurface({x, y, Sum(x, width), Sum(y, height)});
    // Target pixels that have no counterpart in the source's surface stay untouched. With `x` 100
    // and `sourceX` 10, dx is -90 if neither context has an offset, and a source 50 pixels wide
    // can fill columns 90 to 139 of the target.
    if (source->surface)
        rect = Intersection(rect, Moved(source->surface->Rect(), -dx, -dy));

    // Cutting to the bounds of the clip keeps ReadBlock from copying pixels that Lay would then
    // leave out.
    rect = Intersection(rect, target->Drawable().Bounds());
    if (IsRectEmpty(rect))
        return TRUE;
    const Combination combination(*target, operation, false);
    if (!CanCopyDirectly(*source, *target, operation)) {
        const std::vector<uint32_t> block = ReadBlock(*source, Moved(rect, dx, dy), *target);
        Lay(Drawing(*target, rect), rect, OverlayOf(block, rect), combination);
        return TRUE;
    }
    const Surface& from = *source->surface;
    // The drawing has to exist before the size and the pixels of `from` are read below, and as
    // long as they are in use.
    const Drawing drawing(*target, rect, &from);
    // The area is cut again under the lock, because the source's surface may have become smaller.
    const RECT area = Intersection(drawing.Area(), Moved(from.Rect(), -dx, -dy));
    if (IsRectEmpty(area))
        return TRUE;
    // The view begins at the source pixel that belongs to the corner of `area`. Dividing the
    // stride by 4 turns bytes into pixels, which holds because CanCopyDirectly demands 32 bits on
    // both sides.
    const PixelView view = {from.Pixels(area.top + dy) + area.left + dx, from.Stride() / 4, area.right - area.left,
                            area.bottom - area.top};
    const bool overlapping = source->surface == target->surface;
    // A negative dy means that the source lies above the target, so going from the top would
    // overwrite source rows before they are read. Overlaps within a row are left to memmove.
    Lay(drawing, area, {view, {area.left, area.top}}, combination, overlapping && dy < 0);
    return TRUE;
}

namespace {

// One direction of a stretched copy. With a negative length the pixel at the start is the last one.
struct Span
{
    int start;
    int length;

    static Span Make(int start, int length)
    {
        // Start 10 with length -3 stands for the pixels 10, 9 and 8, so the span becomes start 8
        // with length 3.
        return length < 0 ? Span{Sum(start, length + 1), -length} : Span{start, length};
    }
};

void Mirror(std::vector<uint32_t>& block, int width, int height, bool across, bool down)
{
    if (across)
        for (int y = 0; y < height; ++y)
            std::reverse(block.begin() + static_cast<ptrdiff_t>(y) * width,
                         block.begin() + static_cast<ptrdiff_t>(y + 1) * width);
    // Rows are swapped in pairs from the outside inwards. Going on past the middle would swap them
    // back; with an odd height the middle row stays in place.
    if (down)
        for (int y = 0; y < height / 2; ++y)
            std::swap_ranges(block.begin() + static_cast<ptrdiff_t>(y) * width,
                             block.begin() + static_cast<ptrdiff_t>(y + 1) * width,
                             block.begin() + static_cast<ptrdiff_t>(height - 1 - y) * width);
}

struct Stretch
{
    RECT target; // in the surface
    RECT part;   // the visible part of `target`
    RECT source;
    bool mirrorAcross;
    bool mirrorDown;
};

// Turns both rectangles into surface coordinates with positive lengths and remembers the direction
// separately. The result is empty if nothing of the target can be seen, the source is empty or it
// has too many pixels; the callers then draw nothing and report success.
std::optional<Stretch> PlanStretch(const Context& target, int x, int y, int width, int height, const Context& source,
                                   int sourceX, int sourceY, int sourceWidth, int sourceHeight)
{
    // Sum() limits the lengths, because the lowest number has no positive counterpart.
    const auto limited = [](int length) { return Sum(length, 0); };
    const Span columns = Span::Make(Sum(x, target.Dx()), limited(width));
    const Span rows = Span::Make(Sum(y, target.Dy()), limited(height));
    const Span sourceColumns = Span::Make(Sum(sourceX, source.Dx()), limited(sourceWidth));
    const Span sourceRows = Span::Make(Sum(sourceY, source.Dy()), limited(sourceHeight));
    Stretch stretch;
    stretch.target = {columns.start, rows.start, Sum(columns.start, columns.length), Sum(rows.start, rows.length)};
    stretch.source = {sourceColumns.start, sourceRows.start, Sum(sourceColumns.start, sourceColumns.length),
                      Sum(sourceRows.start, sourceRows.length)};
    stretch.part = Intersection(stretch.target, target.Drawable().Bounds());
    // Two negative lengths cancel each other out, so the picture is mirrored only if exactly one
    // of them is negative.
    stretch.mirrorAcross = (width < 0) != (sourceWidth < 0);
    stretch.mirrorDown = (height < 0) != (sourceHeight < 0);
    if (IsRectEmpty(stretch.part) || IsRectEmpty(stretch.source) ||
        static_cast<int64_t>(sourceColumns.length) * sourceRows.length > kLargestBlock)
        return std::nullopt;
    return stretch;
}

// The source in the size of the target, cut to the part that can be seen.
std::vector<uint32_t> StretchedBlock(const Context& target, const Context& source, const Stretch& stretch, bool smooth)
{
    const int sourceWidth = stretch.source.right - stretch.source.left;
    const int sourceHeight = stretch.source.bottom - stretch.source.top;
    std::vector<uint32_t> block = ReadBlock(source, stretch.source, target);
    // Mirroring takes place before scaling and on the whole source, so that `part`, which counts
    // from the target's top left corner, picks the right pixels of the mirrored picture.
    Mirror(block, sourceWidth, sourceHeight, stretch.mirrorAcross, stretch.mirrorDown);
    const PixelView view = {block.data(), sourceWidth, sourceWidth, sourceHeight};
    const int width = stretch.target.right - stretch.target.left;
    const int height = stretch.target.bottom - stretch.target.top;
    // If the target begins at -20 and the visible part at 0, the part begins at column 20 of the
    // scaled picture.
    const RECT part = Moved(stretch.part, -stretch.target.left, -stretch.target.top);
    return smooth ? ScaleSmoothly(view, width, height, part) : ScaleToNearest(view, width, height, part);
}

} // namespace

BOOL StretchBlt(HDC targetDC, int x, int y, int width, int height, HDC sourceDC, int sourceX, int sourceY,
                int sourceWidth, int sourceHeight, DWORD operation)
{
    // Equal positive sizes need no scaling, and BitBlt may copy them without a block in between.
    // Equal negative ones go on below, since BitBlt draws nothing for them.
    if (width == sourceWidth && height == sourceHeight && width > 0 && height > 0)
        return BitBlt(targetDC, x, y, width, height, sourceDC, sourceX, sourceY, operation);
    Context* target = FindContext(targetDC);
    if (!target)
        return FALSE;
    if (!NeedsSource(operation))
        return PatBlt(targetDC, x, y, width, height, operation);
    const Context* source = FindContext(sourceDC);
    if (!source)
        return FALSE;
    if (!target->surface)
        return TRUE;
    const auto stretch =
        PlanStretch(*target, x, y, width, height, *source, sourceX, sourceY, sourceWidth, sourceHeight);
    if (!stretch)
        return TRUE;
    // The absolute lengths are compared, so a picture that is only mirrored keeps its exact pixels
    // and the bitwise operations.
    const bool smooth = target->now.stretchMode == HALFTONE && !IsMonochrome(*target->surface) &&
                        (std::abs(width) != std::abs(sourceWidth) || std::abs(height) != std::abs(sourceHeight));
    const std::vector<uint32_t> block = StretchedBlock(*target, *source, *stretch, smooth);
    Lay(Drawing(*target, stretch->part), stretch->part, OverlayOf(block, stretch->part),
        Combination(*target, operation, smooth));
    return TRUE;
}

BOOL AlphaBlend(HDC targetDC, int x, int y, int width, int height, HDC sourceDC, int sourceX, int sourceY,
                int sourceWidth, int sourceHeight, BLENDFUNCTION blend)
{
    Context* target = FindContext(targetDC);
    const Context* source = FindContext(sourceDC);
    // Negative lengths are refused here, so the plan below never asks for mirroring.
    if (!target || !source || width < 0 || height < 0 || sourceWidth < 0 || sourceHeight < 0)
        return FALSE;
    if (!target->surface)
        return TRUE;
    const auto stretch =
        PlanStretch(*target, x, y, width, height, *source, sourceX, sourceY, sourceWidth, sourceHeight);
    if (!stretch)
        return TRUE;
    // The stretch mode of the target plays no part here: any change of size is scaled smoothly.
    const bool scaled = width != sourceWidth || height != sourceHeight;
    std::vector<uint32_t> block = StretchedBlock(*target, *source, *stretch, scaled);
    // Without AC_SRC_ALPHA the top byte is set to 255 first, which makes the source opaque. Fading
    // then scales all four bytes alike, so the pixel stays premultiplied: opaque white with a
    // constant alpha of 128 becomes 0x80808080.
    for (uint32_t& pixel : block)
        pixel = Faded(blend.AlphaFormat & AC_SRC_ALPHA ? pixel : pixel | ~kRgb, blend.SourceConstantAlpha);
    LayOver(Drawing(*target, stretch->part), stretch->part, block);
    return TRUE;
}

} // namespace platform
