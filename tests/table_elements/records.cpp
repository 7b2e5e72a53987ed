// Long results: which records a table asks for, how its scroll bar stands, and what it tells of the selection.

#include "table_elements/record_window.h"

#include <gtest/gtest.h>

using namespace client;

namespace records_test {

// Checks the bookkeeping behind long results without a window or a server. C_RecordWindow turns a
// wanted record into one range to ask for, waits for FinishRequest before it asks again, and
// converts between records and scroll bar positions. C_RecordSelection collects what has changed
// against the state that the other side knows, and Write tells it once.
TEST(RecordWindow, AsksForAPageBeforeAndAfter)
{
    const struct
    {
        int32_t record;
        C_RecordWindow::S_Request request;
        // The wanted record counted from the start of the range: 500 - 450 = 50. Near the
        // beginning the range moves to 0 but keeps its 100 records, so record 20 stays at row 20.
        int32_t topRow;
    } cases[] = {{20, {0, 100}, 20}, {500, {450, 550}, 50}, {-3, {0, 100}, 0}};
    for (const auto& c : cases) {
        C_RecordWindow window;
        window.SetPageSize(50);
        window.SetTotal(1000);
        EXPECT_EQ(window.Request(c.record), c.request) << c.record;
        EXPECT_EQ(window.Request(900), std::nullopt) << "one answer at a time";
        EXPECT_EQ(window.FinishRequest(100), c.topRow) << c.record;
        EXPECT_TRUE(window.Request(900)) << c.record;
    }
}

TEST(RecordWindow, LongResultsMoveTheBarBySeveralRecords)
{
    C_RecordWindow window;
    window.SetTotal(100000);
    EXPECT_EQ(window.GetScrollBar(50000).maximum, 32767);
    // The bar ends at 32767, so 50000 of 100000 becomes 16383.5, cut to 16383. A total of 1000
    // needs no scaling.
    EXPECT_EQ(window.GetScrollBar(50000).position, 16383);
    EXPECT_EQ(window.RecordAt(32767), 100000);
    EXPECT_EQ(window.GetCounterText(32767), u"100000 / 100000");
    window.SetTotal(1000);
    EXPECT_EQ(window.GetScrollBar(70).position, 70);
    EXPECT_EQ(window.GetCounterText(70), u"71 / 1000");
}

TEST(RecordWindow, OnlyChangesOfTheSelectionAreReported)
{
    // Gives the event as numbers: whether all was cleared, the count and records added, then the
    // count and records removed. Writing also marks the changes as reported.
    const auto read = [](C_RecordSelection& records) {
        C_Buffer event;
        records.Write(event);
        std::vector<int32_t> told{event.GetDataLength()};
        C_Buffer reader = event;
        told[0] = reader.ReadBoolOr(false);
        for (int32_t value; reader.ReadInt32(value);)
            told.push_back(value);
        return told;
    };
    C_RecordSelection records;
    records.TakeFromServer({3, 9});
    for (const int32_t record : {7, 5, 9})
        records.Select(record, true);
    records.Select(3, false);
    // Record 9 is missing because the server had it already.
    EXPECT_EQ(read(records), (std::vector<int32_t>{0, 2, 5, 7, 1, 3}));
    records.Select(4, true);
    records.Select(4, false);
    EXPECT_TRUE(records.IsReported());
    records.Clear();
    records.Select(0, true);
    EXPECT_EQ(read(records), (std::vector<int32_t>{1, 1, 0, 0}));
    EXPECT_EQ(read(records), (std::vector<int32_t>{0, 0, 0}));
    records.ForgetReported();
    EXPECT_EQ(read(records), (std::vector<int32_t>{1, 1, 0, 0}));
    records.Clear();
    records.TakeFromServer({2});
    records.Select(6, true);
    EXPECT_EQ(read(records), (std::vector<int32_t>{0, 1, 6, 0})) << "the server knows its own selection";
}

} // namespace records_test
