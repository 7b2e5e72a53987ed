// The editor for plain text of many lines.
#pragma once

#include "forms/stand_in.h"

namespace client {

class C_Feme_AsciiEditor : public C_StandInElement
{
public:
    C_Feme_AsciiEditor(C_Buffer& reader, C_Client__Form* form);

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    C_StringU GetText() const override { return mText.GetU(); }

private:
    C_MultiString mText;
    int32_t mMaxLengthFormat = -1; // says in its mask how long the text may become
};

} // namespace client
