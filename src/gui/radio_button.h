// The window of radio buttons and check boxes: an indicator, a caption, and a value that the mouse changes. Derived
// classes choose the look.
#pragma once

#include "gui/indicators.h"
#include "gui/text_fit.h"

#include "gui/lengths.h"

#include "platform/framework/wnd.h"

namespace client {

class C_GDIImage;

inline constexpr WidgetLength kOwnImageGap{7}; // between a picture in place of the indicator and the caption

struct S_RadioButtonLook
{
    IndicatorLook indicator = IndicatorLook::Plain;
    COLORREF fore = 0;
    COLORREF back = 0xFFFFFF;
    COLORREF frame = 0xFFFFFFFF;
    HFONT font = 0;
    RECT padding{};
    UINT verticalAlignment = DT_VCENTER; // when there is more room than one line needs
    bool hidesFocusRect = false;
    bool usesThemeImages = false; // in place of a drawn indicator
    COLORREF disabledFore = 0x808080;
};

class C_Gui_RadioButton : public CWnd
{
public:
    int32_t GetValue() const { return mValue; }
    bool IsCaptionCut() const; // with or without "..." at its end

protected:
    // --- Answered by derived classes ---

    virtual S_RadioButtonLook GetLook() const = 0;
    virtual C_StringU GetCaption() const = 0;
    virtual void OnValueChanged() = 0; // by the user
    // A picture in place of the indicator; null: none. Without `normalLook` it is for disabled and pressed buttons.
    virtual C_GDIImage* GetOwnImage(bool /*normalLook*/) const { return nullptr; }
    virtual bool IsLocked() const { return false; } // the user can't change the value

    void SetValue(int32_t value);
    int32_t NextValue() const;
    bool IsPressed() const { return mbCaptured; }
    // Hides a press that has not ended, or shows it again.
    void TogglePress()
    {
        mbCaptured = !mbCaptured;
        std::swap(mValue, mFormerValue);
    }
    void ForgetFit() { mFit.Clear(); }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    bool mbCheckBox = true;
    bool mbThreeStates = false;
    bool mbMultiLine = false;
    bool mbEllipsis = false;

private:
    void Paint(HDC dc);
    RECT GetInnerRect(const S_RadioButtonLook& look) const;
    RECT GetCaptionRect(const S_RadioButtonLook& look, const C_GDIImage* ownImage) const;
    bool IsNormalLook() const { return IsWindowEnabled() && !(mbCaptured && mbInside); }
    C_GDIImage* GetThemeImage(bool normalLook) const;
    S_Indicator GetIndicator(const S_RadioButtonLook& look) const;
    void PaintCaption(HDC dc, const RECT& rect, const S_RadioButtonLook& look, UINT alignment);
    void PaintFocusMark(HDC dc, const RECT& rect, SIZE text, UINT alignment) const;
    void SetHot(bool hot);
    void BeginPress();
    void EndPress(POINT point);

    int32_t mValue = 0;
    int32_t mFormerValue = 0; // comes back when the button is released outside
    bool mbCaptured = false;
    bool mbInside = false;
    bool mbHot = false; // the mouse is over it
    S_TextFitCache mFit;
};

} // namespace client
