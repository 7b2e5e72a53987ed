// The attributes of a context (colours, modes, origins), and the capabilities of its device.
#include "platform/draw/context.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <atomic>
#include <span>
#include <utility>

namespace platform {

namespace {

// The resolution that the system metrics are scaled for at present, which is the divisor of the
// next change.
std::atomic<int> dpiAcross = 96;
std::atomic<int> dpiDown = 96;

void ScaleMetrics(std::atomic<int>& dpi, int wanted, std::span<const int> lengths)
{
    // This value divides at the next change, so it must not be 0.
    wanted = std::max(wanted, 1);
    const int former = dpi.exchange(wanted);
    for (const int length : lengths)
        if (wanted != former)
            SetSystemMetric(length, (GetSystemMetrics(length) * wanted + former / 2) / former);
}

} // namespace

// Frames, captions, menus, scroll bars, icons and cursors grow with the resolution, and how far the mouse may move in a
// click; lines stay thin.
void SetScreenDpi(SIZE dpi)
{
    constexpr int kWidths[] = {SM_CXDLGFRAME, SM_CXFRAME, SM_CXVSCROLL,  SM_CXHSCROLL,   SM_CXHTHUMB,
                               SM_CXSMSIZE,   SM_CXICON,  SM_CXMENUSIZE, SM_CXMENUCHECK, SM_CXSMICON,
                               SM_CXCURSOR,   SM_CXMIN,   SM_CXMINTRACK, SM_CXDRAG,      SM_CXDOUBLECLK};
    constexpr int kHeights[] = {SM_CYDLGFRAME, SM_CYFRAME,     SM_CYHSCROLL, SM_CYVSCROLL,  SM_CYVTHUMB,
                                SM_CYCAPTION,  SM_CYSMCAPTION, SM_CYSIZE,    SM_CYSMSIZE,   SM_CYMENU,
                                SM_CYMENUSIZE, SM_CYMENUCHECK, SM_CYICON,    SM_CYSMICON,   SM_CYCURSOR,
                                SM_CYMIN,      SM_CYMINTRACK,  SM_CYDRAG,    SM_CYDOUBLECLK};
    // The two directions are scaled apart, because a screen may have different resolutions across
    // and down.
    ScaleMetrics(dpiAcross, dpi.cx, kWidths);
    ScaleMetrics(dpiDown, dpi.cy, kHeights);
}

int ScreenDpi()
{
    // The vertical resolution stands for both directions.
    return dpiDown;
}

int GetDeviceCaps(HDC dc, int index)
{
    const Context* context = FindContext(dc);
    if (!context)
        return 0;
    switch (index) {
    case HORZRES:
    case PHYSICALWIDTH: return GetSystemMetrics(SM_CXSCREEN);
    case VERTRES:
    case PHYSICALHEIGHT: return GetSystemMetrics(SM_CYSCREEN);
    // Millimetres are pixels * 25.4 / dpi, kept in whole numbers by the factor of 10: 1920 pixels
    // at 96 give 487680 / 960 = 508.
    case HORZSIZE: return GetSystemMetrics(SM_CXSCREEN) * 254 / (10 * dpiAcross);
    case VERTSIZE: return GetSystemMetrics(SM_CYSCREEN) * 254 / (10 * dpiDown);
    // A memory context has the depth of its own surface; all others count as 32 bits.
    case BITSPIXEL: return context->kind == Context::Kind::Memory ? context->surface->BitsPerPixel() : 32;
    case PLANES: return 1;
    case NUMCOLORS: return -1;
    case RASTERCAPS: return 0x7E99; // copies, bitmaps, stretching and fills; no palette
    case LOGPIXELSX: return dpiAcross;
    case LOGPIXELSY: return dpiDown;
    default: return 0;
    }
}

namespace {

// Answers the former value, which lets a caller put it back later. For an unknown context nothing
// changes and the caller's failure value comes back.
template <class T> T Exchange(HDC dc, T Attributes::*attribute, T value, T failure)
{
    Context* context = FindContext(dc);
    return context ? std::exchange(context->now.*attribute, value) : failure;
}

template <class T> T ReadAttribute(HDC dc, T Attributes::*attribute, T failure)
{
    const Context* context = FindContext(dc);
    return context ? context->now.*attribute : failure;
}

BOOL MoveOrigin(HDC dc, POINT Attributes::*origin, POINT to, bool relative, POINT* former)
{
    Context* context = FindContext(dc);
    if (!context)
        return FALSE;
    POINT& point = context->now.*origin;
    if (former)
        *former = point;
    // The former origin is handed out before this changes it. From (10, 5), a relative move by (3,
    // -2) leads to (13, 3), and former holds (10, 5).
    point = relative ? POINT{point.x + to.x, point.y + to.y} : to;
    return TRUE;
}

// A colour uses the lower 24 bits. Dropping the rest also means that no stored colour can look
// like CLR_INVALID when it is read back.
constexpr COLORREF kColourBits = 0xFFFFFF;

} // namespace

COLORREF SetTextColor(HDC dc, COLORREF colour)
{
    return Exchange(dc, &Attributes::textColour, colour & kColourBits, CLR_INVALID);
}

COLORREF GetTextColor(HDC dc)
{
    return ReadAttribute(dc, &Attributes::textColour, CLR_INVALID);
}

COLORREF SetBkColor(HDC dc, COLORREF colour)
{
    return Exchange(dc, &Attributes::backColour, colour & kColourBits, CLR_INVALID);
}

COLORREF GetBkColor(HDC dc)
{
    return ReadAttribute(dc, &Attributes::backColour, CLR_INVALID);
}

COLORREF SetDCBrushColor(HDC dc, COLORREF colour)
{
    return Exchange(dc, &Attributes::brushColour, colour & kColourBits, CLR_INVALID);
}

int SetBkMode(HDC dc, int mode)
{
    return Exchange(dc, &Attributes::backMode, mode, 0);
}

int GetBkMode(HDC dc)
{
    return ReadAttribute(dc, &Attributes::backMode, 0);
}

int SetPolyFillMode(HDC dc, int mode)
{
    return Exchange(dc, &Attributes::polyFillMode, mode, 0);
}

int SetROP2(HDC dc, int mode)
{
    // A mode out of range leaves the present one in place. The answer 0 is no valid mode, so it
    // can stand for failure here.
    return mode < R2_BLACK || mode > R2_WHITE ? 0 : Exchange(dc, &Attributes::rop2, mode, 0);
}

int SetStretchBltMode(HDC dc, int mode)
{
    return Exchange(dc, &Attributes::stretchMode, mode, 0);
}

UINT SetTextAlign(HDC dc, UINT align)
{
    // Failure cannot be 0 here, because 0 is a valid alignment: left and top.
    return Exchange(dc, &Attributes::textAlign, align, CLR_INVALID);
}

BOOL SetViewportOrgEx(HDC dc, int x, int y, POINT* former)
{
    return MoveOrigin(dc, &Attributes::viewportOrigin, {x, y}, false, former);
}

BOOL OffsetViewportOrgEx(HDC dc, int dx, int dy, POINT* former)
{
    return MoveOrigin(dc, &Attributes::viewportOrigin, {dx, dy}, true, former);
}

BOOL SetBrushOrgEx(HDC dc, int x, int y, POINT* former)
{
    return MoveOrigin(dc, &Attributes::brushOrigin, {x, y}, false, former);
}

BOOL GetViewportOrgEx(HDC dc, POINT* origin)
{
    const Context* context = FindContext(dc);
    // On failure the caller's point stays as it was.
    if (!context || !origin)
        return FALSE;
    *origin = context->now.viewportOrigin;
    return TRUE;
}

BOOL LPtoDP(HDC dc, POINT* points, int count)
{
    const Context* context = FindContext(dc);
    if (!context || !points)
        return FALSE;
    // Logical and device units have the same size here, so only the viewport origin is added: with
    // an origin of (10, 5), the point (1, 2) becomes (11, 7). A negative count is taken as 0, as
    // the cast would turn it into a huge length.
    for (POINT& point : std::span(points, static_cast<size_t>(std::max(count, 0))))
        point = {point.x + context->now.viewportOrigin.x, point.y + context->now.viewportOrigin.y};
    return TRUE;
}

} // namespace platform
