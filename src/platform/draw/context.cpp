/*
 * Manages device contexts from creation to reuse and keeps what is selected in them. NewContext
 * takes a context from the unused list or allocates one and enters it in the table; Release resets
 * it and puts it back under no handle. Selected and saved objects are held, and each hold must be
 * given up exactly when its place is overwritten or dropped. Drawable caches the region that may
 * be drawn on, so code that changes the clip or the visible region later must call ClipChanged.
 */
#include "platform/draw/context.h"

#include "platform/draw/object_watch.h"
#include "platform/system/biased_lock.h"
#include "platform/system/handles.h"

#include <algorithm>
#include <mutex>

namespace platform {

namespace {

struct Contexts
{
    // Guards the table, the unused list and the composer, but not the contexts themselves.
    BiasedLock lock;
    HandleTable<Context*> table;
    std::vector<Context*> unused;
    ScreenComposer composer;
};

Contexts& AllContexts()
{
    // Never destroyed, so that contexts can still be used while static objects are torn down at
    // exit.
    static Contexts& contexts = *new Contexts;
    return contexts;
}

// The bitmap of a memory context in which no other was selected: one black pixel of one bit. All contexts share it,
// because callers don't read what they drew there.
Bitmap* DefaultBitmap()
{
    static Bitmap& bitmap = []() -> Bitmap& {
        auto made = std::make_shared<Bitmap>();
        made->permanent = true;
        // One pixel of one bit in a row of two bytes; the empty parentheses set these to zero,
        // which makes the pixel black.
        made->surface = std::make_shared<Surface>(1, 1, 1, 2, std::shared_ptr<std::byte[]>(new std::byte[2]()));
        AddGdiObject(made);
        return *made;
    }();
    return &bitmap;
}

void Release(Context& context)
{
    // Gives up the selected and saved objects and already leaves the defaults for the next use,
    // which NewContext relies on.
    context.SetDefaults();
    if (context.bitmap)
        ReleaseObject(*context.bitmap);
    context.bitmap = nullptr;
    context.surface.reset();
    context.listener.reset();
    context.window = 0;
    // The handle is reported before it is cleared below.
    ReportObjectGone(context.handle, OBJ_DC);
    Contexts& all = AllContexts();
    const std::scoped_lock lock(all.lock);
    // With its handle at 0 the context no longer matches in FindContext, even where a thread still
    // remembers it as its last one.
    all.table.Remove(context.handle.exchange(0, std::memory_order_relaxed));
    all.unused.push_back(&context);
}

} // namespace

const Region& Context::Drawable() const
{
    // Worked out on first use after a change. Clip and holes are in device coordinates and move by
    // the origin to meet the visible region, which is in surface coordinates.
    if (!mDrawableKnown) {
        mDrawable = visible;
        if (now.clipped) {
            Region clip = now.clip;
            clip.Offset(origin.x, origin.y);
            mDrawable.Intersect(clip);
        }
        if (!now.holes.empty()) {
            Region holes(now.holes);
            holes.Offset(origin.x, origin.y);
            mDrawable.Subtract(holes);
        }
        mDrawableKnown = true;
    }
    return mDrawable;
}

void Context::ReleaseObjects(const Attributes& attributes)
{
    ReleaseObject(*attributes.pen);
    ReleaseObject(*attributes.brush);
    ReleaseObject(*attributes.font);
}

void Context::SetDefaults()
{
    // Only a context that was just allocated has no pen, and it holds nothing yet.
    if (now.pen) {
        ReleaseObjects(now);
        for (const Attributes& attributes : saved)
            ReleaseObjects(attributes);
    }
    saved.clear();
    static const Pen* const pen = StockObject<Pen>(BLACK_PEN);
    static const Brush* const brush = StockObject<Brush>(WHITE_BRUSH);
    static const Font* const font = StockObject<Font>(SYSTEM_FONT);
    // The other members take their initial values, which also removes the clip, the holes and the
    // moved origins.
    now = Attributes{pen, brush, font};
    dashPosition = 0;
    ClipChanged();
}

Context* FindContext(HDC dc)
{
    thread_local Context* last = nullptr;
    // A null `dc` must be ruled out first, because it would equal the handle of a released
    // context.
    if (dc && last && last->handle.load(std::memory_order_relaxed) == dc)
        return last;
    Contexts& all = AllContexts();
    const std::scoped_lock lock(all.lock);
    Context** found = all.table.Find(dc);
    // A failed search leaves the remembered context as it is.
    return found ? last = *found : nullptr;
}

Context* NewContext(Context::Kind kind)
{
    Contexts& all = AllContexts();
    Context* context = nullptr;
    {
        const std::scoped_lock lock(all.lock);
        if (all.unused.empty()) {
            context = new Context;
        } else {
            context = all.unused.back();
            all.unused.pop_back();
        }
        context->handle = all.table.Add(context);
    }
    // A reused context got its defaults in Release.
    if (!context->now.pen)
        context->SetDefaults();
    context->kind = kind;
    context->origin = {};
    ReportObjectMade(context->handle, OBJ_DC);
    return context;
}

// --- Making and deleting --------------------------------------------------------------------------------------------

HDC CreateSurfaceDC(std::shared_ptr<Surface> surface, POINT origin, Region visible,
                    std::shared_ptr<DamageListener> listener, HWND window)
{
    if (!surface)
        return 0;
    Context* context = NewContext(Context::Kind::Window);
    context->surface = std::move(surface);
    context->origin = origin;
    // ClipChanged isn't needed here, because nothing has asked for the drawable region since the
    // defaults were set.
    context->visible = std::move(visible);
    context->listener = std::move(listener);
    context->window = window;
    return context->handle;
}

BOOL ReleaseSurfaceDC(HDC dc)
{
    return DeleteDC(dc);
}

BOOL RestoreDefaults(HDC dc)
{
    Context* context = FindContext(dc);
    if (!context)
        return FALSE;
    context->SetDefaults();
    return TRUE;
}

std::shared_ptr<Surface> GetDCSurface(HDC dc, POINT* origin)
{
    const Context* context = FindContext(dc);
    if (!context)
        return nullptr;
    if (origin)
        *origin = context->origin;
    return context->surface;
}

HWND WindowFromDC(HDC dc)
{
    const Context* context = FindContext(dc);
    return context ? context->window : 0;
}

HDC CreateScreenDC()
{
    Context* context = NewContext(Context::Kind::Screen);
    // Release doesn't clear the visible region, so a reused context may still have that of its
    // former use.
    context->visible.Clear();
    return context->handle;
}

void SetScreenComposer(ScreenComposer composer)
{
    Contexts& all = AllContexts();
    const std::scoped_lock lock(all.lock);
    all.composer = std::move(composer);
}

std::shared_ptr<Surface> ReadScreen(const RECT& area)
{
    auto copy = std::make_shared<Surface>(area.right - area.left, area.bottom - area.top);
    Contexts& all = AllContexts();
    ScreenComposer composer;
    {
        const std::scoped_lock lock(all.lock);
        // The composer is copied and then called without the lock, which finding and making
        // contexts need as well.
        composer = all.composer;
    }
    if (composer)
        composer(*copy, area);
    return copy;
}

HDC CreateCompatibleDC(HDC dc)
{
    // Null is accepted, but a handle that is not in use is refused.
    if (dc && !FindContext(dc))
        return 0;
    Context* context = NewContext(Context::Kind::Memory);
    context->bitmap = DefaultBitmap();
    context->surface = context->bitmap->surface;
    context->visible = context->surface->Rect();
    return context->handle;
}

BOOL DeleteDC(HDC dc)
{
    Context* context = FindContext(dc);
    if (!context)
        return FALSE;
    Release(*context);
    return TRUE;
}

// --- Selecting ------------------------------------------------------------------------------------------------------

namespace {

template <class T> HGDIOBJ Select(const T*& place, HGDIOBJ handle)
{
    // The new object is held before the former one is released, so choosing the same object again
    // never leaves it without a holder. A handle that can't be held changes nothing.
    const T* object = HoldObject<T>(handle);
    if (!object)
        return 0;
    const HGDIOBJ former = place->handle;
    ReleaseObject(*place);
    place = object;
    return former;
}

HGDIOBJ SelectBitmap(Context& context, HGDIOBJ handle)
{
    if (context.kind != Context::Kind::Memory)
        return 0;
    if (context.bitmap->handle == handle)
        return handle;
    Bitmap* bitmap = HoldObject<Bitmap>(handle);
    if (!bitmap)
        return 0;
    const HGDIOBJ former = context.bitmap->handle;
    ReleaseObject(*context.bitmap);
    context.bitmap = bitmap;
    context.surface = bitmap->surface;
    context.visible = bitmap->surface->Rect();
    // The new bitmap may have another size, so the cached region no longer fits.
    context.ClipChanged();
    return former;
}

} // namespace

HGDIOBJ SelectObject(HDC dc, HGDIOBJ handle)
{
    Context* context = FindContext(dc);
    if (!context || !handle)
        return 0;
    switch (GetObjectType(handle)) {
    case OBJ_PEN: return Select(context->now.pen, handle);
    case OBJ_BRUSH: return Select(context->now.brush, handle);
    case OBJ_FONT: return Select(context->now.font, handle);
    case OBJ_BITMAP: return SelectBitmap(*context, handle);
    // Unlike the others, a region yields its kind instead of the former handle.
    case OBJ_REGION: return static_cast<HGDIOBJ>(SelectClipRgn(dc, handle));
    default: return 0;
    }
}

DWORD GetObjectType(HGDIOBJ handle)
{
    if (const DWORD type = TypeOfGdiObject(handle))
        return type;
    if (const Context* context = FindContext(handle))
        return context->kind == Context::Kind::Memory ? OBJ_MEMDC : OBJ_DC;
    return 0;
}

HGDIOBJ GetCurrentObject(HDC dc, UINT type)
{
    const Context* context = FindContext(dc);
    if (!context)
        return 0;
    switch (type) {
    case OBJ_PEN: return context->now.pen->handle;
    case OBJ_BRUSH: return context->now.brush->handle;
    case OBJ_FONT: return context->now.font->handle;
    case OBJ_BITMAP: return context->bitmap ? context->bitmap->handle : 0;
    default: return 0;
    }
}

int SaveDC(HDC dc)
{
    Context* context = FindContext(dc);
    if (!context)
        return 0;
    // The saved copy refers to the same three objects as the current state, so each gets a second
    // hold. RestoreDC later gives up that of the state it replaces.
    HoldObject(*context->now.pen);
    HoldObject(*context->now.brush);
    HoldObject(*context->now.font);
    context->saved.push_back(context->now);
    return static_cast<int>(context->saved.size());
}

BOOL RestoreDC(HDC dc, int depth)
{
    Context* context = FindContext(dc);
    if (!context)
        return FALSE;
    const int count = static_cast<int>(context->saved.size());
    // A positive depth is a number that SaveDC returned, a negative one counts from the latest.
    // With three saved states, 1 leads to index 0 and -1 to index 2, while 0 and -4 are refused.
    const int target = depth < 0 ? count + depth : depth - 1;
    if (target < 0 || target >= count)
        return FALSE;
    // States above the wanted one are taken off too, and pass through `now` so that their objects
    // are released. With three states and target 1, indexes 2 and 1 are taken and one state
    // remains saved.
    while (static_cast<int>(context->saved.size()) > target) {
        context->ReleaseObjects(context->now);
        context->now = std::move(context->saved.back());
        context->saved.pop_back();
    }
    context->ClipChanged();
    return TRUE;
}

} // namespace platform
