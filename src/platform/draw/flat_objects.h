// The objects behind the pointers of the flat anti-aliased calls.
#pragma once

#include "platform/draw/blending.h"
#include "platform/draw/flat.h"
#include "platform/draw/painting.h"
#include "platform/draw/scaling.h"
#include "platform/draw/surface.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace platform {

inline constexpr uint32_t kOpaque = ~kRgb;

struct GpImage
{
    std::shared_ptr<Surface> surface; // 32 bits, not premultiplied; formats without alpha have 255 everywhere
    PixelFormat format = PixelFormat32bppARGB;
    REAL dpiX = 96;
    REAL dpiY = 96;
    bool locked = false;

    bool HasAlpha() const { return format & PixelFormatAlpha; }
};

struct GpCachedBitmap
{
    std::vector<uint32_t> premultiplied;
    int width = 0;
    int height = 0;
};

struct GpImageAttributes
{
};

struct GpBrush
{
    ARGB colour = 0;
};

struct GpPen
{
    ARGB colour = 0;
    REAL width = 1;
};

struct GpPath
{
    std::vector<std::vector<GpPoint>> figures;
    int fillMode = FillModeAlternate;
};

struct GpRegion
{
    GpRectF bounds;
};

struct GpFontFamily
{
    std::u16string name;
};

struct GpFont
{
    HFONT handle = 0;
    REAL size = 0; // in pixels
};

struct GpStringFormat
{
    INT flags = 0;
    int align = StringAlignmentNear;
    int lineAlign = StringAlignmentNear;
    std::vector<CharacterRange> ranges;
};

struct GpGraphics
{
    HDC dc = 0;               // what it draws on: the caller's context, or one over the image's pixels
    GpImage* image = nullptr; // null for a caller's context
    bool smooth = true;       // scales smoothly
    bool antiAlias = false;
    bool halfOffset = false; // coordinates name the corners of pixels, not their centres
    bool clipped = false;
    Region clip; // in the context's logical coordinates
};

// Says whether the graphics object can be drawn on now.
GpStatus CheckReady(const GpGraphics* graphics);

// Lays a premultiplied picture over the pixels of a graphics object; the rectangle is logical.
GpStatus LayPicture(GpGraphics& graphics, const RECT& rect, const std::vector<uint32_t>& premultiplied);

// The part of a rectangle that can be seen. Nothing else needs to be computed.
RECT SeenPart(const GpGraphics& graphics, const RECT& rect);

// Creating and deleting is the same for all kinds of objects.
template <class T> GpStatus CreateFlatObject(T** place, T object)
{
    if (!place)
        return GpStatus::InvalidParameter;
    *place = new T(std::move(object));
    return GpStatus::Ok;
}

template <class T> GpStatus DeleteFlatObject(T* object)
{
    delete object;
    return object ? GpStatus::Ok : GpStatus::InvalidParameter;
}

} // namespace platform
