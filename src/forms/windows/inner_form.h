// The form that fills the control's own window: menu bar, toolbar and root panel, without a frame.
#pragma once

#include "forms/windows/form_bars.h"
#include "forms/windows/form_window.h"

namespace client {

class C_Fe_OCXForm : public T_FormWindow<CWnd>
{
public:
    using T_FormWindow::T_FormWindow;

    // Reads the form's part of a dialog record. The form becomes a child of that window and takes its size.
    void CreateFromDialogRecord(C_Buffer& reader, HWND parentWindow);
    // The window of the form that the control shows now; 0: none.
    static HWND GetCurrentWindow();
    // To the window around the form: the width and height that it was made for.
    static constexpr UINT kSizeMessage = WM_USER + 87;
    static constexpr UINT kTitleMessage = WM_USER + 89; // to the same window: lParam is the form's caption

    void BecomeActive() override;
    void OnCreated(bool uiChanged) override;
    void ShowFormWindow(int command) override { ShowWindow(command); }
    void RequestClose(int32_t) override {} // the host closes the control
    void DestroyFormWindow() override;
    C_Gui__MenuBar* GetMenuBar() const override
    {
        return mBars.GetMenuBar() ? mBars.GetMenuBar() : C_Fe_FormBase::GetMenuBar();
    }

protected:
    virtual bool IsInControl() const { return true; }
    virtual void OnLaidOut() {}
    virtual void TakeKeyboardFromHost();

    POINT GetOrigin() const override;
    KeyAnswer DispatchKey(const S_ShortcutKey& key, HWND window) override;
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void FollowPlacement() override {} // a form in the control always fills it
    void FollowCaption() override;
    void FollowIcon() override {}
    void LayoutBars() override;
    void OnMenuChanged() override;

    BOOL PreTranslateMessage(MSG* message) override;
    void PostNcDestroy() override;
    void OnDestroy() override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnExitSizeMove() override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    void OnSetFocus(CWnd* former) override;
    int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) override;
    void OnClose() override {}

private:
    C_FormBars mBars{*this, C_FormBars::Completion::Complete};
    bool mbInMouseActivation = false;
};

} // namespace client
