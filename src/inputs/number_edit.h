// The number field: a value shown through a number format of the server, or a text that the server shows in its place.
#pragma once

#include "inputs/number_element.h"

namespace client {

class C_Feme_NumFormatEdit : public T_NumberElement<C_Gui_NumEditline>
{
public:
    using T_NumberElement::T_NumberElement;

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void OnFormatIdChanged() override { ApplyFormat2(); }
    void ApplyFormat2() override;

protected:
    bool WriteChangedValue(C_Buffer& buffer, bool keepTrailingBlanks) override
    {
        return !mbOverridden && T_NumberElement::WriteChangedValue(buffer, keepTrailingBlanks);
    }

private:
    bool mbOverridden = false; // the server shows a text in place of the value
};

} // namespace client
