// Where popups may stand. Monitors are counted from left to right, and each has a work area that no task bar covers.
#pragma once

#include "base/client.h"

namespace client {

int32_t GetMonitorCount();
int32_t MonitorIndexFromPoint(const POINT& point); // by work areas; -1 for none

// An index before the first or behind the last monitor stands for that one.
RECT GetMonitorRect(int32_t index);
RECT GetMonitorWorkArea(int32_t index);
RECT GetMonitorWorkAreaAt(const POINT& point); // of the first monitor when the point lies on none

enum MovedEdge : uint32_t { kTopMoved = 1, kLeftMoved = 2, kBottomMoved = 4, kRightMoved = 8 };
// Moves a rectangle, which keeps its size, into the work area at the point, or into the nearest one. Returns the edges
// that lay outside. A rectangle that is too large ends at the right and lower edge.
uint32_t ClampRectToWorkArea(RECT& rect, const POINT& point);
// Moves a rectangle that covers `place` below it, or above it where there is no room below.
void MoveOff(RECT& rect, const RECT& place);
// Puts `rect` to the place `saved`, which counts from the corner of the work area, on the monitor where `rect` is now.
void PlaceRectOnMonitor(RECT& rect, const RECT& saved);

} // namespace client
