#pragma once

#include "sample/element.h"

namespace sample {

// With the items of Element::Menu. The client opens its menus by itself.
class MenuBar : public ElementOf<MenuBar>
{
public:
    static constexpr bool kShowsMenu = true;
    explicit MenuBar(int32_t id)
        : ElementOf(id, client::COM_CreateMenubarWidget)
    {
        constexpr Look<MenuBar> kReachedWithAlt{0x2000}, kLight{0x4000};
        With(kReachedWithAlt | kLight);
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        // Like the client's other menus: their background, their image column, what is chosen, its frame, lines.
        WriteInt32s(buffer,
                    {kNone, kNone, kMenuBack, kMenuBack, kChosenEntry, kChosenEntry, kMenuLine, kColourNotGiven});
    }
};

} // namespace sample
