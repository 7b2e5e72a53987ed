// The clip of a context: a region in device coordinates that limits drawing further than the visible region does.
#include "platform/draw/context.h"

namespace platform {

namespace {

// The current clip, or all that is visible if there is none, in device coordinates.
Region ClipOrVisible(const Context& context)
{
    Region clip = context.now.clip;
    // The visible region is in surface coordinates, so it moves back by the origin to match the
    // clip and the holes.
    if (!context.now.clipped) {
        clip = context.visible;
        clip.Offset(-context.origin.x, -context.origin.y);
    }
    if (!context.now.holes.empty())
        clip.Subtract(Region(context.now.holes));
    return clip;
}

// Forgets the holes, so a caller that wants to keep them must have subtracted them from `clip`
// already, as ClipOrVisible does. ClipChanged has to come before Drawable, which would otherwise
// return the former region.
int SetClip(Context& context, Region clip)
{
    context.now.clipped = true;
    context.now.clip = std::move(clip);
    context.now.holes.clear();
    context.ClipChanged();
    return RegionKind(context.Drawable());
}

RECT ToDevice(const Context& context, const RECT& rect)
{
    // The context's origin is left out, because Drawable adds it when it uses the clip.
    return Moved(rect, context.now.viewportOrigin.x, context.now.viewportOrigin.y);
}

} // namespace

int SelectClipRgn(HDC dc, HRGN handle)
{
    Context* context = FindContext(dc);
    if (!context)
        return ERROR_REGION;
    if (!handle) {
        context->now.clipped = false;
        context->now.clip.Clear();
        context->now.holes.clear();
        context->ClipChanged();
        return RegionKind(context->Drawable());
    }
    Region region;
    return GetRegion(handle, &region) ? SetClip(*context, std::move(region)) : ERROR_REGION;
}

int IntersectClipRect(HDC dc, int left, int top, int right, int bottom)
{
    Context* context = FindContext(dc);
    if (!context)
        return ERROR_REGION;
    const RECT rect = ToDevice(*context, {left, top, right, bottom});
    // Nothing has to be intersected yet: Drawable cuts the clip to the visible region anyway.
    if (!context->now.clipped && context->now.holes.empty())
        return SetClip(*context, rect);
    Region clip = ClipOrVisible(*context);
    clip.Intersect(rect);
    return SetClip(*context, std::move(clip));
}

int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom)
{
    Context* context = FindContext(dc);
    if (!context)
        return ERROR_REGION;
    // The rectangle is only noted, and the fixed answer avoids working out the region after each
    // call.
    context->now.holes.push_back(ToDevice(*context, {left, top, right, bottom}));
    context->ClipChanged();
    return COMPLEXREGION;
}

int GetClipBox(HDC dc, RECT* box)
{
    const Context* context = FindContext(dc);
    if (!context || !box)
        return ERROR_REGION;
    // The visible region of a screen context is empty, so the size of the screen is reported
    // instead.
    if (context->kind == Context::Kind::Screen) {
        *box = {0, 0, GetDeviceCaps(dc, HORZRES), GetDeviceCaps(dc, VERTRES)};
        return SIMPLEREGION;
    }
    // The box goes back to logical coordinates, hence the negative offsets.
    const Region& drawable = context->Drawable();
    *box = drawable.IsEmpty() ? RECT() : Moved(drawable.Bounds(), -context->Dx(), -context->Dy());
    return RegionKind(drawable);
}

BOOL RectVisible(HDC dc, const RECT* rect)
{
    const Context* context = FindContext(dc);
    return context && rect && context->Drawable().Intersects(context->ToSurface(*rect));
}

} // namespace platform
