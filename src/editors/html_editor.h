// HTML in a form: an editor, and a view for results.
#pragma once

#include "editors/content_sync.h"
#include "forms/stand_in.h"

namespace client {

class C_Feme_HTMLEdit : public C_StandInContainer
{
public:
    C_Feme_HTMLEdit(C_Buffer& reader, C_Client__Form* form);

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    C_EditorContentSync mContent;
};

class C_Feme_HTMLErgebnis : public C_Feme_HTMLEdit
{
public:
    using C_Feme_HTMLEdit::C_Feme_HTMLEdit;
};

} // namespace client
