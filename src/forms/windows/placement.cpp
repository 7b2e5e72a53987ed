/*
 * Works out where windows stand on the screen. An S_Rect4 here keeps a width and height in right
 * and bottom, while a RECT keeps edges, so values must be converted between the two.
 * ComputePlacement turns the numbers of a form record into a window rectangle, then may centre it,
 * put it beside the main window or shift it to the monitor with the mouse. PlaceBeside,
 * PlaceAtCursor and two of the operations in MoveByOperation end in MoveIntoWorkArea.
 */
#include "forms/windows/placement.h"

#include "forms/layout/layout.h"

#include "base/records/since.h"
#include "forms/windows/form_record.h"

#include "gui/lengths.h"
#include "gui/monitors.h"

#include "platform/draw/gdi.h"
#include "platform/framework/geometry.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"

#include <algorithm>

namespace client {

namespace {

// The size is cut to the area first, so the halved rest is never negative. In an area from 0 to
// 1920, a width of 800 gives left 560; a width of 2500 becomes 1920 with left 0.
void Centre(S_Rect4& window, const RECT& area)
{
    window.right = std::min<int32_t>(window.right, area.right - area.left);
    window.bottom = std::min<int32_t>(window.bottom, area.bottom - area.top);
    window.left = area.left + (area.right - area.left - window.right) / 2;
    window.top = area.top + (area.bottom - area.top - window.bottom) / 2;
}

// Places a window to the right or the left of the main window, where there is room; else over it, with both captions in
// reach.
void PlaceBeside(S_Rect4& window, const RECT& main)
{
    const CRect area = GetMonitorWorkAreaAt(CRect(main).CenterPoint());
    const int32_t step = 2 * GetSystemMetrics(SM_CYCAPTION);
    CPoint place(main.left + step, main.top + step);
    // Only the room across is tested. With main from 700 to 1500, a width of 600 and an area from
    // 0 to 1920, the right side would end at 2100, so the window goes left, to 100.
    if (main.right + window.right <= area.right)
        place = {main.right, main.top};
    else if (main.left - window.right >= area.left)
        place = {main.left - window.right, main.top};
    RECT rect{place.x, place.y, place.x + window.right, place.y + window.bottom};
    MoveIntoWorkArea(rect, CRect(main).CenterPoint());
    window = {rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top};
}

} // namespace

uint32_t MoveIntoWorkArea(RECT& rect, const POINT& point)
{
    const RECT area = GetMonitorWorkAreaAt(point);
    // The cut must come before the clamp. In an area from 0 to 1920, a rectangle from 100 to 2500
    // first ends at 2020, and the clamp deals with the 100 that still stick out.
    rect.right = std::min(rect.right, rect.left + area.right - area.left);
    rect.bottom = std::min(rect.bottom, rect.top + area.bottom - area.top);
    return ClampRectToWorkArea(rect, point);
}

S_Placement ComputePlacement(C_FLib__FormSize& record, const S_WindowFrame& frame, const S_PlacementWish& wish)
{
    constexpr int32_t kSmallNormalSize[] = {600, 300};
    for (S_Rect4* rect : {&record.contentRect.value, &record.windowRect.value}) {
        for (int32_t* value : {&rect->left, &rect->top, &rect->right, &rect->bottom})
            *value = KeepInReach(*value);
    }
    const S_Rect4& content = record.contentRect.value;
    S_Rect4 window = record.windowRect.value;
    const bool hasSize =
        record.sizeIsContent ? content.right > 0 && content.bottom > 0 : window.right > 0 && window.bottom > 0;
    const bool byFlags = wish.protocol >= since::kPlacementFlags;
    // This may refer to the local window, so isAtOrigin must be read before the steps below change
    // that.
    const S_Rect4& place = record.positionIsContent ? content : window;
    const bool isAtOrigin = place.left == 0 && place.top == 0; // with this place, old servers ask for a centred form
    const bool isSeen = !(wish.formFlags & kWorkForm);
    const bool isBeside = isSeen && HasNoPlace(record) && !IsRectEmpty(&wish.mainWindow);
    // With older protocols a visible form without a size counts as maximised.
    const S_Placement placement{isSeen && (byFlags ? (wish.formFlags & kStartsMaximised) != 0 : !hasSize), hasSize};

    if (record.positionIsContent) {
        window.left = content.left - frame.offset[0];
        window.top = content.top - frame.offset[1];
    }
    // A maximised form without a size still gets a normal one: 600 by 300 of content plus the
    // frame.
    if (!hasSize && wish.formFlags & kStartsMaximised) {
        window.right = kSmallNormalSize[0] + frame.extra[0];
        window.bottom = kSmallNormalSize[1] + frame.extra[1];
    } else if (record.sizeIsContent) {
        window.right = content.right + frame.extra[0];
        window.bottom = content.bottom + frame.extra[1];
    }

    const bool isCentred = isSeen && !wish.isInside && (byFlags ? (wish.formFlags & kCentred) != 0 : isAtOrigin);
    POINT cursor{};
    const bool hasCursor = GetCursorPos(&cursor);
    const RECT first = GetMonitorRect(0);
    // Centring wins over the place beside the main window, and both win over the shift to the
    // mouse's monitor.
    if (isCentred) {
        const POINT formCentre{(wish.currentForm.left + wish.currentForm.right) / 2,
                               (wish.currentForm.top + wish.currentForm.bottom) / 2};
        Centre(window, GetMonitorWorkAreaAt(wish.usesCursorMonitor && hasCursor ? cursor : formCentre));
    } else if (isBeside) {
        PlaceBeside(window, wish.mainWindow);
    } else if (wish.usesCursorMonitor && hasCursor && PtInRect(&first, {window.left, window.top})) {
        // Servers place forms for the first monitor; they open on the one with the mouse.
        const RECT area = GetMonitorWorkAreaAt(cursor);
        // With a work area that starts at 1920, 0, the place 100, 50 becomes 2020, 50.
        window.left += area.left;
        window.top += area.top;
    }
    record.windowRect.value = window;
    record.contentRect.value = {window.left + frame.offset[0], window.top + frame.offset[1],
                                window.right - frame.extra[0], window.bottom - frame.extra[1]};
    // Both rectangles now agree, so a later call with this record must not apply the frame again.
    record.positionIsContent = record.sizeIsContent = false;
    return placement;
}

S_Rect4 PlaceAtCursor(const S_Rect4& size, bool hasCaption)
{
    POINT cursor{100, 100};
    GetCursorPos(&cursor);
    RECT place{cursor.x, cursor.y, cursor.x + size.right, cursor.y + size.bottom};
    // A mouse at 500, 400 puts the corner at 480, 370, which leaves the mouse over the caption.
    if (hasCaption)
        OffsetRect(&place, -20, -30);
    MoveIntoWorkArea(place, cursor);
    return {place.left, place.top, place.right - place.left, place.bottom - place.top};
}

void MoveByOperation(CWnd& window, int32_t operation)
{
    constexpr WidgetLength kInwards{25};
    const CRect rect = window.WindowRect();
    POINT cursor{100, 100};
    const bool hasCursor = GetCursorPos(&cursor);
    CRect place = rect;
    if (operation == kCentreWindow) {
        const CRect area = GetMonitorWorkAreaAt(hasCursor ? cursor : POINT{0, 0});
        place.MoveToXY(area.left + (area.Width() - rect.Width()) / 2, area.top + (area.Height() - rect.Height()) / 2);
    } else if (operation == kMoveToCursor) {
        place.MoveToXY(cursor);
        MoveIntoWorkArea(place, cursor);
    } else if (operation == kIntoVisibleArea) {
        const uint32_t moved = MoveIntoWorkArea(place, rect.CenterPoint());
        const auto inwards = [&](uint32_t nearEdge, uint32_t farEdge) -> int32_t {
            if (moved & nearEdge)
                return kInwards;
            return moved & farEdge ? -kInwards : 0;
        };
        place.OffsetRect(inwards(kLeftMoved, kRightMoved), inwards(kTopMoved, kBottomMoved));
        // The extra 25 can push a window that fills the area over the opposite edge, so it is
        // fitted again.
        MoveIntoWorkArea(place, rect.CenterPoint());
    }
    // Only kIntoVisibleArea may change the size; for kMoveToCursor the cut by MoveIntoWorkArea is
    // dropped.
    const UINT size = operation == kIntoVisibleArea ? 0 : SWP_NOSIZE;
    if (place != rect)
        window.SetWindowPos(0, place.left, place.top, place.Width(), place.Height(), size | SWP_NOZORDER);
}

} // namespace client
