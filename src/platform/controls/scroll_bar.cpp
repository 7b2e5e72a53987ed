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
    if (info.fMask & SIF_RANGE) {
        mInfo.nMin = info.nMin;
        mInfo.nMax = std::max(info.nMax, info.nMin);
    }
    const int64_t range = int64_t{mInfo.nMax} - mInfo.nMin + 1;
    if (info.fMask & SIF_PAGE)
        mInfo.nPage = static_cast<UINT>(std::min<int64_t>(info.nPage, range));
    if (info.fMask & SIF_POS)
        mInfo.nPos = info.nPos;
    const int64_t last = mInfo.nMax - std::max<int64_t>(int64_t{mInfo.nPage} - 1, 0);
    mInfo.nPos = static_cast<int>(std::clamp<int64_t>(mInfo.nPos, mInfo.nMin, std::max<int64_t>(last, mInfo.nMin)));
    if (info.fMask & (SIF_RANGE | SIF_PAGE))
        mbArrows = mInfo.nMax > mInfo.nMin && mInfo.nPage < range;
    const bool same = former.nMin == mInfo.nMin && former.nMax == mInfo.nMax && former.nPage == mInfo.nPage &&
                      former.nPos == mInfo.nPos;
    if (redraw && !same)
        Invalidate();
    return mInfo.nPos;
}

void ScrollBarControl::GetInfo(SCROLLINFO& info) const
{
    if (info.fMask & SIF_RANGE) {
        info.nMin = mInfo.nMin;
        info.nMax = mInfo.nMax;
    }
    if (info.fMask & SIF_PAGE)
        info.nPage = mInfo.nPage;
    if (info.fMask & SIF_POS)
        info.nPos = mInfo.nPos;
    if (info.fMask & SIF_TRACKPOS)
        info.nTrackPos = mPressed == SB_THUMBTRACK ? mInfo.nTrackPos : mInfo.nPos;
}

void ScrollBarControl::Track(POINT point)
{
    if (!mbArrows)
        return;
    const RECT client = ClientRect();
    const bool vertical = IsVertical();
    const int length = vertical ? client.bottom : client.right;
    mInfo.nTrackPos = mInfo.nPos;
    mPressed = ScrollBarPartAt(length, vertical ? client.right : client.bottom, mInfo, vertical ? point.y : point.x);
    Invalidate();
    RECT place;
    GetWindowRect(mWindow, &place);
    ClientToScreen(mWindow, &point);
    TrackScrollBar(
        mWindow, place, vertical, point,
        [](HWND window, int) {
            SCROLLINFO info;
            info.fMask = SIF_ALL;
            GetScrollInfo(window, SB_CTL, &info);
            return info;
        },
        SB_CTL,
        [](HWND window, int, int code, int position) {
            if (auto* bar = static_cast<ScrollBarControl*>(Of(window)))
                bar->Report(code, position);
        });
    mPressed = -1;
    Invalidate();
}

void ScrollBarControl::Report(int code, int position)
{
    if (code == SB_THUMBTRACK) {
        mInfo.nTrackPos = position;
        Invalidate();
    }
    const WPARAM word =
        MAKEWPARAM(static_cast<unsigned>(code),
                   code == SB_THUMBTRACK || code == SB_THUMBPOSITION ? static_cast<unsigned>(position) : 0u);
    SendMessage(GetParent(mWindow), IsVertical() ? WM_VSCROLL : WM_HSCROLL, word, mWindow);
}

void ScrollBarControl::Draw(HDC dc, const RECT& client)
{
    SCROLLINFO shown = mInfo;
    if (mPressed == SB_THUMBTRACK)
        shown.nPos = mInfo.nTrackPos;
    DrawScrollBar(dc, client, IsVertical(), shown, mbArrows && IsEnabled(), mPressed);
    if (HasFocus() && mPressed < 0) {
        RECT focus = client;
        InflateRect(&focus, -1, -1);
        DrawFocusRect(dc, &focus);
    }
}

} // namespace platform
