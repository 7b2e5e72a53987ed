// Where the window of a form stands: from what the server says to coordinates on a monitor.
#pragma once

#include "base/archived_values.h"

namespace client {

// What stands around the content of a window.
struct S_WindowFrame
{
    int32_t offset[2] = {}; // from the window's corner to the content's
    int32_t extra[2] = {};  // what the window is larger
};

struct S_PlacementWish
{
    uint32_t formFlags = 0;
    int32_t protocol = 0;
    bool usesCursorMonitor = true; // or exactly where the server says
    S_Rect4 currentForm;           // left, top, right, bottom; the monitor of a centred form without a cursor
};

struct S_Placement
{
    bool maximise = false;
    bool hasSize = false;
};

// Both rectangles of the record hold the result afterwards, as x, y, width and height.
S_Placement ComputePlacement(C_FLib__FormSize& record, const S_WindowFrame& frame, const S_PlacementWish& wish);

// Into the work area of the monitor at the point. A window that is larger is made smaller: its caption stays in reach.
// Answers the edges that lay outside (MovedEdge).
uint32_t MoveIntoWorkArea(RECT& rect, const POINT& point);

} // namespace client
