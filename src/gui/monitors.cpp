/*
 * Finds the monitor for a point or an index, and moves rectangles so that they lie in its work
 * area. Each call reads the monitors afresh and sorts them by the left, then the top edge of their
 * work areas, so an index is valid only while the monitors stay as they are. MoveOff and
 * PlaceRectOnMonitor build on these lookups.
 */
#include "gui/monitors.h"

#include "gui/lengths.h"

#include "platform/draw/gdi.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <tuple>

namespace client {

namespace {

// The platform always knows the present monitors, so nothing is cached here.
std::vector<Monitor> GetMonitorList()
{
    std::vector<Monitor> monitors = Monitors();
    // Keeps the list from being empty, which the clamp in GetMonitor and the search for the
    // nearest monitor rely on.
    if (monitors.empty()) {
        const RECT screen{0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
        monitors.push_back({screen, screen});
    }
    std::ranges::stable_sort(monitors, {},
                             [](const Monitor& monitor) { return std::tuple(monitor.work.left, monitor.work.top); });
    return monitors;
}

Monitor GetMonitor(int32_t index)
{
    const std::vector<Monitor> monitors = GetMonitorList();
    return monitors[static_cast<size_t>(std::clamp<int32_t>(index, 0, static_cast<int32_t>(monitors.size()) - 1))];
}

int64_t SquaredDistance(const RECT& area, const POINT& point)
{
    // Computed in 64 bits, since the sums and squares of large coordinates could overflow 32 bits.
    const int64_t dx = (int64_t{area.left} + area.right) / 2 - point.x;
    const int64_t dy = (int64_t{area.top} + area.bottom) / 2 - point.y;
    return dx * dx + dy * dy;
}

} // namespace

int32_t GetMonitorCount()
{
    return static_cast<int32_t>(GetMonitorList().size());
}

int32_t MonitorIndexFromPoint(const POINT& point)
{
    const std::vector<Monitor> monitors = GetMonitorList();
    // PtInRect leaves out the right and lower edge: with work areas from 0 to 1920 and from 1920
    // on, x = 1920 belongs to the second.
    const auto found =
        std::ranges::find_if(monitors, [&](const Monitor& monitor) { return PtInRect(&monitor.work, point); });
    return found == monitors.end() ? -1 : static_cast<int32_t>(found - monitors.begin());
}

RECT GetMonitorRect(int32_t index)
{
    return GetMonitor(index).area;
}

RECT GetMonitorWorkArea(int32_t index)
{
    return GetMonitor(index).work;
}

RECT GetMonitorWorkAreaAt(const POINT& point)
{
    return GetMonitorWorkArea(MonitorIndexFromPoint(point));
}

uint32_t ClampRectToWorkArea(RECT& rect, const POINT& point)
{
    RECT area;
    if (const int32_t index = MonitorIndexFromPoint(point); index >= 0) {
        area = GetMonitorWorkArea(index);
    } else {
        const std::vector<Monitor> monitors = GetMonitorList();
        area = std::ranges::min_element(monitors, {}, [&](const Monitor& monitor) {
                   return SquaredDistance(monitor.work, point);
               })->work;
    }
    uint32_t moved = 0;
    const auto move = [&](bool isOutside, MovedEdge edge, LONG dx, LONG dy) {
        if (!isOutside)
            return;
        OffsetRect(&rect, dx, dy);
        moved |= edge;
    };
    // Each shift is computed from the rectangle as the previous ones left it. In an area from 0 to
    // 1000, -50 to 1050 first becomes 0 to 1100, then -100 to 1000, and both edges are reported.
    move(rect.left < area.left, kLeftMoved, area.left - rect.left, 0);
    move(rect.top < area.top, kTopMoved, 0, area.top - rect.top);
    move(rect.right > area.right, kRightMoved, area.right - rect.right, 0);
    move(rect.bottom > area.bottom, kBottomMoved, 0, area.bottom - rect.bottom);
    return moved;
}

void MoveOff(RECT& rect, const RECT& place)
{
    constexpr WidgetLength kGap{10};
    if (place.right <= rect.left || place.left >= rect.right || place.bottom <= rect.top || place.top >= rect.bottom)
        return;
    const RECT area = GetMonitorWorkAreaAt({place.left, place.top});
    const LONG height = rect.bottom - rect.top;
    const bool fitsBelow = place.bottom + kGap + height <= area.bottom;
    // With a gap of 10, a height of 50 and a place from 100 to 120, the top becomes 130, or 40 if
    // the area ends before 180. It never goes above the area's top.
    OffsetRect(&rect, 0, (fitsBelow ? place.bottom + kGap : std::max(place.top - kGap - height, area.top)) - rect.top);
}

void PlaceRectOnMonitor(RECT& rect, const RECT& saved)
{
    // Read before `rect` is overwritten, since its old corner chooses the monitor.
    const RECT area = GetMonitorWorkAreaAt({rect.left, rect.top});
    rect = saved;
    OffsetRect(&rect, area.left, area.top);
    ClampRectToWorkArea(rect, {rect.left, rect.top});
}

} // namespace client
