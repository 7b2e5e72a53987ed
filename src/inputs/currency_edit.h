// The field for an amount of money.
#pragma once

#include "forms/stand_in.h"

#include "gui/number_text.h"

namespace client {

class C_Feme_CurrencyEdit : public C_StandInElement
{
public:
    C_Feme_CurrencyEdit(C_Buffer& reader, C_Client__Form* form)
        : C_StandInElement(reader, form, true)
    {
    }

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    double mServerValue = kNoNumber;
    int32_t mFormatRef = 0;
    C_StringU mPlaceholder;
};

} // namespace client
