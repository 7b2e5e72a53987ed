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
    uint32_t ApplyServerUpdate(C_Buffer& reader) override { return UpdateBehindTyping(*this, reader); }
    bool IsOwnWindow(HWND window) const override;
    bool UpdateFont() override;
    void Redraw() override;
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;

protected:
    virtual CWnd& GetEditWindow() = 0;
    virtual bool CreateEdit() = 0;
    virtual CRect PlaceEdit(const CRect& room) const { return room; } // edit lines apply the margins themselves
    virtual int32_t GetArrowWidth() const { return 0; }               // 0: the edit line has no arrows
    // Decides how wide a field is that is sized by its content.
    virtual C_StringU GetTextToFit() = 0;
    virtual int32_t GetFrameHeight() const { return HasFrameStyle() ? kFieldFrame : 0; }
    virtual bool HasButton() const { return true; }

    virtual void OpenDropDown(bool pressed) = 0; // pressed: the mouse button is still down
    virtual void CloseDropDown() = 0;

    void LayOut();
    void OnEditFocus(bool gained, HWND other);
    C_Fe__ComboboxButton& GetButton() { return mButton; }

    C_UnsentChoice mUnsentChoice{*this};

    bool HasHoverLook() const override { return HasStyle(kFieldHoverFrame); }
    void UpdateFocusMark() override { Redraw(); } // the mark also shows while the button has the focus
    void ApplyStyles(uint32_t oldAttributes) override;
    void QueueRedraw() override;
    CWnd* GetFocusPart() override { return &GetEditWindow(); }
    void OnSize(UINT type, int cx, int cy) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnNcPaint() override;
    void OnDestroy() override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override; // also called for the edit part and the button

private:
    C_Fe__ComboboxButton mButton;
    int32_t mContentHeight = 0;
};

} // namespace client
