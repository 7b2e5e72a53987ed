// Edges and the small pictures that controls are made of.
#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/system/system_values.h"
#include "platform/window/painting.h"

#include <algorithm>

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

// A triangle of rows that grow by two pixels.
void Arrow(HDC dc, const RECT& rect, UINT direction, COLORREF colour)
{
    const int size = std::max<int>(2, std::min<int>(rect.right - rect.left, rect.bottom - rect.top) / 4);
    const int x = (rect.left + rect.right) / 2;
    const int y = (rect.top + rect.bottom) / 2;
    const HBRUSH brush = CreateSolidBrush(colour);
    for (int i = 0; i < size; ++i) {
        const int from = i - size / 2;
        RECT line;
        switch (direction) {
        case DFCS_SCROLLUP: line = {x - i, y + from, x + i + 1, y + from + 1}; break;
        case DFCS_SCROLLLEFT: line = {x + from, y - i, x + from + 1, y + i + 1}; break;
        case DFCS_SCROLLRIGHT: line = {x - from, y - i, x - from + 1, y + i + 1}; break;
        default: line = {x - i, y - from, x + i + 1, y - from + 1}; break;
        }
        FillRect(dc, &line, brush);
    }
    DeleteObject(brush);
}

void CheckMark(HDC dc, const RECT& box, COLORREF colour)
{
    const HPEN pen = CreatePen(PS_SOLID, 1, colour);
    const HGDIOBJ former = SelectObject(dc, pen);
    const int x = (box.left + box.right) / 2 - 4;
    const int y = (box.top + box.bottom) / 2 - 1;
    for (int i = 0; i < 2; ++i) {
        MoveToEx(dc, x + 1, y + i, nullptr);
        LineTo(dc, x + 3, y + 2 + i);
        LineTo(dc, x + 8, y - 3 + i);
    }
    SelectObject(dc, former);
    DeleteObject(pen);
}

void ButtonPicture(HDC dc, RECT& rect, UINT state)
{
    const bool disabled = state & DFCS_INACTIVE;
    const bool pressed = state & DFCS_PUSHED;
    const COLORREF mark = GetSysColor(disabled ? COLOR_GRAYTEXT : COLOR_WINDOWTEXT);
    if (state & DFCS_BUTTONPUSH) {
        FillRect(dc, &rect, GetSysColorBrush(COLOR_BTNFACE));
        if (state & DFCS_FLAT)
            FrameRect(dc, &rect, GetSysColorBrush(COLOR_BTNSHADOW));
        else
            DrawEdge(dc, &rect, pressed ? EDGE_SUNKEN : EDGE_RAISED, BF_RECT);
        return;
    }
    const int size = 13;
    const int x = rect.left + (rect.right - rect.left - size) / 2;
    const int y = rect.top + (rect.bottom - rect.top - size) / 2;
    RECT box = {x, y, x + size, y + size};
    const HBRUSH inside = GetSysColorBrush(disabled || pressed ? COLOR_BTNFACE : COLOR_WINDOW);
    const HPEN line = CreatePen(PS_SOLID, 1, GetSysColor(disabled ? COLOR_BTNSHADOW : COLOR_3DDKSHADOW));
    const HGDIOBJ formerPen = SelectObject(dc, line);
    const HGDIOBJ formerBrush = SelectObject(dc, inside);
    if (state & DFCS_BUTTONRADIO) {
        Ellipse(dc, box.left, box.top, box.right, box.bottom);
        if (state & DFCS_CHECKED) {
            const HBRUSH dot = CreateSolidBrush(mark);
            SelectObject(dc, dot);
            Ellipse(dc, box.left + 3, box.top + 3, box.right - 3, box.bottom - 3);
            SelectObject(dc, inside);
            DeleteObject(dot);
        }
    } else {
        Rectangle(dc, box.left, box.top, box.right, box.bottom);
        if (state & DFCS_CHECKED)
            CheckMark(dc, box, mark);
    }
    SelectObject(dc, formerPen);
    SelectObject(dc, formerBrush);
    DeleteObject(line);
}

} // namespace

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
            Ring(dc, inner, sides, raised ? COLOR_3DLIGHT : COLOR_BTNSHADOW, raised ? COLOR_3DDKSHADOW : COLOR_BTNHIGHLIGHT);
            Shrink(inner, sides);
        }
        if (edge & (BDR_RAISEDINNER | BDR_SUNKENINNER)) {
            const bool raised = edge & BDR_RAISEDINNER;
            Ring(dc, inner, sides, raised ? COLOR_BTNHIGHLIGHT : COLOR_3DDKSHADOW, raised ? COLOR_BTNSHADOW : COLOR_3DLIGHT);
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
    FillRect(dc, rect, GetSysColorBrush(state & DFCS_PUSHED ? COLOR_BTNSHADOW : COLOR_BTNFACE));
    if (!(state & DFCS_FLAT))
        FrameRect(dc, rect, GetSysColorBrush(COLOR_3DLIGHT));
    Arrow(dc, *rect, state & 0xF, GetSysColor(state & DFCS_INACTIVE ? COLOR_BTNSHADOW : COLOR_3DDKSHADOW));
    return TRUE;
}

} // namespace platform
