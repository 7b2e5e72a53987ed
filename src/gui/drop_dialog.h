// The window that drops down under a field and shows another window, such as a form or a table, which takes the
// keyboard. It closes when the user activates another window.
#pragma once

#include "gui/drop_frame.h"
#include "gui/tooltip.h"

namespace client {

class I_Gui__ComboLBoxDialog
{
public:
    virtual ~I_Gui__ComboLBoxDialog() = default;

    // `field` is the field's place on the screen, `size` that of the window to show.
    virtual void GetDropDownPlacement(RECT& field, SIZE& size) = 0;
    virtual void OnDropDownClosed() = 0;                          // the hosted window is still in it
    virtual bool ClosesWith(const MSG& /*key*/) { return false; } // besides Escape
    virtual bool IsList() const { return false; } // a list to choose from; else a form with shortcuts of its own
    // True while a recorded test uses it: the user can't click into it, and activating another window does not close
    // it.
    virtual bool IsUnderGlass() const { return false; }
};

class C_Gui__ComboLBoxDialog : public CWnd, public C_Gui__TooltipDialogBase
{
public:
    // One step shows it at once; with more it unfolds.
    explicit C_Gui__ComboLBoxDialog(I_Gui__ComboLBoxDialog& owner, int32_t steps = 1)
        : mOwner(owner)
        , mSteps(steps)
    {
    }

    // The hosted window moves into this one. False: it closed at once.
    bool ShowDropDown(CWnd& ownerWindow, HWND hosted, COLORREF frame, COLORREF back);
    void RepositionDropDown();
    void EndUnfolding() { Unfold(mFinalPlace.Height()); }
    bool HasTips() const override { return !mOwner.IsList(); }

protected:
    void OnDestroy() override;
    void OnNcPaint() override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnTimer(UINT_PTR id) override;
    void OnSetFocus(CWnd* former) override;
    void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    BOOL PreTranslateMessage(MSG* message) override; // the form's keys work here, too

private:
    void Place();
    void Unfold(int32_t height);

    I_Gui__ComboLBoxDialog& mOwner;
    std::unique_ptr<C_Gui__Shadow> mShadow;
    std::unique_ptr<C_Gui__qTDGlassPanel> mGlass;
    const int32_t mSteps;
    CRect mFinalPlace;
    bool mbDropsUp = false;
    HWND mOwnerWindow = 0;
    HWND mHosted = 0;
    COLORREF mFrameColour = 0;
    COLORREF mBackColour = 0xFFFFFF;
};

} // namespace client
