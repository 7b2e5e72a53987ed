// The number field: a value shown through a number format of the server, or a text that the server shows in its place.
#pragma once

#include "inputs/edit_element.h"

namespace client {

class C_Feme_NumFormatEdit : public T_EditElement<C_Gui_NumEditline>
{
public:
    C_Feme_NumFormatEdit(C_Buffer& reader, C_Client__Form* form);

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool SaveRestoreValue(bool restore, S_UnsentValue& value) override;
    void OnFormatIdChanged() override { ApplyFormat2(); }
    void ApplyFormat2() override;

protected:
    bool WriteChangedValue(C_Buffer& buffer, bool) override;
    void ShowServerValue() override { SetValue(mServerValue); }
    void ShowActionValue(const C_StringU& text) override;

private:
    double mServerValue = kNoNumber;
    int32_t mFormatRef = 0;
    bool mbOverridden = false; // the server shows a text
};

} // namespace client
