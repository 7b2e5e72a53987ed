// The tooltip of a form. It shows the tips of the elements that have a text for it.
#pragma once

#include "gui/tooltip.h"

namespace client {

class C_Fe_FormBase;

// What elements need of a form's tooltip.
class I_FormToolTip
{
public:
    virtual ~I_FormToolTip() = default;

    virtual void AddTool(HWND window) = 0;
    virtual void RemoveTool(HWND window) = 0;
    virtual void Hide() = 0;
    // Shows a tip at a point of the screen. `stays`: until the user does something.
    virtual void ShowTipAt(const C_StringU& text, const POINT& place, bool stays = false) = 0;
    virtual void ShowMenuTip(const C_StringU& text) = 0; // of the selected item; empty: none
    // For windows with many parts, and for tips of a special look.
    virtual C_Gui_ToolTip& GetWindow() = 0;
};

class C_FormToolTip : public I_FormToolTip, private C_Gui_TooltipLister
{
public:
    explicit C_FormToolTip(C_Fe_FormBase& form)
        : mForm(form)
    {
    }

    void AddTool(HWND window) override { mToolTip.AddTool(window); }
    void RemoveTool(HWND window) override { mToolTip.RemoveTool(window); }
    void Hide() override { mToolTip.HideTip(); }
    void ShowTipAt(const C_StringU& text, const POINT& place, bool stays) override
    {
        mToolTip.ShowTipAt(text, place, stays);
    }
    void ShowMenuTip(const C_StringU& text) override { mToolTip.ShowMenuTip(text); }
    C_Gui_ToolTip& GetWindow() override { return mToolTip; }

private:
    HWND GetTipParent() const override;
    C_StringU GetTipText(HWND tool) override;
    bool GetTipFont(HWND tool, LOGFONT& font) override;
    C_GDIImage* GetTipImage(int32_t id, const SIZE& size) override;
    C_StringU GetTipPrefix() const override;
    bool AreTipsAllowed() const override;
    UINT GetTipDelay() const override;
    UINT GetAutoPopTime() const override;
    HWND GetToolAt(const POINT& point) const override;
    void CompleteTip(S_ToolTipInfo& tip, const POINT& place) override;

    C_Fe_FormBase& mForm;
    C_Gui_ToolTip mToolTip{*this};
};

} // namespace client
