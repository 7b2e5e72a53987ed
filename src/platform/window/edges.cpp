// Edges and the small pictures that controls are made of.
#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/system/system_values.h"
#include "platform/window/glyphs.h"
#include "platform/window/look.h"
#include "platform/window/painting.h"

namespace platform {

namespace {

void Ring(HDC dc, const RECT& rect, UINT sides, int topLeft, int bottomRight)
{
    const HBRUSH light = GetSysColorBrush(topLeft);
    const HBRUSH dark = GetSysColorBrush(bottomRight);
    const auto fill = [&](UINT side, RECT line, HBRUSH brush) {
        if (sides & side)
            FillRect(dc, &line, brush);
    };
    fill(BF_LEFT, {rect.left, rect.top, rect.left + 1, rect.bottom}, light);
    fill(BF_TOP, {rect.left, rect.top, rect.right, rect.top + 1}, light);
    fill(BF_RIGHT, {rect.right - 1, rect.top, rect.right, rect.bottom}, dark);
    fill(BF_BOTTOM, {rect.left, rect.bottom - 1, rect.right, rect.bottom}, dark);
}

void Shrink(RECT& rect, UINT sides)
{
    rect.left += (sides & BF_LEFT) != 0;
    rect.top += (sides & BF_TOP) != 0;
    rect.right -= (sides & BF_RIGHT) != 0;
    rect.bottom -= (sides & BF_BOTTOM) != 0;
}

Toward DirectionOf(UINT state)
{
    switch (state & 0xF) {
    case DFCS_SCROLLUP: return Toward::Up;
    case DFCS_SCROLLLEFT: return Toward::Left;
    case DFCS_SCROLLRIGHT: return Toward::Right;
    default: return Toward::Down;
    }
}

void ButtonPicture(HDC dc, const RECT& rect, UINT state)
{
    const bool disabled = state & DFCS_INACTIVE;
    const bool pressed = state & DFCS_PUSHED;
    if (state & DFCS_BUTTONPUSH) {
        look::DrawSurface(dc, rect, disabled ? look::kDisabledButton : pressed ? look::kPressedButton : look::kButton);
        return;
    }
    const int size = 13;
    const int x = rect.left + (rect.right - rect.left - size) / 2;
    const int y = rect.top + (rect.bottom - rect.top - size) / 2;
    const RECT box = {x, y, x + size, y + size};
    const COLORREF line = disabled ? look::kDisabledField : pressed ? look::kPressedButton.line : look::kMark;
    const COLORREF face = disabled  ? GetSysColor(COLOR_BTNFACE)
                          : pressed ? look::kPressedButton.face
                                    : GetSysColor(COLOR_WINDOW);
    const COLORREF mark = disabled ? look::kDisabledMark : look::kMark;
    const auto inner = [&](int less) { return RECT{x + less, y + less, x + size - less, y + size - less}; };
    if (state & DFCS_BUTTONRADIO) {
        DrawSmoothDisc(dc, box, line);
        DrawSmoothDisc(dc, inner(1), face);
        if (state & DFCS_CHECKED)
            DrawSmoothDisc(dc, inner(3), mark);
        return;
    }
    look::DrawSurface(dc, box, {face, line});
    if (state & DFCS_CHECKED && state & DFCS_BUTTON3STATE)
        look::FillColour(dc, inner(3), mark);
    else if (state & DFCS_CHECKED)
        DrawCheckMark(dc, box, mark);
}

} // namespace

void look::FillColour(HDC dc, const RECT& rect, COLORREF colour)
{
    const COLORREF former = SetDCBrushColor(dc, colour);
    FillRect(dc, &rect, GetStockObject(DC_BRUSH));
    SetDCBrushColor(dc, former);
}

void look::DrawSurface(HDC dc, const RECT& rect, const Surface& colours, int thickness)
{
    const COLORREF former = SetDCBrushColor(dc, colours.line);
    const HBRUSH brush = GetStockObject(DC_BRUSH);
    RECT inner = rect;
    for (int i = 0; i < thickness; ++i) {
        FrameRect(dc, &inner, brush);
        InflateRect(&inner, -1, -1);
    }
    SetDCBrushColor(dc, colours.face);
    if (inner.left < inner.right && inner.top < inner.bottom)
        FillRect(dc, &inner, brush);
    SetDCBrushColor(dc, former);
}

BOOL DrawEdge(HDC dc, RECT* rect, UINT edge, UINT flags)
{
    if (!rect || !GetObjectType(dc))
        return FALSE;
    RECT inner = *rect;
    const UINT sides = flags & BF_RECT;
    if (flags & BF_FLAT) {
        Ring(dc, inner, sides, COLOR_BTNSHADOW, COLOR_BTNSHADOW);
        Shrink(inner, sides);
    } else {
        if (edge & (BDR_RAISEDOUTER | BDR_SUNKENOUTER)) {
            const bool raised = edge & BDR_RAISEDOUTER;
            Ring(dc, inner, sides, raised ? COLOR_3DLIGHT : COLOR_BTNSHADOW,
                 raised ? COLOR_3DDKSHADOW : COLOR_BTNHIGHLIGHT);
            Shrink(inner, sides);
        }
        if (edge & (BDR_RAISEDINNER | BDR_SUNKENINNER)) {
            const bool raised = edge & BDR_RAISEDINNER;
            Ring(dc, inner, sides, raised ? COLOR_BTNHIGHLIGHT : COLOR_3DDKSHADOW,
                 raised ? COLOR_BTNSHADOW : COLOR_3DLIGHT);
            Shrink(inner, sides);
        }
    }
    if (flags & BF_MIDDLE)
        FillRect(dc, &inner, GetSysColorBrush(COLOR_BTNFACE));
    if (flags & BF_ADJUST)
        *rect = inner;
    return TRUE;
}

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
        look::FillColour(dc, *rect, pressed ? look::kMark : GetSysColor(COLOR_BTNFACE));
    else
        look::DrawSurface(dc, *rect, pressed ? look::kPressedButton : look::kButton);
    const bool inverse = pressed && state & DFCS_FLAT;
    DrawChevron(dc, *rect, DirectionOf(state),
                state & DFCS_INACTIVE ? look::kDisabledMark
                : inverse             ? RGB(255, 255, 255)
                                      : look::kMark);
    return TRUE;
}

} // namespace platform
