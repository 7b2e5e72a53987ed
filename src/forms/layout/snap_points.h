// Where a scrolling panel comes to rest: at the children that the server chose.
#pragma once

#include "forms/layout/layout.h"

#include "base/records/difference_arrays.h"

namespace client {

class C_Client__PanelBase;

class C_Client__SnapPoints
{
public:
    struct C_SnapPoint
    {
        int32_t id;
        int32_t start; // positions from here to the end come to rest at this point
        int32_t position;
        int32_t end;
    };

    bool HasSnapPoints(Axis axis) const { return mbAllChildren || mDirections[axis].ids.GetCount() > 0; }
    void ReadSnapIds(Axis axis, C_Buffer& reader);
    // The point at which a scroll with this scroll code ends; null: there is none further that way.
    const C_SnapPoint* FindSnapPoint(const C_Client__PanelBase& panel, Axis axis, int32_t after, int32_t before,
                                     int32_t code);
    void ForgetSnapPoints(Axis axis) { mDirections[axis].points.clear(); }
    int32_t GetPendingSnap(Axis axis) const { return mDirections[axis].pending; }
    void SetPendingSnap(Axis axis, int32_t position) { mDirections[axis].pending = position; }

    bool mbAllChildren = false; // every child is a snap point

private:
    struct S_Direction
    {
        C_LongDifferenceArray ids;
        std::vector<C_SnapPoint> points; // by position; built when asked for
        int32_t pending = -1;
    };
    void Build(const C_Client__PanelBase& panel, Axis axis);

    S_Direction mDirections[2];
};

} // namespace client
