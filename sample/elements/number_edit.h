#pragma once

#include "sample/elements/field.h"

namespace sample {

// A field for a number in a format of Commands::Formats.
class NumberEdit : public NumberFieldOf<NumberEdit>
{
public:
    NumberEdit(int32_t id, double value, int32_t formatId)
        : NumberFieldOf(id, client::COM_CreateNumFormatEdit, value, formatId)
    {
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteMarginsAndValue(buffer);
        buffer.WriteInt32(mFormatId);
        WriteText(buffer, ""); // placeholder
        WriteText(buffer, "");
        buffer.WriteBoolByte(false);
        WriteInt32s(buffer, {kNone, GetFocusBack()}); // colours with the focus
    }
};

} // namespace sample
