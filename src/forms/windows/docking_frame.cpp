/*
 * Keeps the small frame of a floating form inside the work area and turns the user's moves into
 * OnNewPlace calls, by comparing the frame's rectangle with the one noted before.
 */
#include "forms/windows/docking_frame.h"

#include "gui/monitors.h"

namespace client {

const CWnd& C_DockingFrameWnd::GetFrameOrSelf() const
{
    return GetMiniFrame() ? static_cast<const CWnd&>(*GetMiniFrame()) : *this;
}

void C_DockingFrameWnd::KeepOnScreen()
{
    if (!GetMiniFrame())
        return;
    const CRect rect = GetMiniFrame()->WindowRect();
    CRect place = rect;
    ClampRectToWorkArea(place, rect.CenterPoint());
    GetMiniFrame()->SetWindowPos(0, place.left, place.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void C_DockingFrameWnd::RememberPlace()
{
    mKnownPlace = GetMiniFrame() ? GetMiniFrame()->WindowRect() : CRect();
}

void C_DockingFrameWnd::OnUserPlaced()
{
    // Copied first because RememberPlace overwrites it. RememberPlace notes an empty rectangle
    // while docked, so the first floating place counts as new, whereas a drag that ends where it
    // began reports nothing.
    const CRect former = mKnownPlace;
    RememberPlace();
    if (!GetMiniFrame())
        OnNewPlace(false);
    else if (mKnownPlace != former)
        OnNewPlace(true);
}

int C_DockingFrameWnd::OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message)
{
    const HWND focus = platform::GetFocus();
    if (focus != m_hWnd && !platform::IsChild(m_hWnd, focus))
        OnFrameActivated(true);
    return m_hWnd ? CSizingControlBar::OnMouseActivate(topLevel, hitTest, message) : MA_NOACTIVATE;
}

} // namespace client
