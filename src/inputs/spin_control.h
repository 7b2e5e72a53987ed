// A whole number between two bounds, typed or changed with arrows.
#pragma once

#include "forms/unsent_choice.h"
#include "forms/window_element.h"

#include "gui/typed_number.h"
#include "gui/way_back.h"
#include "platform/framework/controls.h"

namespace client {

class C_Feme_Spincontrol : public T_WindowElement<CWnd>
{
public:
    C_Feme_Spincontrol(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool IsOwnWindow(HWND window) const override;
    bool SendChangedValue(C_Client__Element* cause, ValueTime time) override;
    bool UpdateFont() override;
    void Redraw() override;
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;
    void WriteXmlContent(C_XmlString& xml) const override;

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    CWnd* GetFocusPart() override { return &mEdit; }
    void OnSize(UINT type, int cx, int cy) override;
    void OnDestroy() override;
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind) override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; } // the edit line and the arrows cover the whole window

private:
    class C_Fe__SpinEdit : public CEdit
    {
    public:
        explicit C_Fe__SpinEdit(C_Feme_Spincontrol& owner)
            : mOwner(owner)
        {
        }

        // --- Asked by T_TypedNumber ---

        C_StringU GetText() const { return C_StringU(std::u16string_view(GetWindowText())); }
        S_Selection GetSelection() const;
        bool IsNumberSelected() const;
        std::optional<std::u16string> Read(std::u16string_view text) const; // without a sign
        void Enter(std::u16string_view number);
        void Type(char16_t key);
        void Backspace() { CEdit::OnChar(VK_BACK, 1, 0); }

    protected:
        void OnChar(UINT character, UINT repeat, UINT flags) override;
        void OnLButtonDown(UINT flags, CPoint point) override;
        void OnLButtonDblClk(UINT flags, CPoint point) override;
        void OnSetFocus(CWnd* former) override;
        void OnKillFocus(CWnd* next) override;
        void OnNcPaint() override;
        BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

    private:
        C_Feme_Spincontrol& mOwner;
        T_TypedNumber<C_Fe__SpinEdit> mTyped;
        C_Gui_WayBack mWayBack;
    };
    class C_Fe__SpinButton : public CSpinButtonCtrl
    {
    public:
        explicit C_Fe__SpinButton(C_Feme_Spincontrol& owner)
            : mOwner(owner)
        {
        }

    protected:
        void OnLButtonUp(UINT flags, CPoint point) override;

    private:
        C_Feme_Spincontrol& mOwner;
    };

    void SetRange(int32_t minimum, int32_t maximum);
    void SetPositionClamped(int32_t position);
    void SendPosition();
    void CentreNumber();

    C_Fe__SpinEdit mEdit{*this};
    C_Fe__SpinButton mButton{*this};
    int32_t mLastPosition = -1; // the number that the server knows
    bool mbTyped = false;       // since then, perhaps the same number again
    C_UnsentChoice mUnsentChoice{*this};
};

} // namespace client
