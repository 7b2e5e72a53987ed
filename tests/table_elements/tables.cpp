// Tables, trees and configuration boxes as a server describes them, and the events that they send.

#include "tests/step_recorder.h"
#include "tests/table_elements/table_run.h"

#include "base/process/input_state.h"
#include "forms/element_commands.h"
#include "forms/element_queries.h"
#include "forms/windows/form_tooltip.h"
#include "platform/controls/edit.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "sample/elements/configuration_box.h"
#include "sample/elements/list_box.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/push_button.h"
#include "sample/elements/tree.h"
#include "table/inspection.h"
#include "table_elements/box.h"
#include "table_elements/box_column.h"
#include "table_elements/tree.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace tables_test {

// Lets a small server describe forms with tables, trees and configuration boxes, works on them
// like a user, a test tool or the server, and compares what the client shows and what the server
// hears. This fixture has one form for the tests that can share it; the others build a run with a
// form of their own. What the server sends waits until the client speaks to it, so tests send a
// heartbeat or click before they look at the result. Reading events takes them from the queue, so
// a test has to empty it before it waits for a particular one.
class Tables : public testing::Test
{
protected:
    template <class Kind> Kind& Find(int32_t id) { return mRun.Find<Kind>(id); }

    TestStage mStage;
    // The numbers in the expected events come from here: 100 is the form, 200 the table, 202 its
    // column of pieces, 207 the tree and 208 the column of its nodes. The second row of the box is
    // the chosen one at the start.
    Server mServer{Commands().Show(
        Form(kForm, "Shop")
            .Size(400, 300)
            .Add(sample::Table(kList, 2).At(0, 0, 200, 100).Without(sample::Table::kTabLeaves))
            .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee"})
                     .In(kList)
                     .With(sample::TextColumn::kSortable))
            .Add(sample::NumberColumn(kPieces, "Pieces", 60, {3, 0}).In(kList).With(sample::NumberColumn::kSortable))
            .Add(sample::ConfigurationBox(kBox, 3, 3).At(200, 0, 200, 100))
            .Add(sample::SymbolColumn(kHelp, 18, {4, 4, 4}).In(kBox))
            .Add(sample::ChoiceColumn(kChosen, 20, {false, true, false}).In(kBox))
            .Add(sample::OptionColumn(kName, "Seat", 150, {"Wool", "Leather", "Cloth"}).In(kBox))
            .Add(sample::Tree(kFolders).At(0, 100, 200, 100))
            .Add(sample::NodeColumn(kNames, "Name", 200,
                                    {{1, "Letters", {{2, "March"}}}, {.key = 4, .text = "Bills", .canBeRenamed = true}})
                     .In(kFolders)))};
    ClientRun mRun{mServer};
};

TEST_F(Tables, KeepTheSettingsOfTheServer)
{
    ASSERT_TRUE(mRun.HasStarted());
    EXPECT_EQ(Find<C_Feme_Spalte>(kPieces).GetNumbers().GetCount(), 2);
    const C_Fe__TreeNode& root = Find<C_Feme_TreeColumn>(kNames).GetRootNode();
    ASSERT_EQ(root.GetChildCount(), 2);
    EXPECT_EQ(root.GetChild(0).GetChild(0).text, u"March");
    // Nodes are numbered through the whole tree, children before the next sibling: Letters is 0,
    // March 1 and Bills 2. The key of Bills, 4, has no part in this.
    EXPECT_EQ(root.GetChild(1).number, 2);
}

TEST_F(Tables, ColumnsCanBeReplacedWhileTheTableHasTheFocus)
{
    constexpr int32_t kPlace = 300;
    auto& table = Find<C_Feme_Tabelle>(kList);
    table.CWnd::SetFocus();
    // For a moment the table has none of its columns left while it has the focus. Afterwards it
    // must have a current cell again, in the new column.
    mRun.Take(Update(kForm).Remove(kArticle).Remove(kPieces).Add(
        sample::TextColumn(kPlace, "Place", 60, {"Ulm", "Bonn"}).In(kList)));
    EXPECT_TRUE(table.GetSelection().GetCurrent());
    // The fields of a container come before those of the column.
    mRun.Take(Update(kForm).Set(kPlace, {0x10001, [](C_Buffer& buffer) {
                                             sample::WriteInt32s(buffer, {0, 0, 0, 0});
                                             sample::WriteText(buffer, "Town");
                                         }}));
    EXPECT_EQ(table.GetColumn(1)->GetEntry().lines[0].caption, u"Town");
}

TEST_F(Tables, ColumnsTakeNewColours)
{
    mRun.Take(Update(kForm).Colours(kArticle, 0x0000C0, 0xC0FFC0));
    const C_Gui_TabStamp& stamp = Find<C_Feme_Tabelle>(kList).GetColumn(1)->GetStamp();
    EXPECT_EQ(stamp.textColour, 0x0000C0u);
    EXPECT_EQ(stamp.backColour, 0xC0FFC0u);
}

// A column that the server puts in front of the others.
class FirstColumn : public sample::ColumnOf<FirstColumn>
{
public:
    FirstColumn(int32_t id, const std::string& text)
        : ColumnOf(id, 1, text, 60, sample::TextColumn::Cells({text}), 0)
    {
    }
    // Lets the base class write the fields, then copies them with 0 in place of the sixth 32-bit
    // number, which puts the column first. The base must have written at least 24 bytes: 20 are
    // copied, 4 are replaced, and the rest follows.
    void WriteOwnFields(C_Buffer& buffer) const
    {
        constexpr size_t kPlace = 5 * sizeof(int32_t);
        C_Buffer fields;
        ColumnOf::WriteOwnFields(fields);
        // The header belongs to the buffer and not to the fields. This is only a view into fields,
        // which therefore must live and stay unchanged until the last copy.
        const auto bytes = fields.GetBytes().subspan(C_Buffer::kHeader);
        buffer.WriteBytes(bytes.data(), kPlace);
        buffer.WriteInt32(0);
        buffer.WriteBytes(bytes.data() + kPlace + sizeof(int32_t), static_cast<int64_t>(bytes.size() - kPlace) - 4);
    }
};

TEST_F(Tables, ColumnsStandWhereTheServerPutsThem)
{
    mRun.Take(Update(kForm).Add(FirstColumn(300, "Ulm").In(kList)));
    const auto& table = Find<C_Feme_Tabelle>(kList);
    C_StringU captions;
    // The server's columns begin at 1. The new one arrives last but has to stand before the two
    // that are already there.
    for (int32_t column = 1; column <= 3; ++column)
        captions += table.GetColumn(column)->GetEntry().lines[0].caption;
    EXPECT_EQ(captions, u"UlmArticlePieces");
}

// Each step starts where the last one ended.
TEST_F(Tables, ReportMouseAndKeyActions)
{
    // The point is 60 pixels from the left edge, or 5 from the right one in a narrow cell. In the
    // tree this hits the text of a node, and 50 pixels less hits the symbol that opens and closes
    // it.
    const auto at = [this](int32_t id, int32_t column, int32_t row) {
        const CRect cell = Find<C_Gui_Table>(id).GetCellRect(column, row);
        return OnScreen(Find<C_Gui_Table>(id).m_hWnd, {std::min(cell.left + 60, cell.right - 5), cell.CenterPoint().y});
    };
    // The wait comes first, so that a click on the same cell as in the last step does not make a
    // double click.
    const auto click = [=](int32_t id, int32_t column, int32_t row, int button = VK_LBUTTON) {
        return [=] { Screen().Wait(1000).Click(at(id, column, row), button); };
    };
    // Two clicks on a node, too far apart for a double click, start the renaming. March cannot be
    // renamed, so there the typed name must have no effect; Bills can.
    const auto rename = [=](int32_t row) {
        return [=] {
            Screen().Wait(1000).Click(at(kFolders, 1, row)).Wait(1000).Click(at(kFolders, 1, row));
            Screen().Type(u"Paid").Key(VK_RETURN);
        };
    };
    // The events of a step are compared as one text, so their order and number count too. Behind
    // the two element numbers, a selection has the state of buttons and keys: 1 for the left
    // button, 4 for the right one, 0 after a key alone, 512 with Shift. The rows are the server's:
    // after the click on the caption, Coffee stands above Tea, and a click on the second place
    // reports row 0.
    const struct
    {
        const char* rule;
        std::function<void()> act;
        const char* heard;
    } steps[] = {
        {"a row", click(kList, 1, 1), "COM_TAB_SelectionChanged(100, 200, 1, 1, 1, 0, 1, 0)"},
        {"the same again", click(kList, 1, 1), ""},
        {"one from which the mouse leaves",
         [=] {
             // The button is released outside the cell, in the corner of the window, and the event
             // that follows has 0 as its state instead of 1.
             Screen().Wait(1000).Drag(at(kList, 1, 0), POINT{1, 1});
         },
         "COM_TAB_SelectionChanged(100, 200, 0, 1, 0, 0, 0, 0)"},
        {"twice", [=] { Screen().Wait(1000).DoubleClick(at(kList, 1, 1)); },
         "COM_TAB_SelectionChanged(100, 200, 1, 1, 1, 0, 1, 0) COM_TAB_DblClick(100, 200, 0, 1)"},
        {"the right button", click(kList, 1, 0, VK_RBUTTON),
         "COM_TAB_SelectionChanged(100, 200, 4, 1, 0, 8, 0, 0) COM_TAB_RequestContextMenu(100, 200, 1, 0)"},
        {"a cell that can be edited", [=] { Screen().Wait(1000).DoubleClick(at(kList, 2, 0)); },
         "COM_TAB_SelectionChanged(100, 200, 1, 1, 0, 0, 0, 1)"},
        {"a number", [] { Screen().Type(u"12").Key(VK_TAB); },
         "COM_TAB_ContentChanged(100, 202, 0, \"12\") COM_TAB_SelectionChanged(100, 200, 0, 1, 1, 8, -1, -1)"},
        {"another one", [] { Screen().Type(u"4").Key(VK_RETURN); }, "COM_TAB_ContentChanged(100, 202, 1, \"4\")"},
        {"a caption",
         [=] {
             Screen().Click(POINT{at(kList, 1, 0).x, at(kList, 1, 0).y - 20});
         },
         "COM_TAB_SelectionChanged(100, 200, 1, 1, 1, 8, -1, 0)"},
        {"the last of the sorted ones", click(kList, 1, 1), "COM_TAB_SelectionChanged(100, 200, 1, 1, 0, 0, 0, 0)"},
        {"more rows, and the same again",
         [this] {
             mRun.Take(Update(kForm).Set(kList, sample::Table::SeveralRows()));
             // The first stroke extends the selection from the second place to the first. The
             // second one is already at the top and must not bring another event.
             Screen().Key(VK_UP, {VK_SHIFT}).Key(VK_UP, {VK_SHIFT});
         },
         "COM_TAB_SelectionChanged(100, 200, 512, 2, 1, 8, -1, -1)"},
        {"a node", click(kFolders, 1, 1), "COM_TAB_SelectionChanged(100, 207, 1, 1, 1, 1, 1, 0)"},
        {"its parent closes",
         [=] {
             Screen().Click(POINT{at(kFolders, 1, 0).x - 50, at(kFolders, 1, 0).y});
         },
         "COM_TREE_NodeCollapse(100, 207, 0) COM_TAB_SelectionChanged(100, 207, 1, 1, 0, 4, 0, 0)"},
        {"and opens", [] { Screen().Key(VK_RIGHT); }, "COM_TREE_NodeExpand(100, 207, 0, 0)"},
        {"Space", [] { Screen().Key(VK_SPACE); },
         "COM_TAB_SelectionChanged(100, 207, 0, 1, 0, 18, 0, 0) COM_SelectTrigger(100, 207, 0, 0, 0)"},
        {"a name that stays", rename(1), "COM_TAB_SelectionChanged(100, 207, 1, 1, 1, 1, 1, 0)"},
        {"another one", rename(2),
         "COM_TAB_SelectionChanged(100, 207, 1, 1, 2, 1, 2, 0) COM_TAB_ContentChanged(100, 208, 2, \"Paid\")"},
        {"another node closes",
         [=] {
             Screen().Click(POINT{at(kFolders, 1, 0).x - 50, at(kFolders, 1, 0).y});
         },
         "COM_TREE_NodeCollapse(100, 207, 0) COM_TAB_SelectionChanged(100, 207, 1, 1, 0, 4, 0, 0)"},
    };
    for (const auto& [rule, act, heard] : steps) {
        act();
        // Some reports are sent only after a delay, so time has to pass before the heartbeat
        // brings the events to the server.
        Screen().Run().Wait(1000);
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        std::ostringstream events;
        constexpr int32_t kFocus = 10;
        for (S_Event event; (event = mServer.NextEvent(50)).code != -1;)
            if (event.code != kFocus && event.code != COM_TAB_UpdateCurrentCellRect)
                events << (events.tellp() ? " " : "") << event;
        EXPECT_EQ(events.str(), heard) << rule;
    }
}

// Events of selections contain the mouse buttons and keys of the click, even if they are sent after the release.
TEST(Selections, ComeWithTheMouseButton)
{
    TableRun run(Form(kForm, "Shop")
                     .Size(400, 300)
                     .Add(sample::Table(kList, 2).At(0, 0, 200, 100))
                     .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee"}).In(kList))
                     .Add(sample::Tree(kFolders).At(0, 100, 200, 100))
                     .Add(sample::NodeColumn(kNames, "Name", 200, {{1, "Letters"}, {2, "Bills"}}).In(kFolders))
                     .Add(sample::ListBox(kName, {"Red", "Green"}).At(200, 0, 100, 100)));
    // Goes through the server's packages in their order. Each call of ReadInputState gets the
    // state known so far and returns the new one, so the state of the last package that has one
    // counts.
    const auto state = [&] {
        Screen().Run();
        run.Controller().SendHeartbeat(true);
        int32_t told = 0;
        for (const Server::S_Package& package : run.server.GetPackages())
            told = sample::ReadInputState(package.body, told);
        return told;
    };
    const auto point = [&](int32_t id) {
        // The list box is no table, so the cast gives null and a fixed point in its window is used
        // instead of the middle of a cell.
        const auto* table = dynamic_cast<C_Feme_Tabelle*>(&run.Find(id));
        return OnScreen(run.WindowOf(id), table ? table->GetCellRect(1, 1).CenterPoint() : CPoint(20, 20));
    };
    for (const int32_t id : {kList, kFolders, kName}) {
        // The button is already up again when the event goes out, yet the server must hear that it
        // was down. The key after it has to bring the state back to 0.
        Screen().Click(point(id));
        EXPECT_EQ(state(), kLeftButtonDown) << id;
        Screen().Wait(100).Key(VK_UP);
        EXPECT_EQ(state(), 0) << id;
    }
}

// Older servers would take what they don't know for the next event.
TEST_F(Tables, TellOldServersOnlyWhatTheyKnow)
{
    auto& connection = mRun.Controller().GetConnection();
    C_TableEvents& events = Find<C_Feme_Tabelle>(kList).GetEvents();
    // Tells how many bytes an event takes for a server of the given protocol. The heartbeat first
    // sends what is waiting, so the growth of the buffer comes from this event alone.
    const auto measure = [&](int32_t protocol, auto send) {
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        connection.SetProtocolVersion(protocol);
        const int64_t before = connection.GetComBuffer()->GetDataLength();
        send();
        return connection.GetComBuffer()->GetDataLength() - before;
    };
    const auto ask = [&] { events.SendMenuRequest({0, 1}); };
    const auto select = [&] { events.SendSelectTrigger({0, 1}); };
    // Without this first call, the report of the focus would be counted in the first measurement
    // only and spoil the comparison.
    ask(); // reports the focus, too
    // The newer protocol adds one 32-bit number to each event, hence the 4 bytes. For the menu the
    // step is from 213 to 214, for the selection from 514 to 515.
    EXPECT_EQ(measure(213, ask) + 4, measure(214, ask));
    EXPECT_EQ(measure(514, select) + 4, measure(515, select));
}

TEST_F(Tables, RowsKeepTheirNumbersWhenTheyAreSorted)
{
    C_Feme_Tabelle& table = Find<C_Feme_Tabelle>(kList);
    C_Gui_Table& grid = table;
    grid.OnHeaderClick(1, 0, {}, 0);
    EXPECT_EQ(table.GetCellText(1, 0), u"Coffee");
    table.GetSelection().Select(0);
    grid.OnDoubleClick(1, 0, table.GetCellRect(1, 0).CenterPoint());
    // Coffee is now at place 0, but the server must hear its own row, which is 1.
    EXPECT_EQ(NextOf(mServer, COM_TAB_DblClick).numbers, (std::vector<int64_t>{0, 1}));
    mServer.Send(Commands().Change(Update(kForm)
                                       .Set(kList, sample::Table::Rows(3))
                                       .Set(kArticle, sample::TextColumn::Cells({"Tea", "Coffee", "Beer"}))));
    grid.OnHeaderClick(1, 0, {}, 1); // the server answers with the changes that are waiting
    Screen().Run();
    // The user's sorting also holds for the cells that arrive later: Beer comes before Coffee and
    // Tea.
    EXPECT_EQ(table.GetCellText(1, 0), u"Beer");
    // Direction 2 sorts downwards, 1 upwards, and 0 goes back to the server's order. Tea is first
    // in two of them, so direction 1 stands between, and each step has to change the first row.
    for (const auto& [direction, first] : {std::pair{2, u"Tea"}, {1, u"Beer"}, {0, u"Tea"}}) {
        mServer.Send(Commands().Change(Update(kForm).Set(kList, sample::Table::Sorted(0, direction))));
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        EXPECT_EQ(table.GetCellText(1, 0), first) << "direction " << direction;
    }
}

// A tip appears when the server has set one for the cell, or when the text does not fit.
TEST(Cells, ExplainThemselvesUnderTheMouse)
{
    // The first column is only 60 pixels wide, too narrow for the hot chocolate but not for milk.
    // The table's own tip appears where the cell has none.
    TableRun run(
        Form(kForm, "Shop")
            .Size(300, 200)
            .Add(sample::Table(kList, 5).At(0, 0, 300, 200).Tip("All we have").Reports(sample::Element::kTooltips))
            .Add(sample::TextColumn(kArticle, "Article", 60,
                                    {"Tea", "Coffee", "Hot chocolate with cream", "Milk", "Hot milk with honey"})
                     .In(kList))
            .Add(sample::NumberColumn(kPieces, "Pieces", 200, {1, 2, 3, 4, 5}).In(kList)));
    run.server.Send(Commands().Change(Update(kForm).Set(
        kList,
        sample::Table::CellTips(kArticle, {"From Assam", "From Peru", "", "", "<AUTOMATIC_TOOLTIP_OFF>Sold out"}))));
    const C_Gui_ToolTip& tip = run.Controller().FindForm(kForm)->GetToolTip()->GetWindow();
    const auto hover = [&](int32_t row) {
        const POINT cell = run.Cell(1, row);
        Screen().Move(POINT{280, 180}).Move(cell).Wait(1000); // the last tip may cover this cell
        EXPECT_TRUE(tip.IsShown()) << row;
        S_ToolTipInfo shown;
        // The table can put a tip together from the text of the cell and the other tips. When it
        // does not, the element's own tip text is the one on the screen.
        return Utf8FromWide((run.table.CompleteTip(shown) ? *shown.text : run.table.GetTooltipText()).GetView());
    };
    EXPECT_EQ(hover(0), "From Assam");
    EXPECT_EQ(hover(1), "From Peru");
    // Empties the queue, so that the next event is the one for the cell that comes now.
    while (run.server.NextEvent(100).code != -1)
        ;
    // This cell has no tip of its own and its text does not fit, so the whole text appears, then a
    // line, then the tip of the table.
    EXPECT_EQ(hover(2), "Hot chocolate with cream\n<hr=90%>\n\nAll we have");
    EXPECT_EQ(run.server.NextEvent(1000).code, COM_TooltipTrigger) << "the server may show another tip";
    EXPECT_EQ(hover(3), "All we have");
    EXPECT_EQ(hover(4), "Sold out") << "without the text of the cell, because the server does not want it";

    // When the user has sorted the table, the server still hears of its own row.
    run.table.SortByColumn(1, C_Gui_Table::kDescending);
    while (run.server.NextEvent(100).code != -1)
        ;
    // Sorted downwards, the places are Tea, Milk, Hot milk, Hot chocolate, Coffee. Place 3 is
    // therefore row 2 of the server, and the event has to name that row.
    EXPECT_EQ(hover(3), "Hot chocolate with cream\n<hr=90%>\n\nAll we have");
    constexpr size_t kRow = 3;
    EXPECT_EQ(run.server.NextEvent(1000).numbers.at(kRow), 2);
}

TEST(Cells, ShowTestToolsOnlyTheLengthOfAPassword)
{
    constexpr int32_t kPassword = 5;
    const TestStage stage;
    Server server(Commands()
                      .Formats({{kPassword, "1*"}})
                      .Show(Form(kForm, "Users")
                                .Size(300, 200)
                                .Add(sample::Table(kList, 1).At(0, 0, 300, 200))
                                .Add(sample::EditColumn(kName, "Password", 100, {"secret"}, kPassword).In(kList))));
    ClientRun run(server);
    // The six stars show the length of "secret" and nothing of its letters.
    EXPECT_EQ(GetCellTexts(run.Find<C_Feme_Tabelle>(kList), 1, 1), u"******");
}

// The server sets the focus to a cell with a text, for example the reason why a value was refused.
TEST_F(Tables, ShowTheServersTipAtTheCurrentCell)
{
    auto& table = Find<C_Feme_Tabelle>(kList);
    const C_Gui_ToolTip& tip = mRun.Controller().FindForm(kForm)->GetToolTip()->GetWindow();
    SetFocus(table.m_hWnd);
    POINT distances[2];
    // Home and Down make the first and the second row current. The same update follows each time,
    // so only the current cell can explain where the tip appears.
    for (const int32_t row : {0, 1}) {
        Screen().Key(row ? VK_DOWN : VK_HOME);
        CRect cell = table.GetCellRect(1, row);
        table.ClientToScreen(&cell);
        // The update is carried out directly, without the server in between. It names only the
        // column; the row has to come from the table.
        const C_Buffer update = Update(kForm).Focus(kPieces, "Sold out").Write();
        C_Buffer reader = update;
        UpdateDialog(mRun.Controller(), reader);
        ASSERT_TRUE(tip.IsShown());
        RECT shown;
        GetWindowRect(tip.m_hWnd, &shown);
        // The distance is taken from column 1 although the focus goes to the pieces. This adds the
        // same amount in both rows, so equal distances still mean that the tip follows the cell.
        distances[row] = {shown.left - cell.left, shown.top - cell.top};
    }
    EXPECT_EQ(distances[0], distances[1]);
}

// Test tools control the client: they execute recorded steps, and ask what is shown.
TEST_F(Tables, RepeatRecordedSteps)
{
    C_Feme_Tabelle& table = Find<C_Feme_Tabelle>(kList);
    // The parameter is the row. The selection in the event starts with 0, since no mouse button
    // takes part in a recorded step.
    S_ShortcutEntry step{.action = ShortcutAction::ChooseCell, .targetId = kArticle};
    step.parameters.Add(u"1");
    ExecuteShortcutAction(table, step);
    EXPECT_EQ(NextOf(mServer, COM_TAB_SelectionChanged).numbers, (std::vector<int64_t>{0, 1, 1, 0, 1, 0}));
    step = {.action = ShortcutAction::SetValue, .text = u"12"};
    // The step names a column but no row, so the value goes into the row that the step before has
    // chosen.
    ExecuteShortcutAction(Find<C_Feme_Spalte>(kPieces), step);
    EXPECT_EQ(NextOf(mServer, COM_TAB_ContentChanged).GetDouble(), 12);
    EXPECT_EQ(table.GetCellText(2, 1), u"12");
    step = {.action = ShortcutAction::LeaveCell};
    for (const char16_t* const parameter : {u"205", u"1", u"0", u"1*0*1*1"})
        step.parameters.Add(parameter);
    ExecuteShortcutAction(table, step);
    // The first three parameters, 205, 1 and 0, come back at the end of the event.
    EXPECT_EQ(NextOf(mServer, COM_OutTrigger).numbers, (std::vector<int64_t>{1, 0, 205, 1, 0})) << "cancelled";

    const auto ask = [&](int32_t property) {
        return Utf8FromWide(QueryProperty(table, {static_cast<ElementProperty>(property), {}}).GetView());
    };
    // The answers begin with the column of the row numbers, which has no element and so appears as
    // -1, with the width 0.
    EXPECT_EQ(ask(7), "-1;201;202");
    // The widths 132 and 66 keep the ratio of the 120 and 60 that the server wanted, spread over
    // the width of the table.
    EXPECT_EQ(ask(8), "0;132;66") << "the columns share the room";
    const CRect cell = table.GetCellRect(1, 0);
    // Measured from the top of one row to the top of the next, so the line between them is
    // included, which the height of a cell would not show.
    const std::string row = ";" + std::to_string(table.GetCellRect(1, 1).top - cell.top);
    EXPECT_EQ(ask(9), std::to_string(cell.top) + row + row) << "the captions, and each row with its line";
    std::string places;
    for (const int32_t row : {0, 1}) {
        // Builds the expected places from the table itself: each row over the full width of the
        // data, on the screen, with a ^ between the rows.
        const int32_t top = table.GetRowScreenPosition(row);
        CRect place{table.GetDataRect().left, top, table.GetDataRect().right, top + table.GetCellRect(1, row).Height()};
        table.ClientToScreen(&place);
        places += (row ? "^" : "") + Utf8FromWide(FormatSizeText(place).GetView());
    }
    EXPECT_EQ(ask(10), places);
    EXPECT_EQ(ask(11), "") << "no tree";
    EXPECT_EQ(ask(14), "0;0");
    C_Feme_TreeTree& tree = Find<C_Feme_TreeTree>(kFolders);
    // There is one part for each node, with a ^ between them: O for an open node, C for a closed
    // one, and nothing for a node without children.
    EXPECT_EQ(QueryProperty(tree, {static_cast<ElementProperty>(11), {}}), u"O^^");
    EXPECT_EQ(QueryProperty(tree, {static_cast<ElementProperty>(15), {}}), u"-1;0;1;0");
    EXPECT_EQ(QueryProperty(tree, {static_cast<ElementProperty>(16), {}}), u"~~^~~^~~^~~");
    EXPECT_NE(QueryProperty(tree, {static_cast<ElementProperty>(10), {}}), u"^^") << "where the first one opens";
    // Closing the first node changes only its own letter. The hidden child keeps its place in the
    // answer, so the positions still match the nodes.
    for (const auto& [action, state] :
         {std::pair{ShortcutAction::FoldNode, u"C^^"}, {ShortcutAction::UnfoldBranch, u"O^^"}}) {
        step = {.action = action, .targetId = kNames};
        step.parameters.Add(u"0");
        ExecuteShortcutAction(tree, step);
        EXPECT_EQ(QueryProperty(tree, {static_cast<ElementProperty>(11), {}}), state);
    }
}

// The server sorts a tree: each node stays below its parent, and the server hears of the one that the user
// sees.
TEST(Nodes, AreSortedBelowTheirParents)
{
    TableRun run(Form(kForm, "Post")
                     .Size(300, 200)
                     .Add(sample::Tree(kList).At(0, 0, 300, 200))
                     .Add(sample::NodeColumn(kNames, "Name", 200,
                                             {{1, "Letters", {{2, "may"}, {3, "April"}, {4, "Note"}}}, {5, "Bills"}})
                              .In(kList)
                              .With(sample::NodeColumn::kSortable)));
    // Children move only among themselves, and a parent takes them along: upwards, Letters goes
    // behind Bills together with its three nodes. The lower-case "may" has to come between April
    // and Note, so capitals must not matter.
    const struct
    {
        int32_t direction;
        const char* shown;
        int32_t second; // the key of the node in the second row
    } cases[] = {{1, "Bills Letters April may Note ", 1},
                 {2, "Letters Note may April Bills ", 4},
                 {0, "Letters may April Note Bills ", 2}};
    for (const auto& [direction, shown, second] : cases) {
        run.Take(Update(kForm).Set(kList, sample::Table::Sorted(0, direction)));
        std::string names;
        for (int32_t row = 0; row < 5; ++row)
            names += Utf8FromWide(run.table.GetCellText(1, row).GetView()) + ' ';
        EXPECT_EQ(names, shown) << "direction " << direction;
        // The click of the last round was on the same place, and without the wait the two would
        // make a double click.
        Screen().Wait(1000);
        run.Click(1, 1);
        // The answer has the key of the node and not its place, so it shows whether the click was
        // assigned to the node that the user sees there.
        EXPECT_EQ(NextOf(run.server, COM_TAB_SelectionChanged).GetSelected(), std::vector{second}) << direction;
    }
}

TEST(Nodes, ReportTheSpaceKeyOnce)
{
    using sample::NodeColumn;
    TableRun run(Form(kForm, "Post")
                     .Size(300, 200)
                     .Add(sample::Tree(kList).At(0, 0, 300, 200))
                     .Add(NodeColumn(kNames, "Name", 200, {{1, "Letters"}, {2, "Bills"}})
                              .In(kList)
                              .Reports(NodeColumn::kSelecting)));
    run.Click(1, 1);
    Screen().Wait(1000);
    // The click has brought events of its own, which must be gone before Space is pressed.
    while (run.server.NextEvent(200).code != -1)
        ;
    Screen().Key(VK_SPACE);
    EXPECT_EQ(NextOf(run.server, COM_SelectTrigger).code, COM_SelectTrigger);
    // NextOf skips other events and gives -1 when no more come, so this proves that there was no
    // second trigger.
    EXPECT_EQ(NextOf(run.server, COM_SelectTrigger).code, -1);
}

TEST(Columns, TakeTheHeaderAlongWhenNoOtherHasACaption)
{
    TableRun run(Form(kForm, "Shop")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 1).At(0, 0, 300, 200))
                     .Add(sample::TextColumn(kArticle, "", 100, {"Tea"}).In(kList))
                     .Add(sample::TextColumn(kName, "Name", 100, {"A"}).In(kList)));
    EXPECT_TRUE(run.table.GetHeader().IsShown());
    // The attributes come without kVisible, which hides the column. The only one left has an empty
    // caption, so the header has nothing to show.
    run.Take(Update(kForm).Attributes(kName, sample::Element::kEnabled));
    EXPECT_FALSE(run.table.GetHeader().IsShown());
}

TEST(Captions, AreRecordedOnlyWhenTheyAreClicked)
{
    // The two records are indexed by clicksPicture: the first without, the second with a click on
    // the picture of the caption.
    std::string recorded[2];
    for (const bool clicksPicture : {false, true}) {
        TableRun run(Form(kForm, "Shop")
                         .Size(300, 200)
                         .Add(sample::Table(kList, 2).At(0, 0, 300, 200))
                         .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee"}).In(kList)));
        StepRecorder recorder(run.Controller());
        C_Gui_Table& table = run.table;
        if (clicksPicture)
            table.OnHeaderClick(1, 0, {}, 1);
        Screen().Wait(1000);
        // Throws away what was recorded up to here, so that only the selection is compared.
        recorder.TakeEvents();
        table.GetSelection().Select(0);
        table.OnSelectionChanged(true);
        Screen().Run();
        recorded[clicksPicture] = recorder.TakeEvents();
    }
    // Two empty records would be equal as well, so one of them must have content.
    EXPECT_NE(recorded[0], "");
    EXPECT_EQ(recorded[1], recorded[0]) << "the picture was clicked before";
}

TEST(Columns, NeedRoomForTheBarBelowThem)
{
    TableRun run(Form(kForm, "Shop")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 20).At(0, 0, 300, 200))
                     .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee"}).In(kList).HasOwnWidth())
                     .Add(sample::TextColumn(kName, "Name", 120, {"A", "B"}).In(kList).HasOwnWidth()));
    // Asks for the height that the table wants at a given width. Both columns keep their 120
    // pixels, so they need 240 together.
    const auto measure = [&](int32_t width) {
        int32_t height = 0;
        run.table.MeasureContentSize({.vertical = true, .givenWidth = width}, width, height);
        return height;
    };
    // At 150 the columns do not fit and need a bar below them, whose height is added; at 290 they
    // fit.
    EXPECT_EQ(measure(150), measure(290) + GetSystemMetrics(SM_CXVSCROLL));
    // With a bar of 17 pixels beside the rows, only 233 of the 250 would be left for the 240 of
    // the columns, and a bar below would seem necessary. As the table gets the height that it asks
    // for, neither bar is needed.
    EXPECT_EQ(measure(250), measure(290)) << "the bar beside the rows goes when the table is as high as they are";
}

TEST(Columns, WantAsMuchRoomInAWideTableAsInANarrowOne)
{
    TableRun run(Form(kForm, "Shop")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 2).At(0, 0, 300, 200))
                     .Add(sample::TextColumn(kArticle, "Article", 0, {"Tea", "Coffee"}).In(kList))
                     .Add(sample::TextColumn(kName, "Name", 60, {"A", "B"}).In(kList)));
    int32_t widths[2]{}, height = 0;
    // The second round measures after the window has become 100 pixels wide. The first column has
    // no width of its own and changes with the window, but the wanted width must come from the
    // contents and stay the same.
    for (int32_t& width : widths) {
        run.table.MeasureContentSize({.horizontal = true}, width, height);
        run.table.SetWindowPos(0, 0, 0, 100, 200, SWP_NOMOVE | SWP_NOZORDER);
        Screen().Run();
    }
    EXPECT_EQ(widths[1], widths[0]);
}

TEST(Scrolling, ShowsTheNumberOfTheRowOnlyWhileTheThumbIsHeld)
{
    TableRun run(
        Form(kForm, "Shop")
            .Size(300, 200)
            .Add(sample::Table(kList, 100).At(0, 0, 300, 200))
            .Add(sample::TextColumn(kArticle, "Article", 120, std::vector<std::string>(100, "Tea")).In(kList)));
    const C_Gui_ToolTip& tip = run.Controller().FindForm(kForm)->GetToolTip()->GetWindow();
    const CRect data = run.table.GetDataRect();
    // The points are 8 pixels to the right of the data, in the scroll bar. The first one is below
    // the arrow button and hits the thumb, which is still at the top.
    Screen()
        .Move(OnScreen(run.table.m_hWnd, {data.right + 8, data.top + 22}))
        .Press()
        .Move(OnScreen(run.table.m_hWnd, {data.right + 8, data.CenterPoint().y}));
    EXPECT_TRUE(tip.IsShown());
    Screen().Release();
    EXPECT_FALSE(tip.IsShown());
}

TEST(Nodes, KeepADistanceOnlyBehindTheLastOfTheirBranch)
{
    TableRun run(
        Form(kForm, "Post")
            .Size(300, 200)
            .Add(sample::Tree(kList).At(0, 0, 300, 200))
            .Add(sample::NodeColumn(kNames, "Name", 200, {{1, "Letters", {{2, "May"}}}, {3, "Bills"}}).In(kList)));
    run.table.options.subtreeGap = 20;
    // Tells how much higher the second row is than the first. The nodes are replaced each time, so
    // a distance from the earlier nodes must not remain.
    const auto heights = [&](std::vector<sample::S_Node> nodes) {
        run.Take(Update(kForm).Set(kNames, sample::NodeColumn::Nodes(std::move(nodes))));
        Screen().Run();
        return run.table.GetRow(1)->GetHeight() - run.table.GetRow(0)->GetHeight();
    };
    // June is the last node below Letters and so carries the 20 pixels. In the next line it has no
    // parent, and the rows are equally high.
    EXPECT_EQ(heights({{1, "Letters", {{2, "June"}}}, {3, "Bills"}}), 20);
    EXPECT_EQ(heights({{1, "Letters"}, {2, "June"}, {3, "Bills"}}), 0);
}

TEST(Scrolling, IsSharedByTwoTables)
{
    constexpr int32_t kOther = 300;
    const std::vector<std::string> rows(40, "Tea");
    Form form(kForm, "Stock");
    form.Size(400, 200);
    // The plus turns the enumerator into a plain integer, since both elements of the list must
    // have the same type.
    for (const int32_t id : {+kList, kOther}) {
        form.Add(sample::Table(id, 40).At(id == kList ? 0 : 200, 0, 200, 200));
        // Three columns of 120 pixels and 40 rows are more than a table of 200 by 200 can show, so
        // there is something to scroll in both directions.
        for (const int32_t column : {1, 2, 3})
            form.Add(sample::TextColumn(id + column, "Article", 120, rows).In(id).HasOwnWidth());
    }
    TableRun run(form);
    auto& other = run.Find<C_Feme_Tabelle>(kOther);
    // Each table follows the other, so a scroll could be passed back and forth. Both links must
    // exist before the first scroll, hence two loops.
    for (const auto& [leader, follower] : {std::pair{&run.table, &other}, {&other, &run.table}}) {
        leader->ScrollAcrossWith(follower->GetId());
        leader->ScrollDownWith(follower->GetId());
    }
    for (const auto& [leader, follower] : {std::pair{&run.table, &other}, {&other, &run.table}}) {
        leader->SendMessage(WM_VSCROLL, SB_PAGEDOWN);
        leader->SendMessage(WM_HSCROLL, SB_PAGERIGHT);
        Screen().Run();
        // Without this, two tables that had not moved at all would pass as equal.
        EXPECT_GT(leader->GetScroll().GetTopRow(), 0);
        EXPECT_EQ(follower->GetScroll().GetTopRow(), leader->GetScroll().GetTopRow());
        EXPECT_GT(leader->GetHeader().GetScrollX(), 0);
        EXPECT_EQ(follower->GetHeader().GetScrollX(), leader->GetHeader().GetScrollX());
    }
}

// The user types into a cell of a table for which the server has no menu.
TEST(Cells, OfferTheMenuOfTheirEditor)
{
    TableRun run(Form(kForm, "Shop")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 1).At(0, 0, 300, 200))
                     .Add(sample::EditColumn(kArticle, "Article", 120, {"Tea"}).In(kList)));
    // The double click opens the editor. Its text has to be selected, or there would be nothing to
    // cut.
    Screen().DoubleClick(run.Cell(1, 0)).Key('A', {VK_CONTROL});
    // The answer has to be ready before the right click, because the menu opens during that click
    // and waits for a choice.
    Answers().Menu("Cut");
    Screen().Click(run.Cell(1, 0), VK_RBUTTON).Run();
    std::u16string copied;
    platform::GetClipboardText(copied);
    EXPECT_EQ(copied, u"Tea");
}

// The server can ask for the next row in the order on the screen, and for the whole order.
TEST_F(Tables, AnswerQueriesInTheOrderOnTheScreen)
{
    C_Feme_Tabelle& table = Find<C_Feme_Tabelle>(kList);
    // Asks as the server would: a row and an offset go in, a row comes out. -9 stands for an
    // answer without a number and cannot be mistaken for the -1 of "no such row".
    const auto neighbour = [&](int32_t row, int32_t offset) {
        constexpr int32_t kNeighbour = 135;
        C_Buffer request;
        request.WriteInt32(row);
        request.WriteInt32(offset);
        C_Buffer reader = request;
        C_Buffer answer = AnswerQuery(table, kNeighbour, reader);
        C_Buffer result = answer;
        return result.ReadInt32Or(-9);
    };
    static_cast<C_Gui_Table&>(table).OnHeaderClick(1, 0, {}, 0); // Coffee, Tea
    // On the screen Coffee, row 1, stands above Tea, row 0. One step down from row 1 is therefore
    // row 0, and from there nothing follows. From a row that does not exist, such as -1 or 7, the
    // offset 1 leads to the first row on the screen, and 0 or -1 to the last.
    const struct
    {
        int32_t row;
        int32_t offset;
        int32_t answer;
    } cases[] = {{1, 1, 0}, {0, 1, -1}, {0, -1, 1}, {-1, 0, 0}, {-1, 1, 1}, {7, -1, 0}};
    for (const auto& c : cases)
        EXPECT_EQ(neighbour(c.row, c.offset), c.answer) << c.row << ' ' << c.offset;
    constexpr int32_t kOrder = 171;
    // The first click sorts the pieces upwards, the second downwards. The earlier sorting by
    // articles stays as the second criterion.
    for (int clicks = 0; clicks < 2; ++clicks)
        static_cast<C_Gui_Table&>(table).OnHeaderClick(2, 0, {}, 0);
    C_Buffer none;
    const C_Buffer answer = AnswerQuery(table, kOrder, none);
    C_Buffer order = answer;
    C_StringU text;
    order.ReadStringU(text);
    // The names before the directions are empty, because these columns have none; only the blanks
    // and the comma remain.
    EXPECT_STREQ(text.ToStringA().GetText(), "  DESC ,   ASC ")
        << "by pieces, and by articles where these are the same";
}

// Some servers name the columns, and find them again in the order.
TEST_F(Tables, AnswerWithTheNamesOfTheColumnsInTheOrder)
{
    constexpr int32_t kTown = 300, kTag = 7007, kOrder = 171;
    struct Tagged : sample::TextColumn
    {
        // A derived class may name the member, and the pointer has the type of a member of
        // ElementHead. It can therefore be used with an ordinary TextColumn.
        static int32_t ElementHead::*Tag() { return &Tagged::mTag; }
    };
    sample::TextColumn column(kTown, "Town", 60, {"Ulm", "Bonn"});
    // The calls come before the .* operator, so the tag goes into the column that they hand back,
    // which is this same column.
    column.In(kList).With(sample::TextColumn::kSortable).*Tagged::Tag() = kTag;
    const auto bytesOf = [](const C_Buffer& buffer) {
        const auto bytes = buffer.GetBytes().subspan(C_Buffer::kHeader);
        return std::string(bytes.begin(), bytes.end());
    };
    // The bytes of the tag and of the name behind it, as they stand in the record. An empty name
    // alone could not be found there; together with the unusual tag it can.
    const auto head = [&bytesOf](const char* name) {
        C_Buffer buffer;
        buffer.WriteInt32(kTag);
        buffer.WriteStringA(name);
        return bytesOf(buffer);
    };
    std::string record = bytesOf(Update(kForm).Add(column).Write());
    // Puts the name into the finished record, since the sample column has an empty one. If the tag
    // were not found, replace would throw, so the test cannot go on with an unchanged record.
    record.replace(record.find(head("")), head("").size(), head("TOWN"));
    C_Buffer update;
    update.WriteBytes(record.data(), static_cast<int64_t>(record.size()));
    C_Buffer reader = update;
    UpdateDialog(mRun.Controller(), reader);
    Screen().Run();

    C_Feme_Tabelle& table = Find<C_Feme_Tabelle>(kList);
    // The new column is the third, behind the two of the fixture.
    static_cast<C_Gui_Table&>(table).OnHeaderClick(3, 0, {}, 0);
    C_Buffer none;
    const C_Buffer answer = AnswerQuery(table, kOrder, none);
    C_Buffer order = answer;
    C_StringU text;
    order.ReadStringU(text);
    EXPECT_EQ(text, u"TOWN  ASC ");
}

// The server asks for the column in which something is selected. Only some tables remember it.
TEST_F(Tables, AnswerInWhichColumnTheSelectionIs)
{
    constexpr int32_t kCurrentColumn = 24;
    C_Feme_Tabelle& table = Find<C_Feme_Tabelle>(kList);
    // The answer is the column only if the table remembers it and something is selected. In the
    // other two cases it is 0, though column 2 is the current one there too.
    const struct
    {
        bool remembersColumn, isSelected;
        int32_t row, answer;
    } cases[] = {{true, true, 0, 2}, {true, false, 1, 0}, {false, true, 0, 0}};
    for (const auto& c : cases) {
        table.options.remembersColumn = c.remembersColumn;
        // A selection left from the case before could otherwise answer for this one.
        table.GetSelection().Clear();
        table.GetSelection().SetCurrent(2, c.row, {.select = c.isSelected});
        C_Buffer none;
        const C_Buffer answer = AnswerQuery(table, kCurrentColumn, none);
        C_Buffer reader = answer;
        EXPECT_EQ(reader.ReadInt32Or(-9), c.answer) << c.remembersColumn << c.isSelected;
    }
}

// A panel and a button are in the cells of one column, and a field is over the caption of another.
TEST(Elements, StandInCellsAndOverCaptions)
{
    constexpr int32_t kPay = 300, kFind = 310, kTotal = 311;
    TableRun run(Form(kForm, "Bills")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 2).At(10, 10, 260, 150))
                     .Add(sample::TextColumn(kArticle, "Bill", 120, {"Tea", "Coffee"}).In(kList))
                     .Add(sample::TextColumn(kPieces, "Action", 80, {"", ""}).In(kList))
                     .Add(sample::Panel(kPay).In(kList).At(0, 0, 80, 24))
                     .Add(sample::PushButton(kPay + 1, "Pay coffee").In(kList).At(0, 0, 80, 24))
                     .Add(sample::MaskEdit(kFind, "Find").In(kArticle).At(0, 0, 120, 32))
                     .Add(sample::MaskEdit(kTotal, "Total").In(kPieces).At(0, 0, 80, 20)));
    // The list goes row by row: the panel is for the first row, the button for the second.
    run.server.Send(
        Commands().Change(Update(kForm).Set(kList, sample::Table::CellElements(kPieces, {kPay, kPay + 1}))));
    // The run.server answers with the change that is waiting.
    run.Click(1, 0);
    NextOf(run.server, COM_TAB_SelectionChanged);
    Screen().Run();
    // Gives the place of an element's window in the coordinates of the table, in which cells are
    // measured too.
    const auto place = [&](int32_t id) {
        CRect rect;
        GetWindowRect(run.WindowOf(id), &rect);
        run.table.ScreenToClient(&rect);
        return rect;
    };
    // Saves a picture for a person to look at, only if the variable names a folder; the checks do
    // not depend on it.
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/elements.png");
    for (const int32_t row : {0, 1})
        EXPECT_TRUE(place(kPay + row) == run.table.GetCellRect(2, row)) << row;
    // Nothing else asks for 24 pixels: the row takes its height from the element in it.
    EXPECT_EQ(run.table.GetCellRect(2, 0).Height(), 24);
    const int32_t first = run.table.GetColumnWidth(1), both = first + run.table.GetColumnWidth(2);
    EXPECT_TRUE(place(kFind) == CRect(0, 0, first, 32));
    // The room above the captions is as high as the highest field, 32. The other field is 20 high
    // and stands at the bottom, so it begins at 12.
    EXPECT_TRUE(place(kTotal) == CRect(first, 12, both, 32)) << "a lower one stands on its caption, too";
    // Remembered while the fields still take up their 32 pixels, for the comparison after they are
    // removed.
    const int32_t top = run.table.GetDataRect().top;
    run.Take(Update(kForm).Set(kList, sample::Table::CellElements(kArticle, {kFind})));
    Screen().Run();
    EXPECT_TRUE(place(kFind) == CRect(0, 0, first, 32)) << "it cannot be in a cell, too";
    // Without kVisible the field is hidden. The other one is now the highest, so the room shrinks
    // to 20 and it begins at 0.
    run.Take(Update(kForm).Attributes(kFind, sample::Element::kEnabled));
    Screen().Run();
    EXPECT_TRUE(place(kTotal) == CRect(first, 0, both, 20)) << "a hidden one needs no room";
    run.Take(Update(kForm).Remove(kFind).Remove(kTotal));
    Screen().Run();
    EXPECT_EQ(run.table.GetDataRect().top, top - 32) << "no field, no room";
    run.Take(Update(kForm).Place(kPay, 0, 0, 80, 40));
    Screen().Run();
    EXPECT_EQ(run.table.GetCellRect(2, 0).Height(), 40) << "rows have room for their panels";
    Screen().Click("Pay coffee");
    // The click went to the button, but it also has to make the button's row the current one.
    EXPECT_EQ(run.table.GetSelection().GetPlace().row, 1);
    run.table.SetRowCount(0);
    Screen().Run();
    // Without rows there is no cell for the panel, and it must not stay behind on the empty table.
    EXPECT_FALSE(IsWindowVisible(run.WindowOf(kPay)));
}

TEST(Elements, DifferInOpenAndClosedNodes)
{
    constexpr int32_t kOfOpen = 300, kOfClosed = 301, kElements = 0x10000000, kEnd = -2;
    TableRun run(Form(kForm, "Towns")
                     .Size(300, 200)
                     .Add(sample::TableTree(kList, 2).At(0, 0, 300, 200))
                     .Add(sample::LevelColumn(kNames, "Town", 120, {{1, "Germany"}, {2, "Dresden"}}).In(kList))
                     .Add(sample::TextColumn(kPieces, "Action", 60, {"", ""}).In(kList).HasOwnWidth())
                     .Add(sample::PushButton(kOfOpen, "Add").In(kList).At(0, 0, 110, 24))
                     .Add(sample::PushButton(kOfClosed, "Look").In(kList).At(0, 0, 110, 24)));
    run.Take(Update(kForm).Set(
        kList,
        {0x8000000, [](C_Buffer& buffer) {
             // Both buttons are given for the same cell of the first row: the first one for the
             // open node, the second one for the closed.
             sample::WriteInt32s(buffer, {0, 0, sample::kNone, kPieces, kElements, kEnd, kOfOpen, kOfClosed, kEnd});
             buffer.WriteBoolByte(false);
         }}));
    // Starts and ends with an open node, so that the change is seen in both directions.
    for (const bool isOpen : {true, false, true}) {
        run.table.GetTreeStamp()->SetExpanded(0, isOpen, false);
        Screen().Run();
        EXPECT_EQ(IsWindowVisible(run.WindowOf(kOfOpen)) != 0, isOpen);
        EXPECT_EQ(IsWindowVisible(run.WindowOf(kOfClosed)) != 0, !isOpen);
    }
    // The column was made for 60 pixels and its texts are empty, so only the buttons, 110 wide,
    // can make it wider.
    run.table.GetHeader().FitColumn(2);
    EXPECT_GE(run.table.GetColumnWidth(2), 110) << "a fitted column has room for them";
}

TEST(Scrolling, GoesBackToTheFirstColumnWhenTheServerWants)
{
    TableRun run(Form(kForm, "Stock")
                     .Size(200, 200)
                     .Add(sample::Table(kList, 1).At(0, 0, 200, 200))
                     .Add(sample::TextColumn(kArticle, "Article", 150, {"Tea"}).In(kList).HasOwnWidth())
                     .Add(sample::TextColumn(kName, "Name", 150, {"A"}).In(kList).HasOwnWidth()));
    constexpr int32_t kScrollTo = 113;
    // The table has to be scrolled first, or going to 0 would prove nothing. It can scroll only as
    // far as two columns of 150 exceed its 200 pixels, so the test asks just whether it has moved.
    for (const int32_t x : {150, 0}) {
        C_Buffer place;
        sample::WriteInt32s(place, {x, -1});
        C_Buffer reader = place;
        Dispatch(run.table, kScrollTo, reader);
        Screen().Run();
        EXPECT_EQ(run.table.GetHeader().GetScrollX() > 0, x > 0);
    }
}

TEST(Checks, MayHaveAThirdState)
{
    constexpr sample::Look<sample::CheckColumn> kThirdState{0x800000};
    TableRun run(Form(kForm, "Shop")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 1).At(0, 0, 300, 200))
                     .Add(sample::CheckColumn(kChosen, "Sold", 60, {false}).In(kList).With(kThirdState)));
    std::vector<int64_t> told;
    // Three clicks have to lead through the states and back to the start: from 0 to 1, 2 and 0
    // again.
    for (int click = 0; click < 3; ++click) {
        Screen().Wait(1000);
        run.Click(1, 0);
        told.push_back(NextOf(run.server, COM_TAB_ContentChanged).GetNumber(1));
    }
    EXPECT_EQ(told, (std::vector<int64_t>{1, 2, 0}));
}

TEST(CellTips, ExplainARefusedValueBesideItsCell)
{
    TableRun run(Form(kForm, "Bills")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 4).At(10, 10, 260, 150))
                     .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee", "Milk", "Salt"}).In(kList))
                     .Add(sample::EditColumn(kPieces, "Pieces", 80, {"1", "2", "3", "4"}).In(kList)));
    // Makes the third row current. The update below names only the column, so the tip has to find
    // the row from this.
    run.Click(2, 2);
    Screen().Move(POINT{5, 195}); // a tip keeps clear of the mouse
    run.Take(Update(kForm).Focus(kPieces, "Too many"));
    Screen().Run();
    const C_Gui_ToolTip& tip = run.Controller().FindForm(kForm)->GetToolTip()->GetWindow();
    ASSERT_TRUE(tip.IsShown());
    CRect place;
    GetWindowRect(tip.m_hWnd, &place);
    run.table.ScreenToClient(&place);
    const CRect cell = run.table.GetCellRect(2, 2);
    EXPECT_NEAR(place.left, cell.left, 30);
    EXPECT_NEAR(place.top, cell.top, 30);
}

// The text of the tip begins exactly where the cell shows it.
TEST(CellTips, LieOverTheTextThatTheyComplete)
{
    TableRun run(Form(kForm, "Shop")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 2).At(0, 0, 300, 200))
                     .Add(sample::TextColumn(kArticle, "Article", 70, {"Hot milk with honey", "Tea"}).In(kList))
                     .Add(sample::NumberColumn(kPieces, "Pieces", 200, {1, 2}).In(kList)));
    const C_Gui_ToolTip& tip = run.Controller().FindForm(kForm)->GetToolTip()->GetWindow();
    for (const int32_t mode : {S_GridOptions::kOwnMode, S_GridOptions::kWordWrap}) {
        run.table.options.textMode = mode;
        // A fixed height keeps the row low in both modes. With word wrap it could otherwise grow
        // until the text fits, and no tip would be needed.
        run.table.GetRow(0)->SetFixedHeight(24);
        run.table.UpdateLayout();
        Screen().Run();
        CRect cell = run.table.GetCellRect(1, 0);
        run.table.ClientToScreen(&cell);
        // Looks for dark points in a strip at the left of the cell, 2 pixels inside its edges so
        // that lines do not count. The smallest x and y are taken separately: dark points at (12,
        // 9) and (10, 11) give (10, 9). With no dark point, the result is the lower right corner
        // of the cell.
        const auto findText = [&cell] {
            POINT corner{cell.right, cell.bottom};
            for (LONG y = cell.top + 2; y < cell.bottom - 2; ++y) {
                for (LONG x = cell.left + 2; x < cell.left + 16; ++x) {
                    if (GetGValue(Screen().Pixel({x, y})) < 100)
                        corner = {std::min(corner.x, x), std::min(corner.y, y)};
                }
            }
            return std::pair(corner.x, corner.y);
        };
        const auto place = findText();
        Screen().Move(run.Cell(1, 0)).Wait(1000);
        ASSERT_TRUE(tip.IsShown());
        // The tip now covers the cell, so the same search finds the letters of the tip. If they
        // were shifted by a single pixel, the places would differ.
        EXPECT_EQ(findText(), place) << mode;
        // Closes the tip, which would otherwise be measured in place of the cell in the next
        // round.
        Screen().Move(POINT{290, 190}).Wait(1000);
    }
}

TEST(Elements, AreReadOnlyInReadOnlyCells)
{
    constexpr int32_t kPanel = 300, kNote = 301;
    TableRun run(Form(kForm, "Bills")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 1).At(10, 10, 260, 150))
                     .Add(sample::TextColumn(kArticle, "Note", 120, {""}).In(kList))
                     .Add(sample::Panel(kPanel).In(kList).At(0, 0, 120, 24))
                     .Add(sample::MaskEdit(kNote, "Paid").In(kPanel).At(0, 0, 120, 24)));
    const HWND note = run.WindowOf(kNote);
    // The field is in a panel and only the panel is in the cell, so the setting has to pass
    // through it to the field's window. The last round shows that it can also be set again.
    for (const bool isReadOnly : {true, false, true}) {
        run.Take(Update(kForm).Set(kList, sample::Table::CellElements(kArticle, {kPanel}, isReadOnly)));
        Screen().Run();
        EXPECT_EQ((GetWindowLong(note, GWL_STYLE) & ES_READONLY) != 0, isReadOnly);
    }
}

// A column that does not scroll has a window of its own. With elements in it, that window was painted again and again.
TEST(Elements, StandInColumnsThatStayWhileOthersScrollByPixels)
{
    constexpr int32_t kPay = 300;
    constexpr sample::Look<sample::Table> kByPixels{0, 0x1800000, 0};
    constexpr sample::Look<sample::TextColumn> kStaysLeft{0x20000};
    TableRun run(Form(kForm, "Bills")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 2).At(10, 10, 260, 150).With(kByPixels).With(sample::Table::kRowNumbers))
                     .Add(sample::TextColumn(kPieces, "Pay", 80, {"", ""}).In(kList).With(kStaysLeft))
                     .Add(sample::TextColumn(kArticle, "Bill", 120, {"Tea", "Coffee"}).In(kList))
                     .Add(sample::Panel(kPay).In(kList).At(0, 0, 80, 40)));
    // -1 leaves the first row without an element, and the panel goes into the second.
    run.Take(Update(kForm).Set(kList, sample::Table::CellElements(kPieces, {-1, kPay})));
    Screen().Run();
    run.table.RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_ALLCHILDREN);
    Screen().Run(); // this returns only when nothing is left to paint
    EXPECT_TRUE(IsWindowVisible(run.WindowOf(kPay)));
}

TEST(Elements, StandInOneCellThoughTheServerNamesThemForTwo)
{
    constexpr int32_t kPay = 300;
    TableRun run(Form(kForm, "Bills")
                     .Size(300, 200)
                     .Add(sample::Table(kList, 2).At(10, 10, 260, 150))
                     .Add(sample::TextColumn(kArticle, "Bill", 120, {"Tea", "Coffee"}).In(kList))
                     .Add(sample::Panel(kPay).In(kList).At(0, 0, 80, 24)));
    run.Take(Update(kForm).Set(kList, sample::Table::CellElements(kArticle, {kPay, kPay})));
    Screen().Run(); // this returns only when nothing is left to paint
    CRect place;
    GetWindowRect(run.WindowOf(kPay), &place);
    run.table.ScreenToClient(&place);
    // The first of the two cells gets the panel, since a window can be in only one place.
    EXPECT_TRUE(place == run.table.GetCellRect(1, 0));
}

// The look of an element is applied again whenever it or its container changes. The server's last setting must survive
// that.
TEST_F(Tables, KeepTheGridLinesThatTheServerSet)
{
    constexpr int32_t kRowLines = 13;
    for (const int32_t id : {kList, kBox}) {
        const C_Gui_Table& grid = Find<C_Gui_Table>(id);
        auto& element = Find<C_Client__Element>(id);
        // Takes the opposite of the present setting, so that the server's command certainly
        // changes something.
        const bool shown = !grid.options.hasRowLines;
        DispatchSwitch(element, kRowLines, shown);
        // Switching the hover state off and on has the look applied twice, which could bring back
        // the setting from the element's description.
        element.SetShownInHoverState(false);
        element.SetShownInHoverState(true);
        EXPECT_EQ(grid.options.hasRowLines, shown) << id;
    }
}

// The release of the mouse belongs to the drag.
TEST(Drags, LeaveTheTableToTheKeys)
{
    // Table and tree get the same 40 entries, more than fit, so End has to scroll in both.
    std::vector<std::string> rows;
    std::vector<sample::S_Node> nodes;
    for (int32_t key = 1; key <= 40; ++key) {
        rows.push_back("Bill " + std::to_string(key));
        nodes.push_back({key, rows.back()});
    }
    TableRun run(Form(kForm, "Post")
                     .Size(400, 300)
                     .Add(sample::Table(kList, 40).At(0, 0, 200, 300))
                     .Add(sample::TextColumn(kArticle, "Bill", 120, rows).In(kList))
                     .Add(sample::Tree(kFolders).Reports(sample::Tree::kDrops).At(200, 0, 200, 300))
                     .Add(sample::NodeColumn(kNames, "Bill", 180, nodes).In(kFolders)));
    for (const int32_t id : {kList, kFolders}) {
        run.Take(Update(kForm).Set(id, sample::Table::SeveralRows()));
        const auto& table = run.Find<C_Feme_Tabelle>(id);
        const POINT first = OnScreen(table.m_hWnd, table.GetCellRect(1, 1).CenterPoint());
        // The drag starts on a row that is already selected and ends 80 pixels lower. If the table
        // still took the button for pressed afterwards, End would not lead to the last row, 39.
        Screen().Wait(1000).Click(first).Wait(1000).Drag(first, POINT{first.x, first.y + 80}).Key(VK_END);
        EXPECT_EQ(table.GetScroll().GetLastVisibleRow(), 39) << id;
    }
}

TEST_F(Tables, BoxesReportChoicesAndRequestTooltips)
{
    auto& box = Find<C_Fe__KBTableData>(kBox);
    EXPECT_EQ(box.FindMarkedRow(), 1);
    // Wool, Leather and Cloth are rows 0, 1 and 2. Upwards, Cloth comes first, which gives 2, 1,
    // 0; with true the order is downwards.
    EXPECT_EQ(Find<C_Fe__KBColumnData>(kName).BuildSortOrder(false), (std::vector<int32_t>{2, 1, 0}));
    EXPECT_EQ(Find<C_Fe__KBColumnData>(kName).BuildSortOrder(true), (std::vector<int32_t>{0, 1, 2}));

    C_Gui_Table& grid = Find<C_Feme_DBSKonfigBoxTable>(kBox);
    EXPECT_EQ(grid.GetSelection().GetRows(), std::vector<int32_t>{1});
    grid.OnHeaderClick(3, 0, {}, 0);
    // The order has changed, but the chosen row is still 1: Leather is in the middle in both
    // orders.
    EXPECT_EQ(grid.GetCellText(3, 0), u"Cloth");
    EXPECT_EQ(grid.GetSelection().GetRows(), std::vector<int32_t>{1});
    grid.OnHeaderClick(1, 0, {}, 0); // restores the old order
    EXPECT_EQ(grid.GetCellText(3, 0), u"Wool");

    // Only the column with the symbols offers an explanation, so the tip has to disappear over the
    // names.
    for (const auto& [column, tip] : {std::pair{1, C_StringU(u"Click symbol for explanation!")}, {3, {}}}) {
        Screen().Move(OnScreen(grid.m_hWnd, grid.GetCellRect(column, 0).CenterPoint()));
        EXPECT_EQ(Find<C_Client__Element>(kBox).GetTooltipText(), tip) << "column " << column;
    }
    // A request counts only in the column of the symbols, which is 1. The event then has the row
    // alone.
    EXPECT_FALSE(box.RequestExplanation(2, 1));
    EXPECT_TRUE(box.RequestExplanation(1, 1));
    EXPECT_EQ(NextOf(mServer, COM_EXP_RequestErklaerung).numbers, (std::vector<int64_t>{1}));
    box.SendSelectionChanged(0, 1, true); // column 0 has the row numbers
    box.SendSelectionChanged(3, 2, true);
    // The server counts columns without the row numbers, so column 3 arrives as 2. NextOf gives
    // the first event of this kind; had the call for column 0 sent one, it would come here with
    // row 1.
    EXPECT_EQ(NextOf(mServer, COM_KonfigBox_SelectionChanged).numbers, (std::vector<int64_t>{0, 2, 2, 0}));
}

} // namespace tables_test
