// Calendars in which the user chooses days, and calendars with appointments.

#include "tests/control/game/lists.h"

#include "sample/elements/calendar.h"
#include "sample/elements/month_calendar.h"

#include "platform/system/code_pages.h"
#include "views/appointments/calendar.h"
#include "widgets/calendar.h"

#include <algorithm>

namespace game {

using namespace sample;

namespace {

// --- Days -----------------------------------------------------------------------------------------------------------

const C_Date kMonday = C_Date::FromYmd(2024, 2, 26);

// The counterpart of DayText: a day travels through these texts as its packed number in decimal.
// std::stoi throws for a text that doesn't begin with a number, so an empty cell ends in an
// exception, not in a default day.
C_Date DayOf(const std::string& packed)
{
    C_Date day;
    day.SetPacked(std::stoi(packed));
    return day;
}

std::string DayText(const C_Date& day)
{
    return std::to_string(day.ToPacked());
}

// --- Appointments ---------------------------------------------------------------------------------------------------

struct S_DayEntry
{
    const char* text;
    int32_t day; // counted from Monday
    // Hours times 100 plus minutes, so 2330 is half past eleven at night and 30 is half past
    // midnight.
    int32_t from;
    // Also counted from Monday. It is greater than day if the appointment passes midnight.
    int32_t lastDay;
    int32_t to; // 930 is half past nine
};

// Plans store positions in this table, and ShownPlan finds the position again by the text, so the
// texts must differ from each other. The rows cover edge cases: Review begins and ends at 10:00,
// Late runs from 23:30 to 0:30 on the next day, and Fair begins earlier than Tea although it
// stands after it.
constexpr S_DayEntry kEntries[] = {{"Tea", 0, 800, 0, 900},         {"Milk^nand sugar", 0, 830, 0, 1130},
                                   {"Fair", 0, 0, 2, 2359},         {"Review", 1, 1000, 1, 1000},
                                   {"Holiday", 1, 0, 1, 2359},      {"Late", 2, 2330, 3, 30},
                                   {"Party", 4, 1915, 4, 2245},     {"Sunday", 6, 900, 6, 1200},
                                   {"Next week", 7, 1030, 7, 1100}, {"A month on", 30, 0, 32, 1200}};

// The first day and the number of days; the selected appointment, counted from 1; the day and time that the user has
// clicked; and the existing appointments.
struct S_Plan
{
    C_Date first;
    int32_t days = 1;
    int32_t selected = 0;
    C_DateTime current = C_DateTime::Zero();
    // Positions in kEntries, written as decimal numbers. Their order is the order of the
    // appointments, which selected refers to.
    Cells entries{};

    S_Plan() = default;
    explicit S_Plan(const std::string& text)
    {
        // Five cells are fixed: first day, number of days, selection, and the current day and
        // time. What follows are entries, as many as there are. With fewer than five cells, at()
        // throws before the iterator arithmetic below is reached.
        const Cells cells = Split(text);
        first = DayOf(cells.at(0));
        days = std::stoi(cells.at(1));
        selected = std::stoi(cells.at(2));
        // The assignment through the base class replaces the date alone; the time comes from the
        // next cell.
        static_cast<C_Date&>(current) = DayOf(cells.at(3));
        current.SetPackedTime(std::stoi(cells.at(4)));
        entries.assign(cells.begin() + 5, cells.end());
    }
    // Writes the cells in the order in which the constructor reads them, so the two must be
    // changed together.
    std::string Write() const
    {
        Cells cells{DayText(first), std::to_string(days), std::to_string(selected), DayText(current),
                    std::to_string(current.ToPackedTime())};
        cells.insert(cells.end(), entries.begin(), entries.end());
        return Join(cells);
    }
};

// Keeps the order of the plan's entries and doesn't sort by time, because the selection is a
// position in this list.
std::vector<S_Appointment> AppointmentsOf(const S_Plan& plan)
{
    const auto moment = [](int32_t day, int32_t time) {
        // Splits the time into hours and minutes: 1915 gives 19 and 15, and 30 gives 0 and 30.
        return C_DateTime(kMonday.PlusDays(day), time / 100, time % 100, 0);
    };
    std::vector<S_Appointment> appointments;
    for (const std::string& entry : plan.entries) {
        // The number must be a position in kEntries; it is used as an index without a check.
        const S_DayEntry& one = kEntries[std::stoi(entry)];
        appointments.push_back({moment(one.day, one.from), moment(one.lastDay, one.to), one.text});
    }
    return appointments;
}

// Bits that can be combined: 1 + 2 + 4 + 8 = 15 is kAll.
enum Aspect : uint32_t { kRange = 1, kSelection = 2, kCurrent = 4, kAppointments = 8, kAll = 15 };

// Draws new values for the given aspects and leaves the others as they are. Appointments come
// before the selection, whose range depends on how many entries there are now. If the appointments
// change without the selection, the old number can exceed the new count; WithoutLostSelection
// deals with that.
void Choose(S_Plan& plan, Dice& dice, uint32_t aspects)
{
    // A week stands here twice, so that there are two places from which it can be drawn.
    constexpr int32_t kDays[] = {1, 7, 7, 35};
    if (aspects & kAppointments) {
        plan.entries.clear();
        for (size_t i = 0; i < std::size(kEntries); ++i)
            if (dice.OneIn(2))
                plan.entries.push_back(std::to_string(i));
    }
    if (aspects & kRange) {
        plan.days = dice.Pick(kDays);
        // A single day can be any day near kMonday, but longer ranges start a multiple of 7 days
        // later and so on a Monday as well. The first week, from 26 February 2024, contains the
        // leap day.
        plan.first = kMonday.PlusDays(plan.days == 1 ? dice.UpTo(8) : 7 * dice.UpTo(2));
    }
    // The added 1 makes room for 0, which means that nothing is selected.
    if (aspects & kSelection)
        plan.selected = dice.UpTo(plan.entries.size() + 1);
    if (aspects & kCurrent)
        plan.current = dice.OneIn(3) ? C_DateTime::Zero() : C_DateTime(kMonday.PlusDays(dice.UpTo(8)), 9, 30, 0);
}

// Joins the changes of the chosen aspects into one: the groups are combined with "or", and the
// fields are written one after the other.
S_Change MakeChange(const S_Plan& plan, uint32_t aspects)
{
    // This order, not that of the bits in Aspect, is the order of the fields in the buffer. The
    // plan counts the selection from 1 and the calendar from 0, so 0 becomes -1. The range
    // includes its last day: 7 days from 26 February end on 3 March.
    const std::pair<Aspect, S_Change> changes[] = {
        {kSelection, Calendar::Selected(plan.selected - 1)},
        {kCurrent, Calendar::Current(plan.current)},
        {kRange, Calendar::Range(plan.first, plan.first.PlusDays(plan.days - 1))},
        {kAppointments, Calendar::Appointments(AppointmentsOf(plan))},
    };
    // Starts with a change that writes nothing, so that the first real one can be chained like the
    // rest.
    S_Change all{0, [](C_Buffer&) {}};
    for (const auto& [aspect, change] : changes)
        if (aspects & aspect)
            all = {all.groups | change.groups,
                   [before = all.fields, next = change.fields](C_Buffer& buffer) {
                       // Both functions were copied into the lambda, because "all" is being
                       // replaced and the array ends with this call. The earlier fields must come
                       // first.
                       before(buffer);
                       next(buffer);
                   },
                   {.isValue = all.shared.isValue || change.shared.isValue}};
    return all;
}

// Changes one aspect of the known plan. The change carries that aspect alone, while the returned
// text describes the whole plan that should result.
std::string AlterPlan(Dice& dice, const std::string& known, S_Change& change)
{
    constexpr uint32_t kAspects[] = {kRange, kSelection, kCurrent, kAppointments};
    S_Plan plan(known);
    const uint32_t aspects = dice.Pick(kAspects);
    Choose(plan, dice, aspects);
    change = MakeChange(plan, aspects);
    return plan.Write();
}

std::string ShownPlan(const C_Client__Element& element)
{
    const auto& calendar = dynamic_cast<const C_Feme_Termine&>(element);
    S_Plan plan;
    plan.first = calendar.GetRangeStart();
    constexpr int32_t kDays[] = {1, 7, 35};
    // The pages for a day, a week and five weeks are child windows with the numbers 1 to 3. The
    // visible one tells the number of days; if none is visible, the default of 1 stays.
    for (int page = 0; page < 3; ++page)
        if (platform::GetWindowLong(platform::GetDlgItem(calendar.m_hWnd, page + 1), GWL_STYLE) & WS_VISIBLE)
            plan.days = kDays[page];
    const C_AppointmentList& appointments = calendar.GetAppointments();
    for (int32_t i = 0; i < appointments.GetCount(); ++i) {
        const std::string text = platform::Utf8FromWide(appointments[i]->text.GetU().GetView());
        // Compares the characters, not the pointers, since one side is a std::string.
        const auto entry = std::ranges::find_if(kEntries, [&](const S_DayEntry& one) { return one.text == text; });
        plan.entries.push_back(std::to_string(entry - kEntries));
        if (appointments[i] == calendar.GetSelectedAppointment())
            plan.selected = i + 1;
    }
    plan.current = calendar.GetCurrentDateTime();
    return plan.Write();
}

// Applies an event to the known plan, as the event tells just the part that changed. Other events
// give no value.
std::optional<std::string> ToldPlan(const S_Event& event, const std::string& known)
{
    S_Plan plan(known);
    const auto number = [&event](size_t index) { return static_cast<int32_t>(event.GetNumber(index)); };
    switch (event.code) {
    // This number already counts from 1, like the plan; negative ones become 0 for no selection.
    case COM_SelectionChanged: plan.selected = std::max(number(0), 0); break;
    case COM_NewDateRange: {
        plan.first = DayOf(std::to_string(number(0)));
        // Julian day numbers can be subtracted across the end of a month. Both ends belong to the
        // range, hence the 1: from 26 February to 3 March the difference is 6, which makes 7 days.
        plan.days = DayOf(std::to_string(number(1))).GetJulianDay() - plan.first.GetJulianDay() + 1;
        break;
    }
    case COM_DateTimeChanged:
        static_cast<C_Date&>(plan.current) = DayOf(std::to_string(number(0)));
        plan.current.SetPackedTime(number(1));
        // A newly clicked time takes the selection away, so a plan never keeps the old one after
        // this event.
        plan.selected = 0;
        break;
    default: return {};
    }
    return plan.Write();
}

// An appointment that was removed can't be selected any more.
std::string WithoutLostSelection(const std::string& value)
{
    S_Plan plan(value);
    // The selection counts from 1, so with three entries 3 is still valid and 4 becomes 0.
    if (plan.selected > std::ssize(plan.entries))
        plan.selected = 0;
    return plan.Write();
}

} // namespace

const S_Kind kMonth = {
    .name = "month",
    .height = 113,
    .make = [](int32_t id, const std::string& value) -> Element { return MonthCalendar(id, DayOf(value)); },
    .choose = [](Dice& dice, const std::string&) { return DayText(kMonday.PlusDays(dice.UpTo(14))); },
    .set = [](const std::string& value) { return MonthCalendar::Value(DayOf(value)); },
    .shown =
        [](const C_Client__Element& element) {
            return DayText(dynamic_cast<const C_Feme_Kalender&>(element).GetSelectedDate());
        },
    .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
        if (event.code != COM_UpdateElement)
            return {};
        // The event's number is the packed day, so its decimal text has the same form as that of
        // DayText.
        return std::to_string(event.GetNumber());
    },
    .remark =
        [](Dice&, int32_t, const std::string&) {
            // Marks 26 February and 6 March, whatever day is selected, so the marks span two
            // months.
            return MonthCalendar::MarkedDays({kMonday, kMonday.PlusDays(9)});
        }};

const S_Kind kPlanner = {.name = "appointments",
                         .height = 144,
                         .make = [](int32_t id, const std::string& value) -> Element {
                             const S_Plan plan(value);
                             return Calendar(id, plan.first, plan.first.PlusDays(plan.days - 1), AppointmentsOf(plan))
                                 .Begins(plan.selected - 1, plan.current);
                         },
                         .choose =
                             [](Dice& dice, const std::string&) {
                                 // The default plan has no useful first day; kAll makes sure that
                                 // Choose sets one.
                                 S_Plan plan;
                                 Choose(plan, dice, kAll);
                                 return plan.Write();
                             },
                         .set = [](const std::string& value) { return MakeChange(S_Plan(value), kAll); },
                         .shown = ShownPlan,
                         .told = ToldPlan,
                         .textOf = WithoutLostSelection,
                         .alter = AlterPlan};

} // namespace game
