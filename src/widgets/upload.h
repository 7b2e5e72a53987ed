// Files of this machine for the server: the user chooses one, and all of it goes out in one event. Buttons, captions
// and pictures can offer that, and there is a button that does nothing else.
#pragma once

#include "forms/window_element.h"
#include "forms/windows/form_base.h"
#include "gui/button.h"

namespace client {

// Asks for a file, unless the element is read-only.
void ChooseAndUpload(C_Client__Element& element);
// If the file cannot be read as a whole, the server gets a name that says so. If it is too large, only the user is
// told.
void UploadFile(const C_Client__Element& element, const C_StringU& path);

class C_Feme_UploadWidget : public T_WindowElement<C_Gui_Button>, public C_Fe__Hotkey
{
public:
    C_Feme_UploadWidget(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override;

    C_StringU GetCaption() const override { return C_Gui_Button::GetCaption(); }
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;

    char16_t GetKey() const override { return 0; }
    C_Client__Element& GetHotkeyElement() override { return *this; }
    void Execute() override { ChooseAndUpload(*this); }

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    S_ButtonLook GetLook() const override;
    BOOL OnReflectedCommand(UINT code) override;
};

} // namespace client
