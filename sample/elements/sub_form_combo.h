#pragma once

#include "sample/element.h"
#include "sample/scale.h"

namespace sample {

// A combo box made of panels: the first panel in it is the closed box, the second one is the part that drops down.
class SubFormCombo : public ElementOf<SubFormCombo>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_OpenTrigger, "", Happening::Opening},
                                                {client::COM_CloseTrigger, "", Happening::Closing}};
    static constexpr Look<SubFormCombo> kOpensByClick{0x1000}; // a click anywhere in the box opens it
    static constexpr Report<SubFormCombo> kOpening{0x10}, kClosing{0x20};

    SubFormCombo(int32_t id, int32_t width, int32_t height)
        : ElementOf(id, client::COM_CreateSubmaskeCombobox)
        , mWidth(width)
        , mHeight(height)
    {
        Framed();
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteLengths(buffer, {0, 0, mWidth, mHeight});
        buffer.WriteInt32(kNone);
    }

private:
    int32_t mWidth;
    int32_t mHeight;
};

} // namespace sample
