#include "forms/windows/offline_badge.h"

#include "forms/form.h"

#include "graphics/drawing/offscreen.h"
#include "gui/lengths.h"
#include "platform/system/clock.h"
#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr UINT kBadgeId = 59903;
constexpr WidgetLength kMargin{15}, kSide{68};
constexpr WidgetLength kLamps[] = {WidgetLength{10}, WidgetLength{45}}, kLampTop{44};
constexpr UINT kPicture = 10084;
constexpr UINT kLampPicture = 10085;
constexpr UINT_PTR kTimer = 21;
constexpr UINT kPeriod = 200;

bool IsCutOff(const C_Client__Controller& controller)
{
    const I_MainFrame* frame = controller.GetMainFrame();
    return controller.GetConnection().GetFeState() != C_Connection::kConnected || (frame && frame->IsOffline());
}

// The lamps are on for a second, then off for a second.
bool AreLampsOn()
{
    return GetTickCount() / 1000 % 2;
}

void DrawScaled(C_GDIImage& picture, HDC dc, int32_t x, int32_t y)
{
    picture.DrawStretched(dc, x, y, ScaleWidgetSize(picture.GetWidth()), ScaleWidgetSize(picture.GetHeight()));
}

} // namespace

C_Fe__OfflineBmpWnd::C_Fe__OfflineBmpWnd(C_Client__Controller& controller)
    : mController(controller)
    , mPicture(controller.MakeImage(0, kPicture))
    , mLamp(controller.MakeImage(0, kLampPicture))
{
}

void C_Fe__OfflineBmpWnd::ShowOn(CWnd& frame, C_Client__Controller& controller)
{
    HWND badge = platform::GetDlgItem(frame.m_hWnd, kBadgeId);
    if (!IsCutOff(controller)) {
        if (badge)
            platform::DestroyWindow(badge);
        return;
    }
    if (!badge) {
        auto* window = new C_Fe__OfflineBmpWnd(controller);
        if (!window->CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, kMargin, kMargin, kSide,
                              kSide, frame.m_hWnd, kBadgeId))
            return; // the badge has deleted itself already
        window->SetTimer(kTimer, kPeriod);
        badge = window->m_hWnd;
    }
    platform::SetWindowPos(badge, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void C_Fe__OfflineBmpWnd::OnTimer(UINT_PTR id)
{
    if (id != kTimer)
        CWnd::OnTimer(id);
    else if (!IsCutOff(mController))
        DestroyWindow();
    else if (mbLampsOn != AreLampsOn())
        Invalidate(FALSE);
}

void C_Fe__OfflineBmpWnd::OnPaint()
{
    CPaintDC dc(this);
    C_OffscreenDC& surface = GetThreadOffscreenDC(m_hWnd, GetSysColor(COLOR_BTNFACE));
    if (mPicture)
        DrawScaled(*mPicture, surface.m_hDC, 0, 0);
    mbLampsOn = AreLampsOn();
    for (const int32_t left : kLamps)
        if (mbLampsOn && mLamp)
            DrawScaled(*mLamp, surface.m_hDC, left, kLampTop);
    BlitThreadSurface(dc.m_hDC, kSide, kSide);
}

} // namespace client
