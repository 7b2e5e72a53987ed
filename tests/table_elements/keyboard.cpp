// Where the keyboard focus goes in tables, and what the server is told about it.

#include "tests/client_run.h"

#include "sample/elements/database_table.h"
#include "sample/elements/tree.h"
#include "table_elements/db_table.h"
#include "table_elements/tree.h"

#include "platform/controls/edit.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;
using sample::Update;

namespace keyboard_test {

// The ids after kList count on from 200, so kBill is 201 and kPanel is 204. The tests also use
// kPanel + 1 (205) and kAmount + 1 (211) as ids, so a new enumerator must not take one of these
// numbers.
enum : int32_t { kForm = 100, kList = 200, kBill, kPaid, kName, kPanel, kAmount = 210 };
constexpr int32_t kFocus = 10; // the event with the element that has the focus, and the former one

// Each test gets its own stage, server and client, so focus and cell texts do not carry over. The
// cells of "Paid" start empty, and a test that needs fields in them assigns the panels with
// CellElements().
class Bills : public testing::Test
{
protected:
    // Data columns count from 1 and rows from 0, so Cell(2, 0) is the first cell of "Paid". A
    // negative fromMiddle moves the point to the left of the middle.
    POINT Cell(int32_t column, int32_t row, int32_t fromMiddle = 0)
    {
        return OnScreen(mTable.m_hWnd, mTable.GetCellRect(column, row).CenterPoint() + CSize(fromMiddle, 0));
    }
    // The update goes straight into UpdateDialog() instead of through mServer. EndExchange() must
    // follow, so that the test looks at the table only when the change has taken effect.
    void Change(const Update& update)
    {
        const C_Buffer record = update.Write();
        C_Buffer reader = record;
        UpdateDialog(mRun.Controller(), reader);
        EndExchange();
    }
    void EndExchange()
    {
        mRun.Controller().WaitWithMessagePump(true, false);
        Screen().Run();
    }
    // The elements of all focus events since the last call.
    std::vector<std::vector<int64_t>> Focus()
    {
        std::vector<std::vector<int64_t>> changes;
        // The loop empties the queue up to the event with code -1. Events of other kinds are
        // dropped on the way, so a test that wants to check values must not call Focus() before it
        // has read them.
        for (S_Event event = mServer.NextEvent(200); event.code != -1; event = mServer.NextEvent(200)) {
            if (event.code == kFocus || event.code == COM_OutTrigger)
                changes.push_back(event.numbers);
        }
        return changes;
    }

    // The order of these members matters, as they are constructed from top to bottom: mRun is
    // built from mServer, and mTable is looked up in mRun.
    TestStage mStage;
    Server mServer{
        Commands().Show(Form(kForm, "Bills")
                            .Size(400, 300)
                            .Add(sample::MaskEdit(kName, "Ada").At(0, 0, 100, 20).Reports(sample::Element::kLeaving))
                            .Add(sample::Table(kList, 3).At(0, 30, 300, 200))
                            .Add(sample::EditColumn(kBill, "Bill", 80, {"Tea", "Coffee", ""}).In(kList))
                            .Add(sample::TextColumn(kPaid, "Paid", 120, {"", "", ""}).In(kList))
                            .Add(sample::Panel(kPanel).In(kList).At(0, 0, 120, 24))
                            .Add(sample::MaskEdit(kAmount, "").In(kPanel).At(40, 0, 40, 20))
                            .Add(sample::Panel(kPanel + 1).In(kList).At(0, 0, 120, 24))
                            .Add(sample::MaskEdit(kAmount + 1, "").In(kPanel + 1).At(40, 0, 40, 20)))};
    ClientRun mRun{mServer};
    C_Feme_Tabelle& mTable = mRun.Find<C_Feme_Tabelle>(kList);
};

TEST_F(Bills, TheServerOpensACellForEditing)
{
    constexpr int32_t kSelectText = 0x20000004, kEdit = 161, kEnd = -1;
    // The click makes "Coffee" the current cell, and Escape ends any editing that it began. An
    // edit window that exists later can then only come from the server's command.
    Screen().Click(Cell(1, 1));
    Screen().Key(VK_ESCAPE);
    ASSERT_FALSE(mTable.GetEdit().GetWindow());
    // The arguments of a command are a record: its length twice, and its depth.
    const auto writeCommands = [](C_Buffer& buffer) {
        sample::WriteInt32s(buffer, {kSelectText, 16, 16, 0, 0, 3, kEdit, kEnd});
    };
    Change(Update(kForm).Set(kList, {kWidgetCommandGroup, writeCommands}));
    ASSERT_TRUE(mTable.GetEdit().GetWindow());
    // The command has selected the first three letters of "Coffee". Typing replaces "Cof" by "Tof"
    // and leaves "fee", which gives "Toffee". Without the selection, the text would come out
    // differently.
    Screen().Type(u"Tof").Key(VK_RETURN);
    EXPECT_EQ(Utf8FromWide(mTable.GetCellText(1, 1).GetView()), "Toffee");
}

TEST_F(Bills, AClickNamesItsColumnAndWhereTheFocusWas)
{
    using Changes = std::vector<std::vector<int64_t>>;
    Screen().Click(Cell(1, 0));
    // This call only throws away the events of the first click, so that the next comparison sees
    // nothing but the change to the name field.
    Focus();
    Screen().Click(POINT{50, 10});
    // The table is named by the id of its current column, 201, and not by its own id, 200. The
    // element that has the focus comes first, the former one second.
    EXPECT_EQ(Focus(), (Changes{{kName, kBill}}));
    Screen().Click(Cell(2, 1)); // this cell is not in the current column
    EXPECT_EQ(Focus(), (Changes{{kPaid, 0, 0}, {kPaid, kName}}));
}

TEST_F(Bills, FieldsInCellsAreFilledOneAfterTheOther)
{
    // Row 0 gets kPanel with the field kAmount, and row 1 gets kPanel + 1 with kAmount + 1. Tab
    // therefore has to go from a field in one row to the field in the next.
    Change(Update(kForm).Set(kList, sample::Table::CellElements(kPaid, {kPanel, kPanel + 1})));
    Screen().Click(mRun.WindowOf(kAmount)).Type(u"12").Key(VK_TAB);
    EXPECT_EQ(GetFocus(), mRun.WindowOf(kAmount + 1));
    Screen().Type(u"7");
    EXPECT_EQ(mTable.GetSelection().GetCurrent(), mTable.GetField(2, 1));
    // The point lies in the name field. Leaving the second amount makes the client report its "7",
    // as Tab did for the "12". The name field reports as well, which is why the loop below filters
    // by id.
    Screen().Click(POINT{50, 10});
    std::vector<std::string> told;
    for (S_Event event = mServer.NextEvent(200); event.code != -1; event = mServer.NextEvent(200)) {
        if (event.IsValueOf(kAmount) || event.IsValueOf(kAmount + 1))
            told.push_back(event.GetText());
    }
    EXPECT_EQ(told, (std::vector<std::string>{"12", "7"}));

    // The cell is 120 wide, so its middle is at 60 and the click at 10. The field covers 40 to 80.
    // The click thus belongs to the table, which must take the focus itself.
    Screen().Click(Cell(2, 0, -50)); // the click is beside the field
    EXPECT_EQ(mTable.GetSelection().GetCurrent(), mTable.GetField(2, 0));
    EXPECT_EQ(GetFocus(), mTable.m_hWnd);
}

TEST_F(Bills, NobodyTypesIntoAFieldThatHasScrolledAway)
{
    Change(Update(kForm).Set(kList, sample::Table::CellElements(kPaid, {kPanel})));
    Change(Update(kForm).Set(kList, sample::Table::Rows(40)));
    Screen().Click(mRun.WindowOf(kAmount));
    ASSERT_EQ(GetFocus(), mRun.WindowOf(kAmount));
    // With 40 rows the table can scroll, and the wheel takes row 0 and its field out of view. The
    // focus has to pass to the table, or keys would still change a field that the user cannot see.
    Screen().Move(Cell(1, 1)).Wheel(-10);
    EXPECT_EQ(GetFocus(), mTable.m_hWnd);
}

TEST(TableKeys, TabLeadsToTablesAndTreesButIntoNone)
{
    constexpr int32_t kTree = 300, kRows = 400, kLast = 500;
    constexpr uint32_t kNoTabStop = 0x2;
    // With style 0, Tab goes from the name field to the first table. With kNoTabStop it must pass
    // over both tables and the tree, and also over the search fields inside them, and reach kLast.
    for (const uint32_t style : {0u, kNoTabStop}) {
        const TestStage stage;
        Form form(kForm, "Bills");
        form.Size(400, 300)
            .Add(sample::MaskEdit(kName, "Ada").At(0, 0, 100, 20))
            .Add(sample::Table(kList, 1).At(0, 30, 300, 50).With({.style = style}))
            .Add(sample::TextColumn(kBill, "Bill", 80, {"Tea"}).In(kList))
            .Add(sample::Tree(kTree).At(0, 90, 300, 50).With({.style = style}))
            .Add(sample::NodeColumn(kTree + 1, "Folder", 200, {{1, "Letters"}}).In(kTree))
            .Add(sample::TableTree(kRows, 1).At(0, 150, 300, 50).With({.style = style}))
            .Add(sample::LevelColumn(kRows + 1, "Town", 200, {{1, "Ulm"}}).In(kRows));
        // The plus sign turns the enumerator into a plain integer, so that the three values of the
        // list have one type. The search fields get the ids 251, 351 and 451.
        for (const int32_t column : {+kBill, kTree + 1, kRows + 1}) // fields in which the user searches
            form.Add(sample::MaskEdit(column + 50, "").In(column).At(0, 0, 80, 20));
        form.Add(sample::MaskEdit(kLast, "").At(0, 210, 100, 20));
        const Server server(Commands().Show(form));
        ClientRun run(server);
        Screen().Click(run.WindowOf(kName));
        Screen().Key(VK_TAB);
        EXPECT_EQ(GetFocus(), run.WindowOf(style == kNoTabStop ? kLast : kList));
    }
}

TEST(TableKeys, EndAFilterOrADragAndNothingElse)
{
    constexpr sample::Look<sample::DatabaseTable> kFilterLine{0x80000};
    const TestStage stage;
    Server server(Commands().Show(
        Form(kForm, "People")
            .Size(400, 300)
            .Shortcut(sample::Key::Enter)
            .Shortcut(sample::Key::Escape)
            .Add(sample::DatabaseTable(kList, 0).With(kFilterLine).At(0, 0, 400, 100))
            .Add(sample::DatabaseColumn(kBill, "Name", 200).In(kList))
            .Add(sample::Tree(kPanel).At(0, 100, 400, 150).Reports(sample::Tree::kDrops))
            .Add(sample::NodeColumn(kPanel + 1, "Folder", 200, {{1, "Letters"}, {2, "Bills"}}).In(kPanel))));
    ClientRun run(server);
    const auto shortcuts = [&] {
        int count = 0;
        // Counting empties the queue, so each call tells only of the keys pressed since the call
        // before.
        for (S_Event event; (event = server.NextEvent(200)).code != -1;)
            count += event.code == COM_DoShortcut;
        return count;
    };
    C_Gui_Table& list = run.Find<C_Feme_DBTabelle>(kList);
    for (const int key : {VK_RETURN, VK_ESCAPE}) {
        list.GetHeader().BeginCaptionEdit(1, 1, true);
        Screen().Type(u"A&B").Key(key);
        EXPECT_EQ(shortcuts(), 0);
    }
    Screen().Key(VK_ESCAPE);
    EXPECT_EQ(shortcuts(), 1) << "of the form, where nobody types";

    const C_Gui_Table& tree = run.Find<C_Feme_TreeTree>(kPanel);
    const CPoint middle = tree.GetCellRect(1, 0).CenterPoint();
    const POINT node = OnScreen(tree.m_hWnd, middle);
    const POINT end = OnScreen(tree.m_hWnd, {middle.x, tree.GetCellRect(1, 1).bottom - 2});
    const struct
    {
        POINT start;
        bool escapes;
        int drops;
    } cases[] = {{node, false, 1}, {node, true, 0}, {{end.x, end.y + 50}, false, 0}};
    for (const auto& [start, escapes, wanted] : cases) {
        constexpr int32_t kDropped = 323;
        // The pause keeps the next press from joining the previous one as a double click.
        Screen().Wait(1000);
        if (escapes)
            Screen().Move(start).Press().Move(end).Key(VK_ESCAPE).Release();
        else
            Screen().Drag(start, end);
        int drops = 0;
        for (S_Event event; (event = server.NextEvent(200)).code != -1;) {
            drops += event.code == kDropped;
            EXPECT_NE(event.code, COM_DoShortcut);
        }
        EXPECT_EQ(drops, wanted);
    }
}

} // namespace keyboard_test
