// A combo box with two panels of the server: what the closed box shows, and the
// form that drops down.
#pragma once

#include "inputs/combo_button.h"

#include "forms/window_element.h"
#include "graphics/drawing/snapshot.h"
#include "gui/closing_click.h"
#include "gui/drop_dialog.h"

namespace client {

class C_Feme_SubmaskeCombobox : public T_WindowContainer<CWnd>,
                                public C_Gui__SnapshotEle,
                                private I_Gui__ComboLBoxDialog
{
public:
    C_Feme_SubmaskeCombobox(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool IsOwnWindow(HWND window) const override;
    void AddChild(C_Client__Element* child) override;
    void ResizeToContent() override;     // places the closed view
    void OnLayoutInvalidated() override; // what has dropped down may need another place
    bool MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height) override;

    void OpenDropDown();
    void CloseDropDown();

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    void QueueRedraw() override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnNcPaint() override;
    void UpdateFocusMark() override { RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME); }
    void AfterSnapshotPaint(HDC dc) override; // what has dropped down belongs into pictures of the form
    void OnDestroy() override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnParentNotify(UINT message, LPARAM lParam) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnSysKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;

private:
    void GetDropDownPlacement(RECT& field, SIZE& size) override;
    void OnDropDownClosed() override;
    void FollowContent();
    bool ClosesWith(const MSG& key) override;
    bool IsUnderGlass() const override;
    C_Client__PanelBase* GetPanelAt(int32_t index) const; // null when that child is no panel
    C_Client__PanelBase* GetClosedPanel() const { return GetPanelAt(0); }
    C_Client__PanelBase* GetDropDownPanel() const { return GetPanelAt(1); }

    C_Fe__ComboboxButton mButton;
    static constexpr int32_t kUnfoldingSteps = 6;
    C_Gui__ComboLBoxDialog mDialog{*this, kUnfoldingSteps};
    int32_t mDropDownWidth = 0;    // below 1: as wide as the combo box
    int32_t mDropDownHeight = 150; // -1: as high as its content
    C_ClosingClick mClosingClick;
};

} // namespace client
