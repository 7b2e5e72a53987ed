// Radio buttons and check boxes.
#pragma once

#include "forms/radio_state.h"
#include "forms/unsent_choice.h"
#include "forms/window_element.h"

#include "base/records/archived_values.h"
#include "gui/radio_button.h"

namespace client {

class C_Fe__GrafikCache;
class C_ImageValueRepresentation;

// The server's own picture for a check box or a radio button in that state. `normalLook` false: the one for disabled
// buttons. Null: there is none.
C_ImageValueRepresentation* FindStateImage(const C_FLib__StyleSheet& sheet, int32_t value, bool normalLook,
                                           C_Fe__GrafikCache& graphics);

class C_Feme_RadioButton : public T_WindowElement<C_Gui_RadioButton>, public I_RadioState
{
public:
    C_Feme_RadioButton(C_Buffer& reader, C_Client__Form* form);

    void Complete(C_Buffer& reader) override;
    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

    bool IsChecked() const override { return GetValue() == 1; }
    C_StringU GetText() const override;
    C_StringU GetTooltipText() const override;
    bool UpdateFont() override;
    void WriteXmlContent(C_XmlString& xml) const override;
    // A press that has not ended is no input yet.
    bool SaveRestoreValue(bool restore, S_UnsentValue&) override
    {
        const bool isAny = restore || IsPressed();
        if (isAny)
            TogglePress();
        return isAny;
    }
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    S_RadioButtonLook GetLook() const override;
    C_StringU GetCaption() const override { return mCaption; }
    void OnValueChanged() override;
    C_GDIImage* GetOwnImage(bool normalLook) const override;
    bool IsLocked() const override { return IsInsideReadOnly(); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;

private:
    bool FollowCaptionAttributes();
    void ReadImages(C_Buffer& reader);
    void OnClick();

    C_StringU mCaption;
    std::unique_ptr<C_FLib__StyleSheet> mImages; // most buttons have no pictures of their own
    int32_t mLineHeight = -1;
    C_UnsentChoice mUnsentChoice{*this};
};

} // namespace client
