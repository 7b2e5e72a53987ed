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
};

} // namespace client
