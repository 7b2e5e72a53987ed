// The scroll bars in a window's frame, and scrolling the contents of a window.
#pragma once

#include "platform/window/messages.h"

#include <functional>

namespace platform {

struct SCROLLINFO
{
    UINT cbSize = sizeof(SCROLLINFO);
    UINT fMask = 0;
    int nMin = 0;
    int nMax = 0;
    UINT nPage = 0;
    int nPos = 0;
    int nTrackPos = 0;
};
inline constexpr UINT SIF_RANGE = 1;
inline constexpr UINT SIF_PAGE = 2;
inline constexpr UINT SIF_POS = 4;
inline constexpr UINT SIF_DISABLENOSCROLL = 8;
inline constexpr UINT SIF_TRACKPOS = 16;
inline constexpr UINT SIF_ALL = 23;
inline constexpr int SB_HORZ = 0;
inline constexpr int SB_VERT = 1;
inline constexpr int SB_CTL = 2;
inline constexpr int SB_LINEUP = 0;
inline constexpr int SB_LINELEFT = 0;
inline constexpr int SB_LINEDOWN = 1;
inline constexpr int SB_LINERIGHT = 1;
inline constexpr int SB_PAGEUP = 2;
inline constexpr int SB_PAGELEFT = 2;
inline constexpr int SB_PAGEDOWN = 3;
inline constexpr int SB_PAGERIGHT = 3;
inline constexpr int SB_THUMBPOSITION = 4;
inline constexpr int SB_THUMBTRACK = 5;
inline constexpr int SB_TOP = 6;
inline constexpr int SB_BOTTOM = 7;
inline constexpr int SB_ENDSCROLL = 8;

// With SB_CTL, the window is a scroll bar control. The position is limited to minimum ... maximum - page + 1. The bars
// of a window are hidden when there is nothing to scroll, unless SIF_DISABLENOSCROLL is set. Returns the position.
int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw);
BOOL GetScrollInfo(HWND window, int bar, SCROLLINFO* info);
SCROLLINFO GetScrollInfo(HWND window, int bar); // all fields
int SetScrollPos(HWND window, int bar, int position, BOOL redraw);
int GetScrollPos(HWND window, int bar);
BOOL GetScrollRange(HWND window, int bar, int* minimum, int* maximum);
BOOL ShowScrollBar(HWND window, int bar, BOOL show);

// Without rectangles, this moves the pixels and the children. It only marks the uncovered stripe and the areas that
// were covered by other windows.
BOOL ScrollWindow(HWND window, int dx, int dy, const RECT* rect, const RECT* clip);
inline constexpr UINT SW_SCROLLCHILDREN = 1;
inline constexpr UINT SW_INVALIDATE = 2;
inline constexpr UINT SW_ERASE = 4;
int ScrollWindowEx(HWND window, int dx, int dy, const RECT* rect, const RECT* clip, HRGN update, RECT* updateRect,
                   UINT flags);

// --- For all kinds of scroll bars -----------------------------------------------------------------------------------

inline constexpr UINT SBM_SETSCROLLINFO = 0xE9; // for scroll bar controls: redraw, SCROLLINFO*; returns the position
inline constexpr UINT SBM_GETSCROLLINFO = 0xEA; // SCROLLINFO* in lParam
// Both copy the fields that the `fMask` of their second argument names. ChangeBar also limits page and position.
void ChangeBar(SCROLLINFO& bar, const SCROLLINFO& changes);
void ReadBar(const SCROLLINFO& bar, SCROLLINFO& info);
bool CanScroll(const SCROLLINFO& bar); // there is more than one page

// The positions of the bar's parts along its length.
struct ScrollBarParts
{
    int firstArrowEnd = 0;
    int thumbStart = 0;
    int thumbEnd = 0;
    int lastArrowStart = 0;
    bool hasThumb = false;
};
inline constexpr int kShortestThumb = 17;
ScrollBarParts MeasureScrollBar(int length, int arrow, const SCROLLINFO& info, int shortestThumb = kShortestThumb);
// Returns the scroll position when the thumb begins at `thumbStart`.
int ScrollPositionAt(int length, int arrow, const SCROLLINFO& info, int thumbStart);
inline constexpr int kBarIsHot = -2; // used in place of the pressed part when the mouse is only over the bar
void DrawScrollBar(HDC dc, const RECT& rect, bool vertical, const SCROLLINFO& info, bool enabled, int pressedPart);
// Returns the part at a position: SB_LINEUP, SB_PAGEUP, SB_THUMBTRACK, SB_PAGEDOWN or SB_LINEDOWN.
int ScrollBarPartAt(int length, int arrow, const SCROLLINFO& info, int position, int shortestThumb = kShortestThumb);
// Runs a message loop from the press of the button to its release, and reports each step with its code and position.
void TrackScrollBar(HWND window, const RECT& screenRect, bool vertical, POINT screenPoint, int bar,
                    const std::function<void(int code, int position)>& report);

} // namespace platform
