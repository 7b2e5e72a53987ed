// Pictures in memory that windows are drawn into before anybody sees them.
#pragma once

#include "base/client.h"

#include "graphics/gdi/owned.h"

#include "platform/framework/gdi_objects.h"

#include <memory>

namespace client {

// In place of a colour: do not fill.
inline constexpr COLORREF kNoFill = 0xFC000000;

// A memory context with a bitmap of its own.
class C_OffscreenDC : public CDC
{
public:
    C_OffscreenDC() = default;
    ~C_OffscreenDC() override; // shows the picture on the target given to BeginPaint

    // False, without a word, for more than 64 million pixels. Sides are at least 1. Without memory the process ends.
    bool CreateDrawingSurface(int32_t width, int32_t height);
    // Grows the surface, never shrinks it; what was drawn is lost when it grows.
    bool EnsureSize(int32_t width, int32_t height);
    // Stands for the context of a window, or for a part of it, until it is destroyed; coordinates stay the same.
    bool BeginPaint(HDC dc, const RECT* rect = nullptr, bool copyScreen = false);

    // The part that counts; the bitmap may be larger.
    const RECT& GetUsedRect() const { return mUsed; }
    int32_t GetWidth() const { return mUsed.right - mUsed.left; }
    int32_t GetHeight() const { return mUsed.bottom - mUsed.top; }
    bool IsCreated() const { return static_cast<bool>(mBitmap); }

    void Fill(COLORREF colour);
    void ReplaceColour(COLORREF from, COLORREF to);
    void CopyScreenBehind(HWND window); // what lies behind its client area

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

// The calling thread's surface, as large as the window's client area or larger. It is kept: it grows at once and
// shrinks after it has been too large for ten seconds. Only one window can use it at a time.
C_OffscreenDC& GetThreadOffscreenDC(HWND window, COLORREF fill, bool copyScreen = false);
// Shows that much of it, and leaves out the child windows of the context's window.
void BlitThreadSurface(HDC paint, int32_t width, int32_t height);
void BlitExcludingChildWindows(const C_OffscreenDC& surface, HDC paint, int32_t width, int32_t height);

// While it lives, the thread has another surface: for painting windows in the middle of painting one.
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

// A context of the calling thread's own for measuring and as the source of copies. Whoever selects something into it
// puts the former object back.
HDC GetThreadScreenDC();

} // namespace client
