// Tables as a person uses them.
#include "tests/table/sample_table.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace client {
namespace {

// Pictures for a look, where somebody wants them.
void Look(const char* name)
{
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/" + name + ".png", Screen().Find(u"Orders"));
}

TEST(Table, MakesOnlyTheCellsThatAreSeen)
{
    const TestStage stage;
    Orders orders(100000);
    Screen().Run();
    EXPECT_LT(orders.filled, 200);
    Screen().Key(VK_END);
    EXPECT_EQ(orders.GetLastVisibleRow(), 99999);
    EXPECT_LT(orders.filled, 400);
    Look("end");
}

TEST(Table, MeasuresRowsOfWhichNobodySawACell)
{
    struct Letters : Orders
    {
        void FillCell(C_Gui_TabField& cell) override
        {
            Orders::FillCell(cell);
            cell.SetFontId(1); // which may need more room than the others
        }
    };
    const TestStage stage;
    Letters letters;
    letters.RecalcLayout();
    for (int32_t row = 30; row < 38; ++row)
        letters.MeasureRowAlone(row);
    letters.RecalcLayout();
    EXPECT_GT(letters.GetRow(37)->GetHeight(), 0);
}

TEST(Table, SelectsRowsByClicks)
{
    struct
    {
        bool many;
        int key; // held
        int32_t row;
        const char* selected;
    } steps[] = {
        {false, 0, 2, "rows 2"},
        {false, 0, 4, "rows 4"},
        {false, VK_CONTROL, 4, "rows"},
        {true, 0, 2, "rows 2"},
        {true, VK_SHIFT, 5, "rows 2 3 4 5"},
        {true, VK_CONTROL, 7, "rows 2 3 4 5 7"},
        {true, VK_CONTROL, 3, "rows 2 4 5 7"},
        {true, 0, 4, "rows 4"},
    };
    const TestStage stage;
    Orders orders;
    Screen().Run();
    for (const auto& step : steps) {
        orders.options.allowsMultiSelection = step.many;
        Screen().Wait(1000); // two clicks are no double click
        orders.log.clear();
        if (step.key)
            Screen().HoldKey(step.key);
        Screen().Click(orders.Middle(Orders::kNumber, step.row));
        if (step.key)
            Screen().LetKeyGo(step.key);
        EXPECT_NE((orders.log + " ").find(std::string(step.selected) + " "), std::string::npos)
            << orders.log << "for row " << step.row;
    }
    Look("selection");
}

TEST(Table, IsEditedByKeysAlone)
{
    const TestStage stage;
    Orders orders;
    orders.SetFocus();
    Screen().Run();
    orders.SetCurrentCell(Orders::kCustomer, 0, {});
    orders.TakeLog();

    Screen().Type(u"Ada");
    Look("typing");
    Screen().Key(VK_TAB);
    EXPECT_EQ(orders.TakeLog(), "value 2,0=Ada rows 0 cell 3,0 ");
    Screen().Type(u"12").Key(VK_DOWN);
    EXPECT_EQ(orders.Text(Orders::kAmount, 0), "12");
    Screen().Key(VK_RETURN);
    EXPECT_TRUE(orders.GetEditorWindow());
    Screen().Type(u"5").Key(VK_ESCAPE);
    EXPECT_EQ(orders.Text(Orders::kAmount, 1), "7919") << "Escape leaves the value";
    EXPECT_TRUE(orders.HasFocus());

    Screen().Key(VK_TAB).Type(u" ");
    EXPECT_EQ(orders.Text(Orders::kPaid, 1), "1");
    Screen().Key(VK_TAB).Key(VK_DOWN, {VK_MENU});
    Look("list");
    Screen().Key(VK_UP).Key(VK_RETURN).Key(VK_RETURN);
    EXPECT_EQ(orders.Text(Orders::kCity, 1), "Hamburg");
    Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_ESCAPE).Type(u"Ulm").Key(VK_RETURN);
    EXPECT_EQ(orders.Text(Orders::kCity, 1), "Ulm") << "a closed list takes no more keys";
    orders.TakeLog();
}

TEST(Table, OneOfSeveralEqualCellsIsEdited)
{
    const TestStage stage;
    Orders orders(4);
    orders.GetColumn(Orders::kNote)->SetGroupEqualValues(true); // "by hand" and three empty ones
    orders.SetFocus();
    Screen().Run();
    ASSERT_TRUE(orders.GetField(Orders::kNote, 3)->Has(C_Gui_TabField::kGrouped));
    orders.SetCurrentCell(Orders::kNote, 1, {});
    Screen().Type(u"new").Key(VK_RETURN);
    EXPECT_FALSE(orders.GetField(Orders::kNote, 1)->Has(C_Gui_TabField::kGrouped)) << "the others show what they hold";
    EXPECT_TRUE(orders.GetField(Orders::kNote, 2)->Has(C_Gui_TabField::kGroupStart));
}

TEST(Table, EditsByClicks)
{
    const TestStage stage;
    Orders orders;
    Screen().Run();
    Screen().Click(orders.Middle(Orders::kPaid, 1));
    EXPECT_EQ(orders.Text(Orders::kPaid, 1), "1");
    Screen().Click(orders.Middle(Orders::kCustomer, 2)).Type(u"x");
    Screen().Click(orders.Middle(Orders::kNumber, 5));
    EXPECT_EQ(orders.Text(Orders::kCustomer, 2), "x") << "another cell takes the value";
    EXPECT_FALSE(orders.GetEditorWindow());

    const CRect city = orders.GetCellRect(Orders::kCity, 1);
    Screen().Click(POINT{city.right - 8, city.CenterPoint().y});
    Look("button");
    Screen().Click(POINT{city.left + 20, city.bottom + 20});
    Screen().Click(orders.Middle(Orders::kNumber, 5));
    EXPECT_EQ(orders.Text(Orders::kCity, 1), "Hamburg");
}

TEST(Table, Scrolls)
{
    const TestStage stage;
    Orders orders(1000);
    Screen().Run();
    const int32_t page = orders.GetLastVisibleRow();
    struct
    {
        UINT code;
        int32_t top;
    } steps[] = {{SB_LINEDOWN, 1}, {SB_LINEUP, 0}, {SB_LINEUP, 0}, {SB_PAGEDOWN, page - 1}, {SB_PAGEUP, 0}};
    for (const auto& step : steps) {
        orders.SendMessage(WM_VSCROLL, step.code, 0);
        EXPECT_EQ(orders.GetTopRow(), step.top) << step.code;
    }
    Screen().Move(orders.Middle(1, 1)).Wheel(-1);
    EXPECT_EQ(orders.GetTopRow(), 3);
    orders.EnsureCellVisible(-1, 500);
    Screen().Run();
    EXPECT_EQ(orders.RowFromY(orders.GetRowScreenPosition(500) + 1), 500);
    orders.SetRowCount(5);
    Screen().Run();
    EXPECT_EQ(orders.GetTopRow(), 0);
    EXPECT_FALSE(orders.HasVerticalBar());
    Screen().Wait(6000);
    EXPECT_FALSE(GetWindow(orders.m_hWnd, GW_CHILD)) << "bars that nobody needs are freed";
}

TEST(Table, ScrollsSidewaysPastColumnsThatStay)
{
    const TestStage stage;
    Orders orders(30, 300, 200);
    orders.GetColumn(Orders::kNumber)->SetScrolling(false);
    Screen().Run();
    ASSERT_TRUE(orders.HasHorizontalBar());
    orders.SendMessage(WM_HSCROLL, SB_LINERIGHT, 0);
    Screen().Run();
    Look("sideways");
    EXPECT_EQ(orders.GetCellRect(Orders::kNumber, 0).left, 0);
    EXPECT_TRUE(orders.GetCellRect(Orders::kCustomer, 0).IsRectEmpty());
    orders.EnsureCellVisible(Orders::kNote, -1);
    EXPECT_LE(orders.GetCellRect(Orders::kNote, 0).right, orders.GetDataRect().right);
    orders.EnsureCellVisible(Orders::kCustomer, -1);
    EXPECT_EQ(orders.GetCellRect(Orders::kCustomer, 0).left, orders.GetCellRect(Orders::kNumber, 0).right + 1);
}

class OrdersWithPictures : public Orders
{
public:
    OrdersWithPictures()
        : Orders(40, 400, 200)
    {
        options.scrollsByPixels[0] = options.scrollsByPixels[1] = true;
        GetColumn(kNumber)->SetScrolling(false);
        for (const int32_t column : {kNumber, kCustomer}) {
            mPictures[column].CreateEx(0, u"STATIC", u"", WS_CHILD, 0, 0, 0, 0, m_hWnd, column);
            GetField(column, 1)->SetExpandedElementId(column);
        }
        UpdateLayout();
        Screen().Run();
    }
    HWND GetCellWindow(int32_t id) const override { return id > 0 ? mPictures[id].m_hWnd : 0; }
    int32_t MeasureCellWidth(int32_t, int32_t, int32_t) override { return 30; }

private:
    CWnd mPictures[3];
};

TEST(Table, ElementsInCellsScrollBelowTheHeaderAndTheColumnsThatStay)
{
    const TestStage stage;
    OrdersWithPictures orders;
    Look("elements");
    const auto at = [&](POINT point) { return ::platform::GetDlgCtrlID(WindowFromPoint(point)); };
    const CRect customer = orders.GetCellRect(Orders::kCustomer, 1);
    EXPECT_EQ(at(customer.CenterPoint()), Orders::kCustomer);
    orders.ScrollTo(true, customer.top - orders.GetDataRect().top + 10, true);
    orders.ScrollTo(false, 20, true);
    Screen().Run();
    Look("elements2");
    const int top = orders.GetDataRect().top;
    EXPECT_EQ(at({150, top + 5}), Orders::kCustomer);
    EXPECT_EQ(at({150, top - 3}), 0) << "the header";
    EXPECT_EQ(at({40, top + 5}), Orders::kNumber);
    EXPECT_EQ(at({40, top - 3}), 0);
    Screen().Click(POINT{150, top - 5});
    EXPECT_EQ(orders.TakeLog(), "header 2 ") << "the mouse goes through to the header";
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
        SendMessage(orders.m_hWnd, WM_SETCURSOR, orders.m_hWnd, MAKELPARAM(HTBORDER, WM_MOUSEMOVE));
        return GetCursor();
    };
    Screen().Move(POINT{border, y});
    EXPECT_EQ(askForCursor(), LoadCursor(0, IDC_SIZEWE));
    Screen().Wait(1300);
    EXPECT_EQ(askForCursor(), LoadCursor(0, IDC_ARROW)) << "the mouse has left over the window's border";
    Screen().Drag(POINT{border, y}, POINT{border + 30, y});
    EXPECT_EQ(orders.GetColumnWidth(Orders::kNumber), 110);
    orders.GetHeader().GetEntry(Orders::kNumber)->movable = true;
    Screen().Drag(POINT{50, y}, POINT{orders.GetCellRect(Orders::kAmount, 0).right - 5, y});
    EXPECT_EQ(orders.GetColumn(3)->GetEntry().lines[0].caption, u"Number");
    Look("moved");
}

} // namespace
} // namespace client
