#include "embedding/control_element.h"

#include "base/records/buffer.h"
#include "comm/commands.h"

#include "platform/system/errors.h"
#include "platform/system/system_values.h"

namespace client {

C_Feme_ActiveXControl::C_Feme_ActiveXControl(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, true)
    , mControl(reader, &form->GetController()->GetActivexController(), *this)
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
    GetController()->RegisterNewElement(this);
}

void C_Feme_ActiveXControl::CreateElementWindow()
{
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN | WS_TABSTOP, GetId());
}

void C_Feme_ActiveXControl::ReadGroups(C_Buffer& reader, uint32_t /*groups*/)
{
    mControl.Create(reader, m_hWnd);
    // Registered so that the form gets the keys that the control does not use.
    if (const HWND control = mControl.GetControlWindow())
        RegisterElementWindow(control, this, WindowRole::Inner);
}

void C_Feme_ActiveXControl::OnCreated(bool)
{
    const HRESULT error = mControl.GetCreationError();
    if (error == S_OK || mbFailureReported)
        return;
    C_Buffer* buffer = BeginEvent(COM_AX_Control_CreateFailed);
    if (!buffer)
        return;
    buffer->WriteInt32(error);
    buffer->WriteStringAutoU(C_StringU(SystemErrorText(static_cast<DWORD>(error))), true);
    mbFailureReported = true;
}

// --- The window around the control ----------------------------------------------------------------------------------

void C_Feme_ActiveXControl::OnSize(UINT type, int cx, int cy)
{
    CWnd::OnSize(type, cx, cy);
    mControl.Move({0, 0, cx, cy});
}

// Fills the area that the control leaves free, or all of it when there is no control.
void C_Feme_ActiveXControl::OnPaint()
{
    CPaintDC dc(this);
    RECT area;
    GetClientRect(&area);
    const C_Client__Element* parent = GetParentElement();
    dc.FillRect(&area, mBackground.Get(parent ? parent->GetBackColor() : GetBackColor()));
}

void C_Feme_ActiveXControl::OnSetFocus(CWnd* former)
{
    CWnd::OnSetFocus(former);
    if (const HWND control = mControl.GetControlWindow())
        platform::SetFocus(control);
}

// A click into the control gives the focus to this element and the keyboard to the control. Input in the former element
// is sent to the server first, so that a menu of the control works with it.
void C_Feme_ActiveXControl::BecomeFocused()
{
    const HWND control = mControl.GetControlWindow();
    if (control && !platform::IsChild(m_hWnd, platform::GetFocus()))
        platform::SetFocus(control);
    if (GetController()->GetFocusedElement() != this)
        OnFocusChange(nullptr);
}

void C_Feme_ActiveXControl::OnParentNotify(UINT message, LPARAM lParam)
{
    CWnd::OnParentNotify(message, lParam);
    if (message == WM_LBUTTONDOWN)
        BecomeFocused();
}

int C_Feme_ActiveXControl::OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message)
{
    BecomeFocused();
    return CWnd::OnMouseActivate(topLevel, hitTest, message);
}

void C_Feme_ActiveXControl::OnDestroy()
{
    UnregisterElementWindow(mControl.GetControlWindow(), WindowRole::Inner);
    mControl.Close();
    CWnd::OnDestroy();
}

} // namespace client
