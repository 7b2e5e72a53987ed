// Days to choose, appointments, pictures, and buttons of which each has something of its own.

#include "tests/control/game/lists.h"

#include "sample/elements/calendar.h"
#include "sample/elements/choices.h"
#include "sample/elements/file_button.h"
#include "sample/elements/graphic.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/panel.h"

#include "platform/system/code_pages.h"
#include "views/appointments/calendar.h"
#include "widgets/calendar.h"
#include "widgets/radio_button.h"

#include <algorithm>

namespace game {

using namespace sample;

namespace {

// --- Days -----------------------------------------------------------------------------------------------------------

const C_Date kMonday = C_Date::FromYmd(2024, 2, 26);

C_Date DayOf(const std::string& packed)
{
    C_Date day;
    day.SetPacked(std::stoi(packed));
    return day;
}

std::string TextOf(const C_Date& day)
{
    return std::to_string(day.ToPacked());
}

// --- Appointments ---------------------------------------------------------------------------------------------------

struct S_Entry
{
    const char* text;
    int32_t day; // from the Monday
    int32_t from;
    int32_t lastDay;
    int32_t to; // 930 is half past nine
};

constexpr S_Entry kEntries[] = {{"Tea", 0, 800, 0, 900},         {"Milk^nand sugar", 0, 830, 0, 1130},
                                {"Fair", 0, 0, 2, 2359},         {"Review", 1, 1000, 1, 1000},
                                {"Holiday", 1, 0, 1, 2359},      {"Late", 2, 2330, 3, 30},
                                {"Party", 4, 1915, 4, 2245},     {"Sunday", 6, 900, 6, 1200},
                                {"Next week", 7, 1030, 7, 1100}, {"A month on", 30, 0, 32, 1200}};

// The first day and how many there are; the appointment that is selected, from 1 on; the day and the time that somebody
// has pointed at; and which appointments there are.
struct S_Plan
{
    C_Date first;
    int32_t days = 1;
    int32_t selected = 0;
    C_DateTime current = C_DateTime::Zero();
    Cells entries{};

    S_Plan() = default;
    explicit S_Plan(const std::string& text)
    {
        const Cells cells = Split(text);
        first = DayOf(cells.at(0));
        days = std::stoi(cells.at(1));
        selected = std::stoi(cells.at(2));
        static_cast<C_Date&>(current) = DayOf(cells.at(3));
        current.SetPackedTime(std::stoi(cells.at(4)));
        entries.assign(cells.begin() + 5, cells.end());
    }
    std::string Write() const
    {
        Cells cells{TextOf(first), std::to_string(days), std::to_string(selected), TextOf(current),
                    std::to_string(current.ToPackedTime())};
        cells.insert(cells.end(), entries.begin(), entries.end());
        return Join(cells);
    }
};

std::vector<S_Appointment> AppointmentsOf(const S_Plan& plan)
{
    const auto moment = [](int32_t day, int32_t time) {
        return C_DateTime(kMonday.PlusDays(day), time / 100, time % 100, 0);
    };
    std::vector<S_Appointment> appointments;
    for (const std::string& entry : plan.entries) {
        const S_Entry& one = kEntries[std::stoi(entry)];
        appointments.push_back({moment(one.day, one.from), moment(one.lastDay, one.to), one.text});
    }
    return appointments;
}

enum Aspect : uint32_t { kRange = 1, kSelection = 2, kCurrent = 4, kAppointments = 8, kAll = 15 };

void Choose(S_Plan& plan, Dice& dice, uint32_t aspects)
{
    constexpr int32_t kDays[] = {1, 7, 7, 35};
    if (aspects & kAppointments) {
        plan.entries.clear();
        for (size_t i = 0; i < std::size(kEntries); ++i)
            if (dice.OneIn(2))
                plan.entries.push_back(std::to_string(i));
    }
    if (aspects & kRange) {
        plan.days = dice.Pick(kDays);
        plan.first = kMonday.PlusDays(plan.days == 1 ? dice.UpTo(8) : 7 * dice.UpTo(2));
    }
    if (aspects & kSelection)
        plan.selected = dice.UpTo(plan.entries.size() + 1);
    if (aspects & kCurrent)
        plan.current = dice.OneIn(3) ? C_DateTime::Zero() : C_DateTime(kMonday.PlusDays(dice.UpTo(8)), 9, 30, 0);
}

S_Change MakeChange(const S_Plan& plan, uint32_t aspects)
{
    const std::pair<Aspect, S_Change> changes[] = {
        {kSelection, Calendar::Selected(plan.selected - 1)},
        {kCurrent, Calendar::Current(plan.current)},
        {kRange, Calendar::Range(plan.first, plan.first.PlusDays(plan.days - 1))},
        {kAppointments, Calendar::Appointments(AppointmentsOf(plan))},
    };
    S_Change all{0, [](C_Buffer&) {}};
    for (const auto& [aspect, change] : changes)
        if (aspects & aspect)
            all = {all.groups | change.groups, [before = all.fields, next = change.fields](C_Buffer& buffer) {
                       before(buffer);
                       next(buffer);
                   }};
    return all;
}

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
    for (int page = 0; page < 3; ++page)
        if (platform::GetWindowLong(platform::GetDlgItem(calendar.m_hWnd, page + 1), GWL_STYLE) & WS_VISIBLE)
            plan.days = kDays[page];
    const C_AppointmentList& appointments = calendar.GetAppointments();
    for (int32_t i = 0; i < appointments.GetCount(); ++i) {
        const std::string text = platform::Utf8FromWide(appointments[i]->text.GetU().GetView());
        const auto entry = std::ranges::find_if(kEntries, [&](const S_Entry& one) { return one.text == text; });
        plan.entries.push_back(std::to_string(entry - kEntries));
        if (appointments[i] == calendar.GetSelectedAppointment())
            plan.selected = i + 1;
    }
    plan.current = calendar.GetCurrentDateTime();
    return plan.Write();
}

std::optional<std::string> ToldPlan(const S_Event& event, const std::string& known)
{
    S_Plan plan(known);
    const auto number = [&event](size_t index) { return static_cast<int32_t>(event.GetNumber(index)); };
    switch (event.code) {
    case COM_SelectionChanged: plan.selected = std::max(number(0), 0); break;
    case COM_NewDateRange: {
        plan.first = DayOf(std::to_string(number(0)));
        plan.days = DayOf(std::to_string(number(1))).GetJulianDay() - plan.first.GetJulianDay() + 1;
        break;
    }
    case COM_DateTimeChanged:
        static_cast<C_Date&>(plan.current) = DayOf(std::to_string(number(0)));
        plan.current.SetPackedTime(number(1));
        plan.selected = 0;
        break;
    default: return {};
    }
    return plan.Write();
}

// One that is not there any more is not selected.
std::string WithoutLostSelection(const std::string& value)
{
    S_Plan plan(value);
    if (plan.selected > std::ssize(plan.entries))
        plan.selected = 0;
    return plan.Write();
}

// --- Pictures -------------------------------------------------------------------------------------------------------

constexpr int32_t kSide = 20, kFarthestX = 120, kFarthestY = 60;

std::string PlaceText(int64_t x, int64_t y)
{
    return std::to_string(x) + ',' + std::to_string(y);
}

POINT PlaceOf(const std::string& value)
{
    return {std::stoi(value), std::stoi(value.substr(value.find(',') + 1))};
}

// With the mouse.
S_Change LetDraw(const char* shape)
{
    constexpr uint32_t kCommands = 0x8000, kWithFields = 0x20000000, kDraws = 151;
    return {kCommands, [shape](C_Buffer& buffer) {
                C_Buffer fields;
                fields.WriteStringA(shape);
                buffer.WriteInt32(kWithFields | kDraws);
                buffer.WriteBlob(fields);
                buffer.WriteInt32(kNone);
            }};
}

constexpr S_Kind kMovingPictures[] = {
    {.name = "picture that moves",
     .make = [](int32_t id, const std::string& value) -> Element {
         const POINT place = PlaceOf(value);
         return Graphic(id, kPicture)
             .At(place.x, place.y, kSide, kSide)
             .Movable({0, kFarthestX + kSide, 0, kFarthestY + kSide}, 5, 5);
     },
     .choose =
         [](Dice& dice, const std::string&) {
             return PlaceText(5 * dice.UpTo(kFarthestX / 5), 5 * dice.UpTo(kFarthestY / 5));
         },
     .set = [](const std::string& value) -> S_Change {
         return {0x200, [place = PlaceOf(value)](C_Buffer& buffer) {
                     WriteInt32s(buffer, {place.x, place.y, kSide, kSide});
                 }};
     },
     .shown =
         [](const C_Client__Element& element) {
             if (!platform::IsWindowVisible(element.GetHwnd())) // it goes there when somebody turns to its page
                 return PlaceText(element.GetServerRect()[kLeft], element.GetServerRect()[kTop]);
             RECT rect{};
             platform::GetWindowRect(element.GetHwnd(), &rect);
             platform::MapWindowPoints(0, platform::GetParent(element.GetHwnd()), &rect);
             return PlaceText(rect.left, rect.top);
         },
     .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
         if (event.code != COM_Msk_UpdatePosSize)
             return {};
         return PlaceText(event.GetNumber(0), event.GetNumber(1));
     },
     .attributes = 0x80000}};

// --- Buttons --------------------------------------------------------------------------------------------------------

class ToggleButton : public ChoiceOf<ToggleButton>
{
public:
    ToggleButton(int32_t id, std::string_view caption, bool isOn)
        : ChoiceOf(id, caption, isOn)
    {
        mType = COM_CreateToggleButton;
    }
};

// --- All ------------------------------------------------------------------------------------------------------------

const S_Kind kKinds[] = {
    {.name = "month",
     .height = 113,
     .make = [](int32_t id, const std::string& value) -> Element { return MonthCalendar(id, DayOf(value)); },
     .choose = [](Dice& dice, const std::string&) { return TextOf(kMonday.PlusDays(dice.UpTo(14))); },
     .set = [](const std::string& value) { return MonthCalendar::Value(DayOf(value)); },
     .shown =
         [](const C_Client__Element& element) {
             return TextOf(dynamic_cast<const C_Feme_Kalender&>(element).GetSelectedDate());
         },
     .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
         if (event.code != COM_UpdateElement)
             return {};
         return std::to_string(event.GetNumber());
     },
     .remark =
         [](Dice&, int32_t) {
             return MonthCalendar::MarkedDays({kMonday.ToPacked(), kMonday.PlusDays(9).ToPacked()});
         }},
    {.name = "appointments",
     .height = 144,
     .make = [](int32_t id, const std::string& value) -> Element {
         const S_Plan plan(value);
         return Calendar(id, plan.first, plan.first.PlusDays(plan.days - 1), AppointmentsOf(plan))
             .Begins(plan.selected - 1, plan.current);
     },
     .choose =
         [](Dice& dice, const std::string&) {
             S_Plan plan;
             Choose(plan, dice, kAll);
             return plan.Write();
         },
     .set = [](const std::string& value) { return MakeChange(S_Plan(value), kAll); },
     .shown = ShownPlan,
     .told = ToldPlan,
     .textOf = WithoutLostSelection,
     .alter = AlterPlan},
    {.name = "ground of a picture",
     .height = 82,
     .make = [](int32_t id, const std::string&) -> Element { return Panel(id).Framed(); },
     .parts = kMovingPictures},
    {.name = "picture to draw on",
     .height = 50,
     .make = [](int32_t id, const std::string&) -> Element {
         return Graphic(id, kPicture).With(Graphic::kStretched).Reports(Element::kSelection | Graphic::kMouseOver);
     },
     .attributes = 0x1000,
     .remark =
         [](Dice& dice, int32_t) {
             constexpr const char* kShapes[] = {"LINE", "RECTANGLE", ""};
             return LetDraw(dice.Pick(kShapes));
         }},
    {.name = "toggle button",
     .height = 20,
     .make = [](int32_t id, const std::string& value) -> Element { return ToggleButton(id, "Bold", value == "1"); },
     .choose = [](Dice& dice, const std::string&) { return std::to_string(dice.UpTo(2)); },
     .set = [](const std::string& value) { return ToggleButton::Value(value == "1"); },
     .shown =
         [](const C_Client__Element& element) {
             return std::to_string(dynamic_cast<const C_Feme_RadioButton&>(element).GetValue());
         },
     .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
         if (event.code != COM_RB_Clicked)
             return {};
         return std::to_string(event.GetNumber(1));
     },
     .attributes = 0},
    kRibbon,
    {.name = "file button",
     .height = 22,
     .make = [](int32_t id, const std::string&) -> Element { return FileButton(id); }},
};

} // namespace

const S_Cast kViews{kKinds};

} // namespace game
