// The field for a date, a time, or both: what it edits follows from its display format.
#pragma once

#include "forms/stand_in.h"

#include "base/date.h"

namespace client {

class C_Feme_Datum : public C_StandInElement
{
public:
    C_Feme_Datum(C_Buffer& reader, C_Client__Form* form)
        : C_StandInElement(reader, form, true)
    {
    }

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    int32_t mLastDate = -1; // packed; what the server knows
    int32_t mLastTime = 0;
    int32_t mFormatRef = 0;
};

} // namespace client
