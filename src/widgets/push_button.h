// The button that tells the server it was pressed. It has a caption, a picture, an underlined letter, and another look
// while the mouse is over it. A button that the server lets fire when busy keeps a click that comes during a wait until
// it is asked.
#pragma once

#include "forms/server_command.h"
#include "forms/windows/form_base.h"
#include "gui/button.h"
#include "widgets/hover_element.h"

namespace client {

class C_Feme_PushButton : public T_HoverElement<C_Gui_Button>, public C_Fe__Hotkey
{
public:
    C_Feme_PushButton(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

    bool UpdateFont() override;
    C_StringU GetTooltipText() const override;
    void WriteXmlContent(C_XmlString& xml) const override;
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;

    char16_t GetKey() const override { return mHotkey; }
    C_Client__Element& GetHotkeyElement() override { return *this; }
    void Execute() override { OnClick(true); }

    void SetFireWhenBusy(bool fires);
    bool HasFiredWhenBusy() const { return mPress == Press::Fired; }

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    S_ButtonLook GetLook() const override;
    C_StringU GetCaption() const override { return mCaption; }
    C_GDIImage* GetButtonImage(bool asIcon, bool greyed) const override;
    bool HasHoverLook() const override;
    bool UsesHoverLook() const override { return HasHoverLook(); }
    BOOL OnReflectedCommand(UINT code) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnCaptureChanged(CWnd* next) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;

private:
    enum class Press : uint8_t { None, Held, Fired }; // what has become of a click during a wait

    void OnClick(bool fromHotkey);
    bool FiresNow() const; // the server is busy, and lets this button through
    void SetPress(Press press);
    POINT GetContentOffset() const;
    void AddIcon(int32_t& width, int32_t& height) const;
    void AddImage(int32_t& width, int32_t& height) const;

    C_StringU mCaption;
    int32_t mExplicitHotkey = 0;
    int32_t mGraphicId = -1;
    int32_t mLastClick = -1; // GetCommandCount at the last click that was sent
    char16_t mHotkey = 0;
    ImagePlace mImagePlace = ImagePlace::WithCaption;
    Press mPress = Press::None;
};

// Lets buttons fire during waits, and asks whether they did.
std::span<const S_CommandEntry> GetPushButtonCommands();

} // namespace client
