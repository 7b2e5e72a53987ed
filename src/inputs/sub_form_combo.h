// A combo box with two panels of the server: what the closed box shows, and the form that drops down.
#pragma once

#include "forms/stand_in.h"

#include "platform/system/system_values.h"

namespace client {

class C_Feme_SubmaskeCombobox : public C_StandInContainer
{
public:
    C_Feme_SubmaskeCombobox(C_Buffer& reader, C_Client__Form* form)
        : C_StandInContainer(reader, form, COLOR_WINDOWTEXT, COLOR_WINDOW, true)
    {
    }

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    int32_t mDropDownWidth = 0;    // below 1: as wide as the combo box
    int32_t mDropDownHeight = 150; // -1: as high as its content
    int32_t mButtonImageId = -1;
};

} // namespace client
