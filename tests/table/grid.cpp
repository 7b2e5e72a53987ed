// The user works in a table by mouse and keyboard.
#include "tests/table/sample_table.h"

#include "graphics/drawing/fonts.h"
#include "platform/exchange/clipboard.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace client {
namespace {

// Writes a picture when PICTURES names a folder.
void Look(const char* name)
{
    // getenv gives null when the variable is not set, and then nothing is written. For the folder
    // C:/pics and the name end the file is C:/pics/end.png.
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/" + name + ".png", Screen().Find(u"Orders"));
}

// Both limits are far below the number of rows. A table that filled even one cell per row on its
// way to the end would break the second one.
TEST(Table, CreatesOnlyVisibleCells)
{
    // The stage comes first because locals are destroyed in reverse order: the table goes while
    // its stage still exists. The tests below keep this order.
    const TestStage stage;
    Orders orders(100000);
    Screen().Run();
    EXPECT_LT(orders.filled, 200);
    Screen().Key(VK_END);
    EXPECT_EQ(orders.GetScroll().GetLastVisibleRow(), 99999);
    EXPECT_LT(orders.filled, 400);
    Look("end");
}

TEST(Table, MeasuresRowsThatWereNeverVisible)
{
    struct Letters : Orders
    {
        void FillCell(C_Gui_TabField& cell) override
        {
            Orders::FillCell(cell);
            cell.SetFontId(1); // this font may need more room than the others
        }
    };
    const TestStage stage;
    Letters letters;
    letters.RecalcLayout();
    for (int32_t row = 30; row < 38; ++row)
        letters.GetRowHeights().MeasureRowAlone(row);
    letters.RecalcLayout();
    EXPECT_GT(letters.GetRow(37)->GetHeight(), 0);
}

// The two extra pixels belong to the whole text, not to its lines. With a font 13 high, one line
// needs 15 and three need 3 * 13 + 2 = 41. A row adds its top and bottom margins.
TEST(Table, RowsHaveOnePixelAboveAndBelowTheirText)
{
    const TestStage stage;
    const Orders orders;
    Screen().Run();
    const int32_t text = GetFontHeight(orders.GetFont(0));
    EXPECT_EQ(orders.GetFontHeight(0), text + 2);
    EXPECT_EQ(orders.GetLinesHeight(0, 3), 3 * text + 2);
    EXPECT_EQ(orders.GetRow(0)->GetHeight(), text + 2 + orders.options.margins.top + orders.options.margins.bottom);
}

// The first press scrolls the table, so at the second one another row lies under the mouse. The
// row of the first press counts, and OnDoubleClick must get its number.
TEST(Table, ADoubleClickOnAPartlyHiddenRowIsForThatRow)
{
    struct Opened : Orders
    {
        void OnDoubleClick(int32_t, int32_t row, const CPoint&) override { opened = row; }
        int32_t opened = -1;
    };
    const TestStage stage;
    Opened orders;
    Screen().Run();
    const int32_t row = orders.GetScroll().GetLastVisibleRow();
    const CRect cell = orders.GetCellRect(Orders::kNumber, row);
    // The test has a meaning only if the last row is cut off at the bottom, so it stops here when
    // the sizes give a row that fits.
    ASSERT_GT(cell.bottom, orders.GetDataRect().bottom);
    Screen().DoubleClick(POINT{cell.left + 5, cell.top + 2}); // the first press scrolls the row into view
    EXPECT_GT(orders.GetScroll().GetTopRow(), 0);
    EXPECT_EQ(orders.opened, row);
}

// Each step starts where the last one ended, and checks the current cell, the typed text and the selected rows.
TEST(Table, MouseAndKeysSelectAndEdit)
{
    const TestStage stage;
    Orders orders;
    orders.options.allowsMultiSelection = true;
    Screen().Run();
    // This makes the action and does not click yet. The inner lambda copies column, row and held,
    // because these parameters are gone when the step runs, and refers to the table, which lives
    // until the end of the test.
    const auto click = [&](int32_t column, int32_t row, int held = 0) {
        return [=, &orders] {
            Screen().Wait(1000); // so that two clicks are no double click
            if (held)
                Screen().HoldKey(held);
            Screen().Click(orders.Middle(column, row));
            if (held)
                Screen().LetKeyGo(held);
        };
    };
    const auto press = [](int key, int held = 0) {
        return [=] { held ? Screen().Key(key, {held}) : Screen().Key(key); };
    };
    const auto type = [](const char16_t* text) { return [=] { Screen().Type(text); }; };
    // The click sets the check box of row 1 to 1, and the double click gives 0, so its two presses
    // make one change; two would give 1 again.
    const struct
    {
        const char* rule;
        std::function<void()> act;
        // Column and row of the current cell, then = with the text of an open editor or a blank
        // with the text of the cell, then the selected rows. So 6,0=x rows 0 is a value still
        // being typed, and 6,0 x rows 0 is the same one taken over.
        const char* result;
    } steps[] = {
        {"a click chooses a row", click(Orders::kNumber, 2), "1,2 A-00002 rows 2"},
        {"Shift a range from there", click(Orders::kNumber, 5, VK_SHIFT), "1,5 A-00005 rows 2 3 4 5"},
        {"Ctrl one more", click(Orders::kNumber, 7, VK_CONTROL), "1,7 A-00007 rows 2 3 4 5 7"},
        {"or one less", click(Orders::kNumber, 3, VK_CONTROL), "-1,-1 rows 2 4 5 7"},
        {"a chosen one alone", click(Orders::kNumber, 4), "1,4 A-00004 rows 4"},
        {"a check box changes at once, whatever is held", click(Orders::kPaid, 1, VK_CONTROL), "4,1 1 rows 1"},
        {"but once by a double click", [&] { Screen().Wait(1000).DoubleClick(orders.Middle(Orders::kPaid, 1)); },
         "4,1 0 rows 1"},
        {"Space changes it, too", press(VK_SPACE), "4,1 1 rows 1"},
        {"Down", press(VK_DOWN), "4,2 0 rows 2"},
        {"with Shift", press(VK_DOWN, VK_SHIFT), "4,3 1 rows 2 3"},
        {"Up", press(VK_UP), "4,2 0 rows 2"},
        {"a page", press(VK_NEXT), "4,18 1 rows 18"},
        {"and back", press(VK_PRIOR), "4,2 0 rows 2"},
        {"the last row", press(VK_END), "4,39 1 rows 39"},
        {"the first one", press(VK_HOME), "4,0 1 rows 0"},
        {"Ctrl leads down", press(VK_DOWN, VK_CONTROL), "4,39 1 rows 39"},
        {"and up", press(VK_UP, VK_CONTROL), "4,0 1 rows 0"},
        {"to the last column", press(VK_RIGHT, VK_CONTROL), "6,0 by hand rows 0"},
        {"but not to the first one", press(VK_LEFT, VK_CONTROL), "6,0 by hand rows 0"},
        {"Left", press(VK_LEFT), "5,0 Hamburg rows 0"},
        {"Right", press(VK_RIGHT), "6,0 by hand rows 0"},
        {"back with Shift and Tab", press(VK_TAB, VK_SHIFT), "5,0 Hamburg rows 0"},
        {"and on with Tab", press(VK_TAB), "6,0 by hand rows 0"},
        {"a letter begins anew", type(u"x"), "6,0=x rows 0"},
        {"Escape leaves the value", press(VK_ESCAPE), "6,0 by hand rows 0"},
        {"Return goes on with it", press(VK_RETURN), "6,0=by hand rows 0"},
        {"and takes it over", [] { Screen().Type(u"x").Key(VK_RETURN); }, "6,0 x rows 0"},
        {"F2 as well", press(VK_F2), "6,0=x rows 0"},
        {"Down takes it over", press(VK_DOWN), "6,1 rows 1"},
        {"Shift and Tab lead to the row above, and choose only that",
         [] {
             // This runs five times, starting at 6,1. Four presses lead back through columns 5 to
             // 2; the fifth passes column 1, which can't be edited, and lands on 6,0.
             for (int column = 6; column > 1; --column)
                 Screen().Key(VK_TAB, {VK_SHIFT});
         },
         "6,0 x rows 0"},
        {"a click edits", click(Orders::kCustomer, 3), "2,3=Customer 3743 rows 3"},
        {"another cell takes the value",
         [&] {
             // The editor in 2,3 is still open from the step before. The click on row 4 closes it,
             // and Up and Right lead back, so that the result shows the stored text.
             Screen().Type(u"x");
             click(Orders::kNumber, 4)();
             Screen().Key(VK_UP).Key(VK_RIGHT);
         },
         "2,3 x rows 3"},
        {"letters look for a text that stays, and a wrong one does not count",
         [] { Screen().Key(VK_LEFT).Type(u"A-0001x2"); }, "1,12 A-00012 rows 12"},
        {"Tab leads past it", press(VK_TAB), "2,12 Customer 4965 rows 12"},
        {"a list opens by its button",
         [&] {
             // The button is at the right end of the cell, 8 pixels from its edge, and the list
             // opens below. The second click therefore goes 20 pixels under the cell, onto an
             // entry.
             const CRect cell = orders.GetCellRect(Orders::kCity, 1);
             Screen().Click(POINT{cell.right - 8, cell.CenterPoint().y}).Click(POINT{cell.left + 20, cell.bottom + 20});
         },
         "5,1=Hamburg rows 1"},
        {"and by Alt", [] { Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_UP).Key(VK_RETURN); }, "5,1=Berlin rows 1"},
        {"and takes no keys when it has closed",
         [] { Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_ESCAPE).Type(u"Ulm").Key(VK_RETURN); }, "5,1 Ulm rows 1"},
        {"a press that opens one chooses its row, also with Ctrl",
         [&] {
             // In an earlier step a click with Ctrl added its row to the others. This press opens
             // a list, so row 2 must be chosen alone, without row 1 from the step before.
             const CRect cell = orders.GetCellRect(Orders::kCity, 2);
             Screen().HoldKey(VK_CONTROL).Click(POINT{cell.right - 8, cell.CenterPoint().y}).LetKeyGo(VK_CONTROL);
         },
         "5,2=Köln rows 2"},
    };
    // The steps share one table and a failed check does not stop the loop, so one wrong step can
    // make later ones fail. The first failure is the one to look at.
    for (const auto& [rule, act, result] : steps) {
        act();
        const auto [column, row] = orders.GetSelection().GetPlace();
        std::string state = std::to_string(column) + "," + std::to_string(row);
        // The place is -1,-1 after Ctrl has taken a row out of the selection, and then there is no
        // cell whose text could be read.
        if (const CWnd* editor = orders.GetEdit().GetWindow())
            state += "=" + Utf8FromWide(editor->GetWindowText());
        else if (column >= 0 && !orders.Text(column, row).empty())
            state += " " + orders.Text(column, row);
        state += " rows";
        for (const int32_t selected : orders.GetSelection().GetRows())
            state += " " + std::to_string(selected);
        EXPECT_EQ(state, result) << rule;
    }
}

TEST(Table, OneOfSeveralEqualCellsIsEdited)
{
    const TestStage stage;
    Orders orders(4);
    // One group with "by hand", and one with three empty cells.
    orders.GetColumn(Orders::kNote)->SetGroupEqualValues(true);
    orders.SetFocus();
    Screen().Run();
    ASSERT_TRUE(orders.GetField(Orders::kNote, 3)->Has(C_Gui_TabField::kGrouped));
    // Row 1 is the first of the three equal cells. Once it holds another text, the group shrinks
    // to rows 2 and 3 and has its start in row 2.
    orders.GetSelection().SetCurrent(Orders::kNote, 1, {});
    Screen().Type(u"new").Key(VK_RETURN);
    EXPECT_FALSE(orders.GetField(Orders::kNote, 1)->Has(C_Gui_TabField::kGrouped)) << "the others show what they hold";
    EXPECT_TRUE(orders.GetField(Orders::kNote, 2)->Has(C_Gui_TabField::kGroupStart));
}

TEST(Table, GroupsOpenAgainByTheirMarker)
{
    const TestStage stage;
    Orders orders(4);
    orders.GetColumn(Orders::kNote)->SetGroupEqualValues(true);
    Screen().Run();
    const CRect group = orders.GetCellRect(Orders::kNote, 1); // three empty cells that can be edited
    const POINT marker{group.left + 4, group.CenterPoint().y};
    // The group is open at first, so the first click hides its rows and the next one shows them.
    // Row 2 is checked because row 1 carries the marker. No editor may open, although the cell can
    // be edited.
    for (const bool isShown : {false, true, false, true}) {
        Screen().Click(marker);
        EXPECT_EQ(orders.GetRow(2)->IsShown(), isShown);
        EXPECT_FALSE(orders.GetEdit().GetWindow());
    }
    Screen().Click(marker);
    // The group is closed when this starts. With the first text rows 2 and 3 differ from row 1 and
    // form their own group; with the empty one rows 1 to 3 are equal again. Neither group may
    // inherit the closed state.
    for (const char16_t* text : {u"new", u""}) { // the group ends, and there is another one
        for (const int32_t row : {2, 3})
            orders.GetField(Orders::kNote, row)->SetText(text);
        Screen().Run();
        EXPECT_TRUE(orders.GetRow(2)->IsShown()) << "nobody has closed this group";
    }
}

// The columns share one width, so fitting one changes others. After each double click the columns
// fitted so far are measured again: a later fit must not take width from an earlier one.
TEST(Table, ADoubleClickFitsAColumnAlsoWhereColumnsShareTheWidth)
{
    const TestStage stage;
    Orders orders(5);
    C_Gui_TabHeader& header = orders.GetHeader();
    for (int32_t column = Orders::kNumber; column <= Orders::kNote; ++column)
        header.GetEntry(column)->proportional = true;
    orders.UpdateLayout(true);
    const int32_t whole = header.GetTotalWidth();
    std::vector<int32_t> fitted;
    for (const int32_t column : {Orders::kCustomer, Orders::kNumber, Orders::kNote}) {
        const C_Gui_TabHeaderInfo& entry = *header.GetEntry(column);
        // The left edge plus the width gives the right border, where a double click fits the
        // column. Borders move with each fit, so the point is worked out anew in each round.
        Screen().DoubleClick(POINT{*entry.paintedX + entry.GetWidth(), 8});
        Screen().Run();
        fitted.push_back(column);
        for (const int32_t each : fitted)
            EXPECT_EQ(header.GetColumnWidth(each), header.MeasureColumnContentWidth(each, false)) << each;
        EXPECT_EQ(header.GetTotalWidth(), whole) << "the others share what is left";
    }
}

TEST(Table, AFittedCaptionCanBeReadBesideTheMarkOfSorting)
{
    const TestStage stage;
    Orders orders(5);
    orders.GetHeader().FitColumn(Orders::kPaid); // its caption is wider than its check boxes
    // Gathers the pixels of the caption without the 14 at its right end, which are left to the
    // mark. They go column by column over y 3 to 16, so two results are equal only if the width
    // and the picture are the same.
    const auto caption = [&] {
        Screen().Run();
        constexpr int kMark = 14;
        const C_Gui_TabHeaderInfo& entry = *orders.GetHeader().GetEntry(Orders::kPaid);
        std::vector<COLORREF> dots;
        for (int x = *entry.paintedX; x < *entry.paintedX + entry.GetWidth() - kMark; ++x)
            for (int y = 3; y < 17; ++y)
                dots.push_back(Screen().Pixel({x, y}));
        return dots;
    };
    const std::vector<COLORREF> plain = caption();
    orders.GetHeader().SetSortMarker(Orders::kPaid, C_Gui_Table::kAscending);
    EXPECT_TRUE(caption() == plain);
}

TEST(Table, ColumnsStayWhileTheUserHoldsABorderAndTheServerChangesOthers)
{
    const TestStage stage;
    Orders orders(5);
    C_Gui_TabHeader& header = orders.GetHeader();
    for (int32_t column = Orders::kNumber; column <= Orders::kNote; ++column)
        header.GetEntry(column)->proportional = true;
    header.SetRequestedWidth(Orders::kNumber, 300);
    orders.UpdateLayout(true);
    const C_Gui_TabHeaderInfo& held = *header.GetEntry(Orders::kCustomer);
    const std::vector<int32_t> before = header.GetActualWidths();
    Screen().Move(POINT{*held.paintedX + held.GetWidth(), 8}).Press();
    header.SetRequestedWidth(Orders::kNote, 300);
    Screen().Run();
    const std::vector<int32_t> after = header.GetActualWidths();
    // The range ends before kAmount, so it covers entries 0 to 2, up to the column whose border is
    // held. Columns to the right of the border may change.
    EXPECT_TRUE(std::equal(after.begin(), after.begin() + Orders::kAmount, before.begin()));
    Screen().Release();
}

TEST(Table, Scrolls)
{
    const TestStage stage;
    Orders orders(1000);
    Screen().Run();
    const int32_t page = orders.GetScroll().GetLastVisibleRow();
    // A page down puts the row before the last visible one at the top. If the last is 17, row 16
    // comes to the top, and both stay in view. The second line up finds the table at row 0 and
    // must leave it there.
    struct
    {
        UINT code;
        int32_t top;
    } steps[] = {{SB_LINEDOWN, 1}, {SB_LINEUP, 0}, {SB_LINEUP, 0}, {SB_PAGEDOWN, page - 1}, {SB_PAGEUP, 0}};
    for (const auto& step : steps) {
        orders.SendMessage(WM_VSCROLL, step.code, 0);
        EXPECT_EQ(orders.GetScroll().GetTopRow(), step.top) << step.code;
    }
    Screen().Move(orders.Middle(1, 1)).Wheel(-1);
    EXPECT_EQ(orders.GetScroll().GetTopRow(), 3);
    orders.EnsureCellVisible(-1, 500);
    Screen().Run();
    // The way there and back must agree: one pixel below the upper edge of row 500 has to be row
    // 500 again.
    EXPECT_EQ(orders.RowFromY(orders.GetRowScreenPosition(500) + 1), 500);
    orders.SetRowCount(5);
    Screen().Run();
    EXPECT_EQ(orders.GetScroll().GetTopRow(), 0);
    EXPECT_FALSE(orders.GetScroll().HasVerticalBar());
    Screen().Wait(6000);
    // GW_CHILD gives the first child window, so null means that the table has no child left at
    // all.
    EXPECT_FALSE(GetWindow(orders.m_hWnd, GW_CHILD)) << "bars that nobody needs are freed";
}

TEST(Table, FollowsTheThumbsOfItsBars)
{
    for (const bool byPixels : {false, true}) {
        const TestStage stage;
        Orders orders(1000, 300, 300);
        orders.options.scrollsByPixels[0] = orders.options.scrollsByPixels[1] = byPixels;
        Screen().Run();
        const CRect data = orders.GetDataRect();
        // The bars lie outside the data area, 8 pixels beyond its edge. A press 22 pixels along a
        // bar hits the thumb while it stands at the start.
        const POINT thumb{data.right + 8, data.top + 22};
        Screen().Move(thumb).Press().Move(POINT{thumb.x, data.CenterPoint().y});
        EXPECT_NEAR(orders.GetScroll().GetTopRow(), 500, 100) << "while it is dragged";
        Screen().Move(POINT{thumb.x, data.bottom + 100}).Release();
        EXPECT_EQ(orders.GetScroll().GetLastVisibleRow(), 999);

        const POINT across{22, data.bottom + 8};
        Screen().Move(across).Press().Move(POINT{across.x + 60, across.y});
        const int32_t x = orders.GetHeader().GetScrollX();
        EXPECT_GT(x, 0) << "while it is dragged";
        // Without scrolling by pixels the position must be the edge of a column. The first is 80
        // wide plus a line, which gives 81, and the second ends 141 further, at 222. With pixels
        // it must be neither of them.
        EXPECT_EQ(x == 81 || x == 222, !byPixels) << "whole columns with their lines, or where it is";
        Screen().Move(POINT{data.right + 100, across.y}).Release();
        EXPECT_FALSE(orders.GetHeader().HasMoreToTheRight());
        Screen().Move(orders.Middle(Orders::kCity, 999)).HoldKey(VK_MENU).Wheel(1).LetKeyGo(VK_MENU);
        EXPECT_LT(orders.GetHeader().GetFirstVisibleEntry(), Orders::kAmount) << "three columns back";
        EXPECT_EQ(orders.GetScroll().GetLastVisibleRow(), 999) << "and not up";
    }
}

// Below the captions are boxes in which the user searches.
TEST(Table, KeysLeadThroughTheBoxesBelowItsCaptions)
{
    // Returning false from OnEditorCommand refuses a text, here the question mark, and the user
    // stays in the box. A text that is accepted reaches OnEditorCommand2.
    struct Searched : Orders
    {
        bool OnEditorCommand(int32_t, int32_t, const C_StringU& text) override { return text != u"?"; }
        void OnEditorCommand2(int32_t column, int32_t line, const C_StringU& text) override
        {
            // The caption takes the text, so that the box has it when the user returns: the step
            // named back tells 1=a although a was typed three steps earlier.
            GetHeader().SetCaption(column, line, text, {}, true);
            log += std::to_string(column) + "=" + Utf8FromWide(text.GetView()) + " ";
        }
    };
    const TestStage stage;
    Searched orders;
    orders.GetHeader().SetLineCount(2);
    for (const int32_t column : {Orders::kNumber, Orders::kCustomer, Orders::kPaid})
        orders.GetHeader().SetCaption(column, 1, u"", {}, true);
    Screen().Run();
    orders.GetHeader().BeginCaptionEdit(Orders::kNumber, 1, true);
    // A step tells the text of the box that was left, not of the one entered. The second step
    // types a blank after b, but the one blank in 2=b comes from the log itself, so the box drops
    // blanks at the end.
    const struct
    {
        const char* what;
        std::function<void()> act;
        int32_t column; // of the box in which the user is then; 0: he is in the cells
        const char* told;
    } steps[] = {
        {"Tab", [] { Screen().Type(u"a").Key(VK_TAB); }, Orders::kCustomer, "1=a "},
        {"past a column without a box", [] { Screen().Type(u"b ").Key(VK_TAB); }, Orders::kPaid, "2=b "},
        {"round", [] { Screen().Key(VK_TAB); }, Orders::kNumber, "4= "},
        {"back", [] { Screen().Key(VK_TAB, {VK_SHIFT}); }, Orders::kPaid, "1=a "},
        {"by arrows", [] { Screen().Key(VK_LEFT, {VK_CONTROL}); }, Orders::kCustomer, "4= "},
        {"within the text", [] { Screen().Key(VK_RIGHT); }, Orders::kCustomer, ""},
        {"with a text that is refused", [] { Screen().Key('A', {VK_CONTROL}).Type(u"?").Key(VK_TAB); },
         Orders::kCustomer, ""},
        {"Escape, which forgets the text", [] { Screen().Type(u"!").Key(VK_ESCAPE); }, 0, ""},
        {"Return",
         [&orders] {
             orders.GetHeader().BeginCaptionEdit(Orders::kPaid, 1, true);
             Screen().Type(u"1").Key(VK_RETURN);
         },
         0, "4=1 "},
        {"Down",
         [&orders] {
             // The box still holds 1 from the step before. The log tells 0 alone, so what is typed
             // replaces the old text.
             orders.GetHeader().BeginCaptionEdit(Orders::kPaid, 1, true);
             Screen().Type(u"0").Key(VK_DOWN);
         },
         0, "4=0 "},
    };
    for (const auto& [what, act, column, told] : steps) {
        orders.TakeLog();
        act();
        int32_t edited = 0;
        // Column 0 is not looked at, so 0 can mean that no box is open.
        for (int32_t entry = 1; entry < orders.GetHeader().GetEntryCount(); ++entry)
            edited = orders.GetHeader().GetEntry(entry)->editedLine == 1 ? entry : edited;
        EXPECT_EQ(edited, column) << what;
        EXPECT_EQ(GetFocus() == orders.m_hWnd, column == 0) << what;
        EXPECT_EQ(orders.TakeLog(), told) << what;
    }
    orders.GetHeader().BeginCaptionEdit(Orders::kCustomer, 1, true);
    Screen().Type(u"x");
    // The new column goes in front of the open box, so the customer moves from column 2 to 3. The
    // box must follow on the screen and tell its text with the new number.
    orders.InsertColumn(u"New", std::make_unique<C_Gui_TabStampLabel>(orders), 50, false, Orders::kNumber);
    Screen().Run();
    RECT box;
    // GetWindowRect gives screen coordinates, while paintedX counts within the table. The
    // comparison relies on the table standing at the left edge of the screen.
    GetWindowRect(GetFocus(), &box);
    EXPECT_NEAR(box.left, *orders.GetHeader().GetEntry(Orders::kCustomer + 1)->paintedX, 5);
    orders.TakeLog();
    Screen().Key(VK_RETURN);
    EXPECT_EQ(orders.TakeLog(), "3=x ") << "the box has moved with its column";
}

TEST(Table, ScrollsSidewaysBesideFixedColumns)
{
    const TestStage stage;
    Orders orders(30, 300, 200);
    orders.GetColumn(Orders::kNumber)->SetScrolling(false);
    Screen().Run();
    ASSERT_TRUE(orders.GetScroll().HasHorizontalBar());
    orders.SendMessage(WM_HSCROLL, SB_LINERIGHT, 0);
    Screen().Run();
    Look("sideways");
    EXPECT_EQ(orders.GetCellRect(Orders::kNumber, 0).left, 0);
    EXPECT_TRUE(orders.GetCellRect(Orders::kCustomer, 0).IsRectEmpty());
    // The table has already gone one column to the right, so the next step leads to kPaid. As the
    // first column is fixed, kCustomer is the leftmost one to scroll to, and another step left
    // stays there.
    const std::pair<UINT, int32_t> steps[] = {{SB_LINERIGHT, Orders::kPaid},    {SB_LINELEFT, Orders::kAmount},
                                              {SB_LINELEFT, Orders::kCustomer}, {SB_LINELEFT, Orders::kCustomer},
                                              {SB_PAGERIGHT, Orders::kAmount},  {SB_PAGELEFT, Orders::kCustomer}};
    for (const auto& [code, first] : steps) {
        orders.SendMessage(WM_HSCROLL, code, 0);
        EXPECT_EQ(orders.GetHeader().GetFirstVisibleEntry(), first) << code;
    }
    orders.EnsureCellVisible(Orders::kNote, -1);
    EXPECT_LE(orders.GetCellRect(Orders::kNote, 0).right, orders.GetDataRect().right);
    orders.EnsureCellVisible(Orders::kCustomer, -1);
    EXPECT_EQ(orders.GetCellRect(Orders::kCustomer, 0).left, orders.GetCellRect(Orders::kNumber, 0).right + 1);
}

// A table with child windows in two cells of row 1. The column number is at once control ID,
// element ID and index of mPictures, so GetCellWindow finds a window directly and the test can
// tell which one lies under a point.
class OrdersWithPictures : public Orders, private I_HostedElements
{
public:
    OrdersWithPictures()
        : Orders(40, 400, 200)
    {
        options.scrollsByPixels[0] = options.scrollsByPixels[1] = true;
        GetColumn(kNumber)->SetScrolling(false);
        for (const int32_t column : {kNumber, kCustomer}) {
            // The windows start without a size and without WS_VISIBLE, so they appear only once
            // they have been placed and shown.
            mPictures[column].CreateEx(0, u"STATIC", u"", WS_CHILD, 0, 0, 0, 0, m_hWnd, column);
            GetField(column, 1)->SetExpandedElementId(column);
        }
        // While Orders was being constructed, virtual calls did not reach the overrides of this
        // class, so the layout is made again now that they do.
        UpdateLayout();
        Screen().Run();
    }
    // IDs from 0 down mean no window. The array has three places, so the highest ID that may come
    // here is 2.
    HWND GetCellWindow(int32_t id) const override { return id > 0 ? mPictures[id].m_hWnd : 0; }
    int32_t MeasureCellWidth(int32_t, int32_t, int32_t) const override { return 30; }
    I_HostedElements& GetHostedElements() override { return *this; }

private:
    // Members are destroyed before base classes, so the pictures go before the table that is their
    // parent.
    CWnd mPictures[3];
};

TEST(Table, ElementsInCellsScrollBelowHeaderAndFixedColumns)
{
    const TestStage stage;
    OrdersWithPictures orders;
    Look("elements");
    const auto at = [&](POINT point) { return ::platform::GetDlgCtrlID(WindowFromPoint(point)); };
    const CRect customer = orders.GetCellRect(Orders::kCustomer, 1);
    EXPECT_EQ(at(customer.CenterPoint()), Orders::kCustomer);
    // This puts the top of row 1 10 pixels above the data area. A picture that was not cut off
    // there would be found at the points 3 pixels above the edge, which belong to the header.
    orders.GetScroll().ScrollToY(customer.top - orders.GetDataRect().top + 10);
    orders.GetScroll().ScrollToX(20);
    Screen().Run();
    Look("elements2");
    const int top = orders.GetDataRect().top;
    EXPECT_EQ(at({150, top + 5}), Orders::kCustomer);
    EXPECT_EQ(at({150, top - 3}), 0) << "the header";
    EXPECT_EQ(at({40, top + 5}), Orders::kNumber);
    EXPECT_EQ(at({40, top - 3}), 0);
    Screen().Click(POINT{150, top - 5});
    EXPECT_EQ(orders.TakeLog(), "header 2 ") << "the mouse goes through to the header";
    const POINT number{40, orders.GetDataRect().bottom - 5};
    EXPECT_NE(WindowFromPoint(number), orders.m_hWnd);
    orders.GetColumn(Orders::kNumber)->SetScrolling(true);
    Screen().Run();
    EXPECT_EQ(WindowFromPoint(number), orders.m_hWnd) << "nothing lies over a column that scrolls";
}

TEST(Table, StaysSortedWhenOtherColumnsAreAddedAndRemoved)
{
    const TestStage stage;
    Orders orders;
    orders.GetHeader().SetSortMarker(Orders::kCustomer, Orders::kAscending);
    orders.GetHeader().SetSortMarker(Orders::kAmount, Orders::kAscending);
    const auto sorted = [&header = orders.GetHeader()] {
        return std::vector{header.sortEntry, header.previousSortEntry};
    };
    orders.InsertColumn(u"New", std::make_unique<C_Gui_TabStampLabel>(orders), 50, false, Orders::kCustomer);
    // The sort entries are column numbers and have to follow their columns. Amount and customer
    // are 3 and 2 at first, 4 and 3 after the insertion, and 3 and 2 again without the first
    // column. Removing the amount leaves -1, and customer stays 2.
    EXPECT_EQ(sorted(), (std::vector<int32_t>{Orders::kAmount + 1, Orders::kCustomer + 1}));
    orders.RemoveColumn(Orders::kNumber);
    EXPECT_EQ(sorted(), (std::vector<int32_t>{Orders::kAmount, Orders::kCustomer}));
    orders.RemoveColumn(Orders::kAmount);
    EXPECT_EQ(sorted(), (std::vector<int32_t>{-1, Orders::kCustomer}));
}

TEST(Table, ColumnsKeepTheirOrderWhileOthersAreSorted)
{
    const TestStage stage;
    Orders orders;
    const auto sort = [&](int32_t column) {
        orders.GetHeader().SetSortMarker(column, Orders::kToggle);
        return orders.GetHeader().GetEntry(column)->sortMarker;
    };
    EXPECT_EQ(sort(Orders::kCustomer), Orders::kAscending);
    EXPECT_EQ(sort(Orders::kAmount), Orders::kAscending);
    // Another column was sorted in between, so the customer column comes back in its last order.
    // The next toggle finds it sorted already and turns it round.
    EXPECT_EQ(sort(Orders::kCustomer), Orders::kAscending);
    EXPECT_EQ(sort(Orders::kCustomer), Orders::kDescending);
}

TEST(Table, LettersHaveACellAgainWhenTheUserComesBack)
{
    const TestStage stage;
    Orders orders;
    const Orders others;
    orders.SetFocus();
    orders.GetSelection().SetCurrent(Orders::kCustomer, 3, {});
    // The table has no current cell after this. Coming back from the other table has to give it
    // one, or the letter would open no editor.
    orders.GetSelection().Lose({Orders::kCustomer, 3}, true);
    platform::SetFocus(others.m_hWnd);
    orders.SetFocus();
    Screen().Type(u"x");
    EXPECT_TRUE(orders.GetEdit().GetWindow());
}

// Whoever types a code, Tab and a number means one row with all of it.
TEST(Table, TabLeadsFromARowThatIsGoneToNoOther)
{
    const TestStage stage;
    Orders orders;
    orders.SetFocus();
    orders.GetSelection().SetCurrent(Orders::kCustomer, 3, {});
    // The cell is lost while the user stays in the table. Tab must not choose one in some other
    // row, so the letter after it opens nothing. Down does give a cell again.
    orders.GetSelection().Lose({Orders::kCustomer, 3}, true);
    Screen().Key(VK_TAB).Type(u"x");
    EXPECT_FALSE(orders.GetEdit().GetWindow());
    Screen().Key(VK_DOWN).Type(u"x");
    EXPECT_TRUE(orders.GetEdit().GetWindow());
}

TEST(Table, ACellThatNeedsATextKeepsIt)
{
    const TestStage stage;
    Orders orders;
    orders.SetFocus();
    for (const bool isRequired : {true, false}) {
        // The second argument decides what Return does with an emptied editor: with true Anna
        // stays, with false the cell becomes empty.
        orders.GetField(Orders::kCustomer, 1)->SetText(u"Anna", isRequired);
        orders.GetEdit().EditCell(Orders::kCustomer, 1);
        Screen().Key('A', {VK_CONTROL}).Key(VK_DELETE).Key(VK_RETURN);
        EXPECT_EQ(orders.Text(Orders::kCustomer, 1), isRequired ? "Anna" : "");
    }
}

TEST(Table, ADragThatTheUserGivesUpOpensNoCell)
{
    const TestStage stage;
    const Orders orders;
    const POINT cell = orders.Middle(Orders::kCustomer, 1);
    // The first click and Escape leave the cell without an editor. At x 80 the press takes the
    // border of the first column, which is 80 wide. Escape ends this drag, so letting go over the
    // cell must not count as a click on it.
    Screen().Click(cell).Key(VK_ESCAPE).Move(POINT{80, 5}).Press().Key(VK_ESCAPE).Move(cell).Release();
    EXPECT_FALSE(orders.GetEdit().GetWindow());
}

TEST(Table, StaysWhereTheUserLooksWhenItGetsAnotherSize)
{
    const TestStage stage;
    Orders orders;
    orders.GetSelection().SetCurrent(Orders::kNumber, 1, {});
    // The current cell in row 1 is now out of view. The new size must not make the table scroll
    // back to it.
    orders.GetScroll().SetTopRow(20, true);
    orders.MoveWindow(0, 0, 590, 280);
    EXPECT_EQ(orders.GetScroll().GetTopRow(), 20);
}

TEST(Table, CountsOnlySelectedRowsThatAreLeft)
{
    const TestStage stage;
    Orders orders(5);
    for (const int32_t row : {1, 4})
        orders.GetSelection().Select(row);
    orders.SetRowCount(3);
    EXPECT_EQ(orders.GetSelection().GetCount(), 1);
}

TEST(Table, HeaderTakesTheMouse)
{
    const TestStage stage;
    Orders orders;
    Screen().Run();
    const int32_t y = orders.GetHeader().GetHeight() / 2;
    Screen().Click(POINT{120, y});
    EXPECT_EQ(orders.TakeLog(), "header 2 ");
    const int32_t border = orders.GetCellRect(Orders::kNumber, 0).right;
    const auto askForCursor = [&] {
        // HTBORDER says that the mouse is over the window's border and not over its contents. The
        // sizing cursor is still there at the first question and has gone after the wait.
        SendMessage(orders.m_hWnd, WM_SETCURSOR, orders.m_hWnd, MAKELPARAM(HTBORDER, WM_MOUSEMOVE));
        return GetCursor();
    };
    Screen().Move(POINT{border, y});
    EXPECT_EQ(GetCursor(), LoadCursor(0, IDC_SIZEWE)) << "at once";
    EXPECT_EQ(askForCursor(), LoadCursor(0, IDC_SIZEWE));
    Screen().Wait(1300);
    EXPECT_EQ(askForCursor(), LoadCursor(0, IDC_ARROW)) << "the mouse has left over the window's border";
    Screen().Drag(POINT{border, y}, POINT{border + 30, y});
    EXPECT_EQ(orders.GetColumnWidth(Orders::kNumber), 110);
    // The first drag has moved the border to border + 30, so the next press must take it there.
    // Escape gives up that drag, and the width stays 80 + 30 = 110.
    Screen().Move(POINT{border + 30, y}).Press().Move(POINT{border + 60, y}).Key(VK_ESCAPE).Release();
    EXPECT_EQ(orders.GetColumnWidth(Orders::kNumber), 110);
    orders.GetHeader().GetEntry(Orders::kNumber)->movable = true;
    // This is in the right half of the amount caption, so a column dropped here goes behind it and
    // becomes column 3.
    const POINT behind{orders.GetCellRect(Orders::kAmount, 0).right - 5, y};
    Screen().Move(POINT{50, y}).Press().Move(behind).Key(VK_ESCAPE).Release();
    EXPECT_EQ(orders.GetColumn(1)->GetEntry().lines[0].caption, u"Number");
    Screen().Drag(POINT{50, y}, behind); // at once, so that this press is the second one of a double click
    EXPECT_EQ(orders.GetColumn(3)->GetEntry().lines[0].caption, u"Number");
    // The order is now customer, amount, number, and the moved column ends where the amount ended
    // before. It is 110 wide, so behind.x - 50 hits it. Dropped on the left half of column 2, it
    // goes in front of the amount.
    Screen().Drag(POINT{behind.x - 50, y}, POINT{orders.GetCellRect(2, 0).left + 10, y});
    EXPECT_EQ(orders.GetColumn(2)->GetEntry().lines[0].caption, u"Number") << "in front of the left half of a caption";
    Look("moved");
}

TEST(Table, ClicksTellWhichPartOfACaptionTheyHit)
{
    struct Pressed : Orders
    {
        void OnHeaderClick(int32_t, int32_t line, const CPoint&, int32_t part) override
        {
            log += std::to_string(line) + ":" + std::to_string(part) + " ";
        }
    };
    const TestStage stage;
    Pressed orders;
    const int32_t left = orders.GetCellRect(Orders::kCustomer, 0).left;
    const int32_t right = orders.GetCellRect(Orders::kCustomer, 0).right;
    const auto hit = [&] {
        for (const int32_t x : {left + 5, (left + right) / 2, right - 10})
            Screen().Wait(1000).Click(POINT{x, 8});
        return orders.TakeLog();
    };
    // The first number is the line, the second the part. The middle is 0; the left and right ends
    // are -1 and -2 without pictures, and 1 and 2 with them.
    EXPECT_EQ(hit(), "0:-1 0:0 0:-2 ");
    orders.GetColumn(Orders::kCustomer)->SetCaptionImages(5, -1, 6);
    Screen().Run();
    EXPECT_EQ(hit(), "0:1 0:0 0:2 ") << "with pictures";
    Screen().Drag(POINT{right - 10, 8}, POINT{right + 20, 8});
    EXPECT_EQ(orders.TakeLog(), "") << "let go over another caption";
}

// Where no editor is open, they mean the whole cell.
TEST(Table, ClipboardKeysCopyCutAndPaste)
{
    const TestStage stage;
    Orders orders;
    orders.SetFocus();
    const std::string first = orders.Text(Orders::kCustomer, 1), second = orders.Text(Orders::kCustomer, 2);
    // The steps are linked by the clipboard. Ctrl+X puts the second text there, and the number
    // cell, which can't be edited, leaves it until Ctrl+C copies A-00001. The check box and the
    // empty cell then leave that in place.
    const struct
    {
        int32_t column, row;
        int key;
        std::string cell, copied; // afterwards
    } steps[] = {
        {Orders::kCustomer, 1, 'C', first, first},    {Orders::kNote, 1, 'V', first, first},
        {Orders::kCity, 1, 'V', first, first},        {Orders::kCustomer, 2, 'X', "", second},
        {Orders::kNumber, 1, 'X', "A-00001", second}, // can't be edited
        {Orders::kNumber, 1, 'V', "A-00001", second}, {Orders::kNumber, 1, 'C', "A-00001", "A-00001"},
        {Orders::kPaid, 1, 'C', "0", "A-00001"}, // has no text
        {Orders::kNote, 2, 'C', "", "A-00001"},
    };
    for (const auto& [column, row, key, cell, copied] : steps) {
        orders.GetSelection().SetCurrent(column, row, {});
        Screen().Key(key, {VK_CONTROL});
        // Where the key has left an editor open, Return takes its value over, so that Text gives
        // the new content.
        if (orders.GetEdit().GetWindow())
            Screen().Key(VK_RETURN);
        EXPECT_EQ(orders.Text(column, row), cell) << "Ctrl+" << static_cast<char>(key) << " in column " << column;
        std::u16string text;
        platform::GetClipboardText(text);
        EXPECT_EQ(Utf8FromWide(text), copied) << "Ctrl+" << static_cast<char>(key) << " in column " << column;
    }
}

// The tip shows the whole text of a cell that has no room for it.
TEST(Table, OnlyCutTextsHaveATip)
{
    const TestStage stage;
    Orders orders;
    // Room decides, not length alone: the same note has no tip when its lines wrap and the row may
    // grow, but has one at a height of 20, where one line fits. Blanks get no tip however long
    // they are.
    const struct
    {
        const char* what;
        const char16_t* text;
        int32_t textMode, height; // -1: as high as the text needs
        bool hasTip;
    } cases[] = {
        {"a short text", u"short", S_GridOptions::kOwnMode, -1, false},
        {"a long one", u"a note that is much longer than its cell", S_GridOptions::kOwnMode, -1, true},
        {"a long one in several lines", u"a note that is much longer than its cell", S_GridOptions::kWordWrap, -1,
         false},
        {"with room for one of them", u"a note that is much longer than its cell", S_GridOptions::kWordWrap, 20, true},
        {"a short one in a low row", u"short", S_GridOptions::kWordWrap, 20, false},
        {"spaces", u"                                                  ", S_GridOptions::kOwnMode, -1, false},
        {"none", u"", S_GridOptions::kOwnMode, -1, false},
    };
    for (const auto& [what, text, textMode, height, hasTip] : cases) {
        // Mode, text and height are set before the layout that uses them. A height of -1 also
        // takes back the fixed one of an earlier case, as the cases share row 1.
        orders.options.textMode = textMode;
        orders.GetField(Orders::kNote, 1)->SetText(text);
        orders.GetRow(1)->SetFixedHeight(height);
        orders.UpdateLayout();
        Screen().Run().Move(orders.Middle(Orders::kNote, 1));
        S_ToolTipInfo tip;
        EXPECT_EQ(orders.CompleteTip(tip), hasTip) << what;
        if (hasTip && tip.text) {
            EXPECT_EQ(*tip.text, text) << what;
        }
    }
    S_ToolTipInfo tip;
    Screen().Move(orders.Middle(Orders::kPaid, 2));
    EXPECT_FALSE(orders.CompleteTip(tip)) << "a check box";
    Screen().Move(POINT{orders.Middle(Orders::kNote, 1).x, 5});
    EXPECT_FALSE(orders.CompleteTip(tip)) << "a caption";
    orders.options.textMode = S_GridOptions::kOwnMode;
    orders.GetField(Orders::kNote, 2)->SetText(u"a note that is much longer than its cell");
    Screen().Move(orders.Middle(Orders::kNote, 2));
    EXPECT_TRUE(orders.CompleteTip(tip));
    orders.SetFocus();
    orders.GetEdit().EditCell(Orders::kNote, 2);
    EXPECT_FALSE(orders.CompleteTip(tip)) << "it would cover what the user types";
}

} // namespace
} // namespace client
