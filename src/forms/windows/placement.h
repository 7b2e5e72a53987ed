// Where the window of a form stands: from what the server says to coordinates on a monitor.
#pragma once

#include "base/records/archived_values.h"

#include "platform/framework/wnd.h"

namespace client {

// What the server can order for the window of a form.
enum WindowOperation : int32_t {
    kShowNormal = 1,
    kShowMinimised = 2,
    kShowMaximised = 3,
    kCentreWindow = 65537,
    kMoveToCursor = 65538,
    kShowTrayIcon = 65539,
    kRemoveTrayIcon = 65540,
    kToFrontOnce = 65541,
    kAlwaysOnTop = 65542,
    kToBottom = 65543,
    kIntoVisibleArea = 65544,
};

// What stands around the content of a window.
struct S_WindowFrame
{
    int32_t offset[2] = {}; // from the window's corner to the content's
    int32_t extra[2] = {};  // by which the window is larger than the content
};

struct S_PlacementWish
{
    uint32_t formFlags = 0;
    int32_t protocol = 0;
    bool usesCursorMonitor = true; // or exactly where the server says
    bool isInside = false;         // inside another window, where nothing is centred
    S_Rect4 currentForm;           // left, top, right, bottom; the monitor of a centred form without a cursor
    RECT mainWindow{};             // on the screen; a window without a place opens beside it
};

struct S_Placement
{
    bool maximise = false;
    bool hasSize = false;
};

// True for servers that leave the place to the client.
inline bool HasNoPlace(const C_FLib__FormSize& record)
{
    const S_Rect4& place = record.positionIsContent ? record.contentRect.value : record.windowRect.value;
    return place.left == -1 && place.top == -1;
}

// Both rectangles of the record hold the result afterwards, as x, y, width and height.
S_Placement ComputePlacement(C_FLib__FormSize& record, const S_WindowFrame& frame, const S_PlacementWish& wish);

// Moves a window into the work area of the monitor at the point. A window that is too large is made smaller, so that
// its caption stays in reach. Returns the edges that lay outside (MovedEdge).
uint32_t MoveIntoWorkArea(RECT& rect, const POINT& point);

// x, y, width and height of a window that opens at the mouse; with its caption there, if it has one.
S_Rect4 PlaceAtCursor(const S_Rect4& size, bool hasCaption);

// Carries out the operations that give a window another place; the others do nothing.
void MoveByOperation(CWnd& window, int32_t operation);

} // namespace client
