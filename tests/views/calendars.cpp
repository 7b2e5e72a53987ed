// How the user works with the calendar of appointments, and where its pages place them.

#include "tests/client_run.h"

#include "sample/elements/calendar.h"
#include "views/appointments/calendar.h"

#include <gtest/gtest.h>

#include <map>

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

constexpr int32_t kSelected = 155, kNewRange = 156, kDoubleClicked = 157, kDateTimeChanged = 159;

// The event as a text, with days counted from Monday.
std::string Write(const S_Event& event)
{
    static const std::map<int32_t, const char*> kNames{{kSelected, "selected"},
                                                       {kNewRange, "range"},
                                                       {kDoubleClicked, "twice"},
                                                       {kDateTimeChanged, "time"},
                                                       {COM_RequestContextMenu, "menu"}};
    const auto name = kNames.find(event.code);
    if (name == kNames.end())
        return {};
    std::string text = name->second;
    for (const int64_t number : event.numbers) {
        int32_t day = -40;
        while (day < 80 && kMonday.PlusDays(day).ToPacked() != number)
            ++day;
        text += day < 80            ? " day " + std::to_string(day)
                : number > 0xFFFFFF ? " " + std::to_string(number >> 24) + ":" + std::to_string(number >> 16 & 0xFF)
                                    : " " + std::to_string(number);
    }
    return text + ", ";
}

S_Event NextCalendarEvent(Server& server, int32_t code)
{
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != code && event.code != -1);
    return event;
}

Commands ShowCalendar(int32_t days, std::vector<S_Appointment> appointments)
{
    return Commands().Show(Form(100, "Planner")
                               .Size(700, 500)
                               .Add(sample::Calendar(200, kMonday, kMonday.PlusDays(days - 1), std::move(appointments))
                                        .At(0, 0, 700, 500)));
}

TEST(Calendars, AWeekHasALineBelowEachDayName)
{
    const TestStage stage;
    const Server server(ShowCalendar(7, {}));
    const ClientRun run(server, 700, 500);
    for (const int x : {100, 600})
        EXPECT_EQ(Screen().Pixel({x, 17}), RGB(128, 128, 128)) << x;
}

// Appointments begin above the number.
TEST(Calendars, EachWeekShowsItsNumberAtTheFootOfItsMonday)
{
    const TestStage stage;
    const Server server(ShowCalendar(35, {}));
    ClientRun run(server, 700, 500);
    const std::vector<uint32_t> pixels = Screen().Pixels(run.Controller().FindElement(200)->GetHwnd());
    constexpr int kWeek = 96; // in pixels
    const auto digits = [&](int top, int bottom) {
        std::vector<int> places;
        for (int place = 0; place < (bottom - top) * 80; ++place)
            if ((pixels.at(static_cast<size_t>((top + place / 80) * 700 + place % 80 + 2)) & 0xFFFFFF) == 0xC0C0C0)
                places.push_back(place);
        return places;
    };
    EXPECT_EQ(digits(40, 60), std::vector<int>());
    EXPECT_GT(digits(60, 112).size(), 300u);
    EXPECT_NE(digits(60, 112), digits(60 + kWeek, 112 + kWeek));
}

TEST(Calendars, WeeksAreCountedAsInTheUsersCountry)
{
    const TestStage stage;
    const Server server(ShowCalendar(35, {}));
    ClientRun run(server, 700, 500);
    const auto& calendar = dynamic_cast<const C_Feme_Termine&>(*run.Controller().FindElement(200));
    EXPECT_EQ(calendar.GetWeekNumber(kMonday), 10);
    constexpr int16_t kAmerica = 1;
    run.Controller().SetLanguage(kAmerica);
    EXPECT_EQ(calendar.GetWeekNumber(kMonday), 9) << "a week begins with Sunday there";
}

// Each action begins on a new page; the last value is the day on which the page begins afterwards.
TEST(Calendars, ReportMouseAndKeyActions)
{
    const std::vector<S_Appointment> plan{Timed("Lunch", 1, 1200, 1300), Timed("Dinner", 1, 1900, 2000),
                                          Timed("Walk", 0, 1010, 1020)};
    const POINT dinner{130, 60};
    const auto press = [](int key, int times = 1) {
        return [=] {
            for (int i = 0; i < times; ++i)
                Screen().HoldKey(key);
            Screen().LetKeyGo(key);
        };
    };
    const auto click = [](POINT point, int button = VK_LBUTTON) { return [=] { Screen().Click(point, button); }; };
    const auto twice = [](POINT point) { return [=] { Screen().DoubleClick(point); }; };
    const auto turn = [](int notches) { return [=] { Screen().Move(POINT{300, 200}).Wheel(notches); }; };
    const struct
    {
        int32_t days;
        const char* deed;
        std::function<void()> act;
        const char* heard;
    } cases[] = {
        {35, "an appointment", click(dinner), "time day 1 0, selected 2, from 0"},
        {35, "twice", twice(dinner), "time day 1 0, selected 2, twice day 1 2 -1, from 0"},
        {35, "the right button", click(dinner, VK_RBUTTON), "time day 1 0, selected 2, menu day 1 2 -1, from 0"},
        {35, "beside it", click({130, 80}), "time day 1 0, from 0"},
        {35, "the menu key, which is for the marked day",
         [=] {
             click(dinner)(), press(VK_RIGHT)(), Screen().Move(POINT{300, 200}), press(VK_APPS)();
         },
         "time day 1 0, selected 2, time day 2 0, menu day 2 -1 -1, from 0"},
        {35, "Right", press(VK_RIGHT), "time day 1 0, from 0"},
        {35, "Down", press(VK_DOWN, 5), "range day 7 day 41, time day 35 0, from 7"},
        {35, "Left", press(VK_LEFT), "range day -7 day 27, time day -1 0, from -7"},
        {35, "a month", press(VK_NEXT), "time day 31 0, from 0"},
        {35, "the wheel", turn(-1), "range day 7 day 41, from 7"},
        {7, "Down", press(VK_DOWN, 7), "range day 7 day 13, time day 7 0, from 7"},
        {7, "a week back", press(VK_PRIOR), "range day -7 day -1, time day -7 0, from -7"},
        {7, "the wheel", turn(-1), "range day 7 day 13, from 7"},
        {1, "Right", press(VK_RIGHT), "time day 1 0, range day 1 day 1, from 1"},
        {1, "Down", press(VK_DOWN), "from 0"},
        {1, "a row", click({300, 495}), "selected -1, time day 0 19:30, from 0"},
        {1, "the last row",
         [=] {
             press(VK_DOWN, 40)(), click({300, 495})();
         },
         "selected -1, time day 0 23:0, from 0"},
        {1, "a row twice", twice({300, 495}), "selected -1, time day 0 19:30, twice day 0 -1 1170, from 0"},
        {1, "an appointment", click({300, 105}), "selected 3, from 0"},
        {1, "with the right button", click({300, 105}, VK_RBUTTON), "selected 3, menu day 0 3 -1, from 0"},
        {1, "with the menu key",
         [=] {
             click({300, 105})(), Screen().Move(POINT{300, 400}), press(VK_APPS)();
         },
         "selected 3, menu day 0 3 -1, from 0"},
    };
    for (const auto& [days, deed, act, heard] : cases) {
        const TestStage stage;
        Server server(ShowCalendar(days, plan));
        ClientRun run(server, 700, 500);
        const auto* calendar = dynamic_cast<C_Feme_Termine*>(run.Controller().FindElement(200));
        platform::SetFocus(calendar->m_hWnd);
        act();
        Screen().Run().Wait(1000);
        std::string events;
        for (S_Event event; (event = server.NextEvent(50)).code != -1;)
            events += Write(event);
        events += "from " + std::to_string(calendar->GetRangeStart().GetJulianDay() - kMonday.GetJulianDay());
        EXPECT_EQ(events, heard) << days << " days, " << deed;
    }
}

// The thumb reaches the week to which the keys of the scroll bar lead.
TEST(Calendars, ScrollAYearAheadAndBack)
{
    for (const int32_t days : {7, 35}) {
        const TestStage stage;
        const C_Date thisWeek = C_Date().GetMondayOfWeek();
        Server server(ShowCalendar(days, {}));
        ClientRun run(server, 700, 500);
        const auto* calendar = dynamic_cast<C_Feme_Termine*>(run.Controller().FindElement(200));
        Screen().Click(POINT{300, 200});
        const HWND page = platform::GetFocus();
        for (const auto& [code, lastWeek] : {std::pair{SB_TOP, -52}, {SB_BOTTOM, 53 - days / 7}}) {
            SendMessage(page, WM_VSCROLL, static_cast<WPARAM>(code), 0);
            EXPECT_EQ(platform::GetScrollPos(page, SB_VERT), lastWeek);
            EXPECT_EQ(calendar->GetRangeStart(), thisWeek.PlusDays(7 * lastWeek));
        }
    }
}

// The first click selects something that the server does not know yet, since a second click may follow. Changes of the
// server must not lose it.
TEST(Calendars, KeepTheSelectionWhenTheServerChangesThem)
{
    using sample::Calendar;
    const TestStage stage;
    std::vector<S_Appointment> plan{Timed("Breakfast", 1, 800, 900), Timed("Dinner", 1, 1900, 2000)};
    Server server(Commands().Show(Form(100, "Planner")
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
    for (S_Event event = NextCalendarEvent(server, kSelected); event.code != -1;
         event = NextCalendarEvent(server, kSelected))
        told = event.GetNumber();
    EXPECT_EQ(told, 3);
}

TEST(Calendars, AClickOnACrowdedDayOpensIt)
{
    const TestStage stage;
    std::vector<S_Appointment> many;
    for (int i = 0; i < 12; ++i)
        many.push_back(Timed("Visitor", 0, 800 + 100 * i, 900 + 100 * i));
    many.push_back(Timed("Rest", 1, 800, 900));
    Server server(ShowCalendar(35, many));
    ClientRun run(server, 700, 500);
    Screen().Move(POINT{40, 108}); // where the next appointment would begin
    EXPECT_EQ(run.Controller().FindElement(200)->GetTooltipText(), u"");
    Screen().Click(POINT{220, 110}).Wait(1000);
    EXPECT_EQ(NextCalendarEvent(server, kNewRange).code, -1) << "the second day has room";
    Screen().Click(POINT{106, 110});
    const S_Event event = NextCalendarEvent(server, kNewRange);
    EXPECT_EQ(event.numbers, (std::vector<int64_t>{kMonday.ToPacked(), kMonday.ToPacked()}));
}

// The appointments may change before the calendar is repainted.
TEST(Calendars, TheMouseFindsAppointmentsBeforeTheyArePainted)
{
    for (const int32_t days : {35, 7, 1}) {
        const TestStage stage;
        Server server(ShowCalendar(days, {Timed("Breakfast", 0, 800, 900), Timed("Lunch", 0, 900, 1000)}));
        ClientRun run(server, 700, 500);
        const auto* calendar = run.Controller().FindElement(200);
        Screen().Move(days == 1 ? POINT{100, 70} : POINT{60, 42});
        EXPECT_NE(calendar->GetTooltipText().GetView().find(u":00 </B><BR><HR=100%><BR>"), std::u16string_view::npos);
        const C_Buffer update = sample::Update(100).Set(200, sample::Calendar::Appointments({})).Write();
        C_Buffer reader = update;
        UpdateDialog(run.Controller(), reader);
        EXPECT_EQ(calendar->GetTooltipText(), u"") << days << " days";
    }
}

TEST(Calendars, ADayHasItsOwnColours)
{
    const TestStage stage;
    constexpr int32_t kGreen = 0x00FF00, kWidth = 700, kWorkingHours = 0xFFFFD6, kEvening = 0xFFF7BD;
    sample::Calendar day(200, kMonday, kMonday, {});
    const Server server(
        Commands().Show(Form(100, "Planner").Size(kWidth, 500).Add(day.Colours(0, kGreen).At(0, 0, kWidth, 500))));
    ClientRun run(server, kWidth, 500);
    const std::vector<uint32_t> pixels = Screen().Pixels(run.Controller().FindElement(200)->GetHwnd());
    for (const auto& [y, colour] : {std::pair{55, kWorkingHours}, {455, kEvening}})
        EXPECT_EQ(pixels.at(static_cast<size_t>(y * kWidth + 300)) & 0xFFFFFF, static_cast<uint32_t>(colour)) << y;
}

// Appointments that overlap are placed side by side, in columns of the same width.
TEST(Calendars, PutOverlappingAppointmentsBesideEachOther)
{
    const struct
    {
        std::vector<std::pair<int32_t, int32_t>> times;
        std::vector<std::pair<int32_t, int32_t>> places; // the column and the number of columns, sorted by start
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

TEST(Calendars, LongAppointmentsHaveATimeTextForEachDay)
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
