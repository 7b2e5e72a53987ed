// A whole number between two bounds, typed or changed with arrows.
#pragma once

#include "forms/stand_in.h"

namespace client {

class C_Feme_Spincontrol : public C_StandInElement
{
public:
    C_Feme_Spincontrol(C_Buffer& reader, C_Client__Form* form)
        : C_StandInElement(reader, form, true)
    {
    }

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    int32_t mMinimum = 0;
    int32_t mMaximum = 0;
    int32_t mLastPosition = -1; // what the server knows
};

} // namespace client
