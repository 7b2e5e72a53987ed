/*
 * Implements set operations on pixels with a short form for simple regions. A region is either
 * just mBounds, with mRects null, or a cairo region of at least two rectangles with mBounds as its
 * extents; an empty region has zero bounds. The operations first try to find the answer from the
 * bounds alone. Otherwise Combine lets cairo change a copy made by Rects, and Adopt takes the
 * result back and restores the short form where possible.
 */
#include "platform/draw/region.h"

#include <cairo.h>

#include <algorithm>
#include <utility>
#include <vector>

namespace platform {

namespace {

// cairo counts in widths, which must not overflow when edges lie far outside.
constexpr int kFarthest = 1 << 29;

// Edges are clamped before the width is computed, so it is at most 1 << 30 and fits an int. A
// right edge of INT_MAX becomes 1 << 29.
cairo_rectangle_int_t ToCairo(const RECT& rect)
{
    const int left = std::clamp(rect.left, -kFarthest, kFarthest);
    const int top = std::clamp(rect.top, -kFarthest, kFarthest);
    return {left, top, std::clamp(rect.right, -kFarthest, kFarthest) - left,
            std::clamp(rect.bottom, -kFarthest, kFarthest) - top};
}

RECT FromCairo(const cairo_rectangle_int_t& rect)
{
    return {rect.x, rect.y, rect.x + rect.width, rect.y + rect.height};
}

bool Covers(const RECT& outer, const RECT& inner)
{
    return outer.left <= inner.left && outer.top <= inner.top && outer.right >= inner.right &&
           outer.bottom >= inner.bottom;
}

} // namespace

// Empty rectangles are dropped first, because their widths or heights could be negative. A single
// one that remains needs no cairo region.
Region::Region(std::span<const RECT> rects)
{
    std::vector<cairo_rectangle_int_t> list;
    list.reserve(rects.size());
    for (const RECT& rect : rects)
        if (!IsRectEmpty(rect))
            list.push_back(ToCairo(rect));
    if (list.size() == 1)
        mBounds = FromCairo(list[0]);
    else if (!list.empty())
        Adopt(cairo_region_create_rectangles(list.data(), static_cast<int>(list.size())));
}

Region::Region(const Region& other)
    : mBounds(other.mBounds)
    , mRects(other.mRects ? cairo_region_copy(other.mRects) : nullptr)
{
}

Region::Region(Region&& other) noexcept
    : mBounds(std::exchange(other.mBounds, {}))
    , mRects(std::exchange(other.mRects, nullptr))
{
}

Region& Region::operator=(const Region& other)
{
    // Clear would free the source as well if a region were assigned to itself.
    if (this != &other) {
        Clear();
        mBounds = other.mBounds;
        mRects = other.mRects ? cairo_region_copy(other.mRects) : nullptr;
    }
    return *this;
}

Region& Region::operator=(Region&& other) noexcept
{
    // The old contents go to `other`, whose destructor frees them.
    std::swap(mBounds, other.mBounds);
    std::swap(mRects, other.mRects);
    return *this;
}

void Region::Free()
{
    cairo_region_destroy(mRects);
    mRects = nullptr;
}

void Region::Clear()
{
    if (mRects)
        Free();
    mBounds = {};
}

// Takes ownership of `rects`, which is either kept or destroyed here. It must not be mRects
// itself, which is freed first. Comparison relies on mRects being set only for two or more
// rectangles.
void Region::Adopt(cairo_region_t* rects)
{
    if (mRects)
        Free();
    cairo_rectangle_int_t extents;
    cairo_region_get_extents(rects, &extents);
    mBounds = extents.width > 0 ? FromCairo(extents) : RECT();
    if (cairo_region_num_rectangles(rects) > 1)
        mRects = rects;
    else
        cairo_region_destroy(rects);
}

cairo_region_t* Region::Rects() const
{
    if (mRects)
        return cairo_region_copy(mRects);
    const cairo_rectangle_int_t rect = ToCairo(mBounds);
    return IsEmpty() ? cairo_region_create() : cairo_region_create_rectangle(&rect);
}

template <class WithRegion, class WithRectangle>
void Region::Combine(const Region& other, WithRegion withRegion, WithRectangle withRectangle)
{
    // A copy, because cairo changes its first argument in place and Adopt frees the old mRects.
    cairo_region_t* rects = Rects();
    const cairo_rectangle_int_t rect = ToCairo(other.mBounds);
    if (other.mRects)
        withRegion(rects, other.mRects);
    else
        withRectangle(rects, &rect);
    Adopt(rects);
}

void Region::Unite(const Region& other)
{
    // Nothing is added when this is one rectangle that already covers the bounds of the other.
    if (other.IsEmpty() || (!mRects && !IsEmpty() && Covers(mBounds, other.mBounds)))
        return;
    if (IsEmpty() || (!other.mRects && Covers(other.mBounds, mBounds))) {
        *this = other;
        return;
    }
    Combine(other, cairo_region_union, cairo_region_union_rectangle);
}

void Region::Subtract(const Region& other)
{
    // Also true when either region is empty.
    if (IsRectEmpty(Intersection(mBounds, other.mBounds)))
        return;
    if (!other.mRects && Covers(other.mBounds, mBounds)) {
        Clear();
        return;
    }
    Combine(other, cairo_region_subtract, cairo_region_subtract_rectangle);
}

void Region::Intersect(const Region& other)
{
    // Nothing is cut off when this is empty or lies within a single rectangle.
    if (!other.mRects && (IsEmpty() || Covers(other.mBounds, mBounds)))
        return;
    if (!mRects && !other.mRects) {
        mBounds = Intersection(mBounds, other.mBounds);
        return;
    }
    if (!mRects && Covers(mBounds, other.mBounds)) {
        *this = other;
        return;
    }
    Combine(other, cairo_region_intersect, cairo_region_intersect_rectangle);
}

void Region::ExclusiveOr(const Region& other)
{
    // The common part must be computed before Unite changes this region. With spans of 0 to 10 and
    // 5 to 15, the union is 0 to 15 and the common part 5 to 10, which leaves 0 to 5 and 10 to 15.
    Region common = *this;
    common.Intersect(other);
    Unite(other);
    Subtract(common);
}

void Region::Move(int dx, int dy)
{
    // An empty region must keep its zero bounds, or it would no longer equal other empty ones.
    if (IsEmpty())
        return;
    mBounds = Moved(mBounds, dx, dy);
    if (mRects)
        cairo_region_translate(mRects, dx, dy);
}

bool Region::Contains(POINT point) const
{
    const bool inBounds =
        point.x >= mBounds.left && point.x < mBounds.right && point.y >= mBounds.top && point.y < mBounds.bottom;
    return inBounds && (!mRects || cairo_region_contains_point(mRects, point.x, point.y));
}

bool Region::Contains(const RECT& rect) const
{
    if (IsRectEmpty(rect) || !Covers(mBounds, rect))
        return false;
    const cairo_rectangle_int_t wanted = ToCairo(rect);
    // Several rectangles may cover the wanted one together; it needn't lie within a single one of
    // them.
    return !mRects || cairo_region_contains_rectangle(mRects, &wanted) == CAIRO_REGION_OVERLAP_IN;
}

bool Region::Intersects(const RECT& rect) const
{
    if (IsRectEmpty(Intersection(mBounds, rect)))
        return false;
    const cairo_rectangle_int_t wanted = ToCairo(rect);
    return !mRects || cairo_region_contains_rectangle(mRects, &wanted) != CAIRO_REGION_OVERLAP_OUT;
}

int Region::Count() const
{
    return mRects ? cairo_region_num_rectangles(mRects) : !IsEmpty();
}

// Without mRects the index is ignored, and an empty region gives an empty rectangle. Otherwise it
// must be from 0 to Count() - 1.
RECT Region::At(int index) const
{
    if (!mRects)
        return mBounds;
    cairo_rectangle_int_t rect;
    cairo_region_get_rectangle(mRects, index, &rect);
    return FromCairo(rect);
}

bool operator==(const Region& a, const Region& b)
{
    // Both forms can be compared this way only because a single rectangle is never kept in mRects.
    return a.mBounds == b.mBounds && !a.mRects == !b.mRects && (!a.mRects || cairo_region_equal(a.mRects, b.mRects));
}

} // namespace platform
