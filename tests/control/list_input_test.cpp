// Entries that the user chooses in a list, which stands in the form or drops down from a field.

#include "tests/control/value_input.h"

#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/group_box.h"
#include "sample/elements/list_box.h"

#include "forms/element_commands.h"
#include "inputs/combo_button.h"
#include "platform/controls/list_box.h"
#include "platform/system/system_values.h"
#include "platform/window/thread_queue.h"

namespace value_input_test {

// Entries count from 0, so 123 is entry 2. An entry is reported by its number, but a typed value
// that isn't in the list by its text, where the decimal comma of the user becomes a point. Leaving
// the field afterwards tells only where the user went, without the value again.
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
    // The "l" joins the "p" before it. "p" alone found "Pear", and "pl" finds "Plum".
    Screen().Type(u"l").Key(VK_RETURN);
    EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 2}));
    EXPECT_EQ(Shown(), u"Plum");
    EXPECT_FALSE(GetCapture());

    Screen().Wait(300).Click(RightEnd());
    // An open list holds the mouse capture, so these tests ask for the capture to learn whether
    // the list is open.
    EXPECT_TRUE(GetCapture());
    RECT field;
    GetWindowRect(Window(), &field);
    // A line of the open list is 16 high. A point 8 below the field therefore lies on entry 0, and
    // one 24 below on entry 1.
    Screen().Click(POINT{field.left + 20, field.bottom + 8});
    EXPECT_EQ(Next().GetNumber(1), 0);
    EXPECT_EQ(Shown(), u"Apple");
    Screen().Wait(300).Click(RightEnd()).Click(POINT{300, 150});
    EXPECT_FALSE(GetCapture()) << "a click elsewhere closes the list";
    Screen().Wait(300).Key(VK_F4);
    EXPECT_TRUE(GetCapture());
}

// The user has chosen by a letter and goes on with the mouse, or has only looked at the entries.
TEST_F(ValueInput, AClickBesideAnOpenListCounts)
{
    // A field with entries and one for a date open different windows, and both must obey the same
    // rules for the mouse.
    const Element list = TextCombo(kField, {"Apple", "Pear"}, "Apple").With(TextCombo::kListOnly);
    for (const Element& field : {list, Element(DateEdit(kField, C_DateTime(C_Date::FromYmd(2024, 2, 28)), kDate))}) {
        mRun.reset();
        Show(Form(100, "Order")
                 .Add(GroupBox(kAround, "Person").At(200, 10, 100, 100))
                 .Add(Element(field).At(10, 10, 120, 21)));
        for (const std::u16string_view typed : {u"27", u"28"}) {
            SetFocus(Window());
            // Taken after SetFocus, as the field may pass the focus on to a window inside it.
            const HWND focus = GetFocus();
            Screen().Key(VK_F4).Click(Window(kAround));
            EXPECT_EQ(GetFocus(), focus) << "there is nothing to work with";
            // Both clicks have to reach the other field although the first one also closes the
            // list. In the second round that field holds "27", and only a real double click
            // selects it, so that "28" replaces it.
            Screen().Key(VK_F4).DoubleClick(Window(kNext)).Type(typed);
            EXPECT_EQ(WindowText(Window(kNext)), typed) << field.GetType();
        }
        Screen().Wait(300).Click(RightEnd());
        EXPECT_TRUE(GetCapture());
        // The press closes the list, and neither the press nor the release may open it again.
        Screen().Wait(300).Press().Wait(300).Release();
        EXPECT_FALSE(GetCapture()) << "the same button closes it";
    }
}

TEST_F(ValueInput, AnOpenListScrollsWithTheWheel)
{
    std::vector<std::string> entries;
    // The braces make a text of this one letter, so there are 26 entries, more than the list shows
    // at once.
    for (char letter = 'A'; letter <= 'Z'; ++letter)
        entries.push_back({letter});
    Show(TextCombo(kField, entries, "A").At(10, 10, 120, 21));
    // The field ends at 31, so 39 is the middle of the first visible line. Without the wheel that
    // would be entry 0.
    Screen().Wait(300).Click(RightEnd()).Wait(300).Wheel(-1).Click(POINT{30, 39});
    EXPECT_GT(Next().GetEntry(), 0);
}

TEST_F(ValueInput, UndoLeadsBackToTheDateThatWasChosen)
{
    const C_Date first = C_Date::FromYmd(2024, 3, 24), second = C_Date::FromYmd(2024, 4, 1);
    Show(NumberCombo::OfDates(kField, {first, second}, first, kDate).At(10, 10, 120, 21).Framed());
    RECT field;
    GetWindowRect(Window(), &field);
    // The point 24 below the field is the second line, the first of April.
    Screen().Click(RightEnd()).Click(POINT{field.left + 20, field.bottom + 24});
    EXPECT_EQ(Shown(), u"01.04.2024");
    // Undo must take back only the typed 5. The choice from the list counts as the new starting
    // point, so the date of March doesn't return.
    Screen().Type(u"5").Key('Z', {VK_CONTROL});
    EXPECT_EQ(Shown(), u"01.04.2024");
}

TEST_F(ValueInput, TypingSelectsTheMatchingEntry)
{
    Show(TextCombo(kField, {"Apple", "Pear", "Plum"}, "Apple").At(10, 10, 120, 21).Framed());
    SetFocus(Window());
    // "pl" passes over "Pear" and fits "Plum" alone. Return then reports the entry and not the
    // typed letters.
    Screen().Type(u"pl").Key(VK_DOWN).Key(VK_RETURN);
    EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 2}));
    EXPECT_EQ(Shown(), u"Plum");
}

TEST_F(ValueInput, AnOpenListShowsNewEntries)
{
    Show(TextCombo(kField, {"Apple"}).At(10, 10, 120, 21).Framed());
    SetFocus(Window());
    Screen().Key(VK_F4).Type(u"pl");
    // The list is open while its entries are replaced. The click on the second line hits something
    // only if the open list has taken them over, since it had one line before.
    Change(0x10000000, [](C_Buffer& buffer) { sample::WriteTexts(buffer, {"Pleat", "Plum"}); });
    RECT field;
    GetWindowRect(Window(), &field);
    Screen().Click(POINT{field.left + 20, field.bottom + 24});
    EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 1}));
}

// What is highlighted is followed by its text, not by its number, while the list is open and the
// server replaces its entries.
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
    // "Pear" moves from entry 1 to entry 2. Keeping the number would choose "Cherry".
    entries({"Apple", "Cherry", "Pear"});
    Screen().Key(VK_RETURN);
    EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 2}));
}

// The server translates the list, sends other amounts, or sends the entries after its choice.
TEST_F(ValueInput, TheChosenEntryChangesWithTheList)
{
    constexpr uint32_t kChosen = 0x20000000;
    const C_Date first = C_Date::FromYmd(2024, 2, 28), second = C_Date::FromYmd(2024, 3, 1);
    // The shown texts belong to entry 1 of the lists before and after. In the last case the two
    // dates are equal at first, so only the number of the entry can tell which one was chosen.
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
        // The choice arrives while the list is still empty. It has to be kept until the entries
        // follow.
        Change(kChosen, [](C_Buffer& buffer) { sample::WriteNumbers(buffer, {1}); });
        Apply(Update(100).Set(kField, before));
        EXPECT_EQ(Shown(), shown) << field.GetType();
        Apply(Update(100).Set(kField, after));
        EXPECT_EQ(Shown(), shownAfterwards) << field.GetType();
        SetFocus(Window());
        // With his own input the user lets go of the chosen entry. From here on a new list must
        // not touch the field, even though entry 1 exists in it.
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
    // The server sends back what it was told while the user is still typing. If the blank were cut
    // off or the cursor moved, the next letters would give "redapple" or land in the wrong place.
    Change(0x20000, [](C_Buffer& buffer) { WriteText(buffer, "red "); });
    Screen().Type(u"apple").Wait(400);
    EXPECT_EQ(Next(), Event(COM_UpdateElement, {}, {"red apple"}));
}

TEST_F(ValueInput, TheMouseIsAnArrowWhereNothingCanBeTyped)
{
    const TextCombo combo = TextCombo(kField, {"Apple"}, "Apple").At(10, 10, 120, 21);
    // The first look leaves the field open for input, the second makes it read-only. The cursor
    // also serves below to tell the two cases apart.
    for (const auto& [look, cursor] : {std::pair{Element::kVisible, IDC_IBEAM}, {Element::kReadOnly, IDC_ARROW}}) {
        mRun.reset();
        Show(TextCombo(combo).With(look));
        // The way over the corner makes the mouse enter the field anew, so the cursor is chosen
        // again.
        Screen().Move(POINT{0, 0}).Move(Window());
        EXPECT_EQ(GetCursor(), LoadCursor(0, cursor));
        EXPECT_EQ(IsWindowEnabled(GetDlgItem(Window(), C_Fe__ComboboxButton::kId)), cursor == IDC_IBEAM);
    }
}

TEST_F(ValueInput, TheServerAlignsTheTextOfAField)
{
    // The last number names no place and has to leave the text where it is.
    constexpr int32_t kAlign = 16, kLeft = 0, kCentre = 1, kRight = 2, kNowhere = 3;
    const sample::Element fields[] = {TextCombo(kField, {"Apple"}, "Apple"), MaskEdit(kField, "Apple")};
    for (const sample::Element& field : fields) {
        Show(sample::Element(field).At(10, 10, 120, 21));
        std::vector<uint32_t> former = Screen().Pixels(Window());
        // The field starts on the left, so kLeft comes only after kRight. As the first step it
        // would change no pixel and prove nothing.
        for (const int32_t place : {kCentre, kRight, kLeft, kNowhere}) {
            C_Buffer values;
            values.WriteInt32(place);
            C_Buffer order = values;
            Dispatch(mRun->Find(kField), kAlign, order);
            const std::vector<uint32_t> now = Screen().Run().Pixels(Window());
            // The exchange hands out the picture before this step and stores the new one for the
            // next, so each step is compared with the one just before it.
            EXPECT_EQ(std::exchange(former, now) != now, place != kNowhere) << place << " in " << field.GetType();
        }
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
        // The button is a window inside the field, so the children must be drawn again too.
        RedrawWindow(Window(), nullptr, 0, RDW_INVALIDATE | RDW_ALLCHILDREN);
        // The pictures have to be equal for the date field and different for the list, which gives
        // up its arrow for the server's picture.
        EXPECT_EQ(Screen().Run().Pixels(Window()) == arrow, field.GetType() == COM_CreateDatum);
    }
}

TEST_F(ValueInput, TheServerCanClearAValue)
{
    constexpr uint32_t kText = 0x20000, kChosen = 0x20000000;
    // The text is sent alone, and then together with a choice. A text that comes with a chosen
    // entry wins over the text of that entry; for a number beside an entry it is the other way
    // round.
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
        // Pasting and typing replace the chosen entry by the user's own input.
        Screen().Key(VK_INSERT, {VK_SHIFT}).Type(u"3");
        // End goes to the last entry, and further steps down stay there, so this reaches entry 1
        // once more. The event must come although the same number was the last one reported.
        Screen().Wait(300).Key(VK_F4).Key(VK_END).Key(VK_DOWN).Key(VK_DOWN).Key(VK_RETURN);
        EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 1})) << field.GetType();
    }
}

TEST_F(ValueInput, ListsGoOnFromTheServersValue)
{
    const C_Date day = C_Date::FromYmd(2024, 2, 28);
    const std::pair<Element, S_Change> cases[] = {
        {TextCombo(kField, {"Apple", "Pear", "Plum"}, "Apple"), TextCombo::Value("Apple")},
        {NumberCombo(kField, {1, 12, 123}, 1, kNumber), NumberCombo::Value(1)},
        {NumberCombo::OfDates(kField, {day, day.PlusDays(1), day.PlusDays(2)}, day, kDate), NumberCombo::Value(day)},
    };
    for (const auto& [field, first] : cases) {
        mRun.reset();
        Show(Element(field).At(10, 10, 120, 21));
        SetFocus(Window());
        Screen().Key(VK_F4).Key(VK_DOWN).Key(VK_DOWN).Key(VK_RETURN);
        EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 2}));
        // The server goes back to entry 0 after the user has chosen entry 2. The next step down
        // must start from the server's entry and reach 1; counted from the user's old choice it
        // would stay at the end.
        Apply(Update(100).Set(kField, first));
        Screen().Key(VK_F4).Key(VK_DOWN).Key(VK_RETURN);
        EXPECT_EQ(Next(), Event(COM_SelectTrigger, {0, 1})) << field.GetType();
    }
}

TEST_F(ValueInput, AnEntryThatTheServerChoosesIsMoreThanTheValueBesideIt)
{
    constexpr uint32_t kValue = 0x10000, kChosen = 0x20000000;
    const C_Date day = C_Date::FromYmd(2024, 2, 28);
    for (const auto& [field, shown] :
         {std::pair(NumberCombo(kField, {1, 2}, 1, kNumber), u"2.0"),
          std::pair(NumberCombo::OfDates(kField, {day, day.PlusDays(1)}, day, kDate), u"29.02.2024")}) {
        mRun.reset();
        Show(Element(field).At(10, 10, 120, 21));
        // The update carries a value, 7, that is in neither list, and the choice of entry 1. The
        // field has to show that entry, such as 2.0 for the numbers 1 and 2.
        Change(kValue | kChosen, [](C_Buffer& buffer) {
            buffer.WriteDouble(7);
            sample::WriteNumbers(buffer, {1});
        });
        EXPECT_EQ(Shown(), shown);
    }
}

// The server may send the texts again before it has heard of the choice.
TEST_F(ValueInput, ATextInPlaceOfANumberStaysChosen)
{
    Show(NumberCombo(kField, {1, 2}, 1, kNumber).At(10, 10, 120, 21));
    const auto sendTexts = [this] { Change(0x40000, [](C_Buffer& buffer) { WriteText(buffer, "Total\nOne\nTwo"); }); };
    sendTexts();
    const HWND edit = GetDlgItem(Window(), 102);
    ExecuteShortcutAction(mRun->Find(kField), {.action = ShortcutAction::ChooseEntry, .text = u"Two"});
    // These texts know nothing of the choice of "Two". Applying them must not put the text of the
    // old value 1 back.
    sendTexts();
    EXPECT_EQ(WindowText(edit), u"Two");
    // A number given as text is looked up as a value, so "1" leads to the text that stands for it.
    ExecuteShortcutAction(mRun->Find(kField), {.action = ShortcutAction::SetValue, .text = u"1"});
    EXPECT_EQ(WindowText(edit), u"One") << "repeated by a test tool";
}

// The list is open with "Pear" highlighted when the key empties the field. Return must then report
// a text and not the entry that was highlighted a moment ago.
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
    // The one different entry is a target for the letter "p" far down, so typing has somewhere to
    // scroll to.
    entries[30] = "Pear";
    Show(ListBox(kField, entries, {1}).At(10, 10, 120, 80).ReadOnly());
    // The middle of the window lies below entry 1, so this double click meets an entry that isn't
    // chosen and must neither select nor report it.
    Screen().DoubleClick(Window());
    EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), 1);
    CRect chosen;
    SendMessage(Window(), LB_GETITEMRECT, 1, reinterpret_cast<LPARAM>(static_cast<RECT*>(&chosen)));
    // The pause keeps this double click apart from the one before.
    Screen().Wait(1000).DoubleClick(OnScreen(Window(), chosen.CenterPoint()));
    int told = 0;
    // Reads until no event comes for 300 ms, which it gets as the code -1.
    for (S_Event event; (event = mServer->NextEvent(300)).code != -1;)
        told += event.code == COM_LB_DblClick;
    EXPECT_EQ(told, 1) << "only that on the chosen entry";
    SetFocus(Window());
    // The keys move what is visible, while entry 1 stays the chosen one.
    Screen().Key(VK_DOWN).Key(VK_NEXT).Type(u"p");
    EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), 1);
    const LRESULT top = SendMessage(Window(), LB_GETTOPINDEX, 0, 0);
    EXPECT_GT(top, 2);
    const POINT middle = OnScreen(Window(), {20, 40});
    Screen().Move(middle).Press().Move(POINT{middle.x + 2, middle.y}).Release();
    // A press that moves by 2 pixels is still a click. It must not scroll the list as a drag
    // would.
    EXPECT_EQ(SendMessage(Window(), LB_GETTOPINDEX, 0, 0), top) << "the mouse moved a little in the click";
}

TEST_F(ValueInput, NothingIsChosenBesideTheEntriesOfAList)
{
    Show(ListBox(kField, {"Apple"}, {1}).At(10, 10, 120, 80)); // "Pear" will come
    SetFocus(Window());
    Screen().Wait(1000);
    // Clears away what came from opening the form, so that silence after the clicks means
    // something.
    while (mServer->NextEvent(300).code != -1) {
    }
    const POINT below = OnScreen(Window(), {20, 60});
    // There is one entry, and the point lies below it. Neither a double click nor a slightly moved
    // click may choose the nearest entry.
    Screen().DoubleClick(below).Wait(1000).Press().Move(POINT{below.x + 2, below.y}).Release().Wait(1000);
    EXPECT_EQ(mServer->NextEvent(300).code, -1);
    Apply(Update(100).Set(kField, ListBox::Entries({"Apple", "Pear"})));
    // Entry 1 was chosen by the server before it existed. The clicks on empty space must not have
    // replaced that choice.
    EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), 1);
}

TEST_F(ValueInput, EntriesOfAListBoxAreSelected)
{
    Show(ListBox(kField, {"Apple", "Pear", "Plum"}, {1}).At(10, 10, 120, 80).Framed());
    Screen().Click(Window()); // a click anywhere in the list; the selection changes at most to the last entry
    SetFocus(Window());
    Screen().Type(u"a");
    S_Event last, event;
    // How many changes come depends on where the first click fell, so only the last of them is
    // compared. The loop ends at the first event of another kind or at silence.
    while ((event = Next()).code == COM_LB_SelectionChanged)
        last = event;
    EXPECT_EQ(last.GetEntry(), 0);
}

TEST_F(ValueInput, ARightClickSelectsTheEntryUnlessItIsSelected)
{
    Show(ListBox(kField, {"Apple", "Pear", "Plum"}, {0, 1}).At(10, 10, 120, 80).With(ListBox::kSeveral));
    const struct
    {
        LONG line;
        std::vector<int64_t> selected;
    } steps[] = {{1, {0, 1}}, {2, {2}}, {3, {}}};
    for (const auto& step : steps) {
        Screen().Wait(1000).Click(OnScreen(Window(), {20, step.line * LineHeight() + 5}), VK_RBUTTON);
        std::vector<int64_t> selected;
        // Greater than 0 matters here, as an error is negative and would otherwise count as
        // selected.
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
    // Hands both halves of the click to the input without letting the screen run, so that the
    // change of the list can overtake them.
    const auto clickInWait = [](const POINT& point) {
        for (const bool isDown : {true, false})
            platform::DisplayInput().OnMouseButton(platform::MouseButton::Left, isDown, point);
    };
    const struct
    {
        Names names;
        int32_t chosen; // where "Bert" is, or "Anna" if he is gone
    } cases[] = {{{"Zora", "Anna", "Bert", "Carla"}, 2}, {{"Anna", "Carla"}, 0}, {{"Tea", "Milk"}, -1}};
    for (const auto& [names, chosen] : cases) {
        Show(ListBox(kField, {"Anna", "Bert", "Carla"}, {0}).At(10, 10, 120, 80));
        // One and a half lines down is the middle of the second line, where "Bert" stands.
        const POINT bert = OnScreen(Window(), {20, LineHeight() * 3 / 2});
        Screen().Wait(1000);
        clickInWait(bert);
        Apply(Update(100).Set(kField, {ListBox::Entries(names)}));
        EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), chosen);
        Apply(Update(100).Set(kField, {ListBox::Entries({"Anna", "Bert", "Carla"})}));
        // Now the press is handled before the change and the release after it. The small movement
        // in between must not turn to the entry that has come under the mouse.
        Screen().Wait(1000).Move(bert).Press();
        Apply(Update(100).Set(kField, {ListBox::Entries(names)}));
        Screen().Move(POINT{bert.x + 1, bert.y}).Release();
        EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), chosen) << "the button was down";
        mRun.reset();

        constexpr RECT kScreen{0, 0, 400, 300};
        // The screen is 300 high. A field at 250 ends at 271, and three lines of 16 would reach
        // 319, so its list has to open upwards.
        platform::SetMonitors({{kScreen, kScreen}});
        for (const bool isAbove : {false, true}) { // the list, as it has no room below
            Show(TextCombo(kField, {"Anna", "Bert", "Carla"}, "Anna").At(10, isAbove ? 250 : 10, 120, 21).Framed());
            Screen().Click(RightEnd()).Wait(1000);
            RECT field;
            GetWindowRect(Window(), &field);
            // "Bert" is the middle one of three lines, so he lies 24 from the field on either
            // side.
            clickInWait({field.left + 20, isAbove ? field.top - 24 : field.bottom + 24});
            Apply(Update(100).Set(kField, {TextCombo::Entries(names)}));
            Screen().Run();
            // If "Bert" is gone the click chooses nothing, and the field keeps "Anna" even when
            // the new list lacks her.
            EXPECT_EQ(Shown(), chosen == 2 ? u"Bert" : u"Anna") << isAbove;
            mRun.reset();
        }
    }

    // The wheel scrolls the list before the click, and the user sees it only afterwards.
    Names many;
    for (char letter = 'A'; letter <= 'Z'; ++letter)
        many.push_back({letter});
    for (const bool dropsDown : {false, true}) {
        if (dropsDown)
            Show(TextCombo(kField, many, "A").At(10, 10, 120, 21));
        else
            Show(ListBox(kField, many).At(10, 10, 120, 100));
        if (dropsDown)
            Screen().Click(RightEnd());
        Screen().Wait(1000);
        const POINT fifth = dropsDown ? POINT{30, 103} : OnScreen(Window(), {20, 60});
        // The wheel comes first but isn't shown yet when the click falls. The entry must be the
        // fifth that was visible then, number 4, and not the one scrolled into its place.
        platform::DisplayInput().OnMouseWheel(-WHEEL_DELTA, fifth);
        clickInWait(fifth);
        Screen().Run();
        EXPECT_EQ(Next().GetEntry(), 4) << dropsDown;
        mRun.reset();
    }

    // The end of a list that becomes shorter moves down.
    Show(ListBox(kField, many).At(10, 10, 120, 100));
    // This asks for more than the list has, so the top that was really reached is read back below.
    SendMessage(Window(), LB_SETTOPINDEX, many.size(), 0);
    Screen().Wait(1000);
    const auto top = static_cast<int32_t>(SendMessage(Window(), LB_GETTOPINDEX, 0, 0));
    clickInWait(OnScreen(Window(), {20, 5}));
    // One entry fewer lets the list scroll one line less, so the entries on show move down by a
    // line. The click was on the first visible one and has to stay with it.
    many.pop_back();
    Apply(Update(100).Set(kField, {ListBox::Entries(many)}));
    EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), top);
}

TEST_F(ValueInput, TheUsersEntryStaysChosenAlsoAfterAChoiceOfTheServer)
{
    Show(ListBox(kField, {"Anna", "Bert", "Carla"}, {0}).At(10, 10, 120, 80));
    Apply(Update(100).Set(kField, ListBox::Selected({2})));
    Screen().Wait(1000).Click(OnScreen(Window(), {20, LineHeight() * 3 / 2}));
    Screen().Wait(1000);
    // "Bert" goes from 1 to 2. The click must have replaced the server's choice of "Carla", or she
    // would be followed to 3.
    Apply(Update(100).Set(kField, ListBox::Entries({"New", "Anna", "Bert", "Carla"})));
    EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), 2) << "Bert";

    // "Anna" is pressed, and comes to the place where "Bert" was chosen before.
    Screen().Wait(1000).Move(OnScreen(Window(), {20, LineHeight() * 3 / 2})).Press();
    // Takes away the earlier events, so the next one heard belongs to the release.
    while (Next().code != -1) {
    }
    // "Anna" goes to 2, the number that "Bert" had, and the server chooses 3, where he is now. The
    // release must still report "Anna", as number 2 is a new choice in spite of the equal number.
    Apply(Update(100)
              .Set(kField, ListBox::Entries({"Newer", "New", "Anna", "Bert", "Carla"}))
              .Set(kField, ListBox::Selected({3})));
    Screen().Release();
    EXPECT_EQ(Next().GetSelected(), std::vector{2});
    EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), 2);
}

// With or without the mouse button on "Bert", who is gone then.
TEST_F(ValueInput, TheChosenEntryStaysChosenWhenOthersGo)
{
    for (const bool isPressed : {false, true}) {
        // "Carla" is chosen as entry 2 and becomes entry 1 when "Bert" goes. The server has to
        // hear the new number, with the button pressed on "Bert" or not.
        Show(ListBox(kField, {"Anna", "Bert", "Carla"}, {2}).At(10, 10, 120, 80));
        if (isPressed)
            Screen().Move(OnScreen(Window(), {20, LineHeight() * 3 / 2})).Press();
        Apply(Update(100).Set(kField, ListBox::Entries({"Anna", "Carla"})));
        Screen().Release();
        EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), 1) << isPressed;
        EXPECT_EQ(Next().GetSelected(), std::vector{1}) << isPressed;
        mRun.reset();
    }
}

TEST_F(ValueInput, LettersBelongTogetherUntilThereIsAPause)
{
    Show(TextCombo(kField, {"Apple", "Beer", "Berta"}, "Apple").At(10, 10, 120, 21).With(TextCombo::kListOnly));
    mRun->Find(kField).SetFocus(false);
    // Pauses of 2000 ms keep the letters together, so they add up to "bert". After 3000 ms a new
    // word begins, and "a" finds "Apple"; joined to the others it would have stayed at "Berta".
    Screen().Type(u"b").Wait(2000).Type(u"e").Wait(2000).Type(u"r").Wait(2000).Type(u"t");
    EXPECT_EQ(Shown(), u"Berta");
    Screen().Wait(3000).Type(u"a");
    EXPECT_EQ(Shown(), u"Apple");
}

TEST_F(ValueInput, EscapeClosesAListWithoutAChoice)
{
    Show(TextCombo(kField, {"Anna", "Bert", "Carla"}, "Anna").At(10, 10, 120, 21).Framed());
    // Down moves only the highlight to "Bert". Escape drops it, and the field keeps its value.
    Screen().Click(RightEnd()).Wait(1000).Key(VK_DOWN).Key(VK_ESCAPE);
    EXPECT_EQ(Shown(), u"Anna");
}

TEST_F(ValueInput, AListShowsWhatTheServerChoosesAmongNewEntries)
{
    const auto fill = ListBox::Entries({"New", "Anna"}), choose = ListBox::Selected({0});
    // The third way puts both into one change, with the choice ahead of the entries it refers to.
    const S_Change both{fill.groups | choose.groups, [&](C_Buffer& buffer) {
                            choose.fields(buffer);
                            fill.fields(buffer);
                        }};
    // Whatever the order, the choice means entry 0 of the new list, "New", and never "Anna", who
    // was entry 0 of the old one.
    for (const std::vector<S_Change>& changes : {std::vector{fill, choose}, {choose, fill}, {both}}) {
        for (const bool isPressed : {false, true}) { // the mouse button is down on "Bert", who is gone then
            Show(ListBox(kField, {"Anna", "Bert", "Carla"}, {isPressed ? 0 : 1}).At(10, 10, 120, 80));
            if (isPressed)
                Screen().Move(OnScreen(Window(), {20, LineHeight() * 3 / 2})).Press();
            Update update(100);
            for (const S_Change& change : changes)
                update.Set(kField, change);
            Apply(update);
            Screen().Move(OnScreen(Window(), {60, LineHeight()})).Move(OnScreen(Window(kNext), {20, 10})).Release();
            EXPECT_EQ(SendMessage(Window(), LB_GETCURSEL, 0, 0), 0);
            EXPECT_EQ(Next().code, -1) << "it knows that, and the user has dragged no other entry to the field";
            mRun.reset();
        }
    }
}

TEST_F(ValueInput, AChoiceOfSeveralArrivesWhateverTheServerDoesMeanwhile)
{
    Show(ListBox(kField, {"Anna", "Bert", "Carla"}, {0}).At(10, 10, 120, 80).With(ListBox::kSeveral));
    // Two and a half lines down is "Carla", entry 2. With "Anna" gone she is entry 1 at the
    // release.
    Screen().Move(OnScreen(Window(), {20, LineHeight() * 5 / 2})).Press();
    Apply(Update(100).Set(kField, ListBox::Entries({"Bert", "Carla"})));
    Screen().Release();
    EXPECT_EQ(Next().GetSelected(), std::vector{1}) << "Carla, although Anna is gone";

    // The button comes up in a wait. The server has chosen others then, and hears all that the user has chosen.
    Apply(Update(100).Set(kField, ListBox::Selected({0})));
    Screen().Wait(1000).Move(OnScreen(Window(), {20, LineHeight() * 3 / 2})).Press();
    // The release falls into the wait and is handled only after it. The report must hold the whole
    // selection, 0 and 1, and not just the entry under the mouse.
    mRun->Controller().BeginWait();
    Screen().Release();
    mRun->Controller().EndWait();
    Screen().Wait(1000);
    EXPECT_EQ(Next().GetSelected(), (std::vector{0, 1}));
}

TEST_F(ValueInput, AListIsAsLargeAsAllItsEntries)
{
    std::vector<std::string> many(300, "Tea");
    many.push_back("Strawberries");
    Form form(100, "Order");
    int32_t id = kField;
    // The lists lie on each other, as they are only measured. The long one has its widest entry at
    // the very end, behind 300 short ones.
    for (const auto& entries : {std::vector<std::string>{"Strawberries", "Tea"}, {"Strawberries", ""}, many})
        form.Add(ListBox(id++, entries).At(10, 10, 120, 80));
    Show(std::move(form));
    const auto measure = [this](int32_t list) {
        int32_t width = 0, height = 0;
        mRun->Find(list).MeasureContentSize({.horizontal = true, .vertical = true}, width, height);
        return std::pair(width, height);
    };
    EXPECT_EQ(measure(kField), measure(kField + 1)) << "an empty one has its line";
    // Equal widths show that the last of the 301 entries was measured too.
    EXPECT_EQ(measure(kField).first, measure(kField + 2).first);
    // The height is a limit and no sum of lines, as 2560 can't be divided evenly by 301.
    EXPECT_EQ(measure(kField + 2).second, 2560) << "more than any screen shows";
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
    // The heartbeat fetches the longer list. The count of 41 proves that it arrived, so the
    // unchanged top means the place was kept, although the chosen entry 1 is out of sight.
    mRun->Controller().SendHeartbeat(true);
    EXPECT_EQ(SendMessage(Window(), LB_GETCOUNT, 0, 0), 41);
    EXPECT_EQ(SendMessage(Window(), LB_GETTOPINDEX, 0, 0), 20);
}

} // namespace value_input_test
