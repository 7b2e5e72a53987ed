#include "forms/layout/snap_points.h"

#include "forms/panel_base.h"

#include <algorithm>

namespace client {

void C_Client__SnapPoints::ReadSnapIds(Axis axis, C_Buffer& reader)
{
    mDirections[axis].ids.Read(reader);
    ForgetSnapPoints(axis);
}

void C_Client__SnapPoints::Build(const C_Client__PanelBase& panel, Axis axis)
{
    S_Direction& direction = mDirections[axis];
    std::vector<C_SnapPoint>& points = direction.points;
    const auto isWanted = [&](int32_t id) {
        for (int32_t i = 0; i < direction.ids.GetCount(); ++i) {
            if (direction.ids[i] == id)
                return true;
        }
        return false;
    };
    for (const C_Client__Element* child : panel.GetChildren()) {
        if (mbAllChildren || isWanted(child->GetId()))
            points.push_back({child->GetId(), 0, child->GetLayout().border[NearEdge(axis)], INT32_MAX});
    }
    if (points.empty())
        return;
    points.push_back({0, 0, 0, INT32_MAX});
    std::ranges::stable_sort(points, {}, &C_SnapPoint::position);
    const auto isSame = [](const C_SnapPoint& a, const C_SnapPoint& b) { return a.position == b.position; };
    points.erase(std::unique(points.begin(), points.end(), isSame), points.end());
    for (size_t i = 1; i < points.size(); ++i) {
        points[i - 1].end = (points[i].position + points[i - 1].position) / 2;
        points[i].start = points[i - 1].end + 1;
    }
}

const C_Client__SnapPoints::C_SnapPoint* C_Client__SnapPoints::FindSnapPoint(const C_Client__PanelBase& panel,
                                                                             Axis axis, int32_t after, int32_t before,
                                                                             int32_t code)
{
    std::vector<C_SnapPoint>& points = mDirections[axis].points;
    if (points.empty())
        Build(panel, axis);
    const bool isStep = code <= SB_PAGEDOWN;
    const int32_t target = isStep ? before : after;
    const auto found = std::ranges::lower_bound(points, target, {}, &C_SnapPoint::end);
    auto index = found - points.begin();
    if (isStep)
        index += code == SB_LINEDOWN || code == SB_PAGEDOWN ? 1 : -1;
    return index >= 0 && index < std::ssize(points) ? &points[static_cast<size_t>(index)] : nullptr;
}

} // namespace client
