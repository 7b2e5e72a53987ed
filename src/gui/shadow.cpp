#include "gui/shadow.h"

#include "gui/lengths.h"
#include "gui/thread_resources.h"

#include "graphics/drawing/offscreen.h"
#include "graphics/gdi/owned.h"

#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <algorithm>
#include <cmath>

namespace client {

namespace {

constexpr const WCHAR* kProperty = u"Shadow";

constexpr WidgetLength kThickness{6};

// The strips around a window of that size, counted from the window's corner.
std::array<RECT, 4> GetStripRects(const SIZE& size)
{
    const LONG t = kThickness;
    return {{{-t, 0, 0, size.cy},
             {-t, -t, size.cx + t, 0},
             {size.cx, 0, size.cx + t, size.cy},
             {-t, size.cy, size.cx + t, size.cy + t}}};
}

// Black that gets more transparent with the distance from the window.
uint32_t ShadowPixel(LONG x, LONG y, const SIZE& size)
{
    constexpr double kStrongest = 70; // of 255
    const LONG dx = std::max({-x, x - size.cx + 1, LONG{0}});
    const LONG dy = std::max({-y, y - size.cy + 1, LONG{0}});
    const double rest = std::max(1 - std::hypot(dx, dy) / (kThickness + 1), 0.0);
    return static_cast<uint32_t>(kStrongest * rest * rest) << 24;
}

void DrawStrip(HWND strip, const RECT& rect, const SIZE& size, const POINT& corner)
{
    const SIZE extent{rect.right - rect.left, rect.bottom - rect.top};
    const PixelBitmap bitmap(extent.cx, extent.cy);
    uint32_t* pixel = bitmap.pixels;
    if (!pixel)
        return;
    for (LONG y = rect.top; y < rect.bottom; ++y) {
        for (LONG x = rect.left; x < rect.right; ++x)
            *pixel++ = ShadowPixel(x, y, size);
    }
    const BitmapDC source(bitmap.Get());
    const POINT place{corner.x + rect.left, corner.y + rect.top};
    const POINT origin{0, 0};
    const BLENDFUNCTION blend{AC_SRC_OVER, 0, 255, AC_SRC_ALPHA};
    UpdateLayeredWindow(strip, 0, &place, &extent, source.Get(), &origin, 0, &blend, ULW_ALPHA);
}

} // namespace

C_Gui__Shadow::C_Gui__Shadow(HWND window, bool always)
    : mWindow(window)
    , mbAlways(always)
    , mFormer(reinterpret_cast<WNDPROC>(GetWindowLongPtr(window, GWL_WNDPROC)))
{
    for (HWND& strip : mStrips)
        strip = CreateWindowEx(WS_EX_LAYERED | WS_EX_TRANSPARENT | WS_EX_TOOLWINDOW, nullptr, nullptr, WS_POPUP, 0, 0,
                               0, 0, window, 0, 0, nullptr);
    SetProp(window, kProperty, reinterpret_cast<LONG_PTR>(this));
    SetWindowLongPtr(window, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(Procedure));
    Update();
}

C_Gui__Shadow::~C_Gui__Shadow()
{
    Release();
}

void C_Gui__Shadow::Release()
{
    if (!mWindow)
        return;
    SetWindowLongPtr(mWindow, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(mFormer));
    RemoveProp(mWindow, kProperty);
    for (const HWND strip : mStrips)
        DestroyWindow(strip);
    mWindow = 0;
}

LRESULT C_Gui__Shadow::Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    auto* shadow = reinterpret_cast<C_Gui__Shadow*>(GetProp(window, kProperty));
    if (!shadow)
        return 0;
    const WNDPROC former = shadow->mFormer;
    if (message == WM_DESTROY)
        shadow->Release();
    if (message == WM_ACTIVATEAPP)
        shadow->mbApplicationActive = wParam != 0;
    const LRESULT result = CallWindowProc(former, window, message, wParam, lParam);
    const bool changesPlace = message == WM_MOVE || message == WM_SIZE || message == WM_SHOWWINDOW ||
                              message == WM_WINDOWPOSCHANGED || message == WM_ACTIVATE || message == WM_ACTIVATEAPP;
    // The handler may have taken the shadow away.
    shadow = reinterpret_cast<C_Gui__Shadow*>(GetProp(window, kProperty));
    if (shadow && changesPlace)
        shadow->Update();
    return result;
}

bool C_Gui__Shadow::IsWanted() const
{
    return mbApplicationActive && IsWindowVisible(mWindow) && !IsIconic(mWindow) && !IsZoomed(mWindow) &&
           (mbAlways || GetForegroundWindow() == mWindow);
}

void C_Gui__Shadow::Update()
{
    if (!IsWanted()) {
        for (const HWND strip : mStrips)
            ShowWindow(strip, SW_HIDE);
        return;
    }
    RECT window;
    GetWindowRect(mWindow, &window);
    const SIZE size{window.right - window.left, window.bottom - window.top};
    const bool hasNewSize = size.cx != mDrawnSize.cx || size.cy != mDrawnSize.cy;
    mDrawnSize = size;
    const std::array<RECT, 4> rects = GetStripRects(size);
    for (size_t i = 0; i < mStrips.size(); ++i) {
        if (hasNewSize)
            DrawStrip(mStrips[i], rects[i], size, {window.left, window.top});
        SetWindowPos(mStrips[i], 0, window.left + rects[i].left, window.top + rects[i].top, 0, 0,
                     SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
    }
}

} // namespace client
