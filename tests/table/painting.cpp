// A change repaints only what it affects, and the result is the same as if the whole table had been repainted.
#include "tests/table/sample_table.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Counts the rows that are invalid and were not painted yet.
int32_t CountWaitingRows(const C_Gui_Table& table)
{
    // The update rectangle encloses everything invalid, so rows between two changed ones count as
    // well: after a move from row 4 to row 6 it is three rows. The division assumes that rows are
    // as high as the top one, which must not be hidden. With nothing invalid the result is 0.
    RECT waiting{};
    GetUpdateRect(table.m_hWnd, &waiting, FALSE);
    return (waiting.bottom - waiting.top) / table.GetPositions().GetPitch(table.GetScroll().GetTopRow());
}

// One way to set up a table before the steps run. Plain function pointers suffice because the
// lambdas capture nothing.
struct S_Kind
{
    const char* name;
    void (*prepare)(Orders& orders);
};

// The plain kind has to stay first, since the test recognises it by its address and checks the
// number of rows for it alone.
const S_Kind kKinds[] = {
    {"plain", [](Orders&) {}},
    {"several rows",
     [](Orders& orders) {
         orders.options.allowsMultiSelection = true;
         orders.colours.alternateBack = 0xF0E0D0;
     }},
    {"one column marked",
     [](Orders& orders) {
         orders.options.allowsMultiSelection = orders.options.remembersColumn = true;
         for (int32_t column = 1; column < orders.GetColumnCount(); ++column)
             orders.GetColumn(column)->GetStamp().markFlags = C_Gui_TabStamp::kMarkColumn;
     }},
    {"groups of equal values", [](Orders& orders) { orders.GetColumn(Orders::kNote)->SetGroupEqualValues(true); }},
    {"rows that stay",
     [](Orders& orders) {
         // The flag is set on a single cell, that of Number, in each of the first two rows.
         for (const int32_t row : {0, 1})
             orders.GetField(Orders::kNumber, row)->SetFlag(C_Gui_TabField::kFixedRow, true);
         orders.options.scrollsByPixels[1] = true;
     }},
    {"borders",
     [](Orders& orders) {
         constexpr int32_t kThick[] = {0x50000FF, 0x50000FF, 0x50000FF, 0x50000FF};
         for (int32_t row = 0; row < orders.GetRowCount(); row += 2)
             orders.GetField(Orders::kAmount, row)->EnsureStyle().SetBorders(kThick);
     }},
};

// The steps run one after another on the same table, and each starts from the state the last one
// left, so their order matters. For example, row 6 is selected when row 4 is current, which
// explains its limit of 3. A limit of 100 exceeds the 40 rows of the table and so only leaves the
// comparison of pictures.
const struct
{
    const char* name;
    void (*act)(Orders& orders);
    int32_t rows; // the number of rows that may be repainted
} kSteps[] = {
    {"current row", [](Orders& orders) { orders.GetSelection().SetCurrent(Orders::kCustomer, 3, {}); }, 5},
    {"next row", [](Orders& orders) { orders.MoveByKey(VK_DOWN); }, 4},
    {"other column", [](Orders& orders) { orders.MoveByKey(VK_RIGHT); }, 4},
    {"another selected row", [](Orders& orders) { orders.GetSelection().Select(6); }, 3},
    {"scrolled by a line", [](Orders& orders) { orders.SendMessage(WM_VSCROLL, SB_LINEDOWN, 0); }, 3},
    {"and back", [](Orders& orders) { orders.SendMessage(WM_VSCROLL, SB_LINEUP, 0); }, 3},
    {"words that wrap",
     [](Orders& orders) {
         orders.options.textMode = S_GridOptions::kWordWrap;
         orders.UpdateLayout();
     },
     100},
    {"words that no longer do",
     [](Orders& orders) {
         orders.options.textMode = S_GridOptions::kOwnMode;
         orders.UpdateLayout();
     },
     100},
    {"nothing selected", [](Orders& orders) { orders.GetSelection().Clear(); }, 6},
    {"the first row after scrolling",
     [](Orders& orders) {
         orders.SendMessage(WM_VSCROLL, SB_PAGEDOWN, 0);
         Screen().Run();
         orders.GetSelection().Select(0);
     },
     100},
    {"scrolled back", [](Orders& orders) { orders.SendMessage(WM_VSCROLL, SB_PAGEUP, 0); }, 100},
    {"a click", [](Orders& orders) { Screen().Click(orders.Middle(Orders::kNumber, 5)); }, 100},
    {"a click in another column", [](Orders& orders) { Screen().Click(orders.Middle(Orders::kAmount, 5)); }, 100},
    {"another column after a visit elsewhere",
     [](Orders& orders) {
         orders.GetSelection().OnLeft();
         orders.GetSelection().SetCurrent(Orders::kNumber, 5, {});
     },
     100},
    {"a moved editor",
     [](Orders& orders) {
         // Widening Number from 80 to 90 pushes Customer to the right while its editor is open.
         // The editor has to follow, and the place it leaves has to be painted.
         orders.GetEdit().EditCell(Orders::kCustomer, 5);
         orders.GetColumn(Orders::kNumber)->SetRequestedWidth(90);
         orders.UpdateLayout();
     },
     100},
};

TEST(TablePainting, ShowsWhatChangedAndNothingElse)
{
    const TestStage stage;
    for (const S_Kind& kind : kKinds) {
        Orders orders(40, 600, 160);
        kind.prepare(orders);
        orders.UpdateLayout();
        orders.SetFocus();
        // Everything is painted before the first step, so that only what the steps change is
        // waiting afterwards.
        Screen().Run();
        for (const auto& step : kSteps) {
            step.act(orders);
            if (&kind == kKinds) {
                EXPECT_LE(CountWaitingRows(orders), step.rows) << step.name;
            }
            // The first picture holds what the step itself caused to be repainted, and the second
            // comes after all was made invalid. A difference means that a change was not
            // repainted. The waiting rows are counted earlier, while they are still unpainted.
            const std::vector<uint32_t> partly = Screen().Pixels(orders.m_hWnd);
            orders.Invalidate();
            EXPECT_TRUE(partly == Screen().Pixels(orders.m_hWnd)) << kind.name << ", " << step.name;
        }
    }
}

} // namespace
} // namespace client
