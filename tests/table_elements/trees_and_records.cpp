// Trees, and tables over many records: what they show, and what they request from the server.

#include "tests/table_elements/table_run.h"

#include "base/process/client_settings.h"
#include "sample/box_picture.h"
#include "sample/elements/database_table.h"
#include "sample/elements/tree.h"
#include "table/display_texts.h"
#include "table_elements/db_table.h"
#include "table_elements/tree.h"

#include <gtest/gtest.h>

namespace tables_test {

using sample::Text;

// The first number of the request is 0 for one node and 1 for everything below it, the second is
// the row. The right arrow key on row 0 therefore gives {0, 0}, and the multiply key on row 2 ends
// with {1, 3}.
TEST(TreesOfRows, RequestTheRowsBelowANode)
{
    TableRun run(Form(kForm, "Towns")
                     .Size(300, 200)
                     .Add(sample::TableTree(kList, 4).At(0, 0, 300, 200))
                     .Add(sample::LevelColumn(kNames, "Name", 100,
                                              {{.level = 1, .text = "Germany", .asksServer = true},
                                               {1, "Monaco"},
                                               {1, "Italy"},
                                               {.level = 2, .text = "Tuscany", .asksServer = true}})
                              .In(kList))
                     .Add(sample::NumberColumn(kPieces, "People", 100, {83, 0, 59, 4}).In(kList)));
    run.table.CWnd::SetFocus();
    for (const int32_t row : {0, 1}) {
        run.table.GetSelection().SetCurrent(1, row, {});
        Screen().Key(VK_RIGHT);
        // Row 0 can be opened, so the key is used up by that and the selection stays in column 1.
        // Row 1 has nothing below it, so the same key moves on to column 2.
        EXPECT_EQ(run.table.GetSelection().GetPlace().column, row ? 2 : 1)
            << "where there is nothing below, the key goes to the next column";
    }
    EXPECT_EQ(NextOf(run.server, COM_TREE_NodeExpand).numbers, (std::vector<int64_t>{0, 0}));
    run.table.GetSelection().SetCurrent(1, 2, {});
    Screen().Key(VK_MULTIPLY);
    // Italy has its child among the loaded rows and opens at once. Tuscany has to ask for its
    // rows, so it stays closed here and only the request for row 3 goes out.
    EXPECT_TRUE(run.table.GetTreeStamp()->IsExpanded(2));
    EXPECT_FALSE(run.table.GetTreeStamp()->IsExpanded(3)) << "all below it opens, which here the run.server does";
    EXPECT_EQ(NextOf(run.server, COM_TREE_NodeExpand).numbers, (std::vector<int64_t>{1, 3}));
}

// The node is clicked once, then the check box in the same row, then the node again. The click on
// the other column in between must not make the last click count as a first one.
TEST(TreesOfRows, AreRenamedByAClickAlsoAfterOneOnACheckBox)
{
    TableRun run(
        Form(kForm, "Towns")
            .Size(300, 200)
            .Add(sample::TableTree(kList, 1).At(0, 0, 300, 200))
            .Add(sample::LevelColumn(kArticle, "Town", 120,
                                     std::vector<sample::S_LevelRow>{{.level = 1, .text = "Ulm", .canBeRenamed = true}})
                     .In(kList))
            .Add(sample::CheckColumn(kPieces, "Seen", 60, {false}).In(kList)));
    const CRect node = run.table.GetCellRect(1, 0);
    // The point lies 45 pixels into the cell, to be on the text and not on what is drawn before
    // it.
    const POINT text = OnScreen(run.table.m_hWnd, {node.left + 45, node.CenterPoint().y});
    // The pauses keep the three clicks a second apart, so that they count as single clicks.
    Screen().Click(text).Wait(1000);
    run.Click(2, 0);
    Screen().Wait(1000).Click(text);
    EXPECT_TRUE(run.table.GetEdit().GetWindow());
}

// Whether a node is open must follow what the node is, not the row number it has. The test first
// replaces one open country by another and then moves the second one down by a row.
TEST(TreesOfRows, StayOpenWhenTheServerSendsOtherRows)
{
    // Level 2 is missing.
    std::vector<sample::S_LevelRow> rows{{1, "Germany"}, {3, "Dresden"}, {1, "Monaco"}, {2, "Port"}};
    TableRun run(Form(kForm, "Towns")
                     .Size(300, 200)
                     .Add(sample::TableTree(kList, 4).At(0, 0, 300, 200))
                     .Add(sample::LevelColumn(kNames, "Name", 100, rows).In(kList))
                     .Add(sample::NumberColumn(kPieces, "People", 100, {83, 1, 4, 2}).In(kList)));
    // Four rows are sent, but Dresden jumps from level 1 to level 3, so a row is put in for the
    // missing level. The rows are then Germany, the gap, Dresden, Monaco and Port, which makes
    // Monaco row 3 and Port row 4.
    ASSERT_EQ(run.table.GetRowCount(), 5);
    for (const int32_t row : {0, 3})
        run.table.GetTreeStamp()->SetExpanded(row, true, false);
    Screen().Run();
    // The cells of the other columns have to shift along with the gap: the second number, 1, now
    // belongs to row 2.
    EXPECT_EQ(run.table.GetCellText(2, 2), u"1");
    rows[0].text = "France";
    run.Take(Update(kForm).Set(kNames, sample::LevelColumn::Cells(rows)));
    Screen().Run();
    // France has taken the place of Germany in row 0, but does not inherit its open state, so the
    // gap row below it is hidden. Monaco is unchanged and keeps Port in sight.
    EXPECT_FALSE(run.table.GetRow(1)->IsShown()) << "another country";
    EXPECT_TRUE(run.table.GetRow(4)->IsShown());
    rows.insert(rows.begin(), {1, "Austria"});
    // The server counts only its own rows, so it says 5 while the table has 6 with the gap. Port
    // is then row 5.
    run.Take(Update(kForm).Set(kList, sample::Table::Rows(5)).Set(kNames, sample::LevelColumn::Cells(rows)));
    Screen().Run();
    EXPECT_TRUE(run.table.GetRow(5)->IsShown()) << "a country comes above";
}

// Lines are drawn only if neither the tree's own style bit nor the setting for all trees forbids
// them, so just the last of the three cases has lines.
TEST(Trees, ShowLinesUnlessTheServerHidesThem)
{
    constexpr sample::Look<sample::Tree> kWithoutLines{.style = 0x400000};
    const TestStage stage;
    const struct
    {
        bool hidesHere, hidesAll; // in this tree, or in all of them
    } cases[] = {{true, false}, {false, true}, {false, false}};
    for (const auto& [hidesHere, hidesAll] : cases) {
        // The setting is global and has to be in place before the form is shown. The last case
        // puts false into it.
        g_ClientSettings.hidesTreeLines = hidesAll;
        sample::Tree tree(kFolders);
        // The style bit is taken away first, so that a tree has it only where the case adds it.
        tree.At(0, 0, 300, 200).Without(kWithoutLines);
        const Server server(
            Commands().Show(Form(kForm, "Folders")
                                .Size(300, 200)
                                .Add(hidesHere ? tree.With(kWithoutLines) : tree)
                                .Add(sample::NodeColumn(kNames, "Name", 200, {{1, "Bills"}}).In(kFolders))));
        ClientRun run(server);
        const auto& grid = run.Find<C_Feme_Tabelle>(kFolders);
        EXPECT_EQ(grid.GetTreeStamp()->hasLines, !hidesHere && !hidesAll);
    }
}

// Nodes bring the cells of the other columns with them. What a record leaves out stays as it was.
TEST(Trees, HaveCellsBesideTheirNodes)
{
    using Cell = S_NodeCell;
    // These bits tell which fields of a node follow its key. The fields come in the order of their
    // bits, the lowest first: text, state, then cells.
    constexpr int32_t kText = 0x1, kState = 0x8, kCells = 0x10, kOpen = 0x4000000;
    // A cell starts with its kind in one byte, followed by two numbers and then a value whose form
    // depends on the kind.
    const auto cell = [](uint8_t kind, auto write) {
        return [=](C_Buffer& buffer) {
            buffer.WriteInt8(static_cast<int8_t>(kind));
            sample::WriteInt32s(buffer, {0, -1}); // can be edited, in the usual format
            write(buffer);
        };
    };
    const auto number = [](double value) { return [=](C_Buffer& buffer) { buffer.WriteDouble(value); }; };
    // A single byte 0 stands in for a whole cell and means that the old content stays. No further
    // fields may follow it, or all cells after it would be read from the wrong place.
    const sample::Fields same = [](C_Buffer& buffer) { buffer.WriteInt8(0); };
    const auto tree = [](const std::vector<sample::Fields>& cells) {
        // The inner function holds its own copy of the cells, because the change may be written
        // after the arguments of the call are gone.
        return sample::S_Change{0, [=](C_Buffer& buffer) {
                                    const auto columns = static_cast<int32_t>(cells.size());
                                    // The number of columns and a 0 come first. The rest is the
                                    // root with its bits, its state and one child.
                                    sample::WriteInt32s(buffer, {columns, 0, kState, kOpen, 1});
                                    // The child has the key 1 in every record, which is how the
                                    // later records reach the same node instead of making another
                                    // one.
                                    sample::WriteInt32s(buffer, {1, kText | kState | kCells});
                                    sample::WriteText(buffer, "Order");
                                    buffer.WriteInt32(kOpen);
                                    for (const sample::Fields& write : cells)
                                        write(buffer);
                                    buffer.WriteInt32(0); // nothing below it
                                }};
    };
    TableRun run(Form(kForm, "Orders")
                     .Size(400, 200)
                     .Add(sample::Tree(kList).At(0, 0, 400, 200))
                     .Add(sample::NodeColumn(kNames, "Name", 100, {}).In(kList))
                     .Add(sample::EditColumn(kArticle, "Article", 100, {}).In(kList))
                     .Add(sample::NumberColumn(kPieces, "Pieces", 80, {}).In(kList))
                     .Add(sample::NumberColumn(kChosen, "Weight", 80, {}).In(kList)));
    // Pending work has to be done first, or the texts would be those from before the last change.
    // The four columns of row 0 are joined with a bar after each, as in "Order|Tea|3|2.5|".
    const auto shown = [&] {
        Screen().Run();
        std::string texts;
        for (int32_t column = 1; column <= 4; ++column)
            texts += Utf8FromWide(run.table.GetCellText(column, 0).GetView()) + "|";
        return texts;
    };
    const auto text = [](const char* words) { return [=](C_Buffer& buffer) { sample::WriteText(buffer, words); }; };
    // The three cells belong to columns 2 to 4; column 1 shows the text of the node itself.
    run.Take(Update(kForm).Set(
        kNames, tree({cell(Cell::kText, text("Tea")), cell(Cell::kInteger, [](C_Buffer& b) { b.WriteInt32(3); }),
                      cell(Cell::kNumber, number(2.5))})));
    EXPECT_EQ(shown(), "Order|Tea|3|2.5|");
    // Only the last cell has content, so 2.5 becomes 4 while "Tea" and 3 remain from the first
    // record.
    run.Take(Update(kForm).Set(kNames, tree({same, same, cell(Cell::kNumber, number(4))})));
    EXPECT_EQ(shown(), "Order|Tea|3|4|");
    run.Take(Update(kForm).Set(kNames, tree({cell(Cell::kText, text("Milk")), same, same})));
    EXPECT_EQ(shown(), "Order|Milk|3|4|");

    // The number 3 is overwritten by the user. The next record leaves this cell out, so the 7 must
    // survive it and must not fall back to the 3 that the server sent before.
    run.Click(3, 0);
    Screen().Type(u"7").Key(VK_RETURN);
    EXPECT_EQ(NextOf(run.server, COM_TAB_ContentChanged).element, kPieces);
    run.Take(Update(kForm).Set(kNames, tree({same, same, cell(Cell::kNumber, number(5))})));
    EXPECT_EQ(shown(), "Order|Milk|7|5|") << "what the user has entered stays";
}

// The size is measured on the screen: the test counts the red pixels along the middle of the cell
// and compares them with the width of the picture.
TEST(Trees, ShowPicturesInTheirOwnSize)
{
    constexpr int32_t kPicture = 500, kSize = 30;
    // On a column this bit lets pictures keep their size. The same number in the style of a tree
    // hides its lines, so the two must not be mixed up.
    constexpr sample::Look<sample::NodeColumn> kFreeSizes{.style = 0x400000};
    const TestStage stage;
    const Server server(
        Commands()
            .Image(kPicture, "box", sample::DrawOutlinedBox(0xFF0000, kSize, kSize))
            .Show(Form(kForm, "Folders")
                      .Size(300, 200)
                      .Add(sample::Tree(kFolders).At(0, 0, 300, 200))
                      .Add(sample::NodeColumn(kNames, "Name", 200, {{.key = 1, .text = "Bills", .pictureId = kPicture}})
                               .In(kFolders)
                               .With(kFreeSizes))));
    ClientRun run(server);
    Screen().Run();
    const auto& grid = run.Find<C_Feme_Tabelle>(kFolders);
    const CRect cell = grid.GetCellRect(1, 0);
    int32_t width = 0;
    for (int32_t x = cell.left; x < cell.right; ++x) {
        const COLORREF colour = Screen().Pixel(OnScreen(grid.m_hWnd, {x, cell.CenterPoint().y}));
        // Red counts only where it is more than twice the blue. White fails with 255 against 510,
        // and black with 0 against 0, so neither the background nor dark lines add to the width.
        width += GetRValue(colour) > 2 * GetBValue(colour);
    }
    // The tolerance leaves room for edge pixels whose colour does not pass as red.
    EXPECT_NEAR(width, kSize, 4);
}

// In some trees the user only sets marks.
TEST(Trees, MayTakeClicksOnlyOnTheirMarks)
{
    constexpr int32_t kText = 0x1, kMark = 0x4, kState = 0x8, kUnchecked = 15;
    constexpr sample::Look<sample::Tree> kOnlyMarks{.exStyle = 0x1};
    constexpr sample::Look<sample::NodeColumn> kMarks{0x40000000};
    TableRun run(Form(kForm, "Orders")
                     .Size(300, 200)
                     .Add(sample::Tree(kList).At(0, 0, 300, 200).With(kOnlyMarks))
                     .Add(sample::NodeColumn(kNames, "Name", 200, {}).In(kList).With(kMarks)));
    run.Take(Update(kForm).Set(kNames, {0, [=](C_Buffer& buffer) {
                                            // The layout is that of a tree without further
                                            // columns: two zeros, then the root with its bits,
                                            // state and one child.
                                            sample::WriteInt32s(buffer, {0, 0, kState, 0x4000000, 1});
                                            sample::WriteInt32s(buffer, {1, kText | kMark | kState});
                                            sample::WriteText(buffer, "Order");
                                            // After the text come the mark, the state and the
                                            // number of children, in the order of the bits.
                                            sample::WriteInt32s(buffer, {kUnchecked, 0, 0});
                                        }}));
    Screen().Run();
    const CRect cell = run.table.GetCellRect(1, 0);
    // The place of the mark is not computed but searched for, by moving to the right until the hit
    // test reports an image. If there were none, x would end at the right edge of the cell.
    int32_t image = -1;
    int32_t x = cell.left;
    while (x < cell.right && run.table.GetTreeStamp()->HitTestNode(0, x, &image) != C_Gui_TabStampTree::Part::Image)
        ++x;
    // This click lands on the text, 40 pixels to the right of where the mark starts. The code -1
    // shows that no event was sent for it.
    Screen().Click(OnScreen(run.table.m_hWnd, {x + 40, cell.CenterPoint().y}));
    EXPECT_EQ(NextOf(run.server, COM_TAB_SelectionChanged).code, -1);
    // Five pixels into the mark the same kind of click does change the selection, and the server
    // hears of it.
    Screen().Wait(1000).Click(OnScreen(run.table.m_hWnd, {x + 5, cell.CenterPoint().y}));
    EXPECT_EQ(NextOf(run.server, COM_TAB_SelectionChanged).code, COM_TAB_SelectionChanged);
}

// The server answers each request, so no page may be requested twice.
TEST(DatabaseTables, AskForEachPageOnce)
{
    constexpr int32_t kRecords = 1'000'000;
    const TestStage stage;
    std::vector<std::pair<int64_t, int64_t>> asked;
    const auto answer = [&](const S_Event& event, Commands& commands) {
        if (event.code != COM_DBTab_FetchData)
            return;
        // The range is noted as it was requested, before it is cut, so the list can contain an end
        // beyond the last record.
        asked.emplace_back(event.GetNumber(0), event.GetNumber(1));
        const auto first = static_cast<int32_t>(event.GetNumber(0));
        // The end is exclusive and may lie beyond the data. For 999'949 to 1'000'049 only the 51
        // records up to 999'999 are sent.
        const int32_t end = std::min(static_cast<int32_t>(event.GetNumber(1)), kRecords);
        std::vector<std::string> names;
        for (int32_t i = first; i < end; ++i)
            names.push_back("Record " + std::to_string(i));
        commands.Change(Update(kForm)
                            .Set(kList, sample::DatabaseTable::Window(first, end - first))
                            .Set(kName, sample::DatabaseColumn::Cells(names)));
    };
    Server server(Commands().Show(Form(kForm, "People")
                                      .Size(400, 300)
                                      .Add(sample::DatabaseTable(kList, kRecords, 50).At(0, 0, 400, 300))
                                      .Add(sample::DatabaseColumn(kName, "Name", 200).In(kList))),
                  answer);
    ClientRun run(server);
    auto& table = run.Find<C_Feme_DBTabelle>(kList);
    // The third place is only ten records below the second and still inside its range, so it must
    // not cause a request.
    for (const int32_t record : {0, 500'000, 500'010, 999'999}) {
        table.ScrollToRecord(record);
        Screen().Run();
        // The last record cannot be scrolled to the top, as nothing follows it. It is looked for
        // in the last visible row instead.
        const bool isLast = record == kRecords - 1; // nothing is drawn below the last record
        EXPECT_EQ(table.GetCellText(1, isLast ? table.GetScroll().GetLastVisibleRow() : table.GetScroll().GetTopRow()),
                  Text("Record " + std::to_string(record)));
        const HWND bar = platform::GetWindow(table.m_hWnd, GW_CHILD);
        int first, last;
        platform::GetScrollRange(bar, SB_CTL, &first, &last);
        // The bar has its own range, so the record is scaled to it. The product is computed with
        // 64 bits, since a million times the range can exceed 32. One percent of the range is
        // allowed as deviation.
        EXPECT_NEAR(platform::GetScrollPos(bar, SB_CTL), int64_t{record} * last / kRecords, last / 100);
    }
    // A request covers 50 records on both sides of the target, as in 499'950 to 500'050. At the
    // start it is moved and not cut, which gives 0 to 100. The check has to come before the
    // scrolling below, which adds more requests.
    EXPECT_EQ(asked, (std::vector<std::pair<int64_t, int64_t>>{{0, 100}, {499'950, 500'050}, {999'949, 1'000'049}}));

    for (const auto& [direction, marker] : {std::pair{1, 1}, std::pair{2, 2}, std::pair{0, 2}}) {
        // The change is only put on the server here; the heartbeat and the run after it come
        // before the header is looked at.
        server.Send(Commands().Change(Update(kForm).Set(kList, sample::DatabaseTable::Sorted(0, direction))));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
        EXPECT_EQ(table.GetHeader().GetEntry(1)->sortMarker, marker) << "direction " << direction;
    }

    // A test tool can restore the scroll position that it has stored.
    table.ScrollToRecord(300);
    Screen().Run();
    // The second number is the record at the top. Only the first two numbers are passed to restore
    // the state.
    EXPECT_EQ(table.GetScrollStateString().GetView(), "0;300;0;0");
    // The table has to leave the record first, or restoring would prove nothing.
    table.ScrollToRecord(0);
    Screen().Run();
    table.RestoreScrollState(std::array{0, 300});
    Screen().Run();
    EXPECT_EQ(table.GetCellText(1, table.GetScroll().GetTopRow()), u"Record 300");

    // The keys move from page to page, as if all records were loaded.
    constexpr int32_t kRowsInSight = 12;
    // The text of the current row is used instead of its number, so the checks name the record
    // itself.
    const auto record = [&] {
        return Utf8FromWide(table.GetCellText(1, table.GetSelection().GetPlace().row).GetView());
    };
    table.CWnd::SetFocus();
    Screen().Key(VK_HOME);
    // The first request ended at record 100, so 130 steps have to pass the end of that range.
    for (int i = 0; i < 130; ++i)
        Screen().Key(VK_DOWN);
    EXPECT_EQ(record(), "Record 130");
    Screen().Key(VK_PRIOR).Key(VK_NEXT);
    EXPECT_EQ(record(), "Record 130");
    Screen().Key(VK_HOME);
    // Starting from record 0, twenty pages down reach 20 * 12 = 240. The way back starts there, so
    // after the first page up the record is 19 * 12 = 228, and after the last it is 0.
    for (const auto& [key, direction] : {std::pair{VK_NEXT, 1}, std::pair{VK_PRIOR, -1}}) {
        for (int page = 1; page <= 20; ++page) {
            Screen().Key(key);
            EXPECT_EQ(record(), "Record " + std::to_string(kRowsInSight * (direction > 0 ? page : 20 - page)));
        }
    }
}

// The filter is typed into the second line of the header. Ending the edit sends an event with the
// text, even if the text has not changed.
TEST(DatabaseTables, ShowWhatTheyAreFilteredBy)
{
    constexpr sample::Look<sample::DatabaseTable> kFilterLine{0x80000};
    TableRun run(Form(kForm, "People")
                     .Size(400, 300)
                     .Add(sample::DatabaseTable(kList, 0).With(kFilterLine).At(0, 0, 400, 300))
                     .Add(sample::DatabaseColumn(kName, "Name", 200).In(kList)));
    C_Gui_Table& grid = run.Find<C_Feme_DBTabelle>(kList);
    // Old servers write each "&" twice; the user types it once.
    for (const bool isOld : {false, true}) {
        // The switch holds for the whole client. In both settings the header and the event must
        // contain the "&" once.
        SetAmpersandEscaping(isOld);
        // The order matters: the empty text comes second and relies on the filter that the first
        // round has left behind.
        for (const char16_t* const typed : {u"Mei & Co", u""}) { // the empty text accepts the filter as it is
            grid.GetHeader().BeginCaptionEdit(1, 1, true);
            Screen().Type(typed).Key(VK_RETURN);
            EXPECT_EQ(grid.GetHeader().GetEntry(1)->lines[1].caption, u"Mei & Co");
            const S_Event event = NextOf(run.server, COM_DBTab_WHEREClauseChanged);
            EXPECT_EQ(event.numbers, (std::vector<int64_t>{0, 1}));
            EXPECT_EQ(event.GetText(), "Mei & Co");
        }
    }
    // The switch is put back before the last check, so that nothing after it depends on the old
    // servers.
    SetAmpersandEscaping(false);
    grid.GetHeader().BeginCaptionEdit(1, 1, true);
    // What is typed replaces the old filter, so the event has "Kim" and not both texts.
    Screen().Type(u"Kim").Click(POINT{100, 150}); // the click elsewhere ends the edit
    EXPECT_EQ(NextOf(run.server, COM_DBTab_WHEREClauseChanged).GetText(), "Kim");
}

} // namespace tables_test
