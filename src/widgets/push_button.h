// The button that tells the server it was pressed.
#pragma once

#include "forms/form_base.h"
#include "forms/window_element.h"

#include "platform/controls/button.h"
#include "platform/framework/controls.h"

namespace client {

class C_Feme_PushButton : public T_WindowElement<CButton>, public C_Fe__Hotkey
{
public:
    C_Feme_PushButton(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow();
    void ReadGroups(C_Buffer& reader, uint32_t groups);

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    bool UpdateFont() override;

    char16_t GetKey() const override { return mHotkey; }
    C_Client__Element& GetHotkeyElement() override { return *this; }
    void Execute() override { OnClick(true); }

protected:
    void ApplyStyles(uint32_t oldAttributes) override;
    BOOL OnReflectedCommand(UINT code) override;
    void OnLButtonUp(UINT flags, CPoint point) override;

private:
    void OnClick(bool fromHotkey);

    C_StringU mCaption;
    char16_t mHotkey = 0;
    int32_t mExplicitHotkey = 0;
    int32_t mGraphicId = -1;
    int32_t mLastClick = -1; // the exchange in which it was told
};

} // namespace client
