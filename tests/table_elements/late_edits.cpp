// Changes of the server arrive while the user is typing into a table.

#include "tests/table_elements/late_answers.h"

#include "sample/elements/tree.h"
#include "sample/formats.h"

#include "platform/system/code_pages.h"

namespace late_answers_test {

TEST_F(LateAnswers, KeepTheTextBeingTyped)
{
    C_Feme_Tabelle& list = List();
    // Column 3 is kNote, and row 1 is "Coffee" with the note "b".
    Click(3, 1);
    Screen().Type(u"by ha");
    // The assertion ends the test if no editor is open, because the lines below use its window
    // without asking again.
    ASSERT_TRUE(list.GetEdit().GetWindow());
    Arrive({Update(kForm).Set(kArticle, sample::TextColumn::Cells({"Tea", "Coffee", "Cream"}))});
    EXPECT_EQ(list.GetEdit().GetWindow()->GetWindowText(), u"by ha") << "another column";
    Arrive({Update(kForm).Set(kList, sample::Table::CellTips(kArticle, {"From Assam"}))});
    EXPECT_EQ(list.GetEdit().GetWindow()->GetWindowText(), u"by ha") << "how cells look";
    // The update carries the whole column. Row 1 comes again with the "b" that it has already, and
    // the one new text is "d" in row 2.
    Arrive({Update(kForm).Set(kNote, sample::EditColumn::Cells({"a", "b", "d"}))});
    EXPECT_EQ(list.GetEdit().GetWindow()->GetWindowText(), u"by ha") << "another row";
    Arrive({Update(kForm).Set(kList, sample::Table::Rows(4))});
    ASSERT_TRUE(list.GetEdit().GetWindow());
    EXPECT_EQ(list.GetEdit().GetWindow()->GetWindowText(), u"by ha") << "more rows";
    // Now the server changes the very cell behind the editor. The typed text stays in the window,
    // and "sold out" waits in the cell below it.
    Arrive({Update(kForm).Set(kNote, sample::EditColumn::Cells({"a", "sold out", "d"}))});
    EXPECT_EQ(list.GetEdit().GetWindow()->GetWindowText(), u"by ha") << "the cell itself";
    // Escape gives up the typed text. What shows then is the last value of the server, neither "by
    // ha" nor the "b" with which the editing began.
    Screen().Key(VK_ESCAPE);
    EXPECT_EQ(list.GetCellText(3, 1), u"sold out");
}

// The row moves to where a hidden one was.
TEST_F(LateAnswers, KeepTheTextBeingTypedAboveAHiddenRow)
{
    // The flags go by row, so this hides row 2, "Milk".
    Arrive({Update(kForm).Set(kList, sample::Table::Hidden({false, false, true}))});
    Click(3, 1);
    Screen().Type(u"by ha");
    // "Beer" comes in at the top, so "Coffee" goes from row 1 to row 2, whose flag was set until
    // now, and "Milk" goes on to row 3. The row count stands first and the four flags last, so
    // that they meet a table which has four rows.
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(4))
                .Set(kArticle, sample::TextColumn::Cells({"Beer", "Tea", "Coffee", "Milk"}))
                .Set(kNote, sample::EditColumn::Cells({"", "a", "b", "c"}))
                .Set(kList, sample::Table::Hidden({false, false, false, true}))});
    // The rest of the word must reach the same editor: "by ha" and "nd" become "by hand" in row 2,
    // where "Coffee" is now.
    Screen().Type(u"nd").Key(VK_RETURN);
    EXPECT_EQ(List().GetCellText(3, 2), u"by hand");
}

// Some keys send the value while the user stays in the cell.
TEST_F(LateAnswers, CorrectAValueThatWasSentFromTheOpenEditor)
{
    Click(3, 1);
    Screen().Type(u"by ha");
    // This sends the text and leaves the editor open, as such a key does. The heartbeat and the
    // run of the screen that follow let the value go out before the answer arrives.
    static_cast<C_Client__Element&>(List()).SendChangedValue(nullptr, ValueTime::Now);
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    // Text that has not been sent yet wins over an update of its cell, as KeepTheTextBeingTyped
    // shows. Here the server has already had "by ha", so its "By hand" is an answer to it and
    // replaces the text in the open editor.
    Arrive({Update(kForm).Set(kNote, sample::EditColumn::Cells({"a", "By hand", "c"}))});
    ASSERT_TRUE(List().GetEdit().GetWindow());
    EXPECT_EQ(List().GetEdit().GetWindow()->GetWindowText(), u"By hand");
}

TEST_F(LateAnswers, KeepTheTextBeingTypedInSortedTables)
{
    C_Feme_Tabelle& list = List();
    // Sorting by the article gives "Coffee", "Milk", "Tea", so the click on row 1 below lands on
    // "Milk", which the server counts as row 2.
    static_cast<C_Gui_Table&>(list).OnHeaderClick(1, 0, {}, 0);
    Screen().Run();
    Click(3, 1);
    Screen().Type(u"by ha");
    ASSERT_TRUE(list.GetEdit().GetWindow());
    // The server appends "Beer" as its last row, but the sorted table shows it first. "Milk" moves
    // from row 1 to row 2, and the editor has to go along.
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(4))
                .Set(kArticle, sample::TextColumn::Cells({"Tea", "Coffee", "Milk", "Beer"}))});
    ASSERT_TRUE(list.GetEdit().GetWindow());
    EXPECT_EQ(list.GetEdit().GetWindow()->GetWindowText(), u"by ha");
    // The row is asked of the editor and not written as a number, since the point is that the text
    // still belongs to "Milk".
    EXPECT_EQ(list.GetCellText(1, list.GetEdit().GetCell()->GetRow()), u"Milk");

    std::vector<std::string> articles;
    // These are 40 names from "Wine 10" to "Wine 49". With two digits throughout, the order of the
    // texts is also that of the numbers.
    for (int number = 10; number < 50; ++number)
        articles.push_back("Wine " + std::to_string(number));
    Arrive({Update(kForm).Set(kList, sample::Table::Rows(40)).Set(kArticle, sample::TextColumn::Cells(articles))});
    Click(3, 1);
    Screen().Type(u"by ha");
    ASSERT_TRUE(list.GetEdit().GetCell());
    // Another sorting can carry the edited row far away from where it was clicked. The editor must
    // stay open, and its row must still have a place on the screen.
    Arrive({Update(kForm).Set(kList, sample::Table::Sorted(0, 2))});
    ASSERT_TRUE(list.GetEdit().GetCell());
    EXPECT_GE(list.GetRowScreenPosition(list.GetEdit().GetCell()->GetRow()), 0) << "he sees where he types";
}

TEST_F(LateAnswers, RemoveTheColumnInWhichTheUserTypes)
{
    Click(3, 1);
    Screen().Type(u"by ha");
    // The editor goes with its column. The focus must return to the table itself, or the next keys
    // would have no window to go to.
    Arrive({Update(kForm).Remove(kNote)});
    EXPECT_FALSE(List().GetEdit().GetWindow());
    EXPECT_EQ(platform::GetFocus(), List().m_hWnd);
    // A digit is typed because the column kPieces, which is still there, holds numbers. It could
    // take the 7 for its own cell.
    Screen().Type(u"7");
    EXPECT_FALSE(List().GetEdit().GetWindow()) << "the number is for no other column";
}

TEST_F(LateAnswers, HideOrLockTheColumnInWhichTheUserTypes)
{
    // The look names what is left to the column: with kEnabled alone it is hidden, with kVisible
    // alone it is locked.
    for (const sample::Look<> look : {sample::Element::kEnabled, sample::Element::kVisible}) {
        Click(3, 1);
        Screen().Type(u"by ha");
        Arrive({Update(kForm).Attributes(kNote, look)});
        Screen().Type(u"7");
        EXPECT_FALSE(List().GetEdit().GetWindow()) << "the number is for no other column";
        // The unfinished text is dropped and not stored, so the cell still has the "b" of the
        // server.
        EXPECT_EQ(List().GetCellText(3, 1), u"b");
        // Both attributes together bring the column back, so that the second round starts like the
        // first.
        Arrive({Update(kForm).Attributes(kNote, sample::Element::kEnabled | sample::Element::kVisible)});
        Screen().Wait(1000);
    }
    // The code -1 means that no further event came in time. Of those that did come, none may
    // report new content: "by ha" was given up, and the 7 was for no cell.
    for (S_Event event; (event = mServer.NextEvent(200)).code != -1;)
        EXPECT_NE(event.code, COM_TAB_ContentChanged);
}

TEST_F(LateAnswers, ChooseAnotherRowThanTheOneInWhichTheUserTypes)
{
    Click(3, 1);
    Screen().Type(u"by ha");
    // The server selects row 2 while the editor is open in row 1. The choice must neither close
    // the editor nor carry it along, so "nd" still completes the text in row 1.
    Arrive({Update(kForm).Set(kList, sample::Table::Selected({2}))});
    Screen().Type(u"nd").Key(VK_RETURN);
    EXPECT_EQ(List().GetCellText(3, 1), u"by hand");
}

// After a pause, the user goes on typing without looking.
TEST_F(LateAnswers, RemoveTheRowInWhichTheUserTypes)
{
    using Texts = std::vector<std::string>;
    // In both cases "Coffee" has gone and "Milk" moves up to row 1. In the second, its note is the
    // same "b" that the removed row had, so the note column alone looks as if row 1 were
    // unchanged.
    const struct
    {
        Texts articles, notes;
        std::vector<double> pieces;
    } cases[] = {
        {{"Tea", "Milk"}, {"a", "c"}, {3, 5}},
        {{"Tea", "Milk"}, {"a", "b"}, {3, 5}}, // the row that moves up gets a new note
    };
    for (const auto& [articles, notes, pieces] : cases) {
        // Row count and columns go out as one update, so the client compares whole rows and does
        // not see new texts in old rows.
        const auto send = [this](const Texts& names, const Texts& remarks, const std::vector<double>& counts) {
            Arrive({Update(kForm)
                        .Set(kList, sample::Table::Rows(static_cast<int32_t>(names.size())))
                        .Set(kArticle, sample::TextColumn::Cells(names))
                        .Set(kPieces, sample::NumberColumn::Cells(counts))
                        .Set(kNote, sample::EditColumn::Cells(remarks))});
        };
        // The round before has left two rows and an "x" in the first note. This brings back the
        // three rows in which "Coffee" can be removed again.
        send({"Tea", "Coffee", "Milk"}, {"a", "b", "c"}, {3, 7, 5});
        Click(3, 1);
        Screen().Type(u"by ha");
        ASSERT_TRUE(List().GetEdit().GetWindow());
        send(articles, notes, pieces);
        // Neither the end of the word nor a digit after another pause may open an editor. The user
        // has not chosen a new cell, and a pause alone does not count as a choice.
        Screen().Wait(1000).Type(u"nd").Wait(1000).Type(u"7");
        EXPECT_FALSE(List().GetEdit().GetWindow());
        // The notes must be just those that the server sent, so no letter has got into the row
        // that moved up or into the one above it.
        for (int32_t row = 0; row < List().GetRowCount(); ++row)
            EXPECT_EQ(Utf8FromWide(List().GetCellText(3, row).GetView()), notes[static_cast<size_t>(row)]);
        // A click is a clear choice, and from then on keys are taken again. The "x" replaces the
        // old note and is not added to it.
        Click(3, 0);
        Screen().Type(u"x").Key(VK_RETURN);
        EXPECT_EQ(List().GetCellText(3, 0), u"x") << "another cell is chosen";
        Screen().Wait(1000);
    }
}

TEST_F(LateAnswers, HideTheRowInWhichTheUserSearches)
{
    Click(1, 1);
    // The row is hidden while it is the current one. No article begins with "x", so the search
    // finds nothing and has to leave the user where he is, although he stands on a row that is not
    // shown.
    List().GetRow(1)->SetExcluded(true);
    Screen().Type(u"x");
    EXPECT_EQ(List().GetSelection().GetCurrent()->GetRow(), 1);
}

TEST_F(LateAnswers, KeepEnteredValues)
{
    Click(3, 1);
    Screen().Type(u"by hand").Key(VK_RETURN);
    // The update brings tips for the article cells and no notes, so it has no reason to touch the
    // note that was just entered.
    Arrive({Update(kForm).Set(kList, sample::Table::CellTips(kArticle, {"From Assam"}))});
    EXPECT_EQ(List().GetCellText(3, 1), u"by hand");

    Click(3, 2);
    // While the phase is Held, the client keeps "sold out" to itself. The note "by hand" in row 1
    // was entered before that.
    mRun.Controller().GetRules().mPhase = SendPhase::Held; // the server is still busy with something else
    Screen().Type(u"sold out").Key(VK_RETURN);
    // The same update meets two kinds of entries. The server already had "by hand" when it sent
    // "b", so "b" counts. It cannot have known "sold out", so its "c" is out of date and must not
    // replace it.
    Arrive({Update(kForm).Set(kNote, sample::EditColumn::Cells({"a", "b", "c"}))});
    EXPECT_EQ(List().GetCellText(3, 1), u"b");
    EXPECT_EQ(List().GetCellText(3, 2), u"sold out") << "the server has not heard of it yet";
}

// The child rows of a node arrive while the user types into a row further down.
TEST(LateRows, KeepTheTextBeingTypedInItsRow)
{
    using Rows = std::vector<sample::S_LevelRow>;
    const TestStage stage;
    // In this form kPieces is column 2, and there is no note column. "Italy" is in row 2 with 59.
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
    // "Dresden" and "Ulm" come in below "Germany", which moves "Monaco" from row 1 to 3 and
    // "Italy" from row 2 to 4. The editor with the "6" was opened in row 2.
    run.Take(Update(kForm)
                 .Set(kList, sample::Table::Rows(5))
                 .Set(kArticle, sample::LevelColumn::Cells(
                                    {{1, "Germany"}, {2, "Dresden"}, {2, "Ulm"}, {1, "Monaco"}, {1, "Italy"}}))
                 .Set(kPieces, sample::NumberColumn::Cells({83, 1, 0, 4, 59})));
    // The 0 must follow the 6 in the same window. If the editor were opened anew, it would hold
    // "0" alone.
    Screen().Type(u"0");
    ASSERT_TRUE(table.GetEdit().GetWindow());
    EXPECT_EQ(table.GetEdit().GetWindow()->GetWindowText(), u"60");
    // The cell has its old value until Return, because the 60 is still just text in the editor.
    EXPECT_EQ(table.GetCellText(2, 4), u"59");
    Screen().Key(VK_RETURN);
    EXPECT_EQ(table.GetCellText(2, 4), u"60");
    // Row 2 is now "Ulm". An editor that had kept its row number would have written the 60 here.
    EXPECT_EQ(table.GetCellText(2, 2), u"0");
    EXPECT_EQ(table.GetSelection().GetRows(), std::vector<int32_t>{4});
}

// The client tells the server where the selected row is now. The user does not wait for that, so his input is kept.
TEST(LateRows, LetTheUserGoOn)
{
    const TestStage stage;
    // The server's handler needs the client, and the client is built from the server. So the
    // handler holds this pointer, which is set once both exist; no selection may be reported
    // before that.
    ClientRun* client = nullptr;
    std::vector<bool> isAwaited;
    Server server(Commands().Show(Form(kForm, "Shop")
                                      .Size(400, 300)
                                      .Add(sample::Table(kList, 2).At(0, 0, 400, 300))
                                      .Add(sample::TextColumn(kArticle, "Article", 120, {"Tea", "Coffee"}).In(kList))),
                  [&](const S_Event& event, Commands&) {
                      // The flag is read while the event is being handled, since it tells how the
                      // client is sending at that moment.
                      if (event.IsSelectionOf(kList))
                          isAwaited.push_back(client->Controller().GetRules().mbIsAwaited);
                  });
    ClientRun run(server);
    client = &run;
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    Screen().Click(OnScreen(table.m_hWnd, table.GetCellRect(1, 1).CenterPoint()));
    // "Juice" comes in above the selected "Coffee", which moves from row 1 to row 2. The client
    // then reports the selection again by itself.
    run.Take(Update(kForm)
                 .Set(kList, sample::Table::Rows(3))
                 .Set(kArticle, sample::TextColumn::Cells({"Juice", "Tea", "Coffee"})));
    Screen().Run();
    // There are two reports: the click, for which the client waits, and the new place of the row,
    // for which it does not.
    EXPECT_EQ(isAwaited, (std::vector{true, false}));
}

// What the user has entered leaves the list, or goes to its end with another state. The server knows only that its row
// was chosen, and not that he has already gone on to the next one.
TEST(LateRows, LetTheUserGoOnToTheNextEntry)
{
    for (const bool isKept : {false, true}) {
        const TestStage stage;
        // These lists are the state of the server. The handler changes them with each entry, and
        // its next event counts rows in the changed lists.
        std::vector<std::string> articles{"Tea", "Coffee", "Milk", "Beer"}, notes(4);
        std::string heard;
        Server server(Commands().Show(Form(kForm, "Shop")
                                          .Size(400, 300)
                                          .Add(sample::Table(kList, 4).At(0, 0, 400, 300))
                                          .Add(sample::TextColumn(kArticle, "Article", 120, articles).In(kList))
                                          .Add(sample::EditColumn(kNote, "Note", 120, notes).In(kList))),
                      [&](const S_Event& event, Commands& answer) {
                          if (!event.IsCellOf(kNote))
                              return;
                          // This is a copy, because the erase below would leave a reference to
                          // another article or to none.
                          const std::string article = articles[static_cast<size_t>(event.GetRow())];
                          heard += article + " " + event.GetText() + ", ";
                          articles.erase(articles.begin() + event.GetRow());
                          notes.erase(notes.begin() + event.GetRow());
                          // When the entry leaves the list, this stays empty and the update
                          // selects no row.
                          std::vector<int32_t> chosen;
                          if (isKept) {
                              // The size is taken before the article is put back: three are left,
                              // so 3 is the row that it gets at the end.
                              chosen = {static_cast<int32_t>(articles.size())};
                              articles.push_back(article + ", done");
                              notes.push_back(event.GetText());
                          }
                          answer.Change(Update(kForm)
                                            .Set(kList, sample::Table::Rows(static_cast<int32_t>(articles.size())))
                                            .Set(kArticle, sample::TextColumn::Cells(articles))
                                            .Set(kNote, sample::EditColumn::Cells(notes))
                                            .Set(kList, sample::Table::Selected(chosen)));
                      });
        ClientRun run(server);
        auto& table = run.Find<C_Feme_Tabelle>(kList);
        Screen().Click(OnScreen(table.m_hWnd, table.GetCellRect(2, 1).CenterPoint()));
        // The user enters "a" for "Coffee" in row 1, and Down takes him to "Milk" in row 2. The
        // answer removes "Coffee" from its place, so "Milk" is in row 1 when "b" is typed. It must
        // get the "b", even where the server has selected the finished entry in row 3.
        Screen().Type(u"a").Key(VK_DOWN).Type(u"b").Key(VK_DOWN);
        EXPECT_EQ(heard, "Coffee a, Milk b, ") << isKept;
    }
}

// The server leads to another row, which shows 12 and not the 1 that was entered.
TEST(LateRows, LetTheServerLeadTheUserOn)
{
    const TestStage stage;
    // "North" has 12, which begins with the 1 that is typed for "East" below.
    std::vector<std::string> places{"North", "East", "South", "West"}, pieces{"12", "3", "4", "5"};
    Server server(Commands().Show(Form(kForm, "Shop")
                                      .Size(400, 300)
                                      .Add(sample::Table(kList, 4).At(0, 0, 400, 300))
                                      .Add(sample::TextColumn(kArticle, "Place", 120, places).In(kList))
                                      .Add(sample::EditColumn(kNote, "Pieces", 120, pieces).In(kList))),
                  [&](const S_Event& event, Commands& answer) {
                      if (!event.IsCellOf(kNote))
                          return;
                      places.erase(places.begin() + event.GetRow());
                      pieces.erase(pieces.begin() + event.GetRow());
                      // One of four rows is gone, hence the fixed count of 3; it fits for a single
                      // entry. The server selects row 0, which is not the row of the entry.
                      answer.Change(Update(kForm)
                                        .Set(kList, sample::Table::Rows(3))
                                        .Set(kArticle, sample::TextColumn::Cells(places))
                                        .Set(kNote, sample::EditColumn::Cells(pieces))
                                        .Set(kList, sample::Table::Selected({0})));
                  });
    ClientRun run(server);
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    Screen().Click(OnScreen(table.m_hWnd, table.GetCellRect(2, 1).CenterPoint()));
    // Down would take the user from "East" to "South". Unlike in the test above, the selected row
    // is not his own finished entry, so the client has to follow the server to "North".
    Screen().Type(u"1").Key(VK_DOWN);
    EXPECT_EQ(table.GetSelection().GetRows(), std::vector{0});
}

// The form refers to its date format by this number. It has to be the same in Formats, in the
// column and in later updates of its cells.
constexpr int32_t kDate = 1;

// The table gets one row for each day. The date column is added first, so kNote is column 1 here
// and not 3 as in LateAnswers. The article column starts without texts.
Commands ShowDays(const std::vector<C_DateTime>& days)
{
    return Commands()
        .Formats({{kDate, sample::format::kDate}})
        .Show(Form(kForm, "Orders")
                  .Size(400, 300)
                  .Add(sample::Table(kList, static_cast<int32_t>(days.size())).At(0, 0, 400, 300))
                  .Add(sample::DateColumn(kNote, "Day", 200, days, kDate).In(kList))
                  .Add(sample::TextColumn(kArticle, "Article", 100, {}).In(kList)));
}

// A row arrives above the one in which the user types a date.
TEST(LateRows, KeepTheDateBeingTypedInItsRow)
{
    // All rows show the same day, so the client can tell them apart by their articles alone.
    const C_DateTime day(C_Date::FromYmd(2024, 3, 15));
    const TestStage stage;
    Server server(ShowDays({day, day}));
    ClientRun run(server);
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    std::vector<std::string> names{"Tea", "Milk"};
    const auto show = [&] {
        run.Take(Update(kForm)
                     .Set(kList, sample::Table::Rows(static_cast<int32_t>(names.size())))
                     .Set(kNote, sample::DateColumn::Cells(std::vector<C_DateTime>(names.size(), day), kDate))
                     .Set(kArticle, sample::TextColumn::Cells(names)));
    };
    show();
    table.CWnd::SetFocus();
    table.GetSelection().SetCurrent(1, 1, {.byUser = true});
    // After each of the ten characters another row arrives on top, so the editor moves down ten
    // times in the middle of the text, also between the digits of a number.
    for (const char16_t key : std::u16string_view(u"04.07.2029")) {
        Screen().Type({&key, 1});
        // The number of x grows with the list: "xx" first, then "xxx", up to eleven. No name comes
        // twice, so each row can be recognized.
        names.insert(names.begin(), std::string(names.size(), 'x'));
        show();
    }
    Screen().Key(VK_RETURN);
    // "Milk" was the last of two rows and is now the last of twelve, in row 11.
    EXPECT_EQ(table.GetCellText(1, static_cast<int32_t>(names.size()) - 1), u"04.07.2029");
}

// The cell gets another date while the user types one that does not exist.
TEST(LateRows, ReplaceTheDateBehindATextThatIsNone)
{
    const C_DateTime day(C_Date::FromYmd(2024, 3, 15)), other(C_Date::FromYmd(2020, 8, 20));
    const TestStage stage;
    Server server(ShowDays({day}));
    ClientRun run(server);
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    // There is no 31 February, so that text is dropped and the new date of the server shows. The
    // second text is a real date. It equals the one that the cell had before, but the user has
    // typed it, so it stands against the update.
    for (const auto& [typed, left] : std::initializer_list<std::pair<const char16_t*, const char16_t*>>{
             {u"31.02.", u"20.08.2020"}, {u"15.03.2024", u"15.03.2024"}}) {
        // The first round leaves another date in the cell, so each round begins by setting the old
        // one again.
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
    // With "Coffee" gone from row 1, Down leads to "Milk", which is in row 1 now and must not be
    // skipped, and Up leads to "Tea" in row 0. If the last row goes, nothing follows, and Down
    // ends on the new last row 1. If the first goes, Down leads to the new row 0.
    for (const auto& [row, key, next] : cases) {
        const Names all{"Tea", "Coffee", "Milk"};
        send(all);
        Click(1, row);
        Names others = all;
        others.erase(others.begin() + row);
        send(others);
        // Between the update and the key nothing is selected: the place is remembered, but the
        // next row is not chosen for the user.
        EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>());
        Screen().Key(key);
        EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{next}) << row;
    }
    send({"Tea", "Coffee", "Milk"});
    // Sorted, the rows are "Coffee", "Milk", "Tea", and the click takes "Tea" in row 2. In the
    // order of the server it is row 0, from where Down would lead to "Coffee". The place that
    // counts is the one on the screen, so Down ends on "Milk".
    static_cast<C_Gui_Table&>(List()).OnHeaderClick(1, 0, {}, 0);
    Screen().Run();
    Click(1, 2);
    send({"Coffee", "Milk"});
    Screen().Key(VK_DOWN);
    EXPECT_EQ(List().GetSelection().GetRows(), std::vector<int32_t>{1}) << "a sorted table";
}

// The server leads the user back to the value that it refuses. Another row has come above meanwhile.
TEST_F(LateAnswers, MoveTheRowWhoseValueIsRefused)
{
    Click(3, 1);
    Screen().Type(u"x");
    // The click into another row ends the editing, which leaves "x" as the note of "Coffee" in row
    // 1.
    Click(1, 2);
    // "Beer" moves "Coffee" to row 2. The focus command in the same update names the column and no
    // row, so the client itself has to know to which row the refused value belongs.
    Arrive({Update(kForm)
                .Set(kList, sample::Table::Rows(4))
                .Set(kArticle, sample::TextColumn::Cells({"Beer", "Tea", "Coffee", "Milk"}))
                .Set(kPieces, sample::NumberColumn::Cells({1, 3, 0, 5}))
                .Set(kNote, sample::EditColumn::Cells({"", "a", "x", "c"}))
                .Focus(kNote, "This is no note")});
    ASSERT_TRUE(List().GetEdit().GetCell());
    EXPECT_EQ(List().GetCellText(1, List().GetEdit().GetCell()->GetRow()), u"Coffee");
}

// The user has removed a row, or somebody else has, and the server may have chosen the next one.
TEST_F(LateAnswers, TakeTheLettersOfAUserWhoSeesWhereHeIsNow)
{
    // The server chooses "Milk", the new row 1, in the first round and no row in the second.
    for (const std::vector<int32_t>& choice : {std::vector{1}, std::vector<int32_t>()}) {
        Arrive({Update(kForm)
                    .Set(kList, sample::Table::Rows(3))
                    .Set(kArticle, sample::TextColumn::Cells({"Tea", "Coffee", "Milk"}))
                    .Set(kNote, sample::EditColumn::Cells({"a", "b", "c"}))});
        Click(3, 1);
        // Escape closes an editor that the click may have opened, so that no text is being typed
        // when the row goes.
        Screen().Key(VK_ESCAPE);
        Arrive({Update(kForm)
                    .Set(kList, sample::Table::Rows(2))
                    .Set(kArticle, sample::TextColumn::Cells({"Tea", "Milk"}))
                    .Set(kNote, sample::EditColumn::Cells({"a", "c"}))
                    .Set(kList, sample::Table::Selected(choice))});
        // Both keys come soon after the row has gone and are dropped, although in the first round
        // a row is selected. Return must not store them either.
        Screen().Wait(100).Type(u"1").Wait(200).Type(u"2").Key(VK_RETURN);
        EXPECT_EQ(List().GetCellText(3, 1), u"c") << "he has typed this before he could see it";
        // After the longer pause the selection decides. If the server has chosen row 1, "34" goes
        // there; if nothing is selected, "Milk" keeps its "c".
        Screen().Wait(1000).Type(u"34").Key(VK_RETURN);
        EXPECT_EQ(List().GetCellText(3, 1), choice.empty() ? u"c" : u"34");
    }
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
    // Here text was being typed when the row went. So neither the long pause nor the server's
    // choice of row 0 lets "nd" in, and Alt with Down opens no editor.
    Screen().Wait(5000).Type(u"nd").Key(VK_RETURN).Key(VK_DOWN, {VK_MENU});
    EXPECT_FALSE(List().GetEdit().GetWindow());
    EXPECT_EQ(List().GetCellText(3, 0), u"a");
    // Down without Alt is a choice of the user. It leads to "Milk" in row 1, and the next letter
    // is taken there.
    Screen().Wait(1000).Key(VK_DOWN).Type(u"x").Key(VK_RETURN);
    EXPECT_EQ(List().GetCellText(3, 1), u"x");
}

} // namespace late_answers_test
