// Changes of the server arrive while the user is choosing rows, moving columns or scrolling in a table.

#include "tests/table_elements/late_answers.h"

#include "platform/display/display.h"
#include "platform/system/code_pages.h"

#include <array>

namespace late_answers_test {

// A click on the header sorts by article, and show() returns the names in the order on the screen.
// With an unchanged number of rows, new values do not move a row: "Juice" turns into "Wine" and
// stays on top. Only the answer with a fourth row puts the table in order again, from "Beer" to
// "Wine".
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
    // The point is kept because the row will be gone at the release. After the answer, "Milk" lies
    // at this place, and the release must not choose it.
    const CPoint coffee = OnScreen(list.m_hWnd, list.GetCellRect(2, 1).CenterPoint());
    platform::DisplayInput().OnMouseButton(MouseButton::Left, true, coffee);
    Screen().Run();
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(2))
                .Set(kList, sample::Table::Selected({0}))
                .Set(kArticle, sample::TextColumn::Cells({"Tea", "Milk"}))
                .Set(kPieces, sample::NumberColumn::Cells({3, 5}))
                .Set(kNote, sample::EditColumn::Cells({"a", "c"}))});
    EXPECT_FALSE(list.GetDragPart()->IsDragPrepared()) << "the user has pressed no other row";
    platform::DisplayInput().OnMouseButton(MouseButton::Left, false, coffee);
    Screen().Run();
    // The server made this choice itself, so it must not be told of it. A selection event here
    // would mean that the release had chosen the row now under the mouse.
    for (S_Event event; (event = mServer.NextEvent(200)).code != -1;)
        EXPECT_FALSE(event.IsSelectionOf(kList)) << testing::PrintToString(event);
    // The column is still the one that the user pressed, 2, while the row is the server's, 0.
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
    // Several selection events may come, and only the last one tells what the server believes in
    // the end. If none comes, last stays as it was constructed and the check below fails.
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
        // The clock moves on before the answer arrives, so that the user's input is older than the
        // new rows. This is what lets the table relate a waiting click to the rows that he saw.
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
    // This only puts the button event into the input. Until Screen().Run() or an answer lets the
    // client work, the click waits.
    const auto press = [&](int32_t row, bool isDown) {
        platform::DisplayInput().OnMouseButton(MouseButton::Left, isDown,
                                               OnScreen(list.m_hWnd, list.GetCellRect(1, row).CenterPoint()));
    };
    // Articles are compared instead of row numbers, as the numbers change with each answer while
    // the chosen articles should not.
    const auto selected = [&] {
        std::vector<std::string> articles;
        for (const int32_t row : list.GetSelection().GetRows())
            articles.push_back(Utf8FromWide(list.GetCellText(1, row).GetView()));
        return articles;
    };
    // Selection events and changed contents give their row in different ways, through GetRow() and
    // GetNumber(). Both are gathered in one list, whose last entry is the row that the server
    // heard of last.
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
    // The user sees "Milk" in row 2 and adds it to "Coffee" with Ctrl. The answer puts "Juice" on
    // top before the click is handled, so row 2 is then "Coffee" and "Milk" is row 3, the row that
    // the server must hear.
    press(2, true);
    press(2, false);
    platform::DisplayInput().OnMouseMove({600, 400}); // he goes on to a button
    answer({"Juice", "Tea", "Coffee", "Milk"}, {"", "a", "b", "c"});
    EXPECT_EQ(selected(), (Names{"Coffee", "Milk"})) << "a click that waits";
    EXPECT_EQ(heard().back(), 3);
    // Now the press on "Milk" in row 3 is handled before the answer. "Beer" moves "Milk" to row 4
    // and "Coffee" to row 3, under the mouse. The release with Ctrl must still take "Milk" out of
    // the selection and leave "Coffee" in it.
    press(3, true);
    Screen().Run();
    answer({"Beer", "Juice", "Tea", "Coffee", "Milk"}, {"", "", "a", "b", "c"});
    press(3, false);
    Screen().LetKeyGo(VK_CONTROL);
    EXPECT_EQ(selected(), Names{"Coffee"}) << "a row that is pressed";
    heard();

    // A key is waiting this time, not a click. The two upper rows go, and "Coffee" moves from row
    // 3 back to row 1. The selection has to follow the article and not keep the number.
    platform::DisplayInput().OnKey(VK_F1, true, u"", false);
    platform::DisplayInput().OnKey(VK_F1, false, u"", false);
    answer({"Tea", "Coffee", "Milk"}, {"a", "b", "c"});
    EXPECT_EQ(selected(), Names{"Coffee"}) << "the server deletes it if the user presses \"Delete\" now";

    // The answer comes in the middle of typing and moves "Coffee" from row 1 to row 0. The editing
    // must go on in the moved row with the letters typed so far, and the change must be reported
    // for row 0.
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
    // The point is taken once, while "Coffee" is in row 1. The clicks go to this place in each
    // case, whatever row the answer has put there.
    const CPoint coffee = OnScreen(List().m_hWnd, List().GetCellRect(1, 1).CenterPoint());
    const auto answer = [this](const std::vector<std::string>& articles) {
        mStage.Clock().Advance(100);
        Arrive({Update(kForm)
                    .Set(kList, sample::Table::Rows(static_cast<int32_t>(articles.size())))
                    .Set(kArticle, sample::TextColumn::Cells(articles))
                    .Set(kPieces, sample::NumberColumn::Cells(std::vector<double>(articles.size())))
                    .Set(kNote, sample::EditColumn::Cells(std::vector<std::string>(articles.size())))});
    };
    // isFirstHandled lets the client handle the first click before the answer, and isSecondLate
    // sends the second click after it. A row of -1 means that no double click may be reported.
    // With "Juice" on top, "Coffee" is in row 2. A late second click hits "Tea" in row 1, which is
    // not the row of the first click.
    const struct
    {
        const char* change;
        bool isFirstHandled, isSecondLate;
        std::vector<std::string> articles;
        int32_t row;
    } cases[] = {
        {"nothing moves", true, false, {"Tea", "Coffee", "Milk"}, 1},
        {"both clicks wait", false, false, {"Juice", "Tea", "Coffee", "Milk"}, 2},
        {"one waits", true, false, {"Juice", "Tea", "Coffee", "Milk"}, 2},
        {"one comes later, on another row", true, true, {"Juice", "Tea", "Coffee", "Milk"}, -1},
        {"it goes", true, false, {"Tea", "Milk"}, -1},
    };
    for (const auto& [change, isFirstHandled, isSecondLate, articles, row] : cases) {
        answer({"Tea", "Coffee", "Milk"});
        // Without this pause, the first click of a case could count as the second one of the case
        // before.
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
        // The search ends at a double click or at the end of the queue. In the second case the
        // event has the code -1, and its row is expected to be -1 too.
        do
            event = mServer.NextEvent(200);
        while (event.code != -1 && !event.IsDoubleClick(kList));
        EXPECT_EQ(event.GetRow(), row) << change;
    }
}

// The user sorts, and clicks "Coffee" before he sees that it has moved.
TEST_F(LateAnswers, LeaveTimeToSortAndClick)
{
    const CPoint coffee = OnScreen(List().m_hWnd, List().GetCellRect(1, 1).CenterPoint());
    Screen().Wait(1000);
    // Both clicks are in the input before the client handles either. The first, on the header,
    // sorts and moves "Coffee" from row 1 to row 0. The second must count for the row that the
    // user saw at that point and not for the one that has come there.
    for (const POINT point : {OnScreen(List().m_hWnd, {30, 10}), POINT(coffee)}) {
        platform::DisplayInput().OnMouseMove(point);
        ClickInWait(point);
    }
    Screen().Run();
    EXPECT_EQ(List().GetCellText(1, 0), u"Coffee");
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{0});

    // In an edited cell, the arrow key leads to the next row, which scrolls the table.
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(40))
                .Set(kNote, sample::EditColumn::Cells(std::vector<std::string>(40)))});
    // The loop finds the last row that is completely visible. Only from there does the arrow key
    // leave the visible part and make the table scroll.
    int32_t last = 0;
    while (List().GetCellRect(1, last + 1).bottom <= List().GetDataRect().bottom)
        ++last;
    Click(3, last);
    Screen().Wait(1000);
    const POINT third = OnScreen(List().m_hWnd, List().GetCellRect(1, 2).CenterPoint());
    for (const bool isDown : {true, false})
        platform::DisplayInput().OnKey(VK_DOWN, isDown, u"", false);
    // The click follows the arrow key at once, so the user still aims at row 2 as it was before
    // the scrolling. The top row must have changed, and yet row 2 is to be selected and not the
    // row that is now at this place.
    ClickInWait(third);
    Screen().Run();
    EXPECT_GT(List().GetScroll().GetTopRow(), 0);
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{2});
}

// They bring no new values.
TEST_F(LateAnswers, HideOrSortTheRowsThatTheUserClicks)
{
    // One change hides the first row and the other sorts, and neither sends cells. The table thus
    // cannot find the clicked row by comparing old and new values.
    for (const auto& change : {sample::Table::Hidden({true}), sample::Table::Sorted(0, 2)}) {
        Click(1, 2);
        Screen().Wait(1000);
        ClickInWait(OnScreen(List().m_hWnd, List().GetCellRect(1, 1).CenterPoint()));
        Arrive({Update(kForm).Set(kList, change)});
        const std::vector<int32_t> rows = List().GetSelection().GetRows();
        // The check stops the test before rows[0] is read from an empty list. The text is compared
        // afterwards, because sorting may give "Coffee" another number.
        ASSERT_EQ(rows.size(), 1u);
        EXPECT_EQ(List().GetCellText(1, rows[0]), u"Coffee");
    }
}

// The answer comes before the user lets the button go.
TEST_F(LateAnswers, MoveTheRowOnWhichTheButtonIsDown)
{
    const std::vector<std::string> all{"Tea", "Coffee", "Milk"};
    // With "Juice" on top, the pressed "Coffee" moves to row 2 and is selected there. If "Coffee"
    // goes, the earlier choice stays, which is "Tea" in row 0, and the release does not choose
    // "Milk" in its place.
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
        // The press is handled here, before the rows change. The release comes at the old point,
        // where another article lies by then.
        Screen().Run();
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
    // The user leaves the cell with "x" for the note of "Milk", and the answer removes that row
    // before the click is handled.
    ClickInWait(OnScreen(List().m_hWnd, List().GetCellRect(3, 2).CenterPoint()));
    mStage.Clock().Advance(100);
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(2))
                .Set(kArticle, sample::TextColumn::Cells({"Tea", "Coffee"}))
                .Set(kNote, sample::EditColumn::Cells({"a", "b"}))});
    // The letter comes 700 after the answer, but is still meant for the cell that has gone. If it
    // went to the cell edited before, its text would be "xs". That "x" stays also shows that the
    // server's "a" does not overwrite what the user has entered.
    mStage.Clock().Advance(700);
    for (const bool isDown : {true, false})
        platform::DisplayInput().OnKey('S', isDown, isDown ? u"s" : u"", false); // "sour"
    Click(3, 1);
    Screen().Type(u"sweet").Key(VK_RETURN);
    EXPECT_EQ(Utf8FromWide(List().GetCellText(3, 0).GetView()), "x");
    EXPECT_EQ(List().GetCellText(3, 1), u"sweet");

    Click(3, 0);
    Screen().Wait(1000);
    ClickInWait(OnScreen(List().m_hWnd, List().GetCellRect(1, 1).CenterPoint()));
    // None of the new articles was there before, so neither the edited row nor the clicked one can
    // be found again. The selection has to be empty instead of keeping a row number that now means
    // "Wine" or "Beer".
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(2))
                .Set(kArticle, sample::TextColumn::Cells({"Wine", "Beer"}))
                .Set(kNote, sample::EditColumn::Cells({"red", "cold"}))});
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>()) << "the cell that he edits is gone, too";
}

TEST_F(LateAnswers, ChooseAnotherRowThanTheOneThatIsPressed)
{
    // Pieces and notes are made equal in the three rows, so that only the article can tell one row
    // from another.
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
        {{"Tea", "Milk", "Coffee"}, 1},  // the same article, at its new place
        {{"Tea", "Coffee", "Cream"}, 2}, // the same row, with another name
    };
    for (const auto& [articles, selected] : cases) {
        Arrive({Update(kForm).Set(kArticle, sample::TextColumn::Cells({"Tea", "Coffee", "Milk"}))});
        Screen().Move(OnScreen(List().m_hWnd, List().GetCellRect(1, 2).CenterPoint())).Press();
        // The server chooses row 0 while the button is down on "Milk". The release comes later and
        // wins. "Milk" is followed to row 1 in the second case. In the third no row has this name
        // any more, and the pressed row 2 keeps its place.
        Arrive({Update(kForm)
                    .Set(kArticle, sample::TextColumn::Cells(articles))
                    .Set(kList, sample::Table::Selected({0}))});
        Screen().Release();
        EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{selected});
        // The selection goes back to row 0, so that the next case has to change it again.
        Arrive({Update(kForm).Set(kList, sample::Table::Selected({0}))});
        Screen().Wait(1000); // so that the next click is no double click
    }

    // The answer changes the chosen row, in which the user has pressed another cell.
    Click(1, 2);
    // The loop does not stop at the first match but empties the queue. The second call can
    // therefore not be satisfied by an event of the first click.
    const auto hearsChoice = [this] {
        bool hears = false;
        for (S_Event event = mServer.NextEvent(300); event.code != -1; event = mServer.NextEvent(300))
            hears |= event.code == COM_TAB_SelectionChanged;
        return hears;
    };
    EXPECT_TRUE(hearsChoice());
    // Row 2 is chosen already, and the user presses another cell of it. The answer renames the
    // article and chooses the same row. The selected row is the same before and after, but the
    // release must still be reported to the server.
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
    // The update is read by hand, as the test needs the moment between the new rows and the end of
    // the wait. The user clicks in that moment, where he still sees "Milk" in row 2. It counts for
    // "Milk", which is row 0 by now.
    C_Buffer reader = record;
    UpdateDialog(mRun.Controller(), reader);
    ClickInWait(milk);
    mRun.Controller().WaitWithMessagePump(true, false);
    Screen().Run();
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{0});
}

TEST_F(LateAnswers, LeaveTheViewWhereItIs)
{
    const auto show = [this](int32_t count) {
        Arrive({Update(kForm)
                    .Set(kList, sample::Table::Rows(count))
                    .Set(kArticle, sample::TextColumn::Cells(std::vector<std::string>(static_cast<size_t>(count))))});
    };
    show(40);
    // The view is moved away from the top, since an answer that wrongly reset it to row 0 would
    // not be noticed otherwise.
    List().GetScroll().SetTopRow(10, true, 0);
    show(41);
    EXPECT_EQ(List().GetScroll().GetTopRow(), 10);
}

TEST_F(LateAnswers, BringTheRowThatTheyChooseIntoView)
{
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(40))
                .Set(kArticle, sample::TextColumn::Cells(std::vector<std::string>(40, "Tea")))});
    // The second pass sends the same choice again. The selection does not change by it, but the
    // row has to come into view all the same after the view was moved to row 20.
    for (int time = 0; time < 2; ++time) {
        List().GetScroll().SetTopRow(20, true, 0);
        Arrive({Update(kForm).Set(kList, sample::Table::Selected({2}))});
        EXPECT_GE(List().GetRowScreenPosition(2), 0) << time;
    }
}

TEST_F(LateAnswers, ShowARowWithItsNeighbours)
{
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(40))
                .Set(kArticle, sample::TextColumn::Cells(std::vector<std::string>(40, "Tea")))});
    // Showing row 25 also brings its neighbour, row 26, into view. An answer with the same number
    // of rows must not push the neighbour out again.
    List().ShowCell(1, 25);
    Arrive({Update(kForm).Set(kList, sample::Table::Rows(40))});
    EXPECT_LE(List().GetCellRect(1, 26).bottom, List().GetDataRect().bottom);
    // An empty rectangle could pass the comparison above although the row is not visible, so this
    // is checked as well.
    EXPECT_FALSE(List().GetCellRect(1, 26).IsRectEmpty());
}

// The oldest rows of a log go when new ones come.
TEST_F(LateAnswers, ShowTheNewestRowToWhoeverLooksAtTheEnd)
{
    std::vector<std::string> articles;
    // Each call sends 40 rows with consecutive numbers. After go(100) the last row is "Article
    // 139", and after go(105) it is "Article 144", while "Article 139" has moved up to row 34. The
    // number of rows stays 40, so the table cannot tell from it that something new has come.
    const auto go = [&](int from) {
        articles.clear();
        for (int number = from; number < from + 40; ++number)
            articles.push_back("Article " + std::to_string(number));
        Arrive({Update(kForm).Set(kList, sample::Table::Rows(40)).Set(kArticle, sample::TextColumn::Cells(articles))});
    };
    go(100);
    Screen().Move(OnScreen(List().m_hWnd, List().GetCellRect(1, 1).CenterPoint())).Wheel(-20);
    // The test makes sense only if the wheel has really reached the last row, so it stops here
    // otherwise.
    ASSERT_GE(List().GetRowScreenPosition(39), 0);
    go(105);
    EXPECT_GE(List().GetRowScreenPosition(39), 0);
}

// Nobody has chosen a row of the new table, which the server must know.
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
    // No article or note is the same as before, so "Coffee" in row 1 has no successor. "Beer" must
    // not inherit its selection.
    show({"Wine", "Beer"}, {"red", "cold"});
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>());

    // While sending is held, the click on row 0 stays in the client and the table is replaced
    // under it. What is sent in the end has to finish with an empty selection, or the server would
    // take the old click for a choice of "Cake".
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
    // The button goes down on row 2, and the answer then removes each row of the table. The
    // release finds no row, but has to give the mouse back nevertheless.
    Screen().Move(OnScreen(List().m_hWnd, List().GetCellRect(1, 2).CenterPoint())).Press();
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(0))
                .Set(kArticle, sample::TextColumn::Cells({}))
                .Set(kNote, sample::EditColumn::Cells({}))});
    Screen().Release();
    EXPECT_FALSE(platform::GetCapture()) << "the next click may be for another element";
}

// The server was asked before the click, and answers after it.
TEST_F(LateAnswers, ChooseAnotherRowThanTheOneThatWasJustClicked)
{
    // Holding the connection keeps the click from reaching the server, so the update that chooses
    // row 0 is an answer from before it. The user's row 2 must stay on the screen, and must also
    // be what is sent once the phase is free.
    mRun.Controller().GetConnection().GetRules().mPhase = SendPhase::Held;
    Click(1, 2);
    Arrive({Update(kForm).Set(kList, sample::Table::Selected({0}))});
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{2});
    mRun.Controller().GetConnection().GetRules().mPhase = SendPhase::Free;
    Screen().Wait(1000);
    // The start value -1 makes the test fail if no selection is reported. Later events overwrite
    // earlier ones, so the last choice counts.
    int32_t row = -1;
    for (S_Event event; (event = mServer.NextEvent(200)).code != -1;)
        if (event.IsSelectionOf(kList))
            row = event.GetRow();
    EXPECT_EQ(row, 2);
}

TEST_F(LateAnswers, AddARowToASortedTableInWhichOneIsPressed)
{
    // Two rows are equal in article, pieces and note, so their values cannot tell the pressed one
    // from its twin. When "Water" is added, the selection must stay on row 1 and not jump to the
    // other "Coffee".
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

TEST_F(LateAnswers, BringAnotherColumn)
{
    Click(1, 1);
    // One update renames the article of the chosen row to "Cocoa" and also adds a column. The row
    // must be recognised by its place, as the number of rows has not changed.
    Arrive({Update(kForm)
                .Set(kArticle, sample::TextColumn::Cells({"Tea", "Cocoa", "Milk"}))
                .Add(sample::TextColumn(300, "Place", 60, {"Ulm", "Bonn", "Kiel"}).In(kList))});
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{1});
}

TEST_F(LateAnswers, RemoveTheSortedColumn)
{
    static_cast<C_Gui_Table&>(List()).OnHeaderClick(1, 0, {}, 0);
    Screen().Run();
    // The rows change in the first update, and the second removes the column by which the table is
    // sorted. The table must not use the removed column any more when it puts the new rows in
    // order.
    Arrive({Update(kForm).Set(kList, sample::Table::Rows(4)), Update(kForm).Remove(kArticle)});
    EXPECT_EQ(List().GetColumnCount(), 3);
}

TEST_F(LateAnswers, RemoveTheColumnWhoseBorderIsDragged)
{
    const CRect cell = List().GetCellRect(3, 0);
    // The point is on the right edge of the note column and five pixels above its first cell, so
    // it lies in the header, where the width of a column is dragged.
    const POINT border = OnScreen(List().m_hWnd, {cell.right, cell.top - 5});
    Screen().Move(border).Press();
    Arrive({Update(kForm).Remove(kNote)});
    // The mouse moves on and is released after the column has gone. The drag must end without
    // touching a column that no longer exists.
    Screen().Move(POINT{border.x - 20, border.y}).Release();
    EXPECT_EQ(List().GetColumnCount(), 3);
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
    // The click starts the range at "Coffee", and Shift with the arrow extends it to "Milk", rows
    // 1 and 2. When "Coffee" goes, "Milk" moves to row 1 and alone stays selected.
    Click(1, 1);
    Screen().HoldKey(VK_SHIFT).Key(VK_DOWN);
    send({"Tea", "Milk", "Wine"});
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{1});
    // Shift has been down since before the answer. The next arrow must extend from "Milk", which
    // has become the start of the range, so that "Milk" and "Wine" are selected.
    Screen().Key(VK_DOWN).LetKeyGo(VK_SHIFT);
    EXPECT_EQ(List().GetSelection().GetRows(), (std::vector<int32_t>{1, 2}));
}

} // namespace late_answers_test
