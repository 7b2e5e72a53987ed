// A form that docks: the user can tear it off, let it float, and dock it elsewhere.
#pragma once

#include "forms/windows/docking_frame.h"
#include "forms/windows/form_bars.h"
#include "forms/windows/form_window.h"

namespace client {

class C_Fe_DockingForm : public T_FormWindow<C_DockingFrameWnd>
{
public:
    using T_FormWindow::T_FormWindow;

    // Reads the form's part of its record.
    void ReadCreateRecord(C_Buffer& reader, CFrameWnd& owner);

    void OnDockingActivation(bool active) override;
    void OnCreated(bool uiChanged) override;
    void ShowFormWindow(int command) override { ShowBar(command); }
    void FitFormToContent(int32_t width, int32_t height) override;
    void RequestClose(int32_t argument) override { SendCloseRequest(argument); }
    void DestroyFormWindow() override;
    void QueryFormInfo(C_Buffer& answer) const override;
    // Only moves a floating window; a docked one stays.
    void ExecuteWindowOperation(int32_t operation);
    C_Gui__MenuBar* GetMenuBar() const override
    {
        return mBars.GetMenuBar() ? mBars.GetMenuBar() : C_Fe_FormBase::GetMenuBar();
    }

protected:
    const CWnd* GetOuterWindow() const override;
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void FollowModality(bool) override {}
    void FollowPlacement() override;
    void FollowCaption() override { SetTitle(mCaption.GetText()); }
    void FollowFlags() override;
    void LayoutBars() override;
    void OnMenuChanged() override;
    void OnMenuFlagChanged() override { mBars.OpenPending(); }
    void OnMenuUnchanged() override { mBars.OpenPending(); }

    void OnFrameActivated(bool active) override;
    void OnCloseRequest() override { RequestClose(0); }
    void OnNewPlace(bool floating) override;
    void FocusContent() override { SetActiveForm(); }
    bool GetFrameColours(COLORREF& light, COLORREF& dark) const override;

    BOOL PreTranslateMessage(MSG* message) override;
    void PostNcDestroy() override;
    void OnDestroy() override;
    void OnSize(UINT type, int cx, int cy) override;
    int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) override;
    void OnSetFocus(CWnd* former) override;

private:
    S_Placement ComputePlacement();
    void SetPlacement(const S_Rect4& window, bool hasSize = true); // the form floats there
    void SetSizes(CSize content);
    S_WindowFrame MeasureFrame() const; // around the floating form

    C_FormBars mBars{*this, C_FormBars::Completion::Asks};
    int32_t mBarRoom = 0; // height of the bars above the content
};

} // namespace client
