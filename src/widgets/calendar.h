// The calendar on a form: as many months as there is room for, with marked days.
#pragma once

#include "forms/stand_in.h"

#include "base/date.h"

namespace client {

class C_Feme_Kalender : public C_StandInElement
{
public:
    C_Feme_Kalender(C_Buffer& reader, C_Client__Form* form)
        : C_StandInElement(reader, form, true)
    {
    }

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    void ReadColours(C_Buffer& reader);

    C_Date mDate = C_Date::Empty();
    C_LongDifferenceArray mMarkedDays; // packed dates
};

} // namespace client
