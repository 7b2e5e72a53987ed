#pragma once

#include "sample/element.h"

namespace sample {

// With the items of Element::Menu. The client opens its menus by itself.
class MenuBar : public ElementOf<MenuBar>
{
public:
    explicit MenuBar(int32_t id)
        : ElementOf(id, client::COM_CreateMenubarWidget)
    {
        constexpr Look<MenuBar> kReachedWithAlt{0x2000};
        With(kReachedWithAlt);
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteInt32s(buffer, {kNone, kNone, kNone, kNone, kNone, kColourNotGiven}); // colours
    }
};

} // namespace sample
