// The text field: free text, text that follows an input mask of the server, or a password.
#pragma once

#include "inputs/edit_element.h"

namespace client {

class C_Feme_MaskEdit : public T_EditElement<C_Gui_MaskEditline>
{
public:
    using T_EditElement::T_EditElement;
    static const S_WidgetCommands kCommands;

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool SaveRestoreValue(bool restore, S_UnsentValue& value) override;
    void WriteElementInfo(C_Buffer& buffer) override; // also writes the selection
    C_StringU GetSelectedText() const { return C_MaskEdit::GetSelectedText(); }

    void SelectText(int32_t start, int32_t end);
    void OnCreated(bool uiChanged) override;
    void FlushPendingUpdates() override { OnCreated(false); }
    void ReplaceSelectedText(const C_MultiString& text) { ReplaceSelection(text.GetU()); }
    void QuerySelectedText(C_Buffer& answer) const;

protected:
    bool WriteChangedValue(C_Buffer& buffer, bool keepTrailingBlanks) override;
    void TakeBack() override { SetValueText(mEnteredValue); }
    void ShowActionValue(const C_StringU& text) override { ShowTypedText(text); }
    bool KeepsTrailingBlanks() const override { return mAttributeWord & kEditKeepsBlanks; }
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnKeyUp(UINT key, UINT repeat, UINT flags) override;

private:
    // Shows the text with the mask, unless it does not fit.
    void ApplyValueText(const C_StringU& text);

    C_StringU mServerValue;
    C_StringU mEnteredValue; // the last value that the user completed or the server sent
    int32_t mFormatRef = 0;
    S_Selection mPendingSelection{-1, -1}; // the selection to restore at the end of the exchange; -1: none
};

} // namespace client
