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
    COLORREF brushColour = 0xFFFFFF; // of the stock objects DC_BRUSH and DC_PEN
    COLORREF penColour = 0;
    int backMode = OPAQUE;
    int rop2 = R2_COPYPEN;
    int stretchMode = BLACKONWHITE;
    int polyFillMode = ALTERNATE;
    UINT textAlign = TA_LEFT | TA_TOP;
    POINT position;
    POINT viewportOrigin;
    POINT windowOrigin;
    POINT brushOrigin;
    bool clipped = false;
    Region clip; // in device coordinates
    // Taken out of the clip, but not yet worked in: callers exclude a thousand child windows one by one.
    std::vector<RECT> holes;
};

// Contexts belong to the thread that uses them and have no lock. Their memory is kept for the next context, never
// freed, so that a handle can be compared with the last context without looking into the table.
class Context
{
public:
    enum class Kind { Window, Memory, Screen };

    std::atomic<HDC> handle = 0;
    Kind kind = Kind::Window;
    std::shared_ptr<Surface> surface; // null for the screen
    Bitmap* bitmap = nullptr;         // what is selected in a memory context
    POINT origin;                     // of the device coordinates in the surface
    Region visible;                   // in surface coordinates
    std::shared_ptr<DamageListener> listener;
    HWND window = 0;

    Attributes now;
    std::vector<Attributes> saved;
    int dashPosition = 0; // dotted lines go on where the last one ended

    // From logical to surface coordinates.
    int Dx() const { return origin.x + now.viewportOrigin.x - now.windowOrigin.x; }
    int Dy() const { return origin.y + now.viewportOrigin.y - now.windowOrigin.y; }
    RECT ToSurface(const RECT& rect) const { return Moved(rect, Dx(), Dy()); }

    // All that may be touched, in surface coordinates.
    const Region& Drawable() const;
    void ClipChanged() { mDrawableKnown = false; }

    void SetDefaults();
    void LetGoOfObjects(const Attributes& attributes);

private:
    mutable bool mDrawableKnown = false;
    mutable Region mDrawable;
};

} // namespace drawing

// Null for a dead handle.
Context* FindContext(HDC dc);
// An unused context under a new handle, with all defaults.
Context* NewContext(Context::Kind kind);

} // namespace platform
