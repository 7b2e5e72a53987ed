// The user works in a table as in a spreadsheet. In the end, the server and the table must have the values that were
// entered.

#include "tests/client_run.h"

#include "base/values/country_entry.h"
#include "base/values/date.h"
#include "sample/elements/table.h"
#include "table_elements/table.h"

#include "platform/exchange/clipboard.h"
#include "platform/system/code_pages.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

using namespace client;
using namespace sample;

namespace spreadsheet_test {

// Drives a client that shows a twelve-row table in a form, and checks that entries made by mouse,
// keys and clipboard reach both the server and the table. The fixture keeps the server's side in a
// map that starts with the values shown and is then updated from events; the table's side is read
// from its cells, as text of the same form. A test therefore clicks a cell, acts, collects the
// events and only then compares the two sides. Rows are counted in two ways: places on the screen,
// which sorting changes, and the server's rows, under which the values are kept.
constexpr int32_t kForm = 100, kList = 200, kRows = 12, kAmountFormat = 6, kDayFormat = 7, kMaskFormat = 8;
// A column's element number is kList plus this value, so Hear gets the column back by subtraction.
// The same values are the positions in the table, where the server's first column stands at 1.
// kEnd bounds the loops, so a new column goes before it.
enum Column : int32_t { kText = 1, kNumber, kAmount, kDay, kPick, kWay, kMask, kEnd };
// The order matters: the server hears only the index of a choice, and Hear looks the text up here,
// so index 2 becomes "large".
constexpr std::array<const char*, 3> kSizes{"small", "medium", "large"};

// Gives a day as the text of its number, because Shown and Hear write dates in that form too and
// the three are compared as strings.
std::string DayText(int32_t year, int32_t month, int32_t day)
{
    return std::to_string(C_DateTime(C_Date::FromYmd(year, month, day), 0, 0, 0).ToDouble(false));
}

class Sheet : public testing::Test
{
protected:
    using Place = std::pair<int32_t, int32_t>; // column, and row as the server counts it

    // Lets the server send its settings, then fills mHeard with what the table shows. Without
    // that, a cell whose entry is refused, and for which no event comes, would be compared with an
    // empty text.
    Sheet()
    {
        // Entries such as ",5" and "1.234,5" need the decimal comma. The settings are sent for
        // language 49, the number of this entry.
        C_LaenderCache_Eintrag germany(49);
        germany.currencyDecimalSeparator = germany.decimalSeparator = ',';
        germany.currencyDecimals = 2;
        C_Buffer countries;
        countries.WriteInt32(1);
        germany.WriteNested(countries);
        mServer.Send(Commands().Ask(COM_OOB_UpdateLaenderCache, 1, countries).Language(49));
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        for (int32_t row = 0; row < kRows; ++row)
            for (int32_t column = kText; column < kEnd; ++column)
                mHeard[{column, row}] = Shown({column, row});
        Hear();
    }

    C_Feme_Tabelle& Table() { return mRun.Find<C_Feme_Tabelle>(kList); }
    // Takes the server's row and converts it, so the result stays right after sorting. Numbers,
    // amounts and days come as std::to_string writes a double, 12 as "12.000000"; other cells give
    // their text.
    std::string Shown(const Place& place)
    {
        C_Gui_TabField* cell = Table().GetField(place.first, Table().RowToDisplay(place.second));
        if (AsNumberCell(cell))
            return std::to_string(AsNumberCell(cell)->GetValue());
        if (AsCurrencyCell(cell))
            return std::to_string(AsCurrencyCell(cell)->GetValue());
        return AsDateCell(cell) ? std::to_string(AsDateCell(cell)->GetDate()) : Utf8FromWide(cell->GetText().GetView());
    }
    // Here the row is a place on the screen. The default point is 60 pixels from the right edge,
    // clear of a button there, which tests hit by passing 8. In a narrow cell the left edge
    // decides: with a width of 62, 60 from the right would be 2 from the left, so the point moves
    // to 4.
    POINT Cell(int32_t column, int32_t place, int32_t fromRight = 60)
    {
        const CRect cell = Table().GetCellRect(column, place);
        return OnScreen(Table().m_hWnd, {std::max(cell.right - fromRight, cell.left + 4), cell.CenterPoint().y});
    }
    void Click(int32_t column, int32_t place)
    {
        // Scrolls first, because Cell measures where the row is now. The wait keeps this click
        // from making a double click with the one before.
        Table().EnsureCellVisible(column, place);
        Screen().Run().Wait(1000).Click(Cell(column, place));
    }
    // For a value that was chosen from a list, the server gets only its index.
    void Hear()
    {
        // The heartbeat makes the client exchange data with the server, and Run handles what
        // follows from it; events read earlier could be incomplete.
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        for (S_Event event; (event = mServer.NextEvent(50)).code != -1;) {
            const Place place{event.element - kList,
                              static_cast<int32_t>(event.numbers.empty() ? 0 : event.GetNumber())};
            mShortcuts += event.code == COM_DoShortcut;
            // Text columns report a text, the others a number, which is brought into the form that
            // Shown uses. The kind is the same in the whole column, so row 0 can answer for it.
            if (event.code == COM_TAB_ContentChanged)
                mHeard[place] = Table().GetField(place.first, 0)->GetKind() == C_Gui_TabField::Kind::Text
                                    ? event.GetText()
                                    : std::to_string(event.GetDouble());
            // The second number is the index. One outside kSizes, such as -1, makes at throw
            // instead of storing a wrong text.
            if (event.code == COM_CB_SelectionChanged)
                mHeard[place] = kSizes.at(static_cast<size_t>(event.GetNumber(1)));
        }
    }

    // The order of these members counts: mRun is given mServer, so it has to be built after it and
    // destroyed before it.
    TestStage mStage;
    // Enter, Escape and Ctrl+S are shortcuts of the form, so a key that slips through from an
    // editor shows up as an event. "old " ends with a blank, which has to survive an edit that
    // changes nothing.
    Server mServer{
        Commands()
            .Formats({{kAmountFormat, "5<F><DECIMALDIGITS>2</DECIMALDIGITS></F>"},
                      {kDayFormat, "1dd.MM.yyyy"},
                      {kMaskFormat, "1##-##"}})
            .Show(
                Form(kForm, "Sheet")
                    .Size(760, 300)
                    .Shortcut(sample::Key::Enter)
                    .Shortcut(sample::Key::Escape)
                    .Shortcut(sample::Ctrl + sample::Key::S)
                    .Add(MenuBar(kList - 1).At(0, 200, 300, 21).Menu({{"&File", {{9, "&Save"}}}}))
                    .Add(sample::Table(kList, kRows).At(0, 0, 740, 160).Without(sample::Table::kTabLeaves))
                    .Add(EditColumn(kList + kText, "Text", 90, std::vector<std::string>(kRows, "old "))
                             .In(kList)
                             .With(EditColumn::kSortable))
                    .Add(NumberColumn(kList + kNumber, "Number", 70, std::vector(kRows, 12.))
                             .In(kList)
                             .With(NumberColumn::kSortable))
                    .Add(AmountColumn(kList + kAmount, "Amount", 80, std::vector(kRows, 10.), kAmountFormat).In(kList))
                    .Add(DateColumn(kList + kDay, "Day", 90,
                                    std::vector(kRows, C_DateTime(C_Date::FromYmd(2026, 1, 2), 0, 0, 0)), kDayFormat)
                             .In(kList))
                    .Add(PickColumn(kList + kPick, "Size", 90, std::vector<std::string>(kRows, "medium"),
                                    {kSizes.begin(), kSizes.end()}, PickColumn::Typing::Yes)
                             .In(kList))
                    .Add(PickColumn(kList + kWay, "Other", 90, std::vector<std::string>(kRows, "medium"),
                                    {kSizes.begin(), kSizes.end()})
                             .In(kList))
                    .Add(EditColumn(kList + kMask, "Number", 70, std::vector<std::string>(kRows, "98-76"), kMaskFormat)
                             .In(kList)))};
    ClientRun mRun{mServer, 800, 400};
    // The last value that the server was told for a cell, by column and server row; until then the
    // value shown at the start.
    std::map<Place, std::string> mHeard;
    int mShortcuts = 0;
};

TEST_F(Sheet, OnlyTypedValuesAreStored)
{
    const auto type = [](const char16_t* text, int key) { return [=] { Screen().Type(text).Key(key); }; };
    const auto paste = [](const char16_t* text) {
        return [=] {
            SetClipboardText(text);
            Screen().Key('V', {VK_CONTROL}).Key(VK_TAB);
        };
    };
    // Refused input leaves the old value: "x" is no number and "q" fits no place of the mask,
    // while "q1234" loses only its q. Two strokes of Back must empty "old ", which has four
    // characters, so they cannot work letter by letter. Two steps to the right reach the year in
    // dd.MM.yyyy, where 25 becomes 2025. In kPick the first Return closes the list and the second
    // ends the edit.
    const struct
    {
        Column column;
        std::function<void()> act;
        std::string value;
    } cases[] = {
        {kNumber, type(u",5", VK_TAB), std::to_string(.5)},
        {kNumber, type(u"0.750", VK_TAB), std::to_string(.75)},
        {kNumber, type(u"x", VK_TAB), std::to_string(12.)},
        {kNumber, paste(u"1.234,5 \u20AC"), std::to_string(1234.5)},
        {kAmount, paste(u"12,50 EUR\r\n"), std::to_string(12.5)},
        {kMask, type(u"q", VK_TAB), "98-76"},
        {kMask, type(u"q1234", VK_TAB), "12-34"},
        {kText, type(u"", VK_TAB), "old "},
        {kText, [] { Screen().Key(VK_BACK).Key(VK_BACK).Key(VK_RETURN); }, ""},
        {kDay, [] { Screen().Key(VK_RIGHT).Key(VK_RIGHT).Type(u"25").Key(VK_RETURN); }, DayText(2025, 1, 2)},
        {kDay, [] { Screen().Wheel(1); }, DayText(2026, 1, 2)},
        {kWay, type(u"l", VK_TAB), "large"},
        {kWay, [] { Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_HOME).Key(VK_RETURN); }, "small"},
        {kPick, [] { Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_DOWN).Key(VK_RETURN).Key(VK_RETURN); }, "large"},
    };
    for (const bool begins : {false, true}) { // the edit begins with a click, or with the first letter
        int number = 0;
        for (const auto& [column, act, value] : cases) {
            SCOPED_TRACE(std::to_string(number++) + (begins ? " by a letter" : " after a click"));
            // number is already raised here, so the first case gets row 1 and the fourth row 0.
            // The cases of one column follow each other and are at most four, so they fall on
            // different rows, and the second round uses rows 4 to 7. Each entry thus meets a cell
            // that still has its first value.
            const int32_t row = number % 4 + (begins ? 4 : 0);
            Click(column, row);
            // Ends the edit that the click began, so that the keys of the case meet a cell that is
            // only selected. Days are left out: their edits begin with the click in both rounds.
            if (begins && column != kDay)
                Screen().Key(VK_ESCAPE);
            act();
            Hear();
            EXPECT_EQ(mHeard[Place(column, row)], value);
            EXPECT_EQ(Shown({column, row}), value);
            Screen().Key(VK_ESCAPE);
        }
    }
    // By now row 0 has 1234.5 from the pasted text and row 1 has 0.5, so equal cells prove that
    // the copy arrived.
    Click(kNumber, 0);
    Screen().Key(VK_ESCAPE).Key('C', {VK_CONTROL}).Key(VK_DOWN).Key('V', {VK_CONTROL}).Key(VK_RETURN);
    EXPECT_EQ(Shown({kNumber, 1}), Shown({kNumber, 0})) << "copied from cell to cell";
}

TEST_F(Sheet, EachWayToEndAnEditStoresTheValue)
{
    const auto key = [](int key) { return [key] { Screen().Key(key); }; };
    // The point is worked out when the step runs, not when the list is built, because earlier
    // steps scroll and sort the table.
    const auto click = [this](Column column, int32_t place, int button = VK_LBUTTON) {
        return [=, this] { Screen().Click(Cell(column, place), button); };
    };
    const auto arrive = [this](const Update& update) { return [=, this] { mRun.Take(update); }; };
    // takes tells whether the typed letter must be stored or the old value must stay. The lock is
    // last because it leaves the column visible but not enabled, and a later step could not type
    // there.
    const struct
    {
        const char* end;
        std::function<void()> act;
        bool takes;
    } cases[] = {
        {"another cell", click(kText, 3), true},
        {"a caption",
         [this] {
             POINT caption = Cell(kText, 0);
             Screen().Click(POINT{caption.x, caption.y - 18});
         },
         true},
        {"the wheel", [] { Screen().Wheel(-1); }, true},
        {"sideways", [this] { Table().SendMessage(WM_HSCROLL, SB_LINERIGHT); }, true},
        {"another program",
         [] {
             const HWND front = GetActiveWindow();
             DisplayInput().OnFocusChanged(0);
             Screen().Run();
             DisplayInput().OnFocusChanged(front);
         },
         true},
        {"a bar", [] { Screen().Key(VK_MENU).Key(VK_ESCAPE); }, true},
        {"another place after a bar",
         [=] {
             Screen().Key(VK_MENU);
             click(kNumber, 3)();
         },
         true},
        {"a question",
         [this] {
             mServer.Send(Commands().Message(1, "Shop", "Go on?", MessageKind::YesNo));
             mRun.Controller().SendHeartbeat(true);
             // The question has to be answered, or it would stay open during the following steps.
             Screen().Run().Click("Nein");
         },
         true},
        {"Return", key(VK_RETURN), true},
        {"Tab", key(VK_TAB), true},
        {"up", key(VK_UP), true},
        {"down", key(VK_DOWN), true},
        {"a page", key(VK_NEXT), true},
        {"Escape", key(VK_ESCAPE), false},
        {"the right button", click(kNumber, 3, VK_RBUTTON), false},
        {"another column of the server's", arrive(Update(kForm).Focus(kList + kNumber)), false},
        {"a lock", arrive(Update(kForm).Attributes(kList + kText, Element::kVisible)), false},
    };
    // Each step types a new letter, A, B, C and so on; otherwise a value from an earlier step
    // could pass for the expected one.
    char16_t typed = u'A';
    for (const auto& [end, act, takes] : cases) {
        SCOPED_TRACE(end);
        Click(kText, 1);
        // The click on the caption sorts this column, so the server's row behind place 1 is looked
        // up again for each step.
        const Place place(kText, Table().DisplayToRow(1));
        // This must stand before the typing, because typed++ there moves on to the next letter.
        const std::string value = takes ? std::string(1, static_cast<char>(typed)) : mHeard[place];
        Screen().Type(std::u16string(1, typed++));
        const C_Gui_TabField* cell = Table().GetEdit().GetCell();
        ASSERT_TRUE(cell);
        act();
        Screen().Run();
        // The edit may have ended or gone on in another cell, as after Tab; it only must not stay
        // in the old one.
        EXPECT_NE(Table().GetEdit().GetCell(), cell);
        EXPECT_TRUE(Table().HasFocus());
        Hear();
        EXPECT_EQ(mHeard[place], value);
        EXPECT_EQ(Shown(place), value);
        Screen().Key(VK_ESCAPE);
    }
}

TEST_F(Sheet, MasksAreFilledFromTheirBeginning)
{
    Click(kMask, 0);
    // Delete empties the first mask, and Down goes to the next. There the digits must begin at the
    // first place although no key moved the caret to it: 98-76 becomes 12-34.
    Screen().Key(VK_DELETE).Key(VK_DOWN).Type(u"1234").Key(VK_TAB);
    Hear();
    EXPECT_EQ(mHeard[Place(kMask, 0)], "");
    EXPECT_EQ(mHeard[Place(kMask, 1)], "12-34");
}

// The editor shows several lines, which must be kept.
TEST_F(Sheet, TextsKeepTheirLines)
{
    std::vector<std::string> texts(kRows, "old");
    texts[2] = "one\ntwo";
    mRun.Take(Update(kForm).Set(kList + kText, EditColumn::Cells(texts)));
    Click(kText, 2);
    Screen().Key('C', {VK_CONTROL}).Key(VK_END).Type(u"!").Key(VK_TAB);
    Hear();
    EXPECT_EQ(mHeard[Place(kText, 2)], "one\ntwo!");
    std::u16string copied;
    EXPECT_TRUE(GetClipboardText(copied));
    EXPECT_EQ(Utf8FromWide(copied), "one\ntwo");
    Click(kText, 2);
    // Three steps from the beginning lead behind "one". A single Delete has to take the whole line
    // break, and the blank takes its place.
    Screen().Key(VK_HOME).Key(VK_RIGHT).Key(VK_RIGHT).Key(VK_RIGHT).Key(VK_DELETE).Type(u" ").Key(VK_TAB);
    Hear();
    EXPECT_EQ(mHeard[Place(kText, 2)], "one two!") << "one more is one less";
}

// The form's window sends these messages in place of Ctrl with C, X and V.
TEST_F(Sheet, MessagesCopyCutAndPasteACell)
{
    // Each message gets a row of its own. The cut text is expected without the final blank, which
    // the copied one keeps.
    const struct
    {
        UINT message;
        const char16_t* copied;
        const char* shown;
    } cases[] = {{WM_COPY, u"old ", "old "}, {WM_CUT, u"old", ""}, {WM_PASTE, u"new", "new"}};
    for (int32_t row = 0; const auto& c : cases) {
        // With a known content, a copy or cut that does nothing is noticed, and the paste has
        // something to insert.
        SetClipboardText(u"new");
        Table().CWnd::SetFocus();
        Table().GetSelection().SetCurrent(kText, row, {});
        Table().SendMessage(c.message);
        Screen().Key(VK_RETURN);
        std::u16string copied;
        GetClipboardText(copied);
        EXPECT_EQ(copied, c.copied) << row;
        EXPECT_EQ(Shown({kText, row}), c.shown) << row;
        ++row;
    }
}

TEST_F(Sheet, KeysThatEndAnEditDoNothingElse)
{
    for (const int32_t column : {kText, kNumber, kDay, kPick, kWay}) {
        for (const int key : {VK_RETURN, VK_ESCAPE}) {
            Click(column, 1);
            ASSERT_TRUE(Table().GetEdit().GetWindow()) << column;
            // With an open list, the key has to close that, and even then it must not reach the
            // form.
            if (column == kPick)
                Screen().Key(VK_DOWN, {VK_MENU});
            Screen().Key(key);
            Hear();
            EXPECT_EQ(mShortcuts, 0) << key << " in column " << column;
            // In kPick an edit may still be open. Where none is, this Escape is a shortcut of the
            // form, so the count is cleared after it.
            Screen().Key(VK_ESCAPE);
            Hear();
            mShortcuts = 0;
        }
    }
    Click(kText, 1);
    Screen().Type(u"saved").Key('S', {VK_CONTROL});
    Hear();
    EXPECT_EQ(mShortcuts, 1);
    EXPECT_EQ(mHeard[Place(kText, 1)], "saved");
}

TEST_F(Sheet, AClickBesideAnOpenListIsForTheCellThere)
{
    Click(kPick, 0);
    Screen().Type(u"mine").Click(Cell(kPick, 0, 8)); // the click is on the button
    ASSERT_TRUE(Table().GetEdit().IsDropDownOpen());
    // The second click on the button closes the list but leaves the editor open with what was
    // typed.
    Screen().Click(Cell(kPick, 0, 8));
    EXPECT_FALSE(Table().GetEdit().IsDropDownOpen());
    EXPECT_TRUE(Table().GetEdit().GetWindow()) << "he goes on typing";
    // The click must go through to kWay although the list of kPick is open, and there it opens
    // that cell's own list at once.
    Screen().Key(VK_DOWN, {VK_MENU}).Click(Cell(kWay, 1));
    EXPECT_EQ(Table().GetEdit().GetCell(), Table().GetField(kWay, 1));
    EXPECT_TRUE(Table().GetEdit().IsDropDownOpen());
    Screen().Click(Cell(kWay, 1));
    EXPECT_FALSE(Table().GetEdit().GetCell());
    Screen().Wait(1000).Click(Cell(kWay, 1)).Click(Cell(kNumber, 2)).Type(u"5").Key(VK_TAB);
    Screen().Click(Cell(kDay, 3, 8)); // opens a calendar
    // An open calendar holds the mouse capture, so this proves that it is open.
    ASSERT_TRUE(platform::GetCapture());
    Screen().Type(u"17").Click(Cell(kText, 3));
    EXPECT_EQ(Table().GetEdit().GetCell(), Table().GetField(kText, 3));
    Hear();
    EXPECT_EQ(mHeard[Place(kPick, 0)], "mine");
    // The list was opened twice, but nothing was picked, so the first value remains.
    EXPECT_EQ(mHeard[Place(kWay, 1)], "medium");
    EXPECT_EQ(mHeard[Place(kNumber, 2)], std::to_string(5.));
    EXPECT_EQ(mHeard[Place(kDay, 3)], DayText(2026, 1, 17));
}

// Random clicks and keys, typed values, and all ways to leave a cell.
TEST_F(Sheet, RandomInputIsStoredCorrectly)
{
    const struct
    {
        Column column;
        const char16_t* typed;
        std::string value;
    } entries[] = {
        {kText, u"two words", "two words"},
        {kText, u"x", "x"},
        {kNumber, u",75", std::to_string(.75)},
        {kNumber, u"-12,5", std::to_string(-12.5)},
        {kAmount, u"1234,5", std::to_string(1234.5)},
        {kAmount, u"-3", std::to_string(-3.)},
        {kDay, u"24.12.2026", DayText(2026, 12, 24)},
        {kDay, u"03042024", DayText(2024, 4, 3)},
        {kPick, u"mine", "mine"},
        {kWay, u"s", "small"},
        {kWay, u"l", "large"},
        {kMask, u"x9812", "98-12"},
    };
    // The fixed seed gives the same numbers in each run, so that a failure can be repeated.
    std::mt19937 dice(4711);
    const auto upTo = [&](int32_t count) { return static_cast<int32_t>(dice() % static_cast<uint32_t>(count)); };
    std::map<Place, std::string> meant = mHeard;
    std::string done;
    for (int step = 0; step < 60 && !HasFailure(); ++step) {
        // About one step in three goes on where the last one left the selection, without a click.
        auto [column, place] = Table().GetSelection().GetPlace();
        if (column < 0 || upTo(3) > 0)
            Click(column = kText + upTo(kEnd - kText), place = upTo(kRows));
        const int32_t row = Table().DisplayToRow(place);
        // Searches from a random entry to the end of the list. If the column has no entry from
        // there on, the step is skipped; for kText this happens from the third entry on.
        const auto& entry = *std::ranges::find_if(entries + upTo(std::size(entries)), std::end(entries),
                                                  [&](const auto& each) { return each.column == column; });
        if (&entry == std::end(entries))
            continue;
        Screen().Type(entry.typed);
        // Way 6 is Escape, the only one that drops the entry.
        const int way = column == kWay ? 0 : upTo(7);
        if (way != 6)
            meant[{column, row}] = entry.value;
        done += Utf8FromWide(entry.typed) + " in " + std::to_string(column) + "," + std::to_string(row) + "; ";
        switch (way) {
        case 0: Screen().Key(VK_TAB); break;
        case 1: Screen().Key(VK_TAB, {VK_SHIFT}); break;
        case 2: Screen().Click(Cell(kText, Table().GetScroll().GetTopRow())); break;
        case 3: { // sorts by a click on a caption
            POINT caption = Cell(kText + upTo(2), Table().GetScroll().GetTopRow());
            // Gives a point 8 pixels below the top of the table. If the middle of the row is at 30
            // in the table and at 230 on the screen, 230 - (30 - 8) is 208, and the table begins
            // at 200.
            caption.y = caption.y - (Table().GetCellRect(kText, Table().GetScroll().GetTopRow()).CenterPoint().y - 8);
            Screen().Click(caption);
            break;
        }
        case 4: Screen().Wheel(upTo(2) ? 1 : -1); break;
        case 5: Screen().Key(VK_RETURN); break;
        default: Screen().Key(VK_ESCAPE);
        }
        // A step can leave the editor where it is, for example a click into the same cell. The
        // cell is looked up by the server's row because the step may have sorted the table.
        if (Table().GetEdit().GetCell() &&
            Table().GetEdit().GetCell() == Table().GetField(column, Table().RowToDisplay(row)))
            Screen().Key(VK_RETURN); // ends the edit, which is still open
        Hear();
        // Compares the whole table, so a value that landed in a wrong cell is noticed as well.
        for (const auto& [where, value] : meant) {
            EXPECT_EQ(mHeard[where], value) << "at " << where.first << "," << where.second << " after " << done;
            EXPECT_EQ(Shown(where), value) << "at " << where.first << "," << where.second << " after " << done;
        }
    }
}

} // namespace spreadsheet_test
