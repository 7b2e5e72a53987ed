// How the user works with the calendar of appointments, and where its pages place them.

#include "tests/client_run.h"
#include "tests/different_pictures.h"

#include "sample/elements/calendar.h"
#include "sample/pictures.h"
#include "views/appointments/calendar.h"

#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Appointment;
using sample::S_Event;
using sample::Server;

namespace {

// Days in this file are counted from this date, and it has to be a Monday, since pages of a week
// and of five weeks begin with it. Whoever changes it must also change the recorded steps, which
// spell the dates out, and the expected week numbers.
const C_Date kMonday = C_Date::FromYmd(2026, 3, 2);

// The times are written as on a clock, hours times 100 plus minutes, not as a count of minutes:
// 1930 is split into 1930 / 100 = 19 and 1930 % 100 = 30.
S_Appointment Timed(const char* text, int32_t day, int32_t from, int32_t to)
{
    const C_Date date = kMonday.PlusDays(day);
    return {C_DateTime(date, from / 100, from % 100, 0), C_DateTime(date, to / 100, to % 100, 0), text};
}

constexpr int32_t kSelected = 155, kNewRange = 156, kDoubleClicked = 157, kDateTimeChanged = 159;

// The event as a text, with days counted from Monday.
std::string Write(const S_Event& event)
{
    // Events that are not listed here become an empty text, so the tests that compare whole
    // stories pass over them without a trace.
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
        // The packed form of a date is compared, not decoded, so only days from -40 to 79 are
        // recognised; 80 means that none matched. Then a number above 0xFFFFFF is read as a time
        // with the hour from bit 24 and the minutes from bit 16. Midnight is 0 and so stays a
        // plain number, which is why a marked day without a time reads "time day 1 0".
        int32_t day = -40;
        while (day < 80 && kMonday.PlusDays(day).ToPacked() != number)
            ++day;
        text += day < 80            ? " day " + std::to_string(day)
                : number > 0xFFFFFF ? " " + std::to_string(number >> 24) + ":" + std::to_string(number >> 16 & 0xFF)
                                    : " " + std::to_string(number);
    }
    // The separator also follows the last event, so expected texts end with it unless a caller
    // appends something.
    return text + ", ";
}

// Events with other codes that come before the wanted one are taken from the server and lost. If
// the wanted one does not come, the result has the code -1, which callers must check before they
// use its numbers.
S_Event NextCalendarEvent(Server& server, int32_t code)
{
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != code && event.code != -1);
    return event;
}

// The last day belongs to the range, hence days - 1: 35 days end on day 34. The calendar fills the
// form from its corner, so the points at which tests click are also points of the calendar. Tests
// pass 1, 7 or 35 to get the page of a day, a week or five weeks.
Commands ShowCalendar(int32_t days, std::vector<S_Appointment> appointments)
{
    return Commands().Show(Form(100, "Planner")
                               .Size(700, 500)
                               .Add(sample::Calendar(200, kMonday, kMonday.PlusDays(days - 1), std::move(appointments))
                                        .At(0, 0, 700, 500)));
}

TEST(Calendars, AWeekHasALineBelowEachDayName)
{
    // The stage is made first, then the server, then the client that uses it. Locals are destroyed
    // in reverse, so the client is gone before the server and the server before the stage.
    const TestStage stage;
    const Server server(ShowCalendar(7, {}));
    const ClientRun run(server, 700, 500);
    // One point lies in the left half of the page and one in the right, because the days of a week
    // stand in two columns: the right one begins with Thursday.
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
    // Five weeks of 96 pixels leave 20 of the 500 for the day names, so the first week reaches
    // from 20 to 116 and the second from 116 to 212.
    constexpr int kWeek = 96; // in pixels
    // Looks for the grey of the number in a strip 80 pixels wide that starts at x = 2. Places are
    // counted from `top`, so that the strips of two weeks give equal lists if they show the same
    // number. The mask drops the highest byte, which is not part of the colour.
    const auto digits = [&](int top, int bottom) {
        std::vector<int> places;
        for (int place = 0; place < (bottom - top) * 80; ++place)
            if ((pixels.at(static_cast<size_t>((top + place / 80) * 700 + place % 80 + 2)) & 0xFFFFFF) == 0xC0C0C0)
                places.push_back(place);
        return places;
    };
    // The upper part of the Monday must stay free for appointments. The lower part needs enough
    // grey for digits, and the next week must have other digits, not merely some.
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
    // The first week by ISO rules begins on Monday, 29 December 2025. This Monday is 63 days
    // later, nine full weeks, and so belongs to week 10.
    EXPECT_EQ(calendar.GetWeekNumber(kMonday), 10);
    constexpr int16_t kAmerica = 1;
    // The calendar is already open and is not made again, so its next answer has to follow the new
    // language. With weeks counted from Sunday, 4 January, the Sunday before kMonday is 56 days
    // later, which gives 9.
    run.Controller().SetLanguage(kAmerica);
    EXPECT_EQ(calendar.GetWeekNumber(kMonday), 9) << "a week begins with Sunday there";
}

// Each action begins on a new page; the last value is the day on which the page begins afterwards.
TEST(Calendars, ReportMouseAndKeyActions)
{
    // Events name an appointment by its place in this list, counted from 1, and not by its time:
    // Dinner is 2, and Walk is 3 although it is the earliest.
    const std::vector<S_Appointment> plan{Timed("Lunch", 1, 1200, 1300), Timed("Dinner", 1, 1900, 2000),
                                          Timed("Walk", 0, 1010, 1020)};
    const POINT dinner{130, 60};
    // Repeats the key while it is held and lets it go once, as a user does who keeps it down. Five
    // times Down from day 0 therefore passes days 7, 14, 21 and 28 but reports a time just for day
    // 35.
    const auto press = [](int key, int times = 1) {
        return [=] {
            for (int i = 0; i < times; ++i)
                Screen().HoldKey(key);
            Screen().LetKeyGo(key);
        };
    };
    const auto click = [](POINT point, int button = VK_LBUTTON) { return [=] { Screen().Click(point, button); }; };
    const auto twice = [](POINT point) { return [=] { Screen().DoubleClick(point); }; };
    // The mouse is first moved over the calendar, where the wheel is to act. Negative notches lead
    // to later days.
    const auto turn = [](int notches) { return [=] { Screen().Move(POINT{300, 200}).Wheel(notches); }; };
    const struct
    {
        int32_t days;
        const char* deed;
        std::function<void()> act;
        // After "menu" and "twice" come the day, the appointment and the minute of the day, with
        // -1 for what does not apply: "day 0 -1 1170" is no appointment at 19 * 60 + 30, so 19:30.
        // After "range" come the first and the last day of the new page.
        const char* heard;
    } cases[] = {
        {35, "an appointment", click(dinner), "time day 1 0, selected 2, from 0"},
        {35, "twice", twice(dinner), "time day 1 0, selected 2, twice day 1 2 -1, from 0"},
        {35, "the right button", click(dinner, VK_RBUTTON), "time day 1 0, selected 2, menu day 1 2 -1, from 0"},
        {35, "beside it", click({130, 80}), "time day 1 0, from 0"},
        {35, "the menu key, which is for the marked day",
         [=] {
             // The click selects Dinner on day 1, Right moves the mark to day 2, and the mouse is
             // taken elsewhere. The menu must then be for day 2 without an appointment, neither
             // for Dinner nor for the place of the mouse. The comma operator keeps the steps in
             // this order.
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
             // On the page of a day, Down scrolls the rows and reports nothing. The same point
             // that is 19:30 on a new page is 23:00 after that.
             press(VK_DOWN, 40)(), click({300, 495})();
         },
         "selected -1, time day 0 23:0, from 0"},
        {1, "a row twice", twice({300, 495}), "selected -1, time day 0 19:30, twice day 0 -1 1170, from 0"},
        {1, "the menu key, which is for the marked time",
         [=] {
             // The mouse ends at another height than the click, so the menu would name another
             // time if it went by the mouse.
             click({300, 495})(), Screen().Move(POINT{300, 400}), press(VK_APPS)();
         },
         "selected -1, time day 0 19:30, menu day 0 -1 1170, from 0"},
        {1, "an appointment", click({300, 105}), "selected 3, from 0"},
        {1, "with the right button", click({300, 105}, VK_RBUTTON), "selected 3, menu day 0 3 -1, from 0"},
        {1, "with the menu key",
         [=] {
             // A selected appointment takes the place of a marked time, so the minute is -1 here.
             click({300, 105})(), Screen().Move(POINT{300, 400}), press(VK_APPS)();
         },
         "selected 3, menu day 0 3 -1, from 0"},
    };
    for (const auto& [days, deed, act, heard] : cases) {
        const TestStage stage;
        Server server(ShowCalendar(days, plan));
        ClientRun run(server, 700, 500);
        const auto* calendar = dynamic_cast<C_Feme_Termine*>(run.Controller().FindElement(200));
        // The focus is set directly because a click would select or mark something and add events
        // of its own to the story.
        platform::SetFocus(calendar->m_hWnd);
        act();
        // A single click is reported late, since a second one may follow. Without the wait, the
        // loop below could end before the selection arrives.
        Screen().Run().Wait(1000);
        std::string events;
        for (S_Event event; (event = server.NextEvent(50)).code != -1;)
            events += Write(event);
        // The page is read from the calendar itself, so a page that turned without a report, or a
        // report without a turn, is noticed as well. Julian day numbers make the difference a
        // plain count of days.
        events += "from " + std::to_string(calendar->GetRangeStart().GetJulianDay() - kMonday.GetJulianDay());
        EXPECT_EQ(events, heard) << days << " days, " << deed;
    }
}

TEST(Calendars, TheMenuKeyIsForTheHalfHourThatTheServerHasMarked)
{
    const TestStage stage;
    Server server(ShowCalendar(1, {}));
    ClientRun run(server, 700, 500);
    // 19:45 is minute 1185, but the rows stand for half hours, so the menu is expected for 1170,
    // the start of the row. The mark comes from the server and must not be reported back, which is
    // why the story has no "time".
    run.Take(sample::Update(100).Set(200, sample::Calendar::Current(C_DateTime(kMonday, 19, 45, 0))));
    platform::SetFocus(run.WindowOf(200));
    Screen().Key(VK_APPS);
    std::string events;
    for (S_Event event; (event = server.NextEvent(50)).code != -1;)
        events += Write(event);
    EXPECT_EQ(events, "menu day 0 -1 1170, ");
}

// The thumb reaches the week to which the keys of the scroll bar lead.
TEST(Calendars, ScrollAYearAheadAndBack)
{
    for (const int32_t days : {7, 35}) {
        const TestStage stage;
        // The ends of the scroll bar are counted from the current week, not from kMonday, with
        // which the calendar starts.
        const C_Date thisWeek = C_Date().GetMondayOfWeek();
        Server server(ShowCalendar(days, {}));
        ClientRun run(server, 700, 500);
        const auto* calendar = dynamic_cast<C_Feme_Termine*>(run.Controller().FindElement(200));
        // The click gives the focus to the window that shows the page. Its handle is then read
        // from the focus, since it is this window that has the scroll bar.
        Screen().Click(POINT{300, 200});
        const HWND page = platform::GetFocus();
        // The last position depends on the length of the page, so that both kinds end with the
        // same week: 53 - 1 = 52 for a week, and 53 - 5 = 48 for five weeks, which show weeks 48
        // to 52.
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
    // The new entry at the front moves Dinner from the second place to the third, so a selection
    // that is kept as a number would now mean Breakfast.
    plan.insert(plan.begin(), Timed("Run", 1, 600, 700));
    // This arrives while the report of the click is still held back. The server also selects the
    // first entry, which must not replace the newer choice of the user.
    run.Take(sample::Update(100).Set(200, Calendar::Selected(0)).Set(200, Calendar::Appointments(plan)));
    Screen().Wait(1000);
    ASSERT_TRUE(calendar.GetSelectedAppointment());
    EXPECT_EQ(calendar.GetSelectedAppointment()->text.GetU(), u"Dinner");
    // Reports from before the change may come as well, so the last one counts. It must be 3, the
    // place of Dinner in the new list counted from 1.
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
    // Twelve visitors, from 8:00 to 9:00 up to 19:00 to 20:00, are more than the 96 pixels of a
    // day can hold. The single entry on the next day is there for comparison.
    for (int i = 0; i < 12; ++i)
        many.push_back(Timed("Visitor", 0, 800 + 100 * i, 900 + 100 * i));
    many.push_back(Timed("Rest", 1, 800, 900));
    Server server(ShowCalendar(35, many));
    ClientRun run(server, 700, 500);
    // The day has further appointments that found no room. None of them may answer for a place
    // where it is not drawn.
    Screen().Move(POINT{40, 108}); // where the next appointment would begin
    EXPECT_EQ(run.Controller().FindElement(200)->GetTooltipText(), u"");
    // First the lower right corner of the day that has room, where a click must not open anything.
    // The search for the event also empties the queue, so what is found after the next click was
    // caused by that click.
    Screen().Click(POINT{220, 110}).Wait(1000);
    EXPECT_EQ(NextCalendarEvent(server, kNewRange).code, -1) << "the second day has room";
    Screen().Click(POINT{106, 110});
    const S_Event event = NextCalendarEvent(server, kNewRange);
    // The first and the last day of the new range are the same, so the page of that single day is
    // opened.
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
        // The tip must first be that of an appointment, with its time in bold above a line.
        // Otherwise the empty tip at the end would prove nothing. Both entries begin and end on
        // the hour, so it does not matter which one is hit.
        EXPECT_NE(calendar->GetTooltipText().GetView().find(u":00 </B><BR><HR=100%><BR>"), std::u16string_view::npos);
        // The update is handed to the dialog directly, and the tip is asked for without running
        // the screen in between. The calendar must answer from its new, empty list and not from
        // places that it kept from the last painting. Reading moves through the buffer, hence the
        // copy that is not const.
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
    // Green is given to this calendar as a colour of the element, yet the page of a day must show
    // its own colours for working hours and evening at the two points below.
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
        // Appointments that are linked by overlaps share one number of columns, and a column is
        // used again once it is free. In the fourth case the entry at 9:30 returns to column 0,
        // which is free since 9:25, but still counts three columns because the one until 10:30
        // links it to the others. An end at 9:30 and a start at 9:30 do not overlap.
        std::vector<std::pair<int32_t, int32_t>> places; // the column and the number of columns, sorted by start
    } cases[] = {
        {{{900, 1000}, {915, 945}, {930, 1100}}, {{0, 3}, {1, 3}, {2, 3}}},
        {{{900, 920}, {905, 925}}, {{0, 2}, {1, 2}}},
        {{{900, 930}, {930, 1000}}, {{0, 1}, {0, 1}}},
        {{{900, 925}, {900, 1030}, {900, 925}, {930, 1000}}, {{0, 3}, {1, 3}, {2, 3}, {0, 3}}},
        {{{900, 1000}, {900, 1200}, {1000, 1200}, {1030, 1200}}, {{0, 3}, {1, 3}, {0, 3}, {2, 3}}},
    };
    for (const auto& c : cases) {
        C_AppointmentList list;
        for (const auto& [from, to] : c.times) {
            auto* entry = list.Add(new C_Fe__Termin);
            entry->start = Timed("", 0, from, to).start;
            entry->end = Timed("", 0, from, to).end;
        }
        C_Fe__TermineSortList sorted;
        // The list is sorted after the times are set, since the order depends on them.
        sorted.Rebuild(list);
        std::vector<std::pair<int32_t, int32_t>> places;
        // An appointment must turn up once, even if it lasts for several slots; a second entry
        // would make the list of places too long.
        for (const auto& slot : BuildDayLists(sorted, kMonday).slots) {
            for (const S_TerminDisplayInfo& info : slot)
                places.emplace_back(info.column, info.columns);
        }
        EXPECT_EQ(places, c.places);
    }
}

TEST(Calendars, BlankLinesOfAppointmentsTakeNoRoom)
{
    C_Fe__Termin appointment;
    // "^n" separates lines, so this text has three, of which the middle one is empty.
    appointment.text = C_MultiString(u"one^n^ntwo");
    EXPECT_EQ(appointment.GetLines(), (std::vector<C_StringU>{u"one", u"two"}));
}

TEST(Calendars, AWeekGoesOnInTheNewYear)
{
    const C_Date eve = C_Date::FromYmd(2026, 12, 31);
    C_AppointmentList list;
    // The latest day is added first, so the sorted order is the reverse of the list, and the entry
    // of 31 December is list[2].
    for (const int32_t day : {2, 1, 0}) {
        auto* entry = list.Add(new C_Fe__Termin);
        // Start and end are equal, so this also shows that an appointment without any length is
        // found on its day.
        entry->start = entry->end = C_DateTime(eve.PlusDays(day), 9, 0, 0);
    }
    C_Fe__TermineSortList sorted;
    sorted.Rebuild(list);
    const auto days = sorted.CollectForDate(eve, 1);
    // 1 and 2 January belong to the same week but not to this day. The count is asserted because
    // the next line reads the first entry.
    ASSERT_EQ(days[0].GetCount(), 1);
    EXPECT_EQ(days[0][0], list[2]);
}

TEST(Calendars, LongAppointmentsHaveATimeTextForEachDay)
{
    C_Fe__Termin fair;
    fair.start = C_DateTime(kMonday, 14, 0, 0);
    fair.end = C_DateTime(kMonday.PlusDays(2), 17, 30, 0);
    // In the tip, "^n" becomes a line break, "&&" a single "&", and the break at the end is
    // dropped.
    fair.text = "Fair^nHall 3 && 4^n";
    // The first day shows when it begins, the last when it ends, and "..." stands for the side
    // that lies on another day. A day in between has neither, so its text is empty.
    const char16_t* const times[] = {u"14:00-...  ", u"", u"...-17:30  "};
    for (int32_t day = 0; day < 3; ++day)
        EXPECT_EQ(fair.GetTimeText(kMonday.PlusDays(day)), times[day]);
    EXPECT_EQ(fair.GetTooltipText(kMonday.PlusDays(1)), u"Fair\nHall 3 & 4");
    // A picture is put before the text as a tag with its id and a size of 16 by 16.
    fair.graphic.SetId(7);
    EXPECT_EQ(fair.GetTooltipText(kMonday.PlusDays(1)), u"<dimg=7 cx=16 cy=16>  Fair\nHall 3 & 4");
}

// Appointments may begin on the days before, and end on those after it.
TEST(Calendars, ShowEachChangeAtOnce)
{
    using sample::Calendar;
    // Two calls of Timed are combined, the start of one and the end of the other, because Timed
    // alone keeps both on one day. The 0 in each call belongs to the half that is thrown away. So
    // over(-1, 0, 0, 1700) lasts from Sunday at 0:00 to Monday at 17:00.
    const auto over = [](int32_t first, int32_t from, int32_t last, int32_t to, int32_t picture = sample::kNone) {
        return S_Appointment{Timed("", first, from, 0).start, Timed("", last, 0, to).end, "Fair", picture};
    };
    const auto drawn = [](S_Appointment appointment) {
        appointment.pictureId = sample::picture::kMail;
        return appointment;
    };
    const struct
    {
        const char* what;
        std::vector<S_Appointment> plan;
        // Here the server selects by an index from 0, while the events of the client count from 1.
        int32_t selected = sample::kNone;
    } cases[] = {
        {"nothing", {}},
        {"lunch", {Timed("Lunch", 0, 900, 1000)}},
        {"dinner", {Timed("Dinner", 0, 900, 1000)}},
        {"lunch a little later", {Timed("Lunch", 0, 910, 1010)}},
        {"a longer one", {Timed("Lunch", 0, 900, 1020)}},
        {"lunch with a picture", {drawn(Timed("Lunch", 0, 900, 1000))}},
        {"lunch with a place", {Timed("Lunch^nRoom 3", 0, 900, 1000)}},
        {"lunch with a longer name at an odd time", {Timed("Lunch with everybody", 0, 910, 1220)}},
        {"lunch that is selected", {Timed("Lunch", 0, 900, 1000)}, 0},
        {"two at once", {Timed("Lunch", 0, 900, 1000), Timed("Call", 0, 930, 1000)}},
        {"two, the second one selected", {Timed("Lunch", 0, 900, 1000), Timed("Call", 0, 930, 1000)}, 1},
        {"the whole day", {over(0, 0, 0, 2359)}},
        {"since yesterday", {over(-1, 0, 0, 2359)}},
        {"until tomorrow", {over(0, 0, 1, 2359)}},
        {"from one day to the other", {over(-1, 0, 1, 2359)}},
        {"until the afternoon", {over(-1, 0, 0, 1700)}},
        {"the whole day with a picture", {over(0, 0, 0, 2359, sample::picture::kMail)}},
        {"the whole day, selected", {over(0, 0, 0, 2359)}, 0},
        {"the whole day, and lunch", {over(0, 0, 0, 2359), Timed("Lunch", 0, 900, 1000)}},
    };
    for (const int32_t days : {35, 7, 1}) {
        SCOPED_TRACE(days);
        const TestStage stage;
        const Server server(ShowCalendar(days, {}).Fonts({"Arial 8", "Arial 8 B"}));
        ClientRun run(server, 700, 500);
        DifferentPictures pictures;
        for (const auto& [what, plan, selected] : cases) {
            // The client stays open from case to case, so the pictures show changes and not new
            // calendars. The selection is sent each time, also when it is kNone, so that the one
            // of the case before does not remain.
            run.Take(sample::Update(100).Set(200, Calendar::Selected(selected)).Set(200, Calendar::Appointments(plan)));
            pictures.Take(what, run.WindowOf(200));
        }
        // Bit 0x2000 announces two numbers, the font and the country. The plan of the last case
        // stays, so the font is what changes in the picture.
        const sample::S_Change font{0x2000, [](C_Buffer& buffer) {
                                        buffer.WriteInt16(2);
                                        buffer.WriteInt16(-1);
                                    }};
        run.Take(sample::Update(100).Set(200, font));
        pictures.Take("in another font", run.WindowOf(200));
        // A page of a single day has no second day to which a mark could move.
        if (days == 1)
            continue;
        for (const int32_t day : {0, 1}) {
            run.Take(sample::Update(100).Set(200, Calendar::Current(C_DateTime(kMonday.PlusDays(day)))));
            pictures.Take("with a marked day", run.WindowOf(200));
        }
    }
}

TEST(Calendars, ScrollByTheirBarsAndTheWheel)
{
    // The message carries the code in the low word and the position in the high one. The position
    // has 16 bits there, so -41 travels as 0xFFD7 and must be read with its sign.
    const auto bar = [](int code, int position = 0) {
        return [=](HWND page) { SendMessage(page, WM_VSCROLL, static_cast<WPARAM>(MAKELONG(code, position)), 0); };
    };
    const auto wheel = [](int notches) { return [=](HWND) { Screen().Move(POINT{300, 200}).Wheel(notches); }; };
    // Two turns of half a notch must scroll by one step together, neither by two nor by none.
    const auto halfNotches = [](HWND) {
        for (const int half : {1, 2})
            DisplayInput().OnMouseWheel(-WHEEL_DELTA / 2, {300, 200 + half});
    };
    const struct
    {
        int32_t days;
        const char* what;
        std::function<void(HWND)> act;
        // On the page of a day this counts half hours from midnight: the first step reaches 17, so
        // the page began at 16, which is 8:00. On the other pages it counts weeks from the middle
        // of the bar.
        int32_t position;
        // The week is the middle plus the position. Letting go at 33 makes week 33 the new middle
        // and sets the thumb to 0, so 32 then leads to 33 + 32 = 65. Letting go at 32 changes
        // nothing, and -41 leads to 33 - 41 = -8.
        int32_t week = 0; // the first one shown, counted from this week
    } steps[] = {
        {1, "a half hour down", bar(SB_LINEDOWN), 17},
        {1, "and up", bar(SB_LINEUP), 16},
        {1, "a page up", bar(SB_PAGEUP), 0},
        {1, "to the end", bar(SB_BOTTOM), 24},
        {1, "to the beginning", bar(SB_TOP), 0},
        {1, "a page down", bar(SB_PAGEDOWN), 22},
        {1, "by the thumb", bar(SB_THUMBTRACK, 5), 5},
        {1, "by the wheel", wheel(-1), 6},
        {1, "by a wheel that turns smoothly", halfNotches, 7},
        {35, "a week down", bar(SB_LINEDOWN), 1, 1},
        {35, "and up", bar(SB_LINEUP), 0, 0},
        {35, "a page down", bar(SB_PAGEDOWN), 4, 4},
        {35, "a page up", bar(SB_PAGEUP), 0, 0},
        {35, "by the thumb", bar(SB_THUMBTRACK, 33), 33, 33},
        {35, "which is let go near the end, and stands in the middle again", bar(SB_ENDSCROLL), 0, 33},
        {35, "so that it leads further", bar(SB_THUMBTRACK, 32), 32, 65},
        {35, "and stays elsewhere", bar(SB_ENDSCROLL), 32, 65},
        {35, "back", bar(SB_THUMBTRACK, -41), -41, -8},
        {35, "to the other end", bar(SB_ENDSCROLL), 0, -8},
        {35, "a month on by the keyboard", [](HWND) { Screen().Key(VK_NEXT); }, 0, 1},
        {35, "from where the thumb leads on", bar(SB_THUMBTRACK, 1), 1, 2},
        {7, "a week down", bar(SB_LINEDOWN), 1, 1},
        {7, "a page down", bar(SB_PAGEDOWN), 2, 2},
        {7, "a page up", bar(SB_PAGEUP), 1, 1},
        {7, "by the wheel", wheel(1), 0, 0},
        {7, "by a wheel that turns smoothly", halfNotches, 1, 1},
    };
    for (const int32_t days : {1, 35, 7}) {
        const TestStage stage;
        // The calendar starts with the current week, so that position 0 of the bar and week 0 of
        // the table agree at the start.
        const C_Date monday = C_Date().GetMondayOfWeek();
        Server server(
            Commands().Show(Form(100, "Planner")
                                .Size(700, 500)
                                .Add(sample::Calendar(200, monday, monday.PlusDays(days - 1), {}).At(0, 0, 700, 500))));
        ClientRun run(server, 700, 500);
        const auto& calendar = run.Find<C_Feme_Termine>(200);
        Screen().Click(POINT{300, 200});
        const HWND page = platform::GetFocus();
        // Steps with the same number of days run on one client, each from where the one before has
        // left the page. Their order in the table therefore matters.
        for (const auto& [own, what, act, position, week] : steps) {
            if (own != days)
                continue;
            // The wait lets the effect of the click or of the last step settle, so that the two
            // pictures differ by this step alone.
            const std::vector<uint32_t> former = Screen().Wait(1000).Pixels(page);
            act(page);
            // Only a thumb let go away from the end leaves the picture as it was. Where it returns
            // to the middle, the week stays but the bar looks different. The text is compared
            // through a string_view because two pointers would be compared by address.
            EXPECT_TRUE(what == std::string_view("and stays elsewhere") || former != Screen().Run().Pixels(page))
                << what;
            EXPECT_EQ(platform::GetScrollPos(page, SB_VERT), position) << days << " days, " << what;
            // The page of a day scrolls within that day, so there are no weeks to count.
            if (days > 1) {
                EXPECT_EQ((calendar.GetRangeStart().GetJulianDay() - monday.GetJulianDay()) / 7, week) << what;
            }
        }
    }
}

TEST(Calendars, ReportOnlyWhatTheServerWants)
{
    constexpr uint32_t kSelection = 0x20000, kMoments = 0x80000, kPages = 0x100000;
    const POINT dinner{130, 60};
    const auto click = [=] { Screen().Click(dinner); };
    const auto turn = [] { Screen().Move(POINT{300, 200}).Wheel(-1); };
    // Five weeks down from day 0 reach day 35, beyond the page that ends with day 34. The page has
    // to turn, and this case shows that it does so without a report while the new day is still
    // told.
    const auto walk = [] {
        for (int i = 0; i < 5; ++i)
            Screen().HoldKey(VK_DOWN);
        Screen().LetKeyGo(VK_DOWN);
    };
    const struct
    {
        uint32_t unwanted; // 0: the calendar is read-only
        std::function<void()> act;
        // With nothing turned off, the click would give "time day 1 0, selected 2, ". The first
        // two cases lack just the part whose bit is sent as false; the read-only calendar reports
        // neither.
        const char* heard;
    } cases[] = {
        {kSelection, click, "time day 1 0, "},
        {kMoments, click, "selected 2, "},
        {kPages, turn, ""},
        {kPages, walk, "time day 35 0, "},
        {0, click, ""},
    };
    for (const auto& [unwanted, act, heard] : cases) {
        const TestStage stage;
        Server server(ShowCalendar(35, {Timed("Lunch", 1, 1200, 1300), Timed("Dinner", 1, 1900, 2000)}));
        ClientRun run(server, 700, 500);
        sample::Update change(100);
        if (unwanted)
            change.Set(200, {unwanted, [](C_Buffer& buffer) { buffer.WriteBoolByte(false); }});
        else
            change.Attributes(200, sample::Element::kVisible | sample::Element::kEnabled | sample::Element::kReadOnly);
        run.Take(change);
        platform::SetFocus(run.WindowOf(200));
        act();
        Screen().Run().Wait(1000);
        std::string events;
        for (S_Event event; (event = server.NextEvent(50)).code != -1;)
            events += Write(event);
        EXPECT_EQ(events, heard) << unwanted;
    }
}

// A recording names an appointment by its place in the list. If the list has changed, the only one of that day is
// meant.
TEST(Calendars, RepeatRecordedSteps)
{
    const std::vector<S_Appointment> plan{Timed("Lunch", 0, 1200, 1300), Timed("Dinner", 1, 1900, 2000),
                                          Timed("Call", 1, 1930, 2000)};
    const struct
    {
        int32_t days;
        ShortcutAction action;
        // First a date, then either the place of an appointment counted from 1, with -1 for none,
        // or the last day of a range.
        std::vector<const char16_t*> parameters;
        // Place 1 is Lunch, which is not on 3 March, and that day has two others, so the step does
        // nothing. Place 9 does not exist, but Lunch is alone on 2 March and is taken in its
        // stead.
        const char* heard;
    } cases[] = {
        {35, ShortcutAction::ChooseDate, {u"03.03.2026 19:00:00.000", u"2"}, "time day 1 19:0, selected 2, "},
        {35, ShortcutAction::ChooseDate, {u"03.03.2026 19:00:00.000", u"1"}, ""},
        {35, ShortcutAction::ChooseDate, {u"02.03.2026 12:30:00.000", u"9"}, "time day 0 12:30, selected 1, "},
        {35, ShortcutAction::ChooseDate, {u"04.03.2026 00:00:00.000", u"-1"}, "time day 2 0, "},
        {1, ShortcutAction::ChooseDate, {u"02.03.2026 12:00:00.000", u"1"}, "selected 1, "},
        {1, ShortcutAction::ChooseDate, {u"02.03.2026 10:30:00.000", u"-1"}, "selected -1, time day 0 10:30, "},
        {35,
         ShortcutAction::ChooseRange,
         {u"09.03.2026 00:00:00.000", u"15.03.2026 00:00:00.000"},
         "range day 7 day 13, "},
        {35, ShortcutAction::DoubleClickDate, {u"03.03.2026 00:00:00.000", u"2"}, "twice day 1 2 -1, "},
        {1, ShortcutAction::DoubleClickDate, {u"02.03.2026 10:30:00.000", u"-1"}, "twice day 0 -1 630, "},
    };
    for (const auto& [days, action, parameters, heard] : cases) {
        const TestStage stage;
        Server server(ShowCalendar(days, plan));
        ClientRun run(server, 700, 500);
        S_ShortcutEntry step{.action = action};
        for (const char16_t* parameter : parameters)
            step.parameters.Add(parameter);
        // The step is carried out on the element itself, so it needs neither the focus nor the
        // mouse. Its reports arrive like those of a user.
        ExecuteShortcutAction(run.Find(200), step);
        Screen().Run().Wait(1000);
        std::string events;
        for (S_Event event; (event = server.NextEvent(50)).code != -1;)
            events += Write(event);
        EXPECT_EQ(events, heard) << Utf8FromWide(parameters[0]) << " " << Utf8FromWide(parameters.back()) << " in "
                                 << days << " days";
    }
}

// The planner that takes what is dropped.
class DropPlanner : public sample::ElementOf<DropPlanner>
{
public:
    // The third field of the event is the moment of the drop; the test reads it as the only text
    // of the event and turns it into a number.
    static constexpr sample::S_EventFields kEvents[] = {{COM_DAD_F2S_SimpleDrop, "iidi"}};

    // The client is told to create an ordinary calendar, while this class adds the report of
    // drops. The inner calendar is not added to the form; it only supplies the fields that follow
    // in the record.
    explicit DropPlanner(int32_t days)
        : ElementOf(200, COM_CreateTermine)
        , mCalendar(200, kMonday, kMonday.PlusDays(days - 1), {})
    {
        constexpr sample::Report<DropPlanner> kDrops{0x80000};
        At(0, 0, 700, 500).Reports(kDrops);
    }
    // The fields must be those of a real calendar, in the same order, since the client reads the
    // record as one.
    void WriteOwnFields(C_Buffer& buffer) const { mCalendar.WriteOwnFields(buffer); }

private:
    sample::Calendar mCalendar;
};

TEST(Calendars, TellTheTimeAtWhichSomethingIsDropped)
{
    const struct
    {
        int32_t days;
        POINT at;
        // Two points that are 96 pixels apart on the page of five weeks give the same hour one
        // week later. The point at y = 5 lies on the day names and so on no day.
        int32_t day, hour; // -1: on no day
    } cases[] = {
        {35, {150, 66}, 1, 12}, {35, {150, 162}, 8, 12}, {35, {150, 5}, -1, 0}, {7, {500, 10}, 3, 1},
        {7, {500, 480}, 6, 18}, {1, {300, 495}, 0, 19},  {1, {300, 40}, 0, 8},
    };
    for (const auto& [days, at, day, hour] : cases) {
        const TestStage stage;
        // The form is 40 pixels higher than the calendar to leave room for a field below it, from
        // which the text is dragged.
        Server server(Commands().Show(Form(100, "Planner")
                                          .Size(700, 540)
                                          .Add(sample::MaskEdit(201, "Lunch").At(0, 510, 100, 20))
                                          .Add(DropPlanner(days))));
        ClientRun run(server, 700, 540);
        platform::SetFocus(run.WindowOf(201)); // selects the whole text
        Screen().Run().Drag(OnScreen(run.WindowOf(201), {4, 8}), at);
        const S_Event event = NextCalendarEvent(server, COM_DAD_F2S_SimpleDrop);
        ASSERT_EQ(event.texts.size(), 1u) << days;
        // The whole part is the packed date and the fraction the time, or the number is -1 if no
        // day was hit.
        const double moment = std::stod(event.GetText());
        if (day < 0) {
            EXPECT_EQ(moment, -1);
            continue;
        }
        EXPECT_EQ(static_cast<int32_t>(moment), kMonday.PlusDays(day).ToPacked()) << days << " days at " << at.y;
        // The first five digits of the fraction are the seconds of the day. For 19:30 they are
        // 70200, and 70200 / 3600 gives 19, since the division drops the minutes.
        EXPECT_EQ(static_cast<int32_t>((moment - std::floor(moment)) * 100000) / 3600, hour) << days << " at " << at.y;
    }
}

// The server sends only those that have changed.
TEST(Calendars, KeepAppointmentsThatAreNotSentAgain)
{
    // Builds the record as the server does: the new length of the list, the bits, and then an
    // appointment for each bit that is set. Entries without a bit have nothing in the record.
    const auto write = [](int32_t count, int32_t changed, const char* text) {
        C_Buffer record;
        const C_NestedLevel list(record);
        record.WriteBoolByte(true);
        record.WriteInt32(count);
        record.WriteInt32(changed); // a bit for each, from the highest one
        C_FLib__Termin appointment;
        appointment.text = text;
        // The highest bit stands for the first entry, and the loop ends when no set bit is left.
        // With 0x40000000 the first round writes nothing and the second writes one appointment,
        // which belongs to the second entry. The bits are unsigned so that they can be shifted out
        // at the top.
        for (uint32_t bits = static_cast<uint32_t>(changed); bits; bits <<= 1)
            if (bits & 0x80000000)
                appointment.WriteNested(record);
        return record;
    };
    const struct
    {
        int32_t count;
        uint32_t changed;
        const char* text;
        // In the third step the list grows to four, but only the first entry is sent, so the new
        // one is empty and leaves a second space at the end. In the last step nothing is sent, and
        // the list is merely cut to its first two entries.
        const char16_t* all;
    } steps[] = {
        {3, 0xE0000000, "Lunch", u"Lunch Lunch Lunch "},
        {3, 0x40000000, "Call", u"Lunch Call Lunch "},
        {4, 0x80000000, "Run", u"Run Call Lunch  "},
        {2, 0, "", u"Run Call "},
    };
    // One list goes through all steps, because each builds on what the former ones have left in
    // it.
    C_AppointmentList list;
    for (const auto& [count, changed, text, all] : steps) {
        const C_Buffer record = write(count, static_cast<int32_t>(changed), text);
        C_Buffer reader = record;
        list.ReadNested(reader);
        C_StringU texts;
        for (const C_Fe__Termin* appointment : list)
            texts = texts.Concat(appointment->text.GetU()).Concat(u" ");
        EXPECT_EQ(texts, all);
    }
}

} // namespace
