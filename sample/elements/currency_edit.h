#pragma once

#include "sample/elements/field.h"

namespace sample {

// A field for an amount of money, in a currency of Commands::Formats.
class CurrencyEdit : public NumberFieldOf<CurrencyEdit>
{
public:
    CurrencyEdit(int32_t id, double value, int32_t formatId)
        : NumberFieldOf(id, client::COM_CreateCurrencyEdit, value, formatId)
    {
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteMarginsAndValue(buffer);
        WriteText(buffer, ""); // placeholder
        buffer.WriteInt32(mFormatId);
        WriteInt32s(buffer, {kNone, GetFocusBack()}); // colours while it has the focus
    }
};

} // namespace sample
