// Moving and resizing a node with the mouse: its handles, and where a dragged rectangle may come to lie.
#pragma once

#include "views/pgv/view.h"

#include <optional>

namespace client {

class C_Fe__PGVTracker
{
public:
    // The corners from the top left on, then the sides from the top on.
    enum Handle : int32_t { kNone = -1, kMiddle = 8, kHandles = 8 };
    static constexpr int32_t kHandleSize = 6; // outside the node

    C_Fe__PGVTracker(const C_Fe__PGVView& view, const C_Fe__PGVGrafikNode& node)
        : mView(view)
        , mNode(node)
    {
    }

    int32_t HitTest(const POINT& point) const; // a handle, the middle, or none
    uint32_t GetHandleMask() const;            // the handles that there are
    RECT GetOuterRect() const;                 // with the border

    // In steps of the grid and within the node's limits. None when it must stay.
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
