// Changes of the server arrive while the user is working in a tree.

#include "tests/table_elements/late_answers.h"

#include "forms/windows/form_tooltip.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/tree.h"
#include "table_elements/tree.h"

#include "platform/system/code_pages.h"

#include <map>

namespace late_answers_test {

// A tree with sorted names; the user is in the cell of "March".
class LateNodes : public testing::Test
{
protected:
    using Nodes = std::vector<sample::S_Node>;

    LateNodes()
    {
        // The table is sorted by column 1, ascending. "April" then stands before "March", although
        // the server names them the other way round.
        Arrive(Update(kForm).Set(kList, {0x200000, [](C_Buffer& buffer) {
                                             sample::WriteInt32s(buffer, {1, C_Gui_Table::kAscending, -1, 0});
                                         }}));
        Tree().CWnd::SetFocus();
        // The rows are "Letters", "April" and "March" now, so row 2 is "March". This holds only
        // after the sorting above.
        Tree().GetSelection().SetCurrent(1, 2, {});
    }
    C_Feme_TreeTree& Tree() { return mRun.Find<C_Feme_TreeTree>(kList); }
    void Arrive(const Update& update)
    {
        mRun.Take(update);
        Screen().Run();
    }
    // The text is empty when there is no current cell, which the tests use to see that a node has
    // gone.
    std::u16string CurrentText()
    {
        const auto [column, row] = Tree().GetSelection().GetPlace();
        return Tree().GetCellText(column, row).GetText();
    }

    TestStage mStage;
    Server mServer{Commands().Show(
        Form(kForm, "Post")
            .Size(400, 300)
            .Add(sample::Tree(kList).At(0, 0, 400, 300))
            .Add(sample::NodeColumn(kArticle, "Name", 200, {{1, "Letters", {{2, "March"}, {3, "April"}}}}).In(kList)))};
    // The client is built from the server, so it has to stand below it. Both are complete when the
    // body of the constructor sends its first update.
    ClientRun mRun{mServer};
};

// An update that names no nodes changes none.
TEST_F(LateNodes, StayAsTheUserHasOpenedOrClosedThem)
{
    // The change has no flags set and counts of zero, so it names the column but brings nothing
    // for it.
    const sample::S_Change nothing{0, [](C_Buffer& buffer) { sample::WriteInt32s(buffer, {0, 0, 0, 0}); }};
    // Both states are tried, since an update that opened or closed the nodes would keep one of
    // them by chance.
    for (const bool isOpen : {false, true}) {
        Tree().GetTreeStamp()->SetExpanded(0, isOpen, false);
        Arrive(Update(kForm).Set(kArticle, nothing));
        EXPECT_EQ(Tree().GetTreeStamp()->GetNode(0)->isExpanded, isOpen);
    }
}

TEST_F(LateNodes, AreSortedAtOnce)
{
    ASSERT_EQ(CurrentText(), u"March");
    // The first case puts "March" in row 3, behind "April" and "June". The second drops "April"
    // and "May" and brings it back to row 2. The user has to stay on it both times.
    const std::pair<Nodes, const char*> cases[] = {
        {{{1, "Letters", {{2, "March"}, {3, "April"}, {4, "May"}, {5, "June"}}}}, "April June March May"},
        {{{1, "Letters", {{5, "June"}, {2, "March"}}}}, "June March"},
    };
    for (const auto& [nodes, order] : cases) {
        Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes(nodes)));
        std::string shown;
        // Row 0 is "Letters", the parent. Its children start at row 1.
        for (int32_t row = 1; row < Tree().GetRowCount(); ++row)
            shown += (row > 1 ? " " : "") + Utf8FromWide(Tree().GetCellText(1, row).GetText());
        EXPECT_EQ(shown, order);
        EXPECT_EQ(CurrentText(), u"March");
    }
}

// The server inserts nodes above a node that the user has selected and renames.
TEST_F(LateNodes, StaySelectedWhenOthersAreInserted)
{
    // "Notes" follows "Letters" and its children, so every child that is added moves it down by
    // one row.
    const auto nodes = [](Nodes below) {
        return Update(kForm).Set(kArticle,
                                 sample::NodeColumn::Nodes({{1, "Letters", std::move(below)},
                                                            {.key = 9, .text = "Notes", .canBeRenamed = true}}));
    };
    Arrive(nodes({{2, "March"}}));
    Tree().GetSelection().SetCurrent(1, 2, {.byUser = true});
    ASSERT_EQ(CurrentText(), u"Notes");
    Screen().Key(VK_F2).Type(u"No");
    ASSERT_TRUE(Tree().GetEdit().GetWindow());
    // Two more children arrive while the editor holds "No". The rows are "Letters", "April",
    // "March", "May" and "Notes", so the renamed node goes from row 2 to row 4.
    Arrive(nodes({{2, "March"}, {3, "April"}, {4, "May"}}));
    EXPECT_EQ(CurrentText(), u"Notes");
    EXPECT_EQ(Tree().GetSelection().GetRows(), std::vector<int32_t>{4});
    Screen().Type(u"w").Key(VK_RETURN);
    EXPECT_EQ(CurrentText(), u"Now");
    std::vector<int64_t> told;
    // Each report of a selection replaces the one before, so what counts is the last one: the
    // server must end up with the new number of the node, 4.
    for (sample::S_Event event; (event = mServer.NextEvent(500)).code != -1;)
        if (event.code == COM_TAB_SelectionChanged)
            told = event.GetSelected().empty() ? std::vector<int64_t>() : std::vector<int64_t>{event.GetSelected()[0]};
    EXPECT_EQ(told, std::vector<int64_t>{4});

    Screen().Type(u"La");
    ASSERT_TRUE(Tree().GetEdit().GetWindow()) << "letters rename a node that can be";
    // Home leads to "Letters", which cannot be renamed. There the letters start a search, and "ma"
    // finds "March".
    Screen().Key(VK_ESCAPE).Key(VK_HOME).Type(u"ma");
    EXPECT_EQ(CurrentText(), u"March") << "others are looked for";
    EXPECT_FALSE(Tree().GetEdit().GetWindow());

    Screen().Key(VK_END).Type(u"La");
    ASSERT_TRUE(Tree().GetEdit().GetWindow());
    // This update leaves out the node with the key 9, so the editor has no node left and must
    // close.
    Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes({{1, "Letters", {{2, "March"}}}})));
    EXPECT_FALSE(Tree().GetEdit().GetWindow()) << "the node has gone";
}

TEST_F(LateNodes, LeaveTheUserBelowAClosedOne)
{
    const auto send = [this](Nodes nodes) { Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes(nodes))); };
    // The last value keeps "Letters" closed. Its child "March" is not shown, and Down leads from
    // "Letters" straight to "Notes".
    const sample::S_Node letters{1, "Letters", {{2, "March"}}, false};
    send({letters, {3, "Notes"}});
    Screen().Key(VK_HOME).Key(VK_DOWN);
    ASSERT_EQ(CurrentText(), u"Notes");
    send({letters});
    EXPECT_EQ(CurrentText(), u"");
    // With "Notes" gone, the row that ends the list is "March", which is hidden. Down has to pass
    // over it and stop at "Letters".
    Screen().Key(VK_DOWN);
    EXPECT_EQ(CurrentText(), u"Letters") << "nobody sees the one below it";
}

// The server removes the row or node on which the user has been before he went on in a field.
TEST(LateRemovals, LeaveTheTextInAnotherField)
{
    using sample::NodeColumn, sample::TextColumn;
    struct S_Case
    {
        sample::Form form;
        Update change;
    };
    const auto form = [] { return Form(kForm, "Shop").Size(400, 300).Add(sample::MaskEdit(kNote).At(0, 0, 300, 24)); };
    // A table and a tree both lose "Coffee" from the middle, the entry on which the user clicks
    // first. The table is told the new count, the tree just its nodes.
    const S_Case cases[] = {
        {form()
             .Add(sample::Table(kList, 3).At(0, 30, 400, 270))
             .Add(TextColumn(kArticle, "Article", 120, {"Tea", "Coffee", "Milk"}).In(kList)),
         Update(kForm).Set(kList, sample::Table::Rows(2)).Set(kArticle, TextColumn::Cells({"Tea", "Milk"}))},
        {form()
             .Add(sample::Tree(kList).At(0, 30, 400, 270))
             .Add(NodeColumn(kArticle, "Name", 200, {{1, "Tea"}, {2, "Coffee"}, {3, "Milk"}}).In(kList)),
         Update(kForm).Set(kArticle, NodeColumn::Nodes({{1, "Tea"}, {3, "Milk"}}))},
    };
    for (const S_Case& each : cases) {
        const TestStage stage;
        Server server(Commands().Show(each.form));
        ClientRun run(server);
        auto& list = run.Find<C_Feme_Tabelle>(kList);
        Screen().Click(OnScreen(list.m_hWnd, list.GetCellRect(1, 1).CenterPoint()));
        const auto& field = *run.Find<C_Client__Element>(kNote).GetWindow();
        // The user has left the list, so removing its current entry must not draw the focus back:
        // "lo" has to reach the field and complete "Hello".
        Screen().Click(OnScreen(field.m_hWnd, {50, 10})).Type(u"Hel");
        run.Take(each.change);
        Screen().Run().Type(u"lo");
        EXPECT_EQ(field.GetWindowText(), u"Hello");
    }
}

TEST_F(LateNodes, MoveTheNodeThatTheUserClicks)
{
    Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes({{1, "Cards"}, {2, "Notes"}, {3, "Plans"}})));
    // The place of "Notes" is taken before the update. Once "Bills" stands on top, the same point
    // shows "Cards", so the click must be judged by what was there when it was made.
    const CRect notes = Tree().GetCellRect(1, 1);
    const POINT point = OnScreen(Tree().m_hWnd, {notes.left + 60, notes.CenterPoint().y});
    Screen().Wait(60000);
    ClickInWait(point);
    Arrive(Update(kForm).Set(kArticle,
                             sample::NodeColumn::Nodes({{4, "Bills"}, {1, "Cards"}, {2, "Notes"}, {3, "Plans"}})));
    EXPECT_EQ(CurrentText(), u"Notes");
    EXPECT_EQ(Tree().GetSelection().GetRows(), std::vector<int32_t>{2});
    Screen().Wait(60000);
    // "Notes" goes from row 2, and "Plans" moves up into its place. Down then leads to "Plans"
    // itself and not past it.
    Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes({{4, "Bills"}, {1, "Cards"}, {3, "Plans"}})));
    EXPECT_EQ(Tree().GetSelection().GetRows(), std::vector<int32_t>()) << "it is gone";
    Screen().Key(VK_DOWN);
    EXPECT_EQ(CurrentText(), u"Plans") << "the user goes on from there";
}

TEST_F(LateNodes, AreLookedForByLettersAfterAClick)
{
    const auto node = [](int32_t key, const char* text) {
        return sample::S_Node{.key = key, .text = text, .canBeRenamed = true};
    };
    Arrive(Update(kForm).Set(kArticle,
                             sample::NodeColumn::Nodes({node(1, "Bills"), node(2, "Marble"), node(3, "March")})));
    const CRect bills = Tree().GetCellRect(1, 0);
    Screen().Wait(1000).Click(OnScreen(Tree().m_hWnd, {bills.left + 60, bills.CenterPoint().y}));
    // The first three letters fit "Marble" as well, and the "c" leads on to "March". All nodes can
    // be renamed, yet after a click with the mouse letters search and open no editor.
    Screen().Type(u"marc");
    EXPECT_EQ(CurrentText(), u"March");
    EXPECT_FALSE(Tree().GetEdit().GetWindow());
    // The tooltip of the form shows the letters that have been typed so far.
    const C_Gui_ToolTip& typed = mRun.Controller().FindForm(kForm)->GetToolTip()->GetWindow();
    EXPECT_TRUE(typed.IsShown());
    Screen().Key(VK_HOME);
    Screen().Wait(5000);
    EXPECT_FALSE(typed.IsShown()) << "what was typed is forgotten, and does not stay on the screen";
}

// The rest of the name is not for the node that takes the place.
TEST_F(LateNodes, LoseTheNameOfANodeThatIsGone)
{
    const Nodes all = {{.key = 1, .text = "Cards", .canBeRenamed = true},
                       {.key = 2, .text = "Notes", .canBeRenamed = true},
                       {.key = 3, .text = "Plans", .canBeRenamed = true}};
    // The first, the middle and the last node go in turn. In the first two rounds another node
    // moves into the place, in the last one none does.
    for (size_t gone = 0; gone < all.size(); ++gone) {
        SCOPED_TRACE(gone);
        Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes(all)));
        Tree().GetSelection().SetCurrent(1, static_cast<int32_t>(gone), {.byUser = true});
        Screen().Key(VK_F2).Type(u"La");
        ASSERT_TRUE(Tree().GetEdit().GetWindow());
        Nodes left = all;
        left.erase(left.begin() + static_cast<int32_t>(gone));
        Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes(left)));
        EXPECT_FALSE(Tree().GetEdit().GetWindow());
        Screen().Type(u"ter").Key(VK_RETURN);
        // Had "ter" been taken by a neighbour, its name would differ from the one that the server
        // sent.
        for (int32_t row = 0; row < Tree().GetRowCount(); ++row)
            EXPECT_EQ(Utf8FromWide(Tree().GetCellText(1, row).GetView()), left[static_cast<size_t>(row)].text);
        Screen().Wait(1000);
    }
}

// The dropped node's event waits until the new nodes have arrived. By then, its number belongs to another node.
TEST(DroppedNodes, AreThoseThatTheUserDragged)
{
    constexpr int32_t kNodes = 40;
    for (const int32_t first : {5, kNodes}) { // a node at the top; and the last node, with the tree scrolled to its end
        std::vector<sample::S_Node> nodes;
        // The node with the key n is called "Node n" and starts in row n - 1.
        for (int32_t key = 1; key <= kNodes; ++key)
            nodes.push_back({key, "Node " + std::to_string(key)});
        const TestStage stage;
        Server server(Commands().Show(Form(kForm, "Post")
                                          .Size(400, 300)
                                          .Add(sample::Tree(kList).Reports(sample::Tree::kDrops).At(0, 0, 400, 300))
                                          .Add(sample::NodeColumn(kArticle, "Name", 200, nodes).In(kList))),
                      [&](const S_Event& event, Commands& commands) {
                          if (!event.IsDropOf(kList))
                              return;
                          // The server finds the dragged node and the target by their keys, not by
                          // their places. It copies the node before the erase, which makes the
                          // iterator invalid, and puts the copy behind the target.
                          const auto moved = std::ranges::find(nodes, event.GetNodes().at(0), &sample::S_Node::key);
                          const sample::S_Node node = *moved;
                          nodes.erase(moved);
                          nodes.insert(std::ranges::find(nodes, event.GetRow(), &sample::S_Node::key) + 1, node);
                          commands.Change(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes(nodes)));
                      });
        ClientRun run(server);
        auto& tree = run.Find<C_Feme_TreeTree>(kList);
        // This scrolls to the end, where the second round stays. The first round goes back up to
        // row 5.
        tree.EnsureCellVisible(1, kNodes - 1);
        if (first < kNodes)
            tree.GetScroll().SetTopRow(first, true, 0);
        Screen().Run();
        // The top row is asked of the tree, because at the end it depends on how many rows fit.
        const int32_t top = tree.GetScroll().GetTopRow();
        // The point is worked out anew for each use, since the cells may have moved by then.
        const auto at = [&](int32_t row, int32_t down) {
            const CRect cell = tree.GetCellRect(1, row);
            return OnScreen(tree.m_hWnd, {cell.left + 60, cell.top + down});
        };
        // With the top row 5, "Node 6" is dropped on "Node 10" in row 9. It goes behind it, so row
        // 9 shows "Node 6", and "Node 7" moves up to row 5.
        Screen().Drag(at(top, 5), at(top + 4, 18)).Run();
        EXPECT_EQ(Utf8FromWide(tree.GetCellText(1, top + 4).GetView()), "Node " + std::to_string(top + 1));
        EXPECT_EQ(Utf8FromWide(tree.GetCellText(1, tree.GetScroll().GetTopRow()).GetView()),
                  "Node " + std::to_string(top + 2));
        Screen().Wait(1000).Move(at(top, 5)).Press().Move(at(top + 4, 18));
        EXPECT_EQ(GetCursor(), LoadCursor(0, IDC_SIZEALL));
        // The second drag takes "Node 7" from row 5 and lets it go on row 8, which shows "Node
        // 10". It lands behind it, in row 8 itself, because the rows between have moved up.
        Screen().HoldKey(VK_SHIFT).Move(at(top + 3, 18)).Release().LetKeyGo(VK_SHIFT).Run();
        EXPECT_EQ(Utf8FromWide(tree.GetCellText(1, top + 3).GetView()), "Node " + std::to_string(top + 2));
    }
}

TEST_F(LateNodes, KeepANameThatTheUserEntered)
{
    auto& column = mRun.Find<C_Feme_TreeColumn>(kArticle);
    // While the phase is Held, the new name stays in the client, so the update below comes from a
    // server that does not know it.
    mRun.Controller().GetRules().mPhase = SendPhase::Held;
    column.GetGridColumn()->GetField(2)->SetText(u"Spring");
    column.SendCellValue(2);
    // The server still calls the node with the key 2 "March". The entered "Spring" must outlast
    // that, as it has not been sent yet.
    Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes({{1, "Letters", {{5, "June"}, {2, "March"}}}})));
    EXPECT_EQ(CurrentText(), u"Spring");
    mRun.Controller().GetRules().mPhase = SendPhase::Free;
    mRun.Controller().SendComBuffer();
    std::map<int64_t, std::string> names; // by the numbers that the nodes have now
    for (sample::S_Event event; (event = mServer.NextEvent(500)).code != -1;)
        if (event.code == COM_TAB_ContentChanged)
            names[event.GetNumber()] = event.GetText();
    // "March" was number 1 when it was renamed and is number 2 now, behind "June". The new name
    // has to go out under 2, and number 1 must be reported with its own name.
    EXPECT_EQ(names, (std::map<int64_t, std::string>{{1, "June"}, {2, "Spring"}}));
}

} // namespace late_answers_test
