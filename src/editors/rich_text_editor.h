// Rich text in a form: an editor, and a view for finished documents.
#pragma once

#include "editors/content_sync.h"
#include "forms/stand_in.h"

namespace client {

class C_Feme_RTFEdit : public C_StandInContainer
{
public:
    C_Feme_RTFEdit(C_Buffer& reader, C_Client__Form* form);

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool AcceptsFocus() const override { return !(mAttributeWord & kIgnoresMouse); }

private:
    static constexpr uint32_t kIgnoresMouse = 0x40000; // attribute word

    C_EditorContentSync mContent;
    uint8_t mPreviewFlags = 0; // whether the print preview shows, and with which buttons
};

class C_Feme_RTFErgebnis : public C_Feme_RTFEdit
{
public:
    using C_Feme_RTFEdit::C_Feme_RTFEdit;
};

} // namespace client
