#include "platform/framework/drag_outline.h"

#include "platform/draw/scaled.h"
#include "platform/system/system_values.h"

namespace platform {

void DragOutline::ShowAt(const CRect& rect)
{
    constexpr ScreenLength kWidth{3};
    if (rect.IsRectEmpty()) {
        ShowWindow(SW_HIDE);
        return;
    }
    if (!m_hWnd)
        CreateEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, nullptr, nullptr, WS_POPUP, rect, nullptr, 0);
    const HRGN ring = CreateRectRgn(0, 0, rect.Width(), rect.Height());
    CRgn inside;
    inside.CreateRectRgn(kWidth, kWidth, rect.Width() - kWidth, rect.Height() - kWidth);
    CombineRgn(ring, ring, inside, RGN_DIFF);
    SetWindowRgn(m_hWnd, ring, FALSE);
    SetWindowPos(HWND_TOPMOST, rect.left, rect.top, rect.Width(), rect.Height(), SWP_NOACTIVATE | SWP_SHOWWINDOW);
    Invalidate();
}

BOOL DragOutline::OnEraseBkgnd(CDC* dc)
{
    dc->FillRect(ClientRect(), GetSysColorBrush(COLOR_HIGHLIGHT));
    return TRUE;
}

} // namespace platform
