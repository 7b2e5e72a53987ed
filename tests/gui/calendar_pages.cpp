// The user chooses days on a page of the calendar, at the ends of months and years.
#include "gui/calendar.h"

#include "base/values/country_entry.h"
#include "graphics/drawing/fonts.h"

#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace client {
namespace {

class Calendar : public C_Gui__KalenderWidget
{
public:
    Calendar()
    {
        SetFont(C_Font("Arial", 8).GetFont());
        Layout(GetPageSize().cx, GetPageSize().cy);
    }
    const C_LaenderCache_Eintrag& GetCalendarCountry() const override { return mCountry; }
    void OnDateSelected(const C_Date& date) override { chosen = date; }
    void InvalidateCalendar(const RECT*) override {}

    void Click(int32_t week, int32_t weekday)
    {
        const SIZE page = GetPageSize();
        OnMouseReleased({page.cx * (2 * weekday + 1) / 14, page.cy * (2 * (week + 2) + 1) / 18});
    }

    C_Date chosen = C_Date::Empty();

private:
    const C_LaenderCache_Eintrag mCountry{49};
};

TEST(Calendar, KnowsTheEndsOfMonthsAndYears)
{
    const TestStage stage;
    const struct
    {
        C_Date shown;
        int32_t week; // the row on the page, from the top
        int32_t weekday;
        C_Date chosen;
    } cases[] = {
        {C_Date::FromYmd(2024, 2, 1), 4, 3, C_Date::FromYmd(2024, 2, 29)},
        {C_Date::FromYmd(2023, 2, 1), 4, 2, C_Date::FromYmd(2023, 3, 1)},
        {C_Date::FromYmd(2026, 12, 1), 4, 3, C_Date::FromYmd(2026, 12, 31)},
        {C_Date::FromYmd(2026, 12, 1), 4, 4, C_Date::FromYmd(2027, 1, 1)},
        {C_Date::FromYmd(2027, 1, 1), 0, 3, C_Date::FromYmd(2026, 12, 31)},
    };
    for (const auto& c : cases) {
        Calendar calendar;
        calendar.SetFirstMonth(c.shown);
        calendar.Click(c.week, c.weekday);
        EXPECT_EQ(calendar.chosen, c.chosen) << c.chosen.GetYear() << '-' << c.chosen.GetMonth();
        EXPECT_EQ(calendar.GetFirstMonth().GetMonth(), c.chosen.GetMonth()) << "its month is shown";
    }
}

TEST(Calendar, ShowsAsManyMonthsAsFit)
{
    const TestStage stage;
    Calendar calendar;
    EXPECT_EQ(calendar.GetPageSize(), (SIZE{124, 108}));
    const struct
    {
        SIZE room;
        int32_t months;
    } cases[] = {{{135, 120}, 1}, {{248, 216}, 4}, {{620, 324}, 12}, {{100, 60}, 1}};
    for (const auto& [room, months] : cases) {
        calendar.Layout(room.cx, room.cy);
        EXPECT_EQ(calendar.CountPages(), months) << room.cx;
    }
}

} // namespace
} // namespace client
