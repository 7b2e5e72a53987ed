#include "widgets/calendar.h"

namespace client {

namespace {

constexpr uint32_t kDateGroup = 0x10000;
constexpr uint32_t kMarkedDaysGroup = 0x20000;
constexpr uint32_t kCalendarColourGroup = 0x40000;

} // namespace

void C_Feme_Kalender::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // The colours come first at the creation, and last in updates.
    if (groups == kAllGroups && GetProtocol() >= 503) {
        ReadColours(reader);
        groups &= ~kCalendarColourGroup;
    }
    if (groups & kDateGroup)
        mDate.SetPacked(reader.ReadInt32Or(-1));
    if (groups & kMarkedDaysGroup)
        mMarkedDays.ReadNested(reader);
    if (groups & kCalendarColourGroup && GetProtocol() >= 539)
        ReadColours(reader);
}

void C_Feme_Kalender::ReadColours(C_Buffer& reader)
{
    COLORREF colour = 0;
    for (int i = 0; i < 4; ++i)
        reader.ReadUInt32(colour);
}

} // namespace client
