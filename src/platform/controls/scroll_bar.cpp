/*
 * Runs a scroll bar that is a window of its own. Range, page and position are kept in mInfo, and
 * mouse and keys are turned into WM_HSCROLL or WM_VSCROLL for the parent. Input leaves mInfo.nPos
 * alone: the bar moves for good only when the program answers with SBM_SETSCROLLINFO. During a
 * drag of the thumb, nTrackPos and mPressed carry the temporary state that Draw and GetInfo
 * consult.
 */
#include "platform/controls/scroll_bar.h"

#include "platform/controls/scroll_bar_control.h"

#include <algorithm>

namespace platform {

LRESULT ScrollBarControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case SBM_SETSCROLLINFO:
        return lParam ? SetInfo(*reinterpret_cast<const SCROLLINFO*>(lParam), wParam != 0) : mInfo.nPos;
    case SBM_GETSCROLLINFO:
        if (!lParam)
            return FALSE;
        GetInfo(*reinterpret_cast<SCROLLINFO*>(lParam));
        return TRUE;

    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (Style() & WS_TABSTOP)
            SetFocus(mWindow);
        if (!IsGone())
            Track({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
        return 0;
    case WM_KEYDOWN: {
        static constexpr struct
        {
            int key;
            int code;
        } kKeys[] = {{VK_LEFT, SB_LINEUP},  {VK_UP, SB_LINEUP},     {VK_RIGHT, SB_LINEDOWN}, {VK_DOWN, SB_LINEDOWN},
                     {VK_PRIOR, SB_PAGEUP}, {VK_NEXT, SB_PAGEDOWN}, {VK_HOME, SB_TOP},       {VK_END, SB_BOTTOM}};
        for (const auto& entry : kKeys)
            if (entry.key == static_cast<int>(wParam)) {
                // A key press is a complete gesture, so SB_ENDSCROLL follows at once. Report puts
                // 0 in place of the position for these codes.
                Report(entry.code, mInfo.nPos);
                Report(SB_ENDSCROLL, mInfo.nPos);
                return 0;
            }
        break;
    }
    case WM_SETFOCUS:
    case WM_KILLFOCUS: Invalidate(); return 0;
    case WM_GETDLGCODE: return DLGC_WANTARROWS;
    default: break;
    }
    return Control::OnMessage(message, wParam, lParam);
}

int ScrollBarControl::SetInfo(const SCROLLINFO& info, bool redraw)
{
    const SCROLLINFO former = mInfo;
    ChangeBar(mInfo, info);
    const bool same = former.nMin == mInfo.nMin && former.nMax == mInfo.nMax && former.nPage == mInfo.nPage &&
                      former.nPos == mInfo.nPos;
    if (redraw && !same)
        Invalidate();
    return mInfo.nPos;
}

void ScrollBarControl::GetInfo(SCROLLINFO& info) const
{
    ReadBar(mInfo, info);
    // Outside of a drag nTrackPos may still hold the value of the last one, so the real position
    // is given instead.
    if (info.fMask & SIF_TRACKPOS && mPressed != SB_THUMBTRACK)
        info.nTrackPos = mInfo.nPos;
}

void ScrollBarControl::Track(POINT point)
{
    if (!CanScroll(mInfo))
        return;
    const RECT client = ClientRect();
    const bool vertical = IsVertical();
    const int length = vertical ? client.bottom : client.right;
    // Must come before mPressed is set: Draw shows nTrackPos while the thumb is pressed, and the
    // thumb would jump to where an earlier drag ended.
    mInfo.nTrackPos = mInfo.nPos;
    mPressed = ScrollBarPartAt(length, vertical ? client.right : client.bottom, mInfo, vertical ? point.y : point.x);
    Invalidate();
    RECT place;
    GetWindowRect(mWindow, &place);
    // Only now, because the part was looked up in client coordinates, while the tracking works
    // with the screen coordinates of `place`.
    ClientToScreen(mWindow, &point);
    TrackScrollBar(mWindow, place, vertical, point, SB_CTL, [this](int code, int position) { Report(code, position); });
    mPressed = -1;
    Invalidate();
}

void ScrollBarControl::Report(int code, int position)
{
    if (code == SB_THUMBTRACK) {
        mInfo.nTrackPos = position;
        Invalidate();
    }
    // The position has only the upper 16 bits: 70000 arrives as 4464. The full value stays in
    // nTrackPos during a drag.
    const WPARAM word = MAKEWPARAM(code, code == SB_THUMBTRACK || code == SB_THUMBPOSITION ? position : 0);
    SendMessage(GetParent(mWindow), IsVertical() ? WM_VSCROLL : WM_HSCROLL, word, mWindow);
}

void ScrollBarControl::Draw(HDC dc, const RECT& client)
{
    SCROLLINFO shown = mInfo;
    if (mPressed == SB_THUMBTRACK)
        shown.nPos = mInfo.nTrackPos;
    DrawScrollBar(dc, client, IsVertical(), shown, CanScroll(mInfo) && IsEnabled(), mPressed);
    if (HasFocus() && mPressed < 0) {
        RECT focus = client;
        InflateRect(&focus, -1, -1);
        DrawFocusRect(dc, &focus);
    }
}

} // namespace platform
