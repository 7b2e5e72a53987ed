// Typing into fields with a mask and into number fields, key by key.
#include "gui/currency_edit.h"
#include "gui/masked_edit.h"
#include "gui/number_edit.h"

#include "base/values/country_entry.h"
#include "platform/controls/controls.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Puts a real edit line into a small parent window, plays keys to it and describes the result as
// one string. Play turns a short script into keys, clicks and selections and ends with State,
// which marks caret and selection in the text. The tests set a format, then a value, then play,
// and compare strings or values. The line stands at 10, 10 in a parent at the corner of the
// screen, so places on the screen are those in the line plus 10.
template <class Line> class Field : public Line
{
public:
    explicit Field(DWORD style = 0, int width = 300)
    {
        // The class EDIT has to be registered before a window of it can be created.
        RegisterControls();
        mParent.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 400, 100, 0, 0);
        Line::CreateEx(0, u"EDIT", u"", WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL | style, 10, 10, width, 20,
                       mParent.m_hWnd, 1);
        Line::SetFocus();
    }
    bool IsSelectAllOnFocus() const override { return mbSelectsAll; }

    // The text with its selection as "12[34|"; "|" is the caret.
    std::string State() const
    {
        // The end is marked before the start. The other way round, the inserted bracket would move
        // the end by one. The positions count UTF-16 units but are used in UTF-8 text, so this
        // fits plain ASCII texts only.
        const S_Selection selection = Line::GetSelection();
        std::string text = Utf8FromWide(Line::GetWindowText());
        text.insert(static_cast<size_t>(selection.end), "|");
        if (!selection.IsEmpty())
            text.insert(static_cast<size_t>(selection.start), "[");
        return text;
    }

    // Types characters. {Left} and the like are keys, {5} places the caret, and {2-4} selects.
    std::string Play(std::string_view keys)
    {
        static const std::map<std::string, int> names = {{"Left", VK_LEFT}, {"Right", VK_RIGHT}, {"Home", VK_HOME},
                                                         {"End", VK_END},   {"Back", VK_BACK},   {"Del", VK_DELETE},
                                                         {"Up", VK_UP},     {"Ins", VK_INSERT}};
        while (!keys.empty()) {
            // For a name in braces, end is the place of the closing brace, and for a plain
            // character it is 0. "{Left}" gives end = 5, a name of 4 letters and 6 characters to
            // remove; "a" gives 0, one letter and one to remove. Each opening brace needs its
            // closing one, and plain characters are taken byte by byte, so they have to be ASCII.
            const size_t end = keys.front() == '{' ? keys.find('}') : 0;
            const std::string name(keys.substr(end ? 1 : 0, end ? end - 1 : 1));
            keys.remove_prefix(end + 1);
            if (!end)
                Screen().Type(WideFromUtf8(name));
            else if (names.contains(name))
                Screen().Key(names.at(name));
            else if (name == "Twice")
                Screen().Wait(1000).DoubleClick(OnScreen(Line::m_hWnd, {5, 5}));
            else if (const size_t dash = name.find('-'); dash != name.npos)
                Line::SetSel(std::stoi(name), name.substr(dash + 1).empty() ? -1 : std::stoi(name.substr(dash + 1)));
            else
                Line::SetSel(std::stoi(name), std::stoi(name));
        }
        return State();
    }

    bool mbSelectsAll = true;

private:
    CWnd mParent;
};

TEST(MaskedEdit, WritesCapitals)
{
    TestStage stage;
    Field<C_Gui_MaskEditline> field(ES_UPPERCASE);
    field.SetFormat(u"XX##");
    EXPECT_EQ(field.Play("ab1"), "AB1|");
}

// Reading the value must not move the caret or end the input. The next digits go on behind the 1,
// and the mask adds the dash itself.
TEST(MaskedEdit, AValueReadInBetweenDoesNotStopTyping)
{
    TestStage stage;
    Field<C_Gui_MaskEditline> field;
    field.SetFormat(u"##-##");
    field.Play("1");
    field.BuildDisplayText(true);
    EXPECT_EQ(field.Play("23"), "12-3|");
}

TEST(MaskedEdit, GoesOnBehindAChosenText)
{
    TestStage stage;
    Field<C_Gui_MaskEditline> field;
    field.SetFormat(u"##-##");
    // The second digit completes the first group, so the caret passes over the dash at once. A
    // full mask has no room, and the key is ignored.
    for (const auto& [chosen, state] : {std::pair{u"1", "12-|"}, {u"12-", "12-2|"}, {u"12-34", "12-34|"}}) {
        field.SetValueText(chosen);
        field.MoveCaretToEnd();
        EXPECT_EQ(field.Play("2"), state);
    }
}

TEST(MaskedEdit, SelectsFromWhereTheSelectionBegan)
{
    TestStage stage;
    Field<C_Gui_MaskEditline> field;
    field.SetFormat(u"##-##");
    field.SetValueText(u"12-34");
    field.Play("{4}");
    // The selection began at 4, and that end has to stay while the other one moves to 3 and then
    // to 0. The second Home finds nothing left to do and must not turn the selection round.
    Screen().Key(VK_LEFT, {VK_SHIFT}).Key(VK_HOME, {VK_SHIFT}).Key(VK_HOME, {VK_SHIFT});
    EXPECT_EQ(field.GetSelection().end, 4);
    EXPECT_EQ(field.GetSelection().start, 0);
}

TEST(MaskedEdit, AClickIntoAnEmptyFieldLeadsToItsBeginning)
{
    TestStage stage;
    Field<C_Gui_MaskEditline> field;
    field.SetFormat(u"##-##");
    Screen().Click(POINT{100, 20}).Wait(1000).Click(POINT{100, 20}); // the first click selects all
    // An empty mask shows two blanks and its dash. The click lies far to the right, but the caret
    // goes to the first free place, so typing can start there.
    EXPECT_EQ(field.State(), "|  -");
    EXPECT_EQ(field.Play("1234"), "12-34|");
}

// Deleting draws the following digits together through the mask, while typing over a selection
// leaves the rest in place. With 2-3 selected in 12-34, Del gives 14- but 9 gives 19- 4 with a
// gap. A digit in front of a full mask is refused unless Ins has switched to overwriting, and a
// refused letter leaves the selection as it was.
TEST(MaskedEdit, KeysPassOverWhatTheMaskHolds)
{
    TestStage stage;
    const struct
    {
        const char *value, *keys, *state;
    } cases[] = {
        {"12-34", "{0}{End}", "12-34|"},
        {"12-34", "{5}{Home}", "|12-34"},
        {"12-34", "{0}{Right}{Right}", "12-|34"},
        {"12-34", "{5}{Left}{Left}", "12-|34"},
        {"12-34", "{3}{Left}", "1|2-34"},
        {"12-34", "{0}{Left}", "|12-34"},
        {"12", "{0}{End}", "12-|"},
        {"1", "{0}{End}", "1| -"},
        {"1", "{0}{Right}{Right}{Right}", "1| -"},
        {"12-34", "{1-4}{Right}", "12-34|"},
        {"12-34", "{1-4}{Left}", "12-|34"},
        {"12-34", "{3}{Back}", "1|3-4"},
        {"12-34", "{0}{Back}", "|12-34"},
        {"12-34", "{0}{Del}", "|23-4"},
        {"12-34", "{5}{Del}", "12-34|"},
        {"12-34", "{1-4}{Del}", "1|4-"},
        {"12-34", "{1-4}9", "19-| 4"},
        {"12-34", "{1-4}x", "1[2-3|4"},
        {"12-34", "{0}9", "|12-34"},
        {"12-34", "{0}{Ins}9", "9|2-34"},
        {"12", "{0}{Ins}9", "9|2-"},
        {"12-34", "{0}{Up}", "|12-34"},
    };
    for (const auto& [value, keys, state] : cases) {
        // A new field for each case, so that the overwriting switched on by Ins doesn't last into
        // the next one.
        Field<C_Gui_MaskEditline> field;
        field.SetFormat(u"##-##");
        field.SetValueText(C_StringA(value).ToStringU());
        EXPECT_EQ(field.Play(keys), state) << value << ' ' << keys;
    }
}

// The four places count UTF-16 units, and an emoji takes two of them: a, emoji and b fill 1 + 2 +
// 1 = 4. Moving left goes from 4 to 3 and then over both halves to 1. Backspace and Del remove
// both halves as well, since half a pair is no valid character.
TEST(MaskedEdit, KeepsCharactersWhole)
{
    TestStage stage;
    Field<C_Gui_MaskEditline> field;
    field.SetFormat(u"X(4)");
    Screen().Type(u"a\U0001F600b\U0001F600"); // there is no room for the second emoji
    EXPECT_EQ(field.GetWindowText(), u"a\U0001F600b");
    Screen().Key(VK_LEFT).Key(VK_LEFT);
    EXPECT_EQ(field.GetSelection().end, 1);
    Screen().Key(VK_RIGHT).Key(VK_BACK);
    EXPECT_EQ(field.GetWindowText(), u"ab");
    field.SetValueText(u"\U0001F600b");
    EXPECT_EQ(field.Play("{Home}{Del}"), "|b");
}

// Servers send masks with a code for letters, which no name of a format has.
TEST(MaskedEdit, LettersStandWhereTheMaskHasThem)
{
    TestStage stage;
    Field<C_Gui_MaskEditline> field(ES_UPPERCASE);
    field.SetFormat(u"\2\2-##");
    // The 1 is refused because a letter is due, and so is the typed dash after the M. The U
    // completes the letters, the mask writes its dash, and the a is refused where digits stand.
    EXPECT_EQ(field.Play("1m-ua12"), "MU-12|");
}

TEST(MaskedEdit, KeepsBlanksAtTheEndIfTheServerWantsThem)
{
    class Line : public C_Gui_MaskEditline
    {
        bool KeepsTrailingBlanks() const override { return true; }
    };
    TestStage stage;
    Field<Line> field;
    field.SetValueText(u"ab  ");
    EXPECT_EQ(field.BuildDisplayText(false), u"ab  ");
}

TEST(MaskedEdit, PasswordsDoNotLeave)
{
    TestStage stage;
    // A known text in the clipboard shows afterwards that copying has not touched it.
    SetClipboardText(u"before");
    Field<C_Gui_MaskEditline> field;
    field.SetFormat(u"*");
    field.Play("secret{0-}");
    Screen().Key('C', {VK_CONTROL});
    std::u16string copied;
    GetClipboardText(copied);
    EXPECT_EQ(copied, u"before");
    // The selection isn't given out either, yet the program itself can still read the whole text.
    EXPECT_EQ(field.GetSelectedText(), u"");
    EXPECT_EQ(field.BuildDisplayText(false), u"secret");
}

TEST(MaskedEdit, PastesThroughTheMaskAndCopiesWhenLocked)
{
    TestStage stage;
    Field<C_Gui_MaskEditline> field;
    field.SetFormat(u"##-##");
    SetClipboardText(u"12-34");
    field.Play("{Home}");
    field.Paste();
    EXPECT_EQ(field.State(), "12-34|");
    // The blank in front and the line break at the end are not taken over from the clipboard.
    SetClipboardText(u" 56-78\n");
    field.Play("{0-}");
    field.Paste();
    EXPECT_EQ(field.State(), "56-78|");
    // The dropped text replaces everything although nothing is selected, and the mask adds the
    // dash that it lacks.
    field.DropText(u"1234", {});
    EXPECT_EQ(field.State(), "12-34|");
    std::u16string copied;
    field.Play("{3-5}");
    // Shift+Delete is the older key for cutting, and takes the selected 34 along.
    Screen().Key(VK_DELETE, {VK_SHIFT});
    GetClipboardText(copied);
    EXPECT_EQ(copied, u"34");
    field.DropText(u"1234", {});
    field.SetReadOnly();
    // In a locked field Backspace and 9 do nothing, and cutting only copies: the clipboard gets 12
    // while text and selection stay.
    field.Play("{0-2}{Back}9");
    Screen().Key('X', {VK_CONTROL});
    GetClipboardText(copied);
    EXPECT_EQ(copied, u"12");
    EXPECT_EQ(field.State(), "[12|-34");
}

// Builds a number format with German separators: a point between groups and a comma before the
// decimals. A name that can't be read makes the test fail here, but a format is returned all the
// same.
C_Format NumberFormat(const char16_t* name, const char* suffix = "")
{
    C_LaenderCache_Eintrag germany(49);
    germany.decimalSeparator = ',';
    germany.groupSeparator = '.';
    C_Format format;
    EXPECT_TRUE(format.Set(name, C_MultiString(suffix), &germany));
    return format;
}

TEST(NumberEdit, WritesItsUnitBehindTheNumber)
{
    TestStage stage;
    Field<C_Gui_NumEditline> field;
    field.SetFormat(NumberFormat(u"#(10).", "km"));
    EXPECT_EQ(field.Play("-"), "-| km");
    // A sign alone is allowed while typing but isn't a number yet.
    EXPECT_TRUE(std::isnan(field.GetValue()));
    EXPECT_EQ(field.Play("7"), "-7| km");
}

TEST(NumberEdit, AnIgnoredKeyLeavesTheSelectionAlone)
{
    TestStage stage;
    Field<C_Gui_NumEditline> field;
    field.SetFormat(NumberFormat(u"#(10).##"));
    field.SetValue(1);
    field.Play("{End}");
    // The letter is refused, and the selection made before it has to survive with its fixed end.
    // Then the second Shift+Home still covers the whole text, and 7,5 replaces it. Otherwise part
    // of the old 1,00 would remain.
    Screen().Key(VK_HOME, {VK_SHIFT}).Type(u"b").Key(VK_HOME, {VK_SHIFT}).Type(u"7,5");
    EXPECT_EQ(field.GetValue(), 7.5);
}

TEST(NumberEdit, GoesOnWithWhatItShowsWhenTheUserComesBack)
{
    TestStage stage;
    Field<C_Gui_NumEditline> field;
    field.SetFormat(NumberFormat(u"#(10)"));
    // The point is accepted as a separator of groups but isn't shown, since this format has no
    // groups.
    EXPECT_EQ(field.Play("1.234"), "1234|");
    CWnd next;
    next.CreateEx(0, u"EDIT", u"", WS_CHILD | WS_VISIBLE, 10, 40, 300, 20, platform::GetParent(field.m_hWnd), 2);
    next.SetFocus();
    field.SetFocus();
    // After the focus has gone away and come back, the 5 has to be added to the shown number
    // instead of starting a new one.
    EXPECT_EQ(field.Play("{End}5"), "12345|");
}

// The value stands as 1.234,50, and the groups are built anew after each key while the caret stays
// by its digit. A 9 at place 5 gives 12.349,50 with the caret still in front of the comma. A typed
// comma only steps over the one that is there. A minus turns the sign round wherever the caret
// stands, and a plus takes it away.
TEST(Amounts, AreEditedDigitByDigit)
{
    TestStage stage;
    const struct
    {
        double value;
        const char *keys, *state;
    } cases[] = {
        {1234.5, "{0}{Del}", "|234,50"}, {1234.5, "{5}{Back}", "123|,50"}, {1234.5, "{0}9", "9|1.234,50"},
        {1234.5, "{5}9", "12.349|,50"},  {1234.5, "{2-4}8", "18|4,50"},    {1234.5, "{0-}7", "7|,00"},
        {1234.5, "{0-},", "0,|00"},      {1234.5, "{0},", "1.234,|50"},    {1234.5, "{3}-", "-1.2|34,50"},
        {-1234.5, "{3}-", "1.|234,50"},  {-1234.5, "{3}+", "1.|234,50"},   {1234.5, "{Twice}7", "7|,00"},
    };
    C_CurrencyFormat euro;
    euro.groupSeparator = u'.';
    for (const auto& [value, keys, state] : cases) {
        Field<C_Gui_NumEditline> number;
        number.SetFormat(NumberFormat(u".#(10).##"));
        number.SetValue(value);
        EXPECT_EQ(number.Play(keys), state) << value << keys;
        // The first field goes before the second is created at the same place, and the same keys
        // must lead to the same state there, with the unit behind it.
        number.DestroyWindow();
        Field<C_Gui_CurrencyEditline> amount;
        amount.SetFormat(euro);
        amount.SetValue(value);
        EXPECT_EQ(amount.Play(keys), std::string(state) + " EUR") << value << keys;
    }
}

TEST(CurrencyEdit, TakesAmountsFromTheClipboardAndChangesBack)
{
    TestStage stage;
    C_CurrencyFormat euro;
    euro.groupSeparator = u'.';
    Field<C_Gui_CurrencyEditline> field;
    field.SetFormat(euro);
    field.SetValue(7);
    SetClipboardText(u"-1.234,56 EUR");
    field.Play("{0-}");
    // Separators, sign and unit are all understood in a pasted amount, and one undo brings back
    // the value from before.
    Screen().Key('V', {VK_CONTROL});
    EXPECT_EQ(field.GetValue(), -1234.56);
    Screen().Key('Z', {VK_CONTROL});
    EXPECT_EQ(field.GetValue(), 7);
    field.Play("{0-}8");
    Screen().Key(VK_BACK, {VK_MENU});
    EXPECT_EQ(field.GetValue(), 7) << "the older keys for it";
    field.DropText(u"no amount", {});
    // A text without an amount is refused as a whole and leaves the value alone.
    EXPECT_EQ(field.GetValue(), 7);
    for (const auto& [text, value] :
         {std::pair{u"1 234,56 EUR", 1234.56}, {u"9,234.50", 9234.5}, {u"(12,5)", -12.5}, {u"12,345", 12.35}}) {
        field.Play("{0-}");
        field.InsertText(text);
        EXPECT_EQ(field.GetValue(), value);
    }
    field.SetValue(12);
    Screen().HoldKey(VK_CONTROL);
    // With Ctrl held, the text is inserted where it is dropped instead of replacing the amount.
    // That place lies in front of the second character, so the 5 goes between 1 and 2.
    field.DropText(u"-5", {LOWORD(field.SendMessage(EM_POSFROMCHAR, 1)), 8});
    Screen().LetKeyGo(VK_CONTROL);
    EXPECT_EQ(field.GetValue(), 152) << "without the sign, which has its place in front";
    field.SetValue(12.5);
    field.Play("{0-}");
    // What is cut has to be readable when it is pasted again, unit included.
    Screen().Key('X', {VK_CONTROL}).Key('V', {VK_CONTROL});
    EXPECT_EQ(field.GetValue(), 12.5);
    field.Play("{0}");
    Screen().Key('X', {VK_CONTROL});
    EXPECT_EQ(field.GetValue(), 12.5) << "nothing is selected";
    field.Play("{0-}");
    field.Clear();
    EXPECT_EQ(field.State(), "|");
    EXPECT_TRUE(std::isnan(field.GetValue())) << "an empty field has no value";
}

TEST(CurrencyEdit, AClickBesideTheNumberSelectsAll)
{
    TestStage stage;
    Field<C_Gui_CurrencyEditline> field;
    for (const bool isInFront : {true, false}) {
        C_CurrencyFormat euro;
        // The two patterns put the unit in front or behind, each with a blank. The click goes to
        // the side where the unit stands, not onto the digits.
        euro.positivePattern = isInFront ? 2 : 3;
        field.SetFormat(euro);
        field.SetValue(5);
        Screen().Wait(1000).Click(OnScreen(field.m_hWnd, {isInFront ? 5 : 290, 10}));
        EXPECT_EQ(field.State(), isInFront ? "[EUR 5,00|" : "[5,00 EUR|");
    }
}

TEST(CurrencyEdit, LeavesOtherKeysToItsWindow)
{
    TestStage stage;
    Field<C_Gui_CurrencyEditline> field;
    // Alt+F4 has to reach the system, which closes the parent window. The field is its child and
    // goes with it.
    Screen().Key(VK_F4, {VK_MENU});
    EXPECT_FALSE(IsWindow(field.m_hWnd));
}

TEST(CurrencyEdit, HasTheColoursOfItsCurrency)
{
    TestStage stage;
    C_CurrencyFormat euro;
    euro.backgroundColour = 0xC0FFFF;
    euro.negativeColour = 0x0000FF;
    Field<C_Gui_CurrencyEditline> field;
    field.SetFormat(euro);
    field.SetValue(5);
    EXPECT_EQ(field.GetTextColor(), GetSysColor(COLOR_WINDOWTEXT));
    // A minus makes the amount negative while it is being typed, and the colour has to follow at
    // once.
    field.Play("{Home}-");
    EXPECT_EQ(field.GetTextColor(), 0x0000FFu);
    EXPECT_EQ(Screen().Pixel({290, 20}), 0xC0FFFFu) << "behind the amount";
}

TEST(EditLines, ClicksSelectAsInOtherPrograms)
{
    TestStage stage;
    Field<C_Gui_MaskEditline> field;
    field.Play("one two three{1}");
    // Finds a point on the screen just inside a character. One pixel is added because the message
    // gives the character's left edge.
    const auto at = [&field](int character) {
        POINT place{GET_X_LPARAM(field.SendMessage(EM_POSFROMCHAR, static_cast<WPARAM>(character))) + 1, 8};
        ClientToScreen(field.m_hWnd, &place);
        return place;
    };
    // The selection runs from the caret at 1 to the click at 5, so it is "ne t".
    Screen().HoldKey(VK_SHIFT).Click(at(5)).LetKeyGo(VK_SHIFT);
    EXPECT_EQ(field.State(), "o[ne t|wo three");
    Screen().Wait(1000).DoubleClick(at(6));
    EXPECT_EQ(field.State(), "one [two| three");
    // There is no wait before this click, so it counts as the third one after the double click and
    // selects the whole line.
    Screen().Click(at(6));
    EXPECT_EQ(field.State(), "[one two three|");
    // The second press comes soon after the first click and makes a double click that is held.
    // Dragging back from "three" into "two" then adds that word as a whole, though the pointer
    // stops within it.
    Screen().Wait(1000).Click(at(9)).Move(at(9)).Press().Move(at(5)).Release(); // the drag selects whole words
    EXPECT_EQ(field.GetSelectedText(), u"two three");
    field.SetPasswordChar(u'*');
    Screen().Wait(1000).DoubleClick(at(5));
    EXPECT_EQ(field.State(), "[one two three|") << "nobody sees where words end";
}

TEST(EditLines, TheRightButtonOffersWhatCanBeDone)
{
    TestStage stage;
    // An empty clipboard is what makes Paste grey in the menu.
    SetClipboard({});
    Field<C_Gui_MaskEditline> field;
    field.Play("hello{1-3}");
    UINT paste = 0;
    // Runs while the first menu is open: reads the state of Paste, then closes the menu without a
    // choice. The second menu is answered with Cut.
    Answers().MenuPart([&] {
        paste = GetMenuState(OpenMenu(), ID_EDIT_PASTE, MF_BYCOMMAND);
        EndMenu();
    });
    Answers().Menu("Cut");
    Screen().Click(field.m_hWnd, VK_RBUTTON);
    EXPECT_TRUE(paste & MF_GRAYED);
    Screen().Click(field.m_hWnd, VK_RBUTTON);
    // The right click must not change the selection, or Cut would not remove exactly "el".
    EXPECT_EQ(field.State(), "h|lo");
    const std::vector<std::u16string> items = {u"Cut", u"Copy", u"Paste", u"Delete", u"-", u"Select All"};
    EXPECT_EQ(Answers().Menus()[0].items, items);
}

TEST(EditLines, TextStandsInTheMiddleAndAClickSelectsAll)
{
    TestStage stage;
    Field<C_Gui_MaskEditline> field;
    CWnd other;
    other.CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 0, 80, 10, 10, GetParent(field.m_hWnd), 2);
    field.SetWindowText(u"hello");
    field.SetVerticalPlacement(C_Gui_EditLineBase::kCentre);
    field.SetWindowPos(0, 10, 10, 300, 60, SWP_FRAMECHANGED);
    RECT insets{};
    ASSERT_TRUE(field.GetTextInsets(insets));
    // A line of about 13 pixels in a height of 60 leaves (60 - 13) / 2 = 23 above it. The 3 pixels
    // allow for fonts of slightly different height.
    EXPECT_NEAR(insets.top, (60 - 13) / 2, 3);
    // The focus has to be elsewhere first, because only the click that brings it selects all. The
    // next click just places the caret, here behind the text.
    other.SetFocus();
    Screen().Click(field.m_hWnd);
    EXPECT_EQ(field.State(), "[hello|");
    Screen().Click(POINT{300, 40});
    EXPECT_EQ(field.State(), "hello|");
}

TEST(EditLines, AreLeftWhereTheUserComesBackToInTheSameWindowOnly)
{
    TestStage stage;
    Field<C_Gui_MaskEditline> field;
    CWnd other;
    other.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 200, 400, 100, 0, 0);
    field.SetFocus();
    field.Play("one two{3}");
    // The first round comes back within the same window and finds the caret where it was. In the
    // second round the field has been moved to another window meanwhile, so it counts as newly
    // entered and selects all.
    for (const char* state : {"one| two", "[one two|"}) {
        other.SetFocus();
        Screen().Wait(5000);
        if (*state == '[')
            platform::SetParent(field.m_hWnd, other.m_hWnd);
        field.SetFocus();
        EXPECT_EQ(field.State(), state);
    }
}

TEST(EditLines, ALongTextIsReadFromItsBeginning)
{
    TestStage stage;
    Field<C_Gui_MaskEditline> field(0, 60);
    CWnd other;
    other.CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 0, 50, 50, 50, GetParent(field.m_hWnd), 2);
    // The left edge of the first character becomes negative once the text is scrolled. The x is
    // the low word of the result and has to be read as a signed number for that.
    const auto isAtBeginning = [&] { return static_cast<SHORT>(field.SendMessage(EM_POSFROMCHAR, 0) & 0xFFFF) >= 0; };
    field.SetFocus();
    field.Play("a text that is too long");
    EXPECT_FALSE(isAtBeginning());
    other.SetFocus();
    // Losing the focus scrolls back to the beginning. Coming back selects all, and must not scroll
    // to the end of that selection.
    EXPECT_TRUE(isAtBeginning());
    field.SetFocus();
    EXPECT_TRUE(isAtBeginning() && field.GetPlace().isAll);
}

} // namespace
} // namespace client
