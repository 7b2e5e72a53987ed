// Tables, trees and configuration boxes as a server describes them, and what they tell it.

#include "tests/control/client_run.h"

#include "sample/elements/configuration_box.h"
#include "sample/elements/database_table.h"
#include "sample/elements/tree.h"
#include "table_elements/box_column.h"
#include "table_elements/box_data.h"
#include "table_elements/table_events.h"
#include "table_elements/tree.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;
using sample::Update;

namespace {

enum : int32_t { kForm = 100, kList = 200, kArticle, kPieces, kBox, kHelp, kChosen, kName, kFolders, kNames };

S_Event NextOf(Server& server, int32_t code)
{
    Screen().Run(); // what was written goes
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != code && event.code != -1);
    return event;
}

class Tables : public testing::Test
{
protected:
    template <class Kind> Kind& Find(int32_t id) { return dynamic_cast<Kind&>(*mRun.Controller().FindElement(id)); }

    TestStage mStage;
    Server mServer{
        Commands()
            .Fonts({"Arial 8"})
            .Show(Form(kForm, "Shop")
                      .Size(400, 300)
                      .Add(sample::Table(kList, 2).At(0, 0, 200, 100))
                      .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee"}).In(kList))
                      .Add(sample::NumberColumn(kPieces, "Pieces", 60, {3, 0}).In(kList))
                      .Add(sample::ConfigurationBox(kBox, 3, 3).At(200, 0, 200, 100))
                      .Add(sample::SymbolColumn(kHelp, 18, {4, 4, 4}).In(kBox))
                      .Add(sample::ChoiceColumn(kChosen, 20, {false, true, false}).In(kBox))
                      .Add(sample::OptionColumn(kName, "Seat", 150, {"Wool", "Leather", "Cloth"}).In(kBox))
                      .Add(sample::Tree(kFolders).At(0, 100, 200, 100))
                      .Add(sample::NodeColumn(kNames, "Name", 200, {{1, "Letters", {{2, "March"}}}, {4, "Bills"}})
                               .In(kFolders)))};
    ClientRun mRun{mServer};
};

TEST_F(Tables, KeepWhatTheServerSays)
{
    ASSERT_TRUE(mRun.HasStarted());
    EXPECT_EQ(Find<C_Feme_Spalte>(kArticle).GetTexts().GetAt(1).GetU(), u"Coffee");
    EXPECT_EQ(Find<C_Feme_Spalte>(kPieces).GetNumbers().GetCount(), 2);
    const C_Fe__TreeNode& root = Find<C_Feme_TreeColumn>(kNames).GetRootNode();
    ASSERT_EQ(root.GetChildCount(), 2);
    EXPECT_EQ(root.GetChild(0).GetChild(0).text, u"March");
    EXPECT_EQ(root.GetChild(1).number, 2);
}

TEST_F(Tables, TellTheirSelectionByItsChanges)
{
    C_Feme_Tabelle& table = Find<C_Feme_Tabelle>(kList);
    C_TableEvents events(table);
    C_IntDifferenceArray known;
    const std::vector<int32_t> rows{0};
    ASSERT_TRUE(events.SendSelection(known, rows, 0, {1, 0}, kOtherSelection, 0));
    EXPECT_EQ(NextOf(mServer, COM_TAB_SelectionChanged).numbers, (std::vector<int64_t>{0, 1, 0, 8, 0, 1}));
    ASSERT_TRUE(events.SendSelectTrigger({1, 0}));
    EXPECT_FALSE(events.SendSelectTrigger({1, 0})) << "once in each package";
    EXPECT_EQ(NextOf(mServer, COM_SelectTrigger).numbers, (std::vector<int64_t>{0, 1, 0}));
}

TEST_F(Tables, BoxesTellChoicesAndAskForExplanations)
{
    auto& box = Find<C_Fe__KBTableData>(kBox);
    EXPECT_EQ(box.FindMarkedRow(), 1);
    EXPECT_EQ(Find<C_Fe__KBColumnData>(kName).BuildSortOrder(false), (std::vector<int32_t>{2, 1, 0}));
    EXPECT_EQ(Find<C_Fe__KBColumnData>(kName).BuildSortOrder(true), (std::vector<int32_t>{0, 1, 2}));

    EXPECT_FALSE(box.RequestExplanation(2, 1));
    EXPECT_TRUE(box.RequestExplanation(1, 1));
    EXPECT_EQ(NextOf(mServer, COM_EXP_RequestErklaerung).numbers, (std::vector<int64_t>{1}));
    box.SendSelectionChanged(0, 1, true); // the numbers of the rows
    box.SendSelectionChanged(3, 2, true);
    EXPECT_EQ(NextOf(mServer, COM_KonfigBox_SelectionChanged).numbers, (std::vector<int64_t>{0, 2, 2, 0}));
}

} // namespace
