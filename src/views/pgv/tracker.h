// Lets the user move and resize a node with the mouse: draws its handles, and limits where a dragged rectangle may go.
#pragma once

#include "views/pgv/view.h"

#include "gui/lengths.h"

#include <optional>

namespace client {

class C_Fe__PGVTracker
{
public:
    // The corners come first, clockwise from the top left, then the sides, clockwise from the top.
    enum Handle : int32_t { kNone = -1, kMiddle = 8, kHandles = 8 };
    static constexpr WidgetLength kHandleSize{6}; // the handles lie outside the node

    C_Fe__PGVTracker(const C_Fe__PGVView& view, const C_Fe__PGVGrafikNode& node)
        : mView(view)
        , mNode(node)
    {
    }

    int32_t HitTest(const POINT& point) const; // returns a handle, kMiddle or kNone
    uint32_t GetHandleMask() const;            // one bit for each handle that is available
    RECT GetOuterRect() const;                 // includes the border with the handles

    // Fits the dragged rectangle to the grid and the limits of the node. Returns nothing if the node cannot be moved.
    std::optional<RECT> AdjustTrackRect(int32_t handle, const RECT& rect, const C_Point3D& grid,
                                        const SIZE& image) const;

    void Draw(HDC dc, bool isFocused, bool withHandles) const;
    static UINT GetCursorId(int32_t handle);

private:
    RECT GetHandleRect(int32_t handle) const;
    void SnapToGrid(C_Point3D& point, const C_Point3D& grid, int axis) const;
    RECT KeepAspect(int32_t handle, RECT rect, const SIZE& image) const;

    const C_Fe__PGVView& mView;
    const C_Fe__PGVGrafikNode& mNode;
};

} // namespace client
