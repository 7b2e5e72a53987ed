// Surfaces in memory on which windows are drawn before they are shown.
#pragma once

#include "base/client.h"

#include "graphics/gdi/owned.h"

#include "platform/framework/gdi_objects.h"

#include <memory>

namespace client {

// Passed as a colour: leaves the surface unfilled.
inline constexpr COLORREF kNoFill = 0xFC000000;

// A memory context with its own bitmap.
class C_OffscreenDC : public CDC
{
public:
    C_OffscreenDC() = default;
    ~C_OffscreenDC() override; // copies the picture to the target given to BeginPaint

    // False for more than 64 million pixels. The sides are at least 1. When memory is missing, the process ends.
    bool CreateDrawingSurface(int32_t width, int32_t height);
    // Makes the surface larger if needed, never smaller. When it grows, its content is lost.
    bool EnsureSize(int32_t width, int32_t height);
    // Replaces the context of a window, or of a part of it, until this object is destroyed. Coordinates stay the same.
    bool BeginPaint(HDC dc, const RECT* rect = nullptr, bool copyScreen = false);

    // The used part of the bitmap, which may be larger.
    const RECT& GetUsedRect() const { return mUsed; }
    int32_t GetWidth() const { return mUsed.right - mUsed.left; }
    int32_t GetHeight() const { return mUsed.bottom - mUsed.top; }
    bool IsCreated() const { return static_cast<bool>(mBitmap); }

    void Fill(COLORREF colour);
    void ReplaceColour(COLORREF from, COLORREF to);
    void CopyScreenBehind(HWND window); // what the screen shows at the window's client area

protected:
    HBITMAP GetBitmap() const { return mBitmap.Get(); }
    void DeselectBitmap();

private:
    void ShowOnTarget();

    GdiObjectOwner mBitmap;
    HGDIOBJ mFormerBitmap = 0;
    SIZE mCapacity{0, 0};
    RECT mUsed{0, 0, 0, 0};
    HDC mTarget = 0;
};

// The calling thread's surface, at least as large as the window's client area. It is kept for later calls, and made
// smaller when it was too large for ten seconds. Only one window can use it at a time.
C_OffscreenDC& GetThreadOffscreenDC(HWND window, COLORREF fill, bool copyScreen = false);
// Copies the surface to the screen, without the areas of the window's child windows.
void BlitThreadSurface(HDC paint, int32_t width, int32_t height);
void BlitExcludingChildWindows(const C_OffscreenDC& surface, HDC paint, int32_t width, int32_t height);

// Gives the thread another surface while it exists, so that windows can be painted while another one is being painted.
class OffscreenLevel
{
public:
    OffscreenLevel();
    ~OffscreenLevel();
    OffscreenLevel(const OffscreenLevel&) = delete;
    OffscreenLevel& operator=(const OffscreenLevel&) = delete;

private:
    std::unique_ptr<C_OffscreenDC> mFormer;
};

// The calling thread's own context for measuring, and for use as a source of copies. Callers that select an object into
// it must select the former one again.
HDC GetThreadScreenDC();

} // namespace client
