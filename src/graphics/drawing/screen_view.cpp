/*
 * Shows a copy of a bitmap in a topmost popup window, one for each thread. A click destroys the
 * window but not the object behind it, so the next call creates a window again.
 */
#include "graphics/drawing/screen_view.h"

#include "graphics/gdi/gdi_image.h"

#include "platform/framework/wnd.h"

namespace client {

namespace {

class ScreenView : public CWnd
{
public:
    void Show(HBITMAP bitmap)
    {
        // The window paints from its own copy, so it does not depend on the caller's bitmap later.
        mPicture = StoredBitmap(bitmap).Restore();
        BITMAP record;
        GetObject(mPicture.Get(), sizeof record, &record);
        if (!m_hWnd)
            CreateEx(WS_EX_TOPMOST, nullptr, u"", WS_POPUP, 0, 0, 0, 0, 0, 0);
        platform::SetWindowPos(m_hWnd, HWND_TOPMOST, 10, 10, record.bmWidth, record.bmHeight,
                               SWP_NOACTIVATE | SWP_SHOWWINDOW);
        // A new picture of the same size would not cause a repaint by itself.
        platform::InvalidateRect(m_hWnd, nullptr, FALSE);
        platform::UpdateWindow(m_hWnd);
    }

protected:
    void OnPaint() override
    {
        CPaintDC dc(this);
        const RECT& rect = dc.m_ps.rcPaint;
        dc.BitBlt(rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top, BitmapDC(mPicture.Get()).Get(),
                  rect.left, rect.top, SRCCOPY);
    }
    void OnLButtonDown(UINT, CPoint) override { DestroyWindow(); }

private:
    GdiObjectOwner mPicture;
};

} // namespace

void ShowBitmapOnScreen(HBITMAP bitmap)
{
    thread_local ScreenView view;
    view.Show(bitmap);
}

} // namespace client
