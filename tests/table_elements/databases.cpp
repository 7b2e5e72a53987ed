// Tables over many records, of which the server sends those that somebody looks at. People do not notice which those
// are: keys and ranges go on as if all records were there.

#include "tests/client_run.h"

#include "sample/elements/database_table.h"
#include "table_elements/db_table.h"

#include <gtest/gtest.h>

#include <set>

using namespace client;
using namespace platform;
using sample::Commands;
using sample::DatabaseColumn;
using sample::DatabaseTable;
using sample::Form;
using sample::S_Event;
using sample::Update;

namespace {

enum : int32_t { kForm = 100, kPeople = 200, kName };

class Databases : public testing::Test
{
protected:
    static constexpr int32_t kRecords = 5000;

    void Answer(const S_Event& event, Commands& commands)
    {
        if (event.code == COM_DBTab_SelectionChanged) {
            const std::vector<int32_t> told = event.GetSelected();
            mTold = {told.begin(), told.end()};
            ++mTimesTold;
        }
        const auto wanted = DatabaseTable::GetWanted(event);
        if (!wanted)
            return;
        const int32_t end = std::min(wanted->end, kRecords);
        std::vector<std::string> names;
        for (int32_t i = wanted->first; i < end; ++i)
            names.push_back(std::to_string(i));
        commands.Change(Update(kForm)
                            .Set(kPeople, DatabaseTable::Window(wanted->first, end - wanted->first))
                            .Set(kName, DatabaseColumn::Cells(names)));
    }

    void ScrollTo(int32_t record)
    {
        mTable.ScrollToRecord(record);
        Screen().Run();
    }
    int32_t TopRecord() { return std::stoi(Utf8FromWide(mTable.GetCellText(1, mTable.GetTopRow()).GetView())); }
    void ClickRecord(int32_t record)
    {
        POINT point = mTable.GetCellRect(1, mTable.GetTopRow() + record - TopRecord()).CenterPoint();
        mTable.ClientToScreen(&point);
        Screen().Wait(1000).Click(point); // no double click
    }
    // The record with the current cell, or -1 where none is to be seen.
    int32_t Current()
    {
        int32_t column, row;
        return mTable.GetCurrentCell(column, row) && mTable.GetRowScreenPosition(row) >= 0
                   ? std::stoi(Utf8FromWide(mTable.GetCellText(1, row).GetView()))
                   : -1;
    }

    std::set<int32_t> mTold; // what the server knows of the selection
    int32_t mTimesTold = 0;
    TestStage mStage;
    sample::Server mServer{Commands()
                               .Fonts({"Arial 8"})
                               .Show(Form(kForm, "People")
                                         .Size(400, 300)
                                         .Add(DatabaseTable(kPeople, kRecords, 40).SelectsSeveral().At(0, 0, 400, 300))
                                         .Add(DatabaseColumn(kName, "Name", 200).In(kPeople))),
                           [this](const S_Event& event, Commands& commands) { Answer(event, commands); }};
    ClientRun mRun{mServer};
    C_Feme_DBTabelle& mTable = dynamic_cast<C_Feme_DBTabelle&>(*mRun.Controller().FindElement(kPeople));
};

TEST_F(Databases, KeysGoOnWhereNothingIsLoaded)
{
    const struct
    {
        int32_t from;
        int key;
        int times;
        int32_t to;
    } cases[] = {
        {2000, VK_UP, 100, 1900}, {2000, VK_DOWN, 100, 2100}, {3, VK_UP, 5, 0},         {4990, VK_DOWN, 15, 4999},
        {2000, VK_HOME, 1, 0},    {2000, VK_END, 1, 4999},    {4980, VK_NEXT, 3, 4999}, {20, VK_PRIOR, 3, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "key " << c.key << " from " << c.from);
        for (const bool isFast : {false, true}) {
            ScrollTo(c.from);
            ClickRecord(c.from);
            ASSERT_EQ(Current(), c.from);
            mTimesTold = 0;
            for (int i = 0; i < c.times; ++i)
                isFast ? void(mTable.PostMessage(WM_KEYDOWN, c.key, 0)) : void(Screen().Key(c.key));
            Screen().Run();
            EXPECT_EQ(Current(), c.to) << (isFast ? "before the server has answered" : "one after the other");
            EXPECT_EQ(mTold, std::set{c.to});
            EXPECT_LE(mTimesTold, c.times);
        }
    }
}

TEST_F(Databases, RangesBeginAtTheirRecordWhereverTheTableIs)
{
    const auto range = [](int32_t from, int32_t to) {
        std::set<int32_t> records;
        for (; from <= to; ++from)
            records.insert(records.end(), from);
        return records;
    };
    const auto extendByKey = [](int key, int times) {
        Screen().HoldKey(VK_SHIFT);
        for (int i = 0; i < times; ++i)
            Screen().Key(key);
        Screen().LetKeyGo(VK_SHIFT);
    };
    const auto extendByClick = [this](int32_t record) {
        ScrollTo(record);
        Screen().HoldKey(VK_SHIFT);
        ClickRecord(record);
        Screen().LetKeyGo(VK_SHIFT);
    };
    ScrollTo(1000);
    ClickRecord(1000);
    extendByClick(1200);
    EXPECT_EQ(mTold, range(1000, 1200));
    extendByClick(900);
    EXPECT_EQ(mTold, range(900, 1000));
    extendByKey(VK_UP, 100);
    EXPECT_EQ(mTold, range(800, 1000));
    extendByKey(VK_END, 1);
    EXPECT_EQ(mTold, range(1000, kRecords - 1));

    // One of them alone, though only that one is loaded.
    ScrollTo(2000);
    ClickRecord(2000);
    EXPECT_EQ(mTold, range(2000, 2000));
    extendByKey(VK_DOWN, 100);
    EXPECT_EQ(mTold, range(2000, 2100));
    Screen().Key(VK_DOWN);
    EXPECT_EQ(mTold, range(2101, 2101));
}

TEST_F(Databases, TheServerHearsWhereTheCurrentCellIs)
{
    ScrollTo(1000);
    ClickRecord(1002);
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    int32_t column, row;
    mTable.GetCurrentCell(column, row);
    const CRect cell = mTable.GetCellRect(column, row);
    constexpr size_t kHead = 8; // of a buffer on its own
    C_Buffer report;
    report.WriteInt32(kForm);
    report.WriteInt32(kPeople);
    report.WriteInt16(COM_TAB_UpdateCurrentCellRect);
    report.WriteRect({cell.left, cell.top, cell.right, cell.bottom});
    const auto bytesOf = [](const C_Buffer& buffer) {
        return std::string_view(reinterpret_cast<const char*>(buffer.GetData()), buffer.GetBytes().size());
    };
    EXPECT_TRUE(std::ranges::any_of(mServer.GetPackages(), [&](const sample::Server::S_Package& package) {
        return bytesOf(package.body).find(bytesOf(report).substr(kHead)) != std::string_view::npos;
    }));
}

TEST_F(Databases, TheScrollBarFollowsTheNumberOfRecords)
{
    const auto getRange = [this] {
        int first, last;
        platform::GetScrollRange(platform::GetWindow(mTable.m_hWnd, GW_CHILD), SB_CTL, &first, &last);
        return last;
    };
    EXPECT_EQ(getRange(), kRecords - 1);
    mRun.Take(Update(kForm).Set(kPeople, {0x100000, [](C_Buffer& buffer) { buffer.WriteInt32(3000); }}));
    EXPECT_EQ(getRange(), 2999);
}

} // namespace
