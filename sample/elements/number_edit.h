#pragma once

#include "sample/elements/field.h"

namespace sample {

// A field for a number in a format of Commands::Formats.
class NumberEdit : public FieldOf<NumberEdit>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "d"}};

    NumberEdit(int32_t id, double value, int32_t formatId)
        : FieldOf(id, client::COM_CreateNumFormatEdit)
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
        buffer.WriteInt32(mFormatId);
        WriteText(buffer, ""); // placeholder
        WriteText(buffer, "");
        buffer.WriteBoolByte(false);
        WriteInt32s(buffer, {kNone, kNone}); // colours with the focus
    }

private:
    double mValue;
    int32_t mFormatId;
};

} // namespace sample
