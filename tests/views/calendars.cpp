// What people do with the calendar of appointments, and where its pages put them.

#include "tests/client_run.h"

#include "sample/elements/calendar.h"
#include "views/appointments/calendar.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Appointment;
using sample::S_Event;
using sample::Server;

namespace {

const C_Date kMonday = C_Date::FromYmd(2026, 3, 2);

S_Appointment Timed(const char* text, int32_t day, int32_t from, int32_t to)
{
    const C_Date date = kMonday.PlusDays(day);
    return {C_DateTime(date, from / 100, from % 100, 0), C_DateTime(date, to / 100, to % 100, 0), text};
}

S_Event NextOf(Server& server, int32_t code)
{
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != code && event.code != -1);
    return event;
}

Commands ShowCalendar(int32_t days, std::vector<S_Appointment> appointments)
{
    return Commands()
        .Fonts({"Arial 8"})
        .Show(Form(100, "Planner")
                  .Size(700, 500)
                  .Add(sample::Calendar(200, kMonday, kMonday.PlusDays(days - 1), std::move(appointments))
                           .At(0, 0, 700, 500)));
}

constexpr int32_t kSelected = 155, kNewRange = 156, kDoubleClicked = 157, kDateTimeChanged = 159;

TEST(Calendars, TellWhatIsPointedAt)
{
    const TestStage stage;
    Server server(ShowCalendar(35, {Timed("Lunch", 1, 1200, 1300), Timed("Dinner", 1, 1900, 2000)}));
    ClientRun run(server, 700, 500);
    ASSERT_TRUE(run.HasStarted());

    const POINT dinner{130, 60};
    Screen().Click(dinner);
    EXPECT_EQ(NextOf(server, kDateTimeChanged),
              (S_Event{100, 200, kDateTimeChanged, {kMonday.PlusDays(1).ToPacked(), 0}}));
    EXPECT_EQ(NextOf(server, kSelected).GetNumber(), 2);
    EXPECT_EQ(run.Controller().FindElement(200)->GetTooltipText(), u"<B>19:00-20:00 </B><BR><HR=100%><BR>Dinner");
    Screen().Wait(1000).DoubleClick(dinner);
    const std::vector<int64_t> place{kMonday.PlusDays(1).ToPacked(), 2, -1};
    EXPECT_EQ(NextOf(server, kDoubleClicked).numbers, place);
    Screen().Click(dinner, VK_RBUTTON);
    EXPECT_EQ(NextOf(server, COM_RequestContextMenu).numbers, place);
    Screen().Key(VK_APPS);
    EXPECT_EQ(NextOf(server, COM_RequestContextMenu).numbers, place);
}

// What somebody has pointed at waits for a second click, and the server does not know of it yet.
TEST(Calendars, KeepWhatWasChosenWhileTheServerChangesThem)
{
    using sample::Calendar;
    const TestStage stage;
    std::vector<S_Appointment> plan{Timed("Breakfast", 1, 800, 900), Timed("Dinner", 1, 1900, 2000)};
    Server server(Commands()
                      .Fonts({"Arial 8"})
                      .Show(Form(100, "Planner")
                                .Size(700, 500)
                                .Add(Calendar(200, kMonday, kMonday.PlusDays(34), plan)
                                         .At(0, 0, 700, 500)
                                         .Reports(Calendar::kDoubleClicks))));
    ClientRun run(server, 700, 500);
    const auto& calendar = dynamic_cast<C_Feme_Termine&>(*run.Controller().FindElement(200));
    const POINT dinner{130, 60};
    Screen().Click(dinner);
    plan.insert(plan.begin(), Timed("Run", 1, 600, 700));
    run.Take(sample::Update(100).Set(200, Calendar::Selected(0)).Set(200, Calendar::Appointments(plan)));
    Screen().Wait(1000);
    ASSERT_TRUE(calendar.GetSelectedAppointment());
    EXPECT_EQ(calendar.GetSelectedAppointment()->text.GetU(), u"Dinner");
    int64_t told = -1;
    for (S_Event event = NextOf(server, kSelected); event.code != -1; event = NextOf(server, kSelected))
        told = event.GetNumber();
    EXPECT_EQ(told, 3);
}

TEST(Calendars, TurnTheirPagesByKeyboard)
{
    const struct
    {
        int32_t days; // that the page shows
        int key;
        int32_t presses;
        int32_t moved;  // the current date
        int32_t turned; // the first day, 0: the same page
    } cases[] = {
        {35, VK_RIGHT, 1, 1, 0}, {35, VK_DOWN, 5, 35, 7},  {35, VK_LEFT, 1, -1, -7}, {35, VK_NEXT, 1, 31, 0},
        {7, VK_DOWN, 7, 7, 7},   {7, VK_PRIOR, 1, -7, -7}, {1, VK_RIGHT, 1, 1, 1},
    };
    for (const auto& c : cases) {
        const TestStage stage;
        Server server(ShowCalendar(c.days, {}));
        ClientRun run(server, 700, 500);
        const auto* calendar = dynamic_cast<C_Feme_Termine*>(run.Controller().FindElement(200));
        platform::SetFocus(calendar->m_hWnd);
        for (int i = 0; i < c.presses; ++i)
            Screen().HoldKey(c.key);
        Screen().LetKeyGo(c.key);
        const std::string about = std::to_string(c.days) + " days, key " + std::to_string(c.key);
        EXPECT_EQ(NextOf(server, kDateTimeChanged).GetNumber(), kMonday.PlusDays(c.moved).ToPacked()) << about;
        EXPECT_EQ(calendar->GetRangeStart().GetJulianDay() - kMonday.GetJulianDay(), c.turned) << about;
        if (c.days == 1) {
            EXPECT_EQ(NextOf(server, kNewRange).GetNumber(), kMonday.PlusDays(c.turned).ToPacked()) << about;
        }
    }
}

TEST(Calendars, TurnTheirPagesByWheel)
{
    for (const int32_t days : {35, 7}) {
        const TestStage stage;
        Server server(ShowCalendar(days, {}));
        ClientRun run(server, 700, 500);
        Screen().Move(POINT{300, 200}).Wheel(-1);
        EXPECT_EQ(NextOf(server, kNewRange).GetNumber(), kMonday.PlusDays(7).ToPacked()) << days << " days";
        Screen().Wheel(-1).Wheel(-1);
        EXPECT_EQ(NextOf(server, kNewRange).code == -1, days == 7) << "weeks do not fly past";
    }
}

TEST(Calendars, LeadToTheDayThatHasNoRoom)
{
    const TestStage stage;
    std::vector<S_Appointment> many;
    for (int i = 0; i < 12; ++i)
        many.push_back(Timed("Visitor", 0, 800 + 100 * i, 900 + 100 * i));
    Server server(ShowCalendar(35, many));
    ClientRun run(server, 700, 500);
    Screen().Move(POINT{40, 108}); // where the next one would begin
    EXPECT_EQ(run.Controller().FindElement(200)->GetTooltipText(), u"");
    Screen().Click(POINT{106, 110});
    const S_Event event = NextOf(server, kNewRange);
    EXPECT_EQ(event.numbers, (std::vector<int64_t>{kMonday.ToPacked(), kMonday.ToPacked()}));
}

// The server may be quicker than the picture.
TEST(Calendars, AnswerTheMouseFromWhatThereIsNow)
{
    for (const int32_t days : {35, 7, 1}) {
        const TestStage stage;
        Server server(ShowCalendar(days, {Timed("Breakfast", 0, 800, 900), Timed("Lunch", 0, 900, 1000)}));
        ClientRun run(server, 700, 500);
        const auto* calendar = run.Controller().FindElement(200);
        Screen().Move(days == 1 ? POINT{100, 70} : POINT{60, 42});
        EXPECT_NE(calendar->GetTooltipText(), u"") << days << " days";
        const C_Buffer update = sample::Update(100).Set(200, sample::Calendar::Appointments({})).Write();
        C_Buffer reader = update;
        run.Controller().UpdateDialog(reader);
        EXPECT_EQ(calendar->GetTooltipText(), u"") << days << " days";
    }
}

// Who overlaps stands side by side, in columns of the same width.
TEST(Calendars, PutOverlappingAppointmentsBesideEachOther)
{
    const struct
    {
        std::vector<std::pair<int32_t, int32_t>> times;
        std::vector<std::pair<int32_t, int32_t>> places; // column and number of columns, in the order of the starts
    } cases[] = {
        {{{900, 1000}, {915, 945}, {930, 1100}}, {{0, 3}, {1, 3}, {2, 3}}},
        {{{900, 920}, {905, 925}}, {{0, 2}, {1, 2}}},
        {{{900, 930}, {930, 1000}}, {{0, 1}, {0, 1}}},
        {{{900, 925}, {900, 1030}, {900, 925}, {930, 1000}}, {{0, 3}, {1, 3}, {2, 3}, {0, 3}}},
    };
    for (const auto& c : cases) {
        C_AppointmentList list;
        for (const auto& [from, to] : c.times) {
            auto* entry = list.Add(new C_Fe__Termin);
            entry->start = Timed("", 0, from, to).start;
            entry->end = Timed("", 0, from, to).end;
        }
        C_Fe__TermineSortList sorted;
        sorted.Rebuild(list);
        std::vector<std::pair<int32_t, int32_t>> places;
        for (const auto& slot : BuildDayLists(sorted, kMonday).slots) {
            for (const S_TerminDisplayInfo& info : slot)
                places.emplace_back(info.column, info.columns);
        }
        EXPECT_EQ(places, c.places);
    }
}

TEST(Calendars, SayWhatABarIsOnEachDay)
{
    C_Fe__Termin fair;
    fair.start = C_DateTime(kMonday, 14, 0, 0);
    fair.end = C_DateTime(kMonday.PlusDays(2), 17, 30, 0);
    fair.text = "Fair^nHall 3 && 4^n";
    const char16_t* const times[] = {u"14:00-...  ", u"", u"...-17:30  "};
    for (int32_t day = 0; day < 3; ++day)
        EXPECT_EQ(fair.GetTimeText(kMonday.PlusDays(day)), times[day]);
    EXPECT_EQ(fair.GetTooltipText(kMonday.PlusDays(1)), u"Fair\nHall 3 & 4");
}

} // namespace
