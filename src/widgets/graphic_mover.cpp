/*
 * Moves a picture within its panel and paints what lies under it. StartMove raises the window and
 * sets the grip, which marks a move as running; StepMove turns the cursor into a wanted place,
 * MoveTo fits it to limits and grid, and PutAt moves the window and may tell the server. EndMove
 * and GiveUpMove both finish through LetGo. Places are in coordinates of the panel's content,
 * which are client coordinates of the parent plus its scroll position.
 */
#include "widgets/graphic_mover.h"

#include "widgets/graphic.h"

#include "comm/commands.h"
#include "forms/window_owners.h"
#include "graphics/drawing/frames.h"

#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

// As a maximum this value means that there is no limit.
constexpr int32_t kLargest = std::numeric_limits<int32_t>::max();
constexpr int32_t kDeepest = 8; // the most movable pictures over each other that are painted

} // namespace

// --- Limits ---------------------------------------------------------------------------------------------------------

void S_GrafikMover::ReadLimits(C_Buffer& reader)
{
    // The stream holds minimum and maximum of one axis, then of the other, and after them both
    // grid steps.
    for (const Axis axis : {kHorizontal, kVertical}) {
        reader.ReadInt32(minimum[axis]);
        reader.ReadInt32(maximum[axis]);
    }
    for (int32_t& step : grid)
        reader.ReadInt32(step);
}

int32_t S_GrafikMover::Fit(Axis axis, int32_t wanted, int32_t length, int32_t current) const
{
    // Calculated in 64 bits, because adding half a step to an extreme limit would overflow 32. The
    // maximum holds for the far edge, so the length comes off: maximum 100 and length 30 let the
    // near edge reach 70. A picture too long for its limits stands at the minimum, which also
    // keeps the bounds in the order that clamp requires.
    const int64_t least = minimum[axis];
    const int64_t most =
        maximum[axis] == kLargest ? int64_t{kLargest} : std::max(int64_t{maximum[axis]} - length, least);
    int64_t place = std::clamp<int64_t>(wanted, least, most);
    const int64_t step = grid[axis];
    if (step > 1) {
        const int64_t shifted = place + step / 2;
        // Rounds to the nearest multiple of the step. The double remainder is never negative, so
        // places below 0 round alike: -18 on a grid of 10 is shifted to -13 and becomes -20.
        place = shifted - ((shifted % step) + step) % step;
        // Rounding can leave the limits. With limits 0 to 70 and a grid of 20, 70 rounds to 80 and
        // steps back to 60.
        if (place < least)
            place += step;
        if (place > most)
            place -= step;
        if (place < least)
            place = current; // no line of the grid lies within the limits
    }
    return static_cast<int32_t>(place);
}

// --- The content under the picture ----------------------------------------------------------------------------------

void S_GrafikMover::Take(HWND window, const RECT& area)
{
    // Rendering the parent can make other movable pictures take their own snapshots, so the
    // nesting is counted for each thread. On refusal the former snapshot stays.
    static thread_local int32_t depth = 0;
    const HWND parent = platform::GetParent(window);
    if (!parent || IsRectEmpty(&area) || depth >= kDeepest)
        return;
    ++depth;
    mArea = area;
    mBeneath = std::make_unique<C_Gui__Snapshot>(area.right - area.left, area.bottom - area.top);
    // The parent paints neither this picture nor what its children cover, so the background is filled first.
    if (const C_Client__Element* behind = FindElementAround(parent))
        FillSolid(mBeneath->m_hDC, {0, 0, area.right - area.left, area.bottom - area.top},
                  behind->GetStateBackColor(kGenericColours));
    RECT frame;
    GetWindowRect(parent, &frame);
    POINT corner{area.left, area.top};
    ClientToScreen(parent, &corner);
    // Shifts the drawing so that the corner of the area lands at 0,0. With the parent's frame at
    // 100 on the screen and the corner at 132, the shift is -32.
    OffsetViewportOrgEx(mBeneath->m_hDC, frame.left - corner.x, frame.top - corner.y, nullptr);
    mBeneath->StopBelow(window);
    C_Gui__SnapshotEle::RenderTree(parent, *mBeneath);
    // Back to zero, so that DrawBeneath can copy with plain bitmap coordinates.
    SetViewportOrgEx(mBeneath->m_hDC, 0, 0, nullptr);
    --depth;
}

void S_GrafikMover::TakeParent(HWND window)
{
    // The whole client area is taken, so that wherever the picture moves within it, its background
    // is at hand.
    RECT client{};
    GetClientRect(platform::GetParent(window), &client);
    Take(window, client);
}

void S_GrafikMover::DrawBeneath(HWND window, HDC dc, int32_t commandCount)
{
    RECT place;
    GetWindowRect(window, &place);
    MapWindowPoints(0, platform::GetParent(window), &place);
    const bool isSame = mBeneath && mArea.left == place.left && mArea.top == place.top && mArea.right == place.right &&
                        mArea.bottom == place.bottom && mCommandCount == commandCount;
    // During a move the place changes all the time, yet the snapshot from TakeParent is kept.
    // Otherwise a new place, size or command count calls for a new one.
    if (!IsMoving() && !isSame) {
        Take(window, place);
        mCommandCount = commandCount;
    }
    if (mBeneath)
        BitBlt(dc, 0, 0, place.right - place.left, place.bottom - place.top, mBeneath->m_hDC, place.left - mArea.left,
               place.top - mArea.top, SRCCOPY);
}

// --- Moving ---------------------------------------------------------------------------------------------------------

void C_Feme_Grafik::StartMove(POINT point)
{
    // Must be read before the window is raised, because afterwards the former neighbour can no
    // longer be found.
    mMover.above = platform::GetWindow(m_hWnd, GW_HWNDPREV);
    platform::SetWindowPos(m_hWnd, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    mMover.TakeParent(m_hWnd);
    // Empty means that the server has heard nothing of this move. MoveTo and GiveUpMove both rely
    // on it.
    mMover.reported.reset();
    platform::SetFocus(m_hWnd);
    SetCapture();
    mMover.grip = point;
    mMover.start = GetPlace();
}

void C_Feme_Grafik::StepMove(bool isLast)
{
    SetCursor(0);
    const POINT scroll = GetParentScroll();
    POINT cursor;
    GetCursorPos(&cursor);
    platform::ScreenToClient(platform::GetParent(m_hWnd), &cursor);
    const CRect window = WindowRect();
    // Needs a grip. A cursor at 150 in the parent, held at 20 with a scroll of 40, wants the place
    // 170.
    MoveTo({cursor.x - mMover.grip->x + scroll.x, cursor.y - mMover.grip->y + scroll.y}, window.Size(), isLast);
}

void C_Feme_Grafik::MoveTo(POINT wanted, SIZE size, bool isLast)
{
    const POINT former = GetPlace();
    const POINT place{mMover.Fit(kHorizontal, wanted.x, size.cx, former.x),
                      mMover.Fit(kVertical, wanted.y, size.cy, former.y)};
    // Compares with the last reported place, so resting on one grid line sends nothing twice. The
    // last step goes through regardless.
    if (isLast || mMover.reported != place)
        PutAt(place, size, isLast || mMover.ReportsSteps());
}

void C_Feme_Grafik::PutAt(POINT place, SIZE size, bool tellsServer)
{
    const POINT scroll = GetParentScroll();
    const int32_t left = place.x - scroll.x;
    const int32_t top = place.y - scroll.y;
    SetWindowRect({left, top, left + size.cx, top + size.cy}, RectFor::Layout);
    Invalidate(FALSE);
    // The event below reports the place, so this call must not do so as well.
    SetServerRect({{place.x, place.y, GetServerRect()[kRight], GetServerRect()[kBottom]}}, ReportPlace::Never);
    C_Buffer* event = tellsServer ? BeginEvent(COM_Msk_UpdatePosSize) : nullptr;
    if (!event)
        return;
    // LONG{0} gives the list a single type, which the loop needs.
    for (const int32_t value : {place.x, place.y, LONG{0}, LONG{0}})
        event->WriteInt32(value);
    mUnsentPlace.Note();
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordTestEvent4(*event, *this, {place.x, place.y, 0, 0});
    // Reached only with an event, so a step that could not be sent is tried again.
    mMover.reported = place;
}

void C_Feme_Grafik::EndMove()
{
    if (!mMover.IsMoving())
        return;
    // Must come before LetGo, which clears the grip that StepMove reads.
    StepMove(true); // the last place is always reported
    LetGo();
}

void C_Feme_Grafik::GiveUpMove()
{
    if (!mMover.IsMoving())
        return;
    // The server needs the old place only if it has heard of another one.
    PutAt(mMover.start, WindowRect().Size(), mMover.reported.has_value());
    LetGo();
}

void C_Feme_Grafik::LetGo()
{
    // Cleared before the capture is released, so that handlers running meanwhile see no move.
    mMover.grip.reset();
    if (GetCapture() == this)
        ReleaseCapture();
    platform::SetWindowPos(m_hWnd, mMover.above ? mMover.above : HWND_TOP, 0, 0, 0, 0,
                           SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    Invalidate(FALSE);
    InvalidateLayout();
}

POINT C_Feme_Grafik::GetPlace() const
{
    const S_Rect4 rect = C_Client__Element::GetWindowRect();
    const POINT scroll = GetParentScroll();
    return {rect.left + scroll.x, rect.top + scroll.y};
}

POINT C_Feme_Grafik::GetParentScroll() const
{
    const C_Client__PanelBase* parent = GetParentElement();
    const I_Client__PanelWndAccessor* view = parent ? parent->GetAccessor() : nullptr;
    // Without a panel view nothing scrolls, and content and client coordinates are the same.
    return view ? view->GetPanelScrollPosition() : POINT{0, 0};
}

} // namespace client
