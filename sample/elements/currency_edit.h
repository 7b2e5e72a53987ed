#pragma once

#include "sample/elements/field.h"

namespace sample {

// A field for an amount of money, in a currency of Commands::Formats.
class CurrencyEdit : public FieldOf<CurrencyEdit>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "d"}};

    CurrencyEdit(int32_t id, double value, int32_t formatId)
        : FieldOf(id, client::COM_CreateCurrencyEdit)
        , mValue(value)
        , mFormatId(formatId)
    {
    }

    static S_Change Value(double value)
    {
        return {0x10000, [value](C_Buffer& buffer) { buffer.WriteDouble(value); }};
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteInt32s(buffer, {kMargin, 0, kMargin, 0});
        buffer.WriteDouble(mValue);
        WriteText(buffer, ""); // placeholder
        buffer.WriteInt32(mFormatId);
        WriteInt32s(buffer, {kNone, kNone}); // colours with the focus
    }

private:
    double mValue;
    int32_t mFormatId;
};

} // namespace sample
