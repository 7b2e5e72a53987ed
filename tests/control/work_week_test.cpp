// The user enters the hours of a week, only by keyboard and only by mouse. Each value must arrive once, as it was
// shown.

#include "tests/client_run.h"

#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"

#include "base/values/country_entry.h"

#include <gtest/gtest.h>

#include <map>

using namespace client;
using namespace sample;

namespace work_week_test {

// Starts a client with one country's number formats and books five days of work with it, by
// keyboard in one test and by mouse in the other. The fixture builds the form and the server; the
// tests fill the fields, press Book and call ExpectBooked, which reads the events up to that press
// and compares them and the shown texts with the booking. The values heard stay in the fixture
// from one booking to the next, since an unchanged field sends nothing.
enum Id : int32_t { kDay = 201, kWork, kHours, kFare, kBook };
enum FormatId : int32_t { kDate = 1, kDecimals, kMoney };

const std::vector<std::string> kKinds = {"Meeting", "Office", "Travel"};
const std::vector<double> kHoursOffered = {4, 7.5, 8};
const std::vector<double> kFares = {0, 12.5, 30};

struct S_Booking
{
    int32_t day; // the day of March 2027, which begins with a Monday
    size_t work, hours, fare;
};
// The days must start at 1 and go up by one, as the keyboard test only moves one day on. From the
// second to the third the work stays Travel, so that field has nothing new to send.
constexpr S_Booking kWeek[] = {{1, 1, 2, 0}, {2, 2, 1, 1}, {3, 2, 0, 2}, {4, 0, 2, 0}, {5, 1, 1, 1}};

class WorkWeek : public testing::Test
{
protected:
    void Start(int16_t country, char decimalSeparator)
    {
        mPoint = decimalSeparator;
        C_LaenderCache_Eintrag entry(country);
        entry.decimalSeparator = static_cast<uint8_t>(decimalSeparator);
        C_Buffer countries;
        countries.WriteInt32(1);
        entry.WriteNested(countries);
        const std::string money =
            std::string("5<F><CURRENCYDECIMALSEPARATOR>") + decimalSeparator + "</CURRENCYDECIMALSEPARATOR></F>";
        Form form(100, "Hours");
        form.Add(DateEdit(kDay, C_DateTime(C_Date::FromYmd(2027, 3, 31)), kDate).At(10, 10, 120, 21).Framed())
            .Add(TextCombo(kWork, kKinds).At(10, 40, 120, 21).Framed().With(TextCombo::kListOnly))
            .Add(NumberCombo(kHours, kHoursOffered, 0, kDecimals).At(10, 70, 120, 21).Framed())
            .Add(NumberCombo::OfAmounts(kFare, kFares, 7, kMoney).At(10, 100, 120, 21).Framed())
            .Add(PushButton(kBook, "Book").At(10, 130, 120, 24));
        Commands commands;
        commands.Language(country)
            .Formats({{kDate, "1dd.MM.yyyy"}, {kDecimals, "2#(3).#"}, {kMoney, money}})
            .Show(form);
        // The server sends the form after the client has answered the question with the country's formats.
        mServer.emplace(Commands().Ask(COM_OOB_UpdateLaenderCache, 1, countries),
                        [commands, isShown = false](const S_Event&, Commands& answer) mutable {
                            // Only the first event is answered with the form; later ones get no
                            // commands, or the form would be sent again.
                            if (!std::exchange(isShown, true))
                                answer = commands;
                        });
        mRun.emplace(*mServer);
        SetFocus(Window(kDay));
    }

    HWND Window(int32_t id) { return mRun->WindowOf(id); }
    std::u16string Shown(int32_t id)
    {
        constexpr int kEditPart = 102;
        return id == kDay ? mRun->Find(id).GetText().GetText() : WindowText(GetDlgItem(Window(id), kEditPart));
    }
    // The number is printed with a dot, which then gives way to the country's sign: 12.5 becomes
    // 12,50 EUR where that is a comma.
    std::u16string Amount(double value, const char* format) const
    {
        char text[32];
        std::snprintf(text, sizeof text, format, value);
        std::u16string wide(text, text + std::strlen(text));
        std::ranges::replace(wide, u'.', static_cast<char16_t>(mPoint));
        return wide;
    }

    // Checks what the server has received for a booking. Each field may send at most one value, and only when it has
    // changed.
    void ExpectBooked(const S_Booking& booking)
    {
        std::map<int32_t, int> heard;
        S_Event event;
        // Silence ends the loop as well, so the press itself is checked after it.
        while ((event = mServer->NextEvent(1000)).code != -1 && !event.IsClick(kBook)) {
            if (event.code != COM_UpdateElement && event.code != COM_SelectTrigger)
                continue;
            EXPECT_EQ(++heard[event.element], 1) << event;
            const auto chosen = static_cast<size_t>(event.GetNumber(1));
            if (event.element == kDay)
                mDay = static_cast<int32_t>(event.GetNumber(0));
            else if (event.element == kWork)
                mWork = chosen;
            else if (event.element == kHours)
                mHours = event.code == COM_SelectTrigger ? kHoursOffered[chosen] : event.GetDouble();
            else
                mFare = event.code == COM_SelectTrigger ? kFares[chosen] : event.GetDouble();
        }
        EXPECT_TRUE(event.IsClick(kBook));
        EXPECT_EQ(mDay, C_Date::FromYmd(2027, 3, booking.day).ToPacked());
        EXPECT_EQ(Shown(kDay), u"0" + std::u16string(1, static_cast<char16_t>(u'0' + booking.day)) + u".03.2027");
        EXPECT_EQ(mWork, booking.work);
        EXPECT_EQ(Shown(kWork), Text(kKinds[booking.work]).GetText());
        EXPECT_EQ(mHours, kHoursOffered[booking.hours]);
        EXPECT_EQ(Shown(kHours), Amount(mHours, "%.1f"));
        EXPECT_EQ(mFare, kFares[booking.fare]);
        EXPECT_EQ(Shown(kFare), Amount(mFare, "%.2f EUR"));
    }

    // The order matters: members are destroyed in reverse, so the client ends before the server
    // that it was made with, and the stage last.
    TestStage mStage;
    char mPoint = ',';
    std::optional<Server> mServer;
    std::optional<ClientRun> mRun;
    int32_t mDay = -1;
    size_t mWork = 0;
    // These are the values that the fields have in a new form.
    double mHours = 0, mFare = 7;
};

TEST_F(WorkWeek, IsBookedWithTheKeyboardAlone)
{
    for (const auto& [country, point] : {std::pair{int16_t{49}, ','}, {int16_t{44}, '.'}}) {
        SCOPED_TRACE(country);
        // The client has to go first, as Start replaces the server that it uses.
        mRun.reset();
        mDay = -1;
        Start(country, point);
        for (const S_Booking& booking : kWeek) {
            SCOPED_TRACE(booking.day);
            if (booking.day == 1)
                Screen().Type(u"01032027");
            else
                Screen().Key(VK_F4).Key(VK_RIGHT).Key(VK_RETURN);
            // Setting bit 0x20 turns an ASCII capital into the small letter. The kinds begin with
            // different letters, so one is enough.
            const auto letter = static_cast<char16_t>(kKinds[booking.work][0] | 0x20);
            Screen().Key(VK_TAB).Type({&letter, 1}).Key(VK_RETURN).Key(VK_TAB);
            Screen().Type(Amount(kHoursOffered[booking.hours], "%g")).Key(VK_TAB);
            Screen().Type(Amount(kFares[booking.fare], "%g")).Key(VK_TAB).Key(VK_SPACE);
            ExpectBooked(booking);
            Screen().Key(VK_TAB);
        }
    }
}

TEST_F(WorkWeek, IsBookedWithTheMouseAlone)
{
    Start(49, ',');
    // Clicks near the right edge of the field and returns the place of what opens, which is found
    // as the window that holds the mouse capture.
    const auto open = [this](int32_t id) {
        RECT field;
        GetWindowRect(Window(id), &field);
        Screen().Wait(300).Click(POINT{field.right - 8, field.bottom - 10});
        RECT list;
        GetWindowRect(GetCapture(), &list);
        return list;
    };
    const auto choose = [&open](int32_t id, size_t entry) {
        const RECT list = open(id);
        // Entries are taken as 16 high, so entry 2 is hit at 8 + 32 = 40 below the top.
        Screen().Click(POINT{list.left + 20, list.top + 8 + 16 * static_cast<LONG>(entry)});
    };
    for (const S_Booking& booking : kWeek) {
        SCOPED_TRACE(booking.day);
        const RECT calendar = open(kDay);
        const int32_t weekday = booking.day - 1;
        // The click hits the middle of one of seven columns: for 3 March, weekday 2, that is 5/14
        // of the width.
        Screen().Click(POINT{calendar.left + (calendar.right - calendar.left) * (2 * weekday + 1) / 14,
                             calendar.top + (calendar.bottom - calendar.top) * 5 / 18});
        choose(kWork, booking.work);
        choose(kHours, booking.hours);
        choose(kFare, booking.fare);
        Screen().Click("Book");
        ExpectBooked(booking);
        EXPECT_FALSE(GetCapture());
    }
}

} // namespace work_week_test
