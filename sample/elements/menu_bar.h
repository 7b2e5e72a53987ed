#pragma once

#include "sample/element.h"

namespace sample {

// A menu bar with the items of Element::Menu. The client opens the menus without asking the server.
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
        // The colours of its menus: background, image column, selected entry and its frame, lines. They are those of
        // all other menus.
        WriteInt32s(buffer,
                    {kNone, kNone, kMenuBack, kMenuBack, kChosenEntry, kChosenEntry, kMenuLine, kColourNotGiven});
    }
};

} // namespace sample
