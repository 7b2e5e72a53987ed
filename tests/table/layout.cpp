// Widths, heights and order of columns and rows, which are computed without a window.
#include "tests/table/sample_table.h"

#include "table/tree_stamp.h"

#include <gtest/gtest.h>

#include <cmath>

namespace client {
namespace {

// Checks the table's layout by building a table, changing something and comparing places, widths
// or texts with numbers worked out by hand. The first tests call the layout code directly, while
// others open an Orders window and drive it with mouse and keys through Screen(). A TestStage is
// declared before the table, so it outlives it. After a change, UpdateLayout, Relayout or
// Screen().Run() comes before sizes are read. Column 0 holds the row numbers, so the columns with
// data begin at 1, and the rows passed to cell methods are places on display, which differ from
// the server's rows after sorting.
TEST(RowPositions, FollowHiddenAndHigherRows)
{
    C_Gui_TabRowPositions rows;
    rows.Reset(5, 20);
    EXPECT_EQ(rows.GetTotal(), 100);
    // A pitch of 0 hides row 1. With 50 for row 2 the rows begin at 0, 20, 20, 70 and 90 and end
    // at 110, so y 20 belongs to row 2 and not to the empty row 1, and y 110 to none.
    rows.SetPitch(1, 0);
    rows.SetPitch(2, 50);
    struct
    {
        int32_t y, row;
    } cases[] = {{-1, -1}, {0, 0}, {19, 0}, {20, 2}, {69, 2}, {70, 3}, {109, 4}, {110, -1}};
    for (const auto& c : cases)
        EXPECT_EQ(rows.RowAt(c.y), c.row) << c.y;
    // Hidden rows are not counted: only rows 0 and 2 are shown before row 3, so its number is 2.
    EXPECT_EQ(rows.GetDisplayNumber(3), 2);
    EXPECT_EQ(rows.NextShown(0), 2);
    EXPECT_EQ(rows.PrevShown(2), 0);
    rows.SetPitch(0, 0);
    EXPECT_EQ(rows.PrevShown(2), -1);
    // With row 0 hidden too, row 2 covers y 0 to 49. The first row that begins at 1 or further
    // down is therefore row 3, at 50.
    EXPECT_EQ(rows.FirstRowFrom(1), 3);
    rows.Reset(2, 20);
    // The pitch given here is only for rows that are added, and the two present keep theirs: 2 *
    // 20 + 30 = 70.
    rows.SetCount(3, 30);
    EXPECT_EQ(rows.GetTotal(), 70);
    rows.SetCount(1, 20);
    rows.SetCount(3, 20);
    EXPECT_EQ(rows.GetPosition(2), 40) << "rows that come again stand below the others";
}

// Weights divide what the fixed columns leave. Three equal weights in 100 give 33, 33 and 34, so
// the pixel lost by rounding goes to the last column. Where a fixed 380 leaves only 10 of 390, the
// weights 120 and 130 are taken as plain widths and the columns reach beyond the given width.
TEST(TableHeader, SharesTheWidth)
{
    struct
    {
        const char* what;
        std::vector<int32_t> requested; // negative below -1: proportional, with that weight
        int32_t width;
        std::vector<int32_t> actual;
    } cases[] = {
        {"fixed", {100, 50}, 400, {100, 50}},
        {"by weights", {-100, -300}, 400, {100, 300}},
        {"sums are exact", {-1000, -1000, -1000}, 100, {33, 33, 34}},
        {"the rest", {100, -1}, 400, {100, 300}},
        {"no rest", {500, -1}, 400, {500, 100}},
        {"too narrow to share", {380, -120, -130}, 390, {380, 120, 130}},
    };
    const TestStage stage;
    for (const auto& c : cases) {
        C_Gui_Table table;
        table.options.hasColumnLines = false;
        table.SetRowNumbersShown(false);
        for (const int32_t width : c.requested) {
            C_Gui_TabHeaderInfo& entry =
                table.InsertColumn({}, std::make_unique<C_Gui_TabStampLabel>(table), std::abs(width))->GetEntry();
            entry.proportional = width < -1;
            // The mark -1 is kept as it is and asks for the rest: beside a fixed 100 in 400 that
            // is 300. If the fixed columns already need 500 of 400, the column still gets 100 and
            // does not vanish.
            entry.requestedWidth = width == -1 ? -1 : std::abs(width);
        }
        table.GetHeader().Relayout(c.width);
        std::vector<int32_t> actual = table.GetHeader().GetActualWidths();
        // The first width is that of the column of row numbers, which the cases do not list.
        actual.erase(actual.begin());
        EXPECT_EQ(actual, c.actual) << c.what;
    }
}

// The text holds one pair for each column, beginning with column 0, and is written with the prefix
// "V1:" even if it was read without. Columns without a pair keep their widths. A pair that lacks a
// number is skipped but still uses up its column, so in "5x;7x8;" the 7x8 goes to column 1. A
// number too large for 32 signed bits becomes 2147483647.
TEST(TableHeader, KeepsItsWidthsAsText)
{
    struct
    {
        const char16_t* text;
        const char16_t* back;
    } cases[] = {
        {u"V1:16x16;120x99;100x233;", u"V1:16x16;120x99;100x233;"},
        {u"10x20;", u"V1:10x20;120x120;100x100;"},
        {u"V1:5x;7x8;", u"V1:16x16;7x8;100x100;"},
        {u"V1:4294967295x50;", u"V1:2147483647x50;120x120;100x100;"},
        {u"V1:", u"V1:16x16;120x120;100x100;"},
    };
    const TestStage stage;
    for (const auto& c : cases) {
        C_Gui_Table table;
        for (const int32_t width : {120, 100})
            table.InsertColumn({}, std::make_unique<C_Gui_TabStampLabel>(table), width);
        table.GetHeader().SetLayoutString(c.text);
        table.GetHeader().Relayout(500);
        EXPECT_EQ(table.GetHeader().GetLayoutString(), c.back);
    }
}

TEST(Table, SortsByEachKindOfColumn)
{
    const TestStage stage;
    // Without a window the sort works on the cells alone. Cells not set below get their values
    // from FillCell, so Paid is 1, 0, 0, 1 for rows 0 to 3.
    Orders orders(4, 0, 0, false);
    const double empty = std::nan("");
    struct
    {
        const char16_t* text;
        double number;
    } values[] = {{u"zoo", 2}, {u"Ant", empty}, {u"ZOO", -1}, {u"\u00c4nt", 2}};
    for (int32_t row = 0; row < 4; ++row) {
        orders.GetField(Orders::kCustomer, row)->SetText(values[row].text);
        orders.SetNumberCellValue(Orders::kAmount, row, values[row].number);
    }
    // Direction 1 is rising and 2 is falling. Case does not count, so "zoo" and "ZOO" are equal
    // and keep the order of their rows, while falling order is the exact reverse, also among
    // equals. A number that is NaN comes before -1.
    struct
    {
        int32_t column, direction;
        std::vector<int32_t> rows;
    } cases[] = {{Orders::kCustomer, 1, {1, 0, 2, 3}},
                 {Orders::kCustomer, 2, {3, 2, 0, 1}},
                 {Orders::kAmount, 1, {1, 2, 0, 3}},
                 {Orders::kPaid, 1, {1, 2, 0, 3}}};
    for (const auto& c : cases)
        EXPECT_EQ(orders.GetColumn(c.column)->SortPermutation(c.direction)->rowOfDisplay, c.rows) << c.column;
    EXPECT_FALSE(orders.SortByColumn(0, 1));
    // Rows 0 and 3 both have the amount 2. By default row 0 comes first, but these former places
    // put row 3 ahead of it.
    const std::vector<int32_t> former{3, 2, 1, 0}; // places that decide between equal values
    EXPECT_EQ(orders.GetColumn(Orders::kAmount)->SortPermutation(1, &former)->rowOfDisplay,
              (std::vector<int32_t>{1, 2, 3, 0}));
    orders.GetField(Orders::kAmount, 2)->SetText(u"sold out");
    EXPECT_EQ(orders.GetColumn(Orders::kAmount)->SortPermutation(1)->rowOfDisplay, (std::vector<int32_t>{1, 0, 3, 2}))
        << "texts in the place of numbers sort as texts";
    orders.SetNumberCellValue(Orders::kAmount, 2, -1);

    // In falling order of amounts the rows stand as 3, 0, 2, 1, so "Ant" of row 1 goes to place 3.
    // Its selection has to move along, because selected rows are known by their places.
    orders.GetSelection().Select(1);
    EXPECT_TRUE(orders.SortByColumn(Orders::kAmount, 2));
    EXPECT_EQ(orders.Text(Orders::kCustomer, 3), "Ant");
    EXPECT_TRUE(orders.IsRowSelected(3)) << "the selection goes with the row";
    EXPECT_EQ(orders.DisplayToRow(3), 1);
    EXPECT_EQ(orders.Text(Orders::kNumber, 3), "A-00001") << "cells that come later are filled for their row";
    // A new count of rows drops the sorting, so place 1 shows row 1 again.
    orders.SetRowCount(5);
    EXPECT_EQ(orders.Text(Orders::kCustomer, 1), "Ant") << "new rows come in the server's order";

    Orders many(3000, 0, 0, false);
    EXPECT_TRUE(many.SortByColumn(Orders::kAmount, 1));
    // The amounts of these rows all differ, so a strict comparison holds even between neighbours.
    for (int32_t row = 1; row < 3000; ++row)
        ASSERT_LT(AsNumberCell(many.GetField(Orders::kAmount, row - 1))->GetValue(),
                  AsNumberCell(many.GetField(Orders::kAmount, row))->GetValue());
}

TEST(TableColumns, ComeBackWhereAWiderWindowHasRoom)
{
    const TestStage stage;
    Orders orders(5, 300, 200);
    Screen().Run();
    // Paid, City and Note need 50 + 100 + 120 = 270 pixels, which fit into 300, but Amount would
    // add 70. In a window of 450 there is room for these 340 too, though not for the 140 of
    // Customer, so scrolling goes back by exactly one column.
    orders.EnsureCellVisible(Orders::kNote, 0);
    EXPECT_EQ(orders.GetHeader().GetFirstVisibleEntry(), Orders::kPaid);
    orders.MoveWindow(0, 0, 450, 200);
    Screen().Run();
    EXPECT_EQ(orders.GetHeader().GetFirstVisibleEntry(), Orders::kAmount);
}

// A column may be as wide as the cells in sight, within bounds.
TEST(TableColumns, FollowTheWidthOfTheirTexts)
{
    struct Names : Orders
    {
        using Orders::Orders;
        void FillCell(C_Gui_TabField& cell) override
        {
            Orders::FillCell(cell);
            // The division comes first, so the length rises in steps: 1 letter up to row 49, 13 up
            // to row 99 and 25 after that. The rows in sight at each place tested have texts of
            // one length.
            if (cell.GetColumn() == kCustomer)
                cell.SetText(C_StringU(std::u16string(static_cast<size_t>(1 + cell.GetRow() / 50 * 12), u'n')));
        }
    };
    constexpr int32_t kLeast = 80, kMost = 150;
    const TestStage stage;
    Names orders(150);
    C_Gui_TabHeaderInfo& entry = *orders.GetHeader().GetEntry(Orders::kCustomer);
    entry.autoSize = true;
    entry.minimumWidth = kLeast;
    entry.maximumWidth = kMost;
    orders.UpdateLayout();
    // The width is measured from the rows in sight, so the table has to scroll and run before it
    // is read.
    const auto widthAt = [&](int32_t row) {
        orders.GetScroll().SetTopRow(row, true);
        Screen().Run();
        return orders.GetColumnWidth(Orders::kCustomer);
    };
    EXPECT_EQ(widthAt(0), kLeast);
    const int32_t fitted = widthAt(60);
    EXPECT_GT(fitted, kLeast);
    EXPECT_LT(fitted, kMost);
    EXPECT_EQ(widthAt(120), kMost);
    // Scrolling back makes the column narrow again, which shows that the widest text met so far is
    // not remembered.
    EXPECT_EQ(widthAt(60), fitted);
    // The line between two columns takes one pixel that belongs to neither cell.
    EXPECT_EQ(orders.GetCellRect(Orders::kAmount, 60).left, orders.GetCellRect(Orders::kCustomer, 60).right + 1);
}

// Authors hide keys so. The other columns share the rest, so nothing is left to which the table could scroll.
TEST(TableColumns, WithoutAWidthArePassedOver)
{
    const TestStage stage;
    Orders orders(5);
    for (int32_t column = Orders::kNumber; column <= Orders::kNote; ++column)
        orders.GetColumn(column)->GetEntry().proportional = column != Orders::kAmount && column != Orders::kNote;
    for (const int32_t key : {Orders::kAmount, Orders::kNote}) {
        // Both keys are fixed at width 0 while the others are proportional. Asking for the cell of
        // such a column must not scroll, since it has no place to scroll to.
        orders.GetColumn(key)->SetRequestedWidth(0);
        orders.GetColumn(key)->GetEntry().resizable = false;
    }
    Screen().Run();
    EXPECT_FALSE(orders.GetScroll().HasHorizontalBar());
    orders.EnsureCellVisible(Orders::kNote, 1);
    Screen().Click(orders.Middle(Orders::kCustomer, 1)).Key(VK_RETURN);
    // The arrow keys skip Amount between Customer and Paid. At City the second step to the right
    // stays, because only Note without a width follows, and Ctrl with the arrow must end at City
    // too.
    const std::pair<int, int32_t> steps[] = {
        {VK_RIGHT, Orders::kPaid}, {VK_RIGHT, Orders::kCity}, {VK_RIGHT, Orders::kCity}, {VK_LEFT, Orders::kPaid}};
    for (const auto& [key, column] : steps) {
        Screen().Key(key);
        EXPECT_EQ(orders.GetSelection().GetPlace().column, column);
    }
    Screen().Key(VK_RIGHT, {VK_CONTROL});
    EXPECT_EQ(orders.GetSelection().GetPlace().column, Orders::kCity);
}

TEST(TableColumns, StayWhereNoneCanScroll)
{
    const TestStage stage;
    Orders orders;
    // With every column fixed, including that of the row numbers, there is none that could scroll
    // away. Turning the wheel while Alt is held has to leave the first column at x 0.
    for (const auto& column : orders.GetColumns())
        column->GetEntry().isFixed = true;
    orders.UpdateLayout(true);
    Screen().HoldKey(VK_MENU).Move(orders.Middle(Orders::kPaid, 1)).Wheel(1).LetKeyGo(VK_MENU);
    EXPECT_EQ(orders.GetCellRect(Orders::kNumber, 0).left, 0);
}

TEST(TableColumns, ScrollBackToTheFirstAlsoIfThatIsHidden)
{
    const TestStage stage;
    Orders orders;
    C_Gui_TabHeader& header = orders.GetHeader();
    header.SetColumnHidden(Orders::kNumber, true);
    orders.UpdateLayout(true);
    header.SetScrollState(Orders::kAmount, 0);
    // In 2000 pixels all columns fit, so scrolling has to go back to the very first one. Were it
    // to stop at the first column that is shown, this hidden one would still count as scrolled
    // away.
    header.FillRoom(2000);
    EXPECT_EQ(header.GetFirstVisibleEntry(), Orders::kNumber);
}

class OrdersInTwoSizes : public Orders
{
public:
    static constexpr uint16_t kLarge = 7;
    using Orders::Orders;
    // Font 7 is reported as 40 high, and any other id gets the height of font 0. Tests can thus
    // make one row or cell taller without a real font of that size.
    int32_t GetFontHeight(uint16_t fontId) const override { return fontId == kLarge ? 40 : Orders::GetFontHeight(0); }
};

TEST(TableColumns, CanGoWhileTheUserScrollsThroughThem)
{
    const TestStage stage;
    Orders orders(5, 200);
    Screen().Run();
    for (int i = 0; i < 6; ++i)
        orders.OnHScroll(SB_LINERIGHT, 0, nullptr);
    // Later columns move up when one is removed, so removing number 3 again and again takes
    // Amount, Paid, City and Note until the call fails. Columns 0 to 2 remain, and the next step
    // to the left must start from one of these.
    while (orders.RemoveColumn(3)) {
    }
    orders.OnHScroll(SB_LINELEFT, 0, nullptr);
    EXPECT_EQ(orders.GetHeader().GetFirstVisibleEntry(), 1);
}

TEST(TableRows, AreAsHighAsTheirOwnFont)
{
    const TestStage stage;
    OrdersInTwoSizes orders(5);
    Screen().Run();
    orders.GetRow(2)->SetFontId(OrdersInTwoSizes::kLarge);
    Screen().Run();
    EXPECT_GE(orders.GetRow(2)->GetHeight(), 40);
    EXPECT_LT(orders.GetRow(3)->GetHeight(), 40);
}

TEST(TableRows, AreAsHighAsBeforeWhenTheyAreShownAgain)
{
    const TestStage stage;
    Orders orders(5);
    // Hiding gives the row the height 0 but must not overwrite the fixed 60, which applies again
    // as soon as the row is shown.
    orders.GetRow(2)->SetFixedHeight(60);
    for (const bool isShown : {true, false, true}) {
        orders.GetRow(2)->SetShown(isShown);
        Screen().Run();
        EXPECT_EQ(orders.GetRow(2)->GetHeight(), isShown ? 60 : 0);
    }
}

TEST(TableColumns, FitTheirTextsWhateverTheServerSaidOfTheirWidth)
{
    const TestStage stage;
    Orders orders(5);
    C_Gui_TabHeader& header = orders.GetHeader();
    // The override of 300 stands for a width from the server. Fitting the column has to replace
    // it, or the width would stay at 300 whatever the texts measure.
    header.GetEntry(Orders::kNumber)->widthOverride = 300;
    orders.UpdateLayout(true);
    header.AutoSizeColumn(Orders::kNumber, false);
    EXPECT_EQ(header.GetColumnWidth(Orders::kNumber), header.MeasureColumnContentWidth(Orders::kNumber, false));
}

TEST(TableColumns, FollowTheMouseWhateverTheServerSaidOfTheirWidth)
{
    const TestStage stage;
    Orders orders(5);
    orders.GetHeader().GetEntry(Orders::kNumber)->widthOverride = 100;
    orders.UpdateLayout(true);
    // The column covers x 0 to 99, so the drag takes hold of its last pixel. Moving that by 40
    // gives 140, counted from the width in force, which is the override, and not from the 80
    // requested at first.
    Screen().Drag(POINT{99, 5}, POINT{139, 5});
    EXPECT_EQ(orders.GetColumnWidth(Orders::kNumber), 140);
}

TEST(TableColumns, StandBelowAndBesideEachOther)
{
    const TestStage stage;
    OrdersInTwoSizes orders(30, 400, 200);
    // Amount goes to a second line below Customer, and Paid stands beside it and fills that line
    // up to Customer's right edge. Joined columns need no room of their own in the header, which
    // is why the entry of Amount has width 0.
    orders.GetColumn(Orders::kAmount)->SetJoinedToPrevious(true);
    orders.GetColumn(Orders::kPaid)->SetJoinedSized();
    Screen().Run();
    const CRect customer = orders.GetCellRect(Orders::kCustomer, 1);
    const CRect amount = orders.GetCellRect(Orders::kAmount, 1);
    const CRect paid = orders.GetCellRect(Orders::kPaid, 1);
    EXPECT_EQ(amount.TopLeft(), CPoint(customer.left, customer.bottom));
    EXPECT_EQ(paid.TopLeft(), CPoint(amount.right, amount.top));
    EXPECT_EQ(paid.right, customer.right);
    EXPECT_EQ(orders.ColumnFromPoint(amount.CenterPoint()), Orders::kAmount);
    EXPECT_EQ(orders.GetHeader().GetEntry(Orders::kAmount)->GetWidth(), 0);
    Screen().Click(paid.CenterPoint());
    // FillCell gives Paid "0" in row 1, so the click has reached the check box inside the group
    // and toggled it.
    EXPECT_EQ(orders.Text(Orders::kPaid, 1), "1");
    orders.GetHeader().SetColumnHidden(Orders::kPaid, true);
    Screen().Run();
    EXPECT_TRUE(orders.GetCellRect(Orders::kPaid, 1).IsRectEmpty()) << "a hidden column leaves its group";
    orders.GetHeader().SetColumnHidden(Orders::kPaid, false);
    Screen().Run();
    // Each line of a group has its own height: the large font raises the line of Amount, while the
    // line of Customer above stays as it was.
    orders.GetField(Orders::kAmount, 2)->SetFontId(OrdersInTwoSizes::kLarge);
    Screen().Run();
    EXPECT_GE(orders.GetCellRect(Orders::kAmount, 2).Height(), 40);
    EXPECT_EQ(orders.GetCellRect(Orders::kCustomer, 2).Height(), customer.Height());
    orders.GetField(Orders::kCustomer, 1)->SetText(u"A customer with a very long name, who needs more room");
    orders.GetHeader().FitColumn(Orders::kCustomer);
    Screen().Run();
    S_ToolTipInfo tip;
    Screen().Move(orders.Middle(Orders::kCustomer, 1));
    EXPECT_FALSE(orders.CompleteTip(tip)) << "the group is as wide as its widest line";
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/groups.png", orders.m_hWnd);

    // They stay together when the user drags captions.
    const auto drag = [&](int32_t from, int32_t to) {
        orders.GetHeader().GetEntry(from)->movable = true;
        const CRect first = orders.GetColumnRect(from), second = orders.GetColumnRect(to);
        Screen().Wait(1000).Drag(POINT{first.left + 20, 5}, POINT{second.right - 10, 5});
        return orders.GetColumn(1)->GetEntry().lines[0].caption + orders.GetColumn(2)->GetEntry().lines[0].caption +
               orders.GetColumn(3)->GetEntry().lines[0].caption + orders.GetColumn(4)->GetEntry().lines[0].caption;
    };
    EXPECT_EQ(drag(1, 2), u"CustomerAmountPaidNumber");
    EXPECT_EQ(drag(1, 4), u"NumberCustomerAmountPaid");
}

TEST(TableCell, KeepsItsTextUntilTheValueChanges)
{
    const TestStage stage;
    Orders orders(2, 0, 0, false);
    C_Gui_TabFieldNum& number = *AsNumberCell(orders.GetField(Orders::kAmount, 0));
    number.SetText(u"sold out");
    // Neither dropping the cached text nor setting the same value again may replace a text that
    // was set explicitly. Only a different value does, and even then the flag stays until an empty
    // text is set.
    number.InvalidateText();
    number.SetValue(number.GetValue());
    EXPECT_EQ(number.GetText(), u"sold out");
    number.SetValue(5);
    EXPECT_EQ(number.GetText(), u"5");
    EXPECT_TRUE(number.Has(C_Gui_TabField::kExplicitText));
    number.SetText({});
    EXPECT_FALSE(number.Has(C_Gui_TabField::kExplicitText));
    number.SetValue(std::nan(""));
    EXPECT_TRUE(number.GetText().IsEmpty());

    C_Gui_TabField& text = *orders.GetField(Orders::kNote, 0);
    // With the last argument true, ^n and ^N become line breaks. A doubled caret protects the n
    // after it and stays doubled, and a caret at the end remains.
    text.SetText(u"a^nb^^n", false, true);
    EXPECT_EQ(text.GetText(), u"a\nb^^n");
    text.SetText(u"a^Nb^", false, true);
    EXPECT_EQ(text.GetText(), u"a\nb^");
    // With 0xFD as highest byte, the width is taken from the next byte, here 2, and cleared from
    // the colour. In the second value the highest byte is simply removed from the colour.
    const int32_t borders[4] = {int32_t(0xFD02000F), 0x03112233, 0, 0};
    text.EnsureStyle().SetBorders(borders);
    EXPECT_EQ(text.GetStyle()->borders->at(0).width, 2);
    EXPECT_EQ(text.GetStyle()->borders->at(0).colour, 0xFD00000F);
    EXPECT_EQ(text.GetStyle()->borders->at(1).colour, 0x112233u);
}

TEST(TableTree, OpensAndCloses)
{
    const TestStage stage;
    C_Gui_Table table;
    table.SetRowNumbersShown(false);
    auto made = std::make_unique<C_Gui_TabStampTree>(table);
    // The reference is taken before the pointer is moved into the table. It stays valid because
    // only the ownership changes, and the table must outlive its use.
    C_Gui_TabStampTree& tree = *made;
    table.InsertColumn(u"Places", std::move(made), 200);
    const auto add = [&](C_Gui_TabFieldTableTreeNode & parent, const char16_t* name, int32_t key) -> auto&
    {
        auto node = std::make_unique<C_Gui_TabFieldTableTreeNode>(tree);
        node->key = key;
        node->SetText(name);
        return parent.AddChild(std::move(node));
    };
    auto& europe = add(tree.GetRoot(), u"Europe", 1);
    add(add(europe, u"Germany", 2), u"Berlin", 3);
    add(europe, u"Austria", 4);
    add(tree.GetRoot(), u"Asia", 5);
    tree.RebuildTree([](const auto& a, const auto& b) {
        return const_cast<C_Gui_TabFieldTableTreeNode&>(a).GetText().Compare(
            const_cast<C_Gui_TabFieldTableTreeNode&>(b).GetText());
    });
    table.CreateEx(0, nullptr, u"Orders", WS_POPUP | WS_VISIBLE, 0, 0, 240, 140, 0, 0);
    Screen().Run();
    const auto shown = [&] {
        std::string names;
        // Starting from -1 finds the first shown row. Rows of closed nodes exist but are hidden,
        // so they are passed over.
        for (int32_t row = table.GetPositions().NextShown(-1); row >= 0; row = table.GetPositions().NextShown(row))
            names += Utf8FromWide(table.GetCellText(1, row).GetView()) + " ";
        return names;
    };
    EXPECT_EQ(shown(), "Europe Asia ");
    // The click on the button opens one level only, so Berlin stays hidden below Germany. The
    // multiply key afterwards opens everything below the current node.
    Screen().Click(POINT{8, table.GetCellRect(1, 0).CenterPoint().y});
    EXPECT_EQ(shown(), "Europe Germany Austria Asia ");
    Screen().Key(VK_HOME).Key(VK_MULTIPLY);
    EXPECT_EQ(shown(), "Europe Germany Berlin Austria Asia ");
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/tree.png", table.m_hWnd);
    constexpr COLORREF kWhite = 0xFFFFFF, kBox = 0xFFF0E0, kLine = 0x7B7B7B;
    europe.SetObjectBox(kUnsetColour, 0, kBox, 0);
    table.GetRow(1)->SetFixedHeight(40);
    Screen().Run();
    // Row 1 is Germany, while the box was set on Europe. Finding its colour here shows that the
    // box reaches down over the rows of the children.
    const int32_t bottom = table.GetCellRect(1, 1).bottom - 4;
    // Beside the button, in the box, and on the line to the children.
    const std::pair<int, COLORREF> places[] = {{12, kWhite}, {18, kBox}, {40, kLine}};
    for (const auto& [x, colour] : places)
        EXPECT_EQ(Screen().Pixel({x, bottom}), colour);
    Screen().Key(VK_LEFT);
    EXPECT_EQ(shown(), "Europe Asia ");
    // Germany takes Berlin with it. Europe, Austria and Asia remain, and Austria counts as a row
    // although its parent is closed.
    tree.FindNode(2)->Detach();
    tree.RebuildTree();
    EXPECT_EQ(table.GetRowCount(), 3);
}

} // namespace
} // namespace client
