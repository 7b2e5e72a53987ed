// Regions behind handles.
#include "platform/draw/objects.h"
#include "platform/draw/region.h"
#include "platform/draw/shapes.h"

#include <algorithm>
#include <mutex>

namespace platform {

namespace {

// Guards the contents of all region objects. One lock is enough, because they are small and rarely used.
std::mutex contents;

} // namespace

int RegionKind(const Region& region)
{
    // Must be tested first, because an empty region counts as a rectangle, too.
    if (region.IsEmpty())
        return NULLREGION;
    return region.IsRectangle() ? SIMPLEREGION : COMPLEXREGION;
}

HRGN CreateRegion(const Region& region)
{
    auto object = std::make_shared<RegionObject>();
    // Needs no lock, because no handle leads to the object yet.
    object->region = region;
    return AddGdiObject(std::move(object));
}

bool GetRegion(HRGN handle, Region* region)
{
    const std::shared_ptr<RegionObject> object = FindGdiObject<RegionObject>(handle);
    if (!object)
        return false;
    // The shared pointer keeps the object alive while its contents are copied under the lock. When
    // the handle isn't found, `region` stays unchanged.
    const std::scoped_lock lock(contents);
    *region = object->region;
    return true;
}

bool SetRegion(HRGN handle, const Region& region)
{
    const std::shared_ptr<RegionObject> object = FindGdiObject<RegionObject>(handle);
    if (!object)
        return false;
    const std::scoped_lock lock(contents);
    object->region = region;
    return true;
}

HRGN CreateRectRgn(int left, int top, int right, int bottom)
{
    // The corners may be given in any order. Equal edges make an empty region.
    return CreateRegion(
        RECT{std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)});
}

HRGN CreateEllipticRgn(int left, int top, int right, int bottom)
{
    // Difference limits the width and height, which could overflow with plain subtraction.
    return CreateRegion(RoundShape({left, top, right, bottom}, Difference(right, left), Difference(bottom, top)));
}

// Calculates on copies, so the target may also be one of the sources, and the lock is not held
// meanwhile. The target must already exist. For RGN_COPY the second handle isn't looked up and may
// be invalid.
int CombineRgn(HRGN target, HRGN first, HRGN second, int mode)
{
    Region result;
    Region other;
    if (!GetRegion(first, &result) || (mode != RGN_COPY && !GetRegion(second, &other)))
        return ERROR_REGION;
    switch (mode) {
    case RGN_AND: result.Intersect(other); break;
    case RGN_OR: result.Unite(other); break;
    case RGN_XOR: result.ExclusiveOr(other); break;
    case RGN_DIFF: result.Subtract(other); break;
    case RGN_COPY: break;
    // An unknown mode leaves the target as it was.
    default: return ERROR_REGION;
    }
    return SetRegion(target, result) ? RegionKind(result) : ERROR_REGION;
}

} // namespace platform
