// Tables over many records, of which the server only sends the visible ones. Keys work as if all records were loaded.

#include "tests/client_run.h"

#include "forms/element_for_tests.h"
#include "forms/shortcuts.h"
#include "forms/windows/form_tooltip.h"
#include "platform/exchange/clipboard.h"
#include "platform/testing/answers.h"
#include "platform/window/thread_queue.h"
#include "sample/elements/database_table.h"
#include "table_elements/db_table.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <initializer_list>
#include <random>
#include <set>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

using namespace client;
using namespace platform;
using sample::Commands;
using sample::DatabaseColumn;
using sample::DatabaseTable;
using sample::Form;
using sample::S_Event;
using sample::Update;

namespace databases_test {

// Runs a client against a sample server of 5000 records, of which the table holds just a window at
// a time. The text of a cell is the number of its record, so the tests can tell from the screen
// which record a row stands for. Clicks, keys and scrolling make the client send events; Answer
// notes the selection they report and sends the records they ask for. Most steps must be followed
// by Screen().Run() before the table or mTold is looked at, since the answer arrives while that
// runs.
enum : int32_t { kForm = 100, kPeople = 200, kName };

class Databases : public testing::Test
{
protected:
    // Records are counted from 0, so the last one is 4999.
    static constexpr int32_t kRecords = 5000;

    // The end is left out: Names(0, 80) gives the texts "0" to "79". Tests read these texts back
    // as record numbers, so records that are sent must be named by their position unless a test
    // wants another order.
    static std::vector<std::string> Names(int32_t first, int32_t end)
    {
        std::vector<std::string> names;
        for (; first < end; ++first)
            names.push_back(std::to_string(first));
        return names;
    }
    void Answer(const S_Event& event, Commands& commands)
    {
        if (event.code == COM_DBTab_SelectionChanged) {
            // A set drops order and duplicates, so tests compare which records are selected and
            // not how the client lists them.
            const std::vector<int32_t> told = event.GetSelected();
            mTold = {told.begin(), told.end()};
            ++mTimesTold;
        }
        const auto wanted = DatabaseTable::GetWanted(event);
        if (!wanted)
            return;
        // The wish may reach past the last record. For 4960 to 5040 the end becomes 5000, and the
        // window gets 40 records and as many names; both must agree, because the cells are matched
        // to the window's rows.
        const int32_t end = std::min(wanted->end, kRecords);
        commands.Change(Update(kForm)
                            .Set(kPeople, DatabaseTable::Window(wanted->first, end - wanted->first))
                            .Set(kName, DatabaseColumn::Cells(Names(wanted->first, end))));
    }
    // Sends a new result unasked, with its own selection and the first 80 records. The names still
    // follow the positions, so TopRecord and ClickRecord keep working afterwards.
    void Sort(const std::vector<int32_t>& selected)
    {
        mServer.Send(Commands().Change(Update(kForm)
                                           .Set(kPeople, DatabaseTable::Result(kRecords, 80, selected, {0, 1}))
                                           .Set(kName, DatabaseColumn::Cells(Names(0, 80)))));
        mRun.Controller().SendHeartbeat(true);
    }

    void ScrollTo(int32_t record)
    {
        mTable.ScrollToRecord(record);
        Screen().Run();
    }
    // Needs a loaded top row, as std::stoi throws on an empty text. Scroll with ScrollTo, which
    // lets the answer come in, before asking.
    int32_t TopRecord()
    {
        return std::stoi(Utf8FromWide(mTable.GetCellText(1, mTable.GetScroll().GetTopRow()).GetView()));
    }
    // The record must be in sight, which is not checked. Its row is found by its distance from the
    // top one: if row 40 is on top and shows record 1000, record 1002 is in row 42.
    void ClickRecord(int32_t record, bool isSingle = true)
    {
        POINT point = mTable.GetCellRect(1, mTable.GetScroll().GetTopRow() + record - TopRecord()).CenterPoint();
        mTable.ClientToScreen(&point);
        if (isSingle)
            Screen().Wait(1000); // so that clicks are no double click
        Screen().Click(point);
    }
    // The record with the current cell, or -1 when that is not visible.
    int32_t Current()
    {
        const int32_t row = mTable.GetSelection().GetPlace().row;
        return mTable.GetRowScreenPosition(row) >= 0 ? std::stoi(Utf8FromWide(mTable.GetCellText(1, row).GetView()))
                                                     : -1;
    }

    std::set<int32_t> mTold; // the selection as the server knows it
    // Counts reports, not records; a test sets it back to 0 before the part it measures.
    int32_t mTimesTold = 0;
    // The order of these members matters: the server's callback uses the two fields above, mRun
    // needs the server, and mTable refers to a window that mRun has opened. Destruction goes the
    // other way round.
    TestStage mStage;
    sample::Server mServer{
        Commands().Show(Form(kForm, "People")
                            .Size(400, 300)
                            .Add(DatabaseTable(kPeople, kRecords, 40).SelectsSeveral().At(0, 0, 400, 300))
                            .Add(DatabaseColumn(kName, "Name", 200).In(kPeople))),
        [this](const S_Event& event, Commands& commands) { Answer(event, commands); }};
    ClientRun mRun{mServer};
    C_Feme_DBTabelle& mTable = mRun.Find<C_Feme_DBTabelle>(kPeople);
};

TEST_F(Databases, KeysMoveToRecordsThatAreNotLoaded)
{
    // Moves past either end stop there: 15 times down from 4990 would be 5005, but ends at 4999.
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
        // The fast round posts all keys before any is handled, so later ones meet a table that
        // still waits for records. The slow round sends them one by one. Both must end at the same
        // record.
        for (const bool isFast : {false, true}) {
            ScrollTo(c.from);
            ClickRecord(c.from);
            ASSERT_EQ(Current(), c.from);
            // The click above was reported too and must not count.
            mTimesTold = 0;
            for (int i = 0; i < c.times; ++i)
                isFast ? void(mTable.PostMessage(WM_KEYDOWN, c.key, 0)) : void(Screen().Key(c.key));
            Screen().Run();
            EXPECT_EQ(Current(), c.to) << (isFast ? "before the server has answered" : "one after the other");
            EXPECT_EQ(mTold, std::set{c.to});
            // Fewer reports than keys are fine: from record 3, five times up changes the selection
            // at most three times.
            EXPECT_LE(mTimesTold, c.times);
        }
    }
}

// After any clicks and keys, the server's selection is that of the table, also when the user scrolls and when the
// server sorts.
TEST_F(Databases, TheSelectionIsReported)
{
    // The fixed seed makes each run take the same steps, so a failure can be repeated.
    std::mt19937 dice(7);
    const auto upTo = [&](int32_t count) { return static_cast<int32_t>(dice() % static_cast<uint32_t>(count)); };
    // What the test expects to be selected. Where it cannot foretell this, isKnown is false and
    // the set is taken over from the server after the step.
    std::set<int32_t> chosen;
    std::string done;
    ScrollTo(1000);
    // Stops at the first failure, since later steps build on the state it left.
    for (int step = 0; step < 400 && !HasFailure(); ++step) {
        // Picks one of the first eight rows in sight, so that ClickRecord can reach it.
        const int32_t record = TopRecord() + upTo(8);
        const int32_t act = upTo(10);
        // Starts anew every 12 steps, so a failure message lists no more than the last 12 as
        // act:record.
        done = (step % 12 ? done : std::string()) + " " + std::to_string(act) + ":" + std::to_string(record);
        bool isKnown = upTo(4) > 0; // otherwise a double click may begin a range, or select nothing
        // Reads isKnown when called, so the cases that set it to false must do so after the click;
        // before it, they would allow more double clicks.
        const auto clickWith = [&](std::initializer_list<int> keys) {
            for (const int key : keys)
                Screen().HoldKey(key);
            ClickRecord(record, isKnown || upTo(3) > 0);
            for (const int key : keys)
                Screen().LetKeyGo(key);
        };
        switch (act) {
        case 0:
        case 1:
            clickWith({});
            chosen = {record};
            break;
        case 2:
        case 3:
            clickWith({VK_CONTROL});
            // With Ctrl a click toggles: erase returns 0 if the record was not selected, and then
            // it is added.
            if (chosen.erase(record) == 0)
                chosen.insert(record);
            break;
        case 4:
            clickWith({VK_SHIFT});
            isKnown = false;
            break;
        case 5:
            clickWith({VK_CONTROL, VK_SHIFT});
            isKnown = false;
            break;
        case 6:
            Screen().Key(upTo(2) ? VK_END : VK_HOME, {VK_SHIFT});
            // The random choice of key is not kept, so the place the table went to tells which one
            // it was.
            chosen = {TopRecord() == 0 ? 0 : kRecords - 1};
            break;
        // Two times in three a short way, from 20 records back to 19 ahead, otherwise anywhere.
        // The expected selection stays, even when its records are no longer loaded.
        case 7: ScrollTo(upTo(3) ? std::max(record - 20 + upTo(40), 0) : upTo(kRecords)); break;
        case 8:
            Screen().Key(upTo(2) ? VK_DOWN : VK_UP,
                         upTo(2) ? std::initializer_list<int>{VK_SHIFT} : std::initializer_list<int>());
            isKnown = false;
            break;
        default:
            chosen = upTo(2) ? std::set<int32_t>() : std::set{2, 5};
            // The server chose this selection itself, so it knows it without a report from the
            // client.
            mTold = chosen;
            Sort({chosen.begin(), chosen.end()});
        }
        Screen().Run();
        EXPECT_TRUE(!isKnown || mTold == chosen) << "after" << done;
        chosen = mTold;
        // Looks at the loaded rows; selected records outside them are covered by the comparison
        // with mTold above.
        for (int32_t row = 0; row < mTable.GetRowCount(); ++row) {
            const int32_t shown = std::stoi(Utf8FromWide(mTable.GetCellText(1, row).GetView()));
            EXPECT_EQ(mTable.IsRowSelected(row), mTold.contains(shown)) << "record " << shown << " after" << done;
        }
    }
}

TEST_F(Databases, AKeySelectsOneRecordAlsoWhenOthersAreFarAway)
{
    // The current record is at the very end towards which the key pages, so the key cannot move
    // it. It must still drop the other record from the selection, though that one is far from the
    // loaded window.
    for (const auto& [other, current, key] : {std::tuple{4000, 0, VK_PRIOR}, {1000, kRecords - 1, VK_NEXT}}) {
        ScrollTo(other);
        ClickRecord(other);
        ScrollTo(current);
        Screen().HoldKey(VK_CONTROL);
        ClickRecord(current);
        Screen().LetKeyGo(VK_CONTROL).Run();
        EXPECT_EQ(mTold, (std::set{other, current}));
        Screen().Key(key).Run();
        EXPECT_EQ(mTold, std::set{current});
    }
}

TEST_F(Databases, KeysGoOnWhereTheUserSelectedSomethingLast)
{
    ScrollTo(100);
    ClickRecord(100);
    ScrollTo(1000);
    Screen().HoldKey(VK_CONTROL);
    for (const int32_t record : {1001, 1000, 1000}) // the last one is taken out again
        ClickRecord(record);
    Screen().LetKeyGo(VK_CONTROL).Run();
    EXPECT_EQ(mTold, (std::set{100, 1001}));
    // Record 1000 was clicked last but is no longer selected, so Down starts from 1001 and gives
    // 1002. Starting from 1000 would give 1001.
    Screen().Key(VK_DOWN).Run();
    EXPECT_EQ(mTold, std::set{1002});
}

// The records are there already, but the client shows them only at the end of the answer.
TEST_F(Databases, AClickIsForTheRecordThatTheUserSees)
{
    // Each answer arrives while record 2003, three rows below the top one, is under the mouse. In
    // the new order "2003" has position 2, and a record is reported by its position, hence 2.
    const struct
    {
        const char* answer;
        Update update;
        int32_t chosen; // 2001: the record is out of sight now, so the click does nothing
    } cases[] = {
        {"the same records, scrolled by two",
         Update(kForm)
             .Set(kPeople, DatabaseTable::Window(1952, 80))
             .Set(kName, DatabaseColumn::Cells(Names(1952, 2032))),
         2001},
        {"others",
         Update(kForm).Set(kPeople, DatabaseTable::Window(0, 80)).Set(kName, DatabaseColumn::Cells(Names(0, 80))),
         2001},
        {"another order",
         Update(kForm)
             .Set(kPeople, DatabaseTable::Result(kRecords, 4, {}, {0, 2}))
             .Set(kName, DatabaseColumn::Cells({"2005", "2004", "2003", "2002"})),
         2},
    };
    for (const auto& [answer, update, chosen] : cases) {
        SCOPED_TRACE(answer);
        ScrollTo(2000);
        ClickRecord(2001);
        Screen().Wait(60000);
        const C_Buffer record = update.Write();
        C_Buffer reader = record;
        // Applied directly, without Screen().Run(), so that the mouse input below falls between
        // the arrival of the records and their display.
        UpdateDialog(mRun.Controller(), reader);
        const CRect cell = mTable.GetCellRect(1, mTable.GetScroll().GetTopRow() + 3);
        const POINT point = OnScreen(mTable.m_hWnd, cell.CenterPoint());
        for (const bool isDown : {true, false})
            platform::DisplayInput().OnMouseButton(platform::MouseButton::Left, isDown, point);
        mRun.Controller().WaitWithMessagePump(true, false);
        Screen().Run();
        EXPECT_EQ(mTold, std::set{chosen});
    }
}

TEST_F(Databases, TheCurrentCellIsReported)
{
    ScrollTo(1000);
    ClickRecord(1002);
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    // Taken after the heartbeat, from the table itself, so the test does not depend on which row
    // the record has in the loaded window.
    const auto [column, row] = mTable.GetSelection().GetPlace();
    const CRect cell = mTable.GetCellRect(column, row);
    constexpr size_t kHead = 8; // the head of a nested buffer
    // Fields must be written in the same order and width as the client writes them, because bytes
    // are compared. The column is sent counted from 0 and the row from 1: column 1, row 5 become 0
    // and 6.
    C_Buffer report;
    report.WriteInt32(kForm);
    report.WriteInt32(kPeople);
    report.WriteInt16(COM_TAB_UpdateCurrentCellRect);
    report.WriteRect({cell.left, cell.top, cell.right, cell.bottom});
    report.WriteInt8(1); // the left button was down
    report.WriteInt32(column - 1);
    report.WriteInt32(row + 1);
    const auto bytesOf = [](const C_Buffer& buffer) {
        return std::string_view(reinterpret_cast<const char*>(buffer.GetData()), buffer.GetBytes().size());
    };
    // The report may stand anywhere within a package, so its bytes are searched for, without the
    // head of the buffer built here.
    EXPECT_TRUE(std::ranges::any_of(mServer.GetPackages(), [&](const sample::Server::S_Package& package) {
        return bytesOf(package.body).find(bytesOf(report).substr(kHead)) != std::string_view::npos;
    }));
}

// Recorded steps name records, loaded or not.
TEST_F(Databases, RecordedStepsGoToRecords)
{
    // The step keeps a pointer to outcome, which therefore has to live until the step has run.
    const auto goTo = [this](int32_t record) {
        S_ShortcutOutcome outcome;
        S_ShortcutEntry step{.action = ShortcutAction::GoToRecord, .outcome = &outcome};
        C_StringU number;
        number.Format(u"%d", record);
        step.parameters.Add(number);
        ExecuteShortcutAction(mTable, step);
        Screen().Run();
        return !outcome.isRowMissing;
    };
    for (const int32_t record : {3000, 7, kRecords - 1}) {
        EXPECT_TRUE(goTo(record));
        EXPECT_EQ(Current(), record);
        EXPECT_EQ(mTold, std::set{record});
    }
    EXPECT_FALSE(goTo(kRecords)) << "fewer records than in the recording";
    // A step that finds no record leaves the current cell where it was.
    EXPECT_EQ(Current(), kRecords - 1);
}

// Those who maintain the server can ask for the query behind the table.
TEST_F(Databases, AKeyCopiesTheQuery)
{
    constexpr uint32_t kStatement = 0x800000;
    mRun.Take(Update(kForm).Set(
        kPeople, {kStatement, [](C_Buffer& buffer) { sample::WriteText(buffer, "SELECT name FROM people"); }}));
    ScrollTo(0);
    ClickRecord(1);
    // The answer must be ready before the key is pressed, because the box opens while the key is
    // handled.
    Answers().Box(IDOK);
    Screen().Key(VK_F2, {VK_SHIFT, VK_CONTROL, VK_MENU});
    // Ends the test if there is no box, as the next line reads the first one.
    ASSERT_EQ(Answers().Boxes().size(), 1u);
    EXPECT_EQ(Answers().Boxes()[0].text, u"SELECT name FROM people");
    std::u16string copied;
    platform::GetClipboardText(copied);
    EXPECT_EQ(copied, u"SELECT name FROM people");
}

TEST_F(Databases, TheScrollBarFollowsTheNumberOfRecords)
{
    const auto getRange = [this] {
        int first, last;
        // The bar is a child window of the table, so it is asked as a control of its own. Its last
        // position is one less than the number of records.
        platform::GetScrollRange(platform::GetWindow(mTable.m_hWnd, GW_CHILD), SB_CTL, &first, &last);
        return last;
    };
    EXPECT_EQ(getRange(), kRecords - 1);
    mRun.Take(Update(kForm).Set(kPeople, {0x100000, [](C_Buffer& buffer) { buffer.WriteInt32(3000); }}));
    EXPECT_EQ(getRange(), 2999);
}

TEST_F(Databases, TheScrollBarLeadsToAllRecords)
{
    constexpr int32_t kPage = 11; // the rows in sight
    const auto& tip = mRun.Controller().FindForm(kForm)->GetToolTip()->GetWindow();
    // Each step goes on from where the one before ended. Dragging to 2500 leaves record 1 on top
    // until SB_ENDSCROLL; the last SB_ENDSCROLL follows no drag and so moves nothing.
    const struct
    {
        int code, position;
        int32_t record; // the first one in sight afterwards
    } steps[] = {
        {SB_LINEDOWN, 0, 1},
        {SB_LINEDOWN, 0, 2},
        {SB_LINEUP, 0, 1},
        {SB_PAGEDOWN, 0, 1 + kPage},
        {SB_PAGEUP, 0, 1},
        {SB_THUMBTRACK, 2500, 1}, // until it is let go
        {SB_ENDSCROLL, 0, 2500},
        {SB_PAGEUP, 0, 2500 - kPage},
        {SB_ENDSCROLL, 0, 2500 - kPage},
    };
    for (const auto& [code, position, record] : steps) {
        mTable.SendMessage(WM_VSCROLL, static_cast<WPARAM>(MAKELONG(code, position)), 0);
        Screen().Run();
        EXPECT_EQ(TopRecord(), record) << code;
        EXPECT_EQ(tip.IsShown(), code == SB_THUMBTRACK) << "the number of the record, beside the mouse";
    }

    // Rows may also scroll by a few pixels.
    mTable.options.scrollsByPixels[1] = true;
    ScrollTo(2000);
    const auto scroll = [this](int code, int times) {
        for (int i = 0; i < times; ++i)
            mTable.SendMessage(WM_VSCROLL, static_cast<WPARAM>(code), 0);
        Screen().Run();
        return TopRecord();
    };
    // A line is now 5 pixels, less than a row, so the top record stays and just its offset grows.
    EXPECT_EQ(scroll(SB_LINEDOWN, 1), 2000);
    EXPECT_EQ(mTable.GetScroll().GetTopRowOffset(), 5);
    EXPECT_GT(scroll(SB_LINEDOWN, 20), 2000);
    // 21 steps up undo the 1 and 20 steps down exactly, back to offset 0; one more reaches the
    // record above.
    EXPECT_EQ(scroll(SB_LINEUP, 21), 2000);
    EXPECT_EQ(mTable.GetScroll().GetTopRowOffset(), 0);
    EXPECT_EQ(scroll(SB_LINEUP, 1), 1999);
}

} // namespace databases_test
