// Values that the user types into fields of all kinds, also while the server sends others, and whole numbers.

#include "tests/control/value_input.h"

#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/rich_text.h"
#include "sample/elements/spin_control.h"

#include "base/xml/xml_string.h"
#include "forms/element_description.h"
#include "platform/window/thread_queue.h"

#include <cmath>
#include <functional>
#include <initializer_list>
#include <limits>
#include <string>
#include <utility>

namespace value_input_test {

TEST_F(ValueInput, PastedValuesAreSent)
{
    // The two dates differ, so pasting is a real change, and 2024 is a leap year, so the 29th
    // exists.
    const C_Date day = C_Date::FromYmd(2024, 2, 28), next = C_Date::FromYmd(2024, 2, 29);
    const std::pair<Element, S_Event> cases[] = {
        {TextCombo(kField, {"Apple"}, ""), Event(COM_UpdateElement, {}, {"29.02.2024"})},
        {NumberCombo::OfDates(kField, {day}, day, kDate),
         Event(COM_UpdateElement, {}, {TextOf(C_DateTime(next).ToDouble(false))})},
        {DateEdit(kField, C_DateTime(day), kDate), Event(COM_UpdateElement, {next.ToPacked(), 0})},
    };
    SetClipboardText(u"29.02.2024");
    for (const auto& [field, heard] : cases) {
        mRun.reset();
        // The field reports while the user types, so the value must arrive after the pause,
        // without Tab. The one pasted text is heard as text, as a number written as text, or as a
        // packed date, depending on the field.
        Show(Element(field).At(10, 10, 160, 21).Reports(Element::kTyping));
        SetFocus(Window());
        Screen().Key(VK_INSERT, {VK_SHIFT}).Wait(400);
        EXPECT_EQ(Next(), heard);
    }
}

// The user scrolls on to the next field, and the field with the focus comes under the mouse.
TEST_F(ValueInput, TheWheelScrollsThePageAndChangesNoValue)
{
    const C_DateTime day(C_Date::FromYmd(2024, 2, 28));
    // The spin control starts inside its range and the text combo on the first of two entries, so
    // a wheel step that reached the value would show.
    for (const Element& field :
         {Element(DateEdit(kField, day, kDate)), Element(NumberCombo::OfDates(kField, {day}, day, kDate)),
          Element(TextCombo(kField, {"Apple", "Pear"}, "Apple")), Element(sample::SpinControl(kField, 0, 9, 5)),
          Element(sample::RichText(kField, "{\\rtf1 all is seen}"))}) {
        mRun.reset();
        // `kInner` lies at 300 in a panel that is only 100 high. Without it there would be nothing
        // to scroll.
        Show(Form(100, "Order")
                 .Size(200, 150)
                 .Add(sample::Panel(kAround, sample::Panel::Bars::Own).At(0, 0, 180, 100))
                 .Add(Element(field).In(kAround).At(10, 10, 120, 50))
                 .Add(MaskEdit(kInner).In(kAround).At(10, 300, 120, 21)));
        SetFocus(Window());
        const std::u16string shown = Shown();
        const auto scrolled = [this] {
            return mRun->Find<C_Client__PanelBase>(kAround).GetAccessor()->GetPanelScrollPosition().y;
        };
        // The point lies over the field, which also has the focus. F4 opens the list of those
        // fields that have one, and the wheel turns once in either case.
        Screen().Move(POINT{30, 20}).Key(VK_F4).Wheel(-1);
        // An open list holds the mouse capture, which tells the two kinds of field apart. With a
        // list, the first wheel step must leave the page at 0, and the page scrolls only after
        // Escape has closed the list. Without one, the first step has already scrolled it.
        if (GetCapture()) {
            EXPECT_EQ(scrolled(), 0) << "the page stays under an open list";
            Screen().Key(VK_ESCAPE).Wheel(-1);
        }
        EXPECT_GT(scrolled(), 0);
        EXPECT_EQ(Shown(), shown);
    }
}

// While a value is typed, the user looks at another program, or a test tool takes a picture of the form.
TEST_F(ValueInput, AnInterruptionKeepsTheTypedPart)
{
    const C_DateTime day(C_Date::FromYmd(2024, 6, 15));
    // Many of these texts pass through states that are no complete value, such as "-" on the way
    // to "-1234,5" or "1.2." on the way to a date. A field that tidied up its text at an
    // interruption would lose them.
    const std::pair<Element, const char16_t*> cases[] = {
        {MaskEdit(kField, "old"), u"two words"},
        {MaskEdit(kField, "98-7", kMask), u"12-3"},
        {NumberEdit(kField, 7, kNumber), u"-1234,5"},
        {CurrencyEdit(kField, 7, kEuro), u"1.234,5"},
        {DateEdit(kField, day, kDate), u"03.1.2027"},
        {DateEdit(kField, day, kShortMoment), u"1.2.1930 15:30"},
        {DateEdit(kField, C_DateTime(C_Date::Empty()), kShortDate), u"010230"},
        {NumberCombo::OfDates(kField, {day}, day, kDate), u"24122027"},
        {TextCombo(kField, {"Small", "Large"}, "Small"), u"My own"},
        {NumberCombo(kField, {1, 2}, 1, kNumber), u"12,5"},
        {NumberCombo::OfAmounts(kField, {1, 2}, 1, kEuro), u"-12,5"},
    };
    // Tells the input that no window has the focus and then gives it back to the same window,
    // while Windows itself changes nothing. The active window is read first, and the messages run
    // after each step, so that the field has dealt with the loss before the return.
    const auto lookAway = [] {
        const HWND front = GetActiveWindow();
        DisplayInput().OnFocusChanged(0);
        Screen().Run();
        DisplayInput().OnFocusChanged(front);
        Screen().Run();
    };
    // Takes the picture and writes the description as at the end of a recorded step. Both read the
    // field in the middle of typing and must not complete or reformat its text.
    const auto endStep = [this] {
        C_Client__Element& element = mRun->Find(kField);
        StorePicture(mRun->Controller(), element.GetHwnd());
        C_XmlString xml;
        WriteElementXml(element, xml, true);
    };
    for (const auto& [field, typed] : cases) {
        std::u16string meant;
        // The function that does nothing must come first: its run supplies the text that the two
        // disturbed runs are compared with. So the table needs no expected results.
        for (const auto& comeBetween : std::initializer_list<std::function<void()>>{[] {}, lookAway, endStep}) {
            mRun.reset();
            Show(Element(field).At(10, 10, 160, 21));
            SetFocus(Window());
            for (const char16_t* letter = typed; *letter; ++letter) {
                // Each letter is typed alone, so that an interruption falls after every one of
                // them.
                Screen().Type({letter, 1});
                comeBetween();
            }
            // Leaving the field completes the value, so finished texts are compared, not
            // half-typed ones.
            Screen().Key(VK_TAB);
            if (meant.empty())
                meant = Shown();
            EXPECT_EQ(Shown(), meant) << Utf8FromWide(typed);
        }
    }
}

// While a value is typed, the server sends the old value again, another one, or the one that it received in a pause.
// What is typed may begin like the old value.
TEST_F(ValueInput, AnOlderServerValueKeepsTheTypedPart)
{
    const C_Date day = C_Date::FromYmd(1999, 5, 31), meant = C_Date::FromYmd(2030, 2, 1);
    const C_DateTime other(C_Date::FromYmd(2024, 6, 15));
    const S_Event date = Event(COM_UpdateElement, {meant.ToPacked(), 0});
    // `known` is the value that the field starts with, `another` a different one. Several inputs
    // begin with the old value: in the spin control with 7, typing "7" makes the text equal to the
    // 7 that the server sends again, and the following "1" must still give 71, not 1. Likewise
    // "old b" starts with "old", and "31.05.2030" differs from the old date only in its year.
    const struct
    {
        Element field;
        S_Change known, another;
        std::u16string_view typed;
        S_Event heard;
    } cases[] = {
        {MaskEdit(kField, "old"), MaskEdit::Value("old"), MaskEdit::Value("Ben"), u"old b",
         Event(COM_UpdateElement, {}, {"old b"})},
        {NumberEdit(kField, 7, kNumber), NumberEdit::Value(7), NumberEdit::Value(4711.25), u"-1.5",
         Event(COM_UpdateElement, {}, {"-1.5"})},
        {NumberEdit(kField, 7, kNumber), NumberEdit::Value(7), NumberEdit::Value(4711.25), u"7.5",
         Event(COM_UpdateElement, {}, {"7.5"})},
        {CurrencyEdit(kField, 7, kEuro), NumberEdit::Value(7), NumberEdit::Value(4711.25), u"-12,5",
         Event(COM_UpdateElement, {}, {"-12.5"})},
        {TextCombo(kField, {"old"}, "old"), TextCombo::Value("old"), TextCombo::Value("Ben"), u"old b",
         Event(COM_UpdateElement, {}, {"old b"})},
        {NumberCombo(kField, {1}, 7, kNumber), NumberCombo::Value(7), NumberCombo::Value(4711.25), u"-12",
         Event(COM_UpdateElement, {}, {"-12"})},
        {SpinControl(kField, -99, 99, 7), SpinControl::Value(7), SpinControl::Value(47), u"71",
         Event(COM_UpdateElement, {71})},
        {DateEdit(kField, C_DateTime(day), kShortDate), DateEdit::Value(C_DateTime(day)), DateEdit::Value(other),
         u"1.2.2030", date},
        {DateEdit(kField, C_DateTime(day), kDate), DateEdit::Value(C_DateTime(day)), DateEdit::Value(other),
         u"31.05.2030", Event(COM_UpdateElement, {C_Date::FromYmd(2030, 5, 31).ToPacked(), 0})},
    };
    for (const auto& [field, known, another, typed, heard] : cases) {
        for (const S_Change& sent : {known, another}) {
            mRun.reset();
            Show(Element(field).At(10, 10, 120, 21));
            SetFocus(Window());
            // After every key comes a value of the server and then a new formatting. Neither may
            // replace the typed part, move the caret or select the text, or the next key would
            // land in the wrong place.
            for (const char16_t key : typed) {
                Screen().Type({&key, 1});
                Apply(Update(100).Set(kField, sent));
                mRun->Find(kField).ApplyFormat2();
            }
            // These fields do not report while typing, so the first value heard must be the whole
            // one. A part sent earlier would be found here instead.
            Screen().Key(VK_TAB);
            EXPECT_EQ(Next(), heard) << field.GetType();
        }
    }
    // Here the field reports while typing, and the server returns what it heard. A lone "-" is no
    // number yet, so the value sent back cannot stand for what was typed.
    for (const Element& field : {Element(NumberEdit(kField, 12, kNumber)), Element(CurrencyEdit(kField, 12, kEuro))}) {
        mRun.reset();
        Show(Element(field).At(10, 10, 120, 21).Reports(Element::kTyping));
        SetFocus(Window());
        Screen().Type(u"-").Wait(400);
        // `Next` also takes the report of the pause out of the queue, so the check below hears the
        // value that follows the Tab. If the returned number replaced the minus sign, that would
        // be "5" instead of "-5".
        Apply(Update(100).Set(kField, NumberEdit::Value(Next().GetDouble())));
        Screen().Type(u"5").Key(VK_TAB);
        EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"-5"}));
    }
}

// Some servers correct a value while the user types, for example by capital letters or limits. The typed rest is added
// to a corrected text. With a corrected number it would be one that nobody meant, so it begins another number.
TEST_F(ValueInput, TypingContinuesAfterACorrectionOfTheServer)
{
    // In the text rows the server turns "an" into "An", and a further "n" gives "Ann". In the
    // number rows it lowers 12 to 10, and a further 5 must give 5, not 105.
    const struct
    {
        Element field;
        std::u16string_view typed;
        S_Change corrected;
        std::u16string_view shown;
    } cases[] = {
        {MaskEdit(kField), u"an", MaskEdit::Value("An"), u"Ann"},
        {TextCombo(kField, {"Tea"}), u"an", TextCombo::Value("An"), u"Ann"},
        {NumberEdit(kField, 1, kNumber), u"12", NumberEdit::Value(10), u"5.00"},
        {CurrencyEdit(kField, 1, kEuro), u"12", CurrencyEdit::Value(10), u"5,00 EUR"},
        {NumberCombo(kField, {1}, 7, kNumber), u"12", NumberCombo::Value(10), u"5.00"},
    };
    for (const auto& [field, typed, corrected, shown] : cases) {
        mRun.reset();
        Show(Element(field).At(10, 10, 120, 21).Reports(Element::kTyping));
        SetFocus(Window());
        Screen().Type(typed).Wait(400);
        Apply(Update(100).Set(kField, corrected));
        // The last letter of the expected text tells which key to type: the text rows end with
        // "n", the number rows do not.
        Screen().Type(shown.ends_with(u'n') ? u"n" : u"5");
        // Reads the window that has the keyboard, since a combo box has an edit window of its own
        // inside. The field is not left, so the text is already formatted during typing.
        EXPECT_EQ(WindowText(GetFocus()), shown);
    }
}

// Recorded steps use these texts, too.
TEST_F(ValueInput, ValuesAsTestToolsReadThem)
{
    const C_Date day = C_Date::FromYmd(2024, 3, 1);
    // Numbers and amounts are read without their display format: the amount 2 is "2.0" here,
    // though the user sees it with two decimals and the currency. Dates do keep their format, and
    // an empty date gives an empty text. The value 2.5 is not in the list and is read all the
    // same.
    const std::pair<Element, const char16_t*> cases[] = {
        {NumberCombo(kField, {1, 2}, 2.5, kNumber), u"2.5"},
        {NumberCombo::OfAmounts(kField, {1, 2}, 2, kEuro), u"2.0"},
        {NumberCombo::OfDates(kField, {day}, day, kDate), u"01.03.2024"},
        {NumberCombo::OfDates(kField, {day}, C_Date::Empty(), kDate), u""},
    };
    for (const auto& [field, text] : cases) {
        mRun.reset();
        Show(Element(field).At(10, 10, 120, 21));
        EXPECT_EQ(Shown(), text);
    }
}

TEST_F(ValueInput, WholeNumbersWithArrows)
{
    Show(SpinControl(kField, 1, 99, 98).At(10, 10, 60, 22));
    const POINT end = RightEnd();
    // Six pixels above the middle is the upper arrow, which counts up from 98 to the bound 99.
    Screen().Click(POINT{end.x, end.y - 6});
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {99}));
    // At 99 the arrow changes nothing and so sends nothing; an event from it would be heard before
    // the 7. The 7 replaces the 99 and is not added to it.
    Screen().Click(POINT{end.x, end.y - 6}).Type(u"7").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {7})) << "nothing at the bound, and another number begins";
    // Thirty pixels further left is the text, no longer the arrows. If the click only set the
    // caret, the 8 would join the 7 and give 78 or 87.
    Screen().Click(POINT{end.x - 30, end.y}).Type(u"8").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {8})) << "the click has selected the 7";

    SetFocus(Window());
    Screen().Type(u"5");
    CFrameWnd other;
    other.CreateEx(0, nullptr, u"Other", WS_POPUP | WS_VISIBLE, 500, 0, 100, 100, 0, 0);
    // A real change of the foreground window, without Tab. The 5 must be sent because the whole
    // program window loses the keyboard.
    SetForegroundWindow(other.m_hWnd);
    Screen().Run();
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {5})) << "the user goes on elsewhere";
    // On the return the field must not select its text again, or the 3 would replace the 5 and 3
    // would be sent instead of 53.
    SetForegroundWindow(mRun->Host());
    Screen().Type(u"3").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {53})) << "and comes back to the rest";
}

TEST_F(ValueInput, WholeNumbersTakeDigitsOnly)
{
    Show(SpinControl(kField, -10, 5, 3).At(10, 10, 60, 22));
    SetFocus(Window());
    // Of "-x-004" the signs and the letter are dropped, although the range goes below zero. The
    // two zeros fill the field and the 4 finds no room; had it been taken, the value would be 4.
    // Ctrl+A and Ctrl+C must still work in a field that refuses letters, and they come before Tab,
    // while the text is as it was typed.
    Screen().Type(u"-x-004").Key('A', {VK_CONTROL}).Key('C', {VK_CONTROL}).Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {0})) << "there is room for two";
    std::u16string copied;
    GetClipboardText(copied);
    // The copied text shows what the sent 0 cannot: both zeros were kept, and no sign.
    EXPECT_EQ(copied, u"00");
}

TEST_F(ValueInput, WholeNumbersLeaveOutTheDecimals)
{
    // A comma followed by exactly three digits groups thousands, so "2,500" is 2500. With one
    // digit or four after it, the comma begins decimals, which are cut off and not rounded: "12,5"
    // gives 12 and "2,5000" gives 2. The start value 45 differs from all three results, so each
    // input is a change.
    for (const auto& [typed, number] : {std::pair{u"12,5", 12}, {u"2,500", 2500}, {u"2,5000", 2}}) {
        mRun.reset();
        Show(SpinControl(kField, 0, 9999, 45).At(10, 10, 60, 22));
        SetFocus(Window());
        Screen().Type(typed).Key(VK_TAB);
        EXPECT_EQ(Next(), Event(COM_UpdateElement, {number}));
    }
}

TEST_F(ValueInput, AFormatThatComesLateLeavesTheCaret)
{
    // This id is not among the formats that `Show` sends, so the field is typed into before its
    // format is known.
    constexpr int32_t kLate = 30;
    Show(MaskEdit(kField, "", kLate).At(10, 10, 100, 21));
    SetFocus(Window());
    Screen().Type(u"12-3");
    // This goes by way of the server and not through `Apply`. The heartbeat and the message run
    // come before the next key, so that the format is there when it is pressed.
    mServer->Send(Commands().Formats({{kLate, "1##-#"}}));
    mRun->Controller().SendHeartbeat(true);
    // The caret should still stand behind the 3. Then Shift+Left selects just the 3, and the 7
    // replaces it. After a jump to the beginning there would be nothing to select, and the 7 would
    // be inserted.
    Screen().Run().Key(VK_LEFT, {VK_SHIFT}).Type(u"7");
    EXPECT_EQ(Shown(), u"12-7");
}

TEST_F(ValueInput, TheServerLearnsWhatIsSelectedInAText)
{
    Show(MaskEdit(kField, "Tea and milk").At(10, 10, 100, 21));
    SetFocus(Window());
    // The caret goes to position 1, and two steps with Shift extend the selection to 3. These are
    // the last two numbers expected below.
    Screen().Key(VK_HOME, {VK_CONTROL}).Key(VK_RIGHT).Key(VK_RIGHT, {VK_SHIFT}).Key(VK_RIGHT, {VK_SHIFT});
    C_Buffer earlier, written;
    // Takes out the reports that are already waiting, so that `written` begins with the one that
    // the new rectangle causes.
    mRun->Controller().WriteGeometryReports(earlier);
    mRun->Find(kField).SetServerRect({{15, 40, 90, 20}}, ReportPlace::Always);
    mRun->Controller().WriteGeometryReports(written);
    C_Buffer told = written; // a copy that is read from its beginning
    // The values must be read in the order and width in which they were written: form, element, a
    // 16-bit code, then the four numbers of the rectangle and the start and end of the selection.
    EXPECT_EQ(told.ReadInt32Or(0), 100);
    EXPECT_EQ(told.ReadInt32Or(0), kField);
    EXPECT_EQ(told.ReadInt16Or(0), COM_UpdateDelayedData);
    for (const int32_t value : {15, 40, 90, 20, 1, 3})
        EXPECT_EQ(told.ReadInt32Or(-1), value);
}

TEST_F(ValueInput, ATypedNumberIsSentBeforeAShortcut)
{
    Show(Form(100, "Order")
             .Shortcut(sample::Ctrl + sample::Key::S)
             .Add(SpinControl(kField, 1, 99, 98).At(10, 10, 60, 22)));
    SetFocus(Window());
    // The focus stays in the field, so there is no Tab to send the 7. The shortcut itself must
    // make the field hand over its value, or the server would act on the old 98.
    Screen().Type(u"7").Key('S', {VK_CONTROL});
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {7}));
}

// The server's value was already on its way when the user entered another one. The user's value is the later one.
TEST_F(ValueInput, TheUsersValueWinsOverAnOlderOneOfTheServer)
{
    // A number that is not a number stands for an empty field.
    constexpr double kNothing = std::numeric_limits<double>::quiet_NaN();
    // The entered texts are written exactly as the format shows them, such as "7,00 EUR", so the
    // comparison holds whether or not the field has reformatted them.
    const struct
    {
        Element field;
        S_Change sent;
        std::u16string_view entered, shownAfterwards;
    } cases[] = {
        {MaskEdit(kField), MaskEdit::Value("Ben"), u"Anna", u"Ben"},
        {NumberEdit(kField, kNothing, kNumber), NumberEdit::Value(3), u"7.00", u"3.00"},
        {CurrencyEdit(kField, kNothing, kEuro), CurrencyEdit::Value(3), u"7,00 EUR", u"3,00 EUR"},
        {TextCombo(kField, {"Tea"}, ""), TextCombo::Value("Ben"), u"Anna", u"Ben"},
        {NumberCombo(kField, {1}, kNothing, kNumber), NumberCombo::Value(3), u"7.00", u"3.00"},
        {SpinControl(kField, 0, 9, 5), SpinControl::Value(3), u"7", u"3"},
        {DateEdit(kField, C_DateTime(C_Date::Empty()), kDate),
         DateEdit::Value(C_DateTime(C_Date::FromYmd(2024, 3, 24))), u"25.12.2023", u"24.03.2024"},
    };
    for (const auto& [field, sent, entered, shownAfterwards] : cases) {
        Show(Element(field).At(10, 10, 120, 21));
        SetFocus(Window());
        // The focused window is remembered once, after `SetFocus`, and its own text is preferred.
        // If that window has no text, the element is asked for it.
        const auto shown = [this, line = platform::GetFocus()] {
            const std::u16string text = WindowText(line);
            return text.empty() ? Shown() : text;
        };
        Screen().Type(entered);
        C_Client__Element& element = mRun->Find(kField);
        // Sends the entry at once while the focus stays, so that a value of the server can meet a
        // field that has just sent its own.
        element.SendChangedValue(&element, ValueTime::Now);
        Apply(Update(100).Set(kField, sent));
        EXPECT_EQ(shown(), entered);
        // The same value comes a second time. The first one after the entry counts as sent before
        // it and is passed over; the next one is taken as the answer to it and must be shown. A
        // field that went on ignoring values would keep the user's text for good.
        Apply(Update(100).Set(kField, sent));
        EXPECT_EQ(shown(), shownAfterwards) << "the server knew better";
    }
}

// The server sends its proposal right after the focus, while the whole text is selected. Typing must replace it.
TEST_F(ValueInput, TypingReplacesAProposalOfTheServer)
{
    // The proposal differs from both the old and the typed value. If it took away the selection,
    // the typed text would be added to it: "TeaMilk" instead of "Milk", or 15 instead of 5.
    const struct
    {
        Element field;
        S_Change proposed;
        std::u16string_view typed;
        S_Event heard;
    } cases[] = {
        {MaskEdit(kField), MaskEdit::Value("Tea"), u"Milk", Event(COM_UpdateElement, {}, {"Milk"})},
        {NumberEdit(kField, 7, kNumber), NumberEdit::Value(1), u"5", Event(COM_UpdateElement, {}, {"5"})},
        {TextCombo(kField, {"Tea"}, ""), TextCombo::Value("Tea"), u"Milk", Event(COM_UpdateElement, {}, {"Milk"})},
        {NumberCombo(kField, {1}, 7, kNumber), NumberCombo::Value(1), u"5", Event(COM_UpdateElement, {}, {"5"})},
        {NumberCombo::OfAmounts(kField, {1}, 7, kEuro), NumberCombo::Value(1), u"5",
         Event(COM_UpdateElement, {}, {"5"})},
        {SpinControl(kField, 0, 99, 7), SpinControl::Value(1), u"5", Event(COM_UpdateElement, {5})},
    };
    for (const auto& [field, proposed, typed, heard] : cases) {
        mRun.reset();
        Show(Element(field).At(10, 10, 120, 21));
        SetFocus(Window());
        // The order is the point here: the focus selects the text, the proposal replaces it, and
        // only then does the user type. The selection must cover the new text as well.
        Apply(Update(100).Set(kField, proposed));
        Screen().Type(typed).Key(VK_TAB);
        EXPECT_EQ(Next(), heard) << field.GetType();
    }
}

// The field can show a text in place of a number. Typing a number replaces it.
TEST_F(ValueInput, ATypedNumberReplacesAText)
{
    Show(NumberCombo(kField, {1, 2}, 1, kNumber).At(10, 10, 120, 21).Framed());
    // The edit window inside the combo box. It is asked directly, because the text shown there is
    // not the field's value.
    const HWND edit = GetDlgItem(Window(), 102);
    // The fields written must fit the group: a single text here, but a number and two texts, in
    // that order, for the group further down.
    Change(0x40000, [](C_Buffer& buffer) { WriteText(buffer, "Total"); });
    EXPECT_EQ(WindowText(edit), u"Total");
    Screen().Click(Window()).Type(u"7").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"7"}));
    // With no number and an empty first text, the field shows the second text. It must give way to
    // typing just as "Total" does.
    Change(0x40050000, [](C_Buffer& buffer) {
        buffer.WriteDouble(std::nan(""));
        WriteText(buffer, "");
        WriteText(buffer, "none");
    });
    EXPECT_EQ(WindowText(edit), u"none");
    Screen().Click(Window()).Type(u"8").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"8"}));
    Change(0x40000, [](C_Buffer& buffer) { WriteText(buffer, "Total"); });
    // Pasting reaches the field by another way than typed keys, and it must replace the text, too.
    SetClipboardText(u"9");
    Screen().Click(Window()).Key('V', {VK_CONTROL}).Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"9"})) << "pasted";
}

TEST_F(ValueInput, ATypedAmountReplacesAText)
{
    Show(NumberCombo::OfAmounts(kField, {1, 2}, 1, kEuro).At(10, 10, 120, 21).Framed());
    const auto change = [this](const char* texts) {
        Change(0x40000, [texts](C_Buffer& buffer) { WriteText(buffer, texts); });
    };
    const HWND edit = GetDlgItem(Window(), 102);
    // Only the first line appears in the field itself.
    change("Total\nOne\nTwo");
    EXPECT_EQ(WindowText(edit), u"Total");
    // An empty text takes the replacement away, and the amount, which was kept all the time, is
    // shown again.
    change("");
    EXPECT_EQ(WindowText(edit), u"1,00 EUR");
    change("Total");
    // Going through the field without typing must send nothing. "Total" is not an entry of the
    // user, and reading it as an amount would change the value.
    Screen().Click(Window()).Key(VK_TAB);
    EXPECT_EQ(Next().code, -1);
    Screen().Click(Window()).Type(u"7").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"7"}));
}

TEST_F(ValueInput, ATextStaysWhenTheKeyboardLeavesItsFieldBeforeTheDrag)
{
    Show(MaskEdit(kField, "Tea with milk").At(10, 10, 120, 21));
    SetFocus(Window());
    // Everything is selected, so the button goes down on selected text, where a drag can begin.
    // The messages run first, so that the handling of the focus cannot disturb the selection
    // afterwards.
    Screen().Run().Key('A', {VK_CONTROL}).Move(POINT{20, 20}).Press();
    // The focus goes while the button is still down and before the mouse has moved, so the drag
    // would begin in a field that no longer has the keyboard.
    SetFocus(Window(kNext));
    // Both moves and the release stay over the same field. A drag that still began would drop the
    // text onto itself, and it could be moved or lost.
    Screen().Move(POINT{60, 20}).Move(POINT{100, 20}).Release();
    EXPECT_EQ(Shown(), u"Tea with milk");
}

} // namespace value_input_test
