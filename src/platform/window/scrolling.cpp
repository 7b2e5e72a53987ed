/*
 * Keeps the state of a window's two scroll bars, computes where their parts lie, draws them and
 * follows the mouse while one is held. Changes pass through ChangeBar, which keeps the position in
 * its range, and a new range or page can show or hide the bar. Drawing, hit tests and dragging all
 * take their geometry from MeasureScrollBar, so the thumb is grabbed where it is painted. Tracking
 * only reports codes and positions; it never sets the position itself. State in the window is
 * touched under TreeLock, while messages and SetWindowPos come outside of it.
 */
#include "platform/window/scrolling.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/scaled.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/look.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"
#include "platform/window/tree.h"

#include <algorithm>

namespace platform {

namespace {

constexpr UINT kRepeatTimer = 0x7FF1;

// Both bars are created at the first request, even a reading one, with 100 as their maximum. The
// result points into the window, so the caller holds TreeLock for as long as it uses it. SB_CTL
// and SB_BOTH give null.
SCROLLINFO* BarOf(Window* window, int bar)
{
    if (bar != SB_HORZ && bar != SB_VERT)
        return nullptr;
    if (!window->bars) {
        window->bars = std::make_unique<SCROLLINFO[]>(2);
        window->bars[SB_HORZ].nMax = window->bars[SB_VERT].nMax = 100;
    }
    return &window->bars[bar];
}

// Counts in 64 bits, because the full range of int has 2^32 positions. Both ends belong to the
// range: 0 to 100 are 101 positions.
int64_t Positions(const SCROLLINFO& info)
{
    return std::max<int64_t>(int64_t{info.nMax} - info.nMin + 1, 0);
}

} // namespace

// The order matters: the page is limited by the new range, and the position by both.
void ChangeBar(SCROLLINFO& bar, const SCROLLINFO& changes)
{
    if (changes.fMask & SIF_RANGE) {
        bar.nMin = changes.nMin;
        bar.nMax = std::max(changes.nMax, changes.nMin);
    }
    if (changes.fMask & SIF_PAGE)
        bar.nPage = static_cast<UINT>(std::min<int64_t>(changes.nPage, Positions(bar)));
    if (changes.fMask & SIF_POS)
        bar.nPos = changes.nPos;
    // The last position is the one at which the page ends at nMax: 0 to 100 with a page of 10
    // gives 91. A page of 0 counts like 1. This runs for every change, so a smaller range also
    // pulls back a position that was not set.
    const int64_t last = bar.nMax - std::max<int64_t>(int64_t{bar.nPage} - 1, 0);
    // A range that shrinks without a new page can leave the page larger than itself. The inner max
    // then keeps the limits of the clamp in order.
    bar.nPos = static_cast<int>(std::clamp<int64_t>(bar.nPos, bar.nMin, std::max<int64_t>(last, bar.nMin)));
}

// Fills only the fields that info.fMask asks for; the others keep the caller's values.
void ReadBar(const SCROLLINFO& bar, SCROLLINFO& info)
{
    if (info.fMask & SIF_RANGE) {
        info.nMin = bar.nMin;
        info.nMax = bar.nMax;
    }
    if (info.fMask & SIF_PAGE)
        info.nPage = bar.nPage;
    if (info.fMask & SIF_POS)
        info.nPos = bar.nPos;
    if (info.fMask & SIF_TRACKPOS)
        info.nTrackPos = bar.nTrackPos;
}

// A page that holds all positions leaves nothing to scroll: 0 to 100 scrolls with a page of 100,
// but not with 101.
bool CanScroll(const SCROLLINFO& bar)
{
    return bar.nMax > bar.nMin && bar.nPage < Positions(bar);
}

// Returns the position after limiting, which may differ from the requested one, or 0 if there is
// no such window or bar.
int SetScrollInfo(HWND handle, int which, const SCROLLINFO* info, BOOL redraw)
{
    if (which == SB_CTL)
        return static_cast<int>(SendMessage(handle, SBM_SETSCROLLINFO, redraw != 0, reinterpret_cast<LPARAM>(info)));
    SCROLLINFO state;
    DWORD style = 0;
    const DWORD flag = which == SB_VERT ? WS_VSCROLL : WS_HSCROLL;
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        SCROLLINFO* bar = window && info ? BarOf(window, which) : nullptr;
        if (!bar)
            return 0;
        ChangeBar(*bar, *info);
        // Copied, because the bar may only be read under the lock and the rest runs after it.
        state = *bar;
        style = window->style;
        if (redraw && style & flag)
            MarkFrame(window);
    }
    // Only a new range or page shows or hides the bar; setting just the position leaves it as it
    // is. With SIF_DISABLENOSCROLL a bar that cannot scroll stays visible.
    const bool show = CanScroll(state) || info->fMask & SIF_DISABLENOSCROLL;
    if (info->fMask & (SIF_RANGE | SIF_PAGE) && show != ((style & flag) != 0))
        ShowScrollBar(handle, which, show);
    return state.nPos;
}

BOOL GetScrollInfo(HWND handle, int which, SCROLLINFO* info)
{
    if (which == SB_CTL)
        return SendMessage(handle, SBM_GETSCROLLINFO, 0, reinterpret_cast<LPARAM>(info)) != 0;
    const TreeLock lock;
    Window* window = FindWindowObject(handle);
    const SCROLLINFO* bar = window && info ? BarOf(window, which) : nullptr;
    if (!bar)
        return FALSE;
    ReadBar(*bar, *info);
    return TRUE;
}

// A failure is not reported: the result then has the values with which a SCROLLINFO begins.
SCROLLINFO GetScrollInfo(HWND window, int bar)
{
    SCROLLINFO info;
    info.fMask = SIF_ALL;
    GetScrollInfo(window, bar, &info);
    return info;
}

// The former position must be read before the change, since SetScrollInfo returns the new one.
int SetScrollPos(HWND window, int bar, int position, BOOL redraw)
{
    const int former = GetScrollPos(window, bar);
    SCROLLINFO info;
    info.fMask = SIF_POS;
    info.nPos = position;
    SetScrollInfo(window, bar, &info, redraw);
    return former;
}

int GetScrollPos(HWND window, int bar)
{
    return GetScrollInfo(window, bar).nPos;
}

BOOL GetScrollRange(HWND window, int bar, int* minimum, int* maximum)
{
    SCROLLINFO info;
    info.fMask = SIF_RANGE;
    const BOOL known = GetScrollInfo(window, bar, &info);
    if (minimum)
        *minimum = info.nMin;
    if (maximum)
        *maximum = info.nMax;
    return known;
}

BOOL ShowScrollBar(HWND handle, int bar, BOOL show)
{
    // The comma drops the result of ShowWindow, which tells the former visibility and not success.
    if (bar == SB_CTL)
        return ShowWindow(handle, show ? SW_SHOWNA : SW_HIDE), TRUE;
    // SB_BOTH differs from both constants and so selects both styles.
    const DWORD flags = (bar != SB_HORZ ? WS_VSCROLL : 0) | (bar != SB_VERT ? WS_HSCROLL : 0);
    {
        const TreeLock lock;
        Window* window = FindWindowObject(handle);
        if (!window)
            return FALSE;
        const DWORD style = show ? window->style | flags : window->style & ~flags;
        if (style == window->style)
            return TRUE;
        window->style = style;
    }
    // A bar takes its room from the client area, so the frame must be computed anew. This calls
    // the window's procedure and therefore waits until the lock is released.
    SetWindowPos(handle, 0, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
    return TRUE;
}

// --- The parts of a bar ---------------------------------------------------------------------------------------------

ScrollBarParts MeasureScrollBar(int length, int arrow, const SCROLLINFO& info, int shortestThumb)
{
    shortestThumb = Scaled(shortestThumb);
    ScrollBarParts parts;
    // In a bar too short for two full arrows, each gets half: 20 long with arrows of 17 gives 10
    // and 10.
    arrow = std::min(arrow, length / 2);
    parts.firstArrowEnd = arrow;
    parts.lastArrowStart = length - arrow;
    const int track = parts.lastArrowStart - parts.firstArrowEnd;
    const int64_t range = Positions(info);
    // The number of steps from the first to the last position. If there are none, or the track is
    // shorter than the shortest thumb, the bar has no thumb.
    const int64_t steps = range - std::max<int64_t>(info.nPage, 1);
    if (track < shortestThumb || steps <= 0)
        return parts;
    const int64_t wanted = info.nPage ? int64_t{track} * info.nPage / range : shortestThumb;
    const int thumb = static_cast<int>(std::clamp<int64_t>(wanted, shortestThumb, track));
    const int64_t offset = std::clamp<int64_t>(int64_t{info.nPos} - info.nMin, 0, steps);
    // The thumb's free way is divided in proportion to the steps. Length 200, arrow 17, range 0 to
    // 99, page 10 and position 45 give a track of 166, a thumb of 16 (if the shortest is not
    // longer) and 90 steps, so the thumb starts at 17 + 150 * 45 / 90 = 92.
    parts.thumbStart = parts.firstArrowEnd + static_cast<int>((track - thumb) * offset / steps);
    parts.thumbEnd = parts.thumbStart + thumb;
    parts.hasThumb = true;
    return parts;
}

// The inverse of MeasureScrollBar, for a thumb that is dragged. Without a thumb or room to move
// it, the position stays.
int ScrollPositionAt(int length, int arrow, const SCROLLINFO& info, int thumbStart)
{
    const ScrollBarParts parts = MeasureScrollBar(length, arrow, info);
    const int room = parts.lastArrowStart - parts.firstArrowEnd - (parts.thumbEnd - parts.thumbStart);
    const int64_t steps = Positions(info) - std::max<int64_t>(info.nPage, 1);
    if (!parts.hasThumb || room <= 0)
        return info.nPos;
    const int64_t offset = std::clamp(thumbStart - parts.firstArrowEnd, 0, room);
    // Half of the room is added to round to the nearest position. With the numbers above, a start
    // of 92 gives (75 * 90 + 75) / 150 = 45, and the end of the way gives exactly the last
    // position, 90.
    return info.nMin + static_cast<int>((offset * steps + room / 2) / room);
}

// Each part includes its start but not its end. The arrows answer even when there is no thumb; the
// track then gives -1.
int ScrollBarPartAt(int length, int arrow, const SCROLLINFO& info, int position, int shortestThumb)
{
    const ScrollBarParts parts = MeasureScrollBar(length, arrow, info, shortestThumb);
    if (position < parts.firstArrowEnd)
        return SB_LINEUP;
    if (position >= parts.lastArrowStart)
        return SB_LINEDOWN;
    if (!parts.hasThumb)
        return -1;
    if (position < parts.thumbStart)
        return SB_PAGEUP;
    return position < parts.thumbEnd ? SB_THUMBTRACK : SB_PAGEDOWN;
}

void DrawScrollBar(HDC dc, const RECT& rect, bool vertical, const SCROLLINFO& info, bool enabled, int pressedPart)
{
    const int length = vertical ? rect.bottom - rect.top : rect.right - rect.left;
    const int arrow = vertical ? rect.right - rect.left : rect.bottom - rect.top;
    const ScrollBarParts parts = MeasureScrollBar(length, arrow, info);
    const auto piece = [&](int from, int to) {
        return vertical ? RECT{rect.left, rect.top + from, rect.right, rect.top + to}
                        : RECT{rect.left + from, rect.top, rect.left + to, rect.bottom};
    };
    const UINT state = DFCS_FLAT | (enabled && parts.hasThumb ? 0 : DFCS_INACTIVE);
    look::FillColour(dc, rect, look::kTrack);
    RECT first = piece(0, parts.firstArrowEnd);
    RECT last = piece(parts.lastArrowStart, length);
    DrawFrameControl(dc, &first, DFC_SCROLL,
                     (vertical ? DFCS_SCROLLUP : DFCS_SCROLLLEFT) | state |
                         (pressedPart == SB_LINEUP ? DFCS_PUSHED : 0));
    DrawFrameControl(dc, &last, DFC_SCROLL,
                     (vertical ? DFCS_SCROLLDOWN : DFCS_SCROLLRIGHT) | state |
                         (pressedPart == SB_LINEDOWN ? DFCS_PUSHED : 0));
    if (!parts.hasThumb || !enabled)
        return;
    RECT thumb = piece(parts.thumbStart, parts.thumbEnd);
    // The inset grows with the bar's width: a bar 17 wide leaves 3 on each side of the thumb.
    const int beside = arrow * 3 / 17;
    InflateRect(&thumb, vertical ? -beside : -1, vertical ? -1 : -beside);
    // pressedPart can also be kBarIsHot, which is no part but only changes the thumb's colour.
    const COLORREF face = pressedPart == SB_THUMBTRACK ? look::kHeldThumb
                          : pressedPart == kBarIsHot   ? look::kHotThumb
                                                       : look::kThumb;
    look::DrawButton(dc, thumb, {face, face}, look::kTrack);
}

// Runs its own message loop until the button is released, the capture goes elsewhere or WM_QUIT
// comes. Other messages are dispatched meanwhile, so the window goes on painting.
void TrackScrollBar(HWND window, const RECT& screenRect, bool vertical, POINT screenPoint, int bar,
                    const std::function<void(int code, int position)>& report)
{
    const int length = vertical ? screenRect.bottom - screenRect.top : screenRect.right - screenRect.left;
    const int arrow = vertical ? screenRect.right - screenRect.left : screenRect.bottom - screenRect.top;
    const auto along = [&](POINT point) { return vertical ? point.y - screenRect.top : point.x - screenRect.left; };
    const int start = along(screenPoint);
    SCROLLINFO info = GetScrollInfo(window, bar);
    const int part = ScrollBarPartAt(length, arrow, info, start);
    if (part < 0)
        return;
    // The distance from the thumb's start to the mouse, kept while dragging so that the thumb does
    // not jump to the pointer.
    const int grip = start - MeasureScrollBar(length, arrow, info).thumbStart;
    const int formerPosition = info.nPos;
    int tracked = formerPosition;

    // A handler of the report may run a message loop of its own, which then gets the release of the button.
    const auto isHeld = [wasHeld = GetKeyState(VK_LBUTTON) < 0] { return !wasHeld || GetKeyState(VK_LBUTTON) < 0; };
    SetCapture(window);
    if (part != SB_THUMBTRACK) {
        report(part, formerPosition);
        // The first repetition comes after 400 ms, the later ones after 50.
        SetTimer(window, kRepeatTimer, 400, nullptr);
    }
    MSG message;
    while (GetCapture() == window && isHeld() && GetInnerMessage(&message)) {
        if (message.message == WM_LBUTTONUP)
            break;
        if (message.message == WM_TIMER && message.hwnd == window && message.wParam == kRepeatTimer) {
            POINT now;
            GetCursorPos(&now);
            // Read again, because the report may have scrolled. Paging thus pauses once the thumb
            // has arrived under the mouse.
            info = GetScrollInfo(window, bar);
            if (PtInRect(&screenRect, now) && ScrollBarPartAt(length, arrow, info, along(now)) == part)
                report(part, info.nPos);
            // Set only after the report, so a slow handler does not find the next tick already
            // due.
            SetTimer(window, kRepeatTimer, 50, nullptr);
        } else if (message.message == WM_MOUSEMOVE) {
            if (part != SB_THUMBTRACK)
                continue;
            // When the mouse is far away from the bar, the thumb returns to its former position.
            RECT near = screenRect;
            constexpr ScreenLength kAcross{150}, kAlong{40};
            InflateRect(&near, vertical ? kAcross : kAlong, vertical ? kAlong : kAcross);
            const int position = PtInRect(&near, message.pt)
                                     ? ScrollPositionAt(length, arrow, info, along(message.pt) - grip)
                                     : formerPosition;
            // Several pixels can mean the same position, which is reported once.
            if (position != tracked) {
                tracked = position;
                report(SB_THUMBTRACK, position);
            }
        } else {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    }
    KillTimer(window, kRepeatTimer);
    ReleaseCapture();
    // The drag ends with the position reported last, which is the former one if the mouse was too
    // far away.
    if (part == SB_THUMBTRACK)
        report(SB_THUMBPOSITION, tracked);
    report(SB_ENDSCROLL, GetScrollInfo(window, bar).nPos);
}

} // namespace platform
