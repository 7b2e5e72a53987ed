// The user chooses days on a page of the calendar, at the ends of months and years.
#include "gui/drop_calendar.h"

#include "base/values/country_entry.h"
#include "graphics/drawing/fonts.h"

#include "platform/controls/button.h"
#include "platform/controls/controls.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"
#include "platform/window/thread_queue.h"
#include "tests/different_pictures.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Checks a calendar by clicking and typing at places worked out from its own page size, then
// comparing the chosen day and the shown month. Calendar is a bare widget without a window, whose
// callbacks store the chosen date, and DateField is the owner that a real drop-down window reports
// to. A page is a grid of seven columns and nine rows: caption, weekdays, six weeks and today. The
// tests set up a TestStage first, then the owner, then the calendar, which refers to its owner.
class Calendar : public C_Gui__KalenderWidget
{
public:
    Calendar()
    {
        // The font comes before the page size is asked for. Layout then gets exactly that size, so
        // one page fills the room and Click can work from the page size alone.
        SetFont(C_Font("Arial", 8).GetFont());
        Layout(GetPageSize().cx, GetPageSize().cy);
    }
    const C_LaenderCache_Eintrag& GetCalendarCountry() const override { return mCountry; }
    void OnDateSelected(const C_Date& date) override { chosen = date; }
    // There is no window to paint again, so nothing has to happen here.
    void InvalidateCalendar(const RECT*) override {}

    // Aims at the middle of a day's cell. Both fractions are counted in half cells, and the two
    // rows for caption and weekdays come before the weeks. On a page of 124 x 108, week 4 and
    // weekday 3 give x = 124 * 7 / 14 = 62 and y = 108 * 13 / 18 = 78, the middle of the row from
    // 72 to 84.
    void Click(int32_t week, int32_t weekday)
    {
        const SIZE page = GetPageSize();
        OnMouseReleased({page.cx * (2 * weekday + 1) / 14, page.cy * (2 * (week + 2) + 1) / 18});
    }

    // Empty until a day is chosen, so a click that hits no day fails the comparison.
    C_Date chosen = C_Date::Empty();

private:
    const C_LaenderCache_Eintrag mCountry{49};
};

// The pages also hold days of the neighbouring months. February 2024 begins on a Thursday, so its
// top row starts with Monday 29 January and row 4 with 26 February, whose column 3 is the 29th. In
// 2023 the same row starts with 27 February, and column 2 is already 1 March.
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
        // Choosing a day of a neighbouring month turns the page to that month: a click on 1 March
        // on the page of February leaves March shown.
        EXPECT_EQ(calendar.GetFirstMonth().GetMonth(), c.chosen.GetMonth()) << "its month is shown";
    }
}

// Whole pages of 124 x 108 are counted in both directions. A room of 248 x 216 holds 2 x 2 = 4.
// One of 620 x 324 would hold 5 x 3 = 15, but a year of 12 is the limit, and a room smaller than a
// page still shows one month.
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

class DateField : public I_Gui_DropCalendarOwner
{
public:
    DateField() { NameMonths(u"Month "); }
    // Gives the months names that differ in their last letter, from A for January to L for
    // December, so a test can pick one from a menu by its text. The weekdays become SS, TT and so
    // on to YY.
    void NameMonths(const std::u16string& name)
    {
        for (size_t i = 0; i < 12; ++i)
            mCountry.longMonths[i] = C_StringU(name + char16_t(u'A' + i));
        for (size_t i = 0; i < 7; ++i)
            mCountry.shortWeekdays[i] = C_StringU(std::u16string(2, char16_t(u'S' + i)));
    }
    const C_LaenderCache_Eintrag& GetCalendarCountry() const override { return mCountry; }
    bool BeginsWithSunday() const override { return beginsWithSunday; }
    void OnDayChosen(const C_Date& date) override { chosen = date; }

    bool beginsWithSunday = false;
    C_Date chosen = C_Date::Empty();

private:
    C_LaenderCache_Eintrag mCountry{49};
};

TEST(Calendar, DropsDownAndIsUsedWithKeysAndMouse)
{
    // Declared before the windows, so it is destroyed after them.
    const TestStage stage; // it is 15 March 2024
    CWnd parent;
    parent.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 400, 300, 0, 0);
    DateField field;
    C_Gui__DateTimeKalenderControl calendar(field);
    DifferentPictures pictures;
    const RECT anchor{100, 20, 220, 40};
    const auto open = [&] { return calendar.Open(anchor, C_Date::FromYmd(2024, 3, 13), C_Font("Arial", 8).GetFont()); };
    // Finds the middle of a cell on the screen. The client area may be higher than the nine rows,
    // so half of the spare height is skipped first. With rows of 12, row 4 has its middle 4 * 12 +
    // 6 = 54 below the top of the grid.
    const auto at = [&](int row, int column) { // rows are the caption, the weekdays, six weeks and today
        const CRect client = calendar.ClientRect();
        const int height = calendar.GetPageSize().cy / 9;
        return OnScreen(calendar.m_hWnd, {client.right * (2 * column + 1) / 14,
                                          (client.bottom - 9 * height) / 2 + height * row + height / 2});
    };
    Screen().Click(POINT{110, 30}).Wait(1000); // who opens it is at work already
    ASSERT_TRUE(open());
    Screen().Wait(300);
    // Makes a step out of a key. The inner function keeps its own copy of the key because it runs
    // long after this call has returned.
    const auto key = [&](UINT key) { return [&calendar, key] { EXPECT_TRUE(calendar.HandleKey(key)); }; };
    // The steps build on each other, so their order matters. Keys move the selected day and the
    // page follows it: five weeks up from 20 March is 35 days back, 14 February. Arrows and menus
    // in the caption turn the page only, so the selection stays on 14 April while May, March and
    // December are shown.
    const struct
    {
        const char* what;
        std::function<void()> step;
        C_Date selected;
        int month; // the one that is shown
    } steps[] = {
        {"a date", [] {}, C_Date::FromYmd(2024, 3, 13), 3},
        {"right", key(VK_RIGHT), C_Date::FromYmd(2024, 3, 14), 3},
        {"down", key(VK_DOWN), C_Date::FromYmd(2024, 3, 21), 3},
        {"left", key(VK_LEFT), C_Date::FromYmd(2024, 3, 20), 3},
        {"five weeks up",
         [&] {
             for (int i = 0; i < 5; ++i)
                 key(VK_UP)();
         },
         C_Date::FromYmd(2024, 2, 14), 2},
        {"a month back", key(VK_PRIOR), C_Date::FromYmd(2024, 1, 14), 1},
        {"a month on",
         [&] {
             for (int i = 0; i < 3; ++i)
                 key(VK_NEXT)();
         },
         C_Date::FromYmd(2024, 4, 14), 4},
        {"the mouse over a day", [&] { Screen().Move(at(4, 2)); }, C_Date::FromYmd(2024, 4, 14), 4},
        {"over an arrow", [&] { Screen().Move(at(0, 6)); }, C_Date::FromYmd(2024, 4, 14), 4},
        {"over the other one", [&] { Screen().Move(at(0, 0)); }, C_Date::FromYmd(2024, 4, 14), 4},
        {"over today", [&] { Screen().Move(at(8, 2)); }, C_Date::FromYmd(2024, 4, 14), 4},
        {"the next month", [&] { Screen().Click(at(0, 6)); }, C_Date::FromYmd(2024, 4, 14), 5},
        {"two back", [&] { Screen().Click(at(0, 0)).Click(at(0, 0)); }, C_Date::FromYmd(2024, 4, 14), 3},
        {"the menu of months",
         [&] {
             // The answer is laid down before the click, because the menu opens and waits for its
             // choice while the click is being handled.
             Answers().Menu("Month L");
             Screen().Click(at(0, 2));
         },
         C_Date::FromYmd(2024, 4, 14), 12},
        {"the menu of years",
         [&] {
             Answers().Menu("2026");
             Screen().Click(at(0, 4));
         },
         C_Date::FromYmd(2024, 4, 14), 12},
    };
    for (const auto& step : steps) {
        step.step();
        EXPECT_EQ(calendar.GetSelectedDate(), step.selected) << step.what;
        EXPECT_EQ(calendar.GetFirstMonth().GetMonth(), step.month) << step.what;
        pictures.Take(step.what, calendar.m_hWnd);
    }
    // The steps compare months only, so the year chosen from the menu is checked here.
    EXPECT_EQ(calendar.GetFirstMonth().GetYear(), 2026);
    // A key that the calendar has no use for is reported as not handled, so the caller can still
    // act on it.
    EXPECT_FALSE(calendar.HandleKey('A'));
    // Moving the selection and turning pages must not tell the owner about a choice.
    EXPECT_FALSE(field.chosen.IsValid());
    // The first row of weeks in December 2026 starts with Monday 30 November, so its second column
    // is 1 December.
    Screen().Click(at(2, 1)); // a Tuesday
    EXPECT_EQ(field.chosen, C_Date::FromYmd(2026, 12, 1));
    EXPECT_FALSE(calendar.IsOpen());
    Screen().Wait(1000);
    ASSERT_TRUE(calendar.Open(anchor, C_Date::Empty(), C_Font("Arial", 8).GetFont()));
    EXPECT_EQ(calendar.GetFirstMonth(), C_Date::FromYmd(2024, 3, 1)) << "without a date, it begins with today";
    key(VK_ESCAPE)();

    // Three ways to end: Return takes the selected day, the bottom row takes today and Escape
    // takes nothing. The first pair spells out its type, since the type of the list can't be
    // deduced from bare braces.
    for (const auto& [choose, date] :
         {std::pair<std::function<void()>, C_Date>{key(VK_RETURN), C_Date::FromYmd(2024, 3, 13)},
          {[&] { Screen().Click(at(8, 2)); }, C_Date::FromYmd(2024, 3, 15)},
          {key(VK_ESCAPE), C_Date::Empty()}}) {
        // Without this the day from the round before would still be there, and Escape, which must
        // report nothing, would fail.
        field.chosen = C_Date::Empty();
        Screen().Wait(1000);
        ASSERT_TRUE(open());
        Screen().Wait(300);
        choose();
        EXPECT_EQ(field.chosen.ToPacked(), date.ToPacked());
        EXPECT_FALSE(calendar.IsOpen());
    }

    // Other countries begin the week with Sunday, and some users want numbers of weeks.
    for (const bool hasNumbers : {false, true}) {
        // The first round begins weeks with Sunday and has no numbers, the second is the other way
        // round. Both are set before the calendar opens.
        field.beginsWithSunday = !hasNumbers;
        calendar.GetLook().hasWeekNumbers = hasNumbers;
        Screen().Wait(1000);
        ASSERT_TRUE(open());
        Screen().Wait(300);
        pictures.Take(hasNumbers ? "numbers of weeks" : "begins with Sunday", calendar.m_hWnd);
        if (!hasNumbers) {
            // With Sunday in front, the first row runs from 25 February to 2 March, so its last
            // column is the 2nd. The click also closes the calendar for the next round. The second
            // round leaves it open, and the picture with other names below needs that.
            Screen().Click(at(2, 6));
            EXPECT_EQ(field.chosen, C_Date::FromYmd(2024, 3, 2));
        }
    }
    field.NameMonths(u"Thnom "); // needs the same room
    calendar.InvalidateRect(nullptr, FALSE);
    pictures.Take("other names", calendar.m_hWnd);
}

// The press that closes the calendar also reaches the button under the pointer if the owner lets
// it through. A button captures the mouse while it is pressed, so the capture tells whether the
// press arrived.
TEST(Calendar, ThePressThatClosesItGoesOnToThisProgramOnly)
{
    class Field : public DateField
    {
        bool LetsPressThrough() const override { return true; }
    };
    const TestStage stage;
    RegisterControls();
    CWnd button;
    button.CreateEx(0, WC_BUTTON, u"Save", WS_POPUP | WS_VISIBLE, 300, 200, 80, 24, 0, 0);
    Field field;
    C_Gui__DateTimeKalenderControl calendar(field);
    for (const bool isElsewhere : {false, true}) {
        Screen().Wait(1000).Click("Save");
        ASSERT_TRUE(calendar.Open({0, 0, 120, 20}, C_Date::FromYmd(2024, 3, 13), C_Font("Arial", 8).GetFont()));
        Screen().Wait(300).Move("Save");
        if (isElsewhere) // as a window of another program covers the button
            platform::DisplayInput().OnPointerOver(0);
        Screen().Press();
        EXPECT_FALSE(calendar.IsOpen());
        EXPECT_EQ(platform::GetCapture(), isElsewhere ? 0 : button.m_hWnd);
        // Ends the press, so the next round starts with the button up and without a capture.
        Screen().Release();
    }
}

// With two pages side by side, March is on the left and April on the right. December is chosen
// over the right page and has to appear there, so the first month becomes November.
TEST(Calendar, ThePageOverWhichAMonthIsChosenShowsIt)
{
    const TestStage stage;
    DateField field;
    C_Gui__DateTimeKalenderControl calendar(field);
    ASSERT_TRUE(calendar.Open({0, 0, 120, 20}, C_Date::FromYmd(2024, 3, 13), C_Font("Arial", 8).GetFont()));
    const SIZE page = calendar.GetPageSize();
    // SWP_NOMOVE makes the two zeros for the position count for nothing; only the size changes.
    calendar.SetWindowPos(0, 0, 0, 2 * page.cx, page.cy, SWP_NOMOVE);
    ASSERT_EQ(calendar.CountPages(), 2);
    Answers().Menu("Month L"); // December
    // The middle of column 2 in the caption of the second page, where the name of the month opens
    // its menu.
    Screen().Click(OnScreen(calendar.m_hWnd, {page.cx + page.cx * 5 / 14, page.cy / 18}));
    EXPECT_EQ(calendar.GetFirstMonth().GetMonth(), 11);
}

} // namespace
} // namespace client
