// Contexts of windows, and the drawing helpers that are more than one call.
#include "platform/framework/gdi_objects.h"

#include "platform/framework/handling.h"
#include "platform/framework/wnd.h"

namespace platform {

// Fills and frames rectangles without creating a brush, and ties the contexts of windows to the
// lifetime of objects. Each constructor gets its handle from the system; the destructor gives it
// back with the matching call and detaches it, so that the base class finds nothing to delete.
void CDC::FillSolidRect(const RECT* rect, COLORREF colour)
{
    const COLORREF former = SetBkColor(colour);
    platform::ExtTextOut(m_hDC, 0, 0, ETO_OPAQUE, rect, nullptr, 0, nullptr);
    SetBkColor(former);
}

void CDC::Draw3dRect(const RECT* rect, COLORREF topLeft, COLORREF bottomRight)
{
    const auto& [l, t, r, b] = *rect;
    // The two other corners belong to the second colour: for (0, 0, 10, 10) the top edge is (0, 0,
    // 9, 1) and the right one (9, 0, 10, 10).
    const struct
    {
        RECT edge;
        COLORREF colour;
    } edges[] = {{{l, t, r - 1, t + 1}, topLeft},
                 {{l, t, l + 1, b - 1}, topLeft},
                 {{r - 1, t, r, b}, bottomRight},
                 {{l, b - 1, r, b}, bottomRight}};
    for (const auto& [edge, colour] : edges)
        FillSolidRect(&edge, colour);
}

CPaintDC::CPaintDC(CWnd* wnd)
    : mWindow(wnd ? wnd->m_hWnd : 0)
{
    const MSG* message = CWnd::GetCurrentMessage();
    // The window is compared too, since the current message may belong to another one.
    if (message && message->hwnd == mWindow && message->message == WM_PAINT && message->wParam) {
        m_hDC = m_ps.hdc = static_cast<HDC>(message->wParam);
        // No update area is known here, so the whole client area counts as the one to paint.
        platform::GetClientRect(mWindow, &m_ps.rcPaint);
        mBorrowed = true;
    } else {
        m_hDC = BeginPaint(mWindow, &m_ps);
    }
}

CPaintDC::~CPaintDC()
{
    if (!mBorrowed)
        EndPaint(mWindow, &m_ps);
    Detach();
}

CClientDC::CClientDC(CWnd* wnd)
    : CDC(GetDC(wnd ? wnd->m_hWnd : 0))
    , mWindow(wnd ? wnd->m_hWnd : 0)
{
}

CClientDC::~CClientDC()
{
    ReleaseDC(mWindow, Detach());
}

CWindowDC::CWindowDC(CWnd* wnd)
    : CDC(GetWindowDC(wnd ? wnd->m_hWnd : 0))
    , mWindow(wnd ? wnd->m_hWnd : 0)
{
}

CWindowDC::~CWindowDC()
{
    ReleaseDC(mWindow, Detach());
}

} // namespace platform
