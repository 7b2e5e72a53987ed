#include "graphics/drawing/offscreen.h"

#include "graphics/drawing/frames.h"

#include "base/process/message_box.h"
#include "diagnostics/process_end.h"
#include "resources/texts/crashes.h"

#include "platform/dialog/message_box.h"
#include "platform/draw/surface.h"
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/system/system_values.h"
#include "platform/window/child_clip.h"
#include "platform/window/window.h"

#include <algorithm>
#include <mutex>
#include <span>

namespace client {

// --- One surface ----------------------------------------------------------------------------------------------------

namespace {

constexpr int64_t kMostPixels = 64'000'000;

[[noreturn]] void EndWithoutSurface(int32_t width, int32_t height)
{
    const DWORD error = GetLastError();
    C_StringU text;
    text.Format(texts::kNoDrawingSurface.ForThread(), width, height, error, SystemErrorText(error).c_str());
    ShowMessage(0, text, C_StringU(), MB_ICONERROR);
    TerminateProcessNow(kExitDrawingSurface);
}

} // namespace

C_OffscreenDC::~C_OffscreenDC()
{
    ShowOnTarget();
    DeselectBitmap();
}

void C_OffscreenDC::ShowOnTarget()
{
    if (mTarget)
        ::platform::BitBlt(mTarget, mUsed.left, mUsed.top, GetWidth(), GetHeight(), m_hDC, mUsed.left, mUsed.top,
                           SRCCOPY);
    mTarget = 0;
}

void C_OffscreenDC::DeselectBitmap()
{
    if (mFormerBitmap)
        SelectObject(std::exchange(mFormerBitmap, 0));
    mTarget = 0;
}

bool C_OffscreenDC::CreateDrawingSurface(int32_t width, int32_t height)
{
    DeselectBitmap();
    mBitmap.Reset();
    if (static_cast<int64_t>(width) * height > kMostPixels || !CreateCompatibleDC(0))
        return false;
    width = std::max(width, 1);
    height = std::max(height, 1);
    mBitmap = GdiObjectOwner(CreateBitmap(width, height, 1, 32, nullptr));
    if (!mBitmap)
        EndWithoutSurface(width, height);
    mFormerBitmap = SelectObject(mBitmap.Get());
    mCapacity = {width, height};
    mUsed = {0, 0, width, height};
    return true;
}

bool C_OffscreenDC::EnsureSize(int32_t width, int32_t height)
{
    if (mBitmap && width <= mCapacity.cx && height <= mCapacity.cy) {
        mUsed = {0, 0, width, height};
        return true;
    }
    ShowOnTarget();
    return CreateDrawingSurface(std::max(mCapacity.cx, width), std::max(mCapacity.cy, height));
}

bool C_OffscreenDC::BeginPaint(HDC dc, const RECT* rect, bool copyScreen)
{
    const HWND window = WindowFromDC(dc);
    RECT used{};
    if (rect)
        used = *rect;
    else
        GetClientRect(window, &used);
    if (!CreateDrawingSurface(used.right - used.left, used.bottom - used.top))
        return false;
    mUsed = used;
    SetViewportOrg(-used.left, -used.top);
    if (copyScreen)
        CopyScreenBehind(window);
    mTarget = dc;
    return true;
}

void C_OffscreenDC::Fill(COLORREF colour)
{
    FillSolid(m_hDC, mUsed, colour);
}

void C_OffscreenDC::CopyScreenBehind(HWND window)
{
    POINT corner{mUsed.left, mUsed.top};
    ClientToScreen(window, &corner);
    const HDC screen = GetDC(0);
    BitBlt(mUsed.left, mUsed.top, GetWidth(), GetHeight(), screen, corner.x, corner.y, SRCCOPY);
    ReleaseDC(0, screen);
}

void C_OffscreenDC::ReplaceColour(COLORREF from, COLORREF to)
{
    const std::shared_ptr<Surface> surface = GetDCSurface(m_hDC);
    if (from == to || !mBitmap || !surface)
        return;
    constexpr uint32_t kRgb = 0xFFFFFF;
    const auto pixelOf = [](COLORREF colour) -> uint32_t {
        return GetRValue(colour) << 16 | GetGValue(colour) << 8 | GetBValue(colour);
    };
    const std::scoped_lock lock(surface->Lock());
    for (int32_t y = 0; y < surface->Height(); ++y)
        std::ranges::replace_if(
            std::span(surface->Pixels(y), surface->Width()),
            [old = pixelOf(from)](uint32_t pixel) { return (pixel & kRgb) == old; }, pixelOf(to));
}

// --- The surface of a thread ----------------------------------------------------------------------------------------

namespace {

struct S_ThreadSurface
{
    std::unique_ptr<C_OffscreenDC> surface;
    DWORD lastFit = 0; // the last time that a window needed its full width or height
};
thread_local S_ThreadSurface t_ThreadSurface;

constexpr DWORD kTooLargeFor = 10000; // in ms

} // namespace

C_OffscreenDC& GetThreadOffscreenDC(HWND window, COLORREF fill, bool copyScreen)
{
    auto& [surface, lastFit] = t_ThreadSurface;
    RECT client{};
    GetClientRect(window, &client);
    const SIZE former = surface ? SIZE{surface->GetWidth(), surface->GetHeight()} : SIZE{0, 0};
    const DWORD now = GetTickCount();
    const bool isTooSmall = !surface || former.cx < client.right || former.cy < client.bottom;
    if (isTooSmall || former.cx == client.right || former.cy == client.bottom)
        lastFit = now;
    const bool isTooLarge = now - lastFit > kTooLargeFor;
    if (isTooSmall || isTooLarge) {
        surface = std::make_unique<C_OffscreenDC>();
        if (isTooLarge)
            surface->CreateDrawingSurface(client.right, client.bottom);
        else
            surface->CreateDrawingSurface(std::max(former.cx, client.right), std::max(former.cy, client.bottom));
        lastFit = now;
    }
    RestoreDefaults(surface->GetSafeHdc()); // undoes the changes of the last painter
    if (fill != kNoFill)
        surface->Fill(fill);
    if (copyScreen)
        surface->CopyScreenBehind(window);
    return *surface;
}

void BlitThreadSurface(HDC paint, int32_t width, int32_t height)
{
    if (t_ThreadSurface.surface)
        BlitExcludingChildWindows(*t_ThreadSurface.surface, paint, width, height);
}

void BlitExcludingChildWindows(const C_OffscreenDC& surface, HDC paint, int32_t width, int32_t height)
{
    if (const HWND window = WindowFromDC(paint))
        ExcludeChildren(window, paint);
    BitBlt(paint, 0, 0, width, height, surface, 0, 0, SRCCOPY);
}

OffscreenLevel::OffscreenLevel()
    : mFormer(std::move(t_ThreadSurface.surface))
{
}

OffscreenLevel::~OffscreenLevel()
{
    if (mFormer)
        t_ThreadSurface.surface = std::move(mFormer);
}

HDC GetThreadScreenDC()
{
    thread_local CDC context;
    if (!context.GetSafeHdc())
        context.CreateCompatibleDC(0);
    return context;
}

} // namespace client
