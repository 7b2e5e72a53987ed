// Fields with a list or a calendar: a chosen or typed value must reach the server once, and be the one that the field
// shows.

#include "tests/client_run.h"

#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/list_box.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/rich_text.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/sub_form_combo.h"
#include "sample/elements/table.h"

#include "base/values/country_entry.h"
#include "base/xml/xml_string.h"
#include "forms/element_commands.h"
#include "forms/element_description.h"
#include "graphics/drawing/snapshot.h"
#include "inputs/combo_button.h"
#include "platform/controls/list_box.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/window/thread_queue.h"
#include "widgets/calendar.h"

#include <gtest/gtest.h>

using namespace client;
using namespace sample;

namespace value_input_test {

enum Id : int32_t { kField = 201, kNext = 209, kClosedView = 210, kSubForm = 211, kInner = 212, kAround = 213 };
enum FormatId : int32_t {
    kNumber = 1,
    kDate,
    kTime,
    kEuro,
    kLongDate,
    kMoment,
    kShortDate,
    kShortMoment,
    kIsoDate,
    kDayAndName,
    kMask
};

S_Event NextValue(Server& server)
{
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != COM_UpdateElement && event.code != COM_SelectTrigger && event.code != COM_OutTrigger &&
           event.code != COM_LB_SelectionChanged && event.code != COM_OpenTrigger && event.code != COM_CloseTrigger &&
           event.code != -1);
    return event;
}

S_Event Event(int32_t code, std::vector<int64_t> numbers, std::vector<std::string> texts = {})
{
    return {100, kField, static_cast<uint16_t>(code), std::move(numbers), std::move(texts)};
}

// Shows a form with the field and another element after it, to which the tab key leads.
class ValueInput : public testing::Test
{
protected:
    void Show(const Element& field) { Show(Form(100, "Order").Add(field)); }
    void Show(Form form)
    {
        form.Add(MaskEdit(kNext).At(10, 200, 100, 20));
        Commands commands;
        commands.Formats({{kNumber, "2#(10).##"},
                          {kDate, "1dd.MM.yyyy"},
                          {kTime, "1HH:mm"},
                          {kEuro, "5<F/>"},
                          {kLongDate, "1dddd, d. MMMM yyyy"},
                          {kMoment, "1dd.MM.yyyy HH:mm"},
                          {kShortDate, "1TT.MM.JJ"},
                          {kShortMoment, "1dd.MM.yy HH:mm"},
                          {kIsoDate, "1yyyy-MM-dd"},
                          {kDayAndName, "1DDDDD"},
                          {kMask, "1##-#"}});
        mServer.emplace(commands.Show(form));
        mRun.emplace(*mServer);
    }
    void Change(uint32_t group, const sample::Fields& fields) { Apply(Update(100).Set(kField, {group, fields})); }
    void Apply(const Update& changes)
    {
        const C_Buffer update = changes.Write();
        C_Buffer reader = update;
        UpdateDialog(mRun->Controller(), reader);
        mRun->Controller().WaitWithMessagePump(true, false);
        Screen().Run();
    }
    HWND Window(int32_t id = kField) { return mRun->WindowOf(id); }
    // The text in the field.
    std::u16string Shown() { return mRun->Find(kField).GetText().GetText(); }
    S_Event Next() { return NextValue(*mServer); }
    POINT RightEnd()
    {
        RECT rect;
        GetWindowRect(Window(), &rect);
        return {rect.right - 8, (rect.top + rect.bottom) / 2};
    }

    TestStage mStage;
    std::optional<Server> mServer;
    std::optional<ClientRun> mRun;
};

TEST_F(ValueInput, NumbersAreChosenFromAListWithTheKeyboard)
{
    Show(NumberCombo(kField, {1, 12, 123}, 12, kNumber).At(10, 10, 120, 21).Framed().Reports(Element::kLeaving));
    Screen().Click(Window()).Key(VK_DOWN).Key(VK_DOWN).Key(VK_RETURN);
    EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 2}));
    Screen().Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_OutTrigger, {kNext, 0, 0}));
    Screen().Click(Window()).Type(u"7,5").Key(VK_RETURN);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"7.5"}));
    Screen().Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_OutTrigger, {kNext, 0, 0}));
}

TEST_F(ValueInput, TextsAreChosenByFirstLettersAndByMouse)
{
    Show(TextCombo(kField, {"Apple", "Pear", "Plum"}, "Apple").At(10, 10, 120, 21).Framed().With(TextCombo::kListOnly));
    mRun->Find(kField).SetFocus(false);
    Screen().Type(u"p");
    EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 1}));
    Screen().Type(u"l").Key(VK_RETURN);
    EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 2}));
    EXPECT_EQ(Shown(), u"Plum");
    EXPECT_FALSE(GetCapture());

    Screen().Wait(300).Click(RightEnd());
    EXPECT_TRUE(GetCapture());
    RECT field;
    GetWindowRect(Window(), &field);
    Screen().Click(POINT{field.left + 20, field.bottom + 8});
    EXPECT_EQ(Next().GetNumber(1), 0);
    EXPECT_EQ(Shown(), u"Apple");
    Screen().Wait(300).Click(RightEnd()).Click(POINT{300, 150});
    EXPECT_FALSE(GetCapture()) << "a click elsewhere closes the list";
    Screen().Wait(300).Key(VK_F4);
    EXPECT_TRUE(GetCapture());
}

TEST_F(ValueInput, TypingSelectsTheMatchingEntry)
{
    Show(TextCombo(kField, {"Apple", "Pear", "Plum"}, "Apple").At(10, 10, 120, 21).Framed());
    SetFocus(Window());
    Screen().Type(u"pl").Key(VK_DOWN).Key(VK_RETURN);
    EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 2}));
    EXPECT_EQ(Shown(), u"Plum");
}

TEST_F(ValueInput, AnOpenListShowsNewEntries)
{
    Show(TextCombo(kField, {"Apple"}).At(10, 10, 120, 21).Framed());
    SetFocus(Window());
    Screen().Key(VK_F4).Type(u"pl");
    Change(0x10000000, [](C_Buffer& buffer) { sample::WriteTexts(buffer, {"Pleat", "Plum"}); });
    RECT field;
    GetWindowRect(Window(), &field);
    Screen().Click(POINT{field.left + 20, field.bottom + 24});
    EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 1}));
}

TEST_F(ValueInput, NewEntriesKeepTheHighlightedOne)
{
    Show(TextCombo(kField, {"Apple", "Pear", "Plum"}, "Apple").At(10, 10, 120, 21).Framed());
    SetFocus(Window());
    Screen().Key(VK_F4).Type(u"p").Key(VK_DOWN).Key(VK_DOWN);
    const auto entries = [this](const std::vector<std::string>& texts) {
        Change(0x10000000, [&](C_Buffer& buffer) { sample::WriteTexts(buffer, texts); });
    };
    entries({"Pear", "Pear", "Plum", "Quince"}); // the second "Pear" is highlighted already
    EXPECT_EQ(WindowText(GetFocus()), u"p") << "what was typed stays, too";
    entries({"Apple", "Cherry", "Pear"});
    Screen().Key(VK_RETURN);
    EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 2}));
}

// The server translates the list, sends other amounts, or sends the entries after its choice.
TEST_F(ValueInput, TheChosenEntryChangesWithTheList)
{
    constexpr uint32_t kChosen = 0x20000000;
    const C_Date first = C_Date::FromYmd(2024, 2, 28), second = C_Date::FromYmd(2024, 3, 1);
    const struct
    {
        Element field;
        S_Change before, after;
        std::u16string_view shown, shownAfterwards;
    } cases[] = {
        {TextCombo(kField, {}), TextCombo::Entries({"Tea", "Milk"}), TextCombo::Entries({"Tee", "Milch"}), u"Milk",
         u"Milch"},
        {NumberCombo(kField, {}, std::nan(""), kNumber), NumberCombo::Entries({1, 2}), NumberCombo::Entries({1, 2.5}),
         u"2.0", u"2.5"},
        {NumberCombo::OfDates(kField, {}, C_Date::Empty(), kDate), NumberCombo::Entries({first, first}),
         NumberCombo::Entries({first, second}), u"28.02.2024", u"01.03.2024"},
    };
    for (const auto& [field, before, after, shown, shownAfterwards] : cases) {
        mRun.reset();
        Show(Element(field).At(10, 10, 120, 21));
        Change(kChosen, [](C_Buffer& buffer) { sample::WriteNumbers(buffer, {1}); });
        Apply(Update(100).Set(kField, before));
        EXPECT_EQ(Shown(), shown) << field.GetType();
        Apply(Update(100).Set(kField, after));
        EXPECT_EQ(Shown(), shownAfterwards) << field.GetType();
        SetFocus(Window());
        Screen().Type(u"3").Key(VK_TAB);
        const std::u16string typed = Shown();
        Apply(Update(100).Set(kField, before));
        EXPECT_EQ(Shown(), typed) << "what the user entered stays";
    }
}

// The server suggests texts while the user types. The blank between two words must not get lost.
TEST_F(ValueInput, SuggestionsKeepTheTypedText)
{
    Show(TextCombo(kField, {"Apple"}).At(10, 10, 120, 21).Framed().Reports(Element::kTyping));
    SetFocus(Window());
    Screen().Type(u"red ").Wait(400);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"red "}));
    Change(0x20000, [](C_Buffer& buffer) { WriteText(buffer, "red "); });
    Screen().Type(u"apple").Wait(400);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"red apple"}));
}

TEST_F(ValueInput, PastedValuesAreSent)
{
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
    for (const Element& field :
         {Element(DateEdit(kField, day, kDate)), Element(NumberCombo::OfDates(kField, {day}, day, kDate)),
          Element(TextCombo(kField, {"Apple", "Pear"}, "Apple")), Element(sample::SpinControl(kField, 0, 9, 5)),
          Element(sample::RichText(kField, "{\\rtf1 all is seen}"))}) {
        mRun.reset();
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
        Screen().Move(POINT{30, 20}).Key(VK_F4).Wheel(-1);
        if (GetCapture()) {
            EXPECT_EQ(scrolled(), 0) << "the page stays under an open list";
            Screen().Key(VK_ESCAPE).Wheel(-1);
        }
        EXPECT_GT(scrolled(), 0);
        EXPECT_EQ(Shown(), shown);
    }
}

TEST_F(ValueInput, DatesAreReportedWhileTheUserTypes)
{
    Show(DateEdit(kField, C_DateTime(C_Date::FromYmd(2024, 2, 28)), kDate)
             .At(10, 10, 120, 21)
             .Framed()
             .Reports(Element::kTyping));
    SetFocus(Window());
    Screen().Type(u"1").Wait(400);
    const S_Event first = Event(COM_UpdateElement, {C_Date::FromYmd(2024, 2, 1).ToPacked(), 0});
    EXPECT_EQ(Next(), first);
    Change(0x10000, [&](C_Buffer& buffer) { WriteInt32s(buffer, {static_cast<int32_t>(first.GetNumber(0)), 0}); });
    Screen().Type(u"7122025").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {C_Date::FromYmd(2025, 12, 17).ToPacked(), 0}));
}

// With most window managers, the click on a field is also the one that activates its window.
TEST_F(ValueInput, AClickInAListWorksWhenItMovesTheDisplaysFocus)
{
    const std::pair<Element, POINT> cases[] = {
        {TextCombo(kField, {"Apple", "Pear"}), {30, 40}},
        {DateEdit(kField, C_DateTime(C_Date::FromYmd(2024, 2, 28)), kDate), {70, 90}},
    };
    for (const auto& [field, place] : cases) {
        mRun.reset();
        Show(Element(field).At(10, 10, 160, 21));
        SetFocus(Window());
        Screen().Key(VK_F4).Move(place);
        const HWND under = GetAncestor(WindowFromPoint(place), GA_ROOT);
        ASSERT_NE(under, mRun->Host());
        if (!platform::IsPassive(platform::FindWindowObject(under)))
            DisplayInput().OnFocusChanged(under);
        Screen().Run().Click(place).Key(VK_TAB);
        EXPECT_NE(Next().code, -1);
    }
}

TEST_F(ValueInput, LockingAFieldClosesItsList)
{
    const Element fields[] = {TextCombo(kField, {"Apple"}), DateEdit(kField, C_DateTime(C_Date()), kDate),
                              SubFormCombo(kField, 200, 100)};
    for (const Element& field : fields) {
        for (const auto& [closed, look] :
             {std::pair{kField, Element::kVisible}, std::pair{kField, Element::kEnabled},
              std::pair{kField, Element::kVisible | Element::kEnabled | Element::kReadOnly},
              std::pair{kAround, Element::kEnabled}, std::pair{kAround, Element::kVisible}}) {
            mRun.reset();
            Form form(100, "Order");
            form.Add(sample::Panel(kAround).At(0, 0, 300, 100)).Add(Element(field).In(kAround).At(10, 10, 120, 21));
            if (field.GetType() == COM_CreateSubmaskeCombobox)
                form.Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
                    .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100));
            Show(form);
            const C_Client__Element* panel = mRun->Controller().FindElement(kSubForm);
            const auto isOpen = [panel] { return panel ? IsWindowVisible(panel->GetHwnd()) : GetCapture() != 0; };
            Screen().Wait(300).Click(RightEnd()).Wait(300);
            EXPECT_TRUE(isOpen());
            Apply(Update(100).Attributes(closed, look));
            Screen().Wait(300); // while it is open, a list captures the mouse again and again
            EXPECT_FALSE(isOpen()) << field.GetType() << ' ' << closed << ' ' << look.attributes;
        }
    }
}

TEST_F(ValueInput, AFormThatDropsDownAgainBeginsAnew)
{
    CWnd elsewhere;
    elsewhere.CreateEx(0, nullptr, u"Elsewhere", WS_POPUP | WS_VISIBLE, 500, 0, 50, 50, 0, 0);
    const auto visitOther = [&] {
        platform::SetActiveWindow(elsewhere.m_hWnd);
        Screen().Run();
        platform::SetActiveWindow(mRun->Host());
        Screen().Run();
    };
    const std::pair<std::function<void()>, const char*> endings[] = {{[] { Screen().Key(VK_ESCAPE); }, "201 "},
                                                                     {[&] { Screen().Click(Window(kNext)); }, "209 "},
                                                                     {visitOther, "201 "}};
    for (const auto& [leave, field] : endings) {
        mRun.reset();
        Show(Form(100, "Order")
                 .Add(SubFormCombo(kField, 200, 100).At(10, 10, 120, 22))
                 .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
                 .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100))
                 .Add(MaskEdit(kInner).In(kSubForm).At(10, 10, 100, 20))
                 .Add(MaskEdit(kAround).In(kSubForm).At(10, 40, 100, 20)));
        Screen().Click(Window());
        const std::pair<const char16_t*, std::string> visits[] = {{u"Ulm", "201 212 Ulm 213 "},
                                                                  {u"Bonn", "212 Bonn 213 "}};
        for (const auto& [town, wanted] : visits) {
            Screen().Wait(1000).Click(RightEnd()).Wait(300).Type(town).Key(VK_TAB);
            leave();
            std::string heard; // the fields that had the keyboard, and what was typed
            for (S_Event event; (event = mServer->NextEvent(1000)).code != -1;)
                heard += event.code == COM_SetFocus ? std::to_string(event.numbers[0]) + " "
                         : event.IsValueOf(kInner)  ? event.GetText() + " "
                                                    : "";
            EXPECT_EQ(heard, wanted + field);
            EXPECT_EQ(GetFocus(), Window(std::stoi(field)));
        }
    }
}

TEST_F(ValueInput, TheMouseIsAnArrowWhereNothingCanBeTyped)
{
    const TextCombo combo = TextCombo(kField, {"Apple"}, "Apple").At(10, 10, 120, 21);
    for (const auto& [look, cursor] : {std::pair{Element::kVisible, IDC_IBEAM}, {Element::kReadOnly, IDC_ARROW}}) {
        mRun.reset();
        Show(TextCombo(combo).With(look));
        Screen().Move(POINT{0, 0}).Move(Window());
        EXPECT_EQ(GetCursor(), LoadCursor(0, cursor));
        EXPECT_EQ(IsWindowEnabled(GetDlgItem(Window(), C_Fe__ComboboxButton::kId)), cursor == IDC_IBEAM);
    }
}

TEST_F(ValueInput, TheServerAlignsTheTextOfACombo)
{
    constexpr int32_t kAlign = 16, kCentre = 1, kRight = 2, kNowhere = 3;
    Show(TextCombo(kField, {"Apple"}, "Apple").At(10, 10, 120, 21));
    std::vector<uint32_t> former = Screen().Pixels(Window());
    for (const int32_t place : {kCentre, kRight, kNowhere}) {
        C_Buffer fields;
        fields.WriteInt32(place);
        C_Buffer order = fields;
        Dispatch(mRun->Find(kField), kAlign, order);
        const std::vector<uint32_t> now = Screen().Run().Pixels(Window());
        EXPECT_EQ(std::exchange(former, now) != now, place != kNowhere) << place;
    }
}

TEST_F(ValueInput, OnlyListsHaveTheServersPictureOnTheirButtons)
{
    const C_Date day = C_Date::FromYmd(2024, 2, 28);
    for (const Element& field : {Element(NumberCombo::OfDates(kField, {day}, day, kDate)),
                                 Element(DateEdit(kField, C_DateTime(day), kDate))}) {
        mRun.reset();
        Show(Element(field).At(10, 10, 120, 21));
        const std::vector<uint32_t> arrow = Screen().Pixels(Window());
        mRun->Controller().SetDefaultComboboxIcon(5); // the picture with this number has not arrived yet
        RedrawWindow(Window(), nullptr, 0, RDW_INVALIDATE | RDW_ALLCHILDREN);
        EXPECT_EQ(Screen().Run().Pixels(Window()) == arrow, field.GetType() == COM_CreateDatum);
    }
}

TEST_F(ValueInput, DatesByTypingAndByTheCalendar)
{
    const C_DateTime noon(C_Date::FromYmd(2024, 2, 28), 12, 0, 0);
    Show(DateEdit(kField, noon, kDate).At(10, 10, 120, 21).Framed().Reports(Element::kLeaving));
    EXPECT_EQ(Shown(), u"28.02.2024");
    Screen().Click(Window()).Key(VK_F4).Key(VK_RIGHT).Key(VK_RIGHT).Type(u"x").Key(VK_RETURN);
    EXPECT_EQ(Shown(), u"01.03.2024") << "a letter that makes no date leaves the calendar alone";
    EXPECT_EQ(Next().GetNumber(0), C_Date::FromYmd(2024, 3, 1).ToPacked());
    Screen().Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_OutTrigger, {kNext, 0, 1})) << "it has changed since the focus came";
    SetFocus(Window());
    Screen().Key(VK_F4).Type(u"05062026").Key(VK_BACK).Type(u"5").Key(VK_RETURN);
    EXPECT_EQ(Shown(), u"05.06.2025") << "the open calendar shows what is typed";
    EXPECT_EQ(Next().GetNumber(0), C_Date::FromYmd(2025, 6, 5).ToPacked());
    Screen().Type(u"24122025").Key(VK_TAB);
    EXPECT_EQ(Shown(), u"24.12.2025");
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {C_Date::FromYmd(2025, 12, 24).ToPacked(), noon.ToPackedTime()}));
}

TEST_F(ValueInput, EnterEndsTheTypingOfADay)
{
    Show(DateEdit(kField, C_DateTime(C_Date::FromYmd(2024, 5, 28)), kDate).At(10, 10, 120, 21));
    SetFocus(Window());
    Screen().Type(u"2").Key(VK_RETURN);
    EXPECT_EQ(Shown(), u"02.05.2024");
    Screen().Type(u"3");
    EXPECT_EQ(Shown(), u"03.05.2024") << "the server may have refused the 2nd";
    Screen().Key(VK_RETURN).Type(u"1.2.2026").Key(VK_RETURN).Type(u"24.12.2026");
    EXPECT_EQ(Shown(), u"24.12.2026");
}

TEST_F(ValueInput, AClickOnTheMarginOfADateLeadsToIt)
{
    Show(DateEdit(kField, C_DateTime(C_Date::FromYmd(2024, 5, 28)), kDate).At(10, 10, 120, 21));
    SetFocus(Window(kNext));
    Screen().Click(OnScreen(Window(), {2, 10})).Type(u"3.1.").Key(VK_TAB);
    EXPECT_EQ(Shown(), u"03.01.2024");
}

// A click leads to the part under the mouse, but the user may type the whole date there.
TEST_F(ValueInput, AWholeDateCanBeTypedBehindAClickOnAnyPart)
{
    const C_DateTime day(C_Date::FromYmd(2024, 5, 28), 8, 15, 0);
    const struct
    {
        int32_t format;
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
        mRun.reset();
        Show(DateEdit(kField, day, format).At(10, 10, 160, 21));
        const int digit = MeasureTextWidth(C_StringU(u"0"), mRun->Find(kField).GetFont());
        const int place = part * 3 + 1; // of a digit; all parts before it have two digits and a separator
        Screen().Click(OnScreen(Window(), {place * digit, 10})).Type(typed).Key(VK_TAB);
        EXPECT_EQ(Shown(), shown) << Utf8FromWide(typed);
    }
}

// While a value is typed, the user looks at another program, or a test tool takes a picture of the form.
TEST_F(ValueInput, AnInterruptionKeepsTheTypedPart)
{
    const C_DateTime day(C_Date::FromYmd(2024, 6, 15));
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
    const auto lookAway = [] {
        const HWND front = GetActiveWindow();
        DisplayInput().OnFocusChanged(0);
        Screen().Run();
        DisplayInput().OnFocusChanged(front);
        Screen().Run();
    };
    const auto endStep = [this] {
        C_Client__Element& element = mRun->Find(kField);
        StorePicture(mRun->Controller(), element.GetHwnd());
        C_XmlString xml;
        WriteElementXml(element, xml, true);
    };
    for (const auto& [field, typed] : cases) {
        std::u16string meant;
        for (const auto& comeBetween : std::initializer_list<std::function<void()>>{[] {}, lookAway, endStep}) {
            mRun.reset();
            Show(Element(field).At(10, 10, 160, 21));
            SetFocus(Window());
            for (const char16_t* letter = typed; *letter; ++letter) {
                Screen().Type({letter, 1});
                comeBetween();
            }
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
            for (const char16_t key : typed) {
                Screen().Type({&key, 1});
                Apply(Update(100).Set(kField, sent));
                mRun->Find(kField).ApplyFormat2();
            }
            Screen().Key(VK_TAB);
            EXPECT_EQ(Next(), heard) << field.GetType();
        }
    }
    for (const Element& field : {Element(NumberEdit(kField, 12, kNumber)), Element(CurrencyEdit(kField, 12, kEuro))}) {
        mRun.reset();
        Show(Element(field).At(10, 10, 120, 21).Reports(Element::kTyping));
        SetFocus(Window());
        Screen().Type(u"-").Wait(400);
        Apply(Update(100).Set(kField, NumberEdit::Value(Next().GetDouble())));
        Screen().Type(u"5").Key(VK_TAB);
        EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"-5"}));
    }
}

// The server sends another date while the user types one. If that is none in the end, the server's date is left, and
// not the one before it.
TEST_F(ValueInput, ATextThatIsNoDateLeavesTheOneOfTheServer)
{
    const C_Date day = C_Date::FromYmd(2026, 2, 15), sent = C_Date::FromYmd(2025, 6, 20);
    const struct
    {
        std::u16string_view before, after; // typed before and after the server's date arrives; "<" is Backspace
        std::u16string_view left;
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
    for (const bool isList : {false, true}) {
        for (const auto& [before, after, left, isHeard] : cases) {
            mRun.reset();
            Show((isList ? Element(NumberCombo::OfDates(kField, {day}, day, kDate))
                         : Element(DateEdit(kField, C_DateTime(day), kDate)))
                     .At(10, 10, 120, 21));
            SetFocus(Window());
            const HWND line = platform::GetFocus();
            Screen().Type(before);
            Apply(Update(100).Set(kField, isList ? NumberCombo::Value(C_DateTime(sent).ToDouble(false))
                                                 : DateEdit::Value(C_DateTime(sent))));
            for (const char16_t key : after)
                key == u'<' ? Screen().Key(VK_BACK) : Screen().Type({&key, 1});
            Screen().Key(VK_TAB);
            EXPECT_EQ(WindowText(line), left) << Utf8FromWide(before) << " | " << Utf8FromWide(after);
            EXPECT_EQ(Next().code, isHeard ? COM_UpdateElement : -1) << Utf8FromWide(before);
        }
    }
}

TEST_F(ValueInput, DatesFromTheClipboard)
{
    const C_Date day = C_Date::FromYmd(2024, 2, 28);
    for (const Element& field : {Element(DateEdit(kField, C_DateTime(C_Date::Empty()), kDate)),
                                 Element(NumberCombo::OfDates(kField, {day}, day, kDate))}) {
        mRun.reset();
        Show(Element(field).At(10, 10, 160, 21));
        SetFocus(Window());
        SetClipboardText(u"2025-12-24\r\n");
        Screen().Key('V', {VK_CONTROL});
        SetClipboardText(u"nothing");
        Screen().Key('V', {VK_CONTROL}).Key('C', {VK_CONTROL}).Key(VK_TAB);
        std::u16string copied;
        GetClipboardText(copied);
        EXPECT_EQ(copied, u"24.12.2025");
        EXPECT_EQ(Next().code, COM_UpdateElement);
    }
}

// Some servers correct a value while the user types, for example by capital letters or limits. The typed rest is added
// to a corrected text. With a corrected number it would be one that nobody meant, so it begins another number.
TEST_F(ValueInput, TypingContinuesAfterACorrectionOfTheServer)
{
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
        Screen().Type(shown.ends_with(u'n') ? u"n" : u"5");
        EXPECT_EQ(WindowText(GetFocus()), shown);
    }
}

TEST_F(ValueInput, ADateCanBeTypedIntoAnEmptyField)
{
    const C_DateTime noon(C_Date::FromYmd(2024, 2, 28), 12, 0, 0);
    Show(DateEdit(kField, noon, kDate).At(10, 10, 120, 21).Framed());
    SetFocus(Window());
    Screen().Key(VK_DELETE);
    const S_Event none = Event(COM_UpdateElement, {-1, noon.ToPackedTime()});
    EXPECT_EQ(Next(), none);
    Change(0x10000, [&](C_Buffer& buffer) { WriteInt32s(buffer, {-1, noon.ToPackedTime()}); });
    EXPECT_EQ(Shown(), u"") << "also after the server's answer";
    Screen().Click(POINT{RightEnd().x - 40, RightEnd().y}).Type(u"24122025").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {C_Date::FromYmd(2025, 12, 24).ToPacked(), noon.ToPackedTime()}))
        << "from its first part";
    SetFocus(Window());
    Screen().Key(VK_DELETE).Key(VK_RIGHT);
    EXPECT_EQ(Shown(), u"24.12.2025");
}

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

// Recorded steps use these texts, too.
TEST_F(ValueInput, ValuesAsTestToolsReadThem)
{
    const C_Date day = C_Date::FromYmd(2024, 3, 1);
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

TEST_F(ValueInput, TheServerCanClearAValue)
{
    constexpr uint32_t kText = 0x20000, kChosen = 0x20000000;
    for (const uint32_t groups : {kText, kText | kChosen}) {
        mRun.reset();
        Show(TextCombo(kField, {"Apple", "Pear"}, "Apple").At(10, 10, 120, 21).Framed());
        Change(groups, [groups](C_Buffer& buffer) {
            WriteText(buffer, "");
            if (groups & kChosen)
                sample::WriteNumbers(buffer, {1}); // entry 1 of the list stays selected
        });
        EXPECT_EQ(Shown(), u"") << groups;
    }
}

TEST_F(ValueInput, AReadOnlyDateCannotBeChanged)
{
    const C_DateTime day(C_Date::FromYmd(2024, 2, 28));
    Show(DateEdit(kField, day, kDate).At(10, 10, 120, 21).Framed().With(DateEdit::kArrows).ReadOnly());
    const POINT end = RightEnd();
    Screen().Click(POINT{end.x, end.y - 5}).Type(u"1").Key(VK_UP);
    EXPECT_EQ(Shown(), u"28.02.2024");
}

TEST_F(ValueInput, TimesAreConfirmedWithEnter)
{
    const C_Date day = C_Date::FromYmd(2024, 2, 28);
    Show(DateEdit(kField, C_DateTime(day, 12, 0, 0), kTime).At(10, 10, 120, 21).Framed());
    SetFocus(Window());
    Screen().Type(u"8:30").Key(VK_RETURN);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {day.ToPacked(), C_DateTime(day, 8, 30, 0).ToPackedTime()}));
}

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
        const C_DateTime first(C_Date::FromYmd(1500, 1, 1), 8, 30, 15'250);
        Show(DateEdit(kField, first, format).At(10, 10, 160, 21).Framed().Reports(Element::kLeaving));
        EXPECT_EQ(Shown(), format == kDate ? u"01.01.1500" : format == kTime ? u"08:30" : u"01.01.1500 08:30");
        SetFocus(Window());
        Screen().Key(VK_TAB);
        EXPECT_EQ(Next(), Event(COM_OutTrigger, {kNext, 0, 0}));
    }
}

TEST_F(ValueInput, WholeNumbersWithArrows)
{
    Show(SpinControl(kField, 1, 99, 98).At(10, 10, 60, 22));
    const POINT end = RightEnd();
    Screen().Click(POINT{end.x, end.y - 6});
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {99}));
    Screen().Click(POINT{end.x, end.y - 6}).Type(u"7").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {7})) << "nothing at the bound, and another number begins";
    Screen().Click(POINT{end.x - 30, end.y}).Type(u"8").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {8})) << "the click has selected the 7";

    SetFocus(Window());
    Screen().Type(u"5");
    CFrameWnd other;
    other.CreateEx(0, nullptr, u"Other", WS_POPUP | WS_VISIBLE, 500, 0, 100, 100, 0, 0);
    SetForegroundWindow(other.m_hWnd);
    Screen().Run();
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {5})) << "the user goes on elsewhere";
}

TEST_F(ValueInput, WholeNumbersTakeDigitsOnly)
{
    Show(SpinControl(kField, -10, 5, 3).At(10, 10, 60, 22));
    SetFocus(Window());
    Screen().Type(u"-x-004").Key('A', {VK_CONTROL}).Key('C', {VK_CONTROL}).Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {0})) << "there is room for two";
    std::u16string copied;
    GetClipboardText(copied);
    EXPECT_EQ(copied, u"00");
}

TEST_F(ValueInput, ATypedNumberIsSentBeforeAShortcut)
{
    Show(Form(100, "Order")
             .Shortcut(sample::Ctrl + sample::Key::S)
             .Add(SpinControl(kField, 1, 99, 98).At(10, 10, 60, 22)));
    SetFocus(Window());
    Screen().Type(u"7").Key('S', {VK_CONTROL});
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {7}));
}

// The server's value was already on its way when the user entered another one. The user's value is the later one.
TEST_F(ValueInput, TheUsersValueWinsOverAnOlderOneOfTheServer)
{
    constexpr double kNothing = std::numeric_limits<double>::quiet_NaN();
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
        const auto shown = [this, line = platform::GetFocus()] {
            const std::u16string text = WindowText(line);
            return text.empty() ? Shown() : text;
        };
        Screen().Type(entered);
        C_Client__Element& element = mRun->Find(kField);
        element.SendChangedValue(&element, ValueTime::Now);
        Apply(Update(100).Set(kField, sent));
        EXPECT_EQ(shown(), entered);
        Apply(Update(100).Set(kField, sent));
        EXPECT_EQ(shown(), shownAfterwards) << "the server knew better";
    }
}

// The server sends its proposal right after the focus, while the whole text is selected. Typing must replace it.
TEST_F(ValueInput, TypingReplacesAProposalOfTheServer)
{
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
        Apply(Update(100).Set(kField, proposed));
        Screen().Type(typed).Key(VK_TAB);
        EXPECT_EQ(Next(), heard) << field.GetType();
    }
}

TEST_F(ValueInput, TheSameEntryCanBeChosenAgainAfterAChange)
{
    const C_Date day = C_Date::FromYmd(2024, 2, 28), next = C_Date::FromYmd(2024, 2, 29);
    for (const Element& field :
         {Element(TextCombo(kField, {"Apple", "Pear"}, "Apple")), Element(NumberCombo(kField, {1, 2}, 1, kNumber)),
          Element(NumberCombo::OfDates(kField, {day, next}, day, kDate))}) {
        mRun.reset();
        Show(Element(field).At(10, 10, 120, 21));
        SetFocus(Window());
        Screen().Key(VK_F4).Key(VK_DOWN).Key(VK_RETURN);
        EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 1}));
        SetClipboardText(u"27");
        Screen().Key(VK_INSERT, {VK_SHIFT}).Type(u"3");
        Screen().Wait(300).Key(VK_F4).Key(VK_END).Key(VK_DOWN).Key(VK_DOWN).Key(VK_RETURN);
        EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 1})) << field.GetType();
    }
}

TEST_F(ValueInput, ListsOfNumbersGoOnFromTheServersValue)
{
    Show(NumberCombo(kField, {1, 12, 123}, 1, kNumber).At(10, 10, 120, 21));
    SetFocus(Window());
    Screen().Key(VK_F4).Key(VK_DOWN).Key(VK_DOWN).Key(VK_RETURN);
    EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 2}));
    Apply(Update(100).Set(kField, NumberCombo::Value(1)));
    Screen().Key(VK_F4).Key(VK_DOWN).Key(VK_RETURN);
    EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 1}));
}

TEST_F(ValueInput, DeletingTheTextClearsTheHighlightedEntry)
{
    for (const int key : {VK_BACK, VK_DELETE}) {
        mRun.reset();
        Show(TextCombo(kField, {"Apple", "Pear"}, "Pear").At(10, 10, 120, 21).Framed());
        SetFocus(Window());
        Screen().Key(VK_F4).Key(key).Key(VK_RETURN);
        EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {""}));
    }
}

TEST_F(ValueInput, AReadOnlyListScrollsButSelectsNothing)
{
    std::vector<std::string> entries(50, "Apple");
    entries[30] = "Pear";
    Show(ListBox(kField, entries, {1}).At(10, 10, 120, 80).ReadOnly());
    Screen().DoubleClick(Window());
    EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), 1);
    SetFocus(Window());
    Screen().Key(VK_DOWN).Key(VK_NEXT).Type(u"p");
    EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), 1);
    EXPECT_GT(SendMessage(Window(), LB_GETTOPINDEX, 0, 0), 2);
}

TEST_F(ValueInput, EntriesOfAListBoxAreSelected)
{
    Show(ListBox(kField, {"Apple", "Pear", "Plum"}, {1}).At(10, 10, 120, 80).Framed());
    Screen().Click(Window()); // a click anywhere in the list; the selection changes at most to the last entry
    SetFocus(Window());
    Screen().Type(u"a");
    S_Event last, event;
    while ((event = Next()).code == COM_LB_SelectionChanged)
        last = event;
    EXPECT_EQ(last.GetEntry(), 0);
}

TEST_F(ValueInput, ARightClickSelectsTheEntryUnlessItIsSelected)
{
    Show(ListBox(kField, {"Apple", "Pear", "Plum"}, {0, 1}).At(10, 10, 120, 80).With(ListBox::kSeveral));
    const auto height = static_cast<LONG>(SendMessage(Window(), LB_GETITEMHEIGHT, 0, 0));
    const struct
    {
        LONG line;
        std::vector<int64_t> selected;
    } steps[] = {{1, {0, 1}}, {2, {2}}, {3, {}}};
    for (const auto& step : steps) {
        Screen().Wait(1000).Click(OnScreen(Window(), {20, step.line * height + 5}), VK_RBUTTON);
        std::vector<int64_t> selected;
        for (WPARAM i = 0; i < 3; ++i)
            if (SendMessage(Window(), LB_GETSEL, i, 0) > 0)
                selected.push_back(static_cast<int64_t>(i));
        EXPECT_EQ(selected, step.selected) << "line " << step.line;
        EXPECT_EQ(Next().code, step.line == 1 ? -1 : COM_LB_SelectionChanged);
    }
}

// The server inserts or removes an entry while the user clicks "Bert".
TEST_F(ValueInput, AClickIsForTheEntryThatTheUserSaw)
{
    using Names = std::vector<std::string>;
    const auto clickInWait = [](const POINT& point) {
        for (const bool isDown : {true, false})
            platform::DisplayInput().OnMouseButton(platform::MouseButton::Left, isDown, point);
    };
    const struct
    {
        Names names;
        int32_t chosen; // -1: "Bert" is gone
    } cases[] = {{{"Zora", "Anna", "Bert", "Carla"}, 2}, {{"Anna", "Carla"}, -1}, {{"Tea", "Milk"}, -1}};
    for (const auto& [names, chosen] : cases) {
        Show(ListBox(kField, {"Anna", "Bert", "Carla"}, {0}).At(10, 10, 120, 80));
        const auto height = static_cast<LONG>(SendMessage(Window(), LB_GETITEMHEIGHT, 0, 0));
        const POINT bert = OnScreen(Window(), {20, height * 3 / 2});
        Screen().Wait(1000);
        clickInWait(bert);
        Apply(Update(100).Set(kField, {ListBox::Entries(names)}));
        EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), std::max(chosen, 0)) << "of another list, the same place";
        Apply(Update(100).Set(kField, {ListBox::Entries({"Anna", "Bert", "Carla"})}));
        Screen().Wait(1000).Move(bert).Press();
        Apply(Update(100).Set(kField, {ListBox::Entries(names)}));
        Screen().Move(POINT{bert.x + 1, bert.y}).Release();
        EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), chosen) << "the button was down";
        mRun.reset();

        Show(TextCombo(kField, {"Anna", "Bert", "Carla"}, "Anna").At(10, 10, 120, 21).Framed());
        Screen().Click(RightEnd()).Wait(1000);
        RECT field;
        GetWindowRect(Window(), &field);
        clickInWait({field.left + 20, field.bottom + 24});
        Apply(Update(100).Set(kField, {TextCombo::Entries(names)}));
        Screen().Run();
        EXPECT_EQ(Shown(), chosen < 0 ? u"Anna" : u"Bert");
        mRun.reset();
    }
}

// The chosen entry goes, and the server chooses another one.
TEST_F(ValueInput, AListShowsWhatTheServerChoosesAmongNewEntries)
{
    const auto fill = ListBox::Entries({"Anna", "Carla"}), choose = ListBox::Selected({1});
    for (const auto& [first, second] : {std::pair(fill, choose), std::pair(choose, fill)}) {
        Show(ListBox(kField, {"Anna", "Bert", "Carla"}, {1}).At(10, 10, 120, 80));
        Apply(Update(100).Set(kField, first).Set(kField, second));
        EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), 1);
        EXPECT_EQ(Next().code, -1) << "it knows that";
        mRun.reset();
    }
}

TEST_F(ValueInput, AListIsAsLargeAsAllItsEntries)
{
    std::vector<std::string> many(300, "Tea");
    many.push_back("Strawberries");
    Form form(100, "Order");
    int32_t id = kField;
    for (const auto& entries : {std::vector<std::string>{"Strawberries", "Tea"}, {"Strawberries", ""}, many})
        form.Add(ListBox(id++, entries).At(10, 10, 120, 80));
    Show(std::move(form));
    const auto measure = [this](int32_t list) {
        int32_t width = 0, height = 0;
        mRun->Find(list).MeasureContentSize({.horizontal = true, .vertical = true}, width, height);
        return std::pair(width, height);
    };
    EXPECT_EQ(measure(kField), measure(kField + 1)) << "an empty one has its line";
    EXPECT_EQ(measure(kField).first, measure(kField + 2).first);
}

TEST_F(ValueInput, AListStaysWhereItsUserHasScrolled)
{
    std::vector<std::string> entries;
    for (int i = 0; i < 40; ++i)
        entries.push_back("Entry " + std::to_string(i));
    Show(ListBox(kField, entries, {1}).At(10, 10, 120, 80).Framed());
    SendMessage(Window(), LB_SETTOPINDEX, 20, 0);
    entries.push_back("One more");
    mServer->Send(Commands().Change(Update(100).Set(kField, {ListBox::Entries(entries)})));
    mRun->Controller().SendHeartbeat(true);
    EXPECT_EQ(SendMessage(Window(), LB_GETCOUNT, 0, 0), 41);
    EXPECT_EQ(SendMessage(Window(), LB_GETTOPINDEX, 0, 0), 20);
}

TEST_F(ValueInput, DaysOfACalendarAreSelected)
{
    Show(MonthCalendar(kField, C_Date::FromYmd(2024, 2, 29)).At(10, 10, 200, 180).Framed());
    const C_Date before = C_Date::FromYmd(2024, 2, 29);
    Screen().Click(Window());
    const auto date = static_cast<int32_t>(Next().GetNumber(0));
    EXPECT_EQ(date & 0xFFFF, 2024);
    EXPECT_NE(date, before.ToPacked());
    const C_Date clicked = mRun->Find<C_Feme_Kalender>(kField).GetSelectedDate();
    Screen().Key(VK_DOWN);
    EXPECT_EQ(Next().GetNumber(0), clicked.PlusDays(7).ToPacked());

    mRun->Controller().GetRules().mPhase = SendPhase::Held; // as while the client waits for an answer
    Screen().Wait(1000).Click(POINT{60, 100});
    Apply(Update(100).Set(kField, MonthCalendar::Value(before)));
    mRun->Controller().GetRules().mPhase = SendPhase::Free;
    Screen().Click(Window(kNext));
    const auto& calendar = mRun->Find<C_Feme_Kalender>(kField);
    EXPECT_NE(calendar.GetSelectedDate(), before) << "that was older";
    EXPECT_EQ(Next().GetNumber(0), calendar.GetSelectedDate().ToPacked());
}

TEST_F(ValueInput, ASubFormDropsDown)
{
    Form form(100, "Order");
    form.Add(SubFormCombo(kField, 200, 100)
                 .At(10, 10, 120, 22)
                 .Framed()
                 .Reports(SubFormCombo::kOpening | SubFormCombo::kClosing))
        .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
        .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100))
        .Add(MaskEdit(kInner)
                 .In(kSubForm)
                 .At(10, 10, 100, 20)
                 .Without(MaskEdit::kColouredFrame)); // without this frame, the field stays white when it has the focus
    Show(form);
    EXPECT_FALSE(IsWindowVisible(Window(kInner)));
    Screen().Wait(300).Click(RightEnd());
    EXPECT_EQ(Next().code, COM_OpenTrigger);
    EXPECT_EQ(GetFocus(), Window(kInner));
    Screen().Type(u"ab");
    Screen().Wait(200); // until the panel is completely open
    const HWND window = mRun->Controller().FindForm(100)->GetFormWindow()->m_hWnd;
    C_Gui__Snapshot picture(window, C_Gui__Snapshot::Area::Window);
    C_Gui__SnapshotEle::RenderTree(window, picture);
    RECT inner, corner;
    GetWindowRect(Window(kInner), &inner);
    GetWindowRect(window, &corner);
    EXPECT_EQ(GetPixel(picture, inner.right - 5 - corner.left, inner.bottom - 5 - corner.top),
              GetSysColor(COLOR_WINDOW))
        << "pictures of the form show it";
    Screen().Key(VK_ESCAPE);
    EXPECT_FALSE(IsWindowVisible(Window(kInner)));
    EXPECT_EQ(Next(), (S_Event{100, kInner, COM_UpdateElement, {}, {"ab"}}));
    EXPECT_EQ(Next().code, COM_CloseTrigger);
}

TEST_F(ValueInput, TheLastRowOfASubFormIsAboveItsScrollBar)
{
    Form form(100, "Order");
    form.Add(SubFormCombo(kField, 100, -1).At(10, 10, 120, 22).Framed())
        .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
        .Add(sample::Panel(kSubForm, sample::Panel::Bars::Own).In(kField).At(0, 0, 100, 60))
        .Add(MaskEdit(kInner).In(kSubForm).At(10, 10, 200, 20))
        .Add(MaskEdit(kInner + 1).In(kSubForm).At(10, 40, 60, 20));
    Show(form);
    Screen().Wait(300).Click(RightEnd()).Wait(200);
    RECT seen, last;
    GetClientRect(Window(kSubForm), &seen);
    GetWindowRect(Window(kInner + 1), &last);
    MapWindowPoints(0, Window(kSubForm), &last);
    EXPECT_GE(seen.bottom, last.bottom);
}

// Some servers create the content of the panel only when the user opens it.
TEST_F(ValueInput, ASubFormMayArriveWhileItOpens)
{
    Form form(100, "Order");
    form.Add(SubFormCombo(kField, 200, 100).At(10, 10, 120, 22).Framed().Reports(SubFormCombo::kOpening))
        .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
        .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100));
    Show(form);
    Screen().Wait(300).Click(RightEnd());
    EXPECT_EQ(Next().code, COM_OpenTrigger);
    const C_Buffer update = Update(100).Add(MaskEdit(kInner).In(kSubForm).At(10, 10, 100, 20)).Write();
    C_Buffer reader = update;
    UpdateDialog(mRun->Controller(), reader);
    mRun->Controller().WaitWithMessagePump(true, false);
    Screen().Wait(200).Type(u"ab");
    EXPECT_EQ(WindowText(Window(kInner)), u"ab");
}

TEST_F(ValueInput, ASubFormDropsDownInAnother)
{
    enum : int32_t { kOuterView = 220, kOuterForm, kFirst };
    Form form(100, "Order");
    form.Add(SubFormCombo(kField, 200, 150).At(10, 10, 120, 22).Framed())
        .Add(sample::Panel(kOuterView).In(kField).At(0, 0, 100, 20))
        .Add(sample::Panel(kOuterForm).In(kField).At(0, 0, 200, 150))
        .Add(MaskEdit(kFirst).In(kOuterForm).At(10, 10, 100, 20))
        .Add(SubFormCombo(kFirst + 1, 200, 60).In(kOuterForm).At(10, 40, 100, 22).Framed())
        .Add(sample::Panel(kClosedView).In(kFirst + 1).At(0, 0, 80, 20))
        .Add(sample::Panel(kSubForm).In(kFirst + 1).At(0, 0, 200, 60))
        .Add(MaskEdit(kInner).In(kSubForm).At(10, 10, 100, 20));
    Show(form);
    const auto press = [this](int32_t id) {
        RECT rect;
        GetWindowRect(Window(id), &rect);
        Screen().Wait(300).Click(POINT{rect.right - 8, (rect.top + rect.bottom) / 2}).Wait(200);
    };
    press(kField);
    press(kFirst + 1);
    EXPECT_TRUE(IsWindowVisible(Window(kFirst))) << "the outer one stays";
    EXPECT_EQ(GetFocus(), Window(kInner));
    Screen().Key(VK_ESCAPE);
    EXPECT_FALSE(IsWindowVisible(Window(kInner)));
    EXPECT_TRUE(IsWindowVisible(Window(kFirst)));
    Screen().Key(VK_ESCAPE);
    EXPECT_FALSE(IsWindowVisible(Window(kFirst)));
    press(kField);
    press(kFirst + 1);
    Screen().Click(Window(kNext));
    EXPECT_FALSE(IsWindowVisible(Window(kFirst))) << "who leaves the inner one for good leaves both";
}

// The first Escape ends the input in the inner element, and the next one closes the panel.
TEST_F(ValueInput, EscapeClosesTheInnerListBeforeTheSubForm)
{
    for (const auto& [inner, begin] : {std::pair{Element(TextCombo(kInner, {"Apple", "Pear"})), VK_F4},
                                       {Element(sample::Table(kInner, 3)), VK_F2}}) {
        mRun.reset();
        Form form(100, "Order");
        form.Add(SubFormCombo(kField, 200, 100).At(10, 10, 120, 22).Framed())
            .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
            .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100))
            .Add(Element(inner).In(kSubForm).At(10, 10, 150, 80));
        if (begin == VK_F2)
            form.Add(EditColumn(kInner + 1, "Name", 90, {"Tea", "Coffee", "Milk"}).In(kInner));
        Show(form);
        Screen().Wait(300).Click(RightEnd()).Wait(200);
        if (begin == VK_F2)
            Screen().Click(Window(kInner)); // the click selects a cell
        Screen().Key(begin).Key(VK_ESCAPE);
        EXPECT_TRUE(IsWindowVisible(Window(kInner))) << inner.GetType();
        Screen().Key(VK_ESCAPE);
        EXPECT_FALSE(IsWindowVisible(Window(kInner)));
        Screen().Wait(300).Key(VK_F4);
        EXPECT_TRUE(IsWindowVisible(Window(kInner))) << "the field has the keyboard again";
    }
}

// The field can show a text in place of a number. Typing a number replaces it.
TEST_F(ValueInput, ATypedNumberReplacesAText)
{
    Show(NumberCombo(kField, {1, 2}, 1, kNumber).At(10, 10, 120, 21).Framed());
    const HWND edit = GetDlgItem(Window(), 102);
    Change(0x40000, [](C_Buffer& buffer) { WriteText(buffer, "Total"); });
    EXPECT_EQ(WindowText(edit), u"Total");
    Screen().Click(Window()).Type(u"7").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"7"}));
    Change(0x40050000, [](C_Buffer& buffer) {
        buffer.WriteDouble(std::nan(""));
        WriteText(buffer, "");
        WriteText(buffer, "none");
    });
    EXPECT_EQ(WindowText(edit), u"none");
    Screen().Click(Window()).Type(u"8").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"8"}));
}

TEST_F(ValueInput, ATypedAmountReplacesAText)
{
    Show(NumberCombo::OfAmounts(kField, {1, 2}, 1, kEuro).At(10, 10, 120, 21).Framed());
    const auto change = [this](const char* texts) {
        Change(0x40000, [texts](C_Buffer& buffer) { WriteText(buffer, texts); });
    };
    const HWND edit = GetDlgItem(Window(), 102);
    change("Total\nOne\nTwo");
    EXPECT_EQ(WindowText(edit), u"Total");
    change("");
    EXPECT_EQ(WindowText(edit), u"1,00 EUR");
    change("Total");
    Screen().Click(Window()).Key(VK_TAB);
    EXPECT_EQ(Next().code, -1);
    Screen().Click(Window()).Type(u"7").Key(VK_TAB);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"7"}));
}

// The calendar of the field also has the names of that language.
TEST_F(ValueInput, DatesInFiveLanguages)
{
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
    const auto send = [this](const Commands& commands) {
        mServer->Send(commands);
        mRun->Controller().SendHeartbeat(true);
        Screen().Run();
    };
    for (const auto& [country, weekday, month] : cases) {
        C_LaenderCache_Eintrag entry(country);
        entry.longWeekdays[3] = weekday;
        entry.longMonths[11] = month;
        C_Buffer countries;
        countries.WriteInt32(1);
        entry.WriteNested(countries);
        send(Commands().Ask(COM_OOB_UpdateLaenderCache, 1, countries));
        send(Commands().Language(country));
        EXPECT_EQ(Shown(), std::u16string(weekday) + u", 24. " + month + u" 2025");
        Screen().Wait(300).Click(RightEnd());
        RECT calendar;
        GetWindowRect(GetCapture(), &calendar);
        Answers().CloseMenu();
        Screen().Click(POINT{(calendar.left + calendar.right) / 2 - 15, calendar.top + 6});
        ASSERT_FALSE(Answers().Menus().empty());
        EXPECT_EQ(Answers().Menus().back().items.back(), month);
        Screen().Key(VK_ESCAPE);
    }
    Change(0x20000, [](C_Buffer& buffer) { buffer.WriteInt32(kDayAndName); });
    EXPECT_EQ(Shown(), u"24mercoled\u00EC");
}

// The window manager can move a window although a list is open.
TEST_F(ValueInput, ListsStayWithTheirField)
{
    const auto getTop = [](HWND window) {
        RECT place;
        GetWindowRect(window, &place);
        return place.top;
    };
    for (const Element& field :
         {Element(TextCombo(kField, {"Apple"})), Element(DateEdit(kField, C_DateTime(C_Date()), kDate))}) {
        mRun.reset();
        Show(Element(field).At(10, 10, 120, 21));
        Screen().Wait(300).Click(RightEnd());
        const LONG below = getTop(GetCapture()) - getTop(Window());
        SetWindowPos(mRun->Host(), 0, 100, 50, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        Screen().Wait(300);
        EXPECT_EQ(getTop(GetCapture()) - getTop(Window()), below);
    }
}

TEST_F(ValueInput, ListsOpenOnTheMonitorOfTheirField)
{
    constexpr RECT kLeft{0, 0, 800, 600}, kRight{800, 0, 1400, 500};
    SetMonitors({{kLeft, kLeft}, {kRight, kRight}});
    Show(TextCombo(kField, {"Apple", "A pear that is much longer than its field", "Plum"}).At(10, 10, 60, 21).Framed());
    const struct
    {
        POINT form;
        RECT monitor;
        bool above;
    } cases[] = {
        {{100, 100}, kLeft, false}, {{800, 100}, kRight, false}, {{800, 460}, kRight, true}, {{0, 460}, kLeft, false}};
    for (const auto& [form, monitor, above] : cases) {
        SetWindowPos(mRun->Host(), 0, form.x, form.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        Screen().Wait(300).Click(RightEnd());
        RECT list, field, common;
        GetWindowRect(GetCapture(), &list);
        GetWindowRect(Window(), &field);
        IntersectRect(&common, &list, &monitor);
        EXPECT_TRUE(common == list) << "wholly on its monitor";
        EXPECT_EQ(list.bottom <= field.top + 1, above);
        Screen().Key(VK_ESCAPE);
    }
}

} // namespace value_input_test
