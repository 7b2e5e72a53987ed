#pragma once

#include "sample/element.h"

namespace sample {

// Large and small buttons for the items of Element::Menu. An item with a submenu is a group of buttons. MenuLook says
// how a button looks.
class Ribbon : public ElementOf<Ribbon>
{
public:
    static constexpr bool kShowsMenu = true;
    static constexpr Look<Ribbon> kPadded{0x1000};

    explicit Ribbon(int32_t id)
        : ElementOf(id, client::COM_CreateRibbonWidget)
    {
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteInt32s(buffer, {kNone, kNone, kNone, kNone, 0}); // colours
    }
};

} // namespace sample
