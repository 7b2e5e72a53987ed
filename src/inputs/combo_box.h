// What the fields with a list that drops down have in common.
#pragma once

#include "forms/stand_in.h"
#include "widgets/item_lists.h"

namespace client {

class C_Feme_BaseCombobox : public C_StandInElement
{
public:
    C_Feme_BaseCombobox(C_Buffer& reader, C_Client__Form* form)
        : C_StandInElement(reader, form, true)
    {
    }

protected:
    // Only at the creation; what the list and the edit need before anything else.
    void ReadSizes(C_Buffer& reader);
    void ReadFocusColours(C_Buffer& reader);
    void ReadButtonImage(C_Buffer& reader) { mButtonImageId = reader.ReadInt32Or(-1); }

    int32_t mVisibleRows = 7; // of the open list; more are scrolled
    int32_t mButtonImageId = -1;
    int32_t mFormatRef = 0;
};

} // namespace client
