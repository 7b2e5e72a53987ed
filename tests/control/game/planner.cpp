// The user works in a calendar while the server adds and removes appointments. A click must select the appointment that
// the user saw, and the calendar must stay on the page that the user has chosen.
// DAYS chooses other games (seeds.h).

#include "tests/control/game/hand.h"
#include "tests/control/game/slow_server.h"

#include "sample/elements/calendar.h"

#include "platform/system/code_pages.h"
#include "platform/window/thread_queue.h"
#include "views/appointments/calendar.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace game {

namespace planner {

using sample::Calendar;
using sample::Commands;
using sample::Form;
using sample::S_Appointment;
using sample::S_Event;
using sample::Update;

enum Id : int32_t { kForm = 100, kCalendar = 200 };

// A server and its user in one game. mPlan is the server's list, mKnown and mKnownFirst are what
// the client has told it, and mChosen and mSeenFirst are what the user wanted. Judge compares
// these after each step.
class Planning : public SlowServer
{
public:
    Planning(uint32_t seed, const Teller& tell)
        : SlowServer(seed, tell)
        , mDays(mDice.Pick(std::array{1, 7, 35}))
    {
        for (int count = 3 + mDice.UpTo(15); count > 0; --count)
            AddAppointment();
        // The last day is part of the range, so 7 days from March 2 end on March 8.
        Calendar calendar(kCalendar, mFirst, mFirst.PlusDays(mDays - 1), mPlan);
        calendar.At(0, 0, 480, 300);
        if (mDice.OneIn(2))
            // Then the client waits after a click, as a second one may follow.
            calendar.Reports(Calendar::kDoubleClicks);
        const Commands start = Commands().Show(Form(kForm, "Days").Size(480, 300).Add(calendar));
        Start(start, 490, 310);
        mCalendar = &Run().Find<C_Feme_Termine>(kCalendar);
        // The calendar may begin its range elsewhere than at mFirst, so both sides start from what
        // it really shows.
        mKnownFirst = mSeenFirst = mCalendar->GetRangeStart();
    }

private:
    // --- The user ---

    void Step() override
    {
        Act();
        // The client and the server get time to settle, because Judge expects all of them to
        // agree.
        LiveFor(3000);
        Judge();
    }

    // The calendar has up to three child windows for its pages, and the one with the visible style
    // is the current one.
    C_AppointmentPage* GetPage() const
    {
        for (const int id : {1, 2, 3}) {
            const HWND window = platform::GetDlgItem(mCalendar->m_hWnd, id);
            if (platform::GetWindowLong(window, GWL_STYLE) & WS_VISIBLE)
                return dynamic_cast<C_AppointmentPage*>(CWnd::FromHandlePermanent(window));
        }
        return nullptr;
    }

    void Act()
    {
        constexpr uint32_t kDoubleClick = 600;
        C_AppointmentPage& page = *GetPage();
        if (mDice.OneIn(5)) {
            const int notches = mDice.OneIn(2) ? 1 : -1;
            Tell("The user turns the wheel by " + std::to_string(notches));
            DisplayInput().OnMouseWheel(notches * WHEEL_DELTA, OnScreen(page.m_hWnd, {200, 200}));
            LiveFor(static_cast<uint32_t>(100 + mDice.UpTo(200))); // time to look at the new page
            // Read only after the pause, so that it is the page on which the user then looks for
            // an appointment.
            mSeenFirst = mCalendar->GetRangeStart();
        }
        std::vector<std::pair<POINT, std::string>> places;
        // Tests a grid of points and keeps those that hit an appointment. A large one is hit by
        // several points, so it is picked more often than a small one.
        for (POINT point{20, 20}; point.y < 290; point.y += 7)
            for (point.x = 20; point.x < 440; point.x += 30)
                if (const auto hit = page.HitTest(point); hit.appointment)
                    places.emplace_back(point, TextOf(hit.appointment));
        if (places.empty())
            return;
        auto [point, text] = mDice.Pick(places);
        platform::ClientToScreen(page.m_hWnd, &point);
        Tell("The user clicks " + text);
        // Set before the click, so that Say does not drop this appointment if the server answers
        // while the click is still being handled.
        mChosen = text;
        hand::Click(point);
        if (mDice.OneIn(2))
            LiveFor(static_cast<uint32_t>(mDice.UpTo(kDoubleClick)));
    }

    static std::string TextOf(const C_Fe__Termin* appointment)
    {
        return appointment ? platform::Utf8FromWide(appointment->text.GetU().GetView()) : "nothing";
    }

    // --- The server ---

    void AddAppointment()
    {
        // Some appointments lie up to a week after the shown range, where the user finds them by
        // turning the wheel. For 35 days the limit is 20, so they gather in the first weeks.
        const C_Date day = mFirst.PlusDays(mDice.UpTo(std::min(mDays + 7, 20)));
        const int hour = 6 + mDice.UpTo(14);
        // The running number makes each text unique. This is needed because chosen, known and
        // shown appointments are compared by their texts alone.
        const S_Appointment one{C_DateTime(day, hour, 0, 0), C_DateTime(day, hour + 1 + mDice.UpTo(2), 0, 0),
                                "no " + std::to_string(++mLast)};
        // A new appointment can get any position, also the last, so the positions of those behind
        // it change.
        mPlan.insert(mPlan.begin() + mDice.UpTo(mPlan.size() + 1), one);
    }

    void Learn(const S_Event& event) override
    {
        const auto day = [&event](size_t index) {
            C_Date date;
            date.SetPacked(static_cast<int32_t>(event.GetNumber(index)));
            return date;
        };
        if (event.code == COM_SelectionChanged) {
            // The client counts from 1, so number 2 is mPlan[1]. Number 0 becomes a huge value
            // when it is cast, fails the test of the size and means "nothing".
            const auto place = static_cast<size_t>(event.GetNumber() - 1);
            mKnown = place < mPlan.size() ? mPlan[place].text : "nothing";
        } else if (event.code == COM_NewDateRange) {
            mKnownFirst = day(0);
        }
    }

    Commands Say() override
    {
        if (!mDice.OneIn(2))
            return {};
        const size_t place = static_cast<size_t>(mDice.UpTo(mPlan.size()));
        // The plan starts with at least three appointments and loses one only when it has three or
        // more. So it never has fewer than two, and there is always a place to pick above.
        if (mPlan.size() < 3 || mDice.OneIn(2)) {
            AddAppointment();
            // mLast was just raised by AddAppointment, so it names the new appointment.
            Tell("    It takes up no " + std::to_string(mLast));
        } else if (mPlan[place].text != mChosen && mPlan[place].text != mKnown) {
            Tell("    It drops " + mPlan[place].text);
            mPlan.erase(mPlan.begin() + static_cast<std::ptrdiff_t>(place));
        }
        // The position of the known appointment is looked up anew, since insertions and removals
        // may have moved it. If it was "no 4" at position 1 and something came before it, 2 is
        // sent. Here positions count from 0, unlike in the event.
        const auto known = std::ranges::find(mPlan, mKnown, &S_Appointment::text);
        const auto selected = known == mPlan.end() ? sample::kNone : static_cast<int32_t>(known - mPlan.begin());
        // The new list comes with the selection and the range that the client reported last. The
        // server thus confirms the user's choice instead of going back to its first state.
        return Commands().Change(Update(kForm)
                                     .Set(kCalendar, Calendar::Appointments(mPlan))
                                     .Set(kCalendar, Calendar::Selected(selected))
                                     .Set(kCalendar, Calendar::Range(mKnownFirst, mKnownFirst.PlusDays(mDays - 1))));
    }

    // --- The end ---

    void Judge()
    {
        // An empty selection becomes "nothing", the same word with which mChosen and mKnown begin,
        // so the comparisons also hold before the first click.
        const std::string shown = TextOf(mCalendar->GetSelectedAppointment());
        if (shown != mChosen)
            Blame("he has chosen " + mChosen + " and sees " + shown);
        if (mKnown != mChosen)
            Blame("he has chosen " + mChosen + ", and the server knows " + mKnown);
        // The calendar and the server are both compared with the page that the user saw, so a
        // change on either side is noticed.
        if (mCalendar->GetRangeStart() != mSeenFirst || mKnownFirst != mSeenFirst)
            Blame("he does not see the page that he has chosen, or the server does not know it");
    }

    // Declared before mDays and mPlan, and the constructor already uses it to place the first
    // appointments.
    const C_Date mFirst = C_Date::FromYmd(2026, 3, 2); // this is a Monday
    const int32_t mDays;
    std::vector<S_Appointment> mPlan;
    int32_t mLast = 0;
    C_Feme_Termine* mCalendar = nullptr;
    C_Date mSeenFirst, mKnownFirst; // the first day of the page that the user has chosen
    std::string mChosen = "nothing", mKnown = "nothing";
};

TEST(Days, ActionsReachTheAppointmentThatTheUserSaw)
{
    PlaySeeds<Planning>("DAYS", "1-50", 7);
}

} // namespace planner

} // namespace game
