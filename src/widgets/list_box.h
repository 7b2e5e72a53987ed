// A list of texts, of which one or several can be chosen.
#pragma once

#include "forms/stand_in.h"
#include "widgets/item_lists.h"

namespace client {

class C_Feme_Listbox : public C_StandInElement
{
public:
    C_Feme_Listbox(C_Buffer& reader, C_Client__Form* form)
        : C_StandInElement(reader, form, true)
    {
    }

    void ReadGroups(C_Buffer& reader, uint32_t groups) override { mItems.ReadList(reader, groups); }

private:
    C_Fe__MultistringListbase mItems;
};

} // namespace client
