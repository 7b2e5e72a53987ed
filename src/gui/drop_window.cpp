#include "gui/drop_window.h"

namespace client {

bool C_Gui_DropWindow::Drop(const RECT& anchor, COLORREF frame, COLORREF back, bool isByClick)
{
    if (IsOpen() || (isByClick && !C_Gui__FrameDialog::MayOpen(*this)))
        return false;
    mAnchor = anchor;
    mFrameColour = frame;
    mBackColour = back;
    mFrame = std::make_unique<C_Gui__FrameDialog>(*this, *this);
    if (!mFrame->CreateDropDownWindow())
        mFrame.reset();
    return IsOpen();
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

bool C_Gui_DropWindow::CloseWhenOutside(const POINT& pressed)
{
    const CRect client = ClientRect();
    if (PtInRect(&client, pressed))
        return false;
    Close();
    return true;
}

} // namespace client
