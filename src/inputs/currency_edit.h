// The field for an amount of money.
#pragma once

#include "inputs/number_element.h"

namespace client {

class C_Feme_CurrencyEdit : public T_NumberElement<C_Gui_CurrencyEditline>
{
public:
    using T_NumberElement::T_NumberElement;

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void ApplyFormat() override;
    void ApplyFormat2() override { ApplyFormat(); }
    void OnFormatIdChanged() override { ApplyFormat(); }

    void OnChar(UINT character, UINT repeat, UINT flags) override;

protected:
    void ApplyStyles(uint32_t oldAttributes) override;
};

} // namespace client
