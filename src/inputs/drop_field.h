// The fields from which something drops down: an edit part with a button beside it, in one window. The kinds add the
// edit part, and what drops down.
#pragma once

#include "inputs/combo_button.h"
#include "inputs/field_element.h"

#include "forms/context_menu.h"
#include "forms/unsent_choice.h"
#include "widgets/hover_element.h"

namespace client {

class C_DropField : public T_HoverElement<CWnd>, public C_Client__ContextMenu
{
public:
    C_DropField(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override;
    bool IsOwnWindow(HWND window) const override;
    bool UpdateFont() override;
    void Redraw() override;
    bool CanMeasureContent() const override { return true; }
    bool MeasureContentSize(bool horizontal, bool vertical, int32_t givenWidth, int32_t givenHeight, int32_t& width,
                            int32_t& height) override;

protected:
    virtual CWnd& GetEditWindow() = 0;
    virtual bool CreateEdit() = 0;
    virtual CRect PlaceEdit(const CRect& room) const { return room; } // edit lines keep their distances themselves
    virtual int32_t GetArrowWidth() const { return 0; }               // of a line that has arrows
    virtual C_StringU GetTextToFit() = 0;                             // when the field is as wide as its content
    virtual int32_t GetFrameHeight() const { return HasFrameStyle() ? kFieldFrame : 0; }
    virtual bool HasButton() const { return true; }

    virtual void OpenDropDown(bool pressed) = 0; // the mouse button is still down
    virtual void CloseDropDown() = 0;

    void LayOut();
    void OnEditFocus(bool gained, HWND other);
    C_Fe__ComboboxButton& GetButton() { return mButton; }

    C_UnsentChoice mUnsentChoice{*this};

    bool HasHoverLook() const override { return HasStyle(kFieldHoverFrame); }
    void UpdateFocusMark() override { Redraw(); } // also when it is on the button
    void ApplyStyles(uint32_t oldAttributes) override;
    void QueueRedraw() override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnNcPaint() override;
    void OnDestroy() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override; // also over the parts

private:
    C_Fe__ComboboxButton mButton;
    int32_t mContentHeight = 0;
};

} // namespace client
