// The user's actions in tables, trees and configuration boxes are recorded, and a replay must repeat them.

#include "tests/client_run.h"
#include "tests/testlink/test_tool.h"

#include "control/test_recording.h"
#include "sample/elements/configuration_box.h"
#include "sample/elements/table.h"
#include "sample/elements/tree.h"
#include "table_elements/box.h"
#include "table_elements/compact_box.h"
#include "table_elements/table.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <optional>
#include <string>
#include <utility>
#include <vector>

using namespace client;
using namespace sample;

namespace table_steps_test {

// The numbers run on from kList, so kPieces is 202, kSold 204 and kTip 212. Some expected events
// below spell them out, as in "204: 91", so an enumerator put in the middle would break those
// texts. Shop also takes kChosen + 10 and kPaid + 10, which are 218 and 221, for symbol columns.
enum {
    kForm = 100,
    kList = 200,
    kArticle,
    kPieces,
    kPlace,
    kSold,
    kFolders,
    kNames,
    kBox,
    kChosen,
    kSeat,
    kFolded,
    kPaid,
    kTip
};

// With `isTurned` the order of the articles is reversed, and all elements have other numbers.
constexpr int32_t kOtherNumbers = 10000;
constexpr Look<PickColumn> kGroupsValues{.style = 0x2000}; // neighbours with the same text look like one cell

// Both variants show the same three rows. The turned one moves each list one place to the left:
// Tea, Coffee, Milk becomes Coffee, Milk, Tea, so Milk goes from row 2 to row 1 and Tea from row 0
// to row 2. The three lists must move together, or an article would lose its own place and number
// of pieces.
Commands Shop(bool isTurned)
{
    // Every number of an element goes through this, also the one given to In(), or a column of the
    // turned shop would name a table that is not there.
    const auto id = [isTurned](int32_t number) { return isTurned ? number + kOtherNumbers : number; };
    std::vector<std::string> articles{"Tea", "Coffee", "Milk"}, places{"Cellar", "Shelf", "Shelf"};
    std::vector<double> pieces{3, 1, 2};
    if (isTurned) {
        std::rotate(articles.begin(), articles.begin() + 1, articles.end());
        std::rotate(places.begin(), places.begin() + 1, places.end());
        std::rotate(pieces.begin(), pieces.begin() + 1, pieces.end());
    }
    // The tests address columns by the order in which they are added here, counted from 1: in the
    // list Article is 1, Pieces 2, Place 3 and Sold 4, and in the two boxes Seat and Tip are 3.
    // Rows count from 0. A column added in front of others shifts the clicks meant for them.
    return Commands()
        .Formats({{2, "1*"}})
        .Show(Form(id(kForm), "Shop")
                  .Size(400, 300)
                  .Add(Table(id(kList), 3)
                           .At(0, 0, 250, 100)
                           .Selects({}, true)
                           .Reports(Table::kColumnWidths)
                           .With(Table::kMovesColumns))
                  .Add(TextColumn(id(kArticle), "Article", 100, articles).In(id(kList)).With(TextColumn::kSortable))
                  .Add(NumberColumn(id(kPieces), "Pieces", 60, pieces).In(id(kList)).Reports(NumberColumn::kLeaving))
                  .Add(PickColumn(id(kPlace), "Place", 60, places, {"Cellar", "Shelf", "Shop"})
                           .In(id(kList))
                           .With(kGroupsValues))
                  .Add(CheckColumn(id(kSold), "Sold", 60, {false, false, false}).In(id(kList)))
                  .Add(Tree(id(kFolders)).At(0, 100, 200, 100))
                  .Add(NodeColumn(id(kNames), "Name", 200, {{1, "Letters", {{2, "March"}}}, {4, "Bills"}})
                           .In(id(kFolders)))
                  .Add(ConfigurationBox(id(kBox), 3, 3).At(200, 100, 200, 100))
                  .Add(SymbolColumn(id(kChosen + 10), 18, {4, 4, 4}).In(id(kBox)))
                  .Add(ChoiceColumn(id(kChosen), 20, {false, true, false}).In(id(kBox)))
                  .Add(OptionColumn(id(kSeat), "Seat", 150, {"Wool", "Leather", "Cloth"}).In(id(kBox)))
                  .Add(ConfigurationBox(id(kFolded), 3, 3).AsksFor(2, 2).Folds().At(200, 210, 160, 20))
                  .Add(SymbolColumn(id(kPaid + 10), 18, {4, 4, 4}).In(id(kFolded)))
                  .Add(ChoiceColumn(id(kPaid), 0, {true, false, false}).In(id(kFolded)))
                  .Add(PriceColumn(id(kTip), "Tip", 100, {1, 5, 9}, 2).In(id(kFolded))));
}

// Collects all events of tables that the server gets.
class Shopkeeper
{
public:
    explicit Shopkeeper(bool isTurned = false)
        : mbTurned(isTurned)
    {
    }
    std::string GetStartText() const { return mServer.GetStartText(); }
    // Returns a copy of the events in the order in which they came. Start has closed the client
    // before this is called, so the user's actions are over by then.
    std::vector<std::string> HearAll()
    {
        mServer.WaitForEnd(std::chrono::milliseconds(0));
        return mHeard;
    }

private:
    const bool mbTurned;
    std::vector<std::string> mHeard;
    // Has to stay the last member. Its initializer reads mbTurned and its handler appends to
    // mHeard, so both must exist before the server does and must outlive it.
    Server mServer{Shop(mbTurned), [this](const S_Event& event, Commands&) {
                       // Events without an element and reports of the current cell's rectangle are
                       // left out, so they cannot make a recording and its replay differ.
                       if (event.element == 0 || event.code == COM_TAB_UpdateCurrentCellRect)
                           return;
                       // Takes the offset of the turned shop away again, so that both shops give
                       // comparable texts: 10200 becomes 200, while small numbers such as rows and
                       // columns stay as they are.
                       const auto known = [](int64_t id) { return id > kOtherNumbers ? id - kOtherNumbers : id; };
                       // A line has the form "element: code numbers", for example "202: 91 2".
                       // Only the numbers of an event get in, not its text, so the "12" that a
                       // test types does not appear here.
                       std::string text = std::to_string(known(event.element)) + ": " + std::to_string(event.code);
                       // These events begin with the state of the mouse.
                       const bool hasState = event.code == COM_TAB_SelectionChanged || event.code == COM_SelectTrigger;
                       for (size_t i = hasState ? 1 : 0; i < event.numbers.size(); ++i)
                           text += ' ' + std::to_string(known(event.numbers[i]));
                       mHeard.push_back(text);
                   }};
};

// GetCellRect counts from the corner of the table's window, but the mouse needs a point on the
// screen, hence the conversion. The point holds only until the layout changes, so the tests
// compute it again after they widen, sort or drag columns.
POINT Centre(const C_Gui_Table& table, int32_t column, int32_t row)
{
    POINT cell = table.GetCellRect(column, row).CenterPoint();
    ClientToScreen(table.m_hWnd, &cell);
    return cell;
}

// One long visit that uses each kind of element in the shop. The order matters, since later clicks
// meet what earlier ones have left behind, such as the widened column and the rows after the click
// on the caption.
void Visit(ClientRun& run)
{
    // The cast to a reference throws std::bad_cast if the element is of another class, so a wrong
    // number stops the visit instead of clicking somewhere else.
    const auto find = [&run](int32_t id) -> C_Gui_Table& {
        return dynamic_cast<C_Gui_Table&>(*run.Controller().FindElement(id));
    };
    C_Gui_Table& list = find(kList);
    Screen().Click(Centre(list, 1, 1));
    Screen().Click(Centre(list, 2, 2)).Type(u"12").Key(VK_RETURN);
    Screen().Click(Centre(list, 4, 0));
    const CRect cell = list.GetCellRect(1, 0);
    // Five pixels above the first row lies the caption, and the right edge of column 1 is the
    // border there. Dragging it by 20 pixels changes the width of Article, which the table has
    // been told to report.
    POINT border{cell.right, cell.top - 5};
    ClientToScreen(list.m_hWnd, &border);
    Screen().Drag(border, POINT{border.x + 20, border.y});
    // There is no cell for the caption, so its place is the centre of the first row moved up by
    // the height of one row. Article is the column marked as sortable.
    POINT caption = Centre(list, 1, 0);
    caption.y -= list.GetCellRect(1, 0).Height();
    Screen().Click(caption);
    Screen().Click(Centre(list, 1, 0));

    Screen().Click(Centre(list, 3, 1)).Key(VK_DOWN).Key(VK_RETURN);

    C_Gui_Table& folders = find(kFolders);
    // Row 2 is Bills only as long as Letters is open and March takes row 1. That is why it is
    // clicked before the minus key closes Letters; the plus key opens it again.
    Screen().Click(Centre(folders, 1, 2));
    Screen().Click(Centre(folders, 1, 0)).Key(VK_SUBTRACT).Key(VK_ADD);

    // The cells of the configuration box belong to a grid inside it, so the grid and not the
    // element is asked for their rectangles.
    C_Gui_Table& box = *dynamic_cast<C_Feme_DBSKonfigBoxTable&>(*run.Controller().FindElement(kBox)).GetGrids().front();
    Screen().Click(Centre(box, 3, 2));
    Screen().Click(Centre(box, 1, 0));

    auto& folded = dynamic_cast<C_Feme_DBSKonfigBoxTableCompact&>(*run.Controller().FindElement(kFolded));
    Screen().Click(Centre(folded.GetRow(), 1, 0));
    // The folded box has two tables: the row that is visible when it is closed, and the list that
    // drops down. The list is opened by a call before its second row is clicked; after that the
    // price is typed in the row again.
    folded.OpenDropDown();
    Screen().Click(Centre(folded.GetList(), 1, 1));
    Screen().Click(Centre(folded.GetRow(), 3, 0)).Type(u"7").Key(VK_RETURN);
}

using Recording = std::array<C_StringList, 3>;

// Runs a client once against the shop, with the tool giving it the action. Without `visit` nobody
// touches the client, as in a replay, where the steps come from the recording. The result is empty
// if the tool got none.
std::optional<S_RecorderAction> Start(Shopkeeper& shop, S_RecorderAction action, void (*visit)(ClientRun&) = nullptr)
{
    Tool tool;
    tool.Begin(std::move(action));
    {
        // The braces end the client before the result of the tool is read. The start texts of
        // server and tool are joined, so one client talks to both.
        ClientRun run(C_StringA(shop.GetStartText() + tool.GetStartText()).ToStringU());
        if (visit)
            visit(run);
    }
    return tool.GetResult();
}

// Fills `heard` even if the tool got no result; the recording then consists of three empty lists.
// Stage and shop are new for each run, so a replay starts from the same data as the recording and
// not from what the visit has changed.
Recording Record(void (*visit)(ClientRun&), std::vector<std::string>& heard)
{
    const TestStage stage;
    Shopkeeper shop;
    const auto result = Start(shop, {u"QTD2IEP_ACTION", u"RECORD", {}}, visit);
    heard = shop.HearAll();
    return result ? result->lists : Recording();
}

// Returns what the shop heard during the replay, for comparison with the events of the recording.
// The third list of a recording has one entry for each step.
std::vector<std::string> Replay(const Recording& recorded, bool isTurned = false)
{
    const TestStage stage;
    Shopkeeper shop(isTurned);
    const auto result = Start(shop, {u"QTD2IEP_REPLAY", u"", WithStart(recorded, u"-start=shop")});
    EXPECT_TRUE(result && result->value == u"IEP2QTD_EndReplaySession");
    // The steps of the replay are recorded again.
    const int32_t steps = result && !isTurned ? recorded[2].GetCount() : 0;
    // The first list of the result has three entries for each step, and the one compared is at 3 *
    // step + 3: step 0 is at 3, step 1 at 6. The loop ends where either list does. A turned shop
    // is left out, because its events name other elements and rows.
    for (int32_t step = 0; step < steps && 3 * step + 3 < result->lists[0].GetCount(); ++step)
        EXPECT_EQ(EventsOf(result->lists[0][3 * step + 3]).GetView(), EventsOf(recorded[2][step]).GetView()) << step;
    return shop.HearAll();
}

TEST(TableSteps, AreRecordedAndRepeated)
{
    std::vector<std::string> heard;
    const Recording recorded = Record(Visit, heard);
    EXPECT_EQ(Replay(recorded), heard);
}

TEST(TableSteps, FollowColumnsThatTheUserHasDragged)
{
    const auto visit = [](ClientRun& run) {
        auto& list = dynamic_cast<C_Feme_Tabelle&>(*run.Controller().FindElement(kList));
        const auto captionOf = [&list](int32_t column) {
            const POINT cell = Centre(list, column, 0);
            return POINT{cell.x, cell.y - list.GetCellRect(1, 0).Height()};
        };
        // Place is dropped on the caption of Article. The cells are asked for again afterwards, so
        // the next clicks go to the columns as they stand then.
        Screen().Drag(captionOf(3), captionOf(1));
        Screen().Click(Centre(list, 2, 2));
        Screen().Click(Centre(list, 3, 1)).Type(u"12").Key(VK_RETURN);
    };
    std::vector<std::string> heard;
    const Recording recorded = Record(visit, heard);
    ASSERT_FALSE(heard.empty());
    // Without this check the test would also pass if the drag had moved nothing, since recording
    // and replay would still agree.
    EXPECT_TRUE(heard[0].starts_with("200: " + std::to_string(COM_TableColumnMoved)));
    EXPECT_EQ(Replay(recorded), heard);
}

// A click with Ctrl adds a row to the selection, and a click without it selects only one.
TEST(TableSteps, SelectTheSameNumberOfRows)
{
    const auto visit = [](ClientRun& run) {
        auto& list = dynamic_cast<C_Gui_Table&>(*run.Controller().FindElement(kList));
        const auto choose = [&list](int32_t row, int key) {
            if (key)
                Screen().HoldKey(key);
            // The wait is longer than the 500 milliseconds in which Windows by default takes two
            // clicks for a double click. The key is still held meanwhile and is let go only after
            // it.
            Screen().Click(Centre(list, 1, row)).Wait(600);
            if (key)
                Screen().LetKeyGo(key);
        };
        // By the usual rules of Windows this selects row 0, then 0 and 2, then only 1, then 1 and
        // 2. Each click changes the selection, hence four events.
        choose(0, 0);
        choose(2, VK_CONTROL);
        choose(1, 0);
        choose(2, VK_SHIFT);
    };
    std::vector<std::string> heard;
    const Recording recorded = Record(visit, heard);
    EXPECT_EQ(heard.size(), 4u);
    EXPECT_EQ(Replay(recorded), heard);
}

TEST(TableSteps, RepeatClicksInCheckBoxes)
{
    const auto visit = [](ClientRun& run) {
        const auto& list = dynamic_cast<C_Gui_Table&>(*run.Controller().FindElement(kList));
        // The first two clicks hit the same box, so they need the pause to stay two single clicks.
        // The second undoes the first, and therefore the events are counted and not the final
        // state of the box.
        Screen().Click(Centre(list, 4, 1)).Wait(1000).Click(Centre(list, 4, 1)).Click(Centre(list, 4, 2));
    };
    std::vector<std::string> heard;
    const Recording recorded = Record(visit, heard);
    EXPECT_EQ(std::ranges::count_if(heard, [](auto& event) { return event.starts_with("204: 91"); }), 3);
    EXPECT_EQ(Replay(recorded), heard);
}

// Also beside the rows, where the server hears of no cell.
TEST(TableSteps, RepeatDoubleClicks)
{
    const auto visit = [](ClientRun& run) {
        const auto& list = run.Find<C_Gui_Table>(kList);
        const auto& box = run.Find<C_Gui_Table>(kBox);
        for (const C_Gui_Table* table : {&list, &box}) {
            const POINT cell = Centre(*table, table == &list ? 1 : 3, 2);
            // Row 2 is the last one, so 25 pixels below its centre there is no row. The pauses
            // keep the double clicks apart. Two tables with two places each give the four events
            // expected below.
            Screen().Wait(1000).DoubleClick(cell).Wait(1000).DoubleClick(POINT{cell.x, cell.y + 25});
        }
    };
    std::vector<std::string> heard;
    const Recording recorded = Record(visit, heard);
    const std::string code = ": " + std::to_string(COM_TAB_DblClick);
    EXPECT_EQ(std::ranges::count_if(heard, [&](auto& event) { return event.find(code) != std::string::npos; }), 4);
    EXPECT_EQ(Replay(recorded), heard);
}

// The server does not hear of a group that closes, but the rows below it move.
TEST(TableSteps, CloseAndOpenGroups)
{
    const auto visit = [](ClientRun& run) {
        const auto& list = run.Find<C_Gui_Table>(kList);
        // Rows 1 and 2 both say Shelf and form a group, whose marker is at the left edge of its
        // first cell. The rectangle is read while the group is open, so its height can serve as
        // the expected one after opening.
        const CRect shelf = list.GetCellRect(3, 1);
        const POINT marker = OnScreen(list.m_hWnd, {shelf.left + 5, shelf.CenterPoint().y});
        // The first click closes the group, and row 2 shrinks to height 0; the second gives it its
        // height back.
        for (const int32_t height : {0, shelf.Height()}) {
            Screen().Wait(1000).Click(marker);
            EXPECT_EQ(list.GetCellRect(3, 2).Height(), height);
        }
    };
    std::vector<std::string> heard;
    const Recording recorded = Record(visit, heard);
    // One step for each click. As the server hears nothing of the closing, this count and the
    // comparison of steps in Replay have to show that it was recorded.
    EXPECT_EQ(recorded[2].GetCount(), 2);
    EXPECT_EQ(Replay(recorded), heard);
}

// A step must not end between press and release, since its picture would show a state in between.
TEST(TableSteps, DoNotEndWhileTheMouseIsDown)
{
    std::vector<std::string> heard;
    const auto visit = [](ClientRun& run) {
        C_QTDRecorder& recorder = *C_TestRecording::Of(run.Controller());
        const auto countSteps = [&recorder] { return recorder.BuildResultLists()[2].GetCount(); };
        const int32_t before = countSteps();
        const auto& list = dynamic_cast<C_Gui_Table&>(*run.Controller().FindElement(kList));
        Screen().Move(Centre(list, 1, 1)).Press();
        // Asks for the end of the step while the button is down. The number of steps must not
        // change yet, but must have grown once the button is released.
        recorder.CompleteRecordedStep();
        EXPECT_EQ(countSteps(), before);
        Screen().Release();
        EXPECT_GT(countSteps(), before);
    };
    Record(visit, heard);
}

TEST(TableSteps, FindTheirRowsWhereverTheyAre)
{
    const auto visit = [](ClientRun& run) {
        auto& list = dynamic_cast<C_Feme_Tabelle&>(*run.Controller().FindElement(kList));
        Screen().Click(Centre(list, 2, 2)).Type(u"12").Key(VK_RETURN);
        Screen().Click(Centre(list, 3, 2)).Key(VK_DOWN).Key(VK_RETURN);
    };
    std::vector<std::string> heard;
    const Recording recorded = Record(visit, heard);
    // Milk is in row 2 here and in row 1 of the turned shop. So "202: 91 2" must become "202: 91
    // 1", while numbers that are not rows stay, such as the last one of "203: 61 2 2".
    EXPECT_EQ(heard, (std::vector<std::string>{"200: 90 1 2 0 2 1", "202: 91 2", "200: 47 1 2 200 0 1",
                                               "200: 90 1 2 0 2 2", "203: 61 2 2", "200: 48 2 2"}));
    EXPECT_EQ(Replay(recorded, true), (std::vector<std::string>{"200: 90 1 1 0 1 1", "202: 91 1", "200: 47 1 1 200 0 1",
                                                                "200: 90 1 1 0 1 2", "203: 61 1 2", "200: 48 2 1"}));
}

// Neither the typed password nor the text of its row may be readable in the recording.
TEST(TableSteps, ContainNoReadablePasswords)
{
    constexpr int32_t kPassword = 2;
    std::vector<std::string> heard;
    // Used for the recording and for the replay. Both append to the same `heard`, which is never
    // cleared, so the replay has typed the right password only if "Anna" is in it twice.
    const auto visit = [&](S_RecorderAction word, bool isRecording) {
        const TestStage stage;
        SetPasswordKey();
        Server server(Commands()
                          .Formats({{kPassword, "1*"}})
                          .Show(Form(kForm, "Doors")
                                    .Size(300, 200)
                                    .Add(Table(kList, 2).At(10, 10, 260, 150))
                                    .Add(EditColumn(kArticle, "Password", 120, {"tree", "tree"}, kPassword).In(kList))),
                      [&heard](const S_Event& event, Commands&) {
                          if (event.code == COM_TAB_ContentChanged)
                              heard.push_back(event.GetText());
                      });
        Tool tool;
        tool.Begin(std::move(word));
        {
            ClientRun run(C_StringA(server.GetStartText() + tool.GetStartText()).ToStringU());
            auto& list = dynamic_cast<C_Gui_Table&>(*run.Controller().FindElement(kList));
            if (isRecording)
                Screen().Click(Centre(list, 1, 1)).Type(u"Anna").Key(VK_RETURN);
        }
        return tool.GetResult();
    };
    const auto recorded = visit({u"QTD2IEP_ACTION", u"RECORD", {}}, true);
    ASSERT_TRUE(recorded && recorded->lists[2].GetCount() > 0);
    const C_StringA events = EventsOf(recorded->lists[2][0]);
    EXPECT_EQ(events.Find("QQBuAG4AYQ"), -1); // "Anna" in Base64
    EXPECT_EQ(events.Find("dAByAGUAZQ"), -1); // "tree"
    EXPECT_TRUE(visit({u"QTD2IEP_REPLAY", u"", WithStart(recorded->lists, u"-start=doors")}, false));
    EXPECT_EQ(heard, (std::vector<std::string>{"Anna", "Anna"}));
}

// Some servers put tags on the elements in cells, one element for each row.
Element InCell(Element element, int32_t tag)
{
    // A derived class may name a protected member of its base, and the pointer it gets this way
    // has the type of the base. So the tag can be set on any element, without making one of class
    // Tag.
    struct Tag : Element
    {
        static int32_t ElementHead::*Get() { return &Tag::mTag; }
    };
    element.*Tag::Get() = tag;
    return element.In(kList).At(0, 0, 80, 24);
}

// A replayed button must be in the row with the same bill, even if that row has moved.
TEST(TableSteps, PressButtonsInTheCellsOfTheSameRow)
{
    constexpr int32_t kPay = 300;
    std::vector<int32_t> paid;
    int32_t tag = -672;
    int32_t first = kPay; // the number of the first button
    enum class Cells { Buttons, Texts, Empty } shown = Cells::Buttons;
    // Captures by reference, so `tag`, `first` and `shown` have to be set before each call; they
    // decide what the form of that run contains.
    const auto visit = [&](std::vector<std::string> bills, S_RecorderAction word, bool isRecording) {
        const TestStage stage;
        Form form = Form(kForm, "Bills")
                        .Size(300, 200)
                        .Add(Table(kList, 3).At(10, 10, 260, 150))
                        .Add(TextColumn(kArticle, "Bill", 120, bills).In(kList))
                        .Add(TextColumn(kPieces, "Action", 80, {"", "", ""}).In(kList));
        Update cells(kForm);
        if (shown != Cells::Empty) {
            for (const int32_t id : {first, first + 1, first + 2})
                form.Add(InCell(shown == Cells::Texts ? Element(Label(id, "Paid"))
                                                      : PushButton(id, "Pay " + std::to_string(id - first)),
                                tag));
            // Puts the three elements into the cells of the Action column, one for each row. With
            // Cells::Empty the update stays without content.
            cells.Set(kList, Table::CellElements(kPieces, {first, first + 1, first + 2}));
        }
        Server server(Commands().Show(form).Change(cells), [&](const S_Event& event, Commands&) {
            for (const int32_t row : {0, 1, 2}) {
                if (event.IsClick(first + row))
                    paid.push_back(row);
            }
        });
        Tool tool;
        tool.Begin(std::move(word));
        {
            ClientRun run(C_StringA(server.GetStartText() + tool.GetStartText()).ToStringU());
            if (isRecording)
                Screen().Click("Pay 1");
        }
        return tool.GetResult();
    };
    // "Pay 1" is recorded in the row of Coffee, row 1. In the replays Coffee is in row 2, where
    // the button is called "Pay 2", so neither the name nor the old row leads to it, only the
    // bill. The second replay also has other numbers, from 350. The third has no button in the
    // row, so its step must fail.
    for (const auto& [used, withoutButtons] : {std::pair{-672, Cells::Empty}, std::pair{-1, Cells::Texts}}) {
        tag = used;
        paid.clear();
        first = kPay;
        shown = Cells::Buttons;
        const auto recorded = visit({"Tea", "Coffee", "Milk"}, {u"QTD2IEP_ACTION", u"RECORD", {}}, true);
        ASSERT_TRUE(recorded);
        for (const auto& [now, cells] : {std::pair{kPay, Cells::Buttons}, std::pair{kPay + 50, Cells::Buttons},
                                         std::pair{kPay + 100, withoutButtons}}) {
            first = now;
            shown = cells;
            const auto result = visit({"Tea", "Milk", "Coffee"},
                                      {u"QTD2IEP_REPLAY", u"", WithStart(recorded->lists, u"-start=bills")}, false);
            ASSERT_TRUE(result);
            EXPECT_EQ(result->value,
                      cells == Cells::Buttons ? u"IEP2QTD_EndReplaySession" : u"IEP2QTD_ReplayStepFailed")
                << now;
        }
        // Row 1 comes from the recording and row 2 from each of the two replays with buttons. The
        // failed replay must not add a click.
        EXPECT_EQ(paid, (std::vector<int32_t>{1, 2, 2})) << tag;
    }
}

} // namespace table_steps_test
