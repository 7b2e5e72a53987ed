// Draws edges, and the small shapes that controls consist of.
#include "platform/draw/bitmap.h"
#include "platform/draw/fills.h"
#include "platform/draw/gdi.h"
#include "platform/draw/scaled.h"
#include "platform/system/system_values.h"
#include "platform/window/glyphs.h"
#include "platform/window/look.h"
#include "platform/window/painting.h"

#include <array>

namespace platform {

namespace {

// The direction is a number in the low four bits and not a set of flags, and DFCS_SCROLLUP is 0.
// The mask removes flags such as DFCS_PUSHED, which would spoil the comparison.
Toward DirectionOf(UINT state)
{
    switch (state & 0xF) {
    case DFCS_SCROLLUP: return Toward::Up;
    case DFCS_SCROLLLEFT: return Toward::Left;
    case DFCS_SCROLLRIGHT: return Toward::Right;
    default: return Toward::Down;
    }
}

// A push button fills the whole rectangle. Check boxes and radio buttons are a square of fixed
// scaled size in its middle. If several states are set, disabled goes before pressed, and pressed
// before hot.
void ButtonPicture(HDC dc, const RECT& rect, UINT state)
{
    const bool disabled = state & DFCS_INACTIVE;
    const bool pressed = state & DFCS_PUSHED;
    if (state & DFCS_BUTTONPUSH) {
        look::DrawButton(dc, rect,
                         disabled  ? look::kDisabledButton
                         : pressed ? look::kPressedButton
                                   : look::kButton,
                         GetSysColor(COLOR_BTNFACE));
        return;
    }
    const int size = Scaled(13);
    // With a size of 13 in a rectangle from 0 to 20, the box begins at (20 - 13) / 2 = 3 and ends
    // at 16.
    const int x = rect.left + (rect.right - rect.left - size) / 2;
    const int y = rect.top + (rect.bottom - rect.top - size) / 2;
    const RECT box = {x, y, x + size, y + size};
    const bool hot = state & DFCS_HOT;
    const COLORREF enabledLine = pressed || hot ? look::kAccent : look::kIndicator;
    const COLORREF line = disabled ? look::kDisabledField : enabledLine;
    const COLORREF face = disabled  ? GetSysColor(COLOR_BTNFACE)
                          : pressed ? look::kPressedButton.face
                                    : GetSysColor(COLOR_WINDOW);
    const COLORREF mark = disabled ? look::kDisabledMark : look::kAccent;
    // Shrinks the box on all sides. At size 13, inner(1) is 11 wide, inner(size / 4) is 7, and the
    // radio button's dot with inner(size / 4 + 1) is 5.
    const auto inner = [&](int less) { return RECT{x + less, y + less, x + size - less, y + size - less}; };
    if (state & DFCS_BUTTONRADIO) {
        // The line is what remains visible of the larger ellipse under the smaller one, so the
        // order matters.
        DrawSmoothEllipse(dc, box, line);
        DrawSmoothEllipse(dc, inner(1), face);
        if (state & DFCS_CHECKED)
            DrawSmoothEllipse(dc, inner(size / 4 + 1), mark);
        return;
    }
    // A checked box is filled with the accent colour and has a white mark. A disabled one keeps
    // its pale face, on which the mark has the disabled colour.
    const bool filled = state & DFCS_CHECKED && !disabled;
    look::DrawButton(dc, box, filled ? look::Surface{mark, mark} : look::Surface{face, line},
                     GetSysColor(COLOR_BTNFACE));
    // The third state comes with DFCS_CHECKED too, so it must be tested before the plain check
    // mark.
    if (state & DFCS_CHECKED && state & DFCS_BUTTON3STATE)
        look::FillColour(dc, inner(size / 4), filled ? RGB(255, 255, 255) : mark);
    else if (state & DFCS_CHECKED)
        DrawCheckMark(dc, box, filled ? RGB(255, 255, 255) : mark);
}

} // namespace

void look::FillColour(HDC dc, const RECT& rect, COLORREF colour)
{
    // The brush colour belongs to the device context, so the caller's colour is put back
    // afterwards.
    const COLORREF former = SetDCBrushColor(dc, colour);
    FillRect(dc, &rect, GetStockObject(DC_BRUSH));
    SetDCBrushColor(dc, former);
}

void look::DrawSurface(HDC dc, const RECT& rect, const Surface& colours, int thickness)
{
    const COLORREF former = SetDCBrushColor(dc, colours.line);
    const HBRUSH brush = GetStockObject(DC_BRUSH);
    RECT inner = rect;
    // Each round draws a frame one pixel wide and moves inward. A thickness of 2 leaves a face of
    // 6 by 6 in a square of 10. In a tiny rectangle nothing may be left to fill.
    for (int i = 0; i < thickness; ++i) {
        FrameRect(dc, &inner, brush);
        InflateRect(&inner, -1, -1);
    }
    SetDCBrushColor(dc, colours.face);
    if (inner.left < inner.right && inner.top < inner.bottom)
        FillRect(dc, &inner, brush);
    SetDCBrushColor(dc, former);
}

void look::DrawButton(HDC dc, const RECT& rect, const Surface& colours, COLORREF ground)
{
    // Draws all parts in one call, because a form may have a thousand buttons.
    const COLORREF soft = MixColours(colours.face, MixColours(colours.line, ground));
    const auto pixel = [](int x, int y, COLORREF colour) { return SolidRect{{x, y, x + 1, y + 1}, colour}; };
    const auto [left, top, right, bottom] = rect;
    // Later entries cover earlier ones: first the line colour everywhere, then the face inside it.
    // The four corner pixels take the colour of the ground, and the pixels diagonally inside them
    // a mixture of half face, a quarter line and a quarter ground. This makes the corners look
    // round.
    FillSolidRects(dc, std::array{SolidRect{rect, colours.line},
                                  SolidRect{{left + 1, top + 1, right - 1, bottom - 1}, colours.face},
                                  pixel(left, top, ground), pixel(right - 1, top, ground),
                                  pixel(left, bottom - 1, ground), pixel(right - 1, bottom - 1, ground),
                                  pixel(left + 1, top + 1, soft), pixel(right - 2, top + 1, soft),
                                  pixel(left + 1, bottom - 2, soft), pixel(right - 2, bottom - 2, soft)});
}

void look::DrawFocusRing(HDC dc, RECT rect, COLORREF face)
{
    InflateRect(&rect, -1, -1);
    const COLORREF former = SetDCBrushColor(dc, MixColours(kAccent, face));
    FrameRect(dc, &rect, GetStockObject(DC_BRUSH));
    SetDCBrushColor(dc, former);
}

// Halves all three channels at once. The mask clears the lowest bit of each, which would otherwise
// slip into the channel below. The result may be slightly too dark: 0xFF mixed with 0xFF gives
// 0xFE.
COLORREF look::MixColours(COLORREF one, COLORREF other)
{
    return (one & 0xFEFEFE) / 2 + (other & 0xFEFEFE) / 2;
}

// Knows buttons and scroll arrows. Any other kind gives FALSE, and nothing is drawn.
BOOL DrawFrameControl(HDC dc, RECT* rect, UINT kind, UINT state)
{
    if (!rect || !GetObjectType(dc))
        return FALSE;
    if (kind == DFC_BUTTON) {
        ButtonPicture(dc, *rect, state);
        return TRUE;
    }
    if (kind != DFC_SCROLL)
        return FALSE;
    const bool pressed = state & DFCS_PUSHED;
    if (state & DFCS_FLAT)
        look::FillColour(dc, *rect, pressed ? look::kHeldThumb : look::kTrack);
    else
        look::DrawSurface(dc, *rect, pressed ? look::kPressedButton : look::kButton);
    // A flat arrow normally has the colour kHeldThumb, which is also the background while it is
    // pressed. It turns white then, or it would vanish.
    const bool inverse = pressed && state & DFCS_FLAT;
    DrawChevron(dc, *rect, DirectionOf(state),
                state & DFCS_INACTIVE ? look::kDisabledMark
                : inverse             ? RGB(255, 255, 255)
                : state & DFCS_FLAT   ? look::kHeldThumb
                                      : look::kMark);
    return TRUE;
}

} // namespace platform
