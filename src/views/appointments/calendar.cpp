#include "views/appointments/calendar.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

enum CalendarGroup : uint32_t {
    kSelectionGroup = 0x10000,
    kSendSelectionGroup = 0x20000,
    kCurrentGroup = 0x40000,
    kSendCurrentGroup = 0x80000,
    kNavigationGroup = 0x100000,
    kStartGroup = 0x200000,
    kEndGroup = 0x400000,
    kAppointmentGroup = 0x800000,
};

} // namespace

C_Feme_Termine::C_Feme_Termine(C_Buffer& reader, C_Client__Form* form)
    : C_StandInElement(reader, form, true)
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
}

void C_Feme_Termine::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    if (groups & kSelectionGroup)
        reader.ReadInt32(mSelectedPosition);
    if (groups & kSendSelectionGroup)
        reader.ReadBool(mbSendSelection);
    if (groups & kCurrentGroup)
        mCurrent.ReadNested(reader);
    if (groups & kSendCurrentGroup)
        reader.ReadBool(mbSendDateTime);
    if (groups & kNavigationGroup)
        reader.ReadBool(mbNavigationAllowed);
    if (groups & kStartGroup) {
        mRangeStart.ReadNested(reader);
        mReportedStart = mRangeStart;
    }
    if (groups & kEndGroup)
        mRangeEnd.ReadNested(reader);
    if (groups & kAppointmentGroup)
        mAppointments.ReadNested(reader);
}

} // namespace client
