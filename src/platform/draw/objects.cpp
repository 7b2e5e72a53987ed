/*
 * Keeps the drawing objects in one table behind a lock and gives out handles to them. AddGdiObject
 * enters an object and reports it to the watch, and FindGdiObject looks it up by its handle. A
 * context holds what is selected in it: HoldObject raises a count and returns a plain pointer, and
 * ReleaseObject lowers the count. DeleteObject only marks an object that is still held, and the
 * last release then removes it. Stock objects are made together at the first request and enter the
 * same table, but are neither counted nor removed.
 */
#include "platform/draw/objects.h"

#include "platform/draw/dib.h"
#include "platform/draw/object_watch.h"
#include "platform/draw/text.h"
#include "platform/draw/typeface.h"
#include "platform/system/biased_lock.h"
#include "platform/system/handles.h"
#include "platform/system/system_values.h"

#include <array>
#include <cstring>
#include <mutex>

namespace platform {

namespace {

struct Objects
{
    BiasedLock lock;
    HandleTable<std::shared_ptr<GdiObject>> table;
};

// Keeps a removed object until the lock has been released, because the watch is called without a lock.
struct RemovedObject
{
    ~RemovedObject()
    {
        if (object)
            ReportObjectGone(object->handle, object->type);
    }
    std::shared_ptr<GdiObject> object;
};

// The table is never destroyed, because other static objects may draw until the very end.
Objects& AllObjects()
{
    static Objects& objects = *new Objects;
    return objects;
}

template <class T> std::shared_ptr<T> Permanent()
{
    auto object = std::make_shared<T>();
    object->permanent = true;
    return object;
}

// Nothing that the constructor calls may ask for a stock object, because StockObjects would then
// reach its static variable again during its initialisation, which is undefined in C++. This
// includes the watch, which AddGdiObject notifies of each object made here.
struct Stock
{
    std::array<std::shared_ptr<GdiObject>, DC_PEN + 1> objects;

    Stock()
    {
        const struct
        {
            int index;
            COLORREF colour;
        } brushes[] = {{WHITE_BRUSH, 0xFFFFFF},  {LTGRAY_BRUSH, 0xC0C0C0}, {GRAY_BRUSH, 0x808080},
                       {DKGRAY_BRUSH, 0x404040}, {BLACK_BRUSH, 0},         {DC_BRUSH, 0xFFFFFF}};
        for (const auto& entry : brushes) {
            auto brush = Permanent<Brush>();
            brush->colour = entry.colour;
            brush->ofContext = entry.index == DC_BRUSH;
            objects[entry.index] = brush;
        }
        auto noBrush = Permanent<Brush>();
        noBrush->style = BS_NULL;
        objects[NULL_BRUSH] = noBrush;

        const struct
        {
            int index;
            DWORD style;
            COLORREF colour;
        } pens[] = {
            {WHITE_PEN, PS_SOLID, 0xFFFFFF}, {BLACK_PEN, PS_SOLID, 0}, {NULL_PEN, PS_NULL, 0}, {DC_PEN, PS_SOLID, 0}};
        for (const auto& entry : pens) {
            auto pen = Permanent<Pen>();
            pen->style = entry.style;
            pen->colour = entry.colour;
            pen->ofContext = entry.index == DC_PEN;
            objects[entry.index] = pen;
        }

        const struct
        {
            int index;
            int height;
            const char16_t* face;
        } fonts[] = {{ANSI_FIXED_FONT, -12, u"Courier New"},
                     {ANSI_VAR_FONT, -11, u"MS Sans Serif"},
                     {SYSTEM_FONT, -13, u"Arial"},
                     {SYSTEM_FIXED_FONT, -13, u"Courier New"},
                     {DEFAULT_GUI_FONT, -11, u"MS Sans Serif"}};
        for (const auto& entry : fonts) {
            auto font = Permanent<Font>();
            // The heights in the table are meant for 96 dots per inch. At 144, -12 becomes -12 *
            // 144 / 96 = -18.
            font->description.lfHeight = entry.height * ScreenDpi() / 96;
            font->description.lfWeight = FW_NORMAL;
            std::u16string_view(entry.face).copy(font->description.lfFaceName, 31);
            font->typeface = Typeface::For(font->description);
            objects[entry.index] = font;
        }
        for (const auto& object : objects)
            if (object)
                AddGdiObject(object);
    }
};

const Stock& StockObjects()
{
    static const Stock& stock = *new Stock;
    return stock;
}

// Copies a record, or its beginning when the buffer is shorter.
template <class T> int CopyRecord(const T& record, int size, void* buffer)
{
    // Without a buffer, the caller learns the size that the record needs. A negative size copies
    // nothing.
    if (!buffer)
        return sizeof(T);
    const int copied = std::min<int>(std::max(size, 0), sizeof(T));
    std::memcpy(buffer, &record, copied);
    return copied;
}

BITMAP DescribeBitmap(const Bitmap& bitmap)
{
    BITMAP record;
    record.bmWidth = bitmap.surface->Width();
    record.bmHeight = bitmap.surface->Height();
    record.bmWidthBytes = std::abs(bitmap.surface->Stride());
    record.bmBitsPixel = static_cast<WORD>(bitmap.surface->BitsPerPixel());
    record.bmBits = bitmap.sharedBits;
    return record;
}

int CopyBitmap(const Bitmap& bitmap, int size, void* buffer)
{
    // Only a DIB section gets the long record, and only if the buffer has room for all of it.
    // Otherwise the caller gets a BITMAP.
    if (!bitmap.sharedBits || size < static_cast<int>(sizeof(DIBSECTION)))
        return CopyRecord(DescribeBitmap(bitmap), size, buffer);
    DIBSECTION section;
    section.dsBm = DescribeBitmap(bitmap);
    section.dsBmih = DibHeader(*bitmap.surface);
    return CopyRecord(section, size, buffer);
}

} // namespace

HGDIOBJ AddGdiObject(std::shared_ptr<GdiObject> object)
{
    Objects& all = AllObjects();
    GdiObject* added = object.get();
    // Type and handle are kept in local variables, because another thread may delete the object as
    // soon as the lock is released, before the report is made.
    const DWORD type = added->type;
    HGDIOBJ handle;
    {
        const std::scoped_lock lock(all.lock);
        handle = added->handle = all.table.Add(std::move(object));
    }
    ReportObjectMade(handle, type);
    return handle;
}

// The shared pointer is copied under the lock, so the object outlives a DeleteObject on another
// thread for as long as the caller keeps the copy.
std::shared_ptr<GdiObject> FindGdiObject(HGDIOBJ handle)
{
    if (!handle)
        return nullptr;
    Objects& all = AllObjects();
    const std::scoped_lock lock(all.lock);
    const auto* object = all.table.Find(handle);
    return object ? *object : nullptr;
}

DWORD TypeOfGdiObject(HGDIOBJ handle)
{
    Objects& all = AllObjects();
    const std::scoped_lock lock(all.lock);
    const auto* object = all.table.Find(handle);
    return object ? (*object)->type : 0;
}

size_t CountGdiObjects()
{
    return AllObjects().table.Count();
}

// The plain pointer stays valid until ReleaseObject, because DeleteObject leaves an object with a
// count above 0 in the table. Permanent objects need no count, as they are never removed.
template <class T> T* HoldObject(HGDIOBJ handle)
{
    Objects& all = AllObjects();
    const std::scoped_lock lock(all.lock);
    auto* found = all.table.Find(handle);
    if (!found || (*found)->type != T::kType)
        return nullptr;
    T* object = static_cast<T*>(found->get());
    if (T::kType == OBJ_BITMAP && object->selected > 0)
        return nullptr;
    if (!object->permanent)
        ++object->selected;
    return object;
}

template Pen* HoldObject(HGDIOBJ);
template Brush* HoldObject(HGDIOBJ);
template Font* HoldObject(HGDIOBJ);
template Bitmap* HoldObject(HGDIOBJ);

void HoldObject(const GdiObject& object)
{
    if (object.permanent)
        return;
    const std::scoped_lock lock(AllObjects().lock);
    ++object.selected;
}

void ReleaseObject(const GdiObject& object)
{
    if (object.permanent)
        return;
    Objects& all = AllObjects();
    // This must stand before the lock: local variables are destroyed in reverse order, so the lock
    // is released first and the watch is called after that. DeleteObject depends on the same
    // order.
    RemovedObject removed;
    const std::scoped_lock lock(all.lock);
    // When a pen that two contexts hold is deleted, its count goes from 2 to 1 to 0, and the
    // second release removes it from the table. The caller must not use the reference after that.
    if (--object.selected == 0 && object.deleted)
        removed.object = all.table.Remove(object.handle);
}

// Neither the number nor the type is checked, so the caller must ask for the type that belongs to
// the number.
template <class T> T* StockObject(int index)
{
    return static_cast<T*>(StockObjects().objects[index].get());
}

template Pen* StockObject(int);
template Brush* StockObject(int);
template Font* StockObject(int);

HGDIOBJ GetStockObject(int index)
{
    // Some numbers within the range have no stock object. Their entries are null and give 0 as
    // well.
    if (index < 0 || index > DC_PEN || !StockObjects().objects[index])
        return 0;
    return StockObjects().objects[index]->handle;
}

BOOL DeleteObject(HGDIOBJ handle)
{
    Objects& all = AllObjects();
    RemovedObject removed;
    const std::scoped_lock lock(all.lock);
    const auto* found = all.table.Find(handle);
    if (!found)
        return FALSE;
    GdiObject& object = **found;
    // Deleting a permanent object reports success but changes nothing.
    if (object.permanent)
        return TRUE;
    object.deleted = true;
    if (object.selected == 0)
        removed.object = all.table.Remove(handle);
    return TRUE;
}

int GetObject(HGDIOBJ handle, int size, void* buffer)
{
    // The shared pointer keeps the object alive while its record is copied, which happens without
    // the lock.
    const std::shared_ptr<GdiObject> object = FindGdiObject(handle);
    if (!object)
        return 0;
    switch (object->type) {
    case OBJ_PEN: {
        const auto& pen = static_cast<const Pen&>(*object);
        return CopyRecord(LOGPEN{pen.style, {pen.width, 0}, pen.colour}, size, buffer);
    }
    case OBJ_BRUSH: {
        const auto& brush = static_cast<const Brush&>(*object);
        const COLORREF colour = brush.systemColour >= 0 ? GetSysColor(brush.systemColour) : brush.colour;
        return CopyRecord(LOGBRUSH{brush.style, colour, static_cast<ULONG_PTR>(brush.hatch)}, size, buffer);
    }
    case OBJ_FONT: return CopyRecord(static_cast<const Font&>(*object).description, size, buffer);
    case OBJ_BITMAP: return CopyBitmap(static_cast<const Bitmap&>(*object), size, buffer);
    default: return 0;
    }
}

} // namespace platform
