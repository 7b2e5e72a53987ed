/*
 * Works out where the handles of a node lie, which of them may be used, and what rectangle results
 * from a drag. The table kSides tells which sides a handle moves, and placing, hiding and resizing
 * build on it. A dragged rectangle is converted to the node's axes, snapped and limited there, and
 * projected back to the screen. The tracker reads the view and the node but changes neither; the
 * caller applies the result.
 */
#include "views/pgv/tracker.h"

#include "graphics/drawing/frames.h"
#include "platform/draw/bitmap.h"
#include "platform/framework/gdi_objects.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

enum Side : uint32_t { kLeftSide = 1, kTopSide = 2, kRightSide = 4, kBottomSide = 8 };
// Indexed by handle, so the order must match Handle in the header. KeepAspect also counts on the
// corners being the first four.
constexpr uint32_t kSides[] = {
    kLeftSide | kTopSide,
    kTopSide | kRightSide,
    kRightSide | kBottomSide,
    kBottomSide | kLeftSide,
    kTopSide,
    kRightSide,
    kBottomSide,
    kLeftSide,
};

uint32_t HandlesAt(uint32_t sides)
{
    uint32_t mask = 0;
    for (int32_t handle = 0; handle < C_Fe__PGVTracker::kHandles; ++handle) {
        if (kSides[handle] & sides)
            mask |= 1u << handle;
    }
    return mask;
}

} // namespace

// --- Handles --------------------------------------------------------------------------------------------------------

RECT C_Fe__PGVTracker::GetOuterRect() const
{
    RECT rect = mNode.GetScreenRect();
    InflateRect(&rect, kHandleSize, kHandleSize);
    return rect;
}

// A handle that names a side sits at that end of the outer rectangle, otherwise in the middle.
// With outer.left 0 and outer.right 112, a left handle starts at 0, a right one at 106 and a
// centred one at 53. The border is as wide as a handle, so none reaches into the node.
RECT C_Fe__PGVTracker::GetHandleRect(int32_t handle) const
{
    const RECT outer = GetOuterRect();
    const uint32_t sides = kSides[handle];
    const auto place = [](uint32_t atStart, uint32_t atEnd, LONG start, LONG end) {
        const LONG last = end - kHandleSize;
        if (atStart || atEnd)
            return atStart ? start : last;
        return (start + last) / 2;
    };
    const LONG left = place(sides & kLeftSide, sides & kRightSide, outer.left, outer.right);
    const LONG top = place(sides & kTopSide, sides & kBottomSide, outer.top, outer.bottom);
    return {left, top, left + kHandleSize, top + kHandleSize};
}

// A side has no handle if it would move the node along a locked axis or change a fixed size.
uint32_t C_Fe__PGVTracker::GetHandleMask() const
{
    // A hidden side takes its corners with it. A fixed width removes 0xAF, which leaves 0x50: the
    // top and bottom handles.
    const S_AxisMap& axes = mView.GetCanvas().axes;
    const auto hide = [&](const S_AxisMap::S_Axis& axis, uint32_t nearSide, uint32_t farSide) {
        if (mNode.IsSizeFixed(axis.axis))
            return HandlesAt(nearSide | farSide);
        // Dragging the side where the axis starts would change the node's position, so a locked
        // axis loses that side but can still grow at the other.
        const uint32_t start = axis.isAlong ? nearSide : farSide;
        return mNode.IsLocked(axis.axis) ? HandlesAt(start) : 0;
    };
    return 0xFF & ~hide(axes.across, kLeftSide, kRightSide) & ~hide(axes.down, kTopSide, kBottomSide);
}

// Tests in index order, so a corner wins where it overlaps a side handle on a small node. A point
// on an unavailable handle counts as the middle.
int32_t C_Fe__PGVTracker::HitTest(const POINT& point) const
{
    const uint32_t mask = GetHandleMask();
    for (int32_t handle = 0; handle < kHandles; ++handle) {
        const RECT rect = GetHandleRect(handle);
        if (mask & 1u << handle && PtInRect(&rect, point))
            return handle;
    }
    const RECT outer = GetOuterRect();
    return PtInRect(&outer, point) ? kMiddle : kNone;
}

UINT C_Fe__PGVTracker::GetCursorId(int32_t handle)
{
    static constexpr UINT kCursors[] = {IDC_SIZENWSE, IDC_SIZENESW, IDC_SIZENWSE, IDC_SIZENESW, IDC_SIZENS,
                                        IDC_SIZEWE,   IDC_SIZENS,   IDC_SIZEWE,   IDC_SIZEALL};
    return handle == kNone ? IDC_ARROW : kCursors[handle];
}

// --- Dragging -------------------------------------------------------------------------------------------------------

// The whole part of a grid value is the step, and its fraction in ten-thousandths is the offset. 20.0005 stands for 5,
// 25, 45 and so on.
void C_Fe__PGVTracker::SnapToGrid(C_Point3D& point, const C_Point3D& grid, int axis) const
{
    const bool hasGrid = grid != C_Point3D();
    const bool hasOwnGrid = mNode.GetGrid() != C_Point3D();
    // A node's own grid sets the step even on an axis where it is zero, which leaves that axis
    // free. The offset still comes from the grid passed in.
    const double step = hasOwnGrid ? mNode.GetGrid()[axis] : std::trunc(grid[axis]);
    const double offset = hasGrid ? std::round((grid[axis] - std::trunc(grid[axis])) * 10000) : 0;
    if (!(step > 0))
        return;
    // trunc cuts towards zero, so half a step is added with the sign of the point. With grid
    // 20.0005, 27 becomes trunc(37 / 20) * 20 + 5 = 25.
    const double half = point[axis] < 0 ? -step / 2 : step / 2;
    point[axis] = std::trunc((point[axis] + half) / step) * step + offset;
}

std::optional<RECT> C_Fe__PGVTracker::AdjustTrackRect(int32_t handle, const RECT& rect, const C_Point3D& grid,
                                                      const SIZE& image) const
{
    const S_Canvas& canvas = mView.GetCanvas();
    C_Point3D from = mNode.GetPosition();
    C_Point3D size = mNode.GetSize();
    canvas.Unproject(rect, from, size);

    if (handle == kMiddle) {
        if (mNode.IsFixedInView())
            return {};
        for (const int axis : {canvas.axes.across.axis, canvas.axes.down.axis})
            SnapToGrid(from, grid, axis);
        mNode.ConstrainMove(from, size);
        return canvas.Project(from, size);
    }

    C_Point3D to = AddVector(from, size);
    const uint32_t sides = kSides[handle];
    const auto resize = [&](const S_AxisMap::S_Axis& axis, uint32_t nearSide, uint32_t farSide) {
        if (!(sides & (nearSide | farSide)))
            return;
        // The near side is the low end if the axis runs with the screen, the far side if it runs
        // against it.
        const bool movesLow = axis.isAlong == static_cast<bool>(sides & nearSide);
        C_Point3D& moving = movesLow ? from : to;
        SnapToGrid(moving, grid, axis.axis);
        moving[axis.axis] =
            movesLow ? std::min(from[axis.axis], to[axis.axis]) : std::max(from[axis.axis], to[axis.axis]);
        mNode.ConstrainEdges(from, to);
        // The correction goes to the dragged end, so that the other stays in place. If from is
        // 100, to is 160 and the limit is 50, a dragged low end moves to 110.
        const double limited = mNode.LimitSize(axis.axis, to[axis.axis] - from[axis.axis]);
        if (movesLow)
            from[axis.axis] = to[axis.axis] - limited;
        else
            to[axis.axis] = from[axis.axis] + limited;
    };
    resize(canvas.axes.across, kLeftSide, kRightSide);
    resize(canvas.axes.down, kTopSide, kBottomSide);
    return KeepAspect(handle, canvas.Project(from, SubtractVector(to, from)), image);
}

// The size across the dragged direction follows, so that the image keeps its proportions. The image's anchor decides
// which border stays in place.
RECT C_Fe__PGVTracker::KeepAspect(int32_t handle, RECT rect, const SIZE& image) const
{
    const S_PGVTextureFace& face = mNode.GetFace(mView.GetViewpoint());
    const uint32_t sides = kSides[handle];
    const bool isCorner = handle < 4;
    if (!face.Has(kKeepsAspect) || isCorner || image.cx <= 0 || image.cy <= 0)
        return rect;
    const int32_t anchor = face.imageAnchor;
    if (sides & (kTopSide | kBottomSide)) {
        // Multiplied in 64 bits, as the product of two pixel counts may not fit in 32. A height of
        // 100 with an image of 300 by 200 gives a width of 150.
        const auto width = static_cast<LONG>(int64_t{rect.bottom - rect.top} * image.cx / image.cy);
        // For an anchor in the middle column the handle decides: dragging the top keeps the right
        // border, dragging the bottom keeps the left one.
        const bool staysLeft = sides & kTopSide ? anchor % 3 == 0 : anchor % 3 != 2;
        if (staysLeft)
            rect.right = rect.left + width;
        else
            rect.left = rect.right - width;
    } else {
        const auto height = static_cast<LONG>(int64_t{rect.right - rect.left} * image.cy / image.cx);
        const bool staysBelow = sides & kRightSide ? anchor > 2 : anchor > 5;
        if (staysBelow)
            rect.top = rect.bottom - height;
        else
            rect.bottom = rect.top + height;
    }
    return rect;
}

// --- Drawing --------------------------------------------------------------------------------------------------------

void C_Fe__PGVTracker::Draw(HDC dc, bool isFocused, bool withHandles) const
{
    constexpr COLORREF kOthers = RGB(128, 128, 128);
    const RECT outer = GetOuterRect();
    const RECT& inner = mNode.GetScreenRect();
    const COLORREF colour = isFocused ? GetSysColor(COLOR_HIGHLIGHT) : kOthers;
    CBrush hatch;
    hatch.CreateHatchBrush(HS_BDIAGONAL, colour);
    const int depth = SaveDC(dc);
    SetBkColor(dc, RGB(255, 255, 255));
    POINT origin{outer.left, outer.top}; // aligns the hatching when only a part of the window is painted
    // The brush origin is in device units, while the caller may have shifted the origin of the DC,
    // as the viewer does for scrolling.
    LPtoDP(dc, &origin, 1);
    SetBrushOrgEx(dc, origin.x, origin.y, nullptr);
    for (const RECT& strip : {RECT{outer.left, outer.top, outer.right, inner.top},
                              RECT{outer.left, inner.bottom, outer.right, outer.bottom},
                              RECT{outer.left, inner.top, inner.left, inner.bottom},
                              RECT{inner.right, inner.top, outer.right, inner.bottom}})
        FillRect(dc, &strip, hatch);
    const uint32_t mask = withHandles ? GetHandleMask() : 0;
    for (int32_t handle = 0; handle < kHandles; ++handle) {
        if (mask & 1u << handle)
            FillSolid(dc, GetHandleRect(handle), isFocused ? colour : 0);
    }
    RestoreDC(dc, depth);
}

} // namespace client
