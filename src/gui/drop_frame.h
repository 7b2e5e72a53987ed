// The window that drops down under a field: a list, a calendar. It never takes the focus from the field, and keeps the
// mouse for what it shows, so that a click elsewhere can close it.
#pragma once

#include "gui/shadow.h"

#include "platform/framework/wnd.h"

#include <memory>

namespace client {

class C_Gui__FrameDialog;

// The place for `size` below a field, flush with its right edge, or above it where the screen ends. It includes a frame
// of one pixel.
CRect PlaceDropDown(const RECT& field, const SIZE& size, bool& dropsUp);

// The owner, which says where the window drops down. It is told what happens to it.
class I_Gui__FrameDialogOwner
{
public:
    virtual ~I_Gui__FrameDialogOwner() = default;

    virtual RECT GetDropAnchor() const = 0;                        // the field on the screen
    virtual SIZE GetDropSize() const = 0;                          // of what is shown
    virtual void OnDropAttached(C_Gui__FrameDialog& /*dialog*/) {} // the child makes its window in the dialog now
    virtual void OnDropShown(C_Gui__FrameDialog& /*dialog*/) {}
    virtual void OnDropTick() {} // called again and again while it is open
    virtual void OnDropClosed() = 0;
    virtual COLORREF GetDropFrameColour() const = 0;
    virtual COLORREF GetDropBackColour() const = 0;
};

// What the window shows.
class I_Gui__FrameDialogChild
{
public:
    virtual ~I_Gui__FrameDialogChild();
    virtual HWND GetChildWindow() const = 0;

private:
    friend class C_Gui__FrameDialog;
    C_Gui__FrameDialog* mDialog = nullptr;
};

class C_Gui__FrameDialog : public CWnd
{
public:
    C_Gui__FrameDialog(I_Gui__FrameDialogOwner& owner, I_Gui__FrameDialogChild& child);
    ~C_Gui__FrameDialog() override;

    void CreateDropDownWindow();
    void Place(); // again, where and as large as the owner says now
    bool DropsUp() const { return mbDropsUp; }

protected:
    int OnCreate(CREATESTRUCT* create) override;
    void OnDestroy() override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    void OnNcPaint() override;
    int OnMouseActivate(CWnd*, UINT, UINT) override { return MA_NOACTIVATE; }
    void OnTimer(UINT_PTR id) override;

private:
    friend class I_Gui__FrameDialogChild;

    I_Gui__FrameDialogOwner& mOwner;
    I_Gui__FrameDialogChild* mChild; // null once it is gone
    std::unique_ptr<C_Gui__Shadow> mShadow;
    bool mbDropsUp = false;
};

// An invisible panel that lies over a window and takes the mouse from it.
class C_Gui__qTDGlassPanel : public CWnd
{
protected:
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
};
void SetGlassPanelVisible(HWND window, bool show, std::unique_ptr<C_Gui__qTDGlassPanel>& panel);

} // namespace client
