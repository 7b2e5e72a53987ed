#include "gui/drop_window.h"

#include "platform/window/input.h"
#include "platform/window/key_use.h"
#include "platform/window/typed_ahead.h"

namespace client {

bool C_Gui_DropWindow::Drop(const RECT& anchor, COLORREF frame, COLORREF back, bool isByClick)
{
    if (IsOpen() || (isByClick && std::exchange(mClosingClick, {}).IsGoingOn()))
        return false;
    platform::UseKey(); // if a key opens it
    mAnchor = anchor;
    mField = platform::GetFocus();
    mFieldPlace = FindField();
    mFrameColour = frame;
    mBackColour = back;
    mFrame = std::make_unique<C_Gui__FrameDialog>(*this, *this);
    mFrame->CreateDropDownWindow();
    return true;
}

CRect C_Gui_DropWindow::FindField() const
{
    CRect place;
    platform::GetWindowRect(mField, &place);
    return place;
}

// The window manager can move the window around the field, and a new size or the server can move the field in it.
void C_Gui_DropWindow::OnDropTick()
{
    const CRect now = FindField();
    if (now.IsRectEmpty()) // it is out of sight
        return;
    CRect anchor = mAnchor;
    anchor.OffsetRect(now.left - mFieldPlace.left, now.top - mFieldPlace.top);
    Follow(anchor);
}

void C_Gui_DropWindow::Follow(const RECT& anchor)
{
    mFieldPlace = FindField();
    if (CRect(anchor) == CRect(mAnchor))
        return;
    mAnchor = anchor;
    CRect former, now;
    platform::GetWindowRect(m_hWnd, &former);
    PlaceAgain();
    platform::GetWindowRect(m_hWnd, &now);
    platform::MoveWaitingClicks(m_hWnd, {now.left - former.left, now.top - former.top});
}

void C_Gui_DropWindow::PlaceAgain()
{
    if (mFrame)
        mFrame->Place();
}

void C_Gui_DropWindow::OnDropAttached(C_Gui__FrameDialog& dialog)
{
    CreateEx(0, nullptr, nullptr, WS_CHILD, 0, 0, 0, 0, dialog.m_hWnd, 0);
}

void C_Gui_DropWindow::Close()
{
    const std::unique_ptr<C_Gui__FrameDialog> frame = std::move(mFrame);
    if (!frame)
        return;
    if (platform::GetCapture() == m_hWnd)
        ReleaseCapture();
    frame->DestroyWindow();
}

// Sends a mouse press on to the window of this thread that lies there now.
static void PassPressOn(UINT message, const POINT& onScreen)
{
    const HWND window = platform::WindowFromPoint(onScreen);
    CPoint point = onScreen;
    CRect client;
    const bool isOther = platform::IsPointerElsewhere(); // the mouse is over a window of another program
    if (!window || isOther || GetWindowThreadProcessId(window, nullptr) != GetCurrentThreadId())
        return;
    platform::ScreenToClient(window, &point);
    platform::GetClientRect(window, &client);
    const WPARAM button = message == WM_LBUTTONDOWN ? MK_LBUTTON : MK_RBUTTON;
    if (client.PtInRect(point))
        platform::PostMessage(window, message, button,
                              MAKELPARAM(static_cast<unsigned>(point.x), static_cast<unsigned>(point.y)));
}

bool C_Gui_DropWindow::CloseWhenOutside(const POINT& pressed, UINT message)
{
    const CRect client = ClientRect();
    if (PtInRect(&client, pressed))
        return false;
    CPoint onScreen = pressed;
    ClientToScreen(&onScreen);
    const bool goesOn = LetsPressThrough(onScreen);
    mClosingClick.Note();
    Close();
    if (goesOn)
        PassPressOn(message, onScreen);
    return true;
}

} // namespace client
