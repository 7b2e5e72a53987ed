#pragma once

#include "sample/element.h"

namespace sample {

// A panel with two faces: what is in it shows while the mouse is there, while it is not, or always.
class HoverForm : public ElementOf<HoverForm>
{
public:
    // Of the elements in it; without any of these nobody sees them.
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
