// A window that drops down under a field and holds the mouse until it closes, such as a list or a calendar. The field
// keeps the keyboard.
#pragma once

#include "gui/closing_click.h"
#include "gui/drop_frame.h"

namespace client {

class C_Gui_DropWindow : public CWnd, public I_Gui__FrameDialogChild, public I_Gui__FrameDialogOwner
{
public:
    ~C_Gui_DropWindow() override { Close(); }

    bool IsOpen() const { return mFrame != nullptr; }
    void Close();
    void Follow(const RECT& anchor); // the field has moved

protected:
    // `anchor` is the field on the screen. False: the window is open, or the same click has just closed it.
    bool Drop(const RECT& anchor, COLORREF frame, COLORREF back, bool isByClick = true);
    const RECT& GetAnchor() const { return mAnchor; }
    void PlaceAgain(); // after its size has changed
    virtual void OnClosed() {}

    // A mouse press outside of the window closes it, and also acts where it was made. True: it has closed.
    bool CloseWhenOutside(const POINT& pressed);
    // Whether that is so on the field itself, too. Usually such a press only closes the window.
    virtual bool LetsPressThrough(const POINT& /*onScreen*/) { return false; }
    void OnRButtonDown(UINT, CPoint point) override { CloseWhenOutside(point); }
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }

private:
    HWND GetChildWindow() const override { return m_hWnd; }
    RECT GetDropAnchor() const override { return mAnchor; }
    void OnDropAttached(C_Gui__FrameDialog& dialog) override;
    void OnDropShown(C_Gui__FrameDialog&) override { SetCapture(); }
    void OnDropTick() override;
    void OnDropClosed() override { OnClosed(); }
    COLORREF GetDropFrameColour() const override { return mFrameColour; }
    COLORREF GetDropBackColour() const override { return mBackColour; }
    CRect FindField() const;

    std::unique_ptr<C_Gui__FrameDialog> mFrame;
    C_ClosingClick mClosingClick;
    RECT mAnchor{};
    HWND mField = 0; // the window that has the keyboard
    CRect mFieldPlace;
    COLORREF mFrameColour = 0;
    COLORREF mBackColour = 0xFFFFFF;
};

} // namespace client
