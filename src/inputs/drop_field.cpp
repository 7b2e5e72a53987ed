#include "inputs/drop_field.h"

#include "forms/layout/geometry.h"

#include "graphics/drawing/fonts.h"

#include "platform/controls/button.h"
#include "platform/system/system_values.h"

namespace client {

C_DropField::C_DropField(C_Buffer& reader, C_Client__Form* form)
    : T_HoverElement(reader, form, true)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
    , mButton(*this)
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_WINDOW);
    GetController()->RegisterFormatElement(this);
}

void C_DropField::CreateElementWindow()
{
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    CheckCreated(mButton.CreateFor(*this));
    CheckCreated(CreateEdit());
    RegisterElementWindow(GetEditWindow().m_hWnd, this, WindowRole::Inner);
}

void C_DropField::OnDestroy()
{
    CloseDropDown();
    UnregisterElementWindow(GetEditWindow().m_hWnd, WindowRole::Inner);
    T_HoverElement::OnDestroy();
}

bool C_DropField::IsOwnWindow(HWND window) const
{
    return window && (window == m_hWnd || platform::IsChild(m_hWnd, window));
}

// --- Place and size -------------------------------------------------------------------------------------------------

bool C_DropField::UpdateFont()
{
    const bool changed = FollowFont(*this, GetFrameHeight(), mContentHeight);
    if (m_hWnd)
        GetEditWindow().SetFont(C_Client__Element::GetFont());
    LayOut();
    QueueRedraw();
    return changed;
}

bool C_DropField::MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    width = 0;
    height = mContentHeight;
    if (asked.horizontal)
        width = MeasureTextWidth(GetTextToFit(), C_Client__Element::GetFont()) + GetArrowWidth() + kFieldFrame +
                GetSystemMetrics(SM_CXVSCROLL) + GetFrameHeight();
    ClampContentSize(*this, width, height);
    return true;
}

void C_DropField::OnSize(UINT type, int cx, int cy)
{
    T_HoverElement::OnSize(type, cx, cy);
    LayOut();
}

void C_DropField::LayOut()
{
    if (!mButton.m_hWnd || !GetEditWindow().m_hWnd)
        return;
    CRect room = ClientRect();
    mButton.ShowWindow(HasButton() ? SW_SHOWNA : SW_HIDE);
    if (HasButton())
        room.right = mButton.LayOut(room);
    const CRect place = PlaceEdit(room);
    GetEditWindow().SetWindowPos(0, place.left, place.top, place.Width(), place.Height(),
                                 // SWP_FRAMECHANGED: the margins may have changed
                                 SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

// --- Look -----------------------------------------------------------------------------------------------------------

void C_DropField::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__Element::ApplyStyles(oldAttributes);
    GetEditWindow().EnableWindow(IsInsideEnabled());
    mButton.EnableWindow(IsInsideEnabled() && !IsInsideReadOnly());
    if (!IsOpenToInput(*this))
        CloseDropDown();
    LayOut();
    QueueRedraw();
}

void C_DropField::QueueRedraw()
{
    T_HoverElement::QueueRedraw();
    if (!m_hWnd)
        return;
    GetEditWindow().RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME);
    mButton.Invalidate(FALSE);
}

void C_DropField::OnPaint()
{
    CPaintDC dc(this);
    PaintChildrenBackground(m_hWnd, dc.m_hDC, GetStateBackColor(kEditorColours));
}

void C_DropField::OnNcPaint()
{
    CWindowDC dc(this);
    if (!HasFrameStyle())
        return;
    DrawBorder(kEditorColours, dc.m_hDC, platform::GetFocus());
    mButton.PaintSurround(dc.m_hDC);
    PaintHoverFrame(dc.m_hDC);
}

BOOL C_DropField::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    NoteMouse();
    return T_HoverElement::OnSetCursor(window, hitTest, message);
}

// --- Button and keyboard --------------------------------------------------------------------------------------------

// The user has clicked on the margin of a date.
void C_DropField::OnLButtonDown(UINT flags, CPoint point)
{
    T_HoverElement::OnLButtonDown(flags, point);
    GetEditWindow().SetFocus();
}

BOOL C_DropField::OnCommand(WPARAM wParam, LPARAM lParam)
{
    if (LOWORD(wParam) != C_Fe__ComboboxButton::kId || HIWORD(wParam) != BN_CLICKED)
        return T_HoverElement::OnCommand(wParam, lParam);
    OpenDropDown(false);
    return TRUE;
}

void C_DropField::OnEditFocus(bool gained, HWND other)
{
    if (gained && GetController()->AreFocusReportsOn())
        OnFocusChange(nullptr);
    else if (!gained && other != m_hWnd)
        CloseDropDown();
    UpdateFocusMarks(*this);
}

void C_DropField::Redraw()
{
    C_Client__Element::Redraw();
    GetEditWindow().RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME); // RDW_FRAME: the margins, too
}

} // namespace client
