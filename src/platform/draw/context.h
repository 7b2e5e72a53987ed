// A device context: where it draws, what is selected, and what may be touched.
#pragma once

#include "platform/draw/objects.h"
#include "platform/draw/surface.h"
#include "platform/draw/text.h"

#include <atomic>
#include <memory>
#include <vector>

namespace platform {

inline namespace drawing {

struct Attributes
{
    const Pen* pen = nullptr;
    const Brush* brush = nullptr;
    const Font* font = nullptr;
    COLORREF textColour = 0;
    COLORREF backColour = 0xFFFFFF;
    COLORREF brushColour = 0xFFFFFF; // colour of the stock object DC_BRUSH
    COLORREF penColour = 0;
    int backMode = OPAQUE;
    int rop2 = R2_COPYPEN;
    int stretchMode = BLACKONWHITE;
    int polyFillMode = ALTERNATE;
    UINT textAlign = TA_LEFT | TA_TOP;
    POINT position;
    POINT viewportOrigin;
    POINT brushOrigin;
    bool clipped = false;
    Region clip; // in device coordinates
    // These rectangles are excluded from the clip, but not yet subtracted from it, because callers may exclude a
    // thousand child windows one by one.
    std::vector<RECT> holes;
};

// A context belongs to the thread that uses it and has no lock. Its memory is reused for the next context and never
// freed, so that FindContext can compare a handle with the last context without looking into the table.
class Context
{
public:
    enum class Kind { Window, Memory, Screen };

    std::atomic<HDC> handle = 0;
    Kind kind = Kind::Window;
    std::shared_ptr<Surface> surface; // null for the screen
    Bitmap* bitmap = nullptr;         // what is selected in a memory context
    POINT origin;                     // where the device coordinates begin in the surface
    Region visible;                   // in surface coordinates
    std::shared_ptr<DamageListener> listener;
    HWND window = 0;

    Attributes now;
    std::vector<Attributes> saved;
    int dashPosition = 0; // dotted lines go on where the last one ended

    // The offset from logical to surface coordinates.
    int Dx() const { return origin.x + now.viewportOrigin.x; }
    int Dy() const { return origin.y + now.viewportOrigin.y; }
    RECT ToSurface(const RECT& rect) const { return Moved(rect, Dx(), Dy()); }

    // All that may be drawn on, in surface coordinates.
    const Region& Drawable() const;
    void ClipChanged() { mDrawableKnown = false; }

    void SetDefaults();
    void ReleaseObjects(const Attributes& attributes);

private:
    mutable bool mDrawableKnown = false;
    mutable Region mDrawable;
};

} // namespace drawing

// Returns null for a handle that is not in use.
Context* FindContext(HDC dc);
// An unused context under a new handle, with all defaults.
Context* NewContext(Context::Kind kind);

} // namespace platform
