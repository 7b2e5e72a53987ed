// Calendars with any appointments, of a day, a week or five weeks, while the server changes them and a user works
// there.

#include "tests/views/any_view.h"

#include "sample/elements/calendar.h"

namespace any_calendars {

using namespace any;
using client::C_Date;
using client::C_DateTime;

const C_Date kMonday = C_Date::FromYmd(2024, 3, 4); // today, by the clock of the test, is the 15th

C_DateTime SomeMoment(Chance& chance, const C_Date& day)
{
    const int32_t minute = chance.One({0, 450, 480, 495, 510, 630, 720, 1020, 1410, 1439, chance.UpTo(1440)});
    return C_DateTime(day, minute / 60, minute % 60, 0);
}

// Most of them lie on a few days, so that there isn't room for all.
void WriteAppointments(S_Writer& to)
{
    constexpr int32_t kPictures[] = {sample::kNone, sample::kNone, 14, kBox};
    std::vector<sample::S_Appointment> appointments;
    for (int left = to.chance.UpTo(30); left > 0; --left) {
        const C_Date day = kMonday.PlusDays(to.chance.OneIn(3) ? to.chance.UpTo(60) - 20 : to.chance.UpTo(3));
        const C_DateTime start = SomeMoment(to.chance, day);
        C_DateTime end = SomeMoment(to.chance, day.PlusDays(to.chance.OneIn(4) ? to.chance.UpTo(12) : 0));
        if (end.ToDouble(true) < start.ToDouble(true))
            end = start;
        appointments.push_back(
            {start, end, to.chance.One({"Tea", "Lunch^nwith Anna && Tom^nat noon", "", "A long title of a short hour"}),
             to.chance.One(kPictures)});
    }
    sample::Calendar::Appointments(appointments).fields(to.buffer);
}

constexpr S_Part kParts[] = {
    {0x10000, [](S_Writer& to) { to.Int32(to.chance.UpTo(12) - 1); }}, // the selected appointment
    {0x20000, [](S_Writer& to) { to.buffer.WriteBoolByte(!to.chance.OneIn(8)); }},
    {0x40000,
     [](S_Writer& to) { // the marked day and time
         const C_Date day = kMonday.PlusDays(to.chance.UpTo(9));
         (to.chance.OneIn(3) ? C_DateTime::Zero() : SomeMoment(to.chance, day)).WriteNested(to.buffer);
     }},
    {0x80000, [](S_Writer& to) { to.buffer.WriteBoolByte(!to.chance.OneIn(8)); }},
    {0x100000, [](S_Writer& to) { to.buffer.WriteBoolByte(!to.chance.OneIn(5)); }},
    {0x600000,
     [](S_Writer& to) { // the first day and the last
         C_Date first = kMonday.PlusDays(to.chance.One({0, 0, 1, 2, -7, 299}));
         first.WriteNested(to.buffer);
         first.PlusDays(to.chance.One({0, 0, 4, 6, 7, 34, 34})).WriteNested(to.buffer);
     }},
    {0x800000, WriteAppointments},
};

class AnyCalendars : public testing::TestWithParam<uint32_t>
{
};

TEST_P(AnyCalendars, DoTheSameAsBefore)
{
    const TinySizes tiny(GetParam());
    View server(GetParam(), sample::Calendar(View::kView, kMonday, kMonday, {}), "", kParts);
    ExpectOutcome("views/outcomes.txt", "calendar " + std::to_string(GetParam()), Play(GetParam(), server, 30));
}

INSTANTIATE_TEST_SUITE_P(Visits, AnyCalendars, testing::Range(1U, 33U));

} // namespace any_calendars
