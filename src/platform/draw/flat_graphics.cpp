// Graphics objects of the flat calls: their target, their clip, and pictures drawn on them.
#include "platform/draw/flat_objects.h"
#include "platform/draw/shapes.h"

#include <algorithm>
#include <cstdlib>
#include <mutex>

namespace platform {

namespace {

// Pictures are cut to what can be seen, brought to premultiplied pixels, scaled if needed and laid
// over the target by LayPicture. A graphics object carries an HDC, the image it may draw on, a
// clip and three switches, which the setters change through SetMode or CombineClip. CheckReady has
// to succeed before SeenPart or LayPicture, because both use the context without testing it.
// Device targets and opaque images are blended as they are, while images with alpha hold straight
// pixels and are converted there and back.
GpStatus SetMode(GpGraphics* graphics, bool GpGraphics::*mode, bool value)
{
    if (!graphics)
        return GpStatus::InvalidParameter;
    graphics->*mode = value;
    return GpStatus::Ok;
}

// Calls paint(part) for each part of a rectangle of the surface that may be drawn on.
template <class Paint>
void ForEachSeenPart(const GpGraphics& graphics, const Context& context, const Drawing& drawing, const RECT& rect,
                     Paint paint)
{
    if (!graphics.clipped) {
        drawing.ForEachPart(rect, paint);
        return;
    }
    // `rect` is in surface coordinates but the clip pieces are not, so they are moved first. A
    // clip from 0 to 50 on an HDC placed at 10 lets surface columns 10 to 59 through.
    for (const RECT& piece : graphics.clip)
        drawing.ForEachPart(Intersection(rect, context.ToSurface(piece)), paint);
}

// Lays one source pixel over one target pixel. Images with alpha are not premultiplied, so their pixels are converted.
uint32_t MixedInto(const GpGraphics& graphics, uint32_t pixel, uint32_t premultiplied)
{
    // Besides saving work, the early return keeps a straight pixel exact, since the way through
    // the premultiplied form rounds colours of low alpha.
    if (premultiplied == 0)
        return pixel;
    return graphics.image && graphics.image->HasAlpha() ? Straight(Over(Premultiplied(pixel), premultiplied))
                                                        : Over(pixel, premultiplied);
}

} // namespace

// The HDC is looked up anew for each drawing call, because the graphics holds a mere handle that
// may have been deleted meanwhile.
GpStatus CheckReady(const GpGraphics* graphics)
{
    if (!graphics)
        return GpStatus::InvalidParameter;
    if (graphics->image && graphics->image->locked)
        return GpStatus::ObjectBusy;
    return FindContext(graphics->dc) ? GpStatus::Ok : GpStatus::WrongState;
}

// Gives the visible bounds of `rect` in the coordinates of the graphics, so callers need not
// compute hidden pixels. The bounds may still span gaps in the clip; LayPicture leaves those out.
RECT SeenPart(const GpGraphics& graphics, const RECT& rect)
{
    const Context& context = *FindContext(graphics.dc);
    const RECT drawable = Moved(context.Drawable().Bounds(), -context.Dx(), -context.Dy());
    return Intersection(graphics.clipped ? Intersection(rect, graphics.clip.Bounds()) : rect, drawable);
}

// `premultiplied` must hold the whole of `rect`, row by row without gaps, because the width of
// `rect` serves as the stride.
GpStatus LayPicture(GpGraphics& graphics, const RECT& rect, const std::vector<uint32_t>& premultiplied)
{
    Context& context = *FindContext(graphics.dc);
    const RECT target = context.ToSurface(rect);
    const ptrdiff_t stride = rect.right - rect.left;
    const Drawing drawing(context, target);
    ForEachSeenPart(graphics, context, drawing, target, [&](const RECT& part) {
        for (int y = part.top; y < part.bottom; ++y) {
            // Finds the part's first source pixel: in a rectangle 4 wide, a part that starts 2
            // right and 1 down of the corner begins at index 1 * 4 + 2 = 6.
            const uint32_t* source = premultiplied.data() + (y - target.top) * stride + (part.left - target.left);
            uint32_t* pixel = drawing.At(part.left, y);
            std::transform(pixel, pixel + (part.right - part.left), source, pixel,
                           [&](uint32_t below, uint32_t above) { return MixedInto(graphics, below, above); });
        }
    });
    return GpStatus::Ok;
}

// --- Creation and destruction ---------------------------------------------------------------------------------------

GpStatus GdipCreateFromHDC(HDC dc, GpGraphics** graphics)
{
    // The HDC is borrowed: it has to exist now and at each later drawing call, and deleting the
    // graphics leaves it alone.
    if (!graphics || !FindContext(dc))
        return GpStatus::InvalidParameter;
    *graphics = new GpGraphics{dc};
    return GpStatus::Ok;
}

GpStatus GdipGetImageGraphicsContext(GpImage* image, GpGraphics** graphics)
{
    // A locked image is not refused here but by CheckReady once drawing starts.
    if (!image || !graphics)
        return GpStatus::InvalidParameter;
    *graphics = new GpGraphics{CreateSurfaceDC(image->surface, {}, image->surface->Rect()), image};
    return GpStatus::Ok;
}

GpStatus GdipDeleteGraphics(GpGraphics* graphics)
{
    if (!graphics)
        return GpStatus::InvalidParameter;
    // A set image means that the DC was made for this graphics. The pointer is tested here, not
    // followed.
    if (graphics->image)
        DeleteDC(graphics->dc);
    delete graphics;
    return GpStatus::Ok;
}

// --- Modes and clip -------------------------------------------------------------------------------------------------

GpStatus GdipSetInterpolationMode(GpGraphics* graphics, int mode)
{
    return SetMode(graphics, &GpGraphics::smooth, mode != InterpolationModeNearestNeighbor);
}

GpStatus GdipSetPixelOffsetMode(GpGraphics* graphics, int mode)
{
    return SetMode(graphics, &GpGraphics::halfOffset, mode == PixelOffsetModeHalf);
}

GpStatus GdipSetSmoothingMode(GpGraphics* graphics, int mode)
{
    // 0 is the default mode of GDI+ and counts as no smoothing, like None; other values turn it
    // on.
    return SetMode(graphics, &GpGraphics::antiAlias, mode != 0 && mode != SmoothingModeNone);
}

namespace {

// `clipped` tells no clip from an empty one, which hides everything. Intersecting while no clip is
// set is therefore the same as replacing. An unknown mode leaves the old clip in force.
GpStatus CombineClip(GpGraphics* graphics, Region region, int combineMode)
{
    if (!graphics)
        return GpStatus::InvalidParameter;
    if (combineMode != CombineModeReplace && combineMode != CombineModeIntersect)
        return GpStatus::NotImplemented;
    if (combineMode == CombineModeIntersect && graphics->clipped)
        region.Intersect(graphics->clip);
    graphics->clip = std::move(region);
    graphics->clipped = true;
    return GpStatus::Ok;
}

} // namespace

GpStatus GdipSetClipRectI(GpGraphics* graphics, INT x, INT y, INT width, INT height, int combineMode)
{
    return CombineClip(graphics, RECT{x, y, Sum(x, width), Sum(y, height)}, combineMode);
}

GpStatus GdipSetClipPath(GpGraphics* graphics, GpPath* path, int combineMode)
{
    if (!path)
        return GpStatus::InvalidParameter;
    // Figures are joined one by one. For squares from 0 to 10 and from 2 to 8, uniting gives the
    // full outer square, while exclusive-or leaves the ring between them.
    Region region;
    for (const auto& figure : path->figures) {
        std::vector<PointF> points;
        for (const GpPoint& point : figure)
            points.push_back({static_cast<double>(point.X), static_cast<double>(point.Y)});
        const bool winding = path->fillMode == FillModeWinding;
        const Region shape = PolygonShape(points, winding ? WINDING : ALTERNATE, kNoLimit);
        if (winding)
            region.Unite(shape);
        else
            region.ExclusiveOr(shape);
    }
    return CombineClip(graphics, std::move(region), combineMode);
}

GpStatus GdipGraphicsClear(GpGraphics* graphics, ARGB colour)
{
    if (const GpStatus status = CheckReady(graphics); status != GpStatus::Ok)
        return status;
    Context& context = *FindContext(graphics->dc);
    // Targets store pixels differently. For 0x80FF0000 a device gets 0x80800000, an image with
    // alpha the value itself, and one without alpha 0xFFFF0000.
    const uint32_t pixel = !graphics->image              ? Premultiplied(colour)
                           : graphics->image->HasAlpha() ? colour
                                                         : colour | kOpaque;
    const RECT all = context.Drawable().Bounds();
    const Drawing drawing(context, all);
    ForEachSeenPart(*graphics, context, drawing, all, [&](const RECT& part) {
        for (int y = part.top; y < part.bottom; ++y)
            std::fill_n(drawing.At(part.left, y), part.right - part.left, pixel);
    });
    return GpStatus::Ok;
}

// --- Pictures -------------------------------------------------------------------------------------------------------

namespace {

// Copies the area into rows without gaps. `area` must lie inside the image, as the rows are read
// unchecked. Because the result is a copy, an image can be drawn onto itself.
std::vector<uint32_t> PremultipliedArea(const GpImage& image, const RECT& area)
{
    std::vector<uint32_t> pixels;
    pixels.reserve(static_cast<size_t>(area.right - area.left) * (area.bottom - area.top));
    const std::scoped_lock lock(image.surface->Lock());
    for (int y = area.top; y < area.bottom; ++y) {
        const uint32_t* row = image.surface->Pixels(y);
        std::transform(row + area.left, row + area.right, std::back_inserter(pixels), Premultiplied);
    }
    return pixels;
}

// The pixel count must be a multiple of `width`, or the row iterator would step past the end. With
// width 3, 1 2 3 4 5 6 becomes 3 2 1 6 5 4.
void MirrorRows(std::vector<uint32_t>& pixels, int width)
{
    for (auto row = pixels.begin(); row != pixels.end(); row += width)
        std::reverse(row, row + width);
}

void MirrorColumns(std::vector<uint32_t>& pixels, int width)
{
    // Reversing all pixels reverses the rows' order and each row; then each row is reversed back.
    std::reverse(pixels.begin(), pixels.end());
    // For 1 2 3 above 4 5 6, the full reversal gives 6 5 4 above 3 2 1, and this step 4 5 6 above
    // 1 2 3.
    MirrorRows(pixels, width);
}

} // namespace

GpStatus GdipDrawImageI(GpGraphics* graphics, GpImage* image, INT x, INT y)
{
    return image ? GdipDrawImageRectI(graphics, image, x, y, image->surface->Width(), image->surface->Height())
                 : GpStatus::InvalidParameter;
}

GpStatus GdipDrawImageRectI(GpGraphics* graphics, GpImage* image, INT x, INT y, INT width, INT height)
{
    return image ? GdipDrawImageRectRectI(graphics, image, x, y, width, height, 0, 0, image->surface->Width(),
                                          image->surface->Height(), UnitPixel, nullptr, nullptr, nullptr)
                 : GpStatus::InvalidParameter;
}

GpStatus GdipDrawImageRectRectI(GpGraphics* graphics, GpImage* image, INT x, INT y, INT width, INT height, INT sourceX,
                                INT sourceY, INT sourceWidth, INT sourceHeight, int unit, const GpImageAttributes*,
                                void*, void*)
{
    if (const GpStatus status = CheckReady(graphics); status != GpStatus::Ok)
        return status;
    if (!image || unit != UnitPixel)
        return GpStatus::InvalidParameter;
    if (image->locked)
        return GpStatus::ObjectBusy;
    const RECT source =
        Intersection({sourceX, sourceY, Sum(sourceX, sourceWidth), Sum(sourceY, sourceHeight)}, image->surface->Rect());
    // A negative size mirrors the picture; the given point is then its far corner.
    const int wide = std::abs(Sum(width, 0));
    const int high = std::abs(Sum(height, 0));
    // With x 50 and width -20, the picture is 20 wide and reaches from 30 to 50.
    const int left = Sum(x, std::min(Sum(width, 0), 0));
    const int top = Sum(y, std::min(Sum(height, 0), 0));
    const RECT target = {left, top, Sum(left, wide), Sum(top, high)};
    const RECT seen = SeenPart(*graphics, target);
    if (IsRectEmpty(source) || IsRectEmpty(seen))
        return GpStatus::Ok;

    // The visible piece counted from the target's corner: seen from 150 in a target that starts at
    // 100 gives 50. The scalers compute these pixels and no others.
    const RECT part = Moved(seen, -left, -top);
    // The sizes are compared with their sign, so a mirrored picture does not pass for an unscaled
    // one.
    if (width == source.right - source.left && height == source.bottom - source.top)
        return LayPicture(*graphics, seen, PremultipliedArea(*image, Moved(part, source.left, source.top)));

    const auto scale = [&](const PixelView& view) {
        return graphics->smooth ? ScaleSmoothly(view, wide, high, part) : ScaleToNearest(view, wide, high, part);
    };
    const int stride = source.right - source.left;
    if (!image->HasAlpha() && width > 0 && height > 0) { // scaled without a copy of the source
        const Surface& surface = *image->surface;
        // Opaque pixels are the same in premultiplied form, so the view points straight into the
        // surface, and the lock has to span the scaling.
        std::unique_lock lock(surface.Lock());
        const std::vector<uint32_t> scaled =
            scale({surface.Pixels(source.top) + source.left, surface.Pixels(1) - surface.Pixels(0), stride,
                   source.bottom - source.top});
        lock.unlock();
        return LayPicture(*graphics, seen, scaled);
    }
    // Premultiplied before scaling; otherwise the hidden colour of transparent pixels would bleed
    // into their neighbours.
    std::vector<uint32_t> pixels = PremultipliedArea(*image, source);
    if (width < 0)
        MirrorRows(pixels, stride);
    if (height < 0)
        MirrorColumns(pixels, stride);
    return LayPicture(*graphics, seen, scale({pixels.data(), stride, stride, source.bottom - source.top}));
}

GpStatus GdipCreateCachedBitmap(GpBitmap* bitmap, GpGraphics* graphics, GpCachedBitmap** cached)
{
    if (!bitmap || !graphics || !cached)
        return GpStatus::InvalidParameter;
    // The surface's rectangle starts at 0, 0, so its right and bottom serve as width and height.
    const RECT all = bitmap->surface->Rect();
    *cached = new GpCachedBitmap{PremultipliedArea(*bitmap, all), all.right, all.bottom};
    return GpStatus::Ok;
}

GpStatus GdipDeleteCachedBitmap(GpCachedBitmap* cached)
{
    return DeleteFlatObject(cached);
}

GpStatus GdipDrawCachedBitmap(GpGraphics* graphics, GpCachedBitmap* cached, INT x, INT y)
{
    if (const GpStatus status = CheckReady(graphics); status != GpStatus::Ok)
        return status;
    if (!cached)
        return GpStatus::InvalidParameter;
    return LayPicture(*graphics, {x, y, Sum(x, cached->width), Sum(y, cached->height)}, cached->premultiplied);
}

GpStatus GdipCreateImageAttributes(GpImageAttributes** attributes)
{
    return CreateFlatObject(attributes, GpImageAttributes());
}

GpStatus GdipDisposeImageAttributes(GpImageAttributes* attributes)
{
    return DeleteFlatObject(attributes);
}

// The mode changes nothing: scaling continues the edges in every mode, and that is what callers want from the mirrored
// mode.
GpStatus GdipSetImageAttributesWrapMode(GpImageAttributes* attributes, int, ARGB, BOOL)
{
    return attributes ? GpStatus::Ok : GpStatus::InvalidParameter;
}

} // namespace platform
