// The calendar of appointments: a day, a week or five weeks.
#pragma once

#include "forms/stand_in.h"
#include "views/appointments/appointment.h"

namespace client {

class C_Feme_Termine : public C_StandInElement
{
public:
    C_Feme_Termine(C_Buffer& reader, C_Client__Form* form);

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    int32_t mSelectedPosition = -1; // from 1 on
    C_DateTime mCurrent = C_DateTime::Zero();
    C_Date mRangeStart;
    C_Date mReportedStart;
    C_Date mRangeEnd;
    bool mbSendSelection = false;
    bool mbSendDateTime = true;
    bool mbNavigationAllowed = false;
    C_AppointmentList mAppointments;
};

} // namespace client
