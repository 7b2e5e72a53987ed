// What all bars along the edges of a frame have in common.
#include "platform/draw/scaled.h"
#include "platform/framework/frame.h"
#include "platform/framework/thread.h"
#include "platform/framework/toolbar.h"
#include "platform/system/system_values.h"

namespace platform {

namespace {

constexpr ScreenLength kGripper{8};

} // namespace

BOOL CControlBar::PreCreateWindow(CREATESTRUCT& create)
{
    // Callers pass the bar's own bits in the window style, where they would mean something else.
    if (!m_dwStyle) {
        m_dwStyle = static_cast<DWORD>(create.style) & CBRS_ALL;
        create.style &= static_cast<LONG>(~CBRS_ALL);
    }
    return CWnd::PreCreateWindow(create);
}

int CControlBar::OnCreate(CREATESTRUCT* create)
{
    UpdateWhenIdle(m_hWnd);
    return CWnd::OnCreate(create);
}

void CControlBar::OnDestroy()
{
    StopUpdatingWhenIdle(m_hWnd);
    CWnd::OnDestroy();
}

BOOL CControlBar::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message != WM_IDLEUPDATECMDUI)
        return CWnd::OnWndMsg(message, wParam, lParam, result);
    CWnd* target = GetOwner();
    if (target && IsWindowVisible())
        OnUpdateCmdUI(target, wParam != 0);
    *result = 0;
    return TRUE;
}

CSize CControlBar::CalcFixedLayout(BOOL, BOOL)
{
    return WindowRect().Size();
}

void CControlBar::CalcInsideRect(CRect& rect) const
{
    const auto line = [this](DWORD side) { return m_dwStyle & side ? 1 : 0; };
    rect.DeflateRect(line(CBRS_BORDER_LEFT) + mBorders.left, line(CBRS_BORDER_TOP) + mBorders.top,
                     line(CBRS_BORDER_RIGHT) + mBorders.right, line(CBRS_BORDER_BOTTOM) + mBorders.bottom);
    if (!(m_dwStyle & CBRS_GRIPPER))
        return;
    if (m_dwStyle & (CBRS_ALIGN_LEFT | CBRS_ALIGN_RIGHT))
        rect.top += kGripper;
    else
        rect.left += kGripper;
}

void CControlBar::OnNcCalcSize(BOOL, NCCALCSIZE_PARAMS* sizes)
{
    CRect inside(sizes->rgrc[0]);
    CalcInsideRect(inside);
    sizes->rgrc[0] = inside;
}

void CControlBar::DrawBorders(CDC* dc, const CRect& rect)
{
    const COLORREF colour = GetSysColor(m_dwStyle & CBRS_BORDER_3D ? COLOR_BTNSHADOW : COLOR_WINDOWFRAME);
    const struct
    {
        DWORD side;
        CRect line;
    } lines[] = {{CBRS_BORDER_LEFT, {rect.left, rect.top, rect.left + 1, rect.bottom}},
                 {CBRS_BORDER_TOP, {rect.left, rect.top, rect.right, rect.top + 1}},
                 {CBRS_BORDER_RIGHT, {rect.right - 1, rect.top, rect.right, rect.bottom}},
                 {CBRS_BORDER_BOTTOM, {rect.left, rect.bottom - 1, rect.right, rect.bottom}}};
    for (const auto& [side, line] : lines)
        if (m_dwStyle & side)
            dc->FillSolidRect(line, colour);
}

void CControlBar::DrawGripper(CDC* dc, const CRect& rect)
{
    if (!(m_dwStyle & CBRS_GRIPPER))
        return;
    const bool upright = !(m_dwStyle & (CBRS_ALIGN_LEFT | CBRS_ALIGN_RIGHT));
    constexpr ScreenLength kStart{3}, kEnd{6}, kBeside{2};
    const CRect handle = upright
                             ? CRect(rect.left + kStart, rect.top + kBeside, rect.left + kEnd, rect.bottom - kBeside)
                             : CRect(rect.left + kBeside, rect.top + kStart, rect.right - kBeside, rect.top + kEnd);
    dc->Draw3dRect(handle, GetSysColor(COLOR_BTNHIGHLIGHT), GetSysColor(COLOR_BTNSHADOW));
}

void CControlBar::OnNcPaint()
{
    CWindowDC dc(this);
    CRect client = ClientRect();
    ClientToScreen(client);
    CRect window = WindowRect();
    client.OffsetRect(-window.left, -window.top);
    window.MoveToXY(0, 0);
    dc.ExcludeClipRect(client);
    dc.FillRect(window, GetSysColorBrush(COLOR_BTNFACE));
    DrawBorders(&dc, window);
    DrawGripper(&dc, window);
}

} // namespace platform
