// The library for servers: each change by the user arrives as an event with a name.

#include "tests/control/server_library.h"

#include "sample/elements/calendar.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/configuration_box.h"
#include "sample/elements/database_table.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/graph.h"
#include "sample/elements/list_box.h"
#include "sample/elements/long_text.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/splitter.h"
#include "sample/elements/sub_form_combo.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/toolbar.h"
#include "sample/elements/tree.h"

#include <gmock/gmock.h>

namespace server_library_test {

using ::testing::HasSubstr;

// A table of all actions that the user can do with an element, the result on the screen, and the event with all its
// functions.
class UserActions : public ServerLibrary
{
protected:
    // One row of the table. The first element is the one under test, so the list must not be
    // empty; the others are its parts, such as columns or pages, and keep their own place. The
    // field shown is compared only if it is not empty, so it cannot prove that a field was
    // emptied.
    struct S_Case
    {
        const char* deed;
        std::vector<Element> elements;
        std::function<void()> act;
        std::string told;
        std::string shown{};
    };

    // Shows the form anew for each case, does the deed and compares what the server was told. A
    // mismatch does not end the loop, so the later cases still run.
    void Check(const std::vector<S_Case>& cases)
    {
        for (const S_Case& one : cases) {
            Form form = Form(kForm, "Form").Size(380, 280).Add(Element(one.elements[0]).At(10, 10, 200, 150));
            for (size_t i = 1; i < one.elements.size(); ++i)
                form.Add(one.elements[i]);
            // A second field outside the element, which Leave clicks to take the focus away.
            Show(form.Add(MaskEdit(kElsewhere).At(250, 250, 100, 21)));
            Screen().Run();
            // Takes away the events that come from showing the form, until 20 ms pass without one.
            // Otherwise they would be told as if the user had caused them.
            while (mServer->NextEvent(20).code != -1) {
            }
            one.act();
            EXPECT_EQ(Told(), one.told) << one.deed;
            if (!one.shown.empty()) {
                EXPECT_THAT(Shown(kOne), HasSubstr(one.shown)) << one.deed;
            }
        }
    }

    // Finds the kind of an event by asking the library's functions in turn. The first match wins,
    // so menu requests and items are settled before the table is read.
    static std::string Name(const S_Event& event)
    {
        const std::pair<bool (S_Event::*)(int32_t) const, const char*> names[] = {
            {&S_Event::IsClick, "click"},          {&S_Event::IsDoubleClick, "double click"},
            {&S_Event::IsValueOf, "value"},        {&S_Event::IsCellOf, "cell"},
            {&S_Event::IsSelectionOf, "chosen"},   {&S_Event::IsPageOf, "page"},
            {&S_Event::IsPlaceOf, "place"},        {&S_Event::IsOpening, "opening"},
            {&S_Event::IsClosing, "closing"},      {&S_Event::IsWidthsOf, "widths"},
            {&S_Event::IsOrderOf, "order"},        {&S_Event::IsDropOf, "drop"},
            {&S_Event::IsCloseRequest, "to close"}};
        if (event.IsMenuRequest())
            return "menu";
        if (event.GetItem() != -1)
            return "item " + std::to_string(event.GetItem());
        // Asks with the event's own element, so the answer depends on the kind of event alone;
        // Told adds which element it was.
        for (const auto& [is, name] : names)
            if ((event.*is)(event.element))
                return name;
        return "";
    }

    // All events since the last call that have a name.
    std::string Told()
    {
        std::ostringstream told;
        for (S_Event event; (event = mServer->NextEvent(100)).code != -1;) {
            const std::string name = Name(event);
            if (name.empty())
                continue;
            told << (told.str().empty() ? "" : "; ") << name;
            if (event.element != kOne)
                told << " of " << event.element;
            // -1 stands for a number that the event does not have, so row 0 and entry 0 are still
            // told.
            const std::pair<const char*, int32_t> numbers[] = {{"row", event.GetRow()},
                                                               {"column", event.GetColumn()},
                                                               {"entry", event.GetEntry()},
                                                               {"page", event.GetPage()}};
            for (const auto& [what, number] : numbers)
                if (number != -1)
                    told << ", " << what << ' ' << number;
            // A date is told only for values and cells, and only from 2001 to 2099; a number such
            // as 7.5 is told as text instead. The date replaces the text, but the number still
            // follows: "day 24.12. 0:0, 2.34639e+07".
            const bool isValue = event.IsValueOf(event.element) || event.IsCellOf(event.element);
            if (const C_DateTime date = event.GetDate(); isValue && date.GetYear() > 2000 && date.GetYear() < 2100)
                told << ", day " << date.GetDay() << '.' << date.GetMonth() << ". " << date.GetHour() << ':'
                     << date.GetMinute();
            else if (!event.GetText().empty())
                told << ", \"" << event.GetText() << '"';
            // Zero is left out, so a check box switched off gives just "click". nan is unequal to
            // 0 and is told, which marks an emptied number. The stream writes six significant
            // digits: 0.00623457 stays whole and 0.000005 becomes 5e-06.
            if (event.GetDouble() != 0)
                told << ", " << event.GetDouble();
            if (const auto [x, y, width, height] = event.GetPlace(); event.IsPlaceOf(event.element))
                told << ' ' << x << ' ' << y << ' ' << width << ' ' << height;
            // The new order follows the column that was moved: "column 201 202 201" is column 201
            // and then the order 202, 201.
            if (event.IsOrderOf(kOne))
                for (const int32_t column : event.GetColumns())
                    told << ' ' << column;
            // Only the number of widths is told. "widths 2, all 2" therefore means two columns,
            // and row 2 as the chosen one.
            if (event.IsWidthsOf(kOne))
                told << ' ' << event.GetWidths().size();
            // The dropped nodes follow the row without a comma, so "row 16 11" is node 11 dropped
            // behind node 16.
            if (event.IsDropOf(kOne))
                for (const int32_t node : event.GetNodes())
                    told << ' ' << node;
            for (size_t i = 0; i < event.GetSelected().size(); ++i)
                told << (i == 0 ? ", all " : " ") << event.GetSelected()[i];
        }
        return told.str();
    }

    // Turns a point inside the element into one on the screen, as Check puts the element at 10, 10
    // with a size of 200 by 150. At(8, 75) is 18, 85: near the left edge at half height.
    static POINT At(int x, int y) { return {x + 10, y + 10}; }
    // Columns count from 1 and rows from 0. The table must be on the screen already, so cases call
    // this within their action and not while the list is being built. The cast throws if kOne is
    // not a kind of C_Gui_Table.
    POINT Cell(int column, int row)
    {
        const auto& table = dynamic_cast<C_Gui_Table&>(*Find(kOne));
        return OnScreen(table.m_hWnd, table.GetCellRect(column, row).CenterPoint());
    }
    void Leave() { Screen().Click(Window(kElsewhere)); }
    // This and the functions below return an action instead of acting, because the form does not
    // exist yet when the cases are listed. The text is kept as a pointer, so it has to be a
    // literal or live as long as the action.
    auto Type(const char16_t* text)
    {
        return [this, text] {
            SetFocus(Window(kOne));
            Screen().Key('A', {VK_CONTROL}).Key(VK_DELETE).Type(text);
            Leave();
        };
    }
    // Alt and Down open the list, Down goes one further and Return takes it. This reaches entry 1
    // only if the field starts with its first entry, as it does in the cases that use it.
    auto ChooseSecond()
    {
        return [this] {
            SetFocus(Window(kOne));
            Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_DOWN).Key(VK_RETURN);
        };
    }
    // The point is fixed when the case is listed. That works for At but not for Cell, so OnCell
    // and Twice look up the cell when they run.
    auto Click(POINT point)
    {
        return [point] { Screen().Click(point); };
    }
    auto Edit(const char16_t* text) // types into the second cell of the first column
    {
        return [this, text] {
            Screen().DoubleClick(Cell(1, 1)).Key('A', {VK_CONTROL}).Key(VK_DELETE).Type(text).Key(VK_RETURN);
        };
    }
    auto OnCell(int column, int row, int32_t button = VK_LBUTTON)
    {
        return [=, this] { Screen().Click(Cell(column, row), button); };
    }
    auto Twice(int column, int row)
    {
        return [=, this] { Screen().DoubleClick(Cell(column, row)); };
    }
};

// Where a list allows several choices, a click switches one entry. Entry 1 joins entry 0, and the
// event names 0, not the one clicked. A click on entry 0 when it is the only one leaves nothing
// chosen, so "chosen" stands by itself.
TEST_F(UserActions, InFields)
{
    // Clicks the lower arrow at the right edge of the spin control, which goes from 0 to -1.
    const auto down = [this] {
        RECT spin;
        GetWindowRect(Window(kOne), &spin);
        Screen().Click(POINT{spin.right - 8, spin.bottom - 20});
    };
    const auto twice = [this] { Screen().DoubleClick(Window(kOne)); };
    const auto date = DateEdit(kOne, kMarch, kDate);
    // The text of an event has a decimal point and no currency: "7,5" is told as 7.5 and shown as
    // "7,50 EUR". An emptied number becomes nan, an emptied amount 0. The picture starts at 10, 10
    // and is dragged by 10, 20: 15 20 is half way and 20 30 the end, told twice. The panel's edge
    // goes from 199 to 170, so the width becomes 200 - 29 = 171.
    Check({
        {"text", {MaskEdit(kOne, "x")}, Type(u"Anna"), "value, \"Anna\"", "Anna"},
        {"password", {MaskEdit(kOne, "x", kSecret)}, Type(u"Anna"), "value, \"Anna\""},
        {"number",
         {NumberEdit(kOne, 1, kFine)},
         Type(u"0.00623457"),
         "value, \"0.00623457\", 0.00623457",
         "0.00623457"},
        {"number emptied", {NumberEdit(kOne, 1, kFine)}, Type(u""), "value, \"nan\", nan"},
        {"amount", {CurrencyEdit(kOne, 1, kEuro)}, Type(u"7,5"), "value, \"7.5\", 7.5", "7,50 EUR"},
        {"amount emptied", {CurrencyEdit(kOne, 1, kEuro)}, Type(u""), "value, \"0\"", "0,00 EUR"},
        {"day", {date}, Type(u"24.12.2026"), "value; value, day 24.12. 0:0", "24.12.2026"},
        {"spin", {SpinControl(kOne, -5, 5, 0)}, down, "value, -1", "-1"},
        {"text chosen",
         {TextCombo(kOne, {"Tea", "Coffee"}, "Tea")},
         ChooseSecond(),
         "value, entry 1, \"Coffee\"",
         "Coffee"},
        {"text typed", {TextCombo(kOne, {"Tea", "Coffee"}, "")}, Type(u"Milk"), "value, \"Milk\"", "Milk"},
        {"number chosen",
         {NumberCombo(kOne, {1, 0.000005}, 1, kFine)},
         ChooseSecond(),
         "value, entry 1, \"0.000005\", 5e-06",
         "0.000005"},
        {"number typed",
         {NumberCombo(kOne, {1, 2}, 1, kFine)},
         Type(u"0.00623457"),
         "value, \"0.00623457\", 0.00623457",
         "0.00623457"},
        {"amount chosen",
         {NumberCombo::OfAmounts(kOne, {1, 2.5}, 1, kEuro)},
         ChooseSecond(),
         "value, entry 1, \"2.5\", 2.5",
         "2,50 EUR"},
        {"day chosen",
         {NumberCombo::OfDates(kOne, {kMarch, kChristmas}, kMarch, kDate)},
         ChooseSecond(),
         "value, entry 1, day 24.12. 0:0, 2.34639e+07",
         "24.12.2026"},
        {"month", {MonthCalendar(kOne, kMarch)}, Click(At(100, 80)), "value, day 12.3. 0:0"},
        {"check box", {CheckBox(kOne, "On")}, Click(At(8, 75)), "click, 1", "1"},
        {"check box off", {CheckBox(kOne, "On", true)}, Click(At(8, 75)), "click", "0"},
        {"radio button", {RadioButton(kOne, "On")}, Click(At(8, 75)), "click, 1", "1"},
        {"button", {PushButton(kOne, "On")}, Click(At(8, 75)), "click"},
        {"label", {Label(kOne, "On").Reports(Label::kClicks | Label::kDoubleClicks)}, twice, "click; double click"},
        {"picture",
         {Graphic(kOne, 9).Reports(Graphic::kClicks | Graphic::kDoubleClicks)},
         twice,
         "click; double click"},
        {"picture moved",
         {Graphic(kOne, 9).Movable({0, 300, 0, 200})},
         [] { Screen().Drag(At(50, 50), At(60, 70)); },
         "place 15 20 -1 -1; place 20 30 -1 -1; place 20 30 -1 -1"},
        {"panel", {Panel(kOne).Reports(Panel::kClicks)}, Click(At(50, 50)), "click"},
        {"panel's edge",
         {Panel(kOne).With(Panel::kDragRight)},
         [] { Screen().Drag(At(199, 50), At(170, 50)); },
         "place 10 10 171 150"},
        {"long text", {LongText(kOne, "x")}, Type(u"Anna"), "value, \"Anna\"", "Anna"},
        {"list",
         {ListBox(kOne, {"Tea", "Coffee", "Milk"})},
         [] { Screen().DoubleClick(At(20, 20)); },
         "chosen, entry 1, \"Coffee\", all 1; double click, entry 1, \"Coffee\", all 1",
         "1"},
        {"second of list",
         {ListBox(kOne, {"Tea", "Coffee"}, {0}).With(ListBox::kSeveral)},
         Click(At(20, 20)),
         "chosen, entry 0, \"Tea\", all 0 1"},
        {"list left empty",
         {ListBox(kOne, {"Tea", "Coffee"}, {0}).With(ListBox::kSeveral)},
         Click(At(20, 7)),
         "chosen"},
    });
}

TEST_F(UserActions, InTables)
{
    const std::vector<std::string> drinks{"Tea", "Coffee", "Milk"};
    const sample::Table simple(kOne, 3);
    const std::vector<Element> table{sample::Table(kOne, 3)
                                         .Selects({}, true)
                                         .With(sample::Table::kMovesColumns)
                                         .Reports(sample::Table::kColumnWidths),
                                     TextColumn(kPart, "Name", 100, drinks).In(kOne).With(TextColumn::kSortable),
                                     TextColumn(kOther, "More", 60, drinks).In(kOne)};
    // Row 2 is chosen alone; then, with Ctrl, row 0 joins, row 2 leaves and row 0 leaves. The
    // event names a row that is still chosen: it says row 0 when row 2 is clicked away, and has no
    // row at the end.
    const auto withControl = [this] {
        Screen()
            .Click(Cell(1, 2))
            .HoldKey(VK_CONTROL)
            .Click(Cell(1, 0))
            .Click(Cell(1, 2))
            .Click(Cell(1, 0))
            .LetKeyGo(VK_CONTROL);
    };
    // 20 on the screen is 10 below the top of the table, within its header. This calls Cell, so it
    // too may be used only inside an action.
    const auto header = [this](int column) { return POINT{Cell(column, 0).x, 20}; };
    // Rows keep their number when the table is sorted: by name the order is Coffee, Milk, Tea, so
    // the top cell then tells row 1. In "pick", the cell starts with Coffee, entry 1 of the
    // choices, and one step down gives entry 2, "Milk".
    Check({
        {"click", table, OnCell(2, 1), "chosen, row 1, column 202, all 1", "1 "},
        {"with Ctrl", table, withControl,
         "chosen, row 2, column 201, all 2; chosen, row 0, column 201, all 0 2; chosen, row 0, column 201, all 0; "
         "chosen, column 201"},
        {"keys", table, [this] { Screen().Click(Cell(1, 0)).Key(VK_DOWN); },
         "chosen, row 0, column 201, all 0; chosen, row 1, all 1", "1 "},
        {"header of chosen row", table, [=, this] { Screen().Click(Cell(1, 2)).Click(header(1)); },
         "chosen, row 2, column 201, all 2; chosen, row 2, column 201, all 2; widths 2, all 2"},
        {"double click", table, Twice(2, 1), "chosen, row 1, column 202, all 1; double click, row 1, column 202, all 1",
         "1 "},
        {"menu", table, OnCell(2, 1, VK_RBUTTON), "chosen, row 1, column 202, all 1; menu, row 1, column 202, all 1",
         "1 "},
        {"sorted", table, [=, this] { Screen().Click(header(1)).Click(Cell(1, 0)); },
         "chosen, column 201; widths 2; chosen, row 1, column 201, all 1"},
        {"order", table,
         [=] {
             // 10 past the middle of the second column, so that the first one lands behind it.
             Screen().Drag(header(1), POINT{header(2).x + 10, 20});
         },
         "order, column 201 202 201; widths 2"},
        {"text",
         {simple, EditColumn(kPart, "Name", 100, drinks).In(kOne)},
         Edit(u"Cocoa"),
         "chosen, row 1, column 201, all 1; cell of 201, row 1, \"Cocoa\""},
        {"number",
         {simple, NumberColumn(kPart, "Name", 100, {1, 2, 3}).In(kOne)},
         Edit(u"-7"),
         "chosen, row 1, column 201, all 1; cell of 201, row 1, \"-7\", -7"},
        {"number emptied",
         {simple, NumberColumn(kPart, "Name", 100, {1, 2, 3}).In(kOne)},
         Edit(u""),
         "chosen, row 1, column 201, all 1; cell of 201, row 1, \"nan\", nan"},
        {"amount",
         {simple, AmountColumn(kPart, "Name", 100, {1, 2, 3}, kEuro).In(kOne)},
         Edit(u"7,5"),
         "chosen, row 1, column 201, all 1; cell of 201, row 1, \"7.5\", 7.5"},
        {"day",
         {simple, DateColumn(kPart, "Name", 100, {kMarch, kMarch, kMarch}, kDate).In(kOne)},
         Edit(u"24.12.2026"),
         "chosen, row 1, column 201, all 1; cell of 201, row 1, day 24.12. 0:0, 2.34639e+07"},
        {"check",
         {simple, CheckColumn(kPart, "Name", 100, {false, false, false}).In(kOne)},
         OnCell(1, 1),
         "chosen, row 1, column 201, all 1; cell of 201, row 1, 1; click, row 1, column 201, all 1"},
        {"pick",
         {simple, PickColumn(kPart, "Name", 100, drinks, drinks).In(kOne)},
         [this] { Screen().Click(Cell(1, 1)).Key(VK_DOWN, {VK_MENU}).Key(VK_DOWN).Key(VK_RETURN); },
         "chosen, row 1, column 201, all 1; cell of 201, row 1, entry 2, \"Milk\"; click, row 1, column 201, all 1"},
        {"pick typed",
         {simple, PickColumn(kPart, "Name", 100, drinks, drinks, PickColumn::Typing::Yes).In(kOne)},
         Edit(u"Cocoa"),
         "chosen, row 1, column 201, all 1; cell of 201, row 1, \"Cocoa\""},
    });
}

TEST_F(UserActions, InTrees)
{
    // Events name a node by its number, but Cell counts rows: nodes 11 to 16 are rows 0 to 5. Node
    // 15 keeps row 4 although its parent 14 is closed, so 16 is row 5.
    const std::vector<Element> tree{Tree(kOne).Reports(Tree::kDrops),
                                    NodeColumn(kPart, "Name", 150,
                                               {{11, "Letters", {{12, "March"}, {13, "April"}}},
                                                {14, "Bills", {{15, "One"}}, false},
                                                {16, "Rest", {}, true, -1, true}})
                                        .In(kOne)};
    // Here events name the position of a row, and the first value of an entry is its depth.
    // Dresden at depth 2 belongs to Germany in row 0 and is reached after that has been opened.
    const std::vector<Element> levels{
        TableTree(kOne, 4),
        LevelColumn(kPart, "Place", 100,
                    {{1, "Germany"}, {2, "Dresden", false, false, true}, {1, "Monaco"}, {1, "France", false, true}})
            .In(kOne),
        NumberColumn(kOther, "People", 60, {83, 1, 4, 6}).In(kOne)};
    const auto rename = [this](int row) {
        return
            [=, this] { Screen().Click(Cell(1, row)).Key(VK_F2).Key('A', {VK_CONTROL}).Type(u"New").Key(VK_RETURN); };
    };
    const auto arrow = [this](int row) { return [=, this] { Screen().Click(POINT{20, Cell(1, row).y}).Wait(1000); }; };
    Check({
        {"click", tree, OnCell(1, 2), "chosen, row 13, column 201, all 13"},
        {"double click", tree, Twice(1, 2),
         "chosen, row 13, column 201, all 13; double click, row 13, column 201, all 13"},
        {"menu", tree, OnCell(1, 2, VK_RBUTTON),
         "chosen, row 13, column 201, all 13; menu, row 13, column 201, all 13"},
        {"opened", tree, arrow(3), "opening, row 14"},
        {"closed", tree, arrow(0), "closing, row 11"},
        {"renamed", tree, rename(5), "chosen, row 16, column 201, all 16; cell of 201, row 16, \"New\""},
        {"dropped in front", tree,
         [this] {
             // 6 above the middle is the upper part of the first row, so the node lands in front
             // of it and the event has row 0 instead of a node. The next case aims 6 below the
             // middle of the last row to land behind it.
             Screen().Drag(Cell(1, 5), POINT{Cell(1, 0).x, Cell(1, 0).y - 6});
         },
         "drop, row 0 16; chosen, row 16, column 201, all 16"},
        {"dropped behind", tree,
         [this] {
             Screen().Drag(Cell(1, 0), POINT{Cell(1, 5).x, Cell(1, 5).y + 6});
         },
         "drop, row 16 11; chosen, row 11, column 201, all 11"},
        {"level opened", levels, arrow(3), "opening, row 3"},
        {"level renamed", levels,
         [=] {
             // Germany, whose child is already in the list, opens without an event, unlike France
             // in "level opened", which has no child there.
             arrow(0)();
             rename(1)();
         },
         "chosen, row 1, column 201, all 1; cell of 201, row 1, \"New\""},
        {"number", levels,
         [this] { Screen().DoubleClick(Cell(2, 2)).Key('A', {VK_CONTROL}).Type(u"5").Key(VK_RETURN); },
         "chosen, row 2, column 202, all 2; cell of 202, row 2, \"5\", 5"},
    });
}

TEST_F(UserActions, AmongRecordsOfADatabase)
{
    constexpr int32_t kFirst = 200, kCount = 100;
    std::vector<std::string> names;
    for (int32_t i = 0; i < kCount; ++i)
        names.push_back("Person " + std::to_string(kFirst + i));
    const std::vector<Element> table{DatabaseTable(kOne, 1000).SelectsSeveral().With(DatabaseTable::kFilters),
                                     DatabaseColumn(kPart, "Name", 150).In(kOne)};
    // Wraps an action for a table whose column starts without content: sends records 200 to 299,
    // throws away the events this causes, and then acts. The action is copied, as the argument may
    // be gone when the case runs; names is only referred to and has to live until Check is done.
    const auto in = [&](const std::function<void()>& act) {
        return [&, act] {
            Say(Update(kForm)
                    .Set(kOne, DatabaseTable::Window(kFirst, kCount))
                    .Set(kPart, DatabaseColumn::Cells(names)));
            Told();
            act();
        };
    };
    // Events tell the number of the record, not the row in the table: Cell(1, 2) is the third
    // record sent, 200 + 2 = 202.
    Check({
        {"click", table, in(OnCell(1, 2)), "chosen, row 202, all 202"},
        {"double click", table, in(Twice(1, 2)),
         "chosen, row 202, all 202; double click, row 202, column 201, all 202"},
        {"menu", table, in(OnCell(1, 2, VK_RBUTTON)), "chosen, row 202, all 202; menu, row 202, column 201, all 202"},
        {"with Shift", table,
         in([this] { Screen().Click(Cell(1, 1)).HoldKey(VK_SHIFT).Click(Cell(1, 3)).LetKeyGo(VK_SHIFT); }),
         "chosen, row 201, all 201; chosen, row 203, all 201 202 203"},
        {"keys", table, in([this] { Screen().Click(Cell(1, 1)).Key(VK_DOWN); }),
         "chosen, row 201, all 201; chosen, row 202, all 202"},
        {"filter", table, in([this] {
             // Opens the filter field by a direct call, so only the typing goes through the
             // screen.
             dynamic_cast<C_Gui_Table&>(*Find(kOne)).GetHeader().BeginCaptionEdit(1, 1, true);
             Screen().Type(u"Anna").Key(VK_RETURN);
         }),
         "value, column 201, \"Anna\""},
        {"header", table, in([this] {
             // Unlike in the plain table above, a click on the header is told as a click on the
             // column and not as a choice.
             Screen().Click(POINT{Cell(1, 2).x, 20});
         }),
         "click, column 201"},
    });
}

TEST_F(UserActions, InConfigurationBoxes)
{
    const std::vector<Element> box{ConfigurationBox(kOne, 5, 3),
                                   SymbolColumn(kPart, 20, {9, 9, 9}).In(kOne),
                                   ChoiceColumn(kOther, 22, {true, false, false}).In(kOne),
                                   OptionColumn(kNext, "Colour", 60, {"Red", "Blue", "Green"}).In(kOne),
                                   PriceColumn(kMore, "Price", 50, {1, 2, 3}, kEuro).In(kOne),
                                   NoteColumn(kRest, "Note", 40, {"x", "y", "z"}).In(kOne)};
    // The columns differ in what they tell. A click on a choice tells the chosen row and the new
    // value 1, while one on a symbol tells a click without choosing the row. In "passed", the Down
    // key after the click on an option adds no event.
    Check({
        {"chosen", box, OnCell(2, 1), "chosen, row 1, column 202, all 1; cell of 202, row 1, \"1\", 1"},
        {"passed", box, [this] { Screen().Click(Cell(3, 0)).Key(VK_DOWN); }, "chosen, row 0, column 203, all 0"},
        {"explained", box, OnCell(1, 1), "click, row 1"},
        {"note", box, [this] { Screen().DoubleClick(Cell(5, 1)).Key('A', {VK_CONTROL}).Type(u"Gift").Key(VK_RETURN); },
         "chosen, row 1, column 205, all 1; cell of 205, row 1, \"Gift\""},
    });
}

TEST_F(UserActions, InViews)
{
    // The appointment lasts until 23:00, so the point 100, 100 falls into it. In the calendar
    // without entries the same point means 9:30.
    const C_DateTime late(C_Date(kMarch), 23, 0, 0);
    const auto dinner = Calendar(kOne, kMarch, kMarch, {{kMarch, late, "Dinner"}});
    const auto graph = Graph(kOne, {{.id = 7, .text = "Order", .x = 10, .y = 10}});
    // The first panel is 100 wide. The drag from 102 to 70 takes 32 away and leaves 68; the bar
    // takes 5, so the second panel starts at 73 and gets 200 - 73 = 127.
    const std::vector<Element> panels{
        Splitter(kOne, kPart, kOther).With(Splitter::kSideBySide).First(100).Reports(Splitter::kMoves)};
    // Closing a page is told as a request, "to close". A double click on an appointment names its
    // entry, while one on a node of the graph names the node only among the chosen ones. The arrow
    // of the panel that opens is at 192, near the right edge at 200.
    Check({
        {"page",
         {TabControl(kOne, kPart), TabPage(kPart, "First").In(kOne), TabPage(kOther, "Second").In(kOne)},
         Click(At(60, 10)),
         "page, page 202"},
        {"page closed",
         {TabControl(kOne, kPart), TabPage(kPart, "First").In(kOne),
          TabPage(kOther, "Second").In(kOne).With(TabPage::kClosable)},
         [] { Screen().Click(At(50, 10)).Wait(1000).Move(At(52, 10)).Click(At(81, 10)); },
         "page, page 202; to close, page 202"},
        {"appointment", {dinner}, Click(At(100, 100)), "chosen, entry 0"},
        {"appointment twice",
         {Element(dinner)},
         [] { Screen().DoubleClick(At(100, 100)); },
         "chosen, entry 0; double click, entry 0"},
        {"free time", {Calendar(kOne, kMarch, kMarch, {})}, Click(At(100, 100)), "chosen; value, day 4.3. 9:30"},
        {"node", {graph}, Click(At(50, 120)), "chosen, entry 7, all 7"},
        {"node twice",
         {graph},
         [] { Screen().DoubleClick(At(50, 120)); },
         "chosen, entry 7, all 7; double click, all 7"},
        {"splitter", panels, [] { Screen().Drag(At(102, 50), At(70, 50)); },
         "place of 201 0 0 68 150; place of 202 73 0 127 150"},
        {"panel that opens",
         {SubFormCombo(kOne, 100, 100).Reports(SubFormCombo::kOpening | SubFormCombo::kClosing), Panel(kPart).In(kOne),
          Panel(kOther).In(kOne)},
         [] { Screen().Click(At(192, 75)).Wait(1000).Key(VK_ESCAPE); },
         "opening; closing"},
        {"toolbar", {Toolbar(kOne, {1}).Menu({{1, "Go", MenuLook::WithCaption, 3}})}, Click(At(10, 10)), "item 1"},
    });
}

} // namespace server_library_test
