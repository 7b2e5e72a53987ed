// Changes of the server arrive while the user is working in a table.

#include "tests/client_run.h"

#include "sample/elements/mask_edit.h"
#include "sample/elements/table.h"
#include "sample/elements/tree.h"
#include "sample/formats.h"
#include "table_elements/tree.h"

#include "platform/display/display.h"
#include "platform/system/code_pages.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <array>
#include <map>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;
using sample::Update;

namespace late_answers_test {

// The user clicks while the client waits for the server.
static void ClickInWait(const POINT& point)
{
    for (const bool isDown : {true, false})
        platform::DisplayInput().OnMouseButton(MouseButton::Left, isDown, point);
}

enum : int32_t { kForm = 100, kList = 200, kArticle, kPieces, kNote };

class LateAnswers : public testing::Test
{
protected:
    C_Feme_Tabelle& List() { return mRun.Find<C_Feme_Tabelle>(kList); }

    void Arrive(std::initializer_list<Update> updates) // all updates come in one package
    {
        for (const Update& update : updates) {
            const C_Buffer record = update.Write();
            C_Buffer reader = record;
            UpdateDialog(mRun.Controller(), reader);
        }
        mRun.Controller().WaitWithMessagePump(true, false);
        Screen().Run();
    }

    void Click(int32_t column, int32_t row)
    {
        Screen().Wait(300).Click(OnScreen(List().m_hWnd, List().GetCellRect(column, row).CenterPoint()));
    }

    TestStage mStage;
    Server mServer{Commands().Show(Form(kForm, "Shop")
                                       .Size(400, 300)
                                       .Add(sample::Table(kList, 3).At(0, 0, 400, 300))
                                       .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee", "Milk"})
                                                .In(kList)
                                                .With(sample::TextColumn::kSortable))
                                       .Add(sample::NumberColumn(kPieces, "Pieces", 60, {3, 0, 5}).In(kList))
                                       .Add(sample::EditColumn(kNote, "Note", 120, {"a", "b", "c"}).In(kList)))};
    ClientRun mRun{mServer};
};

TEST_F(LateAnswers, KeepTheTextBeingTyped)
{
    C_Feme_Tabelle& list = List();
    Click(3, 1);
    Screen().Type(u"by ha");
    ASSERT_TRUE(list.GetEdit().GetWindow());
    Arrive({Update(kForm).Set(kArticle, sample::TextColumn::Cells({"Tea", "Coffee", "Cream"}))});
    EXPECT_EQ(list.GetEdit().GetWindow()->GetWindowText(), u"by ha") << "another column";
    Arrive({Update(kForm).Set(kList, sample::Table::CellTips(kArticle, {"From Assam"}))});
    EXPECT_EQ(list.GetEdit().GetWindow()->GetWindowText(), u"by ha") << "how cells look";
    Arrive({Update(kForm).Set(kNote, sample::EditColumn::Cells({"a", "b", "d"}))});
    EXPECT_EQ(list.GetEdit().GetWindow()->GetWindowText(), u"by ha") << "another row";
    Arrive({Update(kForm).Set(kList, sample::Table::Rows(4))});
    ASSERT_TRUE(list.GetEdit().GetWindow());
    EXPECT_EQ(list.GetEdit().GetWindow()->GetWindowText(), u"by ha") << "more rows";
    Arrive({Update(kForm).Set(kNote, sample::EditColumn::Cells({"a", "sold out", "d"}))});
    EXPECT_EQ(list.GetEdit().GetWindow()->GetWindowText(), u"by ha") << "the cell itself";
    Screen().Key(VK_ESCAPE);
    EXPECT_EQ(list.GetCellText(3, 1), u"sold out");
}

TEST_F(LateAnswers, KeepTheTextBeingTypedInSortedTables)
{
    C_Feme_Tabelle& list = List();
    static_cast<C_Gui_Table&>(list).OnHeaderClick(1, 0, {}, 0);
    Screen().Run();
    Click(3, 1);
    Screen().Type(u"by ha");
    ASSERT_TRUE(list.GetEdit().GetWindow());
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(4))
                .Set(kArticle, sample::TextColumn::Cells({"Tea", "Coffee", "Milk", "Beer"}))});
    ASSERT_TRUE(list.GetEdit().GetWindow());
    EXPECT_EQ(list.GetEdit().GetWindow()->GetWindowText(), u"by ha");
    EXPECT_EQ(list.GetCellText(1, list.GetEdit().GetCell()->GetRow()), u"Milk");
}

TEST_F(LateAnswers, SortOnlyNewRowsOfASortedTable)
{
    using Names = std::vector<std::string>;
    const auto show = [this](const Names& articles) {
        Arrive({Update(kForm)
                    .Set(kList, sample::Table::Rows(static_cast<int32_t>(articles.size())))
                    .Set(kArticle, sample::TextColumn::Cells(articles))});
        Screen().Wait(10000);
        Names shown;
        for (int32_t row = 0; row < List().GetRowCount(); ++row)
            shown.push_back(Utf8FromWide(List().GetCellText(1, row).GetView()));
        return shown;
    };
    static_cast<C_Gui_Table&>(List()).OnHeaderClick(1, 0, {}, 0);
    Screen().Run();
    EXPECT_EQ(show({"Tea", "Juice", "Milk"}), (Names{"Juice", "Milk", "Tea"}));
    EXPECT_EQ(show({"Tea", "Wine", "Milk"}), (Names{"Wine", "Milk", "Tea"})) << "rows stay where the user sees them";
    EXPECT_EQ(show({"Tea", "Wine", "Milk", "Beer"}), (Names{"Beer", "Milk", "Tea", "Wine"}));
}

TEST_F(LateAnswers, RemoveTheRowThatIsPressed)
{
    C_Feme_Tabelle& list = List();
    Click(1, 2);
    while (mServer.NextEvent(200).code != -1) {
    }
    const CPoint coffee = OnScreen(list.m_hWnd, list.GetCellRect(2, 1).CenterPoint());
    platform::DisplayInput().OnMouseButton(MouseButton::Left, true, coffee);
    Screen().Run();
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(2))
                .Set(kList, sample::Table::Selected({0}))
                .Set(kArticle, sample::TextColumn::Cells({"Tea", "Milk"}))
                .Set(kPieces, sample::NumberColumn::Cells({3, 5}))
                .Set(kNote, sample::EditColumn::Cells({"a", "c"}))});
    platform::DisplayInput().OnMouseButton(MouseButton::Left, false, coffee);
    Screen().Run();
    for (S_Event event; (event = mServer.NextEvent(200)).code != -1;)
        EXPECT_FALSE(event.IsSelectionOf(kList)) << testing::PrintToString(event);
    EXPECT_EQ(list.GetSelection().GetPlace(), S_GridPlace(2, 0)) << "the server's choice has the frame";
    EXPECT_EQ(list.GetSelection().GetRows(), std::vector<int32_t>{0});

    // Without a choice of the server, nothing is selected. The server must know that, as it would take the number of
    // the pressed row for the row that is there now.
    platform::DisplayInput().OnMouseButton(MouseButton::Left, true,
                                           OnScreen(list.m_hWnd, list.GetCellRect(2, 0).CenterPoint()));
    Screen().Run();
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(1))
                .Set(kArticle, sample::TextColumn::Cells({"Milk"}))
                .Set(kPieces, sample::NumberColumn::Cells({5}))
                .Set(kNote, sample::EditColumn::Cells({"c"}))});
    platform::DisplayInput().OnMouseButton(MouseButton::Left, false, coffee);
    Screen().Run();
    S_Event last;
    for (S_Event event; (event = mServer.NextEvent(200)).code != -1;)
        last = event.IsSelectionOf(kList) ? event : last;
    EXPECT_TRUE(last.IsSelectionOf(kList) && last.GetSelected().empty()) << testing::PrintToString(last);
    EXPECT_EQ(list.GetSelection().GetRows(), std::vector<int32_t>());
}

// The user clicks, types and deletes while the client waits. The answer brings another row above.
TEST_F(LateAnswers, MoveTheRowThatTheUserSaw)
{
    C_Feme_Tabelle& list = List();
    const auto answer = [this](std::vector<std::string> articles, std::vector<std::string> notes) {
        mStage.Clock().Advance(100);
        const auto rows = static_cast<int32_t>(articles.size());
        std::vector<double> pieces(articles.size(), 1);
        Arrive({Update(kForm)
                    .Set(kList, sample::Table::Rows(rows))
                    .Set(kArticle, sample::TextColumn::Cells(std::move(articles)))
                    .Set(kPieces, sample::NumberColumn::Cells(pieces))
                    .Set(kNote, sample::EditColumn::Cells(std::move(notes)))});
        Screen().Wait(1000);
    };
    const auto press = [&](int32_t row, bool isDown) {
        platform::DisplayInput().OnMouseButton(MouseButton::Left, isDown,
                                               OnScreen(list.m_hWnd, list.GetCellRect(1, row).CenterPoint()));
    };
    const auto selected = [&] {
        std::vector<std::string> articles;
        for (const int32_t row : list.GetSelection().GetRows())
            articles.push_back(Utf8FromWide(list.GetCellText(1, row).GetView()));
        return articles;
    };
    const auto heard = [this] {
        std::vector<int64_t> rows;
        for (S_Event event; (event = mServer.NextEvent(200)).code != -1;) {
            if (event.IsSelectionOf(kList) || event.code == COM_TAB_ContentChanged)
                rows.push_back(event.code == COM_TAB_ContentChanged ? event.GetNumber() : event.GetRow());
        }
        return rows;
    };
    using Names = std::vector<std::string>;
    Arrive({Update(kForm).Set(kList, sample::Table::SeveralRows())});
    answer({"Tea", "Coffee", "Milk"}, {"a", "b", "c"});
    Click(1, 1);
    heard();

    Screen().HoldKey(VK_CONTROL);
    press(2, true);
    press(2, false);
    answer({"Juice", "Tea", "Coffee", "Milk"}, {"", "a", "b", "c"});
    EXPECT_EQ(selected(), (Names{"Coffee", "Milk"})) << "a click that waits";
    EXPECT_EQ(heard().back(), 3);
    press(3, true);
    Screen().Run();
    answer({"Beer", "Juice", "Tea", "Coffee", "Milk"}, {"", "", "a", "b", "c"});
    press(3, false);
    Screen().LetKeyGo(VK_CONTROL);
    EXPECT_EQ(selected(), Names{"Coffee"}) << "a row that is pressed";
    heard();

    platform::DisplayInput().OnKey(VK_F1, true, u"", false);
    platform::DisplayInput().OnKey(VK_F1, false, u"", false);
    answer({"Tea", "Coffee", "Milk"}, {"a", "b", "c"});
    EXPECT_EQ(selected(), Names{"Coffee"}) << "the server deletes it if the user presses \"Delete\" now";

    Click(3, 1);
    Screen().Type(u"by ha");
    answer({"Coffee", "Tea", "Milk"}, {"b", "a", "c"});
    Screen().Type(u"nd").Key(VK_RETURN);
    EXPECT_EQ(list.GetCellText(3, 0), u"by hand");
    EXPECT_EQ(heard().back(), 0);
}

// The user double-clicks "Coffee", and the answer moves it.
TEST_F(LateAnswers, MoveTheRowThatIsDoubleClicked)
{
    const CPoint coffee = OnScreen(List().m_hWnd, List().GetCellRect(1, 1).CenterPoint());
    const auto answer = [this](const std::vector<std::string>& articles) {
        mStage.Clock().Advance(100);
        Arrive({Update(kForm)
                    .Set(kList, sample::Table::Rows(static_cast<int32_t>(articles.size())))
                    .Set(kArticle, sample::TextColumn::Cells(articles))
                    .Set(kPieces, sample::NumberColumn::Cells(std::vector<double>(articles.size())))
                    .Set(kNote, sample::EditColumn::Cells(std::vector<std::string>(articles.size())))});
    };
    const struct
    {
        const char* change;
        bool isFirstHandled, isSecondLate;
        std::vector<std::string> articles;
        int32_t row;
    } cases[] = {
        {"both clicks wait", false, false, {"Juice", "Tea", "Coffee", "Milk"}, 2},
        {"one waits", true, false, {"Juice", "Tea", "Coffee", "Milk"}, 2},
        {"one comes later, on another row", true, true, {"Juice", "Tea", "Coffee", "Milk"}, -1},
        {"it goes", true, false, {"Tea", "Milk"}, -1},
    };
    for (const auto& [change, isFirstHandled, isSecondLate, articles, row] : cases) {
        answer({"Tea", "Coffee", "Milk"});
        Screen().Wait(1000);
        ClickInWait(coffee);
        if (isFirstHandled)
            Screen().Run();
        if (!isSecondLate)
            ClickInWait(coffee);
        answer(articles);
        if (isSecondLate)
            ClickInWait(coffee);
        Screen().Run();
        S_Event event;
        do
            event = mServer.NextEvent(200);
        while (event.code != -1 && !event.IsDoubleClick(kList));
        EXPECT_EQ(event.GetRow(), row) << change;
    }
}

// The answer comes before the user lets the button go.
TEST_F(LateAnswers, MoveTheRowOnWhichTheButtonIsDown)
{
    const std::vector<std::string> all{"Tea", "Coffee", "Milk"};
    const struct
    {
        std::vector<std::string> articles;
        std::vector<int32_t> selected;
    } cases[] = {{{"Juice", "Tea", "Coffee", "Milk"}, {2}}, {{"Tea", "Milk"}, {0}}};
    for (const auto& [articles, selected] : cases) {
        const auto send = [this](const std::vector<std::string>& names) {
            Arrive({Update(kForm)
                        .Set(kList, sample::Table::Rows(static_cast<int32_t>(names.size())))
                        .Set(kArticle, sample::TextColumn::Cells(names))
                        .Set(kPieces, sample::NumberColumn::Cells(std::vector<double>(names.size())))
                        .Set(kNote, sample::EditColumn::Cells(std::vector<std::string>(names.size())))});
        };
        send(all);
        Click(1, 0);
        Screen().Wait(1000);
        const CPoint coffee = OnScreen(List().m_hWnd, List().GetCellRect(1, 1).CenterPoint());
        platform::DisplayInput().OnMouseButton(MouseButton::Left, true, coffee);
        send(articles);
        platform::DisplayInput().OnMouseButton(MouseButton::Left, false, coffee);
        Screen().Run();
        EXPECT_EQ(List().GetSelection().GetRows(), selected);
    }
}

// The user clicks another cell while the client waits, and types into it after a moment. Nothing of that is for the
// cell in which he was.
TEST_F(LateAnswers, RemoveTheRowThatTheUserClicks)
{
    Click(3, 0);
    Screen().Type(u"x").Wait(1000);
    ClickInWait(OnScreen(List().m_hWnd, List().GetCellRect(3, 2).CenterPoint()));
    mStage.Clock().Advance(100);
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(2))
                .Set(kArticle, sample::TextColumn::Cells({"Tea", "Coffee"}))
                .Set(kNote, sample::EditColumn::Cells({"a", "b"}))});
    mStage.Clock().Advance(700);
    for (const bool isDown : {true, false})
        platform::DisplayInput().OnKey('S', isDown, isDown ? u"s" : u"", false); // "sour"
    Click(3, 1);
    Screen().Type(u"sweet").Key(VK_RETURN);
    EXPECT_EQ(Utf8FromWide(List().GetCellText(3, 0).GetView()), "x");
    EXPECT_EQ(List().GetCellText(3, 1), u"sweet");
}

// The choice ends where it would if all columns had come at once.
TEST_F(LateAnswers, ComeColumnByColumn)
{
    const struct
    {
        const char* change;
        int32_t chosen;
        std::vector<int32_t> rows, byServer, chosenNow; // rows: the former numbers
    } cases[] = {
        {"it goes", 1, {0, 2}, {}, {}},
        {"the first one goes", 0, {1, 2}, {}, {}},
        {"another one goes", 2, {0, 2}, {}, {1}},
        {"rows are sorted", 0, {2, 1, 0}, {}, {2}},
        {"the server chooses", 0, {1, 2}, {1}, {1}},
    };
    const auto send = [this](const std::vector<int32_t>& rows, const sample::S_Change& choice) {
        std::vector<std::string> articles, notes;
        std::vector<double> pieces;
        for (const int32_t row : rows) {
            articles.push_back(std::array{"Tea", "Coffee", "Milk"}[static_cast<size_t>(row)]);
            notes.push_back(std::array{"a", "b", "c"}[static_cast<size_t>(row)]);
            pieces.push_back(row + 3);
        }
        Arrive({Update(kForm).Set(kList, sample::Table::Rows(static_cast<int32_t>(rows.size()))).Set(kList, choice)});
        Arrive({Update(kForm).Set(kPieces, sample::NumberColumn::Cells(pieces))});
        Arrive({Update(kForm).Set(kArticle, sample::TextColumn::Cells(articles))});
        Arrive({Update(kForm).Set(kNote, sample::EditColumn::Cells(notes))});
    };
    for (const auto& [change, chosen, rows, byServer, chosenNow] : cases) {
        send({0, 1, 2}, sample::Table::Selected({}));
        Screen().Wait(1000);
        Click(1, chosen);
        Screen().Wait(1000);
        send(rows, byServer.empty() ? sample::Table::SeveralRows() : sample::Table::Selected(byServer));
        EXPECT_EQ(List().GetSelection().GetRows(), chosenNow) << change;
    }
}

TEST_F(LateAnswers, RemoveTheColumnInWhichTheUserTypes)
{
    Click(3, 1);
    Screen().Type(u"by ha");
    Arrive({Update(kForm).Remove(kNote)});
    EXPECT_FALSE(List().GetEdit().GetWindow());
    EXPECT_EQ(platform::GetFocus(), List().m_hWnd);
    Screen().Type(u"7");
    EXPECT_FALSE(List().GetEdit().GetWindow()) << "the number is for no other column";
}

TEST_F(LateAnswers, HideOrLockTheColumnInWhichTheUserTypes)
{
    for (const sample::Look<> look : {sample::Element::kEnabled, sample::Element::kVisible}) {
        Click(3, 1);
        Screen().Type(u"by ha");
        Arrive({Update(kForm).Attributes(kNote, look)});
        Screen().Type(u"7");
        EXPECT_FALSE(List().GetEdit().GetWindow()) << "the number is for no other column";
        EXPECT_EQ(List().GetCellText(3, 1), u"b");
        Arrive({Update(kForm).Attributes(kNote, sample::Element::kEnabled | sample::Element::kVisible)});
        Screen().Wait(1000);
    }
    for (S_Event event; (event = mServer.NextEvent(200)).code != -1;)
        EXPECT_NE(event.code, COM_TAB_ContentChanged);
}

TEST_F(LateAnswers, ChooseAnotherRowThanTheOneInWhichTheUserTypes)
{
    Click(3, 1);
    Screen().Type(u"by ha");
    Arrive({Update(kForm).Set(kList, sample::Table::Selected({2}))});
    Screen().Type(u"nd").Key(VK_RETURN);
    EXPECT_EQ(List().GetCellText(3, 1), u"by hand");
}

TEST_F(LateAnswers, ChooseAnotherRowThanTheOneThatIsPressed)
{
    Arrive({Update(kForm)
                .Set(kPieces, sample::NumberColumn::Cells({5, 5, 5}))
                .Set(kNote, sample::EditColumn::Cells({"", "", ""}))
                .Set(kList, sample::Table::Selected({0}))});
    struct
    {
        std::vector<std::string> articles;
        int32_t selected;
    } cases[] = {
        {{"Tea", "Coffee", "Milk"}, 2},
        {{"Tea", "Milk", "Coffee"}, 1}, // the same article, at its new place
        {{"Tea", "Coffee", "Cream"}, 0},
    };
    for (const auto& [articles, selected] : cases) {
        Arrive({Update(kForm).Set(kArticle, sample::TextColumn::Cells({"Tea", "Coffee", "Milk"}))});
        Screen().Move(OnScreen(List().m_hWnd, List().GetCellRect(1, 2).CenterPoint())).Press();
        Arrive({Update(kForm)
                    .Set(kArticle, sample::TextColumn::Cells(articles))
                    .Set(kList, sample::Table::Selected({0}))});
        Screen().Release();
        EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{selected});
        Arrive({Update(kForm).Set(kList, sample::Table::Selected({0}))});
        Screen().Wait(1000); // so that the next click is no double click
    }

    // The answer changes the chosen row, in which the user has pressed another cell.
    Click(1, 2);
    const auto hearsChoice = [this] {
        bool hears = false;
        for (S_Event event = mServer.NextEvent(300); event.code != -1; event = mServer.NextEvent(300))
            hears |= event.code == COM_TAB_SelectionChanged;
        return hears;
    };
    EXPECT_TRUE(hearsChoice());
    Screen().Wait(1000).Move(OnScreen(List().m_hWnd, List().GetCellRect(2, 2).CenterPoint())).Press();
    Arrive({Update(kForm)
                .Set(kArticle, sample::TextColumn::Cells({"Tea", "Coffee", "Sugar"}))
                .Set(kList, sample::Table::Selected({2}))});
    Screen().Release();
    EXPECT_TRUE(hearsChoice());
}

// The server has sent the new rows, and the client still waits for the end of the answer.
TEST_F(LateAnswers, AreSeenOnlyAtTheirEnd)
{
    Click(1, 0);
    const POINT milk = OnScreen(List().m_hWnd, List().GetCellRect(1, 2).CenterPoint());
    Screen().Wait(60000);
    const C_Buffer record = Update(kForm)
                                .Set(kArticle, sample::TextColumn::Cells({"Milk", "Tea", "Coffee"}))
                                .Set(kPieces, sample::NumberColumn::Cells({5, 3, 0}))
                                .Set(kNote, sample::EditColumn::Cells({"c", "a", "b"}))
                                .Write();
    C_Buffer reader = record;
    UpdateDialog(mRun.Controller(), reader);
    ClickInWait(milk);
    mRun.Controller().WaitWithMessagePump(true, false);
    Screen().Run();
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{0});
}

TEST_F(LateAnswers, MoveTheViewOnlyWithRowsAboveIt)
{
    std::vector<std::string> articles;
    for (int number = 100; number < 140; ++number)
        articles.push_back("Article " + std::to_string(number));
    const auto topAfter = [&] {
        Arrive({Update(kForm)
                    .Set(kList, sample::Table::Rows(static_cast<int32_t>(articles.size())))
                    .Set(kArticle, sample::TextColumn::Cells(articles))});
        return List().GetScroll().GetTopRow();
    };
    topAfter();
    List().GetScroll().SetTopRow(10, true, 0);
    articles.insert(articles.begin() + 3, "New");
    EXPECT_EQ(topAfter(), 11);
    articles.insert(articles.begin() + 15, "Newer");
    EXPECT_EQ(topAfter(), 11) << "below the first row in view";
    articles.erase(articles.begin(), articles.begin() + 2);
    EXPECT_EQ(topAfter(), 9);
    std::ranges::reverse(articles);
    EXPECT_EQ(topAfter(), 9) << "sorted by the server";
    static_cast<C_Gui_Table&>(List()).OnHeaderClick(1, 0, {}, 0);
    Screen().Run();
    EXPECT_EQ(List().GetScroll().GetTopRow(), 9) << "sorted by the user";
}

TEST_F(LateAnswers, BringTheRowThatTheyChooseIntoView)
{
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(40))
                .Set(kArticle, sample::TextColumn::Cells(std::vector<std::string>(40, "Tea")))});
    for (int time = 0; time < 2; ++time) {
        List().GetScroll().SetTopRow(20, true, 0);
        Arrive({Update(kForm).Set(kList, sample::Table::Selected({2}))});
        EXPECT_GE(List().GetRowScreenPosition(2), 0) << time;
    }
}

// The server keeps the place that it knows as chosen, but nobody has clicked a row of the new table.
TEST_F(LateAnswers, ShowAnotherTable)
{
    const auto show = [this](const std::vector<std::string>& articles, const std::vector<std::string>& notes) {
        mRun.Take(Update(kForm)
                      .Set(kList, sample::Table::Rows(2))
                      .Set(kArticle, sample::TextColumn::Cells(articles))
                      .Set(kPieces, sample::NumberColumn::Cells({}))
                      .Set(kNote, sample::EditColumn::Cells(notes)));
        Screen().Run();
    };
    Click(1, 1);
    while (mServer.NextEvent(200).code != -1) {
    }
    show({"Wine", "Beer"}, {"red", "cold"});
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{1});

    mRun.Controller().GetRules().mPhase = SendPhase::Held; // as while the client waits for an answer
    Click(1, 0);
    show({"Cake", "Bread"}, {"sweet", "fresh"});
    mRun.Controller().GetRules().mPhase = SendPhase::Free;
    mRun.Controller().SendComBuffer();
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>());
    S_Event last;
    for (S_Event event; (event = mServer.NextEvent(200)).code != -1;)
        last = event.IsSelectionOf(kList) ? event : last;
    EXPECT_TRUE(last.IsSelectionOf(kList) && last.GetSelected().empty()) << testing::PrintToString(last);
}

TEST_F(LateAnswers, EmptyATableWithoutKeepingTheMouse)
{
    Screen().Move(OnScreen(List().m_hWnd, List().GetCellRect(1, 2).CenterPoint())).Press();
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(0))
                .Set(kArticle, sample::TextColumn::Cells({}))
                .Set(kNote, sample::EditColumn::Cells({}))});
    Screen().Release();
    EXPECT_FALSE(platform::GetCapture()) << "the next click may be for another element";
}

// After a pause, the user goes on typing without looking.
TEST_F(LateAnswers, RemoveTheRowInWhichTheUserTypes)
{
    using Texts = std::vector<std::string>;
    const struct
    {
        Texts articles, notes;
        std::vector<double> pieces;
    } cases[] = {
        {{"Tea", "Milk"}, {"a", "c"}, {3, 5}},
        {{"Tea", "Milk"}, {"a", "b"}, {3, 5}}, // the row that moves up gets a new note
        {{"Tea", "Wine", "Milk"}, {"a", "red", "c"}, {3, 9, 5}},
    };
    for (const auto& [articles, notes, pieces] : cases) {
        const auto send = [this](const Texts& names, const Texts& remarks, const std::vector<double>& counts) {
            Arrive({Update(kForm)
                        .Set(kList, sample::Table::Rows(static_cast<int32_t>(names.size())))
                        .Set(kArticle, sample::TextColumn::Cells(names))
                        .Set(kPieces, sample::NumberColumn::Cells(counts))
                        .Set(kNote, sample::EditColumn::Cells(remarks))});
        };
        send({"Tea", "Coffee", "Milk"}, {"a", "b", "c"}, {3, 7, 5});
        Click(3, 1);
        Screen().Type(u"by ha");
        ASSERT_TRUE(List().GetEdit().GetWindow());
        send(articles, notes, pieces);
        Screen().Wait(1000).Type(u"nd").Wait(1000).Type(u"7");
        EXPECT_FALSE(List().GetEdit().GetWindow());
        for (int32_t row = 0; row < List().GetRowCount(); ++row)
            EXPECT_EQ(Utf8FromWide(List().GetCellText(3, row).GetView()), notes[static_cast<size_t>(row)]);
        Click(3, 0);
        Screen().Type(u"x").Key(VK_RETURN);
        EXPECT_EQ(List().GetCellText(3, 0), u"x") << "another cell is chosen";
        Screen().Wait(1000);
    }
}

// The server was asked before the click, and answers after it.
TEST_F(LateAnswers, ChooseAnotherRowThanTheOneThatWasJustClicked)
{
    mRun.Controller().GetConnection().GetRules().mPhase = SendPhase::Held;
    Click(1, 2);
    Arrive({Update(kForm).Set(kList, sample::Table::Selected({0}))});
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{2});
    mRun.Controller().GetConnection().GetRules().mPhase = SendPhase::Free;
    Screen().Wait(1000);
    int32_t row = -1;
    for (S_Event event; (event = mServer.NextEvent(200)).code != -1;)
        if (event.IsSelectionOf(kList))
            row = event.GetRow();
    EXPECT_EQ(row, 2);
}

TEST_F(LateAnswers, AddARowToASortedTableInWhichOneIsPressed)
{
    Arrive({Update(kForm)
                .Set(kArticle, sample::TextColumn::Cells({"Coffee", "Tea", "Coffee"}))
                .Set(kPieces, sample::NumberColumn::Cells({5, 5, 5}))
                .Set(kNote, sample::EditColumn::Cells({"", "", ""}))
                .Set(kList, sample::Table::Sorted(0, 1))});
    Screen().Move(OnScreen(List().m_hWnd, List().GetCellRect(1, 1).CenterPoint())).Press();
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(4))
                .Set(kArticle, sample::TextColumn::Cells({"Coffee", "Tea", "Coffee", "Water"}))});
    Screen().Release();
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{1});
}

TEST_F(LateAnswers, RemoveTheSortedColumn)
{
    static_cast<C_Gui_Table&>(List()).OnHeaderClick(1, 0, {}, 0);
    Screen().Run();
    Arrive({Update(kForm).Set(kList, sample::Table::Rows(4)), Update(kForm).Remove(kArticle)});
    EXPECT_EQ(List().GetColumnCount(), 3);
}

TEST_F(LateAnswers, RemoveTheColumnWhoseBorderIsDragged)
{
    const CRect cell = List().GetCellRect(3, 0);
    const POINT border = OnScreen(List().m_hWnd, {cell.right, cell.top - 5});
    Screen().Move(border).Press();
    Arrive({Update(kForm).Remove(kNote)});
    Screen().Move(POINT{border.x - 20, border.y}).Release();
    EXPECT_EQ(List().GetColumnCount(), 3);
}

TEST_F(LateAnswers, HideTheRowInWhichTheUserSearches)
{
    Click(1, 1);
    List().GetRow(1)->SetExcluded(true);
    Screen().Type(u"x");
    EXPECT_EQ(List().GetSelection().GetCurrent()->GetRow(), 1);
}

TEST_F(LateAnswers, KeepEnteredValues)
{
    Click(3, 1);
    Screen().Type(u"by hand").Key(VK_RETURN);
    Arrive({Update(kForm).Set(kList, sample::Table::CellTips(kArticle, {"From Assam"}))});
    EXPECT_EQ(List().GetCellText(3, 1), u"by hand");
}

// The child rows of a node arrive while the user types into a row further down.
TEST(LateRows, KeepTheTextBeingTypedInItsRow)
{
    using Rows = std::vector<sample::S_LevelRow>;
    const TestStage stage;
    Server server(Commands().Show(
        Form(kForm, "Towns")
            .Size(400, 300)
            .Add(sample::TableTree(kList, 3).At(0, 0, 400, 300))
            .Add(sample::LevelColumn(
                     kArticle, "Name", 200,
                     Rows{{.level = 1, .text = "Germany", .asksServer = true}, {1, "Monaco"}, {1, "Italy"}})
                     .In(kList))
            .Add(sample::NumberColumn(kPieces, "People", 100, {83, 4, 59}).In(kList))));
    ClientRun run(server);
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    table.CWnd::SetFocus();
    table.GetSelection().SetCurrent(2, 2, {.byUser = true});
    Screen().Type(u"6");
    run.Take(Update(kForm)
                 .Set(kList, sample::Table::Rows(5))
                 .Set(kArticle, sample::LevelColumn::Cells(
                                    {{1, "Germany"}, {2, "Dresden"}, {2, "Ulm"}, {1, "Monaco"}, {1, "Italy"}}))
                 .Set(kPieces, sample::NumberColumn::Cells({83, 1, 0, 4, 59})));
    Screen().Type(u"0");
    ASSERT_TRUE(table.GetEdit().GetWindow());
    EXPECT_EQ(table.GetEdit().GetWindow()->GetWindowText(), u"60");
    EXPECT_EQ(table.GetCellText(2, 4), u"59");
    Screen().Key(VK_RETURN);
    EXPECT_EQ(table.GetCellText(2, 4), u"60");
    EXPECT_EQ(table.GetCellText(2, 2), u"0");
    EXPECT_EQ(table.GetSelection().GetRows(), std::vector<int32_t>{4});
}

// The client tells the server where the selected row is now. The user does not wait for that, so his input is kept.
TEST(LateRows, LetTheUserGoOn)
{
    const TestStage stage;
    ClientRun* client = nullptr;
    std::vector<bool> isAwaited;
    Server server(Commands().Show(Form(kForm, "Shop")
                                      .Size(400, 300)
                                      .Add(sample::Table(kList, 2).At(0, 0, 400, 300))
                                      .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee"}).In(kList))),
                  [&](const S_Event& event, Commands&) {
                      if (event.IsSelectionOf(kList))
                          isAwaited.push_back(client->Controller().GetRules().mbIsAwaited);
                  });
    ClientRun run(server);
    client = &run;
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    Screen().Click(OnScreen(table.m_hWnd, table.GetCellRect(1, 1).CenterPoint()));
    run.Take(Update(kForm)
                 .Set(kList, sample::Table::Rows(3))
                 .Set(kArticle, sample::TextColumn::Cells({"Juice", "Tea", "Coffee"})));
    Screen().Run();
    EXPECT_EQ(isAwaited, (std::vector{true, false}));
}

constexpr int32_t kDate = 1;

Commands ShowDays(const std::vector<C_DateTime>& days)
{
    return Commands()
        .Formats({{kDate, sample::format::kDate}})
        .Show(Form(kForm, "Orders")
                  .Size(400, 300)
                  .Add(sample::Table(kList, static_cast<int32_t>(days.size())).At(0, 0, 400, 300))
                  .Add(sample::DateColumn(kNote, "Day", 200, days, kDate).In(kList)));
}

// A row arrives above the one in which the user types a date.
TEST(LateRows, KeepTheDateBeingTypedInItsRow)
{
    const C_DateTime day(C_Date::FromYmd(2024, 3, 15)), other(C_Date::FromYmd(2020, 8, 20));
    const TestStage stage;
    Server server(ShowDays({other, day}));
    ClientRun run(server);
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    table.CWnd::SetFocus();
    table.GetSelection().SetCurrent(1, 1, {.byUser = true});
    std::vector<C_DateTime> days{other, day};
    for (const char16_t key : std::u16string_view(u"04.07.2029")) {
        Screen().Type({&key, 1});
        days.insert(days.begin(), C_DateTime(C_Date::FromYmd(2001, 1, static_cast<int32_t>(days.size()))));
        run.Take(Update(kForm)
                     .Set(kList, sample::Table::Rows(static_cast<int32_t>(days.size())))
                     .Set(kNote, sample::DateColumn::Cells(days, kDate)));
    }
    Screen().Key(VK_RETURN);
    EXPECT_EQ(table.GetCellText(1, static_cast<int32_t>(days.size()) - 1), u"04.07.2029");
}

// The cell gets another date while the user types one that does not exist.
TEST(LateRows, ReplaceTheDateBehindATextThatIsNone)
{
    const C_DateTime day(C_Date::FromYmd(2024, 3, 15)), other(C_Date::FromYmd(2020, 8, 20));
    const TestStage stage;
    Server server(ShowDays({day}));
    ClientRun run(server);
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    for (const auto& [typed, left] : std::initializer_list<std::pair<const char16_t*, const char16_t*>>{
             {u"31.02.", u"20.08.2020"}, {u"15.03.2024", u"15.03.2024"}}) {
        run.Take(Update(kForm).Set(kNote, sample::DateColumn::Cells({day}, kDate)));
        table.CWnd::SetFocus();
        table.GetSelection().SetCurrent(1, 0, {.byUser = true});
        Screen().Type(typed);
        run.Take(Update(kForm).Set(kNote, sample::DateColumn::Cells({other}, kDate)));
        Screen().Key(VK_RETURN);
        EXPECT_EQ(table.GetCellText(1, 0), left) << Utf8FromWide(typed);
    }
}

// The next row takes the place of the one that is gone, and arrows go on from there.
TEST_F(LateAnswers, RemoveTheRowFromWhichTheUserGoesOn)
{
    using Names = std::vector<std::string>;
    const auto send = [this](const Names& articles) {
        Arrive({Update(kForm)
                    .Set(kList, sample::Table::Rows(static_cast<int32_t>(articles.size())))
                    .Set(kArticle, sample::TextColumn::Cells(articles))
                    .Set(kNote, sample::EditColumn::Cells(Names(articles.size())))});
    };
    const struct
    {
        int32_t row;
        int key;
        int32_t next;
    } cases[] = {{1, VK_DOWN, 1}, {1, VK_UP, 0}, {2, VK_DOWN, 1}, {0, VK_DOWN, 0}};
    for (const auto& [row, key, next] : cases) {
        const Names all{"Tea", "Coffee", "Milk"};
        send(all);
        Click(1, row);
        Names others = all;
        others.erase(others.begin() + row);
        send(others);
        EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>());
        Screen().Key(key);
        EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{next}) << row;
    }
    send({"Tea", "Coffee", "Milk"});
    static_cast<C_Gui_Table&>(List()).OnHeaderClick(1, 0, {}, 0);
    Screen().Run();
    Click(1, 2);
    send({"Coffee", "Milk"});
    Screen().Key(VK_DOWN);
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{1}) << "a sorted table";
}

// The user types a note for "Tea". The server moves that row to where he clicks at that moment.
TEST_F(LateAnswers, MoveTheEditorOntoTheRowThatTheUserClicks)
{
    Click(3, 0);
    Screen().Type(u"hot");
    Screen().Wait(1000);
    ClickInWait(OnScreen(List().m_hWnd, List().GetCellRect(3, 2).CenterPoint()));
    Arrive({Update(kForm)
                .Set(kArticle, sample::TextColumn::Cells({"Milk", "Coffee", "Tea"}))
                .Set(kPieces, sample::NumberColumn::Cells({5, 0, 3}))
                .Set(kNote, sample::EditColumn::Cells({"c", "b", "a"}))});
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{0});
    EXPECT_EQ(List().GetCellText(3, 2), u"hot");
}

// The server leads the user back to the value that it refuses. Another row has come above meanwhile.
TEST_F(LateAnswers, MoveTheRowWhoseValueIsRefused)
{
    Click(3, 1);
    Screen().Type(u"x");
    Click(1, 2);
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(4))
                .Set(kArticle, sample::TextColumn::Cells({"Beer", "Tea", "Coffee", "Milk"}))
                .Set(kPieces, sample::NumberColumn::Cells({1, 3, 0, 5}))
                .Set(kNote, sample::EditColumn::Cells({"", "a", "x", "c"}))
                .Focus(kNote, "This is no note")});
    ASSERT_TRUE(List().GetEdit().GetCell());
    EXPECT_EQ(List().GetCellText(1, List().GetEdit().GetCell()->GetRow()), u"Coffee");
}

// The user selects rows with Shift and the arrows, and the one goes with which he began.
TEST_F(LateAnswers, RemoveTheFirstOfTheRowsThatTheUserSelects)
{
    const auto send = [this](const std::vector<std::string>& articles) {
        Arrive({Update(kForm)
                    .Set(kList, sample::Table::SeveralRows())
                    .Set(kList, sample::Table::Rows(static_cast<int32_t>(articles.size())))
                    .Set(kArticle, sample::TextColumn::Cells(articles))
                    .Set(kNote, sample::EditColumn::Cells(std::vector<std::string>(articles.size())))});
    };
    send({"Tea", "Coffee", "Milk", "Wine"});
    Click(1, 1);
    Screen().HoldKey(VK_SHIFT).Key(VK_DOWN);
    send({"Tea", "Milk", "Wine"});
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{1});
    Screen().Key(VK_DOWN).LetKeyGo(VK_SHIFT);
    EXPECT_EQ(List().GetSelection().GetRows(), (std::vector<int32_t>{1, 2}));
}

// Whoever types for a row that is gone means no other one, even if he looks up only later.
TEST_F(LateAnswers, TakeNoLettersUntilTheUserChoosesAgain)
{
    Click(3, 1);
    Screen().Type(u"by ha");
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(2))
                .Set(kList, sample::Table::Selected({0}))
                .Set(kArticle, sample::TextColumn::Cells({"Tea", "Milk"}))
                .Set(kPieces, sample::NumberColumn::Cells({3, 5}))
                .Set(kNote, sample::EditColumn::Cells({"a", "c"}))});
    Screen().Wait(5000).Type(u"nd").Key(VK_RETURN).Key(VK_DOWN, {VK_MENU});
    EXPECT_FALSE(List().GetEdit().GetWindow());
    EXPECT_EQ(List().GetCellText(3, 0), u"a");
    Screen().Wait(1000).Key(VK_DOWN).Type(u"x").Key(VK_RETURN);
    EXPECT_EQ(List().GetCellText(3, 1), u"x");
}

// So many rows are compared only if the user has chosen one.
TEST(LateRows, KeepWhatBelongsToTheUserInAVeryLongTable)
{
    constexpr int32_t kRows = 60000;
    std::vector<std::string> articles(kRows), notes(kRows);
    std::ranges::generate(articles, [number = 0]() mutable { return "Article " + std::to_string(number++); });
    const TestStage stage;
    Server server(Commands().Show(Form(kForm, "Shop")
                                      .Size(400, 300)
                                      .Add(sample::Table(kList, kRows).At(0, 0, 400, 300))
                                      .Add(sample::TextColumn(kArticle, "Article", 120, articles).In(kList))
                                      .Add(sample::EditColumn(kNote, "Note", 120, notes).In(kList))));
    ClientRun run(server);
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    const auto insertAbove = [&] {
        articles.insert(articles.begin(), "New");
        notes.emplace_back();
        run.Take(Update(kForm)
                     .Set(kList, sample::Table::Rows(static_cast<int32_t>(articles.size())))
                     .Set(kArticle, sample::TextColumn::Cells(articles))
                     .Set(kNote, sample::EditColumn::Cells(notes)));
        Screen().Run();
    };
    Screen().Click(OnScreen(table.m_hWnd, table.GetCellRect(1, 3).CenterPoint()));
    insertAbove();
    EXPECT_EQ(table.GetSelection().GetRows(), std::vector<int32_t>{4});
    Screen().Wait(1000).Click(OnScreen(table.m_hWnd, table.GetCellRect(2, 4).CenterPoint())).Type(u"by ha");
    insertAbove();
    Screen().Type(u"nd").Key(VK_RETURN);
    EXPECT_EQ(table.GetCellText(1, 5), u"Article 3");
    EXPECT_EQ(table.GetCellText(2, 5), u"by hand");
}

// A tree with sorted names; the user is in the cell of "March".
class LateNodes : public testing::Test
{
protected:
    using Nodes = std::vector<sample::S_Node>;

    LateNodes()
    {
        Arrive(Update(kForm).Set(kList, {0x200000, [](C_Buffer& buffer) {
                                             sample::WriteInt32s(buffer, {1, C_Gui_Table::kAscending, -1, 0});
                                         }}));
        Tree().CWnd::SetFocus();
        Tree().GetSelection().SetCurrent(1, 2, {});
    }
    C_Feme_TreeTree& Tree() { return mRun.Find<C_Feme_TreeTree>(kList); }
    void Arrive(const Update& update)
    {
        mRun.Take(update);
        Screen().Run();
    }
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
    ClientRun mRun{mServer};
};

// An update that names no nodes changes none.
TEST_F(LateNodes, StayAsTheUserHasOpenedOrClosedThem)
{
    const sample::S_Change nothing{0, [](C_Buffer& buffer) { sample::WriteInt32s(buffer, {0, 0, 0, 0}); }};
    for (const bool isOpen : {false, true}) {
        Tree().GetTreeStamp()->SetExpanded(0, isOpen, false);
        Arrive(Update(kForm).Set(kArticle, nothing));
        EXPECT_EQ(Tree().GetTreeStamp()->GetNode(0)->isExpanded, isOpen);
    }
}

TEST_F(LateNodes, AreSortedAtOnce)
{
    ASSERT_EQ(CurrentText(), u"March");
    const std::pair<Nodes, const char*> cases[] = {
        {{{1, "Letters", {{2, "March"}, {3, "April"}, {4, "May"}, {5, "June"}}}}, "April June March May"},
        {{{1, "Letters", {{5, "June"}, {2, "March"}}}}, "June March"},
    };
    for (const auto& [nodes, order] : cases) {
        Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes(nodes)));
        std::string shown;
        for (int32_t row = 1; row < Tree().GetRowCount(); ++row)
            shown += (row > 1 ? " " : "") + Utf8FromWide(Tree().GetCellText(1, row).GetText());
        EXPECT_EQ(shown, order);
        EXPECT_EQ(CurrentText(), u"March");
    }
}

// The server inserts nodes above a node that the user has selected and renames.
TEST_F(LateNodes, StaySelectedWhenOthersAreInserted)
{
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
    Arrive(nodes({{2, "March"}, {3, "April"}, {4, "May"}}));
    EXPECT_EQ(CurrentText(), u"Notes");
    EXPECT_EQ(Tree().GetSelection().GetRows(), std::vector<int32_t>{4});
    Screen().Type(u"w").Key(VK_RETURN);
    EXPECT_EQ(CurrentText(), u"Now");
    std::vector<int64_t> told;
    for (sample::S_Event event; (event = mServer.NextEvent(500)).code != -1;)
        if (event.code == COM_TAB_SelectionChanged)
            told = event.GetSelected().empty() ? std::vector<int64_t>() : std::vector<int64_t>{event.GetSelected()[0]};
    EXPECT_EQ(told, std::vector<int64_t>{4});

    Screen().Type(u"La");
    ASSERT_TRUE(Tree().GetEdit().GetWindow()) << "letters rename a node that can be";
    Screen().Key(VK_ESCAPE).Key(VK_HOME).Type(u"ma");
    EXPECT_EQ(CurrentText(), u"March") << "others are looked for";
    EXPECT_FALSE(Tree().GetEdit().GetWindow());

    Screen().Key(VK_END).Type(u"La");
    ASSERT_TRUE(Tree().GetEdit().GetWindow());
    Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes({{1, "Letters", {{2, "March"}}}})));
    EXPECT_FALSE(Tree().GetEdit().GetWindow()) << "the node has gone";
}

TEST_F(LateNodes, LeaveTheUserBelowAClosedOne)
{
    const auto send = [this](Nodes nodes) { Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes(nodes))); };
    const sample::S_Node letters{1, "Letters", {{2, "March"}}, false};
    send({letters, {3, "Notes"}});
    Screen().Key(VK_HOME).Key(VK_DOWN);
    ASSERT_EQ(CurrentText(), u"Notes");
    send({letters});
    EXPECT_EQ(CurrentText(), u"");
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
        Screen().Click(OnScreen(field.m_hWnd, {50, 10})).Type(u"Hel");
        run.Take(each.change);
        Screen().Run().Type(u"lo");
        EXPECT_EQ(field.GetWindowText(), u"Hello");
    }
}

TEST_F(LateNodes, MoveTheNodeThatTheUserClicks)
{
    Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes({{1, "Cards"}, {2, "Notes"}, {3, "Plans"}})));
    const CRect notes = Tree().GetCellRect(1, 1);
    const POINT point = OnScreen(Tree().m_hWnd, {notes.left + 60, notes.CenterPoint().y});
    Screen().Wait(60000);
    ClickInWait(point);
    Arrive(Update(kForm).Set(kArticle,
                             sample::NodeColumn::Nodes({{4, "Bills"}, {1, "Cards"}, {2, "Notes"}, {3, "Plans"}})));
    EXPECT_EQ(CurrentText(), u"Notes");
    EXPECT_EQ(Tree().GetSelection().GetRows(), std::vector<int32_t>{2});
    Screen().Wait(60000);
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
    Screen().Type(u"marc");
    EXPECT_EQ(CurrentText(), u"March");
    EXPECT_FALSE(Tree().GetEdit().GetWindow());
}

// The rest of the name is not for the node that takes the place.
TEST_F(LateNodes, LoseTheNameOfANodeThatIsGone)
{
    const Nodes all = {{.key = 1, .text = "Cards", .canBeRenamed = true},
                       {.key = 2, .text = "Notes", .canBeRenamed = true},
                       {.key = 3, .text = "Plans", .canBeRenamed = true}};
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
                          const auto moved = std::ranges::find(nodes, event.GetNodes().at(0), &sample::S_Node::key);
                          const sample::S_Node node = *moved;
                          nodes.erase(moved);
                          nodes.insert(std::ranges::find(nodes, event.GetRow(), &sample::S_Node::key) + 1, node);
                          commands.Change(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes(nodes)));
                      });
        ClientRun run(server);
        auto& tree = run.Find<C_Feme_TreeTree>(kList);
        tree.EnsureCellVisible(1, kNodes - 1);
        if (first < kNodes)
            tree.GetScroll().SetTopRow(first, true, 0);
        Screen().Run();
        const int32_t top = tree.GetScroll().GetTopRow();
        const auto at = [&](int32_t row, int32_t down) {
            const CRect cell = tree.GetCellRect(1, row);
            return OnScreen(tree.m_hWnd, {cell.left + 60, cell.top + down});
        };
        Screen().Drag(at(top, 5), at(top + 4, 18)).Run();
        EXPECT_EQ(Utf8FromWide(tree.GetCellText(1, top + 4).GetView()), "Node " + std::to_string(top + 1));
        EXPECT_EQ(Utf8FromWide(tree.GetCellText(1, tree.GetScroll().GetTopRow()).GetView()),
                  "Node " + std::to_string(top + 2));
        Screen().Wait(1000).Move(at(top, 5)).Press().Move(at(top + 4, 18));
        EXPECT_EQ(GetCursor(), LoadCursor(0, IDC_SIZEALL));
        Screen().HoldKey(VK_SHIFT).Move(at(top + 3, 18)).Release().LetKeyGo(VK_SHIFT).Run();
        EXPECT_EQ(Utf8FromWide(tree.GetCellText(1, top + 3).GetView()), "Node " + std::to_string(top + 2));
    }
}

TEST_F(LateNodes, KeepANameThatTheUserEntered)
{
    auto& column = mRun.Find<C_Feme_TreeColumn>(kArticle);
    mRun.Controller().GetRules().mPhase = SendPhase::Held;
    column.GetGridColumn()->GetField(2)->SetText(u"Spring");
    column.SendCellValue(2);
    Arrive(Update(kForm).Set(kArticle, sample::NodeColumn::Nodes({{1, "Letters", {{5, "June"}, {2, "March"}}}})));
    EXPECT_EQ(CurrentText(), u"Spring");
    mRun.Controller().GetRules().mPhase = SendPhase::Free;
    mRun.Controller().SendComBuffer();
    std::map<int64_t, std::string> names; // by the numbers that the nodes have now
    for (sample::S_Event event; (event = mServer.NextEvent(500)).code != -1;)
        if (event.code == COM_TAB_ContentChanged)
            names[event.GetNumber()] = event.GetText();
    EXPECT_EQ(names, (std::map<int64_t, std::string>{{1, "June"}, {2, "Spring"}}));
}

} // namespace late_answers_test
