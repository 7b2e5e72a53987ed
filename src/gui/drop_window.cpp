/*
 * Drops a window under a field, moves it along with the field and closes it when the mouse is
 * pressed outside. Drop() creates a frame dialog, which calls back to have this window created as
 * its child and to let OnDropTick() compare the field's place with the last known one. Owning
 * mFrame is what makes the window open.
 */
#include "gui/drop_window.h"

#include "platform/window/input.h"
#include "platform/window/key_use.h"
#include "platform/window/typed_ahead.h"

namespace client {

bool C_Gui_DropWindow::Drop(const RECT& anchor, COLORREF frame, COLORREF back, bool isByClick)
{
    // The exchange uses up the noted click, so it can keep the window from opening only once.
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
    // Taking the frame out first makes IsOpen() false while the window is destroyed, so a nested
    // call of Close() returns at once.
    const std::unique_ptr<C_Gui__FrameDialog> frame = std::move(mFrame);
    if (!frame)
        return;
    if (platform::GetCapture() == m_hWnd)
        ReleaseCapture();
    frame->DestroyWindow();
}

bool C_Gui_DropWindow::CloseWhenOutside(const POINT& pressed)
{
    const CRect client = ClientRect();
    if (PtInRect(&client, pressed))
        return false;
    CPoint onScreen = pressed;
    ClientToScreen(&onScreen);
    const bool isBeside = !PtInRect(&mAnchor, onScreen);
    // Noted before closing, so that Drop() can recognise this click if the field handles it as
    // well.
    mClosingClick.Note();
    if (isBeside)
        platform::RepeatPress();
    if (LetsPressThrough(onScreen) && !isBeside) // this can already close the window
        platform::RepeatPress();
    Close();
    return true;
}

} // namespace client
