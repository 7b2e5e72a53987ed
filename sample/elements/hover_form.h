#pragma once

#include "sample/element.h"

namespace sample {

// A panel that changes its content when the mouse enters: each element in it is shown only then, only otherwise, or
// always.
class HoverForm : public ElementOf<HoverForm>
{
public:
    // These are for the elements in the panel. An element without any of them is never shown.
    static constexpr Look<> kShownUnderMouse{.exStyle = 0x200}, kShownElse{.exStyle = 0x400};
    static constexpr Look<> kShownAlways{.exStyle = 0x600};

    HoverForm(int32_t id, int32_t colourUnderMouse)
        : ElementOf(id, client::COM_CreateSubmaskeHoverSubmaske)
        , mColour(colourUnderMouse)
    {
    }

    void WriteOwnFields(C_Buffer& buffer) const { buffer.WriteInt32(mColour); }

private:
    int32_t mColour;
};

} // namespace sample
