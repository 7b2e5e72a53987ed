// The objects behind the handles of pens, brushes, fonts, bitmaps and regions.
#pragma once

#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/draw/surface.h"

#include <memory>
#include <string>
#include <vector>

namespace platform {

// The types in the inline namespace are private to this folder. Other folders may give their own types the same names.
inline namespace drawing {

class Typeface;

struct GdiObject
{
    explicit GdiObject(DWORD type)
        : type(type)
    {
    }
    virtual ~GdiObject() = default;

    const DWORD type; // OBJ_PEN and so on
    HGDIOBJ handle = 0;
    bool permanent = false; // stock objects and system brushes
    // Both are guarded by the table's lock. An object is not removed as long as contexts hold it, so they can use plain
    // pointers.
    mutable int selected = 0;
    bool deleted = false;
};

template <DWORD Type> struct ObjectOfType : GdiObject
{
    static constexpr DWORD kType = Type;
    ObjectOfType()
        : GdiObject(kType)
    {
    }
};

struct Pen : ObjectOfType<OBJ_PEN>
{
    DWORD style = PS_SOLID;
    int width = 1;
    COLORREF colour = 0;
    bool ofContext = false;  // DC_PEN: the colour is the context's
    std::vector<int> dashes; // drawn, skipped, drawn ... pixels; empty for a solid line
};

struct Brush : ObjectOfType<OBJ_BRUSH>
{
    UINT style = BS_SOLID;
    COLORREF colour = 0;
    bool ofContext = false; // DC_BRUSH: the colour is the context's
    int systemColour = -1;  // number of a system colour, which is read at each use
    int hatch = 0;
    // 8 x 8 pixels: 0x00RRGGBB, or 0 and 1 when the colours come from the context.
    std::vector<uint32_t> pattern;
    bool monochrome = false;
};

struct Font : ObjectOfType<OBJ_FONT>
{
    LOGFONT description;
    std::shared_ptr<const Typeface> typeface;
};

struct Bitmap : ObjectOfType<OBJ_BITMAP>
{
    std::shared_ptr<Surface> surface;
    std::byte* sharedBits = nullptr; // of a DIB section: the lowest address
};

struct RegionObject : ObjectOfType<OBJ_REGION>
{
    Region region;
};

} // namespace drawing

// Returns 0 when the table is full.
HGDIOBJ AddGdiObject(std::shared_ptr<GdiObject> object);
std::shared_ptr<GdiObject> FindGdiObject(HGDIOBJ handle);
DWORD TypeOfGdiObject(HGDIOBJ handle); // 0 for an invalid one
size_t CountGdiObjects();              // counted without the lock, so only roughly right

template <class T> std::shared_ptr<T> FindGdiObject(HGDIOBJ handle)
{
    std::shared_ptr<GdiObject> object = FindGdiObject(handle);
    return object && object->type == T::kType ? std::static_pointer_cast<T>(std::move(object)) : nullptr;
}

// A context holds each object that is selected in it. HoldObject returns null for an invalid handle, for another type,
// and for a bitmap that another context holds.
template <class T> T* HoldObject(HGDIOBJ handle);
void HoldObject(const GdiObject& object);
void ReleaseObject(const GdiObject& object);

template <class T> T* StockObject(int index);

} // namespace platform
