// The script editor in a form.
#pragma once

#include "forms/stand_in.h"

#include "base/difference_arrays.h"

namespace client {

class C_Feme_SyntaxEditor : public C_StandInElement
{
public:
    C_Feme_SyntaxEditor(C_Buffer& reader, C_Client__Form* form);

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    C_StringU GetText() const override { return mText.GetU(); }

private:
    C_StringA mKeywords; // of the language
    C_MultiString mText;
    C_DifferenceMultiStringArray mMarginTexts; // what a profiler says about each line
};

} // namespace client
