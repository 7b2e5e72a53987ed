#pragma once

#include "sample/element.h"

namespace sample {

// A whole number between two limits, with arrow buttons.
class SpinControl : public ElementOf<SpinControl>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "value:i", Happening::Value}};

    SpinControl(int32_t id, int32_t minimum, int32_t maximum, int32_t value)
        : ElementOf(id, client::COM_CreateSpinControl)
        , mFields{minimum, maximum, value}
    {
    }

    static S_Change Value(int32_t value)
    {
        return {0x40000, [value](C_Buffer& buffer) { buffer.WriteInt32(value); }, {.isValue = true}};
    }

    void WriteOwnFields(C_Buffer& buffer) const { WriteInt32s(buffer, {mFields[0], mFields[1], mFields[2]}); }

private:
    int32_t mFields[3];
};

} // namespace sample
