// Days and times that the user types, pastes or finds in a calendar, in fields and in the calendar itself.

#include "tests/control/value_input.h"

#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/month_calendar.h"

#include "base/values/country_entry.h"
#include "platform/testing/answers.h"
#include "widgets/calendar.h"

namespace value_input_test {

// With kTyping, the field reports after a short pause and not just on leaving. The server's answer
// to such a report must not disturb a user who is still typing.
TEST_F(ValueInput, DatesAreReportedWhileTheUserTypes)
{
    Show(DateEdit(kField, C_DateTime(C_Date::FromYmd(2024, 2, 28)), kDate)
             .At(10, 10, 120, 21)
             .Framed()
             .Reports(Element::kTyping));
    SetFocus(Window());
    // The 1 replaces the day and leaves month and year, which makes 01.02.2024. The pause is long
    // enough for the report.
    Screen().Type(u"1").Wait(400);
    const S_Event first = Event(COM_UpdateElement, {C_Date::FromYmd(2024, 2, 1).ToPacked(), 0});
    EXPECT_EQ(Next(), first);
    // The server confirms the same date in the middle of the typing.
    Change(0x10000, [&](C_Buffer& buffer) { WriteInt32s(buffer, {static_cast<int32_t>(first.GetNumber(0)), 0}); });
    // Continues the 1 from above to 17122025, which is 17.12.2025. Had the answer ended the
    // typing, the 7 would begin a new day.
    Screen().Type(u"7122025").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {C_Date::FromYmd(2025, 12, 17).ToPacked(), 0}));
}

// Covers both ways into the field, one after the other. The calendar reports its date when Enter
// closes it, typed text when the focus leaves.
TEST_F(ValueInput, DatesByTypingAndByTheCalendar)
{
    const C_DateTime noon(C_Date::FromYmd(2024, 2, 28), 12, 0, 0);
    Show(DateEdit(kField, noon, kDate).At(10, 10, 120, 21).Framed().Reports(Element::kLeaving));
    EXPECT_EQ(Shown(), u"28.02.2024");
    // Two steps to the right lead from 28.02. over the leap day to 01.03.2024.
    Screen().Click(Window()).Key(VK_F4).Key(VK_RIGHT).Key(VK_RIGHT).Type(u"x").Key(VK_RETURN);
    EXPECT_EQ(Shown(), u"01.03.2024") << "a letter that makes no date leaves the calendar alone";
    EXPECT_EQ(Next().GetNumber(0), C_Date::FromYmd(2024, 3, 1).ToPacked());
    Screen().Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_OutTrigger, {kNext, 0, 1})) << "it has changed since the focus came";
    SetFocus(Window());
    // Backspace takes away the 6 of 2026, and the 5 makes it 2025.
    Screen().Key(VK_F4).Type(u"05062026").Key(VK_BACK).Type(u"5").Key(VK_RETURN);
    EXPECT_EQ(Shown(), u"05.06.2025") << "the open calendar shows what is typed";
    EXPECT_EQ(Next().GetNumber(0), C_Date::FromYmd(2025, 6, 5).ToPacked());
    Screen().Type(u"24122025").Key(VK_TAB);
    EXPECT_EQ(Shown(), u"24.12.2025");
    // The field shows no time, but the noon that it was created with is still sent along with the
    // new day.
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {C_Date::FromYmd(2025, 12, 24).ToPacked(), noon.ToPackedTime()}));
}

// After Enter the next digit begins a new date at the day, although the focus has never left the
// field.
TEST_F(ValueInput, EnterEndsTheTypingOfADay)
{
    Show(DateEdit(kField, C_DateTime(C_Date::FromYmd(2024, 5, 28)), kDate).At(10, 10, 120, 21));
    SetFocus(Window());
    Screen().Type(u"2").Key(VK_RETURN);
    EXPECT_EQ(Shown(), u"02.05.2024");
    // Without the end of the typing, 2 and 3 would make the 23rd.
    Screen().Type(u"3");
    EXPECT_EQ(Shown(), u"03.05.2024") << "the server may have refused the 2nd";
    // The same holds after a whole date: the second one begins at the day again, not behind the
    // year.
    Screen().Key(VK_RETURN).Type(u"1.2.2026").Key(VK_RETURN).Type(u"24.12.2026");
    EXPECT_EQ(Shown(), u"24.12.2026");
}

TEST_F(ValueInput, AClickOnTheMarginOfADateLeadsToIt)
{
    Show(DateEdit(kField, C_DateTime(C_Date::FromYmd(2024, 5, 28)), kDate).At(10, 10, 120, 21));
    // The focus starts in another field, so the click has to bring both the focus and the place to
    // type at.
    SetFocus(Window(kNext));
    // Two pixels from the left edge there is no digit yet. Typing begins at the day all the same,
    // and the year, which is not typed, stays 2024.
    Screen().Click(OnScreen(Window(), {2, 10})).Type(u"3.1.").Key(VK_TAB);
    EXPECT_EQ(Shown(), u"03.01.2024");
}

// A click leads to the part under the mouse, but the user may type the whole date there.
TEST_F(ValueInput, AWholeDateCanBeTypedBehindAClickOnAnyPart)
{
    // Parts that the user doesn't type keep these values: 6.2025 typed at the month gives
    // 28.06.2025.
    const C_DateTime day(C_Date::FromYmd(2024, 5, 28), 8, 15, 0);
    const struct
    {
        int32_t format;
        // Counts places of two digits and a separator, beginning with 0. In 2024-05-28 the year is
        // wider than one place, which is why the day has number 3 there.
        int part;
        std::u16string_view typed, shown;
    } cases[] = {
        {kDate, 1, u"24.12.2025", u"24.12.2025"},
        {kDate, 1, u"6.2025", u"28.06.2025"},
        {kDate, 2, u"26", u"28.05.2026"},
        {kDate, 2, u"24122025", u"24.12.2025"},
        {kTime, 1, u"30", u"08:30"},
        {kMoment, 4, u"9:30", u"28.05.2024 09:30"},
        {kIsoDate, 3, u"25.", u"2024-05-25"},
    };
    for (const auto& [format, part, typed, shown] : cases) {
        // Ends the client of the case before, so that neither its focus nor half-typed text is
        // left over.
        mRun.reset();
        Show(DateEdit(kField, day, format).At(10, 10, 160, 21));
        // Measured in the font of the field itself, so that the places fit whatever font it uses.
        const int digit = MeasureTextWidth(C_StringU(u"0"), mRun->Find(kField).GetFont());
        const int place = part * 3 + 1; // of a digit; all parts before it have two digits and a separator
        Screen().Click(OnScreen(Window(), {place * digit, 10})).Type(typed).Key(VK_TAB);
        EXPECT_EQ(Shown(), shown) << Utf8FromWide(typed);
    }
}

// The server sends another date while the user types one. If that is none in the end, the server's date is left, and
// not the one before it.
TEST_F(ValueInput, ATextThatIsNoDateLeavesTheOneOfTheServer)
{
    // The field begins with the first date and gets the second one from the server during the
    // typing.
    const C_Date day = C_Date::FromYmd(2026, 2, 15), sent = C_Date::FromYmd(2025, 6, 20);
    const struct
    {
        std::u16string_view before, after; // typed before and after the server's date arrives; "<" is Backspace
        std::u16string_view left;
        // Whether leaving the field reports a date. It does where the whole text makes one, and
        // parts that were not typed then come from the date at the beginning: 31.03 becomes
        // 31.03.2026, although the server has sent one of 2025. In the case with 27, six
        // Backspaces shorten 31.02.2027 to 31.0, and the 3 makes that 31.03.
        bool isHeard = false;
    } cases[] = {
        {u"31.02.2026", u"", u"20.06.2025"},
        {u"31.02.202", u"", u"20.06.2025"},
        {u"x", u"", u"20.06.2025"},
        {u"2", u"<", u"20.06.2025"},
        {u"31", u"", u"20.06.2025"},
        {u"31", u".03", u"31.03.2026", true},
        {u"31.02.20", u"27<<<<<<3", u"31.03.2026", true},
        {u"2", u"", u"02.02.2026", true},
    };
    // A list of dates and a date field have to behave alike here.
    for (const bool isList : {false, true}) {
        for (const auto& [before, after, left, isHeard] : cases) {
            mRun.reset();
            Show((isList ? Element(NumberCombo::OfDates(kField, {day}, day, kDate))
                         : Element(DateEdit(kField, C_DateTime(day), kDate)))
                     .At(10, 10, 120, 21));
            SetFocus(Window());
            // The window with the focus is the one that gets the text. It is remembered now
            // because Tab moves the focus on before the text is compared.
            const HWND line = platform::GetFocus();
            Screen().Type(before);
            // The two kinds of element take the same date in different forms, the list as a
            // floating-point number.
            Apply(Update(100).Set(kField, isList ? NumberCombo::Value(C_DateTime(sent).ToDouble(false))
                                                 : DateEdit::Value(C_DateTime(sent))));
            for (const char16_t key : after)
                key == u'<' ? Screen().Key(VK_BACK) : Screen().Type({&key, 1});
            Screen().Key(VK_TAB);
            EXPECT_EQ(WindowText(line), left) << Utf8FromWide(before) << " | " << Utf8FromWide(after);
            // The code -1 means that no event came.
            EXPECT_EQ(Next().code, isHeard ? COM_UpdateElement : -1) << Utf8FromWide(before);
        }
    }
}

// Pasting accepts another notation than the one of the field, while copying uses the field's own.
TEST_F(ValueInput, DatesFromTheClipboard)
{
    const C_Date day = C_Date::FromYmd(2024, 2, 28);
    // Covers a date field that is still empty and a list that already has a date.
    for (const Element& field : {Element(DateEdit(kField, C_DateTime(C_Date::Empty()), kDate)),
                                 Element(NumberCombo::OfDates(kField, {day}, day, kDate))}) {
        mRun.reset();
        Show(Element(field).At(10, 10, 160, 21));
        SetFocus(Window());
        // The line end, as it comes along when a line is copied from elsewhere, must not spoil the
        // date.
        SetClipboardText(u"2025-12-24\r\n");
        Screen().Key('V', {VK_CONTROL});
        // This text is no date and has to leave the pasted one alone. It also proves the copying:
        // if Ctrl+C did nothing, the clipboard would still contain this word.
        SetClipboardText(u"nothing");
        Screen().Key('V', {VK_CONTROL}).Key('C', {VK_CONTROL}).Key(VK_TAB);
        std::u16string copied;
        GetClipboardText(copied);
        EXPECT_EQ(copied, u"24.12.2025");
        EXPECT_EQ(Next().code, COM_UpdateElement);
    }
}

// An empty field has no parts to click on or to move between, so typing, clicks and arrows need
// rules of their own.
TEST_F(ValueInput, ADateCanBeTypedIntoAnEmptyField)
{
    const C_DateTime noon(C_Date::FromYmd(2024, 2, 28), 12, 0, 0);
    Show(DateEdit(kField, noon, kDate).At(10, 10, 120, 21).Framed());
    SetFocus(Window());
    Screen().Key(VK_DELETE);
    // The day -1 stands for none, while the time of the field is kept.
    const S_Event none = Event(COM_UpdateElement, {-1, noon.ToPackedTime()});
    EXPECT_EQ(Next(), none);
    // The server repeats what it was told. That must not bring a date back into the field.
    Change(0x10000, [&](C_Buffer& buffer) { WriteInt32s(buffer, {-1, noon.ToPackedTime()}); });
    EXPECT_EQ(Shown(), u"") << "also after the server's answer";
    // The click hits the right half, where a filled field would have its later parts. The digits
    // are nevertheless read as day, month and year from the beginning.
    Screen().Click(POINT{RightEnd().x - 40, RightEnd().y}).Type(u"24122025").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {C_Date::FromYmd(2025, 12, 24).ToPacked(), noon.ToPackedTime()}))
        << "from its first part";
    SetFocus(Window());
    Screen().Key(VK_DELETE).Key(VK_RIGHT);
    // The arrow fills the empty field with the current day, which is this one on the test's clock.
    EXPECT_EQ(Shown(), u"15.03.2024") << "today";
}

// There are three ways to say that a date is missing, and the field must treat them alike in each
// format. The final 0 of the event says that passing the field has changed nothing.
TEST_F(ValueInput, EmptyDatesStayEmpty)
{
    for (const int32_t format : {kDate, kTime, kMoment}) {
        for (const C_DateTime& none : {C_DateTime::Zero(), C_DateTime(C_Date::Empty()), C_DateTime::FromDouble(NAN)}) {
            mRun.reset();
            Show(DateEdit(kField, none, format).At(10, 10, 160, 21).Framed().Reports(Element::kLeaving));
            EXPECT_EQ(Shown(), u"");
            SetFocus(Window());
            Screen().Key(VK_TAB);
            EXPECT_EQ(Next(), Event(COM_OutTrigger, {kNext, 0, 0}));
        }
    }
}

// Mouse, digits, arrows and deleting are tried on a filled and on an empty field, and the text has
// to stay.
TEST_F(ValueInput, AReadOnlyDateCannotBeChanged)
{
    const std::pair<C_DateTime, const char16_t*> cases[] = {{C_DateTime(C_Date::FromYmd(2024, 2, 28)), u"28.02.2024"},
                                                            {C_DateTime::FromDouble(NAN), u""}};
    for (const auto& [day, shown] : cases) {
        mRun.reset();
        Show(DateEdit(kField, day, kDate).At(10, 10, 120, 21).Framed().With(DateEdit::kArrows).ReadOnly());
        const POINT end = RightEnd();
        Screen().Click(POINT{end.x, end.y - 5}).Type(u"1").Key(VK_UP).Key(VK_RIGHT).Key(VK_DELETE).Key(VK_BACK);
        EXPECT_EQ(Shown(), shown);
        const auto last = Screen().Pixels(Window());
        // In a filled field the left arrow marks another part, which changes the picture. An empty
        // one has no parts, so its picture stays the same; !*shown is true just for the empty
        // text.
        EXPECT_EQ(Screen().Key(VK_LEFT).Pixels(Window()) == last, !*shown) << "the arrows lead to its parts";
    }
}

TEST_F(ValueInput, TimesAreConfirmedWithEnter)
{
    const C_Date day = C_Date::FromYmd(2024, 2, 28);
    Show(DateEdit(kField, C_DateTime(day, 12, 0, 0), kTime).At(10, 10, 120, 21).Framed());
    SetFocus(Window());
    Screen().Type(u"8:30").Key(VK_RETURN);
    // Enter reports the time at once, without leaving the field, and the day that isn't shown goes
    // along unchanged.
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {day.ToPacked(), C_DateTime(day, 8, 30, 0).ToPackedTime()}));
}

// The digits are read as 28.02.2024 08:30 without any separators. The calendar then moves the day
// to the 29th and must keep the time that was just typed.
TEST_F(ValueInput, ATimeAndThenADay)
{
    Show(DateEdit(kField, C_DateTime(C_Date::FromYmd(2024, 2, 27), 12, 0, 0), kMoment).At(10, 10, 160, 21).Framed());
    SetFocus(Window());
    Screen().Type(u"280220240830").Key(VK_F4).Key(VK_RIGHT).Key(VK_RETURN);
    const C_DateTime chosen(C_Date::FromYmd(2024, 2, 29), 8, 30, 0);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {chosen.ToPacked(), chosen.ToPackedTime()}));
}

// Very early dates mean that there is none, and servers send fractions of seconds. Both must survive when the user only
// passes the field.
TEST_F(ValueInput, PassingADateFieldDoesNotChangeIt)
{
    for (const int32_t format : {kDate, kTime, kMoment}) {
        mRun.reset();
        // The seconds and their fraction appear in none of the three formats. If the field read
        // its own text back on leaving, they would be lost and a change would be reported.
        const C_DateTime first(C_Date::FromYmd(1500, 1, 1), 8, 30, 15'250);
        Show(DateEdit(kField, first, format).At(10, 10, 160, 21).Framed().Reports(Element::kLeaving));
        EXPECT_EQ(Shown(), format == kDate ? u"01.01.1500" : format == kTime ? u"08:30" : u"01.01.1500 08:30");
        SetFocus(Window());
        Screen().Key(VK_TAB);
        EXPECT_EQ(Next(), Event(COM_OutTrigger, {kNext, 0, 0}));
    }
}

// First the mouse and the keyboard select days, then a date from the server meets a click that the
// server does not know yet.
TEST_F(ValueInput, DaysOfACalendarAreSelected)
{
    Show(MonthCalendar(kField, C_Date::FromYmd(2024, 2, 29)).At(10, 10, 200, 180).Framed());
    const C_Date before = C_Date::FromYmd(2024, 2, 29);
    Screen().Click(Window());
    const auto date = static_cast<int32_t>(Next().GetNumber(0));
    // The low 16 bits of a packed date are the year. Which day lies under the middle of the window
    // depends on the layout, so the test just requires another day of the same year.
    EXPECT_EQ(date & 0xFFFF, 2024);
    EXPECT_NE(date, before.ToPacked());
    const C_Date clicked = mRun->Find<C_Feme_Kalender>(kField).GetSelectedDate();
    // One row down is a week later.
    Screen().Key(VK_DOWN);
    EXPECT_EQ(Next().GetNumber(0), clicked.PlusDays(7).ToPacked());

    mRun->Controller().GetRules().mPhase = SendPhase::Held; // as while the client waits for an answer
    Screen().Wait(1000).Click(POINT{60, 100});
    // This date was sent without knowledge of the click above, which is still held back. It has to
    // lose against the day that the user chose.
    Apply(Update(100).Set(kField, MonthCalendar::Value(before)));
    mRun->Controller().GetRules().mPhase = SendPhase::Free;
    Screen().Click(Window(kNext));
    const auto& calendar = mRun->Find<C_Feme_Kalender>(kField);
    EXPECT_NE(calendar.GetSelectedDate(), before) << "that was older";
    EXPECT_EQ(Next().GetNumber(0), calendar.GetSelectedDate().ToPacked());
}

// The calendar of the field also has the names of that language.
TEST_F(ValueInput, DatesInFiveLanguages)
{
    // The names are both sent to the client and expected from it, so the test doesn't depend on
    // the languages of the system.
    const struct
    {
        int16_t country;
        const char16_t* weekday;
        const char16_t* month;
    } cases[] = {{44, u"Wednesday", u"December"},
                 {49, u"Mittwoch", u"Dezember"},
                 {33, u"mercredi", u"d\u00E9cembre"},
                 {34, u"mi\u00E9rcoles", u"diciembre"},
                 {39, u"mercoled\u00EC", u"dicembre"}};
    Show(DateEdit(kField, C_DateTime(C_Date::FromYmd(2025, 12, 24)), kLongDate).At(10, 10, 200, 21).Framed());
    // The heartbeat fetches what was sent, and Run() lets the client work it off before the next
    // line looks at the field.
    const auto send = [this](const Commands& commands) {
        mServer->Send(commands);
        mRun->Controller().SendHeartbeat(true);
        Screen().Run();
    };
    for (const auto& [country, weekday, month] : cases) {
        C_LaenderCache_Eintrag entry(country);
        // Weekdays count from Sunday as 0 and months from January as 0. 24.12.2025 is a Wednesday,
        // hence 3 and 11.
        entry.longWeekdays[3] = weekday;
        entry.longMonths[11] = month;
        C_Buffer countries;
        // The number of entries that follow.
        countries.WriteInt32(1);
        entry.WriteNested(countries);
        // The names go first, so that they are known when the language changes to this country.
        send(Commands().Ask(COM_OOB_UpdateLaenderCache, 1, countries));
        send(Commands().Language(country));
        EXPECT_EQ(Shown(), std::u16string(weekday) + u", 24. " + month + u" 2025");
        Screen().Wait(300).Click(RightEnd());
        RECT calendar;
        // The open calendar has captured the mouse, and that is how its window is found.
        GetWindowRect(GetCapture(), &calendar);
        // Has to be arranged before the click, because the click opens the menu of months.
        Answers().CloseMenu();
        Screen().Click(POINT{(calendar.left + calendar.right) / 2 - 15, calendar.top + 6});
        ASSERT_FALSE(Answers().Menus().empty());
        // The twelfth month is the last entry of that menu.
        EXPECT_EQ(Answers().Menus().back().items.back(), month);
        // Closes the calendar, which would otherwise still be open for the next country.
        Screen().Key(VK_ESCAPE);
    }
    // Changes just the format. The last country of the list still applies, hence the Italian name.
    Change(0x20000, [](C_Buffer& buffer) { buffer.WriteInt32(kDayAndName); });
    EXPECT_EQ(Shown(), u"24mercoled\u00EC");
}

} // namespace value_input_test
