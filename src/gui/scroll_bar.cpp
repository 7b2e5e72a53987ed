/*
 * Runs a scroll bar window that keeps its own range and position and tells its owner about the
 * mouse through WM_HSCROLL or WM_VSCROLL. A press takes the capture and sets mLook.pressed, which
 * then decides what timers, mouse moves and painting do. Arrows and track repeat by timer, while
 * the thumb is followed by DragTo. Both releasing the button and losing the capture lead to
 * OnCaptureChanged, the one place where a press ends. The bar does not change nPos itself: the
 * owner answers a report by setting the new position.
 */
#include "gui/scroll_bar.h"

#include "platform/controls/scroll_bar.h"

#include <algorithm>

namespace client {

namespace {

// The first wait is longer than those that follow, so each has its own timer.
enum ScrollTimer : UINT_PTR { kDelayTimer = 31, kRepeatTimer = 32 };

} // namespace

BOOL C_Gui__SnapshotScrollbar::CreateBar(HWND parent, CWnd* owner)
{
    // The window starts without a size and without WS_VISIBLE, so it must be placed and shown
    // later.
    const BOOL created = CreateEx(0, nullptr, nullptr, WS_CHILD | WS_CLIPSIBLINGS, 0, 0, 0, 0, parent, 0);
    SetOwner(owner);
    return created;
}

// --- State ----------------------------------------------------------------------------------------------------------

BOOL C_Gui__SnapshotScrollbar::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    switch (message) {
    case SBM_GETPOS: *result = mInfo.nPos; return TRUE;
    case SBM_SETSCROLLINFO:
        SetInfo(*reinterpret_cast<const SCROLLINFO*>(lParam));
        // wParam says whether to redraw at once. Otherwise the new values show with the next
        // painting.
        if (wParam)
            Invalidate();
        *result = 1;
        return TRUE;
    case SBM_GETSCROLLINFO:
        GetInfo(*reinterpret_cast<SCROLLINFO*>(lParam));
        *result = 1;
        return TRUE;
    default: return CWnd::OnWndMsg(message, wParam, lParam, result);
    }
}

// Fields outside the mask keep their values, so position and extent can be set by separate calls.
// Setting nPos during a drag does not move the shown thumb, which follows nTrackPos.
void C_Gui__SnapshotScrollbar::SetInfo(const SCROLLINFO& info)
{
    if (info.fMask & SIF_PAGE)
        mInfo.nPage = info.nPage;
    if (info.fMask & SIF_POS)
        mInfo.nPos = info.nPos;
    if (info.fMask & SIF_TRACKPOS)
        mInfo.nTrackPos = info.nTrackPos;
    if (info.fMask & SIF_RANGE) {
        mInfo.nMin = info.nMin;
        mInfo.nMax = info.nMax;
    }
}

void C_Gui__SnapshotScrollbar::GetInfo(SCROLLINFO& info) const
{
    const SCROLLINFO former = info;
    info = mInfo;
    info.fMask = former.fMask;
    // nTrackPos has a meaning of its own during a drag only. At other times it may be left from an
    // earlier one, so the position is given instead.
    if (mLook.pressed != SB_THUMBTRACK)
        info.nTrackPos = mInfo.nPos;
}

SCROLLINFO C_Gui__SnapshotScrollbar::GetShownInfo() const
{
    SCROLLINFO info = mInfo;
    if (mLook.pressed == SB_THUMBTRACK)
        info.nPos = mInfo.nTrackPos;
    return info;
}

int C_Gui__SnapshotScrollbar::GetLength() const
{
    const CRect client = ClientRect();
    return mbVertical ? client.Height() : client.Width();
}

int C_Gui__SnapshotScrollbar::GetThickness() const
{
    const CRect client = ClientRect();
    return mbVertical ? client.Width() : client.Height();
}

int C_Gui__SnapshotScrollbar::HitTest(const POINT& point) const
{
    const CRect client = ClientRect();
    return PtInRect(&client, point)
               ? ScrollBarPartAt(GetLength(), GetThickness(), GetShownInfo(), Along(point), kShortestSkinnedThumb)
               : -1;
}

void C_Gui__SnapshotScrollbar::Report(int code)
{
    const bool hasPosition = code == SB_THUMBTRACK || code == SB_THUMBPOSITION || code == SB_ENDSCROLL;
    // The message keeps the low 16 bits of the position: 70000 arrives as 4464. The owner has to
    // ask the bar for the full value.
    const WPARAM word = MAKEWPARAM(static_cast<UINT>(code), hasPosition ? static_cast<UINT>(mInfo.nTrackPos) : 0U);
    if (const CWnd* owner = GetOwner())
        owner->SendMessage(mbVertical ? WM_VSCROLL : WM_HSCROLL, word, m_hWnd);
}

// --- Painting -------------------------------------------------------------------------------------------------------

void C_Gui__SnapshotScrollbar::OnPaint()
{
    CPaintDC dc(this);
    // A snapshot shows the bar at rest, with no part lit or pressed and the thumb at nPos even
    // during a drag.
    if (t_SnapshotRendering)
        mSkin.Draw(dc, ClientRect(), mInfo, {});
    else
        mSkin.Draw(dc, ClientRect(), GetShownInfo(), mLook);
}

// --- The mouse ------------------------------------------------------------------------------------------------------

void C_Gui__SnapshotScrollbar::OnLButtonDown(UINT, CPoint point)
{
    constexpr UINT kUntilRepeated = 500; // milliseconds
    const int part = HitTest(point);
    if (part < 0)
        return;
    // With the capture, moves and the release reach the bar even when the mouse is outside it.
    SetCapture();
    mLook.pressed = part;
    mbOutside = false;
    Invalidate();
    if (part == SB_THUMBTRACK) {
        mDragStart = Along(point);
        // From now on the thumb is drawn at nTrackPos, so it has to start from nPos or the thumb
        // would jump.
        mDragStartPosition = mInfo.nTrackPos = mInfo.nPos;
        return;
    }
    // The timer runs before the owner hears of the press. If the owner's answer takes the capture
    // away, OnCaptureChanged finds the timer and stops it.
    SetTimer(kDelayTimer, kUntilRepeated);
    Report(part);
}

void C_Gui__SnapshotScrollbar::OnLButtonDblClk(UINT flags, CPoint point)
{
    // Windows sends the second of two quick clicks as a double click. Treating it as a press lets
    // fast clicks on an arrow or the track all count.
    if (HitTest(point) != SB_THUMBTRACK)
        OnLButtonDown(flags, point);
}

// The bar is no child of the window that it scrolls, which would not get the wheel's message otherwise.
BOOL C_Gui__SnapshotScrollbar::OnMouseWheel(UINT flags, SHORT delta, CPoint point)
{
    const CWnd* owner = GetOwner();
    if (!owner)
        return CWnd::OnMouseWheel(flags, delta, point);
    owner->SendMessage(WM_MOUSEWHEEL, MAKEWPARAM(flags, delta), MAKELPARAM(point.x, point.y));
    return TRUE;
}

void C_Gui__SnapshotScrollbar::OnTimer(UINT_PTR id)
{
    constexpr UINT kBetweenRepeats = 100;
    if (mLook.pressed < 0) // the press ended while the timer's message was waiting
        return;
    // The repeat timer starts before Repeat is called, since Repeat may stop it again. A held
    // arrow scrolls on after 500 milliseconds and then every 100.
    if (id == kDelayTimer) {
        KillTimer(kDelayTimer);
        SetTimer(kRepeatTimer, kBetweenRepeats);
    }
    // The timer keeps running while the mouse is outside, so scrolling resumes when it comes back
    // to the part.
    if (!mbOutside)
        Repeat();
}

// Scrolls on while a part is pressed, until the end is reached or the thumb has come to the mouse.
void C_Gui__SnapshotScrollbar::Repeat()
{
    CPoint cursor;
    GetCursorPos(&cursor);
    ScreenToClient(&cursor);
    // The last position still shows a full page: a range of 0 to 99 with a page of 10 ends at 90.
    // A page of 0 counts like 1.
    const int last = mInfo.nMax - std::max(static_cast<int>(mInfo.nPage) - 1, 0);
    const bool isDone =
        (mLook.pressed == SB_LINEUP && mInfo.nPos <= mInfo.nMin) ||
        (mLook.pressed == SB_LINEDOWN && mInfo.nPos >= last) ||
        ((mLook.pressed == SB_PAGEUP || mLook.pressed == SB_PAGEDOWN) && HitTest(cursor) != mLook.pressed);
    if (isDone)
        KillTimer(kRepeatTimer);
    else
        Report(mLook.pressed);
}

void C_Gui__SnapshotScrollbar::OnMouseMove(UINT, CPoint point)
{
    if (mLook.pressed == SB_THUMBTRACK) {
        DragTo(point);
        return;
    }
    const int part = HitTest(point);
    // During a press the lit part stays as it was; OnCaptureChanged looks it up afresh.
    if (mLook.pressed >= 0) {
        mbOutside = part != mLook.pressed;
        return;
    }
    if (!mLook.isMouseOver)
        AwaitMouseLeave(m_hWnd);
    // The exchange stands first so that the flag is set on every pass. Redrawing is needed when
    // the mouse enters or changes parts.
    if (!std::exchange(mLook.isMouseOver, true) || part != mLook.hovered)
        Invalidate();
    mLook.hovered = part;
}

void C_Gui__SnapshotScrollbar::OnMouseLeave()
{
    mLook.isMouseOver = false;
    mLook.hovered = -1;
    Invalidate();
}

void C_Gui__SnapshotScrollbar::DragTo(const POINT& point)
{
    const ScrollBarParts parts = GetParts();
    const int room = parts.lastArrowStart - parts.firstArrowEnd - (parts.thumbEnd - parts.thumbStart);
    const int64_t page = std::max<int64_t>(mInfo.nPage, 1);
    const int64_t positions = std::max<int64_t>(int64_t{mInfo.nMax} - mInfo.nMin + 1 - page, 0);
    // The distance is taken from the start of the drag, so rounding does not add up. With 90
    // positions and 180 pixels of room, 40 pixels move the bar by 20. The product is formed in 64
    // bits, as large ranges would overflow an int.
    const int64_t moved = room > 0 ? positions * (Along(point) - mDragStart) / room : 0;
    const auto position =
        static_cast<int>(std::clamp<int64_t>(mDragStartPosition + moved, mInfo.nMin, mInfo.nMin + positions));
    if (position == mInfo.nTrackPos)
        return;
    mInfo.nTrackPos = position;
    Invalidate();
    Report(SB_THUMBTRACK);
}

void C_Gui__SnapshotScrollbar::OnLButtonUp(UINT, CPoint)
{
    // Reported while the thumb still counts as pressed, so an owner that asks for nTrackPos gets
    // the place where it was dropped. Releasing the capture then ends the press.
    if (mLook.pressed == SB_THUMBTRACK)
        Report(SB_THUMBPOSITION);
    if (GetCapture() == this)
        ReleaseCapture();
}

// The press ends when the bar loses the mouse, for whatever reason.
void C_Gui__SnapshotScrollbar::OnCaptureChanged(CWnd*)
{
    KillTimer(kDelayTimer);
    KillTimer(kRepeatTimer);
    if (mLook.pressed < 0)
        return;
    const bool wasDragged = mLook.pressed == SB_THUMBTRACK;
    Invalidate();
    if (wasDragged)
        Report(SB_ENDSCROLL);
    // Cleared after the report for the same reason: until here GetInfo gives the dragged position.
    mLook.pressed = -1;
    // The mouse may have moved elsewhere during the press.
    CPoint cursor;
    GetCursorPos(&cursor);
    ScreenToClient(&cursor);
    mLook.hovered = HitTest(cursor);
    mLook.isMouseOver = mLook.hovered >= 0;
    if (mLook.isMouseOver)
        AwaitMouseLeave(m_hWnd);
}

} // namespace client
