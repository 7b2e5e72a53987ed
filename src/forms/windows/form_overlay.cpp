/*
 * Fills a layered window with one translucent colour and keeps it over a form. Follow serves the
 * constructor, the blink timer and callers alike: it hides or moves the window, and has Draw make
 * a new picture only when the size differs.
 */
#include "forms/windows/form_overlay.h"

#include "graphics/gdi/owned.h"

#include <algorithm>

namespace client {

namespace {

constexpr UINT_PTR kBlinkTimer = 17;

// UpdateLayeredWindow with AC_SRC_ALPHA expects channels already multiplied by alpha: 0x80FF0000
// becomes 0x80800000.
uint32_t Premultiplied(uint32_t colour)
{
    const uint32_t alpha = colour >> 24;
    uint32_t result = alpha << 24;
    for (int shift = 0; shift < 24; shift += 8)
        result |= (colour >> shift & 0xFF) * alpha / 255 << shift;
    return result;
}

} // namespace

C_FormOverlay::C_FormOverlay(CWnd& form, uint32_t colour)
    : mForm(form)
    , mColour(Premultiplied(colour))
{
    CreateEx(WS_EX_LAYERED | WS_EX_TRANSPARENT | WS_EX_TOOLWINDOW, nullptr, nullptr, WS_POPUP, {}, &form, 0);
    Follow();
}

void C_FormOverlay::Draw(const CRect& rect)
{
    const PixelBitmap bitmap(rect.Width(), rect.Height());
    // mDrawnSize keeps its old value here, so a later Follow can try again.
    if (!bitmap.pixels)
        return;
    std::fill_n(bitmap.pixels, int64_t{rect.Width()} * rect.Height(), mColour);
    const BitmapDC source(bitmap.Get());
    const CPoint place = rect.TopLeft();
    const CSize size = rect.Size();
    const POINT origin{0, 0};
    const BLENDFUNCTION blend{AC_SRC_OVER, 0, 255, AC_SRC_ALPHA};
    UpdateLayeredWindow(m_hWnd, 0, &place, &size, source.Get(), &origin, 0, &blend, ULW_ALPHA);
    mDrawnSize = size;
}

void C_FormOverlay::Follow()
{
    if (!IsWanted()) {
        ShowWindow(SW_HIDE);
        return;
    }
    const CRect rect = mForm.WindowRect();
    if (rect.Size() != mDrawnSize)
        Draw(rect);
    // Without SWP_NOACTIVATE, showing the overlay could take the activation from the form.
    SetWindowPos(0, rect.left, rect.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

void C_FormOverlay::Blink(UINT milliseconds)
{
    constexpr UINT kFastest = 100;
    SetTimer(kBlinkTimer, std::max(milliseconds, kFastest));
}

// The colour is shown for three periods and hidden for one.
void C_FormOverlay::OnTimer(UINT_PTR id)
{
    if (id != kBlinkTimer) {
        CWnd::OnTimer(id);
        return;
    }
    // Counts 4, 3, 2, 1, 0, then 3 again, so the first showing lasts one period longer.
    mStep = mStep == 0 ? 3 : mStep - 1;
    Follow();
}

} // namespace client
